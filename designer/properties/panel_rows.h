// The rows of the property panel: captions, the values that they offer, and which rows an object
// has.
#pragma once

#include <QString>
#include <cstdint>
#include <span>
#include <vector>

#include "designer/document/document.h"
#include "designer/document/property_values.h"

namespace designer {

// From top to bottom.
enum class PanelRow {
    kObject,  // its dialog
    kForeColour,
    kBackColour,
    kFill,
    kEffects,
    kFieldName,
    kExpression,
    kQuery,
    kFont,
    kFontSize,
    kFontScale,
    kTextAlign,
    kBackMode,
    kLineStyle,
    kLineDots,
    kLineMm,
    kArcMode,
    kPolyMode,
    kPolyClose,
    kItalic,
    kBold,
    kX,
    kY,
    kWidth,
    kHeight,
    kX1,
    kY1,
    kX2,
    kY2,
    kSectionHeight,
};

enum class RowEditor { kDialog, kText, kList, kYesNo, kNumber };

struct PanelRowInfo {
    PanelRow row;
    const char16_t* caption;
    RowEditor editor;
    const char* editorName;  // of the widget that edits it
    PropertyId property{};   // of lists, yes/no and numbers
};
const PanelRowInfo& infoOf(PanelRow row);

// Names, queries and places: of an object that is there, or of the form.
bool isTyped(PanelRow row);

std::vector<PanelRow> panelRows(ObjectKind kind, FormKind form);

// What a row says. Of several objects most rows say nothing.
QString rowText(PanelRow row, const ObjectRecord& shown, Document& document);

// The values of a list in their order. Fonts are not here: their list is the document's.
struct RowChoice {
    int value;
    QString text;
};
std::span<const RowChoice> rowChoices(PanelRow row);

QString colourText(int colour);  // "&H000000FF&"

}  // namespace designer
