/*
 * Translates between printer settings, paper codes, CUPS media names and the sheets a printer
 * lists. Settings become an upright sheet in portraitSheet(), which the other functions turn or
 * match against the printer; names go the opposite way through paperOfMedia() and setPaper().
 * Three units meet here: 0.1 mm in SheetSize and the settings, 0.01 mm in CUPS and points in the
 * printer's list.
 */
#include "platform/print/paper.h"

#include <cups/cups.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

namespace platform::inline oxlayer {

namespace {

struct KnownPaper {
    std::int16_t code;
    SheetSize size;
    const char* name;
};

// The first match wins in each search. Codes 46 and 69 are wider than high even without landscape,
// which is why asNamed() exists.
constexpr KnownPaper kPapers[] = {
    {1, {2159, 2794}, "Letter"},
    {3, {2794, 4318}, "Tabloid"},
    {5, {2159, 3556}, "Legal"},
    {7, {1842, 2667}, "Executive"},
    {8, {2970, 4200}, "A3"},
    {9, {2100, 2970}, "A4"},
    {11, {1480, 2100}, "A5"},
    {12, {2570, 3640}, "B4 (JIS)"},
    {13, {1820, 2570}, "B5 (JIS)"},
    {20, {1048, 2413}, "封筒 10号"},
    {27, {1100, 2200}, "封筒 DL"},
    {28, {1620, 2290}, "封筒 C5"},
    {43, {1000, 1480}, "はがき"},
    {45, {2540, 2794}, "10×11インチ"},
    {46, {3810, 2794}, "15×11インチ"},
    {66, {4200, 5940}, "A2"},
    {69, {2000, 1480}, "往復はがき"},
    {70, {1050, 1480}, "A6"},
    {71, {2400, 3320}, "封筒 角形2号"},
    {72, {2160, 2770}, "封筒 角形3号"},
    {73, {1200, 2350}, "封筒 長形3号"},
    {74, {900, 2050}, "封筒 長形4号"},
    {88, {1280, 1820}, "B6 (JIS)"},
};
constexpr SheetSize kA4 = {2100, 2970};

// A known code wins over any width and length. Otherwise each given side replaces that of A4 by
// itself: a width of 1000 alone gives 1000 × 2970.
SheetSize portraitSheet(const DEVMODE& settings) {
    const std::int16_t code = settings.dmFields & DM_PAPERSIZE ? settings.dmPaperSize : 0;
    SheetSize size = kA4;
    for (const KnownPaper& paper : kPapers)
        if (paper.code == code) return paper.size;
    if ((settings.dmFields & DM_PAPERWIDTH) && settings.dmPaperWidth > 0)
        size.width = settings.dmPaperWidth;
    if ((settings.dmFields & DM_PAPERLENGTH) && settings.dmPaperLength > 0)
        size.height = settings.dmPaperLength;
    return size;
}

SheetSize turned(const SheetSize& sheet) {
    return {sheet.height, sheet.width};
}

// Standard names are those of upright sheets.
SheetSize asNamed(const SheetSize& sheet) {
    // The reply card, 2000 × 1480 here, has its standard name as 1480 × 2000 and is turned. A4 on
    // its side has none and stays upright.
    return mediaName(turned(sheet)).starts_with("custom") ? sheet : turned(sheet);
}

const pwg_media_t* sizeOfMedia(const std::string& media) {
    if (media.empty()) return nullptr;
    const pwg_media_t* const size = pwgMediaForPWG(media.c_str());
    return size ? size : pwgMediaForPPD(media.c_str());
}

}  // namespace

SheetSize sheetOf(const DEVMODE& settings) {
    SheetSize size = portraitSheet(settings);
    if ((settings.dmFields & DM_ORIENTATION) && settings.dmOrientation == DMORIENT_LANDSCAPE)
        std::swap(size.width, size.height);
    return size;
}

std::optional<OwnSheet> ownSheet(const ServicePrinter& printer, const DEVMODE& settings) {
    constexpr double kPoints = 72 / 254.0;
    constexpr double kTolerance = 2;
    // Tries the sheet as given and as named among fixed sizes, then as given and turned among all,
    // ranges included. A4 comes to 595.28 × 841.89 points; a printer that lists 595 × 842 is
    // within the tolerance, and its own numbers are the result.
    const SheetSize given = portraitSheet(settings), page = sheetOf(settings);
    // Trays hold listed papers, also of a printer that takes any size in between.
    for (const auto& [sheet, isListed] :
         {std::pair{given, true}, {asNamed(given), true}, {given, false}, {turned(given), false}})
        for (const auto& [least, most] : printer.sheets) {
            if (isListed && (least.width < most.width || least.height < most.height)) continue;
            const double width = sheet.width * kPoints, height = sheet.height * kPoints;
            SheetPoints own{std::clamp(width, least.width, most.width),
                            std::clamp(height, least.height, most.height)};
            if (std::abs(own.width - width) >= kTolerance ||
                std::abs(own.height - height) >= kTolerance)
                continue;
            // `own` lies as in the printer, the page as the settings want it. For A4 landscape
            // 2100 differs from 2970, so 595 × 842 becomes 842 × 595.
            if (sheet.width != page.width) std::swap(own.width, own.height);
            return OwnSheet{sheet, own};
        }
    return std::nullopt;
}

std::string mediaName(const SheetSize& sheet) {
    // CUPS counts in 0.01 mm, hence the factor of 10. Without an answer the name is that of A4.
    const pwg_media_t* const media = pwgMediaForSize(sheet.width * 10, sheet.height * 10);
    return media && media->pwg ? media->pwg : "iso_a4_210x297mm";
}

SheetSize sheetInPrinter(const ServicePrinter& printer, const DEVMODE& settings) {
    if (const auto own = ownSheet(printer, settings)) return own->inPrinter;
    if (printer.sheets.empty()) return asNamed(portraitSheet(settings));
    // The printer has sheets but not this one. Its default goes through settings of its own, so
    // the caller's stay as they are, and an unknown default becomes A4.
    DEVMODE defaults;
    setPaper(printer.media, defaults);
    return portraitSheet(defaults);
}

std::string mediaInTray(const SheetSize& sheet, const std::string& tray) {
    // A4 from tray-1 gives {media-size={x-dimension=21000 y-dimension=29700} media-source=tray-1}.
    return "{media-size={x-dimension=" + std::to_string(sheet.width * 10) +
           " y-dimension=" + std::to_string(sheet.height * 10) + "} media-source=" + tray + "}";
}

std::string paperName(std::int16_t code) {
    for (const KnownPaper& paper : kPapers)
        if (paper.code == code) return paper.name;
    return {};
}

std::vector<std::int16_t> knownPapers() {
    std::vector<std::int16_t> codes;
    for (const KnownPaper& paper : kPapers) codes.push_back(paper.code);
    return codes;
}

std::int16_t paperOfMedia(const std::string& media) {
    const pwg_media_t* const size = sizeOfMedia(media);
    if (!size) return 0;
    // Inches do not come out even in either unit.
    constexpr int kNear = 10;
    for (const KnownPaper& paper : kPapers)
        if (std::abs(size->width - paper.size.width * 10) <= kNear &&
            std::abs(size->length - paper.size.height * 10) <= kNear)
            return paper.code;
    return 0;
}

void setPaper(const std::string& media, DEVMODE& settings) {
    settings.dmFields |= DM_PAPERSIZE;
    settings.dmPaperSize = paperOfMedia(media);
    if (settings.dmPaperSize) return;
    // A4 stands until the size proves usable, so each early return leaves a valid paper. Sides
    // above 327670, which is 3.2767 m, would not fit the 16-bit fields.
    settings.dmPaperSize = DMPAPER_A4;
    constexpr int kLongest = 0x7FFF * 10;
    const pwg_media_t* const size = sizeOfMedia(media);
    if (!size || size->width <= 0 || size->length <= 0 || size->width > kLongest ||
        size->length > kLongest)
        return;
    settings.dmFields |= DM_PAPERWIDTH | DM_PAPERLENGTH;
    // This code is not in kPapers, so portraitSheet() goes on to the width and length. A sheet of
    // 10160 × 15240 is stored as 1016 × 1524.
    settings.dmPaperSize = DMPAPER_USER;
    settings.dmPaperWidth = static_cast<std::int16_t>(size->width / 10);
    settings.dmPaperLength = static_cast<std::int16_t>(size->length / 10);
}

}  // namespace platform::inline oxlayer
