// A drawing that is remembered call by call, to be drawn on other canvases later: the same calls in
// the same order, with what was selected at each.
#pragma once

#include <algorithm>
#include <functional>
#include <unordered_set>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

// Texts that outlive their calls, the units of all in one place: a page has thousands, most of them
// a single character.
class KeptTexts {
  public:
    void add(const TextCall& call);
    std::size_t size() const { return texts_.size(); }
    // Without what many have in common. Valid until the next call of this class.
    TextCall call(std::size_t number) const;
    void clear();

  private:
    struct Text {
        POINT reference;
        std::uint32_t firstUnit;
        std::uint32_t units;
        std::uint32_t firstAdvance;
        std::uint32_t advances;
    };
    std::vector<Text> texts_;
    std::u16string units_;
    std::vector<int> advances_;
};

class KeptDrawing final : public Canvas {
  public:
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

    // A call by itself. Of texts in a row each is one.
    struct Part {
        std::uint32_t call = 0;
        std::uint32_t text = 0;
    };
    // Those that came since they were last asked for, in their order.
    std::vector<Part> takeNewParts();
    bool drawPart(Part part, Canvas& canvas) const;

    std::size_t calls() const { return std::max(calls_.size(), texts_.size()); }
    std::size_t pictureBytes() const { return pictureBytes_; }

  private:
    using Replay = std::function<bool(Canvas&, const DcState&)>;
    struct Call {
        Replay replay{};
        // Where there is no replay: the texts kept since the call before.
        decltype(TextCall::draw) drawText = nullptr;
        std::uint32_t align = 0;
        bool isAgain = false;
        std::size_t endOfTexts = 0;
        std::size_t state = 0;
    };

    TextCall textOf(const Call& call, std::size_t number) const;
    bool keep(const DcState& state, Call call);
    void countTile(const Brush& brush);
    bool keepPoints(const DcState& state, std::span<const POINT> points,
                    bool (Canvas::*figure)(const DcState&, std::span<const POINT>));

    std::vector<Call> calls_;
    std::vector<DcState> states_;
    KeptTexts texts_;
    Part listed_;                             // the next that takeNewParts() looks at
    std::unordered_set<const void*> shared_;  // owners of pictures and tiles that are counted below
    std::size_t pictureBytes_ = 0;
};

}  // namespace platform::inline oxlayer
