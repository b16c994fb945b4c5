// Opens and saves the form of a designer document. An open form lives in a work file, a copy that
// pages are read from and written back to; the user's file is touched only by a save that succeeds.
#pragma once

#include <cstdint>
#include <string_view>

#include "designer-engine/form_document.h"

namespace ox {

// Results of openDocument below 0.
enum ReadFormError : std::int32_t {
    kReadShortHeader = -2,
    kReadVersionOrCheckValue = -4,
    kReadSectionCount = -5,
    kReadFontCount = -6,
    kReadDirectory = -8,  // short, or an entry points outside the file
    kReadFontTable = -10,
    kReadPages = -11,            // the work file cannot take them
    kReadCopyOrFirstPage = -12,  // also without a work file
    kReadMagic = -13,
};

// Loads page 1 and copies the others to the work file, beside those of the form that is open: that
// one goes only when all has worked. The result is the number of fonts that were new to the
// document, or an error.
std::int32_t openDocument(FormDocument&, std::string_view path, bool& readOnly);

enum WriteFormError : std::int32_t {
    kWriteCreate = -1,
    kWriteHeader = -2,
    kWriteDirectory = -3,  // also for a form without pages
    kWriteFontTable = -5,
    kWriteResidentPage = -7,
    kWriteNoWorkFile = -8,
    kWriteReadPage = -10,  // nor is a damaged one written
    kWriteStoredPage = -11,
    kWriteReplace = -14,
};
constexpr std::int32_t kWroteOldForm = 4;  // success; the form was of version 500 or older

// Writes a form of version 801 or 901. The target is either replaced whole or left as it was.
std::int32_t saveDocument(FormDocument&, std::string_view path);

}  // namespace ox
