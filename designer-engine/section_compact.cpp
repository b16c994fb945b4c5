#include "designer-engine/section_compact.h"

#include <algorithm>
#include <utility>

namespace ox {
namespace {

class Compactor {
  public:
    Compactor(const SectionSlot& from, ObjectRef* follow) : from_(from), follow_(follow) {
        to_.header = from.header;
        for (std::int32_t kind = 1; kind < kKindCount; ++kind) to_.reserve(kind, from.count(kind));
    }

    bool run(Orphans orphans) {
        for (DrawListEntry entry : from_.drawList()) {
            if (recordSizeOfKind(entry.obj) && !copy(entry.obj, entry.nptr, entry.nptr))
                return false;
            to_.append(DRAW_LIST, &entry, 1);
        }
        to_.drawListUsed = to_.count(DRAW_LIST);
        if (follow_) *follow_ = followed_;
        return orphans == Orphans::kDrop || complete();
    }

    SectionSlot take() { return std::move(to_); }

  private:
    // Copies an object with its continuation records and, for a group, its members behind it.
    bool copy(std::int32_t kind, std::int32_t index, std::int32_t& newIndex) {
        const std::int32_t run = from_.recordRun(kind, index);
        // More records than there were: a group holds itself or an object is named twice.
        if (run == 0 || to_.count(kind) + run > from_.count(kind)) return false;
        if (follow_ && follow_->kind == kind && follow_->index == index)
            followed_ = {follow_->kind, to_.count(kind)};
        newIndex = to_.count(kind);
        to_.append(kind, from_.place<RecordHead>(kind, index), run);
        return kind != GROUP || copyMembers(newIndex);
    }

    bool copyMembers(std::int32_t group) {
        const std::vector<ObjectRef> members = to_.members(group);
        for (std::size_t i = 0; i < members.size(); ++i) {
            const auto [kind, index] = members[i];
            std::int32_t newIndex = index;
            if (recordSizeOfKind(kind) && kind != DRAW_LIST && !copy(kind, index, newIndex))
                return false;
            const auto piece = static_cast<std::int32_t>(i / kGroupPiece);
            to_.place<GroupRecord>(GROUP, group + piece)->memberIndexes[i % kGroupPiece] = newIndex;
        }
        return true;
    }

    bool complete() const {
        if (to_.count(DRAW_LIST) != from_.drawListUsed) return false;
        for (std::int32_t kind = 1; kind < kKindCount; ++kind) {
            std::int32_t used = 0;
            for (std::int32_t i = 0; i < from_.count(kind); ++i)
                used += from_.record<RecordHead>(kind, i) != nullptr;
            if (used != to_.count(kind)) return false;
        }
        return true;
    }

    const SectionSlot& from_;
    SectionSlot to_;
    ObjectRef* follow_;
    ObjectRef followed_{};
};

}  // namespace

bool compactSection(SectionSlot& section, Orphans orphans, ObjectRef* follow) {
    ObjectRef followed = follow ? *follow : ObjectRef{};
    Compactor compactor(section, follow ? &followed : nullptr);
    if (!compactor.run(orphans)) return false;
    section = compactor.take();
    if (follow) *follow = followed;
    return true;
}

}  // namespace ox
