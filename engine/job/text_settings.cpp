/*
 * Checks the texts that a caller sets by number and stores them where the rest of the job reads
 * them. setString searches the table of plain texts first, then the ranges of report keys and PDF
 * texts, and leaves the others to a switch, whose cases call helpers for texts with rules of their
 * own. kBadArgument is answered before anything is stored. A bookmark is turned into UTF-16 and
 * goes through setStringW, which takes no other key.
 */
#include <algorithm>
#include <string>

#include "engine/form/era.h"
#include "engine/job/job_context.h"
#include "engine/job/settings.h"
#include "engine/output/text_state.h"
#include "engine/pdf/pdf_settings.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/codepage.h"
#include "platform/files.h"

namespace ox {

namespace {

// Also the limit for font faces and for the words of a PDF.
constexpr std::size_t kFolderLength = 256;
constexpr std::size_t kPathLength = 260;
constexpr std::size_t kBookmarkLength = 100;

// Texts that change nothing but the place where whoever needs them reads them. They have one
// character at least.
struct PlainText {
    std::int32_t key;
    std::size_t longest;
    // A function, as the strings lie in different parts of the job.
    std::string& (*place)(Job&);
};
// A key with a row here does not reach the later checks of setString.
constexpr PlainText kPlainTexts[] = {
    {SetStringKey::kFormFolder, kFolderLength, [](Job& j) -> std::string& { return j.formFolder; }},
    {SetStringKey::kPictureFolder, kFolderLength,
     [](Job& j) -> std::string& { return j.imageFolder; }},
    {SetStringKey::kExternalChars, kPathLength,
     [](Job& j) -> std::string& { return j.text->externalCharFile; }},
    {SetStringKey::kPrintDataType, kPathLength,
     [](Job& j) -> std::string& { return j.printDataType; }},
    {SetStringKey::kXpsFolder, kPathLength, [](Job& j) -> std::string& { return j.xps.xpsFolder; }},
    {SetStringKey::kXpsDriver, kPathLength, [](Job& j) -> std::string& { return j.xps.xpsDriver; }},
    {SetStringKey::kSubstituteFonts, 100000,
     [](Job& j) -> std::string& { return j.text->substituteFontList; }},
};

// The limits count bytes in code page 932, also for texts that came in UTF-8.
std::size_t lengthOf(std::int32_t key, std::string_view text) {
    if (isMarkedKey(key)) return platform::cp932FromMarked(text).size();
    // A common kanji has three bytes in UTF-8 and two in code page 932: a path of 100 counts 200
    // and fits 256. A path that is not valid UTF-8 is counted as it stands.
    return isPathKey(key) && platform::isValidUtf8(text) ? platform::cp932FromUtf8(text).size()
                                                         : text.size();
}

std::int32_t setSeparator(Job& job, std::string_view text) {
    if (text.empty() || std::string_view("\t ,:;").find(text[0]) == std::string_view::npos)
        return kBadArgument;
    // What follows the first character is ignored.
    job.gridCellSeparator = text[0];
    return kOk;
}

// Texts in the head of record files.
std::int32_t setRecordText(Job& job, std::int32_t key, std::string_view text) {
    constexpr std::size_t kLongest = 20;
    const bool isFlags = key == SetStringKey::kRecordAccess;
    // The flags are three letters out of N, R and W in any order, repeats included.
    const bool good = isFlags ? text.size() == 3 && text.find_first_not_of("NRW") == text.npos
                              : !text.empty() && text.size() <= kLongest;
    if (!good) return kBadArgument;
    (isFlags                            ? job.report.recordAccess
     : key == SetStringKey::kRecordName ? job.report.recordName
                                        : job.report.recordKey) = text;
    return kOk;
}

std::int32_t addEra(Job& job, std::string_view text) {
    constexpr std::size_t kMostEras = 3;
    std::string era;
    while (!text.empty()) {
        // By whole characters, since the bytes 81 46 may straddle two: a wide a, 82 81, before an
        // F. The wide colon becomes a single byte before the length is measured.
        const std::string_view character = text.substr(0, platform::firstCharLength(text));
        text.remove_prefix(character.size());
        constexpr std::string_view kWideColon = "\x81\x46";
        era += character == kWideColon ? std::string_view(":") : character;
    }
    if (era.size() != kEraLength || job.masks.eras.size() >= kMostEras) return kBadArgument;
    job.masks.eras.push_back(std::move(era));
    return kOk;
}

std::int32_t embedFont(Job& job, std::string_view face) {
    constexpr std::size_t kMostFonts = 500;
    auto& named = job.document.embeddedFonts;
    // A face named before does not count against the limit, so it passes even when 500 are there.
    const bool isOneMore = !named.contains(face);
    if (face.empty() || face.size() > kFolderLength || (isOneMore && named.size() >= kMostFonts))
        return kBadArgument;
    if (job.pdfWriter->embedFont(job.view.targetDc, face) != 0) return kFontNotEmbeddable;
    // After the writer has taken it, so a refused face uses up no place.
    named.emplace(face);
    return kOk;
}

std::int32_t setPdfText(Job& job, std::int32_t key, std::string_view text) {
    // Other kinds of output ignore these texts, even bad ones.
    if (job.outputKind != OutputKind::kPdf) return kOk;
    if (PdfSetting::isPassword(key) ? !canBePassword(text) : lengthOf(key, text) > kFolderLength)
        return kBadArgument;
    // Comes after the check of the text, so a bad one is kBadArgument even when it is also too
    // late.
    if (job.document.documentStarted) return kAlreadyStarted;
    job.pdfWriter->setInfoString(key, text);
    return kOk;
}

}  // namespace

std::int32_t setString(Job& job, std::int32_t key, std::string_view text) {
    for (const PlainText& setting : kPlainTexts) {
        if (setting.key != key) continue;
        if (text.empty() || lengthOf(key, text) > setting.longest) return kBadArgument;
        setting.place(job) = text;
        return kOk;
    }
    if (key >= SetStringKey::kFirstKey && key <= SetStringKey::kLastKey) {
        // No limit, and an empty text clears the key. Key 13 goes to index 2.
        job.report.keys[static_cast<std::size_t>(key - SetStringKey::kFirstKey)] = text;
        return kOk;
    }
    if (key >= PdfSetting::kOwnerPassword && key <= PdfSetting::kTrapped)
        return setPdfText(job, key, text);
    switch (key) {
        case SetStringKey::kRecordName:
        case SetStringKey::kRecordText:
        case SetStringKey::kRecordAccess:
            return setRecordText(job, key, text);
        case SetStringKey::kPdfEmbed:
            return job.outputKind == OutputKind::kPdf ? embedFont(job, text) : std::int32_t{kOk};
        case SetStringKey::kOverflow:
            // One byte is kept; an empty text gives zero.
            job.masks.overflowChar = text.empty() ? '\0' : text[0];
            return kOk;
        case SetStringKey::kCellSeparator:
            return setSeparator(job, text);
        case SetStringKey::kBookmark:
            // Limited twice: 100 bytes here, so 50 kanji, then 100 units of UTF-16 in setStringW,
            // which also refuses an empty text. A caller of setStringW itself may thus pass 100
            // kanji.
            return lengthOf(key, text) <= kBookmarkLength
                       ? setStringW(job, key, platform::utf16FromMarked(text))
                       : kBadArgument;
        case SetStringKey::kOutput:
            if (!isImageKind(job.outputKind) || text.empty() || lengthOf(key, text) > kPathLength)
                return kBadArgument;
            job.outputPath = platform::pathToWrite(text);
            return kOk;
        case SetStringKey::kEra:
            return addEra(job, text);
        default:
            return kBadArgument;
    }
}

std::int32_t setStringW(Job& job, std::int32_t key, std::u16string_view text) {
    if (key != SetStringKey::kBookmark || text.empty() || text.size() > kBookmarkLength)
        return kBadArgument;
    job.document.pageBookmark = text;
    return kOk;
}

}  // namespace ox
