// The pens, brushes and fonts that a metafile makes and selects by number.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "platform/emf/emf_record.h"
#include "platform/emf/emf_transform.h"

namespace platform::inline oxlayer::emf {

// Sizes in the records are the metafile's own, so pens and fonts are made when they are used and
// again when the scale has changed.
class Objects {
  public:
    // Patterns are enlarged as the picture is, or those for screens would look grey on paper.
    // `scale`: from pixels of the device that it was recorded for, which had `dpi`, to those drawn.
    Objects(double scale, double dpi);
    ~Objects();

    static bool isCreation(std::uint32_t type);
    void create(const Record& record);
    void remove(std::uint32_t index);
    void select(std::uint32_t index);

    // Puts what is selected into the context.
    void apply(HDC dc, const Transform& transform);
    HFONT font() const { return applied_[Fonts]; }

    // What SaveDC keeps.
    using Selection = std::array<std::uint32_t, 3>;
    Selection selection() const { return {selected_[0], selected_[1], selected_[2]}; }
    void restore(const Selection& old) {
        std::copy(old.begin(), old.end(), selected_);
        std::fill(std::begin(applied_), std::end(applied_), 0);
    }

  private:
    enum Kind { Pens, Brushes, Fonts };
    struct Slot {
        std::vector<std::uint8_t> record;
        HGDIOBJ made = 0;
        Transform madeFor;
    };

    static std::optional<Kind> kindOf(std::uint32_t type);
    HGDIOBJ make(HDC dc, const Record& record, const Transform& transform) const;

    const int patternDot_;  // pixels drawn for one of a pattern
    const int hatchDot_;
    std::vector<Slot> slots_;
    std::uint32_t selected_[3] = {kStockObject + BLACK_PEN, kStockObject + WHITE_BRUSH,
                                  kStockObject + SYSTEM_FONT};
    HGDIOBJ applied_[3] = {};
};

}  // namespace platform::inline oxlayer::emf
