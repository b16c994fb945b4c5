// A data folder of their own for tests.
#pragma once

#include <gtest/gtest.h>

#include <QApplication>
#include <cstdlib>

#include "tests/support/temp_folder.h"

namespace designer {

// Before the settings of the document look for their folders.
struct TestPlace {
    TestPlace() {
        static int argc = 1;
        static char name[] = "test";
        static char* argv[] = {name, nullptr};
        if (!qApp) new QApplication(argc, argv);  // until the end of the program
        setenv("XDG_DATA_HOME", (folder.path() + "/data").c_str(), 1);
    }
    const ox::test::TempFolder folder;
};

}  // namespace designer
