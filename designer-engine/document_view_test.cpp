#include "designer-engine/document_view.h"

#include <gtest/gtest.h>

#include "designer-engine/document_pages.h"
#include "engine/output/context.h"

namespace ox {
namespace {

constexpr PageParameters kPage{5, 1, 11906, 16838, 10000, 15000, 720, 360, 5669, 5669, 1, 1};

TEST(DesignerDocument, StartsAsOneEmptyPage) {
    OutputContext context;
    FormDocument document(context);
    EXPECT_EQ(document.form.header.version, 801);
    EXPECT_EQ(document.form.currentPage, 1);
    EXPECT_EQ(document.form.directory.size(), 1u);
    EXPECT_EQ(document.designer.undo.capacity(), 2730);
    document.designer.undo.setBufferBytes(5 << 20);
    EXPECT_EQ(document.designer.undo.capacity(), 13653);
    EXPECT_EQ(deletePage(document, 1), -1);
}

TEST(DesignerDocument, PlacesThePageInItsView) {
    OutputContext context;
    FormDocument document(context);
    DesignerView view;
    view.zoom = 200;
    view.dpi = 120;
    setDesignerView(document, view);  // without a device yet
    ASSERT_EQ(setDesignerPage(document, {kPage, "key", "", {}, ""}), 0);
    EXPECT_EQ(document.view.scrollX, -1440);
    EXPECT_EQ(document.view.scrollY, -720);
    EXPECT_EQ(document.view.unitsPerPixel(), 1200);
    EXPECT_STREQ(document.form.directory[0].pageKey, "key");

    document.form.header.version = kVariableFormVersion;
    LabelLayout section;
    section.across = 3;
    section.height = 5000;
    ASSERT_EQ(setDesignerPage(document, {kPage, "", "name", section, "query"}), 0);
    EXPECT_EQ(document.view.scrollY, 0);
    EXPECT_EQ(document.view.originX, -1440);
    EXPECT_EQ(designerPage(document)->labels.height, 5000);
    EXPECT_EQ(designerPage(document)->labels.across, 0);
    EXPECT_STREQ(document.form.section().header.sectionName, "");
}

TEST(DesignerDocument, CutsTextsBetweenCharacters) {
    OutputContext context;
    FormDocument document(context);
    DesignerSettings settings;
    settings.title = "x" + std::string(20, '\x82');  // lead bytes pair up
    settings.passwordCheck = 7;
    setDesignerSettings(document, settings);
    EXPECT_EQ(std::string(document.form.header.title).size(), 21u);
    settings.title = "x" + std::string(40, '\x82');
    setDesignerSettings(document, settings);
    EXPECT_EQ(std::string(document.form.header.title).size(), 31u);

    document.clear();
    EXPECT_STREQ(document.form.header.title, "");
    EXPECT_EQ(document.form.header.passwordCheck, 7);
}

TEST(DesignerDocument, TakesOneEra) {
    OutputContext context;
    FormDocument document(context);
    EXPECT_EQ(setDesignerMarks(document, 1, std::string(18, 'e')), 0);
    EXPECT_EQ(setDesignerMarks(document, 1, std::string(17, 'f')), -1);
    EXPECT_EQ(setDesignerMarks(document, 0, ""), 0);
    EXPECT_EQ(context.masks.eras, std::vector<std::string>{std::string(18, 'e')});
}

TEST(DesignerDocument, CompactsItsPage) {
    OutputContext context;
    FormDocument document(context);
    SectionSlot& section = document.form.section();
    section.resize(LINE2, 3);
    section.resize(DRAW_LIST, 2);
    section.drawListUsed = 1;
    for (int i : {1, 2}) section.place<Line2Record>(LINE2, i)->valid = 1;
    section.records<DRAW_LIST>()[0] = {1, LINE2, 0, 0, 0, 2};
    EXPECT_EQ(compactPage(document), -1);  // line 1 is in use but never drawn
    EXPECT_EQ(section.count(LINE2), 3);

    section.place<Line2Record>(LINE2, 1)->valid = 0;
    document.designer.selectedKind = LINE2;
    document.designer.selectedIndex = 2;
    document.designer.undo.add({});
    EXPECT_EQ(compactPage(document), 0);
    EXPECT_EQ(section.count(LINE2), 1);
    EXPECT_EQ(section.drawList()[0].nptr, 0);
    EXPECT_EQ(document.designer.selectedIndex, 0);
    EXPECT_EQ(document.designer.undo.last(), nullptr);
}

}  // namespace
}  // namespace ox
