/*
 * Replays the records of an enhanced metafile on a device context, fitted to a target rectangle.
 * playEmf() reads the header, sets the context's state and path aside, and hands the records one
 * by one to a Player, which sorts them by type. State records change what the player remembers or
 * what the context holds; before a drawing record the selected objects are applied, and the
 * drawing goes through GDI calls or straight to the canvas. Coordinates become target pixels by
 * one combined transform, which update() rebuilds when the mapping changes. At the end the context
 * gets its former state and path back.
 */
#include "platform/emf_player.h"

#include <cmath>
#include <tuple>
#include <utility>

#include "platform/codepage.h"
#include "platform/emf_objects.h"
#include "platform/emf_picture.h"
#include "platform/emf_record.h"
#include "platform/emf_transform.h"
#include "platform/outline_region.h"
#include "platform/text_out.h"

namespace platform {

namespace {

using emf::Record;
using emf::Transform;
using RegionPtr = std::shared_ptr<const Region>;

enum MapModes : int { Text = 1, LoMetric, HiMetric, LoEnglish, HiEnglish, Twips, Isotropic };

constexpr std::uint32_t kUpdatePosition = 1;  // of the text alignment

RECT ordered(POINT a, POINT b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

RegionPtr combined(const RegionPtr& a, const RegionPtr& b, int mode) {
    return Region::combine(*a, *b, mode);
}

// From pixels of the reference device to those of the target.
Transform frameTransform(const emf::HeaderRecord& header, const RECT& target) {
    const auto axis = [](int frameStart, int frameEnd, int pixels, int micrometers, int start,
                         int end, int extent) {
        const double hundredths = micrometers / 10.0 / pixels;  // 0.01 mm a pixel
        double scale = hundredths * (end - start + 1) / (frameEnd - frameStart);
        double move = start - frameStart / hundredths * scale;
        // Less than a pixel over the whole picture comes from rounding to millimetres on the way.
        // Pages that are printed at their own size keep every bar and line.
        if (std::abs(scale - 1) * extent < 1) {
            // With an extent of 1000 pixels a scale of 1.0005 is off by half a pixel and becomes
            // 1, while 1.002 is off by two and stays. The shift is rounded too, so whole pixels
            // land on whole pixels.
            scale = 1;
            move = std::round(start - frameStart / hundredths);
        }
        return std::pair(scale, move);
    };
    const auto& [frame, device, size, box] =
        std::tie(header.frame, header.device, header.micrometers, header.bounds);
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

class Player {
  public:
    // outerClip is taken before the body resets the state and is put back at once, so a metafile
    // can narrow the caller's clip but not leave it. The header is kept by reference and must
    // outlive the player.
    Player(HDC dc, const emf::HeaderRecord& header, const RECT& target)
        : handle(dc),
          context(findDc(dc)),
          header(header),
          device(frameTransform(header, target)),
          outerClip(context->state.clip) {
        // A metafile begins with the state of a new context.
        const bool smoothText = context->state.smoothText;
        context->state = DcState();
        context->state.clip = outerClip;
        context->state.smoothText = smoothText;
        update();
    }

    void play(const Record& record);

  private:
    struct Coordinates {
        POINT windowOrigin;
        SIZE window{1, 1};
        POINT viewportOrigin;
        SIZE viewport{1, 1};
        int mapMode = Text;
        Transform world;
        POINT position;
        std::uint32_t textAlign = 0;
        RegionPtr clip;  // of the metafile, in target pixels; null: all
    };
    // What one SaveDC keeps. The context's state already holds the clip combined with outerClip,
    // so restoring these three together needs no setClip().
    struct Saved {
        Coordinates coordinates;
        DcState state;
        emf::Objects::Selection objects;
    };

    void update();
    void setClip(RegionPtr clip);
    void combineClip(const RegionPtr& region, int mode);
    RegionPtr regionOf(const Record& record, std::size_t offset, std::uint32_t length) const;
    void restore(int level);

    void coordinates(const Record& record);
    void state(const Record& record);
    void clipping(const Record& record);
    void path(const Record& record);
    void lines(const Record& record);
    void polygons(const Record& record);
    void figure(const Record& record);
    void text(const Record& record);
    void pictures(const Record& record);

    std::vector<POINT> mapped(std::vector<POINT> points) const;
    void lineTo(std::span<const POINT> points);
    void draw(Outline outline, bool fill);
    void picture(const PixelView& pixels, RECT part, POINT corner, SIZE size, std::uint32_t rop,
                 const PixelView& mask = {});
    void blend(const emf::Picture& source, const Record& record);
    void throughPattern(const emf::Picture& source, const Record& record, bool onOnes);

    const HDC handle;
    const std::shared_ptr<DeviceContext> context;
    const emf::HeaderRecord& header;
    // Stays the same for the whole playback. Region records and the brush origin use it alone,
    // without the metafile's own mapping.
    const Transform device;
    const RegionPtr outerClip;
    Coordinates now;
    Transform all;  // from the metafile's own units to target pixels
    std::vector<Saved> saved;
    emf::Objects objects;
};

// Rebuilds `all` as the world, then the page, then the device transform. It has to run after a
// change of the mapping in `now`, because the drawing methods look at `all`.
void Player::update() {
    const double perMillimeterX = header.device.cx * 1000.0 / header.micrometers.cx;
    const double perMillimeterY = header.device.cy * 1000.0 / header.micrometers.cy;
    double scaleX = 1;
    double scaleY = 1;
    constexpr double kUnits[] = {0, 0, 0.1, 0.01, 0.254, 0.0254, 25.4 / 1440};  // millimetres
    // With 96 pixels to 25400 micrometres there are 3.78 pixels to a millimetre, so the 0.1 mm of
    // LoMetric scale by 0.378. The y scale is negative, since these modes count upwards.
    if (now.mapMode >= LoMetric && now.mapMode <= Twips) {
        scaleX = kUnits[now.mapMode] * perMillimeterX;
        scaleY = -kUnits[now.mapMode] * perMillimeterY;
    } else if (now.mapMode >= Isotropic) {
        // A window extent of 0 counts as 1, so there is no division by zero. A window of 1000 on a
        // viewport of 500 scales by 0.5.
        scaleX = double(now.viewport.cx) / (now.window.cx ? now.window.cx : 1);
        scaleY = double(now.viewport.cy) / (now.window.cy ? now.window.cy : 1);
    }
    const Transform page{scaleX,
                         0,
                         0,
                         scaleY,
                         now.viewportOrigin.x - now.windowOrigin.x * scaleX,
                         now.viewportOrigin.y - now.windowOrigin.y * scaleY};
    const Transform next = now.world.then(page).then(device);
    // A transform that is not usable is passed over, and drawing goes on with the one before it.
    if (next.isUsable()) all = next;
}

std::vector<POINT> Player::mapped(std::vector<POINT> points) const {
    for (POINT& p : points) p = all(p);
    return points;
}

// Null means that the metafile has no clip of its own. now.clip is kept apart from outerClip, so
// that a later union or copy starts from what the metafile set; only the context gets the
// intersection of both.
void Player::setClip(RegionPtr clip) {
    now.clip = std::move(clip);
    context->state.clip = !now.clip    ? outerClip
                          : !outerClip ? now.clip
                                       : combined(now.clip, outerClip, RGN_AND);
}

// Without a clip so far, the combination starts from a square reaching 2^26 pixels each way, which
// stands for the whole plane. A copy needs no start and simply replaces the clip.
void Player::combineClip(const RegionPtr& region, int mode) {
    constexpr std::int32_t kFar = 1 << 26;
    const RegionPtr before =
        now.clip ? now.clip : std::make_shared<Region>(RECT{-kFar, -kFar, kFar, kFar});
    setClip(mode == RGN_COPY ? region : combined(before, region, mode));
}

// Region records count in pixels of the reference device.
RegionPtr Player::regionOf(const Record& record, std::size_t offset, std::uint32_t length) const {
    const auto headSize = record.at<std::uint32_t>(offset);
    const auto rects = record.part(static_cast<std::uint32_t>(offset + headSize),
                                   std::min<std::uint64_t>(length, record.size()));
    // The count named in the record is cut to the rectangles that are really there, so the loop
    // stays inside `rects`.
    const std::size_t count =
        std::min<std::size_t>(record.at<std::uint32_t>(offset + 8), rects.size() / sizeof(RECT));
    RegionPtr region = std::make_shared<Region>(RECT{});
    const Record list(rects);
    // Joined in pairs of equal size: one after the other would take quadratic time.
    std::vector<RegionPtr> parts;
    for (std::size_t i = 0; i < count; ++i) {
        const RECT r = list.at<RECT>(i * sizeof(RECT));
        parts.push_back(std::make_shared<Region>(
            ordered(device(POINT{r.left, r.top}), device(POINT{r.right, r.bottom}))));
    }
    // Five rectangles become three, then two, then one; an odd one at the end is carried over as
    // it is. Without rectangles the empty region is returned.
    while (parts.size() > 1) {
        std::size_t half = 0;
        for (std::size_t i = 0; i < parts.size(); i += 2)
            parts[half++] =
                i + 1 < parts.size() ? combined(parts[i], parts[i + 1], RGN_OR) : parts[i];
        parts.resize(half);
    }
    return parts.empty() ? region : parts[0];
}

// A negative level counts back from the newest saved state, a positive one up from the oldest,
// which is 1. With three saved, -1 becomes 3 and drops only the last, while 1 goes back to the
// first and drops all three. Levels outside this range, 0 included, change nothing.
void Player::restore(int level) {
    const int count = static_cast<int>(saved.size());
    if (level < 0) level += count + 1;
    if (level < 1 || level > count) return;
    // A reference into `saved`, so it has to be used up before the resize destroys this entry and
    // the later ones.
    Saved& old = saved[static_cast<std::size_t>(level - 1)];
    now = std::move(old.coordinates);
    context->state = std::move(old.state);
    objects.restore(old.objects);
    saved.resize(static_cast<std::size_t>(level - 1));
    update();
}

void Player::coordinates(const Record& record) {
    const POINT pair = record.at<POINT>(8);
    // Numerator and divisor alternate, x before y: a width of 1000 with 3 and 2 becomes 1500. The
    // product is formed in double, where it cannot overflow, and a zero divisor leaves both sizes
    // as they are.
    const auto scaled = [&](SIZE& size) {
        const SIZE numerators{record.number(8), record.number(16)};
        const SIZE divisors{record.number(12), record.number(20)};
        if (!divisors.cx || !divisors.cy) return;
        size = {Transform::rounded(double(size.cx) * numerators.cx / divisors.cx),
                Transform::rounded(double(size.cy) * numerators.cy / divisors.cy)};
    };
    switch (record.type()) {
        case Emr::SetWindowExtEx:
            now.window = {pair.x, pair.y};
            break;
        case Emr::SetWindowOrgEx:
            now.windowOrigin = pair;
            break;
        case Emr::SetViewportExtEx:
            now.viewport = {pair.x, pair.y};
            break;
        case Emr::SetViewportOrgEx:
            now.viewportOrigin = pair;
            break;
        case Emr::ScaleWindowExtEx:
            scaled(now.window);
            break;
        case Emr::ScaleViewportExtEx:
            scaled(now.viewport);
            break;
        case Emr::SetMapMode:
            now.mapMode = record.number(8);
            break;
        case Emr::SetWorldTransform:
            now.world = Transform(record.at<emf::Matrix>(8));
            break;
        case Emr::ModifyWorldTransform: {
            // Transforms are chained in the order in which a point passes them: Before applies the
            // change first and the old world after it, After the other way round. A mode outside
            // these three makes the matrix the new world.
            const Transform change(record.at<emf::Matrix>(8));
            enum { Identity = 1, Before = 2, After = 3 };
            const int mode = record.number(32);
            now.world = mode == Identity ? Transform()
                        : mode == Before ? change.then(now.world)
                        : mode == After  ? now.world.then(change)
                                         : change;
            break;
        }
    }
    update();
}

void Player::state(const Record& record) {
    const int number = record.number(8);
    switch (record.type()) {
        case Emr::SetBkMode:
            SetBkMode(handle, number);
            break;
        case Emr::SetPolyFillMode:
            SetPolyFillMode(handle, number);
            break;
        case Emr::SetRop2:
            SetROP2(handle, number);
            break;
        case Emr::SetStretchBltMode:
            SetStretchBltMode(handle, number);
            break;
        case Emr::SetArcDirection:
            SetArcDirection(handle, number);
            break;
        case Emr::SetTextAlign:
            // Not passed to the context, because text() hands the alignment to drawText() itself
            // and needs its flag for the current position.
            now.textAlign = record.at<std::uint32_t>(8);
            break;
        case Emr::SetTextColor:
            SetTextColor(handle, record.at<COLORREF>(8));
            break;
        case Emr::SetBkColor:
            SetBkColor(handle, record.at<COLORREF>(8));
            break;
        case Emr::SetBrushOrgEx: {
            // The origin counts in pixels of the reference device, so the world and page
            // transforms stay out of it.
            const POINT origin = device(record.at<POINT>(8));
            SetBrushOrgEx(handle, origin.x, origin.y, nullptr);
            break;
        }
        case Emr::SaveDC:
            // A real picture never comes near; a damaged one must not fill the memory.
            if (saved.size() < 4096) saved.push_back({now, context->state, objects.selection()});
            break;
        case Emr::RestoreDC:
            restore(number);
            break;
    }
}

void Player::clipping(const Record& record) {
    const auto rect = [&] {
        return std::make_shared<Region>(
            ordered(all(record.at<POINT>(8)), all(record.at<POINT>(16))));
    };
    switch (record.type()) {
        case Emr::IntersectClipRect:
            combineClip(rect(), RGN_AND);
            break;
        case Emr::ExcludeClipRect:
            combineClip(rect(), RGN_DIFF);
            break;
        case Emr::ExtSelectClipRgn: {
            // Zero means that the record carries no region: the metafile's clip is dropped and
            // outerClip alone remains. Modes outside the known range are ignored.
            const auto length = record.at<std::uint32_t>(8);
            const int mode = record.number(12);
            if (length == 0)
                setClip(nullptr);
            else if (mode >= RGN_AND && mode <= RGN_COPY)
                combineClip(regionOf(record, 16, length), mode);
            break;
        }
        case Emr::OffsetClipRgn: {
            if (!now.clip) break;
            // The offset is a distance, so the mapped origin is taken off to remove the shift in
            // `all`. With scale 2 and shift 30 an offset of 5 maps to 40, and 40 - 30 leaves 10
            // pixels.
            const POINT zero = all(POINT{0, 0});
            const POINT to = all(record.at<POINT>(8));
            RegionPtr moved = std::make_shared<Region>(RECT{});
            for (const RECT& r : now.clip->rects())
                moved = combined(moved,
                                 std::make_shared<Region>(
                                     RECT{r.left + to.x - zero.x, r.top + to.y - zero.y,
                                          r.right + to.x - zero.x, r.bottom + to.y - zero.y}),
                                 RGN_OR);
            setClip(moved);
            break;
        }
        case Emr::SelectClipPath: {
            // The path is used up even if the mode turns out to be invalid. Its points were
            // collected in target pixels and need no mapping here.
            const Outline path = std::exchange(context->path, {});
            context->pathReady = false;
            const int mode = record.number(8);
            if (mode < RGN_AND || mode > RGN_COPY) break;
            const DeviceInfo& target = context->device;
            const RECT page{0, 0, std::max(target.width, target.physicalWidth),
                            std::max(target.height, target.physicalHeight)};
            const PixelView pixels = context->canvas->pixels();
            // A canvas with pixels limits the region to its own size; otherwise the limit is the
            // page, in each direction the larger of its two sizes.
            const RECT limit = pixels.data ? RECT{0, 0, pixels.width, pixels.height} : page;
            combineClip(regionOfOutline(path, context->state.polyFillMode, limit), mode);
            break;
        }
    }
}

// The points of a path come from the drawing records in between and are mapped when they are
// added. A later change of the mapping therefore leaves them where they are.
void Player::path(const Record& record) {
    switch (record.type()) {
        case Emr::BeginPath:
            BeginPath(handle);
            break;
        case Emr::EndPath:
            EndPath(handle);
            break;
        case Emr::CloseFigure:
            CloseFigure(handle);
            break;
        case Emr::AbortPath:
            AbortPath(handle);
            break;
        case Emr::FillPath:
            FillPath(handle);
            break;
        case Emr::StrokePath:
            StrokePath(handle);
            break;
        case Emr::StrokeAndFillPath:
            StrokeAndFillPath(handle);
            break;
    }
}

// From the current point; `points` are already pixels.
void Player::lineTo(std::span<const POINT> points) {
    // The position is kept in the metafile's units and mapped only now, so a mapping that changed
    // since the last move takes effect.
    const POINT start = all(now.position);
    MoveToEx(handle, start.x, start.y, nullptr);
    // In an open path LineTo continues the current figure, where Polyline would add one of its
    // own. Outside a path several points go out as one Polyline, so that their corners are joined.
    // An empty list has only moved the position.
    if (context->pathOpen || points.size() == 1) {
        for (const POINT& p : points) LineTo(handle, p.x, p.y);
    } else if (!points.empty()) {
        std::vector<POINT> line(points.begin(), points.end());
        line.insert(line.begin(), start);
        Polyline(handle, line.data(), static_cast<int>(line.size()));
    }
}

void Player::lines(const Record& record) {
    const std::uint32_t type = record.type();
    if (type == Emr::MoveToEx || type == Emr::LineTo) {
        const POINT to = record.at<POINT>(8);
        const POINT pixel = all(to);
        if (type == Emr::LineTo) lineTo({&pixel, 1});
        now.position = to;
        return;
    }
    const bool small = type >= Emr::PolyBezier16;
    // Shifts a 16-bit type to its 32-bit twin, which relies on both series having the same order.
    const std::uint32_t kind = small ? type - (Emr::PolyBezier16 - Emr::PolyBezier) : type;
    const std::vector<POINT> own = record.points(28, record.at<std::uint32_t>(24), small);
    if (own.empty()) return;
    const std::vector<POINT> points = mapped(own);
    const int count = static_cast<int>(points.size());
    switch (kind) {
        case Emr::PolyBezier:
            // Curves need one first point and three more for each; leftovers are cut. Nine points
            // give (9 - 1) / 3 * 3 + 1 = 7, that is two curves.
            PolyBezier(handle, points.data(), static_cast<std::uint32_t>((count - 1) / 3 * 3 + 1));
            break;
        case Emr::Polygon:
            Polygon(handle, points.data(), count);
            break;
        case Emr::Polyline:
            Polyline(handle, points.data(), count);
            break;
        case Emr::PolylineTo:
            lineTo(points);
            now.position = own.back();
            break;
        case Emr::PolyBezierTo:
            lineTo({});  // only moves there
            // The current position is the first point here, so the count is a multiple of three:
            // eight points give 6.
            PolyBezierTo(handle, points.data(), static_cast<std::uint32_t>(count / 3 * 3));
            now.position = own.back();
            break;
    }
}

void Player::polygons(const Record& record) {
    const std::uint32_t type = record.type();
    const bool small = type == Emr::PolyPolyline16 || type == Emr::PolyPolygon16;
    // The counts take four bytes each, so the record's size limits how many there can be, whatever
    // a damaged number says.
    const std::size_t figures =
        std::min<std::size_t>(record.at<std::uint32_t>(24), record.size() / 4);
    const std::vector<POINT> points =
        mapped(record.points(32 + 4 * figures, record.at<std::uint32_t>(28), small));
    std::vector<int> counts;
    std::size_t used = 0;
    for (std::size_t i = 0; i < figures; ++i) {
        const auto count = record.at<std::uint32_t>(32 + 4 * i);
        // Stops at the first figure that is too short or wants more points than are left, and
        // still draws those before it: of 4, 5 and 3 with 10 points, the first two remain. `used`
        // never passes the number of points, so the subtraction cannot wrap.
        if (count < 2 || count > points.size() - used) break;
        counts.push_back(static_cast<int>(count));
        used += count;
    }
    if (counts.empty()) return;
    // The whole set goes out in one call, so that the fill mode works across figures and an inner
    // one can be a hole.
    if (type == Emr::PolyPolygon || type == Emr::PolyPolygon16) {
        PolyPolygon(handle, points.data(), counts.data(), static_cast<int>(counts.size()));
        return;
    }
    const POINT* next = points.data();
    for (const int count : counts) {
        Polyline(handle, next, count);
        next += count;
    }
}

// An outline in the metafile's units.
void Player::draw(Outline outline, bool fill) {
    // Outlines have pixel centres at .5, while `all` maps whole pixel numbers, so the half is
    // taken off before and added after: with scale 2, 10.5 becomes 10, then 20, then 20.5.
    for (PointF& p : outline.points) {
        const PointF pixel = all(PointF{p.x - 0.5, p.y - 0.5});
        p = {pixel.x + 0.5, pixel.y + 0.5};
    }
    if (context->pathOpen)
        context->path.append(outline);
    else
        context->canvas->outline(context->state, outline, fill, true);
}

// The outline runs through the centres of the edge pixels, and `r` ends one behind its last pixel.
// `corner` is the full size of the corner ellipse; its sign is ignored, and its half is limited to
// half the box, so that neighbouring corners cannot overlap.
Outline roundedOutline(const RECT& r, SIZE corner) {
    const double left = r.left + 0.5;
    const double top = r.top + 0.5;
    const double right = r.right - 0.5;
    const double bottom = r.bottom - 0.5;
    const double rx = std::min(std::abs(corner.cx) / 2.0, (right - left) / 2);
    const double ry = std::min(std::abs(corner.cy) / 2.0, (bottom - top) / 2);
    constexpr double kRest = 1 - 0.5522847498;  // of a quarter circle's control points
    // The distance of the control points from the box corner. In a box from 0 to 101 with a corner
    // of 20, rx is 10: the top edge ends at 90.5 and the first control point lies at 100.5 - 4.48
    // = 96.02.
    const double x = rx * kRest;
    const double y = ry * kRest;
    Outline o;
    o.moveTo({left + rx, top});
    o.lineTo({right - rx, top});
    o.curveTo({right - x, top}, {right, top + y}, {right, top + ry});
    o.lineTo({right, bottom - ry});
    o.curveTo({right, bottom - y}, {right - x, bottom}, {right - rx, bottom});
    o.lineTo({left + rx, bottom});
    o.curveTo({left + x, bottom}, {left, bottom - y}, {left, bottom - ry});
    o.lineTo({left, top + ry});
    o.curveTo({left, top + y}, {left + x, top}, {left + rx, top});
    o.close();
    return o;
}

// There are two ways. If `all` is plain, the box is mapped and goes to the GDI call. Otherwise,
// and for rounded rectangles in either case, the outline is built in the metafile's units and
// draw() maps its points, so a turned mapping turns the figure as well.
void Player::figure(const Record& record) {
    const std::uint32_t type = record.type();
    if (type == Emr::SetPixelV) {
        const POINT p = all(record.at<POINT>(8));
        SetPixelV(handle, p.x, p.y, record.at<COLORREF>(16));
        return;
    }
    // Boxes in records name their last pixels, not the ones behind them.
    const auto withEdges = [](RECT r) { return RECT{r.left, r.top, r.right + 1, r.bottom + 1}; };
    // For arcs these two points set the start and the end; for a rounded rectangle the first holds
    // the size of the corners.
    const POINT from = record.at<POINT>(24);
    const POINT to = record.at<POINT>(32);
    if (!all.isPlain() || type == Emr::RoundRect) {
        const POINT a = record.at<POINT>(8);
        const POINT b = record.at<POINT>(16);
        const auto near = [](POINT p) {
            constexpr std::int32_t kFar = 1 << 27;
            return POINT{std::clamp(p.x, -kFar, kFar), std::clamp(p.y, -kFar, kFar)};
        };
        const RECT own = withEdges(ordered(near(a), near(b)));
        const int direction = context->state.arcDirection;
        const auto arc = [&](EllipseArc::Kind kind) {
            return arcOutline({kind, own, near(from), near(to)}, direction);
        };
        if (type == Emr::Rectangle) draw(rectangleOutline(own), true);
        if (type == Emr::RoundRect) draw(roundedOutline(own, {from.x, from.y}), true);
        if (type == Emr::Ellipse) draw(ellipseOutline(own, direction), true);
        if (type == Emr::Pie) draw(arc(EllipseArc::Kind::pie), true);
        if (type == Emr::Chord) draw(arc(EllipseArc::Kind::chord), true);
        if (type == Emr::Arc || type == Emr::ArcTo) draw(arc(EllipseArc::Kind::arc), false);
        return;
    }
    // The box is mapped and put in order before it is widened, so the extra pixel is one of the
    // target: at scale 2, 10 to 19 becomes 20 to 38 and then 20 to 39.
    const RECT r = withEdges(ordered(all(record.at<POINT>(8)), all(record.at<POINT>(16))));
    const POINT start = all(from);
    const POINT end = all(to);
    switch (type) {
        case Emr::Rectangle:
            Rectangle(handle, r.left, r.top, r.right, r.bottom);
            break;
        case Emr::Ellipse:
            Ellipse(handle, r.left, r.top, r.right, r.bottom);
            break;
        case Emr::Arc:
            Arc(handle, r.left, r.top, r.right, r.bottom, start.x, start.y, end.x, end.y);
            break;
        case Emr::Pie:
            Pie(handle, r.left, r.top, r.right, r.bottom, start.x, start.y, end.x, end.y);
            break;
        case Emr::Chord:
            Chord(handle, r.left, r.top, r.right, r.bottom, start.x, start.y, end.x, end.y);
            break;
        case Emr::ArcTo: {
            lineTo({});
            ArcTo(handle, r.left, r.top, r.right, r.bottom, start.x, start.y, end.x, end.y);
            now.position = to;
            break;
        }
    }
}

// Reads either layout of text record into the same variables, then fills the background, narrows
// the clip and draws. The background has to come first, or it would cover the characters.
void Player::text(const Record& record) {
    enum Options : std::uint32_t {
        Opaque = 0x2,
        Clipped = 0x4,
        GlyphNumbers = 0x10,
        NoRect = 0x100,
        SmallCharacters = 0x200,
        PairsOfAdvances = 0x2000,
    };
    std::u16string characters;
    std::vector<int> advances;
    POINT reference;
    RECT box;
    std::uint32_t options;
    std::uint32_t count;
    const auto wide = [&](std::span<const std::uint8_t> bytes) {
        characters.resize(bytes.size() / 2);
        std::memcpy(characters.data(), bytes.data(), characters.size() * 2);
    };
    const auto narrow = [&](std::span<const std::uint8_t> bytes) {
        characters = utf16From932({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    };
    if (record.type() == Emr::SmallTextOut) {
        reference = record.at<POINT>(8);
        count = record.at<std::uint32_t>(16);
        options = record.at<std::uint32_t>(20);
        // With NoRect the box is left out and the text takes its place, at 36 instead of 52. `box`
        // then holds bytes of text, and hasBox rules it out by the same flag.
        const std::uint32_t textAt = options & NoRect ? 36 : 52;
        box = record.at<RECT>(36);
        if (options & SmallCharacters)
            narrow(record.part(textAt, count));
        else
            wide(record.part(textAt, std::uint64_t{count} * 2));
    } else {
        reference = record.at<POINT>(36);
        count = record.at<std::uint32_t>(44);
        options = record.at<std::uint32_t>(52);
        box = record.at<RECT>(56);
        const auto textAt = record.at<std::uint32_t>(48);
        if (record.type() == Emr::ExtTextOutA)
            narrow(record.part(textAt, count));
        else
            wide(record.part(textAt, std::uint64_t{count} * 2));
        const auto advancesAt = record.at<std::uint32_t>(72);
        const std::size_t step = options & PairsOfAdvances ? 8 : 4;
        // In code page 932 two bytes can become one character, and then the advances no longer
        // match the characters. drawText() gets none in that case, nor when the list is cut short.
        if (advancesAt && characters.size() == count &&
            record.part(advancesAt, std::uint64_t{count} * step).size() == count * step) {
            // Rounded sums, so that errors do not add up along the line.
            double sum = 0;
            int before = 0;
            for (std::size_t i = 0; i < count; ++i) {
                // Three advances of 2.4 pixels add up to 2.4, 4.8 and 7.2, rounded 2, 5 and 7, so
                // the steps are 2, 3 and 2. Rounded one by one they would come to 6 instead of 7.
                sum += record.number(advancesAt + i * step) * all.widthScale();
                const int pixel = Transform::rounded(sum);
                advances.push_back(pixel - before);
                before = pixel;
            }
        }
    }

    const RECT area = ordered(all(POINT{box.left, box.top}), all(POINT{box.right, box.bottom}));
    const bool hasBox = box.left < box.right && box.top < box.bottom && !(options & NoRect);
    // Stands before the return below, so text given as glyph numbers still gets its background.
    if ((options & Opaque) && hasBox) {
        Brush background;
        background.color = context->state.bkColor;
        context->canvas->fillRect(context->state, area, background, R2_COPYPEN);
    }
    // Numbers of glyphs mean something only together with the writer's own font file.
    if ((options & GlyphNumbers) || characters.empty()) return;
    // Only the context's clip is narrowed for this text, not now.clip, and the old one is put back
    // at the end.
    const RegionPtr before = context->state.clip;
    if ((options & Clipped) && hasBox) {
        const RegionPtr inner = std::make_shared<Region>(area);
        context->state.clip = before ? combined(before, inner, RGN_AND) : inner;
    }
    // With this flag the text begins at the current position instead of the point in the record.
    // drawText() gets the right point already, so the flag is taken out for it.
    const bool fromPosition = now.textAlign & kUpdatePosition;
    drawText(*context, all(fromPosition ? now.position : reference), characters,
             now.textAlign & ~kUpdatePosition, advances);
    if (fromPosition)
        for (std::size_t i = 0; i < advances.size(); ++i)
            now.position.x += record.number(record.at<std::uint32_t>(72) + 4 * i);
    context->state.clip = before;
}

// `corner` and `size` in the metafile's units; negative sizes mirror.
void Player::picture(const PixelView& pixels, RECT part, POINT corner, SIZE size, std::uint32_t rop,
                     const PixelView& mask) {
    // Limited to the pixels that exist, so that nothing outside them is read. An empty part draws
    // nothing, nor does an operation for which sourceRop2() gives 0.
    part = {std::clamp(part.left, 0, pixels.width), std::clamp(part.top, 0, pixels.height),
            std::clamp(part.right, 0, pixels.width), std::clamp(part.bottom, 0, pixels.height)};
    if (part.left >= part.right || part.top >= part.bottom || sourceRop2(rop) == 0) return;
    Image image;
    image.source = pixels;
    image.part = part;
    image.rop = rop;
    const auto corners = [&] {
        const PointF p{double(corner.x), double(corner.y)};
        const auto at = [&](PointF q) {
            const PointF to = all(q);
            return POINT{Transform::rounded(to.x), Transform::rounded(to.y)};
        };
        return std::array<POINT, 3>{at(p), at({p.x + size.cx, p.y}), at({p.x, p.y + size.cy})};
    }();
    const auto& [a, b, c] = corners;
    if (mask.data || all.xy != 0 || all.yx != 0) {
        image.mask = mask;
        if (mask.data) {
            // The mask is moved to begin at the corner of the part, since it is read with
            // coordinates that count from there: makeUpright() adds part.left and part.top for the
            // source but not for the mask.
            image.mask.data = mask.row(part.top) + part.left;
            image.mask.width = part.right - part.left;
            image.mask.height = part.bottom - part.top;
        }
        context->canvas->skewedImage(context->state, image, corners);
        return;
    }
    // The box is put in order, and the direction it loses is kept in the flags: a corner at 100
    // with a width of -50 at scale 1 gives 50 to 100 and mirrorX.
    image.dest = ordered(a, {b.x, c.y});
    image.mirrorX = b.x < a.x;
    image.mirrorY = c.y < a.y;
    if (image.dest.left < image.dest.right && image.dest.top < image.dest.bottom)
        context->canvas->image(context->state, image);
}

// Pixels that let the ground through are drawn as if that were white, the colour of paper.
void Player::blend(const emf::Picture& source, const Record& record) {
    // Four bytes in one number: the third is an alpha for the whole picture, and the lowest bit of
    // the fourth says that pixels have an alpha of their own.
    const std::uint32_t function = record.at<std::uint32_t>(40);
    const std::uint32_t constant = function >> 16 & 0xFF;
    const bool perPixel = function >> 24 & 1 && !source.alpha.empty();
    const PixelView& pixels = source.pixels->view;
    const auto mask = PixelBuffer::create(pixels.width, pixels.height, true);
    if (!mask) return;
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x) {
            const std::uint32_t own =
                perPixel ? source.alpha[static_cast<std::size_t>(y) * pixels.width + x] : 255;
            // An own alpha of 128, a constant of 255 and a colour value of 64 give 64 + 255 - 128
            // = 191. An own alpha of 255, a constant of 128 and a colour value of 200 give an
            // alpha of 128, a colour of 100 and a result of 227.
            const std::uint32_t alpha = own * constant / 255;
            std::uint32_t& pixel = pixels.row(y)[x];
            std::uint32_t result = 0;
            for (int shift = 0; shift < 24; shift += 8) {
                // With an alpha of its own a pixel's colours are multiplied by it already.
                const std::uint32_t color = (pixel >> shift & 0xFF) * constant / 255;
                result |= std::min(255u, color + 255 - alpha) << shift;
            }
            pixel = result;
            // Pixels without any alpha stay out of the mask, so the ground below them is kept
            // instead of turning white.
            if (alpha) mask->view.row(y)[x] = 0xFFFFFF;
        }
    const POINT from = record.at<POINT>(44);
    picture(pixels, {from.x, from.y, from.x + record.number(100), from.y + record.number(104)},
            record.at<POINT>(24), {record.number(32), record.number(36)}, SRCCOPY, mask->view);
}

// The brush goes where the source is black, or white; elsewhere the ground stays.
void Player::throughPattern(const emf::Picture& source, const Record& record, bool onOnes) {
    const Brush& brush = context->state.brush();
    const PixelView& pixels = source.pixels->view;
    const auto mask = PixelBuffer::create(pixels.width, pixels.height, true);
    if (!mask || brush.fill == Brush::Fill::none) return;
    for (int y = 0; y < pixels.height; ++y)
        for (int x = 0; x < pixels.width; ++x) {
            std::uint32_t& pixel = pixels.row(y)[x];
            // Has to look at the pixel before the next line overwrites it with the brush colour.
            // From then on the mask alone holds the shape.
            if (((pixel & 0xFFFFFF) != 0) == onOnes) mask->view.row(y)[x] = 0xFFFFFF;
            pixel = swapRedBlue(brush.color);
        }
    const POINT from = record.at<POINT>(44);
    const bool stretched = record.type() == Emr::StretchBlt;
    const SIZE size{record.number(32), record.number(36)};
    const SIZE part = stretched ? SIZE{record.number(100), record.number(104)} : size;
    picture(pixels, {from.x, from.y, from.x + part.cx, from.y + part.cy}, record.at<POINT>(24),
            size, SRCCOPY, mask->view);
}

void Player::pictures(const Record& record) {
    const std::uint32_t type = record.type();
    if (type == Emr::StretchDIBits || type == Emr::SetDIBitsToDevice) {
        const emf::Picture source = emf::readPicture(record, 48);
        if (!source.pixels) return;
        const PixelView& pixels = source.pixels->view;
        const POINT from = record.at<POINT>(32);
        const SIZE part{record.number(40), record.number(44)};
        const bool stretched = type == Emr::StretchDIBits;
        const SIZE size = stretched ? SIZE{record.number(72), record.number(76)} : part;
        // The source counts from the bottom row, unless the rows come top first.
        const auto info = record.part(record.at<std::uint32_t>(48), 12);
        const bool topDown = info.size() == 12 && Record(info).number(8) < 0;
        // In a bitmap of 100 rows stored bottom up, y = 10 and a height of 30 give 100 - 10 - 30 =
        // 60, so rows 60 to 89 from the top are used.
        const std::int64_t top =
            topDown ? from.y : std::int64_t{pixels.height} - from.y - std::abs(part.cy);
        const auto side = [](std::int64_t value) {
            return static_cast<std::int32_t>(std::clamp<std::int64_t>(value, -(1 << 27), 1 << 27));
        };
        picture(pixels,
                {from.x, side(top), side(std::int64_t{from.x} + std::abs(part.cx)),
                 side(top + std::abs(part.cy))},
                record.at<POINT>(24), size,
                stretched ? record.at<std::uint32_t>(68) : std::uint32_t{SRCCOPY});
        return;
    }
    if (type == Emr::PlgBlt) {
        const emf::Picture source = emf::readPicture(record, 96);
        if (!source.pixels) return;
        const PixelView& pixels = source.pixels->view;
        Image image;
        image.source = pixels;
        const POINT from = record.at<POINT>(48);
        // Reaches to the picture's right and lower edges unless the record asks for less: from 20
        // in a picture 100 wide, a width of 50 ends at 70, while 200 or 0 ends at 100.
        image.part = {std::clamp(from.x, 0, pixels.width), std::clamp(from.y, 0, pixels.height),
                      pixels.width, pixels.height};
        const SIZE part{record.number(56), record.number(60)};
        if (part.cx > 0 && part.cx < image.part.right - image.part.left)
            image.part.right = image.part.left + part.cx;
        if (part.cy > 0 && part.cy < image.part.bottom - image.part.top)
            image.part.bottom = image.part.top + part.cy;
        if (image.part.left >= image.part.right || image.part.top >= image.part.bottom) return;
        context->canvas->skewedImage(
            context->state, image,
            {all(record.at<POINT>(24)), all(record.at<POINT>(32)), all(record.at<POINT>(40))});
        return;
    }

    const POINT corner = record.at<POINT>(24);
    const SIZE size{record.number(32), record.number(36)};
    // For TransparentBlt this field holds the colour to leave out, and for AlphaBlend the blend
    // function; for the others it is the raster operation.
    const auto rop = record.at<std::uint32_t>(40);
    const emf::Picture source = emf::readPicture(record, 84, type == Emr::AlphaBlend);
    // A BitBlt or StretchBlt without a source paints its area with PatBlt; the other types then
    // draw nothing.
    if (!source.pixels) {
        const RECT area = ordered(all(corner), all(POINT{corner.x + size.cx, corner.y + size.cy}));
        if (type == Emr::BitBlt || type == Emr::StretchBlt)
            PatBlt(handle, area.left, area.top, area.right - area.left, area.bottom - area.top,
                   rop);
        return;
    }
    if (type == Emr::AlphaBlend) return blend(source, record);
    const PixelView& pixels = source.pixels->view;
    const POINT from = record.at<POINT>(44);
    const SIZE part = type == Emr::BitBlt ? size : SIZE{record.number(100), record.number(104)};
    const RECT rect{from.x, from.y, from.x + std::abs(part.cx), from.y + std::abs(part.cy)};
    if (type == Emr::TransparentBlt) {
        const std::uint32_t key = swapRedBlue(rop & 0xFFFFFF);
        const auto mask = PixelBuffer::create(pixels.width, pixels.height, true);
        if (!mask) return;
        for (int y = 0; y < pixels.height; ++y)
            for (int x = 0; x < pixels.width; ++x)
                if ((pixels.row(y)[x] & 0xFFFFFF) != key) mask->view.row(y)[x] = 0xFFFFFF;
        return picture(pixels, rect, corner, size, SRCCOPY, mask->view);
    }
    // The two operations that paint a brush through a stencil.
    const std::uint32_t table = rop >> 16 & 0xFF;
    constexpr std::uint32_t kBrushOnBlack = 0xB8;
    constexpr std::uint32_t kBrushOnWhite = 0xE2;
    if (table == kBrushOnBlack || table == kBrushOnWhite)
        return throughPattern(source, record, table == kBrushOnWhite);
    picture(pixels, rect, corner, size, rop);
}

// Records that only change state return from the first switch; the second has those that draw or
// build a path. A new drawing type belongs in the second, or it would miss the apply() between
// them.
void Player::play(const Record& record) {
    const std::uint32_t type = record.type();
    if (emf::Objects::isCreation(type)) return objects.create(record);
    switch (type) {
        case Emr::SelectObject:
            return objects.select(record.at<std::uint32_t>(8));
        case Emr::DeleteObject:
            return objects.remove(record.at<std::uint32_t>(8));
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

    // Selected objects reach the context only here, with the mapping in force at the time of
    // drawing. It makes no difference whether an object was selected before or after the mapping
    // changed.
    objects.apply(handle, all);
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
        case Emr::PlgBlt:
        case Emr::SetDIBitsToDevice:
        case Emr::StretchDIBits:
        case Emr::AlphaBlend:
        case Emr::TransparentBlt:
            return pictures(record);
        default:
            return;  // others have their use, but not on paper
    }
}

// The state of a context as it is now, put back at the end.
class KeptState {
  public:
    // Copies the state but takes the path away, so that the metafile starts without an open path
    // and cannot add to the caller's. `this->dc` is needed, because the parameter of the same name
    // has been moved from by then.
    explicit KeptState(std::shared_ptr<DeviceContext> dc)
        : dc(std::move(dc)),
          state(this->dc->state),
          path(std::exchange(this->dc->path, {})),
          open(std::exchange(this->dc->pathOpen, false)),
          ready(std::exchange(this->dc->pathReady, false)) {}
    // Runs as well when playing ends with an exception, so the caller's state and path come back
    // then too.
    ~KeptState() {
        dc->state = std::move(state);
        dc->path = std::move(path);
        dc->pathOpen = open;
        dc->pathReady = ready;
    }

  private:
    const std::shared_ptr<DeviceContext> dc;
    DcState state;
    Outline path;
    const bool open;
    const bool ready;
};

}  // namespace

// A header that is returned has positive device and micrometre sizes, so others may divide by
// them.
std::optional<emf::HeaderRecord> emfHeader(std::span<const std::uint8_t> data) {
    const Record record(data);
    auto header = record.at<emf::HeaderRecord>(0);
    if (data.size() < sizeof header) {
        // A short old header at the end of the data: a picture without records.
        std::vector<std::uint8_t> padded(data.begin(), data.end());
        // The resize fills the missing end with zeros. Data too short even for an old header is
        // padded too and then turned down by the check that follows.
        padded.resize(sizeof header);
        std::memcpy(static_cast<void*>(&header), padded.data(), sizeof header);
    }
    if (data.size() < emf::kOldHeaderSize || header.type != Emr::Header ||
        header.signature != emf::kSignature || header.size < emf::kOldHeaderSize ||
        header.size > data.size())
        return std::nullopt;
    // Micrometres count only if the header is long enough to hold them; behind a shorter one these
    // bytes belong to the next record. Otherwise the millimetres serve, 320 becoming 320000.
    const bool precise =
        header.size >= sizeof header && header.micrometers.cx > 0 && header.micrometers.cy > 0;
    if (!precise)
        header.micrometers = {Transform::rounded(header.millimeters.cx * 1000.0),
                              Transform::rounded(header.millimeters.cy * 1000.0)};
    if (header.device.cx <= 0 || header.device.cy <= 0 || header.micrometers.cx <= 0 ||
        header.micrometers.cy <= 0) {
        header.device = {96, 96};
        header.micrometers = {25400, 25400};
    }
    return header;
}

// Returns false only if the header is not valid or the handle has no context. A picture without
// extent counts as played, and so does one whose records break off.
bool playEmf(HDC dc, std::span<const std::uint8_t> data, const RECT& rectangle) {
    auto header = emfHeader(data);
    const auto context = findDc(dc);
    if (!header || !context) return false;
    // A frame without size says nothing; the drawing's own bounds take its place.
    if (header->frame.left >= header->frame.right || header->frame.top >= header->frame.bottom) {
        // The bounds include their last pixel, hence the + 1, added in 64 bits so that it cannot
        // overflow. Pixels 0 to 95 at 96 pixels to 25400 micrometres end at 96 * 25400 / 10 / 96 =
        // 2540, one inch.
        const auto hundredths = [](std::int64_t pixel, int pixels, int micrometers) {
            return Transform::rounded(double(pixel) * micrometers / 10 / pixels);
        };
        const emf::RectL& box = header->bounds;
        const auto& [device, size] = std::tie(header->device, header->micrometers);
        header->frame = {hundredths(box.left, device.cx, size.cx),
                         hundredths(box.top, device.cy, size.cy),
                         hundredths(box.right + std::int64_t{1}, device.cx, size.cx),
                         hundredths(box.bottom + std::int64_t{1}, device.cy, size.cy)};
        if (header->frame.left >= header->frame.right || header->frame.top >= header->frame.bottom)
            return true;
    }
    // Must come before the player, whose constructor resets the context's state.
    const KeptState kept(context);
    Player player(dc, *header, rectangle);
    // A record has at least a type and a size, 8 bytes together. A smaller size ends the loop,
    // since 0 would never move on, and so does a record that reaches beyond the data; what was
    // drawn until then stays.
    for (std::size_t at = header->size; at + 8 <= data.size();) {
        const Record head(data.subspan(at));
        const auto size = head.at<std::uint32_t>(4);
        if (size < 8 || size > data.size() - at || head.type() == Emr::Eof) break;
        player.play(Record(data.subspan(at, size)));
        at += size;
    }
    return true;
}

}  // namespace platform
