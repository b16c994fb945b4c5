#include "designer-engine/grid_columns.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <string>

#include "designer-engine/new_object.h"
#include "engine/form/grid_text.h"

namespace ox {
namespace {

// Borders keep their place in proportion; a column has at least one twip.
void scaleColumns(GridText& grid, std::int32_t from, std::int32_t to) {
    const std::int32_t columns = grid.columns();
    std::int64_t place = 0;
    std::int64_t newPlace = 0;
    for (std::int32_t column = 0; column < columns; ++column) {
        place += grid.number(column, GridColumnItem::kWidth);
        const std::int64_t end = column + 1 == columns ? to : place * to / from;
        const std::int64_t width = std::max<std::int64_t>(end - newPlace, 1);
        grid.set(column, GridColumnItem::kWidth, std::to_string(width));
        newPlace += width;
    }
}

// Nothing for properties of something else.
std::optional<GridColumnItem> fontItem(PropertyId id) {
    switch (id) {
        case PropertyId::kFontNo:
            return GridColumnItem::kFontNo;
        case PropertyId::kFontSize:
            return GridColumnItem::kFontSize;
        case PropertyId::kFontScale:
            return GridColumnItem::kWidthRatio;
        case PropertyId::kItalic:
            return GridColumnItem::kItalic;
        case PropertyId::kBold:
            return GridColumnItem::kBold;
        case PropertyId::kCharPitch:
            return GridColumnItem::kCharPitch;
        default:
            return std::nullopt;
    }
}

}  // namespace

std::optional<std::int32_t> firstColumnFont(const SectionSlot& section, ObjectRef object,
                                            PropertyId id) {
    const std::optional<GridColumnItem> font = fontItem(id);
    if (!font || object.kind != GRID || section.record<GridRecord>(GRID, object.index)->fontNo >= 0)
        return std::nullopt;
    const std::string stored = section.text(GRID, object.index);
    const GridText text(stored);
    if (text.columns() == 0) return std::nullopt;
    return text.number(0, *font);
}

void GridColumns::add(const SectionSlot& section, ObjectRef object) {
    add(section, object, {DRAW_LIST, 0}, 0);
}

void GridColumns::add(const SectionSlot& section, ObjectRef object, ObjectRef group,
                      std::int32_t member) {
    if (object.kind == GRID) {
        const auto& grid = *section.record<GridRecord>(GRID, object.index);
        grids_.push_back({object, group, member, grid.width, grid.height, grid.fontNo});
    } else if (object.kind == GROUP) {
        std::int32_t place = 0;
        for (const ObjectRef& inner : section.members(object.index))
            add(section, inner, object, place++);
    }
}

bool GridColumns::follow(FormDocument& document, PageEdit& edit, PropertyId id,
                         std::int32_t value) const {
    SectionSlot& section = document.form.section();
    const std::optional<GridColumnItem> font = fontItem(id);
    for (const Grid& grid : grids_) {
        auto& record = *section.record<GridRecord>(GRID, grid.object.index);
        if (!font && record.width == grid.width && record.height == grid.height) continue;
        const std::string stored = section.text(GRID, grid.object.index);
        GridText text(stored);
        const bool ownFonts = grid.fontNo < 0;
        if (ownFonts && font) {
            for (std::int32_t column = 0; column < text.columns(); ++column)
                text.set(column, *font, value);
            record.fontNo = grid.fontNo;
        }
        const bool vertical = ownFonts && text.number(GridItem::kVertical) == 1;
        const std::int32_t from = vertical ? grid.height : grid.width;
        const std::int32_t to = vertical ? record.height : record.width;
        if (from != to && from > 0 && to > 0) scaleColumns(text, from, to);
        const std::string changed = text.text();
        if (changed != stored && changed.size() <= kMaxTextLength)
            store(document, edit, grid, changed);
    }
    return edit.fits();
}

void GridColumns::store(FormDocument& document, PageEdit& edit, const Grid& grid,
                        const std::string& text) {
    SectionSlot& section = document.form.section();
    const std::int32_t old = grid.object.index;
    const std::int32_t run = section.recordRun(GRID, old);
    const GridRecord head = *section.record<GridRecord>(GRID, old);
    const NewObject object = textObject(GRID, head, text);
    if (object.recordCount() == run) {
        const auto* pieces = reinterpret_cast<const GridRecord*>(object.records.data());
        for (std::int32_t i = 0; i < run; ++i)
            std::memcpy(section.place<GridRecord>(GRID, old + i)->text, pieces[i].text, kGridPiece);
        section.record<GridRecord>(GRID, old)->textLen = pieces->textLen;
        return;
    }
    const bool inGroup = grid.group.kind == GROUP;
    const ObjectRef moved = place(edit, section, object, inGroup);
    section.record<GridRecord>(GRID, moved.index)->select = head.select;
    for (std::int32_t i = 0; i < run; ++i) section.place<RecordHead>(GRID, old + i)->valid = 0;
    if (inGroup) {
        auto* piece =
            section.place<GroupRecord>(GROUP, grid.group.index + grid.member / kGroupPiece);
        piece->memberIndexes[grid.member % kGroupPiece] = moved.index;
        return;
    }
    const auto order = section.drawList();
    const auto entry = std::ranges::find_if(order, [&](const DrawListEntry& candidate) {
        return candidate.obj == GRID && candidate.nptr == old;
    });
    const auto at = static_cast<std::int32_t>(entry - order.begin());
    edit.reorder(EditOperation::kChange, {at}, at, {drawListEntry(moved)});
}

}  // namespace ox
