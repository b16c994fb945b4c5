// What the printing control tells when a member fails: numbers and texts of its own, and how
// results of the engine are told.
#pragma once

#include <cstdint>

#include <QString>

namespace ox::controls {

// Counted from 0x800A0000, as errors of controls are.
enum class PrintingError : std::int32_t {
    // Each number is written out, and there are gaps such as 1001 and 1014, so an entry added in
    // between shifts none of the others. A new entry also needs its row in kTexts.
    kCreate = 1000,
    kEndDocument = 1002,
    kEndPage = 1003,
    kFieldValue = 1004,
    kDrawForm = 1005,
    kAbort = 1006,
    kTextSetting = 1007,
    kNumberSetting = 1008,
    kFieldPlace = 1009,
    kPrintDialog = 1010,
    kDrawing = 1011,
    kJobId = 1012,
    kPrinterNames = 1013,
    kReadSettings = 1015,
    kJobInfo = 1016,
    kFont = 1017,
    kNoFormName = 1018,
    kForm = 1019,
    kFormPaper = 1022,
    kPrinterSettings = 1023,
    kJobCommand = 1024,
    kPrinterContext = 1025,
    kStartDocument = 1026,
    kNoFieldName = 1028,
    kNotStarted = 1029,
    kPaper = 1030,
    kOrientation = 1031,
    kPaperWidth = 1032,
    kPaperHeight = 1033,
    kFormTitle = 1034,
    kFormCreator = 1035,
    kFormComment = 1036,
    kOpenFile = 1037,
    kReadFile = 1038,
    kFormFormat = 1039,
    kFormVersion = 1040,
    // Besides the engine's own memory results, any standard exception that resultOf() catches in
    // PrintingControl is told with this error.
    kMemory = 1041,
    kFieldOverflow = 1042,
    kFieldMask = 1043,
    kNoField = 1044,
    kBarcodeCharacter = 1045,
    kBarcodeLength = 1046,
    kNoPicture = 1047,
    kSpoolDisk = 1048,
    kSpoolMemory = 1049,
    kPrinterEndPage = 1050,
    kOutDevice = 1052,
    kPageNumber = 1053,
    kFormScale = 1054,
    kFontSize = 1055,
    kFontScale = 1056,
    kFontAngle = 1057,
    kLineWidth = 1058,
    kLineStyle = 1059,
    kFillPattern = 1060,
    kDrawFormMode = 1061,
    kPageKey = 1062,
    kLeftMargin = 1063,
    kTopMargin = 1064,
    // Shared by FromPage, ToPage, MinPage and MaxPage when a put is out of range.
    kPageRange = 1065,
    kCopies = 1066,
    kSetPrinter = 1067,
    kJobCommandRange = 1068,
    kNoPrinterName = 1069,
    // Told for a bad argument of the engine, and for puts out of range of PrintMode, CharacterSet,
    // JpegProgressive and TiffCompression.
    kParameter = 1071,
    kNoWindow = 1072,
    kWindowContext = 1073,
    kNoDefaultPrinter = 1074,
    kNoPrinterContext = 1075,
    kPrinterResolution = 1076,
    kWindowResolution = 1077,
    kKeyIndex = 1078,
    kFormMargin = 1080,
    kPrinterMargin = 1081,
    kPageCount = 1082,
    kLabelNumber = 1100,
    kLabelInfo = 1101,
    kFormInfo = 1102,
    kFieldInfo = 1103,
    kNotAReport = 1112,
    kReportFile = 1117,
    kCancelled = 1120,
    kWriteFile = 1122,
    kAlreadyStarted = 1123,
    // failDrawing() adds the name of the face to this text, and the character's code to the next
    // one.
    kNoFontFile = 1124,
    kRefusedCharacter = 1125,
    kSection = 1126,
    kDefaultPrinter = 1127,
    kCollate = 1128,
    kAllowSelection = 1129,
    kDrawSection = 1130,
    kPageFull = 1131,
    kPictureData = 1132,
    kDocumentData = 1133,
    kReadPrinter = 1134,
    kWritePrinter = 1135,
    kJpegQuality = 1136,
};

constexpr std::int32_t errorNumberOf(PrintingError error) {
    // The sum is made unsigned, as 0x800A0000 does not fit a signed 32-bit number, and the cast
    // then gives a negative one. For kCreate it is 0x800A03E8, which is -2146827288.
    return static_cast<std::int32_t>(0x800A0000 + static_cast<std::uint32_t>(error));
}
// Empty for an error that has no text.
QString textOf(PrintingError error);

// Results of the engine by the kind of call.
PrintingError creationError(std::int32_t openError);
// Falls back to kFieldValue for a result without a row of its own.
PrintingError fieldError(std::int32_t result);
PrintingError pageError(std::int32_t result);
// False for a result that has no error of its own.
bool formError(std::int32_t result, PrintingError& error);

}  // namespace ox::controls
