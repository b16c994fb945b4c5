/*
 * Walks the draw list of the current section and calls the drawer that kRules names for the kind
 * of each entry. visitSection is the one walk behind both drawing and visitDrawnObjects, so the
 * two meet the same objects in the same order. On the way isWanted drops what formDrawMode leaves
 * out, and visitObject replaces a group by its members. blyDrawAllObj sets up the device before
 * the walk and clears the state of the last object after it.
 */
#include "engine/objects/dispatcher.h"

#include <exception>
#include <string>

#include "engine/objects/barcodes_pictures_graphs.h"
#include "engine/objects/grid.h"
#include "engine/objects/shapes.h"
#include "engine/objects/texts.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/pdf/pdf_writer.h"
#include "engine/text/object_text.h"
#include "platform/message_box.h"
#include "platform/page_sheet.h"

namespace ox {

namespace {

// Decides how isWanted filters a kind. A kField shows data in any case, a kBig only if its record
// is not fixed, shapes and texts belong to the form.
enum class Part { kShape, kText, kField, kBig, kGroup };

// name appears in the error box. draw is null for GROUP alone, which visitObject opens and does
// not pass on to a visitor.
struct KindRule {
    RecordKind kind;
    const char* name;
    Part part;
    std::int32_t (*draw)(OutputContext&, std::int32_t index);
};

// Declared here because kRules needs its address before the definition below.
std::int32_t drawGrid(OutputContext& context, std::int32_t index);

constexpr KindRule kRules[] = {
    {GROUP, "GROUP", Part::kGroup, nullptr},
    {LINE, "LINE", Part::kShape, drawLineObject},
    {BOX, "BOX", Part::kShape, drawBoxObject},
    {CIRCLE, "CIRCLE", Part::kShape, drawCircleObject},
    {ARC, "ARC", Part::kShape, drawArcObject},
    {POLYGON, "POLYGON", Part::kShape, drawPolygonObject},
    {TEXT, "TEXT", Part::kText, drawTextObject},
    {DATA, "DATA", Part::kField, drawDataObject},
    {GRID, "GRID", Part::kField, drawGrid},
    {BIG, "BIG", Part::kBig, drawBigObject},
    {LINE2, "LINE2", Part::kShape, drawLine2Object},
    {BOX2, "BOX2", Part::kShape, drawBox2Object},
    {CIRCLE2, "CIRCLE2", Part::kShape, drawCircle2Object},
    {ARC2, "ARC2", Part::kShape, drawArc2Object},
    {POLYGON2, "POLYGON2", Part::kShape, drawPolygon2Object},
    {TEXT2, "TEXT2", Part::kText, drawText2Object},
    {DATA2, "DATA2", Part::kField, drawData2Object},
};

const KindRule* ruleOf(std::int32_t kind) {
    for (const KindRule& rule : kRules)
        if (rule.kind == kind) return &rule;
    // Callers skip a kind without a rule and show no message.
    return nullptr;
}

// Shows what the program has set, not what the form says.
bool showsData(const OutputContext& context, const KindRule& rule, std::int32_t index) {
    if (rule.part != Part::kBig) return rule.part == Part::kField;
    const auto* big = context.form.section().record<BigRecord>(BIG, index);
    // A missing record counts as part of the form.
    return big && big->fixed == 0;
}

bool isWanted(const OutputContext& context, const KindRule& rule, std::int32_t index) {
    // The designer shows everything. A group passes in any mode, since its members are filtered
    // one by one in visitObject.
    if (context.printMode != 1 || rule.part == Part::kGroup) return true;
    // kFixedOnly drops only what shows data and kDataOnly only the rest; any other mode keeps
    // both.
    return context.formDrawMode !=
           (showsData(context, rule, index) ? FormPart::kFixedOnly : FormPart::kDataOnly);
}

std::int32_t drawGrid(OutputContext& context, std::int32_t index) {
    const auto* grid = context.form.section().record<GridRecord>(GRID, index);
    if (!grid) return 0;
    // A negative fontNo picks the other of the two grid drawers.
    return grid->fontNo < 0 ? drawGridObject(context, index) : drawSimpleGridObject(context, index);
}

// visit(rule, index) for each object, and in place of a group for each of its members. A damaged
// form may hold groups that contain each other: none is deeper than there are groups.
template <class Visit>
void visitObject(OutputContext& context, const KindRule& rule, std::int32_t index,
                 std::int32_t depth, Visit& visit) {
    if (rule.part != Part::kGroup) return visit(rule, index);
    const SectionSlot& section = context.form.section();
    // With two groups in the section, depths 0 and 1 are opened and depth 2 ends the descent, so a
    // circle of groups comes to an end.
    if (depth >= section.count(GROUP)) return;
    for (const auto& [kind, member] : section.members(index)) {
        const KindRule* memberRule = ruleOf(kind);
        // visitSection has checked only the group itself, so each member has to pass the filter
        // here.
        if (memberRule && isWanted(context, *memberRule, member))
            visitObject(context, *memberRule, member, depth + 1, visit);
    }
}

template <class Visit>
void visitSection(OutputContext& context, Visit visit) {
    const SectionSlot& section = context.form.section();
    for (const DrawListEntry& entry : section.drawList()) {
        const KindRule* rule = ruleOf(entry.obj);
        // Comes before the look at the record, so an entry that the mode leaves out gives no
        // message even if it is damaged.
        if (!rule || !isWanted(context, *rule, entry.nptr)) continue;
        const auto* record = section.record<RecordHead>(entry.obj, entry.nptr);
        // The message ends in 1 for an entry without a record and in 2 for one whose record has
        // group set to 1. Both are skipped and the walk goes on.
        if (!record || record->group == 1) {
            const std::string message = std::string(rule->name) + (record ? " 2" : " 1");
            platform::MessageBox(0, message.c_str(), "Draw Error", platform::MB_OK);
            continue;
        }
        visitObject(context, *rule, entry.nptr, 0, visit);
    }
}

// The PDF writer goes first; the shadow DC is told only without one, and with neither this does
// nothing.
void setRepeated(const OutputContext& context, bool repeated) {
    if (context.pdfWriter)
        context.pdfWriter->setRepeated(repeated);
    else if (context.shadow.dc)
        platform::setRepeated(context.shadow.dc, repeated);
}

void drawSection(OutputContext& context) {
    visitSection(context, [&](const KindRule& rule, std::int32_t index) {
        // Set before each draw call, because form parts and data may alternate in the draw list.
        context.currentObjectKind = rule.kind;
        context.currentObjectIndex = index;
        context.drawsFormOnly = !showsData(context, rule, index);
        setRepeated(context, context.drawsFormOnly);
        rule.draw(context, index);
    });
}

}  // namespace

void visitDrawnObjects(OutputContext& context, const ObjectVisitor& visit) {
    // Only walks: no device state is set, and an exception from the visitor reaches the caller.
    visitSection(context,
                 [&](const KindRule& rule, std::int32_t index) { visit(rule.kind, index); });
}

std::int32_t blyDrawAllObj(OutputContext& context) {
    setLineBreakLists(context);  // the designer may have changed them

    std::int32_t result = 0;
    // An exception ends the whole pass, so the objects behind the one that threw are not drawn.
    // The set-up calls stand inside too and also lead to -2.
    try {
        resetPenAndBrush(context);
        devSetROP2(context, platform::R2_COPYPEN);
        devSetMapMode(context, platform::MM_TEXT);
        devSetArcDirection(context, platform::AD_COUNTERCLOCKWISE);
        drawSection(context);
    } catch (const std::exception&) {
        result = -2;
    }
    // Reached after a broken pass as well, so that the flags of the last object do not stay on for
    // what is drawn next.
    context.drawsFormOnly = false;
    setRepeated(context, false);
    return result;
}

}  // namespace ox
