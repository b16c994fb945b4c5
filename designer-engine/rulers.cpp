#include "designer-engine/rulers.h"

#include <string>

#include "engine/form/units.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "platform/font.h"
#include "platform/gdi.h"

namespace ox {

using platform::COLORREF;
using platform::HDC;
using platform::RECT;

namespace {

constexpr COLORREF kGrey = 0x808080;
constexpr COLORREF kWhite = 0xFFFFFF;

COLORREF inkColour() {
    return platform::GetSysColor(platform::COLOR_BTNTEXT);
}
// Beside the ticks, which look cut in by it: white along black ones.
COLORREF reliefColour() {
    return inkColour() ^ kWhite;
}

constexpr std::int32_t kLeastZoom = 25;  // below it a ruler is empty, at it every fifth tick shows

struct RulerScale {
    HDC dc;
    std::int64_t length;  // twips
    std::int64_t pitch;   // 0.01 twip
    std::int32_t pitchIndex;
    std::int32_t thickness;  // pixels
    std::int32_t tenthTick;  // tenths of the thickness
    std::int32_t firstTick;
    std::int32_t numberRoom;  // pixels that ten ticks need
    std::int32_t (*pixels)(const FormDocument&, std::int64_t);
    std::int32_t end;  // pixel of the last tick
};

class RulerFont {
  public:
    RulerFont(HDC dc, std::int32_t height)
        : dc_(dc),
          font_(platform::CreateFontA(height, 0, 0, 0, platform::FW_NORMAL, 0, 0, 0,
                                      platform::ANSI_CHARSET, 0, 0, 0, platform::FF_ROMAN,
                                      "Times New Roman")),
          previous_(platform::SelectObject(dc, font_)) {}
    ~RulerFont() {
        platform::SelectObject(dc_, previous_);
        platform::DeleteObject(font_);
    }
    RulerFont(const RulerFont&) = delete;
    RulerFont& operator=(const RulerFont&) = delete;

  private:
    HDC dc_;
    platform::HFONT font_;
    platform::HGDIOBJ previous_;
};

std::int32_t thickness(const FormDocument& document) {
    return twipsToPixels(document.designer.rulerSize, document.view.targetDpi);
}

void fill(HDC dc, std::int32_t right, std::int32_t bottom, std::int32_t background) {
    const RECT all{0, 0, right, bottom};
    platform::SetROP2(dc, platform::R2_COPYPEN);  // the mouse marks leave another
    platform::FillRect(dc, &all, platform::GetSysColorBrush(background));
}

// tick(pixel, length) for every tick.
template <class Tick>
void forTicks(const FormDocument& document, const RulerScale& ruler, Tick&& tick) {
    for (std::int64_t i = ruler.firstTick; i * ruler.pitch / 100 < ruler.length; ++i) {
        if (document.view.zoom == kLeastZoom && i % 5 != 0) continue;
        const std::int32_t tenths = i % 10 == 0 ? ruler.tenthTick : i % 5 == 0 ? 4 : 2;
        tick(ruler.pixels(document, i * ruler.pitch), ruler.thickness * tenths / 10);
    }
    tick(ruler.end, ruler.thickness * 2 / 10);
}

// number(text, pixel) for the ticks that have one.
template <class Number>
void forNumbers(const FormDocument& document, const RulerScale& ruler, Number&& number) {
    const std::int64_t room =
        ruler.pitch * 10 * document.view.zoom / 100 * document.view.targetDpi / 144000;
    if (room < ruler.numberRoom) return;
    const RulerFont font(ruler.dc, screenPixels(document, 13));
    platform::SetBkMode(ruler.dc, platform::TRANSPARENT);
    platform::SetTextColor(ruler.dc, inkColour());
    const bool dense = ruler.pitchIndex == 1 || ruler.pitchIndex == 2;
    const std::int32_t unit = ruler.pitchIndex == 1 ? 10 : ruler.pitchIndex == 2 ? 5 : 1;
    const std::int64_t first = ruler.firstTick ? (dense ? 5 : 10) : 0;
    for (std::int64_t i = first; i * ruler.pitch / 100 < ruler.length; i += dense ? 5 : 10)
        number(std::to_string(i * unit), ruler.pixels(document, i * ruler.pitch));
}

}  // namespace

std::int32_t drawHorizontalRuler(FormDocument& document, std::int32_t background) {
    const HDC dc = document.designer.horizontalRulerDc;
    const std::int32_t size = thickness(document);
    const std::int32_t right =
        twipsToPixels(document.designer.canvasWidth, document.view.targetDpi) + 1;
    const std::int32_t bottom = size + 1;
    const bool sections = document.form.isVariableLength();
    fill(dc, right, bottom, background);
    if (sections) {
        const auto edges = [&](std::int32_t in, COLORREF colour) {
            const CanvasPen pen(dc, platform::PS_SOLID, 0, colour);
            canvasLine(dc, in, bottom - 2 - in, right, bottom - 2 - in);
            canvasLine(dc, right - 1 - in, 0, right - 1 - in, bottom - 2);
            return static_cast<bool>(pen);
        };
        if (!edges(0, inkColour()) || !edges(1, kGrey)) return kCanvasNoPen;
    }
    if (document.view.zoom < kLeastZoom) return kCanvasDone;

    const RuledArea area = ruledArea(document, true);
    const RulerScale ruler{
        dc,
        area.width,
        area.pitchX,
        area.pitchIndexX,
        size,
        7,
        sections ? 1 : 0,
        screenPixels(document, 22),
        acrossPixels,
        pageTransform(document.context).x(static_cast<std::int32_t>(area.width))};
    for (const auto& [colour, shift] : {std::pair{inkColour(), 0}, {reliefColour(), 1}}) {
        const CanvasPen pen(dc, platform::PS_SOLID, 0, colour);
        if (!pen) return kCanvasNoPen;
        forTicks(document, ruler, [&](std::int32_t x, std::int32_t length) {
            canvasLine(dc, x + shift, 0, x + shift, length);
        });
    }
    forNumbers(document, ruler, [&](const std::string& text, std::int32_t x) {
        platform::TextOutA(dc, x + screenPixels(document, 3),
                           size * 3 / 10 - screenPixels(document, 2), text.data(),
                           static_cast<std::int32_t>(text.size()));
    });
    return kCanvasDone;
}

std::int32_t drawVerticalRuler(FormDocument& document, std::int32_t background) {
    const HDC dc = document.designer.verticalRulerDc;
    const std::int32_t size = thickness(document);
    const bool sections = document.form.isVariableLength();
    const std::int32_t height =
        sections
            ? static_cast<std::int32_t>(std::int64_t{document.form.section().header.labelHeight} *
                                        document.view.zoom / 100)
            : document.designer.canvasHeight;
    const std::int32_t bottom = twipsToPixels(height, document.view.targetDpi) + 1;
    const std::int32_t right = size + 1;
    fill(dc, right, bottom, background);
    if (sections) {
        const auto edges = [&](std::int32_t in, COLORREF colour) {
            const CanvasPen pen(dc, platform::PS_SOLID, 0, colour);
            canvasLine(dc, right - 2 - in, in, right - 2 - in, bottom - 2);
            canvasLine(dc, 0, bottom - 2 - in, size - in, bottom - 2 - in);
            return static_cast<bool>(pen);
        };
        if (!edges(0, inkColour()) || !edges(1, kGrey)) return kCanvasNoPen;
    }
    if (document.view.zoom < kLeastZoom) return kCanvasDone;

    const RuledArea area = ruledArea(document, true);
    const RulerScale ruler{
        dc,          area.height,
        area.pitchY, area.pitchIndexY,
        size,        6,
        0,           screenPixels(document, 13),
        downPixels,  pageTransform(document.context).y(static_cast<std::int32_t>(area.height))};
    for (const auto& [colour, shift] : {std::pair{inkColour(), 0}, {reliefColour(), 1}}) {
        const CanvasPen pen(dc, platform::PS_SOLID, 0, colour);
        if (!pen) return kCanvasNoPen;
        forTicks(document, ruler, [&](std::int32_t y, std::int32_t length) {
            canvasLine(dc, 0, y + shift, length, y + shift);
        });
    }
    forNumbers(document, ruler, [&](const std::string& text, std::int32_t y) {
        const std::int32_t x = text.size() == 1   ? screenPixels(document, 9)
                               : text.size() == 2 ? screenPixels(document, 4)
                                                  : -1;
        platform::TextOutA(dc, x, y + screenPixels(document, 2), text.data(),
                           static_cast<std::int32_t>(text.size()));
    });
    return kCanvasDone;
}

std::int32_t drawRulerCursor(FormDocument& document, platform::POINT at, const FigurePen& look) {
    const PageTransform page = pageTransform(document.context);
    const std::int32_t size = thickness(document);
    const auto draw = [&](HDC dc, std::int32_t x1, std::int32_t y1, std::int32_t x2,
                          std::int32_t y2) {
        platform::SetBkMode(dc, look.bkMode);
        platform::SetBkColor(dc, look.bkColour);
        platform::SetROP2(dc, look.rop2);
        const CanvasPen pen(dc, look.style, look.width, look.colour);
        canvasLine(dc, x1, y1, x2, y2);
        return static_cast<bool>(pen);
    };
    const std::int32_t x = page.x(at.x);
    const std::int32_t y = page.y(at.y);
    const bool drawn = draw(document.designer.horizontalRulerDc, x, 0, x, size) &&
                       draw(document.designer.verticalRulerDc, 0, y, size, y);
    return drawn ? kCanvasDone : kCanvasNoPen;
}

}  // namespace ox
