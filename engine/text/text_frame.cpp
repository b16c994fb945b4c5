/*
 * Places the lines of a text in its frame and tells which ones fall outside. The constructor
 * derives two sets of sizes: measuring units decide line breaks and full columns, so these are
 * alike on every output, while thousandths of a pixel give the positions. Each request for a line
 * advances the column and line counters. The checks on a place read those counters, so they fit
 * only the line asked for last.
 */
#include "engine/text/text_frame.h"

#include <algorithm>

#include "engine/output/draw_state.h"
#include "engine/output/view.h"

namespace ox {
namespace {

constexpr std::int64_t kTwipsPerPoint = 20;
constexpr std::int64_t kTwipsPerTenthPoint = 2;
constexpr std::int32_t kPitchZero = 128;  // pitches are stored with this added

// Cut to thousandths of an inch.
std::int64_t measureFromTwips(std::int64_t twips) {
    // The early division makes the cut: 10 twips are 6.94 thousandths of an inch, kept as 6, and 6
    // * 23040 is 138240. Multiplying first would move line breaks.
    return twips * 100000 / 144000 * 23040;
}

std::int64_t scaledWidth(std::int64_t value, const TextRecord& record) {
    return record.widthRatio == 100 ? value : value * record.widthRatio / 100;
}

// Tenths of a point from the start of a line to that of the next one. In vertical text the two
// pitches change places, and a line is two half advances wide.
std::int64_t halfAdvance(const TextRecord& record) {
    // The ratio applies to the font size but not to the pitch: size 105, ratio 100 and a stored
    // pitch of 130 give 52 + 20 = 72.
    const auto pitch = isVerticalDirection(record.direction) ? record.linePitch : record.charPitch;
    return scaledWidth(record.fontSize / 2, record) + (pitch - kPitchZero) * 10;
}
std::int64_t lineAdvance(const TextRecord& record) {
    const auto pitch = isVerticalDirection(record.direction) ? record.charPitch : record.linePitch;
    return record.fontSize + (pitch - kPitchZero) * 10;
}

}  // namespace

PixelScale::PixelScale(const View& view)
    : dpi_(view.targetDpi), zoom_(view.zoom), unitsPerPixel_(view.unitsPerPixel()) {}

std::int32_t PixelScale::fromHundredthMm(std::int32_t value) const {
    return hundredthMmToPixels(value, dpi_) * zoom_ / 100;
}

// The record is kept by reference and must outlive the frame. lineFeed 0 and 1 stack lines
// forwards and backwards, and from 2 on the text is a single line. Column counts outside 2..5 mean
// one column.
TextFrame::TextFrame(const View& view, const TextRecord& record, bool firstGeneration)
    : record_(record),
      scale_(view),
      vertical_(isVerticalDirection(record.direction)),
      firstGeneration_(firstGeneration),
      singleLine_(record.lineFeed >= 2),
      reverse_(record.lineFeed != 0),
      columns_(record.columns >= 2 && record.columns <= 5 ? record.columns : 1) {
    columnWidth_ = measureFromTwips(record.width);
    columnHeight_ = measureFromTwips(record.height);
    if (columns_ > 1) {
        columnGap_ = measureFromTwips(record.columnPitch * kTwipsPerPoint);
        std::int64_t& across = vertical_ ? columnHeight_ : columnWidth_;
        // The gaps come off first: an extent of 230 with 2 columns and a gap of 10 leaves 110 for
        // each and a step of 120. Vertical text splits its height instead.
        across = (across - columnGap_ * (columns_ - 1)) / columns_;
        columnStep_ = scale_.fromMeasure(across + columnGap_);
    }
    pitch_ = measureFromTwips((record.charPitch - kPitchZero) * kTwipsPerPoint);
    indent_ = measureFromTwips(record.indent * kTwipsPerPoint);

    const PageTransform page = pageTransform(view);
    left_ =
        (std::int64_t{page.x(record.sx)} + scale_.fromHundredthMm(record.fieldOffsetX * 10)) * 1000;
    top_ =
        (std::int64_t{page.y(record.sy)} + scale_.fromHundredthMm(record.fieldOffsetY * 10)) * 1000;
    // Cut to whole pixels before the factor 1000: 1441 twips at 96 dpi and zoom 100 give 96000.
    width_ = std::int64_t{record.width} * view.zoom / 100 * view.targetDpi / 1440 * 1000;
    height_ = std::int64_t{record.height} * view.zoom / 100 * view.targetDpi / 1440 * 1000;
    size_ = scale_.fromTwips(record.fontSize * kTwipsPerTenthPoint);
    halfSize_ = scaledWidth(size_ / 2, record);
    halfAdvance_ = scale_.fromTwips(halfAdvance(record) * kTwipsPerTenthPoint);
    lineAdvance_ = scale_.fromTwips(lineAdvance(record) * kTwipsPerTenthPoint);

    startX_ = left_;
    startY_ = top_;
    // Vertical lines start one character width inside the right edge, unless lineFeed 1 stacks
    // them from the left. Horizontal ones then start at the bottom, and the last column is filled
    // first.
    if (vertical_ && record.lineFeed != 1) startX_ += width_ - 2 * halfSize_;
    if (!vertical_ && record.lineFeed == 1) startY_ += height_ - size_;
    if (record.lineFeed == 1) column_ = columns_ - 1;
}

BreakRules TextFrame::breakRules() const {
    BreakRules rules;
    rules.extent = vertical_ ? columnHeight_ : columnWidth_;
    rules.pitch = pitch_;
    rules.indent = indent_;
    rules.wordWrap = record_.wordWrap == 1;
    rules.kinsoku = record_.kinsoku == 1;
    // A single line may run over by half a character before it is cut.
    if (singleLine_) {
        const std::int64_t half = measureFromTwips(record_.fontSize * kTwipsPerTenthPoint) / 2;
        rules.extent += vertical_ ? half : scaledWidth(half, record_);
    }
    return rules;
}

bool TextFrame::isColumnFull() const {
    // An empty column is never full, so a column too small for one line still gets one.
    if (columns_ == 1 || linesInColumn_ == 0) return false;
    if (!vertical_) {
        // The next line needs room for its characters, not for the pitch after them: with an
        // advance of 125, a size of 105 and a height of 480, a fourth line fits, as 375 + 105 is
        // not greater.
        return measureFromTwips(lineAdvance(record_) * kTwipsPerTenthPoint) * linesInColumn_ +
                   measureFromTwips(record_.fontSize * kTwipsPerTenthPoint) >
               columnHeight_;
    }
    const std::int64_t half = record_.fontSize / 2;
    const std::int64_t room = firstGeneration_ ? half : scaledWidth(half, record_);
    // Vertical text wants room for one and a half characters beside the lines already there.
    return 2 * measureFromTwips(halfAdvance(record_) * kTwipsPerTenthPoint) * linesInColumn_ +
               3 * measureFromTwips(room * kTwipsPerTenthPoint) >
           columnWidth_;
}

LinePlace TextFrame::nextLine(const TextLine& line) {
    if (isColumnFull()) {
        linesInColumn_ = 0;
        column_ += reverse_ ? -1 : 1;
    }
    const std::int64_t lines = reverse_ ? -linesInColumn_ : linesInColumn_;
    ++linesInColumn_;

    LinePlace place;
    if (vertical_) {
        place = {startX_ - 2 * halfAdvance_ * lines, startY_ + column_ * columnStep_,
                 columnHeight_};
    } else {
        place = {startX_ + column_ * columnStep_, startY_ + lineAdvance_ * lines, columnWidth_};
    }

    // A positive indent shortens the first line of a paragraph, a negative one the other lines.
    // Directions 2 and 3 get the shorter extent but no shift.
    if (line.startsParagraph == (indent_ >= 0)) {
        place.extent -= std::abs(indent_);
        const std::int64_t shift =
            scale_.fromTwips(std::abs(std::int32_t{record_.indent}) * kTwipsPerPoint);
        if (record_.direction == 0) place.x += shift;
        if (record_.direction == 1) place.y += shift;
    }

    // The start was set for the near edge; 3 moves the line to the middle and 4 to the far edge. A
    // height of 100 and an advance of 20 make that 40 or 80.
    if (record_.lineFeed == 3) {
        if (vertical_)
            place.x -= (width_ - 2 * halfAdvance_) / 2;
        else
            place.y += (height_ - lineAdvance_) / 2;
    } else if (record_.lineFeed == 4) {
        if (vertical_)
            place.x -= width_ - 2 * halfAdvance_;
        else
            place.y += height_ - lineAdvance_;
    }
    return place;
}

bool TextFrame::isOutside(const LinePlace& place) const {
    return !firstGeneration_ && beginsOutside(place);
}

bool TextFrame::beginsOutside(const LinePlace& place) const {
    if (singleLine_) return false;
    if (column_ < 0 || column_ >= columns_) return true;
    if (!vertical_) {
        return reverse_ ? place.y + size_ / 2 < top_ || place.x < left_
                        : place.y > top_ + height_ - size_ / 2 || place.x > left_ + width_;
    }
    // The margins differ by direction: at a size of 20 pixels, a forward line may start up to 5
    // pixels left of the frame, while a reversed one must start at least 8 before its right edge.
    const std::int64_t half = size_ / 2;
    return reverse_ ? place.x > left_ + width_ - half * 80 / 100 || place.y + size_ < top_
                    : place.x + half / 2 < left_ || place.y > top_ + height_;
}

bool TextFrame::holds(const LinePlace& place) const {
    if (beginsOutside(place)) return false;
    // In tenths of a point: the answer is the same on every output.
    const std::int64_t size =
        vertical_ ? 2 * scaledWidth(record_.fontSize / 2, record_) : std::int64_t{record_.fontSize};
    const std::int64_t advance = vertical_ ? 2 * halfAdvance(record_) : lineAdvance(record_);
    const std::int64_t room = (vertical_ ? record_.width : record_.height) / kTwipsPerTenthPoint;
    // The line placed last is already counted: 3 lines with an advance of 125 and a size of 105
    // need 250 + 105 = 355, and an eighth of the size, 13 here, may be missing.
    return advance * (linesInColumn_ - 1) + size <= room + record_.fontSize / 8;
}

platform::RECT TextFrame::clipBox(std::int32_t cellHeight) const {
    // Two signs that may not begin a line can hang out of it.
    std::int64_t left = left_, right = left_ + width_, top = top_, bottom = top_ + height_;
    if (vertical_) {
        // In vertical text lineAdvance_ is the step from character to character, so this leaves
        // room for two at either end, as the 4 half advances do for horizontal text.
        top -= 2 * lineAdvance_;
        bottom += 2 * lineAdvance_;
        if (record_.lineFeed == 1)
            left -= halfAdvance_;
        else
            right += halfAdvance_;
        if (record_.lineFeed == 4) left -= halfAdvance_ / 2;
        left -= 1000;  // letters as wide as the frame may begin a pixel before it
    } else {
        left -= 4 * halfAdvance_;
        right += 4 * halfAdvance_;
        if (record_.lineFeed == 1)
            bottom += lineAdvance_;
        else
            top -= lineAdvance_;
        if (record_.lineFeed == 4) bottom += lineAdvance_ / 2;
    }
    // The underline of the last line runs beside its cells, as far as is set. It may be thick, or
    // double.
    if (record_.underline) {
        constexpr std::int32_t kDouble = 6;
        // In hundredths of a millimetre: lineSpacing 50 gives 25, or 125 for a double line. A
        // negative reach counts as 0 below, which leaves 2 pixels.
        const std::int32_t reach =
            (record_.lineSpacing - 50) * 10 + (record_.underline == kDouble ? 125 : 25);
        const std::int64_t room = 1000 * (2 + std::max(scale_.fromHundredthMm(reach), 0));
        const std::int64_t cell = scale_.fromMeasure(std::int64_t{cellHeight} * 1000);
        if (vertical_)
            left -= room;
        else
            bottom += room + std::max<std::int64_t>(cell - size_, 0);
    }
    return {static_cast<std::int32_t>(left / 1000), static_cast<std::int32_t>(top / 1000),
            static_cast<std::int32_t>(right / 1000), static_cast<std::int32_t>(bottom / 1000)};
}

}  // namespace ox
