/* Prints address labels out of a form and a CSV file, as many sheets as it takes, into a PDF.
 *
 * Usage: labels FORM CSV OUTPUT.pdf */
#include <stdio.h>
#include <stdlib.h>

#include "csv.h"
#include "oxrapi101.h"

/* Fills one form with one row of the CSV file after another and draws it at the next place of the
   sheet, so that one page of the PDF holds many labels. The job gets its string mode, form and
   fonts before the document starts. A negative result of the library ends the program with status
   1 in check(), so the calls need no error paths of their own. */
static void check(int result, const char* what) {
    if (result >= 0) return;
    fprintf(stderr, "%s: error %d\n", what, result);
    exit(1);
}

static void drawLabel(int job, const Csv* csv, int row) {
    static const char* const kFields[] = {"post code", "address", "building", "company"};
    char text[400];
    for (size_t i = 0; i < sizeof kFields / sizeof kFields[0]; ++i)
        check(oxSetFieldText(job, kFields[i], csvGet(csv, row, kFields[i])), kFields[i]);
    snprintf(text, sizeof text, "%s 様", csvGet(csv, row, "person"));
    check(oxSetFieldText(job, "person", text), "person");
    check(oxSetFieldBarcode(job, "barcode", csvGet(csv, row, "post barcode"), NULL), "barcode");
    check(oxDrawForm(job, OX_DRAW_ALL), "oxDrawForm");
}

int main(int argc, char** argv) {
    Csv csv;
    if (argc != 4) {
        fprintf(stderr, "Usage: %s FORM CSV OUTPUT.pdf\n", argv[0]);
        return 2;
    }
    if (!csvRead(&csv, argv[2])) {
        perror(argv[2]);
        return 1;
    }
    const int job = oxCreate(OX_KIND_PDF, 0, 0, 0, 0, 0, argv[3]);
    if (job < 0) check(oxGetOpenError(), "oxCreate");
    check(oxSetLong(job, OX_LONG_STRING_MODE, OX_STRINGS_UTF8), "string mode");
    check(oxSetForm(job, argv[1], 1, "", 100, 0, 0), argv[1]);
    check(oxSetString(job, OX_TEXT_PDF_EMBED, "*"), "fonts");
    check(oxStartDoc(job, "宛名ラベル", ""), "oxStartDoc");

    const int labels = oxGetLong(job, OX_GET_LABEL_COLUMNS) * oxGetLong(job, OX_GET_LABEL_ROWS);
    /* The count is the divisor of the remainder below, so it must not be 0. */
    if (labels == 0) {
        fprintf(stderr, "%s has no labels\n", argv[1]);
        return 1;
    }
    for (int row = 1; row < csv.rows; ++row) {
        /* Row 0 is passed over. With 12 labels a sheet, row 12 gives 11 % 12 + 1 = 12, and row 13
           begins again at 1. */
        const int place = (row - 1) % labels + 1;
        check(oxSetLong(job, OX_LONG_LABEL, place), "label");
        drawLabel(job, &csv, row);
        /* The last sheet is often not full: 14 labels at 12 a sheet end pages after rows 12 and
           14. */
        if (place == labels || row == csv.rows - 1) check(oxEndPage(job), "oxEndPage");
    }
    check(oxEndDoc(job), "oxEndDoc");
    check(oxClose(job), "oxClose");
    csvFree(&csv);
    return 0;
}
