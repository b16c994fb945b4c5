// The public format of enhanced metafiles: records of a type, a size in bytes and 32-bit fields,
// all little-endian.
#pragma once

#include <cstdint>

namespace platform::inline oxlayer {

// Record types.
struct Emr {
    // An unscoped enum inside a struct gives the names a scope, yet they still convert to plain
    // numbers. So `Emr::LineTo` can be compared with the 32-bit type read from a record, and
    // unknown types need no cast.
    enum : std::uint32_t {
        Header = 1,
        PolyBezier = 2,
        Polygon = 3,
        Polyline = 4,
        PolyBezierTo = 5,
        PolylineTo = 6,
        PolyPolyline = 7,
        PolyPolygon = 8,
        SetWindowExtEx = 9,
        SetWindowOrgEx = 10,
        SetViewportExtEx = 11,
        SetViewportOrgEx = 12,
        SetBrushOrgEx = 13,
        Eof = 14,
        SetPixelV = 15,
        SetMapMode = 17,
        SetBkMode = 18,
        SetPolyFillMode = 19,
        SetRop2 = 20,
        SetStretchBltMode = 21,
        SetTextAlign = 22,
        SetTextColor = 24,
        SetBkColor = 25,
        OffsetClipRgn = 26,
        MoveToEx = 27,
        ExcludeClipRect = 29,
        IntersectClipRect = 30,
        ScaleViewportExtEx = 31,
        ScaleWindowExtEx = 32,
        SaveDC = 33,
        RestoreDC = 34,
        SetWorldTransform = 35,
        ModifyWorldTransform = 36,
        SelectObject = 37,
        CreatePen = 38,
        CreateBrushIndirect = 39,
        DeleteObject = 40,
        AngleArc = 41,
        Ellipse = 42,
        Rectangle = 43,
        RoundRect = 44,
        Arc = 45,
        Chord = 46,
        Pie = 47,
        LineTo = 54,
        ArcTo = 55,
        PolyDraw = 56,
        SetArcDirection = 57,
        BeginPath = 59,
        EndPath = 60,
        CloseFigure = 61,
        FillPath = 62,
        StrokeAndFillPath = 63,
        StrokePath = 64,
        SelectClipPath = 67,
        AbortPath = 68,
        FillRgn = 71,
        InvertRgn = 73,
        PaintRgn = 74,
        ExtSelectClipRgn = 75,
        BitBlt = 76,
        StretchBlt = 77,
        MaskBlt = 78,
        PlgBlt = 79,
        SetDIBitsToDevice = 80,
        StretchDIBits = 81,
        ExtCreateFontIndirectW = 82,
        ExtTextOutA = 83,
        ExtTextOutW = 84,
        PolyBezier16 = 85,
        Polygon16 = 86,
        Polyline16 = 87,
        PolyBezierTo16 = 88,
        PolylineTo16 = 89,
        PolyPolyline16 = 90,
        PolyPolygon16 = 91,
        PolyDraw16 = 92,
        CreateMonoBrush = 93,
        CreateDIBPatternBrushPt = 94,
        ExtCreatePen = 95,
        SmallTextOut = 108,
        AlphaBlend = 114,
        TransparentBlt = 116,
    };
};

namespace emf {

// Stored with the lowest byte first, the bytes in the file are 20 45 4D 46, which read as a space
// and then EMF.
constexpr std::uint32_t kSignature = 0x464D4520;  // " EMF"
constexpr std::uint32_t kVersion = 0x10000;
// The top bit tells the two sorts of object number apart: 0x80000007 is stock object 7, the black
// pen, while 7 alone is the seventh object of the metafile's own table.
constexpr std::uint32_t kStockObject = 0x80000000;  // with GetStockObject's index

struct SizeL {
    std::int32_t cx = 0;
    std::int32_t cy = 0;
};
struct RectL {
    std::int32_t left = 0;
    std::int32_t top = 0;
    std::int32_t right = 0;
    std::int32_t bottom = 0;
};

// Files of old writers end after `millimeters`.
struct HeaderRecord {
    std::uint32_t type = Emr::Header;
    std::uint32_t size = 108;
    // With the edges included, a drawing of 100 pixels that starts at 0 has `right` = 99.
    RectL bounds;  // pixels of the reference device, edges included
    RectL frame;   // 0.01 mm
    std::uint32_t signature = kSignature;
    std::uint32_t version = kVersion;
    std::uint32_t bytes = 0;
    std::uint32_t records = 0;
    // Number 0 is counted here too, though no object ever gets it.
    std::uint16_t handles = 0;
    std::uint16_t reserved = 0;
    std::uint32_t descriptionLength = 0;  // 16-bit units
    std::uint32_t descriptionOffset = 0;
    std::uint32_t paletteEntries = 0;
    SizeL device;  // pixels
    SizeL millimeters;
    std::uint32_t pixelFormatSize = 0;
    std::uint32_t pixelFormatOffset = 0;
    std::uint32_t openGl = 0;
    // Finer than `millimeters`. The playback divides by both of these fields, so they must be
    // filled and not zero before a header gets there, also for a file with the short header.
    SizeL micrometers;
};
// The 16-bit fields come in pairs and the others take four bytes, so there is no padding and the
// struct has the very layout of the record.
static_assert(sizeof(HeaderRecord) == 108);
// The bytes up to and including `millimeters`, which is where `pixelFormatSize` starts.
constexpr std::uint32_t kOldHeaderSize = 88;

// Five 32-bit fields, eight single bytes and 64 bytes of name make the 92 below. The first 28
// bytes are laid out as in the narrow LOGFONT, on which `makeFont` relies.
struct LogFontW {
    std::int32_t height = 0;
    std::int32_t width = 0;
    std::int32_t escapement = 0;
    std::int32_t orientation = 0;
    std::int32_t weight = 0;
    std::uint8_t italic = 0;
    std::uint8_t underline = 0;
    std::uint8_t strikeOut = 0;
    std::uint8_t charSet = 0;
    std::uint8_t outPrecision = 0;
    std::uint8_t clipPrecision = 0;
    std::uint8_t quality = 0;
    std::uint8_t pitchAndFamily = 0;
    // A name that fills all 32 units has no zero at its end.
    char16_t faceName[32] = {};
};
static_assert(sizeof(LogFontW) == 92);

}  // namespace emf

}  // namespace platform::inline oxlayer
