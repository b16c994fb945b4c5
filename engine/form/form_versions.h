// How each version of the form file stores its headers. In memory there is one form of them,
// FormHeader and SectionHeader; a file of any version is brought to it when read.
//
// 100 is the oldest format, known by the value 100 in place of a check value. Later versions added
// the check value (101), the full header (201), section names and labels (501), second-generation
// objects and switches (701, 801) and variable-length forms (901).
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/form/records.h"

namespace ox {

struct StoredSizes {
    std::int32_t headerBytes;
    std::int32_t sectionHeaderBytes;
    std::int32_t paddingBytes;  // after the section header
    std::int32_t kinds;         // record arrays per section
};

constexpr std::int32_t kOldestFormat = 100;

StoredSizes storedSizes(std::int32_t version);
bool isKnownFormVersion(std::int32_t version);  // those with a check value

// From the stored bytes, storedSizes().headerBytes or sectionHeaderBytes of them, and back.
FormHeader unpackFormHeader(std::span<const std::byte> stored);
SectionHeader unpackSectionHeader(std::int32_t version, std::span<const std::byte> stored);
std::vector<std::byte> packSectionHeader(std::int32_t version, const SectionHeader& header);

}  // namespace ox
