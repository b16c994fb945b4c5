// A session for tests, with data folders of its own.
#pragma once

#include <QApplication>
#include <QFile>
#include <cstdlib>

#include "designer/document/test_document.h"
#include "designer/reports/report_session.h"

namespace designer {

// Cancels as soon as so many steps are done.
struct TestProgress : Progress {
    int cancelAt = -1;

    void begin(const QString&, int) override {}
    bool advance(int done) override { return cancelAt < 0 || done < cancelAt; }
    void end() override {}
};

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

class TestReports : private TestPlace, public TestDocument {
  protected:
    TestReports() : session(*document) {}

    QString write(const char* name, const QByteArray& content) const {
        QFile file(at(name));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
        return file.fileName();
    }
    static QByteArray contentOf(const QString& path) {
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::ReadOnly)) << path.toStdString();
        return file.readAll();
    }

    TestProgress progress;
    ReportSession session;
};

}  // namespace designer
