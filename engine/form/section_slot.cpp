/*
 * Keeps the records of a section as one byte array per kind and turns runs of consecutive records
 * into texts, points and group members. The length or count in the first record decides the run:
 * recordsNeeded gives what it claims, recordRun what the array can supply, and the readers stop at
 * the end of the array. A longer text may need records inserted, so insertRecords also corrects
 * the indexes in draw list and groups. Pointers, spans and views into an array must not be used
 * after it has grown.
 */
#include "engine/form/section_slot.h"

#include <algorithm>
#include <limits>

namespace ox {
namespace {

// 65 bytes in pieces of 32 give (65 + 31) / 32 = 3. The sum is made in 64 bits, as a damaged count
// may be close to the 32-bit limit; results below 1 are raised by the callers.
std::int64_t ceilDiv(std::int64_t value, std::int64_t divisor) {
    return (value + divisor - 1) / divisor;
}

// Joins the pieces of a text; pieceOf gives the piece of a record by its index, null past the end.
template <class PieceOf>
std::string joinPieces(std::int32_t first, std::int32_t length, std::int32_t piece,
                       PieceOf&& pieceOf) {
    // Goes by length and does not stop at a zero byte, which UTF-16 texts contain. 70 bytes in
    // pieces of 32 are taken as 32, 32 and 6; a negative length gives an empty text.
    std::string text;
    text.reserve(std::max(length, 0));
    for (std::int32_t rest = length; rest > 0; rest -= piece, ++first) {
        const char* data = pieceOf(first);
        if (!data) break;
        text.append(data, std::min(rest, piece));
    }
    return text;
}

}  // namespace

std::int32_t SectionSlot::count(std::int32_t kind) const {
    const std::int32_t size = recordSizeOfKind(kind);
    return size ? static_cast<std::int32_t>(arrays_[kind].size() / size) : 0;
}

void SectionSlot::resize(std::int32_t kind, std::int32_t count) {
    const std::int32_t size = recordSizeOfKind(kind);
    if (size) arrays_[kind].resize(std::size_t(std::max(count, 0)) * size);
}

void SectionSlot::reserve(std::int32_t kind, std::int32_t count) {
    arrays_[kind].reserve(std::size_t(std::max(count, 0)) * recordSizeOfKind(kind));
}

// The source must not lie in the same array, which may move while it grows.
void SectionSlot::append(std::int32_t kind, const void* records, std::int32_t count) {
    const auto* bytes = static_cast<const std::byte*>(records);
    auto& array = arrays_[kind];
    array.insert(array.end(), bytes, bytes + std::size_t(count) * recordSizeOfKind(kind));
}

// Both the count and the marks end the list: with drawListUsed 10, room for 8 and entry 5 free, it
// has 5 entries.
std::span<const DrawListEntry> SectionSlot::drawList() const {
    const auto entries = records<DRAW_LIST>();
    const auto filled =
        entries.first(std::clamp<std::size_t>(std::max(drawListUsed, 0), 0, entries.size()));
    const auto end =
        std::ranges::find_if(filled, [](const auto& entry) { return entry.valid != 1; });
    return filled.first(end - filled.begin());
}

// 0 if there is no such object, else at least 1, even for an empty text or a negative count. The
// result may reach past the array; 15 points need 3 records, however few are left.
std::int64_t SectionSlot::recordsNeeded(std::int32_t kind, std::int32_t index) const {
    if (!record<RecordHead>(kind, index)) return 0;
    std::int64_t needed = 1;
    if (const auto* text = record<TextRecord>(kind, index))
        needed = ceilDiv(text->textLen, kTextPiece);
    else if (const auto* polygon = record<PolygonRecord>(kind, index))
        needed = ceilDiv(polygon->pointCount, kPolygonPiece);
    else if (const auto* grid = record<GridRecord>(kind, index))
        needed = ceilDiv(grid->textLen, kGridPiece);
    else if (const auto* big = record<BigRecord>(kind, index))
        needed = ceilDiv(big->textLen, kBigPiece);
    else if (const auto* group = record<GroupRecord>(kind, index))
        needed = ceilDiv(group->num, kGroupPiece);
    return std::max<std::int64_t>(needed, 1);
}

std::int32_t SectionSlot::recordRun(std::int32_t kind, std::int32_t index) const {
    const std::int64_t needed = recordsNeeded(kind, index);
    return needed ? static_cast<std::int32_t>(std::min<std::int64_t>(needed, count(kind) - index))
                  : 0;
}

std::string SectionSlot::text(std::int32_t kind, std::int32_t index) const {
    if (const auto* text = record<TextRecord>(kind, index))
        return joinPieces(index, text->textLen, kTextPiece, [&](std::int32_t at) {
            const auto* piece = place<TextRecord>(kind, at);
            return piece ? piece->text : nullptr;
        });
    if (const auto* grid = record<GridRecord>(kind, index))
        return joinPieces(index, grid->textLen, kGridPiece, [&](std::int32_t at) {
            const auto* piece = place<GridRecord>(kind, at);
            return piece ? piece->text : nullptr;
        });
    if (const auto* big = record<BigRecord>(kind, index))
        return joinPieces(index, big->textLen, kBigPiece, [&](std::int32_t at) {
            const auto* piece = place<BigRecord>(kind, at);
            return piece ? piece->text : nullptr;
        });
    return {};
}

// The place must lie between two objects, or a run is torn apart. With 2 records inserted at 5, a
// reference to 5 becomes 7 and one to 4 stays.
void SectionSlot::insertRecords(std::int32_t kind, std::int32_t at, std::int32_t count) {
    const auto size = std::size_t(recordSizeOfKind(kind));
    auto& array = arrays_[kind];
    array.insert(array.begin() + std::ptrdiff_t(at * size), count * size, std::byte{});
    const auto follow = [&](std::int32_t ofKind, std::int32_t& index) {
        if (ofKind == kind && index >= at) index += count;
    };
    for (DrawListEntry& entry : records<DRAW_LIST>()) follow(entry.obj, entry.nptr);
    for (std::int32_t group = 0; group < this->count(GROUP); ++group) {
        const auto members = static_cast<std::int32_t>(this->members(group).size());
        for (std::int32_t i = 0; i < members; ++i) {
            auto* const piece = place<GroupRecord>(GROUP, group + i / kGroupPiece);
            follow(piece->memberKinds[i % kGroupPiece], piece->memberIndexes[i % kGroupPiece]);
        }
    }
}

// The text must not be a view into this section: the array may move, and pieces are cleared before
// they are filled. Over 32767 bytes textLen could not hold the length, so nothing is changed.
bool SectionSlot::replaceText(std::int32_t kind, std::int32_t index, std::string_view text) {
    if (text.size() > std::size_t(std::numeric_limits<std::int16_t>::max())) return false;
    // found serves only for the test and the record type, as insertRecords can leave it dangling.
    const auto store = [&]<class Record>(const Record* found) {
        if (!found) return false;
        constexpr std::int32_t kPiece = sizeof(Record::text);
        const std::int32_t run = recordRun(kind, index);
        const auto needed = std::int32_t(std::max<std::int64_t>(ceilDiv(text.size(), kPiece), 1));
        if (needed > run) insertRecords(kind, index + run, needed - run);
        // Goes over the longer of the old and new runs. From 100 bytes to 40, two records are
        // filled and two cleared and freed; an empty text keeps its first record.
        for (std::int32_t i = 0; i < std::max(needed, run); ++i) {
            auto* const record = place<Record>(kind, index + i);
            if (!record) return false;
            std::fill(std::begin(record->text), std::end(record->text), '\0');
            record->valid = i < needed;
            record->textLen = 0;
            if (i < needed) text.substr(std::size_t(i) * kPiece, kPiece).copy(record->text, kPiece);
        }
        // Set after the loop, which clears textLen in every record including the first.
        place<Record>(kind, index)->textLen = static_cast<std::int16_t>(text.size());
        return true;
    };
    return store(record<TextRecord>(kind, index)) || store(record<GridRecord>(kind, index)) ||
           store(record<BigRecord>(kind, index));
}

std::string_view SectionSlot::fieldName(std::int32_t kind, std::int32_t index) const {
    constexpr std::size_t kSearched = 32;
    std::string_view text;
    if (const auto* data = record<TextRecord>(kind, index))
        text = {data->text, kSearched};
    else if (const auto* grid = record<GridRecord>(kind, index))
        text = {grid->text, kSearched};
    else if (const auto* big = record<BigRecord>(kind, index))
        text = {big->text, kSearched};
    // The length 2 is given because the literal alone would end at its zero. A name counts only if
    // a TAB follows within the 32 bytes and before any zero: "QTY", TAB, "##0" gives "QTY". The
    // result is a view into the record.
    const std::size_t end = text.find_first_of(std::string_view("\t\0", 2));
    return end != std::string_view::npos && text[end] == '\t' ? text.substr(0, end)
                                                              : std::string_view();
}

std::vector<platform::POINT> SectionSlot::points(std::int32_t kind, std::int32_t index) const {
    std::vector<platform::POINT> points;
    const auto* head = record<PolygonRecord>(kind, index);
    if (!head) return points;
    // Bounds a damaged count before memory is reserved: a claim of a million points with 2 records
    // left gives 14.
    const std::int64_t room = std::int64_t{recordRun(kind, index)} * kPolygonPiece;
    const std::int64_t pointCount = std::clamp<std::int64_t>(head->pointCount, 0, room);
    points.reserve(pointCount);
    for (std::int32_t i = 0; i < pointCount; ++i) {
        const auto* piece = place<PolygonRecord>(kind, index + i / kPolygonPiece);
        platform::POINT point{piece->pointX[i % kPolygonPiece], piece->pointY[i % kPolygonPiece]};
        if (i > 0) {  // sums wrap: a damaged point may hold any value
            point.x = static_cast<std::int32_t>(std::int64_t{point.x} + points[0].x);
            point.y = static_cast<std::int32_t>(std::int64_t{point.y} + points[0].y);
        }
        points.push_back(point);
    }
    return points;
}

// Returns copies, so a caller may rewrite the group while walking them. Kinds and indexes come as
// stored, and the caller has to check them.
std::vector<ObjectRef> SectionSlot::members(std::int32_t groupIndex) const {
    std::vector<ObjectRef> members;
    const auto* head = record<GroupRecord>(GROUP, groupIndex);
    if (!head) return members;
    const std::int64_t room = std::int64_t{recordRun(GROUP, groupIndex)} * kGroupPiece;
    const std::int64_t memberCount = std::clamp<std::int64_t>(head->num, 0, room);
    members.reserve(memberCount);
    for (std::int32_t i = 0; i < memberCount; ++i) {
        const auto* piece = place<GroupRecord>(GROUP, groupIndex + i / kGroupPiece);
        members.push_back({static_cast<RecordKind>(piece->memberKinds[i % kGroupPiece]),
                           piece->memberIndexes[i % kGroupPiece]});
    }
    return members;
}

}  // namespace ox
