// Parts: named groups of objects that can be put into any form, and the files that keep them. A
// part's objects are a text as the clipboard has it. Their fonts are numbers of the open form; a
// file names them, and reading it gives them the numbers that they have in the form then.
#pragma once

#include <QByteArray>
#include <QRect>
#include <QString>
#include <optional>
#include <vector>

#include "designer/document/document.h"

namespace designer {

inline constexpr char kPartsTitle[] = "ﾊﾟｰﾂｳｨﾝﾄﾞｳ";  // of messages

struct Part {
    QString name;
    QByteArray objects;  // code page 932

    bool isEmpty() const { return name.isEmpty() && objects.isEmpty(); }
    bool operator==(const Part&) const = default;
};

// A text of the clipboard as objects of a part; empty when it holds none.
QByteArray partObjects(const QByteArray& clipboard);
// Around the objects, in twips.
QRect partFrame(const QByteArray& objects);

// Nothing for a file that is damaged or holds no part.
std::optional<std::vector<Part>> readParts(const QString& path, Document& document);

// Leaves out empty parts and replaces the file whole. False: the old one stays. The user is told of
// fonts that the open form does not have.
bool writeParts(const QString& path, const std::vector<Part>& parts, Document& document);

// The same for a file that others may have changed since `stored` was read from it: what they added
// and removed is added to and removed from `parts` first. Then `stored` is what the file holds.
bool updateParts(const QString& path, std::vector<Part>& parts, std::vector<Part>& stored,
                 Document& document);

}  // namespace designer
