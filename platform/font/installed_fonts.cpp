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
constexpr std::string_view kFormat = "oxfonts 4\n";
// Every part of the list begins with the first character and one that tells what it is; a family
// lasts until the next name.
constexpr char kPart = '\0';
constexpr std::string_view kName{"\0N", 2}, kKey{"\0K", 2}, kFont{"\0F", 2}, kEnd{"\0\n", 2};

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
    const bool kept = utf16From932(bytes) == name;
    return kept && bytes.size() < sizeof(LOGFONT::lfFaceName) - 1 ? bytes : std::string();
}

// A family while its fonts come in.
struct Gathered {
    std::string name;
    std::vector<std::u16string> keys;
    std::vector<InstalledFont> members;
};

// Nothing for a font without a name.
Gathered familyOf(FcPattern* pattern) {
    Gathered family;
    for (int i = 0;; ++i) {
        const std::string text = textOf(pattern, FC_FAMILY, i);
        if (text.empty()) return family;
        const std::u16string name = utf16FromUtf8(text);
        family.keys.push_back(fontNameKey(name));
        if (family.name.empty() || textOf(pattern, FC_FAMILYLANG, i) == "ja")
            if (std::string bytes = storableName(name); !bytes.empty()) family.name = bytes;
    }
}

std::string listOf(const std::map<std::u16string, Gathered>& families) {
    std::string list;
    for (const auto& [first, family] : families) {
        list.append(kName).append(family.name);
        for (const std::u16string& key : family.keys) list.append(kKey).append(utf8FromUtf16(key));
        for (const InstalledFont& font : family.members)
            list.append(kFont)
                .append(std::to_string(font.index) + ' ' + std::to_string(font.weight) + ' ')
                .append(font.italic ? "1 " : "0 ")
                .append(font.path);
    }
    return list.append(kEnd);
}

std::string listFonts(FcConfig* config) {
    FcPattern* wanted = FcPatternCreate();
    FcObjectSet* objects =
        FcObjectSetBuild(FC_FILE, FC_INDEX, FC_FAMILY, FC_FAMILYLANG, FC_WEIGHT, FC_SLANT, FC_WIDTH,
                         FC_FONTFORMAT, FC_SCALABLE, FC_VARIABLE, nullptr);
    if (!wanted || !objects) throw std::bad_alloc();
    // Of one name for several families the first file's counts; fontconfig gives them in the order
    // of the folders, which is no order at all.
    std::map<std::pair<std::string, int>, FcPattern*> files;
    std::map<std::u16string, Gathered> families;
    if (FcFontSet* fonts = FcFontList(config, wanted, objects)) {
        for (FcPattern* pattern : std::span(fonts->fonts, static_cast<std::size_t>(fonts->nfont))) {
            if (isListed(pattern))
                files[{textOf(pattern, FC_FILE, 0), numberOf(pattern, FC_INDEX, 0)}] = pattern;
        }
        for (const auto& [file, pattern] : files) {
            Gathered family = familyOf(pattern);
            if (family.keys.empty()) continue;
            const std::u16string first = family.keys.front();
            families.try_emplace(first, std::move(family))
                .first->second.members.push_back(installedFontOf(pattern));
        }
        FcFontSetDestroy(fonts);
    }
    FcObjectSetDestroy(objects);
    FcPatternDestroy(wanted);
    return listOf(families);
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
    std::string list;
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
        std::string list = listFonts(config.get());
        return ReadFonts{config, originOf(config.get(), start), std::move(list)};
    });
    requireDescriptors();  // other threads take some meanwhile
    return fonts;
}

// Fontconfig takes what it cannot read as missing and tells nobody. So its answer counts when it is
// the one that is known, or the same twice. What changes after the first time shows in its origin.
ReadFonts readFonts(const std::string& known) {
    ReadFonts fonts = readOnce();
    if (fonts.list != known && readOnce().list != fonts.list) throw std::runtime_error(kNotListed);
    return fonts;
}

// Takes the text up to the separator and the separator itself.
std::string_view next(std::string_view& text, char separator) {
    const std::size_t end = std::min(text.find(separator), text.size());
    const std::string_view part = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return part;
}

// After its origin.
std::string currentList() {
    if (auto kept = readCacheFile(kFile); kept && InstalledFonts::isCurrent(*kept))
        return *std::move(kept);
    const ReadFonts fonts = readFonts("");
    std::string all = fonts.origin + fonts.list;
    if (fonts.list != kEnd) writeCacheFile(kFile, all);
    return all;
}

template <typename Number>
Number takeNumber(std::string_view& text, char separator) {
    const std::string_view part = next(text, separator);
    Number number = 0;
    std::from_chars(part.data(), part.data() + part.size(), number);
    return number;
}

// The family whose name the list begins with.
FontFamily read(std::string_view list) {
    FontFamily family;
    next(list, kPart);
    for (bool first = true; !list.empty();) {
        const std::string_view kind = list.substr(0, 1);
        std::string_view part = next(list, kPart).substr(1);
        if (kind == kFont.substr(1)) {
            InstalledFont& font = family.members.emplace_back();
            font.index = takeNumber<int>(part, ' ');
            font.weight = takeNumber<int>(part, ' ');
            font.italic = takeNumber<int>(part, ' ') != 0;
            font.path = part;
        } else if (kind == kKey.substr(1)) {
            if (family.key.empty()) family.key = utf16FromUtf8(part);
        } else if (first && kind == kName.substr(1)) {
            family.name = part;
            first = false;
        } else {
            break;  // the next family, or the end
        }
    }
    return family;
}

// The families by their keys, each as it stands in the list.
std::map<std::u16string, std::string_view> partsOf(std::string_view list) {
    std::map<std::u16string, std::string_view> parts;
    list.remove_suffix(kEnd.size());
    for (std::size_t at = list.find(kName); at != list.npos;) {
        const std::size_t end = list.find(kName, at + 1);
        const std::string_view part = list.substr(at, end - at);
        parts.emplace(read(part).key, part);
        at = end;
    }
    return parts;
}

}  // namespace

// Programs read the tables of a face, which the older PostScript formats do not have.
bool isListed(FcPattern* font) {
    const std::string format = textOf(font, FC_FONTFORMAT, 0);
    FcBool scalable = FcFalse, variable = FcFalse;
    FcPatternGetBool(font, FC_SCALABLE, 0, &scalable);
    FcPatternGetBool(font, FC_VARIABLE, 0, &variable);
    return (format == "TrueType" || format == "CFF") && scalable && !variable;
}

InstalledFont installedFontOf(FcPattern* font) {
    return {.path = textOf(font, FC_FILE, 0),
            .index = numberOf(font, FC_INDEX, 0),
            .weight = numberOf(font, FC_WEIGHT, FC_WEIGHT_REGULAR),
            .italic = numberOf(font, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN};
}

std::string textOf(FcPattern* font, const char* object, int index) {
    FcChar8* text = nullptr;
    if (FcPatternGetString(font, object, index, &text) != FcResultMatch) return {};
    return reinterpret_cast<const char*>(text);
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

InstalledFonts::InstalledFonts(const InstalledFonts* earlier) : list_(currentList()) {
    const std::size_t start = list_.find(kPart);
    origin_ = list_.substr(0, start);
    list_.erase(0, start);
    if (!earlier) return;
    auto parts = partsOf(list_);
    parts.merge(partsOf(earlier->list_));
    std::string all;
    for (const auto& [key, part] : parts) all.append(part);
    list_ = all.append(kEnd);
}

bool InstalledFonts::isCurrent(std::string_view origin) {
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

std::string InstalledFonts::edition() const {
    return checkOf(origin_.substr(origin_.find('\n', kFormat.size())) + list_);
}

std::shared_ptr<FcConfig> InstalledFonts::readConfig() const {
    return readFonts(list_).config;
}

bool InstalledFonts::empty() const {
    return list_ == kEnd;
}

std::optional<FontFamily> InstalledFonts::find(std::u16string_view key) const {
    const std::string wanted = std::string(kKey) + utf8FromUtf16(key) + kPart;
    const void* const found = ::memmem(list_.data(), list_.size(), wanted.data(), wanted.size());
    if (!found) return std::nullopt;
    const auto at = static_cast<std::size_t>(static_cast<const char*>(found) - list_.data());
    return read(std::string_view(list_).substr(list_.rfind(kName, at)));
}

std::vector<FontFamily> InstalledFonts::families() const {
    std::vector<FontFamily> families;
    for (const auto& [key, part] : partsOf(list_)) families.push_back(read(part));
    return families;
}

}  // namespace platform::inline oxlayer
