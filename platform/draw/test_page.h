// A small page for tests: draw on it, then compare its pixels with a picture made of letters.
#pragma once

#include <string>

#include "platform/gdi.h"

namespace platform::inline oxlayer {

class TestPage {
  public:
    TestPage(int width, int height, bool monochrome = false)
        : dc(CreateCompatibleDC(0)), width_(width), height_(height) {
        const HDC screen = GetDC(0);
        bitmap = CreateCompatibleBitmap(monochrome ? dc : screen, width, height);
        ReleaseDC(0, screen);
        previous_ = SelectObject(dc, bitmap);
        PatBlt(dc, 0, 0, width, height, WHITENESS);
    }
    ~TestPage() {
        SelectObject(dc, previous_);
        DeleteObject(bitmap);
        DeleteDC(dc);
    }
    TestPage(const TestPage&) = delete;
    TestPage& operator=(const TestPage&) = delete;

    // "#" black, "." white, r g b the pure colours, "?" any other; each row ends with a new line.
    std::string picture() const {
        std::string rows;
        for (int y = 0; y < height_; ++y) {
            for (int x = 0; x < width_; ++x) rows += letter(GetPixel(dc, x, y));
            rows += '\n';
        }
        return rows;
    }

    const HDC dc;
    HBITMAP bitmap = 0;

  private:
    static char letter(COLORREF colour) {
        switch (colour) {
            case RGB(0, 0, 0):
                return '#';
            case RGB(255, 255, 255):
                return '.';
            case RGB(255, 0, 0):
                return 'r';
            case RGB(0, 255, 0):
                return 'g';
            case RGB(0, 0, 255):
                return 'b';
            default:
                return '?';
        }
    }

    const int width_;
    const int height_;
    HGDIOBJ previous_ = 0;
};

// Several drawings in one line: rows parted by blanks become lines.
inline std::string rows(std::string_view text) {
    std::string result;
    for (const char c : text) result += c == ' ' ? '\n' : c;
    return result + '\n';
}

}  // namespace platform::inline oxlayer
