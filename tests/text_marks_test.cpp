// Texts and fields of both generations leave their mark on the page, and so does each setting.
#include "engine/form/field_values.h"
#include "engine/output/context.h"
#include "platform/codepage.h"
#include "tests/support/marks.h"

namespace ox {
namespace {

using test::all, test::at, test::in, test::only;
using test::Cell, test::MarkRow, test::MarkTable;
using test::kBlue, test::kPaper, test::kRed;

// 170 is 17 points, or 17 × 25.4 / 72 = 6.0 mm, and 340 is twice that. One large character
// therefore fills the frame's height of 12 mm.
constexpr int kSixMm = 170, kTwelveMm = 340;  // tenths of a point

// In the frame from (5, 4) to (25, 16). Squares fill three quarters of their place.
template <RecordKind kind, class Set>
auto letters(const std::string& text, Set set, int size = kSixMm) {
    // Everything is captured by copy because the returned function runs after this call has ended.
    // With `with` false the same text is drawn with the base values alone, so the two drawings
    // differ only by the setting. `set` comes after the base values so that it can replace them,
    // as the effects below do with `fc`.
    return [=](Cell& cell, bool with) {
        auto r = test::FormPage::letters<RecordOfKind<kind>>(0, 0, 0, 0, cell.font, size);
        cell.place(r);
        r.lineSpacing = 50;
        r.fc = kRed;
        r.bc = kBlue;
        if (with) set(r);
        cell.page.addWithText<kind>(r, test::sjis(text));
    };
}

// Each field shows its name.
void fillFields(OutputContext& job) {
    // The name is stored in code page 932 and has to become UTF-16 before it can be a value. Both
    // kinds are walked so that one function serves both field tests.
    const SectionSlot& page = job.form.section();
    for (const RecordKind kind : {DATA, DATA2})
        for (std::int32_t i = 0; i < page.count(kind); ++i)
            job.fieldValues->editData(kind, i) = {platform::utf16From932(page.text(kind, i)),
                                                  TextSource::kUnits};
}

// The rows are compiled for TEXT, TEXT2, DATA and DATA2, so a setting used here must exist under
// the same name in all four records.
template <RecordKind kind>
std::vector<MarkRow> everySetting() {
    // The full-width space keeps x from 11 to 17 free between the squares. A line found at x = 14
    // can't be mistaken for part of a glyph.
    const auto of = [](auto set) { return letters<kind>("■　■", set); };
    // `line` is copied into the inner lambda, which lives on in the table after this function
    // returns. `of` may be a reference because it is used only while the table is built.
    const auto underline = [&](std::uint8_t line) {
        return of([line](auto& r) { r.underline = line; });
    };
    const auto strikeout = [&](std::uint8_t line) {
        return of([line](auto& r) { r.strikeout = line; });
    };
    // The points follow from places 6 mm wide that start at x = 5. A second square normally covers
    // 11 to 17, so "apart" wants paper at 14 and red at 20. Double width stretches one square's
    // place to 5 to 17, which reaches 15. Aligned right, the place is 19 to 25 with its middle at
    // 22.
    return {
        {"text",
         only([](Cell& cell) { letters<kind>("■　■", [](auto&) {})(cell, true); }),
         {all(6, 5, 9.5, 8.5, kRed), all(11, 5, 17, 8.5, kPaper), all(18, 5, 21.5, 8.5, kRed)}},
        {"underline", underline(5), {at(5.5, 9.8, kRed), at(14, 9.8, kRed), at(22, 9.8, kRed)}},
        {"double underline", underline(6), {at(14, 9.8, kRed), at(14, 10.5, kRed)}},
        {"thick underline", underline(7), {all(6, 9.6, 22, 9.7, kRed)}},
        {"dashed underline", underline(1), {at(14, 9.8, kRed)}},
        {"dotted underline", underline(2), {in(13, 9.6, 15, 10, kRed)}},
        {"strikeout", strikeout(5), {at(14, 6.8, kRed)}},
        {"double strikeout", strikeout(6), {at(14, 6.4, kRed), at(14, 7.1, kRed)}},
        {"bold",
         letters<kind>(
             "｜", [](auto& r) { r.bold = 1; }, kTwelveMm),
         {all(10.45, 9, 11.4, 11, kRed)}},
        {"italic", of([](auto& r) { r.italic = 1; }), {at(10.8, 5, kRed), at(5.5, 4.8, kPaper)}},
        {"downwards", letters<kind>("■■", [](auto& r) { r.direction = 1; }), {at(22, 13, kRed)}},
        {"turned",
         letters<kind>("｜", [](auto& r) { r.angle = 90; }),
         {at(6, 7, kRed), at(10, 7, kRed)}},
        {"wide", letters<kind>("■", [](auto& r) { r.widthRatio = 200; }), {at(15, 7, kRed)}},
        {"apart",
         letters<kind>("■■", [](auto& r) { r.charPitch = 128 + 17; }),
         {at(20, 7, kRed), at(14, 7, kPaper)}},
        {"lines apart",
         letters<kind>("■\r\n■", [](auto& r) { r.linePitch = 128 + 8; }),
         {at(8, 15.5, kRed), all(6, 9.3, 10, 12.9, kPaper)}},
        {"right", letters<kind>("■", [](auto& r) { r.align = 1; }), {at(22, 7, kRed)}},
        {"middle", letters<kind>("■", [](auto& r) { r.align = 2; }), {at(15, 7, kRed)}},
        {"spread", letters<kind>("■■", [](auto& r) { r.align = 3; }), {at(22, 7, kRed)}},
    };
}

TEST(TextMarks, OfTexts) {
    MarkTable(everySetting<TEXT>()).expectMarks("marks-text");
}
TEST(TextMarks, OfTexts2) {
    MarkTable(everySetting<TEXT2>()).expectMarks("marks-text2");
}
// A field draws its value, so `fillFields` supplies the same characters that the text tests draw,
// and the same points hold.
TEST(TextMarks, OfFields) {
    MarkTable(everySetting<DATA>()).expectMarks("marks-data", fillFields);
}
TEST(TextMarks, OfFields2) {
    MarkTable(everySetting<DATA2>()).expectMarks("marks-data2", fillFields);
}

// The place runs from (5, 4) to (17, 16), so the square itself covers about 6.5 to 15.5 across and
// 5.5 to 14.5 down. The points below are chosen against these edges.
template <class Set>
auto square(Set set) {
    return letters<TEXT2>("■", set, kTwelveMm);
}

TEST(TextMarks, OfOutlinesAndFillsOfTexts) {
    // The outline is blue and the text red, so the edge at x = 6.5 and the inside at x = 8 tell
    // the two apart. Fill 0 must leave the inside as paper.
    const auto outlined = [](std::int16_t fill) {
        return square([fill](auto& r) {
            r.outline = 1;
            r.outlineWidth = 60;
            r.outlineColor = kBlue;
            r.fpat = fill;
        });
    };
    // The gradient runs between the same red and blue as the text and its background. For the
    // hatch, pattern and texture both colours are looked for in one box, so the exact place of a
    // stroke doesn't matter.
    const auto filled = [](std::int16_t fill) {
        return square([fill](auto& r) {
            r.fpat = fill;
            r.bmode = 2;
            r.attributes.gradColors = 2;
            r.attributes.gradColor1 = kRed;
            r.attributes.gradColor2 = kBlue;
        });
    };
    MarkTable({
                  {"outline", outlined(1), {at(8, 7, kRed), at(6.5, 7, kBlue)}},
                  {"hollow", outlined(0), {at(8, 7, kPaper), at(6.5, 7, kBlue)}},
                  {"hatch", filled(8), {in(8, 7, 13, 12, kRed), in(8, 7, 13, 12, kBlue)}},
                  {"pattern", filled(34), {in(8, 7, 13, 12, kRed), in(8, 7, 13, 12, kBlue)}},
                  {"texture", filled(248), {in(8, 7, 13, 12, kRed), in(8, 7, 13, 12, kBlue)}},
                  {"gradient", filled(101), {at(9, 5.8, 0x5000F6), at(9, 14, 0xF60050)}},
              })
        .expectMarks("marks-text-fills");
}

TEST(TextMarks, OfTextEffects) {
    // A middle grey for the square leaves room for a lighter and a darker side. Raised and sunken
    // are checked at the same two points with the shades swapped.
    constexpr platform::COLORREF kDark = 0x404040, kGrey = 0x909090, kLight = 0xD0D0D0;
    const auto effect = [](auto set) {
        return square([set](auto& r) { r.fc = kGrey, set(r.attributes); });
    };
    // The plain line of squares ends above y = 10, so red at 10.5 or lower shows that the shape
    // has moved or stretched the text.
    const auto shape = [](std::uint8_t kind) {
        return letters<TEXT2>("■■■", [kind](auto& r) { r.attributes.textTransform = kind; });
    };
    const auto bevel = [&](std::uint8_t style) {
        return effect(
            [style](auto& a) { a.frameStyle = style, a.frameSize = 100, a.frameDepth = 50; });
    };
    // The shadow and the extrusion are looked for at x = 16, just beyond the square's right edge
    // at 15.5, where the plain square leaves paper.
    MarkTable({
                  {"raised", bevel(1), {at(14.9, 10, kDark), at(6.8, 10, kLight)}},
                  {"sunken", bevel(2), {at(6.8, 10, kDark), at(14.9, 10, kLight)}},
                  {"shadow", effect(test::castRedShadow), {at(16, 12, kRed)}},
                  {"extruded", effect(test::extrudeInRed), {at(16, 12, kRed)}},
                  {"soft edge",
                   effect([](auto& a) { a.effectOn = 1, a.effectKind = 25; }),
                   {at(6.5, 10, kPaper), at(10, 10, kGrey)}},
                  {"growing", shape(1), {at(22, 10.5, kRed), at(8, 10.5, kPaper)}},
                  {"shrinking", shape(4), {at(8, 10.5, kRed), at(22, 10.5, kPaper)}},
                  {"low in the middle", shape(7), {at(7, 11, kRed), at(15, 11, kPaper)}},
                  {"low in a curve", shape(13), {at(7, 11, kRed), at(15, 11, kPaper)}},
                  {"rising", shape(19), {at(9, 13, kRed), at(21, 8, kRed)}},
                  {"falling", shape(20), {at(9, 8, kRed), at(20, 13, kRed)}},
                  {"over an arc", shape(23), {at(15, 5, kRed), at(9, 5, kPaper)}},
              })
        .expectMarks("marks-text-effects");
}

}  // namespace
}  // namespace ox
