// The panel that shows the selected object, or what the next one will look like, and changes it row
// by row. A text or a number counts when its row is left; Escape, undo and another selection drop
// it.
#pragma once

#include <QComboBox>
#include <QTableView>
#include <QTimer>
#include <QToolButton>

#include "designer/properties/panel_model.h"
#include "designer/widgets/panel_head.h"

namespace designer {

class PropertyPanel : public QWidget {
    Q_OBJECT

  public:
    explicit PropertyPanel(Document& document, QWidget* parent = nullptr);

    // Takes over what is being typed. False after a refused name: the user's click or command does
    // nothing then.
    bool commitPendingEdit();

  Q_SIGNALS:
    void closeWanted();
    void paperDialogWanted();  // the property page of the form itself
    void fieldChosen();        // an object was selected in the list of fields and wants to be seen

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    void refresh();
    void refreshFields();

    bool canEdit(PanelRow row) const;
    void editRow(PanelRow row, Qt::FocusReason reason);
    void editNext(int step);
    void endEdit();
    QWidget* makeEditor(PanelRow row);
    QWidget* makeTextEditor(PanelRow row);
    QWidget* makeList(PanelRow row);
    QToolButton* makeDialogButton(PanelRow row);
    void openDialog(PanelRow row, QWidget* opener);
    bool openByKey(QKeyEvent* event);
    bool openByConversion(QInputMethodEvent* event);

    bool commit(PanelRow row, const QString& text);  // false: refused
    void commitNumber(PanelRow row, const QString& text);
    void store(PanelRow row, int value);

    Document& document_;
    PanelModel model_;
    PanelHead* head_;
    QComboBox* fields_;
    QTableView* view_;
    QTimer yesNoClick_;  // waits for the second click, which toggles

    QWidget* editor_ = nullptr;  // of the row below
    QLineEdit* text_ = nullptr;  // in the editor, for texts and numbers
    PanelRow edited_ = PanelRow::kObject;
    QString before_;         // the text when editing began
    bool changing_ = false;  // the panel itself changes the document
    bool refused_ = false;   // by the event that is being handled
};

}  // namespace designer
