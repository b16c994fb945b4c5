// A recorded call in a document: its kind, a block of numbers and text lengths without padding,
// then the texts in the order of their lengths. Each struct of calls.h names its block once, as
//
//     static void block(auto& call, auto& b) { b.text(call.name), b.int16(call.row); }
//
// and the two classes here write and read it.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <limits>
#include <string>
#include <string_view>

#include "engine/form/units.h"
#include "engine/recording/byte_coders.h"

namespace ox {

class BlockWriter {
  public:
    template <class Call>
    explicit BlockWriter(const Call& call) {
        int16(Call::kKind);
        Call::block(call, *this);
        for (std::size_t i = 0; i < textCount_; ++i) bytes_ += texts_[i];
    }
    // False for a text that is too long for its length: the document could not be read again.
    bool fits() const { return fits_; }
    ByteView bytes() const {
        return {reinterpret_cast<const std::uint8_t*>(bytes_.data()), bytes_.size()};
    }

    void int16(std::int32_t value) { put(static_cast<std::int16_t>(value)); }
    void int32(std::int32_t value) { put(value); }
    void place(std::int32_t value) { put(value); }
    void gap(std::size_t size) { bytes_.append(size, '\0'); }
    void text(std::string_view text) { add(text.size(), text); }
    void text(std::u16string_view text) {
        add(text.size(), {reinterpret_cast<const char*>(text.data()), text.size() * 2});
    }

  private:
    template <class Value>
    void put(Value value) {
        bytes_.append(reinterpret_cast<const char*>(&value), sizeof value);
    }
    void add(std::size_t length, std::string_view bytes) {
        fits_ = fits_ && length <= std::numeric_limits<std::uint16_t>::max();
        put(static_cast<std::uint16_t>(length));
        texts_[textCount_++] = bytes;
    }

    std::string bytes_;
    std::array<std::string_view, 5> texts_;
    std::size_t textCount_ = 0;
    bool fits_ = true;
};

class BlockReader {
  public:
    // data: what follows the kind. Texts of code page 932 go on pointing into it.
    explicit BlockReader(ByteView data) : data_(data) {}

    // False when the call reaches over the end of its data.
    template <class Call>
    bool read(Call& call) {
        Call::block(call, *this);
        for (std::size_t i = 0; i < textCount_; ++i) {
            const Text& text = texts_[i];
            const ByteView bytes = take(std::size_t{text.length} * (text.wide ? 2 : 1));
            if (text.wide) {
                text.wide->resize(bytes.size() / 2);
                std::ranges::copy(bytes, reinterpret_cast<std::uint8_t*>(text.wide->data()));
            } else {
                *text.narrow = {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
            }
        }
        return whole_;
    }
    std::size_t used() const { return used_; }

    void int16(std::int32_t& value) { value = get<std::int16_t>(); }
    void int32(std::int32_t& value) { value = get<std::int32_t>(); }
    // Or a length, in 0.01 mm, as near to the page as what callers say.
    void place(std::int32_t& value) { value = nearPage(get<std::int32_t>()); }
    void gap(std::size_t size) { take(size); }
    void text(std::string_view& text) {
        texts_[textCount_++] = {get<std::uint16_t>(), &text, nullptr};
    }
    void text(std::u16string& text) {
        texts_[textCount_++] = {get<std::uint16_t>(), nullptr, &text};
    }

  private:
    struct Text {
        std::uint16_t length = 0;
        std::string_view* narrow = nullptr;
        std::u16string* wide = nullptr;
    };

    template <class Value>
    Value get() {
        Value value = 0;
        const ByteView bytes = take(sizeof value);
        if (!bytes.empty()) std::memcpy(&value, bytes.data(), sizeof value);
        return value;
    }
    ByteView take(std::size_t size) {
        whole_ = whole_ && size <= data_.size() - used_;
        if (!whole_) return {};
        used_ += size;
        return data_.subspan(used_ - size, size);
    }

    ByteView data_;
    std::size_t used_ = 0;
    std::array<Text, 5> texts_;
    std::size_t textCount_ = 0;
    bool whole_ = true;
};

}  // namespace ox
