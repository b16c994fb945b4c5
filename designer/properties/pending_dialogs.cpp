// Dialogs that are being built. Whoever finishes one takes its line out; the last takes the file.
#include "designer/properties/object_dialogs.h"

namespace designer {

void showSelectButtonDialog(Document&, QWidget*) {}
void showBarcodeDialog(Document&, QWidget*) {}
void showImageDialog(Document&, QWidget*) {}
void showGraphDialog(Document&, QWidget*) {}
void showGridDialog(Document&, QWidget*) {}
void showFillDialog(Document&, QWidget*) {}
void showEffectsDialog(Document&, QWidget*) {}
void showColourDialog(Document&, QWidget*, ColourOf) {}
void showAlignDialog(Document&, QWidget*) {}

}  // namespace designer
