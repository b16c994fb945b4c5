// Every test program works in a folder of its own, so that tests may run side by side, and needs no
// display: windows are drawn in memory unless the environment says otherwise. What goes to the
// default printer becomes a file, not paper in this machine's printer.
#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>
#include <fstream>

#include "tests/support/temp_folder.h"

// What Qt and fontconfig keep until the process ends is no leak of ours.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\nleak:QApplicationPrivate::initialize\nleak:QColormap::initialize\n";
}

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    const ox::test::TempFolder folder;
    setenv("TEST_TMPDIR", folder.path().c_str(), 1);
    setenv("OXELREPORT_SHARED", folder.path().c_str(), 1);
    std::filesystem::create_directory(folder.path() + "/oxelreport");
    std::ofstream(folder.path() + "/oxelreport/settings.ini")
        << "[Printing]\nDefaultPrinter=OxelReport PDF\nFolder=" << folder.path() << "/printed\n";
    setenv("XDG_CONFIG_HOME", folder.path().c_str(), 1);
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    return RUN_ALL_TESTS();
}
