/*
 * Writes forms with FormWriter, reads them back from memory and compares. The calls follow the
 * order that reading needs: header, directory, fonts where they matter, then a section. Covered
 * are the versions with a check value, headers that must be refused, the fixed result of the check
 * value, and damage inside a section that reading repairs.
 */
#include "engine/form/form_reader.h"

#include <gtest/gtest.h>

#include "tests/support/form_writer.h"

namespace ox {
namespace {

using test::FormPage;
using test::FormWriter;

std::span<const std::byte> asBytes(const std::string& text) {
    // A view only: the string must outlive the source made from it.
    return {reinterpret_cast<const std::byte*>(text.data()), text.size()};
}

// Two pages with a text of two records on the second.
FormWriter sampleForm(int version) {
    FormWriter form(version);
    const auto title = test::sjis("見積書");
    title.copy(form.header.title, sizeof form.header.title - 1);
    form.header.characterFill = 1;
    form.addFont("ＭＳ 明朝", 7);
    form.addPage("front");
    FormPage& page = form.addPage("back");
    page.header.labelHeight = 4321;
    LineRecord line{};
    line.sx = 100;
    page.add<LINE>(line);
    TextRecord text{};
    text.fontNo = 7;
    page.addWithText<TEXT>(text, std::string(40, 'a'));
    return form;
}

TEST(FormReader, ReadsEveryVersion) {
    for (int version : {101, 201, 501, 701, 801, 901}) {
        SCOPED_TRACE(version);
        const std::string file = sampleForm(version).bytes();
        FormMemorySource source(asBytes(file));
        FormModel form;
        std::vector<FontEntry> fonts;
        ASSERT_EQ(readRuntimeFormHeader(source, form.header), HeaderError::kNone);
        ASSERT_TRUE(readSectionDirectory(source, form.header, form.directory));
        ASSERT_TRUE(readFontTable(source, form.header, fonts));
        form.fontTable = indexFontsById(fonts);

        EXPECT_EQ(form.header.title, test::sjis("見積書"));
        EXPECT_EQ(form.header.characterFill, 1);
        // Headers of up to 616 bytes, those before version 701, get 1 here when unpacked.
        EXPECT_EQ(form.header.highSpeedPrint, version < 701 ? 1 : 0);
        // The only font has id 7, so the table runs from 0 to 7, with gaps such as 3.
        ASSERT_EQ(form.fontTable.size(), 8u);
        EXPECT_EQ(form.font(7)->faceName, test::sjis("ＭＳ 明朝"));
        EXPECT_EQ(form.font(3), nullptr);
        EXPECT_EQ(findSectionByKey(form.directory, "back"), 2);
        EXPECT_EQ(findSectionByKey(form.directory, "bac"), 0);

        ASSERT_EQ(readRuntimeSection(source, 2, form), SectionError::kNone);
        EXPECT_EQ(form.page().paperWidth, 11906);
        // Section headers before version 501 take 92 bytes and end before this field, which stays
        // 0.
        EXPECT_EQ(form.section().header.labelHeight, version < 501 ? 0 : 4321);
        // The line and the text: the second record of the text has no draw list entry of its own.
        ASSERT_EQ(form.section().drawList().size(), 2u);
        EXPECT_EQ(form.section().record<LineRecord>(LINE, 0)->sx, 100);
        EXPECT_EQ(form.section().text(TEXT, 0), std::string(40, 'a'));
    }
}

TEST(FormReader, RefusesWhatIsNoForm) {
    const std::string good = sampleForm(801).bytes();
    // Overwrites length bytes at an offset of a good version 801 file: 0 is the magic number, 2
    // the version, 4 the check value, 592 the section count and 596 the font count.
    const auto result = [&](std::size_t at, std::int32_t value, std::size_t length) {
        std::string file = good;
        std::memcpy(file.data() + at, &value, length);
        FormMemorySource source(asBytes(file));
        FormHeader header;
        return readRuntimeFormHeader(source, header);
    };
    EXPECT_EQ(result(0, 1, 2), HeaderError::kNotAForm);
    EXPECT_EQ(result(2, 802, 2), HeaderError::kUnknownVersion);
    EXPECT_EQ(result(4, 100, 4), HeaderError::kUnknownVersion);  // the oldest format
    EXPECT_EQ(result(4, 1, 4), HeaderError::kBadCheckValue);
    EXPECT_EQ(result(592, 0, 4), HeaderError::kNotAForm);
    EXPECT_EQ(result(592, 10001, 4), HeaderError::kNotAForm);
    EXPECT_EQ(result(596, 10001, 4), HeaderError::kNotAForm);

    // The header of version 801 takes 636 bytes, so 600 are too few even though magic and version
    // are there.
    FormMemorySource cut(asBytes(good).first(600));
    FormHeader header;
    EXPECT_EQ(readRuntimeFormHeader(cut, header), HeaderError::kTooShort);
}

TEST(FormCheckValue, IsPartOfTheFormat) {
    FormHeader header{};
    header.magic = kFormMagic;
    header.version = 801;
    header.sectionCount = 3;
    header.fontCount = 2;
    // Another result would make stored forms fail their check, so the number is written out here.
    EXPECT_EQ(formCheckValue(header), 552821247);
}

TEST(SectionRepair, DropsWhatDamageLeaves) {
    FormWriter form;
    FormPage& page = form.addPage();
    page.header.page.paperWidth = 5'000'000;
    page.line(0, 0, 10, 10);
    const auto line = page.last();
    page.group({line, {GROUP, 0}, {BOX2, 5}});  // holds itself and a box that is not there
    page.box(0, 0, 10, 10);
    page.text(0, 0, 10, 10, 0, 105, "short").textLen = 32767;
    page.add<DRAW_LIST>(std::vector{DrawListEntry{1, LINE2, 0, 0, 0, -1}}, false);
    page.add<DRAW_LIST>(std::vector{DrawListEntry{1, 12, 0, 0, 0, 0}}, false);
    page.add<DRAW_LIST>(std::vector{DrawListEntry{1, GROUP, 0, 0, 0, 0}}, false);  // a second time
    page.circle(0, 0, 10, 10);
    // Position plus width is 4,000,000,000, beyond the signed 32-bit range.
    page.box(2'000'000'000, 0, 2'000'000'000, 10).group = 1;  // in no group
    (&page.data(0, 0, 10, 10, 0, 105, "of two records", "&&&&&&&&&&&&&&&&&&&&"))[1].valid = 0;

    const std::string file = form.bytes();
    FormMemorySource source(asBytes(file));
    FormModel model;
    ASSERT_EQ(readRuntimeFormHeader(source, model.header), HeaderError::kNone);
    ASSERT_TRUE(readSectionDirectory(source, model.header, model.directory));
    ASSERT_EQ(readRuntimeSection(source, 1, model), SectionError::kNone);

    std::vector<int> kinds;
    for (const DrawListEntry& entry : model.section().drawList()) kinds.push_back(entry.obj);
    // Gone are the text with length 32767, the entry with index -1, the one of kind 12 and the
    // second mention of the group. The line appears only among the group's members.
    EXPECT_EQ(kinds, (std::vector<int>{GROUP, BOX2, CIRCLE2, BOX2, DATA2}));
    const auto& far = *model.section().record<Box2Record>(BOX2, 1);
    EXPECT_EQ(far.group, 0);
    EXPECT_LT(std::int64_t{far.sx} + far.width, 1 << 30);
    EXPECT_LT(model.page().paperWidth, 300'000);  // a picture of it needs hundreds of megabytes
    // Of its three members the group keeps the line; itself and the missing box are dropped.
    ASSERT_EQ(model.section().members(0).size(), 1u);
    EXPECT_EQ(model.section().members(0)[0].kind, LINE2);
    EXPECT_EQ(model.section().record<TextRecord>(TEXT2, 0), nullptr);
    // The second record of the data field was marked unused above, and the repair puts it back in
    // use.
    EXPECT_NE(model.section().record<TextRecord>(DATA2, 1), nullptr);
}

}  // namespace
}  // namespace ox
