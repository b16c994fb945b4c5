// Questions as the user sees and answers them.
#include "designer/window/message_questions.h"

#include <QMessageBox>
#include <QPointer>

#include "designer/canvas/new_object.h"
#include "designer/properties/object_dialogs.h"
#include "designer/window/test_window.h"

namespace designer {
namespace {

// Gives the document a real MessageQuestions, so that a test has to press the buttons of the
// dialogs that its menu entries bring up.
class Asking : public TestWindow {
  protected:
    using Answer = std::function<void(QWidget& dialog)>;

    Asking() {
        // The window goes before emplace() destroys the document under it; show() follows once the
        // new document has started.
        window.reset();
        document.emplace(*settings, asking);
        EXPECT_TRUE(document->start());
        show();
    }
    // What comes up then is answered in this order.
    void choose(const char* entry, std::vector<Answer> answers) {
        std::size_t given = 0;
        QPointer<QWidget> last;
        QTimer dialogs;
        // The menu entry does not return while a dialog is open, so the answers come from a timer
        // that the dialog's own event loop serves.
        QObject::connect(&dialogs, &QTimer::timeout, [&] {
            QWidget* const dialog = QApplication::activeModalWidget();
            // A dialog stays active over many ticks, and last keeps it from being answered twice.
            // Being a QPointer, it turns null when the dialog is destroyed, so a later one at the
            // same address still counts as new.
            if (!dialog || dialog == last) return;
            last = dialog;
            if (given < answers.size()) return answers[given++](*dialog);
            // A dialog beyond the expected ones fails the test by its title and is closed, or the
            // entry would never return.
            ADD_FAILURE() << dialog->windowTitle().toStdString();
            dialog->close();
        });
        dialogs.start(0);
        TestWindow::choose(entry);
        // The opposite case: answers left over mean that a question did not come.
        EXPECT_EQ(given, answers.size()) << entry;
    }
    // Captures by value, since the answer runs after this call has returned. The reference cast
    // throws if another kind of dialog is up.
    static Answer press(QMessageBox::StandardButton answer, const QString& question) {
        return [=](QWidget& dialog) {
            auto& box = dynamic_cast<QMessageBox&>(dialog);
            EXPECT_TRUE(box.text().startsWith(question)) << box.text().toStdString();
            QTest::mouseClick(box.button(answer), Qt::LeftButton);
        };
    }
    Answer file(const char* name) const {
        return [path = at(name)](QWidget& dialog) { chooseFile(dialog, path); };
    }
    // A file that cannot be opened looks like an empty one, so a test first has to see that the
    // content is not empty.
    QByteArray contentOf(const char* name) const {
        QFile file(at(name));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }

    MessageQuestions asking;
};

TEST_F(Asking, UnsavedWorkGoesOnlyWithTheUsersWord) {
    const QString question = "変更分を保存しますか。";
    addBox(1000);
    choose("ID_File4", {file("新しい")});
    const QByteArray saved = contentOf("新しい.oxf");
    EXPECT_FALSE(saved.isEmpty());
    // For each entry, Cancel has to keep the form and its changes, and No has to drop them without
    // touching the saved file.
    for (const char* const entry : {"ID_New", "ID_NewVar", "ID_Open", "ID_LastFile1"}) {
        // ID_Open shows its file dialog before the question about unsaved work, so the file is
        // answered first.
        const std::vector<Answer> opening = entry == QString("ID_Open")
                                                ? std::vector<Answer>{file("invoice.oxf")}
                                                : std::vector<Answer>();
        const auto answer = [&](QMessageBox::StandardButton button) {
            std::vector<Answer> answers = opening;
            answers.push_back(press(button, question));
            choose(entry, answers);
        };
        addBox(2000);
        answer(QMessageBox::Cancel);
        EXPECT_EQ(objects(), "1000 [2000]") << entry;
        EXPECT_TRUE(document->isModified());
        answer(QMessageBox::No);
        EXPECT_FALSE(document->isModified());
        EXPECT_EQ(contentOf("新しい.oxf"), saved);
        // The entry has replaced the form, so the saved one is loaded again and the next round
        // starts from the single object 1000.
        ASSERT_TRUE(document->openForm(at("新しい.oxf")));
        EXPECT_EQ(objects(), "1000") << entry;
    }
    addBox(2000);
    // One answer is enough, for the form already has a path and Yes brings up no file dialog.
    // Opening the file again proves that 2000 was written.
    choose("ID_New", {press(QMessageBox::Yes, question)});
    EXPECT_EQ(objects(), "");
    choose("ID_Open", {file("新しい.oxf")});
    EXPECT_EQ(objects(), "1000 2000");
    // Leaving the program follows the same rule: Cancel keeps the window, No lets it close.
    addBox(3000);
    choose("ID_File7", {press(QMessageBox::Cancel, question)});
    EXPECT_TRUE(window->isVisible());
    choose("ID_File7", {press(QMessageBox::No, question)});
    EXPECT_FALSE(window->isVisible());
}

TEST_F(Asking, AFormWithAPasswordOpensForThoseWhoKnowIt) {
    addBox(1000);
    ASSERT_TRUE(document->setPasswordNumber(passwordNumber("Abc1")));
    ASSERT_TRUE(document->saveAs(at("locked.oxf")));
    struct Case {
        const char* typed;  // after a wrong one
        const char* button;
        bool opens, isEditable;
    };
    // The right password opens the form for editing; the right one typed but cancelled leaves the
    // new form in place; no password at all still opens it, but only for reading.
    for (const auto& [typed, button, opens, isEditable] : {Case{"Abc1", "CommandOk", true, true},
                                                           {"Abc1", "CommandCancel", false, true},
                                                           {"", "btnReadOnly", true, false}}) {
        SCOPED_TRACE(button);
        // A fresh form each time, so that the cancelled case can expect no objects and an empty
        // path.
        ASSERT_TRUE(document->newForm(FormKind::kFixed));
        // Starts as the opposite of what is expected, so the check fails if the call never sets
        // it.
        bool opened = !opens;
        open([&] { opened = document->openForm(at("locked.oxf")); },
             [&](QWidget& dialog) {
                 auto& password = find<QLineEdit>(dialog, "txtPassword");
                 EXPECT_EQ(password.echoMode(), QLineEdit::Password);
                 QTest::keyClicks(&password, "abd1");
                 // The message about the wrong password opens over the password dialog, which has
                 // to survive it; hence one open() inside the other.
                 open([&] { click(dialog, "CommandOk"); },
                      [](QWidget& box) {
                          EXPECT_EQ(dynamic_cast<QMessageBox&>(box).text(),
                                    "パスワードが違います。");
                      });
                 EXPECT_TRUE(dialog.isVisible());
                 QTest::keyClicks(&password, typed);  // in the place of the wrong one
                 click(dialog, button);
                 EXPECT_FALSE(dialog.isVisible());
             });
        EXPECT_EQ(opened, opens);
        EXPECT_EQ(objects(), opens ? "1000" : "");
        EXPECT_EQ(document->path(), opens ? at("locked.oxf") : "");
        EXPECT_EQ(document->canEdit(), isEditable);
    }
}

// Enter gives the first answer, but for a loss; Escape gives none away.
TEST_F(TestWindow, KeysAnswerWithoutALoss) {
    MessageQuestions messages;
    // The default titles belong to the base class, so the calls go through it.
    Questions& asking = messages;
    const auto answer = [&](const std::function<int()>& ask, Qt::Key key) {
        int result = -1;
        open([&] { result = ask(); },
             [&](QWidget& box) {
                 // The key goes to the widget with the focus, and there is none until the box has
                 // become active.
                 ASSERT_TRUE(QTest::qWaitFor([&] { return box.focusWidget() != nullptr; }));
                 QTest::keyClick(box.focusWidget(), key);
             });
        return result;
    };
    // The answers are brought to int so that one helper serves both bool and Answer.
    const auto confirm = [&] { return int{asking.confirm("?")}; };
    const auto confirmLoss = [&] { return int{asking.confirmLoss("?")}; };
    const auto ask = [&] { return static_cast<int>(asking.ask("?")); };
    EXPECT_TRUE(answer(confirm, Qt::Key_Return));
    EXPECT_FALSE(answer(confirm, Qt::Key_Escape));
    EXPECT_FALSE(answer(confirmLoss, Qt::Key_Return));
    EXPECT_FALSE(answer(confirmLoss, Qt::Key_Escape));
    EXPECT_EQ(answer(ask, Qt::Key_Return), static_cast<int>(Questions::Answer::kYes));
    EXPECT_EQ(answer(ask, Qt::Key_Escape), static_cast<int>(Questions::Answer::kCancel));
}

// Folders, files that are there and files to be made.
TEST_F(TestWindow, FilesAreChosenBesideTheirBoxes) {
    ASSERT_TRUE(document->openForm(at("invoice.oxf"))) << told();
    const auto choosePath = [&](QWidget& dialog, const char* name, const char* typed) {
        const auto& box = find<QLineEdit>(dialog, name);
        const auto rowOf = [&](const QWidget& widget) {
            return widget.mapTo(&dialog, widget.rect().center()).y();
        };
        // The button is known only by its text and place: its centre must lie less than 5 pixels
        // above or below that of the box. Centres at 100 and 104 belong together, 100 and 105 do
        // not.
        QAbstractButton* more = nullptr;
        for (auto* const button : dialog.findChildren<QAbstractButton*>())
            if (button->text() == "…" && std::abs(rowOf(*button) - rowOf(box)) < 5) more = button;
        ASSERT_TRUE(more) << name;
        const QString before = box.text();
        // First a round in which no file is chosen, which must leave the text as it was.
        open([&] { QTest::mouseClick(more, Qt::LeftButton); }, [](QWidget&) {});
        EXPECT_EQ(box.text(), before);
        open([&] { QTest::mouseClick(more, Qt::LeftButton); },
             [&](QWidget& files) { chooseFile(files, at(typed)); });
        // Compares only the beginning, for an ending may be added: the name typed for the PDF
        // below has none, yet the file is found with .pdf.
        EXPECT_TRUE(box.text().startsWith(at(typed))) << name << " " << box.text().toStdString();
    };
    struct Case {
        const char* entry;
        const char* box;
        const char* typed;
        std::vector<const char*> first = {};  // buttons that lead there
    };
    const auto test = [&](const Case& c) {
        open([&] { choose(c.entry); },
             [&](QWidget& dialog) {
                 for (const char* const button : c.first) click(dialog, button);
                 choosePath(dialog, c.box, c.typed);
             });
    };
    test({"ID_File6", "TextImageDir", "work"});
    test({"ID_File6", "TextReportDefine", "invoice.oxf"});
    test({"ID_FileWiz", "txtFormFile", "invoice.oxf", {"optFile(1)"}});
    test({"ID_GaijiFile", "txtGaijiFileName", "characters"});
    auto image = drawnObject(*document, ObjectKind::kImage, {{500, 500}, {5000, 4000}});
    ASSERT_TRUE(image && makeObject(*document, *image)) << told();
    open([&] { showImageDialog(*document, window.get()); },
         [&](QWidget& dialog) {
             // Chosen before the path, since the file box belongs to this kind of image.
             click(dialog, "OptionShubetu(1)");  // the same on every page
             choosePath(dialog, "TextImageFileName", "invoice.oxf");
         });

    ASSERT_TRUE(document->save()) << told();
    choose("ID_ChohyoPDF");
    auto& files = find<QWidget>(*window, "rdfForm");
    choosePath(files, "txtRdfFileName", "請求書");
    QTest::mouseClick(&find<QWidget>(files, "CommandOk"), Qt::LeftButton);
    EXPECT_TRUE(QFile::exists(at("請求書.pdf"))) << told();
    choose("ID_DispFormPrint");
    // The toolbar becomes usable only after the event loop has run for a while, so the check is
    // repeated until then.
    QTRY_VERIFY(widget(kReportToolbar).isEnabled());
    test({"ID_ChohyoWiz", "txtFormFile", "invoice.oxf", {"optFile(0)", "btnNext"}});
}

}  // namespace
}  // namespace designer
