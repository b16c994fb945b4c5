/*
 * Two input boxes that tell of the user's changes through edited() and stay silent when the
 * program sets a value. PlaceBox steps through rows or columns and checks what is typed;
 * TextChoice shows a list but can also hold a text that is not in it. The silence of setValue()
 * lets a dialog refresh its boxes without taking that for input.
 */
#include "designer/reports/report_boxes.h"

#include <QEvent>
#include <QLineEdit>
#include <QSignalBlocker>
#include <algorithm>

#include "designer/reports/report_settings.h"

namespace designer {

PlaceBox::PlaceBox(const char* name, Kind kind, bool optional) : kind_(kind), optional_(optional) {
    setObjectName(name);
    lineEdit()->installEventFilter(this);
    setFixedWidth(fontMetrics().horizontalAdvance(kNoFieldNames) + 2 * sizeHint().height());
    connect(lineEdit(), &QLineEdit::textEdited, this, &PlaceBox::edited);
}

// Setting an equal text again would move the cursor while the user types.
void PlaceBox::setValue(const QString& text) {
    if (text != lineEdit()->text()) lineEdit()->setText(text);
}

void PlaceBox::stepBy(int steps) {
    const QString text = lineEdit()->text();
    const int now = kind_ == kRow ? text.toInt() : columnNumber(text);
    // The words for no place read as row 0, so one step up gives 1. A step down from 1 gives 0,
    // shown as the words, if the box is optional; otherwise it stays at 1.
    const int next = std::max(now + steps, optional_ ? 0 : 1);
    const int place = kind_ == kRow ? next : std::min(next, kLastColumn);
    setValue(place == 0          ? kNoFieldNames
             : kind_ == kLetters ? columnLetters(place)
                                 : QString::number(place));
    selectAll();
    // setText() does not send textEdited(), so the step has to be told here.
    Q_EMIT edited(lineEdit()->text());
}

bool PlaceBox::eventFilter(QObject* box, QEvent* event) {
    if (event->type() != QEvent::MouseButtonDblClick)
        return QAbstractSpinBox::eventFilter(box, event);
    selectAll();
    // Stops the line edit from handling the double click itself, which would select a single word.
    return true;
}

QValidator::State PlaceBox::validate(QString& text, int& cursor) const {
    constexpr int kLongest = 7;
    if (optional_ && text == kNoFieldNames) return QValidator::Acceptable;
    // A place that is typed into the words takes their place.
    if (optional_)
        for (qsizetype i = text.size(); i-- > 0;) {
            // Goes from the end so that removing does not shift the characters still to be looked
            // at. A 5 typed behind the first character of the words leaves "5" with the cursor
            // behind it.
            if (!kNoFieldNames.contains(text[i])) continue;
            text.remove(i, 1);
            if (i < cursor) --cursor;
        }
    if (text.isEmpty()) return QValidator::Intermediate;
    if (kind_ == kLetters) {
        text = text.toUpper();
        return columnNumber(text) > 0 && !text[0].isDigit() ? QValidator::Acceptable
                                                            : QValidator::Invalid;
    }
    if (!std::all_of(text.begin(), text.end(), [](QChar c) { return c >= u'0' && c <= u'9'; }))
        return QValidator::Invalid;
    // A number too large for an int reads as 0 here, but is refused below for its length.
    if (kind_ == kNumber && text.toInt() > kLastColumn) text = QString::number(kLastColumn);
    return text.size() <= kLongest ? QValidator::Acceptable : QValidator::Invalid;
}

TextChoice::TextChoice(const char* name, bool typing) {
    setObjectName(name);
    setEditable(true);  // shows texts that the list lacks
    setInsertPolicy(NoInsert);
    setMinimumContentsLength(24);
    lineEdit()->setReadOnly(!typing);
    connect(this, &QComboBox::activated, this, [this] { Q_EMIT edited(currentText()); });
    connect(lineEdit(), &QLineEdit::textEdited, this, &TextChoice::edited);
}

void TextChoice::setItems(const QStringList& items) {
    // clear() also empties the text, so it is kept and put back, even if the new list lacks it.
    const QString text = currentText();
    clear();
    addItems(items);
    setValue(text);
}

void TextChoice::setValue(const QString& text) {
    if (text == currentText()) return;
    // Without a match the index becomes -1, which empties the box; therefore the text is set
    // afterwards.
    setCurrentIndex(findText(text, Qt::MatchExactly | Qt::MatchCaseSensitive));
    setEditText(text);
}

}  // namespace designer
