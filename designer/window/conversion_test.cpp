// Texts that are left while an input method still converts them.
#include <qpa/qplatforminputcontext.h>

#include <QtGui/private/qinputmethod_p.h>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QTableView>
#include <QTest>
#include <QTimer>
#include <QWheelEvent>

#include "designer/canvas/form_canvas.h"
#include "designer/document/property_apply.h"
#include "designer/document/text_bytes.h"
#include "designer/output/data_window.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/test_dialogs.h"
#include "designer/reports/report_session.h"
#include "designer/window/main_window.h"

namespace designer {
namespace {

// How an input method behaves when Qt asks it to end a conversion. In Input::reset(), `repeats`
// counts only where `commits` is set, and `keeps` only where it is not.
struct Method {
    const char* name;
    bool commits;  // when Qt asks for it; else text is handed over by a reset
    bool repeats;  // hands the text over once more, a little later
    bool keeps;    // the text until the next is typed, whatever Qt asks
};
void PrintTo(const Method& method, std::ostream* out) {
    *out << method.name;
}
constexpr Method kMethods[] = {{"fcitx", false, false, false},
                               {"ibusAnthy", true, false, false},
                               {"ibusMozc", true, true, false},
                               {"wayland", false, false, true}};

// Plays the input method for Qt. The tests call convert(), confirm() and the like in place of
// typing; Qt calls commit() and reset() when a text is left. held_ is the text that the method
// takes to be still in conversion, kept_ what a reset held back until the next convert().
// Everything reaches the program as input method events, sent to whatever has the focus at that
// moment.
class Input : public QPlatformInputContext {
  public:
    explicit Input(Method method) : method_(method) { use(this); }
    ~Input() override { use(nullptr); }

    // For a method that keeps, the text of the last reset comes out only here, as the committed
    // part beside the new conversion.
    void convert(const QString& text) { send(held_ = text, std::exchange(kept_, {})); }
    void give(const QString& text) { send({}, text); }  // unconverted
    void confirm() {
        const QString done = held_;
        // Taking the text may make Qt call reset() at once; with held_ empty that sends nothing a
        // second time.
        if (!method_.commits) held_.clear();
        send({}, done);
        held_.clear();  // ibus would still hand it over while the text takes it
        send({}, {});
    }
    void deleteAll() {
        // A method that repeats goes on holding the deleted text and would hand it over at the
        // next commit().
        if (!method_.repeats) held_.clear();
        send({}, {});
    }
    // Typing on confirms, too.
    void convertNext(const QString& text) {
        const QString done = std::exchange(held_, text);
        send({}, done);
        // held_ is empty if a commit or reset was asked for while the first part was taken; then
        // nothing is left to show.
        if (!held_.isEmpty()) send(held_, {});
    }
    void commit() override {
        // Without `commits` nothing happens here; the text comes with reset() or, from a method
        // that keeps, later still.
        if (!method_.commits || held_.isEmpty()) return;
        send({}, held_);
        reset();
    }
    void reset() override {
        const QString held = std::exchange(held_, {});
        if (!method_.commits) {
            if (held.isEmpty()) return;
            // When it is kept nothing is sent, so what the program was showing is all it has to go
            // by.
            if (method_.keeps)
                kept_ = held;
            else
                send({}, held);
            return;
        }
        const bool handsOver = method_.repeats && !held.isEmpty();
        // Runs when events are next processed, perhaps with the focus elsewhere by then. With
        // ibusMozc, a held 番号 is shown again, cleared and committed a second time; with ibusAnthy
        // only the empty event follows.
        QTimer::singleShot(0, this, [=] {
            if (handsOver) send(held, {});  // for a key that was on its way
            send({}, {});
            if (handsOver) send({}, held);
        });
    }

  private:
    static void use(QPlatformInputContext* context) {
        // A private hook of Qt for tests: while it is set, QInputMethod calls this context in
        // place of the platform's.
        QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = context;
    }
    static void send(const QString& shown, const QString& done) {
        if (!QGuiApplication::focusObject()) return;
        QInputMethodEvent event(shown, {});
        event.setCommitString(done);
        QApplication::sendEvent(QGuiApplication::focusObject(), &event);
    }

    const Method method_;
    QString held_;
    QString kept_;
};

// Runs each test once with every method. Typically rename() stops in the middle of converting a
// field's name, the test leaves it in one way or another, and selectField() then proves which name
// the document has.
class Conversion : public DialogTest, public testing::WithParamInterface<Method> {
  protected:
    Conversion() {
        settings->set(keys::kDispFormWizard, false);
        window = std::make_unique<MainWindow>(*document);
        window->restorePlaces();
        window->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(window.get()));
    }
    // The window goes while `input` is still Qt's context, so a text that closes with it can still
    // ask for a commit.
    ~Conversion() override { window.reset(); }

    // As the window system sends it.
    static void click(QWidget& widget, QPoint place) {
        QWidget* const window = widget.window();
        QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, widget.mapTo(window, place));
    }
    static void clickRow(QTableView& table, int row) {
        click(*table.viewport(), table.visualRect(table.model()->index(row, 0)).center());
    }
    void use(const char* tool) { window->workspace().tools.action(tool).trigger(); }
    bool selectField(const char* name) {
        document->unselect();
        return document->select([=](std::int32_t form) {
            std::int32_t kind = 0, index = 0;
            return blyFieldGetObjectInfo(form, toBytes(name), &kind, &index);
        }) > 0;
    }
    // In the panel, where the new name is still being converted.
    void rename(const char* from, const char* to) {
        ASSERT_TRUE(selectField(from));
        auto& rows = find<QTableView>(*window, "pictPropFrame");
        const auto editsName = [&](int row) {
            rows.setFocus();
            rows.setCurrentIndex(rows.model()->index(row, 1));
            QTest::keyClick(&rows, Qt::Key_Return);
            const auto* const box = qobject_cast<QLineEdit*>(window->focusWidget());
            return box && box->text() == from;
        };
        // Opens one row after another until a box with the old name has the focus. When the rows
        // run out the check fails, which leaves only rename(); the calling test goes on.
        for (int row = 0; !editsName(row); ++row) ASSERT_LT(row, rows.model()->rowCount());
        input.convert(to);
    }

    std::unique_ptr<MainWindow> window;
    Input input{GetParam()};
};

INSTANTIATE_TEST_SUITE_P(With, Conversion, testing::ValuesIn(kMethods),
                         [](const auto& method) { return std::string(method.param.name); });

TEST_P(Conversion, OnThePageIsPartOfTheTextWhateverComesNext) {
    auto& canvas = *window->findChild<FormCanvas*>();
    const struct {
        const char* next;
        std::function<void()> go;
    } ways[] = {{"a tool", [&] { use("ID_Edit7"); }},
                {"saving", [&] { EXPECT_TRUE(document->saveAs(at("form.oxf"))) << told(); }},
                {"the page",
                 [&] {
                     click(canvas, {400, 400});
                 }},
                {"the panel",
                 [&] {
                     click(*window->findChild<QWidget*>("pictPropFrame"), {5, 5});
                 }},
                {"another mode", [&] { use("ID_DispFormPrint"); }}};
    for (const auto& way : ways) {
        questions.answers = {Questions::Answer::kNo};  // of the one before nothing is kept
        ASSERT_TRUE(document->newForm(FormKind::kFixed));
        window->workspace().pane.setTool(ObjectKind::kText);
        QTest::mousePress(&canvas, Qt::LeftButton, {}, {100, 100});
        QTest::mouseMove(&canvas, {200, 150});
        QTest::mouseRelease(&canvas, Qt::LeftButton, {}, {300, 200});
        input.convert("注文書");
        way.go();
        // Lets the second handing-over from reset() arrive; the words must still be there once,
        // not twice.
        QCoreApplication::processEvents();
        EXPECT_EQ(selectAll(), 1) << way.next;
        EXPECT_EQ(document->record().words, "注文書") << way.next;
    }
}

TEST_P(Conversion, InAPanelCountsBeforeTheNextTool) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    rename("number", "番号");
    use("ID_Edit7");
    EXPECT_TRUE(selectField("番号")) << told();
}

// Methods take the letter behind Alt for themselves as long as they convert.
TEST_P(Conversion, EndsWithTheKeysOfMenus) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    rename("number", "番号");
    auto& name = dynamic_cast<QLineEdit&>(*window->focusWidget());
    // A method that keeps sends nothing here, so 番号 can only come from what the box was showing.
    QTest::keyPress(&name, Qt::Key_Alt, Qt::AltModifier);
    EXPECT_EQ(name.text(), "番号");
}

TEST_P(Conversion, OnARowOfThePanelOpensItWithTheFirstLetter) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    rename("number", "番号");
    input.confirm();
    QTest::keyClick(window->focusWidget(), Qt::Key_Return);
    ASSERT_EQ(window->focusWidget()->objectName(), "pictPropFrame");
    // No text is open on the panel now, yet it must accept input methods, or no conversion could
    // begin on the row.
    EXPECT_TRUE(QInputMethod::queryFocusObject(Qt::ImEnabled, {}).toBool());
    input.give("　");  // a blank begins no text
    // The first letter opens the name, and 伝票 takes its place while converting. 日付 then confirms
    // 伝票, and the two make 伝票日付 with no で left in it.
    input.convert("で");
    input.convert("伝票");
    input.convertNext("日付");
    input.confirm();
    QTest::keyClick(window->focusWidget(), Qt::Key_Return);
    EXPECT_TRUE(selectField("伝票日付")) << told();
}

TEST_P(Conversion, DeletedBeforeItEndedIsNoPartOfTheText) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    rename("number", "番号");
    input.confirm();
    input.convert("誤");
    // With a method that repeats, held_ is still 誤, so a commit brought on by Return would hand it
    // over; the name must stay 番号 all the same.
    input.deleteAll();
    QTest::keyClick(window->focusWidget(), Qt::Key_Return);
    EXPECT_TRUE(selectField("番号")) << told();
}

// As from the list of what was copied that fcitx5 shows.
TEST_P(Conversion, ChosenOnceMoreIsPartOfTheText) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    rename("number", "番号");
    input.confirm();
    // The pause sets the new text apart from a late repetition of the confirmed one, which must
    // not count.
    QTest::qWait(1100);
    input.give("番号");
    QTest::keyClick(window->focusWidget(), Qt::Key_Return);
    EXPECT_TRUE(selectField("番号番号")) << told();
}

TEST_P(Conversion, DroppedForAnotherProgramIsPartOfTheText) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    rename("number", "番号");
    input.deleteAll();
    // The method clears the text just as in a deletion by the user, but here the focus is about to
    // change right after it, and the text has to be kept.
    QEvent leaving(QEvent::FocusAboutToChange);
    QApplication::sendEvent(window->windowHandle(), &leaving);
    use("ID_Edit7");
    EXPECT_TRUE(selectField("番号")) << told();
}

TEST_P(Conversion, OfANameIsAllThatOneStepBackTakes) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    rename("number", "番号");
    use("ID_Edit7");
    rename("番号", "伝票番号");
    // The second name is still being converted here. It has to be stored before the step back,
    // which then leads to 番号 and not to the first name.
    use("ID_Undo");
    EXPECT_TRUE(selectField("番号")) << told();
    use("ID_Redo");
    EXPECT_TRUE(selectField("伝票番号")) << told();
}

TEST_P(Conversion, InACellIsItsValueWhereverTypingWasBegun) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
    ReportSession session(*document);
    session.data().clear(5);
    DataWindow data(session, window.get());
    auto& table = find<QTableView>(data, "GridExcel");
    const std::function<void()> ways[] = {
        [&] { clickRow(table, 4); },
        [&] { data.close(); },
        [&] { find<QAction>(data, "mnuFilePreview").trigger(); },
    };
    for (int row = 0; const auto& leave : ways) {
        session.data().setText(row, 0, "旧");
        data.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&data));
        clickRow(table, row);
        input.convert("新");
        // The method places its own window by this rectangle, so it must lie at the cell, counted
        // from the window's corner.
        const QRect cell = table.visualRect(table.currentIndex());
        const QPoint corner = table.viewport()->mapTo(&data, cell.topLeft());
        EXPECT_EQ(QGuiApplication::inputMethod()->cursorRectangle().topLeft(), corner);
        leave();
        QCoreApplication::processEvents();
        EXPECT_EQ(session.data().text(row, 0), "新") << row;
        ++row;
    }
}

TEST_P(Conversion, ConfirmedInACellStaysThereThoughAnotherBeginsAlike) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
    ReportSession session(*document);
    session.data().clear(6);
    session.data().setText(0, 0, "東京");
    session.data().setText(1, 0, "港");
    DataWindow data(session, window.get());
    data.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&data));
    auto& table = find<QTableView>(data, "GridExcel");
    clickRow(table, 3);
    // 港 is also the text of row 1; deleted again, it must leave no trace, and typing must go on in
    // row 3.
    input.convert("港");
    input.deleteAll();
    for (const char* const typed : {"東京", "大阪", "東京"}) {
        input.convert(typed);
        input.convertNext("都");
        input.confirm();
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);
        QCoreApplication::processEvents();
        QTest::keyClick(&table, Qt::Key_Down);
    }
    // Rows 0 and 1 are as they were set and row 2 was never typed in. Rows 3 to 5 hold both
    // confirmed parts, as 東京 and 都 make 東京都.
    for (int row = 0; const char* const text : {"東京", "港", "", "東京都", "大阪都", "東京都"})
        EXPECT_EQ(session.data().text(row++, 0), text) << row;
}

TEST_P(Conversion, BelongsToWhatWasShownBeforeTheWheelTurned) {
    ObjectRecord& record = document->record();
    record.width = record.height = 3000;
    beginNewObject(record, ObjectKind::kGrid, "G");
    document->edit([&](std::int32_t form, bool) { return putObject(form, record); });
    ASSERT_EQ(selectAll(), 1);
    open([&] { showGridDialog(*document, window.get()); },
         [&](QWidget& dialog) {
             dialog.activateWindow();
             QTRY_COMPARE(QGuiApplication::focusWindow(), dialog.windowHandle());
             find<QTabWidget>(dialog, "SSActiveTabs1").setCurrentIndex(1);
             auto& column = find<QScrollBar>(dialog, "HScrollColNo");
             auto& name = find<QLineEdit>(dialog, "txtColName");
             name.setFocus();
             input.convert("品名");
             const QPoint place = column.mapTo(&dialog, column.rect().center());
             // One notch down, 120 units, given to the window: the bar goes from column 1 to 2
             // while the name is still being converted.
             QWheelEvent wheel(place, dialog.mapToGlobal(place), {}, {0, -120}, Qt::NoButton, {},
                               Qt::NoScrollPhase, false);
             QApplication::sendEvent(dialog.windowHandle(), &wheel);
             // A repetition that arrives now finds column 2 shown, whose name must stay empty; 品名
             // belongs to column 1.
             QCoreApplication::processEvents();
             EXPECT_EQ(column.value(), 2);
             EXPECT_EQ(name.text(), "");
             column.setValue(1);
             EXPECT_EQ(name.text(), "品名");
         });
}

}  // namespace
}  // namespace designer
