/*
 * Turns printer settings into comma text and back, and merges one DEVMODE into another. kItems
 * ties each place in the text to a field and its mark in dmFields; writing, parsing and merging
 * walk it in the same order. A value counts only where its mark is set, so an empty item and an
 * unmarked field mean the same.
 */
#include "engine/job/printer_settings.h"

#include <algorithm>
#include <charconv>
#include <cstring>

namespace ox {
namespace {

using platform::DEVMODE;

struct Item {
    std::uint32_t bit;
    std::int16_t DEVMODE::*field;
};

// The order is the text format itself: an entry moved or put in between changes the meaning of
// texts that callers hold.
constexpr Item kItems[] = {{platform::DM_ORIENTATION, &DEVMODE::dmOrientation},
                           {platform::DM_PAPERSIZE, &DEVMODE::dmPaperSize},
                           {platform::DM_PAPERLENGTH, &DEVMODE::dmPaperLength},
                           {platform::DM_PAPERWIDTH, &DEVMODE::dmPaperWidth},
                           {platform::DM_SCALE, &DEVMODE::dmScale},
                           {platform::DM_COPIES, &DEVMODE::dmCopies},
                           {platform::DM_DEFAULTSOURCE, &DEVMODE::dmDefaultSource},
                           {platform::DM_PRINTQUALITY, &DEVMODE::dmPrintQuality},
                           {platform::DM_COLOR, &DEVMODE::dmColor},
                           {platform::DM_DUPLEX, &DEVMODE::dmDuplex},
                           {platform::DM_YRESOLUTION, &DEVMODE::dmYResolution},
                           {platform::DM_TTOPTION, &DEVMODE::dmTTOption},
                           {platform::DM_COLLATE, &DEVMODE::dmCollate}};

// As the leading number of the item, cut to 16 bits.
std::int16_t numberOf(std::string_view item) {
    // from_chars takes neither blanks nor a plus sign. Without digits the number stays 0; 70000 is
    // cut to 4464.
    item.remove_prefix(std::min(item.find_first_not_of(" \t"), item.size()));
    if (item.starts_with('+')) item.remove_prefix(1);
    std::int64_t number = 0;
    std::from_chars(item.data(), item.data() + item.size(), number);
    return static_cast<std::int16_t>(number);
}

bool looksLikeNumber(std::string_view item) {
    // Looks at the first character only, which must exist.
    return std::string_view(" \t+-0123456789").find(item.front()) != std::string_view::npos;
}

}  // namespace

std::string devModeText(const DEVMODE& settings) {
    std::string text;
    for (const Item& item : kItems) {
        if (&item != kItems) text += ',';
        if (settings.dmFields & item.bit) text += std::to_string(settings.*item.field);
    }
    return text;
}

std::string nextItem(std::string_view& text) {
    constexpr std::size_t kLongestItem = 515;
    std::string item;
    bool quoted = false;
    while (!text.empty()) {
        const char c = text.front();
        text.remove_prefix(1);
        if (c == ',' && !quoted) break;
        // Past the longest item characters are dropped but still read, so that the next call
        // starts after the comma.
        if (c == '"')
            quoted = !quoted;
        else if (item.size() < kLongestItem)
            item += c;
    }
    return item;
}

std::optional<DEVMODE> parseDevModeText(std::string_view text) {
    DEVMODE settings;
    for (const Item& item : kItems) {
        const std::string number = nextItem(text);
        // A text that ends early gives empty items here, so the rest stays unmarked.
        if (number.empty()) continue;
        if (!looksLikeNumber(number)) return std::nullopt;
        settings.*item.field = numberOf(number);
        settings.dmFields |= item.bit;
    }
    return settings;
}

void addSettings(const DEVMODE& more, DEVMODE& settings) {
    settings.dmFields |= more.dmFields;
    for (const Item& item : kItems)
        if (more.dmFields & item.bit) settings.*item.field = more.*item.field;
}

void applySettings(const DEVMODE& settings, DEVMODE& printer) {
    // Otherwise the printer's own marks would stay beside the new ones.
    printer.dmFields = 0;
    addSettings(settings, printer);
}

bool applySettingsFile(std::span<const std::uint8_t> file, DEVMODE& printer) {
    DEVMODE saved;
    if (file.size() < sizeof saved) return false;
    // Copied, since the bytes of a file need not be aligned for the record. What follows the
    // record is not read.
    std::memcpy(&saved, file.data(), sizeof saved);
    if (saved.dmSpecVersion != printer.dmSpecVersion ||
        saved.dmDriverVersion != printer.dmDriverVersion || saved.dmSize != printer.dmSize ||
        saved.dmDriverExtra != printer.dmDriverExtra)
        return false;
    printer = saved;
    return true;
}

}  // namespace ox
