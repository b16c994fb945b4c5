/*
 * Draws small forms as PNG and reads from the pixels which objects a pass has drawn. The Row
 * fixture puts each object into a cell of its own, and drawn() gives one character per cell, x for
 * ink and a dot for none. Its callback changes the loaded job just before the pass, which is how
 * tests set modes, damage records or set a clip rectangle. The tests outside the fixture cover
 * records with odd numbers and the line break lists.
 */
#include "engine/objects/dispatcher.h"
#include "engine/form/field_values.h"
#include "engine/output/context.h"
#include "engine/output/text_state.h"

#include <gmock/gmock.h>

#include <cstring>
#include <random>

#include "engine/output/draw_state.h"
#include "platform/message_box.h"
#include "tests/support/test_job.h"

namespace ox {
namespace {

using test::FormPage;
using test::FormWriter;
using testing::ElementsAre;

constexpr std::int32_t kCell = 1200;  // twips from one object to the next
// 300 less than kCell, so that neighbours keep a gap between them.
constexpr std::int32_t kSize = 900;

// Objects in a row, and which of them a pass has drawn.
class Row : public testing::Test {
  protected:
    Row() : page(form.addPage()) { form.addFont("ＭＳ ゴシック"); }
    // A handler set by a test refers to that test's local variables and must not outlive it.
    ~Row() override { platform::setMessageBoxHandler({}); }

    // Gives 0, 1200, 2400 and so on. Call it once for each object, as drawn() looks at as many
    // cells as were counted.
    std::int32_t next() { return count++ * kCell; }
    void box() {
        Box2Record& box = page.box(next(), 0, kSize, kSize);
        box.fpat = 1;
    }

    // Each call loads the form into a new job, so what set changes does not carry over to the next
    // call.
    std::string drawn(const std::function<void(OutputContext&)>& set) {
        TestJob job(OutputKind::kPng, form);
        OutputContext& context = job.context();
        // Taken before set runs, so that the cells are measured the same way whatever it changes
        // in the context.
        const PageTransform transform = pageTransform(context);
        set(context);
        EXPECT_EQ(blyDrawAllObj(context), 0);
        const std::string name = testing::UnitTest::GetInstance()->current_test_info()->name();
        // The running number keeps the pictures of one test apart.
        const test::RenderedPage pixels =
            job.pixels("row-" + name + "-" + std::to_string(++drawings) + ".png");
        std::string result;
        for (int i = 0; i < count; ++i) {
            // Reaches 100 twips past the object to catch ink on its edge. 1000 is still less than
            // 1200, so the next object stays outside.
            const platform::RECT cell = transform.box(i * kCell, 0, kSize + 100, kSize + 100);
            bool ink = false;
            for (std::int32_t y = cell.top; y < cell.bottom; ++y)
                for (std::int32_t x = cell.left; x < cell.right; ++x)
                    ink = ink || pixels.colour(x, y) != 0xFFFFFF;
            result += ink ? 'x' : '.';
        }
        return result;
    }

    // Stands before page, since members are initialised in this order and page comes from
    // form.addPage().
    FormWriter form;
    FormPage& page;
    int count = 0;
    int drawings = 0;
};

// The characters stand for line, text, fixed barcode, data field, grid, barcode field, and the box
// and the data field of a group.
TEST_F(Row, ShowsFixedPartsAndDataAsAsked) {
    const std::string code = "c\t2\t0\t80\t12\t24\t36\t48\t12\t24\t36\t48\t0\t1\t4901234";
    page.line(next(), 0, kSize, kSize);
    page.text(next(), 0, kSize, kSize, 0, 240, "字");
    page.big(next(), 0, kSize, kSize, 11, true, code);
    page.data(next(), 0, kSize, kSize, 0, 240, "name", "9");
    page.grid(next(), 0, kSize, kSize, 0, 100, "g\t1\t1\ta\t900\t0\t0\t0\t1\t1\t1");
    page.big(next(), 0, kSize, kSize, 11, false, code);
    const std::int32_t field = page.last().second;
    page.box(next(), 0, kSize, kSize);
    const auto member = page.last();
    page.data(next(), 0, kSize, kSize, 0, 240, "member", "9");
    // The group holds a form part and a field, so its last two cells tell whether members are
    // filtered one by one: "x." for mode 2, ".x" for mode 3.
    page.group({member, page.last()});

    struct Case {
        std::int32_t printMode, drawMode;
        const char* expected;
    };
    // Modes 2 and 3 print opposite halves, mode 1 prints both. With printMode 0 the mode makes no
    // difference.
    for (const auto& [printMode, drawMode, expected] : {Case{1, 1, "xxxxxxxx"},
                                                        {1, 2, "xxx...x."},
                                                        {1, 3, "...xxx.x"},
                                                        {0, 2, "xxxxxxxx"},
                                                        {0, 3, "xxxxxxxx"}})
        EXPECT_EQ(drawn([&](OutputContext& context) {
                      context.printMode = printMode;
                      context.formDrawMode = static_cast<FormPart>(drawMode);
                      for (std::int32_t i = 0; i < context.form.section().count(DATA2); ++i)
                          context.fieldValues->editData(DATA2, i).text = u"12";
                      context.fieldValues->editBig(field).data = "4901234";
                  }),
                  expected)
            << printMode << ", " << drawMode;
}

TEST_F(Row, TellsOfBadEntriesAndGoesOn) {
    for (int i = 0; i < 5; ++i) box();
    std::vector<std::string> messages;
    platform::setMessageBoxHandler(
        [&](platform::HWND, const std::string& text, const std::string& caption, std::uint32_t) {
            messages.push_back(caption + ": " + text);
            return platform::IDOK;
        });
    const auto damage = [](OutputContext& context) {
        SectionSlot& section = context.form.section();
        // Without valid the record is not found, which gives message 1; the group mark on the
        // third box gives message 2.
        section.record<RecordHead>(BOX2, 0)->valid = 0;
        section.record<RecordHead>(BOX2, 2)->group = 1;
    };
    EXPECT_EQ(drawn(damage), ".x.xx");
    EXPECT_THAT(messages, ElementsAre("Draw Error: BOX2 1", "Draw Error: BOX2 2"));

    // What is filtered is not looked at; an unused entry ends the list.
    messages.clear();
    EXPECT_EQ(drawn([&](OutputContext& context) {
                  damage(context);
                  // Boxes belong to the form and are dropped before their records are looked at,
                  // so the same damage gives no message.
                  context.formDrawMode = FormPart::kDataOnly;
              }),
              ".....");
    EXPECT_EQ(drawn([](OutputContext& context) {
                  // The third entry ends the list, so only the first two boxes are drawn.
                  context.form.section().place<DrawListEntry>(DRAW_LIST, 2)->valid = 0;
              }),
              "xx...");
    EXPECT_TRUE(messages.empty());
}

// Numbers that no designer writes must do no harm, whatever they show.
TEST(Dispatcher, DrawsDamagedRecords) {
    FormWriter form;
    form.addFont("ＭＳ ゴシック");
    FormPage& page = form.addPage();
    page.line(0, 0, 900, 900).endArrow = 1;
    page.box(0, 0, 900, 900).fpat = 1;
    page.circle(0, 0, 900, 900);
    page.polygon({{0, 0}, {900, 0}, {900, 900}, {300, 900}, {100, 400}}).curveKind = 2;
    page.text(0, 0, 900, 900, 0, 240, "字");
    page.data(0, 0, 900, 900, 0, 240, "name", "9");
    page.grid(0, 0, 900, 900, -1, 100, "g\t1\t2\ta\t900\t0\t0\t0\t1\t1\t1\t\t2");
    page.add<BOX>(BoxRecord{});
    page.add<LINE>(LineRecord{});
    page.add<ARC>(ArcRecord{});
    page.add<ARC2>(Arc2Record{});

    // A fixed seed gives the same numbers in each run, so a failing round, which SCOPED_TRACE
    // names, can be repeated.
    std::mt19937 random(7);
    // Small numbers and the limits of 16 and 32 bits. The lowest 32-bit value is written as a
    // subtraction because its digits alone do not fit an int.
    constexpr std::int32_t kOdd[] = {
        0, -1, 1, 12, 101, 205, 0x10000, 0x7FFF, -0x8000, 0x7FFFFFFF, -0x7FFFFFFF - 1};
    for (int round = 0; round < 30; ++round) {
        SCOPED_TRACE(round);
        // A new job for each round, so that damage does not pile up.
        TestJob job(OutputKind::kPng, form);
        SectionSlot& section = job.context().form.section();
        for (const DrawListEntry& entry : section.drawList()) {
            auto* record =
                reinterpret_cast<std::byte*>(section.record<RecordHead>(entry.obj, entry.nptr));
            const int size = recordSizeOfKind(entry.obj);
            for (int change = 0; change < 3; ++change) {
                const std::int32_t value = kOdd[random() % std::size(kOdd)];
                // Leaves the head alone, so that the record is still found and drawn, and keeps
                // all four bytes inside the record. With a size of 40 and a head of 8, the offset
                // runs from 8 to 35 and the last byte written is 38.
                const std::size_t at =
                    sizeof(RecordHead) + random() % (size - sizeof(RecordHead) - 4);
                // The offset need not be aligned for an int32, so the bytes are copied.
                std::memcpy(record + at, &value, sizeof value);
            }
        }
        // 0 means that no drawer let a std::exception out.
        EXPECT_EQ(blyDrawAllObj(job.context()), 0);
    }
}

TEST(Dispatcher, TakesTheLineBreakListsThatTheDesignerSet) {
    TestJob job;
    FormHeader& header = job.context().form.header;
    // Written after the job was set up: the pass has to read the lists anew when it starts.
    test::sjis("。、").copy(header.lineHeadKinsoku, sizeof header.lineHeadKinsoku);
    test::sjis("「").copy(header.lineEndKinsoku, sizeof header.lineEndKinsoku);
    EXPECT_EQ(blyDrawAllObj(job.context()), 0);
    // The header holds Shift-JIS bytes, the text state UTF-16.
    EXPECT_EQ(job.context().text->lineHeadChars, u"。、");
    EXPECT_EQ(job.context().text->lineEndChars, u"「");
}

TEST_F(Row, GroupsThatHoldEachOtherEnd) {
    box();
    const auto first = page.last();
    page.group({first});
    const auto inner = page.last();
    page.group({inner});
    const std::int32_t outer = page.last().second;
    // Now inner holds the box and outer, and outer holds inner. The walk opens outer at depth 0
    // and inner at depth 1, draws the box, and stops at outer again at depth 2, as there are two
    // groups.
    EXPECT_EQ(drawn([&](OutputContext& context) {
                  SectionSlot& section = context.form.section();
                  auto* group = section.record<GroupRecord>(GROUP, inner.second);
                  group->num = 2;
                  group->memberKinds[1] = GROUP;
                  group->memberIndexes[1] = outer;
              }),
              "x");
}

TEST_F(Row, OnlyWhatTheClipRectangleTouchesIsDrawn) {
    box();
    box();
    // Starts at 2400, right of the clip rectangle, which ends at 1200 + 900 = 2100. Its shadow
    // reaches back by 700 to 1700, so the object counts as touched.
    page.text(next(), 0, kSize, kSize, 0, 240, "字").attributes = [] {
        ExtendedDrawAttributes a{};
        a.shadowOn = 1;
        a.shadowType = 1;  // reaches to the left
        a.shadowDx = a.shadowDy = 700;
        a.shadowSize = 100;
        return a;
    }();
    // The same text without a shadow stays outside and is left out.
    page.text(next(), 0, kSize, kSize, 0, 240, "字");
    // The third cell has ink although it lies outside the rectangle: the clip picks objects and
    // does not cut them off.
    EXPECT_EQ(drawn([](OutputContext& context) {
                  context.printMode = 0;
                  context.clipX = kCell;
                  context.clipWidth = kSize;
                  context.clipHeight = kSize;
              }),
              ".xx.");
}

}  // namespace
}  // namespace ox
