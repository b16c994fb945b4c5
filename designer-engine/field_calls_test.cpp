// Lists of fields and fonts, in buffers of just the room that was told, and the values of fields.
#include <gtest/gtest.h>

#include <functional>

#include "designer-engine/test_form.h"
#include "engine/form/field_values.h"

namespace ox {
namespace {

std::string repeated(std::string_view text, int count) {
    std::string all;
    while (count-- > 0) all += text;
    return all;
}

class FieldCalls : public testing::Test {
  protected:
    FieldCalls() {
        addData("price\t#,##0\t\tprices\t1", 5);
        addData("total\t0\tprice*2\t\t0", 3);
        addData("way_1\t\t\t\t0", 6, /* a tick */ 11);
        const std::string grid =
            "items\t2\t3\t&&&\t900\t0\t0\t0\t##\t800\t1\t0\t0\t1\t1\t1\trows\t0\t0"
            "\tfirst\t0\t100\t100\t0\t0\t3\t128\t128\t0"
            "\tsecond\t0\t100\t100\t0\t0\t3\t128\t128\t0";
        blyGridPutInfo(form_, 0, 0, 1700, 900, length(grid), 2, 128, 0, 0, -1, 100, 100, 0, 0,
                       grid.c_str());
        addBig(11, 0, "code\t3\t0\t80\t3\t7\t0\t0\t3\t7\t0\t0\t4\t0\tcodes", 1);
        addBig(12, 1, "logo\t1\t0\tlogo.png", 9);  // is no field
        addBig(12, 0, "photo\t1\t0\tphotos", 7);
        addBig(13, 0,
               "chart\t2" + repeated("\tArial\t9", 3) + "\t0\t9\t1\t0\t\tV7\t0" +
                   repeated("\t0", 22) + "\t2" + repeated("\tseries\t0\t1\t0\t0\t1\t0", 2) + "\t3" +
                   repeated("\tcategory\t0", 3) + "\tvalues",
               4);
    }

    static std::int32_t length(const std::string& text) {
        return static_cast<std::int32_t>(text.size());
    }
    void addData(const std::string& text, std::int32_t number, std::int32_t wordWrap = 0) {
        auto info = textAt<DataInfo>(0, 0, text);
        info.fieldNo = number;
        info.wordWrap = wordWrap;
        blyDataPutInfo(form_, &info, &kPlainLook, text.c_str());
    }
    void addBig(std::int32_t kind, std::int32_t fixed, const std::string& text,
                std::int32_t number) {
        blyBigPutInfo(form_, 0, 0, 100, 100, fixed, kind, length(text), number, text.c_str());
    }
    // The entries of a list, each in so many bytes.
    template <class Get>
    static std::string entries(std::int32_t count, std::int32_t size, Get get) {
        std::vector<char> names(count * size + 1, '?');
        EXPECT_EQ(get(names.data()), 0);
        EXPECT_EQ(names.back(), '\0');
        std::string all;
        for (std::int32_t i = 0; i < count; ++i)
            all += std::string(&names[i * size], strnlen(&names[i * size], size)) + ' ';
        return all;
    }

    TestForm form_;
};

TEST_F(FieldCalls, ListNamesInTheirOrder) {
    ASSERT_EQ(blyFieldNameGetLength(form_), 7 * 30);
    EXPECT_EQ(entries(7, 30, [&](char* names) { return blyFieldNameGetString(form_, names); }),
              "price total way_1 items code photo chart ");
    const auto sorted = [&](std::int32_t mode) {
        return entries(7, mode == 1 ? 31 : 30,
                       [&](char* names) { return blyFieldNameGetSorted(form_, names, mode); });
    };
    EXPECT_EQ(sorted(0), "code items *total chart price way_1 photo ");
    EXPECT_EQ(sorted(1), "3code 2items 1total 5chart 1price 6way_1 4photo ");
    ASSERT_EQ(blyDataFieldNameGetLength(form_), 3 * 30);
    const auto data = [&](char* names) { return blyDataFieldNameGetSorted(form_, names); };
    EXPECT_EQ(entries(3, 30, data), "*total price way_1 ");
    EXPECT_EQ(blyGetNextFieldNo(form_), 8);

    ASSERT_EQ(blyFieldNameSetSorted(form_, "photo\tway_1\ttotal\tprice\tchart\titems\tcode\t"), 0);
    EXPECT_EQ(sorted(1), "4photo 6way_1 1total 1price 5chart 2items 3code ");
    EXPECT_EQ(entries(3, 30, data), "way_1 *total price ");
    EXPECT_EQ(form_.undo(), BLY_REFUSED);
}

TEST_F(FieldCalls, ListTheColumnsOfADataSheet) {
    std::int32_t count = 0;
    const auto sheet = [&](std::int32_t separator, std::int32_t withCodes) {
        std::vector<char> names(2 * blySSFieldNameGetLength(form_, &count) + 1, '?');
        EXPECT_EQ(blySSFieldNameGetString(form_, names.data(), separator, withCodes), 0);
        return std::string(names.data());
    };
    EXPECT_EQ(sheet(9, 1),
              "3code\t"
              "2(2,3)items(A1)\t6items(B1)\t6items(A2)\t6items(B2)\t6items(A3)\t6items(B3)\t"
              "5(3,2)chart(A1)\t7chart(B1)\t7chart(C1)\t7chart(A2)\t7chart(B2)\t7chart(C2)\t"
              "1price\t1way_1\t4photo\t");
    EXPECT_EQ(count, 1 + 6 + 6 + 3);
    EXPECT_TRUE(sheet(0, 0).starts_with("code\r\nitems(A1)\r\nitems(B1)\r\n"));

    std::vector<char> names(blySSTextFieldNameGetLength(form_, &count) + 1, '?');
    EXPECT_EQ(count, 3);
    ASSERT_EQ(blySSTextFieldNameGetString(form_, names.data(), 0, 0), 0);
    EXPECT_STREQ(names.data(), "total\r\nprice\r\nway_1\r\n");
}

TEST_F(FieldCalls, TellWhatTheFormSaysOfAField) {
    struct Case {
        const char* name;
        std::int32_t kind, item, column;
        const char* text;
    };
    for (const Case& asked :
         {Case{"price", BLY_DATA, 1, 0, "#,##0"}, Case{"total", BLY_DATA, 2, 0, "price*2"},
          Case{"price", 0, 3, 0, "prices"}, Case{"price", 0, 4, 0, "1"},
          Case{"items", BLY_GRID, 1, 1, "&&&"}, Case{"items", BLY_GRID, 3, 0, "rows"},
          Case{"items", 0, 11, 0, "2"}, Case{"items", 0, 12, 0, "3"},
          Case{"items", 0, 13, 1, "first"}, Case{"items", 0, 13, 2, "second"},
          Case{"code", 11, 3, 0, "codes"}, Case{"photo", 12, 3, 0, "photos"},
          Case{"chart", 13, 3, 0, "values"}, Case{"chart", 0, 21, 0, "2"},
          Case{"chart", 0, 22, 0, "2"}, Case{"chart", 0, 23, 0, "3"}}) {
        SCOPED_TRACE(testing::Message() << asked.name << ' ' << asked.item);
        const auto get = [&](std::int32_t mode, std::int32_t size, char* buffer) {
            return blyFieldDataGetInfo(form_, mode, asked.kind, asked.item, asked.column, size,
                                       asked.name, buffer);
        };
        const std::int32_t room = get(1, 0, nullptr);
        ASSERT_EQ(room, length(asked.text) + 1);
        std::vector<char> buffer(room, '?');
        EXPECT_EQ(get(2, room - 1, buffer.data()), room - 1);
        EXPECT_EQ(buffer[0], '?');
        EXPECT_EQ(get(2, room, buffer.data()), 0);
        EXPECT_STREQ(buffer.data(), asked.text);
    }
    char column[100];
    EXPECT_EQ(oxGetGridColName(form_, "items", 2, column), 0);
    EXPECT_STREQ(column, "second");
    EXPECT_EQ(blyFieldDataGetInfo(form_, 1, BLY_DATA, 2, 0, 0, "price", nullptr), 0);
    EXPECT_EQ(blyFieldDataGetInfo(form_, 1, BLY_GRID, 1, 0, 0, "price", nullptr), -70);

    std::vector<char> described(blyFieldInfoGetLength(form_), '?');
    ASSERT_EQ(blyFieldInfoGetString(form_, described.data()), 0);
    EXPECT_STREQ(described.data(),
                 "TEXT\tprice\t#,##0\r\nTEXT\ttotal\t0\r\nTEXT\tway_1\t\r\n"
                 "GRID\titems\tCOLUMN=2\tROW=3\t&&&\t##\r\n"
                 "BARCODE\tcode\tCODE39\r\nIMAGE\tphoto\t\r\nGRAPH\tchart\t\x8F\x63\x96\x5F\r\n");
}

class FieldValues : public testing::Test {
  protected:
    std::u16string value(std::int32_t field) const {
        const DataValue* data = form_.document().values.data(DATA2, field);
        return data ? data->text : u"none";
    }

    TestForm form_;
};

TEST_F(FieldValues, ThatDoNotFitAreFilledOrCut) {
    form_.addField(0, 0, "number\t##");
    form_.addField(0, 0, "text\t&&&&");
    for (const auto& [fills, cuts, number, text] :
         {std::tuple{0, 0, u"none", u"none"}, {1, 0, u"**", u"none"}, {0, 1, u"none", u"abcd"}}) {
        EXPECT_EQ(blyPutOverFlowMode(form_, fills, cuts), 0);
        EXPECT_EQ(oxSetFieldText(form_, "number", "12345"), -72);
        EXPECT_EQ(oxSetFieldText(form_, "text", "abcdef"), -72);
        EXPECT_EQ(value(0), number);
        EXPECT_EQ(value(1), text);
    }
}

// Fields of other pages have the same places in their lists.
TEST_F(FieldValues, AreThoseOfThePage) {
    form_.addField(0, 0, "first\t##");
    ASSERT_EQ(blyPageInsert(form_, 2), 0);
    form_.addField(0, 0, "second\t##");
    const std::function<std::int32_t()> ends[] = {
        [&] { return blyAllocFieldMemory(form_); }, [&] { return blyInitFieldObjInfo(form_); },
        [&] { return blyPageChange(form_, 1) - 1; }, [&] { return blyPageMove(form_, 1, 2); }};
    for (const auto& end : ends) {
        oxSetFieldText(form_, "first", "12");
        oxSetFieldText(form_, "second", "12");
        EXPECT_EQ(value(0), u"12");
        EXPECT_EQ(end(), 0);
        EXPECT_EQ(value(0), u"none");
    }
}

TEST(FontCalls, NumberTheFontsOfEachDocument) {
    TestForm form, other;
    char changed[100], fonts[100];
    ASSERT_EQ(blyCheckFontInfo(form, "0,Arial,1,34,0,1,Century,0,18,128,", changed), 2);
    EXPECT_STREQ(changed, "0,0,1,1,");
    // One that it has, under another number, and a new one.
    ASSERT_EQ(blyCheckFontInfo(form, "0,Arial,1,34,0,7,Century,0,18,128,5,Times,1,2,3,", changed),
              1);
    EXPECT_STREQ(changed, "7,1,5,2,");
    EXPECT_EQ(blyGetFontInfo(form, "2,9,0,", fonts), 2);
    EXPECT_STREQ(fonts, "2,Times,1,2,3,0,Arial,1,34,0,");

    EXPECT_EQ(blyCopyFontInfo(form, other), 0);
    EXPECT_EQ(blyGetFontInfo(other, "1,", fonts), 1);
    EXPECT_STREQ(fonts, "1,Century,0,18,128,");
    EXPECT_EQ(blyCopyFontInfo(TestForm(), other), BLY_REFUSED);
    EXPECT_EQ(blyGetFontInfo(other, "1,", fonts), 0);
}

}  // namespace
}  // namespace ox
