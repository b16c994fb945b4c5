#include "designer/window/options_dialog.h"

namespace designer {

OptionsDialog::OptionsDialog(Document&, QWidget* parent)
    : Dialog(parent, "optionForm", QStringLiteral("環境設定")) {}

}  // namespace designer
