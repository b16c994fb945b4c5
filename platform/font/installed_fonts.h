// The fonts that fontconfig knows. Reading its configuration takes longer than making a page, so
// the list is kept in the user's cache folder until a font or the configuration changes.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

typedef struct _FcConfig FcConfig;
typedef struct _FcPattern FcPattern;

namespace platform::inline oxlayer {

struct InstalledFont {
    std::string path;
    int index = 0;
    int weight = 0;  // of fontconfig
    bool italic = false;

    bool operator==(const InstalledFont&) const = default;
};

struct FontFamily {
    std::string name;    // code page 932; empty when it has none that a LOGFONT can hold
    std::u16string key;  // that of its first name
    std::vector<InstalledFont> members;

    bool operator==(const FontFamily&) const = default;
};

// Scalable fonts with the tables that programs read.
class InstalledFonts {
  public:
    // Families that are gone since an earlier look stay in the list: their folder may be away for a
    // moment, and others would take their place unnoticed.
    explicit InstalledFonts(const InstalledFonts* earlier = nullptr);

    // By any of its names, see fontNameKey().
    std::optional<FontFamily> find(std::u16string_view key) const;
    std::vector<FontFamily> families() const;  // in the order of their keys
    bool empty() const;
    // Another one after each change of a font folder or the configuration.
    std::string edition() const;
    // The settings and folders that the list is made of, and whether they are still the same.
    const std::string& origin() const { return origin_; }
    static bool isCurrent(std::string_view origin);
    bool operator==(const InstalledFonts& other) const { return list_ == other.list_; }

    // For questions that the list does not answer: fontconfig's settings and fonts as they are now.
    std::shared_ptr<FcConfig> readConfig() const;

  private:
    std::string origin_;
    // Made for being searched as it is: most processes ask for two families.
    std::string list_;
};

// A font as fontconfig describes it.
bool isListed(FcPattern* font);
InstalledFont installedFontOf(FcPattern* font);
std::string textOf(FcPattern* font, const char* object, int index);

// Names are alike when they differ only in the width of their characters, in case and spaces.
std::u16string fontNameKey(std::u16string_view name);

}  // namespace platform::inline oxlayer
