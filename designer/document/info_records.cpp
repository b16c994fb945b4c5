/*
 * Carries the settings of an object between its ObjectRecord and the info records of the library,
 * in both directions. The visit functions list which field belongs to which member, and visitInfo
 * picks the lists that fit an info type by asking which fields it has. toObject runs through them
 * with kStore, readObject with kRead, so a pair added to a list works both ways at once. Text
 * lengths, the unicode mark and select buttons do not fit this scheme and are handled in the
 * public functions at the end.
 */
#include "designer/document/info_records.h"

#include <type_traits>

namespace designer {
namespace {

// visit(field of the library's record, value of the object's record) for each pair. One list serves
// both ways: what is const is read. Line styles and the like are cut to the width of their field.
void visitFrame(auto& info, auto& record, auto&& visit) {
    visit(info.sx, record.sx);
    visit(info.sy, record.sy);
    visit(info.width, record.width);
    visit(info.height, record.height);
}

void visitColours(auto& info, auto& record, auto&& visit) {
    visit(info.fc, record.look.foreColour);
    visit(info.bc, record.look.backColour);
    visit(info.bmode, record.look.backMode);
}

void visitStroke(auto& info, auto& stroke, auto&& visit) {
    visit(info.lwidth, stroke.width);
    visit(info.lstyle, stroke.style);
    visit(info.lcap, stroke.cap);
    // Info types without a join simply skip it, and reading them leaves the join of the record as
    // it was.
    if constexpr (requires { info.ljoin; }) visit(info.ljoin, stroke.join);
}

void visitArrows(auto& info, auto& line, auto&& visit) {
    visit(info.sarrow, line.startArrowStyle);
    visit(info.sarrowSize, line.startArrowSize);
    visit(info.earrow, line.endArrowStyle);
    visit(info.earrowSize, line.endArrowSize);
}

void visitShape(auto& info, auto& record, auto&& visit) {
    visitColours(info, record, visit);
    visitStroke(info, record.look.stroke, visit);
    visit(info.fpat, record.look.fillPattern);
}

void visitTextLook(auto& info, auto& record, auto&& visit) {
    visitColours(info, record, visit);
    visit(info.fpat, record.look.textFillPattern);
    auto& text = record.text;
    visit(info.align, text.textAlign);
    visit(info.xscale, text.fontScale);
    visit(info.fontNo, text.fontNo);
    visit(info.angle, text.fontAngle);
    visit(info.direction, text.textAngle);
    visit(info.size, text.fontSize);
    visit(info.linePitch, text.linePitch);
    visit(info.charPitch, text.charPitch);
    visit(info.indent, text.indent);
    visit(info.bold, text.bold);
    visit(info.italic, text.italic);
    visit(info.underline, text.underline);
    visit(info.strike, text.deleteline);
    visit(info.kinsoku, text.kinsoku);
    visit(info.wordWrap, text.wordWrap);
    visit(info.lineFeed, text.lineFeed);
    visit(info.outline, text.outline);
    visit(info.columns, text.columns);
    visit(info.columnGap, text.columnPitch);
    visit(info.lineDistance, text.lineDistance);
    visit(info.offsetX, text.fieldOffsetX);
    visit(info.offsetY, text.fieldOffsetY);
    visit(info.olWidth, text.outlineStroke.width);
    visit(info.olColor, text.outlineColour);
    visit(info.olStyle, text.outlineStroke.style);
    visit(info.olCap, text.outlineStroke.cap);
    visit(info.olJoin, text.outlineStroke.join);
}

// A select button keeps its settings in the places of text attributes.
void visitButton(auto& info, auto& button, auto&& visit) {
    // These are the same places visitTextLook uses, so an object must go through one of the two
    // lists, never both.
    visit(info.strike, button.posH);
    visit(info.kinsoku, button.posV);
    visit(info.wordWrap, button.style);
    visit(info.lineFeed, button.size);
    visit(info.outline, button.frameWidth);
    visit(info.lineDistance, button.selectLimit);
}

void visitInfo(auto& info, auto& record, auto&& visit) {
    if constexpr (requires { info.sx; }) visitFrame(info, record, visit);
    // The order of the tests matters. Text types have a fill pattern as well as an alignment, so
    // `align` must be asked before the plain shapes take the rest. A straight line keeps its
    // stroke in record.line, the shapes keep theirs in record.look.
    if constexpr (!requires { info.fpat; }) {  // a straight line
        visitColours(info, record, visit);
        visitStroke(info, record.line.stroke, visit);
    } else if constexpr (requires { info.align; }) {
        visitTextLook(info, record, visit);
    } else {
        visitShape(info, record, visit);
    }
    if constexpr (requires { info.sarrow; }) visitArrows(info, record.line, visit);
    if constexpr (requires { info.round; }) {
        visit(info.round, record.look.roundSize);
        visit(info.roundPos, record.look.roundPoint);
    }
    if constexpr (requires { info.arcMode; }) {
        visit(info.arcMode, record.look.arcMode);
        visit(info.x1, record.x1);
        visit(info.y1, record.y1);
        visit(info.x2, record.x2);
        visit(info.y2, record.y2);
    }
    if constexpr (requires { info.curve; }) {
        visit(info.curve, record.look.polyMode);
        visit(info.closed, record.look.polyClose);
    }
    if constexpr (requires { info.fieldNo; }) visit(info.fieldNo, record.field.fieldNo);
}

constexpr auto kStore = [](auto& field, const auto& value) {
    // The target is the field's own type, so the lists need not know how wide each field is.
    field = static_cast<std::remove_reference_t<decltype(field)>>(value);
};
// The int& binds only to a plain int, so every member named in the lists must be one. A member of
// another type would still compile for storing but not for reading.
constexpr auto kRead = [](const auto& field, int& value) { value = static_cast<int>(field); };

template <class Info>
EngineObject<Info> toObject(const ObjectRecord& record) {
    // Fields that no list names keep the value that {} gives them, unless the caller fills them in
    // afterwards.
    EngineObject<Info> object{{}, record.look.effects};
    // Texts have effects of their own, which replace those of the shape set above. readObject
    // makes the same choice, so reading a text leaves record.look.effects alone.
    if constexpr (requires { object.info.align; }) object.look = record.text.effects;
    visitInfo(object.info, record, kStore);
    return object;
}

template <class Info>
void readObject(const EngineObject<Info>& object, ObjectRecord& record) {
    visitInfo(object.info, record, kRead);
    if constexpr (requires { object.info.align; })
        record.text.effects = object.look;
    else
        record.look.effects = object.look;
}

// Old forms may have texts without a column; they are drawn as one.
void repairColumns(TextLook& text) {
    // The gap goes with the columns: 0 columns with a gap of 20 become 1 column with a gap of 0.
    // With 2 columns and a gap of 150 only the gap is reset, by the next line.
    if (text.columns < 1 || text.columns > 5) text.columns = 1, text.columnPitch = 0;
    if (text.columnPitch < 0 || text.columnPitch > 100) text.columnPitch = 0;
}

// The only mark that tells the two kinds apart when reading. A button's style must therefore be
// above 10, or the object comes back as a field.
constexpr int kLastWordWrap = 10;  // above it the place holds the style of a select button

}  // namespace

EngineObject<LineInfo> toLine(const ObjectRecord& record) {
    return toObject<LineInfo>(record);
}

EngineObject<BoxInfo> toBox(const ObjectRecord& record) {
    return toObject<BoxInfo>(record);
}

EngineObject<CircleInfo> toCircle(const ObjectRecord& record) {
    return toObject<CircleInfo>(record);
}

EngineObject<ArcInfo> toArc(const ObjectRecord& record) {
    return toObject<ArcInfo>(record);
}

EngineObject<PolygonInfo> toPolygon(const ObjectRecord& record) {
    return toObject<PolygonInfo>(record);
}

EngineObject<TextInfo> toText(const ObjectRecord& record, int textBytes) {
    auto text = toObject<TextInfo>(record);
    // Set after the conversion, since the record does not supply the length; readInfo does not
    // take it back either.
    text.info.textLen = textBytes;
    text.info.unicode = record.unicode;
    return text;
}

EngineObject<DataInfo> toData(const ObjectRecord& record, int textBytes) {
    EngineObject<DataInfo> data;
    if (record.kind == ObjectKind::kSelectButton) {
        // Only the frame, the button settings, the text colour and the field number are filled in.
        // The effects are fresh ones instead of the record's, and readInfo does not read them back
        // for a button.
        data = {{}, newShapeEffects()};
        visitFrame(data.info, record, kStore);
        visitButton(data.info, record.button, kStore);
        data.info.fc = record.look.foreColour;
        data.info.fieldNo = record.field.fieldNo;
    } else {
        data = toObject<DataInfo>(record);
    }
    // Comes last because both branches replace the whole object, which would wipe out a length set
    // earlier.
    data.info.textLen = textBytes;
    return data;
}

void readInfo(const EngineObject<LineInfo>& line, ObjectRecord& record) {
    readObject(line, record);
}

void readInfo(const EngineObject<BoxInfo>& box, ObjectRecord& record) {
    readObject(box, record);
}

void readInfo(const EngineObject<CircleInfo>& circle, ObjectRecord& record) {
    readObject(circle, record);
}

void readInfo(const EngineObject<ArcInfo>& arc, ObjectRecord& record) {
    readObject(arc, record);
}

void readInfo(const EngineObject<PolygonInfo>& polygon, ObjectRecord& record) {
    readObject(polygon, record);
}

void readInfo(const EngineObject<TextInfo>& text, ObjectRecord& record) {
    readObject(text, record);
    // Any value other than 1 counts as not unicode.
    record.unicode = text.info.unicode == 1;
    repairColumns(record.text);
}

void readInfo(const EngineObject<DataInfo>& data, ObjectRecord& record) {
    // Decides the kind first, because the same places mean text attributes in a field and button
    // settings in a select button. The kind is set in either case, so what the record held before
    // does not matter.
    if (data.info.wordWrap <= kLastWordWrap) {
        record.kind = ObjectKind::kField;
        readObject(data, record);
        repairColumns(record.text);
        return;
    }
    record.kind = ObjectKind::kSelectButton;
    // Text attributes and effects of the record are not touched on this path, so there are no
    // columns to repair.
    visitFrame(data.info, record, kRead);
    visitButton(data.info, record.button, kRead);
    record.look.foreColour = data.info.fc;
    record.field.fieldNo = data.info.fieldNo;
}

}  // namespace designer
