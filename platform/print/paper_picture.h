// Pictures and patterns for pages that cannot be read back: what a raster operation makes of their
// pixels on paper.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "platform/draw/canvas.h"
#include "platform/print/paper_colour.h"

typedef struct _cairo_surface cairo_surface_t;

namespace platform::inline oxlayer {

struct DestroySurface {
    void operator()(cairo_surface_t* surface) const;
};

using Surface = std::unique_ptr<cairo_surface_t, DestroySurface>;

struct PaperPicture {
    // RGB24, or ARGB32 where the ground shows through; null without memory.
    Surface surface;
    Blend blend = Blend::Cover;
};

// Used while the image is there: it may lend its pixels.
// `canBlend`: the page offers all ways of blending. Else the result is as near as covering comes.
PaperPicture paperPicture(const Image& image, bool canBlend);
// The tile of a brush that has one, repeated until it has a fair size: viewers paint pattern cells
// one by one.
PaperPicture paperTile(const DcState& state, const Brush& brush, int rop2, bool canBlend);

// How a JPEG shows the same as its pixels; nothing where it does not.
std::optional<Blend> jpegBlend(const DibImage& picture);

// Pictures of the same name are stored once in a PDF document.
void setPictureName(cairo_surface_t* surface, std::string text);

// Equal for equal pictures.
std::string contentKey(cairo_surface_t* surface);
std::string contentKey(const JpegData& jpeg);
std::string contentKey(std::span<const std::uint8_t> file);

}  // namespace platform::inline oxlayer
