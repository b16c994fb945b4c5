#include "platform/page_sheet.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <limits>

#include "platform/draw/raster_canvas.h"
#include "platform/rect.h"

namespace platform {

namespace {

// Calls and copied picture bytes beyond which painting is cheaper than remembering.
constexpr std::size_t kMostCalls = 50000;
constexpr std::size_t kMostPictureBytes = std::size_t{64} << 20;

// Rows that a call may change, both included.
struct Rows {
    double top = std::numeric_limits<double>::max();
    double bottom = std::numeric_limits<double>::lowest();

    void add(double y) {
        top = std::min(top, y);
        bottom = std::max(bottom, y);
    }
    Rows widened(double reach) const { return {top - reach, bottom + reach}; }
};

Rows rowsOf(const RECT& rect) {
    return {static_cast<double>(std::min(rect.top, rect.bottom)),
            static_cast<double>(std::max(rect.top, rect.bottom))};
}

Rows rowsOf(std::span<const POINT> points) {
    Rows rows;
    for (const POINT& p : points) rows.add(p.y);
    return rows;
}

// How far a pen inks beyond the points of its line. Pointed joins reach up to ten half widths.
double penReach(const DcState& state) {
    return state.pen().isNull() ? 1 : 1 + 5.0 * state.pen().width;
}

// Glyphs may stick out of their cells, by a cell's height at the most.
Rows rowsOf(const TextRun& run) {
    Rows rows;
    for (const PointF& p : run.box) rows.add(p.y);
    const double cellHeight =
        run.box[0].y == run.box[1].y
            ? rows.bottom - rows.top
            : std::max(std::hypot(run.box[1].x - run.box[0].x, run.box[1].y - run.box[0].y),
                       std::hypot(run.box[2].x - run.box[1].x, run.box[2].y - run.box[1].y));
    return rows.widened(cellHeight + 1);
}

// A text run that outlives its call. What only recorders read is left out.
class KeptText {
  public:
    explicit KeptText(const TextRun& run)
        : box_(run.box), lines_(run.lines.begin(), run.lines.end()) {
        for (const GlyphGroup& group : run.groups)
            groups_.push_back({group.font, {group.glyphs.begin(), group.glyphs.end()}});
    }

    bool draw(Canvas& canvas, const DcState& state) const {
        std::vector<GlyphGroup> groups;
        groups.reserve(groups_.size());
        for (const Group& group : groups_) groups.push_back({group.font, group.glyphs});
        TextRun run;
        run.groups = groups;
        run.box = box_;
        run.lines = lines_;
        return canvas.text(state, run);
    }

  private:
    struct Group {
        const GlyphFont* font;
        std::vector<GlyphGroup::Glyph> glyphs;
    };
    std::vector<Group> groups_;
    std::array<PointF, 4> box_;
    std::vector<std::array<PointF, 4>> lines_;
};

// A picture that outlives its call: the part of the source that is drawn, and the mask.
class KeptImage {
  public:
    explicit KeptImage(const Image& image) : image_(image) {
        copy(image.source, image.part, pixels_, image_.source);
        if (image.mask.data) {
            const RECT all{0, 0, image.mask.width, image.mask.height};
            copy(image.mask, all, mask_, image_.mask);
        }
        image_.part = {0, 0, image_.source.width, image_.source.height};
        image_.dib = nullptr;
        image_.dibBits = nullptr;
    }

    Image image() const {
        Image image = image_;
        image.source.data = const_cast<std::uint32_t*>(pixels_.data());
        if (!mask_.empty()) image.mask.data = const_cast<std::uint32_t*>(mask_.data());
        return image;
    }
    std::size_t bytes() const { return (pixels_.size() + mask_.size()) * sizeof(std::uint32_t); }

  private:
    static void copy(const PixelView& from, const RECT& part, std::vector<std::uint32_t>& to,
                     PixelView& view) {
        const int width = widthOf(part);
        const int height = heightOf(part);
        to.reserve(static_cast<std::size_t>(width) * static_cast<std::size_t>(height));
        for (int y = part.top; y < part.bottom; ++y) {
            const std::uint32_t* row = from.row(y) + part.left;
            to.insert(to.end(), row, row + width);
        }
        view = {nullptr, width, height, width, from.monochrome};
    }

    Image image_;
    std::vector<std::uint32_t> pixels_;
    std::vector<std::uint32_t> mask_;
};

std::shared_ptr<Brush> copyOf(const Brush& brush) {
    auto copy = std::make_shared<Brush>();
    copy->fill = brush.fill;
    copy->color = brush.color;
    copy->hatch = brush.hatch;
    copy->tile = brush.tile;
    return copy;
}

class PageSheet final : public Canvas {
  public:
    PageSheet(int width, int height, bool monochrome)
        : width_(width), height_(height), monochrome_(monochrome) {}

    void renew(int width, int height) {
        calls_.clear();
        pictureBytes_ = 0;
        painted_ = false;
        if (width != width_ || height != height_) {
            canvas_.reset();
            width_ = width;
            height_ = height;
            return;
        }
        whitenTouched();
    }

    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override {
        Rows rows;
        for (const PointF& p : outline.points) rows.add(p.y);
        return draw(
            state, rows.widened(penReach(state)),
            [&](Canvas& canvas) { return canvas.outline(state, outline, fill, stroke); },
            [&] {
                return [outline, fill, stroke](Canvas& canvas, const DcState& kept) {
                    return canvas.outline(kept, outline, fill, stroke);
                };
            });
    }

    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override {
        return draw(
            state, rowsOf(rect),
            [&](Canvas& canvas) { return canvas.fillRect(state, rect, brush, rop2); },
            [&] {
                return [rect, brush = copyOf(brush), rop2](Canvas& canvas, const DcState& kept) {
                    return canvas.fillRect(kept, rect, *brush, rop2);
                };
            });
    }

    bool image(const DcState& state, const Image& image) override {
        return draw(
            state, rowsOf(image.dest), [&](Canvas& canvas) { return canvas.image(state, image); },
            [&] {
                auto kept = keep(image);
                return [kept](Canvas& canvas, const DcState& at) {
                    return canvas.image(at, kept->image());
                };
            });
    }

    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override {
        Rows rows = rowsOf(corners);
        rows.add(corners[1].y + corners[2].y - corners[0].y);
        return draw(
            state, rows.widened(1),
            [&](Canvas& canvas) { return canvas.skewedImage(state, image, corners); },
            [&] {
                auto kept = keep(image);
                return [kept, corners](Canvas& canvas, const DcState& at) {
                    return canvas.skewedImage(at, kept->image(), corners);
                };
            });
    }

    bool text(const DcState& state, const TextRun& run) override {
        return draw(
            state, rowsOf(run), [&](Canvas& canvas) { return canvas.text(state, run); },
            [&] {
                return [kept = KeptText{run}](Canvas& canvas, const DcState& at) {
                    return kept.draw(canvas, at);
                };
            });
    }

    bool polyline(const DcState& state, std::span<const POINT> points) override {
        return drawPoints(state, points, &Canvas::polyline);
    }
    bool polygon(const DcState& state, std::span<const POINT> points) override {
        return drawPoints(state, points, &Canvas::polygon);
    }
    bool polyBezier(const DcState& state, std::span<const POINT> points) override {
        return drawPoints(state, points, &Canvas::polyBezier);
    }
    bool rectangle(const DcState& state, const RECT& rect) override {
        return drawShape(state, rect, rect, &Canvas::rectangle);
    }
    bool ellipse(const DcState& state, const RECT& rect) override {
        return drawShape(state, rect, rect, &Canvas::ellipse);
    }
    bool arc(const DcState& state, const EllipseArc& arc) override {
        return drawShape(state, arc.box, arc, &Canvas::arc);
    }

    // Looking at the page paints it; the caller sees no difference, hence const.
    PixelView pixels() const override { return const_cast<PageSheet*>(this)->paint(); }

  private:
    using Replay = std::function<bool(Canvas&, const DcState&)>;
    struct Call {
        DcState state;
        Rows rows;
        Replay replay;
    };

    template <typename Shape, typename Member>
    bool drawShape(const DcState& state, const RECT& box, const Shape& shape, Member member) {
        return draw(
            state, rowsOf(box).widened(penReach(state)),
            [&](Canvas& canvas) { return (canvas.*member)(state, shape); },
            [&] {
                return [shape, member](Canvas& canvas, const DcState& kept) {
                    return (canvas.*member)(kept, shape);
                };
            });
    }

    template <typename Member>
    bool drawPoints(const DcState& state, std::span<const POINT> points, Member member) {
        return draw(
            state, rowsOf(points).widened(penReach(state)),
            [&](Canvas& canvas) { return (canvas.*member)(state, points); },
            [&] {
                return
                    [kept = std::vector<POINT>(points.begin(), points.end()), member](
                        Canvas& canvas, const DcState& at) { return (canvas.*member)(at, kept); };
            });
    }

    template <typename Now, typename MakeReplay>
    bool draw(const DcState& state, const Rows& rows, Now now, MakeReplay makeReplay) {
        if (!painted_) {
            calls_.push_back({state, rows, makeReplay()});
            if (calls_.size() < kMostCalls && pictureBytes_ < kMostPictureBytes) return true;
            return paint().data != nullptr;
        }
        touch(rows);
        return now(*canvas_);
    }

    std::shared_ptr<KeptImage> keep(const Image& image) {
        auto kept = std::make_shared<KeptImage>(image);
        pictureBytes_ += kept->bytes();
        return kept;
    }

    // Without data when there is no memory for the page; what was drawn stays remembered.
    PixelView paint() {
        if (!canvas_ && !makePixels()) return {};
        if (!painted_) {
            painted_ = true;
            for (const Call& call : calls_) {
                touch(call.rows);
                call.replay(*canvas_, call.state);
            }
            calls_.clear();
            pictureBytes_ = 0;
        }
        return canvas_->pixels();
    }

    bool makePixels() {
        auto pixels = PixelBuffer::create(width_, height_, monochrome_);
        if (!pixels) return false;
        canvas_ = std::make_unique<RasterCanvas>(std::move(pixels));
        touched_.assign(static_cast<std::size_t>(height_ / kBandRows + 1), true);
        whitenTouched();
        return true;
    }

    void touch(const Rows& rows) {
        if (rows.bottom < 0 || rows.top >= height_) return;
        const int last =
            std::min<int>(static_cast<int>(std::min<double>(rows.bottom, height_)), height_ - 1) /
            kBandRows;
        for (int band = static_cast<int>(std::max(rows.top, 0.0)) / kBandRows; band <= last; ++band)
            touched_[static_cast<std::size_t>(band)] = true;
    }

    void whitenTouched() {
        if (!canvas_) return;
        const PixelView view = canvas_->pixels();
        for (std::size_t band = 0; band < touched_.size(); ++band) {
            if (!touched_[band]) continue;
            touched_[band] = false;
            const int first = static_cast<int>(band) * kBandRows;
            const int end = std::min(first + kBandRows, height_);
            for (int y = first; y < end; ++y)
                std::memset(view.row(y), 0xFF, static_cast<std::size_t>(width_) * 4);
        }
    }

    static constexpr int kBandRows = 64;

    int width_;
    int height_;
    bool monochrome_;
    std::vector<Call> calls_;
    std::size_t pictureBytes_ = 0;
    bool painted_ = false;  // the calls are on the pixels, and further ones go there at once
    std::unique_ptr<RasterCanvas> canvas_;  // null until somebody looks
    std::vector<bool> touched_;
};

}  // namespace

HDC createPageSheet(HDC like, int width, int height, bool monochrome) {
    if (width <= 0 || height <= 0) return 0;
    DeviceInfo device;
    if (const auto model = findDc(like)) device = model->device;
    device.technology = 1;
    device.width = width;
    device.height = height;
    device.monochrome = monochrome;
    return openDc(std::make_unique<PageSheet>(width, height, monochrome), device);
}

bool renewPageSheet(HDC sheet, int width, int height) {
    const auto dc = findDc(sheet);
    auto* page = dc ? dynamic_cast<PageSheet*>(dc->canvas.get()) : nullptr;
    if (!page || width <= 0 || height <= 0) return false;
    page->renew(width, height);
    dc->device.width = width;
    dc->device.height = height;
    return true;
}

}  // namespace platform
