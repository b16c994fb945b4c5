// From a text file with records to files and prints, read back by other programs.
#include "designer/output/report_output.h"

#include <QApplication>
#include <QDir>
#include <QImage>
#include <QLineEdit>
#include <QProcess>
#include <QRegularExpression>
#include <QTest>
#include <QTimer>
#include <fstream>

#include "designer-engine/call.h"
#include "designer/canvas/edit_pane.h"
#include "designer/canvas/form_canvas.h"
#include "designer/document/property_apply.h"
#include "designer/output/file_dialog.h"
#include "designer/output/form_print_dialog.h"
#include "designer/output/form_printing.h"
#include "designer/output/viewer_window.h"
#include "designer/reports/test_reports.h"
#include "include/oxedit101.h"
#include "include/oxrvw101.h"
#include "platform/print_dialogs.h"
#include "tests/support/form_writer.h"
#include "tests/support/rendered_page.h"

namespace designer {
namespace {

// The only printer is the built-in one, which writes into this folder.
struct PrinterFolder {
    // Outputs names this as its first base, so file and environment are ready before TestReports
    // is constructed.
    PrinterFolder() {
        const std::string settings = folder.path() + "/settings.ini";
        // The stream is a temporary that closes at the end of the statement, so the settings are
        // on disk before the variable points to them.
        std::ofstream(settings) << "[Printing]\nDefaultPrinter=OxelReport PDF\nFolder="
                                << folder.path() << "\n";
        setenv("OXELREPORT_SETTINGS", settings.c_str(), 1);
        // CUPS takes its server from this variable. A socket path that leads nowhere keeps the
        // printers of the machine out of the tests.
        setenv("CUPS_SERVER", "/none", 1);
    }
    // entryList() sorts by name, so the first path is not necessarily the oldest print. Tests that
    // print repeatedly remove each print or compare with an earlier list.
    QStringList prints() const {
        const QDir prints(QString::fromStdString(folder.path()));
        QStringList paths;
        for (const QString& name : prints.entryList({"*.pdf"})) paths += prints.filePath(name);
        return paths;
    }
    const ox::test::TempFolder folder;
};

class Outputs : protected PrinterFolder, public TestReports {
  protected:
    // Works on a copy, so that tests may change or move the form. QFile::copy does not overwrite:
    // a second call in one test needs form.oxf removed first. A failed ASSERT leaves this helper,
    // not the test that called it.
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
        // A second call in one test stores another definition called "宛名", which is listed under a
        // changed name. So the last name is taken instead of the one given.
        ASSERT_TRUE(session.load(session.definitions().names().last())) << told();
        ASSERT_TRUE(session.readData(progress)) << told();
    }
    // One record for each name, which goes into the first field.
    QByteArray records(int count) const {
        // The byte order mark shows the file to be UTF-8. "𠮷" lies outside the basic plane and
        // takes two UTF-16 units, so the names test surrogate pairs along the way.
        QByteArray text = "\xEF\xBB\xBF";
        for (int i = 1; i <= count; ++i) text += "𠮷野" + QByteArray::number(i) + "番\r\n";
        return text;
    }
    // Takes the page count at the time of the call, so the data must be in place before.
    ReportOutputRequest request(ox::OutputKind target, const char* file = "") const {
        ReportOutputRequest request;
        request.target = target;
        request.pages = {1, session.pageCount()};
        request.path = at(file);
        return request;
    }
    // A failure is recorded but the output is returned all the same, so a caller may go on with an
    // empty text.
    static QString run(const QString& program, const QStringList& arguments) {
        QProcess process;
        process.start(program, arguments);
        EXPECT_TRUE(process.waitForFinished());
        EXPECT_EQ(process.exitCode(), 0) << process.readAllStandardError().toStdString();
        return QString::fromUtf8(process.readAllStandardOutput());
    }
    QStringList pagesOf(const QString& pdf) const {
        // pdftotext ends each page with a form feed, so "a\fb\f" splits into "a", "b" and an empty
        // piece, which is dropped.
        QStringList pages = run("pdftotext", {"-layout", pdf, "-"}).split(u'\f');
        pages.removeLast();
        return pages;
    }
};

TEST_F(Outputs, OfFiveHundredRecordsHaveEachOnItsPage) {
    load("samples/forms/invoice.oxf", records(500), {});
    ReportSettings report = session.settings();
    // The bookmarks are named after the key field, which load() was given empty because the name
    // of the column is known only after the data are read.
    report.keyField = session.data().columns()[0].header;
    session.setSettings(report);
    ASSERT_TRUE(makeOutput(session, request(ox::OutputKind::kPdf, "a.pdf"))) << told();
    EXPECT_EQ(told(), "");
    const QStringList pages = pagesOf(at("a.pdf"));
    ASSERT_EQ(pages.size(), 500);
    // The "番" behind the number matters: "𠮷野1番" is not found in "𠮷野10番", so each page has to bear
    // its own record.
    for (int i = 0; i < 500; ++i)
        ASSERT_TRUE(pages[i].contains(QStringLiteral("𠮷野%1番").arg(i + 1)))
            << pages[i].toStdString();
    run("qpdf", {"--check", at("a.pdf")});
    // The face that has the first character of the name.
    EXPECT_TRUE(run("pdffonts", {"-l", "1", at("a.pdf")}).contains("IPAmjMincho"));
    const QString outlines = run("qpdf", {"--json", "--json-key=outlines", at("a.pdf")});
    EXPECT_EQ(outlines.count("\"title\""), 501);  // and the document
}

// Also under masks that make "0" of nothing, and after a record that filled the row.
TEST_F(Outputs, LeaveEmptyRowsEmpty) {
    // The records fill the first field only. The loop below gives an amount to the first record,
    // so the second shows whether anything of it stays behind.
    load("samples/forms/invoice.oxf", records(2), {});
    ReportData& data = session.data();
    for (int column = 0; column < data.columnCount(); ++column) {
        const QString& header = data.columns()[column].header;
        if (header == "items(C2)") data.setText(0, column, "1234");
        if (header == "base10") data.setText(0, column, " ");  // as on pages without its sum
    }
    ASSERT_TRUE(makeOutput(session, request(ox::OutputKind::kPdf, "a.pdf"))) << told();
    const QStringList pages = pagesOf(at("a.pdf"));
    ASSERT_EQ(pages.size(), 2);
    EXPECT_TRUE(pages[0].contains("1,234"));
    // Matches a zero standing alone. Those in "10", "1,000" or "-0" have a digit, comma or minus
    // beside them and do not count.
    static const QRegularExpression kZero("(?<![0-9,-])0(?![0-9,-])");
    std::vector<qsizetype> zeros;
    for (const QString& page : pages) zeros.push_back(page.count(kZero));
    // Four totals, and two more numbers in the row that has one.
    EXPECT_EQ(zeros, (std::vector<qsizetype>{6, 4})) << pages[1].toStdString();
}

TEST_F(Outputs, HaveThePagesThatWereAskedFor) {
    load("samples/forms/labels.oxf", records(30), {});
    ASSERT_EQ(session.recordsPerPage(), 12);
    struct Case {
        PageRange pages;
        std::vector<int> records;  // on each page
    };
    // 30 records on sheets of 12 give 12, 12 and 6. The odd pages are the first and third, with 12
    // and 6; from 2 to 3 only page 2 is even.
    for (const Case& expected :
         {Case{{1, 3, PageRange::kEvery}, {12, 12, 6}}, Case{{1, 3, PageRange::kOdd}, {12, 6}},
          Case{{2, 3, PageRange::kEven}, {12}}}) {
        ReportOutputRequest wanted = request(ox::OutputKind::kPdf, "a.pdf");
        wanted.pages = expected.pages;
        ASSERT_TRUE(makeOutput(session, wanted)) << told();
        std::vector<int> records;
        for (const QString& page : pagesOf(at("a.pdf")))
            records.push_back(static_cast<int>(page.count("𠮷野")));
        EXPECT_EQ(records, expected.records);
    }
    // Nothing to do is no failure, and no file.
    ReportOutputRequest none = request(ox::OutputKind::kPdf, "none.pdf");
    // Page 1 is not even, so items() is empty and run() returns before a job is opened.
    none.pages = {1, 1, PageRange::kEven};
    EXPECT_TRUE(makeOutput(session, none));
    EXPECT_FALSE(QFile::exists(at("none.pdf")));
    EXPECT_EQ(told(), "");
}

TEST_F(Outputs, HaveThePagesThatTheirDialogsName) {
    load("samples/forms/invoice.oxf", records(5), {});
    // The page that the option for the current one has to print in the second case.
    session.showPage(2);
    settings->set(keys::kPdfFileName, at("a.pdf"));
    // The option is the name of a button to click, typed holds one character for each page box,
    // and pages lists the digits of the records in the order of the output.
    struct Case {
        bool onPaper;
        const char* option;
        const char* typed;  // first and last page
        const char* pages;
    };
    // "25" with the third parity option asks for 2 to 5, even pages only, which are 2 and 4. For
    // the file, "24" means 2 to 4 and gives three pages. The second case types nothing and gets
    // page 2, the current one.
    for (const auto& [onPaper, option, typed, expected] : {Case{true, "OptionPage(0)", "", "12345"},
                                                           {true, "OptionPage(1)", "", "2"},
                                                           {true, "OptionPrintPage(2)", "25", "24"},
                                                           {false, "", "", "12345"},
                                                           {false, "", "24", "234"}}) {
        std::unique_ptr<Dialog> dialog;
        if (onPaper)
            dialog = std::make_unique<FormPrintDialog>(session, RecordRange(), nullptr);
        else
            dialog = std::make_unique<FileDialog>(session, ox::OutputKind::kPdf, nullptr);
        dialog->show();
        const auto click = [&](const char* name) {
            auto* const button = dialog->findChild<QWidget*>(name);
            const QPoint onIt(10, button->height() / 2);  // options do not fill their row
            QTest::mouseClick(button, Qt::LeftButton, {}, onIt);
        };
        if (*option) click(option);
        // Ends at the closing zero of the string, so an empty text leaves both boxes as the dialog
        // filled them.
        for (int i = 0; typed[i]; ++i) {
            auto* const box = dialog->findChild<QLineEdit*>(QStringLiteral("TextPage(%1)").arg(i));
            QTest::mouseDClick(box, Qt::LeftButton);  // marks what stands there
            QTest::keyClick(box, typed[i]);
        }
        click(onPaper ? "CommandPrint" : "CommandOk");
        const QString file = onPaper ? prints().value(0) : at("a.pdf");
        std::string pages;
        for (const QString& page : pagesOf(file)) {
            static const QRegularExpression kRecord("𠮷野([0-9])番");
            pages += kRecord.match(page).captured(1).toStdString();
        }
        EXPECT_EQ(pages, expected) << onPaper << option << typed;
        // Without this the next print would not surely be the first in the list, and a case that
        // writes nothing could pass with the file of the one before.
        QFile::remove(file);
    }
}

// "全ページ" ends with what was typed. The empty records behind it are output when they are chosen.
TEST_F(Outputs, OfTypedDataHaveNoEmptyPagesBehindThem) {
    load("samples/forms/invoice.oxf", records(1), {});
    session.data().clear(10);
    // chosen is copied before isAll is set, so its range is limited by recordCount() and that of
    // all by outputCount().
    ReportOutputRequest all = request(ox::OutputKind::kPdf, "a.pdf"), chosen = all;
    all.pages.isAll = true;
    const auto pages = [&](const ReportOutputRequest& request) {
        EXPECT_TRUE(makeOutput(session, request)) << told();
        return pagesOf(at("a.pdf")).size();
    };
    EXPECT_EQ(pages(all), 1) << "a blank form";
    // Records count from 0, so this text is on page 3. The two empty pages before it are output as
    // well.
    session.data().setText(2, 0, "INV-3");
    EXPECT_EQ(pages(all), 3);
    // Pages 4 and 5 have no text, yet they come out because they were named.
    chosen.pages = {3, 5};
    EXPECT_EQ(pages(chosen), 3);
}

TEST_F(Outputs, NumberThePagesOfTypedDataToo) {
    load("samples/forms/labels.oxf", records(1), {});
    // The field is changed in form design, and the mode is set back afterwards, since in design
    // the output would have no data.
    ASSERT_TRUE(document->setMode(Mode::kFormDesign)) << told();
    document->select([&](std::int32_t form) {
        std::int32_t kind = 0, index = 0;
        return blyFieldGetObjectInfo(form, "person", &kind, &index);
    });
    ObjectRecord field = document->record();
    field.field.query = "page";
    ASSERT_EQ(document->edit([&](std::int32_t form, bool) { return changeObject(form, field); }),
              0);
    // The output reads the form from its file, so the changed field has to be saved first.
    ASSERT_TRUE(document->saveAs(document->path())) << told();
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
    session.setStartPage(501);
    // The second record is the last one with text, so two labels come out on the one sheet. They
    // are numbered 501 and 502; a 503 would mean that an empty record was output.
    session.data().setText(1, 0, "100-0001");
    ReportOutputRequest all = request(ox::OutputKind::kPdf, "a.pdf");
    all.pages.isAll = true;
    ASSERT_TRUE(makeOutput(session, all)) << told();
    ASSERT_EQ(pagesOf(at("a.pdf")).size(), 1);
    const QString text = pagesOf(at("a.pdf"))[0];
    EXPECT_TRUE(text.contains("501") && text.contains("502") && !text.contains("503"))
        << text.toStdString();
}

TEST_F(Outputs, ComeOutOfThePrinter) {
    load("samples/forms/invoice.oxf", records(3), {});
    ReportOutputRequest wanted = request(ox::OutputKind::kPrinter);
    // Margins of 10 and 0 mm, a scale of 50 % and fields only, in this order.
    wanted.print = {10, 0, 50, true};
    ASSERT_TRUE(makeOutput(session, wanted)) << told();
    ASSERT_EQ(prints().size(), 1) << told();
    const QStringList pages = pagesOf(prints()[0]);
    ASSERT_EQ(pages.size(), 3);
    EXPECT_TRUE(pages[2].contains("𠮷野3番"));
    EXPECT_FALSE(pages[2].contains("請求書"));  // fields only
}

// Labels and scans over the whole sheet, which the printer cannot reach at its edge.
TEST_F(Outputs, FollowTheMarginsOfThePrintDialogAlsoInThePrintersEdge) {
    ox::test::FormWriter form;
    ox::test::FormPage& page = form.addPage();
    // A margin of 0 puts the form into the edge of the printer, the case that setForm() tests with
    // beginsInEdge.
    page.header.page.marginLeft = page.header.page.marginTop = 0;
    page.data(1000, 1000, 4000, 400, form.addFont("ＭＳ 明朝"), 105, "name", "&&&&&&&&&&");
    form.save(at("edge.oxf").toStdString());
    load(at("edge.oxf").toUtf8(), records(1), {});
    // Prints with the same margin in both directions and returns the place of the first word, in
    // points from the top left corner.
    const auto place = [&](int margin) {
        ReportOutputRequest wanted = request(ox::OutputKind::kPrinter);
        wanted.print.marginX = wanted.print.marginY = margin;
        EXPECT_TRUE(makeOutput(session, wanted)) << told();
        const QString print = prints().value(0);
        const QString words = run("pdftotext", {"-bbox", print, "-"});
        // Leaves the folder empty, so that the next call finds its own print at index 0.
        QFile::remove(print);
        static const QRegularExpression kPlace("xMin=\"([0-9.]+)\" yMin=\"([0-9.]+)\"");
        const auto found = kPlace.match(words);
        return QPointF(found.captured(1).toDouble(), found.captured(2).toDouble());
    };
    // A margin of -4 must move the text out by as much as it says. Were the form held at the
    // printable edge, both prints would agree and the difference would be 0.
    const QPointF moved = place(0) - place(-4);
    // PDF places are in points, 72 to the inch, so 4 mm are about 11.34.
    constexpr double kFourMm = 4 / 25.4 * 72;
    EXPECT_NEAR(moved.x(), kFourMm, 0.2);
    EXPECT_NEAR(moved.y(), kFourMm, 0.2);
}

// The built-in printer makes none itself.
TEST_F(Outputs, HaveTheCopiesAndSidesThatWereChosenForTheirForm) {
    load("samples/forms/labels.oxf", records(12), {});  // on a sheet of 10 and one of 2
    // Answers in place of the user. The count is raised, not set, so that the result depends on
    // what the dialog was opened with.
    platform::setPrintDialogHandler([](platform::PRINTDLG& dialog) {
        ++dialog.nCopies;
        dialog.devMode.dmDuplex = 2;
        dialog.devMode.dmColor = platform::DMCOLOR_MONOCHROME;
        dialog.devMode.dmFields |= platform::DM_DUPLEX | platform::DM_COLOR;
        return true;
    });
    char choice[500], settings[1024];
    // From one copy the first dialog makes 2 and the second 3. If the second did not begin with
    // the stored choice, it would end at 2 and the page counts below would fail.
    for (int dialogs = 0; dialogs < 2; ++dialogs)  // the second shows what the first was told
        document->printer().take("OxelReport PDF",
                                 blyPrintDialog(document->handle(), 0, 0, choice, settings));
    // The handler is global and would otherwise answer the dialogs of later tests too.
    platform::setPrintDialogHandler(nullptr);
    ASSERT_TRUE(makeOutput(session, request(ox::OutputKind::kPrinter))) << told();
    // Three copies are three full sets of pages in one print, as items() repeats the whole list.
    EXPECT_EQ(pagesOf(prints()[0]).size(), 3 * session.pageCount());
    EXPECT_TRUE(printForm(*document, {1, 1}, {}, progress)) << told();
    EXPECT_EQ(pagesOf(prints()[1]).size(), 3);
    // load() copies to this path, and the copy fails if a file is there.
    ASSERT_TRUE(QFile::remove(at("form.oxf")));
    load("samples/forms/labels.oxf", records(12), {});
    ASSERT_TRUE(makeOutput(session, request(ox::OutputKind::kPrinter))) << told();
    // prints() is sorted by name, and the blank in "宛名 (2)" comes before the dot in "宛名.pdf", so
    // the new print is the first. It has a single set of pages again.
    EXPECT_EQ(pagesOf(prints()[0]).size(), session.pageCount());  // "宛名 (2)"
    const auto& printer = ox::findDocument(document->handle())->designer.printerSettings;
    // 1 is one-sided. Sides and colour are back at their defaults, because the choice belonged to
    // the form loaded before.
    EXPECT_EQ(printer->dmDuplex, 1);
    EXPECT_EQ(printer->dmColor, platform::DMCOLOR_COLOR);
}

TEST_F(Outputs, ThatAreViewedArePrintedWhole) {
    load("samples/forms/invoice.oxf", records(3), {});
    ASSERT_TRUE(makeOutput(session, request(ox::OutputKind::kReport, "bills.rdf"))) << told();
    // Queued before the window exists and run by its event loop: showReportDocument() returns only
    // after the window is closed.
    QTimer::singleShot(0, [] {
        QWidget* const window = QApplication::activeModalWidget();
        ASSERT_TRUE(window);
        EXPECT_EQ(window->findChild<COxrvw101Ctrl*>("oxrvw")->PrintOut(), 0);
        // Needed to let showReportDocument() return; the checks below come after it.
        window->close();
    });
    showReportDocument(at("bills.rdf"), *document, nullptr);
    ASSERT_EQ(prints().size(), 1);
    EXPECT_EQ(pagesOf(prints()[0]).size(), 3);
}

TEST_F(Outputs, ThatCannotBeViewedAreTold) {
    // Plain text under the name of a report document, which the viewer cannot read.
    write("bills.rdf", "no report");
    // A modal window opens for such a file too, and the test would hang if nothing closed it.
    QTimer::singleShot(0, [] {
        QWidget* const window = QApplication::activeModalWidget();
        ASSERT_TRUE(window);
        window->close();
    });
    showReportDocument(at("bills.rdf"), *document, nullptr);
    EXPECT_EQ(told(),
              "この文書は表示できません。ファイルが壊れているか、パスワードで保護されています。");
    EXPECT_EQ(questions.titles.last(), "RDFﾋﾞｭｱｰ");
}

TEST_F(Outputs, PrintsOfAFormWithoutTitleBearTheNameOfItsFile) {
    // begin() shortens the name of a print to 32. If the whole path were used, the cut would fall
    // within the folder and the name of the file would be lost.
    QDir(at("")).mkpath("a folder with a name of more than 32 letters");
    const QString path = at("a folder with a name of more than 32 letters/見積.oxf");
    ASSERT_TRUE(document->saveAs(path)) << told();
    // One print comes from printForm() and one from makeOutput(), as both have to find a name for
    // a form without a title.
    EXPECT_TRUE(printForm(*document, {1, 1}, {}, progress)) << told();
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
    EXPECT_TRUE(makeOutput(session, request(ox::OutputKind::kPrinter))) << told();
    QStringList names;
    for (const QString& print : prints()) names += QFileInfo(print).fileName();
    // In the order of their names, not of printing: ".oxf" sorts before ".pdf".
    EXPECT_EQ(names.join(' '), "見積.oxf.pdf 見積.pdf");
}

TEST_F(Outputs, ThatFailAreToldAndLeaveTheOldFile) {
    load("samples/forms/invoice.oxf", records(2), {});
    // Targets that exist already, to show that a failed output does not touch them.
    write("old.pdf", "old");
    write("old.rdf", "old");
    // The document stays open while its file is gone, so both outputs fail with -42 when the form
    // is to be read.
    ASSERT_TRUE(QFile::rename(at("form.oxf"), at("gone.oxf")));
    EXPECT_FALSE(makeOutput(session, request(ox::OutputKind::kPdf, "old.pdf")));
    EXPECT_FALSE(makeOutput(session, request(ox::OutputKind::kReport, "old.rdf")));
    // The form has to be readable again, or the next calls would fail for that reason and not for
    // the missing folder.
    ASSERT_TRUE(QFile::rename(at("gone.oxf"), at("form.oxf")));
    EXPECT_FALSE(makeOutput(session, request(ox::OutputKind::kPdf, "no folder/a.pdf")));
    EXPECT_FALSE(makeOutput(session, request(ox::OutputKind::kReport, "no folder/a.rdf")));
    // The target is the open form itself. makeOutput() refuses it before any job is opened, so the
    // message bears no number.
    EXPECT_FALSE(makeOutput(session, request(ox::OutputKind::kPdf, "form.oxf")));
    const QString form = "\nフォームファイルを開くことができません。\n" + at("form.oxf");
    const QString folder = "\nフォルダがありません。\n" + at("no folder");
    EXPECT_EQ(
        questions.told,
        QStringList({"PDFファイル作成エラー -42" + form, "RDFファイル作成エラー -42" + form,
                     "PDFファイル作成エラー -44" + folder, "RDFファイル作成エラー -44" + folder,
                     "このファイルは使用中です。別のファイル名を指定して下さい。"}));
    EXPECT_EQ(contentOf(at("old.pdf")), "old");
    EXPECT_EQ(contentOf(at("old.rdf")), "old");
}

// What the options do not show in its place, and what no font has.
TEST_F(Outputs, TellAtTheirEndWhatIsMissingOnThem) {
    // Loads the form once just to learn the names and order of its fields, which row() needs to
    // put the cells in their columns.
    const QStringList names = [&] {
        load("samples/forms/invoice.oxf", records(1), {});
        QStringList fields;
        for (const ReportColumn& column : session.data().columns()) fields += column.field;
        return fields;
    }();
    // Builds a line with a cell for every column, empty but for the customer and the amount.
    // Without a second argument the amount is one that the field accepts.
    const auto row = [&](const char* name, const char* amount = "1,000円") {
        QStringList cells(names.size());
        cells[names.indexOf("customer")] = QString::fromUtf8(name);
        cells[names.indexOf("base10")] = QString::fromUtf8(amount);
        return (cells.join(u'\t') + "\r\n").toUtf8();
    };
    // Overwrites the file that the loaded report reads. U+FDD0 is a Unicode noncharacter, so no
    // font has a glyph for it, and "10万円" is not a number that the field takes. The first record
    // is in order and must not be named.
    write("records.txt", "\xEF\xBB\xBF" + row("佐藤") + row("\uFDD0") + row("鈴木", "10万円"));
    ASSERT_TRUE(session.readData(progress)) << told();
    ASSERT_TRUE(makeOutput(session, request(ox::OutputKind::kPdf, "a.pdf")));
    // Told with the record counted from 1. The refused amount is named first; the totals that
    // depend on it follow in one line, as noteTotals() joins them.
    const std::string amounts =
        "3件目 base10 10万円\n"
        "3件目 計算できない、または桁数が足りない計算式 tax10、total、amount";
    // The call above succeeded and the file has its three pages: a lack is told but is no failure.
    EXPECT_EQ(told(), "出力できないものがありました。\n2件目 文字 U+fdd0\n" + amounts);
    EXPECT_EQ(pagesOf(at("a.pdf")).size(), 3);
    // told() would otherwise still hold the message of the PDF.
    questions.told.clear();
    ASSERT_TRUE(makeOutput(session, request(ox::OutputKind::kReport, "a.rdf")));
    // Here the character is not missed; only the amounts are.
    EXPECT_EQ(told(), "出力できないものがありました。\n" + amounts);
}

// In form design items() takes page 1 of its own default range and not the range of the request,
// while setForm() names the page that is open.
TEST_F(Outputs, OfAFormInDesignAreItsCurrentPage) {
    ASSERT_TRUE(QFile::copy("samples/forms/labels.oxf", at("form.oxf")));
    ASSERT_TRUE(document->openForm(at("form.oxf"))) << told();
    ASSERT_TRUE(makeOutput(session, request(ox::OutputKind::kPdf, "a.pdf"))) << told();
    EXPECT_EQ(pagesOf(at("a.pdf")).size(), 1);
}

// Sections without a name, or with that of another one.
TEST_F(Outputs, OfAFormOfSectionsAreTheCurrentOne) {
    ASSERT_TRUE(document->newForm(FormKind::kVariable)) << told();
    ASSERT_GE(addBox(1000), 0);
    // The copy takes the box along and gets another one further right. It also shares the key of
    // its original, which prepareSection() has to tell apart.
    ASSERT_TRUE(document->copyPage());
    ASSERT_GE(addBox(5000), 0);
    ASSERT_TRUE(document->insertPage());
    ASSERT_GE(addBox(9000), 0);
    ASSERT_TRUE(document->saveAs(at("form.oxf"))) << told();
    // Each reaches further to the right than the one before.
    const auto rightEdge = [&] {
        // With -singlefile the image is called a.png, without a page number.
        run("pdftoppm", {"-png", "-singlefile", "-r", "30", at("a.pdf"), at("a")});
        const QImage page(at("a.png"));
        // Goes through the columns from the right and returns the first that has a pixel darker
        // than 200, or -1 for a blank page.
        for (int x = page.width() - 1; x >= 0; --x)
            for (int y = 0; y < page.height(); ++y)
                if (qGray(page.pixel(x, y)) < 200) return x;
        return -1;
    };
    int edge = 0;
    for (const int page : {1, 2, 3}) {
        ASSERT_TRUE(document->turnPage(page));
        ASSERT_TRUE(makeOutput(session, request(ox::OutputKind::kPdf, "a.pdf"))) << told();
        // If the engine took the same section again, the edge would not move and this would fail.
        // The first comparison with 0 also rules out a blank page.
        EXPECT_GT(rightEdge(), edge) << page;
        edge = rightEdge();
    }
}

TEST_F(Outputs, OfAFormWithoutDataAreItsPagesOnPaper) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    // Each copy becomes the current page, so the form has three and stands on the last.
    ASSERT_TRUE(document->copyPage() && document->copyPage()) << told();
    EXPECT_EQ(document->page(), 3);
    // From 1 to 3 the odd pages are 1 and 3, hence two in the print.
    EXPECT_TRUE(printForm(*document, {1, 3, PageRange::kOdd}, {}, progress)) << told();
    ASSERT_EQ(prints().size(), 1);
    EXPECT_EQ(pagesOf(prints()[0]).size(), 2);
    EXPECT_TRUE(pagesOf(prints()[0])[0].contains("請求書"));
    // Printing goes through other pages, yet the document must stand where the user left it.
    EXPECT_EQ(document->page(), 3);

    progress.cancelAt = 2;  // all of it is given up, pages that are done too
    EXPECT_FALSE(printForm(*document, {1, 3}, {}, progress));
    EXPECT_EQ(told(), "印刷を中止しました。");
    // Still the print from above: the cancelled one leaves no file.
    EXPECT_EQ(prints().size(), 1);
}

TEST_F(Outputs, OfAFormWithoutDataAreOrderedInTheirDialog) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    ASSERT_TRUE(document->copyPage() && document->copyPage()) << told();
    FormPrintDialog dialog(session, {}, nullptr);
    QString file;
    // Catches the path that the dialog reports, to compare it with what is in the folder.
    QObject::connect(&dialog, &FormPrintDialog::fileWritten,
                     [&](const QString& path) { file = path; });
    dialog.show();
    for (const char* const button : {"OptionPrintPage(1)", "CommandPrint"})  // odd pages
        QTest::mouseClick(dialog.findChild<QAbstractButton*>(button), Qt::LeftButton);
    ASSERT_EQ(prints(), QStringList(file)) << told();
    // Pages 1 and 3 of three. The second of them has the title because it is a copy of the first
    // page.
    ASSERT_EQ(pagesOf(file).size(), 2);
    EXPECT_TRUE(pagesOf(file)[1].contains("請求書"));
}

TEST_F(Outputs, OfSectionsWithoutDataHaveTheMarginsOfTheirForm) {
    // In twentieths of a point, 1440 to the inch: 1134 / 1440 * 25.4 is 20.0 mm.
    constexpr int kMargin = 1134, kDpi = 144;  // 20 mm
    for (const int version : {801, 901}) {
        ox::test::FormWriter form(version);
        ox::test::FormPage& section = form.addPage("part");
        section.header.labelHeight = 3000;
        section.box(0, 0, 2000, 2000).fpat = 1;
        // Form and section get the same margin, so the result does not depend on which of the two
        // is read.
        for (ox::PageParameters* page : {&form.header.page, &section.header.page})
            page->marginLeft = page->marginTop = kMargin;
        form.save(at("sections.oxf").toStdString());
        ASSERT_TRUE(document->openForm(at("sections.oxf"))) << told();
        EXPECT_TRUE(printForm(*document, {1, 1}, {}, progress)) << told();
        const auto printed =
            ox::test::readPixmap("pdftoppm -singlefile -r 144 '" + prints()[0].toStdString() + "'");
        // 1134 * 144 / 1440 gives 113 pixels. The filled box begins there, so 4 pixels inside it
        // is black and 4 pixels to the left or above is white. The distance of 4 allows for a
        // blurred edge.
        constexpr int kCorner = kMargin * kDpi / 1440;
        ASSERT_GT(printed.width, 0);
        EXPECT_EQ(printed.at(kCorner + 4, kCorner + 4), 0) << version;
        EXPECT_EQ(printed.at(kCorner - 4, kCorner + 4), 255) << version;
        EXPECT_EQ(printed.at(kCorner + 4, kCorner - 4), 255) << version;
    }
}

// Its window is drawn anew between the pages, as when it is moved or made larger.
TEST_F(Outputs, LeaveTheCanvasItsPage) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    // The form now has a second page, and it is the current one, so printing page 1 could show on
    // the canvas.
    ASSERT_TRUE(document->insertPage()) << told();
    EditPane pane(*document);
    pane.resize(900, 640);
    pane.show();
    const auto seen = [&] {
        // Lets pending paint events finish, so that the picture is not one from before the last
        // change.
        qApp->processEvents();
        return pane.findChild<FormCanvas*>("PictureDraw")->grab().toImage();
    };
    const QImage before = seen();
    // Disturbs the printing: between pages the pane changes its width by a pixel, 899 for an odd
    // count and 900 for an even one, and events are handled so that it really paints.
    struct : Progress {
        EditPane* pane = nullptr;
        void begin(const QString&, int) override {}
        bool advance(int done) override {
            pane->resize(900 - done % 2, 640);
            qApp->processEvents();
            return true;
        }
        void end() override {}
    } resizing;
    resizing.pane = &pane;
    EXPECT_TRUE(printForm(*document, {1, 2}, {}, resizing)) << told();
    EXPECT_EQ(pagesOf(prints().value(0)).size(), 2);
    // The other direction: painting the canvas must not change which page goes to the printer.
    EXPECT_TRUE(pagesOf(prints().value(0)).value(0).contains("請求書"));
    EXPECT_EQ(seen(), before);
}

TEST_F(Outputs, OfAFormWithoutDataHaveThePaperOfEachPage) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    constexpr int kPages = 4;
    // The copies begin with the paper of the first page; pages 2 and 3 get others below, and page
    // 4 keeps it.
    for (int page = 2; page <= kPages; ++page) ASSERT_TRUE(document->copyPage()) << told();
    const auto turnTo = [&](int page) { ASSERT_TRUE(document->turnPage(page)) << told(); };
    PageSettings settings = document->pageSettings();
    constexpr std::int32_t kA3 = 3;
    turnTo(2);
    ASSERT_TRUE(setStandardPaper(settings, kA3, true, *this->settings));
    ASSERT_TRUE(document->setPageSettings(settings)) << told();
    turnTo(3);
    // The sizes are in hundredths of a mm: 20000 by 10000 is 200 by 100 mm, which is 567 by 283
    // points.
    setFreePaper(settings, {"", true, true, {20000, 10000}, {500, 500}, {19000, 9000}});
    ASSERT_TRUE(document->setPageSettings(settings)) << told();
    const QStringList sizes = {"595 x 842", "1191 x 842", "567 x 283", "595 x 842"};
    // Prints once from a page with the common paper and once from one with its own, as the sizes
    // must not depend on which page is open.
    for (const int current : {1, 3}) {
        turnTo(current);
        const QStringList before = prints();
        ASSERT_TRUE(printForm(*document, {1, kPages}, {}, progress)) << told();
        for (const QString& path : prints()) {
            // Prints of the round before are still in the folder and are passed over.
            if (before.contains(path)) continue;
            static const QRegularExpression kSize("Page +[0-9]+ size: +([0-9.]+) x ([0-9.]+)");
            QStringList found;
            // Given a last page, pdfinfo lists the size of each page; without one it gives a
            // single size.
            auto match = kSize.globalMatch(run("pdfinfo", {"-l", "9", path}));
            while (match.hasNext()) {
                const auto size = match.next();
                found += QStringLiteral("%1 x %2")
                             .arg(std::lround(size.captured(1).toDouble()))
                             .arg(std::lround(size.captured(2).toDouble()));
            }
            EXPECT_EQ(found, sizes);
        }
    }
}

// In mm. With data the margin of the form keeps its size, without them it shrinks with the rest.
TEST_F(Outputs, LieOnPaperWhereTheOptionsPutThem) {
    load("samples/forms/invoice.oxf", records(1), {});
    // Prints once and returns where a fixed phrase of the form lies, in mm from the top left
    // corner. Prints from earlier calls stay in the folder, so the new one is found by comparing
    // with the list from before.
    const auto placeOf = [&](const PrintOptions& options, bool withData) {
        const QStringList before = prints();
        if (withData) {
            ReportOutputRequest wanted = request(ox::OutputKind::kPrinter);
            wanted.print = options;
            EXPECT_TRUE(makeOutput(session, wanted)) << told();
        } else {
            EXPECT_TRUE(printForm(*document, {}, options, progress)) << told();
        }
        for (const QString& path : prints()) {
            if (before.contains(path)) continue;
            static const QRegularExpression kWord(
                "xMin=\"([0-9.]+)\" yMin=\"([0-9.]+)\"[^>]*>下記のとおり");
            const auto found = kWord.match(run("pdftotext", {"-bbox", path, "-"}));
            EXPECT_TRUE(found.hasMatch());
            // From points, 72 to the inch, to mm.
            constexpr double kMm = 25.4 / 72;
            return QPointF(found.captured(1).toDouble(), found.captured(2).toDouble()) * kMm;
        }
        // Reached only if the loop found no new print.
        ADD_FAILURE() << "no print";
        return QPointF();
    };
    constexpr double kMargin = 10;
    for (const bool withData : {true, false}) {
        const QPointF plain = placeOf({}, withData);
        // At 100 % the options simply move the form, by 20 mm to the right and 15 down, with and
        // without data.
        const QPointF moved = placeOf({20, 15, 100, false}, withData) - plain;
        EXPECT_NEAR(moved.x(), 20, 0.1);
        EXPECT_NEAR(moved.y(), 15, 0.1);
        const QPointF small = placeOf({20, 10, 50, false}, withData);
        // If the phrase lies at 30 mm, 10 of them margin, half size with data gives 20 + 10 + 20 /
        // 2 = 40. Without data the margin is halved as well: 20 + 30 / 2 = 35. The difference is
        // half the margin.
        const double kept = withData ? kMargin / 2 : 0;
        EXPECT_NEAR(small.x(), 20 + plain.x() / 2 + kept, 0.1);
        EXPECT_NEAR(small.y(), 10 + plain.y() / 2 + kept, 0.1);
    }
}

}  // namespace
}  // namespace designer
