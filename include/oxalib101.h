/* The runtime library oxalib101, which also serves Java programs. Its calls are in oxapi.h. */
#ifndef OXALIB101_H
#define OXALIB101_H

#include "oxapi.h"

#define OX_KIND_WINDOW 1
#define OX_KIND_PRINTER 2
#define OX_KIND_BITMAP 3 /* a BMP file for each page */
#define OX_KIND_METAFILES 4 /* all pages in one file, for oxPrintCMF */
#define OX_KIND_REPORT 5 /* a report document: a viewer fills in, prints and saves it */
#define OX_KIND_SPOOL 7  /* the same for the spool service; oxClose gives its job id there */
#define OX_KIND_PDF 9
#define OX_KIND_JPEG 10
#define OX_KIND_TIFF 11 /* one file for all pages */
#define OX_KIND_PNG 12
#define OX_KIND_XPS 13

#endif
