/*
 * Turns a press on a page of the report into a change of the value below it. The press is passed
 * on to edit once its event is over; fieldAt finds the object and the label it lies on, and from
 * these follow the record and the column of the data. Grids and graphs open a dialog, select
 * buttons flip between "0" and "1", and the other kinds get a box on the page whose callback
 * stores the text. Calculated fields are refused with a notice.
 */
#include "designer/output/data_entry.h"

#include <QTimer>
#include <algorithm>

#include "designer/document/barcode_info.h"
#include "designer/document/text_bytes.h"
#include "designer/document/units.h"
#include "designer/output/cells_dialog.h"
#include "designer/output/data_page.h"
#include "include/oxapi.h"
#include "include/oxedit101.h"

namespace designer {

namespace {

QString barcodeNotice(std::int32_t error) {
    QString notice = QStringLiteral("バーコードエラー");
    if (error == OX_ERR_BARCODE_CHARACTER)
        notice += QStringLiteral(" 使用できない文字があるか、必要な文字がありません。");
    else if (error == OX_ERR_BARCODE_LENGTH)
        notice += QStringLiteral(" 文字数が正しくありません。");
    return notice;
}

}  // namespace

DataEntry::DataEntry(ReportSession& session, EditPane& pane) : session_(session), pane_(pane) {
    connect(&pane, &EditPane::valuePlacePressed, this, [this](QPoint place) {
        // The press has to end before a window opens.
        if (on_) QTimer::singleShot(0, this, [this, place] { edit(place); });
    });
}

// Finds the object by selecting it in the form, so the selection is cleared at the end and the
// record for the next object is put back.
std::optional<DataEntry::Hit> DataEntry::fieldAt(QPoint place) {
    Document& document = session_.document();
    const ObjectRecord next = document.record();  // reading the field changes it
    std::optional<Hit> hit;
    for (int label = 0; label < session_.recordsPerPage() && !hit; ++label) {
        const QPoint moved = labelPlace(document.pageSettings().labels, label);
        // The form exists once, though the page shows it for each label. The press is moved back
        // onto the first one: if label 1 lies 2100 twips to the right, a press at 2500 is looked
        // up at 400.
        const QPoint at = place - moved;
        std::int32_t found = 0;
        document.select([&](std::int32_t form) {
            std::int32_t kind = 0, index = 0;
            // Without this an earlier selection could be read as part of the hit.
            blyObjectsUnselect(form);
            return found = blyLibCursorGetObjectInfo(form, at.x(), at.y(), &kind, &index);
        });
        if (found <= 0) continue;
        hit = Hit{document.record(), label};
        // The record tells where the object lies in the form; the box has to open on the label
        // that was pressed.
        hit->field.sx += moved.x();
        hit->field.sy += moved.y();
    }
    document.unselect();
    document.setNextObject(next);
    return hit;
}

void DataEntry::edit(QPoint place) {
    const auto hit = fieldAt(place);
    if (!hit) return;
    // An empty page is there to be filled, also where nothing was read.
    if (session_.data().recordCount() == 0)
        for (int i = session_.recordsPerPage(); i > 0; --i) session_.data().addRecord();
    if (session_.page() < 1) session_.showPage(1);
    // Still no page, so there is no record to fill.
    if (session_.page() < 1) return;
    const ObjectRecord& field = hit->field;
    if (isTextField(field.kind) && !field.field.expression.isEmpty()) {
        Q_EMIT noticeWanted(
            QStringLiteral("計算式 %1 が設定されています").arg(field.field.expression));
        return;
    }
    // Pages count from 1, labels and records from 0: label 2 on page 3 with 8 records per page is
    // record 2 * 8 + 2 = 18.
    const int record = (session_.page() - 1) * session_.recordsPerPage() + hit->label;
    const auto& columns = session_.data().columns();
    // Finds the first column of the field, which is where the cells of a grid or graph start.
    const auto column = std::find_if(columns.begin(), columns.end(), [&](const ReportColumn& c) {
        return c.field == field.field.fieldName;
    });
    // The last page may have fewer records than labels, and an object need not have a column in
    // the data.
    if (record >= session_.data().recordCount() || column == columns.end()) return;
    const int number = static_cast<int>(column - columns.begin());
    if (field.kind == ObjectKind::kGrid || field.kind == ObjectKind::kGraph)
        CellsDialog(session_.data(), record, number, field, pane_.mark(field.frame())).exec();
    else if (field.kind == ObjectKind::kSelectButton)
        session_.data().setText(record, number,
                                session_.data().text(record, number) == "1" ? "0" : "1");
    else
        type(field, record, number);
}

// Works on a copy of the record, as the box may differ from the field in place and line feed.
void DataEntry::type(const ObjectRecord& field, int record, int column) {
    ObjectRecord frame = field;
    if (isTextField(field.kind)) {
        constexpr int kMm100 = 10;
        // The offsets are tenths of a millimetre, times 10 the hundredths that the conversion
        // takes. An offset of 12 is 1.2 mm, or 68 twips.
        const QPoint margin(twipsFromMm100(field.text.fieldOffsetX * kMm100),
                            twipsFromMm100(field.text.fieldOffsetY * kMm100));
        frame.sx += margin.x();
        frame.sy += margin.y();
        // Narrowed by as much as it was moved, so the right and bottom edges stay where they are.
        frame.width -= margin.x();
        frame.height -= margin.y();
    } else {
        constexpr int kOneLine = 2;
        frame.text.lineFeed = kOneLine;
    }
    // The callback holds copies, as the field belongs to edit and is gone once that returns.
    pane_.typeValue(frame, session_.data().text(record, column),
                    [this, record, column, field](const QString& value) {
                        session_.data().setText(record, column, value);
                        if (field.kind != ObjectKind::kBarcode) return;
                        // Nothing is drawn for such data, and nobody would know why.
                        QSize size;
                        const std::int32_t result = measureBarcode(
                            session_.document().handle(), field.barcode, toBytes(value), size);
                        // A valid barcode sends an empty notice, which clears the one of an
                        // earlier mistake.
                        Q_EMIT noticeWanted(result < 0 ? barcodeNotice(result) : QString());
                    });
}

}  // namespace designer
