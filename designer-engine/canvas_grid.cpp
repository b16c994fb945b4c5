/*
 * Rounds a place in twips to the nearest canvas grid line, by the page's pitch for that direction.
 */
#include "designer-engine/canvas_grid.h"

#include <stdexcept>

#include "designer-engine/objects.h"

namespace ox {
namespace {

// Pitch in hundredths of a twip.
std::int32_t snapToPitch(std::int32_t value, std::int32_t pitch) {
    if (pitch <= 0) throw std::domain_error("page without a canvas grid");
    const std::int64_t hundredths = std::int64_t{value} * 100;
    // With a pitch of 30000, 150 twips give (15000 + 15000) / 30000 = 1 pitch, or 300 twips; -150
    // gives -300.
    const std::int64_t half = value >= 0 ? pitch / 2 : -(pitch / 2);
    return wrapped(pitch * ((hundredths + half) / pitch) / 100);
}

}  // namespace

std::int32_t snapToCanvasGridX(const FormModel& form, std::int32_t x) {
    return snapToPitch(x, form.page().gridPitchX);
}

std::int32_t snapToCanvasGridY(const FormModel& form, std::int32_t y) {
    return snapToPitch(y, form.page().gridPitchY);
}

}  // namespace ox
