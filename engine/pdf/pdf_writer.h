// Builds one PDF 1.4 document in memory, page by page, while a report is drawn.
//
// Coordinates are device units of 1/144 inch, y downwards from the top of the page, unless a name
// ends in 100 or 1000: then hundredths or thousandths of such a unit. Page sizes are in points.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "engine/pdf/dib.h"
#include "engine/pdf/face_reader.h"
#include "platform/types.h"

namespace ox {

struct PdfFontStyle {
    int height = 100;  // tenths of a point
    bool italic = false;
    bool bold = false;
    int widthPercent = 100;
    int angle = 0;  // degrees, counter-clockwise

    bool operator==(const PdfFontStyle&) const = default;
};

struct PdfFontMetrics {
    // Of a font whose cell is 100 units high.
    int ascent = 0;
    int descent = 0;
    int internalLeading = 0;
    int ascender = 0;  // typographic, in thousandths of an em
};

class PdfWriter {
  public:
    explicit PdfWriter(FaceReader readFace);
    ~PdfWriter();
    PdfWriter(const PdfWriter&) = delete;
    PdfWriter& operator=(const PdfWriter&) = delete;

    // Document. The ids are those of the runtime's string and number settings: 20 and 21 passwords
    // (owner, user), 22 to 28 document information, 29 a face to embed ("*" for all), 30 the device
    // context on which it is read, 41 the security revision, 42 to 45 permissions, 70 the width
    // formula of bold strokes. -1 when a face cannot be embedded, else 0.
    int setInfoString(int id, std::string_view text);
    void setFontMode(int mode);
    void setPageSize(int width, int height);
    void startDoc(std::string_view documentName);
    void endDoc();

    // The finished document's size and one more for the zero byte that ends it; 0 until endDoc has
    // run. A buffer must have room for that many bytes.
    std::size_t buildDocument(char* buffer) const;
    // The same bytes in pieces, so that a file needs no second copy. Stops when the sink says
    // false.
    bool writeDocument(const std::function<bool(std::string_view)>& sink) const;

    // Pages, in this order: startPage, beginPageContent, drawing, endPageContent, endPage.
    void startPage();
    void beginPageContent();
    void setPageTitle(std::u16string_view title);
    void endPageContent();
    void endPage();

    // Graphics state. Nothing is written for a value that is already in effect.
    void setLineWidth(int width100);
    void setDash(int penStyle);  // 0 solid, 1 to 4 dashed, 5 no pen
    void setLineCap(int cap);    // 0 round, 1 square, 2 flat
    void setLineJoin(int join);  // 0 round, 1 miter, 2 bevel
    void setPenColor(platform::COLORREF colour);
    void setBrushColor(platform::COLORREF colour);
    void setTextColor(platform::COLORREF colour);
    void setFillColor(platform::COLORREF colour);
    void setBkColor(platform::COLORREF colour);
    int setBkMode(int mode);  // 1 transparent, 2 opaque; -1 for anything else
    void setFillStyle(int engineStyle);
    int fillKind() const;  // 0 none, 1 solid, 2 to 5 greys and white, 6 to 11 hatches
    void setArcDirection(int direction);  // 1 counter-clockwise, else clockwise
    void setTextOutline(bool hollow);

    // Paths. Curves and lines collect; shapes paint at once with the current fill and pen.
    void beginPath();
    void moveTo(int x, int y);
    void lineTo(int x, int y);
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

    // Fonts and text. A face is selected first; then the form of it for the text that follows.
    // -1 when the face had to be embedded and cannot be; nothing is selected then.
    int selectFont(platform::HDC dc, std::string_view face, const PdfFontStyle& style);
    void selectFontA();  // multibyte text
    void selectFontW();  // UTF-16 text
    bool isEmbeddedFont() const;
    PdfFontMetrics fontMetrics() const;
    // Upright text in the text colour, whatever style the last selection had.
    void usePlainText();
    // One character with the top left corner of its cell at (x, y). -1 when the embedded face has
    // no glyph for it: `failed` then holds its first byte (sign-extended) or first unit.
    int textOut(int x, int y, std::string_view character, char16_t& failed);
    int textOutW(int x, int y, std::u16string_view character, char16_t& failed);

    // Pictures. 1 placed, -2 when the bitmap's format or size is not supported. The same picture
    // under the same name is stored once in the document.
    int drawDib(std::string_view name, int x, int y, int width, int height, const Dib& dib,
                std::uint32_t rasterOperation);

  private:
    struct State;
    std::unique_ptr<State> state;
};

}  // namespace ox
