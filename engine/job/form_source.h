// Where the bytes of a form come from: a file, or a copy in memory as report documents carry it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "platform/files.h"

namespace ox {

class FormSource {
  public:
    virtual ~FormSource() = default;
    virtual std::int64_t size() const = 0;
    // All of the bytes, or false.
    bool read(std::int64_t position, void* data, std::size_t length);

  protected:
    virtual bool readWithin(std::int64_t position, void* data, std::size_t length) = 0;
};

class FormMemorySource final : public FormSource {
  public:
    explicit FormMemorySource(std::span<const std::byte> bytes) : bytes_(bytes) {}
    std::int64_t size() const override { return static_cast<std::int64_t>(bytes_.size()); }

  private:
    bool readWithin(std::int64_t position, void* data, std::size_t length) override;
    std::span<const std::byte> bytes_;
};

class FormFileSource final : public FormSource {
  public:
    explicit FormFileSource(std::string_view path,
                            platform::FileMode mode = platform::FileMode::Read)
        : file_(path, mode), size_(file_ ? file_.size() : 0) {}
    explicit operator bool() const { return static_cast<bool>(file_); }
    std::int64_t size() const override { return size_; }

  private:
    bool readWithin(std::int64_t position, void* data, std::size_t length) override;
    platform::File file_;
    std::int64_t size_;
};

}  // namespace ox
