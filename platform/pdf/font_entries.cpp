/*
 * Builds the text that embedded fonts share in a PDF: the tagged name, the descriptor's entries
 * and the map from codes to Unicode. Each function returns a string of its own and keeps no state.
 * The descriptor's entries come without the brackets of a dictionary, so the caller can add
 * others.
 */
#include "platform/pdf/font_entries.h"

#include <algorithm>
#include <cctype>

#include "platform/pdf/put.h"

namespace platform::inline oxlayer {

std::string subsetName(const TrueTypeFace& face, int objectNumber) {
    std::string tag(6, 'A');
    // Writes the number in base 26 with A as zero, last digit at the end: 28 gives AAAABC. Tags
    // repeat only from 26 to the sixth on.
    for (std::size_t i = tag.size(); objectNumber > 0 && i-- > 0; objectNumber /= 26)
        tag[i] = static_cast<char>('A' + objectNumber % 26);
    return tag + '+' + nameText(face.embeddedName);
}

std::string descriptorEntries(const TrueTypeFace& face, std::string_view fontName) {
    // A viewer without the face takes one of the same kind: with serifs a Mincho, else a Gothic.
    constexpr int kFixedPitch = 1, kSerif = 2, kSymbolic = 4, kNonSymbolic = 32, kItalic = 64,
                  kBold = 262144;
    // Each value is a bit of its own, so the sum works like an or: an upright text face with
    // serifs gets 2 + 32 = 34.
    const int flags = (face.fixedPitch ? kFixedPitch : 0) + (face.serif ? kSerif : 0) +
                      (face.symbolic ? kSymbolic : kNonSymbolic) + (face.italic ? kItalic : 0) +
                      (face.bold ? kBold : 0);
    std::string text;
    put(text, "/Type /FontDescriptor\r\n/FontName /", fontName, "\r\n/Ascent ",
        face.perMille(face.ascender), "\r\n/CapHeight ", face.perMille(face.capHeight),
        "\r\n/Descent ", face.perMille(face.descender), "\r\n/Flags ", flags, "\r\n/FontBBox [",
        face.perMille(face.xMin), ' ', face.perMille(face.yMin), ' ', face.perMille(face.xMax), ' ',
        face.perMille(face.yMax), "]\r\n/ItalicAngle ", face.italicAngle, "\r\n");
    return text;
}

std::string unicodeMap(const TrueTypeFace& face, std::uint32_t firstCode, int digitsOfCode,
                       std::span<const std::u16string> characters) {
    // In the map's own language the name may hold no brackets and the like.
    std::string name = face.embeddedName;
    // The cast matters, because isalnum() is undefined for negative values of char.
    std::erase_if(name, [](char letter) {
        return !std::isalnum(static_cast<unsigned char>(letter)) && letter != '-' && letter != '_';
    });
    const auto code = [&](std::size_t index) {
        return Hex{static_cast<std::uint32_t>(firstCode + index), digitsOfCode};
    };
    std::string text;
    // Needs at least one character, as the range ends at the code of the last.
    put(text,
        "/CIDInit /ProcSet findresource begin 12 dict begin begincmap\r\n"
        "/CIDSystemInfo\r\n<<\r\n/Registry (J",
        name, ") /Ordering (", name, ") /Supplement 0\r\n>> def\r\n/CMapName /", name,
        " def\r\n/CMapType 2 def\r\n1 begincodespacerange <", code(0), "><",
        code(characters.size() - 1), "> endcodespacerange\r\n");
    constexpr std::size_t kMostInList = 100;  // as the format has it
    // 250 characters make lists of 100, 100 and 50, each with its own count in front.
    for (std::size_t first = 0; first < characters.size(); first += kMostInList) {
        const std::size_t end = std::min(characters.size(), first + kMostInList);
        put(text, end - first, " beginbfchar\r\n");
        for (std::size_t i = first; i < end; ++i) {
            put(text, '<', code(i), "><");
            // A code may stand for several UTF-16 units, such as a ligature or a surrogate pair;
            // they follow each other within one pair of brackets.
            for (const char16_t unit : characters[i]) put(text, Hex{unit, 4});
            put(text, '>');
        }
        put(text, "endbfchar\r\n");
    }
    return text.append("endcmap CMapName currentdict /CMap defineresource pop end end\r\n");
}

}  // namespace platform::inline oxlayer
