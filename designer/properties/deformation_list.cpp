/*
 * Offers the text deformations as a grid of icons. The chosen one is reported as a number from 1,
 * which is its row plus one. The constructor adds the rows without pictures; drawPictures() fills
 * these in later through deformationPicture(), which paints a sample record for each.
 */
#include "designer/properties/deformation_list.h"

#include <QSignalBlocker>

#include "designer/widgets/surface.h"

namespace designer {
namespace {

constexpr QSize kPicture(56, 36);

}  // namespace

QImage deformationPicture(SamplePainter& samples, int shape, int degree, QSize size) {
    ObjectRecord text;
    text.kind = ObjectKind::kText;
    // Two pixels stay free on each side: a picture 56 wide gets a text 52 wide.
    text.sx = text.sy = 2 * kTwipsPerPixel;
    text.width = (size.width() - 4) * kTwipsPerPixel;
    text.height = (size.height() - 4) * kTwipsPerPixel;
    text.words = "文字ABC";
    text.text.fontSize = size.height() * 4;
    text.look.backMode = 1;
    text.look.textFillPattern = 0;
    text.look.effects.textEffectKind = shape;
    text.look.effects.textEffectDegree = degree;
    return samples.object(text, size);
}

DeformationList::DeformationList(const char* name) {
    setObjectName(name);
    setAccessibleName("文字の変形");
    setViewMode(IconMode);
    setMovement(Static);
    setResizeMode(Adjust);
    setIconSize(kPicture);
    setGridSize(kPicture + QSize(8, 8));
    setFixedWidth(5 * gridSize().width() + 24);
    for (int shape = 1; shape <= kDeformations; ++shape) {
        auto* item = new QListWidgetItem(this);
        item->setData(Qt::AccessibleTextRole, QString::number(shape));
    }
    // A click on the row that is already current changes no row, so clicks are reported as well as
    // row changes.
    connect(this, &QListWidget::itemClicked, this, [this] { Q_EMIT edited(currentRow() + 1); });
    connect(this, &QListWidget::currentRowChanged, this, [this](int row) {
        if (row >= 0) Q_EMIT edited(row + 1);
    });
}

void DeformationList::drawPictures(SamplePainter& samples) {
    constexpr int kClearDegree = 70;
    // Stops at the first row that has an icon, so a second call draws nothing.
    for (int row = 0; row < count() && item(row)->icon().isNull(); ++row)
        item(row)->setIcon(QIcon(
            QPixmap::fromImage(deformationPicture(samples, row + 1, kClearDegree, kPicture))));
}

void DeformationList::setValue(int shape) {
    // Without this, edited() would go out for a value that the user did not choose.
    const QSignalBlocker quiet(this);
    setCurrentRow(shape - 1);
}

}  // namespace designer
