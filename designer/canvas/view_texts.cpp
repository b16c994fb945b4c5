/*
 * Builds the short texts that tell a place, the size of the page and the state of the view. All
 * three read the page settings of the document, where the grid index of each axis decides between
 * millimetres and grid lines. The pitch is in hundredths of a twip, so lengths in twips are
 * multiplied by 100 before they are divided by it. The two axes are worked out apart and may use
 * different units.
 */
#include "designer/canvas/view_texts.h"

#include <algorithm>

#include "designer/canvas/geometry.h"
#include "designer/document/units.h"

namespace designer {
namespace {

// Canvas grids of 10, 5 and 1 mm are named by their length, the others by lines to an inch.
int pitchInMm(int index) {
    // 0 means a grid that is not metric; callers use it as a condition.
    return index == 1 ? 10 : index == 2 ? 5 : index == 3 ? 1 : 0;
}

QString pitchName(int index, const char* unit) {
    if (const int mm = pitchInMm(index)) return QString::number(mm) + "mm";
    const QString lines = QString::fromLatin1(pitchText(index));
    return lines.isEmpty() ? QString() : lines + unit;
}

QString placeOnCanvasGrid(int place, int length, int pitch, int index) {
    if (pitch < 1) return QStringLiteral("0");
    const int lines = static_cast<int>(std::int64_t{length} * 100 / pitch);
    // Half a pitch more makes the division below round to the nearest line: place 900 gives 118346
    // / 56693 = 2, which is "20mm" on the grid of 10 mm.
    const auto hundredths = static_cast<std::int64_t>(std::nearbyint(place * 100.0 + pitch / 2.0));
    const int line = static_cast<int>(std::clamp<std::int64_t>(hundredths / pitch, 0, lines));
    const int mm = pitchInMm(index);
    return mm ? QString::number(line * mm) + "mm" : QString::number(line);
}

int sizeOnCanvasGrid(int length, int pitch, int index) {
    if (pitchInMm(index)) return mmFromTwips(length);
    return pitch < 1 ? 0 : rounded(length * 100.0 / pitch);
}

}  // namespace

QString placeText(const Document& document, QPoint place) {
    const PageSettings& page = document.pageSettings();
    const QSize cell = document.canvasPage().cell;
    return "(" +
           placeOnCanvasGrid(place.x(), cell.width(), page.canvasGridPitch.width(),
                             page.canvasGridIndexX) +
           "," +
           placeOnCanvasGrid(place.y(), cell.height(), page.canvasGridPitch.height(),
                             page.canvasGridIndexY) +
           ")";
}

QString sizeText(const Document& document) {
    const PageSettings& page = document.pageSettings();
    const QSize cell = document.canvasPage().cell;
    return QStringLiteral("%1 x %2")
        .arg(sizeOnCanvasGrid(cell.width(), page.canvasGridPitch.width(), page.canvasGridIndexX))
        .arg(sizeOnCanvasGrid(cell.height(), page.canvasGridPitch.height(), page.canvasGridIndexY));
}

QString viewSummary(const Document& document) {
    const PageSettings& page = document.pageSettings();
    // Codes begin at 1 and the table at 0. A code outside of the range gets an empty name instead
    // of a read beyond the table.
    const bool known = page.paperCode >= kFirstPaper && page.paperCode <= kFreePaperInch;
    const QString paper =
        known ? QString::fromUtf8(papers()[static_cast<std::size_t>(page.paperCode - 1)].name)
              : QString();
    // The first arg() fills %1 to %4 at once, the next ones %5 and %6 in turn. The "%" between
    // these two stays as the percent sign of the zoom.
    return QStringLiteral("%1 %2  %3 %4  %5%%6")
        .arg(paper, page.landscape ? QStringLiteral("横") : QStringLiteral("縦"),
             pitchName(page.canvasGridIndexX, "CPI"), pitchName(page.canvasGridIndexY, "LPI"))
        .arg(document.zoom())
        .arg(page.labels.on ? QStringLiteral("    ﾗﾍﾞﾙ印刷") : QString());
}

}  // namespace designer
