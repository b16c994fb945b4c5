#include "platform/page_sheet.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <limits>
#include <unordered_set>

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

// Texts that outlive their calls, all in one place: a page has thousands, most of them a single
// character.
class KeptTexts {
  public:
    void add(const TextCall& call) {
        texts_.push_back({call.reference, static_cast<std::uint32_t>(units_.size()),
                          static_cast<std::uint32_t>(advances_.size())});
        units_ += call.text;
        advances_.insert(advances_.end(), call.advances.begin(), call.advances.end());
    }
    std::size_t size() const { return texts_.size(); }

    // Without what many have in common. Valid until the next call of this class.
    TextCall call(std::size_t number) const {
        const Text& text = texts_[number];
        const bool last = number + 1 == texts_.size();
        const std::size_t units = last ? units_.size() : texts_[number + 1].firstUnit;
        const std::size_t advances = last ? advances_.size() : texts_[number + 1].firstAdvance;
        return {.reference = text.reference,
                .text = std::u16string_view(units_).substr(text.firstUnit, units - text.firstUnit),
                .advances =
                    std::span(advances_).subspan(text.firstAdvance, advances - text.firstAdvance)};
    }

    void clear() {
        texts_.clear();
        units_.clear();
        advances_.clear();
    }

  private:
    struct Text {
        POINT reference;
        std::uint32_t firstUnit;
        std::uint32_t firstAdvance;
    };
    std::vector<Text> texts_;
    std::u16string units_;
    std::vector<int> advances_;
};

// Whether canvases draw the same with both. None of them looks at the current position.
bool drawAlike(const DcState& a, const DcState& b) {
    return a.selectedFont.get() == b.selectedFont.get() && a.textColour == b.textColour &&
           a.bkMode == b.bkMode && a.bkColour == b.bkColour &&
           a.selectedPen.get() == b.selectedPen.get() &&
           a.selectedBrush.get() == b.selectedBrush.get() && a.rop2 == b.rop2 &&
           a.arcDirection == b.arcDirection && a.polyFillMode == b.polyFillMode &&
           a.stretchMode == b.stretchMode && a.smoothText == b.smoothText &&
           a.brushOrigin.x == b.brushOrigin.x && a.brushOrigin.y == b.brushOrigin.y &&
           a.clip == b.clip;
}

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

// The same of one that was not decoded.
class KeptDib {
  public:
    explicit KeptDib(const DibImage& picture)
        : image_(picture.image), dib_(picture.dib), bits_(picture.bits), owner_(picture.owner) {
        if (owner_) return;
        const auto copy = std::make_shared_for_overwrite<std::byte[]>(dib_.imageBytes);
        std::memcpy(copy.get(), picture.bits, dib_.imageBytes);
        bits_ = copy.get();
        owner_ = copy;
    }

    bool draw(Canvas& canvas, const DcState& state) const {
        return canvas.dibImage(state, {image_, dib_, bits_, owner_});
    }

  private:
    Image image_;
    DibLayout dib_;
    const void* bits_;
    std::shared_ptr<const void> owner_;
};

std::shared_ptr<Brush> copyOf(const Brush& brush) {
    auto copy = std::make_shared<Brush>();
    copy->fill = brush.fill;
    copy->colour = brush.colour;
    copy->hatch = brush.hatch;
    copy->tile = brush.tile;
    return copy;
}

class PageSheet final : public Canvas {
  public:
    PageSheet(int width, int height) : width_(width), height_(height) {}

    void renew(int width, int height) {
        forget();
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

    bool dibImage(const DcState& state, const DibImage& picture) override {
        return draw(
            state, rowsOf(picture.image.dest),
            [&](Canvas& canvas) { return canvas.dibImage(state, picture); },
            [&] {
                if (!picture.owner || shared_.insert(picture.owner.get()).second)
                    pictureBytes_ += picture.dib.imageBytes;
                return [kept = std::make_shared<KeptDib>(picture)](
                           Canvas& canvas, const DcState& at) { return kept->draw(canvas, at); };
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
        if (!pixels().data) return false;
        touch(rowsOf(run));
        return canvas_->text(state, run);
    }
    std::optional<bool> keepText(const DcState& state, const TextCall& call) override {
        if (painted_) return {};
        texts_.add(call);
        const std::size_t end = texts_.size();
        if (calls_.empty() || calls_.back().drawText != call.draw ||
            calls_.back().align != call.align || !drawAlike(states_.back(), state))
            return remember(state, {.drawText = call.draw, .align = call.align, .endOfTexts = end});
        calls_.back().endOfTexts = end;
        return end < kMostCalls || paint().data != nullptr;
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
    PixelView paintedPixels() const override { return painted_ ? canvas_->pixels() : PixelView{}; }

  private:
    using Replay = std::function<bool(Canvas&, const DcState&)>;
    struct Call {
        Replay replay{};
        Rows rows{};
        // Where there is no replay: the texts kept since the call before.
        decltype(TextCall::draw) drawText = nullptr;
        std::uint32_t align = 0;
        std::size_t endOfTexts = 0;
        std::size_t state = 0;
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
        if (!painted_) return remember(state, {.replay = makeReplay(), .rows = rows});
        touch(rows);
        return now(*canvas_);
    }

    bool remember(const DcState& state, Call call) {
        // A state serves all the calls until it changes.
        if (states_.empty() || !drawAlike(states_.back(), state)) states_.push_back(state);
        call.state = states_.size() - 1;
        calls_.push_back(std::move(call));
        if (calls_.size() < kMostCalls && pictureBytes_ < kMostPictureBytes) return true;
        return paint().data != nullptr;
    }

    void forget() {
        calls_.clear();
        texts_.clear();
        states_.clear();
        shared_.clear();
        pictureBytes_ = 0;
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
            std::size_t text = 0;
            for (const Call& call : calls_) {
                const DcState& state = states_[call.state];
                if (call.replay) {
                    touch(call.rows);
                    call.replay(*canvas_, state);
                }
                for (; text < call.endOfTexts; ++text) {
                    TextCall kept = texts_.call(text);
                    kept.align = call.align;
                    call.drawText(*this, state, kept);
                }
            }
            forget();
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
    std::vector<Call> calls_;
    std::vector<DcState> states_;
    KeptTexts texts_;
    std::unordered_set<const void*> shared_;  // owners of pictures that are counted below
    std::size_t pictureBytes_ = 0;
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

bool renewPageSheet(HDC sheet, int width, int height) {
    const auto dc = findDc(sheet);
    auto* page = dc ? dynamic_cast<PageSheet*>(dc->canvas.get()) : nullptr;
    if (!page || width <= 0 || height <= 0) return false;
    page->renew(width, height);
    dc->device.width = width;
    dc->device.height = height;
    return true;
}

}  // namespace platform::inline oxlayer
