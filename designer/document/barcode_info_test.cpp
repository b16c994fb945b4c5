/*
 * Checks the sizes that barcodes get on a form, the widths derived from a chosen one, and what
 * survives a change of kind or a trip through the stored text. Measuring needs a real form, while
 * the other tests work on the structs alone.
 */
#include "designer/document/barcode_info.h"

#include <gtest/gtest.h>

#include "designer-engine/test_form.h"
#include "designer/document/property_apply.h"
#include "designer/document/selection_reader.h"

namespace designer {
namespace {

TEST(Barcode, TakesTheSizeOfItsSymbol) {
    const ox::TestForm form;
    ObjectRecord record;
    record.width = record.height = 4000;
    beginNewObject(record, ObjectKind::kBarcode, "B");
    record.barcode.kind = BarcodeKind::kQr;
    ASSERT_EQ(putObject(form, record), 0);
    readSelection(form, record);
    // The default side of 100 is 10 mm, or 566.9 twips; it has replaced the 4000 set above.
    EXPECT_EQ(record.frame().size(), QSize(567, 567));

    for (const BarcodeKind kind :
         {BarcodeKind::kJan13, BarcodeKind::kJan8, BarcodeKind::kCode39, BarcodeKind::kNw7,
          BarcodeKind::kItf, BarcodeKind::kCode128, BarcodeKind::kUpc, BarcodeKind::kPdf417,
          BarcodeKind::kMicroPdf417}) {
        SCOPED_TRACE(static_cast<int>(kind));
        BarcodeInfo barcode;
        barcode.kind = kind;
        // Empty sizes start at -1, so a symbol without a length would keep that and fail the check
        // of the width.
        QSize across, down;
        ASSERT_GE(measureBarcode(form, barcode, {}, across), 0);
        EXPECT_GT(across.width(), 300);
        EXPECT_EQ(across.height(), 567);
        // Upwards, so the same symbol has to come out with its sides swapped.
        barcode.direction = 3;
        ASSERT_GE(measureBarcode(form, barcode, {}, down), 0);
        EXPECT_EQ(down, across.transposed());
    }
    BarcodeInfo barcode;
    QSize size(7, 8);
    // JAN13, the default kind, takes digits only.
    EXPECT_LT(measureBarcode(form, barcode, "letters", size), 0);
    EXPECT_EQ(size, QSize(7, 8));
}

TEST(Barcode, WidthsFollowTheNarrowBar) {
    const struct {
        BarcodeKind kind;
        int width;
        std::array<int, 4> bars;
        int gap;
    } cases[] = {
        {BarcodeKind::kJan13, 30, {30, 60, 90, 120}, 7},
        {BarcodeKind::kJan13, 130, {130, 260, 390, 4}, 7},  // 520 is too wide
        {BarcodeKind::kCode39, 13, {13, 32, 3, 4}, 20},
        {BarcodeKind::kItf, 13, {13, 32, 3, 4}, 7},
        {BarcodeKind::kCustomer, 345, {345, 115, 3, 4}, 7},
        {BarcodeKind::kMicro, 13, {13, 2, 3, 4}, 7},
    };
    for (const auto& c : cases) {
        BarcodeInfo barcode;
        barcode.kind = c.kind;
        // Values that no case derives, so a 2, 3 or 4 in the result shows a width left alone.
        barcode.barWidths = {1, 2, 3, 4};
        barcode.charGap = 7;
        chooseBarWidth(barcode, c.width);
        EXPECT_EQ(barcode.barWidths, c.bars) << static_cast<int>(c.kind);
        EXPECT_EQ(barcode.charGap, c.gap) << static_cast<int>(c.kind);
    }
}

// Its bars have lengths of their own; the next barcode of another kind is as high as before.
TEST(BarcodeInfo, CustomerBarcodesLeaveTheLengthOfOtherBars) {
    BarcodeInfo barcode;
    barcode.height = 150;
    chooseBarcodeKind(barcode, BarcodeKind::kCustomer);
    FieldInfo field;
    const QByteArray text = barcodeText(barcode, field);
    // The long bar of 360 in tenths of a millimetre; the 150 is not in the text.
    EXPECT_TRUE(text.contains("\t36\t")) << text.constData();
    // Read into the same barcode, which alone still knows the 150.
    readBarcodeText(text, barcode, field);
    EXPECT_EQ(barcode.height, 150);
}

TEST(BarcodeInfo, Code128LeavesTheCheckDigitOfOtherKinds) {
    for (const bool wanted : {false, true}) {
        BarcodeInfo barcode;
        barcode.checkDigit = wanted;
        chooseBarcodeKind(barcode, BarcodeKind::kCode128);
        // True even where checkDigit is false, as CODE128 has a flag of its own.
        EXPECT_TRUE(checkDigitOf(barcode));
        chooseBarcodeKind(barcode, BarcodeKind::kCode39);
        EXPECT_EQ(checkDigitOf(barcode), wanted);
    }
}

}  // namespace
}  // namespace designer
