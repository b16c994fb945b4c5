// What documents ask and tell, in message boxes over the active window.
#pragma once

#include "designer/document/questions.h"

namespace designer {

// Adds no state, so the answers exist only as return values. The overrides declare no default
// title: a call that leaves the title out has to go through a Questions reference, as the tests
// do.
class MessageQuestions : public Questions {
  public:
    bool confirm(const QString& question, const QString& title) override;
    bool confirmLoss(const QString& question, const QString& title) override;
    Answer ask(const QString& question, const QString& title) override;
    void tell(Icon icon, const QString& message, const QString& title) override;
    PasswordAnswer askPassword(const std::function<bool(const QString&)>& isRight) override;
    std::optional<QString> askSavePath(const QString& suggestion) override;
    QString askOpenPath(const QString& neighbour) override;
    void setBusy(bool busy) override;
};

}  // namespace designer
