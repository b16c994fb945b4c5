/*
 * Puts the values of one record into the fields of a form or an output job through the oxSetField
 * calls. The constructor walks the report's columns once and notes for each field its kind, its
 * first column and its masks; fill() then goes through that list for any record. Grids and graphs
 * gather their many cells in helpers of their own. A field that refuses its value does not stop
 * the others: the refusals are collected and returned to the caller.
 */
#include "designer/output/fill_fields.h"

#include <QStringList>
#include <algorithm>
#include <cmath>

#include "designer/document/forms_folder.h"
#include "designer/reports/report_columns.h"
#include "engine/api/field_format.h"
#include "engine/form/number_text.h"
#include "include/oxapi.h"
#include "platform/files.h"

namespace designer {
namespace {

// Points of scatter graphs are drawn in thousandths.
QString thousandths(const QString& value) {
    constexpr int kThousand = 1000;
    const auto number = ox::readNumber(value.toStdU16String());
    // What is no number is left to the graph.
    if (!number || number->digits.empty()) return value;
    // "0.5" becomes "500". The 'f' format keeps large values in plain digits: 1234.567 gives
    // "1234567", where the default format would give "1.23457e+06".
    return QString::number(std::round(number->value() * kThousand), 'f', 0);
}

}  // namespace

// The folders and the list of fields are taken from the form that is open now, so a filler does
// not follow a later change of form.
FieldFiller::FieldFiller(const ReportSession& session)
    : session_(session),
      data_(session.data()),
      formFolder_(session.document().folder()),
      pictureFolder_(session.document().settings().pictureFolder()) {
    const std::int32_t form = session.document().handle();
    int place = 0;
    for (const ReportColumn& column : data_.columns()) {
        const bool scatter = column.kind == ColumnKind::kGraph && isScatterGraph(form, column);
        // Relies on the order of ColumnKind: kinds from kGridCell on get no entry, because the
        // entry of their grid or graph reads those columns.
        if (column.kind < ColumnKind::kGridCell)
            fields_.push_back({column.kind, column.field.toUtf8(), place, column.across,
                               column.down, scatter, editMasks(form, column)});
        // Counts skipped columns too, so that Field::column stays an index into the data of the
        // report.
        ++place;
    }
}

std::vector<FieldFiller::Refusal> FieldFiller::fill(std::int32_t handle, int record) const {
    std::vector<Refusal> refusals;
    for (const Field& field : fields_) {
        const char* const name = field.name.constData();
        const QString text = session_.value(record, field.column);
        std::int32_t result = 0;
        switch (field.kind) {
            case ColumnKind::kText:
                if (!text.trimmed().isEmpty())
                    result = oxSetFieldText(handle, name, text.toUtf8().constData());
                break;
            case ColumnKind::kBarcode:
                // Unlike a blank text, an empty value is handed over here, and so is an empty
                // picture name below.
                result = oxSetFieldBarcode(handle, name, text.toUtf8().constData(), nullptr);
                break;
            case ColumnKind::kImage:
                result = oxSetFieldImage(handle, name, pictureFile(text).toUtf8().constData());
                break;
            case ColumnKind::kGrid:
                // Adds its refusals itself, line by line; result stays 0, so the test below adds
                // none for the grid.
                fillGrid(handle, record, field, refusals);
                break;
            case ColumnKind::kGraph:
                result = fillGraph(handle, record, field);
                break;
            default:
                break;
        }
        // Negative results are refusals. For a graph, text holds just its first column and would
        // mislead, so the value is left empty.
        if (result < 0)
            refusals.push_back({QString::fromUtf8(field.name),
                                field.kind == ColumnKind::kGraph ? QString() : text, result,
                                !field.masks.empty() && ox::isTextMask(field.masks[0])});
    }
    return refusals;
}

// What the folder of pictures does not have may lie beside the form, as data files do.
QString FieldFiller::pictureFile(const QString& name) const {
    // A picture found in its own folder keeps its bare name; one found beside the form gets its
    // path. If neither has it, the name goes on unchanged and the call that sets the field
    // decides.
    if (name.isEmpty() || platform::fileExists((pictureFolder_ + u'/' + name).toStdString()))
        return name;
    const QString beside = findFile(name, formFolder_);
    return platform::fileExists(beside.toStdString()) ? beside : name;
}

void FieldFiller::fillGrid(std::int32_t handle, int record, const Field& grid,
                           std::vector<Refusal>& refusals) const {
    int column = grid.column;
    for (int line = 1; line <= grid.down; ++line) {
        QString cells;
        bool blank = true;
        for (int cell = 0; cell < grid.across; ++cell) {
            if (cell > 0) cells += u'\t';
            QString text = data_.text(record, column++);
            blank = blank && text.trimmed().isEmpty();
            // A TAB inside a cell would count as a separator and push the following cells one
            // column to the right.
            cells += text.replace(u'\t', u' ');
        }
        if (blank) continue;
        const std::int32_t result =
            oxSetFieldGrid(handle, grid.name.constData(), line, cells.toUtf8().constData());
        if (result >= 0) continue;
        // The call refuses a line as a whole. To name the cells at fault, each one is formatted by
        // its own mask; if none of them fails, a single refusal without a value reports the line.
        const std::size_t before = refusals.size();
        const QStringList texts = cells.split(u'\t');
        for (std::size_t cell = 0; cell < grid.masks.size(); ++cell) {
            const QString text = texts.value(static_cast<qsizetype>(cell));
            const std::string& mask = grid.masks[cell];
            if (const auto shown = ox::formatByMaskW({}, mask, text.toStdU16String()); shown.result)
                refusals.push_back(
                    {QString::fromUtf8(grid.name), text, shown.result, ox::isTextMask(mask)});
        }
        if (refusals.size() == before)
            refusals.push_back({QString::fromUtf8(grid.name), {}, result, false});
    }
}

// The records have the values series by series, a graph takes them item by item. A scatter graph
// has all its points in one column.
std::int32_t FieldFiller::fillGraph(std::int32_t handle, int record, const Field& graph) const {
    QStringList values;
    if (graph.scatter) {
        // One cell holds the whole list, so here the commas separate points and have to stay:
        // "0.5,1.2" becomes "500,1200".
        values = QString(data_.text(record, graph.column)).remove(u'\t').split(u',');
        for (QString& value : values) value = thousandths(value);
    } else {
        for (int item = 0; item < graph.across; ++item)
            for (int series = 0; series < graph.down; ++series) {
                // With 3 items across, 2 series down and first column 10, the columns are read in
                // the order 10, 13, 11, 14, 12, 15.
                QString value = data_.text(record, graph.column + series * graph.across + item);
                values += value.remove(u',').remove(u'\t').remove(u'"');  // "1,100"
            }
    }
    return oxSetFieldGraph(handle, graph.name.constData(), values.join(u',').toUtf8().constData());
}

}  // namespace designer
