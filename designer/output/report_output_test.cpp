// From a text file with records to files and prints, read back by other programs.
#include "designer/output/report_output.h"

#include <QDir>
#include <QProcess>

#include "designer/reports/test_reports.h"

namespace designer {
namespace {

using Target = OutputRequest::Target;

class Outputs : public TestReports {
  protected:
    void load(const char* form, const QByteArray& records, const QString& keyField) {
        ASSERT_TRUE(QFile::copy(form, at("form.oxf")));
        ASSERT_TRUE(document->openForm(at("form.oxf"))) << told();
        ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
        ReportSettings report;
        report.name = "宛名";
        report.formPath = document->path();
        report.source = DataSource::kTextFile;
        report.text = {TextFileSource::kTab, write("records.txt", records)};
        report.keyField = keyField;
        ASSERT_TRUE(session.definitions().store(report)) << told();
        ASSERT_TRUE(session.load(session.definitions().lines().last())) << told();
        ASSERT_TRUE(session.readData(progress)) << told();
    }
    // One record for each name, which goes into the first field.
    QByteArray records(int count) const {
        QByteArray text = "\xEF\xBB\xBF";
        for (int i = 1; i <= count; ++i) text += "𠮷野" + QByteArray::number(i) + "番\r\n";
        return text;
    }
    OutputRequest request(Target target, const char* file = "") const {
        OutputRequest request;
        request.target = target;
        request.pages = {1, session.pageCount()};
        request.path = at(file);
        return request;
    }
    static QString run(const QString& program, const QStringList& arguments) {
        QProcess process;
        process.start(program, arguments);
        EXPECT_TRUE(process.waitForFinished());
        EXPECT_EQ(process.exitCode(), 0) << process.readAllStandardError().toStdString();
        return QString::fromUtf8(process.readAllStandardOutput());
    }
    QStringList pagesOf(const QString& pdf) const {
        QStringList pages = run("pdftotext", {"-layout", pdf, "-"}).split(u'\f');
        pages.removeLast();
        return pages;
    }
};

TEST_F(Outputs, OfFiveHundredRecordsHaveEachOnItsPage) {
    load("samples/forms/invoice.oxf", records(500), {});
    ReportSettings report = session.settings();
    report.keyField = session.data().columns()[0].header;
    session.setSettings(report);
    ASSERT_TRUE(makeOutput(session, request(Target::kPdf, "a.pdf"))) << told();
    EXPECT_EQ(told(), "");
    const QStringList pages = pagesOf(at("a.pdf"));
    ASSERT_EQ(pages.size(), 500);
    for (int i = 0; i < 500; ++i)
        ASSERT_TRUE(pages[i].contains(QStringLiteral("𠮷野%1番").arg(i + 1))) << pages[i].toStdString();
    run("qpdf", {"--check", at("a.pdf")});
    const QString outlines = run("qpdf", {"--json", "--json-key=outlines", at("a.pdf")});
    EXPECT_EQ(outlines.count("\"title\""), 500);
}

}  // namespace
}  // namespace designer
