#include "designer/canvas/inline_editor.h"

#include <QApplication>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QSignalBlocker>
#include <QTimer>

#include "designer/document/edit_mask.h"
#include "designer/document/text_bytes.h"
#include "designer/widgets/byte_limited_edit.h"
#include "desktop/typing_conversion.h"

namespace designer {
namespace {

constexpr int kMaxBytes = 32767;

}  // namespace

InlineEditor::InlineEditor(QWidget* parent) : PlainTextEdit(parent) {
    setObjectName("TextInputBox");
    setTabChangesFocus(true);
    setFrameShape(QFrame::NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    document()->setDocumentMargin(0);
    setCursor(Qt::IBeamCursor);
    hide();
    connect(this, &QPlainTextEdit::textChanged, this, &InlineEditor::limitText);
}

void InlineEditor::open(QWidget* canvas, const QRect& place, const Typing& typing) {
    if (!commit()) return;
    typing_ = typing;
    setParent(canvas);
    setGeometry(place);
    setFont(typing.font);
    setLineWrapMode(typing.oneLine ? NoWrap : WidgetWidth);
    constexpr QColor kDataBack(224, 224, 224);
    QPalette colours = palette();
    colours.setColor(QPalette::Base, typing.kind == Typing::Kind::kValue ? kDataBack : Qt::white);
    colours.setColor(QPalette::Text, Qt::black);
    setPalette(colours);
    {
        const QSignalBlocker quiet(this);
        setPlainText(typing.text);
    }
    before_ = typed();
    if (typing.selected) selectAll();
    open_ = true;
    show();
    raise();
    setFocus();
    Q_EMIT opened();
}

QString InlineEditor::typed() const {
    const QString text = withCrLf(toPlainText());
    return typing_.kind == Typing::Kind::kWords ? text : trimBreaks(text);
}

bool InlineEditor::commit() {
    if (!open_ || committing_) return true;
    const QScopedValueRollback committing(committing_, true);
    if (hasFocus()) ox::endConversion();  // what it still holds was typed too
    const QString text = typed();
    if (text != before_ && !typing_.store(text)) {
        // The focus may be on its way to another widget.
        QTimer::singleShot(0, this, [this] { setFocus(); });
        return false;
    }
    discard();
    return true;
}

void InlineEditor::discard() {
    if (!std::exchange(open_, false)) return;
    if (hasFocus()) parentWidget()->setFocus();  // else the next keys go to whatever Tab leads to
    hide();
    Q_EMIT closed();
}

void InlineEditor::focusOutEvent(QFocusEvent* event) {
    QPlainTextEdit::focusOutEvent(event);
    // A menu or another window takes the focus for a while only.
    if (event->reason() != Qt::PopupFocusReason && event->reason() != Qt::MenuBarFocusReason &&
        event->reason() != Qt::ActiveWindowFocusReason)
        commit();
}

// Masks are checked with the text that a key would give, except those of old forms that are none.
bool InlineEditor::accepts(const QString& typed) const {
    if (typing_.kind != Typing::Kind::kMask || typed.isEmpty()) return true;
    const QTextCursor cursor = textCursor();
    QString text = toPlainText();
    text.replace(cursor.selectionStart(), cursor.selectionEnd() - cursor.selectionStart(), typed);
    return isEditMask(withPlainSigns(text), breaksLines()) ||
           !isEditMask(toPlainText(), breaksLines());
}

// Masks, and values of fields with one line, have no line breaks, unless one is there already.
bool InlineEditor::breaksLines() const {
    return typing_.kind == Typing::Kind::kWords || typing_.text.contains('\n') ||
           (typing_.kind == Typing::Kind::kValue && !typing_.oneLine);
}

// The canvas under the box would take a press that is left over for one of its own.
void InlineEditor::mousePressEvent(QMouseEvent* event) {
    PlainTextEdit::mousePressEvent(event);
    event->accept();
}

void InlineEditor::keyPressEvent(QKeyEvent* event) {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (isEnter && typing_.oneLine && typing_.kind == Typing::Kind::kValue) {
        commit();
        return;
    }
    const bool isText = !event->text().isEmpty() && event->text().front().isPrint() &&
                        !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier));
    if ((isEnter && !(breaksLines() && accepts("\n"))) || (isText && !accepts(event->text()))) {
        QApplication::beep();
        return;
    }
    QPlainTextEdit::keyPressEvent(event);
}

void InlineEditor::inputMethodEvent(QInputMethodEvent* event) {
    if (accepts(event->commitString())) return QPlainTextEdit::inputMethodEvent(event);
    QApplication::beep();
    QInputMethodEvent without(event->preeditString(), event->attributes());
    QPlainTextEdit::inputMethodEvent(&without);
}

// Whatever way it came: only what the form can hold.
void InlineEditor::limitText() {
    const bool isMask = typing_.kind == Typing::Kind::kMask;
    QTextCursor place = textCursor();
    int cursor = place.position();
    const QString text = toPlainText();
    QString allowed = limited(*this, text, cursor, {kMaxBytes, !isMask}, breaksLines());
    if (isMask) allowed = withPlainSigns(allowed);
    if (allowed == text) return;
    const QSignalBlocker quiet(this);
    place.select(QTextCursor::Document);
    place.insertText(allowed);
    place.setPosition(cursor);
    setTextCursor(place);
}

}  // namespace designer
