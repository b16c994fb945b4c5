/*
 * Gathers the glyphs that a document uses of each font and writes them as composite fonts with an
 * embedded subset. codeOf gives out two-byte codes while text is drawn; write then puts out the
 * widths, the map back to text and the font program, all in the order of those codes. So glyphs_
 * and texts_ must grow together, and writing has to wait until the last code is given.
 */
#include "platform/pdf/pdf_faces.h"

#include <algorithm>

#include "platform/codepage.h"
#include "platform/pdf/font_entries.h"
#include "platform/pdf/ttf_subset.h"

namespace platform::inline oxlayer {

namespace {

// Of a glyph. People who search type a letter and its mark as one character.
std::u16string searchedText(std::u16string_view text) {
    // A letter with something behind it is longer than its first character: "e" and U+0301 become
    // U+00E9 if the two compose, else the text stays as it is.
    const std::size_t letter = firstCharLength(text);
    const char32_t whole =
        letter < text.size() ? composedChar(firstCodePoint(text), text[letter]) : 0;
    return whole ? textOf(whole) : std::u16string(text);
}

}  // namespace

PdfFace::PdfFace(PdfObjects& objects, const GlyphFont& font)
    : objects_(objects),
      font_(font.face()),
      isBold_(font.isEmboldened()),
      face_(TrueTypeFace::shared(&font_)) {
    // Without a program no number is taken, so object_ stays 0 and PdfFaces::write passes the face
    // over.
    if (face_->hasProgram()) object_ = objects.add();
}

std::uint16_t PdfFace::codeOf(std::uint32_t glyph, std::u16string_view text) {
    // The text is part of the key: one glyph that stands for two texts gets two codes, so that
    // each is copied rightly.
    const auto [entry, isNew] = codes_.try_emplace({glyph, std::u16string(text)});
    if (isNew) {
        glyphs_.push_back(static_cast<int>(glyph));
        texts_.push_back(searchedText(text));
        // Taken after the push, so codes start at 1, as the width array and the map to text do.
        entry->second = static_cast<std::uint16_t>(glyphs_.size());
    }
    return entry->second;
}

void PdfFace::write() const {
    const std::string name = subsetName(*face_, object_);
    const int descendant = objects_.add();
    const int descriptor = objects_.add();
    const int characters = objects_.add();
    const int program = objects_.add();
    objects_.write(object_, "<<\r\n/Type /Font\r\n/Subtype /Type0\r\n/BaseFont /", name,
                   "\r\n/Encoding /Identity-H\r\n/DescendantFonts [ ", descendant,
                   " 0 R ]\r\n/ToUnicode ", characters, " 0 R\r\n>>\r\n");

    std::string widths;
    for (const int glyph : glyphs_)
        put(widths, perMilleWidth(static_cast<std::uint32_t>(glyph)), ' ');
    const std::string registry = objects_.text(descendant, std::string_view("Adobe"));
    const std::string ordering = objects_.text(descendant, std::string_view("Identity"));
    objects_.write(descendant, "<<\r\n/Type /Font\r\n/Subtype /CIDFontType2\r\n/BaseFont /", name,
                   "\r\n/CIDSystemInfo << /Registry ", registry, " /Ordering ", ordering,
                   " /Supplement 0 >>\r\n/CIDToGIDMap /Identity\r\n/W [ 1 [", widths,
                   "] ]\r\n/FontDescriptor ", descriptor, " 0 R\r\n>>\r\n");
    // An estimate from the weight, in whole numbers: 400 gives 37 + 50 = 87, 700 gives 115 + 50 =
    // 165.
    const int stem = face_->weight * face_->weight / (65 * 65) + 50;
    objects_.write(descriptor, "<<\r\n", descriptorEntries(*face_, name), "/StemV ", stem,
                   "\r\n/FontFile2 ", program, " 0 R\r\n>>\r\n");
    objects_.writeDeflated(characters, {}, unicodeMap(*face_, 1, 4, texts_));
    // With /CIDToGIDMap /Identity a code is also the glyph's index in the subset, so the glyphs go
    // in by the order of their codes.
    const std::string bytes = buildSubset(*face_, glyphs_, false, isBold_);
    std::string length;
    put(length, "/Length1 ", bytes.size(), "\r\n");
    objects_.writeDeflated(program, length, bytes);
}

PdfFace& PdfFaces::faceOf(const GlyphFont& font) {
    // The last one of a face is the one with room.
    const auto found = std::ranges::find_if(faces_.rbegin(), faces_.rend(),
                                            [&](const auto& face) { return face->isOf(font); });
    if (found != faces_.rend() && !(*found)->isFull()) return **found;
    // Held by pointer, so references given out earlier outlast the growth of the vector.
    return *faces_.emplace_back(std::make_unique<PdfFace>(objects_, font));
}

void PdfFaces::write() const {
    for (const auto& face : faces_)
        if (face->isUsable()) face->write();
}

}  // namespace platform::inline oxlayer
