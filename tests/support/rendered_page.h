// Pages as their readers show them, to compare outputs with each other.
#pragma once

#include <stdio.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <string>

#include "platform/types.h"

namespace ox::test {

// Rows from the top; one byte a pixel in grey, else red, green and blue.
struct RenderedPage {
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::int32_t channels = 3;
    std::string pixels;

    std::uint8_t at(std::int32_t x, std::int32_t y, std::int32_t channel = 0) const {
        const std::size_t place = (std::size_t(width) * y + x) * channels + channel;
        return static_cast<std::uint8_t>(pixels[place]);
    }

    // Mean of a channel over a part of the page.
    double mean(const platform::RECT& part, std::int32_t channel) const {
        double sum = 0;
        for (std::int32_t y = part.top; y < part.bottom; ++y)
            for (std::int32_t x = part.left; x < part.right; ++x) sum += at(x, y, channel);
        return sum / ((part.right - part.left) * (part.bottom - part.top));
    }
};

// What a command writes as a binary PGM or PPM; empty when it fails.
inline RenderedPage readPixmap(const std::string& command) {
    RenderedPage page;
    FILE* reader = popen(command.c_str(), "r");
    char kind = 0;
    if (std::fscanf(reader, "P%c %d %d 255", &kind, &page.width, &page.height) == 3) {
        std::fgetc(reader);
        page.channels = kind == '5' ? 1 : 3;
        page.pixels.resize(std::size_t(page.width) * page.height * page.channels);
        page.pixels.resize(std::fread(page.pixels.data(), 1, page.pixels.size(), reader));
    }
    pclose(reader);
    return page;
}

inline RenderedPage renderPdf(const std::string& path, const std::string& options = "") {
    return readPixmap("pdftoppm -r 144 -singlefile " + options + " " + path);
}

// The largest difference of colour between squares of two pages, 0 to 255. Squares are large enough
// to even out smoothed edges, which differ between readers.
struct PageDifference {
    double most = 0;
    platform::RECT square{};
};
inline PageDifference differenceOf(const RenderedPage& a, const RenderedPage& b,
                                   const platform::RECT& part, std::int32_t side = 24) {
    PageDifference found;
    const std::int32_t right = std::min({part.right, a.width, b.width});
    const std::int32_t bottom = std::min({part.bottom, a.height, b.height});
    for (std::int32_t y = part.top; y + side <= bottom; y += side)
        for (std::int32_t x = part.left; x + side <= right; x += side)
            for (std::int32_t channel = 0; channel < 3; ++channel) {
                const platform::RECT square{x, y, x + side, y + side};
                const double difference =
                    std::abs(a.mean(square, channel) - b.mean(square, channel));
                if (difference > found.most) found = {difference, square};
            }
    return found;
}

}  // namespace ox::test
