// The calls that change the selected object in place: its text or number of points stays.
#include <algorithm>

#include "designer-engine/call.h"
#include "designer-engine/content_objects.h"
#include "designer-engine/info_fields.h"
#include "designer-engine/polygon_points.h"
#include "designer-engine/selection.h"
#include "designer-engine/single_object.h"

using namespace ox;

namespace {

// What a change is looked for in: an effect that a kind does not show is no change.
enum class LookKind { kLine, kFilled, kFramed, kText };

template <class Info>
constexpr LookKind kLookOf = LookKind::kFilled;
template <>
constexpr LookKind kLookOf<LineInfo> = LookKind::kLine;
template <>
constexpr LookKind kLookOf<BoxInfo> = LookKind::kFramed;
template <>
constexpr LookKind kLookOf<CircleInfo> = LookKind::kFramed;
template <>
constexpr LookKind kLookOf<TextInfo> = LookKind::kText;
template <>
constexpr LookKind kLookOf<DataInfo> = LookKind::kText;

bool lookDiffers(const ExtendedDrawAttributes& a, const ExtendedDrawAttributes& b,
                 LookKind compared) {
    const auto differ = [&](auto... field) { return (... || (a.*field != b.*field)); };
    using A = ExtendedDrawAttributes;
    if (differ(&A::shadowOn, &A::effectOn, &A::shadowType, &A::shadowSize, &A::shadowSlant,
               &A::shadowTransparency, &A::shadowColor, &A::shadowDx, &A::shadowDy,
               &A::shadowSoftEdge, &A::effectKind, &A::extrudeColors, &A::extrudeDx, &A::extrudeDy,
               &A::extrudeColor1, &A::extrudeColor2, &A::softEdgeSize))
        return true;
    if (compared == LookKind::kLine) return false;
    if (differ(&A::gradColors, &A::gradShade, &A::gradVariant, &A::texHue, &A::texLightness,
               &A::texSaturation, &A::gradColor1, &A::gradColor2))
        return true;
    if (compared == LookKind::kFilled) return false;
    if (differ(&A::frameDepth, &A::frameStyle, &A::frameSize, &A::frameFlat)) return true;
    return compared == LookKind::kText && differ(&A::textTransform, &A::transformDegree);
}

template <class Info>
bool movedOnly(Info info, const RecordOf<Info>& record) {
    info.sx = record.sx;
    info.sy = record.sy;
    return !infoDiffers(info, record);
}

template <class Info, class... Allowed>
std::int32_t changeShape(std::int32_t form, const Info& info, const ExtendedDrawAttributes* look,
                         Allowed... allowed) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            auto* record = onlySelected<RecordOf<Info>>(document, kKindOf<Info>);
            if (!record || !(... && allowed(*record))) return kRefused;
            const auto newLook = *look;
            const bool sameLook = !lookDiffers(newLook, record->attributes, kLookOf<Info>);
            if (sameLook && !infoDiffers(info, *record)) return kRefused;
            return changeSelected(document, sameLook && movedOnly(info, *record), [&] {
                storeInfo(info, *record);
                record->attributes = newLook;
            });
        },
        look);
}

template <class Info>
std::int32_t changeTurned(std::int32_t form, Info* info, const ExtendedDrawAttributes* look) {
    if (!info) return kFault;
    turnRound(*info);
    return changeShape(form, *info, look);
}

}  // namespace

OX_API std::int32_t blyLineChangeInfo(std::int32_t form, LineInfo* info,
                                      const ExtendedDrawAttributes* look) {
    return changeTurned(form, info, look);
}

OX_API std::int32_t blyBoxChangeInfo(std::int32_t form, BoxInfo* info,
                                     const ExtendedDrawAttributes* look) {
    return changeTurned(form, info, look);
}

OX_API std::int32_t blyCircleChangeInfo(std::int32_t form, CircleInfo* info,
                                        const ExtendedDrawAttributes* look) {
    return changeTurned(form, info, look);
}

OX_API std::int32_t blyArcChangeInfo(std::int32_t form, ArcInfo* info,
                                     const ExtendedDrawAttributes* look) {
    return changeTurned(form, info, look);
}

OX_API std::int32_t blyPolygonChangeInfo(std::int32_t form, std::int32_t pointCount,
                                         const PolygonInfo* info,
                                         const ExtendedDrawAttributes* look) {
    return withDocument(
        form,
        [&](FormDocument& document) {
            auto* record = onlySelected<Polygon2Record>(document, POLYGON2);
            const auto points = shiftedPoints(document.designer.polygon);
            if (!record || pointCount != record->pointCount ||
                points.size() != std::size_t(pointCount))
                return kRefused;
            return changeSelected(document, false, [&] {
                storeInfo(*info, *record);
                record->attributes = *look;
                storePoints({record, (points.size() + kPolygonPiece - 1) / kPolygonPiece}, points);
            });
        },
        info, look);
}

OX_API std::int32_t blyTextChangeInfo(std::int32_t form, const TextInfo* info,
                                      const ExtendedDrawAttributes* look) {
    if (!info) return kFault;
    return changeShape(form, *info, look,
                       [&](const Text2Record& record) { return record.textLen == info->textLen; });
}

OX_API std::int32_t blyDataChangeInfo(std::int32_t form, const DataInfo* info,
                                      const ExtendedDrawAttributes* look) {
    if (!info) return kFault;
    return changeShape(form, *info, look, [&](const Data2Record& record) {
        return isSelectButton(record) || record.textLen == info->textLen;
    });
}

OX_API std::int32_t blyGridChangeInfo(std::int32_t form, std::int32_t sx, std::int32_t sy,
                                      std::int32_t width, std::int32_t height,
                                      std::int32_t contentLen, std::int32_t fieldNo,
                                      std::int32_t charPitch, std::int32_t bold,
                                      std::int32_t italic, std::int32_t fontNo, std::int32_t size,
                                      std::int32_t xscale, std::int32_t fc, std::int32_t bc) {
    return withDocument(form, [&](FormDocument& document) {
        return changeContentObject(
            document, GridInfo{sx, sy, width, height, contentLen, fieldNo, charPitch, bold, italic,
                               fontNo, size, xscale, fc, bc});
    });
}

OX_API std::int32_t blyBigChangeInfo(std::int32_t form, std::int32_t sx, std::int32_t sy,
                                     std::int32_t width, std::int32_t height, std::int32_t fixed,
                                     std::int32_t subtype, std::int32_t contentLen,
                                     std::int32_t fieldNo) {
    return withDocument(form, [&](FormDocument& document) {
        return changeContentObject(
            document, BigInfo{sx, sy, width, height, fixed, subtype, contentLen, fieldNo});
    });
}
