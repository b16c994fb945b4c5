// A drawing that is remembered call by call, to be drawn on other canvases later: the same calls in
// the same order, with what was selected at each.
#pragma once

#include <functional>
#include <unordered_set>
#include <vector>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

class KeptDrawing : public Canvas {
  public:
    KeptDrawing();
    KeptDrawing(const KeptDrawing&) = delete;  // its calls know where it is
    KeptDrawing& operator=(const KeptDrawing&) = delete;

    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override;
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override;
    bool image(const DcState& state, const Image& image) override;
    bool dibImage(const DcState& state, const DibImage& picture) override;
    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override;
    bool textCall(const DcState& state, const TextCall& call) override;
    bool change(const DcState& state, const PageChange& change) override;
    bool polyline(const DcState& state, std::span<const POINT> points) override;
    bool polygon(const DcState& state, std::span<const POINT> points) override;
    bool polyBezier(const DcState& state, std::span<const POINT> points) override;
    bool rectangle(const DcState& state, const RECT& rect) override;
    bool ellipse(const DcState& state, const RECT& rect) override;
    bool arc(const DcState& state, const EllipseArc& arc) override;

    // False when a call failed; the others are drawn all the same.
    bool drawOn(Canvas& canvas) const;
    void clear();

    // Each by itself, in the order of drawing.
    std::size_t calls() const { return calls_.size(); }
    bool drawCall(std::size_t number, Canvas& canvas) const;

    std::size_t pictureBytes() const { return pictureBytes_; }

  protected:
    using Replay = std::function<bool(Canvas&, const DcState&)>;
    virtual bool keepCall(const DcState& state, Replay&& replay);

  private:
    struct Call {
        Replay replay;
        std::size_t state;
    };
    struct Text {  // a TextCall that outlives its call
        POINT reference;
        std::uint32_t align;
        bool isAgain;
        decltype(TextCall::draw) draw;
        std::u16string text;
        std::vector<int> advances;
    };

    void countTile(const Brush& brush);
    bool keepPoints(const DcState& state, std::span<const POINT> points,
                    bool (Canvas::*figure)(const DcState&, std::span<const POINT>));

    std::vector<Call> calls_;
    std::vector<Text> texts_;
    std::vector<DcState> states_;
    std::unordered_set<const void*> shared_;  // owners of pictures and tiles that are counted below
    std::size_t pictureBytes_ = 0;
};

}  // namespace platform::inline oxlayer
