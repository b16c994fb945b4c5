/*
 * Carries the look of new objects between an ObjectRecord and the settings. Both directions run
 * through one list of keys and members, so a plain number needs a single line there to be loaded
 * and stored. The character set and the font are handled apart, as they need a conversion.
 */
#include "designer/document/next_object_look.h"

#include <algorithm>

#include "designer/document/setting_keys.h"

namespace designer {
namespace {

// visit(key, value) for each value that is stored under a key of its own.
template <class Record, class Visit>
void visitStored(Record& record, Visit visit) {
    // Constant or not as the record is: loading writes through these references, storing only
    // reads.
    auto& look = record.look;
    visit(keys::kForeColor, look.foreColour);
    visit(keys::kBackColor, look.backColour);
    visit(keys::kBackMode, look.backMode);
    visit(keys::kLwidth, look.stroke.width);
    visit(keys::kLStyle, look.stroke.style);
    visit(keys::kLineCap, look.stroke.cap);
    visit(keys::kLineJoin, look.stroke.join);
    visit(keys::kGridLineWidth, record.line.stroke.width);
    visit(keys::kGridLineStyle, record.line.stroke.style);
    visit(keys::kGridLineCap, record.line.stroke.cap);
    visit(keys::kFillPattern, look.fillPattern);
    visit(keys::kTextFillPattern, look.textFillPattern);
    visit(keys::kRoundSize, look.roundSize);
    visit(keys::kRoundPoint, look.roundPoint);
    visit(keys::kArcMode, look.arcMode);
    visit(keys::kFontSize, record.text.fontSize);
    visit(keys::kBarQRLevel, record.barcode.qr.level);
    visit(keys::kBarQRMaskNo, record.barcode.qr.mask);
    visit(keys::kBarQrSize, record.barcode.qr.size);
}

}  // namespace

void loadNextObjectLook(const Settings& settings, const FontNames& fonts, ObjectRecord& record) {
    visitStored(record, [&](const NumberKey& key, int& value) { value = settings.get(key); });
    record.unicode = settings.get(keys::kTextCharSet) == 1;
    // The numbers of fonts change with what is installed, their names stay.
    QString face = settings.get(keys::kFontFace);
    if (face.startsWith(u'@')) face.remove(0, 1);  // that of vertical texts, which new ones are not
    int font = fonts.number(face);
    if (font < 0) {
        // A stored face that was not found makes the stored number worthless, as it may now belong
        // to another font. Without a stored face the number is all there is.
        font = settings.has(keys::kFontFace.name) ? 0 : settings.get(keys::kFontNo);
        // Number 0 also ends here, as does a number of 12 among 10 fonts. If this font is missing
        // too, number() is below 0 and the first font is taken.
        if (font <= 0 || font >= fonts.count())
            font = std::max(fonts.number(QStringLiteral("ＭＳ ゴシック")), 0);
    }
    record.text.fontNo = font;
}

void storeNextObjectLook(const ObjectRecord& record, const FontNames& fonts, Settings& settings) {
    visitStored(record, [&](const NumberKey& key, int value) { settings.set(key, value); });
    settings.set(keys::kTextCharSet, record.unicode ? 1 : 0);
    settings.set(keys::kFontNo, record.text.fontNo);
    // Stored beside the number, since loading looks for the face first.
    settings.set(keys::kFontFace, fonts.face(record.text.fontNo));
}

}  // namespace designer
