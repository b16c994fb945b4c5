// The published members of the viewer. Hosts find them by these names and numbers.
#include <map>

#include <QDataStream>
#include <QLabel>
#include <QMetaProperty>

#include "controls/viewer/test_viewer.h"
#include "tests/support/print_service.h"

namespace ox::test {
namespace {

// Compared as a whole with what the class declares, so a member that is missing, added or
// renumbered fails the test. A map sorts by name, which makes the order of the entries here and in
// the class irrelevant. The numbers have gaps, at 29 and 40; closing them would renumber members
// that hosts already call.
const std::map<std::string, int> kMembers = {
    {"FileName", 1},
    {"Page", 2},
    {"MaxPage", 3},
    {"DocName", 4},
    {"Scale", 5},
    {"PrinterDevMode", 6},
    {"PrinterName", 7},
    {"MinPage", 8},
    {"Copies", 9},
    {"LeftMargin", 10},
    {"TopMargin", 11},
    {"ToolBar", 12},
    {"DataFileName", 13},
    {"BorderStyle", 14},
    {"OuterColor", 15},
    {"Locked", 16},
    {"FieldFrame", 17},
    {"PopupMenu", 18},
    {"FormDrag", 19},
    {"Password", 20},
    {"ScaleValue", 21},
    {"Key", 22},
    {"PageCount", 23},
    {"LastDllError", 24},
    {"LastDllErrorMsg", 25},
    {"XmlData", 26},
    {"XmlError", 27},
    {"CharacterSet", 28},
    {"NextPage", 30},
    {"PageCopy", 31},
    {"PrintDialog", 32},
    {"PrintOut", 33},
    {"PrevPage", 34},
    {"SaveFile", 35},
    {"Show", 36},
    {"ShowFileDialog", 37},
    {"SaveFileName", 38},
    {"FieldData", 39},
    {"LabelNo", 41},
    {"LayoutTypes", 42},
    {"DocumentData", 43},
    {"OutDevice", 44},
    {"SetParam", 45},
    {"EmbedFont", 46},
    {"ReadyState", -525},
};

// In the order of the property stream.
constexpr char kSaved[] =
    "FileName Page MaxPage DocName Scale PrinterDevMode PrinterName MinPage Copies LeftMargin "
    "TopMargin ToolBar DataFileName BorderStyle OuterColor Locked FieldFrame PopupMenu FormDrag "
    "CharacterSet SaveFileName LayoutTypes OutDevice ReadyState ";

TEST(ViewerMembers, AreThePublishedOnes) {
    const QMetaObject& info = COxrvw101Ctrl::staticMetaObject;
    std::map<std::string, int> members;
    // Starting at the offset leaves out what the base classes declare.
    for (int i = info.classInfoOffset(); i < info.classInfoCount(); ++i)
        members[info.classInfo(i).name()] = std::atoi(info.classInfo(i).value());
    EXPECT_EQ(members, kMembers);
    std::string saved;
    // Here the order counts, since the stream holds no names. A stored property adds its name and
    // a blank, which is why kSaved ends in a blank too.
    for (int i = info.propertyOffset(); i < info.propertyCount(); ++i)
        if (info.property(i).isStored()) saved += std::string(info.property(i).name()) + ' ';
    EXPECT_EQ(saved, kSaved);
}

// As a host has stored them: a version, and a type before each value.
TEST_F(ViewerControl, ShowsAndPrintsAsItsStoredPropertiesSay) {
    makePages(OX_KIND_REPORT, "order.rdf", 4);
    QByteArray stream;
    QDataStream out(&stream, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    out << std::uint32_t{0x900};
    const auto number = [&](std::int32_t value) { out << std::uint16_t{3} << value; };
    const auto text = [&](const QString& value) {
        // The length is in bytes and includes the closing zero: "monthly" has 7 characters, so 16
        // is written, followed by 8 units of two bytes.
        out << std::uint16_t{8} << std::uint32_t(value.size() + 1) * 2;
        for (const QChar unit : value + QChar()) out << std::uint16_t{unit.unicode()};
    };
    text(name("order.rdf"));
    for (const int value : {2, 3}) number(value);  // Page, MaxPage
    text("monthly");
    number(50);  // Scale
    for (int i = 0; i < 2; ++i) text("");
    for (const int value : {2, 0, 0, 0, 1}) number(value);  // MinPage, Copies, ToolBar
    text("");
    for (const int value : {0, 0xFF, 0, 0, 0, 0, 0}) number(value);  // Locked is the third one
    text("");
    // LayoutTypes, OutDevice and ReadyState, with which kSaved ends as well.
    for (const int value : {1, 9, 4}) number(value);

    COxrvw101Ctrl viewer;
    // One byte short, the last number cannot be read. The load fails and FileName stays empty,
    // although it stood whole at the start of the stream: what was read before the break is not
    // taken over.
    EXPECT_FALSE(viewer.loadProperties(stream.chopped(1)));
    EXPECT_EQ(viewer.FileName(), "");
    ASSERT_TRUE(viewer.loadProperties(stream));
    // The stored 0 lies below the range of setCopies. The value from before stays, and the load as
    // a whole still succeeds.
    EXPECT_EQ(viewer.Copies(), 1) << "0 is refused";
    viewer.resize(900, 700);
    viewer.show();
    ASSERT_EQ(viewer.Show(), 0) << viewer.errorDescription().toStdString();
    EXPECT_EQ(viewer.findChild<QLabel*>("PageCounter")->text(), "    2/  4");
    EXPECT_EQ(viewer.findChild<QLabel*>("ScaleBox")->text(), "50%");
    EXPECT_EQ(viewer.FieldData("quantity"), "2");
    EXPECT_EQ(viewer.PrintOut(), 0) << viewer.errorDescription().toStdString();
    const std::string printed = path("printed/monthly.pdf");
    // MinPage 2 and MaxPage 3 select two of the four pages, and DocName gives the file its name.
    EXPECT_EQ(outputOf("pdfinfo '" + printed + "' | awk '/^Pages/{printf $2}'"), "2");
}

}  // namespace
}  // namespace ox::test
