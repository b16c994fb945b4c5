/*
 * Lets the user type into a field of the page, with one of four input widgets laid over it. open()
 * picks the widget by the kind of field, fills it and remembers its text; takeTyped() later gives
 * the text if it differs from that. Between open() and close() the pointer open_ names the widget
 * in use, and typed(), takeTyped(), hasFocus(), endTyping() and close() need it set. Keys that
 * leave a field are caught in the event filter and passed on as nextWanted().
 */
#include "controls/viewer/field_editor.h"

#include <algorithm>

#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>

#include "desktop/plain_text_edit.h"
#include "desktop/screen_font.h"
#include "platform/codepage.h"

namespace ox::controls {

namespace {

QString text(std::u16string_view units) {
    return QString(reinterpret_cast<const QChar*>(units.data()),
                   static_cast<qsizetype>(units.size()));
}

QFont fontOf(const FieldItemFont& font, int scale) {
    // The size is in tenths: 105 at a scale of 200 gives 10.5 * 200 / 100 = 21.
    QFont result = screenFont(text(platform::utf16From932(font.face)),
                              font.size / 10.0 * scale / 100, font.bold, font.italic);
    // 4000 is the highest stretch that QFont takes, and 0 or less leaves the font as it is.
    if (font.widthPercent > 0 && font.widthPercent != 100)
        result.setStretch(std::min(font.widthPercent, 4000));
    return result;
}

// Drops what no number has, and keeps the caret where it was in the text.
void keepNumber(QLineEdit& edit, const QString& typed) {
    const auto isPart = [](QChar c) { return QStringLiteral("0123456789,-.").contains(c); };
    if (std::all_of(typed.begin(), typed.end(), isPart)) return;
    QString kept = typed;
    kept.removeIf([&](QChar c) { return !isPart(c); });
    // The caret goes back by as many characters as were dropped. In "12a3" with the caret after
    // the "a", one is dropped and the caret moves from 3 to 2, between "2" and "3". setText() does
    // not emit textEdited, so this does not call itself again.
    const qsizetype dropped = typed.size() - kept.size();
    const int caret = std::max(edit.cursorPosition() - static_cast<int>(dropped), 0);
    edit.setText(kept);
    edit.setCursorPosition(caret);
}

}  // namespace

// The four widgets are children of the window, which deletes them, so the window has to outlive
// the editor.
FieldEditor::FieldEditor(QWidget& window)
    : window_(window),
      line_(new QLineEdit(&window)),
      lines_(new PlainTextEdit(&window)),
      editableList_(new QComboBox(&window)),
      list_(new QComboBox(&window)) {
    // What is typed must not become a new choice, and a completer would change it on the way.
    editableList_->setEditable(true);
    editableList_->setInsertPolicy(QComboBox::NoInsert);
    editableList_->setCompleter(nullptr);
    lines_->setTabChangesFocus(true);
    // Most fields are one line high, and the caret brings the rest into sight.
    lines_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    // What is typed on the page stands on white in any theme.
    QPalette paper;
    paper.setColor(QPalette::Base, Qt::white);
    paper.setColor(QPalette::Text, Qt::black);
    line_->setPalette(paper);
    lines_->setPalette(paper);
    line_->setObjectName("FieldText");
    lines_->setObjectName("FieldLines");
    editableList_->setObjectName("FieldCombo");
    list_->setObjectName("FieldList");
    // Choosing the entry that is shown counts, too: the value may be only its beginning.
    connect(list_, &QComboBox::activated, this, [this] { taken_.clear(); });
    for (QWidget* const box : {static_cast<QWidget*>(line_), static_cast<QWidget*>(lines_),
                               static_cast<QWidget*>(editableList_), static_cast<QWidget*>(list_),
                               static_cast<QWidget*>(editableList_->lineEdit())}) {
        // The line edit inside the combo box is not a child of the window. Hidden by itself, it
        // would stay hidden when the box is shown.
        if (box->parentWidget() == &window) box->hide();
        box->installEventFilter(this);
        box->setCursor(box == list_ ? Qt::ArrowCursor : Qt::IBeamCursor);
    }
    connect(editableList_->lineEdit(), &QLineEdit::textEdited, this, [this](const QString& typed) {
        if (isNumeric_) keepNumber(*editableList_->lineEdit(), typed);
    });
}

void FieldEditor::open(const InputField& field, const QRect& place, const QRect& area, int scale) {
    constexpr int kInside = 2;
    constexpr int kAroundText = 6;
    const QFont font = fontOf(field.font, scale);
    const bool isMissing = field.isCell() && field.value == kMissingCell;
    const QString value = isMissing ? QString() : text(field.value);
    const int height = QFontMetrics(font).height() + kAroundText;
    // A field lower than its text still gets a whole line, and some width is added for the text's
    // edges. With a line height of 20, a place of 100 by 12 becomes 110 by 20.
    const QRect box(place.topLeft() + QPoint(kInside, kInside),
                    QSize(place.width() + height / 2, std::max(place.height(), height)));
    isNumeric_ = field.numeric;
    if (field.kind == FieldItemKind::kComboBox || field.kind == FieldItemKind::kList) {
        const bool isEditable = field.kind == FieldItemKind::kComboBox;
        QComboBox* const list = isEditable ? editableList_ : list_;
        list->clear();
        for (const std::u16string& choice : InputFields::choicesOf(field))
            list->addItem(text(choice));
        constexpr int kLongest = 32767;
        if (isEditable) {
            list->lineEdit()->setMaxLength(field.maximumLength > 0 ? field.maximumLength
                                                                   : kLongest);
            list->setEditText(value);
        } else {
            // An exact entry goes before one that merely begins with the value. With neither, the
            // index is -1 and the list shows no choice.
            int entry = list->findText(value);
            if (entry < 0 && !value.isEmpty()) entry = list->findText(value, Qt::MatchStartsWith);
            list->setCurrentIndex(entry);
        }
        open_ = list;
    } else if (field.multiline) {
        lines_->setPlainText(value);
        lines_->moveCursor(QTextCursor::End);
        open_ = lines_;
    } else {
        line_->setText(value);
        open_ = line_;
    }
    // Read back from the widget and not from the field, because a list may show a longer entry
    // than the value. Opening a field and leaving it then counts as no change.
    taken_ = typed();
    open_->setFont(font);
    // Cut to the visible area, so that the box does not reach beyond it.
    open_->setGeometry(box & area);
    open_->show();
    open_->raise();
    open_->setFocus();
}

QString FieldEditor::typed() const {
    // The widget has line ends of "\n", while the field's text gets "\r\n".
    if (open_ == lines_) return lines_->toPlainText().replace(u'\n', QStringLiteral("\r\n"));
    QString line = open_ == line_ ? line_->text() : static_cast<QComboBox*>(open_)->currentText();
    // A cell copied from a spreadsheet brings a line end along, which nobody sees here.
    while (line.endsWith(u'\n') || line.endsWith(u'\r')) line.chop(1);
    return line;
}

std::optional<std::u16string> FieldEditor::takeTyped() {
    const QString text = typed();
    // A text is given once: a second call without typing in between returns nothing.
    if (text == taken_) return std::nullopt;
    taken_ = text;
    return text.toStdU16String();
}

bool FieldEditor::hasFocus() const {
    // In an editable combo box the focus is on the line edit inside it, so children count too.
    return open_->isAncestorOf(QApplication::focusWidget()) || open_->hasFocus();
}

void FieldEditor::endTyping() {
    if (hasFocus()) endConversion();
}

void FieldEditor::close() {
    // Asked before hiding, since a hidden widget loses the focus. It goes to the window only if it
    // was here, so that closing does not take it from elsewhere.
    const bool hadFocus = hasFocus();
    std::exchange(open_, nullptr)->hide();
    if (hadFocus) window_.setFocus();
}

bool FieldEditor::eventFilter(QObject* object, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return QObject::eventFilter(object, event);
    const auto& key = static_cast<const QKeyEvent&>(*event);
    const bool isReturn = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    const bool isBacktab = key.key() == Qt::Key_Backtab;
    // Return leaves a field as Tab does, except in the box of several lines, where it starts a new
    // one. True keeps the key from the widget.
    if (key.key() == Qt::Key_Tab || isBacktab || (isReturn && open_ != lines_)) {
        Q_EMIT nextWanted(isBacktab);
        return true;
    }
    // A digit would otherwise make the list jump to an entry that begins with it.
    if (object == list_ && key.text().size() == 1 && key.text()[0].isDigit()) {
        QApplication::beep();
        return true;
    }
    return QObject::eventFilter(object, event);
}

}  // namespace ox::controls
