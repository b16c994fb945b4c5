/*
 * Replays the records of a metafile on a device context, fitting its frame into a target
 * rectangle. `play` sends each record to the method for its group. Records for coordinates, state
 * and clipping change `now_` or the context, and drawing records use the result after the selected
 * objects have been applied. Points pass through `all_`, which `update` joins from world
 * transform, mapping mode and `device_`. The clip of the metafile is kept apart from the one that
 * the context had at the start, and both hold while drawing.
 */
#include "platform/emf/emf_playback.h"

#include <tuple>
#include <utility>

#include "platform/draw/outline_region.h"

namespace platform::inline oxlayer::emf {

namespace {

// The values count on from 2. Mode 1 and anything lower leave the units as pixels, and modes from
// Isotropic up take their scale from the extents.
enum MapModes : int { LoMetric = 2, HiMetric, LoEnglish, HiEnglish, Twips, Isotropic };

// From pixels of the reference device to those of the target.
Transform frameTransform(const HeaderRecord& header, const RECT& target) {
    // Some writers do not tell how large the drawing is; then it is as large as its frame.
    const RectL& drawn = header.bounds;
    // An empty box such as 0, 0, -1, -1 counts as not told, and so does one of zeros.
    const bool isTold = drawn.left != 0 || drawn.top != 0 || drawn.right > 0 || drawn.bottom > 0;
    // Scale and shift for one direction. Say 1000 pixels measure 250,000 micrometres, which is 25
    // hundredths of a millimetre each. A frame from 0 to 10,000 then covers 400 pixels, and a
    // target from 0 to 799 gives a scale of 25 * 800 / 10,000 = 2. The 1 is added because the
    // target's edges are included.
    const auto axis = [=](int frameStart, int frameEnd, int pixels, int micrometers, int start,
                          int end, int extent) {
        const double hundredths = micrometers / 10.0 / pixels;  // 0.01 mm a pixel
        double scale = hundredths * (end - start + 1) / (double(frameEnd) - frameStart);
        // Puts the start of the frame on the start of the target: a frame from 2500 begins at
        // pixel 100, and that pixel lands on `start`.
        double move = start - frameStart / hundredths * scale;
        // Less than a pixel over the whole picture comes from rounding to millimetres on the way.
        // Pages that are printed at their own size keep every bar and line.
        if (!isTold) extent = Transform::rounded((double(frameEnd) - frameStart) / hundredths) - 1;
        // With a scale of 1.001 and an extent of 799 the error is 0.8 pixels, so the scale becomes
        // exactly 1. The shift is then rounded to whole pixels too, or lines would still fall
        // between them.
        if (std::abs(scale - 1) * extent < 1) {
            scale = 1;
            move = std::round(start - frameStart / hundredths);
        }
        return std::pair(scale, move);
    };
    // `size` is the device in micrometres, not in pixels.
    const auto& [frame, device, size, box] =
        std::tie(header.frame, header.device, header.micrometers, header.bounds);
    // The farthest edge from 0, since the error of a scale grows with the distance from there.
    // Counting in 64 bits keeps the absolute value of the lowest integer from overflowing.
    const auto extent = [](int start, int end) {
        return static_cast<int>(std::min<std::int64_t>(
            std::max(std::abs(std::int64_t{start}), std::abs(std::int64_t{end})), 1 << 27));
    };
    const auto [scaleX, moveX] = axis(frame.left, frame.right, device.cx, size.cx, target.left,
                                      target.right, extent(box.left, box.right));
    const auto [scaleY, moveY] = axis(frame.top, frame.bottom, device.cy, size.cy, target.top,
                                      target.bottom, extent(box.top, box.bottom));
    return {scaleX, 0, 0, scaleY, moveX, moveY};
}

}  // namespace

// `outerClip_` has to be taken before the body resets the state. `objects_` uses `device_`, which
// must therefore be declared before it. The resolution handed on is pixels * 25,400 / micrometres:
// 1000 pixels on 254,000 micrometres are 100 dpi.
Playback::Playback(HDC dc, const HeaderRecord& header, const RECT& target,
                   const PlayedText& playedText)
    : handle_(dc),
      context_(findDc(dc)),
      header_(header),
      playedText_(playedText),
      device_(frameTransform(header, target)),
      outerClip_(context_->state.clip),
      objects_(device_.widthScale(), header.device.cx * 25400.0 / header.micrometers.cx) {
    // A metafile begins with the state of a new context.
    const bool smoothText = context_->state.smoothText;
    // This, the clip and the text smoothing belong to the target and not to the metafile, so they
    // outlive the reset.
    const int dashDpi = context_->state.dashDpi;
    context_->state = DcState();
    context_->state.clip = outerClip_;
    context_->state.smoothText = smoothText;
    context_->state.dashDpi = dashDpi;
    // Programs that do not choose a way to shrink photographs did not mean the darkest pixels.
    context_->state.stretchMode = HALFTONE;
    update();
}

// Has to run after every change to `now_` that touches coordinates, since drawing looks at `all_`
// alone.
void Playback::update() {
    const double perMillimeterX = header_.device.cx * 1000.0 / header_.micrometers.cx;
    const double perMillimeterY = header_.device.cy * 1000.0 / header_.micrometers.cy;
    double scaleX = 1;
    double scaleY = 1;
    // Indexed by mapping mode; the first two entries are there only to fill the places of modes
    // without a fixed unit.
    constexpr double kUnits[] = {0, 0, 0.1, 0.01, 0.254, 0.0254, 25.4 / 1440};  // millimetres
    if (now_.mapMode >= LoMetric && now_.mapMode <= Twips) {
        scaleX = kUnits[now_.mapMode] * perMillimeterX;
        // In these modes y grows upwards, hence the minus. At 10 pixels a millimetre, LoMetric
        // gives 1 across and -1 down.
        scaleY = -kUnits[now_.mapMode] * perMillimeterY;
    } else if (now_.mapMode >= Isotropic) {
        // A window extent of 0 counts as 1, which avoids a division by zero.
        scaleX = double(now_.viewport.cx) / (now_.window.cx ? now_.window.cx : 1);
        scaleY = double(now_.viewport.cy) / (now_.window.cy ? now_.window.cy : 1);
    }
    // Takes the window origin to the viewport origin. With a scale of 2 and origins 100 and 50,
    // the shift is -150: 100 goes to 50 and 110 to 70.
    const Transform page{scaleX,
                         0,
                         0,
                         scaleY,
                         now_.viewportOrigin.x - now_.windowOrigin.x * scaleX,
                         now_.viewportOrigin.y - now_.windowOrigin.y * scaleY};
    // The order matters: a point goes through the world transform first, then the page, and the
    // device last.
    const Transform next = now_.world.then(page).then(device_);
    // A transform that cannot be used leaves the last good one in force.
    if (next.isUsable()) all_ = next;
}

std::vector<POINT> Playback::mapped(std::vector<POINT> points) const {
    for (POINT& p : points) p = all_(p);
    return points;
}

RegionPtr Playback::pixelsIn(const Outline& outline, int polyFillMode) const {
    const DeviceInfo& target = context_->device;
    // The area to look for pixels in when the canvas offers none. The outline may reach far beyond
    // it, and the region is cut to it.
    const RECT page{0, 0, std::max(target.width, target.physicalWidth),
                    std::max(target.height, target.physicalHeight)};
    const PixelView pixels = context_->canvas->paintedPixels();
    return regionOfOutline(outline, polyFillMode,
                           pixels.data ? RECT{0, 0, pixels.width, pixels.height} : page);
}

RECT Playback::upright(const RECT& own) const {
    // Axes may run backwards, so the mapped corners have to be put in order again.
    return ordered(all_(POINT{own.left, own.top}), all_(POINT{own.right, own.bottom}));
}

// A rectangle in the metafile's units, which may lie askew on the page.
RegionPtr Playback::pixelsIn(const RECT& own) const {
    if (all_.keepsRectangles()) return std::make_shared<Region>(upright(own));
    // The corners are mapped as fractions, so that a turned shape is not distorted by rounding
    // before it is filled.
    const double left = own.left, top = own.top, right = own.right, bottom = own.bottom;
    Outline outline;
    outline.addPolygon(std::array{all_(PointF{left, top}), all_(PointF{right, top}),
                                  all_(PointF{right, bottom}), all_(PointF{left, bottom})});
    return pixelsIn(outline, ALTERNATE);
}

// Calls with the box of such a rectangle, while the clip leaves open no more than its shape.
void Playback::within(const RECT& own, const std::function<void(const RECT& box)>& draw) {
    if (all_.keepsRectangles()) return draw(upright(own));
    // On a turned page the box is larger than the shape, and the clip holds back the corners.
    const RegionPtr area = pixelsIn(own);
    const RegionPtr before = context_->state.clip;
    // Goes past `setClip` on purpose: `now_.clip` stays untouched, and the clip of before is put
    // back once `draw` is done.
    context_->state.clip = before ? combined(before, area, RGN_AND) : area;
    if (const RECT box = area->box(); !isEmpty(box)) draw(box);
    context_->state.clip = before;
}

// A null clip means no limit. The context gets the common part of the metafile's clip and the
// outer one, so no record can draw outside the latter.
void Playback::setClip(RegionPtr clip) {
    now_.clip = std::move(clip);
    context_->state.clip = !now_.clip    ? outerClip_
                           : !outerClip_ ? now_.clip
                                         : combined(now_.clip, outerClip_, RGN_AND);
}

void Playback::combineClip(const RegionPtr& region, int mode) {
    constexpr std::int32_t kFar = 1 << 26;
    // Without a clip so far, a rectangle larger than any page stands for everything. Otherwise
    // RGN_DIFF would have nothing to cut from.
    const RegionPtr before =
        now_.clip ? now_.clip : std::make_shared<Region>(RECT{-kFar, -kFar, kFar, kFar});
    setClip(mode == RGN_COPY ? region : combined(before, region, mode));
}

// Region records count in pixels of the reference device.
RegionPtr Playback::regionOf(const Record& record, std::size_t offset, std::uint32_t length) const {
    // A region starts with the size of its own head, and the rectangles follow that head.
    const auto headSize = record.at<std::uint32_t>(offset);
    const auto rects = record.part(static_cast<std::uint32_t>(offset + headSize),
                                   std::min<std::uint64_t>(length, record.size()));
    // The count in the record is believed only as far as there are bytes for whole rectangles.
    const std::size_t count =
        std::min<std::size_t>(record.at<std::uint32_t>(offset + 8), rects.size() / sizeof(RECT));
    const Record list(rects);
    std::vector<RECT> pixels;
    for (std::size_t i = 0; i < count; ++i) {
        const RECT r = list.at<RECT>(i * sizeof(RECT));
        // Uses `device_` and not `all_`, so world transform and mapping mode have no say here.
        pixels.push_back(ordered(device_(POINT{r.left, r.top}), device_(POINT{r.right, r.bottom})));
    }
    return std::make_shared<Region>(pixels);
}

void Playback::restore(int level) {
    const int count = static_cast<int>(saved_.size());
    // Negative levels count from the latest: with three saved states, -1 becomes 3 and -3 becomes
    // 1. Level 0 and levels without a saved state are ignored.
    if (level < 0) level += count + 1;
    if (level < 1 || level > count) return;
    Saved& old = saved_[static_cast<std::size_t>(level - 1)];
    now_ = std::move(old.coordinates);
    context_->state = std::move(old.state);
    objects_.restore(old.objects);
    // The restored state and all later ones go: level 2 of three leaves one. This must follow the
    // moves above, as `old` refers into the list.
    saved_.resize(static_cast<std::size_t>(level - 1));
    // `all_` is not saved but worked out again from the restored coordinates.
    update();
}

void Playback::coordinates(const Record& record) {
    const POINT pair = record.at<POINT>(8);
    const auto scaled = [&](SIZE& size) {
        // Numerator and divisor alternate in the record, first for x and then for y. An extent of
        // 300 with 2 and 3 becomes 200; a divisor of 0 leaves both directions alone.
        const SIZE numerators{record.number(8), record.number(16)};
        const SIZE divisors{record.number(12), record.number(20)};
        if (!divisors.cx || !divisors.cy) return;
        size = {Transform::rounded(double(size.cx) * numerators.cx / divisors.cx),
                Transform::rounded(double(size.cy) * numerators.cy / divisors.cy)};
    };
    switch (record.type()) {
        case Emr::SetWindowExtEx:
            now_.window = {pair.x, pair.y};
            break;
        case Emr::SetWindowOrgEx:
            now_.windowOrigin = pair;
            break;
        case Emr::SetViewportExtEx:
            now_.viewport = {pair.x, pair.y};
            break;
        case Emr::SetViewportOrgEx:
            now_.viewportOrigin = pair;
            break;
        case Emr::ScaleWindowExtEx:
            scaled(now_.window);
            break;
        case Emr::ScaleViewportExtEx:
            scaled(now_.viewport);
            break;
        case Emr::SetMapMode:
            now_.mapMode = record.number(8);
            break;
        case Emr::SetWorldTransform:
            now_.world = Transform(record.at<Matrix>(8));
            break;
        case Emr::ModifyWorldTransform: {
            const Transform change(record.at<Matrix>(8));
            enum { Identity = 1, Before = 2, After = 3 };
            // Before applies the change to points ahead of the present world transform, After
            // behind it. Any other mode replaces the world transform by the matrix.
            const int mode = record.number(32);
            now_.world = mode == Identity ? Transform()
                         : mode == Before ? change.then(now_.world)
                         : mode == After  ? now_.world.then(change)
                                          : change;
            break;
        }
    }
    update();
}

void Playback::state(const Record& record) {
    const int number = record.number(8);
    switch (record.type()) {
        case Emr::SetBkMode:
            SetBkMode(handle_, number);
            break;
        case Emr::SetPolyFillMode:
            SetPolyFillMode(handle_, number);
            break;
        case Emr::SetRop2:
            SetROP2(handle_, number);
            break;
        case Emr::SetStretchBltMode:
            SetStretchBltMode(handle_, number);
            break;
        case Emr::SetArcDirection:
            SetArcDirection(handle_, number);
            break;
        case Emr::SetTextAlign:
            // Kept in `now_`, so SaveDC and RestoreDC carry it along with the coordinates.
            now_.textAlign = record.at<std::uint32_t>(8);
            break;
        case Emr::SetTextColor:
            SetTextColor(handle_, record.at<COLORREF>(8));
            break;
        case Emr::SetBkColor:
            SetBkColor(handle_, record.at<COLORREF>(8));
            break;
        case Emr::SetBrushOrgEx: {
            // The origin counts in pixels of the reference device, so only `device_` applies.
            const POINT origin = device_(record.at<POINT>(8));
            SetBrushOrgEx(handle_, origin.x, origin.y, nullptr);
            break;
        }
        // A saved state has three parts: the coordinates with the metafile's clip, the state of
        // the context, and the numbers of the selected objects.
        case Emr::SaveDC:
            // A real picture never comes near; a damaged one must not fill the memory.
            if (saved_.size() < 4096)
                saved_.push_back({now_, context_->state, objects_.selection()});
            break;
        case Emr::RestoreDC:
            restore(number);
            break;
    }
}

void Playback::clipping(const Record& record) {
    switch (record.type()) {
        case Emr::IntersectClipRect:
            combineClip(pixelsIn(record.at<RECT>(8)), RGN_AND);
            break;
        case Emr::ExcludeClipRect:
            combineClip(pixelsIn(record.at<RECT>(8)), RGN_DIFF);
            break;
        case Emr::ExtSelectClipRgn: {
            const auto length = record.at<std::uint32_t>(8);
            const int mode = record.number(12);
            // Without a region the metafile's own clip is dropped, whatever the mode, and the
            // outer clip remains.
            if (length == 0)
                setClip(nullptr);
            else if (mode >= RGN_AND && mode <= RGN_COPY)
                combineClip(regionOf(record, 16, length), mode);
            break;
        }
        case Emr::OffsetClipRgn: {
            if (!now_.clip) break;
            // The distance is the difference of two mapped points, which cancels the shift of
            // `all_`. With a scale of 2 and a shift of 50, 0 goes to 50 and 10 to 70, so the clip
            // moves by 20.
            const POINT zero = all_(POINT{0, 0});
            const POINT to = all_(record.at<POINT>(8));
            std::vector<RECT> moved = now_.clip->rects();
            for (RECT& r : moved)
                r = {r.left + to.x - zero.x, r.top + to.y - zero.y, r.right + to.x - zero.x,
                     r.bottom + to.y - zero.y};
            setClip(std::make_shared<Region>(moved));
            break;
        }
        case Emr::SelectClipPath: {
            // Takes the path out of the context, which uses it up even if the mode turns out to be
            // invalid.
            const Outline path = std::exchange(context_->path, {});
            context_->pathReady = false;
            const int mode = record.number(8);
            if (mode < RGN_AND || mode > RGN_COPY) break;
            combineClip(pixelsIn(path, context_->state.polyFillMode), mode);
            break;
        }
    }
}

// Works in two rounds. Records that only change something are dealt with first and return; what is
// left may draw and needs the objects in the context.
void Playback::play(const Record& record) {
    const std::uint32_t type = record.type();
    if (Objects::isCreation(type)) return objects_.create(record);
    switch (type) {
        case Emr::SelectObject:
            return objects_.select(record.at<std::uint32_t>(8));
        case Emr::DeleteObject:
            return objects_.remove(record.at<std::uint32_t>(8));
        case Emr::SetWindowExtEx:
        case Emr::SetWindowOrgEx:
        case Emr::SetViewportExtEx:
        case Emr::SetViewportOrgEx:
        case Emr::ScaleWindowExtEx:
        case Emr::ScaleViewportExtEx:
        case Emr::SetMapMode:
        case Emr::SetWorldTransform:
        case Emr::ModifyWorldTransform:
            return coordinates(record);
        case Emr::SetBkMode:
        case Emr::SetPolyFillMode:
        case Emr::SetRop2:
        case Emr::SetStretchBltMode:
        case Emr::SetArcDirection:
        case Emr::SetTextAlign:
        case Emr::SetTextColor:
        case Emr::SetBkColor:
        case Emr::SetBrushOrgEx:
        case Emr::SaveDC:
        case Emr::RestoreDC:
            return state(record);
        case Emr::OffsetClipRgn:
        case Emr::ExcludeClipRect:
        case Emr::IntersectClipRect:
        case Emr::ExtSelectClipRgn:
        case Emr::SelectClipPath:
            return clipping(record);
        default:
            break;
    }

    // Made as late as this, pens and fonts fit the transform in force for this record, however
    // often it changed since they were selected.
    objects_.apply(handle_, all_);
    switch (type) {
        case Emr::BeginPath:
        case Emr::EndPath:
        case Emr::CloseFigure:
        case Emr::AbortPath:
        case Emr::FillPath:
        case Emr::StrokePath:
        case Emr::StrokeAndFillPath:
            return path(record);
        case Emr::MoveToEx:
        case Emr::LineTo:
        case Emr::PolyBezier:
        case Emr::Polygon:
        case Emr::Polyline:
        case Emr::PolyBezierTo:
        case Emr::PolylineTo:
        case Emr::PolyBezier16:
        case Emr::Polygon16:
        case Emr::Polyline16:
        case Emr::PolyBezierTo16:
        case Emr::PolylineTo16:
            return lines(record);
        case Emr::PolyPolyline:
        case Emr::PolyPolygon:
        case Emr::PolyPolyline16:
        case Emr::PolyPolygon16:
            return polygons(record);
        case Emr::SetPixelV:
        case Emr::Ellipse:
        case Emr::Rectangle:
        case Emr::RoundRect:
        case Emr::Arc:
        case Emr::ArcTo:
        case Emr::Chord:
        case Emr::Pie:
            return figure(record);
        case Emr::ExtTextOutA:
        case Emr::ExtTextOutW:
        case Emr::SmallTextOut:
            return text(record);
        case Emr::BitBlt:
        case Emr::StretchBlt:
        case Emr::MaskBlt:
        case Emr::PlgBlt:
        case Emr::SetDIBitsToDevice:
        case Emr::StretchDIBits:
        case Emr::AlphaBlend:
        case Emr::TransparentBlt:
            return pictures(record);
        // Header and Eof end here as well, and so do numbers that `Emr` does not name; none of
        // them stops the playback.
        default:
            return;  // others have their use, but not on paper
    }
}

}  // namespace platform::inline oxlayer::emf
