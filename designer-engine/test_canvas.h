// The canvas of a designer, for tests.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "designer-engine/test_form.h"
#include "platform/gdi.h"
#include "platform/rect.h"
#include "platform/window_surface.h"

namespace ox {

// A document shown in a window, with rulers beside it.
class Canvas : public testing::Test {
  protected:
    // dc is made from id, so id has to stay declared before it. The destructor goes the other way:
    // the DC is released while its surface still exists.
    struct Window {
        Window(int width, int height)
            : id(platform::createWindowSurface(width, height)), dc(platform::GetDC(id)) {}
        ~Window() {
            platform::ReleaseDC(id, dc);
            platform::destroyWindowSurface(id);
        }
        std::vector<std::uint32_t> pixels() const {
            const platform::WindowPixels window = platform::windowPixels(id);
            std::vector<std::uint32_t> all;
            // Rows are stride units apart in the surface, which may be more than width. The result
            // leaves such padding out, so pixel (x, y) is at y * width + x. The mask drops the top
            // byte.
            for (int y = 0; y < window.height; ++y)
                for (int x = 0; x < window.width; ++x)
                    all.push_back(window.data.get()[y * window.stride + x] & 0xFFFFFF);
            return all;
        }
        std::uint32_t pixel(int x, int y) const {
            const platform::WindowPixels window = platform::windowPixels(id);
            return window.data.get()[y * window.stride + x] & 0xFFFFFF;
        }
        const platform::HWND id;
        const platform::HDC dc;
    };

    // mode 1: with the data of a report.
    void show(std::int32_t zoom, std::int32_t mode = 0) {
        blyPutGlbInfo(form_, mode, across_.dc, down_.dc, 300, 1, 96, 0, "", "", "", "", "", "", "",
                      "");
        blyPutVbInfo(form_, 1, window_.id, window_.dc, 0, 96, zoom, 1, 6000, 6000, 0, 0, 0, 0, 0, 0,
                     1, 0xFF0000, 0xFFFFFF, 0, 0, 0, 0, 0, 1, 1);
        constexpr std::int32_t kPitch = 30000;  // 20 pixels
        blyPutFormInfo(form_, 5, 1, 6000, 6000, 4500, 3000, 0, 0, kPitch, kPitch, 3, 3, "", "", 0,
                       0, 0, 0, 0, 0, 0, "");
        ASSERT_EQ(blyClearPicture(form_), 0);
    }

    // Around all that is not white; empty on white paper.
    platform::RECT ink() const {
        platform::RECT box{400, 400, 0, 0};
        const auto pixels = window_.pixels();
        // The 400s have to match the size of window_. Index 8010 is x 10, y 20.
        for (int i = 0; i < 400 * 400; ++i) {
            if (pixels[i] == 0xFFFFFF) continue;
            const int x = i % 400, y = i / 400;
            // The box starts inside out, so the first dot sets all four sides. right and bottom
            // lie one past the last pixel: a lone dot at (10, 20) gives {10, 20, 11, 21}.
            box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                   std::max(box.bottom, y + 1)};
        }
        return box.right > 0 ? box : platform::RECT{};
    }

    Window window_{400, 400};
    Window across_{400, 20};
    Window down_{20, 400};
    // Declared last and so destroyed first, while the windows whose DCs show() gave it still
    // exist.
    TestForm form_;
};

}  // namespace ox
