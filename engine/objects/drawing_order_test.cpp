// What an object leaves selected in the device must not show in those that follow.
#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <random>

#include "engine/objects/dispatcher.h"
#include "tests/support/test_job.h"

namespace ox {
namespace {

// The low byte is red and the third is blue, so 0xC04000 has blue 0xC0, green 0x40 and no red.
constexpr platform::COLORREF kBlue = 0xC04000;
constexpr platform::COLORREF kRed = 0x0000E0;

using Specimen = std::function<void(test::FormPage&, std::int32_t x, std::int32_t y)>;

// Serves any record type that has these members. Record{} zeroes the rest, so a specimen sets only
// what differs.
template <class Record>
Record old(std::int32_t x, std::int32_t y, std::int32_t lineWidth) {
    Record record{};
    record.bmode = 1;
    record.lwidth = lineWidth;
    record.sx = x;
    record.sy = y;
    record.width = 900;
    record.height = 600;
    record.fc = kBlue;
    record.bc = 0xFFFFFF;
    return record;
}

// The lambda copies fill and lineWidth, so the specimen stays usable after this call has returned.
Specimen oldBox(std::int32_t fill, std::int32_t lineWidth) {
    return [=](test::FormPage& page, std::int32_t x, std::int32_t y) {
        auto box = old<BoxRecord>(x, y, lineWidth);
        box.fpat = static_cast<std::int16_t>(fill);
        page.add<BOX>(box);
    };
}

Specimen oldLine(std::int32_t lineWidth) {
    return [=](test::FormPage& page, std::int32_t x, std::int32_t y) {
        page.add<LINE>(old<LineRecord>(x, y, lineWidth));
    };
}

// Capturing by [=] copies the function behind the reference, so the temporary lambda passed in may
// be gone when the specimen is drawn. set runs last and can therefore replace any of the defaults
// given here.
Specimen box(const std::function<void(Box2Record&)>& set) {
    return [=](test::FormPage& page, std::int32_t x, std::int32_t y) {
        Box2Record& box = page.box(x, y, 900, 600);
        box.fc = kBlue;
        box.fpat = 1;
        box.lwidth = 2;
        set(box);
    };
}

Specimen text(const std::function<void(Text2Record&)>& set) {
    return [=](test::FormPage& page, std::int32_t x, std::int32_t y) {
        Text2Record& text = page.text(x, y, 900, 600, 0, 240, "字A");
        text.fc = kRed;
        set(text);
    };
}

// A specimen's index in this list also fixes its place on the page. New ones are best added at the
// end, which leaves the places of the others as they are.
std::vector<Specimen> specimens() {
    const auto gradient = [](ExtendedDrawAttributes& a) {
        a.gradColors = 2;
        a.gradColor1 = kRed;
        a.gradColor2 = 0x00FF00;
        a.gradVariant = 1;
    };
    return {
        oldBox(0, 2),
        oldBox(1, 2),
        oldBox(7, 2),
        oldBox(37, 2),
        oldBox(5, -2),
        oldBox(1, 0),
        oldLine(1),
        oldLine(2),
        oldLine(-2),
        oldLine(-1),
        box([](auto&) {}),
        box([](auto& b) { b.fpat = 37; }),
        box([](auto& b) { b.fpat = 37, b.fc = kRed; }),
        box([](auto& b) { b.fpat = 7, b.bmode = 2, b.bc = 0x80FFFF; }),
        box([](auto& b) { b.fpat = 0, b.lstyle = 1; }),
        box([](auto& b) { b.lwidth = -2, b.lstyle = 0; }),
        box([](auto& b) { b.lwidth = 5, b.join = 1; }),
        box([=](auto& b) { b.fpat = 101, gradient(b.attributes); }),
        box([=](auto& b) { b.fpat = 101, b.bmode = 2, gradient(b.attributes); }),
        box([](auto& b) { b.fpat = 205; }),
        box([](auto& b) {
            b.attributes.frameStyle = 1, b.attributes.frameSize = 100, b.attributes.frameDepth = 25;
        }),
        box([](auto& b) {
            b.attributes.shadowOn = 1, b.attributes.shadowType = 7;
            b.attributes.shadowDx = b.attributes.shadowDy = 100;
        }),
        text([](auto&) {}),
        text([](auto& t) { t.fpat = 7; }),
        text([](auto& t) { t.outline = 1, t.outlineWidth = 20, t.outlineColor = kBlue; }),
        [](test::FormPage& page, std::int32_t x, std::int32_t y) {
            page.grid(x, y, 900, 600, 0, 100, "g\t2\t2\t\t450\t0\t0\t0\t\t450\t0\t0\t0\t1\t1\t13");
        },
        [](test::FormPage& page, std::int32_t x, std::int32_t y) {
            Line2Record& line = page.line(x, y, x + 900, y + 600);
            line.endArrow = 2;
            line.endArrowSize = 5;
            line.lwidth = 2;
        },
    };
}

// Builds a new form for each call, adding the specimens in the given order but placing each by its
// own index. Two orders therefore describe the same picture, and only state carried from one
// object to the next can make them differ.
std::string pageInOrder(const std::vector<Specimen>& all, const std::vector<std::size_t>& order,
                        const std::string& name, OutputKind kind = OutputKind::kPng) {
    test::FormWriter form;
    form.addFont("ＭＳ ゴシック");
    test::FormPage& page = form.addPage();
    // Six to a row: specimen 8 goes to x = 8 % 6 * 1500 = 3000 and y = 8 / 6 * 1200 = 1200. The
    // steps leave 600 between boxes of 900 by 600 both ways, so neighbours do not paint over each
    // other's boxes.
    for (const std::size_t i : order)
        all[i](page, static_cast<std::int32_t>(i) % 6 * 1500,
               static_cast<std::int32_t>(i) / 6 * 1200);
    TestJob job(kind, form, 150);
    // EXPECT and not ASSERT, because ASSERT can only leave a function that returns void.
    EXPECT_EQ(blyDrawAllObj(job.context()), 0);
    return job.finish(name);
}

TEST(DrawingOrder, MakesNoDifferenceToObjectsSideBySide) {
    const std::vector<Specimen> all = specimens();
    std::vector<std::size_t> order(all.size());
    for (std::size_t i = 0; i < order.size(); ++i) order[i] = i;
    const std::string expected = pageInOrder(all, order, "order-0.png");
    // The fixed seed makes the orders repeatable, so a failing round can be run again.
    std::mt19937 random(1);
    for (int round = 1; round <= 8; ++round) {
        std::shuffle(order.begin(), order.end(), random);
        // Each round shuffles the previous order further. Comparing inside EXPECT_TRUE keeps the
        // bytes of two images out of the failure message.
        EXPECT_TRUE(pageInOrder(all, order, "order-" + std::to_string(round) + ".png") == expected)
            << "round " << round;
    }

    // Takes order by reference, so each call uses the order of that moment: first the last
    // shuffle, then the sorted one. The pages are compared as rendered, since the files themselves
    // may list their objects in another sequence.
    const auto pdfPage = [&](const std::string& name) {
        return test::renderPdf(pageInOrder(all, order, name, OutputKind::kPdf));
    };
    const test::RenderedPage shuffled = pdfPage("order-shuffled.pdf");
    std::sort(order.begin(), order.end());
    const test::RenderedPage sorted = pdfPage("order.pdf");
    // With a width of 0 the comparison below would cover no area and prove nothing.
    ASSERT_GT(sorted.width, 0);
    const test::PageDifference found =
        test::differenceOf(sorted, shuffled, {0, 0, sorted.width, sorted.height});
    EXPECT_LE(found.most, 1) << found.square.left << ", " << found.square.top;
}

}  // namespace
}  // namespace ox
