/*
 * Draws pages on a cairo PDF surface, whose bytes pass through writeBytes() to filter_.
 * startPage() makes page_, the drawing calls work on it inside a Drawing, endPage() has cairo
 * write it, and finish() ends the document and repeats pages where copies ask for it. Pictures are
 * named by their content and their number on the page; once a page is written, storedPictures_
 * holds the names that later pages can use without handing over the pixels again. Text and output
 * take a CairoTurn, so that one thread at a time does them.
 */
#include "platform/print/printed_pdf.h"

#include <cairo-ft.h>
#include <cairo-pdf.h>

#include <algorithm>
#include <cmath>
#include <mutex>
#include <new>
#include <string>
#include <utility>
#include <vector>

#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/font/font_face.h"
#include "platform/fork_safe.h"
#include "platform/free_memory.h"
#include "platform/print.h"
#include "platform/print/paper_picture.h"
#include "platform/print/pdf_copies.h"
#include "platform/rect.h"
#include "platform/system_error.h"

namespace platform::inline oxlayer {

namespace {

// Cairo keeps a few font files open for all threads, and closes one for the next even where another
// thread reads it. So what has to do with documents and fonts is one thread's turn at a time.
class CairoTurn {
  public:
    CairoTurn() : lock_(guard()) {}

  private:
    static ForkSafe<std::mutex>& guard() {
        return madeOnce([] { return ForkSafe<std::mutex>(); });
    }

    // Declared before lock_, so the pause begins before the wait for the lock and ends after its
    // release.
    const ForkPause pause_;
    const std::lock_guard<ForkSafe<std::mutex>> lock_;
};

// One drawing call on the page: its clip, and the page's own state again afterwards.
class Drawing {
  public:
    Drawing(cairo_t* page, const DcState& state) : page_(page) {
        cairo_save(page);
        // No clip leaves the whole page open, while a clip without rectangles gives an empty path,
        // and clipping to that hides everything.
        if (!state.clip) return;
        for (const RECT& r : state.clip->rects())
            cairo_rectangle(page, r.left, r.top, widthOf(r), heightOf(r));
        cairo_clip(page);
    }
    ~Drawing() { cairo_restore(page_); }
    Drawing(const Drawing&) = delete;
    Drawing& operator=(const Drawing&) = delete;

    // An error stays with a cairo context, so one look at the end covers all calls of the drawing.
    bool done() const { return cairo_status(page_) == CAIRO_STATUS_SUCCESS; }

  private:
    const ForkPause pause_;  // cairo has locks of its own
    cairo_t* page_;
};

// Expects red in bits 16 to 23 and blue in the lowest byte, as cairo's pixels have them: 0xFF8000
// gives 1, 0.502 and 0. A COLORREF has red lowest and goes through swapRedBlue() first.
void setColour(cairo_t* page, std::uint32_t blueLow) {
    cairo_set_source_rgb(page, (blueLow >> 16 & 0xFF) / 255.0, (blueLow >> 8 & 0xFF) / 255.0,
                         (blueLow & 0xFF) / 255.0);
}

void setBlend(cairo_t* page, Blend blend) {
    // Indexed by the value of Blend, so the entries must keep the order of that enum, and a new
    // value there needs one here.
    constexpr cairo_operator_t kOperators[] = {CAIRO_OPERATOR_OVER, CAIRO_OPERATOR_MULTIPLY,
                                               CAIRO_OPERATOR_SCREEN, CAIRO_OPERATOR_DIFFERENCE};
    cairo_set_operator(page, kOperators[static_cast<int>(blend)]);
}

// False when nothing is to be painted.
bool setSolid(cairo_t* page, COLORREF colour, int rop2) {
    // The raster operation and the colour tell what becomes of the paper. That decides the blend,
    // and only with the blend is it known which colour to paint, hence the choice before paint().
    const PaperColour result = paperColour(tableOfRop2(rop2), swapRedBlue(colour));
    if (result.leaves()) return false;
    BlendChoice choice;
    choice.add(result);
    setBlend(page, choice.blend());
    setColour(page, result.paint(choice.blend()));
    return true;
}

// A picture with nothing between its lines has no colour there, and readers that scale it would mix
// that into the lines. So what shows of it is painted as shapes.
Surface shapesOf(cairo_surface_t* tile) {
    const int width = cairo_image_surface_get_width(tile);
    const int height = cairo_image_surface_get_height(tile);
    const cairo_rectangle_t all{0, 0, double(width), double(height)};
    // The bounds keep the full size of the tile with its empty edges, so that it repeats at the
    // same distance as the picture would.
    Surface shapes(cairo_recording_surface_create(CAIRO_CONTENT_COLOR_ALPHA, &all));
    cairo_t* const page = cairo_create(shapes.get());
    // Pixels of 0 are skipped below, so the first painted one always differs from this and sets
    // its colour.
    std::uint32_t last = 0;
    for (int y = 0; y < height; ++y) {
        const auto* row = reinterpret_cast<const std::uint32_t*>(
            cairo_image_surface_get_data(tile) +
            std::ptrdiff_t{y} * cairo_image_surface_get_stride(tile));
        for (int x = 0, end; x < width; x = end) {
            // Equal neighbours become one rectangle: in a row 0 0 K K K 0, the run from x = 2 ends
            // at 5 and is drawn 3 wide.
            for (end = x + 1; end < width && row[end] == row[x];) ++end;
            if (row[x] == 0) continue;
            if (row[x] != last) {
                // Paints what was gathered in the former colour, so it must come before the
                // change. Filling also empties the path; the first time there is nothing in it
                // yet.
                cairo_fill(page);
                setColour(page, last = row[x]);
            }
            cairo_rectangle(page, x, y, end - x, 1);
        }
    }
    // The last colour has no change after it that would paint it.
    cairo_fill(page);
    cairo_destroy(page);
    return shapes;
}

// Sets the brush as the source of the page; false when it paints nothing.
bool setBrush(cairo_t* page, const DcState& state, const Brush& brush, int rop2) {
    if (brush.fill == Brush::Fill::none) return false;
    if (brush.fill == Brush::Fill::solid) return setSolid(page, brush.colour, rop2);

    PaperPicture picture = paperTile(state, brush, rop2, true);
    // The key is made from pixels, so it must be taken before shapes replace them.
    std::string name = "tile-" + contentKey(picture.surface.get());
    if (cairo_image_surface_get_format(picture.surface.get()) == CAIRO_FORMAT_ARGB32)
        picture.surface = shapesOf(picture.surface.get());
    setPictureName(picture.surface.get(), std::move(name));
    setBlend(page, picture.blend);
    // The tile begins at the brush origin, so areas filled one after the other with the same
    // origin join without a seam.
    cairo_set_source_surface(page, picture.surface.get(), state.brushOrigin.x, state.brushOrigin.y);
    cairo_pattern_set_extend(cairo_get_source(page), CAIRO_EXTEND_REPEAT);
    cairo_pattern_set_filter(cairo_get_source(page), CAIRO_FILTER_NEAREST);
    return true;
}

// Printers blacken every dot that a shape touches. The file's rounded numbers would reach into the
// next one: bars of a barcode would be a dot too wide, and pictures stretched by one.
constexpr double kInset = 1.0 / 16;

// Each verb uses up its own number of points: one for a move or a line, three for a curve, none
// for closing. The outline must hold exactly as many as its verbs ask for, since nothing here
// checks the end.
void addPath(cairo_t* page, const Outline& outline, double shift) {
    const PointF* p = outline.points.data();
    const auto x = [&](int i) { return p[i].x + shift; };
    const auto y = [&](int i) { return p[i].y + shift; };
    for (const Outline::Verb verb : outline.verbs) switch (verb) {
            case Outline::Verb::move:
                cairo_move_to(page, x(0), y(0));
                p += 1;
                break;
            case Outline::Verb::line:
                cairo_line_to(page, x(0), y(0));
                p += 1;
                break;
            case Outline::Verb::curve:
                cairo_curve_to(page, x(0), y(0), x(1), y(1), x(2), y(2));
                p += 3;
                break;
            case Outline::Verb::close:
                cairo_close_path(page);
                break;
        }
}

void strokePath(cairo_t* page, const DcState& state, const Pen& pen) {
    cairo_set_line_width(page, pen.width);
    // Cosmetic pens get flat ends and mitred corners, whatever their own cap and join say.
    const bool thin = pen.isCosmetic();
    cairo_set_line_cap(page, thin || pen.cap == PS_ENDCAP_FLAT ? CAIRO_LINE_CAP_BUTT
                             : pen.cap == PS_ENDCAP_SQUARE     ? CAIRO_LINE_CAP_SQUARE
                                                               : CAIRO_LINE_CAP_ROUND);
    cairo_set_line_join(page, thin || pen.join == PS_JOIN_MITER ? CAIRO_LINE_JOIN_MITER
                              : pen.join == PS_JOIN_BEVEL       ? CAIRO_LINE_JOIN_BEVEL
                                                                : CAIRO_LINE_JOIN_ROUND);
    const std::vector<double> dashes = pen.strokedDashes();
    if (!dashes.empty()) {
        // In opaque mode the gaps of a dashed cosmetic pen show the background colour. So the
        // whole line is first stroked in that colour, before the dashes are set, and the path is
        // kept for the dashes above it.
        if (!pen.geometric && state.bkMode == OPAQUE && setSolid(page, state.bkColour, state.rop2))
            cairo_stroke_preserve(page);
        cairo_set_dash(page, dashes.data(), static_cast<int>(dashes.size()), 0);
    }
    if (setSolid(page, pen.colour, state.rop2)) cairo_stroke(page);
}

PackedPicture packPixels(cairo_surface_t* pixels) {
    // The rows are read in place, so the surface must live until packPicture() returns. They lie a
    // stride apart, which may be more than the width.
    const unsigned char* const data = cairo_image_surface_get_data(pixels);
    const std::ptrdiff_t stride = cairo_image_surface_get_stride(pixels);
    return packPicture(
        cairo_image_surface_get_width(pixels), cairo_image_surface_get_height(pixels),
        [=](int y) { return reinterpret_cast<const std::uint32_t*>(data + y * stride); });
}

// Readers smooth pictures that were stretched so, and cairo stores them apart from others.
bool isSmoothed(const DcState& state, const Image& image) {
    return state.stretchMode == HALFTONE && !image.keepsSize();
}

std::string nameOf(const std::string& content, int number) {
    return content + '-' + std::to_string(number);
}

// The text of a group's glyphs, one cluster each, so that readers of the document find it whatever
// the font's own tables say.
struct ReadableGlyphs {
    std::string text;
    std::vector<cairo_text_cluster_t> clusters;
};

ReadableGlyphs readable(const TextRun& run) {
    ReadableGlyphs result;
    // A run of several groups gets no clusters, and text() then shows its glyphs without their
    // text.
    if (run.groups.size() != 1) return result;
    std::u16string_view rest = run.text;
    while (!rest.empty()) {
        const std::size_t units = firstCharLength(rest);
        const std::string character = utf8FromUtf16(rest.substr(0, units));
        result.text += character;
        // One cluster is the bytes of one character and a single glyph: "a€" gives clusters of 1
        // and 3 bytes.
        result.clusters.push_back({static_cast<int>(character.size()), 1});
        rest.remove_prefix(units);
    }
    // Where letters were joined or split into other glyphs, the counts differ and the pairs would
    // be wrong, so the text is given up as a whole.
    if (result.clusters.size() != run.groups[0].glyphs.size()) return {};
    return result;
}

// Larger letters are drawn as shapes: some readers leave them out, and a font file cannot be scaled
// to any size.
bool isTooLarge(cairo_t* page, const GlyphMatrix& em) {
    constexpr double kMostPoints = 1000;
    // The larger part of each axis also covers turned letters, whose size lies in xy and yx.
    // Turned into points, an em of 9000 dots at a unit of 0.12 is 1080 and too large.
    double width = std::max(std::abs(em.xx), std::abs(em.xy));
    double height = std::max(std::abs(em.yx), std::abs(em.yy));
    cairo_user_to_device_distance(page, &width, &height);
    return std::max(width, height) > kMostPoints;
}

void addBox(cairo_t* page, const std::array<PointF, 4>& box) {
    for (const PointF& corner : box) cairo_line_to(page, corner.x, corner.y);
    cairo_close_path(page);
}

cairo_status_t writeBytes(void* filter, const unsigned char* data, unsigned size) {
    // Cairo is C code that an exception must not pass through, so a lack of memory goes back as a
    // status, which cairo then keeps.
    try {
        const std::string_view bytes(reinterpret_cast<const char*>(data), size);
        return static_cast<PdfPictureFilter*>(filter)->write(bytes) ? CAIRO_STATUS_SUCCESS
                                                                    : CAIRO_STATUS_WRITE_ERROR;
    } catch (const std::bad_alloc&) {
        return CAIRO_STATUS_NO_MEMORY;
    }
}

// Cairo crashes where it has no memory to look at the pixel that stands for a picture.
cairo_status_t showPage(cairo_t* page, bool hasPictures) {
    constexpr std::size_t kWritingPage = 1 << 20;
    try {
        std::optional<MemoryReserve> reserve;
        // If the reserve cannot be had, the page ends with a status before cairo begins to write
        // it.
        if (hasPictures) reserve.emplace(kWritingPage);
        cairo_show_page(page);
        return cairo_status(page);
    } catch (const std::bad_alloc&) {
        return CAIRO_STATUS_NO_MEMORY;
    }
}

// What write() gives, which has cairo write to the file.
template <typename Write>
cairo_status_t written(ReadableOutput& file, Write write) {
    // The turn ends with the inner function, so release() runs when other threads may use cairo
    // again. It is called in any case, but its failure counts only where cairo reported none, so
    // that the first cause is kept.
    file.hold();
    const cairo_status_t status = [&] {
        const CairoTurn turn;
        return write();
    }();
    return file.release() || status ? status : CAIRO_STATUS_WRITE_ERROR;
}

std::int32_t result(cairo_status_t status) {
    constexpr std::uint32_t kNoMemory = 8;
    if (status == CAIRO_STATUS_SUCCESS) return 1;
    if (status == CAIRO_STATUS_NO_MEMORY) {
        // Cairo sets no last error of its own, and callers expect one beside the SP_ code.
        SetLastError(kNoMemory);
        return SP_OUTOFMEMORY;
    }
    // A full disk is known only by the last error of the failed write, so nothing between that
    // write and this line may change it.
    return status == CAIRO_STATUS_WRITE_ERROR && GetLastError() == kDiskFull ? SP_OUTOFDISK
                                                                             : SP_ERROR;
}

}  // namespace

PrintedPdf::PrintedPdf(File& file, const std::string& title) : file_(file) {
    const CairoTurn turn;
    // The size of 1 by 1 is only a beginning; startPage() sets that of each page.
    surface_ = cairo_pdf_surface_create_for_stream(writeBytes, &filter_, 1, 1);
    // Later ones pack the objects that copies of pages name again.
    if (cairo_version() >= CAIRO_VERSION_ENCODE(1, 17, 0))
        cairo_pdf_surface_restrict_to_version(surface_, CAIRO_PDF_VERSION_1_4);
    cairo_pdf_surface_set_metadata(surface_, CAIRO_PDF_METADATA_TITLE, title.c_str());
}

PrintedPdf::~PrintedPdf() {
    file_.hold();
    const CairoTurn turn;
    // Set only if a page was begun and not ended, as endPage() clears it.
    if (page_) cairo_destroy(page_);
    // Destroying a surface that was not finished still writes the end of the document, so filter_
    // and the file must be alive here.
    cairo_surface_destroy(surface_);
    for (const auto& [name, face] : faces_) cairo_font_face_destroy(face);
}

// Cairo opens the file by itself, since a FreeType face serves one thread at a time.
cairo_font_face_t* PrintedPdf::faceOf(const GlyphFont& font) {
    const FontFace& file = font.face();
    const bool bold = font.isEmboldened();
    // The key joins index, boldness and path, with the letter or blank between the two others. A
    // try that fails leaves a null entry behind, and the next call tries again.
    cairo_font_face_t*& face = faces_[std::to_string(file.index) + (bold ? "b" : " ") + file.path];
    if (face) return face;
    FcPattern* const pattern = FcPatternCreate();
    // A pattern that lacks something would bring another font.
    const bool isWhole =
        pattern &&
        FcPatternAddString(pattern, FC_FILE, reinterpret_cast<const FcChar8*>(file.path.c_str())) &&
        FcPatternAddInteger(pattern, FC_INDEX, file.index) &&
        FcPatternAddBool(pattern, FC_HINTING, FcFalse) &&
        FcPatternAddBool(pattern, FC_EMBOLDEN, bold ? FcTrue : FcFalse);
    cairo_font_face_t* const made =
        isWhole ? cairo_ft_font_face_create_for_pattern(pattern) : nullptr;
    if (pattern) FcPatternDestroy(pattern);
    // Cairo may answer with a face in an error state instead of null, so both are asked for.
    if (!made || cairo_font_face_status(made)) throw std::bad_alloc();
    return face = made;
}

std::int32_t PrintedPdf::startPage(const PageFrame& frame) {
    const ForkPause pause;
    order_.add(frame);
    // The size has to be set before anything is drawn on the page.
    cairo_pdf_surface_set_size(surface_, frame.width, frame.height);
    page_ = cairo_create(surface_);
    // Numbers begin anew, so that a picture used on every page has the same name on each and is
    // found among the stored ones.
    picturesOnPage_.clear();
    // Blending with the ground needs one: an unpainted page is clear, not white.
    cairo_set_source_rgb(page_, 1, 1, 1);
    if (frame.hasGround) cairo_paint(page_);
    // Printers count their dots from the lower edge, and the page begins with a whole one.
    cairo_translate(page_, 0, frame.height - std::round(frame.height / frame.unit) * frame.unit);
    // From here on one unit is a dot. The shift before it is in points, the offset after it in
    // dots, so the three steps cannot change places.
    cairo_scale(page_, frame.unit, frame.unit);
    cairo_translate(page_, frame.offset.x, frame.offset.y);
    return result(cairo_status(page_));
}

std::int32_t PrintedPdf::endPage() {
    const cairo_status_t status = written(file_, [this] {
        const cairo_status_t shown = showPage(page_, !picturesOnPage_.empty());
        // Cleared at once, so that the destructor does not destroy it again.
        cairo_destroy(std::exchange(page_, nullptr));
        return shown;
    });
    // Names count as stored only now that their page is written; after a failure they are
    // forgotten. Those that were stored before stay behind in the merge, hence the clearing.
    if (!status) storedPictures_.merge(shownPictures_);
    shownPictures_.clear();
    return result(status);
}

std::int32_t PrintedPdf::finish() {
    cairo_status_t status = written(file_, [this] {
        cairo_surface_finish(surface_);
        return cairo_surface_status(surface_);
    });
    // Cairo 1.16 forgets that it could not write a font.
    if (!status && cairo_version() < CAIRO_VERSION_ENCODE(1, 17, 0) && !isWholePdf(file_))
        status = CAIRO_STATUS_NO_MEMORY;
    // Without copies the file is right as cairo wrote it. Otherwise its pages are put in order
    // afterwards, and a failure there is treated like one of writing.
    if (status || !order_.repeats()) return result(status);
    return result(orderPdfPages(file_, order_) ? status : CAIRO_STATUS_WRITE_ERROR);
}

bool PrintedPdf::outline(const DcState& state, const Outline& outline, bool fill, bool stroke) {
    const Drawing drawing(page_, state);
    const Pen& pen = state.pen();
    const bool stroked = stroke && !pen.isNull();
    // The brush comes first, so that the pen lies above the edge of the area. With no pen, an edge
    // that runs at 10.5 moves to 10, where dot 10 begins.
    if (fill && setBrush(page_, state, state.brush(), state.rop2)) {
        // Outlines run through the middle of their edge pixels. Where no pen covers that edge, the
        // filled pixels are those whose middle lies inside: the same area half a pixel up and left.
        addPath(page_, outline, stroked ? 0 : -0.5);
        cairo_set_fill_rule(page_, state.polyFillMode == WINDING ? CAIRO_FILL_RULE_WINDING
                                                                 : CAIRO_FILL_RULE_EVEN_ODD);
        cairo_fill(page_);
    }
    if (stroked) {
        // The path is added anew, since filling has used it up.
        addPath(page_, outline, 0);
        strokePath(page_, state, pen);
    }
    return drawing.done();
}

bool PrintedPdf::fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) {
    const Drawing drawing(page_, state);
    if (setBrush(page_, state, brush, rop2)) {
        // A rectangle from 10 to 13 becomes 10.0625 to 12.9375 and touches just the dots 10, 11
        // and 12.
        cairo_rectangle(page_, rect.left + kInset, rect.top + kInset, widthOf(rect) - 2 * kInset,
                        heightOf(rect) - 2 * kInset);
        cairo_fill(page_);
    }
    return drawing.done();
}

// The first use on a page ends in -0 and the second in -1, so a picture drawn twice on one page
// has two names, and a later page can find both.
std::string PrintedPdf::nameOnPage(const std::string& content) {
    return nameOf(content, picturesOnPage_[content]++);
}

// Maps a picture of the given size onto three corners. False means that it covers no area: callers
// then paint nothing and do not treat it as an error.
bool PrintedPdf::placePicture(int width, int height, const std::array<POINT, 3>& corners) {
    const auto& [upperLeft, upperRight, lowerLeft] = corners;
    const auto away = [](std::int32_t from, std::int32_t to) {
        return from == to ? 0 : from < to ? kInset : -kInset;
    };
    // Only upright pictures are drawn in at their edges. A 1 by 1 picture from x = 100 to 200
    // begins at 100.0625 and is 99.875 wide; a mirrored one moves the other way, so that it
    // shrinks too.
    const bool isUpright = upperLeft.y == upperRight.y && upperLeft.x == lowerLeft.x;
    const double x = isUpright ? away(upperLeft.x, upperRight.x) : 0;
    const double y = isUpright ? away(upperLeft.y, lowerLeft.y) : 0;
    cairo_matrix_t matrix;
    cairo_matrix_init(
        &matrix, (upperRight.x - upperLeft.x - 2 * x) / width,
        double(upperRight.y - upperLeft.y) / width, double(lowerLeft.x - upperLeft.x) / height,
        (lowerLeft.y - upperLeft.y - 2 * y) / height, upperLeft.x + x, upperLeft.y + y);
    // Cairo takes such a matrix as an error.
    if (matrix.xx * matrix.yy == matrix.xy * matrix.yx) return false;
    cairo_transform(page_, &matrix);
    return true;
}

void PrintedPdf::paintPicture(const Surface& picture, std::string name, bool smoothed,
                              Blend blend) {
    setPictureName(picture.get(), std::move(name));
    // The matrix of placePicture() must be in force: the picture lies at its own origin, and
    // cairo_paint() reaches no further than its edges.
    cairo_set_source_surface(page_, picture.get(), 0, 0);
    setBlend(page_, blend);
    cairo_pattern_set_filter(cairo_get_source(page_),
                             smoothed ? CAIRO_FILTER_GOOD : CAIRO_FILTER_NEAREST);
    cairo_paint(page_);
}

template <typename StandIn>
bool PrintedPdf::drawPacked(const DcState& state, const Image& image,
                            const std::array<POINT, 3>& corners, const std::string& content,
                            Blend blend, StandIn standIn) {
    const Drawing drawing(page_, state);
    if (!placePicture(1, 1, corners)) return true;
    const bool smoothed = isSmoothed(state, image);
    const std::string name = nameOnPage(content + (smoothed ? "-smooth" : ""));
    // Smoothed pictures are left out because their names differ, and drawByKey() looks for plain
    // ones. A key of 0 stands for none.
    if (image.key && !smoothed) picturesByKey_[image.key] = content;
    const bool isStored = storedPictures_.contains(name);
    // Noted only where cairo is sure to store it; otherwise a later page would name a picture that
    // the document lacks. It becomes a stored one in endPage().
    if (isShown(state)) shownPictures_.insert(name);
    paintPicture(isStored ? standInForStored() : standIn(), name, smoothed, blend);
    return drawing.done();
}

bool PrintedPdf::image(const DcState& state, const Image& image) {
    return skewedImage(state, image, image.corners());
}

bool PrintedPdf::rowImage(const DcState& state, const Image& image, const PictureRows& rows) {
    PackedPicture picture = packPicture(widthOf(image.part), heightOf(image.part), rows);
    // The size belongs to the name, since a plain picture of 2 by 8 may pack into the same bytes
    // as one of 4 by 4. The name is made before the picture is moved away.
    const std::string content = contentKey(picture.bytes) + '-' + std::to_string(picture.width) +
                                '-' + std::to_string(picture.height);
    return drawPacked(state, image, image.corners(), content, Blend::Cover,
                      [&] { return standInFor(std::move(picture)); });
}

bool PrintedPdf::dibImage(const DcState& state, const DibImage& picture) {
    // What cannot go into the document as a JPEG takes the general way of Canvas.
    const std::optional<Blend> blend = jpegBlend(picture);
    if (!blend) return Canvas::dibImage(state, picture);
    return drawPacked(state, picture.image, picture.jpegCorners(), contentKey(picture.jpeg->data()),
                      *blend, [&] { return standInFor(picture.jpeg); });
}

bool PrintedPdf::skewedImage(const DcState& state, const Image& image,
                             const std::array<POINT, 3>& corners) {
    const ForkPause pause;
    const PaperPicture picture = paperPicture(image, true);
    cairo_surface_t* const pixels = picture.surface.get();
    const std::string content = contentKey(pixels);
    if (cairo_image_surface_get_format(pixels) == CAIRO_FORMAT_RGB24)
        return drawPacked(state, image, corners, content, picture.blend,
                          [&] { return standInFor(packPixels(pixels)); });
    const Drawing drawing(page_, state);
    if (placePicture(widthOf(image.part), heightOf(image.part), corners))
        paintPicture(picture.surface, nameOnPage(content), isSmoothed(state, image), picture.blend);
    return drawing.done();
}

bool PrintedPdf::drawByKey(const DcState& state, const Image& image) {
    // False tells the caller to bring the pixels. The count is only read here, and drawPacked()
    // raises it: if a page stored just the name ending in -0, the next page can draw the picture
    // once by its key, but not a second time.
    const auto known = picturesByKey_.find(image.key);
    return !isSmoothed(state, image) && known != picturesByKey_.end() &&
           storedPictures_.contains(nameOf(known->second, picturesOnPage_[known->second])) &&
           drawPacked(state, image, image.corners(), known->second, Blend::Cover, standInForStored);
}

// Whether cairo surely stores a picture that has its place: it leaves out what nobody can see,
// and counts in whole points.
bool PrintedPdf::isShown(const DcState& state) const {
    // With several rectangles, the extents below could cover gaps in which nothing shows, so the
    // answer is no.
    if (state.clip && state.clip->rects().size() != 1) return false;
    double left, top, right, bottom;
    cairo_clip_extents(page_, &left, &top, &right, &bottom);
    const auto isPoint = [this](double x, double y) {
        cairo_user_to_device_distance(page_, &x, &y);
        return std::hypot(x, y) >= 1;
    };
    // placePicture() has made the picture the square from 0 to 1, so this is the share of it
    // inside the clip. A picture 20 dots wide at a unit of 0.12 spans about 2.4 points; if a
    // quarter shows, that is 0.6 and too little.
    const double across = std::min(right, 1.0) - std::max(left, 0.0);
    const double down = std::min(bottom, 1.0) - std::max(top, 0.0);
    return across > 0 && down > 0 && isPoint(across, 0) && isPoint(0, down);
}

bool PrintedPdf::text(const DcState& state, const TextRun& run) {
    // Taken for the whole call, as both faceOf() and the showing of glyphs have cairo work with
    // fonts.
    const CairoTurn turn;
    const Drawing drawing(page_, state);
    if (state.bkMode == OPAQUE) {
        addBox(page_, run.box);
        setColour(page_, swapRedBlue(state.bkColour));
        cairo_fill(page_);
    }
    setColour(page_, swapRedBlue(state.textColour));
    const ReadableGlyphs source = readable(run);
    std::vector<cairo_glyph_t> glyphs;
    for (const GlyphGroup& group : run.groups) {
        const auto& [xx, yx, xy, yy] = group.font->matrix();
        if (xx * yy == xy * yx) continue;  // too small to be seen
        // Letters drawn as shapes leave no text in the document.
        if (run.isAgain || isTooLarge(page_, group.font->matrix())) {
            Outline shapes;
            for (const GlyphGroup::Glyph& glyph : group.glyphs)
                group.font->addOutline(glyph.index, glyph.origin, shapes);
            addPath(page_, shapes, 0);
            // Parts of a letter may overlap, and the even-odd rule would turn the overlap into a
            // hole.
            cairo_set_fill_rule(page_, CAIRO_FILL_RULE_WINDING);
            cairo_fill(page_);
            continue;
        }
        // Has no shift, because each glyph brings its own place.
        const cairo_matrix_t matrix{xx, yx, xy, yy, 0, 0};
        cairo_set_font_face(page_, faceOf(*group.font));
        cairo_set_font_matrix(page_, &matrix);
        glyphs.clear();
        for (const GlyphGroup::Glyph& glyph : group.glyphs)
            glyphs.push_back({glyph.index, glyph.origin.x, glyph.origin.y});
        const int count = static_cast<int>(glyphs.size());
        // readable() gives clusters only if there is one for each glyph of a single group, so
        // count serves for both.
        if (source.clusters.empty())
            cairo_show_glyphs(page_, glyphs.data(), count);
        else
            cairo_show_text_glyphs(page_, source.text.data(), static_cast<int>(source.text.size()),
                                   glyphs.data(), count, source.clusters.data(), count,
                                   static_cast<cairo_text_cluster_flags_t>(0));
    }
    for (const auto& line : run.lines) addBox(page_, line);
    cairo_fill(page_);
    return drawing.done();
}

}  // namespace platform::inline oxlayer
