/*
 * Lets the user choose between a field with a query and an object with its own data, and stores
 * the result. The widget keeps a FieldInfo that setValue() fills; each edit changes one part of it
 * and sends the whole with edited(). storeFieldChoice() works apart from the widget: it compares
 * the record with the stored one to settle name and query, then stores it.
 */
#include "designer/properties/field_choice.h"

#include <QGridLayout>
#include <QRadioButton>

#include "designer/document/text_bytes.h"
#include "designer/properties/record_changes.h"

namespace designer {

FieldChoice::FieldChoice(const Document& document, const QString& caption, QWidget* ownData)
    : hasQuery_(!document.isVariable()),
      kind_(new QButtonGroup(this)),
      queryCaption_(new QLabel("ｸｴﾘｰ")),
      query_(new ByteLimitedText("txtQuery", {kFieldPartBytes})),
      ownCaption_(new QLabel(caption)),
      ownData_(ownData) {
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins({});
    grid->setColumnStretch(1, 1);
    const char* captions[] = {"可変(ﾌｨｰﾙﾄﾞ)", "固定"};
    // The button id is the value of `fixed`: 0 for a field, 1 for own data.
    for (int fixed = 0; fixed < 2; ++fixed) {
        auto* option = new QRadioButton(captions[fixed]);
        option->setObjectName(QStringLiteral("OptionShubetu(%1)").arg(fixed));
        kind_->addButton(option, fixed);
        grid->addWidget(option, 2 * fixed, 0);
    }
    queryCaption_->setObjectName("lblQuery");
    query_->setAccessibleName(queryCaption_->text());
    grid->addWidget(queryCaption_, 0, 1);
    grid->addWidget(query_, 1, 0, 1, 2);
    grid->addWidget(ownCaption_, 2, 1);
    grid->addWidget(ownData, 3, 0, 1, 2);
    connect(kind_, &QButtonGroup::idClicked, this, [this](int fixed) {
        field_.fixed = fixed != 0;
        // Sends a copy, so a receiver may call setValue() and overwrite field_ without changing
        // what is being read.
        Q_EMIT edited(FieldInfo(field_));
    });
    connect(query_, &ByteLimitedText::edited, this, [this](const QString& query) {
        field_.query = query;
        Q_EMIT edited(FieldInfo(field_));
    });
}

void FieldChoice::setValue(const FieldInfo& field) {
    field_ = field;
    kind_->button(field.fixed)->setChecked(true);
    // A form of variable length shows no query, but field_ keeps it and the next edited() carries
    // it along.
    query_->setValue(hasQuery_ ? field.query : QString());
    query_->setEnabled(hasQuery_ && !field.fixed);
    queryCaption_->setEnabled(query_->isEnabled());
    ownData_->setEnabled(field.fixed);
    ownCaption_->setEnabled(field.fixed);
}

bool storeFieldChoice(Document& document, ObjectRecord& record, const Refusal& refusal) {
    const FieldInfo now = document.record().field;
    ObjectRecord changed = record;
    FieldInfo& field = changed.field;
    // A query that was not changed stays as it is, blanks included.
    if (field.query != now.query) field.query = trimBlanks(field.query);
    if (field.fixed && record.kind == ObjectKind::kGraph) field.fieldName.clear();
    // Only on the way from fixed to field, where the name may be missing or taken by now. A graph
    // loses its name when it is stored as fixed, so it gets a new one here.
    if (!field.fixed && now.fixed &&
        (trimBlanks(field.fieldName).isEmpty() ||
         fieldNameExists(document.handle(), trimBlanks(field.fieldName))))
        field.fieldName = document.fieldNames().next(document.handle(), record.kind);
    if (!storeObject(document, changed, {}, refusal)) return false;
    record.field = field;
    return true;
}

}  // namespace designer
