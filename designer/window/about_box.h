// "ﾊﾞｰｼﾞｮﾝ情報": what the program is called, and its version.
#pragma once

#include "designer/document/settings.h"
#include "designer/widgets/dialog.h"

namespace designer {

class AboutBox : public Dialog {
    Q_OBJECT

  public:
    AboutBox(const Settings& settings, QWidget* parent);
};

}  // namespace designer
