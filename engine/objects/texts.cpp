/*
 * Draws fixed texts and data fields of both generations. Each drawer looks up its record, leaves
 * with 0 when it is missing or outside the clip, and prepares a copy with the colours to show. The
 * text itself is written by a callback, which runs once raster and text look are set up. Data
 * fields pass through drawField first, which finds the value and adds marker, background, label
 * and highlight around the callback. DATA2 records that are select buttons leave this path and are
 * drawn elsewhere.
 */
#include "engine/objects/texts.h"

#include <algorithm>

#include "engine/objects/field_look.h"
#include "engine/objects/select_button.h"
#include "engine/output/design_aids.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/output/shadow_page.h"
#include "engine/paint/fill.h"
#include "engine/paint/line_width.h"
#include "engine/paint/object_clip.h"
#include "engine/text/object_text.h"
#include "engine/text/text_look.h"
#include "platform/rect.h"

namespace ox {

namespace {

// The lines of hatches and patterns lie farther apart than the strokes of small letters are wide.
// Where no back colour is chosen, these have a lighter shade between them, or nobody could read it.
template <class Record>
Record withShadedPattern(const OutputContext& context, Record record) {
    constexpr std::int16_t kLegible = 360;  // tenths of a point
    // High-speed printing replaces the fill by a simpler one, so the test has to look at the fill
    // that will really appear.
    const std::int32_t fill = context.highSpeedPrint ? simpleFillStyle(record.fpat) : record.fpat;
    if (hasTwoColours(fill) && record.bmode != platform::OPAQUE && record.fontSize < kLegible) {
        record.bmode = platform::OPAQUE;
        // Halves each colour channel and adds 128, which mixes the text colour evenly with white:
        // 0x0000FF becomes 0x8080FF. The mask drops the bits that the shift moves into the next
        // channel, and no sum can exceed 0xFF, so nothing carries over.
        record.bc = (record.fc >> 1 & 0x7F7F7F) + 0x808080;
    }
    return record;
}

// The outline of the frame counts as a pen here, since it reaches beyond the box. Texts have no
// line ends, hence the false.
template <class Record>
bool isInClip(const OutputContext& context, const Record& record) {
    return objectInClip(context, {record.sx, record.sy, record.width, record.height},
                        kFirstMetricWidth + record.outlineWidth, false, record.attributes);
}

template <class Write>
void drawText(OutputContext& context, RecordKind kind, const TextRecord& record, Write&& write) {
    // Held to the end of the function, so that writing and flushing both happen within the raster.
    const Restored raster = beginObjectRaster(context, kind, record.fpat, false, nullptr);
    selectTextLook(context, record);
    write();
    flushDirtyRect(context);
}

template <class Record, class Write>
void drawText2(OutputContext& context, RecordKind kind, const Record& record, Write&& write) {
    // The effects of the record are passed along here, where drawText has none to give.
    const Restored raster =
        beginObjectRaster(context, kind, record.fpat, false, &record.attributes);
    selectTextLook(context, record);
    write();
    // Reports the whole box as changed, however little of it the text covers.
    growDirtyRect(context, withEdges(pageTransform(context).box(record)));
    flushDirtyRect(context);
}

// Its value, or the text that the designer shows for it.
template <class Record, class Draw>
void drawField(OutputContext& context, RecordKind kind, std::int32_t index, const Record& stored,
               Draw&& draw) {
    const bool isReport = context.printMode == 1;
    drawFieldMarker(context, stored.sx, stored.sy, stored.width, stored.height);
    // Outside a report the value stays null, and the callback gets null for the text that a
    // designer shows.
    const DataValue* value = isReport ? context.fieldValues->data(kind, index) : nullptr;
    // A report field without a value gets no background and no text. Marker, label and highlight
    // are still asked for, as they do not depend on it.
    if (value || !isReport) {
        // The shading comes last, because it tests the fill, font size and colours that will be
        // shown, not the stored ones.
        const Record record = withShadedPattern(context, shownField(context, index, stored));
        fillFieldBackground(context, kind, index, 0, 0, record.sx, record.sy, record.width,
                            record.height);
        draw(record, value);
    }
    // Label, marker and highlight use the stored record, so what shownField changes does not
    // affect them.
    drawFieldNameLabel(context, kind, index, stored.sx, stored.sy);
    highlightKeywordField(context, kind, index, stored);
}

}  // namespace

std::int32_t drawTextObject(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<TextRecord>(TEXT, index);
    if (!record || !intersectsClip(context, record->sx, record->sy, record->width, record->height))
        return 0;
    // The ink is settled first, as the lighter shade is worked out from the text colour that will
    // be printed.
    const TextRecord shown = withShadedPattern(context, inked(context, *record));
    drawText(context, TEXT, shown, [&] { drawTextObjectString(context, index, shown); });
    return 0;
}

std::int32_t drawDataObject(OutputContext& context, std::int32_t index) {
    const auto* stored = context.form.section().record<DataRecord>(DATA, index);
    if (!stored || !intersectsClip(context, stored->sx, stored->sy, stored->width, stored->height))
        return 0;
    // The outer callback receives the record as shown and its value; only the inner one writes,
    // after drawText has selected the look.
    drawField(context, DATA, index, *stored, [&](const DataRecord& shown, const DataValue* value) {
        drawText(context, DATA, shown, [&] { drawDataObjectString(context, index, shown, value); });
    });
    return 0;
}

std::int32_t drawText2Object(OutputContext& context, std::int32_t index) {
    const auto* record = context.form.section().record<Text2Record>(TEXT2, index);
    // An empty or negative box holds no text and is dropped before the clip test.
    if (!record || record->width <= 0 || record->height <= 0 || !isInClip(context, *record))
        return 0;
    const Text2Record shown = withShadedPattern(context, inked(context, *record));
    drawText2(context, TEXT2, shown, [&] { drawText2ObjectString(context, index, shown); });
    return 0;
}

std::int32_t drawData2Object(OutputContext& context, std::int32_t index) {
    const auto* stored = context.form.section().record<Data2Record>(DATA2, index);
    if (!stored || !isInClip(context, *stored)) return 0;
    // Turned away before drawField, as these records use their decoration bytes for other codes.
    // The button finds its own value and draws its own label.
    if (isSelectButton(*stored)) return drawSelectButton(context, index);
    drawField(context, DATA2, index, *stored,
              [&](const Data2Record& shown, const DataValue* value) {
                  drawText2(context, DATA2, shown,
                            [&] { drawData2ObjectString(context, index, shown, value); });
              });
    return 0;
}

}  // namespace ox
