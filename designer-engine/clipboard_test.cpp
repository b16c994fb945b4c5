#include <gtest/gtest.h>

#include "designer-engine/clipboard_text.h"
#include "designer-engine/test_form.h"
#include "engine/form/field_names.h"
#include "engine/form/field_order.h"
#include "engine/output/context.h"
#include "platform/clipboard.h"

namespace ox {
namespace {

std::string clipboard() {
    return platform::clipboardText(0).value_or("");
}

std::string header(std::int32_t page = 1) {
    return "23015,0," + std::to_string(page) + ",0,0,100,100\r\n";
}

// One object of every kind with unlike values in all fields, the last ones in a nested group.
void fill(const TestForm& form) {
    ExtendedDrawAttributes look;
    auto* bytes = reinterpret_cast<std::uint8_t*>(&look);
    for (std::size_t i = 0; i < sizeof look; ++i) bytes[i] = static_cast<std::uint8_t>(i * 7 + 3);
    look.reserved = 0;
    LineInfo line{100, 100, -50, 700, 65600, 1, 11, 0xFF0000, 3, 2, 1, 4, 5, 9};
    blyLinePutInfo(form, &line, &look);
    BoxInfo box{100, 200, 300, 400, -2, 2, 305, 50, 9, 13, 14, 1, 2, 1};
    blyBoxPutInfo(form, &box, &look);
    CircleInfo circle{100, 300, 300, 400, 3, 2, 40, 15, 16, 4, 1};
    blyCirclePutInfo(form, &circle, &look);
    ArcInfo arc{100, 400, 300, 400, 0, 200, 300, 200, 2, 3, 2, 7, 17, 18, 1, 2, 2};
    blyArcPutInfo(form, &arc, &look);
    blyPushPolygonPoint(form, 0, 0, 0, 0, 1);
    for (int i = 1; i <= 20; ++i) blyPushPolygonPoint(form, 500 + i * 10, 900 - i * i, i, 0, 1);
    const PolygonInfo polygon{0, 1, 5, 1, 12, 19, 20, 1, 2, 1, 2, 3, 4, 5};
    blyPolygonPutInfo(form, &polygon, &look);

    const std::string plain = "\x82\xa0 \"a,b\"\r\nc";
    TextInfo text{300,
                  600,
                  1000,
                  500,
                  21,
                  22,
                  2,
                  6,
                  3,
                  90,
                  1,
                  45,
                  1,
                  105,
                  130,
                  131,
                  -4,
                  1,
                  1,
                  5,
                  6,
                  1,
                  1,
                  2,
                  1,
                  2,
                  9,
                  7,
                  static_cast<std::int32_t>(plain.size()),
                  -3,
                  4,
                  8,
                  23,
                  1,
                  2,
                  1,
                  0};
    blyTextPutInfo(form, &text, &look, plain.c_str(), 0, nullptr);
    text.unicode = 1;
    blyTextPutInfo(form, &text, &look, nullptr, 4, u"\u3042\r\nx");
    const std::string field = "Total\t#,##0\tA*B\tq\t1";
    DataInfo data{300,
                  700,
                  1000,
                  500,
                  21,
                  22,
                  2,
                  6,
                  3,
                  90,
                  1,
                  45,
                  1,
                  105,
                  130,
                  131,
                  -4,
                  1,
                  1,
                  5,
                  6,
                  1,
                  1,
                  2,
                  1,
                  2,
                  9,
                  7,
                  static_cast<std::int32_t>(field.size()),
                  -3,
                  4,
                  12,
                  8,
                  23,
                  1,
                  2,
                  1};
    blyDataPutInfo(form, &data, &look, field.c_str());
    const std::string grid = "Items\t2\t3\tr\t500" + std::string(60, 'g');
    blyGridPutInfo(form, 1, 800, 700, 300, static_cast<std::int32_t>(grid.size()), 13, 129, 1, 1,
                   -1, 90, 110, 24, 25, grid.c_str());
    const std::string code = "Code\t9\r\n" + std::string(80, 'b');
    blyBigPutInfo(form, 2, 900, 700, 300, 0, 11, static_cast<std::int32_t>(code.size()), 14,
                  code.c_str());
    std::int32_t kind;
    blyObjectsSelect(form, &kind, 0, 750, 3000, 3000);
    ASSERT_EQ(blyObjectsGroup(form, 1), 0);
    blyObjectsSelect(form, &kind, 0, 650, 3000, 3000);
    ASSERT_EQ(blyObjectsGroup(form, 1), 0);
}

TEST(Clipboard, TwoDocumentsHaveEveryAttributeAlike) {
    TestForm from;
    fill(from);
    ASSERT_EQ(GabageCollection(from), 0);
    from.selectAll();
    ASSERT_EQ(blyObjectsCopy(from), 0);
    TestForm to;
    EXPECT_EQ(to.paste(true, true), 8);
    ASSERT_EQ(GabageCollection(to), 0);
    EXPECT_EQ(to.contents(), from.contents());
    EXPECT_EQ(clipboard().find("Total\r"), std::string::npos);
}

TEST(Clipboard, LandsBesideTheOriginalOrInTheMiddle) {
    TestForm form;
    form.addBox(1000, 2000, 500, 500);
    blyObjectsCopy(form);
    EXPECT_EQ(form.paste(), 1);
    EXPECT_EQ(form.places()[1].x, 1120);
    EXPECT_EQ(form.places()[1].y, 2120);

    TestForm other;
    blyPutFramePoint(other, 0, 4000, 4000, 2000);
    EXPECT_EQ(other.paste(), 1);
    EXPECT_EQ(other.places()[0].x, 1750);
    EXPECT_EQ(other.places()[0].y, 4750);
    blyPutFramePoint(other, 0, 0, 100, 100);
    EXPECT_EQ(other.paste(), 1);
    EXPECT_EQ(other.places()[1].x, 120);

    // The frame is as large as it is seen.
    other.document().view.zoom = 400;
    blyPutFramePoint(other, 16000, 16000, 4000, 4000);
    EXPECT_EQ(other.paste(), 1);
    EXPECT_EQ(other.places()[2].x, 4250);

    // Another form is another page, in whatever window.
    for (TestForm* const shown : {&form, &other}) shown->document().designer.window = 7;
    blyObjectsCopy(form);
    EXPECT_EQ(other.paste(), 1);
    EXPECT_NE(other.places()[3].x, form.places()[1].x + 120);
    for (TestForm* const shown : {&form, &other}) shown->document().designer.window = 0;

    form.addBox(0, 0, 11001, 10);
    blyObjectsUnselect(form);
    form.selectAll();
    blyObjectsCopy(form);
    EXPECT_EQ(other.paste(), BLY_LARGER_THAN_PAGE);
}

TEST(Clipboard, PastedFieldsGetNamesOfTheirOwn) {
    TestForm form;
    form.addField(0, 0, "Field9");
    blyObjectsCopy(form);
    form.paste();
    form.paste();
    EXPECT_EQ(form.page().fieldName(DATA2, 1), "Field10");
    EXPECT_EQ(form.page().text(DATA2, 2), "Field11\t\t\t\t0");

    // The name of a fixed picture is none.
    TestForm from;
    blyBigPutInfo(from, 0, 0, 100, 100, 1, 12, 9, 0, "Logo\t2\t0\t");
    from.addField(0, 0, "Logo");
    from.selectAll();
    blyObjectsCopy(from);
    TestForm to;
    EXPECT_EQ(to.paste(), 2);
    EXPECT_EQ(to.page().fieldName(DATA2, 0), "Logo");
}

std::string order(const TestForm& form) {
    std::string names;
    for (const FieldSummary& field : sortedFields(form.page())) names += field.name + ' ';
    return names;
}

// The next column of the data goes to the next field.
TEST(Clipboard, PastedFieldsComeLastUnlessTheyWereCut) {
    const auto select = [](const TestForm& form, const char* name) {
        std::int32_t kind, index;
        blyFieldGetObjectInfo(form, name, &kind, &index);
    };
    TestForm form;
    for (const char* name : {"Total\t#\tPrice*2", "Price", "Name"}) form.addField(0, 0, name);
    blyFieldNameSetSorted(form, "Name\tPrice\tTotal\t");
    for (const char* name : {"Name", "Price", "Total"}) {
        select(form, name);
        blyObjectsCopy(form);
        blyObjectsDelete(form, 1);
        EXPECT_EQ(form.paste(), 1);
        EXPECT_EQ(order(form), "Name Price Total ");
    }

    form.selectAll();
    blyObjectsCopy(form);
    EXPECT_EQ(form.paste(), 3);
    EXPECT_EQ(order(form), "Name Price Total Name_2 Price_2 Total_2 ");

    TestForm other;
    for (const char* name : {"A", "B"}) other.addField(0, 0, name);
    blyFieldNameSetSorted(other, "A\tB\t");
    EXPECT_EQ(other.paste(), 3);
    EXPECT_EQ(order(other), "A B Name Price Total ");
    EXPECT_EQ(nextFieldNumber(other.page()), 6);
}

// Formulas are worked out in the order of the fields.
TEST(Clipboard, TotalsCanAddWhatWasCopied) {
    struct Case {
        std::vector<std::string> fields;  // those with a star are copied
        std::vector<std::string> changed;
        const char* order;
    };
    const Case cases[] = {
        {{"*N", "*P", "*A\t#\tN*P", "Sum\t#\tA"},
         {"Sum\t#\tA+A_2+A_3"},
         "N P A A_2 A_3 Sum N_2 P_2 N_3 P_3 "},
        {{"*N", "*P", "*A\t#\tN*P", "Sum\t#\tA+A_2+A_3"}, {}, "N P A A_2 A_3 Sum N_2 P_2 N_3 P_3 "},
        {{"*N", "*P", "*A\t#\tN*P"}, {"P_3\t#\tP"}, "N P A N_2 P_2 A_2 N_3 P_3 A_3 "},
        {{"*In", "*B\t#\tIn", "Sum\t#\tB"},
         {"B_3\t#\tB_2+In_3", "B_2\t#\tB+In_2", "Sum\t#\tB_3"},
         "In B B_2 B_3 Sum In_2 In_3 "},
        {{"N", "*Sum\t#\tN", "All\t#\tSum"},
         {"Sum_2\t#\tSum*0.1", "All\t#\tSum+Sum_2"},
         "N Sum Sum_2 All Sum_3 "},
        // The drawing before has the last value of the sales.
        {{"*Sales", "*Rise\t#\tSales-Last", "*Last\t#\tSales"},
         {"Rise\t#\t(Sales-Last)*100"},
         "Sales Rise Last Sales_2 Rise_2 Last_2 Sales_3 Rise_3 Last_3 "},
        {{"*In", "Carried\t#\tTotal", "Total"},
         {"Total\t#\tTotal+In"},
         "In Carried Total In_2 In_3 "},
        {{"A\t#\tB", "*B"}, {"B\t#\tA"}, "A B B_2 B_3 "},
        // A field that has lost its formula takes its column again.
        {{"Tax", "Memo", "*A\t#\tMemo"}, {"Tax\t#\tA", "Tax\t#\t"}, "A Tax Memo A_2 A_3 "}};
    for (const auto& [fields, changed, names] : cases) {
        TestForm form;
        std::string all;
        for (const std::string& field : fields) {
            const bool isCopied = field[0] == '*';
            form.addField(isCopied ? 0 : 5000, 0, field.substr(isCopied));
            all += field.substr(isCopied, field.find('\t') - isCopied) + '\t';
        }
        blyFieldNameSetSorted(form, all.c_str());
        const platform::ContentKey before = form.contents();
        std::int32_t kind;
        const std::int32_t copied = blyObjectsSelect(form, &kind, 0, 0, 3000, 3000);
        blyObjectsCopy(form);
        for (int i = 0; i < 2; ++i) EXPECT_EQ(form.paste(), copied);
        for (const std::string& field : changed) EXPECT_EQ(form.changeField(field), 0);
        EXPECT_EQ(order(form), names);
        const std::size_t steps = changed.size() + 2;
        for (std::size_t i = 0; i < steps; ++i) form.undo();
        EXPECT_EQ(form.contents(), before);
        for (std::size_t i = 0; i < steps; ++i) EXPECT_EQ(form.redo(), i < 2 ? copied : 1);
        EXPECT_EQ(order(form), names);
    }
}

TEST(Clipboard, TotalsCanAddWhatFollowsWhereDataShareANumber) {
    TestForm form;
    for (const char* field : {"N", "M", "A\t#\tN", "Sum\t#\tA", "B\t#\tM"})
        form.addField(0, 0, field);
    blyFieldNameSetSorted(form, "N\tM\tA\tSum\tB\t");
    EXPECT_EQ(form.changeField("M\t#\t", 1), 0);
    EXPECT_EQ(form.changeField("Sum\t#\tA+B"), 0);
    EXPECT_EQ(order(form), "N M A B Sum ");
}

TEST(Clipboard, LandsOnTheLabel) {
    TestForm form, labels;
    form.addBox(3000, 3000, 1000, 400);
    blyObjectsCopy(form);
    blyPutFormInfo(labels, 5, 1, 11906, 16838, 11000, 16000, 0, 0, 14400, 14400, 1, 1, "", "", 1, 3,
                   8, 3000, 1400, 0, 0, "");
    EXPECT_EQ(labels.paste(), 1);
    form.addBox(3000, 3000, 4000, 1000);
    blyObjectsCopy(form);
    EXPECT_EQ(labels.paste(), 1);  // wider than the label
    EXPECT_EQ(labels.places(), (std::vector<platform::POINT>{{1000, 500}, {0, 200}}));
}

TEST(Clipboard, PastedFormulasCalculateWithPastedFields) {
    TestForm form;
    const std::string grid = "GRID\t2\t3\tr\t500" + std::string(60, 'g');
    blyGridPutInfo(form, 1, 800, 700, 300, static_cast<std::int32_t>(grid.size()), 13, 129, 1, 1,
                   -1, 90, 110, 24, 25, grid.c_str());
    form.addField(0, 0, "Price");
    form.addField(0, 0, "Total\t#\tGRID[2:3]+GRID [1:1]*(2Price-Price2)+Other+GRID+8Price");
    form.selectAll();
    blyObjectsCopy(form);
    form.addField(0, 0, "8Price");  // is not pasted
    EXPECT_EQ(form.paste(), 3);
    EXPECT_EQ(
        form.page().text(DATA2, *findFieldHead(form.page(), DATA2, "Total_2")),
        "Total_2\t#\tGRID_2[2:3]+GRID_2 [1:1]*(2Price_2-Price2)+Other+GRID_2+8Price\t\t\t\t0");

    TestForm months, other;
    for (const char* field : {"M", "1M", "Sum\t#\t1M+M"}) months.addField(0, 0, field);
    months.selectAll();
    blyObjectsCopy(months);
    other.addField(0, 0, "M");
    EXPECT_EQ(other.paste(), 3);
    EXPECT_EQ(other.page().text(DATA2, 3), "Sum\t#\t1M+M_2\t\t\t\t0");
}

TEST(Clipboard, ReadsObjectsOfOlderForms) {
    const std::int32_t d = disguiseOffset(4);
    const auto number = [](std::int32_t value) {
        return std::string(",").append(std::to_string(value));
    };
    const std::string box = number(100 + d) + number(200 + d) + number(30 + d) + number(40 + d);
    struct Case {
        std::string line;
        RecordKind kind;
    };
    for (const auto& [line, kind] :
         {Case{"2" + box + ",-3,1,5,6", LINE2}, Case{"3" + box + ",0,1,1,0,0,5,6", BOX2},
          Case{"4" + box + ",1,1,1,5,6", CIRCLE2}, Case{"5" + box + ",1,2,3,4,1,1,1,1,5,6", ARC2},
          Case{"6,,,,1,1,1,1,1,5,6,0,3,100,200,10,0,0,10", POLYGON2},
          Case{"7,1,1,0,0,100,0,0,90,128,128,0,0,0,0,0,0,0,0,0" + box + ",5,6,0,0,-3,7,2,8,a\x06z",
               TEXT2},
          Case{"8,1,1,0,0,100,0,0,90,128,128,0,0,0,0,0,0,0,0,0" + box + ",5,6,0,0,3,12,N\tm",
               DATA2}}) {
        TestForm form;
        platform::setClipboardText(0, header() + line + "\r\n");
        std::int32_t created = 0;
        ASSERT_EQ(blyObjectsPaste(form, 1, 1, &created), 1) << line;
        EXPECT_EQ(created, kind);
        EXPECT_EQ(form.places(), (std::vector<platform::POINT>{{100, 200}})) << line;
        if (kind == LINE2) {
            EXPECT_EQ(form.page().records<LINE2>()[0].lstyle, 3);
        }
        if (kind == BOX2) {
            EXPECT_EQ(form.page().records<BOX2>()[0].lstyle, 5);  // no outline
        }
        if (kind == TEXT2) {
            EXPECT_EQ(form.page().text(TEXT2, 0), "a\rz");
            EXPECT_EQ(form.page().records<TEXT2>()[0].columns, 2);
        }
    }
}

// Texts come from other programs: one that does not hold what it says changes nothing.
TEST(Clipboard, RefusesDamagedTexts) {
    const std::string polygon = "18,0,0,0,0,1,1,1,1,1,0,0";
    const std::string rest = [] {
        std::string fields;
        for (int i = 0; i < 38; ++i) fields += ",0";
        return fields;
    }();
    std::string nested;
    for (int i = 0; i < 1000; ++i) nested += "1,1,0,0,0,0\r\n";
    TestForm form;
    form.addBox(0, 0, 10, 10);
    const platform::ContentKey before = form.contents();
    for (const std::string& text :
         {std::string(), std::string("hello"), "23014" + header().substr(5),
          header() + "10,0,0,0,0,100,0,1,11,short\r\n", header() + "10,0,0,0,0,-5,0,1,11,short\r\n",
          header() + "9,0,0,0,0,0,40000,1,11,short\r\n", header() + polygon + ",10001" + rest,
          header() + polygon + ",5" + rest + ",1,1\r\n", header() + polygon + ",0" + rest + "\r\n",
          header() + nested, header() + "15,0,0,10,10\r\n" + "10,0,0,0,0,100,0,1,11,short\r\n"}) {
        platform::setClipboardText(0, text);
        EXPECT_EQ(form.paste(true, true), -1) << text.substr(0, 80);
        EXPECT_EQ(form.contents(), before);
    }
    // Unknown kinds and texts without a character are passed over.
    platform::setClipboardText(0, header() + "77,1,2\r\n10,0,0,0,0,0,0,1,11,\r\n");
    EXPECT_EQ(form.paste(), 0);
}

TEST(Clipboard, TheDisguiseNeverChanges) {
    EXPECT_EQ(disguiseOffset(4), disguiseOffset(63));
    std::uint32_t sum = 0;
    for (const std::int32_t value : kDisguise) sum = sum * 31 + static_cast<std::uint32_t>(value);
    EXPECT_EQ(sum, 4115016308U);
}

}  // namespace
}  // namespace ox
