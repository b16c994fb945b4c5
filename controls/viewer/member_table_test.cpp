// The published members of the viewer. Hosts find them by these names and numbers.
#include <gtest/gtest.h>

#include <map>

#include <QMetaProperty>

#include "include/oxrvw101.h"

namespace {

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
    for (int i = info.classInfoOffset(); i < info.classInfoCount(); ++i)
        members[info.classInfo(i).name()] = std::atoi(info.classInfo(i).value());
    EXPECT_EQ(members, kMembers);
    std::string saved;
    for (int i = info.propertyOffset(); i < info.propertyCount(); ++i)
        if (info.property(i).isStored()) saved += std::string(info.property(i).name()) + ' ';
    EXPECT_EQ(saved, kSaved);
}

}  // namespace
