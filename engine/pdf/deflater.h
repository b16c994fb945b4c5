// Deflate for the streams of one document: its state and room are made once and used again.
#pragma once

#include <memory>
#include <string_view>

struct libdeflate_compressor;
struct z_stream_s;

namespace ox {

class Deflater {
  public:
    Deflater() = default;
    ~Deflater();
    Deflater(const Deflater&) = delete;
    Deflater& operator=(const Deflater&) = delete;

    // Valid until the next call.
    std::string_view compress(std::string_view data);

  private:
    std::string_view compressSmall(std::string_view data);
    void makeRoom(std::size_t most);

    z_stream_s* small_ = nullptr;
    libdeflate_compressor* compressor_ = nullptr;
    bool hadPage_ = false;  // something of that length
    std::unique_ptr<char[]> room_;
    std::size_t size_ = 0;
};

}  // namespace ox
