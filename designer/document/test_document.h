// A document for tests, with settings and work files of its own and a list of answers.
#pragma once

#include <gtest/gtest.h>

#include <QSettings>
#include <optional>

#include "designer/document/document.h"
#include "designer/document/setting_keys.h"
#include "designer/document/test_questions.h"
#include "include/oxedit101.h"
#include "tests/support/temp_folder.h"

namespace designer {

class TestDocument : public testing::Test {
  protected:
    TestDocument() {
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, at("settings"));
        settings.emplace();
        settings->set(keys::kWorkDirectory, at("work"));
        document.emplace(*settings, questions);
        EXPECT_TRUE(document->start()) << told();
    }

    QString at(const char* name) const {
        return QString::fromStdString(folder.path()) + "/" + name;
    }
    std::string told() const { return questions.told.join('\n').toStdString(); }

    // A box of 2000 × 1000 twips, which is selected then. Without a filling it is a frame.
    std::int32_t addBox(int x, int y = 1000, bool filled = false) {
        return document->edit([&](std::int32_t form, bool) {
            BoxInfo box{x, y, 2000, 1000, 1, 2, filled, 0, 0, 0, 0xFFFFFF, 0, 0, 0};
            ExtendedDrawAttributes look{};
            look.gradColors = 1;
            return blyBoxPutInfo(form, &box, &look);
        });
    }
    int selectAll() {
        return document->select([](std::int32_t form) {
            std::int32_t kind = 0;
            return blyObjectsSelectAll(form, &kind);
        });
    }

    const ox::test::TempFolder folder;
    TestQuestions questions;
    std::optional<Settings> settings;
    std::optional<Document> document;
};

}  // namespace designer
