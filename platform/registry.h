// Settings that the original platform keeps in its registry and user profile, in text files with
// [sections] and name=value lines:
//
//     [HKEY_LOCAL_MACHINE\Software\Oxel\OxrSvc]
//     MemSize=4
//
// The user's file (~/.config/oxelreport/settings.ini) comes before the machine's
// (/etc/oxelreport/settings.ini). OXELREPORT_SETTINGS names one file to use in place of both.
// Section and value names ignore the case of ASCII letters. Files are read again when they change.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace platform::inline oxlayer {

enum HKEY : std::uint32_t { HKEY_CURRENT_USER = 0x80000001, HKEY_LOCAL_MACHINE = 0x80000002 };

std::optional<std::string> registryValue(HKEY root, std::string_view key, std::string_view name);
// Writes to the user's file.
bool setRegistryValue(HKEY root, std::string_view key, std::string_view name,
                      std::string_view value);

// Settings of this layer itself, such as [Printing] BuiltInPrinter=0.
std::optional<std::string> layerSetting(std::string_view section, std::string_view name);

// Small letters for A to Z: names of settings and printers are compared so.
std::string lowered(std::string_view text);

}  // namespace platform::inline oxlayer
