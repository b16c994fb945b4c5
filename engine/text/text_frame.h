// The frame of a text: its size for line breaking, and where each line starts on the target as
// lines fill its columns.
//
// Two units: measuring units are thousandths of 1/23040 inch and the same on every output;
// positions are thousandths of a target pixel.
#pragma once

#include <cstdint>

#include "engine/form/records.h"
#include "engine/form/units.h"
#include "engine/text/line_break.h"
#include "platform/types.h"

namespace ox {

struct View;

// Directions 1 and 3 run down the page, 2 and 3 draw their characters in reverse order.
constexpr bool isVerticalDirection(std::int16_t direction) {
    return direction == 1 || direction == 3;
}

class PixelScale {
  public:
    explicit PixelScale(const View&);

    std::int64_t fromMeasure(std::int64_t value) const {
        return value / 100 * dpi_ / 23040 * zoom_;
    }
    // Without the loss of the steps between, for positions that add up along a line.
    std::int64_t fromMeasureExact(std::int64_t value) const {
        return static_cast<std::int64_t>(value / 100.0 * dpi_ / 23040.0 * zoom_);
    }
    std::int64_t fromTwips(std::int64_t value) const {
        return unitsPerPixel_ > 0 ? value * 100000 / unitsPerPixel_ * zoom_ / 100 : 0;
    }
    std::int32_t fromHundredthMm(std::int32_t value) const;  // whole pixels

  private:
    std::int32_t dpi_;
    std::int32_t zoom_;
    std::int32_t unitsPerPixel_;
};

struct LinePlace {
    std::int64_t x = 0;  // where the line starts, in thousandths of a pixel
    std::int64_t y = 0;
    std::int64_t extent = 0;  // along the line, in measuring units
};

class TextFrame {
  public:
    // firstGeneration: TEXT and DATA objects, which fill vertical columns by the plain font size
    // and draw every line, wherever it lies.
    TextFrame(const View&, const TextRecord&, bool firstGeneration);

    // Extent, pitch and indent of the rules; the caller fills the rest.
    BreakRules breakRules() const;
    // The place of the next line. Must be asked once for each line, in their order.
    LinePlace nextLine(const TextLine& line);
    // By more than half a character; a single line never.
    bool beginsOutside(const LinePlace& place) const;
    // Whether it is left out for that.
    bool isOutside(const LinePlace& place) const;
    // Whether the digits of the last line, which do not fill their cells, lie inside.
    bool holds(const LinePlace& place) const;
    // What text may cover when it is clipped to its frame, in pixels. cellHeight: of the font,
    // which may be more than its size, in 1/23040 inch.
    platform::RECT clipBox(std::int32_t cellHeight) const;

  private:
    bool isColumnFull() const;

    const TextRecord& record_;
    PixelScale scale_;
    bool vertical_;
    bool firstGeneration_;
    bool singleLine_;
    bool reverse_;  // lines run up, or to the right
    std::int32_t columns_;

    // Measuring units
    std::int64_t columnWidth_;
    std::int64_t columnHeight_;
    std::int64_t columnGap_ = 0;
    std::int64_t pitch_;
    std::int64_t indent_;

    // Thousandths of a pixel
    std::int64_t left_;
    std::int64_t top_;
    std::int64_t width_;
    std::int64_t height_;
    std::int64_t size_;
    std::int64_t halfSize_;  // with the width percentage
    std::int64_t halfAdvance_;
    std::int64_t lineAdvance_;
    std::int64_t startX_;  // of the first line in a column
    std::int64_t startY_;
    std::int64_t columnStep_ = 0;

    std::int32_t column_ = 0;
    std::int32_t linesInColumn_ = 0;
};

}  // namespace ox
