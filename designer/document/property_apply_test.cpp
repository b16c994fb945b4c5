/*
 * Checks records against real forms of the engine: what putObject() stores must be read back the
 * same, and changeObject() must alter only what was asked for. One group of tests feeds texts
 * through the engine's own calls, to show that spaces, missing parts and text behind the end
 * survive until the user edits them. Others cover grid fonts, UTF-16 texts, and properties of
 * several objects with their undo. changeObject() works on the selection, so the tests select
 * before they change. Contents of a form are compared by key, taken before and after.
 */
#include "designer/document/property_apply.h"

#include <gtest/gtest.h>

#include <cstring>
#include <functional>

#include "designer-engine/selection.h"
#include "designer-engine/test_form.h"
#include "designer/document/info_records.h"
#include "designer/document/selection_reader.h"
#include "designer/document/test_records.h"
#include "designer/document/text_bytes.h"
#include "platform/codepage.h"
#include "tests/support/temp_folder.h"

namespace designer {

// GoogleTest finds this through the namespace of ObjectKind, so it stands outside the unnamed one.
// Failures then show the number of the kind.
void PrintTo(ObjectKind kind, std::ostream* out) {
    *out << "kind " << static_cast<int>(kind);
}

namespace {

// Reads the form anew with each call, so a test sees what was stored and not what it asked for.
// With nothing selected the kind is kNone.
ObjectRecord selectionOf(std::int32_t form) {
    ObjectRecord record;
    readSelection(form, record);
    return record;
}

// What a record says in the form, whatever it holds for other kinds.
void expectSame(const ObjectRecord& a, const ObjectRecord& b) {
    // Compares the engine structs byte by byte, so a member that a conversion forgets shows up
    // without being listed here.
    const auto same = [](auto first, auto second) {
        EXPECT_EQ(std::memcmp(&first.info, &second.info, sizeof first.info), 0);
        EXPECT_EQ(std::memcmp(&first.look, &second.look, sizeof first.look), 0);
    };
    EXPECT_EQ(a.kind, b.kind);
    switch (a.kind) {
        case ObjectKind::kLine:
            return same(toLine(a), toLine(b));
        case ObjectKind::kBox:
            return same(toBox(a), toBox(b));
        case ObjectKind::kCircle:
            return same(toCircle(a), toCircle(b));
        case ObjectKind::kArc:
            return same(toArc(a), toArc(b));
        case ObjectKind::kPolygon:
            return same(toPolygon(a), toPolygon(b));
        // The words are compared by themselves, and both structs get the same length of 1, so that
        // only the other members can differ.
        case ObjectKind::kText:
            EXPECT_EQ(a.words, b.words);
            return same(toText(a, 1), toText(b, 1));
        case ObjectKind::kField:
        case ObjectKind::kSelectButton:
            return same(toData(a, 1), toData(b, 1));
        default:
            // These kinds have their values in their content, so the frame and the parsed contents
            // are compared instead.
            EXPECT_EQ(a.frame(), b.frame());
            EXPECT_EQ(a.grid, b.grid);
            EXPECT_EQ(a.barcode, b.barcode);
            EXPECT_EQ(a.image, b.image);
            EXPECT_EQ(a.graph, b.graph);
    }
}

// Each kind goes through three steps: it is stored and read back, put back unchanged, and then
// changed in colour and height. The first step compares with the record that went in, the last
// with the record that was asked for.
TEST(ObjectRecord, ComesBackFromTheFormAsItWentIn) {
    for (const ObjectKind kind :
         {ObjectKind::kGrid, ObjectKind::kBarcode, ObjectKind::kImage, ObjectKind::kGraph,
          ObjectKind::kLine, ObjectKind::kBox, ObjectKind::kCircle, ObjectKind::kArc,
          ObjectKind::kPolygon, ObjectKind::kText, ObjectKind::kField, ObjectKind::kSelectButton}) {
        SCOPED_TRACE(static_cast<int>(kind));
        const ox::TestForm form;
        ObjectRecord record = oddRecord(kind);
        // The engine collects the points first, and putting the polygon uses them up. The four
        // points go in a zigzag: x is 0, 100, 200, 300 and y is 0, 300, 0, 300.
        if (kind == ObjectKind::kPolygon)
            for (int i = 0; i < 4; ++i) blyPushPolygonPoint(form, 100 * i, 300 * (i % 2), i, 1, 0);
        ASSERT_EQ(putObject(form, record), 0);
        ObjectRecord read = selectionOf(form);
        // putObject() measures a barcode and may give it another frame than the record had, so the
        // frame read back counts.
        if (kind == ObjectKind::kBarcode) record.width = read.width, record.height = read.height;
        expectSame(record, read);

        const platform::ContentKey before = form.contents();
        form.selectAll();
        // A record that is put back as it was read must be refused, or confirming a dialog without
        // a change would add a step to undo.
        EXPECT_EQ(changeObject(form, read), BLY_REFUSED);  // "open, OK"
        EXPECT_EQ(form.contents(), before);

        form.selectAll();
        read.look.foreColour = 0x777777;
        read.height += 5;
        EXPECT_EQ(changeObject(form, read), 0);
        expectSame(selectionOf(form), read);
    }
}

// One text as it may stand in a form, with an edit and the text that must come out of it. Both
// texts are UTF-8 here and code page 932 in the form. fixed matters only for the big kinds.
// Without an edit only the unchanged text is tested.
struct Stored {
    ObjectKind kind;
    bool fixed;
    const char* text;
    void (*edit)(ObjectRecord&);
    const char* edited;
};

void setName(ObjectRecord& record) {
    record.field.fieldName = "N";
}
// A TAB divides the parts of a stored text, so one within the query must not get there as it is:
// it comes back as a space.
void setQuery(ObjectRecord& record) {
    record.field.query = "a\tb";
}

// The edit must change its own part and leave the others byte for byte. In the first row the query
// becomes "a b" while the space behind the format stays; in the second the parts behind the query,
// "2" and "rest", stay too. In the third the text is only "F", so the empty parts up to the query
// are added. Numbers keep their writing as well, such as 080, +100 or 1e3, unless they are the
// edited value.
const Stored kStored[] = {
    {ObjectKind::kField, false, "F\t#,##0 \t\t", setQuery, "F\t#,##0 \t\ta b\t"},
    {ObjectKind::kField, false, " F\t\t\t\t2\trest", setQuery, " F\t\t\ta b\t2\trest"},
    {ObjectKind::kField, false, "F", setQuery, "F\t\t\ta b\t"},
    {ObjectKind::kSelectButton, false, "S_1\t&", setName, "N\t&\t\t\t"},
    {ObjectKind::kImage, false, "I\t1\t0300\t q ", setName, "N\t1\t0300\t q "},
    {ObjectKind::kImage, true, "old name\t7\t\tC:\\絵.bmp",
     [](ObjectRecord& r) { r.image.dpi = 96; }, "old name\t7\t96\tC:\\絵.bmp"},
    // Widths of 0, text behind the end, no last TAB.
    {ObjectKind::kBarcode, true, "x\t3\t0\t080\t30\t75\t0\t0\t30\t75\t0\t0\t45\t2\tABC",
     [](ObjectRecord& r) { r.barcode.data = "ABD"; },
     "x\t3\t0\t080\t30\t75\t0\t0\t30\t75\t0\t0\t45\t2\tABD\t"},
    // The old QR kind becomes the present one with the first change only.
    {ObjectKind::kBarcode, false, "Q\t10\t3\t0\t8\t+100\tquery\t2", setName,
     "N\t11\t3\t0\t8\t+100\tquery\t0\t"},
    {ObjectKind::kBarcode, false, "P\t13\t9\t2\t10\t100\t100\t0\tquery\t",
     [](ObjectRecord& r) { r.barcode.kind = BarcodeKind::kMicroPdf417; },
     "P\t14\t16\t100\t100\t0\tquery\t"},
    // Before the walls had colours.
    {ObjectKind::kGraph, false,
     "G\t9\t0\t5\t0\t5\t0\t5\t 1\t2\t3\t0\t円\t1\tA\t2\t1\t2\t0\t0\t0\t1\t01\t2\tquery\t", setName,
     "N\t9\t0\t5\t0\t5\t0\t5\t 1\t2\t3\t0\t円\tV7\t0"
     "\t-1\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t-1\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0"
     "\t1\tA\t2\t1\t2\t0\t0\t0\t1\t01\t2\tquery\t"},
    {ObjectKind::kGraph, true,
     "\t6\t0\t5\t0\t5\t0\t5\t1\t2\t3\t0\t\tV7\t01\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0"
     "\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t1\t9\t1\t0\t\t4\t0\t2\t1234.5\t01\t-2\t1e3",
     [](ObjectRecord& r) { r.graph.points[1].setX(0.0001); },
     "\t6\t0\t5\t0\t5\t0\t5\t1\t2\t3\t0\t\tV7\t01\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0"
     "\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t1\t9\t1\t0\t\t4\t0\t2\t1234.5\t01\t0.1\t1e3\t"},
    // Half a number, a last width of another frame, nothing behind the query.
    {ObjectKind::kGrid, false, "T\t2\t3\t ##\t400.5\t1\t0\t0\t&\t99999\t0\t0\t0\t1\t\t2\t",
     setQuery,
     "T\t2\t3\t ##\t400.5\t1\t0\t0\t&\t600\t0\t0\t0\t1\t\t2\ta b\t0\t0"
     "\t\t0000\t100\t90\t1\t0\t0\t130\t128\t0\t\t0000\t100\t90\t1\t0\t0\t130\t128\t0\t0\t0\t"},
    {ObjectKind::kGrid, false, "T\t0\t3\t", nullptr, nullptr},
};

// Uses the calls of the engine directly, since putObject() would write the text in its own way and
// the odd forms in the table would be lost.
std::int32_t put(std::int32_t form, const Stored& stored, const std::string& text) {
    const auto length = static_cast<std::int32_t>(text.size());
    if (stored.kind == ObjectKind::kGrid)
        return blyGridPutInfo(form, 0, 0, 1000, 500, length, 1, 130, 0, 1, -1, 100, 90, 0, 0,
                              text.c_str());
    if (isBig(stored.kind))
        return blyBigPutInfo(form, 0, 0, 1000, 500, stored.fixed,
                             static_cast<std::int32_t>(stored.kind), length, 1, text.c_str());
    auto info = ox::textAt<DataInfo>(0, 0, text);
    // The word wrap of 11 is what makes the data object come back as a select button.
    if (stored.kind == ObjectKind::kSelectButton) info.wordWrap = 11;
    return blyDataPutInfo(form, &info, &ox::kPlainLook, text.c_str());
}

// Each text goes through three stages: read only, moved, and edited. The first two must leave it
// as it is, and only the third may bring it into the present form.
TEST(StoredTexts, KeepWhatTheUserDidNotChange) {
    for (const Stored& stored : kStored) {
        SCOPED_TRACE(stored.text);
        const ox::TestForm form;
        const std::string text = platform::cp932FromUtf8(stored.text);
        ASSERT_EQ(put(form, stored, text), 0);
        ObjectRecord record = selectionOf(form);
        EXPECT_EQ(record.kind, stored.kind);
        EXPECT_EQ(storedText(record).toStdString(), text);
        // Refused even where the text would be written differently today, so the difference in
        // writing alone is no change.
        EXPECT_EQ(changeObject(form, record), BLY_REFUSED);

        // A new place must not touch the text, not even that of the grid whose last width of 99999
        // does not suit its frame.
        record.sx += 10;
        EXPECT_EQ(changeObject(form, record), 0);
        record = selectionOf(form);
        EXPECT_EQ(storedText(record).toStdString(), text);
        if (!stored.edit) continue;
        stored.edit(record);
        EXPECT_EQ(changeObject(form, record), 0);
        // The text is read from the form again and turned back into UTF-8 to be compared with the
        // table.
        EXPECT_EQ(platform::utf8From932(storedText(selectionOf(form)).toStdString()),
                  stored.edited);
    }
}

// Every object of the form, those of groups included, as the only one selected.
void visitObjects(std::int32_t form, const std::function<void()>& visit) {
    // Each round selects everything and takes the groups apart, so groups within groups come free
    // in the next. The loop ends when nothing can be selected or the ungrouping no longer gives 0.
    // The kind is only there because the call wants a place for it.
    std::int32_t kind;
    while (blyObjectsSelectAll(form, &kind) > 0 && blyObjectsUngroup(form, 0) == 0) {
    }
    const auto document = ox::findDocument(form);
    for (const ox::DrawListEntry& entry : document->form.section().drawList()) {
        // Selecting one object alone makes selectionOf() read its own values and not those that
        // several have in common.
        ox::selectOnly(*document, {static_cast<ox::RecordKind>(entry.obj), entry.nptr});
        visit();
    }
}

TEST(StoredTexts, OfTheSampleFormsStayAsTheyAre) {
    // The paths are relative, so the test has to run in the folder that holds samples.
    for (const char* path : {"samples/forms/invoice.oxf", "samples/forms/labels.oxf"}) {
        const ox::TestForm form;
        const ox::test::TempFolder folder;
        const std::string work = folder.path() + "/work";
        const std::string temp = folder.path() + "/temp";
        blyPutGlbInfo(form, 0, 0, 0, 0, 1, 96, 0, work.c_str(), temp.c_str(), "", "", "", "", "",
                      "");
        std::int32_t readOnly;
        ASSERT_GE(blyFormFileRead(form, path, &readOnly), 0) << path;
        int objects = 0;
        visitObjects(form, [&] {
            // Counted because the checks stand within the visit: with no objects at all they would
            // pass without testing anything.
            ++objects;
            ObjectRecord record = selectionOf(form);
            SCOPED_TRACE(record.stored.text.toStdString());
            EXPECT_EQ(storedText(record), record.stored.text);
            EXPECT_EQ(changeObject(form, record), BLY_REFUSED);
            // The rest replaces the name at the start of the text, so an object without one ends
            // here.
            if (record.field.fieldName.isEmpty()) return;
            // The name is measured in code page bytes, as the stored text is, since a Japanese
            // character takes more than one.
            const QByteArray name = toBytes(record.field.fieldName);
            record.field.fieldName = "N";
            // What is missing at the end is added, nothing else.
            EXPECT_TRUE(storedText(record).startsWith("N" + record.stored.text.mid(name.size())));
        });
        EXPECT_GT(objects, 5) << path;
    }
}

// The grid is stored with one font for all columns, number 3 with size 105. Reading hands that
// font to each column, but the form keeps the short text until something changes.
TEST(Grid, WithOneFontGetsFontsForItsColumnsWithTheFirstChange) {
    const ox::TestForm form;
    const std::string text = "G\t2\t3\t&\t400\t1\t0\t0\t&\t600\t0\t0\t0\t1\t1\t2\t";
    blyGridPutInfo(form, 0, 0, 1000, 500, static_cast<std::int32_t>(text.size()), 1, 130, 0, 1, 3,
                   105, 90, 0, 0, text.c_str());
    const platform::ContentKey before = form.contents();
    form.selectAll();
    ObjectRecord record = selectionOf(form);
    EXPECT_EQ(record.grid.columns.at(1).font, (GridFont{3, 105, 90, 130, 0, 1}));
    EXPECT_EQ(record.text.fontNo, 3);
    EXPECT_EQ(form.contents(), before);  // a look is no edit

    form.selectAll();
    // A new size in the columns makes a new text, and with it every column gets its font written
    // out.
    for (GridColumn& column : record.grid.columns) column.font.fontSize = 80;
    EXPECT_EQ(changeObject(form, record), 0);
    record = selectionOf(form);
    // The -1 marks a grid whose columns have their own fonts. All but the size must have come over
    // from the former common font.
    EXPECT_EQ(record.grid.ownFont.fontNo, -1);
    EXPECT_EQ(record.grid.columns.at(0).font, (GridFont{3, 80, 90, 130, 0, 1}));
    EXPECT_EQ(record.grid.columns.at(1).font, (GridFont{3, 80, 90, 130, 0, 1}));
    // The text was stored with 16 TABs and now has 41, that is 16 for each of the two columns and
    // 9 for the grid.
    EXPECT_EQ(record.stored.text.count('\t'), 16 * 2 + 9);
}

// The object starts in the code page. New words with characters that code page 932 lacks must
// switch it to UTF-16, though the record still says that it is not.
TEST(Texts, ThatTheCodePageLacksAreStoredAsUtf16) {
    const ox::TestForm form;
    ObjectRecord record = oddRecord(ObjectKind::kText);
    ASSERT_EQ(putObject(form, record), 0);
    EXPECT_FALSE(selectionOf(form).unicode);
    record.words = QStringLiteral("𠮷野家 ©");
    EXPECT_EQ(changeObject(form, record), 0);
    EXPECT_TRUE(selectionOf(form).unicode);
    EXPECT_EQ(selectionOf(form).words, record.words);

    // Three lengths that must fail: no words at all, 16384 units of UTF-16, which are 32768 bytes,
    // and 32768 bytes in the code page. The limit is 32767 in both encodings. The flag below is
    // set for the first two only.
    for (const QString& words : {QString(), QString(16384, u'y'), QString(32768, u'x')}) {
        record = selectionOf(form);
        record.unicode = words.size() < 20000;
        record.words = words;
        EXPECT_EQ(changeObject(form, record), BLY_FAULT);
    }
}

// A box and an arc are changed together. Only the named properties may arrive, and each only where
// the object has it.
TEST(Properties, GoToTheObjectsThatHaveThem) {
    const ox::TestForm form;
    ASSERT_EQ(putObject(form, oddRecord(ObjectKind::kBox)), 0);
    ASSERT_EQ(putObject(form, oddRecord(ObjectKind::kArc)), 0);
    form.selectAll();
    ObjectRecord record = selectionOf(form);
    EXPECT_EQ(record.kind, ObjectKind::kSeveral);
    EXPECT_EQ(record.frame(), QRect(1001, 2003, 3005, 1007));
    record.look.foreColour = 0x0000FF;
    record.look.arcMode = 3;
    record.look.backColour = 5;  // not told to be applied
    EXPECT_EQ(changeObject(form, record, {PropertyId::kForeColour, PropertyId::kArcMode}), 0);
    visitObjects(form, [&] {
        const ObjectRecord changed = selectionOf(form);
        EXPECT_EQ(changed.look.foreColour, 0x0000FF);
        EXPECT_EQ(changed.look.backColour, 0x654321);
        // The arc takes the 3, while the box keeps the 1 that it was made with, although the
        // property was in the list.
        EXPECT_EQ(changed.look.arcMode, changed.kind == ObjectKind::kArc ? 3 : 1);
    });
    form.undo();  // both were one step
    // A single undo must bring back the first colour of both objects.
    visitObjects(form, [&] { EXPECT_EQ(selectionOf(form).look.foreColour, 0x123456); });

    blyObjectsUnselect(form);
    EXPECT_EQ(selectionOf(form).kind, ObjectKind::kNone);
    // The record still says kSeveral, but the selection is empty, so the kinds differ and nothing
    // may be changed.
    EXPECT_EQ(changeObject(form, record, {PropertyId::kForeColour}), BLY_FAULT);
}

// There is room for one change of both boxes, not for one of each property.
TEST(Properties, OfSeveralObjectsAreTakenBackTogether) {
    const ox::TestForm form;
    form.addBox(0, 0, 500, 500);
    form.addBox(900, 0, 500, 500);
    // The buffer is kept this small on purpose: if each property were a step of its own, the first
    // would be pushed out and undo could not get back to the start.
    form.document().designer.undo.setBufferBytes(3 * ox::UndoHistory::kElementBytes);
    const platform::ContentKey before = form.contents();
    form.selectAll();
    ObjectRecord record = selectionOf(form);
    record.look.foreColour = 0x123456;
    record.look.backColour = 0x654321;
    ASSERT_EQ(changeObject(form, record, {PropertyId::kForeColour, PropertyId::kBackColour}), 0);
    // Without this the last check would also pass if the change had done nothing.
    EXPECT_NE(form.contents(), before);
    form.undo();
    EXPECT_EQ(form.contents(), before);
}

// A grid whose columns get a longer number may take more records than before.
TEST(Properties, OfWhichOneFailsLeaveNothingToDoAgain) {
    // The undo buffer grows by one element with each round until the whole change fits. Each round
    // before that must fail without a trace: the contents stay as they were and there is nothing
    // to redo.
    const ox::TestForm form;
    form.addBox(0, 0, 500, 500);
    ObjectRecord grid = oddRecord(ObjectKind::kGrid);
    // Ten columns, each with a font size of its own in the text, make the text grow noticeably
    // when the size becomes a number of ten digits.
    grid.grid.columns.resize(10, grid.grid.columns.front());
    ASSERT_EQ(putObject(form, grid), 0);
    form.selectAll();
    ObjectRecord record = selectionOf(form);
    record.text.fontSize = 1'000'000'000;
    // Starts with the result that keeps the loop going, so that the first round is run.
    std::int32_t result = BLY_NO_UNDO;
    bool half = false;
    for (int elements = 1; result == BLY_NO_UNDO; ++elements) {
        form.document().designer.undo.setBufferBytes(elements * ox::UndoHistory::kElementBytes);
        const platform::ContentKey before = form.contents();
        form.selectAll();
        result = changeObject(form, record, {PropertyId::kForeColour, PropertyId::kFontSize});
        if (result == 0) break;
        EXPECT_EQ(form.redo(), -1);
        EXPECT_EQ(form.contents(), before);
        form.selectAll();
        // With the same buffer the colour alone is tried. If that works, the failed attempt had
        // room for its first property and broke off at the second, which is the case that the test
        // is after.
        half = changeObject(form, record, {PropertyId::kForeColour}) == 0;
        // Takes the colour back, so that the next round starts from the old contents.
        form.undo();
    }
    EXPECT_EQ(result, 0);
    // half keeps the value of the last round that failed, because the successful one leaves the
    // loop before it is set. It proves that a failure halfway did occur.
    EXPECT_TRUE(half);
}

}  // namespace
}  // namespace designer
