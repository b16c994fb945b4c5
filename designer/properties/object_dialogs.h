// The dialogs that change objects and pages. Each shows the selected object, or what the next one
// will look like when a tool is armed, and returns when it was closed. A text field or select
// button that the record describes while nothing is selected has just been drawn: it exists only
// when the user confirms.
#pragma once

#include <QWidget>

#include "designer/document/document.h"

namespace designer {

// The dialog of the selected kind; of a group or several objects that of their lines. tab: of
// those that have tabs, from 1; 0 the one that suits the object.
void showObjectDialog(Document& document, QWidget* parent, int tab = 0);

void showTextDialog(Document& document, QWidget* parent, int tab = 0);
void showShapeDialog(Document& document, QWidget* parent, int tab = 0);
void showSelectButtonDialog(Document& document, QWidget* parent);
void showBarcodeDialog(Document& document, QWidget* parent);
void showImageDialog(Document& document, QWidget* parent);
void showGraphDialog(Document& document, QWidget* parent);
void showGridDialog(Document& document, QWidget* parent);

void showFillDialog(Document& document, QWidget* parent);
void showEffectsDialog(Document& document, QWidget* parent);
enum class ColourOf { kBack = 0, kFore = 1 };  // entries of the palette
void showColourDialog(Document& document, QWidget* parent, ColourOf which);
void showAlignDialog(Document& document, QWidget* parent);

void showFieldNameDialog(Document& document, QWidget* parent);
void showCalculatedFieldDialog(Document& document, QWidget* parent);
void showFieldOrderDialog(Document& document, QWidget* parent);
void showPageKeyDialog(Document& document, QWidget* parent);

}  // namespace designer
