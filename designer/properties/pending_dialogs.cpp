// Dialogs that are being built. Whoever finishes one takes its line out; the last takes the file.
#include "designer/properties/object_dialogs.h"

namespace designer {

void showGraphDialog(Document&, QWidget*) {}
void showGridDialog(Document&, QWidget*) {}

}  // namespace designer
