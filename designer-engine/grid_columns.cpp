#include "designer-engine/grid_columns.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "designer-engine/new_object.h"
#include "engine/form/grid_text.h"

namespace ox {
namespace {

// The text of a grid as parts that can be replaced.
class GridText {
  public:
    explicit GridText(const std::string& text) : tokens_(text), columns_(gridColumns(tokens_)) {
        parts_.reserve(tokens_.size());
        for (std::size_t i = 0; i < tokens_.size(); ++i) parts_.emplace_back(tokens_[i]);
    }

    bool vertical() const { return tokens_.number(5 * std::int64_t{columns_} + 8) == 1; }

    // Borders keep their place in proportion; a column has at least one twip.
    void scale(std::int32_t from, std::int32_t to) {
        std::int64_t place = 0;
        std::int64_t newPlace = 0;
        for (std::int64_t column = 0; column < columns_; ++column) {
            place += tokens_.number(5 * column + 4);
            const std::int64_t end = column + 1 == columns_ ? to : place * to / from;
            const std::int64_t width = std::max<std::int64_t>(end - newPlace, 1);
            set(5 * column + 4, std::to_string(width));
            newPlace += width;
        }
    }

    void setFont(PropertyId id, std::int32_t value) {
        const std::int64_t attribute = placeOfFontProperty(id);
        std::string text = std::to_string(value);
        constexpr std::size_t kNumberDigits = 4;
        if (id == PropertyId::kFontNo && text.size() < kNumberDigits)
            text.insert(0, kNumberDigits - text.size(), '0');
        for (std::int64_t column = 0; column < columns_; ++column)
            set(5 * std::int64_t{columns_} + 10 * column + attribute, text);
    }

    // Among the ten parts of a column behind the common ones; 0 for properties of something else.
    static std::int64_t placeOfFontProperty(PropertyId id) {
        switch (id) {
            case PropertyId::kFontNo:
                return 10;
            case PropertyId::kFontSize:
                return 11;
            case PropertyId::kFontScale:
                return 12;
            case PropertyId::kItalic:
                return 13;
            case PropertyId::kBold:
                return 14;
            case PropertyId::kCharPitch:
                return 16;
            default:
                return 0;
        }
    }

    std::string text() const {
        std::string text;
        for (const std::string& part : parts_) (text += part) += '\t';
        text.pop_back();
        return text;
    }

  private:
    void set(std::int64_t token, const std::string& part) {
        if (token < static_cast<std::int64_t>(parts_.size())) parts_[token] = part;
    }

    TokenList tokens_;
    std::int32_t columns_;
    std::vector<std::string> parts_;
};

}  // namespace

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

bool GridColumns::follow(Document& document, PageEdit& edit, PropertyId id,
                         std::int32_t value) const {
    SectionSlot& section = document.form.section();
    const bool font = GridText::placeOfFontProperty(id) != 0;
    for (const Grid& grid : grids_) {
        auto& record = *section.record<GridRecord>(GRID, grid.object.index);
        if (!font && record.width == grid.width && record.height == grid.height) continue;
        const std::string stored = section.text(GRID, grid.object.index);
        GridText text(stored);
        const bool ownFonts = grid.fontNo < 0;
        if (ownFonts && font) {
            text.setFont(id, value);
            record.fontNo = grid.fontNo;
        }
        const bool vertical = ownFonts && text.vertical();
        const std::int32_t from = vertical ? grid.height : grid.width;
        const std::int32_t to = vertical ? record.height : record.width;
        if (from != to && from > 0 && to > 0) text.scale(from, to);
        const std::string changed = text.text();
        if (changed != stored && changed.size() <= kMaxTextLength)
            store(document, edit, grid, changed);
    }
    return edit.fits();
}

void GridColumns::store(Document& document, PageEdit& edit, const Grid& grid,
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
