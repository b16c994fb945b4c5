// Pictures in another size, row by row.
#pragma once

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

class Resampler {
  public:
    // Makes the pixels `seen` of a picture of `width` by `height` out of the image's part.
    Resampler(const Image& image, int stretchMode, int width, int height, const RECT& seen);

    // Row y of the new picture from seen.left on; valid until the next call.
    const std::uint32_t* row(int y);

  private:
    // Source pixels from `start` on that make up one pixel, each with its share.
    struct Taps {
        int start;
        int count;
        std::size_t weights;  // index of the first
    };
    struct Axis {
        std::vector<Taps> taps;
        std::vector<float> weights;
    };
    static Axis plan(int from, int to, bool mirrored, int first, int end, int stretchMode);

    void pick(const Taps& rows);
    void combine(const Taps& rows);
    void average(const Taps& rows);
    void findMixed(int upperRow);
    void enlarge(const Taps& rows);

    const PixelView source_;
    const RECT part_;
    const int stretchMode_;
    const int top_;
    Axis columns_;
    Axis rows_;
    int left_ = 0;  // source columns in use, from the part's first
    int right_ = 0;
    int made_ = -1;  // start and count of the rows that row_ was made of
    int madeCount_ = 0;
    std::size_t madeWeights_ = 0;
    std::vector<std::uint32_t> row_;
    std::vector<std::uint32_t> gathered_;  // the row's source pixels, combined downwards
    std::vector<float> sums_;              // or their mean, four channels each

    // A picture that is smoothly enlarged, as effects are for printers, has several rows between
    // two of the source. Most of their pixels lie between four of one colour and are set once; the
    // others are listed.
    struct Mixed {
        std::uint32_t x;
        std::uint32_t left;  // of its two columns in sums_
        float weights[2];
    };
    const bool enlarges_;
    std::vector<std::uint32_t> cellEnds_;  // of the pixels behind each source column
    std::vector<Mixed> mixed_;
    std::size_t mixedCount_ = 0;
    std::vector<float> upper_;  // channels of the source pixels that those are mixed of
    std::vector<float> lower_;
    std::size_t channelCount_ = 0;
};

}  // namespace platform::inline oxlayer
