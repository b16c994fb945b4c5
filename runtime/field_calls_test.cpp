/*
 * Sets fields by name through the ox calls and checks the return codes and the values that the job
 * keeps. startWithFields starts a job whose form has data fields, calculated fields, a grid and
 * big fields; shown, row and values then look into the job, so no painted page has to be compared.
 * Calculated fields get their values during oxDrawForm, so tests draw before they look at them.
 * Several tests give a good value first and a refused one after it, to see that nothing of the old
 * record is left.
 */
#include <sys/stat.h>

#include "engine/form/field_order.h"
#include "engine/form/field_values.h"
#include "engine/job/job_context.h"
#include "engine/job/job_table.h"
#include "platform/codepage.h"
#include "runtime/test_job.h"

namespace ox {
namespace {

using test::FormPage;
using test::FormWriter;
using test::sjis;

// Three columns and five rows, then a mask and its numbers for each column. The masks are a text
// of five places, a number and a date, and they shape the cells that the tests expect.
std::string gridParameters(const std::string& name) {
    return name + "\t3\t5\t@@@@@\t1000\t0\t0\t0\t#,##0\t1000\t0\t0\t0\tYY/MM\t1000\t0\t0\t0";
}

class FieldCalls : public test::JobTest {
  protected:
    void startWithFields(std::int32_t stringMode) {
        FormWriter form;
        const int font = form.addFont("ＭＳ 明朝");
        FormPage& page = form.addPage();
        page.data(0, 0, 3000, 400, font, 100, "price", "##,##0");
        page.data(0, 500, 3000, 400, font, 100, "氏名", "&&&&&&&&&&");
        page.data(0, 1000, 3000, 400, font, 100, "auto", "!");
        page.data(0, 1500, 3000, 400, font, 100, "time", "HH:NN:SS HH:NN:SS HH:NN:SS");
        // With wordWrap 11 this field differs from the others: it takes texts, but it refuses
        // OX_FIELD_BOLD.
        page.data(0, 2000, 3000, 400, font, 100, "button", "#").wordWrap = 11;
        // total and twice are calculated from another field. sum also uses its own last value, so
        // it runs on from one drawing to the next.
        page.data(0, 2500, 3000, 400, font, 100, "total", "##,##0", "price*3");
        page.data(0, 2800, 3000, 400, font, 100, "twice", "##,##0", "氏名*2").fieldNo = 2;
        page.data(0, 2900, 3000, 400, font, 100, "sum", "##,##0", "sum+price").fieldNo = 3;
        page.grid(0, 3000, 3000, 2000, font, 100, gridParameters("items"));
        // The order matters: big fields are numbered from 0 as they are added, so the tests know
        // code as big(0), photo as big(1) and chart as big(2).
        page.big(0, 6000, 2000, 800, 11, false, "code\t1\t0\t100\t-1\t0\t0\t0\t0\t0\t0\t0\t0\t1\t");
        page.big(0, 7000, 2000, 800, 12, false, "photo\t2\t0\t");
        page.big(0, 8000, 2000, 800, 13, false,
                 "chart\t3\t0\t4\t0\t4\t0\t4\t0\t1\t1\t0\t\t1\ta\t2\t1\t0\t0\t0\t1\t0\t");
        page.big(0, 9000, 1000, 1000, 11, false, "link\t11\t0\t1\t8\t200\t");
        page.big(0, 10000, 5000, 300, 11, false, "post\t8\t0\t0\t360\t120\t0\t0\t60\t60");
        start(form, OX_KIND_PNG, stringMode);
    }
    const FieldValues& values() const { return *findContext(job)->fieldValues; }
    // What a data field will show; nothing when it has no value.
    std::string shown(const char* name) const {
        // The form keeps its names in code page 932, so the name is converted whatever string mode
        // the job has. A name that the form lacks makes field.value() throw, so a misspelt test
        // fails and does not pass as a field without a value.
        const auto field = findFieldHead(findJob(job)->form.section(), DATA2, sjis(name));
        const DataValue* value = values().data(DATA2, field.value());
        return value ? platform::utf8FromUtf16(value->text) : "nothing";
    }
    std::string row(std::int32_t number) const {
        const GridValue* value = values().grid(0);
        // Rows count from 1 in the calls and from 0 in the value, so number must be at least 1.
        if (!value || !value->rows[number - 1]) return "nothing";
        return platform::utf8FromUtf16(value->rows[number - 1]->text);
    }
};

TEST_F(FieldCalls, ValuesPassTheMaskOfTheirField) {
    startWithFields(OX_STRINGS_932);
    EXPECT_EQ(oxSetFieldText(job, "price", "1234"), 0);
    // The mask ##,##0 has six places, so 1234 becomes 1,234 with one space before it. 1234567
    // would need nine and is refused, which also takes away the 1,234.
    EXPECT_EQ(shown("price"), " 1,234");
    EXPECT_EQ(oxSetFieldText(job, "price", "1234567"), OX_ERR_TOO_LONG);
    EXPECT_EQ(shown("price"), "nothing");
    // With an overflow character the call still reports the error, but the six places are filled
    // with that character.
    EXPECT_EQ(oxSetString(job, OX_TEXT_OVERFLOW, "*"), 0);
    EXPECT_EQ(oxSetFieldText(job, "price", "1234567"), OX_ERR_TOO_LONG);
    EXPECT_EQ(shown("price"), "******");
    EXPECT_EQ(oxSetFieldText(job, sjis("氏名").c_str(), sjis("山田").c_str()), 0);
    EXPECT_EQ(oxSetFieldText(job, "auto", "text"), 0);
    EXPECT_EQ(oxSetFieldText(job, "button", "1"), 0);
    EXPECT_EQ(oxSetFieldTextW(job, u"button", u"1"), 0);
    EXPECT_EQ(shown("button"), "1");
}

TEST_F(FieldCalls, EachOfManyValuesGoesToItsFieldWhateverFormCameBefore) {
    constexpr int kFields = 100, kRounds = 3;  // so often that the fields are listed
    const auto name = [](int i) { return "field" + std::to_string(i); };
    FormWriter forms[2];
    for (FormWriter& form : forms) {
        const int font = form.addFont("ＭＳ 明朝");
        FormPage& page = form.addPage();
        // The second form lists the names backwards: field7 is at 7 in the first form and at 92 in
        // the other. Places remembered from the first form would send the values to the wrong
        // fields.
        for (int i = 0; i < kFields; ++i)
            page.data(0, 0, 3000, 400, font, 100, name(&form == forms ? i : kFields - 1 - i),
                      "&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&");
        // This mask takes one character, so the six of "field7" would be refused if they came
        // here.
        page.data(0, 0, 3000, 400, font, 100, name(7), "&");  // the first of a name counts
    }
    start(forms[0]);
    forms[1].save(path("other.oxf"));
    for (const char* form : {"form.oxf", "other.oxf"}) {
        ASSERT_EQ(oxSetForm(job, path(form).c_str(), 1, "", 100, 0, 0), 0);
        for (int round = 0; round < kRounds; ++round)
            for (int i = 0; i < kFields; ++i) {
                ASSERT_EQ(oxSetFieldText(job, name(i).c_str(), name(i).c_str()), 0);
                EXPECT_EQ(shown(name(i).c_str()), name(i)) << form;
            }
        // The beginning of a name is no match, though a hundred fields start with it.
        EXPECT_EQ(oxSetFieldText(job, "field", "1"), OX_ERR_NO_FIELD);
    }
}

TEST_F(FieldCalls, ARefusedValueLeavesNothingOfTheRecordBefore) {
    startWithFields(OX_STRINGS_UTF8);
    // A complete record is set and drawn first, so that each kind of field has something to lose.
    EXPECT_EQ(oxSetFieldText(job, "price", "1,200"), 0);
    EXPECT_EQ(oxSetFieldText(job, "氏名", "佐藤"), 0);
    EXPECT_EQ(oxSetFieldBarcode(job, "code", "490123456789", nullptr), 0);
    EXPECT_EQ(oxSetFieldImage(job, "photo", "tests/data/pictures/greys-grey.jpg"), 0);
    EXPECT_EQ(oxSetFieldGraph(job, "chart", "1,2,3"), 0);
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);

    EXPECT_EQ(oxSetFieldText(job, "price", "12.5"), OX_ERR_TOO_LONG);
    // Seven characters of double width need 14 places, and the mask has 10.
    EXPECT_EQ(oxSetFieldText(job, "氏名", "山本五十六太郎"), OX_ERR_TOO_LONG);
    EXPECT_EQ(oxSetFieldBarcode(job, "code", "x", nullptr), OX_ERR_BARCODE_LENGTH);
    EXPECT_EQ(oxSetFieldImage(job, "photo", "none.jpg"), OX_ERR_NO_PICTURE);
    EXPECT_EQ(oxSetFieldGraph(job, "chart", std::string(40000, '1').c_str()), OX_ERR_ARGUMENT);
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    // total was given no value itself; it is empty because price, from which it is calculated, has
    // none.
    for (const char* name : {"price", "氏名", "total"}) EXPECT_EQ(shown(name), "nothing") << name;
    for (std::int32_t big = 0; big < 3; ++big) EXPECT_FALSE(values().big(big)) << big;
}

TEST_F(FieldCalls, TheLastTextShowsHoweverItWasGiven) {
    startWithFields(OX_STRINGS_932);
    const std::string name = sjis("氏名");
    EXPECT_EQ(oxSetFieldTextW(job, u"氏名", u"髙橋"), 0);
    // Narrow and wide calls write to the same field, so each must replace what the other left.
    EXPECT_EQ(oxSetFieldText(job, name.c_str(), "Yamada"), 0);
    EXPECT_EQ(shown("氏名"), "Yamada");
    EXPECT_EQ(oxSetFieldTextW(job, u"氏名", u"髙橋"), 0);
    EXPECT_EQ(shown("氏名"), "髙橋");
    // As bindings give what code page 932 lacks.
    EXPECT_EQ(oxSetFieldText(job, name.c_str(), "\xEF\xBB\xBF𠮷野"), 0);
    EXPECT_EQ(shown("氏名"), "𠮷野");
    // An empty text takes the value away altogether: shown finds no value, not an empty one.
    EXPECT_EQ(oxSetFieldText(job, name.c_str(), ""), 0);
    EXPECT_EQ(shown("氏名"), "nothing");

    EXPECT_EQ(oxSetFieldGridW(job, u"items", 1, u"a,1,26/4"), 0);
    // A row is replaced as a whole, so the 1 and the 26/4 of the call before are gone. The missing
    // number shows as 0 and the missing date as an empty cell.
    EXPECT_EQ(oxSetFieldGrid(job, "items", 1, "b"), 0);
    EXPECT_EQ(row(1), "    b\a    0\a");
    EXPECT_EQ(oxSetFieldGrid(job, "items", 1, "\x81"), 0);  // half a character
    EXPECT_EQ(row(1), "    ?\a    0\a");
    // The comma after half a character still divides the cells; it must not be swallowed as the
    // second half.
    EXPECT_EQ(oxSetFieldGrid(job, "items", 1, "\x81,5"), 0);
    EXPECT_EQ(row(1), "    ?\a    5\a");
}

TEST_F(FieldCalls, ALongTimeKeepsOffTheNextField) {
    startWithFields(OX_STRINGS_932);
    const char* value = "123456789/123456789/123456789/123456789/123456789/123456789";
    // The value has 59 characters and the mask 26. Unlike a price that is too long, it leaves
    // something to show, and that is held to 64 characters.
    EXPECT_EQ(oxSetFieldText(job, "time", value), OX_ERR_TOO_LONG);
    EXPECT_EQ(shown("time").size(), 64U);  // two records hold the field's definition
}

TEST_F(FieldCalls, GridRowsAreCutIntoFormattedCells) {
    startWithFields(OX_STRINGS_UTF8);
    // The fourth cell has no column and is dropped without an error. 漢字 takes four of the five
    // places, so one space comes first.
    EXPECT_EQ(oxSetFieldGrid(job, "items", 2, "漢字,1234,2026/5,more"), 0);
    EXPECT_EQ(row(2), " 漢字\a1,234\a2026/05");
    // The two bytes left of a three-byte character become one question mark, and the comma behind
    // them still divides the cells.
    EXPECT_EQ(oxSetFieldGrid(job, "items", 2, "漢\xE5\xAD,1"), 0);  // cut by its length
    EXPECT_EQ(row(2), "  漢?\a    1\a");
    // In a value the bell character stands for a comma within a cell, so the second cell is the
    // number 1,234. In the text that row gives, the same character divides the cells.
    EXPECT_EQ(oxSetFieldGrid(job, "items", 2, "a\ab,1\a234"), 0);  // commas inside the cells
    EXPECT_EQ(row(2), "  a,b\a1,234\a");
    // The cell that is too long is emptied and the call reports it, but the 5 beside it is kept.
    EXPECT_EQ(oxSetFieldGrid(job, "items", 3, "toolong,5"), OX_ERR_TOO_LONG);
    EXPECT_EQ(row(3), "\a    5\a");
    EXPECT_EQ(oxSetString(job, OX_TEXT_CELL_SEPARATOR, "|"), OX_ERR_ARGUMENT);
    // With the tab as separator a comma is plain text in the first cell and part of the number in
    // the second.
    EXPECT_EQ(oxSetString(job, OX_TEXT_CELL_SEPARATOR, "\t"), 0);
    EXPECT_EQ(oxSetFieldGrid(job, "items", 3, "a,b\t1,000"), 0);
    EXPECT_EQ(row(3), "  a,b\a1,000\a");
    // The grid has five rows, so 0 and 6 are just outside it.
    for (const std::int32_t wrong : {0, 6, 101})
        EXPECT_EQ(oxSetFieldGrid(job, "items", wrong, "a"), OX_ERR_ARGUMENT);
}

TEST_F(FieldCalls, CalculatedFieldsFollowTheirValues) {
    startWithFields(OX_STRINGS_UTF8);
    // The comma in the value does not disturb the calculation: 1,200 * 3 = 3,600.
    EXPECT_EQ(oxSetFieldText(job, "price", "1,200"), 0);
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    EXPECT_EQ(shown("total"), " 3,600");
    // Never the amount of the row before.
    EXPECT_EQ(oxSetFieldText(job, "price", "99999"), 0);
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    // 99,999 fits the mask of price, but three times that is 299,997, seven characters for six
    // places, so total has no value.
    EXPECT_EQ(shown("total"), "nothing");
    EXPECT_EQ(oxSetFieldText(job, "price", "8%"), 0);
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    // The percent sign is dropped and the number stays 8, not 0.08, so total is 8 * 3 = 24.
    EXPECT_EQ(shown("price"), "     8");
    EXPECT_EQ(shown("total"), "    24");
    // A text field can be doubled if it holds a number. The word none leaves twice without a
    // value, and oxDrawForm still answers 0.
    for (const auto& [name, twice] : {std::pair{"3", "     6"}, {"none", "nothing"}}) {
        EXPECT_EQ(oxSetFieldText(job, "氏名", name), 0);
        EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
        EXPECT_EQ(shown("twice"), twice);
    }
}

TEST_F(FieldCalls, RunningTotalsEndWithTheirPage) {
    startWithFields(OX_STRINGS_UTF8);
    for (int page = 0; page < 2; ++page) {
        for (const auto& [price, sum] : {std::pair{"5", "     5"}, {"-20", "   -15"}}) {
            EXPECT_EQ(oxSetFieldText(job, "price", price), 0);
            // Form and fields are drawn in two calls for one record, and the price must be added
            // once: adding it in both would give 10 for the 5.
            EXPECT_EQ(oxDrawForm(job, OX_DRAW_FORM), 0);
            EXPECT_EQ(oxDrawForm(job, OX_DRAW_FIELDS), 0);
            EXPECT_EQ(shown("sum"), sum);
        }
        // Within a page the total goes from 5 to 5 - 20 = -15. The second round expects 5 again,
        // so ending the page must clear it.
        EXPECT_EQ(oxEndPage(job), 0);
    }
}

TEST_F(FieldCalls, BarcodesAreCheckedAndGiveTheirText) {
    startWithFields(OX_STRINGS_UTF8);
    char text[100] = "?";
    EXPECT_EQ(oxSetFieldBarcode(job, "code", "49012345678x", text), OX_ERR_BARCODE_CHARACTER);
    EXPECT_EQ(oxSetFieldBarcode(job, "code", "490", text), OX_ERR_BARCODE_LENGTH);
    EXPECT_FALSE(values().big(0));
    // The text needs 13 digits and a zero. A room of 13 is too small, so the call answers 14,
    // leaves the buffer alone and does not set the barcode.
    EXPECT_EQ(oxSetFieldBarcodeEx(job, "code", "490123456789", 13, text), 14);
    EXPECT_STREQ(text, "?");
    EXPECT_FALSE(values().big(0));
    EXPECT_EQ(oxSetFieldBarcodeEx(job, "code", "490123456789", 14, text), 0);
    // The check digit: 4+0+2+4+6+8 is 24 and three times 9+1+3+5+7+9 is 102; their sum 126 lacks 4
    // to the next ten. The field itself keeps the 12 digits without it.
    EXPECT_STREQ(text, "4901234567894");
    EXPECT_EQ(values().big(0)->data, "490123456789");
    EXPECT_EQ(oxSetFieldBarcode(job, "code", "", nullptr), 0);
    // What its drawer would refuse: 18 characters for a symbol of 17.
    EXPECT_EQ(oxSetFieldBarcode(job, "link", "http://example.com", nullptr), OX_ERR_BARCODE_LENGTH);
    EXPECT_EQ(oxSetFieldBarcode(job, "link", "http://example.jp", nullptr), 0);
    EXPECT_EQ(oxSetFieldBarcode(job, "post", "〒100-0001", text), OX_ERR_BARCODE_CHARACTER);
    EXPECT_EQ(oxSetFieldBarcode(job, "post", "100-0001", text), 0);
    // 千- becomes 1000-.
    oxSetLong(job, OX_LONG_STRING_MODE, OX_STRINGS_932);
    std::string address = "1000001", room(500, '?');
    for (int i = 0; i < 60; ++i) address += "\x90\xE7-";
    EXPECT_EQ(oxSetFieldBarcode(job, "post", address.c_str(), room.data()), 0);
    // The address has 7 + 60 * 3 = 187 bytes, and its text would have 7 + 60 * 5 = 307 characters.
    // The room is the data and 10 more, 197, so the text is cut after 196 and the zero follows.
    EXPECT_EQ(room.find('\0'), address.size() + 9);
}

TEST_F(FieldCalls, PicturesMustBeThere) {
    startWithFields(OX_STRINGS_UTF8);
    // A pipe would wait for its writer, and a device never ends.
    ASSERT_EQ(mkfifo(path("pipe.png").c_str(), 0600), 0);
    for (const std::string& wrong : {std::string("/no/such.png"), path("pipe.png"),
                                     std::string("/dev/zero"), std::string("/dev/stdin")}) {
        // The field call and the drawing call refuse the same path with different codes.
        EXPECT_EQ(oxSetFieldImage(job, "photo", wrong.c_str()), OX_ERR_NO_PICTURE) << wrong;
        EXPECT_EQ(oxDrawImage(job, 0, 0, 1000, 1000, 0, 1, wrong.c_str()), OX_ERR_OPEN_FILE);
    }
    EXPECT_FALSE(values().big(1));
    EXPECT_EQ(oxSetFieldImage(job, "photo", "tests/data/pictures/greys-grey.jpg"), 0);
    EXPECT_EQ(oxSetString(job, OX_TEXT_PICTURE_FOLDER, "tests/data/pictures"), 0);
    // The folder before the backslash does not count; the picture is found by its file name in the
    // folder just set.
    EXPECT_EQ(oxSetFieldImage(job, "photo", "elsewhere\\greys-grey.jpg"), 0);
    EXPECT_EQ(oxSetFieldImage(job, "photo", ""), 0);
    EXPECT_EQ(oxSetFieldImageData(job, "photo", -1, "x"), OX_ERR_ARGUMENT);
    EXPECT_EQ(oxSetFieldImageData(job, "photo", 3, nullptr), OX_ERR_ARGUMENT);
    // The bytes are stored without a test whether they are a picture, so three letters are
    // accepted.
    EXPECT_EQ(oxSetFieldImageData(job, "photo", 3, "abc"), 0);
    EXPECT_EQ(values().big(1)->data, "abc");
}

TEST_F(FieldCalls, AttributesReachFieldsAndCells) {
    startWithFields(OX_STRINGS_UTF8);
    const auto ofCell = [&](std::int32_t column, std::int32_t row) {
        return values().attribute(GRID, FieldAttributeId::kTextColour, 0, column, row).value_or(-1);
    };
    EXPECT_EQ(oxSetFieldLong(job, "price", OX_FIELD_BOLD, 1), 0);
    // The 0 is accepted but takes nothing back: the attribute remains 1.
    EXPECT_EQ(oxSetFieldLong(job, "price", OX_FIELD_BOLD, 0), 0);
    EXPECT_EQ(values().attribute(DATA2, FieldAttributeId::kBold, 0), 1);
    // The letters for column and row may be small or capital. A row without a column means all the
    // cells of that row.
    EXPECT_EQ(oxSetFieldLong(job, "items@c2R3", OX_FIELD_COLOUR, 10), 0);
    EXPECT_EQ(oxSetFieldLong(job, "items@R4", OX_FIELD_COLOUR, 20), 0);
    // This is set last, yet the cell and the row keep their colours: the narrower setting wins,
    // not the later one. Cell 1, 1 has no colour of its own and gets 30.
    EXPECT_EQ(oxSetFieldLong(job, "items", OX_FIELD_COLOUR, 30), 0);
    EXPECT_EQ(ofCell(2, 3), 10);
    EXPECT_EQ(ofCell(1, 4), 20);
    EXPECT_EQ(ofCell(1, 1), 30);
    // These are a number without a letter, two rows, a row with too many digits, an unknown letter
    // and a field that the form lacks.
    for (const char* wrong : {"items@3", "items@R1R2", "items@R1234567890", "items@X1", "none@R1"})
        EXPECT_EQ(oxSetFieldLong(job, wrong, OX_FIELD_COLOUR, 0), OX_ERR_NO_FIELD) << wrong;
    EXPECT_EQ(oxSetFieldLong(job, "price", OX_FIELD_SIZE, 2001), OX_ERR_ARGUMENT);
    EXPECT_EQ(oxSetFieldLong(job, "button", OX_FIELD_BOLD, 1), OX_ERR_ARGUMENT);
}

TEST_F(FieldCalls, NamesHandlesAndDocumentsAreChecked) {
    startWithFields(OX_STRINGS_UTF8);
    EXPECT_EQ(oxSetFieldText(job, nullptr, "x"), OX_ERR_ARGUMENT);
    EXPECT_EQ(oxSetFieldText(job, "", "x"), OX_ERR_ARGUMENT);
    // A name of 31 characters is too long and counts as a wrong argument. PRICE is well formed but
    // not found, since capital and small letters differ.
    EXPECT_EQ(oxSetFieldText(job, std::string(31, 'a').c_str(), "x"), OX_ERR_ARGUMENT);
    EXPECT_EQ(oxSetFieldText(job, "PRICE", "1"), OX_ERR_NO_FIELD);
    EXPECT_EQ(oxSetFieldText(job, "\xFF\xFE", "1"), OX_ERR_ARGUMENT);  // not UTF-8
    EXPECT_EQ(oxSetFieldText(12345678, "price", "1"), OX_ERR_HANDLE);
    // A missing text counts as an empty one, while a missing name is an error.
    EXPECT_EQ(oxSetFieldText(job, "price", nullptr), 0);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    // The job is still open but its document has ended, so the code is not that of a wrong handle.
    EXPECT_EQ(oxSetFieldText(job, "price", "1"), OX_ERR_NOT_STARTED);
}

TEST_F(FieldCalls, ALabelBeginsWithoutTheValuesOfTheLast) {
    FormWriter form;
    FormPage& page = form.addPage();
    page.header.labelMode = 1;
    // Two across and two down make four labels, so label 5 at the end of the test is refused.
    page.header.labelsAcross = page.header.labelsDown = 2;
    page.header.labelWidth = page.header.labelHeight = 3000;
    page.data(0, 0, 3000, 400, form.addFont("ＭＳ 明朝"), 100, "name", "&&&&&&");
    start(form);
    EXPECT_EQ(oxSetFieldText(job, "name", "Mori"), 0);
    EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
    // Drawing moves on to the next label and clears the values, so the name is gone right after
    // the call.
    EXPECT_EQ(shown("name"), "nothing");
    EXPECT_EQ(oxSetLong(job, OX_LONG_LABEL, 5), OX_ERR_ARGUMENT);
}

}  // namespace
}  // namespace ox
