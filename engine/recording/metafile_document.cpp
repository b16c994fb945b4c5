/*
 * Reads files of enhanced metafiles and prints a list of them as a single printer document.
 * Reading checks the header and the page index once and keeps the source; the bytes of a page are
 * fetched when it is played or its size is asked. Printing goes from the list to a file to a page,
 * all on one job, which carries the paper size, the started document and the fonts found lacking.
 * Errors travel up as return values, and only the outermost function ends or aborts the document
 * and closes the job.
 */
#include "engine/recording/metafile_document.h"

#include <cstdlib>
#include <cstring>

#include "engine/form/form_file_source.h"
#include "engine/job/job.h"
#include "engine/job/job_context.h"
#include "engine/job/job_printer.h"
#include "engine/job/job_table.h"
#include "engine/job/page_cycle.h"
#include "engine/text/fonts.h"
#include "platform/emf.h"

namespace ox {

namespace {

constexpr std::int64_t kOldHeader = 220;  // without printer settings

// A text that fills its field has no closing zero, hence the bounded length. The view points into
// the field and lasts only as long as it.
template <std::size_t size>
std::string_view textIn(const char (&field)[size]) {
    return {field, strnlen(field, size)};
}

platform::RECT placeOf(const Job& job, platform::SIZE page, const MetafilePrint& print) {
    const std::int32_t dpi = job.view.targetDpi;
    // Each division truncates.
    const auto start = [&](std::int64_t offset) { return offset * dpi / 254 / 10; };
    // Lengths are in hundredths of a millimetre and the scale in per cent: 21000 at 600 dpi and
    // 100 % gives 49606, then 4960 dots.
    const auto size = [&](std::int64_t length) { return length * dpi / 254 * print.scale / 1000; };
    // From the corner of the sheet, of which the printer's device begins inside.
    const platform::HDC dc = job.view.targetDc;
    const std::int64_t left =
        start(print.offsetX) - platform::GetDeviceCaps(dc, platform::PHYSICALOFFSETX);
    const std::int64_t top =
        start(print.offsetY) - platform::GetDeviceCaps(dc, platform::PHYSICALOFFSETY);
    return {static_cast<std::int32_t>(left), static_cast<std::int32_t>(top),
            static_cast<std::int32_t>(left + size(page.cx)),
            static_cast<std::int32_t>(top + size(page.cy))};
}

std::int32_t printFile(Job& job, const std::string& path, const MetafilePrint& print) {
    auto file = std::make_unique<FormFileSource>(path);
    if (!*file) return kCannotOpenFile;
    std::unique_ptr<MetafileDocument> document;
    if (const std::int32_t error = MetafileDocument::read(std::move(file), document)) return error;

    takePaperOf(job, *document, 1, print);
    PrinterRequest printer;
    printer.printer = print.printer;
    printer.settings = document->printerSettings();
    printer.needsSettings = false;
    if (const std::int32_t error = choosePrinter(job, printer)) return error;
    // An earlier file or copy may have started the document; the pages of this file then join it.
    if (!job.document.documentStarted)
        if (const std::int32_t error = startDocument(job, print.documentName, {})) return error;
    for (std::int32_t page = 1; page <= document->pageCount(); ++page)
        if (const std::int32_t error = printMetafilePage(job, *document, page, print)) return error;
    return kOk;
}

}  // namespace

// The caller's pointer is set only on success, so a failed read leaves it as it was.
std::int32_t MetafileDocument::read(std::unique_ptr<FormSource> source,
                                    std::unique_ptr<MetafileDocument>& document) {
    std::unique_ptr<MetafileDocument> read(new MetafileDocument);
    MetafilesHeader& header = read->header_;
    // Both kinds share this much, and the kind is in it; only then is it known whether a longer
    // header has to be read.
    if (!source->read(0, &header, kOldHeader)) return kFileTooShort;
    std::int64_t end = kOldHeader;
    if (header.kind == kMetafilesKind) {
        end = sizeof header;
        if (!source->read(0, &header, sizeof header)) return kFileTooShort;
    } else if (header.kind == kOldMetafilesKind) {
        header.printerSettings[0] = '\0';
    } else {
        return kNotMetafiles;
    }
    if (header.pageCount < 1) return kNotMetafiles;
    // Widened before the product, which could overflow 32 bits. The end of the index is compared
    // with the file's size before the vector grows, so a wrong count cannot claim memory for
    // entries that the file does not hold.
    const std::int64_t index = std::int64_t{header.pageCount} * sizeof(MetafileEntry);
    read->data_ = end + index;
    if (read->data_ > source->size()) return kFileTooShort;
    read->pages_.resize(static_cast<std::size_t>(header.pageCount));
    if (!source->read(end, read->pages_.data(), static_cast<std::size_t>(index)))
        return kFileTooShort;
    // The stored length is the room that a page takes up, and the size is the part of it that is
    // played. Offsets count from the end of the index. Later reads use these numbers without
    // checking them again.
    for (const MetafileEntry& page : read->pages_)
        if (page.offset < 0 || page.stored < 0 || page.size < 0 || page.size > page.stored ||
            read->data_ + page.offset + page.stored > source->size())
            return kNotMetafiles;
    read->source_ = std::move(source);
    document = std::move(read);
    return kOk;
}

std::string_view MetafileDocument::key(std::int32_t number) const {
    return number < 1 || number > 5 ? std::string_view() : textIn(header_.keys[number - 1]);
}

std::string_view MetafileDocument::printerSettings() const {
    return textIn(header_.printerSettings);
}

platform::SIZE MetafileDocument::pageSize(std::int32_t page) const {
    const platform::SIZE first{header_.width, header_.height};
    if (header_.kind != kMetafilesKind || page < 1 || page > pageCount()) return first;
    // The frame follows the type, the header size and the bounds, 4 + 4 + 16 bytes, and is in
    // hundredths of a millimetre.
    constexpr std::int64_t kPlaceOfFrame = 24;  // in an enhanced metafile
    struct {
        std::int32_t left, top, right, bottom;
    } frame;
    const MetafileEntry& entry = pages_[static_cast<std::size_t>(page) - 1];
    if (!source_->read(data_ + entry.offset + kPlaceOfFrame, &frame, sizeof frame)) return first;
    // Other programs round frames to the dots of a device.
    constexpr std::int32_t kRounding = 100;
    const bool isPaper = frame.left == 0 && frame.top == 0 && frame.right > 0 && frame.bottom > 0;
    const auto isNear = [](std::int64_t a, std::int64_t b) { return std::abs(a - b) <= kRounding; };
    // A frame within 1 mm of the header's size counts as that size: with 21000 x 29700 in the
    // header, 20990 x 29695 gives the header's size, while 29700 x 21000 is a page of its own
    // size.
    const bool isFirst = isPaper && isNear(frame.right, first.cx) && isNear(frame.bottom, first.cy);
    return isPaper && !isFirst ? platform::SIZE{frame.right, frame.bottom} : first;
}

bool MetafileDocument::play(std::int32_t page, platform::HDC dc, const platform::RECT& place,
                            TextState& lacks) const {
    if (page < 1 || page > pageCount()) return false;
    const MetafileEntry& entry = pages_[static_cast<std::size_t>(page) - 1];
    std::vector<std::uint8_t> bytes(static_cast<std::size_t>(entry.size));
    if (!source_->read(data_ + entry.offset, bytes.data(), bytes.size())) return false;
    const platform::HENHMETAFILE metafile =
        platform::SetEnhMetaFileBits(static_cast<std::uint32_t>(bytes.size()), bytes.data());
    if (!metafile) return false;
    // Each text that is played is checked against its font, and what is lacking gathers in the
    // caller's state.
    const bool played = platform::PlayEnhMetaFile(
        dc, metafile, &place, [&](const platform::FontRuler& font, std::u16string_view text) {
            noteLacks(lacks, font, text);
        });
    platform::DeleteEnhMetaFile(metafile);
    return played;
}

void takePaperOf(Job& job, const MetafileDocument& document, std::int32_t page,
                 const MetafilePrint& print) {
    // The page's size is the paper's only when it is printed unscaled; at another scale the job
    // keeps the paper it has.
    if (print.scale != 100) return;
    const platform::SIZE size = document.pageSize(page);
    job.createWidth = size.cx;
    job.createHeight = size.cy;
}

std::int32_t printMetafilePage(Job& job, const MetafileDocument& document, std::int32_t page,
                               const MetafilePrint& print) {
    // The paper must be set before the page is opened. The place is worked out after that, from
    // the job's device context.
    takePaperOf(job, document, page, print);
    if (const std::int32_t error = openPageToDraw(job)) return error;
    const platform::RECT place = placeOf(job, document.pageSize(page), print);
    if (!document.play(page, job.view.targetDc, place, *job.text)) return kNotMetafiles;
    // Reads what playing has just noted, so it must follow it. Only a font that is missing
    // altogether stops the page here.
    if (lackOfFonts(job) == kNoFont) return kNoFont;
    return endPage(job) ? kEndPageFailed : kOk;
}

std::int32_t printMetafiles(const MetafilePrint& print, std::int32_t& failed) {
    // Counts files from 1; it stays 0 when the failure belongs to no file, such as a bad argument
    // or an error at the end of the document.
    failed = 0;
    const std::int32_t handle =
        openQueryJob({static_cast<std::int32_t>(OutputKind::kPrinter), 0, 0, 0, 0, 0, {}});
    const auto job = findJob(handle);
    if (!job) return kFailed;
    std::int32_t result = print.files.empty() || print.copies < 1 ? kBadArgument : kOk;
    std::int32_t copies = print.copies;
    // When the printer can make the copies itself, the files are sent once: 3 copies on a printer
    // that allows 99 become 3 sets and one round. If it allows only 1, the whole list is sent
    // three times.
    if (copies <=
        platform::DeviceCapabilities(std::string(print.printer).c_str(), platform::DC_COPIES))
        job->sets = std::exchange(copies, 1);
    for (std::int32_t copy = 0; copy < copies && result == kOk; ++copy)
        for (std::size_t i = 0; i < print.files.size() && result == kOk; ++i) {
            result = printFile(*job, print.files[i], print);
            if (result) failed = static_cast<std::int32_t>(i) + 1;
        }
    // A document that was started has to be ended or aborted before the job is closed; one that
    // never started needs neither.
    if (result == kOk)
        result = endDocument(*job);
    else if (job->document.documentStarted)
        abortDocument(*job);
    // Lacks that did not stop a page are reported here, though the document has been printed.
    if (result == kOk) result = lackOfFonts(*job);
    closeJob(handle);
    return result;
}

}  // namespace ox
