// The drawings of a page as its readers tell them apart: two receipts of one form have fields of
// the same names.
#pragma once

#include <cstdint>
#include <map>

namespace ox {

// The label of a page that is filled now; sections of a variable-length form count likewise.
struct PlayedLabel {
    std::int32_t page = 1;
    std::int32_t label = 1;
    std::int32_t drawing = 1;  // of this label number on the page
};

// Follows the calls of a page. What is drawn over itself, in the same place, is one drawing.
class LabelCount {
  public:
    LabelCount() = default;
    explicit LabelCount(std::int32_t page) : page_(page) {}

    void putForm() {
        label_ = 1;
        move();
    }
    void setLabel(std::int32_t label) { label_ = label; }
    void move() { ++place_; }

    // The form or section that is drawn now.
    PlayedLabel draw() {
        Drawings& drawings = drawings_[label_];
        if (drawings.lastPlace != place_) {
            drawings.lastPlace = place_;
            ++drawings.count;
        }
        return {page_, label_, drawings.count};
    }
    void endSection() {
        ++label_;
        move();
    }

  private:
    struct Drawings {
        std::int32_t count = 0;
        std::int32_t lastPlace = -1;
    };

    std::int32_t page_ = 1;
    std::int32_t label_ = 1;
    std::int32_t place_ = 0;
    std::map<std::int32_t, Drawings> drawings_;
};

}  // namespace ox
