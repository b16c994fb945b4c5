#include <algorithm>
#include <cmath>

#include "engine/output/context.h"
#include "engine/output/draw_state.h"
#include "engine/text/deformed_text.h"
#include "engine/text/geometry.h"
#include "engine/text/measure.h"
#include "engine/text/text_chars.h"

namespace ox {

using platform::RECT;

namespace {

constexpr double kPi = 3.14159;
constexpr std::int32_t kFirstArc = 23;

struct Size {
    double width = 0;
    double height = 0;
};

class PixelMeasure {
  public:
    explicit PixelMeasure(OutputContext& context)
        : measure_(context), scale_(double(context.view.targetDpi) * context.view.zoom / 2304000) {}
    Size operator()(std::u16string_view text) const {
        const platform::SIZE size = measure_.extent(text);
        return {size.cx * scale_, size.cy * scale_};
    }

  private:
    TextMeasure measure_;
    double scale_;
};

// A character whose cell has its corner at (x, y) before it turns about a point in the cell.
EffectGlyph turnedGlyph(std::u16string_view text, Size size, Size pivot, double x, double y,
                        double angle) {
    const auto degrees = static_cast<std::int32_t>(std::fmod(angle + 720, 360));
    const platform::POINT offset = rotateOffset(pivot.width, pivot.height, degrees);
    const double radius = std::hypot(std::max(pivot.width, size.width - pivot.width),
                                     std::max(pivot.height, size.height - pivot.height)) *
                              1.2 +
                          1;
    const double cx = x + pivot.width, cy = y + pivot.height;
    const auto whole = [](double value) { return static_cast<std::int32_t>(std::floor(value)); };
    return {
        text,
        x - offset.x,
        y - offset.y,
        {whole(cx - radius), whole(cy - radius), whole(cx + radius) + 1, whole(cy + radius) + 1},
        degrees};
}

std::vector<EffectGlyph> placeOnDiagonal(const Text2Record& record, std::u16string_view text,
                                         std::span<const TextChar> chars,
                                         const PixelMeasure& measure, const RECT& box) {
    const std::int32_t kind = record.attributes.textTransform;
    const bool rises = kind == 19 || kind == 21;
    const bool turns = kind == 19 || kind == 20;
    const double height = measure(text).height;
    const double inset = height / 8;
    const double width = box.right - box.left - 2 * inset;
    const double drop = std::max(box.bottom - box.top - 2 * inset - height, 0.0);
    const double letter = measure(u"W").width;
    const double run = width - letter;
    double slope = 0;
    if (drop > 0 && turns) slope = run <= 0 ? 90 : std::trunc(std::atan(drop / run) * 180 / kPi);
    const double angle = record.angle + (rises ? slope : -slope);

    double sum = 0;
    for (const TextChar& c : chars) sum += measure(c.of(text)).width;
    const auto count = static_cast<double>(chars.size());
    // Letters that a narrow box has no room for side by side still go down it one after the other.
    const double length = std::max(run, sum);
    const double gap = count > 1 ? (length - sum) / (count - 1) : 0;
    // A single letter is centred in the whole box and then moved by the inset like all others.
    const double start = count > 1 ? 0 : (width - sum) / 2 + inset;
    double way = 0;
    std::vector<EffectGlyph> glyphs;
    for (const TextChar& c : chars) {
        const Size size = measure(c.of(text));
        // Letters that turn about points at equal depth stand on one line, whatever their widths.
        const Size pivot{count > 1 ? size.height / 3 : size.width / 2, size.height / 2};
        const double along = length > 0 ? way / length : 0;
        const double x = start + along * std::max(run, 0.0);
        glyphs.push_back(turnedGlyph(c.of(text), size, pivot, box.left + inset + x,
                                     box.top + inset + drop * (rises ? 1 - along : along), angle));
        way += size.width + gap;
    }
    return glyphs;
}

struct ArcPlace {
    double x, y;   // from the middle of the ellipse, y upwards
    double angle;  // of its tangent, counter-clockwise on the left side
};

// The place on the ellipse with half axes a and b at an angle from its top, 0 to 180. Equal steps
// of the angle give nearly equal distances: the place is where the ellipse meets the line from a
// point of its long axis, in proportion to the angle, to the circle about it.
ArcPlace arcPlacement(double degrees, double a, double b) {
    const double phi = degrees > 90 ? 180 - degrees : degrees;
    const double startX = a * phi / 90;
    const double dx = a * std::sin(phi * kPi / 180) - startX, dy = a * std::cos(phi * kPi / 180);
    const double p = dx * dx / (a * a) + dy * dy / (b * b);
    const double q = startX * dx / (a * a);
    const double r = startX * startX / (a * a) - 1;
    const double t = p > 1e-12 ? (-q + std::sqrt(std::max(q * q - p * r, 0.0))) / p : 0;
    const double x = std::min(startX + t * dx, a);
    const double y = (degrees > 90 ? -1 : 1) * b * std::sqrt(std::max(1 - x * x / (a * a), 0.0));
    return {x, y, std::atan2(x * b * b, a * a * y) * 180 / kPi};
}

std::vector<EffectGlyph> placeOnArc(const Text2Record& record, std::u16string_view text,
                                    std::span<const TextChar> chars, const PixelMeasure& measure,
                                    const RECT& box) {
    const std::int32_t kind = record.attributes.textTransform;
    const bool lower = kind == 24 || kind == 26;
    const bool turns = kind == 23 || kind == 24;
    const Size two = measure(u"XX");
    const double a = std::max((box.right - box.left - two.width * 5 / 4) / 2, 1.0);
    const double b = std::max((box.bottom - box.top - two.height) / 2, 1.0);
    const double middleX = (box.left + box.right) / 2.0, middleY = box.top + b;

    const double span = std::min<std::int32_t>(record.attributes.transformDegree, 100) * 3.59;
    const auto last = static_cast<double>(chars.size()) - 1;
    const double step = last > 0 ? span / last : 0;
    std::vector<EffectGlyph> glyphs;
    for (std::size_t i = 0; i < chars.size(); ++i) {
        const double fromMiddle = (static_cast<double>(i) - last / 2) * step;
        const double degrees = std::abs(fromMiddle);
        const ArcPlace place = arcPlacement(lower ? 180 - degrees : degrees, a, b);
        const double side = fromMiddle < 0 ? -1 : 1;
        const double tangent = -side * (place.angle + (lower ? 180 : 0));
        const std::u16string_view character = chars[i].of(text);
        const Size size = measure(character);
        glyphs.push_back(turnedGlyph(character, size, {size.width / 2, size.height / 2},
                                     middleX + side * place.x - size.width / 2, middleY - place.y,
                                     record.angle + (turns ? tangent : 0)));
    }
    return glyphs;
}

}  // namespace

std::vector<EffectGlyph> placeOnPath(OutputContext& context, const Text2Record& record,
                                     std::u16string_view text) {
    const std::vector<TextChar> chars = splitCharacters(text, TextSource::kUnits);
    const PixelMeasure measure(context);
    const RECT box = pageTransform(context).box(record);
    return record.attributes.textTransform < kFirstArc
               ? placeOnDiagonal(record, text, chars, measure, box)
               : placeOnArc(record, text, chars, measure, box);
}

}  // namespace ox
