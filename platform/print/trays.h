// The trays of a printer. Print services name them; printer settings hold numbers that callers keep
// whatever the printer: 1 and 2 are its first and second cassette, 4 is fed by hand.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace platform::inline oxlayer {

struct Tray {
    std::int16_t code = 0;
    std::string keyword;  // the print service's name
};

// Every tray twice: first all with the numbers that they are offered with, then all with their
// earlier ones, when most trays by hand counted as cassettes. Settings that were stored then still
// find their tray, unless its number now means another.
std::vector<Tray> numberedTrays(const std::vector<std::string>& keywords);

// As people call it, in UTF-8.
std::string trayName(const Tray& tray);

}  // namespace platform::inline oxlayer
