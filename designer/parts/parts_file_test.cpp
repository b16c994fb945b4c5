/*
 * Tests parts files with real forms, files and the clipboard. The fixture puts objects on a form,
 * copies them as a part and swaps font numbers for face names, so that texts from forms with
 * different font tables can be compared. The tests cover the way into another form and back, the
 * exact bytes of a file together with damaged ones, and the merging of two designers' changes.
 */
#include "designer/parts/parts_file.h"

#include <QFile>
#include <algorithm>

#include "designer-engine/call.h"
#include "designer-engine/clipboard_fonts.h"
#include "designer/document/property_apply.h"
#include "designer/document/test_document.h"
#include "designer/document/text_bytes.h"
#include "platform/clipboard.h"

namespace designer {
namespace {

class PartsFile : public TestDocument {
  protected:
    // A reference into the open form, so that a test can rearrange the table in place. It is
    // looked up at each call, as newForm puts another form there.
    std::vector<ox::FontEntry>& fonts() {
        return ox::findDocument(document->handle())->form.fontTable;
    }
    // The object is 3000 by 900 with its corner at place, place. set runs last and can override
    // any of this.
    void put(ObjectKind kind, int place, int font, const std::function<void(ObjectRecord&)>& set) {
        ObjectRecord record;
        beginNewObject(record, kind, QStringLiteral("項目%1").arg(place));
        record.sx = record.sy = place;
        record.width = 3000;
        record.height = 900;
        record.text.fontNo = font;
        set(record);
        EXPECT_GE(document->edit([&](std::int32_t form, bool) { return putObject(form, record); }),
                  0);
    }
    // Takes all objects of the form through the system clipboard, just as a user would make a
    // part.
    QByteArray copied() {
        selectAll();
        EXPECT_GE(blyObjectsCopy(document->handle()), 0);
        return partObjects(QByteArray::fromStdString(platform::clipboardText(0).value_or("")));
    }
    // Faces in place of their numbers.
    QStringList facesOf(QByteArray& objects) {
        // Also sets the numbers in the text to 0, so two texts that differ merely in font numbers
        // become equal. Faces are listed once per mention, in the order of the text.
        QStringList faces;
        std::string text = objects.toStdString();
        ox::visitClipFonts(text, [&](std::int32_t id) {
            // Uses the number as a position in the table; one beyond its end shows as a question
            // mark.
            faces += id < std::ssize(fonts()) ? fromBytes(fonts()[id].faceName) : "?";
            return 0;
        });
        objects = QByteArray::fromStdString(text);
        return faces;
    }
    QByteArray read(const QString& path) {
        QFile file(path);
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        return file.readAll();
    }
    void write(const QString& path, const QByteArray& content) {
        QFile file(path);
        EXPECT_TRUE(file.open(QFile::WriteOnly));
        file.write(content);
    }
};

TEST_F(PartsFile, APartKeepsEverythingInAFormWithOtherFonts) {
    // The objects below use font numbers up to 7.
    ASSERT_GE(fonts().size(), 8U);
    put(ObjectKind::kField, 100, 5, [](ObjectRecord& field) { field.field.mask = "###,##0"; });
    // A quotation mark right after a line break is the sequence by which PartsReader::objects
    // finds the end, so these words test that it does not stop too early.
    put(ObjectKind::kText, 1300, 3, [](ObjectRecord& text) { text.words = "\"引用\",\r\n\"二\""; });
    ASSERT_EQ(selectAll(), 2);
    ASSERT_GE(document->edit(blyObjectsGroup), 0);
    put(ObjectKind::kGrid, 2600, 4, [](ObjectRecord& grid) {
        grid.grid = newGrid(fontOf(grid.text), grid.width, grid.height);
        grid.grid.columns[0].format = "#,##0";
        grid.grid.columns[1].font.fontNo = 7;
    });
    // The middle part is empty and must be left out, hence two parts on reading. Marks in the
    // first name come back as full-width ones.
    QByteArray before = copied();
    ASSERT_TRUE(
        writeParts(at("parts.oxp"), {{"明細\"1\"", before}, {}, {"名前だけ", {}}}, *document));
    const QStringList faces = facesOf(before);
    // One mention each from the field, the text, the grid and its second column.
    EXPECT_EQ(faces.size(), 4);

    questions.answers = {Questions::Answer::kNo};
    ASSERT_TRUE(document->newForm(FormKind::kFixed));
    // Other numbers, and one face is missing.
    std::reverse(fonts().begin(), fonts().end());
    // Removes the second face in use, so reading has to bring it back from the file.
    fonts().erase(std::find_if(fonts().begin(), fonts().end(), [&](const ox::FontEntry& font) {
        return fromBytes(font.faceName) == faces[1];
    }));
    // Makes the ids equal to the positions again, on which facesOf depends.
    for (std::size_t i = 0; i < fonts().size(); ++i)
        fonts()[i].fontId = static_cast<std::int16_t>(i);
    const auto parts = readParts(at("parts.oxp"), *document);
    ASSERT_TRUE(parts);
    ASSERT_EQ(parts->size(), 2U);
    EXPECT_EQ((*parts)[0].name, "明細”1”");
    EXPECT_EQ((*parts)[1].name, "名前だけ");
    // The field starts at 100 and the grid ends at 2600 + 3000 = 5600 across and 2600 + 900 = 3500
    // down, so the frame is 5500 by 3400.
    EXPECT_EQ(partFrame((*parts)[0].objects), QRect(100, 100, 5500, 3400));
    ASSERT_GE(pasteInPlace(document->handle(), (*parts)[0].objects), 0);
    QByteArray after = copied();
    // Must come before the next check: it zeroes the font numbers in after, as was done to before.
    EXPECT_EQ(facesOf(after), faces);
    EXPECT_EQ(after, before);
    EXPECT_EQ(told(), "");
}

TEST_F(PartsFile, IsReadAsOthersWroteIt) {
    // Two lines, of which the first is the head, so the file gives the number of objects as 1.
    const QByteArray box = "23015,0,0,1,2,3,4\r\n12,1,2,3\r\n";
    const QByteArray head = "20239,2\r\n\"a\"\r\n\"1\"\r\n";
    // The name loses its blanks, both strings for the missing objects are empty, and no fonts are
    // listed.
    const QByteArray tail = "\"b\"\r\n\"\"\r\n\"\"\r\n0\r\n\"\"\r\n";
    ASSERT_TRUE(writeParts(at("parts.oxp"), {{"a", box}, {" b ", {}}}, *document));
    const QByteArray whole = head + '"' + box + "\"\r\n" + tail;
    EXPECT_EQ(read(at("parts.oxp")), whole);

    // Gives the objects of the first part, or none for a file that readParts turns down.
    const auto first = [&](const QByteArray& content) {
        write(at("other.oxp"), content);
        const auto parts = readParts(at("other.oxp"), *document);
        return parts ? parts->at(0).objects : QByteArray("none");
    };
    EXPECT_EQ(first(whole), box);
    // The reader restores the two-byte line ends, so the result equals the original.
    EXPECT_EQ(first(QByteArray(whole).replace("\r\n", "\n")), box);
    // The last line without an end.
    EXPECT_EQ(first(head + '"' + box.chopped(2) + "\"\r\n" + tail), box.chopped(2));
    // Well formed, but without a part in it.
    EXPECT_EQ(first("20239,0\r\n0\r\n\"\"\r\n"), "none");
    // The file ends in four bytes, two marks and a line end. The starts tried here all lack them,
    // and with them the font text that a whole file needs.
    for (qsizetype length = 0; length < whole.size() - 4; ++length)
        EXPECT_EQ(first(whole.left(length)), "none") << length;

    // The file can no longer be written, so the attempt must fail and leave the old bytes in
    // place.
    QFile::setPermissions(at("parts.oxp"), QFile::ReadOwner);
    EXPECT_FALSE(writeParts(at("parts.oxp"), {{"c", {}}}, *document));
    EXPECT_EQ(read(at("parts.oxp")), whole);
}

TEST_F(PartsFile, OfTwoDesignersAreAllKept) {
    const QString path = at("parts.oxp");
    const auto namesIn = [](const std::vector<Part>& parts) {
        QStringList names;
        for (const Part& part : parts) names += part.name;
        return names.join(' ');
    };
    ASSERT_TRUE(writeParts(path, {{"a", {}}, {"b", {}}, {"c", {}}}, *document));
    std::vector<Part> storedHere = *readParts(path, *document), here = storedHere;
    // Both designers start from the same file, each with an own list and an own memory of what was
    // stored.
    std::vector<Part> storedThere = storedHere, there = storedHere;
    // For the other designer this rename is the removal of b and the arrival of b1.
    here[1].name = "b1";
    here.push_back({"d", {}});
    EXPECT_TRUE(updateParts(path, here, storedHere, *document));
    there.erase(there.begin());
    there.push_back({"e", {}});
    // Own parts are b, c, e. The file has lost b, which leaves c, e, and the new b1 and d go to
    // the end.
    EXPECT_TRUE(updateParts(path, there, storedThere, *document));
    EXPECT_EQ(namesIn(there), "c e b1 d");
    // The other designer's file lacks a, so it goes from a, b1, c, d, and e is appended.
    EXPECT_TRUE(updateParts(path, here, storedHere, *document));
    EXPECT_EQ(namesIn(here), "b1 c d e");
    // A file that was taken away is made again, and what cannot be read stays.
    ASSERT_TRUE(QFile::remove(path));
    EXPECT_TRUE(updateParts(path, here, storedHere, *document));
    EXPECT_EQ(namesIn(*readParts(path, *document)), "b1 c d e");
    // The head promises one part that does not follow. Such a file counts as damaged, so the
    // update fails and its bytes stay.
    write(path, "20239,1\r\n");
    EXPECT_FALSE(updateParts(path, here, storedHere, *document));
    EXPECT_EQ(read(path), "20239,1\r\n");
}

}  // namespace
}  // namespace designer
