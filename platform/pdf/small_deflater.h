// Deflate with a small window. It begins at once, where a fast compressor takes longer to begin
// than a short stream takes, and the data may come in pieces.
#pragma once

#include <cstddef>
#include <memory>
#include <string_view>

struct z_stream_s;

namespace platform::inline oxlayer {

class SmallDeflater {
  public:
    // A new stream. The longer ones are compressed less well, in half the time.
    void begin(bool isLong);
    // Throws std::bad_alloc, and then none of it is taken.
    void add(std::string_view data) { run(data, false); }
    // The whole stream, valid until the next call.
    std::string_view finish(std::string_view data);

  private:
    struct End {
        void operator()(z_stream_s* stream) const;
    };

    void run(std::string_view data, bool last);

    std::unique_ptr<z_stream_s, End> stream_;
    std::unique_ptr<char[]> room_;
    std::size_t size_ = 0;
};

}  // namespace platform::inline oxlayer
