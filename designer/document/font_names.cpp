#include "designer/document/font_names.h"

#include <QByteArray>
#include <QStringList>

#include "designer/document/text_bytes.h"
#include "include/oxedit101.h"

namespace designer {

bool FontNames::read(std::int32_t form) {
    std::int32_t count = 0;
    std::int32_t length = 0;
    if (blyGetEnumFonts(form, &count, &length, "") < 0 || count <= 0) return false;
    QByteArray buffer(length, '\0');
    if (blyGetFontName(form, buffer.data()) < 0) return false;
    const QList<QByteArray> names = QByteArray(buffer.constData()).split(',');
    QStringList faces = model_.stringList();
    const bool first = faces.isEmpty();
    for (qsizetype i = faces.size(); i < count && i < names.size(); ++i) {
        // A "-" tells the library's callers that the face is no TrueType font.
        const QString face = fromBytes(names[i].startsWith('-') ? names[i].mid(1) : names[i]);
        if (!numbers_.contains(face)) numbers_.insert(face, static_cast<int>(i));
        faces += first ? face : "*" + face;
    }
    if (faces.size() != model_.rowCount()) model_.setStringList(faces);
    return true;
}

QString FontNames::face(int number) const {
    const QString name = model_.data(model_.index(number)).toString();
    return name.startsWith('*') ? name.mid(1) : name;
}

int FontNames::number(const QString& face) const {
    return numbers_.value(face, -1);
}

}  // namespace designer
