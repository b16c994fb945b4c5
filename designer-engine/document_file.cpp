#include "designer-engine/document_file.h"

#include <algorithm>
#include <limits>

#include "designer-engine/document_pages.h"
#include "designer-engine/document_view.h"
#include "designer-engine/form_fonts.h"
#include "engine/form/form_check_value.h"
#include "engine/form/form_file_source.h"
#include "engine/form/form_layout.h"
#include "engine/form/form_reader.h"
#include "engine/form/section_writer.h"
#include "platform/files.h"

namespace ox {
namespace {

template <class T>
std::span<const std::byte> asBytes(const std::vector<T>& array) {
    return std::as_bytes(std::span(array));
}

// Not synced to the disk as a save is: the user's file is still there.
bool copyToWorkFile(std::string_view path, std::string_view workPath) {
    platform::File from(path, platform::FileMode::Read);
    if (!from) return false;
    platform::File work(workPath, platform::FileMode::Create);
    if (!work) return false;
    std::vector<std::byte> block(1 << 20);
    while (const std::size_t count = from.read(block.data(), block.size()))
        if (work.write(block.data(), count) != count) return false;
    return !from.failed() && work.close();
}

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

bool liesWithin(const SectionEntry& entry, const FormHeader& header, std::int64_t fileSize) {
    return header.dataStart >= 0 && entry.offset >= 0 && entry.length > 0 &&
           std::int64_t{header.dataStart} + entry.offset + entry.length <= fileSize;
}

// Gives every page of the work file the document's font numbers and the newest layout. A page that
// grows moves to the end.
bool updatePages(Document& document, FormFileSource& work, const FontRemap& remap) {
    FormModel& form = document.form;
    const bool oldLayout = formLayout(form.header.version).kinds != kKindCount;
    if (remap.empty() && !oldLayout) return true;
    for (SectionEntry& entry : form.directory) {
        SectionSlot section;
        const std::int64_t position = std::int64_t{form.header.dataStart} + entry.offset;
        if (readSection(work, form.header.version, position, section) != SectionError::kNone)
            return false;
        remapFonts(section, remap);
        const std::vector<std::byte> stored = storedSection(section, document.storedVersion());
        const std::int64_t target =
            static_cast<std::int64_t>(stored.size()) > entry.length ? work.size() : position;
        if (target + static_cast<std::int64_t>(stored.size()) >
            std::numeric_limits<std::int32_t>::max())
            return false;
        if (!work.write(target, stored)) return false;
        entry.offset = static_cast<std::int32_t>(target - form.header.dataStart);
        entry.length = static_cast<std::int32_t>(stored.size());
    }
    return true;
}

std::int32_t loadForm(Document& document, FormFileSource& work) {
    FormModel& form = document.form;
    if (!readSectionDirectory(work, form.header, form.directory)) return kReadDirectory;
    for (const SectionEntry& entry : form.directory)
        if (!liesWithin(entry, form.header, work.size())) return kReadDirectory;
    std::vector<FontEntry> fonts;
    if (!readFontTable(work, form.header, fonts)) return kReadFontTable;

    document.pages.usedFonts.clear();
    const std::size_t knownFonts = form.fontTable.size();
    const FontRemap remap = mergeFontTable(document, fonts);
    if (!updatePages(document, work, remap)) return kReadPages;

    const std::int64_t firstPage = std::int64_t{form.header.dataStart} + form.directory[0].offset;
    if (readSection(work, document.storedVersion(), firstPage, form.section()) !=
        SectionError::kNone)
        return kReadCopyOrFirstPage;
    form.directory[0].offset = 0;
    form.directory[0].length = 0;
    document.pages.inUse[0] = true;
    return static_cast<std::int32_t>(form.fontTable.size() - knownFonts);
}

// The pages of a form as they will stand in the file: bytes of the resident ones, places of the
// others, and a directory that names where each goes.
struct Layout {
    std::vector<SectionEntry> directory;
    std::vector<std::vector<std::byte>> resident;  // empty for a page in the work file
};

bool layOut(Document& document, Layout& layout) {
    const FormModel& form = document.form;
    layout.directory = form.directory;
    layout.resident.resize(form.directory.size());
    std::int64_t offset = 0;
    for (std::size_t i = 0; i < form.directory.size(); ++i) {
        SectionEntry& entry = layout.directory[i];
        if (entry.length == 0) {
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

std::int32_t openDocument(Document& document, std::string_view path, bool& readOnly) {
    const std::string& workPath = document.pages.workFilePath;
    readOnly = platform::isReadOnly(path);
    if (!copyToWorkFile(path, workPath)) return kReadCopyOrFirstPage;
    FormFileSource work(workPath, platform::FileMode::Update);
    if (!work) return kReadNoWorkFile;
    FormHeader header;
    if (!readFormHeader(work, header)) return kReadShortHeader;
    if (const std::int32_t error = checkHeader(header)) return error;

    document.dropPages();
    document.form.header = header;
    const std::int32_t result = loadForm(document, work);
    if (result < 0) {
        document.dropPages();
        return result;
    }
    document.colourMode = header.colourMode != 0;
    document.highSpeedPrint = header.highSpeedPrint == 1;
    document.barcodeSwitch = document.form.barcodeSwitch();
    document.sizeBasedFontWidth = document.form.sizeBasedFontWidth();
    pageTurned(document);
    return result;
}

std::int32_t saveDocument(Document& document, std::string_view path) {
    FormModel& form = document.form;
    document.effectCache.reset();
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
    const std::size_t headerBytes = formLayout(header.version).headerBytes;
    header.dataStart = static_cast<std::int32_t>(headerBytes + asBytes(layout.directory).size() +
                                                 asBytes(fonts).size());

    platform::FileReplacer file(path);
    if (!file) return kWriteCreate;
    const auto write = [&](std::span<const std::byte> bytes) {
        return file.write(bytes.data(), bytes.size());
    };
    if (!write(std::as_bytes(std::span(&header, 1)).first(headerBytes))) return kWriteHeader;
    if (!write(asBytes(layout.directory))) return kWriteDirectory;
    if (!write(asBytes(fonts))) return kWriteFontTable;

    FormFileSource work(document.pages.workFilePath);
    for (std::size_t i = 0; i < form.directory.size(); ++i) {
        const SectionEntry& entry = form.directory[i];
        if (entry.length == 0) {
            if (!write(layout.resident[i])) return kWriteResidentPage;
            continue;
        }
        if (!work) return kWriteNoWorkFile;
        std::vector<std::byte> page(entry.length);
        if (!work.read(std::int64_t{form.header.dataStart} + entry.offset, page.data(),
                       page.size()))
            return kWriteReadPage;
        if (!write(page)) return kWriteStoredPage;
    }
    if (!file.commit()) return kWriteReplace;
    const std::int16_t oldVersion = form.header.version;
    header.dataStart = form.header.dataStart;  // of the work file, which stays
    form.header = header;
    return oldVersion <= 500 ? kWroteOldForm : 0;
}

}  // namespace ox
