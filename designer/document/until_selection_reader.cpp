// Stands in for texts, units and the selection reader until they are there; goes with them. Weak,
// and behind them by name, so that theirs are taken as soon as they exist.
#include <cmath>
#include "designer/document/selection_reader.h"
#include "designer/document/text_bytes.h"
#include "designer/document/units.h"
#include "platform/codepage.h"
namespace designer {
[[gnu::weak]] QByteArray toBytes(const QString& t) {
    return QByteArray::fromStdString(platform::cp932FromUtf16(
        {reinterpret_cast<const char16_t*>(t.utf16()), std::size_t(t.size())}));
}
[[gnu::weak]] QString fromBytes(const QByteArray& b) {
    auto s = platform::utf16From932({b.constData(), std::size_t(b.size())});
    return QString::fromUtf16(s.data(), s.size());
}
[[gnu::weak]] QString trimBlanks(const QString& t) {
    qsizetype a = 0, b = t.size();
    while (a < b && t[a] == ' ') ++a;
    while (b > a && t[b - 1] == ' ') --b;
    return t.mid(a, b - a);
}
[[gnu::weak]] int twipsFromMm100(double v) {
    return int(std::floor((v / 25.4 * 1440 + 50) / 100));
}
[[gnu::weak]] void readSelection(std::int32_t, ObjectRecord&) {}
}  // namespace designer
