/*
 * Connects one document with the widgets that edit it: a single page or a stack of sections, the
 * mouse editor and the box for typing on the canvas. Signals of the document lead to redraws or to
 * a change of host, and signals of the mouse editor lead to typing, dialogs or zooming. host_
 * names the view in use, and code that works on the current canvas goes through it. Typed text is
 * committed before a tool, a zoom or the scissors are chosen, and if that fails the choice is
 * dropped.
 */
#include "designer/canvas/edit_pane.h"

#include <QContextMenuEvent>
#include <QPointer>
#include <QTimer>
#include <algorithm>

#include "designer/canvas/inline_editor.h"
#include "designer/canvas/mouse_editor.h"
#include "designer/canvas/new_object.h"
#include "designer/canvas/page_view.h"
#include "designer/canvas/pick_pointer.h"
#include "designer/canvas/split_view.h"
#include "designer/document/edit_mask.h"
#include "designer/document/property_apply.h"
#include "designer/document/text_bytes.h"
#include "desktop/screen_font.h"

namespace designer {

using Pick = MouseEditor::Pick;
using Stale = FormCanvas::Stale;

namespace {

// A character beyond 16 bits takes two QChars, the first of them a high surrogate. typeSelected()
// sends such texts to the dialog instead of the box on the canvas.
bool hasSurrogate(const QString& text) {
    return std::ranges::any_of(text, [](QChar c) { return c.isHighSurrogate(); });
}

constexpr int kOneLine = 2;  // line feeds from here on do not break lines

}  // namespace

// The widgets here are members and at the same time children of the pane. They are destroyed with
// Parts, before the pane's base class deletes the children it still has, and leave the parent's
// list by then.
class EditPane::Parts {
  public:
    Parts(Document& document, EditPane& pane)
        : document_(document),
          pane_(pane),
          page(document, &pane),
          sections(document, &pane),
          mouse(document),
          typing(&pane),
          mark(&pane) {
        mark.hide();
    }

    CanvasHost& host() { return *host_; }

    void connectAll();
    void listen(FormCanvas& canvas);
    void takeTypingBack();
    void showForm();
    void refresh();

    // Dialogs are modal, and the event that wants them has to end first.
    void openDialog(int tab);
    void makeField(const ObjectRecord& field);
    void type(Typing::Kind kind, const ObjectRecord& object, const QString& text,
              std::function<bool(const QString&)> store);
    void typeNewText(const ObjectRecord& object);
    void typeSelected();
    void placeTyping();
    void placeZoomCentre(QPoint place);

    Document& document_;
    EditPane& pane_;
    PageView page;
    SplitView sections;
    MouseEditor mouse;
    InlineEditor typing;
    QWidget mark;  // never shown
    // Follows the kind of the form in showForm(): others are told of a new form before.
    CanvasHost* host_ = &page;
    QRect typedFrame;  // on the form
    int wantedZoom = 100;
};

// Has to run before the first showForm(), so that a section announced while the form is being
// shown is already listened to.
void EditPane::Parts::connectAll() {
    const auto connectDocument = [&](auto signal, auto slot) {
        QObject::connect(&document_, signal, &pane_, slot);
    };
    listen(page.canvas());
    QObject::connect(&sections, &SplitView::sectionAdded, &pane_,
                     [this](FormCanvas* canvas) { listen(*canvas); });
    connectDocument(&Document::formReplaced, [this] { showForm(); });
    connectDocument(&Document::modeChanged, [this] { refresh(); });
    connectDocument(&Document::pagesChanged, [this] {
        // Before the rebuild, since the typing box may lie on the canvas of a section that is
        // about to go.
        takeTypingBack();
        if (document_.isVariable()) sections.rebuild();
        refresh();
    });
    connectDocument(&Document::pageChanged, [this] {
        typing.discard();
        refresh();
    });
    connectDocument(&Document::viewChanged, [this] {
        refresh();
        Q_EMIT pane_.statusChanged();
    });
    // Changes to objects, marks and file information redraw just their own layer of the current
    // canvas, without a refresh of the layout.
    connectDocument(&Document::objectsChanged, [this] { host().canvas().redraw(Stale::kObjects); });
    connectDocument(&Document::selectionChanged, [this] { host().canvas().redraw(Stale::kMarks); });
    connectDocument(&Document::fileInfoChanged, [this] { host().canvas().redraw(Stale::kView); });

    const auto connectMouse = [&](auto signal, auto slot) {
        QObject::connect(&mouse, signal, &pane_, slot);
    };
    connectMouse(&MouseEditor::toolReleased, &EditPane::toolFinished);
    connectMouse(&MouseEditor::contextMenuWanted, &EditPane::contextMenuWanted);
    connectMouse(&MouseEditor::valuePlacePressed, &EditPane::valuePlacePressed);
    connectMouse(&MouseEditor::dialogWanted, [this](int tab) { openDialog(tab); });
    connectMouse(&MouseEditor::newFieldDrawn, [this](const ObjectRecord& o) { makeField(o); });
    connectMouse(&MouseEditor::newTextDrawn, [this](const ObjectRecord& o) { typeNewText(o); });
    connectMouse(&MouseEditor::typingWanted, [this] { typeSelected(); });
    connectMouse(&MouseEditor::zoomCentrePicked, [this](QPoint at) { placeZoomCentre(at); });
    connectMouse(&MouseEditor::pickChanged, [this] {
        host().canvas().setCursor(pickPointer(mouse.pick()));
        Q_EMIT pane_.statusChanged();
    });
    // Scrolling moves the page under the box, so the box has to be laid over its object again.
    QObject::connect(&page, &PageView::scrolled, &pane_, [this] { placeTyping(); });
    QObject::connect(&typing, &InlineEditor::opened, &pane_, &EditPane::statusChanged);
    QObject::connect(&typing, &InlineEditor::closed, &pane_, &EditPane::statusChanged);
}

void EditPane::Parts::listen(FormCanvas& canvas) {
    canvas.setFocusProxy(&pane_);  // one widget has the keys, whatever is shown
    const auto pass = [&](auto signal, auto handle) {
        QObject::connect(&canvas, signal, &mouse, [this, &canvas, handle](QMouseEvent* event) {
            // Every section has a canvas connected to the same mouse editor. The check lets only
            // the current one through, so that places are not taken for those of another section.
            if (canvas.isCurrent()) (mouse.*handle)(event);
        });
    };
    pass(&FormCanvas::pressed, &MouseEditor::press);
    pass(&FormCanvas::moved, &MouseEditor::move);
    pass(&FormCanvas::released, &MouseEditor::release);
    pass(&FormCanvas::doubleClicked, &MouseEditor::doubleClick);
}

// Sections come and go, and with them what lies on their canvas.
void EditPane::Parts::takeTypingBack() {
    // Qt deletes the children of a widget along with it. typing is a member and was not created
    // with new, so it must be back under the pane before a canvas is deleted.
    typing.discard();
    typing.setParent(&pane_);
}

void EditPane::Parts::showForm() {
    // The order matters: typing leaves the old canvas first, then the sections are built, then
    // host_ changes, and only then do the mouse editor and refresh() work with the new view.
    takeTypingBack();
    const bool variable = document_.isVariable();
    page.setVisible(!variable);
    sections.setVisible(variable);
    if (variable) sections.showForm();
    host_ = variable ? static_cast<CanvasHost*>(&sections) : &page;
    mouse.setHost(host_);
    page.forgetPlace();
    refresh();
}

void EditPane::Parts::refresh() {
    if (document_.handle() == 0) return;
    if (document_.isVariable())
        sections.refresh();
    else
        page.refresh();
    // Zoom and layout may have changed, so an open box is placed again from typedFrame.
    placeTyping();
}

void EditPane::Parts::openDialog(int tab) {
    QTimer::singleShot(0, &pane_, [this, tab] { Q_EMIT pane_.objectDialogWanted(tab); });
}

void EditPane::Parts::makeField(const ObjectRecord& field) {
    QTimer::singleShot(0, &pane_, [this, field] {
        // The drawn field stands in for the record while the dialog is open. The signal is
        // expected to return only once the modal dialog has closed; a selection at that point
        // means that an object was made, and the record is left as it is. Otherwise the copy is
        // put back and announced.
        const ObjectRecord before = document_.record();
        document_.record() = field;
        Q_EMIT document_.selectionChanged();  // the panel shows it behind the dialog
        Q_EMIT pane_.objectDialogWanted(0);
        if (document_.selection().count > 0) return;
        // Given up: what was chosen for the next object waits for another try.
        document_.record() = before;
        Q_EMIT document_.selectionChanged();
    });
}

// ---- Typing

void EditPane::Parts::placeTyping() {
    if (!typing.isOpen()) return;
    const PageMap map = host().canvas().map();
    // Both corners are mapped and the size is their difference, so it follows the zoom. The far
    // corner is built from width and height because QRect's bottomRight() is one unit short.
    const QPoint from = map.toCanvas(typedFrame.topLeft());
    const QPoint to =
        map.toCanvas(typedFrame.topLeft() + QPoint(typedFrame.width(), typedFrame.height()));
    const QPoint size = (to - from) / kTwipsPerPixel;
    typing.setGeometry({from / kTwipsPerPixel, QSize(size.x(), size.y())});
}

void EditPane::Parts::type(Typing::Kind kind, const ObjectRecord& object, const QString& text,
                           std::function<bool(const QString&)> store) {
    const TextLook& look = object.text;
    Typing what;
    what.kind = kind;
    what.text = text;
    // The font size is kept in tenths and grows with the zoom: 105 at 200 percent gives 10.5 * 200
    // / 100 = 21.
    what.font = ox::screenFont(document_.fonts().face(look.fontNo),
                               look.fontSize / 10.0 * document_.zoom() / 100, look.bold == 1,
                               look.italic == 1);
    what.oneLine = look.lineFeed >= kOneLine;
    // Masks and values open with their text selected, words only when the object is not marked
    // unicode.
    what.selected = kind != Typing::Kind::kWords || !object.unicode;
    what.store = std::move(store);
    typedFrame =
        Corners{{object.sx, object.sy}, {object.sx + object.width, object.sy + object.height}}
            .normalized();
    // Opened without a geometry, then placed. placeTyping() does nothing for a closed box, so the
    // two cannot change places, and typedFrame must be set before.
    typing.open(&host().canvas(), {}, what);
    placeTyping();
}

void EditPane::Parts::typeNewText(const ObjectRecord& object) {
    // The object is captured by value, because the store runs later, when the caller's record may
    // be gone. Text that is empty after trimming makes no object and still counts as done.
    type(Typing::Kind::kWords, object, {}, [this, object](const QString& text) {
        ObjectRecord made = object;
        made.words = trimBlanks(text);
        if (!made.words.isEmpty()) makeObject(document_, made);
        return true;
    });
}

void EditPane::Parts::typeSelected() {
    const ObjectRecord object = document_.record();
    const bool isText = object.kind == ObjectKind::kText;
    if (isText && hasSurrogate(object.words)) {
        constexpr int kWordsTab = 3;
        return openDialog(kWordsTab);
    }
    const QString before = trimBlanks(isText ? object.words : object.field.mask);
    type(isText ? Typing::Kind::kWords : Typing::Kind::kMask, object, before,
         [this, object, isText](const QString& text) {
             const QString typed = trimBlanks(text);
             // A mask of nothing but spaces also counts as empty. Words are judged after
             // trimBlanks() alone.
             const bool isEmpty = isText ? typed.isEmpty() : typed.trimmed().isEmpty();
             if (isEmpty) return true;  // keeps what it had
             // The one case that returns false: the mask is not valid and the user takes up the
             // offer to correct it. If the offer is declined, the mask is stored as typed.
             if (!isText && !isEditMask(typed, hasBreak(object.field.mask)) &&
                 offerToCorrectMask(document_.questions()))
                 return false;
             // Only into the object that the box was opened for.
             if (document_.record().stored != object.stored ||
                 document_.record().frame() != object.frame())
                 return true;
             // Starts from the current record, not from the copy made at opening, so other
             // properties changed in the meantime are kept.
             ObjectRecord changed = document_.record();
             (isText ? changed.words : changed.field.mask) = typed;
             const std::int32_t result = document_.edit(
                 [&](std::int32_t form, bool) { return changeObject(form, changed); });
             // Only results below -1 are reported; -1 itself passes without a message.
             if (result < -1)
                 document_.questions().tell(Questions::Icon::kCritical,
                                            QStringLiteral("オブジェクトの変更に失敗しました。"));
             return true;
         });
}

void EditPane::Parts::placeZoomCentre(QPoint place) {
    // The zoom comes first, so that the page is centred at its new scale. Only the page is used,
    // because chooseZoom() starts this pick for forms without sections only.
    document_.setZoom(wantedZoom);
    page.centre(place);
}

// ---- EditPane

EditPane::EditPane(Document& document, QWidget* parent)
    : QWidget(parent), parts_(std::make_unique<Parts>(document, *this)) {
    setObjectName("SSPanelMain");
    // Connected first, then shown. A document that already has a form sent its signal before this
    // pane existed, so the form is shown by hand below.
    parts_->connectAll();
    // A window that has more to commit sets its own.
    document.setCommitPending(
        [pane = QPointer(this)] { return !pane || pane->commitInlineEdit(); });
    if (document.handle()) parts_->showForm();
}

// Defined here, where Parts is a complete type, as its unique_ptr needs for deleting it.
EditPane::~EditPane() = default;

void EditPane::resizeEvent(QResizeEvent*) {
    // Both views get the size, also the hidden one, so that it fits when showForm() swaps them.
    parts_->page.setGeometry(rect());
    parts_->sections.setGeometry(rect());
}

// The mouse has its menu at the press.
void EditPane::contextMenuEvent(QContextMenuEvent* event) {
    const Document& document = parts_->document_;
    if (event->reason() != QContextMenuEvent::Keyboard || !document.canEdit()) return;
    FormCanvas& canvas = parts_->host().canvas();
    QPoint place;
    if (document.selection().count > 0)
        place = canvas.map().toCanvas(document.record().frame().center()) / kTwipsPerPixel;
    const QRect seen = canvas.visibleRegion().boundingRect();
    // Without a selection the place is the canvas's origin. Either way it is drawn into the
    // visible part: with pixels 0 to 639 in view, a centre at 900 opens the menu at 639.
    place = {std::clamp(place.x(), seen.left(), seen.right()),
             std::clamp(place.y(), seen.top(), seen.bottom())};
    Q_EMIT contextMenuWanted(canvas.mapToGlobal(place));
}

void EditPane::setTool(ObjectKind kind) {
    // If the typed text cannot be committed, the tool stays as it was and the box keeps its chance
    // to be corrected.
    if (commitInlineEdit()) parts_->mouse.setTool(kind);
}

ObjectKind EditPane::tool() const {
    return parts_->mouse.tool();
}

void EditPane::releaseTool() {
    parts_->mouse.releaseTool();
}

bool EditPane::commitInlineEdit() {
    return parts_->typing.commit();
}

bool EditPane::isTyping() const {
    return parts_->typing.isOpen();
}

void EditPane::chooseZoom(int percent) {
    if (!commitInlineEdit()) return;
    // Sections take the zoom at once. A page only remembers it in wantedZoom and waits for a click
    // that says what to centre on.
    if (parts_->document_.isVariable()) {
        parts_->mouse.setTool(ObjectKind::kNone);
        parts_->document_.setZoom(percent);
        return;
    }
    parts_->wantedZoom = percent;
    parts_->mouse.startPick(Pick::kZoomCentre);
}

void EditPane::startScissors() {
    if (commitInlineEdit()) parts_->mouse.startPick(Pick::kScissors);
}

bool EditPane::selectBelow() {
    return parts_->mouse.selectBelow();
}

void EditPane::scrollTo(QPoint place) {
    if (parts_->document_.isVariable())
        parts_->sections.centre(place);
    else
        parts_->page.centre(place);
}

// Lays the one hidden widget over the visible part of the frame and returns it. It stays owned by
// the pane, and the next call moves it, so a caller must not keep it for two frames. If 20 of a
// frame's 50 pixels are in view, the mark is 20 wide; a frame out of view gives an empty mark.
QWidget* EditPane::mark(const QRect& frame) const {
    FormCanvas& canvas = parts_->host().canvas();
    const PageMap map = canvas.map();
    const QPoint from = map.toCanvas(frame.topLeft()) / kTwipsPerPixel;
    const QPoint to =
        map.toCanvas(frame.topLeft() + QPoint(frame.width(), frame.height())) / kTwipsPerPixel;
    QRect whole = Corners{from, to}.normalized();
    whole.setSize(whole.size().expandedTo({1, 1}));  // a level line has no height
    const QRect seen = whole.intersected(canvas.visibleRegion().boundingRect());
    parts_->mark.setGeometry({canvas.mapTo(this, seen.topLeft()), seen.size()});
    return &parts_->mark;
}

QWidget* EditPane::selectionMark() const {
    return mark(parts_->document_.record().frame());
}

QString EditPane::prompt() const {
    // A pending pick takes precedence over the hint for masks.
    switch (parts_->mouse.pick()) {
        case Pick::kScissors:
            return QStringLiteral("切断したい辺をクリックして下さい。");
        case Pick::kZoomCentre:
            return QStringLiteral("編集画面をクリックして下さい。");
        case Pick::kNone:
            break;
    }
    if (isTyping() && parts_->typing.typing().kind == Typing::Kind::kMask)
        return QStringLiteral("ﾌｨｰﾙﾄﾞ編集子は ＠ ＆ ＃ ０ ， ．");
    return {};
}

void EditPane::setDataPainter(std::function<void()> paint) {
    // The painter is given to the page's canvas only; the sections do not get it.
    parts_->page.canvas().setObjectPainter(std::move(paint));
    redrawData();
}

void EditPane::redrawData() {
    parts_->page.canvas().redraw(Stale::kObjects);
}

void EditPane::typeValue(const ObjectRecord& field, const QString& value,
                         std::function<void(const QString& value)> store) {
    // Adapts a store without a result to one that reports success, so a value is accepted whatever
    // its text. The caller's function is moved into the closure, since it runs after this call has
    // returned.
    parts_->type(Typing::Kind::kValue, field, value,
                 [store = std::move(store)](const QString& text) {
                     store(text);
                     return true;
                 });
}

}  // namespace designer
