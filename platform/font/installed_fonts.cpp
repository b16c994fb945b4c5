#include "platform/font/installed_fonts.h"

#include <fontconfig/fontconfig.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <map>
#include <memory>
#include <new>
#include <optional>
#include <set>
#include <span>
#include <stdexcept>
#include <string_view>
#include <utility>

#include "platform/account.h"
#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/font.h"
#include "platform/font/cache_file.h"
#include "platform/free_memory.h"

namespace platform::inline oxlayer {

namespace {

constexpr const char* kFile = "fonts";
constexpr const char* kNotListed = "fonts cannot be listed";
constexpr std::string_view kFormat = "oxfonts 7\n";
// Every part of the kept list begins with a letter that tells what it is and ends with a zero; a
// family lasts until the next name, a font's keys until the next font.
constexpr char kName = 'N', kFont = 'F', kKey = 'K', kEnd = '\0';

constexpr std::u16string_view kKatakana =  // of U+FF61..U+FF9F
    u"。「」、・ヲァィゥェォャュョッーアイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホ"
    u"マミムメ"
    u"モヤユヨラリルレロワン゛゜";

int numberOf(FcPattern* pattern, const char* object, int fallback) {
    int value = fallback;
    FcPatternGetInteger(pattern, object, 0, &value);
    return value;
}

// The name in code page 932, or nothing when it does not fit a LOGFONT with "@" before it.
std::string storableName(std::u16string_view name) {
    std::string bytes = cp932FromUtf16(name);
    const bool isWhole = utf16From932(bytes) == name;
    return isWhole && bytes.size() < sizeof(LOGFONT::lfFaceName) - 1 ? bytes : std::string();
}

std::string textOf(FcPattern* font, const char* object, int index) {
    FcChar8* text = nullptr;
    if (FcPatternGetString(font, object, index, &text) != FcResultMatch) return {};
    return reinterpret_cast<const char*>(text);
}

// Programs read the tables of a face, which the older PostScript formats do not have. Coloured
// pictures, as of emoji, are "scalable" but no outlines.
bool isListed(FcPattern* font) {
    const std::string format = textOf(font, FC_FONTFORMAT, 0);
    FcBool outlined = FcFalse, variable = FcFalse;
    FcPatternGetBool(font, FC_OUTLINE, 0, &outlined);
    FcPatternGetBool(font, FC_VARIABLE, 0, &variable);
    return (format == "TrueType" || format == "CFF") && outlined && !variable;
}

// A family with this font alone. It has no key where the font has no name.
FontFamily familyOf(FcPattern* font) {
    FontFamily family;
    bool hasJapaneseName = false;
    std::vector<std::u16string> keys;
    for (int i = 0;; ++i) {
        const std::string text = textOf(font, FC_FAMILY, i);
        if (text.empty()) break;
        const std::u16string name = utf16FromUtf8(text);
        keys.push_back(fontNameKey(name));
        const bool isJapanese = textOf(font, FC_FAMILYLANG, i) == "ja";
        if (family.name.empty() || (isJapanese && !hasJapaneseName))
            if (std::string bytes = storableName(name); !bytes.empty()) {
                family.name = bytes;
                hasJapaneseName = isJapanese;
            }
    }
    family.members.push_back({.path = textOf(font, FC_FILE, 0),
                              .index = numberOf(font, FC_INDEX, 0),
                              .weight = numberOf(font, FC_WEIGHT, FC_WEIGHT_REGULAR),
                              .italic = numberOf(font, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN,
                              .keys = std::move(keys)});
    return family;
}

std::vector<FontFamily> listFonts(FcConfig* config) {
    FcPattern* wanted = FcPatternCreate();
    FcObjectSet* objects =
        FcObjectSetBuild(FC_FILE, FC_INDEX, FC_FAMILY, FC_FAMILYLANG, FC_WEIGHT, FC_SLANT, FC_WIDTH,
                         FC_FONTFORMAT, FC_OUTLINE, FC_VARIABLE, nullptr);
    if (!wanted || !objects) throw std::bad_alloc();
    // Of one name for several families the first file's counts; fontconfig gives them in the order
    // of the folders, which is no order at all.
    std::map<std::pair<std::string, int>, FontFamily> fonts;
    if (FcFontSet* found = FcFontList(config, wanted, objects)) {
        for (FcPattern* pattern : std::span(found->fonts, static_cast<std::size_t>(found->nfont))) {
            if (!isListed(pattern)) continue;
            FontFamily font = familyOf(pattern);
            const InstalledFont& file = font.members.front();
            if (!file.keys.empty()) fonts[{file.path, file.index}] = std::move(font);
        }
        FcFontSetDestroy(found);
    }
    FcObjectSetDestroy(objects);
    FcPatternDestroy(wanted);

    std::map<std::u16string, FontFamily> byKey;
    for (auto& [file, font] : fonts) {
        const auto [family, isNew] = byKey.try_emplace(font.key(), font);
        if (!isNew) family->second.members.push_back(font.members.front());
    }
    std::vector<FontFamily> families;
    for (auto& [key, family] : byKey) families.push_back(std::move(family));
    return families;
}

std::string variable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// What tells fontconfig where to look.
std::string surroundings() {
    std::string text;
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_DATA_DIRS",
                             "FONTCONFIG_FILE", "FONTCONFIG_PATH", "FONTCONFIG_SYSROOT"})
        text += variable(name) + '\t';
    return text += '\n';
}

// Without the last "/", as fontconfig names folders.
std::string parentOf(const std::string& path) {
    return path.substr(0, path.rfind('/'));
}

std::set<std::string> watchedPaths(FcConfig* config) {
    std::set<std::string> paths;
    const auto add = [&](FcStrList* list, bool files) {
        if (!list) return;
        while (const FcChar8* entry = FcStrListNext(list)) {
            const std::string path = reinterpret_cast<const char*>(entry);
            if (!files) {
                paths.insert(path);
                continue;
            }
            paths.insert(parentOf(path));
            // Those of packages are replaced and not edited, which shows in their folder.
            const std::unique_ptr<char, decltype(&std::free)> file(
                ::realpath(path.c_str(), nullptr), std::free);
            const std::string folder = file ? parentOf(file.get()) : "";
            paths.insert(folder.ends_with("/conf.avail") ? folder : path);
        }
        FcStrListDone(list);
    };
    add(FcConfigGetConfigFiles(config), true);
    add(FcConfigGetConfigDirs(config), false);
    add(FcConfigGetFontDirs(config), false);
    const std::string own = homeFolder("XDG_CONFIG_HOME", ".config") + "/fontconfig";
    paths.insert({own, homeFolder() + "/.fonts.conf"});
    if (::access(own.c_str(), F_OK) == 0) paths.insert({own + "/conf.d", own + "/fonts.conf"});
    return paths;
}

// What the list is made of, in front of it when it is kept.
std::string originOf(FcConfig* config, std::time_t start) {
    std::string origin = std::string(kFormat) + std::to_string(start) + '\n' + surroundings();
    for (const std::string& path : watchedPaths(config))
        origin += path + '\t' + stampOf(path) + '\n';
    return origin += '\n';
}

// Where fontconfig cannot read its own file it goes on with what it was built with.
bool isByItsFile(FcConfig* config) {
    const std::unique_ptr<FcChar8, decltype(&FcStrFree)> own(FcConfigGetFilename(config, nullptr),
                                                             FcStrFree);
    if (!own) return true;  // there is none
    FcStrList* const files = FcConfigGetConfigFiles(config);
    if (!files) throw std::bad_alloc();
    bool found = false;
    while (const FcChar8* file = FcStrListNext(files))
        found = found || std::strcmp(reinterpret_cast<const char*>(file),
                                     reinterpret_cast<const char*>(own.get())) == 0;
    FcStrListDone(files);
    return found;
}

struct ReadFonts {
    std::shared_ptr<FcConfig> config;
    std::string origin;
    std::vector<FontFamily> families;
};

ReadFonts readOnce() {
    constexpr std::size_t kOpenAtOnce = 5;
    constexpr std::size_t kRoom = 8 << 20;
    constexpr std::size_t kSmallParts = 1 << 19;  // without which it crashes
    const auto requireDescriptors = [] {
        if (!hasFreeDescriptors(kOpenAtOnce)) throw std::bad_alloc();
    };
    requireDescriptors();
    const std::time_t start = std::time(nullptr);
    ReadFonts fonts = withFreeMemory(kRoom, [start] {
        const MemoryReserve reserve(kSmallParts);
        const std::shared_ptr<FcConfig> config(FcInitLoadConfigAndFonts(), [](FcConfig* read) {
            if (read) FcConfigDestroy(read);
        });
        if (!config) throw std::bad_alloc();
        if (!isByItsFile(config.get())) throw std::runtime_error(kNotListed);
        std::vector<FontFamily> families = listFonts(config.get());
        return ReadFonts{config, originOf(config.get(), start), std::move(families)};
    });
    requireDescriptors();  // other threads take some meanwhile
    return fonts;
}

// Fontconfig takes what it cannot read as missing and tells nobody. So its answer counts when it is
// the one that is known, or the same twice. What changes after the first time shows in its origin.
ReadFonts readFonts(const std::vector<FontFamily>& known) {
    ReadFonts fonts = readOnce();
    if (fonts.families != known && readOnce().families != fonts.families)
        throw std::runtime_error(kNotListed);
    return fonts;
}

// Takes the text up to the separator and the separator itself.
std::string_view next(std::string_view& text, char separator) {
    const std::size_t end = std::min(text.find(separator), text.size());
    const std::string_view part = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return part;
}

template <typename Number>
Number takeNumber(std::string_view& text, char separator) {
    const std::string_view part = next(text, separator);
    Number number = 0;
    std::from_chars(part.data(), part.data() + part.size(), number);
    return number;
}

std::string textOf(const std::vector<FontFamily>& families) {
    std::string text;
    for (const FontFamily& family : families) {
        (text += kName).append(family.name) += kEnd;
        for (const InstalledFont& font : family.members) {
            (text += kFont)
                .append(std::to_string(font.index) + ' ' + std::to_string(font.weight) + ' ')
                .append(font.italic ? "1 " : "0 ")
                .append(font.path) += kEnd;
            for (const std::u16string& key : font.keys)
                (text += kKey).append(utf8FromUtf16(key)) += kEnd;
        }
    }
    return text;
}

std::vector<FontFamily> familiesIn(std::string_view text) {
    std::vector<FontFamily> families;
    while (!text.empty()) {
        std::string_view part = next(text, kEnd);
        const char kind = part.front();
        part.remove_prefix(1);
        if (kind == kName) {
            families.emplace_back().name = part;
        } else if (kind == kKey) {
            families.back().members.back().keys.push_back(utf16FromUtf8(part));
        } else {
            InstalledFont& font = families.back().members.emplace_back();
            font.index = takeNumber<int>(part, ' ');
            font.weight = takeNumber<int>(part, ' ');
            font.italic = takeNumber<int>(part, ' ') != 0;
            font.path = part;
        }
    }
    return families;
}

// Whether the settings and folders are as an origin tells.
bool isAsIn(std::string_view origin) {
    if (!origin.starts_with(kFormat)) return false;
    origin.remove_prefix(kFormat.size());
    const std::int64_t start = takeNumber<std::int64_t>(origin, '\n');
    const std::string around = surroundings();
    if (!origin.starts_with(around)) return false;
    origin.remove_prefix(around.size());
    for (std::string_view line; !(line = next(origin, '\n')).empty();) {
        const std::string_view watched = next(line, '\t');
        if (stampOf(std::string(watched)) != line) return false;
        // What came within the same step of the file system's clock may be missing in the list,
        // which shows once that is over.
        constexpr std::int64_t kStep = 2;
        const std::int64_t stepEnd = takeNumber<std::int64_t>(line, '.') + kStep;
        if (stepEnd >= start && stepEnd < std::time(nullptr)) return false;
    }
    return true;
}

}  // namespace

std::vector<FontFamily> fontsWith(char32_t character, FcConfig* config, const char* family,
                                  const char* language) {
    FcPattern* const wanted = FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, family, FC_LANG,
                                             FcTypeString, language, nullptr);
    if (!wanted) throw std::bad_alloc();
    FcConfigSubstitute(config, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result = FcResultNoMatch;
    FcFontSet* const fonts = FcFontSort(config, wanted, FcFalse, nullptr, &result);
    FcPatternDestroy(wanted);
    if (!fonts) throw std::bad_alloc();
    std::vector<FontFamily> found;
    for (FcPattern* pattern : std::span(fonts->fonts, static_cast<std::size_t>(fonts->nfont))) {
        FcCharSet* characters = nullptr;
        if (!isListed(pattern) ||
            FcPatternGetCharSet(pattern, FC_CHARSET, 0, &characters) != FcResultMatch ||
            !FcCharSetHasChar(characters, character))
            continue;
        FontFamily font = familyOf(pattern);
        if (!font.members.front().keys.empty()) found.push_back(std::move(font));
    }
    FcFontSetDestroy(fonts);
    return found;
}

std::u16string fontNameKey(std::u16string_view name) {
    std::u16string key;
    for (char16_t c : name) {
        if (c == u' ' || c == u'\u3000') continue;
        if (c >= 0xFF01 && c <= 0xFF5E) c = static_cast<char16_t>(c - 0xFEE0);
        if (c >= u'A' && c <= u'Z') c = static_cast<char16_t>(c + 32);
        if (!key.empty() && (c == 0xFF9E || c == 0xFF9F)) {
            // The voiced signs follow their plain one: ka, ga; ha, ba, pa.
            key.back() = static_cast<char16_t>(key.back() + (c - 0xFF9D));
            continue;
        }
        if (c >= 0xFF61 && c <= 0xFF9D) c = kKatakana[c - 0xFF61];
        key += c;
    }
    return key;
}

InstalledFonts::InstalledFonts(const InstalledFonts* earlier) {
    if (const auto cached = readCacheFile(kFile); cached && isAsIn(*cached)) {
        std::string_view text = *cached;
        origin_ = next(text, kEnd);
        families_ = familiesIn(text);
    } else {
        ReadFonts fonts = readFonts({});
        origin_ = std::move(fonts.origin);
        families_ = std::move(fonts.families);
        if (!families_.empty()) writeCacheFile(kFile, origin_ + kEnd + textOf(families_));
    }
    if (earlier) {
        std::vector<FontFamily> all;
        std::ranges::set_union(families_, earlier->families_, std::back_inserter(all), {},
                               &FontFamily::key, &FontFamily::key);
        families_ = std::move(all);
    }
    for (std::size_t i = 0; i < families_.size(); ++i)
        for (const InstalledFont& font : families_[i].members)
            for (const std::u16string& key : font.keys) places_.emplace(key, i);
}

bool InstalledFonts::isCurrent() const {
    return isAsIn(origin_);
}

std::string InstalledFonts::edition() const {
    return checkOf(origin_.substr(origin_.find('\n', kFormat.size())) + textOf(families_));
}

std::shared_ptr<FcConfig> InstalledFonts::readConfig() const {
    return readFonts(families_).config;
}

const FontFamily* InstalledFonts::find(const std::u16string& key) const {
    const auto place = places_.find(key);
    return place == places_.end() ? nullptr : &families_[place->second];
}

}  // namespace platform::inline oxlayer
