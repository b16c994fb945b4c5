/*
 * Makes the pictures that show what a deformation or a bevel does to a text, and the example value
 * for a mask. Both pictures start from the record of sampleText, add size and effects and have
 * SamplePainter draw it; sampleValue makes up a value that fits the parsed mask and formats it
 * with ox::formatByMask.
 */
#include "designer/properties/text_samples.h"

#include "designer/document/edit_mask.h"
#include "designer/document/text_bytes.h"
#include "designer/widgets/surface.h"
#include "engine/api/field_format.h"

namespace designer {
namespace {

ObjectRecord sampleText(const QString& words, int fontNo, QSize size) {
    constexpr int kMargin = 2;
    ObjectRecord text;
    // The box is counted in twips and keeps the margin on all sides: a picture of 100 by 40 pixels
    // leaves 96 by 36.
    text.kind = ObjectKind::kText;
    text.sx = text.sy = kMargin * kTwipsPerPixel;
    text.width = (size.width() - 2 * kMargin) * kTwipsPerPixel;
    text.height = (size.height() - 2 * kMargin) * kTwipsPerPixel;
    text.words = words;
    text.text.fontNo = fontNo;
    text.look.backMode = 1;
    return text;
}

}  // namespace

QImage deformedText(SamplePainter& samples, int fontNo, int shape, int degree, QSize size) {
    ObjectRecord text = sampleText("文字ABC", fontNo, size);
    text.text.fontSize = size.width() * 5 / 3;  // as wide as its box, or letters would overlap
    text.text.lineFeed = 3;
    text.text.effects.textTransform = shape;
    text.text.effects.transformDegree = degree;
    return samples.object(text, size);
}

QString sampleValue(const QString& mask) {
    if (mask.isEmpty()) return {};
    const EditMask parts = parseEditMask(mask);
    QString value;
    if (parts.kind == EditMask::Kind::kText) {
        value = leftBytes("文字ABC", parts.columns);
    } else if (parts.kind == EditMask::Kind::kNumber) {
        // Digits start again at 0 after 9. With 3 digits and 2 decimals the value is 123.55.
        for (int digit = 1; digit <= parts.digits; ++digit) value += QString::number(digit % 10);
        if (parts.decimals > 0) value += u'.' + QString(parts.decimals, u'5');
    } else {
        // A mask with a date gets the time as well, whether it shows it or not.
        value = parts.withDate ? "2005/08/31 08:52:05" : "08:52:05";
    }
    const auto shown =
        ox::formatByMask({}, toBytes(mask).toStdString(), toBytes(value).toStdString());
    return shown.text ? fromBytes(QByteArray::fromStdString(*shown.text)) : mask;
}

QImage bevelledText(SamplePainter& samples, int fontNo, int style, QSize size) {
    ObjectRecord text = sampleText("3D", fontNo, size);
    text.text.fontSize = size.height() * 7;
    text.text.bold = 1;
    text.look.foreColour = 0xA0A0A0;
    text.text.effects.frameDepth = 50;
    text.text.effects.frameStyle = style;
    return samples.object(text, size);
}

}  // namespace designer
