// Takes parts off the front of bytes from outside, each checked against what is left.
#pragma once

#include <cstdint>
#include <cstring>

#include "engine/recording/byte_coders.h"

namespace ox {

class ByteCursor {
  public:
    explicit ByteCursor(ByteView left) : left_(left) {}

    // Empty, and every later part too, when there is too little or the size is negative.
    ByteView take(std::int64_t size) {
        whole_ = whole_ && size >= 0 && static_cast<std::uint64_t>(size) <= left_.size();
        if (!whole_) return {};
        const ByteView taken = left_.first(static_cast<std::size_t>(size));
        left_ = left_.subspan(taken.size());
        return taken;
    }
    template <class Value>
    Value take() {
        Value value{};
        const ByteView bytes = take(sizeof value);
        if (!bytes.empty()) std::memcpy(&value, bytes.data(), sizeof value);
        return value;
    }
    bool whole() const { return whole_; }

  private:
    ByteView left_;
    bool whole_ = true;
};

template <class Value>
ByteView bytesOf(const Value& value) {
    return {reinterpret_cast<const std::uint8_t*>(&value), sizeof value};
}
template <class Value>
ByteView bytesOf(const std::vector<Value>& values) {
    return {reinterpret_cast<const std::uint8_t*>(values.data()), values.size() * sizeof(Value)};
}
inline ByteView bytesOf(const std::string& text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

}  // namespace ox
