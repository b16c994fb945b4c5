// The text of a field, grid, barcode, image or graph as the form has it. What the user did not
// touch goes back into the form byte for byte, however oddly an old designer wrote it.
#pragma once

#include <QByteArray>

namespace designer {

// All texts are in code page 932, their parts separated by TAB. Texts of text objects have no
// parts.
struct StoredText {
    QByteArray text;       // as read from the form; empty for an object that is not there yet
    QByteArray tokens;     // the same, each part in the place where it stands today
    QByteArray asWritten;  // what the values that were read out of it are written as today

    bool operator==(const StoredText&) const = default;
};

// `written`: the present values as text. Parts that say the same as before keep the bytes they were
// read as; when nothing has changed, the result is the text that was read.
QByteArray keepStored(const StoredText& stored, const QByteArray& written);

}  // namespace designer
