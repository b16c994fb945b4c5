// The pictures of a PDF document, each stored once for its name, content and raster operation.
// Photographs in JPEG files go in as they came (takeJpeg), all else is deflated without loss.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/pdf/dib.h"
#include "platform/pdf/pdf_objects.h"

namespace ox {

class PdfImages {
  public:
    explicit PdfImages(platform::PdfObjects& documentObjects) : objects_(documentObjects) {}

    // The picture's object number; 0 when the bitmap's format is not supported.
    int store(std::string_view name, const Dib& dib, std::uint32_t rasterOperation);

  private:
    std::shared_ptr<const PdfPicture> make(const Dib& dib, std::string content);
    int writeMask(const Dib& dib, const PdfPicture& picture);
    int writeJpeg(const Dib& dib);
    int write(const Dib& dib, const std::shared_ptr<const PdfPicture>& picture,
              std::uint32_t rasterOperation);

    platform::PdfObjects& objects_;
    std::unordered_map<std::string, int> numbers_;
};

// With the end marker.
std::string ascii85(std::string_view bytes);

}  // namespace ox
