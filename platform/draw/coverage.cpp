#include "platform/draw/coverage.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <new>

#include "platform/fork_safe.h"
#include "platform/free_memory.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {
namespace {

// cairo's image surfaces end here, and its coordinates at 2^23.
constexpr int kMaxSurface = 32767;
constexpr double kFar = 1 << 22;
constexpr double kMiterLimit = 10;
// A mask of coverage is made in bands of about so many pixels, which stay in the cache.
constexpr int kBand = 1 << 18;

struct CairoDone {
    void operator()(cairo_t* cr) const { cairo_destroy(cr); }
    void operator()(cairo_surface_t* surface) const { cairo_surface_destroy(surface); }
};
using Surface = std::unique_ptr<cairo_surface_t, CairoDone>;
using Cairo = std::unique_ptr<cairo_t, CairoDone>;

struct CoveredFigure {
    const Outline& outline;
    const Pen* pen;  // null: fill
    int polyFillMode;
    int dashDpi = 96;
};

void tracePath(cairo_t* cr, const Outline& outline, int left, int top) {
    using Verb = Outline::Verb;
    const PointF* p = outline.points.data();
    const auto x = [&](int i) { return std::clamp(p[i].x - left, -kFar, kFar); };
    const auto y = [&](int i) { return std::clamp(p[i].y - top, -kFar, kFar); };
    for (const Verb verb : outline.verbs) {
        switch (verb) {
            case Verb::move:
                cairo_move_to(cr, x(0), y(0));
                break;
            case Verb::line:
                cairo_line_to(cr, x(0), y(0));
                break;
            case Verb::curve:
                cairo_curve_to(cr, x(0), y(0), x(1), y(1), x(2), y(2));
                break;
            case Verb::close:
                cairo_close_path(cr);
                continue;
        }
        p += verb == Verb::curve ? 3 : 1;
    }
}

void setPen(cairo_t* cr, const Pen& pen, int dashDpi) {
    cairo_set_line_width(cr, pen.width);
    cairo_set_line_cap(cr, pen.cap == PS_ENDCAP_SQUARE ? CAIRO_LINE_CAP_SQUARE
                           : pen.cap == PS_ENDCAP_FLAT ? CAIRO_LINE_CAP_BUTT
                                                       : CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(cr, pen.join == PS_JOIN_MITER   ? CAIRO_LINE_JOIN_MITER
                            : pen.join == PS_JOIN_BEVEL ? CAIRO_LINE_JOIN_BEVEL
                                                        : CAIRO_LINE_JOIN_ROUND);
    cairo_set_miter_limit(cr, kMiterLimit);
    const std::vector<double> dashes = pen.strokedDashes(dashDpi);
    // Ends that lie on the middle of a pixel would light it on both sides of a dash.
    constexpr double kBehindMiddle = -1.0 / 64;
    if (!dashes.empty())
        cairo_set_dash(cr, dashes.data(), static_cast<int>(dashes.size()), kBehindMiddle);
}

// Cairo 1.16 crashes where it has the edges of a figure and no memory for its two lists, of a
// pointer for each row and each column.
std::size_t sizeOfLists(cairo_surface_t* surface, const Outline& outline) {
    constexpr std::size_t kAnyFigure = 1 << 15, kPoint = 1 << 7;
    const int lines =
        cairo_image_surface_get_width(surface) + cairo_image_surface_get_height(surface);
    return kAnyFigure + kPoint * outline.points.size() +
           sizeof(void*) * static_cast<std::size_t>(lines);
}

// Draws the figure on a surface whose first pixel is (left, top).
void draw(cairo_surface_t* surface, const CoveredFigure& figure, int left, int top,
          std::uint32_t pixel) {
    const Cairo cr(cairo_create(surface));
    cairo_set_antialias(cr.get(), CAIRO_ANTIALIAS_NONE);
    cairo_set_source_rgb(cr.get(), (pixel >> 16 & 0xFF) / 255.0, (pixel >> 8 & 0xFF) / 255.0,
                         (pixel & 0xFF) / 255.0);
    if (figure.pen) setPen(cr.get(), *figure.pen, figure.dashDpi);
    tracePath(cr.get(), figure.outline, left, top);
    const MemoryReserve lists(sizeOfLists(surface, figure.outline));
    if (figure.pen) {
        cairo_stroke(cr.get());
    } else {
        cairo_set_fill_rule(cr.get(), figure.polyFillMode == WINDING ? CAIRO_FILL_RULE_WINDING
                                                                     : CAIRO_FILL_RULE_EVEN_ODD);
        cairo_fill(cr.get());
    }
    if (cairo_status(cr.get()) == CAIRO_STATUS_NO_MEMORY) throw std::bad_alloc();
    cairo_surface_flush(surface);
}

template <typename Call>
void eachTile(const RECT& area, int width, int height, Call&& call) {
    for (int top = area.top; top < area.bottom; top += height)
        for (int left = area.left; left < area.right; left += width)
            call(RECT{left, top, std::min(left + width, area.right),
                      std::min(top + height, area.bottom)});
}

// A figure in one colour that covers goes straight onto the canvas where all of it has room.
bool canDrawDirectly(const Painter& painter, const RECT& figure) {
    bool hasRoom = false;
    if (painter.ink.isPlain() && widthOf(figure) <= kMaxSurface && heightOf(figure) <= kMaxSurface)
        painter.clip.each(figure, [&](const RECT& part) { hasRoom = part == figure; });
    return hasRoom;
}

void drawDirectly(const Painter& painter, const CoveredFigure& figure, const RECT& area) {
    auto* first = reinterpret_cast<unsigned char*>(painter.target.row(area.top) + area.left);
    const Surface surface(cairo_image_surface_create_for_data(
        first, CAIRO_FORMAT_RGB24, widthOf(area), heightOf(area),
        static_cast<int>(painter.target.stride * 4)));
    draw(surface.get(), figure, area.left, area.top, painter.ink.plainColour());
}

// Cairo rounds what it cuts off at the edge of a surface, and leaves out a dash that goes through
// one without ending there. So a surface has more pixels than those that count.
int edgeAround(const CoveredFigure& figure) {
    constexpr int kMost = 1024;
    if (!figure.pen || !figure.pen->isDashed()) return 1;
    std::array<int, 6> room;
    return std::min(std::ranges::max(figure.pen->dashes(figure.dashDpi, room)) / 2 + 1, kMost);
}

void drawByMask(const Painter& painter, const CoveredFigure& figure, const RECT& area) {
    const int edge = edgeAround(figure);
    const int width = std::min(widthOf(area), kMaxSurface - 2 * edge);
    const int height = std::min(std::max(kBand / width, edge), heightOf(area));
    const int stride = cairo_format_stride_for_width(CAIRO_FORMAT_A8, width + 2 * edge);
    std::vector<std::uint8_t> mask(std::size_t{1} * stride * (height + 2 * edge));
    eachTile(area, width, height, [&](const RECT& tile) {
        std::fill(mask.begin(), mask.end(), 0);
        const int columns = widthOf(tile);
        const Surface surface(cairo_image_surface_create_for_data(
            mask.data(), CAIRO_FORMAT_A8, columns + 2 * edge, heightOf(tile) + 2 * edge, stride));
        draw(surface.get(), figure, tile.left - edge, tile.top - edge, 0);
        for (int y = tile.top; y < tile.bottom; ++y) {
            const std::uint8_t* row =
                mask.data() + std::size_t{1} * stride * (y - tile.top + edge) + edge;
            for (int x = 0; x < columns;) {
                const auto* found = static_cast<const std::uint8_t*>(
                    std::memchr(row + x, 0xFF, static_cast<std::size_t>(columns - x)));
                if (!found) break;
                const int start = static_cast<int>(found - row);
                const auto* gap = static_cast<const std::uint8_t*>(
                    std::memchr(found, 0, static_cast<std::size_t>(columns - start)));
                x = gap ? static_cast<int>(gap - row) : columns;
                painter.span(tile.left + start, tile.left + x, y);
            }
        }
    });
}

// Cairo makes its tables with the first picture, and who comes meanwhile waits for them: a process
// that was forked then, for ever.
void prepareCairo() {
    static constinit ForkSafeOnce prepared;
    prepared([] {
        const Surface surface(cairo_image_surface_create(CAIRO_FORMAT_A8, 1, 1));
        const Cairo cr(cairo_create(surface.get()));
        cairo_paint(cr.get());
    });
}

void paint(const Painter& painter, const CoveredFigure& figure) {
    if (figure.outline.points.empty() || painter.ink.leavesNothing()) return;
    prepareCairo();
    double left = kFar, top = kFar, right = -kFar, bottom = -kFar;
    for (const PointF& p : figure.outline.points) {
        left = std::min(left, p.x);
        top = std::min(top, p.y);
        right = std::max(right, p.x);
        bottom = std::max(bottom, p.y);
    }
    // A mitre reaches out by half the limit, any other corner by less than a width.
    const bool mitred = figure.pen && figure.pen->join == PS_JOIN_MITER;
    const double reach = figure.pen ? figure.pen->width * (mitred ? kMiterLimit / 2 : 1) + 1 : 1;
    const auto pixel = [](double v) {
        return static_cast<int>(std::floor(std::clamp(v, -kFar * 2, kFar * 2)));
    };
    const RECT whole{pixel(left - reach), pixel(top - reach), pixel(right + reach) + 1,
                     pixel(bottom + reach) + 1};
    const RECT area = intersection(whole, painter.clip.box());
    if (isEmpty(area)) return;
    if (canDrawDirectly(painter, whole))
        drawDirectly(painter, figure, whole);
    else
        drawByMask(painter, figure, area);
}

}  // namespace

void fillOutline(const Painter& painter, const Outline& outline, int polyFillMode) {
    paint(painter, {outline, nullptr, polyFillMode});
}

void strokeOutline(const Painter& painter, const Outline& outline, const Pen& pen, int dashDpi) {
    paint(painter, {outline, &pen, WINDING, dashDpi});
}

}  // namespace platform::inline oxlayer
