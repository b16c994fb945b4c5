/*
 * Shows the settings of a printer in five lists and reads them back. shown_ holds what was put in,
 * and choice() applies to it only the lists that differ. own_ holds what the printer has by
 * itself; noteChosen() compares with it to learn which colour and sides were chosen, and
 * changePrinter() carries these over. showSettings() has to come before the others, as it fills
 * the paper and tray lists and sets both states.
 */
#include "desktop/printer_settings_box.h"

#include <QComboBox>
#include <QFormLayout>
#include <QSignalBlocker>

#include <optional>

namespace ox {

namespace {

using platform::DEVMODE;

QComboBox* addList(QFormLayout* form, const QString& label, const char* name) {
    auto* const list = new QComboBox;
    list->setObjectName(name);
    form->addRow(label, list);
    return list;
}

// Clearing also drops an entry that select() added. Afterwards the first choice is the current
// one, until select() sets the right one.
void fill(QComboBox* list, const std::vector<platform::PrinterChoice>& choices) {
    const QSignalBlocker quiet(list);
    list->clear();
    for (const platform::PrinterChoice& choice : choices)
        list->addItem(QString::fromStdString(choice.name), int{choice.code});
}

// A value that the printer does not list stays, under a name of its own.
void select(QComboBox* list, int value, const QString& otherwise) {
    // A duplex value of 0, for instance, is not among 1 to 3: it is added with 0 as its data, and
    // take() then finds nothing changed.
    int index = list->findData(value);
    if (index < 0) {
        list->addItem(otherwise, value);
        index = list->count() - 1;
    }
    list->setCurrentIndex(index);
}

void take(const QComboBox* list, DEVMODE& settings, std::uint32_t field,
          std::int16_t DEVMODE::*value) {
    const auto chosen = static_cast<std::int16_t>(list->currentData().toInt());
    // An untouched list must not mark its field: settings with a colour but without DM_COLOR come
    // back without it.
    if (chosen == settings.*value) return;
    settings.*value = chosen;
    settings.dmFields |= field;
}

QString sizeText(const DEVMODE& settings) {
    // The lengths are in tenths of a millimetre: 1234 shows as 123.4.
    return QStringLiteral("ユーザー定義 (%1 × %2 mm)")
        .arg(settings.dmPaperWidth / 10.0)
        .arg(settings.dmPaperLength / 10.0);
}

std::optional<DEVMODE> settingsOf(const std::string& printer) {
    platform::HANDLE handle = 0;
    platform::PRINTER_INFO info;
    if (!platform::OpenPrinter(printer.c_str(), &handle)) return std::nullopt;
    const bool known = platform::GetPrinter(handle, info);
    // Closed before the result is looked at, so that the handle is released in both cases.
    platform::ClosePrinter(handle);
    return known ? std::optional(info.devMode) : std::nullopt;
}

}  // namespace

PrinterSettingsBox::PrinterSettingsBox(QWidget* parent)
    : QGroupBox(QStringLiteral("用紙と印刷方法"), parent) {
    auto* const form = new QFormLayout(this);
    paper_ = addList(form, QStringLiteral("用紙サイズ(&Z)"), "paper");
    orientation_ = addList(form, QStringLiteral("印刷の向き(&O)"), "orientation");
    tray_ = addList(form, QStringLiteral("給紙方法(&S)"), "tray");
    colour_ = addList(form, QStringLiteral("カラー(&L)"), "colour");
    duplex_ = addList(form, QStringLiteral("両面印刷(&D)"), "duplex");
    fill(orientation_, {{platform::DMORIENT_PORTRAIT, "縦"}, {platform::DMORIENT_LANDSCAPE, "横"}});
    fill(colour_,
         {{platform::DMCOLOR_COLOR, "カラー"}, {platform::DMCOLOR_MONOCHROME, "モノクロ"}});
    fill(duplex_, {{1, "片面"}, {2, "両面 (長辺とじ)"}, {3, "両面 (短辺とじ)"}});
}

// Must run before showSettings() replaces own_ and the lists. A disabled list leaves the earlier
// choice alone, as nobody could change it there. A value equal to the printer's own clears the
// choice; one that the caller passed in counts as chosen if it differs.
void PrinterSettingsBox::noteChosen() {
    const auto note = [&](const QComboBox* list, std::int16_t own, std::optional<int>& chosen) {
        if (!list->isEnabled()) return;
        const int shown = list->currentData().toInt();
        chosen = shown == own ? std::nullopt : std::optional(shown);
    };
    note(colour_, own_.dmColor, chosenColour_);
    note(duplex_, own_.dmDuplex, chosenDuplex_);
}

void PrinterSettingsBox::showSettings(const std::string& printer, const DEVMODE& settings) {
    constexpr std::int16_t kAutomaticTray = 7;
    const auto choices = platform::printerChoices(printer).value_or(platform::PrinterChoices());
    shown_ = settings;
    // Without settings of the printer's own, those passed in take their place, so nothing counts
    // as chosen yet.
    own_ = settingsOf(printer).value_or(settings);
    // One that this printer lacks keeps the name that the printer before had for it.
    const int known = paper_->findData(int{settings.dmPaperSize});
    // Read before fill() empties the list.
    const QString paper = known < 0 ? QStringLiteral("その他") : paper_->itemText(known);
    fill(paper_, choices.papers);
    fill(tray_, choices.trays);
    if (tray_->findData(kAutomaticTray) < 0)
        tray_->insertItem(0, QStringLiteral("自動選択"), kAutomaticTray);
    select(paper_, settings.dmPaperSize,
           settings.dmPaperSize == platform::DMPAPER_USER ? sizeText(settings) : paper);
    select(orientation_, settings.dmOrientation, QStringLiteral("プリンターの設定"));
    select(tray_, settings.dmDefaultSource, QStringLiteral("プリンターの設定"));
    select(colour_, settings.dmColor, QStringLiteral("プリンターの設定"));
    select(duplex_, settings.dmDuplex, QStringLiteral("プリンターの設定"));
    // Counted after select(), which may have added an entry.
    tray_->setEnabled(tray_->count() > 1);
    colour_->setEnabled(choices.colour);
    duplex_->setEnabled(choices.duplex);
}

void PrinterSettingsBox::changePrinter(const std::string& printer) {
    const std::optional<DEVMODE> own = settingsOf(printer);
    const auto choices = platform::printerChoices(printer);
    // If the printer cannot be asked, the box stays as it is.
    if (!own || !choices) return;
    const DEVMODE before = choice();
    noteChosen();
    DEVMODE settings = *own;
    const auto keep = [&](std::uint32_t field, std::int16_t DEVMODE::*value) {
        // The value is taken in any case, but its field is marked only if it was before or the new
        // printer marks it. The tray is not kept: it comes from the new printer.
        settings.*value = before.*value;
        settings.dmFields |= before.dmFields & field;
    };
    keep(platform::DM_PAPERSIZE, &DEVMODE::dmPaperSize);
    keep(platform::DM_PAPERWIDTH, &DEVMODE::dmPaperWidth);
    keep(platform::DM_PAPERLENGTH, &DEVMODE::dmPaperLength);
    keep(platform::DM_ORIENTATION, &DEVMODE::dmOrientation);
    const auto choose = [&](const std::optional<int>& chosen, std::uint32_t field,
                            std::int16_t DEVMODE::*value) {
        if (!chosen) return;
        settings.*value = static_cast<std::int16_t>(*chosen);
        settings.dmFields |= field;
    };
    // A printer without colour does not get the choice, but it stays noted for the next one.
    if (choices->colour) choose(chosenColour_, platform::DM_COLOR, &DEVMODE::dmColor);
    if (choices->duplex) choose(chosenDuplex_, platform::DM_DUPLEX, &DEVMODE::dmDuplex);
    showSettings(printer, settings);
}

DEVMODE PrinterSettingsBox::choice() const {
    DEVMODE settings = shown_;
    take(paper_, settings, platform::DM_PAPERSIZE, &DEVMODE::dmPaperSize);
    take(orientation_, settings, platform::DM_ORIENTATION, &DEVMODE::dmOrientation);
    take(tray_, settings, platform::DM_DEFAULTSOURCE, &DEVMODE::dmDefaultSource);
    take(colour_, settings, platform::DM_COLOR, &DEVMODE::dmColor);
    take(duplex_, settings, platform::DM_DUPLEX, &DEVMODE::dmDuplex);
    // Other papers are known by their number, so the width and length of a user's own size must
    // not count beside it.
    if (settings.dmPaperSize != platform::DMPAPER_USER)
        settings.dmFields &= ~(platform::DM_PAPERWIDTH | platform::DM_PAPERLENGTH);
    return settings;
}

}  // namespace ox
