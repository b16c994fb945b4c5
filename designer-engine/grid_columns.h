// Grids have the widths and fonts of their columns in their text. When several objects or a group
// change, the text follows.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "designer-engine/page_edit.h"
#include "designer-engine/property_id.h"

namespace ox {

class GridColumns {
  public:
    // Remembers the grids of an object that is going to be changed, also those of groups.
    void add(const SectionSlot& section, ObjectRef object);

    // After the change: columns fill the new frame and, when the property is one of fonts, have the
    // value. False: a longer text made the step too large for undo.
    bool follow(FormDocument& document, PageEdit& edit, PropertyId id, std::int32_t value) const;

  private:
    struct Grid {
        ObjectRef object;
        ObjectRef group;      // that holds it; of kind DRAW_LIST for none
        std::int32_t member;  // its place in that group
        std::int32_t width, height;
        std::int16_t fontNo;
    };
    void add(const SectionSlot& section, ObjectRef object, ObjectRef group, std::int32_t member);
    static void store(FormDocument& document, PageEdit& edit, const Grid& grid,
                      const std::string& text);

    std::vector<Grid> grids_;
};

// A property of fonts in the first column of a grid; nothing for other objects and properties, and
// for a grid that has one font.
std::optional<std::int32_t> firstColumnFont(const SectionSlot& section, ObjectRef object,
                                            PropertyId id);

}  // namespace ox
