// Where the bytes of a form come from: a file (form_file_source.h),
// or memory, where report documents carry one.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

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

// All of a source in memory: what is read later belongs to what was read before, also when the file
// is replaced or written anew. Null when it cannot be read.
class FormCopy final : public FormSource {
  public:
    static std::unique_ptr<FormCopy> of(FormSource& source);
    std::int64_t size() const override { return static_cast<std::int64_t>(bytes_.size()); }

  private:
    bool readWithin(std::int64_t position, void* data, std::size_t length) override;
    std::vector<std::byte> bytes_;
};

}  // namespace ox
