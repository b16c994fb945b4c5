// Writes PDF text: pieces of text and numbers one after another, whatever the locale.
#pragma once

#include <charconv>
#include <concepts>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

namespace platform::inline oxlayer {

// A number with at most so many decimals (1 to 4) and no zeros at its end.
struct Real {
    double value;
    int decimals = 3;
};
// With all its digits. Those that do not count are the caller's to drop.
struct Exact {
    double value;
};
// Lowercase hexadecimal digits.
struct Hex {
    std::uint32_t value;
    int digits;
};

// What a piece may take, and the piece written to such a place; its end is the result.
constexpr std::size_t roomOf(std::string_view text) {
    return text.size();
}
template <std::size_t size>
constexpr std::size_t roomOf(const char (&)[size]) {
    return size - 1;
}
constexpr std::size_t roomOf(char) {
    return 1;
}
constexpr std::size_t roomOf(std::integral auto) {
    return 20;
}
constexpr std::size_t roomOf(Real) {
    return 20;
}
constexpr std::size_t roomOf(Exact) {
    return 40;
}
constexpr std::size_t roomOf(Hex hex) {
    return static_cast<std::size_t>(hex.digits);
}
char* putPiece(char* at, std::string_view text);
template <std::size_t size>
char* putPiece(char* at, const char (&text)[size]) {
    std::memcpy(at, text, size - 1);  // of a known size: a few instructions
    return at + size - 1;
}
inline char* putPiece(char* at, char letter) {
    *at = letter;
    return at + 1;
}
char* putPiece(char* at, std::integral auto number) {
    return std::to_chars(at, at + roomOf(number), number).ptr;
}
char* putPiece(char* at, Real real);
char* putPiece(char* at, Exact exact);
char* putPiece(char* at, Hex hex);

// Operators are short and many: each is made whole and then appended.
template <class... Pieces>
void put(std::string& out, const Pieces&... pieces) {
    const auto putAll = [&](char* at) {
        ((at = putPiece(at, pieces)), ...);
        return at;
    };
    char text[200];
    const std::size_t room = (roomOf(pieces) + ...);
    if (room <= sizeof text) {
        out.append(text, static_cast<std::size_t>(putAll(text) - text));
        return;
    }
    const std::size_t before = out.size();
    out.resize(before + room);
    char* const end = putAll(out.data() + before);
    out.resize(static_cast<std::size_t>(end - out.data()));
}

// Uppercase digits, two for each byte.
std::string hexDigits(std::string_view bytes);
// A name object's text: what is no regular character of PDF names stands as #xx.
std::string nameText(std::string_view name);

}  // namespace platform::inline oxlayer
