#include <algorithm>
#include <string>

#include "engine/form/era.h"
#include "engine/job/job_context.h"
#include "engine/job/settings.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/codepage.h"

namespace ox {

namespace {

constexpr std::size_t kFolderLength = 256;
constexpr std::size_t kPathLength = 260;
constexpr std::size_t kBookmarkLength = 100;

// Texts that are only kept, from one character to the given length.
struct KeptText {
    std::int32_t key;
    std::size_t longest;
    std::string& (*place)(Job&);
};
constexpr KeptText kKeptTexts[] = {
    {1, kFolderLength, [](Job& j) -> std::string& { return j.formFolder; }},
    {2, kFolderLength, [](Job& j) -> std::string& { return j.imageFolder; }},
    {31, kPathLength, [](Job& j) -> std::string& { return j.externalCharFile; }},
    {34, kPathLength, [](Job& j) -> std::string& { return j.printDataType; }},
    {51, kPathLength, [](Job& j) -> std::string& { return j.xps.xpsFolder; }},
    {52, kPathLength, [](Job& j) -> std::string& { return j.xps.xpsDriver; }},
    {55, 100000, [](Job& j) -> std::string& { return j.substituteFontList; }},
};

// The limits count bytes in code page 932, also for file names that came in UTF-8.
std::size_t lengthOf(std::int32_t key, std::string_view text) {
    return isPathKey(key) && platform::isValidUtf8(text) ? platform::cp932FromUtf8(text).size()
                                                         : text.size();
}

std::int32_t setSeparator(Job& job, std::string_view text) {
    if (text.empty() || std::string_view("\t ,:;").find(text[0]) == std::string_view::npos)
        return kBadArgument;
    job.gridCellSeparator = text[0];
    return kOk;
}

// Texts in the head of record files.
std::int32_t setRecordText(Job& job, std::int32_t key, std::string_view text) {
    constexpr std::size_t kLongest = 20;
    const bool isFlags = key == 18;
    const bool good = isFlags ? text.size() == 3 && text.find_first_not_of("NRW") == text.npos
                              : !text.empty() && text.size() <= kLongest;
    if (!good) return kBadArgument;
    (isFlags     ? job.report.recordAccess
     : key == 16 ? job.report.recordName
                 : job.report.recordKey) = text;
    return kOk;
}

std::int32_t addEra(Job& job, std::string_view text) {
    constexpr std::size_t kMostEras = 3;
    std::string era;
    while (!text.empty()) {
        const std::string_view character = text.substr(0, platform::firstCharLength(text));
        text.remove_prefix(character.size());
        constexpr std::string_view kWideColon = "\x81\x46";
        era += character == kWideColon ? std::string_view(":") : character;
    }
    if (era.size() != kEraLength || job.eras.size() >= kMostEras) return kBadArgument;
    job.eras.push_back(std::move(era));
    return kOk;
}

std::int32_t embedFont(Job& job, std::string_view face) {
    constexpr std::int32_t kMostFonts = 500;
    if (face.empty() || face.size() > kFolderLength || job.document.embeddedFonts >= kMostFonts)
        return kBadArgument;
    if (job.pdfWriter->embedFont(job.view.targetDc, face) != 0) return kFontNotEmbeddable;
    ++job.document.embeddedFonts;
    return kOk;
}

std::int32_t setPdfText(Job& job, std::int32_t key, std::string_view text) {
    const bool isPassword = key <= 21;
    if (job.outputKind != OutputKind::kPdf) return kOk;
    if (key == 29) return embedFont(job, text);
    if (text.size() > (isPassword ? std::size_t{20} : kFolderLength)) return kBadArgument;
    if (job.document.documentStarted) return kAlreadyStarted;
    job.pdfWriter->setInfoString(key, text);
    return kOk;
}

}  // namespace

std::int32_t setString(Job& job, std::int32_t key, std::string_view text) {
    for (const KeptText& setting : kKeptTexts) {
        if (setting.key != key) continue;
        if (text.empty() || lengthOf(key, text) > setting.longest) return kBadArgument;
        setting.place(job) = text;
        return kOk;
    }
    if (key >= 11 && key <= 15) {
        job.report.keys[static_cast<std::size_t>(key) - 11] = text;
        return kOk;
    }
    if (key >= 16 && key <= 18) return setRecordText(job, key, text);
    if (key >= 20 && key <= 29) return setPdfText(job, key, text);
    switch (key) {
        case 3:
            job.numericOverflowChar = text.empty() ? '\0' : text[0];
            return kOk;
        case 4:
            return setSeparator(job, text);
        case 19:
            return text.size() <= kBookmarkLength
                       ? setStringW(job, key, platform::utf16From932(text))
                       : kBadArgument;
        case 53:
            if (!isImageKind(job.outputKind) || text.empty() || lengthOf(key, text) > kPathLength)
                return kBadArgument;
            job.outputPath = text;
            return kOk;
        case 54:
            return addEra(job, text);
        default:
            return kBadArgument;
    }
}

std::int32_t setStringW(Job& job, std::int32_t key, std::u16string_view text) {
    if (key != 19 || text.empty() || text.size() > kBookmarkLength) return kBadArgument;
    job.document.pageBookmark = text;
    return kOk;
}

}  // namespace ox
