/*
 * Writes a date or time by a mask such as yyyy/mm/dd. The value is reduced to its groups of
 * digits, whatever stands between them, and the mask to runs of date letters with their lengths.
 * formatDateText then walks the mask again, copies what is no date letter and puts a field in
 * place of a run. The era depends on the whole date, so it is chosen before the first field is
 * written.
 */
#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

#include "engine/api/field_format.h"
#include "engine/form/era.h"
#include "engine/form/token_list.h"
#include "platform/codepage.h"

namespace ox {
namespace {

// Even a year of nine digits, times 10000, stays far within 64 bits.
constexpr std::size_t kLongestGroup = 9;

// The latest of the caller's eras that has begun, else the official one; none before 1868.
Era eraOf(std::span<const std::string> callerEras, std::int64_t date) {
    Era found;
    for (const std::string& text : callerEras) {
        const std::string_view era = text;
        // A caller's era is a start date of eight digits, then a letter, a short name of two bytes
        // and a name of four, with colons between them. An entry of another shape is passed over.
        if (era.size() != kEraLength || era[8] != ':' || era[10] != ':' || era[13] != ':') continue;
        const std::int64_t start = toNumber(era.substr(0, 8));
        // The latest start wins in whatever order the caller lists the eras; of two with the same
        // start the first stays.
        if (start <= date && start > found.start)
            found = {start, era.substr(9, 1), era.substr(11, 2), era.substr(14, 4)};
    }
    if (found.start) return found;
    // The first era that has begun is taken, so kEras must list the newest first.
    for (const Era& era : kEras)
        if (date >= era.start) return era;
    return found;
}

// The date letter in lower case, or 0.
char dateLetter(char c) {
    const char lower = c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
    return std::string_view("ymdhnsge").find(lower) != std::string_view::npos ? lower : '\0';
}

// Full-width digits are digits.
char digitOf(std::string_view character) {
    const auto last = static_cast<std::uint8_t>(character.back());
    if (character.size() == 1) return last >= '0' && last <= '9' ? character[0] : '\0';
    constexpr std::uint8_t kLead = 0x82, kZero = 0x4F;
    // The second byte runs from 0x4F for 0 to 0x58 for 9.
    const bool isDigit =
        static_cast<std::uint8_t>(character[0]) == kLead && last >= kZero && last <= kZero + 9;
    return isDigit ? static_cast<char>('0' + last - kZero) : '\0';
}

// The first six groups of digits.
std::vector<std::string> readDate(std::string_view value) {
    std::vector<std::string> groups;
    bool open = false;
    while (!value.empty()) {
        const std::string_view character = value.substr(0, platform::firstCharLength(value));
        const char c = digitOf(character);
        value.remove_prefix(character.size());
        if (!c) {
            open = false;
            continue;
        }
        // A longer row of digits is split, not refused: ten digits give a group of nine and a
        // group of one.
        if (!open || groups.back().size() == kLongestGroup) {
            if (groups.size() == 6) break;
            groups.emplace_back();
        }
        groups.back() += c;
        open = true;
    }
    constexpr std::size_t kWholeDate = 8;  // yyyymmdd
    // "20260401" becomes "2026", "04" and "01", and groups that follow, such as a time, move back
    // by two. Full-width digits are single bytes by now, so the size counts digits.
    if (!groups.empty() && groups[0].size() == kWholeDate) {
        const std::string day = groups[0];
        groups.insert(groups.begin() + 1, {day.substr(4, 2), day.substr(6)});
        groups[0].resize(4);
    }
    return groups;
}

// The date letters of a mask, each run of one once.
struct LetterRun {
    char letter;
    std::size_t length;
};
std::vector<LetterRun> letterRuns(std::string_view mask) {
    std::vector<LetterRun> runs;
    char current = 0;
    while (!mask.empty()) {
        const std::size_t length = platform::firstCharLength(mask);
        // The second byte of a two-byte character can have the code of a letter, so only single
        // bytes are looked up.
        const char letter = length == 1 ? dateLetter(mask[0]) : '\0';
        mask.remove_prefix(length);
        if (letter && letter != current) runs.push_back({letter, 0});
        if (letter) ++runs.back().length;
        current = letter;
    }
    return runs;
}

// Fills up but does not cut: "4" in width 2 gives "04", while "2026" in width 2 stays "2026".
std::string padded(std::string digits, std::size_t width) {
    if (digits.size() < width) digits.insert(0, width - digits.size(), '0');
    return digits;
}

}  // namespace

std::string formatDateText(std::span<const std::string> eras, std::string_view mask,
                           std::string_view value) {
    std::string out;
    std::vector<std::string> groups = readDate(value);
    // Taken before the groups are resized, since the number of groups found helps to tell a time
    // from a date. With hh:nn and "12:30" there are two runs and two groups, so the hour is group
    // 0; with yyyy/mm/dd hh:nn there are five runs, and it is group 3.
    const std::vector<LetterRun> runs = letterRuns(mask);
    // A short mask with a short value may be a time alone.
    const std::size_t hour = runs.size() <= 4 && groups.size() <= 3 ? 0 : 3;
    // Groups that are missing become empty and are shown as zeros: "2026/4" gives "00" for dd. The
    // highest index used below is hour + 2, at most 5.
    groups.resize(6);
    const std::int64_t year = toNumber(groups[0]);
    const std::int64_t month = toNumber(groups[1]), day = toNumber(groups[2]);
    const std::int64_t date = year * 10000 + month * 100 + day;
    const Era era = eraOf(eras, date);

    const auto field = [&](char letter, std::size_t width) -> std::string {
        switch (letter) {
            case 'y':
                return padded(groups[0], width);
            case 'm':
                return padded(groups[1], width);
            case 'd':
                return padded(groups[2], width);
            case 'h':
                return padded(groups[hour], width);
            case 'n':
                return padded(groups[hour + 1], width);
            case 's':
                return padded(groups[hour + 2], width);
            case 'e':
                return padded(std::to_string(era.start ? era.yearOf(year) : year), width);
            default:
                break;
        }
        // For g the length of the run picks the form: g the letter, gg the short name, ggg the
        // name. A longer run gives nothing.
        const std::array<std::string_view, 4> names = {"", era.letter, era.shortName, era.name};
        return std::string(width < names.size() ? names[width] : "");
    };

    char current = 0;
    std::size_t run = 0;
    while (!mask.empty()) {
        const std::size_t length = platform::firstCharLength(mask);
        const std::string_view character = mask.substr(0, length);
        mask.remove_prefix(length);
        const char letter = length == 1 ? dateLetter(character[0]) : '\0';
        // A single-byte character between two runs does end the first, so yy/yy shows the year
        // twice.
        if (!letter) {
            out += character;
            // A two-byte character does not end a run: YY年YY shows the year once.
            if (length == 1) current = 0;
        } else if (letter != current) {
            out += field(letter, run < runs.size() ? runs[run].length : 0);
            ++run;
            current = letter;
        }
    }
    return out;
}

}  // namespace ox
