#include "platform/draw/kept_drawing.h"

#include <cstring>

#include "platform/page_sheet.h"

namespace platform::inline oxlayer {

namespace {

// Whether canvases draw texts, or anything, the same with both. None of them looks at the current
// position.
bool writeAlike(const DcState& a, const DcState& b) {
    return a.selectedFont.get() == b.selectedFont.get() && a.textColour == b.textColour &&
           a.bkMode == b.bkMode && a.bkColour == b.bkColour && a.smoothText == b.smoothText &&
           a.repeated == b.repeated && a.clip == b.clip;
}
bool drawAlike(const DcState& a, const DcState& b) {
    return writeAlike(a, b) && a.selectedPen.get() == b.selectedPen.get() &&
           a.selectedBrush.get() == b.selectedBrush.get() && a.rop2 == b.rop2 &&
           a.arcDirection == b.arcDirection && a.polyFillMode == b.polyFillMode &&
           a.stretchMode == b.stretchMode && a.brushOrigin.x == b.brushOrigin.x &&
           a.brushOrigin.y == b.brushOrigin.y;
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
        : image_(picture.image),
          dib_(picture.dib),
          bits_(picture.bits),
          owner_(picture.owner),
          jpeg_(picture.jpeg) {
        if (owner_ || jpeg_) return;
        const auto copy = std::make_shared_for_overwrite<std::byte[]>(dib_.imageBytes);
        std::memcpy(copy.get(), picture.bits, dib_.imageBytes);
        bits_ = copy.get();
        owner_ = copy;
    }

    bool draw(Canvas& canvas, const DcState& state) const {
        return canvas.dibImage(state, {image_, dib_, bits_, owner_, jpeg_});
    }

  private:
    Image image_;
    DibLayout dib_;
    const void* bits_;
    std::shared_ptr<const void> owner_;
    std::shared_ptr<const SharedJpeg> jpeg_;
};

}  // namespace

void KeptTexts::add(const TextCall& call) {
    // Room for a full page, of which only what is used costs memory: it need not grow by copies.
    constexpr std::size_t kFullPage = 4000;
    if (texts_.capacity() == 0) {
        texts_.reserve(kFullPage);
        units_.reserve(kFullPage);
    }
    texts_.push_back({call.reference, static_cast<std::uint32_t>(units_.size()),
                      static_cast<std::uint32_t>(call.text.size()),
                      static_cast<std::uint32_t>(advances_.size()),
                      static_cast<std::uint32_t>(call.advances.size())});
    units_ += call.text;
    advances_.insert(advances_.end(), call.advances.begin(), call.advances.end());
}

TextCall KeptTexts::call(std::size_t number) const {
    const Text& text = texts_[number];
    return {.reference = text.reference,
            .text = std::u16string_view(units_).substr(text.firstUnit, text.units),
            .advances = std::span(advances_).subspan(text.firstAdvance, text.advances)};
}

void KeptTexts::clear() {
    texts_.clear();
    units_.clear();
    advances_.clear();
}

bool KeptDrawing::outline(const DcState& state, const Outline& outline, bool fill, bool stroke) {
    return keep(state, {[outline, fill, stroke](Canvas& canvas, const DcState& at) {
                    return canvas.outline(at, outline, fill, stroke);
                }});
}

bool KeptDrawing::fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) {
    countTile(brush);
    return keep(state, {[rect, brush = brush.copy(), rop2](Canvas& canvas, const DcState& at) {
                    return canvas.fillRect(at, rect, *brush, rop2);
                }});
}

bool KeptDrawing::image(const DcState& state, const Image& image) {
    const auto kept = std::make_shared<KeptImage>(image);
    pictureBytes_ += kept->bytes();
    return keep(state, {[kept](Canvas& canvas, const DcState& at) {
                    return canvas.image(at, kept->image());
                }});
}

bool KeptDrawing::dibImage(const DcState& state, const DibImage& picture) {
    if (picture.jpeg)
        pictureBytes_ += picture.jpeg->data().scans.size();
    else if (!picture.owner || shared_.insert(picture.owner.get()).second)
        pictureBytes_ += picture.dib.imageBytes;
    return keep(state, {[kept = std::make_shared<KeptDib>(picture)](
                            Canvas& canvas, const DcState& at) { return kept->draw(canvas, at); }});
}

bool KeptDrawing::skewedImage(const DcState& state, const Image& image,
                              const std::array<POINT, 3>& corners) {
    const auto kept = std::make_shared<KeptImage>(image);
    pictureBytes_ += kept->bytes();
    return keep(state, {[kept, corners](Canvas& canvas, const DcState& at) {
                    return canvas.skewedImage(at, kept->image(), corners);
                }});
}

bool KeptDrawing::textCall(const DcState& state, const TextCall& call) {
    texts_.add(call);
    const std::size_t end = texts_.size();
    if (calls_.empty() || calls_.back().drawText != call.draw ||
        calls_.back().align != call.align || calls_.back().isAgain != call.isAgain ||
        !writeAlike(states_.back(), state))
        return keep(state, {.drawText = call.draw,
                            .align = call.align,
                            .isAgain = call.isAgain,
                            .endOfTexts = end});
    calls_.back().endOfTexts = end;
    return true;
}

TextCall KeptDrawing::textOf(const Call& call, std::size_t number) const {
    TextCall text = texts_.call(number);
    text.align = call.align;
    text.isAgain = call.isAgain;
    text.draw = call.drawText;
    return text;
}

bool KeptDrawing::change(const DcState& state, const PageChange& change) {
    return keep(
        state, {[change](Canvas& canvas, const DcState& at) { return canvas.change(at, change); }});
}

bool KeptDrawing::polyline(const DcState& state, std::span<const POINT> points) {
    return keepPoints(state, points, &Canvas::polyline);
}

bool KeptDrawing::polygon(const DcState& state, std::span<const POINT> points) {
    return keepPoints(state, points, &Canvas::polygon);
}

bool KeptDrawing::polyBezier(const DcState& state, std::span<const POINT> points) {
    return keepPoints(state, points, &Canvas::polyBezier);
}

bool KeptDrawing::rectangle(const DcState& state, const RECT& rect) {
    return keep(state,
                {[rect](Canvas& canvas, const DcState& at) { return canvas.rectangle(at, rect); }});
}

bool KeptDrawing::ellipse(const DcState& state, const RECT& rect) {
    return keep(state,
                {[rect](Canvas& canvas, const DcState& at) { return canvas.ellipse(at, rect); }});
}

bool KeptDrawing::arc(const DcState& state, const EllipseArc& arc) {
    return keep(state, {[arc](Canvas& canvas, const DcState& at) { return canvas.arc(at, arc); }});
}

bool KeptDrawing::keepPoints(const DcState& state, std::span<const POINT> points,
                             bool (Canvas::*figure)(const DcState&, std::span<const POINT>)) {
    return keep(state,
                {[kept = std::vector<POINT>(points.begin(), points.end()), figure](
                     Canvas& canvas, const DcState& at) { return (canvas.*figure)(at, kept); }});
}

bool KeptDrawing::keep(const DcState& state, Call call) {
    // A state serves all the calls until it changes.
    if (states_.empty() || !drawAlike(states_.back(), state)) {
        countTile(state.brush());
        states_.push_back(state);
    }
    call.state = states_.size() - 1;
    calls_.push_back(std::move(call));
    return true;
}

void KeptDrawing::countTile(const Brush& brush) {
    if (brush.tile && shared_.insert(brush.tile.get()).second)
        pictureBytes_ += sizeof(std::uint32_t) * brush.tile->view.stride * brush.tile->view.height;
}

bool KeptDrawing::drawOn(Canvas& canvas) const {
    bool drawn = true;
    std::size_t text = 0;
    for (const Call& call : calls_) {
        const DcState& state = states_[call.state];
        if (call.replay) drawn = call.replay(canvas, state) && drawn;
        for (; text < call.endOfTexts; ++text)
            drawn = canvas.textCall(state, textOf(call, text)) && drawn;
    }
    return drawn;
}

std::vector<KeptDrawing::Part> KeptDrawing::takeNewParts() {
    std::vector<Part> parts;
    auto& [call, text] = listed_;
    while (call < calls_.size()) {
        if (calls_[call].replay) parts.push_back(listed_);
        for (; text < calls_[call].endOfTexts; ++text) parts.push_back(listed_);
        // Further texts may still join the last.
        if (call + 1 == calls_.size() && !calls_[call].replay) break;
        ++call;
    }
    return parts;
}

bool KeptDrawing::drawPart(Part part, Canvas& canvas) const {
    const Call& call = calls_[part.call];
    const DcState& state = states_[call.state];
    if (call.replay) return call.replay(canvas, state);
    return canvas.textCall(state, textOf(call, part.text));
}

void KeptDrawing::clear() {
    calls_.clear();
    texts_.clear();
    states_.clear();
    listed_ = {};
    shared_.clear();
    pictureBytes_ = 0;
}

}  // namespace platform::inline oxlayer
