// Deflate for the streams of one document: its state and room are made once and used again.
#pragma once

#include <memory>
#include <string_view>

struct libdeflate_compressor;

namespace platform::inline oxlayer {

class Deflater {
  public:
    Deflater() = default;
    ~Deflater();
    Deflater(const Deflater&) = delete;
    Deflater& operator=(const Deflater&) = delete;

    // Valid until the next call.
    std::string_view compress(std::string_view data);

  private:
    libdeflate_compressor* compressor_ = nullptr;
    std::unique_ptr<char[]> room_;
    std::size_t size_ = 0;
};

}  // namespace platform::inline oxlayer
