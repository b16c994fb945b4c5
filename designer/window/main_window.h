// The designer's main window: menus and toolbars, the edit pane with its side panels, the status
// bar. What menus do stands in the files of commands.
#pragma once

#include <QLabel>
#include <QMainWindow>

#include "designer/window/workspace.h"
#include "desktop/typing_conversion.h"

namespace designer {

class FieldPanel;
class PropertyPanel;

class MainWindow : public QMainWindow {
    Q_OBJECT

  public:
    explicit MainWindow(Document& document);
    ~MainWindow() override;

    Workspace workspace() { return {*this, document_, *tools_, *pane_, *panels_, *pages_}; }

    // Where window, toolbars and panels were when the designer was left. Before it is shown.
    void restorePlaces();
    // What the user may begin with, when a form of the command line is open.
    void offerWizard();
    // What closing asks, while all windows stay. False: the user goes on working.
    bool mayEnd();

  protected:
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void connectDocument();
    void connectPanels();
    void addCanvasKeys();
    void followTyping();
    void followSteps();
    bool commitTyping();
    bool redoTyping(QKeyEvent* event);
    void run(const QString& id);
    void restTools();
    void showMode();
    void showTools();
    void showStatus();
    void keepPlaces();
    QString toolbarFile() const;

    const ox::ConversionGuard conversionGuard_;
    Document& document_;
    Tools* tools_;
    EditPane* pane_;
    PagePanel* pages_;
    FieldPanel* fields_;
    PropertyPanel* properties_;
    SidePanels* panels_;
    ReportCommands* reports_;
    OutputCommands* output_;
    QLabel* summary_;
    QLabel* formName_;
    QByteArray toolbars_;     // their places, for when the window is there
    bool hasPanels_ = false;  // at their places
    EngineForm::Steps steps_;
    bool typing_ = false;  // a box of text has the keys
};

}  // namespace designer
