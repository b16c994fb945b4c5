#include "designer/reports/report_columns.h"

#include <QRegularExpression>

#include "designer/document/graph_info.h"
#include "designer/document/text_bytes.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

// Parts of a field's definition that the editing library gives by number.
enum FieldPart { kQuery = 3, kGridColumnName = 13, kGraphKind = 21 };

std::int32_t objectKind(ColumnKind kind) {
    switch (kind) {
        case ColumnKind::kGrid:
            return 9;
        case ColumnKind::kBarcode:
            return 11;
        case ColumnKind::kImage:
            return 12;
        case ColumnKind::kGraph:
            return 13;
        default:
            return 20;
    }
}

std::optional<QString> fieldPart(std::int32_t form, const ReportColumn& column, FieldPart part,
                                 int index = 0) {
    constexpr std::int32_t kAskSize = 1, kCopy = 2;
    const QByteArray name = toBytes(column.field);
    const std::int32_t kind = objectKind(column.kind);
    const std::int32_t size =
        blyFieldDataGetInfo(form, kAskSize, kind, part, index, 0, name.constData(), nullptr);
    if (size < 0) return std::nullopt;
    if (size == 0) return QString();
    QByteArray text(size + 1, '\0');
    if (blyFieldDataGetInfo(form, kCopy, kind, part, index, size + 1, name.constData(),
                            text.data()) != 0)
        return std::nullopt;
    return fromBytes(QByteArray(text.constData()));
}

QStringList nameList(std::int32_t form, std::int32_t (*length)(std::int32_t, std::int32_t*),
                     std::int32_t (*read)(std::int32_t, char*, std::int32_t, std::int32_t)) {
    std::int32_t count = 0;
    const std::int32_t bytes = length(form, &count);
    if (bytes <= 0 || count <= 0) return {};
    QByteArray names(2 * bytes + 1, '\0');
    if (read(form, names.data(), '\t', 1) < 0) return {};
    QStringList list = fromBytes(QByteArray(names.constData())).split(u'\t');
    list.removeLast();  // each name has a TAB behind it
    return list;
}

// 1NAME, 2(3,2)NAME(A1), 6NAME(B1)
std::optional<ReportColumn> readEntry(const QString& entry) {
    static const QRegularExpression kSizes(QStringLiteral("^\\((\\d+),(\\d+)\\)"));
    ReportColumn column;
    const int kind = entry.left(1).toInt();
    if (kind < 1 || kind > 7) return std::nullopt;
    column.kind = static_cast<ColumnKind>(kind);
    column.header = entry.mid(1);
    const bool first = column.kind == ColumnKind::kGrid || column.kind == ColumnKind::kGraph;
    if (first) {
        const QRegularExpressionMatch sizes = kSizes.match(column.header);
        if (!sizes.hasMatch()) return std::nullopt;
        column.across = sizes.captured(1).toInt();
        column.down = sizes.captured(2).toInt();
        column.header.remove(0, sizes.capturedLength());
    }
    column.field = column.header;
    // A name may have brackets of its own.
    if (first || kind > 5) column.field.truncate(column.field.lastIndexOf(u'('));
    return column;
}

}  // namespace

int reportColumnCount(std::int32_t form) {
    std::int32_t count = 0;
    return blySSFieldNameGetLength(form, &count) < 0 ? 0 : count;
}

std::optional<std::vector<ReportColumn>> reportColumns(std::int32_t form) {
    std::vector<ReportColumn> columns;
    const QStringList entries = nameList(form, blySSFieldNameGetLength, blySSFieldNameGetString);
    if (entries.size() != reportColumnCount(form)) return std::nullopt;
    columns.reserve(entries.size());
    for (const QString& entry : entries) {
        std::optional<ReportColumn> column = readEntry(entry);
        if (!column) return std::nullopt;
        if (column->kind < ColumnKind::kGridCell) {
            const auto query = fieldPart(form, *column, kQuery);
            if (!query) return std::nullopt;
            column->query = *query;
        }
        columns.push_back(*std::move(column));
    }
    return columns;
}

QStringList textFieldNames(std::int32_t form) {
    return nameList(form, blySSTextFieldNameGetLength, blySSTextFieldNameGetString);
}

QStringList gridColumnNames(std::int32_t form, const ReportColumn& grid) {
    QStringList names;
    for (int column = 1; column <= grid.across; ++column)
        names += trimBlanks(fieldPart(form, grid, kGridColumnName, column).value_or(QString()));
    return names;
}

bool isScatterGraph(std::int32_t form, const ReportColumn& graph) {
    return fieldPart(form, graph, kGraphKind).value_or(QString()).trimmed().toInt() ==
           kScatterGraph;
}

}  // namespace designer
