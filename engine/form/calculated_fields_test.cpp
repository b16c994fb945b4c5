#include "engine/form/calculated_fields.h"

#include <gtest/gtest.h>

#include "engine/form/form_reader.h"
#include "platform/codepage.h"
#include "tests/support/form_writer.h"

namespace ox {
namespace {

class CalculatedFields : public testing::Test {
  protected:
    void load(const test::FormWriter& form) {
        const std::string file = form.bytes();
        FormMemorySource source({reinterpret_cast<const std::byte*>(file.data()), file.size()});
        ASSERT_EQ(readRuntimeFormHeader(source, model_.header), HeaderError::kNone);
        ASSERT_TRUE(readSectionDirectory(source, model_.header, model_.directory));
        ASSERT_EQ(readRuntimeSection(source, 1, model_), SectionError::kNone);
    }
    std::u16string& value(std::string_view name) {
        for (std::int32_t i = 0; i < model_.section().count(DATA2); ++i)
            if (model_.section().fieldName(DATA2, i) == name)
                return values_.editData(DATA2, i).text;
        throw std::out_of_range("no such field");
    }
    void calculate() {
        calculateFields(model_.section(), DATA2, values_,
                        [&](std::string_view name, const std::optional<std::string>& result) {
                            value(name) = platform::utf16From932(result.value_or(""));
                        });
    }

    FormModel model_;
    FieldValues values_;
};

TEST_F(CalculatedFields, FollowTheOrderNumbers) {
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

    EXPECT_EQ(value("A"), u"200.0");
    EXPECT_EQ(value("B"), u"5.0");
    EXPECT_EQ(value("second"), u"kept");
    EXPECT_EQ(value("early"), u"40.0");
    EXPECT_EQ(value("late"), u"41.0");
    EXPECT_EQ(value("none"), u"0.0");
    EXPECT_EQ(value("failed"), u"");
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
