// The published members of the printing control. Hosts find them by these names and numbers.
#include <gtest/gtest.h>

#include <QMetaMethod>
#include <QMetaProperty>

#include "include/oxrlib101.h"

namespace {

// A row holds what a host relies on for one member. kind is tested in three ways: whether it
// equals "method", starts with "get" or ends with "put", so "get/put" counts as readable and
// writable and "put" as write-only. A property has one type name in types; a method has its
// argument types split by single blanks, or an empty text when it takes none.
struct Member {
    int id;
    const char* name;
    const char* kind;
    const char* types;  // of a property or of a method's arguments
    // Compared with the STORED flag of the property. In the row of a method it must be false,
    // since the list on the other side is gathered from properties.
    bool isSaved;
};
// The order counts as much as the contents: the test pairs row i with class info i and builds the
// list of saved names in row order. Ids are not positions, for they leap from 96 to 101, from 132
// to 140, from 144 to 150 and from 156 to 160. A new member therefore needs its row where its
// class info is declared, with the id that the class info carries.
constexpr Member kMembers[] = {
    {1, "AllJobInfo", "get", "QString", false},
    {2, "AllPrinterNames", "get", "QString", false},
    {3, "BackMode", "get/put", "int", true},
    {4, "Barcode", "get", "QString", false},
    {5, "BkColor", "get/put", "int", true},
    {6, "CharOverFlow", "get/put", "int", true},
    {7, "ColorMode", "get/put", "int", true},
    {8, "Copies", "get/put", "int", true},
    {9, "DocName", "get/put", "QString", true},
    {10, "DrawFormMode", "get/put", "int", true},
    {11, "FieldName", "get/put", "QString", true},
    {12, "FieldEx", "get", "int", false},
    {13, "FieldEy", "get", "int", false},
    {14, "FieldSx", "get", "int", false},
    {15, "FieldSy", "get", "int", false},
    {16, "FillPattern", "get/put", "int", true},
    {17, "FontAngle", "get/put", "int", true},
    {18, "FontBold", "get/put", "int", true},
    {19, "FontItalic", "get/put", "int", true},
    {20, "FontName", "get/put", "QString", true},
    {21, "FontScale", "get/put", "int", true},
    {22, "FontSize", "get/put", "int", true},
    {23, "FormComment", "get", "QString", false},
    {24, "FormCreator", "get", "QString", false},
    {25, "FormHeight", "get", "int", false},
    {26, "FormName", "get/put", "QString", true},
    {27, "FormOrient", "get", "int", false},
    {28, "FormPath", "get/put", "QString", true},
    {29, "FormScale", "get/put", "int", true},
    {30, "FormSize", "get", "int", false},
    {31, "FormTitle", "get", "QString", false},
    {32, "FormWidth", "get", "int", false},
    {33, "FrColor", "get/put", "int", true},
    {34, "FromPage", "get/put", "int", true},
    {35, "GridSeparator", "get/put", "QString", true},
    {36, "ImageFileName", "get/put", "QString", true},
    {37, "ImageHeight", "get/put", "int", true},
    {38, "ImagePath", "get/put", "QString", true},
    {39, "ImageWidth", "get/put", "int", true},
    {40, "JobId", "get/put", "int", false},
    {41, "JobInfo", "get", "QString", false},
    {42, "JobStatus", "get/put", "int", false},
    {43, "LastDllError", "get", "int", false},
    {44, "LastJobId", "get", "int", false},
    {45, "LeftMargin", "get/put", "int", true},
    {46, "LineStyle", "get/put", "int", true},
    {47, "LineWidth", "get/put", "int", true},
    {48, "MaxPage", "get/put", "int", true},
    {49, "MinPage", "get/put", "int", true},
    {50, "NumOverFlow", "get/put", "QString", true},
    {51, "OutDevice", "get/put", "int", true},
    {52, "OutFileName", "get/put", "QString", true},
    {53, "OutLine", "get/put", "int", true},
    {54, "PageKey", "get/put", "QString", true},
    {55, "PageNo", "get/put", "int", true},
    {56, "PrinterDevMode", "get/put", "QString", true},
    {57, "PrinterName", "get/put", "QString", true},
    {58, "PrnHdc", "get/put", "int", false},
    {59, "SetPrinter", "get/put", "int", true},
    {60, "Temporary", "get/put", "int", true},
    {61, "ToPage", "get/put", "int", true},
    {62, "TopMargin", "get/put", "int", true},
    {63, "WinHdc", "get/put", "int", false},
    {64, "Key", "method", "int QString", false},
    {65, "PageCount", "get", "int", false},
    {66, "FormXMargin", "get", "int", false},
    {67, "FormYMargin", "get", "int", false},
    {68, "PrinterXMargin", "get", "int", false},
    {69, "PrinterYMargin", "get", "int", false},
    {70, "FormQuery", "get", "QString", false},
    {71, "FieldQuery", "get", "QString", false},
    {72, "LabelPrint", "get", "int", false},
    {73, "LabelNo", "put", "int", false},
    {74, "LabelHNo", "get", "int", false},
    {75, "LabelVNo", "get", "int", false},
    {76, "LabelWidth", "get", "int", false},
    {77, "LabelHeight", "get", "int", false},
    {78, "LabelHGap", "get", "int", false},
    {79, "LabelVGap", "get", "int", false},
    {80, "FieldInfo", "get", "QString", false},
    {81, "PrintMode", "get/put", "int", true},
    {82, "PdfData", "get", "QByteArray", false},
    {83, "BookMark", "put", "QString", false},
    {84, "CharacterSet", "get/put", "int", true},
    {85, "GridCols", "get", "int", false},
    {86, "GridRows", "get", "int", false},
    {87, "PrinterError", "get", "int", false},
    {88, "SectionHeight", "get", "int", false},
    {89, "CurrentTop", "get/put", "int", false},
    {90, "DrawWidth", "get", "int", false},
    {91, "DrawHeight", "get", "int", false},
    {92, "SectionKey", "get/put", "QString", false},
    {93, "PrinterDefaultName", "get", "QString", false},
    {94, "Collate", "get/put", "int", true},
    {95, "AllowSelection", "get/put", "int", true},
    {96, "DocumentData", "get", "QByteArray", false},
    {101, "Abort", "method", "", false},
    {102, "DrawArc", "method", "int int int int int int int int int", false},
    {103, "DrawBarcode", "method", "int int int QString int int int int QString", false},
    {104, "DrawBox", "method", "int int int int int int", false},
    {105, "DrawEllipse", "method", "int int int int", false},
    {106, "DrawForm", "method", "", false},
    {107, "DrawGraph", "method", "int int int int int QString QString QString QString QString",
     false},
    {108, "DrawImage", "method", "int int int int int int QString", false},
    {109, "DrawLine", "method", "int int int int", false},
    {110, "DrawPolygon", "method", "int int QString", false},
    {111, "DrawText", "method", "int int int int int int int int int int int QString", false},
    {112, "End", "method", "", false},
    {113, "EndDoc", "method", "", false},
    {114, "NewPage", "method", "", false},
    {115, "RefreshProperties", "method", "", false},
    {116, "SetFieldBarcode", "method", "QString QString", false},
    {117, "SetFieldGraph", "method", "QString QString", false},
    {118, "SetFieldGrid", "method", "QString int QString", false},
    {119, "SetFieldImage", "method", "QString QString", false},
    {120, "SetFieldText", "method", "QString QString", false},
    {121, "Start", "method", "", false},
    {122, "StartDoc", "method", "", false},
    {123, "MakeDevFile", "method", "QString", false},
    {124, "AbortDoc", "method", "", false},
    {125, "SetFieldLong", "method", "QString int int", false},
    {126, "SetFieldString", "method", "QString int QString", false},
    {127, "SaveFile", "method", "", false},
    {128, "EmbedFont", "method", "QString", false},
    {129, "DrawSection", "method", "", false},
    {130, "DrawImageData", "method", "int int int int int int int QByteArray", false},
    {131, "SetFieldImageData", "method", "QString int QByteArray", false},
    {132, "SetParam", "method", "int QString", false},
    {140, "PrinterSpoolType", "get/put", "int", false},
    {141, "PrinterEnableDevq", "get/put", "int", false},
    {142, "PrinterDoCmpleteFirst", "get/put", "int", false},
    {143, "PrinterKeepPrintedJobs", "get/put", "int", false},
    {144, "PrinterEmfSpool", "get/put", "int", false},
    {150, "DocumentDataType", "get/put", "QString", false},
    {151, "PrinterServerName", "get", "QString", false},
    {152, "PrinterProcessorName", "get/put", "QString", false},
    {153, "PrinterDataType", "get/put", "QString", false},
    {154, "PrinterAllServerName", "get", "QString", false},
    {155, "PrinterAllProcName", "get", "QString", false},
    {156, "PrinterAllDataType", "get", "QString", false},
    {160, "JpegQuality", "get/put", "int", false},
    {161, "JpegProgressive", "get/put", "int", false},
    {162, "TiffCompression", "get/put", "int", false},
    {163, "TempPathName", "get/put", "QString", false},
    {164, "XpsDriverName", "get/put", "QString", false},
};

// Three sources must agree: the class infos, which give name and id, the properties and methods
// that the meta-object knows, and the table. A class info without a row is caught by the count,
// and a saved property without one by the last comparison.
TEST(PrintingMembers, AreThePublishedOnes) {
    // The static meta-object describes the class itself, so no control has to be created.
    const QMetaObject& info = COxrlib101Ctl::staticMetaObject;
    // Must stop the test on a mismatch, because the loop runs to the count of class infos and
    // would read past the end of kMembers if that were larger.
    ASSERT_EQ(info.classInfoCount(), int(std::size(kMembers)));
    std::string saved, expected;
    for (int i = 0; i < info.classInfoCount(); ++i) {
        const Member& member = kMembers[i];
        // Names the row in the failures below, which would otherwise show little more than a
        // number.
        SCOPED_TRACE(member.name);
        EXPECT_STREQ(info.classInfo(i).name(), member.name);
        // A class info keeps its value as text. atoi() gives 0 for text without a leading number,
        // and as ids start at 1, such a value fails here.
        EXPECT_EQ(atoi(info.classInfo(i).value()), member.id);
        // Gathered ahead of the branch for methods. The blank after each name keeps neighbours
        // apart, as in "BackMode BkColor ".
        if (member.isSaved) expected += std::string(member.name) + ' ';
        // Gives -1 when there is no such property. That is normal for a method, so the result is
        // looked at only past the branch.
        const int index = info.indexOfProperty(member.name);
        if (std::string(member.kind) == "method") {
            // For Key this makes "Key(int QString)", which the replacement below turns into
            // "Key(int,QString)"; Abort becomes "Abort()". Names and types hold no blanks of their
            // own, so each blank is a separator.
            const std::string signature = std::string(member.name) + '(' + member.types + ')';
            // Qt looks methods up by their normalized signature, with commas but no blanks and a
            // const reference written as the plain type. An argument declared as const QString&
            // thus has to stand in the table as QString.
            EXPECT_GE(info.indexOfMethod(QByteArray::fromStdString(signature).replace(' ', ',')), 0)
                << signature;
            // Methods have neither a property type nor access flags to compare.
            continue;
        }
        // Ends the whole test and not just this row, since there is no property to describe at -1.
        // The rows after it then go unchecked.
        ASSERT_GE(index, 0);
        const QMetaProperty property = info.property(index);
        EXPECT_STREQ(property.typeName(), member.types);
        // Checked in both directions: LabelNo and BookMark, whose rows say "put", would fail if
        // they could be read.
        EXPECT_EQ(property.isReadable(), std::string(member.kind).starts_with("get"));
        EXPECT_EQ(property.isWritable(), std::string(member.kind).ends_with("put"));
    }
    // Starts behind the properties inherited from QObject, such as objectName, which have no rows.
    // The names come in order of declaration, so saved properties must be declared in the order of
    // their rows.
    for (int i = info.propertyOffset(); i < info.propertyCount(); ++i)
        if (info.property(i).isStored()) saved += std::string(info.property(i).name()) + ' ';
    // One comparison finds a property saved without being marked, one marked without being saved,
    // and a changed order.
    EXPECT_EQ(saved, expected);
}

}  // namespace
