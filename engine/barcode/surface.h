// What a barcode is drawn on, and the matrix of a two-dimensional symbol.
#pragma once

#include <cstdint>
#include <vector>

namespace ox {

// Dark and light modules, row by row from the top; dark is non-zero.
struct ModuleMatrix {
    std::int32_t width = 0;
    std::int32_t height = 0;
    std::vector<std::uint8_t> modules;

    ModuleMatrix() = default;
    ModuleMatrix(std::int32_t columns, std::int32_t rows)
        : width(columns), height(rows), modules(static_cast<std::size_t>(columns) * rows) {}

    std::uint8_t& at(std::int32_t x, std::int32_t y) {
        return modules[static_cast<std::size_t>(y) * width + x];
    }
    std::uint8_t at(std::int32_t x, std::int32_t y) const {
        return modules[static_cast<std::size_t>(y) * width + x];
    }
};

struct BarcodeRect {
    std::int32_t left = 0;
    std::int32_t top = 0;
    std::int32_t right = 0;
    std::int32_t bottom = 0;
};

class BarcodeSurface {
  public:
    virtual ~BarcodeSurface() = default;

    // A filled black rectangle, right and bottom excluded, in 1/unit of a device pixel
    // (unit 1, 100 or 1000).
    virtual void rectangle(std::int32_t unit, const BarcodeRect& rect) = 0;

    // The matrix stretched over a rectangle of device pixels; `onWhite`: with its light modules.
    virtual void modules(const ModuleMatrix& matrix, const BarcodeRect& rect, bool onWhite) = 0;
};

}  // namespace ox
