// The settings of one printer that a user changes: paper, orientation, tray, colour and duplex.
#pragma once

#include <QGroupBox>

#include <optional>

#include "platform/print.h"

class QComboBox;

namespace ox {

class PrinterSettingsBox : public QGroupBox {
    Q_OBJECT

  public:
    explicit PrinterSettingsBox(QWidget* parent = nullptr);

    void showSettings(const std::string& printer, const platform::DEVMODE& settings);
    // Of another printer, with the paper shown so far, and with colour and sides where somebody
    // chose others than the printer before has by itself.
    void changePrinter(const std::string& printer);

    // What was shown, but for what the user changed.
    platform::DEVMODE choice() const;

  private:
    void noteChosen();

    platform::DEVMODE shown_;
    platform::DEVMODE own_;  // the printer's
    std::optional<int> chosenColour_;
    std::optional<int> chosenDuplex_;
    QComboBox* paper_;
    QComboBox* orientation_;
    QComboBox* tray_;
    QComboBox* colour_;
    QComboBox* duplex_;
};

}  // namespace ox
