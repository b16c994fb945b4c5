/*
 * Moves the designer's options between the settings store and one plain struct, and checks the
 * text of an era. A single list of key and member pairs serves both directions; print areas and
 * free sizes have functions of their own and are handled beside it. Storing compares each value
 * with what the settings hold at that moment, not with what was read earlier.
 */
#include "designer/window/designer_options.h"

#include <QDate>
#include <QRegularExpression>

#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"

namespace designer {
namespace {

// Runs work(key, member) for everything that is one setting.
template <class Work, class SomeOptions>
void visit(SomeOptions& options, const Work& work) {
    // SomeOptions is deduced as const when storing and as non-const when reading, so one list does
    // for both. An option missing here is neither read nor stored.
    work(keys::kWorkDirectory, options.workFolder);
    work(keys::kImageDir, options.imageFolder);
    work(keys::kPartsDir, options.partsFolder);
    work(keys::kReportDefineFile, options.reportFile);
    work(keys::kLabelDefineFile, options.labelFile);
    work(keys::kUndoBufferSize, options.undoSize);
    work(keys::kPrintSenyouMode, options.printsOnly);
    work(keys::kPictureSize, options.canvasPaper);
    work(keys::kColorGrid, options.canvasGridColour);
    work(keys::kColorPaper, options.paperColour);
    work(keys::kFieldNameDraw, options.fieldNames);
    work(keys::kKeyFieldDraw, options.keyFields);
    work(keys::kPrinterDpi, options.printerDpi);
    work(keys::kOverFlowNumField, options.numbersFill);
    work(keys::kOverFlowCharField, options.textsAreCut);
    work(keys::kDataReadErrorHide, options.hidesReadErrors);
    work(keys::kGridLinePrint, options.printsCanvasGrid);
    work(keys::kFieldNamePrint, options.printsFieldNames);
    work(keys::kPrinterInfoGet, options.copiesPrinterSettings);
    work(keys::kEraName, options.era);
}

}  // namespace

DesignerOptions readOptions(const Settings& settings) {
    DesignerOptions options;
    visit(options, [&](const auto& key, auto& value) { value = settings.get(key); });
    // areas is indexed by paper code - 1, so the last standard code lands on its last element;
    // false and true are index 0 and 1, upright and landscape.
    for (int paper = kFirstPaper; paper <= kLastStandardPaper; ++paper)
        for (const bool landscape : {false, true})
            options.areas[paper - 1][landscape] = printArea(settings, paper, landscape);
    options.freeSizes = freeSizes(settings);
    return options;
}

// Only what differs: another designer may have set the rest.
void storeOptions(const DesignerOptions& options, Settings& settings) {
    visit(options, [&](const auto& key, const auto& value) {
        if (settings.get(key) != value) settings.set(key, value);
    });
    for (int paper = kFirstPaper; paper <= kLastStandardPaper; ++paper)
        for (const bool landscape : {false, true}) {
            const PrintArea& area = options.areas[paper - 1][landscape];
            const PrintArea before = printArea(settings, paper, landscape);
            if (area.size != before.size || area.margin != before.margin)
                setPrintArea(settings, paper, landscape, area);
        }
    // Vectors compare by count and order too, so merely reordering the sizes stores them again.
    if (options.freeSizes != freeSizes(settings)) setFreeSizes(settings, options.freeSizes);
}

// The dots of the pattern count characters and byteLength counts bytes: the sign must be one
// character of 2 bytes, the name two characters of 4 bytes together. "20190230:R:令:令和" fits the
// pattern but fails at the date. Empty text passes.
bool isEra(const QString& text) {
    static const QRegularExpression parts("^(\\d{8}):[A-Z]:(.):(..)$");
    const auto match = parts.match(text);
    return text.isEmpty() || (match.hasMatch() && byteLength(match.captured(2)) == 2 &&
                              byteLength(match.captured(3)) == 4 &&
                              QDate::fromString(match.captured(1), "yyyyMMdd").isValid());
}

}  // namespace designer
