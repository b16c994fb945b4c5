// What documents ask and tell the user. The program answers with message boxes, tests with a list
// of answers; code of this folder never opens a window.
#pragma once

#include <QStringList>
#include <functional>
#include <optional>

namespace designer {

// Of messages that belong to no dialog or command with a name of its own.
inline constexpr char kProgramTitle[] = "OxelReport101";

class Questions {
  public:
    enum class Answer { kYes, kNo, kCancel };
    enum class Icon { kNone, kInformation, kWarning, kCritical };
    enum class PasswordAnswer { kCancelled, kAccepted, kReadOnly };

    virtual ~Questions() = default;

    // Yes and No. Closing the window is No.
    virtual bool confirm(const QString& question, const QString& title = kProgramTitle) = 0;
    // The same about what nobody can bring back, such as a colleague's work: Enter is No as well.
    virtual bool confirmLoss(const QString& question, const QString& title = kProgramTitle) {
        return confirm(question, title);
    }
    // Yes, No and Cancel. Closing the window is Cancel.
    virtual Answer ask(const QString& question, const QString& title = kProgramTitle) = 0;
    virtual void tell(Icon icon, const QString& message, const QString& title = kProgramTitle) = 0;

    // Asks until isRight says so, the user gives up or chooses to open read-only.
    virtual PasswordAnswer askPassword(const std::function<bool(const QString&)>& isRight) = 0;
    // The name of a form file that is saved for the first time, with its ending; none: given up. An
    // existing file has been asked about.
    virtual std::optional<QString> askSavePath(const QString& suggestion) = 0;
    // A form file to open, looked for first in the folder of another; empty: given up.
    virtual QString askOpenPath(const QString& neighbour) = 0;

    // The pointer that tells to wait. Calls nest; take BusyPointer.
    virtual void setBusy(bool busy) = 0;

    bool mayLoseWork = false;  // the user was asked already, before the session ended
};

// A line each for the first of them, and how many more there are.
inline QString firstLines(const QStringList& lines) {
    constexpr qsizetype kShown = 10;
    QString text = lines.mid(0, kShown).join(u'\n');
    if (lines.size() > kShown) text += QStringLiteral("\n他 %1件").arg(lines.size() - kShown);
    return text;
}

inline bool confirmOverwrite(Questions& questions, const QString& path,
                             const QString& title = kProgramTitle) {
    return questions.confirm("ファイル(" + path + ")に上書きしてもよろしいですか。", title);
}

// Before a dialog closes without what was changed in it.
inline bool confirmDiscard(Questions& questions, const QString& title) {
    return questions.mayLoseWork ||
           questions.confirm(QStringLiteral("保存しないで終了してもよろしいですか。"), title);
}

// Whether the user goes back to an edit mask that is none, or keeps it.
inline bool offerToCorrectMask(Questions& questions, const QString& title = kProgramTitle) {
    return questions.confirm(QStringLiteral("フォーマットエラー  修正しますか？"), title);
}

class BusyPointer {
  public:
    explicit BusyPointer(Questions& questions) : questions_(questions) { questions_.setBusy(true); }
    ~BusyPointer() { questions_.setBusy(false); }
    BusyPointer(const BusyPointer&) = delete;
    BusyPointer& operator=(const BusyPointer&) = delete;

  private:
    Questions& questions_;
};

}  // namespace designer
