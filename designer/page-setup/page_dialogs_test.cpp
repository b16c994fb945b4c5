/*
 * Tests the paper dialog, the form wizard and the file information by working their widgets, found
 * by object name, and then looking at the document, the settings and the files. The fixture's
 * helpers open a dialog and run a function on it while it is open. Replies to questions are put
 * into questions.answers beforehand, and messages are read back from questions.told. One test goes
 * as far as paper: it prints labels to a PDF file, turns that into an image with pdftoppm and
 * measures the lines, so the program has to be installed.
 */
#include "designer/page-setup/page_dialogs.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QProcess>
#include <QPushButton>
#include <QScrollBar>
#include <QTest>

#include "designer/document/label_kinds.h"
#include "designer/document/text_bytes.h"
#include "designer/properties/test_dialogs.h"

namespace designer {
namespace {

class PageDialogs : public DialogTest {
  protected:
    // With a file of label kinds set, the label page has no reason to report a missing one, and
    // the messages a test reads are those it caused itself.
    PageDialogs() { settings->set(keys::kLabelDefineFile, at("labels.txt")); }

    // Replaces what the box holds. Characters arrive one by one, so a box that refuses some of
    // them drops those and keeps the rest, and Japanese text needs no keys.
    static void type(QWidget& dialog, const char* name, const QString& text) {
        auto& box = find<QLineEdit>(dialog, name);
        box.selectAll();
        for (const QChar c : text) {  // as an input method does
            QInputMethodEvent event;
            event.setCommitString(c);
            QApplication::sendEvent(&box, &event);
        }
    }
    static QString text(QWidget& dialog, const char* name) {
        return find<QLineEdit>(dialog, name).text();
    }
    void paper(const std::function<void(QWidget&)>& act, PaperTab first = PaperTab::kPaper) {
        open([&] { showPaperDialog(*document, nullptr, first); }, act);
    }
    void wizard(const std::function<void(QWidget&)>& act) {
        open([&] { showFormWizard(*document, nullptr, false); }, act);
    }
};

TEST_F(PageDialogs, PaperIsChosenAndTyped) {
    // Accepting the dialog without touching it must not mark the form as changed.
    paper([](QWidget& dialog) { click(dialog, "CommandOk"); });
    EXPECT_FALSE(document->isModified());
    paper([](QWidget& dialog) {
        click(dialog, "OptionPaperOrient(1)");
        click(dialog, "OptionPaperSize(5)");
        EXPECT_EQ(text(dialog, "TextPaperSize(0)"), "210");
        // The box refuses the letter and keeps 12.5, as the margin checked below shows. Return
        // then moves on to the next margin instead of closing the dialog.
        type(dialog, "TextMargin(0)", "12.5x");
        QTest::keyClick(&find<QLineEdit>(dialog, "TextMargin(0)"), Qt::Key_Return);
        EXPECT_EQ(dialog.focusWidget(), &find<QWidget>(dialog, "TextMargin(1)"));
        find<QPlainTextEdit>(dialog, "txtFormQuery").setPlainText(" SELECT *\nFROM 顧客 ");
        click(dialog, "CommandOk");
    });
    const PageSettings& page = document->pageSettings();
    // The document keeps lengths in 1/1440 inch: 210 mm is 210 / 25.4 * 1440 = 11905.5, rounded to
    // 11906. The typed margin of 12.5 mm becomes 709, and the untouched one of 567 is 10 mm.
    EXPECT_EQ(page.paper, QSize(11906, 16838));
    EXPECT_EQ(page.margin, QPoint(709, 567));
    // Blanks around the query are trimmed, and its line break is stored as CR LF.
    EXPECT_EQ(page.query, "SELECT *\r\nFROM 顧客");
    EXPECT_TRUE(document->isModified());

    // A copy, because page refers to the live settings of the document and would compare equal to
    // itself whatever happened.
    const PageSettings before = page;
    // For the two clicks on Cancel: No keeps the dialog open, Yes closes it and drops the edits.
    // The refused size before them asks nothing, it only tells.
    questions.answers = {Questions::Answer::kNo, Questions::Answer::kYes};
    paper([this](QWidget& dialog) {
        type(dialog, "TextPaperSize(1)", "5");
        click(dialog, "CommandOk");
        EXPECT_EQ(told(), "用紙サイズエラー");
        click(dialog, "CommandCancel");
        EXPECT_TRUE(dialog.isVisible());
        click(dialog, "CommandCancel");
        EXPECT_FALSE(dialog.isVisible());
    });
    EXPECT_EQ(document->pageSettings(), before);
}

TEST_F(PageDialogs, LabelKindsAreRegisteredAndChosen) {
    const auto sheet = [](QWidget& dialog) {
        click(dialog, "OptionPaperOrient(1)");
        click(dialog, "OptionPaperSize(5)");
        // The second dialog starts from the page that the first one stored, where labels are
        // already on, and a click would switch them off.
        if (!find<QCheckBox>(dialog, "chkLabel").isChecked()) click(dialog, "chkLabel");
        find<QScrollBar>(dialog, "scrLabelNo(0)").setValue(2);
        type(dialog, "txtLabelSize(0)", "99.9");
        type(dialog, "txtLabelSize(1)", "40");
    };
    paper(
        [&](QWidget& dialog) {
            sheet(dialog);
            EXPECT_EQ(text(dialog, "txtLabelSize(0)"), "95.0");  // two in 190 mm
            click(dialog, "btnLabelRegist");
            EXPECT_EQ(told(), "ラベル名を入力して下さい。");
            // The comma and the parentheses are not allowed in a name and never enter the box, so
            // the kind is registered as 宛名2.
            type(dialog, "txtLabelName", "宛,名(2)");
            click(dialog, "btnLabelRegist");
            click(dialog, "CommandOk");
        },
        PaperTab::kLabels);
    EXPECT_EQ(LabelKinds(at("labels.txt")).names(), QStringList("宛名2"));
    // The width is the corrected 95 mm, 5385.8 rounded to 5386, and not the 99.9 that was typed.
    // The height of 40 mm gives 2268.
    EXPECT_EQ(document->pageSettings().labels.size, QSize(5386, 2268));

    // Where the file cannot be written, the dialog stays with everything in it.
    questions.told.clear();
    QFile::setPermissions(at("labels.txt"), QFile::ReadOwner);
    paper([&](QWidget& dialog) {
        sheet(dialog);
        type(dialog, "txtLabelName", "次");
        click(dialog, "btnLabelRegist");
        click(dialog, "CommandOk");
        EXPECT_TRUE(dialog.isVisible());
    });
    EXPECT_EQ(told(), "ラベル定義ファイルの書込みに失敗しました。");
    // The refused kind must not have reached the file, which still holds the one from before.
    EXPECT_EQ(LabelKinds(at("labels.txt")).names().size(), 1);
}

// Dark runs in a row or column of a page that has ten pixels for a millimetre.
std::vector<double> linesAcross(const QImage& page, bool down, int at) {
    std::vector<double> places;
    const int length = down ? page.height() : page.width();
    bool dark = false;
    for (int i = 0; i < length; ++i) {
        const bool now = qGray(down ? page.pixel(at, i) : page.pixel(i, at)) < 128;
        // Notes where a run begins and skips the rest of it, so a line counts once however thick
        // it is. Dark pixels 47 to 49 give the single place 4.7 mm.
        if (now && !dark) places.push_back(i / 10.0);
        dark = now;
    }
    return places;
}

TEST_F(PageDialogs, TheWizardsLabelsArePrintedWhereTheMeasuresSay) {
    // Sends the data directory of the user into that of the test, so that the label kinds provided
    // here do not land in a real home directory.
    qputenv("XDG_DATA_HOME", at("data").toUtf8());
    Settings first;
    provideLabelKinds(first);
    // The dialogs read the fixture's settings, so the file provided through the other object has
    // to be entered there, in place of labels.txt.
    settings->set(keys::kLabelDefineFile, first.get(keys::kLabelDefineFile));
    wizard([](QWidget& dialog) {
        click(dialog, "optFile(0)");
        click(dialog, "btnNext");
        click(dialog, "OptPaperSize(5)");
        click(dialog, "OptionPaperOrient(1)");
        click(dialog, "btnNext");
        click(dialog, "btnNext");
        click(dialog, "chkLabel");
        auto& kinds = find<QComboBox>(dialog, "cmbLabelName");
        const int index = kinds.findText("A4 65面 38.1×21.2mm");
        kinds.setCurrentIndex(index);
        // Setting the index from code does not emit activated, the signal on which the page takes
        // over a kind, so the test emits it as a user's choice would.
        Q_EMIT kinds.activated(index);
        click(dialog, "btnNext");
        click(dialog, "optWGrid(2)");
        click(dialog, "optHGrid(2)");
        click(dialog, "btnOk");
        EXPECT_FALSE(dialog.isVisible());
    });
    ASSERT_EQ(told(), "");
    // A form that the wizard has just set up counts as unchanged.
    EXPECT_FALSE(document->isModified());
    const LabelSheet& labels = document->pageSettings().labels;
    ASSERT_TRUE(labels.on);

    // A frame around the whole label.
    EXPECT_GE(document->edit([&](std::int32_t form, bool) {
        // The box has exactly the size of a label, so the printed lines show where the labels
        // begin and end.
        BoxInfo box{0, 0, labels.size.width(), labels.size.height(), 1, 2, 0, 0, 0, 0, 0xFFFFFF, 0,
                    0, 0};
        ExtendedDrawAttributes look{};
        look.gradColors = 1;
        return blyBoxPutInfo(form, &box, &look);
    }),
              0);
    print(at("labels.pdf"), [](int job) {
        EXPECT_EQ(oxGetLong(job, OX_GET_LABEL_COLUMNS), 5);
        EXPECT_EQ(oxGetLong(job, OX_GET_LABEL_ROWS), 13);
        // Five columns by 13 rows make 65 labels, numbered from 1. The loop selects and draws the
        // first 64.
        for (int label = 1; label < 65; ++label) {
            EXPECT_EQ(oxSetLong(job, OX_LONG_LABEL, label), 0);
            EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
        }
        EXPECT_EQ(oxSetLong(job, OX_LONG_LABEL, 65), 0);
    });
    // 254 dots to the inch are ten to the millimetre, as linesAcross expects. With -singlefile the
    // image is named page.png, without a page number.
    ASSERT_EQ(QProcess::execute("pdftoppm",
                                {"-r", "254", "-png", "-singlefile", at("labels.pdf"), at("page")}),
              0);
    const QImage page(at("page.png"));
    constexpr double kPoint = 25.4 / 72;  // the lines of a PDF file stand at whole ones
    ASSERT_FALSE(page.isNull());
    // Row 1485 lies 148.5 mm down, half of an A4 page. That is 137.8 mm below the first label's
    // top, or 6.5 labels of 21.2 mm, so it runs through the middle of the seventh row and meets
    // only upright lines.
    const std::vector<double> across = linesAcross(page, false, 297 * 5);
    // Two sides for each of five labels. The gap of 2.5 mm keeps neighbouring sides apart; the
    // last label runs from 167.1 to 205.2 mm.
    ASSERT_EQ(across.size(), 10U);
    for (int i = 0; i < 5; ++i) {
        const double left = 4.7 + i * (38.1 + 2.5);
        EXPECT_NEAR(across[2 * i], left, kPoint);
        EXPECT_NEAR(across[2 * i + 1], left + 38.1, kPoint);
    }
    // Column 200 is 20 mm from the left, inside the first label, which reaches from 4.7 to 42.8
    // mm.
    const std::vector<double> down = linesAcross(page, true, 200);
    // There is no gap between the rows, so the bottom of one label and the top of the next fall
    // together: 13 labels give 14 lines, the last at 286.3 mm.
    ASSERT_EQ(down.size(), 14U);
    for (int i = 0; i <= 13; ++i) EXPECT_NEAR(down[i], 10.7 + i * 21.2, kPoint);
}

// Goes forward with something left out at each of several steps. The list at the end gives the
// messages in the order of the refused clicks, so a step that let the user pass would show as a
// missing entry.
TEST_F(PageDialogs, TheWizardAsksForEverything) {
    wizard([this](QWidget& dialog) {
        EXPECT_FALSE(find<QPushButton>(dialog, "btnNext").isEnabled());
        click(dialog, "optFile(1)");
        click(dialog, "btnOk");
        click(dialog, "optFile(0)");
        click(dialog, "btnNext");
        click(dialog, "btnNext");
        click(dialog, "OptionPaperOrient(2)");
        click(dialog, "btnNext");
        click(dialog, "OptPaperSize(9)");
        click(dialog, "btnNext");
        type(dialog, "TextPaperSize(0)", "0.9");
        click(dialog, "btnNext");
        // Puts acceptable measures in place of the refused 0.9, so that the wizard can go on to
        // the grid.
        click(dialog, "CommandDefault");
        click(dialog, "btnNext");
        click(dialog, "btnNext");
        click(dialog, "btnOk");
        click(dialog, "optWGrid(0)");
        click(dialog, "btnOk");
        click(dialog, "chkDispInit");
        click(dialog, "btnCancel");
        EXPECT_FALSE(dialog.isVisible());
        EXPECT_EQ(questions.told,
                  QStringList({"フォームを選択して下さい。", "用紙方向を選択して下さい。",
                               "用紙サイズを選択して下さい。", "用紙サイズエラー",
                               "ｸﾞﾘｯﾄﾞの間隔(横)を選択して下さい。",
                               "ｸﾞﾘｯﾄﾞの間隔(縦)を選択して下さい。"}));
    });
    // The choice not to show the wizard again is kept although the wizard was cancelled.
    EXPECT_FALSE(settings->get(keys::kDispFormWizard));
}

TEST_F(PageDialogs, AnOwnSizeIsAskedForByItsName) {
    const FreeSize size{"A", true, false, {21000, 10000}, {0, 0}, {21000, 10000}};
    setFreeSizes(*settings, {&size, 1});
    wizard([this](QWidget& dialog) {
        click(dialog, "optFile(0)");
        click(dialog, "btnNext");
        click(dialog, "OptPaperSize(11)");
        EXPECT_FALSE(find<QWidget>(dialog, "FramePaperOrient").isEnabled());
        // Even when there is just one own size, it is not taken for granted: Next is refused until
        // its name has been chosen.
        click(dialog, "btnNext");
        EXPECT_EQ(told(), "用紙サイズを選択して下さい。");
    });
}

TEST_F(PageDialogs, TheWizardAsksBeforeItChangesAForm) {
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    // No leaves the wizard on its first page, and Yes lets the second click on Next go on.
    questions.answers = {Questions::Answer::kNo, Questions::Answer::kYes};
    wizard([this](QWidget& dialog) {
        click(dialog, "optFile(0)");
        click(dialog, "btnNext");
        EXPECT_EQ(questions.asked.size(), 1);
        EXPECT_TRUE(find<QWidget>(dialog, "optFile(0)").isVisible());
        click(dialog, "btnNext");
        EXPECT_FALSE(find<QWidget>(dialog, "optFile(0)").isVisible());
    });
}

TEST_F(PageDialogs, TheWizardOpensRecentForms) {
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    document->recentFiles().add(at("form.oxf"));
    ASSERT_TRUE(document->newForm(FormKind::kFixed));
    // Changes the new form, so that opening another one has something to ask about. The answer No
    // gives up that change.
    ASSERT_TRUE(document->setPageKey("A"));
    questions.answers = {Questions::Answer::kNo};
    wizard([](QWidget& dialog) {
        click(dialog, "optFile(2)");
        find<QListWidget>(dialog, "lstSelForm").setCurrentRow(0);
        click(dialog, "btnOk");
    });
    EXPECT_EQ(questions.asked, QStringList("変更分を保存しますか。"));
    EXPECT_EQ(document->path(), at("form.oxf"));
}

TEST_F(PageDialogs, FileInformationIsKept) {
    open([&] { showFileInfo(*document, nullptr); },
         [](QWidget& dialog) {
             type(dialog, "TextFormName", " 請求書 ");
             type(dialog, "TextKinsoku(0)", "x");
             // Replaces the typed x, a single byte, by the standard characters, whose lengths are
             // checked below.
             click(dialog, "CommandKinsoku");
             click(dialog, "CheckColorMode");
             click(dialog, "CommandOk");
         });
    // Saving and opening again makes sure that the values come from the file and not from what the
    // dialog left in memory.
    ASSERT_TRUE(document->saveAs(at("form.oxf")));
    ASSERT_TRUE(document->openForm(at("form.oxf")));
    const FileInfo& info = document->fileInfo();
    EXPECT_EQ(info.title, "請求書");
    EXPECT_EQ(byteLength(info.lineHeadKinsoku), 137);
    EXPECT_EQ(byteLength(info.lineEndKinsoku), 30);
    EXPECT_FALSE(info.colour);
    EXPECT_TRUE(info.highSpeedPrint);
    open([&] { showFileInfo(*document, nullptr); },
         [](QWidget& dialog) {
             // What is typed takes its place.
             EXPECT_EQ(find<QLineEdit>(dialog, "TextFormName").selectedText(), "請求書");
             click(dialog, "CommandOk");
         });
    EXPECT_FALSE(document->isModified());
    open([&] { showFileInfo(*document, nullptr); },
         [](QWidget& dialog) {
             QWidget& text = find<QWidget>(dialog, "TextFormInfo");
             text.setFocus();
             QTest::keyClicks(&text, "a");
             // Control and Return break the line within the comment, while Return alone leaves the
             // box for the next one.
             QTest::keyClick(&text, Qt::Key_Return, Qt::ControlModifier);
             QTest::keyClicks(&text, "b");
             QTest::keyClick(&text, Qt::Key_Return);
             EXPECT_EQ(dialog.focusWidget()->objectName(), "TextKinsoku(0)");
             // Unlike the title, this box is entered with nothing selected, so a stray key cannot
             // replace the whole list of characters.
             EXPECT_EQ(find<QLineEdit>(dialog, "TextKinsoku(0)").selectedText(), "");
             click(dialog, "CommandOk");
         });
    EXPECT_EQ(document->fileInfo().comment, "a\r\nb");
}

}  // namespace
}  // namespace designer
