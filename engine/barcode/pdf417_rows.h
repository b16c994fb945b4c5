// Rows of PDF417 and MicroPDF417 symbols.
#pragma once

#include <cstdint>

#include "engine/barcode/surface.h"

namespace ox {

constexpr std::int32_t kSymbolCharacterModules = 17;

// Writes patterns into a row of the matrix from the left.
class RowWriter {
  public:
    RowWriter(ModuleMatrix& matrix, std::int32_t row) : next_(&matrix.at(0, row)) {}
    void append(std::uint32_t pattern, std::int32_t modules) {
        for (std::int32_t bit = modules - 1; bit >= 0; --bit) *next_++ = pattern >> bit & 1;
    }

  private:
    std::uint8_t* next_;
};

}  // namespace ox
