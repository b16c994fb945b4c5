// The files that a document carries, as its tables tell them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/recording/byte_coders.h"
#include "engine/recording/report_format.h"

namespace ox {

class PartTable {
  public:
    PartTable() = default;
    // As stored; every entry must lie within the names and bytes.
    PartTable(std::vector<PartEntry> entries, std::string names, std::vector<std::uint8_t> bytes);

    const std::vector<PartEntry>& entries() const { return entries_; }
    const std::string& names() const { return names_; }
    ByteView bytes() const { return bytes_; }

    std::string_view name(std::size_t index) const;
    ByteView content(std::size_t index) const;

    bool hasName(std::string_view name) const { return byName_.contains(std::string(name)); }
    // The number from 1 of a part of this name and content.
    std::optional<std::int32_t> find(std::string_view name, ByteView bytes) const;
    // Its number, or 0 when the tables cannot count it.
    std::int32_t add(std::string_view name, ByteView bytes);

  private:
    std::vector<PartEntry> entries_;
    std::string names_;
    std::vector<std::uint8_t> bytes_;
    std::unordered_multimap<std::string, std::int32_t> byName_;
};

}  // namespace ox
