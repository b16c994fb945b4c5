/*
 * Draws nothing, but records for a drawing call where it can leave ink, whether that ink is plain
 * black and, if keys are wanted, a hash of what decides its look. The calls end in note(), which
 * starts the facts afresh and builds the key; those with a pen and brush get there through
 * figure(). Facts beyond the box are therefore set after note() has returned. The results stay in
 * facts_ and key_ until the next call, and tiles_ keeps the hashes of brush tiles from call to
 * call.
 */
#include "platform/draw/call_facts.h"

#include <algorithm>
#include <cmath>

#include "platform/page_sheet.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {

// The kind goes into the key first, so a rectangle and an ellipse with the same box and state do
// not share one.
enum class CallNotes::Call : std::uint8_t {
    outline,
    fillRect,
    image,
    dibImage,
    skewedImage,
    text,
    change,
    polyline,
    polygon,
    polyBezier,
    rectangle,
    ellipse,
    arc
};

namespace {

constexpr double kFar = 1 << 29;

// The right and lower edges are exclusive, hence the + 1: points (1.5, 2) and (4, 2) with reach 0
// give 1, 2, 5, 3, so even a flat line has a box with room in it. Clamping comes before the cast,
// which could not hold larger values.
RECT boxAround(std::span<const PointF> points, double reach) {
    if (points.empty()) return {};
    double left = kFar, top = kFar, right = -kFar, bottom = -kFar;
    for (const PointF& p : points) {
        left = std::min(left, p.x);
        top = std::min(top, p.y);
        right = std::max(right, p.x);
        bottom = std::max(bottom, p.y);
    }
    const auto pixel = [](double value) {
        return static_cast<std::int32_t>(std::floor(std::clamp(value, -kFar, kFar)));
    };
    return {pixel(left - reach), pixel(top - reach), pixel(right + reach) + 1,
            pixel(bottom + reach) + 1};
}

// How far a pen inks beyond the points of its line. Pointed joins reach up to ten half widths.
int penReach(const DcState& state) {
    return state.pen().isNull() ? 1 : 2 + 5 * state.pen().width;
}

// The size goes in first, so 2 by 3 and 3 by 2 pixels with the same bytes differ. Where the part
// lies in its picture is left out: equal pixels give equal hashes.
void addPixels(ContentHash& hash, const PixelView& pixels, const RECT& part) {
    hash.add(widthOf(part), heightOf(part), pixels.monochrome);
    const std::size_t bytes = sizeof(std::uint32_t) * static_cast<std::size_t>(widthOf(part));
    for (int y = part.top; y < part.bottom; ++y) hash.addBytes(pixels.row(y) + part.left, bytes);
}

bool isBlack(const Brush& brush) {
    return brush.fill == Brush::Fill::solid && brush.colour == 0;
}

// True only if nothing but black can be inked. With an opaque background the gaps of a dashed pen
// are filled in the background colour, so such a pen does not count, whatever that colour is.
bool drawsBlack(const DcState& state, bool fills) {
    const Pen& pen = state.pen();
    const bool hasGaps = pen.isDashed() && state.bkMode == OPAQUE;
    return state.rop2 == R2_COPYPEN && (pen.isNull() || (pen.colour == 0 && !hasGaps)) &&
           (!fills || state.brush().fill == Brush::Fill::none || isBlack(state.brush()));
}

// Leaves out what cannot show, so that two null pens hash alike whatever their width, and the
// background counts just for dashes.
void addPen(ContentHash& hash, const DcState& state) {
    const Pen& pen = state.pen();
    hash.add(pen.isNull());
    if (pen.isNull()) return;
    hash.add(pen.style, pen.width, pen.colour, pen.geometric, pen.cap, pen.join);
    if (pen.isDashed()) hash.add(state.bkMode, state.bkColour);
}

void addImage(ContentHash& hash, const DcState& state, const Image& image) {
    hash.add(image.dest, image.mirrorX, image.mirrorY, image.rop, state.stretchMode);
    if (image.mask.data) addPixels(hash, image.mask, {0, 0, image.mask.width, image.mask.height});
}

}  // namespace

void CallNotes::addBrush(ContentHash& hash, const DcState& state, const Brush& brush) {
    hash.add(brush.fill);
    if (brush.fill == Brush::Fill::none) return;
    hash.add(brush.colour);
    if (brush.rows) hash.add(brush.rows->key.high, brush.rows->key.low, state.brushOrigin);
    if (!brush.tile) return;
    // A tile is hashed once and then found by its pointer, so its pixels must not change
    // afterwards. An empty key means that it has not been hashed yet. The origin is added outside
    // the stored hash because it can differ between calls with the same tile.
    ContentKey& tile = tiles_[brush.tile];
    if (!tile) {
        const PixelView& pixels = brush.tile->view;
        ContentHash own;
        addPixels(own, pixels, {0, 0, pixels.width, pixels.height});
        tile = own.key();
    }
    hash.add(tile.high, tile.low, state.brushOrigin, state.bkMode, state.bkColour,
             state.textColour);
}

template <typename AddContent>
bool CallNotes::note(const DcState& state, Call call, const RECT& box, AddContent addContent) {
    // Replaces all facts, so callers set theirs afterwards. The box is cut to the bounds of the
    // clip, while the key takes in its single rectangles.
    facts_ = {.box = state.clip ? intersection(box, state.clip->box()) : box,
              .repeated = state.repeated};
    // Without keys addContent is not run and key_ keeps its old value, so nothing else may depend
    // on what addContent does.
    if (!withKeys_) return true;
    ContentHash hash;
    hash.add(call, state.clip != nullptr);
    if (state.clip)
        for (const RECT& part : state.clip->rects()) hash.add(part);
    addContent(hash);
    key_ = hash.key();
    return true;
}

template <typename AddShape>
bool CallNotes::figure(const DcState& state, Call call, const RECT& points, AddShape addShape) {
    note(state, call, grown(points, penReach(state)), [&](ContentHash& hash) {
        hash.add(state.rop2, state.polyFillMode, state.arcDirection);
        addPen(hash, state);
        addBrush(hash, state, state.brush());
        addShape(hash);
    });
    // These two are open lines that are not filled, so a coloured brush does not keep them from
    // being black.
    facts_.isBlack = drawsBlack(state, call != Call::polyline && call != Call::polyBezier);
    return true;
}

bool CallNotes::points(const DcState& state, Call call, std::span<const POINT> points) {
    if (points.empty()) return figure(state, call, {}, [](ContentHash&) {});
    return figure(state, call, withEdges(cornersAround(points)),
                  [&](ContentHash& hash) { hash.addBytes(points.data(), points.size_bytes()); });
}

bool CallNotes::outline(const DcState& state, const Outline& outline, bool fill, bool stroke) {
    figure(state, Call::outline, boxAround(outline.points, 0), [&](ContentHash& hash) {
        hash.add(fill, stroke);
        hash.addBytes(outline.verbs.data(), outline.verbs.size());
        hash.addBytes(outline.points.data(), outline.points.size() * sizeof(PointF));
    });
    // Replaces the answer of figure(), which goes by the kind of call and cannot know whether this
    // outline is filled.
    facts_.isBlack = drawsBlack(state, fill);
    return true;
}

bool CallNotes::fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) {
    note(state, Call::fillRect, rect, [&](ContentHash& hash) {
        hash.add(rect, rop2);
        addBrush(hash, state, brush);
    });
    facts_.isBlack = rop2 == R2_COPYPEN && isBlack(brush);
    return true;
}

bool CallNotes::image(const DcState& state, const Image& image) {
    return note(state, Call::image, image.dest, [&](ContentHash& hash) {
        addImage(hash, state, image);
        // The source goes in by content and not by address, so the same pixels in another buffer
        // give the same key.
        addPixels(hash, image.source, image.part);
    });
}

bool CallNotes::dibImage(const DcState& state, const DibImage& picture) {
    const auto& [image, dib, bits, owner, jpeg] = picture;
    note(state, Call::dibImage, image.dest, [&](ContentHash& hash) {
        addImage(hash, state, image);
        // The bits are hashed as stored, undecoded, so the layout, colours and masks must go in
        // too: the same indices with another colour table are another picture.
        hash.add(image.part, dib.width, dib.height, dib.topDown, dib.bitCount, dib.compression,
                 dib.colours, dib.masks);
        if (jpeg) {
            const JpegData stored = jpeg->data();
            hash.add(stored.turn)
                .addBytes(stored.head.data(), stored.head.size())
                .addBytes(stored.scans.data(), stored.scans.size());
        } else {
            hash.addBytes(bits, dib.imageBytes);
        }
    });
    // These are the pictures for which DibImage::rows() gives null.
    facts_.isPacked = jpeg || dib.isRunLength();
    return true;
}

bool CallNotes::skewedImage(const DcState& state, const Image& image,
                            const std::array<POINT, 3>& corners) {
    // The fourth corner of the parallelogram: (0, 0), (3, 0) and (0, 2) give (3, 2). PlgBlt()
    // limits the corners, so the sum does not overflow.
    const POINT last{corners[1].x + corners[2].x - corners[0].x,
                     corners[1].y + corners[2].y - corners[0].y};
    const RECT box = grown(united(cornersAround(corners), last), 1);
    return note(state, Call::skewedImage, box, [&](ContentHash& hash) {
        addImage(hash, state, image);
        hash.add(corners);
        addPixels(hash, image.source, image.part);
    });
}

// Glyphs may stick out of their cells, by a cell's height or width at the most.
bool CallNotes::text(const DcState& state, const TextRun& run) {
    const auto length = [&](int from, int to) {
        return std::hypot(run.box[to].x - run.box[from].x, run.box[to].y - run.box[from].y);
    };
    // Starts with the height of the run and takes the widest advance if that is more; advances may
    // be negative, hence the abs. Height 20 and advances 12 and 25 give a reach of 25.
    double reach = length(1, 2);
    for (const int advance : run.advances) reach = std::max<double>(reach, std::abs(advance));
    note(state, Call::text, boxAround(run.box, reach + 1), [&](ContentHash& hash) {
        hash.add(state.textColour, state.bkMode, state.smoothText);
        // The background colour and the box show just in opaque mode, so transparent texts share a
        // key whatever these are.
        if (state.bkMode == OPAQUE)
            hash.add(state.bkColour).addBytes(run.box.data(), sizeof run.box);
        for (const GlyphGroup& group : run.groups) {
            const ContentKey& font = group.font->key();
            hash.add(font.high, font.low, group.glyphs.size());
            for (const GlyphGroup::Glyph& glyph : group.glyphs)
                hash.add(glyph.index, glyph.origin.x, glyph.origin.y);
        }
        hash.addBytes(run.lines.data(), run.lines.size_bytes());
    });
    facts_.isBlack = state.textColour == 0 && state.bkMode == TRANSPARENT;
    return true;
}

bool CallNotes::change(const DcState& state, const PageChange& change) {
    note(state, Call::change, change.part,
         [&](ContentHash& hash) { hash.add(change.part, change.key.high, change.key.low); });
    facts_.box = change.part;  // it looks behind the clip
    facts_.reach = change.reach;
    // Under a clip part of the area might stay unpainted, so none of it is reported as covered.
    facts_.covered = state.clip ? RECT{} : change.covered;
    facts_.keepsBlack = change.keepsBlack;
    return true;
}

bool CallNotes::polyline(const DcState& state, std::span<const POINT> corners) {
    return points(state, Call::polyline, corners);
}

bool CallNotes::polygon(const DcState& state, std::span<const POINT> corners) {
    return points(state, Call::polygon, corners);
}

bool CallNotes::polyBezier(const DcState& state, std::span<const POINT> corners) {
    return points(state, Call::polyBezier, corners);
}

bool CallNotes::rectangle(const DcState& state, const RECT& rect) {
    return figure(state, Call::rectangle, rect, [&](ContentHash& hash) { hash.add(rect); });
}

bool CallNotes::ellipse(const DcState& state, const RECT& rect) {
    return figure(state, Call::ellipse, rect, [&](ContentHash& hash) { hash.add(rect); });
}

bool CallNotes::arc(const DcState& state, const EllipseArc& arc) {
    // Kind, start and end tell apart the different pieces cut from the same box.
    return figure(state, Call::arc, arc.box,
                  [&](ContentHash& hash) { hash.add(arc.kind, arc.box, arc.start, arc.end); });
}

}  // namespace platform::inline oxlayer
