/*
 * Drives the graph dialogs through their widgets, found by object name, and checks what ends up in
 * the document or in a printed picture. The fixture puts one new graph on the form. open() selects
 * it and runs the dialog with a function that acts as the user, and setValues() opens the table of
 * values from inside that function. Dialogs are therefore nested as in real use, with the table on
 * top of the graph dialog.
 */
#include <QScrollBar>
#include <QTableWidget>
#include <QTest>

#include "designer/document/property_apply.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/test_dialogs.h"
#include "designer/widgets/value_controls.h"

namespace designer {
namespace {

class GraphDialogTest : public DialogTest {
  protected:
    GraphDialogTest() {
        ObjectRecord& record = document->record();
        record.sx = record.sy = 600;
        record.width = 6000;
        record.height = 4000;
        beginNewObject(record, ObjectKind::kGraph, "G");
        document->edit([&](std::int32_t form, bool) { return putObject(form, record); });
    }

    void open(const std::function<void(QWidget&)>& act) {
        selectAll();
        DialogTest::open([&] { showGraphDialog(*document, nullptr); }, act);
    }
    // Fixed, with the values row by row.
    void setValues(QWidget& dialog, std::initializer_list<const char*> values) {
        click(dialog, "OptionShubetu(1)");
        DialogTest::open([&] { click(dialog, "CommandData"); },
                         [&](QWidget& window) {
                             auto& table = find<QTableWidget>(window, "GridData");
                             // A failing ASSERT_EQ leaves just this lambda, before a value is
                             // written to a cell that the table does not have.
                             ASSERT_EQ(table.rowCount() * table.columnCount(),
                                       static_cast<int>(values.size()));
                             int place = 0;
                             for (const char* value : values) {
                                 // Place 4 in a table of three columns is row 1, column 1; with
                                 // the two columns of a scatter graph it is row 2, column 0.
                                 const int columns = table.columnCount();
                                 table.item(place / columns, place % columns)->setText(value);
                                 ++place;
                             }
                             click(window, "CommandUpdate");
                         });
    }
    // Prints the form and returns the bytes of the picture, so comparing two results asks for
    // identical files. The copy that is kept has its size in the name, which keeps pictures of
    // different sizes from overwriting one another.
    std::string printed(const std::function<void(int job)>& fill = {}) {
        print(at("graph.png"), fill);
        const auto file = platform::readFile(at("graph.png").toStdString());
        const std::string picture(file->begin(), file->end());
        ox::test::keepPicture("graph" + std::to_string(picture.size()) + ".png", picture);
        return picture;
    }
};

// The runtime takes the values of all series for one item after the other.
TEST_F(GraphDialogTest, FixedValuesLookAsFilledOnes) {
    // The table goes series by series: 200, 400, 900 and then 300, 700, 500. Filled in item by
    // item, the pairs are 200,300 then 400,700 then 900,500. Scatter rows are points already, so
    // their order stays, but the filled numbers are a thousand times as large: 150.5 is passed as
    // 150500.
    const struct {
        int kind;
        std::initializer_list<const char*> table;
        const char* filled;
    } cases[] = {{9, {"200", "400", "900", "300", "700", "500"}, "200,300,400,700,900,500"},
                 {2, {"200", "400", "900", "300", "700", "500"}, "200,300,400,700,900,500"},
                 {6,
                  {"150.5", "200", "400", "500.25", "900", "800"},
                  "150500,200000,400000,500250,900000,800000"}};
    for (const auto& [kind, table, filled] : cases) {
        SCOPED_TRACE(kind);
        const std::string option = "OptionGraphType(" + std::to_string(kind) + ")";
        open([&](QWidget& dialog) {
            click(dialog, option.c_str());
            setValues(dialog, table);
        });
        // No OK was clicked in the graph dialog, so this also checks that updating the table
        // stores the graph by itself.
        EXPECT_TRUE(document->record().field.fixed);
        const std::string fixed = printed();
        open([&](QWidget& dialog) {
            click(dialog, "OptionShubetu(0)");
            click(dialog, "CommandOk");
        });
        EXPECT_FALSE(document->record().field.fixed);
        const QByteArray name = document->record().field.fieldName.toUtf8();
        // The name is needed below to fill the field at run time.
        EXPECT_NE(name, "");
        const std::string empty = printed();
        EXPECT_EQ(printed([&](int job) { EXPECT_EQ(oxSetFieldGraph(job, name, filled), 0); }),
                  fixed);
        // Without this, two pictures that both lack the values would pass as equal.
        EXPECT_NE(empty, fixed);
    }
    EXPECT_EQ(told(), "");
}

TEST_F(GraphDialogTest, ValuesStayWithTheirItemAndSeries) {
    open([&](QWidget& dialog) {
        setValues(dialog, {"1", "2", "3", "4", "5", "6"});
        auto& items = find<QScrollBar>(dialog, "HScrollKoumoku");
        // Three items shrink to one and then grow to four. The second and third come back with
        // their values and names, and the fourth starts with 0.
        items.setValue(1);
        items.setValue(4);
        find<QScrollBar>(dialog, "HScrollKeiretu").setValue(1);
        click(dialog, "CommandOk");
    });
    const GraphInfo& graph = document->record().graph;
    // The outer list goes by item and the inner one by series, of which one is left.
    EXPECT_EQ(graph.values, (std::vector<std::vector<std::optional<double>>>{{1}, {2}, {3}, {0}}));
    EXPECT_EQ(graph.items[2].name, "03");
}

TEST_F(GraphDialogTest, AmountsAreStoredAsTheyWereTyped) {
    open([&](QWidget& dialog) {
        // Covers grouping commas, a triangle as minus sign, full-width digits, an empty cell for
        // no value and a plain 0. The amounts of 3e9 and 4e9 don't fit into a signed 32-bit
        // integer.
        setValues(dialog, {"3,000,000,000", "12.5", "△1,200", "１２３", "", "0"});
        find<AmountBox>(dialog, "TextSuuchiMax(0)").QDoubleSpinBox::setValue(4e9);
        click(dialog, "CommandOk");
    });
    const GraphInfo& graph = document->record().graph;
    EXPECT_EQ(graph.values, (std::vector<std::vector<std::optional<double>>>{
                                {3e9, 123}, {12.5, std::nullopt}, {-1200, 0}}));
    EXPECT_EQ(graph.valueAxis.maximum, 4e9);
    EXPECT_EQ(told(), "");
    // The fifth cell is no number, so the table is refused as a whole: the first cell was set to
    // 1, yet the stored value stays 3e9.
    open([&](QWidget& dialog) { setValues(dialog, {"1", "2", "3", "4", "未定", "6"}); });
    EXPECT_EQ(document->record().graph.value(0, 0), 3e9);
    EXPECT_NE(told(), "");
}

TEST_F(GraphDialogTest, AxesHaveWholeNumbers) {
    const auto type = [&](QWidget& dialog, const char* text) {
        auto& box = find<AmountBox>(dialog, "TextSuuchiMax(0)");
        // Selecting first lets the typed keys replace the old number instead of adding to it.
        box.selectAll();
        QTest::keyClicks(&box, text);
        click(dialog, "CommandOk");
    };
    // The letter in 10a00 is dropped, 2.5 is rounded to the even 2, and a lone minus counts as 0.
    for (const auto& [typed, stored] : {std::pair{"12", 12.0},
                                        {"1,234.0", 1234.0},
                                        {"10a00", 1000.0},
                                        {"2.5", 2.0},
                                        {"-", 0.0},
                                        {"-20", -20.0}}) {
        open([&, typed = typed](QWidget& dialog) { type(dialog, typed); });
        EXPECT_EQ(document->record().graph.valueAxis.maximum, stored) << typed;
    }
    EXPECT_EQ(told(), "");
}

TEST_F(GraphDialogTest, UnsavedValuesAreAskedAbout) {
    open([&](QWidget& dialog) {
        click(dialog, "OptionShubetu(1)");
        DialogTest::open([&] { click(dialog, "CommandData"); },
                         [&](QWidget& window) {
                             find<QTableWidget>(window, "GridData").item(0, 0)->setText("7");
                             // One answer is prepared and goes to the first click, which leaves
                             // the window open. The second click asks again and closes it, which
                             // makes two questions in all.
                             questions.answers = {Questions::Answer::kNo};
                             click(window, "CommandCancel");
                             EXPECT_TRUE(window.isVisible());
                             click(window, "CommandCancel");
                             EXPECT_FALSE(window.isVisible());
                         });
    });
    EXPECT_EQ(questions.asked.size(), 2);
}

}  // namespace
}  // namespace designer
