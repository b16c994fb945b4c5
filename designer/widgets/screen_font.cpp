/*
 * Turns a face name and style into a Qt font by way of the font file that the platform layer picks
 * for them. The file is registered with Qt, and the family found there goes into the font.
 */
#include "designer/widgets/screen_font.h"

#include <QFontDatabase>
#include <QHash>
#include <algorithm>
#include <string>

#include "designer/document/text_bytes.h"
#include "platform/font.h"

namespace designer {
namespace {

// The family under which the desktop knows a face of a font file.
QString familyOf(const platform::FontFile& file) {
    static QHash<QString, QStringList> known;
    const QString path = QString::fromStdString(file.path);
    // A file that fails to load is kept with no families, so it is not tried again.
    if (!known.contains(path)) {
        const int id = QFontDatabase::addApplicationFont(path);
        known.insert(path, id < 0 ? QStringList() : QFontDatabase::applicationFontFamilies(id));
    }
    const QStringList families = known.value(path);
    // An index past the end takes the last family; with no families it is -1, which gives an empty
    // name.
    return families.value(std::min<qsizetype>(file.index, families.size() - 1));
}

}  // namespace

QFont screenFont(const QString& face, double points, bool bold, bool italic) {
    constexpr double kPixelsPerPoint = 96.0 / 72;  // of the canvas, whatever the desktop says
    const QByteArray name = toBytes(face);
    const QString family = familyOf(platform::installedFont(name.constData(), bold, italic));
    QFont font;
    if (!family.isEmpty()) font.setFamily(family);
    // 12 points give 16 pixels; at least 1, as Qt refuses 0.
    font.setPixelSize(std::max(qRound(points * kPixelsPerPoint), 1));
    font.setBold(bold);
    font.setItalic(italic);
    return font;
}

}  // namespace designer
