/*
 * Asks the engine's form document which fields the current page has and turns them into columns
 * for report data. A field with cells is spread over several columns, of which the first also
 * describes the whole field. The other functions look up details of a field again by the name
 * stored in its column. Names are converted between the engine's bytes and QString on the way. The
 * form number has to belong to a document that findDocument() finds, as its result is used at
 * once.
 */
#include "designer/reports/report_columns.h"

#include "designer-engine/form_document.h"
#include "designer/document/graph_info.h"
#include "designer/document/text_bytes.h"
#include "engine/api/field_format.h"
#include "engine/form/field_names.h"
#include "engine/form/field_order.h"
#include "engine/form/grid_text.h"
#include "engine/form/token_list.h"

namespace designer {
namespace {

// Types without a kind of their own, such as data fields and select buttons, count as text.
ColumnKind columnKind(ox::FieldType type) {
    switch (type) {
        case ox::FieldType::kGrid:
            return ColumnKind::kGrid;
        case ox::FieldType::kBarcode:
            return ColumnKind::kBarcode;
        case ox::FieldType::kImage:
            return ColumnKind::kImage;
        case ox::FieldType::kGraph:
            return ColumnKind::kGraph;
        default:
            return ColumnKind::kText;
    }
}

// Goes row by row: a field with 2 across and 2 down gives the cells (0,0), (1,0), (0,1), (1,1) as
// column and row. The first keeps the kind, query and size of the field, the others have just a
// cell kind and the field's name.
void appendCells(const ox::SheetField& field, const ReportColumn& first,
                 std::vector<ReportColumn>& columns) {
    ReportColumn cell;
    cell.kind = first.kind == ColumnKind::kGrid ? ColumnKind::kGridCell : ColumnKind::kGraphCell;
    cell.field = first.field;
    for (int row = 0; row < field.down; ++row)
        for (int column = 0; column < field.across; ++column) {
            ReportColumn& added = columns.emplace_back(row + column == 0 ? first : cell);
            // The first column gets the name of its cell too, in place of the field's name that
            // reportColumns() has put there.
            added.header = fromBytes(field.cellName(column, row));
        }
}

}  // namespace

// Asks for the count alone, without building the columns as reportColumns() does.
int reportColumnCount(std::int32_t form) {
    std::int32_t count = 0;
    ox::sheetFieldNamesLength(ox::findDocument(form)->form.section(), count);
    return count;
}

std::vector<ReportColumn> reportColumns(std::int32_t form) {
    std::vector<ReportColumn> columns;
    for (const ox::SheetField& field : ox::sheetFields(ox::findDocument(form)->form.section())) {
        ReportColumn column;
        column.kind = columnKind(field.type);
        column.field = column.header = fromBytes(field.name);
        column.query = fromBytes(field.query);
        column.across = field.across;
        column.down = field.down;
        if (field.hasCells())
            appendCells(field, column, columns);
        else
            columns.push_back(std::move(column));
    }
    return columns;
}

QStringList textFieldNames(std::int32_t form) {
    QStringList names;
    for (const ox::FieldSummary& field : ox::sortedFields(ox::findDocument(form)->form.section()))
        if (field.type == ox::FieldType::kData || field.type == ox::FieldType::kSelectButton)
            names += fromBytes(field.name);
    return names;
}

// The engine counts the columns from 1 here, unlike the grid text in editMasks(). The result has
// an entry for each column, so positions in it match those in the grid.
QStringList gridColumnNames(std::int32_t form, const ReportColumn& grid) {
    const auto document = ox::findDocument(form);
    const std::string name = toBytes(grid.field).toStdString();
    QStringList names;
    for (int column = 1; column <= grid.across; ++column) {
        // A new string for each column, so that one without a name does not take over that of the
        // column before.
        std::string text;
        ox::fieldItem(document->form.section(), ox::GRID, name, ox::DefinitionItem::kColumnName,
                      column, text);
        names += trimBlanks(fromBytes(text));
    }
    return names;
}

// Gives one mask for a text field and one per column for a grid. For other kinds, or a grid that
// is not found, the result is empty.
std::vector<std::string> editMasks(std::int32_t form, const ReportColumn& field) {
    const auto document = ox::findDocument(form);
    const ox::SectionSlot& section = document->form.section();
    const std::string name = toBytes(field.field).toStdString();
    std::vector<std::string> masks;
    // The entry is added first and then filled in place, so a text field has an entry even if its
    // mask is empty.
    if (field.kind == ColumnKind::kText)
        ox::fieldItem(section, 0, name, ox::DefinitionItem::kMask, 0, masks.emplace_back());
    const auto grid = ox::findFieldHead(section, ox::GRID, name);
    if (field.kind != ColumnKind::kGrid || !grid) return masks;
    const ox::GridText text(section.text(ox::GRID, *grid));
    for (int column = 0; column < text.columns(); ++column)
        masks.emplace_back(text.token(column, ox::GridColumnItem::kMask));
    return masks;
}

// The kind of a graph is stored as text and has to become a number for the comparison.
bool isScatterGraph(std::int32_t form, const ReportColumn& graph) {
    std::string text;
    ox::fieldItem(ox::findDocument(form)->form.section(), ox::kGraph,
                  toBytes(graph.field).toStdString(), ox::DefinitionItem::kGraphKind, 0, text);
    return ox::toNumber(text) == kScatterGraph;
}

}  // namespace designer
