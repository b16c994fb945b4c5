/*
 * Checks calculateFields on forms that are written in memory and read back by the runtime reader.
 * Each test adds fields to a page, calls load, and only then sets values, as these are found
 * through the names in the loaded model. calculate runs one drawing and stores results as plain
 * text, while drawn repeats it with a new amount each time. The tests cover evaluation order,
 * running totals, failures and refusals, names that begin with digits, and grid cells.
 */
#include "engine/form/calculated_fields.h"

#include <gtest/gtest.h>

#include "engine/form/form_reader.h"
#include "platform/codepage.h"
#include "tests/support/form_writer.h"

namespace ox {
namespace {

class CalculatedFields : public testing::Test {
  protected:
    // Adds a field with its formula.
    static auto fieldsOn(test::FormPage& page) {
        return [&page](const char* name, const char* expression) -> Data2Record& {
            return page.data(0, 0, 10, 10, 0, 105, name, "#,##0", expression);
        };
    }
    void load(const test::FormWriter& form) {
        // The source is given a pointer into this string, which therefore has to live until the
        // section is read. The steps build on each other: the directory needs the header, and the
        // section needs both in the model.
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
    std::vector<std::string> calculate() {
        return calculateFields(model_.section(), DATA2, values_,
                               [&](std::string_view name, const FormulaResult& result) {
                                   // The assignment replaces the whole DataValue, so the flag has
                                   // to be set after it. The flag lets a later run hide or empty
                                   // the value as its own result instead of keeping it as one from
                                   // the program.
                                   data(name) = {*result.text};
                                   data(name).isCalculated = true;
                                   return true;
                               });
    }
    // What a new page shows of a field, drawing after drawing. "?" is refused.
    std::vector<std::string> drawn(std::string_view name, const std::vector<const char*>& amounts,
                                   const char* start = "") {
        // Forgets results and refusals of the previous call, so that each list of amounts starts
        // on its own.
        values_.clear();
        value(name) = platform::utf16FromUtf8(start);
        std::vector<std::string> texts;
        for (const char* amount : amounts) {
            data("amount") = {platform::utf16FromUtf8(amount)};
            if (*amount == '?') data("amount") = {{}, TextSource::kBytes, {0}};
            calculate();
            // A hidden value still has its text, so hasValue decides what is shown.
            texts.push_back(data(name).hasValue() ? platform::utf8FromUtf16(value(name)) : "");
        }
        return texts;
    }

    FormModel model_;
    FieldValues values_;
};

TEST_F(CalculatedFields, FollowTheOrderNumbersOverWhatIsThere) {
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
    load(form);
    value("B") = u"100";
    value("C") = u"4";
    value("second") = u"kept";
    calculate();

    EXPECT_EQ(value("A"), u"200.0") << "twice the B that was there";
    EXPECT_EQ(value("B"), u"5.0");
    EXPECT_EQ(value("second"), u"kept");
    EXPECT_EQ(value("early"), u"40.0");
    EXPECT_EQ(value("late"), u"41.0");
    EXPECT_EQ(value("none"), u"0.0");
    // The second run finds the 5.0 that B got in the first, so A becomes 10.
    calculate();
    EXPECT_EQ(value("A"), u"10.0");
}

TEST_F(CalculatedFields, SumUpDrawingAfterDrawing) {
    test::FormWriter form;
    test::FormPage& page = form.addPage();
    const auto field = fieldsOn(page);
    int order = 0;
    for (const auto& [name, expression] : {std::pair{"amount", ""},
                                           {"total", "total+amount"},
                                           {"taxed", "total*2"},
                                           {"carried", "balance"},
                                           {"balance", "carried+amount"},
                                           {"change", "amount-before"},
                                           {"before", "amount"},
                                           {"double", "amount*2"},
                                           {"more", "double+1"},
                                           {"mean", "amount/amount"},
                                           {"means", "means+mean"}})
        field(name, expression).fieldNo = ++order;
    load(form);
    using Texts = std::vector<std::string>;
    // "x" is a text. Over a refused amount sums would be too low from there on.
    EXPECT_EQ(drawn("total", {"5", "7", "x", "", "1"}), Texts({"5", "12", "12", "12", "13"}));
    // Once emptied by a refusal, total reads its own refused value and cannot recover with the 7.
    EXPECT_EQ(drawn("total", {"1", "?", "7"}), Texts({"1", "", ""}));
    // Because total reads itself, even the 100 that was set from outside is dropped.
    EXPECT_EQ(drawn("total", {"?", "7"}, "100"), Texts({"", ""}));
    // With "x", total fails but keeps showing 5, so taxed is still 10; then 5 + 1 gives 6, and
    // twice that is 12.
    EXPECT_EQ(drawn("taxed", {"5", "x", "1"}), Texts({"10", "10", "12"}));
    // balance reads itself only by way of carried, so with "x" it is hidden. Its 5 is kept, and
    // carried finds it in the next drawing: 5 + 7 = 12.
    EXPECT_EQ(drawn("balance", {"5", "x", "7"}), Texts({"5", "", "12"}));
    EXPECT_EQ(drawn("balance", {"5", "?", "7"}), Texts({"5", "", ""}));
    EXPECT_EQ(drawn("balance", {"x", "7"}, "100"), Texts({"100", "107"}));
    // The 100 is marked as refused only after the first drawing, which still shows it. In the
    // second, carried meets the mark and balance is emptied.
    EXPECT_EQ(drawn("balance", {"?", "7"}, "100"), Texts({"100", ""}));
    // before is worked out after change and so holds the previous amount: 7 - 5 = 2, then 4 - 7 =
    // -3. A refused amount costs two drawings, its own and the one that reads it as before; then 7
    // - 6 = 1.
    EXPECT_EQ(drawn("change", {"5", "7", "4", "?", "6", "7"}),
              Texts({"5", "2", "-3", "", "", "1"}));
    EXPECT_EQ(drawn("double", {"5", "x", "?", "3"}), Texts({"10", "", "", "6"}));
    // A double that failed over "x" counts as 0 and gives 1, but a refused one makes more refused
    // too.
    EXPECT_EQ(drawn("more", {"5", "x", "?", "3"}), Texts({"11", "1", "", "7"}));
    // The empty amount leaves mean without a result, which adds 0, so means goes 1, 1, 2.
    EXPECT_EQ(drawn("means", {"5", "", "3"}), Texts({"1", "1", "2"}));
}

TEST_F(CalculatedFields, FailWithWhatTheyAreBuiltOn) {
    test::FormWriter form;
    test::FormPage& page = form.addPage();
    const auto field = fieldsOn(page);
    int order = 0;
    for (const auto& [name, expression] : {std::pair{"refused", ""},
                                           {"blank", ""},
                                           {"sum", "refused+1"},
                                           {"total", "sum*2+blank"},
                                           {"copy", "total"},
                                           {"given", "sum"},
                                           {"tax", "given*0.1"},
                                           {"share", "blank/blank"},
                                           {"rest", "share+5"},
                                           {"part", "rest/blank"},
                                           {"wrong", "(1+2"},
                                           {"percent", "given*10%"},
                                           {"cell", "T[2:1]+1"},
                                           {"beside", "T[1:1]+1"}})
        field(name, expression).fieldNo = ++order;
    page.grid(0, 0, 10, 10, 0, 105, "T\t2\t1\tx");
    load(form);
    data("refused").refused = {0};
    value("given") = u"500";
    // Refused columns count from 0 and those in formulas from 1: the 1 here is what T[2:1] reads,
    // while T[1:1] still gives 3.
    values_.editGrid(0).rows[0] = {u"3\x07", TextSource::kUnits, {1}};

    // given is not listed, since it has a value in spite of the refused sum, nor is share, whose
    // input is all blank.
    EXPECT_EQ(calculate(), std::vector<std::string>(
                               {"sum", "total", "copy", "part", "wrong", "percent", "cell"}));
    for (const char* name : {"sum", "total", "copy", "share", "part", "percent", "cell"})
        EXPECT_EQ(value(name), u"") << name;
    EXPECT_EQ(value("given"), u"500") << "by the program";
    // 500 * 0.1: given is marked as refused only after all fields are done, so tax can still count
    // it.
    EXPECT_EQ(value("tax"), u"50");
    EXPECT_EQ(value("rest"), u"5") << "what has no result counts as 0";
    EXPECT_EQ(value("beside"), u"4");
}

TEST_F(CalculatedFields, KnowNamesThatBeginWithDigits) {
    test::FormWriter form;
    test::FormPage& page = form.addPage();
    const auto field = fieldsOn(page);
    field("year", "1月+2月*2+12日+3月").fieldNo = 3;
    field("1月", "");
    field("2月", "1月+1").fieldNo = 2;
    field("月", "");
    load(form);
    // The loaded names are in code page 932, so the UTF-8 literal has to be converted before the
    // search.
    value(test::sjis("1月")) = u"10";
    value(test::sjis("月")) = u"5";
    calculate();

    // 1月 gives 10, 2月*2 gives 11 * 2 = 22 and 12日 nothing. That leaves 35 for 3月, the digit 3
    // followed by the 5 of 月.
    EXPECT_EQ(value("year"), u"67") << "12日 is unknown, 3月 a number and a field";
}

TEST_F(CalculatedFields, ReadGridCells) {
    test::FormWriter form;
    test::FormPage& page = form.addPage();
    page.grid(0, 0, 10, 10, 0, 105, "T\t2\t3\tx");
    page.data(0, 0, 10, 10, 0, 105, "cell", "0", "T[2:3]");
    page.data(0, 0, 10, 10, 0, 105, "outside", "0", "T[3:3]+5");
    load(form);
    // Row 3 of the grid, as rows count from 0 here. The literal is split because a hexadecimal
    // escape takes in all digits behind it, so the 22 would become part of the separator.
    values_.editGrid(0).rows[2] = {
        u"11\x07"
        u"22",
        TextSource::kBytes};
    calculate();

    EXPECT_EQ(value("cell"), u"22");
    // The grid has two columns, so column 3 reads as empty and counts as 0.
    EXPECT_EQ(value("outside"), u"5");
}

}  // namespace
}  // namespace ox
