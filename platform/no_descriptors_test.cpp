// A moment without free file descriptors costs the call that met it and nothing more.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <stdlib.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <exception>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>
#include <vector>

#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/font.h"
#include "platform/font/font_face.h"
#include "platform/gdi.h"
#include "platform/print.h"
#include "platform/settings_file.h"
#include "tests/support/temp_folder.h"

namespace platform::inline oxlayer {
namespace {

// Stands for a call that failed, which is allowed, as opposed to a wrong answer, which is not.
constexpr char kNoAnswer[] = "no answer";

// The face that answers a name, and the character's glyph in whatever face has it.
std::string shown(const char* name, std::u16string_view character) {
    const HDC dc = CreateCompatibleDC(0);
    const HFONT font = CreateFontA(-100, 0, 0, 0, 400, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0,
                                   cp932FromUtf8(name).c_str());
    if (!font) return kNoAnswer;
    SelectObject(dc, font);
    TEXTMETRIC metrics;
    GetTextMetricsA(dc, &metrics);
    const ShownGlyph glyph = shownGlyph(dc, character);
    // Reads a table, so that the face's data counts and not just its being there; 0 if there is no
    // face.
    const std::size_t face = glyph.face ? glyph.face->table(0x68656164).size() : 0;  // "head"
    return std::to_string(metrics.tmAscent) + ' ' + std::to_string(metrics.tmMaxCharWidth) + ' ' +
           std::to_string(glyph.glyph) + ' ' + std::to_string(face);
}

// Every family with its width.
std::string listed() {
    std::string families;
    EnumFontFamiliesA(CreateCompatibleDC(0), nullptr,
                      [&](const LOGFONT& font, const TEXTMETRIC* metrics, std::uint32_t type) {
                          // The mark for the type makes a font listed with another type show up as
                          // a difference.
                          families += font.lfFaceName + std::to_string(metrics->tmMaxCharWidth) +
                                      (type == TRUETYPE_FONTTYPE ? "t " : " ");
                          // Anything but 0 goes on to the next family.
                          return 1;
                      });
    return families;
}

// Takes all descriptors but so many while it lives.
class FewDescriptors {
  public:
    // Duplicates standard error until the system refuses, then closes as many as shall be free.
    // There must be at least that many taken, since giveBack needs a list that is not empty.
    explicit FewDescriptors(std::size_t free) {
        for (int taken; (taken = ::dup(STDERR_FILENO)) >= 0;) taken_.push_back(taken);
        for (; free > 0; --free) giveBack();
    }
    ~FewDescriptors() {
        while (!taken_.empty()) giveBack();
    }

  private:
    void giveBack() {
        ::close(taken_.back());
        taken_.pop_back();
    }

    std::vector<int> taken_;
};

// The answer is one line of text, so that answers can be compared and read back by line; about
// names the question when a check fails.
struct Question {
    const char* about;
    std::function<std::string()> ask;
};

TEST(NoDescriptors, AreForgottenAsSoonAsThereAreSome) {
    const ox::test::TempFolder temp;
    const std::string& folder = temp.path();
    std::filesystem::create_directory(folder + "/forms");
    std::ofstream(folder + "/forms/invoice.oxf") << "form";
    // Comes after the form is written, since a new file sets the folder's time to now.
    std::filesystem::last_write_time(
        folder + "/forms", std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
    std::ofstream(folder + "/settings.ini") << "[Help]\nFolder=here\n";
    // Fontconfig gets a cache of its own in the temporary folder, so the run does not depend on
    // the user's.
    std::ofstream(folder + "/fonts.conf") << "<fontconfig><dir>/usr/share/fonts</dir><cachedir>"
                                          << folder << "/cache</cachedir></fontconfig>";
    const std::vector<Question> questions = {
        {"a font", [] { return shown("ＭＳ 明朝", u"漢"); }},
        {"a font that is not installed", [] { return shown("Unheard Of", u"a"); }},
        {"a rare ideograph", [] { return shown("ＭＳ 明朝", u"𠮷"); }},
        {"a letter of another font", [] { return shown("ＭＳ 明朝", u"ա"); }},
        {"the list of fonts", listed},
        {"a file by its name in capitals",
         [&] {
             // The file on disk has its name in small letters, so the plain path does not lead to
             // it where case matters.
             const auto content = readFile(folder + "/forms/INVOICE.OXF");
             return content ? std::string(content->begin(), content->end()) : kNoAnswer;
         }},
        {"whether there is such a file",
         [&] { return std::string(fileExists(folder + "/forms/INVOICE.OXF") ? "yes" : "no"); }},
        {"a setting", [] { return layerSetting("Help", "Folder").value_or("none"); }},
        // What is meant for its printers may not become a file.
        {"the printer of a service that is away", [] { return defaultPrinterName(); }},
    };

    // In a process that knows nothing yet; the answers while there are so few descriptors and
    // after.
    const auto answers = [&](const Question& question, int free) {
        // The child has its own memory, so its answers come back through a file.
        const std::string result = folder + "/answers";
        const pid_t child = ::fork();
        if (child == 0) {
            ::setenv("FONTCONFIG_FILE", (folder + "/fonts.conf").c_str(), 1);
            ::setenv("XDG_CACHE_HOME", folder.c_str(), 1);
            ::setenv("CUPS_SERVER", (folder + "/none").c_str(), 1);
            // A low limit, so that FewDescriptors has fewer than 64 to take.
            const rlimit limit{64, 64};
            ::setrlimit(RLIMIT_NOFILE, &limit);
            // Done while descriptors are plentiful: the shortage shall meet the question and not
            // this first loading.
            shown("ＭＳ ゴシック", u"a");  // loads the libraries
            ::setenv("OXELREPORT_SETTINGS", (folder + "/settings.ini").c_str(), 1);
            // Stays so if the question throws, or if free is -1 and there is no shortage.
            std::string first = kNoAnswer;
            if (free >= 0) {
                // Lives only in this block: its destructor gives the descriptors back before the
                // question is asked again.
                const FewDescriptors few(static_cast<std::size_t>(free));
                try {
                    first = question.ask();
                } catch (const std::exception&) {
                }
            }
            // Needs a descriptor itself and so waits until the shortage is over. The stream is a
            // temporary that is written out at the end of this statement, which _exit would not
            // do.
            std::ofstream(result) << first << '\n' << question.ask() << '\n';
            ::_exit(0);
        }
        // Becomes 0 only if the child reached its _exit; a crash in the shortage shows here.
        int status = -1;
        ::waitpid(child, &status, 0);
        EXPECT_EQ(status, 0) << question.about;
        std::ifstream stream(result);
        std::pair<std::string, std::string> both;
        // The first line is the answer in the shortage, the second the one after it.
        std::getline(std::getline(stream, both.first), both.second);
        return both;
    };
    for (const Question& question : questions) {
        // With -1 nothing is taken away, so this is the answer of an ordinary process.
        const std::string right = answers(question, -1).second;
        // One child for the right answer and six for 0 to 5 free descriptors make seven for each
        // question, 63 for the nine.
        for (int free = 0; free <= 5; ++free) {
            // XDG_CACHE_HOME points to the temporary folder; what an earlier child stored there
            // must not answer for the next one.
            std::filesystem::remove_all(folder + "/oxelreport");
            const auto [then, later] = answers(question, free);
            // Failing is fine in a shortage, but something else is not, such as another font or a
            // "no" for a file that exists.
            EXPECT_TRUE(then == right || then == kNoAnswer)
                << question.about << ", " << free << " free: " << then << ", not " << right;
            // Fails if the process remembered the shortage, for instance by keeping an empty
            // result.
            EXPECT_EQ(later, right) << question.about << ", " << free << " free before";
        }
    }
}

}  // namespace
}  // namespace platform::inline oxlayer
