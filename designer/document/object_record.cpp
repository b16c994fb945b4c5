/*
 * Supplies the default effects of shapes and texts, compares and resets them, and prepares a
 * record for the next new object. One record serves object after object: beginNewObject clears
 * what belonged to the last one, while the look stays for the next.
 */
#include "designer/document/object_record.h"

#include <cstring>
#include <type_traits>

#include "designer-engine/default_attributes.h"
#include "designer-engine/info_fields.h"

namespace designer {

ExtendedDrawAttributes newShapeEffects() {
    return ox::objDefaultAttributes(ox::AttributeForm::kShape);
}

ExtendedDrawAttributes newTextEffects() {
    ExtendedDrawAttributes effects = ox::objDefaultAttributes(ox::AttributeForm::kText);
    effects.frameSize = 100;
    return effects;
}

bool operator==(const ExtendedDrawAttributes& a, const ExtendedDrawAttributes& b) {
    // Comparing bytes is right only if equal values have equal bytes; padding or a floating-point
    // member would stop the build here.
    static_assert(std::has_unique_object_representations_v<ExtendedDrawAttributes>);
    return std::memcmp(&a, &b, sizeof a) == 0;
}

GridFont fontOf(const TextLook& text) {
    // The order is that of the members of GridFont. setFont() copies the same six back and leaves
    // the rest of the TextLook alone.
    return {text.fontNo, text.fontSize, text.fontScale, text.charPitch, text.bold, text.italic};
}

void setFont(TextLook& text, const GridFont& font) {
    text.fontNo = font.fontNo;
    text.fontSize = font.fontSize;
    text.fontScale = font.fontScale;
    text.charPitch = font.charPitch;
    text.bold = font.bold;
    text.italic = font.italic;
}

bool isFieldObject(const ObjectRecord& record) {
    return isTextField(record.kind) || record.kind == ObjectKind::kGrid ||
           (isBig(record.kind) && !record.field.fixed);
}

void dropEffects(ObjectRecord& record) {
    constexpr int kLastPattern = 100;
    Look& look = record.look;
    look.effects = newShapeEffects();
    record.text.effects = newTextEffects();
    look.backMode = 2;
    // Pattern 100 itself stays, 101 becomes 1.
    if (look.fillPattern > kLastPattern) look.fillPattern = 1;
    if (look.textFillPattern > kLastPattern) look.textFillPattern = 1;
}

void beginNewObject(ObjectRecord& record, ObjectKind kind, const QString& fieldName) {
    record.kind = kind;
    record.stored = {};
    // fieldName must not refer to the name in this record, which is emptied here before it is
    // read.
    record.field = {};
    record.field.fieldName = fieldName;
    switch (kind) {
        case ObjectKind::kGrid:
            // Uses the font and size in the record, so these must be set before.
            record.grid = newGrid(fontOf(record.text), record.width, record.height);
            return;
        case ObjectKind::kBarcode:
            // Only the content goes; the other barcode settings carry over.
            record.barcode.data.clear();
            return;
        case ObjectKind::kImage:
            record.image = {.backMode = record.image.backMode, .dpi = 0, .fileName = {}};
            return;
        case ObjectKind::kGraph:
            record.graph.wall = record.graph.floor = {};
            return;
        default:
            break;
    }
    record.words.clear();
}

}  // namespace designer
