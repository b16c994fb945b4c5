// The columns, rows and lines of a grid field, as its parameter text says.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/form/records.h"

namespace ox {

struct GridLayout {
    // Where text stands across the lines of a cell, and everything else that a column may have of
    // its own. A simple grid uses the first five members only.
    struct Column {
        std::string mask;        // shown in the first row while the form is designed
        std::int32_t width = 0;  // twips; the height of a vertical grid's column
        std::int32_t align = 0;
        std::int32_t offsetX = 0;
        std::int32_t offsetY = 0;

        std::int32_t fontNo = 0;
        std::int32_t fontSize = 0;
        std::int32_t widthRatio = 0;
        std::int32_t italic = 0;
        std::int32_t bold = 0;
        std::int32_t placement = 0;
        std::int32_t charPitch = 0;
        std::int32_t linePitch = 0;
        bool keyword = false;
        std::int32_t wrapReduction = 0;  // 0.1 mm that its lines end earlier
    };

    std::vector<Column> columns;
    std::int32_t rows = 0;
    std::int32_t frameLine = 0;  // line kinds, see gridLine
    std::int32_t rowLine = 0;
    std::int32_t columnLine = 0;
    platform::COLORREF lineColour = 0;  // on jobs without colours too
    bool onlyFilledRows = false;
    bool frame3d = false;
    bool vertical = false;  // rows run across from the right, texts are turned

    GridLayout(const GridRecord& grid, const std::string& parameters);

    // Where the first rows end, in twips: below them, in a vertical grid on their left. Each row
    // has an equal share of the grid's height, or width.
    std::int32_t endOfRows(std::int32_t count) const;

  private:
    std::int32_t start_;
    std::int32_t size_;
};

struct GridLine {
    std::int32_t style;  // of the pen
    std::int32_t width;  // as line widths are stored
};
GridLine gridLine(std::int32_t kind);

}  // namespace ox
