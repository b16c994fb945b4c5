/*
 * Drives the barcode dialog through the object names of its controls and checks what ends up in
 * the document or in a picture. The fixture puts a single barcode field named "B" on a small page,
 * and each test opens the dialog on it, clicks and types, then looks at the record, the messages
 * told or the symbols read back from an image.
 */
#include <QCheckBox>
#include <QPlainTextEdit>
#include <map>

#include "designer/document/property_apply.h"
#include "designer/properties/object_dialogs.h"
#include "designer/properties/test_dialogs.h"
#include "engine/barcode/test_symbol_picture.h"

namespace designer {
namespace {

class BarcodeDialogTest : public DialogTest {
  protected:
    BarcodeDialogTest() {
        // 3402 units for 60 mm is 56.7 units to the millimetre, so the object's start at 600 lies
        // about 10.6 mm from the edges.
        constexpr QSize kSide(3402, 3402);  // 60 mm
        PageSettings page = document->pageSettings();
        page.paperCode = 11;
        page.paper = page.area = kSide;
        page.margin = {};
        document->setPageSettings(page);
        ObjectRecord& record = document->record();
        record.sx = record.sy = 600;
        beginNewObject(record, ObjectKind::kBarcode, "B");
        // Heights count in tenths of a millimetre, so 40 is 4 mm and the PDF417 about 40 mm wide.
        // Starting at 10.6 mm it ends near 51 mm, still on the page.
        record.barcode.height = 40;  // a PDF417 is ten times as wide
        document->edit([&](std::int32_t form, bool) { return putObject(form, record); });
    }

    void open(const std::function<void(QWidget&)>& act) {
        selectAll();
        DialogTest::open([&] { showBarcodeDialog(*document, nullptr); }, act);
    }
};

// Runs all ordered pairs of the twelve kinds, 12 × 11 = 132 dialogs. Both kinds are applied in the
// same dialog, so settings left over from the first would show in the result of the second.
TEST_F(BarcodeDialogTest, EachKindIsReadableAfterEachOther) {
    // The text read back can be longer than the data typed, because a check digit is added. For
    // 490123456789 the weighted sum is 24 + 3 × 34 = 126, so the thirteenth digit is 4.
    const struct Kind {
        int kind;
        const char* data;
        const char* read;  // null: no reader knows it, so it has to look the same each time
        bool checkDigit = false;
    } kinds[] = {{1, "490123456789", "EAN-13 \"4901234567894\""},
                 {2, "4901234", "EAN-8 \"49012347\""},
                 {3, "AB12", "Code39 \"AB12\""},
                 {4, "A12345A", "Codabar \"12345\""},
                 {5, "12345678", "ITF \"12345678\""},
                 {7, "103,33,34,35", "Code128 \"ABC\"", true},
                 {8, "5600221-3-59-501", nullptr},
                 {9, "01234567890", "UPC-A \"012345678905\""},
                 {11, "QR 漢字", "QRCode \"QR 漢字\""},
                 {12, "12345", "MicroQRCode \"12345\""},
                 {13, "PDF417", "PDF417 \"PDF417\""},
                 {14, "12345", nullptr}};
    const auto choose = [](QWidget& dialog, const Kind& kind) {
        // The kind goes first, since it decides whether the check digit box is enabled. The box
        // may still hold the state from the previous kind, and a click toggles it, so it is
        // clicked only when it differs.
        click(dialog, ("OptionBar(" + std::to_string(kind.kind) + ")").c_str());
        find<QPlainTextEdit>(dialog, "TextBarcode").setPlainText(kind.data);
        auto& checkDigit = find<QCheckBox>(dialog, "CheckDigit");
        if (checkDigit.isEnabled() && checkDigit.isChecked() != kind.checkDigit) checkDigit.click();
        click(dialog, "CommandUpdate");
    };
    std::map<std::string, std::string> expected;
    std::map<int, std::string> looks;
    for (const Kind& before : kinds)
        for (const Kind& kind : kinds) {
            if (before.kind == kind.kind) continue;
            const auto name =
                std::to_string(before.kind) + "-" + std::to_string(kind.kind) + ".png";
            open([&](QWidget& dialog) {
                click(dialog, "OptionShubetu(1)");
                choose(dialog, before);
                choose(dialog, kind);
            });
            ASSERT_EQ(told(), "") << name;
            ASSERT_EQ(static_cast<int>(document->record().barcode.kind), kind.kind);
            print(at(name.c_str()));
            if (kind.read) {
                expected[name] = kind.read;
                continue;
            }
            const std::string look =
                ox::SymbolPicture::outputOf("md5sum < " + at(name.c_str()).toStdString());
            // emplace keeps an existing entry, so the first picture of a kind sets the checksum
            // and each later one is compared with it.
            EXPECT_EQ(looks.emplace(kind.kind, look).first->second, look) << name;
        }
    for (const auto& [name, read] : expected)
        EXPECT_EQ(ox::SymbolPicture::symbolsIn(folder.path(), "-noscale -1 " + name),
                  name + " " + read + "\n");
}

TEST_F(BarcodeDialogTest, AFieldGetsItsNameBackWhereThatIsFree) {
    const auto choose = [&](const char* option) {
        DialogTest::open(
            [&] { showBarcodeDialog(*document, nullptr); },
            [&](QWidget& dialog) {
                click(dialog, option);
                find<QPlainTextEdit>(dialog, "TextBarcode").setPlainText("490123456789");
                click(dialog, "CommandOk");
            });
        return document->record().field.fieldName;
    };
    // Option 1 makes the field fixed, which takes its name out of the form. Going back to option 0
    // restores "B" because no other field has taken it meanwhile.
    choose("OptionShubetu(1)");
    EXPECT_TRUE(fieldNames(document->handle()).isEmpty());
    EXPECT_EQ(choose("OptionShubetu(0)"), "B");

    choose("OptionShubetu(1)");
    const ObjectRecord barcode = document->record();
    ObjectRecord other = barcode;
    other.sx += 2000;
    beginNewObject(other, ObjectKind::kBarcode, "B");
    document->edit([&](std::int32_t form, bool) { return putObject(form, other); });
    // The selection reaches 20 units past the first barcode, while the second starts 2000 further
    // right than the first. Only the first is fixed, so the assertion below confirms that the
    // right one is selected.
    document->select([&](std::int32_t form) {
        std::int32_t kind = 0;
        return blyObjectsSelect(form, &kind, 0, 0, barcode.sx + barcode.width + 20, 5000);
    });
    ASSERT_TRUE(document->record().field.fixed);
    EXPECT_NE(choose("OptionShubetu(0)"), "B");
}

TEST_F(BarcodeDialogTest, ACodeThatCannotBeDrawnIsRefused) {
    const ObjectRecord before = document->record();
    const struct {
        const char* data;
        const char* message;
    } cases[] = {{" ", "出力コードを指定して下さい。"}, {"49012A", "バーコードエラー"}};
    for (const auto& [data, message] : cases) {
        // Messages pile up in told, so the one from the previous case has to go before the next
        // comparison.
        questions.told.clear();
        open([&](QWidget& dialog) {
            click(dialog, "OptionShubetu(1)");
            click(dialog, "OptionBar(1)");
            auto& code = find<QPlainTextEdit>(dialog, "TextBarcode");
            code.setPlainText(data);
            click(dialog, "CommandOk");
            // A refused apply keeps the dialog open, and the document still has its old barcode
            // afterwards.
            EXPECT_TRUE(dialog.isVisible());
        });
        EXPECT_EQ(told(), message);
        EXPECT_EQ(document->record().barcode, before.barcode);
        EXPECT_FALSE(document->record().field.fixed);
    }
}

TEST_F(BarcodeDialogTest, TheSampleIsTheCodeThatWasTyped) {
    open([&](QWidget& dialog) {
        click(dialog, "OptionShubetu(1)");
        click(dialog, "OptionBar(11)");
        find<QPlainTextEdit>(dialog, "TextBarcode").setPlainText("QR 1");
        auto& tabs = find<QTabWidget>(dialog, "tabBar");
        // Page 2 is the QR page, after the general and size pages. Nothing is applied here, so the
        // symbol in the picture comes from the working copy of the dialog.
        tabs.setCurrentIndex(2);
        tabs.currentWidget()->grab().save(at("sample.png"));
    });
    EXPECT_EQ(ox::SymbolPicture::symbolsIn(folder.path(), "-1 sample.png"),
              "sample.png QRCode \"QR 1\"\n");
}

}  // namespace
}  // namespace designer
