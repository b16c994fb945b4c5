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
    EXPECT_EQ(record.frame().size(), QSize(567, 567));

    for (const BarcodeKind kind :
         {BarcodeKind::kJan13, BarcodeKind::kJan8, BarcodeKind::kCode39, BarcodeKind::kNw7,
          BarcodeKind::kItf, BarcodeKind::kCode128, BarcodeKind::kUpc, BarcodeKind::kPdf417,
          BarcodeKind::kMicroPdf417}) {
        SCOPED_TRACE(static_cast<int>(kind));
        BarcodeInfo barcode;
        barcode.kind = kind;
        QSize across, down;
        ASSERT_GE(measureBarcode(form, barcode, {}, across), 0);
        EXPECT_GT(across.width(), 300);
        EXPECT_EQ(across.height(), 567);
        barcode.direction = 3;
        ASSERT_GE(measureBarcode(form, barcode, {}, down), 0);
        EXPECT_EQ(down, across.transposed());
    }
    BarcodeInfo barcode;
    QSize size(7, 8);
    EXPECT_LT(measureBarcode(form, barcode, "letters", size), 0);
    EXPECT_EQ(size, QSize(7, 8));
}

}  // namespace
}  // namespace designer
