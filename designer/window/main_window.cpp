/*
 * Joins document, canvas pane, side panels and toolbars into one window. Signals of the document
 * and the pane lead to showTools, showStatus and showMode, which work out what is seen from the
 * present state instead of tracking changes. Commands go the other way: run() first commits what
 * is half typed, then lets the tools act. restorePlaces() has to come before the window is shown,
 * since the first showEvent applies the toolbar state that it read. Closing commits, asks, closes
 * the tool windows and only then stores places and settings.
 */
#include "designer/window/main_window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QFile>
#include <QFileInfo>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QLayout>
#include <QMenuBar>
#include <QScreen>
#include <QStatusBar>
#include <QStatusTipEvent>
#include <QTimer>
#include <QToolBar>
#include <utility>

#include "designer/canvas/view_texts.h"
#include "designer/document/setting_keys.h"
#include "designer/output/output_commands.h"
#include "designer/page-setup/page_dialogs.h"
#include "designer/parts/parts_window.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/property_panel.h"
#include "designer/reports/report_commands.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/window_place.h"
#include "designer/window/canvas_menu.h"
#include "designer/window/field_panel.h"
#include "designer/window/input_tools.h"
#include "designer/window/page_panel.h"
#include "desktop/double_click.h"
#include "desktop/typing_conversion.h"
#include "platform/files.h"

namespace designer {
namespace {

// Places are stored in twips, 1440 to the inch, so 15 to a pixel means 96 pixels to the inch: a
// left edge at 100 pixels is kept as 1500.
constexpr int kTwipsPerPixel = 15;
constexpr QSize kSmallestWindow(334, 334);
constexpr QSize kFirstSize(1180, 780);

}  // namespace

// Members are built in the order of their declaration, and panels_ takes the pane and the three
// panels, so those must stay declared before it. reports_ and output_ have no value until
// addReportTools has returned.
MainWindow::MainWindow(Document& document)
    : document_(document),
      tools_(new Tools(*this, [this](const QString& id) { run(id); })),
      pane_(new EditPane(document)),
      pages_(new PagePanel(document)),
      fields_(new FieldPanel(document)),
      properties_(new PropertyPanel(document)),
      panels_(new SidePanels(document, pane_, {pages_, fields_, properties_})),
      summary_(new QLabel),
      formName_(new QLabel) {
    setObjectName("MainForm");
    setMinimumSize(kSmallestWindow);
    setCentralWidget(panels_);
    summary_->setObjectName("paper");
    formName_->setObjectName("formname");
    statusBar()->addWidget(summary_);
    statusBar()->addWidget(formName_, 1);

    const Workspace at = workspace();
    addFileCommands(at);
    addEditCommands(at);
    addViewCommands(at);
    addFormCommands(at);
    const ReportTools reportTools = addReportTools(at, *pages_);
    reports_ = &reportTools.reports;
    output_ = &reportTools.output;
    connectDocument();
    connectPanels();
    addCanvasKeys();
    ox::guardDoubleClicks();
    tools_->text("ID_ChohyoPageCount").setReadOnly(true);
    for (const ToolList& list : toolbars())
        connect(tools_->toolbar(list.name).toggleViewAction(), &QAction::triggered, this,
                &MainWindow::showTools);
    // The document calls this before it needs settled contents. It is set only now because
    // commitTyping uses output_, which is assigned above.
    document_.setCommitPending([this] { return commitTyping(); });
    showMode();
    showStatus();
}

MainWindow::~MainWindow() {
    // The focus leaves the window's parts when they go, after this.
    disconnect(qApp, nullptr, this, nullptr);
    // The document is not owned by the window and may be used after it, so it must not keep a
    // callback that holds this.
    document_.setCommitPending({});
}

void MainWindow::connectDocument() {
    // Slots of one signal run in the order in which they were connected: when a form is replaced,
    // the tools are brought up to date before the status.
    const auto follow = [this](auto signal, auto slot) { connect(&document_, signal, this, slot); };
    follow(&Document::modeChanged, &MainWindow::showMode);
    follow(&Document::formReplaced, &MainWindow::showTools);
    follow(&Document::editabilityChanged, &MainWindow::showTools);
    follow(&Document::viewChanged, &MainWindow::showTools);
    follow(&Document::fileInfoChanged, &MainWindow::showTools);
    follow(&Document::toolChanged, &MainWindow::showTools);
    follow(&Document::selectionChanged, &MainWindow::followSteps);
    follow(&Document::formReplaced, &MainWindow::showStatus);
    follow(&Document::editabilityChanged, &MainWindow::showStatus);
    follow(&Document::viewChanged, &MainWindow::showStatus);
    follow(&Document::fileInfoChanged, &MainWindow::showStatus);
    follow(&Document::selectionChanged, &MainWindow::showStatus);
    // Qt shows the modified mark at the [*] that showStatus puts into the title, so the title need
    // not be set anew.
    connect(&document_, &Document::modifiedChanged, this,
            [this] { setWindowModified(document_.isModified()); });
    connect(pane_, &EditPane::statusChanged, this, &MainWindow::showStatus);
    connect(pane_, &EditPane::statusChanged, this, &MainWindow::showTools);
    connect(pane_, &EditPane::toolFinished, this, &MainWindow::showTools);
}

void MainWindow::connectPanels() {
    const auto scrollToSelection = [this] {
        pane_->scrollTo(document_.record().frame().topLeft());
    };
    // Makes the slot for one panel. The tools are refreshed after the closing, so that the command
    // that shows the panel no longer looks checked.
    const auto closes = [this](SidePanels::Panel panel) {
        return [this, panel] {
            panels_->closePanel(panel);
            showTools();
        };
    };
    const auto openDialog = [this](int tab) {
        showObjectDialog(document_, pane_->selectionMark(), tab);
    };
    connect(pane_, &EditPane::objectDialogWanted, this, openDialog);
    connect(pane_, &EditPane::contextMenuWanted, this,
            [this](QPoint place) { showCanvasMenu(workspace(), place); });

    connect(pages_, &PagePanel::closeWanted, this, closes(SidePanels::kPages));
    connect(pages_, &PagePanel::keyDialogWanted, this,
            [this] { showPageKeyDialog(document_, this); });
    connect(fields_, &FieldPanel::closeWanted, this, closes(SidePanels::kFields));
    connect(fields_, &FieldPanel::fieldChosen, this, scrollToSelection);
    connect(fields_, &FieldPanel::dialogWanted, this, [openDialog] { openDialog(0); });
    connect(properties_, &PropertyPanel::closeWanted, this, closes(SidePanels::kProperties));
    connect(properties_, &PropertyPanel::fieldChosen, this, scrollToSelection);
    connect(properties_, &PropertyPanel::paperDialogWanted, this,
            [this] { tools_->action("ID_Paper").trigger(); });
    connect(qApp, &QApplication::focusChanged, this, &MainWindow::followTyping);
}

// The keys of objects are for the canvas alone: beside it, a text, a value or a page would be
// thought of.
void MainWindow::addCanvasKeys() {
    // Shortcuts with the context of a widget work only while that widget has the focus. The pane
    // must therefore be able to take it, and has it from the start.
    pane_->setFocusPolicy(Qt::StrongFocus);
    pane_->setFocus();
    for (const char* const id : {"ID_Edit6", "ID_Cut", "ID_Copy", "ID_Paste"}) {
        QAction& action = tools_->action(id);
        action.setShortcutContext(Qt::WidgetShortcut);  // toolbars have lists for children
        pane_->addAction(&action);
    }
}

// ---- Commands

bool MainWindow::commitTyping() {
    // An input method may still hold what was typed last, as tools and title leave the focus.
    ox::endConversion();
    // Each of these may refuse its text, and the first refusal stops the chain, so what stands
    // later stays uncommitted. The toolbars follow only when all have agreed; their commits give
    // no answer that is looked at.
    if (!pane_->commitInlineEdit() || !fields_->commitPendingEdit() ||
        !properties_->commitPendingEdit())
        return false;
    tools_->commitTyping();
    output_->commitTyping();
    return true;
}

void MainWindow::run(const QString& id) {
    // These ids never get to tools_->run(). The property panel's edit is committed, and a refusal
    // changes nothing here.
    if (id.startsWith("ID_Main")) {
        properties_->commitPendingEdit();
        return;
    }
    // What is half typed is the step that undo takes back, unless it was refused. Redo drops it
    // from a row: as a step of its own it would leave nothing to be redone.
    const bool isReady = id == "ID_Redo" ? pane_->commitInlineEdit() : document_.commitPending();
    // Other commands are dropped after a refusal. Undo still runs if the pane is not typing, as
    // the refused text then stands elsewhere and must not block the way back. The tools are
    // refreshed in every case, so a check mark that the click itself has switched returns to the
    // real state.
    if (isReady || (id == "ID_Undo" && !pane_->isTyping())) tools_->run(id);
    showTools();
    if (id == "ID_DispFormCreate" || id == "ID_DispFormPrint") restTools();
}

// Other tools lie under the pointer after a change of mode: a second click must not reach them.
void MainWindow::restTools() {
    constexpr int kRest = 200;
    const auto enable = [this](bool on) {
        menuBar()->setEnabled(on);
        for (const ToolList& list : toolbars()) tools_->toolbar(list.name).setEnabled(on);
    };
    enable(false);
    // With the window as its context, the timer is dropped if the window goes within the 200 ms.
    QTimer::singleShot(kRest, this, [enable] { enable(true); });
}

// ---- What is seen

// Wherever a text is typed, in a panel or on the canvas, cutting and pasting is about the text.
void MainWindow::followTyping() {
    const QWidget* const focus = focusWidget();
    // A widget counts as a box of text if it has a cut() slot, its own or inherited, as QLineEdit
    // and QTextEdit do. That spares a list of classes.
    const bool typing = focus && focus->metaObject()->indexOfSlot("cut()") >= 0;
    if (std::exchange(typing_, typing) != typing) showTools();
}

void MainWindow::followSteps() {
    // steps_ is what showTools last saw. A change of selection that leaves undo and redo as they
    // were costs no refresh.
    if (document_.steps() != steps_) showTools();
}

void MainWindow::showMode() {
    for (const ToolList& list : toolbars()) {
        QToolBar& toolbar = tools_->toolbar(list.name);
        const bool belongs = isIn(toolbarModes(list.name), document_.mode());
        toolbar.setVisible(belongs);
        // The toggle action goes with its toolbar, or a menu that lists it would still offer the
        // toolbar of another mode.
        toolbar.toggleViewAction()->setVisible(belongs);
    }
    showTools();
}

void MainWindow::showTools() {
    // The steps are remembered here for followSteps to compare with. Typing counts in either
    // place: typing_ stands for a focused box of text, the pane for its inline edit.
    steps_ = document_.steps();
    tools_->show({document_.mode(), document_.kind(), document_.isReadOnly(),
                  typing_ || pane_->isTyping(), steps_});
    showToolValues(workspace());
}

void MainWindow::showStatus() {
    summary_->setText(viewSummary(document_));
    const QString prompt = pane_->prompt();
    const QString readOnly = document_.isReadOnly() ? QStringLiteral(" [読み取り専用]") : QString();
    const ObjectRecord& object = document_.record();
    const bool isPicture = object.kind == ObjectKind::kImage && object.field.fixed;
    const QString file = isPicture ? object.image.fileName : QString();
    // The first that applies is shown: the pane's prompt, the file of a fixed picture, or the
    // path. A read-only /forms/a.oxf gives the whole path with the mark here, while the title has
    // only a.oxf with the mark.
    formName_->setText(!prompt.isEmpty() ? prompt
                       : !file.isEmpty() ? file
                                         : document_.path() + readOnly);
    const QString name = document_.path().isEmpty() ? QStringLiteral("無題")
                                                    : QFileInfo(document_.path()).fileName();
    setWindowTitle(name + readOnly + "[*] - OxelReport101");
}

// Boxes of text have the clipboard, undo and Ctrl+Shift+Z to themselves, but do not know Ctrl+Y.
bool MainWindow::redoTyping(QKeyEvent* event) {
    QWidget* const focus = focusWidget();
    if (event->keyCombination() != (Qt::CTRL | Qt::Key_Y) || !focus ||
        focus->metaObject()->indexOfSlot("redo()") < 0)
        return false;
    // One press can come twice, first as ShortcutOverride. Accepting that makes Qt send the key as
    // a KeyPress instead of looking for a shortcut, and only the KeyPress does the redo, so one
    // press takes one step.
    if (event->type() == QEvent::KeyPress) QMetaObject::invokeMethod(focus, "redo");
    event->accept();
    return true;
}

bool MainWindow::event(QEvent* event) {
    if ((event->type() == QEvent::ShortcutOverride || event->type() == QEvent::KeyPress) &&
        redoTyping(static_cast<QKeyEvent*>(event)))
        return true;
    if (event->type() == QEvent::StatusTip) {  // some are longer than the window
        const QString tip = static_cast<QStatusTipEvent*>(event)->tip();
        // Two heights of the bar stay free beside the tip: a bar of 800 by 22 pixels leaves 756
        // for the text, and the rest is cut with an ellipsis.
        const int room = statusBar()->width() - 2 * statusBar()->height();
        statusBar()->showMessage(fontMetrics().elidedText(tip, Qt::ElideRight, room));
        return true;
    }
    return QMainWindow::event(event);
}

// ---- Start and end

QString MainWindow::toolbarFile() const {
    // No work folder gives an empty path, which means that toolbar places are neither read nor
    // written.
    const QString folder = document_.settings().workFolder();
    return folder.isEmpty() ? folder : folder + "/oxedit101.Atb";
}

void MainWindow::restorePlaces() {
    const Settings& settings = document_.settings();
    const QRect screen = roomOf(*this);
    QFile toolbars(toolbarFile());
    // After a failed start nothing that was kept is used: the toolbar file is deleted, and the
    // last place and the maximized state are passed over below.
    if (settings.lastStartFailed()) {
        toolbars.remove();
    } else if (toolbars.open(QIODevice::ReadOnly)) {
        toolbars_ = toolbars.readAll();
    }
    // The place for want of a better one is centred and takes at most nine tenths of the screen:
    // 922 by 691 pixels on one of 1024 by 768.
    QRect place(QPoint(), kFirstSize.boundedTo(screen.size() * 0.9));
    place.moveCenter(screen.center());
    const QRect last(settings.get(keys::kFormLeft) / kTwipsPerPixel,
                     settings.get(keys::kFormTop) / kTwipsPerPixel,
                     settings.get(keys::kFormWidth) / kTwipsPerPixel,
                     settings.get(keys::kFormHeight) / kTwipsPerPixel);
    // get() alone does not tell a stored position from a missing one, hence has(). A width or
    // height of zero or less makes the rectangle empty and leaves the centred place.
    if (!settings.lastStartFailed() && settings.has("FormLeft") && settings.has("FormTop") &&
        !last.isEmpty())
        place = last;
    // The size is settled first because the limits of the position depend on it. On a screen from
    // 0 to 1919, a window 1180 wide may start at 740 at most; right() is the last pixel, hence the
    // + 1. std::clamp needs a screen no smaller than the smallest window.
    place.setSize(place.size().boundedTo(screen.size()).expandedTo(kSmallestWindow));
    place.moveLeft(std::clamp(place.left(), screen.left(), screen.right() + 1 - place.width()));
    place.moveTop(std::clamp(place.top(), screen.top(), screen.bottom() + 1 - place.height()));
    setGeometry(place);
    if (!settings.lastStartFailed() && settings.get(keys::kFormMaximized))
        setWindowState(Qt::WindowMaximized);
}

void MainWindow::offerWizard() {
    // In report printing the report commands decide for themselves. Otherwise the form wizard
    // needs an empty path and its setting, and the timer puts it off until the event loop runs.
    if (document_.mode() == Mode::kReportPrinting)
        reports_->offerWizard();
    else if (document_.path().isEmpty() && document_.settings().get(keys::kDispFormWizard))
        QTimer::singleShot(1, this, [this] { showFormWizard(document_, this, true); });
}

void MainWindow::showEvent(QShowEvent* event) {
    QMainWindow::showEvent(event);
    // Only the first showing puts things in place; later ones must not undo what the user has
    // moved since.
    if (std::exchange(hasPanels_, true)) return;
    // The mode serves as the version of the state. restoreState refuses a state that was saved
    // under another number, so toolbars of another mode are not applied.
    restoreState(toolbars_, static_cast<int>(document_.mode()));
    // Window managers keep a floating toolbar above a window that was there first, and this one is
    // only about to be.
    QTimer::singleShot(0, this, [this] {
        for (QToolBar* const toolbar : findChildren<QToolBar*>()) {
            if (!toolbar->isFloating() || !toolbar->isVisible()) continue;
            toolbar->hide();
            toolbar->show();
        }
    });
    showTools();
    // The layout is settled before the panels are restored, so that they find the sizes of the
    // restored toolbars and window.
    layout()->activate();
    panels_->restore();
}

bool MainWindow::mayEnd() {
    if (document_.isVisiting()) return false;  // a form that is being printed can be saved later
    // The questions go from the front to the back: an open dialog, the document, then the parts
    // window. The first refusal ends the asking, and nothing is closed here.
    auto* const dialog = qobject_cast<Dialog*>(QApplication::activeModalWidget());
    auto* const parts = findChild<PartsWindow*>();
    return (!dialog || dialog->mayDiscard()) && document_.mayDiscard() &&
           (!parts || parts->mayDiscard());
}

void MainWindow::keepPlaces() {
    Settings& settings = document_.settings();
    // This is the place without maximizing, so the window has a sensible size to return to.
    const QRect place = normalGeometry();
    constexpr QSize kSmallestKept(10000 / kTwipsPerPixel, 6000 / kTwipsPerPixel);
    // A place left of or above the origin, or no larger than 666 by 400 pixels, is not stored, and
    // the values of an earlier session remain.
    if (place.left() >= 0 && place.top() >= 0 && place.width() > kSmallestKept.width() &&
        place.height() > kSmallestKept.height()) {
        settings.set(keys::kFormLeft, place.left() * kTwipsPerPixel);
        settings.set(keys::kFormTop, place.top() * kTwipsPerPixel);
        settings.set(keys::kFormWidth, place.width() * kTwipsPerPixel);
        if (!panels_->isPageLowered())  // else its chosen height is a share of the last one
            settings.set(keys::kFormHeight, place.height() * kTwipsPerPixel);
    }
    settings.set(keys::kFormMaximized, isMaximized());
    panels_->keep();
    if (const QString path = toolbarFile(); !path.isEmpty()) {
        // Each mode has toolbars of its own, so those of another are no use.
        const QByteArray state = saveState(static_cast<int>(document_.mode()));
        platform::replaceFile(path.toStdString(), state.toStdString());
    }
}

void MainWindow::closeEvent(QCloseEvent* event) {
    // Typed text is committed first, so that the question about unsaved changes covers it. Every
    // refusal comes before anything is stored, because the designer then goes on running.
    if (!document_.commitPending() || !document_.mayDiscard()) return event->ignore();
    // Tool windows ask for what is theirs.
    for (QMainWindow* const window : findChildren<QMainWindow*>())
        if (!window->close()) return event->ignore();
    keepPlaces();
    document_.keepSettings();
    event->accept();
}

}  // namespace designer
