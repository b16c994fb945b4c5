// The check value of a form file's header, our choice and part of the stored format. It is always
// odd: a stored 100 marks the oldest format, which has no check value.
#pragma once

#include <cstdint>

#include "engine/form/records.h"

namespace ox {

constexpr std::int32_t formCheckValue(const FormHeader& header) {
    std::uint32_t value = 2166136261u;
    for (const std::int32_t field : {std::int32_t{header.magic}, std::int32_t{header.version},
                                     header.sectionCount, header.fontCount})
        value = (value ^ static_cast<std::uint32_t>(field)) * 16777619u;
    return static_cast<std::int32_t>(value | 1);
}

}  // namespace ox
