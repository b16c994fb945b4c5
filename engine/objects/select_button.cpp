/*
 * Draws a select button from a DATA2 record whose text decoration bytes hold codes for style,
 * place, size and pen. placeButton turns the codes into a rectangle in device pixels, or into
 * nothing when one is unknown. Styles up to 16 are pictures in 16 greys, computed from distances
 * to simple outlines and kept for later buttons; the styles above are rings drawn with a pen, and
 * only around a checked choice. In a PDF both kinds go to the writer as well as to the device
 * calls. The label with the field's name follows in every case where the record exists.
 */
#include "engine/objects/select_button.h"

#include <array>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <optional>
#include <string>
#include <vector>

#include "engine/form/field_values.h"
#include "engine/output/context.h"
#include "engine/output/design_aids.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/output/restored.h"
#include "engine/paint/line_width.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/fork_safe.h"

namespace ox {

namespace {

constexpr int kSide = 92;  // of the pictures

// Stored in the bytes that hold a text's decorations.
struct Button {
    std::int32_t style;   // 11 to 16 pictures, 17 circle, 18 wide and 19 tall ellipse
    std::int32_t across;  // place in the frame: 11 start, 12 middle, 13 end
    std::int32_t down;
    std::int32_t size;  // 11 to 15
    std::int32_t pen;   // 11 to 15

    explicit Button(const Data2Record& field)
        : style(field.wordWrap),
          across(field.strikeout),
          down(field.kinsoku),
          size(field.lineFeed),
          pen(field.outline) {}
};

constexpr bool isCode(std::int32_t value) {
    return value >= 11 && value <= 15;
}

// Signed distances to outlines, below 0 inside.
double toCircle(double x, double y, double radius) {
    return std::hypot(x, y) - radius;
}
// Takes the larger of the two axis distances. Beyond a corner this is less than the true distance,
// which keeps the outer corners of a frame sharp instead of rounding them.
double toSquare(double x, double y, double half) {
    return std::max(std::abs(x), std::abs(y)) - half;
}
// Finds the nearest point of the segment as a share `t` of its length and measures from there.
// Clamping `t` to 0 to 1 gives the stroke round ends. The two end points must differ, or the
// division is by zero.
double toSegment(double x, double y, double x1, double y1, double x2, double y2, double half) {
    const double dx = x2 - x1, dy = y2 - y1;
    const double t = std::clamp(((x - x1) * dx + (y - y1) * dy) / (dx * dx + dy * dy), 0.0, 1.0);
    return std::hypot(x - x1 - t * dx, y - y1 - t * dy) - half;
}
// The smaller of two distances joins two strokes into one figure. They meet at (-6, 18), the low
// point of the mark, as y grows downwards here.
double toCheckMark(double x, double y) {
    return std::min(toSegment(x, y, -20, 2, -6, 18, 5), toSegment(x, y, -6, 18, 22, -20, 5));
}
double toCross(double x, double y) {
    return std::min(toSegment(x, y, -19, -19, 19, 19, 5), toSegment(x, y, -19, 19, 19, -19, 5));
}

// Grey at a point counted from the middle, 0 black to 1: a frame, and a mark where it is checked.
// The first three styles are sunken, the others flat; of each three the last one is round.
double greyAt(std::int32_t style, bool checked, double x, double y) {
    // Turns a distance into the covered share of a pixel, for smooth edges: half a pixel inside
    // gives 1, on the outline 0.5, half a pixel outside 0.
    const auto coverage = [](double distance) { return std::clamp(0.5 - distance, 0.0, 1.0); };
    // Styles 11 and 14 give 0, a check mark; 12 and 15 give 1, a cross; 13 and 16 give 2, a round
    // frame with a disc.
    const std::int32_t look = (style - 11) % 3;
    const bool sunken = style <= 13;
    const bool round = look == 2;

    const double width = sunken ? 6 : 3;
    const double outline = round ? toCircle(x, y, 39) : toSquare(x, y, 38);
    const double shade = !sunken ? 0 : x + y < 0 ? 0.4 : 0.75;  // light comes from the top left
    // The absolute value makes a band on both sides of the outline. A sunken square has its
    // outline at 38 and a width of 6, so the band runs from 35 to 41 and stays within the 46
    // pixels from the middle to the edge.
    double grey = 1 - (1 - shade) * coverage(std::abs(outline) - width / 2);
    // Multiplying darkens what is there, so the mark comes out black and its soft edges blend with
    // the ground.
    if (checked)
        grey *= 1 - coverage(round       ? toCircle(x, y, 20)
                             : look == 0 ? toCheckMark(x, y)
                                         : toCross(x, y));
    return grey;
}

// A packed bottom-up DIB of 16 greys.
std::vector<std::uint8_t> makePicture(std::int32_t style, bool checked) {
    // Rows of a DIB are padded to four bytes: 92 pixels of 4 bits take 46 bytes, and (92 + 7) / 8
    // * 4 gives 48.
    constexpr int kStride = (kSide + 7) / 8 * 4;
    platform::BITMAPINFOHEADER header;
    header.biWidth = header.biHeight = kSide;
    header.biBitCount = 4;
    header.biSizeImage = kStride * kSide;
    std::vector<std::uint8_t> dib(sizeof header + 64 + header.biSizeImage);
    std::memcpy(dib.data(), &header, sizeof header);
    // Grey i has i * 17 in blue, green and red, so that 15 reaches 255. The fourth byte of each
    // entry stays 0 from the vector.
    for (int i = 0; i < 16; ++i) std::memset(&dib[sizeof header + i * 4], i * 17, 3);
    std::uint8_t* rows = &dib[sizeof header + 64];
    for (int y = 0; y < kSide; ++y)
        for (int x = 0; x < kSide; ++x) {
            // Samples the middle of each pixel, from -45.5 to 45.5, so the picture is symmetrical.
            // Adding 0.5 after the scaling rounds to the nearest of the 16 greys.
            const int grey = static_cast<int>(
                greyAt(style, checked, x + 0.5 - kSide / 2.0, y + 0.5 - kSide / 2.0) * 15 + 0.5);
            // The top row is stored last, and the left pixel of a pair sits in the upper four
            // bits. The OR relies on the bytes being 0 at first.
            rows[(kSide - 1 - y) * kStride + x / 2] |= x % 2 ? grey : grey << 4;
        }
    return dib;
}

const std::vector<std::uint8_t>& buttonPicture(std::int32_t style, bool checked) {
    const auto& pictures = platform::madeOnce([] {
        std::array<std::vector<std::uint8_t>, 12> made;
        for (int i = 0; i < 12; ++i) made[i] = makePicture(11 + i / 2, i % 2 == 1);
        return made;
    });
    // Each style has two neighbours, unchecked first: style 14 checked is (14 - 11) * 2 + 1 = 7,
    // which the loop made from 11 + 7 / 2 = 14 with an odd index.
    return pictures[(style - 11) * 2 + checked];
}

// Hundredths of a millimetre from the frame's edge; nothing for an unknown place. A button a little
// larger than its frame reaches over the edge.
std::optional<std::int32_t> placeIn(std::int32_t frame, std::int32_t button, std::int32_t place) {
    // A button more than 1 mm larger than its frame starts at the frame's edge, whatever the
    // place. Below that limit the middle may turn negative: a frame of 500 and a button of 600
    // give -50.
    if (frame + 100 < button) return 0;
    switch (place) {
        case 11:
            // Start and end keep 1 mm from the edge. In a frame of 1000 a button of 400 lies at
            // 100, 300 or 500.
            return 100;
        case 12:
            return (frame - button) / 2;
        case 13:
            return frame - button - 100;
        default:
            return std::nullopt;
    }
}

void drawPicture(OutputContext& context, const Button& button, bool checked,
                 const platform::RECT& box) {
    const auto& dib = buttonPicture(button.style, checked);
    constexpr std::size_t kPalette = sizeof(platform::BITMAPINFOHEADER);
    // The pixels follow the header and 16 palette entries of 4 bytes.
    const std::span<const std::uint8_t> bits = std::span(dib).subspan(kPalette + 64);
    const std::int32_t width = box.right - box.left;
    const std::int32_t height = box.bottom - box.top;
    if (PdfWriter* pdf = pdfOf(context)) {
        Dib picture;
        picture.width = picture.height = kSide;
        picture.bitCount = 4;
        picture.palette = std::span(dib).subspan(kPalette, 64);
        picture.bits = bits;
        // Style, state and size all go into the name: style 12, checked, in size 14 is
        // selbutton12114.
        const std::string name = "selbutton" + std::to_string(button.style) +
                                 (checked ? "1" : "0") + std::to_string(button.size);
        // With SRCAND the white parts of the picture leave the page below visible.
        pdf->drawDib(name, box.left, box.top, width, height, picture, platform::SRCAND);
    }
    // The page below a PDF learns of it as well, in case a later object is captured from there.
    const Restored shadowPageOnly(context.pdfCapture, true);
    // The picture has a fixed size and is scaled to the box. HALFTONE averages the pixels, so thin
    // frames and soft edges survive when it shrinks; the former mode is put back for later
    // objects.
    const std::int32_t before = devSetStretchBltMode(context, platform::HALFTONE);
    devStretchDIBits(context, box.left, box.top, width, height, 0, 0, kSide, kSide, bits,
                     reinterpret_cast<const platform::BITMAPINFO*>(dib.data()), platform::SRCCOPY);
    devSetStretchBltMode(context, before);
}

// Where the button lies in its field, in device pixels; nothing for codes that are unknown.
std::optional<platform::RECT> placeButton(const OutputContext& context, const Data2Record& field,
                                          const Button& button) {
    // Hundredths of a millimetre for the size codes 11 to 15, so 3.5 to 6 mm. The long sides are
    // one and a half times the short ones.
    constexpr std::int32_t kShortSides[] = {350, 400, 450, 500, 600};
    constexpr std::int32_t kLongSides[] = {525, 600, 675, 750, 900};
    // The size has to be checked before it serves as an index into the two tables.
    if (button.style > 19 || !isCode(button.size)) return std::nullopt;
    const std::int32_t shortSide = kShortSides[button.size - 11];
    const std::int32_t longSide = kLongSides[button.size - 11];
    const std::int32_t width = button.style == 18 ? longSide : shortSide;
    const std::int32_t height = button.style == 19 ? longSide : shortSide;
    const auto x = placeIn(twipsToHundredthMm(field.width), width, button.across);
    const auto y = placeIn(twipsToHundredthMm(field.height), height, button.down);
    if (!x || !y) return std::nullopt;

    // Scales a length on its own and not as the difference of two page points, so buttons of one
    // size have equally many pixels wherever they lie.
    const auto pixels = [&](std::int32_t length) {
        return twipsToPixels(hundredthMmToTwips(length) * context.view.zoom / 100,
                             context.view.targetDpi);
    };
    const auto [left, top] = pageTransform(context).point(field.sx + hundredthMmToTwips(*x),
                                                          field.sy + hundredthMmToTwips(*y));
    return platform::RECT{left, top, left + pixels(width), top + pixels(height)};
}

// 0, or -1 when the pen cannot be made.
std::int32_t drawRing(OutputContext& context, std::int32_t penCode, platform::COLORREF colour,
                      const platform::RECT& box) {
    // Codes 11 to 15 become 20 to 100 above kFirstMetricWidth, in the form of a stored line width,
    // so both width functions can take it.
    const std::int32_t stored = kFirstMetricWidth + (penCode - 10) * 20;
    const std::int32_t width = lineWidthToPixels(context, stored);
    if (PdfWriter* pdf = pdfOf(context)) {
        pdf->setPen({colour, lineWidthToPixels100(context, stored)});
        pdf->setFill({0, colour});
    }
    const platform::HPEN pen = platform::CreatePen(platform::PS_SOLID, width, colour);
    if (!pen) return -1;
    const SelectedObject outline(context, pen);
    // Without a brush the choice inside the ring stays readable.
    const SelectedObject hollow(context, platform::GetStockObject(platform::NULL_BRUSH));
    devEllipse(context, box.left, box.top, box.right, box.bottom);
    return 0;
}

}  // namespace

std::int32_t drawSelectButton(OutputContext& context, std::int32_t index) {
    const auto* field = context.form.section().record<Data2Record>(DATA2, index);
    if (!field) return 0;
    const Button button(*field);
    const DataValue* value = context.fieldValues->data(DATA2, index);
    // Outside a report there is no value to ask for, so the button is shown checked and its mark
    // or ring can be seen. In a report only the exact text 1 checks it; a missing value leaves it
    // unchecked.
    const bool checked = context.printMode != 1 || (value && value->text == u"1");

    std::int32_t result = 0;
    if (const auto box = placeButton(context, *field, button)) {
        // A picture shows both states, but an unchecked ring draws nothing at all. A ring with an
        // unknown pen code is left out too, and the result stays 0.
        if (button.style <= 16)
            drawPicture(context, button, checked, *box);
        else if (checked && isCode(button.pen))
            result = drawRing(context, button.pen, inked(context, *field).fc, *box);
    }
    drawFieldNameLabel(context, DATA2, index, field->sx, field->sy);
    return result;
}

}  // namespace ox
