/*
 * Tests the query calls on small forms that FormWriter builds in code. startWithFields supplies
 * the form that most tests share, with texts, a grid, barcodes and a graph, and starts a job on
 * it; the others build their own. The tests pin down the contract for callers: the order and
 * format of lists, the sizes returned for short buffers, the codes for wrong questions, and how
 * long a finished document can be fetched.
 */
#include <array>

#include "runtime/test_job.h"

namespace ox {
namespace {

using test::FormPage;
using test::FormWriter;
using test::sjis;

class QueryCalls : public test::JobTest {
  protected:
    void startWithFields(std::int32_t stringMode = OX_STRINGS_UTF8) {
        FormWriter form;
        sjis("見積書").copy(form.header.title, 32);
        const int font = form.addFont("ＭＳ 明朝");
        FormPage& page = form.addPage();
        // The texts are added out of the order of their numbers, 5 before 2, so that a list sorted
        // by number differs from one in the order of the form. The barcode "fixed" has no number
        // and must not show up as a field.
        page.data(1440, 0, 1440, 720, font, 100, "late", "&&&").fieldNo = 5;
        page.data(0, 0, 1440, 720, font, 100, "氏名", "@@", "late+1").fieldNo = 2;
        page.data(0, 0, 1440, 720, font, 100, "odd").fieldNo = 4000;
        page.grid(0, 0, 3000, 2000, font, 100,
                  "G\t2\t10\t#,##0\t900\t0\t0\t0\t&&&"
                  "\t900\t0\t0\t0\t0\t0\t0\t\t0\t0\t品名\t0\t90\t100"
                  "\t0\t0\t3\t128\t128\t0\tsecond")
            .fieldNo = 5;
        page.big(0, 0, 900, 900, 11, false, "code\t8\t0").fieldNo = 7;
        page.big(0, 0, 900, 900, 12, true, "fixed\t1\t0\tlogo.png");
        page.big(0, 0, 900, 900, 13, false, "chart\t6\t").fieldNo = 8;
        start(form, OX_KIND_PNG, stringMode);
    }
};

TEST_F(QueryCalls, FieldsAreListedInTheirOrder) {
    startWithFields(OX_STRINGS_932);
    std::int32_t count = 0;
    const std::int32_t room = oxGetFieldLength(job, &count);
    EXPECT_EQ(count, 6);
    std::string names(static_cast<std::size_t>(room), '\0');
    ASSERT_EQ(oxGetFieldName(job, names.data()), 0);
    // Here 氏名 with number 2 stands before late with number 5, although it was added later. The
    // grid shows its 2 columns and 10 rows.
    EXPECT_EQ(names.c_str(), "1odd\t" + sjis("1氏名") + "\t1late\t2(2,10)G\t3code\t5(1,1)chart\t");
}

TEST_F(QueryCalls, DamagedCountsAreBelievedNoFurtherThanTheirText) {
    FormWriter form;
    FormPage& page = form.addPage("");
    // Both counts are the largest 32-bit number while the text behind them describes barely one
    // column. Code that trusted them would loop or allocate without end.
    page.grid(0, 0, 3000, 2000, 0, 100, "G\t2147483647\t2147483647\t&&&\t900\t0\t0\t0");
    page.big(0, 0, 900, 900, 13, false, "C\t1\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t2147483647");
    start(form);
    const auto room = static_cast<std::size_t>(oxGetFieldLength(job, nullptr));
    std::string names(1000, '\0');
    ASSERT_EQ(oxGetFieldName(job, names.data()), 0);
    // The names must stay below the room that oxGetFieldLength told, or a caller who allocates
    // just that much would be overrun.
    EXPECT_LT(std::strlen(names.c_str()), room);
    EXPECT_LT(oxGetFormString(job, 6, 0, nullptr), 100);
    EXPECT_EQ(oxSetFieldGrid(job, "G", 1, "a,b"), 0);
}

TEST_F(QueryCalls, FieldsAreDescribedLineByLine) {
    startWithFields();
    // The usual two steps: size 0 with a null buffer returns the needed size, and the second call
    // with that size fills the buffer.
    const std::int32_t size = oxGetFormString(job, 6, 0, nullptr);
    std::string text(static_cast<std::size_t>(size), '\0');
    ASSERT_EQ(oxGetFormString(job, 6, size, text.data()), 0);
    // This list keeps the order in which the fields were added, unlike the one from
    // oxGetFieldName.
    EXPECT_STREQ(text.c_str(),
                 "TEXT\tlate\t&&&\r\nTEXT\t氏名\t@@\r\nTEXT\todd\t\r\n"
                 "GRID\tG\tCOLUMN=2\tROW=10\t#,##0\t&&&\r\nBARCODE\tcode\t\r\n"
                 "GRAPH\tchart\t散布図\r\n");
}

TEST_F(QueryCalls, BuffersAreFilledWholeOrNotAtAll) {
    startWithFields();
    char text[64] = "?";
    // Three characters of three bytes each in UTF-8 make 9, so the calls below ask for 10 with the
    // closing zero. At size 9 the old "?" must survive.
    const auto size = static_cast<std::int32_t>(std::strlen("見積書"));
    EXPECT_EQ(oxGetStringEx(job, OX_STRING_TITLE, 0, nullptr), size + 1);
    EXPECT_EQ(oxGetStringEx(job, OX_STRING_TITLE, size, text), size + 1);
    EXPECT_STREQ(text, "?");
    EXPECT_EQ(oxGetStringEx(job, OX_STRING_TITLE, size + 1, text), 0);
    EXPECT_STREQ(text, "見積書");
    EXPECT_EQ(oxGetString(job, OX_STRING_TITLE, text), size);
    // Null is a question only together with size 0; with a size it is an error.
    EXPECT_EQ(oxGetStringEx(job, OX_STRING_TITLE, 10, nullptr), OX_ERR_MEMORY);
    EXPECT_EQ(oxGetString(job, OX_STRING_TITLE, nullptr), OX_ERR_MEMORY);
    EXPECT_EQ(oxGetString(job, OX_STRING_PDF, text), OX_ERR_ARGUMENT);

    EXPECT_EQ(oxGetFieldString(job, "氏名", 2, 64, text), 0);
    EXPECT_STREQ(text, "late+1");
    // An empty text still needs one byte, for its zero.
    EXPECT_EQ(oxGetFieldString(job, "odd", 1, 0, nullptr), 1);
    EXPECT_EQ(oxGetFieldString(job, "none", 1, 64, text), OX_ERR_NO_FIELD);
    EXPECT_EQ(oxGetFieldString(job, "late", 4, 64, text), OX_ERR_ARGUMENT);
}

TEST_F(QueryCalls, PlacesAndGridsAreTold) {
    startWithFields();
    char text[100];
    EXPECT_EQ(oxGetFieldPoint(job, "late", text), 0);
    // The answer gives edges in hundredths of a millimetre. 1440 twips are an inch, or 2540, so
    // the left edge is 2540, the right edge at 1440 + 1440 twips is 5080, and the lower edge at
    // 720 is 1270.
    EXPECT_STREQ(text, "2540,0,5080,1270");
    // The 16 characters above and the closing zero.
    EXPECT_EQ(oxGetFieldPointEx(job, "late", 0, nullptr), 17);
    EXPECT_EQ(oxGetFieldPoint(job, "fixed", text), OX_ERR_NO_FIELD);
    EXPECT_EQ(oxGetFieldLong(job, "G", 11), 2);
    EXPECT_EQ(oxGetFieldLong(job, "G", 12), 10);
    EXPECT_EQ(oxGetFieldLong(job, "late", 11), OX_ERR_NO_FIELD);
    EXPECT_EQ(oxGetGridColName(job, "G", 1, text), 0);
    // Shift-JIS although the job uses UTF-8 strings, because this call copies the name as the form
    // holds it.
    EXPECT_EQ(text, sjis("品名"));
    EXPECT_EQ(oxGetGridColName(job, "G", 3, text), OX_ERR_ARGUMENT);
}

TEST_F(QueryCalls, ASheetOfLabelsIsToldInTwips) {
    FormWriter form;
    SectionHeader& sheet = form.addPage().header;
    sheet.labelMode = 1;
    sheet.labelsAcross = 2;
    sheet.labelsDown = 5;
    sheet.labelWidth = 4320;
    sheet.labelHeight = 2160;
    sheet.labelGapX = 288;
    sheet.labelGapY = 144;
    start(form);
    std::array<std::int32_t, 7> told{};
    const auto ask = [&](std::int32_t* last) {
        return oxGetLabelInfo(job, &told[0], &told[1], &told[2], &told[3], &told[4], &told[5],
                              last);
    };
    // The last pointer is the one left null, so a check that stops early would miss it.
    EXPECT_EQ(ask(nullptr), OX_ERR_MEMORY);
    EXPECT_EQ(ask(&told[6]), 0);
    EXPECT_EQ(told, (std::array<std::int32_t, 7>{1, 2, 5, 4320, 2160, 288, 144}));
}

TEST_F(QueryCalls, AJobMayBeForQuestionsAlone) {
    startWithFields();
    // Leaves 0 in job, so the closed handle is not used again should a later step fail.
    oxClose(std::exchange(job, 0));
    constexpr std::int32_t kWindow = 1, kPrinter = 2;
    // These kinds differ from the OX_KIND values: with no device context given, only kPrinter
    // opens a job, and the other two are refused with codes of their own.
    EXPECT_EQ(oxOpen(OX_KIND_PRINTER, 0, 0, 0), -1);
    EXPECT_EQ(oxGetOpenError(), -100);
    EXPECT_EQ(oxOpen(kWindow, 0, 0, 0), -1);
    EXPECT_EQ(oxGetOpenError(), -101);
    job = oxOpen(kPrinter, 0, 0, 0);
    ASSERT_GT(job, 0) << oxGetOpenError();
    EXPECT_EQ(oxSetForm(job, path("form.oxf").c_str(), 1, "", 100, 0, 0), 0);
    EXPECT_EQ(oxGetLong(job, OX_GET_WIDTH), 2100);
    char text[100];
    // Places are told without a document having been started, and match those of the job in
    // PlacesAndGridsAreTold.
    EXPECT_EQ(oxGetFieldPoint(job, "late", text), 0);
    EXPECT_STREQ(text, "2540,0,5080,1270");
}

TEST_F(QueryCalls, ThePdfIsGivenOnce) {
    FormWriter form;
    form.addPage();
    start(form, OX_KIND_PDF);
    EXPECT_EQ(oxEndPage(job), 0);
    EXPECT_EQ(oxEndDoc(job), 0);
    const std::int32_t size = oxGetLong(job, OX_GET_DOCUMENT_SIZE);
    std::string document(static_cast<std::size_t>(size), 'x');
    // One byte short must return the full size and leave the first byte as it was.
    EXPECT_EQ(oxGetStringEx(job, OX_STRING_PDF, size - 1, document.data()), size);
    EXPECT_EQ(document[0], 'x');
    // The size counts one byte more than oxGetString returns.
    EXPECT_EQ(oxGetString(job, OX_STRING_PDF, document.data()), size - 1);
    EXPECT_TRUE(document.starts_with("%PDF-1."));
}

// Else the next customer would get it when his own has failed.
TEST_F(QueryCalls, ADocumentIsGivenUntilTheNextOneStarts) {
    for (const int kind : {OX_KIND_PNG, OX_KIND_TIFF, OX_KIND_PDF, OX_KIND_XPS}) {
        FormWriter form;
        form.addPage();
        start(form, kind);
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_GT(oxGetLong(job, OX_GET_DOCUMENT_SIZE), 0) << kind;
        // Starting the next document must already drop the finished one; aborting it must not
        // bring that back.
        EXPECT_EQ(oxStartDoc(job, "", ""), 0);
        EXPECT_EQ(oxAbortDoc(job), 0);
        // Not above 0 is enough, since both an empty result and an error code mean that there is
        // nothing to fetch.
        EXPECT_LE(oxGetLong(job, OX_GET_DOCUMENT_SIZE), 0) << kind;
        oxClose(std::exchange(job, 0));
    }
}

}  // namespace
}  // namespace ox
