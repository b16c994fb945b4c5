/*
 * Keeps one device context for measuring and printing, and replaces it when printer or paper
 * changes. openDefault(), fit(), reopen() and find() go through open() when they need a context;
 * it gets the new one first and only then lets replace() delete the old one. take() hands
 * replace() a context from outside, while turnTo() changes the settings of the one in place.
 * paper_, turned_ and metrics_ describe dc_, so they have to change together with it.
 */
#include "designer/document/page_printer.h"

#include <array>
#include <cmath>

#include "designer-engine/call.h"
#include "designer/document/paper.h"
#include "designer/document/text_bytes.h"
#include "include/oxedit101.h"
#include "platform/gdi.h"
#include "platform/print.h"

namespace designer {
namespace {

// The platform's paper number of a paper code; the size is given where it has none.
std::int32_t platformPaper(std::int32_t code) {
    // Indexed by the code less 3: code 5 takes the third entry, 9, which is A4. Codes outside the
    // table become DMPAPER_USER.
    constexpr std::array<std::int16_t, 8> kNumbers = {8, 12, 9, 13, 11, 43, 46, 45};  // from A3 on
    const std::int32_t index = code - 3;
    return index >= 0 && index < std::ssize(kNumbers) ? kNumbers[index] : platform::DMPAPER_USER;
}

// Rounded to the nearest: 11906 twips give 2100.08, so 2100, which is 210 mm.
int tenthMm(int twips) {
    return static_cast<int>(std::lround(twips * 254.0 / 1440));
}

}  // namespace

// Each length is converted by the resolution of its own axis: 4960 dots at 600 dpi are 11904
// twips. A resolution of 0 gives 0 instead of a division by it.
PrinterMetrics printerMetrics(std::int32_t dc) {
    const auto twips = [&](int what, int resolution) {
        const std::int32_t dpi = platform::GetDeviceCaps(dc, resolution);
        return dpi > 0 ? static_cast<int>(
                             std::nearbyint(platform::GetDeviceCaps(dc, what) * 1440.0 / dpi))
                       : 0;
    };
    if (dc == 0) return {};
    return {{twips(platform::PHYSICALWIDTH, platform::LOGPIXELSX),
             twips(platform::PHYSICALHEIGHT, platform::LOGPIXELSY)},
            {twips(platform::PHYSICALOFFSETX, platform::LOGPIXELSX),
             twips(platform::PHYSICALOFFSETY, platform::LOGPIXELSY)}};
}

PagePrinter::~PagePrinter() {
    if (dc_) platform::DeleteDC(dc_);
}

bool PagePrinter::openDefault(std::int32_t form, bool landscape) {
    std::string name = platform::defaultPrinterName();
    // Forms can be edited also while the print service is away; find() is asked before printing.
    if (name.empty()) name = platform::measuringPrinterName();
    return open(form, fromBytes(name), {landscape, platform::DMPAPER_A4, {}});
}

PagePrinter::Paper PagePrinter::paperOf(const PageSettings& page) {
    // Printers take the lengths of the upright sheet.
    const QSize sheet = page.landscape ? page.paper.transposed() : page.paper;
    return {page.landscape,
            platformPaper(page.paperCode),
            {tenthMm(sheet.width()), tenthMm(sheet.height())}};
}

bool PagePrinter::turnTo(std::int32_t form, const PageSettings& page, const PageSettings& current) {
    // Left empty when the page has the paper of the current one: the stored settings then go back
    // to the context without changes.
    std::optional<Paper> wanted = paperOf(page);
    if (*wanted == paperOf(current)) wanted.reset();
    if (wanted == turned_) return true;
    const auto document = ox::findDocument(form);
    platform::DEVMODE settings = document->designer.printerSettings.value_or(platform::DEVMODE{});
    if (wanted) {
        settings.dmFields |= platform::DM_ORIENTATION | platform::DM_PAPERSIZE;
        settings.dmOrientation =
            wanted->landscape ? platform::DMORIENT_LANDSCAPE : platform::DMORIENT_PORTRAIT;
        settings.dmPaperSize = static_cast<std::int16_t>(wanted->number);
        if (wanted->number == platform::DMPAPER_USER) {
            settings.dmFields |= platform::DM_PAPERLENGTH | platform::DM_PAPERWIDTH;
            settings.dmPaperWidth = static_cast<std::int16_t>(wanted->tenthMm.width());
            settings.dmPaperLength = static_cast<std::int16_t>(wanted->tenthMm.height());
        }
    }
    // turned_ changes only after success, so that a failed turn is tried again by the next call.
    if (platform::ResetDC(dc_, &settings) == 0) return false;
    turned_ = wanted;
    metrics_ = printerMetrics(dc_);
    return true;
}

bool PagePrinter::fit(std::int32_t form, const PageSettings& page) {
    const Paper paper = paperOf(page);
    // The size counts too. A context of openDefault() has none, so the first page with a size gets
    // a new one.
    return paper == paper_ || open(form, name_, paper);
}

bool PagePrinter::reopen(std::int32_t form, const QString& name) {
    const Paper a4{false, platform::DMPAPER_A4, {}};
    // The copy is needed: open() takes a reference, and replace() clears paper_ before open()
    // stores the paper there.
    return open(form, name, paper_.number ? Paper(paper_) : a4);
}

bool PagePrinter::find(std::int32_t form) {
    if (chosen_) return true;
    const QString name = fromBytes(platform::defaultPrinterName());
    return !name.isEmpty() && (name == name_ || reopen(form, name));
}

bool PagePrinter::open(std::int32_t form, const QString& name, const Paper& paper) {
    if (name.isEmpty()) return false;
    const std::int32_t dc = blyGetPrinterDC(
        form, toBytes(name).constData(),
        paper.landscape ? platform::DMORIENT_LANDSCAPE : platform::DMORIENT_PORTRAIT, paper.number,
        paper.tenthMm.width(), paper.tenthMm.height());
    if (dc == 0) return false;
    replace(name, dc);
    // Only after replace(), which marks the paper as unknown.
    paper_ = paper;
    return true;
}

void PagePrinter::take(const QString& name, std::int32_t dc) {
    chosen_ = true;
    replace(name, dc);
}

void PagePrinter::replace(const QString& name, std::int32_t dc) {
    // The context is owned here. A dialog may hand back the one already in use, which must stay
    // alive.
    if (dc_ && dc_ != dc) platform::DeleteDC(dc_);
    name_ = name;
    dc_ = dc;
    paper_ = {};
    turned_.reset();
    metrics_ = printerMetrics(dc);
}

void PagePrinter::passOn(std::int32_t form, std::int32_t next) {
    const auto before = ox::findDocument(form);
    const auto after = ox::findDocument(next);
    if (!before || !after) return;
    after->designer.printerSettings = before->designer.printerSettings;
    after->designer.printerName = before->designer.printerName;
    constexpr std::uint32_t kOfOneForm =
        platform::DM_COPIES | platform::DM_DUPLEX | platform::DM_COLOR | platform::DM_DEFAULTSOURCE;
    auto& settings = after->designer.printerSettings;
    // Without such choices the context suits the next form as well, and paper_ stays known.
    if (!settings || !(settings->dmFields & kOfOneForm)) return;
    // A member of DEVMODE counts only while its bit is set, so the values themselves can stay.
    settings->dmFields &= ~kOfOneForm;
    paper_ = {};  // the context has them too: the next form takes another one
}

int PagePrinter::copies(std::int32_t form) {
    return ox::findDocument(form)->designer.printerCopies;
}

std::int32_t PagePrinter::dpi() const {
    return dc_ ? platform::GetDeviceCaps(dc_, platform::LOGPIXELSX) : 0;
}

}  // namespace designer
