// Shadows, fade-outs, soft edges, frames and deformed texts over a ground that must stay visible.
#include "tests/support/gallery.h"

namespace ox {
namespace {

using test::FormPage;
using test::FormWriter;

constexpr std::int32_t kMm = 57;  // twips, near enough for a layout
// The lowest byte is red and the third one blue, so 0x3C8CF0 has red 240, green 140 and blue 60.
constexpr platform::COLORREF kBlue = 0x8A4B1E, kOrange = 0x3C8CF0, kPale = 0xF0E4D8;

// Added before the shapes that stand over it. It reaches from 10 to 195 mm, past both ends of a
// row of ten, and has no line of its own to be mistaken for a frame.
void addGround(FormPage& page, std::int32_t y, std::int32_t height) {
    Box2Record& band = page.box(10 * kMm, y, 185 * kMm, height);
    band.fpat = 1;
    band.fc = kPale;
    band.lwidth = 0;
}

// Sets the full soft edge as well, so a caller that wants another one must change it after this
// call.
void shadow(ExtendedDrawAttributes& a, int type) {
    a.shadowOn = 1;
    a.shadowType = static_cast<std::uint8_t>(type);
    a.shadowSoftEdge = 100;
}

void fade(ExtendedDrawAttributes& a, int kind) {
    a.effectOn = 1;
    a.effectKind = static_cast<std::uint8_t>(kind);
    a.extrudeColor1 = kOrange;
}

// A row of each kind of shape, changed by `change` with the number of its place.
template <class Change>
void addRow(FormPage& page, std::int32_t y, int count, Change change) {
    // The places are 18 mm apart, so the tenth box ends at 15 + 162 + 12 = 189 mm, still over the
    // ground. The change comes last and can replace the fill and colour given here.
    for (int i = 0; i < count; ++i) {
        const std::int32_t x = (15 + i * 18) * kMm;
        Box2Record& box = page.box(x, y, 12 * kMm, 10 * kMm);
        box.fpat = 1;
        box.fc = kBlue;
        change(box, i);
    }
}

void addShapes(FormPage& page) {
    addGround(page, 10 * kMm, 36 * kMm);
    // Shadow types 1 to 10, one for each box.
    addRow(page, 15 * kMm, 10, [](auto& box, int i) { shadow(box.attributes, i + 1); });
    addRow(page, 31 * kMm, 10, [](auto& box, int i) {
        // Two types over several fills: the first six boxes have type 4 and the rest type 7. Boxes
        // 4 and 5 keep the plain fill and vary the size and the edge instead.
        shadow(box.attributes, i < 6 ? 4 : 7);
        box.fpat = static_cast<std::int16_t>(i == 0   ? 0
                                             : i == 1 ? 11
                                             : i == 2 ? 101
                                             : i == 3 ? 306
                                             : i == 6 ? 0
                                             : i == 7 ? 11
                                                      : 1);
        if (i == 4) box.attributes.shadowSize = 130;
        if (i == 5) box.attributes.shadowSoftEdge = 0;
        box.attributes.gradColor1 = kOrange;
        box.attributes.gradColors = 2;
    });

    addGround(page, 50 * kMm, 18 * kMm);
    addRow(page, 54 * kMm, 10, [](auto& box, int i) {
        // Kinds 21 to 25 come first. The conditions below then add up from left to right: box 6
        // has the other colour setting, box 7 lacks its fill as well, and boxes 8 and 9 also have
        // a shadow.
        fade(box.attributes, i < 5 ? 21 + i : 21);
        if (i > 5) box.attributes.extrudeColors = 1;
        if (i > 6) box.fpat = 0;
        if (i > 7) shadow(box.attributes, 4);
        box.round = 300;
        box.cornerMask = 15;
    });

    addGround(page, 72 * kMm, 34 * kMm);
    addRow(page, 75 * kMm, 10, [](auto& box, int i) {
        box.fc = i < 5 ? kBlue : 0xFFFFFF;
        // Four frame styles in turn, on blue boxes and then on white ones, so that light and dark
        // bands both have something to stand out from. The last two add a shadow.
        box.attributes.frameStyle = static_cast<std::uint8_t>(i % 4 + 1);
        box.attributes.frameSize = 250;
        box.attributes.frameFlat = 80;
        box.attributes.frameDepth = 50;
        box.cornerMask = static_cast<std::int16_t>(i % 2 ? 15 : 0);
        if (i > 7) shadow(box.attributes, 4);
    });
    for (int i = 0; i < 10; ++i) {
        Circle2Record& circle = page.circle((15 + i * 18) * kMm, 91 * kMm, 13 * kMm, 10 * kMm);
        circle.fpat = 1;
        circle.fc = kOrange;
        circle.attributes.frameSize = 250;
        circle.attributes.frameFlat = 80;
        circle.attributes.frameDepth = 35;
        // The ten circles are shared out: four frame styles, then shadows of types 6 to 8, then
        // fades of kinds 23 to 25. The frame sizes set above go to those without a style too.
        if (i < 4) circle.attributes.frameStyle = static_cast<std::uint8_t>(i + 1);
        if (i >= 4 && i < 7) shadow(circle.attributes, 2 + i);
        if (i >= 7) fade(circle.attributes, 16 + i);
    }

    addGround(page, 110 * kMm, 22 * kMm);
    for (int i = 0; i < 6; ++i) {
        const std::int32_t x = (15 + i * 30) * kMm, y = 114 * kMm;
        // Three closed shapes and then three open ones, each group with two shadows and one fade.
        // The curve kind alternates, so both kinds occur in each group.
        Polygon2Record& polygon = page.polygon({{x, y + 8 * kMm},
                                                {x + 6 * kMm, y},
                                                {x + 12 * kMm, y + 9 * kMm},
                                                {x + 18 * kMm, y},
                                                {x + 22 * kMm, y + 12 * kMm}},
                                               i < 3);
        polygon.curveKind = i % 2 ? 2 : 1;
        polygon.fpat = 1;
        polygon.fc = kBlue;
        polygon.lwidth = 0x10000 + 50;
        polygon.startArrow = polygon.endArrow = 1;
        polygon.startArrowSize = polygon.endArrowSize = 5;
        if (i % 3 != 2) shadow(polygon.attributes, 4);
        if (i % 3 == 2) fade(polygon.attributes, 24);
    }
}

void addTexts(FormPage& page, int font) {
    addGround(page, 136 * kMm, 40 * kMm);
    for (int i = 0; i < 10; ++i) {
        Text2Record& text =
            page.text((14 + i * 18) * kMm, 138 * kMm, 18 * kMm, 10 * kMm, font, 240, "影字");
        text.fc = kBlue;
        shadow(text.attributes, i + 1);
        // Replaces the edge of 100 that shadow() has just set. The offset is halved from the
        // seventh type on.
        text.attributes.shadowSoftEdge = 30;
        text.attributes.shadowDx = text.attributes.shadowDy = i < 6 ? 60 : 30;
    }
    for (int i = 0; i < 10; ++i) {
        Text2Record& text =
            page.text((14 + i * 18) * kMm, 150 * kMm, 18 * kMm, 10 * kMm, font, 240, "Ab字");
        text.fc = kBlue;
        // The first five texts fade and the last five have frames. Text 8 takes a gradient and
        // text 9 a hatch for its letters.
        if (i < 5) fade(text.attributes, 21 + i);
        if (i == 4) text.attributes.softEdgeSize = 80;
        if (i >= 5) {
            text.attributes.frameStyle = static_cast<std::uint8_t>(i % 2 + 1);
            text.attributes.frameSize = 100;
            text.attributes.frameDepth = 50;
            text.fpat = static_cast<std::int16_t>(i == 8 ? 102 : i == 9 ? 11 : 1);
            text.attributes.gradColor1 = kOrange;
        }
        if (i == 7) shadow(text.attributes, 4);
    }
    for (int i = 0; i < 3; ++i) {
        Text2Record& text =
            page.text((14 + i * 60) * kMm, 162 * kMm, 58 * kMm, 12 * kMm, font, 320, "立体文字");
        text.fc = i == 1 ? 0xFFFFFF : kOrange;
        text.attributes.frameStyle = 1;
        text.attributes.frameSize = static_cast<std::int16_t>(i == 2 ? 50 : 100);
        text.attributes.frameDepth = 50;
        if (i == 1) shadow(text.attributes, 4);
        if (i == 2) fade(text.attributes, 24);
    }

    addGround(page, 180 * kMm, 105 * kMm);
    // Six to a row, so kind 26 is the second text of the fifth row and ends at 182 + 80 + 18 = 280
    // mm, inside the ground.
    for (int kind = 1; kind <= 26; ++kind) {
        const int column = (kind - 1) % 6, row = (kind - 1) / 6;
        Text2Record& text =
            page.text((13 + column * 30) * kMm, (182 + row * 20) * kMm, 28 * kMm, 18 * kMm, font,
                      kind < 19 ? 360 : 140, kind < 19 ? "変形Text" : "道に沿うText");
        // The large letters of kinds 1 to 18 are narrowed. The later kinds have a longer text in
        // small letters.
        if (kind < 19) text.widthRatio = 60;
        text.fc = kBlue;
        text.attributes.textTransform = static_cast<std::uint8_t>(kind);
        text.attributes.transformDegree = 50;
        // A few kinds carry an effect too, to show that it follows the bent letters and not their
        // straight form.
        if (kind == 6 || kind == 20 || kind == 23) shadow(text.attributes, 4);
        if (kind == 12) fade(text.attributes, 24);
        if (kind == 18 || kind == 25) {
            text.attributes.frameStyle = 1;
            text.attributes.frameDepth = 50;
        }
    }
}

TEST(FormGallery, EffectsAreDrawnOnPicturesAndInPdf) {
    FormWriter form;
    const int gothic = form.addFont("ＭＳ ゴシック");
    FormPage& page = form.addPage("effects");
    addShapes(page);
    addTexts(page, gothic);
    const std::string picture = test::drawForm(OutputKind::kPng, form, "effects.png");
    const std::string pdf = test::drawForm(OutputKind::kPdf, form, "effects.pdf");
    // The picture and the PDF are held against each other, not against a stored page. A fault that
    // both share would pass here and has to be seen in the files.
    test::expectSameLook(test::renderPng(picture), test::renderPdf(pdf), {0, 0, 1190, 1680}, 35);
    // These two are only drawn; nothing compares their looks.
    test::drawForm(OutputKind::kPng, form, "effects-300.png", {}, 300);
    test::drawForm(OutputKind::kPrinter, form, "effects-printed.pdf", {}, 100);
}

}  // namespace
}  // namespace ox
