// What documents ask and tell, in message boxes over the active window.
#pragma once

#include "designer/document/questions.h"

namespace designer {

class MessageQuestions : public Questions {
  public:
    bool confirm(const QString& question) override;
    Answer ask(const QString& question) override;
    void tell(Icon icon, const QString& message) override;
    PasswordAnswer askPassword(const std::function<bool(const QString&)>& isRight) override;
    std::optional<QString> askSavePath(const QString& suggestion) override;
    void setBusy(bool busy) override;
};

}  // namespace designer
