/*
 * Drives the dialog of texts and fields through its widgets, found by name, and checks what OK
 * leaves in the document. A test that opens the dialog hands over two callbacks: the first shows
 * it, the second works in it, and the expectations on the stored record follow once it is closed.
 * Where a test opens it twice, the second run starts from the record that the first one left,
 * unless the test sets it anew. The last test does without the dialog and sends built masks
 * through a print job.
 */
#include "designer/properties/text_dialog.h"

#include <QLabel>

#include "designer/document/edit_mask.h"
#include "designer/document/property_apply.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/test_dialogs.h"
#include "include/oxrapi101.h"

namespace designer {
namespace {

class TextDialogTest : public DialogTest {
  protected:
    // Sets words and mask alike, so that one helper serves texts and fields. It has to return void
    // because of ASSERT_EQ, whose failure leaves only this function and not the test that called
    // it.
    void put(ObjectKind kind) {
        ObjectRecord record;
        record.width = 4000;
        record.height = 600;
        beginNewObject(record, kind, "F1");
        record.words = "  見本";
        record.field.mask = "#,##0";
        ASSERT_EQ(document->edit([&](std::int32_t form, bool) { return putObject(form, record); }),
                  0);
    }
    // Replaces the whole content in one step, so a box that checks its input sees the complete new
    // text, not single keys.
    static void type(QWidget& dialog, const char* name, const QString& text) {
        find<QPlainTextEdit>(dialog, name).setPlainText(text);
    }
};

TEST_F(TextDialogTest, ANewFieldExistsOnceItIsConfirmed) {
    const QRect frame(500, 600, 3000, 400);
    ObjectRecord drawn;
    drawn.sx = frame.x();
    drawn.sy = frame.y();
    drawn.width = frame.width();
    drawn.height = frame.height();
    beginNewObject(drawn, ObjectKind::kField, "F1");
    const auto show = [&] {
        // Only the current record is set here; nothing is put into the form. The second run
        // therefore starts from the same drawn field as the cancelled one.
        document->record() = drawn;
        showObjectDialog(*document, nullptr);
    };
    open(show, [](QWidget& dialog) { click(dialog, "CommandCancel"); });
    EXPECT_TRUE(fieldList(document->handle()).isEmpty());

    open(show, [&](QWidget& dialog) {
        // Without a mask OK only gives the message and the dialog stays open, so the steps below
        // go on in the same dialog.
        click(dialog, "CommandOk");
        EXPECT_EQ(told(), "編集子を入力して下さい。");
        find<QSpinBox>(dialog, "txtTextCols").setValue(4);
        // Puts the field into the form while the dialog stays open. The OK after the change to
        // bold must then change this field and not add another, which the count of 1 proves.
        click(dialog, "CommandUpdate");
        click(dialog, "CheckBold");
        click(dialog, "CommandOk");
        EXPECT_FALSE(dialog.isVisible());
    });
    EXPECT_EQ(fieldList(document->handle()).size(), 1);
    EXPECT_EQ(document->record().field.mask, "&&&&");
    EXPECT_EQ(document->record().text.bold, 1);
    EXPECT_EQ(document->record().frame(), frame);
}

TEST_F(TextDialogTest, WordsMoveWithTheBoxThatShowsThem) {
    put(ObjectKind::kText);
    open([&] { showTextDialog(*document, nullptr); },
         [&](QWidget& dialog) {
             // The line break is stored as CR LF and the tab as one blank, as the expectation
             // after the dialog shows.
             type(dialog, "UnicodeTextBoxML", "一\n二\t三😀");
             click(dialog, "OptionLineFeed(2)");
             click(dialog, "CommandOk");
         });
    EXPECT_EQ(document->record().words, "一\r\n二 三😀");
    EXPECT_EQ(document->record().text.lineFeed, 2);
    EXPECT_TRUE(document->record().unicode);

    open([&] { showTextDialog(*document, nullptr); },
         [&](QWidget& dialog) {
             auto& words = find<QLineEdit>(dialog, "UnicodeTextBox");
             EXPECT_EQ(words.text(), "一\n二 三😀");  // shown as one blank
             // Moves the cursor without selecting, so that the insertion appends; with a selection
             // it would replace the words.
             words.end(false);
             words.insert("!");
             // Chosen after the edit: the new "!" has to survive the change, and the break that
             // choice 2 kept becomes a blank.
             click(dialog, "OptionLineFeed(0)");
             click(dialog, "CommandOk");
         });
    EXPECT_EQ(document->record().words, "一 二 三😀!");
}

TEST_F(TextDialogTest, OnlyAChosenShapeDeforms) {
    FileInfo info = document->fileInfo();
    info.highSpeedPrint = false;
    document->setFileInfo(info);
    put(ObjectKind::kText);
    // Switches the deformation on and off again before the option under test is clicked, so that a
    // shape has to tick chkTrans by itself. The tick alone leaves 0 in the record; ListView1(5)
    // stores 5.
    const auto transform = [&](const char* option) {
        open([&] { showTextDialog(*document, nullptr); },
             [&](QWidget& dialog) {
                 const auto& degree = find<QWidget>(dialog, "scrTransValue");
                 EXPECT_TRUE(degree.isEnabled());
                 click(dialog, "chkTrans");
                 click(dialog, "chkTrans");
                 EXPECT_FALSE(degree.isEnabled());
                 click(dialog, option);
                 EXPECT_TRUE(find<QAbstractButton>(dialog, "chkTrans").isChecked());
                 EXPECT_FALSE(find<QWidget>(dialog, "HScrollIndent").isEnabled());
                 click(dialog, "CommandOk");
             });
        return document->record().text.effects.textTransform;
    };
    EXPECT_EQ(transform("chkTrans"), 0);
    EXPECT_EQ(transform("ListView1(5)"), 5);
}

TEST_F(TextDialogTest, SamplesOfShapesRunAsTheTextWill) {
    FileInfo info = document->fileInfo();
    info.highSpeedPrint = false;
    document->setFileInfo(info);
    put(ObjectKind::kText);
    // Pixels that the last letter stands higher than the first one.
    const auto rise = [](const QPixmap& picture) {
        const QImage image = picture.toImage();
        // Halfway between the highest and the lowest dark row within these columns: rows 20 to 40
        // give 30. Columns without a dark pixel leave top at the height and bottom at 0, which the
        // check below reports.
        const auto middle = [&](int from, int to) {
            int top = image.height(), bottom = 0;
            for (int y = 0; y < image.height(); ++y)
                for (int x = from; x < to; ++x)
                    if (qGray(image.pixel(x, y)) < 128) {
                        top = std::min(top, y);
                        bottom = y;
                    }
            EXPECT_LT(top, bottom) << "no letter";
            return (top + bottom) / 2;
        };
        const int width = image.width();
        // Rows count downwards, so first minus last is positive for a rising text: 60 - 20 = 40.
        return middle(0, width / 5) - middle(width * 3 / 4, width);
    };
    open([&] { showTextDialog(*document, nullptr); },
         [&](QWidget& dialog) {
             // Equals TextDialog::kDeformation; the page is brought to the front before its
             // pictures are read.
             constexpr int kDeformation = 6;
             dialog.findChild<QTabWidget*>()->setCurrentIndex(kDeformation);
             const auto& sample = find<QLabel>(dialog, "pictTex");
             EXPECT_NEAR(rise(sample.pixmap()), 0, 2);
             // Parts of the picture's height. At 100 pixels shape 19 must rise by 20 to 60 and
             // shape 20 fall by as much, so a level text fails both.
             for (const auto& [option, expected] :
                  {std::pair{"ListView1(19)", 0.4}, {"ListView1(20)", -0.4}}) {
                 const auto& shape = find<QAbstractButton>(dialog, option);
                 click(dialog, option);
                 // The large sample and the icon of the option are both measured, each against its
                 // own height.
                 for (const QPixmap& picture :
                      {sample.pixmap(), shape.icon().pixmap(shape.iconSize())})
                     EXPECT_NEAR(rise(picture), expected * picture.height(), picture.height() * 0.2)
                         << option;
             }
         });
}

TEST_F(TextDialogTest, AWrongMaskIsAskedAbout) {
    put(ObjectKind::kField);
    open([&] { showTextDialog(*document, nullptr); },
         [&](QWidget& dialog) {
             type(dialog, "txtFormat", "#,##0&");  // does not enter
             EXPECT_EQ(find<QPlainTextEdit>(dialog, "txtFormat").toPlainText(), "#,##0");
             click(dialog, "chkComma");
             EXPECT_EQ(find<QPlainTextEdit>(dialog, "txtFormat").toPlainText(), "###0");
             type(dialog, "txtFormat", "##&");  // as long as before, but no mask either
             EXPECT_EQ(find<QPlainTextEdit>(dialog, "txtFormat").toPlainText(), "###0");
             // "00#" is "0.0#" without its point. The box lets it in, unlike the texts above, so
             // it is OK that has to ask; the record keeps the mask from put.
             type(dialog, "txtFormat", "0.0#");
             type(dialog, "txtFormat", "00#");
             click(dialog, "CommandOk");
             EXPECT_TRUE(dialog.isVisible());
         });
    EXPECT_EQ(questions.asked.join(""), "フォーマットエラー  修正しますか？");
    EXPECT_EQ(document->record().field.mask, "#,##0");
}

TEST_F(TextDialogTest, OnlyOldMasksHaveLineBreaks) {
    put(ObjectKind::kField);
    const auto enter = [&](const QString& text) {
        open([&] { showTextDialog(*document, nullptr); },
             [&](QWidget& dialog) {
                 auto& mask = find<QPlainTextEdit>(dialog, "txtFormat");
                 mask.selectAll();
                 // An empty text means OK without typing. Inserting it would delete the selected
                 // mask instead.
                 if (!text.isEmpty()) mask.insertPlainText(text);
                 click(dialog, "CommandOk");
             });
        return document->record().field.mask;
    };
    EXPECT_EQ(enter("##0\n"), "##0");  // a copied cell
    // The break inside keeps this mask out, without a question, so the result of the line before
    // stays.
    EXPECT_EQ(enter("##\n##"), "##0");
    ObjectRecord old = document->record();
    // Stored past the dialog, as its box takes no break into a mask that has none.
    old.field.mask = "##\r\n##";
    document->edit([&](std::int32_t form, bool) { return changeObject(form, old); });
    EXPECT_EQ(enter(""), "##\r\n##");
    EXPECT_EQ(questions.asked.join(""), "");
    // With breaks already in the mask the box accepts another one, so this reaches OK, which asks
    // and leaves the record alone.
    EXPECT_EQ(enter("##\n#"), "##\r\n##");
    EXPECT_EQ(questions.asked.join(""), "フォーマットエラー  修正しますか？");
}

TEST_F(TextDialogTest, WhatIsMissingHasTheFocusAfterTheMessage) {
    const struct {
        ObjectKind kind;
        const char* box;
        const char* message;
    } cases[] = {{ObjectKind::kText, "UnicodeTextBoxML", "文字を入力して下さい。"},
                 {ObjectKind::kField, "txtFormat", "編集子を入力して下さい。"}};
    for (const auto& [kind, box, message] : cases) {
        // Each case compares only its own message; titles are not cleared, hence last() below.
        questions.told.clear();
        put(kind);
        open([&] { showTextDialog(*document, nullptr); },
             [&](QWidget& dialog) {
                 // A single blank counts as missing. The first page is then shown, so that OK
                 // itself has to lead back to the box.
                 type(dialog, box, " ");
                 dialog.findChild<QTabWidget*>()->setCurrentIndex(0);
                 click(dialog, "CommandOk");
                 EXPECT_TRUE(dialog.isVisible());
                 EXPECT_EQ(dialog.focusWidget(), &find<QWidget>(dialog, box));
             });
        EXPECT_EQ(told(), message);
        EXPECT_EQ(questions.titles.last(), "文字属性");
    }
}

TEST_F(TextDialogTest, EachMaskFormatsAValue) {
    std::vector<std::pair<QString, const char*>> masks;
    EditMask settings;
    settings.columns = 8;
    // Each bit switches one setting, the lowest one two: 9 gives filled blanks, commas and 2
    // decimals. With a number and a text mask per round this makes 32 masks.
    for (int bits = 0; bits < 16; ++bits) {
        settings.fillBlanks = settings.comma = bits & 1;
        settings.zeroFill = bits & 2;
        settings.zeroHide = bits & 4;
        settings.decimals = bits & 8 ? 2 : 0;
        settings.digits = 7;
        settings.kind = EditMask::Kind::kNumber;
        masks.emplace_back(buildEditMask(settings), "-1234");
        settings.kind = EditMask::Kind::kText;
        masks.emplace_back(buildEditMask(settings), "漢字ABC");
    }
    settings.kind = EditMask::Kind::kDate;
    // -1 leaves out the date or the time, so 8 times 5 combinations are tried; those that give an
    // empty mask are skipped.
    for (settings.date = -1; settings.date < 7; ++settings.date)
        for (settings.time = -1; settings.time < 4; ++settings.time) {
            settings.withDate = settings.date >= 0;
            settings.withTime = settings.time >= 0;
            const QString mask = buildEditMask(settings);
            if (!mask.isEmpty()) masks.emplace_back(mask, "2005/08/31 08:02:05");
        }
    for (std::size_t i = 0; i < masks.size(); ++i) {
        ObjectRecord field;
        field.width = 4000;
        field.height = 300;
        // The index in the name ties the field to its mask and value; the print job below builds
        // the same name.
        beginNewObject(field, ObjectKind::kField, QStringLiteral("F%1").arg(i));
        field.field.mask = masks[i].first;
        document->edit([&](std::int32_t form, bool) { return putObject(form, field); });
    }
    print(at("page.pdf"), [&](int job) {
        for (std::size_t i = 0; i < masks.size(); ++i)
            EXPECT_EQ(
                oxSetFieldText(job, QByteArray("F" + QByteArray::number(int(i))), masks[i].second),
                0)
                << masks[i].first.toStdString();
    });
}

}  // namespace
}  // namespace designer
