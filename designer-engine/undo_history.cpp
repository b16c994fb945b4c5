/*
 * Keeps the steps in one deque that done_ divides: those before it can be taken back, those from
 * it on done again. elements_ is the sum over both parts. add() first drops the steps that were
 * taken back, then the oldest ones until the sum is within capacity_.
 */
#include "designer-engine/undo_history.h"

#include <iterator>
#include <utility>

namespace ox {

void UndoHistory::setBufferBytes(std::int32_t bytes) {
    capacity_ = bytes > 0 ? bytes / kElementBytes : 0;
    clear();
}

void UndoHistory::clear() {
    steps_.clear();
    done_ = 0;
    elements_ = 0;
}

void UndoHistory::add(UndoStep&& step) {
    while (steps_.size() > done_) {
        elements_ -= steps_.back().elements;
        steps_.pop_back();
    }
    steps_.push_back(std::move(step));
    elements_ += steps_.back().elements;
    // A step larger than the whole capacity empties the history, itself included.
    while (elements_ > capacity_ && !steps_.empty()) {
        elements_ -= steps_.front().elements;
        steps_.pop_front();
    }
    done_ = steps_.size();
}

bool UndoHistory::joinLastTwo() {
    if (done_ < 2) return false;
    UndoStep& first = steps_[done_ - 2];
    const UndoStep second = std::move(steps_[done_ - 1]);
    const auto append = [](auto& to, const auto& from) {
        to.insert(to.end(), from.begin(), from.end());
    };
    // The second step's data goes behind the first's, so going through the runs backwards still
    // takes the later edit back first.
    append(first.runs, second.runs);
    append(first.before, second.before);
    append(first.after, second.after);
    append(first.order, second.order);
    first.elements += second.elements;
    steps_.erase(steps_.begin() + static_cast<std::ptrdiff_t>(done_ - 1));
    --done_;
    return true;
}

}  // namespace ox
