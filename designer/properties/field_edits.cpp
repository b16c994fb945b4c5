/*
 * Changes the name, formula or query of the selected field, or the query of the form. For a field,
 * each function copies the stored record, leaves early if the change is refused or makes no
 * difference, then alters the copy and stores it. refuse() tells the user the reason, and store()
 * turns the outcome into a FieldEdit. renameField() and changeExpression() also drop the query of
 * a text field if the form has variable length.
 */
#include "designer/properties/field_edits.h"

#include "designer/document/text_bytes.h"
#include "designer/properties/record_changes.h"

namespace designer {
namespace {

// "バーコード", "イメージ" or "グラフ" for one that carries its own data; else empty.
QString fixedKind(const ObjectRecord& record) {
    if (!isBig(record.kind) || !record.field.fixed) return {};
    if (record.kind == ObjectKind::kBarcode) return QStringLiteral("バーコード");
    // What is neither barcode nor image is called a graph here, so this relies on isBig()
    // accepting just these three.
    return record.kind == ObjectKind::kImage ? QStringLiteral("イメージ")
                                             : QStringLiteral("グラフ");
}

FieldEdit refuse(Document& document, const QString& message, const QString& title = kProgramTitle,
                 Questions::Icon icon = Questions::Icon::kWarning) {
    document.questions().tell(icon, message, title);
    return FieldEdit::kRefused;
}

FieldEdit store(Document& document, const ObjectRecord& changed) {
    return storeObject(document, changed) ? FieldEdit::kDone : FieldEdit::kRefused;
}

// Forms of variable length get no data by query.
void dropQuery(const Document& document, ObjectRecord& record) {
    if (document.isVariable() && isTextField(record.kind)) record.field.query.clear();
}

}  // namespace

FieldEdit renameField(Document& document, const QString& name, const QString& messageTitle) {
    ObjectRecord changed = document.record();
    // Comes before the comparison below, so a fixed object is refused even if the name is the
    // same.
    if (const QString kind = fixedKind(changed); !kind.isEmpty())
        return refuse(
            document,
            QStringLiteral("固定%1のため、フィールド名称を変更することはできません。").arg(kind),
            messageTitle);
    // The limit is in bytes, not characters. Trimmed again, as the cut may fall right after a
    // blank within the name.
    const QString wanted = trimBlanks(leftBytes(trimBlanks(name), kFieldNameBytes));
    const bool isBlank = wanted.trimmed().isEmpty();  // wide ones, too
    // The field's own name ends here as unchanged, before the search for duplicates could find it.
    if (!isFieldObject(changed) || isBlank || wanted == trimBlanks(changed.field.fieldName))
        return FieldEdit::kUnchanged;
    if (fieldNameExists(document.handle(), wanted))
        return refuse(document, QStringLiteral("ﾌｨｰﾙﾄﾞ名称が重複しています。"), messageTitle,
                      Questions::Icon::kNone);
    changed.field.fieldName = wanted;
    dropQuery(document, changed);
    return store(document, changed);
}

FieldEdit changeExpression(Document& document, const QString& expression) {
    ObjectRecord changed = document.record();
    // Compared as given: a blank added to a formula counts as a change.
    if (changed.kind != ObjectKind::kField || expression == changed.field.expression)
        return FieldEdit::kUnchanged;
    changed.field.expression = expression;
    dropQuery(document, changed);
    return store(document, changed);
}

FieldEdit changeQuery(Document& document, const QString& query) {
    ObjectRecord changed = document.record();
    // With nothing selected the query belongs to the page settings. It is trimmed and cut to 1024
    // bytes, while that of a field is stored as given.
    if (document.shownKind() == ObjectKind::kNone) {
        PageSettings page = document.pageSettings();
        page.query = leftBytes(trimBlanks(query), kFormQueryBytes);
        if (page == document.pageSettings()) return FieldEdit::kUnchanged;
        return document.setPageSettings(page) ? FieldEdit::kDone : FieldEdit::kRefused;
    }
    if (const QString kind = fixedKind(changed); !kind.isEmpty())
        return refuse(document,
                      QStringLiteral("固定%1のため、クエリーの設定はできません。").arg(kind));
    if (!isFieldObject(changed) || query == changed.field.query) return FieldEdit::kUnchanged;
    changed.field.query = query;
    return store(document, changed);
}

}  // namespace designer
