/*
 * Tells whether a section has lost its records, and brings a damaged one into a consistent state
 * in place. repairSection bounds page and labels, lets Repair claim what the draw list names and
 * descend into groups, closes the gaps that refused entries leave, then bounds the records of
 * every kind, named or not. Ask hasLostRecords first, because the repair drops the references to
 * zeroed records that it looks for. No array changes its size here, so flags and spans keep
 * matching the records.
 */
#include "engine/form/section_check.h"

#include <algorithm>
#include <array>
#include <vector>

#include "engine/form/units.h"

namespace ox {
namespace {

// Follows references from the draw list down. Every record may belong to one object only, which
// keeps the work linear whatever lengths and members a damaged file claims.
class Repair {
  public:
    explicit Repair(SectionSlot& section) : section_(section) {
        for (std::int32_t kind = 0; kind < kKindCount; ++kind)
            taken_[kind].resize(section.count(kind));
    }

    // Takes the whole run for the reference that asks first; false means the reference must be
    // dropped. nesting is 0 for a draw list entry and grows by one per group, so 100 is still
    // accepted and 101 refused.
    bool claim(std::int32_t kind, std::int32_t index, int nesting = 0) {
        const std::int64_t run = section_.recordsNeeded(kind, index);
        if (run == 0 || nesting > kMaxGroupNesting) return false;
        // recordsNeeded is not cut at the end of the array, or this could not be noticed: a text
        // of 100 bytes needs 4 records, but index 8 of 10 leaves only 2.
        if (run > section_.count(kind) - index) {
            section_.record<RecordHead>(kind, index)->valid = 0;
            return false;
        }
        const auto first = taken_[kind].begin() + index;
        if (std::find(first, first + run, true) != first + run) return false;
        // Taken before the members are visited, so a group that names itself, directly or through
        // others, meets its own flags and loses that member.
        std::fill(first, first + run, true);
        section_.record<RecordHead>(kind, index)->group = nesting > 0;
        // A free record within the object would be given to the next new one.
        for (std::int64_t i = index; i < index + run; ++i)
            section_.place<RecordHead>(kind, static_cast<std::int32_t>(i))->valid = 1;
        if (kind == GROUP) claimMembers(index, nesting);
        return true;
    }

  private:
    void claimMembers(std::int32_t groupIndex, int nesting) {
        const std::vector<ObjectRef> members = section_.members(groupIndex);
        // Read before num shrinks, since recordRun follows num. With 12 of 25 members kept the run
        // falls from 3 to 2 and the third record is freed below; with none kept the head stays as
        // an empty group.
        const std::int32_t oldRun = section_.recordRun(GROUP, groupIndex);
        std::int32_t kept = 0;
        for (const ObjectRef& member : members) {
            if (!claim(member.kind, member.index, nesting + 1)) continue;
            auto* piece = section_.place<GroupRecord>(GROUP, groupIndex + kept / kGroupPiece);
            piece->memberKinds[kept % kGroupPiece] = static_cast<std::int16_t>(member.kind);
            piece->memberIndexes[kept % kGroupPiece] = member.index;
            ++kept;
        }
        if (kept == static_cast<std::int32_t>(members.size())) return;
        section_.record<GroupRecord>(GROUP, groupIndex)->num = kept;
        for (std::int32_t i = section_.recordRun(GROUP, groupIndex); i < oldRun; ++i)
            section_.place<GroupRecord>(GROUP, groupIndex + i)->valid = 0;
    }

    SectionSlot& section_;
    std::array<std::vector<bool>, kKindCount> taken_;
};

void limit(std::int32_t& length) {
    length = nearForm(length);
}

// Effects are pictures, whose size and work grow with these. The designer offers 7 mm of soft edge
// and reaches up to 30 mm.
void limitEffects(ExtendedDrawAttributes& a) {
    const auto limitTo = [](std::int16_t& length, std::int16_t low, std::int16_t high) {
        length = std::clamp(length, low, high);
    };
    limitTo(a.shadowSoftEdge, 0, 1000);
    limitTo(a.softEdgeSize, 0, 1000);
    for (std::int16_t* reach : {&a.shadowDx, &a.shadowDy, &a.extrudeDx, &a.extrudeDy})
        limitTo(*reach, -3000, 3000);
}

// First-generation records have none of these fields and pass unchanged. limitLengths does not
// come here, so records given to it alone keep their effects.
template <class Record>
void limitLook(Record& record) {
    if constexpr (requires { record.attributes; }) limitEffects(record.attributes);
    if constexpr (requires { record.outlineWidth; })
        record.outlineWidth = std::clamp<std::int16_t>(record.outlineWidth, 0, 3000);
}

template <class Record>
void limitRecord(Record& record) {
    if constexpr (requires { record.width; })
        for (std::int32_t* length : {&record.sx, &record.sy, &record.width, &record.height})
            limit(*length);
    if constexpr (requires { record.lwidth; }) limit(record.lwidth);
    if constexpr (requires { record.round; }) limit(record.round);
    if constexpr (requires { record.startX; })
        for (std::int32_t* place : {&record.startX, &record.startY, &record.endX, &record.endY})
            limit(*place);
    // All seven places are bounded, used or not, since a continuation record does not tell how
    // many it holds.
    if constexpr (requires { record.pointX; })
        for (int i = 0; i < kPolygonPiece; ++i) {
            limit(record.pointX[i]);
            limit(record.pointY[i]);
        }
}

template <class Use>
void forEachRecord(std::int32_t kind, std::span<std::byte> records, Use use) {
    withRecordType(kind, [&](auto type) {
        using Record = typename decltype(type)::type;
        auto* record = reinterpret_cast<Record*>(records.data());
        for (std::size_t i = 0; i < records.size() / sizeof(Record); ++i) use(record[i]);
    });
}

}  // namespace

bool hasLostRecords(const SectionSlot& section) {
    const auto isZero = [](std::span<const std::byte> bytes) {
        return std::ranges::all_of(bytes, [](std::byte byte) { return byte == std::byte{}; });
    };
    // An index outside the array is damage, not loss, and is left to the repair. A zeroed head has
    // a run of 0, hence the minimum of 1; behind a good head one zeroed continuation record is
    // enough.
    const auto isLost = [&](std::int32_t kind, std::int32_t index) {
        const auto size = static_cast<std::size_t>(recordSizeOfKind(kind));
        if (size == 0 || index < 0 || index >= section.count(kind)) return false;
        const std::int32_t run = std::max(section.recordRun(kind, index), 1);
        for (std::int32_t i = index; i < index + run; ++i)
            if (isZero(section.bytes(kind).subspan(i * size, size))) return true;
        return false;
    };
    const auto order = section.drawList();
    for (const DrawListEntry& entry : order)
        if (isLost(entry.obj, entry.nptr)) return true;
    for (std::int32_t group = 0; group < section.count(GROUP); ++group)
        for (const ObjectRef& member : section.members(group))
            if (isLost(member.kind, member.index)) return true;
    if (std::int32_t(order.size()) == section.count(DRAW_LIST)) return false;
    // The order itself ends early. Then all that stands behind it is gone, or it has free room.
    bool hasRecords = false;
    for (std::int32_t kind = DRAW_LIST + 1; kind < kKindCount; ++kind) {
        hasRecords |= section.count(kind) > 0;
        if (!isZero(section.bytes(kind))) return false;
    }
    return hasRecords;
}

// Keeps labelOffset within 32 bits: label and gap make at most 2,000,000, and 999 steps of that
// are 1,998,000,000. A count of 0 stays, and labelOffset, which divides by labelsAcross, must not
// be called then.
void limitLabels(SectionHeader& header) {
    constexpr std::int32_t kLongest = 1'000'000;
    constexpr std::int32_t kMost = 1000;
    for (std::int32_t* length :
         {&header.labelWidth, &header.labelHeight, &header.labelGapX, &header.labelGapY})
        *length = std::clamp(*length, -kLongest, kLongest);
    for (std::int32_t* count : {&header.labelsAcross, &header.labelsDown})
        *count = std::clamp(*count, 0, kMost);
}

void limitLengths(std::int32_t kind, std::span<std::byte> records) {
    forEachRecord(kind, records, [](auto& record) { limitRecord(record); });
}

void limitPage(PageParameters& page) {
    constexpr std::int32_t kLongestPaper = 14'400 * 20;  // as in a PDF file, some five metres
    for (std::int32_t* length : {&page.paperWidth, &page.paperHeight})
        *length = std::clamp(*length, -kLongestPaper, kLongestPaper);
    for (std::int32_t* length : {&page.areaWidth, &page.areaHeight, &page.marginLeft,
                                 &page.marginTop, &page.gridPitchX, &page.gridPitchY})
        limit(*length);
}

void repairSection(SectionSlot& section) {
    limitPage(section.header.page);
    limitLabels(section.header);

    Repair repair(section);
    const auto entries = section.records<DRAW_LIST>();
    const std::size_t used = section.drawList().size();
    // Entries move only onto places already read. If the second and fourth of 5 are refused, the
    // others stand at 0 to 2, and 3 and 4 are cleared so that drawList ends before them.
    std::size_t kept = 0;
    for (std::size_t i = 0; i < used; ++i)
        if (repair.claim(entries[i].obj, entries[i].nptr)) entries[kept++] = entries[i];
    std::fill(entries.begin() + kept, entries.begin() + used, DrawListEntry{});
    section.drawListUsed = static_cast<std::int32_t>(kept);

    // Starts behind the draw list, whose entries hold neither lengths nor a selection.
    for (std::int32_t kind = 1; kind < kKindCount; ++kind) {
        for (std::int32_t i = 0; i < section.count(kind); ++i)
            if (auto* record = section.place<RecordHead>(kind, i)) record->select = 0;
        limitLengths(kind, section.bytes(kind));
        forEachRecord(kind, section.bytes(kind), [](auto& record) { limitLook(record); });
    }
}

}  // namespace ox
