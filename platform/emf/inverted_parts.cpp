/*
 * Paints the stretches of a metafile that use an inverting drawing mode onto a white raster beside
 * the paper, then lays the result on the paper as an image. Records pass through lastsWith(),
 * which follows the saved states and tells whether such a stretch is open; begin() then swaps the
 * canvases, or finish() swaps them back and paints. The inner player gets the record either way,
 * so its state keeps in step. A stretch begun at depth 0 has no restore to end it, so finish()
 * must be called after the last record.
 */
#include "platform/emf/inverted_parts.h"

#include <algorithm>
#include <new>
#include <utility>
#include <vector>

#include "platform/draw/raster_canvas.h"
#include "platform/page_sheet.h"
#include "platform/rect.h"

namespace platform::inline oxlayer::emf {

namespace {

const PlayedText kNobody;

std::unique_ptr<Canvas> nothing() {
    return std::make_unique<RasterCanvas>(nullptr);
}

HDC openPictureDc(const DeviceInfo& paper) {
    const HDC dc = openDc(nothing(), paper);
    if (!dc) throw std::bad_alloc();
    return dc;
}

// More would take gigabytes for the pages of the finest printers.
int dotOfPicture(const DeviceInfo& paper) {
    // Integer division, but at least 1: 300 and 600 dpi give 1, while 1200 dpi gives 2, so one
    // pixel then stands for two dots each way.
    constexpr int kFinestDpi = 600;
    return std::max(1, paper.dpiX / kFinestDpi);
}

DeviceInfo inDots(DeviceInfo paper, int dot) {
    for (int* size : {&paper.dpiX, &paper.dpiY, &paper.width, &paper.height}) *size /= dot;
    return paper;
}

RECT inDots(const RECT& r, int dot) {
    return {r.left / dot, r.top / dot, r.right / dot, r.bottom / dot};
}

// Where the picture can be seen. Thick lines reach beyond its frame.
RECT visibleBox(const DeviceInfo& paper, const RECT& target) {
    const int edge = paper.dpiX / 25;
    return intersection(grown(ordered(target), edge),
                        grown({0, 0, paper.width, paper.height}, edge));
}

}  // namespace

bool InvertedParts::areIn(const Record& record) {
    if (record.type() != Emr::SetRop2) return false;
    const int mode = record.number(8);
    return mode == R2_XORPEN || mode == R2_NOTXORPEN;
}

// Members are initialised in the order of their declaration: box_ and picture_ need dot_, and
// player_ needs them all.
InvertedParts::InvertedParts(DeviceContext& paper, const HeaderRecord& header, const RECT& target)
    : paper_(paper),
      state_(paper.state),
      dot_(dotOfPicture(paper.device)),
      box_(visibleBox(inDots(paper.device, dot_), inDots(target, dot_))),
      picture_{openPictureDc(inDots(paper.device, dot_))},
      player_(picture_.handle, header, moved(inDots(target, dot_), {-box_.left, -box_.top}),
              kNobody) {}

InvertedParts::~InvertedParts() {
    if (canvas_) paper_.canvas = std::move(canvas_);
}

// A negative restore level counts back from the current depth, a positive one is absolute: at
// depth 3, -1 gives 2 and 1 gives 0. Levels that name no saved state change nothing.
bool InvertedParts::lastsWith(const Record& record) {
    if (record.type() == Emr::SaveDC) ++depth_;
    if (record.type() == Emr::RestoreDC) {
        const int level = record.number(8);
        const int depth = level < 0 ? depth_ + level : level - 1;
        if (depth >= 0 && depth < depth_) depth_ = depth;
    }
    if (!start_ && areIn(record)) start_ = depth_;
    if (start_ && depth_ < *start_) start_.reset();
    return start_.has_value();
}

void InvertedParts::play(const Record& record) {
    const bool lasts = lastsWith(record);
    if (lasts && !canvas_) begin();
    if (!lasts) finish();
    player_.play(record);
}

void InvertedParts::begin() {
    if (isEmpty(box_)) return;
    if (!pixels_) {
        pixels_ = PixelBuffer::create(widthOf(box_), heightOf(box_), false);
        if (!pixels_) throw std::bad_alloc();
        clear(pixels_->view.box());
    }
    findDc(picture_.handle)->canvas = std::make_unique<RasterCanvas>(pixels_);
    canvas_ = std::exchange(paper_.canvas, nothing());
}

void InvertedParts::clear(const RECT& part) {
    for (int y = part.top; y < part.bottom; ++y)
        std::fill_n(pixels_->view.row(y) + part.left, widthOf(part), 0xFFFFFF);
}

void InvertedParts::finish() {
    if (!canvas_) return;
    paper_.canvas = std::move(canvas_);
    const std::vector<RECT> ink = inkOf(picture_.handle);
    findDc(picture_.handle)->canvas = nothing();
    if (ink.empty()) return;
    const auto onPaper = [this](const RECT& part) {
        const RECT r = moved(part, {box_.left, box_.top});
        return RECT{r.left * dot_, r.top * dot_, r.right * dot_, r.bottom * dot_};
    };
    Image image;
    image.source = pixels_->view;
    image.part = ink.front();
    std::vector<RECT> covered;
    for (const RECT& part : ink) {
        image.part = united(image.part, part);
        covered.push_back(onPaper(part));
    }
    image.dest = onPaper(image.part);
    // Only the clip of this copy changes. It is narrowed to the rectangles of ink, so paper
    // between them stays uncovered although the image spans their united box.
    DcState state = state_;
    auto clip = std::make_shared<const Region>(covered);
    state.clip = state.clip ? combined(state.clip, clip, RGN_AND) : std::move(clip);
    paper_.canvas->image(state, image);
    clear(image.part);
}

}  // namespace platform::inline oxlayer::emf
