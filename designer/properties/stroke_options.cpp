/*
 * Builds the groups of pictures from which the style, ends and corners of a stroke are chosen.
 * Ends and corners are drawn by the painter from temporary records, placed so that only the part
 * in question falls inside the picture. The number of an option is the value stored in the stroke.
 * The groups have no parent yet, so the caller has to put them into a layout.
 */
#include "designer/properties/stroke_options.h"

#include "designer/properties/panel_rows.h"
#include "designer/widgets/surface.h"

namespace designer {
namespace {

constexpr QSize kPicture(52, 28);

}  // namespace

PictureOptions* lineStyleOptions(const char* name, const QString& title) {
    auto* options = new PictureOptions(name, title);
    for (const RowChoice& choice : rowChoices(PanelRow::kLineStyle))
        options->add(choice.value, choice.text);
    return options;
}

ObjectRecord sampleLine(QSize picture) {
    ObjectRecord line;
    line.kind = ObjectKind::kLine;
    line.sx = 0;
    line.sy = picture.height() * kTwipsPerPixel / 2;
    line.width = picture.width() * kTwipsPerPixel;
    return line;
}

PictureOptions* lineCapOptions(SamplePainter& samples) {
    auto* options = new PictureOptions("optLineCap", "線の端", 3);
    constexpr const char* kNames[] = {"丸", "四角", "平ら"};
    for (int cap = 0; cap < 3; ++cap) {
        ObjectRecord line = sampleLine(kPicture);
        // With a picture of 52 pixels the line starts at -52 and is then made about 87 long, so it
        // ends near pixel 35, two thirds across.
        line.sx = -line.width;  // only its end is seen
        line.width += line.width * 2 / 3;
        line.line.stroke = {kMillimetres + 400, 0, cap, 0};
        options->add(cap, samples.icon(line, kPicture), kNames[cap]);
    }
    return options;
}

PictureOptions* lineJoinOptions(SamplePainter& samples) {
    auto* options = new PictureOptions("optLineJoin", "線の接合部", 3);
    constexpr const char* kNames[] = {"丸", "角", "面取り"};
    for (int join = 0; join < 3; ++join) {
        ObjectRecord box;  // of which only a corner is seen
        box.kind = ObjectKind::kBox;
        // The corner lies 13 pixels in from the left and the top; with sides of 100 pixels the
        // other three fall outside the picture.
        box.sx = box.sy = 13 * kTwipsPerPixel;
        box.width = box.height = 100 * kTwipsPerPixel;
        box.look.fillPattern = 0;
        box.look.stroke = {kMillimetres + 400, 0, 0, join};
        options->add(join, samples.icon(box, kPicture), kNames[join]);
    }
    return options;
}

}  // namespace designer
