/*
 * Turns the bytes of a form file into header, directory, fonts and sections. The header comes
 * first, since its version fixes the stored sizes and its counts locate the directory, which
 * follows it directly, and the font table behind that. A section is found by the header's data
 * start plus the offset in its directory entry. It is built, checked and repaired in a local slot
 * before it replaces the caller's.
 */
#include "engine/form/form_reader.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "engine/form/form_check_value.h"
#include "engine/form/form_versions.h"
#include "engine/form/section_check.h"

namespace ox {
namespace {

struct FileStart {
    std::int16_t magic;
    std::int16_t version;
    std::int32_t checkValue;
};

template <class T>
bool readArray(FormSource& source, std::int64_t position, std::int32_t count,
               std::vector<T>& array) {
    // The size is compared before the resize, so a damaged count fails here instead of asking for
    // gigabytes of memory. The product is taken in 64 bits because a 32-bit count times the
    // element size can overflow.
    if (count < 0 || std::int64_t{count} * std::int64_t{sizeof(T)} > source.size()) return false;
    array.resize(count);
    return source.read(position, array.data(), array.size() * sizeof(T));
}

std::int64_t directoryPosition(const FormHeader& header) {
    return storedSizes(header.version).headerBytes;
}

}  // namespace

bool readFormHeader(FormSource& source, FormHeader& header) {
    FileStart start;
    if (!source.read(0, &start, sizeof start)) return false;
    const bool oldest = start.checkValue == kOldestFormat;
    // An unknown version is read like the oldest ones, so that its check can refuse it.
    const std::int32_t version =
        oldest || !isKnownFormVersion(start.version) ? kOldestFormat : start.version;
    std::array<std::byte, sizeof(FormHeader)> stored;
    const std::size_t bytes = storedSizes(version).headerBytes;
    if (!source.read(0, stored.data(), bytes)) return false;
    header = unpackFormHeader({stored.data(), bytes});
    limitPage(header.page);
    // The version field of such a file was not looked at; 100 makes later calls of storedSizes
    // choose the 416-byte header and the 20 bytes of padding.
    if (oldest) header.version = kOldestFormat;
    return true;
}

HeaderError readRuntimeFormHeader(FormSource& source, FormHeader& header) {
    if (!readFormHeader(source, header)) return HeaderError::kTooShort;
    // The first failed check names the error: a wrong magic number together with an unknown
    // version gives kNotAForm. The counts are bounded here, before they size an array.
    if (header.magic != kFormMagic) return HeaderError::kNotAForm;
    if (!isKnownFormVersion(header.version)) return HeaderError::kUnknownVersion;
    if (header.sectionCount < 1 || header.sectionCount > kMaxSections || header.fontCount < 0 ||
        header.fontCount > kMaxFonts)
        return HeaderError::kNotAForm;
    return header.checkValue == formCheckValue(header) ? HeaderError::kNone
                                                       : HeaderError::kBadCheckValue;
}

bool readSectionDirectory(FormSource& source, const FormHeader& header,
                          std::vector<SectionEntry>& directory) {
    if (!readArray(source, directoryPosition(header), header.sectionCount, directory)) return false;
    // Lets findSectionByKey compare the key as a C string even when the file fills the whole
    // field.
    for (SectionEntry& entry : directory) entry.pageKey[sizeof entry.pageKey - 1] = 0;
    return true;
}

bool readFontTable(FormSource& source, const FormHeader& header, std::vector<FontEntry>& fonts) {
    const std::int64_t position =
        directoryPosition(header) +
        std::int64_t{header.sectionCount} * std::int64_t{sizeof(SectionEntry)};
    if (!readArray(source, position, header.fontCount, fonts)) return false;
    for (FontEntry& font : fonts) font.faceName[sizeof font.faceName - 1] = 0;
    return true;
}

std::vector<FontEntry> indexFontsById(const std::vector<FontEntry>& fonts) {
    std::int32_t highest = -1;
    for (const FontEntry& font : fonts) highest = std::max<std::int32_t>(highest, font.fontId);
    // With ids 7 and 2 the table gets 8 entries; with no font, or only negative ids, highest stays
    // -1 and the table is empty. Of fonts sharing an id, the last in the file wins.
    std::vector<FontEntry> table(highest + 1);
    for (const FontEntry& font : fonts)
        if (font.fontId >= 0) table[font.fontId] = font;
    return table;
}

std::int32_t findSectionByKey(const std::vector<SectionEntry>& directory, std::string_view key) {
    const auto found = std::ranges::find_if(
        directory, [&](const SectionEntry& entry) { return key == entry.pageKey; });
    return found == directory.end() ? 0 : static_cast<std::int32_t>(found - directory.begin()) + 1;
}

SectionError readSection(FormSource& source, std::int32_t version, std::int64_t position,
                         std::int64_t length, SectionSlot& slot) {
    const std::int64_t end = position + length;
    const StoredSizes sizes = storedSizes(version);
    std::array<std::byte, sizeof(SectionHeader)> stored;
    const std::size_t headerBytes = sizes.sectionHeaderBytes;
    if (!source.read(position, stored.data(), headerBytes)) return SectionError::kShortHeader;
    position += headerBytes + sizes.paddingBytes;

    SectionSlot section;
    section.header = unpackSectionHeader(version, {stored.data(), headerBytes});
    for (std::int32_t kind = 0; kind < sizes.kinds; ++kind) {
        const std::int64_t count = section.header.count[kind];
        const std::int64_t bytes = count * recordSizeOfKind(kind);
        // position is where this array begins, so what remains of the source bounds it before
        // memory is taken for it.
        if (count < 0 || bytes > source.size() - position) return SectionError::kShortRecords;
        section.resize(kind, static_cast<std::int32_t>(count));
        const auto records = section.bytes(kind);
        if (!source.read(position, records.data(), records.size()))
            return SectionError::kShortRecords;
        position += records.size();
    }
    // Arrays that end before or after the length in the directory mean that counts and directory
    // disagree.
    if (position != end) return SectionError::kLostRecords;
    section.drawListUsed = section.count(DRAW_LIST);
    // The check comes before the repair, so it sees the section as stored.
    if (hasLostRecords(section)) return SectionError::kLostRecords;
    repairSection(section);
    slot = std::move(section);
    return SectionError::kNone;
}

SectionError readRuntimeSection(FormSource& source, std::int32_t pageNumber, FormModel& form) {
    if (pageNumber < 1 || std::size_t(pageNumber) > form.directory.size())
        return SectionError::kShortHeader;
    const SectionEntry& entry = form.directory[static_cast<std::size_t>(pageNumber) - 1];
    const SectionError error =
        readSection(source, form.header.version, std::int64_t{form.header.dataStart} + entry.offset,
                    entry.length, form.section());
    if (error != SectionError::kNone) return error;
    // Sections of this version store no page parameters; unpacking leaves them zero, and those of
    // the form take their place.
    if (form.isVariableLength()) form.section().header.page = form.header.page;
    form.currentPage = pageNumber;
    return SectionError::kNone;
}

std::int32_t readSectionHeight(FormSource& source, const FormHeader& header,
                               const SectionEntry& entry) {
    std::int32_t height = -1;
    // The height is the last 4 of the section header's 88 bytes, at offset 84, so it can be read
    // without the records.
    const std::int64_t lastWord = storedSizes(kVariableFormVersion).sectionHeaderBytes - 4;
    const std::int64_t position = std::int64_t{header.dataStart} + entry.offset + lastWord;
    return source.read(position, &height, sizeof height) ? height : -1;
}

}  // namespace ox
