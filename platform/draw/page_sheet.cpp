#include "platform/page_sheet.h"

#include <algorithm>
#include <cstring>
#include <ranges>
#include <utility>

#include "platform/draw/page_calls.h"
#include "platform/draw/page_layers.h"
#include "platform/draw/raster_canvas.h"
#include "platform/draw/strip_painter.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {

namespace {

// Keeps what is drawn on it. Each band of the page is painted when somebody looks at it, with the
// calls that it lacks.
class PageSheet final : public KeptDrawing {
  public:
    PageSheet(int width, int height) : calls_(*this, width, height) { setBands({}); }

    void renew(int width, int height) {
        if (calls_.page() != RECT{0, 0, width, height}) canvas_.reset();
        calls_.clear();
        calls_.resize(width, height);
        setBands({});
        hasAllCalls_ = true;
    }

    // What it shows stays at the upper left corner. False without memory for it; the sheet is then
    // as it was.
    bool resize(int width, int height) {
        if (std::ranges::none_of(bands_, &Band::hasPixels)) {
            canvas_.reset();
            calls_.resize(width, height);
            setBands({});
            return true;
        }
        auto pixels = PixelBuffer::create(width, height, false);
        if (!pixels || !paintAll()) return false;
        const PixelView from = canvas_->pixels(), to = pixels->view;
        std::memset(to.data, 0xFF, sizeof(std::uint32_t) * to.stride * height);
        for (int y = 0; y < std::min(from.height, to.height); ++y)
            std::copy_n(from.row(y), std::min(from.width, to.width), to.row(y));
        canvas_ = std::make_unique<RasterCanvas>(std::move(pixels));
        calls_.resize(width, height);
        setBands({.hasPixels = true});
        return true;
    }

    PixelView pixels() const override { return pixelsOf(calls_.page()); }
    PixelView pixelsOf(const RECT& part) const override {
        return looked().paint(calls_.bandsOf(part)) ? canvas_->pixels() : PixelView{};
    }
    PictureRows rowsOf(const RECT& part) const override {
        PictureRows rows = looked().rowsInStrips(part);
        return rows ? rows : Canvas::rowsOf(part);
    }
    PixelView paintedPixels() const override {
        const RECT& page = calls_.page();
        return canvas_ ? canvas_->pixels()
                       : PixelView{nullptr, page.right, page.bottom, page.right, false};
    }
    ContentKey keyOf(const RECT& part) const override {
        return hasAllCalls_ ? looked().calls_.keyOf(part, PageCalls::Which::all) : ContentKey{};
    }
    PageLayers layersOf(const RECT& part) const override {
        return hasAllCalls_ ? findLayers(looked().calls_, looked().strips_, part) : PageLayers{};
    }

  private:
    struct Band {
        std::size_t shown = 0;   // how many of its calls the pixels show
        bool hasPixels = false;  // which were white at first
    };

    // Looking at the page paints it, of which the caller sees nothing.
    PageSheet& looked() const { return const_cast<PageSheet&>(*this); }

    void setBands(const Band& band) {
        bands_.assign(static_cast<std::size_t>(calls_.allBands().end), band);
    }

    // Calls that would take more room than the pixels are painted.
    bool keepCall(const DcState& state, Replay&& replay) override {
        constexpr std::size_t kMostCalls = 50000;
        constexpr std::size_t kMostPictureBytes = std::size_t{64} << 20;
        KeptDrawing::keepCall(state, std::move(replay));
        return (calls() < kMostCalls && pictureBytes() < kMostPictureBytes) || paintAll();
    }

    bool paintAll() {
        if (!paint(calls_.allBands())) return false;
        calls_.clear();
        setBands({.hasPixels = true});
        hasAllCalls_ = false;
        return true;
    }

    // False without memory for the pixels; the calls are still there then.
    bool paint(PageCalls::Bands bands) {
        const int width = calls_.page().right, height = calls_.page().bottom;
        if (!canvas_) {
            auto pixels = PixelBuffer::create(width, height, false);
            if (!pixels) return false;
            canvas_ = std::make_unique<RasterCanvas>(std::move(pixels));
        }
        const PageCalls::Numbers missing = callsMissingIn(bands);
        for (int band = bands.first; band < bands.end; ++band) {
            if (std::exchange(bands_[band].hasPixels, true)) continue;
            const int top = band * PageCalls::kBandHeight;
            std::memset(
                canvas_->pixels().row(top), 0xFF,
                sizeof(std::uint32_t) * width * std::min(PageCalls::kBandHeight, height - top));
        }
        // A change that finds no memory leaves pixels that no key stands for.
        const bool hadAllCalls = std::exchange(hasAllCalls_, false);
        for (const PageCalls::Number number : missing) show(number, bands);
        hasAllCalls_ = hadAllCalls;
        return true;
    }

    // The bands grow by those of the changes in them, and of the pictures that would be decoded
    // again.
    PageCalls::Numbers callsMissingIn(PageCalls::Bands& bands) {
        PageCalls::Numbers missing;
        for (PageCalls::Bands grown = bands;; bands = grown) {
            missing.clear();
            for (int band = bands.first; band < bands.end; ++band)
                for (const PageCalls::Number number :
                     std::views::drop(calls_.inBand(band), bands_[band].shown)) {
                    missing.push_back(number);
                    const PageCalls::Call& call = calls_[number];
                    if (call.reach == 0 && !call.isPacked) continue;
                    const PageCalls::Bands needed = calls_.bandsOf(call.box);
                    grown = {std::min(grown.first, needed.first), std::max(grown.end, needed.end)};
                }
            if (grown == bands) break;
        }
        std::ranges::sort(missing);
        missing.erase(std::ranges::unique(missing).begin(), missing.end());
        return missing;
    }

    // On those of the bands that lack it.
    void show(PageCalls::Number number, const PageCalls::Bands& bands) {
        const auto isNext = [&](int band) {
            const PageCalls::Numbers& calls = calls_.inBand(band);
            const std::size_t shown = bands_[band].shown;
            return shown < calls.size() && calls[shown] == number;
        };
        const PageCalls::Bands own = calls_.bandsOf(calls_[number].box);
        const int end = std::min(bands.end, own.end);
        for (int band = std::max(bands.first, own.first); band < end; ++band) {
            if (!isNext(band)) continue;
            const int first = band;
            for (; band < end && isNext(band); ++band) ++bands_[band].shown;
            canvas_->drawWithin({0, first * PageCalls::kBandHeight, calls_.page().right,
                                 band * PageCalls::kBandHeight});
            calls_.draw(number, *canvas_);
        }
    }

    // Null where it costs less to have the pixels: many objects that lie over each other would be
    // painted again for each.
    PictureRows rowsInStrips(const RECT& part) {
        constexpr int kMostTimes = 8;
        if (!hasAllCalls_) return nullptr;
        PageCalls::Numbers needed = calls_.neededFor(part, PageCalls::Which::all);
        const RECT ground = calls_.groundOf(part, needed);
        for (const PageCalls::Number number : needed) {
            PageCalls::Call& call = calls_[number];
            call.inStrips += areaOf(intersection(call.box, ground));
            const std::int64_t once = areaOf(intersection(call.box, calls_.page()));
            if (call.isPacked || call.inStrips > kMostTimes * once) return nullptr;
        }
        return strips_.rowsOf(calls_, part, std::move(needed));
    }

    PageCalls calls_;
    StripPainter strips_;
    std::unique_ptr<RasterCanvas> canvas_;  // null until somebody looks
    std::vector<Band> bands_;
    bool hasAllCalls_ = true;  // since the page was white
};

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
    return changeSheet(sheet, width, height, [&](PageSheet& page) {
        page.renew(width, height);
        return true;
    });
}

bool resizePageSheet(HDC sheet, int width, int height) {
    return changeSheet(sheet, width, height,
                       [&](PageSheet& page) { return page.resize(width, height); });
}

void setRepeated(HDC sheet, bool repeated) {
    if (const auto dc = findDc(sheet)) dc->state.repeated = repeated;
}

bool changePage(HDC dc, const PageChange& change) {
    const auto context = findDc(dc);
    return context && context->canvas->change(context->state, change);
}

}  // namespace platform::inline oxlayer
