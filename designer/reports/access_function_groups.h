// The functions of Access queries by what they are about. Operators and all others stand in
// access_functions.cpp.
#pragma once

#include <cstdint>
#include <span>

#include "designer/reports/access_value.h"

namespace designer {

struct AccessFunction {
    const char* name;  // in capitals
    int least;         // arguments
    int most;
    AccessValue (*run)(std::span<const AccessValue> arguments);
    bool takesNull = false;  // else Null in any argument gives Null
    bool changes = false;    // with the time
};

std::span<const AccessFunction> accessTextFunctions();
std::span<const AccessFunction> accessDateFunctions();

// What they are written with.

using Arguments = std::span<const AccessValue>;

inline const QString kBadArgument =
    QStringLiteral("プロシージャの呼び出し、または引数が不正です。");

[[noreturn]] inline void refuse(const QString& reason = kBadArgument) {
    throw AccessError(reason);
}

// An argument that may be left out.
inline std::int64_t wholeAt(Arguments all, std::size_t place, std::int64_t otherwise) {
    return place < all.size() ? wholeOf(all[place]) : otherwise;
}

}  // namespace designer
