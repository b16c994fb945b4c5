// The numbered settings of a job, numbers and texts, and what it answers.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "engine/pdf/pdf_settings.h"

namespace ox {

struct Job;
struct OutputContext;

enum GetLongKey : std::int32_t {
    kFormOrientation = 1,
    kFormPaper = 2,  // a paper code of the printers, 256 for a free size
    kFormWidth = 3,  // lengths are in 0.1 mm
    kFormHeight = 4,
    kPrintJobId = 5,
    kPageCount = 6,
    kTargetDc = 7,
    kMarginLeft = 8,
    kMarginTop = 9,
    kPhysicalOffsetX = 10,  // of the device's printable area
    kPhysicalOffsetY = 11,
    kIsLabelForm = 12,
    kLabelWidth = 13,
    kLabelHeight = 14,
    kLabelColumns = 15,
    kLabelRows = 16,
    kLabelGapX = 17,
    kLabelGapY = 18,
    kPhysicalWidth = 19,
    kPhysicalHeight = 20,
    kSystemError = 21,
    kDocumentSize = 22,  // bytes of the finished document
    kRefusedCharacter = 23,
    kSectionHeight = 24,
    kCurrentTop = 25,
    kAreaWidth = 26,
    kAreaHeight = 27,
};

// kBadArgument for an unknown key.
std::int32_t getLong(Job&, std::int32_t key);

enum GetStringKey : std::int32_t {
    kFormTitle = 1,
    kFormCreator = 2,
    kFormComment = 3,
    kJobPrinter = 4,
    kPdfDocument = 5,  // bytes, see copyDocument
    kDefaultPrinter = 6,
    kRefusedFace = 11,  // the first that a PDF could not take
};
// kNoPrinter; kBadArgument for an unknown key and for kPdfDocument.
std::int32_t getString(OutputContext&, std::int32_t key, std::string& text);

// What can be set as a number. Those of a PDF are in PdfSetting. A setting that changes how pages
// look, a number here or a text below, is also named in recorder.cpp, player.cpp and
// page_settings.h of engine/recording: else report documents lack it.
struct SetLongKey {
    enum : std::int32_t {
        kLineWidth = 1,
        kLineStyle = 2,
        kFill = 3,
        kOutline = 4,
        kBackMode = 5,
        kColourMode = 6,
        kForeColour = 7,
        kBackColour = 8,
        kOverflow = 9,
        kStorePrinterSettings = 11,  // 1: what the print dialog gives becomes the printer's default
        kPictureFit = 12,
        kLabel = 13,
        kPrintMode = 14,  // 2: objects go straight to the printer, without a shadow page
        kLineEnd = 15,
        kLineJoin = 16,
        kTop = 25,
        kJpegQuality = 35,
        kJpegProgressive = 36,
        kTiffPlain = 37,
        kOriginMode = 38,  // how a printer counts the offsets of forms, see device_info.cpp
        kStringMode = 46,
        kQrCorrection = 52,  // makes the dots larger or smaller, as the next one
        kMicroQrCorrection = 53,
        kScriptGap = 90,     // 1: where half-width and full-width characters meet
        kPitchPerSlot = 91,  // 1: half-width characters take half the pitch
    };
};

// kBadArgument for an unknown key or a value out of range, which then changes nothing;
// kAlreadyStarted for PDF settings that come too late. Opens the page when a document runs.
std::int32_t setLong(Job&, std::int32_t key, std::int32_t value);

// What can be set as a text. Those of a PDF are in PdfSetting.
struct SetStringKey {
    enum : std::int32_t {
        kFormFolder = 1,
        kPictureFolder = 2,
        kOverflow = 3,
        kCellSeparator = 4,
        kFirstKey = 11,  // of a report document
        kLastKey = 15,
        kRecordName = 16,  // in the head of a record file, as the next ones
        kRecordText = 17,
        kRecordAccess = 18,
        kBookmark = 19,
        kPdfEmbed = 29,
        kExternalChars = 31,
        kPrintDataType = 34,
        kXpsFolder = 51,
        kXpsDriver = 52,
        kOutput = 53,
        kEra = 54,
        kSubstituteFonts = 55,
    };
};

// Folders and files, which may be named in UTF-8 at any time.
constexpr bool isPathKey(std::int32_t key) {
    return key == SetStringKey::kFormFolder || key == SetStringKey::kPictureFolder ||
           key == SetStringKey::kExternalChars || key == SetStringKey::kXpsFolder ||
           key == SetStringKey::kOutput;
}

// The words and passwords of a PDF, which are marked texts: platform/codepage.h.
constexpr bool isMarkedKey(std::int32_t key) {
    return key == SetStringKey::kBookmark ||
           (key >= PdfSetting::kOwnerPassword && key <= PdfSetting::kTrapped);
}

// Other texts are in code page 932.
std::int32_t setString(Job&, std::int32_t key, std::string_view text);
std::int32_t setStringW(Job&, std::int32_t key, std::u16string_view text);

}  // namespace ox
