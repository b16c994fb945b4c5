// The calls that a page was drawn with: where on it each draws, which of them a part of the page
// depends on, and a key for what they show there.
#pragma once

#include <cstdint>
#include <vector>

#include "platform/content_key.h"
#include "platform/draw/call_facts.h"
#include "platform/draw/kept_drawing.h"
#include "platform/rect.h"

namespace platform::inline oxlayer {

class PageCalls {
  public:
    struct Call : CallFacts {
        ContentKey key{};           // once somebody has asked
        std::int64_t inStrips = 0;  // pixels that were painted for strips
    };
    // Of calls, counted in the order of drawing; lists of them are in that order too.
    using Number = std::uint32_t;
    using Numbers = std::vector<Number>;
    enum class Which { all, repeated };

    // The page is divided into bands, which are as wide as it is.
    static constexpr int kBandHeight = 64;
    struct Bands {
        int first = 0;
        int end = 0;
        bool operator==(const Bands&) const = default;
    };

    // The drawing may grow meanwhile.
    PageCalls(KeptDrawing& drawing, int width, int height) : drawing_(drawing) {
        resize(width, height);
    }
    // The calls stay as they are.
    void resize(int width, int height);
    void clear();

    const RECT& page() const { return page_; }
    Bands allBands() const { return {0, static_cast<int>(bands_.size())}; }
    Bands bandsOf(const RECT& part) const;

    Call& operator[](Number number) { return calls_[number]; }
    const Call& operator[](Number number) const { return calls_[number]; }
    bool draw(Number number, Canvas& canvas) const { return drawing_.drawCall(number, canvas); }

    // Those that draw in a band or a part.
    const Numbers& inBand(int band);
    Numbers in(const RECT& part);
    // Those that the pixels of a part depend on.
    Numbers neededFor(const RECT& part, Which which);
    // The part with all that the changes among the calls look at for it.
    RECT groundOf(RECT part, const Numbers& calls) const;
    // Equal only where those of the calls that can be seen in the part are the same.
    ContentKey keyOf(const RECT& part, Which which);

  private:
    void takeNew();
    void addToBands(Number number);

    RECT page_;
    KeptDrawing& drawing_;
    std::vector<Call> calls_;     // of the drawing, those that were looked at
    std::vector<Numbers> bands_;  // the calls that touch each
    CallNotes keys_{true};
};

}  // namespace platform::inline oxlayer
