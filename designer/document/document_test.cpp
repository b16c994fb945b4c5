#include "designer/document/document.h"

#include <gtest/gtest.h>

#include <QSettings>

#include "designer/document/setting_keys.h"
#include "designer/document/test_questions.h"
#include "include/oxedit101.h"
#include "tests/support/temp_folder.h"

namespace designer {
namespace {

struct DocumentTest : testing::Test {
    DocumentTest() {
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, folder("settings"));
        settings.emplace();
        settings->set(keys::kWorkDirectory, folder("work"));
        document.emplace(*settings, questions);
        EXPECT_TRUE(document->start());
    }
    QString folder(const char* name) const {
        return QString::fromStdString(place.path()) + "/" + name;
    }
    void addBox(int x = 1000) {
        EXPECT_EQ(document->edit([&](std::int32_t form, bool) {
            BoxInfo box{x, 1000, 2000, 1000, 1, 2, 0, 0, 0, 0, 0xFFFFFF, 0, 0, 0};
            ExtendedDrawAttributes look{};
            look.gradColors = 1;
            return blyBoxPutInfo(form, &box, &look);
        }),
                  0);
    }

    const ox::test::TempFolder place;
    TestQuestions questions;
    std::optional<Settings> settings;
    std::optional<Document> document;
};

TEST_F(DocumentTest, OpensTurnsEditsAndSaves) {
    ASSERT_TRUE(document->openForm("samples/forms/invoice.oxf"))
        << questions.told.join("\n").toStdString();
    EXPECT_FALSE(document->isModified());
    const int pages = document->pageCount();
    ASSERT_TRUE(document->insertPage());
    EXPECT_EQ(document->pageCount(), pages + 1);
    EXPECT_EQ(document->page(), 2);
    addBox();
    ASSERT_TRUE(document->turnPage(1));
    ASSERT_TRUE(document->turnPage(2));
    EXPECT_TRUE(document->isModified());
    ASSERT_TRUE(document->saveAs(folder("new.oxf")));
    EXPECT_FALSE(document->isModified());
    ASSERT_TRUE(document->openForm(folder("new.oxf")));
    EXPECT_EQ(document->pageCount(), pages + 1);
    EXPECT_EQ(questions.told, QStringList());
    EXPECT_GT(document->fonts().model()->rowCount(), 0);
}

}  // namespace
}  // namespace designer
