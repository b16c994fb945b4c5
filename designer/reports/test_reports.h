// A session for tests, with data folders of its own.
#pragma once

#include <QFile>

#include "designer/databases/test_place.h"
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
