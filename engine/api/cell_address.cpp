/*
 * Splits a cell name at its first "@" into the grid and the numbers after R and C. Text without
 * "@" is a grid name as a whole, and a part that is missing or has no digits stays 0. The grid is
 * a view into the caller's text, which must outlive the address.
 */
#include "engine/api/cell_address.h"

#include "platform/codepage.h"

namespace ox {

std::optional<CellAddress> parseCellAddress(std::string_view text) {
    std::size_t at = 0;  // some characters have an "@" as their second byte
    while (at < text.size() && text[at] != '@') at += platform::firstCharLength(text.substr(at));
    CellAddress address{text.substr(0, at)};
    if (at == text.size()) return address;
    std::int32_t* part = nullptr;
    std::int32_t digits = 0;
    for (const char c : text.substr(at + 1)) {
        std::int32_t* const named = c == 'R' || c == 'r'   ? &address.row
                                    : c == 'C' || c == 'c' ? &address.column
                                                           : nullptr;
        if (named) {
            if (named == part) return std::nullopt;
            part = named;
            *part = 0;
            // Counted anew for each part: at most nine digits are accepted, so the number fits
            // into 32 bits.
            digits = 0;
        } else if (part && c >= '0' && c <= '9' && ++digits < 10) {
            *part = *part * 10 + (c - '0');
        } else {
            return std::nullopt;
        }
    }
    return address;
}

}  // namespace ox
