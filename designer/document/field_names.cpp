#include "designer/document/field_names.h"

#include <QSet>
#include <algorithm>

#include "designer/document/text_bytes.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

QString firstName(ObjectKind kind) {
    switch (kind) {
        case ObjectKind::kGrid:
            return QStringLiteral("GRID");
        case ObjectKind::kBarcode:
            return QStringLiteral("BARCODE");
        case ObjectKind::kImage:
            return QStringLiteral("IMAGE");
        case ObjectKind::kGraph:
            return QStringLiteral("GRAPH");
        case ObjectKind::kField:
            return QStringLiteral("TEXT");
        case ObjectKind::kSelectButton:
            return QStringLiteral("SELECT");
        default:
            return {};
    }
}

// The digit before each name of the list.
ObjectKind kindOfCode(char code) {
    constexpr std::array kKinds = {ObjectKind::kField,   ObjectKind::kGrid,
                                   ObjectKind::kBarcode, ObjectKind::kImage,
                                   ObjectKind::kGraph,   ObjectKind::kSelectButton};
    const int at = code - '1';
    return at >= 0 && at < static_cast<int>(kKinds.size()) ? kKinds[static_cast<std::size_t>(at)]
                                                           : ObjectKind::kNone;
}

}  // namespace

void FieldNames::remember(const ObjectRecord& record) {
    if (isFieldObject(record) && !record.field.fieldName.isEmpty())
        last_.insert(static_cast<std::int32_t>(record.kind), record.field.fieldName);
}

QString FieldNames::next(std::int32_t form, ObjectKind kind) const {
    QSet<QString> taken;
    for (const FieldEntry& field : fieldList(form)) taken.insert(trimBlanks(field.name));
    const QString last = last_.value(static_cast<std::int32_t>(kind));
    QString name = last.isEmpty() ? firstName(kind) : nextInSeries(last);
    while (taken.contains(name)) name = nextInSeries(name);
    return name;
}

QString nextInSeries(const QString& name) {
    constexpr int kMostDigits = 7;
    const QString trimmed = trimBlanks(name);
    if (trimmed.isEmpty()) return {};
    const auto isDigit = [](QChar c) { return c >= u'0' && c <= u'9'; };
    int digits = 0;
    while (digits < kMostDigits && digits < trimmed.size() &&
           isDigit(trimmed[trimmed.size() - 1 - digits]))
        ++digits;
    const QString number =
        digits == 0
            ? QStringLiteral("_2")
            : QString::number(trimmed.right(digits).toInt() + 1).rightJustified(digits, u'0');
    return leftBytes(trimmed.chopped(digits), kFieldNameBytes - static_cast<int>(number.size())) +
           number;
}

QList<FieldEntry> fieldList(std::int32_t form) {
    constexpr int kTypedBytes = kFieldNameBytes + 1;
    const int count = blyFieldNameGetLength(form) / kFieldNameBytes;
    if (count < 1) return {};
    QByteArray names(count * kTypedBytes + 1, '\0');
    QByteArray starred(count * kFieldNameBytes + 1, '\0');
    if (blyFieldNameGetSorted(form, names.data(), 1) != 0 ||
        blyFieldNameGetSorted(form, starred.data(), 0) != 0)
        return {};
    QList<FieldEntry> fields;
    fields.reserve(count);
    for (int i = 0; i < count; ++i) {
        const QByteArray entry(names.mid(i * kTypedBytes, kTypedBytes).constData());
        const QByteArray name = entry.mid(1);
        const QByteArray other(starred.mid(i * kFieldNameBytes, kFieldNameBytes).constData());
        // A star that belongs to the name stands there alone.
        fields.append({kindOfCode(entry.isEmpty() ? '0' : entry[0]), fromBytes(name),
                       other.startsWith('*') && other != name});
    }
    return fields;
}

bool fieldNameExists(std::int32_t form, const QString& name) {
    return std::ranges::any_of(
        fieldList(form), [&](const FieldEntry& field) { return trimBlanks(field.name) == name; });
}

}  // namespace designer
