/*
 * Writes drawn pages as an XPS package into a zip file. Between startPage() and endPage() the
 * drawing methods append elements to one markup string and note which pictures and fonts the page
 * uses; endPage() stores both as the page and its relationships. Pictures go into the package when
 * they are first drawn, while fonts only gather glyph numbers, because later pages may need more
 * of them. finish() therefore comes last: it writes the reduced fonts, the page order and the
 * parts that tie the package together. A picture that cannot be stored sets a flag that makes
 * every later result a failure.
 */
#include "platform/print/xps_pages.h"

#include <hb-ot.h>
#include <hb-subset.h>

#include <charconv>
#include <cmath>
#include <span>

#include "platform/codepage.h"
#include "platform/draw/paper_picture.h"
#include "platform/font.h"
#include "platform/font/font_face.h"
#include "platform/free_memory.h"
#include "platform/png.h"
#include "platform/print.h"
#include "platform/rect.h"
#include "platform/system_error.h"

namespace platform::inline oxlayer {

// The glyphs of one font file that the document shows.
struct XpsPages::EmbeddedFont {
    // With a leading slash, as the markup and the relationships name it; the zip gets it without.
    const std::string part;
    // The one that draws text belongs to whichever thread draws just now.
    hb_face_t* const face;
    // Counted from 1, taken from the upper 16 bits of the face index: 0x20000 gives 2, the second
    // named instance of the file.
    const int weight;  // its number in a file that has many, 0 in others
    // Only the pointer is const: text() adds glyphs even through a const EmbeddedFont.
    hb_set_t* const glyphs = hb_set_create();

    EmbeddedFont(std::string name, const FontFace& font)
        : part(std::move(name)), face(font.newShaperFace()), weight(font.index >> 16) {}
    // The destructor gives back the face and the set, so a copy would give them back twice.
    EmbeddedFont(const EmbeddedFont&) = delete;
    EmbeddedFont& operator=(const EmbeddedFont&) = delete;
    ~EmbeddedFont() {
        hb_face_destroy(face);
        hb_set_destroy(glyphs);
    }
};

namespace {

constexpr char kHead[] = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n";
#define XPS_SCHEMA "http://schemas.microsoft.com/xps/2005/06"
#define PACKAGE_SCHEMA "http://schemas.openxmlformats.org/package/2006/"

// Up to three decimals, without a locale.
std::string number(double value) {
    // The format has no notation for infinity or NaN, and one such number could spoil the whole
    // page.
    if (!std::isfinite(value)) value = 0;
    char text[64];
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, 3);
    // The three decimals are always there at first, so the loop stops at the point at the latest
    // and 100.000 keeps the zeros of its 100. 2.500 becomes 2.5, and -0.0001 goes through -0.000
    // to 0. text() relies on this: it compares results with "0" to see whether an offset is
    // needed.
    std::string_view digits(text, static_cast<std::size_t>(end.ptr - text));
    while (digits.back() == '0') digits.remove_suffix(1);
    if (digits.back() == '.') digits.remove_suffix(1);
    return std::string(digits == "-0" ? "0" : digits);
}

template <typename... Numbers>
std::string list(double first, Numbers... rest) {
    std::string text = number(first);
    ((text += ',', text += number(rest)), ...);
    return text;
}

// Matrices hold shares of a pixel or an em, which need more digits.
std::string matrixText(double a, double b, double c, double d, double e, double f) {
    // The order is that of the format: both factors for x, both for y, then the shift. A third
    // stays 0.333333 here, where number() would leave 0.333.
    std::string text;
    for (const double value : {a, b, c, d, e, f}) {
        char digits[64];
        const auto end =
            std::to_chars(digits, digits + sizeof digits, std::isfinite(value) ? value : 0.0,
                          std::chars_format::fixed, 6);
        if (!text.empty()) text += ',';
        text.append(digits, end.ptr);
    }
    return text;
}

// Puts the value in as it is. Text from outside has to pass through escaped() first; numbers,
// colours and part names made here need not.
std::string attribute(const char* name, const std::string& value) {
    return std::string(" ") + name + "=\"" + value + '"';
}

std::string escaped(std::string_view text) {
    std::string result;
    for (const char c : text) {
        // Bytes of UTF-8 from 0x80 on must pass, hence the comparison as unsigned. Control
        // characters, tabs and line ends included, are dropped, since XML forbids most of them.
        if (c == '&')
            result += "&amp;";
        else if (c == '<')
            result += "&lt;";
        else if (c == '>')
            result += "&gt;";
        else if (c == '"')
            result += "&quot;";
        else if (static_cast<unsigned char>(c) >= ' ')
            result += c;
    }
    return result;
}

std::string colourText(std::uint32_t argb) {
    char text[16];
    // Opaque colours get six digits and others eight with the alpha in front: 0xFFFF0000 becomes
    // #FF0000, 0x80FF0000 stays #80FF0000.
    std::snprintf(text, sizeof text, argb >> 24 == 0xFF ? "#%06X" : "#%08X",
                  argb >> 24 == 0xFF ? argb & 0xFFFFFF : argb);
    return text;
}

// Empty when nothing is to be painted.
std::string solidColour(COLORREF colour, int rop2) {
    const PaperColour result = paperColour(tableOfRop2(rop2), swapRedBlue(colour));
    BlendChoice choice;
    choice.add(result);
    std::uint32_t pixel = result.covering(choice.blend());
    const std::uint32_t alpha = pixel >> 24;
    // Also keeps the division below from dividing by zero.
    if (alpha == 0) return {};
    // The pixel has its colours multiplied by alpha, but the markup wants them plain. 0x80400000
    // has red 64 at alpha 128, and 64 * 255 / 128 gives 127, so the result is #807F0000.
    std::uint32_t plain = alpha << 24;
    for (int shift = 0; shift < 24; shift += 8)
        plain |= (pixel >> shift & 0xFF) * 255 / alpha << shift;
    return colourText(plain);
}

std::string pathData(const Outline& outline, double shift) {
    std::string data;
    // Runs through the points in step with the verbs: a move or line takes one, a curve three, a
    // close none. An outline with fewer points than its verbs need would be read past its end.
    const PointF* p = outline.points.data();
    const auto point = [&] {
        data += list(p->x + shift, p->y + shift);
        data += ' ';
        ++p;
    };
    for (const Outline::Verb verb : outline.verbs) switch (verb) {
            case Outline::Verb::move:
                // The space after each point and after Z lets figures be joined without a
                // separator. A move to 1,2, a line to 5,2 and a close with a shift of -0.5 give "M
                // 0.5,1.5 L 4.5,1.5 Z ".
                data += "M ";
                point();
                break;
            case Outline::Verb::line:
                data += "L ";
                point();
                break;
            case Outline::Verb::curve:
                data += "C ";
                for (int i = 0; i < 3; ++i) point();
                break;
            case Outline::Verb::close:
                data += "Z ";
                break;
        }
    return data;
}

// For 0, 0, 10, 5 this is "M 0,0 H 10 V 5 H 0 Z ". It ends in a space because clipAttribute()
// strings many boxes together.
std::string boxData(double left, double top, double right, double bottom) {
    return "M " + list(left, top) + " H " + number(right) + " V " + number(bottom) + " H " +
           number(left) + " Z ";
}

// For boxes that may be turned, which boxData() with its level and upright edges cannot describe.
// The corners must follow each other around the box.
std::string cornersData(const std::array<PointF, 4>& box) {
    std::string data;
    for (const PointF& corner : box)
        data.append(data.empty() ? "M " : "L ").append(list(corner.x, corner.y)).append(" ");
    return data + "Z ";
}

std::string strokeAttributes(const Pen& pen, const std::string& colour,
                             const std::vector<double>& dashes) {
    // Cosmetic pens get flat ends and mitred corners, whatever cap and join they carry.
    const bool thin = pen.isCosmetic();
    const char* cap = thin || pen.cap == PS_ENDCAP_FLAT ? "Flat"
                      : pen.cap == PS_ENDCAP_SQUARE     ? "Square"
                                                        : "Round";
    const char* join = thin || pen.join == PS_JOIN_MITER ? "Miter"
                       : pen.join == PS_JOIN_BEVEL       ? "Bevel"
                                                         : "Round";
    std::string result = attribute("Stroke", colour) +
                         attribute("StrokeThickness", number(pen.width)) +
                         attribute("StrokeStartLineCap", cap) + attribute("StrokeEndLineCap", cap) +
                         attribute("StrokeLineJoin", join);
    // Without dashes the line is continuous, which outline() uses to paint the ground under the
    // gaps. The format measures dashes in pen widths: 6 and 2 with a pen of width 2 become "3 1".
    if (!dashes.empty()) {
        std::string lengths;  // in widths of the pen
        for (const double length : dashes)
            lengths.append(lengths.empty() ? "" : " ").append(number(length / pen.width));
        result += attribute("StrokeDashArray", lengths) + attribute("StrokeDashCap", cap);
    }
    return result;
}

constexpr int kPngLevel = 1;  // of zlib: a page with gradients is large

std::vector<std::uint8_t> pngOf(const PaperPicture& picture) {
    const auto row = [&](std::int32_t y) {
        return reinterpret_cast<const std::uint8_t*>(picture.rows(y));
    };
    if (!picture.seeThrough)
        return encodePng(picture.width, picture.height, PngPixel::BlueGreenRedUnused, kPngLevel,
                         row);

    // One buffer serves all rows, so each row is overwritten when the next is asked for. The
    // picture's own rows stay as they are.
    std::vector<std::uint8_t> plain(std::size_t{4} * static_cast<std::size_t>(picture.width));
    return encodePng(
        picture.width, picture.height, PngPixel::BlueGreenRedAlpha, kPngLevel, [&](std::int32_t y) {
            // PNG keeps colours apart from their alpha, so the multiplication is undone, with
            // rounding: 64 at alpha 128 becomes (64 * 255 + 64) / 128 = 128. Alpha 0 has no colour
            // to bring back and would divide by zero, and 255 changes nothing.
            std::copy_n(row(y), plain.size(), plain.begin());
            // The colours are multiplied by their alpha.
            for (std::size_t i = 0; i < plain.size(); i += 4)
                if (const int alpha = plain[i + 3]; alpha != 0 && alpha != 255)
                    for (std::size_t c = i; c < i + 3; ++c)
                        plain[c] = static_cast<std::uint8_t>((plain[c] * 255 + alpha / 2) / alpha);
            return std::as_const(plain).data();
        });
}

struct DestroyBlob {
    void operator()(hb_blob_t* blob) const { hb_blob_destroy(blob); }
};
using Blob = std::unique_ptr<hb_blob_t, DestroyBlob>;

// Readers would show the usual weight of a file that has many.
void keepWeight(hb_subset_input_t* input, hb_face_t* face, int weight) {
    // Looks up where the named instance lies on each axis and pins all axes there, which leaves an
    // ordinary font of that one weight. The instance is counted from 1 here and from 0 in the
    // library, so `weight` must not be 0.
    unsigned count = hb_ot_var_get_axis_count(face);
    std::vector<hb_ot_var_axis_info_t> axes(count);
    hb_ot_var_get_axis_infos(face, 0, &count, axes.data());
    std::vector<float> values(count);
    hb_ot_var_named_instance_get_design_coords(face, static_cast<unsigned>(weight) - 1, &count,
                                               values.data());
    for (unsigned i = 0; i < count; ++i)
        hb_subset_input_pin_axis_location(input, face, axes[i].tag, values[i]);
}

// The font with these glyphs only. Their numbers stay, since the pages name them.
Blob subsetOf(hb_face_t* face, const hb_set_t* glyphs, int weight) {
    // The library leaves out what it has no memory for, and tells nobody. It takes less than the
    // whole font twice.
    const Blob whole(hb_face_reference_blob(face));
    return withFreeMemory(2 * std::size_t{hb_blob_get_length(whole.get())} + (1 << 20), [&] {
        // A set that once failed to grow may lack glyphs, so it counts as missing memory rather
        // than giving a font with holes.
        hb_subset_input_t* const input =
            hb_set_allocation_successful(glyphs) ? hb_subset_input_create_or_fail() : nullptr;
        if (!input) throw std::bad_alloc();

        // Without this flag the library would number the remaining glyphs anew, and the indices
        // already written into the pages would show other glyphs.
        hb_subset_input_set_flags(input, HB_SUBSET_FLAGS_RETAIN_GIDS);
        hb_set_union(hb_subset_input_glyph_set(input), glyphs);
        if (weight > 0) keepWeight(input, face, weight);
        hb_face_t* const subset = hb_subset_or_fail(face, input);
        hb_subset_input_destroy(input);
        // When the font cannot be reduced the whole one is embedded, which is larger but has the
        // same glyph numbers. The blob holds its own reference to the data and so outlives the
        // subset face destroyed next.
        Blob result(hb_face_reference_blob(subset ? subset : face));
        hb_face_destroy(subset);
        return result;
    });
}

std::string pagePart(const std::string& name) {
    return "Documents/1/Pages/" + name + ".fpage";
}

std::string pageRelations(const std::string& name) {
    return "Documents/1/Pages/_rels/" + name + ".fpage.rels";
}

// The number makes the Id, which has to be unique within one relationships part. The same target
// may appear in the parts of several pages.
std::string relation(int number, const char* type, const std::string& target) {
    return "<Relationship Id=\"R" + std::to_string(number) + "\" Type=\"" + type + "\" Target=\"" +
           target + "\"/>\n";
}

std::string relations(const std::string& list) {
    return std::string(kHead) + "<Relationships xmlns=\"" PACKAGE_SCHEMA "relationships\">\n" +
           list + "</Relationships>\n";
}

}  // namespace

XpsPages::XpsPages(File& file, std::string title) : zip_(file), title_(std::move(title)) {}
XpsPages::~XpsPages() = default;

std::int32_t XpsPages::result(bool good) const {
    // Drawing goes on after a picture could not be stored, so the failure shows here, at the next
    // page call. Nothing in between clears the flag.
    if (good && !failed_) return 1;
    // Reads the error that the failed write left behind, so calls that may change the last error
    // must not come between that write and this line.
    return GetLastError() == kDiskFull ? SP_OUTOFDISK : SP_ERROR;
}

std::int32_t XpsPages::startPage(const PageFrame& frame) {
    constexpr double kUnit = 96.0 / 72;  // of the format, to a point
    // Drawing coordinates are kept as they are in the markup, and the canvas converts them. With a
    // unit of 0.12 points the scale is 0.16; x = 100 with an offset of 50 lands at 16 + 8 = 24.
    const double scale = frame.unit * kUnit;
    // Once for each page, in the same order in which endPage() adds to pages_: orderPages() uses
    // the positions of one as indices into the other.
    order_.add(frame);
    // Relationships belong to a single page. A picture or font used again is not stored again but
    // has to be noted again for the new page.
    resources_.clear();
    markup_ = "<FixedPage xmlns=\"" XPS_SCHEMA "\" xml:lang=\"ja-JP\"" +
              attribute("Width", number(frame.width * kUnit)) +
              attribute("Height", number(frame.height * kUnit)) + ">\n<Canvas" +
              attribute("RenderTransform", matrixText(scale, 0, 0, scale, frame.offset.x * scale,
                                                      frame.offset.y * scale)) +
              ">\n";
    return result(true);
}

std::int32_t XpsPages::endPage() {
    markup_ += "</Canvas>\n</FixedPage>\n";
    std::string list;
    int count = 0;
    for (const std::string& part : resources_)
        list += relation(++count, XPS_SCHEMA "/required-resource", part);
    // Taken before the page joins the list, so the first one is "1". orderPages() builds the same
    // name from the index.
    const std::string name = std::to_string(pages_.size() + 1);
    // Takes the text out and leaves the member empty, so a large page does not stay in memory
    // twice.
    bool good = zip_.add(pagePart(name), std::exchange(markup_, {}));
    // Has to follow the page's own add() directly, since the relationships added below become the
    // last part. A page that failed is listed too, which keeps names and indices in step.
    pages_.push_back({zip_.lastPart(), std::nullopt});
    if (!list.empty()) {
        good = good && zip_.add(pageRelations(name), relations(list));
        pages_.back().relations = zip_.lastPart();
    }
    return result(good);
}

bool XpsPages::orderPages(std::string& content) {
    // Copies are named after the last real page: with three pages the first copy is "4".
    std::size_t count = pages_.size();
    return order_.visit([&](std::size_t page, bool isCopy) {
        const std::string name = std::to_string(isCopy ? ++count : page + 1);
        content += "<PageContent Source=\"Pages/" + name + ".fpage\"/>\n";
        const auto& [markup, relations] = pages_[page];
        // An original is already in the package and only needs its line in the list. A copy gets a
        // page part of its own, and its own relationships when the original has some, since these
        // are found by the name of the page.
        return !isCopy || (zip_.addCopy(pagePart(name), markup) &&
                           (!relations || zip_.addCopy(pageRelations(name), *relations)));
    });
}

std::int32_t XpsPages::finish() {
    bool good = !failed_;
    // Not before the last page is done: a font that is written can take no more glyphs.
    for (const auto& [key, font] : fonts_) {
        const Blob part = subsetOf(font.face, font.glyphs, font.weight);
        unsigned size = 0;
        const char* data = hb_blob_get_data(part.get(), &size);
        // An empty font counts as a failure, because pages already refer to it. The zip name goes
        // without the leading slash.
        good = good && size > 0 && zip_.add(font.part.substr(1), {data, size});
    }

    std::string content;
    // Has to run before the document part below is put together, as it fills `content` and stores
    // the copied pages.
    good = good && orderPages(content);
    const std::string head = kHead;
    good = good &&
           zip_.add("Documents/1/FixedDocument.fdoc",
                    head + "<FixedDocument xmlns=\"" XPS_SCHEMA "\">\n" + content +
                        "</FixedDocument>\n") &&
           zip_.add("FixedDocumentSequence.fdseq",
                    head + "<FixedDocumentSequence xmlns=\"" XPS_SCHEMA
                           "\">\n<DocumentReference Source=\"Documents/1/FixedDocument.fdoc\"/>\n"
                           "</FixedDocumentSequence>\n") &&
           zip_.add("docProps/core.xml",
                    head +
                        "<coreProperties xmlns=\"" PACKAGE_SCHEMA
                        "metadata/core-properties\" "
                        "xmlns:dc=\"http://purl.org/dc/elements/1.1/\"><dc:title>" +
                        escaped(title_) + "</dc:title></coreProperties>\n") &&
           zip_.add("_rels/.rels",
                    relations(relation(1, XPS_SCHEMA "/fixedrepresentation",
                                       "/FixedDocumentSequence.fdseq") +
                              relation(2, PACKAGE_SCHEMA "relationships/metadata/core-properties",
                                       "/docProps/core.xml")));
    // The types go by extension alone, so a part with a new extension needs a row here or readers
    // will not know what it is.
    std::string types = head + "<Types xmlns=\"" PACKAGE_SCHEMA "content-types\">\n";
    constexpr const char* kTypes[][2] = {
        {"rels", "application/vnd.openxmlformats-package.relationships+xml"},
        {"xml", "application/vnd.openxmlformats-package.core-properties+xml"},
        {"fdseq", "application/vnd.ms-package.xps-fixeddocumentsequence+xml"},
        {"fdoc", "application/vnd.ms-package.xps-fixeddocument+xml"},
        {"fpage", "application/vnd.ms-package.xps-fixedpage+xml"},
        {"jpg", "image/jpeg"},
        {"png", "image/png"},
        {"ttf", "application/vnd.ms-opentype"}};
    for (const auto& [extension, type] : kTypes)
        types += std::string("<Default Extension=\"") + extension + "\" ContentType=\"" + type +
                 "\"/>\n";
    return result(good && zip_.add("[Content_Types].xml", types + "</Types>\n") && zip_.finish());
}

std::string XpsPages::clipAttribute(const DcState& state) {
    if (!state.clip) return {};
    std::string data;
    for (const RECT& r : state.clip->rects()) data += boxData(r.left, r.top, r.right, r.bottom);
    // A clip without rectangles hides everything. Leaving the attribute out would mean the
    // opposite, hence a path that encloses nothing.
    return attribute("Clip", data.empty() ? "M 0,0 Z" : data);
}

template <typename Encode>
std::string XpsPages::picturePart(const ContentKey& key, const char* extension, Encode&& encode) {
    // Equal contents share one part, however often and on however many pages they are drawn;
    // `encode` runs only for the first.
    auto found = pictures_.find(key);
    if (found == pictures_.end()) {
        const std::string name =
            "/Resources/Images/" + std::to_string(pictures_.size() + 1) + extension;
        // `encode` may return a vector or just a view of bytes. The reference keeps a returned
        // temporary alive until the part is written.
        const auto& file = encode();
        if (file.empty() ||
            !zip_.add(name.substr(1), {reinterpret_cast<const char*>(file.data()), file.size()},
                      false))
            failed_ = true;
        // Also after a failure, so that the same picture is not encoded again; failed_ already
        // spoils the document.
        found = pictures_.emplace(key, name).first;
    }
    const std::string& part = found->second;
    // Outside the branch, because a picture stored for an earlier page must be noted for this one
    // too.
    resources_.insert(part);
    return part;
}

std::string XpsPages::picturePart(const PaperPicture& picture) {
    return picturePart(picture.key(), ".png", [&] { return pngOf(picture); });
}

std::string XpsPages::picturePart(const SharedJpeg& jpeg) {
    return picturePart(contentKey(jpeg.data()), ".jpg", [&] { return jpeg.whole(); });
}

XpsPages::Fill XpsPages::fillOf(const DcState& state, const Brush& brush, int rop2) {
    if (brush.fill == Brush::Fill::none) return {};
    if (brush.fill == Brush::Fill::solid) {
        // An empty colour gives an empty Fill, and callers then leave the path out.
        const std::string colour = solidColour(brush.colour, rop2);
        return {colour.empty() ? colour : attribute("Fill", colour), {}};
    }
    // The tile is drawn pixel for unit and repeated from the brush origin. A tile of 8 by 8 with
    // the origin 3,5 has the viewbox 0,0,8,8 and the viewport 3,5,8,8.
    const PaperPicture tile = paperTile(state, brush, rop2, false);
    return {{},
            "<ImageBrush TileMode=\"Tile\" ViewboxUnits=\"Absolute\" ViewportUnits=\"Absolute\"" +
                attribute("ImageSource", picturePart(tile)) +
                attribute("Viewbox", list(0, 0, tile.width, tile.height)) +
                attribute("Viewport",
                          list(state.brushOrigin.x, state.brushOrigin.y, tile.width, tile.height)) +
                "/>"};
}

void XpsPages::addPath(const DcState& state, const std::string& data, const std::string& attributes,
                       const Fill& fill) {
    // A plain colour fits into the tag as an attribute, while a tiled brush needs a child element,
    // so a Fill has one or the other.
    markup_ +=
        "<Path" + attribute("Data", data) + fill.attribute + attributes + clipAttribute(state);
    markup_ +=
        fill.element.empty() ? "/>\n" : "><Path.Fill>" + fill.element + "</Path.Fill></Path>\n";
}

bool XpsPages::outline(const DcState& state, const Outline& outline, bool fill, bool stroke) {
    const Pen& pen = state.pen();
    const bool stroked = stroke && !pen.isNull();
    // Comes before the pen, which has to lie on top of the area. F1 fills by winding, F0 by
    // alternation.
    if (fill)
        if (const Fill brush = fillOf(state, state.brush(), state.rop2); !brush.isNone())
            // Half a pixel up and left where no pen covers the edge, as on other pages.
            addPath(state,
                    (state.polyFillMode == WINDING ? "F1 " : "F0 ") +
                        pathData(outline, stroked ? 0 : -0.5),
                    {}, brush);
    if (!stroked) return true;
    const std::string data = pathData(outline, 0);
    // On an opaque background the gaps of a dashed cosmetic pen show the background colour. They
    // are painted first as one unbroken line, and the dashes go over it; geometric pens leave
    // their gaps open.
    if (pen.isDashed() && !pen.geometric && state.bkMode == OPAQUE)
        if (const std::string gaps = solidColour(state.bkColour, state.rop2); !gaps.empty())
            addPath(state, data, strokeAttributes(pen, gaps, {}), {});
    if (const std::string colour = solidColour(pen.colour, state.rop2); !colour.empty())
        addPath(state, data, strokeAttributes(pen, colour, pen.strokedDashes(state.dashDpi)), {});
    return true;
}

bool XpsPages::fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) {
    if (const Fill fill = fillOf(state, brush, rop2); !fill.isNone())
        addPath(state, boxData(rect.left, rect.top, rect.right, rect.bottom), {}, fill);
    return true;
}

bool XpsPages::image(const DcState& state, const Image& image) {
    return skewedImage(state, image, image.corners());
}

bool XpsPages::rowImage(const DcState& state, const Image& image, const PictureRows& rows) {
    const int width = widthOf(image.part), height = heightOf(image.part);
    // Encoded before anything is looked up, since the key is made from the finished file. Equal
    // pictures thus cost the encoding again but are stored once.
    const std::vector<std::uint8_t> file = pngOf({width, height, rows});
    const std::string part =
        picturePart(contentKey(file.data(), file.size()), ".png", [&] { return std::span(file); });
    // Remembered for drawByKey(), but not after a failure, when the part may not exist. A key of 0
    // stands for no key.
    if (image.key && !failed_) picturesByKey_[image.key] = part;
    addPicture(state, part, width, height, image.corners());
    return !failed_;
}

bool XpsPages::dibImage(const DcState& state, const DibImage& picture) {
    const Image& image = picture.image;
    // The JPEG file is embedded as it is, without decoding, when it simply covers what lies below.
    // The whole file is then placed, with its own size and corners, while the branch for decoded
    // rows places only the part asked for.
    if (jpegBlend(picture) == Blend::Cover) {
        const JpegData jpeg = picture.jpeg->data();
        addPicture(state, picturePart(*picture.jpeg), jpeg.width, jpeg.height,
                   picture.jpegCorners());
    } else if (const PictureRows rows = picture.rows()) {
        addPicture(state, picturePart(paperPicture(image, rows, false)), widthOf(image.part),
                   heightOf(image.part), image.corners());
    } else {
        return Canvas::dibImage(state, picture);
    }
    return !failed_;
}

bool XpsPages::skewedImage(const DcState& state, const Image& image,
                           const std::array<POINT, 3>& corners) {
    const std::string part =
        picturePart(paperPicture(image, rowsIn(image.source, image.part), false));
    if (image.key && !failed_) picturesByKey_[image.key] = part;
    addPicture(state, part, widthOf(image.part), heightOf(image.part), corners);
    return !failed_;
}

bool XpsPages::drawByKey(const DcState& state, const Image& image) {
    const auto found = picturesByKey_.find(image.key);
    // False tells the caller that nothing was drawn.
    if (found == picturesByKey_.end()) return false;
    // This way goes past picturePart(), so the picture has to be noted here for the page's
    // relationships.
    resources_.insert(found->second);
    addPicture(state, found->second, widthOf(image.part), heightOf(image.part), image.corners());
    return !failed_;
}

void XpsPages::addPicture(const DcState& state, const std::string& part, int pixelWidth,
                          int pixelHeight, const std::array<POINT, 3>& corners) {
    const double width = pixelWidth;
    const double height = pixelHeight;
    // The images of the picture's upper left, upper right and lower left corner. A picture of 100
    // by 50 with corners 10,20 and 210,20 and 10,120 gets the matrix 2, 0, 0, 2, 10, 20. Turned
    // and mirrored pictures need nothing more.
    const auto& [a, b, c] = corners;
    const std::string whole = list(0, 0, width, height);
    // The clip is one of the page, so it stands around the turned element.
    const std::string clip = clipAttribute(state);
    if (!clip.empty()) markup_ += "<Canvas" + clip + ">";
    markup_ += "<Path" + attribute("Data", boxData(0, 0, width, height)) +
               attribute("RenderTransform",
                         matrixText((b.x - a.x) / width, (b.y - a.y) / width, (c.x - a.x) / height,
                                    (c.y - a.y) / height, a.x, a.y)) +
               "><Path.Fill><ImageBrush ViewboxUnits=\"Absolute\" ViewportUnits=\"Absolute\"" +
               attribute("ImageSource", part) + attribute("Viewbox", whole) +
               attribute("Viewport", whole) + "/></Path.Fill></Path>\n";
    if (!clip.empty()) markup_ += "</Canvas>\n";
}

XpsPages::EmbeddedFont& XpsPages::fontOf(const GlyphFont& glyphFont) {
    const FontFace& face = glyphFont.face();
    // The index is part of the key, so each weight of a file becomes a font of its own. The entry
    // is built in place and only when the key is new; the name takes its number from the size
    // before that, so the first is 1.
    EmbeddedFont& font =
        fonts_
            .try_emplace(face.path + '/' + std::to_string(face.index),
                         "/Resources/Fonts/" + std::to_string(fonts_.size() + 1) + ".ttf", face)
            .first->second;
    resources_.insert(font.part);
    return font;
}

bool XpsPages::text(const DcState& state, const TextRun& run) {
    // Painted first, as the glyphs go on top.
    if (state.bkMode == OPAQUE)
        addPath(state, cornersData(run.box), {},
                {attribute("Fill", solidColour(state.bkColour, R2_COPYPEN)), {}});
    const std::string colour = attribute("Fill", solidColour(state.textColour, R2_COPYPEN));
    const std::string clip = clipAttribute(state);
    // Each Glyphs element has its own transform, which would move a clip set on it, so the clip
    // stands on a canvas around them all.
    if (!clip.empty()) markup_ += "<Canvas" + clip + ">";
    Outline shapes;
    for (const GlyphGroup& group : run.groups) {
        if (!group.font->face()
                 .table(HB_TAG('C', 'F', 'F', '2'))
                 .empty()) {  // few readers know these
            // Gathered over all groups and filled as one path after the canvas is closed. These
            // glyphs enter no embedded font.
            group.addOutlines(shapes);
            continue;
        }
        const EmbeddedFont& font = fontOf(*group.font);
        const GlyphMatrix& em = group.font->matrix();
        const std::optional<GlyphMatrix> toEm = em.inverse();
        if (!toEm) continue;  // too small to be seen

        // Places along the line are advances, those across it offsets, all in hundredths of an em.
        std::string indices;
        // The first glyph's place goes into the transform, and all others are measured from it. A
        // group must have at least one glyph.
        const PointF first = group.glyphs[0].origin;
        const auto place = [&](std::size_t i) {
            const double x = group.glyphs[i].origin.x - first.x;
            const double y = group.glyphs[i].origin.y - first.y;
            return PointF{(toEm->xx * x + toEm->xy * y) * 100, (toEm->yx * x + toEm->yy * y) * 100};
        };
        // Where the reader stands after the advances so far. Glyphs 5, 6, 7, 8 at 0, 60, 50, 110
        // give "5,60;6,0;7,50,-10,0;8,": the third lies 10 behind the pen, so it gets an offset,
        // and the advance after it counts from the pen, not from the glyph.
        double pen = 0;
        for (std::size_t i = 0; i < group.glyphs.size(); ++i) {
            // finish() keeps only glyphs that are in this set; one left out would be missing on
            // paper.
            hb_set_add(font.glyphs, group.glyphs[i].index);
            // Advances cannot go back; what they cannot say is left to the offsets.
            const PointF here = place(i);
            const bool last = i + 1 == group.glyphs.size();
            const double advance = last ? 0 : std::max(0.0, place(i + 1).x - pen);
            const std::string across = number(here.x - pen);
            // Offsets count upwards, while y grows downwards here.
            const std::string up = number(-here.y);
            if (i > 0) indices += ';';
            indices += std::to_string(group.glyphs[i].index) + ',';
            if (!last) indices += number(advance);
            // Compared after rounding, so a difference too small for three decimals adds nothing
            // to the markup.
            if (across != "0" || up != "0") indices += ',' + across + ',' + up;
            pen += advance;
        }
        // The text itself, for searching, where each character has its glyph.
        std::string characters;
        // The counts are of UTF-16 units and glyphs. A ligature or a surrogate pair usually makes
        // them differ, and then the glyphs go out without text.
        if (!run.isAgain && run.groups.size() == 1 && run.text.size() == group.glyphs.size())
            characters = escaped(utf8FromUtf16(run.text));
        // A brace at the start would begin an instruction.
        const char* guard = characters.starts_with('{') ? "{}" : "";
        // The glyphs are set at size 100 and the matrix divides by it again, so the result does
        // not depend on this number. The indices do not either, since they are in hundredths of an
        // em.
        constexpr double kEm = 100;
        markup_ += "<Glyphs" + attribute("FontUri", font.part) +
                   attribute("FontRenderingEmSize", number(kEm)) + " OriginX=\"0\" OriginY=\"0\"" +
                   attribute("Indices", indices) +
                   (group.font->isEmboldened() ? " StyleSimulations=\"BoldSimulation\"" : "") +
                   (characters.empty() ? "" : attribute("UnicodeString", guard + characters)) +
                   colour +
                   attribute("RenderTransform", matrixText(em.xx / kEm, em.yx / kEm, em.xy / kEm,
                                                           em.yy / kEm, first.x, first.y)) +
                   "/>\n";
    }
    if (!clip.empty()) markup_ += "</Canvas>\n";
    // After the canvas is closed, because addPath() brings the clip itself.
    if (!shapes.points.empty()) addPath(state, "F1 " + pathData(shapes, 0), {}, {colour, {}});
    std::string lines;
    // All lines form one path; filled by winding, they stay solid where they overlap in the same
    // direction.
    for (const auto& line : run.lines) lines += cornersData(line);
    if (!lines.empty()) addPath(state, "F1 " + lines, {}, {colour, {}});
    return true;
}

}  // namespace platform::inline oxlayer
