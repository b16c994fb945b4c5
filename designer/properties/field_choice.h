// The part that the dialogs of barcodes, images and graphs have in common: the object is a field
// with a query, or it carries its own data.
#pragma once

#include <QButtonGroup>
#include <QLabel>

#include "designer/document/document.h"
#include "designer/properties/field_edits.h"
#include "designer/properties/record_changes.h"
#include "designer/widgets/byte_limited_edit.h"

namespace designer {

class FieldChoice : public QWidget {
    Q_OBJECT

  public:
    // ownData stands below "固定" and is enabled with it.
    FieldChoice(const Document& document, const QString& caption, QWidget* ownData);

    void setValue(const FieldInfo& field);

  Q_SIGNALS:
    void edited(const FieldInfo& field);

  private:
    const bool hasQuery_;  // forms of variable length run no queries, but keep them
    FieldInfo field_;
    QButtonGroup* kind_;
    QLabel* queryCaption_;
    ByteLimitedText* query_;
    QLabel* ownCaption_;
    QWidget* ownData_;
};

// Stores such an object. One that becomes a field again keeps its name where no other has it,
// graphs excepted; else it gets a new one. Blanks around a new query do not count. False: refused,
// and the user was told; `record` is as it was then.
bool storeFieldChoice(Document& document, ObjectRecord& record, const Refusal& refusal = {});

}  // namespace designer
