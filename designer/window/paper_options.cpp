/*
 * Two editors for paper measures and the length box that both use. Each editor keeps its own copy
 * of the values: an edit is written into it through the pointers of lengthsOf() and the whole copy
 * goes out with edited(), while setValue() takes values in and show() puts them into the boxes.
 * Areas on standard papers are held in twips and converted to hundredths of a millimetre for
 * display; the user's own sizes stay in hundredths of their own unit, millimetre or inch.
 */
#include "designer/window/paper_options.h"

#include <QFormLayout>
#include <QHBoxLayout>
#include <QSignalBlocker>
#include <QVBoxLayout>
#include <cmath>

#include "designer/document/units.h"
#include "designer/widgets/value_controls.h"
#include "desktop/digit_keys.h"

namespace designer {
namespace {

int toMm100(int twips) {
    constexpr int kMm100PerInch = 2540;
    // A twip is 1/1440 inch, so 720 twips give 1270, or 12.70 mm. The double keeps the product
    // from overflowing and leaves the rounding to the end.
    return static_cast<int>(std::lround(double{kMm100PerInch} * twips / kTwipsPerInch));
}

// The lengths of an area or size, in the order that the boxes have.
std::array<int*, 4> lengthsOf(PrintArea& area) {
    // These point into the caller's object, so they serve for reading and writing, but only while
    // it lives.
    return {&area.margin.rx(), &area.margin.ry(), &area.size.rwidth(), &area.size.rheight()};
}
std::array<int*, 6> lengthsOf(FreeSize& size) {
    // Width and height of the area stand four places behind those of the paper; the handler in
    // FreeSizeEditor counts on that.
    return {&size.paper.rwidth(), &size.paper.rheight(), &size.margin.rx(),
            &size.margin.ry(),    &size.area.rwidth(),   &size.area.rheight()};
}

QComboBox* makeOrientation(const char* name) {
    auto* const list = new QComboBox;
    list->setObjectName(name);
    list->addItems({QStringLiteral("縦置き"), QStringLiteral("横置き")});
    return list;
}

}  // namespace

LengthBox::LengthBox(const char* name) {
    setObjectName(name);
    setRange(0, 9999.99);
    setAlignment(Qt::AlignRight);
    setInMm(true);
    ox::typeDigits(this);
    // Rounds instead of cutting off, for 1.15 * 100 is slightly below 115 in a double and would
    // become 114.
    connect(this, &QDoubleSpinBox::valueChanged, this,
            [this](double value) { Q_EMIT edited(static_cast<int>(std::lround(value * 100))); });
}

// Both leave alone what is already so, for it may be half typed.
void LengthBox::setInMm(bool inMm) {
    const QString unit = inMm ? " mm" : " inch";
    if (unit != suffix()) setSuffix(unit);
}

void LengthBox::setValue(int hundredths) {
    // When "12." has been typed the value is already 12, so a 1200 that comes back from the edit
    // changes nothing and the point stays.
    if (std::lround(value() * 100) == hundredths) return;
    // edited() reports what the user does, not what the program sets.
    const QSignalBlocker quiet(this);
    QDoubleSpinBox::setValue(hundredths / 100.0);
}

// ---- Standard papers

PrintAreaEditor::PrintAreaEditor()
    : paper_(new QComboBox), orientation_(makeOrientation("ComboAreaOrient")) {
    paper_->setObjectName("ComboAreaPaper");
    for (const Paper& paper : papers().first(kLastStandardPaper)) paper_->addItem(paper.name);
    auto* const form = new QFormLayout(this);
    form->setContentsMargins({});
    form->addRow(QStringLiteral("用紙"), paper_);
    form->addRow(QStringLiteral("方向"), orientation_);
    const char16_t* const captions[] = {u"左余白", u"上余白", u"描画領域の幅", u"描画領域の高さ"};
    for (std::size_t i = 0; i < lengths_.size(); ++i) {
        lengths_[i] = new LengthBox("TextArea");
        form->addRow(QString::fromUtf16(captions[i]), lengths_[i]);
        // shown() is asked at the time of the edit, so the length goes to the paper and
        // orientation chosen then.
        connect(lengths_[i], &LengthBox::edited, this, [this, i](int hundredths) {
            *lengthsOf(shown())[i] = twipsFromMm100(hundredths);
            Q_EMIT edited(areas_);
        });
    }
    // Connected only now, because filling a list already changes its index and show() needs the
    // length boxes. Setting the index below then runs show() for the first time.
    for (QComboBox* const list : {paper_, orientation_})
        connect(list, &QComboBox::currentIndexChanged, this, &PrintAreaEditor::show);
    paper_->setCurrentIndex(4);
}

void PrintAreaEditor::setValue(const DesignerOptions::PrintAreas& areas) {
    areas_ = areas;
    show();
}

// Hides QWidget::show(): it fills the boxes and has nothing to do with visibility.
void PrintAreaEditor::show() {
    for (std::size_t i = 0; i < lengths_.size(); ++i)
        lengths_[i]->setValue(toMm100(*lengthsOf(shown())[i]));
}

// ---- Sizes of the user's own

FreeSizeEditor::FreeSizeEditor()
    : list_(new QListWidget),
      add_(new QPushButton(QStringLiteral("追加"))),
      remove_(new QPushButton(QStringLiteral("削除"))),
      size_(new QWidget),
      name_(new QLineEdit),
      unit_(new QComboBox),
      orientation_(makeOrientation("ComboFreeOrient")) {
    list_->setObjectName("ListFreeSize");
    add_->setObjectName("CommandFreeAdd");
    remove_->setObjectName("CommandFreeDelete");
    name_->setObjectName("TextFreeName");
    name_->setMaxLength(64);
    unit_->setObjectName("ComboFreeUnit");
    unit_->addItems({"mm", "inch"});
    // Within a dialog a push button may otherwise take Enter for itself, even while the name is
    // being typed.
    add_->setAutoDefault(false);
    remove_->setAutoDefault(false);

    auto* const form = new QFormLayout(size_);
    form->setContentsMargins({});
    form->addRow(QStringLiteral("名称"), name_);
    form->addRow(QStringLiteral("単位"), unit_);
    form->addRow(QStringLiteral("方向"), orientation_);
    const char16_t* const captions[] = {u"用紙の幅", u"用紙の高さ",   u"左余白",
                                        u"上余白",   u"描画領域の幅", u"描画領域の高さ"};
    for (std::size_t i = 0; i < lengths_.size(); ++i) {
        lengths_[i] = new LengthBox("TextFree");
        form->addRow(QString::fromUtf16(captions[i]), lengths_[i]);
        connect(lengths_[i], &LengthBox::edited, this, [this, i](int hundredths) {
            // Indices 0 and 1 are the paper's width and height. Widening the paper from 21000 to
            // 22000 takes an area of 19000 to 20000, so 1000 remain on the right. The area has to
            // change first, while the old paper length is still there to subtract.
            change([&](FreeSize& size) {
                const auto lengths = lengthsOf(size);
                // The area grows with its paper, so that the margin behind it stays.
                if (i < 2) *lengths[i + 4] += hundredths - *lengths[i];
                *lengths[i] = hundredths;
            });
        });
    }
    auto* const buttons = new QHBoxLayout;
    buttons->addWidget(add_);
    buttons->addWidget(remove_);
    auto* const left = new QVBoxLayout;
    left->addWidget(list_, 1);
    left->addLayout(buttons);
    auto* const row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->addLayout(left, 1);
    row->addWidget(size_, 1);

    connect(list_, &QListWidget::currentRowChanged, this, &FreeSizeEditor::show);
    connect(add_, &QPushButton::clicked, this, &FreeSizeEditor::add);
    connect(remove_, &QPushButton::clicked, this, &FreeSizeEditor::remove);
    // Without a chosen row show() disables these boxes, so there is a current item here.
    connect(name_, &QLineEdit::textEdited, this, [this](const QString& name) {
        change([&](FreeSize& size) { size.name = name; });
        list_->currentItem()->setText(name);
    });
    // Changing the unit converts the lengths as well, so the boxes have to be filled again.
    connect(unit_, &QComboBox::activated, this, [this](int index) {
        change([&](FreeSize& size) { turnUnit(size, index == 0); });
        show();
    });
    connect(orientation_, &QComboBox::activated, this,
            [this](int index) { change([&](FreeSize& size) { size.landscape = index == 1; }); });
}

void FreeSizeEditor::setValue(const std::vector<FreeSize>& sizes) {
    // The same sizes once more, as after an edit made here: the chosen row stays, and only the
    // boxes are brought up to date.
    if (sizes == sizes_ && list_->count() == static_cast<int>(sizes.size())) return show();
    sizes_ = sizes;
    // Filling the list moves its current row, which would run show() halfway; it is called once at
    // the end instead.
    const QSignalBlocker quiet(list_);
    list_->clear();
    for (const FreeSize& size : sizes_) list_->addItem(size.name);
    list_->setCurrentRow(sizes_.empty() ? -1 : 0);
    show();
}

// Starts no round of edits: setText() does not emit textEdited, setCurrentIndex() does not emit
// activated, and LengthBox blocks its own signal.
void FreeSizeEditor::show() {
    const int row = list_->currentRow();
    add_->setEnabled(sizes_.size() < kMaxFreeSizes);
    remove_->setEnabled(row >= 0);
    size_->setEnabled(row >= 0);
    // With no row chosen, the disabled boxes show a default size.
    FreeSize size = row >= 0 ? sizes_[row] : FreeSize{};
    // Setting an equal text would throw the cursor to the end while the user types.
    if (name_->text() != size.name) name_->setText(size.name);
    unit_->setCurrentIndex(size.inMm ? 0 : 1);
    orientation_->setCurrentIndex(size.landscape ? 1 : 0);
    for (std::size_t i = 0; i < lengths_.size(); ++i) {
        lengths_[i]->setInMm(size.inMm);
        lengths_[i]->setValue(*lengthsOf(size)[i]);
    }
}

void FreeSizeEditor::change(const std::function<void(FreeSize&)>& work) {
    const int row = list_->currentRow();
    // Without a chosen row nothing changes and nothing is emitted.
    if (row < 0) return;
    work(sizes_[row]);
    Q_EMIT edited(sizes_);
}

// There and back again it is what it was, not what two roundings make of it.
void FreeSizeEditor::turnUnit(FreeSize& size, bool inMm) {
    if (size.inMm == inMm) return;
    const FreeSize before = size;
    // Rounded to hundredths, 1.00 mm becomes 0.04 inch, and that would turn back into 1.02 mm. If
    // the size is still exactly what the last turn made, the one before it is put back; after any
    // edit in between it is converted anew.
    if (size == turned_)
        size = turnedFrom_;
    else
        setUnit(size, inMm);
    // Stored after putting back too, so the pair also serves the next turn.
    turned_ = size;
    turnedFrom_ = before;
}

void FreeSizeEditor::select(std::size_t size) {
    list_->setCurrentRow(static_cast<int>(size));
}

void FreeSizeEditor::add() {
    FreeSize size;
    size.name = QStringLiteral("ﾕｰｻﾞｰ定義%1").arg(sizes_.size() + 1);
    // A sheet of 210 by 297 mm with 10 mm free on each side: 21000 - 2 * 1000 = 19000 and 29700 -
    // 2 * 1000 = 27700.
    size.paper = {21000, 29700};
    size.margin = {1000, 1000};
    size.area = {19000, 27700};
    // The size has to be in sizes_ before the row is set, for that runs show(), which reads it by
    // row.
    sizes_.push_back(size);
    list_->addItem(size.name);
    list_->setCurrentRow(list_->count() - 1);
    name_->setFocus();
    name_->selectAll();
    Q_EMIT edited(sizes_);
}

void FreeSizeEditor::remove() {
    const int row = list_->currentRow();
    // Needs a chosen row; show() enables the button only when there is one.
    sizes_.erase(sizes_.begin() + row);
    {
        // Taking the item out moves the current row. Its signal is held back, and show() runs once
        // the list and sizes_ agree again. takeItem() gives the item away, so it is deleted here.
        const QSignalBlocker quiet(list_);
        delete list_->takeItem(row);
    }
    show();
    Q_EMIT edited(sizes_);
}

}  // namespace designer
