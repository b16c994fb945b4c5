// The fonts that fontconfig knows. Reading its configuration takes longer than making a page, so
// the list is kept in the user's cache folder until a font or the configuration changes.
#pragma once

#include <string>
#include <vector>

namespace platform::inline oxlayer {

struct InstalledFont {
    struct Name {
        std::string text;
        bool japanese = false;
        bool operator==(const Name&) const = default;
    };
    std::string path;
    int index = 0;
    int weight = 0;  // of fontconfig
    bool italic = false;
    std::vector<Name> families;

    bool operator==(const InstalledFont&) const = default;
};

// Scalable ones with the tables that programs read, in the order of their files.
std::vector<InstalledFont> installedFonts();

}  // namespace platform::inline oxlayer
