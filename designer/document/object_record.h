// The current object: the one that is selected, or what the next one will look like. Panel and
// dialogs show it; a change goes from a copy of it to the form and is read back from there.
#pragma once

#include <QRect>
#include <QString>
#include <cstdint>

#include "designer/document/barcode_info.h"
#include "designer/document/field_info.h"
#include "designer/document/graph_info.h"
#include "designer/document/grid_content.h"
#include "designer/document/stored_text.h"
#include "include/oxedit101.h"

namespace designer {

// The numbers of the drawing tools; those of the mouse states are ten times as large.
enum class ObjectKind : std::int32_t {
    kNone = 0,
    kGroup = 1,
    kGrid = 9,
    kBarcode = 11,
    kImage = 12,
    kGraph = 13,
    kLine = 14,
    kBox = 15,
    kCircle = 16,
    kArc = 17,
    kPolygon = 18,
    kText = 19,
    kField = 20,         // a text field
    kSelectButton = 21,  // a text field that is drawn as a button
    kSeveral = 22,       // more than one object is selected
    kUnknown = 23,       // of a damaged form
};

constexpr bool isBig(ObjectKind kind) {
    return kind == ObjectKind::kBarcode || kind == ObjectKind::kImage || kind == ObjectKind::kGraph;
}
constexpr bool isSeveral(ObjectKind kind) {
    return kind == ObjectKind::kGroup || kind == ObjectKind::kSeveral;
}
constexpr bool isTextField(ObjectKind kind) {
    return kind == ObjectKind::kField || kind == ObjectKind::kSelectButton;
}
constexpr bool hasText(ObjectKind kind) {
    return kind == ObjectKind::kText || isTextField(kind);
}

// Colours are 0x00BBGGRR. Widths of lines are dots or, from here on, in 0.01 mm.
constexpr int kMillimetres = 65536;

// Line style: 0 solid, 1 dashed, 2 dotted, 3 dash-dot, 4 dash-dot-dot, 5 none.
struct Stroke {
    int width = 1;
    int style = 0;
    int cap = 0;
    int join = 0;

    bool operator==(const Stroke&) const = default;
};

// Straight lines have a stroke of their own, see strokeOf().
struct LineLook {
    Stroke stroke;
    int startArrowStyle = 0;  // 0 none, 1 to 5
    int startArrowSize = 1;   // 1 to 9
    int endArrowStyle = 0;
    int endArrowSize = 1;

    bool operator==(const LineLook&) const = default;
};

// What a new object has: nothing of it shows until an effect, a frame or a gradient is switched on.
ExtendedDrawAttributes newShapeEffects();
ExtendedDrawAttributes newTextEffects();
bool operator==(const ExtendedDrawAttributes& a, const ExtendedDrawAttributes& b);

struct Look {
    int foreColour = 0;
    int backColour = 0xFFFFFF;
    int backMode = 2;         // 1 transparent, 2 opaque
    Stroke stroke;            // of boxes, circles, arcs and polygons
    int fillPattern = 0;      // 0 to 100 and 201 to 248 patterns, 101 to 107 gradients, 301 to 340
                              // textures
    int textFillPattern = 1;  // of texts and text fields
    int roundSize = 0;        // 0.01 mm
    int roundPoint = 0;       // 1 top left + 2 top right + 4 bottom left + 8 bottom right
    int arcMode = 1;          // 1 arc, 2 pie, 3 chord
    int polyMode = 1;         // 1 straight, 0 Bézier
    int polyClose = 1;
    ExtendedDrawAttributes effects = newShapeEffects();

    bool operator==(const Look&) const = default;
};

// Of texts and text fields. A selected grid leaves the font of its first column here, for the next
// object.
struct TextLook {
    int fontNo = 0;       // in the form's font list
    int fontSize = 120;   // 0.1 point
    int fontScale = 100;  // width of characters in percent
    int textAlign = 0;    // 0 left, 1 right, 2 centre, 3 justified
    int fontAngle = 0;    // degrees
    int textAngle = 0;    // 0 horizontal, 1 vertical, 2 and 3 the same reversed
    int linePitch = 128;  // points + 128
    int charPitch = 128;  // points + 128
    int indent = 0;       // points
    int bold = 0;
    int italic = 0;
    int underline = 0;  // 0 none, 1 to 4 broken lines, 5 single, 6 double, 7 thick
    int deleteline = 0;
    int kinsoku = 0;
    int wordWrap = 0;
    int lineFeed = 0;  // 0 downwards, 1 upwards, one line at 2 top, 3 centre, 4 bottom
    int outline = 0;
    int columns = 1;        // 1 to 5
    int columnPitch = 0;    // points
    int lineDistance = 50;  // 50 + 0.1 mm
    int fieldOffsetX = 0;   // 0.1 mm
    int fieldOffsetY = 0;
    Stroke outlineStroke{0, 0, 0, 0};  // its width is in 0.01 mm, 0 to 1000
    int outlineColour = 0;
    ExtendedDrawAttributes effects = newTextEffects();

    bool operator==(const TextLook&) const = default;
};

// Grids have fonts of their own kind.
GridFont fontOf(const TextLook& text);
void setFont(TextLook& text, const GridFont& font);

struct ObjectRecord {
    ObjectKind kind = ObjectKind::kNone;  // of the selection

    // Twips. Of a line: its start and the way to its end, which may be negative. Of a group or
    // several objects: the frame around all.
    int sx = 0, sy = 0, width = 0, height = 0;
    int x1 = 0, y1 = 0, x2 = 0, y2 = 0;  // start and end of an arc, from (sx, sy)
    int pointCount = 0;                  // of a polygon

    Look look;
    LineLook line;
    TextLook text;
    // Of a text object. Whether it is stored as UTF-16 follows from its characters.
    QString words;
    bool unicode = false;  // the text object in the form holds UTF-16

    FieldInfo field;
    SelectButton button;
    BarcodeInfo barcode;
    ImageInfo image;
    GraphInfo graph;
    GridContent grid;

    StoredText stored;  // of the selected object's text or settings

    QRect frame() const { return {sx, sy, width, height}; }
    bool operator==(const ObjectRecord&) const = default;
};

// Width and style that panel and tools show for this kind: those of straight lines are apart.
inline Stroke& strokeOf(ObjectRecord& record, ObjectKind kind) {
    return kind == ObjectKind::kLine ? record.line.stroke : record.look.stroke;
}
inline const Stroke& strokeOf(const ObjectRecord& record, ObjectKind kind) {
    return kind == ObjectKind::kLine ? record.line.stroke : record.look.stroke;
}

// Likewise the effects: those of texts and text fields are apart.
inline ExtendedDrawAttributes& effectsOf(ObjectRecord& record, ObjectKind kind) {
    return hasText(kind) ? record.text.effects : record.look.effects;
}
inline const ExtendedDrawAttributes& effectsOf(const ObjectRecord& record, ObjectKind kind) {
    return hasText(kind) ? record.text.effects : record.look.effects;
}

// True for text fields and grids, and for barcodes, images and graphs that get values.
bool isFieldObject(const ObjectRecord& record);

// Back to default effects, an opaque back, no gradient or texture: they are of one object, and what
// is chosen afterwards is for the next one.
void dropEffects(ObjectRecord& record);

// Turns the record into what a new object of the kind begins with, before its frame is set: nothing
// of the field that was selected before. Colours, lines, fonts and the settings of barcodes and
// graphs stay, so that several objects in a row look alike. fieldName: of FieldNames::next(), for
// the kinds that are fields.
void beginNewObject(ObjectRecord& record, ObjectKind kind, const QString& fieldName = {});

}  // namespace designer
