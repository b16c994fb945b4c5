// Lines, ends, arrows, corners and bevelled frames of shapes.
#include "designer/properties/shape_dialog.h"

#include <QFormLayout>
#include <QHBoxLayout>

#include "designer/properties/corner_picker.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/record_changes.h"
#include "designer/properties/stroke_options.h"
#include "designer/widgets/surface.h"

namespace designer {
namespace {

constexpr ValueSlider::Label kHundredths{u"ﾐﾘ", 0, 100, 2};

bool hasArrows(ObjectKind kind) {
    return kind == ObjectKind::kLine || kind == ObjectKind::kPolygon;
}
bool hasFrame(ObjectKind kind) {
    return kind == ObjectKind::kBox || kind == ObjectKind::kCircle;
}
bool hasJoins(ObjectKind kind) {
    return kind == ObjectKind::kBox || kind == ObjectKind::kArc || kind == ObjectKind::kPolygon;
}
bool hasCaps(ObjectKind kind) {
    return kind == ObjectKind::kLine || hasJoins(kind);
}
bool isShape(ObjectKind kind) {
    return hasCaps(kind) || kind == ObjectKind::kCircle;
}

}  // namespace

// Every page is built, also for a kind whose tab stays closed, because showState() uses the radius
// slider and the boxes of the frame page without a test for null. isListedRadius() reads record_,
// which therefore has to be set up before freeRadius_.
ShapeDialog::ShapeDialog(Document& document, QWidget* parent)
    : Dialog(parent, "lwform", "図形プロパティ"),
      document_(document),
      samples_(document, devicePixelRatioF()),
      record_(document.shownRecord()),
      stroke_(strokeOf(record_, record_.kind)),
      freeRadius_(!isListedRadius()),
      tabs_(new QTabWidget) {
    tabs_->setObjectName("SSActiveTabs1");
    const ObjectKind kind = record_.kind;
    addTab(linePage(), "線種/線幅", true);
    // Closed for a circle alone, the only shape without caps. For a kind that is no shape the tab
    // opens, but endsPage() disables both choices.
    addTab(endsPage(), "線の端と接合部", hasCaps(kind) || !isShape(kind));
    addTab(arrowPage(), "矢印", hasArrows(kind));
    addTab(cornerPage(), "角丸め", kind == ObjectKind::kBox);
    addTab(framePage(), "3Dﾊﾟﾈﾙ", hasFrame(kind));
    // Connected after the pages are in: adding the first tab emits currentChanged(), and
    // showState() would then meet boxes that do not exist yet.
    connect(tabs_, &QTabWidget::currentChanged, this, [this] { showState(); });
    body()->addWidget(tabs_);
    addButtons({kOk, kCancel, kApply, kHelp});
    refresh();
}

void ShapeDialog::addTab(QWidget* page, const QString& caption, bool enabled) {
    const int index = tabs_->addTab(page, caption);
    tabs_->setTabEnabled(index, enabled);
}

// The number counts from 1. With 0, a closed tab or a number beyond the last one the present page
// stays, as isTabEnabled() is false outside the range.
void ShapeDialog::openTab(int tab) {
    if (tab >= 1 && tabs_->isTabEnabled(tab - 1)) tabs_->setCurrentIndex(tab - 1);
}

// The options offer 0 to 5 millimetres in steps of 100: 300 is listed, while 250 and 600 are not
// and open the free entry.
bool ShapeDialog::isListedRadius() const {
    const int radius = record_.look.roundSize;
    return radius % 100 == 0 && radius >= 0 && radius <= 500;
}

SampleView* ShapeDialog::sampleView() {
    return newSample([this](QSize size) { return samples_.likeness(record_, size); });
}

QWidget* ShapeDialog::linePage() {
    auto* page = new QWidget;
    auto* all = new QVBoxLayout(page);
    auto* row = new QHBoxLayout;
    all->addLayout(row);
    all->addWidget(sampleView());
    PictureOptions* style = lineStyleOptions("OptionLineWidth", " 線種");
    bind(
        style, [this] { return stroke_.style; },
        [this](int value) {
            stroke_.style = value;
            // Tells apply() to name the line style among the changed properties.
            styleTouched_ = true;
        });
    row->addWidget(style);

    auto* frame = new QGroupBox(" 線幅");
    auto* column = new QVBoxLayout(frame);
    auto* unit = new QButtonGroup(this);
    const ValueSlider::Range ranges[] = {{1, 100, 5}, {1, 1000, 5}};
    const ValueSlider::Label labels[] = {{u"ﾄﾞｯﾄ"}, kHundredths};
    const char* const captions[] = {"ﾄﾞｯﾄ単位で指定", "1/100ミリ単位で指定"};
    for (int i = 0; i < 2; ++i) {
        auto* choice = new QRadioButton(captions[i]);
        choice->setObjectName(QStringLiteral("OptionLineWidth2(%1)").arg(i));
        unit->addButton(choice, i);
        const QByteArray number = "(" + QByteArray::number(i) + ")";
        widths_[i] =
            new ValueSlider("HScrollLwidth" + number, "LabelLwidth" + number, ranges[i], labels[i]);
        unitOptions_[i] = choice;
        // One number holds unit and width: dots as they are, hundredths of a millimetre on top of
        // kMillimetres.
        const int base = i == 0 ? 0 : kMillimetres;
        bind(
            widths_[i],
            [this, i, base] {
                // The slider of the unit in use shows the stroke and notes its value; the other
                // one keeps showing what it had last. With kMillimetres + 50 the second slider
                // stands at 50 and the first is left alone.
                if (isInMillimetres() == (i == 1)) otherWidths_[i] = stroke_.width - base;
                return otherWidths_[i];
            },
            [this, base](int value) { setWidth(base + value); });
        column->addWidget(choice);
        column->addWidget(widths_[i]);
    }
    column->setAlignment(Qt::AlignTop);
    // Changing the unit takes up the width last held in it and converts nothing. A click on the
    // unit already chosen returns before setWidth(), which would mark the width as changed.
    // setChecked() in showState() does not come back here, as idClicked() follows clicks only.
    connect(unit, &QButtonGroup::idClicked, this, [this](int wanted) {
        if ((wanted == 1) == isInMillimetres()) return;
        setWidth(wanted == 1 ? kMillimetres + otherWidths_[1] : otherWidths_[0]);
        refresh();
    });
    row->addWidget(frame, 1);
    return page;
}

bool ShapeDialog::isInMillimetres() const {
    return stroke_.width >= kMillimetres;
}

void ShapeDialog::setWidth(int width) {
    stroke_.width = width;
    widthTouched_ = true;
}

QWidget* ShapeDialog::endsPage() {
    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    PictureOptions* cap = lineCapOptions(samples_);
    PictureOptions* join = lineJoinOptions(samples_);
    // A stored number other than 1 or 2 is shown as option 0 and stays as it is until an option is
    // chosen. The reference leads to a field that outlives this function, so the bound functions
    // may keep it.
    const auto bindEnd = [this](PictureOptions* options, int& value) {
        bind(
            options, [&value] { return value == 1 || value == 2 ? value : 0; },  // as it is drawn
            [&value](int chosen) { value = chosen; });
    };
    bindEnd(cap, stroke_.cap);
    bindEnd(join, record_.look.stroke.join);  // there is one for all kinds
    cap->setEnabled(hasCaps(record_.kind));
    join->setEnabled(hasJoins(record_.kind));
    column->addWidget(cap);
    column->addWidget(join);
    column->addWidget(sampleView());
    return page;
}

// ---- Arrows

QPixmap ShapeDialog::arrowPicture(bool atStart, int style, int size) {
    constexpr QSize kPicture(40, 16);
    ObjectRecord line = sampleLine(kPicture);
    line.line.stroke.width = kMillimetres + 50;
    LineLook& look = line.line;
    // Four pixels are kept free at the end with the arrow. At the start both sx and width change,
    // so the far end stays in place: a line from 0 to 40 pixels would run from 4 to 40.
    const int margin = 4 * kTwipsPerPixel;
    line.width -= margin;
    if (atStart) line.sx += margin;
    (atStart ? look.startArrowStyle : look.endArrowStyle) = style;
    (atStart ? look.startArrowSize : look.endArrowSize) = size;
    return samples_.icon(line, kPicture);
}

void ShapeDialog::addArrowEnd(QHBoxLayout* row, bool atStart) {
    constexpr const char* kStyles[] = {"なし", "三角", "開いた矢印", "鋭い矢印", "ひし形", "丸"};
    // Sizes count from 1 to 9 in rows of three, so 5 is medium width and medium length.
    constexpr int kMiddleSize = 5;
    const QString end = atStart ? "始点" : "終点";
    auto* style = new PictureOptions(atStart ? "optStyleL" : "optStyleR", end + "のｽﾀｲﾙ");
    for (int i = 0; i < 6; ++i) style->add(i, arrowPicture(atStart, i, kMiddleSize), kStyles[i]);
    LineLook& look = record_.line;
    int& chosenStyle = atStart ? look.startArrowStyle : look.endArrowStyle;
    int& chosenSize = atStart ? look.startArrowSize : look.endArrowSize;
    bind(style, chosenStyle);
    row->addWidget(style);

    constexpr const char* kWidths[] = {"細い", "中位", "太い"};
    constexpr const char* kLengths[] = {"短い", "中位", "長い"};
    auto* size = new PictureOptions(atStart ? "optSizeL" : "optSizeR", end + "のｻｲｽﾞ");
    // The width changes with every third option and the length with each: option 5 is 中位/長い and is
    // stored as size 6. The pictures depend on the style and come from showArrowSizes().
    for (int i = 0; i < 9; ++i)
        size->add(i, QPixmap(), QStringLiteral("%1/%2").arg(kWidths[i / 3], kLengths[i % 3]));
    // Without an arrow no size is chosen; the old one comes back with the next arrow.
    bind(
        size, [&] { return chosenStyle == 0 ? -1 : chosenSize - 1; },
        [&](int value) { chosenSize = value + 1; });
    row->addWidget(size);
    // -1 is none of the styles on offer, so the first showArrowSizes() draws the pictures.
    arrowSizes_[atStart ? 0 : 1] = {size, &chosenStyle, -1};
}

QWidget* ShapeDialog::arrowPage() {
    auto* page = new QWidget;
    auto* row = new QHBoxLayout(page);
    // arrowSizes_ keeps its null options then, which showArrowSizes() skips.
    if (!hasArrows(record_.kind)) return page;
    addArrowEnd(row, true);
    addArrowEnd(row, false);
    return page;
}

void ShapeDialog::showArrowSizes() {
    for (ArrowSizes& sizes : arrowSizes_) {
        if (!sizes.options) continue;
        sizes.options->setEnabled(*sizes.style != 0);
        // exchange() notes the new style and returns the old one, so the nine pictures are drawn
        // again only after the style has changed.
        if (std::exchange(sizes.shown, *sizes.style) == *sizes.style) continue;
        // Without an arrow the disabled options show the triangle, not nine bare lines.
        const int style = *sizes.style == 0 ? 1 : *sizes.style;
        for (int i = 0; i < 9; ++i)
            sizes.options->setPicture(i, arrowPicture(&sizes == arrowSizes_.data(), style, i + 1));
    }
}

// ---- Corners and frames

QWidget* ShapeDialog::cornerPage() {
    auto* page = new QWidget;
    auto* row = new QHBoxLayout(page);
    constexpr int kFree = 6;
    constexpr const char* kCaptions[] = {"角丸めなし", "1ミリ", "2ミリ",         "3ミリ",
                                         "4ミリ",      "5ミリ", "ミリ単位で指定"};
    auto* frame = new QGroupBox("角丸め半径指定");
    auto* inner = new QHBoxLayout(frame);
    auto* radius = new PictureOptions("OptionRoundSize", {});
    radius->setFlat(true);
    for (int i = 0; i <= kFree; ++i) radius->add(i, kCaptions[i]);
    int& size = record_.look.roundSize;
    // The flag is kept apart from the size because the slider can pass a listed radius: at 300 the
    // free entry has to stay chosen instead of jumping to 3 millimetres. Choosing the free entry
    // leaves the radius as it is.
    bind(
        radius, [this, &size] { return freeRadius_ ? kFree : size / 100; },
        [this, &size](int option) {
            freeRadius_ = option == kFree;
            if (!freeRadius_) size = option * 100;
        });
    radius_ =
        new ValueSlider("HScrollRound", "LabelRound", {0, 100, 10, 0, 10}, {u"ﾐﾘ", 0, 100, 1});
    bind(radius_, size);
    inner->addWidget(radius);
    auto* beside = new QVBoxLayout;
    beside->addWidget(sampleView());
    beside->addWidget(radius_);
    inner->addLayout(beside, 1);
    row->addWidget(frame, 1);

    auto* corners = new CornerPicker;
    bind(corners, record_.look.roundPoint);
    auto* column = new QVBoxLayout;
    column->addWidget(new QLabel("角丸めの位置"));
    column->addWidget(corners);
    column->setAlignment(Qt::AlignTop);
    row->addLayout(column);
    return page;
}

QWidget* ShapeDialog::framePage() {
    auto* page = new QWidget;
    auto* row = new QHBoxLayout(page);
    ExtendedDrawAttributes& effects = record_.look.effects;
    auto* style = new PictureOptions("optStyle", "ｽﾀｲﾙ");
    style->add(0, "なし");
    constexpr const char* kStyles[] = {"", "凸", "凹", "凸の枠", "凹の枠"};
    constexpr QSize kPicture(56, 32);
    // Each sample box is inset by two pixels on every side. Line style 5 means no line, so the
    // frame is seen without an outline.
    for (int i = 1; i <= 4; ++i) {
        ObjectRecord box;
        box.kind = ObjectKind::kBox;
        box.sx = box.sy = 2 * kTwipsPerPixel;
        box.width = (kPicture.width() - 4) * kTwipsPerPixel;
        box.height = (kPicture.height() - 4) * kTwipsPerPixel;
        box.look.backColour = 0xC0C0C0;
        box.look.fillPattern = 0;
        box.look.stroke.style = 5;
        box.look.effects.frameStyle = i;
        box.look.effects.frameSize = 200;
        box.look.effects.frameFlat = 70;
        style->add(i, samples_.icon(box, kPicture), kStyles[i]);
    }
    bind(
        style, [&effects] { return effects.frameStyle; },
        [this, &effects](int value) {
            effects.frameStyle = value;
            // From the first choice on, showState() opens the sliders by style; before it they are
            // open for style 0 too.
            frameTouched_ = true;
        });
    frameStyle_ = style;
    row->addWidget(style);
    auto* form = new QFormLayout;
    form->setRowWrapPolicy(QFormLayout::WrapAllRows);
    const ValueSlider::Range lengths{0, 2000, 20};
    frameSize_ = new ValueSlider("scrFrameSize(0)", "LabelFrameSize(0)", lengths, kHundredths);
    flatSize_ = new ValueSlider("scrFrameSize(1)", "LabelFrameSize(1)", lengths, kHundredths);
    depth_ = new ValueSlider("scrDegree", "LabelFrameDegree", {0, 50, 5}, {});
    frameSize_->addTo(form, "枠全体のｻｲｽﾞ", "lblFrame(1)");
    flatSize_->addTo(form, "枠の平坦部のｻｲｽﾞ", "lblFrame(2)");
    depth_->addTo(form, "3Dの深さ", "lblFrame(0)");
    bind(frameSize_, effects.frameSize);
    bind(flatSize_, effects.frameFlat);
    bind(depth_, effects.frameDepth);
    auto* beside = new QVBoxLayout;
    beside->addLayout(form);
    beside->addWidget(sampleView());
    row->addLayout(beside, 1);
    return page;
}

void ShapeDialog::showState() {
    for (int i = 0; i < 2; ++i) {
        const bool chosen = isInMillimetres() == (i == 1);
        unitOptions_[i]->setChecked(chosen);
        widths_[i]->setEnabled(chosen);
    }
    radius_->setEnabled(freeRadius_);
    showArrowSizes();
    const bool highSpeed = document_.fileInfo().highSpeedPrint;
    const int style = record_.look.effects.frameStyle;
    frameStyle_->setEnabled(!highSpeed);
    for (ValueSlider* slider : {frameSize_, flatSize_, depth_})
        slider->setEnabled(!highSpeed && (!frameTouched_ || style != 0));
    // Of the styles that can be chosen, only 3 and 4, the two frames, have a flat part: with style
    // 1 size and depth stay open and this slider closes.
    if (frameTouched_ && style < 3) flatSize_->setEnabled(false);
    // The frame page is added last, and this test relies on it. The notice changes with the page,
    // hence the call from currentChanged().
    const bool onFrames = tabs_->currentIndex() == tabs_->count() - 1;
    setNotice(highSpeed && onFrames ? QStringLiteral("高速印刷モードの場合は設定できません")
                                    : QString());
}

// A single object takes the whole record; for a group or several only the touched width and style
// are handed on. The marks are cleared after success alone, so a refused change is named again
// with the next try.
bool ShapeDialog::apply() {
    std::vector<PropertyId> touched;
    if (widthTouched_) touched.push_back(PropertyId::kLineWidth);
    if (styleTouched_) touched.push_back(PropertyId::kLineStyle);
    if (!storeObject(document_, record_, touched)) return false;
    widthTouched_ = styleTouched_ = false;
    // Assigned in place, so the references that the boxes hold into record_ stay valid and lead to
    // what the document has now.
    record_ = document_.shownRecord();
    return true;
}

HelpTopic ShapeDialog::helpTopic() const {
    return HelpTopic::kShape;
}

void showShapeDialog(Document& document, QWidget* parent, int tab) {
    ShapeDialog dialog(document, parent);
    dialog.openTab(tab);
    dialog.exec();
}

}  // namespace designer
