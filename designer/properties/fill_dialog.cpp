/*
 * Lets the user choose a fill on four tabs and hands it to a store callback. The controls write
 * into the working copy fill_, while the number of the fill is held apart in gradient_, texture_
 * and pattern_, and kind_ tells which of these counts. chosen() joins them with stored_, the fill
 * the object has, and both the sample and apply() use its result. showFillDialog supplies the
 * callback for objects and turns the touched flags into the properties to store. The pages must
 * exist before the state is shown, as showState() uses widgets made by gradientPage().
 */
#include "designer/properties/fill_dialog.h"

#include <QFormLayout>
#include <QToolButton>

#include "designer/properties/object_dialogs.h"
#include "designer/properties/record_changes.h"
#include "designer/widgets/colour_button.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/value_controls.h"
#include "designer/widgets/value_slider.h"

namespace designer {
namespace {

constexpr int kFirstGradient = 101;
constexpr int kLastGradient = 107;
constexpr int kFirstTexture = 301;
constexpr int kLastTexture = 340;
constexpr int kStockBrushes = 12;
constexpr int kFirstCustom = 201;
constexpr int kCustomRows = 6;
constexpr int kCustomColumns = 8;
// 201 + 6 * 8 - 1 = 248, so the custom brushes are 201 to 248.
constexpr int kLastCustom = kFirstCustom + kCustomRows * kCustomColumns - 1;
// Objects count the shifts of a texture from 0 to 100 with 50 for no change, while FillLook has
// -50 to 50 around 0. This is added on the way into the record: -50 becomes 0 and 50 becomes 100.
constexpr int kUnchangedColours = 50;  // of textures in objects

constexpr QSize kSampleSize(81, 75);
constexpr QSize kVariantSize(86, 86);
constexpr QSize kTextureSize(32, 32);
constexpr QSize kBrushSize(20, 20);

constexpr bool between(int number, int first, int last) {
    return number >= first && number <= last;
}
constexpr bool isGradient(int fill) {
    return between(fill, kFirstGradient, kLastGradient);
}
constexpr bool isTexture(int fill) {
    return between(fill, kFirstTexture, kLastTexture);
}
// Brushes have two separate ranges, 0 to 11 and 201 to 248. pattern_ holds such a number whole,
// unlike gradient_ and texture_, which count from 0.
constexpr bool isBrush(int fill) {
    return between(fill, 0, kStockBrushes - 1) || between(fill, kFirstCustom, kLastCustom);
}
// Gradients from the middle have two variants, the others four.
constexpr bool hasFourVariants(int gradient) {
    // Takes the index from 0, not the number of the fill: 0 to 4 have four, 5 and 6 have two. The
    // -1 of no gradient counts as four too.
    return gradient < 5;
}

QLabel* caption(const char* text, const char* name = "") {
    auto* label = new QLabel(text);
    label->setObjectName(name);
    return label;
}

}  // namespace

// The number of the fill is split into a kind and an index: 103 gives kGradient with gradient_ 2,
// and 308 gives kTexture with texture_ 7. A number in none of the ranges gives kKept, so OK
// without a touch leaves it as it is.
FillDialog::FillDialog(Document& document, QWidget* parent, const FillLook& fill, Store store)
    : Dialog(parent, "frmFillStyle", "塗りつぶし効果"),
      document_(document),
      samples_(document, devicePixelRatioF()),
      stored_(fill),
      store_(std::move(store)),
      fill_(fill),
      kind_(isGradient(fill.fill)  ? Kind::kGradient
            : isTexture(fill.fill) ? Kind::kTexture
            : isBrush(fill.fill)   ? Kind::kPattern
                                   : Kind::kKept),
      gradient_(isGradient(fill.fill) ? fill.fill - kFirstGradient : -1),
      texture_(isTexture(fill.fill) ? fill.fill - kFirstTexture : 0),
      pattern_(isBrush(fill.fill) ? fill.fill : -1),
      tabs_(new QTabWidget),
      sample_(new QLabel) {
    tabs_->setObjectName("SSActiveTabs1");
    tabs_->addTab(gradientPage(), "ｸﾞﾗﾃﾞｰｼｮﾝ");
    tabs_->addTab(texturePage(), "ﾃｸｽﾁｬ");
    tabs_->addTab(patternPage(), "ﾊﾟﾀｰﾝ");
    tabs_->addTab(keptPage(), "図");
    body()->addWidget(tabs_);

    auto* corner = new QWidget;
    auto* column = new QVBoxLayout(corner);
    column->setContentsMargins({});
    column->addWidget(caption("サンプル"));
    column->addWidget(sample_);
    sample_->setObjectName("pictPattern");
    sample_->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    addButtons({kOk, kCancel, kApply, kHelp}, Qt::Vertical, corner);

    constexpr int kFirstPicture = 401;
    constexpr int kLastPicture = 1000;
    // A kept number from 401 to 1000 opens the last tab; other kept numbers open the patterns.
    tabs_->setCurrentIndex(kind_ == Kind::kGradient                          ? 0
                           : kind_ == Kind::kTexture                         ? 1
                           : between(fill.fill, kFirstPicture, kLastPicture) ? 3
                                                                             : 2);
    // Connected after the first tab is set, so the call below is what gives the first notice. It
    // is needed because choosing index 0 again would emit no signal.
    connect(tabs_, &QTabWidget::currentChanged, this, &FillDialog::showNotice);
    showNotice();
    refresh();
}

// The last call wins for the kind, but touched_.fill stays set; apply() decides whether it still
// counts.
void FillDialog::touch(Kind kind) {
    kind_ = kind;
    touched_.fill = true;
}

QWidget* FillDialog::gradientPage() {
    auto* page = new QWidget;
    auto* grid = new QGridLayout(page);

    auto* colours = new PictureOptions("optGrdColor", "色", 2);
    colours->add(0, "１色");
    colours->add(1, "２色");
    // Values other than 1 count as two colours, also a 0 that was never set. The options are 0 and
    // 1, the stored values 1 and 2.
    bind(
        colours, [this] { return fill_.gradColors != 1; },
        [this](int two) {
            fill_.gradColors = two ? 2 : 1;
            touch(Kind::kGradient);
        });
    auto* first = new ColourButton("btnGrdColor(0)", "色１");
    auto* second = new ColourButton("btnGrdColor(1)", "色２");
    auto* shade = new ValueSlider("HScrollGrdColor", "", {0, 100, 10}, {nullptr});
    // The inner lambdas outlive this call, yet they may hold value by reference: it refers to a
    // member of fill_, which lives as long as the dialog.
    const auto bindGradient = [this](auto* widget, int& value) {
        bind(
            widget, [&value] { return value; },
            [this, &value](int edited) {
                value = edited;
                touch(Kind::kGradient);
            });
    };
    bindGradient(first, fill_.gradColor1);
    bindGradient(second, fill_.gradColor2);
    bindGradient(shade, fill_.gradShade);
    // One colour is shaded, two have no shade.
    const auto row = [](std::initializer_list<QWidget*> widgets) {
        auto* box = new QWidget;
        auto* layout = new QHBoxLayout(box);
        layout->setContentsMargins({});
        for (QWidget* widget : widgets) layout->addWidget(widget);
        return box;
    };
    secondColour_ = row({caption("色２"), second});
    shade_ = row({caption("暗"), shade, caption("明")});
    auto* inside = static_cast<QGridLayout*>(colours->layout());
    inside->addWidget(row({caption("色１"), first}), 1, 0);
    inside->addWidget(secondColour_, 1, 1);
    inside->addWidget(shade_, 2, 0, 1, 2);
    // Keeps the height of the row while shade_ is hidden, so the page does not jump between one
    // and two colours.
    inside->setRowMinimumHeight(2, shade_->sizeHint().height());
    grid->addWidget(colours, 0, 0);

    auto* types = new PictureOptions("optGrdType", "ｸﾞﾗﾃﾞｰｼｮﾝの種類", 2);
    int type = 0;
    for (const char* text : {"横", "縦", "右上対角線", "右下対角線", "角から", "中央から", "楕円"})
        types->add(type++, text);
    bind(
        types, [this] { return gradient_; },
        [this](int chosen) {
            gradient_ = chosen;
            // Going from gradient 1 with variant 4 to gradient 6 would keep a variant that
            // gradient 6 does not have, so it falls back to 1. Variants 1 and 2 stay.
            if (!hasFourVariants(chosen) && fill_.gradVariant > 2) fill_.gradVariant = 1;
            touch(Kind::kGradient);
        });
    grid->addWidget(types, 1, 0);

    variants_ = new PictureOptions("pictGrdVar", "ﾊﾞﾘｴｰｼｮﾝ", 2);
    for (int variant = 0; variant < 4; ++variant)
        variants_->add(variant, QPixmap(), QStringLiteral("ﾊﾞﾘｴｰｼｮﾝ %1").arg(variant + 1));
    // Variants are stored from 1 and shown from 0. A stored 0 gives -1, which is none of the four
    // options.
    bind(
        variants_, [this] { return fill_.gradVariant - 1; },
        [this](int variant) {
            fill_.gradVariant = variant + 1;
            touch(Kind::kGradient);
        });
    grid->addWidget(variants_, 0, 1, 2, 1);
    // High speed printing locks the whole page here and on the textures, but just the custom
    // brushes among the patterns.
    page->setEnabled(!document_.fileInfo().highSpeedPrint);
    return page;
}

QWidget* FillDialog::texturePage() {
    constexpr int kColumns = 10;
    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    auto* textures = new PictureOptions("ListView1", {}, kColumns);
    for (int texture = 0; texture <= kLastTexture - kFirstTexture; ++texture)
        textures->add(
            texture,
            QPixmap::fromImage(samples_.fill({.fill = kFirstTexture + texture}, kTextureSize)),
            QStringLiteral("ﾃｸｽﾁｬ %1").arg(texture + 1));
    bind(
        textures, [this] { return texture_; },
        [this](int texture) {
            texture_ = texture;
            touch(Kind::kTexture);
        });
    column->addWidget(textures);
    auto* form = new QFormLayout;
    column->addLayout(form);
    const struct {
        const char* caption;
        int& value;
    } shifts[] = {{"色相", fill_.hue}, {"明度", fill_.lightness}, {"彩度", fill_.saturation}};
    int number = 0;
    for (const auto& shift : shifts) {
        const QByteArray suffix = '(' + QByteArray::number(number++) + ')';
        auto* slider = new ValueSlider("scrTex" + suffix, "lblTexValue" + suffix, {-50, 50, 5}, {});
        // shifts is gone when the page is done, but its members are references. value is therefore
        // bound to fill_.hue, lightness or saturation itself, and the lambdas below stay valid.
        int& value = shift.value;
        bind(
            slider, [&value] { return value; },
            [this, &value](int edited) {
                value = edited;
                touch(Kind::kTexture);
            });
        slider->addTo(form, shift.caption);
    }
    page->setEnabled(!document_.fileInfo().highSpeedPrint);
    return page;
}

QWidget* FillDialog::patternPage() {
    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    // Six names for twelve brushes: the rest of the array is filled with null pointers, so those
    // brushes have no name.
    const char* names[kStockBrushes] = {"塗り潰しなし", "前景色で塗り潰し", "ﾀﾞｰｸｸﾞﾚｲ",
                                        "ｸﾞﾚｲ",         "ﾗｲﾄｸﾞﾚｲ",          "白で塗り潰し"};
    const auto face = [this](int fill) {
        return QPixmap::fromImage(samples_.fill({.fill = fill}, kBrushSize));
    };
    const auto choose = [this](int fill) {
        pattern_ = fill;
        touch(Kind::kPattern);
    };
    const QString red = "QToolButton:checked { background: red }";

    auto* stock = new PictureOptions("btnPattern", "ｽﾄｯｸﾌﾞﾗｼ", kStockBrushes);
    stock->setStyleSheet(red);
    for (int i = 0; i < kStockBrushes; ++i) stock->add(i, face(i), names[i]);
    bind(
        stock, [this] { return pattern_; }, choose);
    column->addWidget(stock);

    auto* row = new QHBoxLayout;
    column->addLayout(row);
    auto* custom = new PictureOptions("btnPattern2", "ｶｽﾀﾑﾌﾞﾗｼ", kCustomColumns);
    custom->setStyleSheet(red);
    for (int i = 0; i < kCustomRows * kCustomColumns; ++i) {
        // The options are laid out by rows but numbered down the columns. Option 9 is in row 1 of
        // column 1 and gets 6 * 1 + 1 = 7, which is fill 208.
        const int brush = kCustomRows * (i % kCustomColumns) + i / kCustomColumns;  // by columns
        custom->add(brush, face(kFirstCustom + brush), {});
    }
    custom->setEnabled(!document_.fileInfo().highSpeedPrint);
    // Both groups of brushes share pattern_, so at most one shows a choice. Stock brush 3 gives 3
    // - 201 = -198 here, which is no custom brush, and fill 211 is none of the stock ones.
    bind(
        custom, [this] { return pattern_ - kFirstCustom; },
        [choose](int brush) { choose(kFirstCustom + brush); });
    row->addWidget(custom);

    auto* colours = new QFormLayout;
    row->addLayout(colours);
    auto* fore = new ColourButton("btnPtnColor(0)", "前景色");
    auto* back = new ColourButton("btnPtnColor(1)", "背景色");
    // A colour sets its own flag and makes the kind a pattern, but does not set touched_.fill.
    // Several objects can so take a new colour while each keeps its own pattern.
    const auto bindColour = [this](ColourButton* button, int& colour, bool& touched) {
        bind(
            button, [&colour] { return colour; },
            [this, &colour, &touched](int edited) {
                colour = edited;
                touched = true;
                kind_ = Kind::kPattern;
            });
    };
    bindColour(fore, fill_.foreColour, touched_.foreColour);
    bindColour(back, fill_.backColour, touched_.backColour);
    addRow(colours, "前景色", fore);
    addRow(colours, "背景色", back);
    return page;
}

QWidget* FillDialog::keptPage() {
    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    auto* kept = new CheckBox("chkImage", "図");
    // Both answers keep the stored number in chosen() and drop the fill flag in apply(). kNone is
    // there so that the box can be shown unchecked before another kind is touched.
    bind(
        kept, [this] { return kind_ == Kind::kKept; },
        [this](int on) { kind_ = on ? Kind::kKept : Kind::kNone; });
    column->addWidget(kept);
    // What stays: the fill that the object has.
    column->addWidget(newSample([this](QSize size) { return samples_.fill(stored_, size); }));
    return page;
}

// Patterns have the colours of the object itself; another kind of fill leaves them alone.
FillLook FillDialog::chosen() const {
    FillLook fill = fill_;
    // An index of -1 falls through to the stored number, for example when a colour was touched on
    // an object without a brush. Otherwise gradient_ 1 gives 102 and texture_ 7 gives 308.
    fill.fill = kind_ == Kind::kGradient && gradient_ >= 0 ? kFirstGradient + gradient_
                : kind_ == Kind::kTexture                  ? kFirstTexture + texture_
                : kind_ == Kind::kPattern && pattern_ >= 0 ? pattern_
                                                           : stored_.fill;
    if (kind_ != Kind::kPattern) {
        fill.foreColour = stored_.foreColour;
        fill.backColour = stored_.backColour;
    }
    // A variant that was tried before going over to another kind is given up. For a gradient, a
    // variant of 0 becomes 1 and a colour count of 0 becomes 2, so that both are numbers the page
    // can show.
    if (kind_ != Kind::kGradient) {
        fill.gradVariant = stored_.gradVariant;
    } else {  // graphs begin without any
        fill.gradVariant = std::max(fill.gradVariant, 1);
        fill.gradColors = fill.gradColors == 1 ? 1 : 2;
    }
    return fill;
}

// The sample is drawn from chosen() and not from fill_, as the number in fill_ does not follow the
// choices.
void FillDialog::showState() {
    secondColour_->setVisible(fill_.gradColors != 1);
    shade_->setVisible(fill_.gradColors == 1);
    sample_->setPixmap(QPixmap::fromImage(samples_.fill(chosen(), kSampleSize)));
    showVariants();
}

// Redraws the four pictures just when the look has changed. The variant is set to 1 before the
// comparison, so choosing another variant draws nothing anew. Without a gradient the pictures are
// those of the first one, 101.
void FillDialog::showVariants() {
    FillLook look = fill_;
    look.fill = kFirstGradient + std::max(gradient_, 0);
    look.gradVariant = 1;
    if (std::exchange(shownVariants_, look) == look) return;
    for (int variant = 0; variant < 4; ++variant) {
        look.gradVariant = variant + 1;
        variants_->setPicture(variant, QPixmap::fromImage(samples_.fill(look, kVariantSize)));
        variants_->option(variant)->setVisible(variant < 2 || hasFourVariants(gradient_));
    }
}

// Nothing is said without high speed printing. The first two tabs are locked as a whole; the
// others get the notice about custom brushes.
void FillDialog::showNotice() {
    constexpr int kPatternTab = 2;
    if (!document_.fileInfo().highSpeedPrint) return;
    setNotice(tabs_->currentIndex() < kPatternTab
                  ? "高速印刷モードの場合は設定できません"
                  : "高速印刷モードの場合、カスタムブラシの設定はできません");
}

// The flags are corrected in a copy, so touched_ still knows of a colour if the user presses 適用
// with a texture and then returns to the patterns. stored_ changes only after store_ has accepted
// the fill; from then on it is what chosen() falls back to and what the kept page draws.
bool FillDialog::apply() {
    const FillLook fill = chosen();
    Touched touched = touched_;  // what was given up for another kind is not
    if (kind_ != Kind::kPattern) touched.foreColour = touched.backColour = false;
    if (kind_ == Kind::kKept || kind_ == Kind::kNone) touched.fill = false;
    if (!store_(fill, touched)) return false;
    stored_ = fill;
    return true;
}

void showFillDialog(Document& document, QWidget* parent) {
    FillDialog(document, parent, fillOf(document.shownRecord(), document.shownKind()),
               [&](const FillLook& fill, const FillDialog::Touched& touched) {
                   // Read anew at each store, so that a second one after 適用 starts from the record
                   // as it is by then.
                   ObjectRecord changed = document.shownRecord();
                   setPropertyValue(changed, PropertyId::kFillPattern, fill.fill);
                   changed.look.foreColour = fill.foreColour;
                   changed.look.backColour = fill.backColour;
                   ExtendedDrawAttributes& effects = effectsOf(changed, changed.kind);
                   effects.gradColors = fill.gradColors;
                   effects.gradShade = fill.gradShade;
                   effects.gradVariant = fill.gradVariant;
                   effects.gradColor1 = fill.gradColor1;
                   effects.gradColor2 = fill.gradColor2;
                   effects.texHue = fill.hue + kUnchangedColours;
                   effects.texLightness = fill.lightness + kUnchangedColours;
                   effects.texSaturation = fill.saturation + kUnchangedColours;
                   // changed holds the whole fill, but this list names what was touched. With
                   // several objects selected, a property left out of it is not taken over from
                   // the shown record.
                   std::vector<PropertyId> properties;
                   if (touched.fill) properties.push_back(PropertyId::kFillPattern);
                   if (touched.foreColour) properties.push_back(PropertyId::kForeColour);
                   if (touched.backColour) properties.push_back(PropertyId::kBackColour);
                   return storeObject(document, changed, properties);
               })
        .exec();
}

}  // namespace designer
