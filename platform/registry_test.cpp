#include "platform/registry.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "tests/support/temp_folder.h"
namespace platform::inline oxlayer {
namespace {

constexpr char kService[] = "Software\\Oxel\\OxrSvc";

class Registry : public testing::Test {
  protected:
    Registry() { ::setenv("OXELREPORT_SETTINGS", path.c_str(), 1); }
    ~Registry() override { ::unsetenv("OXELREPORT_SETTINGS"); }
    std::string text() const {
        std::ostringstream all;
        all << std::ifstream(path).rdbuf();
        return all.str();
    }

    const ox::test::TempFolder temp;
    const std::string path = temp.path() + "/new/settings.ini";
};

TEST_F(Registry, ValuesAreWrittenBesideWhatPeopleWroteThemselves) {
    EXPECT_FALSE(registryValue(HKEY_LOCAL_MACHINE, kService, "MemSize"));
    ASSERT_TRUE(setRegistryValue(HKEY_LOCAL_MACHINE, kService, "MemSize", "4"));
    std::ofstream(path) << "# Ours\n[HKEY_LOCAL_MACHINE\\software\\oxel\\oxrsvc]\nmemsize = 4\n\n"
                           "[Printing]\nFolder=/srv/pdf";
    EXPECT_EQ(registryValue(HKEY_LOCAL_MACHINE, kService, "MemSize"), "4");
    ASSERT_TRUE(setRegistryValue(HKEY_LOCAL_MACHINE, kService, "MemSize", "16"));
    ASSERT_TRUE(setRegistryValue(HKEY_LOCAL_MACHINE, kService, "MaxRdfNum", "50"));
    EXPECT_EQ(text(),
              "# Ours\n[HKEY_LOCAL_MACHINE\\software\\oxel\\oxrsvc]\nMemSize=16\nMaxRdfNum=50\n\n"
              "[Printing]\nFolder=/srv/pdf\n");
    EXPECT_EQ(registryValue(HKEY_LOCAL_MACHINE, kService, "maxrdfnum"), "50");
    EXPECT_FALSE(registryValue(HKEY_CURRENT_USER, kService, "MemSize"));
}

TEST_F(Registry, AValueCannotBringLinesOfItsOwn) {
    EXPECT_FALSE(setRegistryValue(HKEY_CURRENT_USER, "A", "B", "1\n[Printing]"));
    EXPECT_FALSE(std::filesystem::exists(path));
}

}  // namespace
}  // namespace platform::inline oxlayer
