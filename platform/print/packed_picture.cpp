/*
 * Holds the pictures of a page in packed form and gives cairo their pixels only when it asks.
 * add() packs a picture and wraps it in a raster source pattern, whose callback data is a Source
 * that ties the packed picture to the shared Page. When cairo paints, acquire() goes through
 * unpackedOf(), which finds or makes the pixels and leaves them in the Page for the next pass.
 * copy() and finish() keep the map of Sources in step with the patterns that cairo copies and
 * destroys. endPage() drops pixels and packed data, while the patterns may live on.
 */
#include "platform/print/packed_picture.h"

#include <cairo.h>

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <map>
#include <memory>
#include <new>
#include <string>
#include <utility>
#include <vector>

#include "platform/fork_safe.h"
#include "platform/print/paper_picture.h"

namespace platform::inline oxlayer {

namespace {

// Rows follow each other as a kRepeat for one like the row above, or as runs of equal pixels and of
// different ones until the row is full.
constexpr std::uint32_t kRepeat = 0;

}  // namespace

using Surface = std::unique_ptr<cairo_surface_t, DestroySurface>;

// A picture as a stream of 32-bit words. The row A A A A A B C becomes 11, A, 4, B, C: 5 << 1 | 1
// for the run, 2 << 1 for the two single pixels. A count is at least 1, so its word is at least 2
// and cannot be taken for kRepeat.
class PackedPicture {
  public:
    PackedPicture(int width, int height, std::string name)
        : format_(CAIRO_FORMAT_RGB24), width_(width), height_(height), name_(std::move(name)) {}
    // The rows are read as 32-bit words, so the format must have four bytes a pixel.
    PackedPicture(cairo_surface_t* picture, std::string name)
        : format_(cairo_image_surface_get_format(picture)),
          width_(cairo_image_surface_get_width(picture)),
          height_(cairo_image_surface_get_height(picture)),
          name_(std::move(name)) {
        const unsigned char* data = cairo_image_surface_get_data(picture);
        const int stride = cairo_image_surface_get_stride(picture);
        const std::uint32_t* above = nullptr;
        for (int y = 0; y < height_; ++y, data += stride) {
            const auto* row = reinterpret_cast<const std::uint32_t*>(data);
            // The first row has none above it and is packed in full, so unpack() always has a row
            // to copy when it meets a kRepeat.
            if (above && std::equal(row, row + width_, above))
                words_.push_back(kRepeat);
            else
                pack(row, row + width_);
            above = row;
        }
        words_.shrink_to_fit();
    }

    std::size_t bytes() const { return std::size_t{4} * width_ * height_; }
    // No pixel of a stored picture is written, so it counts for nothing against the limit in
    // unpackedOf().
    std::size_t touchedBytes() const { return words_.empty() ? 0 : bytes(); }

    // On pixels that nobody else uses; they are made where there are too few.
    Surface unpack(std::shared_ptr<PixelBuffer>& pixels) const {
        // A larger buffer will do as it is, since the rows are laid out by this picture's width
        // and not by the buffer's.
        if (!pixels || pixels->view.width * std::size_t{4} * pixels->view.height < bytes())
            pixels = PixelBuffer::create(width_, height_, false);
        if (!pixels) throw std::bad_alloc();
        auto* data = reinterpret_cast<unsigned char*>(pixels->view.data);
        Surface picture(
            cairo_image_surface_create_for_data(data, format_, width_, height_, 4 * width_));
        static const cairo_user_data_key_t kOwner{};
        auto owner = std::make_unique<std::shared_ptr<PixelBuffer>>(pixels);
        // The surface gets its own share of the buffer, because cairo may hold on to it after the
        // Page has let go. Where this fails the callback does not run and `owner` frees the share;
        // after success the share is cairo's, hence the release().
        if (cairo_surface_set_user_data(picture.get(), &kOwner, owner.get(), [](void* last) {
                delete static_cast<std::shared_ptr<PixelBuffer>*>(last);
            }) != CAIRO_STATUS_SUCCESS)
            throw std::bad_alloc();
        owner.release();
        const int stride = cairo_image_surface_get_stride(picture.get());
        const std::uint32_t* from = words_.data();
        for (int y = 0; y < height_ && from; ++y, data += stride) {
            auto* row = reinterpret_cast<std::uint32_t*>(data);
            if (*from == kRepeat) {
                std::memcpy(data, data - stride, std::size_t{4} * width_);
                ++from;
                continue;
            }
            // pack() never lets a group cross the end of a row, so the counts add up to the width
            // and `from` then stands at the first word of the next row.
            for (std::uint32_t *to = row, *end = row + width_; to < end;) {
                const std::uint32_t count = *from >> 1;
                if (*from++ & 1) {
                    to = std::fill_n(to, count, *from++);
                } else {
                    to = std::copy_n(from, count, to);
                    from += count;
                }
            }
        }
        cairo_surface_mark_dirty(picture.get());
        // The name comes after the pixels are marked as changed: cairo does not expect mime data
        // on a surface that is marked dirty.
        setPictureName(picture.get(), name_);
        return picture;
    }

    cairo_content_t content() const {
        return format_ == CAIRO_FORMAT_ARGB32 ? CAIRO_CONTENT_COLOR_ALPHA : CAIRO_CONTENT_COLOR;
    }
    int width() const { return width_; }
    int height() const { return height_; }

  private:
    void pack(const std::uint32_t* row, const std::uint32_t* end) {
        // Between single pixels a run of three saves nothing: its two words and a new count for
        // the singles after it make three.
        constexpr std::ptrdiff_t kShortest = 4;  // run that is worth two words
        const std::uint32_t* single = row;       // pixels that are in no run
        const auto flush = [&](const std::uint32_t* to) {
            if (single == to) return;
            words_.push_back(static_cast<std::uint32_t>(to - single) << 1);
            words_.insert(words_.end(), single, to);
        };
        while (row < end) {
            const std::uint32_t* next = row + 1;
            while (next < end && *next == *row) ++next;
            if (next - row >= kShortest) {
                // Pixels waiting since `single` go out first to keep the order. Shorter runs stay
                // among them until the next flush.
                flush(row);
                words_.push_back(static_cast<std::uint32_t>(next - row) << 1 | 1);
                words_.push_back(*row);
                single = next;
            }
            row = next;
        }
        flush(end);
    }

    cairo_format_t format_;
    int width_;
    int height_;
    std::string name_;
    std::vector<std::uint32_t> words_;  // none for a stored picture
};

namespace {

struct Source {
    std::shared_ptr<const PackedPicture> packed;
    PackedPictures::Page* page;
};

}  // namespace

struct PackedPictures::Page {
    // Cairo goes through the page several times before it gives pictures back, so as many as are
    // small beside a page stay unpacked.
    struct Unpacked {
        std::shared_ptr<const PackedPicture> packed;
        Surface pixels;
    };
    std::vector<Unpacked> unpacked;
    // Sum of touchedBytes() over `unpacked`; `large` is not in it.
    std::size_t bytes = 0;
    // The last of the others, and its pixels, which the next one takes over.
    Unpacked large;
    std::shared_ptr<PixelBuffer> room;
    // In place of one that finds no memory: cairo ends the process where it gets none.
    const Surface missing{cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 1, 1)};
    bool isWhole = true;
    // Of each pattern there is. The page keeps copies, and cairo 1.16 never destroys those that a
    // PDF keeps.
    std::map<cairo_pattern_t*, std::unique_ptr<Source>> sources;

    // The Source is on the heap, so the address that cairo holds stays good while the map changes.
    void give(cairo_pattern_t* pattern, const Source& source) {
        auto given = std::make_unique<Source>(source);
        Source* const data = given.get();
        sources[pattern] = std::move(given);
        cairo_raster_source_pattern_set_callback_data(pattern, data);
    }
};

namespace {

cairo_surface_t* unpackedOf(const Source& source) {
    constexpr std::size_t kMostBytes = std::size_t{24} << 20;
    PackedPictures::Page& page = *source.page;
    const auto is = [&](const auto& known) { return known.packed == source.packed; };
    const auto known = std::ranges::find_if(page.unpacked, is);
    if (known != page.unpacked.end()) return known->pixels.get();
    // The limit is 25165824 bytes. Pictures of 1000 × 1000 pixels take 4000000 each, so six are
    // kept and the seventh goes to `large`, which holds one at a time.
    if (page.bytes + source.packed->touchedBytes() <= kMostBytes) {
        std::shared_ptr<PixelBuffer> own;
        page.unpacked.push_back({source.packed, source.packed->unpack(own)});
        page.bytes += source.packed->touchedBytes();
        return page.unpacked.back().pixels.get();
    }
    if (is(page.large)) return page.large.pixels.get();
    // Letting go of the last picture first gives back its share of `room`. If the count is still
    // above 1, cairo holds that surface and its pixels must not be overwritten, so unpack() makes
    // a new buffer.
    page.large = {};
    if (page.room.use_count() > 1) page.room = nullptr;
    page.large = {source.packed, source.packed->unpack(page.room)};
    return page.large.pixels.get();
}

cairo_surface_t* acquire(cairo_pattern_t*, void* data, cairo_surface_t*,
                         const cairo_rectangle_int_t*) {
    // No exception may pass through cairo's C code, so lack of memory ends here, as the `missing`
    // picture and a cleared isWhole. A source that endPage() has emptied ends the same way. Each
    // return adds a reference, which the release callback gives back.
    const auto& source = *static_cast<Source*>(data);
    try {
        if (!source.packed) throw std::bad_alloc();
        return cairo_surface_reference(unpackedOf(source));
    } catch (const std::bad_alloc&) {
        source.page->isWhole = false;
        return cairo_surface_reference(source.page->missing.get());
    }
}

// `data` is still that of the original. The copy gets a Source of its own, so that finish() for
// one leaves the other's alone.
cairo_status_t copy(cairo_pattern_t* to, void* data, const cairo_pattern_t*) {
    const auto& source = *static_cast<Source*>(data);
    try {
        source.page->give(to, source);
    } catch (const std::bad_alloc&) {
        return CAIRO_STATUS_NO_MEMORY;
    }
    return CAIRO_STATUS_SUCCESS;
}

void finish(cairo_pattern_t* pattern, void* data) {
    static_cast<Source*>(data)->page->sources.erase(pattern);
}

}  // namespace

PackedPictures::PackedPictures() {
    const ForkPause pause;  // cairo makes its tables with the first picture
    page_ = std::make_unique<Page>();
    if (cairo_surface_status(page_->missing.get())) throw std::bad_alloc();
}

// Destroying a pattern for the last time runs finish(), which erases its entry, so begin() is
// asked anew each time. The Page must still be there for that.
PackedPictures::~PackedPictures() {
    while (!page_->sources.empty()) cairo_pattern_destroy(page_->sources.begin()->first);
}

bool PackedPictures::endPage() {
    page_->unpacked.clear();
    page_->bytes = 0;
    page_->large = {};
    page_->room = nullptr;
    // Patterns that cairo keeps stay in the map, but no longer hold their packed pictures in
    // memory.
    for (auto& [pattern, source] : page_->sources) source->packed = nullptr;
    return std::exchange(page_->isWhole, true);
}

cairo_pattern_t* PackedPictures::add(cairo_surface_t* picture, const char* name) {
    return add(std::make_shared<PackedPicture>(picture, name));
}

cairo_pattern_t* PackedPictures::addStored(int width, int height, const char* name) {
    return add(std::make_shared<PackedPicture>(width, height, name));
}

cairo_pattern_t* PackedPictures::add(std::shared_ptr<const PackedPicture> packed) {
    cairo_pattern_t* const source = cairo_pattern_create_raster_source(
        nullptr, packed->content(), packed->width(), packed->height());
    if (cairo_pattern_status(source) != CAIRO_STATUS_SUCCESS) throw std::bad_alloc();
    try {
        page_->give(source, {std::move(packed), page_.get()});
    } catch (const std::bad_alloc&) {
        // finish() is not set yet, so this does not look for a Source that give() failed to store.
        cairo_pattern_destroy(source);
        throw;
    }
    cairo_raster_source_pattern_set_acquire(
        source, acquire,
        [](cairo_pattern_t*, void*, cairo_surface_t* pixels) { cairo_surface_destroy(pixels); });
    cairo_raster_source_pattern_set_copy(source, copy);
    cairo_raster_source_pattern_set_finish(source, finish);
    return source;
}

}  // namespace platform::inline oxlayer
