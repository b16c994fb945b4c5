#include "designer/window/about_box.h"

#include <QDialogButtonBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

#include "designer/window/icons.h"

namespace designer {

AboutBox::AboutBox(QWidget* parent) : QDialog(parent) {
    setObjectName("version");
    setWindowTitle(QStringLiteral("ﾊﾞｰｼﾞｮﾝ情報"));
}

}  // namespace designer
