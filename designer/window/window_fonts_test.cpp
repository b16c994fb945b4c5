/*
 * Compares the reduced list of fonts with the full one: it has to be shorter, yet fontconfig has
 * to pick the same file from both for a set of families, styles and characters.
 */
#include "designer/window/window_fonts.h"

#include <fontconfig/fontconfig.h>
#include <gtest/gtest.h>

#include <climits>
#include <string>

namespace designer {
namespace {

// The file of the font that shows what a name of fontconfig's asks for.
std::string fileFor(FcConfig* config, const char* name) {
    FcPattern* const request = FcNameParse(reinterpret_cast<const FcChar8*>(name));
    FcConfigSubstitute(config, request, FcMatchPattern);
    FcDefaultSubstitute(request);
    FcResult result;
    FcPattern* const font = FcFontMatch(config, request, &result);
    FcChar8* file = nullptr;
    FcPatternGetString(font, FC_FILE, 0, &file);
    // The string belongs to the pattern, so it is copied before the pattern is destroyed.
    const std::string path = file ? reinterpret_cast<const char*>(file) : "";
    FcPatternDestroy(font);
    FcPatternDestroy(request);
    return path;
}

TEST(WindowFonts, AreFewerAndShowEveryTextAsAllDo) {
    const QStringList chosen{"Arial", "IPAP明朝"};
    // No number of fonts exceeds INT_MAX, so all stay; a single font exceeds 0, which forces the
    // reduction.
    const auto all = windowFonts(chosen, INT_MAX), few = windowFonts(chosen, 0);
    ASSERT_TRUE(all && few);
    EXPECT_LT(FcConfigGetFonts(few.get(), FcSetSystem)->nfont,
              FcConfigGetFonts(all.get(), FcSetSystem)->nfont);
    for (const char* name : {"Arial", "Arial:bold:italic", "IPAP明朝", "monospace", "sans:bold",
                             "sans:lang=ja:charset=6f22", "sans:lang=ja:charset=20bb7"})
        EXPECT_EQ(fileFor(few.get(), name), fileFor(all.get(), name)) << name;
}

}  // namespace
}  // namespace designer
