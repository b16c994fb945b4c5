/*
 * Draws small forms and reads pixels back, to hold shadows, fade-outs, bevels, soft edges and
 * deformed texts to their places and colours. A typical test builds a form, gives it to a TestJob,
 * draws, and only then asks for the pixels; places are in twips and go through a job's page
 * transform. Other tests compare two outputs that must agree, such as a PDF with a picture or a
 * later page with that of a fresh job, or they limit memory, time or the number of stored images.
 * A few call the shading functions directly on small rasters.
 */
#include <gtest/gtest.h>

#include <chrono>

#include "engine/api/draw_form.h"
#include "engine/api/field_setters.h"
#include "engine/objects/dispatcher.h"
#include "engine/output/context.h"
#include "engine/output/draw_state.h"
#include "engine/paint/bevel_frame.h"
#include "engine/paint/paint_memory.h"
#include "engine/paint/soft_edge.h"
#include "engine/text/deformed_text.h"
#include "platform/emf.h"
#include "tests/support/test_job.h"

namespace ox {
namespace {

using platform::COLORREF;
using test::FormPage;
using test::FormWriter;

// A COLORREF has red in its lowest byte, so kFade is pure red and the ground is D8 red, E4 green
// and F0 blue. A picture that darkens leaves the lower value of each channel: red over the ground
// gives 0x0000D8.
constexpr COLORREF kGround = 0xF0E4D8, kBody = 0x8A4B1E, kFade = 0x0000FF;
constexpr std::int32_t kLeft = 3000, kTop = 3000, kSide = 2000;  // twips

// Makes a hard, opaque shadow and overwrites whatever these fields held. A test that wants a soft
// edge or another distance has to set it after this call.
void addShadow(ExtendedDrawAttributes& a, int type) {
    a.shadowOn = 1;
    a.shadowType = static_cast<std::uint8_t>(type);
    a.shadowSoftEdge = 0;
    a.shadowTransparency = 0;
    a.shadowDx = a.shadowDy = 400;  // 4 mm, 227 twips
}

// The ground goes in first, to lie under the box. It covers 500 to 8500 twips both ways and the
// box 3000 to 5000, which leaves room for an effect on every side. Callers change the returned box
// in place, before the form is drawn.
Box2Record& addBoxOnGround(FormPage& page) {
    Box2Record& ground = page.box(500, 500, 8000, 8000);
    ground.fpat = 1;
    ground.fc = kGround;
    Box2Record& box = page.box(kLeft, kTop, kSide, kSide);
    box.fpat = 1;
    box.fc = kBody;
    return box;
}

template <class Change>
FormWriter boxOnGround(Change change) {
    FormWriter form;
    change(addBoxOnGround(form.addPage()));
    return form;
}

// Uses the transform that the job has at the time of the call, so the place follows a scroll that
// was set in between. The pixels must have been drawn with that same transform.
COLORREF colourAt(const TestJob& job, const test::RenderedPage& pixels, std::int32_t x,
                  std::int32_t y) {
    const platform::POINT point = pageTransform(const_cast<TestJob&>(job).context()).point(x, y);
    return pixels.colour(point.x, point.y);
}

TEST(Effects, LieOnTheirSideOfTheObject) {
    struct Case {
        int shadow, effect;
        int x, y;  // the side: 1 right or down
    };
    constexpr Case kCases[] = {{1, 0, -1, -1},  {2, 0, 1, -1},  {3, 0, -1, 1},  {4, 0, 1, 1},
                               {7, 0, -1, -1},  {8, 0, 1, -1},  {9, 0, -1, 1},  {10, 0, 1, 1},
                               {0, 21, -1, -1}, {0, 22, 1, -1}, {0, 23, -1, 1}, {0, 24, 1, 1}};
    for (const Case& c : kCases) {
        SCOPED_TRACE(testing::Message() << "shadow " << c.shadow << " effect " << c.effect);
        TestJob job(OutputKind::kPng, boxOnGround([&](Box2Record& box) {
                        if (c.shadow) addShadow(box.attributes, c.shadow);
                        box.attributes.effectOn = c.effect != 0;
                        box.attributes.effectKind = static_cast<std::uint8_t>(c.effect);
                        box.attributes.extrudeColors = 1;
                        box.attributes.extrudeColor1 = kFade;
                        box.attributes.extrudeDx = box.attributes.extrudeDy = 400;
                    }));
        ASSERT_EQ(blyDrawAllObj(job.context()), 0);
        const test::RenderedPage pixels = job.pixels("effect.png");
        // With x at 1, side 1 and distance 120 this is 3000 + 1000 + 1120 = 5120, inside a shadow
        // that ends at 5000 + 227; distance 400 gives 5400, beyond it. A negative distance goes
        // into the box, where the inner shadows lie.
        const auto beside = [&](int side, std::int32_t distance) {  // beside the middle of a side
            return colourAt(job, pixels, kLeft + kSide / 2 + side * c.x * (kSide / 2 + distance),
                            kTop + kSide / 2);
        };
        const bool inner = c.shadow >= 7;
        // The shadow's black or the fade-out's red, where no channel of the ground is darker.
        const COLORREF cast = c.effect ? 0x0000D8 : 0;
        EXPECT_EQ(beside(1, inner ? -120 : 120), cast);
        // The opposite side must be untouched: the body shows within the box, the ground outside
        // it.
        EXPECT_EQ(beside(-1, inner ? -120 : 120), inner ? kBody : kGround);
        EXPECT_EQ(beside(1, 400), kGround);
        EXPECT_EQ(colourAt(job, pixels, kLeft + kSide / 2, kTop + kSide / 2), kBody);
    }
}

TEST(Effects, FramesAreLitFromTheUpperLeft) {
    // The columns are top, left, right, bottom and centre, in the order sampled below. Style 2
    // trades top with bottom and left with right, while the flat centre keeps its 243.
    constexpr int kGrey[3][5] = {{255, 255, 128, 106, 243}, {106, 128, 255, 255, 243}};
    for (int style = 1; style <= 2; ++style) {
        Raster box(40, 40);
        bevelShadeBox(box, {0, 0, 40, 40}, {8, 0, style, 50}, 0);
        const int lit[5] = {*box.at(20, 2), *box.at(2, 20), *box.at(37, 20), *box.at(20, 37),
                            *box.at(20, 20)};
        for (int i = 0; i < 5; ++i) EXPECT_EQ(lit[i], kGrey[style - 1][i]) << style << ' ' << i;
    }
    // With 30 in place of 8, more than half of the box, column 15 still has the grey of the left
    // side and column 25 that of the right. Sides that would overlap have to meet in the middle.
    Raster wide(40, 40);
    bevelShadeBox(wide, {0, 0, 40, 40}, {30, 0, 1, 50}, 0);
    EXPECT_EQ(*wide.at(15, 20), 255);
    EXPECT_EQ(*wide.at(25, 20), 128);
}

TEST(Effects, OfTheSecondDrawingAreTheKeptOnes) {
    TestJob job(OutputKind::kPng,
                boxOnGround([](Box2Record& box) { addShadow(box.attributes, 4); }));
    OutputContext& context = job.context();
    context.printMode = 0;  // as while a form is edited
    ASSERT_EQ(blyDrawAllObj(context), 0);
    // If nothing were kept after the first drawing, the second would make its effects anew and the
    // checks below would say nothing about kept ones.
    EXPECT_FALSE(paintMemory(context).objectEffects.empty());
    context.view.scrollX -= 1440 * context.view.zoom / 100;  // the page moves an inch to the right
    ASSERT_EQ(blyDrawAllObj(context), 0);
    const test::RenderedPage pixels = job.pixels("kept.png");
    // These places move with the scroll. A picture laid where it was first made would end up an
    // inch too far left, and the first point would show the ground.
    EXPECT_EQ(colourAt(job, pixels, kLeft + kSide + 120, kTop + kSide / 2), 0U);
    EXPECT_EQ(colourAt(job, pixels, kLeft + kSide + 400, kTop + kSide / 2), kGround);
}

// The effect of a letter is made once for all its places, which must not show.
TEST(Effects, OfALetterLookTheSameBesideEqualOnes) {
    constexpr std::int32_t kX = 5000, kSize = 600;
    // Returns the page with the letter to be measured, either by itself or after others of the
    // same text, size and kind of shadow.
    const auto page = [](int shadow, bool alone) {
        FormWriter form;
        const int font = form.addFont("ＭＳ ゴシック");
        FormPage& page = form.addPage();
        const auto write = [&](std::int32_t x, std::int32_t y, COLORREF colour) {
            Text2Record& text = page.text(x, y, kSize, kSize, font, 240, "影");
            text.fc = colour;
            addShadow(text.attributes, shadow);
            text.attributes.shadowDx = text.attributes.shadowDy = 60;
            text.attributes.shadowSoftEdge = 50;
        };
        // These come first, so that their effects exist by the time the measured letter is drawn.
        // One is cut off by the page and one has another colour, so neither may simply be reused
        // as it is. At 15 twips to a pixel, 2013 lies 0.2 into a pixel and 5000 lies 0.33, so
        // equal letters also start at different fractions.
        if (!alone) {
            write(-100, 3007, kBody);  // only a part of it shows
            write(2013, 3007, kBody);
            write(2013, 5000, kFade);
        }
        write(kX, 4000, kBody);
        TestJob job(OutputKind::kPng, form);
        EXPECT_EQ(blyDrawAllObj(job.context()), 0);
        return job.pixels("letters.png");
    };
    for (const int shadow : {4, 7}) {
        const test::RenderedPage alone = page(shadow, true), beside = page(shadow, false);
        // This job lends only its transform. The square compared reaches 300 twips beyond the
        // letter on every side and stays clear of the other letters.
        TestJob job;
        const platform::POINT from = pageTransform(job.context()).point(kX - 300, 3700);
        const platform::POINT to = pageTransform(job.context()).point(kX + 900, 4900);
        // Two blank pages would be equal as well, so the ink is counted too.
        int inked = 0;
        for (std::int32_t y = from.y; y < to.y; ++y)
            for (std::int32_t x = from.x; x < to.x; ++x) {
                inked += alone.colour(x, y) != 0xFFFFFF;
                ASSERT_EQ(alone.colour(x, y), beside.colour(x, y))
                    << shadow << ' ' << x << ' ' << y;
            }
        EXPECT_GT(inked, 100);
    }
}

// Collects what the command writes to its standard output. The character is held in an int because
// a byte of 255 must not be taken for EOF. pclose() waits for the command to end, so a file that
// it reads can be deleted after this returns.
std::string readCommand(const std::string& command) {
    std::string output;
    FILE* pipe = popen(command.c_str(), "r");
    for (int c = std::fgetc(pipe); c != EOF; c = std::fgetc(pipe)) output += static_cast<char>(c);
    pclose(pipe);
    return output;
}

// What lies under and beside an effect stays, and texts over one can still be read out.
TEST(Effects, LookInAPdfAsInAPicture) {
    FormWriter form;
    const int font = form.addFont("ＭＳ ゴシック");
    FormPage& page = form.addPage();
    // Everything below lies on the ground, so that the effects have to combine with a colour other
    // than white, both under them and beside them.
    Box2Record& box = addBoxOnGround(page);
    addShadow(box.attributes, 4);
    box.attributes.shadowSoftEdge = 200;
    box.attributes.frameStyle = 1;
    addShadow(page.text(600, 5500, 4000, 1000, font, 360, "影の字").attributes, 4);
    Text2Record& deformed = page.text(600, 6700, 4000, 1200, font, 360, "変形");
    deformed.attributes.textTransform = 10;
    Circle2Record& circle = page.circle(5500, 5500, 2500, 2500);
    circle.fpat = 107;
    circle.attributes.gradColor1 = kBody;
    addShadow(circle.attributes, 3);

    TestJob picture(OutputKind::kPng, form, 150);
    ASSERT_EQ(blyDrawAllObj(picture.context()), 0);
    const test::RenderedPage expected = picture.pixels("effects-on-ground.png");
    TestJob job(OutputKind::kPdf, form);
    ASSERT_EQ(blyDrawAllObj(job.context()), 0);
    const std::string pdf = job.finish("effects-on-ground.pdf");
    const std::string path = platform::createTemporaryFile("oxtest");
    // The stream is a temporary that closes at the end of this statement, so the whole PDF is
    // written before pdftotext opens it.
    std::ofstream(path, std::ios::binary) << pdf;
    const std::string text = readCommand("pdftotext " + path + " -");
    platform::deleteFile(path);
    const test::RenderedPage shown = test::renderPdf(pdf);

    EXPECT_NE(text.find("影の字"), std::string::npos);
    std::int32_t different = 0;
    // The two renderings may differ by a pixel in size; only what both have is compared.
    const std::int32_t width = std::min(shown.width, expected.width);
    const std::int32_t height = std::min(shown.height, expected.height);
    // Guards against a page that is too small to tell anything: a sheet 8.27 inches wide has 1240
    // pixels at 150 dpi.
    ASSERT_GT(width, 1000);
    for (std::int32_t y = 0; y < height; ++y)
        for (std::int32_t x = 0; x < width; ++x) {
            const COLORREF a = shown.colour(x, y), b = expected.colour(x, y);
            // Red alone is compared. It is 216 in the ground and 30 in the body, so a displaced
            // edge counts, while differences of up to 48 from smoothing do not.
            different += std::abs(platform::GetRValue(a) - platform::GetRValue(b)) > 48;
        }
    // One pixel in 200 may differ, about 10,900 on a page of 1240 by 1754.
    EXPECT_LT(different, width * height / 200);
}

// The most that the process has had since the last call.
std::int64_t peakMegabytes() {
    // VmHWM is the peak of resident memory in kilobytes. Names are read one by one and the rest of
    // each line is skipped until it is found; without such a line the result is 0.
    std::ifstream status("/proc/self/status");
    std::string name;
    std::int64_t kilobytes = 0;
    while (status >> name && name != "VmHWM:") status.ignore(1000, '\n');
    status >> kilobytes;
    // Writing 5 here makes Linux set the peak back to the present use, so the next call measures
    // only what came after this one.
    std::ofstream("/proc/self/clear_refs") << 5;
    return kilobytes / 1024;
}

TEST(Effects, OverAWholeSheetArePrintedWithoutRoomForItsPixels) {
    struct Case {
        int backMode, shadow;
    };
    for (const auto [backMode, shadow] : {Case{1, 0}, {2, 0}, {1, 4}, {2, 7}}) {
        SCOPED_TRACE(testing::Message() << backMode << ' ' << shadow);
        FormWriter form;
        FormPage& page = form.addPage();
        addBoxOnGround(page);
        // The circle measures 7.2 by 10.7 inches. At 600 dpi its pixels would be 4333 by 6416,
        // over 100 MB at four bytes each, so an effect held whole at such a resolution would break
        // the limit of 60 below.
        Circle2Record& circle = page.circle(0, 0, 10400, 15400);
        circle.fpat = 103;
        circle.bmode = static_cast<std::uint8_t>(backMode);
        circle.attributes.gradColor1 = kBody;
        if (shadow) addShadow(circle.attributes, shadow);

        TestJob job(OutputKind::kPrinter, form);
        // The first call sets the peak back and the second reads it, so that `before` is about
        // what the process holds now and not what an earlier test once needed.
        peakMegabytes();
        [[maybe_unused]] const std::int64_t before = peakMegabytes();
        ASSERT_EQ(drawForm(job.job(), 1), 0);
        const std::string printed = job.finish();
#ifndef __SANITIZE_ADDRESS__  // which keeps what is given back
        EXPECT_LT(peakMegabytes() - before, 60);
#endif
        // Leaving the effect out would save memory too, so the print is also held against a
        // picture of the same form, at the same 96 dpi.
        TestJob picture(OutputKind::kPng, form);
        ASSERT_EQ(blyDrawAllObj(picture.context()), 0);
        const test::RenderedPage shown = test::renderPdf(printed, 96);
        ASSERT_GT(shown.height, 1000);
        EXPECT_LT(differenceOf(shown, picture.pixels(""), {0, 0, shown.width, shown.height}).most,
                  40);
    }
}

TEST(Effects, ThatLookTheSameAreStoredOnceInAPdf) {
    TestJob job(OutputKind::kPdf,
                boxOnGround([](Box2Record& box) { addShadow(box.attributes, 4); }));
    // All three pages go into one document and show the same shadow. Stored anew for every page,
    // the shadow and its mask would make six images.
    for (int page = 0; page < 3; ++page) {
        ASSERT_EQ(ensurePageOpen(job.job()), 0);
        ASSERT_EQ(blyDrawAllObj(job.context()), 0);
        ASSERT_EQ(endPage(job.job()), 0);
    }
    const std::string pdf = job.finish();
    std::size_t pictures = 0;
    // The search goes on one byte after each hit; from the hit itself it would find the same place
    // for ever.
    for (std::size_t at = 0; (at = pdf.find("/Subtype /Image", at)) != std::string::npos; ++at)
        ++pictures;
    EXPECT_EQ(pictures, 2U);  // the shadow and its mask
}

// The page cannot be read back there, yet what lies under an effect stays.
TEST(Effects, LeaveTheGroundOfAMetafilePage) {
    TestJob job(OutputKind::kPng, boxOnGround([](Box2Record& box) {
                    addShadow(box.attributes, 4);
                    box.cornerMask = 15;
                    // On white the shades of the frame can be read directly: the 0xF3 expected in
                    // the middle is 243, the grey of the flat centre in
                    // FramesAreLitFromTheUpperLeft.
                    box.fc = 0xFFFFFF;
                    box.attributes.frameStyle = 1;
                    box.attributes.frameDepth = 50;
                }));
    OutputContext& context = job.context();
    // The page's own context is put aside while the metafile takes its place as target. It has to
    // be back, with the output kind, before the metafile is played and the pixels are read.
    const platform::HDC page = context.view.targetDc;
    context.view.targetDc = platform::CreateEnhMetaFile(page, nullptr, nullptr, nullptr);
    context.outputKind = OutputKind::kMetafiles;
    ASSERT_EQ(blyDrawAllObj(context), 0);
    const platform::HENHMETAFILE metafile = platform::CloseEnhMetaFile(context.view.targetDc);
    context.view.targetDc = page;
    context.outputKind = OutputKind::kPng;
    platform::EnhMetaFileInfo info;
    ASSERT_TRUE(platform::GetEnhMetaFileHeader(metafile, info));
    // Played into its own bounds, the metafile keeps its size and position, so the places in twips
    // still hold.
    const platform::RECT place = info.bounds;
    EXPECT_TRUE(platform::PlayEnhMetaFile(page, metafile, &place));
    platform::DeleteEnhMetaFile(metafile);
    const test::RenderedPage pixels = job.pixels("metafile.png");
    EXPECT_EQ(colourAt(job, pixels, kLeft + kSide + 120, kTop + kSide / 2), 0U);
    EXPECT_EQ(colourAt(job, pixels, kLeft + 20, kTop + 20), kGround);  // outside the round corner
    EXPECT_EQ(colourAt(job, pixels, kLeft + kSide / 2, kTop + kSide / 2), 0xF3F3F3U);
    EXPECT_EQ(colourAt(job, pixels, kLeft + kSide / 2, kTop + 120), 0xFFFFFFU);  // lit from above
}

// Only what the page shows of them is made.
TEST(Effects, OfAnObjectLargerThanAnyPageAreThere) {
    struct Case {
        int shadow, effect, fill;
        COLORREF inside, beside;
    };
    for (const Case& c : {Case{4, 0, 1, kBody, 0},
                          {6, 0, 1, kBody, 0},
                          {0, 22, 1, kBody, 0x0000D8},
                          {0, 0, 106, 0x0000D8, kGround}}) {
        TestJob job(OutputKind::kPng, boxOnGround([&](Box2Record& box) {
                        constexpr std::int32_t kFar = 5'000'000;
                        // The right edge is at -5,000,000 + 5,003,000 = 3000 and the top at 2500,
                        // so the page shows only the upper right corner region of the box. The
                        // points below lie 500 twips inside that edge and 100 beyond it, less than
                        // the 227 that the effects are moved.
                        box.sx = -kFar;
                        box.width = kFar + kLeft;
                        box.height = kFar;
                        box.sy = kTop - 500;
                        box.fpat = static_cast<std::int16_t>(c.fill);
                        ExtendedDrawAttributes& a = box.attributes;
                        if (c.shadow) addShadow(a, c.shadow);
                        a.shadowSlant = 45;
                        a.effectOn = c.effect != 0;
                        a.effectKind = static_cast<std::uint8_t>(c.effect);
                        a.extrudeColors = 1;
                        a.gradColors = 2;
                        // With both gradient colours equal, the expected colour does not depend on
                        // where in the huge box the point lies.
                        a.extrudeColor1 = a.gradColor1 = a.gradColor2 = kFade;
                        a.extrudeDx = a.extrudeDy = 400;
                        // A leaning shadow moves further sideways the higher its object is. This
                        // box ends at 4500, so the points at 3500 stay near its foot.
                        if (c.shadow == 6) box.height = 2000;
                    }));
        ASSERT_EQ(blyDrawAllObj(job.context()), 0);
        const test::RenderedPage pixels = job.pixels("large.png");
        EXPECT_EQ(colourAt(job, pixels, kLeft - 500, kTop + 500), c.inside) << c.shadow << c.effect;
        EXPECT_EQ(colourAt(job, pixels, kLeft + 100, kTop + 500), c.beside) << c.shadow << c.effect;
    }
}

// A shadow that leaves the paper leans and grows about the same point as a whole one.
TEST(Effects, AtTheEdgeOfThePaperLieAsElsewhere) {
    struct Case {
        int shadow, size, edge;
    };
    constexpr std::int32_t kMiddle = 4800, kPixels = 120;  // twips, and pixels of 15 twips
    for (const Case& c : {Case{6, 100, 9600}, {5, 100, 300}, {1, 160, 300}, {4, 160, 9600}}) {
        SCOPED_TRACE(testing::Message() << "shadow " << c.shadow);
        FormWriter form;
        const int font = form.addFont("ＭＳ 明朝");
        FormPage& page = form.addPage();
        // The same text stands once in the middle, where its shadow has room, and once at an edge.
        // 4800, 9600 and 300 are all multiples of 15, so both start on a whole pixel and can be
        // compared pixel by pixel.
        for (const std::int32_t x : {kMiddle, c.edge}) {
            ExtendedDrawAttributes& a = page.text(x, 3000, 2000, 1500, font, 500, "影").attributes;
            addShadow(a, c.shadow);
            a.shadowSlant = 30;
            a.shadowSize = static_cast<std::uint8_t>(c.size);
            a.shadowColor = kFade;
        }
        TestJob job(OutputKind::kPng, form);
        ASSERT_EQ(blyDrawAllObj(job.context()), 0);
        const test::RenderedPage pixels = job.pixels("edge.png");
        const std::int32_t edge = pageTransform(job.context()).x(c.edge);
        const std::int32_t middle = pageTransform(job.context()).x(kMiddle);
        int different = 0;
        // Compares 120 pixels to either side of the two left edges. Columns outside the picture
        // are passed over: for an edge at 300 twips, which is pixel 20, only 20 of those to the
        // left remain.
        for (std::int32_t y = 0; y < 400; ++y)
            for (std::int32_t x = -kPixels; x < kPixels; ++x)
                if (edge + x >= 0 && edge + x < pixels.width)
                    different += pixels.colour(edge + x, y) != pixels.colour(middle + x, y);
        EXPECT_LT(different, 250);  // of some 1,000 pixels of ink; its edges may lie a pixel apart
    }
}

TEST(Effects, OfADamagedFormEndSoon) {
    TestJob job(OutputKind::kPng, boxOnGround([](Box2Record& box) {
                    addShadow(box.attributes, 6);
                    // These are extremes of their fields. With the left at 3000 and this width,
                    // the right edge does not even fit into 32 bits. The drawing must still report
                    // success, and must not take time in proportion to such sizes.
                    box.attributes.shadowSlant = 255;
                    box.attributes.effectOn = 1;
                    box.attributes.effectKind = 21;
                    box.attributes.extrudeDx = -32768;
                    box.width = box.height = 0x7FFFFFFF;
                }));
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(blyDrawAllObj(job.context()), 0);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST(SoftEdge, FadesFromTheMaskOutwards) {
    Mask mask(21, 21);
    // Sets columns and rows 5 to 15. In the shaded result 0 is full ink and 255 is none, so with a
    // width of 1 the step lies exactly between columns 4 and 5.
    for (int y = 5; y < 16; ++y) std::fill_n(mask.row(y) + 5, 11, 1);
    const Raster hard = shadeSoftEdge(mask, 1, 0);
    EXPECT_EQ(*hard.at(5, 10), 0);
    EXPECT_EQ(*hard.at(4, 10), 255);
    const Raster soft = shadeSoftEdge(mask, 6, 0);
    EXPECT_EQ(*soft.at(10, 10), 0);
    EXPECT_EQ(*soft.at(0, 10), 255);
    // From the outside inwards no pixel may be lighter than the one before it. Equal neighbours
    // are allowed, so the exact curve stays open.
    for (int x = 1; x < 10; ++x) EXPECT_GE(*soft.at(x - 1, 10), *soft.at(x, 10)) << x;

    Mask column(12, 10);
    for (int y = 0; y < 10; ++y) *column.row(y) = 1;
    // At 45 degrees each row moves one pixel further than the row below it. Row 9, the foot, stays
    // in column 0, and row 0 arrives in column 9.
    const Mask leaning = slantedMask(column, 45, 9, 0, 12);
    EXPECT_TRUE(leaning.has(9, 0));
    EXPECT_TRUE(leaning.has(0, 9));
}

// A full picture shows the height of its columns and where they stand.
TEST(DeformedText, TakesItsShape) {
    struct Case {
        int kind;
        int left[2], middle[2], right[2];  // first and last row
    };
    // Kind 1, for example, keeps its foot at row 99 while its top rises evenly from row 50 at the
    // left over 25 in the middle to 0 at the right.
    constexpr Case kCases[] = {
        {1, {50, 99}, {25, 99}, {0, 99}}, {5, {0, 99}, {0, 74}, {0, 50}},
        {9, {0, 99}, {25, 74}, {0, 99}},  {12, {25, 74}, {0, 99}, {25, 74}},
        {13, {0, 99}, {50, 99}, {2, 99}}, {18, {25, 74}, {0, 99}, {24, 75}},
    };
    Raster full(100, 100);
    // Ink is 0, so every column is filled from top to bottom and what is left of it afterwards is
    // the shape alone.
    std::ranges::fill(full.bits(), std::uint8_t{0});
    for (const Case& c : kCases) {
        const Mask shape = deformTextBitmap(full, c.kind, 50).ink();
        const auto expectRows = [&](int x, const int(&rows)[2]) {
            // The part is a single column that starts at row 0, so its bounds are rows of the
            // whole picture. The bottom is exclusive, hence the 1 taken off below.
            const platform::RECT column = shape.part({x, 0, x + 1, 100}).bounds();
            EXPECT_NEAR(column.top, rows[0], 2) << c.kind << " at " << x;
            EXPECT_NEAR(column.bottom - 1, rows[1], 2) << c.kind << " at " << x;
        };
        expectRows(0, c.left);
        expectRows(50, c.middle);
        expectRows(99, c.right);
    }
}

// Places in twips from the corner of the box, of the middles of letters that are 720 high.
TEST(DeformedText, RunsAlongItsDiagonal) {
    struct Case {
        int kind;
        platform::POINT first, last, single;
    };
    constexpr std::int32_t kLeft = 1000, kWidth = 6000, kHeight = 4000, kSecond = 7000;
    // Kinds 19 and 21 rise to the right, 20 and 22 go down. The pairs mirror each other in the
    // height of 4000: 3492 becomes 508, and 801 becomes 3199.
    for (const Case& c : {Case{19, {435, 3492}, {5175, 801}, {3090, 3550}},
                          Case{20, {435, 508}, {5175, 3199}, {3090, 450}},
                          Case{21, {450, 3550}, {5190, 859}, {3090, 3550}},
                          Case{22, {450, 450}, {5190, 3141}, {3090, 450}}}) {
        SCOPED_TRACE(c.kind);
        FormWriter form;
        const int font = form.addFont("ＭＳ ゴシック");
        FormPage& page = form.addPage();
        const auto add = [&](std::int32_t top, const char* text) {
            page.text(kLeft, top, kWidth, kHeight, font, 360, text).attributes.textTransform =
                static_cast<std::uint8_t>(c.kind);
        };
        // The first box has its top at 1000, the same number as its left, and ends at 5000; the
        // second starts at 7000, so their inks cannot mix.
        add(kLeft, "ーｰー");
        add(kSecond, "■");
        TestJob job(OutputKind::kPng, form, 200);
        ASSERT_EQ(blyDrawAllObj(job.context()), 0);
        const PageTransform scale = pageTransform(job.context());
        const test::RenderedPage pixels = job.pixels("diagonal.png");
        // The middle of what is drawn between two places from the left.
        const auto middle = [&](std::int32_t top, std::int32_t from, std::int32_t to) {
            const platform::RECT part = scale.box(kLeft + from, top, to - from, kHeight);
            // Starts inside out, so that the first dark pixel sets all four edges and later ones
            // only widen them.
            platform::RECT ink{part.right, part.bottom, part.left, part.top};
            for (std::int32_t y = part.top; y < part.bottom; ++y)
                for (std::int32_t x = part.left; x < part.right; ++x)
                    if (pixels.at(x, y) < 128)
                        ink = {std::min(ink.left, x), std::min(ink.top, y),
                               std::max(ink.right, x + 1), std::max(ink.bottom, y + 1)};
            const platform::POINT corner = scale.point(kLeft, top);
            // Twips for one pixel, 7.2 at 200 dpi. The tolerance of 30 is thus about four pixels.
            const double twips = double(kWidth) / (scale.x(kLeft + kWidth) - scale.x(kLeft));
            return std::pair{((ink.left + ink.right) / 2.0 - corner.x) * twips,
                             ((ink.top + ink.bottom) / 2.0 - corner.y) * twips};
        };
        const auto expectAt = [](std::pair<double, double> at, platform::POINT expected) {
            EXPECT_NEAR(at.first, expected.x, 30);
            EXPECT_NEAR(at.second, expected.y, 30);
        };
        // The slices hold one letter each: the first 1500 twips have the first, the last 1500 the
        // third, and what lies between has the half-width one.
        const auto first = middle(kLeft, 0, 1500), last = middle(kLeft, 4500, kWidth);
        expectAt(first, c.first);
        expectAt(last, c.last);
        expectAt(middle(kSecond, 0, kWidth), c.single);
        if (c.kind > 20) continue;
        // A half-width letter stands on the line of the others.
        const auto narrow = middle(kLeft, 1500, 4500);
        // For kind 19 the slope is (801 - 3492) / (5175 - 435) = -0.57, so a letter at 2800 across
        // belongs at about 2149 down.
        const double slope = (last.second - first.second) / (last.first - first.first);
        EXPECT_NEAR(narrow.second, first.second + (narrow.first - first.first) * slope, 30);
    }
}

TEST(DeformedText, GoesDownABoxThatIsNarrowerThanALetter) {
    FormWriter form;
    const int font = form.addFont("ＭＳ ゴシック");
    // Letters of 36 points are 720 twips wide, nearly three times the box's 250, and so have to
    // reach out of it on one side.
    form.addPage().text(3000, 1000, 250, 4000, font, 360, "■■■").attributes.textTransform = 22;
    TestJob job(OutputKind::kPng, form);
    ASSERT_EQ(blyDrawAllObj(job.context()), 0);
    const platform::RECT box = pageTransform(job.context()).box(3000, 1000, 250, 4000);
    const test::RenderedPage pixels = job.pixels("narrow-diagonal.png");
    int left = 0, letters = 0;
    for (std::int32_t y = box.top; y < box.bottom; ++y) {
        for (std::int32_t x = 0; x < box.left; ++x) left += pixels.at(x, y) < 128;
        // Counts the changes from light to dark going down the first column right of the box.
        // Letters that overlapped or touched would count as one, and letters that stayed inside
        // the box as none.
        letters += pixels.at(box.right, y) < 128 && pixels.at(box.right, y - 1) >= 128;
    }
    EXPECT_EQ(left, 0);
    EXPECT_EQ(letters, 3);
}

// From the second page on they are not worked out again where the page under them is the same.
TEST(Effects, LookOnEveryPageAsOnTheFirst) {
    FormWriter form;
    const int font = form.addFont("IPAGothic");
    FormPage& page = form.addPage();
    // The field lies exactly under the box, whose background is transparent, so a changed text
    // changes the page beneath the fill and the shadow.
    page.data(kLeft, kTop, kSide, kSide, font, 600, "under", "&&&");
    Box2Record& box = page.box(kLeft, kTop, kSide, kSide);
    box.fpat = 103;
    box.bmode = platform::TRANSPARENT;
    box.fc = kBody;
    addShadow(box.attributes, 4);
    const auto draw = [](TestJob& job, const char* text) {
        EXPECT_EQ(setFieldText(job.context(), "under", text), kOk);
        EXPECT_EQ(drawForm(job.job(), 1), kOk);
    };
    for (const OutputKind kind : {OutputKind::kPng, OutputKind::kBitmap}) {
        TestJob job(kind, form);
        // The order covers a page like the one before it, a changed one, a return to an earlier
        // text, and an empty field. An effect reused over the wrong ground would show the text of
        // another page.
        for (const char* text : {"A", "A", "A", "B", "B", "A", ""}) {
            draw(job, text);
            EXPECT_EQ(endPage(job.job()), kOk);
            // A fresh job has no earlier page to draw on, so its result is the measure for the
            // page just ended. The two must be equal in full, with no tolerance.
            TestJob alone(kind, form);
            draw(alone, text);
            EXPECT_TRUE(job.document() == alone.finish()) << text;
        }
    }
}

}  // namespace
}  // namespace ox
