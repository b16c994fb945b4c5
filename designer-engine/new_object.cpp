/*
 * Builds objects as runs of records of one kind and writes such runs into a page. The builders
 * round the number of records up and put the count into the first record. The page changes only in
 * place, which allocates through PageEdit, so the new records belong to its step and go when the
 * edit is taken back. A group is placed before its members, whose places are then written into it.
 */
#include "designer-engine/new_object.h"

#include <utility>

#include "designer-engine/objects.h"

namespace ox {
std::int64_t NewObject::elements() const {
    std::int64_t count = recordCount();
    for (const NewObject& member : members) count += member.elements();
    return count;
}

// Needs at least one point, and records enough for all of them. The first point is stored as it is
// and the others as distances from it, so moveRecord has to change just one point and the box.
// Points at 100, 130 and 90 along x become 100, 30 and -10, with sx 90 and width 40.
void storePoints(std::span<Polygon2Record> records, std::span<const platform::POINT> points) {
    std::int64_t left = points[0].x;
    std::int64_t top = points[0].y;
    std::int64_t right = left;
    std::int64_t bottom = top;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const auto [x, y] = points[i];
        left = std::min<std::int64_t>(left, x);
        top = std::min<std::int64_t>(top, y);
        right = std::max<std::int64_t>(right, x);
        bottom = std::max<std::int64_t>(bottom, y);
        Polygon2Record& record = records[i / kPolygonPiece];
        record.pointX[i % kPolygonPiece] = i == 0 ? x : wrapped(std::int64_t{x} - points[0].x);
        record.pointY[i % kPolygonPiece] = i == 0 ? y : wrapped(std::int64_t{y} - points[0].y);
    }
    Polygon2Record& head = records[0];
    head.sx = wrapped(left);
    head.sy = wrapped(top);
    head.width = wrapped(right - left);
    head.height = wrapped(bottom - top);
}

NewObject polygonObject(const Polygon2Record& head, std::span<const platform::POINT> points) {
    std::vector<Polygon2Record> records((points.size() + kPolygonPiece - 1) / kPolygonPiece);
    records[0] = head;
    records[0].pointCount = static_cast<std::int32_t>(points.size());
    storePoints(records, points);
    return runObject(POLYGON2, records);
}

NewObject groupObject(const GroupRecord& head, std::vector<NewObject> members) {
    std::vector<GroupRecord> records((members.size() + kGroupPiece - 1) / kGroupPiece);
    records[0] = head;
    records[0].num = static_cast<std::int32_t>(members.size());
    NewObject group = runObject(GROUP, records);
    group.members = std::move(members);
    return group;
}

ObjectRef place(PageEdit& edit, SectionSlot& section, const NewObject& object, bool inGroup) {
    const std::int32_t count = object.recordCount();
    const std::int32_t first = edit.allocate(object.kind, count);
    std::memcpy(section.place<RecordHead>(object.kind, first), object.records.data(),
                object.records.size());
    // The copy overwrote what allocate had set, so the flags are set anew. Of a member, the first
    // record alone is marked as being in a group.
    for (std::int32_t i = 0; i < count; ++i) {
        auto* record = section.place<RecordHead>(object.kind, first + i);
        record->valid = 1;
        record->group = i == 0 && inGroup;
        record->select = 0;
    }
    for (std::size_t i = 0; i < object.members.size(); ++i) {
        // The member is placed before the pointer is taken: a nested group may make the array of
        // GROUP records grow, and an older pointer would be lost.
        const ObjectRef member = place(edit, section, object.members[i], true);
        auto* record =
            section.place<GroupRecord>(GROUP, first + static_cast<std::int32_t>(i / kGroupPiece));
        record->memberKinds[i % kGroupPiece] = static_cast<std::int16_t>(member.kind);
        record->memberIndexes[i % kGroupPiece] = member.index;
    }
    return {object.kind, first};
}

}  // namespace ox
