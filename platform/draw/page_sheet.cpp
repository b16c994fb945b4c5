#include "platform/page_sheet.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <utility>

#include "platform/draw/kept_drawing.h"
#include "platform/draw/raster_canvas.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {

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

class PageSheet final : public Canvas {
  public:
    PageSheet(int width, int height) : width_(width), height_(height) {}

    void renew(int width, int height) {
        kept_.clear();
        painted_ = false;
        if (width != width_ || height != height_) {
            canvas_.reset();
            width_ = width;
            height_ = height;
            return;
        }
        whitenTouched();
    }

    // What it shows stays at the upper left corner. False without memory for it; the sheet is then
    // as it was.
    bool resize(int width, int height) {
        const int widthBefore = std::exchange(width_, width);
        const int heightBefore = std::exchange(height_, height);
        std::unique_ptr<RasterCanvas> before = std::exchange(canvas_, nullptr);
        if (!painted_) return true;
        if (!makePixels()) {
            canvas_ = std::move(before);
            width_ = widthBefore;
            height_ = heightBefore;
            return false;
        }
        const PixelView from = before->pixels(), to = canvas_->pixels();
        const int rows = std::min(from.height, to.height);
        for (int y = 0; y < rows; ++y)
            std::copy_n(from.row(y), std::min(from.width, to.width), to.row(y));
        touch({0, static_cast<double>(rows - 1)});
        return true;
    }

    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override {
        return draw([&](Canvas& canvas) { return canvas.outline(state, outline, fill, stroke); },
                    [&] {
                        Rows rows;
                        for (const PointF& p : outline.points) rows.add(p.y);
                        return rows.widened(penReach(state));
                    });
    }
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override {
        return draw([&](Canvas& canvas) { return canvas.fillRect(state, rect, brush, rop2); },
                    [&] { return rowsOf(rect); });
    }
    bool image(const DcState& state, const Image& image) override {
        return draw([&](Canvas& canvas) { return canvas.image(state, image); },
                    [&] { return rowsOf(image.dest); });
    }
    bool dibImage(const DcState& state, const DibImage& picture) override {
        return draw([&](Canvas& canvas) { return canvas.dibImage(state, picture); },
                    [&] { return rowsOf(picture.image.dest); });
    }
    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override {
        return draw([&](Canvas& canvas) { return canvas.skewedImage(state, image, corners); },
                    [&] {
                        Rows rows = rowsOf(corners);
                        rows.add(corners[1].y + corners[2].y - corners[0].y);
                        return rows.widened(1);
                    });
    }

    bool text(const DcState& state, const TextRun& run) override {
        if (!pixels().data) return false;
        touch(rowsOf(run));
        return canvas_->text(state, run);
    }
    std::optional<bool> keepText(const DcState& state, const TextCall& call) override {
        if (painted_) return {};
        kept_.keepText(state, call);
        return remembers();
    }

    bool polyline(const DcState& state, std::span<const POINT> points) override {
        return drawFigure(state, points, rowsOf(points), &Canvas::polyline);
    }
    bool polygon(const DcState& state, std::span<const POINT> points) override {
        return drawFigure(state, points, rowsOf(points), &Canvas::polygon);
    }
    bool polyBezier(const DcState& state, std::span<const POINT> points) override {
        return drawFigure(state, points, rowsOf(points), &Canvas::polyBezier);
    }
    bool rectangle(const DcState& state, const RECT& rect) override {
        return drawFigure(state, rect, rowsOf(rect), &Canvas::rectangle);
    }
    bool ellipse(const DcState& state, const RECT& rect) override {
        return drawFigure(state, rect, rowsOf(rect), &Canvas::ellipse);
    }
    bool arc(const DcState& state, const EllipseArc& arc) override {
        return drawFigure(state, arc, rowsOf(arc.box), &Canvas::arc);
    }

    // Looking at the page paints it; the caller sees no difference, hence const.
    PixelView pixels() const override { return const_cast<PageSheet*>(this)->paint(); }
    PixelView paintedPixels() const override { return painted_ ? canvas_->pixels() : PixelView{}; }

  private:
    template <typename Shape, typename Member>
    bool drawFigure(const DcState& state, const Shape& shape, const Rows& rows, Member member) {
        return draw([&](Canvas& canvas) { return (canvas.*member)(state, shape); },
                    [&] { return rows.widened(penReach(state)); });
    }

    template <typename Draw, typename FindRows>
    bool draw(Draw drawOn, FindRows rows) {
        if (!painted_) return drawOn(kept_) && remembers();
        touch(rows());
        return drawOn(*canvas_);
    }

    // What would take more room than the pixels is painted.
    bool remembers() {
        return (kept_.calls() < kMostCalls && kept_.pictureBytes() < kMostPictureBytes) ||
               paint().data != nullptr;
    }

    // Without data when there is no memory for the page; what was drawn stays remembered.
    PixelView paint() {
        if (!canvas_ && !makePixels()) return {};
        if (!painted_) {
            painted_ = true;
            kept_.drawOn(*this);
            kept_.clear();
        }
        return canvas_->pixels();
    }

    bool makePixels() {
        auto pixels = PixelBuffer::create(width_, height_, false);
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
    KeptDrawing kept_;
    bool painted_ = false;  // the calls are on the pixels, and further ones go there at once
    std::unique_ptr<RasterCanvas> canvas_;  // null until somebody looks
    std::vector<bool> touched_;
};

}  // namespace

HDC createPageSheet(HDC like, int width, int height) {
    if (width <= 0 || height <= 0) return 0;
    DeviceInfo device;
    if (const auto model = findDc(like)) device = model->device;
    device.technology = 1;
    device.width = width;
    device.height = height;
    return openDc(std::make_unique<PageSheet>(width, height), device);
}

namespace {

template <typename Change>
bool changeSheet(HDC sheet, int width, int height, Change change) {
    const auto dc = findDc(sheet);
    auto* page = dc ? dynamic_cast<PageSheet*>(dc->canvas.get()) : nullptr;
    if (!page || width <= 0 || height <= 0 || !change(*page)) return false;
    dc->device.width = width;
    dc->device.height = height;
    return true;
}

}  // namespace

bool renewPageSheet(HDC sheet, int width, int height) {
    return changeSheet(sheet, width, height, [&](PageSheet& page) {
        page.renew(width, height);
        return true;
    });
}

bool resizePageSheet(HDC sheet, int width, int height) {
    return changeSheet(sheet, width, height,
                       [&](PageSheet& page) { return page.resize(width, height); });
}

}  // namespace platform::inline oxlayer
