// A file that grows at its end and can be read again there, also where it is a pipe or a device.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/files.h"

namespace platform::inline oxlayer {

class ReadableOutput {
  public:
    explicit ReadableOutput(File& file);  // an empty one

    bool write(std::string_view bytes);
    std::uint64_t size() const { return size_; }
    // Less than asked for at the end and on failure.
    std::string read(std::uint64_t position, std::size_t size) const;

  private:
    File& file_;
    File copy_;  // of a pipe or something else that cannot be read
    std::uint64_t size_ = 0;
};

}  // namespace platform::inline oxlayer
