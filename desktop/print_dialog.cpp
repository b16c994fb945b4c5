/*
 * Builds the print dialogs from a request and turns what they show back into one. The constructor
 * keeps a copy of the request, from which the rows take their first values; choice() copies it
 * again and writes the input over it, so what has no widget comes back as it came. A change in the
 * printer list goes on to the settings box. askForPrinting() and askForPrinterSettings() run the
 * dialogs and touch the caller's data only after OK.
 */
#include "desktop/print_dialog.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>
#include <QSpinBox>

#include <algorithm>

#include "desktop/digit_keys.h"
#include "desktop/printer_settings_box.h"
#include "desktop/surface_widget.h"
#include "desktop/user.h"
#include "platform/codepage.h"

namespace ox {

namespace {

constexpr int kMostPages = 32767;  // results carry them in 16 bits
constexpr int kMostCopies = 999;

// Printer names are bytes in code page 932. This is for showing them; the printer list keeps the
// bytes themselves as item data, so that a name goes back unconverted.
QString textOf(const std::string& name) {
    return QString::fromStdU16String(platform::utf16From932(name));
}

// The range must stand before the value: a new box ends at 99 and would cut 500 down. A value
// outside the range moves to its nearer end, on which the callers rely.
QSpinBox* numberBox(const char* name, int lowest, int highest, int value) {
    auto* const box = new QSpinBox;
    box->setObjectName(name);
    box->setRange(lowest, highest);
    typeDigits(box);
    box->setValue(value);
    return box;
}

QDialogButtonBox* addButtons(QDialog* dialog) {
    auto* const buttons =
        new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, dialog);
    buttons->button(QDialogButtonBox::Ok)->setText(QStringLiteral("OK"));
    buttons->button(QDialogButtonBox::Cancel)->setText(QStringLiteral("キャンセル"));
    for (QAbstractButton* const button : buttons->buttons()) button->setIcon({});
    QObject::connect(buttons, &QDialogButtonBox::accepted, dialog, &QDialog::accept);
    QObject::connect(buttons, &QDialogButtonBox::rejected, dialog, &QDialog::reject);
    return buttons;
}

}  // namespace

// With PD_PRINTSETUP the boxes for pages and copies are not made and their pointers stay null, by
// which choice() knows the case.
PrintDialog::PrintDialog(const platform::PRINTDLG& request, QWidget* parent)
    : QDialog(parent), request_(request) {
    const bool setupOnly = request.Flags & platform::PD_PRINTSETUP;
    setObjectName("PrintDialog");
    setWindowTitle(setupOnly ? QStringLiteral("プリンターの設定") : QStringLiteral("印刷"));
    auto* const layout = new QVBoxLayout(this);
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addWidget(makePrinterRow());
    settings_ = new PrinterSettingsBox;
    settings_->showSettings(request.deviceName, request.devMode);
    layout->addWidget(settings_);
    if (!setupOnly) {
        auto* const row = new QHBoxLayout;
        row->addWidget(makePagesBox());
        row->addWidget(makeCopiesBox());
        layout->addLayout(row);
    }
    // Not always is there printing next: some callers only want to know the printer.
    layout->addWidget(addButtons(this));
}

QWidget* PrintDialog::makePrinterRow() {
    auto* const row = new QWidget;
    auto* const form = new QFormLayout(row);
    form->setContentsMargins({});
    printer_ = new QComboBox;
    printer_->setObjectName("printer");
    std::vector<platform::PRINTER_INFO> printers;
    platform::EnumPrinters(platform::PRINTER_ENUM_LOCAL | platform::PRINTER_ENUM_CONNECTIONS,
                           printers);
    for (const platform::PRINTER_INFO& printer : printers)
        printer_->addItem(textOf(printer.pPrinterName),
                          QByteArray::fromStdString(printer.pPrinterName));
    // Names are compared as bytes without regard to case, so "OFFICE" finds "office". A printer
    // that is not listed is added at the end: with two listed, index stops at 2, which is then the
    // place of the new entry.
    const auto wanted = QByteArray::fromStdString(request_.deviceName);
    int index = 0;
    while (index < printer_->count() &&
           printer_->itemData(index).toByteArray().compare(wanted, Qt::CaseInsensitive) != 0)
        ++index;
    if (index == printer_->count()) printer_->addItem(textOf(request_.deviceName), wanted);
    printer_->setCurrentIndex(index);
    // Connected last: the first entry added to an empty list already changes the index, and
    // changePrinter() would then use settings_, which the constructor makes only after this row.
    connect(printer_, &QComboBox::currentIndexChanged, this, &PrintDialog::changePrinter);
    form->addRow(QStringLiteral("プリンター(&P)"), printer_);
    return row;
}

QWidget* PrintDialog::makePagesBox() {
    auto* const box = new QGroupBox(QStringLiteral("印刷範囲"));
    auto* const layout = new QVBoxLayout(box);
    auto* const allPages = new QRadioButton(QStringLiteral("すべて(&A)"));
    allPages->setObjectName("allPages");
    somePages_ = new QRadioButton(QStringLiteral("ページ指定(&G)"));
    somePages_->setObjectName("somePages");
    // Page numbers begin at 1, and a last page below the lowest, such as 0, sets no end but
    // kMostPages. If pages 3 to 12 are asked for where 1 to 10 exist, the boxes show 3 and 10. An
    // nToPage of 0 stands for the last page.
    const int lowest = std::max<int>(request_.nMinPage, 1);
    const int highest = request_.nMaxPage >= lowest ? request_.nMaxPage : kMostPages;
    const int from = std::clamp<int>(request_.nFromPage, lowest, highest);
    from_ = numberBox("fromPage", lowest, highest, from);
    to_ =
        numberBox("toPage", from, highest, request_.nToPage ? request_.nToPage : request_.nMaxPage);
    // Raising the first page lifts the second along: with 3 to 5, entering 8 gives 8 to 8.
    connect(from_, &QSpinBox::valueChanged, to_, &QSpinBox::setMinimum);
    auto* const range = new QWidget;
    auto* const row = new QHBoxLayout(range);
    row->setContentsMargins({});
    row->addWidget(from_);
    row->addWidget(new QLabel(QStringLiteral("～")));
    row->addWidget(to_);
    row->addWidget(new QLabel(QStringLiteral("ページ")));
    layout->addWidget(allPages);
    auto* const choice = new QHBoxLayout;  // side by side: small screens have no room below
    // Both radio buttons become children of the same box, which makes them exclude each other.
    // Only the numbers are inside range, so disabling it leaves this button usable.
    choice->addWidget(somePages_);
    choice->addWidget(range);
    layout->addLayout(choice);
    layout->addStretch();

    // PD_NOPAGENUMS wins over PD_PAGENUMS. The first state of range is set by hand, as the
    // connection is made after setChecked().
    const bool canChoose = !(request_.Flags & platform::PD_NOPAGENUMS);
    const bool chosen = canChoose && (request_.Flags & platform::PD_PAGENUMS);
    (chosen ? somePages_ : allPages)->setChecked(true);
    somePages_->setEnabled(canChoose);
    range->setEnabled(chosen);
    connect(somePages_, &QRadioButton::toggled, range, &QWidget::setEnabled);
    return box;
}

QWidget* PrintDialog::makeCopiesBox() {
    auto* const box = new QGroupBox(QStringLiteral("部数"));
    auto* const form = new QFormLayout(box);
    copies_ = numberBox("copies", 1, kMostCopies, request_.nCopies);
    collate_ = new QCheckBox(QStringLiteral("部単位で印刷(&T)"));
    collate_->setObjectName("collate");
    collate_->setChecked(request_.Flags & platform::PD_COLLATE);
    // With one copy the tick is only greyed; choice() still reads it.
    collate_->setEnabled(copies_->value() > 1);
    connect(copies_, &QSpinBox::valueChanged, collate_,
            [this](int copies) { collate_->setEnabled(copies > 1); });
    form->addRow(QStringLiteral("部数(&C)"), copies_);
    form->addRow(collate_);
    return box;
}

void PrintDialog::changePrinter() {
    settings_->changePrinter(printer_->currentData().toByteArray().toStdString());
}

platform::PRINTDLG PrintDialog::choice() const {
    platform::PRINTDLG chosen = request_;
    chosen.deviceName = printer_->currentData().toByteArray().toStdString();
    chosen.devMode = settings_->choice();
    if (!copies_) return chosen;
    // Both flags are cleared first, since the request may have carried them. With all pages
    // chosen, nFromPage and nToPage keep the values of the request.
    chosen.Flags &= ~(platform::PD_PAGENUMS | platform::PD_COLLATE);
    if (somePages_->isChecked()) {
        chosen.Flags |= platform::PD_PAGENUMS;
        chosen.nFromPage = static_cast<std::uint16_t>(from_->value());
        chosen.nToPage = static_cast<std::uint16_t>(to_->value());
    }
    chosen.nCopies = static_cast<std::uint16_t>(copies_->value());
    if (collate_->isChecked()) chosen.Flags |= platform::PD_COLLATE;
    // The field is marked even when the box is unticked, so that 0 counts as an answer.
    chosen.devMode.dmFields |= platform::DM_COLLATE;
    chosen.devMode.dmCollate = collate_->isChecked();
    return chosen;
}

bool askForPrinting(platform::PRINTDLG& request) {
    bool accepted = false;
    if (userIsThere())
        runOnDesktop([&] {
            // Its window may go while it is open, and takes it along.
            const QPointer<PrintDialog> dialog =
                new PrintDialog(request, widgetOf(request.hwndOwner));
            // The pointer is tested after exec(), as it becomes null when the dialog is destroyed
            // meanwhile.
            accepted = dialog->exec() == QDialog::Accepted && dialog;
            if (accepted) request = dialog->choice();
            delete dialog;
        });
    return accepted;
}

bool askForPrinterSettings(platform::HWND owner, const std::string& printer,
                           platform::DEVMODE& settings) {
    bool accepted = false;
    if (userIsThere())
        runOnDesktop([&] {
            const QPointer<QDialog> dialog = new QDialog(widgetOf(owner));  // likewise
            dialog->setObjectName("PrinterSettingsDialog");
            dialog->setWindowTitle(QStringLiteral("%1 の設定").arg(textOf(printer)));
            auto* const layout = new QVBoxLayout(dialog);
            layout->setSizeConstraint(QLayout::SetFixedSize);
            auto* const box = new PrinterSettingsBox;
            box->showSettings(printer, settings);
            layout->addWidget(box);
            layout->addWidget(addButtons(dialog));
            accepted = dialog->exec() == QDialog::Accepted && dialog;
            // The box belongs to the dialog and goes with it, so it may be read only when accepted
            // has confirmed that the dialog still exists.
            if (accepted) settings = box->choice();
            delete dialog;
        });
    return accepted;
}

}  // namespace ox
