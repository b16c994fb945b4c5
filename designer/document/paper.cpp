/*
 * Keeps the table of standard papers and turns it, together with the user's settings, into the
 * paper, area and margins of a page. Print areas belong to standard papers in twips, and free
 * sizes are lists of eight numbers in 0.01 mm or 0.01 inch that become twips only in
 * setFreePaper(). Both go through fitPaper() before they reach a page, so that a margin lies
 * within its paper and an area ends with it. The label page and the grid pitch are computed from
 * their arguments alone.
 */
#include "designer/document/paper.h"

#include <array>
#include <cmath>
#include <utility>

#include "designer/document/setting_keys.h"
#include "designer/document/units.h"

namespace designer {
namespace {

// The place in the table is the paper code less 1, so the order must stay. The last two stand for
// the free sizes, codes 11 and 12, which the functions for standard papers turn away before they
// index the table.
constexpr std::array<Paper, 12> kPapers = {{
    {"A2", {23811, 33674}},
    {"B3", {20069, 28346}},
    {"A3", {16837, 23811}},
    {"B4", {14570, 20636}},
    {"A4", {11905, 16837}},
    {"B5", {10318, 14570}},
    {"A5", {8390, 11905}},
    {"はがき", {5669, 8390}},
    {"15x11", {21600, 15840}},
    {"10x11", {14400, 15840}},
    {"不定形", {14400, 20000}},
    {"不定形", {14400, 20000}},
}};

// A4 lying is 16837 x 11905. The 15x11 sheet is already wider than high in the table, so landscape
// makes it the higher one.
QSize lying(const QSize& upright, bool landscape) {
    return landscape ? upright.transposed() : upright;
}

bool isStandardPaper(std::int32_t code) {
    return code >= kFirstPaper && code <= kLastStandardPaper;
}

// The height of A4 in landscape has the suffix 411: code 5 less 1, dimension 1, landscape 1. Code
// 10 becomes 9, so each part is a single digit and two suffixes cannot meet.
QString areaSuffix(std::int32_t code, int dimension, bool landscape) {
    return QStringLiteral("%1%2%3").arg(code - 1).arg(dimension).arg(landscape ? 1 : 0);
}

// The eight numbers of a registered size, in their stored order.
using FreeSizeNumbers = std::array<std::int32_t, 8>;

// The orientation is stored as 1 for upright and 2 for landscape, the unit as 1 for mm and 0 for
// inches. freeSizes() takes the numbers apart in the same order, so both must change together.
FreeSizeNumbers numbersOf(const FreeSize& size) {
    return {size.inMm ? 1 : 0, size.landscape ? 2 : 1, size.paper.width(), size.paper.height(),
            size.margin.x(),   size.margin.y(),        size.area.width(),  size.area.height()};
}

// Entry 12, value 3 gives 123. The value is one digit, 0 to 7, so the last digit always tells it
// from the entry.
QString freeSizeSuffix(std::size_t entry, std::size_t value) {
    return QString::number(entry) + QString::number(value);
}

// An area that is larger than its paper ends with it.
void fitPaper(QSize paper, QPoint& margin, QSize& area) {
    // The margin comes first because the area may only take what it leaves. The inner max keeps
    // the upper limit from falling below 0, as std::clamp needs for a paper of negative size.
    margin = {std::clamp(margin.x(), 0, std::max(paper.width(), 0)),
              std::clamp(margin.y(), 0, std::max(paper.height(), 0))};
    area = area.boundedTo(paper - QSize(margin.x(), margin.y()));
}

}  // namespace

std::span<const Paper> papers() {
    return kPapers;
}

// A free or unknown paper gets an empty area, as only standard papers have stored ones.
PrintArea printArea(const Settings& settings, std::int32_t paperCode, bool landscape) {
    if (!isStandardPaper(paperCode)) return {};
    constexpr int kMargins = 1152;  // 0.4 inch on both sides
    const QSize paper = lying(kPapers[paperCode - 1].size, landscape);
    // The key is taken by value, so that this copy can carry a preset computed from the paper.
    const auto value = [&](NumberKey key, int dimension, std::int32_t preset) {
        key.preset = preset;
        return settings.get(key, areaSuffix(paperCode, dimension, landscape));
    };
    // With nothing stored, upright A4 gets 11905 - 1152 = 10753 by 16837 - 1152 = 15685, and
    // margins of 576.
    PrintArea area{{value(keys::kPrintAreaSize, 0, paper.width() - kMargins),
                    value(keys::kPrintAreaSize, 1, paper.height() - kMargins)},
                   {value(keys::kPrintAreaMargin, 0, kMargins / 2),
                    value(keys::kPrintAreaMargin, 1, kMargins / 2)}};
    // setPrintArea() stores the numbers as they are given, so they are cut to the paper here.
    fitPaper(paper, area.margin, area.size);
    return area;
}

void setPrintArea(Settings& settings, std::int32_t paperCode, bool landscape,
                  const PrintArea& area) {
    if (!isStandardPaper(paperCode)) return;
    const auto set = [&](const NumberKey& key, int dimension, std::int32_t value) {
        settings.set(key, areaSuffix(paperCode, dimension, landscape), value);
    };
    set(keys::kPrintAreaSize, 0, area.size.width());
    set(keys::kPrintAreaSize, 1, area.size.height());
    set(keys::kPrintAreaMargin, 0, area.margin.x());
    set(keys::kPrintAreaMargin, 1, area.margin.y());
    // The kDraw settings hold a second copy of the area. It follows only if the settings name this
    // very paper and orientation and label printing is off; any orientation but 1 counts as
    // landscape.
    const bool ofNewForms = settings.get(keys::kPaperSize) == paperCode &&
                            (settings.get(keys::kPaperOrient) != 1) == landscape &&
                            !settings.get(keys::kLabelPrint);
    if (!ofNewForms) return;
    settings.set(keys::kDrawWidth, area.size.width());
    settings.set(keys::kDrawHeight, area.size.height());
    settings.set(keys::kDrawMarginX, area.margin.x());
    settings.set(keys::kDrawMarginY, area.margin.y());
}

std::vector<FreeSize> freeSizes(const Settings& settings) {
    // A stored count below 0 or above 30 must not decide the size of the vector.
    const auto count = std::clamp<std::int32_t>(settings.get(keys::kNFreeSizeCount), 0,
                                                static_cast<std::int32_t>(kMaxFreeSizes));
    std::vector<FreeSize> sizes(count);
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        FreeSizeNumbers n{};
        for (std::size_t value = 0; value < n.size(); ++value)
            n[value] = settings.get(keys::kNFreeSize, freeSizeSuffix(i, value));
        // Any orientation number but 1 is read as landscape, and any unit number but 1 as inches.
        sizes[i] = {settings.get(keys::kNFreeSizeName, QString::number(i)),
                    n[0] == 1,
                    n[1] != 1,
                    {n[2], n[3]},
                    {n[4], n[5]},
                    {n[6], n[7]}};
        fitPaper(sizes[i].paper, sizes[i].margin, sizes[i].area);
    }
    return sizes;
}

void setFreeSizes(Settings& settings, std::span<const FreeSize> sizes) {
    // The count that is stored next must be the shortened one. Entries behind it from a longer
    // list stay in the settings, but freeSizes() does not read that far.
    sizes = sizes.first(std::min(sizes.size(), kMaxFreeSizes));
    settings.set(keys::kNFreeSizeCount, static_cast<std::int32_t>(sizes.size()));
    for (std::size_t i = 0; i < sizes.size(); ++i) {
        settings.set(keys::kNFreeSizeName, QString::number(i), sizes[i].name);
        // Fitting works on a copy, since the caller's sizes are const.
        FreeSize size = sizes[i];
        fitPaper(size.paper, size.margin, size.area);
        const FreeSizeNumbers n = numbersOf(size);
        for (std::size_t value = 0; value < n.size(); ++value)
            settings.set(keys::kNFreeSize, freeSizeSuffix(i, value), n[value]);
    }
}

void setUnit(FreeSize& size, bool inMm) {
    // The exchange stores the new unit and gives the old one. If they are equal the lengths must
    // stay, or a second call would convert them again.
    if (std::exchange(size.inMm, inMm) == inMm) return;
    constexpr double kMmPerInch = 25.4;
    // 21000 (210 mm) becomes 827 (8.27 inch), and 827 goes back to 21006: inches are the coarser
    // steps, so there and back is not exact.
    for (int* const length : {&size.paper.rwidth(), &size.paper.rheight(), &size.margin.rx(),
                              &size.margin.ry(), &size.area.rwidth(), &size.area.rheight()})
        *length = static_cast<int>(std::lround(inMm ? *length * kMmPerInch : *length / kMmPerInch));
}

bool setStandardPaper(PageSettings& page, std::int32_t code, bool landscape,
                      const Settings& settings) {
    // The code is tested before the page is touched, so a refusal leaves the page as it was.
    if (!isStandardPaper(code)) return false;
    page.paperCode = code;
    page.landscape = landscape;
    page.paper = lying(kPapers[code - 1].size, landscape);
    const PrintArea area = printArea(settings, code, landscape);
    page.area = area.size;
    page.margin = area.margin;
    return true;
}

void setFreePaper(PageSettings& page, const FreeSize& size) {
    // One inch has 1440 twips, so 0.01 inch has 14.4, and 827 becomes 11908.8, rounded to 11909.
    // Width and height are not swapped for landscape, since a free size applies as it stands.
    const auto twips = [&](int hundredths) {
        return size.inMm ? twipsFromMm100(hundredths)
                         : static_cast<int>(std::nearbyint(hundredths * 14.4));
    };
    page.paperCode = size.inMm ? kFreePaperMm : kFreePaperInch;
    page.landscape = size.landscape;
    page.paper = {twips(size.paper.width()), twips(size.paper.height())};
    page.area = {twips(size.area.width()), twips(size.area.height())};
    page.margin = {twips(size.margin.x()), twips(size.margin.y())};
    fitPaper(page.paper, page.margin, page.area);  // each was rounded
}

// Without labels or outside form design the page is the paper and the cell its area. With them the
// cell is one label, and the margins are added on both sides of it.
CanvasPage canvasPage(const PageSettings& page, Mode mode) {
    if (!page.labels.on || mode != Mode::kFormDesign) return {page.paper, page.area};
    const QSize margins(2 * page.margin.x(), 2 * page.margin.y());
    return {page.labels.size + margins, page.labels.size};
}

std::int32_t canvasGridPitch(std::int32_t index) {
    // The unit of 0.01 twip keeps the metric pitches close: 10 mm are 566.93 twips. 30 per inch
    // are 1440 / 30 = 48 twips, stored as 4800.
    constexpr std::array<std::int32_t, 14> kPitches = {56693, 28346, 5669,  28800, 24000,
                                                       19200, 18000, 16000, 14400, 12000,
                                                       9600,  9000,  7200,  4800};
    return index >= 1 && index <= std::ssize(kPitches) ? kPitches[index - 1] : 0;
}

}  // namespace designer
