// The calls that make or replace one object, and those of the points that a polygon is made from.
#include "designer-engine/call.h"
#include "designer-engine/canvas_grid.h"
#include "designer-engine/content_objects.h"
#include "designer-engine/info_fields.h"
#include "designer-engine/polygon_points.h"
#include "designer-engine/selection.h"
#include "designer-engine/single_object.h"
#include "designer-engine/text_argument.h"

using namespace ox;

namespace {

template <class Info>
std::int32_t putShape(std::int32_t form, Info* info, const ExtendedDrawAttributes* look) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            turnRound(*info);
            return createObject(document,
                                runObject(kKindOf<Info>, std::vector{newRecord(*info, *look)}));
        },
        info, look);
}

std::int32_t putPolygon(std::int32_t form, bool change, const PolygonInfo* info,
                        const ExtendedDrawAttributes* look) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            const auto points = shiftedPoints(document.designer.polygon);
            std::optional<NewObject> polygon;
            if (points.size() > 2) polygon = polygonObject(newRecord(*info, *look), points);
            return putObject<Polygon2Record>(document, change, POLYGON2, polygon);
        },
        info, look);
}

std::int32_t putText(std::int32_t form, bool change, TextInfo* info,
                     const ExtendedDrawAttributes* look, const char* text, std::int32_t wideLength,
                     const bly_char16* wideText) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            if (info->textLen < 1) return kRefused;
            const auto content = givenText(*info, text, wideLength, wideText);
            std::optional<NewObject> object;
            if (content) {
                Text2Record record = newRecord(*info, *look);
                record.unicode = info->unicode;
                object = textObject(TEXT2, record, *content);
            }
            return putObject<Text2Record>(document, change, TEXT2, object);
        },
        info, look);
}

std::int32_t putData(std::int32_t form, bool change, const DataInfo* info,
                     const ExtendedDrawAttributes* look, const char* text) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            std::optional<NewObject> object;
            if (const auto content = givenText(text, info->textLen))
                object = textObject(DATA2, newRecord(*info, *look), *content);
            return putObject<Data2Record>(document, change, DATA2, object);
        },
        info, look);
}

}  // namespace

OX_API std::int32_t blyLinePutInfo(std::int32_t form, LineInfo* info,
                                   const ExtendedDrawAttributes* look) {
    return putShape(form, info, look);
}

OX_API std::int32_t blyBoxPutInfo(std::int32_t form, BoxInfo* info,
                                  const ExtendedDrawAttributes* look) {
    return putShape(form, info, look);
}

OX_API std::int32_t blyCirclePutInfo(std::int32_t form, CircleInfo* info,
                                     const ExtendedDrawAttributes* look) {
    return putShape(form, info, look);
}

OX_API std::int32_t blyArcPutInfo(std::int32_t form, ArcInfo* info,
                                  const ExtendedDrawAttributes* look) {
    return putShape(form, info, look);
}

OX_API std::int32_t blyPolygonPutInfo(std::int32_t form, const PolygonInfo* info,
                                      const ExtendedDrawAttributes* look) {
    return putPolygon(form, false, info, look);
}

OX_API std::int32_t blyPolygonChangeInfo2(std::int32_t form, const PolygonInfo* info,
                                          const ExtendedDrawAttributes* look) {
    return putPolygon(form, true, info, look);
}

OX_API std::int32_t blyTextPutInfo(std::int32_t form, TextInfo* info,
                                   const ExtendedDrawAttributes* look, const char* text,
                                   std::int32_t wideLength, const bly_char16* wideText) {
    return putText(form, false, info, look, text, wideLength, wideText);
}

OX_API std::int32_t blyTextChangeInfo2(std::int32_t form, TextInfo* info,
                                       const ExtendedDrawAttributes* look, const char* text,
                                       std::int32_t wideLength, const bly_char16* wideText) {
    return putText(form, true, info, look, text, wideLength, wideText);
}

OX_API std::int32_t blyDataPutInfo(std::int32_t form, const DataInfo* info,
                                   const ExtendedDrawAttributes* look, const char* fieldText) {
    return putData(form, false, info, look, fieldText);
}

OX_API std::int32_t blyDataChangeInfo2(std::int32_t form, const DataInfo* info,
                                       const ExtendedDrawAttributes* look, const char* fieldText) {
    return putData(form, true, info, look, fieldText);
}

OX_API std::int32_t blyGridPutInfo(std::int32_t form, std::int32_t sx, std::int32_t sy,
                                   std::int32_t width, std::int32_t height, std::int32_t contentLen,
                                   std::int32_t fieldNo, std::int32_t charPitch, std::int32_t bold,
                                   std::int32_t italic, std::int32_t fontNo, std::int32_t size,
                                   std::int32_t xscale, std::int32_t fc, std::int32_t bc,
                                   const char* content) {
    return withDocument(form, [&](FormDocument& document) {
        return createContentObject(document,
                                   GridInfo{sx, sy, width, height, contentLen, fieldNo, charPitch,
                                            bold, italic, fontNo, size, xscale, fc, bc},
                                   content);
    });
}

OX_API std::int32_t blyGridChangeInfo2(std::int32_t form, std::int32_t sx, std::int32_t sy,
                                       std::int32_t width, std::int32_t height,
                                       std::int32_t contentLen, std::int32_t fieldNo,
                                       std::int32_t charPitch, std::int32_t bold,
                                       std::int32_t italic, std::int32_t fontNo, std::int32_t size,
                                       std::int32_t xscale, std::int32_t fc, std::int32_t bc,
                                       const char* content) {
    return withDocument(form, [&](FormDocument& document) {
        return replaceContentObject(document,
                                    GridInfo{sx, sy, width, height, contentLen, fieldNo, charPitch,
                                             bold, italic, fontNo, size, xscale, fc, bc},
                                    content);
    });
}

OX_API std::int32_t blyBigPutInfo(std::int32_t form, std::int32_t sx, std::int32_t sy,
                                  std::int32_t width, std::int32_t height, std::int32_t fixed,
                                  std::int32_t subtype, std::int32_t contentLen,
                                  std::int32_t fieldNo, const char* content) {
    return withDocument(form, [&](FormDocument& document) {
        return createContentObject(
            document, BigInfo{sx, sy, width, height, fixed, subtype, contentLen, fieldNo}, content);
    });
}

OX_API std::int32_t blyBigChangeInfo2(std::int32_t form, std::int32_t sx, std::int32_t sy,
                                      std::int32_t width, std::int32_t height, std::int32_t fixed,
                                      std::int32_t subtype, std::int32_t contentLen,
                                      std::int32_t fieldNo, const char* content) {
    return withDocument(form, [&](FormDocument& document) {
        return replaceContentObject(
            document, BigInfo{sx, sy, width, height, fixed, subtype, contentLen, fieldNo}, content);
    });
}

OX_API std::int32_t blyPushPolygonPoint(std::int32_t form, std::int32_t x, std::int32_t y,
                                        std::int32_t index, std::int32_t curve,
                                        std::int32_t closed) {
    return withDocument(form, [&](FormDocument& document) {
        return pushPoint(document.designer.polygon, {nearForm(x), nearForm(y)}, index, curve,
                         closed);
    });
}

OX_API std::int32_t blyPolygonCut(std::int32_t form, std::int32_t x, std::int32_t y) {
    return withDocument(
        form, [&](FormDocument& document) { return cutEdge(document, nearForm(x), nearForm(y)); });
}

OX_API std::int32_t blyPolygonChangeStartPtr(std::int32_t form, std::int32_t dx, std::int32_t dy) {
    return withDocument(form, [&](FormDocument& document) {
        document.designer.polygon.moveX = nearForm(dx);
        document.designer.polygon.moveY = nearForm(dy);
        return kDone;
    });
}

OX_API std::int32_t blyPolygonChangeMidPtr(std::int32_t form, std::int32_t x, std::int32_t y) {
    return withDocument(form, [&](FormDocument& document) {
        PolygonPointBuffer& buffer = document.designer.polygon;
        if (buffer.grabbedPoint < 0 || std::size_t(buffer.grabbedPoint) >= buffer.points.size())
            return kRefused;
        buffer.points[buffer.grabbedPoint] = {nearForm(x), nearForm(y)};
        return kDone;
    });
}

OX_API std::int32_t blyPolygonGridAttach(std::int32_t form) {
    return withDocument(form, [&](FormDocument& document) {
        for (platform::POINT& point : document.designer.polygon.points)
            point = {snapToCanvasGridX(document.form, point.x),
                     snapToCanvasGridY(document.form, point.y)};
        return kDone;
    });
}

OX_API std::int32_t blyPolygonGetBoxSize(std::int32_t form, std::int32_t* x, std::int32_t* y,
                                         std::int32_t* width, std::int32_t* height) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            const auto points = shiftedPoints(document.designer.polygon);
            if (points.empty()) return kRefused;
            const Polygon2Record box = polygonObject({}, points).head<Polygon2Record>();
            *x = box.sx;
            *y = box.sy;
            *width = box.width;
            *height = box.height;
            return kDone;
        },
        x, y, width, height);
}

OX_API std::int32_t blyArcGridAttach(std::int32_t snap, std::int32_t sx, std::int32_t sy,
                                     std::int32_t width, std::int32_t height, std::int32_t* px,
                                     std::int32_t* py) {
    if (!px || !py) return kFault;
    const platform::POINT point = pointOnEllipse(snap == 1, sx, sy, width, height, {*px, *py});
    *px = point.x;
    *py = point.y;
    return kDone;
}
