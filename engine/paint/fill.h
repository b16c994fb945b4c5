// Fill styles of closed shapes, in the numbers of the object records: 0 none, 1 solid, 2 to 5 stock
// greys and white, 6 to 11 hatches, 12 to 39 patterns of 8 x 8 pixels, 101 to 107 gradients, 201 to
// 248 textures in two colours, 301 to 340 textures in 256 colours. All others have no brush, but
// for 108 to 200 and those above 340, which fill black.
#pragma once

#include <cstdint>

#include "engine/form/records.h"
#include "platform/types.h"

namespace ox {

struct OutputContext;

constexpr bool isHatch(std::int32_t style) {
    return style >= 6 && style <= 11;
}
// Hatches, patterns and the textures like them.
bool hasTwoColours(std::int32_t style);

// The brush of a style up to 39, or 0. Sets the device's text colour to the fill colour (white for
// style 5); the back colour of a pattern is the caller's to set. The caller owns the brush.
platform::HBRUSH createFillBrush(OutputContext&, std::int32_t style, platform::COLORREF fillColour);

// What comes nearest to a style above 11 without a brush of its own: a hatch or a grey.
std::int32_t nearestHatch(std::int32_t style);

// What stands in for a texture or gradient where a job draws straight to the printer. Its brush
// makes an even tint, so that texts on it can be read.
std::int32_t simpleFillStyle(std::int32_t style);
platform::HBRUSH createSimpleBrush(OutputContext&, std::int32_t style,
                                   platform::COLORREF fillColour);

struct FillRequest {
    std::int32_t style = 0;
    platform::COLORREF fillColour = 0;
    platform::COLORREF backColour = 0xFFFFFF;
    platform::RECT box;  // of the shape, device pixels
};
// The brush of any style for a shape, with its origin set; 0 where there is none. The caller
// selects it, draws and deletes it.
platform::HBRUSH selectPatternBrush(OutputContext&, const ExtendedDrawAttributes&,
                                    const FillRequest&);
// Selects the fill for the objects that follow and sets the colours of its pattern. A brush of up
// to 8 x 8 pixels is kept over objects of the same fill.
void selectShapeFill(OutputContext&, const ExtendedDrawAttributes&, const FillRequest&);

// The brush of a two-colour texture for the free drawing calls.
platform::HBRUSH createTextureBrush(OutputContext&, std::int32_t style,
                                    platform::COLORREF fillColour, platform::COLORREF backColour);

// Paints a sample of a fill over (0, 0) to (width, height); x and y place the pattern's origin. The
// three offsets, -50 to 50, shift the colours of a texture. 0, or -1 without a brush.
std::int32_t drawPattern(OutputContext&, platform::COLORREF fillColour,
                         platform::COLORREF backColour, std::int8_t hueOffset,
                         std::int8_t lightnessOffset, std::int8_t saturationOffset, platform::HDC,
                         std::int32_t style, std::int32_t x, std::int32_t y, std::int32_t width,
                         std::int32_t height);

}  // namespace ox
