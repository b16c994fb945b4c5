// The settings of one printer that a user changes: paper, orientation, tray, colour and duplex.
#pragma once

#include <QGroupBox>

#include "platform/print.h"

class QComboBox;

namespace ox {

class PrinterSettingsBox : public QGroupBox {
    Q_OBJECT

  public:
    explicit PrinterSettingsBox(QWidget* parent = nullptr);

    void showSettings(const std::string& printer, const platform::DEVMODE& settings);
    // Of another printer, with the paper, colour and sides chosen so far where it offers them.
    void changePrinter(const std::string& printer);

    // What was shown, but for what the user changed.
    platform::DEVMODE choice() const;

  private:
    platform::DEVMODE shown_;
    QComboBox* paper_;
    QComboBox* orientation_;
    QComboBox* tray_;
    QComboBox* colour_;
    QComboBox* duplex_;
};

}  // namespace ox
