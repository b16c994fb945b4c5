// What the designer says about the view: under the canvas and in the status bar.
#pragma once

#include <QString>

#include "designer/document/document.h"

namespace designer {

// "(15mm,20mm)", or "(3,4)" on a canvas grid in parts of an inch: the line next to a place.
QString placeText(const Document& document, QPoint place);
// "287 x 200": the page in mm, or in columns and lines of a canvas grid in parts of an inch.
QString sizeText(const Document& document);
// "A4 縦  5mm 5mm  100%"
QString viewSummary(const Document& document);

}  // namespace designer
