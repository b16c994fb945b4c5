// Opens a form file beside the form that is open, so that whatever goes wrong costs nothing but a
// message.
#pragma once

#include <QString>
#include <cstdint>
#include <optional>

#include "designer/document/engine_form.h"
#include "designer/document/questions.h"
#include "designer/document/settings.h"

namespace designer {

struct OpenedForm {
    EngineForm form;
    bool fileReadOnly = false;
    bool oldForm = false;  // converted: the file still has its old version
    std::int32_t passwordNumber = 0;
    // Whether the user could say the password; kCancelled: not asked yet.
    Questions::PasswordAnswer password = Questions::PasswordAnswer::kAccepted;
};

// Asks and tells what it must. The password is asked for in form design only. fonts: the form whose
// font numbers stay valid; 0 for none.
std::optional<OpenedForm> openFormFile(const QString& path, Mode mode, std::int32_t fonts,
                                       const Settings& settings, Questions& questions);

// An empty form with the work files and the undo room of the settings. Tells when there is none.
std::optional<EngineForm> makeForm(FormKind kind, std::int32_t fonts, const Settings& settings,
                                   Questions& questions);

Questions::PasswordAnswer askFormPassword(std::int32_t number, Questions& questions);

}  // namespace designer
