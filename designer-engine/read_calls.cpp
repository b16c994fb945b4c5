// The calls that read the selected object.
#include <cstdio>
#include <cstring>

#include "designer-engine/call.h"
#include "designer-engine/content_objects.h"
#include "designer-engine/info_fields.h"
#include "designer-engine/selection.h"

using namespace ox;

namespace {

// read(const Record&, FormDocument&) for the one selected object.
template <class Record, class Read, class... Pointer>
std::int32_t readSelected(std::int32_t form, RecordKind kind, Read read, const Pointer*... needed) {
    // The pointers a call writes through are handed on to withDocument as well, so a new output
    // must be added both to the lambda and to this list.
    return withDocument(
        form,
        [&](FormDocument& document) {
            // Another kind of object, or a second one selected beside it, gives no record. The
            // call is then refused before read runs, and the caller's outputs keep what they held.
            const Record* record = onlySelected<Record>(document, kind);
            if (!record) return kRefused;
            read(*record, document);
            return kDone;
        },
        needed...);
}

// One body serves lines, boxes, circles, arcs, texts and data fields: the type of info alone picks
// the record type and the kind, so the calls below differ just in their signature.
template <class Info>
std::int32_t readShape(std::int32_t form, Info* info, ExtendedDrawAttributes* look) {
    return readSelected<RecordOf<Info>>(
        form, kKindOf<Info>,
        [&](const RecordOf<Info>& record, FormDocument&) {
            readInfo(record, *info);
            // A member that Info lacks makes the requires test false, and the assignment is
            // dropped when the template is instantiated. Where the member exists, it is set after
            // readInfo, so the record's value is the one that stands.
            if constexpr (requires { info->textLen; }) info->textLen = record.textLen;
            if constexpr (requires { info->unicode; }) info->unicode = record.unicode;
            *look = record.attributes;
        },
        info, look);
}

// Gives the stored bytes as they are, which is why text objects, whose bytes may be 16-bit units,
// have their own call below. No size is passed: the buffer must have room for the whole text and
// its closing zero.
template <class Record>
std::int32_t readText(std::int32_t form, RecordKind kind, char* text) {
    return readSelected<Record>(
        form, kind,
        [&](const Record&, FormDocument& document) {
            // The text lies in the section, apart from the record, and is found by kind and index.
            // The index is known to fit the kind because onlySelected has already found a record
            // there.
            copyOut(document.form.section().text(kind, document.designer.selectedIndex), text);
        },
        text);
}

// "{\u0065?\u0066?}", which a text box takes as rich text.
std::string braceForm(std::u16string_view units) {
    std::string text = "{";
    for (char16_t unit : units) {
        // Zero units leave no escape, so an empty text, or one of zeros alone, becomes "{}".
        if (unit == 0) continue;
        char escape[16];
        std::snprintf(escape, sizeof escape, "\\u%04d?", int{unit});
        text += escape;
    }
    return text + "}";
}

}  // namespace

// The box is taken from the group's own record; the members are not measured here.
OX_API std::int32_t blyGroupGetInfo(std::int32_t form, std::int32_t* sx, std::int32_t* sy,
                                    std::int32_t* width, std::int32_t* height) {
    return readSelected<GroupRecord>(
        form, GROUP,
        [&](const GroupRecord& group, FormDocument&) {
            *sx = group.sx;
            *sy = group.sy;
            *width = group.width;
            *height = group.height;
        },
        sx, sy, width, height);
}

OX_API std::int32_t blyLineGetInfo(std::int32_t form, LineInfo* info,
                                   ExtendedDrawAttributes* look) {
    return readShape(form, info, look);
}

OX_API std::int32_t blyBoxGetInfo(std::int32_t form, BoxInfo* info, ExtendedDrawAttributes* look) {
    return readShape(form, info, look);
}

OX_API std::int32_t blyCircleGetInfo(std::int32_t form, CircleInfo* info,
                                     ExtendedDrawAttributes* look) {
    return readShape(form, info, look);
}

OX_API std::int32_t blyArcGetInfo(std::int32_t form, ArcInfo* info, ExtendedDrawAttributes* look) {
    return readShape(form, info, look);
}

// A read that also changes the designer: besides filling the outputs it loads the polygon's
// points, curve and closed state into designer.polygon, replacing what was there.
OX_API std::int32_t blyPolygonGetInfo(std::int32_t form, std::int32_t* sx, std::int32_t* sy,
                                      std::int32_t* width, std::int32_t* height,
                                      std::int32_t* pointCount, PolygonInfo* info,
                                      ExtendedDrawAttributes* look) {
    return readSelected<Polygon2Record>(
        form, POLYGON2,
        [&](const Polygon2Record& polygon, FormDocument& document) {
            // Built apart from designer.polygon, because grabbedPoint still has to be taken from
            // the old one.
            PolygonPointBuffer buffer;
            buffer.points =
                document.form.section().points(POLYGON2, document.designer.selectedIndex);
            // Found by the click that now begins to drag it.
            buffer.grabbedPoint = document.designer.polygon.grabbedPoint;
            buffer.curve = polygon.curveKind;
            buffer.closed = polygon.closed;
            *sx = polygon.sx;
            *sy = polygon.sy;
            *width = polygon.width;
            *height = polygon.height;
            *pointCount = polygon.pointCount;
            readInfo(polygon, *info);
            *look = polygon.attributes;
            // This replaces the whole buffer. A member of PolygonPointBuffer that is not set above
            // falls back to its initial value here, so a new one that must outlive the read has to
            // be carried over like grabbedPoint.
            document.designer.polygon = std::move(buffer);
        },
        sx, sy, width, height, pointCount, info, look);
}

OX_API std::int32_t blyTextGetInfo(std::int32_t form, TextInfo* info,
                                   ExtendedDrawAttributes* look) {
    return readShape(form, info, look);
}

OX_API std::int32_t blyDataGetInfo(std::int32_t form, DataInfo* info,
                                   ExtendedDrawAttributes* look) {
    return readShape(form, info, look);
}

OX_API std::int32_t blyGridGetInfo(std::int32_t form, std::int32_t* sx, std::int32_t* sy,
                                   std::int32_t* width, std::int32_t* height,
                                   std::int32_t* contentLen, std::int32_t* fieldNo,
                                   std::int32_t* charPitch, std::int32_t* bold,
                                   std::int32_t* italic, std::int32_t* fontNo, std::int32_t* size,
                                   std::int32_t* xscale, std::int32_t* fc, std::int32_t* bc) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            // Content objects come with their numbers already gathered in an info struct, so this
            // call and blyBigGetInfo bypass readSelected. The reference taken below leads through
            // grid, which must stay alive until the last copy.
            const auto grid = selectedContentObject<GridInfo>(document);
            if (!grid) return kRefused;
            const GridInfo& info = grid->info;
            *sx = info.sx;
            *sy = info.sy;
            *width = info.width;
            *height = info.height;
            *contentLen = info.contentLen;
            *fieldNo = info.fieldNo;
            *charPitch = info.charPitch;
            *bold = info.bold;
            *italic = info.italic;
            *fontNo = info.fontNo;
            *size = info.size;
            *xscale = info.xscale;
            *fc = info.fc;
            *bc = info.bc;
            return kDone;
        },
        sx, sy, width, height, contentLen, fieldNo, charPitch, bold, italic, fontNo, size, xscale,
        fc, bc);
}

// The outputs are alike in type, so a swapped pair would still compile. The order is that of
// blyBigPutInfo: fixed and subtype come before contentLen and fieldNo.
OX_API std::int32_t blyBigGetInfo(std::int32_t form, std::int32_t* sx, std::int32_t* sy,
                                  std::int32_t* width, std::int32_t* height, std::int32_t* fixed,
                                  std::int32_t* subtype, std::int32_t* contentLen,
                                  std::int32_t* fieldNo) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            const auto object = selectedContentObject<BigInfo>(document);
            if (!object) return kRefused;
            const BigInfo& big = object->info;
            *sx = big.sx;
            *sy = big.sy;
            *width = big.width;
            *height = big.height;
            *fixed = big.fixed;
            *subtype = big.subtype;
            *contentLen = big.contentLen;
            *fieldNo = big.fieldNo;
            return kDone;
        },
        sx, sy, width, height, fixed, subtype, contentLen, fieldNo);
}

// wideText may be null and is therefore not among the needed pointers at the end. It is written
// just for a record whose unicode is 1; otherwise it keeps what it held. The last parameter is
// ignored.
OX_API std::int32_t blyTextGetString(std::int32_t form, char* text, bly_char16* wideText,
                                     std::int32_t) {
    return readSelected<Text2Record>(
        form, TEXT2,
        [&](const Text2Record& record, FormDocument& document) {
            const std::string stored =
                document.form.section().text(TEXT2, document.designer.selectedIndex);
            if (record.unicode != 1) {
                copyOut(stored, text);
                return;
            }
            // Two bytes make a unit, and an odd byte at the end is dropped: five bytes give two
            // units. The bytes are copied rather than cast, since a string's buffer need not be
            // aligned for char16_t.
            std::u16string units(stored.size() / 2, u'\0');
            std::memcpy(units.data(), stored.data(), units.size() * 2);
            copyOut(braceForm(units), text);
            // The two extra bytes are the closing zero that c_str() guarantees: three units copy
            // eight bytes, and an empty text copies the zero alone.
            if (wideText) std::memcpy(wideText, units.c_str(), units.size() * 2 + 2);
        },
        text);
}

OX_API std::int32_t blyDataGetString(std::int32_t form, char* text) {
    return readText<Data2Record>(form, DATA2, text);
}

OX_API std::int32_t blyGridGetString(std::int32_t form, char* text) {
    return readText<GridRecord>(form, GRID, text);
}

OX_API std::int32_t blyBigGetString(std::int32_t form, char* text) {
    return readText<BigRecord>(form, BIG, text);
}
