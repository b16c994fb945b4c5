#include "designer-engine/form_conversion.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "engine/form/form_file_source.h"
#include "engine/form/form_password.h"
#include "engine/form/form_reader.h"
#include "include/oxedit101.h"
#include "tests/support/form_writer.h"

namespace ox {
namespace {

class FormConversion : public testing::Test {
  protected:
    ~FormConversion() override {
        std::filesystem::remove(old_);
        std::filesystem::remove(new_);
    }
    std::string old_ = "/tmp/form_conversion_test." + std::to_string(getpid()) + ".oxf";
    std::string new_ = old_ + ".new";
};

TEST_F(FormConversion, TurnsOldObjectsIntoNewOnes) {
    for (int version : {100, 101, 201, 501}) {
        SCOPED_TRACE(version);
        test::FormWriter form(version);
        form.addFont("ＭＳ 明朝");
        for (const char* key : {"p0", "p1", "p2"}) {
            test::FormPage& page = form.addPage(key);
            LineRecord line{};
            line.lwidth = -3;
            page.add<LINE>(line);
            line.lwidth = 5;
            page.add<LINE>(line);
            BoxRecord box{};
            box.fc = 0x112233;
            page.add<BOX>(box);
            const auto boxed = page.last();
            TextRecord text{};
            text.outline = 1;
            text.fpat = 1;
            page.addWithText<TEXT>(text, std::string(50, 'x'));
            DataRecord data{};
            data.fieldNo = 12;
            data.fpat = 7;
            page.addWithText<DATA>(data, "name\t\t\t\t0");
            page.group({boxed});
        }
        form.save(old_);
        EXPECT_EQ(formFileVersion(old_), version);
        ASSERT_EQ(blyFileConvVer7(old_.c_str(), new_.c_str()), 0);

        FormFileSource source(new_);
        FormModel model;
        ASSERT_EQ(readRuntimeFormHeader(source, model.header), HeaderError::kNone);
        EXPECT_EQ(model.header.version, 801);
        EXPECT_EQ(model.header.dataStart, 636 + 3 * 44 + 42);
        ASSERT_TRUE(readSectionDirectory(source, model.header, model.directory));
        EXPECT_STREQ(model.directory[2].pageKey, "p2");
        ASSERT_EQ(readRuntimeSection(source, 3, model), SectionError::kNone);
        const SectionSlot& section = model.section();
        EXPECT_EQ(section.header.page.paperWidth, 11906);
        EXPECT_EQ(section.records<LINE2>()[0].lstyle, 3);
        EXPECT_EQ(section.records<LINE2>()[0].lwidth, 0);
        EXPECT_EQ(section.records<LINE2>()[1].lstyle, 0);
        EXPECT_EQ(section.records<LINE2>()[1].lwidth, 5);
        EXPECT_EQ(section.records<BOX2>()[0].lstyle, 5);  // no outline, as before
        EXPECT_EQ(section.records<BOX2>()[0].cap, 1);
        EXPECT_EQ(section.records<BOX2>()[0].fc, 0x112233u);
        EXPECT_EQ(section.text(TEXT2, 0), std::string(50, 'x'));
        EXPECT_EQ(section.records<TEXT2>()[0].outline, 0);
        EXPECT_EQ(section.records<DATA2>()[0].fieldNo, 12);
        EXPECT_EQ(section.records<DATA2>()[0].fpat, 1);
        EXPECT_EQ(section.members(0).at(0).kind, BOX2);
        EXPECT_EQ(section.drawList()[2].obj, TEXT2);
    }
}

TEST_F(FormConversion, RefusesOtherFiles) {
    EXPECT_EQ(convertOldForm("/tmp/no such form.oxf", new_), kConvertOpen);
    test::FormWriter form(701);
    form.addPage();
    form.header.passwordCheck = 77;
    form.save(old_);
    EXPECT_EQ(convertOldForm(old_, new_), kConvertVersion);
    std::filesystem::create_symlink(old_, new_);
    EXPECT_EQ(convertOldForm(old_, new_), kConvertCreate);
    std::filesystem::remove(new_);
    EXPECT_FALSE(std::filesystem::exists(new_));
    EXPECT_EQ(formFilePasswordCheck(old_), 77);

    std::filesystem::resize_file(old_, 600);
    EXPECT_EQ(formFilePasswordCheck(old_), 0);
    std::filesystem::resize_file(old_, 3);
    EXPECT_EQ(formFileVersion(old_), -2);
    EXPECT_EQ(formFileVersion("/tmp/no such form.oxf"), -1);
}

TEST(FormPassword, IsPartOfTheFormat) {
    EXPECT_EQ(formPasswordCheck(""), 0);
    EXPECT_EQ(formPasswordCheck("secret"), 22725897);
    EXPECT_NE(formPasswordCheck("ab"), formPasswordCheck("ba"));
}

}  // namespace
}  // namespace ox
