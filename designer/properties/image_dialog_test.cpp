/*
 * Drives the image dialog with real files in the test's folder and checks the stored record, the
 * frame and the messages. The fixture puts one image object with a frame of 700 by 500 on a form.
 * The tests then choose a fixed file by OptionShubetu(1), type a path and apply it, with
 * CommandUpdate when the dialog must stay open for more.
 */
#include <QFile>
#include <QLineEdit>
#include <QScrollBar>

#include "designer/document/property_apply.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/test_dialogs.h"

namespace designer {
namespace {

class ImageDialogTest : public DialogTest {
  protected:
    ImageDialogTest() {
        ObjectRecord& record = document->record();
        record.width = 700;
        record.height = 500;
        beginNewObject(record, ObjectKind::kImage, "I");
        document->edit([&](std::int32_t form, bool) { return putObject(form, record); });
    }
    void open(const std::function<void(QWidget&)>& act) {
        DialogTest::open([&] { showImageDialog(*document, nullptr); }, act);
    }
    // insert() replaces the selected text, so the old path goes first. The signal carries what the
    // box has accepted, which its byte limit may have made different from path.
    static void type(QWidget& dialog, const QString& path) {
        auto& box = find<QLineEdit>(dialog, "TextImageFileName");
        box.selectAll();
        box.insert(path);
        Q_EMIT box.textEdited(box.text());
    }
    const ObjectRecord& image() const { return document->record(); }
};

TEST_F(ImageDialogTest, APictureHasItsSizeAtAResolution) {
    ASSERT_TRUE(QImage(600, 300, QImage::Format_RGB32).save(at("p.png")));
    open([&](QWidget& dialog) {
        click(dialog, "OptionShubetu(1)");
        type(dialog, " " + at("p.png") + " ");
        click(dialog, "CommandUpdate");
        // The picture still fills its frame here, so reading its size must not change 700 by 500.
        EXPECT_EQ(image().frame().size(), QSize(700, 500));
        click(dialog, "OptionDpi(1)");
        click(dialog, "CommandUpdate");
        // The first resolution is 300 dpi: 600 * 1440 / 300 = 2880 and 300 * 1440 / 300 = 1440.
        EXPECT_EQ(image().frame().size(), QSize(2880, 1440));
        find<QScrollBar>(dialog, "HScrollDpi").setValue(250);
        click(dialog, "OptionBackMode(0)");
        click(dialog, "CommandOk");
    });
    // At 250 dpi, 600 pixels make 3456 twips and 300 make 1728.
    EXPECT_EQ(image().frame().size(), QSize(3456, 1728));
    // The blanks typed around the path are gone, and the transparent background is stored as 1.
    EXPECT_EQ(image().image, (ImageInfo{1, 250, at("p.png")}));
    EXPECT_EQ(told(), "");

    open([&](QWidget& dialog) {
        click(dialog, "OptionShubetu(0)");
        click(dialog, "CommandOk");
    });
    // Going back to a field must leave the object with a field name, though none was entered here.
    EXPECT_NE(image().field.fieldName, "");
}

TEST_F(ImageDialogTest, PicturesAreInTheWorkFolderUntilAnotherIsChosen) {
    ASSERT_TRUE(QImage(60, 30, QImage::Format_RGB32).save(at("work/p.png")));
    open([&](QWidget& dialog) {
        click(dialog, "OptionShubetu(1)");
        type(dialog, "p.png");
        click(dialog, "CommandOk");
    });
    EXPECT_EQ(told(), "");
    // The file was found in the folder, but the name is stored as typed, without that folder.
    EXPECT_EQ(image().image.fileName, "p.png");
}

// Bitmaps of most programs have a longer header than those of old ones.
TEST_F(ImageDialogTest, BitmapsCountWhenTheyCanBeDrawn) {
    constexpr int kLongHeader = 124;
    // A file header of 14 bytes, the long header, then two rows of two pixels. At three bytes a
    // pixel a row has 6 bytes and is padded to 8.
    QByteArray bitmap(14 + kLongHeader + 2 * 8, '\0');
    bitmap.replace(0, 2, "BM");
    // Where the pixels begin: 14 + 124 = 138, which needs the cast because it is above 127.
    // Numbers in the header are little-endian, so setting the low byte is enough while the others
    // stay zero.
    bitmap[10] = static_cast<char>(14 + kLongHeader);
    bitmap[14] = kLongHeader;
    bitmap[18] = bitmap[22] = 2;  // pixels each way
    bitmap[26] = 1;
    bitmap[28] = 24;
    const auto write = [this](const char* name, const QByteArray& content) {
        QFile file(at(name));
        return file.open(QFile::WriteOnly) && file.write(content) == content.size();
    };
    // The cut copy lacks its last byte, so its header promises more pixels than the file holds.
    ASSERT_TRUE(write("long.bmp", bitmap) && write("cut.bmp", bitmap.chopped(1)));
    open([&](QWidget& dialog) {
        click(dialog, "OptionShubetu(1)");
        type(dialog, at("cut.bmp"));
        click(dialog, "CommandUpdate");
        EXPECT_TRUE(told().ends_with("cut.bmp は、未対応のイメージ形式です。"));
        type(dialog, at("long.bmp"));
        click(dialog, "CommandOk");
    });
    EXPECT_EQ(image().image.fileName, at("long.bmp"));
}

TEST_F(ImageDialogTest, OtherFilesAreRefused) {
    ASSERT_TRUE(document->saveAs(at("form.png")));
    // Both names hold a saved form, so the files exist and carry a picture's extension, but their
    // content is no picture.
    ASSERT_TRUE(QFile::copy(at("form.png"), at("form.emf")));
    selectAll();
    open([&](QWidget& dialog) {
        click(dialog, "OptionShubetu(1)");
        click(dialog, "CommandOk");
        EXPECT_EQ(told(), "ファイルを指定して下さい。");
        for (const char* file : {"none.png", "form.png", "form.emf"}) {
            type(dialog, at(file));
            click(dialog, "CommandOk");
            EXPECT_TRUE(dialog.isVisible());
        }
    });
    // One message for the empty name and one for each of the three files, in that order.
    ASSERT_EQ(questions.told.size(), 4);
    EXPECT_TRUE(questions.told[1].endsWith("none.png が読み込めません。"));
    EXPECT_TRUE(questions.told[2].endsWith("form.png は、有効なイメージ形式ではありません。"));
    EXPECT_TRUE(questions.told[3].endsWith("form.emf は、有効なイメージ形式ではありません。"));
    // The refusals stored nothing, so the object is not fixed although that choice was clicked.
    EXPECT_FALSE(image().field.fixed);
}

}  // namespace
}  // namespace designer
