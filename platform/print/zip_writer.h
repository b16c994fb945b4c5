// A ZIP archive written part after part.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/print/readable_output.h"

namespace platform::inline oxlayer {

class ZipWriter {
  public:
    explicit ZipWriter(File& file) : file_(file) {}

    // False when the file cannot be written or the archive gets larger than the format allows.
    bool add(std::string_view name, std::string_view content, bool compress = true);
    std::size_t lastPart() const { return lastPart_; }
    // The content of an earlier part, named by what lastPart() was after it, as another one.
    bool addCopy(std::string_view name, std::size_t of);
    bool finish();

  private:
    bool write(std::string_view bytes);
    bool startPart(std::string_view name, std::string_view facts);

    ReadableOutput file_;
    std::string directory_;
    std::size_t lastPart_ = 0;  // its place in the directory
    std::uint16_t parts_ = 0;
};

}  // namespace platform::inline oxlayer
