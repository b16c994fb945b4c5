/*
 * Edits a text or a field in a copy of its record, which reaches the document only through
 * apply(). The constructor builds all pages and binds their widgets to parts of record_;
 * showState() then settles what is enabled, visible and drawn for the present values and page.
 * Choices that the record cannot hold, such as a shape whose deformation is switched off, are kept
 * in members beside it. On applying, the copy is checked, stored as a new or a changed object, and
 * read again from the document.
 */
#include "designer/properties/text_dialog.h"

#include <QHBoxLayout>
#include <algorithm>

#include "designer/document/edit_mask.h"
#include "designer/document/property_apply.h"
#include "designer/document/text_bytes.h"
#include "designer/properties/field_edits.h"
#include "designer/properties/mask_page.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/record_changes.h"
#include "designer/properties/stroke_options.h"
#include "designer/properties/text_samples.h"
#include "designer/widgets/colour_button.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "文字属性";

constexpr int kMaxTextBytes = 32767;
// Values 0 and 1 of lineFeed are directions for several lines, while 2, 3 and 4 all mean a single
// line, so 3 is a single line in the middle.
constexpr int kOneLine = 2;  // of lineFeed: this + top, middle, bottom
constexpr int kNewDegree = 70;
constexpr QSize kShapePicture(60, 40);

constexpr ValueSlider::Range kPitch{-100, 100, 5, 128};
constexpr ValueSlider::Label kPitchPoints{u"ﾎﾟｲﾝﾄ", 128};
constexpr ValueSlider::Label kPoints{u"ﾎﾟｲﾝﾄ"};
constexpr ValueSlider::Label kTenthMm{u"ﾐﾘ", 0, 10, 1};

// Of texts that are bent between two curves, how much is not for the user to say.
bool hasDegree(int shape) {
    // Shapes 18 and 23 still have a degree; 19, 20, 21 and 22 do not.
    return shape < 19 || shape > 22;
}

// The column is owned by the row. Its alignment keeps the widgets together at the top when the row
// is higher than they are.
QVBoxLayout* columnOf(QHBoxLayout* row) {
    auto* column = new QVBoxLayout;
    column->setAlignment(Qt::AlignTop);
    row->addLayout(column);
    return column;
}

}  // namespace

// Counts columns for texts in Unicode: "A金" has two units and one of them is wide, which gives 3.
// A surrogate pair gives 2, as its second unit is skipped and nothing is added.
int displayWidth(const QString& text) {
    auto width = static_cast<int>(text.size());
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i].isHighSurrogate())
            ++i;  // a pair is as wide as its two units
        else if (text[i].unicode() >= 0x100)
            ++width;
    }
    return width;
}

// Several members are worked out from record_, so it has to be declared before them. place_ is
// negative while the text has several lines: a lineFeed of 0 gives -2. presetDegree_ is set only
// when there is no shape yet and the object is new or a tool is active.
TextDialog::TextDialog(Document& document, QWidget* parent)
    : Dialog(parent, "textForm", "文字プロパティ"),
      document_(document),
      samples_(document, devicePixelRatioF()),
      record_(document.shownRecord()),
      isNew_(document.record().kind == ObjectKind::kField && document.selection().count == 0),
      isField_(isTextField(record_.kind)),
      place_(record_.text.lineFeed - kOneLine),
      shape_(record_.text.effects.textTransform),
      deformed_(shape_ != 0),
      presetDegree_(shape_ == 0 && (isNew_ || document.tool() != ObjectKind::kNone)),
      tabs_(new QTabWidget) {
    tabs_->setObjectName("tabText");
    auto* mask = new MaskPage(MaskPage::Style::kPage, [this] { return sampleView(); });
    bind(mask, record_.field.mask);
    // The order of the pages is fixed: constants such as kWords and kMask are used as their
    // indexes, and helpTopic() finds its topic by the same position.
    tabs_->addTab(layoutPage(), "全体");
    tabs_->addTab(fontPage(), "ﾌｫﾝﾄ");
    tabs_->addTab(wordsPage(), "文字");
    tabs_->addTab(mask, "編集子");
    tabs_->addTab(framePage(), "3D");
    tabs_->addTab(outlinePage(), "輪郭線");
    tabs_->addTab(deformationPage(), "変形");
    tabs_->addTab(dataPage(), "ｸｴﾘｰ/計算式");
    // A field shows the page of its mask in place of the page of words. The page of queries and
    // formulas stays visible for plain texts too, but cannot be opened.
    tabs_->setTabVisible(kWords, !isField_);
    tabs_->setTabVisible(kMask, isField_);
    tabs_->setTabEnabled(kWords, !isField_);  // Ctrl+Tab would come to hidden pages
    tabs_->setTabEnabled(kMask, isField_);
    tabs_->setTabEnabled(kData, isField_);
    tabs_->setCurrentIndex(isField_ ? kMask : kLayout);
    // Connected only after all pages exist, because adding the first tab already emits
    // currentChanged, and showState() uses widgets from nearly every page.
    connect(tabs_, &QTabWidget::currentChanged, this, [this] { showState(); });
    body()->addWidget(tabs_);
    addButtons({kOk, kCancel, kApply, kHelp});
    refresh();
    if (isNew_ && isField_) enterBox("txtFormat");  // without a mask there is no field
}

// A page that is hidden or disabled for this kind of object is passed over, and the page chosen by
// the constructor stays open.
void TextDialog::openTab(Tab tab) {
    if (tabs_->isTabVisible(tab) && tabs_->isTabEnabled(tab)) tabs_->setCurrentIndex(tab);
}

// The value must live as long as the dialog, which is why callers pass parts of record_. The
// slider is returned so that it can be put on one of the lists that showState() enables and
// disables.
ValueSlider* TextDialog::slider(QFormLayout* form, const QString& caption, const char* bar,
                                const char* label, const ValueSlider::Range& range,
                                const ValueSlider::Label& reading, auto& value) {
    auto* slider = new ValueSlider(bar, label, range, reading);
    slider->addTo(form, caption);
    bind(slider, value);
    return slider;
}

// ---- Pages

SampleView* TextDialog::sampleView() {
    return newSample([this](QSize size) { return sample(size); });
}

// The text as it will stand in its frame; of a field, a value that has gone through its mask.
QImage TextDialog::sample(QSize size) {
    // Without a width and a height there is no frame to fit the text into, so a likeness of the
    // record is shown.
    if (record_.width <= 0 || record_.height <= 0) return samples_.likeness(record_, size);
    // A copy is changed, because the kind and the words set here are for the picture only and must
    // not be stored.
    ObjectRecord shown = record_;
    shown.kind = ObjectKind::kText;
    if (isField_) shown.words = sampleValue(record_.field.mask);
    return samples_.fitted(shown, size);
}

QWidget* TextDialog::layoutPage() {
    TextLook& text = record_.text;
    auto* page = new QWidget;
    auto* all = new QVBoxLayout(page);
    auto* row = new QHBoxLayout;
    all->addLayout(row);
    all->addWidget(sampleView());
    auto* left = columnOf(row);
    auto* form = new QFormLayout;
    left->addLayout(form);
    // What is added to plainOnly_ is disabled by showState() as long as the text is deformed.
    plainOnly_ += slider(form, "文字ﾋﾟｯﾁ", "HScrollCharpitch", "LabelCharpitch", kPitch,
                         kPitchPoints, text.charPitch);
    plainOnly_ += slider(form, "行ﾋﾟｯﾁ", "HScrollLinepitch", "LabelLinePitch", kPitch, kPitchPoints,
                         text.linePitch);
    plainOnly_ += slider(form, "ｲﾝﾃﾞﾝﾄ", "HScrollIndent", "LabelIndent", {-100, 100, 5}, kPoints,
                         text.indent);
    plainOnly_ +=
        slider(form, "段数", "HScrollDansuu", "LabelDansuu", {1, 5, 1}, {u"段"}, text.columns);
    plainOnly_ += slider(form, "段の間隔", "HScrollDanPitch", "LabelDanpitch", {0, 100, 5}, kPoints,
                         text.columnPitch);
    auto* shift = new QGroupBox("文字位置の微調整");
    auto* shiftForm = new QFormLayout(shift);
    slider(shiftForm, "横", "HScrollFieldX", "LabelFieldX", {-50, 50, 10}, kTenthMm,
           text.fieldOffsetX);
    slider(shiftForm, "縦", "HScrollFieldY", "LabelFieldY", {-50, 50, 10}, kTenthMm,
           text.fieldOffsetY);
    // The group stands for both of its sliders, since disabling a widget disables its children.
    plainOnly_ += shift;
    left->addWidget(shift);
    auto* kinsoku = new CheckBox("CheckKinsoku", "禁則処理");
    auto* wrap = new CheckBox("CheckWordlap", "ﾜｰﾄﾞﾗｯﾌﾟ");
    bind(kinsoku, text.kinsoku);
    bind(wrap, text.wordWrap);
    plainOnly_ << kinsoku << wrap;
    auto* checks = new QHBoxLayout;
    checks->addWidget(kinsoku);
    checks->addWidget(wrap);
    left->addLayout(checks);
    row->addWidget(linesGroup());
    return page;
}

// Where the characters stand and which way the lines go.
QWidget* TextDialog::linesGroup() {
    // This refers into record_, so the lambdas below stay valid after the return. apply() assigns
    // new contents to record_ but leaves the object where it is.
    TextLook& text = record_.text;
    auto* group = new QWidget;
    auto* grid = new QGridLayout(group);
    grid->setContentsMargins({});
    // Options are numbered from 0 in the order of their captions, and these numbers are what the
    // record stores, so the captions must not be reordered.
    const auto options = [](const char* name, const char* title,
                            std::initializer_list<const char*> captions) {
        auto* box = new PictureOptions(name, title);
        for (const char* caption : captions) box->add(box->count(), caption);
        return box;
    };
    auto* align =
        options("OptionPlace", "文字配置(横)", {"左寄せ", "右寄せ", "中央揃え", "均等割付"});
    verticalPlace_ = options("optAlnV", "文字配置(縦)", {"上詰め", "中央揃え", "下詰め"});
    auto* feed = options("OptionLineFeed", "改行方向", {"順改行", "逆改行", "改行なし"});
    auto* angle =
        options("OptionTextAngle", "文字方向", {"横書き", "縦書き", "横書き 逆", "縦書き 逆"});
    bind(align, text.textAlign);
    bind(angle, text.textAngle);
    // All values from 2 up show as the third option. A text that had several lines has a negative
    // place_, which is raised to 0, so it starts at the top with lineFeed 2. A text with lineFeed
    // 4 that is switched to 0 and back gets its 4 again, because place_ is kept.
    bind(
        feed, [&text] { return std::min(text.lineFeed, kOneLine); },
        [this, &text](int feed) {
            if (feed == kOneLine) place_ = std::max(place_, 0);
            text.lineFeed = feed == kOneLine ? kOneLine + place_ : feed;
        });
    bind(
        verticalPlace_, [this] { return place_; },
        [this, &text](int place) {
            place_ = place;
            text.lineFeed = kOneLine + place;
        });
    // The vertical place is left out, because showState() enables it by the line feed and not by
    // the deformation.
    plainOnly_ << align << feed << angle;
    grid->addWidget(align, 0, 0);
    grid->addWidget(verticalPlace_, 0, 1);
    grid->addWidget(angle, 1, 0);
    grid->addWidget(feed, 1, 1);
    return group;
}

QWidget* TextDialog::fontPage() {
    TextLook& text = record_.text;
    auto* page = new QWidget;
    auto* all = new QVBoxLayout(page);
    auto* form = new QFormLayout;
    all->addLayout(form);
    auto* font = new ChoiceList("ComboScreenFont");
    font->showRowsOf(document_.fonts().model());
    bind(font, text.fontNo);
    addRow(form, "ﾌｫﾝﾄ名称", font);
    slider(form, "ﾌｫﾝﾄｻｲｽﾞ", "HScrollFontsize", "LabelFontsize", {1, 200, 5, 0, 10},
           {u"ﾎﾟｲﾝﾄ", 0, 10, -1}, text.fontSize);
    slider(form, "ﾌｫﾝﾄ横幅拡大率", "HScrollYokobai", "LabelYokobai", {25, 400, 5}, {u"%"},
           text.fontScale);
    slider(form, "ﾌｫﾝﾄ回転角度", "HScrollFontangle", "LabelFontangle", {0, 360, 15}, {u"ﾟ"},
           text.fontAngle);
    plainOnly_ += slider(form, "下線と文字の距離", "HScrollLineDistance", "LabelLineDistance",
                         {0, 100, 10}, {u"ﾐﾘ", 50, 10, 1}, text.lineDistance);
    auto* row = new QHBoxLayout;
    all->addLayout(row);
    auto* styles = columnOf(row);
    auto* italic = new CheckBox("CheckItalic", "ｲﾀﾘｯｸ");
    auto* bold = new CheckBox("CheckBold", "ﾎﾞｰﾙﾄﾞ");
    bind(italic, text.italic);
    bind(bold, text.bold);
    styles->addWidget(italic);
    styles->addWidget(bold);
    // Both groups offer the same eight kinds of line, numbered 0 to 7 in this order.
    const auto lines = [&](const char* name, const char* title, int& value) {
        auto* options = new PictureOptions(name, title);
        for (const char* caption :
             {"なし", "破線", "点線", "一点鎖線", "二点鎖線", "一重線", "二重線", "太線"})
            options->add(options->count(), caption);
        bind(options, value);
        plainOnly_ += options;
        row->addWidget(options, 1);
    };
    lines("OptionUnderline", "下線", text.underline);
    lines("OptionDeleteline", "打ち消し線", text.deleteline);
    return page;
}

QWidget* TextDialog::wordsPage() {
    auto* page = new QWidget;
    auto* all = new QVBoxLayout(page);
    const TextLimit limit{kMaxTextBytes, true};
    // Two boxes edit the same words: showState() shows this one when the text has a single line
    // and the other one when it has several.
    oneLine_ = new UnicodeTextBox("UnicodeTextBox", limit);
    severalLines_ = new UnicodeTextBoxML("UnicodeTextBoxML", limit);
    const auto prepare = [&](auto* box) {
        box->setAccessibleName("文字");
        box->setFontName(document_.fonts().face(record_.text.fontNo));
        box->setFontSize("11pt");
    };
    prepare(oneLine_);
    prepare(severalLines_);
    // The '\r' is taken only from what the box gets; the record keeps its own until the words are
    // edited here.
    bind(
        oneLine_, [this] { return QString(record_.words).remove('\r'); },  // one blank for each end
        [this](const QString& words) { record_.words = words; });
    bind(severalLines_, record_.words);
    auto* unicode = new CheckBox("chkUnicode", "UNICODE");
    bind(unicode, record_.unicode);
    columnCount_ = new QLabel;
    columnCount_->setObjectName("lblTextCols");
    columnCount_->setAlignment(Qt::AlignRight);
    auto* row = new QHBoxLayout;
    row->addWidget(unicode);
    row->addWidget(columnCount_, 1);
    all->addWidget(oneLine_);
    all->addWidget(severalLines_);
    all->addLayout(row);
    wordsSample_ = sampleView();
    all->addWidget(wordsSample_);
    return page;
}

QWidget* TextDialog::framePage() {
    ExtendedDrawAttributes& look = record_.text.effects;
    auto* page = new QWidget;
    auto* all = new QVBoxLayout(page);
    auto* row = new QHBoxLayout;
    all->addLayout(row);
    all->addWidget(newSample([this](QSize size) { return samples_.likeness(record_, size); }));
    frameStyle_ = new PictureOptions("optStyle", "ｽﾀｲﾙ");
    frameStyle_->add(0, "なし");
    constexpr QSize kPicture(64, 44);
    for (int style = 1; style <= 2; ++style)
        frameStyle_->add(
            style, QPixmap::fromImage(bevelledText(samples_, record_.text.fontNo, style, kPicture)),
            style == 1 ? "凸" : "凹");
    // The choice is also noted in frameTouched_, because a style of 0 disables the sizes only
    // after the user has had a say in it.
    bind(
        frameStyle_, [&look] { return look.frameStyle; },
        [this, &look](int style) {
            look.frameStyle = style;
            frameTouched_ = true;
        });
    row->addWidget(frameStyle_);
    auto* form = new QFormLayout;
    form->setRowWrapPolicy(QFormLayout::WrapAllRows);
    row->addLayout(form, 1);
    frameSizes_ += slider(form, "斜面のｻｲｽﾞ", "scrFrameSize(0)", "LabelFrameSize(0)", {0, 100, 10},
                          {u"%"}, look.frameSize);
    frameSizes_ +=
        slider(form, "3Dの深さ", "scrDegree", "LabelFrameDegree", {0, 50, 5}, {}, look.frameDepth);
    return page;
}

QWidget* TextDialog::outlinePage() {
    TextLook& text = record_.text;
    Stroke& stroke = text.outlineStroke;
    auto* page = new QWidget;
    auto* all = new QVBoxLayout(page);
    auto* outline = new CheckBox("CheckOutline", "輪郭線を描画する");
    bind(outline, text.outline);
    all->addWidget(outline);
    auto* row = new QHBoxLayout;
    all->addLayout(row);
    PictureOptions* style = lineStyleOptions("OptionLineStyle", "輪郭線の種類");
    bind(style, stroke.style);
    row->addWidget(style);
    auto* column = columnOf(row);
    auto* widthGroup = new QGroupBox("輪郭線の幅");
    auto* width = new ValueSlider("HScrollLwidth", "LabelLwidth", {0, 1000, 5}, {u"ﾐﾘ", 0, 100, 2});
    (new QVBoxLayout(widthGroup))->addWidget(width);
    bind(width, stroke.width);
    PictureOptions* cap = lineCapOptions(samples_);
    PictureOptions* join = lineJoinOptions(samples_);
    bind(cap, stroke.cap);
    bind(join, stroke.join);
    auto* colourGroup = new QGroupBox("輪郭線の色");
    auto* colour = new ColourButton("btnLineColor", "輪郭線の色");
    (new QHBoxLayout(colourGroup))->addWidget(colour, 0, Qt::AlignLeft);
    bind(colour, text.outlineColour);
    // The groups are listed, not the slider and the button inside them, so that their titles are
    // greyed out as well.
    outlineParts_ = {style, widthGroup, cap, join, colourGroup};
    // The casts give the list a single element type, without which it could not be deduced. The
    // style is not in it, as it already stands in the row.
    for (QWidget* part : {static_cast<QWidget*>(widthGroup), static_cast<QWidget*>(cap),
                          static_cast<QWidget*>(join), static_cast<QWidget*>(colourGroup)})
        column->addWidget(part);
    return page;
}

QWidget* TextDialog::deformationPage() {
    ExtendedDrawAttributes& effects = record_.text.effects;
    auto* page = new QWidget;
    auto* row = new QHBoxLayout(page);
    shapes_ = new PictureOptions("ListView1", {}, 5);
    // Blank pictures hold the place until showDeformation() draws the real ones. Shapes count from
    // 1, because 0 in the record means no deformation.
    QPixmap blank(kShapePicture);
    blank.fill(Qt::white);
    for (int shape = 1; shape <= kDeformations; ++shape)
        shapes_->add(shape, blank, QString::number(shape));
    // The group shows shape_ and not the record's value, so the chosen shape stays marked while
    // the deformation is off.
    bind(
        shapes_, [this] { return shape_; }, [this](int shape) { chooseShape(shape); });
    row->addWidget(shapes_);
    auto* column = columnOf(row);
    deform_ = new CheckBox("chkTrans", "文字の変形");
    // Switching off writes 0 to the record but leaves shape_ alone: shape 5 becomes 0 and is 5
    // again when the box is checked once more.
    bind(
        deform_, [this] { return deformed_; },
        [this, &effects](int on) {
            deformed_ = on != 0;
            deformTouched_ = true;
            effects.textTransform = on ? shape_ : 0;
        });
    column->addWidget(deform_);
    shapeSample_ = new QLabel;
    shapeSample_->setObjectName("pictTex");
    shapeSample_->setFixedSize(128, 84);
    shapeSample_->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    column->addWidget(shapeSample_);
    auto* form = new QFormLayout;
    form->setRowWrapPolicy(QFormLayout::WrapAllRows);
    column->addLayout(form);
    degree_ = slider(form, "変形度", "scrTransValue", "lblTransValue", {1, 100, 5}, {},
                     effects.transformDegree);
    return page;
}

// Choosing a shape also switches the deformation on. The degree is set to 70 at most once, as the
// flag is cleared on reading; later choices keep the degree the user has set.
void TextDialog::chooseShape(int shape) {
    ExtendedDrawAttributes& effects = record_.text.effects;
    shape_ = effects.textTransform = shape;
    deformed_ = true;
    if (std::exchange(presetDegree_, false)) effects.transformDegree = kNewDegree;
}

QWidget* TextDialog::dataPage() {
    FieldInfo& field = record_.field;
    auto* page = new QWidget;
    auto* form = new QFormLayout(page);
    form->setRowWrapPolicy(QFormLayout::WrapAllRows);
    auto* query = new ByteLimitedText("txtQuery", {kFieldPartBytes});
    auto* expression = new ByteLimitedText("txtCalc", {kFieldPartBytes});
    // Forms of variable length get no data by query.
    const bool hasQuery = !document_.isVariable();
    // In a form of variable length the box is empty and disabled, but a query that the field
    // already has stays in the record.
    bind(
        query, [&field, hasQuery] { return hasQuery ? field.query : QString(); },
        [&field](const QString& text) { field.query = text; });
    bind(expression, field.expression);
    query->setEnabled(hasQuery);
    addRow(form, "ｸｴﾘｰ", query);
    addRow(form, "計算式", expression);
    return page;
}

// ---- State

void TextDialog::showState() {
    const TextLook& text = record_.text;
    const bool highSpeed = document_.fileInfo().highSpeedPrint;
    for (QWidget* widget : plainOnly_) widget->setEnabled(!deformed_);
    const bool oneLine = text.lineFeed >= kOneLine;
    verticalPlace_->setEnabled(oneLine);
    oneLine_->setVisible(oneLine);
    severalLines_->setVisible(!oneLine);
    wordsSample_->setVisible(oneLine);
    // The count is in display columns for Unicode texts and in bytes for the others.
    columnCount_->setText(QStringLiteral("%1桁").arg(record_.unicode ? displayWidth(record_.words)
                                                                     : byteLength(record_.words)));

    frameStyle_->setEnabled(!highSpeed);
    // The sizes stay enabled until the user touches the style; from then on a style of 0 disables
    // them.
    const bool hasFrame = !frameTouched_ || text.effects.frameStyle != 0;
    for (QWidget* widget : frameSizes_) widget->setEnabled(!highSpeed && hasFrame);
    for (QWidget* widget : outlineParts_) widget->setEnabled(text.outline != 0);

    for (QWidget* widget : {static_cast<QWidget*>(deform_), static_cast<QWidget*>(shapes_)})
        widget->setEnabled(!highSpeed);
    // Until the check box is used the degree can be set even without a deformation. Shapes 19 to
    // 22 and high-speed printing rule it out in any case.
    degree_->setEnabled(!highSpeed && (deformed_ || !deformTouched_) && hasDegree(shape_));
    const int tab = tabs_->currentIndex();
    // The deformed texts are drawn only while their page is open, so changes on other pages do not
    // wait for them.
    if (tab == kDeformation) showDeformation();
    // On the other pages the empty text takes the notice away again.
    setNotice(highSpeed && (tab == kFrame || tab == kDeformation)
                  ? QStringLiteral("高速印刷モードの場合は設定できません")
                  : QString());
}

// Drawn when the page is first seen.
void TextDialog::showDeformation() {
    // The pictures of the shapes are drawn once, in the font of that moment and with degree 70.
    // The sample below them is drawn at each call, with the present font, shape and degree.
    const int font = record_.text.fontNo;
    for (int shape = 1; !shapesDrawn_ && shape <= kDeformations; ++shape)
        shapes_->setPicture(shape, QPixmap::fromImage(deformedText(samples_, font, shape,
                                                                   kNewDegree, kShapePicture)));
    shapesDrawn_ = true;
    const ExtendedDrawAttributes& effects = record_.text.effects;
    // The area inside the label's frame is smaller than its fixed size, so the picture is made to
    // fit that area.
    shapeSample_->setPixmap(QPixmap::fromImage(deformedText(samples_, font, effects.textTransform,
                                                            effects.transformDegree,
                                                            shapeSample_->contentsRect().size())));
}

HelpTopic TextDialog::helpTopic() const {
    // One topic for each tab, in the order in which the constructor adds them; a new page needs
    // its entry at the same position.
    constexpr HelpTopic kTopics[] = {HelpTopic::kText,           HelpTopic::kTextFont,
                                     HelpTopic::kTextCharacters, HelpTopic::kEditMask,
                                     HelpTopic::kText3d,         HelpTopic::kTextOutline,
                                     HelpTopic::kTextPath,       HelpTopic::kFormula};
    return kTopics[tabs_->currentIndex()];
}

// ---- Taking over

bool TextDialog::refuse(const char* box, const QString& message) {
    enterBox(box);
    document_.questions().tell(Questions::Icon::kWarning, message, kMessageTitle);
    return false;
}

bool TextDialog::isComplete() {
    // The next object's look needs no text.
    if (!isNew_ && document_.record().kind == ObjectKind::kNone) return true;
    // isHidden() tells which of the two boxes showState() has put away. isVisible() would not do,
    // as it is false for both while another page is open.
    if (!isField_)
        return !trimBlanks(record_.words).isEmpty() ||
               refuse(oneLine_->isHidden() ? "UnicodeTextBoxML" : "UnicodeTextBox",
                      "文字を入力して下さい。");
    QString& mask = record_.field.mask;
    // The trimmed mask goes into the record itself, so it is also what gets stored.
    mask = trimBreaks(mask);  // nothing is printed by a mask with one
    if (trimBlanks(mask).isEmpty()) return refuse("txtFormat", "編集子を入力して下さい。");
    // A mask that was not changed is accepted even if it is not a proper one, so older fields can
    // still get other changes. For a new mask that is not proper the user decides: to correct it
    // leads back to the box and stops the storing, otherwise it is taken as it is.
    if (mask == document_.record().field.mask || isEditMask(mask)) return true;
    const bool correct = offerToCorrectMask(document_.questions(), kMessageTitle);
    if (correct) enterBox("txtFormat");
    return !correct;
}

bool TextDialog::create() {
    // A negative result means failure; then isNew_ stays set and the next attempt creates the
    // object again.
    const std::int32_t result =
        document_.edit([&](std::int32_t form, bool) { return putObject(form, record_); });
    if (result < 0) {
        document_.questions().tell(Questions::Icon::kCritical, "文字情報の初期設定に失敗しました。",
                                   kMessageTitle);
        return false;
    }
    // From here on apply() changes this object, so pressing Apply and then OK does not put a
    // second one into the form.
    isNew_ = false;
    return true;
}

bool TextDialog::apply() {
    if (!isComplete()) return false;
    if (!(isNew_ ? create() : storeObject(document_, record_))) return false;
    // Read again, so that the dialog goes on from what the document now holds and not from what
    // was sent to it.
    record_ = document_.shownRecord();
    return true;
}

// The tab counts from 1; with 0 or less the dialog opens on the page its constructor chose. exec()
// returns when the dialog is closed, so it can live on the stack.
void showTextDialog(Document& document, QWidget* parent, int tab) {
    TextDialog dialog(document, parent);
    if (tab > 0) dialog.openTab(static_cast<TextDialog::Tab>(tab - 1));
    dialog.exec();
}

}  // namespace designer
