#include "platform/emf/emf_recorder.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/codepage.h"
#include "platform/draw/ink.h"
#include "platform/emf/dib_pack.h"
#include "platform/emf/upright_image.h"
#include "platform/font.h"
#include "platform/font/text_out.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {

namespace {

// Fields of a record one after the other.
class Fields {
  public:
    template <typename T>
    Fields& add(const T& value) {
        static_assert(std::is_trivially_copyable_v<T>);
        bytes_.append(reinterpret_cast<const char*>(&value), sizeof value);
        return *this;
    }
    Fields& number(std::int64_t value) { return add(static_cast<std::int32_t>(value)); }
    Fields& text(const std::string& more) {
        bytes_ += more;
        return pad();
    }
    Fields& pad() {
        bytes_.resize((bytes_.size() + 3) / 4 * 4);
        return *this;
    }
    operator const std::string&() const { return bytes_; }

  private:
    std::string bytes_;
};

constexpr std::int64_t kRecordHead = 8;  // type and size

emf::RectL included(const RECT& r) {
    return {r.left, r.top, r.right - 1, r.bottom - 1};
}

RECT boxOf(std::span<const POINT> points) {
    return withEdges(cornersAround(points));
}

POINT pixelOf(PointF p) {
    return {static_cast<std::int32_t>(std::floor(p.x)), static_cast<std::int32_t>(std::floor(p.y))};
}

// Creation records carry the index of the object first; it is not part of what tells objects apart.
constexpr std::size_t kIndexSize = 4;

std::array<std::uint32_t, 3> coloursOf(const DcState& state) {
    return {state.textColour, state.bkColour, static_cast<std::uint32_t>(state.bkMode)};
}

// The tile of a brush that covers everything, in the colours that it has at this moment: few
// readers look them up later. Null for plain brushes and hatches that let the ground through.
std::shared_ptr<const PixelBuffer> colouredTile(const DcState& state, const Brush& brush) {
    const bool hatch = brush.fill == Brush::Fill::hatch;
    if (hatch && state.bkMode == TRANSPARENT) return nullptr;
    if (!brush.tile || !brush.tile->view.monochrome) return brush.wholeTile();
    const PixelView& from = brush.tile->view;
    auto coloured = PixelBuffer::create(from.width, from.height, false);
    if (!coloured) return brush.tile;
    const std::uint32_t colours[] = {swapRedBlue(hatch ? brush.colour : state.textColour),
                                     swapRedBlue(state.bkColour)};
    for (int y = 0; y < from.height; ++y)
        std::transform(from.row(y), from.row(y) + from.width, coloured->view.row(y),
                       [&](std::uint32_t pixel) { return colours[pixel & 1]; });
    return coloured;
}

COLORREF meanColour(const PixelView& pixels) {
    std::uint64_t sums[3] = {};
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x)
            for (int i = 0; i < 3; ++i) sums[i] += pixels.row(y)[x] >> 8 * i & 0xFF;
    const std::uint64_t count = std::uint64_t(pixels.width) * pixels.height;
    const auto mean = [&](int i) { return static_cast<std::uint32_t>(sums[i] / count); };
    return RGB(mean(2), mean(1), mean(0));
}

}  // namespace

EmfRecorder::EmfRecorder(const DeviceInfo& reference, const RECT* frame, std::u16string description)
    : device_(reference), ownFrame_(frame == nullptr), slots_(1) {
    if (frame) header_.frame = {frame->left, frame->top, frame->right, frame->bottom};
    // Whole millimetres with the pixels that they have, so that readers who divide the two find
    // the resolution.
    const auto pixels = [](int millimeters, int dpi) {
        return static_cast<std::int32_t>(std::lround(millimeters * dpi / 25.4));
    };
    header_.millimeters = {std::max(1, device_.widthMm), std::max(1, device_.heightMm)};
    header_.device = {pixels(header_.millimeters.cx, device_.dpiX),
                      pixels(header_.millimeters.cy, device_.dpiY)};
    header_.micrometers = {header_.millimeters.cx * 1000, header_.millimeters.cy * 1000};
    header_.descriptionLength = static_cast<std::uint32_t>(description.size());
    header_.descriptionOffset = description.empty() ? 0 : sizeof header_;
    header_.records = 1;
    const std::string words(reinterpret_cast<const char*>(description.data()),
                            2 * description.size());
    data_.resize(sizeof header_);
    data_.insert(data_.end(), words.begin(), words.end());
    data_.resize((data_.size() + 3) / 4 * 4);
    header_.size = static_cast<std::uint32_t>(data_.size());
    known_.state.stretchMode = 0;  // always told, since players differ in what they begin with
    known_.pen = known_.state.selectedPen.get();
    known_.brush = known_.state.selectedBrush.get();
    known_.font = known_.state.selectedFont.get();
}

void EmfRecorder::add(std::uint32_t type, const Bytes& fields) {
    const auto size = static_cast<std::uint32_t>(kRecordHead + fields.size());
    const std::uint32_t head[] = {type, size};
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(head);
    data_.insert(data_.end(), bytes, bytes + sizeof head);
    data_.insert(data_.end(), fields.begin(), fields.end());
    ++header_.records;
}

void EmfRecorder::setNumber(std::uint32_t type, int& before, int value) {
    if (before == value) return;
    before = value;
    add(type, Fields().number(value));
}

void EmfRecorder::select(Kind kind, std::uint32_t object) {
    if (known_.selected[kind] == object) return;
    known_.selected[kind] = object;
    add(Emr::SelectObject, Fields().add(object));
}

// The index of an object made by this record, which is written when no living object is the same.
std::uint32_t EmfRecorder::objectFor(std::uint32_t type, const Bytes& fields) {
    Bytes creation = fields;
    creation += static_cast<char>(type);
    const auto found = slotOf_.find(creation);
    if (found != slotOf_.end()) {
        slots_[found->second].lastUse = ++uses_;
        return found->second;
    }
    // Readers keep a table of all objects; a long report must not fill it.
    constexpr std::size_t kMost = 64;
    std::uint32_t index = static_cast<std::uint32_t>(slots_.size());
    if (slots_.size() < kMost) {
        slots_.emplace_back();
    } else {
        index = 0;
        for (std::uint32_t i = 1; i < slots_.size(); ++i) {
            const bool selected =
                std::count(std::begin(known_.selected), std::end(known_.selected), i) > 0;
            if (!selected && (index == 0 || slots_[i].lastUse < slots_[index].lastUse)) index = i;
        }
        slotOf_.erase(slots_[index].creation);
        add(Emr::DeleteObject, Fields().add(index));
    }
    slots_[index] = {creation, ++uses_};
    slotOf_.emplace(std::move(creation), index);
    Bytes record = fields;
    std::memcpy(record.data(), &index, kIndexSize);
    add(type, record);
    return index;
}

void EmfRecorder::selectPen(const Pen& pen) {
    known_.pen = &pen;
    if (pen.stock >= 0)
        return select(PenSlot, emf::kStockObject + static_cast<std::uint32_t>(pen.stock));
    if (!pen.geometric)
        return select(
            PenSlot, objectFor(Emr::CreatePen,
                               Fields().number(0).number(pen.style).number(pen.width).number(0).add(
                                   pen.colour)));
    const std::int32_t style = PS_GEOMETRIC | pen.style | pen.cap | pen.join;
    Fields fields;
    fields.number(0).number(0).number(0).number(0).number(0);  // no bitmap
    fields.number(style).number(pen.width).add(std::uint32_t{BS_SOLID}).add(pen.colour);
    fields.number(0).number(0);  // hatch, own dashes
    select(PenSlot, objectFor(Emr::ExtCreatePen, fields));
}

void EmfRecorder::selectBrush(const DcState& state, const Brush& brush) {
    known_.brush = &brush;
    if (brush.stock >= 0) {
        known_.tone.reset();
        return select(BrushSlot, emf::kStockObject + static_cast<std::uint32_t>(brush.stock));
    }
    known_.brushColours = coloursOf(state);
    known_.tone.reset();
    const std::shared_ptr<const PixelBuffer> tile = colouredTile(state, brush);
    if (!tile) {
        const std::uint32_t style = brush.fill == Brush::Fill::none    ? BS_NULL
                                    : brush.fill == Brush::Fill::hatch ? BS_HATCHED
                                                                       : BS_SOLID;
        return select(
            BrushSlot,
            objectFor(Emr::CreateBrushIndirect,
                      Fields().number(0).add(style).add(brush.colour).number(brush.hatch)));
    }
    known_.tone = meanColour(tile->view);
    const PackedDib dib = packDib(tile->view);
    constexpr std::int64_t kInfoAt = kRecordHead + 24;
    Fields fields;
    fields.number(0).add(DIB_RGB_COLORS);
    fields.number(kInfoAt).number(static_cast<std::int64_t>(dib.info.size()));
    fields.number(kInfoAt + static_cast<std::int64_t>(dib.info.size()));
    fields.number(static_cast<std::int64_t>(dib.bits.size()));
    select(BrushSlot,
           objectFor(Emr::CreateDIBPatternBrushPt, fields.text(dib.info).text(dib.bits)));
}

void EmfRecorder::selectFont(const FontObject& font) {
    known_.font = &font;
    if (font.stock >= 0)
        return select(FontSlot, emf::kStockObject + static_cast<std::uint32_t>(font.stock));
    const LOGFONT& asked = logFontOf(font);
    emf::LogFontW wide;
    // The numbers of the two records lie alike up to the name.
    std::memcpy(static_cast<void*>(&wide), &asked, offsetof(LOGFONT, lfFaceName));
    const std::string_view field(asked.lfFaceName, sizeof asked.lfFaceName);
    const std::u16string name = utf16From932(field.substr(0, field.find('\0')));
    std::copy_n(name.begin(), std::min<std::size_t>(name.size(), 31), wide.faceName);
    // Full name, style and family description may stay empty.
    constexpr std::size_t kRest = 320 - sizeof wide;
    select(FontSlot, objectFor(Emr::ExtCreateFontIndirectW,
                               Fields().number(0).add(wide).text(std::string(kRest, '\0'))));
}

void EmfRecorder::syncClip(const DcState& state) {
    if (known_.state.clip == state.clip) return;
    known_.state.clip = state.clip;
    if (!state.clip) return add(Emr::ExtSelectClipRgn, Fields().number(0).number(RGN_COPY));
    const std::vector<RECT>& rects = state.clip->rects();
    const auto rectBytes = static_cast<std::int64_t>(rects.size() * sizeof(RECT));
    constexpr std::int64_t kRegionHead = 32;
    Fields fields;
    fields.number(kRegionHead + rectBytes).number(RGN_COPY);
    fields.number(kRegionHead).number(1).number(static_cast<std::int64_t>(rects.size()));
    fields.number(rectBytes).add(state.clip->box());
    for (const RECT& rect : rects) fields.add(rect);
    add(Emr::ExtSelectClipRgn, fields);
}

void EmfRecorder::sync(const DcState& state) {
    DcState& before = known_.state;
    setNumber(Emr::SetBkMode, before.bkMode, state.bkMode);
    setNumber(Emr::SetRop2, before.rop2, state.rop2);
    setNumber(Emr::SetPolyFillMode, before.polyFillMode, state.polyFillMode);
    setNumber(Emr::SetArcDirection, before.arcDirection, state.arcDirection);
    setNumber(Emr::SetStretchBltMode, before.stretchMode, state.stretchMode);
    if (before.textColour != state.textColour)
        add(Emr::SetTextColor, Fields().add(before.textColour = state.textColour));
    if (before.bkColour != state.bkColour)
        add(Emr::SetBkColor, Fields().add(before.bkColour = state.bkColour));
    if (before.brushOrigin.x != state.brushOrigin.x || before.brushOrigin.y != state.brushOrigin.y)
        add(Emr::SetBrushOrgEx, Fields().add(before.brushOrigin = state.brushOrigin));
    syncClip(state);

    const Brush& brush = state.brush();
    // The objects are held too: another one must not get the address of one that is gone.
    if (known_.pen != &state.pen()) {
        selectPen(state.pen());
        before.selectedPen = state.selectedPen;
    }
    if (known_.brush != &brush || (brush.tile && known_.brushColours != coloursOf(state))) {
        selectBrush(state, brush);
        before.selectedBrush = state.selectedBrush;
    }
    if (known_.font != &state.font()) {
        selectFont(state.font());
        before.selectedFont = state.selectedFont;
    }
}

// What of the area shows; it counts for the bounds of the picture.
RECT EmfRecorder::seen(const DcState& state, RECT area, int grow) {
    area = grown(area, grow);
    if (state.clip) area = intersection(area, state.clip->box());
    if (isEmpty(area)) return {0, 0, 0, 0};
    bounds_ = bounds_.left > bounds_.right ? area : united(bounds_, area);
    return area;
}

void EmfRecorder::addPoints(std::uint32_t type, const DcState& state,
                            std::span<const POINT> points) {
    const RECT box = boxOf(points);
    Fields fields;
    fields.add(included(seen(state, box, state.pen().width / 2)));
    fields.number(static_cast<std::int64_t>(points.size()));
    const bool small =
        box.left >= -32768 && box.top >= -32768 && box.right <= 32768 && box.bottom <= 32768;
    for (const POINT& p : points)
        if (small)
            fields.add(static_cast<std::int16_t>(p.x)).add(static_cast<std::int16_t>(p.y));
        else
            fields.add(p);
    constexpr std::uint32_t kTo16 = Emr::PolyBezier16 - Emr::PolyBezier;
    add(small ? type + kTo16 : type, fields);
}

bool EmfRecorder::polyline(const DcState& state, std::span<const POINT> points) {
    sync(state);
    addPoints(Emr::Polyline, state, points);
    return true;
}

// Records a filled figure. Many readers leave patterns out, so under each lies its mean colour,
// which is what fine patterns look like on paper.
template <typename RecordFigure>
void EmfRecorder::filled(RecordFigure&& figure) {
    if (known_.tone && known_.state.rop2 == R2_COPYPEN) {
        const std::uint32_t pattern = known_.selected[BrushSlot];
        select(BrushSlot,
               objectFor(Emr::CreateBrushIndirect,
                         Fields().number(0).number(BS_SOLID).add(*known_.tone).number(0)));
        figure();
        select(BrushSlot, pattern);
    }
    figure();
}

bool EmfRecorder::polygon(const DcState& state, std::span<const POINT> points) {
    sync(state);
    filled([&] { addPoints(Emr::Polygon, state, points); });
    return true;
}

bool EmfRecorder::polyBezier(const DcState& state, std::span<const POINT> points) {
    sync(state);
    addPoints(Emr::PolyBezier, state, points);
    return true;
}

bool EmfRecorder::rectangle(const DcState& state, const RECT& rect) {
    sync(state);
    seen(state, rect, state.pen().width / 2);
    filled([&] { add(Emr::Rectangle, Fields().add(included(rect))); });
    return true;
}

bool EmfRecorder::ellipse(const DcState& state, const RECT& rect) {
    sync(state);
    seen(state, rect, state.pen().width / 2);
    filled([&] { add(Emr::Ellipse, Fields().add(included(rect))); });
    return true;
}

bool EmfRecorder::arc(const DcState& state, const EllipseArc& arc) {
    sync(state);
    seen(state, arc.box, state.pen().width / 2);
    constexpr std::uint32_t kTypes[] = {Emr::Arc, Emr::Pie, Emr::Chord};
    const auto figure = [&] {
        add(kTypes[static_cast<int>(arc.kind)],
            Fields().add(included(arc.box)).add(arc.start).add(arc.end));
    };
    if (arc.kind == EllipseArc::Kind::arc)
        figure();
    else
        filled(figure);
    return true;
}

void EmfRecorder::setFrame(const RECT& frame) {
    header_.frame = {frame.left, frame.top, frame.right, frame.bottom};
    ownFrame_ = false;
}

bool EmfRecorder::outline(const DcState& state, const Outline& outline, bool fill, bool stroke) {
    if (outline.points.empty()) return true;
    sync(state);
    if (fill)
        filled([&] { addPath(state, outline, fill, stroke); });
    else
        addPath(state, outline, fill, stroke);
    return true;
}

void EmfRecorder::addPath(const DcState& state, const Outline& outline, bool fill, bool stroke) {
    std::vector<POINT> points(outline.points.size());
    std::transform(outline.points.begin(), outline.points.end(), points.begin(), pixelOf);
    add(Emr::BeginPath, {});
    const POINT* next = points.data();
    for (std::size_t i = 0; i < outline.verbs.size();) {
        const Outline::Verb verb = outline.verbs[i];
        std::size_t run = 1;  // of equal lines or curves, which share a record
        if (verb == Outline::Verb::line || verb == Outline::Verb::curve)
            while (i + run < outline.verbs.size() && outline.verbs[i + run] == verb) ++run;
        i += run;
        const std::size_t count = verb == Outline::Verb::curve   ? 3 * run
                                  : verb == Outline::Verb::close ? 0
                                                                 : run;
        if (verb == Outline::Verb::move) add(Emr::MoveToEx, Fields().add(*next));
        if (verb == Outline::Verb::close) add(Emr::CloseFigure, {});
        if (verb == Outline::Verb::line) addPoints(Emr::PolylineTo, state, {next, count});
        if (verb == Outline::Verb::curve) addPoints(Emr::PolyBezierTo, state, {next, count});
        next += count;
    }
    add(Emr::EndPath, {});
    const std::uint32_t type = fill && stroke ? Emr::StrokeAndFillPath
                               : fill         ? Emr::FillPath
                                              : Emr::StrokePath;
    add(type, Fields().add(included(seen(state, boxOf(points), state.pen().width / 2))));
}

bool EmfRecorder::fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) {
    // A polygon without a pen covers just these pixels; blits without a source, the other way to
    // say it, are passed over by many readers.
    sync(state);
    setNumber(Emr::SetRop2, known_.state.rop2, rop2);
    selectBrush(state, brush);
    known_.brush = nullptr;  // the caller's object may go
    select(PenSlot, emf::kStockObject + NULL_PEN);
    known_.pen = nullptr;
    const POINT corners[] = {{rect.left, rect.top},
                             {rect.right, rect.top},
                             {rect.right, rect.bottom},
                             {rect.left, rect.bottom}};
    filled([&] { addPoints(Emr::Polygon, state, corners); });
    return true;
}

void EmfRecorder::addImage(const DcState& state, const PixelView& pixels, const RECT& dest,
                           std::uint32_t rop) {
    const PackedDib dib = packDib(pixels);
    constexpr std::int64_t kInfoAt = kRecordHead + 72;
    const auto infoSize = static_cast<std::int64_t>(dib.info.size());
    Fields fields;
    fields.add(included(seen(state, dest, 0))).number(dest.left).number(dest.top);
    fields.number(0).number(0).number(pixels.width).number(pixels.height);
    fields.number(kInfoAt).number(infoSize).number(kInfoAt + infoSize);
    fields.number(static_cast<std::int64_t>(dib.bits.size())).add(DIB_RGB_COLORS).add(rop);
    fields.number(widthOf(dest)).number(heightOf(dest));
    add(Emr::StretchDIBits, fields.text(dib.info).text(dib.bits));
}

bool EmfRecorder::image(const DcState& state, const Image& image) {
    sync(state);
    const RECT& part = image.part;
    PixelView pixels{image.source.row(part.top) + part.left, widthOf(part), heightOf(part),
                     image.source.stride, false};
    if (image.mirrorY) {
        pixels.data = pixels.row(pixels.height - 1);
        pixels.stride = -pixels.stride;
    }
    std::shared_ptr<PixelBuffer> mirrored;
    if (image.mirrorX) {
        mirrored = PixelBuffer::create(pixels.width, pixels.height, false);
        if (!mirrored) return false;
        for (int y = 0; y < pixels.height; ++y)
            std::reverse_copy(pixels.row(y), pixels.row(y) + pixels.width, mirrored->view.row(y));
        pixels = mirrored->view;
    }
    addImage(state, pixels, image.dest, image.rop);
    return true;
}

bool EmfRecorder::skewedImage(const DcState& state, const Image& image,
                              const std::array<POINT, 3>& corners) {
    // The record for such pictures is passed over by most readers, so it becomes an upright one
    // with a clip around it.
    sync(state);
    const UprightImage upright = makeUpright(image, corners);
    if (!upright.pixels) return upright.dest.left >= upright.dest.right;
    if (upright.holes) {
        addImage(state, upright.holes->view, upright.dest, SRCAND);
        addImage(state, upright.pixels->view, upright.dest, SRCPAINT);
        return true;
    }
    const auto& [a, b, c] = corners;
    const bool turned = (a.y != b.y || a.x != c.x) && (a.x != b.x || a.y != c.y);
    if (turned) {
        add(Emr::SaveDC, {});
        add(Emr::BeginPath, {});
        const POINT around[] = {a, b, {b.x + c.x - a.x, b.y + c.y - a.y}, c};
        addPoints(Emr::Polygon, state, around);
        add(Emr::EndPath, {});
        add(Emr::SelectClipPath, Fields().number(RGN_AND));
    }
    addImage(state, upright.pixels->view, upright.dest, image.rop);
    if (turned) add(Emr::RestoreDC, Fields().number(-1));
    return true;
}

bool EmfRecorder::text(const DcState& state, const TextRun& run) {
    sync(state);
    std::array<POINT, 4> corners;
    std::transform(run.box.begin(), run.box.end(), corners.begin(), pixelOf);
    const RECT box = seen(state, boxOf(corners), 0);
    const auto count = static_cast<std::int64_t>(run.text.size());
    constexpr std::int64_t kTextAt = kRecordHead + 68;
    const std::int64_t advancesAt = kTextAt + (2 * count + 3) / 4 * 4;
    constexpr std::int32_t kCompatible = 1;
    Fields fields;
    fields.add(included(box)).number(kCompatible);
    fields.add(static_cast<float>(2540.0 / device_.dpiX));  // 0.01 mm per pixel
    fields.add(static_cast<float>(2540.0 / device_.dpiY));
    fields.add(run.reference).number(count).number(kTextAt).number(0);
    fields.add(emf::RectL{0, 0, -1, -1}).number(advancesAt);
    fields.text({reinterpret_cast<const char*>(run.text.data()), 2 * run.text.size()});
    for (const int advance : run.advances) fields.number(advance);
    add(Emr::ExtTextOutW, fields);
    return true;
}

std::vector<std::uint8_t> EmfRecorder::finish() {
    add(Emr::Eof, Fields().number(0).number(16).number(20));
    if (bounds_.left <= bounds_.right) header_.bounds = included(bounds_);
    if (ownFrame_) {
        const auto hundredths = [](int pixel, int dpi) {
            return static_cast<std::int32_t>(std::lround(pixel * 2540.0 / dpi));
        };
        header_.frame = {
            hundredths(bounds_.left, device_.dpiX), hundredths(bounds_.top, device_.dpiY),
            hundredths(bounds_.right, device_.dpiX), hundredths(bounds_.bottom, device_.dpiY)};
    }
    header_.bytes = static_cast<std::uint32_t>(data_.size());
    header_.handles = static_cast<std::uint16_t>(slots_.size());
    std::memcpy(data_.data(), &header_, sizeof header_);
    return std::move(data_);
}

}  // namespace platform::inline oxlayer
