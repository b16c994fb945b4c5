/*
 * Draws one BIG object of a form section; only kind 11, a barcode, has a drawing of its own here.
 * drawBigObject finds the record, works out whether a bound value, fixed text or sample data
 * applies, and hands over to drawBarcodeObject. Missing and clipped objects are skipped with 0.
 */
#include "engine/render/big_objects.h"

#include "engine/barcode/barcode.h"
#include "engine/render/draw_state.h"

namespace ox {

namespace {

constexpr std::int32_t kBarcode = 11;

void drawBarcodeObject(OutputContext& context, const BigRecord& record, const std::string& info,
                       const BigValue* value) {
    std::optional<std::string> data;
    if (value) data = value->data;
    BarcodeCall call = barcodeCallFromInfo(info, data);
    // A field gets here without a value only when not printing; the sample data of its kind, if
    // there is any, then stands in.
    if (!value && record.fixed == 0)
        if (const auto sample = barcodeSampleData(call.kind)) call.data = *sample;
    call.sx = twipsToHundredthMm(record.sx);
    call.sy = twipsToHundredthMm(record.sy);
    std::string text;
    std::int32_t width = 0;
    blyDrawBarcode(&context, call, text, width, true);
}

}  // namespace

std::int32_t drawBigObject(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<BigRecord>(BIG, index);
    if (!record || !intersectsClip(context, record->sx, record->sy, record->width, record->height))
        return 0;
    const bool print = context.printMode == 1;
    const bool field = record->fixed == 0;
    if (print && field && context.markFields)
        drawFieldMarker(context, record->sx, record->sy, record->width, record->height);
    const std::string info = context.form.section().text(BIG, index);
    const BigValue* value = print && field ? context.fields->big(index) : nullptr;
    // A printed field without a value draws no barcode, whereas a fixed object or an unprinted
    // field goes on with a null value.
    if ((value || !print || !field) && record->bigKind == kBarcode)
        drawBarcodeObject(context, *record, info, value);
    if (field && context.showFieldNames) drawFieldNameLabel(context, record->sx, record->sy, info);
    return 0;
}

}  // namespace ox
