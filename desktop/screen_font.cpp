#include "desktop/screen_font.h"

#include <QFontDatabase>
#include <QHash>
#include <algorithm>
#include <string>

#include "platform/codepage.h"
#include "platform/font.h"

namespace ox {
namespace {

// The family under which the desktop knows a face of a font file.
QString familyOf(const platform::FontFile& file) {
    static QHash<QString, QStringList> known;
    const QString path = QString::fromStdString(file.path);
    if (!known.contains(path)) {
        const int id = QFontDatabase::addApplicationFont(path);
        if (id < 0) return {};  // its folder may be back the next time
        known.insert(path, QFontDatabase::applicationFontFamilies(id));
    }
    const QStringList families = known.value(path);
    constexpr int kFace = 0xFFFF;  // of its index; above that is the weight of a variable font
    return families.value(std::min<qsizetype>(file.index & kFace, families.size() - 1));
}

}  // namespace

QFont screenFont(const QString& face, double points, bool bold, bool italic) {
    constexpr double kPixelsPerPoint = 96.0 / 72;  // of the canvas, whatever the desktop says
    const std::string name = platform::cp932FromUtf16(face.toStdU16String());
    const QString family = familyOf(platform::installedFont(name.c_str(), bold, italic));
    QFont font;
    if (!family.isEmpty()) font.setFamily(family);
    font.setPixelSize(std::max(qRound(points * kPixelsPerPoint), 1));
    font.setBold(bold);
    font.setItalic(italic);
    return font;
}

}  // namespace ox
