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

/* The finished document, or the last page picture, into a buffer of OX_GET_DOCUMENT_SIZE bytes. */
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

/* As oxSetFieldBarcode and oxDrawBarcode, but gives the size that the text needs when there is less
 * room, and then neither sets nor draws anything. */
int32_t oxSetFieldBarcodeEx(int32_t handle, const char* name, const char* data, int32_t size,
                            char* text);
int32_t oxDrawBarcodeEx(int32_t handle, int32_t sx, int32_t sy, int32_t barHeight,
                        const char* barSize, int32_t charGap, int32_t kind, int32_t checkDigit,
                        int32_t angle, const char* data, int32_t size, char* text);

#ifdef __cplusplus
}
#endif

#endif
