#include "designer/canvas/rubber_band.h"

#include "include/oxedit101.h"

namespace designer {

void invertBand(std::int32_t form, const RubberBand& band, int width) {
    constexpr int kSolid = 0;
    constexpr int kDotted = 2;
    constexpr int kTransparent = 1;
    constexpr int kInvert = 6;
    const auto& [from, to] = band.box;
    const auto draw = [&](auto call, auto... more) {
        call(form, from.x(), from.y(), to.x(), to.y(), more..., width, kSolid, kTransparent,
             kInvert, 0, 0);
    };
    switch (band.shape) {
        case RubberBand::Shape::kNone:
            break;
        case RubberBand::Shape::kSelection:
            // Wider ones are always solid.
            blyDrawSingleBox(form, from.x(), from.y(), to.x(), to.y(), 1, kDotted, kTransparent,
                             kInvert, 0, 0);
            break;
        case RubberBand::Shape::kBox:
            draw(blyDrawSingleBox);
            break;
        case RubberBand::Shape::kLine:
            draw(blyDrawSingleLine);
            break;
        case RubberBand::Shape::kEllipse:
            draw(blyDrawSingleCircle);
            break;
        case RubberBand::Shape::kArc:
            draw(blyDrawSingleArc, band.arc.from.x(), band.arc.from.y(), band.arc.to.x(),
                 band.arc.to.y());
            break;
        case RubberBand::Shape::kPolygon:
            blyDrawSinglePolygon(form, width, kSolid, kTransparent, kInvert, 0, 0);
            break;
    }
}

}  // namespace designer
