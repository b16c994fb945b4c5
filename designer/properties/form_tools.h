// Windows about the open form that change no object.
#pragma once

#include <QWidget>

#include "designer/document/document.h"

namespace designer {

// The fields of the form as a text that can be edited and saved.
void showFieldInfo(Document& document, QWidget* parent);

// Makes the file of external characters and shows what is in one.
void showExternalCharacters(Document& document, QWidget* parent);

}  // namespace designer
