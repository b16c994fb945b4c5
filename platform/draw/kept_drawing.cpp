/*
 * Turns each drawing call into a closure that holds its arguments, stores it with the index of the
 * state it was made under, and later replays the closures in order on another canvas. The drawing
 * methods hand their closure to keepCall, which draws nothing, so a failure to draw shows only at
 * replay. Neighbouring calls that would draw alike share one stored state. Meanwhile pictureBytes_
 * adds up the picture data, and shared_ keeps a tile or a picture owner from being counted twice.
 */
#include "platform/draw/kept_drawing.h"

#include <cstring>

#include "platform/page_sheet.h"

namespace platform::inline oxlayer {

namespace {

// Whether canvases draw the same with both. None of them looks at the current position.
bool drawAlike(const DcState& a, const DcState& b) {
    // Objects are compared by pointer, so two equal pens made separately count as different. That
    // costs only one more stored state, while a field missing here would let a call replay with
    // the wrong setting.
    return a.selectedPen.get() == b.selectedPen.get() &&
           a.selectedBrush.get() == b.selectedBrush.get() &&
           a.selectedFont.get() == b.selectedFont.get() && a.textColour == b.textColour &&
           a.bkColour == b.bkColour && a.bkMode == b.bkMode && a.rop2 == b.rop2 &&
           a.arcDirection == b.arcDirection && a.polyFillMode == b.polyFillMode &&
           a.stretchMode == b.stretchMode && a.smoothText == b.smoothText &&
           a.repeated == b.repeated && a.brushOrigin.x == b.brushOrigin.x &&
           a.brushOrigin.y == b.brushOrigin.y && a.clip == b.clip;
}

// A picture that outlives its call: the part of the source that is drawn, and the mask.
class KeptImage {
  public:
    explicit KeptImage(const Image& image) : image_(image) {
        // Only the drawn part is kept: 10 x 10 pixels out of a large source take 100 entries.
        copy(image.source, image.part, pixels_, image_.source);
        if (image.mask.data) {
            const RECT all{0, 0, image.mask.width, image.mask.height};
            copy(image.mask, all, mask_, image_.mask);
        }
        // The copy starts at the corner of the part, so the part moves to the origin: {5, 5, 15,
        // 15} becomes {0, 0, 10, 10}.
        image_.part = {0, 0, image_.source.width, image_.source.height};
    }

    // The result points into the vectors of this object and is valid only while it lives. Canvases
    // must not write through it, as the same pixels serve every replay.
    Image image() const {
        Image image = image_;
        image.source.data = const_cast<std::uint32_t*>(pixels_.data());
        // Without a mask the pointer stays null, which is how a missing mask is told apart.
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
            // Rows are packed one after another without the gaps of the source, so the stride of
            // the new view is its width. Its data stays null until image() fills it in.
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
        // With an owner or a jpeg, holding the shared pointer is enough. Bare bits may vanish
        // after the call, so they are copied and the copy becomes the owner.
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

KeptDrawing::KeptDrawing() {
    constexpr std::size_t kFullPage = 1000;
    calls_.reserve(kFullPage);
    texts_.reserve(kFullPage);  // most are single characters
}

bool KeptDrawing::outline(const DcState& state, const Outline& outline, bool fill, bool stroke) {
    return keepCall(state, [outline, fill, stroke](Canvas& canvas, const DcState& at) {
        return canvas.outline(at, outline, fill, stroke);
    });
}

bool KeptDrawing::fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) {
    countTile(brush);
    // The caller's brush is known only by reference, so the closure takes a copy. The copy shares
    // the tile, so no pixels are doubled.
    return keepCall(state, [rect, brush = brush.copy(), rop2](Canvas& canvas, const DcState& at) {
        return canvas.fillRect(at, rect, *brush, rop2);
    });
}

bool KeptDrawing::image(const DcState& state, const Image& image) {
    // Shared, because a std::function copies what it captures whenever it is copied itself, and
    // that would copy the pixels too.
    const auto kept = std::make_shared<KeptImage>(image);
    pictureBytes_ += kept->bytes();
    return keepCall(state, [kept](Canvas& canvas, const DcState& at) {
        return canvas.image(at, kept->image());
    });
}

bool KeptDrawing::dibImage(const DcState& state, const DibImage& picture) {
    // Bits with an owner count once however often they are drawn, bits without one count each
    // time, since each call copies them. Drawing 3000 bytes twice adds 3000 in the first case and
    // 6000 in the second.
    if (picture.jpeg)
        pictureBytes_ += picture.jpeg->data().scans.size();
    else if (!picture.owner || shared_.insert(picture.owner.get()).second)
        pictureBytes_ += picture.dib.imageBytes;
    return keepCall(state,
                    [kept = std::make_shared<KeptDib>(picture)](Canvas& canvas, const DcState& at) {
                        return kept->draw(canvas, at);
                    });
}

bool KeptDrawing::skewedImage(const DcState& state, const Image& image,
                              const std::array<POINT, 3>& corners) {
    const auto kept = std::make_shared<KeptImage>(image);
    pictureBytes_ += kept->bytes();
    return keepCall(state, [kept, corners](Canvas& canvas, const DcState& at) {
        return canvas.skewedImage(at, kept->image(), corners);
    });
}

bool KeptDrawing::textCall(const DcState& state, const TextCall& call) {
    texts_.emplace_back(call.reference, call.align, call.isAgain, call.draw,
                        std::u16string(call.text),
                        std::vector(call.advances.begin(), call.advances.end()));
    // The number stays right when texts_ grows and moves its elements, which a pointer to the text
    // would not survive. The captured `this` ties the closure to this very object.
    return keepCall(state, [this, number = texts_.size() - 1](Canvas& canvas, const DcState& at) {
        const Text& kept = texts_[number];
        return canvas.textCall(
            at, {kept.reference, kept.text, kept.align, kept.advances, kept.isAgain, kept.draw});
    });
}

bool KeptDrawing::change(const DcState& state, const PageChange& change) {
    return keepCall(
        state, [change](Canvas& canvas, const DcState& at) { return canvas.change(at, change); });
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
    return keepCall(
        state, [rect](Canvas& canvas, const DcState& at) { return canvas.rectangle(at, rect); });
}

bool KeptDrawing::ellipse(const DcState& state, const RECT& rect) {
    return keepCall(state,
                    [rect](Canvas& canvas, const DcState& at) { return canvas.ellipse(at, rect); });
}

bool KeptDrawing::arc(const DcState& state, const EllipseArc& arc) {
    return keepCall(state,
                    [arc](Canvas& canvas, const DcState& at) { return canvas.arc(at, arc); });
}

bool KeptDrawing::keepPoints(const DcState& state, std::span<const POINT> points,
                             bool (Canvas::*figure)(const DcState&, std::span<const POINT>)) {
    // Calling through the member pointer still dispatches virtually, so a canvas with its own
    // polyline or polygon gets to use it at replay.
    return keepCall(state,
                    [kept = std::vector<POINT>(points.begin(), points.end()), figure](
                        Canvas& canvas, const DcState& at) { return (canvas.*figure)(at, kept); });
}

// Only the last state is compared, so the states A, A, B, A are stored as three. The state goes in
// before the call, which makes the last index the right one for it.
bool KeptDrawing::keepCall(const DcState& state, Replay&& replay) {
    // A state serves all the calls until it changes.
    if (states_.empty() || !drawAlike(states_.back(), state)) {
        // Later calls under the same state have the same brush, so its tile needs looking at only
        // when a state is added.
        countTile(state.brush());
        states_.push_back(state);
    }
    calls_.emplace_back(std::move(replay), states_.size() - 1);
    return true;
}

void KeptDrawing::countTile(const Brush& brush) {
    if (brush.tile && shared_.insert(brush.tile.get()).second)
        pictureBytes_ += sizeof(std::uint32_t) * brush.tile->view.stride * brush.tile->view.height;
}

bool KeptDrawing::drawCall(std::size_t number, Canvas& canvas) const {
    // The number is not checked and must be below calls().
    const Call& call = calls_[number];
    return call.replay(canvas, states_[call.state]);
}

bool KeptDrawing::drawOn(Canvas& canvas) const {
    bool drawn = true;
    // The call stands before `&&`, so an earlier failure does not keep the later ones from being
    // drawn.
    for (std::size_t number = 0; number < calls_.size(); ++number)
        drawn = drawCall(number, canvas) && drawn;
    return drawn;
}

void KeptDrawing::clear() {
    calls_.clear();
    texts_.clear();
    states_.clear();
    // Must go along with the byte count, or a tile drawn again after clearing would be taken for
    // one already counted.
    shared_.clear();
    pictureBytes_ = 0;
}

}  // namespace platform::inline oxlayer
