/*
 * Shows the properties of the selection as a table in which one row at a time becomes an editor,
 * below a combo box that selects an object by its field name. editRow() settles the previous edit,
 * builds a widget for the row and lays it over the value cell. Typed text returns through
 * commitPendingEdit() and commit(), choices from lists through store(). Both set changing_ while
 * they write, so that a refresh() set off by the document does not take the write for a change
 * from outside. endEdit() discards what is typed, so whoever wants to keep it commits first.
 */
#include "designer/properties/property_panel.h"

#include <QApplication>
#include <QFocusEvent>
#include <QHBoxLayout>
#include <QHeaderView>
#include <QKeyEvent>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QVBoxLayout>
#include <algorithm>
#include <cmath>

#include "designer/document/text_bytes.h"
#include "designer/document/units.h"
#include "designer/properties/field_edits.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/record_changes.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/value_controls.h"
#include "desktop/digit_keys.h"
#include "desktop/typing_conversion.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

// Without an object the query row belongs to the form and has a limit of its own. Limits count
// bytes, not characters.
int limitOf(PanelRow row, ObjectKind kind) {
    if (row == PanelRow::kFieldName) return kFieldNameBytes;
    const bool isFormQuery = row == PanelRow::kQuery && kind == ObjectKind::kNone;
    return isFormQuery ? kFormQueryBytes : kFieldPartBytes;
}

// Also from within the open list of a combo box, which is a window of its own.
bool hasFocusWithin(const QWidget* widget) {
    // parentWidget() also leads out of a popup window to the widget that owns it, so the walk gets
    // from an open list to its combo box.
    const QWidget* focus = QApplication::focusWidget();
    while (focus && focus != widget) focus = focus->parentWidget();
    return focus != nullptr;
}

}  // namespace

PropertyPanel::PropertyPanel(Document& document, QWidget* parent)
    : QWidget(parent),
      document_(document),
      model_(document, this),
      head_(new PanelHead(" ﾌﾟﾛﾊﾟﾃｨ", "lblPropTitle", "btnPropEnd")),
      fields_(new QComboBox),
      view_(new QTableView) {
    setObjectName("SSPanelProp");
    connect(head_, &PanelHead::closeWanted, this, &PropertyPanel::closeWanted);

    fields_->setObjectName("ComboFieldName");
    fields_->setAccessibleName("ﾌｨｰﾙﾄﾞ名称");
    fields_->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    // activated comes from the user's choice and not from setCurrentIndex(), so refresh() can
    // follow the selection without starting a new one.
    connect(fields_, &QComboBox::activated, this, [this](int index) {
        const QByteArray name = toBytes(fields_->itemText(index));
        document_.select([&](std::int32_t form) {
            std::int32_t kind = 0;
            std::int32_t number = 0;
            return blyFieldGetObjectInfo(form, name, &kind, &number);
        });
        Q_EMIT fieldChosen();
    });

    view_->setObjectName("pictPropFrame");
    view_->setAccessibleName("ﾌﾟﾛﾊﾟﾃｨ");
    view_->setModel(&model_);
    view_->setItemDelegate(new PanelDelegate(document, model_, this));
    view_->setSelectionMode(QAbstractItemView::NoSelection);
    // The view opens no editor by itself. Clicks, keys and conversions reach editRow() through the
    // handlers of this class, which check whether the row can be edited.
    view_->setEditTriggers(QAbstractItemView::NoEditTriggers);
    view_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    view_->setTabKeyNavigation(false);
    view_->horizontalHeader()->hide();
    view_->verticalHeader()->hide();
    constexpr int kCaptionWidth = 95;
    constexpr int kRowHeight = 20;
    const int widest = fontMetrics().horizontalAdvance(" ﾌｫﾝﾄ横幅拡大率  ");
    // A font in which the widest caption takes 110 pixels gives 110; one in which it takes 80
    // stays at 95.
    const int captions = qMax(kCaptionWidth, widest);
    view_->horizontalHeader()->resizeSection(PanelModel::kCaption, captions);
    // The widest value is a colour beside its swatch. With less room the captions would slide away.
    view_->setMinimumWidth(captions + kRowHeight +
                           fontMetrics().horizontalAdvance("&H00DDDDDD&  ") +
                           view_->verticalScrollBar()->sizeHint().width());
    view_->horizontalHeader()->setStretchLastSection(true);
    view_->verticalHeader()->setMinimumSectionSize(kRowHeight);
    // A font height of 13 gives 18 and is raised to 20; a height of 18 gives 23.
    view_->verticalHeader()->setDefaultSectionSize(qMax(kRowHeight, fontMetrics().height() + 5));

    auto* all = new QVBoxLayout(this);
    all->setContentsMargins({});
    all->setSpacing(2);
    all->addWidget(head_);
    all->addWidget(fields_);
    all->addWidget(view_, 1);

    // On the value of a yes/no row a click opens the list and a double-click switches the value.
    // The list waits for the double-click interval, so that a double-click can still stop the
    // timer.
    yesNoClick_.setSingleShot(true);
    yesNoClick_.setInterval(QApplication::doubleClickInterval());
    connect(&yesNoClick_, &QTimer::timeout, this, [this] {
        const QModelIndex index = view_->currentIndex();
        if (index.isValid()) editRow(model_.row(index.row()), Qt::MouseFocusReason);
    });
    connect(view_, &QTableView::clicked, this, [this](const QModelIndex& index) {
        const PanelRow row = model_.row(index.row());
        if (infoOf(row).editor == RowEditor::kYesNo && index.column() == PanelModel::kValue)
            yesNoClick_.start();
        else
            editRow(row, Qt::MouseFocusReason);
    });
    connect(view_, &QTableView::doubleClicked, this, [this](const QModelIndex& index) {
        const PanelRow row = model_.row(index.row());
        if (infoOf(row).editor != RowEditor::kYesNo || !document_.canEdit()) return;
        yesNoClick_.stop();
        // A value of 0 becomes 1 and any other value becomes 0.
        store(row, propertyValue(model_.shown(), infoOf(row).property) == 0);
    });
    view_->installEventFilter(this);
    new ox::CellTyping(*view_);
    // By itself the view redraws the cells that lose and gain the current index; the other cells
    // of those rows would keep their old look.
    connect(view_->selectionModel(), &QItemSelectionModel::currentRowChanged, view_->viewport(),
            qOverload<>(&QWidget::update));

    connect(&document, &Document::selectionChanged, this, &PropertyPanel::refresh);
    connect(&document, &Document::toolChanged, this, &PropertyPanel::refresh);
    connect(&document, &Document::formReplaced, this, &PropertyPanel::refresh);
    connect(&document, &Document::viewChanged, this, &PropertyPanel::refresh);
    connect(&document, &Document::fieldsChanged, this, &PropertyPanel::refreshFields);
    // Slots run in the order in which they were connected, so for a replaced form refresh() has
    // already brought shown() up to date when the names are read.
    connect(&document, &Document::formReplaced, this, &PropertyPanel::refreshFields);
    refreshFields();
}

// A change from outside drops the open edit without taking over its text. During the panel's own
// writes the editor and the scroll position stay, unless the model's refresh() returns false.
void PropertyPanel::refresh() {
    if (!changing_) {
        endEdit();
        view_->scrollToTop();
    }
    if (!model_.refresh()) endEdit();
    const ObjectRecord& shown = model_.shown();
    // An object that is no field, or a name that is not in the list, gives -1 and leaves the combo
    // box without a choice.
    fields_->setCurrentIndex(isFieldObject(shown) ? fields_->findText(shown.field.fieldName) : -1);
}

void PropertyPanel::refreshFields() {
    const QStringList names = fieldNames(document_.handle());
    QStringList old;
    for (int i = 0; i < fields_->count(); ++i) old += fields_->itemText(i);
    // Refilling would lose the current item, so it is done only for a different list. The index is
    // set in either case.
    if (names != old) {
        fields_->clear();
        fields_->addItems(names);
    }
    const ObjectRecord& shown = model_.shown();
    fields_->setCurrentIndex(isFieldObject(shown) ? fields_->findText(shown.field.fieldName) : -1);
}

// ---- Editing a row

// Of the next object only looks can be chosen.
bool PropertyPanel::canEdit(PanelRow row) const {
    // No object is selected but a tool is chosen: the rows then describe what will be drawn next.
    // Its font can be chosen, but it has no place or name to type yet.
    const bool isNext =
        document_.record().kind == ObjectKind::kNone && document_.tool() != ObjectKind::kNone;
    return document_.canEdit() && !(isTyped(row) && isNext);
}

// Without a reason the view keeps the focus and passes on what is typed.
void PropertyPanel::editRow(PanelRow row, Qt::FocusReason reason) {
    // A row that is already open keeps its editor and the text in it, unless the view itself has
    // the focus.
    if (!canEdit(row) || (editor_ && edited_ == row && !view_->hasFocus())) return;
    if (!commitPendingEdit()) return;
    endEdit();
    // Looked up only after the commit, which can change the rows. A row that has gone is not
    // opened.
    const int index = model_.indexOf(row);
    if (index < 0) return;
    edited_ = row;
    // Has to be set before makeEditor(), which fills the text box from it and takes an empty text
    // for a list without a choice. Later it tells whether anything was changed.
    before_ = model_.text(row);
    model_.setEdited(row);
    head_->setActive(true);
    editor_ = makeEditor(row);
    editor_->setProperty("panelRow", static_cast<int>(row));
    const QModelIndex place = model_.index(index, PanelModel::kValue);
    view_->setCurrentIndex(place);
    view_->scrollTo(place);
    // The view takes ownership of the editor; endEdit() removes it by setting no widget for the
    // same cell.
    view_->setIndexWidget(place, editor_);
    // Focus and key events arrive at the proxy, not at the container around it, so the filter has
    // to sit there.
    QWidget* focus = editor_->focusProxy() ? editor_->focusProxy() : editor_;
    focus->installEventFilter(this);
    if (reason == Qt::NoFocusReason)
        focus->setFocusPolicy(Qt::NoFocus);
    else
        focus->setFocus(reason);
    // A click on a list row drops the list down at once and saves a second click. Keys pass
    // another reason and leave it closed.
    if (auto* list = qobject_cast<QComboBox*>(editor_); list && reason == Qt::MouseFocusReason)
        list->showPopup();
}

void PropertyPanel::endEdit() {
    yesNoClick_.stop();
    if (!editor_) return;
    // Emptied before the focus moves: the FocusOut that follows comes back through eventFilter(),
    // which would otherwise commit and end this same edit again.
    QWidget* editor = std::exchange(editor_, nullptr);
    text_ = nullptr;
    if (hasFocusWithin(editor)) view_->setFocus(Qt::OtherFocusReason);
    // After a change of the object the row may be gone, and then there is no cell to clear.
    if (const int index = model_.indexOf(edited_); index >= 0)
        view_->setIndexWidget(model_.index(index, PanelModel::kValue), nullptr);
    model_.setEdited({});
    head_->setActive(view_->hasFocus());
}

// Rows that cannot be edited are skipped in the direction of the step. Stepping back from the
// first row gives -1, which commits and closes the edit without opening another. A refused commit
// stops the move.
void PropertyPanel::editNext(int step) {
    int index = model_.indexOf(edited_) + step;
    while (index >= 0 && index < model_.rowCount() && !canEdit(model_.row(index))) index += step;
    if (!commitPendingEdit()) return;
    endEdit();
    if (index >= 0 && index < model_.rowCount()) editRow(model_.row(index), Qt::TabFocusReason);
}

QWidget* PropertyPanel::makeEditor(PanelRow row) {
    switch (infoOf(row).editor) {
        case RowEditor::kDialog: {
            auto* editor = new QWidget;
            auto* place = new QHBoxLayout(editor);
            place->setContentsMargins({});
            place->addStretch();
            QToolButton* button = makeDialogButton(row);
            place->addWidget(button);
            editor->setFocusProxy(button);
            return editor;
        }
        case RowEditor::kList:
        case RowEditor::kYesNo:
            return makeList(row);
        default:
            return makeTextEditor(row);
    }
}

QToolButton* PropertyPanel::makeDialogButton(PanelRow row) {
    auto* button = new QToolButton;
    button->setObjectName(infoOf(row).editorName);
    button->setText("…");
    button->setAccessibleName(QString::fromUtf16(infoOf(row).caption));
    button->setFocusPolicy(Qt::StrongFocus);
    connect(button, &QToolButton::clicked, this, [this, row, button] { openDialog(row, button); });
    return button;
}

QWidget* PropertyPanel::makeTextEditor(PanelRow row) {
    const PanelRowInfo& info = infoOf(row);
    constexpr int kNumberLength = 12;
    const bool isText = info.editor == RowEditor::kText;
    // Numbers get a fixed length, as their range is checked only in commitNumber().
    TextLimit limit{isText ? limitOf(row, model_.shown().kind) : kNumberLength};
    // In a query a comment ends with its line.
    limit.keepsBreaks = isText && row != PanelRow::kFieldName;
    // The box works with bare line feeds. The carriage returns leave before_ as well, or the
    // comparison in commitPendingEdit() would find a change that nobody made. commit() puts them
    // back with withCrLf().
    if (limit.keepsBreaks) before_.remove('\r');
    auto* text = new ByteLimitedEdit(info.editorName, limit);
    text->setAccessibleName(QString::fromUtf16(info.caption));
    text->setFrame(false);
    if (!isText) ox::typeDigits(text);
    text->setText(before_);
    text->selectAll();
    text_ = text;
    const bool hasDialog = (row == PanelRow::kFieldName || row == PanelRow::kExpression) &&
                           document_.record().kind != ObjectKind::kNone;
    if (!hasDialog) return text;
    auto* editor = new QWidget;
    // A widget laid over a cell lets the cell's own text show through unless it paints a
    // background.
    editor->setAutoFillBackground(true);
    auto* place = new QHBoxLayout(editor);
    place->setContentsMargins({});
    place->setSpacing(0);
    place->addWidget(text, 1);
    auto* button = makeDialogButton(row);
    button->setObjectName(row == PanelRow::kFieldName ? "btnFieldName" : "btnFieldCalc");
    // The event filter sits on the text box. With the focus on the button, Tab, Escape and Enter
    // would bypass it.
    button->setFocusPolicy(Qt::NoFocus);
    place->addWidget(button);
    editor->setFocusProxy(text);
    return editor;
}

QWidget* PropertyPanel::makeList(PanelRow row) {
    const PanelRowInfo& info = infoOf(row);
    auto* list = new ChoiceList(info.editorName);
    list->setAccessibleName(QString::fromUtf16(info.caption));
    list->confirmKeys();
    if (row == PanelRow::kFont)
        list->showRowsOf(document_.fonts().model());
    else
        for (const RowChoice& choice : rowChoices(row)) list->add(choice.value, choice.text);
    // An empty text means that there is no value to show, as with several objects that differ. The
    // list then starts without a choice instead of showing the value of one of them.
    if (before_.isEmpty())
        list->setCurrentIndex(-1);
    else
        list->setValue(propertyValue(model_.shown(), info.property));
    // Connected after the first value is set, so that filling the list cannot store anything.
    connect(list, &ChoiceList::edited, this, [this, row](int chosen) { store(row, chosen); });
    return list;
}

void PropertyPanel::openDialog(PanelRow row, QWidget* opener) {
    // Typed text is taken over first, so that the dialog starts from it. If it is refused, the
    // dialog stays closed.
    if (text_ && text_->text() != before_ && !commitPendingEdit()) return;
    {
        // While the dialog is open the editor loses the focus and the document may change. The
        // flag keeps eventFilter() and refresh() from ending the edit for either reason.
        const QScopedValueRollback changing(changing_, true);
        switch (row) {
            case PanelRow::kForeColour:
                showColourDialog(document_, opener, ColourOf::kFore);
                break;
            case PanelRow::kBackColour:
                showColourDialog(document_, opener, ColourOf::kBack);
                break;
            case PanelRow::kFill:
                showFillDialog(document_, opener);
                break;
            case PanelRow::kEffects:
                showEffectsDialog(document_, opener);
                break;
            case PanelRow::kFieldName:
                showFieldNameDialog(document_, opener);
                break;
            case PanelRow::kExpression:
                showCalculatedFieldDialog(document_, opener);
                break;
            default:
                // Without an object the row stands for the form, whose paper dialog is left to the
                // receiver of the signal.
                if (model_.shown().kind == ObjectKind::kNone)
                    Q_EMIT paperDialogWanted();
                else
                    showObjectDialog(document_, opener);
        }
    }
    // The dialog may have changed the value, so a text box still showing the old one is closed. A
    // row with only a button keeps it.
    if (text_) endEdit();
}

// Enter and F2 open the current row; so does the first character that is typed for it.
bool PropertyPanel::openByKey(QKeyEvent* event) {
    const int key = event->key();
    const bool opens = key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_F2;
    const bool types = !event->text().isEmpty() && event->text().front().isPrint() &&
                       !(event->modifiers() & (Qt::ControlModifier | Qt::AltModifier));
    if (!view_->currentIndex().isValid()) return opens;
    const PanelRow row = model_.row(view_->currentIndex().row());
    if (!opens && !(types && isTyped(row))) return false;
    // This reason gives the editor the focus without dropping a list down, which editRow() does
    // for the mouse only.
    editRow(row, Qt::TabFocusReason);
    // The new box has its text selected, so the character sent on replaces the old value. Enter
    // and F2 are not sent on and leave it selected.
    if (!opens && text_) QCoreApplication::sendEvent(text_, event);
    return true;
}

// With the focus the editor would end the conversion that has just begun.
bool PropertyPanel::openByConversion(QInputMethodEvent* event) {
    // A commit of blanks without any text in conversion does not open the row.
    const bool isBlank = event->commitString().trimmed().isEmpty();  // the space bar alone, too
    const bool types = !event->preeditString().isEmpty() || !isBlank;
    if (!types || !view_->currentIndex().isValid()) return false;
    editRow(model_.row(view_->currentIndex().row()), Qt::NoFocusReason);
    if (text_) QCoreApplication::sendEvent(text_, event);
    return true;
}

bool PropertyPanel::eventFilter(QObject* watched, QEvent* event) {
    if (watched == view_) {
        if (event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut)
            head_->setActive(editor_ || event->type() == QEvent::FocusIn);
        if (event->type() == QEvent::InputMethod)
            return openByConversion(static_cast<QInputMethodEvent*>(event));
        if (event->type() == QEvent::KeyPress) return openByKey(static_cast<QKeyEvent*>(event));
    }
    if (!editor_ || event->type() == QEvent::Destroy) return QWidget::eventFilter(watched, event);
    // The view gets here too, since it keeps the focus for an editor opened by a conversion.
    // Leaving the view then commits that edit.
    if (event->type() == QEvent::FocusOut) {
        const auto reason = static_cast<QFocusEvent*>(event)->reason();
        // A window before ours is no end.
        if (reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason && !changing_ &&
            !hasFocusWithin(editor_)) {
            // The result is not needed: refused or not, the edit ends once the focus has gone.
            // After a commit that has closed the editor, endEdit() returns early.
            commitPendingEdit();
            endEdit();
        }
    } else if (event->type() == QEvent::KeyPress) {
        switch (static_cast<QKeyEvent*>(event)->key()) {
            case Qt::Key_Escape:
                endEdit();
                return true;
            case Qt::Key_Tab:
                // Used up here, or Qt would move the focus on by itself after the next row has
                // been opened.
                editNext(1);
                return true;
            case Qt::Key_Backtab:
                editNext(-1);
                return true;
            case Qt::Key_Return:
            case Qt::Key_Enter:
                // A tool button reacts to the space bar but not to Enter, so Enter is turned into
                // a click. In other editors it takes the value over and closes them.
                if (auto* const button = qobject_cast<QAbstractButton*>(watched)) {
                    button->click();
                } else {
                    commitPendingEdit();
                    endEdit();
                }
                return true;
            default:
                break;
        }
    }
    return QWidget::eventFilter(watched, event);
}

// ---- Taking over

bool PropertyPanel::commitPendingEdit() {
    // True means that nothing stands in the way of going on, also when no editor is open or
    // nothing was changed. On false the callers leave what they were about to do.
    if (refused_) return false;
    if (auto* const list = qobject_cast<ChoiceList*>(editor_)) list->commit();
    // Text still in conversion is not part of text() yet, so the conversion has to end before the
    // comparison below.
    if (text_ && hasFocusWithin(view_)) ox::endConversion();
    if (!text_ || text_->text() == before_) return true;
    const QString text = text_->text();
    // Set before commit(), so that a call coming in meanwhile finds nothing left to take over.
    before_ = text;
    const bool taken = commit(edited_, text);
    if (!taken) {
        // Losing the focus has asked already; the click or command behind it asks again.
        refused_ = true;
        // The timer fires only once control is back in the event loop. Until then further calls
        // return false at once.
        QTimer::singleShot(0, this, [this] { refused_ = false; });
    }
    // The refresh set off by the commit may have closed the editor already. A refused text is
    // dropped with its box.
    if (text_) endEdit();
    return taken;
}

// Only a field name can be refused. A number that cannot be read changes nothing and still counts
// as taken.
bool PropertyPanel::commit(PanelRow row, const QString& text) {
    const QScopedValueRollback changing(changing_, true);
    switch (row) {
        case PanelRow::kFieldName:
            return renameField(document_, text) != FieldEdit::kRefused;
        case PanelRow::kExpression:
            changeExpression(document_, withCrLf(text));
            return true;
        case PanelRow::kQuery:
            changeQuery(document_, withCrLf(text));
            return true;
        default:
            commitNumber(row, text);
            return true;
    }
}

// The number at the beginning counts; commas may group its digits.
void PropertyPanel::commitNumber(PanelRow row, const QString& text) {
    static const QRegularExpression kNumber(
        QStringLiteral("^\\s*([-+]?(?:\\d+\\.?\\d*|\\.\\d+)(?:[Ee][-+]?\\d+)?)"));
    // "1,234.6 mm" loses its comma, matches as 1234.6 and is stored as 1235 if the cell is that
    // large. What follows the number is ignored.
    const QRegularExpressionMatch number = kNumber.match(halfWidth(text).remove(','));
    if (!number.hasMatch()) return;
    constexpr double kLargest = 1e6;  // twips or mm, far beyond any paper
    // Limited before the conversion to int, which is undefined for values out of its range: "1e99"
    // becomes 1000000.
    const double value = std::clamp(number.captured(1).toDouble(), -kLargest, kLargest);
    if (row == PanelRow::kSectionHeight) {
        // Section heights are typed in millimetres and passed on in hundredths: 12.5 becomes 1250
        // before the conversion to twips.
        document_.setSectionHeight(twipsFromMm100(value * 100));
        return;
    }
    const QSize cell = document_.canvasPage().cell;
    // Positions and sizes are held within one cell of the page, across by its width and down by
    // its height. A typed -5 becomes 0.
    const bool isAcross = row == PanelRow::kX || row == PanelRow::kWidth || row == PanelRow::kX1 ||
                          row == PanelRow::kX2;
    store(row, std::clamp(static_cast<int>(std::nearbyint(value)), 0,
                          isAcross ? cell.width() : cell.height()));
}

// Changes a copy of the shown record and names the one property that was set, so that
// storeObject() knows which value of the copy is meant. Lists and numbers both end here, as does
// the double-click on a yes/no row.
void PropertyPanel::store(PanelRow row, int value) {
    const QScopedValueRollback changing(changing_, true);
    ObjectRecord changed = model_.shown();
    setPropertyValue(changed, infoOf(row).property, value);
    storeObject(document_, changed, {infoOf(row).property});
}

}  // namespace designer
