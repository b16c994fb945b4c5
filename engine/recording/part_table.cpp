/*
 * Holds the parts of a document as entries over two running buffers, one of names and one of
 * contents; an entry gives offsets and lengths into them. An index from name to number is built
 * from stored entries at the start and extended by add(), so that find() compares only parts of
 * the asked name. Part numbers count from 1, while name() and content() take an index from 0.
 */
#include "engine/recording/part_table.h"

#include <algorithm>
#include <limits>

namespace ox {

PartTable::PartTable(std::vector<PartEntry> entries, std::string names,
                     std::vector<std::uint8_t> bytes)
    : entries_(std::move(entries)), names_(std::move(names)), bytes_(std::move(bytes)) {
    for (std::size_t i = 0; i < entries_.size(); ++i)
        byName_.emplace(name(i), static_cast<std::int32_t>(i) + 1);
}

std::string_view PartTable::name(std::size_t index) const {
    const PartEntry& entry = entries_[index];
    return std::string_view(names_).substr(static_cast<std::size_t>(entry.nameOffset),
                                           static_cast<std::size_t>(entry.nameLength));
}

ByteView PartTable::content(std::size_t index) const {
    const PartEntry& entry = entries_[index];
    return ByteView(bytes_).subspan(static_cast<std::size_t>(entry.offset),
                                    static_cast<std::size_t>(entry.size));
}

// Several parts may share a name, so the content decides between them.
std::optional<std::int32_t> PartTable::find(std::string_view name, ByteView bytes) const {
    const auto [first, last] = byName_.equal_range(std::string(name));
    for (auto found = first; found != last; ++found) {
        const ByteView stored = content(static_cast<std::size_t>(found->second) - 1);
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
    // The offsets are the buffers' sizes before this part is appended, so the entry is made first:
    // behind names of 12 characters, the next name starts at 12.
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
