// The print dialog: printer, pages, copies, and the settings of the paper. Everything that prints
// shows this one, by platform::PrintDlg.
#pragma once

#include <QDialog>

#include "platform/print_dialogs.h"

class QCheckBox;
class QComboBox;
class QRadioButton;
class QSpinBox;

namespace ox {

class PrinterSettingsBox;

class PrintDialog : public QDialog {
    Q_OBJECT

  public:
    // Shows what the request is filled with. Of its flags it heeds PD_PAGENUMS, PD_NOPAGENUMS,
    // PD_COLLATE and PD_PRINTSETUP, which leaves pages and copies out.
    explicit PrintDialog(const platform::PRINTDLG& request, QWidget* parent = nullptr);

    platform::PRINTDLG choice() const;

  private:
    QWidget* makePrinterRow();
    QWidget* makePagesBox();
    QWidget* makeCopiesBox();
    void changePrinter();

    const platform::PRINTDLG request_;
    QComboBox* printer_ = nullptr;
    QRadioButton* somePages_ = nullptr;
    QSpinBox* from_ = nullptr;
    QSpinBox* to_ = nullptr;
    QSpinBox* copies_ = nullptr;
    QCheckBox* collate_ = nullptr;
    PrinterSettingsBox* settings_ = nullptr;
};

// The handlers behind PrintDlg and editPrinterSettings. False for a cancel, and at once where
// nobody would see the dialog.
bool askForPrinting(platform::PRINTDLG& request);
bool askForPrinterSettings(platform::HWND owner, const std::string& printer,
                           platform::DEVMODE& settings);

}  // namespace ox
