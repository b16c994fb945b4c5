// The dialogs that set up a form and its pages.
#pragma once

#include <QWidget>

#include "designer/document/document.h"

namespace designer {

enum class PaperTab { kPaper, kLabels };

// Paper, labels and query of the current page. True when something was edited, also when it was
// cancelled then.
bool showPaperDialog(Document& document, QWidget* parent, PaperTab first);

// Title, author and switches of the form.
void showFileInfo(Document& document, QWidget* parent);

// Opens a form or sets up the open one, step by step. atStart: it came by itself.
void showFormWizard(Document& document, QWidget* parent, bool atStart);

}  // namespace designer
