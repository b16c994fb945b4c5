/*
 * Turns the twips of a page into texts for the boxes of a dialog, and the texts back into twips.
 * show() fills the texts and remembers them in shown_ together with the page; choosing a paper or
 * typing changes only the texts. readPaper() and readLabels() compare them with shown_, take the
 * remembered twips where nothing changed in the same unit, and convert the rest. The page is
 * filled even when they return a message, so callers have to look at it before they use the page.
 */
#include "designer/document/page_setup.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "designer/document/paper.h"
#include "designer/document/units.h"
#include "engine/form/number_text.h"

namespace designer {
namespace {

// Both units reach it: 39.4 inches and 1000.76 mm are 56736 twips, 1000.77 mm is already 56737.
constexpr std::int32_t kMostLength = 56736;  // twips, a little more than a metre

// An empty or unreadable margin therefore counts as no margin, while such a paper side falls below
// the least length.
double number(const QString& text) {  // 0 for none
    const auto number = ox::readNumber(text.toStdU16String());
    return number ? number->value() : 0;
}

bool within(int value, int least) {
    return value >= least && value <= kMostLength;
}
bool within(QSize size, int least) {
    return within(size.width(), least) && within(size.height(), least);
}

constexpr std::int32_t kFirstInchPaper = 9;  // the standard papers from there on

// Gives a reference, so that the same loop over both axes can read and write. That is why callers
// with a const page make a copy first.
int& side(QSize& size, int axis) {
    return axis == 0 ? size.rwidth() : size.rheight();
}
int& side(QPoint& point, int axis) {
    return axis == 0 ? point.rx() : point.ry();
}

}  // namespace

// One code is enough here: show() and chooseFreeSize() store it for inches as well, and
// readPaper() tells the two apart by the unit.
bool PageSetup::isFree() const {
    return paper == kFreePaperMm;
}

void PageSetup::choosePaper(std::int32_t code, const Settings& settings) {
    paper = code;
    if (isFree()) return chooseFreeSize(freeSize, settings);
    PageSettings page;
    // An orientation that is not known counts as landscape. If the paper is refused, its code
    // stays but unit and texts are those from before.
    if (!setStandardPaper(page, code, orientation != 1, settings)) return;
    unit = code >= kFirstInchPaper ? kInch : kMm;
    const auto text = [this](int twips) {
        return unit == kMm ? QString::number(mmFromTwips(twips))
                           : decimalText(inchesFromTwips(twips), 1, 2);
    };
    for (int axis = 0; axis < 2; ++axis) {
        const int length = side(page.paper, axis);
        const int before = side(page.margin, axis);
        size[axis] = text(length);
        margins[axis] = text(before);
        // The margin behind is not stored anywhere: it is what area and first margin leave of the
        // side.
        margins[axis + 2] = text(length - side(page.area, axis) - before);
    }
}

void PageSetup::chooseFreeSize(int index, const Settings& settings) {
    paper = kFreePaperMm;
    freeSize = index;
    std::vector<FreeSize> sizes = freeSizes(settings);
    // The paper is free by now, but without a registered size the texts, unit and orientation stay
    // as they are.
    if (index < 0 || index >= std::ssize(sizes)) return;
    FreeSize& chosen = sizes[index];
    unit = chosen.inMm ? kMm : kInch;
    orientation = chosen.landscape ? 2 : 1;
    // Registered sizes are in hundredths of their unit: 950 becomes 9.5.
    const auto text = [](int hundredths) { return decimalText(hundredths / 100.0, 1, 2); };
    for (int axis = 0; axis < 2; ++axis) {
        const int length = side(chosen.paper, axis);
        const int before = side(chosen.margin, axis);
        size[axis] = text(length);
        margins[axis] = text(before);
        // A side of 550 with an area of 500 and 25 before it leaves 25, shown as 0.25.
        margins[axis + 2] = text(length - side(chosen.area, axis) - before);
    }
}

void PageSetup::turn(int wanted, const Settings& settings) {
    orientation = wanted;
    // Choosing the paper again replaces sizes and margins that were typed. A registered size also
    // brings back its own orientation.
    if (paper != kNone) choosePaper(paper, settings);
}

// Calculated from the texts, so it follows what is being typed; it is negative when the margins
// exceed the side.
double PageSetup::area(int axis) const {
    return number(size[axis]) - number(margins[axis]) - number(margins[axis + 2]);
}

QString PageSetup::labelText(const QString& typed) const {
    bool isNumber = false;
    const double value = typed.toDouble(&isNumber);
    const int decimals = unit == kInch ? 2 : 1;
    return isNumber ? decimalText(value, decimals, decimals) : typed;
}

// Gaps lie only between labels, one fewer than there are labels. Three labels of 70 with gaps of 5
// need 220; in an area of 190 they shrink to (190 - 10) / 3 = 60. Labels that fit keep their text
// as typed. The count must be at least 1, as show() ensures.
void PageSetup::fitLabels(int axis) {
    constexpr double kNoise = 1e-6;  // of sums of decimal numbers
    const int count = labelCount[axis];
    const double gaps = (count - 1) * number(labelGap[axis]);
    if (count * number(labelSize[axis]) + gaps <= area(axis) + kNoise) return;
    labelSize[axis] = labelText(QString::number((area(axis) - gaps) / count, 'f', 9));
}

int PageSetup::twips(const QString& typed) const {
    const double length = number(typed);
    // Millimetres are rounded to hundredths first, then to twips: 12 mm is 1200 and then 680.
    return unit == kInch ? static_cast<int>(std::nearbyint(length * kTwipsPerInch))
                         : twipsFromMm100(std::nearbyint(length * 100));
}

// Reports the first fault only. Area and margin may fill the paper exactly.
QString paperFault(const PageSettings& page, std::int32_t leastSide) {
    if (!within(page.paper, leastSide)) return QStringLiteral("用紙サイズエラー");
    if (!within(page.area, leastSide)) return QStringLiteral("印字領域サイズエラー");
    if (page.paper.width() < page.area.width() + page.margin.x() ||
        page.paper.height() < page.area.height() + page.margin.y())
        return QStringLiteral("印字領域サイズ、マージンエラー");
    return {};
}

QString PageSetup::readPaper(PageSettings& page, std::int32_t leastSide) const {
    // What is not known, kNone, leaves the page's own value.
    if (paper != kNone) page.paperCode = isFree() && unit == kInch ? kFreePaperInch : paper;
    if (orientation != kNone) page.landscape = orientation != 1;
    for (int axis = 0; axis < 2; ++axis) {
        int& length = side(page.paper, axis);
        int& area = side(page.area, axis);
        int& before = side(page.margin, axis);
        // The area depends on all three texts, so one change converts the whole axis again; the
        // other axis is not affected.
        if (unit == shown_.unit && size[axis] == shown_.size[axis] &&
            margins[axis] == shown_.margins[axis] &&
            margins[axis + 2] == shown_.margins[axis + 2]) {
            PageSettings kept = shown_.page;
            length = side(kept.paper, axis);
            area = side(kept.area, axis);
            before = side(kept.margin, axis);
            continue;
        }
        // Each length is rounded on its own, so the sum can be off. A side of 257 mm is 14570
        // twips, but 7.1 mm before and the remaining 249.9 mm are 403 and 14168, together 14571;
        // the area then gives up one.
        length = twips(size[axis]);
        area = twips(QString::number(this->area(axis), 'f', 9));
        before = twips(margins[axis]);
        // Both rounded up: without a margin behind it the area would stand out by a twip.
        if (area + before == length + 1 && number(margins[axis + 2]) >= 0) --area;
    }
    return paperFault(page, leastSide);
}

QString PageSetup::readLabels(PageSettings& page) const {
    LabelSheet& sheet = page.labels;
    sheet.on = labels;
    sheet.across = labelCount[0];
    sheet.down = labelCount[1];
    for (int axis = 0; axis < 2; ++axis) {
        const auto read = [&](const QString& typed, const QString& shown, QSize kept) {
            // Unlike paper and margins, each label text is compared by itself.
            return unit == shown_.unit && typed == shown ? side(kept, axis) : twips(typed);
        };
        const LabelSheet& before = shown_.page.labels;
        side(sheet.size, axis) = read(labelSize[axis], shown_.labelSize[axis], before.size);
        side(sheet.gap, axis) = read(labelGap[axis], shown_.labelGap[axis], before.gap);
    }
    // Sizes and gaps are stored also while labels are off, but only checked when they are on.
    // Whether the labels fit the area is left to fitLabels().
    if (!sheet.on) return {};
    if (!within(sheet.size, 1)) return QStringLiteral("ラベルサイズエラー");
    if (!within(sheet.gap, 0)) return QStringLiteral("ラベル間隔エラー");
    return {};
}

void PageSetup::show(const PageSettings& page, Unit shownUnit, int decimals) {
    unit = shownUnit;
    paper = isFreePaper(page.paperCode) ? kFreePaperMm : page.paperCode;
    orientation = page.landscape ? 2 : 1;
    labelCount = {std::max(page.labels.across, 1), std::max(page.labels.down, 1)};
    const auto text = [&](int twips, int least) {
        return unit == kMm ? decimalText(mm10FromTwips(twips) / 10.0, least, 1)
                           : decimalText(static_cast<double>(twips) / kTwipsPerInch, 0, 2);
    };
    // Needed because texts lose precision: 569 twips show as 10.0 mm, which would be read back as
    // 567.
    shown_.page = page;
    PageSettings& from = shown_.page;
    for (int axis = 0; axis < 2; ++axis) {
        const int length = side(from.paper, axis);
        const int before = side(from.margin, axis);
        size[axis] = text(length, decimals);
        margins[axis] = text(before, decimals);
        margins[axis + 2] = text(length - side(from.area, axis) - before, decimals);
        labelSize[axis] = text(side(from.labels.size, axis), 0);
        labelGap[axis] = text(side(from.labels.gap, axis), 0);
    }
    // Has to come after all texts are set, since later comparisons are made with exactly these.
    shown_.unit = unit;
    shown_.size = size;
    shown_.margins = margins;
    shown_.labelSize = labelSize;
    shown_.labelGap = labelGap;
}

PageSetup shownSetup(const PageSettings& page) {
    PageSetup setup;
    setup.show(page, page.paperCode == kFreePaperInch ? PageSetup::kInch : PageSetup::kMm, 1);
    // show() leaves this switch alone, so it is set here.
    setup.labels = page.labels.on;
    return setup;
}

}  // namespace designer
