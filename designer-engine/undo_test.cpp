/*
 * Tests undo and redo through the exported calls, with TestForm as the document. RandomWalk makes
 * edits from a seeded generator; the first test keeps a key of the page after each edit that went
 * through, then goes back and forth over these keys. That works because one such edit makes one
 * step. The other tests deal with the selection after undo and redo, with steps too large for the
 * buffer, with how many steps are kept, and with joining two.
 */
#include <gtest/gtest.h>

#include <random>

#include "designer-engine/test_form.h"

namespace ox {

namespace {

// Edits of every kind, chosen and filled by chance.
class RandomWalk {
  public:
    // A seed repeats the same numbers everywhere, but the order in which a call's arguments are
    // evaluated is up to the compiler, so the edits may differ between compilers.
    explicit RandomWalk(std::uint32_t seed) : random_(seed) {}

    // What the edit's call gave.
    std::int32_t edit(const TestForm& form) {
        // Repeated labels make an edit more likely: grouping has 3 chances in 32. The default
        // covers 26 to 31 and so has 6.
        switch (below(32)) {
            case 0:
            case 1:
                // Width and height run from -2000 to 1999, so lines go in any direction.
                return form.addLine(place(), place(), below(4000) - 2000, below(4000) - 2000);
            case 2:
            case 3:
                return form.addBox(place(), place(), below(4000) - 2000, below(4000));
            case 4: {
                CircleInfo info{place(), place(), size(), size(), 1, 1, 1, 0, 0, 0, 0};
                return blyCirclePutInfo(form, &info, &kPlainLook);
            }
            case 5: {
                ArcInfo info{place(), place(), size(), size(), 0, 0, 100, 100, 1 + below(3),
                             1,       1,       1,      0,      0, 0, 0,   0};
                return blyArcPutInfo(form, &info, &kPlainLook);
            }
            case 6:
            case 7:
                pushPoints(form);
                return putPolygon(form, false);
            case 8:
                return form.addText(place(), place(), text());
            case 9:
                return form.addField(place(), place(), "field" + std::to_string(below(5)));
            case 10:
                return blyGridPutInfo(form, place(), place(), size(), size(), 100, 0, 128, 0, 0, -1,
                                      100, 100, 0, 0, std::string(100, 'g').c_str());
            case 11:
                return blyBigPutInfo(form, place(), place(), size(), size(), 1, 11, 200, 0,
                                     std::string(200, 'b').c_str());
            case 12:
                selectSome(form);
                return blyObjectsDelete(form, 1);
            case 13:
                selectSome(form);
                return blyObjectsForward(form);
            case 14:
                selectSome(form);
                return blyObjectsBackward(form);
            case 15:
            case 16:
            case 17:
                selectSome(form);
                return blyObjectsGroup(form, 1);
            case 18:
            case 19:
                selectOne(form);
                return blyObjectsUngroup(form, 1);
            case 20:
                selectSome(form);
                return blyObjectsChangeSize(form, 0, 0, 1000, 1000, 10, 20, 500 + below(1000),
                                            500 + below(1000), 1);
            case 21:
                selectSome(form);
                return blyObjectsResize(form, below(2) ? BLY_BOX : BLY_LINE, 50 + below(4));
            case 22: {
                selectSome(form);
                // The walk takes -1 for a refused edit, so a copy that fails has to leave the page
                // as it was.
                if (blyObjectsCopy(form) != 0) return -1;
                return form.paste();
            }
            case 23: {
                selectOne(form);
                TextInfo info{};
                const std::string changed = text();
                info.textLen = static_cast<std::int32_t>(changed.size());
                return blyTextChangeInfo2(form, &info, &kPlainLook, changed.c_str(), 0, nullptr);
            }
            case 24: {
                selectOne(form);
                BoxInfo info{place(), place(), size(), size(), 1, 1, 1, 0, 0, 5, 0, 0, 0, 0};
                return blyBoxChangeInfo(form, &info, &kPlainLook);
            }
            case 25:
                selectOne(form);
                pushPoints(form);
                return putPolygon(form, true);
            default:
                selectSome(form);
                return blyObjectsChangeInfo(form, below(58), below(3000), below(3000), 1);
        }
    }

    // From 0 to end - 1. end has to be positive, as it is the divisor.
    std::int32_t below(std::int32_t end) {
        return static_cast<std::int32_t>(random_() % static_cast<std::uint32_t>(end));
    }

  private:
    std::int32_t place() { return below(8000); }
    std::int32_t size() { return 1 + below(3000); }
    std::string text() { return std::string(1 + below(200), static_cast<char>('a' + below(26))); }

    void selectSome(const TestForm& form) {
        std::int32_t kind;
        blyObjectsSelect(form, &kind, place() - 3000, place() - 3000, 8000, 8000);
    }
    void selectOne(const TestForm& form) {
        std::int32_t kind = 0;
        std::int32_t index = 0;
        blyObjectsUnselect(form);
        // Tries up to 20 random points until one hits an object. If none does, nothing is
        // selected, and the edit that follows has to cope with that.
        for (int tries = 0; tries < 20 && kind == 0; ++tries)
            blyCursorGetObjectInfo(form, place(), place(), &kind, &index);
    }
    void pushPoints(const TestForm& form) {
        blyPushPolygonPoint(form, 0, 0, 0, 1, 1);
        // 3 to 22 points, numbered from 1; number 0 was passed before them.
        const std::int32_t count = 3 + below(20);
        // x is odd for odd i and even for even i, so two points in a row never coincide.
        for (std::int32_t i = 1; i <= count; ++i)
            blyPushPolygonPoint(form, place() * 2 + i % 2, place(), i, 1, 1);
    }
    std::int32_t putPolygon(const TestForm& form, bool change) {
        const PolygonInfo info{1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0};
        return change ? blyPolygonChangeInfo2(form, &info, &kPlainLook)
                      : blyPolygonPutInfo(form, &info, &kPlainLook);
    }

    std::mt19937 random_;
};

TEST(Undo, ARandomWalkIsTakenBackAndDoneAgainByteForByte) {
    for (std::uint32_t seed : {1U, 2U, 3U}) {
        TestForm form;
        // The buffer has to hold the whole walk: if the oldest steps gave way, undo would end
        // before it reached the first page.
        blyPutUndoBufferSize(form, 1000);
        RandomWalk walk(seed);
        // pages[0] is the empty form, and pages[i] the page after i steps.
        std::vector<platform::ContentKey> pages{form.contents()};
        for (int i = 0; i < 3000; ++i) {
            const std::int32_t result = walk.edit(form);
            const platform::ContentKey page = form.contents();
            // A refused edit must not change the page, and gets no key because it makes no step.
            if (result < 0)
                ASSERT_EQ(page, pages.back()) << "edit " << i;
            else
                pages.push_back(page);
            // Keeps the page small. Deleting everything is a step of its own and so needs its own
            // key.
            if (form.page().drawListUsed > 300) {
                form.selectAll();
                ASSERT_EQ(blyObjectsDelete(form, 1), 0);
                pages.push_back(form.contents());
            }
        }
        // Makes sure that enough of the 3000 edits went through for the test to mean something.
        EXPECT_GT(pages.size(), 1500u);
        // Starts at the last page but one, since the form already shows the last: three keys are
        // two steps, and i is 1, then 0.
        for (std::size_t i = pages.size() - 1; i-- > 0;) {
            ASSERT_GE(form.undo(), 0);
            ASSERT_EQ(form.contents(), pages[i]) << "undo to " << i;
        }
        EXPECT_EQ(form.undo(), -1);
        for (std::size_t i = 1; i < pages.size(); ++i) {
            ASSERT_GE(form.redo(), 0);
            ASSERT_EQ(form.contents(), pages[i]) << "redo to " << i;
        }
        EXPECT_EQ(form.redo(), -1);
        EXPECT_EQ(GabageCollection(form), 0);  // every record in use is reached
    }
}

TEST(Undo, SelectsWhatItBringsBack) {
    TestForm form;
    form.addText(0, 0, std::string(70, 'x'));  // three records
    form.selectAll();
    ASSERT_EQ(blyObjectsDelete(form, 1), 0);
    std::int32_t kind = 0;
    EXPECT_EQ(blySousaUndo(form, &kind), 1);
    EXPECT_EQ(kind, BLY_TEXT);
    // Takes back the adding of the text, so no object is left to select. The redo below adds it
    // again and selects it.
    EXPECT_EQ(form.undo(), 0);
    EXPECT_EQ(form.redo(), 1);
    // The deletion could still be done again here; the new line drops it from the history.
    form.addLine(0, 0, 10, 10);
    EXPECT_EQ(form.redo(), -1);
}

TEST(Undo, AnEditBeyondTheBufferIsRefusedOrEmptiesIt) {
    TestForm form;  // 1 MB holds 2730 elements
    form.addText(0, 0, std::string(32000, 'x'));
    form.addText(0, 0, std::string(32000, 'x'));
    form.addText(0, 0, std::string(32000, 'x'));
    form.selectAll();
    const platform::ContentKey before = form.contents();
    // contents() has unselected everything, so the selection is made anew.
    form.selectAll();
    EXPECT_EQ(blyObjectsDelete(form, 1), BLY_NO_UNDO);
    EXPECT_EQ(form.contents(), before);
    form.selectAll();
    // With 0 the same deletion goes through without a step, and the history is empty afterwards.
    EXPECT_EQ(blyObjectsDelete(form, 0), 0);
    EXPECT_EQ(form.page().drawListUsed, 0);
    EXPECT_EQ(form.undo(), -1);
}

TEST(Undo, KeepsTheNewestStepsThatFit) {
    TestForm form;
    for (int i = 0; i < 2000; ++i) form.addLine(i, 0, 10, 10);  // two elements each
    int steps = 0;
    while (form.undo() >= 0) ++steps;
    // 2730 elements hold 1365 steps of two, a record and its entry in the drawing order. The 635
    // oldest lines can no longer be taken back and stay.
    EXPECT_EQ(steps, 1365);
    EXPECT_EQ(form.page().drawListUsed, 635);
}

TEST(Undo, JoinsTheLastTwoSteps) {
    TestForm form;
    // Joining needs two steps, so it fails with none and, below, with one.
    EXPECT_EQ(blyUndoNoChange(form), -1);
    form.addLine(0, 0, 10, 10);
    EXPECT_EQ(blyUndoNoChange(form), -1);
    form.addLine(5, 0, 10, 10);
    EXPECT_EQ(blyUndoNoChange(form), 0);
    // One undo takes both lines away, and one redo brings both back, selected.
    EXPECT_EQ(form.undo(), 0);
    EXPECT_EQ(form.page().drawListUsed, 0);
    EXPECT_EQ(form.redo(), 2);
}

}  // namespace
}  // namespace ox
