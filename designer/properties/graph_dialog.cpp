/*
 * Edits the properties of a graph on a working copy of the document's record, spread over tabs.
 * The widgets are bound to record_, so the document stays unchanged until apply() rounds the
 * edited axis numbers and stores the copy. The table of values is an exception: its dialog works
 * on the same graph_ and stores at once through a callback, leaving out the wall and floor fills.
 * Two tabs hold a stack with one page for scatter graphs and one for the other kinds, and
 * showState() picks the page and adapts ranges and samples. showGraphDialog() is the way in and
 * turns away graphs that the dialog could not index.
 */
#include <QFormLayout>
#include <QStackedWidget>
#include <QTabWidget>
#include <cmath>

#include "designer/properties/field_choice.h"
#include "designer/properties/fill_dialog.h"
#include "designer/properties/graph_data_dialog.h"
#include "designer/properties/object_dialogs.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/value_controls.h"
#include "designer/widgets/value_slider.h"

namespace designer {
namespace {

constexpr int kSolidBars[] = {8, 9};  // kinds that have a wall and a floor
constexpr int kSmallestFont = 5;      // points of the first size
constexpr int kLargestFont = 30;
constexpr TextLimit kNameLimit{.bytes = 20, .characters = true};
constexpr TextLimit kUnitLimit{.bytes = 10, .characters = true};
constexpr QSize kFillSize(97, 23);
constexpr char kRefused[] = "グラフ情報の更新に失敗しました。";

ChoiceList* colourList(const char* name) {
    return new ChoiceList(name, {u"黒", u"白", u"赤", u"緑", u"青", u"黄", u"紫", u"水色",
                                 u"明るい灰色", u"灰色", u"暗い灰色"});
}

// The two structs hold the same values in a different order, and both initialisers go by position.
// Moving a member in either struct would mix up values here without an error as long as the types
// still fit.
FillLook toLook(const GraphFill& fill) {
    return {fill.fill,      fill.foreColour,  fill.backColour, fill.gradColors,
            fill.gradShade, fill.gradVariant, fill.gradColor1, fill.gradColor2,
            fill.hue,       fill.lightness,   fill.saturation};
}

GraphFill toGraphFill(const FillLook& look) {
    return {look.fill,       look.foreColour, look.backColour, look.hue,
            look.lightness,  look.saturation, look.gradColors, look.gradShade,
            look.gradColor1, look.gradColor2, look.gradVariant};
}

// Scales are drawn in whole numbers. Others that a form has stay until somebody changes them.
void roundAxis(GraphAxis& axis, const GraphAxis& stored) {
    // The comparison with the stored axis decides whether a value was edited: a stored step of 0.5
    // that nobody touched stays 0.5. With the default rounding mode halves go to the even
    // neighbour, so 2.5 becomes 2 and 3.5 becomes 4.
    for (double GraphAxis::*value : {&GraphAxis::minimum, &GraphAxis::maximum, &GraphAxis::step})
        if (axis.*value != stored.*value) axis.*value = std::nearbyint(axis.*value);
}

// Works on a copy of the record, so leaving the dialog without applying drops the edits. The
// indexes series_ and item_ count from 0, while the sliders that choose them count from 1.
class GraphDialog : public Dialog {
  public:
    GraphDialog(Document& document, QWidget* parent);

  private:
    QWidget* pageOf(QWidget* frame);
    QWidget* generalPage();
    QWidget* fillFrame();
    QWidget* itemPage();
    QWidget* seriesPage();
    QWidget* scatterPage();
    QWidget* axisFrame(const QString& title, int number, GraphAxis& axis, GraphFont& font);
    void addFont(QFormLayout* form, const char* faceName, const char* sizeName, GraphFont& font);
    ValueSlider* addCount(QFormLayout* form, const QString& caption, const char* bar,
                          const char* label, int least, int most);

    // Needs series_ below the size of the vector. The constructor makes sure that there is a
    // series, and a change of the count sets series_ back to 0.
    GraphSeries& series() { return graph_.series[static_cast<std::size_t>(series_)]; }
    // Must not be called while there are no items, which is allowed here, unlike for series.
    GraphItem& item() { return graph_.items[static_cast<std::size_t>(item_)]; }
    // Binds a widget to a member of whichever series is shown. The series is looked up at each
    // call, so moving the number slider makes the same widget read and write another series.
    template <class Widget, class Member>
    void bindSeries(QFormLayout* form, const QString& caption, Widget* widget, Member member) {
        bind(
            widget, [this, member] { return series().*member; },
            [this, member](const auto& edited) { series().*member = edited; });
        addRow(form, caption, widget);
    }
    // Like bindSeries(), but reading gives an empty value when there is no item. Writing has no
    // such check and relies on showState() disabling the group around these widgets.
    template <class Widget, class Value>
    void bindItem(QFormLayout* form, const QString& caption, Widget* widget,
                  Value GraphItem::*member) {
        bind(
            widget, [this, member] { return graph_.itemCount > 0 ? item().*member : Value(); },
            [this, member](const auto& edited) { item().*member = edited; });
        addRow(form, caption, widget);
    }

    bool hasWalls() const {
        return std::ranges::find(kSolidBars, graph_.kind) != std::end(kSolidBars);
    }
    void editFill(GraphFill& fill);
    void editValues();
    void showState() override;
    bool apply() override;
    HelpTopic helpTopic() const override { return HelpTopic::kGraph; }

    Document& document_;
    SamplePainter samples_;
    ObjectRecord record_;
    // Refers into record_, which therefore has to be declared first.
    GraphInfo& graph_ = record_.graph;
    int series_ = 0;  // that are shown
    int item_ = 0;

    QWidget* fills_ = nullptr;
    QLabel* wall_ = nullptr;
    QLabel* floor_ = nullptr;
    ValueSlider* seriesNumber_ = nullptr;
    ValueSlider* itemNumber_ = nullptr;
    QWidget* ofItem_ = nullptr;
    QStackedWidget* itemsOrPoints_;
    QStackedWidget* seriesOrXAxis_;
};

// A frame with the margins that a tab gives its pages, and the graph in the room below.
QWidget* GraphDialog::pageOf(QWidget* frame) {
    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    column->addWidget(frame);
    // The painter reads record_ when it is called, so the sample shows the edits made so far and
    // not the stored graph.
    column->addWidget(newSample([this](QSize size) { return samples_.fitted(record_, size); }));
    return page;
}

GraphDialog::GraphDialog(Document& document, QWidget* parent)
    : Dialog(parent, "graphForm", "ｸﾞﾗﾌ"),
      document_(document),
      samples_(document, devicePixelRatioF()),
      record_(document.record()),
      itemsOrPoints_(new QStackedWidget),
      seriesOrXAxis_(new QStackedWidget) {
    // A scatter graph does not say how many series it would have.
    if (graph_.series.empty()) graph_.setSeriesCount(1);
    auto* tabs = new QTabWidget;
    tabs->setObjectName("SSActiveTabs1");
    body()->addWidget(tabs);
    tabs->addTab(generalPage(), "全体");
    tabs->addTab(pageOf(axisFrame("数値軸情報", 0, graph_.valueAxis, graph_.valueFont)), "数値軸");
    // The order in both stacks matters: showState() uses the scatter flag as the index, so page 0
    // is for the other kinds and page 1 for scatter graphs.
    itemsOrPoints_->addWidget(pageOf(itemPage()));
    itemsOrPoints_->addWidget(pageOf(scatterPage()));
    tabs->addTab(itemsOrPoints_, "項目/散布図");
    auto* series = new QWidget;  // the fullest page
    (new QVBoxLayout(series))->addWidget(seriesPage());
    seriesOrXAxis_->addWidget(series);
    // The X axis page edits seriesFont, the same font as the series page. The two pages are never
    // shown together, as the kind decides between them.
    seriesOrXAxis_->addWidget(pageOf(axisFrame("Ｘ軸情報", 1, graph_.xAxis, graph_.seriesFont)));
    tabs->addTab(seriesOrXAxis_, "X軸/系列");
    addButtons({kOk, kCancel, kApply, kHelp});
    refresh();
}

QWidget* GraphDialog::generalPage() {
    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    auto* values = new QPushButton("ｸﾞﾗﾌﾃﾞｰﾀ");
    values->setObjectName("CommandData");
    // Otherwise Enter could press this button instead of the default button of the dialog.
    values->setAutoDefault(false);
    connect(values, &QPushButton::clicked, this, &GraphDialog::editValues);
    auto* field = new FieldChoice(document_, {}, values);
    bind(field, record_.field);
    column->addWidget(field);

    auto* kinds = new PictureOptions("OptionGraphType", "ｸﾞﾗﾌの種類", 5);
    // The place of a caption is the stored kind, counted from 1. The sixth is the scatter graph,
    // and the eighth and ninth are the bars in kSolidBars, so captions can't be reordered or
    // inserted in between.
    int kind = 1;
    for (const char* caption : {"横棒", "縦棒", "円", "ﾚｰﾀﾞｰ", "面", "散布図", "折れ線", "横棒(3D)",
                                "縦棒(3D)", "円(3D)"})
        kinds->add(kind++, caption);
    bind(kinds, graph_.kind);
    column->addWidget(kinds);

    auto* legend = new CheckBox("chkHanrei", "凡例を表示する");
    // Stored the other way round: a ticked box means that hideLegend is 0.
    bind(
        legend, [this] { return !graph_.hideLegend; },
        [this](int shown) { graph_.hideLegend = !shown; });
    column->addWidget(legend);
    column->addWidget(fillFrame());
    return page;
}

QWidget* GraphDialog::fillFrame() {
    fills_ = new QWidget;
    auto* row = new QHBoxLayout(fills_);
    row->setContentsMargins({});
    // Adds a caption, a sample and a button for one fill, and returns the sample so that
    // showState() can paint it. The number goes into the object names, for example btn3DColor(1)
    // for the floor.
    const auto add = [&](const char* caption, int number, GraphFill& fill) {
        const auto name = [number](const char* part) {
            return QStringLiteral("%1(%2)").arg(part).arg(number);
        };
        auto* sample = new QLabel;
        sample->setObjectName(name("pictColor"));
        sample->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
        auto* choose = new QPushButton("…");
        choose->setObjectName(name("btn3DColor"));
        choose->setAccessibleName(caption);
        choose->setAutoDefault(false);
        // As wide as high, which makes the button a square.
        choose->setFixedWidth(choose->sizeHint().height());
        // The lambda outlives this call. That works because fill refers to a member of record_,
        // which lives as long as the dialog, and not to a local variable.
        connect(choose, &QPushButton::clicked, this, [this, &fill] { editFill(fill); });
        row->addWidget(new QLabel(caption));
        row->addWidget(sample);
        row->addWidget(choose);
        return sample;
    };
    wall_ = add("壁面の色", 0, graph_.wall);
    row->addStretch();
    floor_ = add("底面の色", 1, graph_.floor);
    return fills_;
}

void GraphDialog::addFont(QFormLayout* form, const char* faceName, const char* sizeName,
                          GraphFont& font) {
    auto* face = new ChoiceList(faceName, {u"MS ｺﾞｼｯｸ", u"MS 明朝", u"Arial", u"Courier New",
                                           u"Times New Roman", u"System"});
    bind(face, font.name);
    addRow(form, "ﾌｫﾝﾄ名", face);
    auto* size = new ChoiceList(sizeName);
    // The stored size is the distance from kSmallestFont and not the size itself: 5 points are 0,
    // 12 points are 7 and 30 points are 25.
    for (int points = kSmallestFont; points <= kLargestFont; ++points)
        size->add(points - kSmallestFont, QString::number(points));
    bind(size, font.size);
    addRow(form, "ﾌｫﾝﾄｻｲｽﾞ", size);
}

// Builds the same form for the value axis, number 0, and the X axis, number 1. The widgets keep
// references to axis and font, so both must live as long as the dialog; the callers pass members
// of graph_.
QWidget* GraphDialog::axisFrame(const QString& title, int number, GraphAxis& axis,
                                GraphFont& font) {
    // Tells the widgets of the two axes apart by name, as in TextSuuchiMax(0) and
    // TextSuuchiMax(1).
    const QByteArray suffix = '(' + QByteArray::number(number) + ')';
    auto* frame = new QGroupBox(title);
    auto* form = new QFormLayout(frame);
    const auto addNumber = [&](const char* caption, const char* name, double& value) {
        auto* box = new AmountBox(name + suffix);
        bind(box, value);
        addRow(form, caption, box);
    };
    addNumber("最小値", "TextSuuchiMin", axis.minimum);
    addNumber("最大値", "TextSuuchiMax", axis.maximum);
    addNumber("増分", "TextSuuchiZoubun", axis.step);
    auto* unit = new ByteLimitedEdit("TextSuuchiTani" + suffix, kUnitLimit);
    bind(unit, axis.unit);
    addRow(form, "表示単位", unit);
    auto* colour = colourList("ListMemoriColor" + suffix);
    bind(colour, axis.colour);
    addRow(form, "目盛り色", colour);
    // The font lists have a name of their own for each axis instead of the suffix.
    if (number == 0)
        addFont(form, "ListSuuchiFontName", "ListSuuchiFontSize", font);
    else
        addFont(form, "ListXFontName", "ListXnFontSize", font);
    return frame;
}

ValueSlider* GraphDialog::addCount(QFormLayout* form, const QString& caption, const char* bar,
                                   const char* label, int least, int most) {
    auto* slider = new ValueSlider(bar, label, {least, most, 5}, {});
    slider->addTo(form, caption);
    return slider;
}

QWidget* GraphDialog::itemPage() {
    auto* frame = new QGroupBox("項目情報");
    auto* form = new QFormLayout(frame);
    // A graph may have no items, so the range starts at 0. Going back to the first item keeps
    // item_ inside a shorter list: with the fifth item shown and the count lowered to 2, index 4
    // would lie past the end.
    bind(
        addCount(form, "項目数", "HScrollKoumoku", "LabelKoumoku", 0, 20),
        [this] { return graph_.itemCount; },
        [this](int count) {
            graph_.setItemCount(count);
            item_ = 0;
        });
    addFont(form, "ListKoumokuFontName", "ListKoumokuFontSize", graph_.itemFont);

    auto* ofItem = new QGroupBox("項目別情報");
    auto* itemForm = new QFormLayout(ofItem);
    itemNumber_ = addCount(itemForm, "項目番号", "HScrollKoumokuNo", "LabelKoumokuNo", 1, 20);
    // The slider counts from 1 and item_ from 0, so the third item is 3 on the slider and 2 here.
    bind(
        itemNumber_, [this] { return item_ + 1; }, [this](int number) { item_ = number - 1; });
    bindItem(itemForm, "項目名称", new ByteLimitedEdit("TextKoumokuName", kNameLimit),
             &GraphItem::name);
    bindItem(itemForm, "名称色", colourList("ListKoumokuColor"), &GraphItem::colour);
    // Kept so that showState() can disable the whole group while there are no items.
    ofItem_ = ofItem;
    form->addRow(ofItem);
    return frame;
}

QWidget* GraphDialog::seriesPage() {
    auto* frame = new QGroupBox("系列情報");
    auto* form = new QFormLayout(frame);
    // The range starts at 1, unlike that of the items, because series() needs an element. The
    // first series is shown again after a change, as the one shown before may be gone.
    bind(
        addCount(form, "系列数", "HScrollKeiretu", "LabelKeiretu", 1, 20),
        [this] { return graph_.seriesCount; },
        [this](int count) {
            graph_.setSeriesCount(count);
            series_ = 0;
        });
    addFont(form, "ListKeiretuFontName", "ListKeiretuFontSize", graph_.seriesFont);

    auto* ofSeries = new QGroupBox("系列別情報");
    auto* seriesForm = new QFormLayout(ofSeries);
    seriesNumber_ = addCount(seriesForm, "系列番号", "HScrollKeiretuNo", "LabelKeiretuNo", 1, 20);
    bind(
        seriesNumber_, [this] { return series_ + 1; },
        [this](int number) { series_ = number - 1; });
    bindSeries(seriesForm, "系列名称", new ByteLimitedEdit("TextKeiretuName", kNameLimit),
               &GraphSeries::name);
    bindSeries(seriesForm, "前景色", colourList("ListKeiretuColor(0)"), &GraphSeries::foreColour);
    bindSeries(seriesForm, "背景色", colourList("ListKeiretuColor(1)"), &GraphSeries::backColour);
    bindSeries(seriesForm, "名称色", colourList("ListKeiretuColor(2)"), &GraphSeries::nameColour);
    bindSeries(seriesForm, "網掛け",
               new ChoiceList("ListKeiretuFill", {u"塗り潰し", u"横線", u"縦線", u"斜線(左上→右下)",
                                                  u"斜線(左下→右上)", u"クロス", u"斜線クロス"}),
               &GraphSeries::fill);
    bindSeries(
        seriesForm, "線種",
        new ChoiceList("ListKeiretuLine", {u"実線", u"点線", u"破線", u"一点鎖線", u"二点鎖線"}),
        &GraphSeries::line);
    bindSeries(
        seriesForm, "ﾎﾟｲﾝﾄ種",
        new ChoiceList("ListKeiretuPoint", {u"なし", u"四角", u"円", u"三角", u"逆三角", u"菱形"}),
        &GraphSeries::point);
    form->addRow(ofSeries);
    return frame;
}

QWidget* GraphDialog::scatterPage() {
    auto* frame = new QGroupBox("散布図描画情報");
    auto* form = new QFormLayout(frame);
    auto* mark = new ChoiceList("ListSanpuPoint", {u"四角", u"円", u"三角", u"逆三角", u"菱形"});
    bind(mark, graph_.scatterMark);
    addRow(form, "ﾎﾟｲﾝﾄ種", mark);
    auto* colour = colourList("ListSanpuColor");
    bind(colour, graph_.scatterColour);
    addRow(form, "ﾎﾟｲﾝﾄ色", colour);
    ValueSlider* const count =
        addCount(form, "ﾃﾞｰﾀ数", "HScrollSanpuDataCount", "LabelSanpuDataCount", 1, 100);
    count->changeOnRelease();
    bind(
        count, [this] { return graph_.scatterCount; },
        [this](int count) { graph_.setScatterCount(count); });
    return frame;
}

void GraphDialog::editFill(GraphFill& fill) {
    // The callback replaces the whole fill in record_, whichever parts were touched, and reports
    // success. The document gets the fill later, with apply().
    FillDialog(document_, this, toLook(fill),
               [&fill](const FillLook& look, const FillDialog::Touched&) {
                   fill = toGraphFill(look);
                   return true;
               })
        .exec();
    // Repaints the samples of wall and floor, which show the fills in record_.
    refresh();
}

void GraphDialog::editValues() {
    // Runs when the table is applied, while this dialog is still open. Everything else edited so
    // far, such as the kind or the counts, is stored together with the values. Returning false
    // makes the table keep its unsaved state.
    GraphDataDialog(document_, this, graph_, [this] {
        // Fills are the form's only with OK or 適用.
        ObjectRecord changed = record_;
        // The stored fills replace the edited ones in the copy alone, so record_ keeps the edits
        // for a later OK.
        changed.graph.wall = document_.record().graph.wall;
        changed.graph.floor = document_.record().graph.floor;
        if (!storeFieldChoice(document_, changed, {kRefused})) return false;
        // Storing works on the copy, so the field as it stands there afterwards is brought back
        // into record_.
        record_.field = changed.field;
        return true;
    }).exec();
}

void GraphDialog::showState() {
    const bool scatter = graph_.kind == kScatterGraph;
    // The flag serves as a page index, false as 0 and true as 1.
    itemsOrPoints_->setCurrentIndex(scatter);
    seriesOrXAxis_->setCurrentIndex(scatter);
    // The upper end is at least 1 because a count of 0 would give a range from 1 to 0. With no
    // items the number slider stays at 1 and the group around it is disabled.
    seriesNumber_->setRange({1, std::max(graph_.seriesCount, 1), 5});
    itemNumber_->setRange({1, std::max(graph_.itemCount, 1), 5});
    ofItem_->setEnabled(graph_.itemCount > 0);
    // Wall and floor colours can be chosen for the two kinds in kSolidBars, but the samples below
    // are painted for all kinds.
    fills_->setEnabled(hasWalls());
    wall_->setPixmap(QPixmap::fromImage(samples_.fill(toLook(graph_.wall), kFillSize)));
    floor_->setPixmap(QPixmap::fromImage(samples_.fill(toLook(graph_.floor), kFillSize)));
}

// Rounds against the document's axes, which has to happen before storing replaces them. The
// rounded numbers go into record_ and stay there even when storing fails.
bool GraphDialog::apply() {
    const GraphInfo& stored = document_.record().graph;
    roundAxis(graph_.valueAxis, stored.valueAxis);
    roundAxis(graph_.xAxis, stored.xAxis);
    return storeFieldChoice(document_, record_, {kRefused});
}

}  // namespace

void showGraphDialog(Document& document, QWidget* parent) {
    const GraphInfo& graph = document.record().graph;
    constexpr int kLastKind = 10;
    // A kind outside 1 to 10 has no option in the dialog. The other kinds need a series to show,
    // while a scatter graph may come without one because the constructor adds it.
    if (graph.kind < 1 || graph.kind > kLastKind ||
        (graph.kind != kScatterGraph && graph.seriesCount < 1)) {
        document.questions().tell(Questions::Icon::kCritical, "ｸﾞﾗﾌのﾌﾟﾛﾊﾟﾃｨが不正です。");
        return;
    }
    GraphDialog(document, parent).exec();
}

}  // namespace designer
