/*
 * Edits the properties of a grid field on a working copy of the document's record, with one tab
 * for the whole grid and one for a single column. The slider for the number of columns changes
 * columnCount_ alone; takeColumnCount() brings the columns into line when the column tab opens,
 * when widths are spread and before storing. Widgets on the column tab read and write whichever
 * column column_ points to. apply() stores nothing when the copy equals the document's record, and
 * otherwise checks the edit masks first. showGridDialog() is the way in and refuses grids without
 * columns or without a size.
 */
#include <QFormLayout>
#include <QTabWidget>
#include <cmath>
#include <functional>

#include "designer/document/edit_mask.h"
#include "designer/document/text_bytes.h"
#include "designer/document/units.h"
#include "designer/properties/field_choice.h"
#include "designer/properties/mask_page.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/record_changes.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/value_controls.h"
#include "designer/widgets/value_slider.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "グリッド";

// This and kSolidRules are separate bits of lineMode, so a value of 3 has both.
constexpr int kRulesWithDataOnly = 1;  // of the line mode
constexpr int kSolidRules = 2;
// Shares its member with the real places 0, 3 and 4. A column with several lines therefore has no
// room for its place, which is why the dialog remembers it in place_.
constexpr int kSeveralLines = 1;  // vertical places of texts
// Index of the page that the constructor adds second.
constexpr int kColumnTab = 1;
constexpr TextLimit kNameLimit{.bytes = 32, .characters = true};

constexpr ValueSlider::Label kPitch{u"ﾎﾟｲﾝﾄ", 128};
constexpr ValueSlider::Label kTenthPoints{u"ﾎﾟｲﾝﾄ", 0, 10, -1};
constexpr ValueSlider::Label kTenthMm{u"ﾐﾘ", 0, 10, 1};

struct LineType {
    int code;
    const char16_t* caption;
};
// The codes are what is stored; the order is what the user sees. Solid lines are sorted by width,
// so the codes jump: 0.1 mm is 15, 0.2 mm is 6 and 0.3 mm is 16. A new line needs an unused code,
// not the next place.
constexpr LineType kLineTypes[] = {
    {0, u"なし"},          {1, u"実線(１ﾋﾟｸｾﾙ)"}, {2, u"実線(２ﾋﾟｸｾﾙ)"}, {3, u"実線(３ﾋﾟｸｾﾙ)"},
    {4, u"実線(４ﾋﾟｸｾﾙ)"}, {5, u"実線(５ﾋﾟｸｾﾙ)"}, {15, u"実線(0.1mm)"},  {6, u"実線(0.2mm)"},
    {16, u"実線(0.3mm)"},  {7, u"実線(0.4mm)"},   {17, u"実線(0.5mm)"},  {8, u"実線(0.6mm)"},
    {18, u"実線(0.7mm)"},  {9, u"実線(0.8mm)"},   {19, u"実線(0.9mm)"},  {10, u"実線(1.0mm)"},
    {11, u"破線"},         {12, u"点線"},         {13, u"一点鎖線"},     {14, u"二点鎖線"}};

// Lengths as the canvas grid counts them: in characters or lines, or in millimetres.
struct LengthScale {
    int index;
    int pitch;  // 0.01 twip
    const char* unit;
    const char* pitchUnit;

    // Page step of a length slider, one pitch of the canvas grid in whole twips. A pitch of 14400
    // gives 144, and a pitch of 0 still gives 1, so that the slider moves.
    int page() const { return std::max(static_cast<int>(std::nearbyint(pitch / 100.0)), 1); }
    // Shows millimetres for the metric grids and also when there is no pitch to divide by: 1440
    // twips read 25.40mm. Otherwise the length is counted in pitches, so 720 twips at a pitch of
    // 14400 read 5.00, followed by the unit and the pitch.
    QString reading(int twips) const {
        constexpr int kLastMetric = 3;
        constexpr double kMmPerInch = 25.4;
        if (index <= kLastMetric || pitch <= 0)
            return QStringLiteral("%1mm").arg(twips * kMmPerInch / kTwipsPerInch, 0, 'f', 2);
        return QStringLiteral("%1%2/%3%4")
            .arg(twips * 100.0 / pitch, 0, 'f', 2)
            .arg(unit, pitchText(index), pitchUnit);
    }
};

// Fills a list anew when it has to offer other lines.
class LineList : public ChoiceList {
  public:
    LineList(const char* name, bool frame) : ChoiceList(name), frame_(frame) { offer(false); }

    void offer(bool solid) {
        // The test for an empty list is needed for the constructor, which asks for the state that
        // solid_ already has. Later calls with the same state leave the list as it is.
        if (count() > 0 && solid == solid_) return;
        solid_ = solid;
        // The first list goes by another object name while it offers the solid frames, so a search
        // for it by name depends on the state.
        if (frame_) setObjectName(solid ? "ListLineType3D" : "ListLineType(0)");
        clear();
        if (!solid) {
            for (const LineType& type : kLineTypes)
                add(type.code, QString::fromUtf16(type.caption));
        } else if (frame_) {
            // The code is the number of entries so far: 0.8 mm is 0 and 3.0 mm is 5. This list has
            // no entry for no line.
            for (const char* width : {"0.8", "1.0", "1.6", "1.9", "2.2", "3.0"})
                add(count(), QStringLiteral("約%1mm").arg(width));
        } else {
            add(0, "なし");
            add(1, "あり");
        }
    }

  private:
    const bool frame_;
    bool solid_ = false;
};

class GridDialog : public Dialog {
  public:
    GridDialog(Document& document, QWidget* parent);

  private:
    QWidget* gridPage();
    QWidget* rulesFrame();
    QWidget* columnPage();
    QWidget* fontFrame();
    QWidget* placeFrame();

    // Needs column_ below the number of columns. Code that changes the number sets column_ back to
    // 0.
    GridColumn& column() { return grid_.columns[static_cast<std::size_t>(column_)]; }
    // member: a value of the column that is shown.
    template <class Widget, class Member>
    void bindColumn(Widget* widget, Member member) {
        // std::invoke lets member be a pointer to a member of GridColumn or a function that
        // returns a reference into the column. The column is looked up at each call, so the
        // widgets follow column_ without being bound again.
        bind(
            widget, [this, member] { return std::invoke(member, column()); },
            [this, member](const auto& edited) { std::invoke(member, column()) = edited; });
    }
    template <class Member>
    void addColumnSlider(QFormLayout* form, const QString& caption, const char* bar,
                         const char* label, const ValueSlider::Range& range,
                         const ValueSlider::Label& reading, Member member) {
        auto* slider = new ValueSlider(bar, label, range, reading);
        bindColumn(slider, member);
        slider->addTo(form, caption);
    }

    void takeColumnCount();
    void spread();
    void setSolidRules(bool solid);
    void showState() override;
    bool masksAreComplete();
    bool apply() override;
    HelpTopic helpTopic() const override { return HelpTopic::kGrid; }

    Document& document_;
    ObjectRecord record_;
    // Refers into record_ and is used to initialise columnCount_, so the order of these three
    // members matters.
    GridContent& grid_ = record_.grid;
    int columnCount_;  // chosen; the columns follow when they are needed
    int column_ = 0;   // that is shown
    int place_ = 0;    // vertical place of the text, also while it has several lines
    const LengthScale across_;
    const LengthScale down_;

    QTabWidget* tabs_;
    std::array<LineList*, 3> rules_{};
    ValueSlider* columnNumber_ = nullptr;
    ValueSlider* columnWidth_ = nullptr;
    ChoiceList* vertical_ = nullptr;
};

GridDialog::GridDialog(Document& document, QWidget* parent)
    : Dialog(parent, "gridForm", "ｸﾞﾘｯﾄﾞﾌｨｰﾙﾄﾞ"),
      document_(document),
      record_(document.record()),
      columnCount_(static_cast<int>(grid_.columns.size())),
      across_{document.pageSettings().canvasGridIndexX,
              document.pageSettings().canvasGridPitch.width(), "桁", "CPI単位"},
      down_{document.pageSettings().canvasGridIndexY,
            document.pageSettings().canvasGridPitch.height(), "行", "LPI単位"},
      tabs_(new QTabWidget) {
    tabs_->setObjectName("SSActiveTabs1");
    tabs_->addTab(gridPage(), "全体");
    tabs_->addTab(columnPage(), "列情報");
    body()->addWidget(tabs_);
    // Connected after both pages are added. Adding the first page already changes the current tab,
    // and the handler would then run before the widgets of the column page exist.
    connect(tabs_, &QTabWidget::currentChanged, this, [this](int tab) {
        if (tab == kColumnTab) {
            // The column page needs the chosen number of columns to exist, and it opens at the
            // first one.
            takeColumnCount();
            column_ = 0;
        }
        refresh();
    });
    addButtons({kOk, kCancel, kApply, kHelp});
    refresh();
}

// ---- The whole grid

QWidget* GridDialog::gridPage() {
    auto* page = new QWidget;
    auto* all = new QVBoxLayout(page);
    auto* columns = new QHBoxLayout;
    all->addLayout(columns);
    auto* left = new QVBoxLayout;
    columns->addLayout(left);
    columns->addWidget(rulesFrame(), 0, Qt::AlignTop);

    auto* form = new QFormLayout;
    left->addLayout(form);
    auto* count = new ValueSlider("HScrollCols", "LabelCols", {1, 50, 10}, {u"列"});
    // Binds to the plain number and not to the columns. Moving the slider from 5 to 1 and back to
    // 5 therefore costs no column its settings.
    bind(count, columnCount_);
    count->addTo(form, "列数");
    auto* rows = new ValueSlider("HScrollRows", "LabelRows", {1, 100, 10}, {u"行"});
    bind(rows, grid_.rows);
    rows->addTo(form, "行数");

    // Adds a length slider for one side of the field. The last argument is the value of
    // grid_.vertical for which the columns lie along this side: the width for horizontal writing,
    // the height for vertical. Changing that side spreads the columns anew, while changing the
    // other one leaves them alone.
    const auto addSide = [&](const char* title, const char* bar, const char* label,
                             const LengthScale& ruler, int& side, int vertical) {
        auto* frame = new QGroupBox(title);
        auto* slider = new ValueSlider(bar, label, {1, 32767, ruler.page()}, {});
        // The scale is copied into the lambda, which is called long after this function has
        // returned.
        slider->setReading([ruler](int twips) { return ruler.reading(twips); });
        bind(
            slider, [&side] { return side; },
            [this, &side, vertical](int twips) {
                side = twips;
                if (grid_.vertical == vertical) spread();
            });
        (new QVBoxLayout(frame))->addWidget(slider);
        left->addWidget(frame);
    };
    addSide("ﾌｨｰﾙﾄﾞ幅指定", "HScrollFwidth", "LabelFWidth(0)", across_, record_.width, 0);
    addSide("ﾌｨｰﾙﾄﾞ高指定", "HScrollFheight", "LabelFHeight(0)", down_, record_.height, 1);

    auto* vertical = new CheckBox("chkVertical", "縦書き");
    bind(
        vertical, [this] { return grid_.vertical; },
        [this](int on) {
            grid_.vertical = on;
            // The columns now lie along the other side, so their widths have to be shared out
            // again.
            spread();
        });
    left->addWidget(vertical);

    // Forms of variable length run no queries, but keep them.
    auto* query = new ByteLimitedText("txtGridQuery", {kFieldPartBytes});
    // The box is disabled and left unbound for such forms, so the query in record_ can't be
    // changed from here.
    query->setEnabled(!document_.isVariable());
    if (!document_.isVariable()) bind(query, record_.field.query);
    auto* queryForm = new QFormLayout;
    queryForm->setRowWrapPolicy(QFormLayout::WrapAllRows);
    addRow(queryForm, "ｸｴﾘｰ", query);
    all->addLayout(queryForm, 1);
    return page;
}

QWidget* GridDialog::rulesFrame() {
    auto* frame = new QGroupBox("罫線の種類");
    auto* form = new QFormLayout(frame);
    auto* solid = new CheckBox("chk3D", "罫線を3Dにする");
    bind(
        solid, [this] { return (grid_.lineMode & kSolidRules) != 0; },
        [this](int on) { setSolidRules(on != 0); });
    form->addRow(solid);
    const char* captions[] = {"枠線", "横罫線", "縦罫線"};
    for (std::size_t i = 0; i < rules_.size(); ++i) {
        const QByteArray name = "ListLineType(" + QByteArray::number(static_cast<int>(i)) + ')';
        rules_[i] = new LineList(name, i == 0);
        // The list has to offer the right set of lines before its stored code is bound, because
        // the same code means different lines in the two sets.
        rules_[i]->offer((grid_.lineMode & kSolidRules) != 0);
        bind(rules_[i], grid_.lineType[i]);
        addRow(form, captions[i], rules_[i]);
    }
    auto* withData = new CheckBox("chkLineMode", "ﾃﾞｰﾀ設定行のみ罫線を描画");
    bind(
        withData, [this] { return grid_.lineMode & kRulesWithDataOnly; },
        [this](int on) {
            // Clears the bit and sets it again if wanted, which leaves the bit for solid rules
            // alone: 3 becomes 2 when the box is cleared.
            grid_.lineMode = (grid_.lineMode & ~kRulesWithDataOnly) | (on ? kRulesWithDataOnly : 0);
        });
    form->addRow(withData);
    return frame;
}

// All rules are chosen anew. 0 is none, and the thinnest of the solid frames.
void GridDialog::setSolidRules(bool solid) {
    grid_.lineMode = (grid_.lineMode & ~kSolidRules) | (solid ? kSolidRules : 0);
    // The old codes would mean something else in the new lists: 2 is a line of two pixels among
    // the flat ones and about 1.6 mm among the solid frames.
    grid_.lineType = {};
    for (LineList* list : rules_) list->offer(solid);
}

// Brings the columns to the chosen number. Nothing happens when the number is unchanged, so widths
// set by hand survive a visit to the other tab. The shown column goes back to the first, as its
// index might lie past the end of a shorter list, and the number slider gets the new upper end.
void GridDialog::takeColumnCount() {
    if (columnCount_ == static_cast<int>(grid_.columns.size())) return;
    setGridColumnCount(grid_, columnCount_);
    fitGridColumns(grid_, record_.width, record_.height);
    column_ = 0;
    columnNumber_->setRange({1, columnCount_, 10});
}

// A pending number of columns has to be taken over first, or the space would be shared among the
// old ones. Widths that were set by hand are lost here.
void GridDialog::spread() {
    takeColumnCount();
    spreadGridColumns(grid_, record_.width, record_.height);
    column_ = 0;
}

// ---- One column

QWidget* GridDialog::columnPage() {
    auto* page = new QWidget;
    auto* all = new QVBoxLayout(page);
    auto* head = new QFormLayout;
    all->addLayout(head);
    columnNumber_ = new ValueSlider("HScrollColNo", "LabelColNo", {1, columnCount_, 10}, {u"列目"});
    // The slider counts from 1 and column_ from 0.
    bind(
        columnNumber_, [this] { return column_ + 1; },
        [this](int number) { column_ = number - 1; });
    columnNumber_->addTo(head, "列指定");
    auto* name = new ByteLimitedEdit("txtColName", kNameLimit);
    bindColumn(name, &GridColumn::name);
    addRow(head, "列名", name);

    auto* halves = new QHBoxLayout;
    all->addLayout(halves);
    auto* left = new QVBoxLayout;
    auto* right = new QVBoxLayout;
    halves->addLayout(left);
    halves->addLayout(right);
    left->addWidget(fontFrame());
    left->addWidget(placeFrame());
    auto* maskFrame = new QGroupBox("編集子");
    auto* mask = new MaskPage(MaskPage::Style::kFrame);
    bindColumn(mask, &GridColumn::format);
    (new QVBoxLayout(maskFrame))->addWidget(mask);
    right->addWidget(maskFrame);
    right->addStretch();
    return page;
}

QWidget* GridDialog::fontFrame() {
    auto* frame = new QGroupBox("ﾌｫﾝﾄ");
    auto* form = new QFormLayout(frame);
    // Turns a member of GridFont into a function that reaches it through the column. It returns a
    // reference, so bindColumn() can both read and assign through it.
    const auto font = [](int GridFont::*member) {
        return [member](GridColumn& column) -> int& { return column.font.*member; };
    };
    auto* face = new ChoiceList("ComboScreenFont");
    // Keeps long font names from widening the page; the list asks for room for about twelve
    // characters instead.
    face->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    face->setMinimumContentsLength(12);
    face->showRowsOf(document_.fonts().model());
    bindColumn(face, font(&GridFont::fontNo));
    addRow(form, "ﾌｫﾝﾄ名称", face);
    addColumnSlider(form, "ﾌｫﾝﾄｻｲｽﾞ", "HScrollFontsize", "LabelFontsize", {1, 200, 10, 0, 10},
                    kTenthPoints, font(&GridFont::fontSize));
    addColumnSlider(form, "ﾌｫﾝﾄ横幅拡大率", "HScrollYokobai", "LabelYokobai", {25, 400, 25}, {u"%"},
                    font(&GridFont::fontScale));
    addColumnSlider(form, "文字ﾋﾟｯﾁ", "HScrollCharpitch", "LabelCharpitch", {-100, 100, 25, 128},
                    kPitch, font(&GridFont::charPitch));
    addColumnSlider(form, "行ﾋﾟｯﾁ", "HScrollLinepitch", "LabelLinePitch", {-100, 100, 25, 128},
                    kPitch, &GridColumn::linePitch);
    auto* italic = new CheckBox("CheckItalic", "ｲﾀﾘｯｸ");
    bindColumn(italic, font(&GridFont::italic));
    auto* bold = new CheckBox("CheckBold", "ﾎﾞｰﾙﾄﾞ");
    bindColumn(bold, font(&GridFont::bold));
    auto* row = new QHBoxLayout;
    row->addWidget(italic);
    row->addWidget(bold);
    form->addRow(row);
    return frame;
}

QWidget* GridDialog::placeFrame() {
    auto* frame = new QGroupBox("配置");
    auto* form = new QFormLayout(frame);
    columnWidth_ =
        new ValueSlider("HScrollColWidth", "LabelColwidth(0)", {1, 23040, across_.page()}, {});
    columnWidth_->setReading([ruler = across_](int twips) { return ruler.reading(twips); });
    // Not bound straight to the member, because setting a width also needs the size of the whole
    // field and the other columns.
    bind(
        columnWidth_, [this] { return column().width; },
        [this](int twips) {
            setGridColumnWidth(grid_, column_, twips, record_.width, record_.height);
        });
    columnWidth_->addTo(form, "列幅");

    auto* across = new ChoiceList("cmbAlignment", {u"左寄せ", u"右寄せ", u"中央揃え", u"均等割付"});
    bindColumn(across, &GridColumn::align);
    addRow(form, "文字配置(横)", across);
    vertical_ = new ChoiceList("cmbAlnV");
    // The codes are given one by one because 1 stands for several lines and is not offered as a
    // place.
    vertical_->add(0, "上詰め");
    vertical_->add(3, "中央揃え");
    vertical_->add(4, "下詰め");
    bind(
        vertical_,
        [this] {
            if (column().verticalAlign != kSeveralLines) place_ = column().verticalAlign;
            return place_;
        },
        [this](int place) { column().verticalAlign = place; });
    addRow(form, "文字配置(縦)", vertical_);
    auto* severalLines = new CheckBox("chkMultiline", "ﾏﾙﾁﾗｲﾝ");
    bind(
        severalLines, [this] { return column().verticalAlign == kSeveralLines; },
        [this](int on) { column().verticalAlign = on ? kSeveralLines : place_; });
    form->addRow(severalLines);

    auto* wrap = new ValueSlider("HScrollColMgn", "LabelColMgn", {0, 100, 10}, {});
    // Stored as positive tenths and shown as a reduction: 25 reads -2.5, while 0 has no sign.
    wrap->setReading([](int tenths) {
        return tenths == 0 ? QStringLiteral("0ﾐﾘ")
                           : QStringLiteral("-%1ﾐﾘ").arg(tenths / 10.0, 0, 'f', 1);
    });
    bindColumn(wrap, &GridColumn::wrapAdjust);
    wrap->addTo(form, "改行幅の調整");
    form->addRow(new QLabel("文字位置の微調整"));
    addColumnSlider(form, "横", "HScrollMgx", "LabelFieldX", {-500, 500, 10}, kTenthMm,
                    &GridColumn::offsetX);
    addColumnSlider(form, "縦", "HScrollMgy", "LabelFieldY", {-500, 500, 10}, kTenthMm,
                    &GridColumn::offsetY);
    return frame;
}

void GridDialog::showState() {
    // The width can be set for all columns but the last: with three columns, index 1 passes as 2 <
    // 3, and index 2 does not. A single column has no width to set either.
    columnWidth_->setEnabled(column_ + 1 < static_cast<int>(grid_.columns.size()));
    // A place can't be chosen while the column has several lines, since both use the same member.
    vertical_->setEnabled(column().verticalAlign != kSeveralLines);
}

// ---- Taking over

bool GridDialog::masksAreComplete() {
    const auto& before = document_.record().grid.columns;
    for (std::size_t i = 0; i < grid_.columns.size(); ++i) {
        const QString& mask = grid_.columns[i].format;
        const bool touched = i >= before.size() || mask != before[i].format;
        const auto show = [&] {
            tabs_->setCurrentIndex(kColumnTab);  // at the first column
            // Has to follow the change of tab, whose handler sets column_ to 0.
            column_ = static_cast<int>(i);
            refresh();
            enterBox("TextGridFormat");
        };
        if (trimBlanks(mask).isEmpty()) {
            // Shown before the message, so that the user sees the column it speaks of.
            show();
            document_.questions().tell(
                Questions::Icon::kWarning,
                QStringLiteral("%1列目の編集子を設定して下さい。").arg(i + 1), kMessageTitle);
            return false;
        }
        // When the user declines to correct the mask, the loop goes on and the mask is kept as
        // typed.
        if (touched && !isEditMask(mask) &&
            offerToCorrectMask(document_.questions(), kMessageTitle)) {
            show();
            return false;
        }
    }
    return true;
}

bool GridDialog::apply() {
    // Comes first because a changed number of columns is not yet in record_. Without it the
    // comparison below would find no difference and the new number would be dropped.
    takeColumnCount();
    // With nothing changed this counts as success, without checking masks or storing.
    if (record_ == document_.record()) return true;
    if (!masksAreComplete()) return false;
    const FieldInfo& now = document_.record().field;
    // An untouched query keeps its blanks as stored; just an edited one is trimmed.
    if (record_.field.query != now.query) record_.field.query = trimBlanks(record_.field.query);
    return storeObject(document_, record_, {},
                       {"グリッド情報の更新に失敗しました。", kMessageTitle});
}

}  // namespace

void showGridDialog(Document& document, QWidget* parent) {
    const ObjectRecord& record = document.record();
    Questions& questions = document.questions();
    // The dialog shows a column from the start, and column() would index an empty list.
    if (record.grid.columns.empty())
        return questions.tell(Questions::Icon::kCritical, "ｸﾞﾘｯﾄﾞのﾌﾟﾛﾊﾟﾃｨが不正です。",
                              kMessageTitle);
    // Both sides have to be at least 1, which is also the lower end of their sliders.
    if (record.width < 1 || record.height < 1)
        return questions.tell(Questions::Icon::kWarning,
                              "グリッドのサイズを正しく設定して下さい。");
    GridDialog(document, parent).exec();
}

}  // namespace designer
