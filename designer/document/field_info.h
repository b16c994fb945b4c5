// What makes an object a field: its name, its query and, for text fields, mask and formula.
#pragma once

#include <QByteArray>
#include <QString>

#include "designer/document/stored_text.h"

namespace designer {

struct FieldInfo {
    QString fieldName;  // 1 to 30 bytes; that of a fixed barcode waits until it is a field again
    QString mask;       // of text fields: how values are shown; "&" for select buttons
    QString expression;
    QString query;
    QString keyword = QStringLiteral("0");  // "0" off, "1" on; old forms have others
    int fieldNo = 0;
    // Barcodes, images and graphs: they carry their own data instead of getting values.
    bool fixed = false;

    bool operator==(const FieldInfo&) const = default;
};

// The codes begin at 11.
struct SelectButton {
    int posH = 12;        // 11 left, 12 centre, 13 right
    int posV = 12;        // 11 top, 12 centre, 13 bottom
    int style = 11;       // 11 to 16 boxes and buttons, 17 to 19 circle and ellipses
    int size = 11;        // 11 to 15: 3.5, 4, 4.5, 5 and 6 mm
    int frameWidth = 0;   // 0 none, 11 to 15: 0.2 to 1 mm
    int selectLimit = 0;  // how many of its group may be selected; 0 any number

    bool operator==(const SelectButton&) const = default;
};

struct ImageInfo {
    int backMode = 2;  // 1 transparent, 2 opaque
    int dpi = 0;       // 0 fits the picture into the frame
    QString fileName;  // of a fixed image, at most 256 bytes

    bool operator==(const ImageInfo&) const = default;
};

// Text fields: name, mask, expression, query, keyword flag. Select buttons have a name and "&".
StoredText readFieldText(const QByteArray& text, FieldInfo& field);
QByteArray fieldText(const FieldInfo& field);
QByteArray selectButtonText(const FieldInfo& field);

// Images: name, back mode, resolution, file or query. `field.fixed` must be set when reading.
StoredText readImageText(const QByteArray& text, ImageInfo& image, FieldInfo& field);
QByteArray imageText(const ImageInfo& image, const FieldInfo& field);

}  // namespace designer
