// What the writer has made of a picture. Who keeps the picture for other pages and documents keeps
// this with it.
#pragma once

#include <atomic>
#include <memory>
#include <string>

namespace ox {

struct PdfPicture {
    std::string content;  // tells it from others: sizes and hashes of its parts
    bool grey = false;
    std::string samples;  // compressed but for the smallest; none of a JPEG
    bool deflated = false;
    std::string opaque;  // compressed; empty when the whole picture covers
};

// Threads may make the same at once; one of them stays.
using PdfPictureMemo = std::atomic<std::shared_ptr<const PdfPicture>>;

}  // namespace ox
