#include "platform/codepage.h"

#include <array>
#include <cstring>
#include <optional>
#include <vector>

#include "platform/codepage_932.h"
#include "platform/types.h"

namespace platform {

namespace {

constexpr char16_t kNone = 0xFFFD;
constexpr std::uint32_t kErrorParameter = 87;
constexpr std::uint32_t kErrorRoom = 122;
constexpr std::uint32_t kErrorCharacters = 1113;

// Characters that other mappings of Shift-JIS give for codes which have another one here. Texts
// from other systems hold them, and they mean the same sign.
constexpr struct {
    char16_t unit;
    std::uint16_t code;
} kRivals[] = {
    {0x00A2, 0x8191}, {0x00A3, 0x8192}, {0x00A5, 0x005C}, {0x00AC, 0x81CA}, {0x2014, 0x815C},
    {0x2016, 0x8161}, {0x203E, 0x007E}, {0x2212, 0x817C}, {0x301C, 0x8160},
};

int trailIndex(std::uint8_t trail) {
    if (trail < 0x40 || trail == 0x7F || trail > 0xFC) return -1;
    return trail - 0x40 - (trail > 0x7F ? 1 : 0);
}

std::uint16_t pairCode(std::uint8_t lead, int index) {
    return static_cast<std::uint16_t>(lead << 8 | (index + 0x40 + (index >= 0x3F ? 1 : 0)));
}

struct Tables {
    std::array<const char16_t*, 256> rows{};
    std::vector<std::uint16_t> codes = std::vector<std::uint16_t>(0x10000);

    Tables() {
        for (std::uint16_t byte = 0; byte < 0x100; ++byte)
            if (const char16_t unit = single(static_cast<std::uint8_t>(byte)); unit != kNone)
                codes[unit] = byte;
        for (std::size_t i = 0; i < kRowCount932; ++i)
            rows[kRows932[i].lead] = kRows932[i].characters;
        // A character with several codes goes back to the first of them, but the vendor rows ED
        // and EE, copies of FA to FC, are never chosen.
        for (std::size_t i = 0; i < kRowCount932; ++i)
            if (kRows932[i].lead != 0xED && kRows932[i].lead != 0xEE) addRow(kRows932[i]);
        for (char16_t unit = 0xE000; unit < 0xE758; ++unit)
            codes[unit] = pairCode(static_cast<std::uint8_t>(0xF0 + (unit - 0xE000) / 188),
                                   (unit - 0xE000) % 188);
        for (const auto& rival : kRivals) codes[rival.unit] = rival.code;
    }

    static char16_t single(std::uint8_t byte) {
        if (byte <= 0x80) return byte;
        if (byte >= 0xA1 && byte <= 0xDF) return static_cast<char16_t>(0xFF61 + byte - 0xA1);
        if (byte == 0xA0) return 0xF8F0;
        if (byte >= 0xFD) return static_cast<char16_t>(0xF8F1 + byte - 0xFD);
        return kNone;
    }

    char16_t pair(std::uint8_t lead, std::uint8_t trail) const {
        const int index = trailIndex(trail);
        if (index < 0) return kNone;
        if (lead >= 0xF0 && lead <= 0xF9)
            return static_cast<char16_t>(0xE000 + (lead - 0xF0) * 188 + index);
        return rows[lead] ? rows[lead][index] : kNone;
    }

  private:
    void addRow(const Row932& row) {
        for (int i = 0; i < static_cast<int>(kTrailCount932); ++i) {
            const char16_t unit = row.characters[i];
            if (unit != kNone && codes[unit] == 0) codes[unit] = pairCode(row.lead, i);
        }
    }
};

const Tables& tables() {
    static const Tables instance;
    return instance;
}

// Calls take(unit) for each character, kNone for codes without one.
template <class Take>
void decode932(std::string_view text, Take take) {
    const Tables& table = tables();
    for (std::size_t i = 0; i < text.size();) {
        const auto byte = static_cast<std::uint8_t>(text[i]);
        const std::size_t length = firstCharLength(text.substr(i));
        take(length == 2 ? table.pair(byte, static_cast<std::uint8_t>(text[i + 1]))
                         : Tables::single(byte));
        i += length;
    }
}

struct Encoded {
    std::string bytes;
    bool substituted = false;
};

Encoded encode932(std::u16string_view text, std::string_view substitute) {
    const Tables& table = tables();
    Encoded out;
    out.bytes.reserve(text.size() * 2);
    for (std::size_t i = 0; i < text.size();) {
        const std::size_t length = firstCharLength(text.substr(i));
        const std::uint16_t code = length == 1 ? table.codes[text[i]] : 0;
        if (code == 0 && text[i] != 0) {
            out.bytes += substitute;
            out.substituted = true;
        } else {
            if (code > 0xFF) out.bytes += static_cast<char>(code >> 8);
            out.bytes += static_cast<char>(code);
        }
        i += length;
    }
    return out;
}

// Length of the valid sequence at the start of text, its character in value; 0 when not valid.
std::size_t decodeUtf8(std::string_view text, char32_t& value) {
    const auto first = static_cast<std::uint8_t>(text[0]);
    if (first < 0x80) {
        value = first;
        return 1;
    }
    const std::size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
    if (first < 0xC2 || first > 0xF4 || text.size() < length) return 0;
    value = first & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        const auto next = static_cast<std::uint8_t>(text[i]);
        if ((next & 0xC0) != 0x80) return 0;
        value = value << 6 | (next & 0x3F);
    }
    const bool shortest = length == 2 || value >= (length == 3 ? 0x800u : 0x10000u);
    return shortest && value <= 0x10FFFF && (value < 0xD800 || value > 0xDFFF) ? length : 0;
}

template <class Char>
std::int32_t deliver(std::basic_string_view<Char> text, Char* out, std::int32_t size) {
    if (size == 0) return static_cast<std::int32_t>(text.size());
    if (text.size() > static_cast<std::size_t>(size)) {
        SetLastError(kErrorRoom);
        return 0;
    }
    std::copy(text.begin(), text.end(), out);
    return static_cast<std::int32_t>(text.size());
}

// The caller's text as a view; nothing when the arguments make no sense.
template <class Char>
std::optional<std::basic_string_view<Char>> textOf(std::uint32_t codePage, const Char* text,
                                                   std::int32_t length, const void* out,
                                                   std::int32_t size) {
    const bool known = codePage == CP_ACP || codePage == CP_SHIFT_JIS || codePage == CP_UTF8;
    if (!known || !text || length < -1 || length == 0 || size < 0 || (size > 0 && !out)) {
        SetLastError(kErrorParameter);
        return std::nullopt;
    }
    if (length == -1)
        return std::basic_string_view<Char>(text, std::char_traits<Char>::length(text) + 1);
    return std::basic_string_view<Char>(text, static_cast<std::size_t>(length));
}

}  // namespace

std::u16string utf16From932(std::string_view text) {
    std::u16string out;
    out.reserve(text.size());
    decode932(text, [&](char16_t unit) { out += unit == kNone ? u'?' : unit; });
    return out;
}

std::string cp932FromUtf16(std::u16string_view text) {
    return encode932(text, "?").bytes;
}

std::u16string utf16FromUtf8(std::string_view text) {
    std::u16string out;
    out.reserve(text.size());
    while (!text.empty()) {
        char32_t value = 0;
        const std::size_t length = decodeUtf8(text, value);
        if (length == 0) return {};
        if (value >= 0x10000) {
            out += static_cast<char16_t>(0xD7C0 + (value >> 10));
            out += static_cast<char16_t>(0xDC00 | (value & 0x3FF));
        } else {
            out += static_cast<char16_t>(value);
        }
        text.remove_prefix(length);
    }
    return out;
}

std::string utf8FromUtf16(std::u16string_view text) {
    std::string out;
    out.reserve(text.size() * 3);
    while (!text.empty()) {
        char32_t value = firstCodePoint(text);
        if (value >= 0xD800 && value <= 0xDFFF) value = kNone;
        if (value < 0x80) {
            out += static_cast<char>(value);
        } else {
            const int more = value < 0x800 ? 1 : value < 0x10000 ? 2 : 3;
            out += static_cast<char>((0xF00 >> (more + 1) & 0xFF) | value >> (6 * more));
            for (int i = more - 1; i >= 0; --i)
                out += static_cast<char>(0x80 | (value >> (6 * i) & 0x3F));
        }
        text.remove_prefix(firstCharLength(text));
    }
    return out;
}

std::string utf8From932(std::string_view text) {
    return utf8FromUtf16(utf16From932(text));
}
std::string cp932FromUtf8(std::string_view text) {
    return cp932FromUtf16(utf16FromUtf8(text));
}

bool isValidUtf8(std::string_view text) {
    while (!text.empty()) {
        char32_t value = 0;
        const std::size_t length = decodeUtf8(text, value);
        if (length == 0) return false;
        text.remove_prefix(length);
    }
    return true;
}

char16_t charFrom932(std::uint16_t code) {
    const auto low = static_cast<std::uint8_t>(code);
    return code < 0x100 ? Tables::single(low)
                        : tables().pair(static_cast<std::uint8_t>(code >> 8), low);
}

std::uint16_t code932FromChar(char16_t unit) {
    return tables().codes[unit];
}

bool isFullWidth(char32_t c) {
    if (c < 0x80 || (c >= 0xFF61 && c <= 0xFF9F)) return false;
    return c >= 0x2000 || code932FromChar(static_cast<char16_t>(c)) > 0xFF;
}

std::int32_t MultiByteToWideChar(std::uint32_t codePage, std::uint32_t flags, const char* text,
                                 std::int32_t length, char16_t* out, std::int32_t size) {
    const auto source = textOf(codePage, text, length, out, size);
    if (!source) return 0;
    std::u16string units;
    bool valid = true;
    if (codePage == CP_UTF8) {
        units = utf16FromUtf8(*source);
        valid = !units.empty();
    } else {
        units = utf16From932(*source);
        if (flags & MB_ERR_INVALID_CHARS)
            decode932(*source, [&](char16_t unit) { valid = valid && unit != kNone; });
    }
    if (!valid) {
        SetLastError(kErrorCharacters);
        return 0;
    }
    return deliver<char16_t>(units, out, size);
}

std::int32_t WideCharToMultiByte(std::uint32_t codePage, std::uint32_t, const char16_t* text,
                                 std::int32_t length, char* out, std::int32_t size,
                                 const char* defaultChar, std::int32_t* usedDefaultChar) {
    const auto source = textOf(codePage, text, length, out, size);
    if (!source) return 0;
    if (usedDefaultChar) *usedDefaultChar = 0;
    if (codePage == CP_UTF8) return deliver<char>(utf8FromUtf16(*source), out, size);
    const Encoded encoded = encode932(*source, defaultChar ? defaultChar : "?");
    if (usedDefaultChar) *usedDefaultChar = encoded.substituted;
    return deliver<char>(encoded.bytes, out, size);
}

}  // namespace platform
