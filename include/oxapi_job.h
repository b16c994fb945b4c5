/* Jobs: what a program calls to make printed pages, PDF files and page pictures out of forms.
 *
 * A job is made by oxCreate and gone after oxClose. In between it gets a form, starts a document,
 * draws and ends pages, and ends the document:
 *
 *     int job = oxCreate(1000 + OX_KIND_PNG, 0, 0, 0, 0, 0, "/tmp/page.png");
 *     oxSetForm(job, "invoice.oxf", 1, "", 100, 0, 0);
 *     oxStartDoc(job, "Invoice", "");
 *     oxDrawForm(job, 1);
 *     oxEndPage(job);
 *     oxEndDoc(job);
 *     oxClose(job);
 *
 * Results: 0 is success, below 0 one of the codes below. Texts are in code page 932, or in UTF-8
 * after oxSetLong(job, 46, 2). File names may always be in either. One job is used by one thread at
 * a time; any number of jobs may run at once. */
#ifndef OXAPI_JOB_H
#define OXAPI_JOB_H

#include <stdint.h>

#ifdef __cplusplus
extern "C" {
typedef char16_t ox_char16;
#else
typedef uint_least16_t ox_char16;
#endif

#define OX_KIND_WINDOW 1
#define OX_KIND_PRINTER 2
#define OX_KIND_BITMAP 3 /* a BMP file for each page */
#define OX_KIND_PDF 9
#define OX_KIND_JPEG 10
#define OX_KIND_TIFF 11 /* one file for all pages */
#define OX_KIND_PNG 12
#define OX_KIND_XPS 13

#define OX_ERR_FAILED (-1) /* creation: the reason is in oxGetOpenError */
#define OX_ERR_ARGUMENT (-2)
#define OX_ERR_HANDLE (-3)
#define OX_ERR_MEMORY (-4) /* also: a form file whose check value is wrong */
#define OX_ERR_PRINTER_DC (-13)
#define OX_ERR_START_DOC (-14)
#define OX_ERR_OUTPUT (-15) /* the document, or a page picture, could not be finished */
#define OX_ERR_ABORT_DOC (-16)
#define OX_ERR_DISK_FULL (-18) /* of the printer, as the next one */
#define OX_ERR_NO_MEMORY (-19)
#define OX_ERR_PAGE_INDEX (-21) /* or the form has no such section */
#define OX_ERR_PAGE_KEY (-22)
#define OX_ERR_START_PAGE (-23)
#define OX_ERR_STARTED (-31)
#define OX_ERR_NOT_STARTED (-32)
#define OX_ERR_NO_PAGE (-33)
#define OX_ERR_PAGE_OPEN (-34)
#define OX_ERR_END_PAGE (-35)
#define OX_ERR_DEVICE (-37)
#define OX_ERR_NOT_A_FORM (-40)
#define OX_ERR_FORM_VERSION (-41)
#define OX_ERR_OPEN_FILE (-42)
#define OX_ERR_SHORT_FILE (-43)
#define OX_ERR_WRITE_FILE (-44)
#define OX_ERR_PEN (-50)
#define OX_ERR_BRUSH (-51)
#define OX_ERR_EMPTY_PDF (-123)
#define OX_ERR_FONT (-124)      /* cannot be embedded */
#define OX_ERR_CHARACTER (-125) /* likewise */
#define OX_ERR_SECTION_NAME (-126)
#define OX_ERR_SECTION_ROOM (-127)
#define OX_ERR_DOCUMENT (-130)

/* Why the last oxCreate or oxOpen failed: -100 a kind that is not offered, -101 no window, -102 no
 * device context of the window, -103 no default printer, -104 no device context of the printer,
 * -105 no memory, -106 the printer and -107 the window has no resolution. 0 after a success. */
int32_t oxGetOpenError(void);

/* kind: 1000 + OX_KIND_...; width and height: paper in 0.01 mm, of OX_KIND_BITMAP the size of the
 * picture, 0 where the form decides. Device contexts and window may be 0; windowDc -1 is the
 * desktop. Gives a handle, or -1. */
int32_t oxCreate(int32_t kind, int32_t window, int32_t printerDc, int32_t windowDc, int32_t width,
                 int32_t height, const char* outputPath);
/* A job for questions about forms. kind: 1 window, 2 printer, without the 1000. */
int32_t oxOpen(int32_t kind, int32_t window, int32_t printerDc, int32_t windowDc);
/* A white picture of a size in 0.01 mm for the job to draw on in place of its window. */
int32_t oxCreateBitmap(int32_t handle, int32_t width, int32_t height);
/* Writes what is still pending, such as the PDF file. The job is gone whatever the result. */
int32_t oxClose(int32_t handle);

/* page: from 1; 0 chooses by pageKey. zoom: 1 to 1000 percent. x, y: 0.01 mm. */
int32_t oxSetForm(int32_t handle, const char* path, int32_t page, const char* pageKey, int32_t zoom,
                  int32_t x, int32_t y);
/* Draws the form on the open page. mode: 1 everything, 2 the fixed parts, 3 the data. */
int32_t oxDrawForm(int32_t handle, int32_t mode);
/* Forms of variable length are built from sections, each below the one before. */
int32_t oxSetSection(int32_t handle, const char* name);
/* As oxDrawForm, below the last section. Gives 1 when the section would not fit again.
 */
int32_t oxDrawSection(int32_t handle, int32_t mode);

/* outputFile: in place of the output path of a picture job, or the file that a printer job prints
 * into; may be empty. */
int32_t oxStartDoc(int32_t handle, const char* name, const char* outputFile);
int32_t oxEndPage(int32_t handle);
int32_t oxEndDoc(int32_t handle);
int32_t oxAbortDoc(int32_t handle);
/* The finished document, or the last page picture. The buffer must hold as many bytes as
 * oxGetLong(handle, 22) says. */
int32_t oxGetDocument(int32_t handle, char* buffer);

int32_t oxSetLong(int32_t handle, int32_t key, int32_t value);
int32_t oxSetString(int32_t handle, int32_t key, const char* text);
int32_t oxSetStringW(int32_t handle, int32_t key, const ox_char16* text);
int32_t oxGetLong(int32_t handle, int32_t key);

#ifdef __cplusplus
}
#endif

#endif
