/*
 * Keeps a list of parts, each a name with copied objects, and shows a stretch of it as a grid of
 * tiles. Parts arrive from a file or the clipboard and land in slots_. A tile stands for the slot
 * at scroll value times columns_ plus its own index, so the same widgets serve other parts after
 * scrolling. A replaced list goes through setSlots, layOut and showTiles, which start again at the
 * top. selected_ is a tile, part_ the slot that copying takes, and chosen_ allows a paste to
 * replace a part. Edits set modified_, which decides whether closing has to ask.
 */
#include "designer/parts/parts_window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QFileDialog>
#include <QFileInfo>
#include <QKeyEvent>
#include <QMenuBar>
#include <QSignalBlocker>
#include <QVBoxLayout>
#include <algorithm>

#include "designer/document/forms_folder.h"
#include "designer/document/setting_keys.h"
#include "designer/widgets/help.h"
#include "designer/widgets/surface.h"
#include "designer/widgets/window_place.h"
#include "platform/clipboard.h"
#include "platform/files.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

// In pixels; with kGap it makes a column of the grid 89 wide.
constexpr QSize kPicture(81, 73);
constexpr int kGap = 8;
constexpr int kNameLength = 30;

const QString kFilter = QStringLiteral("ﾊﾟｰﾂ(*.oxp);;すべて(*)");

// Empty when it holds something else.
QByteArray clipboardObjects() {
    const auto text = platform::clipboardText(0);
    return text ? partObjects(QByteArray::fromStdString(*text)) : QByteArray();
}

// The focus, to the window or from a menu: that chooses nothing new.
bool comesBack(Qt::FocusReason reason) {
    return reason == Qt::ActiveWindowFocusReason || reason == Qt::PopupFocusReason ||
           reason == Qt::MenuBarFocusReason;
}

}  // namespace

// No tile is made here. The first resize event of area_ reaches eventFilter, which calls layOut,
// and that makes them.
PartsWindow::PartsWindow(Document& document, QWidget* parent)
    // A dialog stays in front of the form that parts are copied from and to.
    : QMainWindow(parent, Qt::Dialog | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                              Qt::WindowMinimizeButtonHint | Qt::WindowCloseButtonHint),
      document_(document),
      painter_(document, devicePixelRatioF()),
      recent_(document.settings(), keys::kGlbLastParts),
      area_(new QWidget),
      scroll_(new QScrollBar(Qt::Vertical, area_)),
      file_(new QLabel) {
    setObjectName("Parts");
    setWindowTitle(QStringLiteral("パーツ"));
    setAttribute(Qt::WA_DeleteOnClose);
    scroll_->setObjectName("PartsScroll");
    scroll_->setPageStep(1);
    // The value counts rows, not pixels: one step moves each tile on by columns_ slots.
    connect(scroll_, &QScrollBar::valueChanged, this, &PartsWindow::showTiles);
    file_->setObjectName("LabelFname");
    file_->setTextFormat(Qt::PlainText);
    file_->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    // Ignored keeps a long path from widening the window.
    file_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    auto* all = new QWidget;
    auto* column = new QVBoxLayout(all);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(area_, 1);
    column->addWidget(file_);
    setCentralWidget(all);
    addMenus();

    restorePlace(*this, document.settings(), keys::kPartsForm);

    slots_.resize(1);
    area_->installEventFilter(this);
    connect(&document, &Document::modeChanged, this, [this] {
        // Parts that are not saved wait for the next time in form design.
        if (document_.mode() == Mode::kFormDesign)
            setVisible(true);
        else if (modified_)
            hide();
        else
            close();
    });
}

void PartsWindow::tell(Icon icon, const QString& message) {
    document_.questions().tell(icon, message, kPartsTitle);
}

// ---- Menus

void PartsWindow::addMenus() {
    // The lambda below holds this pointer by reference, so setting it to the next menu sends the
    // items that follow there.
    QMenu* menu = nullptr;
    const auto add = [&](const char* name, const char16_t* caption, const char* keys, auto&& work) {
        QAction* action = menu->addAction(QString::fromUtf16(caption), this, work);
        action->setObjectName(name);
        action->setShortcut(QKeySequence(keys));
    };
    menu = menuBar()->addMenu(QStringLiteral("ﾌｧｲﾙ(&F)"));
    menu->setObjectName("mnuFileMain");
    add("mnuFileNew", u"新規作成(&N)", "Ctrl+N", [this] { newList(); });
    add("mnuFileOpen", u"開く(&O)", "Ctrl+O", [this] { chooseFile(); });
    add("mnuFileOverWrite", u"上書き保存(&S)", "Ctrl+S", [this] { save(); });
    add("mnuFileSave", u"新規保存(&A)", "Ctrl+A", [this] { saveUnderName(); });
    menu->addSeparator();
    add("mnuFileExit", u"ﾊﾟｰﾂｳｨﾝﾄﾞｳの終了(&X)", "", [this] { close(); });
    menu->addSeparator();
    // These items are made once, and listRecentFiles hides those without a path. Each looks its
    // path up when triggered, so it follows the list as that changes.
    for (int i = 0; i < RecentFiles::kCount; ++i) {
        add(qPrintable(QStringLiteral("mnuFileLastFile(%1)").arg(i)), u"", "", [this, i] {
            const QString path = recent_.list().value(i);
            if (mayDiscard()) openFile(path);
        });
        recentActions_.push_back(menu->actions().constLast());
    }
    listRecentFiles();

    menu = menuBar()->addMenu(QStringLiteral("編集(&E)"));
    menu->setObjectName("mnuEditMain");
    add("mnuEditCut", u"切り取り(&T)", "Ctrl+X", [this] { remove(); });
    add("mnuEditCopy", u"コピー(&C)", "Ctrl+C", [this] { copy(); });
    add("mnuEditPaste", u"貼り付け(&P)", "Ctrl+V", [this] { paste(); });
    // The local add hides the member of the same name, hence this->.
    add("mnuInsertParts", u"ﾊﾟｰﾂの追加(&I)", "Ctrl+Ins", [this] { this->add(); });

    QAction* help = menuBar()->addAction(QStringLiteral("ヘルプ(&H)"), this,
                                         [this] { showHelp(this, HelpTopic::kParts); });
    help->setObjectName("mnuHelp");
    help->setShortcut(Qt::Key_F1);
}

void PartsWindow::listRecentFiles() {
    const QStringList paths = recent_.list();
    for (std::size_t i = 0; i < recentActions_.size(); ++i) {
        QString path = paths.value(static_cast<qsizetype>(i));
        recentActions_[i]->setVisible(!path.isEmpty());
        // A single & would mark a shortcut letter, so R&D.oxp becomes R&&D.oxp. The path is a
        // copy, and the list keeps the real one.
        recentActions_[i]->setText(path.replace('&', "&&"));
    }
}

// ---- Files

bool PartsWindow::mayDiscard() {
    // The question comes last, so it is put only when there are changes and mayLoseWork is not
    // set.
    return !modified_ || document_.questions().mayLoseWork ||
           document_.questions().confirmLoss(
               QStringLiteral("修正分が保存されていません。このまま終了してもよろしいですか。"),
               kPartsTitle);
}

void PartsWindow::newList() {
    if (!mayDiscard()) return;
    path_.clear();
    file_->clear();
    modified_ = false;
    setSlots({});
}

void PartsWindow::chooseFile() {
    // Changes are saved here, while newList and the recent files offer to drop them. If saving is
    // cancelled or fails, nothing is opened.
    if (modified_ && !save()) return;
    const QString path =
        QFileDialog::getOpenFileName(this, QStringLiteral("パーツファイルを開く"),
                                     document_.settings().get(keys::kPartsDir), kFilter);
    if (path.isEmpty() || !openFile(path)) return;
    if (!recent_.list().contains(path)) recent_.add(path);
    listRecentFiles();
}

// Drops unsaved changes without a question, so the menu items settle that first with mayDiscard or
// save.
bool PartsWindow::openFile(const QString& path) {
    auto parts = readParts(path, document_);
    if (!parts) {
        tell(Icon::kWarning, QStringLiteral("指定されたファイルにはパーツが登録されていません。"));
        return false;
    }
    std::vector<Slot> slots;
    // The slots take copies, because the parts themselves move to stored_ next.
    for (const Part& part : *parts) slots.push_back({part, {}});
    stored_ = *std::move(parts);
    path_ = path;
    file_->setText(path);
    modified_ = false;
    setSlots(std::move(slots));
    return true;
}

bool PartsWindow::save() {
    return path_.isEmpty() ? saveUnderName() : saveFile(path_);
}

bool PartsWindow::saveUnderName() {
    QFileDialog dialog(this, QStringLiteral("パーツファイルの新規保存"),
                       document_.settings().get(keys::kPartsDir), kFilter);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    dialog.setDefaultSuffix("oxp");
    // The final path is known only when the ending is settled below, so the question about
    // overwriting is put there and not by the dialog.
    dialog.setOption(QFileDialog::DontConfirmOverwrite);
    const bool chosen = dialog.exec() == QDialog::Accepted;
    raise();
    if (!chosen || dialog.selectedFiles().isEmpty()) return false;
    const QString named = dialog.selectedFiles()[0];
    // A file that exists under exactly this name is taken whatever its ending. Only a new name
    // gets one: 部品 becomes 部品.oxp.
    const QString path = QFileInfo::exists(named) ? named : withEnding(named, "oxp");
    // A read-only file is not asked about; saveFile tells the user if writing to it fails.
    if (platform::fileExists(path.toStdString()) && !platform::isReadOnly(path.toStdString()) &&
        !confirmOverwrite(document_.questions(), path, kPartsTitle))
        return false;
    if (!saveFile(path)) return false;
    if (!recent_.list().contains(path)) recent_.add(path);
    listRecentFiles();
    return true;
}

// The current file is updated against stored_, which lets changes by others be told from the
// user's own; any other path is written anew. path_ and modified_ change only after the writing
// has succeeded.
bool PartsWindow::saveFile(const QString& path) {
    std::vector<Part> parts;
    for (const Slot& slot : slots_) parts.push_back(slot.part);
    // The calls below may change parts, and this copy shows afterwards whether they did.
    const std::vector<Part> mine = parts;
    const bool isNew = path != path_;
    if (!(isNew ? writeParts(path, parts, document_)
                : updateParts(path, parts, stored_, document_))) {
        tell(Icon::kCritical, path == path_ ? QStringLiteral("ファイルの保存に失敗しました。")
                                            : QStringLiteral("ファイルへの保存に失敗しました。"));
        return false;
    }
    // What the new file holds is the base of the next update. If no parts can be read from it, the
    // list just written serves instead.
    if (isNew) stored_ = readParts(path, document_).value_or(parts);
    if (parts != mine) {  // others have changed the file too
        std::vector<Slot> slots;
        for (Part& part : parts) slots.push_back({std::move(part), {}});
        setSlots(std::move(slots));
    }
    path_ = path;
    file_->setText(path);
    modified_ = false;
    return true;
}

void PartsWindow::closeEvent(QCloseEvent* event) {
    if (!mayDiscard()) return event->ignore();
    // A further close then does not ask about the same changes again.
    modified_ = false;
    keepPlace(*this, document_.settings(), keys::kPartsForm);
    event->accept();
}

// ---- Editing

void PartsWindow::copy() {
    // part_ counts here and not selected_, so a part scrolled out of sight can still be copied.
    // With none chosen the clipboard gets an empty text.
    const bool chosen = part_ >= 0 && part_ < std::ssize(slots_);
    platform::setClipboardText(0, chosen ? slots_[part_].part.objects.toStdString() : "");
}

// Uses the selected tile if its picture was chosen or it holds no objects, else the first free
// tile in sight. If tile 0 has a part and only its name was clicked, an empty tile 1 is filled.
// The name of the place stays.
void PartsWindow::paste() {
    // Only a place that was chosen for it loses its part; else a free one will do.
    const bool isFree = selected_ != kNone && slots_[part_].part.objects.isEmpty();
    const int place = chosen_ || isFree ? selected_ : freeTile();
    if (place == kNone) {
        select(kNone);
        return tell(Icon::kWarning, QStringLiteral("貼り付け先を指定して下さい。"));
    }
    // Read only when a place is found, so a missing place is reported even if the clipboard holds
    // no objects.
    const QByteArray objects = clipboardObjects();
    if (objects.isEmpty()) return QApplication::beep();
    // Points part_ at the place, which may have come from freeTile, and clears chosen_, so that
    // pasting twice does not replace the first part.
    select(place);
    Slot& slot = slots_[part_];
    slot.part.objects = objects;
    // A null picture makes showTile paint the new objects; otherwise the old picture would stay.
    slot.picture = {};
    modified_ = true;
    showTile(selected_);
}

void PartsWindow::remove() {
    if (selected_ == kNone)
        return tell(Icon::kWarning, QStringLiteral("削除するパーツを選択して下さい。"));
    const int tile = selected_;
    if (!document_.questions().confirm(
            QStringLiteral("選択中のパーツを削除します。よろしいですか？"), kPartsTitle))
        return;
    slots_[part_] = {};  // the others keep their places until the list is saved
    modified_ = true;
    showTile(tile);
    select(kNone);
    // select(kNone) keeps part_, so it is cleared separately for nothing to count as chosen.
    part_ = kNone;
}

// The new place goes to the end of the list, but setSlots scrolls to the top and the first tile
// gets the focus.
void PartsWindow::add() {
    modified_ = true;
    std::vector<Slot> slots = std::move(slots_);
    slots.emplace_back();
    setSlots(std::move(slots));
    if (tiles_.empty() || tiles_[0].picture->isHidden()) return;
    tiles_[0].picture->setFocus();
    // Comes after setFocus, whose FocusIn sets chosen_. select clears it again; otherwise the next
    // paste would replace the first part unasked.
    select(0);
}

// ---- Tiles

void PartsWindow::setSlots(std::vector<Slot> slots) {
    // An empty list still gets one free place to paste into.
    if (slots.empty()) slots.resize(1);
    slots_ = std::move(slots);
    part_ = kNone;
    layOut();
}

// Tiles are added when the grid needs more and hidden, not deleted, when it needs fewer, so the
// index captured below stays valid.
void PartsWindow::addTile() {
    const auto name = [this](const char* of) {
        return QStringLiteral("%1(%2)").arg(of).arg(tiles_.size());
    };
    auto* picture = new QLabel(area_);
    picture->setObjectName(name("PartsPicture"));
    picture->setAutoFillBackground(true);
    picture->setPalette(QPalette(Qt::black, Qt::white));
    // A label takes no focus by default, but here the picture is chosen by getting it.
    picture->setFocusPolicy(Qt::StrongFocus);
    auto* text =
        new ByteLimitedText(qPrintable(name("PartsText")), {kNameLength, false, "\"", true});
    text->setParent(area_);
    text->setAccessibleName(QStringLiteral("パーツ名"));
    text->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    text->setFrameStyle(QFrame::NoFrame);
    text->document()->setDocumentMargin(1);
    QFont small = text->font();
    small.setPixelSize(11);
    text->setFont(small);
    // Mouse presses in a text box go to its viewport, focus and keys to the box itself, so both
    // are watched.
    for (QWidget* widget : std::initializer_list<QWidget*>{picture, text, text->viewport()})
        widget->installEventFilter(this);
    const int tile = static_cast<int>(tiles_.size());
    // The slot is worked out when text comes, not when the tile is made: tile 3 with three
    // columns, scrolled by one row, writes to slot 1 * 3 + 3 = 6.
    connect(text, &ByteLimitedText::edited, this, [this, tile](const QString& typed) {
        // An input method may hand over its text when the box has already lost its part.
        const int part = scroll_->value() * columns_ + tile;
        if (part >= std::ssize(slots_)) return;
        slots_[part].part.name = typed;
        modified_ = true;
    });
    tiles_.push_back({picture, text});
}

// Fits the grid to area_ and scrolls to the top. One tile has to exist first, because its font
// sets the height of a cell. With 304 pixels beside the scroll bar, 304 / 89 gives three columns.
void PartsWindow::layOut() {
    if (tiles_.empty()) addTile();
    const int nameHeight = 2 * tiles_[0].name->fontMetrics().lineSpacing() + 3;
    const QSize cell(kPicture.width() + kGap, kPicture.height() + 1 + nameHeight + kGap);
    const int bar = scroll_->sizeHint().width();
    // At least one, since the rows are counted by dividing by it.
    columns_ = std::max((area_->width() - bar) / cell.width(), 1);
    // This is 0 in a low window, and then no tile is shown.
    rows_ = (area_->height() - kGap / 2) / cell.height();
    const int count = static_cast<int>(slots_.size());
    // Otherwise setRange and setValue could call showTiles before the tiles are made and placed.
    const QSignalBlocker quiet(scroll_);
    const bool scrolls = columns_ * rows_ < count;
    // Rows are rounded up: seven parts in three columns take (7 + 2) / 3 = 3 rows, and with two in
    // sight the last position is 1.
    scroll_->setRange(0, scrolls ? (count + columns_ - 1) / columns_ - rows_ : 0);
    scroll_->setValue(0);
    scroll_->setGeometry(area_->width() - bar, 0, bar, area_->height());
    scroll_->setVisible(scrolls);

    while (std::ssize(tiles_) < std::min(columns_ * rows_, count)) addTile();
    for (int i = 0; i < std::ssize(tiles_); ++i) {
        const QPoint place(kGap + i % columns_ * cell.width(), kGap + i / columns_ * cell.height());
        tiles_[i].picture->setGeometry(QRect(place, kPicture));
        tiles_[i].name->setGeometry(place.x(), place.y() + kPicture.height() + 1, kPicture.width(),
                                    nameHeight);
    }
    showTiles();
}

void PartsWindow::showTiles() {
    select(kNone);
    const int first = scroll_->value() * columns_;
    // The last rows may be partly filled: of seven slots with the first at 3, four are shown
    // though six tiles fit.
    const int shown = std::min(static_cast<int>(slots_.size()) - first, columns_ * rows_);
    for (int i = 0; i < std::ssize(tiles_); ++i) {
        if (i < shown) showTile(i);
        tiles_[i].picture->setVisible(i < shown);
        tiles_[i].name->setVisible(i < shown);
    }
    // A tile that goes hands the focus on, also to one that goes next.
    if (selected_ < shown) return select(selected_);
    // selected_ is no tile in sight here, so copying must not take its slot either.
    select(kNone);
    part_ = kNone;
}

// A picture is painted when it is first shown and then kept in the slot. The tile has to stand for
// an existing slot, which callers ensure.
void PartsWindow::showTile(int tile) {
    Slot& slot = slots_[scroll_->value() * columns_ + tile];
    if (slot.picture.isNull())
        slot.picture = painter_.copied(slot.part.objects, partFrame(slot.part.objects), kPicture);
    tiles_[tile].picture->setPixmap(QPixmap::fromImage(slot.picture));
    tiles_[tile].name->setValue(slot.part.name);
}

// A name alone makes a place taken here, though paste still fills such a place when it is the
// selected one.
int PartsWindow::freeTile() const {
    const int first = scroll_->value() * columns_;
    for (int i = 0; i < std::ssize(tiles_) && first + i < std::ssize(slots_); ++i) {
        const Part& part = slots_[first + i].part;
        if (!tiles_[i].picture->isHidden() && part.objects.isEmpty() && part.name.isEmpty())
            return i;
    }
    return kNone;
}

// Takes kNone or an index into tiles_. kNone leaves part_ as it was. Whoever wants chosen_ set
// does so afterwards, since it is cleared here.
void PartsWindow::select(int tile) {
    if (selected_ != kNone) tiles_[selected_].name->setPalette({});
    selected_ = tile;
    chosen_ = false;
    if (tile == kNone) return;
    QPalette chosen;
    chosen.setColor(QPalette::Base, QColor(0, 0, 192));
    chosen.setColor(QPalette::Text, Qt::white);
    tiles_[tile].name->setPalette(chosen);
    part_ = scroll_->value() * columns_ + tile;
}

bool PartsWindow::eventFilter(QObject* widget, QEvent* event) {
    if (widget == area_) {
        if (event->type() == QEvent::Resize) layOut();
        if (event->type() == QEvent::Wheel && scroll_->isVisible())
            QApplication::sendEvent(scroll_, event);
        return false;
    }
    const auto isOf = [widget](const Tile& tile) {
        return widget == tile.picture || widget == tile.name || widget == tile.name->viewport();
    };
    const auto tile = std::find_if(tiles_.begin(), tiles_.end(), isOf);
    if (tile == tiles_.end()) return false;
    switch (event->type()) {
        case QEvent::FocusIn:
            // Set anew on the way back from a menu, chosen_ would let a second paste replace the
            // part just pasted.
            if (comesBack(static_cast<QFocusEvent*>(event)->reason())) break;
            [[fallthrough]];
        // A click on the tile that already has the focus brings no FocusIn, so the press selects
        // too.
        case QEvent::MouseButtonPress:
            select(static_cast<int>(tile - tiles_.begin()));
            chosen_ = widget == tile->picture;  // in its name a part is only given one
            break;
        case QEvent::MouseButtonDblClick:
            tile->name->selectAll();
            // The box would select only the word under the pointer, so it does not get this event.
            return widget != tile->picture;
        // Qt sends this before it looks for a shortcut, and a widget that accepts it gets the key
        // as input. Text boxes claim keys such as Ctrl+V, which would then not reach the menu.
        case QEvent::ShortcutOverride: {
            const auto* const key = static_cast<QKeyEvent*>(event);
            // Ctrl+V belongs to the text while the clipboard holds no objects, Ctrl+X and Ctrl+C
            // while some of the name is selected.
            const bool ofText =
                key->matches(QKeySequence::Paste)
                    ? clipboardObjects().isEmpty()
                    : (key->matches(QKeySequence::Cut) || key->matches(QKeySequence::Copy)) &&
                          tile->name->textCursor().hasSelection();
            if (ofText && widget == tile->name) break;
            // All other keys of the menu are the menu's in the boxes of names too.
            for (const QAction* action : findChildren<QAction*>()) {
                if (!action->shortcut().isEmpty() &&
                    action->shortcut() == QKeySequence(key->keyCombination())) {
                    // Left unaccepted and kept from the box, the key runs the menu item: Ctrl+A
                    // saves under a new name instead of selecting text.
                    event->ignore();
                    return true;
                }
            }
            break;
        }
        default:
            break;
    }
    return false;
}

// A window hidden with unsaved parts is found and comes back with them. A closed one is deleted,
// so a new one is made.
void showParts(Document& document, QWidget* parent) {
    auto* window = parent->findChild<PartsWindow*>();
    if (!window) {
        const BusyPointer busy(document.questions());
        // A trial painter is opened first, so that a failure ends in a message and no window.
        if (!SamplePainter(document, 1).open())
            return document.questions().tell(Icon::kCritical, QStringLiteral("メモリ不足です。"),
                                             kPartsTitle);
        window = new PartsWindow(document, parent);
    }
    window->show();
    window->raise();
    window->activateWindow();
}

}  // namespace designer
