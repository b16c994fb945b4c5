// Data on the page that the designer shows: what fields get, and what is typed into them.
#include <QAction>
#include <QFile>
#include <QPlainTextEdit>
#include <QTableView>
#include <QTableWidget>
#include <QTest>
#include <QTimer>

#include "designer-engine/call.h"
#include "designer/canvas/new_object.h"
#include "designer/canvas/test_pane.h"
#include "designer/document/property_apply.h"
#include "designer/output/data_page.h"
#include "designer/output/data_window.h"
#include "designer/output/fill_fields.h"
#include "designer/output/output_commands.h"
#include "designer/reports/test_reports.h"
#include "engine/form/field_values.h"

namespace designer {
namespace {

// The values of a graph, as the engine keeps them.
TEST_F(TestReports, GraphsGetTheirValuesItemByItem) {
    // Kind 1 makes a column for each value, the scatter graph a single one for its points; six and
    // one give the seven columns.
    for (const int kind : {1, kScatterGraph}) {
        auto graph = drawnObject(*document, ObjectKind::kGraph, {{500, 500}, {5000, 4000}});
        ASSERT_TRUE(graph);
        graph->graph.kind = kind;
        // The names end in brackets of their own, which must not be taken for the cell that the
        // header adds behind them, as in (B1).
        graph->field.fieldName = kind == kScatterGraph ? "点(税込)" : "売上(税込)";
        ASSERT_TRUE(makeObject(*document, *graph)) << told();
    }
    ASSERT_TRUE(document->saveAs(at("graphs.oxf"))) << told();
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();

    ReportData& data = session.data();
    ASSERT_EQ(data.columnCount(), 7);  // two series of three, and all points
    EXPECT_EQ(data.columns()[1].header, "売上(税込)(B1)");
    // The first series is 1, 2100, 3000, the second 7, empty, 9. Item by item this gives
    // 1,7,2100,,3000,9: quotes, tab and thousands separators go, and the empty value keeps its
    // place. The points 2,4.5,,6 are multiplied by 1000 and become 2000,4500,,6000.
    const char* const values[] = {"1", "\"2,100\"", "3,000", "\t7", "", "9", "2,4.5,,6"};
    for (int column = 0; column < 7; ++column) data.setText(0, column, values[column]);

    const FieldFiller filler(session);
    filler.fill(document->handle(), 0);
    const auto form = ox::findDocument(document->handle());
    std::vector<std::string> given;
    for (std::int32_t record = 0; record < 100; ++record)
        if (const ox::BigValue* value = form->values.big(record)) given.push_back(value->data);
    EXPECT_EQ(given, (std::vector<std::string>{"1,7,2100,,3000,9", "2000,4500,,6000"}));
}

TEST_F(TestReports, APictureMayLieBesideTheForm) {
    auto image = drawnObject(*document, ObjectKind::kImage, {{500, 500}, {5000, 4000}});
    ASSERT_TRUE(image);
    image->field.fieldName = "絵";
    ASSERT_TRUE(makeObject(*document, *image)) << told();
    ASSERT_TRUE(document->saveAs(at("picture.oxf"))) << told();
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
    // An empty file is enough: the test checks only that the name is turned into the full path
    // beside the form.
    write("花.png", "");
    session.data().setText(0, 0, "花.png");
    FieldFiller(session).fill(document->handle(), 0);
    const ox::BigValue* const value = ox::findDocument(document->handle())->values.big(0);
    ASSERT_TRUE(value);
    EXPECT_EQ(value->data, at("花.png").toStdString());
}

// Puts a pane, a session and the output commands together, so that clicks on the page go through
// the same commands as in the main window. A test opens a form, finds a field by its name and
// types at its middle.
class Typing : private TestPlace, public TestPane {
  protected:
    // The pane also serves as the main window, so the windows that the commands open are its
    // children and can be found there.
    Typing() : session(*document), commands(session, *pane, *pane) {}

    // The records are made after the form is open and the mode is set, and typing is switched on
    // last. A failed assertion leaves just this helper, not the test that called it.
    void open(const char* form, int records) {
        ASSERT_TRUE(document->openForm(form)) << told();
        ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
        session.data().clear(records);
        commands.entry().setOn(true);
        QApplication::processEvents();
    }
    int column(const char* header) const {
        const auto& columns = session.data().columns();
        for (std::size_t i = 0; i < columns.size(); ++i)
            if (columns[i].header == header) return static_cast<int>(i);
        return -1;
    }
    // The middle of a field; the form is as it was afterwards.
    QPoint middleOf(const char* field) {
        document->select([&](std::int32_t form) {
            std::int32_t kind = 0, index = 0;
            return blyFieldGetObjectInfo(form, field, &kind, &index);
        });
        const QPoint middle = document->record().frame().center();
        document->unselect();
        return middle;
    }
    void typeAt(QPoint place, const QString& text) {
        click(place);
        QApplication::processEvents();
        auto* const box = pane->findChild<QPlainTextEdit*>("TextInputBox");
        // Checked before the box is used, as there may be none when the click opened nothing.
        ASSERT_TRUE(pane->isTyping()) << told();
        box->setPlainText(text);
        ASSERT_TRUE(pane->commitInlineEdit());
    }

    ReportSession session;
    OutputCommands commands;
};

TEST_F(Typing, GoesIntoTheRecordOfTheLabelThatWasClicked) {
    open("samples/forms/labels.oxf", 20);
    session.showPage(2);
    QApplication::processEvents();
    const QPoint person = middleOf("person");
    const LabelSheet labels = document->pageSettings().labels;
    // Page 2 starts at record 12, counted from 0, so label 3 is record 15. The first character
    // lies outside the 16-bit range and takes two units in a QString, which must stay together.
    typeAt(person + labelPlace(labels, 3), "𠮷野");
    EXPECT_EQ(session.data().text(12 + 3, column("person")), "𠮷野");
    EXPECT_FALSE(document->isModified());

    // No record, no field, and no typing while it is off.
    click(person + labelPlace(labels, 9));
    // Label 9 of page 2 would be record 21, and the last of the 20 is 19.
    QApplication::processEvents();
    EXPECT_FALSE(pane->isTyping());
    commands.entry().setOn(false);
    click(person);
    QApplication::processEvents();
    EXPECT_FALSE(pane->isTyping());
}

TEST_F(Typing, IsSeenOnThePageWithItsForm) {
    // Looks at 9 by 9 pixels around the place and takes a gray below 100 for ink. Pending events
    // go first so that the page is painted.
    const auto isInkAt = [&](QPoint place) {
        QApplication::processEvents();
        const QImage part = canvas().grab({at(place) - QPoint(4, 4), QSize(9, 9)}).toImage();
        for (int x = 0; x < part.width(); ++x)
            for (int y = 0; y < part.height(); ++y)
                if (qGray(part.pixel(x, y)) < 100) return true;
        return false;
    };
    open("samples/forms/labels.oxf", 20);
    const QPoint person = middleOf("person");
    const LabelSheet labels = document->pageSettings().labels;
    // Twelve solid squares leave ink at the middle of the field. Only record 15 has them, so of
    // the four places looked at just label 3 on page 2 may be dark.
    session.data().setText(12 + 3, column("person"), QString(12, u'■'));
    for (const int page : {1, 2}) {
        session.showPage(page);
        for (const int label : {0, 3})
            EXPECT_EQ(isInkAt(person + labelPlace(labels, label)), page == 2 && label == 3) << page;
    }
    open("samples/forms/invoice.oxf", 1);
    constexpr QPoint kLineUnderTheTitle(5386, 737);
    // This line belongs to the form and not to the data: both have to be painted.
    EXPECT_TRUE(isInkAt(kLineUnderTheTitle));
}

// As after an empty list or a reading that failed.
TEST_F(Typing, BeginsWhereThereAreNoRecords) {
    for (const char* const form : {"samples/forms/labels.oxf", "samples/forms/invoice.oxf"}) {
        open(form, 0);
        // The first text typed makes a whole page of records, which for the labels is 12.
        typeAt(middleOf("person"), "𠮷野");
        EXPECT_EQ(session.data().text(0, column("person")), "𠮷野");
        EXPECT_EQ(session.data().recordCount(), session.recordsPerPage());
    }
}

// Other windows can be used while the box on the page is open.
TEST_F(Typing, StaysWithItsRecord) {
    open("samples/forms/invoice.oxf", 3);
    session.showPage(3);
    // Leaves the box open, unlike typeAt, so that what follows meets text that isn't committed
    // yet.
    const auto type = [&](const char* text) {
        click(middleOf("number"));
        QApplication::processEvents();
        ASSERT_TRUE(pane->isTyping()) << told();
        pane->findChild<QPlainTextEdit*>("TextInputBox")->setPlainText(text);
    };
    type("INV-3");
    DataWindow window(session, nullptr);
    // With record 0 deleted, the third record moves up from 2 to 1, and the text in the open box
    // has to end up there.
    window.findChild<QTableView*>("GridExcel")->setCurrentIndex(session.data().index(0, 0));
    window.findChild<QAction*>("mnuOptionDelete")->trigger();
    EXPECT_EQ(session.data().text(1, column("number")), "INV-3") << told();

    type("INV-1");
    // The test doesn't commit the box itself, so the file can start with the text only if saving
    // takes it over first.
    EXPECT_TRUE(session.saveTextFile(at("data.txt"))) << told();
    QFile saved(at("data.txt"));
    ASSERT_TRUE(saved.open(QIODevice::ReadOnly));
    EXPECT_TRUE(saved.readAll().startsWith("INV-1"));
}

TEST_F(Typing, GoesWithTheMarkedRecordsOneAfterTheOther) {
    // Marked downwards and upwards: the current row ends at 4 or at 2, while the marks are 2 to 4
    // both times.
    for (const auto& [from, to] : {std::pair{2, 4}, {4, 2}}) {
        open("samples/forms/invoice.oxf", 6);
        ReportData& data = session.data();
        for (int record = 0; record < 6; ++record) data.setText(record, 0, QString::number(record));
        DataWindow window(session, nullptr);
        auto* const table = window.findChild<QTableView*>("GridExcel");
        table->setCurrentIndex(data.index(from, 0));
        table->selectionModel()->select({data.index(2, 0), data.index(4, 1)},
                                        QItemSelectionModel::ClearAndSelect);
        table->selectionModel()->setCurrentIndex(data.index(to, 1), QItemSelectionModel::NoUpdate);
        // A step deletes one record; 2, 3 and 4 go, and 0, 1 and 5 are left, read together as 015.
        for (int i = 0; i < 3; ++i) window.findChild<QAction*>("mnuOptionDelete")->trigger();
        ASSERT_EQ(data.recordCount(), 3) << told();
        EXPECT_EQ(data.text(0, 0) + data.text(1, 0) + data.text(2, 0), "015") << from;
    }
}

TEST_F(Typing, LeavesNoMarksForPrintingOnceTheDataWindowIsClosed) {
    open("samples/forms/invoice.oxf", 6);
    const auto printsMarked = [&] {
        commands.showPrintDialog();
        auto* const dialog = pane->findChild<FormPrintDialog*>();
        const bool marked = dialog->findChild<QAbstractButton*>("OptionPage(2)")->isChecked();
        // Deleted so that the next call makes a new dialog; one that is still open would keep the
        // marks it began with.
        delete dialog;
        return marked;
    };
    commands.showDataWindow();
    auto* const window = pane->findChild<QMainWindow*>();
    window->findChild<QTableView*>("GridExcel")->selectRow(4);
    EXPECT_TRUE(printsMarked());
    window->close();
    EXPECT_FALSE(printsMarked());
}

TEST_F(Typing, OfCellsHappensInATable) {
    open("samples/forms/invoice.oxf", 2);
    session.data().setText(0, column("items(B2)"), "1,5");
    QTimer untilItIsOpen;
    bool isTyped = false;
    // The table is a modal dialog with an event loop of its own, in which the timer goes on. It
    // looks every 10 ms until the dialog is there, then fills it in from inside.
    QObject::connect(&untilItIsOpen, &QTimer::timeout, [&] {
        QWidget* const dialog = QApplication::activeModalWidget();
        if (!dialog) return;
        untilItIsOpen.stop();
        auto* const cells = dialog->findChild<QTableWidget*>("GridData");
        EXPECT_EQ(cells->item(1, 1)->text(), "1,5");
        // Row 15 and column 6, counted from 0, are the cell G16, as B2 above is row 1 and column
        // 1.
        cells->item(15, 6)->setText("最後");
        dialog->findChild<QPushButton*>("CommandOk")->click();
        isTyped = true;
    });
    untilItIsOpen.start(10);
    click(middleOf("items"));
    ASSERT_TRUE(QTest::qWaitFor([&] { return isTyped; }, 30000));
    EXPECT_EQ(session.data().text(0, column("items(G16)")), "最後");
    EXPECT_EQ(session.data().text(0, column("items(B2)")), "1,5");
}

TEST_F(Typing, OfPointsLeavesEachInItsPlace) {
    auto graph = drawnObject(*document, ObjectKind::kGraph, {{500, 500}, {5000, 4000}});
    ASSERT_TRUE(graph);
    graph->graph.kind = kScatterGraph;
    graph->field.fieldName = "P";
    ASSERT_TRUE(makeObject(*document, *graph) && document->saveAs(at("points.oxf"))) << told();
    open(at("points.oxf").toUtf8().constData(), 1);
    session.data().setText(0, column("P(A1)"), "2,4.5,,6");
    QTimer untilItIsOpen;
    bool isTyped = false;
    QObject::connect(&untilItIsOpen, &QTimer::timeout, [&] {
        QWidget* const dialog = QApplication::activeModalWidget();
        if (!dialog) return;
        untilItIsOpen.stop();
        auto* const points = dialog->findChild<QTableWidget*>("GridData");
        // Two numbers make a row: 2 and 4.5, then nothing and 6.
        EXPECT_EQ(points->item(0, 1)->text(), "4.5");
        EXPECT_EQ(points->item(1, 1)->text(), "6");
        points->setItem(2, 1, new QTableWidgetItem("1,200"));
        dialog->findChild<QPushButton*>("CommandOk")->click();
        isTyped = true;
    });
    untilItIsOpen.start(10);
    click(middleOf("P"));
    ASSERT_TRUE(QTest::qWaitFor([&] { return isTyped; }, 30000));
    // In the third row only the second number is given, so the first one stays as a blank. The
    // separator in 1,200 goes, since a comma parts the numbers here.
    EXPECT_EQ(session.data().text(0, column("P(A1)")), "2,4.5,,6,,1200");
}

TEST_F(Typing, IsNotNeededForSelectButtons) {
    ObjectRecord button = document->record();
    button.sx = button.sy = 600;
    button.width = button.height = 600;
    beginNewObject(button, ObjectKind::kSelectButton, "YES");
    ASSERT_EQ(document->edit([&](std::int32_t form, bool) { return putObject(form, button); }), 0);
    ASSERT_TRUE(document->saveAs(at("button.oxf"))) << told();
    open(at("button.oxf").toUtf8().constData(), 1);
    // A click turns the value over at once and opens no box: from empty to 1, to 0, and to 1
    // again.
    for (const char* value : {"1", "0", "1"}) {
        click(middleOf("YES"));
        QApplication::processEvents();
        EXPECT_FALSE(pane->isTyping());
        EXPECT_EQ(session.data().text(0, column("YES")), value);
    }
}

TEST_F(Typing, TellsWhyABarcodeIsRefused) {
    open("samples/forms/invoice.oxf", 1);
    QString notice;
    QObject::connect(&commands.entry(), &DataEntry::noticeWanted, pane.get(),
                     [&](const QString& text) { notice = text; });
    // The two values are refused for different causes, so the second round can't pass with the
    // notice of the first. A valid value then has to empty it.
    for (const auto& [value, cause] :
         {std::pair{QStringLiteral("請求"), "使用できない文字"}, {QString(60, u'1'), "文字数"}}) {
        typeAt(middleOf("barcode"), value);
        EXPECT_TRUE(notice.contains(cause)) << notice.toStdString();
    }
    typeAt(middleOf("barcode"), "INV-1");
    EXPECT_EQ(notice, "");
}

TEST_F(Typing, IsNothingForCalculatedFields) {
    open("samples/forms/invoice.oxf", 2);
    QString notice;
    QObject::connect(&commands.entry(), &DataEntry::noticeWanted, pane.get(),
                     [&](const QString& text) { notice = text; });
    // Instead of a box the click brings a notice that starts with the word for a formula.
    click(middleOf("total"));
    QApplication::processEvents();
    EXPECT_FALSE(pane->isTyping());
    EXPECT_TRUE(notice.startsWith("計算式 ")) << notice.toStdString();
}

}  // namespace
}  // namespace designer
