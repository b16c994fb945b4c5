// One operation on the objects of the current page: remembers what it touches, so that it can be
// undone, or taken back whole when it fails half-way.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "designer-engine/form_document.h"

namespace ox {

enum class EditOperation : std::int16_t {
    kNew = 6,
    kDelete = 7,
    kChange = 8,
    kToFront = 9,
    kToBack = 10,
    kGroup = 11,
    kUngroup = 12,
};

// Use: touch everything, ask fits(), then change records, then finish(). Pointers to records are
// lost when allocate() makes an array grow.
class PageEdit {
  public:
    explicit PageEdit(FormDocument& document);
    ~PageEdit();  // takes everything back when finish() was not reached
    PageEdit(const PageEdit&) = delete;
    PageEdit& operator=(const PageEdit&) = delete;

    void touch(EditOperation, std::int32_t kind, std::int32_t first, std::int32_t count);
    // An object with its continuation records and, for a group, everything inside.
    void touchWhole(EditOperation, ObjectRef object);

    // Gives back every record touched so far.
    void freeTouched();

    // Whether the undo buffer can take what was touched and `more` elements.
    bool fits(std::int64_t more = 0) const;

    // The first free run of records, now touched, in use and otherwise zero.
    std::int32_t allocate(RecordKind kind, std::int32_t count);

    // Entries leave the drawing order and a block of others enters it, at a place in the list
    // without those that left. The number of entries is the last place.
    void reorder(EditOperation, std::vector<std::int32_t> removedAt, std::int32_t insertedAt,
                 std::vector<DrawListEntry> inserted);

    // What is touched from now on only follows what was touched before: undo and redo do not select
    // it.
    void touchFollowers() { follows_ = true; }

    // A pure move keeps the pictures that effects have left in the cache.
    void keepEffects() { keepsEffects_ = true; }

    // Records the step. Without recording the undo buffer is emptied, since what it holds no longer
    // fits the page.
    void finish(bool record);

  private:
    void takeBack() noexcept;

    FormDocument& document_;
    SectionSlot& section_;
    UndoStep step_;
    std::vector<DrawListEntry> oldOrder_;
    bool reordered_ = false;
    std::array<std::int32_t, kKindCount> firstFree_{};  // no free record stands below
    bool keepsEffects_ = false;
    bool follows_ = false;
    bool finished_ = false;
};

DrawListEntry drawListEntry(ObjectRef object);

// Take back the last step, or do the next one again. The objects that they bring back are selected,
// and their number is the result; -1 when there is no step.
std::int32_t undo(FormDocument& document);
std::int32_t redo(FormDocument& document);

}  // namespace ox
