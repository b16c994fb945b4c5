/*
 * Runs Settings against real INI files in a temporary folder. The fixture points Qt's user and
 * machine paths there before a test makes its first Settings, and most results are checked through
 * a fresh Settings, which reads the file again instead of answering from memory.
 */
#include "designer/document/settings.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QSettings>

#include "designer/document/recent_files.h"
#include "designer/document/setting_keys.h"
#include "tests/support/full_disk.h"
#include "tests/support/temp_folder.h"

namespace designer {
namespace {

struct SettingsTest : testing::Test {
    SettingsTest() {
        // setPath() holds for the whole process and not for settings objects that already exist,
        // so it has to come before any Settings of the test.
        QSettings::setPath(QSettings::IniFormat, QSettings::UserScope, path("user"));
        QSettings::setPath(QSettings::IniFormat, QSettings::SystemScope, path("machine"));
    }
    QString path(const char* name) const {
        return QString::fromStdString(folder.path()) + "/" + name;
    }
    QByteArray content() const {
        QFile file(path("user/oxelreport/OxelReport101.ini"));
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
    void write(const char* scope, const QByteArray& text) const {
        QDir().mkpath(path(scope) + "/oxelreport");
        QFile file(path(scope) + "/oxelreport/OxelReport101.ini");
        // ASSERT_TRUE leaves only this helper, not the test that called it, and needs a function
        // that returns void.
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(text);
    }
    const ox::test::TempFolder folder;
};

TEST_F(SettingsTest, AreATextFileOverThoseOfTheMachine) {
    write("machine", "[Startup]\nPaperSize=4\nGridDraw=0\n");
    write("user", "[Startup]\nPaperSize=3\nDispRuler=7\nFontSize=large\nOther=kept\n");
    Settings settings;
    // PaperSize stands in both files and the user's 3 wins over 4; GridDraw comes from the machine
    // alone and beats its preset of true.
    EXPECT_EQ(settings.get(keys::kPaperSize), 3);
    EXPECT_FALSE(settings.get(keys::kGridDraw));
    EXPECT_TRUE(settings.get(keys::kDispRuler));  // any number but 0
    EXPECT_EQ(settings.get(keys::kFontSize), 120);
    EXPECT_EQ(settings.get(keys::kSurrogateFont), "*,SimSun-ExtB");
    settings.set(keys::kDispStatus, true);  // as it is: not written
    settings.set(keys::kDispField, true);
    settings.set(keys::kImageDir, QStringLiteral("/home/帳票, 2026"));
    ASSERT_TRUE(settings.save());
    const QByteArray text = content();
    // No key is named Other. It survives because a save starts from a copy of the file.
    EXPECT_TRUE(text.contains("DispField=-1\n") && text.contains("Other=kept\n"));
    EXPECT_EQ(Settings().get(keys::kImageDir), "/home/帳票, 2026");
}

TEST_F(SettingsTest, ADamagedFileIsMendedByTheNextSave) {
    write("user", "no section\n[Startup\n\1\xFF\xFE=\n[Startup]\nPaperSize=3\n%%%\n");
    Settings settings;
    EXPECT_EQ(settings.get(keys::kFontSize), 120);
    settings.set(keys::kFontSize, 90);
    ASSERT_TRUE(settings.save());
    EXPECT_EQ(Settings().get(keys::kFontSize), 90);
    // PaperSize was not set here, so its 3 has to come through the save from between the damaged
    // lines.
    EXPECT_EQ(Settings().get(keys::kPaperSize), 3);
}

TEST_F(SettingsTest, OfTwoDesignersBothKeepTheirChanges) {
    Settings one;
    Settings two;
    one.set(keys::kPaperSize, 3);
    two.set(keys::kFontSize, 90);
    // Both read before either saved, so two knows nothing of the 3. It stays because the second
    // save merges into the file that the first one left.
    ASSERT_TRUE(one.save() && two.save());
    EXPECT_EQ(Settings().get(keys::kPaperSize), 3);
    EXPECT_EQ(Settings().get(keys::kFontSize), 90);
}

TEST_F(SettingsTest, ACrashAtTheStartCostsNoSettings) {
    Settings first;
    first.set(keys::kPaperSize, 3);
    ASSERT_TRUE(first.save());
    first.setStarting(true);
    // Stands for the next start, after one that never called setStarting(false).
    Settings second;
    EXPECT_TRUE(second.lastStartFailed());
    EXPECT_EQ(second.get(keys::kPaperSize), 3);
    second.setStarting(false);
    EXPECT_FALSE(Settings().lastStartFailed());
}

TEST_F(SettingsTest, AFullDiskLeavesTheOldFile) {
    Settings settings;
    for (int i = 0; i < 32; ++i) settings.set(keys::kColorPalette, QString::number(i), i);
    ASSERT_TRUE(settings.save());
    const QByteArray before = content();
    settings.set(keys::kPaperSize, 3);
    {
        const ox::test::FullDisk full(100);
        EXPECT_FALSE(settings.save());
    }
    EXPECT_EQ(content(), before);
    // Nothing is set again: the failed save left PaperSize among the changes.
    ASSERT_TRUE(settings.save());
    EXPECT_EQ(Settings().get(keys::kPaperSize), 3);
}

TEST_F(SettingsTest, RecentFilesAreSixWithoutDoubles) {
    Settings settings;
    RecentFiles recent(settings, keys::kGlbLastFiles);
    for (const char* name : {"a", "b", "c", "d", "e", "f", "g", "d"}) recent.add(name);
    // The seventh name, g, pushes out a; the second d moves to the front instead of standing
    // twice.
    EXPECT_EQ(recent.list(), (QStringList{"d", "g", "f", "e", "c", "b"}));
}

}  // namespace
}  // namespace designer
