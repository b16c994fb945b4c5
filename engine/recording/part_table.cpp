#include "engine/recording/part_table.h"

#include <algorithm>
#include <limits>

namespace ox {

std::optional<std::int32_t> PartTable::find(std::string_view name, ByteView bytes) const {
    const auto [first, last] = byName_.equal_range(std::string(name));
    for (auto found = first; found != last; ++found) {
        const PartEntry& entry = entries_[static_cast<std::size_t>(found->second) - 1];
        const ByteView stored = ByteView(bytes_).subspan(static_cast<std::size_t>(entry.offset),
                                                         static_cast<std::size_t>(entry.size));
        if (std::ranges::equal(stored, bytes)) return found->second;
    }
    return std::nullopt;
}

std::int32_t PartTable::add(std::string_view name, ByteView bytes) {
    constexpr std::size_t kMostParts = std::numeric_limits<std::int16_t>::max();
    constexpr std::size_t kMostBytes = std::numeric_limits<std::int32_t>::max();
    if (entries_.size() >= kMostParts || bytes.size() > kMostBytes - bytes_.size() ||
        name.size() > kMostBytes - names_.size())
        return 0;
    entries_.push_back(
        {static_cast<std::int32_t>(bytes_.size()), static_cast<std::int32_t>(bytes.size()),
         static_cast<std::int32_t>(names_.size()), static_cast<std::int32_t>(name.size())});
    names_ += name;
    bytes_.insert(bytes_.end(), bytes.begin(), bytes.end());
    const auto number = static_cast<std::int32_t>(entries_.size());
    byName_.emplace(name, number);
    return number;
}

}  // namespace ox
