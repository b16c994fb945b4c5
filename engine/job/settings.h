// The numbered settings of a job, numbers and texts, and what it answers.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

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

// kBadArgument for an unknown key or a value out of range, which then changes nothing;
// kAlreadyStarted for PDF settings that come too late. Opens the page when a document runs.
std::int32_t setLong(Job&, std::int32_t key, std::int32_t value);

// Folders and files, which may be named in UTF-8 at any time: 1 and 2 folders of forms and
// pictures, 31 external characters, 51 XPS print files, 53 page pictures.
constexpr bool isPathKey(std::int32_t key) {
    return key == 1 || key == 2 || key == 31 || key == 51 || key == 53;
}

// Text in code page 932.
std::int32_t setString(Job&, std::int32_t key, std::string_view text);
std::int32_t setStringW(Job&, std::int32_t key, std::u16string_view text);

}  // namespace ox
