// What the viewer's window does with the mouse, the wheel, its bars and its menu.
#include <QApplication>
#include <QFileDialog>
#include <QMenu>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QTimer>
#include <QWheelEvent>

#include "controls/viewer/viewer.h"

namespace ox::controls {

namespace {

constexpr int kEdge = 2;

QString dialogFilter() {
    return QStringLiteral("RDF Files (*.rdf *.RDF);;All Files (*)");
}

}  // namespace

void Viewer::arrangeBars() {
    toolBar_.setVisible(display_.hasToolBar());
    toolBar_.move(kEdge, window_.height() - toolBar_.height() - kEdge);
    toolBar_.tell(display_.page(), shown_.pageCount(), settings.Scale);
}

void Viewer::refresh() {
    arrangeBars();
    display_.setToolBarSize(toolBar_.size());
    display_.layOut();
}

std::int32_t Viewer::showPage() {
    closeField();
    takeXml();
    shown_ = open_;
    const PlayEnd end = display_.showPage(settings.Page);
    settings.Page = display_.page();
    bringPageIntoView();
    arrangeBars();
    return fail(end);
}

void Viewer::bringPageIntoView() {
    if (display_.layout().isRow() && display_.pageInView() != display_.page())
        display_.scrollToPage(display_.page());
}

void Viewer::zoom(int scale) {
    if (!members.designMode()) closeField();
    settings.Scale = scale;
    refresh();
    display_.scrollToPage(display_.page());
}

void Viewer::followScroll() {
    closeField();
    if (display_.layout().isRow()) {
        settings.Page = display_.pageInView();
        display_.turnTo(settings.Page);
        arrangeBars();
    }
    window_.update();
}

void Viewer::becomeVisible() {
    refresh();
    if (std::exchange(wasSeen_, true) || members.designMode()) return;
    runWaiting(true);
}

void Viewer::resize() {
    closeField();
    refresh();
    bringPageIntoView();  // sheets that fit the window have grown with it
}

void Viewer::paint(const QRect& part) {
    QPainter painter(&window_);
    display_.paint(painter, part);
    painter.setClipRect(display_.pagesArea());
    if (settings.FieldFrame != 0 && shown_.document && shown_.document->report())
        paintFieldFrames(painter);
    // The old text does not look out from behind the box.
    if (openField_) painter.fillRect(placeOfField((*shown_.fields)[*openField_]), Qt::white);
}

void Viewer::pressMouse(const QMouseEvent& event) {
    closeField();
    const QPoint place = event.position().toPoint();
    if (event.button() == Qt::RightButton) {
        if (settings.PopupMenu == 0 || members.designMode() || std::exchange(isMenuDue_, true))
            return;
        window_.installEventFilter(this);  // before filters of the host
        // Qt goes on with the window after a press, and the host may delete it while the menu is
        // open.
        QTimer::singleShot(0, this, [this, place] {
            const QPointer<Viewer> viewer(this);
            showMenu(place);
            if (!viewer) return;
            isMenuDue_ = false;
            window_.removeEventFilter(this);
            if (hostMenu_) QApplication::postEvent(&window_, hostMenu_.release());
        });
        return;
    }
    if (event.button() != Qt::LeftButton) return;
    dragged_ = place;
    const QPointer<Viewer> viewer(this);
    if (beginInput()) {
        if (const auto field = fieldAt(place)) {
            openField(*field);
            return;
        }
    }
    if (!viewer) return;
    window_.setFocus();
    if (settings.FormDrag != 0) window_.setCursor(Qt::OpenHandCursor);
}

// The same click opens a menu of the host's, when that of the viewer is closed.
bool Viewer::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::ContextMenu) return false;
    hostMenu_.reset(event->clone());
    return true;
}

void Viewer::dragMouse(const QMouseEvent& event) {
    if (settings.FormDrag == 0 || event.buttons() != Qt::LeftButton ||
        event.modifiers() != Qt::NoModifier)
        return;
    window_.setCursor(Qt::ClosedHandCursor);
    const QPoint place = event.position().toPoint();
    display_.scrollBy(dragged_ - place);
    dragged_ = place;
}

void Viewer::releaseMouse() {
    if (settings.FormDrag != 0)
        window_.setCursor(Qt::OpenHandCursor);
    else
        window_.unsetCursor();
}

void Viewer::turnWheel(const QWheelEvent& event) {
    constexpr int kUnitsPerPixel = 6;  // a notch has 120
    if (!display_.canScrollDown()) return;
    closeField();
    wheelRest_ += event.angleDelta().y();
    const int distance = wheelRest_ / kUnitsPerPixel;
    wheelRest_ -= distance * kUnitsPerPixel;
    display_.scrollBy({0, -distance});
}

void Viewer::runCommand(int command) {
    constexpr int kStep = 25;
    constexpr int kLargest = 150;
    const int pages = open_.pageCount();
    const int scale = settings.Scale;
    closeField();
    switch (command) {
        case ToolBar::kFirstPage:
            if (settings.Page > 1) goToPage(1);
            break;
        case ToolBar::kPreviousPage:
            if (settings.Page > 1) goToPage(settings.Page - 1);
            break;
        case ToolBar::kNextPage:
            if (settings.Page < pages) goToPage(settings.Page + 1);
            break;
        case ToolBar::kLastPage:
            if (settings.Page < pages) goToPage(pages);
            break;
        case ToolBar::kZoomIn:
            if (scale < kLargest) zoom(std::min(scale + kStep, kLargest));
            break;
        default:
            zoom(scale - kStep < kStep ? 0 : scale - kStep);
    }
}

void Viewer::showMenu(QPoint place) {
    if (QApplication::activePopupWidget()) return;  // that of a field, or the host's for the press
    // It goes with the window, which the host may delete while it is open.
    const QPointer<QMenu> menu = new QMenu(&window_);
    const QAction* const opening = menu->addAction("開く");
    const QAction* const printing = menu->addAction("印刷");
    QMenu* const scales = menu->addMenu("ｽｹｰﾙ");
    for (const int scale : {25, 50, 75, 100, 125, 150, 0})
        scales
            ->addAction(scale == 0 ? QStringLiteral("枠に合わせる")
                                   : QString::asprintf("%d%%", scale))
            ->setData(scale);
    // A menu may not be deleted while it runs what was chosen, so that waits for its end.
    const QAction* const chosen = menu->exec(window_.mapToGlobal(place));
    if (!menu) return;
    menu->deleteLater();
    if (chosen == opening) {
        if (chooseDocument()) show();
    } else if (chosen == printing) {
        print(true);
    } else if (chosen) {
        zoom(chosen->data().toInt());
        show();
    }
}

bool Viewer::chooseDocument() {
    const QString name = askForFile("ﾌｧｲﾙを開く", {}, QFileDialog::AcceptOpen);
    if (name.isEmpty()) return false;
    putFileName(name);
    return true;
}

// Empty when the user cancels, and when the viewer is gone.
QString Viewer::askForFile(const QString& title, const QString& name, int mode) {
    const QPointer<QFileDialog> dialog = new QFileDialog(&window_, title, {}, dialogFilter());
    dialog->setAcceptMode(static_cast<QFileDialog::AcceptMode>(mode));
    dialog->setFileMode(mode == QFileDialog::AcceptOpen ? QFileDialog::ExistingFile
                                                        : QFileDialog::AnyFile);
    // What is saved here is to be found here.
    const QString ending = QStringLiteral("rdf");
    const bool isDocument = mode == QFileDialog::AcceptOpen || outputKind() == OutputKind::kReport;
    if (isDocument) dialog->setDefaultSuffix(ending);
    if (!name.isEmpty()) dialog->selectFile(name);
    QString chosen;
    while (dialog->exec() == QDialog::Accepted && dialog) {
        const QFileInfo file(dialog->selectedFiles().value(0));
        chosen = file.filePath();
        // Qt takes the 5 of "No.5" for an ending.
        if (!isDocument || file.exists() || file.suffix().compare(ending, Qt::CaseInsensitive) == 0)
            break;
        chosen += u'.' + ending;
        if (!QFileInfo::exists(chosen)) break;
        dialog->selectFile(std::exchange(chosen, {}));  // it asks before it replaces one
    }
    delete dialog;
    return chosen;
}

std::int32_t Viewer::showFileDialog(int mode) {
    closeField();
    if (members.designMode()) return members.done(kNothingDone);
    constexpr auto kCancelled = static_cast<std::int32_t>(ViewerError::kFileCancelled);
    const QPointer<Viewer> viewer(this);
    if (mode == 1) {
        if (chooseDocument()) return show();
        return viewer ? fail(ViewerError::kFileCancelled) : kCancelled;
    }
    if (mode != 0) return members.done();
    const QString name = askForFile("ﾌｧｲﾙの保存", settings.SaveFileName, QFileDialog::AcceptSave);
    if (!viewer) return kCancelled;
    if (name.isEmpty()) return fail(ViewerError::kFileCancelled);
    settings.SaveFileName = name;
    return members.done();
}

}  // namespace ox::controls
