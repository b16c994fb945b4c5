// Pictures as the JPEG data that documents and printers show by themselves.
#pragma once

#include <cstdint>
#include <span>

namespace platform::inline oxlayer {

// How a stored picture lies on the page: cameras store what they see and note how they were held.
struct PictureTurn {
    bool quarter = false;    // stored rows run down the page; width and height change places
    bool fromRight = false;  // stored columns count from the right end of a row
    bool fromBottom = false;

    struct Corner {
        int x, y;  // 0 or 1 from the left and from the top of the upright picture
    };
    // Where a corner of the stored picture lies, given by its column and row in the same way.
    constexpr Corner cornerOf(int column, int row) const {
        const int across = fromRight ? 1 - column : column;
        const int down = fromBottom ? 1 - row : row;
        return quarter ? Corner{down, across} : Corner{across, down};
    }
};

// The data in two parts, which follow each other: the second lies in the picture's file.
struct JpegData {
    std::span<const std::uint8_t> head;
    std::span<const std::uint8_t> scans;  // empty: the picture has pixels only
    std::int32_t width = 0;               // as stored
    std::int32_t height = 0;
    bool grey = false;
    PictureTurn turn;
};

}  // namespace platform::inline oxlayer
