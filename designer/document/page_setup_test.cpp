/*
 * Checks that page setups survive the way from twips to texts and back, and that files of label
 * kinds lose nothing. The first tests work on PageSetup alone: they start from an upright A4 or an
 * empty setup, change texts and read a page back. The later ones send such pages through
 * LabelKinds and compare the bytes of the file, or what is left after two writers. Files and
 * settings come from the fixture, so each test works in paths given by at().
 */
#include "designer/document/page_setup.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>

#include "designer/document/label_kinds.h"
#include "designer/document/paper.h"
#include "designer/document/test_document.h"
#include "designer/document/text_bytes.h"

namespace designer {
namespace {

class PageSetupTest : public TestDocument {
  protected:
    // Its margins come from the settings, as they do for a user who chooses this paper.
    PageSettings a4() const {
        PageSettings page;
        setStandardPaper(page, 5, false, *settings);
        return page;
    }
    QString write(const char* name, const QByteArray& content) const {
        QFile file(at(name));
        EXPECT_TRUE(file.open(QFile::WriteOnly));
        file.write(content);
        // The content is complete for the caller, since the file is closed when it goes out of
        // scope here.
        return file.fileName();
    }
    static QByteArray read(const QString& path) {
        QFile file(path);
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        return file.readAll();
    }
};

// The right margin shows as 10.2, a rounded value. Reading it back must still give an equal page,
// which works only through the remembered twips.
TEST_F(PageSetupTest, WhatIsNotTouchedKeepsItsTwips) {
    const PageSettings before = a4();
    PageSetup setup = shownSetup(before);
    EXPECT_EQ(setup.size[0], "210.0");
    EXPECT_EQ(setup.margins[PageSetup::kRight], "10.2");
    PageSettings page = before;
    EXPECT_EQ(setup.readPaper(page, PageSetup::kLeastSide), "");
    EXPECT_EQ(setup.readLabels(page), "");
    EXPECT_EQ(page, before);
    setup.margins[PageSetup::kLeft] = "12";
    EXPECT_EQ(setup.readPaper(page, PageSetup::kLeastSide), "");
    // 12 mm are 680.3 twips, so 680. Only the horizontal axis is converted again; its width of
    // 210.0 mm comes out as 11906 once more.
    EXPECT_EQ(page.margin, QPoint(680, before.margin.y()));
    EXPECT_EQ(page.paper, QSize(11906, before.paper.height()));
}

TEST_F(PageSetupTest, SidesHaveLimits) {
    struct Case {
        int unit;
        const char* side;
        int least;
        bool fits;
    };
    // Pairs on both sides of a limit. 11.99 mm is 679.75 twips and rounds up to 680, 11.98 mm
    // gives 679. In inches, 0.472 is 679.68 and 0.471 only 678.24. An empty text counts as 0.
    for (const auto& [unit, side, least, fits] : {Case{PageSetup::kMm, "11.99", 680, true},
                                                  {PageSetup::kMm, "11.98", 680, false},
                                                  {PageSetup::kMm, "1000.76", 680, true},
                                                  {PageSetup::kMm, "1000.77", 680, false},
                                                  {PageSetup::kMm, "25.4", 1440, true},
                                                  {PageSetup::kMm, "25.39", 1440, false},
                                                  {PageSetup::kInch, "0.472", 680, true},
                                                  {PageSetup::kInch, "0.471", 680, false},
                                                  {PageSetup::kInch, "39.4", 680, true},
                                                  {PageSetup::kInch, "39.41", 680, false},
                                                  {PageSetup::kInch, "210", 680, false},
                                                  {PageSetup::kMm, "", 680, false}}) {
        // Nothing was shown in this setup, so all texts are converted. With empty margins the area
        // equals the paper, and the paper is reported first.
        PageSetup setup;
        setup.unit = unit;
        setup.size = {side, side};
        PageSettings page;
        EXPECT_EQ(setup.readPaper(page, least), fits ? "" : "用紙サイズエラー") << side;
    }
    // Without margins behind it, the rounded area still fits: 5.29 + 251.71 mm.
    PageSetup setup = shownSetup(a4());
    // Margins from 0 to 19.9 mm in steps of a tenth, with none behind, so that rounding has no
    // room to hide in.
    for (int margin = 0; margin < 200; ++margin) {
        setup.margins = {QString::number(margin / 10.0), QString::number(margin / 10.0), "0", "0"};
        PageSettings page;
        EXPECT_EQ(setup.readPaper(page, PageSetup::kLeastSide), "") << margin;
    }
}

TEST_F(PageSetupTest, PapersBringUnitAndMargins) {
    // In hundredths of an inch and landscape: 9.5 by 5.5 with an area of 8.5 by 5.
    const std::vector<FreeSize> sizes = {{"伝票", false, true, {950, 550}, {50, 25}, {850, 500}}};
    setFreeSizes(*settings, sizes);
    PageSetup setup = shownSetup(a4());
    setup.choosePaper(9, *settings);
    EXPECT_EQ(setup.unit, PageSetup::kInch);
    EXPECT_EQ(setup.size[0], "15.0");
    EXPECT_EQ(setup.margins[PageSetup::kLeft], "0.4");
    setup.choosePaper(10, *settings);
    EXPECT_EQ(setup.unit, PageSetup::kInch);
    setup.choosePaper(5, *settings);
    // The setup began upright, so turning it has to load the paper again and put 297 across.
    setup.turn(2, *settings);
    EXPECT_EQ(setup.unit, PageSetup::kMm);
    EXPECT_EQ(setup.size[0], "297");
    EXPECT_EQ(setup.margins[PageSetup::kLeft], "10");
    setup.chooseFreeSize(0, *settings);
    EXPECT_EQ(setup.size[0], "9.5");
    EXPECT_EQ(setup.margins[PageSetup::kBottom], "0.25");
    PageSettings page;
    EXPECT_EQ(setup.readPaper(page, PageSetup::kLeastSide), "");
    // The setup holds the code for free sizes in millimetres; the inch code appears only when the
    // page is read.
    EXPECT_EQ(page.paperCode, kFreePaperInch);
    // Width 9.5 less 0.5 on either side is 8.5 inches, or 12240 twips; height 5.5 less 0.25 twice
    // is 5 inches, or 7200.
    EXPECT_EQ(page.area, QSize(12240, 7200));
}

TEST_F(PageSetupTest, LabelsGiveWay) {
    PageSetup setup = shownSetup(a4());
    setup.margins = {"10", "10", "10", "10"};
    setup.labelCount = {3, 1};
    setup.labelSize = {"70", "30"};
    // The large second gap must not matter: with one label down there is no gap to count.
    setup.labelGap = {"5", "99"};
    setup.fitLabels(0);
    EXPECT_EQ(setup.labelSize[0], "60.0");
    // Now 3 * 60 + 2 * 20 = 220 is again more than 190, which leaves 150 for three labels.
    setup.labelGap[0] = "20";
    setup.fitLabels(0);
    EXPECT_EQ(setup.labelSize[0], "50.0");
    setup.fitLabels(1);
    // Still without a decimal, because a label that fits is not written anew.
    EXPECT_EQ(setup.labelSize[1], "30");
}

TEST_F(PageSetupTest, LabelKindsAreLinesOfNumbers) {
    PageSetup setup = shownSetup(a4());
    setup.size = {"210", "297"};
    setup.margins = {"10", "21", "10", "21"};
    setup.labels = true;
    setup.labelCount = {2, 6};
    setup.labelSize = {"95", "42.5"};
    setup.labelGap = {"0", "0"};
    LabelKind kind;
    // Both calls may run in either order, as they fill different parts of the page. Joined, the
    // texts are empty only if neither found a fault.
    EXPECT_EQ(setup.readPaper(kind.page, PageSetup::kLeastSide) + setup.readLabels(kind.page), "");
    LabelKinds kinds(at("labels.txt"));
    kinds.add("宛名12面", kind);
    ASSERT_TRUE(kinds.save());
    // The lengths are in twips: paper, area, margins, label and gap, each across before down,
    // followed by the counts. 190 mm of area are 10772, a label of 42.5 mm is 2409.
    EXPECT_EQ(
        read(at("labels.txt")),
        toBytes("宛名12面,5,0,1,0,11906,16838,10772,14457,567,1191,5386,2409,0,0,2,6,-1\r\n"));
}

TEST_F(PageSetupTest, NoLabelKindIsLost) {
    const QByteArray whole =
        toBytes("良い,5,0,1,0,11906,16838,10772,14457,567,1191,5386,2409,0,0,2,6,-1");
    const QByteArray damaged = "\x81,x\xFF,3";
    const QByteArray cut = toBytes("途中,5,0,1");
    // One good line, one with bytes that cannot be read, an empty one, and one that breaks off
    // without a line end. Only the empty one has no name in the list.
    const QString path = write("labels.txt", whole + "\r\n" + damaged + "\r\n\r\n" + cut);
    LabelKinds first(path);
    LabelKinds second(path);
    ASSERT_EQ(first.names().size(), 3);
    EXPECT_TRUE(first.kind(0));
    EXPECT_FALSE(first.kind(1));
    EXPECT_FALSE(first.kind(2));
    // Both lists were read from the same file before either changed, so each knows only its own
    // changes.
    first.add("一", *first.kind(0));
    second.add("二", *second.kind(0));
    second.remove(0);
    ASSERT_TRUE(first.save());
    ASSERT_TRUE(second.save());  // another designer has written meanwhile
    const QByteArray numbers = whole.mid(whole.indexOf(',')) + "\r\n";
    // The second save keeps what the first one added and still removes its own line. The
    // unreadable lines return byte for byte, the empty one is gone, and the last gets its line
    // end.
    EXPECT_EQ(read(path),
              damaged + "\r\n" + cut + "\r\n" + toBytes("一") + numbers + toBytes("二") + numbers);

    QFile::setPermissions(path, QFile::ReadOwner);
    second.remove(0);
    EXPECT_FALSE(second.save());
    // A save that fails must leave the four lines in the file.
    EXPECT_EQ(LabelKinds(path).names().size(), 4);
    // Made by hand on this system.
    EXPECT_EQ(LabelKinds(write("utf8.txt", "葉書,1\n封筒,2\n")).names(),
              QStringList({"葉書", "封筒"}));
}

TEST_F(PageSetupTest, TheFirstStartBringsCommonSheets) {
    // Set before the sheets are provided, so that they are written below the test's own folder,
    // which is renamed later.
    qputenv("XDG_DATA_HOME", at("data").toUtf8());
    provideLabelKinds(*settings);
    const QString path = settings->get(keys::kLabelDefineFile);
    LabelKinds kinds(path);
    ASSERT_GE(kinds.names().size(), 10);
    for (int i = 0; i < kinds.names().size(); ++i) {
        SCOPED_TRACE(kinds.names()[i].toStdString());
        const auto kind = kinds.kind(i);
        ASSERT_TRUE(kind);
        // The labels lie on the paper as the dialogs want them.
        PageSetup setup;
        // Switched on by hand, as show() does not do it and readLabels() would skip its checks.
        setup.labels = true;
        setup.show(kind->page, kind->unit, 0);
        for (const int axis : {0, 1}) {
            const QString size = setup.labelSize[axis];
            setup.fitLabels(axis);
            // An unchanged text means that the labels fitted already.
            EXPECT_EQ(setup.labelSize[axis], size);
        }
        PageSettings page;
        EXPECT_EQ(setup.readPaper(page, 1440) + setup.readLabels(page), "");
        // Equal to the twip, although the texts are rounded, because none was touched.
        EXPECT_EQ(page.labels, kind->page.labels);
    }
    // The setting still names a path in the old folder; the sheets have to be found in the new
    // one.
    ASSERT_TRUE(QDir().rename(at("data"), at("moved")));
    qputenv("XDG_DATA_HOME", at("moved").toUtf8());
    EXPECT_EQ(LabelKinds(labelKindsFile(*settings)).names(), kinds.names());
    settings->set(keys::kLabelDefineFile, at("new.txt"));
    // A path of the user's own is taken as it is, even with no file there.
    EXPECT_EQ(labelKindsFile(*settings), at("new.txt"));
    settings->set(keys::kLabelDefineFile, path);

    ASSERT_TRUE(QFile::remove(labelKindsFile(*settings)));  // the user wants none
    // With the setting still naming a path, a second call must not write the sheets there again.
    provideLabelKinds(*settings);
    EXPECT_FALSE(QFile::exists(path));
}

}  // namespace
}  // namespace designer
