// One job through every door: the C library, the printing control and the Java class give the same
// answers and the same pages, dot for dot. The steps of the job tell what belongs there.
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <sstream>

#include "include/oxrlib101.h"
#include "tests/doors/c_library.h"
#include "tests/doors/steps.h"
#include "tests/support/print_service.h"
#include "tests/support/rendered_page.h"
#include "tests/support/tiff_pages.h"

namespace ox::test {
namespace {

// A dot holds its opacity in the top byte. The colours of the marks leave that byte out, so take()
// adds kOpaque before comparing.
constexpr std::uint32_t kWhite = 0xFFFFFFFF, kOpaque = 0xFF000000;

// Wipes a mark off its page and tells whether it was there.
bool take(TiffPage& page, const Mark& mark) {
    constexpr std::int32_t kPageWidth = 21000;
    const auto pixel = [&](std::int32_t place) {
        // One scale serves both axes, so dots count as square. A place that the slack pushes off
        // the left or top edge becomes 0. On a page 2100 dots wide, 1000 is dot 100.
        return std::max(place, 0) * static_cast<std::int32_t>(page.width) / kPageWidth;
    };
    const auto dots = [&](std::int32_t left, std::int32_t top, std::int32_t right,
                          std::int32_t bottom) {
        std::vector<std::uint32_t*> found;
        for (std::int32_t y = pixel(top - mark.slack); y <= pixel(bottom + mark.slack); ++y)
            for (std::int32_t x = pixel(left - mark.slack); x <= pixel(right + mark.slack); ++x)
                found.push_back(&page.pixels.at(std::size_t(y) * page.width + x));
        return found;
    };
    const auto& [left, top, right, bottom, colour, slack] = mark;
    const auto all = dots(left, top, right, bottom);
    // One dot must have exactly this colour; the blended dots at an edge do not match.
    bool isThere = std::ranges::any_of(all, [&](auto* dot) { return *dot == (colour | kOpaque); });
    // A side is a rectangle without breadth, which the slack widens both ways: with 60, ink may
    // miss the side by 0.6 mm. Here ink of another colour counts too.
    for (const auto& side : {dots(left, top, left, bottom), dots(right, top, right, bottom),
                             dots(left, top, right, top), dots(left, bottom, right, bottom)})
        isThere = isThere && std::ranges::any_of(side, [](auto* dot) { return *dot != kWhite; });
    // Wiped after the checks and with the slack around it, so that expectAll can ask for white
    // pages at the end.
    for (std::uint32_t* dot : all) *dot = kWhite;
    return isThere;
}

std::vector<std::string> wordsOf(const std::string& call) {
    std::vector<std::string> words;
    // The added bar keeps an empty last word: "StartDoc|試験|" gives three words. An empty call
    // still gives one, so words[0] exists.
    std::istringstream stream(call + '|');
    for (std::string word; std::getline(stream, word, '|');) words.push_back(word);
    return words;
}

// The answer of C, so of an error the engine's.
std::string invoke(COxrlib101Ctl& control, const std::vector<std::string>& words) {
    QVariantList arguments;
    for (std::size_t i = 1; i < words.size(); ++i)
        arguments.append(QString::fromStdString(words[i]));
    if (words[0].ends_with("ImageData")) {
        const auto bytes = platform::readFile(words.back()).value();
        // The steps name the picture twice to hold two places, which now take its size and its
        // bytes.
        arguments.end()[-2] = static_cast<int>(bytes.size());
        arguments.end()[-1] = QByteArray(reinterpret_cast<const char*>(bytes.data()),
                                         static_cast<qsizetype>(bytes.size()));
    }
    const QVariant answer = control.invoke(QString::fromStdString(words[0]), arguments);
    // C answers with the text of the code. The control answers 0 and keeps the text in a property,
    // so it is fetched from there.
    if (answer == 0 && words[0].ends_with("Barcode")) return control.Barcode().toStdString();
    // An error left by an earlier call must not spoil a good answer, so the answer itself has to
    // be the error number as well.
    const bool failed = control.errorNumber() != 0 && answer == control.errorNumber();
    return failed ? std::to_string(control.LastDllError()) : answer.toString().toStdString();
}

// The answers stand in the order of kSteps, one for each step, so an index fits both.
struct Made {
    std::vector<std::string> answers;
    std::vector<TiffPage> pages;
};

class Doors : public testing::Test {
  protected:
    // The variable has to be set before a test opens its door. The forms are written anew for each
    // test, into a folder of its own.
    Doors() {
        ::setenv("CUPS_SERVER", "/none", 1);
        saveForms(folder_.path() + '/');
    }
    ~Doors() override { ::unsetenv("CUPS_SERVER"); }

    std::string path(const std::string& name) const { return folder_.path() + '/' + name; }

    // Those of a door, empty where it has none.
    std::vector<std::string> callsOf(const char* Step::*door) const {
        std::vector<std::string> calls;
        for (const Step& step : kSteps) {
            std::string call = step.*door;
            if (door == &Step::member && call.empty()) call = step.call;
            if (const auto at = call.find('%'); at != call.npos) call.replace(at, 1, path(""));
            // A step that the door lacks stays in the list as an empty call. Leaving it out would
            // shift the answers behind it.
            calls.push_back(call == kNotThere ? "" : call);
        }
        return calls;
    }

    Made makeByC(std::int32_t stringMode) const {
        Made made;
        const std::string output = "c" + std::to_string(stringMode) + ".tif";
        const std::int32_t job = oxCreate(OX_KIND_TIFF, 0, 0, 0, 0, 0, path(output).c_str());
        // The mode comes before the first text is passed, and CLibrary is told the same one.
        EXPECT_EQ(oxSetLong(job, OX_LONG_STRING_MODE, stringMode), 0);
        CLibrary library(job, stringMode == OX_STRINGS_UTF8);
        for (const std::string& call : callsOf(&Step::call))
            made.answers.push_back(call.empty() ? kNotThere : library.call(wordsOf(call)));
        // The job is closed before its file is read.
        EXPECT_EQ(oxClose(job), 0);
        made.pages = pagesOf(output);
        return made;
    }

    Made makeByControl(int characterSet) const {
        Made made;
        const std::string output = "control" + std::to_string(characterSet) + ".tif";
        COxrlib101Ctl control;
        control.setOutDevice(11);
        control.setOutFileName(QString::fromStdString(path(output)));
        control.setCharacterSet(characterSet);
        for (const std::string& call : callsOf(&Step::member))
            made.answers.push_back(call.empty() ? kNotThere : invoke(control, wordsOf(call)));
        // The control still lives here, so the EndDoc step must have finished the file.
        made.pages = pagesOf(output);
        return made;
    }

    std::vector<TiffPage> pagesOf(const std::string& name) const {
        const auto file = platform::readFile(path(name));
        // Without a file there are no pages, which expectAll reports as a wrong count.
        if (!file) return {};
        keepPicture(name, std::string(file->begin(), file->end()));
        return readTiffPages(*file);
    }

    // What the steps tell, and pages like these.
    static void expectAll(const Made& made, const std::vector<TiffPage>& pages) {
        // Four, as the steps have four EndPage calls.
        ASSERT_EQ(pages.size(), 4U);
        ASSERT_EQ(made.pages.size(), pages.size());
        for (std::size_t i = 0; i < pages.size(); ++i)
            EXPECT_TRUE(made.pages[i].pixels == pages[i].pixels) << "page " << i + 1;
        // A copy, because take() wipes the marks and callers compare the pages again.
        std::vector<TiffPage> left = made.pages;
        auto page = left.begin();
        for (std::size_t i = 0; i < std::size(kSteps); ++i) {
            const Step& step = kSteps[i];
            SCOPED_TRACE(std::string(step.call) + " / " + step.member);
            if (made.answers[i] != kNotThere) {
                EXPECT_EQ(made.answers[i], step.answer);
            }
            // A step without a mark has zeros here.
            if (step.mark.right > 0) {
                EXPECT_TRUE(take(*page, step.mark));
            }
            // Asked of the C name even for the control, whose own name is NewPage. After the last
            // page only EndDoc follows, which has no mark.
            if (step.call == std::string("EndPage")) ++page;
        }
        for (const TiffPage& rest : left)
            EXPECT_EQ(std::ranges::count(rest.pixels, kWhite), std::ssize(rest.pixels))
                << "ink that no step leaves, on page " << &rest - left.data() + 1;
    }

  private:
    const TempFolder folder_;
};

TEST_F(Doors, TheCLibrary) {
    const Made made = makeByC(OX_STRINGS_UTF8);
    // Compared with itself, this run is tested by its steps alone; the second mode is then
    // compared with it.
    expectAll(made, made.pages);
    expectAll(makeByC(OX_STRINGS_932), made.pages);
}

TEST_F(Doors, ThePrintingControl) {
    const std::vector<TiffPage> pages = makeByC(OX_STRINGS_UTF8).pages;
    for (const int characterSet : {0, 1}) expectAll(makeByControl(characterSet), pages);
}

#ifdef JAVA_PROGRAM
// In both string modes by one start of Java, which takes longer than the jobs.
TEST_F(Doors, TheJavaClass) {
    std::ofstream steps(path("java"));
    for (const std::string& call : callsOf(&Step::call)) steps << call << '\n';
    // Closed first, so that Java finds the whole list on disk.
    steps.close();
    std::istringstream answers(outputOf(JAVA_PROGRAM " " + path("java")));
    const std::vector<TiffPage> pages = makeByC(OX_STRINGS_UTF8).pages;
    for (const char* output : {"java0.tif", "java2.tif"}) {
        Made made{std::vector<std::string>(std::size(kSteps)), pagesOf(output)};
        // Answers end with a zero byte since some, like that of FieldInfo, hold line breaks. The
        // stream runs on from the first job into the second.
        for (std::string& answer : made.answers) std::getline(answers, answer, '\0');
        expectAll(made, pages);
    }
}
#endif

}  // namespace
}  // namespace ox::test
