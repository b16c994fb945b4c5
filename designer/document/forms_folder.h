// The folder of the user's forms, where file dialogs begin.
#pragma once

#include <QString>

namespace designer {

// Made when it is missing, with copies of the sample forms and their data: whoever tries them may
// change them.
QString formsFolder();

}  // namespace designer
