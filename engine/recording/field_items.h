// The fields of a report document's page that a reader can fill in: where they are, what they take
// and which values were recorded. Found by reading forms and calls; nothing is drawn and no device
// is needed.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/recording/document.h"

namespace ox {

enum class FieldItemKind : std::int32_t {
    kBookmark = 0,  // of the page; it has no place
    kText = 4,
    kRadioButton = 5,
    kCheckBox = 6,
    kGridCell = 7,
    // Texts that a reader gives a list of values.
    kComboBox = 8,
    kList = 9,
};

inline constexpr std::u16string_view kBookmarkName = u"@BOOKMARK";
inline constexpr std::u16string_view kMissingCell = u" ";  // that its row lacks

struct FieldItemFont {
    std::string face;       // code page 932
    std::int32_t size = 0;  // tenths of a point
    std::int32_t widthPercent = 100;
    std::uint8_t pitchAndFamily = 0;
    bool trueType = false;
    bool bold = false;
    bool italic = false;
};

struct FieldItem {
    FieldItemKind kind = FieldItemKind::kText;
    std::int32_t page = 1;
    std::int32_t label = 1;    // of the page, or the section drawn on it, from 1
    std::int32_t drawing = 1;  // of this label number
    std::u16string name;       // up to 30 bytes of code page 932
    std::int32_t column = 0;   // grid cells, from 1
    std::int32_t row = 0;

    // Twips from the corner of the page at 100 %, margins and the recorded offset included.
    std::int32_t left = 0;
    std::int32_t top = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;

    std::u16string value;  // as recorded: before the edit mask shapes it
    std::u16string mask;
    FieldItemFont font;
    std::int32_t maximumLength = 0;   // of the mask; 0 any
    std::int32_t selectionLimit = 0;  // of a radio button's group
    std::int32_t order = 0;           // focus order within the page and label
    bool enabled = true;              // calculated fields are not
    bool numeric = false;
    bool multiline = false;
};

// In the order of the calls. What is drawn over itself is there once, as it was last.
std::vector<FieldItem> fieldItemsOf(const ReportDocument&, std::int32_t page);

}  // namespace ox
