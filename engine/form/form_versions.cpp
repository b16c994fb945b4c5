/*
 * Converts headers between their stored sizes and the layouts in memory. storedSizes picks the
 * sizes by version; unpacking starts from a zeroed header and copies what the version stores, so
 * fields it lacks stay 0 unless set afterwards. One mapping of section header ranges serves both
 * unpacking and packing, which keeps the two directions in step.
 */
#include "engine/form/form_versions.h"

#include <algorithm>
#include <cstring>

#include "engine/form/form_model.h"

namespace ox {
namespace {

constexpr std::size_t kCountsAndRest = offsetof(SectionHeader, page);
constexpr std::size_t kOldCounts = kFirstGenerationKindCount * sizeof(std::int32_t);
constexpr std::size_t kShortHeaderTexts = 392;  // what a 416-byte header holds in place

// Copies between a stored section header and the one in memory, whichever way move goes.
template <class Move>
void mapSectionHeader(std::int32_t version, std::size_t storedBytes, Move&& move) {
    // Tested first, because this version also has all kinds of arrays and would match the next
    // case. It stores no page parameters, so the height follows the counts directly.
    if (version == kVariableFormVersion) {
        move(0, 0, kCountsAndRest);
        move(kCountsAndRest, offsetof(SectionHeader, labelHeight), sizeof(std::int32_t));
    } else if (storedSizes(version).kinds == kKindCount) {
        move(0, 0, sizeof(SectionHeader));
    } else {
        move(0, 0, kOldCounts);
        // The shorter count array ends earlier in the file than in memory, so the rest moves to
        // where the page begins; on reading, the counts of the later kinds stay 0.
        move(kOldCounts, kCountsAndRest, storedBytes - kOldCounts);
    }
}

// A text that fills its field in the file loses the last byte, so that reading it as a C string
// stops inside the field.
void endTexts(FormHeader& header) {
    header.title[sizeof header.title - 1] = 0;
    header.creator[sizeof header.creator - 1] = 0;
    header.comment[sizeof header.comment - 1] = 0;
    header.lineHeadKinsoku[sizeof header.lineHeadKinsoku - 1] = 0;
    header.lineEndKinsoku[sizeof header.lineEndKinsoku - 1] = 0;
}

}  // namespace

StoredSizes storedSizes(std::int32_t version) {
    if (version == kVariableFormVersion) return {672, 88, 0, kKindCount};
    if (version >= 701) return {636, 1224, 0, kKindCount};
    if (version >= 501) return {616, 1184, 0, kFirstGenerationKindCount};
    if (version >= 201) return {616, 92, 0, kFirstGenerationKindCount};
    return {416, 92, version == kOldestFormat ? 20 : 0, kFirstGenerationKindCount};
}

bool isKnownFormVersion(std::int32_t version) {
    constexpr std::int32_t kVersions[] = {101, 201, 501, 701, 801, 901};
    return std::ranges::find(kVersions, version) != std::end(kVersions);
}

FormHeader unpackFormHeader(std::span<const std::byte> stored) {
    FormHeader header{};
    auto* bytes = reinterpret_cast<std::byte*>(&header);
    if (stored.size() <= 416) {
        std::memcpy(bytes, stored.data(), kShortHeaderTexts);
        // The last 24 of 416 bytes begin with the section count at offset 392, which lies further
        // back in memory.
        std::memcpy(bytes + offsetof(FormHeader, sectionCount), stored.data() + kShortHeaderTexts,
                    stored.size() - kShortHeaderTexts);
    } else {
        std::memcpy(bytes, stored.data(), std::min(stored.size(), sizeof header));
    }
    if (stored.size() <= 616) header.highSpeedPrint = 1;
    endTexts(header);
    return header;
}

SectionHeader unpackSectionHeader(std::int32_t version, std::span<const std::byte> stored) {
    SectionHeader header{};
    mapSectionHeader(version, stored.size(), [&](std::size_t in, std::size_t at, std::size_t size) {
        std::memcpy(reinterpret_cast<std::byte*>(&header) + at, stored.data() + in, size);
    });
    header.sectionNameEnd = 0;
    header.formQueryEnd = 0;
    return header;
}

std::vector<std::byte> packSectionHeader(std::int32_t version, const SectionHeader& header) {
    const StoredSizes sizes = storedSizes(version);
    std::vector<std::byte> stored(sizes.sectionHeaderBytes);
    mapSectionHeader(version, stored.size(), [&](std::size_t in, std::size_t at, std::size_t size) {
        std::memcpy(stored.data() + in, reinterpret_cast<const std::byte*>(&header) + at, size);
    });
    // The added padding is zeros; only version 100 has some, 20 bytes.
    stored.resize(sizes.sectionHeaderBytes + sizes.paddingBytes);
    return stored;
}

}  // namespace ox
