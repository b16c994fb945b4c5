/*
 * Reads a form file into a document and writes a document back to a file. Opening checks the
 * header, sets the present form aside, loads the first page into memory and copies the others to
 * the work file; if a step fails, the former form returns. Saving lays the pages out one behind
 * the other, then writes header, directory, fonts and pages to a replacement that is committed
 * last. Both rest on one rule of the directory in memory: length 0 means a resident page whose
 * offset is its slot, and any other length means a place in the work file, counted from the
 * header's dataStart.
 */
#include "designer-engine/document_file.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "designer-engine/document_pages.h"
#include "designer-engine/document_view.h"
#include "designer-engine/form_fonts.h"
#include "engine/form/form_check_value.h"
#include "engine/form/form_file_source.h"
#include "engine/form/form_reader.h"
#include "engine/form/form_versions.h"
#include "engine/form/section_writer.h"
#include "platform/files.h"

namespace ox {
namespace {

// A view and not a copy, so the array must outlive it and keep its size.
template <class T>
std::span<const std::byte> asBytes(const std::vector<T>& array) {
    return std::as_bytes(std::span(array));
}

// The oldest format is excused from the check value and the magic number, but its counts are still
// bounded, because the directory and the fonts are read by this header next.
std::int32_t checkHeader(const FormHeader& header) {
    if (header.version != kOldestFormat) {
        if (!isKnownFormVersion(header.version) || header.checkValue != formCheckValue(header))
            return kReadVersionOrCheckValue;
        if (header.magic != kFormMagic) return kReadMagic;
    }
    if (header.sectionCount < 1 || header.sectionCount > kMaxSections) return kReadSectionCount;
    if (header.fontCount < 0 || header.fontCount > kMaxFonts) return kReadFontCount;
    return 0;
}

// Adds in 64 bits, since two large 32-bit values would overflow. With dataStart 100, offset 50 and
// length 30 the file needs at least 180 bytes. Length 0 is refused because it would mark a
// resident page in memory.
bool liesWithin(const SectionEntry& entry, const FormHeader& header, std::int64_t fileSize) {
    return header.dataStart >= 0 && entry.offset >= 0 && entry.length > 0 &&
           std::int64_t{header.dataStart} + entry.offset + entry.length <= fileSize;
}

// Places in the work file, one behind the other, between the pages that stand there already.
class WorkFileRoom {
  public:
    // Resident pages have length 0 and occupy nothing. The rest is sorted by place because take()
    // only walks forward.
    explicit WorkFileRoom(const FormModel& form) {
        for (const SectionEntry& entry : form.directory)
            if (entry.length > 0)
                taken_.emplace_back(std::int64_t{form.header.dataStart} + entry.offset,
                                    entry.length);
        std::ranges::sort(taken_);
    }
    // Moves past each taken stretch that the new page would run into. With 0 to 100 and 150 to 200
    // taken, 40 bytes go to 100, but 60 bytes would reach 160 and go to 200. A gap once passed is
    // not tried again.
    std::int64_t take(std::int64_t size) {
        for (; next_ < taken_.size() && taken_[next_].first < end_ + size; ++next_)
            end_ = std::max(end_, taken_[next_].first + taken_[next_].second);
        return std::exchange(end_, end_ + size);
    }

  private:
    std::vector<std::pair<std::int64_t, std::int64_t>> taken_;  // place and length
    std::size_t next_ = 0;
    std::int64_t end_ = 0;
};

// The form of a document steps aside for another one, and comes back unless that one is kept. The
// new one begins with its fonts, whose numbers stay.
class FormAside {
  public:
    // Old and new form share one work file, which is why new pages must be kept off the places of
    // the old ones until the old form is given up.
    explicit FormAside(FormDocument& document) : document_(document) {
        FormModel form;
        form.fontTable = document.form.fontTable;
        PageStore pages;
        pages.workFilePath = document.pages.workFilePath;
        pages.workFile = document.pages.workFile;
        std::swap(document.form, form);
        std::swap(document.pages, pages);
        form_ = std::move(form);
        pages_ = std::move(pages);
    }
    // Runs on each early return of openDocument, so a failed load needs no cleanup of its own
    // there.
    ~FormAside() {
        if (kept_) return;
        document_.form = std::move(form_);
        document_.pages = std::move(pages_);
    }
    // A copy would put the old form back a second time.
    FormAside(const FormAside&) = delete;
    FormAside& operator=(const FormAside&) = delete;

    const FormModel& form() const { return form_; }
    void drop() { kept_ = true; }

  private:
    FormDocument& document_;
    FormModel form_;
    PageStore pages_;
    bool kept_ = false;
};

// Copies all pages but the first to the work file, with the document's font numbers and in the
// newest layout. damaged: one of them cannot be read, and goes along as it is, or a
// grid cannot take its fonts.
bool copyPages(FormDocument& document, FormSource& source, const FontRemap& remap,
               FormFileSource& work, WorkFileRoom room, bool& damaged) {
    FormModel& form = document.form;
    const std::int16_t version = form.header.version;
    // From here on the entries hold places counted from the start of the work file, so the form's
    // own dataStart becomes 0. The old value is still needed to find the pages in the source.
    const std::int64_t dataStart = std::exchange(form.header.dataStart, 0);
    // Bytes can be copied unchanged only if no font number changes and the version already stores
    // all kinds of records.
    const bool asTheyAre = remap.empty() && storedSizes(version).kinds == kKindCount;
    std::vector<std::byte> page;
    // Starts at 1 because loadForm has already put the first page in memory.
    for (std::size_t i = 1; i < form.directory.size(); ++i) {
        SectionEntry& entry = form.directory[i];
        SectionSlot section;
        const bool readable = readSection(source, version, dataStart + entry.offset, entry.length,
                                          section) == SectionError::kNone;
        damaged |= !readable;
        if (readable && !asTheyAre) {
            damaged |= !remapFonts(section, remap);
            page = storedSection(section, document.storedVersion());
        } else {
            page.resize(entry.length);
            if (!source.read(dataStart + entry.offset, page.data(), page.size())) return false;
        }
        const auto size = static_cast<std::int64_t>(page.size());
        const std::int64_t place = room.take(size);
        // The directory holds 32-bit places, so a page that would end beyond that range is
        // refused.
        if (place + size > std::numeric_limits<std::int32_t>::max() || !work.write(place, page))
            return false;
        entry.offset = static_cast<std::int32_t>(place);
        entry.length = static_cast<std::int32_t>(size);
    }
    return true;
}

// Into a document whose own form stands aside.
std::int32_t loadForm(FormDocument& document, FormSource& source, const FormModel& old,
                      bool& damaged) {
    FormModel& form = document.form;
    FormFileSource* const work = openWorkFile(document);
    if (!work) return kReadCopyOrFirstPage;
    if (!readSectionDirectory(source, form.header, form.directory)) return kReadDirectory;
    std::vector<FontEntry> fonts;
    if (!readFontTable(source, form.header, fonts)) return kReadFontTable;
    // Checks the whole directory before a page is read or the fonts are merged.
    for (const SectionEntry& entry : form.directory)
        if (!liesWithin(entry, form.header, source.size())) return kReadDirectory;
    // Merging adds to the fonts the form began with, and the result is the growth: 10 known fonts
    // and 12 afterwards give 2.
    const std::size_t knownFonts = form.fontTable.size();
    const FontRemap remap = mergeFontTable(document, fonts);

    SectionEntry& first = form.directory[0];
    const std::int64_t firstPage = std::int64_t{form.header.dataStart} + first.offset;
    if (readSection(source, form.header.version, firstPage, first.length, form.section()) !=
        SectionError::kNone)
        return kReadCopyOrFirstPage;
    damaged |= !remapFonts(form.section(), remap);
    // Turns the entry into that of a resident page in slot 0. Its place in the source has been
    // used by now.
    first.offset = 0;
    first.length = 0;
    document.pages.inUse[0] = true;
    // The room is measured by the old form, whose pages must survive in case this load fails.
    if (!copyPages(document, source, remap, *work, WorkFileRoom(old), damaged)) return kReadPages;
    return static_cast<std::int32_t>(form.fontTable.size() - knownFonts);
}

// The pages of a form as they will stand in the file: bytes of the resident ones, places of the
// others, and a directory that names where each goes.
struct Layout {
    std::vector<SectionEntry> directory;
    std::vector<std::vector<std::byte>> resident;  // empty for a page in the work file
};

// A page's offset is the sum of the lengths before it: lengths 300, 200 and 500 give 0, 300 and
// 500. The sum is checked after each page, so the next offset fits into 32 bits.
bool layOut(FormDocument& document, Layout& layout) {
    const FormModel& form = document.form;
    layout.directory = form.directory;
    layout.resident.resize(form.directory.size());
    std::int64_t offset = 0;
    for (std::size_t i = 0; i < form.directory.size(); ++i) {
        SectionEntry& entry = layout.directory[i];
        if (entry.length == 0) {
            // There are only slots 0 and 1, so another number cannot name a resident page.
            if (entry.offset < 0 || entry.offset > 1) return false;
            layout.resident[i] =
                storedSection(document.slot(entry.offset), document.storedVersion());
            entry.length = static_cast<std::int32_t>(layout.resident[i].size());
        }
        entry.offset = static_cast<std::int32_t>(offset);
        offset += entry.length;
        if (offset > std::numeric_limits<std::int32_t>::max()) return false;
    }
    return true;
}

}  // namespace

std::int32_t openDocument(FormDocument& document, std::string_view path, bool& readOnly) {
    readOnly = platform::isReadOnly(path);
    FormFileSource source(path);
    // Pages go to the work file while the form is read.
    if (!source || platform::isSameFile(path, document.pages.workFilePath))
        return kReadCopyOrFirstPage;
    FormHeader header;
    if (!readFormHeader(source, header)) return kReadShortHeader;
    if (const std::int32_t error = checkHeader(header)) return error;

    FormAside old(document);
    document.form.header = header;
    // readOnly also serves as the mark for damage, so a form with an unreadable page opens as
    // read-only even if its file can be written.
    const std::int32_t result = loadForm(document, source, old.form(), readOnly);
    if (result < 0) return result;
    old.drop();
    document.openedAs = path;
    // Kept beside the name as given, so that a later save under the same name goes to the place
    // found now.
    document.foundAt = platform::resolvePath(path);
    // The undo steps and the begun polygon belong to the former form.
    document.designer.resetUndo();
    document.designer.polygon = {};
    formOpened(document);
    return result;
}

std::int32_t saveDocument(FormDocument& document, std::string_view path) {
    FormModel& form = document.form;
    if (form.directory.empty()) return kWriteDirectory;
    // Pages are read from the work file during the save, so it cannot be the target too.
    if (platform::isSameFile(path, document.pages.workFilePath)) return kWriteCreate;
    document.dropEffects();
    // Both slots are prepared before the fonts are collected and the pages laid out, so that both
    // see the same final records.
    for (std::int32_t slot : {0, 1}) prepareToStore(document, slot);
    const std::vector<FontEntry> fonts = usedFontEntries(document);
    Layout layout;
    if (!layOut(document, layout)) return kWriteResidentPage;

    FormHeader header = form.header;
    header.magic = kFormMagic;
    header.version = document.storedVersion();
    header.sectionCount = static_cast<std::int32_t>(form.directory.size());
    header.fontCount = static_cast<std::int32_t>(fonts.size());
    header.checkValue = formCheckValue(header);
    if (!form.isVariableLength()) header.page = {};
    const std::size_t headerBytes = storedSizes(header.version).headerBytes;
    // The pages follow header, directory and fonts: 200 + 24 + 400 bytes would put the first one
    // at 624.
    header.dataStart = static_cast<std::int32_t>(headerBytes + asBytes(layout.directory).size() +
                                                 asBytes(fonts).size());

    platform::FileReplacer file(path == document.openedAs ? document.foundAt : path);
    if (!file) return kWriteCreate;
    const auto write = [&](std::span<const std::byte> bytes) {
        return file.write(bytes.data(), bytes.size());
    };
    // Only as much of the header is written as its version stores.
    if (!write(std::as_bytes(std::span(&header, 1)).first(headerBytes))) return kWriteHeader;
    if (!write(asBytes(layout.directory))) return kWriteDirectory;
    if (!write(asBytes(fonts))) return kWriteFontTable;

    FormFileSource* const work = openWorkFile(document);
    for (std::size_t i = 0; i < form.directory.size(); ++i) {
        // Takes the place in the work file from the form's own directory, since the layout's
        // entries already name places in the new file.
        const SectionEntry& entry = form.directory[i];
        if (entry.length == 0) {
            if (!write(layout.resident[i])) return kWriteResidentPage;
            continue;
        }
        // A missing work file matters only once a page has to come from it, so a form with only
        // resident pages can still be saved.
        if (!work) return kWriteNoWorkFile;
        std::vector<std::byte> page(entry.length);
        if (!work->read(std::int64_t{form.header.dataStart} + entry.offset, page.data(),
                        page.size()))
            return kWriteReadPage;
        FormMemorySource stored(page);
        SectionSlot readable;
        // Decoded only as a test, and the result is dropped. The bytes go out as they stand, and a
        // page that cannot be read stops the save before the commit.
        if (readSection(stored, document.storedVersion(), 0, entry.length, readable) !=
            SectionError::kNone)
            return kWriteReadPage;
        if (!write(page)) return kWriteStoredPage;
    }
    if (!file.commit()) return kWriteReplace;
    // Must be taken before the new header replaces it, because the answer depends on the version
    // the form had.
    const std::int16_t oldVersion = form.header.version;
    header.dataStart = form.header.dataStart;  // of the work file, which stays
    form.header = header;
    return oldVersion <= 500 ? kWroteOldForm : 0;
}

}  // namespace ox
