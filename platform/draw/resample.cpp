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

Resampler::Axis Resampler::plan(int from, int to, bool mirrored, int first, int end,
                                int stretchMode) {
    const bool shrinks = from > to;
    Axis axis;
    axis.taps.reserve(end - first);
    std::vector<float> shares;
    for (int place = first; place < end; ++place) {
        const std::int64_t i = mirrored ? to - 1 - place : place;
        const auto nearest = static_cast<int>((2 * i + 1) * from / (2 * std::int64_t{to}));
        if (stretchMode == COLORONCOLOR || (stretchMode != HALFTONE && !shrinks)) {
            axis.taps.push_back({nearest, 1, 0});
            continue;
        }
        if (stretchMode != HALFTONE) {
            const auto start = static_cast<int>(i * from / to);
            const auto stop = static_cast<int>((i + 1) * from / to);
            axis.taps.push_back({start, stop - start, 0});
            continue;
        }
        shares.clear();
        int start;
        if (from == to) {
            start = nearest;
            shares = {1};
        } else if (shrinks) {
            const double low = static_cast<double>(i) * from / to;
            const double high = static_cast<double>(i + 1) * from / to;
            start = static_cast<int>(low);
            const int stop = std::min(from, static_cast<int>(std::ceil(high - 1e-9)));
            for (int s = start; s < stop; ++s)
                shares.push_back(static_cast<float>(
                    (std::min<double>(high, s + 1) - std::max<double>(low, s)) / (high - low)));
        } else {
            const double centre =
                std::clamp((static_cast<double>(i) + 0.5) * from / to - 0.5, 0.0, from - 1.0);
            start = std::min(static_cast<int>(centre), std::max(from - 2, 0));
            const auto after = static_cast<float>(centre - start);
            shares = {1 - after};
            if (from > 1) shares.push_back(after);
        }
        axis.taps.push_back({start, static_cast<int>(shares.size()), axis.weights.size()});
        axis.weights.insert(axis.weights.end(), shares.begin(), shares.end());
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
      row_(widthOf(seen)) {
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
}

const std::uint32_t* Resampler::row(int y) {
    const Taps& taps = rows_.taps[y - top_];
    const bool same = taps.start == made_ && taps.count == madeCount_ &&
                      (stretchMode_ != HALFTONE || taps.weights == madeWeights_);
    if (same) return row_.data();
    made_ = taps.start;
    madeCount_ = taps.count;
    madeWeights_ = taps.weights;
    if (stretchMode_ == HALFTONE)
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
        if (r == 0)
            for (int i = 0; i < channels; ++i) sum[i] = static_cast<float>(from[i]) * weight;
        else
            for (int i = 0; i < channels; ++i) sum[i] += static_cast<float>(from[i]) * weight;
    }
    for (std::size_t i = 0; i < row_.size(); ++i) {
        const Taps& taps = columns_.taps[i];
        const float* from = sums_.data() + std::size_t{4} * taps.start;
        const float* weight = columns_.weights.data() + taps.weights;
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

}  // namespace platform::inline oxlayer
