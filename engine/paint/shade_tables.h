// The light on bevelled surfaces: for each depth position a table of lit brightness in percent, by
// surface direction (rows of 5.625 degrees away from the light) and brightness (tenths).
#pragma once

#include <array>
#include <cstdint>

namespace ox {

constexpr int kShadeColumns = 11;
using ShadeRow = std::array<std::uint8_t, kShadeColumns>;
using ShadeTable = std::array<ShadeRow, 33>;

constexpr ShadeRow kFlatShades = {0, 22, 33, 43, 52, 60, 67, 74, 80, 86, 92};
constexpr std::array<int, 15> kShadePositions = {0,  10, 20, 30, 40, 43, 47, 50,
                                                 53, 57, 60, 70, 80, 90, 100};

const std::array<ShadeTable, kShadePositions.size()>& shadeTables();

}  // namespace ox
