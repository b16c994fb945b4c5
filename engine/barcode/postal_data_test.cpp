#include "engine/barcode/postal_data.h"

#include <gtest/gtest.h>
#include <iconv.h>

namespace ox {
namespace {

std::string shiftJis(std::string text) {
    const iconv_t converter = iconv_open("CP932", "UTF-8");
    std::string result(text.size() * 2, '\0');
    char* in = text.data();
    char* out = result.data();
    std::size_t inLeft = text.size();
    std::size_t outLeft = result.size();
    EXPECT_EQ(iconv(converter, &in, &inLeft, &out, &outLeft), 0U) << text;
    iconv_close(converter);
    result.resize(result.size() - outLeft);
    return result;
}

TEST(CustomerBarcodeData, BuildsTheBarcode) {
    const struct {
        const char* input;
        const char* text;
        const char* barcode;
    } cases[] = {
        {"1234567本町二丁目十五番地三号", "2-15-3", "<12345672-15-3%%%%%%%%>"},
        {"1234567本町二丁目十五番地三号Ａ棟", "2-15-3A", "<12345672-15-3!0%%%%%#>"},
        {"46000011-22-30-504", "1-22-30-504", "<46000011-22-30-504%%9>"},
        {"123-4567本町ABC1丁目3F", "1-3", "<12345671-3%%%%%%%%%%8>"},
        {"123-4567本町A棟5-1", "A5-1", "<1234567!05-1%%%%%%%%4>"},
        {"１２３－４５６７", "", "<1234567%%%%%%%%%%%%%@>"},
        {"1234", "", "<1234%%%%%%%%%%%%%*>"},
    };
    for (const auto& c : cases) {
        const auto result = makeCustomerBarcodeData(shiftJis(c.input));
        ASSERT_TRUE(result) << c.input;
        EXPECT_EQ(result->text, c.text) << c.input;
        EXPECT_EQ(result->barcode, c.barcode) << c.input;
    }
}

TEST(CustomerBarcodeData, ReadsTheAddressNumber) {
    const struct {
        const char* address;
        const char* text;
    } cases[] = {
        {"本町十丁目", "10"},
        {"二十丁目十二", "20-12"},
        {"百十番三百五号千二百の二千十", "110-305-1200-2010"},
        {"一二三番地", "123"},
        {"二丁目一〇一番地二〇", "2-101-20"},
        {"三条四日市5", "5"},
        {"三条", ""},
        {"本町四－二ー八―十‐一", "4-2-8-10-1"},
        {"二番地八　見本ビル三階", "2-8"},
        {"本町二丁目八（見本ビル）", "2-8"},
        {"十余二　３", "3"},
        {"十余二－３", "3"},
        {"十余二348", "348"},
        {"3-1五番町２二番町", "3-1-5-2-2"},
        {"１－２－３　ハイム（二）２０５", "1-2-3-205"},
        {"一－二　サンタワー三　二〇一　", "1-2-201"},
        {"５－１０〇号室", "5-100"},
        {"ABC1", "1"},
        {"3F", "3"},
        {"3F-2", "3-2"},
        {"3F2", "3-2"},
        {"A-3", "A3"},
        {"a-b-c", "ABC"},
        {"1・2／3&4.5･6", "123456"},
        {"第５地割＃１２", "5-12"},
        {"1-2-3-4-5-67A-8-9", "1-2-3-4-5-67A8-9"},
    };
    for (const auto& c : cases) {
        const auto result = makeCustomerBarcodeData("1234567" + shiftJis(c.address));
        ASSERT_TRUE(result) << c.address;
        EXPECT_EQ(result->text, c.text) << c.address;
        EXPECT_EQ(result->barcode.size(), 23U);
    }
    EXPECT_EQ(makeCustomerBarcodeData("12345671-2-3-4-5-67A")->barcode.substr(8, 13),
              "1-2-3-4-5-67!");
}

TEST(CustomerBarcodeData, RefusesOtherCharactersInThePostalCode) {
    for (const char* input : {"〒1234567", "123 4567", "12345６a"})
        EXPECT_FALSE(makeCustomerBarcodeData(shiftJis(input))) << input;
}

TEST(CustomerBarcodeData, EndsInsideACharacter) {
    EXPECT_EQ(makeCustomerBarcodeData("12345671\x92")->text, "1");
    EXPECT_FALSE(makeCustomerBarcodeData("123\x82"));
}

}  // namespace
}  // namespace ox
