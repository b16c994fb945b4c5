// Texts that are left while an input method still converts them.
#include <qpa/qplatforminputcontext.h>

#include <QtGui/private/qinputmethod_p.h>
#include <QInputMethodEvent>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QTableView>
#include <QTest>
#include <QWheelEvent>

#include "designer/canvas/form_canvas.h"
#include "designer/document/property_apply.h"
#include "designer/output/data_window.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/test_dialogs.h"
#include "designer/reports/report_session.h"
#include "designer/window/main_window.h"

namespace designer {
namespace {

// Hands over what it holds when it is reset and at no other time, as that of fcitx does.
class SlowInput : public QPlatformInputContext {
  public:
    SlowInput() { QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = this; }
    ~SlowInput() override {
        QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = nullptr;
    }
    void reset() override {
        if (!held_.isEmpty()) send({}, std::exchange(held_, {}));
    }
    void convert(const QString& text) { send(held_ = text, {}); }

  private:
    static void send(const QString& shown, const QString& done) {
        ASSERT_TRUE(QGuiApplication::focusObject());
        QInputMethodEvent event(shown, {});
        event.setCommitString(done);
        QApplication::sendEvent(QGuiApplication::focusObject(), &event);
    }

    QString held_;
};

class Conversion : public DialogTest {
  protected:
    Conversion() {
        settings->set(keys::kDispFormWizard, false);
        window = std::make_unique<MainWindow>(*document);
        window->restorePlaces();
        window->show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(window.get()));
    }
    ~Conversion() override { window.reset(); }

    // As the window system sends it.
    static void click(QWidget& widget, QPoint place) {
        QWidget* const window = widget.window();
        QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, widget.mapTo(window, place));
    }
    void use(const char* tool) { window->workspace().tools.action(tool).trigger(); }

    std::unique_ptr<MainWindow> window;
    SlowInput input;
};

TEST_F(Conversion, OnThePageIsPartOfTheTextWhateverComesNext) {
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
        EXPECT_EQ(selectAll(), 1) << way.next;
        EXPECT_EQ(document->record().words, "注文書") << way.next;
    }
}

TEST_F(Conversion, InAPanelCountsBeforeTheNextTool) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    document->select([](std::int32_t form) {
        std::int32_t kind = 0, index = 0;
        return blyFieldGetObjectInfo(form, "number", &kind, &index);
    });
    auto& rows = find<QTableView>(*window, "pictPropFrame");
    const auto editsName = [&](int row) {
        rows.setFocus();
        rows.setCurrentIndex(rows.model()->index(row, 1));
        QTest::keyClick(&rows, Qt::Key_Return);
        const auto* const box = qobject_cast<QLineEdit*>(window->focusWidget());
        return box && box->text() == "number";
    };
    for (int row = 0; !editsName(row); ++row) ASSERT_LT(row, rows.model()->rowCount());
    static_cast<QLineEdit*>(window->focusWidget())->selectAll();
    input.convert("番号");
    use("ID_Edit7");
    document->select([](std::int32_t form) {
        std::int32_t kind = 0, index = 0;
        return blyFieldGetObjectInfo(form, "番号", &kind, &index);
    });
    EXPECT_EQ(document->record().field.fieldName, "番号") << told();
}

TEST_F(Conversion, InACellIsItsValueWhereverTypingWasBegun) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf")) << told();
    ASSERT_TRUE(document->setMode(Mode::kReportPrinting)) << told();
    ReportSession session(*document);
    session.data().clear(5);
    DataWindow data(session, window.get());
    auto& table = find<QTableView>(data, "GridExcel");
    const auto place = [&](int row) {
        return table.visualRect(table.model()->index(row, 0)).center();
    };
    const std::function<void()> ways[] = {
        [&] { click(*table.viewport(), place(4)); },
        [&] { data.close(); },
        [&] { find<QAction>(data, "mnuFilePreview").trigger(); },
    };
    for (int row = 0; const auto& leave : ways) {
        session.data().setText(row, 0, "旧");
        data.show();
        ASSERT_TRUE(QTest::qWaitForWindowActive(&data));
        click(*table.viewport(), place(row));
        input.convert("新");
        leave();
        EXPECT_EQ(session.data().text(row, 0), "新") << row;
        ++row;
    }
}

TEST_F(Conversion, BelongsToWhatWasShownBeforeTheWheelTurned) {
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
             QWheelEvent wheel(place, dialog.mapToGlobal(place), {}, {0, -120}, Qt::NoButton, {},
                               Qt::NoScrollPhase, false);
             QApplication::sendEvent(dialog.windowHandle(), &wheel);
             EXPECT_EQ(column.value(), 2);
             EXPECT_EQ(name.text(), "");
             column.setValue(1);
             EXPECT_EQ(name.text(), "品名");
         });
}

}  // namespace
}  // namespace designer
