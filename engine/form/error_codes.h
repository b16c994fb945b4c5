// Results of the runtime interface. 0 is success, a positive value a count, length, handle or job
// id.
#pragma once

#include <cstdint>

namespace ox {

enum ErrorCode : std::int32_t {
    kOk = 0,
    kFailed = -1,  // creation failed (see the last open error); an exception in a PDF page end
    kBadArgument = -2,
    kBadHandle = -3,
    kNoMemory = -4,  // also: the form file's check value does not match
    kNoPrinter = -10,
    kPrinterSettings = -11,
    kDialogCancelled = -12,
    kNoPrinterDc = -13,
    kStartDocFailed = -14,
    kEndDocFailed = -15,  // also: an image output file could not be written
    kAbortDocFailed = -16,
    kNoPrinters = -17,  // they cannot be listed, or there are none
    kPrinterDiskFull = -18,
    kPrinterNoMemory = -19,
    kNoPrinterSettings = -20,
    kNoSection = -21,
    kNoPageKey = -22,
    kStartPageFailed = -23,
    kDcNotDeleted = -24,
    kSettingsCancelled = -25,
    kNotReady = -30,
    kAlreadyStarted = -31,
    kNotStarted = -32,
    kNoPageOpen = -33,
    kPageStillOpen = -34,
    kEndPageFailed = -35,
    kPrinterChosen = -36,  // the job has one already
    kDeviceSetupFailed = -37,
    kNotAForm = -40,
    kUnknownVersion = -41,
    kCannotOpenFile = -42,
    kFileTooShort = -43,
    kCannotWriteFile = -44,
    kCannotCreateFile = -45,
    kNoPen = -50,
    kNoBrush = -51,
    kLineNotDrawn = -53,
    kBoxNotDrawn = -54,
    kEllipseNotDrawn = -59,
    kArcNotDrawn = -60,
    kPolygonNotDrawn = -61,
    kPolylineNotDrawn = -62,
    kCurveNotDrawn = -63,
    kPictureNotDrawn = -64,
    kBarcodeCharacter = -65,
    kBarcodeLength = -66,
    kNoFont = -68,
    kNoField = -70,
    kBadMask = -71,
    kTooLong = -72,
    kNoPicture = -90,
    kCannotOpenPrinter = -91,
    kNoPrintJob = -92,
    kJobCommandRefused = -93,
    kPageMetafileFailed = -96,
    kNoDefaultPrinter = -103,
    kRecordingFailed = -111,
    kOtherDocumentText = -112,  // than that of the record file, as the next two
    kOtherRecordName = -113,
    kOtherKeyText = -114,
    kNotARecordFile = -115,
    kNotMetafiles = -116,
    kEmptyPdf = -123,
    kFontNotEmbeddable = -124,
    kCharacterNotEmbeddable = -125,
    kNoSectionName = -126,
    kSectionDoesNotFit = -127,
    kPrinterUnreadable = -128,
    kPrinterRefused = -129,
    kCannotReadDocument = -130,
};

// Reasons of a failed creation, read by oxGetOpenError. One value per library.
enum OpenError : std::int32_t {
    kOpenBadKind = -100,
    kOpenNoWindow = -101,
    kOpenNoWindowDc = -102,
    kOpenNoDefaultPrinter = -103,
    kOpenNoPrinterDc = -104,
    kOpenNoMemory = -105,
    kOpenPrinterResolution = -106,
    kOpenWindowResolution = -107,
};

}  // namespace ox
