/*
 * Turns the lengths, figures and texts of a chart into device calls and, on a PDF job, into calls
 * of the PDF writer too. A caller first selects a pen, a brush and a background, which stay
 * current for the figures and lines that follow; the style and colour are also kept in members,
 * because the writer is told them again before it gets a shape. Fonts are made by createFonts and
 * selected by text() itself when they are needed. Rows of labels are laid out through a callback
 * that measures with the current font, so names() and numbers() can change the size or the
 * interval and simply ask again.
 */
#include "engine/chart/chart_canvas.h"

#include <algorithm>
#include <utility>

#include "engine/output/context.h"
#include "engine/output/draw_state.h"
#include "engine/output/page_size.h"
#include "engine/output/restored.h"
#include "engine/output/shadow_page.h"
#include "engine/output/text_state.h"
#include "engine/paint/colour.h"
#include "engine/paint/fill.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/fonts.h"
#include "platform/codepage.h"
#include "platform/font.h"
#include "platform/rect.h"

namespace ox {

using platform::COLORREF;
using platform::POINT;
using platform::RECT;

namespace {

// The limit for shrinking: narrow() and names() do not go below it, but a chart that asks for a
// smaller font gets it.
constexpr std::int32_t kSmallestFont = 4;  // points

// Hue, lightness and saturation are moved up by 50 to fit an unsigned byte: -50 becomes 0, -20
// becomes 30. The other values are cut to a byte as they are.
ExtendedDrawAttributes attributesOf(const ChartFill& fill) {
    const auto byte = [](std::int32_t value) { return static_cast<std::uint8_t>(value); };
    ExtendedDrawAttributes attributes{};
    attributes.texHue = byte(fill.textureHue + 50);
    attributes.texLightness = byte(fill.textureLightness + 50);
    attributes.texSaturation = byte(fill.textureSaturation + 50);
    attributes.gradColors = byte(fill.gradientMode);
    attributes.gradShade = byte(fill.gradientLightness);
    attributes.gradVariant = byte(fill.gradientVariant);
    attributes.gradColor1 = static_cast<COLORREF>(fill.gradientColour1);
    attributes.gradColor2 = static_cast<COLORREF>(fill.gradientColour2);
    return attributes;
}

// Works on its own copy, so the chart's parameters keep their colours for a later output in
// colour.
ChartFill inGreys(ChartFill fill) {
    for (std::int32_t* const colour :
         {&fill.colour1, &fill.colour2, &fill.gradientColour1, &fill.gradientColour2})
        *colour = static_cast<std::int32_t>(greyOf(static_cast<COLORREF>(*colour)));
    return fill;
}

// Whether one of every so many labels lies on the next one.
bool meet(std::int32_t count, std::int32_t every, const ChartCanvas::LabelOf& label) {
    // Starts empty, so the first label meets nothing. With every = 2, label 2 is compared with 0,
    // then 4 with 2; a blank label in between leaves the last visible box in place.
    RECT before{};
    for (std::int32_t i = 0; i < count; i += every) {
        const RECT box = label(i).box;
        if (!platform::isEmpty(platform::intersection(before, box))) return true;
        if (!platform::isEmpty(box)) before = box;  // blank ones hide nothing
    }
    return false;
}

// Days, years and the like: who reads some of them knows the others.
bool areCounted(std::int32_t count, const ChartCanvas::LabelOf& label) {
    // One name that does not begin with a digit, plain or full-width, decides against it. Empty
    // names do not count, so a row of nothing but empty ones passes.
    for (std::int32_t i = 0; i < count; ++i) {
        const std::u16string name = platform::utf16FromMarked(label(i).text);
        if (!name.empty() && name.find_first_of(u"0123456789０１２３４５６７８９") != 0)
            return false;
    }
    return true;
}

}  // namespace

platform::HBRUSH chartBrush(OutputContext& context, std::int32_t kind, COLORREF colour) {
    // A stock object, which GDI lets a caller delete without harm, so callers can treat it like
    // the brushes created below.
    if (kind == kBlackChartFill) return platform::GetStockObject(platform::BLACK_BRUSH);
    return kind < kBlackChartFill ? createFillBrush(context, kind, colour) : 0;
}

ChartCanvas::ChartCanvas(OutputContext& context, const ChartParams& chart)
    : context_(context),
      pdf_(pdfOf(context)),
      corner_(pageTransform(context).point(chart.x, chart.y)),
      pen_(context, platform::CreatePen(platform::PS_SOLID, 1, 0)),
      brush_(context, platform::CreateSolidBrush(0)) {}

// The body runs before the members are destroyed. The device therefore has its former font back
// before fonts_ and replacedFonts_ delete theirs; a font that is still selected must not be
// deleted.
ChartCanvas::~ChartCanvas() {
    if (selectedFont_) devRestoreObject(context_, savedFont_);
}

// Calculated in 64 bits and cut down at both divisions. 1000 (10 mm) at 100 % and 600 dpi gives
// 1000 * 600 / 2540 = 236 pixels.
std::int32_t ChartCanvas::length(std::int32_t hundredthMm) const {
    return static_cast<std::int32_t>(std::int64_t{hundredthMm} * context_.view.zoom / 100 *
                                     context_.view.targetDpi / 2540);
}

std::int32_t ChartCanvas::pageEnd() const {
    constexpr std::int32_t kUnreachable = 283;  // twips: 5 mm
    // Far beyond any window, yet small enough that adding pixel positions to it does not overflow
    // 32 bits.
    constexpr std::int32_t kFar = 1 << 28;
    const PageParameters& page = context_.form.page();
    std::int64_t width = paperSize(context_).width;
    if (page.paperWidth <= 0) {  // without a form the page is the window, or the printer's sheet
        if (context_.outputKind == OutputKind::kWindow) return kFar;
        // The device tells its sheet in pixels, the sum below is in twips: 4960 pixels at 600 dpi
        // are 1440 * 4960 / 600 = 11904 twips.
        if (context_.outputKind == OutputKind::kPrinter)
            width = std::int64_t{1440} *
                    platform::GetDeviceCaps(context_.view.targetDc, platform::PHYSICALWIDTH) /
                    context_.view.targetDpi;
    }
    return pageTransform(context_).x(width - page.marginLeft - kUnreachable -
                                     context_.view.printOffsetX);
}

std::int32_t ChartCanvas::screenPixels(std::int32_t pixels) const {
    if (context_.outputKind == OutputKind::kPdf) return pixels;
    // Multiplied by the pixels before the division by 96, to lose less: at 600 dpi and 100 %, 1
    // gives 6, but 3 gives 18 and 5 gives 31.
    return context_.view.targetDpi * context_.view.zoom / 100 * pixels / 96;
}

bool ChartCanvas::takesPictures() const {
    return context_.outputKind != OutputKind::kPdf && !context_.highSpeedPrint;
}

RECT ChartCanvas::rectOf(const ChartParams& chart) const {
    const auto size = [this](std::int32_t twips) {
        return static_cast<std::int32_t>(std::int64_t{twips} * context_.view.zoom / 100 *
                                         context_.view.targetDpi / 1440);
    };
    const PageTransform page = pageTransform(context_);
    return {page.x(chart.x), page.y(chart.y), size(chart.width), size(chart.height)};
}

// Style and colour are noted only after the pen was made, so after a failure the members still
// describe the pen that is selected. usePdfPen reads them.
bool ChartCanvas::selectChartPen(std::int32_t style, COLORREF colour) {
    const platform::HPEN pen = platform::CreatePen(style, 0, colour);
    if (!pen) return false;
    devSelectObject(context_, pen);
    penStyle_ = style;
    penColour_ = colour;
    return true;
}

bool ChartCanvas::selectChartBrush(std::int32_t kind, COLORREF colour) {
    const platform::HBRUSH brush = chartBrush(context_, kind, colour);
    if (!brush) return false;
    devSelectObject(context_, brush);
    // Set again with each new brush, so that hatches of neighbouring bars line up from the same
    // corner.
    devSetBrushOrgEx(context_, corner_.x, corner_.y);
    // The writer gets black as a solid fill of colour 0, since the kind for black is one that only
    // chartBrush translates.
    fillKind_ = kind == kBlackChartFill ? kSolidChartFill : kind;
    fillColour_ = kind == kBlackChartFill ? 0 : colour;
    return true;
}

void ChartCanvas::setBackground(COLORREF colour) {
    devSetBkMode(context_, platform::OPAQUE);
    devSetBkColor(context_, colour);
}

void ChartCanvas::usePdfPen() {
    constexpr int kFlatCap = 2, kBevelJoin = 2;
    pdf_->setPen({penColour_, 0, penStyle_, kFlatCap, kBevelJoin});
    pdf_->setTextFill(0);
}

void ChartCanvas::usePdfBrush() {
    // Without a pen, or the filling pass of figure() would draw edges that the outline pass draws
    // again.
    pdf_->setPen(kNoPdfPen);
    pdf_->setFill({fillKind_, fillColour_});
}

void ChartCanvas::rectangle(std::int32_t left, std::int32_t top, std::int32_t right,
                            std::int32_t bottom) {
    // On a PDF job the lambda runs twice, for the filling and for the outline, so it must do
    // nothing but draw.
    figure([&] { devRectangle(context_, left, top, right, bottom); });
}

void ChartCanvas::ellipse(const RECT& box) {
    figure([&] { devEllipse(context_, box.left, box.top, box.right, box.bottom); });
}

void ChartCanvas::pie(const RECT& box, POINT start, POINT end) {
    figure([&] { devPie(context_, box, start, end); });
}

void ChartCanvas::polygon(std::span<const POINT> points) {
    figure([&] { devPolygon(context_, points); });
}

bool ChartCanvas::polygon(std::span<const POINT> points, const ChartFill& given,
                          std::int32_t otherwise) {
    // Everything below uses this copy, so the device and the PDF writer get the same greys when
    // the job is not in colour.
    const ChartFill fill = context_.colourMode ? given : inGreys(given);
    // A negative style means that the face has no fill of its own. The chart brush selected here
    // stays current after the call, unlike the pattern brush below.
    if (fill.style < 0) {
        if (!selectChartBrush(otherwise, 0)) return false;
        polygon(points);
        return true;
    }
    const FillRequest request{fill.style, static_cast<COLORREF>(fill.colour1),
                              static_cast<COLORREF>(fill.colour2), platform::cornersAround(points)};
    setBackground(request.backColour);
    const platform::HBRUSH brush = selectPatternBrush(context_, attributesOf(fill), request);
    if (!brush) return false;
    const SelectedObject selected(context_, brush);
    if (!pdf_ || fill.style <= kLastPdfFill) {
        // figure() hands these members to the writer, so they must describe the pattern brush
        // while the polygon is drawn. They are put back because the chart brush is current again
        // once `selected` is gone.
        const std::int32_t kind = std::exchange(fillKind_, fill.style);
        const COLORREF colour = std::exchange(fillColour_, request.fillColour);
        polygon(points);
        fillKind_ = kind;
        fillColour_ = colour;
        return true;
    }
    // The writer has no gradients and textures: it gets a picture of the face.
    const Restored capture(context_.pdfCapture, true);
    devPolygon(context_, points);
    // Emptied first, so that the flush covers this face and its edges and nothing gathered before.
    // Emptied again afterwards, so that the same area is not sent a second time.
    context_.shadow.changed = {};
    growDirtyRect(context_, withEdges(request.box));
    flushDirtyRect(context_);
    context_.shadow.changed = {};
    return true;
}

void ChartCanvas::line(std::span<const POINT> points) {
    if (pdf_) usePdfPen();
    devPolyline(context_, points);
}

void ChartCanvas::line(POINT from, POINT to) {
    const POINT points[] = {from, to};
    line(points);
}

void ChartCanvas::clip(const RECT& rect) {
    // There is room for one clip, so clips do not nest. Each call needs its endClip, which closes
    // the device's clip and the writer's together.
    clip_.emplace(context_, rect);
    if (pdf_) pdf_->beginClip(rect);
}

void ChartCanvas::endClip() {
    clip_.reset();
    if (pdf_) pdf_->endClip();
}

// Needs a positive dpi and zoom to give a height in pixels: 10 points at 100 % and 600 dpi are 10
// * 100 * 600 / 7200 = 83, at 16 % they are 13. A previous font in the same place is freed by the
// assignment below, which is why resize() moves it away first.
bool ChartCanvas::createFont(ChartText which, const ChartFont& wanted, std::int32_t pdfHeight) {
    // Whole points at the zoom would be too coarse: an image job zooms a printer's page to 16 %.
    const std::int64_t height =
        std::int64_t{wanted.size} * context_.view.zoom * context_.view.targetDpi / (100 * 72);
    Font& made = fontOf(which);
    const auto create = [&](std::int32_t width) {
        return OwnedFont(platform::CreateFontA(
            static_cast<std::int32_t>(height), width, 0, 0, platform::FW_NORMAL, 0, 0, 0,
            platform::DEFAULT_CHARSET, 0, 0, 0, 0, wanted.face.c_str()));
    };
    made.font = create(0);
    made.widthPercent = 100;
    // The natural font is made first because its average width is the measure. A width of 7
    // becomes (42 + 5) / 10 = 4 pixels; the percentage is taken from the rounded width, here 57.1,
    // so that the PDF's letters match the device's.
    if (made.narrow) {
        const std::int32_t natural =
            std::max(platform::FontRuler(made.font.get()).metrics().tmAveCharWidth, 1);
        const std::int32_t width = std::max((natural * 6 + 5) / 10, 1);
        made.font = create(width);
        made.widthPercent = 100.0 * width / natural;
    }
    if (!made.font) return false;
    made.face = wanted.face;
    made.size = wanted.size;
    made.pdfHeight = pdfHeight;
    // Measured last, since extent() uses the font just stored.
    made.digit = extent(which, "0");
    return true;
}

bool ChartCanvas::createFonts(const ChartParams& chart) {
    const auto isGiven = [](const ChartFont& font) { return !font.face.empty() && font.size > 0; };
    const auto create = [&](ChartText which, ChartFont font, std::int32_t parts) {
        // Limits both signs, as a size below 0 can come through for the values: their font is made
        // whenever it has a face.
        font.size = std::clamp(font.size, -ChartFont::kLargest, ChartFont::kLargest);
        return createFont(which, font, font.size * parts);
    };
    if (isGiven(chart.seriesFont) && !create(ChartText::kSeries, chart.seriesFont, 10))
        return false;
    if (!chart.valueFont.face.empty() && !create(ChartText::kValue, chart.valueFont, 10))
        return false;
    // Nine parts instead of ten: a category font of 10 points goes to the PDF as 90 tenths, while
    // the device font keeps its 10 points.
    return !isGiven(chart.categoryFont) || create(ChartText::kCategory, chart.categoryFont, 9);
}

void ChartCanvas::narrow(ChartText which, std::string_view label, std::int32_t room) {
    const std::int32_t width = hasFont(which) ? extent(which, label).cx : 0;
    const std::int32_t size = fontOf(which).size;
    // One step by proportion instead of a search: 12 points with 200 pixels of text and 150 of
    // room become 9.
    if (width > room && size > kSmallestFont)
        resize(which, std::max(size * std::max(room, 0) / width, kSmallestFont));
}

void ChartCanvas::resize(ChartText which, std::int32_t size) {
    Font& font = fontOf(which);
    const ChartFont wanted{font.face, size};
    // Still selected.
    replacedFonts_.push_back(std::move(font.font));
    // Scaled from the current height, so the parts chosen in createFonts survive: 90 at 10 points
    // becomes 81 at 9. As the old font lives on, the new one cannot get its handle, and useFont
    // notices the change.
    createFont(which, wanted, font.pdfHeight * size / font.size);
}

void ChartCanvas::useFont(ChartText which) {
    const Font& font = fontOf(which);
    if (selectedFont_ == font.font.get()) return;
    const ObjectPair replaced = devSelectObjectSave(context_, font.font.get());
    // Only the first font replaced is the one from before the canvas; later ones are the canvas's
    // own.
    if (!selectedFont_) savedFont_ = replaced;
    selectedFont_ = font.font.get();
    if (pdf_ &&
        pdf_->selectFont(context_.view.targetDc, font.face,
                         {.height = font.pdfHeight, .widthPercent = font.widthPercent}) != 0 &&
        context_.text->refusedFace.empty())
        context_.text->refusedFace = font.face;
}

platform::SIZE ChartCanvas::extent(ChartText which, std::string_view text) {
    return platform::FontRuler(fontOf(which).font.get()).extent(platform::utf16FromMarked(text));
}

void ChartCanvas::text(ChartText which, COLORREF colour, std::int32_t x, std::int32_t y,
                       std::string_view markedText) {
    useFont(which);
    const platform::FontRuler font(fontOf(which).font.get());
    const std::u16string text = platform::utf16FromMarked(markedText);
    noteLacks(*context_.text, font, text);
    // Leaves the background transparent, so setBackground is due again before hatches or dashes
    // that need one.
    devSetBkMode(context_, platform::TRANSPARENT);
    devSetTextColor(context_, colour);
    if (pdf_) pdf_->textOutByChars(font, x, y, text);
    devTextOutW(context_, x, y, text);
}

void ChartCanvas::names(ChartText which, std::int32_t count, const LabelOf& label) {
    Font& font = fontOf(which);
    const std::int32_t chosen = font.size;
    // Goes down point by point, and the boxes are measured anew each time. On failure the font is
    // left at the last size tried.
    const auto findRoom = [&] {
        while (meet(count, 1, label)) {
            if (font.size <= kSmallestFont) return false;
            resize(which, font.size - 1);
        }
        return true;
    };
    if (!findRoom()) {
        // Set before resize(), which makes the font by this flag. Counted names skip the narrow
        // letters: they return to the chosen size and are thinned out by numbers().
        font.narrow = !areCounted(count, label);
        resize(which, chosen);
        if (font.narrow && !findRoom()) {
            // Even narrow letters found no room, so the names are written wide at the chosen size,
            // with gaps between them.
            font.narrow = false;
            resize(which, chosen);
        }
    }
    numbers(which, count, label);
}

void ChartCanvas::numbers(ChartText which, std::int32_t count, const LabelOf& label) {
    // Ends at `count` at the latest, when just the first label is left. The first is written
    // whatever the interval, the last perhaps not: 11 labels at every third are 0, 3, 6 and 9.
    std::int32_t every = 1;
    while (meet(count, every, label)) ++every;
    for (std::int32_t i = 0; i < count; i += every) {
        const ChartLabel written = label(i);
        text(which, written.colour, written.box.left, written.box.top, written.text);
    }
}

bool drawChartMarker(ChartCanvas& canvas, POINT at, std::int32_t size, std::int32_t kind,
                     COLORREF backColour, COLORREF foreColour, std::int32_t fillKind) {
    // Other kinds mean no marker, which is no failure, and the current pen and brush stay as they
    // are.
    if (kind < 1 || kind > 5) return true;
    if (!canvas.selectChartPen(platform::PS_SOLID, foreColour) ||
        !canvas.selectChartBrush(fillKind, foreColour))
        return false;
    canvas.setBackground(backColour);
    // Halved downwards, so that the marker is even about its point: a size of 5 reaches 2 pixels
    // to both sides.
    const std::int32_t h = size / 2;
    const auto [x, y] = at;
    switch (kind) {
        case 1:
            canvas.rectangle(x - h, y - h, x + h, y + h);
            break;
        case 2:
            canvas.ellipse({x - h, y - h, x + h, y + h});
            break;
        case 3:
            canvas.polygon(std::array<POINT, 3>{{{x, y - h}, {x - h, y + h}, {x + h, y + h}}});
            break;
        case 4:
            canvas.polygon(std::array<POINT, 3>{{{x - h, y - h}, {x, y + h}, {x + h, y - h}}});
            break;
        // Just kind 5 is left here, the diamond.
        default:
            canvas.polygon(std::array<POINT, 4>{{{x, y - h}, {x - h, y}, {x, y + h}, {x + h, y}}});
    }
    return true;
}

}  // namespace ox
