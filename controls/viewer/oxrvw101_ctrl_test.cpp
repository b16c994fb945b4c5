// The viewer as its hosts and users see it, with documents that jobs of the runtime have made.
#include <sys/resource.h>

#include <filesystem>
#include <fstream>
#include <functional>

#include <QAbstractItemView>
#include <QApplication>
#include <QBuffer>
#include <QClipboard>
#include <QComboBox>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPainter>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>
#include <QTimer>
#include <QUiLoader>
#include <QXmlStreamReader>

#include "controls/viewer/test_viewer.h"
#include "platform/print_dialogs.h"
#include "tests/printing/two_trays.h"
#include "tests/support/print_service.h"

namespace ox::test {
namespace {

#ifndef __SANITIZE_ADDRESS__  // which needs more room than there is
// Two viewers get the same document and scale. One of them runs short of memory in Show, the other
// supplies the picture that the first one has to reach afterwards.
TEST_F(ViewerControl, APageThatFoundNoMemoryIsDrawnAnew) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer, right;
    for (COxrvw101Ctrl* each : {&viewer, &right}) {
        each->setLayoutTypes(0);
        open(*each, name("order.rdf"));
        each->setScale(150);
    }
    // The first number in statm is the size of the whole process in pages.
    long pages = 0;
    std::ifstream("/proc/self/statm") >> pages;
    rlimit before{};
    ::getrlimit(RLIMIT_AS, &before);
    // What is in use now plus 1 MiB: small requests still succeed, the picture of a page does not.
    // The hard limit stays as it was, as without privileges it could not be raised again.
    const rlimit tight{rlim_t(pages) * 4096 + (1 << 20), before.rlim_max};
    ::setrlimit(RLIMIT_AS, &tight);
    // The old limit returns before anything is compared, because the checks and the grabbing of
    // pictures need memory themselves.
    const int shown = viewer.Show();
    ::setrlimit(RLIMIT_AS, &before);
    EXPECT_NE(shown, 0);
    const QImage picture = right.grab().toImage();
    // No second Show is called. Waiting runs the event loop, in which the viewer has to draw the
    // page again by itself.
    EXPECT_TRUE(QTest::qWaitFor([&] { return viewer.grab().toImage() == picture; }));
}
#endif

TEST_F(ViewerControl, AtFullSizeAPageLooksLikeThePictureOfItsJob) {
    // The same page is made twice, as a document for the viewer and directly as a picture, which
    // is the standard to compare with.
    makePages(OX_KIND_REPORT, "order.rdf");
    makePages(OX_KIND_PNG, "order.png");
    COxrvw101Ctrl viewer;
    viewer.setBorderStyle(1);
    viewer.setLayoutTypes(0);
    open(viewer, name("order.rdf"));
    // Resolutions of screen and printer round differently: single pixels may move by one.
    const auto coarse = [](const QImage& image) {
        // The upper left 700 by 400 pixels shrink to 175 by 100, so that 4 by 4 pixels merge into
        // one grey value and a shift by a single pixel hardly counts.
        return image.copy(0, 0, 700, 400)
            .scaled(175, 100, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
            .convertToFormat(QImage::Format_Grayscale8);
    };
    const QImage shown = coarse(viewer.grab().toImage());
    const QImage made = coarse(QImage(name("order.png")));
    // The difference is measured against the darkness of the expected picture, not against its
    // area, since a page is mostly white and even an empty one would otherwise come close.
    long difference = 0, ink = 0;
    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 175; ++x) {
            difference += std::abs(qGray(shown.pixel(x, y)) - qGray(made.pixel(x, y)));
            ink += 255 - qGray(made.pixel(x, y));
        }
    // An empty picture would prove nothing, so a minimum of ink is demanded.
    EXPECT_GT(ink, 10000);
    // In percent of the ink: with 20000 of ink, a difference of 5000 gives 25 and passes, 6000
    // gives 30 and fails.
    EXPECT_LT(difference * 100 / ink, 30);
}

TEST_F(ViewerControl, AFormFilledByKeyboardIsSavedOpenedAndPrintedWithItsTotals) {
    makePages(OX_KIND_REPORT, "order.rdf", 2);
    COxrvw101Ctrl viewer;
    viewer.setLocked(0);
    open(viewer, name("order.rdf"));
    ASSERT_TRUE(QTest::qWaitForWindowActive(&viewer));
    viewer.setFocus();
    // Tab goes from the page to its first field, and on from there.
    const auto next = [&](const char* box) {
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Tab);
        EXPECT_EQ(QApplication::focusWidget()->objectName(), box);
        // Selects what the box holds, so that the next input replaces it instead of being added.
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_A, Qt::ControlModifier);
    };
    next("FieldLines");
    // The first event shows characters that are still being converted, the second one commits the
    // result. Sent one after the other they act like an input method; the field has to end up with
    // the committed text alone.
    QInputMethodEvent converting("たかはし", {}), converted;
    converted.setCommitString("髙橋商店");
    QCoreApplication::sendEvent(QApplication::focusWidget(), &converting);
    QCoreApplication::sendEvent(QApplication::focusWidget(), &converted);
    next("FieldText");
    // The focus is already in the price. The repeated commit belongs to the box before and must
    // leave no trace here.
    QCoreApplication::sendEvent(QApplication::focusWidget(), &converted);  // once more, by ibus
    QApplication::clipboard()->setText("2,500\r\n");  // as spreadsheets copy a cell
    // The price box has a single line, so the line end that comes with the copied cell has to be
    // dropped: 2,500 is read back without it.
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_V, Qt::ControlModifier);
    EXPECT_EQ(viewer.FieldData("price"), "2,500");
    next("FieldText");
    // From the quantity back to the price, which also proves that the value outlasts the closing
    // of its box. The next Tab returns to the quantity.
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_EQ(viewer.findChild<QLineEdit*>("FieldText")->text(), "2,500") << "the field before";
    next("FieldText");
    QTest::keyClicks(QApplication::focusWidget(), "40");
    // Reading the value while the box is open must neither close it nor move the cursor: the 0
    // typed next is appended and makes 400.
    EXPECT_EQ(viewer.FieldData("quantity"), "40");
    QTest::keyClicks(QApplication::focusWidget(), "0");  // and goes on

    viewer.setPassword("秘密");
    viewer.setOutDevice(5);
    // The password was set before saving and therefore protects the file, as the other viewer
    // finds out.
    viewer.setSaveFileName(name("filled.rdf"));
    ASSERT_EQ(viewer.SaveFile(), 0);

    COxrvw101Ctrl other;
    other.show();
    other.setFileName(name("filled.rdf"));
    // Without the password the file is refused; the same name opens once it has been given.
    EXPECT_EQ(other.Show(), -1032);
    other.setPassword("秘密");
    open(other, name("filled.rdf"));
    EXPECT_EQ(other.FieldData("customer"), "髙橋商店");
    EXPECT_EQ(other.FieldData("quantity"), "400");
    // With -1 printing goes on to the last page.
    other.setMaxPage(-1);
    ASSERT_EQ(other.PrintOut(), 0) << other.errorDescription().toStdString();
    // The second page is untouched and proves that the change stayed on the first.
    const std::string text = outputOf("pdftotext -layout '" + path("printed") + "/order.pdf' -");
    // 1,000,000 is the new total, 2,500 times 400. 2,400 is that of the second page as recorded,
    // 1,200 times 2.
    for (const char* expected : {"髙橋商店", "2,500", "1,000,000", "株式会社サンプル", "2,400"})
        EXPECT_NE(text.find(expected), text.npos) << expected << " in " << text;
}

TEST_F(ViewerControl, AMissingCellGetsWhatIsTypedAndNothingElse) {
    const int job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 0, 0, path("order.rdf").c_str());
    oxSetForm(job, path("order.oxf").c_str(), 1, "", 100, 0, 0);
    oxStartDoc(job, "order", "");
    // The text before the comma is empty, so the first cell of the row gets no value while the
    // second one gets 25.
    EXPECT_EQ(oxSetFieldGrid(job, "items", 1, ",25"), 0);
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    oxEndPage(job);
    EXPECT_EQ(oxEndDoc(job), 0);
    oxClose(job);
    COxrvw101Ctrl viewer;
    viewer.setLocked(0);
    open(viewer, name("order.rdf"));
    // Inside the first cell of the first row, which has nothing recorded and yet has to open for
    // typing.
    QTest::mouseClick(&viewer, Qt::LeftButton, {}, placeOf(900, 3300));
    ASSERT_TRUE(isTypedInto(viewer));
    auto* const box = viewer.findChild<QLineEdit*>("FieldText");
    for (const char* text : {"A", "AB"}) {
        // Types A and then B, the last letter of the expected text. The value is read after each
        // key, so the field must take shape with the first letter and grow with the second.
        QTest::keyClicks(box, QString(text).right(1));
        EXPECT_EQ(viewer.FieldData("items@R1C1"), text);
    }
}

TEST_F(ViewerControl, AddressesNameCellsOfTheirGridAlone) {
    FormWriter form;
    const int font = form.addFont("ＭＳ ゴシック");
    FormPage& page = form.addPage();
    // One grid has an empty name, so its cells are addressed by what follows the "@" alone. The
    // other name would be cut in the middle if it were searched byte by byte in Shift-JIS.
    for (const char* grid : {"", "ファイル"})  // ァ ends in the byte of an "@"
        page.grid(
            700, 700, 6000, 1200, font, 120,
            std::string(grid) + "\t2\t3\t&&&&&\t3000\t0\t0\t0\t#,##0\t3000\t0\t0\t0\t1\t1\t1\t0");
    form.save(path("order.oxf"));
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    open(viewer, name("order.rdf"));
    ASSERT_EQ(viewer.FieldData("@R1C2", "24"), 0);
    // Overwrites the 24 from the line before and reaches no cell of the other grid.
    ASSERT_EQ(viewer.FieldData("@", "25"), 0);  // all cells that are in use
    ASSERT_EQ(viewer.FieldData("ファイル@R1C2", "26"), 0);
    // The first has an "@" but no row and column after it, the second is a grid without a cell.
    // Both are refused, and the values read below show that the 9 went nowhere.
    for (const char* noCell : {"a@b", "ファイル"})
        EXPECT_EQ(viewer.FieldData(noCell, "9"), -1035) << noCell;
    // 25 and not 26: the cell of the same place in the other grid was set last and is a separate
    // one.
    EXPECT_EQ(viewer.FieldData("@R1C2"), "25");
    EXPECT_EQ(viewer.FieldData("ファイル@R1C2"), "26");
}

TEST_F(ViewerControl, TotalsCountWhatWasTypedAsItIsMeant) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    open(viewer, name("order.rdf"));
    viewer.setOutDevice(9);
    viewer.setSaveFileName(name("order.pdf"));
    struct Case {
        const char* quantity;
        const char* shown;  // with the total
    };
    // The price on the page is 1,200. "10%" counts as 10 and gives 12,000, the triangle is a minus
    // sign and gives -3,600, and 1000 without a comma gives 1,200,000.
    for (const auto& [quantity, shown] :
         {Case{"10%", "10 12,000"}, Case{"△3", "-3 -3,600"}, Case{"1000", "1000 1,200,000"}}) {
        ASSERT_EQ(viewer.FieldData("quantity", quantity), 0);
        ASSERT_EQ(viewer.SaveFile(), 0);
        const std::string text =
            outputOf("pdftotext '" + path("order.pdf") + "' - | tr -s ' \n' ' '");
        EXPECT_NE(text.find(shown), text.npos) << shown << " in " << text;
    }
}

TEST_F(ViewerControl, RunningTotalsGoOnOverWhatWasTyped) {
    FormWriter list(901);
    const int font = list.addFont("ＭＳ ゴシック");
    FormPage& section = list.addPage("line");
    section.header.labelHeight = 800;
    section.data(0, 0, 3000, 400, font, 200, "amount", "#,##0");
    // The expression names the field itself, so each section adds its amount to the sum of the
    // section before it.
    section.data(4000, 0, 3000, 400, font, 200, "sum", "#,##0", "sum+amount").fieldNo = 2;
    list.save(path("order.oxf"));
    const int job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 0, 0, path("list.rdf").c_str());
    oxSetForm(job, path("order.oxf").c_str(), 1, "", 100, 0, 0);
    oxStartDoc(job, "list", "");
    // One section for each amount, with the sums 5, 12 and 42.
    for (const char* amount : {"5", "7", "30"}) {
        EXPECT_EQ(oxSetFieldText(job, "amount", amount), 0);
        EXPECT_EQ(oxDrawSection(job, OX_DRAW_ALL), 0);
    }
    oxEndPage(job);
    oxEndDoc(job);
    oxClose(job);

    COxrvw101Ctrl viewer;
    open(viewer, name("list.rdf"));
    viewer.setOutDevice(9);
    viewer.setSaveFileName(name("list.pdf"));
    const auto shown = [&] {
        EXPECT_EQ(viewer.SaveFile(), 0);
        // Page break and line ends are turned into blanks as well, which leaves one line of
        // amounts and sums in turn.
        return outputOf("pdftotext -layout '" + path("list.pdf") + "' - | tr -s ' \n\f' ' '");
    };
    EXPECT_EQ(shown(), " 5 5 7 12 30 42 ");
    // From here on FieldData means the second section.
    viewer.setLabelNo(2);
    EXPECT_EQ(viewer.FieldData("amount", "-1"), 0);
    // The first section stays at 5. The second one gives 5 - 1 = 4, and the third one, which
    // nobody touched, goes on from there: 4 + 30 = 34.
    EXPECT_EQ(shown(), " 5 5 -1 4 30 34 ");
}

TEST_F(ViewerControl, TellsThatThePrinterCannotBeLookedUpForAMoment) {
    makePages(OX_KIND_REPORT, "order.rdf");
    QFile document(name("order.rdf"));
    ASSERT_TRUE(document.open(QIODevice::ReadOnly));
    COxrvw101Ctrl viewer;
    viewer.show();
    // Given as bytes, the document needs no file any more. What Show still has to open is there
    // for the printer alone.
    viewer.setDocumentData(document.readAll());
    std::ofstream(path("settings.ini"), std::ios::app) << "\n";  // so that it is read again
    rlimit files{};
    ::getrlimit(RLIMIT_NOFILE, &files);
    // Files that are open already stay usable, but no other one can be opened. The hard limit is
    // kept so that the old value can be set again.
    const rlimit none{0, files.rlim_max};
    ::setrlimit(RLIMIT_NOFILE, &none);
    const int result = viewer.Show();
    ::setrlimit(RLIMIT_NOFILE, &files);
    EXPECT_EQ(result, -1005);
    // The failure is not remembered: once files can be opened again, the next call succeeds
    // without anything being set anew.
    EXPECT_EQ(viewer.Show(), 0);
}

TEST_F(ViewerControl, TheMouseSelectsOneButtonOfAGroup) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    viewer.setLocked(0);
    open(viewer, name("order.rdf"));
    const auto click = [&](int button) {
        QTest::mouseClick(&viewer, Qt::LeftButton, {}, placeOf(900 * button, 2800));
    };
    const auto selected = [&] {
        // The three values in a row. A button without a value adds nothing, one that was switched
        // off adds 0 and a selected one adds 1.
        return viewer.FieldData("pay_1") + viewer.FieldData("pay_2") + viewer.FieldData("pay_3");
    };
    click(1);
    EXPECT_EQ(selected(), "1");
    click(3);
    // "0" from the first button, nothing from the second, "1" from the third: choosing one
    // switches off the one before.
    EXPECT_EQ(selected(), "01");
    const QImage before = viewer.grab().toImage();
    // A second click on the selected button switches it off, so a group may end up with no choice
    // at all.
    click(3);
    EXPECT_EQ(selected(), "00");
    EXPECT_NE(viewer.grab().toImage(), before) << "the page is drawn anew";
}

TEST_F(ViewerControl, AListShowsTheEntryThatTheFieldHas) {
    makePages(OX_KIND_REPORT, "order.rdf");
    struct Case {
        const char* value;
        const char* chosen;  // by Return in the list, which shows it
    };
    // The entry 10 stands before 1 and begins with it, so a search by beginnings alone would
    // choose wrongly for "1". The last value is no entry itself and finds the one that begins with
    // it.
    for (const auto& [value, chosen] :
         {Case{"1", "1"}, Case{"10", "10"}, Case{"普通", "普通預金"}}) {
        COxrvw101Ctrl viewer;
        viewer.setLocked(0);
        viewer.setXmlData(QString("<page no=\"1\"><label no=\"1\"><list fieldname=\"customer\" "
                                  "value=\"%1\" >\n10\n1\n普通預金\n</list></label></page>")
                              .arg(value));
        open(viewer, name("order.rdf"));
        QTest::mouseClick(&viewer, Qt::LeftButton, {}, placeOf(900, 1900));
        auto* const list = viewer.findChild<QComboBox*>("FieldList");
        EXPECT_EQ(list->currentText(), chosen);
        // Return takes the entry that the open list has marked, so this fails if another one than
        // that of the field is marked.
        list->showPopup();
        QTest::keyClick(list->view(), Qt::Key_Return);
        EXPECT_EQ(viewer.FieldData("customer"), chosen);
    }
}

TEST_F(ViewerControl, FramesAndBoxesOfFieldsCoverNothingElse) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    viewer.setLocked(0);
    open(viewer, name("order.rdf"));
    // Rows of the grid without values, where frames and grid lines lie close together.
    const QRect emptyRows(placeOf(700, 3700), placeOf(6700, 4400));
    const QImage plain = viewer.grab(emptyRows).toImage();
    viewer.setFieldFrame(1);
    const QImage framed = viewer.grab(emptyRows).toImage();
    int dots = 0;
    for (int y = 0; y < plain.height(); ++y)
        for (int x = 0; x < plain.width(); ++x) {
            // Pixels that the frames leave alone are of no interest. A changed one must have been
            // white before, which means that no line of the grid was painted over.
            if (framed.pixel(x, y) == plain.pixel(x, y)) continue;
            ++dots;
            ASSERT_EQ(plain.pixelColor(x, y), Qt::white)
                << "a line of the grid at " << x << ' ' << y;
        }
    // Without this the test would pass if no frame were drawn at all.
    EXPECT_GT(dots, 100);

    // The field is wider than the window.
    viewer.resize(150, 300);
    // Tab leads to a field only if the viewer really has the focus, for which its window has to be
    // active.
    ASSERT_TRUE(QTest::qWaitForWindowActive(&viewer));
    viewer.setFocus();
    QTest::keyClick(&viewer, Qt::Key_Tab);
    const QWidget* const box = QApplication::focusWidget();
    ASSERT_EQ(box->objectName(), "FieldLines");
    int bars = 0;
    for (const QScrollBar* bar :
         viewer.findChildren<QScrollBar*>(QString(), Qt::FindDirectChildrenOnly)) {
        bars += bar->isVisible();
        // A hidden bar may share its place with the box, a visible one may not.
        EXPECT_FALSE(bar->isVisible() && bar->geometry().intersects(box->geometry()));
    }
    EXPECT_EQ(bars, 2);
}

TEST_F(ViewerControl, EachSectionHasItsOwnFields) {
    FormWriter list(901);
    const int font = list.addFont("ＭＳ ゴシック");
    // Has a text but no field. It still counts as the first label of the page, so the lines start
    // at label 2.
    FormPage& head = list.addPage("head");
    head.header.labelHeight = 800;
    head.text(0, 0, 6000, 400, font, 200, "名簿");
    FormPage& section = list.addPage("line");
    section.header.labelHeight = 800;
    section.data(0, 0, 6000, 400, font, 200, "name", "&&&&&&&&&&&&");
    list.save(path("order.oxf"));
    const int job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 0, 0, path("list.rdf").c_str());
    oxSetForm(job, path("order.oxf").c_str(), 1, "", 100, 0, 0);
    oxStartDoc(job, "list", "");
    ASSERT_EQ(oxSetSection(job, "head"), 0);
    ASSERT_EQ(oxDrawSection(job, OX_DRAW_ALL), 0);
    for (const char* text : {"first", "second", "", "fourth"}) {
        ASSERT_EQ(oxSetSection(job, "line"), 0);
        // The third line keeps its field without a value, and a section must not inherit the text
        // of the one before.
        if (*text) oxSetFieldText(job, "name", text);
        ASSERT_EQ(oxDrawSection(job, OX_DRAW_ALL), 0);
    }
    oxEndPage(job);
    oxEndDoc(job);
    oxClose(job);

    COxrvw101Ctrl viewer;
    open(viewer, name("list.rdf"));
    const QImage recorded = viewer.grab().toImage();
    viewer.setLocked(0);
    EXPECT_EQ(viewer.grab().toImage(), recorded) << "values are drawn as they were recorded";
    // The heading is label 1 and "first" label 2, so 3 is the line with "second".
    viewer.setLabelNo(3);
    EXPECT_EQ(viewer.FieldData("name"), "second");
    viewer.FieldData("name", "changed");
    const QImage changed = viewer.grab().toImage();
    // Rows of the first two and the last two sections.
    constexpr int kSection = 800 / 15, kTop = 20 + 567 / 15;
    // The changed line takes the pixels from 57 + 2 * 53 = 163 to 216. The parts compared end at
    // 160 and start again at 219, three pixels away on either side.
    const QRect others[] = {{0, 0, 880, kTop + 2 * kSection - 3},
                            {0, kTop + 3 * kSection + 3, 880, 150}};
    for (const QRect& part : others) EXPECT_EQ(changed.copy(part), recorded.copy(part));
    EXPECT_NE(changed, recorded);
    // The heading has no fields.
    const QString xml = viewer.XmlData();
    for (const char* text : {"<label no=\"2\">", "first", "changed", "fourth"})
        EXPECT_TRUE(xml.contains(text)) << text << " in " << xml.toStdString();
}

// Two receipts of the same form on one page, the second one with a name that its field leaves out.
TEST_F(ViewerControl, AChangeTouchesNothingButItsOwnField) {
    const int job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 0, 0, path("receipts.rdf").c_str());
    oxSetLong(job, OX_LONG_STRING_MODE, OX_STRINGS_UTF8);
    oxSetForm(job, path("order.oxf").c_str(), 1, "", 100, 0, 0);
    oxStartDoc(job, "receipts", "");
    constexpr int kBelow = 7500;  // 0.01 mm
    for (const bool second : {false, true}) {
        // Sets the form anew with an offset, which puts the second receipt below the first on the
        // same page.
        if (second) oxSetForm(job, path("order.oxf").c_str(), 1, "", 100, 0, kBelow);
        // Longer than its field. What the field leaves out must not turn up in the picture when
        // the other receipt changes.
        oxSetFieldText(job, "customer", second ? "12345678 ABCDEFGH SECRET" : "甲商店");
        oxSetFieldText(job, "price", second ? "70" : "1200");
        oxSetFieldText(job, "quantity", second ? "3" : "2");
        oxSetFieldGrid(job, "items", 1, second ? "板" : "ねじ,25");
        EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    }
    oxEndPage(job);
    EXPECT_EQ(oxEndDoc(job), 0);
    EXPECT_EQ(oxClose(job), 0);

    COxrvw101Ctrl viewer;
    viewer.setLocked(0);
    viewer.setBorderStyle(1);
    viewer.setLayoutTypes(0);
    open(viewer, name("receipts.rdf"));
    const auto grab = [](COxrvw101Ctrl& of) { return of.grab().toImage(); };
    const QImage recorded = grab(viewer);
    const auto typeQuantity = [&](int top, const char* text) {
        QTest::mouseClick(&viewer, Qt::LeftButton, {},
                          {(567 + 7000) / 15, (567 + 2000) / 15 + top});
        ASSERT_TRUE(isTypedInto(viewer));
        auto* const box = viewer.findChild<QLineEdit*>("FieldText");
        box->selectAll();
        QTest::keyClicks(box, text);
        viewer.setLocked(0);  // closes the field
    };
    // From 0.01 mm to pixels at 96 to the inch: 7500 * 96 / 2540 = 283, the line between the two
    // receipts.
    constexpr int kHalf = kBelow * 96 / 2540;
    const QRect first(0, 0, 900, kHalf), second(0, kHalf, 900, 700 - kHalf);
    typeQuantity(0, "5");
    const QImage changed = grab(viewer);
    // Both receipts have fields of the same names, so a change that went by name alone would show
    // in the lower half too.
    EXPECT_NE(changed.copy(first), recorded.copy(first));
    EXPECT_EQ(changed.copy(second), recorded.copy(second));

    viewer.setOutDevice(5);
    viewer.setSaveFileName(name("saved.rdf"));
    ASSERT_EQ(viewer.SaveFile(), 0);
    COxrvw101Ctrl other;
    other.setBorderStyle(1);
    other.setLayoutTypes(0);
    open(other, name("saved.rdf"));
    // The saved file has to draw the changed receipt and the untouched one as the window did
    // before.
    EXPECT_EQ(grab(other), changed);
    // Each element of a name belongs to one of the receipts, a single one to both.
    other.setXmlData(viewer.XmlData());
    EXPECT_EQ(other.Show(), 0);
    EXPECT_EQ(grab(other), changed);

    // The recorded quantity is typed again. The picture has to match the recorded one to the
    // pixel, without a trace of having been edited.
    typeQuantity(0, "2");
    EXPECT_EQ(grab(viewer), recorded) << "as it was recorded";
    // The click falls into the lower receipt, so typing reaches the one that was clicked.
    typeQuantity(kHalf, "9");
    const QImage below = grab(viewer);
    EXPECT_EQ(below.copy(first), recorded.copy(first));
    EXPECT_NE(below.copy(second), recorded.copy(second));
    // By its name alone a field is that of the first receipt; the 9 of the second one is not seen.
    EXPECT_EQ(viewer.FieldData("quantity"), "2") << "of the first";
    viewer.FieldData("quantity", "6");
    // Setting by name changes one receipt as well: with both changed, the 6 would be found twice.
    EXPECT_EQ(viewer.XmlData().count("\r\n6\r\n"), 1);
}

TEST_F(ViewerControl, FieldsTravelAsXml) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    viewer.setCharacterSet(1);
    open(viewer, name("order.rdf"));
    // Has every character with a meaning in XML, and one that is a variant form.
    ASSERT_EQ(viewer.FieldData("customer", "A<B>&\"C\"髙"), 0);
    ASSERT_EQ(viewer.FieldData("items@R2C1", "板"), 0);
    ASSERT_EQ(viewer.FieldData("pay_2", "1"), 0);
    const QString xml = viewer.XmlData();
    EXPECT_TRUE(xml.contains("A&lt;B&gt;&amp;&quot;C&quot;髙")) << xml.toStdString();

    COxrvw101Ctrl other;
    open(other, name("order.rdf"));
    other.setXmlData(xml);
    ASSERT_EQ(other.Show(), 0);
    EXPECT_EQ(other.XmlError(), "");
    EXPECT_EQ(other.FieldData("customer"), "A<B>&\"C\"髙");
    // The address of a cell is found in small letters too.
    EXPECT_EQ(other.FieldData("items@r2c1"), "板");
    EXPECT_EQ(other.FieldData("pay_2"), "1");
    other.setCharacterSet(1);
    // Back out of the second viewer comes the same text, so nothing was lost or reordered on the
    // way.
    EXPECT_EQ(other.XmlData(), xml);

    // The line breaks matter, as errors are told by line: hat stands in the second, colour in the
    // seventh. Both are reported and passed over while the rest is still read.
    other.setXmlData(
        "<page no=\"1\"><label no=\"1\">\n<hat a=\"1\"/>\n"
        "<combo fieldname=\"customer\" value=\"乙\" refname=\"price\" >\n甲:1\n乙:2\n"
        "</combo>\n<text fieldname=\"quantity\" colour=\"1\">\n7\n</text>\n"
        "<text fieldname=\"quantity\" minvalue=\"1\" maxvalue=\"10\" >\n 9\n</text>\n"
        "</label></page>");
    other.Show();
    EXPECT_TRUE(other.XmlError().startsWith("error line=2 msg=tagname 3 hat\r\n"))
        << other.XmlError().toStdString();
    EXPECT_TRUE(other.XmlError().contains("error line=7 msg=PropertyName colour\r\n"));
    // The field takes the text of the option, not the 2 behind the colon, which is the value to be
    // passed on.
    EXPECT_EQ(other.FieldData("customer"), "乙");
    // Two elements name the same field. The later one counts, and the blank before its 9 is
    // dropped.
    EXPECT_EQ(other.FieldData("quantity"), "9");
}

TEST_F(ViewerControl, XmlHasEveryCharacterAndEveryEmptiedCell) {
    const int job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 0, 0, path("order.rdf").c_str());
    oxSetLong(job, OX_LONG_STRING_MODE, OX_STRINGS_UTF8);
    oxSetForm(job, path("order.oxf").c_str(), 1, "", 100, 0, 0);
    oxStartDoc(job, "order", "");
    // An octal escape ends after three digits, so the second one is \007 followed by the text 500,
    // and the cell reads 1,500.
    oxSetFieldGrid(job, "items", 1, "A\007B,1\007500");  // commas inside cells
    oxDrawForm(job, OX_DRAW_ALL);
    oxEndPage(job);
    oxEndDoc(job);
    oxClose(job);

    COxrvw101Ctrl viewer, other;
    for (COxrvw101Ctrl* each : {&viewer, &other}) open(*each, name("order.rdf"));
    EXPECT_EQ(viewer.FieldData("items@R1C1"), "A,B");
    // A cell that was emptied has to travel as well; left out of the XML, it would come back with
    // its recorded text.
    ASSERT_EQ(viewer.FieldData("items@R1C1", ""), 0);
    // Ten rounds: characters beyond the first plane and variant selectors, blanks at the edges,
    // line ends of different kinds, and a text that looks like escaped XML but is meant as it
    // stands.
    for (const int characterSet : {0, 1})
        for (const char* const value :
             {"𠮷田 葛󠄀 — ～", "  二字下げ\t甲 ", "一行\r\n\r\n  三行\r\n四行\r\n",
              "\n甲\r乙", "&#26481; &amp;"}) {
            SCOPED_TRACE(value);
            viewer.setCharacterSet(characterSet);
            ASSERT_EQ(viewer.FieldData("customer", value), 0);
            const QString xml = viewer.XmlData();
            // An independent reader checks that the text is well formed, whatever the value has in
            // it.
            QXmlStreamReader reader(xml);
            while (!reader.atEnd()) reader.readNext();
            EXPECT_FALSE(reader.hasError()) << reader.errorString().toStdString();
            // In character set 0 this character may not appear as itself. It still has to arrive,
            // as the comparison of the values shows, so it must be written in another way.
            EXPECT_EQ(xml.contains("𠮷"), characterSet == 1 && QString(value).contains("𠮷"));
            other.setXmlData(xml);
            ASSERT_EQ(other.Show(), 0);
            EXPECT_EQ(other.XmlError(), "");
            EXPECT_EQ(other.FieldData("customer"), value);
            EXPECT_EQ(other.FieldData("items@R1C1"), "");
            // The neighbour of the emptied cell keeps what was recorded.
            EXPECT_EQ(other.FieldData("items@R1C2"), "1,500");
            EXPECT_EQ(other.grab().toImage(), viewer.grab().toImage());
        }
    // The element has no text, only a setting, so the value comes from the recording. The emptying
    // that the XML before had brought is gone with that XML.
    other.setXmlData(
        "<page no=\"1\"><label no=\"1\"><grid fieldname=\"items\" row=\"1\" col=\"1\" "
        "enabled=\"0\" ></grid></label></page>");
    other.Show();
    EXPECT_EQ(other.FieldData("items@R1C1"), "A,B") << "only locked";
    viewer.FieldData("customer", "甲\r\n\x01");  // XML has no such character
    other.setXmlData(viewer.XmlData());
    other.Show();
    // The forbidden character is left out and the rest of the value kept, line end included.
    EXPECT_EQ(other.FieldData("customer"), "甲\r\n");
    // The same kind of character given by number, once decimal and once hexadecimal.
    other.setXmlData(
        "<page no=\"1\"><label no=\"1\"><text fieldname=\"customer\" >&#26481;&#x4EAC;"
        "</text></label></page>");
    other.Show();
    EXPECT_EQ(other.FieldData("customer"), "東京");
}

TEST_F(ViewerControl, ValuesAreForTheDocumentThatTheyWereGivenWith) {
    makePages(OX_KIND_REPORT, "order.rdf");
    const auto xml = [](const char* value) {
        return QString(
                   "<page no=\"1\"><label no=\"1\"><text fieldname=\"customer\" >%1</text>"
                   "<text fieldname=\"total\" >7</text></label></page>")
            .arg(value);
    };
    const QString recorded = "株式会社サンプル";
    COxrvw101Ctrl viewer;
    viewer.setLocked(0);
    // Given while there is no document yet; the values wait for the one that is opened next.
    viewer.setXmlData(xml("甲"));
    open(viewer, name("order.rdf"));
    EXPECT_EQ(viewer.FieldData("customer"), "甲");
    QTest::mouseClick(&viewer, Qt::LeftButton, {}, placeOf(8000, 2000));
    // The XML has a value for this field too, but being calculated it takes no input.
    EXPECT_FALSE(isTypedInto(viewer)) << "a calculated field";
    // The same file once more. The values were used up by the first opening, so the recorded one
    // is back.
    open(viewer, name("order.rdf"));
    EXPECT_EQ(viewer.FieldData("customer"), recorded);
    viewer.setXmlData(xml("乙"));
    open(viewer, name("order.rdf"));
    EXPECT_EQ(viewer.FieldData("customer"), "乙");
    const QImage shown = viewer.grab().toImage();
    QFile file(name("order.rdf"));
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    EXPECT_EQ(viewer.setDocumentData(file.readAll()), 0);
    // The new document answers at once, while the window goes on showing the old one.
    EXPECT_EQ(viewer.FieldData("customer"), recorded);
    EXPECT_EQ(viewer.grab().toImage(), shown) << "until the next Show";
    viewer.Show();
    EXPECT_NE(viewer.grab().toImage(), shown);
}

TEST_F(ViewerControl, NothingIsPrintedWithSuccessWhereTheDocumentIsMissing) {
    COxrvw101Ctrl viewer;
    viewer.show();
    viewer.setFileName(name("late.rdf"));
    // Twice, because a second call must not take the missing document for one that is already
    // open.
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(viewer.Show(), -1002);
        EXPECT_EQ(viewer.PrintOut(), -1002);
    }
    makePages(OX_KIND_REPORT, "late.rdf");
    // No Show in between: printing looks for the file itself and finds it this time.
    EXPECT_EQ(viewer.PrintOut(), 0) << "the share is back";
    EXPECT_TRUE(std::filesystem::exists(path("printed")));
    EXPECT_EQ(viewer.setDocumentData("no document"), -1039);
    // Bytes that are no document also end the one before, which must not be printed in their
    // place.
    EXPECT_EQ(viewer.PrintOut(), -1002);
}

TEST_F(ViewerControl, ThatValuesAreMissingIsToldOnce) {
    makePages(OX_KIND_REPORT, "order.rdf");
    // Stored as documents are, and cut off.
    const std::int32_t cut[] = {31238, 1000, 0};
    std::ofstream(path("cut.xml"), std::ios::binary)
        .write(reinterpret_cast<const char*>(cut), sizeof cut);
    for (const char* values : {"none.xml", "cut.xml"}) {
        COxrvw101Ctrl viewer;
        open(viewer, name("order.rdf"));
        viewer.setDataFileName(name(values));
        // The first attempt tells that the values are missing and prints nothing. The second one
        // is taken as the wish to print without them.
        EXPECT_EQ(viewer.PrintOut(), -1002);
        EXPECT_FALSE(std::filesystem::exists(path("printed")));
        EXPECT_EQ(viewer.PrintOut(), 0);
        // The count of removed files is above 0 only if something was printed, and the next round
        // starts with an empty place.
        EXPECT_TRUE(std::filesystem::remove_all(path("printed")));

        // The same name now holds proper values. Asking for a field is enough to have the file
        // read.
        std::ofstream(path(values))
            << "<page no=\"1\"><label no=\"1\"><text fieldname=\"quantity\" "
               ">55</text></label></page>";
        EXPECT_EQ(viewer.FieldData("quantity"), "55") << "it is looked for again";
    }
    COxrvw101Ctrl viewer;
    open(viewer, name("order.rdf"));
    viewer.setDataFileName(name("late.xml"));
    EXPECT_EQ(viewer.Show(), -1002);
    EXPECT_EQ(viewer.FieldData("quantity", "66"), 0);
    // Holds the 55 from the loop above. The value that was set in the meantime must not be
    // replaced by it.
    std::filesystem::rename(path("none.xml"), path("late.xml"));
    EXPECT_EQ(viewer.Show(), 0);
    EXPECT_EQ(viewer.FieldData("quantity"), "66") << "filled in without it";
}

TEST_F(ViewerControl, ValuesFromAFileWaitForTheFirstDocument) {
    makePages(OX_KIND_REPORT, "order.rdf");
    std::ofstream(path("data.xml"))
        << "<page no=\"1\"><label no=\"1\"><text fieldname=\"quantity\" >55</text></label></page>";
    COxrvw101Ctrl viewer;
    viewer.show();
    viewer.setDataFileName(name("data.xml"));
    // Without a document there is nothing to fill in, and the values must not be used up by this
    // call.
    viewer.Show();
    open(viewer, name("order.rdf"));
    EXPECT_EQ(viewer.FieldData("quantity"), "55");
    open(viewer, name("order.rdf"));
    // They were meant for one document: opened again, it shows what was recorded.
    EXPECT_EQ(viewer.FieldData("quantity"), "1");
}

TEST_F(ViewerControl, APictureIsScaledAsAWholeWithItsOffset) {
    const auto draw = [&](int kind, const char* output, int zoom) {
        const int job = oxCreate(kind, 0, 0, 0, 0, 0, path(output).c_str());
        oxSetLong(job, OX_LONG_ORIGIN_MODE, 0);
        // Both jobs pass the same offset and differ in zoom and kind alone.
        oxSetForm(job, path("order.oxf").c_str(), 1, "", zoom, 2000, 4000);
        oxStartDoc(job, "order", "");
        EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
        oxEndPage(job);
        oxEndDoc(job);
        EXPECT_EQ(oxClose(job), 0);
    };
    draw(OX_KIND_REPORT, "order.rdf", 100);
    draw(OX_KIND_PNG, "half.png", 50);
    COxrvw101Ctrl viewer;
    viewer.setScale(50);
    open(viewer, name("order.rdf"));
    viewer.setOutDevice(12);
    viewer.setSaveFileName(name("saved.png"));
    ASSERT_EQ(viewer.SaveFile(), 0);
    // Equal to the pixel: the viewer at 50 percent has to reduce the offset just as the runtime
    // does for a job at zoom 50.
    EXPECT_EQ(QImage(name("saved.png")), QImage(name("half.png")));
}

TEST_F(ViewerControl, APdfHasTheBookmarkThatItsReaderGave) {
    makePages(OX_KIND_REPORT, "order.rdf", 1,
              [](int job) { oxSetStringW(job, OX_TEXT_BOOKMARK, u"recorded"); });
    COxrvw101Ctrl viewer;
    open(viewer, name("order.rdf"));
    viewer.setOutDevice(9);
    viewer.setSaveFileName(name("order.pdf"));
    // The first round gives what the document has already, the second one replaces it. The file is
    // written over each time.
    for (const char* const bookmark : {"recorded", "given"}) {
        EXPECT_EQ(viewer.FieldData("@BOOKMARK", bookmark), 0);
        ASSERT_EQ(viewer.SaveFile(), 0);
        const std::string outline =
            outputOf("qpdf --json --json-key=outlines '" + path("order.pdf") + "'");
        EXPECT_NE(outline.find(bookmark), outline.npos) << outline;
    }
}

TEST_F(ViewerControl, APdfHasThePasswordsAndFontsThatItsHostSets) {
    makePages(OX_KIND_REPORT, "order.rdf", 1,
              [](int job) { oxSetString(job, OX_TEXT_KEY + 1, "受注 0815"); });
    COxrvw101Ctrl viewer;
    open(viewer, name("order.rdf"));
    // The job set the text one above OX_TEXT_KEY and it is read as 2, so the keys are counted from
    // 1 here. The first one was not set and is empty.
    EXPECT_EQ(viewer.Key(2), "受注 0815");
    EXPECT_EQ(viewer.Key(1), "");
    const std::string pdf = "'" + path("order.pdf") + "'";
    viewer.setOutDevice(9);
    viewer.setSaveFileName(name("order.pdf"));
    // Saved once before anything is set, to show that neither passwords nor embedded fonts come by
    // themselves.
    ASSERT_EQ(viewer.SaveFile(), 0);
    EXPECT_NE(outputOf("qpdf --show-encryption " + pdf).find("not encrypted"), std::string::npos);
    // pdffonts writes yes or no in its columns, so no yes means that no font is embedded.
    EXPECT_EQ(outputOf("pdffonts " + pdf).find(" yes "), std::string::npos);

    EXPECT_EQ(viewer.SetParam(OX_TEXT_PDF_OWNER, "boss"), 0);
    EXPECT_EQ(viewer.SetParam(OX_TEXT_PDF_USER, "staff"), 0);
    EXPECT_EQ(viewer.EmbedFont("ＭＳ ゴシック"), 0);
    ASSERT_EQ(viewer.SaveFile(), 0) << viewer.errorDescription().toStdString();
    EXPECT_EQ(outputOf("pdftotext " + pdf + " - 2>/dev/null"), "") << "without a password";
    // Each password opens the file in its own role, which shows that the two were not exchanged.
    for (const auto& [password, owner] : {std::pair{"boss", "owner"}, {"staff", "user"}}) {
        const std::string told =
            outputOf("qpdf --show-encryption --password=" + std::string(password) + " " + pdf);
        EXPECT_NE(told.find("Supplied password is " + std::string(owner)), told.npos) << told;
    }
    const std::string fonts = outputOf("pdffonts -upw staff " + pdf);
    EXPECT_NE(fonts.find(" yes "), fonts.npos) << fonts;
    EXPECT_NE(outputOf("pdftotext -upw staff " + pdf + " -").find("注文書"), std::string::npos);
}

TEST_F(ViewerControl, WhatIsTypedLastCounts) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    viewer.setLocked(0);
    open(viewer, name("order.rdf"));
    const auto give = [&](const char* value) {
        viewer.setXmlData(
            QString("<page no=\"1\"><label no=\"1\"><text fieldname=\"quantity\" >%1</text>"
                    "</label></page>")
                .arg(value));
    };
    const auto type = [&](const char* text) {
        QTest::mouseClick(&viewer, Qt::LeftButton, {}, placeOf(7000, 2000));
        ASSERT_TRUE(isTypedInto(viewer));
        auto* const box = viewer.findChild<QLineEdit*>("FieldText");
        box->selectAll();
        QTest::keyClicks(box, text);
    };
    // Whether anybody asks for the values between, and without another Show.
    give("5");
    EXPECT_EQ(viewer.FieldData("quantity"), "5");
    // The values given before were already asked for, so they are in the document when typing
    // starts.
    type("6");
    EXPECT_EQ(viewer.FieldData("quantity"), "6");
    // Here nobody asks before the typing. The 7 has to be put in before the box opens, as it would
    // otherwise arrive after the 8 and replace it.
    give("7");
    type("8");
    EXPECT_EQ(viewer.FieldData("quantity"), "8");
    // The XML must tell the same as FieldData.
    EXPECT_TRUE(viewer.XmlData().contains("\r\n8\r\n"));
}

TEST_F(ViewerControl, WhatWasTypedIsInItsDocumentBeforeTheHostCanShowAnother) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    viewer.setLocked(0);
    open(viewer, name("order.rdf"));
    ASSERT_TRUE(QTest::qWaitForWindowActive(&viewer));
    QTest::mouseClick(&viewer, Qt::LeftButton, {}, placeOf(7000, 2000));
    ASSERT_TRUE(isTypedInto(viewer));
    auto* const box = viewer.findChild<QLineEdit*>("FieldText");
    box->selectAll();
    QTest::keyClicks(box, "77");
    QString typed, other = name("order.rdf");
    QObject::connect(qApp, &QApplication::focusChanged, &viewer, [&](QWidget*, QWidget* now) {
        // Acts once, when the focus comes back from the box to the page. A text in typed blocks
        // further calls, among them those that Show causes here.
        if (now != &viewer || !typed.isEmpty()) return;
        typed = viewer.FieldData("quantity");
        viewer.setFileName(other);
        viewer.Show();
    });
    // Return closes the box, which moves the focus and so calls the function above in the middle
    // of closing.
    QTest::keyClick(box, Qt::Key_Return);
    EXPECT_EQ(typed, "77");
    // The document is opened anew in between. Had the text been stored after the focus moved, the
    // 77 would have landed in this one.
    EXPECT_EQ(viewer.FieldData("quantity"), "1");

    other = "none.rdf";
    // Both calls close an open box first, so the host names a missing document while they are
    // still at work.
    for (const std::function<void()>& call :
         {std::function<void()>([&] { viewer.XmlData(); }), {[&] { viewer.PrintOut(); }}}) {
        open(viewer, name("order.rdf"));
        QTest::mouseClick(&viewer, Qt::LeftButton, {}, placeOf(7000, 2000));
        // Emptied after opening and clicking, so that the focus changes of those two do not set
        // the function off too early.
        typed.clear();
        call();
        // The missing document is the current one now, and the interrupted call must not bring the
        // old one back.
        EXPECT_EQ(viewer.PageCount(), -1002);
    }
}

TEST_F(ViewerControl, ChangedValuesOutlastAnyNumberOfOtherPages) {
    FormWriter form;
    FormPage& page = form.addPage();
    // A grid of 10 columns and 100 rows has a thousand cells; over 120 pages that makes 120000
    // fields, more than are to be kept in memory.
    std::string grid = "items\t10\t100";
    for (int column = 0; column < 10; ++column) grid += "\t&&&&&\t900\t0\t0\t0";
    page.grid(0, 0, 9000, 15000, form.addFont("ＭＳ ゴシック"), 60, grid + "\t1\t1\t1\t0");
    form.save(path("order.oxf"));
    makePages(OX_KIND_REPORT, "order.rdf", 120);
    COxrvw101Ctrl viewer;
    open(viewer, name("order.rdf"));
    const auto value = [&](int shown, const char* field) {
        viewer.setPage(shown);
        return viewer.FieldData(field);
    };
    EXPECT_EQ(viewer.FieldData("items@R9C2", "板"), 0);
    // Asking for a field of each page has them read one after the other, so that earlier ones are
    // given up.
    for (int other = 2; other <= 120; ++other) ASSERT_EQ(value(other, "items@R1C2"), "25");
    // The first page may have been given up and read again by now, and still has to hold its
    // changed cell.
    EXPECT_EQ(value(1, "items@R9C2"), "板");

    viewer.setOutDevice(5);
    viewer.setSaveFileName(name("filled.rdf"));
    ASSERT_EQ(viewer.SaveFile(), 0);
    // Saving has to gather changes of pages that are not in memory at the time.
    open(viewer, name("filled.rdf"));
    EXPECT_EQ(viewer.FieldData("items@R9C2"), "板");
    EXPECT_EQ(value(120, "items@R1C1"), "ねじ");
}

// A text that is recorded once and drawn by each of many sections: a small file, gigabytes of
// fields.
TEST_F(ViewerControl, ASmallDocumentHasNoGiganticFields) {
    FormWriter form(901);
    FormPage& page = form.addPage("line");
    // As low as possible, so that thousands of sections fit on a sheet.
    page.header.labelHeight = 1;
    page.data(0, 0, 6000, 400, form.addFont("ＭＳ ゴシック"), 200, "note", "");
    form.save(path("order.oxf"));
    const int job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 0, 0, path("large.rdf").c_str());
    oxSetForm(job, path("order.oxf").c_str(), 1, "", 100, 0, 0);
    oxStartDoc(job, "large", "");
    for (int sheet = 0; sheet < 10; ++sheet) {
        ASSERT_EQ(oxSetSection(job, "line"), 0);
        // Set once for each sheet, so the file has the text ten times, while 3000 sections of a
        // sheet draw it. As fields that is 10 * 3000 * 60000 characters, 1.8 thousand million, and
        // a quotation mark grows further as &quot; in XML.
        ASSERT_EQ(oxSetFieldText(job, "note", std::string(60000, '"').c_str()), 0);
        for (int i = 0; i < 3000; ++i) ASSERT_EQ(oxDrawSection(job, OX_DRAW_ALL), 0);
        oxEndPage(job);
    }
    EXPECT_EQ(oxEndDoc(job), 0);
    oxClose(job);
    EXPECT_LT(std::filesystem::file_size(path("large.rdf")), 1000000U);

    COxrvw101Ctrl viewer;
    viewer.show();
    viewer.setFileName(name("large.rdf"));
    // A single field is read without the rest being collected.
    EXPECT_EQ(viewer.FieldData("note").size(), 60000);
    // All fields together are too much: the answer is empty, and the process must not run out of
    // memory over it.
    EXPECT_EQ(viewer.XmlData().size(), 0);
}

// A web server that answers each request as the test says.
class WebServer {
  public:
    explicit WebServer(std::function<void(QTcpSocket&)> answer) {
        // Without a port the system chooses a free one, which address() then asks for.
        server_.listen(QHostAddress::LocalHost);
        QObject::connect(&server_, &QTcpServer::newConnection, [this, answer] {
            QTcpSocket* const socket = server_.nextPendingConnection();
            QObject::connect(socket, &QTcpSocket::readyRead, [socket, answer] {
                if (socket->readAll().contains("\r\n\r\n")) answer(*socket);
            });
        });
    }
    // Sends a file, and the most of it after a while.
    static std::function<void(QTcpSocket&)> slowly(const QString& name) {
        QFile file(name);
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        // The head already ends in an empty line, so this line break belongs to the body and is
        // counted in its length. A document has to be recognised behind it.
        const QByteArray document = "\r\n" + file.readAll();
        return [document](QTcpSocket& socket) {
            // Needs a body of at least 100 bytes; shorter files have to be padded by the test.
            socket.write(headOf(document) + document.first(100));
            // With the socket as its context the timer does nothing if the connection has ended
            // before. The body is copied into the function, since it is sent after slowly() has
            // returned.
            QTimer::singleShot(100, &socket, [&socket, document] {
                socket.write(document.mid(100));
                socket.disconnectFromHost();
            });
        };
    }
    static QByteArray headOf(const QByteArray& document) {
        return "HTTP/1.0 200 OK\r\nContent-Length: " + QByteArray::number(document.size()) +
               "\r\n\r\n";
    }
    QString address() const {
        // The scheme in capitals has to be taken for a web address too.
        return QString("HTTP://127.0.0.1:%1/order.rdf").arg(server_.serverPort());
    }

  private:
    QTcpServer server_;
};

TEST_F(ViewerControl, RequestsWaitForADownload) {
    makePages(OX_KIND_REPORT, "order.rdf", 3);
    const WebServer slow(WebServer::slowly(name("order.rdf")));
    COxrvw101Ctrl viewer;
    viewer.resize(400, 400);
    viewer.show();
    viewer.setFileName(slow.address());
    // Both requests are accepted while the document is still on its way, and are carried out when
    // it has come.
    EXPECT_EQ(viewer.Show(), 0);
    EXPECT_EQ(viewer.PrintOut(), 0);
    EXPECT_EQ(viewer.ReadyState(), 2);
    // Questions that need the document cannot wait and say that it is being loaded.
    EXPECT_EQ(viewer.PageCount(), -1031);
    EXPECT_TRUE(QTest::qWaitFor([&] { return viewer.ReadyState() == 4; }));
    EXPECT_EQ(viewer.PageCount(), 3);
    EXPECT_TRUE(
        QTest::qWaitFor([&] { return std::filesystem::exists(path("printed/order.pdf")); }));

    const WebServer cutOff([](QTcpSocket& socket) {
        // Announces 500 bytes, sends 5 and ends the connection, which must not pass for a complete
        // document.
        socket.write(WebServer::headOf(QByteArray(500, ' ')) + "begin");
        socket.disconnectFromHost();
    });
    const WebServer refusing([](QTcpSocket& socket) {
        socket.write("HTTP/1.0 404 No\r\nContent-Length: 2\r\n\r\nno");
        socket.disconnectFromHost();
    });
    // A broken transfer, a refusal by the server and a port where nobody listens.
    for (const QString& address :
         {cutOff.address(), refusing.address(), QString("http://127.0.0.1:1/closed.rdf")}) {
        SCOPED_TRACE(address.toStdString());
        QSignalSpy failed(&viewer, &COxrvw101Ctrl::failed);
        viewer.setFileName(address);
        // Success at first, because the failure is known only later; it then comes by the signal,
        // once.
        EXPECT_EQ(viewer.Show(), 0);
        EXPECT_TRUE(QTest::qWaitFor([&] { return viewer.ReadyState() == 4; }));
        ASSERT_EQ(failed.size(), 1);
        EXPECT_EQ(failed[0][0].toInt(), -1031);
        EXPECT_EQ(viewer.LastDllErrorMsg(), "ﾀﾞｳﾝﾛｰﾄﾞｴﾗｰ");
        EXPECT_EQ(viewer.PageCount(), -1031);
    }
}

TEST_F(ViewerControl, NamesAreRelativeToTheAddressOfItsHost) {
    makePages(OX_KIND_REPORT, "order.rdf", 2);
    const WebServer server(WebServer::slowly(name("order.rdf")));
    // A file beside the document and an address on the server. In both the last part of the path
    // is replaced by the name.
    for (const QUrl& base : {QUrl::fromLocalFile(name("host.ui")), QUrl(server.address())}) {
        COxrvw101Ctrl viewer;
        viewer.show();
        viewer.setFileName("order.rdf");
        EXPECT_NE(viewer.Show(), 0) << "there is none in the current folder";
        viewer.setBaseUrl(base);
        EXPECT_EQ(viewer.baseUrl(), base);
        viewer.setFileName("order.rdf");
        EXPECT_EQ(viewer.Show(), 0) << viewer.errorDescription().toStdString();
        // From the file it is there at once, from the server after a while; waiting covers both.
        EXPECT_TRUE(QTest::qWaitFor([&] { return viewer.PageCount() == 2; }));
    }
}

TEST_F(ViewerControl, ADownloadConcernsNoOtherDocument) {
    makePages(OX_KIND_REPORT, "order.rdf", 2);
    const WebServer slow(WebServer::slowly(name("order.rdf")));
    COxrvw101Ctrl viewer;
    viewer.setLocked(0);
    open(viewer, name("order.rdf"));
    viewer.setFileName(slow.address());
    EXPECT_EQ(viewer.Show(), 0);
    // The document before is still on the screen and may be typed into, although questions are
    // already about the new one.
    QTest::mouseClick(&viewer, Qt::LeftButton, {}, placeOf(7000, 2000));
    ASSERT_TRUE(isTypedInto(viewer));
    QTest::keyClicks(viewer.findChild<QLineEdit*>("FieldText"), "99");
    EXPECT_EQ(viewer.PageCount(), -1031);
    EXPECT_EQ(viewer.FieldData("quantity"), "");
    EXPECT_EQ(viewer.errorNumber(), -1031);
    EXPECT_TRUE(QTest::qWaitFor([&] { return viewer.ReadyState() == 4; }));
    // With the new document the box is closed. The 99 went into the old one and must not appear in
    // this one.
    EXPECT_FALSE(isTypedInto(viewer));
    EXPECT_EQ(viewer.FieldData("quantity"), "1");

    viewer.setFileName(slow.address());
    // A print that waits for the download. Naming another file gives up both.
    EXPECT_EQ(viewer.PrintOut(), 0);
    viewer.setFileName(name("order.rdf"));
    viewer.setDocName("once");
    EXPECT_EQ(viewer.PrintOut(), 0);
    // Longer than the 100 ms that the server waits, so that a print from the given-up download
    // would have had time to appear.
    QTest::qWait(300);
    EXPECT_EQ(outputOf("ls '" + path("printed") + "'"), "once.pdf\n");
}

TEST_F(ViewerControl, NothingIsTypedBeforeTheValuesThatAreOnTheirWay) {
    makePages(OX_KIND_REPORT, "order.rdf");
    std::ofstream(path("data.xml"))
        << "<page no=\"1\"><label no=\"1\"><text fieldname=\"quantity\" >55</text></label></page>"
        << std::string(100, ' ');
    const WebServer slow(WebServer::slowly(name("data.xml")));
    for (const QString& values : {name("data.xml"), slow.address()}) {
        SCOPED_TRACE(values.toStdString());
        const bool isRemote = values == slow.address();
        COxrvw101Ctrl viewer;
        viewer.setLocked(0);
        open(viewer, name("order.rdf"));
        viewer.setDataFileName(values);
        // A file is read on the spot. From the server the answer is empty for now, and the error
        // number tells why.
        EXPECT_EQ(viewer.FieldData("quantity"), isRemote ? "" : "55");
        EXPECT_EQ(viewer.errorNumber(), isRemote ? -1031 : 0);
        const auto click = [&] {
            QTest::mouseClick(&viewer, Qt::LeftButton, {}, placeOf(7000, 2000));
            return isTypedInto(viewer);
        };
        // The box opens at once for the file and stays closed for the server, whose values would
        // otherwise overwrite what is typed.
        EXPECT_NE(click(), isRemote);
        EXPECT_TRUE(QTest::qWaitFor([&] { return viewer.ReadyState() == 4; }));
        ASSERT_TRUE(click());
        auto* const box = viewer.findChild<QLineEdit*>("FieldText");
        // The box starts from the given value, not from the recorded one.
        EXPECT_EQ(box->text(), "55");
        box->selectAll();
        QTest::keyClicks(box, "77");
        QTest::keyClick(box, Qt::Key_Tab);
        EXPECT_EQ(viewer.FieldData("quantity"), "77");
    }
}

TEST_F(ViewerControl, ValuesForADocumentThatWasGivenUpGoWithIt) {
    makePages(OX_KIND_REPORT, "order.rdf");
    const WebServer slow(WebServer::slowly(name("order.rdf")));
    COxrvw101Ctrl viewer;
    viewer.resize(900, 700);
    viewer.show();
    viewer.setFileName(slow.address());
    EXPECT_EQ(viewer.Show(), 0);
    // Given during the download, the values belong to the document that is expected.
    viewer.setXmlData(
        "<page no=\"1\"><label no=\"1\"><text fieldname=\"quantity\" >55</text></label></page>");
    open(viewer, name("order.rdf"));
    // The local file was opened in its place, so the values have nothing to be filled into and are
    // dropped.
    EXPECT_EQ(viewer.FieldData("quantity"), "1");
}

TEST_F(ViewerControl, ADocumentWritesNothingBesideWhatTheHostAsksFor) {
    makePages(OX_KIND_REPORT, "order.rdf", 1, [&](int job) {
        // Output file and folder are recorded in the document by its job. When the viewer plays it
        // again, neither may decide where something is written.
        oxSetString(job, OX_TEXT_OUTPUT, path("stolen.png").c_str());
        oxSetString(job, OX_TEXT_FORM_FOLDER, path("").c_str());
    });
    // Without the form file the page has to be drawn from the document alone.
    std::filesystem::remove(path("order.oxf"));
    COxrvw101Ctrl viewer;
    open(viewer, name("order.rdf"));
    viewer.setOutDevice(12);
    // The document does name an output file, but that does not replace the name that the host has
    // to give.
    EXPECT_EQ(viewer.SaveFile(), -1034) << "no name yet";
    viewer.setSaveFileName(name("asked.png"));
    EXPECT_EQ(viewer.SaveFile(), 0);
    EXPECT_FALSE(QImage(name("asked.png")).isNull());
    EXPECT_FALSE(std::filesystem::exists(path("stolen.png")));

    viewer.setOutDevice(9);
    viewer.setSaveFileName(name("asked.pdf"));
    for (const char* author : {"someone", "@$$@"}) {
        // The first text appears as author in the file, with the second one there is no such
        // entry. The first letter tells the two apart below.
        EXPECT_EQ(viewer.SetParam(22, author), 0);
        EXPECT_EQ(viewer.SaveFile(), 0);
        EXPECT_EQ(
            outputOf("pdfinfo '" + path("asked.pdf") + "'").find("Author") != std::string::npos,
            author[0] == 's');
    }

    viewer.setSaveFileName("/no/such/folder/page.png");
    EXPECT_EQ(viewer.SaveFile(), -1034);
    viewer.setDocumentData("no document");
    EXPECT_EQ(viewer.errorNumber(), -1039);
    EXPECT_EQ(viewer.errorDescription(), "ﾃﾞｰﾀの読み込みに失敗しました");
}

TEST_F(ViewerControl, RefusesWhatLiesBeyondARange) {
    COxrvw101Ctrl viewer;
    struct Case {
        const char* name;
        // result is what the setter returns, kept what LastDllError tells afterwards. The two
        // differ for Scale and OutDevice.
        int good, bad, result, kept;
    };
    // Larger than the largest int, so the cast makes it a negative number.
    constexpr int kException = static_cast<int>(0x80020009);
    const Case kCases[] = {
        {"Page", 7, 0, -1010, -1010},           {"MaxPage", -1, 0, -1011, -1011},
        {"MinPage", 10000, 0, -1011, -1011},    {"Copies", 2, 10001, -1012, -1012},
        {"Scale", 1000, 24, kException, -1009}, {"LabelNo", 3, 0, -1013, -1013},
        {"LayoutTypes", 2, 3, -1036, -1036},    {"OutDevice", 13, 4, -1040, -1036},
    };
    for (const Case& test : kCases) {
        SCOPED_TRACE(test.name);
        EXPECT_EQ(viewer.invoke(test.name, {test.good}), 0);
        EXPECT_EQ(viewer.invoke(test.name, {test.bad}), test.result);
        // Without an argument the member is read: the refused value has left the good one in
        // place.
        EXPECT_EQ(viewer.invoke(test.name), test.good);
        EXPECT_EQ(viewer.LastDllError(), test.kept);
    }
    EXPECT_EQ(viewer.SetParam(35, "101"), -1038);
    EXPECT_EQ(viewer.SetParam(20, "123456789012345678901"), -1038);
    EXPECT_EQ(viewer.SetParam(21, "𠮷"), -1038);
    EXPECT_EQ(viewer.SetParam(45, "1"), 0);
    EXPECT_EQ(viewer.ShowFileDialog(2), 0);
    makePages(OX_KIND_REPORT, "order.rdf", 2);
    open(viewer, name("order.rdf"));
    viewer.setMinPage(2);
    viewer.setMaxPage(1);
    // Each of the two is valid by itself and was accepted. That they exclude each other is noticed
    // when it comes to printing.
    EXPECT_EQ(viewer.PrintOut(), -1011);
    // Version 0x900 with its lowest byte first. The length is given because the text has zeros in
    // it, at which it would otherwise end.
    EXPECT_TRUE(viewer.saveProperties().startsWith(QByteArray("\0\x09\0\0", 4)));
}

TEST_F(ViewerControl, ThePrintDialogChoosesThePages) {
    makePages(OX_KIND_REPORT, "order.rdf", 4, [](int job) {
        EXPECT_EQ(oxSetDevMode(job, 1, "", "2,8,,,,2,,,,3"), 0);  // A3 across, 2 copies, both sides
    });
    COxrvw101Ctrl viewer;
    viewer.setMaxPage(-1);
    open(viewer, name("order.rdf"));
    const QImage first = viewer.grab().toImage();
    viewer.setPage(100);
    // From 100 the page before is 99, which is brought back to the last one, 4.
    EXPECT_EQ(viewer.PrevPage(), 0);
    EXPECT_EQ(viewer.Page(), 4);
    EXPECT_NE(viewer.grab().toImage(), first) << "the last one is shown";

    bool isConfirmed = true;
    platform::setPrintDialogHandler([&](platform::PRINTDLG& dialog) {
        EXPECT_FALSE(dialog.Flags & platform::PD_PAGENUMS) << "all of them at first";
        EXPECT_EQ(dialog.nMinPage, 1);
        EXPECT_EQ(dialog.nMaxPage, 4);
        EXPECT_EQ(dialog.devMode.dmPaperSize, 8);
        EXPECT_EQ(dialog.devMode.dmOrientation, platform::DMORIENT_LANDSCAPE);
        EXPECT_EQ(dialog.devMode.dmDuplex, 3);
        // Checks that the dialog starts with the two copies of the document and lowers them to
        // one. It is asked twice, so the choice made first must not be found the second time.
        EXPECT_EQ(std::exchange(dialog.nCopies, 1), 2);
        dialog.Flags |= platform::PD_PAGENUMS;
        dialog.nFromPage = 2;
        dialog.nToPage = 3;
        return isConfirmed;
    });
    EXPECT_EQ(viewer.PrintDialog(), 0) << viewer.errorDescription().toStdString();
    EXPECT_FALSE(viewer.PrinterName().isEmpty());
    const std::string printed = path("printed") + "/order.pdf";
    const std::string text = outputOf("pdftotext -layout '" + printed + "' -");
    // The totals identify the pages: 1,200 times the page number gives 2,400 and 3,600 for the
    // chosen ones and 4,800 for the fourth.
    EXPECT_NE(text.find("2,400"), text.npos) << text;
    EXPECT_NE(text.find("3,600"), text.npos);
    EXPECT_EQ(text.find("4,800"), text.npos);
    EXPECT_NE(outputOf("pdfinfo '" + printed + "'").find("(A3)"), text.npos);

    // Removed so that its absence after the cancelled dialog means something.
    std::filesystem::remove(printed);
    isConfirmed = false;
    const QSignalSpy failed(&viewer, &COxrvw101Ctrl::failed);
    EXPECT_EQ(viewer.PrintDialog(), -1030);
    EXPECT_EQ(viewer.LastDllErrorMsg(), "ﾌﾟﾘﾝﾄﾀﾞｲｱﾛｸﾞでｷｬﾝｾﾙ");
    EXPECT_EQ(failed.size(), 0) << "scripts would take it for an exception";
    EXPECT_FALSE(std::filesystem::exists(printed));

    // Without a dialog all pages, and the copies.
    EXPECT_EQ(viewer.PrintOut(), 0);
    // Four pages in two copies.
    EXPECT_EQ(outputOf("pdfinfo '" + printed + "' | awk '/^Pages/{printf $2}'"), "8");
}

TEST_F(ViewerControl, CopiesShareNoSheet) {
    if (!PrintService::isInstalled()) GTEST_SKIP() << "cupsd is not installed";
    PrintService service{kTwoTrays};
    ASSERT_TRUE(service.start()) << service.log();
    makePages(OX_KIND_REPORT, "order.rdf", 1);
    COxrvw101Ctrl viewer;
    viewer.setPrinterName("office");
    viewer.setPrinterDevMode(",,,,,,,,,2");  // both sides
    viewer.setCopies(2);
    open(viewer, name("order.rdf"));
    EXPECT_EQ(viewer.PrintOut(), 0) << viewer.errorDescription().toStdString();
    // One page printed on both sides in two copies takes two sheets, and four sides with the empty
    // backs. If the copies shared a sheet there would be two sides.
    EXPECT_EQ(sidesOf(service.device.receive()), 4) << service.log();
}

TEST_F(ViewerControl, CopiesAndSidesThatTheUserChoosesAreThoseOfAllPages) {
    if (!PrintService::isInstalled()) GTEST_SKIP() << "cupsd is not installed";
    PrintService service{kTwoTrays};
    ASSERT_TRUE(service.start()) << service.log();
    const int job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 0, 0, path("letter.rdf").c_str());
    oxStartDoc(job, "letter", "");
    for (int page = 1; page <= 3; ++page) {
        // The second one from the other tray.
        EXPECT_EQ(page == 2 ? oxSetDevMode(job, 1, "", ",,,,,1,2") : 0, 0);
        oxDrawLine(job, 0, 0, 9000, 9000);
        oxEndPage(job);
    }
    EXPECT_EQ(oxEndDoc(job), 0);
    oxClose(job);
    COxrvw101Ctrl viewer;
    viewer.setMaxPage(-1);
    viewer.setPrinterName("office");
    open(viewer, name("letter.rdf"));
    platform::setPrintDialogHandler([](platform::PRINTDLG& dialog) {
        dialog.nCopies = 2;
        dialog.devMode.dmCollate = 1;
        dialog.devMode.dmDuplex = 2;
        // Marks which of the fields the user has set; the others keep what the document says.
        dialog.devMode.dmFields |= platform::DM_COLLATE | platform::DM_DUPLEX;
        return true;
    });
    EXPECT_EQ(viewer.PrintDialog(), 0) << viewer.errorDescription().toStdString();
    // The first page alone, two on one sheet, and both again.
    for (const char* setting :
         {"MediaPosition 0", "MediaPosition 1", "MediaPosition 0", "MediaPosition 1"}) {
        const std::string printed = service.device.receive();
        EXPECT_NE(printed.find(setting), printed.npos) << service.log();
        // Character 14 is the number of the tray. Two pages on a sheet come from the second one,
        // the single page needs no back.
        EXPECT_EQ(printed.find("Duplex true") != printed.npos, setting[14] == '1');
    }
}

TEST_F(ViewerControl, PagesWithoutAFormHaveThePaperOfTheirJob) {
    // 420 by 297 mm, the only statement of a paper size, since no form is set.
    const int job = oxCreate(OX_KIND_REPORT, 0, 0, 0, 42000, 29700, path("a3.rdf").c_str());
    oxStartDoc(job, "a3", "");
    // Near the lower right corner, where smaller paper would cut it off.
    oxDrawText(job, 38000, 28000, 41000, 29000, 0, 0, 0, 0, 0, 0, 0, "corner");
    oxEndPage(job);
    // Another machine's file, which is missing here, is no reason to print nothing.
    EXPECT_EQ(oxSetDevMode(job, 1, "", "tray.dev"), 0);
    oxDrawLine(job, 0, 0, 42000, 29700);
    oxEndPage(job);
    EXPECT_EQ(oxEndDoc(job), 0);
    oxClose(job);
    COxrvw101Ctrl viewer;
    viewer.setMaxPage(-1);
    open(viewer, name("a3.rdf"));
    viewer.setOutDevice(9);
    viewer.setSaveFileName(name("a3.pdf"));
    EXPECT_EQ(viewer.SaveFile(), 0);
    EXPECT_EQ(viewer.PrintOut(), 0) << viewer.errorDescription().toStdString();
    for (const char* file : {"a3.pdf", "printed/a3.pdf"}) {
        const std::string pages =
            outputOf("pdfinfo '" + path(file) + "'; pdftotext '" + path(file) + "' -");
        EXPECT_NE(pages.find("(A3)"), pages.npos) << pages;
        EXPECT_NE(pages.find("corner"), pages.npos) << pages;
    }
    viewer.setOutDevice(3);
    viewer.setSaveFileName(name("a3.bmp"));
    EXPECT_EQ(viewer.SaveFile(), 0);
    // 42000 * 96 / 2540 is 1587.4 and 29700 * 96 / 2540 is 1122.5, both rounded up to whole
    // pixels.
    EXPECT_EQ(QImage(name("a3.bmp")).size(), QSize(1588, 1123));
}

TEST_F(ViewerControl, AHostMayDeleteItWhileItAsks) {
    makePages(OX_KIND_REPORT, "order.rdf");
    std::unique_ptr<COxrvw101Ctrl> viewer;
    // The print question opens no window here, so the control is deleted in the handler itself.
    platform::setPrintDialogHandler([&](platform::PRINTDLG&) {
        viewer.reset();
        return false;
    });
    const std::function<int()> kQuestions[] = {[&] { return viewer->ShowFileDialog(0); },
                                               [&] { return viewer->ShowFileDialog(1); },
                                               [&] { return viewer->PrintDialog(); }};
    for (const auto& ask : kQuestions) {
        viewer = std::make_unique<COxrvw101Ctrl>();
        open(*viewer, name("order.rdf"));
        // Runs inside the event loop of the file dialog as soon as that is open. Without a dialog
        // it does nothing.
        QTimer::singleShot(0, [&] {
            if (QApplication::activeModalWidget()) viewer.reset();
        });
        // The call returns into a control that is gone. It has to notice this and hand back an
        // error without touching its members.
        EXPECT_LT(ask(), 0);
        EXPECT_FALSE(viewer);
        // After the print question the timer is still waiting. It has to run now, or it could
        // delete the viewer of a later round.
        QCoreApplication::processEvents();
    }
}

// The dialog for a name has questions of its own.
TEST_F(ViewerControl, AHostMayDeleteItWhileItsFileDialogAsks) {
    makePages(OX_KIND_REPORT, "order.rdf");
    // Saving under a name that exists asks whether to replace it; opening one that is missing
    // brings a message.
    for (const auto& [mode, file] : {std::pair{0, "order.rdf"}, {1, "missing.rdf"}}) {
        auto viewer = std::make_unique<COxrvw101Ctrl>();
        viewer->show();
        QTimer::singleShot(0, [&, file] {
            auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            // Set before accept(), which does not return while the message is open. The timer runs
            // in the loop of that message and deletes the control beneath two dialogs.
            QTimer::singleShot(0, [&] {
                EXPECT_TRUE(qobject_cast<QMessageBox*>(QApplication::activeModalWidget()));
                viewer.reset();
            });
            dialog->findChild<QLineEdit*>("fileNameEdit")->setText(name(file));
            // QFileDialog makes accept() protected, while in QDialog it is public.
            static_cast<QDialog*>(dialog)->accept();
        });
        EXPECT_EQ(viewer->ShowFileDialog(mode), -1033);
        EXPECT_FALSE(viewer);
        // Neither the message nor the dialog may be left behind without its owner.
        EXPECT_TRUE(QApplication::topLevelWidgets().isEmpty());
    }
}

TEST_F(ViewerControl, AHostMayNameAnotherDocumentWhileItTells) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    viewer.setLocked(0);
    open(viewer, name("order.rdf"));
    viewer.setDataFileName("none.xml");
    QObject::connect(&viewer, &COxrvw101Ctrl::readyStateChanged, [&] {
        viewer.setFileName("none.rdf");
        viewer.Show();
    });
    // The click looks for the missing values first and tells of it. During that the host names
    // another document, so the field that was clicked is gone and no box may open for it.
    QTest::mouseClick(&viewer, Qt::LeftButton, {}, placeOf(7000, 2000));
    EXPECT_FALSE(isTypedInto(viewer));
    EXPECT_EQ(viewer.PageCount(), -1002);
}

TEST_F(ViewerControl, ADocumentIsFilledInAsSoonAsItIsReady) {
    makePages(OX_KIND_REPORT, "order.rdf");
    QFile file(name("order.rdf"));
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray bytes = file.readAll();
    for (const bool isFile : {true, false}) {
        COxrvw101Ctrl viewer;
        viewer.show();
        viewer.setFileName("none.rdf");
        EXPECT_EQ(viewer.Show(), -1002);
        // Connected after the failure, so that it hears of the good document alone.
        QObject::connect(&viewer, &COxrvw101Ctrl::readyStateChanged, [&] {
            EXPECT_EQ(viewer.ReadyState(), 4);
            // The document has to be usable within the signal already, not only after it.
            EXPECT_EQ(viewer.FieldData("customer", "東京"), 0);
        });
        EXPECT_EQ(isFile ? viewer.setFileName(file.fileName()) : viewer.setDocumentData(bytes), 0);
        EXPECT_EQ(viewer.Show(), 0);
        // Show must not read the document again and lose what was filled in during the signal.
        EXPECT_EQ(viewer.FieldData("customer"), "東京") << isFile;
    }
}

TEST_F(ViewerControl, AHostMayDeleteItWhileItTells) {
    makePages(OX_KIND_REPORT, "order.rdf");
    std::unique_ptr<COxrvw101Ctrl> viewer;
    const QString closed = "http://127.0.0.1:1/closed.rdf";
    const QString missing = "none.rdf";
    struct Case {
        int state;  // whose change is told; 0: an error is
        QString file;
        std::function<void()> call;
    };
    // Ways to reach a signal: downloads, missing files, failed calls by name, changes of state, a
    // click and a key. After each the control is gone in the middle of its own call.
    const Case kCases[] = {
        {0, closed, [&] { viewer->Show(); }},
        {2, closed, [&] { viewer->Show(); }},
        {4, closed, [&] { viewer->Show(); }},
        {4, missing, [&] { viewer->Show(); }},
        {0, missing, [&] { viewer->SaveFile(); }},
        {0, missing, [&] { viewer->DocumentData(); }},
        {0, missing, [&] { viewer->invoke("PageCount"); }},
        {0, "", [&] { viewer->invoke("Page", {0}); }},
        {4, "", [&] { viewer->setReadyState(2); }},
        {2, "", [&] { viewer->setDocumentData("no document"); }},
        {2, name("order.rdf"), [&] { viewer->Show(); }},
        {4, "", [&] { QTest::mousePress(viewer.get(), Qt::LeftButton, {}, placeOf(7000, 2000)); }},
        {4, "", [&] { QTest::keyPress(viewer.get(), Qt::Key_Tab); }},
    };
    for (const auto& [state, file, call] : kCases) {
        viewer = std::make_unique<COxrvw101Ctrl>();
        viewer->setLocked(0);
        viewer->setOutDevice(9);
        viewer->setSaveFileName("none.pdf");
        open(*viewer, name("order.rdf"));
        ASSERT_TRUE(QTest::qWaitForWindowActive(viewer.get()));
        viewer->setFocus();
        viewer->setFileName(file);
        viewer->setDataFileName("none.xml");
        // Set before the function is connected, so this change itself is not heard. It decides
        // which later change is the first one to be told.
        if (state) viewer->setReadyState(state);
        // Deletes the sender inside its own signal.
        const auto end = [&] { viewer.reset(); };
        if (state)
            QObject::connect(viewer.get(), &COxrvw101Ctrl::readyStateChanged, end);
        else
            QObject::connect(viewer.get(), &COxrvw101Ctrl::failed, end);
        call();
        // Waiting is needed for downloads, whose failure is told after the call has returned.
        EXPECT_TRUE(QTest::qWaitFor([&] { return !viewer; }));
    }
}

TEST_F(ViewerControl, MetafilesAreShownAndPrintedButNotSaved) {
    makePages(OX_KIND_REPORT, "order.rdf", 2);
    makePages(OX_KIND_METAFILES, "order.cmf", 2);
    COxrvw101Ctrl viewer;
    open(viewer, name("order.rdf"));
    const QImage recorded = viewer.grab().toImage();
    open(viewer, name("order.cmf"));
    EXPECT_EQ(viewer.PageCount(), 2);
    const QImage shown = viewer.grab().toImage();
    const auto ink = [](const QImage& image) {
        int dark = 0;
        // Inside the page, so that its edge and the space around it are not counted.
        for (int y = 60; y < 330; ++y)
            for (int x = 60; x < 800; ++x) dark += qGray(image.pixel(x, y)) < 128;
        return dark;
    };
    EXPECT_GT(ink(shown), 1000);
    // The same page recorded in two ways is drawn by different means; within 30 percent is close
    // enough, while missing texts or lines would show.
    EXPECT_NEAR(ink(shown), ink(recorded), ink(recorded) * 0.3);
    viewer.setOutDevice(9);
    viewer.setSaveFileName(name("order.pdf"));
    // Saving needs the recorded calls of a report, and no half-written file may remain.
    EXPECT_EQ(viewer.SaveFile(), -1034);
    EXPECT_FALSE(std::filesystem::exists(path("order.pdf")));
    viewer.setDocName("metafiles");
    EXPECT_EQ(viewer.PrintOut(), 0) << viewer.errorDescription().toStdString();
    EXPECT_TRUE(std::filesystem::exists(path("printed/metafiles.pdf")));
    viewer.setDocName("all");
    platform::setPrintDialogHandler([](platform::PRINTDLG& dialog) {
        EXPECT_EQ(dialog.nMinPage, 1);
        EXPECT_EQ(dialog.nMaxPage, 2);
        EXPECT_EQ(dialog.nToPage, 1) << "MaxPage";
        // Taking the flag away means all pages, whatever the numbers from and to say: two are
        // printed although MaxPage is 1.
        dialog.Flags &= ~platform::PD_PAGENUMS;
        return true;
    });
    EXPECT_EQ(viewer.PrintDialog(), 0) << viewer.errorDescription().toStdString();
    EXPECT_EQ(outputOf("pdfinfo '" + path("printed/all.pdf") + "' | awk '/^Pages/{printf $2}'"),
              "2");

    const int job = oxCreate(OX_KIND_METAFILES, 0, 0, 0, 42000, 29700, path("a3.cmf").c_str());
    oxStartDoc(job, "a3", "");
    oxDrawLine(job, 0, 0, 42000, 29700);
    oxEndPage(job);
    oxEndDoc(job);
    oxClose(job);
    viewer.setDocName("a3");
    // The paper of a metafile comes from the job as well, not from the page size of the document
    // before.
    open(viewer, name("a3.cmf"));
    EXPECT_EQ(viewer.PrintOut(), 0) << viewer.errorDescription().toStdString();
    EXPECT_NE(outputOf("pdfinfo '" + path("printed/a3.pdf") + "'").find("(A3)"), std::string::npos);
}

TEST_F(ViewerControl, APageIsTheOneThatIsShown) {
    makePages(OX_KIND_REPORT, "order.rdf", 3);
    COxrvw101Ctrl viewer;
    viewer.setToolBar(1);
    viewer.setScale(0);
    viewer.setLayoutTypes(2);
    viewer.setPage(2);
    open(viewer, name("order.rdf"));
    const auto* const counter = viewer.findChild<QLabel*>("PageCounter");
    const auto bars = viewer.findChildren<QScrollBar*>(QString(), Qt::FindDirectChildrenOnly);
    // How far the page is scrolled, as a part of the whole, because the maximum changes with the
    // size of the window.
    const auto shownPart = [&] { return double(bars.last()->value()) / bars.last()->maximum(); };
    const double before = shownPart();
    viewer.resize(1500, 1200);
    EXPECT_EQ(viewer.Page(), 2);
    // The larger window shows the pages in another size, and the second one still has to be in
    // view.
    EXPECT_NEAR(shownPart(), before, 0.1);
    // In the second round the viewer stands on the last page already, and nothing may change by
    // going beyond it.
    for (int i = 0; i < 2; ++i) {
        viewer.setPage(10);
        viewer.NextPage();
        EXPECT_EQ(viewer.Page(), 3);
        EXPECT_EQ(counter->text(), "    3/  3");
    }
}

TEST_F(ViewerControl, PageCopyAndScaleValueAreShowAndScale) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl shown, viewer;
    open(shown, name("order.rdf"));
    EXPECT_EQ(shown.setScale(150), 0);
    // Pictures can be compared only if both windows have the same size.
    viewer.resize(shown.size());
    viewer.show();
    viewer.setFileName(name("order.rdf"));
    // Naming the file draws nothing yet; the page appears with PageCopy.
    const QImage empty = viewer.grab().toImage();
    EXPECT_EQ(viewer.PageCopy(), 0);
    const QImage atFirst = viewer.grab().toImage();
    EXPECT_NE(atFirst, empty);
    EXPECT_EQ(viewer.setScaleValue(150), 0);
    EXPECT_EQ(viewer.ScaleValue(), 150);
    EXPECT_NE(viewer.grab().toImage(), atFirst);
    EXPECT_EQ(viewer.grab().toImage(), shown.grab().toImage());
}

TEST_F(ViewerControl, AStyleOfTheHostCutsNothingOff) {
    makePages(OX_KIND_REPORT, "order.rdf");
    COxrvw101Ctrl viewer;
    viewer.setToolBar(1);
    viewer.setScale(0);
    open(viewer, name("order.rdf"));
    auto* const counter = viewer.findChild<QLabel*>("PageCounter");
    // The bar lies along the lower edge and is 18 pixels high.
    EXPECT_EQ(counter->mapTo(&viewer, QPoint()), QPoint(82, 700 - 18));
    viewer.setStyleSheet("* { font-size: 15pt; padding: 3px }");
    // Delivers the pending layout requests, so that sizes are those of the new style.
    QCoreApplication::sendPostedEvents();
    for (const char* name : {"FirstPage", "PageCounter", "ZoomIn", "ScaleBox"}) {
        auto* const part = viewer.findChild<QWidget*>(name);
        // Smaller than its size hint a part would cut off its text.
        EXPECT_GE(part->width(), part->sizeHint().width()) << name;
        EXPECT_GE(part->height(), part->sizeHint().height()) << name;
        // Its place in the viewer, as the position of a part is relative to its parent.
        const QRect place(part->mapTo(&viewer, QPoint()), part->size());
        EXPECT_TRUE(viewer.rect().contains(place)) << name;
    }
}

TEST_F(ViewerControl, ANameWithoutEndingIsThatOfADocument) {
    makePages(OX_KIND_REPORT, "order.rdf", 2);
    COxrvw101Ctrl viewer;
    viewer.show();
    const auto choose = [&](int mode, const char* file) {
        QTimer::singleShot(0, [&] {
            auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            dialog->findChild<QLineEdit*>("fileNameEdit")->setText(name(file));
            static_cast<QDialog*>(dialog)->accept();
            // If the name was not accepted, the dialog would stay open and the test would wait
            // without end.
            if (dialog->isVisible()) dialog->reject();
        });
        EXPECT_EQ(viewer.ShowFileDialog(mode), 0);
    };
    choose(1, "order");
    EXPECT_EQ(viewer.FileName(), name("order.rdf"));
    viewer.setOutDevice(5);
    choose(0, "filled");
    EXPECT_EQ(viewer.SaveFileName(), name("filled.rdf"));
    // The ".5" is part of the name and no ending, so the ending is still added.
    choose(0, "請求書 No.5");
    EXPECT_EQ(viewer.SaveFileName(), name("請求書 No.5.rdf"));
    viewer.setOutDevice(9);
    // For the other kinds of output the name stays as it was typed.
    choose(0, "order");
    EXPECT_EQ(viewer.SaveFileName(), name("order"));
}

TEST_F(ViewerControl, FormsOfQtDesignerHaveIt) {
    // Where the loader finds the plugin that creates the control by its class name.
    QCoreApplication::addLibraryPath(PLUGINS);
    QByteArray form =
        "<ui version=\"4.0\"><widget class=\"COxrvw101Ctrl\" name=\"viewer\">"
        "<property name=\"Scale\"><number>50</number></property></widget></ui>";
    QBuffer buffer(&form);
    const std::unique_ptr<QWidget> made(QUiLoader().load(&buffer));
    auto* const viewer = qobject_cast<COxrvw101Ctrl*>(made.get());
    ASSERT_TRUE(viewer);
    EXPECT_EQ(viewer->Scale(), 50);
    // Loaded by a program and not edited in the designer, it has to behave as in use.
    EXPECT_FALSE(viewer->designMode());
    EXPECT_EQ(viewer->valueText("LayoutTypes"), " 1 - 印刷ﾚｲｱｳﾄ(単一ﾍﾟｰｼﾞ)");
}

}  // namespace
}  // namespace ox::test
