/*
 * Turns the outlines of a face into pictures, spans or path segments at a given matrix, and keeps
 * the pictures for the next use. GlyphFont::get finds or makes a GlyphFontOf in a store ordered by
 * last use. Its image, spans and addOutline all start from a ScaledShape; image stores its result,
 * the other two work anew on each call. When image returns null, spans can still draw the glyph.
 * Pictures are published through atomics without a lock, while the store has a mutex, and one byte
 * counter shared by all fonts limits both.
 */
#include "platform/draw/glyph_font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstring>
#include <list>
#include <mutex>
#include <unordered_map>

#include "platform/draw/canvas.h"
#include "platform/font/font_face.h"
#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

namespace {

// Larger glyphs are rare on a page and dear to keep.
constexpr int kMaxImageSide = 512;
// 96 MiB, a soft limit: render tests it before it adds a picture, so the total can end up slightly
// above. The store starts dropping fonts earlier, above three quarters of it, 72 MiB.
constexpr std::size_t kMaxImageBytes = std::size_t{96} << 20;  // of all fonts together
// Counts the fonts in the store only; one that was dropped but is still held by a caller lives on.
constexpr std::size_t kMaxFonts = 256;

// Raised by image for each picture it publishes and lowered by the font's destructor, so it also
// covers dropped fonts that are still in use.
std::atomic<std::size_t> imageBytes{0};

// A library of its own for each thread: FreeType's rasterisers belong to their library.
FT_Library rasterLibrary() {
    struct Owner {
        const FT_Library library = openFreeType();
        ~Owner() { FT_Done_FreeType(library); }
    };
    // The destructor of a thread_local object runs when its thread ends, which releases that
    // thread's library.
    static thread_local Owner owner;
    return owner.library;
}

// A shape at its size in 1/64 pixels, y upwards, as FreeType rasterises it.
struct ScaledShape {
    // The outline below holds bare pointers to this vector and into the GlyphShape. The shape must
    // therefore outlive this object, and a copy would still point at the points of its source.
    std::vector<FT_Vector> points;
    FT_Outline outline{};

    ScaledShape(const GlyphShape& shape, const GlyphMatrix& m, int unitsPerEm, bool emboldened)
        : points(shape.points.size()) {
        // The matrix maps ems to pixels with y downwards, hence the minus on y here and again on
        // the result. With 2048 units per em and an upright matrix of 100, a point at y 1024
        // becomes -32, then -3200, and is stored as 3200: 50 pixels up.
        const double unit = 64.0 / unitsPerEm;
        for (std::size_t i = 0; i < points.size(); ++i) {
            const double x = static_cast<double>(shape.points[i].x) * unit;
            const double y = static_cast<double>(shape.points[i].y) * -unit;
            points[i] = {std::lround(m.xx * x + m.xy * y), -std::lround(m.yx * x + m.yy * y)};
        }
        outline.n_points = static_cast<decltype(outline.n_points)>(points.size());
        outline.n_contours = static_cast<decltype(outline.n_contours)>(shape.contours.size());
        outline.points = points.data();
        // FreeType's record has no const, and neither call below writes to these.
        outline.tags = const_cast<decltype(outline.tags)>(shape.tags.data());
        outline.contours = const_cast<decltype(outline.contours)>(shape.contours.data());
        outline.flags = shape.flags;
        if (m.determinant() < 0) FT_Outline_Reverse(&outline);
        if (emboldened) {
            const FT_Pos strength = std::lround(64 * m.boldStroke());
            FT_Outline_Embolden(&outline, strength);
            // Emboldening adds the whole strength to the right and upwards. Moving back by half
            // centres it: a stroke of one pixel, strength 64, shifts by 32 and so grows half a
            // pixel on each side.
            FT_Outline_Translate(&outline, -strength / 2, -strength / 2);
        }
    }
};

// The shift rounds down for negative values too: -1 gives pixel -1, where a division by 64 would
// give 0 and cut off the edge.
FT_Pos pixelFloor(FT_Pos v) {
    return v >> 6;
}
// Whole pixels stay as they are: 64 gives 1, 65 gives 2.
FT_Pos pixelCeil(FT_Pos v) {
    return (v + 63) >> 6;
}

class GlyphFontOf final : public GlyphFont {
  public:
    // Only a reference to the face is kept, so the face must outlive the font. The key is fed with
    // path and index and not the address, so it does not depend on where the face lies in memory.
    GlyphFontOf(const FontFace& face, const GlyphMatrix& matrix, bool emboldened)
        : face_(face),
          matrix_(matrix),
          emboldened_(emboldened),
          key_(ContentHash()
                   .addText(face.path)
                   .add(face.index, emboldened, matrix.xx, matrix.yx, matrix.xy, matrix.yy)
                   .key()) {}

    ~GlyphFontOf() override {
        for (auto& slot : pages_) {
            Page* page = slot.load();
            if (!page) continue;
            // Pictures handed out by image are freed here, so a caller may use them only while it
            // holds the font.
            for (auto& image : *page) delete image.load();
            delete page;
        }
        imageBytes -= bytes_.load();
    }

    const FontFace& face() const override { return face_; }
    const GlyphMatrix& matrix() const override { return matrix_; }
    bool isEmboldened() const override { return emboldened_; }
    const ContentKey& key() const override { return key_; }

    const GlyphImage* image(std::uint32_t glyph, bool smooth) const override {
        // Glyph 0x1234 when smooth goes to slot 0x12 * 2 + 1 = 37, entry 0x34; its black and white
        // picture is in slot 36. Only the low 16 bits choose the place, so glyph numbers must stay
        // below 65536.
        auto& slot = pages_[(glyph >> 8 & 0xFF) * 2 + (smooth ? 1 : 0)];
        Page* page = slot.load(std::memory_order_acquire);
        if (!page) {
            auto fresh = std::make_unique<Page>();
            // If another thread was first, the exchange fails and puts that thread's page into
            // `page`; the fresh one is then freed by its unique_ptr.
            if (slot.compare_exchange_strong(page, fresh.get())) page = fresh.release();
        }
        auto& entry = (*page)[glyph & 0xFF];
        const GlyphImage* known = entry.load(std::memory_order_acquire);
        if (known) return known;
        auto made = render(glyph, smooth);
        // A refusal is not recorded, so a later call tries again and may succeed once other fonts
        // have given back their bytes.
        if (!made) return nullptr;
        // Two threads may render the same glyph; the first one's picture stays.
        if (!entry.compare_exchange_strong(known, made.get())) return known;
        // Reached only by the thread whose picture was stored, so a glyph rendered twice is
        // counted once.
        const std::size_t size =
            sizeof(GlyphImage) + static_cast<std::size_t>(made->width) * made->height;
        bytes_ += size;
        imageBytes += size;
        return made.release();
    }

    void spans(std::uint32_t glyph, POINT origin, const RECT& clip, bool smooth,
               const PaintSpan& paint) const override {
        ScaledShape scaled = scale(glyph);
        struct Target {
            const PaintSpan& paint;
            POINT origin;
            bool smooth;
        } target{paint, origin, smooth};
        FT_Raster_Params params{};
        params.flags = FT_RASTER_FLAG_AA | FT_RASTER_FLAG_DIRECT | FT_RASTER_FLAG_CLIP;
        params.user = &target;
        params.gray_spans = [](int y, int count, const FT_Span* spans, void* user) {
            const Target& to = *static_cast<Target*>(user);
            for (int i = 0; i < count; ++i) {
                std::uint8_t coverage = spans[i].coverage;
                // Direct spans come from the grey rasteriser, so black and white is made by a
                // threshold: coverage 127 paints nothing, 128 paints fully.
                if (!to.smooth) coverage = coverage < 128 ? 0 : 255;
                if (coverage)
                    to.paint(to.origin.x + spans[i].x, to.origin.y - 1 - y, spans[i].len, coverage);
            }
        };
        // The clip box is relative to the origin with y upwards, so top and bottom change places.
        // With origin y 100 and a clip from 80 to 110 it runs from -10 to 20; row 19 is painted at
        // 100 - 1 - 19 = 80, the first row allowed.
        params.clip_box = {clip.left - origin.x, origin.y - clip.bottom, clip.right - origin.x,
                           origin.y - clip.top};
        succeeded(FT_Outline_Render(rasterLibrary(), &scaled.outline, &params));
    }

    void addOutline(std::uint32_t glyph, PointF origin, Outline& outline) const override {
        ScaledShape scaled = scale(glyph);
        struct Target {
            Outline& outline;
            PointF origin;
            // The current point has to be remembered because FreeType passes only the control and
            // end points, while the conversion of a conic curve needs its start.
            PointF last{};
            bool open = false;
            PointF at(const FT_Vector* v) const {
                return {origin.x + static_cast<double>(v->x) / 64,
                        origin.y - static_cast<double>(v->y) / 64};
            }
        } target{outline, origin};
        FT_Outline_Funcs calls{};
        calls.move_to = [](const FT_Vector* to, void* user) {
            Target& t = *static_cast<Target*>(user);
            // FreeType gives no sign at the end of a contour, so the next start closes the one
            // before, and the last is closed after the decomposition.
            if (t.open) t.outline.close();
            t.open = true;
            t.outline.moveTo(t.last = t.at(to));
            return 0;
        };
        calls.line_to = [](const FT_Vector* to, void* user) {
            Target& t = *static_cast<Target*>(user);
            t.outline.lineTo(t.last = t.at(to));
            return 0;
        };
        calls.conic_to = [](const FT_Vector* control, const FT_Vector* to, void* user) {
            Target& t = *static_cast<Target*>(user);
            const PointF c = t.at(control);
            const PointF end = t.at(to);
            // Raises the quadratic curve to the same cubic one: each control point lies two thirds
            // of the way from an end to the single control. From 0 over 3 to 6 that gives 2 and 4.
            t.outline.curveTo(
                {t.last.x + (c.x - t.last.x) * 2 / 3, t.last.y + (c.y - t.last.y) * 2 / 3},
                {end.x + (c.x - end.x) * 2 / 3, end.y + (c.y - end.y) * 2 / 3}, end);
            t.last = end;
            return 0;
        };
        calls.cubic_to = [](const FT_Vector* c1, const FT_Vector* c2, const FT_Vector* to,
                            void* user) {
            Target& t = *static_cast<Target*>(user);
            const PointF end = t.at(to);
            t.outline.curveTo(t.at(c1), t.at(c2), end);
            t.last = end;
            return 0;
        };
        FT_Outline_Decompose(&scaled.outline, &calls, &target);
        if (target.open) outline.close();
    }

  private:
    using Page = std::array<std::atomic<const GlyphImage*>, 256>;

    ScaledShape scale(std::uint32_t glyph) const {
        return {face_.shape(glyph), matrix_, face_.unitsPerEm, emboldened_};
    }

    // Null when the picture is too large or the store is full.
    std::unique_ptr<GlyphImage> render(std::uint32_t glyph, bool smooth) const {
        ScaledShape scaled = scale(glyph);
        auto made = std::make_unique<GlyphImage>();
        // A glyph without points, such as a space, yields an empty picture and not null, so it is
        // stored like any other and not taken for a refusal.
        if (scaled.points.empty()) return made;
        FT_BBox box;
        // This box also encloses the control points, so it may be larger than the ink but not
        // smaller, and it is cheap to get.
        FT_Outline_Get_CBox(&scaled.outline, &box);
        // Thin strokes between two pixel centres are painted beside the box by the black and white
        // rasteriser, so it gets a pixel of margin.
        const FT_Pos margin = smooth ? 0 : 1;
        const FT_Pos left = pixelFloor(box.xMin) - margin;
        const FT_Pos bottom = pixelFloor(box.yMin) - margin;
        // For x from -10 to 650 in 1/64 pixels the smooth picture starts at -1 and is 11 + 1 = 12
        // wide. In black and white it starts at -2 and is 11 + 1 + 2 = 14 wide.
        const FT_Pos width = pixelCeil(box.xMax) + margin - left;
        const FT_Pos height = pixelCeil(box.yMax) + margin - bottom;
        if (width > kMaxImageSide || height > kMaxImageSide ||
            imageBytes.load(std::memory_order_relaxed) > kMaxImageBytes)
            return nullptr;

        const auto size = static_cast<std::size_t>(width * height);
        // Starts as zeros, which is needed: FreeType adds the ink to a bitmap but does not clear
        // it. The vector of bits below is zeroed for the same reason.
        auto pixels = std::make_unique<std::uint8_t[]>(size);
        made->left = static_cast<int>(left);
        // Now y runs downwards: with bottom -3 and height 20 the first row is at -17, seventeen
        // rows above the baseline.
        made->top = static_cast<int>(-bottom - height);
        made->width = static_cast<int>(width);
        made->height = static_cast<int>(height);
        // The bitmap begins at 0, 0, so the box is moved there. Only whole pixels are taken off,
        // which leaves the position within a pixel, and so the edges, unchanged.
        FT_Outline_Translate(&scaled.outline, -left * 64, -bottom * 64);
        FT_Bitmap bitmap{};
        bitmap.width = static_cast<unsigned>(width);
        bitmap.rows = static_cast<unsigned>(height);
        if (smooth) {
            bitmap.pitch = static_cast<int>(width);
            bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
            bitmap.num_grays = 256;
            bitmap.buffer = pixels.get();
            succeeded(FT_Outline_Get_Bitmap(rasterLibrary(), &scaled.outline, &bitmap));
        } else {
            const std::size_t pitch = (static_cast<std::size_t>(width) + 7) / 8;
            std::vector<std::uint8_t> bits(pitch * static_cast<std::size_t>(height));
            bitmap.pitch = static_cast<int>(pitch);
            bitmap.pixel_mode = FT_PIXEL_MODE_MONO;
            bitmap.buffer = bits.data();
            succeeded(FT_Outline_Get_Bitmap(rasterLibrary(), &scaled.outline, &bitmap));
            for (std::size_t y = 0, i = 0; y < bitmap.rows; ++y)
                for (std::size_t x = 0; x < bitmap.width; ++x, ++i)
                    pixels[i] = bits[y * pitch + x / 8] & (0x80 >> (x & 7)) ? 255 : 0;
        }
        made->coverage = std::move(pixels);
        return made;
    }

    const FontFace& face_;
    const GlyphMatrix matrix_;
    const bool emboldened_;
    const ContentKey key_;
    // Filled on demand from const methods. A slot or entry goes from null to its final pointer
    // once and then stays until the destructor, which is why readers need no lock.
    mutable std::array<std::atomic<Page*>, 512> pages_{};
    mutable std::atomic<std::size_t> bytes_{0};
};

// The face counts by its address, so a face must stay where it is as long as the store may hold a
// font of it.
struct Key {
    const FontFace* face;
    GlyphMatrix matrix;
    bool emboldened;
    bool operator==(const Key&) const = default;
};

struct KeyHash {
    std::size_t operator()(const Key& key) const {
        std::size_t hash = std::hash<const void*>{}(key.face) ^ (key.emboldened ? 0x9E37 : 0);
        for (const double v : {key.matrix.xx, key.matrix.yx, key.matrix.xy, key.matrix.yy})
            hash = hash * 0x9E3779B97F4A7C15 + std::hash<double>{}(v);
        return hash;
    }
};

// The fonts used last, newest first.
class Store {
  public:
    std::shared_ptr<const GlyphFont> get(const Key& key) {
        const std::lock_guard lock(mutex_);
        if (const auto found = index_.find(key); found != index_.end()) {
            // Splicing moves the node to the front without invalidating iterators, so the index
            // needs no update.
            entries_.splice(entries_.begin(), entries_, found->second);
            return found->second->font;
        }
        // Drops the fonts unused for longest. One that is still held elsewhere gives back no bytes
        // yet, so under memory pressure the loop can go on until the list is empty.
        while (!entries_.empty() &&
               (entries_.size() >= kMaxFonts || imageBytes.load() > kMaxImageBytes / 4 * 3)) {
            // The index entry goes first, because its key is read from the list entry that is
            // removed next.
            index_.erase(entries_.back().key);
            entries_.pop_back();
        }
        entries_.push_front(
            {key, std::make_shared<GlyphFontOf>(*key.face, key.matrix, key.emboldened)});
        index_[key] = entries_.begin();
        return entries_.front().font;
    }

  private:
    // The key is repeated here so that a font dropped from the end of the list can be found in the
    // index.
    struct Entry {
        Key key;
        std::shared_ptr<const GlyphFont> font;
    };
    ForkSafe<std::mutex> mutex_;
    std::list<Entry> entries_;
    std::unordered_map<Key, std::list<Entry>::iterator, KeyHash> index_;
};

}  // namespace

// The caller shares ownership, so its font and the pictures in it stay valid after the store has
// dropped the font.
std::shared_ptr<const GlyphFont> GlyphFont::get(const FontFace& face, const GlyphMatrix& matrix,
                                                bool emboldened) {
    return madeOnce([] { return Store(); }).get({&face, matrix, emboldened});
}

void GlyphGroup::addOutlines(Outline& outline) const {
    // addOutline closes its contours itself, so glyphs follow one another in the same outline
    // without being joined by a line.
    for (const Glyph& glyph : glyphs) font->addOutline(glyph.index, glyph.origin, outline);
}

}  // namespace platform::inline oxlayer
