// What a drawing call changes and what that looks like, found out without painting it.
#pragma once

#include <map>
#include <memory>

#include "platform/content_key.h"
#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

struct CallFacts {
    RECT box;       // around every pixel that the call may change
    int reach = 0;  // of a PageChange, as the next
    RECT covered{};
    bool isBlack = false;     // every pixel that it changes, afterwards
    bool keepsBlack = false;  // where that was
    bool repeated = false;
    bool isPacked = false;  // a picture that is decoded whole, whatever part of it is painted
};

// A canvas that only takes notes. Its answers are about the last call.
class CallNotes final : public Canvas {
  public:
    const CallFacts& facts() const { return facts_; }
    // Equal only for calls that paint the same on the same ground. Counted when `withKeys`.
    const ContentKey& key() const { return key_; }

    explicit CallNotes(bool withKeys) : withKeys_(withKeys) {}
    // Drops what it keeps for calls that share it.
    void clear() { tiles_.clear(); }

    bool outline(const DcState& state, const Outline& outline, bool fill, bool stroke) override;
    bool fillRect(const DcState& state, const RECT& rect, const Brush& brush, int rop2) override;
    bool image(const DcState& state, const Image& image) override;
    bool dibImage(const DcState& state, const DibImage& picture) override;
    bool skewedImage(const DcState& state, const Image& image,
                     const std::array<POINT, 3>& corners) override;
    bool text(const DcState& state, const TextRun& run) override;
    bool change(const DcState& state, const PageChange& change) override;
    bool polyline(const DcState& state, std::span<const POINT> points) override;
    bool polygon(const DcState& state, std::span<const POINT> points) override;
    bool polyBezier(const DcState& state, std::span<const POINT> points) override;
    bool rectangle(const DcState& state, const RECT& rect) override;
    bool ellipse(const DcState& state, const RECT& rect) override;
    bool arc(const DcState& state, const EllipseArc& arc) override;

  private:
    enum class Call : std::uint8_t;

    template <typename AddShape>
    bool figure(const DcState& state, Call call, const RECT& points, AddShape addShape);
    bool points(const DcState& state, Call call, std::span<const POINT> points);
    template <typename AddContent>
    bool note(const DcState& state, Call call, const RECT& box, AddContent addContent);

    void addBrush(ContentHash& hash, const DcState& state, const Brush& brush);

    const bool withKeys_;
    std::map<std::shared_ptr<const PixelBuffer>, ContentKey> tiles_;
    CallFacts facts_;
    ContentKey key_;
};

}  // namespace platform::inline oxlayer
