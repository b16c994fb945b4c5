/* What a program of its own does for one page with as many texts as its argument says:
 * bench_process_start runs it. With libharu when built with HARU. */
#include <stdlib.h>

/* Writes one A4 page with the same text many times over, in four columns, to first_page.pdf in the
   current folder, and ends. HARU chooses which of two main functions is built; both read the
   number of texts from the first argument, take 1 without it, and show by their exit code whether
   it went well. The bytes of the text are in the double-byte encoding that the libharu branch
   names with its font. */
static const char kText[] = "\x90\xBF\x8B\x81\x8F\x91 Invoice 12,345";

enum { kColumns = 4 };

#ifdef HARU
#include <hpdf.h>

int main(int count, char** arguments) {
    const int texts = count > 1 ? atoi(arguments[1]) : 1;
    HPDF_Doc document = HPDF_New(0, 0);
    HPDF_SetCompressionMode(document, HPDF_COMP_ALL);
    /* Encodings and fonts have to be registered before HPDF_GetFont can find them by name. */
    HPDF_UseJPEncodings(document);
    HPDF_UseJPFonts(document);
    HPDF_Page page = HPDF_AddPage(document);
    HPDF_Page_SetSize(page, HPDF_PAGE_SIZE_A4, HPDF_PAGE_PORTRAIT);
    HPDF_Page_BeginText(page);
    HPDF_Page_SetFontAndSize(page, HPDF_GetFont(document, "MS-Mincho", "90ms-RKSJ-H"), 9);
    /* The origin is at the bottom left, so rows go down by subtracting: text 5 is in column 1 of
       row 1, at 177, 755. */
    for (int i = 0; i < texts; ++i)
        HPDF_Page_TextOut(page, 57.0F + 120 * (i % kColumns), 770.0F - 15 * (i / kColumns), kText);
    HPDF_Page_EndText(page);
    const HPDF_STATUS status = HPDF_SaveToFile(document, "first_page.pdf");
    HPDF_Free(document);
    return status != HPDF_OK;
}
#else
#include "include/oxrapi101.h"

int main(int count, char** arguments) {
    const int texts = count > 1 ? atoi(arguments[1]) : 1;
    const int32_t job = oxCreate(OX_KIND_PDF, 0, 0, 0, 0, 0, "first_page.pdf");
    /* Each failing call adds one, and the later calls are still made, so the job is closed in
       every case. */
    int32_t failures = oxStartDoc(job, "Invoice", "") != 0;
    failures += oxSetFont(job, "\x82\x6C\x82\x72 \x96\xBE\x92\xA9", 90, 0, 0, 100, 0) != 0;
    for (int i = 0; i < texts; ++i) {
        /* Text 5 gets x 6200 and y 2730. Boxes of 4100 by 500 in steps of 4200 by 530 do not
           touch. */
        const int32_t x = 2000 + 4200 * (i % kColumns), y = 2200 + 530 * (i / kColumns);
        failures += oxDrawText(job, x, y, x + 4100, y + 500, 0, 0, 0, 0, 0, 0, 0, kText) != 0;
    }
    failures += oxEndPage(job) != 0;
    failures += oxEndDoc(job) != 0;
    return failures + (oxClose(job) != 0);
}
#endif
