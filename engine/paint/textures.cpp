/*
 * Makes the tiling textures as device-independent bitmaps in memory, each on its first use, and
 * keeps them for the life of the process. Styles from 201 are two-colour patterns, decided pixel
 * by pixel by a rule. Styles from 301 are 256-colour pictures, where a function built on seamless
 * noise gives a shade that picks a colour between dark, middle and light. textureDib maps a style
 * to its entry and has makePattern or makePicture fill it once. The tables are indexed by style,
 * so their order must not change.
 */
#include "engine/paint/textures.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <mutex>

#include "platform/fork_safe.h"
#include "platform/gdi.h"

namespace ox {

namespace {

// ---- Two colours: a rule tells where ink is, over a tile that repeats every 32 pixels ----

// True for a share of the pixels, spread evenly.
template <int percent>
bool dots(int x, int y) {
    // Each rank from 0 to 63 occurs once, and neighbouring ranks lie far apart, so any threshold
    // spreads its pixels evenly.
    constexpr std::uint8_t kOrder[8][8] = {
        {0, 32, 8, 40, 2, 34, 10, 42},  {48, 16, 56, 24, 50, 18, 58, 26},
        {12, 44, 4, 36, 14, 46, 6, 38}, {60, 28, 52, 20, 62, 30, 54, 22},
        {3, 35, 11, 43, 1, 33, 9, 41},  {51, 19, 59, 27, 49, 17, 57, 25},
        {15, 47, 7, 39, 13, 45, 5, 37}, {63, 31, 55, 23, 61, 29, 53, 21}};
    // The share is rounded to 64ths: 5 percent gives (320 + 50) / 100 = 3, so ranks 0 to 2 are
    // ink, and 50 percent gives 32.
    return kOrder[y % 8][x % 8] < (percent * 64 + 50) / 100;
}

// Stripes of a width that repeat at a pitch; falling and rising ones run at 45 degrees.
template <int width, int pitch>
bool falling(int x, int y) {
    // Adding 32 keeps the dividend from going negative, as x - y is at least -31 in the tile. It
    // shifts nothing, because the pitches divide 32.
    return (x - y + 32) % pitch < width;
}
template <int width, int pitch>
bool rising(int x, int y) {
    return (x + y) % pitch < width;
}
template <int width, int pitch>
bool vertical(int x, int) {
    return x % pitch < width;
}
template <int width, int pitch>
bool horizontal(int, int y) {
    return y % pitch < width;
}

// Distance from the middle of a cell, measured along both axes.
int diamond(int x, int y, int cell) {
    // Runs from 0 in the middle to cell at the corner, so for a cell of 8 the test == 4 draws an
    // outline and < 4 fills it.
    return std::abs(x % cell - cell / 2) + std::abs(y % cell - cell / 2);
}

using Rule = bool (*)(int x, int y);

// Entry 0 is style 201. True means ink. Rules are asked for x and y from 0 to 31, with y counted
// from the top, and need a period that divides 32 to join at the edges.
constexpr Rule kRules[] = {
    dots<5>,
    dots<10>,
    dots<20>,
    dots<25>,
    dots<30>,
    dots<40>,
    dots<50>,
    dots<60>,
    dots<70>,
    dots<75>,
    dots<80>,
    dots<90>,
    falling<1, 4>,
    rising<1, 4>,
    falling<2, 4>,
    rising<2, 4>,
    falling<3, 8>,
    rising<3, 8>,
    vertical<1, 4>,
    horizontal<1, 4>,
    vertical<1, 2>,
    horizontal<1, 2>,
    vertical<2, 4>,
    horizontal<2, 4>,
    // 225: dashes
    [](int x, int y) { return falling<1, 4>(x, y) && y % 8 < 4; },
    [](int x, int y) { return rising<1, 4>(x, y) && y % 8 < 4; },
    [](int x, int y) { return y % 4 == 0 && (x + y) % 8 < 4; },
    [](int x, int y) { return x % 4 == 0 && (x + y) % 8 < 4; },
    // 229: confetti, small and large
    [](int x, int y) { return (x * 5 + y * 3 * (1 + x / 8 % 2) + x * y) % 16 < 2; },
    [](int x, int y) { return (x / 2 * 7 + y / 2 * 5 + x / 2 * (y / 2)) % 8 == 0; },
    // 231: zigzag and wave
    [](int x, int y) { return (y + std::abs(x % 8 - 4)) % 4 == 0; },
    [](int x, int y) {
        // Height of the wave in each of 8 columns; the wave repeats every 4 rows.
        constexpr int kWave[] = {0, 0, 1, 2, 3, 3, 2, 1};
        return (y + kWave[x % 8]) % 4 == 0;
    },
    // 233: bricks, slanted and level
    [](int x, int y) { return rising<1, 8>(x, y) || (falling<1, 8>(x, y) && (x + y) % 16 < 8); },
    [](int x, int y) { return y % 4 == 0 || x % 8 == (y % 8 < 4 ? 0 : 4); },
    // 235: weave and plaid
    [](int x, int y) {
        // Squares of 4 pixels alternate between two upright threads, at columns 1 and 3, and two
        // level ones, at rows 1 and 3.
        const bool over = (x / 4 + y / 4) % 2 == 0;
        return over ? x % 4 == 1 || x % 4 == 3 : y % 4 == 1 || y % 4 == 3;
    },
    [](int x, int y) {
        // Where two bands cross the ink is solid, where one runs alone it is half dots, and
        // elsewhere there is none.
        return (x % 8 < 4 && y % 8 < 4) || ((x % 8 < 4 || y % 8 < 4) && dots<50>(x, y));
    },
    // 237: dents, dotted grid, dotted diamonds
    [](int x, int y) {
        // Every second band of 8 rows is moved by half a period. The mark is a small caret:
        // columns 0 to 2 have ink at rows 3, 2 and 3.
        const int row = y % 16 < 8 ? 0 : 8;
        return (x + row) % 16 < 3 && y % 8 == 2 + std::abs((x + row) % 16 - 1);
    },
    [](int x, int y) { return (x % 8 == 0 && y % 2 == 0) || (y % 8 == 0 && x % 2 == 0); },
    [](int x, int y) { return x % 2 == 0 && (rising<1, 8>(x, y) || falling<1, 8>(x, y)); },
    // 240: shingles, trellis, balls
    [](int x, int y) {
        // Arcs whose squared distance from the middle is 15 to 25, with alternate bands moved by
        // half a shingle.
        const int shifted = x + (y % 16 < 8 ? 0 : 4);
        const int dx = shifted % 8 - 4;
        const int dy = y % 8;
        return std::abs(dx * dx + dy * dy - 20) < 6 && dy > 0;
    },
    [](int x, int y) { return y % 2 == 0 || (x + y / 2 * 2) % 4 < 2; },
    [](int x, int y) {
        // Doubled coordinates put the centre between pixels. Column 0 has dx = -7 and so a
        // distance of at least 49 + 1 = 50, which leaves a gap between balls. The excluded square
        // of 2 by 2 pixels is the highlight.
        const int dx = 2 * (x % 8) - 7, dy = 2 * (y % 8) - 7;
        const int distance = dx * dx + dy * dy;
        return distance < 50 && !((x % 8 == 2 || x % 8 == 3) && (y % 8 == 2 || y % 8 == 3));
    },
    // 243: grids, boards, diamonds
    [](int x, int y) { return x % 4 == 0 || y % 4 == 0; },
    [](int x, int y) { return x % 8 == 0 || y % 8 == 0; },
    [](int x, int y) { return (x / 2 + y / 2) % 2 == 0; },
    [](int x, int y) { return (x / 4 + y / 4) % 2 == 0; },
    [](int x, int y) { return diamond(x, y, 8) == 4; },
    [](int x, int y) { return diamond(x, y, 8) < 4; },
};
static_assert(std::size(kRules) == 48);

// ---- 256 colours: a shade per pixel from seamless noise, and a range of colours ----

constexpr int kSide = kPictureTextureSide;

// Noise with a given number of cells across the tile, 0 to 1, that joins at the edges.
class Noise {
  public:
    Noise(std::uint32_t seed, int cellsX, int cellsY)
        : seed_(seed), cellsX_(cellsX), cellsY_(cellsY) {}

    // Blends the random values at the four corners of the cell. The smoothed weights have no slope
    // at the cell borders, so no creases show there.
    double operator()(double x, double y) const {
        const double u = x * cellsX_ / kSide, v = y * cellsY_ / kSide;
        const double i = std::floor(u), j = std::floor(v);
        const double a = smooth(u - i), b = smooth(v - j);
        const int column = static_cast<int>(i), row = static_cast<int>(j);
        return std::lerp(std::lerp(value(column, row), value(column + 1, row), a),
                         std::lerp(value(column, row + 1), value(column + 1, row + 1), a), b);
    }

  private:
    static double smooth(double t) { return t * t * (3 - 2 * t); }
    double value(int column, int row) const {
        // Brings cell numbers into 0 to n - 1, so the corner past the last column is column 0
        // again. This is what makes the tile join.
        const auto wrap = [](int i, int n) { return static_cast<std::uint32_t>((i % n + n) % n); };
        // A hash of seed and cell in place of stored random numbers: the same input always gives
        // the same value. Unsigned overflow is part of the mixing, and the final division gives 0
        // to 1, both included.
        std::uint32_t h = seed_ * 0x9E3779B1u + wrap(column, cellsX_) * 0x85EBCA6Bu +
                          wrap(row, cellsY_) * 0xC2B2AE35u;
        h = (h ^ h >> 15) * 0x2C1B3C6Du;
        h = (h ^ h >> 12) * 0x297A2D39u;
        return (h ^ h >> 15) / 4294967295.0;
    }

    std::uint32_t seed_;
    int cellsX_;
    int cellsY_;
};

// Several scales of noise, each half as strong as the one before.
double cloud(std::uint32_t seed, int cells, double x, double y) {
    // The weights 0.5, 0.25, 0.125 and 0.0625 add up to 0.9375, so dividing by that brings the sum
    // back to 0 to 1. Cells double with each octave but never get finer than a pixel.
    double sum = 0, weight = 0.5;
    for (int octave = 0; octave < 4; ++octave, cells *= 2, weight /= 2)
        sum += weight * Noise(seed + octave, std::min(cells, kSide), std::min(cells, kSide))(x, y);
    return sum / 0.9375;
}

constexpr double kTurn = 2 * 3.14159265358979;

// Both noises are centred by subtracting 0.5, so the shade stays within 0.37 to 0.87.
double paper(std::uint32_t seed, double x, double y) {
    return 0.62 + 0.25 * (cloud(seed, 8, x, y) - 0.5) + 0.25 * (Noise(seed, 80, 80)(x, y) - 0.5);
}
double linen(std::uint32_t seed, double x, double y) {
    // Squares of 2 pixels alternate between the two thread directions, and the noise is stretched
    // along each thread.
    const bool warp = (static_cast<int>(x) / 2 + static_cast<int>(y) / 2) % 2 == 0;
    const double thread = warp ? Noise(seed, 40, 8)(x, y) : Noise(seed + 9, 8, 40)(x, y);
    return (warp ? 0.45 : 0.65) + 0.35 * (thread - 0.5);
}
double marble(std::uint32_t seed, double x, double y) {
    // The plain part of the phase makes whole turns across the tile, two in x and one in y, so the
    // veins meet at the edges. The cloud bends them.
    const double vein = std::sin(kTurn * (2 * x / kSide + y / kSide + 1.6 * cloud(seed, 4, x, y)));
    return std::pow(std::abs(vein), 0.45) * 0.8 + 0.2 * cloud(seed + 5, 10, x, y);
}
double wood(std::uint32_t seed, double x, double y) {
    // The sine's absolute value repeats whenever ring grows by 1, so the 6 gives six rings across
    // the tile before the noise bends them.
    const double ring =
        6 * x / kSide + 2.2 * Noise(seed, 3, 1)(x, y) + 0.7 * Noise(seed + 1, 5, 2)(x, y);
    const double grain = Noise(seed + 2, 80, 6)(x, y);
    return 0.25 + 0.5 * std::abs(std::sin(kTurn / 2 * ring)) + 0.25 * grain;
}
double granite(std::uint32_t seed, double x, double y) {
    // The weights add up to 1, which keeps the sum within 0 to 1.
    return 0.45 * Noise(seed, 40, 40)(x, y) + 0.35 * Noise(seed + 1, 20, 20)(x, y) +
           0.2 * Noise(seed + 2, 80, 80)(x, y);
}
double cork(std::uint32_t seed, double x, double y) {
    const double grain = Noise(seed, 40, 40)(x, y);
    const double speck = Noise(seed + 1, 26, 26)(x, y);
    // Rare high values of the second noise become dark specks of 0.15 to 0.35; the rest lies
    // between 0.4 and 0.95.
    return speck > 0.82 ? 0.15 + 0.2 * grain : 0.4 + 0.55 * grain;
}
double sand(std::uint32_t seed, double x, double y) {
    // Five whole ripples down the tile, so the top and bottom edges meet.
    const double ripple = std::sin(kTurn * (5 * y / kSide + 0.8 * Noise(seed, 3, 2)(x, y)));
    return 0.55 + 0.25 * ripple + 0.3 * (Noise(seed + 1, 80, 80)(x, y) - 0.5);
}
double drops(std::uint32_t seed, double x, double y) {
    double shade = 0.5 + 0.15 * cloud(seed, 4, x, y);
    // Fourteen discs with radii from 4 to 10.4. Where they overlap, the later one replaces the
    // earlier.
    for (int i = 0; i < 14; ++i) {
        const auto place = [&](int n) { return (i * n + static_cast<int>(seed) * 7) % kSide; };
        // The shorter way round the tile, so a drop cut by one edge goes on at the opposite one.
        const auto near = [](double d) { return d - kSide * std::round(d / kSide); };
        const double radius = 4 + i % 5 * 1.6;
        const double dx = near(x - place(37)) / radius, dy = near(y - place(53)) / radius;
        if (dx * dx + dy * dy < 1)
            shade = 0.5 + 0.3 * (dx + dy) * 0.9 +
                    (dx < -0.2 && dy < -0.2 && dx > -0.55 && dy > -0.55 ? 0.6 : 0);
    }
    return shade;
}
double tiles(std::uint32_t seed, double x, double y) {
    const int row = static_cast<int>(y) / 16;
    // Every second row is moved by 20, half the length of a tile.
    const int shifted = (static_cast<int>(x) + row % 2 * 20) % kSide;
    const bool joint = static_cast<int>(y) % 16 == 0 || shifted % 40 == 0;
    // Rounds the place down to the start of its tile, so that the whole tile has one tone.
    const double tone = Noise(seed, 2, 5)(shifted / 40 * 40, row * 16);
    return joint ? 0.95 : 0.25 + 0.35 * tone + 0.25 * Noise(seed + 1, 80, 80)(x, y);
}
double brocade(std::uint32_t seed, double x, double y) {
    const double waves = std::sin(kTurn * 4 * x / kSide) * std::sin(kTurn * 4 * y / kSide);
    const double leaves =
        std::cos(kTurn * 2 * (x + y) / kSide) * std::cos(kTurn * 2 * (x - y) / kSide);
    // The comparison counts as 0 or 1 and lifts the figure by 0.3 above its ground.
    return 0.5 + 0.3 * (waves + leaves > 0.25) + 0.3 * (Noise(seed, 40, 80)(x, y) - 0.5);
}

struct PictureRule {
    double (*shade)(std::uint32_t seed, double x, double y);
    std::uint32_t dark, middle, light;  // 0xRRGGBB
};

// Entry 0 is style 301. The style number is also the seed, so entries sharing a function still
// differ in their noise.
constexpr PictureRule kPictures[] = {
    {paper, 0xC9BFA6, 0xEFE8D6, 0xFFFDF5},   {paper, 0xB5C6D6, 0xDDE8F0, 0xF9FCFF},
    {paper, 0xD9B9C0, 0xF5E0E4, 0xFFF8FA},   {paper, 0xB98F5E, 0xD3AE7F, 0xE8CDA6},
    {linen, 0xB9AE92, 0xDAD0B6, 0xF2ECDB},   {linen, 0x22385A, 0x40618F, 0x7D9BC2},
    {linen, 0x5B2432, 0x8C4152, 0xBE7B88},   {linen, 0x2F4F3A, 0x577D63, 0x94B39C},
    {marble, 0x8E949B, 0xDDE0E3, 0xFAFBFC},  {marble, 0x0F3B2C, 0x2C6B52, 0x7FB39A},
    {marble, 0x4A2B1B, 0x8C5F43, 0xD6B497},  {marble, 0x14161B, 0x3A3E48, 0x9AA0AD},
    {wood, 0x3B2314, 0x64402A, 0x8B6142},    {wood, 0x8A5A2B, 0xB98449, 0xDDB27A},
    {wood, 0xB78D5A, 0xDDBB8A, 0xF3DFBC},    {wood, 0x4A1710, 0x7C3325, 0xAC6350},
    {granite, 0x3E4045, 0x8A8C91, 0xDADBDD}, {granite, 0x5E3F3B, 0xA8807A, 0xE6CFCA},
    {granite, 0x23324A, 0x5F7699, 0xB9C8DE}, {granite, 0x3B3A26, 0x7E7C5B, 0xC9C7A9},
    {cork, 0x5A3617, 0xB07F4A, 0xE0B984},    {cork, 0x3A2A22, 0x7A6154, 0xB39E92},
    {cork, 0x2B3B2A, 0x6B8362, 0xABC0A0},    {cork, 0x4B4B4F, 0x96969C, 0xD5D5DA},
    {sand, 0xB8925C, 0xDDBE8C, 0xF6E4C2},    {sand, 0x8F9AA3, 0xC2CBD2, 0xEEF2F5},
    {sand, 0xA0623F, 0xCF9470, 0xF0CBB0},    {sand, 0x3F6F86, 0x7FACC0, 0xCDE4EC},
    {drops, 0x2D5F8B, 0x7FB2D9, 0xF4FAFF},   {drops, 0x3F7A5B, 0x93C6AA, 0xF5FFFA},
    {drops, 0x7A6A9C, 0xB9ABD6, 0xFAF7FF},   {drops, 0x6F7378, 0xB4B8BD, 0xFFFFFF},
    {tiles, 0x7A2F1F, 0xAF5A41, 0xE6D6C8},   {tiles, 0x4C5661, 0x7F8B97, 0xD9DEE3},
    {tiles, 0x8D7A58, 0xBBA983, 0xEFE7D6},   {tiles, 0x2A5560, 0x5B8F9B, 0xDCEBEE},
    {brocade, 0x5E1220, 0x98283C, 0xE2B75C}, {brocade, 0x17284E, 0x2F4C86, 0xD8C48A},
    {brocade, 0x24452E, 0x447A52, 0xDCCB8C}, {brocade, 0x3C2452, 0x684488, 0xDDC3E8},
};
static_assert(std::size(kPictures) == 40);

// Shades 0 to 127 run from dark towards middle, 128 to 255 on to light. Odd and even steps
// interleave, so 0 gives dark exactly and 255 gives light exactly. From 0x3B to 0x64, shade 64 has
// way 128 and gives 59 + 41 * 128 / 255 = 79.
platform::RGBQUAD mixed(const PictureRule& rule, int shade) {
    const std::uint32_t from = shade < 128 ? rule.dark : rule.middle;
    const std::uint32_t to = shade < 128 ? rule.middle : rule.light;
    const int way = shade < 128 ? shade * 2 : (shade - 128) * 2 + 1;
    const auto part = [&](int shift) {
        const int a = from >> shift & 0xFF, b = to >> shift & 0xFF;
        return static_cast<std::uint8_t>(a + (b - a) * way / 255);
    };
    return {part(0), part(8), part(16), 0};
}

// Room for the picture with its header filled; the colour table and rows are still zero.
std::vector<std::uint8_t> emptyDib(int side, int bitCount) {
    platform::BITMAPINFOHEADER header;
    header.biWidth = header.biHeight = side;
    header.biBitCount = static_cast<std::uint16_t>(bitCount);
    // No padding is counted, so a row must fill whole groups of 4 bytes by itself, as bitmap rows
    // require.
    header.biSizeImage = static_cast<std::uint32_t>(side * side * bitCount / 8);
    std::vector<std::uint8_t> dib(sizeof header + (std::size_t{4} << bitCount) +
                                  header.biSizeImage);
    std::memcpy(dib.data(), &header, sizeof header);
    return dib;
}

std::vector<std::uint8_t> makePattern(Rule ink) {
    auto dib = emptyDib(kPatternTextureSide, 1);
    const platform::RGBQUAD white{255, 255, 255, 0};
    // Colour 0 stays zero, which is black, and colour 1 becomes white. The bits that are set are
    // therefore the paper, not the ink.
    std::memcpy(&dib[sizeof(platform::BITMAPINFOHEADER) + 4], &white, sizeof white);
    std::uint8_t* out = &dib[sizeof(platform::BITMAPINFOHEADER) + 8];
    // The positive height means that the bottom row is stored first. A row is 4 bytes, with its
    // leftmost pixel in the highest bit.
    for (int y = kPatternTextureSide - 1; y >= 0; --y)
        for (int x = 0; x < kPatternTextureSide; ++x)
            if (!ink(x, y)) out[(kPatternTextureSide - 1 - y) * 4 + x / 8] |= 0x80 >> x % 8;
    return dib;
}

std::vector<std::uint8_t> makePicture(const PictureRule& rule, std::uint32_t seed) {
    auto dib = emptyDib(kSide, 8);
    std::uint8_t* out = &dib[sizeof(platform::BITMAPINFOHEADER)];
    for (int i = 0; i < 256; ++i, out += 4) {
        const platform::RGBQUAD colour = mixed(rule, i);
        std::memcpy(out, &colour, sizeof colour);
    }
    // out has moved past the 256 colours and now stands at the first stored row, the bottom one.
    for (int y = kSide - 1; y >= 0; --y)
        for (int x = 0; x < kSide; ++x)
            *out++ = static_cast<std::uint8_t>(std::clamp(rule.shade(seed, x, y), 0.0, 1.0) * 255);
    return dib;
}

constinit const std::vector<std::uint8_t> kNoTexture;
// constinit has these ready before any constructor of a static object runs, so textureDib can be
// called that early. One flag per entry lets each texture be made separately.
constinit std::array<std::vector<std::uint8_t>, std::size(kRules) + std::size(kPictures)> made;
constinit std::array<platform::ForkSafeOnce, made.size()> flags;

}  // namespace

// Pictures follow the patterns in one array: style 301 becomes entry 48 + 301 - 301 = 48. Any
// other style gets the shared empty vector. The reference points into static storage and stays
// valid after the call.
const std::vector<std::uint8_t>& textureDib(std::int32_t style) {
    std::size_t entry;
    if (isPatternTexture(style))
        entry = style - 201;
    else if (isPictureTexture(style))
        entry = std::size(kRules) + style - 301;
    else
        return kNoTexture;
    // The entry is written only inside this call and read after it, so a finished texture is not
    // touched again.
    flags[entry]([&] {
        made[entry] = isPatternTexture(style)
                          ? makePattern(kRules[style - 201])
                          : makePicture(kPictures[style - 301], static_cast<std::uint32_t>(style));
    });
    return made[entry];
}

}  // namespace ox
