// The records of a form as they stand in the form file and in memory. Widths, order and sizes are a
// stored format. Reserved bytes are zero in new records and kept as they are in copies.
//
// Geometry is in twips, colours are 0x00BBGGRR, texts are in code page 932 and cut into pieces that
// follow each other in consecutive records (see section_slot.h). A record of the second generation
// begins with the layout of its first-generation kind, so code that needs only the common fields
// takes the older type. A new property is also named in designer-engine/clipboard_fields.h, or
// copied objects lose it.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <tuple>
#include <type_traits>
#include <utility>

#include "include/oxlook.h"
#include "platform/types.h"

namespace ox {

static_assert(std::endian::native == std::endian::little, "records are stored little-endian");

enum RecordKind : std::int32_t {
    DRAW_LIST = 0,
    GROUP = 1,
    LINE = 2,
    BOX = 3,
    CIRCLE = 4,
    ARC = 5,
    POLYGON = 6,
    TEXT = 7,
    DATA = 8,
    GRID = 9,
    BIG = 10,
    LINE2 = 14,
    BOX2 = 15,
    CIRCLE2 = 16,
    ARC2 = 17,
    POLYGON2 = 18,
    TEXT2 = 19,
    DATA2 = 20,
};
constexpr int kKindCount = 21;
constexpr int kFirstGenerationKindCount = 11;  // arrays per section in files before version 701

struct RecordHead {
    std::int16_t valid;   // 1 in use, head and continuation records alike; anything else is free
    std::int16_t group;   // 1 member of a group: drawn through its GROUP, never in the draw list
    std::int16_t select;  // selected in the designer
};

struct DrawListEntry {
    std::int16_t valid;  // the entries in use stand first
    std::int16_t obj;    // RecordKind
    std::uint8_t sF;     // undo marks of the designer, here and in every record
    std::uint8_t lock;
    std::int16_t sS;
    std::int32_t nptr;  // index of the object's first record in the array of its kind
};

constexpr int kGroupPiece = 10;
constexpr int kPolygonPiece = 7;
constexpr int kTextPiece = 32;
constexpr int kGridPiece = 56;
constexpr int kBigPiece = 70;

// What a BIG object is.
constexpr std::int32_t kBarcode = 11;
constexpr std::int32_t kImage = 12;
constexpr std::int32_t kGraph = 13;

struct GroupRecord : RecordHead {
    std::uint8_t sF;
    std::uint8_t lock;
    std::int16_t sS;
    std::int16_t reserved10;
    std::int32_t num;  // members, in the first record
    std::int32_t sx;
    std::int32_t sy;
    std::int32_t width;
    std::int32_t height;
    std::int16_t memberKinds[kGroupPiece];
    std::int32_t memberIndexes[kGroupPiece];
};

// lwidth: above 65535 it is 65536 + hundredths of a millimetre; up to 65535 pixels of the design
// resolution; below 0 a one-pixel line of the negated style.
struct LineRecord : RecordHead {
    std::int16_t bmode;  // background 1 transparent, 2 opaque
    std::uint8_t sF;
    std::uint8_t lock;
    std::int16_t sS;
    std::int32_t lwidth;
    std::int32_t sx;
    std::int32_t sy;
    std::int32_t width;   // to the end point, may be negative
    std::int32_t height;  // likewise
    platform::COLORREF fc;
    platform::COLORREF bc;
};

struct BoxRecord : RecordHead {
    std::int16_t bmode;
    std::int16_t fpat;  // fill style, 0 none
    std::uint8_t sF;
    std::uint8_t lock;
    std::int16_t sS;
    std::int16_t cornerMask;  // 1 top left, 2 top right, 4 bottom left, 8 bottom right
    std::int32_t lwidth;
    std::int32_t sx;
    std::int32_t sy;
    std::int32_t width;
    std::int32_t height;
    platform::COLORREF fc;
    platform::COLORREF bc;
    std::int32_t round;  // corner radius in 0.01 mm
};

struct CircleRecord : RecordHead {
    std::int16_t bmode;
    std::int16_t fpat;
    std::uint8_t sF;
    std::uint8_t lock;
    std::int16_t sS;
    std::int16_t reserved14;
    std::int32_t lwidth;
    std::int32_t sx;
    std::int32_t sy;
    std::int32_t width;
    std::int32_t height;
    platform::COLORREF fc;
    platform::COLORREF bc;
};

struct ArcRecord : RecordHead {
    std::int16_t bmode;
    std::int16_t fpat;
    std::uint8_t sF;
    std::uint8_t lock;
    std::int16_t sS;
    std::int16_t arcMode;  // 1 arc, 2 pie, 3 chord
    std::int32_t lwidth;
    std::int32_t sx;
    std::int32_t sy;
    std::int32_t width;
    std::int32_t height;
    std::int32_t startX;  // this and the next three relative to sx, sy
    std::int32_t startY;
    std::int32_t endX;
    std::int32_t endY;
    platform::COLORREF fc;
    platform::COLORREF bc;
};

// Point 0 is absolute, every other an offset from it.
struct PolygonRecord : RecordHead {
    std::int16_t bmode;
    std::int16_t fpat;
    std::uint8_t sF;
    std::uint8_t lock;
    std::int16_t sS;
    std::int16_t curveKind;  // 1 straight, else smooth
    std::int16_t closed;
    std::int16_t reserved18;
    std::int32_t lwidth;
    std::int32_t sx;
    std::int32_t sy;
    std::int32_t width;
    std::int32_t height;
    std::int32_t pointCount;  // 0 in continuation records
    std::int32_t pointX[kPolygonPiece];
    std::int32_t pointY[kPolygonPiece];
    platform::COLORREF fc;
    platform::COLORREF bc;
};

struct TextRecord : RecordHead {
    std::int16_t bmode;
    std::int16_t fpat;
    std::uint8_t sF;
    std::uint8_t lock;
    std::int16_t sS;
    std::int16_t align;
    std::int16_t widthRatio;  // percent
    std::int16_t fontNo;
    std::int16_t angle;      // degrees
    std::int16_t direction;  // 0 horizontal, 1 vertical, 2 and 3 the same reversed
    std::int16_t fontSize;   // tenths of a point
    std::int16_t textLen;    // bytes; 0 in continuation records
    std::uint8_t linePitch;  // plus 128
    std::uint8_t charPitch;  // plus 128
    std::uint8_t bold;
    std::uint8_t italic;
    std::uint8_t underline;
    std::uint8_t strikeout;
    std::uint8_t kinsoku;
    std::uint8_t wordWrap;  // 11 and above in a DATA2: a select button, see isSelectButton
    std::uint8_t lineFeed;
    std::uint8_t outline;
    std::uint8_t columns;
    std::uint8_t columnPitch;
    std::int16_t lineSpacing;
    std::int16_t indent;
    std::int32_t sx;
    std::int32_t sy;
    std::int32_t width;
    std::int32_t height;
    platform::COLORREF fc;
    platform::COLORREF bc;
    char text[kTextPiece];
    std::int16_t fieldOffsetX;
    std::int16_t fieldOffsetY;
};

// The text of a data field is: name, mask, expression, query, keyword flag; separated by TAB.
struct DataRecord : TextRecord {
    std::int16_t fieldNo;  // order number 1 to 3000, 0 unset
    std::int16_t reserved106;
};

struct GridRecord : RecordHead {
    std::uint8_t sF;
    std::uint8_t lock;
    std::int16_t sS;
    std::int16_t textLen;
    std::int32_t sx;
    std::int32_t sy;
    std::int32_t width;
    std::int32_t height;
    std::int16_t fieldNo;
    std::uint8_t charPitch;
    std::uint8_t bold;
    std::uint8_t italic;
    std::uint8_t reserved33;
    std::int16_t fontNo;  // negative: each column names its own font in the text
    std::int16_t fontSize;
    std::int16_t widthRatio;
    platform::COLORREF fc;
    platform::COLORREF bc;
    char text[kGridPiece];
};

struct BigRecord : RecordHead {
    std::uint8_t sF;
    std::uint8_t lock;
    std::int16_t sS;
    std::int16_t reserved10;
    std::int32_t sx;
    std::int32_t sy;
    std::int32_t width;
    std::int32_t height;
    std::int16_t fixed;    // 1 drawn from its text alone, 0 a field filled by the job
    std::int16_t bigKind;  // kBarcode, kImage, kGraph
    std::int16_t fieldNo;
    std::int16_t textLen;
    char text[kBigPiece];
    std::int16_t reserved106;
};

struct Line2Record : LineRecord {
    std::uint8_t lstyle;
    std::uint8_t cap;
    std::uint8_t startArrow;
    std::uint8_t startArrowSize;
    std::uint8_t endArrow;
    std::uint8_t endArrowSize;
    std::uint8_t reserved46[6];
    ExtendedDrawAttributes attributes;
};

struct Box2Record : BoxRecord {
    std::uint8_t lstyle;
    std::uint8_t cap;
    std::uint8_t join;
    std::uint8_t reserved51[9];
    ExtendedDrawAttributes attributes;
};

struct Circle2Record : CircleRecord {
    std::uint8_t lstyle;
    std::uint8_t cap;
    std::uint8_t reserved46[10];
    ExtendedDrawAttributes attributes;
};

struct Arc2Record : ArcRecord {
    std::uint8_t lstyle;
    std::uint8_t cap;
    std::uint8_t join;
    std::uint8_t reserved63[9];
    ExtendedDrawAttributes attributes;
};

struct Polygon2Record : PolygonRecord {
    std::uint8_t lstyle;
    std::uint8_t cap;
    std::uint8_t join;
    std::uint8_t reserved111[9];
    std::uint8_t startArrow;
    std::uint8_t startArrowSize;
    std::uint8_t endArrow;
    std::uint8_t endArrowSize;
    ExtendedDrawAttributes attributes;
};

struct Text2Record : TextRecord {
    std::int16_t reserved104;
    std::int16_t outlineWidth;  // 0.01 mm
    platform::COLORREF outlineColor;
    std::uint8_t outlineStyle;
    std::uint8_t outlineCap;
    std::uint8_t outlineJoin;
    std::uint8_t reserved115;
    std::int16_t unicode;  // 1: the text is UTF-16
    std::uint8_t reserved118[10];
    ExtendedDrawAttributes attributes;
};

struct Data2Record : TextRecord {
    std::int16_t fieldNo;
    std::int16_t outlineWidth;
    platform::COLORREF outlineColor;
    std::uint8_t outlineStyle;
    std::uint8_t outlineCap;
    std::uint8_t outlineJoin;
    std::uint8_t reserved115;
    std::uint8_t reserved116[12];
    ExtendedDrawAttributes attributes;
};

// A check box drawn from built-in glyphs; its bytes at strikeout to outline then hold its position,
// style, size and pen.
constexpr bool isSelectButton(const Data2Record& field) {
    return field.wordWrap >= 11;
}

// The twelve page parameters, in this order wherever they are stored or passed.
struct PageParameters {
    std::int32_t paperKind;    // 1 to 12: 3 A3, 4 B4, 5 A4 ... 11 and 12 free size
    std::int32_t orientation;  // 1 portrait, 2 landscape
    std::int32_t paperWidth;
    std::int32_t paperHeight;
    std::int32_t areaWidth;  // drawing area
    std::int32_t areaHeight;
    std::int32_t marginLeft;
    std::int32_t marginTop;
    std::int32_t gridPitchX;  // 0.01 twip
    std::int32_t gridPitchY;
    std::int32_t gridPitchIndexX;  // in the designer's pitch list, 1 to 14
    std::int32_t gridPitchIndexY;
};

struct SectionHeader {
    std::int32_t count[kKindCount];  // records per kind
    PageParameters page;
    char sectionName[32];
    std::int32_t sectionNameEnd;
    std::int32_t labelMode;  // 0 the page is one form, else a label sheet
    std::int32_t labelsAcross;
    std::int32_t labelsDown;
    std::int32_t labelWidth;
    std::int32_t labelHeight;  // in a variable-length form the height of the section
    std::int32_t labelGapX;
    std::int32_t labelGapY;
    char formQuery[1024];
    std::int32_t formQueryEnd;
};

// Twips from the first label of a sheet to another one, which it must have; they count from 1 along
// its rows.
constexpr platform::POINT labelOffset(const SectionHeader& section, std::int32_t label) {
    return {(section.labelWidth + section.labelGapX) * ((label - 1) % section.labelsAcross),
            (section.labelHeight + section.labelGapY) * ((label - 1) / section.labelsAcross)};
}

struct FormHeader {
    std::int16_t magic;
    std::int16_t version;
    std::int32_t checkValue;
    char title[33];
    char creator[33];
    char comment[257];
    char lineHeadKinsoku[193];
    char lineEndKinsoku[65];
    std::uint8_t reserved589[3];
    std::int32_t sectionCount;
    std::int32_t fontCount;
    std::int32_t characterFill;
    std::int32_t clipTextToFrame;
    std::int32_t colourMode;  // 0 monochrome, 1 colour
    std::int32_t dataStart;
    std::int16_t optionFlags;
    std::int16_t highSpeedPrint;
    std::int32_t passwordCheck;  // 0 none
    PageParameters page;         // variable-length forms only
};

struct SectionEntry {
    std::int32_t offset;  // from the data start; of a resident page the number of its slot
    std::int32_t length;  // 0: the page is resident
    char pageKey[33];     // up to 32 characters and a zero
    std::uint8_t reserved41[3];
};

struct FontEntry {
    std::int16_t fontId;
    std::int16_t trueType;
    std::int16_t faceLength;
    char faceName[34];
    std::uint8_t pitchAndFamily;
    std::uint8_t charSet;
};

struct NoRecord {};

// The record of each kind, by its number.
using Records = std::tuple<DrawListEntry, GroupRecord, LineRecord, BoxRecord, CircleRecord,
                           ArcRecord, PolygonRecord, TextRecord, DataRecord, GridRecord, BigRecord,
                           NoRecord, NoRecord, NoRecord, Line2Record, Box2Record, Circle2Record,
                           Arc2Record, Polygon2Record, Text2Record, Data2Record>;
static_assert(std::tuple_size_v<Records> == kKindCount);

template <RecordKind kind>
using RecordOfKind = std::tuple_element_t<kind, Records>;

// Calls fn with a std::type_identity of the kind's record; false for kinds that have none.
template <class Fn>
constexpr bool withRecordType(std::int32_t kind, Fn&& fn) {
    const auto isKind = [&]<std::int32_t number>(std::integral_constant<std::int32_t, number>) {
        using Record = std::tuple_element_t<number, Records>;
        if constexpr (!std::is_same_v<Record, NoRecord>) {
            if (kind == number) {
                fn(std::type_identity<Record>{});
                return true;
            }
        }
        return false;
    };
    return [&]<std::int32_t... numbers>(std::integer_sequence<std::int32_t, numbers...>) {
        return (isKind(std::integral_constant<std::int32_t, numbers>{}) || ...);
    }
    (std::make_integer_sequence<std::int32_t, kKindCount>{});
}

// 0 for a kind without records.
constexpr std::int32_t recordSizeOfKind(std::int32_t kind) {
    std::int32_t size = 0;
    withRecordType(kind, [&](auto type) { size = sizeof(typename decltype(type)::type); });
    return size;
}

// True when the records of the kind are T or begin with one.
template <class T>
constexpr bool kindHolds(std::int32_t kind) {
    bool holds = false;
    withRecordType(kind,
                   [&](auto type) { holds = std::is_base_of_v<T, typename decltype(type)::type>; });
    return holds;
}

static_assert(recordSizeOfKind(DRAW_LIST) == 12);
static_assert(recordSizeOfKind(GROUP) == 92);
static_assert(recordSizeOfKind(LINE) == 40);
static_assert(recordSizeOfKind(BOX) == 48);
static_assert(recordSizeOfKind(CIRCLE) == 44);
static_assert(recordSizeOfKind(ARC) == 60);
static_assert(recordSizeOfKind(POLYGON) == 108);
static_assert(recordSizeOfKind(TEXT) == 104);
static_assert(recordSizeOfKind(DATA) == 108);
static_assert(recordSizeOfKind(GRID) == 104);
static_assert(recordSizeOfKind(BIG) == 108);
static_assert(recordSizeOfKind(11) == 0 && recordSizeOfKind(21) == 0 && recordSizeOfKind(-1) == 0);
static_assert(recordSizeOfKind(LINE2) == 108);
static_assert(recordSizeOfKind(BOX2) == 116);
static_assert(recordSizeOfKind(CIRCLE2) == 112);
static_assert(recordSizeOfKind(ARC2) == 128);
static_assert(recordSizeOfKind(POLYGON2) == 180);
static_assert(recordSizeOfKind(TEXT2) == 184);
static_assert(recordSizeOfKind(DATA2) == 184);
static_assert(sizeof(ExtendedDrawAttributes) == 56);
static_assert(sizeof(SectionHeader) == 1224);
static_assert(sizeof(FormHeader) == 672);
static_assert(sizeof(SectionEntry) == 44);
static_assert(sizeof(FontEntry) == 42);

// offsetof of a derived record is well defined with every compiler that lays bases out first.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Winvalid-offsetof"
static_assert(offsetof(DrawListEntry, nptr) == 8);
static_assert(offsetof(GroupRecord, num) == 12 && offsetof(GroupRecord, memberKinds) == 32);
static_assert(offsetof(GroupRecord, memberIndexes) == 52);
static_assert(offsetof(LineRecord, sS) == 10 && offsetof(LineRecord, fc) == 32);
static_assert(offsetof(BoxRecord, cornerMask) == 14 && offsetof(BoxRecord, round) == 44);
static_assert(offsetof(CircleRecord, lwidth) == 16 && offsetof(CircleRecord, bc) == 40);
static_assert(offsetof(ArcRecord, arcMode) == 14 && offsetof(ArcRecord, startX) == 36);
static_assert(offsetof(PolygonRecord, curveKind) == 14 && offsetof(PolygonRecord, lwidth) == 20);
static_assert(offsetof(PolygonRecord, pointCount) == 40 && offsetof(PolygonRecord, fc) == 100);
static_assert(offsetof(TextRecord, fontNo) == 18 && offsetof(TextRecord, textLen) == 26);
static_assert(offsetof(TextRecord, wordWrap) == 35 && offsetof(TextRecord, lineSpacing) == 40);
static_assert(offsetof(TextRecord, sx) == 44 && offsetof(TextRecord, text) == 68);
static_assert(offsetof(TextRecord, fieldOffsetY) == 102 && offsetof(DataRecord, fieldNo) == 104);
static_assert(offsetof(GridRecord, textLen) == 10 && offsetof(GridRecord, fieldNo) == 28);
static_assert(offsetof(GridRecord, fontNo) == 34 && offsetof(GridRecord, text) == 48);
static_assert(offsetof(BigRecord, fixed) == 28 && offsetof(BigRecord, textLen) == 34);
static_assert(offsetof(BigRecord, text) == 36);
static_assert(offsetof(Line2Record, lstyle) == 40 && offsetof(Line2Record, attributes) == 52);
static_assert(offsetof(Box2Record, lstyle) == 48 && offsetof(Box2Record, attributes) == 60);
static_assert(offsetof(Circle2Record, lstyle) == 44 && offsetof(Circle2Record, attributes) == 56);
static_assert(offsetof(Arc2Record, lstyle) == 60 && offsetof(Arc2Record, attributes) == 72);
static_assert(offsetof(Polygon2Record, lstyle) == 108 &&
              offsetof(Polygon2Record, startArrow) == 120);
static_assert(offsetof(Polygon2Record, attributes) == 124);
static_assert(offsetof(Text2Record, outlineWidth) == 106 && offsetof(Text2Record, unicode) == 116);
static_assert(offsetof(Text2Record, attributes) == 128);
static_assert(offsetof(Data2Record, fieldNo) == 104 && offsetof(Data2Record, outlineColor) == 108);
static_assert(offsetof(Data2Record, attributes) == 128);
static_assert(offsetof(ExtendedDrawAttributes, gradColor1) == 16);
static_assert(offsetof(ExtendedDrawAttributes, shadowColor) == 28);
static_assert(offsetof(ExtendedDrawAttributes, softEdgeSize) == 52);
static_assert(offsetof(SectionHeader, page) == 84 && offsetof(SectionHeader, labelMode) == 168);
static_assert(offsetof(SectionHeader, labelHeight) == 184);
static_assert(offsetof(SectionHeader, formQuery) == 196);
static_assert(offsetof(FormHeader, comment) == 74 && offsetof(FormHeader, lineHeadKinsoku) == 331);
static_assert(offsetof(FormHeader, sectionCount) == 592 && offsetof(FormHeader, dataStart) == 612);
static_assert(offsetof(FormHeader, highSpeedPrint) == 618 && offsetof(FormHeader, page) == 624);
static_assert(offsetof(FontEntry, faceName) == 6 && offsetof(FontEntry, charSet) == 41);
#pragma GCC diagnostic pop

}  // namespace ox
