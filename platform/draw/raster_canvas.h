// The canvas of memory and window contexts: a buffer of pixels.
#pragma once

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

class RasterCanvas final : public Canvas {
  public:
    // Null has no pixels: drawing succeeds and leaves nothing.
    explicit RasterCanvas(std::shared_ptr<PixelBuffer> pixels);
    // On pixels that outlive it.
    explicit RasterCanvas(const PixelView& pixels) : target_(pixels), part_(pixels.box()) {}

    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override;
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override;
    bool image(const DcState& state, const Image& image) override;
    bool dibImage(const DcState& state, const DibImage& image) override;
    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override;
    bool text(const DcState& state, const TextRun& run) override;
    bool change(const DcState& state, const PageChange& change) override;
    bool polyline(const DcState& state, std::span<const POINT> points) override;
    bool rectangle(const DcState& state, const RECT& rect) override;
    bool ellipse(const DcState& state, const RECT& rect) override;
    PixelView pixels() const override { return target_; }

    // Further calls draw there only. Of a PageChange, pixels within its reach of that edge are
    // wrong.
    void drawWithin(const RECT& part) { part_ = part; }

  private:
    const std::shared_ptr<PixelBuffer> pixels_;
    const PixelView target_;
    RECT part_;
};

}  // namespace platform::inline oxlayer
