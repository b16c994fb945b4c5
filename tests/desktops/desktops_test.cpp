// A window shows the same under Wayland as under X11.
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string>

#include "include/oxrapi101.h"
#include "tests/support/memory_display.h"
#include "tests/support/print_service.h"
#include "tests/support/rendered_page.h"
#include "tests/support/temp_folder.h"

namespace ox::test {
namespace {

// Runs the same program on an X display in memory and on a headless Weston and compares pictures
// of the two. The fixture starts the compositor, on() builds the command for either desktop, and
// expectSameLook() waits first until the X11 window is drawn, then until the Wayland one matches
// it. Settings, the Wayland socket and the pictures lie in the temporary folder of the test.
constexpr char kForm[] = "samples/forms/invoice.oxf";
constexpr platform::COLORREF kBanner = platform::RGB(0x1F, 0x3A, 0x5E);

// Each look takes a good part of a second, more where the machine is busy.
template <typename Test>
bool comesTrue(Test&& test) {
    for (int looks = 0; looks < 100; ++looks)
        if (test()) return true;
    return false;
}

class Desktops : public testing::Test {
  protected:
    Desktops() {
        // The stream is a temporary and closes at the end of this statement, so the file is
        // complete before Weston starts. A panel or a background that is not plain would survive
        // the trimming of the pictures.
        std::ofstream(path("weston.ini"))
            << "[shell]\npanel-position=none\nbackground-color=0xff000000\n";
        // Weston lets its screenshooter take pictures only with --debug, and an idle time of 0
        // keeps the screen from being blanked.
        compositor_.emplace(std::vector<std::string>{
            "env", "XDG_RUNTIME_DIR=" + path(""), "weston", "--backend=headless-backend.so",
            "--use-pixman", "--width=1280", "--height=800", "--idle-time=0", "--debug",
            "--socket=wayland", "--config=" + path("weston.ini"), "--log=" + path("weston.log")});
        // A program that starts before the socket exists would find no display to connect to.
        waitFor([&] { return std::filesystem::exists(path("wayland")); });
    }

    std::string path(const std::string& name) const { return folder_.path() + '/' + name; }

    // Settings and work files of its own, and nothing of the desktop that the test is started on.
    std::vector<std::string> on(const std::string& desktop, const char* program,
                                const std::string& file) const {
        // Both programs run at the same time, so each desktop has its own home: "xcb home" and
        // "wayland home".
        const std::string home = path(desktop + " home");
        std::filesystem::create_directories(home + "/oxelreport");
        std::ofstream(home + "/oxelreport/OxelReport101.ini") << "[Startup]\nDispFormWizard=0\n";
        // env takes options such as -u only before the assignments. Both displays are named, and
        // QT_QPA_PLATFORM decides between them. With decorations, Qt would draw a frame around the
        // Wayland window and its size would no longer match.
        return {"env",
                "-u",
                "XDG_CURRENT_DESKTOP",
                "-u",
                "QT_QPA_PLATFORMTHEME",
                "HOME=" + home,
                "XDG_CONFIG_HOME=" + home,
                "XDG_DATA_HOME=" + home,
                "XDG_RUNTIME_DIR=" + path(""),
                "QT_QPA_PLATFORM=" + desktop,
                "DISPLAY=" + display_.name,
                "WAYLAND_DISPLAY=wayland",
                "QT_WAYLAND_DISABLE_WINDOWDECORATION=1",
                program,
                file};
    }

    // What stands on the black ground of each desktop.
    RenderedPage onX11() const {
        return readPixmap("DISPLAY=" + display_.name +
                          " import -silent -window root png:- | convert -quiet - -trim ppm:-");
    }
    RenderedPage onWayland() const {
        const std::string folder = path("pictures");
        // The screenshooter chooses the name of its file, so the folder is emptied for each look;
        // otherwise *.png would match earlier pictures, too.
        std::filesystem::remove_all(folder);
        std::filesystem::create_directory(folder);
        return readPixmap("cd " + folder + " && XDG_RUNTIME_DIR=" + path("") +
                          " WAYLAND_DISPLAY=wayland " +
                          "weston-screenshooter && convert -quiet *.png -trim ppm:-");
    }

    void expectSameLook(const char* program, const std::string& file) {
        const RunningProgram x11(on("xcb", program, file));
        const RunningProgram wayland(on("wayland", program, file));
        RenderedPage expected, shown;
        const auto isDrawn = [&] {
            expected = onX11();
            int inked = 0;
            for (std::int32_t y = 0; y < expected.height; ++y)
                for (std::int32_t x = 0; x < expected.width; ++x)
                    inked += expected.colour(x, y) == kBanner;
            // A window can show up before its content does. More than 1000 pixels of the banner,
            // such as 200 by 6, tell that the form is there.
            return inked > 1000;
        };
        ASSERT_TRUE(comesTrue(isDrawn));
        constexpr double kSmoothing = 24;
        PageDifference difference;
        const auto isSame = [&] {
            shown = onWayland();
            difference = differenceOf(expected, shown, {0, 0, expected.width, expected.height});
            // Sizes must be equal, but colours may be off by less than kSmoothing. The variables
            // are declared outside so that the message below can tell about the last look.
            return shown.width == expected.width && shown.height == expected.height &&
                   difference.most < kSmoothing;
        };
        EXPECT_TRUE(comesTrue(isSame))
            << shown.width << " x " << shown.height << " in place of " << expected.width << " x "
            << expected.height << ", " << difference.most << " off at " << difference.square.left
            << ", " << difference.square.top;
    }

  private:
    // Members are destroyed in reverse order: the compositor goes first, and the folder with its
    // socket and log goes last.
    const TempFolder folder_;
    const MemoryDisplay display_;
    std::optional<RunningProgram> compositor_;
};

TEST_F(Desktops, ShowTheSameFormInTheDesigner) {
    expectSameLook(DESIGNER, std::filesystem::absolute(kForm));
}

TEST_F(Desktops, ShowTheSameDocumentInTheViewer) {
    const int job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 0, 0, path("invoice.rdf").c_str());
    ASSERT_EQ(oxSetForm(job, kForm, 1, "", 100, 0, 0), 0);
    oxStartDoc(job, "invoice", "");
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    // The job is closed before the viewer opens its file.
    EXPECT_EQ(oxClose(job), 0);
    expectSameLook(VIEWER, path("invoice.rdf"));
}

}  // namespace
}  // namespace ox::test
