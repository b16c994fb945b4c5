/*
 * Chooses the dialog by the kind that the document shows and passes the call on. The tab reaches
 * the dialogs of texts and shapes; the others are called without it.
 */
#include "designer/properties/object_dialogs.h"

namespace designer {

void showObjectDialog(Document& document, QWidget* parent, int tab) {
    switch (document.shownKind()) {
        case ObjectKind::kText:
        case ObjectKind::kField:
            return showTextDialog(document, parent, tab);
        case ObjectKind::kSelectButton:
            return showSelectButtonDialog(document, parent);
        case ObjectKind::kBarcode:
            return showBarcodeDialog(document, parent);
        case ObjectKind::kImage:
            return showImageDialog(document, parent);
        case ObjectKind::kGraph:
            return showGraphDialog(document, parent);
        case ObjectKind::kGrid:
            return showGridDialog(document, parent);
        // Single shapes, groups and several objects share one dialog.
        case ObjectKind::kLine:
        case ObjectKind::kBox:
        case ObjectKind::kCircle:
        case ObjectKind::kArc:
        case ObjectKind::kPolygon:
        case ObjectKind::kGroup:
        case ObjectKind::kSeveral:
            return showShapeDialog(document, parent, tab);
        // Other kinds, such as kNone when there is no object, open nothing.
        default:
            return;
    }
}

}  // namespace designer
