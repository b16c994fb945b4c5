// A ZIP archive written part after part.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files.h"

namespace platform::inline oxlayer {

class ZipWriter {
  public:
    explicit ZipWriter(File& file) : file_(file) {}

    // False when the file cannot be written or the archive gets larger than the format allows.
    bool add(std::string_view name, std::string_view content, bool compress = true);
    bool finish();

  private:
    bool write(std::string_view bytes);

    File& file_;
    std::string directory_;
    std::uint16_t parts_ = 0;
    std::uint64_t written_ = 0;
};

}  // namespace platform::inline oxlayer
