/*
 * Collects the characters of one face into small fonts while text is being laid down, and writes
 * those fonts as PDF objects at the end. Asking for a code reserves object numbers at once, so
 * that pages can name a font before its contents are known. A character first asked for after
 * writing would be missing from the document.
 */
#include "engine/pdf/embedded_font.h"

#include <algorithm>
#include <utility>

#include "platform/pdf/font_entries.h"
#include "platform/pdf/ttf_subset.h"

namespace ox {

using platform::kFirstSubsetCode;
using platform::PdfObjects;
using platform::put;
using platform::TrueTypeFace;

namespace {

constexpr std::size_t kMostCharacters = 10;

}  // namespace

EmbeddedFont::EmbeddedFont(PdfObjects& documentObjects,
                           std::shared_ptr<const TrueTypeFace> trueTypeFace)
    : objects_(documentObjects), face_(std::move(trueTypeFace)) {
    codeOf(u" ", face_->glyphOf(U' '));
}

// The key holds text and glyph, so one glyph that stands for two texts gets two codes, and each
// copies as its own text.
EmbeddedFont::Code EmbeddedFont::codeOf(std::u16string_view character, int glyph) {
    const std::pair key(std::u16string(character), glyph);
    if (const auto known = codes_.find(key); known != codes_.end()) return known->second;
    if (subsets_.empty() || subsets_.back().characters.size() == kMostCharacters) {
        // Nothing may be added between these four: write finds the other three at object + 1 to
        // object + 3.
        subsets_.push_back({objects_.add(), {}, {}});
        for (int i = 0; i < 3; ++i) objects_.add();
    }
    Subset& subset = subsets_.back();
    // Codes follow the order of arrival; the eleventh character starts again at the first code, in
    // a new font.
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
    const std::string name = subsetName(*face_, font);
    std::string widths;
    // One width for each code, in the same order. A negative glyph is measured as glyph 0.
    for (const int glyph : subset.glyphs)
        put(widths, face_->perMille(face_->metrics(std::max(glyph, 0)).advance), ' ');
    objects_.write(font, "<<\r\n/Type /Font\r\n/Subtype /TrueType\r\n/Name /F", font,
                   "\r\n/BaseFont /", name, "\r\n/ToUnicode ", font + 2, " 0 R\r\n/FirstChar ",
                   kFirstSubsetCode, "\r\n/LastChar ", kFirstSubsetCode + subset.glyphs.size() - 1,
                   "\r\n/Widths [", widths, "]\r\n/FontDescriptor ", font + 1, " 0 R\r\n>>\r\n");

    // An estimate from the weight alone: 400 gives 87, 700 gives 165.
    const int stem = face_->weight * face_->weight / (65 * 65) + 50;
    objects_.write(font + 1, "<<\r\n", descriptorEntries(*face_, name), "/StemV ", stem,
                   "\r\n/FontFile2 ", font + 3, " 0 R\r\n>>\r\n");

    objects_.writeDeflated(font + 2, {},
                           unicodeMap(*face_, kFirstSubsetCode, 2, subset.characters));
    const std::string program = buildSubset(*face_, subset.glyphs);
    std::string length;
    // The length before compression, which a reader needs besides that of the stream.
    put(length, "/Length1 ", program.size(), "\r\n");
    objects_.writeDeflated(font + 3, length, program);
}

}  // namespace ox
