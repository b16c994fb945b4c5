// How much of a text is seen in its frame, and what becomes of one that is not seen whole: what is
// left of a number must not look like another one.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "engine/text/line_layout.h"

namespace ox {

class TextRoom {
  public:
    // hidesOverhang: lines that reach out of the frame are cut there.
    TextRoom(const TextFrame& frame, const LineRules& rules, bool hidesOverhang);

    // Whether the ink of its first paragraph is seen inside; in the first line if it has room in
    // one.
    bool shows(std::span<const TextChar> chars, std::span<const TextLine> lines) const;
    // Wide blanks in front stay, which indent a paragraph.
    std::span<TextChar> withoutBlanks(std::span<TextChar> chars) const;
    // Whether a text without such blanks has to be written in one line, with narrow letters if it
    // has no room.
    bool needsOneLine(std::span<const TextChar> chars, std::span<const TextLine> lines) const;
    // The ink, and as many blanks in front of it as have room: they may be underlined.
    TextLine onlyLine(std::span<const TextChar> chars) const;
    // Of the first line, in measuring units.
    std::int64_t extent() const { return extent_; }

  private:
    struct Cut {
        std::size_t seen;     // characters up to the end of the frame
        std::size_t printed;  // with a letter that hangs out there
    };
    using IsOut = bool (TextFrame::*)(const LinePlace&) const;
    // From the first character to the last one that is not blank.
    TextLine inkOf(std::span<const TextChar> chars) const;
    Cut cutOf(std::span<const TextChar> chars, std::span<const TextLine> lines, IsOut isOut) const;
    bool isLongerThan(std::int64_t room, std::span<const TextChar> chars) const;

    TextFrame frame_;
    const LineRules& rules_;
    bool hidesOverhang_;
    std::int64_t extent_;
};

}  // namespace ox
