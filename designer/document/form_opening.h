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

// Where a form comes from and what follows from it.
struct FormOrigin {
    QString path;        // empty for a new form
    QByteArray content;  // as contentMark()
    bool readOnly = false;
    bool oldForm = false;  // converted: the file still has its old version
    bool designs = false;  // it can be shown in form design only
    std::int32_t passwordNumber = 0;
    // kAccepted also for a form without one; kCancelled: not asked yet.
    Questions::PasswordAnswer password = Questions::PasswordAnswer::kAccepted;
};

struct OpenedForm {
    EngineForm form;
    FormOrigin origin;
};

inline const QString kPrintsOnly =
    QStringLiteral("帳票印刷モード専用のため、フォーム設計モードには切り替えられません。");

// Asks and tells what it must. The password is asked for in form design only. fonts: the form whose
// font numbers stay valid; 0 for none.
std::optional<OpenedForm> openFormFile(const QString& path, Mode mode, std::int32_t fonts,
                                       const Settings& settings, Questions& questions);

// An empty form with the work files and the undo room of the settings. Tells when there is none.
std::optional<EngineForm> makeForm(FormKind kind, std::int32_t fonts, const Settings& settings,
                                   Questions& questions);

bool mayWrite(const QString& path);  // an existing file

// Tells one content of a file from another; empty without a file, nothing when it cannot be read.
std::optional<QByteArray> contentMark(const QString& path);

Questions::PasswordAnswer askFormPassword(std::int32_t number, Questions& questions);

}  // namespace designer
