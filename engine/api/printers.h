// Questions about the printers of the machine, and their settings by number. Names are in code page
// 932. An empty printer name is the default printer where it may be left out.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace ox {

// Texts: 1 the server of a printer, 2 its print processor, 3 its data type; 4 all print servers, 5
// the print processors of the server `name`, 6 the data types of "server,processor". Lists have
// commas. kOk also when there is nothing to tell, and then leaves the text empty.
std::int32_t getPrinterText(const std::string& name, std::int32_t id, std::string& text);
std::int32_t setPrinterText(const std::string& printer, std::int32_t id, std::string_view text);

// Numbers: 1 spooling (1 none, 2 prints at once, 3 after the last page), and 0 or 1 for 2 holding
// documents that do not match, 3 spooled documents first, 4 keeping printed documents, 5 advanced
// features.
std::int32_t getPrinterNumber(const std::string& printer, std::int32_t id);
std::int32_t setPrinterNumber(const std::string& printer, std::int32_t id, std::int32_t value);

std::int32_t getPrinterNames(std::string& names);

// The printer's own settings as of devModeText. kNoPrinterSettings.
std::int32_t getPrinterSettings(const std::string& printer, std::string& text);

// Lets the user edit settings, those of the file when it has some, and keeps them there: 1, or
// kSettingsCancelled and others below 0.
std::int32_t makeSettingsFile(const std::string& printer, std::string_view path);

}  // namespace ox
