// The inside of a device context, for those who add a kind of canvas (metafile, printed page) or
// draw text. Programs above the layer include gdi.h.
//
// Two ways to count: a RECT or POINT names pixels; a PointF lies in the plane where pixel (x, y)
// covers [x, x + 1) by [y, y + 1), so that a POINT is the PointF at + 0.5. That plane is cairo's.
#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "platform/content_key.h"
#include "platform/dib.h"
#include "platform/draw/glyph_font.h"
#include "platform/gdi.h"
#include "platform/handles.h"
#include "platform/pattern_rows.h"
#include "platform/rect.h"
#include "platform/shared_dib.h"

typedef struct _cairo_region cairo_region_t;

namespace platform::inline oxlayer {

// ---- Pixels ----

// Blue in the low byte, then green and red; the top byte has no meaning (cairo's RGB24). In a
// monochrome buffer each pixel is all 0 or all 1 in its lower 24 bits.
struct PixelView {
    std::uint32_t* data = nullptr;
    int width = 0;
    int height = 0;
    std::ptrdiff_t stride = 0;  // pixels from row to row
    bool monochrome = false;
    int top = 0;  // of a band: the rows above this one are not there

    std::uint32_t* row(int y) const { return data + (y - top) * stride; }
    RECT box() const { return {0, top, width, height}; }
};

// Row y of a picture, good until the next call. They may be painted when they are asked for, best
// from the top down, which throws without memory.
using PictureRows = std::function<const std::uint32_t*(int y)>;
inline PictureRows rowsIn(const PixelView& pixels, const RECT& part) {
    return [pixels, part](int y) { return pixels.row(part.top + y) + part.left; };
}

// Zeroed. Each side is at most kMaxSide.
class PixelBuffer {
  public:
    static constexpr int kMaxSide = 1 << 20;
    // Null when a side is out of range or memory is short.
    static std::shared_ptr<PixelBuffer> create(int width, int height, bool monochrome);
    ~PixelBuffer();
    PixelBuffer(const PixelBuffer&) = delete;
    PixelBuffer& operator=(const PixelBuffer&) = delete;

    const PixelView view;

  private:
    PixelBuffer(const PixelView& view, std::size_t mapped) : view(view), mapped_(mapped) {}
    const std::size_t mapped_;  // bytes, 0 for heap memory
};

// COLORREF to the order of the pixels and back.
constexpr std::uint32_t swapRedBlue(std::uint32_t c) {
    return (c & 0x00FF00) | (c & 0xFF) << 16 | (c >> 16 & 0xFF);
}

// ---- Objects that a context selects ----

// Selected objects are never changed, so contexts of several threads may share them.
class GdiObject : public HandleObject {
  public:
    using HandleObject::HandleObject;

    HGDIOBJ id = 0;  // of the table; closed when the object is deleted and selected nowhere
    int stock = -1;  // GetStockObject's index; such an object is never deleted

  private:
    friend class Selected;
    friend int DeleteObject(HGDIOBJ);
    std::atomic<int> uses_{0};
    std::atomic<bool> doomed_{false};
};

// A new id for the object, 0 when there is none.
HGDIOBJ openObject(std::shared_ptr<GdiObject> object);

class Pen : public GdiObject {
  public:
    static constexpr HandleKind kKind = HandleKind::pen;
    Pen() : GdiObject(kKind) {}

    int style = PS_SOLID;  // PS_SOLID to PS_INSIDEFRAME
    int width = 1;         // pixels, 1 or more
    COLORREF colour = 0;
    bool geometric = false;
    int cap = PS_ENDCAP_ROUND;
    int join = PS_JOIN_ROUND;

    bool isNull() const { return style == PS_NULL; }
    bool isDashed() const { return style >= PS_DASH && style <= PS_DASHDOTDOT; }
    bool isCosmetic() const { return width <= 1; }
    // Dash, gap, dash, gap ... in pixels of length along the line; empty for a solid pen.
    std::span<const int> dashes(int dpi, std::array<int, 6>& room) const;
    // The same for strokes whose ends have caps: a cap lengthens each dash at the cost of the gaps.
    std::vector<double> strokedDashes(int dpi) const;
};

class Brush : public GdiObject {
  public:
    static constexpr HandleKind kKind = HandleKind::brush;
    Brush() : GdiObject(kKind) {}

    enum class Fill { none, solid, hatch, pattern };
    Fill fill = Fill::solid;
    COLORREF colour = 0;  // solid and hatch
    int hatch = 0;        // HS_, for hatch
    // The tile of a pattern, repeated from the brush origin. In a monochrome one 0 is the text
    // colour and 1 the background colour of the context. A hatch has its 8 x 8 cell here: 0 is its
    // line.
    std::shared_ptr<const PixelBuffer> tile;
    std::shared_ptr<const PatternRows> rows;  // of a pattern that has no tile

    // Either of them as pixels; null of a plain brush.
    std::shared_ptr<const PixelBuffer> wholeTile() const;
    std::shared_ptr<Brush> copy() const;
};

// font.cpp derives its own type. An object with a stock index and no more is a stock font.
class FontObject : public GdiObject {
  public:
    static constexpr HandleKind kKind = HandleKind::font;
    FontObject() : GdiObject(kKind) {}
};

class Bitmap : public GdiObject {
  public:
    static constexpr HandleKind kKind = HandleKind::bitmap;
    explicit Bitmap(std::shared_ptr<PixelBuffer> pixels)
        : GdiObject(kKind), pixels(std::move(pixels)) {}

    const std::shared_ptr<PixelBuffer> pixels;
    std::atomic<bool> held{false};  // by a memory context
};

// A set of pixels, never changed once made.
class Region {
  public:
    struct Destroy {
        void operator()(cairo_region_t* region) const;
    };
    using Owned = std::unique_ptr<cairo_region_t, Destroy>;

    explicit Region(const RECT& rect);
    explicit Region(std::span<const RECT> rects);  // which may overlap
    explicit Region(Owned own);
    Region(const Region&) = delete;
    Region& operator=(const Region&) = delete;

    static std::shared_ptr<const Region> combine(const Region& a, const Region& b, int mode);

    RECT box() const;
    int type() const;  // NULLREGION, SIMPLEREGION, COMPLEXREGION
    // Disjoint, from top to bottom in bands of equal height, each from left to right.
    const std::vector<RECT>& rects() const { return rects_; }

  private:
    Owned region_;
    std::vector<RECT> rects_;
};

// An object in a context, which keeps it and its handle usable.
class Selected {
  public:
    Selected() = default;
    explicit Selected(std::shared_ptr<GdiObject> object);
    Selected(const Selected& other) : Selected(other.object_) {}
    Selected(Selected&& other) noexcept = default;
    Selected& operator=(Selected other) noexcept {
        object_.swap(other.object_);
        return *this;
    }
    ~Selected();

    const GdiObject* get() const { return object_.get(); }
    const std::shared_ptr<GdiObject>& shared() const { return object_; }
    HGDIOBJ id() const { return object_ ? object_->id : 0; }

  private:
    std::shared_ptr<GdiObject> object_;
};

// ---- State ----

// What a figure is drawn with. Copying saves it. A recorder may compare `shared()` pointers and the
// plain fields with those of its last record and write what has changed.
struct DcState {
    DcState();  // that of a new context

    Selected selectedPen;
    Selected selectedBrush;
    Selected selectedFont;
    COLORREF textColour = RGB(0, 0, 0);
    COLORREF bkColour = RGB(255, 255, 255);
    int bkMode = OPAQUE;
    int rop2 = R2_COPYPEN;
    int arcDirection = AD_COUNTERCLOCKWISE;
    int polyFillMode = ALTERNATE;
    int stretchMode = BLACKONWHITE;
    bool smoothText = false;
    int dashDpi = 96;       // for the dashes of thin lines
    bool repeated = false;  // see setRepeated
    POINT brushOrigin;
    POINT position;
    std::shared_ptr<const Region> clip;  // null: all

    const Pen& pen() const { return *static_cast<const Pen*>(selectedPen.get()); }
    const Brush& brush() const { return *static_cast<const Brush*>(selectedBrush.get()); }
    const FontObject& font() const { return *static_cast<const FontObject*>(selectedFont.get()); }
};

// ---- What a canvas is given ----

struct PointF {
    double x = 0;
    double y = 0;
};
constexpr PointF pixelCentre(POINT p) {
    return {p.x + 0.5, p.y + 0.5};
}

// Figures of lines and cubic curves.
class Outline {
  public:
    enum class Verb : std::uint8_t { move, line, curve, close };  // 1, 1, 3 and 0 points

    void moveTo(PointF p);
    void lineTo(PointF p);
    void curveTo(PointF c1, PointF c2, PointF p);
    void close();
    // A new figure through the centres of the pixels.
    void addLines(std::span<const POINT> points);
    // Goes on with the open figure: three points to a curve.
    void addCurves(std::span<const POINT> points);
    void addPolygon(std::span<const PointF> corners);  // closed
    void append(const Outline& other);
    void clear();

    bool empty() const { return verbs.empty(); }

    std::vector<Verb> verbs;
    std::vector<PointF> points;
};

struct EllipseArc {
    enum class Kind { arc, pie, chord };
    Kind kind = Kind::arc;
    RECT box;  // ordered
    POINT start;
    POINT end;
};

// A picture on an upright rectangle, or as the parallelogram of skewedImage.
struct Image {
    PixelView source;
    RECT part;  // of the source, top-down, ordered and inside it
    RECT dest;  // ordered; for skewedImage without meaning
    bool mirrorX = false;
    bool mirrorY = false;
    std::uint32_t rop = SRCCOPY;
    PixelView mask;  // skewedImage only, as large as `part`; no data: all is copied
    ContentKey key;  // of the pixels in `part`, where they are known by one

    // Each pixel of `part` is one of `dest`, in the same order.
    bool keepsSize() const {
        return widthOf(part) == widthOf(dest) && heightOf(part) == heightOf(dest) && !mirrorX &&
               !mirrorY;
    }
    // `dest` as skewedImage takes it.
    std::array<POINT, 3> corners() const {
        const std::int32_t left = mirrorX ? dest.right : dest.left;
        const std::int32_t right = mirrorX ? dest.left : dest.right;
        const std::int32_t top = mirrorY ? dest.bottom : dest.top;
        const std::int32_t bottom = mirrorY ? dest.top : dest.bottom;
        return {{{left, top}, {right, top}, {left, bottom}}};
    }
};

// A picture as it lies in the caller's memory. `part` counts from its top row, whatever the order
// of its rows.
struct DibImage {
    Image image;  // `source` has the size only
    const DibLayout& dib;
    const void* bits;  // null of a JPEG
    // Keeps the bits as they are for as long as somebody holds it; null: they are there for the
    // call.
    std::shared_ptr<const void> owner;
    std::shared_ptr<const SharedJpeg> jpeg = nullptr;  // which is drawn whole

    // The upper left, upper right and lower left corner of a JPEG as it is stored.
    std::array<POINT, 3> jpegCorners() const;
    // A row of the bits, counted from the top; not of run lengths.
    const std::byte* storedRow(int y) const {
        return static_cast<const std::byte*>(bits) +
               (dib.topDown ? y : dib.height - 1 - y) * dib.rowBytes;
    }
    // The part, each row decoded when it is asked for; null where that needs the whole picture.
    PictureRows rows() const;
};

// The two-operand operation that equals a ternary one, with the source (or, for the second, the
// brush) as its pen; 0 when the other of the two takes part.
int sourceRop2(std::uint32_t rop);
int brushRop2(std::uint32_t rop);

// Glyphs of one face, size and turn: baseline origins in the PointF plane.
struct GlyphGroup {
    struct Glyph {
        std::uint32_t index;
        PointF origin;
        std::u16string_view text;  // that it stands for
    };
    const GlyphFont* font = nullptr;
    std::span<const Glyph> glyphs;

    void addOutlines(Outline& outline) const;
};

struct TextRun {
    std::span<const GlyphGroup> groups;
    // The cells of the text as a turned rectangle, painted in the background colour in opaque mode.
    std::array<PointF, 4> box;
    // As TextOut was called, for recorders: the text, its reference point and the advance of each
    // 16-bit unit along the line.
    std::u16string_view text;
    POINT reference;
    std::span<const int> advances;
    // Underline and strike-out, painted in the text colour; recorders have them in the font.
    std::span<const std::array<PointF, 4>> lines;
    // The same text lies on the page already, hidden by a picture. Nobody must find it twice.
    bool isAgain = false;
};

class Canvas;
struct PageChange;

// A part of a page as a picture that many pages have in common and what this one has on top of it.
struct PageLayers {
    ContentKey ground;  // nothing where the part can only be taken as it is
    PictureRows groundRows;
    std::function<bool(Canvas&)> drawRest;
};

// A text as it was given.
struct TextCall {
    POINT reference;
    std::u16string_view text;
    std::uint32_t align = 0;        // of the reference point, as drawText takes it
    std::span<const int> advances;  // empty, or one for each unit of the text
    bool isAgain = false;           // as of a TextRun
    // Lays the text out for text().
    bool (*draw)(Canvas& canvas, const DcState& state, const TextCall& call) = nullptr;
};

// Where a context draws to. The state's clip, raster operation and brush origin apply to every
// call. All give false on failure. `pen` and `brush` mean the state's.
class Canvas {
  public:
    virtual ~Canvas() = default;

    // Fills (closing open figures) with the brush and strokes with the pen.
    virtual bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) = 0;
    // No pen; the state's raster operation does not apply, `rop2` does.
    virtual bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) = 0;
    virtual bool image(const DcState& state, const Image& image) = 0;
    // A plain copy in its own size; `source` has no data. By default they are gathered for image().
    virtual bool rowImage(const DcState& state, const Image& image, const PictureRows& rows);
    // By default it is decoded for image().
    virtual bool dibImage(const DcState& state, const DibImage& image);
    // The upper left, upper right and lower left corner of the picture.
    virtual bool skewedImage(const DcState& state, const Image& image,
                             const std::array<POINT, 3>& corners) = 0;
    virtual bool textCall(const DcState& state, const TextCall& call) {
        return call.draw(*this, state, call);
    }
    // Only for textCall(): who passes texts on or keeps them does so before they are laid out.
    virtual bool text(const DcState&, const TextRun&) { return false; }
    // False without pixels.
    virtual bool change(const DcState&, const PageChange&) { return false; }
    // Offered before the pixels of a picture with a key are read: true when it is drawn without
    // them, since it was here before. `source` has the size only.
    virtual bool drawByKey(const DcState&, const Image&) { return false; }

    // The figures. By default each becomes an outline.
    virtual bool polyline(const DcState& state, std::span<const POINT> points);
    virtual bool polygon(const DcState& state, std::span<const POINT> points);
    virtual bool polyBezier(const DcState& state, std::span<const POINT> points);
    virtual bool rectangle(const DcState& state, const RECT& rect);  // ordered, not empty
    virtual bool ellipse(const DcState& state, const RECT& rect);
    virtual bool arc(const DcState& state, const EllipseArc& arc);

    // dibImage() with as many pixels of the JPEG as the page can show.
    bool jpegPixels(const DcState& state, const DibImage& image);

    // The pixels, for canvases that can be read; else without data.
    virtual PixelView pixels() const { return {}; }
    // The same for callers that look at a part only.
    virtual PixelView pixelsOf(const RECT& /*part*/) const { return pixels(); }
    // Of a part inside, for callers that need each row once; good until the next call of this
    // canvas. Null where there are no pixels.
    virtual PictureRows rowsOf(const RECT& part) const;
    // For callers that ask what kind of pixels there are: a canvas that paints when somebody looks
    // at it does not do so for them, and may give no data.
    virtual PixelView paintedPixels() const { return pixels(); }
    // Equal only for equal pixels; nothing where that is not known without a look at them.
    virtual ContentKey keyOf(const RECT& /*part*/) const { return {}; }
    // Good until the page changes.
    virtual PageLayers layersOf(const RECT& /*part*/) const { return {}; }
};

// The outlines that the figures have. A figure's edge runs through the centres of its edge pixels:
// the last row and column of `rect` that belong to it are right - 1 and bottom - 1.
Outline rectangleOutline(const RECT& rect);
Outline ellipseOutline(const RECT& rect, int arcDirection);
Outline arcOutline(const EllipseArc& arc, int arcDirection);
// The rectangle on which a PS_INSIDEFRAME pen stays inside the figure; others leave it as it is.
RECT insideFrame(const RECT& rect, const Pen& pen);

// ---- Device contexts ----

struct DeviceInfo {
    int technology = 1;  // 1 raster display, 2 printer, 5 metafile
    int dpiX = 96;
    int dpiY = 96;
    int width = 1920;  // drawable, pixels
    int height = 1080;
    int widthMm = 508;
    int heightMm = 286;
    int physicalWidth = 0;  // whole sheet, pixels
    int physicalHeight = 0;
    int physicalOffsetX = 0;
    int physicalOffsetY = 0;
};

class DeviceContext : public HandleObject {
  public:
    static constexpr HandleKind kKind = HandleKind::dc;
    DeviceContext(std::unique_ptr<Canvas> canvas, const DeviceInfo& device);
    ~DeviceContext() override;

    // As after creation, but for the canvas: for ResetDC, which then also changes `device`.
    void reset();

    std::unique_ptr<Canvas> canvas;  // never null
    DeviceInfo device;
    DcState state;
    std::vector<DcState> saved;

    // The path bracket. While `pathOpen`, figures and text add to `path` and nothing is drawn.
    bool pathOpen = false;
    bool pathReady = false;  // EndPath was called, and nothing has used the path up
    Outline path;

    Selected bitmap;  // of a memory context
};

// For printer and metafile contexts: the canvas becomes the context's. DeleteDC ends it; a caller
// that must finish the canvas takes it out with closeHandle.
HDC openDc(std::unique_ptr<Canvas> canvas, const DeviceInfo& device);
inline std::shared_ptr<DeviceContext> findDc(HDC dc) {
    return findHandle<DeviceContext>(dc);
}

}  // namespace platform::inline oxlayer
