/*
 * Draws one BIG record, which its bigKind makes a barcode, a picture or a graph. drawBigObject
 * decides whether there is anything to draw, looks up the value of a field and passes both to the
 * drawer of that kind through drawByKind. A fixed record takes its content from its own text, a
 * printed field from context.fieldValues, and a field in the designer shows a sample. The drawers
 * hand back a result code, which drawBigObject keeps in context.missingObject while printing.
 */
#include "engine/objects/barcodes_pictures_graphs.h"

#include <algorithm>
#include <cmath>

#include "engine/barcode/barcode.h"
#include "engine/chart/graph_object.h"
#include "engine/form/field_values.h"
#include "engine/form/graph_text.h"
#include "engine/form/token_list.h"
#include "engine/objects/pictures.h"
#include "engine/output/context.h"
#include "engine/output/design_aids.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"

namespace ox {

namespace {

// In the designer a field has no value yet.
bool isSample(const OutputContext& context, const BigRecord& record) {
    return context.printMode != 1 && record.fixed == 0;
}

// Each gives 0 or why nothing was drawn.
std::int32_t drawBarcodeObject(OutputContext& context, const BigRecord& record,
                               const std::string& info, const BigValue* value) {
    // Stays without a value, which is not the same as an empty one, when the content has to come
    // from info.
    std::optional<std::string> data;
    if (value) data = value->data;
    BarcodeCall call = barcodeCallFromInfo(info, data);
    // Only a field in the designer gets here without a value, as drawBigObject leaves out a
    // printed one. A fixed barcode keeps the data from its text.
    if (!value && record.fixed == 0)
        if (const auto sample = barcodeSample(call.kind); !sample.empty()) call.data = sample;
    call.sx = twipsToHundredthMm(record.sx);
    call.sy = twipsToHundredthMm(record.sy);
    std::string text;
    std::int32_t width = 0;
    // Results above kOk count as success; only the lower ones are errors and go on to the caller.
    return std::min(blyDrawBarcode(&context, call, text, width, true), std::int32_t{kOk});
}

void drawImagePlaceholder(OutputContext& context, const BigRecord& record, std::int32_t bkMode) {
    const SavedColours saved(context);
    const platform::RECT box = pageTransform(context).box(record);
    devSetBkColor(context, 0xFFFFFF);
    devSetBkMode(context, bkMode);
    const SelectedObject pen(context, platform::GetStockObject(platform::NULL_PEN));
    const SelectedObject brush(context, platform::CreateHatchBrush(platform::HS_DIAGCROSS, 0));
    // The hatch starts at the corner of the box, wherever that lies on the page.
    devSetBrushOrgEx(context, box.left, box.top);
    // With a null pen GDI fills one pixel less in width and height, hence the + 1.
    devRectangle(context, box.left, box.top, box.right + 1, box.bottom + 1);
}

std::int32_t drawImageObject(OutputContext& context, const BigRecord& record,
                             const std::string& info, const BigValue* value) {
    constexpr std::int32_t kTransparent = 1;
    const TokenList tokens(info);
    // Any number other than 1 counts as opaque.
    const std::int32_t mode = tokens.number(1) == kTransparent ? kTransparent : platform::OPAQUE;
    if (isSample(context, record)) {
        drawImagePlaceholder(context, record, mode);
        return kOk;
    }

    const platform::RECT box = pageTransform(context).box(record);
    // SRCAND leaves the background as it is under white parts of the picture; SRCCOPY covers it.
    PictureRequest request =
        pictureRequest(context, box, tokens.number(2),
                       mode == kTransparent ? platform::SRCAND : platform::SRCCOPY);
    if (record.fixed != 0) request.fillsBox = true;
    // A value holds either the picture itself or, as text, its name.
    if (value && value->isBytes) {
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(value->data.data());
        return errorCodeOf(drawDibData(context, {bytes, value->data.size()}, request));
    }
    // The name in the form counts only without a value. A field set to an empty text therefore
    // shows nothing, and that is no error.
    const std::string name = value ? value->data : std::string(tokens[3]);
    return name.empty() ? kOk : errorCodeOf(drawPictureByName(context, name, request));
}

// Whether the text of a graph field goes on with values, and not with a query or nothing.
bool hasSampleValues(const std::string& info) {
    const TokenList tokens(info);
    const GraphText graph(tokens);
    // The first character decides: "-5" and "9000000" are values, "SELECT" is not, and an empty
    // token gives npos and so false.
    return !graph.isSingleValue() && tokens[graph.queryToken()].find_first_of("-0123456789") == 0;
}

std::int32_t drawGraphObject(OutputContext& context, const BigRecord& record,
                             const std::string& info, const BigValue* value) {
    std::optional<std::string_view> values;
    if (value) values = value->data;
    // Two zeros stand in for a query, so that the designer still shows the axes and names of the
    // chart.
    if (isSample(context, record) && !hasSampleValues(info)) values = "0,0";
    const auto chart = chartFromInfo(context.colourMode, record, info, values);
    const std::int32_t result = chart ? placeChart(context, *chart) : kOk;
    if (result == kFontNotEmbeddable) return kOk;  // drawn all the same
    // Where there is nothing to show, as of a pie of zeros, nothing is missing.
    const auto isNothing = [](double number) { return std::isnan(number) || number == 0; };
    // There is a chart to look at here, since without one the result is kOk. Empty data passes
    // all_of as well.
    return result == kChartNotDrawn && std::ranges::all_of(chart->data, isNothing) ? kOk : result;
}

std::int32_t drawByKind(OutputContext& context, const BigRecord& record, const std::string& info,
                        const BigValue* value) {
    switch (record.bigKind) {
        case kBarcode:
            return drawBarcodeObject(context, record, info, value);
        case kImage:
            return drawImageObject(context, record, info, value);
        case kGraph:
            return drawGraphObject(context, record, info, value);
        default:
            return kOk;
    }
}

}  // namespace

std::int32_t drawBigObject(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<BigRecord>(BIG, index);
    // The names and markers of a chart may reach into the clip rectangle from outside.
    if (!record || (record->bigKind != kGraph && !intersectsClip(context, record->sx, record->sy,
                                                                 record->width, record->height)))
        return 0;
    const bool print = context.printMode == 1;
    const bool field = record->fixed == 0;
    // Drawn before the object and so beneath it, while the name label below comes last and lies on
    // top.
    if (field) drawFieldMarker(context, record->sx, record->sy, record->width, record->height);
    const std::string info = context.form.section().text(BIG, index);
    const BigValue* value = print && field ? context.fieldValues->big(index) : nullptr;
    // A printed field that the program has not set is left out without an error, even if its text
    // names a picture.
    if (value || !print || !field) {
        const std::int32_t result = drawByKind(context, *record, info, value);
        // Keeps the first failure: once missingObject differs from kOk, later results do not
        // replace it. Failures in the designer are not kept.
        if (print && context.missingObject == kOk) context.missingObject = result;
    }
    if (field) drawFieldNameLabel(context, BIG, index, record->sx, record->sy);
    return 0;
}

}  // namespace ox
