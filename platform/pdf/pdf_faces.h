// The faces of a document whose glyphs are named by two-byte codes: each is one font with the
// glyphs that were used.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/draw/glyph_font.h"
#include "platform/pdf/pdf_objects.h"
#include "platform/pdf/ttf_face.h"

namespace platform::inline oxlayer {

class PdfFace {
  public:
    PdfFace(PdfObjects& objects, const GlyphFont& font);

    bool isOf(const GlyphFont& font) const {
        return &font_ == &font.face() && isBold_ == font.isEmboldened();
    }
    // False for a face that cannot be embedded.
    bool isUsable() const { return object_ != 0; }
    int object() const { return object_; }
    bool isFull() const { return glyphs_.size() >= kMostGlyphs; }
    // For a glyph, and what readers copy of it.
    std::uint16_t codeOf(std::uint32_t glyph, std::u16string_view text);
    int perMilleWidth(std::uint32_t glyph) const {
        return face_->perMille(face_->metrics(static_cast<int>(glyph)).advance);
    }
    void write() const;

  private:
    static constexpr std::size_t kMostGlyphs = 0xF000;  // leaves codes for one text more

    PdfObjects& objects_;
    const FontFace& font_;
    const bool isBold_;  // made so, as the face has no bold letters
    std::shared_ptr<const TrueTypeFace> face_;
    int object_ = 0;
    std::map<std::pair<std::uint32_t, std::u16string>, std::uint16_t, std::less<>> codes_;
    std::vector<int> glyphs_;
    std::vector<std::u16string> texts_;
};

class PdfFaces {
  public:
    explicit PdfFaces(PdfObjects& objects) : objects_(objects) {}

    // With room for another text.
    PdfFace& faceOf(const GlyphFont& font);
    // At the end, when all glyphs are known.
    void write() const;

  private:
    PdfObjects& objects_;
    std::vector<std::unique_ptr<PdfFace>> faces_;
};

}  // namespace platform::inline oxlayer
