// A form file on disk, read piece by piece, or the work file of a designer document.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "engine/form/form_source.h"
#include "platform/files.h"

namespace ox {

class FormFileSource final : public FormSource {
  public:
    explicit FormFileSource(std::string_view path,
                            platform::FileMode mode = platform::FileMode::Read)
        : file_(path, mode) {
        if (mode == platform::FileMode::Read) file_.keepForReading();
        size_ = file_ ? file_.size() : 0;
    }
    explicit operator bool() const { return static_cast<bool>(file_); }
    std::int64_t size() const override { return size_; }
    // For a file opened to be changed; it grows at its end.
    bool write(std::int64_t position, std::span<const std::byte> bytes);

  private:
    bool readWithin(std::int64_t position, void* data, std::size_t length) override;
    platform::File file_;
    std::int64_t size_ = 0;
};

}  // namespace ox
