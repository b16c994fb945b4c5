/*
 * Writes small forms with known texts, opens them in a designer document, edits and saves them,
 * and compares what comes back by text and face, so that a changed font number alone is no
 * difference. The fixture gives each test an own folder and a document whose work file path is set
 * before the first open. Reading the texts of a page turns to it, which moves pages between memory
 * and the work file. Bytes are damaged at offsets that follow the layout of the sample form: 636
 * bytes of header, 44 for each page entry, 42 for each font, then the pages.
 */
#include "designer-engine/document_file.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <filesystem>

#include "designer-engine/document_pages.h"
#include "designer-engine/form_fonts.h"
#include "engine/form/form_file_source.h"
#include "engine/form/form_reader.h"
#include "engine/job/job_form.h"
#include "engine/output/context.h"
#include "platform/files.h"
#include "tests/support/form_writer.h"
#include "tests/support/temp_folder.h"

namespace ox {
namespace {

using test::FormPage;
using test::FormWriter;

// Members are destroyed in reverse order, so the document goes before the folder its work file
// lies in. form_ refers into document_ and must stay declared after it.
class FormFile : public testing::Test {
  protected:
    FormFile() {
        document_.pages.workFilePath = folder_ + "work";
        addFont("ＭＳ ゴシック");
        addFont("ＭＳ 明朝");
    }

    // The number of a font is its index in the table, so the constructor adds 0 and 1. The entry
    // starts zeroed and its last byte is never filled, which keeps the name terminated.
    void addFont(const char* face) {
        FontEntry font{};
        font.fontId = static_cast<std::int16_t>(form_.fontTable.size());
        test::sjis(face).copy(font.faceName, sizeof font.faceName - 1);
        form_.fontTable.push_back(font);
    }
    std::int32_t open(const std::string& name) {
        bool readOnly = false;
        return openDocument(document_, folder_ + name, readOnly);
    }
    // The texts of a page's draw list in the document, with their faces.
    std::string texts(std::int32_t page) {
        EXPECT_GE(changePage(document_, page), 0);
        std::string all;
        for (const DrawListEntry& entry : form_.section().drawList()) {
            const auto* text = form_.section().record<TextRecord>(entry.obj, entry.nptr);
            // Entries of another kind, such as a grid, are passed over, so a page without texts
            // gives an empty string.
            if (!text) continue;
            const FontEntry* font = form_.font(text->fontNo);
            all += form_.section().text(entry.obj, entry.nptr) + '/' +
                   (font ? font->faceName : "?") + ' ';
        }
        return all;
    }

    const test::TempFolder temp_;
    const std::string folder_ = temp_.path() + "/";
    OutputContext context_;
    FormDocument document_{context_};
    FormModel& form_ = document_.form;
};

std::string letter(int page) {
    return std::string(1, static_cast<char>('a' + page));
}

// Four pages with one long text each, in fonts that the document numbers otherwise.
FormWriter sampleForm(int version) {
    // Letter and length differ by page, from 40 times a to 43 times d, so a mixed-up or shortened
    // page shows. The form has its fonts as 0 and 5, while the document has the first as 1 and
    // does not know Arial yet.
    FormWriter form(version);
    form.addFont("ＭＳ 明朝", 0);
    form.addFont("Arial", 5);
    for (int i = 0; i < 4; ++i) {
        FormPage& page = form.addPage("page " + std::to_string(i + 1));
        page.header.labelHeight = 100 + i;
        const std::string text(40 + i, letter(i)[0]);
        TextRecord old{};
        old.fontNo = i % 2 ? 5 : 0;
        page.addWithText<TEXT>(old, text);
        if (version < 701) continue;
        Text2Record record{};
        record.fontNo = 5;
        page.addWithText<TEXT2>(record, text);
    }
    return form;
}

TEST_F(FormFile, EveryVersionIsReadEditedSavedAndReadBack) {
    const std::string mincho = test::sjis("ＭＳ 明朝");
    for (int version : {100, 101, 201, 501, 701, 801, 901}) {
        SCOPED_TRACE(version);
        const auto expected = [&](int i) {
            const std::string text(40 + i, letter(i)[0]);
            return text + '/' + (i % 2 ? "Arial" : mincho) + ' ' +
                   (version < 701 ? std::string() : text + "/Arial ");
        };
        sampleForm(version).save(folder_ + "form.oxf");
        // The document keeps its fonts from one open to the next, so the later versions find Arial
        // there and add nothing.
        ASSERT_EQ(open("form.oxf"), version == 100 ? 1 : 0);  // Arial is new at first
        for (int i = 0; i < 4; ++i) EXPECT_EQ(texts(i + 1), expected(i));

        ASSERT_EQ(changePage(document_, 3), 1);  // still in memory
        form_.section().record<TextRecord>(TEXT, 0)->angle = 45;
        // Page 1 comes from the work file, hence 0, and pushes out page 4. The edited page 3 stays
        // in memory without being current, so the save has to take it from there.
        ASSERT_EQ(changePage(document_, 1), 0);
        const std::int32_t result = saveDocument(document_, folder_ + "saved.oxf");
        EXPECT_EQ(result, version <= 500 ? kWroteOldForm : 0);
        EXPECT_EQ(texts(4), expected(3));  // the open document goes on as it was

        ASSERT_EQ(open("saved.oxf"), 0);
        EXPECT_EQ(form_.header.version, version == 901 ? 901 : 801);
        for (int i = 0; i < 4; ++i) {
            EXPECT_EQ(texts(i + 1), expected(i));
            EXPECT_EQ(form_.directory[i].pageKey, "page " + std::to_string(i + 1));
            // For versions 100, 101 and 201 the label height comes back as 0; from 501 on it is
            // kept, 100 on page 1 up to 103 on page 4.
            EXPECT_EQ(form_.section().header.labelHeight, version < 501 ? 0 : 100 + i);
        }
        changePage(document_, 3);
        EXPECT_EQ(form_.section().record<TextRecord>(TEXT, 0)->angle, 45);
    }
}

TEST_F(FormFile, AFailedSaveLeavesTheTarget) {
    sampleForm(801).save(folder_ + "form.oxf");
    ASSERT_GE(open("form.oxf"), 0);
    const auto before = platform::readFile(folder_ + "form.oxf");
    // Cuts off stored pages that the save still needs, while page 1 is in memory.
    ASSERT_EQ(truncate(document_.pages.workFilePath.c_str(), 3000), 0);
    EXPECT_EQ(saveDocument(document_, folder_ + "form.oxf"), kWriteReadPage);
    EXPECT_EQ(platform::readFile(folder_ + "form.oxf"), before);
    // The work file is still cut, yet the failed creation is what gets reported: the target is
    // created before the stored pages are read.
    EXPECT_EQ(saveDocument(document_, folder_ + "missing/form.oxf"), kWriteCreate);
}

TEST_F(FormFile, ADamagedPageIsNeverSaved) {
    std::string file = sampleForm(801).bytes();
    // The entry of page 3 follows the header and two entries, at 636 + 88 = 724. Its offset counts
    // from the first page, which begins at 636 + 176 + 84 = 896. The four bytes of FF make the
    // number -1.
    SectionEntry third;
    std::memcpy(&third, file.data() + 636 + 2 * 44, sizeof third);
    file.replace(636 + 4 * 44 + 2 * 42 + third.offset, 4, 4, '\xFF');  // a number of records
    std::ofstream(folder_ + "form.oxf", std::ios::binary) << file;
    bool readOnly = false;
    ASSERT_GE(openDocument(document_, folder_ + "form.oxf", readOnly), 0);
    // Page 1 is whole, so the form opens, but it is reported as read-only.
    EXPECT_TRUE(readOnly);
    EXPECT_EQ(saveDocument(document_, folder_ + "form.oxf"), kWriteReadPage);
    const auto after = platform::readFile(folder_ + "form.oxf");
    EXPECT_EQ(std::string(after->begin(), after->end()), file);

    // Nor does it become current, and deleting or moving around it leaves a page that is.
    EXPECT_EQ(changePage(document_, 3), -3);
    // Deleting page 2 would make page 3 current, so that one is loaded first; as this fails, page
    // 2 stays.
    EXPECT_EQ(deletePage(document_, 2), -2);
    EXPECT_EQ(movePage(document_, 3, 4), -2);
    EXPECT_EQ(texts(2)[0], 'b');
    EXPECT_EQ(form_.directory.size(), 4u);
    // Deleting the damaged page itself only needs page 4, which then becomes page 3, and the form
    // can be saved again.
    EXPECT_EQ(deletePage(document_, 3), 3);
    EXPECT_EQ(saveDocument(document_, folder_ + "form.oxf"), 0);

    document_.dropPages();
    EXPECT_EQ(saveDocument(document_, folder_ + "form.oxf"), kWriteDirectory);
}

// A cleaner of temporary folders takes it away while the form is open.
TEST_F(FormFile, PagesOutliveTheNameOfTheWorkFile) {
    sampleForm(801).save(folder_ + "form.oxf");
    ASSERT_GE(open("form.oxf"), 0);
    const std::string pages[] = {texts(1), texts(2), texts(3), texts(4)};
    // On Unix an open file stays usable after its name is removed. Pages 3 and 4 are in memory
    // here, so going through 2, 3, 4, 1 writes one page out and reads another back at each step.
    std::filesystem::remove(document_.pages.workFilePath);
    for (const std::int32_t page : {2, 3, 4, 1}) EXPECT_EQ(texts(page), pages[page - 1]);
    ASSERT_EQ(saveDocument(document_, folder_ + "form.oxf"), 0);
    ASSERT_GE(open("form.oxf"), 0);
    for (const std::int32_t page : {1, 2, 3, 4}) EXPECT_EQ(texts(page), pages[page - 1]);
}

// So looks a file whose end was not on the disk yet when the machine stopped.
TEST_F(FormFile, AFormThatEndsInZerosIsDamaged) {
    // The path is relative, so the tests must run from the folder that holds samples. The zeros
    // cover the last 4096 bytes, then the second half, then all but the first 3000 bytes.
    const auto form = *platform::readFile("samples/forms/invoice.oxf");
    for (const std::size_t zeros : {std::size_t{4096}, form.size() / 2, form.size() - 3000}) {
        auto damaged = form;
        std::fill(damaged.end() - static_cast<std::ptrdiff_t>(zeros), damaged.end(), 0);
        ASSERT_TRUE(platform::replaceFile(folder_ + "form.oxf", damaged));
        EXPECT_EQ(open("form.oxf"), kReadCopyOrFirstPage) << zeros;
    }
}

// The visitor returns each number unchanged, so the visit only reads. Faces are collected because
// the numbers differ between a file and a document.
std::string gridFaces(FormModel& form) {
    std::string faces;
    for (std::int32_t i = 0; i < form.section().count(GRID); ++i) {
        std::string text = form.section().text(GRID, i);
        visitColumnFonts(text, [&](std::int32_t id) {
            faces += (form.font(id) ? form.font(id)->faceName : "?") + std::string(" ");
            return id;
        });
    }
    return faces;
}

// Its text gets longer with the numbers of its fonts.
TEST_F(FormFile, AGridKeepsItsFonts) {
    const std::string path = "samples/forms/invoice.oxf";
    // Reads page 1 straight from the file, without a merge into the document's fonts, to learn
    // which faces its grids have to name.
    FormFileSource file(path);
    FormModel stored;
    FormRequest first;
    first.path = path;
    ASSERT_EQ(readFormPage(file, first, stored), 0);
    const std::string faces = gridFaces(stored);
    ASSERT_FALSE(faces.empty());
    const std::size_t objects = stored.section().drawList().size();

    // The document now uses the numbers 0 to 101, so a face it lacks cannot get a short one of
    // these.
    for (int i = 0; i < 100; ++i) addFont(("face " + std::to_string(i)).c_str());
    bool readOnly = false;
    ASSERT_GE(openDocument(document_, path, readOnly), 0);
    EXPECT_EQ(gridFaces(form_), faces);
    ASSERT_EQ(saveDocument(document_, folder_ + "form.oxf"), 0);
    ASSERT_GE(open("form.oxf"), 0);
    EXPECT_EQ(gridFaces(form_), faces);
    EXPECT_EQ(form_.section().drawList().size(), objects);
}

TEST_F(FormFile, AFormIsNoWorkFileOfItsOwn) {
    sampleForm(801).save(folder_ + "form.oxf");
    const auto before = platform::readFile(folder_ + "form.oxf");
    // This is the same file in another spelling, which a comparison of the two paths as text would
    // miss. Used as the work file, it would have stored pages written over the user's form.
    document_.pages.workFilePath = folder_ + "./form.oxf";
    EXPECT_EQ(open("form.oxf"), kReadCopyOrFirstPage);
    EXPECT_EQ(platform::readFile(folder_ + "form.oxf"), before);
}

TEST_F(FormFile, AnOpenedFormIsSavedWhereItWasFound) {
    sampleForm(801).save(folder_ + "form.oxf");
    // The name in capitals finds form.oxf, and a save under it must go to that file instead of
    // creating a second one. The checks need a file system that tells upper from lower case.
    ASSERT_GE(open("FORM.OXF"), 0);
    ASSERT_EQ(saveDocument(document_, folder_ + "FORM.OXF"), 0);
    EXPECT_FALSE(std::filesystem::exists(folder_ + "FORM.OXF"));
    ASSERT_EQ(saveDocument(document_, folder_ + "Form.oxf"), 0);
    EXPECT_TRUE(std::filesystem::exists(folder_ + "Form.oxf")) << "another name, another file";
}

TEST_F(FormFile, OnlyFontsThatExistAreWritten) {
    sampleForm(801).save(folder_ + "form.oxf");
    ASSERT_GE(open("form.oxf"), 0);
    // The document has no font 99. The count of 2 also shows that its first font, which is on no
    // page, is left out.
    document_.pages.usedFonts.insert(document_.pages.usedFonts.begin(), 99);
    ASSERT_EQ(saveDocument(document_, folder_ + "form.oxf"), 0);
    EXPECT_EQ(form_.header.fontCount, 2);
    EXPECT_EQ(open("form.oxf"), 0);
    EXPECT_EQ(texts(1), std::string(40, 'a') + '/' + test::sjis("ＭＳ 明朝") + ' ' +
                            std::string(40, 'a') + "/Arial ");
}

TEST_F(FormFile, WhatCannotBeReadLeavesTheOpenForm) {
    const std::string good = sampleForm(801).bytes();
    std::ofstream(folder_ + "form.oxf", std::ios::binary) << good;
    ASSERT_GE(open("form.oxf"), 0);
    // The edit on page 2 is in memory alone, so a failed open that disturbed the sections would
    // lose it.
    changePage(document_, 2);
    form_.section().record<TextRecord>(TEXT, 0)->angle = 45;
    struct Case {
        std::size_t at;
        std::int32_t value;
        std::int32_t result;
    };
    // Each case overwrites four bytes of a good form: 4 is in the header, 636 and 640 are offset
    // and length of the first page entry, and 636 + 176 + 84 = 896 is where page 1 begins.
    for (auto [at, value, result] : {Case{4, 1, kReadVersionOrCheckValue},
                                     {636, 1 << 30, kReadDirectory},  // a page outside the file
                                     {640, 0, kReadDirectory},        // a page "in memory"
                                     {636 + 4 * 44 + 2 * 42, -1, kReadCopyOrFirstPage}}) {
        std::string file = good;
        std::memcpy(file.data() + at, &value, 4);
        std::ofstream(folder_ + "bad.oxf", std::ios::binary) << file;
        EXPECT_EQ(open("bad.oxf"), result) << at;
    }
    // The two fonts take 84 bytes, of which only 50 are left.
    std::ofstream(folder_ + "bad.oxf", std::ios::binary) << good.substr(0, 636 + 4 * 44 + 50);
    EXPECT_EQ(open("bad.oxf"), kReadFontTable);
    EXPECT_EQ(open("missing.oxf"), kReadCopyOrFirstPage);
    EXPECT_LT(open("work"), 0);  // the document's own
    // Saving through this link would replace the work file that the pages are being read from.
    std::filesystem::create_symlink("work", folder_ + "link");
    EXPECT_EQ(saveDocument(document_, folder_ + "link"), kWriteCreate);

    // The form that was open still is, with what was edited, and can be saved.
    EXPECT_EQ(form_.currentPage, 2);
    EXPECT_EQ(form_.section().record<TextRecord>(TEXT, 0)->angle, 45);
    ASSERT_EQ(saveDocument(document_, folder_ + "open.oxf"), 0);
    ASSERT_EQ(open("open.oxf"), 0);
    for (int i = 0; i < 4; ++i) EXPECT_EQ(texts(i + 1)[0], letter(i)[0]);
    changePage(document_, 2);
    EXPECT_EQ(form_.section().record<TextRecord>(TEXT, 0)->angle, 45);

    sampleForm(801).save(folder_ + "locked.oxf");
    chmod((folder_ + "locked.oxf").c_str(), 0444);
    bool readOnly = false;
    EXPECT_GE(openDocument(document_, folder_ + "locked.oxf", readOnly), 0);
    EXPECT_TRUE(readOnly);
}

TEST_F(FormFile, GridColumnFontsFollowTheMerge) {
    FormWriter form;
    form.addFont("ＭＳ 明朝", 0);
    // The fields from 3 to 39 hold their own position, so a shifted one shows. Those at 20 and 30
    // are font numbers, four digits wide.
    std::string parameters = "G\t2\t1";
    for (int i = 3; i < 40; ++i)
        parameters.append("\t").append(i == 20 || i == 30 ? "0000" : std::to_string(i));
    form.addPage().grid(0, 0, 10, 10, -1, 105, parameters);
    form.save(folder_ + "form.oxf");
    ASSERT_GE(open("form.oxf"), 0);
    // Font 0 of the form is 1 in the document, so 0000 becomes 0001 and the length stays. Two
    // columns name the font, but it is listed as used once.
    EXPECT_EQ(form_.section().text(GRID, 0).size(), parameters.size());
    EXPECT_NE(form_.section().text(GRID, 0).find("\t19\t0001\t21"), std::string::npos);
    EXPECT_EQ(document_.pages.usedFonts, std::vector<std::int32_t>{1});

    // Another program wrote shorter numbers, and left no room for longer ones.
    constexpr std::size_t kLongest = 32767;
    // The font at 20 shrinks to one digit, then the padding behind the first G brings the text to
    // exactly 32767 characters.
    parameters.replace(parameters.find("\t0000\t"), 6, "\t0\t");
    parameters.insert(1, kLongest - parameters.size(), 'G');
    FormWriter full;
    full.addFont("ＭＳ 明朝", 0);
    full.addPage().grid(0, 0, 10, 10, -1, 105, parameters);
    full.save(folder_ + "full.oxf");
    bool readOnly = false;
    ASSERT_GE(openDocument(document_, folder_ + "full.oxf", readOnly), 0);
    EXPECT_TRUE(readOnly);
}

TEST_F(FormFile, PagesAreInsertedCopiedMovedAndDeleted) {
    sampleForm(801).save(folder_ + "form.oxf");
    ASSERT_GE(open("form.oxf"), 0);
    // Gives one letter for each page and a dash for one without text. It walks through all pages
    // and leaves the last one current.
    const auto order = [&] {
        std::string all;
        for (std::int32_t i = 1; i <= static_cast<std::int32_t>(form_.directory.size()); ++i) {
            const std::string text = texts(i);
            all += text.empty() ? '-' : text[0];
        }
        return all;
    };
    EXPECT_EQ(order(), "abcd");
    // Nothing can be inserted before the first page, while 5 is one past the last and appends. The
    // new page takes the settings of page 4, hence 103.
    EXPECT_EQ(insertPage(document_, 1), -1);
    EXPECT_EQ(insertPage(document_, 5), 0);
    EXPECT_EQ(form_.section().header.labelHeight, 103);
    EXPECT_EQ(order(), "abcd-");
    EXPECT_EQ(copyPage(document_, 2), 0);
    EXPECT_EQ(form_.currentPage, 3);
    EXPECT_STREQ(form_.directory[2].pageKey, "page 2");
    EXPECT_EQ(order(), "abbcd-");
    // The two pages change places and those between stay: a and c are exchanged.
    EXPECT_EQ(movePage(document_, 1, 4), 0);
    EXPECT_EQ(order(), "cbbad-");
    // Page 6 is the last, so page 5 becomes current; when page 1 goes, the next one moves up to
    // its number.
    EXPECT_EQ(deletePage(document_, 6), 5);
    EXPECT_EQ(deletePage(document_, 1), 1);
    EXPECT_EQ(order(), "bbad");
    const auto size = platform::fileLength(document_.pages.workFilePath);
    // Four pages share two slots, so each round stores pages and loads others.
    for (int i = 0; i < 10; ++i) EXPECT_EQ(order(), "bbad");
    EXPECT_EQ(platform::fileLength(document_.pages.workFilePath), size);  // gaps are used again
    while (form_.directory.size() > 1) EXPECT_EQ(deletePage(document_, 1), 1);
    // The last remaining page cannot be deleted.
    EXPECT_EQ(deletePage(document_, 1), -1);
}

// A font travels as five fields, first its number and then its face, each ended by a comma.
TEST(FontInfo, TravelsAsText) {
    FormModel form;
    std::vector<FontChange> changes;
    const auto changed = [&] {
        std::vector<std::pair<int, int>> pairs;
        for (const auto& [listed, own] : changes) pairs.emplace_back(listed, own);
        return pairs;
    };
    using Pairs = std::vector<std::pair<int, int>>;
    EXPECT_EQ(checkFontInfo(form, "3,Arial,1,34,0,4,Times,1,18,0,", changes), 2);
    EXPECT_EQ(changed(), (Pairs{{3, 0}, {4, 1}}));
    // Arial already has number 0 here and needs no change, so only 7 to 1 is listed. The pairs of
    // the earlier call are gone.
    EXPECT_EQ(checkFontInfo(form, "0,Arial,1,34,0,7,Times,1,18,0,", changes), 0);
    EXPECT_EQ(changed(), (Pairs{{7, 1}}));
    std::int32_t written = 0;
    // The fonts come in the order asked for; 9 is unknown to the form and is neither written nor
    // counted.
    EXPECT_EQ(fontInfo(form, {1, 9, 0}, written), "1,Times,1,18,0,0,Arial,1,34,0,");
    EXPECT_EQ(written, 2);
}

}  // namespace
}  // namespace ox
