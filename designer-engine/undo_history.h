// The steps of editing that can be taken back: images of the records that each touched, and what it
// changed in the drawing order.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <string>
#include <vector>

#include "engine/form/records.h"

namespace ox {

// Drawing order before and after an edit: entries are taken out, then a block of them is put in.
struct OrderChange {
    std::int16_t operation = 0;           // as of UndoStep::Run
    std::vector<std::int32_t> removedAt;  // ascending places in the old order
    std::vector<DrawListEntry> removed;
    std::int32_t insertedAt = 0;  // place in the new order
    std::vector<DrawListEntry> inserted;

    // The same entries, at other places: each counts once.
    bool moves() const { return operation == 9 || operation == 10; }
};

struct UndoStep {
    struct Run {                 // consecutive records
        std::int16_t operation;  // 6 new, 7 delete, 8 change, 9 and 10 order, 11 and 12 group
        std::int16_t kind;
        std::int32_t first;
        std::int32_t count;
        bool follows = false;  // another object's change, and is not selected with it
    };
    // A record may be touched twice: undo goes through the runs backwards, redo forwards.
    std::vector<Run> runs;
    std::vector<std::byte> before;  // the records of all runs, one after the other
    std::vector<std::byte> after;
    std::vector<OrderChange> order;
    std::string newField;       // as the history has it on the other side of the step
    std::int32_t elements = 0;  // records and entries of the drawing order
};

// The steps that can be taken back, and behind them those that can be done again.
class UndoHistory {
  public:
    static constexpr std::int32_t kElementBytes = 384;  // what the user's buffer size is divided by

    // Forgets every step.
    void setBufferBytes(std::int32_t bytes);
    std::int32_t capacity() const { return capacity_; }  // elements
    void clear();

    // Steps taken back before can no longer be done again; the oldest ones give way. The caller
    // has seen that the step fits.
    void add(UndoStep&& step);
    bool joinLastTwo();  // false when there are not two

    // The step to take back or do again, null without one; moves past it when told.
    const UndoStep* last() const { return done_ ? &steps_[done_ - 1] : nullptr; }
    const UndoStep* next() const { return done_ < steps_.size() ? &steps_[done_] : nullptr; }
    void tookBack() { newField.swap(steps_[--done_].newField); }
    void didAgain() { newField.swap(steps_[done_++].newField); }

    const std::deque<UndoStep>& steps() const { return steps_; }
    std::size_t done() const { return done_; }

    // The last field that was drawn, or pasted alone, while it has the name that it got by itself.
    // Formulas with that name do not mean it: nobody has typed it there since.
    std::string newField;

  private:
    std::deque<UndoStep> steps_;
    std::size_t done_ = 0;
    std::int32_t elements_ = 0;
    std::int32_t capacity_ = (1 << 20) / kElementBytes;
};

}  // namespace ox
