/*
 * Checks the one-line form of a report in both directions, and the conversion between numbers and
 * letters of worksheet columns. Reports from a text file, a worksheet and an Access database are
 * written, compared with the exact line and read back. Lines of older shape or with a source that
 * is not accepted are only read.
 */
#include "designer/reports/report_settings.h"

#include <gtest/gtest.h>

namespace designer {
namespace {

// Form page, word switch and key field differ from their defaults, so a field that gets lost on
// the way shows up when reports are compared.
ReportSettings invoiceFrom(DataSource source) {
    ReportSettings report;
    report.name = "請求書";
    report.formPath = "/forms/請求書.oxf";
    report.formPage = 2;
    report.source = source;
    report.reservedWordsOff = true;
    report.keyField = "customer";
    return report;
}

TEST(ReportLine, HoldsEverySourceWithATabBehindEachField) {
    const QString head = "請求書\t" + QString(30, ' ') + "\t/forms/請求書.oxf\t2\t0\t0\t100\t0\t";
    ReportSettings text = invoiceFrom(DataSource::kTextFile);
    text.text = {TextFileSource::kComma, "/data/a.txt"};
    EXPECT_EQ(reportLine(text), head + "11\t1\tcustomer\t1\t/data/a.txt\t");

    ReportSettings workbook = invoiceFrom(DataSource::kWorkbook);
    // The key field is written twice for a worksheet: behind the word switch and again at the end
    // of the line.
    workbook.workbook = {"/data/a.xlsx",         "表1",           WorkbookSource::kDown,
                         {"指定なし", "2", "6"}, {"A", "B", "F"}, true};
    EXPECT_EQ(reportLine(workbook), head +
                                        "12\t1\tcustomer\t/data/a.xlsx\t表1\t1\t指定なし\t2\t6\t"
                                        "A\tB\tF\t1\tcustomer\t");

    ReportSettings access = invoiceFrom(DataSource::kAccess);
    // Blanks at both ends go, CR LF becomes a vertical tab and a TAB becomes a blank, since these
    // would end the line or a field too early.
    access.access = {"/data/a.mdb", "  SELECT *\r\nFROM\titems ", DatabaseSource::kLastPage};
    EXPECT_EQ(reportLine(access), head + "13\t1\tcustomer\t/data/a.mdb\tSELECT *\vFROM items\t3\t");
    ReportSettings again;
    readReportLine(*reportLine(access), "", again);
    // The vertical tab comes back as a bare LF, so this report does not return unchanged and is
    // not in the loop below.
    EXPECT_EQ(again.access.query, "SELECT *\nFROM items");

    for (const ReportSettings& report : {text, workbook}) {
        ReportSettings read;
        EXPECT_EQ(readReportLine(*reportLine(report), "", read), LineFault::kNone);
        EXPECT_EQ(read, report);
    }
}

TEST(ReportLine, OfOldDesignersAndOfInstallationsIsRead) {
    const QString head = "名\t \t<INSTALLDIR>\\forms\\a.oxf\t1\t0\t0\t100\t0\t";
    ReportSettings report;
    // Source 1 is read as a worksheet. The line has the fields of the text file and of the
    // worksheet one after the other, and stops before the switch for numbered columns.
    EXPECT_EQ(
        readReportLine(head + "1\t2\ta.txt\tb.xls\t表\t0\t1\t2\t6\tA\tB\tF", "/opt/ox", report),
        LineFault::kNone);
    EXPECT_EQ(report.formPath, "/opt/ox/forms/a.oxf");
    EXPECT_EQ(report.source, DataSource::kWorkbook);
    EXPECT_EQ(report.text, (TextFileSource{TextFileSource::kTab, "a.txt"}));
    EXPECT_EQ(report.workbook.columns, (WorkbookSource::Range{"A", "B", "F"}));
    EXPECT_FALSE(report.workbook.numbered);
    EXPECT_EQ(readReportLine(head + "2\t", "", report), LineFault::kLotus);
    EXPECT_EQ(readReportLine(head + "15\t", "", report), LineFault::kUnknownSource);

    // The page of the sums came later; it counts only when a TAB has ended it.
    for (const auto& [end, page] : {std::pair{"3\t", 3}, {"3", 1}, {"", 1}, {"0\t", 0}}) {
        // The same report is read into again, so the 1 expected after the 3 shows that a missing
        // page is reset and not carried over.
        readReportLine(head + "13\t0\t\ta.mdb\tSELECT 1\t" + end, "", report);
        EXPECT_EQ(report.access.sumPage, page) << end;
    }
}

TEST(WorksheetColumns, GoFromAToXfd) {
    // Between the two limits the pairs lie where a letter rolls over: ZZ is 26 * 26 + 26 = 702.
    for (const auto& [number, letters] : {std::pair{1, "A"},
                                          {26, "Z"},
                                          {27, "AA"},
                                          {52, "AZ"},
                                          {53, "BA"},
                                          {702, "ZZ"},
                                          {16384, "XFD"}}) {
        EXPECT_EQ(columnLetters(number), letters);
        EXPECT_EQ(columnNumber(letters), number);
        EXPECT_EQ(columnNumber(QString::number(number)), number);
    }
    EXPECT_EQ(columnLetters(0) + columnLetters(16385), "");
    for (const char* text : {"", "16385", "XFE", "AAAA", "指定なし"})
        EXPECT_EQ(columnNumber(text), 0) << text;
}

}  // namespace
}  // namespace designer
