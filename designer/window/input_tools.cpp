/*
 * Implements two actions that own a value and show it in a widget for each toolbar they stand in.
 * The setters write the member first and then push it into all createdWidgets(). What the user
 * does goes the other way, from one widget through the setter to the others, and only then out as
 * a signal. Setting a value from code therefore emits neither chosen nor edited.
 */
#include "designer/window/input_tools.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <utility>

#include "designer/widgets/value_controls.h"
#include "desktop/digit_keys.h"

namespace designer {
namespace {

// Page numbers are typed, and how many there are is told. With more room for them than that, the
// last tools would not fit in the bar.
void fit(QLineEdit& edit) {
    // The width comes from a sample text in the field's own font, and the sample depends on the
    // read-only state, so a change of that state needs another call.
    const QString widest =
        edit.isReadOnly() ? QStringLiteral("全000000ﾍﾟｰｼﾞ ") : QStringLiteral("000000  ");
    edit.setFixedWidth(edit.fontMetrics().horizontalAdvance(widest));
}

}  // namespace

ComboTool::ComboTool(const QString& label, QObject* parent)
    : QWidgetAction(parent), label_(label) {}

QWidget* ComboTool::createWidget(QWidget* parent) {
    auto* const combo = new ChoiceList(objectName().toUtf8());
    combo->setParent(parent);
    combo->confirmKeys();
    combo->setAccessibleName(label_);
    combo->setMinimumContentsLength(0);
    combo->setSizeAdjustPolicy(QComboBox::AdjustToContents);
    combo->setFocusPolicy(Qt::StrongFocus);
    combo->setToolTip(toolTip());
    showIn(combo);
    connect(combo, &ChoiceList::edited, this, [this](int index) {
        setIndex(index);
        Q_EMIT chosen();
    });
    return combo;
}

void ComboTool::showIn(QWidget* widget) const {
    auto* const combo = qobject_cast<ChoiceList*>(widget);
    QStringList shown;
    for (int i = 0; i < combo->count(); ++i) shown += combo->itemText(i);
    // The list is rebuilt only when its texts differ, so a mere change of index leaves the entries
    // alone. The index is set last, as it counts in the new list.
    if (shown != items_) {
        combo->clear();
        for (const QString& item : items_) combo->add(combo->count(), item);
    }
    combo->setValue(index_);
}

void ComboTool::setItems(const QStringList& items) {
    items_ = items;
    // An index beyond the new list becomes -1: of index 5 and three items, no choice is left.
    // setIndex runs either way, because it refreshes the widgets.
    setIndex(index_ < items_.size() ? index_ : -1);
}

void ComboTool::setIndex(int index) {
    index_ = index;
    for (QWidget* const combo : createdWidgets()) showIn(combo);
}

void ComboTool::commit() {
    for (QWidget* const combo : createdWidgets()) qobject_cast<ChoiceList*>(combo)->commit();
}

TextTool::TextTool(const QString& label, QObject* parent) : QWidgetAction(parent), label_(label) {}

QWidget* TextTool::createWidget(QWidget* parent) {
    auto* const field = new QWidget(parent);
    field->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    auto* const row = new QHBoxLayout(field);
    row->setContentsMargins(6, 0, 6, 0);
    auto* const label = new QLabel(label_, field);
    auto* const edit = new QLineEdit(text_, field);
    edit->setObjectName(objectName());
    edit->setAccessibleName(label_);
    edit->setAlignment(Qt::AlignRight);
    ox::typeDigits(edit);
    fit(*edit);
    row->addWidget(label);
    row->addWidget(edit);
    connect(edit, &QLineEdit::editingFinished, this, &TextTool::commit);
    return field;
}

void TextTool::commit() {
    // The first field that differs from text_ wins, and setText then overwrites the rest. A second
    // call finds no difference and emits nothing, so committing after editingFinished does not
    // report the same text twice.
    for (QWidget* const field : createdWidgets()) {
        const QString typed = field->findChild<QLineEdit*>()->text();
        if (typed == text_) continue;
        setText(typed);
        Q_EMIT edited();
        return;
    }
}

void TextTool::setText(const QString& text) {
    text_ = text;
    for (QWidget* const field : createdWidgets()) field->findChild<QLineEdit*>()->setText(text);
}

void TextTool::setReadOnly(bool readOnly) {
    // This reaches the widgets that exist now and is not remembered for later ones.
    for (QWidget* const field : createdWidgets()) {
        auto* const edit = field->findChild<QLineEdit*>();
        edit->setReadOnly(readOnly);
        fit(*edit);
    }
}

}  // namespace designer
