// What panel, dialogs and the list of fields change about a field: its name, formula and query. The
// user is told what is refused.
#pragma once

#include "designer/document/document.h"

namespace designer {

enum class FieldEdit { kDone, kUnchanged, kRefused };

// Of the selected field. Refused for a fixed barcode, image or graph and for a name that another
// field of the page has.
FieldEdit renameField(Document& document, const QString& name,
                      const QString& messageTitle = kProgramTitle);

FieldEdit changeExpression(Document& document, const QString& expression);

// Of the selected field or, with nothing selected, of the form.
FieldEdit changeQuery(Document& document, const QString& query);

// Of a formula or query; less the other parts of the field's text.
inline constexpr int kFieldPartBytes = 32767;
inline constexpr int kFormQueryBytes = 1024;

}  // namespace designer
