/*
 * Shows two grids of colour swatches, the palette and the user's own colours, and sets the fore or
 * back colour of the object to the one clicked. There is no OK button: a click stores the colour
 * and closes the dialog if storing succeeds. A right press on an own colour lets the user make a
 * new one, which goes into the settings at once, whether or not a colour is chosen afterwards.
 */
#include <QGridLayout>
#include <QMouseEvent>
#include <QPainter>
#include <QStyle>

#include "designer/document/palette.h"
#include "designer/document/units.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/record_changes.h"
#include "designer/widgets/colour_button.h"
#include "designer/widgets/dialog.h"

namespace designer {
namespace {

constexpr int kColumns = 6;

// Raised, and sunken under the pointer.
class Swatch : public QAbstractButton {
  public:
    Swatch(const QString& name, int colour, std::function<void(Swatch&)> rightPressed)
        : rightPressed_(std::move(rightPressed)) {
        setObjectName(name);
        setAttribute(Qt::WA_Hover);
        setFocusPolicy(Qt::StrongFocus);
        setColour(colour);
    }

    int colour() const { return colour_; }
    void setColour(int colour) {
        colour_ = colour;
        setAccessibleName(toColour(colour).name());
        update();
    }
    QSize sizeHint() const override { return {20, 20}; }

  protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        painter.fillRect(rect(), toColour(colour_));
        // Keyboard focus counts like the pointer, so the swatch that a key would press can be
        // seen.
        const bool sunken = underMouse() || hasFocus() || isDown();
        painter.setPen(palette().color(sunken ? QPalette::Shadow : QPalette::Light));
        painter.drawLine(rect().bottomLeft(), rect().topLeft());
        painter.drawLine(rect().topLeft(), rect().topRight());
        painter.setPen(palette().color(sunken ? QPalette::Light : QPalette::Shadow));
        painter.drawLine(rect().topRight(), rect().bottomRight());
        painter.drawLine(rect().bottomRight(), rect().bottomLeft());
    }
    void mousePressEvent(QMouseEvent* event) override {
        // A right press goes to the callback alone and does not press the button. Palette swatches
        // have an empty callback, so theirs goes on to the base class.
        if (event->button() == Qt::RightButton && rightPressed_)
            rightPressed_(*this);
        else
            QAbstractButton::mousePressEvent(event);
    }

  private:
    int colour_ = 0;
    std::function<void(Swatch&)> rightPressed_;
};

class ColourDialog : public Dialog {
  public:
    ColourDialog(Document& document, QWidget* parent, ColourOf which);

  protected:
    HelpTopic helpTopic() const override { return HelpTopic::kColour; }

  private:
    void add(QGridLayout* grid, int place, Swatch* swatch);
    void choose(int colour);

    Document& document_;
    const ColourOf which_;
};

ColourDialog::ColourDialog(Document& document, QWidget* parent, ColourOf which)
    : Dialog(parent, "frmColor", which == ColourOf::kFore ? "前景色" : "背景色"),
      document_(document),
      which_(which) {
    const Settings& settings = document.settings();
    auto* palette = new QGridLayout;
    palette->setSpacing(4);
    for (int i = 0; i < kPaletteColours; ++i)
        add(palette, i,
            new Swatch(QStringLiteral("btnColor(%1)").arg(i), paletteColour(settings, i), {}));
    body()->addLayout(palette);

    auto* line = new QFrame;
    line->setFrameStyle(QFrame::HLine | QFrame::Sunken);
    body()->addWidget(line);

    auto* own = new QGridLayout;
    own->setSpacing(4);
    for (int i = 0; i < kOwnColours; ++i)
        add(own, i,
            new Swatch(QStringLiteral("btnVarColor(%1)").arg(i), ownColour(settings, i),
                       [this, i](Swatch& swatch) {
                           const std::optional<int> made = askColour(swatch.colour(), this);
                           // No value means that no colour was made; swatch and settings keep the
                           // old one.
                           if (!made) return;
                           swatch.setColour(*made);
                           setOwnColour(document_.settings(), i, *made);
                       }));
    body()->addLayout(own);
    body()->addWidget(new QLabel("ﾏｳｽ右ﾎﾞﾀﾝで色作成"));
}

void ColourDialog::add(QGridLayout* grid, int place, Swatch* swatch) {
    // The colour is read at the click and not when connecting, because a right press may have
    // changed it since.
    connect(swatch, &QAbstractButton::clicked, this, [this, swatch] { choose(swatch->colour()); });
    // Fills the grid row by row: place 7 is row 1, column 1.
    grid->addWidget(swatch, place / kColumns, place % kColumns);
}

void ColourDialog::choose(int colour) {
    // Changes a copy, and names just the one property to storeObject. If that fails, the dialog
    // stays open for another try.
    ObjectRecord changed = document_.record();
    const bool fore = which_ == ColourOf::kFore;
    (fore ? changed.look.foreColour : changed.look.backColour) = colour;
    if (storeObject(document_, changed, {fore ? PropertyId::kForeColour : PropertyId::kBackColour}))
        accept();
}

}  // namespace

void showColourDialog(Document& document, QWidget* parent, ColourOf which) {
    ColourDialog(document, parent, which).exec();
}

}  // namespace designer
