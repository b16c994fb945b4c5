/*
 * Lays out checkable buttons in a grid and keeps one of them chosen through a button group whose
 * ids are the option values. Clicks come out as edited(). setValue() changes the choice without
 * that signal, because idClicked follows clicks only.
 */
#include "designer/widgets/picture_options.h"

#include <QKeyEvent>
#include <QRadioButton>
#include <QToolButton>

namespace designer {

PictureOptions::PictureOptions(const char* name, const QString& title, int columns)
    : QGroupBox(title),
      name_(name),
      columns_(columns),
      grid_(new QGridLayout(this)),
      group_(new QButtonGroup(this)) {
    grid_->setSpacing(2);
    grid_->setAlignment(Qt::AlignTop);
    connect(group_, &QButtonGroup::idClicked, this, &PictureOptions::edited);
}

void PictureOptions::paintEvent(QPaintEvent* event) {
    if (!isFlat()) QGroupBox::paintEvent(event);  // some styles draw a frame all the same
}

void PictureOptions::add(int value, QAbstractButton* button) {
    // The count before adding is the new place: with 3 columns the fifth option has place 4 and
    // goes to row 1, column 1, counted from 0.
    const int place = grid_->count();
    button->setObjectName(QStringLiteral("%1(%2)").arg(name_).arg(value));
    button->setCheckable(true);
    button->setFocusPolicy(Qt::StrongFocus);
    button->installEventFilter(this);
    // The value must not be -1, for which QButtonGroup would pick an id itself.
    group_->addButton(button, value);
    grid_->addWidget(button, place / columns_, place % columns_);
}

// Qt's arrow keys only move the focus as long as nothing is chosen.
bool PictureOptions::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::KeyPress || group_->checkedButton()) return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    // Qt numbers the keys left, up, right and down in a row, so this range is the four arrows.
    if (key < Qt::Key_Left || key > Qt::Key_Down) return false;
    const auto chooseNext = [this] {
        for (QAbstractButton* const button : group_->buttons())
            if (button->hasFocus()) return button->click();
    };
    QMetaObject::invokeMethod(this, chooseNext, Qt::QueuedConnection);  // when it has moved
    return false;
}

void PictureOptions::add(int value, const QString& caption) {
    add(value, new QRadioButton(caption));
}

void PictureOptions::add(int value, const QPixmap& picture, const QString& accessibleName) {
    auto* button = new QToolButton;
    button->setAutoRaise(true);
    button->setAccessibleName(accessibleName);
    button->setToolTip(accessibleName);
    add(value, button);
    setPicture(value, picture);
}

void PictureOptions::setPicture(int value, const QPixmap& picture) {
    // Gives null for an unknown value and for a radio button, which both keep what they have.
    auto* button = qobject_cast<QToolButton*>(option(value));
    if (!button) return;
    // A picture 80 pixels wide at a ratio of 2 gets an icon 40 wide.
    if (!picture.isNull()) button->setIconSize(picture.deviceIndependentSize().toSize());
    button->setIcon(picture);
}

void PictureOptions::setValue(int value) {
    if (group_->checkedId() == value) return;
    QAbstractButton* const wanted = option(value);
    if (wanted) {
        wanted->setChecked(true);
    } else if (QAbstractButton* old = group_->checkedButton()) {
        // An exclusive group does not let its checked button be unchecked, so the rule is lifted
        // for a moment.
        group_->setExclusive(false);
        old->setChecked(false);
        group_->setExclusive(true);
    }
    // Tab leads to the chosen option; Qt sees to that only once one had the focus.
    for (QAbstractButton* const button : group_->buttons())
        button->setFocusPolicy(!wanted || button == wanted ? Qt::StrongFocus : Qt::ClickFocus);
}

}  // namespace designer
