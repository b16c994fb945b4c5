/*
 * Looks a field up by searching the records at first, and builds a map of names once the records
 * searched for a kind exceed 64 times its count.
 */
#include "engine/form/field_finder.h"

#include "engine/form/field_order.h"
#include "engine/form/section_slot.h"

namespace ox {

std::optional<std::int32_t> FieldFinder::find(const SectionSlot& section, RecordKind kind,
                                              std::string_view name) {
    constexpr std::int64_t kCostOfListing = 64;  // searches of a record
    auto& [searched, heads] = kinds_[kind];
    const std::int32_t count = section.count(kind);
    if (!heads && searched > kCostOfListing * count) {
        const auto made = std::make_shared<Heads>();
        for (std::int32_t i = 0; i < count; ++i)
            if (isFieldHead(section, kind, i))
                made->try_emplace(std::string(section.fieldName(kind, i)), i);
        heads = made;
    }
    if (heads && !name.empty()) {
        const auto found = heads->find(std::string(name));
        return found == heads->end() ? std::nullopt : std::optional(found->second);
    }
    const auto found = findFieldHead(section, kind, name);
    // A hit at record 4 counts as 5; with 10 records, the first call after more than 640 makes the
    // list.
    searched += found.value_or(count) + 1;
    return found;
}

}  // namespace ox
