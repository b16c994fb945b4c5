/*
 * Tests the password dialogs, the list of fields and the window of external characters through
 * their widgets. Each dialog is opened with a function that acts on it, and the messages are then
 * read from the recorded questions. Files are written to paths given by at() and read back or
 * shown again. Within a test the steps share one document, so a later step relies on the state
 * left by the ones before it.
 */
#include "designer/properties/form_tools.h"

#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QTest>
#include <fstream>

#include "designer/document/property_apply.h"
#include "designer/document/text_bytes.h"
#include "designer/properties/password_dialogs.h"
#include "designer/properties/test_dialogs.h"

namespace designer {
namespace {

class FormTools : public DialogTest {
  protected:
    // Types into the boxes and presses OK. What the user was told.
    std::string setPassword(const char* old, const char* wanted, const char* again) {
        // Cleared first, so the result is what this one dialog said and not a message from an
        // earlier step.
        questions.told.clear();
        open([&] { showNewPasswordDialog(*document, nullptr); },
             [&](QWidget& dialog) {
                 find<QLineEdit>(dialog, "txtPassOld").setText(old);
                 find<QLineEdit>(dialog, "txtPassword").setText(wanted);
                 find<QLineEdit>(dialog, "txtPassword2").setText(again);
                 click(dialog, "CommandOk");
             });
        return told();
    }
};

TEST_F(FormTools, APasswordIsSetChangedAndRemoved) {
    // Each row starts with the password that the row before it left. Refused input leaves it
    // alone: after "abc" is set, a missing and a wrong old password both keep it. The last row
    // removes it with an empty new one, and the document then has the number 0.
    const struct {
        const char *old, *wanted, *again, *told;
        const char* password;  // afterwards; null: none
    } steps[] = {
        {"", "", "", "パスワードを入力して下さい。", nullptr},
        {"", "abc", "abd", "[確認]ボックスのパスワードが違います。再入力して下さい。", nullptr},
        {"", "abc", "abc", "パスワードが登録されました。", "abc"},
        {"", "x", "x", "旧パスワードを入力して下さい。", "abc"},
        {"abd", "x", "x", "旧パスワードが違います。", "abc"},
        {"abc", "x", "x", "パスワードが変更されました。", "x"},
        {"x", "", "", "パスワードが変更されました。", nullptr}};
    for (const auto& step : steps) {
        EXPECT_EQ(setPassword(step.old, step.wanted, step.again), step.told);
        EXPECT_EQ(document->passwordNumber(), step.password ? passwordNumber(step.password) : 0);
    }
}

TEST_F(FormTools, APasswordIsAskedForUntilItIsRight) {
    using Answer = Questions::PasswordAnswer;
    const auto isRight = [](const QString& password) { return password == "abc"; };
    const auto ask = [&](const std::function<void(QWidget&)>& act) {
        // Starts with a value of its own, but is overwritten by the result once the dialog has
        // closed.
        Answer answer{};
        open([&] { answer = showPasswordDialog(questions, nullptr, isRight); }, act);
        return answer;
    };
    EXPECT_EQ(ask([](QWidget& dialog) {
                  // The focus is looked up at each press, as the first Return moves it away from
                  // the box. Sending both to the box itself would not test the same path.
                  const auto enter = [&] { QTest::keyClick(dialog.focusWidget(), Qt::Key_Return); };
                  find<QLineEdit>(dialog, "txtPassword").setText("abc");
                  enter();  // only leads on
                  EXPECT_TRUE(dialog.isVisible());
                  enter();
                  EXPECT_FALSE(dialog.isVisible());
              }),
              Answer::kAccepted);
    EXPECT_EQ(ask([](QWidget& dialog) {
                  auto& box = find<QLineEdit>(dialog, "txtPassword");
                  box.setText("abd");
                  click(dialog, "CommandOk");
                  // The wrong password stays selected, so the next insert replaces it. The refused
                  // paste must change nothing, not even let its allowed part through; then "abc"
                  // takes the place of "abd" and is accepted.
                  EXPECT_EQ(box.selectedText().size(), 3);
                  box.insert("あ-abc");  // a paste that is refused
                  EXPECT_EQ(box.text(), "abd");
                  box.insert("abc");
                  click(dialog, "CommandOk");
              }),
              Answer::kAccepted);
    EXPECT_EQ(told(), "パスワードが違います。");
    EXPECT_EQ(ask([](QWidget& dialog) { click(dialog, "btnReadOnly"); }), Answer::kReadOnly);
    // Nothing is pressed here: a dialog that ends without a choice counts as cancelled.
    EXPECT_EQ(ask([](QWidget&) {}), Answer::kCancelled);
}

TEST_F(FormTools, FieldsAreListed) {
    showFieldInfo(*document, nullptr);
    EXPECT_EQ(told(), "フィールドがありません。");
    // Stops the test if the form does not open, as the names looked for below come from it.
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf"));
    open([&] { showFieldInfo(*document, nullptr); },
         [&](QWidget& window) {
             const QString text = find<QPlainTextEdit>(window, "txtField").toPlainText();
             for (const char* field : {"customer", "items", "barcode"})
                 EXPECT_TRUE(text.contains(field)) << text.toStdString();
             // The file dialog opens inside the call to trigger(), while the window of fields is
             // still open, so it needs an open() of its own.
             open([&] { find<QAction>(window, "mnuFileSave").trigger(); },
                  [&](QWidget& dialog) { chooseFile(dialog, at("fields")); });
             // The name was chosen without an ending; the file is expected with .txt added and one
             // line end after the text.
             QFile saved(at("fields.txt"));
             EXPECT_TRUE(saved.open(QIODevice::ReadOnly | QIODevice::Text));
             EXPECT_EQ(fromBytes(saved.readAll()), text + "\n");
         });
}

TEST_F(FormTools, ExternalCharactersAreShown) {
    const QString path = at("characters");
    document->settings().set(keys::kGaijiFileName, path);
    // One character of two by two pixels, its left column black.
    const std::string_view glyph("\1\0\1\0\2\0\x40\xF0\x40\0\0\0\x40\0\0\0", 16);
    std::ofstream(path.toStdString(), std::ios::binary) << glyph;
    open([&] { showExternalCharacters(*document, nullptr); },
         [](QWidget& dialog) {
             EXPECT_EQ(find<QListWidget>(dialog, "lstGaijiCode").item(0)->text(), "F040");
             const QImage picture = find<QLabel>(dialog, "pictGaijiImage").pixmap().toImage();
             // Compares the two pixels on either side of the vertical middle. This holds at any
             // scale of the picture, as the border between the two columns stays in the middle.
             EXPECT_NE(picture.pixelColor(picture.width() / 2 - 1, picture.height() / 2),
                       picture.pixelColor(picture.width() / 2, picture.height() / 2));
         });

    ASSERT_TRUE(document->saveAs(path));  // now it is something else
    // No to overwriting must end the matter: the question is asked with the full path, and no
    // message of success or failure follows.
    questions.answers = {Questions::Answer::kNo};
    open([&] { showExternalCharacters(*document, nullptr); },
         [](QWidget& dialog) { click(dialog, "CommandCreate"); });
    EXPECT_EQ(questions.asked.last(), "ファイル(" + path + ")に上書きしてもよろしいですか。");
    EXPECT_EQ(told(), "");
}

}  // namespace
}  // namespace designer
