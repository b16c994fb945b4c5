/*
 * Carries the look of the next object between the settings and a record. One list of key and
 * member pairs serves both directions, so a number added to visitNumbers is loaded and stored
 * alike. The font is the exception: its number changes between runs, so its face name is kept as
 * well and decides when loading.
 */
#include "designer/document/record_settings.h"

#include "designer/document/setting_keys.h"

namespace designer {
namespace {

// visit(key, value) for each number that is kept.
template <class Record, class Visit>
void visitNumbers(Record& record, Visit&& visit) {
    // Record is const when storing, so these members are then read-only and the visitor takes the
    // value by copy; when loading it takes a reference and assigns.
    auto& look = record.look;
    visit(keys::kForeColor, look.foreColor);
    visit(keys::kBackColor, look.backColor);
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
    visit(keys::kFontNo, record.text.fontNo);
    visit(keys::kFontSize, record.text.fontSize);
    visit(keys::kBarQRLevel, record.barcode.qr.level);
    visit(keys::kBarQRMaskNo, record.barcode.qr.mask);
    visit(keys::kBarQrSize, record.barcode.qr.size);
}

}  // namespace

void loadRecord(const Settings& settings, const FontNames& fonts, ObjectRecord& record) {
    visitNumbers(record, [&](const NumberKey& key, int& value) { value = settings.get(key); });
    record.unicode = settings.get(keys::kTextCharSet) == 1;
    // Must follow visitNumbers, which has just put the kept number into fontNo. An unknown face
    // gives a negative number; then the default face is tried, and at last font 0.
    int font = fonts.number(settings.get(keys::kFontFace));
    if (font < 0) font = fonts.number(QStringLiteral("ＭＳ ゴシック"));
    record.text.fontNo = std::max(font, 0);
}

void storeRecord(const ObjectRecord& record, const FontNames& fonts, Settings& settings) {
    visitNumbers(record, [&](const NumberKey& key, int value) { settings.set(key, value); });
    settings.set(keys::kTextCharSet, record.unicode);
    settings.set(keys::kFontFace, fonts.face(record.text.fontNo));
}

}  // namespace designer
