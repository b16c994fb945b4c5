// How large a page is, on every kind of output.
#pragma once

#include <cstdint>

namespace ox {

struct OutputContext;

// In twips.
struct PaperSize {
    std::int32_t width = 0;
    std::int32_t height = 0;
};

// The form's paper; without a form the one given at creation, else A4 upright.
PaperSize paperSize(const OutputContext&);

// Whether a page or a picture of it may have so many pixels. The largest, a gibibyte, is A3 at 1000
// percent of a screen; a damaged form can ask for thousands of them.
constexpr bool isPossiblePage(std::int64_t width, std::int64_t height) {
    constexpr std::int64_t kMostPixels = std::int64_t{1} << 28;
    return width > 0 && height > 0 && width <= kMostPixels / height;
}

}  // namespace ox
