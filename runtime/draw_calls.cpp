/*
 * Takes the exported drawing calls from plain C arguments to the engine. Each finds its job
 * through withJob(), and most then pack the arguments into a record for perform(), while a few
 * call a drawing function directly. Corners given in page units pass through nearBox() on the way.
 * The encoding in which a text travels on is settled here, and differs from call to call.
 */
#include <algorithm>

#include "engine/form/units.h"
#include "engine/objects/pictures.h"
#include "engine/recording/recorder.h"
#include "include/oxrapi101.h"
#include "platform/codepage.h"
#include "runtime/call.h"

using namespace ox;

namespace {

// Keeps the corners in the caller's order. Calls that need them sorted wrap the result in
// orderedCorners().
FreeBox nearBox(std::int32_t sx, std::int32_t sy, std::int32_t ex, std::int32_t ey) {
    return {nearPage(sx), nearPage(sy), nearPage(ex), nearPage(ey)};
}

}  // namespace

OX_API std::int32_t oxDrawLine(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                               std::int32_t ex, std::int32_t ey) {
    // The corners stay unsorted, because a line has a direction: sorting x and y apart would turn
    // the one from (0, 10) to (10, 0) into the other diagonal, from (0, 0) to (10, 10).
    return withJob(handle,
                   [&](Job& job) { return perform(job, DrawLine{nearBox(sx, sy, ex, ey)}); });
}

OX_API std::int32_t oxDrawBox(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                              std::int32_t ex, std::int32_t ey, std::int32_t radius,
                              std::int32_t corners) {
    return withJob(handle, [&](Job& job) {
        return perform(job, DrawBox{orderedCorners(nearBox(sx, sy, ex, ey)), radius, corners});
    });
}

OX_API std::int32_t oxExtDrawBox(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                                 std::int32_t ex, std::int32_t ey, std::int32_t radius,
                                 std::int32_t corners) {
    return withJob(handle, [&](Job& job) {
        // Unlike oxDrawBox(), this goes to the drawing function without a record for perform(),
        // and with the corners as the caller ordered them.
        return drawFreeBox(job, nearBox(sx, sy, ex, ey), radius, corners, FreeStyle::kExtended);
    });
}

OX_API std::int32_t oxDrawEllipse(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                                  std::int32_t ex, std::int32_t ey) {
    return withJob(handle, [&](Job& job) {
        return perform(job, DrawEllipse{orderedCorners(nearBox(sx, sy, ex, ey))});
    });
}

OX_API std::int32_t oxExtDrawEllipse(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                                     std::int32_t ex, std::int32_t ey) {
    return withJob(handle, [&](Job& job) {
        return drawFreeEllipse(job, nearBox(sx, sy, ex, ey), FreeStyle::kExtended);
    });
}

OX_API std::int32_t oxDrawArc(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                              std::int32_t ex, std::int32_t ey, std::int32_t startX,
                              std::int32_t startY, std::int32_t endX, std::int32_t endY,
                              std::int32_t mode) {
    return withJob(handle, [&](Job& job) {
        // Only the box is sorted. The second FreeBox merely carries two points, the start and the
        // end; sorting it would mix their coordinates and give another arc.
        return perform(job, DrawArc{orderedCorners(nearBox(sx, sy, ex, ey)),
                                    nearBox(startX, startY, endX, endY), mode});
    });
}

OX_API std::int32_t oxDrawPolygon(std::int32_t handle, std::int32_t close, std::int32_t mode,
                                  const char* points) {
    return withJob(handle, [&](Job& job) {
        return perform(job, DrawPolygon{close, mode, textOrEmpty(points)});
    });
}

OX_API std::int32_t oxDrawImage(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                                std::int32_t ex, std::int32_t ey, std::int32_t dpi,
                                std::int32_t mode, const char* path) {
    return withJob(handle, [&](Job& job) {
        // The path is a file name and so does not go through callerText().
        return perform(job, DrawImage{{nearBox(sx, sy, ex, ey), dpi, mode, textOrEmpty(path)}});
    });
}

OX_API std::int32_t oxDrawImageData(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                                    std::int32_t ex, std::int32_t ey, std::int32_t dpi,
                                    std::int32_t mode, const void* data, std::int32_t size) {
    return withJob(handle, [&](Job& job) -> std::int32_t {
        // The size has to be checked before the cast below, which would turn -1 into the largest
        // std::size_t. A size of 0 is let through as an empty picture.
        if (!data || size < 0) return kBadArgument;
        const ByteView picture{static_cast<const std::uint8_t*>(data),
                               static_cast<std::size_t>(size)};
        // The record has the same first part as that of oxDrawImage(), with the path left empty
        // because the bytes come along.
        return perform(job, DrawImageData{{nearBox(sx, sy, ex, ey), dpi, mode, {}}, picture});
    });
}

// The second argument has no name and no effect. Positions and sizes are in pixels here, so they
// are limited by near() and not by nearPage().
OX_API std::int32_t drawDib(std::int32_t handle, std::int32_t, std::int32_t dc, std::int32_t zoom,
                            std::int32_t dpi, const char* path, std::int32_t resolution,
                            std::int32_t x, std::int32_t y, std::int32_t width, std::int32_t height,
                            std::uint32_t rasterOp, std::int32_t fitMode) {
    // 16777216. The sum of two limited values is at most 33554432, which an int32 holds easily; a
    // width of 20000000 becomes 16777216.
    constexpr std::int32_t kFar = 1 << 24;  // pixels
    constexpr std::int32_t kLargestZoom = 10000;
    const auto near = [&](std::int32_t pixels) { return std::clamp(pixels, -kFar, kFar); };
    return withJob(handle, [&](Job& job) {
        // A negative zoom or dpi becomes 0 and a zoom above 10000 becomes 10000, while a fitMode
        // other than 1 counts as off. The resolution and the raster operation go on as given.
        return static_cast<std::int32_t>(
            drawPictureOn(job, dc, textOrEmpty(path),
                          {{std::clamp(zoom, 0, kLargestZoom), std::clamp(dpi, 0, kFinestDpi),
                            resolution, near(x), near(y), near(width), near(height), fitMode == 1},
                           rasterOp}));
    });
}

OX_API std::int32_t oxDrawGraph(std::int32_t handle, std::int32_t kind, std::int32_t x,
                                std::int32_t y, std::int32_t width, std::int32_t height,
                                const char* data, const char* fontInfo, const char* numInfo,
                                const char* info1, const char* info2) {
    return withJob(handle, [&](Job& job) -> std::int32_t {
        // Only the data is required here; the other texts are not checked for null.
        if (!data) return kBadArgument;
        // The first two go on in plain code page 932. The other three are marked, so that
        // characters from a UTF-8 caller that the code page lacks are not lost. The record below
        // takes them in this same order.
        const std::string texts[] = {callerText(job, data), callerText(job, fontInfo),
                                     markedCallerText(job, numInfo), markedCallerText(job, info1),
                                     markedCallerText(job, info2)};
        return perform(job,
                       DrawGraph{{kind, nearPage(x), nearPage(y), nearPage(width), nearPage(height),
                                  texts[0], texts[1], texts[2], texts[3], texts[4]}});
    });
}

OX_API std::int32_t oxSetFont(std::int32_t handle, const char* face, std::int32_t size,
                              std::int32_t italic, std::int32_t bold, std::int32_t scale,
                              std::int32_t angle) {
    return withJob(handle, [&](Job& job) {
        // Only the face is a text to convert; the numbers go on unchecked from here.
        return perform(job, SetFont{callerText(job, face), size, italic, bold, scale, angle});
    });
}

OX_API std::int32_t oxDrawText(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                               std::int32_t ex, std::int32_t ey, std::int32_t charPitch,
                               std::int32_t linePitch, std::int32_t align, std::int32_t direction,
                               std::int32_t lineFeed, std::int32_t kinsoku, std::int32_t wordWrap,
                               const char* text) {
    return withJob(handle, [&](Job& job) {
        const FreeTextCall call{
            nearBox(sx, sy, ex, ey),
            {charPitch, linePitch, align, direction, lineFeed, kinsoku, wordWrap}};
        const std::string_view given = textOrEmpty(text);
        // There are three ways from here. A UTF-8 caller's text becomes UTF-16. A caller in code
        // page 932 may still pass a marked text, which becomes UTF-16 too. What is left is drawn
        // from its own bytes with DrawText, without a conversion here.
        if (usesUtf8(job)) return perform(job, DrawTextW{call, platform::utf16FromUtf8(given)});
        return platform::utf8OfMarked(given)
                   ? perform(job, DrawTextW{call, platform::utf16FromMarked(given)})
                   : perform(job, DrawText{call, given});
    });
}

OX_API std::int32_t oxDrawTextW(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                                std::int32_t ex, std::int32_t ey, std::int32_t charPitch,
                                std::int32_t linePitch, std::int32_t align, std::int32_t direction,
                                std::int32_t lineFeed, std::int32_t kinsoku, std::int32_t wordWrap,
                                const ox_char16* text) {
    return withJob(handle, [&](Job& job) {
        const FreeTextCall call{
            nearBox(sx, sy, ex, ey),
            {charPitch, linePitch, align, direction, lineFeed, kinsoku, wordWrap}};
        // The text is UTF-16 already, so the job's string mode plays no part. The record is the
        // one that oxDrawText() uses for UTF-8 callers, so both are drawn the same way.
        return perform(job, DrawTextW{call, std::u16string(textOrEmpty(text))});
    });
}

OX_API std::int32_t oxExtDrawText(std::int32_t handle, std::int32_t sx, std::int32_t sy,
                                  std::int32_t ex, std::int32_t ey, std::int32_t align,
                                  std::int32_t maxPercent, std::int32_t minPercent,
                                  const char* text) {
    return withJob(handle, [&](Job& job) {
        const std::string_view given = textOrEmpty(text);
        // The string mode alone does not decide, as it does in oxDrawText(): bytes that are not
        // valid UTF-8 are read as code page 932 even when the caller has chosen UTF-8. The bytes
        // 83 65 are such a case, since no UTF-8 character begins with 83, and they are one
        // katakana letter in code page 932.
        const bool isUtf8 = usesUtf8(job) && platform::isValidUtf8(given);
        return drawFittedText(
            job, nearBox(sx, sy, ex, ey), align, maxPercent, minPercent,
            isUtf8 ? platform::utf16FromUtf8(given) : platform::utf16From932(given));
    });
}
