#include "engine/pdf/embedded_font.h"

#include <algorithm>
#include <cctype>
#include <utility>

#include "platform/codepage.h"
#include "platform/pdf/ttf_subset.h"

namespace ox {

using platform::Hex;
using platform::kFirstSubsetCode;
using platform::nameText;
using platform::PdfObjects;
using platform::put;
using platform::TrueTypeFace;

namespace {

constexpr std::size_t kMostCharacters = 10;

std::string unicodeMap(const std::string& postScriptName,
                       const std::vector<std::u16string>& characters) {
    // In the map's own language the name may hold no brackets and the like.
    std::string name = postScriptName;
    std::erase_if(name, [](char letter) {
        return !std::isalnum(static_cast<unsigned char>(letter)) && letter != '-' && letter != '_';
    });
    std::string text;
    put(text,
        "/CIDInit /ProcSet findresource begin 12 dict begin begincmap\r\n"
        "/CIDSystemInfo\r\n<<\r\n/Registry (J",
        name, ") /Ordering (", name, ") /Supplement 0\r\n>> def\r\n/CMapName /", name,
        " def\r\n/CMapType 2 def\r\n1 begincodespacerange <", Hex{kFirstSubsetCode, 2}, "><",
        Hex{static_cast<std::uint32_t>(kFirstSubsetCode + characters.size() - 1), 2},
        "> endcodespacerange\r\n", characters.size(), " beginbfchar\r\n");
    std::uint32_t code = kFirstSubsetCode;
    for (const std::u16string& character : characters) {
        put(text, '<', Hex{code++, 2}, "><");
        for (const char16_t unit : character) put(text, Hex{unit, 4});
        put(text, '>');
    }
    return text.append(
        "endbfchar\r\nendcmap CMapName currentdict /CMap defineresource pop end end\r\n");
}

// Six letters before the name tell the parts of one face apart, as readers may keep fonts by name.
std::string subsetTag(int objectNumber) {
    std::string tag(6, 'A');
    for (std::size_t i = tag.size(); objectNumber > 0 && i-- > 0; objectNumber /= 26)
        tag[i] = static_cast<char>('A' + objectNumber % 26);
    return tag.append("+");
}

}  // namespace

EmbeddedFont::EmbeddedFont(PdfObjects& documentObjects,
                           std::shared_ptr<const TrueTypeFace> trueTypeFace)
    : objects_(documentObjects), face_(std::move(trueTypeFace)) {
    codeOf(u" ", face_->glyphOf(U' '));
}

EmbeddedFont::Code EmbeddedFont::codeOf(std::u16string_view character, int glyph) {
    const std::pair key(std::u16string(character), glyph);
    if (const auto known = codes_.find(key); known != codes_.end()) return known->second;
    if (subsets_.empty() || subsets_.back().characters.size() == kMostCharacters) {
        subsets_.push_back({objects_.add(), {}, {}});
        for (int i = 0; i < 3; ++i) objects_.add();
    }
    Subset& subset = subsets_.back();
    const Code code{subset.object, static_cast<char>(kFirstSubsetCode + subset.characters.size())};
    subset.characters.emplace_back(character);
    subset.glyphs.push_back(glyph);
    return codes_[key] = code;
}

void EmbeddedFont::write() const {
    for (const Subset& subset : subsets_) write(subset);
}

void EmbeddedFont::write(const Subset& subset) const {
    const int font = subset.object;
    const std::string name = subsetTag(font) + nameText(face_->postScriptName);
    std::string widths;
    for (const int glyph : subset.glyphs)
        put(widths, face_->perMille(face_->metrics(std::max(glyph, 0)).advance), ' ');
    objects_.write(font, "<<\r\n/Type /Font\r\n/Subtype /TrueType\r\n/Name /F", font,
                   "\r\n/BaseFont /", name, "\r\n/ToUnicode ", font + 2, " 0 R\r\n/FirstChar ",
                   kFirstSubsetCode, "\r\n/LastChar ", kFirstSubsetCode + subset.glyphs.size() - 1,
                   "\r\n/Widths [", widths, "]\r\n/FontDescriptor ", font + 1, " 0 R\r\n>>\r\n");

    const int stem = face_->weight * face_->weight / (65 * 65) + 50;
    objects_.write(font + 1, "<<\r\n", descriptorEntries(*face_, name), "/StemV ", stem,
                   "\r\n/FontFile2 ", font + 3, " 0 R\r\n>>\r\n");

    objects_.writeDeflated(font + 2, {}, unicodeMap(face_->postScriptName, subset.characters));
    const std::string program = buildSubset(*face_, subset.glyphs);
    std::string length;
    put(length, "/Length1 ", program.size(), "\r\n");
    objects_.writeDeflated(font + 3, length, program);
}

std::string descriptorEntries(const TrueTypeFace& face, std::string_view fontName) {
    // A viewer without the face takes one of the same kind: with serifs a Mincho, else a Gothic.
    constexpr int kFixedPitch = 1, kSerif = 2, kSymbolic = 4, kNonSymbolic = 32, kItalic = 64,
                  kBold = 262144;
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

}  // namespace ox
