#include "engine/barcode/modules.h"

namespace ox {

namespace {

// For a direction: 1 a quarter counter-clockwise, 2 half, 3 a quarter clockwise.
ModuleMatrix turned(ModuleMatrix matrix, std::int32_t angle) {
    if (angle == 0) return matrix;
    const std::int32_t w = matrix.width;
    const std::int32_t h = matrix.height;
    const bool quarter = angle != 2;
    ModuleMatrix result(quarter ? h : w, quarter ? w : h);
    for (std::int32_t j = 0; j < h; ++j)
        for (std::int32_t i = 0; i < w; ++i) {
            const std::uint8_t module = matrix.at(i, j);
            if (angle == 1)
                result.at(j, w - 1 - i) = module;
            else if (angle == 2)
                result.at(w - 1 - i, h - 1 - j) = module;
            else
                result.at(h - 1 - j, i) = module;
        }
    return result;
}

// How far a dark module reaches over its border, in the working unit.
std::int64_t bleed(const BarcodeParams& params, std::int64_t side, std::int64_t n) {
    const std::int64_t k = params.moduleBleed;
    if (params.fine) return side * k / n / 20;
    if (params.kind == kBarcodeMicroQr) return side * k / n / 2000;
    return side / n * k / 2000;
}

}  // namespace

void drawSquareSymbol(BarcodeSurface& surface, const BarcodeParams& params,
                      const ModuleMatrix& upright) {
    const ModuleMatrix matrix = turned(upright, params.angle);
    const std::int64_t n = matrix.width;
    const std::int64_t side = params.barHeight;
    if (side <= 0) return;
    const std::int64_t grow = bleed(params, side, n);
    // Whole dots of one resolution are uneven at another: a printed matrix is placed as a whole.
    if (!params.fine && (2 * side < 3 * n || (params.printed && grow == 0))) {
        surface.modules(matrix,
                        {params.x, params.y, toInt32(params.x + side), toInt32(params.y + side)},
                        !params.printed);
        return;
    }

    const std::int32_t unit = workingUnit(params);
    const auto edge = [&](std::int32_t origin, std::int64_t module, std::int64_t overlap) {
        return toInt32(std::int64_t{origin} * unit + unit * module * side / n + overlap);
    };
    const auto draw = [&](std::int32_t i, std::int32_t j, std::int32_t right, std::int32_t below) {
        surface.rectangle(unit, {edge(params.x, i, -grow), edge(params.y, j, -grow),
                                 edge(params.x, right, grow), edge(params.y, below, grow)});
    };
    // Neighbours that touch are one rectangle, be it in a row, in a column or four around a point:
    // readers of a page that smooth or round would show seams or white dots between them. Modules
    // made narrower keep their gaps.
    const auto isJoined = [&](std::int32_t i, std::int32_t j) {
        return grow >= 0 && i >= 0 && j >= 0 && i < n && j < n && matrix.at(i, j) != 0;
    };
    for (std::int32_t j = 0; j < n; ++j)
        for (std::int32_t i = 0; i < n; ++i) {
            if (matrix.at(i, j) == 0) continue;
            const bool startsRow = !isJoined(i - 1, j), startsColumn = !isJoined(i, j - 1);
            std::int32_t right = i + 1, below = j + 1;
            while (startsRow && isJoined(right, j)) ++right;
            while (startsColumn && isJoined(i, below)) ++below;
            const bool isAlone = startsRow && startsColumn && right == i + 1 && below == j + 1;
            if (right > i + 1 || isAlone) draw(i, j, right, j + 1);
            if (below > j + 1) draw(i, j, i + 1, below);
            if (isJoined(i + 1, j) && isJoined(i, j + 1) && isJoined(i + 1, j + 1))
                draw(i, j, i + 2, j + 2);
        }
}

std::int32_t drawRows(BarcodeSurface& surface, const BarcodeParams& params,
                      const ModuleMatrix& upright) {
    const std::int32_t height = params.barHeight;
    const std::int32_t width =
        toInt32(std::int64_t{height} * upright.width / upright.height * params.heightRatio / 100);
    if (!params.paints) return width;
    if (width <= 0 || height <= 0) return 0;
    const bool lying = params.angle % 2 == 0;
    const BarcodeRect place{params.x, params.y,
                            toInt32(std::int64_t{params.x} + (lying ? width : height)),
                            toInt32(std::int64_t{params.y} + (lying ? height : width))};
    // Renderers smooth a picture, but not black that stands on what was painted before.
    if (params.printed) surface.modules(ModuleMatrix(1, 1), place, true);
    surface.modules(turned(upright, params.angle), place, !params.printed);
    return 0;
}

}  // namespace ox
