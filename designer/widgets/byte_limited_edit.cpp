/*
 * Keeps what the user enters into two kinds of text box within a limit of bytes or characters and
 * free of refused characters. Both let Qt apply the edit first, then pass the whole text and the
 * cursor to limited(), which cleans it and cuts before the cursor, and write the result back only
 * where it differs. They report the outcome with edited(). setValue() goes past all this: it
 * neither filters nor emits.
 */
#include "designer/widgets/byte_limited_edit.h"

#include <QApplication>
#include <QKeyEvent>
#include <QSignalBlocker>
#include <QToolTip>

#include "designer/document/text_bytes.h"

namespace designer {
namespace {

// The limit in characters goes before the other two. size() counts UTF-16 units, so a surrogate
// pair is two characters here, or four bytes with unicode.
int bytesOf(const QString& text, const TextLimit& limit) {
    if (limit.characters) return static_cast<int>(text.size());
    return limit.unicode ? 2 * static_cast<int>(text.size()) : byteLength(text);
}

// TAB separates the parts of a stored text, and NUL ends it.
QString enterable(const QString& text, const TextLimit& limit, bool severalLines,
                  QStringList& refused) {
    // Tested once for the whole text, so that the loop needs to ask for single characters only
    // when something does not fit.
    const bool allFit = limit.unicode || fitsCodePage(text);
    const QLatin1String forbidden(limit.forbidden);
    QString result;
    result.reserve(text.size());
    qsizetype letter = 0;  // that a mark belongs to
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        const bool isBreak = c == '\n' && severalLines;
        // These become a blank before the tests below, so they are replaced and not reported. A
        // '\n' is kept only where several lines are allowed.
        const bool isBlank = c.category() == QChar::Other_Control || c == QChar::LineSeparator ||
                             c == QChar::ParagraphSeparator;
        const QStringView character = isBlank && !isBreak
                                          ? QStringView(u" ")
                                          : QStringView(text).mid(i, c.isHighSurrogate() ? 2 : 1);
        const char32_t code = character.toUcs4().value(0);
        // A refused combining mark is reported together with its letter: with the letter at 3 and
        // the mark at 4, mid(3, 2) is shown.
        if (!QChar::isMark(code)) letter = i;
        const qsizetype end = i + character.size();
        // A permitted break need not fit the code page. Of what is left out, only visible
        // characters are listed for the user.
        if (!forbidden.contains(character.front()) &&
            (allFit || isBreak || fitsCodePage(character.toString())))
            result += character;
        else if (QChar::isPrint(code) && !QChar::isSpace(code))
            refused += text.mid(letter, end - letter);
        // With ++i the loop goes on at end, past the low half of a surrogate pair.
        i = end - 1;
    }
    return result;
}

// One key that does nothing is seen, one character out of a pasted name is not.
void tellRefused(QWidget& box, QStringList refused) {
    refused.removeDuplicates();
    if (refused.isEmpty()) return;
    constexpr qsizetype kShown = 10;
    tellBelow(box, QStringLiteral("ここに使えない文字を除きました。\n") +
                       refused.mid(0, kShown).join(u' '));
}

}  // namespace

void tellBelow(QWidget& box, const QString& text) {
    QApplication::beep();
    QToolTip::showText(box.mapToGlobal(QPoint(0, box.height())), text, &box);
}

QString limited(QWidget& box, const QString& text, int& cursor, const TextLimit& limit,
                bool severalLines) {
    QStringList refused;
    const QString typed = text.left(cursor);
    // Cells of a worksheet are copied with the end of their line.
    QString head =
        enterable(severalLines ? typed : trimBreaks(typed), limit, severalLines, refused);
    const QString tail = enterable(text.mid(cursor), limit, severalLines, refused);
    // Breaks count as the CR LF that is stored: "a\nb" takes 4 bytes of the code page, not 3.
    const auto length = [&](const QString& part) {
        return bytesOf(severalLines ? withCrLf(part) : part, limit);
    };
    tellRefused(box, refused);
    // Text after the cursor was there before the edit, so it keeps its room and the new text
    // before the cursor gives way.
    const int room = limit.bytes - length(tail);
    for (int excess = length(head) - room; excess > 0 && !head.isEmpty();
         excess = length(head) - room) {
        // A character of the code page has at most two bytes, so cutting half the excess does not
        // take too many. With single-byte letters and an excess of 5, the cuts are 2, 1, 1 and 1.
        head.chop(qMax(1, excess / 2));
        // The cut may have split a surrogate pair; its first half alone is no character.
        if (!head.isEmpty() && head.back().isHighSurrogate()) head.chop(1);
    }
    cursor = static_cast<int>(head.size());
    return head + tail;
}

ByteLimitedEdit::ByteLimitedEdit(const char* name, const TextLimit& limit) : limit_(limit) {
    setObjectName(name);
    // textEdited does not come from setText(), so neither setValue() nor the correction in
    // limitText() leads back here.
    connect(this, &QLineEdit::textEdited, this, &ByteLimitedEdit::limitText);
}

void ByteLimitedEdit::setValue(const QString& value) {
    // setText() would move the cursor and drop the undo history, even for an equal text, such as
    // when a dialog refreshes after each edit.
    if (value != text()) setText(value);
}

void ByteLimitedEdit::limitText() {
    int cursor = cursorPosition();
    const QString allowed = limited(*this, text(), cursor, limit_, limit_.keepsBreaks);
    if (allowed != text()) {
        setText(allowed);
        setCursorPosition(cursor);
    }
    Q_EMIT edited(allowed);
}

void ByteLimitedEdit::mouseDoubleClickEvent(QMouseEvent*) {
    selectAll();
}

ByteLimitedText::ByteLimitedText(const char* name, const TextLimit& limit) : limit_(limit) {
    setObjectName(name);
    // Otherwise Tab would enter a character that enterable() turns into a blank.
    setTabChangesFocus(true);
    if (limit.oneLine) {
        setLineWrapMode(NoWrap);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    }
    QSizePolicy policy = sizePolicy();
    policy.setVerticalStretch(1);  // forms give room only to what asks for a share
    setSizePolicy(policy);
    // Unlike textEdited above, textChanged also follows changes by the program, which therefore
    // have to block signals.
    connect(this, &QPlainTextEdit::textChanged, this, &ByteLimitedText::limitText);
}

void ByteLimitedText::setValue(const QString& value) {
    // Compared with shown_ and not with toPlainText(), whose lines end with LF alone.
    if (value == shown_) return;
    // Without this, limitText() would shorten a set text that is too long and emit edited() for
    // it.
    const QSignalBlocker quiet(this);
    shown_ = value;
    setPlainText(value);
}

void ByteLimitedText::keyPressEvent(QKeyEvent* event) {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // An ignored key goes on to the parent widget, and so reaches the dialog.
    if (isEnter && limit_.oneLine)
        event->ignore();
    else if (isEnter && event->modifiers().testFlag(Qt::ControlModifier))
        insertPlainText("\n");  // also where Enter alone leads on
    else
        PlainTextEdit::keyPressEvent(event);
}

// Tab selects the text, as it does in boxes of one line.
void ByteLimitedText::focusInEvent(QFocusEvent* event) {
    PlainTextEdit::focusInEvent(event);
    const Qt::FocusReason reason = event->reason();
    if (reason == Qt::TabFocusReason || reason == Qt::BacktabFocusReason) selectAll();
}

QSize ByteLimitedText::sizeHint() const {
    return {ox::PlainTextEdit::sizeHint().width(), fontMetrics().lineSpacing() * 4};
}

void ByteLimitedText::mouseDoubleClickEvent(QMouseEvent* event) {
    if (limit_.unicode)
        QPlainTextEdit::mouseDoubleClickEvent(event);
    else
        selectAll();
}

void ByteLimitedText::limitText() {
    QTextCursor place = textCursor();
    int cursor = place.position();
    const QString text = toPlainText();
    const QString allowed = limited(*this, text, cursor, limit_, !limit_.oneLine);
    if (allowed != text) {
        // Keeps insertText() from calling limitText() again.
        const QSignalBlocker quiet(this);
        // Replacing the text through a cursor keeps the undo history, which setPlainText() would
        // clear.
        place.select(QTextCursor::Document);
        place.insertText(allowed);
        place.setPosition(cursor);
        setTextCursor(place);
    }
    const QString stored = withCrLf(allowed);
    // shown_ is renewed before the signal, so a setValue() with the same text in answer to it
    // returns at once. When the only character typed was refused, the text is as before and
    // nothing is emitted.
    if (std::exchange(shown_, stored) != stored) Q_EMIT edited(stored);
}

}  // namespace designer
