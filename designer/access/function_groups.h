// The functions of Access queries by what they are about. Operators and all others stand in
// functions.cpp.
#pragma once

#include <cstdint>
#include <span>

#include "designer/access/value.h"

namespace designer {

struct AccessFunction {
    const char* name;  // in capitals
    int least;         // arguments
    int most;
    AccessValue (*run)(std::span<const AccessValue> arguments);
    // Else Null in any argument gives Null, and so does an empty text that it cannot do with.
    bool takesNull = false;
    bool changes = false;  // with the time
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

// Where weeks begin: 1 Sunday to 7 Saturday. 0 leaves it to the system, where it is Sunday.
inline int firstDayAt(Arguments all, std::size_t place) {
    const std::int64_t day = wholeAt(all, place, 0);
    if (day < 0 || day > 7) refuse();
    return day == 0 ? 1 : static_cast<int>(day);
}

// A text as searches see it, with one form for every letter case, width and kind of kana. ｶﾞ is ガ
// if its signs are joined, else カ゛ and as long as before. Letters and signs are in full width, so
// none of them means anything to QRegularExpression.
QString searchable(QString text, bool joined = true);

}  // namespace designer
