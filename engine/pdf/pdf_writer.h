// Builds one PDF 1.4 document, page by page, while a report is drawn.
//
// Coordinates are device units of 1/144 inch, y downwards from the top of the page, unless a name
// ends in 100 or 1000: then hundredths or thousandths of such a unit. Page sizes are in points.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/pdf/dib.h"
#include "platform/font.h"
#include "platform/types.h"

namespace platform::inline oxlayer {
class PdfMetafiles;
class PdfObjects;
struct PdfProtection;
}  // namespace platform::inline oxlayer

namespace ox {

struct PdfFontStyle {
    int height = 100;  // tenths of a point
    bool italic = false;
    bool bold = false;
    double widthPercent = 100;  // of the natural width
    int angle = 0;              // degrees, counter-clockwise

    bool operator==(const PdfFontStyle&) const = default;
};

// What outlines and lines are drawn with.
struct PdfPen {
    static constexpr int kNone = 5;

    platform::COLORREF colour = 0;
    int width100 = 0;  // hundredths of a device unit
    int style = 0;     // 0 solid, 1 to 4 dashed, kNone
    int cap = 0;       // 0 round, 1 square, 2 flat
    int join = 0;      // 0 round, 1 miter, 2 bevel

    bool isNone() const { return style == kNone; }
    bool operator==(const PdfPen&) const = default;
};
// A cap or join that stays what it was for the object before. Bold and hollow characters are
// outlined with it, and the underlines of a text end like its characters.
constexpr int kAsBefore = -1;
constexpr PdfPen kNoPdfPen{.style = PdfPen::kNone, .cap = kAsBefore, .join = kAsBefore};

struct PdfFill {
    int kind = 0;  // 0 none, 1 solid, 2 to 5 greys and white, 6 to 11 hatches
    platform::COLORREF colour = 0;
};

class PdfPages;
class PdfFonts;
class PdfImages;
struct PdfFont;
struct PdfGlyph;

class PdfWriter {
  public:
    PdfWriter();
    ~PdfWriter();
    PdfWriter(const PdfWriter&) = delete;
    PdfWriter& operator=(const PdfWriter&) = delete;

    // Document. The ids are those of the runtime's string and number settings: 20 and 21 passwords
    // (owner, user), 22 to 28 document information, 41 the security revision, 42 to 45 permissions,
    // 70 the width formula of bold strokes. Document information and name are marked texts, see
    // platform/codepage.h.
    void setInfoString(int id, std::string_view text);
    // A face to embed, read on the device context; "*" for all. -1 when it cannot be, else 0.
    int embedFont(platform::HDC dc, std::string_view face);
    // By their sizes alone: without the leading. Else faces for vertical writing are always
    // embedded.
    void setFontMode(bool sizeBased);
    void setPageSize(int width, int height);
    void startDoc(std::string_view documentName);
    void endDoc();

    // The finished document's size and one more for the zero byte that ends it; 0 until endDoc has
    // run.
    std::size_t documentSize() const;
    // False when the document cannot be had.
    bool copyDocument(char* buffer) const;  // with room for that many bytes
    // The same bytes in pieces, until the sink says false.
    bool writeDocument(const std::function<bool(std::string_view)>& sink) const;

    // Pages, in this order: startPage, beginPageContent, drawing, endPageContent, endPage.
    void startPage();
    void beginPageContent();
    // Whether what is drawn from here on comes on other pages just so. Long parts of that kind are
    // stored once in the document, by their content.
    void setRepeated(bool repeated);
    void setPageTitle(std::u16string_view title);
    void endPageContent();
    void endPage();

    // Graphics state. It is written where something is drawn with it, as far as it has changed.
    void setPen(const PdfPen& pen);
    const PdfPen& currentPen() const { return pen_; }
    void setFill(const PdfFill& fill);
    // Solid and hatched characters have the text colour.
    void setTextFill(int kind);
    void setTextColor(platform::COLORREF colour);
    void setBkColor(platform::COLORREF colour);
    int setBkMode(int mode);              // 1 transparent, 2 opaque; -1 for anything else
    void setArcDirection(int direction);  // 1 counter-clockwise, else clockwise
    void setTextOutline(bool hollow);
    // Until endClip nothing is painted outside the rectangle. Clips do not nest.
    void beginClip(const platform::RECT& box);
    void endClip();

    // Paths. Curves and lines collect; shapes paint at once with the current fill and pen.
    void beginPath();
    void moveTo(double x, double y);
    void lineTo(double x, double y);
    void polyBezier(std::span<const platform::POINT> points);    // 3n + 1 points
    void polyBezierTo(std::span<const platform::POINT> points);  // 3n points
    void strokePath();
    void fillPath();
    void rectangle(int left, int top, int right, int bottom);
    void rectangle100(int left, int top, int right, int bottom);
    void rectangle1000(int left, int top, int right, int bottom);
    void ellipse(int left, int top, int right, int bottom);
    void polygon(std::span<const platform::POINT> points);
    void polyline(std::span<const platform::POINT> points);
    enum class ArcKind { Arc = 1, Pie = 2, Chord = 3 };
    // From the radial through `start` to that through `end`. A continuing arc extends the open path
    // and leaves the painting to the caller.
    void arc(ArcKind kind, bool continuing, const platform::RECT& box, platform::POINT start,
             platform::POINT end);

    // Fonts and text. -1 when the face had to be embedded and cannot be: viewers supply it then.
    int selectFont(platform::HDC dc, std::string_view face, const PdfFontStyle& style);
    // One character with the top left corner of its cell at (x, y), as a device context writes it
    // with the same font. -1 when the embedded face has no glyph for it: `failed` then holds its
    // first byte (sign-extended) or first unit.
    int textOut(double x, double y, std::string_view character, char16_t& failed);
    int textOutW(double x, double y, std::u16string_view character, char16_t& failed);
    // Each character advanced by its width in a font that has so many dots to a device unit.
    // Horizontal and in the text colour.
    void textOutByChars(const platform::FontRuler& font, double x, double y,
                        std::u16string_view text, int dots = 1);

    // Pictures. 1 placed, -2 when the bitmap's format or size is not supported. The same picture
    // under the same name is stored once in the document; one that is made has no name.
    int drawDib(std::string_view name, int x, int y, int width, int height, const Dib& dib,
                std::uint32_t rasterOperation);
    // Its lines, texts and pictures as printers show them. False when it could not be drawn.
    bool drawMetafile(platform::HENHMETAFILE metafile, int x, int y, int width, int height);

  private:
    static platform::COLORREF greyOf(int fillKind);
    static void putColour(std::string& out, platform::COLORREF colour);
    std::string catalog() const;
    std::string information() const;
    void writeOutlines();
    std::string ending() const;  // all that follows the objects

    bool isPageBlank() const;
    void useFillColour(platform::COLORREF colour);
    void usePen();
    void putHatch(platform::COLORREF colour);
    void putDash();

    void rectangleIn(double unit, int shrink, int left, int top, int right, int bottom);
    void putPoint(std::string& out, double x, double y) const;
    void putLines(std::span<const platform::POINT> points);

    int fontSize() const;
    void writeCharacter(double x, double y, const PdfGlyph& glyph);
    // How the selected font's characters stand to the corners of their cells, in points; made when
    // the first one is written.
    struct Placement {
        double slant = 0;  // to the right for each unit of height
        std::string turn;  // the first four numbers of the text matrix
        double x = 0, y = 0;
        struct {
            double x = 0, y = 0;
        } right, up;  // thousandths of an em along the glyph's own axes
    };
    const Placement& placementOf(const PdfGlyph& glyph);
    // isWhole: as a text object of its own.
    void putCharacter(std::string& out, double x, double y, const PdfGlyph& glyph,
                      bool isWhole = false);
    void fillCharacter(std::string_view operation);
    void strokeCharacter(std::string_view operation, double width, platform::COLORREF colour,
                         bool alsoFilled = false);
    double boldStroke() const;

    // Settings that outlive a document.
    std::unique_ptr<platform::PdfProtection> protection_;
    std::array<std::string, 7> info_;  // setting ids 22 to 28
    int pageWidth_ = 0;
    int pageHeight_ = 0;
    int pageTop_ = 0;  // of the open page, above the origin
    bool fontMode_ = false;
    bool wideBoldStrokes_ = false;

    // The document. The parts refer to the objects, which therefore come first.
    std::unique_ptr<platform::PdfObjects> objects_;
    std::unique_ptr<PdfPages> pages_;
    std::unique_ptr<PdfImages> images_;
    std::unique_ptr<PdfFonts> fonts_;
    std::unique_ptr<platform::PdfMetafiles> metafiles_;
    std::string documentName_;
    int securityObject_ = 0;
    bool complete_ = false;

    // The page's operators, and a path that waits to be painted.
    std::string content_;
    std::string path_;
    bool contentOpen_ = false;
    struct RepeatedPart {
        std::size_t begin;
        std::size_t end;
    };
    std::vector<RepeatedPart> repeatedParts_;  // of the operators
    bool repeated_ = false;                    // the last one is open

    // What is in effect on the page, as far as it is known.
    struct Effective {
        std::optional<platform::COLORREF> fill;
        PdfPen pen;
        int font = 0;
        int fontSize = 0;
    };
    Effective written_;
    std::optional<Effective> beforeClip_;  // and again after the clip

    // What the engine wants to draw with.
    PdfPen pen_;
    int fill_ = 0;
    platform::COLORREF fillColour_ = 0;
    platform::COLORREF textColour_ = 0;
    platform::COLORREF bkColour_ = 0xFFFFFF;
    bool opaque_ = true;
    bool clockwise_ = false;
    bool hollowText_ = false;

    PdfFont* font_ = nullptr;
    std::string face_;  // that font_ was asked for; empty when it had to stand in
    platform::HDC faceDc_ = 0;
    PdfFontStyle style_;

    struct {
        double value = 0;
        std::string text;
    } lastY_;
    std::array<Placement, 2> placements_;  // of glyphs along the line and upright ones
};

}  // namespace ox
