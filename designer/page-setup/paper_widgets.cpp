/*
 * Lets a user choose paper, orientation, unit, sides and margins. PaperChoice and PaperLengths
 * each keep a copy of the whole PageSetup; a control's handler changes that copy and emits edited
 * with it. The handlers do not refresh the other controls, so whoever receives the signal has to
 * pass the set-up back through setValue, as PaperDialog does by binding both widgets to one
 * set-up. Only then do the lengths of a newly chosen paper appear.
 */
#include "designer/page-setup/paper_widgets.h"

#include <QRegularExpressionValidator>

#include "designer/document/paper.h"
#include "designer/widgets/value_controls.h"
#include "desktop/digit_keys.h"

namespace designer {
namespace {

// The code is what PictureOptions reports for the option and what PageSetup holds as its paper, so
// it must agree with the codes that choosePaper knows.
struct PaperOption {
    std::int32_t code;
    const char16_t* caption;
};
// The constructor of PaperChoice looks up the option for kFreePaperMm after adding these, so the
// table must keep an entry with that code.
constexpr PaperOption kPapers[] = {
    {3, u"A3 297 x 420mm"}, {4, u"B4 257 x 364mm"}, {5, u"A4 210 x 297mm"},
    {6, u"B5 182 x 257mm"}, {7, u"A5 148 x 210mm"}, {8, u"はがき 100 x 148mm"},
    {9, u"15 x 11 inch"},   {10, u"10 x 11 inch"},  {11, u"ﾕｰｻﾞｰ定義ｻｲｽﾞ"},
};

QLabel* sheetPicture(const char* name, QSize size) {
    auto* sheet = new QLabel;
    sheet->setObjectName(name);
    sheet->setFixedSize(size);
    sheet->setFrameStyle(QFrame::Box | QFrame::Plain);
    // Without this a label does not paint the white of its palette behind its frame.
    sheet->setAutoFillBackground(true);
    sheet->setPalette(QPalette(Qt::black, Qt::white));
    return sheet;
}

}  // namespace

ByteLimitedEdit* makeLengthEdit(const char* name, const QString& caption, bool mayBeNegative) {
    // The patterns take an empty text, a lone sign and a lone point as complete, so a text that
    // passes here need not be a number. Whoever reads the box has to check it, as
    // PaperDialog::apply does through readPaper.
    static const QRegularExpression kSigned("-?[0-9]*[.]?[0-9]*");
    static const QRegularExpression kUnsigned("[0-9]*[.]?[0-9]*");
    constexpr int kCharacters = 6;
    auto* box = new ByteLimitedEdit(name, {kCharacters});
    box->setAccessibleName(caption);
    // The box is the validator's parent and deletes it. The patterns are static, so they are
    // compiled once for all boxes.
    box->setValidator(new QRegularExpressionValidator(mayBeNegative ? kSigned : kUnsigned, box));
    // Sign and point count too: -123.4 just fits with its six characters, -1234.5 does not.
    box->setMaxLength(kCharacters);
    ox::typeDigits(box);
    box->setAlignment(Qt::AlignRight);
    // Nine zeros wide, which leaves room for the frame and the cursor beside six characters.
    box->setFixedWidth(box->fontMetrics().horizontalAdvance(QString(kCharacters + 3, u'0')));
    return box;
}

// ---- PaperChoice

PaperChoice::PaperChoice(const Settings& settings, const char* sizesName,
                         const QStringList& freeSizes)
    : settings_(settings),
      sizes_(new PictureOptions(sizesName, QStringLiteral("用紙サイズ"), 2)),
      freeSizes_(new QComboBox),
      orientation_(new PictureOptions("OptionPaperOrient", QStringLiteral("用紙方向"), 2)) {
    sizes_->setObjectName("FramePaperSize");
    for (const PaperOption& paper : kPapers)
        sizes_->add(paper.code, QString::fromUtf16(paper.caption));
    // With no registered size there is nothing that this option could stand for, so it is greyed
    // together with the list below.
    sizes_->option(kFreePaperMm)->setEnabled(!freeSizes.isEmpty());
    freeSizes_->setObjectName("ComboFreeSize");
    freeSizes_->setAccessibleName(QStringLiteral("ﾕｰｻﾞｰ定義ｻｲｽﾞ"));
    freeSizes_->addItems(freeSizes);
    // Filling an empty combo box selects its first item, which would look like a choice that
    // nobody made.
    freeSizes_->setCurrentIndex(-1);
    freeSizes_->setEnabled(!freeSizes.isEmpty());
    // Relies on PictureOptions laying itself out in a QGridLayout; the cast is not checked at run
    // time.
    auto* grid = static_cast<QGridLayout*>(sizes_->layout());
    grid->addWidget(new QLabel(QStringLiteral("(用紙ｻｲｽﾞ : ﾏｰｼﾞﾝ)")), grid->rowCount(), 0, 1, 2);
    // rowCount is asked again after the label went in, so the list lands in the row below it. Both
    // span the two columns of options.
    grid->addWidget(freeSizes_, grid->rowCount(), 0, 1, 2);
    orientation_->setObjectName("FramePaperOrient");
    // 1 is upright and 2 is landscape. PaperLengths::setValue picks its picture by the same
    // numbers.
    orientation_->add(1, QStringLiteral("縦"));
    orientation_->add(2, QStringLiteral("横"));

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->addWidget(sizes_);
    column->addWidget(orientation_);
    column->addStretch();

    connect(sizes_, &PictureOptions::edited, this, [this](int code) {
        setup_.choosePaper(code, settings_);
        Q_EMIT edited(setup_);
    });
    // activated comes from the user alone, so the setCurrentIndex in setValue does not start
    // another round of edits.
    connect(freeSizes_, &QComboBox::activated, this, [this](int index) {
        setup_.chooseFreeSize(index, settings_);
        Q_EMIT edited(setup_);
    });
    connect(orientation_, &PictureOptions::edited, this, [this](int orientation) {
        setup_.turn(orientation, settings_);
        Q_EMIT edited(setup_);
    });
}

void PaperChoice::setValue(const PageSetup& setup) {
    setup_ = setup;
    sizes_->setValue(setup.paper);
    // The set-up's number serves directly as the index, so the names given to the constructor must
    // stand in the order by which chooseFreeSize counts.
    freeSizes_->setCurrentIndex(setup.freeSize);
    orientation_->setValue(setup.orientation);
    // A registered size brings its own orientation, so it cannot be turned here. PaperLengths
    // locks the unit for the same reason.
    orientation_->setEnabled(!setup.isFree());
}

// ---- PaperLengths

PaperLengths::PaperLengths(const Settings& settings, const char* unitName)
    : settings_(settings),
      unit_(new PictureOptions(unitName, QStringLiteral("単位"), 2)),
      size_{makeLengthEdit("TextPaperSize(0)", QStringLiteral("用紙サイズ 横"), true),
            makeLengthEdit("TextPaperSize(1)", QStringLiteral("用紙サイズ 縦"), true)},
      margins_{makeLengthEdit("TextMargin(0)", QStringLiteral("余白 左"), true),
               makeLengthEdit("TextMargin(1)", QStringLiteral("余白 上"), true),
               makeLengthEdit("TextMargin(2)", QStringLiteral("余白 右"), true),
               makeLengthEdit("TextMargin(3)", QStringLiteral("余白 下"), true)},
      pictures_{sheetPicture("imgPaper(1)", {44, 62}), sheetPicture("imgPaper(2)", {62, 44})},
      defaults_(new QPushButton(QStringLiteral("初期値"))) {
    unit_->setObjectName("frameTani");
    unit_->add(PageSetup::kMm, QStringLiteral("ﾐﾘ"));
    unit_->add(PageSetup::kInch, QStringLiteral("ｲﾝﾁ"));

    auto* sides = new QGroupBox(QStringLiteral("用紙サイズ"));
    auto* sidesForm = new QFormLayout(sides);
    addRow(sidesForm, QStringLiteral("横"), size_[0]);
    addRow(sidesForm, QStringLiteral("縦"), size_[1]);

    auto* frame = new QGroupBox(QStringLiteral("余白"));
    frame->setObjectName("SSFrame1");
    auto* around = new QGridLayout(frame);
    // The margin is itself the index into margins_, so the enumerators have to follow the order in
    // which the boxes were made: left, top, right, bottom. The stretches keep caption and box
    // centred in the cell.
    const auto place = [&](PageSetup::Margin margin, const char16_t* caption, int row, int column) {
        auto* pair = new QHBoxLayout;
        pair->addStretch();
        pair->addWidget(new QLabel(QString::fromUtf16(caption)));
        pair->addWidget(margins_[margin]);
        pair->addStretch();
        around->addLayout(pair, row, column);
    };
    place(PageSetup::kTop, u"上", 0, 1);
    place(PageSetup::kLeft, u"左", 1, 0);
    place(PageSetup::kRight, u"右", 1, 2);
    place(PageSetup::kBottom, u"下", 2, 1);
    // Both pictures lie in the same middle cell, and setValue shows one of them.
    for (QLabel* picture : pictures_) around->addWidget(picture, 1, 1, Qt::AlignCenter);
    // The upright sheet is 62 high and the other 44. A row of at least 70 holds either, so turning
    // the paper does not move the margin boxes.
    around->setRowMinimumHeight(1, 70);

    defaults_->setObjectName("CommandDefault");
    defaults_->setToolTip(QStringLiteral("ﾃﾞﾌｫﾙﾄ値に戻す"));
    // In a dialog, Enter could otherwise press this button and throw away the lengths just typed.
    defaults_->setAutoDefault(false);

    auto* top = new QHBoxLayout;
    top->addWidget(unit_);
    top->addWidget(sides);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->addLayout(top);
    column->addWidget(frame);
    column->addWidget(defaults_, 0, Qt::AlignRight);
    column->addStretch();

    // Changes the unit alone and converts no text here: a margin of 12.5 stays 12.5 and is then
    // read in the new unit.
    connect(unit_, &PictureOptions::edited, this, [this](int unit) {
        setup_.unit = unit;
        Q_EMIT edited(setup_);
    });
    connect(defaults_, &QPushButton::clicked, this, [this] {
        // Choosing the present paper once more is what brings its default lengths back. Without a
        // paper nothing is reset, yet the signal still goes out.
        if (setup_.paper != PageSetup::kNone) setup_.choosePaper(setup_.paper, settings_);
        Q_EMIT edited(setup_);
    });
    follow(size_, &PageSetup::size);
    follow(margins_, &PageSetup::margins);
}

// Ties box i to text i of the given member, so one function serves both sides and margins. The
// index is captured by value because the loop is over when the signal comes.
template <std::size_t N>
void PaperLengths::follow(const std::array<ByteLimitedEdit*, N>& boxes,
                          std::array<QString, N> PageSetup::*texts) {
    for (std::size_t i = 0; i < N; ++i)
        connect(boxes[i], &ByteLimitedEdit::edited, this, [this, texts, i](const QString& text) {
            (setup_.*texts)[i] = text;
            Q_EMIT edited(setup_);
        });
}

// Fills all controls from the given set-up, including those that the user has just changed.
void PaperLengths::setValue(const PageSetup& setup) {
    setup_ = setup;
    unit_->setValue(setup.unit);
    unit_->setEnabled(!setup.isFree());
    for (std::size_t i = 0; i < size_.size(); ++i) size_[i]->setValue(setup.size[i]);
    for (std::size_t i = 0; i < margins_.size(); ++i) margins_[i]->setValue(setup.margins[i]);
    // Any orientation other than 1 counts as landscape, so one picture is always chosen.
    pictures_[0]->setVisible(setup.orientation == 1);
    pictures_[1]->setVisible(setup.orientation != 1);
}

// The sides come before the margins, and these run left, top, right, bottom. PaperDialog puts OK
// behind them for the Enter key.
std::vector<QWidget*> PaperLengths::boxes() const {
    return {size_[0], size_[1], margins_[0], margins_[1], margins_[2], margins_[3]};
}

}  // namespace designer
