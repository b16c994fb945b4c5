// Brushes and patterns of fills, each made once.
#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "platform/gdi.h"

namespace ox {

// A page may have thousands of shapes with the same texture, which takes a megabyte on paper.
class FillBrushes {
  public:
    FillBrushes() = default;
    ~FillBrushes() {
        for (const platform::HBITMAP pattern : patterns)
            if (pattern) platform::DeleteObject(pattern);
        forgetTextures();
    }
    FillBrushes(const FillBrushes&) = delete;
    FillBrushes& operator=(const FillBrushes&) = delete;

    void forgetTextures() {
        for (const auto& [look, texture] : textures) platform::DeleteObject(texture);
        textures.clear();
    }

    std::array<platform::HBITMAP, 28> patterns{};  // 0 until a fill needs it
    // The last ones, by all that their pixels depend on.
    std::map<std::array<std::int64_t, 8>, platform::HBRUSH> textures;
};

}  // namespace ox
