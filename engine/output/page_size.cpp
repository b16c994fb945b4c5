/*
 * Chooses the page size in twips from the form, the creation size or A4, in that order.
 */
#include "engine/output/page_size.h"

#include "engine/form/units.h"
#include "engine/output/context.h"

namespace ox {

PaperSize paperSize(const OutputContext& context) {
    constexpr PaperSize kA4{11906, 16838};
    const PageParameters& page = context.form.page();
    // Both sides must be positive; one alone is ignored, never mixed with another source.
    if (page.paperWidth > 0 && page.paperHeight > 0) return {page.paperWidth, page.paperHeight};
    if (context.createWidth <= 0 || context.createHeight <= 0) return kA4;
    return {hundredthMmToTwips(nearPage(context.createWidth)),
            hundredthMmToTwips(nearPage(context.createHeight))};
}

}  // namespace ox
