// What the viewer tells when a member fails.
#pragma once

#include <cstdint>

#include <QString>

namespace ox::controls {

enum class ViewerError : std::int32_t {
    kNone = 0,
    kReadFile = -1001,
    kOpenFile = -1002,
    kNoFileName = -1003,
    kFormat = -1004,
    kMemory = -1005,
    kPageImage = -1006,
    kMetafile = -1007,
    kKeyIndex = -1008,
    kScale = -1009,
    kPage = -1010,
    kPageRange = -1011,
    kCopies = -1012,
    kLabelNo = -1013,
    kPrintDialog = -1020,
    kCreateJob = -1021,
    kStartDocument = -1022,
    kEndPage = -1023,
    kEndDocument = -1024,
    kNumberSetting = -1025,
    kFont = -1026,
    kForm = -1027,
    kDrawForm = -1028,
    kTextSetting = -1029,
    kPrintCancelled = -1030,
    kDownload = -1031,
    kPassword = -1032,
    kFileCancelled = -1033,
    kWriteFile = -1034,
    kFieldName = -1035,
    kLayoutTypes = -1036,
    kSection = -1037,
    kParameter = -1038,
    kDocumentData = -1039,
    kOutDevice = -1040,
    kNoDocumentData = -1041,
    kNoFontFile = -1042,
    kRefusedCharacter = -1043,
};

// Whether LastDllError keeps it. The others are told to the caller alone.
bool isKept(ViewerError error);
QString textOf(ViewerError error);
// Of LastDllErrorMsg; empty for most.
QString keptTextOf(std::int32_t lastDllError);

}  // namespace ox::controls
