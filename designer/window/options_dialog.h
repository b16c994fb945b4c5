#pragma once

#include "designer/document/document.h"
#include "designer/widgets/dialog.h"

namespace designer {

class OptionsDialog : public Dialog {
    Q_OBJECT

  public:
    OptionsDialog(Document& document, QWidget* parent);
};

}  // namespace designer
