// Settings that the original platform keeps in its registry and user profile, in the files of
// settings_file.h:
//
//     [HKEY_LOCAL_MACHINE\Software\Oxel\OxrSvc]
//     MemSize=4
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/settings_file.h"

namespace platform::inline oxlayer {

enum HKEY : std::uint32_t { HKEY_CURRENT_USER = 0x80000001, HKEY_LOCAL_MACHINE = 0x80000002 };

std::optional<std::string> registryValue(HKEY root, std::string_view key, std::string_view name);
// Writes to the user's file.
bool setRegistryValue(HKEY root, std::string_view key, std::string_view name,
                      std::string_view value);

}  // namespace platform::inline oxlayer
