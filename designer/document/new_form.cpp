/*
 * Builds the page and the file details of a new form from the settings, and stores those of a
 * given form there for the next one. Each reading function has a keepForNewForms as its
 * counterpart with the same keys, so a value that is added to one side belongs in the other too.
 * The stored paper is used only if it passes a check; otherwise a standard paper takes its place.
 */
#include "designer/document/new_form.h"

#include <algorithm>

#include "designer/document/page_setup.h"
#include "designer/document/paper.h"
#include "designer/document/setting_keys.h"

namespace designer {
namespace {

constexpr std::int32_t kFirstSectionHeight = 2880;
constexpr std::int32_t kA4 = 5;

}  // namespace

QString sectionKey(int number) {
    return QStringLiteral("ｾｸｼｮﾝ%1").arg(number);
}

PageSettings newPage(FormKind kind, const Settings& settings) {
    PageSettings page;
    const std::int32_t paper = settings.get(keys::kPaperSize);
    const bool landscape = settings.get(keys::kPaperOrient) != 1;
    page.paperCode = paper;
    page.landscape = landscape;
    // Filled in before the check, because paperFault() judges the whole page.
    page.paper = {settings.get(keys::kPaperWidth), settings.get(keys::kPaperHeight)};
    page.area = {settings.get(keys::kDrawWidth), settings.get(keys::kDrawHeight)};
    page.margin = {settings.get(keys::kDrawMarginX), settings.get(keys::kDrawMarginY)};
    // The margins of a sheet of labels are for labels only.
    const bool asKept =
        paperFault(page).isEmpty() && (!settings.get(keys::kLabelPrint) || isFreePaper(paper));
    // First the stored paper code with its standard measures, then A4 if that code has none to
    // give. The orientation is kept in both cases.
    if (!asKept && !setStandardPaper(page, paper, landscape, settings))
        setStandardPaper(page, kA4, landscape, settings);
    page.canvasGridIndexX = settings.get(keys::kGridWidthIndex);
    page.canvasGridIndexY = settings.get(keys::kGridHeightIndex);
    // Only the index is stored; the pitch follows from it.
    page.canvasGridPitch = {canvasGridPitch(page.canvasGridIndexX),
                            canvasGridPitch(page.canvasGridIndexY)};
    if (kind == FormKind::kVariable) {
        page.key = sectionKey(1);
        // Must come after the paper is settled. The section never exceeds the print area: an area
        // 2000 high gives 2000, one of 16000 gives 2880.
        page.sectionHeight = std::min(kFirstSectionHeight, page.area.height());
    }
    return page;
}

void keepForNewForms(const PageSettings& page, Settings& settings) {
    settings.set(keys::kPaperSize, page.paperCode);
    // newPage() takes any value but 1 as landscape.
    settings.set(keys::kPaperOrient, page.landscape ? 2 : 1);
    settings.set(keys::kPaperWidth, page.paper.width());
    settings.set(keys::kPaperHeight, page.paper.height());
    settings.set(keys::kDrawWidth, page.area.width());
    settings.set(keys::kDrawHeight, page.area.height());
    settings.set(keys::kDrawMarginX, page.margin.x());
    settings.set(keys::kDrawMarginY, page.margin.y());
    settings.set(keys::kGridWidthIndex, page.canvasGridIndexX);
    settings.set(keys::kGridHeightIndex, page.canvasGridIndexY);
    // newPage() needs this to tell whether the stored margins were made for labels. The grid of
    // labels itself is not kept.
    settings.set(keys::kLabelPrint, page.labels.on);
}

FileInfo newFileInfo(const Settings& settings) {
    FileInfo info;
    info.lineHeadKinsoku = settings.get(keys::kKinsokuCharHead);
    info.lineEndKinsoku = settings.get(keys::kKinsokuCharTail);
    info.colour = settings.get(keys::kColorMode);
    info.highSpeedPrint = settings.get(keys::kPrintMode);
    info.patternText = settings.get(keys::kFontPath);
    return info;
}

void keepForNewForms(const FileInfo& info, Settings& settings) {
    settings.set(keys::kColorMode, info.colour);
    settings.set(keys::kPrintMode, info.highSpeedPrint);
    settings.set(keys::kFontPath, info.patternText);
    settings.set(keys::kKinsokuCharHead, info.lineHeadKinsoku);
    settings.set(keys::kKinsokuCharTail, info.lineEndKinsoku);
}

}  // namespace designer
