// Device contexts, pens, brushes, bitmaps, regions, paths, figures and blits. One unit is one pixel
// of the device, y runs down, and the right and bottom edge of a rectangle lie outside it.
//
// A device context is used by one thread at a time; different ones may be drawn on at once. Every
// call tolerates 0 or a stale handle and then gives its failure result, which is 0 where the
// comment says nothing else. Fonts and text are in font.h, printer contexts in print.h, metafiles
// in emf.h.
#pragma once

#include "platform/types.h"

namespace platform::inline oxlayer {

// ---- Device contexts ----

// Compatible with `dc` in resolution, or with a screen of 96 dpi for 0. It holds a monochrome
// bitmap of 1 x 1 until another is selected.
HDC CreateCompatibleDC(HDC dc);
int DeleteDC(HDC dc);

// A new context on the window's pixels (window_surface.h). 0 or -1 is a desktop without pixels of
// its own, good for measuring and as a model for bitmaps.
HDC GetDC(HWND window);
int ReleaseDC(HWND window, HDC dc);

enum DeviceCap : int {
    TECHNOLOGY = 2,
    HORZSIZE = 4,  // millimetres
    VERTSIZE = 6,
    HORZRES = 8,  // pixels
    VERTRES = 10,
    BITSPIXEL = 12,
    PLANES = 14,
    NUMCOLORS = 24,
    RASTERCAPS = 38,
    LOGPIXELSX = 88,
    LOGPIXELSY = 90,
    PHYSICALWIDTH = 110,
    PHYSICALHEIGHT = 111,
    PHYSICALOFFSETX = 112,
    PHYSICALOFFSETY = 113,
};
int GetDeviceCaps(HDC dc, int index);

// Everything that the setters below change, and the selected objects. SaveDC gives the level that
// was saved (1 upwards); RestoreDC takes a level, or -1 for the last one.
int SaveDC(HDC dc);
int RestoreDC(HDC dc, int level);

// ---- Objects ----

// Puts a pen, brush, font or bitmap into the context and gives the one it replaces. A bitmap can be
// in one context at a time. A region becomes the clip, and the result is that of SelectClipRgn.
HGDIOBJ SelectObject(HDC dc, HGDIOBJ object);

// An object that is still selected anywhere stays usable, by its handle too, until the last context
// gives it up. Stock objects stay for ever; deleting one succeeds.
int DeleteObject(HGDIOBJ object);

enum StockObject : int {
    WHITE_BRUSH = 0,
    LTGRAY_BRUSH = 1,
    GRAY_BRUSH = 2,
    DKGRAY_BRUSH = 3,
    BLACK_BRUSH = 4,
    NULL_BRUSH = 5,
    HOLLOW_BRUSH = NULL_BRUSH,
    WHITE_PEN = 6,
    BLACK_PEN = 7,
    NULL_PEN = 8,
    OEM_FIXED_FONT = 10,
    ANSI_FIXED_FONT = 11,
    ANSI_VAR_FONT = 12,
    SYSTEM_FONT = 13,
    DEVICE_DEFAULT_FONT = 14,
    SYSTEM_FIXED_FONT = 16,
    DEFAULT_GUI_FONT = 17,
};
HGDIOBJ GetStockObject(int index);

// ---- Pens ----

enum PenStyle : int {
    PS_SOLID = 0,
    PS_DASH = 1,
    PS_DOT = 2,
    PS_DASHDOT = 3,
    PS_DASHDOTDOT = 4,
    PS_NULL = 5,
    PS_INSIDEFRAME = 6,
    PS_STYLE_MASK = 0xF,

    PS_ENDCAP_ROUND = 0,
    PS_ENDCAP_SQUARE = 0x100,
    PS_ENDCAP_FLAT = 0x200,
    PS_ENDCAP_MASK = 0xF00,

    PS_JOIN_ROUND = 0,
    PS_JOIN_BEVEL = 0x1000,
    PS_JOIN_MITER = 0x2000,
    PS_JOIN_MASK = 0xF000,

    PS_COSMETIC = 0,
    PS_GEOMETRIC = 0x10000,
    PS_TYPE_MASK = 0xF0000,
};

// Width 0 is one pixel at any resolution. A dashed style with a width above 1 comes out solid.
HPEN CreatePen(int style, int width, COLORREF colour);

enum BrushStyle : std::uint32_t {
    BS_SOLID = 0,
    BS_NULL = 1,
    BS_HOLLOW = BS_NULL,
    BS_HATCHED = 2,
    BS_PATTERN = 3,
    BS_DIBPATTERNPT = 6,
};

struct LOGBRUSH {
    std::uint32_t lbStyle = BS_SOLID;
    COLORREF lbColor = 0;
    // The HS_ hatch, the HBITMAP of a pattern, or the address of a packed DIB.
    std::uintptr_t lbHatch = 0;
};

// `style` adds up type, style, cap and join. Geometric dashes grow with the width. `brush` must be
// solid; styles of the caller's own are not offered, so the last two must be 0 and null.
HPEN ExtCreatePen(std::uint32_t style, std::uint32_t width, const LOGBRUSH* brush,
                  std::uint32_t styleCount, const std::uint32_t* styles);

// ---- Brushes ----

enum HatchStyle : int {
    HS_HORIZONTAL = 0,
    HS_VERTICAL = 1,
    HS_FDIAGONAL = 2,  // falls to the right
    HS_BDIAGONAL = 3,  // rises to the right
    HS_CROSS = 4,
    HS_DIAGCROSS = 5,
};

HBRUSH CreateSolidBrush(COLORREF colour);
// Between the lines, which come every 8 dots, lies nothing in transparent mode, else the background
// colour. dot: its side in pixels.
HBRUSH CreateHatchBrush(int hatch, COLORREF colour, int dot = 1);
// The bitmap is copied. A monochrome one takes the text colour for its 0 bits and the background
// colour for its 1 bits, both at the time of drawing, and always covers.
HBRUSH CreatePatternBrush(HBITMAP bitmap);
// Header, colours and bits in one block, which is copied. usage must be DIB_RGB_COLORS.
HBRUSH CreateDIBPatternBrushPt(const void* packedDib, std::uint32_t usage);
// Another handle of the same look, which shares the pixels of a pattern.
HBRUSH copyBrush(HBRUSH brush);

// Colours of the desktop, see system_colours.h; 0 for other indices.
constexpr int COLOR_BTNFACE = 15;
constexpr int COLOR_BTNTEXT = 18;
COLORREF GetSysColor(int index);
// Belongs to the system and stays valid; after a change of colours another one is given.
HBRUSH GetSysColorBrush(int index);

// ---- State: each setter gives the previous value, 0 on failure ----

enum BackgroundMode : int { TRANSPARENT = 1, OPAQUE = 2 };
int SetBkMode(HDC dc, int mode);
int GetBkMode(HDC dc);

constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;  // result of the colour calls on failure
COLORREF SetBkColor(HDC dc, COLORREF colour);
COLORREF GetBkColor(HDC dc);
COLORREF SetTextColor(HDC dc, COLORREF colour);
COLORREF GetTextColor(HDC dc);

// Of a pen or brush P and the pixel D on the screen.
enum BinaryRop : int {
    R2_BLACK = 1,
    R2_NOTMERGEPEN = 2,   // ~(D | P)
    R2_MASKNOTPEN = 3,    // D & ~P
    R2_NOTCOPYPEN = 4,    // ~P
    R2_MASKPENNOT = 5,    // P & ~D
    R2_NOT = 6,           // ~D
    R2_XORPEN = 7,        // D ^ P
    R2_NOTMASKPEN = 8,    // ~(D & P)
    R2_MASKPEN = 9,       // D & P
    R2_NOTXORPEN = 10,    // ~(D ^ P)
    R2_NOP = 11,          // D
    R2_MERGENOTPEN = 12,  // D | ~P
    R2_COPYPEN = 13,      // P
    R2_MERGEPENNOT = 14,  // P | ~D
    R2_MERGEPEN = 15,     // D | P
    R2_WHITE = 16,
};
int SetROP2(HDC dc, int rop2);

enum MapMode : int { MM_TEXT = 1 };
int SetMapMode(HDC dc, int mode);  // MM_TEXT alone is offered

enum ArcDirection : int { AD_COUNTERCLOCKWISE = 1, AD_CLOCKWISE = 2 };
int SetArcDirection(HDC dc, int direction);

enum PolyFillMode : int { ALTERNATE = 1, WINDING = 2 };
int SetPolyFillMode(HDC dc, int mode);

// How a blit shrinks: the darkest, the lightest or the nearest of the source pixels, or their mean.
// HALFTONE also smooths when it enlarges; the others repeat pixels.
enum StretchMode : int { BLACKONWHITE = 1, WHITEONBLACK = 2, COLORONCOLOR = 3, HALFTONE = 4 };
int SetStretchBltMode(HDC dc, int mode);

int SetBrushOrgEx(HDC dc, int x, int y, POINT* previous);

// Text with grey edges, for pages that people look at. Off in a new context, so that ink can be
// told from paper pixel by pixel. Gives the previous switch.
bool setTextSmoothing(HDC dc, bool on);

// ---- Regions and clip ----

enum RegionType : int { ERROR = 0, NULLREGION = 1, SIMPLEREGION = 2, COMPLEXREGION = 3 };
enum RegionMode : int { RGN_AND = 1, RGN_OR = 2, RGN_XOR = 3, RGN_DIFF = 4, RGN_COPY = 5 };
HRGN CreateRectRgn(int left, int top, int right, int bottom);
// Copies the region; 0 removes the clip.
int SelectClipRgn(HDC dc, HRGN region);
// Combines the clip with the region; 0 with RGN_COPY removes it.
int ExtSelectClipRgn(HDC dc, HRGN region, int mode);
int GetClipBox(HDC dc, RECT* box);

// ---- Figures: outlined with the pen, closed ones filled with the brush ----

int MoveToEx(HDC dc, int x, int y, POINT* previous);
int LineTo(HDC dc, int x, int y);  // a one-pixel pen leaves out the end pixel
int Polyline(HDC dc, const POINT* points, int count);
int Polygon(HDC dc, const POINT* points, int count);
int PolyPolygon(HDC dc, const POINT* points, const int* counts, int polygons);
int PolyBezier(HDC dc, const POINT* points, std::uint32_t count);    // 3n + 1 points
int PolyBezierTo(HDC dc, const POINT* points, std::uint32_t count);  // 3n points
int Rectangle(HDC dc, int left, int top, int right, int bottom);
int Ellipse(HDC dc, int left, int top, int right, int bottom);
// From the ray through (xStart, yStart) to that through (xEnd, yEnd), in the arc direction; equal
// rays give the whole ellipse.
int Arc(HDC dc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd,
        int yEnd);
int ArcTo(HDC dc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd,
          int yEnd);
int Pie(HDC dc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd,
        int yEnd);
int Chord(HDC dc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd,
          int yEnd);
int FillRect(HDC dc, const RECT* rect, HBRUSH brush);
int InvertRect(HDC dc, const RECT* rect);
int SetPixelV(HDC dc, int x, int y, COLORREF colour);
COLORREF GetPixel(HDC dc, int x, int y);

// ---- Paths ----

int BeginPath(HDC dc);
int EndPath(HDC dc);
int AbortPath(HDC dc);
int CloseFigure(HDC dc);
int FillPath(HDC dc);
int StrokePath(HDC dc);
int StrokeAndFillPath(HDC dc);

// ---- Bitmaps ----

#pragma pack(push, 2)
struct BITMAPFILEHEADER {
    std::uint16_t bfType = 0x4D42;  // "BM"
    std::uint32_t bfSize = 0;
    std::uint16_t bfReserved1 = 0;
    std::uint16_t bfReserved2 = 0;
    std::uint32_t bfOffBits = 0;
};
#pragma pack(pop)
static_assert(sizeof(BITMAPFILEHEADER) == 14 && offsetof(BITMAPFILEHEADER, bfOffBits) == 10);

enum BitmapCompression : std::uint32_t { BI_RGB = 0, BI_RLE8 = 1, BI_RLE4 = 2, BI_BITFIELDS = 3 };

struct BITMAPINFOHEADER {
    std::uint32_t biSize = 40;
    std::int32_t biWidth = 0;
    std::int32_t biHeight = 0;  // above 0: the lowest row comes first
    std::uint16_t biPlanes = 1;
    std::uint16_t biBitCount = 0;
    std::uint32_t biCompression = BI_RGB;
    std::uint32_t biSizeImage = 0;
    std::int32_t biXPelsPerMeter = 0;
    std::int32_t biYPelsPerMeter = 0;
    std::uint32_t biClrUsed = 0;
    std::uint32_t biClrImportant = 0;
};
static_assert(sizeof(BITMAPINFOHEADER) == 40 && offsetof(BITMAPINFOHEADER, biClrUsed) == 32);

struct BITMAPCOREHEADER {
    std::uint32_t bcSize = 12;
    std::uint16_t bcWidth = 0;
    std::uint16_t bcHeight = 0;
    std::uint16_t bcPlanes = 1;
    std::uint16_t bcBitCount = 0;
};
static_assert(sizeof(BITMAPCOREHEADER) == 12);

struct RGBQUAD {
    std::uint8_t rgbBlue = 0;
    std::uint8_t rgbGreen = 0;
    std::uint8_t rgbRed = 0;
    std::uint8_t rgbReserved = 0;
};
static_assert(sizeof(RGBQUAD) == 4);

struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1];  // as many as the header says
};
static_assert(sizeof(BITMAPINFO) == 44);

constexpr std::uint32_t DIB_RGB_COLORS = 0;

// In the format of the bitmap that the context holds: monochrome for a fresh memory context, else
// colour. Black at first. Keep in mind to pass the page's context, not the new one.
HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height);
// 1 plane and 1, 24 or 32 bits. Rows are padded to 16 bits, the top row comes first, the highest
// bit is the leftmost; without bits it is black.
HBITMAP CreateBitmap(int width, int height, std::uint32_t planes, std::uint32_t bitCount,
                     const void* bits);

// Rows `start` to `start + lines` of a bitmap, counted from the first row of the format that the
// header asks for (1, 4, 8, 24 or 32 bits; a negative height is top-down).
// Fills biSizeImage and the colour table. Without bits only the header is filled. Gives the lines.
int GetDIBits(HDC dc, HBITMAP bitmap, std::uint32_t start, std::uint32_t lines, void* bits,
              BITMAPINFO* info, std::uint32_t usage);

// Codes that mix source and brush are refused.
enum TernaryRop : std::uint32_t {
    BLACKNESS = 0x00000042,
    NOTSRCERASE = 0x001100A6,
    NOTSRCCOPY = 0x00330008,
    SRCERASE = 0x00440328,
    DSTINVERT = 0x00550009,
    PATINVERT = 0x005A0049,
    SRCINVERT = 0x00660046,
    SRCAND = 0x008800C6,
    MERGEPAINT = 0x00BB0226,
    SRCCOPY = 0x00CC0020,
    SRCPAINT = 0x00EE0086,
    PATCOPY = 0x00F00021,
    WHITENESS = 0x00FF0062,
};

// Source pixels outside the source bitmap leave the destination as it is. The source must be a
// memory or window context. A 1-bit source gives the destination's text colour for 0 and its
// background colour for 1; on the way to 1 bit the source's background colour gives 1.
int BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int xSource, int ySource,
           std::uint32_t rop);
int StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int xSource, int ySource,
               int widthSource, int heightSource, std::uint32_t rop);
int PatBlt(HDC dc, int x, int y, int width, int height, std::uint32_t rop);
// `corners`: upper left, upper right and lower left of the source's picture. `mask` is 0 or a
// monochrome bitmap whose 1 bits are copied.
int PlgBlt(HDC dc, const POINT* corners, HDC source, int xSource, int ySource, int width,
           int height, HBITMAP mask, int xMask, int yMask);

// Source of 1, 4, 8, 16, 24 or 32 bits, RLE4 and RLE8 (these need biSizeImage). The source
// rectangle counts from the lower left corner of a bottom-up DIB. A negative size mirrors. Gives
// the lines read, 0 for a bad header or size.
int StretchDIBits(HDC dc, int xDest, int yDest, int widthDest, int heightDest, int xSource,
                  int ySource, int widthSource, int heightSource, const void* bits,
                  const BITMAPINFO* info, std::uint32_t usage, std::uint32_t rop);

}  // namespace platform::inline oxlayer
