#include "designer-engine/form_fonts.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <unordered_set>

#include "engine/form/cut_text.h"
#include "engine/form/field_order.h"
#include "engine/form/grid_text.h"

namespace ox {
namespace {

std::int32_t appendFont(FormModel& form, FontEntry font) {
    font.fontId = static_cast<std::int16_t>(form.fontTable.size());
    form.fontTable.push_back(font);
    return font.fontId;
}

// The text up to the next comma, which is taken off as well.
std::string_view nextCsvItem(std::string_view& text) {
    const std::size_t end = std::min(text.find(','), text.size());
    const std::string_view item = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return item;
}

using FontsByFace = std::unordered_map<std::string, std::int32_t>;

FontsByFace fontsByFace(const FormModel& form) {
    FontsByFace faces;
    for (const FontEntry& font : form.fontTable)
        if (font.faceName[0]) faces.emplace(font.faceName, font.fontId);
    return faces;
}

}  // namespace

bool visitColumnFonts(std::string& gridText, const std::function<std::int32_t(std::int32_t)>& fn) {
    GridText grid(gridText);
    bool changed = false;
    for (std::int32_t column = 0; column < grid.columns(); ++column) {
        if (!grid.has(column, GridColumnItem::kFontNo)) break;
        const std::int32_t id = grid.number(column, GridColumnItem::kFontNo);
        const std::int32_t newId = fn(id);
        if (newId == id) continue;
        grid.set(column, GridColumnItem::kFontNo, newId);
        changed = true;
    }
    if (changed) gridText = grid.text();
    return changed;
}

bool visitFonts(SectionSlot& section, const std::function<std::int32_t(std::int32_t)>& fn) {
    bool stored = true;
    const auto visit = [&](std::int16_t& id) { id = static_cast<std::int16_t>(fn(id)); };
    for (RecordKind kind : {TEXT, DATA, TEXT2, DATA2})
        for (std::int32_t i = 0; i < section.count(kind); ++i)
            if (isFieldHead(section, kind, i)) visit(section.record<TextRecord>(kind, i)->fontNo);
    for (std::int32_t i = 0; i < section.count(GRID); ++i) {
        if (!isFieldHead(section, GRID, i)) continue;
        std::int16_t& id = section.record<GridRecord>(GRID, i)->fontNo;
        if (id >= 0) {
            visit(id);
        } else if (std::string text = section.text(GRID, i); visitColumnFonts(text, fn)) {
            stored &= section.replaceText(GRID, i, text);
        }
    }
    return stored;
}

void addUsedFonts(FormDocument& document, SectionSlot& section) {
    std::vector<std::int32_t>& used = document.pages.usedFonts;
    std::unordered_set<std::int32_t> seen(used.begin(), used.end());
    visitFonts(section, [&](std::int32_t id) {
        if (seen.insert(id).second) used.push_back(id);
        return id;
    });
}

std::vector<FontEntry> usedFontEntries(const FormDocument& document) {
    std::vector<FontEntry> fonts;
    for (std::int32_t id : document.pages.usedFonts)
        if (const FontEntry* font = document.form.font(id)) fonts.push_back(*font);
    return fonts;
}

FontRemap mergeFontTable(FormDocument& document, const std::vector<FontEntry>& fileFonts) {
    FontsByFace faces = fontsByFace(document.form);
    FontRemap remap;
    std::vector<std::int32_t>& used = document.pages.usedFonts;
    std::unordered_set<std::int32_t> seen(used.begin(), used.end());
    for (const FontEntry& font : fileFonts) {
        if (!font.faceName[0]) continue;  // a gap left by an incomplete save
        auto found = faces.find(font.faceName);
        if (found == faces.end())
            found = faces.emplace(font.faceName, appendFont(document.form, font)).first;
        if (found->second != font.fontId) remap.emplace(font.fontId, found->second);
        if (seen.insert(found->second).second) used.push_back(found->second);
    }
    return remap;
}

bool remapFonts(SectionSlot& section, const FontRemap& remap) {
    return visitFonts(section, [&](std::int32_t id) {
        const auto found = remap.find(id);
        return found == remap.end() ? id : found->second;
    });
}

std::int32_t checkFontInfo(FormModel& form, std::string_view fontList,
                           std::vector<FontChange>& changes) {
    FontsByFace faces = fontsByFace(form);
    std::int32_t added = 0;
    changes.clear();
    while (!fontList.empty()) {
        const std::string_view id = nextCsvItem(fontList);
        const std::string_view face = nextCsvItem(fontList);
        const std::string_view trueType = nextCsvItem(fontList);
        const std::string_view pitchAndFamily = nextCsvItem(fontList);
        const std::string_view charSet = nextCsvItem(fontList);
        if (id.empty() || face.empty()) break;
        FontEntry font{};
        storeText(font.faceName, face);
        font.faceLength = static_cast<std::int16_t>(std::strlen(font.faceName));
        auto found = faces.find(font.faceName);
        if (found == faces.end()) {
            font.trueType = static_cast<std::int16_t>(toNumber(trueType));
            font.pitchAndFamily = static_cast<std::uint8_t>(toNumber(pitchAndFamily));
            font.charSet = static_cast<std::uint8_t>(toNumber(charSet));
            found = faces.emplace(font.faceName, appendFont(form, font)).first;
            ++added;
        } else if (found->second == toNumber(id)) {
            continue;
        }
        changes.push_back({toNumber(id), found->second});
    }
    return added;
}

std::string fontInfo(const FormModel& form, const std::vector<std::int32_t>& ids,
                     std::int32_t& written) {
    std::string list;
    written = 0;
    for (const std::int32_t id : ids) {
        const FontEntry* font = form.font(id);
        if (!font) continue;
        char numbers[64];
        std::snprintf(numbers, sizeof numbers, ",%d,%d,%d,", font->trueType, font->pitchAndFamily,
                      font->charSet);
        list += std::to_string(font->fontId) + ',' + font->faceName + numbers;
        ++written;
    }
    return list;
}

}  // namespace ox
