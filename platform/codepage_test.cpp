/*
 * Checks the code page tables against the system's iconv, code by code, and then the cases where
 * the conversions have rules of their own: signs with several mappings, characters cut in half,
 * and damaged UTF-8. Expected texts written as plain literals rely on the source being in UTF-8.
 */
#include "platform/codepage.h"

#include <gtest/gtest.h>
#include <iconv.h>

#include "platform/types.h"

namespace platform::inline oxlayer {
namespace {

// Converts one character; an empty result means that the converter refused it or had no exact
// counterpart.
std::string convert(iconv_t converter, std::string text) {
    char out[16];
    char* from = text.data();
    char* to = out;
    std::size_t fromLeft = text.size(), toLeft = sizeof out;
    // Puts the converter back to its initial state, since it is shared by all codes and an earlier
    // one may have failed midway.
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    if (iconv(converter, &from, &fromLeft, &to, &toLeft) != 0 || fromLeft != 0) return {};
    return {out, to};
}

std::string bytesOf(std::uint16_t code) {
    return {static_cast<char>(code >> 8), static_cast<char>(code)};
}

TEST(CodePage932, EveryCodeAgreesWithTheSystemConverterBothWays) {
    const iconv_t decoder = iconv_open("UTF-8", "CP932");
    const iconv_t encoder = iconv_open("CP932", "UTF-8");
    int assigned = 0;
    for (std::uint32_t code = 0x8100; code < 0xFD00; ++code) {
        const std::string bytes = bytesOf(static_cast<std::uint16_t>(code));
        // Skips numbers that are not two-byte characters: a first byte outside the lead bytes or a
        // second one below 40.
        if (firstCharLength(bytes) != 2) continue;
        const std::string expected = convert(decoder, bytes);
        EXPECT_EQ(utf8From932(bytes), expected.empty() ? "?" : expected) << std::hex << code;
        if (expected.empty()) continue;
        ++assigned;
        // Compared with the system's encoder and not with the bytes at the start, because some
        // characters have several codes: EE E0 and FB FC are both U+9AD9.
        EXPECT_EQ(cp932FromUtf8(expected), convert(encoder, expected)) << std::hex << code;
    }
    // Codes that the system converter refuses are skipped above, so the count makes sure that the
    // expected number was compared both ways.
    EXPECT_EQ(assigned, 9604);
    iconv_close(decoder);
    iconv_close(encoder);
}

TEST(CodePage932, KeepsTheSignsOfTheOriginalPlatform) {
    struct Case {
        const char* bytes;
        const char16_t* text;
    };
    for (auto [bytes, text] : {Case{"\x5C\x7E", u"\\~"}, Case{"\x81\x60", u"\uFF5E"},
                               Case{"\x81\x7C", u"\uFF0D"}, Case{"\xF0\x40", u"\uE000"},
                               Case{"\xF9\xFC", u"\uE757"}, Case{"\xB1\xDF", u"\uFF71\uFF9F"},
                               Case{"\x87\x54", u"\u2160"}, Case{"\xFB\xFC", u"\u9AD9"}}) {
        EXPECT_EQ(utf16From932(bytes), text);
        EXPECT_EQ(cp932FromUtf16(text), bytes);
    }
    EXPECT_EQ(utf16From932("\xEE\xE0"), u"\u9AD9") << "a copy in the vendor rows is read too";
    EXPECT_EQ(cp932FromUtf16(u"\u301C\u2212\u00A5"), "\x81\x60\x81\x7C\x5C");
}

TEST(CodePage932, SubstitutesAndGoesOn) {
    // The surrogate pair gives one question mark, not two; the lone half at the end gives its own.
    EXPECT_EQ(cp932FromUtf16(u"a\U0001F600b\u0E01c\xD800"), "a?b?c?");
    EXPECT_EQ(utf16From932("a\x81\xFFz\x81"), u"a?z?");
    EXPECT_EQ(charFrom932(0x81), 0xFFFD);
    EXPECT_EQ(code932FromChar(0x0E01), 0);
}

// As host systems cut names by bytes.
TEST(CodePage932, HalfACharacterTakesNothingAlong) {
    // 83 5A is a whole character and the last 83 the first half of another. What follows must come
    // out untouched.
    for (const std::string_view behind : {"\t5", "12", "-500", "\r\n", "</text>", "?"})
        EXPECT_EQ(utf8From932(std::string("\x83\x5A\x83") += behind), std::string("セ?") += behind);
}

TEST(CodePage932, ReadersOfBarcodesGetNoHalfCharacter) {
    // In turn: a cut character in plain 932, one beside a vendor character that forces UTF-8, a
    // text already in UTF-8, and one from another code page.
    for (const auto& [text, given] :
         {std::pair{"\x83\x5A\x83,5", "\x83\x5A?,5"}, std::pair{"\x87\x40\x83,5", "\uFEFF①?,5"},
          std::pair{"日本語", "日本語"}, std::pair{"caf\xE9 5", "caf\xE9 5"}})
        EXPECT_EQ(markedForReaders(text), given);
}

TEST(CodePage932, SteppingStaysInsideTheText) {
    EXPECT_EQ(firstCharLength(std::string_view("\x82\xA0z", 3)), 2u);
    EXPECT_EQ(firstCharLength(std::string_view("\x82")), 1u);
    EXPECT_EQ(firstCharLength(std::string_view("\xB1z")), 1u);
    EXPECT_EQ(firstCharLength(std::string_view()), 0u);
    EXPECT_EQ(firstCharLength(u"\U00020B9Fz"), 2u);
    // The view ends between the halves of the pair.
    EXPECT_EQ(firstCharLength(std::u16string_view(u"\U00020B9F", 1)), 1u);
    EXPECT_EQ(firstCodePoint(u"\U00020B9Fz"), 0x20B9Fu);
}

TEST(Utf8, DamagedCharactersBecomeQuestionMarks) {
    // A stray continuation byte, forms longer than needed, a surrogate, a value past U+10FFFF, a
    // cut character and bytes that start none.
    for (const char* bad : {"\x80", "\xC0\xAF", "\xE0\x80\x80", "\xED\xA0\x80", "\xF4\x90\x80\x80",
                            "\xE3\x81", "\xFF", "\xF8\x88\x80\x80\x80"}) {
        EXPECT_FALSE(isValidUtf8(bad));
        // The replacement must stop before the lead byte of the next good character.
        EXPECT_EQ(utf16FromUtf8(std::string(bad) + "é"), u"?é");
        EXPECT_EQ(utf16FromUtf8(bad), u"?");
    }
    EXPECT_EQ(utf16FromUtf8("é\u3042\U00020B9F"), u"é\u3042\U00020B9F");
    EXPECT_EQ(utf8FromUtf16(u"é\u3042\U00020B9F"), "é\u3042\U00020B9F");
}

}  // namespace
}  // namespace platform::inline oxlayer
