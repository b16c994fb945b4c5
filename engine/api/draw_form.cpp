#include "engine/api/draw_form.h"

#include "engine/api/field_setters.h"
#include "engine/form/calculated_fields.h"
#include "engine/form/units.h"
#include "engine/job/device_info.h"
#include "engine/job/job_form.h"
#include "engine/job/page_cycle.h"
#include "engine/objects/dispatcher.h"

namespace ox {

std::int32_t drawForm(OutputContext& context, std::int32_t mode) {
    context.text.pdfTextError = 0;
    context.text.pdfTextErrorChar = 0;
    context.text.refusedFace.clear();
    if (mode < 1 || mode > 3) return kBadArgument;
    context.formDrawMode = mode;
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    for (const ObjectKind kind : {DATA, DATA2})
        calculateFields(context.form.section(), kind, *context.fields,
                        [&](std::string_view name, const std::string& text) {
                            setFieldText(context, name, text);
                        });
    blyDrawAllObj(context);
    if (context.form.section().header.labelMode != 0) context.fieldValues.clear();
    if (context.text.pdfTextError == -1) return kCharacterNotEmbeddable;
    return context.text.refusedFace.empty() ? kOk : kFontNotEmbeddable;
}

std::int32_t drawSection(OutputContext& context, std::int32_t mode) {
    const std::int32_t twips = context.form.section().header.labelHeight;
    const std::int32_t height = twipsToTenthMm(twips);
    if (!sectionFits(context, height)) return kSectionDoesNotFit;
    const std::int32_t result = drawForm(context, mode);
    const bool drawn =
        result == kOk || result == kFontNotEmbeddable || result == kCharacterNotEmbeddable;
    if (!drawn) return result;
    context.currentTop += height;
    context.currentTopTwips += twips;
    moveToCurrentTop(context);
    context.fieldValues.clearAttributes();
    return sectionFits(context, height) ? result : 1;
}

}  // namespace ox
