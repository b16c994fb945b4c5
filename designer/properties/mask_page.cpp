/*
 * Keeps three things in step: the settings, the mask text made from them, and the controls that
 * show both. A control that was bound writes into settings_ and calls build, which makes a new
 * mask. Typed text goes to take, which checks it and parses it back into settings_. Both finish
 * with showSettings and then emit edited, while setValue shows a mask from outside without
 * emitting the signal itself.
 */
#include "designer/properties/mask_page.h"

#include <QFontDatabase>
#include <QFormLayout>
#include <QToolTip>
#include <QVBoxLayout>
#include <algorithm>
#include <type_traits>

namespace designer {
namespace {

constexpr int kMaskBytes = 32767;
// Also compared with the visible tooltip in take, to tell this message from other tooltips.
const QString kRefused = QStringLiteral(
    "編集子に使えない文字か、使えない並びです。\n"
    "「￥」や「円」は、フィールドの横に文字として置きます。");

}  // namespace

// text_ is initialised with page_, so page_ has to stay declared ahead of it in the class.
MaskPage::MaskPage(Style style, const std::function<QWidget*()>& newSample)
    : page_(style == Style::kPage),
      frames_(new QStackedWidget),
      text_(new ByteLimitedText(page_ ? "txtFormat" : "TextGridFormat",
                                {.bytes = kMaskBytes, .oneLine = !page_})) {
    auto* all = new QVBoxLayout(this);
    if (!page_) {
        all->setContentsMargins({});
        settings_.decimals = 0;
    }
    // The captions are numbered from 0 and the number is cast to the kind, which showSettings uses
    // again as the index of the frame. Captions, enumerators and the frames below therefore need
    // the same order.
    all->addWidget(
        choices("optFormatType", "cmbFormat", 3, {"文字型", "数値型", "日付型"}, settings_.kind));
    for (QWidget* frame : {textFrame(), numberFrame(), dateFrame(newSample)}) {
        auto* place = new QWidget;  // of which the frame takes what it needs
        auto* column = new QVBoxLayout(place);
        column->setContentsMargins({});
        column->addWidget(frame);
        // The date frame already has a sample beside its lists. dates_ is set here, because the
        // three frames are made before the loop body first runs.
        if (newSample && !frame->isAncestorOf(dates_)) column->addWidget(newSample());
        frames_->addWidget(place);
    }
    text_->setAccessibleName("編集子");
    // Breaks stay off until setValue brings a mask that has one.
    text_->allowBreaks(false);
    text_->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    text_->setFixedHeight(text_->fontMetrics().height() * (page_ ? 3 : 1) + 12);
    connect(text_, &ByteLimitedText::edited, this, &MaskPage::take);
    all->addWidget(text_);  // above, where it stays whatever the frames need
    all->addWidget(frames_, 1);
    // Comes last, since it uses zeroHide_, dates_ and times_, which the frame functions set.
    showSettings();
}

// Makes a group of options or a list with the same numbering, so that the third caption stores 2
// in value. The reference is kept by bind and has to outlive the widget; callers pass members of
// settings_.
QWidget* MaskPage::choices(const char* optionsName, const char* listName, int columns,
                           std::initializer_list<const char*> captions, auto& value) {
    const auto fill = [&](auto* widget) {
        int number = 0;
        for (const char* caption : captions) widget->add(number++, caption);
        bind(widget, value);
        return widget;
    };
    if (page_) return fill(new PictureOptions(optionsName, {}, columns));
    return fill(new ChoiceList(listName));
}

// Ties a control to a setting in both directions: showing_ gets a function that shows the value,
// and an edit stores it and rebuilds the mask. Both hold a reference into settings_, which stays
// good when settings_ is assigned as a whole.
template <class Widget, class Value>
void MaskPage::bind(Widget* widget, Value& value) {
    showing_.push_back([widget, &value] { widget->setValue(static_cast<int>(value)); });
    connect(widget, &Widget::edited, this, [this, &value](int edited) {
        value = static_cast<Value>(edited);
        build();
    });
}

QWidget* MaskPage::textFrame() {
    auto* frame = new QGroupBox;
    frame->setObjectName("frameFormatText");
    auto* form = new QFormLayout(frame);
    auto* columns = new NumberBox("txtTextCols", 9999, 1, page_ ? 9999 : 4000);
    auto* fill = new CheckBox("chkSpaceSpl", page_ ? "空白詰めあり" : "前空白詰め");
    bind(columns, settings_.columns);
    bind(fill, settings_.fillBlanks);
    addRow(form, "桁数", columns);
    form->addRow(fill);
    return frame;
}

QWidget* MaskPage::numberFrame() {
    auto* frame = new QGroupBox;
    frame->setObjectName("frameFormatNum");
    auto* form = new QFormLayout(frame);
    auto* digits = new NumberBox("txtSeisu", 99, 1, 20);
    auto* decimals = new NumberBox("txtShosu", 9, 0, 9);
    bind(digits, settings_.digits);
    bind(decimals, settings_.decimals);
    addRow(form, "整数部桁数", digits);
    addRow(form, page_ ? "小数点以下桁数" : "小数部桁数", decimals);
    auto* comma = new CheckBox("chkComma", "ｶﾝﾏ編集");
    auto* zeroFill = new CheckBox("chkZeroSpl", "前ｾﾞﾛ詰め");
    // Kept as a member because showSettings disables it while zeros are filled in front.
    zeroHide_ = new CheckBox("chkZeroHide", "ｾﾞﾛ非表示");
    bind(comma, settings_.comma);
    bind(zeroFill, settings_.zeroFill);
    bind(zeroHide_, settings_.zeroHide);
    for (CheckBox* box : {comma, zeroFill, zeroHide_}) form->addRow(box);
    return frame;
}

QWidget* MaskPage::dateFrame(const std::function<QWidget*()>& newSample) {
    auto* frame = new QGroupBox;
    frame->setObjectName("frameFormatDate");
    auto* grid = new QGridLayout(frame);
    auto* withDate = new CheckBox("chkFormatDate", "日付を含める");
    auto* withTime = new CheckBox("chkFormatTime", "時間を含める");
    // The position of a caption is the stored number, so new formats cannot go in between without
    // changing what the numbers mean.
    dates_ = choices("optFormatDate", "cmbDate", 1,
                     {"2005/08/31", "08/31", "2005年08月31日", "08月31日", "H17年08月31日",
                      "平17年08月31日", "平成17年08月31日"},
                     settings_.date);
    times_ = choices("optFormatTime", "cmbTime", 1,
                     {"08:02:05", "08:52", "08時52分05秒", "08時52分"}, settings_.time);
    bind(withDate, settings_.withDate);
    bind(withTime, settings_.withTime);
    grid->addWidget(withDate, 0, 0);
    grid->addWidget(withTime, 0, 1);
    grid->addWidget(dates_, 1, 0);
    auto* beside = new QVBoxLayout;
    beside->addWidget(times_);
    if (newSample)
        beside->addWidget(newSample());
    else
        beside->addStretch();
    grid->addLayout(beside, 1, 1);
    return frame;
}

// Runs the functions collected by bind, then sets what depends on several controls: the visible
// frame and what is enabled. It takes settings_ and mask_ as they are, so both must be up to date
// before the call.
void MaskPage::showSettings() {
    for (const auto& show : showing_) show();
    frames_->setCurrentIndex(static_cast<int>(settings_.kind));
    zeroHide_->setEnabled(!settings_.zeroFill);
    dates_->setEnabled(settings_.withDate);
    times_->setEnabled(settings_.withTime);
    text_->setValue(mask_);
}

void MaskPage::setValue(const QString& mask) {
    if (mask == mask_) return;
    mask_ = mask;
    settings_ = parseEditMask(mask, settings_);
    // A mask of blanks alone says nothing about its kind; on the page it counts as text.
    if (page_ && mask.trimmed().isEmpty()) settings_.kind = EditMask::Kind::kText;
    // Decided before showSettings puts the mask into the box.
    text_->allowBreaks(page_ && hasBreak(mask));
    showSettings();
}

// mask_ is set before the signal goes out, so a receiver that hands the same mask back to setValue
// causes no further work.
void MaskPage::build() {
    mask_ = buildEditMask(settings_);
    showSettings();
    Q_EMIT edited(mask_);
}

// What makes a mask invalid does not enter, and what it was to replace stays selected. Taking
// characters away may do so for a while, and old forms have masks that are none; whoever stores the
// mask looks at it once more.
void MaskPage::take(const QString& entered) {
    const QString typed = withPlainSigns(entered);
    if (typed != entered) {
        QTextCursor place = text_->textCursor();
        // The text is replaced as a whole, so the place of the cursor is noted first and set again
        // afterwards.
        const int position = place.position();
        text_->setValue(typed);
        place.setPosition(position);
        text_->setTextCursor(place);
    }
    // A text cursor counts a line break as one position. Without the carriage returns, the offsets
    // found below fit the box.
    const auto inBox = [](QString mask) { return mask.remove(u'\r'); };
    const QString before = inBox(mask_);
    const QString after = inBox(typed);
    const auto shorter = std::min(before.size(), after.size());
    const auto differs = std::mismatch(before.begin(), before.begin() + shorter, after.begin());
    const qsizetype start = differs.first - before.begin();
    // The common end may only use what the common start left over, or the two would overlap in the
    // shorter text. From "#,##0" to "#,#x0" start is 3 and kept is 1.
    const auto tail =
        std::mismatch(before.rbegin(), before.rbegin() + (shorter - start), after.rbegin());
    const qsizetype kept = tail.first - before.rbegin();
    // True when something was put in, not just taken away: "#,#x0" has 5 characters, more than 3 +
    // 1. For "#,##0" cut to "#,#0" it is 4 against 3 + 1, so false.
    const bool hasMore = after.size() > start + kept;
    // A mask that was already invalid may be edited further, as otherwise no key would be accepted
    // in it.
    if (hasMore && !isEditMask(typed, true) && isEditMask(mask_, true)) {
        // Puts the old mask back and selects the part that was to be replaced, in the example from
        // 3 to 5 - 1 = 4. Neither mask_ nor settings_ has changed yet, and no signal is sent.
        text_->setValue(mask_);
        QTextCursor place = text_->textCursor();
        place.setPosition(static_cast<int>(start));
        place.setPosition(static_cast<int>(before.size() - kept), QTextCursor::KeepAnchor);
        text_->setTextCursor(place);
        tellBelow(*text_, kRefused);
        return;
    }
    if (QToolTip::text() == kRefused) QToolTip::hideText();
    mask_ = typed;
    // On the page, taking characters away leaves the options as they were; in the frame they
    // follow each accepted change.
    if (hasMore || !page_) settings_ = parseEditMask(typed, settings_);
    showSettings();
    Q_EMIT edited(mask_);
}

}  // namespace designer
