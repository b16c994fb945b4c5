/*
 * Writes drawing calls as PDF operators into content_, between a begin() and an end(). A painting
 * method first calls useClip(), which may go back to an earlier graphics state and forget
 * settings_, then sets blend and colour, and last writes the path, picture or text; in another
 * order the settings could be lost. Patterns, pictures and fonts are objects of their own, which
 * the content names by number after adding that number to its resources. patterns_ outlives a
 * begin(), so that later contents can use the same patterns.
 */
#include "platform/pdf/pdf_canvas.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "platform/pdf/put.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {

namespace {

// Printers blacken every dot that a shape touches. Rounded numbers would reach into the next one:
// bars of a barcode would be a dot too wide, and pictures stretched by one.
constexpr double kInset = 1.0 / 64;

// A length in device pixels.
Exact at(double value) {
    // Four decimals are enough for kInset to survive: 10.015625 becomes 10.0156.
    return {std::round(value * 1e4) / 1e4};
}

// Readers smooth pictures that were stretched so.
bool isSmoothed(const DcState& state, const Image& image) {
    return state.stretchMode == HALFTONE && !image.keepsSize();
}

double part(std::uint32_t colour, int shift) {
    return (colour >> shift & 0xFF) / 255.0;
}

// Larger letters are drawn as shapes: some readers leave them out, and a font file cannot be scaled
// to any size.
bool isTooLarge(const GlyphMatrix& em, double unit) {
    // The largest entry of the matrix stands for the size, so that turned text is measured too:
    // 2000 pixels at 0.75 points each make 1500, which is too large.
    constexpr double kMostPoints = 1000;
    return std::max({std::abs(em.xx), std::abs(em.xy), std::abs(em.yx), std::abs(em.yy)}) * unit >
           kMostPoints;
}

}  // namespace

// Device rows count downwards and those of PDF upwards, hence the negative unit. With a unit of
// 0.75 and the origin (0, 842), pixel (100, 200) comes to (75, 692).
void PdfCanvas::begin(double unit, PointF origin) {
    unit_ = unit;
    origin_ = origin;
    content_ = {};
    // No Q is due here, as the new content has no q yet.
    clip_.reset();
    settings_ = {};
    put(content_.operators, Exact{unit}, " 0 0 ", Exact{-unit}, ' ', at(origin.x), ' ',
        at(origin.y), " cm\n");
}

PdfCanvas::Content PdfCanvas::end() {
    // Closes the q that useClip() left open.
    if (clip_) content_.operators.append("Q\n");
    return std::exchange(content_, {});
}

// Writes operators only if they differ from the last ones for this setting. This relies on
// settings_ matching what is in effect for the reader, so a Q that undoes settings must go with
// clearing it.
void PdfCanvas::set(Setting setting, std::string_view operators) {
    std::string& written = settings_[static_cast<std::size_t>(setting)];
    if (written == operators) return;
    written = operators;
    content_.operators.append(operators);
}

// The explicit string_view below picks the overload above. A std::string would match this template
// better, and it would call itself without end.
template <class... Pieces>
void PdfCanvas::set(Setting setting, const Pieces&... pieces) {
    std::string operators;
    put(operators, pieces...);
    set(setting, std::string_view(operators));
}

void PdfCanvas::useClip(const DcState& state) {
    // Compares pointers, not rectangles: an equal region in another object is written anew. clip_
    // shares ownership, so the address cannot pass to a different region meanwhile.
    if (state.clip == clip_) return;
    std::string& out = content_.operators;
    // W can only narrow a clip, so the old one has to be undone before another is set.
    if (clip_) out.append("Q\n");
    clip_ = state.clip;
    // Q brought back the colours and widths from before the q, so what was written since no longer
    // counts.
    settings_ = {};
    if (!clip_) return;
    out.append("q\n");
    for (const RECT& r : clip_->rects())
        put(out, r.left, ' ', r.top, ' ', widthOf(r), ' ', heightOf(r), " re\n");
    // W needs a path. A box without area hides everything, as an empty region must.
    if (clip_->rects().empty()) out.append("0 0 0 0 re\n");
    out.append("W n\n");
}

void PdfCanvas::setBlend(Blend blend) {
    constexpr std::string_view kNames[] = {"/Normal gs\n", "/Multiply gs\n", "/Screen gs\n",
                                           "/Difference gs\n"};
    // Normal is what a page starts with, so it stays unwritten until another blend has been used.
    // From then on it must be written to end that one.
    if (blend == Blend::Cover && !content_.resources.blends) return;
    content_.resources.blends = true;
    set(Setting::Blend, kNames[static_cast<std::size_t>(blend)]);
}

void PdfCanvas::setColour(Setting setting, std::uint32_t blueLow) {
    set(setting, at(part(blueLow, 16)), ' ', at(part(blueLow, 8)), ' ', at(part(blueLow, 0)),
        setting == Setting::Stroke ? " RG\n" : " rg\n");
}

// The number to write depends on the blend, so both come from the same choice. COLORREF has red in
// its low byte, hence the swap.
bool PdfCanvas::setSolid(Setting setting, COLORREF colour, int rop2) {
    const PaperColour result = paperColour(tableOfRop2(rop2), swapRedBlue(colour));
    if (result.leaves()) return false;
    BlendChoice choice;
    choice.add(result);
    setBlend(choice.blend());
    setColour(setting, result.paint(choice.blend()));
    return true;
}

bool PdfCanvas::setBrush(const DcState& state, const Brush& brush, int rop2) {
    if (brush.fill == Brush::Fill::none) return false;
    if (brush.fill == Brush::Fill::solid) return setSolid(Setting::Fill, brush.colour, rop2);
    const PaperPicture tile = paperTile(state, brush, rop2, true);
    const int pattern = patternOf(tile, state.brushOrigin);
    // A pattern shares the Fill setting with plain colours, so either is written again after the
    // other.
    content_.resources.patterns.add(pattern);
    setBlend(tile.blend);
    set(Setting::Fill, "/Pattern cs /P", pattern, " scn\n");
    return true;
}

// Gives the object number of the pattern for this tile and writes the object on first use.
int PdfCanvas::patternOf(const PaperPicture& tile, POINT origin) {
    // Origins that are whole tiles apart look the same: for a tile 8 wide, 19 becomes 3.
    origin = {origin.x % tile.width, origin.y % tile.height};
    // Unit and page origin belong to the key because they go into the matrix below: PDF places a
    // pattern by the page's own coordinates, not by the cm of begin(). A new entry is 0, which
    // stands for not yet written, and the reference fills it in at the end.
    int& number =
        patterns_[ContentHash().add(tile.key(), origin, unit_, origin_.x, origin_.y).key()];
    if (number) return number;
    std::string operators;
    PdfResources resources;
    if (!tile.seeThrough) {
        // A tile without gaps is one picture, a little smaller than its cell: for 8 by 8 it
        // measures 7.9688 and starts at 0.0156.
        const int picture = pictures_.store(tile, false);
        resources.pictures.add(picture);
        put(operators, at(tile.width - 2 * kInset), " 0 0 ", at(tile.height - 2 * kInset), ' ',
            at(kInset), ' ', at(kInset), " cm /Im", picture, " Do\n");
    } else {
        // A picture with nothing between its lines has no colour there, and readers that scale it
        // would mix that into the lines. So what shows of it is painted as shapes.
        put(operators, "1 0 0 -1 0 ", tile.height, " cm\n");
        std::uint32_t last = 0;
        for (int y = 0, below; y < tile.height; y = below) {
            // A copy, so that the comparison below holds even if rows() uses one buffer for all
            // rows.
            const std::vector<std::uint32_t> row(tile.rows(y), tile.rows(y) + tile.width);
            below = y + 1;
            // Equal rows become one band and equal neighbours in it one box, so an upright line
            // takes a single rectangle.
            while (below < tile.height && std::equal(row.begin(), row.end(), tile.rows(below)))
                ++below;
            for (int x = 0, end; x < tile.width; x = end) {
                for (end = x + 1; end < tile.width && row[end] == row[x];) ++end;
                // 0 is a pixel that shows nothing, which lets last use it for "no colour yet".
                if (row[x] == 0) continue;
                // The boxes so far are painted in their own colour first, since no colour may be
                // set between a path and its painting.
                if (row[x] != last) {
                    if (last) put(operators, "f\n");
                    last = row[x];
                    put(operators, at(part(last, 16)), ' ', at(part(last, 8)), ' ',
                        at(part(last, 0)), " rg\n");
                }
                put(operators, at(x + kInset), ' ', at(y + kInset), ' ', at(end - x - 2 * kInset),
                    ' ', at(below - y - 2 * kInset), " re\n");
            }
        }
        if (last) put(operators, "f\n");
    }
    // Upright and a little within its first dot: some readers place cells that are mirrored a dot
    // too high, and take the dot that holds the corner. Others move the corner to a whole dot, so
    // what is in the cell keeps within its dots either way.
    constexpr double kWithin = kInset / 2;
    std::string entries;
    put(entries, "/Type /Pattern\r\n/PatternType 1\r\n/PaintType 1\r\n/TilingType 1\r\n/BBox [0 0 ",
        tile.width, ' ', tile.height, "]\r\n/XStep ", tile.width, "\r\n/YStep ", tile.height,
        "\r\n/Matrix [", Exact{unit_}, " 0 0 ", Exact{unit_}, ' ');
    // The matrix places the lower left corner of the cell, hence the height. With a unit of 0.75,
    // the origin_ (0, 842), a brush origin of 0 and 8 rows, that is 842 - 6 and a little up:
    // 836.0059.
    put(entries, at(origin_.x + (origin.x + kWithin) * unit_), ' ',
        at(origin_.y - (origin.y + tile.height - kWithin) * unit_), "]\r\n/Resources ",
        resources.text());
    number = objects_.add();
    objects_.writeDeflated(number, entries, operators);
    return number;
}

// Walks through the points in step with the verbs: a move or line takes one, a curve three, a
// close none. The outline must hold just as many, as nothing here checks for the end.
void PdfCanvas::addPath(const Outline& outline, double shift) {
    std::string& out = content_.operators;
    const PointF* p = outline.points.data();
    const auto point = [&] {
        put(out, at(p->x + shift), ' ', at(p->y + shift), ' ');
        ++p;
    };
    for (const Outline::Verb verb : outline.verbs) switch (verb) {
            case Outline::Verb::move:
                point();
                out.append("m\n");
                break;
            case Outline::Verb::line:
                point();
                out.append("l\n");
                break;
            case Outline::Verb::curve:
                for (int i = 0; i < 3; ++i) point();
                out.append("c\n");
                break;
            case Outline::Verb::close:
                out.append("h\n");
                break;
        }
}

void PdfCanvas::addBox(const std::array<PointF, 4>& box) {
    Outline corners;
    corners.addPolygon(box);
    addPath(corners, 0);
}

void PdfCanvas::stroke(const DcState& state, const Outline& outline) {
    const Pen& pen = state.pen();
    // Cosmetic pens get flat ends and mitred corners whatever they ask for.
    const bool thin = pen.isCosmetic();
    set(Setting::Width, pen.width, " w\n");
    set(Setting::Cap, thin || pen.cap == PS_ENDCAP_FLAT ? "0 J\n"
                      : pen.cap == PS_ENDCAP_SQUARE     ? "2 J\n"
                                                        : "1 J\n");
    set(Setting::Join, thin || pen.join == PS_JOIN_MITER ? "0 j\n"
                       : pen.join == PS_JOIN_BEVEL       ? "2 j\n"
                                                         : "1 j\n");
    const std::vector<double> dashes = pen.strokedDashes(state.dashDpi);
    // The gaps of such a pen show the background colour, so an unbroken line in that colour goes
    // beneath the dashes. If the raster operation leaves the paper as it is for that colour, the
    // line is left out.
    if (!dashes.empty() && !pen.geometric && state.bkMode == OPAQUE &&
        setSolid(Setting::Stroke, state.bkColour, state.rop2)) {
        set(Setting::Dash, "[] 0 d\n");
        addPath(outline, 0);
        content_.operators.append("S\n");
    }
    if (!setSolid(Setting::Stroke, pen.colour, state.rop2)) return;
    std::string lengths;
    // Without dashes this gives "[] 0 d", an unbroken line, which also ends the dashes of an
    // earlier pen.
    for (const double length : dashes) put(lengths, at(length), ' ');
    set(Setting::Dash, '[', lengths, "] 0 d\n");
    // Written again, because S uses up the path.
    addPath(outline, 0);
    content_.operators.append("S\n");
}

bool PdfCanvas::outline(const DcState& state, const Outline& outline, bool fill, bool stroked) {
    if (outline.empty()) return true;
    useClip(state);
    // A null pen must count as none already here, as the fill below is moved when no pen covers
    // its edge.
    stroked = stroked && !state.pen().isNull();
    if (fill && setBrush(state, state.brush(), state.rop2)) {
        // Outlines run through the middle of their edge pixels. Where no pen covers that edge, the
        // filled pixels are those whose middle lies inside: the same area half a pixel up and left.
        addPath(outline, stroked ? 0 : -0.5);
        // WINDING is the nonzero rule of f; otherwise f* fills by even and odd. The pen comes
        // afterwards and so lies on top.
        content_.operators.append(state.polyFillMode == WINDING ? "f\n" : "f*\n");
    }
    if (stroked) stroke(state, outline);
    return true;
}

// A box from 10 to 20 is written as 10.0156 with a width of 9.9688, so it touches just its own ten
// dots. The result is true even when the brush paints nothing, since the call is dealt with.
bool PdfCanvas::fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) {
    useClip(state);
    if (setBrush(state, brush, rop2))
        put(content_.operators, at(rect.left + kInset), ' ', at(rect.top + kInset), ' ',
            at(widthOf(rect) - 2 * kInset), ' ', at(heightOf(rect) - 2 * kInset), " re f\n");
    return true;
}

void PdfCanvas::paint(const DcState& state, int picture, Blend blend,
                      const std::array<POINT, 3>& corners) {
    const auto& [upperLeft, upperRight, lowerLeft] = corners;
    // The inset points from one corner towards the other, so mirrored pictures shrink too: from 10
    // to 20 starts at 10.0156, from 20 to 10 at 19.9844 with a width of -9.9688.
    const auto away = [](std::int32_t from, std::int32_t to) {
        return from == to ? 0 : from < to ? kInset : -kInset;
    };
    // Without area the matrix could not be inverted. The products are taken in 64 bits, as two
    // sides of 100000 already exceed 32.
    if ((upperRight.x - upperLeft.x) * std::int64_t{lowerLeft.y - upperLeft.y} ==
        (upperRight.y - upperLeft.y) * std::int64_t{lowerLeft.x - upperLeft.x})
        return;  // on one line
    const bool isUpright = upperLeft.y == upperRight.y && upperLeft.x == lowerLeft.x;
    const double x = isUpright ? away(upperLeft.x, upperRight.x) : 0;
    const double y = isUpright ? away(upperLeft.y, lowerLeft.y) : 0;
    useClip(state);
    setBlend(blend);
    content_.resources.pictures.add(picture);
    std::string& out = content_.operators;
    // PDF draws a picture into the unit square with its last row at the bottom, so the matrix
    // starts at the lower left corner and its second axis runs to the upper left. The q and Q keep
    // the matrix from what follows; blend and clip are set before them and stay in effect.
    put(out, "q ", at(upperRight.x - upperLeft.x - 2 * x), ' ', at(upperRight.y - upperLeft.y), ' ',
        at(upperLeft.x - lowerLeft.x), ' ', at(upperLeft.y - lowerLeft.y + 2 * y), ' ');
    put(out, at(lowerLeft.x + x), ' ', at(lowerLeft.y - y), " cm /Im", picture, " Do Q\n");
}

bool PdfCanvas::image(const DcState& state, const Image& image) {
    return skewedImage(state, image, image.corners());
}

bool PdfCanvas::rowImage(const DcState& state, const Image& image, const PictureRows& rows) {
    const int number = pictures_.storePainted({widthOf(image.part), heightOf(image.part), rows});
    // Lets drawByKey() find the picture when it is drawn again.
    pictures_.setKey(image.key, number);
    paint(state, number, Blend::Cover, image.corners());
    return true;
}

// A JPEG is stored as it is if some blend can stand for the raster operation. Next come the rows
// of the picture, and what offers neither goes to the base class.
bool PdfCanvas::dibImage(const DcState& state, const DibImage& picture) {
    if (const std::optional<Blend> blend = jpegBlend(picture))
        paint(state, pictures_.store(picture.jpeg, isSmoothed(state, picture.image)), *blend,
              picture.jpegCorners());
    else if (const PictureRows rows = picture.rows())
        paintRows(state, picture.image, rows, picture.image.corners());
    else
        return Canvas::dibImage(state, picture);
    return true;
}

bool PdfCanvas::skewedImage(const DcState& state, const Image& image,
                            const std::array<POINT, 3>& corners) {
    paintRows(state, image, rowsIn(image.source, image.part), corners);
    return true;
}

void PdfCanvas::paintRows(const DcState& state, const Image& image, const PictureRows& rows,
                          const std::array<POINT, 3>& corners) {
    const bool smoothed = isSmoothed(state, image);
    const PaperPicture picture = paperPicture(image, rows, true, smoothed);
    const int number = pictures_.store(picture, smoothed);
    // Smoothed pictures are stored apart and get no key, as drawByKey() never looks for them.
    if (!smoothed) pictures_.setKey(image.key, number);
    paint(state, number, picture.blend, corners);
}

bool PdfCanvas::drawByKey(const DcState& state, const Image& image) {
    // 0 means unknown. Then nothing is painted, and false tells the caller so.
    const int number = isSmoothed(state, image) ? 0 : pictures_.find(image.key);
    if (number) paint(state, number, Blend::Cover, image.corners());
    return number != 0;
}

// Along the line a glyph begins where the one before ends, but for a distance that is written.
void PdfCanvas::showGlyphs(const GlyphGroup& group, PdfFace& face) {
    const GlyphMatrix& em = group.font->matrix();
    // There must be an inverse; text() skips fonts without one.
    const GlyphMatrix toEm = *em.inverse();
    std::string& out = content_.operators;
    // Letters in a PDF font stand upwards while em counts downwards, so the second axis is
    // negated.
    const auto begin = [&](PointF origin) {
        put(out, at(em.xx), ' ', at(em.yx), ' ', at(-em.xy), ' ', at(-em.yy), ' ', at(origin.x),
            ' ', at(origin.y), " Tm [");
    };
    PointF start;
    double pen = 0;  // thousandths of an em from there
    for (const GlyphGroup::Glyph& glyph : group.glyphs) {
        // Measured from the start of the line and not from the glyph before, so that rounding
        // errors do not add up.
        const double x = glyph.origin.x - start.x, y = glyph.origin.y - start.y;
        const double along = (toEm.xx * x + toEm.xy * y) * 1000;
        const double across = (toEm.yx * x + toEm.yy * y) * 1000;
        const bool isFirst = &glyph == group.glyphs.data();
        // More than a thousandth of an em off the line needs a new matrix, as TJ moves along the
        // line only.
        if (isFirst || std::abs(across) > 1) {
            if (!isFirst) out.append("] TJ\n");
            begin(start = glyph.origin);
            pen = 0;
        } else if (const double back = std::round(pen - along); back != 0) {
            // TJ subtracts its numbers. With the pen at 500 and the glyph at 520, -20 is written
            // and the pen moves on to 520.
            put(out, at(back));
            pen -= back;
        }
        put(out, '<', Hex{face.codeOf(glyph.index, glyph.text), 4}, '>');
        pen += face.perMilleWidth(glyph.index);
    }
    out.append("] TJ\n");
}

bool PdfCanvas::text(const DcState& state, const TextRun& run) {
    useClip(state);
    // Text takes no notice of the raster operation.
    setBlend(Blend::Cover);
    std::string& out = content_.operators;
    // The background goes first, to lie beneath the letters. It uses the Fill setting, so the text
    // colour can only be set after it.
    if (state.bkMode == OPAQUE) {
        setColour(Setting::Fill, swapRedBlue(state.bkColour));
        addBox(run.box);
        out.append("f\n");
    }
    setColour(Setting::Fill, swapRedBlue(state.textColour));
    for (const GlyphGroup& group : run.groups) {
        const GlyphMatrix& em = group.font->matrix();
        // This also keeps showGlyphs() from an inverse that does not exist.
        if (!em.inverse()) continue;  // too small to be seen
        // Without a face, or with one that is not usable, the letters are filled as outlines in
        // the same colour.
        PdfFace* const face =
            run.isAgain || isTooLarge(em, unit_) ? nullptr : &faces_.faceOf(*group.font);
        if (!face || !face->isUsable()) {
            Outline shapes;
            group.addOutlines(shapes);
            addPath(shapes, 0);
            out.append("f\n");
            continue;
        }
        content_.resources.fonts.add(face->object());
        set(Setting::Font, "/F", face->object(), " 1 Tf\n");
        // Each group has its own BT and ET, because the outlines of another group may not be
        // written inside them. The font size is 1, as the text matrix holds the whole scale.
        out.append("BT ");
        showGlyphs(group, *face);
        out.append("ET\n");
    }
    if (run.lines.empty()) return true;
    // One f fills all lines, still in the text colour. Its nonzero rule keeps boxes filled where
    // they overlap, if they run the same way round.
    for (const auto& line : run.lines) addBox(line);
    out.append("f\n");
    return true;
}

}  // namespace platform::inline oxlayer
