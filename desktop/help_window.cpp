/*
 * Shows help pages in a text browser under a toolbar with history, contents and a search within
 * the page. open() sets the page, and the browser's sourceChanged then renews the title and
 * scrolls to the place named in the URL, for links and history as well. find() compares folded
 * copies of the page and the wanted text and carries the match back to positions in the document.
 * While a modal dialog is open the window attaches itself to that, so that it can still be used,
 * and askingWindow() finds an owner for dialogs that is not the help itself.
 */
#include "desktop/help_window.h"

#include <QAction>
#include <QApplication>
#include <QLabel>
#include <QScreen>
#include <QTextBlock>
#include <QTextFrame>
#include <QToolBar>
#include <QVBoxLayout>
#include <QWindow>
#include <algorithm>
#include <vector>

namespace ox {
namespace {

constexpr QSize kSize(620, 780);

// Menus are written in narrow letters (ﾌｫﾝﾄ), which nobody types into a search: wide and narrow
// ones, capitals and small ones are the same here.
struct Folded {
    // Folds piece by piece, to know where each letter came from. A narrow kana and its voice mark
    // are one piece, as they become one letter, and so are the halves of a surrogate pair. "ﾌﾞA"
    // gives the letters "ブa" with places 0, 2 and the end 3.
    explicit Folded(const QString& text) {
        for (qsizetype i = 0, next; i < text.size(); i = next) {
            next = i + 1;
            const bool isVoiced = next < text.size() && (text[next] == u'ﾞ' || text[next] == u'ﾟ');
            if (isVoiced || (text[i].isHighSurrogate() && next < text.size())) ++next;
            letters +=
                text.mid(i, next - i).normalized(QString::NormalizationForm_KC).toCaseFolded();
            // Just the new entries get i. A sign that becomes several letters, such as ㌔ (キロ), has
            // the same place for each, and places never decrease, as the search in find()
            // requires.
            places.resize(static_cast<std::size_t>(letters.size()), static_cast<int>(i));
        }
        // A match that reaches the last letter needs a place after it.
        places.push_back(static_cast<int>(text.size()));
    }

    QString letters;
    std::vector<int> places;  // of each letter in the text, and its end
};

}  // namespace

// The opener serves to find a position and is not made the parent, so this window does not close
// or go with it.
HelpWindow::HelpWindow(QWidget* opener) : pages_(new QTextBrowser), wanted_(new QLineEdit) {
    setObjectName("Help");
    setWindowTitle(QStringLiteral("ヘルプ"));
    // An open help page does not keep a program running whose other windows are closed. The dialog
    // program, which has this window alone, sets the attribute again.
    setAttribute(Qt::WA_QuitOnClose, false);
    // Pages are like paper, whatever the colours of the desktop.
    QPalette paper = pages_->palette();
    paper.setColor(QPalette::Base, Qt::white);
    paper.setColor(QPalette::Text, QColor(0x20, 0x20, 0x20));
    paper.setColor(QPalette::Link, QColor(0x0b, 0x57, 0xa4));
    pages_->setPalette(paper);
    pages_->setFrameShape(QFrame::NoFrame);
    constexpr int kMargin = 12;
    pages_->document()->setDocumentMargin(kMargin);
    connect(pages_, &QTextBrowser::sourceChanged, this, [this](const QUrl& page) {
        setWindowTitle(pages_->documentTitle() + QStringLiteral(" - ヘルプ"));
        if (page.fragment().isEmpty()) return;
        // With room below, places at the page's end get to the top of the window too.
        QTextFrame* const all = pages_->document()->rootFrame();
        QTextFrameFormat format = all->frameFormat();
        // The height at the time of the jump. Scrolling has to come after this, since the margin
        // is what makes the room.
        format.setBottomMargin(height());
        all->setFrameFormat(format);
        pages_->scrollToAnchor(page.fragment(QUrl::FullyDecoded));
    });

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    // Before the pages, so that the tools are above them, and after the layout is made, as
    // addTools() puts the toolbar into it.
    addTools();
    column->addWidget(pages_);

    const QRect screen = (opener ? opener : this)->screen()->availableGeometry();
    // On a screen with 1280 x 800 available, the limit is 1152 x 720 and the window gets 620 x
    // 720.
    resize(kSize.boundedTo(screen.size() * 9 / 10));
    if (!opener) return;
    const QRect beside = opener->window()->frameGeometry();
    // The side with more room, the right one if they are equal. On a screen from 0 to 1919 with
    // the opener from 200 to 1199, 720 are free on the right and 200 on the left, so a window 620
    // wide starts at 1300. The 1 is added because right() is the last pixel within.
    const bool isRight = screen.right() - beside.right() >= beside.left() - screen.left();
    move(isRight ? screen.right() + 1 - width() : screen.left(),
         screen.top() + (screen.height() - height()) / 2);
}

void HelpWindow::addTools() {
    auto* const tools = new QToolBar;
    const auto add = [&](const char16_t* caption, const QKeySequence& keys, auto&& work) {
        auto* const action = new QAction(QString::fromUtf16(caption), this);
        action->setShortcut(keys);
        connect(action, &QAction::triggered, this, work);
        // The window itself has the action too, so the shortcut works for those that get no
        // button, such as search and close.
        addAction(action);
        return action;
    };
    QAction* const back = add(u"戻る", QKeySequence::Back, [this] { pages_->backward(); });
    QAction* const forward = add(u"進む", QKeySequence::Forward, [this] { pages_->forward(); });
    // There is no history yet. The browser's signals enable them from here on.
    for (QAction* const way : {back, forward}) way->setEnabled(false);
    connect(pages_, &QTextBrowser::backwardAvailable, back, &QAction::setEnabled);
    connect(pages_, &QTextBrowser::forwardAvailable, forward, &QAction::setEnabled);
    tools->addActions({back, forward, add(u"目次", Qt::ALT | Qt::Key_Home, [this] {
                           pages_->setSource(contents_);
                       })});
    tools->addSeparator();

    wanted_->setPlaceholderText(QStringLiteral("このページを検索"));
    wanted_->setClearButtonEnabled(true);
    connect(wanted_, &QLineEdit::returnPressed, this, [this] { find(1); });
    // Step 0 lets the marked match stay while it grows with the typing.
    connect(wanted_, &QLineEdit::textChanged, this, [this] { find(0); });
    tools->addWidget(wanted_);
    tools->addActions({add(u"前へ", QKeySequence::FindPrevious, [this] { find(-1); }),
                       add(u"次へ", QKeySequence::FindNext, [this] { find(1); })});
    add(u"検索", QKeySequence::Find, [this] {
        wanted_->setFocus();
        wanted_->selectAll();
    });
    add(u"閉じる", Qt::Key_Escape, [this] { close(); });
    layout()->addWidget(tools);
}

void HelpWindow::open(const QUrl& page, const QUrl& contents) {
    contents_ = contents;
    pages_->setSource(page);
    // A minimised window would stay so at show().
    setWindowState(windowState() & ~Qt::WindowMinimized);
    show();
    raise();
    activateWindow();
    pages_->setFocus();
}

// step 1: the next place, -1: the one before, 0: the one marked may stay. Goes round at the ends.
void HelpWindow::find(int step) {
    // The plain text has one character for each position in the document, so its indices serve as
    // cursor positions. It is folded anew each time, as the page may have changed.
    const Folded page(pages_->document()->toPlainText());
    const QString wanted = Folded(wanted_->text()).letters;
    QTextCursor cursor = pages_->textCursor();
    // The first folded letter at or after the start of the mark, or of the cursor if nothing is
    // marked.
    const auto at =
        std::lower_bound(page.places.begin(), page.places.end(), cursor.selectionStart()) -
        page.places.begin();
    qsizetype found = -1;
    if (!wanted.isEmpty() && step < 0) {
        if (at > 0) found = page.letters.lastIndexOf(wanted, at - 1);
        if (found < 0) found = page.letters.lastIndexOf(wanted);
    } else if (!wanted.isEmpty()) {
        // With "ab" marked at 0 in "abab", step 1 searches from 1 and finds 2, the next one
        // searches from 3, finds nothing and goes round to 0. Without a mark the place at the
        // cursor itself counts, so nothing is added.
        found = page.letters.indexOf(wanted, at + (cursor.hasSelection() ? step : 0));
        if (found < 0) found = page.letters.indexOf(wanted);
    }
    const auto place = [&](qsizetype letter) {
        return page.places[static_cast<std::size_t>(letter)];
    };
    if (found < 0) {
        // The mark goes, but the cursor stays where it was and the next search starts there.
        cursor.clearSelection();
    } else {
        cursor.setPosition(place(found));
        cursor.setPosition(place(found + wanted.size()), QTextCursor::KeepAnchor);
    }
    pages_->setTextCursor(cursor);
    // An empty field is not a failed search and does not turn red.
    const bool isMissing = found < 0 && !wanted.isEmpty();
    wanted_->setStyleSheet(isMissing ? QStringLiteral("color: #c00000") : QString());
}

bool HelpWindow::event(QEvent* event) {
    // The dialog that blocks this window is not through with its own opening yet.
    if (event->type() == QEvent::WindowBlocked)
        QMetaObject::invokeMethod(this, &HelpWindow::stayUsable, Qt::QueuedConnection);
    return QWidget::event(event);
}

// What belongs to a modal dialog can be used beside it.
void HelpWindow::stayUsable() {
    // Null once no dialog is open, which then detaches this window again.
    QWindow* const dialog = QGuiApplication::modalWindow();
    // Without a native window there is nothing to attach. If the dialog is the same, a second
    // connection is spared.
    if (!windowHandle() || windowHandle()->transientParent() == dialog) return;
    windowHandle()->setTransientParent(dialog);
    // Queued, so that the dialog is gone when this looks again: a dialog still open around it
    // takes its place, or none does.
    if (dialog)
        connect(dialog, &QObject::destroyed, this, &HelpWindow::stayUsable, Qt::QueuedConnection);
}

// The window that a new dialog should belong to. If the help is active, this is the open modal
// dialog, else the first visible main window that is not minimised, and null if there is none.
QWidget* askingWindow() {
    QWidget* const active = QApplication::activeWindow();
    if (!dynamic_cast<HelpWindow*>(active)) return active;
    if (QWidget* const dialog = QApplication::activeModalWidget()) return dialog;
    // Some desktops hide what belongs to a minimised window.
    const QWidgetList windows = QApplication::topLevelWidgets();
    const auto main = std::ranges::find_if(windows, [active](const QWidget* window) {
        return window != active && window->isVisible() && !window->isMinimized() &&
               !window->parentWidget() && window->windowType() == Qt::Window;
    });
    return main == windows.end() ? nullptr : *main;
}

}  // namespace ox
