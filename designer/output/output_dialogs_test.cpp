// The dialogs of output as a user works in them.
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QScrollBar>
#include <QTest>

#include "designer/output/file_dialog.h"
#include "designer/output/form_print_dialog.h"
#include "designer/reports/test_reports.h"
#include "platform/print_dialogs.h"
#include "tests/support/print_service.h"

namespace designer {
namespace {

// Three reports share one copied form, and the middle one is loaded with 30 records without data.
// A report on each side of it shows whether a change reaches a neighbour by mistake. The form is a
// copy because some tests save it.
class OutputDialogs : public TestReports {
  protected:
    OutputDialogs() {
        EXPECT_TRUE(QFile::copy("samples/forms/labels.oxf", at("form.oxf")));
        EXPECT_TRUE(document->openForm(at("form.oxf"))) << told();
        EXPECT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
        for (const char* name : {"前", "宛名", "後"}) {
            ReportSettings report;
            report.name = name;
            report.formPath = document->path();
            EXPECT_TRUE(session.definitions().store(report)) << told();
        }
        EXPECT_TRUE(session.load(session.definitions().names()[1])) << told();
        session.data().clear(30);
    }
    template <class Widget>
    static Widget& find(QWidget& dialog, const char* name) {
        auto* const widget = dialog.findChild<Widget*>(name);
        if (!widget) throw std::runtime_error(std::string("no ") + name);
        return *widget;
    }
};

TEST_F(OutputDialogs, KeepThePrintOptionsWithTheirReportOnly) {
    // Without marked records the dialog starts at the current page. The letter doesn't get into
    // the box, yet it moves the choice to the page range, since the key filter of the box reacts
    // before the validator does.
    FormPrintDialog unmarked(session, {}, nullptr);
    EXPECT_TRUE(find<QAbstractButton>(unmarked, "OptionPage(1)").isChecked());
    QTest::keyClick(&find<QLineEdit>(unmarked, "TextPage(0)"), Qt::Key_X);  // is refused there
    EXPECT_TRUE(find<QAbstractButton>(unmarked, "OptionPage(2)").isChecked());
    // A sheet holds 12 labels, so the records 13 to 30 lie on pages 2 and 3.
    FormPrintDialog dialog(session, {13, 30}, nullptr);
    EXPECT_EQ(find<QLineEdit>(dialog, "TextPage(0)").text(), "2");
    EXPECT_EQ(find<QLineEdit>(dialog, "TextPage(1)").text(), "3");
    find<QScrollBar>(dialog, "HScrollMargin(0)").setValue(-10);
    find<QScrollBar>(dialog, "HScrollMargin(1)").setValue(5);
    find<QScrollBar>(dialog, "HScrollScale").setValue(120);
    find<QAbstractButton>(dialog, "OptionFormField(1)").click();
    find<QLineEdit>(dialog, "TextPage(0)").setText("3");
    // Setting a text from code doesn't emit textEdited, which is what the page boxes listen to, so
    // the test emits it.
    Q_EMIT find<QLineEdit>(dialog, "TextPage(0)").textEdited("3");
    // Page 3 to page 2 is refused, so nothing is printed; the options have to be kept all the
    // same.
    find<QLineEdit>(dialog, "TextPage(1)").setText("2");
    Q_EMIT find<QLineEdit>(dialog, "TextPage(1)").textEdited("2");
    const QStringList before = session.definitions().lines();
    find<QPushButton>(dialog, "CommandPrint").click();
    EXPECT_EQ(told(), "終了ページの値は開始ページ以上に設定して下さい");
    EXPECT_EQ(dialog.focusWidget(), &find<QWidget>(dialog, "TextPage(1)"));

    const QStringList& after = session.definitions().lines();
    EXPECT_EQ(after[0], before[0]);
    // The four fields are the two margins, the scale and the last option: 0, 0, 100, 0 before and
    // -10, 5, 120, 1 after.
    EXPECT_EQ(after[1], QString(before[1]).replace("\t0\t0\t100\t0\t", "\t-10\t5\t120\t1\t"));
    EXPECT_EQ(after[2], before[2]);
    // The next dialog begins with them.
    EXPECT_EQ(session.settings().print, (PrintOptions{-10, 5, 120, true}));
}

TEST_F(OutputDialogs, PrintOnceForADoubleClick) {
    FormPrintDialog dialog(session, {1, 1}, nullptr);
    int prints = 0;
    QObject::connect(&dialog, &FormPrintDialog::fileWritten, [&] { ++prints; });
    auto& button = find<QPushButton>(dialog, "CommandPrint");
    // A real double click reaches the button as press, release, double-click press and release;
    // these three calls give that order.
    QTest::mouseClick(&button, Qt::LeftButton);
    QTest::mouseDClick(&button, Qt::LeftButton);  // the second press alone
    QTest::mouseRelease(&button, Qt::LeftButton);
    EXPECT_EQ(prints, 1) << told();
}

TEST_F(OutputDialogs, ShowTheWholeNameOfTheChosenPrinter) {
    if (!ox::test::PrintService::isInstalled()) GTEST_SKIP() << "cupsd is not installed";
    ox::test::PrintService service;
    service.addQueue("floor,2");
    ASSERT_TRUE(service.start()) << service.log();
    // Stands in for the user, who picks the queue and confirms. The comma in its name would show
    // whether the name is cut there.
    platform::setPrintDialogHandler([](platform::PRINTDLG& shown) {
        EXPECT_TRUE(shown.Flags & platform::PD_NOPAGENUMS) << "they would not count";
        shown.deviceName = "floor,2";
        return true;
    });
    FormPrintDialog dialog(session, {1, 1}, nullptr);
    find<QPushButton>(dialog, "CommandDriver").click();
    // Taken away before the check, because the handler isn't tied to this test and would still be
    // there for the next one.
    platform::setPrintDialogHandler(nullptr);
    EXPECT_EQ(find<QLabel>(dialog, "LabelPrinterName").text(), "floor,2") << told();
}

TEST_F(OutputDialogs, MakeAFileAndRememberItsName) {
    // On the heap, as closing deletes it; the QPointer then turns null, which is checked below.
    const QPointer<FileDialog> dialog = new FileDialog(session, ox::OutputKind::kPdf, nullptr);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->show();
    find<QPushButton>(*dialog, "CommandOk").click();
    EXPECT_EQ(questions.told, QStringList("ﾌｧｲﾙ名を指定して下さい"));
    auto& path = find<QLineEdit>(*dialog, "txtRdfFileName");
    path.setText(at("a.pdf"));
    Q_EMIT path.textEdited(path.text());
    find<QPushButton>(*dialog, "CommandOk").click();
    EXPECT_EQ(questions.told.last(), "PDFファイルの作成が完了しました。");
    // The deletion on closing is only posted, and without a running event loop it has to be
    // delivered by hand.
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    EXPECT_FALSE(dialog);
    EXPECT_TRUE(contentOf(at("a.pdf")).startsWith("%PDF"));
    EXPECT_EQ(settings->get(keys::kPdfFileName), at("a.pdf"));
}

TEST_F(OutputDialogs, AskBeforeTheyReplaceWhatIsNotTheirOwn) {
    // Makes the file with a new dialog, which takes the name from the settings, and returns how
    // many questions were asked. With no as the answer a file that is there stays; yes replaces
    // it.
    const auto make = [&](Questions::Answer answer) {
        questions.answers = {answer};
        questions.asked.clear();
        FileDialog dialog(session, ox::OutputKind::kPdf, nullptr);
        find<QPushButton>(dialog, "CommandOk").click();
        questions.answers.clear();
        return questions.asked.size();
    };
    settings->set(keys::kPdfFileName, at("a.pdf"));
    EXPECT_EQ(make(Questions::Answer::kNo), 0);  // a new file
    EXPECT_EQ(make(Questions::Answer::kNo), 0);  // its own
    write("a.pdf", "filled in by somebody");
    EXPECT_EQ(make(Questions::Answer::kNo), 1);
    EXPECT_EQ(contentOf(at("a.pdf")), "filled in by somebody");
    EXPECT_EQ(make(Questions::Answer::kYes), 1);
    EXPECT_TRUE(contentOf(at("a.pdf")).startsWith("%PDF"));
    // With other data the file no longer matches what would be written now, so there is a
    // question. No leaves the file as it is, and once the cell is empty again it matches without
    // one.
    session.data().setText(0, 1, "another customer");
    EXPECT_EQ(make(Questions::Answer::kNo), 1);
    session.data().setText(0, 1, {});
    EXPECT_EQ(make(Questions::Answer::kNo), 0);
    ASSERT_TRUE(session.load(session.definitions().names()[2])) << told();
    session.data().clear(30);
    EXPECT_EQ(make(Questions::Answer::kNo), 1);  // another report's

    // Without data the customer stands in the form.
    ASSERT_TRUE(document->setMode(Mode::kFormDesign)) << told();
    EXPECT_EQ(make(Questions::Answer::kYes), 1);
    EXPECT_EQ(make(Questions::Answer::kNo), 0);
    addBox(1000);
    ASSERT_TRUE(document->save()) << told();
    EXPECT_EQ(make(Questions::Answer::kYes), 1);
    ASSERT_TRUE(document->copyPage() && document->save()) << told();
    EXPECT_EQ(make(Questions::Answer::kYes), 1);
    // After the yes just before, the same output would ask nothing; the turn of the page is what
    // brings the question back.
    ASSERT_TRUE(document->turnPage(1)) << told();
    EXPECT_EQ(make(Questions::Answer::kNo), 1);
}

TEST_F(OutputDialogs, MakeNothingAfterAReadingThatFailed) {
    // A label sheet and a form with one record to a page: neither may make a file out of blank
    // records.
    for (const char* const form : {"samples/forms/labels.oxf", "samples/forms/invoice.oxf"}) {
        ASSERT_TRUE(document->openForm(form)) << told();
        TestProgress progress;
        EXPECT_FALSE(session.readData(progress));  // there is no source
        FileDialog dialog(session, ox::OutputKind::kPdf, nullptr);
        auto& path = find<QLineEdit>(dialog, "txtRdfFileName");
        path.setText(at("a.pdf"));
        Q_EMIT path.textEdited(path.text());
        find<QPushButton>(dialog, "CommandOk").click();
        EXPECT_EQ(questions.told.last(),
                  "出力するデータがありません。データを読み込むか、入力して下さい。");
        EXPECT_FALSE(QFile::exists(at("a.pdf")));
    }
}

TEST_F(OutputDialogs, OfferToSaveAFormThatReportPrintingChanged) {
    FileInfo info = document->fileInfo();
    info.title = "変更後";
    ASSERT_TRUE(document->setFileInfo(info));
    const QByteArray before = contentOf(document->path());
    // Yes comes last, because it saves the form and leaves nothing to ask about.
    for (const auto& [answer, made, saved] : {std::tuple{Questions::Answer::kCancel, false, false},
                                              {Questions::Answer::kNo, true, false},
                                              {Questions::Answer::kYes, true, true}}) {
        questions.answers = {answer};
        FileDialog dialog(session, ox::OutputKind::kPdf, nullptr);
        auto& path = find<QLineEdit>(dialog, "txtRdfFileName");
        path.setText("a");
        Q_EMIT path.textEdited(path.text());
        // Without the file of the round before, its existence tells about this round, and no
        // question about replacing it takes the answer.
        QFile::remove(at("a.pdf"));
        find<QPushButton>(dialog, "CommandOk").click();
        EXPECT_EQ(QFile::exists(at("a.pdf")), made);
        EXPECT_EQ(contentOf(document->path()) != before, saved);
        EXPECT_EQ(document->isModified(), !saved);
    }
}

TEST_F(OutputDialogs, ANameAloneIsAFileBesideTheForm) {
    FileDialog dialog(session, ox::OutputKind::kPdf, nullptr);
    QString made;
    QObject::connect(&dialog, &FileDialog::made, [&](const QString& path) { made = path; });
    auto& path = find<QLineEdit>(dialog, "txtRdfFileName");
    // The ending is added unless there is one: the 12 of 2026.12 doesn't count as an ending,
    // capitals do, and another ending such as .txt is kept though the content is PDF.
    for (const auto& [typed, file] : {std::pair{"納品書", "納品書.pdf"},
                                      {"2026.12", "2026.12.pdf"},
                                      {"A.PDF", "A.PDF"},
                                      {"c.txt", "c.txt"}}) {
        path.setText(typed);
        Q_EMIT path.textEdited(path.text());
        find<QPushButton>(dialog, "CommandOk").click();
        EXPECT_EQ(made, at(file));
        EXPECT_TRUE(contentOf(at(file)).startsWith("%PDF"));
    }
}

}  // namespace
}  // namespace designer
