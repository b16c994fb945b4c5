// Pages as their readers show them, to compare outputs with each other. Set OX_TEST_PICTURES to a
// folder to keep what the tests draw and look at it.
#pragma once

#include <stdio.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <fstream>
#include <string>
#include <string_view>

#include "engine/picture/picture.h"
#include "platform/files.h"

namespace ox::test {

// Empty when nobody wants to look at them.
inline std::string keptPicturesFolder() {
    const char* folder = std::getenv("OX_TEST_PICTURES");
    return folder ? folder : "";
}

inline void keepPicture(const std::string& name, std::string_view document) {
    const std::string folder = keptPicturesFolder();
    if (!folder.empty()) std::ofstream(folder + "/" + name, std::ios::binary) << document;
}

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

    platform::COLORREF colour(std::int32_t x, std::int32_t y) const {
        return platform::RGB(at(x, y, 0), at(x, y, 1), at(x, y, 2));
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

inline RenderedPage renderPdf(std::string_view document, std::int32_t dpi = 144,
                              const std::string& options = "") {
    const std::string path = platform::createTemporaryFile("oxtest");
    std::ofstream(path, std::ios::binary) << document;
    RenderedPage page =
        readPixmap("pdftoppm -r " + std::to_string(dpi) + " -singlefile " + options + " " + path);
    platform::deleteFile(path);
    return page;
}

inline RenderedPage renderPng(std::string_view document) {
    Picture picture;
    RenderedPage page;
    if (decodePng({reinterpret_cast<const std::uint8_t*>(document.data()), document.size()},
                  picture) != DecodeResult::kOk)
        return page;
    page.width = picture.size().width;
    page.height = picture.size().height;
    page.pixels.reserve(std::size_t(page.width) * page.height * 3);
    for (std::int32_t y = 0; y < page.height; ++y)
        for (std::int32_t x = 0; x < page.width; ++x)
            for (const int channel : {2, 1, 0})
                page.pixels += static_cast<char>(picture.row(y)[x * 3 + channel]);
    return page;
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
