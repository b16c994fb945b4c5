#include "platform/print/trays.h"

#include <algorithm>

namespace platform::inline oxlayer {

namespace {

struct KnownTray {
    const char* keyword;
    std::int16_t code;  // 0: numbered in the printer's order
    const char* name;
};

constexpr KnownTray kKnownTrays[] = {
    {"auto", 7, "自動選択"},
    {"manual", 4, "手差し"},
    {"by-pass-tray", 4, "手差し"},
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

// The first three have numbers of their own, further ones those that are free for drivers.
std::int16_t codeOfNth(int number) {
    constexpr int kFirstOfDriver = 256;
    return static_cast<std::int16_t>(number <= 3 ? number : kFirstOfDriver + number);
}

}  // namespace

std::vector<Tray> numberedTrays(const std::vector<std::string>& keywords) {
    std::vector<Tray> trays;
    int number = 0;
    for (const std::string& keyword : keywords) {
        const KnownTray* const tray = trayOf(keyword);
        trays.push_back({tray && tray->code ? tray->code : codeOfNth(++number), keyword});
    }
    return trays;
}

std::string trayName(const Tray& tray) {
    constexpr std::string_view kNumbered = "tray-";
    if (const KnownTray* const found = trayOf(tray.keyword)) return found->name;
    return tray.keyword.starts_with(kNumbered) ? "トレイ " + tray.keyword.substr(kNumbered.size())
                                               : tray.keyword;
}

}  // namespace platform::inline oxlayer
