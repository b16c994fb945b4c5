#include "designer-engine/font_list.h"

#include <unordered_set>

#include "engine/form/cut_text.h"
#include "engine/output/context.h"
#include "platform/font.h"

namespace ox {

void addSystemFonts(FormDocument& document, std::string_view others) {
    FormModel& form = document.form;
    std::unordered_set<std::string> names;
    for (const FontEntry& font : form.fontTable) names.insert(font.faceName);
    const auto add = [&](std::string_view face, bool trueType, std::uint8_t pitchAndFamily,
                         std::uint8_t charSet) {
        FontEntry entry{};
        storeText(entry.faceName, face);
        if (!names.insert(entry.faceName).second) return;
        entry.fontId = static_cast<std::int16_t>(form.fontTable.size());
        entry.trueType = trueType;
        entry.faceLength = static_cast<std::int16_t>(std::string_view(entry.faceName).size());
        entry.pitchAndFamily = pitchAndFamily;
        entry.charSet = charSet;
        form.fontTable.push_back(entry);
    };
    for (const platform::HDC dc : {document.designer.referenceDc, document.context.windowDc}) {
        if (!dc) continue;
        platform::EnumFontFamiliesA(dc, nullptr,
                                    [&](const platform::LOGFONT& font,
                                        const platform::TEXTMETRIC* metrics, std::uint32_t type) {
                                        if (metrics)
                                            add(font.lfFaceName, type & platform::TRUETYPE_FONTTYPE,
                                                font.lfPitchAndFamily, font.lfCharSet);
                                        return 1;
                                    });
    }
    while (!others.empty()) {
        const std::size_t end = std::min(others.find(','), others.size());
        if (end == 0) break;
        add(others.substr(0, end), false, 0, platform::DEFAULT_CHARSET);
        others.remove_prefix(std::min(end + 1, others.size()));
    }
    form.header.fontCount = static_cast<std::int32_t>(form.fontTable.size());
}

std::string fontNames(const FormModel& form) {
    std::string names;
    for (const FontEntry& font : form.fontTable)
        names.append(font.trueType ? "" : "-").append(font.faceName).append(",");
    return names;
}

std::string newestFontNames(const FormModel& form, std::size_t count) {
    std::string names;
    for (std::size_t i = form.fontTable.size() - count; i < form.fontTable.size(); ++i)
        names.append(form.fontTable[i].faceName).append(",");
    return names;
}

}  // namespace ox
