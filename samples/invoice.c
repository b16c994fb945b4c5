/* Makes invoices out of a form and a CSV file: a PDF with a page for each, and each as a picture.
 * Lines of the CSV file with the same invoice number are the items of one invoice.
 *
 * Usage: invoice FORM CSV FOLDER */
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>
#include <unistd.h>

#include "csv.h"
#include "oxrapi101.h"

static void check(int result, const char* what) {
    if (result >= 0) return;
    fprintf(stderr, "%s: error %d\n", what, result);
    exit(1);
}

/* Thousandths of a number such as "12.5". Amounts are exact in whole numbers, and the library's own
 * functions for decimals expect a comma in some countries. */
static long long thousandths(const char* text) {
    long long value = 0;
    int decimals = -1; /* no point yet */
    for (const char* c = text; *c && decimals < 3; ++c) {
        if (*c == '.') decimals = 0;
        if (*c < '0' || *c > '9') continue;
        value = value * 10 + (*c - '0');
        if (decimals >= 0) ++decimals;
    }
    for (decimals = decimals < 0 ? 0 : decimals; decimals < 3; ++decimals) value *= 10;
    return strchr(text, '-') ? -value : value;
}

static long long rounded(long long millionths) {
    return (millionths + (millionths < 0 ? -500000 : 500000)) / 1000000;
}

/* Fills the fields with the invoice that begins in this row; gives the row behind it. */
static int fillInvoice(int job, const Csv* csv, int row) {
    static const char* const kFields[] = {"number",   "date",     "post code", "address",
                                          "building", "customer", "person",    "subject",
                                          "due",      "bank",     "notes"};
    for (size_t i = 0; i < sizeof kFields / sizeof kFields[0]; ++i)
        check(oxSetFieldText(job, kFields[i], csvGet(csv, row, kFields[i])), kFields[i]);
    const char* number = csvGet(csv, row, "number");
    char text[400];
    check(oxSetFieldBarcode(job, "barcode", number, text), "barcode");
    check(oxSetFieldText(job, "barcode text", text), "barcode text");

    long long base10 = 0, base8 = 0;
    for (int item = 1; row < csv->rows && strcmp(csvGet(csv, row, "number"), number) == 0;
         ++item, ++row) {
        const char* quantity = csvGet(csv, row, "quantity");
        const char* price = csvGet(csv, row, "price");
        const char* rate = csvGet(csv, row, "rate");
        const long long amount = rounded(thousandths(quantity) * thousandths(price));
        snprintf(text, sizeof text, "%d\t%s\t%s\t%s\t%s\t%s%%\t%lld", item,
                 csvGet(csv, row, "item"), quantity, csvGet(csv, row, "unit"), price, rate, amount);
        check(oxSetFieldGrid(job, "items", item, text), "items");
        *(strcmp(rate, "8") == 0 ? &base8 : &base10) += amount;
    }
    /* The form works out taxes and totals itself. */
    snprintf(text, sizeof text, "%lld", base10);
    check(oxSetFieldText(job, "base10", text), "base10");
    snprintf(text, sizeof text, "%lld", base8);
    check(oxSetFieldText(job, "base8", text), "base8");
    return row;
}

/* Long runs tell how far they are. */
static void showProgress(time_t start, int row, int rows) {
    if (isatty(STDERR_FILENO) && time(NULL) - start > 1)
        fprintf(stderr, row < rows ? "\rline %d of %d " : "\r\033[K", row, rows);
}

static void makeInvoices(int kind, int zoom, const char* form, const Csv* csv, const char* folder) {
    char path[1000];
    snprintf(path, sizeof path, "%s/invoices.pdf", folder);
    const int job = oxCreate(kind, 0, 0, 0, 0, 0, kind == OX_KIND_PDF ? path : "");
    if (job < 0) check(oxGetOpenError(), "oxCreate");
    check(oxSetLong(job, OX_LONG_STRING_MODE, OX_STRINGS_UTF8), "string mode");
    check(oxSetForm(job, form, 1, "", zoom, 0, 0), form);
    check(oxSetString(job, OX_TEXT_CELL_SEPARATOR, "\t"), "separator");
    if (kind == OX_KIND_PDF) {
        check(oxSetString(job, OX_TEXT_PDF_EMBED, "*"), "fonts");
        check(oxSetLong(job, OX_LONG_PDF_BOLD, 1), "bold");
    }
    check(oxStartDoc(job, "請求書", ""), "oxStartDoc");

    const time_t start = time(NULL);
    for (int row = 1; row < csv->rows;) {
        const char* number = csvGet(csv, row, "number");
        snprintf(path, sizeof path, "%s/%s.png", folder, number);
        if (kind == OX_KIND_PDF)
            check(oxSetString(job, OX_TEXT_BOOKMARK, number), "bookmark");
        else
            check(oxSetString(job, OX_TEXT_OUTPUT, path), path);
        row = fillInvoice(job, csv, row);
        check(oxDrawForm(job, OX_DRAW_ALL), "oxDrawForm");
        check(oxEndPage(job), "oxEndPage");
        showProgress(start, row, csv->rows);
    }
    check(oxEndDoc(job), "oxEndDoc");
    check(oxClose(job), "oxClose");
}

int main(int argc, char** argv) {
    Csv csv;
    if (argc != 4) {
        fprintf(stderr, "Usage: %s FORM CSV FOLDER\n", argv[0]);
        return 2;
    }
    if (!csvRead(&csv, argv[2])) {
        perror(argv[2]);
        return 1;
    }
    makeInvoices(OX_KIND_PDF, 100, argv[1], &csv, argv[3]);
    makeInvoices(OX_KIND_PNG, 200, argv[1], &csv, argv[3]); /* 192 dots per inch */
    csvFree(&csv);
    return 0;
}
