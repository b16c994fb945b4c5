// What the mouse does on the canvas: selecting, drawing new objects, moving and changing those that
// are there. A gesture changes the form at its end; when it is dropped, it leaves no trace.
#pragma once

#include <QList>
#include <QMouseEvent>
#include <QObject>
#include <optional>

#include "designer/canvas/canvas_host.h"
#include "designer/canvas/drag.h"
#include "designer/document/document.h"

namespace designer {

class MouseEditor : public QObject {
    Q_OBJECT

  public:
    explicit MouseEditor(Document& document, QObject* parent = nullptr);

    // The view that the mouse is over from now on.
    void setHost(CanvasHost* host);

    // kNone selects. Nothing is selected afterwards.
    void setTool(ObjectKind kind);
    ObjectKind tool() const { return tool_; }
    // Back to selecting; what is selected stays.
    void releaseTool();

    // The next click only says where. Another tool, page or form ends that.
    enum class Pick { kNone, kScissors, kZoomCentre };
    void startPick(Pick pick);
    Pick pick() const { return pick_; }

    // Selects the object under the selected one, where the mouse has last clicked. False: none.
    bool selectBelow();

    void press(QMouseEvent* event);
    void move(QMouseEvent* event);
    void release(QMouseEvent* event);
    void doubleClick(QMouseEvent* event);
    void drop();  // the gesture

  Q_SIGNALS:
    void toolReleased();
    void contextMenuWanted(QPoint globalPosition);
    void dialogWanted(int tab);              // for the selected object
    void newFieldDrawn(ObjectRecord field);  // a dialog makes it
    void newTextDrawn(ObjectRecord text);    // it is made with the words that are typed
    void typingWanted();                     // into the selected text or field
    void pickChanged();
    void zoomCentrePicked(QPoint place);
    void valuePlacePressed(QPoint place);  // while a report is printed

  private:
    enum class Gesture { kNone, kSelecting, kDrawing, kPolygon, kDragging };
    struct Place {
        QPoint form;
        QPoint snapped;
    };
    Place placeOf(const QMouseEvent* event) const;
    Place clampedPlaceOf(const QMouseEvent* event) const;
    Place straightened(const Place& place) const;

    // pointer: where it is, also beside the page.
    void pressAt(const Place& place, QPoint pointer, Qt::KeyboardModifiers modifiers);
    void selectAt(const Place& place, bool onPage, Qt::KeyboardModifiers modifiers);
    void beginDrawing(const Place& place);
    void beginDrag(Hit hit, const Place& place);
    bool isMoving(const QMouseEvent* event);
    bool follow(const Place& place);
    Direction scrollDirectionAt(const Place& place) const;
    void showPolygon(std::optional<QPoint> next);

    void endSelecting(const Place& place);
    void endDrawing(const Place& place);
    void endDragging();
    void addPoint(QPoint point);
    void finishPolygon();
    void cutPolygon(QPoint place);
    void showPointer(QPoint place);

    Document& document_;
    CanvasHost* host_ = nullptr;
    ObjectKind tool_ = ObjectKind::kNone;
    Pick pick_ = Pick::kNone;

    Gesture gesture_ = Gesture::kNone;
    bool held_ = false;  // a button, from a press on the canvas on
    bool editing_ = false;
    Place press_;
    Corners drawn_;  // what is drawn or selected so far
    std::optional<Drag> drag_;
    QPointF pressedAt_;  // on the canvas
    quint64 pressedWhen_ = 0;
    bool moves_ = false;    // what is dragged, from a little way on
    bool scrolls_ = false;  // not before the dragged object was once in view
    QList<QPoint> points_;  // of the polygon that is drawn

    QPoint clickedAt_;  // with either button
};

}  // namespace designer
