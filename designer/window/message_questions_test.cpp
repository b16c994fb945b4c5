// Questions as the user sees and answers them.
#include "designer/window/message_questions.h"

#include <QMessageBox>
#include <QPointer>
#include <QToolButton>

#include "designer/window/test_window.h"

namespace designer {
namespace {

class Asking : public TestWindow {
  protected:
    using Answer = std::function<void(QWidget& dialog)>;

    Asking() {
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
        QObject::connect(&dialogs, &QTimer::timeout, [&] {
            QWidget* const dialog = QApplication::activeModalWidget();
            if (!dialog || dialog == last) return;
            last = dialog;
            if (given < answers.size()) return answers[given++](*dialog);
            ADD_FAILURE() << dialog->windowTitle().toStdString();
            dialog->close();
        });
        dialogs.start(0);
        TestWindow::choose(entry);
        EXPECT_EQ(given, answers.size()) << entry;
    }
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
    for (const char* const entry : {"ID_New", "ID_NewVar", "ID_Open", "ID_LastFile1"}) {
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
        ASSERT_TRUE(document->openForm(at("新しい.oxf")));
        EXPECT_EQ(objects(), "1000") << entry;
    }
    addBox(2000);
    choose("ID_New", {press(QMessageBox::Yes, question)});
    EXPECT_EQ(objects(), "");
    choose("ID_Open", {file("新しい.oxf")});
    EXPECT_EQ(objects(), "1000 2000");
}

// A folder, a file that is there, and one to be made.
TEST_F(TestWindow, ThePathOfAFileIsChosenBesideItsBox) {
    ASSERT_TRUE(document->openForm(at("invoice.oxf"))) << told();
    const auto choosePath = [&](QWidget& dialog, const char* name, const char* typed) {
        const auto& box = find<QLineEdit>(dialog, name);
        auto* const button = box.parentWidget()->findChild<QToolButton*>();
        const QString before = box.text();
        open([&] { QTest::mouseClick(button, Qt::LeftButton); },
             [](QWidget& files) { files.close(); });
        EXPECT_EQ(box.text(), before);
        open([&] { QTest::mouseClick(button, Qt::LeftButton); },
             [&](QWidget& files) { chooseFile(files, at(typed)); });
        return box.text();
    };
    open([&] { choose("ID_File6"); },
         [&](QWidget& options) {
             EXPECT_EQ(choosePath(options, "TextImageDir", "work"), at("work"));
             EXPECT_EQ(choosePath(options, "TextReportDefine", "invoice.oxf"), at("invoice.oxf"));
         });
    choose("ID_ChohyoPDF");
    auto& files = find<QWidget>(*window, "rdfForm");
    EXPECT_EQ(choosePath(files, "txtRdfFileName", "請求書"), at("請求書.pdf"));
    QTest::mouseClick(&find<QWidget>(files, "CommandOk"), Qt::LeftButton);
    EXPECT_TRUE(QFile::exists(at("請求書.pdf"))) << told();
}

}  // namespace
}  // namespace designer
