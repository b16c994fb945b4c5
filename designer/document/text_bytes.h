// Texts of a form are in code page 932, and their limits count its bytes.
#pragma once

#include <QByteArray>
#include <QByteArrayView>
#include <QString>
#include <string_view>

namespace designer {

QByteArray toBytes(const QString& text);  // "?" for what the code page does not have
QString fromBytes(QByteArrayView bytes);
int byteLength(const QString& text);
// As much of the text as fits, cut at a character.
QString leftBytes(const QString& text, int bytes);
bool fitsCodePage(const QString& text);

// Of a file that does not say what it is in. Texts of code page 932 are hardly ever valid UTF-8
// with a character of three or four bytes. One of two may be a pair of half-width katakana, unless
// that makes no sense, as with "¥", or it stands in a word of other letters, like "é".
bool looksLikeUtf8(std::string_view text);

// For numbers, which input methods also write as １２．５.
QString halfWidth(const QString& typed);

// Blanks at both ends; other white space stays.
QString trimBlanks(const QString& text);
QString withCrLf(QString text);  // lines as forms end them, where there was LF alone
// Without the line breaks at its end, where Enter was only meant to finish or whole lines were
// copied, and without blanks behind them.
QString trimBreaks(QString text);

}  // namespace designer
