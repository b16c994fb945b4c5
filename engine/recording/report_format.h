// How a report document lies in memory and in files, little-endian. In this order: header, form
// table, picture table, page index, user-defined characters, names of forms, names of pictures,
// forms, pictures, calls. Names and bytes are told apart by the tables alone.
#pragma once

#include <cstddef>
#include <cstdint>

namespace ox {

// Kinds are a family and a form: 31238 is family 31, form 238.
enum DocumentForm : std::int32_t {
    kPlainForm = 237,
    kStoredForm = 238,        // deflated and scrambled
    kPlainCheckedForm = 239,  // the same, written by others
    kSavedForm = 240,         // with the values that a reader filled in
    kPasswordForm = 241,
};
// Families: pages of one size 31, of several 41; one more with user-defined characters. 21 and 22
// are older: their page index has no sizes.
constexpr std::int32_t kOneSizeFamily = 31;
constexpr std::int32_t kSeveralSizesFamily = 41;

// Forms and sections drawn on a page. None has room for so many; without a limit, a document of
// some kilobytes could keep its reader busy for hours.
constexpr std::int32_t kMostFormsOnPage = 10000;

constexpr std::size_t kDocumentKeys = 5;
constexpr std::size_t kDocumentKeyRoom = 33;  // with the ending zero

#pragma pack(push, 1)
struct ReportHeader {
    std::int32_t documentKind;
    std::int32_t reserved4;
    std::int32_t paperWidth;  // 0.01 mm
    std::int32_t paperHeight;
    std::int32_t formNamesLength;
    std::int32_t pictureNamesLength;
    std::int16_t formCount;
    std::int16_t reserved26;
    std::int32_t formBytesLength;
    std::int16_t pictureCount;
    std::int16_t reserved34;
    std::int32_t pictureBytesLength;
    std::int16_t pageEntryCount;
    std::int16_t reserved42;
    std::int32_t callBytesLength;
    char keys[kDocumentKeys][kDocumentKeyRoom];
    std::uint8_t reserved213;
    std::int16_t externalCharCount;
    // Only in documents with user-defined characters.
    std::int32_t externalCharBytes;
    std::int32_t externalCharUnits;  // always 1440
};
constexpr std::size_t kShortHeader = offsetof(ReportHeader, externalCharBytes);
static_assert(sizeof(ReportHeader) == 224 && kShortHeader == 216);
static_assert(offsetof(ReportHeader, keys) == 48 && offsetof(ReportHeader, reserved213) == 213);

// A form, a file of printer settings or a picture.
struct PartEntry {
    std::int32_t offset;
    std::int32_t size;
    std::int32_t nameOffset;
    std::int32_t nameLength;
};
static_assert(sizeof(PartEntry) == 16);

struct PageEntry {
    std::int32_t offset;  // of the page's calls
    std::int32_t length;
    std::int32_t width;  // 0.01 mm
    std::int32_t height;
    std::int32_t top;
    std::int16_t orientation;  // of the printer, lengths in 0.1 mm
    std::int16_t paperSize;
    std::int16_t paperLength;
    std::int16_t paperWidth;
    std::int16_t widthTwips;
    std::int16_t heightTwips;
};
static_assert(sizeof(PageEntry) == 32);
constexpr std::size_t kShortPageEntry = 8;  // families 21 and 22: offset and length

struct ExternalCharEntry {
    std::int16_t reserved0;
    std::int16_t fontId;  // of the form; -1: the face counts
    char face[34];
    std::int16_t size;  // tenths of a point
    std::int16_t widthPercent;
    std::int16_t angle;
    std::uint8_t bold;
    std::uint8_t italic;
    std::uint8_t isWide;
    std::uint8_t isGlyph;   // from the file of user-defined characters, else drawn with the font
    std::uint8_t leadByte;  // of code page 932, when not wide
    std::uint8_t trailByte;
    char16_t unit;  // when wide
    std::int32_t colour;
    std::int16_t offsetX;  // 0.01 mm
    std::int16_t offsetY;
    std::int16_t width;  // ink in pixels of the picture
    std::int16_t height;
    std::int32_t pictureSize;
};
static_assert(sizeof(ExternalCharEntry) == 68 && offsetof(ExternalCharEntry, colour) == 52);
#pragma pack(pop)

}  // namespace ox
