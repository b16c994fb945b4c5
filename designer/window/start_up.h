// From the first moment of the program to its last.
#pragma once

#include <QString>
#include <QStringList>

namespace designer {

// What the command line asks for. "-h" starts without the splash window; of several such switches
// the last counts. Anything else is the form to open.
struct CommandLine {
    bool splash = true;
    QString form;
};
CommandLine readCommandLine(const QStringList& arguments);  // without the program's name

int runDesigner(int argc, char** argv);

}  // namespace designer
