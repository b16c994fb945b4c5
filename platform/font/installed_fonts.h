// The fonts that fontconfig knows. Reading its configuration takes longer than making a page, so
// the list is kept in the user's cache folder until a font or the configuration changes.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

typedef struct _FcConfig FcConfig;

namespace platform::inline oxlayer {

struct InstalledFont {
    std::string path;
    int index = 0;
    int weight = 0;  // of fontconfig
    bool italic = false;
    // See fontNameKey(): that of the family comes first, then its own ones, such as "Gothic Light".
    std::vector<std::u16string> keys;

    bool operator==(const InstalledFont&) const = default;
};

struct FontFamily {
    std::string name;  // code page 932; empty when it has none that a LOGFONT can hold
    std::vector<InstalledFont> members;

    const std::u16string& key() const { return members.front().keys.front(); }

    bool operator==(const FontFamily&) const = default;
};

// Scalable fonts with the tables that programs read, as they were at one moment.
class InstalledFonts {
  public:
    // Families that are gone since an earlier look stay in the list: their folder may be away for a
    // moment, and others would take their place unnoticed.
    explicit InstalledFonts(const InstalledFonts* earlier = nullptr);

    // Whether fontconfig's settings and the font folders are still the same.
    bool isCurrent() const;
    // The family with a font of this name, or null.
    const FontFamily* find(const std::u16string& key) const;
    std::vector<FontFamily> families() const { return families_; }  // in the order of their keys
    // Another one after each change of a font folder or the configuration.
    std::string edition() const;
    // For questions that the list does not answer: fontconfig's settings and fonts as they are now.
    std::shared_ptr<FcConfig> readConfig() const;

  private:
    std::string origin_;  // the settings and folders that the list is made of
    std::vector<FontFamily> families_;
    std::unordered_map<std::u16string, std::size_t> places_;  // of the families, by all keys
};

// The fonts with a character, each as a family of its own, in the order in which fontconfig prefers
// them to such a family ("serif") in a language.
std::vector<FontFamily> fontsWith(char32_t character, FcConfig* config, const char* family,
                                  const char* language);

// Names are alike when they differ only in the width of their characters, in case and spaces.
std::u16string fontNameKey(std::u16string_view name);

}  // namespace platform::inline oxlayer
