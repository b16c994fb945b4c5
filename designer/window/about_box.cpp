/*
 * Builds the whole dialog in its constructor: the icon on the left, beside it the name, the
 * version and a line shown only if hasMicroBarcodeAddOn() says so for these settings. The version
 * is the one set on the application, so that must be done before the box is made. Nothing is
 * updated afterwards.
 */
#include "designer/window/about_box.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QLabel>
#include <QVBoxLayout>

#include "designer/document/add_on.h"
#include "designer/widgets/icons.h"

namespace designer {

AboutBox::AboutBox(const Settings& settings, QWidget* parent)
    : Dialog(parent, "version", QStringLiteral("ﾊﾞｰｼﾞｮﾝ情報")) {
    auto* const picture = new QLabel;
    // With the device pixel ratio the icon keeps its 72 logical pixels and stays sharp on scaled
    // screens.
    picture->setPixmap(programIcon().pixmap(QSize(72, 72), devicePixelRatioF()));
    auto* const name = new QLabel("OxelReport101");
    QFont large = name->font();
    large.setPointSizeF(large.pointSizeF() * 1.6);
    large.setBold(true);
    name->setFont(large);
    auto* const version = new QLabel("Version " + QApplication::applicationVersion());
    auto* const micro = new QLabel(QStringLiteral("ﾏｲｸﾛﾊﾞｰｺｰﾄﾞ対応版"));
    micro->setObjectName("lblMicro");
    micro->setVisible(hasMicroBarcodeAddOn(settings));

    auto* const texts = new QVBoxLayout;
    texts->addWidget(name);
    texts->addWidget(version);
    texts->addWidget(micro);
    texts->addStretch();
    auto* const row = new QHBoxLayout;
    row->setSpacing(16);
    row->setContentsMargins(8, 8, 24, 8);
    row->addWidget(picture);
    row->addLayout(texts);
    body()->addLayout(row);
    addButtons({kOk});
}

}  // namespace designer
