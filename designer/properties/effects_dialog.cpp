/*
 * Edits the shadow, fade-out and soft edge of an object; switching one on switches the others off.
 * The dialog works on record_, a copy of the shown record: its controls are bound to fields of
 * that copy, and apply() stores the whole record. Fade-out and soft edge share effectOn and
 * effectKind, while the shadow has its own shadowOn, so the setters of the three check boxes have
 * to keep these in step. showState() enables the parts that fit the values.
 */
#include <QFormLayout>
#include <QGroupBox>

#include "designer/properties/object_dialogs.h"
#include "designer/properties/record_changes.h"
#include "designer/widgets/colour_button.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/sample_painter.h"
#include "designer/widgets/surface.h"
#include "designer/widgets/value_controls.h"
#include "designer/widgets/value_slider.h"

namespace designer {
namespace {

// effectKind tells the fade-outs and the soft edge apart. The four directions follow the order of
// their pictures: top left, top right, bottom left, bottom right.
constexpr int kFirstFadeOut = 21;  // to 24, by direction
constexpr int kLastFadeOut = 24;
constexpr int kSoftEdge = 25;
constexpr int kFirstSlanted = 5;  // shadow types
constexpr int kLastSlanted = 6;
constexpr int kLastShadow = 10;

constexpr ValueSlider::Label kMm{u"mm", 0, 100, 2};
constexpr ValueSlider::Label kPercent{u"%"};
constexpr ValueSlider::Label kDegrees{u"°"};
constexpr QSize kShapeSize(28, 28);

class EffectsDialog : public Dialog {
  public:
    EffectsDialog(Document& document, QWidget* parent);

  private:
    struct Frame {
        CheckBox* title;
        QGroupBox* box;
        QFormLayout* form;
    };
    Frame addFrame(QBoxLayout* column, const char* checkName, const char* frameName,
                   const QString& title);
    void addShadow(QBoxLayout* column);
    void addFadeOut(QBoxLayout* column);
    void addSoftEdge(QBoxLayout* column);
    ValueSlider* addSlider(const Frame& frame, const QString& caption, const char* bar,
                           const char* label, const ValueSlider::Range& range,
                           const ValueSlider::Label& reading, auto& value);
    QPixmap shape(const ExtendedDrawAttributes& effects);

    // While effectOn is set, every kind but the soft edge counts as a fade-out, also one outside
    // 21 to 24.
    bool fadesOut() const { return effects_.effectOn && effects_.effectKind != kSoftEdge; }
    bool isSoft() const { return effects_.effectOn && effects_.effectKind == kSoftEdge; }
    void showState() override;
    bool apply() override { return storeObject(document_, record_); }
    HelpTopic helpTopic() const override { return HelpTopic::kEffects; }

    Document& document_;
    SamplePainter samples_;
    ObjectRecord record_;
    // Refers into record_, so it must be declared after it: members are initialised in the order
    // of declaration.
    ExtendedDrawAttributes& effects_ = effectsOf(record_, record_.kind);
    int direction_;  // of the fade-out, also while it is off

    QGroupBox* shadow_ = nullptr;
    QGroupBox* fadeOut_ = nullptr;
    QGroupBox* softEdge_ = nullptr;
    ValueSlider* slant_ = nullptr;
    QWidget* secondColour_ = nullptr;
};

EffectsDialog::EffectsDialog(Document& document, QWidget* parent)
    : Dialog(parent, "frmShadow", "特殊効果"),
      document_(document),
      samples_(document, devicePixelRatioF()),
      record_(document.shownRecord()) {
    const int kind = effects_.effectKind;
    // 0 stands for no direction yet. A record of kind 23 starts with 23; one with the soft edge,
    // 25, starts with 0, which becomes 21 when the fade-out is switched on.
    direction_ = kind >= kFirstFadeOut && kind <= kLastFadeOut ? kind : 0;
    auto* columns = new QHBoxLayout;
    columns->setContentsMargins({});
    auto* left = new QVBoxLayout;
    auto* right = new QVBoxLayout;
    columns->addLayout(left);
    columns->addLayout(right);
    auto* page = new QWidget;
    page->setLayout(columns);
    body()->addWidget(page);
    // The three add functions set the pointers that showState() uses without a check, so they must
    // run before it is called.
    addShadow(left);
    left->addWidget(newSample([this](QSize size) { return samples_.likeness(record_, size); }));
    addFadeOut(right);
    addSoftEdge(right);
    right->addStretch();
    addButtons({kOk, kCancel, kApply, kHelp});
    if (document.fileInfo().highSpeedPrint) {
        // Only the page with the settings is disabled; the buttons are outside it, so the dialog
        // can still be closed with them.
        page->setEnabled(false);
        setNotice("高速印刷モードの場合は設定できません");
    }
    refresh();
}

EffectsDialog::Frame EffectsDialog::addFrame(QBoxLayout* column, const char* checkName,
                                             const char* frameName, const QString& title) {
    Frame frame{new CheckBox(checkName, title), new QGroupBox, nullptr};
    frame.box->setObjectName(frameName);
    frame.form = new QFormLayout(frame.box);
    // The check box stands above the group box, not in it: showState() disables the group box
    // while the effect is off, and the check box must stay usable to switch it on.
    column->addWidget(frame.title);
    column->addWidget(frame.box);
    return frame;
}

ValueSlider* EffectsDialog::addSlider(const Frame& frame, const QString& caption, const char* bar,
                                      const char* label, const ValueSlider::Range& range,
                                      const ValueSlider::Label& reading, auto& value) {
    auto* slider = new ValueSlider(bar, label, range, reading);
    bind(slider, value);
    slider->addTo(frame.form, caption);
    return slider;
}

// A small box that has the effects.
QPixmap EffectsDialog::shape(const ExtendedDrawAttributes& effects) {
    // Seven pixels stay free on each side, which leaves room for a shadow outside the box: of 28
    // pixels the box itself gets 14.
    constexpr int kMargin = 7 * kTwipsPerPixel;
    ObjectRecord box;
    box.kind = ObjectKind::kBox;
    box.sx = box.sy = kMargin;
    box.width = box.height = kShapeSize.width() * kTwipsPerPixel - 2 * kMargin;
    box.look.fillPattern = 5;  // white
    box.look.effects = effects;
    return samples_.icon(box, kShapeSize);
}

void EffectsDialog::addShadow(QBoxLayout* column) {
    const Frame frame = addFrame(column, "chkShadow", "frmShadow", "ｼｬﾄﾞｳ");
    shadow_ = frame.box;
    bind(
        frame.title, [this] { return effects_.shadowOn; },
        [this](int on) {
            effects_.shadowOn = on;
            // Switching the shadow on ends a fade-out or soft edge. effectKind and direction_
            // stay, so a later fade-out has the same direction again. Switching the shadow off
            // touches nothing else.
            if (on) effects_.effectOn = 0;
        });
    auto* colour = new ColourButton("btnShadowColor", "色");
    bind(colour, effects_.shadowColor);
    addRow(frame.form, "色", colour);

    auto* types = new PictureOptions("rbnShadowType", {}, 6);
    int type = 1;
    for (const char* name : {"左上", "右上", "左下", "右下", "左斜め", "右斜め", "左上(内部)",
                             "右上(内部)", "左下(内部)", "右下(内部)"}) {
        // Each picture starts from new effects, not from those of the object, so the pictures
        // differ by type alone and need no redrawing when the record changes.
        ExtendedDrawAttributes shown = newShapeEffects();
        shown.shadowOn = 1;
        shown.shadowType = type;
        shown.shadowTransparency = 0;
        shown.shadowSoftEdge = 0;
        shown.shadowColor = 0x808080;
        // Options count from 0, shadow types from 1: the first picture has type 1 and option 0.
        // shape() reads the type from `shown`, so the increment here cannot disturb it.
        types->add(type++ - 1, shape(shown), name);
    }
    bind(
        types, [this] { return effects_.shadowType - 1; },
        [this](int chosen) { effects_.shadowType = chosen + 1; });
    addRow(frame.form, "形状", types);

    addSlider(frame, "X軸ｵﾌｾｯﾄ", "HScrollOffset(0)", "lblOffset(0)", {-500, 3000, 100}, kMm,
              effects_.shadowDx);
    addSlider(frame, "Y軸ｵﾌｾｯﾄ", "HScrollOffset(1)", "lblOffset(1)", {-500, 3000, 100}, kMm,
              effects_.shadowDy);
    addSlider(frame, "ｼｬﾄﾞｳｻｲｽﾞ", "HScrollShadowSize", "lblShadowSize", {50, 150, 10}, kPercent,
              effects_.shadowSize);
    slant_ = addSlider(frame, "傾斜角度", "HScrollEscapement", "lblEscapement", {0, 75, 5},
                       kDegrees, effects_.shadowSlant);
    addSlider(frame, "透明度", "HScrollTransparency", "lblTransparency", {0, 99, 5}, kDegrees,
              effects_.shadowTransparency);
    addSlider(frame, "ｿﾌﾄｴｯｼﾞ", "HScrollSoftedge", "lblSoftedge", {0, 700, 100}, kMm,
              effects_.shadowSoftEdge);
}

void EffectsDialog::addFadeOut(QBoxLayout* column) {
    const Frame frame = addFrame(column, "chkFadeout", "frmFadeout", "ﾌｪｰﾄﾞｱｳﾄ");
    fadeOut_ = frame.box;
    bind(
        frame.title, [this] { return fadesOut(); },
        [this](int on) {
            effects_.effectOn = on;
            if (!on) return;
            // A direction chosen before is kept; with none, max(0, 21) gives 21, top left.
            // Switching off has returned by now, so it leaves kind and direction alone.
            effects_.effectKind = direction_ = std::max(direction_, kFirstFadeOut);
            effects_.shadowOn = 0;
        });
    auto* directions = new PictureOptions("rbn3D", {}, 4);
    int kind = kFirstFadeOut;
    for (const char* name : {"左上", "右上", "左下", "右下"}) {
        ExtendedDrawAttributes shown = newShapeEffects();
        shown.effectOn = 1;
        shown.effectKind = kind;
        shown.extrudeDx = shown.extrudeDy = 150;
        shown.extrudeColor1 = 0x404040;
        directions->add(kind++ - kFirstFadeOut, shape(shown), name);
    }
    // Shows direction_ and not effectKind, which is 25 for the soft edge. With direction_ 23 the
    // option is 2; with 0 the result is -21, which no option has.
    bind(
        directions, [this] { return direction_ - kFirstFadeOut; },
        [this](int direction) { effects_.effectKind = direction_ = direction + kFirstFadeOut; });
    addRow(frame.form, "形状", directions);
    addSlider(frame, "X軸ｵﾌｾｯﾄ", "HScroll3DOffset(0)", "lbl3DOffset(0)", {0, 2000, 100}, kMm,
              effects_.extrudeDx);
    addSlider(frame, "Y軸ｵﾌｾｯﾄ", "HScroll3DOffset(1)", "lbl3DOffset(1)", {0, 2000, 100}, kMm,
              effects_.extrudeDy);
    auto* modes = new PictureOptions("opt3DColor", {}, 2);
    modes->add(0, "１色");
    modes->add(1, "２色");
    // Any number but 1 is shown as two colours, as in showState(). A choice stores 1 or 2.
    bind(
        modes, [this] { return effects_.extrudeColors != 1; },
        [this](int two) { effects_.extrudeColors = two ? 2 : 1; });
    frame.form->addRow(modes);
    auto* first = new ColourButton("btn3DColor(0)", "色１");
    auto* second = new ColourButton("btn3DColor(1)", "色２");
    bind(first, effects_.extrudeColor1);
    bind(second, effects_.extrudeColor2);
    addRow(frame.form, "色１", first);
    addRow(frame.form, "色２", second);
    secondColour_ = second;
}

void EffectsDialog::addSoftEdge(QBoxLayout* column) {
    const Frame frame = addFrame(column, "chkSoftedge", "frmSoftedge", "ｿﾌﾄｴｯｼﾞ");
    softEdge_ = frame.box;
    bind(
        frame.title, [this] { return isSoft(); },
        [this](int on) {
            effects_.effectOn = on;
            if (!on) return;
            // With kind 25 fadesOut() turns false although effectOn is set, so the check box of
            // the fade-out goes off without a step of its own. direction_ is left for a later
            // fade-out.
            effects_.effectKind = kSoftEdge;
            effects_.shadowOn = 0;
        });
    addSlider(frame, "ｻｲｽﾞ", "HScroll3dsoft", "lbl3Dsoft", {0, 700, 100}, kMm,
              effects_.softEdgeSize);
    auto* colour = new ColourButton("btnSoftedgeColor", "色");
    // This is the foreground colour of the object's look, not one of its effects, so a change here
    // is not limited to the soft edge.
    bind(colour, record_.look.foreColour);
    addRow(frame.form, "色", colour);
}

void EffectsDialog::showState() {
    const int type = effects_.shadowType;
    shadow_->setEnabled(effects_.shadowOn);
    // Among the known types the angle counts for 5 and 6 only. Type 3 disables the slider; a type
    // outside 1 to 10, such as 0, leaves it enabled.
    const bool isChosen = type >= 1 && type <= kLastShadow;
    slant_->setEnabled(!isChosen || (type >= kFirstSlanted && type <= kLastSlanted));
    fadeOut_->setEnabled(fadesOut());
    secondColour_->setEnabled(effects_.extrudeColors != 1);
    softEdge_->setEnabled(isSoft());
}

}  // namespace

void showEffectsDialog(Document& document, QWidget* parent) {
    EffectsDialog(document, parent).exec();
}

}  // namespace designer
