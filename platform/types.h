// Numbers and small records that every part of the layer shares. Handles are positive int32 ids of
// one table (handles.h), 0 is none; they may cross an interface or travel as decimal text.
#pragma once

#include <cstddef>
#include <cstdint>

namespace platform::inline oxlayer {

using HANDLE = std::int32_t;
using HGDIOBJ = std::int32_t;
using HDC = std::int32_t;
using HPEN = HGDIOBJ;
using HBRUSH = HGDIOBJ;
using HFONT = HGDIOBJ;
using HBITMAP = HGDIOBJ;
using HRGN = HGDIOBJ;
using HENHMETAFILE = std::int32_t;
using HWND = std::int32_t;

// Answers of dialogs.
constexpr std::int32_t IDOK = 1;
constexpr std::int32_t IDCANCEL = 2;

using COLORREF = std::uint32_t;  // 0x00BBGGRR

constexpr COLORREF RGB(std::uint32_t r, std::uint32_t g, std::uint32_t b) {
    return (r & 0xFF) | (g & 0xFF) << 8 | (b & 0xFF) << 16;
}
constexpr std::uint8_t GetRValue(COLORREF c) {
    return static_cast<std::uint8_t>(c);
}
constexpr std::uint8_t GetGValue(COLORREF c) {
    return static_cast<std::uint8_t>(c >> 8);
}
constexpr std::uint8_t GetBValue(COLORREF c) {
    return static_cast<std::uint8_t>(c >> 16);
}

struct POINT {
    std::int32_t x = 0;
    std::int32_t y = 0;
};

struct SIZE {
    std::int32_t cx = 0;
    std::int32_t cy = 0;
};

struct RECT {
    std::int32_t left = 0;
    std::int32_t top = 0;
    std::int32_t right = 0;
    std::int32_t bottom = 0;
};

// The last system error of the calling thread, in the numbers that callers publish:
// 2 not found, 3 path, 5 access, 8 memory, 32 sharing, 112 disk full, 122 buffer, 1801 printer
// name.
std::uint32_t GetLastError();
void SetLastError(std::uint32_t code);

}  // namespace platform::inline oxlayer
