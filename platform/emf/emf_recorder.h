// Records what a device context draws as an enhanced metafile.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "platform/draw/canvas.h"
#include "platform/emf/emf_format.h"

namespace platform::inline oxlayer {

class EmfRecorder : public Canvas {
  public:
    // Without a frame the bounds of the drawing become it. The description is UTF-16 with its
    // zeros.
    EmfRecorder(const DeviceInfo& device, const RECT* frame, std::u16string description);

    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override;
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override;
    bool image(const DcState& state, const Image& image) override;
    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override;
    bool text(const DcState& state, const TextRun& run) override;
    bool polyline(const DcState& state, std::span<const POINT> points) override;
    bool polygon(const DcState& state, std::span<const POINT> points) override;
    bool polyBezier(const DcState& state, std::span<const POINT> points) override;
    bool rectangle(const DcState& state, const RECT& rect) override;
    bool ellipse(const DcState& state, const RECT& rect) override;
    bool arc(const DcState& state, const EllipseArc& arc) override;

    void setFrame(const RECT& frame);
    // The complete metafile; nothing can be drawn afterwards.
    std::vector<std::uint8_t> finish();

  private:
    using Bytes = std::string;
    struct Slot {
        Bytes creation;  // the record that made the object, for finding it again
        std::uint64_t lastUse = 0;
    };
    // What the player of the file has set after the records so far.
    struct Known {
        const GdiObject* pen = nullptr;
        const GdiObject* brush = nullptr;
        const GdiObject* font = nullptr;
        // The context's colours and background mode when the brush was made, which may be in it.
        std::array<std::uint32_t, 3> brushColours{};
        std::optional<COLORREF> tone;  // the mean colour of a pattern
        std::uint32_t selected[3] = {};
        DcState state;
    };
    enum Kind { PenSlot, BrushSlot, FontSlot };

    void add(std::uint32_t type, const Bytes& fields);
    void sync(const DcState& state);
    void syncClip(const DcState& state);
    void select(Kind kind, std::uint32_t object);
    std::uint32_t objectFor(std::uint32_t type, const Bytes& fields);
    void selectPen(const Pen& pen);
    void selectBrush(const DcState& state, const Brush& brush);
    void selectFont(const FontObject& font);
    void setNumber(std::uint32_t type, int& known, int value);

    RECT seen(const DcState& state, RECT bounds, int grow);
    void addPoints(std::uint32_t type, const DcState& state, std::span<const POINT> points);
    template <typename RecordFigure>
    void filled(RecordFigure&& figure);
    void addPath(const DcState& state, const Outline& outline, bool fill, bool stroke);
    void addImage(const DcState& state, const PixelView& pixels, const RECT& dest,
                  std::uint32_t rop);

    const DeviceInfo device_;
    std::vector<std::uint8_t> data_;
    emf::HeaderRecord header_;
    bool ownFrame_ = false;
    RECT bounds_{0, 0, -1, -1};
    std::vector<Slot> slots_;
    std::map<Bytes, std::uint32_t> slotOf_;
    std::uint64_t uses_ = 0;
    Known known_;
};

}  // namespace platform::inline oxlayer
