// What a program says of a form and its pages is read again, when pages have come, moved and gone
// and when the form was saved and opened.
#include <gtest/gtest.h>

#include <array>

#include "designer-engine/test_form.h"
#include "tests/support/temp_folder.h"

namespace ox {
namespace {

// Numbers of blyPutFormInfo, in its order.
struct Page {
    std::string key, section, query;
    std::array<std::int32_t, 12> paper{};
    std::array<std::int32_t, 7> labels{};

    bool operator==(const Page&) const = default;
};

void PrintTo(const Page& page, std::ostream* out) {
    *out << page.key << '/' << page.section << '/' << page.query.size() << ' '
         << testing::PrintToString(page.paper) << testing::PrintToString(page.labels);
}

// All unlike each other, texts as long as they can be.
Page pageNumber(std::int32_t n) {
    const char letter = static_cast<char>('a' + n);
    Page page{std::string(32, letter), std::string(32, letter), std::string(1024, letter)};
    page.section.back() = '!';
    page.query.back() = '?';
    std::int32_t number = n * 100;
    for (std::int32_t& value : page.paper) value = ++number;
    for (std::int32_t& value : page.labels) value = ++number;
    return page;
}

void put(const TestForm& form, const Page& page) {
    const auto call = [&](auto... paper) {
        const auto withLabels = [&](auto... labels) {
            return blyPutFormInfo(form, paper..., page.key.c_str(), page.section.c_str(), labels...,
                                  page.query.c_str());
        };
        return std::apply(withLabels, page.labels);
    };
    EXPECT_EQ(std::apply(call, page.paper), 0);
}

constexpr char kUntouched[] = "?";

// The current page.
Page read(const TestForm& form, std::int32_t number) {
    Page page;
    char key[33] = {}, section[33] = "?", query[1025] = "?";
    std::int32_t slot = -1;
    const auto call = [&](auto&... paper) {
        const auto withLabels = [&](auto&... labels) {
            return blyGetFormInfo(form, &paper..., section, &labels..., query, &slot);
        };
        return std::apply(withLabels, page.labels);
    };
    EXPECT_EQ(std::apply(call, page.paper), 0);
    EXPECT_TRUE(slot == 0 || slot == 1);
    EXPECT_EQ(blyGetPageKey(form, number, key), 0);
    page.key = key;
    page.section = section;
    page.query = query;
    return page;
}

class FormPages : public testing::Test {
  protected:
    FormPages() { form_.useWorkFile(folder_.path() + "/work"); }

    // Their numbers, each as the page says itself.
    static std::vector<std::int32_t> pages(const TestForm& form) {
        std::vector<std::int32_t> numbers;
        for (std::int32_t i = 1; blyPageChange(form, i) >= 0; ++i) {
            const Page page = read(form, i);
            numbers.push_back(page.paper[0] / 100);
            EXPECT_EQ(page, pageNumber(numbers.back()));
        }
        return numbers;
    }
    void saveInto(const TestForm& opened) {
        const std::string file = folder_.path() + "/form.oxf";
        ASSERT_EQ(blyFormFileWrite(form_, file.c_str()), 0);
        opened.useWorkFile(folder_.path() + "/work2");
        std::int32_t readOnly = 1;
        ASSERT_GE(blyFormFileRead(opened, file.c_str(), &readOnly), 0);
    }

    const test::TempFolder folder_;
    const TestForm form_;
};

using Numbers = std::vector<std::int32_t>;

TEST_F(FormPages, KeepWhatWasSaidOfThem) {
    put(form_, pageNumber(1));
    for (const std::int32_t page : {2, 3, 4}) {
        ASSERT_EQ(blyPageInsert(form_, page), 0);
        Page before = pageNumber(page - 1);
        before.key = "";
        EXPECT_EQ(read(form_, page), before);
        put(form_, pageNumber(page));
    }
    EXPECT_EQ(pages(form_), (Numbers{1, 2, 3, 4}));
    std::array<std::int32_t, 7> labels{};
    const auto getLabels = [&](auto&... label) { return oxGetLabelInfo(form_, &label...); };
    EXPECT_EQ(std::apply(getLabels, labels), 0);
    EXPECT_EQ(labels, pageNumber(4).labels);
    EXPECT_EQ(blyPageMove(form_, 4, 1), 0);
    EXPECT_EQ(read(form_, 1), pageNumber(4));  // it is current now
    EXPECT_EQ(pages(form_), (Numbers{4, 2, 3, 1}));
    EXPECT_EQ(blyPageCopy(form_, 3), 0);
    EXPECT_EQ(read(form_, 4), pageNumber(3));
    EXPECT_EQ(blyPageDelete(form_, 2), 2);
    EXPECT_EQ(read(form_, 2), pageNumber(3));
    EXPECT_EQ(blyPageDelete(form_, 4), 3);
    EXPECT_EQ(pages(form_), (Numbers{4, 3, 3}));

    const TestForm opened;
    saveInto(opened);
    EXPECT_EQ(pages(opened), (Numbers{4, 3, 3}));
    EXPECT_EQ(blyFreeAllMemory(opened), 0);
    EXPECT_EQ(blyPageDelete(opened, 1), BLY_REFUSED);  // the only one
    char key[33];
    EXPECT_EQ(blyGetPageKey(opened, 2, key), BLY_REFUSED);
}

// Sections lie on one paper and have a height of their own, which comes as that of a label.
TEST_F(FormPages, AsSectionsShareTheirPaper) {
    blySetVersion(form_, BLY_VARIABLE_FORM);
    put(form_, pageNumber(1));
    ASSERT_EQ(blyPageInsert(form_, 2), 0);
    put(form_, pageNumber(2));
    const TestForm opened;
    saveInto(opened);
    EXPECT_EQ(blyGetVersion(opened), BLY_VARIABLE_FORM);
    for (const TestForm* form : {&form_, &opened}) {
        for (const std::int32_t number : {1, 2}) {
            const Page said = pageNumber(number);
            ASSERT_GE(blyPageChange(*form, number), 0);
            EXPECT_EQ(read(*form, number), (Page{said.key,
                                                 kUntouched,
                                                 kUntouched,
                                                 pageNumber(2).paper,
                                                 {0, 0, 0, 0, said.labels[4], 0, 0}}));
        }
    }
}

TEST_F(FormPages, HaveTheInformationOfTheirFile) {
    const auto text = [](std::size_t length, char letter) { return std::string(length, letter); };
    const std::int32_t password = blyGetPassword("secret");
    ASSERT_NE(password, 0);
    char changed[100];
    blyCheckFontInfo(form_, "0,Arial,1,0,0,1,Century,1,0,0,2,Times,1,0,0,", changed);
    form_.addText(0, 0, "in the first font");
    blyPageInsert(form_, 2);
    for (int on = 0; on < 4; ++on) {
        blyPutGlbInfo(form_, 0, 0, 0, 0, 1, 96, password, (folder_.path() + "/work").c_str(), "",
                      text(40, 't').c_str(), text(32, 'a').c_str(), text(256, 'c').c_str(),
                      text(192, 'h').c_str(), text(64, 'e').c_str(), "");
        blyPutVbInfo(form_, 1, 0, 0, 0, 96, 100, 1, 0, 0, 0, 0, 0, 0, 0, 0, on == 0, 0, 0, 5, 6, 0,
                     0, on == 1, on == 2, on == 3);
        const TestForm opened;
        saveInto(opened);
        EXPECT_EQ(blyReadFilePassword((folder_.path() + "/form.oxf").c_str()), password);
        for (const TestForm* form : {&form_, &opened}) {
            Numbers n(8);
            char title[33], creator[33], comment[257], lineHeads[193], lineEnds[65];
            ASSERT_EQ(blyGetFileInfo(*form, &n[0], &n[1], &n[2], &n[3], &n[4], &n[5], title,
                                     creator, comment, lineHeads, lineEnds, &n[6], &n[7]),
                      0);
            const std::int32_t fonts = form == &opened ? 1 : 3;  // a file has those of its texts
            EXPECT_EQ(n, (Numbers{2, fonts, 5, 6, on == 0, on == 1, on == 2, on == 3}));
            EXPECT_EQ(title, text(32, 't'));
            EXPECT_EQ(creator, text(32, 'a'));
            EXPECT_EQ(comment, text(256, 'c'));
            EXPECT_EQ(lineHeads, text(192, 'h'));
            EXPECT_EQ(lineEnds, text(64, 'e'));
        }
    }
}

}  // namespace
}  // namespace ox
