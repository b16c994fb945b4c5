#include "designer/canvas/edit_pane.h"

#include <QApplication>

#include "designer/document/test_document.h"

namespace designer {
namespace {

TEST_F(TestDocument, PaneShowsTheForm) {
    int argc = 0;
    QApplication app(argc, nullptr);
    addBox(1440);
    document->unselect();
    EditPane pane(*document);
    pane.resize(700, 400);
    const QImage picture = pane.grab().toImage();
    EXPECT_EQ(picture.pixelColor(160, 105), QColor(Qt::black));
}

}  // namespace
}  // namespace designer
