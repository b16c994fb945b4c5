// One record of a metafile that may be damaged: whatever lies outside reads as zero.
#pragma once

#include <algorithm>
#include <cstring>
#include <span>
#include <vector>

#include "platform/emf/emf_format.h"
#include "platform/types.h"

namespace platform::inline oxlayer::emf {

class Record {
  public:
    explicit Record(std::span<const std::uint8_t> bytes) : bytes_(bytes) {}

    std::uint32_t type() const { return at<std::uint32_t>(0); }
    std::size_t size() const { return bytes_.size(); }

    template <typename T>
    T at(std::size_t offset) const {
        T value{};
        if (offset <= bytes_.size() && sizeof(T) <= bytes_.size() - offset)
            std::memcpy(static_cast<void*>(&value), bytes_.data() + offset, sizeof(T));
        return value;
    }
    std::int32_t number(std::size_t offset) const { return at<std::int32_t>(offset); }

    // The part that an offset and a length name, as far as it exists.
    std::span<const std::uint8_t> part(std::uint32_t offset, std::uint64_t length) const {
        if (offset >= bytes_.size()) return {};
        return bytes_.subspan(offset, std::min<std::uint64_t>(length, bytes_.size() - offset));
    }

    // Up to `count` points; fewer when the record ends before.
    std::vector<POINT> points(std::size_t offset, std::uint32_t count, bool small) const {
        const std::size_t each = small ? 4 : 8;
        const std::size_t room = offset < bytes_.size() ? (bytes_.size() - offset) / each : 0;
        std::vector<POINT> result(std::min<std::size_t>(count, room));
        for (POINT& p : result) {
            p = small ? POINT{at<std::int16_t>(offset), at<std::int16_t>(offset + 2)}
                      : at<POINT>(offset);
            offset += each;
        }
        return result;
    }

  private:
    std::span<const std::uint8_t> bytes_;
};

}  // namespace platform::inline oxlayer::emf
