#include "designer/widgets/dialog.h"

#include <QAbstractScrollArea>
#include <QCursor>
#include <QGuiApplication>
#include <QHash>
#include <QKeyEvent>
#include <QLineEdit>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QShortcut>
#include <QStackedWidget>
#include <QTabWidget>
#include <algorithm>

#include "designer/widgets/tab_order.h"
#include "designer/widgets/window_place.h"
#include "desktop/typing_conversion.h"

namespace designer {
namespace {

struct ButtonLook {
    const char* name;
    const char16_t* caption;
};
constexpr ButtonLook kButtons[] = {{"CommandOk", u"OK"},
                                   {"CommandCancel", u"ｷｬﾝｾﾙ"},
                                   {"CommandUpdate", u"適用"},
                                   {"CommandHelp", u"ﾍﾙﾌﾟ"}};

// Where each dialog was closed, for as long as the program runs.
QHash<QString, QPoint>& places() {
    static QHash<QString, QPoint> places;
    return places;
}

// All pages are as large as the fullest. On the others, frames end with their contents; only what
// can use more room, as lists and texts, takes it.
void alignPages(const QWidget& dialog) {
    for (const auto* pages : dialog.findChildren<QStackedWidget*>())  // those of tabs too
        for (int i = 0; i < pages->count(); ++i)
            if (QLayout* const layout = pages->widget(i)->layout())
                layout->setAlignment(Qt::AlignTop);
}

// Styles leave long captions hardly any room beside them.
void widenButtons(const QList<QPushButton*>& buttons) {
    constexpr qsizetype kLong = 6;
    for (QPushButton* const button : buttons) {
        const QFontMetrics font = button->fontMetrics();
        const int width = font.horizontalAdvance(button->text()) + 4 * font.averageCharWidth();
        if (button->text().size() >= kLong && button->minimumWidth() < width)
            button->setMinimumWidth(width);
    }
}

}  // namespace

Dialog::Dialog(QWidget* parent, const char* name, const QString& caption)
    : QDialog(parent ? parent->window() : nullptr,
              Qt::Dialog | Qt::WindowTitleHint | Qt::WindowCloseButtonHint),
      frame_(new QBoxLayout(QBoxLayout::TopToBottom)),
      body_(new QVBoxLayout),
      notice_(new QLabel) {
    setObjectName(name);
    setWindowTitle(caption);
    byButton_ = qobject_cast<QAbstractButton*>(parent) != nullptr;
    if (parent && !parent->isWindow()) {
        // A button in a list: the whole list stays in sight.
        const QWidget* opener = parent;
        for (const QWidget* above = parent; above; above = above->parentWidget())
            if (qobject_cast<const QAbstractScrollArea*>(above)) opener = above;
        opener_ = {opener->mapToGlobal(QPoint()), opener->size()};
        opener_.setTop(parent->mapToGlobal(QPoint()).y());
    }
    auto* all = new QVBoxLayout(this);
    all->setSizeConstraint(QLayout::SetFixedSize);
    all->addLayout(frame_);
    frame_->addLayout(body_);
    notice_->setObjectName("prnStatusBar");
    notice_->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    notice_->hide();
    all->addWidget(notice_);
    // Shortcuts, for lists would keep the key to themselves.
    const auto turnBy = [this](const QKeySequence& keys, int step) {
        connect(new QShortcut(keys, this), &QShortcut::activated, this,
                [this, step] { turnPage(step); });
    };
    turnBy(Qt::CTRL | Qt::Key_Tab, 1);
    turnBy(Qt::CTRL | Qt::SHIFT | Qt::Key_Tab, -1);
    connect(this, &QDialog::finished, this, [this] {
        places()[objectName()] = pos();
        // Window managers lose the focus when a question closes right before its dialog.
        if (parentWidget()) parentWidget()->activateWindow();
    });
}

void Dialog::addButtons(std::initializer_list<Button> buttons, Qt::Orientation orientation,
                        QWidget* above) {
    const bool below = orientation == Qt::Horizontal;
    frame_->setDirection(below ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    auto* row = new QBoxLayout(below ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom);
    frame_->addLayout(row);
    if (below) row->addStretch();
    if (above) row->addWidget(above);
    for (const Button which : buttons) {
        auto* button = new QPushButton(QString::fromUtf16(kButtons[which].caption));
        button->setObjectName(kButtons[which].name);
        button->setAutoDefault(which == kOk);
        button->setDefault(which == kOk);
        buttons_[which] = button;
        row->addWidget(button);
    }
    if (!below) row->addStretch();
    // An input method may still hold what was typed last.
    const auto applied = [this] {
        ox::endConversion();
        return apply();
    };
    if (button(kOk))
        connect(button(kOk), &QPushButton::clicked, this, [this, applied] {
            if (applied()) accept();
        });
    if (button(kCancel)) connect(button(kCancel), &QPushButton::clicked, this, &Dialog::cancel);
    if (button(kApply))
        connect(button(kApply), &QPushButton::clicked, this, [this, applied] {
            if (applied()) refresh();
        });
    if (button(kHelp)) connect(button(kHelp), &QPushButton::clicked, this, &Dialog::help);
}

QPushButton* Dialog::newButton(const char* name, const char16_t* caption,
                               std::function<void()> work) {
    auto* button = new QPushButton(QString::fromUtf16(caption));
    button->setObjectName(name);
    button->setAutoDefault(false);
    connect(button, &QPushButton::clicked, this, [work = std::move(work)] { work(); });
    return button;
}

SampleView* Dialog::newSample(std::function<QImage(QSize size)> draw) {
    auto* const sample = new SampleView(std::move(draw));
    showing_.push_back([sample] { sample->redraw(); });
    return sample;
}

void Dialog::setNotice(const QString& text) {
    notice_->setText(text);
    notice_->setVisible(!text.isEmpty());
    if (isVisible()) fitScreen();  // the notice needs room too
}

void Dialog::refresh() {
    for (const auto& show : showing_) show();
    showState();
}

void Dialog::help() {
    showHelp(this, helpTopic());
}

void Dialog::turnPage(int step) {
    auto* const pages = findChild<QTabWidget*>();
    if (!pages || pages->count() == 0) return;
    const int count = pages->count();
    int page = pages->currentIndex();
    do page = (page + step + count) % count;
    while (!pages->isTabEnabled(page) && page != pages->currentIndex());
    pages->setCurrentIndex(page);
}

void Dialog::enterPage(QWidget* page) {
    if (!isVisible()) return;
    // Not simply what follows the page: the buttons may, and Enter would press one.
    for (QWidget* box = page->nextInFocusChain(); box != page; box = box->nextInFocusChain())
        if (page->isAncestorOf(box) && box->isVisibleTo(page) && box->isEnabled() &&
            (box->focusPolicy() & Qt::TabFocus) == Qt::TabFocus)
            return box->setFocus(Qt::TabFocusReason);
    page->setFocus();
}

void Dialog::enterBox(const char* name) {
    auto* const box = findChild<QWidget*>(name);
    if (!box) return;
    for (auto* const tabs : findChildren<QTabWidget*>())
        for (int i = 0; i < tabs->count(); ++i)
            if (tabs->widget(i)->isAncestorOf(box)) tabs->setCurrentIndex(i);
    box->setFocus(Qt::TabFocusReason);
}

void Dialog::cancel() {
    if (mayCancel()) reject();
}

void Dialog::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    const bool isEnter = key == Qt::Key_Return || key == Qt::Key_Enter;
    auto* const button = qobject_cast<QAbstractButton*>(focusWidget());
    if (isEnter && event->isAutoRepeat())
        return;  // such as while pages are printed, which must not come again
    if (isEnter && button && !button->isCheckable())
        button->click();  // and not the default button, which may confirm what was to be cancelled
    else if (key == Qt::Key_F1)
        help();
    else if (event->matches(QKeySequence::Cancel))
        cancel();
    else
        QDialog::keyPressEvent(event);
}

// Placed before the window system has the window: afterwards Qt takes the place for the contents'
// own, and the dialog would open higher by its title each time.
void Dialog::setVisible(bool visible) {
    const bool opens = visible && !isVisible();
    if (opens) {
        // Where one button looks like the answer to Enter, the one in focus takes that look over.
        const auto buttons = findChildren<QPushButton*>();
        if (std::ranges::any_of(buttons, &QPushButton::isDefault))
            for (QPushButton* const button : buttons) button->setAutoDefault(true);
        widenButtons(buttons);
        alignPages(*this);
        if (!testAttribute(Qt::WA_Resized)) {
            fitScreen();
            adjustSize();
        }
        orderTabs(*this);
        place();
    }
    QDialog::setVisible(visible);
    if (!opens) return;
    if (!focusWidget()) focusNextChild();  // the window system may give it the focus later
    // What is typed takes the place of a text, as after Tab.
    if (auto* const text = qobject_cast<QLineEdit*>(focusWidget())) text->selectAll();
}

// On a small screen the body scrolls, so that the buttons stay in sight.
void Dialog::fitScreen() {
    const QSize room = roomOf(parentWidget() ? *parentWidget() : *this).size();
    const QSize wanted = sizeHint();
    if (!scroll_ && wanted.boundedTo(room) == wanted) return;
    const QSize around = wanted - (scroll_ ? scroll_->size() : body_->sizeHint());
    if (!scroll_) scrollBody();
    scroll_->setFixedSize(wholeBody_.boundedTo(room - around));
}

void Dialog::scrollBody() {
    scroll_ = new QScrollArea;
    const int bar = scroll_->verticalScrollBar()->sizeHint().width();
    wholeBody_ = body_->sizeHint() + QSize(bar, bar);
    auto* contents = new QWidget;
    frame_->removeItem(body_);
    contents->setLayout(body_);
    body_->setContentsMargins({});
    scroll_->setWidget(contents);
    scroll_->setWidgetResizable(true);
    scroll_->setFrameShape(QFrame::NoFrame);
    frame_->insertWidget(0, scroll_);
}

// At the mouse, which has just drawn or clicked the object, and beside that where there is room.
QPoint Dialog::besideObject(QSize size, const QRect& room) const {
    constexpr int kGap = 12;
    QPoint mouse = QCursor::pos();
    if (!parentWidget()->frameGeometry().contains(mouse)) mouse = opener_.topRight();
    const int right = opener_.right() + kGap;
    const int left = opener_.left() - kGap - size.width();
    const int below = opener_.bottom() + kGap;
    const int above = opener_.top() - kGap - size.height();
    if (right + size.width() <= room.right() + 1) return {right, mouse.y()};
    if (left >= room.left()) return {left, mouse.y()};
    if (below + size.height() <= room.bottom() + 1) return {mouse.x(), below};
    if (above >= room.top()) return {mouse.x(), above};
    return mouse;
}

// Beside its opener, else where it stood last, else over the middle of the window; always whole on
// the screen.
void Dialog::place() {
    const QWidget& onScreen = parentWidget() ? *parentWidget() : *this;
    const QRect room = onScreen.screen()->availableGeometry();
    const QSize size = frameSize() + QSize(0, room.height() - roomOf(onScreen).height());
    QPoint where = room.center() - QPoint(size.width() / 2, size.height() / 2);
    if (opener_.isValid() && !byButton_) {
        where = besideObject(size, room);
    } else if (opener_.isValid()) {
        where = {opener_.left() - size.width(), opener_.top()};
        if (where.x() < room.left()) where.setX(opener_.right() + 1);
    } else if (places().contains(objectName())) {
        where = places()[objectName()];
    } else if (parentWidget()) {
        const QRect window = parentWidget()->window()->frameGeometry();
        where = window.center() - QPoint(size.width() / 2, size.height() / 2);
    }
    const auto keep = [](int value, int from, int to) {
        return std::max(from, std::min(value, to));
    };
    move(keep(where.x(), room.left(), room.right() + 1 - size.width()),
         keep(where.y(), room.top(), room.bottom() + 1 - size.height()));
}

}  // namespace designer
