/*
 * Carries an object record into the form, either as a change of the selection or as a new object.
 * changeObject() first reads what the selection is now, then compares and picks the smallest
 * engine call that does it: one for the look and place alone, or one that also replaces the text.
 * putObject() builds the text from the record alone and creates the object. Both turn records into
 * engine structs and check texts for their length before the engine is called. Results of the
 * engine pass through orFault() where a refusal would be an error.
 */
#include "designer/document/property_apply.h"

#include "designer-engine/call.h"
#include "designer-engine/change_selection.h"
#include "designer-engine/content_objects.h"
#include "designer-engine/info_fields.h"
#include "designer/document/info_records.h"
#include "designer/document/selection_reader.h"
#include "designer/document/text_bytes.h"

namespace designer {
namespace {

constexpr int kMaxTextBytes = 32767;  // that an object of a form can have
constexpr int kColumnFonts = -1;      // the font number of a grid whose columns have their own

// Content of no bytes is turned down as well as content that is too long.
bool fits(const QByteArray& text) {
    return !text.isEmpty() && text.size() <= kMaxTextBytes;
}

int sizeOf(const QByteArray& text) {
    return static_cast<int>(text.size());
}

// BLY_REFUSED has another meaning for our callers: nothing to change.
std::int32_t orFault(std::int32_t result) {
    // Without this, an object that the engine refused to create would pass as a change with
    // nothing to do, and the user would not be told.
    return result == BLY_REFUSED ? BLY_FAULT : result;
}

// Puts the text together from the values of the record alone, without regard to how it was stored;
// storedText() compares it with the stored one. A kind without such values gives back
// stored.asWritten, so no difference arises.
QByteArray writtenText(const ObjectRecord& record) {
    switch (record.kind) {
        case ObjectKind::kField:
            return fieldText(record.field);
        case ObjectKind::kSelectButton:
            return selectButtonText(record.field);
        case ObjectKind::kBarcode:
            return barcodeText(record.barcode, record.field);
        case ObjectKind::kImage:
            return imageText(record.image, record.field);
        case ObjectKind::kGraph:
            return graphText(record.graph, record.field);
        case ObjectKind::kGrid: {
            // There are no columns to write, so the text stays as it was read.
            if (record.grid.columns.empty()) return record.stored.asWritten;
            // Fitting changes the widths, and the record is const, so it works on a copy. Only the
            // text gets the fitted widths.
            GridContent grid = record.grid;
            fitGridColumns(grid, record.width, record.height);
            return gridText(grid, record.field);
        }
        default:
            return record.stored.asWritten;
    }
}

// The font number comes apart from the font because it is also a mark: with kColumnFonts the fonts
// stand in the text of the columns.
ox::GridInfo toGrid(const ObjectRecord& record, int length, int fontNo) {
    const GridFont& font = record.grid.ownFont;
    return {.sx = record.sx,
            .sy = record.sy,
            .width = record.width,
            .height = record.height,
            .contentLen = length,
            .fieldNo = record.field.fieldNo,
            .charPitch = font.charPitch,
            .bold = font.bold,
            .italic = font.italic,
            .fontNo = fontNo,
            .size = font.fontSize,
            .xscale = font.fontScale,
            .fc = record.look.foreColour,
            .bc = record.look.backColour};
}

// The number of the kind goes to the engine as the subtype, so the values of ObjectKind for these
// kinds cannot be renumbered freely.
ox::BigInfo toBig(const ObjectRecord& record, int length) {
    return {.sx = record.sx,
            .sy = record.sy,
            .width = record.width,
            .height = record.height,
            .fixed = record.field.fixed,
            .subtype = static_cast<std::int32_t>(record.kind),
            .contentLen = length,
            .fieldNo = record.field.fieldNo};
}

// The text is passed without a length; info.contentLen has to tell it, and must be that of the
// same text.
template <class Info>
std::int32_t createContent(std::int32_t form, const Info& info, const QByteArray& text) {
    return orFault(ox::withDocument(form, [&](ox::FormDocument& document) {
        return ox::createContentObject(document, info, text.constData());
    }));
}

template <class Info>
std::int32_t replaceContent(std::int32_t form, const Info& info, const QByteArray& text) {
    return orFault(ox::withDocument(form, [&](ox::FormDocument& document) {
        return ox::replaceContentObject(document, info, text.constData());
    }));
}

// A refusal goes through as it is, unlike in the two functions above: no text is replaced here, so
// it does mean that nothing changes.
template <class Info>
std::int32_t changeContent(std::int32_t form, const Info& info) {
    return ox::withDocument(
        form, [&](ox::FormDocument& document) { return ox::changeContentObject(document, info); });
}

// Stores words with either of two engine calls of the same signature, blyTextPutInfo for a new
// text and blyTextChangeInfo2 for a change. Both forms of the words are handed over, and a unit
// count of 0 goes with the code page form.
std::int32_t storeWords(std::int32_t form, const ObjectRecord& record,
                        decltype(&blyTextPutInfo) store) {
    // Words that the code page lacks become UTF-16 even if the record does not ask for it, since
    // their bytes would lose characters.
    const bool wide = record.unicode || !fitsCodePage(record.words);
    const QByteArray bytes = toBytes(record.words);
    const auto units = static_cast<int>(record.words.size());
    // The limit is in bytes, so a UTF-16 text may have 16383 units: 16384 would take 32768 bytes.
    const int length = wide ? 2 * units : sizeOf(bytes);
    if (length < 1 || length > kMaxTextBytes) return BLY_FAULT;
    EngineObject<TextInfo> text = toText(record, length);
    text.info.unicode = wide;
    return orFault(store(form, &text.info, &text.look, bytes, wide ? units : 0,
                         reinterpret_cast<const char16_t*>(record.words.utf16())));
}

// One object takes the values of `wanted`; `now` is what it is.
std::int32_t changeFrom(std::int32_t form, const ObjectRecord& now, ObjectRecord wanted) {
    // The caller's record may carry an older stored text. Taking the present one keeps it from
    // counting as a difference, and makes storedText() start from what the form has now.
    wanted.stored = now.stored;
    if (wanted == now) return BLY_REFUSED;
    const auto change = [&](auto object, auto call) {
        return call(form, &object.info, &object.look);
    };
    // Whether the text differs decides below between the call that leaves the text alone and the
    // one that replaces it.
    const QByteArray text = storedText(wanted);
    const bool newText = text != now.stored.text;
    // An unchanged text is not measured, so an object can still be moved or coloured whatever its
    // text is.
    if (newText && !fits(text)) return BLY_FAULT;
    const int length = sizeOf(text);
    switch (now.kind) {
        case ObjectKind::kLine:
            return change(toLine(wanted), blyLineChangeInfo);
        case ObjectKind::kBox:
            return change(toBox(wanted), blyBoxChangeInfo);
        case ObjectKind::kCircle:
            return change(toCircle(wanted), blyCircleChangeInfo);
        case ObjectKind::kArc:
            return change(toArc(wanted), blyArcChangeInfo);
        case ObjectKind::kPolygon: {
            // The number of points is that of the object in the form, whose points stay.
            const auto polygon = toPolygon(wanted);
            return blyPolygonChangeInfo(form, now.pointCount, &polygon.info, &polygon.look);
        }
        case ObjectKind::kText:
            // Only new words or a new encoding need the call that takes a text.
            if (wanted.words != now.words || wanted.unicode != now.unicode)
                return storeWords(form, wanted, blyTextChangeInfo2);
            return change(toText(wanted, length), blyTextChangeInfo);
        case ObjectKind::kField:
        case ObjectKind::kSelectButton: {
            const auto data = toData(wanted, length);
            if (!newText) return blyDataChangeInfo(form, &data.info, &data.look);
            return orFault(blyDataChangeInfo2(form, &data.info, &data.look, text));
        }
        // With the text unchanged the grid keeps its font number. A new text has a font for each
        // column, so the number becomes the mark for that.
        case ObjectKind::kGrid:
            if (!newText)
                return changeContent(form, toGrid(wanted, length, wanted.grid.ownFont.fontNo));
            return replaceContent(form, toGrid(wanted, length, kColumnFonts), text);
        case ObjectKind::kBarcode:
        case ObjectKind::kImage:
        case ObjectKind::kGraph:
            if (!newText) return changeContent(form, toBig(wanted, length));
            return replaceContent(form, toBig(wanted, length), text);
        default:
            return BLY_REFUSED;
    }
}

// All properties go to the engine in one call, which makes them one step to undo and lets them
// fail together.
std::int32_t changeSeveral(std::int32_t form, const ObjectRecord& record,
                           const std::vector<PropertyId>& properties, bool recordUndo) {
    std::vector<ox::PropertyValue> values;
    for (const PropertyId id : properties) values.push_back({id, propertyValue(record, id)});
    return ox::withDocument(form, [&](ox::FormDocument& document) {
        return ox::changeSelection(document, values, recordUndo);
    });
}

}  // namespace

QByteArray storedText(const ObjectRecord& record) {
    return keepStored(record.stored, writtenText(record));
}

std::int32_t changeObject(std::int32_t form, const ObjectRecord& record,
                          const std::vector<PropertyId>& properties, bool recordUndo) {
    // It starts as a copy, so whatever readSelection() leaves alone equals the record and does not
    // look like a change.
    ObjectRecord now = record;
    readSelection(form, now);
    // The selection may have changed or gone since the record was read; its values would then
    // reach the wrong object.
    if (now.kind != record.kind) return BLY_FAULT;
    return isSeveral(now.kind) ? changeSeveral(form, record, properties, recordUndo)
                               : changeFrom(form, now, record);
}

std::int32_t putObject(std::int32_t form, const ObjectRecord& record) {
    const auto put = [&](auto object, auto call) {
        return orFault(call(form, &object.info, &object.look));
    };
    // Lines, shapes and texts are done within the switch. The kinds that go on below have their
    // content in one text and need a field number.
    switch (record.kind) {
        case ObjectKind::kLine:
            return put(toLine(record), blyLinePutInfo);
        case ObjectKind::kBox:
            return put(toBox(record), blyBoxPutInfo);
        case ObjectKind::kCircle:
            return put(toCircle(record), blyCirclePutInfo);
        case ObjectKind::kArc:
            return put(toArc(record), blyArcPutInfo);
        case ObjectKind::kPolygon:
            return put(toPolygon(record), blyPolygonPutInfo);
        case ObjectKind::kText:
            return storeWords(form, record, blyTextPutInfo);
        default:
            break;
    }
    ObjectRecord created = record;
    // A record copied from another object may bring its stored text along. Cleared, it also leaves
    // a kind without content, or a grid without columns, with an empty text, which fits() turns
    // down below.
    created.stored = {};
    created.field.fieldNo = blyGetNextFieldNo(form);
    if (created.kind == ObjectKind::kBarcode) {
        // The size goes in as the wanted frame and comes out as the measured one. This must
        // precede the text and toBig(), which both take the values from created.
        QSize size(created.width, created.height);
        measureBarcode(form, created.barcode, {}, size);  // one without a symbol keeps its frame
        created.width = size.width();
        created.height = size.height();
    }
    const QByteArray text = writtenText(created);
    if (!fits(text)) return BLY_FAULT;
    const int length = sizeOf(text);
    if (isBig(created.kind)) return createContent(form, toBig(created, length), text);
    if (created.kind == ObjectKind::kGrid)
        return createContent(form, toGrid(created, length, kColumnFonts), text);
    // What is left must be a field or a select button, as these share the data struct.
    if (!isTextField(created.kind)) return BLY_FAULT;
    const auto data = toData(created, length);
    return orFault(blyDataPutInfo(form, &data.info, &data.look, text));
}

}  // namespace designer
