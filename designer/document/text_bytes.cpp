/*
 * Converts text between UTF-16 and code page 932, measures and cuts it by its bytes there, and
 * tidies typed or pasted text. Measuring and cutting use the same conversion as toBytes, so a
 * length found here is the length that is written. The functions share no state. The guess at
 * UTF-8 works on raw bytes, before anything is decoded.
 */
#include "designer/document/text_bytes.h"

#include <algorithm>
#include <cstdint>

#include "platform/codepage.h"

namespace designer {
namespace {

// A view into the storage of the text, without a copy: valid only while that text lives and stays
// unchanged.
std::u16string_view units(const QString& text) {
    return {reinterpret_cast<const char16_t*>(text.utf16()), static_cast<std::size_t>(text.size())};
}

}  // namespace

QByteArray toBytes(const QString& text) {
    return QByteArray::fromStdString(platform::cp932FromUtf16(units(text)));
}

QString fromBytes(QByteArrayView bytes) {
    return QString::fromStdU16String(
        platform::utf16From932({bytes.data(), static_cast<std::size_t>(bytes.size())}));
}

int byteLength(const QString& text) {
    return static_cast<int>(platform::cp932FromUtf16(units(text)).size());
}

// Takes whole characters while their bytes fit. With "漢字ab" and 3 bytes, 漢 leaves 1 and 字 would
// leave -1, so only 漢 is kept. Bytes are counted in the code page, but taken counts UTF-16 units,
// which is what left() needs; a surrogate pair goes in one step and is never split.
QString leftBytes(const QString& text, int bytes) {
    std::u16string_view rest = units(text);
    qsizetype taken = 0;
    while (!rest.empty()) {
        const std::size_t character = platform::firstCharLength(rest);
        bytes -= static_cast<int>(platform::cp932FromUtf16(rest.substr(0, character)).size());
        if (bytes < 0) break;
        taken += static_cast<qsizetype>(character);
        rest.remove_prefix(character);
    }
    return text.left(taken);
}

// Goes unit by unit, so a character outside the basic plane fails at its first surrogate. The
// result 0 means "no code", therefore U+0000 itself has to be let through before the lookup.
bool fitsCodePage(const QString& text) {
    for (const QChar unit : text)
        if (unit.unicode() != 0 && platform::code932FromChar(unit.unicode()) == 0) return false;
    return true;
}

bool looksLikeUtf8(std::string_view text) {
    // Capitals also stand in codes beside katakana.
    const auto isLetter = [](char byte) { return byte >= 'a' && byte <= 'z'; };
    const auto isDigit = [](char byte) { return byte >= '0' && byte <= '9'; };
    // Whether the byte at this place speaks for UTF-8 rather than katakana. A two-byte character
    // needs support from its neighbours: the é of "café" counts because of the f before it, while
    // an é alone does not.
    const auto tells = [&](std::size_t at) {
        const auto byte = static_cast<std::uint8_t>(text[at]);
        if (byte >= 0xE0) return true;
        if (at + 1 == text.size()) return false;
        const auto next = static_cast<std::uint8_t>(text[at + 1]);
        // "¥" would be "ﾂ･", "°" behind digits "ﾂｰ" and a capital like "É" a "ﾃ" before half a
        // kanji.
        if (byte == 0xC2 && (next == 0xA5 || (next == 0xB0 && at > 0 && isDigit(text[at - 1]))))
            return true;
        if (byte == 0xC3 && next < 0xA0) return true;
        // From "À" on; two bytes on there is the next character.
        return byte >= 0xC3 && byte <= 0xC9 &&
               ((at > 0 && isLetter(text[at - 1])) ||
                (at + 2 < text.size() && isLetter(text[at + 2])));
    };
    bool told = false;
    for (std::size_t at = 0; at < text.size() && !told; ++at) told = tells(at);
    // One telling place is not enough, the whole text must be valid too. Plain ASCII tells nothing
    // and gives false.
    return told && platform::isValidUtf8(text);
}

// Compatibility normalization works in both directions: wide digits become narrow, but half-width
// katakana become full-width. It therefore suits numbers, not general text.
QString halfWidth(const QString& typed) {
    return typed.normalized(QString::NormalizationForm_KC);
}

// Expects LF alone. An LF that already follows a CR gets another one.
QString withCrLf(QString text) {
    return text.replace('\n', QStringLiteral("\r\n"));
}

// Walks back over breaks and blanks, but moves the end only at a break. So "ab \r\n  " becomes "ab
// ", keeping the blank before the break, and "ab  " without any break stays as it is.
QString trimBreaks(QString text) {
    qsizetype end = text.size();
    for (qsizetype i = end - 1; i >= 0; --i) {
        const bool isBreak = text[i] == u'\r' || text[i] == u'\n';
        if (!isBreak && text[i] != u' ') break;
        if (isBreak) end = i;
    }
    text.truncate(end);
    return text;
}

QString trimBlanks(const QString& text) {
    qsizetype begin = 0;
    qsizetype end = text.size();
    while (begin < end && text[begin] == u' ') ++begin;
    while (end > begin && text[end - 1] == u' ') --end;
    return text.mid(begin, end - begin);
}

}  // namespace designer
