/*
 * Tests the catalog in child processes whose fontconfig knows only a few temporary folders, while
 * font files come and go. The fixture copies installed fonts there under their keys as file names,
 * so the file that a character came from tells which font was chosen. Each test puts its work into
 * a lambda that calls enter() first, asks for glyphs and leaves by _exit with 0 when all was well.
 * EXPECT_EXIT runs it in a child, so the environment and the shared catalog of the test program
 * itself stay untouched.
 */
#include "platform/font/font_catalog.h"

#include <gtest/gtest.h>
#include <hb-subset.h>
#include <stdlib.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <stdexcept>
#include <thread>

#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/font/font_object.h"
#include "platform/font/installed_fonts.h"
#include "tests/support/temp_folder.h"

namespace platform::inline oxlayer {
namespace {

namespace fs = std::filesystem;

// Fonts in two folders of a process that knows none yet; the second is a share.
class FontShare : public testing::Test {
  protected:
    FontShare() {
        for (const auto& [place, key] : {std::pair("/own", u"ipagothic"),
                                         {"/own", u"liberationserif"},
                                         {"/share", u"ipamincho"}})
            add(place, key);
        fs::create_directories(folder + "/settings");  // a folder that nothing else changes
        std::ofstream(folder + "/settings/fonts.conf")
            << "<fontconfig><dir>" << folder << "/own</dir><dir>" << folder
            << "/share</dir><cachedir>" << folder << "/cache</cachedir></fontconfig>";
    }
    void add(const std::string& place, const char16_t* key) const {
        fs::create_directories(folder + place);
        // Lists the fonts of the machine, because enter() has not been called in this process.
        const InstalledFonts installed;
        const FontFamily* const family = installed.find(key);
        if (!family) throw std::runtime_error("a font for the tests is missing");
        fs::copy_file(family->members.front().path, folder + place + "/" + nameOf(key));
    }
    // Has to come before the first question for a font, since the catalog lists the fonts when it
    // is first used.
    void enter() const {
        ::setenv("FONTCONFIG_FILE", (folder + "/settings/fonts.conf").c_str(), 1);
        ::setenv("XDG_CACHE_HOME", folder.c_str(), 1);
    }
    // A rename takes all files of the share away in one step and brings the same ones back, while
    // the configuration goes on naming the folder.
    void takeAway() const { fs::rename(folder + "/share", folder + "/away"); }
    void bringBack() const { fs::rename(folder + "/away", folder + "/share"); }

    // The file that a character comes from, in a text of this face.
    static std::string fileFor(const char* face, std::u16string_view character = u"漢") {
        LOGFONT asked;
        asked.lfCharSet = DEFAULT_CHARSET;
        cp932FromUtf8(face).copy(asked.lfFaceName, sizeof asked.lfFaceName - 1);
        const Font font(asked);
        const FontFace* const found = font.piece(character, false).from.face;
        // The name is the key that add() gave the file, and "none" stands for a character without
        // a face.
        return found ? fs::path(found->path).filename().string() : "none";
    }
    static std::string nameOf(std::u16string_view key) { return utf8FromUtf16(key); }

    const ox::test::TempFolder temp;
    const std::string& folder = temp.path();
};

TEST_F(FontShare, ThatComesWhileTheProcessRunsIsFound) {
    const auto look = [this] {
        enter();
        takeAway();
        // ipagothic is the one font left with this kanji, so both the mincho request and the Latin
        // face's fallback must end there.
        const bool stoodIn =
            fileFor("ＭＳ 明朝") == "ipagothic" && fileFor("Times New Roman") == "ipagothic";
        // A hundred tries 20 ms apart leave about two seconds. Times New Roman is asked afterwards
        // because its remembered fallback has to be dropped as well.
        bringBack();
        // A look in vain is repeated after ten times as long as it took.
        for (int i = 0; i < 100 && fileFor("ＭＳ 明朝") != "ipamincho"; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        ::_exit(stoodIn && fileFor("ＭＳ 明朝") == "ipamincho" &&
                        fileFor("Times New Roman") == "ipamincho"
                    ? 0
                    : 1);
    };
    EXPECT_EXIT(look(), testing::ExitedWithCode(0), "");
}

TEST_F(FontShare, ThatIsAwayForAMomentFailsThatText) {
    const auto look = [this] {
        enter();
        // Makes the process list its fonts while the share is still there.
        fileFor("ＭＳ ゴシック");
        takeAway();
        bool failed = false;
        try {
            // The Latin face itself is at hand, but the kanji needs ipamincho, which is listed and
            // whose file is gone. That must throw rather than settle for ipagothic.
            fileFor("Times New Roman");
        } catch (const std::runtime_error&) {
            failed = true;
        }
        // Whoever asks for one that is not installed has the fonts listed anew.
        std::this_thread::sleep_for(std::chrono::milliseconds(1100));
        fileFor("Unheard Of");
        // Even after the new listing the family has to stay known without a face, instead of being
        // replaced.
        const bool stays = fileFor("ＭＳ 明朝") == "none";
        // Failed loads are not kept by FontFace::shared, so the same process can open the files
        // now.
        bringBack();
        ::_exit(failed && stays && fileFor("Times New Roman") == "ipamincho" &&
                        fileFor("ＭＳ 明朝") == "ipamincho"
                    ? 0
                    : 1);
    };
    EXPECT_EXIT(look(), testing::ExitedWithCode(0), "");
}

TEST_F(FontShare, AnswersWithFacesOfTheKindThatIsMissed) {
    for (const char16_t* key : {u"ipapmincho", u"dejavusans", u"dejavuserif"}) add("/own", key);
    const auto look = [this] {
        enter();
        takeAway();
        // ipagothic has the kanji too but is of the wrong kind. The Georgian letter must likewise
        // come from a serif font for mincho and from a sans one for gothic.
        const bool sameKind = fileFor("ＭＳ 明朝") == "ipapmincho" &&
                              fileFor("ＭＳ 明朝", u"ა") == "dejavuserif" &&
                              fileFor("ＭＳ ゴシック", u"ა") == "dejavusans";
        ::_exit(sameKind ? 0 : 1);
    };
    EXPECT_EXIT(look(), testing::ExitedWithCode(0), "");
}

// As light and narrow ones do it: they belong to a family, and have a name of their own as well.
TEST_F(FontShare, AFaceAnswersToItsOwnNameAndStandsBackForThatOfItsFamily) {
    auto bytes = *readFile(folder + "/own/liberationserif");  // the bold one
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    const BigEndian file = std::span<const std::uint8_t>(bytes);
    // An entry in the list of tables is tag, checksum, offset and length of four bytes each, so
    // the offset stands 8 bytes after the tag.
    const std::size_t names = file.u32(text.find("name") + 8);
    for (std::size_t i = 0; i < file.u16(names + 2); ++i) {
        constexpr std::uint8_t kFamily = 1, kWhole = 4, kWiderFamily = 16;
        // Records of 12 bytes follow a head of 6, and the low byte of the name's number is byte 7
        // of a record: for the second record, 6 + 12 + 7 = 25.
        std::uint8_t& kind = bytes[names + 6 + i * 12 + 7];
        // One expression changes each record once; in two steps a whole name just turned into a
        // family name would be changed again.
        kind = kind == kFamily ? kWiderFamily : kind == kWhole ? kFamily : kind;
    }
    replaceFile(folder + "/own/first", bytes);
    // Both files hold the same letters, so nothing but their names can decide between them.
    const auto look = [this] {
        enter();
        ::_exit(fileFor("Liberation Serif", u"A") == "liberationserif" &&
                        fileFor("Liberation Serif Bold", u"A") == "first"
                    ? 0
                    : 1);
    };
    EXPECT_EXIT(look(), testing::ExitedWithCode(0), "");
}

// A process that has shown a text in many scripts, each from a font of its own, shows the next one.
TEST_F(FontShare, OfOneFontForEachSignShowsThemAll) {
    const InstalledFonts installed;
    const FontFamily* const family = installed.find(u"liberationsans");
    ASSERT_TRUE(family);
    hb_blob_t* const file = hb_blob_create_from_file(family->members.front().path.c_str());
    hb_face_t* const face = hb_face_create(file, 0);
    // Takes away a font that could answer for several of the signs at once.
    fs::remove(folder + "/own/liberationserif");
    constexpr char16_t kFirst = u'═', kLast = u'╬';  // not in the Japanese font
    // From U+2550 to U+256C this makes 29 files with one sign each, the first named "9552".
    for (char16_t sign = kFirst; sign <= kLast; ++sign) {
        hb_subset_input_t* const wanted = hb_subset_input_create_or_fail();
        hb_set_add(hb_subset_input_unicode_set(wanted), sign);
        hb_face_t* const part = hb_subset_or_fail(face, wanted);
        hb_blob_t* const bytes = hb_face_reference_blob(part);
        unsigned size = 0;
        const char* const data = hb_blob_get_data(bytes, &size);
        // The data belongs to the blob and must be written before that is destroyed.
        std::ofstream(folder + "/own/" + std::to_string(sign)).write(data, size);
        hb_blob_destroy(bytes);
        hb_face_destroy(part);
        hb_subset_input_destroy(wanted);
    }
    hb_face_destroy(face);
    hb_blob_destroy(file);
    const auto look = [this] {
        enter();
        LOGFONT asked;
        cp932FromUtf8("ＭＳ ゴシック").copy(asked.lfFaceName, sizeof asked.lfFaceName - 1);
        // One Font serves all signs, so that the faces it falls back on add up in it.
        const Font font(asked);
        int missing = 0;
        for (char16_t sign = kFirst; sign <= kLast; ++sign)
            missing += font.piece(std::u16string(1, sign), false).glyph == 0;
        ::_exit(missing);
    };
    EXPECT_EXIT(look(), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace platform::inline oxlayer
