// The fonts of a PDF document. A face name becomes one of three things: one of the fourteen
// standard fonts, a Japanese composite font that the viewer supplies, or a face embedded in the
// document.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/pdf/embedded_font.h"
#include "engine/pdf/face_reader.h"
#include "platform/pdf/pdf_objects.h"

namespace ox {

// A character as the page's text operators want it.
struct PdfGlyph {
    int font = 0;
    bool upright = false;  // across the line of an "@" face, which runs down the page
    // In thousandths of an em: right of where others begin, and above.
    std::int16_t right = 0;
    std::int16_t up = 0;
    double slant = 0;  // of the italic letters that its face has; 0 for none
    std::uint8_t length = 0;
    std::array<char, 13> operand{};

    PdfGlyph() = default;
    PdfGlyph(int fontNumber, std::string_view text, double italicSlant = 0)
        : font(fontNumber), slant(italicSlant), length(static_cast<std::uint8_t>(text.size())) {
        text.copy(operand.data(), operand.size());
    }
    // The operand of "Tj".
    std::string_view text() const { return {operand.data(), length}; }
};

struct PdfFont {
    CellMetrics metrics;
    double slant = 0;  // as of InstalledFace
    bool japanese = false;
    bool vertical = false;
    bool embedded = false;
    std::string faceName;  // without "@"; empty where the font is one of the viewer alone
    int standardFont = 0;  // of western letters; object numbers, 0 for what the font does not have
    int multibyteFont = 0;
    int unicodeFont = 0;    // made when UTF-16 text first needs it
    int surrogateFont = 0;  // likewise, for characters of two units
    int descendant = 0;
    std::string baseName;
    // The glyphs that characters of one unit had last, each at the place of its lower bits.
    struct RecentGlyph {
        char16_t unit = 0;
        PdfGlyph glyph;
    };
    std::vector<RecentGlyph> recentGlyphs = std::vector<RecentGlyph>(256);
    std::unique_ptr<const ShownFace> shown;  // from the first question to the installed faces
    // What was asked of them.
    std::unordered_map<std::u16string, std::optional<PdfGlyph>> installed;
};

class PdfFonts {
  public:
    explicit PdfFonts(platform::PdfObjects& documentObjects) : objects_(documentObjects) {}

    // Begins a document: faces named before are embedded in it.
    void startDocument();
    // Fills the objects of the embedded faces.
    void endDocument();

    // Names a face to embed, "*" for all. False when it is missing or cannot be.
    bool embed(platform::HDC dc, const std::string& face);
    // Null when the face has to be embedded and cannot be; for a missing one another is. Those for
    // vertical writing always have to: viewers lack the vertical forms of other faces.
    PdfFont* select(platform::HDC dc, std::string_view face);
    // The face as it is already in the document, else as one that viewers supply.
    PdfFont* selectPlain(platform::HDC dc, std::string_view face);

    // Nothing when no face has a glyph for the character. One in UTF-16 may have a variation
    // selector.
    std::optional<PdfGlyph> glyphOf(PdfFont& font, std::string_view character);
    std::optional<PdfGlyph> glyphOf(PdfFont& font, std::u16string_view character);

  private:
    struct Face {
        InstalledFace installed;
        std::shared_ptr<const platform::TrueTypeFace> trueType;
    };
    const Face& faceOf(platform::HDC dc, const std::string& name);
    bool canEmbed(platform::HDC dc, const std::string& name);
    PdfFont* addFont(const std::string& name, PdfFont font);
    PdfFont* addEmbedded(const std::string& name);
    PdfFont* addStandard(const std::string& name);
    PdfFont* addWestern(const std::string& name, const Face& face);
    PdfFont* addComposite(const std::string& name, const Face& face);
    PdfFont* addReplacement(const std::string& name, const Face& face);
    std::optional<PdfGlyph> findGlyph(PdfFont& font, std::u16string_view character);
    std::optional<PdfGlyph> standardGlyph(PdfFont& font, std::u16string_view character);
    std::optional<PdfGlyph> installedGlyph(PdfFont& font, std::u16string_view character);
    std::optional<PdfGlyph> embedInstalled(PdfFont& font, std::u16string_view character);
    int unicodeFontOf(PdfFont& font, bool surrogates);
    EmbeddedFont* embeddedFace(const platform::FontFace& installed);

    platform::PdfObjects& objects_;
    platform::HDC device_ = 0;  // of the last selection
    bool documentOpen_ = false;
    bool embedAll_ = false;
    std::vector<std::string> namedFaces_;          // to embed in every document
    std::unordered_map<std::string, Face> faces_;  // read once, kept for further documents
    std::vector<std::unique_ptr<PdfFont>> fonts_;
    // Also those of single characters that the fonts above lack or cannot name.
    std::vector<std::unique_ptr<EmbeddedFont>> embedded_;
    std::unordered_map<std::string, PdfFont*> fontsByName_;
};

}  // namespace ox
