// Finds the fields of a page for callers that ask for one after the other, page by page.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/form/records.h"

namespace ox {

class SectionSlot;

// The section and its names must stay the same as long as it is asked.
class FieldFinder {
  public:
    // As findFieldHead(): the first field of an exact name.
    std::optional<std::int32_t> find(const SectionSlot& section, RecordKind kind,
                                     std::string_view name);

  private:
    using Heads = std::unordered_map<std::string, std::int32_t>;
    struct OfKind {
        std::int64_t searched = 0;           // records, for lack of a list
        std::shared_ptr<const Heads> heads;  // made when that has cost as much as a list
    };
    std::array<OfKind, kKindCount> kinds_;
};

}  // namespace ox
