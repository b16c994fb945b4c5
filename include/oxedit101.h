/* The editing library of forms: documents with pages of objects that a program makes, changes,
 * selects, draws and saves.
 *
 *     int32_t form = blyInitMemAlloc();
 *     // in colour, on white paper
 *     blyPutVbInfo(form, 1, 0, 0, 0, 0, 100, 1, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 0xFFFFFF, 0, 0, 0, 0,
 *                  0, 0, 0);
 *     // A4 upright with margins of 2 cm and a grid of 1 mm
 *     blyPutFormInfo(form, 5, 1, 11906, 16838, 9638, 14570, 1134, 1134, 5669, 5669, 3, 3, "", "",
 *                    0, 0, 0, 0, 0, 0, 0, "");
 *     BoxInfo box = {1440, 1440, 5760, 2880, 1};
 *     ExtendedDrawAttributes look = {1, 100, 1};
 *     blyBoxPutInfo(form, &box, &look);
 *     // in it a field for 20 characters, in the first font of the form
 *     char numbers[100];
 *     blyCheckFontInfo(form, "0,Arial,1,0,0,", numbers);
 *     const char name[] = "customer\t&&&&&&&&&&&&&&&&&&&&\t\t\t0";
 *     DataInfo field = {.sx = 1600, .sy = 1600, .width = 5000, .height = 400, .fpat = 1,
 *                       .xscale = 100, .size = 120, .linePitch = 128, .charPitch = 128,
 *                       .textLen = sizeof name - 1, .fieldNo = 1};
 *     blyDataPutInfo(form, &field, &look, name);
 *     blyFormFileWrite(form, "box.oxf");
 *     blyTermMemFree(form);
 *
 * The first argument of most calls is the document that blyInitMemAlloc gave. A document has one
 * current page (in a form of variable length: section), on which all calls about objects work, and
 * a selection on it. An object that is made becomes the selection.
 *
 * Results: 0 is success and above 0 what a call says; BLY_REFUSED, also for a change that changes
 * nothing; BLY_FAULT for a bad document, a missing pointer or no memory. Nothing has changed after
 * a result below 0. An edit that does not fit into the undo buffer gives BLY_NO_UNDO; calls with
 * recordUndo do the work all the same when that is 0, and empty the undo buffer.
 *
 * Texts are in code page 932, which gcc makes of literals with -fexec-charset=CP932. Lengths and
 * places are in twips (1440 to an inch), places count from the corner inside the margins, colours
 * are 0x00BBGGRR. Calls of several threads for one document wait for each other. */
#ifndef OXEDIT101_H
#define OXEDIT101_H

#include <stdint.h>

#include "oxlook.h"

#ifdef __cplusplus
extern "C" {
typedef char16_t bly_char16;
#else
typedef uint_least16_t bly_char16;
#endif

#define BLY_REFUSED (-1)
#define BLY_FAULT (-2)
#define BLY_LARGER_THAN_PAGE (-3) /* blyObjectsPaste */
#define BLY_NO_UNDO (-9)

/* Kinds of objects. Older forms have others, which blyFileConvVer7 turns into these. */
#define BLY_GROUP 1
#define BLY_GRID 9
#define BLY_BIG 10 /* barcode, image or graph */
#define BLY_LINE 14
#define BLY_BOX 15
#define BLY_CIRCLE 16
#define BLY_ARC 17
#define BLY_POLYGON 18
#define BLY_TEXT 19
#define BLY_DATA 20 /* a text that gets its value when the form is printed */

/* ---- What objects look like ----------------------------------------------------------------- */

/* lwidth, everywhere: pixels, or 65536 + hundredths of a millimetre.
 * lstyle: 0 solid, 1 dashed, 2 dotted, 3 dash-dot, 4 dash-dot-dot, 5 none.
 * lcap, the ends of wide broken lines: 0 round, 1 square, 2 flat. ljoin: 0 round, 1 pointed, 2 cut.
 * bmode: 1 transparent, 2 opaque.
 * fpat: 0 no fill, 1 solid in fc, 2 to 4 dark to light grey, 5 white
 *       6 to 11 hatches, 12 to 40 and 201 to 248 patterns in fc and bc
 *       gradients between gradColor1 and gradColor2, from 101 the top, 102 the left, 103 the upper
 *       left, 104 the upper right, 105 a corner, 106 the middle, 107 the middle in circles
 *       301 to 340 textures in colours of their own
 * Line ends: 0 none, 1 triangle, 2 open arrow, 3 notched arrow, 4 diamond, 5 oval; sizes 1 to 9. */

typedef struct LineInfo {
    int32_t sx, sy;
    int32_t width, height; /* to the end point, may be negative */
    int32_t lwidth;
    int32_t bmode;
    int32_t fc, bc;
    int16_t lstyle, lcap;
    int16_t sarrow, sarrowSize, earrow, earrowSize;
} LineInfo;

typedef struct BoxInfo {
    int32_t sx, sy, width, height;
    int32_t lwidth;
    int32_t bmode;
    int32_t fpat;
    int32_t round;    /* corner radius in 0.01 mm */
    int32_t roundPos; /* 1 top left + 2 top right + 4 bottom left + 8 bottom right */
    int32_t fc, bc;
    int16_t lstyle, lcap, ljoin;
} BoxInfo;

typedef struct CircleInfo {
    int32_t sx, sy, width, height;
    int32_t lwidth;
    int32_t bmode;
    int32_t fpat;
    int32_t fc, bc;
    int16_t lstyle, lcap;
} CircleInfo;

typedef struct ArcInfo {
    int32_t sx, sy, width, height; /* of the whole ellipse */
    int32_t x1, y1, x2, y2;        /* start and end point, from (sx, sy) */
    int32_t arcMode;               /* 1 arc, 2 pie, 3 chord */
    int32_t lwidth;
    int32_t bmode;
    int32_t fpat;
    int32_t fc, bc;
    int16_t lstyle, lcap, ljoin;
} ArcInfo;

typedef struct PolygonInfo { /* its points are pushed: blyPushPolygonPoint */
    int32_t curve;           /* 1 straight, 0 smooth */
    int32_t closed;
    int32_t lwidth;
    int32_t bmode;
    int32_t fpat;
    int32_t fc, bc;
    int16_t lstyle, lcap, ljoin;
    int16_t sarrow, sarrowSize, earrow, earrowSize;
} PolygonInfo;

typedef struct TextInfo {
    int32_t sx, sy, width, height;
    int32_t fc, bc;
    int32_t bmode;
    int32_t fpat;      /* of the letters: 0 shows only their outline */
    int32_t align;     /* 0 left, 1 right, 2 centre, 3 justified */
    int32_t xscale;    /* width of characters in percent, 25 to 400 */
    int32_t fontNo;    /* number in the document's font table, see blyCheckFontInfo */
    int32_t angle;     /* of each character, degrees */
    int32_t direction; /* 0 horizontal, 1 vertical, 2 and 3 the same reversed */
    int32_t size;      /* 0.1 point */
    int32_t linePitch; /* 128 + points more between lines */
    int32_t charPitch; /* likewise between characters */
    int32_t indent;    /* points, of first lines; below 0 of all others */
    int32_t bold, italic;
    int32_t underline, strike; /* 0 none, 1 to 4 broken lines, 5 single, 6 double, 7 thick */
    int32_t kinsoku;           /* 1: no punctuation at the wrong end of a line, see blyPutGlbInfo */
    int32_t wordWrap;          /* 1: words stay whole */
    int32_t lineFeed;          /* 0 downwards, 1 upwards, one line at 2 top, 3 centre, 4 bottom */
    int32_t outline;           /* 1: letters have one, as the ol fields say */
    int32_t columns;
    int32_t columnGap;        /* points */
    int32_t lineDistance;     /* of the underline, 0.1 mm: 50 is usual, 0 lies 5 mm above it */
    int32_t textLen;          /* bytes */
    int32_t offsetX, offsetY; /* 0.1 mm from its place in the frame */
    int32_t olWidth;          /* 0.01 mm; 0: as thin as can be, in fc */
    int32_t olColor;
    int16_t olStyle, olCap, olJoin;
    int16_t unicode; /* 1: the text is UTF-16 */
} TextInfo;

/* The text of a field: name, mask, expression, query and keyword flag (0 or 1), separated by TAB.
 * oxapi.h tells how masks are written. They are not checked here; a field without one or with a
 * wrong one shows nothing. A yen sign or "No." is a text beside the field. Expressions calculate
 * with fields, as in (price+10)*1.1; items[2:3] is the cell in column 2 and row 3. The sum of a
 * column is that of its cells, items[2:1]+items[2:2] and so on; empty ones count as 0.
 * Expressions are worked out in the order of fieldNo, so a total needs a higher one than what it
 * adds; of several fields with an expression and the same fieldNo only the first has a result.
 * Where an expression is changed or names a pasted field, results that it names for the first time
 * move in front of it, and the numbers between go up, unless the change gives another fieldNo.
 *
 * A check box is ticked by the value 1. Its wordWrap is 11 for a tick, 12 for a cross or 13 for a
 * dot in a sunken frame, 14 to 16 in a plain one, 17 for a circle, 18 for a wide or 19 for a tall
 * ellipse that is there only when ticked. strike is 11 left, 12 centre or 13 right, kinsoku 11 top,
 * 12 centre or 13 bottom, lineFeed the size and outline the line of ellipses, both 11 to 15. Of
 * way_1, way_2 ..., all with a lineDistance above 0, people may tick as many as that of way_1. */
typedef struct DataInfo { /* as TextInfo */
    int32_t sx, sy, width, height;
    int32_t fc, bc;
    int32_t bmode;
    int32_t fpat;
    int32_t align;
    int32_t xscale;
    int32_t fontNo;
    int32_t angle;
    int32_t direction;
    int32_t size;
    int32_t linePitch;
    int32_t charPitch;
    int32_t indent;
    int32_t bold, italic;
    int32_t underline, strike;
    int32_t kinsoku, wordWrap;
    int32_t lineFeed;
    int32_t outline;
    int32_t columns;
    int32_t columnGap;
    int32_t lineDistance;
    int32_t textLen;
    int32_t offsetX, offsetY;
    int32_t fieldNo; /* place in the order of fields, from 1; 0 none */
    int32_t olWidth;
    int32_t olColor;
    int16_t olStyle, olCap, olJoin;
} DataInfo;

/* ---- Making objects -------------------------------------------------------------------------- */

/* They lie on top of everything else. Negative widths and heights of boxes, circles and arcs are
 * turned round, in the record as well. Texts and strings may have up to 32767 bytes. */
int32_t blyLinePutInfo(int32_t form, LineInfo* info, const ExtendedDrawAttributes* look);
int32_t blyBoxPutInfo(int32_t form, BoxInfo* info, const ExtendedDrawAttributes* look);
int32_t blyCirclePutInfo(int32_t form, CircleInfo* info, const ExtendedDrawAttributes* look);
int32_t blyArcPutInfo(int32_t form, ArcInfo* info, const ExtendedDrawAttributes* look);
int32_t blyPolygonPutInfo(int32_t form, const PolygonInfo* info,
                          const ExtendedDrawAttributes* look);
/* unicode 0: textLen bytes of text. unicode 1: wideLength units of wideText or, when that is 0,
 * text as rich text; textLen, which must be above 0 before, then gets the length in bytes. */
int32_t blyTextPutInfo(int32_t form, TextInfo* info, const ExtendedDrawAttributes* look,
                       const char* text, int32_t wideLength, const bly_char16* wideText);
int32_t blyDataPutInfo(int32_t form, const DataInfo* info, const ExtendedDrawAttributes* look,
                       const char* fieldText);
/* fontNo is -1: the columns have fonts of their own. (Above that, in old forms, it is that of all.)
 * content has a TAB between all of these:
 *   name, number of columns, number of rows
 *   for each column: mask, width in twips, align, and in 0.1 mm how far its texts are moved to the
 *     right and down: 10 keeps them off the line at the left, -10 amounts off that at the right
 *   line of the frame, between rows, between columns: 0 none, 1 to 5 pixels, 6 to 10 for 0.2 to
 *     1.0 mm, 15 to 19 for 0.1 to 0.9 mm, 11 dashed, 12 dotted, 13 dash-dot, 14 dash-dot-dot
 *   query; 1 for lines of filled rows only, + 2 for a frame in 3-D; 1 for upright rows
 *   for each column: name, fontNo, size, xscale, italic, bold, place in the cell (0 top, 1 several
 *     lines, 3 centre, 4 bottom), charPitch, linePitch, keyword flag
 * So a grid of one column:
 *   "items\t1\t5" "\t###,##0\t2000\t1\t0\t0" "\t1\t1\t1\t\t0\t0"
 *   "\tprice\t0\t100\t100\t0\t0\t3\t128\t128\t0" */
int32_t blyGridPutInfo(int32_t form, int32_t sx, int32_t sy, int32_t width, int32_t height,
                       int32_t contentLen, int32_t fieldNo, int32_t charPitch, int32_t bold,
                       int32_t italic, int32_t fontNo, int32_t size, int32_t xscale, int32_t fc,
                       int32_t bc, const char* content);
/* fixed: 1 drawn as it is, 0 a field. subtype: 11 barcode, 12 image, 13 graph.
 * content has a TAB between all of these. DATA is what a fixed object shows; a field has its query
 * there, which may be empty.
 *   image: name, 1 white lets the page show through or 2 covers it, dots per inch or 0 to fill the
 *     frame, DATA (a file)
 *   barcode: name, a kind of OX_BARCODE_... in oxapi.h, and then as oxDrawBarcode has them
 *     lines: angle, height, 4 widths of bars, 4 of spaces, charGap, checkDigit, DATA
 *     CUSTOMER: the same; the widths are long bar, short bar, 0, 0, bar, space, 0, 0; usually 360,
 *     120, 0, 0, 60, 60, 0, 0
 *     QR, MICRO_QR: error correction, version, mask, side, DATA, angle
 *     PDF417: error correction, columns, rows, width of a dot, height, angle, DATA
 *     MICRO_PDF417: size, width of a dot, height, angle, DATA
 *     Heights and sides are in 0.1 mm, widths and gaps in 0.01 mm.
 *   graph: name, kind as of oxDrawGraph
 *     face and size - 5 in points, of the scale, of the series and of the categories
 *     lowest and highest value, step, colour and unit of the scale; "V7"; 1 without legend
 *     22 zeros (fills of the walls of 3-D bars)
 *     number of series; of each: name, colour, background, colour of the name, fill (0 solid, 1
 *     to 6 hatches), line, marker
 *     number of categories; of each: name, colour
 *     DATA: for each category the values of all series
 *     Colours are 0 black, 1 white, 2 red, 3 green, 4 blue, 5 yellow, 6 purple, 7 light blue, 8 to
 *     10 greys. Faces are names. */
int32_t blyBigPutInfo(int32_t form, int32_t sx, int32_t sy, int32_t width, int32_t height,
                      int32_t fixed, int32_t subtype, int32_t contentLen, int32_t fieldNo,
                      const char* content);

/* The points of the polygon that is drawn or edited, one buffer for each document. Index 0 starts a
 * polygon and takes no point; point k drops those behind it. BLY_FAULT: the same point as before.
 */
int32_t blyPushPolygonPoint(int32_t form, int32_t x, int32_t y, int32_t index, int32_t curve,
                            int32_t closed);
int32_t blyPolygonCut(int32_t form, int32_t x, int32_t y);              /* a new point on an edge */
int32_t blyPolygonChangeStartPtr(int32_t form, int32_t dx, int32_t dy); /* shifts all points */
int32_t blyPolygonChangeMidPtr(int32_t form, int32_t x, int32_t y);     /* the point found last */
int32_t blyPolygonGridAttach(int32_t form);
int32_t blyPolygonGetBoxSize(int32_t form, int32_t* x, int32_t* y, int32_t* width, int32_t* height);
/* Puts a point (px, py), given from (sx, sy), on the ellipse; snap 1: in steps of 15 degrees. */
int32_t blyArcGridAttach(int32_t snap, int32_t sx, int32_t sy, int32_t width, int32_t height,
                         int32_t* px, int32_t* py);

/* ---- Reading and changing the one selected object -------------------------------------------- */

/* The kind must be that of the call. What was read can be given back to the call that changes. */
int32_t blyGroupGetInfo(int32_t form, int32_t* sx, int32_t* sy, int32_t* width, int32_t* height);
int32_t blyLineGetInfo(int32_t form, LineInfo* info, ExtendedDrawAttributes* look);
int32_t blyBoxGetInfo(int32_t form, BoxInfo* info, ExtendedDrawAttributes* look);
int32_t blyCircleGetInfo(int32_t form, CircleInfo* info, ExtendedDrawAttributes* look);
int32_t blyArcGetInfo(int32_t form, ArcInfo* info, ExtendedDrawAttributes* look);
/* Also loads the points into the buffer above. */
int32_t blyPolygonGetInfo(int32_t form, int32_t* sx, int32_t* sy, int32_t* width, int32_t* height,
                          int32_t* pointCount, PolygonInfo* info, ExtendedDrawAttributes* look);
int32_t blyTextGetInfo(int32_t form, TextInfo* info, ExtendedDrawAttributes* look);
int32_t blyDataGetInfo(int32_t form, DataInfo* info, ExtendedDrawAttributes* look);
int32_t blyGridGetInfo(int32_t form, int32_t* sx, int32_t* sy, int32_t* width, int32_t* height,
                       int32_t* contentLen, int32_t* fieldNo, int32_t* charPitch, int32_t* bold,
                       int32_t* italic, int32_t* fontNo, int32_t* size, int32_t* xscale,
                       int32_t* fc, int32_t* bc);
int32_t blyBigGetInfo(int32_t form, int32_t* sx, int32_t* sy, int32_t* width, int32_t* height,
                      int32_t* fixed, int32_t* subtype, int32_t* contentLen, int32_t* fieldNo);
/* Buffers of the length L read before + 1 byte. A UTF-16 text needs L / 2 + 1 units of wideText,
 * and 4 * L + 3 bytes of text for the same as "{\u0065?\u0066?}". The last argument is not used. */
int32_t blyTextGetString(int32_t form, char* text, bly_char16* wideText, int32_t length);
int32_t blyDataGetString(int32_t form, char* text);
int32_t blyGridGetString(int32_t form, char* text);
int32_t blyBigGetString(int32_t form, char* text);

/* Leave the text, content or number of points as it is; the length must be the present one. */
int32_t blyLineChangeInfo(int32_t form, LineInfo* info, const ExtendedDrawAttributes* look);
int32_t blyBoxChangeInfo(int32_t form, BoxInfo* info, const ExtendedDrawAttributes* look);
int32_t blyCircleChangeInfo(int32_t form, CircleInfo* info, const ExtendedDrawAttributes* look);
int32_t blyArcChangeInfo(int32_t form, ArcInfo* info, const ExtendedDrawAttributes* look);
int32_t blyPolygonChangeInfo(int32_t form, int32_t pointCount, const PolygonInfo* info,
                             const ExtendedDrawAttributes* look);
int32_t blyTextChangeInfo(int32_t form, const TextInfo* info, const ExtendedDrawAttributes* look);
int32_t blyDataChangeInfo(int32_t form, const DataInfo* info, const ExtendedDrawAttributes* look);
int32_t blyGridChangeInfo(int32_t form, int32_t sx, int32_t sy, int32_t width, int32_t height,
                          int32_t contentLen, int32_t fieldNo, int32_t charPitch, int32_t bold,
                          int32_t italic, int32_t fontNo, int32_t size, int32_t xscale, int32_t fc,
                          int32_t bc);
int32_t blyBigChangeInfo(int32_t form, int32_t sx, int32_t sy, int32_t width, int32_t height,
                         int32_t fixed, int32_t subtype, int32_t contentLen, int32_t fieldNo);

/* Replace the whole object, which keeps its place in the drawing order. */
int32_t blyPolygonChangeInfo2(int32_t form, const PolygonInfo* info,
                              const ExtendedDrawAttributes* look);
int32_t blyTextChangeInfo2(int32_t form, TextInfo* info, const ExtendedDrawAttributes* look,
                           const char* text, int32_t wideLength, const bly_char16* wideText);
int32_t blyDataChangeInfo2(int32_t form, const DataInfo* info, const ExtendedDrawAttributes* look,
                           const char* fieldText);
int32_t blyGridChangeInfo2(int32_t form, int32_t sx, int32_t sy, int32_t width, int32_t height,
                           int32_t contentLen, int32_t fieldNo, int32_t charPitch, int32_t bold,
                           int32_t italic, int32_t fontNo, int32_t size, int32_t xscale, int32_t fc,
                           int32_t bc, const char* content);
int32_t blyBigChangeInfo2(int32_t form, int32_t sx, int32_t sy, int32_t width, int32_t height,
                          int32_t fixed, int32_t subtype, int32_t contentLen, int32_t fieldNo,
                          const char* content);

/* ---- Selecting ------------------------------------------------------------------------------- */

/* The number of selected objects; kind is that of the last one. Locked objects are passed over. */
int32_t blyObjectsSelect(int32_t form, int32_t* kind, int32_t x, int32_t y, int32_t width,
                         int32_t height); /* those wholly inside */
int32_t blyObjectsSelectAll(int32_t form, int32_t* kind);
int32_t blyObjectsUnselect(int32_t form);
/* Adds the topmost object under a point to the selection and gives its kind, or 21 when several are
 * selected now. With kind and index of an object under the point: the next one below it. */
int32_t blyCursorGetObjectInfo(int32_t form, int32_t x, int32_t y, int32_t* kind, int32_t* index);
/* The part of the selection under a point. Corners: 1 top left, 2 bottom left, 3 bottom right, 4
 * top right. Edges: 9 top, 10 bottom, 11 left, 12 right. 13 inside. Lines: 21 start, 22 end, 23
 * between. Ellipses: 31 inside, 32 outline, 41 and 42 ends of an arc. Polygons: 51 first, 52
 * middle, 53 last point, 54 edge, 55 inside. Grids: 100 + n behind cell n, with the sizes of the
 * cells beside. area: 1 when several objects are selected. 0 nothing. */
int32_t blyCursorCheckSelectObject(int32_t form, int32_t x, int32_t y, int32_t* area,
                                   int32_t* sizeA, int32_t* sizeB);
int32_t blyLibCursorGetObjectInfo(int32_t form, int32_t x, int32_t y, int32_t* kind,
                                  int32_t* index); /* fields only */
/* Selects the field of a name and gives its kind; index + 100000 for one in a group. */
int32_t blyFieldGetObjectInfo(int32_t form, const char* name, int32_t* kind, int32_t* index);
/* The box around several selected objects. */
int32_t blyAreaGetSize(int32_t form, int32_t* x, int32_t* y, int32_t* width, int32_t* height);

/* ---- Editing the selection ------------------------------------------------------------------- */

/* code 1 moves by (a, b); others set a property of every selected object that has it to a:
 * 2 fc, 3 bc, 4 lwidth, 5 lstyle, 6 fpat, 7 round, 8 bmode, 10 arcMode, 11 roundPos, 12 curve,
 * 13 closed, 21 align, 22 xscale, 23 fontNo, 24 angle, 25 direction, 26 size, 27 linePitch,
 * 28 charPitch, 29 bold, 30 italic, 31 underline, 32 strike, 33 kinsoku, 34 wordWrap, 35 lineFeed,
 * 36 lineDistance, 37 outline, 38 offsetX, 39 offsetY, 41 indent, 42 columns, 43 columnGap, 50 sx,
 * 51 sy, 52 width, 53 height (a group moves or grows as a whole), 54 to 57 x1, y1, x2, y2. */
int32_t blyObjectsChangeInfo(int32_t form, int32_t code, int32_t a, int32_t b, int32_t recordUndo);
/* Moves and scales so that the old box becomes the new one. */
int32_t blyObjectsChangeSize(int32_t form, int32_t oldX, int32_t oldY, int32_t oldWidth,
                             int32_t oldHeight, int32_t newX, int32_t newY, int32_t newWidth,
                             int32_t newHeight, int32_t recordUndo);
/* Makes the selected lines, boxes, texts or fields equal in 50 sx, 51 sy, 52 width, 53 height. */
int32_t blyObjectsResize(int32_t form, int32_t kind, int32_t code);
int32_t blyObjectsDelete(int32_t form, int32_t recordUndo);
int32_t blyObjectsForward(int32_t form);
int32_t blyObjectsBackward(int32_t form);
int32_t blyObjectsGroup(int32_t form, int32_t recordUndo);
int32_t blyObjectsUngroup(int32_t form, int32_t recordUndo);
/* Locks are not undone: empty the undo buffer after setting them. */
int32_t blyAllObjectsLock(int32_t form);
int32_t blySelectObjectsLock(int32_t form);
int32_t blyObjectsUnlock(int32_t form);

int32_t blyObjectsCopy(int32_t form);
/* The number of pasted objects, which become the selection. inPlace: 1 where they were copied. */
int32_t blyObjectsPaste(int32_t form, int32_t recordUndo, int32_t inPlace, int32_t* kind);

/* The number of objects that are selected afterwards; BLY_REFUSED when there is nothing to do. */
int32_t blySousaUndo(int32_t form, int32_t* kind);
int32_t blySousaRedo(int32_t form, int32_t* kind);
int32_t blyUndoNoChange(int32_t form); /* makes one step of the last two */
int32_t blyClearUndoBuffer(int32_t form);
int32_t blyPutUndoBufferSize(int32_t form, int32_t megabytes);

/* ---- Documents --------------------------------------------------------------------------------
 */

/* One empty page. 0 when there is no memory. */
int32_t blyInitMemAlloc(void);
int32_t blyTermMemFree(int32_t form);
int32_t blyFreeAllMemory(int32_t form); /* back to one empty page */

#define BLY_FIXED_FORM 801
#define BLY_VARIABLE_FORM 901 /* made of sections that follow each other on the paper */
int32_t blySetVersion(int32_t form, int32_t version);
int32_t blyGetVersion(int32_t form);

/* The number of fonts that were new to the document, which needs a work file: blyPutGlbInfo. Below
 * 0 the form that was open still is. readOnly: 1 when the file may not be written, or when the form
 * cannot be saved because a page of it is damaged. */
int32_t blyFormFileRead(int32_t form, const char* path, int32_t* readOnly);
/* 0, or 4 for a form that was of an old version. The file is replaced whole or stays as it was. */
int32_t blyFormFileWrite(int32_t form, const char* path);
int32_t blyCheckFormFileVersion(const char* path); /* -1 no such file, -2 too short */
/* Forms of a version up to 501 are converted before they are read. */
int32_t blyFileConvVer7(const char* oldPath, const char* newPath);
int32_t blyReadFilePassword(const char* path); /* 0 none, else as blyGetPassword */
int32_t blyGetPassword(const char* password);

/* mode: 0 design, 1 the data of a report, 2 registration. snapMode: 1 none, 2 while drawing, 3 also
 * moved places, 4 also moved sizes. designDpi: of line widths in pixels. Texts that are missing
 * become empty. workFilePath: a file of the document's own for pages that are not in memory; delete
 * it after blyTermMemFree. tempFilePath is not used. lineHeadKinsoku, lineEndKinsoku: characters
 * that may not begin or end a line. */
int32_t blyPutGlbInfo(int32_t form, int32_t mode, int32_t horizontalRulerDc,
                      int32_t verticalRulerDc, int32_t rulerSize, int32_t snapMode,
                      int32_t designDpi, int32_t passwordCheck, const char* workFilePath,
                      const char* tempFilePath, const char* title, const char* creator,
                      const char* comment, const char* lineHeadKinsoku, const char* lineEndKinsoku,
                      const char* imageFolder);
/* kind: 1 draws on the window, 2 on the printer given as secondDc. dpi 0: that of the device.
 * currentPage is not looked at: only blyPageChange turns the page. colourMode, kept in the form: 1
 * draws it in colour, 0 in black, pale and white fills too. */
int32_t blyPutVbInfo(int32_t form, int32_t kind, int32_t window, int32_t windowDc, int32_t secondDc,
                     int32_t dpi, int32_t zoom, int32_t currentPage, int32_t canvasWidth,
                     int32_t canvasHeight, int32_t canvasScrollX, int32_t canvasScrollY,
                     int32_t clipX, int32_t clipY, int32_t clipWidth, int32_t clipHeight,
                     int32_t colourMode, int32_t gridColour, int32_t paperColour,
                     int32_t characterFill, int32_t clipTextToFrame, int32_t showFieldNames,
                     int32_t highlightKeywordFields, int32_t highSpeedPrint, int32_t barcodeSwitch,
                     int32_t sizeBasedFontWidth);
int32_t blyPutVbInfo2(int32_t form, int32_t markFields, const char* era);
/* The paper of the current page. paperKind: 3 A3, 4 B4, 5 A4 ... 11 and 12 free. orientation: 1
 * portrait, 2 landscape. Grid pitches, of the lines behind the page, are in 0.01 twip, and their
 * index says which the designer offers them as: 1 to 3 for 10, 5 and 1 mm, 4 to 14 for 5, 6, 7.5,
 * 8, 9, 10, 12, 15, 16, 20 and 30 to an inch. pageKey is the name that oxSetForm and oxSetSection
 * look for. Labels are in force with labelMode 1. In a form of variable length there are none:
 * labelHeight is the height of the section there, and the others may be 0. */
int32_t blyPutFormInfo(int32_t form, int32_t paperKind, int32_t orientation, int32_t paperWidth,
                       int32_t paperHeight, int32_t areaWidth, int32_t areaHeight,
                       int32_t marginLeft, int32_t marginTop, int32_t gridPitchX,
                       int32_t gridPitchY, int32_t gridPitchIndexX, int32_t gridPitchIndexY,
                       const char* pageKey, const char* sectionName, int32_t labelMode,
                       int32_t labelsAcross, int32_t labelsDown, int32_t labelWidth,
                       int32_t labelHeight, int32_t labelGapX, int32_t labelGapY,
                       const char* formQuery);
/* sectionName: 33 bytes, formQuery: 1025 bytes; a form of variable length has neither. currentSlot
 * is the page's place in memory, not its number. */
int32_t blyGetFormInfo(int32_t form, int32_t* paperKind, int32_t* orientation, int32_t* paperWidth,
                       int32_t* paperHeight, int32_t* areaWidth, int32_t* areaHeight,
                       int32_t* marginLeft, int32_t* marginTop, int32_t* gridPitchX,
                       int32_t* gridPitchY, int32_t* gridPitchIndexX, int32_t* gridPitchIndexY,
                       char* sectionName, int32_t* labelMode, int32_t* labelsAcross,
                       int32_t* labelsDown, int32_t* labelWidth, int32_t* labelHeight,
                       int32_t* labelGapX, int32_t* labelGapY, char* formQuery,
                       int32_t* currentSlot);
/* Texts of 33, 33, 257, 193 and 65 bytes. */
int32_t blyGetFileInfo(int32_t form, int32_t* pageCount, int32_t* fontCount, int32_t* characterFill,
                       int32_t* clipTextToFrame, int32_t* colourMode, int32_t* highSpeedPrint,
                       char* title, char* creator, char* comment, char* lineHeadKinsoku,
                       char* lineEndKinsoku, int32_t* barcodeSwitch, int32_t* sizeBasedFontWidth);
/* What is seen of the page, in twips at the zoom; pasted objects land in its middle. */
int32_t blyPutFramePoint(int32_t form, int32_t x, int32_t y, int32_t width, int32_t height);
/* Data that does not fit: numbers become asterisks, texts are cut. */
int32_t blyPutOverFlowMode(int32_t form, int32_t fillNumbers, int32_t cutTexts);
int32_t blyPutFormDrawMode(int32_t form, int32_t mode); /* 1 all, 2 fixed parts, 3 data */
int32_t blySetHdc(int32_t dc, int32_t form);            /* kept for the caller, not used */
int32_t blyGetHdc(int32_t form);
int32_t blySetUcode(int32_t form, int32_t value); /* has no effect */

/* Pages count from 1. More than two need the work file of blyPutGlbInfo. All calls but the first
 * empty the undo buffer. Current is afterwards the new page, the copy, which stands behind its
 * page, or the page that was moved. */
int32_t blyGetPageKey(int32_t form, int32_t page, char* key); /* 32 bytes, filled up with 0 */
int32_t blyPageChange(int32_t form, int32_t page);            /* makes it current: 0 or 1 */
int32_t blyPageDelete(int32_t form, int32_t page);            /* the page that is current then */
int32_t blyPageInsert(int32_t form, int32_t page);            /* from 2 */
int32_t blyPageCopy(int32_t form, int32_t page);
int32_t blyPageMove(int32_t form, int32_t from, int32_t to); /* exchanges both */
int32_t GabageCollection(int32_t form);                      /* drops deleted objects */

/* ---- Fields -----------------------------------------------------------------------------------
 */

int32_t blyAllocFieldMemory(int32_t form);   /* drops all values of fields */
int32_t blyInitFieldObjInfo(int32_t form);   /* likewise */
int32_t blyFieldNameGetLength(int32_t form); /* 30 for each field: the lists need that + 1 byte */
int32_t blyFieldNameGetString(int32_t form, char* names);
/* mode 1: 31 bytes for each field, which begin with its type, 1 data, 2 grid, 3 barcode, 4 image,
 * 5 graph, 6 check box. Else "*" stands before calculated fields. */
int32_t blyFieldNameGetSorted(int32_t form, char* names, int32_t mode);
int32_t blyDataFieldNameGetLength(int32_t form);
int32_t blyDataFieldNameGetSorted(int32_t form, char* names);
/* The columns of a data sheet, each name ended by TAB (separator 9) or CR LF. The buffer needs
 * twice the length + 1. */
int32_t blySSFieldNameGetLength(int32_t form, int32_t* cells);
int32_t blySSFieldNameGetString(int32_t form, char* names, int32_t separator, int32_t withCodes);
int32_t blySSTextFieldNameGetLength(int32_t form, int32_t* count);
int32_t blySSTextFieldNameGetString(int32_t form, char* names, int32_t separator, int32_t unused);
/* The names in their new order, TAB between them. Empties the undo buffer. */
int32_t blyFieldNameSetSorted(int32_t form, const char* names);
int32_t blyGetNextFieldNo(int32_t form);
int32_t blyGetNextFieldName(int32_t form, const char* name, char* freeName); /* 40 bytes */
/* What the form says about a field. kind: BLY_DATA, BLY_GRID, 11 to 13 as blyBigPutInfo, 0 any.
 * item: 1 mask, 2 expression, 3 query (or DATA), 4 keyword flag
 *   of a grid: 1 with column 1 the mask of the first, 3 query, 11 columns, 12 rows, 13 name of a
 *     column from 1
 *   of a graph: 21 kind, 22 number of series, 23 of categories
 * mode 1 gives the room that the text needs, 0 when it is empty. mode 2 copies it and gives 0, or
 * its length when the size is too small. -70: no such field. */
int32_t blyFieldDataGetInfo(int32_t form, int32_t mode, int32_t kind, int32_t item, int32_t column,
                            int32_t size, const char* name, char* buffer);
/* A line for each field: its type, name, and masks, size or kind. The length is that of the buffer;
 * 60: there are no fields. */
int32_t blyFieldInfoGetLength(int32_t form);
int32_t blyFieldInfoGetString(int32_t form, char* text);

/* ---- Fonts ------------------------------------------------------------------------------------
 */

/* Lists are "number,face,TrueType,pitch and family,character set," for each font, as in
 * "0,Arial,1,0,0,1,Century,1,0,0,". Japanese faces have the character set 128. */
int32_t blyCopyFontInfo(int32_t from, int32_t to);
/* Adds the fonts of the list that the document does not have, and gives how many. changedNumbers
 * gets "number,number here," for each of them and for those with another number here, which takes
 * up to 20 bytes a font. */
int32_t blyCheckFontInfo(int32_t form, const char* fonts, char* changedNumbers);
int32_t blyGetFontInfo(int32_t form, const char* numbers, char* fonts);
/* Adds the fonts of the window, of the printer and of a comma-separated list. namesLength: the room
 * that blyGetFontName needs. Names end with a comma; "-" stands before one that is not TrueType. */
int32_t blyGetEnumFonts(int32_t form, int32_t* count, int32_t* namesLength, const char* others);
int32_t blyGetFontName(int32_t form, char* names);
int32_t blyAddFontRead(int32_t form, int32_t count, char* names); /* the newest ones */
int32_t blyMakeFontInfo(int32_t form, const char* path, const char* face);

/* The user's own characters, as pictures in a file that forms are printed with. */
int32_t blyMakeGaijiFile(int32_t dc, const char* path); /* their number */
int32_t blyGetGaijiNum(const char* path);
int32_t blyGetGaijiList(const char* path, uint16_t* codes);
int32_t blyDrawGaiji(int32_t dc, int32_t cellWidth, int32_t cellHeight, const char* path,
                     int32_t code);

/* ---- The canvas -------------------------------------------------------------------------------
 */

/* All draw on the device contexts of blyPutVbInfo and blyPutGlbInfo. 1: there is no pen. */
int32_t blyDrawAllObj(int32_t form);
int32_t blyClearPicture(int32_t form);
int32_t blyDrawGrid(int32_t form, int32_t mode); /* 1: black, for paper */
int32_t blyObjectsDrawSelectBox(int32_t form);   /* drawn again, the marks vanish */
/* Confines drawing to a part of the page; width 0 ends that. */
int32_t blyPutClipInfo(int32_t form, int32_t x, int32_t y, int32_t width, int32_t height);
int32_t blyDrawHruler(int32_t form, int32_t colourIndex); /* 15: the face of buttons */
int32_t blyDrawVruler(int32_t form, int32_t colourIndex);

/* Figures that follow the mouse: with rop2 6 drawing one again takes it away. */
int32_t blyDrawRulerLine(int32_t form, int32_t x, int32_t y, int32_t width, int32_t style,
                         int32_t bkMode, int32_t rop2, int32_t colour, int32_t bkColour);
int32_t blyDrawSingleLine(int32_t form, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                          int32_t width, int32_t style, int32_t bkMode, int32_t rop2,
                          int32_t colour, int32_t bkColour);
int32_t blyDrawSingleBox(int32_t form, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                         int32_t width, int32_t style, int32_t bkMode, int32_t rop2, int32_t colour,
                         int32_t bkColour);
int32_t blyDrawSingleCircle(int32_t form, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                            int32_t width, int32_t style, int32_t bkMode, int32_t rop2,
                            int32_t colour, int32_t bkColour);
int32_t blyDrawSingleArc(int32_t form, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                         int32_t startX, int32_t startY, int32_t endX, int32_t endY, int32_t width,
                         int32_t style, int32_t bkMode, int32_t rop2, int32_t colour,
                         int32_t bkColour);
int32_t blyDrawSinglePolygon(int32_t form, int32_t width, int32_t style, int32_t bkMode,
                             int32_t rop2, int32_t colour, int32_t bkColour);
/* A sample on any device context. */
int32_t blyDrawFillBox(int32_t form, int32_t dc, int32_t x, int32_t y, int32_t width,
                       int32_t height, int32_t lineWidth, int32_t bkMode, int32_t fillStyle,
                       int32_t round, int32_t cornerMask, int32_t colour, int32_t bkColour);

/* Samples of fills: colours for styles up to 248, offsets of -50 to 50 for those from 301 on. */
int32_t drawPattern(int32_t form, int32_t fillColour, int32_t backColour, int8_t hueOffset,
                    int8_t lightnessOffset, int8_t saturationOffset, int32_t dc, int32_t style,
                    int32_t x, int32_t y, int32_t width, int32_t height);
int32_t g_intfunDrawGrdSample(int32_t form, int32_t dc, int32_t width, int32_t height,
                              int32_t colourMode, int32_t colour1, int32_t colour2,
                              int32_t lightness, int32_t style, int32_t variant);
/* Places and sizes in 0.01 mm; draw 0 only measures. text: room for 10 bytes more than data, or 0.
 * The width comes in widthTwips. Gives an error below 0, or the size in pixels: of QR codes in
 * modules, of PDF417 0 when it is drawn. */
int32_t blyDrawBarcode(int32_t form, int32_t sx, int32_t sy, int32_t barHeight, const char* barSize,
                       int32_t charGap, int32_t kind, int32_t checkDigit, int32_t angle,
                       const char* data, char* text, int32_t* widthTwips, int32_t draw);

/* ---- Data and printing ------------------------------------------------------------------------
 */

/* Values for the fields of the current page. The calls of these names in the runtime libraries say
 * more; here they take the document and no page needs to be open. */
int32_t oxSetFieldText(int32_t form, const char* name, const char* text);
int32_t oxSetFieldGrid(int32_t form, const char* name, int32_t row, const char* text);
int32_t oxSetFieldBarcode(int32_t form, const char* name, const char* data, char* text);
int32_t oxSetFieldImage(int32_t form, const char* name, const char* path);
int32_t oxSetFieldGraph(int32_t form, const char* name, const char* data);
int32_t oxGetString(int32_t form, int32_t key, char* buffer);
int32_t oxGetFieldString(int32_t form, const char* name, int32_t item, int32_t size, char* buffer);
int32_t oxGetGridColName(int32_t form, const char* name, int32_t column, char* buffer);
int32_t oxGetLabelInfo(int32_t form, int32_t* isLabels, int32_t* columns, int32_t* rows,
                       int32_t* width, int32_t* height, int32_t* gapX, int32_t* gapY);
/* Fills the calculated fields, of older forms and of new ones. */
int32_t blyCalcDataField(int32_t form);
int32_t blyCalcDataField2(int32_t form);

/* Give a device context of the printer, for oxDeletePrintDC, or 0. paperSize: 9 is A4, 256 the
 * size given in 0.1 mm. */
int32_t blyGetPrinterDC(int32_t form, const char* printerName, int32_t orientation,
                        int32_t paperSize, int32_t paperWidth, int32_t paperLength);
/* settingsText: "printer,first page,last page,copies". */
int32_t blyPrintDialog(int32_t form, int32_t ownerWindow, int32_t previousDc, char* settingsText,
                       char* devModeText);
int32_t blyPrintDialogExt(int32_t form, int32_t ownerWindow, int32_t previousDc, char* settingsText,
                          const char* devModeFile);
int32_t oxDeletePrintDC(int32_t printerDc);
int32_t oxGetPrinterDevMode(const char* printerName, int32_t size, char* buffer);
int32_t blyStartDoc(int32_t printerDc, const char* documentName); /* above 0 is success */
int32_t blyEndDoc(int32_t printerDc);                             /* likewise; it is printed now */
int32_t blyAbortDoc(int32_t printerDc);                           /* nothing is printed */
int32_t blyStartPage(int32_t form);
int32_t blyEndPage(int32_t form);

/* ---- Other services ---------------------------------------------------------------------------
 */

int32_t blyCheckImageFile(const char* path, int32_t* width, int32_t* height); /* pixels */
int32_t blyHtmlHelp(int32_t window, const char* helpFile, int32_t command, const char* topic);
int32_t blyWinHelp(int32_t window, const char* helpFile, int32_t command, const char* topic);
int32_t blyStrlen(const char* text);
int32_t dllTest(int32_t value); /* gives the value back */

/* For developers: tables as text on the clipboard, and the elements of the undo buffer: 0 and 2
 * all, 1 those that can be taken back. */
int32_t blyDbgPrintObj(int32_t form);
int32_t blyDbgPrintUndo(int32_t form);
int32_t blyDbgUndoGet(int32_t form, int32_t which);

#ifdef __cplusplus
}
#endif

#endif
