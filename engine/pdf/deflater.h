// Deflate for the streams of one document: its state and room are made once and used again.
#pragma once

#include <zlib.h>

#include <string>
#include <string_view>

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
    z_stream stream_{};
    bool ready_ = false;
    std::string room_;
};

}  // namespace ox
