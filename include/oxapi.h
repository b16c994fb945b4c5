/* The calls that both runtime libraries have. Include oxalib101.h or oxrapi101.h, by the library
 * that the program is linked with: they add the kinds of output.
 *
 * A job is made by oxCreate and gone after oxClose. In between it gets a form, starts a document,
 * fills and draws pages, and ends the document:
 *
 *     int job = oxCreate(OX_KIND_PDF, 0, 0, 0, 0, 0, "invoice.pdf");
 *     oxSetLong(job, OX_LONG_STRING_MODE, OX_STRINGS_UTF8);
 *     oxSetForm(job, "invoice.oxf", 1, "", 100, 0, 0);
 *     oxSetString(job, OX_TEXT_PDF_EMBED, "*");
 *     oxStartDoc(job, "Invoice", "");
 *     oxSetFieldText(job, "customer", "株式会社サンプル");
 *     oxDrawForm(job, OX_DRAW_ALL);
 *     oxEndPage(job);
 *     oxEndDoc(job);
 *     oxClose(job);
 *
 * Results: 0 is success, below 0 one of the OX_ERR codes, above 0 what the call says. Texts are in
 * code page 932, or in UTF-8 after the setting above; file names may always be in either. Calls
 * that end in W take UTF-16. Lengths and places are in 0.01 mm unless told otherwise. (0, 0) lies
 * where the objects of the form begin: on the page inside its margins, moved by x and y of
 * oxSetForm, on a label sheet at the corner of the label. Without a form it is the corner of the
 * page. Colours are 0x00BBGGRR.
 *
 * Any number of jobs may run at once. Calls of several threads for one job wait for each other. */
#ifndef OXAPI_H
#define OXAPI_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
typedef char16_t ox_char16;
#else
typedef uint_least16_t ox_char16;
#endif

/* ---- Results -------------------------------------------------------------------------------- */

#define OX_ERR_FAILED (-1) /* creation: the reason is in oxGetOpenError */
#define OX_ERR_ARGUMENT (-2)
#define OX_ERR_HANDLE (-3)
#define OX_ERR_MEMORY (-4) /* also a missing buffer, and a form file whose check value is wrong */
#define OX_ERR_NO_PRINTER (-10)
#define OX_ERR_PRINTER_SETTINGS (-11) /* the printer does not tell or take them */
#define OX_ERR_CANCELLED (-12)
#define OX_ERR_PRINTER_DC (-13)
#define OX_ERR_START_DOC (-14)
#define OX_ERR_OUTPUT (-15) /* the document, or a page picture, could not be finished */
#define OX_ERR_ABORT_DOC (-16)
#define OX_ERR_NO_PRINTERS (-17)
#define OX_ERR_DISK_FULL (-18) /* of the printer, as the next one */
#define OX_ERR_NO_MEMORY (-19)
#define OX_ERR_DEVMODE (-20)
#define OX_ERR_PAGE_INDEX (-21) /* or the form has no such section */
#define OX_ERR_PAGE_KEY (-22)
#define OX_ERR_START_PAGE (-23)
#define OX_ERR_DELETE_DC (-24)
#define OX_ERR_SETTINGS_DIALOG (-25) /* cancelled */
#define OX_ERR_STARTED (-31)
#define OX_ERR_NOT_STARTED (-32)
#define OX_ERR_NO_PAGE (-33)
#define OX_ERR_PAGE_OPEN (-34) /* see oxEndDoc */
#define OX_ERR_END_PAGE (-35)
#define OX_ERR_HAS_PRINTER (-36)
#define OX_ERR_DEVICE (-37)
#define OX_ERR_NOT_A_FORM (-40)
#define OX_ERR_FORM_VERSION (-41)
#define OX_ERR_OPEN_FILE (-42) /* of oxDrawForm a picture: see OX_TEXT_PICTURE_FOLDER */
#define OX_ERR_SHORT_FILE (-43) /* also a picture that cannot be read */
#define OX_ERR_WRITE_FILE (-44)
#define OX_ERR_CREATE_FILE (-45)
#define OX_ERR_PEN (-50)
#define OX_ERR_BRUSH (-51)
#define OX_ERR_DRAW_LINE (-53) /* the device refused to draw it, as the next ones */
#define OX_ERR_DRAW_BOX (-54)
#define OX_ERR_DRAW_ELLIPSE (-59)
#define OX_ERR_DRAW_ARC (-60)
#define OX_ERR_DRAW_POLYGON (-61)
#define OX_ERR_DRAW_POLYLINE (-62)
#define OX_ERR_DRAW_CURVE (-63)
#define OX_ERR_DRAW_PICTURE (-64)
#define OX_ERR_BARCODE_CHARACTER (-65) /* the kind of barcode does not allow it */
#define OX_ERR_BARCODE_LENGTH (-66)
#define OX_ERR_DRAW_GRAPH (-67) /* no room, a scale of 0 to 0, a pie of zeros, a value in quotes */
#define OX_ERR_FONT (-68)       /* none is installed; of oxExtDrawText also: too narrow a box */
#define OX_ERR_NO_FIELD (-70)
#define OX_ERR_MASK (-71)     /* the field's edit mask is wrong, or a number has two points */
#define OX_ERR_TOO_LONG (-72) /* for the edit mask, where a kanji is two. The field stays empty */
#define OX_ERR_NO_PICTURE (-90)
#define OX_ERR_OPEN_PRINTER (-91)
#define OX_ERR_NO_PRINT_JOB (-92)
#define OX_ERR_JOB_COMMAND (-93)
#define OX_ERR_DEFAULT_PRINTER (-103) /* there is none */
#define OX_ERR_REPORT (-111)      /* a report document could not take or hold what it was given */
#define OX_ERR_RECORD_FILE (-115) /* of oxGetErfString and oxGetErfLong: it is no record file */
#define OX_ERR_METAFILES (-116)   /* of oxPrintCMF: a file is not of OX_KIND_METAFILES */
#define OX_ERR_EMPTY_PDF (-123)   /* of oxClose: no pages, or nobody fetched the PDF from memory */
#define OX_ERR_EMBED_FONT (-124)  /* the page is drawn all the same; see OX_STRING_FACE */
#define OX_ERR_EMBED_CHARACTER (-125) /* no font has a character of it; see OX_GET_CHARACTER */
#define OX_ERR_SECTION_NAME (-126)
#define OX_ERR_SECTION_ROOM (-127) /* on this page: end it, and call oxSetSection again */
#define OX_ERR_READ_PRINTER (-128)
#define OX_ERR_WRITE_PRINTER (-129)
#define OX_ERR_DOCUMENT (-130)

/* ---- Jobs ----------------------------------------------------------------------------------- */

/* Why the last oxCreate or oxOpen failed: -2 an argument, such as a missing path, -100 a kind that
 * is not offered, -101 no window, -102 no device context of the window, -103 no default printer,
 * -104 no device context of the printer, -105 no memory, -106 the printer and -107 the window has
 * no resolution. 0 after a success. When oxSetForm or a call about printers has failed since, the
 * system's number for it, such as 2 no such file or 5 not allowed. One value for all jobs. */
int32_t oxGetOpenError(void);

/* kind: OX_KIND_...; width and height: of pages without a form, 0 for A4 upright; of OX_KIND_BITMAP
 * and OX_KIND_METAFILES those of every page, which cut a larger form, 0 as the form. Window and
 * device contexts are 0 but for programs that draw on their own.
 * outputPath: empty keeps the output in memory, for oxGetDocument or Java's GetData; with oxalib101
 * a C program gets only a PDF from there, by OX_STRING_PDF. OX_KIND_METAFILES needs a path. Of
 * several page pictures the last one stays there, unless OX_TEXT_OUTPUT names a file for each.
 * Gives a handle, or -1. */
int32_t oxCreate(int32_t kind, int32_t window, int32_t printerDc, int32_t windowDc, int32_t width,
                 int32_t height, const char* outputPath);
/* A job for questions about forms. kind: 1 window, 2 printer, in both libraries. */
int32_t oxOpen(int32_t kind, int32_t window, int32_t printerDc, int32_t windowDc);
/* A white picture for the job to draw on in place of its window. */
int32_t oxCreateBitmap(int32_t handle, int32_t width, int32_t height);
/* Writes what is still pending, such as the PDF file; a document that was not ended is lost, which
 * is a failure when it has pages. The job is gone whatever the result.
 * A PDF that stays in memory must be fetched before: else OX_ERR_EMPTY_PDF. */
int32_t oxClose(int32_t handle);

/* page: from 1; 0 chooses by pageKey. zoom: 1 to 1000 percent, for pictures 100 is 96 dots per
 * inch; PDF, XPS and report documents are always made at 100. x, y: moves the form on the page.
 * What is drawn on an open page stays. A page has the paper of the first form that is drawn on it.
 * After a failure the job has the form before or none, and the calls behind it succeed all the
 * same: pages without a form are for free drawing. Who looks at no result gets a blank page. */
int32_t oxSetForm(int32_t handle, const char* path, int32_t page, const char* pageKey, int32_t zoom,
                  int32_t x, int32_t y);
/* Forms of variable length are built from sections, each below the one before. They fill the page
 * inside its margins, which is lower than OX_GET_HEIGHT. oxSetForm begins them with their first
 * section, whatever page and pageKey say; this call takes the named one. It drops all field values,
 * also when that section is the current one, and totals start anew: where sum = sum+amount adds up
 * rows, call it once and oxDrawSection for each row. */
int32_t oxSetSection(int32_t handle, const char* name);

/* outputFile: in place of the output path of a picture job, or the PDF file that a printer job
 * prints into; may be empty. After oxEndDoc the job can start another document. On a PDF job it
 * replaces the one before: a job makes one PDF file, with as many pages as are ended in between.
 * A document that changes paper or tray is several jobs for the print service: where threads print
 * such documents, let one end before the next starts, or their sheets mix. */
int32_t oxStartDoc(int32_t handle, const char* name, const char* outputFile);
int32_t oxEndPage(int32_t handle);
/* OX_ERR_PAGE_OPEN while a page is open, and then oxClose writes no file. Field values, oxSetLong
 * and whatever draws open one, so call none of them behind the last oxEndPage. */
int32_t oxEndDoc(int32_t handle);
int32_t oxAbortDoc(int32_t handle);

#define OX_DRAW_ALL 1
#define OX_DRAW_FORM 2   /* what is the same on every page */
#define OX_DRAW_FIELDS 3 /* what the program has set */
/* Draws the form with its field values. On a label sheet the values are gone afterwards, else they
 * stay until the page ends. A picture, chart or barcode that cannot be drawn is left out, and the
 * result is the first one's as the calls below would give it. Report documents show the sections of
 * a form of variable length only when oxDrawSection draws them. */
int32_t oxDrawForm(int32_t handle, int32_t mode);
/* Draws the section that oxSetSection chose. Gives 1 when it would not fit once more, whatever else
 * there is to tell. Free drawing begins behind it: (0, 0) is the corner of the next section. */
int32_t oxDrawSection(int32_t handle, int32_t mode);

/* ---- Field values --------------------------------------------------------------------------- */

/* Set them after oxStartDoc, for every page anew. Names are those of the form, up to 30 bytes.
 * Calculated fields are worked out by the call that draws, in the order of the form's fields, from
 * what these show by then: a total needs a higher number than what it adds. Drawn again on the same
 * page they go on from there, so that sum = sum+amount adds up the rows of a list. One that fails
 * is empty in that row, and the next row goes on from its last result. After a refused value sums
 * are empty to the end of the page, as they would be too low. The call does not tell.
 *
 * Texts and grid cells are shown by the edit mask that their field has in the form:
 *   &&&&&        a text of up to so many half-width characters, of which a kanji takes two; @@@@@
 *                sets it to the right
 *   ###,##0.0#   a number. 0 always shows a digit, # only one that counts. A minus takes a place.
 *                An empty text shows 0 by #,##0 and nothing by #,###, as do empty cells of a row.
 *                Nothing is rounded: ##0 refuses 12.5, and the result of an expression is cut to
 *                12, also for the expressions that use it. price*0.1+0.5 rounds a tax that is not
 *                below 0. Divide last: of 100000, year*6/12 is 50000 and year/12*6 is 49999. The
 *                value 8% is 8, also for expressions; in one, price*8% fails: write price*0.08.
 *                A value may also be -1,234, △1,234, (1,234) or 1,234-. What stands around the
 *                number is left out: blanks, line ends, quotes, currency signs, marks, units.
 *                10万, 12K and 10-12 are refused.
 *   YYYY/MM/DD   a date or time, from the numbers in the value: "2026-1-5 9:30". Y year, M month, D
 *                day, H hour, N minute, S second, with as many digits as letters, or more; E year
 *                of the era, GGG its name, GG the short one, G its letter: GGGE年M月D日. All others
 *                stand for themselves, but . , # 0 & @ and ! cannot be in a date. Nothing is
 *                refused: missing numbers are zeros, and 8/4/1 is the year 8, not 令和8年.
 * Masks of texts and numbers have no other characters: "No. &&&&" and "#,##0円" give OX_ERR_MASK.
 * Without a mask nothing is shown. OX_ERR_TOO_LONG: the value has more characters or digits than
 * the mask, or is no number; OX_LONG_OVERFLOW and OX_TEXT_OVERFLOW tell what is shown then.
 * Whatever a call refuses, the field does not keep the value that it had. What the mask takes gives
 * 0, also where the field has no room for it: on the page most texts then lose their end, and
 * numbers get narrower. In a face whose letters are all equally wide, a mask with no more
 * characters than the frame shows makes that OX_ERR_TOO_LONG, if the frame has one line. Frames of
 * several take less: a kanji that does not fit leaves the end of its line empty. */
int32_t oxSetFieldText(int32_t handle, const char* name, const char* text);
int32_t oxSetFieldTextW(int32_t handle, const ox_char16* name, const ox_char16* text);
/* A row of a grid, from 1 to the last that it has. Names of goods have commas, so set
 * OX_TEXT_CELL_SEPARATOR to a tab before. At first a comma separates the cells: "1,200" is two and
 * moves all behind it, mostly with result 0, as cells that the grid has no column for are left out.
 * A comma inside a cell may then be written as the character 7. */
int32_t oxSetFieldGrid(int32_t handle, const char* name, int32_t row, const char* text);
int32_t oxSetFieldGridW(int32_t handle, const ox_char16* name, int32_t row, const ox_char16* text);
/* Gives the text that people read below the bars, with its check digit: room for 10 bytes more than
 * data, at least 100; or 0. In UTF-8 it takes 100 bytes at most and is cut after a whole character;
 * the Ex call of oxrapi101.h gives all of it. Of OX_BARCODE_CODE128 it is only the code value of
 * the check digit that was added, such as "56": the program knows the characters. It is empty
 * without one, and from OX_BARCODE_QR on. */
int32_t oxSetFieldBarcode(int32_t handle, const char* name, const char* data, char* text);
/* BMP, JPEG, PNG, TIFF or EMF. An empty path takes the picture away. */
int32_t oxSetFieldImage(int32_t handle, const char* name, const char* path);
int32_t oxSetFieldImageData(int32_t handle, const char* name, int32_t size, const void* data);
/* data: the values, as of oxDrawGraph; points of a scatter chart in thousandths: 1500 is 1.5. */
int32_t oxSetFieldGraph(int32_t handle, const char* name, const char* data);

/* ---- Free drawing --------------------------------------------------------------------------- */

/* The pen, fill and colours are settings: OX_LONG_LINE_WIDTH to OX_LONG_BACK_COLOUR. */
int32_t oxDrawLine(int32_t handle, int32_t sx, int32_t sy, int32_t ex, int32_t ey);
/* corners: the sum of those that are rounded: 1 top left, 2 top right, 4 bottom left, 8 bottom
 * right. */
int32_t oxDrawBox(int32_t handle, int32_t sx, int32_t sy, int32_t ex, int32_t ey, int32_t radius,
                  int32_t corners);
int32_t oxDrawEllipse(int32_t handle, int32_t sx, int32_t sy, int32_t ex, int32_t ey);
/* As the two above, but a fill pattern of 1000 is solid in the background colour. Report documents
 * leave them out, with result 0. */
int32_t oxExtDrawBox(int32_t handle, int32_t sx, int32_t sy, int32_t ex, int32_t ey, int32_t radius,
                     int32_t corners);
int32_t oxExtDrawEllipse(int32_t handle, int32_t sx, int32_t sy, int32_t ex, int32_t ey);
/* The part of an ellipse from the ray through one point counter-clockwise to the other. mode: 1
 * arc, 2 pie, 3 chord. */
int32_t oxDrawArc(int32_t handle, int32_t sx, int32_t sy, int32_t ex, int32_t ey, int32_t startX,
                  int32_t startY, int32_t endX, int32_t endY, int32_t mode);
/* points: "x,y,x,y,x,y", three points or more. mode: 1 straight lines, 0 a smooth curve. */
int32_t oxDrawPolygon(int32_t handle, int32_t close, int32_t mode, const char* points);
/* dpi 0 fits the picture into the box; above, up to 10000, it has its natural size from the upper
 * left corner. mode: 1 white lets the page show through, 2 covers it. */
int32_t oxDrawImage(int32_t handle, int32_t sx, int32_t sy, int32_t ex, int32_t ey, int32_t dpi,
                    int32_t mode, const char* path);
int32_t oxDrawImageData(int32_t handle, int32_t sx, int32_t sy, int32_t ex, int32_t ey, int32_t dpi,
                        int32_t mode, const void* data, int32_t size);
/* A picture file on any device context, in its pixels; dc 0 is the job's own. zoom: percent. dpi:
 * of the device. resolution: 0 fits the rectangle, else as dpi above. rasterOp: 0x008800C6 white
 * lets the page show through, 0x00CC0020 covers it. fitMode: 1 fills the rectangle, 0 keeps the
 * proportions. The window means nothing. -2 no such file, other results below 0 it cannot be read.
 */
int32_t drawDib(int32_t handle, int32_t window, int32_t dc, int32_t zoom, int32_t dpi,
                const char* path, int32_t resolution, int32_t x, int32_t y, int32_t width,
                int32_t height, uint32_t rasterOp, int32_t fitMode);
/* kind: 1 horizontal and 2 vertical bars, 3 pie, 4 radar, 5 stacked areas, 6 scatter, 7 lines, 8 to
 * 10 the first three in 3-D. The texts are lists, separated by commas or tabs:
 *   data      for each category the values of all series, of a pie one category whose series are
 *             its pieces; one left blank, or #N/A, is missing, not 0. Other texts that are no
 *             numbers count as 0. 1,200 is two values, and "1,200" makes the call fail
 *   fontInfo  face and size in points of the scale, of the series and of the categories
 *   numInfo   lowest and highest value and step of the scale in whole numbers, its colour and unit;
 *             1 for a legend
 *   info1     for each series its name, colour, background, colour of the name, fill (0 none, 1
 *             solid, 2 to 5 greys, 6 to 11 hatches), line style and marker (0 none, 1 to 5)
 *   info2     for each category its name and colour
 * Colours are decimal numbers: 255 is red.
 * Of a scatter chart data has x and y of each point, info1 what numInfo has for the x axis, and
 * info2 the marker and colour of the points. */
int32_t oxDrawGraph(int32_t handle, int32_t kind, int32_t x, int32_t y, int32_t width,
                    int32_t height, const char* data, const char* fontInfo, const char* numInfo,
                    const char* info1, const char* info2);

#define OX_BARCODE_JAN13 1
#define OX_BARCODE_JAN8 2
#define OX_BARCODE_CODE39 3
#define OX_BARCODE_NW7 4
#define OX_BARCODE_ITF 5
#define OX_BARCODE_CODE128 7  /* data: code values with commas, first a start code, 103 to 105 */
#define OX_BARCODE_CUSTOMER 8 /* of the Japanese post */
#define OX_BARCODE_UPC 9
#define OX_BARCODE_QR 11
#define OX_BARCODE_MICRO_QR 12
#define OX_BARCODE_PDF417 13
#define OX_BARCODE_MICRO_PDF417 14
/* charGap: between characters. checkDigit: 1 adds one to CODE39, NW7 and CODE128, the last of which
 * cannot be read without. JAN and UPC get theirs where it is missing; one that is there is not
 * checked. ITF gets one where the number of digits is odd.
 * angle: 0 left to right, 1 downwards, 2 right to left, 3 upwards.
 * text: 100 bytes for what people read, which is cut after a whole character when it is longer (the
 * Ex call of oxrapi101.h gives all of it); may be 0 from OX_BARCODE_QR on.
 * data of CUSTOMER: the post code and what follows the name of the town, "10500119-8-7". With the
 * name its numerals would count: 八丁堀1-6-1 gives 8-1-6-1, where somebody else lives.
 * barSize is 0 or empty for the usual sizes, else a list with commas:
 *   lines     widths of bars of 1, 2, 3 and 4 units, then of such spaces. JAN, UPC and CODE128 need
 *             all: "33,66,99,132,33,66,99,132"; CODE39, NW7 and ITF the first two of each:
 *             "25,60,0,0,25,60". What is left out is 0, and nothing reads the symbol
 *   CUSTOMER  length of the long and of the short bars, width of bars and of spaces; always needed
 *   QR        error correction 0 to 3, version 0 to 40 (0 the smallest), mask 0 to 8 (8 the best)
 *   MICRO_QR  the same, up to 2, 4 and 3 (8 the best)
 *   PDF417    error correction 0 to 9 (9 as needed), columns and rows (both 0: as needed), width
 *             of a dot in percent of its height; MICRO_PDF417 size 0 to 34 and that width
 * barHeight is that of the bars, for the last four kinds that of the whole symbol. */
int32_t oxDrawBarcode(int32_t handle, int32_t sx, int32_t sy, int32_t barHeight,
                      const char* barSize, int32_t charGap, int32_t kind, int32_t checkDigit,
                      int32_t angle, const char* data, char* text);

/* The font of free texts, until the next call. size: 0.1 point, 1 to 2000. scale: width in percent.
 * angle: by which each character turns, not the line; degrees, counter-clockwise. Vertical lines
 * take a face with "@" before its name, angle 270 and direction 1 of oxDrawText. */
int32_t oxSetFont(int32_t handle, const char* face, int32_t size, int32_t italic, int32_t bold,
                  int32_t scale, int32_t angle);
/* charPitch, linePitch: points more between characters and lines, -128 to 127. align: 0 left, 1
 * right, 2 centre, 3 justified. direction: 0 horizontal, 1 vertical, 2 and 3 the same reversed.
 * lineFeed: 0 lines in order, 1 in reverse order, 2 one line. kinsoku 1: no punctuation at the
 * wrong end of a line, as the form lists it; without a form there is no list. wordWrap 1: words
 * stay whole. */
int32_t oxDrawText(int32_t handle, int32_t sx, int32_t sy, int32_t ex, int32_t ey,
                   int32_t charPitch, int32_t linePitch, int32_t align, int32_t direction,
                   int32_t lineFeed, int32_t kinsoku, int32_t wordWrap, const char* text);
int32_t oxDrawTextW(int32_t handle, int32_t sx, int32_t sy, int32_t ex, int32_t ey,
                    int32_t charPitch, int32_t linePitch, int32_t align, int32_t direction,
                    int32_t lineFeed, int32_t kinsoku, int32_t wordWrap, const ox_char16* text);
/* One line that fills its box; the characters are stretched to between minPercent and maxPercent of
 * their height. align: 0 left, 1 right, 2 centre. The text may be in code page 932 whatever the
 * string mode. Report documents leave it out, with result 0. */
int32_t oxExtDrawText(int32_t handle, int32_t sx, int32_t sy, int32_t ex, int32_t ey, int32_t align,
                      int32_t maxPercent, int32_t minPercent, const char* text);

/* ---- Settings ------------------------------------------------------------------------------- */

#define OX_LONG_LINE_WIDTH 1 /* 0.01 mm; a wide line becomes solid, so set its style after this */
/* 0 solid; 1 dash, 2 dot, 3 dash-dot and 4 dash-dot-dot as thin as can be; 11 to 14 the same as
 * wide as is set. */
#define OX_LONG_LINE_STYLE 2
#define OX_LONG_FILL 3      /* 0 none, 1 solid, 2 to 5 grey to white, 6 to 39 and 201 to 248 */
#define OX_LONG_OUTLINE 4   /* 1: shapes have a frame; 0 at first */
#define OX_LONG_BACK_MODE 5 /* 1 transparent, 2 opaque */
/* 1 colour. 0 draws in black, pale and white fills too, which then hide their texts. Charts turn
 * grey; pictures keep their colours, and in a PDF so does the rest of the form. At first as the
 * form says. A page picture that ends at 0 is grey throughout, as a fax needs it: set 1 on each
 * page before its colours, and 0 right before its oxEndPage. */
#define OX_LONG_COLOUR_MODE 6
#define OX_LONG_FORE_COLOUR 7 /* of lines, fills and texts */
#define OX_LONG_BACK_COLOUR 8
#define OX_LONG_OVERFLOW 9 /* a text too long for its field: 0 nothing, 1 its beginning */
#define OX_LONG_STORE_PRINTER_SETTINGS 11 /* 1: what people set in print dialogs stays set */
#define OX_LONG_PICTURE_FIT 12            /* 1 fills the box, 0 keeps the proportions */
#define OX_LONG_LABEL 13 /* which label of a sheet is drawn, from 1: set it for each */
/* 2 prints faster, with plain fills for gradients and textures; 1 as it is drawn. At first as the
 * form says. */
#define OX_LONG_PRINT_MODE 14
#define OX_LONG_LINE_END 15  /* of wide broken lines: 0 round, 1 square, 2 flat; round in PDF */
#define OX_LONG_LINE_JOIN 16 /* 0 round, 1 pointed, 2 cut */
#define OX_LONG_TOP 25       /* 0.1 mm: where the next section begins */
#define OX_LONG_JPEG_QUALITY 35
#define OX_LONG_JPEG_PROGRESSIVE 36
#define OX_LONG_TIFF_PLAIN 37 /* 1: not compressed */
/* 0 to 9: the edge that a printer cannot reach is taken off the form's margin alone, and not off x
 * and y of oxSetForm, which then also move forms that begin in that edge. Before oxSetForm. */
#define OX_LONG_ORIGIN_MODE 38
#define OX_LONG_PDF_ENCRYPTION 41 /* 2 or 3: 40 or 128 bits; all PDF settings before oxStartDoc */
#define OX_LONG_PDF_PRINT 42      /* 0 forbids, as the next ones, in a PDF with a password */
#define OX_LONG_PDF_CHANGE 43
#define OX_LONG_PDF_COPY 44
#define OX_LONG_PDF_ANNOTATE 45
#define OX_LONG_STRING_MODE 46
#define OX_STRINGS_932 0 /* at first */
#define OX_STRINGS_UTF8 2
#define OX_LONG_QR_CORRECTION 52       /* -100 to 100: dots smaller or larger, by 5 % a side */
#define OX_LONG_MICRO_QR_CORRECTION 53 /* likewise */
#define OX_LONG_PDF_BOLD 70            /* 1: bold texts are heavier */
#define OX_LONG_SCRIPT_GAP 90 /* 1: in vertical lines a gap between half-width and full-width */
#define OX_LONG_HALF_PITCH 91 /* 1: there, half-width characters take half the character pitch */
/* Opens a page of the document that runs, see oxEndDoc. */
int32_t oxSetLong(int32_t handle, int32_t key, int32_t value);

#define OX_TEXT_FORM_FOLDER 1    /* where forms are looked for first */
#define OX_TEXT_PICTURE_FOLDER 2 /* and pictures, also those of forms, whatever folder these name */
#define OX_TEXT_OVERFLOW 3       /* the character that fills a number's place when it is too long */
#define OX_TEXT_CELL_SEPARATOR 4 /* a tab, blank, comma, colon or semicolon */
#define OX_TEXT_KEY 11       /* to 15: texts of up to 32 characters to find a report document by */
#define OX_TEXT_BOOKMARK 19  /* of the current PDF page, below that of the document's name */
#define OX_TEXT_PDF_OWNER 20 /* passwords, up to 20 ASCII characters */
#define OX_TEXT_PDF_USER 21
#define OX_TEXT_PDF_AUTHOR 22
#define OX_TEXT_PDF_CREATOR 23
#define OX_TEXT_PDF_TITLE 24
#define OX_TEXT_PDF_SUBJECT 25
#define OX_TEXT_PDF_KEYWORDS 26
#define OX_TEXT_PDF_PRODUCER 27
#define OX_TEXT_PDF_TRAPPED 28
/* A face to embed, written just as in the form or in oxSetFont: "ＭＳ ゴシック" and "MS Gothic" are
 * two. "*" embeds all, and others for those that are missing. OX_ERR_EMBED_FONT: it is missing. */
#define OX_TEXT_PDF_EMBED 29
#define OX_TEXT_EXTERNAL_CHARS 31  /* file of the user's own characters */
#define OX_TEXT_PRINT_DATA_TYPE 34 /* kept, without effect */
#define OX_TEXT_XPS_FOLDER 51      /* for the work files of OX_KIND_XPS */
/* That makes them, in place of the built-in one. With one for paper oxStartDoc fails. */
#define OX_TEXT_XPS_PRINTER 52
#define OX_TEXT_OUTPUT 53          /* the file of the next page picture */
#define OX_TEXT_ERA 54             /* as "20190501:R:令:令和"; up to three, a call for each */
/* Where a PDF finds rare characters such as 𠮷: pairs of a face and its substitute, "*" for any
 * face. "*,SimSun-ExtB" at first, which IPAmjMincho answers where it is installed. */
#define OX_TEXT_SUBSTITUTES 55
/* Keys 16 to 18 are the texts of record files, which only other programs write. */
int32_t oxSetString(int32_t handle, int32_t key, const char* text);
int32_t oxSetStringW(int32_t handle, int32_t key, const ox_char16* text); /* only the bookmark */

/* ---- Questions ------------------------------------------------------------------------------ */

#define OX_GET_ORIENTATION 1 /* of the form: 1 upright, 2 across */
#define OX_GET_PAPER 2 /* its paper: 8 A3, 9 A4, 11 A5, 12 B4, 13 B5, 43 postcard, 256 own size */
#define OX_GET_WIDTH 3 /* lengths are in 0.1 mm */
#define OX_GET_HEIGHT 4
#define OX_GET_PRINT_JOB 5 /* the document at the printer; other paper or trays take another */
#define OX_GET_PAGES 6     /* of the form */
#define OX_GET_MARGIN_LEFT 8
#define OX_GET_MARGIN_TOP 9
#define OX_GET_IS_LABELS 12
#define OX_GET_LABEL_WIDTH 13
#define OX_GET_LABEL_HEIGHT 14
#define OX_GET_LABEL_COLUMNS 15
#define OX_GET_LABEL_ROWS 16
#define OX_GET_DOCUMENT_SIZE 22 /* bytes of the finished document or last page picture */
#define OX_GET_CHARACTER 23     /* that no font has */
#define OX_GET_SECTION_HEIGHT 24
#define OX_GET_TOP 25
int32_t oxGetLong(int32_t handle, int32_t key);

/* Where a call takes the size of the buffer, it gives 0 when the text is there, else the size that
 * is needed and the buffer is as it was; size 0 only asks. */

#define OX_STRING_TITLE 1 /* of the form, as the next two */
#define OX_STRING_CREATOR 2
#define OX_STRING_COMMENT 3
#define OX_STRING_PRINTER 4
#define OX_STRING_PDF 5 /* the finished PDF document, of OX_GET_DOCUMENT_SIZE bytes */
#define OX_STRING_DEFAULT_PRINTER 6
#define OX_STRING_FACE 11 /* that a PDF could not take */
/* Gives the length; needs a buffer of 300 bytes. */
int32_t oxGetString(int32_t handle, int32_t key, char* buffer);
int32_t oxGetStringEx(int32_t handle, int32_t key, int32_t size, char* buffer);

/* The current section's label sheet: whether it is one, its columns and rows, and in 1/1440 inch
 * the size of a label and the gaps. */
int32_t oxGetLabelInfo(int32_t handle, int32_t* isLabels, int32_t* columns, int32_t* rows,
                       int32_t* width, int32_t* height, int32_t* gapX, int32_t* gapY);

/* item: 1 the edit mask of a data field, 2 its expression, 3 its query. */
int32_t oxGetFieldString(int32_t handle, const char* name, int32_t item, int32_t size,
                         char* buffer);
/* item: 11 the columns, 12 the rows of a grid. */
int32_t oxGetFieldLong(int32_t handle, const char* name, int32_t item);
/* column: from 1. The buffer takes 31 bytes. Both names are always in code page 932. */
int32_t oxGetGridColName(int32_t handle, const char* name, int32_t column, char* buffer);
/* item: 5 the query of the form; 6 a line for each field with its kind, name and edit masks. */
int32_t oxGetFormString(int32_t handle, int32_t item, int32_t size, char* buffer);

/* Gives the size of a buffer for oxGetFieldName, 0 without fields. */
int32_t oxGetFieldLength(int32_t handle, int32_t* count);
/* The fields in their order, each with a tab behind and its kind before its name: 1 data, 2(3,10) a
 * grid of 3 columns and 10 rows, 3 barcode, 4 picture, 5(6,2) a graph with 6 values in
 * each of 2 series. Always in code page 932. */
int32_t oxGetFieldName(int32_t handle, char* buffer);
/* "left,top,right,bottom"; needs a buffer of 100 bytes. */
int32_t oxGetFieldPoint(int32_t handle, const char* name, char* buffer);
int32_t oxGetFieldPointEx(int32_t handle, const char* name, int32_t size, char* buffer);

/* ---- Printers ------------------------------------------------------------------------------- */

/* The printer of a job of OX_KIND_PRINTER and its settings. printer: empty is the default one.
 * settings: numbers with commas between them, each may be missing:
 *   orientation (1 upright, 2 landscape), paper (8 A3, 9 A4, 11 A5, 12 B4, 13 B5, 43 postcard, 256
 * the size that follows), its length and width in 0.1 mm, scale in percent, copies, tray (1 and 2
 * the first and second, 4 by hand, 7 automatic), resolution, colour (1 black, 2 colour), duplex (1
 * no, 2 turned at the long edge, 3 at the short edge), vertical resolution, font option, collate (1
 * yes) or the file of oxMakeDevFile. What is missing is as the printer has it, whatever a call
 * before has said; an empty text is OX_ERR_ARGUMENT. Without a paper the job prints on that of its
 * form.
 * mode: 1 for this job; 0 also makes the settings those of the printer, for all later jobs of this
 * user. Their forms keep their own paper: one that was stored is that of documents without a form.
 * While a document runs, settings count from the next page on, or on the open one as long as no
 * form is drawn there, and the printer stays. */
int32_t oxSetDevMode(int32_t handle, int32_t mode, const char* printer, const char* settings);

/* Prints files of OX_KIND_METAFILES as one document. scale: percent. x, y: 0.01 mm. copies: how
 * often all files follow each other. printer: empty is the default one. files: up to 50 names with
 * tabs between them; more are left out, with result 0. After a failure nothing is printed, and
 * failed has the number of its file from 1. With OX_ERR_EMBED_CHARACTER and no such number all
 * is printed but for characters that no installed font has. */
int32_t oxPrintCMF(int32_t scale, int32_t x, int32_t y, int32_t copies, const char* printer,
                   const char* documentName, const char* files, int32_t* failed);

/* The user chooses the printer, once in a job. text: "lowest page,highest page,first page,last
 * page,copies,1 for no page numbers,1 to collate", all of which may be missing; then the answer
 * "printer,first page,last page,copies" with pages 0 for all and the copies that the program has to
 * print itself. Needs a buffer of 300 bytes and gives the length. Without a display it is cancelled
 * at once. */
int32_t oxPrintDialog(int32_t handle, char* text);
/* The same with a size. request ends in ",1 to collate,1 for page numbers", the answer in ",1 when
 * collated". */
int32_t oxPrintDialogEx(int32_t handle, const char* request, int32_t size, char* buffer);
/* As oxPrintDialog, without a job: gives the printer's device context for oxCreate, or 0. */
int32_t oxGetPrintDC(char* text);
int32_t oxDeletePrintDC(int32_t printerDc);

/* The printer's own settings, as of oxSetDevMode. */
int32_t oxGetPrinterDevMode(const char* printer, int32_t size, char* buffer);
/* The user edits settings, which go into the file. Gives 1. */
int32_t oxMakeDevFile(const char* printer, const char* path);
int32_t oxGetPrinterName(int32_t size, char* buffer); /* all, with commas between them */

/* Documents at a printer, by its name, which OX_STRING_PRINTER gives, and the id of
 * OX_GET_PRINT_JOB. command: 1 pause, 2 resume, 3 cancel, 4 restart, also one that has printed.
 * Pages of several papers are several jobs; any of their ids means them all. */
int32_t oxSetJobStatus(const char* printer, int32_t jobId, int32_t command);
/* The sum of 1 paused, 2 error (pages of the document were lost), 4 being deleted, 8 arriving, 0x10
 * printing, 0x80 printed, 0x200 stopped. OX_ERR_NO_PRINT_JOB once all has printed or was cancelled;
 * only a printer that keeps its documents (oxSetPrinterLong) goes on to answer. */
int32_t oxGetJobStatus(const char* printer, int32_t jobId);
/* "printer,machine,user,document,data type,status text,status,priority,place in the
 * queue,pages,pages printed,hour:minute:second year/month/day" */
int32_t oxGetJobInfo(const char* printer, int32_t jobId, int32_t size, char* buffer);
/* A line for each, the id before it. */
int32_t oxGetAllJobInfo(const char* printer, int32_t size, char* buffer);

#ifdef __cplusplus
}
#endif

#endif
