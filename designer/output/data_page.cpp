/*
 * Fills the fields of the form with records and draws it, once for a plain page or once per label.
 * For labels the same form is drawn repeatedly with the origin of the view moved, and the view is
 * put back afterwards. Without a page the form is drawn with blank fields.
 */
#include "designer/output/data_page.h"

#include "designer/output/fill_fields.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

// The order matters: reset, fill, calculate, draw. Without the reset, values of the record drawn
// before could remain. A negative record is not filled in.
void drawRecord(std::int32_t form, const FieldFiller& filler, int record) {
    blyInitFieldObjInfo(form);
    if (record >= 0) filler.fill(form, record);
    blyCalcDataField(form);
    blyCalcDataField2(form);
    blyDrawAllObj(form);
}

}  // namespace

QPoint labelPlace(const LabelSheet& labels, int label) {
    if (!labels.on) return {};
    // At least 1, as it divides below. With 3 across, label 5 lies in column 2 of row 1.
    const int across = std::max(labels.across, 1);
    return {label % across * (labels.size.width() + labels.gap.width()),
            label / across * (labels.size.height() + labels.gap.height())};
}

void drawDataPage(const ReportSession& session) {
    Document& document = session.document();
    const FieldFiller filler(session);
    const LabelSheet& labels = document.pageSettings().labels;
    if (!labels.on) {
        // Page 0 gives -1 here, which means blank.
        drawRecord(document.handle(), filler, session.page() - 1);
        return;
    }
    const CanvasView view = document.view();
    const int records = session.recordsPerPage();
    const int first = std::max(session.page() - 1, 0) * records;
    // Before there are data, all of them are seen, and blank.
    const int count =
        session.page() > 0 ? std::min(records, session.data().recordCount() - first) : records;
    for (int label = 0; label < count; ++label) {
        CanvasView moved = view;
        // Moving the origin back by the label's place, scaled by the zoom in percent, makes the
        // form appear there.
        moved.origin -= labelPlace(labels, label) * document.zoom() / 100;
        document.setView(moved);
        drawRecord(document.handle(), filler, session.page() > 0 ? first + label : -1);
    }
    document.setView(view);
}

}  // namespace designer
