// Texts of a form are in code page 932, and their limits count its bytes.
#pragma once

#include <QByteArray>
#include <QString>

namespace designer {

QByteArray toBytes(const QString& text);  // "?" for what the code page does not have
QString fromBytes(const QByteArray& bytes);
int byteLength(const QString& text);
// As much of the text as fits, cut at a character.
QString leftBytes(const QString& text, int bytes);
bool fitsCodePage(const QString& text);

// Blanks at both ends; other white space stays.
QString trimBlanks(const QString& text);

}  // namespace designer
