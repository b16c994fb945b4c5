#include "platform/font/installed_fonts.h"

#include <fontconfig/fontconfig.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <memory>
#include <new>
#include <optional>
#include <set>
#include <string_view>

#include "platform/files.h"
#include "platform/registry.h"

namespace platform::inline oxlayer {

namespace {

constexpr std::string_view kFormat = "oxfonts 1\n";

struct DestroyConfig {
    void operator()(FcConfig* config) const { FcConfigDestroy(config); }
};

std::string textOf(FcPattern* pattern, const char* object, int index) {
    FcChar8* text = nullptr;
    if (FcPatternGetString(pattern, object, index, &text) != FcResultMatch) return {};
    return reinterpret_cast<const char*>(text);
}

int numberOf(FcPattern* pattern, const char* object, int fallback) {
    int value = fallback;
    FcPatternGetInteger(pattern, object, 0, &value);
    return value;
}

std::vector<InstalledFont> listFonts(FcConfig* config) {
    std::vector<InstalledFont> result;
    FcPattern* wanted = FcPatternBuild(nullptr, FC_SCALABLE, FcTypeBool, FcTrue, FC_VARIABLE,
                                       FcTypeBool, FcFalse, nullptr);
    FcObjectSet* objects = FcObjectSetBuild(FC_FILE, FC_INDEX, FC_FAMILY, FC_FAMILYLANG, FC_WEIGHT,
                                            FC_SLANT, FC_WIDTH, FC_FONTFORMAT, nullptr);
    if (FcFontSet* fonts = FcFontList(config, wanted, objects)) {
        for (int i = 0; i < fonts->nfont; ++i) {
            FcPattern* pattern = fonts->fonts[i];
            // Programs read the tables of a face, which the older PostScript formats do not have.
            const std::string format = textOf(pattern, FC_FONTFORMAT, 0);
            if (format != "TrueType" && format != "CFF") continue;
            InstalledFont& font = result.emplace_back();
            font.path = textOf(pattern, FC_FILE, 0);
            font.index = numberOf(pattern, FC_INDEX, 0);
            font.weight = numberOf(pattern, FC_WEIGHT, FC_WEIGHT_REGULAR);
            font.italic = numberOf(pattern, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN;
            for (int name = 0;; ++name) {
                std::string text = textOf(pattern, FC_FAMILY, name);
                if (text.empty()) break;
                font.families.push_back(
                    {std::move(text), textOf(pattern, FC_FAMILYLANG, name) == "ja"});
            }
        }
        FcFontSetDestroy(fonts);
    }
    FcObjectSetDestroy(objects);
    FcPatternDestroy(wanted);
    // The order of the list is that of the folders, which is no order at all.
    std::sort(result.begin(), result.end(), [](const InstalledFont& a, const InstalledFont& b) {
        return a.path != b.path ? a.path < b.path : a.index < b.index;
    });
    return result;
}

std::string variable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// What tells fontconfig where to look.
std::string surroundings() {
    std::string text;
    for (const char* name : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "FONTCONFIG_FILE",
                             "FONTCONFIG_PATH", "FONTCONFIG_SYSROOT"})
        text += variable(name) + '\t';
    return text += '\n';
}

// When a file or folder was changed; a missing one may come.
std::string stampOf(const std::string& path) {
    struct stat info {};
    if (::stat(path.c_str(), &info) != 0) return "-";
    return std::to_string(info.st_mtim.tv_sec) + '.' + std::to_string(info.st_mtim.tv_nsec);
}

std::set<std::string> watchedPaths(FcConfig* config) {
    std::set<std::string> paths;
    const auto add = [&](FcStrList* list, bool files) {
        if (!list) return;
        while (const FcChar8* entry = FcStrListNext(list)) {
            const std::string path = reinterpret_cast<const char*>(entry);
            paths.insert(path);
            if (files) paths.insert(path.substr(0, path.rfind('/')));
        }
        FcStrListDone(list);
    };
    add(FcConfigGetConfigFiles(config), true);
    add(FcConfigGetConfigDirs(config), false);
    add(FcConfigGetFontDirs(config), false);
    std::string own = variable("XDG_CONFIG_HOME");
    if (own.empty()) own = homeFolder() + "/.config";
    for (const std::string& path : {own + "/fontconfig", own + "/fontconfig/conf.d",
                                    own + "/fontconfig/fonts.conf", homeFolder() + "/.fonts.conf"})
        paths.insert(path);
    return paths;
}

std::string cacheFolder() {
    const std::string folder = variable("XDG_CACHE_HOME");
    return (folder.empty() ? homeFolder() + "/.cache" : folder) + "/oxelreport";
}

void keep(FcConfig* config, const std::vector<InstalledFont>& fonts) {
    std::string text(kFormat);
    text += surroundings();
    for (const std::string& path : watchedPaths(config)) text += path + '\t' + stampOf(path) + '\n';
    text += '\n';
    for (const InstalledFont& font : fonts) {
        text += font.path + '\t' + std::to_string(font.index) + '\t' + std::to_string(font.weight) +
                '\t' + (font.italic ? '1' : '0');
        for (const auto& [name, japanese] : font.families)
            text += (japanese ? "\tj" : "\t ") + name;
        text += '\n';
    }
    const std::string folder = cacheFolder();
    for (std::size_t slash = folder.find('/', 1);; slash = folder.find('/', slash + 1)) {
        ::mkdir(folder.substr(0, slash).c_str(), 0700);  // those that exist refuse
        if (slash == std::string::npos) break;
    }
    replaceFile(folder + "/fonts", text, FileUse::Output);  // without it the next start is slower
}

// Takes the text up to the separator and the separator itself.
std::string_view next(std::string_view& text, char separator) {
    const std::size_t end = std::min(text.find(separator), text.size());
    const std::string_view part = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return part;
}

bool toNumber(std::string_view text, int& number) {
    const char* end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, number);
    return error == std::errc() && stop == end;
}

std::optional<std::vector<InstalledFont>> keptFonts() {
    const std::string path = cacheFolder() + "/fonts";
    struct stat info {};
    if (::stat(path.c_str(), &info) != 0 || info.st_uid != ::geteuid()) return std::nullopt;
    const auto content = readFile(path);
    if (!content) return std::nullopt;
    std::string_view text(reinterpret_cast<const char*>(content->data()), content->size());
    const std::string head = std::string(kFormat) + surroundings();
    if (!text.starts_with(head)) return std::nullopt;
    text.remove_prefix(head.size());
    for (std::string_view line; !(line = next(text, '\n')).empty();) {
        const std::string_view watched = next(line, '\t');
        if (stampOf(std::string(watched)) != line) return std::nullopt;
    }
    std::vector<InstalledFont> fonts;
    while (!text.empty()) {
        std::string_view line = next(text, '\n');
        InstalledFont& font = fonts.emplace_back();
        font.path = next(line, '\t');
        int italic = 0;
        if (!toNumber(next(line, '\t'), font.index) || !toNumber(next(line, '\t'), font.weight) ||
            !toNumber(next(line, '\t'), italic))
            return std::nullopt;
        font.italic = italic != 0;
        while (!line.empty()) {
            const std::string_view name = next(line, '\t');
            if (name.size() < 2) return std::nullopt;
            font.families.push_back({std::string(name.substr(1)), name[0] == 'j'});
        }
    }
    if (fonts.empty()) return std::nullopt;
    return fonts;
}

}  // namespace

std::vector<InstalledFont> installedFonts() {
    if (auto fonts = keptFonts()) return *std::move(fonts);
    const std::unique_ptr<FcConfig, DestroyConfig> config(FcInitLoadConfigAndFonts());
    if (!config) throw std::bad_alloc();
    std::vector<InstalledFont> fonts = listFonts(config.get());
    const auto fitsALine = [](std::string_view text) {
        return text.find_first_of("\t\n") == std::string_view::npos;
    };
    if (!fonts.empty() && std::ranges::all_of(fonts, [&](const InstalledFont& font) {
            return fitsALine(font.path) &&
                   std::ranges::all_of(font.families, fitsALine, &InstalledFont::Name::text);
        }))
        keep(config.get(), fonts);
    return fonts;
}

}  // namespace platform::inline oxlayer
