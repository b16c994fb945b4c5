// The folder of the user's forms, where file dialogs begin.
#pragma once

#include <QString>

namespace designer {

// Made when it is missing, with copies of the sample forms and their data: whoever tries them may
// change them.
QString formsFolder();

// The whole path of a file that a report names, perhaps in the words of another system. A name
// without a folder, or with a part of one only, is looked for in `folder`, where the report's form
// is, then where the program runs. One that is in neither would be in `folder`.
// Empty without a name; blanks around it do not count.
QString findFile(const QString& written, const QString& folder);

// The path of a file to write, with the ending that file dialogs list its kind by. A version or a
// date behind a dot is none.
QString withEnding(const QString& path, const QString& ending);

}  // namespace designer
