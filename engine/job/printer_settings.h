// Printer settings as callers carry them: thirteen numbers between commas, empty where they do not
// matter. "1,9,,,,1,,,,,,," is upright, A4 and one copy; the tenth is duplex. Or a file with the
// settings record of a printer, as its dialog left it.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "platform/print.h"

namespace ox {

// Marks of what says how large a sheet is.
constexpr std::uint32_t kSizeFields =
    platform::DM_PAPERSIZE | platform::DM_PAPERWIDTH | platform::DM_PAPERLENGTH;

std::string devModeText(const platform::DEVMODE& settings);

// Takes the item before the next comma off the text. Commas may stand in double quotes, which go.
std::string nextItem(std::string_view& text);

// The settings named by the text, marked in dmFields. Numbers may stand in double quotes. Nothing
// for a text that is none, such as the name of a file that is not there.
std::optional<platform::DEVMODE> parseDevModeText(std::string_view text);

// Puts the marked settings among the others.
void addSettings(const platform::DEVMODE& more, platform::DEVMODE& settings);

// Gives the printer's record these settings and marks them alone: the others are the printer's own.
void applySettings(const platform::DEVMODE& settings, platform::DEVMODE& printer);

// The same from a settings file; false when another printer driver or version wrote it.
bool applySettingsFile(std::span<const std::uint8_t> file, platform::DEVMODE& printer);

}  // namespace ox
