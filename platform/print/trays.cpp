/*
 * Turns a print service's tray names into the numbers that settings hold, and into names for
 * people. Both functions look a keyword up in one table; a code of 0 there, as for a keyword it
 * lacks, means that the tray is numbered by its place in the printer's list. The offered numbers
 * stand before the earlier ones in the result, so a search from its front prefers them.
 */
#include "platform/print/trays.h"

#include <algorithm>
#include <utility>

namespace platform::inline oxlayer {

namespace {

struct KnownTray {
    const char* keyword;
    std::int16_t code;  // 0: numbered in the printer's order
    const char* name;
    bool isCounted = false;  // as a cassette, in earlier numbers
};

constexpr std::int16_t kByHand = 4;
constexpr int kSecondByHand = 512;

constexpr KnownTray kKnownTrays[] = {
    {"auto", 7, "自動選択"},
    {"manual", kByHand, "手差し"},
    {"by-pass-tray", kByHand, "手差し"},
    {"bypass", kByHand, "手差し", true},
    {"bypass-tray", kByHand, "手差し", true},
    {"manual-feed", kByHand, "手差し", true},
    {"mf-1", kByHand, "手差し", true},
    {"mpt", kByHand, "手差し", true},
    {"multi-tray", kByHand, "手差し", true},
    {"one-multi", kByHand, "手差し", true},
    {"envelope", 5, "封筒"},
    {"large-capacity", 11, "大容量"},
    {"top", 0, "上段"},
    {"middle", 0, "中段"},
    {"bottom", 0, "下段"},
    {"main", 0, "標準トレイ"},
    {"alternate", 0, "予備トレイ"},
};

const KnownTray* trayOf(const std::string& keyword) {
    const auto found = std::find_if(std::begin(kKnownTrays), std::end(kKnownTrays),
                                    [&](const KnownTray& tray) { return keyword == tray.keyword; });
    return found == std::end(kKnownTrays) ? nullptr : found;
}

}  // namespace

std::vector<Tray> numberedTrays(const std::vector<std::string>& keywords) {
    constexpr int kOfEveryPrinter = 3, kFirstOfDriver = 256;
    std::vector<Tray> offered, earlier;
    int place = 0;
    int cassettes = 0;
    int byHand = kByHand;
    for (const std::string& keyword : keywords) {
        const KnownTray* const tray = trayOf(keyword);
        const bool isKnown = tray && tray->code;
        int code = isKnown ? tray->code : 0;
        // `place` also counts the trays by hand marked as counted, `cassettes` does not. For
        // "bypass", "tray-1", "tray-2", "tray-3" the earlier numbers are 1, 2, 3, 260 and the
        // offered ones 4, 1, 2, 260.
        if (!isKnown || tray->isCounted)
            code = ++place <= kOfEveryPrinter ? place : kFirstOfDriver + place;
        earlier.push_back({static_cast<std::int16_t>(code), keyword});
        // The first tray by hand is offered as 4, the next as 512, then 513, so that they stay
        // apart.
        if (isKnown && tray->code == kByHand)
            code = std::exchange(byHand, std::max(byHand + 1, kSecondByHand));
        else if (!isKnown && ++cassettes <= 2)
            code = cassettes;
        offered.push_back({static_cast<std::int16_t>(code), keyword});
    }
    offered.insert(offered.end(), earlier.begin(), earlier.end());
    return offered;
}

std::string trayName(const Tray& tray) {
    constexpr std::string_view kNumbered = "tray-";
    // Must come before the table, which has the same name for all trays by hand: 512 is shown as
    // number 2.
    if (tray.code >= kSecondByHand)
        return "手差し " + std::to_string(tray.code - kSecondByHand + 2);
    if (const KnownTray* const found = trayOf(tray.keyword)) return found->name;
    return tray.keyword.starts_with(kNumbered) ? "トレイ " + tray.keyword.substr(kNumbered.size())
                                               : tray.keyword;
}

}  // namespace platform::inline oxlayer
