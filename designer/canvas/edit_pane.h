// The area where the form is shown and edited: canvas, rulers, scroll bars and the box for texts
// that are typed in place.
#pragma once

#include <QWidget>
#include <functional>
#include <memory>

#include "designer/document/object_record.h"

namespace designer {

class Document;

class EditPane : public QWidget {
    Q_OBJECT

  public:
    explicit EditPane(Document& document, QWidget* parent = nullptr);
    ~EditPane() override;

    // What the next drag on the canvas draws; kNone selects. Nothing is selected afterwards.
    void setTool(ObjectKind kind);
    ObjectKind tool() const;
    // Selects from now on and leaves the selection: after paste, undo, "select all".
    void releaseTool();

    // False: what was typed is refused, and the box stays open.
    bool commitInlineEdit();
    bool isTyping() const;

    // On a page the user clicks the place that comes into the middle; sections follow at once.
    void chooseZoom(int percent);
    // The next click on an edge of the selected polygon adds a point there.
    void startScissors();
    // The object under the selected one, where the mouse selected it. False: none.
    bool selectBelow();
    // Brings a place of the form into the middle.
    void scrollTo(QPoint place);

    // Stands where a frame of the form, if not the selected object's, is seen: the widget beside
    // which its dialogs open.
    QWidget* mark(const QRect& frame) const;
    QWidget* selectionMark() const;

    // What the user is asked to do, for the status bar; empty: the name of the form stands there.
    QString prompt() const;

    // ---- While a report is printed

    // Draws its data in place of the form's objects, with the calls of the editing library.
    void setDataPainter(std::function<void()> paint);
    void redrawData();
    // Types the value of a field into a frame on the page, which looks like `field`.
    void typeValue(const ObjectRecord& field, const QString& value,
                   std::function<void(const QString& value)> store);

  Q_SIGNALS:
    void toolFinished();  // the selection tool is in force again
    void contextMenuWanted(QPoint globalPosition);
    // For the selected object, or for a new field that the record describes and the dialog makes.
    // tab: 0 the one that suits the object.
    void objectDialogWanted(int tab);
    void statusChanged();                  // prompt(), isTyping() or viewSummary() of view_texts.h
    void valuePlacePressed(QPoint place);  // of the form, while a report is printed

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

  private:
    class Parts;
    std::unique_ptr<Parts> parts_;
};

}  // namespace designer
