/*
 * Makes pens and brushes, holds the stock objects, and decides when the id of an object is given
 * up. The creating functions check their arguments, build a shared object and register it through
 * openObject, with 0 as the answer on refusal. DeleteObject and Selected work together through
 * uses_ and doomed_: an object deleted while selected is only marked, and the last Selected to go
 * closes its handle. Stock objects carry an index that exempts them from deletion.
 */
#include <algorithm>
#include <array>
#include <climits>
#include <cstdlib>
#include <map>
#include <mutex>

#include "platform/draw/canvas.h"
#include "platform/draw/dib_picture.h"
#include "platform/fork_safe.h"

namespace platform::inline oxlayer {
namespace {

// Indexes up to this that makeStock does not fill stay 0, so GetStockObject answers 0 for them as
// well.
constexpr int kStockCount = DEFAULT_GUI_FONT + 1;
constexpr int kMaxPenWidth = 1 << 20;

std::shared_ptr<Pen> makePen(int style, int width, COLORREF colour) {
    auto pen = std::make_shared<Pen>();
    pen->style = style;
    pen->width = width;
    // Only the three colour bytes are kept; whatever the top byte holds is dropped.
    pen->colour = colour & 0xFFFFFF;
    return pen;
}

std::shared_ptr<Brush> makeBrush(Brush::Fill fill, COLORREF colour) {
    auto brush = std::make_shared<Brush>();
    brush->fill = fill;
    brush->colour = colour & 0xFFFFFF;
    return brush;
}

std::array<HGDIOBJ, kStockCount> makeStock() {
    std::array<HGDIOBJ, kStockCount> ids{};
    const auto keep = [&](int index, std::shared_ptr<GdiObject> object) {
        // Set before the object gets its id, so nobody can find it by id and delete it while it is
        // unmarked.
        object->stock = index;
        ids[index] = openObject(std::move(object));
    };
    using Fill = Brush::Fill;
    keep(WHITE_BRUSH, makeBrush(Fill::solid, RGB(255, 255, 255)));
    keep(LTGRAY_BRUSH, makeBrush(Fill::solid, RGB(192, 192, 192)));
    keep(GRAY_BRUSH, makeBrush(Fill::solid, RGB(128, 128, 128)));
    keep(DKGRAY_BRUSH, makeBrush(Fill::solid, RGB(64, 64, 64)));
    keep(BLACK_BRUSH, makeBrush(Fill::solid, RGB(0, 0, 0)));
    keep(NULL_BRUSH, makeBrush(Fill::none, 0));
    keep(WHITE_PEN, makePen(PS_SOLID, 1, RGB(255, 255, 255)));
    keep(BLACK_PEN, makePen(PS_SOLID, 1, RGB(0, 0, 0)));
    keep(NULL_PEN, makePen(PS_NULL, 1, 0));
    for (int font : {OEM_FIXED_FONT, ANSI_FIXED_FONT, ANSI_VAR_FONT, SYSTEM_FONT,
                     DEVICE_DEFAULT_FONT, SYSTEM_FIXED_FONT, DEFAULT_GUI_FONT})
        keep(font, std::make_shared<FontObject>());
    return ids;
}

// Bits of an 8 x 8 cell, the top row first, the leftmost pixel highest; 1 is the line.
constexpr std::array<std::array<std::uint8_t, 8>, 6> kHatches{{
    {0, 0, 0, 0xFF, 0, 0, 0, 0},
    {0x10, 0x10, 0x10, 0x10, 0x10, 0x10, 0x10, 0x10},
    {0x80, 0x40, 0x20, 0x10, 0x08, 0x04, 0x02, 0x01},
    {0x01, 0x02, 0x04, 0x08, 0x10, 0x20, 0x40, 0x80},
    {0x10, 0x10, 0x10, 0xFF, 0x10, 0x10, 0x10, 0x10},
    {0x81, 0x42, 0x24, 0x18, 0x18, 0x24, 0x42, 0x81},
}};

// Each bit of the hatch becomes a square of dot x dot pixels, black for the line and white
// between. With a dot of 2 the tile is 16 x 16, and at x = 6 the mask is 0x80 >> 3 = 0x10, so a
// row of 0x10 is black at x = 6 and 7.
std::shared_ptr<const PixelBuffer> makeHatchTile(std::size_t hatch, int dot) {
    const auto tile = PixelBuffer::create(8 * dot, 8 * dot, true);
    if (!tile) throw std::bad_alloc();
    for (int y = 0; y < 8 * dot; ++y)
        for (int x = 0; x < 8 * dot; ++x)
            tile->view.row(y)[x] =
                kHatches[hatch][static_cast<std::size_t>(y / dot)] & 0x80 >> x / dot ? 0 : 0xFFFFFF;
    return tile;
}

std::shared_ptr<const PixelBuffer> hatchTile(int hatch, int dot) {
    const auto number = static_cast<std::size_t>(hatch);
    // Tiles of single dots are made once and shared by all brushes; larger ones are made anew for
    // each brush. The hatch is used as an index, so the caller must have checked it.
    if (dot > 1) return makeHatchTile(number, dot);
    const auto& tiles = madeOnce([] {
        std::array<std::shared_ptr<const PixelBuffer>, kHatches.size()> made;
        for (std::size_t i = 0; i < made.size(); ++i) made[i] = makeHatchTile(i, 1);
        return made;
    });
    return tiles[number];
}

HBRUSH openTile(std::shared_ptr<const PixelBuffer> tile) {
    // Lets callers pass on the result of a decoder without testing it first.
    if (!tile) return 0;
    auto brush = makeBrush(Brush::Fill::pattern, 0);
    brush->tile = std::move(tile);
    return openObject(std::move(brush));
}

}  // namespace

HGDIOBJ openObject(std::shared_ptr<GdiObject> object) {
    if (!object) return 0;
    return object->id = openHandle(object);  // held here, too: there may be no id left
}

Selected::Selected(std::shared_ptr<GdiObject> object) : object_(std::move(object)) {
    if (object_) ++object_->uses_;
}

// The count goes down before doomed_ is looked at; the other way round it would never fall for
// objects not yet deleted. object_ still holds the object while its handle is closed.
Selected::~Selected() {
    if (object_ && --object_->uses_ == 0 && object_->doomed_) closeHandle(object_->id);
}

// Answers 1 also when the object lives on, be it a stock object or one that is still selected. A
// selected one keeps its id until the last selection ends.
int DeleteObject(HGDIOBJ id) {
    const auto found = findHandleObject(id);
    if (!found) return 0;
    switch (found->kind) {
        case HandleKind::pen:
        case HandleKind::brush:
        case HandleKind::font:
        case HandleKind::bitmap:
        case HandleKind::region:
            break;
        default:
            return 0;
    }
    // The cast holds only because the switch has let nothing but drawing objects through.
    auto& object = static_cast<GdiObject&>(*found);
    if (object.stock >= 0) return 1;
    object.doomed_ = true;
    if (object.uses_ == 0) closeHandle(id);
    return 1;
}

HGDIOBJ GetStockObject(int index) {
    const auto& ids = madeOnce([] { return makeStock(); });
    return index >= 0 && index < kStockCount ? ids[index] : 0;
}

HPEN CreatePen(int style, int width, COLORREF colour) {
    if (style < PS_SOLID || style > PS_INSIDEFRAME) style = PS_SOLID;
    // A negative width counts by its size, so -5 gives 5, and 0 gives 1. INT_MIN is taken out
    // first because std::abs cannot represent its positive value.
    width = std::clamp(width == INT_MIN ? kMaxPenWidth : std::abs(width), 1, kMaxPenWidth);
    // Dashes and dots exist only at width 1; wider pens draw a solid line.
    if (width > 1 && style >= PS_DASH && style <= PS_DASHDOTDOT) style = PS_SOLID;
    return openObject(makePen(style, width, colour));
}

HPEN ExtCreatePen(std::uint32_t style, std::uint32_t width, const LOGBRUSH* brush,
                  std::uint32_t styleCount, const std::uint32_t* styles) {
    const bool geometric = (style & PS_TYPE_MASK) == PS_GEOMETRIC;
    const int line = static_cast<int>(style & PS_STYLE_MASK);
    if (!brush || brush->lbStyle != BS_SOLID || styleCount != 0 || styles) return 0;
    // A pen that is not geometric may be at most one wide.
    if (line > PS_INSIDEFRAME || (!geometric && width > 1)) return 0;
    // Clamped while still unsigned, so a huge width ends at kMaxPenWidth and does not turn
    // negative in the cast.
    auto pen = makePen(line, static_cast<int>(std::clamp<std::uint32_t>(width, 1, kMaxPenWidth)),
                       brush->lbColor);
    pen->geometric = geometric;
    pen->cap = static_cast<int>(style & PS_ENDCAP_MASK);
    pen->join = static_cast<int>(style & PS_JOIN_MASK);
    return openObject(std::move(pen));
}

HBRUSH CreateSolidBrush(COLORREF colour) {
    return openObject(makeBrush(Brush::Fill::solid, colour));
}

HBRUSH CreateHatchBrush(int hatch, COLORREF colour, int dot) {
    constexpr int kLargestDot = 32;
    if (hatch < HS_HORIZONTAL || hatch > HS_DIAGCROSS) return 0;
    auto brush = makeBrush(Brush::Fill::hatch, colour);
    brush->hatch = hatch;
    // With a dot of at most 32 the tile is at most 256 pixels wide and high.
    brush->tile = hatchTile(hatch, std::clamp(dot, 1, kLargestDot));
    return openObject(std::move(brush));
}

HBRUSH CreatePatternBrush(HBITMAP bitmap) {
    const auto source = findHandle<Bitmap>(bitmap);
    if (!source) return 0;
    const PixelView& from = source->pixels->view;
    const auto tile = PixelBuffer::create(from.width, from.height, from.monochrome);
    if (!tile) return 0;
    // The pixels are copied, so later drawing on the bitmap does not change the brush. They are
    // taken as one run, which needs rows without gaps on both sides; the leading size_t keeps the
    // product from overflowing int.
    std::copy_n(from.data, std::size_t{1} * from.width * from.height, tile->view.data);
    return openTile(tile);
}

HBRUSH CreateDIBPatternBrushPt(const void* packedDib, std::uint32_t usage) {
    if (usage != DIB_RGB_COLORS) return 0;
    const auto dib = DibLayout::read(packedDib);
    if (!dib) return 0;
    return openTile(decodeDib(*dib, static_cast<const std::byte*>(packedDib) + dib->bitsOffset));
}

HBRUSH createRowsBrush(PatternRows pattern) {
    if (pattern.width <= 0 || pattern.height <= 0) return 0;
    auto brush = makeBrush(Brush::Fill::pattern, 0);
    brush->rows = std::make_shared<PatternRows>(std::move(pattern));
    return openObject(std::move(brush));
}

HBRUSH copyBrush(HBRUSH brush) {
    const auto source = findHandle<Brush>(brush);
    return source ? openObject(source->copy()) : 0;
}

// Shares the tile and the rows but takes over neither the stock index nor the uses, so the copy of
// a stock brush is an ordinary brush.
std::shared_ptr<Brush> Brush::copy() const {
    auto copy = makeBrush(fill, colour);
    copy->hatch = hatch;
    copy->tile = tile;
    copy->rows = rows;
    return copy;
}

// A brush with rows is painted into a new buffer at each call; otherwise the shared tile is
// returned, which may be null.
std::shared_ptr<const PixelBuffer> Brush::wholeTile() const {
    if (!rows) return tile;
    const auto whole = PixelBuffer::create(rows->width, rows->height, false);
    if (!whole) throw std::bad_alloc();
    for (int y = 0; y < rows->height; ++y)
        rows->paint(0, y, {whole->view.row(y), static_cast<std::size_t>(rows->width)});
    return whole;
}

HBRUSH GetSysColorBrush(int index) {
    if (index != COLOR_BTNFACE && index != COLOR_BTNTEXT) return 0;
    struct Brushes {
        ForkSafe<std::mutex> mutex;
        std::map<COLORREF, HBRUSH> made;
    };
    Brushes& brushes = madeOnce([] { return Brushes(); });
    const COLORREF colour = GetSysColor(index);
    const std::lock_guard lock(brushes.mutex);
    // Brushes are kept by colour, not by index: two indexes of one colour share a brush, and a
    // changed system colour gets a new one. A failed attempt leaves 0 here, so the next call tries
    // again.
    HBRUSH& brush = brushes.made[colour];
    if (!brush) {
        auto made = makeBrush(Brush::Fill::solid, colour);
        // Any index from 0 up protects against DeleteObject, and this one lies just past those of
        // the real stock objects.
        made->stock = kStockCount;
        brush = openObject(std::move(made));
    }
    return brush;
}

}  // namespace platform::inline oxlayer
