/*
 * Tests the lists, names and definitions of section fields on forms built in memory. A FormWriter
 * makes the bytes of a form, load reads them back through the form readers, and the assertions run
 * on the resulting section. The fixture builds its section anew for each test, so one test may
 * renumber fields without touching another. The expected texts and lengths pin the formats that
 * callers receive.
 */
#include "engine/form/field_names.h"

#include <gtest/gtest.h>

#include "engine/form/form_reader.h"
#include "tests/support/form_writer.h"

namespace ox {
namespace {

using test::FormPage;

// The directory is read with the header, and the section with both, so the order matters. The
// source is given only a pointer and size, so file must outlive the reading.
SectionSlot load(const test::FormWriter& form) {
    const std::string file = form.bytes();
    FormMemorySource source({reinterpret_cast<const std::byte*>(file.data()), file.size()});
    FormModel model;
    readRuntimeFormHeader(source, model.header);
    readSectionDirectory(source, model.header, model.directory);
    readRuntimeSection(source, 1, model);
    return model.section();
}

// A graph of two items and one series, whose counts stand where its own token order puts them.
std::string graphText(const std::string& name) {
    // Counted from 0, the 2 stands at token 13, the 1 behind the fourteen x at token 28 and the
    // query at token 31.
    std::string text = name + "\t1";
    for (int i = 2; i < 13; ++i) text += "\t0";
    text += "\t2";
    for (int i = 0; i < 14; ++i) text += "\tx";
    return text + "\t1\ty\ty\ta query";
}

class FieldNames : public testing::Test {
  protected:
    FieldNames() {
        test::FormWriter form;
        FormPage& page = form.addPage();
        page.data(0, 0, 1, 1, 0, 105, "price", "#,##0").fieldNo = 9;
        page.data(0, 0, 1, 1, 0, 105, "total", "0", "price*2").fieldNo = 2;
        // wordWrap 11 makes this a select button: type 6 in the sorted list, yet code 1 in the
        // data sheet.
        page.data(0, 0, 1, 1, 0, 105, "check").wordWrap = 11;
        page.grid(0, 0, 1, 1, 0, 105, "G\t2\t2\ttitle1\ttitle2").fieldNo = 2;
        page.big(0, 0, 1, 1, 11, false, "code\t5").fieldNo = 1;
        page.big(0, 0, 1, 1, 12, true, "fixed picture\tx");
        // 4000 is above kMaxFieldOrder, so a sorting call resets it to 0 and chart comes before
        // code, which has 1.
        page.big(0, 0, 1, 1, 13, false, graphText("chart")).fieldNo = 4000;
        section_ = load(form);
    }
    static std::string visible(std::string list) {
        std::erase(list, '\0');
        return list;
    }
    SectionSlot section_;
};

TEST_F(FieldNames, AreListedInTheUsersOrder) {
    EXPECT_EQ(fieldNameList(section_).size(), 6 * 30u);
    EXPECT_EQ(visible(fieldNameList(section_)), "pricetotalcheckGcodechart");
    EXPECT_STREQ(fieldNameList(section_).c_str() + 30, "total");
    EXPECT_EQ(visible(sortedFieldNameList(section_, FieldPrefix::kCalculated)),
              "chartcode*totalGcheckprice");
    EXPECT_EQ(visible(sortedFieldNameList(section_, FieldPrefix::kType)),
              "5chart3code1total2G6check1price");
    EXPECT_EQ(visible(sortedDataFieldNameList(section_)), "*totalcheckprice");
    EXPECT_EQ(section_.records<BIG>()[2].fieldNo, 0);  // 4000 is no order
    EXPECT_EQ(nextFieldNumber(section_), 10);

    // The empty name ends the numbering, so total keeps its 2 and falls between check, now 1, and
    // price.
    setFieldOrders(section_, {"check", "unknown", "price", "G", "", "total"});
    EXPECT_EQ(visible(sortedDataFieldNameList(section_)), "check*totalprice");
}

TEST_F(FieldNames, FillTheDataSheet) {
    // total is calculated and gets no column. The first cell of a graph or grid has code 5 or 2
    // and then (across,down); its further cells have 7 or 6.
    EXPECT_EQ(sheetFieldNames(section_, 9, true),
              "5(1,2)chart(A1)\t7chart(A2)\t3code\t2(2,2)G(A1)\t6G(B1)\t6G(A2)\t6G(B2)"
              "\t1check\t1price\t");
    EXPECT_EQ(dataFieldNames(section_, 0), "total\r\ncheck\r\nprice\r\n");
    std::int32_t cells = 0;
    // In record order: name length plus 2 for price, check and code, plus 8 for each cell of G and
    // chart, and 10 more once for each of those two. The sum is 102.
    EXPECT_EQ(sheetFieldNamesLength(section_, cells), 7 + 7 + 9 * 4 + 10 + 6 + 13 * 2 + 10);
    EXPECT_EQ(cells, 9);
}

TEST_F(FieldNames, BecomeUnique) {
    struct Case {
        const char* name;
        const char* result;
    };
    for (auto [name, result] :
         {Case{"free", "free"}, {"price", "price_2"}, {"fixed picture", "fixed picture"}}) {
        std::string unique = name;
        EXPECT_EQ(makeUniqueFieldName(section_, unique), std::string(name) != result);
        EXPECT_EQ(unique, result);
    }
    std::string text = "G\t1\t1";
    EXPECT_TRUE(TakenNames(section_).makeUniqueText(text));
    EXPECT_EQ(text, "G_2\t1\t1");

    test::FormWriter form;
    FormPage& page = form.addPage();
    const std::string longName(30, 'n');
    for (const char* name : {"Field09", "Field99", longName.c_str(), "$$$$"})
        page.data(0, 0, 1, 1, 0, 105, name);
    const SectionSlot section = load(form);
    // Thirty bytes leave no room for a suffix, so the long name gives way to $$$$, which is taken
    // here too and becomes $$$$_2.
    for (auto [name, result] :
         {Case{"Field09", "Field10"}, {"Field99", "Field100"}, {longName.c_str(), "$$$$_2"}}) {
        std::string unique = name;
        EXPECT_TRUE(makeUniqueFieldName(section, unique));
        EXPECT_EQ(unique, result);
    }
}

// The number after the name is the kind of barcode. Counted from 0, the query is token 14 for kind
// 3, token 6 for 11 and 14, and token 8 for 13.
TEST(FieldQueries, StandWhereTheKindOfBarcodeHasThem) {
    for (const char* text :
         {"code\t3\t0\t80\t3\t7\t0\t0\t3\t7\t0\t0\t4\t0\tquery\t",
          "code\t11\t3\t0\t8\t100\tquery\t0\t", "code\t13\t9\t2\t10\t100\t100\t0\tquery\t",
          "code\t14\t16\t100\t100\t0\tquery\t"}) {
        test::FormWriter form;
        form.addPage().big(0, 0, 1, 1, 11, false, text);
        char buffer[20];
        EXPECT_EQ(fieldDataInfo(load(form), 2, 0, 3, 0, sizeof buffer, "code", buffer), 0);
        EXPECT_STREQ(buffer, "query") << text;
    }
}

TEST_F(FieldNames, GiveTheirDefinition) {
    struct Case {
        const char* name;
        int kind, item, column;
        const char* result;
    };
    for (auto [name, kind, item, column, result] : {Case{"price", 0, 1, 0, "#,##0"},
                                                    {"total", 20, 2, 0, "price*2"},
                                                    {"G", 9, 11, 0, "2"},
                                                    {"G", 0, 1, 2, "title2"},
                                                    {"chart", 13, 3, 0, "a query"},
                                                    {"chart", 13, 22, 0, "2"},
                                                    {"price", 0, 9, 0, ""}}) {
        char buffer[20] = "?";
        EXPECT_EQ(fieldDataInfo(section_, 2, kind, item, column, sizeof buffer, name, buffer), 0);
        EXPECT_STREQ(buffer, result) << name << ' ' << item;
    }
    char buffer[5] = "?";
    // The mask has 5 bytes and needs 6 with its terminator, so size 5 returns the length and
    // leaves the buffer as it was.
    EXPECT_EQ(fieldDataInfo(section_, 2, 0, 1, 0, 5, "price", buffer), 5);  // no room for the end
    EXPECT_STREQ(buffer, "?");
    EXPECT_EQ(fieldDataInfo(section_, 1, 0, 1, 0, 0, "price", nullptr), 6);
    EXPECT_EQ(fieldDataInfo(section_, 1, 8, 1, 0, 0, "price", nullptr), -70);
    EXPECT_EQ(fieldDataInfo(section_, 1, 0, 1, 0, 0, std::string(31, 'a'), nullptr), -2);
}

}  // namespace
}  // namespace ox
