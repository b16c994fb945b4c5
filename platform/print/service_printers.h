// The printers of the print service. Nothing here waits long for a service that is missing or
// hangs, and the list of printers is remembered.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace platform::inline oxlayer {

struct SheetPoints {
    double width = 0;
    double height = 0;
};
// Alike but for printers that take any size in between.
struct SheetRange {
    SheetPoints least;
    SheetPoints most;
};

// The service's words for the numbers of dmDuplex from 1 on.
inline constexpr std::array<const char*, 3> kSides = {"one-sided", "two-sided-long-edge",
                                                      "two-sided-short-edge"};

struct ServicePrinter {
    std::string name;    // UTF-8
    std::string server;  // empty for this machine
    bool colour = false;
    bool grey = false;       // unless colours are asked for
    std::int16_t sides = 1;  // as dmDuplex, unless another is asked for
    std::int32_t maxCopies = 1;
    std::int32_t resolution = 600;  // dots per inch of its pages, unless others are asked for
    std::vector<std::int32_t> resolutions;  // that can be asked for
    std::string media;                      // the default paper by its standard name
    std::int32_t margin = 423;              // 0.01 mm, the narrowest of the four
    std::vector<std::string> papers;        // by their standard names; empty when it does not tell
    std::vector<SheetRange> sheets;         // their sizes, as they lie in it
    std::vector<std::string> trays;         // likewise
    bool duplex = false;
};

struct ServicePrinters {
    bool answered = true;  // false: a service has printers, but nobody knows them now
    std::vector<ServicePrinter> printers;
    std::string defaultName;  // empty without printers
};

std::shared_ptr<const ServicePrinters> servicePrinters();
// They are known for some seconds: the next call asks the service anew. False where that would tell
// nothing new.
bool forgetServicePrinters();

// What the printer's driver calls its colours as a "ColorModel"; empty where it has none.
std::string colourModel(const std::string& printer);

}  // namespace platform::inline oxlayer
