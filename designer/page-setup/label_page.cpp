/*
 * Shows and edits the label part of a page setup, and keeps a list of named kinds of sheets beside
 * it. What the user does to the boxes passes through change, which alters setup_, shows the result
 * in the widgets and the sample picture, and emits edited. An owner hands in a setup from outside
 * through setValue, which replaces setup_. The kinds are read from their file when the page is
 * first shown; registering and deleting alter them in memory, and saveKinds writes them. The
 * page's two uses, set by registers_, differ in captions, in the buttons for kinds and in what is
 * greyed out with the check box.
 */
#include "designer/page-setup/label_page.h"

#include <QApplication>
#include <QGridLayout>
#include <QHBoxLayout>
#include <QPainter>
#include <QSignalBlocker>
#include <QVBoxLayout>

#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "designer/page-setup/paper_widgets.h"
#include "designer/widgets/enter_order.h"
#include "designer/widgets/value_controls.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

// Object names follow the pattern of control arrays: "lblMargin" and 1 give "lblMargin(1)". Tests
// find the widgets by these names.
QString indexed(const char* name, int axis) {
    return QStringLiteral("%1(%2)").arg(name).arg(axis);
}

}  // namespace

// ---- LabelSample

LabelSample::LabelSample() {
    setObjectName("picSample");
    setFixedSize(236, 234);
}

void LabelSample::setValue(const PageSetup& setup) {
    setup_ = setup;
    update();
}

// Draws the paper, its printable area in dots and the labels, all in the unit of the setup and
// scaled to pixels by box. Text that is no number counts as 0, so a margin or gap still being
// typed does no harm to the drawing.
void LabelSample::paintEvent(QPaintEvent*) {
    constexpr double kPart = 0.9;  // of the picture that the paper takes
    QPainter painter(this);
    painter.fillRect(rect(), Qt::white);
    const double paperWidth = setup_.size[0].toDouble();
    const double paperHeight = setup_.size[1].toDouble();
    // Paper without a size would make the scale a division by zero, so the picture stays white.
    if (paperWidth <= 0 || paperHeight <= 0) return;
    // The longer side decides the scale. A4 upright gives 0.9 * 234 / 297 = 0.709 pixels for a
    // millimetre, so the paper is drawn about 149 by 211 and then centred. The picture is nearly
    // square, so the shorter side fits as well.
    const double scale =
        kPart * (paperWidth > paperHeight ? width() / paperWidth : height() / paperHeight);
    painter.translate((width() - scale * paperWidth) / 2, (height() - scale * paperHeight) / 2);
    const auto box = [&](double x, double y, double w, double h) {
        painter.drawRect(QRectF(scale * x, scale * y, scale * w, scale * h));
    };
    painter.setPen(QPen(Qt::black, 1));
    box(0, 0, paperWidth, paperHeight);
    const double left = setup_.margins[PageSetup::kLeft].toDouble();
    const double top = setup_.margins[PageSetup::kTop].toDouble();
    painter.setPen(QPen(Qt::black, 1, Qt::DotLine));
    box(left, top, setup_.area(0), setup_.area(1));
    painter.setPen(QPen(Qt::black, 1));
    const double labelWidth = setup_.labelSize[0].toDouble();
    const double labelHeight = setup_.labelSize[1].toDouble();
    // From the start of one label to the start of the next: labels 38.1 wide with a gap of 2.5
    // start every 40.6, the third one 81.2 from the left margin.
    const double stepX = labelWidth + setup_.labelGap[0].toDouble();
    const double stepY = labelHeight + setup_.labelGap[1].toDouble();
    for (int row = 0; row < setup_.labelCount[1]; ++row)
        for (int column = 0; column < setup_.labelCount[0]; ++column)
            box(left + column * stepX, top + row * stepY, labelWidth, labelHeight);
}

// ---- LabelPage

LabelPage::LabelPage(Document& document, Kinds kinds)
    : document_(document),
      registers_(kinds == Kinds::kRegistered),
      on_(new QCheckBox(registers_ ? QStringLiteral("ﾗﾍﾞﾙ印刷を行なう")
                                   : QStringLiteral("ﾗﾍﾞﾙ印刷"))),
      sample_(new LabelSample) {
    on_->setObjectName("chkLabel");
    auto* left = new QVBoxLayout;
    left->addWidget(on_);
    // The sheet comes before the kinds, because makeKinds uses size_ and gap_ for the Enter order.
    // connectBoxes needs the widgets of both.
    left->addWidget(makeSheet());
    left->addWidget(makeKinds());
    left->addStretch();
    auto* row = new QHBoxLayout(this);
    row->addLayout(left);
    row->addWidget(sample_, 0, Qt::AlignTop);
    if (registers_) ofLabels_.push_back(sample_);
    connectBoxes();
    if (document.settings().get(keys::kLabelDefineFile).isEmpty()) tellNoFile();
}

// Reads the list at the first showing and not again later, since listing anew would clear a name
// that is being typed.
void LabelPage::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    if (!kinds_) listKinds();
}

// Makes a framed text, used for the headings and for values that cannot be edited here. Where
// kinds are registered it joins ofLabels_ and is greyed out with the rest; otherwise it stays
// enabled.
QLabel* LabelPage::caption(const char* name, const QString& text, Qt::Alignment alignment) {
    auto* label = new QLabel(text);
    label->setObjectName(name);
    label->setFrameStyle(QFrame::StyledPanel | QFrame::Plain);
    label->setAlignment(alignment | Qt::AlignVCenter);
    label->setMargin(3);
    if (registers_) ofLabels_.push_back(label);
    return label;
}

QWidget* LabelPage::makeSheet() {
    auto* sheet = new QWidget;
    auto* grid = new QGridLayout(sheet);
    grid->setContentsMargins({});
    grid->setSpacing(0);
    constexpr const char16_t* kHeads[] = {u"用紙方向", u"横",           u"縦",
                                          u"用紙ｻｲｽﾞ", u"ﾏｰｼﾞﾝ(左:上)", u"ﾏｰｼﾞﾝ(右:下)",
                                          u"ﾗﾍﾞﾙ枚数", u"ﾗﾍﾞﾙｻｲｽﾞ",     u"ﾗﾍﾞﾙ間隔"};
    for (int i = 0; i < 9; ++i) {
        QLabel* head = caption(qPrintable(indexed("lblLabel", i)), QString::fromUtf16(kHeads[i]),
                               i < 3 ? Qt::AlignHCenter : Qt::AlignLeft);
        // The first three headings fill row 0 across the columns; the others go down column 0, so
        // heading 3 stands in row 1 and heading 8 in row 6.
        grid->addWidget(head, i < 3 ? 0 : i - 2, i < 3 ? i : 0);
    }
    const QString axes[] = {QStringLiteral("横"), QStringLiteral("縦")};
    constexpr int kMost[] = {PageSetup::kMostAcross, PageSetup::kMostDown};
    for (int axis = 0; axis < 2; ++axis) {
        const auto value = [&](const char* name) {
            return caption(qPrintable(indexed(name, axis)), {}, Qt::AlignRight);
        };
        const auto length = [&](const char* name, const char16_t* what) {
            return makeLengthEdit(qPrintable(indexed(name, axis)),
                                  QString::fromUtf16(what) + ' ' + axes[axis], false);
        };
        paper_[axis] = value("lblPaperSize");
        before_[axis] = value("lblMargin");
        behind_[axis] = value("lblMargin2");
        countText_[axis] = value("lblLabelNo");
        count_[axis] = new ValueBar(indexed("scrLabelNo", axis));
        count_[axis]->setAccessibleName(QStringLiteral("ﾗﾍﾞﾙ枚数 ") + axes[axis]);
        count_[axis]->setRange(1, kMost[axis]);
        count_[axis]->setPageStep(1);
        count_[axis]->setMinimumWidth(64);
        size_[axis] = length("txtLabelSize", u"ﾗﾍﾞﾙｻｲｽﾞ");
        gap_[axis] = length("txtLabelGap", u"ﾗﾍﾞﾙ間隔");

        auto* count = new QHBoxLayout;
        count->setSpacing(0);
        count->addWidget(count_[axis], 1);
        count->addWidget(countText_[axis]);
        countText_[axis]->setMinimumWidth(fontMetrics().horizontalAdvance(u'0') * 2 + 12);
        const int column = axis + 1;
        // The rows must keep the order of the headings: paper 1, margins 2 and 3, count 4, size 5,
        // gap 6. The increment comes before use, which leaves row 0 to the headings.
        int row = 0;
        for (QWidget* widget : {paper_[axis], before_[axis], behind_[axis]})
            grid->addWidget(widget, ++row, column);
        grid->addLayout(count, ++row, column);
        for (ByteLimitedEdit* box : {size_[axis], gap_[axis]}) {
            // Lifts any limit on the width, so that the box fills its grid column.
            box->setMaximumWidth(QWIDGETSIZE_MAX);
            grid->addWidget(box, ++row, column);
        }
        ofLabels_.insert(ofLabels_.end(), {count_[axis], size_[axis], gap_[axis]});
    }
    return sheet;
}

QWidget* LabelPage::makeKinds() {
    auto* area = new QWidget;
    auto* column = new QVBoxLayout(area);
    column->setContentsMargins({});
    unit_ = new QLabel;
    unit_->setObjectName("lblScaleMode");
    column->addWidget(unit_, 0, Qt::AlignRight);

    // What would end the name in the file, and more that has no place in one.
    constexpr TextLimit kName{32, false, ",:;()'!#$%&=-+*/[]{}<>.@\\"};
    kind_ = new QComboBox;
    kind_->setObjectName("cmbLabelName");
    kind_->setToolTip(QStringLiteral("ラベル選択"));
    kind_->setAccessibleName(QStringLiteral("ラベル選択"));
    kind_->setEditable(true);
    // The edit must be in place before the completer is taken away and the signals are
    // disconnected below, because setLineEdit is what sets these up for the new edit.
    kind_->setLineEdit(new ByteLimitedEdit("txtLabelName", kName));
    kind_->setInsertPolicy(QComboBox::NoInsert);
    // An editable combo box completes from its list by default, which would turn the start of a
    // new name into one that is already registered.
    kind_->setCompleter(nullptr);
    // The list would choose a kind whose name was typed in order to register another.
    disconnect(kind_->lineEdit(), &QLineEdit::editingFinished, kind_, nullptr);
    disconnect(kind_->lineEdit(), &QLineEdit::returnPressed, kind_, nullptr);
    column->addWidget(kind_);
    ofLabels_.push_back(kind_);

    register_ = new QPushButton(QStringLiteral("登録"));
    register_->setObjectName("btnLabelRegist");
    delete_ = new QPushButton(QStringLiteral("削除"));
    delete_->setObjectName("btnLabelDelete");
    auto* buttons = new QWidget;
    auto* row = new QHBoxLayout(buttons);
    row->setContentsMargins({});
    row->addStretch();
    for (QPushButton* button : {register_, delete_}) {
        // In a dialog, push buttons are automatic defaults, and Enter in a text box could press
        // one of them.
        button->setAutoDefault(false);
        row->addWidget(button);
    }
    column->addWidget(buttons);
    // The buttons exist in both uses, so connectBoxes need not tell them apart. They are shown
    // after they have a parent, as a widget without one would open as a window of its own.
    buttons->setVisible(registers_);
    if (registers_) {
        ofLabels_.insert(ofLabels_.end(), {unit_, register_, delete_});
        leadEnter({size_[0], size_[1], gap_[0], gap_[1], kind_->lineEdit(), register_},
                  Qt::TabFocusReason);
    }
    return area;
}

void LabelPage::connectBoxes() {
    // The clicked signal comes from the user and not from setChecked, so showing a setup does not
    // come back here as an edit. The same holds for activated of the combo box.
    connect(on_, &QCheckBox::clicked, this,
            [this](bool on) { change([&] { setup_.labels = on; }); });
    connect(kind_, &QComboBox::activated, this, &LabelPage::chooseKind);
    connect(register_, &QPushButton::clicked, this, &LabelPage::registerKind);
    connect(delete_, &QPushButton::clicked, this, [this] {
        const int index = kind_->currentIndex();
        // Deletes the chosen kind only while its name still stands in the box. If the user chose
        // one and then typed something else, nothing is removed. The index serves for both list
        // and kinds because listKinds fills the box in the order of names().
        if (index < 0 || kind_->currentText() != kind_->itemText(index)) return;
        kinds().remove(index);
        listKinds();
        Q_EMIT kindsEdited();
    });
    for (int axis = 0; axis < 2; ++axis) {
        connect(count_[axis], &QScrollBar::valueChanged, this, [this, axis](int count) {
            change([&] {
                setup_.labelCount[axis] = count;
                setup_.fitLabels(axis);
            });
        });
        // Connects a text box to its entry in setup_. The member pointer says whether that is a
        // size or a gap, and the inner lambdas copy axis, texts and box because they outlive this
        // loop.
        const auto follow = [&](ByteLimitedEdit* box, std::array<QString, 2> PageSetup::*texts) {
            connect(box, &ByteLimitedEdit::edited, this, [this, axis, texts](const QString& text) {
                change([&] {
                    (setup_.*texts)[axis] = text;
                    setup_.fitLabels(axis);
                });
            });
            connect(box, &QLineEdit::editingFinished, this, [this, axis, texts, box] {
                // Passing through a box without typing must not count as an edit of the page.
                if (!box->isModified()) return;
                change([&] {
                    QString& text = (setup_.*texts)[axis];
                    text = setup_.labelText(text);
                });
            });
        };
        follow(size_[axis], &PageSetup::labelSize);
        follow(gap_[axis], &PageSetup::labelGap);
    }
}

// Runs the work at once, so callers may capture by reference. The widgets are brought up to date
// before edited goes out, and listeners get the setup as fitLabels left it.
void LabelPage::change(const std::function<void()>& work) {
    work();
    setValue(setup_);
    Q_EMIT edited(setup_);
}

void LabelPage::setValue(const PageSetup& setup) {
    // The call from change passes setup_ itself, which needs no copy.
    if (&setup != &setup_) setup_ = setup;
    on_->setChecked(setup.labels);
    for (int axis = 0; axis < 2; ++axis) {
        paper_[axis]->setText(setup.size[axis]);
        before_[axis]->setText(setup.margins[axis]);
        // Margins are stored as left, top, right, bottom, so the far side of an axis lies two
        // places on.
        behind_[axis]->setText(setup.margins[axis + 2]);
        countText_[axis]->setNum(setup.labelCount[axis]);
        // Moving the bar would emit valueChanged and run change again from within this call. That
        // is also why the number beside it is set directly. The bar holds its value within its
        // range, while the text shows the count as it is.
        const QSignalBlocker quiet(count_[axis]);
        count_[axis]->setValue(setup.labelCount[axis]);
        size_[axis]->setValue(setup.labelSize[axis]);
        gap_[axis]->setValue(setup.labelGap[axis]);
    }
    unit_->setText(setup.unit == PageSetup::kInch ? QStringLiteral("(単位:ｲﾝﾁ)")
                                                  : QStringLiteral("(単位:ﾐﾘ)"));
    // The check box itself is not in ofLabels_, otherwise labels could not be switched on again.
    for (QWidget* widget : ofLabels_) widget->setEnabled(setup.labels);
    sample_->setValue(setup);
}

// ---- Kinds

// Read when they are wanted: their file may be on a share that does not answer, and most people
// come to a window for other pages.
LabelKinds& LabelPage::kinds() {
    if (!kinds_) kinds_.emplace(labelKindsFile(document_.settings()));
    return *kinds_;
}

void LabelPage::listKinds() {
    kind_->clear();
    kind_->addItems(kinds().names());
    // Adding to an empty combo box selects its first entry, which would look as if that kind were
    // in use. This does not emit activated, so the setup stays as it is.
    kind_->setCurrentIndex(-1);
    kind_->clearEditText();
}

void LabelPage::chooseKind(int index) {
    const auto kind = kinds().kind(index);
    if (!kind) return QApplication::beep();
    change([&] { setup_.show(kind->page, kind->unit, 0); });
}

// Of the dialog that the page is in, or will be.
QString LabelPage::messageTitle() const {
    return registers_ ? QStringLiteral("フォーム情報") : QStringLiteral("フォーム設定ウィザード");
}

// Adds the present setup as a new kind. Name, paper and labels are checked in that order, and the
// first fault is told and ends the attempt with nothing added. The kind reaches the file later, in
// saveKinds.
void LabelPage::registerKind() {
    const auto refuse = [this](const QString& why) {
        document_.questions().tell(Icon::kWarning, why, messageTitle());
    };
    const QString name = trimBlanks(kind_->currentText());
    // Focus moves before the message appears, so the user is back in the name box once it is
    // closed.
    if (name.isEmpty() || kinds().names().contains(name)) kind_->setFocus();
    if (name.isEmpty()) return refuse(QStringLiteral("ラベル名を入力して下さい。"));
    if (kinds().names().contains(name)) return refuse(QStringLiteral("ラベル名が重複しています。"));
    LabelKind kind;
    // The read functions fill kind.page and return the text of the fault, empty when there is
    // none. Labels are read only once the paper has been accepted.
    QString wrong = setup_.readPaper(kind.page, PageSetup::kLeastSide);
    if (wrong.isEmpty()) wrong = setup_.readLabels(kind.page);
    if (!wrong.isEmpty()) return refuse(wrong);
    kind.unit = setup_.unit == PageSetup::kInch ? PageSetup::kInch : PageSetup::kMm;
    if (setup_.isFree()) kind.freeSize = setup_.freeSize;
    kinds().add(name, kind);
    listKinds();
    Q_EMIT kindsEdited();
}

bool LabelPage::saveKinds() {
    if (document_.settings().get(keys::kLabelDefineFile).isEmpty()) {
        tellNoFile();
        return true;  // there is nowhere to keep them
    }
    // Kinds that were never read cannot have changed, so the file is not touched for someone who
    // did not open this page.
    if (!kinds_ || kinds_->save()) return true;
    document_.questions().tell(Icon::kCritical,
                               QStringLiteral("ラベル定義ファイルの書込みに失敗しました。"),
                               messageTitle());
    return false;
}

void LabelPage::tellNoFile() {
    document_.questions().tell(Icon::kWarning,
                               QStringLiteral("環境設定で、ラベル定義ファイルを指定して下さい。"),
                               messageTitle());
}

}  // namespace designer
