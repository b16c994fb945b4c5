// Answers for tests, and what the user was told.
#pragma once

#include <QStringList>
#include <deque>

#include "designer/document/questions.h"

namespace designer {

struct TestQuestions : Questions {
    std::deque<Answer> answers;  // to the next questions; then yes
    QStringList asked;
    QStringList told;
    QStringList titles;  // of all these
    QString password;    // typed once; a wrong one ends in onWrongPassword
    PasswordAnswer onWrongPassword = PasswordAnswer::kCancelled;
    std::optional<QString> savePath;
    QString openPath;
    int busy = 0;

    bool confirm(const QString& question, const QString& title) override {
        return ask(question, title) == Answer::kYes;
    }
    Answer ask(const QString& question, const QString& title) override {
        titles += title;
        asked += question;
        if (answers.empty()) return Answer::kYes;
        const Answer answer = answers.front();
        answers.pop_front();
        return answer;
    }
    void tell(Icon, const QString& message, const QString& title) override {
        titles += title;
        told += message;
    }
    PasswordAnswer askPassword(const std::function<bool(const QString&)>& isRight) override {
        asked += "password";
        return isRight(password) ? PasswordAnswer::kAccepted : onWrongPassword;
    }
    std::optional<QString> askSavePath(const QString&) override { return savePath; }
    QString askOpenPath(const QString&) override { return openPath; }
    void setBusy(bool on) override { busy += on ? 1 : -1; }
};

}  // namespace designer
