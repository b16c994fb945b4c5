/* The runtime library oxrapi101, for C programs. Most of its calls are in oxapi.h. */
#ifndef OXRAPI101_H
#define OXRAPI101_H

#include "oxapi.h"

#ifdef __cplusplus
extern "C" {
#endif

#define OX_KIND_WINDOW 1001
#define OX_KIND_PRINTER 1002
#define OX_KIND_BITMAP 1003 /* a BMP file for each page */
#define OX_KIND_METAFILES 1004 /* all pages in one file, for oxPrintCMF */
#define OX_KIND_REPORT 1005 /* a report document: a viewer fills in, prints and saves it */
#define OX_KIND_SPOOL 1007  /* the same for the spool service; oxClose gives its job id there */
#define OX_KIND_PDF 1009
#define OX_KIND_JPEG 1010
#define OX_KIND_TIFF 1011 /* one file for all pages */
#define OX_KIND_PNG 1012
#define OX_KIND_XPS 1013

/* The finished document, or the last page picture, into a buffer of OX_GET_DOCUMENT_SIZE bytes.
 * OX_ERR_DOCUMENT when there is none yet. */
int32_t oxGetDocument(int32_t handle, char* buffer);

#define OX_FIELD_SIZE 1 /* 0.1 point */
#define OX_FIELD_BOLD 2
#define OX_FIELD_ITALIC 3
#define OX_FIELD_ALIGN 4     /* 0 left, 1 right, 2 centre, 3 justified */
#define OX_FIELD_UNDERLINE 5 /* 0 none, 1 to 4 broken lines, 5 single, 6 double, 7 thick */
#define OX_FIELD_STRIKEOUT 6 /* likewise */
#define OX_FIELD_COLOUR 7
#define OX_FIELD_BACKGROUND 8
#define OX_FIELD_LINE_DISTANCE 9 /* 0.1 mm, -50 to 50 */
#define OX_FIELD_OUTLINE_COLOUR 10
/* Changes how a field looks on this page. name: a field, a grid, or cells of a grid: "items@R2" is
 * row 2, "items@C3" column 3, "items@R2C3" one cell. What is set first counts. */
int32_t oxSetFieldLong(int32_t handle, const char* name, int32_t key, int32_t value);

/* As oxSetFieldBarcode and oxDrawBarcode, but the text comes whole: with less room the size that it
 * needs is the result, and nothing is set or drawn. */
int32_t oxSetFieldBarcodeEx(int32_t handle, const char* name, const char* data, int32_t size,
                            char* text);
int32_t oxDrawBarcodeEx(int32_t handle, int32_t sx, int32_t sy, int32_t barHeight,
                        const char* barSize, int32_t charGap, int32_t kind, int32_t checkDigit,
                        int32_t angle, const char* data, int32_t size, char* text);

/* id: 1 the server of a printer, 2 its print processor, 3 its data type, 4 all print servers, 5 the
 * print processors of the server `name`, 6 the data types of `name`, "server,processor". An empty
 * name is the default printer or this machine. Ids 2 and 3 can be set. */
int32_t oxGetPrinterString(const char* name, int32_t id, int32_t size, char* buffer);
int32_t oxSetPrinterString(const char* printer, int32_t id, const char* text);
/* id 1: 1 prints without spooling, 2 while the document arrives, 3 after its last page. 0 or 1 for
 * 2 holding documents that do not match, 3 printing spooled ones first, 4 keeping printed ones, 5
 * advanced features. */
int32_t oxGetPrinterLong(const char* printer, int32_t id);
int32_t oxSetPrinterLong(const char* printer, int32_t id, int32_t value);

/* The head of a record file. kind: 1 its name and 2 its text, filled with blanks to 20 and 30
 * characters; 3 its access letters; 4 when it was written, as "2026/01/31 09:30:00". 0, or the size
 * that the buffer needs. */
int32_t oxGetErfString(const char* file, int32_t kind, int32_t size, char* buffer);
int32_t oxGetErfLong(const char* file, int32_t id); /* id: 1 the number of pages */

/* Sends a file that is in the printer's own language as it is. -4 no such file, -5 no printer, -6
 * and -7 it was not taken, or not whole. */
int32_t oxPrintFile(const char* path, const char* printer);

/* Writes a PNG test picture, magenta with red and green edges. Gives 1, or 0 when it cannot. */
int32_t SaveBitmapAsPngFile(const char* path);

#ifdef __cplusplus
}
#endif

#endif
