/*
 * Scales a part of a picture to a given size, one destination row at a time. The constructor plans
 * which source pixels each seen column and row is made of, with weights for HALFTONE, and row()
 * applies the plan. COLORONCOLOR takes the nearest pixel, HALFTONE averages, and the other modes
 * join pixels bit by bit; unmirrored HALFTONE pictures that grow both ways use findMixed() and
 * enlarge() instead of average(). The row is returned in a buffer that later calls overwrite, and
 * only rows within `seen` may be asked for.
 */
#include "platform/draw/resample.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "platform/rect.h"

namespace platform::inline oxlayer {
namespace {

using Float4 = float __attribute__((vector_size(16)));
using Int4 = std::int32_t __attribute__((vector_size(16)));

}  // namespace

// Maps the places [first, end), out of `to` in all, onto `from` source pixels. Each place gets one
// run of neighbouring source pixels; only under HALFTONE does the run have weights, which add up
// to 1 but for rounding.
Resampler::Axis Resampler::plan(int from, int to, bool mirrored, int first, int end,
                                int stretchMode) {
    const bool shrinks = from > to;
    Axis axis;
    axis.taps.reserve(end - first);
    std::vector<float>& shares = axis.weights;
    if (stretchMode == HALFTONE) shares.reserve(std::size_t{2} * (end - first));
    for (int place = first; place < end; ++place) {
        const std::int64_t i = mirrored ? to - 1 - place : place;
        // The source pixel under the centre of the place, (i + 0.5) * from / to, in whole numbers.
        // With from = 10 and to = 4, place 1 has its centre at 3.75 and takes pixel 3.
        const auto nearest = static_cast<int>((2 * i + 1) * from / (2 * std::int64_t{to}));
        if (stretchMode == COLORONCOLOR || (stretchMode != HALFTONE && !shrinks)) {
            axis.taps.push_back({nearest, 1, 0});
            continue;
        }
        if (stretchMode != HALFTONE) {
            // The runs follow each other without gap or overlap, so no source pixel is lost: 10
            // pixels onto 4 places gives 0-2, 2-5, 5-7 and 7-10, ends excluded.
            const auto start = static_cast<int>(i * from / to);
            const auto stop = static_cast<int>((i + 1) * from / to);
            axis.taps.push_back({start, stop - start, 0});
            continue;
        }
        const std::size_t before = shares.size();
        int start;
        if (from == to) {
            start = nearest;
            shares.push_back(1);
        } else if (shrinks) {
            // Each source pixel weighs as much as the place covers of it. From 5 to 2, place 0
            // covers 0 to 2.5 and gets the weights 0.4, 0.4 and 0.2.
            const double low = static_cast<double>(i) * from / to;
            const double high = static_cast<double>(i + 1) * from / to;
            start = static_cast<int>(low);
            // The small allowance keeps a rounding error in `high` from adding a source pixel of
            // almost no weight.
            const int stop = std::min(from, static_cast<int>(std::ceil(high - 1e-9)));
            for (int s = start; s < stop; ++s)
                shares.push_back(static_cast<float>(
                    (std::min<double>(high, s + 1) - std::max<double>(low, s)) / (high - low)));
        } else {
            // Mixes the two source pixels whose centres lie on either side. From 2 to 4, place 1
            // has its centre at 0.25 and gets the weights 0.75 and 0.25; the clamp makes places
            // beyond the outer centres take the edge pixel alone.
            const double centre =
                std::clamp((static_cast<double>(i) + 0.5) * from / to - 0.5, 0.0, from - 1.0);
            // Held back from the last pixel so that there are two taps whenever the source has two
            // pixels, even if one weighs nothing. findMixed() and enlarge() count on this.
            start = std::min(static_cast<int>(centre), std::max(from - 2, 0));
            const auto after = static_cast<float>(centre - start);
            shares.push_back(1 - after);
            if (from > 1) shares.push_back(after);
        }
        axis.taps.push_back({start, static_cast<int>(shares.size() - before), before});
    }
    return axis;
}

Resampler::Resampler(const Image& image, int stretchMode, int width, int height, const RECT& seen)
    : source_(image.source),
      part_(image.part),
      stretchMode_(stretchMode),
      top_(seen.top),
      columns_(plan(widthOf(part_), width, image.mirrorX, seen.left, seen.right, stretchMode)),
      rows_(plan(heightOf(part_), height, image.mirrorY, seen.top, seen.bottom, stretchMode)),
      row_(widthOf(seen)),
      enlarges_(stretchMode == HALFTONE && !image.mirrorX && widthOf(part_) > 1 &&
                heightOf(part_) > 1 && width > widthOf(part_) && height > heightOf(part_)) {
    // Finds the source columns [left_, right_) that the seen columns need. The taps are then
    // counted from left_, so the buffers hold these columns and no others.
    left_ = widthOf(part_);
    for (const Taps& taps : columns_.taps) {
        left_ = std::min(left_, taps.start);
        right_ = std::max(right_, taps.start + taps.count);
    }
    for (Taps& taps : columns_.taps) taps.start -= left_;
    const std::size_t used = right_ - left_;
    if (stretchMode == HALFTONE)
        sums_.resize(used * 4);
    else
        gathered_.resize(used);
    if (!enlarges_) return;
    // A cell lies between two neighbouring source columns, and its entry is one past the last
    // destination column mixed from them. As the picture grows, the starts rise by at most one, so
    // no cell is left out. From 3 to 6 columns, all seen, the starts are 0, 0, 0, 1, 1, 1 and the
    // ends 3 and 6.
    cellEnds_.resize(used - 1);
    for (std::uint32_t x = 0; x < row_.size(); ++x) cellEnds_[columns_.taps[x].start] = x + 1;
    mixed_.resize(row_.size());
    gathered_.resize(2 * used);
    upper_.resize(used * 4);
    lower_.resize(used * 4);
}

const std::uint32_t* Resampler::row(int y) {
    const Taps& taps = rows_.taps[y - top_];
    // Without HALFTONE, an enlarged picture makes its row once for all destination rows with the
    // same source rows. Under HALFTONE each destination row has its own place among the weights,
    // so only a repeated request matches.
    const bool same = taps.start == made_ && taps.count == madeCount_ &&
                      (stretchMode_ != HALFTONE || taps.weights == madeWeights_);
    if (same) return row_.data();
    // Must come before made_ changes. As long as the upper source row stays the same, the plain
    // pixels in row_ and the list of mixed ones remain valid, and only the weights differ.
    if (enlarges_ && taps.start != made_) findMixed(taps.start);
    made_ = taps.start;
    madeCount_ = taps.count;
    madeWeights_ = taps.weights;
    if (enlarges_)
        enlarge(taps);
    else if (stretchMode_ == HALFTONE)
        average(taps);
    else if (stretchMode_ == COLORONCOLOR)
        pick(taps);
    else
        combine(taps);
    return row_.data();
}

void Resampler::pick(const Taps& rows) {
    const std::uint32_t* from = source_.row(part_.top + rows.start) + part_.left + left_;
    for (std::size_t i = 0; i < row_.size(); ++i) row_[i] = from[columns_.taps[i].start];
}

// Joins down the rows first, into gathered_, then across the columns of each destination pixel.
// BLACKONWHITE joins with AND, so black wins; otherwise OR lets white win. A direction that does
// not shrink has runs of one pixel and is copied.
void Resampler::combine(const Taps& rows) {
    const int used = right_ - left_;
    const std::uint32_t* from = source_.row(part_.top + rows.start) + part_.left + left_;
    std::copy_n(from, used, gathered_.data());
    const bool darkest = stretchMode_ == BLACKONWHITE;
    for (int r = 1; r < rows.count; ++r) {
        from += source_.stride;
        if (darkest)
            for (int i = 0; i < used; ++i) gathered_[i] &= from[i];
        else
            for (int i = 0; i < used; ++i) gathered_[i] |= from[i];
    }
    for (std::size_t i = 0; i < row_.size(); ++i) {
        const Taps& taps = columns_.taps[i];
        std::uint32_t pixel = gathered_[taps.start];
        for (int s = taps.start + 1; s < taps.start + taps.count; ++s)
            pixel = darkest ? pixel & gathered_[s] : pixel | gathered_[s];
        row_[i] = pixel;
    }
}

void Resampler::average(const Taps& rows) {
    const int channels = 4 * (right_ - left_);
    for (int r = 0; r < rows.count; ++r) {
        const auto* from = reinterpret_cast<const std::uint8_t*>(
            source_.row(part_.top + rows.start + r) + part_.left + left_);
        const float weight = rows_.weights[rows.weights + r];
        float* sum = sums_.data();
        // The first row assigns instead of adding, which clears what the previous call left in
        // sums_.
        if (r == 0)
            for (int i = 0; i < channels; ++i) sum[i] = static_cast<float>(from[i]) * weight;
        else
            for (int i = 0; i < channels; ++i) sum[i] += static_cast<float>(from[i]) * weight;
    }
    for (std::size_t i = 0; i < row_.size(); ++i) {
        const Taps& taps = columns_.taps[i];
        const float* from = sums_.data() + std::size_t{4} * taps.start;
        const float* weight = columns_.weights.data() + taps.weights;
        // Starting from a half makes the conversion below, which cuts off the fraction, round to
        // the nearest value.
        Float4 sum{0.5F, 0.5F, 0.5F, 0.5F};
        for (int s = 0; s < taps.count; ++s, from += 4) {
            Float4 pixel;
            std::memcpy(&pixel, from, sizeof pixel);
            sum += pixel * weight[s];
        }
        const Int4 colour = __builtin_convertvector(sum, Int4);
        row_[i] = static_cast<std::uint32_t>(colour[0] | colour[1] << 8 | colour[2] << 16);
    }
}

// Sorts the destination columns for a pair of source rows. Where both rows have one colour
// throughout, any mixture is that colour, so it is written to row_ at once; the other columns go
// to mixed_ for enlarge(), with their source columns packed together in upper_ and lower_.
void Resampler::findMixed(int upperRow) {
    const std::uint32_t* const upper = source_.row(part_.top + upperRow) + part_.left + left_;
    const std::uint32_t* const lower = upper + source_.stride;
    const std::size_t cells = cellEnds_.size();
    std::uint32_t* const above = gathered_.data();
    std::uint32_t* const below = above + cells + 1;
    const auto isPlain = [&](std::size_t i, std::uint32_t colour) {
        return (((upper[i] ^ colour) | (lower[i] ^ colour)) & 0xFFFFFF) == 0;
    };
    std::uint32_t x = 0, count = 0;
    Mixed* mixed = mixed_.data();
    for (std::size_t cell = 0; cell < cells;) {
        const std::uint32_t colour = upper[cell] & 0xFFFFFF;
        std::size_t end = cell;
        while (end <= cells && isPlain(end, colour)) ++end;
        // Now `end` is the first column that differs, and the cells before end - 1 lie between
        // equal columns. If columns 3 to 5 are plain and 6 is not, cells 3 and 4 are filled and
        // the search goes on at cell 5.
        if (end > cell + 1) {
            cell = end - 1;
            std::fill(&row_[x], row_.data() + cellEnds_[cell - 1], colour);
            x = cellEnds_[cell - 1];
            continue;
        }
        // The cell before has brought the left column, unless it was plain.
        if (mixed == mixed_.data() || mixed[-1].x + 1 != x) {
            above[count] = upper[cell];
            below[count++] = lower[cell];
        }
        above[count] = upper[cell + 1];
        below[count++] = lower[cell + 1];
        // The two source columns of this cell were packed last, at count - 2 and count - 1, side
        // by side as enlarge() reads them. Each destination column has two weights, so those of x
        // start at 2 * x.
        for (; x < cellEnds_[cell]; ++x)
            *mixed++ = {x, count - 2, {columns_.weights[2 * x], columns_.weights[2 * x + 1]}};
        ++cell;
    }
    mixedCount_ = static_cast<std::size_t>(mixed - mixed_.data());
    channelCount_ = std::size_t{4} * count;
    std::copy_n(reinterpret_cast<const std::uint8_t*>(above), channelCount_, upper_.begin());
    std::copy_n(reinterpret_cast<const std::uint8_t*>(below), channelCount_, lower_.begin());
}

// As average(), to the last bit.
void Resampler::enlarge(const Taps& rows) {
    const float above = rows_.weights[rows.weights], below = rows_.weights[rows.weights + 1];
    float* const sums = sums_.data();
    std::transform(upper_.data(), upper_.data() + channelCount_, lower_.data(), sums,
                   [=](float upper, float lower) { return upper * above + lower * below; });
    constexpr std::size_t kPiece = 64;
    for (std::size_t first = 0; first < mixedCount_; first += kPiece) {
        const std::span<const Mixed> piece(&mixed_[first], std::min(kPiece, mixedCount_ - first));
        std::int32_t channels[4 * kPiece];
#pragma GCC unroll 4
        for (std::size_t i = 0; i < piece.size(); ++i) {
            const auto& [x, left, weights] = piece[i];
            Float4 pixels[2];
            std::memcpy(pixels, sums + std::size_t{4} * left, sizeof pixels);
            // Adds in the same order as average(), the half first, because floats added in another
            // order may round differently.
            const Int4 colour = __builtin_convertvector(
                0.5F + pixels[0] * weights[0] + pixels[1] * weights[1], Int4);
            std::memcpy(&channels[4 * i], &colour, sizeof colour);
        }
        std::uint32_t colours[kPiece];
        std::copy_n(channels, 4 * piece.size(), reinterpret_cast<std::uint8_t*>(colours));
#pragma GCC unroll 4
        // Touches only the mixed columns; the plain ones still hold what findMixed() wrote.
        for (std::size_t i = 0; i < piece.size(); ++i) row_[piece[i].x] = colours[i];
    }
}

}  // namespace platform::inline oxlayer
