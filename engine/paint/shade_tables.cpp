/*
 * Computes one table of shades for each entry of kShadePositions from three measured-out rows:
 * facing, side and away. Rows 0 to 16 of a table lead from facing to side, rows 17 to 32 from side
 * to away, each column by itself. Positions with a highlight first get an ordinary face, over
 * which the highlight is then laid in the first few rows. shadeTables() hands out the whole set by
 * reference.
 */
#include "engine/paint/shade_tables.h"

#include "platform/fork_safe.h"

#include <algorithm>

namespace ox {

namespace {

struct Anchors {
    ShadeRow facing;
    ShadeRow side;  // 90 degrees
    ShadeRow away;
};

// In the order of kShadePositions, to which the index refers. From index 4 to 10 the facing row is
// the highlight itself and doesn't begin at 0.
constexpr std::array<Anchors, kShadePositions.size()> kAnchors = {{
    {kFlatShades, kFlatShades, kFlatShades},
    {{0, 23, 36, 47, 56, 65, 73, 80, 87, 94, 100},
     {0, 21, 33, 43, 51, 59, 66, 73, 79, 85, 91},
     {0, 19, 30, 38, 46, 53, 60, 65, 71, 77, 82}},
    {{0, 23, 36, 47, 56, 65, 73, 80, 87, 94, 100},
     {0, 21, 33, 43, 51, 59, 66, 73, 79, 85, 91},
     {0, 19, 30, 38, 46, 53, 60, 65, 71, 77, 82}},
    {{0, 27, 39, 50, 60, 68, 76, 84, 91, 98, 100},
     {0, 21, 32, 42, 51, 58, 65, 72, 77, 84, 90},
     {0, 18, 28, 36, 43, 49, 56, 61, 66, 72, 76}},
    {{55, 64, 72, 77, 87, 96, 100, 100, 100, 100, 100},
     {0, 20, 32, 40, 50, 57, 64, 71, 77, 83, 88},
     {0, 16, 25, 31, 40, 45, 52, 56, 62, 66, 71}},
    {{73, 79, 86, 93, 100, 100, 100, 100, 100, 100, 100},
     {0, 20, 32, 41, 49, 57, 64, 70, 76, 82, 88},
     {0, 15, 25, 32, 38, 44, 50, 55, 60, 64, 69}},
    {{80, 80, 89, 95, 100, 100, 100, 100, 100, 100, 100},
     {0, 20, 31, 41, 49, 56, 64, 69, 76, 82, 87},
     {0, 15, 24, 30, 36, 42, 47, 52, 56, 61, 65}},
    {{75, 86, 87, 95, 100, 100, 100, 100, 100, 100, 100},
     {0, 30, 31, 41, 49, 56, 63, 70, 76, 82, 87},
     {0, 22, 23, 30, 36, 42, 47, 52, 56, 61, 65}},
    {{61, 68, 76, 85, 93, 99, 100, 100, 100, 100, 100},
     {0, 20, 31, 41, 49, 56, 63, 69, 75, 81, 87},
     {0, 14, 23, 30, 35, 41, 46, 50, 55, 59, 63}},
    {{44, 53, 63, 73, 81, 89, 97, 100, 100, 100, 100},
     {0, 20, 31, 40, 48, 56, 63, 69, 75, 80, 86},
     {0, 14, 22, 29, 34, 40, 44, 49, 53, 58, 61}},
    {{28, 32, 44, 56, 66, 75, 83, 91, 98, 100, 100},
     {0, 20, 31, 40, 48, 55, 62, 67, 74, 79, 85},
     {0, 13, 20, 27, 32, 37, 42, 45, 50, 54, 57}},
    {{0, 26, 40, 52, 63, 72, 81, 89, 96, 100, 100},
     {0, 19, 30, 40, 47, 54, 61, 67, 73, 79, 84},
     {0, 11, 19, 25, 30, 35, 39, 43, 47, 51, 54}},
    {{0, 26, 40, 52, 63, 72, 81, 89, 97, 100, 100},
     {0, 19, 30, 38, 46, 53, 60, 65, 71, 77, 82},
     {0, 10, 17, 23, 27, 31, 35, 38, 42, 45, 48}},
    {{0, 26, 40, 53, 63, 73, 81, 89, 97, 100, 100},
     {0, 18, 29, 38, 45, 52, 58, 64, 70, 75, 80},
     {0, 10, 17, 22, 26, 30, 34, 37, 41, 44, 47}},
    {{0, 26, 41, 53, 63, 73, 82, 90, 98, 100, 100},
     {0, 18, 28, 37, 44, 51, 57, 63, 69, 74, 79},
     {0, 10, 17, 22, 26, 30, 34, 37, 41, 44, 47}},
}};

// The entries just before and after this range supply the face under the highlight, so it must not
// reach either end of kAnchors.
constexpr int kFirstHighlight = 4;  // indexes into kShadePositions
constexpr int kLastHighlight = 10;

// Way from the side row (16) to the away row (32) in per mille: at full depth and at half of it.
// Most of the light is lost soon after the surface has turned from it.
constexpr std::array<int, 17> kTurnFull = {0,    115,  229,  344,  458,  573,  688,  781, 891,
                                           1000, 1000, 1000, 1000, 1000, 1000, 1000, 1000};
// Ends at 1000 like the full one, so that row 32 is exactly the away row at any depth.
constexpr std::array<int, 17> kTurnHalf = {0,   91,  182, 273, 364, 455, 545, 636, 727,
                                           818, 818, 850, 880, 910, 940, 970, 1000};

// Adding a half before the cut rounds to the nearest: 70 to 57 at 0.0625 is 69.19 and gives 69.
int between(int from, int to, double way) {
    return static_cast<int>(from + (to - from) * way + 0.5);
}

ShadeTable makeTable(int index) {
    const Anchors& anchors = kAnchors[index];
    const int position = kShadePositions[index];
    const bool highlight = index >= kFirstHighlight && index <= kLastHighlight;
    const int highlightRows = index == kLastHighlight ? 4 : 5;
    // 0 up to position 50, 1 at 100; position 75 gives 0.5.
    const double depth = std::clamp((position - 50) / 50.0, 0.0, 1.0);

    ShadeTable table;
    for (int c = 0; c < kShadeColumns; ++c) {
        // Under a highlight lies the face that the neighbouring positions without one have.
        const int facing =
            highlight ? std::max<int>(anchors.side[c], (kAnchors[kFirstHighlight - 1].facing[c] +
                                                        kAnchors[kLastHighlight + 1].facing[c]) /
                                                           2)
                      : anchors.facing[c];
        for (int r = 0; r <= 16; ++r) {
            const double way = r / 16.0;
            // The fourth power keeps the shade near the facing one for long: at row 8, half of the
            // way, only a sixteenth of the difference is gone.
            table[r][c] = between(facing, anchors.side[c], way * way * way * way);
        }
        // Needs the rows above to be filled, since it fades into row highlightRows. For index 4
        // and column 5 that row has 70 and the highlight 96, which gives 96, 91 and so on down to
        // 75 in row 4. The maximum keeps a weak highlight from darkening the face.
        if (highlight)
            for (int r = 0; r < highlightRows; ++r)
                table[r][c] = std::max<int>(
                    table[highlightRows][c],
                    between(anchors.facing[c], table[highlightRows][c], double(r) / highlightRows));
        for (int r = 17; r <= 32; ++r) {
            // Mixes the two curves by depth: at 0.5, row 24 lies between 727 and 891, at 809 per
            // mille of the way.
            const double way =
                (kTurnHalf[r - 16] + (kTurnFull[r - 16] - kTurnHalf[r - 16]) * depth) / 1000;
            table[r][c] = between(anchors.side[c], anchors.away[c], way);
        }
    }
    return table;
}

}  // namespace

const std::array<ShadeTable, kShadePositions.size()>& shadeTables() {
    return platform::madeOnce([] {
        std::array<ShadeTable, kShadePositions.size()> made;
        for (std::size_t i = 0; i < made.size(); ++i) made[i] = makeTable(static_cast<int>(i));
        return made;
    });
}

}  // namespace ox
