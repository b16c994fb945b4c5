/*
 * Keeps fontconfig from offering a very large number of system fonts to the program.
 * limitWindowFonts gathers the families that the application's own fonts name, and windowFonts
 * loads a fresh configuration and drops the fonts that match neither these nor the generic and
 * Japanese fallbacks. Only then is the configuration made the current one. When something fails on
 * the way, the current one stays as it was.
 */
#include "designer/window/window_fonts.h"

#include <fontconfig/fontconfig.h>

#include <QApplication>
#include <QFontDatabase>
#include <algorithm>
#include <set>
#include <span>

namespace designer {
namespace {

using Pattern = std::unique_ptr<FcPattern, decltype(&FcPatternDestroy)>;

const FcChar8* bytesOf(const char* text) {
    return reinterpret_cast<const FcChar8*>(text);
}

// As fontconfig compares them.
QStringList familiesOf(const FcPattern* pattern) {
    // Spaces and case are removed on both sides of the later comparison, so "Noto Sans" and
    // "notosans" are the same family.
    QStringList families;
    FcChar8* name = nullptr;
    for (int i = 0; FcPatternGetString(pattern, FC_FAMILY, i, &name) == FcResultMatch; ++i)
        families += QString::fromUtf8(reinterpret_cast<const char*>(name)).remove(' ').toLower();
    return families;
}

// With the families that stand in for it. Null without memory.
Pattern requestFor(FcConfig* config, const char* family, const char* language = nullptr) {
    Pattern pattern(FcPatternCreate(), FcPatternDestroy);
    // The language has to be in the pattern before the substitution, since the rules of the
    // configuration may depend on it.
    if (!pattern || !FcPatternAddString(pattern.get(), FC_FAMILY, bytesOf(family)) ||
        (language && !FcPatternAddString(pattern.get(), FC_LANG, bytesOf(language))) ||
        !FcConfigSubstitute(config, pattern.get(), FcMatchPattern))
        return {nullptr, FcPatternDestroy};
    // Fills in what the pattern leaves open; FcFontSort expects this to have been done.
    FcDefaultSubstitute(pattern.get());
    return pattern;
}

std::span<FcPattern*> fontsOf(const FcFontSet& set) {
    return {set.fonts, static_cast<std::size_t>(set.nfont)};
}

// Empty without memory.
std::set<QString> neededFamilies(FcConfig* config, const QStringList& chosen) {
    std::set<QString> needed;
    for (const QString& family : chosen + QStringList{"sans-serif", "serif", "monospace"}) {
        const Pattern request = requestFor(config, qUtf8Printable(family));
        if (!request) return {};
        for (const QString& name : familiesOf(request.get())) needed.insert(name);
    }
    // The best font, and each further one that brings a character.
    const Pattern request = requestFor(config, "sans-serif", "ja");
    FcResult result;
    // FcTrue trims the list: fonts that add no characters to those before them are left out. The
    // deleter isn't called for null.
    const std::unique_ptr<FcFontSet, decltype(&FcFontSetDestroy)> best(
        request ? FcFontSort(config, request.get(), FcTrue, nullptr, &result) : nullptr,
        FcFontSetDestroy);
    if (!best) return {};
    // The first family name is enough here, as windowFonts keeps a font if any of its names is
    // needed.
    for (const FcPattern* font : fontsOf(*best)) needed.insert(familiesOf(font).value(0));
    return needed;
}

}  // namespace

std::shared_ptr<FcConfig> windowFonts(const QStringList& chosen, int most) {
    FcConfig* const read = FcInitLoadConfigAndFonts();
    if (!read) return nullptr;
    const std::shared_ptr<FcConfig> config(read, FcConfigDestroy);
    // The set belongs to the configuration, so it is changed in place below and not freed here.
    FcFontSet* const fonts = FcConfigGetFonts(read, FcSetSystem);
    if (!fonts || fonts->nfont <= most) return config;
    const std::set<QString> needed = neededFamilies(read, chosen);
    // Empty means that memory ran out; dropping fonts now would leave none.
    if (needed.empty()) return nullptr;
    // Moves the needed fonts to the front, in their old order, and returns the rest. Of 900 fonts
    // with 200 needed, others holds the last 700.
    const auto others = std::ranges::stable_partition(fontsOf(*fonts), [&](const FcPattern* font) {
        return std::ranges::any_of(familiesOf(font),
                                   [&](const QString& name) { return needed.contains(name); });
    });
    // Both steps belong together: the patterns are freed, then nfont is lowered past them, or the
    // configuration would free them a second time.
    std::ranges::for_each(others, FcPatternDestroy);
    fonts->nfont -= static_cast<int>(others.size());
    return config;
}

void limitWindowFonts() {
    // Up to 500 fonts nothing is dropped; from 501 on the selection begins.
    constexpr int kHarmless = 500;
    QStringList chosen = QApplication::font().families();
    // Widgets of these classes can have fonts of their own, which the application's general font
    // doesn't name.
    for (const char* widget : {"QMenu", "QMenuBar", "QToolButton", "QTipLabel"})
        chosen += QApplication::font(widget).families();
    for (const auto use : {QFontDatabase::FixedFont, QFontDatabase::TitleFont})
        chosen += QFontDatabase::systemFont(use).families();
    chosen.removeDuplicates();
    if (const auto config = windowFonts(chosen, kHarmless)) FcConfigSetCurrent(config.get());
}

}  // namespace designer
