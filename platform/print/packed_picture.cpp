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

class PackedPicture {
  public:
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
            if (above && std::equal(row, row + width_, above))
                words_.push_back(kRepeat);
            else
                pack(row, row + width_);
            above = row;
        }
        words_.shrink_to_fit();
    }

    cairo_surface_t* unpack() const {
        std::unique_ptr<cairo_surface_t, DestroySurface> picture(
            cairo_image_surface_create(format_, width_, height_));
        unsigned char* data = cairo_image_surface_get_data(picture.get());
        if (!data) throw std::bad_alloc();
        const int stride = cairo_image_surface_get_stride(picture.get());
        const std::uint32_t* from = words_.data();
        for (int y = 0; y < height_; ++y, data += stride) {
            auto* row = reinterpret_cast<std::uint32_t*>(data);
            if (*from == kRepeat) {
                std::memcpy(data, data - stride, std::size_t{4} * width_);
                ++from;
                continue;
            }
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
        setPictureName(picture.get(), name_);
        return picture.release();
    }

  private:
    void pack(const std::uint32_t* row, const std::uint32_t* end) {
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
    std::vector<std::uint32_t> words_;
};

}  // namespace

namespace {

struct Source {
    std::shared_ptr<const PackedPicture> packed;
    PackedPictures::Page* page;
};

}  // namespace

struct PackedPictures::Page {
    // Cairo asks for a picture several times in a row, and a second time before it gives it back.
    struct {
        std::shared_ptr<const PackedPicture> packed;
        std::unique_ptr<cairo_surface_t, DestroySurface> pixels;
    } painted;
    // In place of one that finds no memory: cairo ends the process where it gets none.
    const std::unique_ptr<cairo_surface_t, DestroySurface> missing{
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 1, 1)};
    bool isWhole = true;
    // Of each pattern there is. The page keeps copies, and cairo 1.16 never destroys those that a
    // PDF keeps.
    std::map<cairo_pattern_t*, std::unique_ptr<Source>> sources;

    void give(cairo_pattern_t* pattern, const Source& source) {
        auto given = std::make_unique<Source>(source);
        Source* const data = given.get();
        sources[pattern] = std::move(given);
        cairo_raster_source_pattern_set_callback_data(pattern, data);
    }
};

namespace {

cairo_surface_t* acquire(cairo_pattern_t*, void* data, cairo_surface_t*,
                         const cairo_rectangle_int_t*) {
    const auto& [packed, page] = *static_cast<Source*>(data);
    auto& painted = page->painted;
    try {
        if (!packed) throw std::bad_alloc();
        if (painted.packed != packed) {
            painted = {};
            painted.pixels.reset(packed->unpack());
            painted.packed = packed;
        }
        return cairo_surface_reference(painted.pixels.get());
    } catch (const std::bad_alloc&) {
        page->isWhole = false;
        return cairo_surface_reference(page->missing.get());
    }
}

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

PackedPictures::~PackedPictures() {
    while (!page_->sources.empty()) cairo_pattern_destroy(page_->sources.begin()->first);
}

bool PackedPictures::endPage() {
    page_->painted = {};
    for (auto& [pattern, source] : page_->sources) source->packed = nullptr;
    return std::exchange(page_->isWhole, true);
}

cairo_pattern_t* PackedPictures::add(cairo_surface_t* picture, const char* name) {
    const Source packed{std::make_shared<PackedPicture>(picture, name), page_.get()};
    cairo_pattern_t* const source = cairo_pattern_create_raster_source(
        nullptr, cairo_surface_get_content(picture), cairo_image_surface_get_width(picture),
        cairo_image_surface_get_height(picture));
    if (cairo_pattern_status(source) != CAIRO_STATUS_SUCCESS) throw std::bad_alloc();
    try {
        page_->give(source, packed);
    } catch (const std::bad_alloc&) {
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
