#include "platform/page_sheet.h"

#include <algorithm>
#include <cstring>
#include <new>
#include <utility>

#include "platform/draw/call_facts.h"
#include "platform/draw/kept_drawing.h"
#include "platform/draw/raster_canvas.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {

namespace {

// Calls and copied picture bytes beyond which painting is cheaper than remembering.
constexpr std::size_t kMostCalls = 50000;
constexpr std::size_t kMostPictureBytes = std::size_t{64} << 20;

std::int64_t area(const RECT& r) {
    return std::int64_t{widthOf(r)} * heightOf(r);
}

// The page is painted in bands of rows. Each has the calls that touch it and knows how many of them
// its pixels show.
class PageSheet final : public Canvas {
  public:
    PageSheet(int width, int height) { setSize(width, height); }

    void renew(int width, int height) {
        forgetCalls();
        hasKeys_ = true;
        if (width != width_ || height != height_) canvas_.reset();
        setSize(width, height);
        for (Band& band : bands_) band.isWhite = false;
    }

    // What it shows stays at the upper left corner. False without memory for it; the sheet is then
    // as it was.
    bool resize(int width, int height) {
        if (std::ranges::none_of(bands_, &Band::isWhite)) {
            canvas_.reset();
            setSize(width, height);
            for (std::uint32_t number = 0; number < calls_.size(); ++number) addToBands(number);
            return true;
        }
        auto pixels = PixelBuffer::create(width, height, false);
        if (!pixels || !paintAll()) return false;
        const PixelView from = canvas_->pixels(), to = pixels->view;
        std::memset(to.data, 0xFF, sizeof(std::uint32_t) * to.stride * height);
        for (int y = 0; y < std::min(from.height, to.height); ++y)
            std::copy_n(from.row(y), std::min(from.width, to.width), to.row(y));
        canvas_ = std::make_unique<RasterCanvas>(std::move(pixels));
        setSize(width, height);
        for (Band& band : bands_) band.isWhite = true;
        return true;
    }

    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override {
        return kept_.outline(state, outline, fill, stroke) && remembers();
    }
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override {
        return kept_.fillRect(state, rect, brush, rop2) && remembers();
    }
    bool image(const DcState& state, const Image& image) override {
        return kept_.image(state, image) && remembers();
    }
    bool dibImage(const DcState& state, const DibImage& picture) override {
        return kept_.dibImage(state, picture) && remembers();
    }
    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override {
        return kept_.skewedImage(state, image, corners) && remembers();
    }
    bool textCall(const DcState& state, const TextCall& call) override {
        return kept_.textCall(state, call) && remembers();
    }
    bool change(const DcState& state, const PageChange& change) override {
        return kept_.change(state, change) && remembers();
    }
    bool polyline(const DcState& state, std::span<const POINT> points) override {
        return kept_.polyline(state, points) && remembers();
    }
    bool polygon(const DcState& state, std::span<const POINT> points) override {
        return kept_.polygon(state, points) && remembers();
    }
    bool polyBezier(const DcState& state, std::span<const POINT> points) override {
        return kept_.polyBezier(state, points) && remembers();
    }
    bool rectangle(const DcState& state, const RECT& rect) override {
        return kept_.rectangle(state, rect) && remembers();
    }
    bool ellipse(const DcState& state, const RECT& rect) override {
        return kept_.ellipse(state, rect) && remembers();
    }
    bool arc(const DcState& state, const EllipseArc& arc) override {
        return kept_.arc(state, arc) && remembers();
    }

    // Looking at the page paints it; the caller sees no difference, hence const.
    PixelView pixels() const override { return pixelsOf({0, 0, width_, height_}); }
    PixelView pixelsOf(const RECT& part) const override {
        return const_cast<PageSheet*>(this)->paint(bandRowsOf(part)) ? canvas_->pixels()
                                                                     : PixelView{};
    }
    PictureRows rowsOf(const RECT& part) const override {
        PictureRows rows = const_cast<PageSheet*>(this)->rowsOfCalls(part);
        return rows ? rows : Canvas::rowsOf(part);
    }
    PixelView paintedPixels() const override {
        return canvas_ ? canvas_->pixels() : PixelView{nullptr, width_, height_, width_, false};
    }
    ContentKey keyOf(const RECT& part) const override {
        return const_cast<PageSheet*>(this)->keyOfCalls(part, true);
    }
    PageLayers layersOf(const RECT& part) const override {
        return const_cast<PageSheet*>(this)->findLayers(part);
    }

  private:
    static constexpr int kBandRows = 64;

    struct KnownCall {
        KnownCall(const CallFacts& facts, KeptDrawing::Part part)
            : part(part),
              box(facts.box()),
              reach(facts.reach()),
              covered(facts.covered()),
              isBlack(facts.isBlack()),
              keepsBlack(facts.keepsBlack()),
              repeated(facts.repeated()),
              isPacked(facts.isPacked()) {}

        KeptDrawing::Part part;
        RECT box;
        int reach;  // above 0 it needs all of its bands at once
        RECT covered;
        bool isBlack;
        bool keepsBlack;
        bool repeated;
        bool isPacked;
        ContentKey key{};          // once somebody has asked
        std::int64_t painted = 0;  // pixels, for rows that are not kept
    };
    struct Band {
        std::vector<std::uint32_t> calls{};  // their numbers, in the order of drawing
        std::size_t shown = 0;               // how many of them the pixels show
        bool isWhite = false;                // the pixels have begun with a white page

        bool isNext(std::uint32_t call) const {
            return shown < calls.size() && calls[shown] == call;
        }
    };
    struct Rows {  // of bands
        int first;
        int end;
    };

    Rows bandRowsOf(const RECT& part) const {
        const auto band = [&](int y) { return std::clamp(y, 0, height_) / kBandRows; };
        return {band(part.top), part.top < part.bottom ? band(part.bottom - 1) + 1 : 0};
    }
    std::span<Band> bandsOf(const Rows& rows) {
        const int end = std::min(rows.end, static_cast<int>(bands_.size()));
        return std::span(bands_).subspan(rows.first, std::max(end - rows.first, 0));
    }

    void setSize(int width, int height) {
        width_ = width;
        height_ = height;
        bands_.resize(static_cast<std::size_t>((height + kBandRows - 1) / kBandRows));
        for (Band& band : bands_) band = {.isWhite = band.isWhite};
    }

    void forgetCalls() {
        kept_.clear();
        facts_.clear();
        calls_.clear();
        for (Band& band : bands_) band = {.isWhite = band.isWhite};
    }

    // What would take more room than the pixels is painted.
    bool remembers() {
        return (kept_.calls() < kMostCalls && kept_.pictureBytes() < kMostPictureBytes) ||
               paintAll();
    }

    bool paintAll() {
        if (!paint({0, static_cast<int>(bands_.size())})) return false;
        forgetCalls();
        hasKeys_ = false;
        return true;
    }

    void takeNewCalls() {
        CallFacts facts(false);
        for (const KeptDrawing::Part part : kept_.takeNewParts()) {
            kept_.drawPart(part, facts);
            calls_.emplace_back(facts, part);
            addToBands(static_cast<std::uint32_t>(calls_.size() - 1));
        }
    }

    void addToBands(std::uint32_t number) {
        if (isEmpty(intersection(calls_[number].box, {0, 0, width_, height_}))) return;
        for (Band& band : bandsOf(bandRowsOf(calls_[number].box))) band.calls.push_back(number);
    }

    // False without memory for the pixels; what was drawn stays remembered.
    bool paint(Rows rows) {
        if (!canvas_) {
            auto pixels = PixelBuffer::create(width_, height_, false);
            if (!pixels) return false;
            canvas_ = std::make_unique<RasterCanvas>(std::move(pixels));
        }
        takeNewCalls();
        const std::vector<std::uint32_t> missing = callsMissingIn(rows);
        for (Band& band : bandsOf(rows)) {
            if (band.isWhite) continue;
            const int top = static_cast<int>(&band - bands_.data()) * kBandRows;
            std::memset(canvas_->pixels().row(top), 0xFF,
                        sizeof(std::uint32_t) * width_ * std::min(kBandRows, height_ - top));
            band.isWhite = true;
        }
        // A change that finds no memory leaves pixels that no key stands for.
        const bool hadKeys = std::exchange(hasKeys_, false);
        for (const std::uint32_t number : missing) show(number, rows);
        hasKeys_ = hadKeys;
        return true;
    }

    // The rows grow by those of the changes in them, and of the pictures that would be decoded
    // again.
    std::vector<std::uint32_t> callsMissingIn(Rows& rows) {
        std::vector<std::uint32_t> missing;
        rows.end = std::min(rows.end, static_cast<int>(bands_.size()));
        for (Rows seen{rows.first, rows.first}; seen.first > rows.first || seen.end < rows.end;) {
            const Band& band = bands_[seen.end < rows.end ? seen.end++ : --seen.first];
            for (std::size_t i = band.shown; i < band.calls.size(); ++i) {
                missing.push_back(band.calls[i]);
                const KnownCall& call = calls_[band.calls[i]];
                if (call.reach == 0 && !call.isPacked) continue;
                const Rows needed = bandRowsOf(call.box);
                rows = {std::min(rows.first, needed.first),
                        std::clamp(needed.end, rows.end, static_cast<int>(bands_.size()))};
            }
        }
        std::ranges::sort(missing);
        missing.erase(std::ranges::unique(missing).begin(), missing.end());
        return missing;
    }

    // On those of the rows that do not have it.
    void show(std::uint32_t number, const Rows& rows) {
        const KnownCall& call = calls_[number];
        for (int band = rows.first; band < rows.end; ++band) {
            if (!bands_[band].isNext(number)) continue;
            const int top = band;
            for (; band < rows.end && bands_[band].isNext(number); ++band) ++bands_[band].shown;
            canvas_->drawWithin({0, top * kBandRows, width_, band * kBandRows});
            kept_.drawPart(call.part, *canvas_);
        }
    }

    // The numbers of those that draw there, from the last to the first.
    std::vector<std::uint32_t> callsIn(const RECT& part) {
        takeNewCalls();
        std::vector<std::uint32_t> numbers;
        for (const Band& band : bandsOf(bandRowsOf(part)))
            numbers.insert(numbers.end(), band.calls.begin(), band.calls.end());
        std::ranges::sort(numbers, std::greater());
        numbers.erase(std::ranges::unique(numbers).begin(), numbers.end());
        std::erase_if(numbers, [&](std::uint32_t number) {
            return isEmpty(intersection(calls_[number].box, part));
        });
        return numbers;
    }

    // Made of the calls that can be seen there: all, or those that are repeated.
    ContentKey keyOfCalls(const RECT& part, bool all) {
        if (!hasKeys_) return {};
        ContentHash hash;
        hash.add(part);
        RECT covered{};  // by one of the calls so far
        for (const std::uint32_t number : callsIn(part)) {
            KnownCall& call = calls_[number];
            const RECT seen = intersection(call.box, part);
            if ((!all && !call.repeated) || intersection(seen, covered) == seen) continue;
            if (!call.key) {
                kept_.drawPart(call.part, facts_);
                call.key = facts_.key();
            }
            hash.add(call.key.high, call.key.low);
            if (!isEmpty(call.covered) && area(call.covered) > area(covered))
                covered = call.covered;
        }
        return hash.key();
    }

    // Values are black on most forms, and nothing that comes over them changes that. So they can as
    // well come last.
    PageLayers findLayers(const RECT& part) {
        constexpr std::int64_t kFewPixels = 1 << 18;  // which cost no more than layers do
        if (!hasKeys_ || area(part) < kFewPixels) return {};
        std::vector<KeptDrawing::Part> rest;
        std::vector<RECT> above;  // what may change them
        for (const std::uint32_t number : callsIn(part)) {
            const KnownCall& call = calls_[number];
            if (!call.repeated) {
                const auto isMet = [&](const RECT& r) {
                    return !isEmpty(intersection(r, call.box));
                };
                if (!call.isBlack || std::ranges::any_of(above, isMet)) return {};
                rest.push_back(call.part);
            } else if (!call.isBlack && !call.keepsBlack) {
                above.push_back(call.box);
            }
        }
        if (rest.empty()) return {};
        std::vector<std::uint32_t> ground = callsFor(part, false);
        std::ranges::reverse(rest);
        return {keyOfCalls(part, false), paintedRows(part, std::move(ground)),
                [this, rest = std::move(rest)](Canvas& canvas) {
                    return std::ranges::all_of(
                        rest, [&](KeptDrawing::Part call) { return kept_.drawPart(call, canvas); });
                }};
    }

    // The part with all that the changes among the calls, from the last to the first, look at for
    // it.
    RECT neededFor(RECT part, const std::vector<std::uint32_t>& numbers) const {
        for (const std::uint32_t number : numbers)
            if (const KnownCall& call = calls_[number]; !isEmpty(intersection(call.box, part)))
                part = united(part, intersection(grown(part, call.reach), call.box));
        return intersection(part, {0, 0, width_, height_});
    }

    // Those that the pixels of a part depend on, all or the repeated ones, as callsIn() gives them.
    std::vector<std::uint32_t> callsFor(const RECT& part, bool all) {
        for (RECT around = part;;) {
            std::vector<std::uint32_t> numbers = callsIn(around);
            std::erase_if(numbers, [&](std::uint32_t n) { return !all && !calls_[n].repeated; });
            const RECT needed = united(around, neededFor(part, numbers));
            if (needed == around) return numbers;
            around = needed;
        }
    }

    // Null where it costs less to keep the pixels: many objects that lie over each other would be
    // painted again for each.
    PictureRows rowsOfCalls(const RECT& part) {
        constexpr int kMostTimes = 8;
        if (!hasKeys_) return nullptr;
        std::vector<std::uint32_t> numbers = callsFor(part, true);
        const RECT needed = neededFor(part, numbers);
        for (const std::uint32_t number : numbers) {
            KnownCall& call = calls_[number];
            call.painted += area(intersection(call.box, needed));
            const std::int64_t once = area(intersection(call.box, {0, 0, width_, height_}));
            if (call.isPacked || call.painted > kMostTimes * once) return nullptr;
        }
        return paintedRows(part, std::move(numbers));
    }

    // A strip at a time, which the processor's cache holds. The sheet's own pixels stay as they
    // are.
    PictureRows paintedRows(const RECT& part, std::vector<std::uint32_t> numbers) {
        constexpr int kStripRows = 96;
        const bool isOnePiece =
            std::ranges::any_of(numbers, [&](std::uint32_t n) { return calls_[n].isPacked; });
        return [this, part, numbers = std::move(numbers), isOnePiece, strip = RECT{},
                room = std::shared_ptr<PixelBuffer>(), pixels = PixelView{}](int row) mutable {
            const int y = part.top + row;
            if (y < strip.top || y >= strip.bottom) {
                strip = {part.left, y, part.right,
                         isOnePiece ? part.bottom : std::min(y + kStripRows, part.bottom)};
                pixels = paintStrip(neededFor(strip, numbers), numbers, isOnePiece ? room : strip_);
            }
            return pixels.row(y) + part.left;
        };
    }

    PixelView paintStrip(const RECT& strip, const std::vector<std::uint32_t>& numbers,
                         std::shared_ptr<PixelBuffer>& room) const {
        if (!room || room->view.width != width_ || room->view.height < heightOf(strip)) {
            room = nullptr;  // not both at once
            room = PixelBuffer::create(width_, heightOf(strip), false);
            if (!room) throw std::bad_alloc();
        }
        const PixelView pixels{room->view.data, width_, strip.bottom, width_, false, strip.top};
        for (int y = strip.top; y < strip.bottom; ++y)
            std::memset(pixels.row(y) + strip.left, 0xFF, sizeof(std::uint32_t) * widthOf(strip));
        RasterCanvas canvas(pixels);
        canvas.drawWithin(strip);
        for (auto number = numbers.rbegin(); number != numbers.rend(); ++number)
            if (!isEmpty(intersection(calls_[*number].box, strip)))
                kept_.drawPart(calls_[*number].part, canvas);
        return pixels;
    }

    int width_ = 0;
    int height_ = 0;
    KeptDrawing kept_;
    std::vector<KnownCall> calls_;  // of the kept ones, those that were looked at
    std::vector<Band> bands_;
    CallFacts facts_{true};
    bool hasKeys_ = true;                   // all calls since the page was white are known
    std::unique_ptr<RasterCanvas> canvas_;  // null until somebody looks
    std::shared_ptr<PixelBuffer> strip_;    // for rows that are not kept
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

void findInk(std::span<const std::uint32_t> row, int y, std::vector<RECT>& runs) {
    const auto count = static_cast<int>(row.size());
    runs.clear();
    for (int x = 0, end = 0; x < count; x = end) {
        end = x + 1;
        while (end < count && row[end] == row[x]) ++end;
        if ((row[x] & 0xFFFFFF) == 0xFFFFFF) continue;
        if (!runs.empty() && runs.back().right == x)
            runs.back().right = end;
        else
            runs.push_back({x, y, end, y + 1});
    }
}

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

void setRepeated(HDC sheet, bool repeated) {
    if (const auto dc = findDc(sheet)) dc->state.repeated = repeated;
}

std::vector<RECT> inkOf(HDC dc) {
    const auto context = findDc(dc);
    const RECT all = context ? context->canvas->paintedPixels().box() : RECT{};
    const PictureRows rows = isEmpty(all) ? nullptr : context->canvas->rowsOf(all);
    if (!rows) throw std::bad_alloc();
    std::vector<RECT> ink, runs;
    std::size_t band = 0;  // where the last one begins
    for (int y = 0; y < all.bottom; ++y) {
        findInk({rows(y), static_cast<std::size_t>(all.right)}, y, runs);
        const std::span<RECT> above = std::span(ink).subspan(band);
        const auto goesOn = [](const RECT& a, const RECT& b) {
            return a.left == b.left && a.right == b.right;
        };
        if (std::ranges::equal(above, runs, goesOn)) {
            for (RECT& run : above) ++run.bottom;
        } else {
            band = ink.size();
            ink.insert(ink.end(), runs.begin(), runs.end());
        }
    }
    return ink;
}

bool changePage(HDC dc, const PageChange& change) {
    const auto context = findDc(dc);
    return context && context->canvas->change(context->state, change);
}

}  // namespace platform::inline oxlayer
