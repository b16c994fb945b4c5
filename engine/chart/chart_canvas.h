// What all chart drawers share: lengths, pens, brushes, figures and the three fonts of a chart. On
// a PDF job every figure also reaches the PDF writer, the filling and the outline one by one.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/chart/chart_params.h"
#include "engine/output/device.h"
#include "engine/output/text_state.h"
#include "engine/paint/object_clip.h"

namespace ox {

constexpr std::int32_t kSolidChartFill = 1;
constexpr std::int32_t kGreyChartFill = 3;
constexpr std::int32_t kLightGreyChartFill = 4;
constexpr std::int32_t kWhiteChartFill = 5;
constexpr std::int32_t kBlackChartFill = 12;

// The brush of a chart fill, 0 to 11 as for objects and 12 black; 0 for others. The caller owns it.
platform::HBRUSH chartBrush(OutputContext&, std::int32_t kind, platform::COLORREF colour);

enum class ChartText { kSeries, kValue, kCategory };

struct ChartLabel {
    std::string text;
    platform::COLORREF colour;
    platform::RECT box;  // from the corner of the text; as high as its letters
};
// Of the height of a font.
constexpr std::int32_t letterHeight(std::int32_t height) {
    return height - height / 8;
}
constexpr std::int32_t digitHeight(std::int32_t height) {
    return height - height / 4;
}

class ChartCanvas {
  public:
    // The pen and the brush that are selected come back with the destructor. Hatches begin at the
    // chart's corner, wherever the object before it has left them.
    ChartCanvas(OutputContext&, const ChartParams&);
    ~ChartCanvas();
    ChartCanvas(const ChartCanvas&) = delete;
    ChartCanvas& operator=(const ChartCanvas&) = delete;

    OutputContext& context() const { return context_; }
    std::int32_t length(std::int32_t hundredthMm) const;   // device pixels at the zoom
    std::int32_t screenPixels(std::int32_t pixels) const;  // of 96 dpi; a PDF has them as they are
    bool takesPictures() const;  // in place of figures: not in a PDF, nor in high-speed printing
    platform::RECT rectOf(const ChartParams&) const;  // right and bottom: width and height
    std::int32_t pageEnd() const;  // at the right, without the edge that printers do not reach

    // One pixel wide on devices with pixels. False when it cannot be made.
    bool selectChartPen(std::int32_t style, platform::COLORREF colour);
    bool selectChartBrush(std::int32_t kind, platform::COLORREF colour);
    void setBackground(platform::COLORREF colour);  // opaque, behind hatches and dashes

    // Outlined with the pen and filled with the brush.
    void rectangle(std::int32_t left, std::int32_t top, std::int32_t right, std::int32_t bottom);
    void ellipse(const platform::RECT& box);
    void pie(const platform::RECT& box, platform::POINT start, platform::POINT end);
    void polygon(std::span<const platform::POINT>);
    // Any figure: draws by device calls, and is called once more for the outline in a PDF.
    template <typename Draw>
    void figure(Draw draw) {
        if (!pdf_) return draw();
        usePdfBrush();
        draw();
        usePdfPen();
        draw();
    }
    // With a fill of form objects; `otherwise` is the chart fill when it has none.
    bool polygon(std::span<const platform::POINT>, const ChartFill&, std::int32_t otherwise);
    void line(std::span<const platform::POINT>);
    void line(platform::POINT from, platform::POINT to);

    void clip(const platform::RECT&);
    void endClip();

    bool createFonts(const ChartParams&);
    bool hasFont(ChartText which) const { return fontOf(which).font.get() != 0; }
    platform::SIZE digit(ChartText which) const { return fontOf(which).digit; }  // 0 without font
    bool isNarrow(ChartText which) const { return fontOf(which).narrow; }
    // Marked texts, see platform/codepage.h.
    platform::SIZE extent(ChartText which, std::string_view text);
    // Makes the font smaller where such a label has more than `room` pixels.
    void narrow(ChartText which, std::string_view label, std::int32_t room);
    // The top left corner of the text; nothing behind the letters.
    void text(ChartText which, platform::COLORREF colour, std::int32_t x, std::int32_t y,
              std::string_view text);
    // Texts beside or above each other. Where they would lie on the next one, only every second,
    // third ... is written; names first get smaller, as long as they can be read, and then narrow.
    using LabelOf = std::function<ChartLabel(std::int32_t)>;
    void names(ChartText which, std::int32_t count, const LabelOf& label);
    void numbers(ChartText which, std::int32_t count, const LabelOf& label);

  private:
    struct Font {
        OwnedFont font;
        std::string face;
        std::int32_t size = 0;       // points
        std::int32_t pdfHeight = 0;  // tenths of a point
        bool narrow = false;         // letters of 60 % of their width, in whole pixels
        double widthPercent = 100;
        platform::SIZE digit;
    };
    Font& fontOf(ChartText which) { return fonts_[static_cast<std::size_t>(which)]; }
    const Font& fontOf(ChartText which) const { return fonts_[static_cast<std::size_t>(which)]; }
    bool createFont(ChartText which, const ChartFont&, std::int32_t pdfHeight);
    void resize(ChartText which, std::int32_t size);
    void useFont(ChartText which);
    void usePdfPen();
    void usePdfBrush();

    OutputContext& context_;
    PdfWriter* const pdf_;
    const platform::POINT corner_;
    const SelectedObject pen_;
    const SelectedObject brush_;
    std::int32_t penStyle_ = 0;
    platform::COLORREF penColour_ = 0;
    std::int32_t fillKind_ = kSolidChartFill;
    platform::COLORREF fillColour_ = 0;
    std::array<Font, 3> fonts_;
    std::vector<OwnedFont> replacedFonts_;
    platform::HGDIOBJ selectedFont_ = 0;
    ObjectPair savedFont_;
    std::optional<InnerClip> clip_;
};

// Centred on the point. Kinds as in ChartSeries.
bool drawChartMarker(ChartCanvas&, platform::POINT at, std::int32_t size, std::int32_t kind,
                     platform::COLORREF backColour, platform::COLORREF foreColour,
                     std::int32_t fillKind);

}  // namespace ox
