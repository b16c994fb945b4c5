/*
 * Proposes names for new fields and lists the fields that a form has. remember() keeps the last
 * name of each kind, and next() counts on from it with nextInSeries() until fieldNames() no longer
 * contains the result. The lists are read from the document at each call and are empty for a form
 * that is not found.
 */
#include "designer/document/field_names.h"

#include <QSet>
#include <algorithm>

#include "designer-engine/form_document.h"
#include "designer/document/text_bytes.h"
#include "engine/form/field_names.h"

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

ObjectKind kindOf(ox::FieldType type) {
    switch (type) {
        case ox::FieldType::kGrid:
            return ObjectKind::kGrid;
        case ox::FieldType::kBarcode:
            return ObjectKind::kBarcode;
        case ox::FieldType::kImage:
            return ObjectKind::kImage;
        case ox::FieldType::kGraph:
            return ObjectKind::kGraph;
        case ox::FieldType::kSelectButton:
            return ObjectKind::kSelectButton;
        default:
            return ObjectKind::kField;
    }
}

}  // namespace

void FieldNames::remember(const ObjectRecord& record) {
    // An empty name leaves the remembered one in place, so clearing a name does not restart the
    // series.
    if (isFieldObject(record) && !record.field.fieldName.isEmpty())
        last_.insert(static_cast<std::int32_t>(record.kind), record.field.fieldName);
}

QString FieldNames::next(std::int32_t form, ObjectKind kind) const {
    QSet<QString> taken;
    for (const QString& field : fieldNames(form)) taken.insert(trimBlanks(field));
    const QString last = last_.value(static_cast<std::int32_t>(kind));
    // A remembered KINGAKU1 is first tried as KINGAKU2, while the built-in first name of a kind is
    // tried as it stands.
    QString name = last.isEmpty() ? firstName(kind) : nextInSeries(last);
    while (taken.contains(name)) name = nextInSeries(name);
    return name;
}

QString nextInSeries(const QString& name) {
    // Keeps the number well inside an int: at most 9999999 becomes 10000000. Of X12345678 only
    // 2345678 is counted on, and X1 is the stem.
    constexpr int kMostDigits = 7;
    const QString trimmed = trimBlanks(name);
    if (trimmed.isEmpty()) return {};
    const auto isDigit = [](QChar c) { return c >= u'0' && c <= u'9'; };
    int digits = 0;
    while (digits < kMostDigits && digits < trimmed.size() &&
           isDigit(trimmed[trimmed.size() - 1 - digits]))
        ++digits;
    // Leading zeros keep the old width, and the number grows when it must: 007 gives 008, 99 gives
    // 100.
    const QString number =
        digits == 0
            ? QStringLiteral("_2")
            : QString::number(trimmed.right(digits).toInt() + 1).rightJustified(digits, u'0');
    // The number takes its room first, so the stem is what gets shortened: behind _2 there are 28
    // bytes left for it.
    return leftBytes(trimmed.chopped(digits), kFieldNameBytes - static_cast<int>(number.size())) +
           number;
}

QList<FieldEntry> fieldList(std::int32_t form) {
    const auto document = ox::findDocument(form);
    if (!document) return {};
    QList<FieldEntry> fields;
    for (const ox::FieldSummary& field : ox::sortedFields(document->form.section()))
        fields.append({kindOf(field.type), fromBytes(field.name), field.calculated});
    return fields;
}

QStringList fieldNames(std::int32_t form) {
    const auto document = ox::findDocument(form);
    if (!document) return {};
    const ox::SectionSlot& section = document->form.section();
    QStringList names;
    for (const ox::FieldRef& field : ox::listFields(section))
        names += fromBytes(ox::nameOf(section, field));
    return names;
}

bool fieldNameExists(std::int32_t form, const QString& name) {
    // Only the form's names are trimmed, so `name` has to come without blanks around it. Upper and
    // lower case differ.
    return std::ranges::any_of(fieldNames(form),
                               [&](const QString& field) { return trimBlanks(field) == name; });
}

}  // namespace designer
