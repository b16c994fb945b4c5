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
    // What is written until release() comes in many small pieces, by a thread that others wait for.
    // They go out together, and a pipe gets nothing before: its reader may take his time.
    void hold() { isHeld_ = true; }
    bool release();
    std::uint64_t size() const { return size_; }
    // Less than asked for at the end and on failure.
    std::string read(std::uint64_t position, std::size_t size) const;

  private:
    bool send(std::string_view bytes);

    File& file_;
    const bool isPipe_;  // or something else that cannot be read
    File copy_;          // of such a one
    std::uint64_t size_ = 0;
    bool isHeld_ = false;
    std::string held_;
};

}  // namespace platform::inline oxlayer
