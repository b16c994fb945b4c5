// A metafile in the course of being drawn: its coordinates, objects and state, and a function for
// each kind of record.
#pragma once

#include <functional>
#include <vector>

#include "platform/draw/canvas.h"
#include "platform/emf.h"
#include "platform/emf/emf_objects.h"
#include "platform/emf/emf_picture.h"
#include "platform/emf/emf_record.h"
#include "platform/emf/emf_transform.h"

namespace platform::inline oxlayer::emf {

using RegionPtr = std::shared_ptr<const Region>;

inline RECT ordered(POINT a, POINT b) {
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)};
}

inline RegionPtr combined(const RegionPtr& a, const RegionPtr& b, int mode) {
    return Region::combine(*a, *b, mode);
}

// The rectangle from a corner on, whatever the sign of its size.
inline RECT partOf(POINT from, SIZE size) {
    const auto end = [](std::int32_t start, std::int32_t length) {
        return Transform::rounded(double(start) + std::abs(double(length)));
    };
    const POINT start{Transform::rounded(from.x), Transform::rounded(from.y)};
    return {start.x, start.y, end(start.x, size.cx), end(start.y, size.cy)};
}

class Playback {
  public:
    Playback(HDC dc, const HeaderRecord& header, const RECT& target, const PlayedText& playedText);

    void play(const Record& record);

  private:
    struct Coordinates {
        POINT windowOrigin;
        SIZE window{1, 1};
        POINT viewportOrigin;
        SIZE viewport{1, 1};
        int mapMode = MM_TEXT;
        Transform world;
        POINT position;
        std::uint32_t textAlign = 0;
        RegionPtr clip;  // of the metafile, in target pixels; null: all
    };
    struct Saved {
        Coordinates coordinates;
        DcState state;
        Objects::Selection objects;
    };

    void update();
    void setClip(RegionPtr clip);
    void combineClip(const RegionPtr& region, int mode);
    RegionPtr regionOf(const Record& record, std::size_t offset, std::uint32_t length) const;
    void restore(int level);

    void coordinates(const Record& record);
    void state(const Record& record);
    void clipping(const Record& record);
    void path(const Record& record);
    void lines(const Record& record);
    void polygons(const Record& record);
    void figure(const Record& record);
    void text(const Record& record);
    void pictures(const Record& record);

    std::vector<POINT> mapped(std::vector<POINT> points) const;
    RECT upright(const RECT& own) const;
    RegionPtr pixelsIn(const Outline& outline, int polyFillMode) const;
    RegionPtr pixelsIn(const RECT& own) const;
    void within(const RECT& own, const std::function<void(const RECT& box)>& draw);
    void lineTo(std::span<const POINT> points);
    void draw(Outline outline, bool fill);
    void picture(const PixelView& pixels, RECT part, POINT corner, SIZE size, std::uint32_t rop,
                 const PixelView& mask = {});
    void blend(const EmfPicture& source, const Record& record);
    bool throughMask(const PixelView& pixels, const RECT& part, const Record& record);
    void throughPattern(const EmfPicture& source, const Record& record, bool onOnes);

    const HDC handle_;
    const std::shared_ptr<DeviceContext> context_;
    const HeaderRecord& header_;
    const PlayedText& playedText_;
    const Transform device_;
    const RegionPtr outerClip_;
    Coordinates now_;
    Transform all_;  // from the metafile's own units to target pixels
    std::vector<Saved> saved_;
    Objects objects_;
};

}  // namespace platform::inline oxlayer::emf
