#include "engine/form/section_writer.h"

#include "engine/form/form_versions.h"

namespace ox {

std::vector<std::byte> storedSection(const SectionSlot& section, std::int32_t version) {
    const StoredSizes sizes = storedSizes(version);
    SectionHeader header = section.header;
    for (std::int32_t kind = 0; kind < kKindCount; ++kind) header.count[kind] = section.count(kind);
    std::vector<std::byte> stored = packSectionHeader(version, header);
    for (std::int32_t kind = 0; kind < sizes.kinds; ++kind) {
        const auto records = section.bytes(kind);
        stored.insert(stored.end(), records.begin(), records.end());
    }
    return stored;
}

}  // namespace ox
