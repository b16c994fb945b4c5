/*
 * Fills a record from what is selected in a form of the engine. readSelection tries one reader per
 * kind of object until one succeeds; that reader sets the kind, the look and, for objects with
 * content, the stored text. readSharedLook then overlays the values that the engine reports for
 * the selection as a whole, and needs the kind that readSelection left. Members that the
 * successful reader doesn't touch keep what the record had before.
 */
#include "designer/document/selection_reader.h"

#include <algorithm>
#include <vector>

#include "designer-engine/change_selection.h"
#include "designer-engine/content_objects.h"
#include "designer-engine/info_fields.h"
#include "designer/document/info_records.h"
#include "designer/document/property_values.h"
#include "designer/document/text_bytes.h"

namespace designer {
namespace {

// The buffer has one byte more than the text for the closing zero, which is cut off again: a
// length of 5 takes 6 bytes and returns 5. A negative length counts as 0, and a failed call gives
// an empty array.
QByteArray readString(std::int32_t form, int length, std::int32_t (*get)(std::int32_t, char*)) {
    QByteArray text(std::max(length, 0) + 1, '\0');
    if (get(form, text.data()) != 0) return {};
    text.chop(1);
    return text;
}

// Info is deduced from the engine function passed in, so the function alone selects the matching
// structure. On failure the record stays untouched and the next reader can try.
template <class Info>
bool readShape(std::int32_t form, std::int32_t (*get)(std::int32_t, Info*, ExtendedDrawAttributes*),
               ObjectKind kind, ObjectRecord& record) {
    EngineObject<Info> object{};
    if (get(form, &object.info, &object.look) != 0) return false;
    record.kind = kind;
    readInfo(object, record);
    return true;
}

bool readGroup(std::int32_t form, ObjectRecord& record) {
    if (blyGroupGetInfo(form, &record.sx, &record.sy, &record.width, &record.height) != 0)
        return false;
    record.kind = ObjectKind::kGroup;
    return true;
}

bool readPolygon(std::int32_t form, ObjectRecord& record) {
    EngineObject<PolygonInfo> polygon{};
    if (blyPolygonGetInfo(form, &record.sx, &record.sy, &record.width, &record.height,
                          &record.pointCount, &polygon.info, &polygon.look) != 0)
        return false;
    record.kind = ObjectKind::kPolygon;
    readInfo(polygon, record);
    // Comes after readInfo so that the frame of the box size is the one that remains in the
    // record.
    blyPolygonGetBoxSize(form, &record.sx, &record.sy, &record.width, &record.height);
    return true;
}

bool readText(std::int32_t form, ObjectRecord& record) {
    EngineObject<TextInfo> text{};
    if (blyTextGetInfo(form, &text.info, &text.look) != 0) return false;
    record.kind = ObjectKind::kText;
    readInfo(text, record);
    const auto length = static_cast<std::size_t>(std::max(text.info.textLen, 0));
    // The bytes are a zero-ended text or, for UTF-16, its escaped form.
    std::vector<char> bytes(4 * length + 3);
    std::vector<char16_t> units(length / 2 + 1);
    // The object is a text even if its string can't be had, so the search for a kind ends here
    // with the stored text still empty.
    if (blyTextGetString(form, bytes.data(), units.data(), 0) != 0) return true;
    record.words = record.unicode ? QString::fromUtf16(units.data()) : fromBytes(bytes.data());
    const auto* stored =
        record.unicode ? reinterpret_cast<const char*>(units.data()) : bytes.data();
    // The length counts bytes in both cases, which is why the UTF-16 units are viewed as char.
    record.stored.text = {stored, static_cast<qsizetype>(length)};
    return true;
}

// No kind is assigned here; the test for a select button relies on the one that stands after
// readInfo.
bool readData(std::int32_t form, ObjectRecord& record) {
    EngineObject<DataInfo> data{};
    if (blyDataGetInfo(form, &data.info, &data.look) != 0) return false;
    readInfo(data, record);
    record.stored =
        readFieldText(readString(form, data.info.textLen, blyDataGetString), record.field);
    if (record.kind == ObjectKind::kSelectButton)
        record.stored.asWritten = selectButtonText(record.field);
    return true;
}

// The selected grid or big object and its place; nothing when it is another.
template <class Info>
std::optional<ox::ContentObject<Info>> readContentObject(std::int32_t form, ObjectRecord& record) {
    // The form must be one that findDocument knows, as its result is dereferenced at once.
    auto object = ox::selectedContentObject<Info>(*ox::findDocument(form));
    if (!object) return object;
    const Info& info = object->info;
    record.sx = info.sx;
    record.sy = info.sy;
    record.width = info.width;
    record.height = info.height;
    record.field.fieldNo = info.fieldNo;
    return object;
}

bool readGrid(std::int32_t form, ObjectRecord& record) {
    const auto grid = readContentObject<ox::GridInfo>(form, record);
    if (!grid) return false;
    const ox::GridInfo& info = grid->info;
    GridFont& own = record.grid.ownFont;
    own.charPitch = info.charPitch;
    own.bold = info.bold;
    own.italic = info.italic;
    own.fontNo = info.fontNo;
    own.fontSize = info.size;
    own.fontScale = info.xscale;
    record.look.foreColour = info.fc;
    record.look.backColour = info.bc;
    record.kind = ObjectKind::kGrid;
    // Needs the width and height that readContentObject has put into the record, and gets
    // record.grid with ownFont already filled.
    record.stored = readGridText(QByteArray::fromStdString(grid->content), record.width,
                                 record.height, record.grid, record.field);
    // The text font shows that of the first column; a grid without columns leaves it as it was.
    if (!record.grid.columns.empty()) setFont(record.text, record.grid.columns.front().font);
    return true;
}

bool readBig(std::int32_t form, ObjectRecord& record) {
    const auto object = readContentObject<ox::BigInfo>(form, record);
    if (!object) return false;
    // The subtype is a plain number from the form, so it may match none of the cases below; the
    // default then replaces the kind.
    record.kind = static_cast<ObjectKind>(object->info.subtype);
    record.field.fixed = object->info.fixed == 1;
    const QByteArray text = QByteArray::fromStdString(object->content);
    switch (record.kind) {
        case ObjectKind::kBarcode:
            record.stored = readBarcodeText(text, record.barcode, record.field);
            break;
        case ObjectKind::kImage:
            record.stored = readImageText(text, record.image, record.field);
            break;
        case ObjectKind::kGraph:
            record.stored = readGraphText(text, record.graph, record.field);
            break;
        default:  // of a damaged form: it can be moved and deleted
            record.kind = ObjectKind::kUnknown;
            // The content goes unchanged into all three parts, since nothing here can take it
            // apart.
            record.stored = {text, text, text};
    }
    return true;
}

bool readSeveral(std::int32_t form, ObjectRecord& record) {
    // The call also refuses a frame without a height, such as that of two level lines, but gives
    // it.
    constexpr int kNone = -1;
    int x = 0;
    int y = 0;
    int width = kNone;
    int height = kNone;
    // A width still at -1 shows that the call gave no frame at all. Two level lines may fail with
    // width 300 and height 0; as 300 is not -1, their frame is kept.
    if (blyAreaGetSize(form, &x, &y, &width, &height) != 0 && width == kNone) return false;
    record.kind = ObjectKind::kSeveral;
    record.sx = x;
    record.sy = y;
    record.width = width;
    record.height = height;
    return true;
}

}  // namespace

void readSelection(std::int32_t form, ObjectRecord& record) {
    // Shapes and groups write no stored text, so that of the previous selection would otherwise
    // stay.
    record.stored = {};
    // The first reader that succeeds ends the chain. readSeveral has to be last, because it
    // accepts whatever has a frame and would hide the kind of a single object.
    const bool found = readShape(form, blyLineGetInfo, ObjectKind::kLine, record) ||
                       readShape(form, blyBoxGetInfo, ObjectKind::kBox, record) ||
                       readShape(form, blyCircleGetInfo, ObjectKind::kCircle, record) ||
                       readShape(form, blyArcGetInfo, ObjectKind::kArc, record) ||
                       readPolygon(form, record) || readText(form, record) ||
                       readData(form, record) || readGrid(form, record) || readBig(form, record) ||
                       readGroup(form, record) || readSeveral(form, record);
    if (!found) record.kind = ObjectKind::kNone;
}

void readSharedLook(std::int32_t form, ObjectRecord& record) {
    const ox::SelectionLook look = ox::lookOfSelection(*ox::findDocument(form));
    // setPropertyValue picks the place by record.kind, so call this after readSelection.
    // Properties missing from the list keep their values, as do the effects when none are given.
    for (const auto& [id, value] : look.values) setPropertyValue(record, id, value);
    if (look.fillEffects) record.look.effects = *look.fillEffects;
}

}  // namespace designer
