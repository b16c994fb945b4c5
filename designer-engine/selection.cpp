#include "designer-engine/selection.h"

#include <algorithm>
#include <limits>
#include <span>

namespace ox {
namespace {

// Left, top, right and bottom; those of a line are in order whatever its direction.
struct Extent {
    std::int64_t left;
    std::int64_t top;
    std::int64_t right;
    std::int64_t bottom;
};

template <class Record>
Extent extentOf(const Record& record) {
    Extent extent{record.sx, record.sy, std::int64_t{record.sx} + record.width,
                  std::int64_t{record.sy} + record.height};
    if constexpr (std::is_same_v<std::remove_const_t<Record>, Line2Record>) {
        if (extent.left > extent.right) std::swap(extent.left, extent.right);
        if (extent.top > extent.bottom) std::swap(extent.top, extent.bottom);
    }
    return extent;
}

// select(record) says whether an unlocked top-level object is taken.
template <class Select>
std::int32_t selectWhere(FormDocument& document, Select&& select) {
    unselectAll(document);
    SectionSlot& section = document.form.section();
    for (const DrawListEntry& entry : section.drawList())
        visitObject(section, entry.obj, entry.nptr, [&](auto& record) {
            if (record.lock == 0 && record.group == 0 && select(record))
                addToSelection(document, {static_cast<RecordKind>(entry.obj), entry.nptr});
        });
    return document.designer.selectionCount;
}

template <RecordKind kind>
std::optional<ObjectRef> findFieldOfKind(const SectionSlot& section, std::string_view name) {
    const auto records = section.records<kind>();
    for (std::size_t i = 0; i < records.size(); ++i) {
        const auto& record = records[i];
        if (record.valid != 1 || record.lock != 0 || record.textLen <= 0) continue;
        if constexpr (kind == BIG)
            if (record.fixed != 0) continue;
        const auto index = static_cast<std::int32_t>(i);
        if (section.fieldName(kind, index) == name) return ObjectRef{kind, index};
    }
    return std::nullopt;
}

}  // namespace

std::vector<PlacedObject> selectedObjects(const SectionSlot& section) {
    std::vector<PlacedObject> selected;
    const auto order = section.drawList();
    for (std::size_t i = 0; i < order.size(); ++i) {
        const auto* record = section.record<RecordHead>(order[i].obj, order[i].nptr);
        if (record && record->select == 1 && record->group == 0 && isEdited(order[i].obj))
            selected.push_back({static_cast<std::int32_t>(i),
                                {static_cast<RecordKind>(order[i].obj), order[i].nptr}});
    }
    return selected;
}

void unselectAll(FormDocument& document) {
    visitEveryRecord(document.form.section(), [](auto& record) { record.select = 0; });
    document.designer.selectionCount = 0;
}

void forgetSelection(FormDocument& document) {
    document.designer.selectionCount = 0;
    document.designer.selectedKind = 0;
    document.designer.selectedIndex = 0;
}

void countSelection(FormDocument& document) {
    const std::vector<PlacedObject> selected = selectedObjects(document.form.section());
    document.designer.selectionCount = static_cast<std::int32_t>(selected.size());
    if (selected.empty()) return;
    document.designer.selectedKind = selected.back().object.kind;
    document.designer.selectedIndex = selected.back().object.index;
}

void dropSelection(FormDocument& document) {
    const DesignerState& designer = document.designer;
    // Objects are often made by the thousand: nobody looks at all of them for each.
    if (designer.selectionCount == 1) {
        auto* record = document.form.section().record<RecordHead>(designer.selectedKind,
                                                                  designer.selectedIndex);
        if (record) record->select = 0;
    } else if (designer.selectionCount > 1) {
        unselectAll(document);
    }
    forgetSelection(document);
}

void selectOnly(FormDocument& document, ObjectRef object) {
    dropSelection(document);
    addToSelection(document, object);
}

void addToSelection(FormDocument& document, ObjectRef object) {
    if (auto* record = document.form.section().record<RecordHead>(object.kind, object.index))
        record->select = 1;
    ++document.designer.selectionCount;
    document.designer.selectedKind = object.kind;
    document.designer.selectedIndex = object.index;
}

SelectionBox selectionBox(const SectionSlot& section) {
    constexpr std::int64_t kNone = std::numeric_limits<std::int64_t>::max();
    Extent all{kNone, kNone, -kNone, -kNone};
    bool found = false;
    for (const PlacedObject& selected : selectedObjects(section))
        visitObject(section, selected.object.kind, selected.object.index, [&](const auto& record) {
            const Extent extent = extentOf(record);
            all = {std::min(all.left, extent.left), std::min(all.top, extent.top),
                   std::max(all.right, extent.right), std::max(all.bottom, extent.bottom)};
            found = true;
        });
    if (!found) return {};
    return {{wrapped(all.left), wrapped(all.top), wrapped(all.right - all.left),
             wrapped(all.bottom - all.top)},
            true};
}

std::int32_t selectInside(FormDocument& document, const Box& area) {
    const std::int64_t right = std::int64_t{area.x} + area.width;
    const std::int64_t bottom = std::int64_t{area.y} + area.height;
    return selectWhere(document, [&](const auto& record) {
        const Extent extent = extentOf(record);
        return contentLength(record) > 0 && extent.left >= area.x && extent.top >= area.y &&
               extent.right <= right && extent.bottom <= bottom;
    });
}

std::int32_t selectAll(FormDocument& document) {
    return selectWhere(document, [](const auto&) { return true; });
}

std::optional<ObjectRef> findUnlockedField(const SectionSlot& section, std::string_view name) {
    if (name.empty()) return std::nullopt;
    if (const auto data = findFieldOfKind<DATA2>(section, name)) return data;
    if (const auto grid = findFieldOfKind<GRID>(section, name)) return grid;
    return findFieldOfKind<BIG>(section, name);
}

}  // namespace ox
