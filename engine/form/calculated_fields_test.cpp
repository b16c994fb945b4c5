#include "engine/form/calculated_fields.h"

#include <gtest/gtest.h>

#include "engine/form/form_reader.h"
#include "tests/support/form_writer.h"

namespace ox {
namespace {

class CalculatedFields : public testing::Test {
  protected:
    // Adds a field with its formula.
    static auto fieldsOn(test::FormPage& page) {
        return [&page](const char* name, const char* expression) {
            page.data(0, 0, 10, 10, 0, 105, name, "#,##0", expression);
        };
    }
    void load(const test::FormWriter& form) {
        const std::string file = form.bytes();
        FormMemorySource source({reinterpret_cast<const std::byte*>(file.data()), file.size()});
        ASSERT_EQ(readRuntimeFormHeader(source, model_.header), HeaderError::kNone);
        ASSERT_TRUE(readSectionDirectory(source, model_.header, model_.directory));
        ASSERT_EQ(readRuntimeSection(source, 1, model_), SectionError::kNone);
    }
    std::u16string& value(std::string_view name) { return data(name).text; }
    DataValue& data(std::string_view name) {
        for (std::int32_t i = 0; i < model_.section().count(DATA2); ++i)
            if (model_.section().fieldName(DATA2, i) == name) return values_.editData(DATA2, i);
        throw std::out_of_range("no such field");
    }
    void calculate() {
        calculateFields(
            model_, DATA2, values_, [&](std::string_view name, const FormulaResult& result) {
                data(name) = {result.text};
                data(name).count(0, result.outcome == FormulaOutcome::kFailed ? CountsAs::kUnknown
                                    : result.isOfBlanks                       ? CountsAs::kNothing
                                                                              : CountsAs::kShown);
            });
    }

    FormModel model_;
    FieldValues values_;
};

TEST_F(CalculatedFields, FollowTheOrderNumbersAndWhatTheyUse) {
    test::FormWriter form;
    test::FormPage& page = form.addPage();
    const auto field = [&](const char* name, const char* expression, int order) {
        page.data(0, 0, 10, 10, 0, 105, name, "#,##0.0", expression).fieldNo = order;
    };
    field("late", "early+1", 3000);
    field("A", "B*2", 1);
    field("B", "C+1", 2);
    field("C", "", 3);
    field("second", "C", 2);       // the order of B: never evaluated
    field("early", "C*10", 5000);  // out of range: before all others
    field("none", "C-C", 7);
    field("failed", "1/none", 8);
    load(form);
    value("B") = u"100";
    value("C") = u"4";
    value("second") = u"kept";
    value("failed") = u"of the page before";
    calculate();

    EXPECT_EQ(value("A"), u"10.0") << "twice the B of this page";
    EXPECT_EQ(value("B"), u"5.0");
    EXPECT_EQ(value("second"), u"kept");
    EXPECT_EQ(value("early"), u"40.0");
    EXPECT_EQ(value("late"), u"41.0");
    EXPECT_EQ(value("none"), u"0.0");
    EXPECT_EQ(value("failed"), u"");
}

TEST_F(CalculatedFields, FailWithWhatTheyAreBuiltOn) {
    test::FormWriter form;
    test::FormPage& page = form.addPage();
    const auto field = fieldsOn(page);
    field("refused", "");
    field("blank", "");
    field("sum", "refused+1");
    field("total", "sum*2+blank");
    field("copy", "total");
    field("share", "blank/blank");
    field("rest", "share+5");
    field("nothing", "blank+blank");
    field("average", "nothing/blank");
    field("part", "rest/nothing");
    field("joined", "5 blank");
    page.grid(0, 0, 10, 10, 0, 105, "T\t2\t1\tx");
    field("cell", "T[2:1]+1");
    field("beside", "T[1:1]+1");
    load(form);
    data("refused").count(0, CountsAs::kUnknown);
    data("blank") = {u"0", TextSource::kBytes, {{0, CountsAs::kNothing}}};  // by its mask
    values_.editGrid(0).rows[0] = {u"3\x07", TextSource::kUnits, {{1, CountsAs::kUnknown}}};
    for (const char* name : {"sum", "total", "copy", "share", "cell"}) value(name) = u"before";
    calculate();

    for (const char* name : {"sum", "total", "copy", "cell", "part"}) {
        EXPECT_EQ(value(name), u"") << name;
        EXPECT_EQ(data(name).countsAs(), CountsAs::kUnknown) << name;
    }
    for (const char* name : {"share", "average"}) {
        EXPECT_EQ(value(name), u"") << name;
        EXPECT_NE(data(name).countsAs(), CountsAs::kUnknown) << name;
    }
    EXPECT_EQ(value("rest"), u"5") << "a blank share counts as 0";
    EXPECT_EQ(value("joined"), u"50") << "of what is shown";
    EXPECT_EQ(value("beside"), u"4");
}

TEST_F(CalculatedFields, FailInACircleAndWithUnknownNames) {
    test::FormWriter form;
    test::FormPage& page = form.addPage();
    const auto field = fieldsOn(page);
    field("小計", "");
    field("a", "b+1");
    field("b", "c+1");
    field("c", "a");
    field("itself", "itself+1");
    field("misspelt", "小計+消費説");
    field("cell", "表[1:1]+1");
    field("before", "前頁計+小計");
    form.addPage().data(0, 0, 10, 10, 0, 105, "前頁計", "#,##0", "");
    load(form);
    value(test::sjis("小計")) = u"500";
    calculate();

    for (const char* name : {"a", "b", "c", "itself", "misspelt", "cell"})
        EXPECT_EQ(data(name).countsAs(), CountsAs::kUnknown) << name;
    EXPECT_EQ(value("before"), u"500") << "a field of another page is blank here";
}

TEST_F(CalculatedFields, UseNamesThatBeginWithDigits) {
    test::FormWriter form;
    test::FormPage& page = form.addPage();
    const auto field = fieldsOn(page);
    field("year", "1月+2月*2+12月+3月");
    field("1月", "");
    field("2月", "1月+1");
    field("月", "");
    form.addPage().data(0, 0, 10, 10, 0, 105, "12月", "#,##0", "");
    load(form);
    value(test::sjis("1月")) = u"10";
    value(test::sjis("月")) = u"5";
    calculate();

    EXPECT_EQ(value("year"), u"67") << "12月 is of another page, 3月 a number and a field";
}

TEST_F(CalculatedFields, ReadGridCells) {
    test::FormWriter form;
    test::FormPage& page = form.addPage();
    page.grid(0, 0, 10, 10, 0, 105, "T\t2\t3\tx");
    page.data(0, 0, 10, 10, 0, 105, "cell", "0", "T[2:3]");
    page.data(0, 0, 10, 10, 0, 105, "outside", "0", "T[3:3]+5");
    load(form);
    values_.editGrid(0).rows[2] = {
        u"11\x07"
        u"22",
        TextSource::kBytes};
    calculate();

    EXPECT_EQ(value("cell"), u"22");
    EXPECT_EQ(value("outside"), u"5");
}

}  // namespace
}  // namespace ox
