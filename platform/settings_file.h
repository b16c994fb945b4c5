// The text files that settings of the libraries are kept in (the designer has its own:
// designer/document/settings.h), with [sections] and name=value lines. The user's file
// (~/.config/oxelreport/settings.ini) comes before the machine's (/etc/oxelreport/settings.ini).
// OXELREPORT_SETTINGS names one file to use in place of both. Section and value names ignore the
// case of ASCII letters. Files are read again when they change. One that this account may not read
// counts as absent, which is told once on standard error.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform::inline oxlayer {

// Such as "0" for [Printing] BuiltInPrinter=0.
std::optional<std::string> layerSetting(std::string_view section, std::string_view name);

std::string userSettingsFile();  // empty where there is none
// Settings name programs that are run. Besides the file that the environment names and that of the
// machine, whose folder only administrators can write, those of the user and of root count, in
// folders of theirs.
bool mayUseSettings(const std::string& path);
// The text of such a file once it has this value. None for what could not be read out of it.
std::optional<std::string> withSetting(std::string text, std::string_view section,
                                       std::string_view name, std::string_view value);

// Small letters for A to Z: names of settings and printers are compared so.
std::string lowered(std::string_view text);

}  // namespace platform::inline oxlayer
