// Deflate for pictures of the size of a sheet. Gradients and shadows are a hundred megabytes that
// nearly repeat the row above: to look there takes a twentieth of the time that zlib needs to find
// it out, and zlib gets only what is not like that.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "platform/pdf/deflate_blocks.h"

namespace platform::inline oxlayer {

class RowDeflater {
  public:
    // The stream, which is added to `out`, has neither head nor check value.
    RowDeflater(std::size_t rowBytes, std::size_t pixelBytes, std::vector<std::uint8_t>& out);

    // To be filled before the next call. kSpare more bytes may be written, which do not count.
    std::uint8_t* nextRow();
    static constexpr std::size_t kSpare = 16;
    // Gives the Adler-32 of all rows.
    std::uint32_t finish();

  private:
    void packRows();
    bool findRepeats();
    DeflateCode longestAt(const std::uint8_t* at, std::size_t most);

    const std::size_t rowBytes_;
    const std::size_t pixelBytes_;
    DeflateBlocks blocks_;
    const std::unique_ptr<std::uint8_t[]> bytes_;
    std::size_t start_ = 0;   // their place in the stream
    std::size_t packed_ = 0;  // the first of them, which later ones may repeat
    std::size_t size_ = 0;
    std::vector<DeflateCode> codes_;
    std::size_t distance_;  // of the last repeat out of a row above
    static constexpr int kPlaceBits = 12;
    std::array<std::uint16_t, 1 << kPlaceBits> places_{};  // of earlier searches, by their bytes
    std::uint32_t check_ = 1;
};

}  // namespace platform::inline oxlayer
