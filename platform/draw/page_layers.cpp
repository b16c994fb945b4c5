#include "platform/draw/page_layers.h"

#include <algorithm>
#include <memory>
#include <ranges>

#include "platform/rect.h"

namespace platform::inline oxlayer {

namespace {

// Black texts and figures that lie on the page already and come again over a picture that hides
// them.
class DrawnAgain final : public Canvas {
  public:
    DrawnAgain(DeviceContext& to, const RECT& part) : to_(*to.canvas) {
        clip_ = std::make_shared<const Region>(part);
        if (to.state.clip) clip_ = Region::combine(*clip_, *to.state.clip, RGN_AND);
    }

    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override {
        return to_.outline(clipped(state), outline, fill, stroke);
    }
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override {
        return to_.fillRect(clipped(state), rect, brush, rop2);
    }
    bool textCall(const DcState& state, const TextCall& call) override {
        TextCall again = call;
        again.isAgain = true;
        return to_.textCall(clipped(state), again);
    }
    // Pictures are never black alone.
    bool image(const DcState&, const Image&) override { return false; }
    bool skewedImage(const DcState&, const Image&, const std::array<POINT, 3>&) override {
        return false;
    }

  private:
    DcState clipped(DcState state) const {
        state.clip = state.clip ? Region::combine(*state.clip, *clip_, RGN_AND) : clip_;
        return state;
    }

    Canvas& to_;
    std::shared_ptr<const Region> clip_;
};

}  // namespace

// Values are black on most forms, and nothing that comes over them changes that. So they can as
// well come last.
PageLayers findLayers(PageCalls& page, StripPainter& painter, const RECT& part) {
    constexpr std::int64_t kFewPixels = 1 << 18;  // which cost no more than layers do
    if (areaOf(part) < kFewPixels) return {};
    PageCalls::Numbers rest;
    std::vector<RECT> above;  // what may change them
    for (const PageCalls::Number number : std::views::reverse(page.in(part))) {
        const PageCalls::Call& call = page[number];
        if (!call.repeated) {
            const auto isMet = [&](const RECT& r) { return !isEmpty(intersection(r, call.box)); };
            if (!call.isBlack || std::ranges::any_of(above, isMet)) return {};
            rest.push_back(number);
        } else if (!call.isBlack && !call.keepsBlack) {
            above.push_back(call.box);
        }
    }
    if (rest.empty()) return {};
    std::ranges::reverse(rest);
    constexpr auto kGround = PageCalls::Which::repeated;
    return {page.keyOf(part, kGround), painter.rowsOf(page, part, page.neededFor(part, kGround)),
            [&page, rest = std::move(rest)](Canvas& canvas) {
                return std::ranges::all_of(
                    rest, [&](PageCalls::Number number) { return page.draw(number, canvas); });
            }};
}

std::optional<bool> drawLayers(DeviceContext& to, Image image, const Canvas& from) {
    if (!image.keepsSize() || image.dest != image.part) return {};
    const PageLayers layers = from.layersOf(image.part);
    if (!(image.key = layers.ground)) return {};
    if (!to.canvas->drawByKey(to.state, image) &&
        !to.canvas->rowImage(to.state, image, layers.groundRows))
        return false;
    DrawnAgain top(to, image.part);
    return layers.drawRest(top);
}

}  // namespace platform::inline oxlayer
