#include "designer-engine/form_conversion.h"

#include <limits>
#include <span>
#include <vector>

#include "designer-engine/second_generation.h"
#include "engine/form/form_check_value.h"
#include "engine/form/form_file_source.h"
#include "engine/form/form_reader.h"
#include "engine/form/form_versions.h"
#include "engine/form/section_writer.h"
#include "platform/files.h"

namespace ox {
namespace {

constexpr std::int32_t kFirstNewVersion = 502;

template <RecordKind kind, class Convert>
void convertKind(SectionSlot& section, Convert&& convert) {
    constexpr auto kNewKind = static_cast<RecordKind>(kind + kGenerationStep);
    section.reserve(kNewKind, section.count(kind));
    for (const auto& old : section.records<kind>()) {
        const auto record = convert(old);
        section.append(kNewKind, &record, 1);
    }
    section.resize(kind, 0);
}

std::int32_t sectionError(SectionError error, std::int32_t version) {
    if (error != SectionError::kShortHeader) return kConvertRecords;
    return version < 501 ? kConvertShortSection : kConvertShortSection501;
}

}  // namespace

std::int32_t formFileVersion(std::string_view path) {
    FormFileSource file(path);
    if (!file) return -1;
    std::int16_t start[2];
    return file.read(0, start, sizeof start) ? start[1] : -2;
}

std::int32_t formFilePasswordCheck(std::string_view path) {
    constexpr std::size_t kHeaderBytes = 636;
    FormFileSource file(path);
    std::int32_t check = 0;
    std::int16_t start[2];
    if (!file || file.size() < std::int64_t{kHeaderBytes} || !file.read(0, start, sizeof start) ||
        !isKnownFormVersion(start[1]))
        return 0;
    return file.read(offsetof(FormHeader, passwordCheck), &check, sizeof check) ? check : 0;
}

void convertSection(SectionSlot& section, bool characterFill) {
    const auto shape = [](const auto& old) { return secondGeneration(old); };
    const auto letters = [&](const auto& old) { return secondGeneration(old, characterFill); };
    convertKind<LINE>(section, shape);
    convertKind<BOX>(section, shape);
    convertKind<CIRCLE>(section, shape);
    convertKind<ARC>(section, shape);
    convertKind<POLYGON>(section, shape);
    convertKind<TEXT>(section, letters);
    convertKind<DATA>(section, letters);
    for (DrawListEntry& entry : section.records<DRAW_LIST>())
        entry.obj = static_cast<std::int16_t>(secondGenerationKind(entry.obj));
    for (GroupRecord& group : section.records<GROUP>())
        for (std::int16_t& kind : group.memberKinds)
            kind = static_cast<std::int16_t>(secondGenerationKind(kind));
}

std::int32_t convertOldForm(std::string_view oldPath, std::string_view newPath) {
    FormFileSource old(oldPath);
    if (!old) return kConvertOpen;
    if (platform::isSameFile(oldPath, newPath)) return kConvertCreate;
    const std::int32_t storedVersion = formFileVersion(oldPath);
    if (storedVersion < 0) return kConvertShortStart;
    FormHeader header;
    if (!readFormHeader(old, header))
        return storedSizes(storedVersion).headerBytes > 416 ? kConvertShortLongHeader
                                                            : kConvertShortHeader;
    const std::int32_t version = header.version;
    if (version >= kFirstNewVersion || (version != kOldestFormat && !isKnownFormVersion(version)))
        return kConvertVersion;

    std::vector<SectionEntry> directory;
    std::vector<FontEntry> fonts;
    if (header.sectionCount < 1 || header.sectionCount > kMaxSections ||
        !readSectionDirectory(old, header, directory))
        return kConvertDirectory;
    if (header.fontCount < 0 || header.fontCount > kMaxFonts || !readFontTable(old, header, fonts))
        return kConvertFonts;

    std::vector<std::byte> sections;
    for (SectionEntry& entry : directory) {
        SectionSlot section;
        const std::int64_t position = std::int64_t{header.dataStart} + entry.offset;
        const SectionError error = readSection(old, version, position, entry.length, section);
        if (error != SectionError::kNone) return sectionError(error, version);
        convertSection(section, header.characterFill != 0);
        const std::vector<std::byte> stored = storedSection(section, kFixedFormVersion);
        if (sections.size() + stored.size() > std::numeric_limits<std::int32_t>::max())
            return kConvertWriteSections;
        entry.offset = static_cast<std::int32_t>(sections.size());
        entry.length = static_cast<std::int32_t>(stored.size());
        sections.insert(sections.end(), stored.begin(), stored.end());
    }

    const std::size_t headerBytes = storedSizes(kFixedFormVersion).headerBytes;
    const auto directoryBytes = std::as_bytes(std::span(directory));
    const auto fontBytes = std::as_bytes(std::span(fonts));
    header.magic = kFormMagic;
    header.version = kFixedFormVersion;
    header.highSpeedPrint = 1;
    header.dataStart =
        static_cast<std::int32_t>(headerBytes + directoryBytes.size() + fontBytes.size());
    header.checkValue = formCheckValue(header);

    platform::FileReplacer file(newPath);
    if (!file) return kConvertCreate;
    const auto write = [&](std::span<const std::byte> bytes) {
        return file.write(bytes.data(), bytes.size());
    };
    if (!write(std::as_bytes(std::span(&header, 1)).first(headerBytes))) return kConvertWriteHeader;
    if (!write(directoryBytes)) return kConvertWriteDirectory;
    if (!write(fontBytes)) return kConvertWriteFonts;
    if (!write(sections)) return kConvertWriteSections;
    return file.commit() ? 0 : kConvertReplace;
}

}  // namespace ox
