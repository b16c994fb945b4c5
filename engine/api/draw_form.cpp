/*
 * Draws a form or a section of it on the open page and reports what could not be drawn. passForm
 * is the frame: it resets the job's notes of missing things, opens the page, runs the given pass
 * and turns the notes into a result. passSection puts the check for room before it and the move to
 * the next top after it. drawForm and drawSection supply the pass that really draws.
 */
#include "engine/api/draw_form.h"

#include "engine/api/field_setters.h"
#include "engine/form/field_values.h"
#include "engine/form/units.h"
#include "engine/job/device_info.h"
#include "engine/job/job_context.h"
#include "engine/job/job_form.h"
#include "engine/job/page_cycle.h"
#include "engine/objects/dispatcher.h"
#include "engine/output/text_state.h"
#include "engine/text/fonts.h"

namespace ox {

namespace {

std::int32_t drawObjects(Job& job) {
    // Once for a form whose fixed parts are drawn first and its data second.
    if (job.formDrawMode != FormPart::kFixedOnly) calculateFields(job, job.form.dataFieldKind());
    return blyDrawAllObj(job) == 0 ? kOk : kNoMemory;
}

// What is wrong with a page that is drawn: an object that is missing, or letters.
std::int32_t drawnResult(const Job& job) {
    // Whoever made the document that is played was told.
    if (job.missingObject != kOk && !job.parts) return job.missingObject;
    // A refused font outweighs other lacks of letters, except for a character that cannot be
    // embedded, which keeps its own code.
    const std::int32_t lack = lackOfFonts(job);
    const bool isRefused = lack != kCharacterNotEmbeddable && !job.text->refusedFace.empty();
    return isRefused ? std::int32_t{kFontNotEmbeddable} : lack;
}

}  // namespace

std::int32_t passForm(Job& job, std::int32_t mode, const FormPass& pass) {
    // Reset before the mode is checked, so that after a refusal passSection finds no old lack that
    // could make the error look like a drawn page.
    job.missingObject = kOk;
    forgetLacks(*job.text);
    job.text->refusedFace.clear();
    if (mode < 1 || mode > 3) return kBadArgument;
    job.formDrawMode = static_cast<FormPart>(mode);
    if (const std::int32_t error = openPageForForm(job)) return error;
    const std::int32_t drawn = pass(job);
    if (job.form.section().header.labelMode != 0) job.fieldValues->clear();
    if (drawn != kOk) return drawn;
    return drawnResult(job);
}

std::int32_t passSection(Job& job, std::int32_t mode, const FormPass& pass) {
    const std::int32_t twips = job.form.section().header.labelHeight;
    const std::int32_t height = twipsToTenthMm(twips);
    if (!sectionFits(job, height)) return kSectionDoesNotFit;
    const std::int32_t result = passForm(job, mode, pass);
    // A page with something missing is drawn all the same, so its section takes up its room; other
    // errors leave the top where it was.
    const bool drawn = result == kOk || result == drawnResult(job);
    if (!drawn) return result;
    job.currentTop += height;
    // Both units must advance together. The twips are added unconverted, so their sum gathers no
    // rounding.
    job.currentTopTwips += twips;
    moveToCurrentTop(job);
    job.fieldValues->clearAttributes();
    return sectionFits(job, height) ? result : 1;
}

std::vector<std::string> missingTotals(Job& job) {
    // The calculation works on the job's own values, so they are saved here and put back
    // afterwards.
    const FieldValues before = *job.fieldValues;
    std::vector<std::string> names = calculateFields(job, job.form.dataFieldKind());
    *job.fieldValues = before;
    return names;
}

std::int32_t drawForm(Job& job, std::int32_t mode) {
    return passForm(job, mode, drawObjects);
}

std::int32_t drawSection(Job& job, std::int32_t mode) {
    return passSection(job, mode, drawObjects);
}

}  // namespace ox
