/*
 * Lets the user choose pages and turns the choice into a checked range. The options and the two
 * boxes work on one stored choice: what the user does goes through one method that reads the boxes
 * and emits the result, while a value set from outside is shown without that signal, so an owner
 * that hands the choice back starts no circle. The numbers are checked only when the range is
 * asked for.
 */
#include "designer/output/page_range.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QRegularExpressionValidator>
#include <QVBoxLayout>

#include "desktop/digit_keys.h"

namespace designer {

PageBox::PageBox(const QString& title, bool offersCurrent)
    : offersCurrent_(offersCurrent), options_(new PictureOptions("OptionPage", title)) {
    options_->add(option(PageChoice::kAll), QStringLiteral("全ページ"));
    if (offersCurrent) options_->add(option(PageChoice::kCurrent), QStringLiteral("現在のページ"));
    options_->add(option(PageChoice::kRange), QStringLiteral("ページ指定"));
    connect(options_, &PictureOptions::edited, this, [this](int chosen) {
        // The number of an option depends on whether the current page is offered, so the kind is
        // found by comparing.
        for (const auto kind : {PageChoice::kAll, PageChoice::kCurrent, PageChoice::kRange})
            if (option(kind) == chosen) change(kind);
    });

    auto* const all = new QVBoxLayout(this);
    all->setContentsMargins({});
    all->addWidget(options_);
    auto* const row = new QHBoxLayout;
    // Placed in the row after the last option, which is why the options have to be added before.
    static_cast<QGridLayout*>(options_->layout())->addLayout(row, options_->count(), 0);
    row->addSpacing(fontMetrics().averageCharWidth() * 4);
    const QString captions[] = {QStringLiteral("ﾍﾟｰｼﾞから"), QStringLiteral("ﾍﾟｰｼﾞまで")};
    for (int i = 0; i < 2; ++i) {
        auto* const page = pages_[i] = new QLineEdit;
        page->setObjectName(QStringLiteral("TextPage(%1)").arg(i));
        page->setAccessibleName(captions[i]);
        // Nine digits at the most, so even 999999999 fits into an int. An empty box is allowed
        // here; it reads as 0 and is refused later as a page.
        page->setValidator(new QRegularExpressionValidator(
            QRegularExpression(QStringLiteral("[0-9]{0,9}")), page));
        ox::typeDigits(page);
        page->setFixedWidth(fontMetrics().averageCharWidth() * 10);
        page->installEventFilter(this);
        row->addWidget(page);
        row->addWidget(new QLabel(captions[i]));
        connect(page, &QLineEdit::textEdited, this, [this] { change(PageChoice::kRange); });
    }
    row->addStretch();
}

std::optional<PageRange> PageBox::range(int current, int count, Questions& questions,
                                        const QString& title) {
    const auto refuse = [&](QLineEdit* box, const QString& message) {
        box->setFocus(Qt::TabFocusReason);
        questions.tell(Questions::Icon::kWarning, message, title);
        return std::nullopt;
    };
    PageRange range{1, count, choice_.parity, choice_.kind == PageChoice::kAll};
    if (choice_.kind == PageChoice::kCurrent) range.first = range.last = current;
    if (choice_.kind == PageChoice::kRange) {
        range.first = choice_.first.toInt();
        range.last = choice_.last.toInt();
    }
    // Asked first: with no pages the other checks would blame the numbers in the boxes.
    if (count < 1)
        return refuse(pages_[0], QStringLiteral("出力するデータがありません。データを読み込むか、"
                                                "入力して下さい。"));
    if (range.first < 1 || range.first > count)
        return refuse(pages_[0], QStringLiteral("開始ページ入力エラー"));
    if (range.last < 1 || range.last > count)
        return refuse(pages_[1], QStringLiteral("終了ページ入力エラー"));
    if (range.last < range.first)
        return refuse(pages_[1], QStringLiteral("終了ページの値は開始ページ以上に設定して下さい"));
    return range;
}

int PageBox::option(PageChoice::Kind kind) const {
    if (offersCurrent_) return kind;
    // Without the current page the range moves up to number 1, and -1 stands for the kind that has
    // no option.
    return kind == PageChoice::kRange ? 1 : kind == PageChoice::kAll ? 0 : -1;
}

void PageBox::change(PageChoice::Kind kind) {
    choice_.kind = kind;
    choice_.first = pages_[0]->text();
    choice_.last = pages_[1]->text();
    options_->setValue(option(kind));
    Q_EMIT edited(choice_);
}

void PageBox::setValue(const PageChoice& choice) {
    choice_ = choice;
    options_->setValue(option(choice.kind));
    const QString texts[] = {choice.first, choice.last};
    for (int i = 0; i < 2; ++i)
        if (pages_[i]->text() != texts[i]) pages_[i]->setText(texts[i]);
}

bool PageBox::eventFilter(QObject* box, QEvent* event) {
    if (event->type() == QEvent::MouseButtonDblClick) {
        static_cast<QLineEdit*>(box)->selectAll();
        return true;
    }
    if (event->type() != QEvent::KeyPress) return false;
    const auto& press = static_cast<QKeyEvent&>(*event);
    // Control characters aren't printable, so copying with the keyboard leaves the choice alone.
    // The box still gets the key afterwards.
    if (press.key() != Qt::Key_Return && press.key() != Qt::Key_Enter) {
        // Also one that the box refuses.
        if (!press.text().isEmpty() && press.text()[0].isPrint()) change(PageChoice::kRange);
        return false;
    }
    // Enter goes from the first box to the second and from there ends the entry; the box itself
    // doesn't get it.
    if (box == pages_[0])
        pages_[1]->setFocus();
    else
        Q_EMIT finished();
    return true;
}

}  // namespace designer
