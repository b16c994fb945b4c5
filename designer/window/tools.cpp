/*
 * Turns the tool table into one action per tool and hangs these same actions into the menu bar,
 * menus and toolbars. When the user works a tool, its signal passes the id to the callback given
 * to the constructor; run looks up the work that add stored for that id. Changes of state go the
 * other way: show applies the situation to each action, and press sets a toggle without starting
 * its work. The lookups by id expect an id from the table.
 */
#include "designer/window/tools.h"

#include <QActionGroup>
#include <QMenu>
#include <QMenuBar>
#include <QToolBar>
#include <cstring>

#include "designer/widgets/icons.h"
#include "designer/window/input_tools.h"

namespace designer {
namespace {

// Cuts at the last "(&" and drops all that follows, so "Save(&S)..." becomes "Save". A caption
// with "&" inside a word, such as "&Save", stays as it is.
QString withoutAccessKey(QString caption) {
    const qsizetype key = caption.lastIndexOf("(&");
    return key < 0 ? caption : caption.left(key);
}

}  // namespace

Tools::Tools(QMainWindow& window, std::function<void(const QString&)> run)
    : QObject(&window), window_(window), run_(std::move(run)) {
    // Actions come first: the three steps after this look them up by id and dereference what they
    // find.
    for (const Tool& tool : allTools()) addAction(tool);
    for (const ToolList& list : menus()) addMenu(list);
    for (const char* const id : menuBar()) window.menuBar()->addAction(&action(id));
    for (const ToolList& list : toolbars()) addToolbar(list);
}

void Tools::addAction(const Tool& tool) {
    const QString caption = tool.caption;
    QAction* action = nullptr;
    switch (tool.kind) {
        case ToolKind::kCombo: {
            auto* const combo = new ComboTool(withoutAccessKey(caption), this);
            // The lambdas copy the Tool, whose strings are plain pointers, so those have to
            // outlive the window.
            connect(combo, &ComboTool::chosen, this, [this, tool] { run_(tool.id); });
            action = combo;
            break;
        }
        case ToolKind::kText: {
            auto* const text = new TextTool(withoutAccessKey(caption), this);
            connect(text, &TextTool::edited, this, [this, tool] { run_(tool.id); });
            action = text;
            break;
        }
        case ToolKind::kMenu: {
            auto* const menu = new QMenu(caption, &window_);
            menu->setObjectName(tool.id);
            menu->setToolTipsVisible(false);
            // Comes just before the menu opens, so the work of a menu can still bring its entries
            // up to date.
            connect(menu, &QMenu::aboutToShow, this, [this, tool] { run_(tool.id); });
            action = menu->menuAction();
            break;
        }
        default:
            action = new QAction(caption, this);
            action->setCheckable(tool.kind == ToolKind::kToggle);
            // triggered, not toggled: setChecked from press doesn't emit it, so showing a state
            // never starts the work.
            connect(action, &QAction::triggered, this, [this, tool] { run_(tool.id); });
    }
    if (tool.set) {
        // The first tool of a set creates its group and later ones find it by name. A QActionGroup
        // is exclusive by default, which keeps one toggle pressed at a time.
        auto* set = findChild<QActionGroup*>(tool.set);
        if (!set) {
            set = new QActionGroup(this);
            set->setObjectName(tool.set);
        }
        set->addAction(action);
    }
    action->setObjectName(tool.id);
    if (tool.icon) action->setIcon(themedIcon(tool.icon));
    action->setToolTip(tool.tip ? QString(tool.tip) : withoutAccessKey(caption));
    action->setStatusTip(tool.status);
    if (tool.keys) action->setShortcuts(QKeySequence::listFromString(tool.keys));
    actions_.insert(tool.id, action);
}

void Tools::addMenu(const ToolList& list) {
    QMenu& menu = this->menu(list.name);
    for (const char* const id : list.tools)
        if (std::strcmp(id, kSeparator) == 0)
            menu.addSeparator();
        else
            menu.addAction(&action(id));
}

void Tools::addToolbar(const ToolList& list) {
    auto* const toolbar = new QToolBar(list.name, &window_);
    toolbar->setObjectName(list.name);
    for (const char* const id : list.tools)
        if (std::strcmp(id, kSeparator) == 0)
            toolbar->addSeparator();
        else
            toolbar->addAction(&action(id));
    const bool draws = std::strcmp(list.name, kDrawingToolbar) == 0;
    window_.addToolBar(draws ? Qt::LeftToolBarArea : Qt::TopToolBarArea, toolbar);
}

void Tools::add(const QString& id, std::function<void()> work) {
    Q_ASSERT(actions_.contains(id));
    // A second call with the same id replaces the earlier work.
    work_.insert(id, std::move(work));
}

void Tools::run(const QString& id) const {
    // An id without work yields an empty function, and nothing happens.
    if (const auto work = work_.value(id)) work();
}

QAction& Tools::action(const QString& id) const {
    return *actions_.value(id);
}

void Tools::press(const QString& id, bool pressed) const {
    action(id).setChecked(pressed);
}

bool Tools::isPressed(const QString& id) const {
    return action(id).isChecked();
}

ComboTool& Tools::combo(const QString& id) const {
    // The cast gives null for a tool of another kind, so the id has to be that of a kCombo; text
    // below needs a kText in the same way.
    return *qobject_cast<ComboTool*>(actions_.value(id));
}

TextTool& Tools::text(const QString& id) const {
    return *qobject_cast<TextTool*>(actions_.value(id));
}

void Tools::commitTyping() const {
    for (QAction* const action : actions_) {
        if (auto* const text = qobject_cast<TextTool*>(action)) text->commit();
        if (auto* const combo = qobject_cast<ComboTool*>(action)) combo->commit();
    }
}

QMenu& Tools::menu(const QString& id) const {
    return *actions_.value(id)->menu();
}

QToolBar& Tools::toolbar(const char* name) const {
    return *window_.findChild<QToolBar*>(name);
}

void Tools::show(const Situation& situation) {
    for (const Tool& tool : allTools()) {
        const ToolState state = toolState(tool, situation);
        QAction& action = this->action(tool.id);
        action.setVisible(state.shown);
        // A menu has to open even without work of its own, so only the other kinds depend on has.
        action.setEnabled(state.enabled && (tool.kind == ToolKind::kMenu || has(tool.id)));
    }
}

}  // namespace designer
