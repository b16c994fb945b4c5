// The tools of the main window as actions: each exists once and stands in any number of menus and
// toolbars, with the same state in all of them. Their names as objects are those of the table.
#pragma once

#include <QHash>
#include <QMainWindow>
#include <QObject>
#include <functional>

#include "designer/window/tool_table.h"

class QAction;
class QMenu;

namespace designer {

class ComboTool;
class TextTool;

class Tools : public QObject {
    Q_OBJECT

  public:
    // Builds menus and toolbars of the window. run is called with the id of each tool that is used,
    // after a toggle, list or text has changed its state.
    Tools(QMainWindow& window, std::function<void(const QString& id)> run);

    // What a tool does. Tools that do nothing yet stay disabled.
    void add(const QString& id, std::function<void()> work);
    bool has(const QString& id) const { return work_.contains(id); }
    void run(const QString& id) const;

    QAction& action(const QString& id) const;
    void press(const QString& id, bool pressed = true) const;  // without using it
    bool isPressed(const QString& id) const;
    ComboTool& combo(const QString& id) const;
    TextTool& text(const QString& id) const;
    void commitTyping() const;  // in boxes of the toolbars
    QMenu& menu(const QString& id) const;
    QToolBar& toolbar(const char* name) const;

    void show(const Situation& situation);

  private:
    void addAction(const Tool& tool);
    void addMenu(const ToolList& list);
    void addToolbar(const ToolList& list);

    QMainWindow& window_;
    const std::function<void(const QString&)> run_;
    QHash<QString, QAction*> actions_;
    QHash<QString, std::function<void()>> work_;
};

}  // namespace designer
