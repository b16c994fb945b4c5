/*
 * Builds a title label with a close button and colours the label by the focus of the panel's
 * content. follow() makes the head an event filter of that content, and the focus events seen
 * there call setActive(). The close button only emits closeWanted, so closing is up to the
 * receiver.
 */
#include "designer/widgets/panel_head.h"

#include <QEvent>
#include <QHBoxLayout>
#include <QStyle>

namespace designer {

PanelHead::PanelHead(const QString& title, const char* labelName, const char* buttonName)
    : title_(new QLabel(title)) {
    title_->setObjectName(labelName);
    title_->setAutoFillBackground(true);
    auto* const close = new QToolButton;
    close->setObjectName(buttonName);
    close->setAccessibleName(QStringLiteral("閉じる"));
    close->setAutoRaise(true);
    close->setIcon(style()->standardIcon(QStyle::SP_TitleBarCloseButton));
    // A click here leaves the focus where it is, so the content gets no FocusOut.
    close->setFocusPolicy(Qt::NoFocus);
    connect(close, &QToolButton::clicked, this, &PanelHead::closeWanted);

    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addWidget(title_, 1);
    row->addWidget(close);
    setActive(false);
}

void PanelHead::setActive(bool active) {
    active_ = active;
    QPalette colours = title_->palette();
    const QPalette& own = palette();
    colours.setColor(QPalette::Window, own.color(active ? QPalette::Highlight : QPalette::Dark));
    colours.setColor(QPalette::WindowText, own.color(QPalette::HighlightedText));
    // An equal palette is not set again, which saves a needless update.
    if (colours != title_->palette()) title_->setPalette(colours);
}

void PanelHead::follow(QWidget* content) {
    content->installEventFilter(this);
}

bool PanelHead::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::FocusIn) setActive(true);
    if (event->type() == QEvent::FocusOut) setActive(false);
    // False passes the event on, so the content still handles its own focus.
    return false;
}

void PanelHead::changeEvent(QEvent* event) {
    // The label holds copies of palette colours, which have to be taken anew for the remembered
    // state.
    if (event->type() == QEvent::PaletteChange) setActive(active_);
    QWidget::changeEvent(event);
}

}  // namespace designer
