// A pane with a form of its own, and a mouse that knows places of the form.
#pragma once

#include <QApplication>
#include <QTest>
#include <memory>

#include "designer/canvas/edit_pane.h"
#include "designer/canvas/form_canvas.h"
#include "designer/document/test_document.h"

namespace designer {

// The one that has the current page.
inline FormCanvas& canvasOf(const QWidget& window) {
    // A window can hold several canvases, and the current one changes with the page. Without a
    // match this throws, so callers get a reference that they need not check.
    for (FormCanvas* canvas : window.findChildren<FormCanvas*>())
        if (canvas->isVisible() && canvas->isCurrent()) return *canvas;
    throw std::logic_error("no canvas");
}
// Where a place of the form lies, within half a pixel.
inline QPoint placeOn(const FormCanvas& canvas, QPoint form) {
    // The map answers in twips of the canvas; the division turns them into the widget pixels that
    // QTest takes.
    const QPointF place = canvas.map().toCanvas(form);
    return {qRound(place.x() / kTwipsPerPixel), qRound(place.y() / kTwipsPerPixel)};
}

// Tests name places in twips of the form, and each mouse method maps them anew through the current
// canvas. So the same place stays right after a change of zoom or page.
class TestPane : public TestDocument {
  protected:
    TestPane() {
        // QApplication refers to argc and argv as long as it lives, so they have to be static as
        // well.
        static int argc = 1;
        static char name[] = "test";
        static char* argv[] = {name, nullptr};
        static auto* const app = new QApplication(argc, argv);  // outlives what it has made
        Q_UNUSED(app);
        pane = std::make_unique<EditPane>(*document);
        pane->resize(900, 640);
        pane->show();
        // canvasOf() takes visible canvases only, so the pane must have been shown before a test
        // begins.
        QApplication::processEvents();
    }

    FormCanvas& canvas() const { return canvasOf(*pane); }
    QPoint at(QPoint form) const { return placeOn(canvas(), form); }
    using TestDocument::at;

    void press(QPoint form, Qt::KeyboardModifiers keys = {}) {
        QTest::mouseMove(&canvas(), at(form));
        QTest::mousePress(&canvas(), Qt::LeftButton, keys, at(form));
    }
    void move(QPoint form) { QTest::mouseMove(&canvas(), at(form)); }
    void release(QPoint form, Qt::KeyboardModifiers keys = {}) {
        QTest::mouseRelease(&canvas(), Qt::LeftButton, keys, at(form));
    }
    void click(QPoint form, Qt::KeyboardModifiers keys = {}) {
        press(form, keys);
        release(form, keys);
    }
    // Goes by way of the middle, so the canvas gets two moves between press and release. The keys
    // go with the press and the release, not with the moves.
    void drag(QPoint from, QPoint to, Qt::KeyboardModifiers keys = {}) {
        press(from, keys);
        move((from + to) / 2);
        move(to);
        release(to, keys);
    }
    void doubleClick(QPoint form) {
        click(form);
        QTest::mouseDClick(&canvas(), Qt::LeftButton, {}, at(form));
    }

    QRect selected() const { return document->record().frame(); }

    std::unique_ptr<EditPane> pane;
};

}  // namespace designer
