// What the menus and toolbars of the main window do with registered reports.
//
//     auto* reports = new ReportCommands(document, window);
//     for (const ReportCommands::Command& command : reports->commands())
//         tools.add(command.id, command.run);
#pragma once

#include <QPointer>
#include <QWidget>
#include <functional>
#include <vector>

#include "designer/reports/report_session.h"

namespace designer {

class RegistrationWindow;
class DeleteDialog;

class ReportCommands : public QObject {
    Q_OBJECT

  public:
    ReportCommands(Document& document, QWidget& window);

    // For lists and boxes of the toolbars, the page panel, the data window and the output.
    ReportSession& session() { return session_; }

    struct Command {
        const char* id;
        std::function<void()> run;
    };
    std::vector<Command> commands();

    // A report of definitions().names() was chosen. False: the one before stays.
    bool choose(int index);
    // Shows the wizard when the user wants it in this mode and no form is open.
    void offerWizard();

  private:
    void read();
    void write();
    void showRegistration();
    void showDeletion();
    void enterMode();

    QWidget& window_;
    ReportSession session_;
    QPointer<RegistrationWindow> registration_;
    QPointer<DeleteDialog> deletion_;
};

}  // namespace designer
