// Papers, the canvas grid, and the page that the canvas shows. Lengths are in twips.
#pragma once

#include <QPoint>
#include <QSize>
#include <QString>
#include <cstdint>
#include <span>
#include <vector>

#include "designer/document/page_settings.h"
#include "designer/document/settings.h"

namespace designer {

// Paper codes: 1 A2, 2 B3, 3 A3, 4 B4, 5 A4, 6 B5, 7 A5, 8 postcard, 9 15x11, 10 10x11 inch; 11 and
// 12 are a free size, given in mm or in inches.
constexpr std::int32_t kFirstPaper = 1;
constexpr std::int32_t kLastStandardPaper = 10;
constexpr std::int32_t kFreePaperMm = 11;
constexpr std::int32_t kFreePaperInch = 12;
constexpr bool isFreePaper(std::int32_t code) {
    return code == kFreePaperMm || code == kFreePaperInch;
}

struct Paper {
    const char* name;  // UTF-8, as the status bar shows it
    QSize size;        // upright
};
std::span<const Paper> papers();  // by paper code - 1, 12 entries

// Where objects may be drawn on a paper. The user sets it for each standard paper and orientation.
struct PrintArea {
    QSize size;
    QPoint margin;
};
PrintArea printArea(const Settings& settings, std::int32_t paperCode, bool landscape);
void setPrintArea(Settings& settings, std::int32_t paperCode, bool landscape, const PrintArea&);

// A size that the user has registered; lengths are in 0.01 mm or 0.01 inch and apply as they stand,
// whatever the orientation.
struct FreeSize {
    QString name;
    bool inMm = true;
    bool landscape = false;
    QSize paper;
    QPoint margin;
    QSize area;

    bool operator==(const FreeSize&) const = default;
};
void setUnit(FreeSize& size, bool inMm);  // of the same lengths
constexpr std::size_t kMaxFreeSizes = 30;
std::vector<FreeSize> freeSizes(const Settings& settings);
void setFreeSizes(Settings& settings, std::span<const FreeSize> sizes);  // the first 30

// Gives a page a standard paper, with its area and margins. False, and nothing changes, for a free
// or unknown paper.
bool setStandardPaper(PageSettings& page, std::int32_t code, bool landscape, const Settings&);
void setFreePaper(PageSettings& page, const FreeSize& size);

// What the canvas shows: the whole paper, or in form design one label of a sheet with the page's
// margins around it. Rulers and places measure the cell.
struct CanvasPage {
    QSize page;
    QSize cell;
};
CanvasPage canvasPage(const PageSettings& page, Mode mode);

// Pitches in 0.01 twip, by index 1 (10 mm) to 14 (30 per inch); 0 for another index.
std::int32_t canvasGridPitch(std::int32_t index);

}  // namespace designer
