/*
 * Makes and selects the brushes that fill objects: stock, solid and hatch brushes, two-coloured
 * patterns, textures and gradients, told apart by the style number. selectShapeFill is the way in
 * for objects and skips the work when the same simple fill is still selected; otherwise
 * selectPatternBrush picks the kind of brush and sets the brush origin for simple and texture
 * fills. Pattern bitmaps and texture brushes are kept in the context's paint memory, and callers
 * get a copy of a kept texture brush. A result of 0 means that there is no brush to use.
 */
#include "engine/paint/fill.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <map>
#include <new>
#include <vector>

#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/output/restored.h"
#include "engine/paint/colour.h"
#include "engine/paint/gradient.h"
#include "engine/paint/paint_memory.h"
#include "engine/paint/textures.h"

namespace ox {

using platform::COLORREF;
using platform::HBRUSH;
using platform::HDC;

namespace {

// This style paints white whatever its fill colour, so its text colour is set to white as well.
constexpr std::int32_t kWhiteFill = 5;
constexpr std::int32_t kFirstPattern = 12;
constexpr COLORREF kWhite = 0xFFFFFF;

// Top row first. A 0 bit takes the fill colour, a 1 bit the back colour.
constexpr std::uint8_t kPatterns[28][8] = {
    {0xC0, 0xCC, 0xCC, 0x0C, 0x0C, 0xCC, 0xCC, 0xC0},
    {0x3F, 0x33, 0x33, 0xF3, 0xF3, 0x33, 0x33, 0x3F},
    {0xE7, 0xE7, 0x00, 0x00, 0x7E, 0x7E, 0x00, 0x00},
    {0x18, 0x18, 0xFF, 0xFF, 0x81, 0x81, 0xFF, 0xFF},
    {0xFF, 0x01, 0x7D, 0x7D, 0x7D, 0x7D, 0x7D, 0x00},
    {0x00, 0xFE, 0x82, 0x82, 0x82, 0x82, 0x82, 0xFF},
    {0x99, 0x7E, 0x66, 0xDB, 0xDB, 0x66, 0x7E, 0x99},
    {0x66, 0x81, 0x99, 0x24, 0x24, 0x99, 0x81, 0x66},
    {0xFF, 0xC7, 0xBB, 0x7D, 0x7D, 0x7D, 0xBB, 0xC7},
    {0x00, 0x38, 0x44, 0x82, 0x82, 0x82, 0x44, 0x38},
    {0xFF, 0xFF, 0xE7, 0xC3, 0xC3, 0xE7, 0xFF, 0xFF},
    {0x00, 0x00, 0x18, 0x3C, 0x3C, 0x18, 0x00, 0x00},
    {0xBE, 0x18, 0x81, 0xEB, 0xEB, 0x81, 0x18, 0xBE},
    {0x41, 0xE7, 0x7E, 0x14, 0x14, 0x7E, 0xE7, 0x41},
    {0x3C, 0x18, 0x81, 0xC3, 0xC3, 0x81, 0x18, 0x3C},
    {0xC3, 0xE7, 0x7E, 0x3C, 0x3C, 0x7E, 0xE7, 0xC3},
    {0x44, 0xDD, 0x11, 0x77, 0x44, 0xDD, 0x11, 0x77},
    {0x22, 0xBB, 0x88, 0xEE, 0x22, 0xBB, 0x88, 0xEE},
    {0x3F, 0x9F, 0xCF, 0xE7, 0xF3, 0xF9, 0xFC, 0x7E},
    {0xFC, 0xF9, 0xF3, 0xE7, 0xCF, 0x9F, 0x3F, 0x7E},
    {0x3F, 0x3F, 0x3F, 0x3F, 0x3F, 0x3F, 0x3F, 0x3F},
    {0x00, 0x00, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF, 0xFF},
    {0xF0, 0xF0, 0xF0, 0xF0, 0x0F, 0x0F, 0x0F, 0x0F},
    {0x33, 0x33, 0xFF, 0xFF, 0x33, 0x33, 0xFF, 0xFF},
    {0x33, 0x33, 0xCC, 0xCC, 0x33, 0x33, 0xCC, 0xCC},
    {0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA},
    {0x77, 0xFF, 0xDD, 0xFF, 0x77, 0xFF, 0xDD, 0xFF},
    {0x77, 0xFF, 0xFF, 0xFF, 0x77, 0xFF, 0xFF, 0xFF},
};

// That of styles 12 to 39, once per context.
platform::HBITMAP patternBitmap(OutputContext& context, std::int32_t number) {
    // A reference into the paint memory, so the bitmap made below is kept for the next call. If
    // making it fails, the entry stays empty and the next call tries again.
    platform::HBITMAP& bitmap =
        paintMemory(context).brushes.patterns[static_cast<std::size_t>(number)];
    if (!bitmap) {
        std::uint8_t rows[16] = {};  // a bitmap's rows are padded to 16 bits
        // The pattern goes into the first byte of each pair, the second is padding.
        for (int row = 0; row < 8; ++row) rows[row * 2] = kPatterns[number][row];
        bitmap = platform::CreateBitmap(8, 8, 1, 1, rows);
    }
    return bitmap;
}

// The lines of hatches lie 4 points apart on paper, as they do in a PDF.
int hatchDot(const OutputContext& context) {
    constexpr int kDpi = 144;
    if (context.outputKind != OutputKind::kPrinter) return 1;
    // Rounded to the nearest: 600 dpi gives (600 + 72) / 144 = 4 pixels to a dot and 300 dpi gives
    // 2. Other outputs keep single pixels.
    return (context.view.targetDpi + kDpi / 2) / kDpi;
}

HBRUSH createBrush(OutputContext& context, std::int32_t style, COLORREF fillColour, int dot) {
    // A pattern brush made from a one-bit bitmap has no colours of its own. It paints its 0 bits
    // in the text colour of the device and its 1 bits in the background colour, so both must be
    // set when it is used.
    devSetTextColor(context, style == kWhiteFill ? kWhite : fillColour);
    // Indexed by style. The entry for style 1 is only a filler, as solid fills are made before
    // this table is read.
    constexpr int kStock[] = {platform::HOLLOW_BRUSH, 0,
                              platform::DKGRAY_BRUSH, platform::GRAY_BRUSH,
                              platform::LTGRAY_BRUSH, platform::WHITE_BRUSH};
    constexpr int kHatches[] = {platform::HS_BDIAGONAL,  platform::HS_FDIAGONAL,
                                platform::HS_HORIZONTAL, platform::HS_VERTICAL,
                                platform::HS_CROSS,      platform::HS_DIAGCROSS};
    // Styles run from 0 to 39 here, 12 plus the 28 patterns. The check comes before the tables are
    // indexed.
    if (style < 0 || style >= kFirstPattern + std::ssize(kPatterns)) return 0;
    if (style == 1) return platform::CreateSolidBrush(fillColour);
    if (style <= 5) return platform::GetStockObject(kStock[style]);
    // Styles 6 to 11 are the six hatches, in the order of the table.
    if (style < kFirstPattern)
        return platform::CreateHatchBrush(kHatches[style - 6], fillColour, dot);
    return platform::CreatePatternBrush(patternBitmap(context, style - kFirstPattern));
}

}  // namespace

// Tells whether the back colour shows in a fill. Picture textures are left out because they bring
// a palette of their own.
bool hasTwoColours(std::int32_t style) {
    return isHatch(style) || (style >= kFirstPattern && style <= kLastBrushFill) ||
           isPatternTexture(style);
}

HBRUSH createFillBrush(OutputContext& context, std::int32_t style, COLORREF fillColour) {
    return createBrush(context, style, fillColour, hatchDot(context));
}

// Styles beyond the brush fills are reduced to a hatch, with a dot of 1 on printers too.
HBRUSH createSimpleBrush(OutputContext& context, std::int32_t style, COLORREF fillColour) {
    return style <= kLastBrushFill ? createFillBrush(context, style, fillColour)
                                   : createBrush(context, simpleFillStyle(style), fillColour, 1);
}

std::int32_t nearestHatch(std::int32_t style) {
    struct Range {
        std::int32_t first;
        std::int32_t last;
        std::int32_t hatch;
    };
    // The ranges do not overlap, so the first match is the only one. Style 14 becomes 8,
    // horizontal lines; style 18 lies in no range and becomes 11, crossed diagonals.
    constexpr Range kRanges[] = {
        {12, 13, 9},    {14, 15, 8},   {16, 17, 10},  {20, 23, 10},  {30, 30, 7},   {31, 31, 6},
        {32, 32, 9},    {33, 33, 8},   {35, 35, 10},  {37, 37, 3},   {38, 39, 10},  {213, 213, 7},
        {214, 214, 6},  {215, 215, 7}, {216, 216, 6}, {217, 217, 7}, {218, 218, 6}, {219, 219, 9},
        {220, 220, 8},  {221, 221, 9}, {222, 222, 8}, {223, 223, 9}, {224, 224, 8}, {236, 236, 10},
        {238, 238, 10}, {243, 244, 10}};
    constexpr std::int32_t kLastHatch = 11;
    if (style <= kLastHatch) return style;
    const auto* const found = std::ranges::find_if(
        kRanges, [style](const Range& r) { return style >= r.first && style <= r.last; });
    return found == std::end(kRanges) ? kLastHatch : found->hatch;
}

// Patterns stay as they are here, whereas nearestHatch would turn style 12 into 9.
std::int32_t simpleFillStyle(std::int32_t style) {
    return style <= kLastBrushFill ? style : nearestHatch(style);
}

namespace {

// A colour table stores blue first, a COLORREF has red in its lowest byte.
platform::RGBQUAD quad(COLORREF colour) {
    return {platform::GetBValue(colour), platform::GetGValue(colour), platform::GetRValue(colour),
            0};
}

// The colour table of a texture: the fill's own two colours, or the picture's colours shifted by
// offsets of 0 to 100, where 50 is no change. They are greys on a job without colours.
void adjustTexturePalette(std::uint8_t* palette, bool inColour, std::int32_t style,
                          COLORREF fillColour, COLORREF backColour,
                          const ExtendedDrawAttributes& attributes) {
    // The two entries follow the bits of the texture: 0 is the fill colour, 1 the back colour. The
    // offsets do not apply to them.
    if (isPatternTexture(style)) {
        const platform::RGBQUAD colours[] = {quad(fillColour), quad(backColour)};
        std::memcpy(palette, colours, sizeof colours);
        return;
    }
    // 50 gives 0, 100 gives 50 * 255 / 100 = 127 and 0 gives -127.
    const auto offset = [](std::uint8_t value) { return (value - 50) * 255 / 100; };
    const int hue = offset(attributes.texHue);
    const int lightness = offset(attributes.texLightness);
    const int saturation = offset(attributes.texSaturation);
    // Without colours the loop has to run even if nothing is shifted, since it also makes the
    // greys.
    if (inColour && hue == 0 && lightness == 0 && saturation == 0) return;
    for (int i = 0; i < 256; ++i, palette += 4) {
        Hls colour = rgbToHls(platform::RGB(palette[2], palette[1], palette[0]));
        // Hue is a circle and wraps round: 200 + 100 = 300 becomes 45. Lightness and saturation
        // stop at 0 and 255 instead.
        int shifted = colour.hue + hue;
        if (shifted > 255) shifted -= 255;
        if (shifted < 0) shifted += 255;
        colour.hue = static_cast<std::int16_t>(shifted);
        colour.lightness =
            static_cast<std::int16_t>(std::clamp(colour.lightness + lightness, 0, 255));
        colour.saturation =
            static_cast<std::int16_t>(std::clamp(colour.saturation + saturation, 0, 255));
        const platform::RGBQUAD entry = quad(hlsToRgb(colour));
        std::memcpy(palette, &entry, sizeof entry);
        // The grey is taken from the shifted colour just written and replaces its blue, green and
        // red; the fourth byte stays.
        if (!inColour) std::memset(palette, greyOf(palette), 3);
    }
}

// A picture of `side` pixels stretched to a tile; empty when the tile cannot be made.
std::vector<std::uint8_t> scaleTextureTile(OutputContext& context,
                                           const std::vector<std::uint8_t>& dib, std::int32_t side,
                                           std::int32_t tile, std::size_t rows) {
    MemoryDc memory = createMemoryDc(context, tile, tile);
    if (!memory) return {};
    const auto* info = reinterpret_cast<const platform::BITMAPINFO*>(dib.data());
    // Halftone mode averages the source pixels when a tile is made smaller, where the plain modes
    // would drop or merge lines.
    platform::SetStretchBltMode(memory.dc(), platform::HALFTONE);
    // `rows` is the offset of the pixels behind the header and the colour table.
    platform::StretchDIBits(memory.dc(), 0, 0, tile, tile, 0, 0, side, side, &dib[rows], info,
                            platform::DIB_RGB_COLORS, platform::SRCCOPY);

    platform::BITMAPINFO header{};
    header.bmiHeader.biWidth = header.bmiHeader.biHeight = tile;
    // At 24 bits the tile holds its colours in the pixels and needs no colour table.
    header.bmiHeader.biBitCount = 24;
    std::vector<std::uint8_t> scaled(packedDib24Size(tile, tile));
    // GetDIBits must not be given a bitmap that is still selected into a device context.
    const platform::HBITMAP bitmap = memory.releaseFromDc();
    if (platform::GetDIBits(memory.dc(), bitmap, 0, tile, &scaled[sizeof header.bmiHeader], &header,
                            platform::DIB_RGB_COLORS) == 0)
        return {};
    // With the header in front of the rows already read, this is a packed bitmap, the form from
    // which the brush is made.
    std::memcpy(scaled.data(), &header.bmiHeader, sizeof header.bmiHeader);
    return scaled;
}

HBRUSH makeTextureBrush(OutputContext& context, const ExtendedDrawAttributes& attributes,
                        std::int32_t style, COLORREF fillColour, COLORREF backColour,
                        std::int32_t tile) {
    std::vector<std::uint8_t> dib = textureDib(style);
    if (dib.empty()) return 0;
    const bool pattern = isPatternTexture(style);
    const std::int32_t side = pattern ? kPatternTextureSide : kPictureTextureSide;
    const std::size_t palette = sizeof(platform::BITMAPINFOHEADER);
    // The palette must be changed before scaling, because a scaled tile no longer has one.
    adjustTexturePalette(&dib[palette], keepsFormColours(context), style, fillColour, backColour,
                         attributes);
    // A tile of the texture's own size is used as it is. The pixels start after 2 entries of 4
    // bytes for a pattern and after 256 for a picture.
    if (tile != side)
        dib = scaleTextureTile(context, dib, side, tile, palette + (pattern ? 2 : 256) * 4);
    if (dib.empty()) return 0;
    const HBRUSH brush = platform::CreateDIBPatternBrushPt(dib.data(), platform::DIB_RGB_COLORS);
    if (!brush) throw std::bad_alloc();  // or the fill would be missing unnoticed
    return brush;
}

HBRUSH textureBrush(OutputContext& context, const ExtendedDrawAttributes& attributes,
                    std::int32_t style, COLORREF fillColour, COLORREF backColour) {
    constexpr std::size_t kMostTextures = 16;
    const std::int32_t side = isPatternTexture(style) ? kPatternTextureSide : kPictureTextureSide;
    // At 96 dpi and a zoom of 100 the tile keeps its side. A side of 64 would become 64 * 600 *
    // 100 / 9600 = 400 pixels at 600 dpi. The product is formed in 64 bits.
    const auto tile = static_cast<std::int32_t>(std::int64_t{side} * context.view.targetDpi *
                                                context.view.zoom / 9600);
    if (tile < 1) return 0;
    // Whatever changes the look of the brush must be in this key, or a brush of another look would
    // be found. The colour mode belongs to it because of the greys; the box does not, since only
    // the brush origin depends on it.
    const std::array<std::int64_t, 8> look{style,
                                           fillColour,
                                           backColour,
                                           tile,
                                           context.colourMode,
                                           attributes.texHue,
                                           attributes.texLightness,
                                           attributes.texSaturation};
    FillBrushes& made = paintMemory(context).brushes;
    if (const auto found = made.textures.find(look); found != made.textures.end())
        return platform::copyBrush(found->second);
    const HBRUSH brush = makeTextureBrush(context, attributes, style, fillColour, backColour, tile);
    if (!brush) return 0;
    // At 16 textures the whole store is emptied before the new one goes in, so it does not grow
    // past that.
    if (made.textures.size() >= kMostTextures) made.forgetTextures();
    made.textures[look] = brush;
    return platform::copyBrush(brush);
}

}  // namespace

HBRUSH selectPatternBrush(OutputContext& context, const ExtendedDrawAttributes& attributes,
                          const FillRequest& request) {
    const auto& [style, fillColour, backColour, box] = request;
    // High speed printing turns textures and gradients into hatches as well.
    if (context.highSpeedPrint || style <= kLastBrushFill) {
        const HBRUSH brush = createSimpleBrush(context, style, fillColour);
        devSetBkColor(context, backColour);
        // Starts the pattern at the corner of the box, so that it looks the same wherever the
        // object lies.
        devSetBrushOrgEx(context, box.left, box.top);
        return brush;
    }
    if (style >= 201 && style <= 340) {
        const HBRUSH brush = textureBrush(context, attributes, style, fillColour, backColour);
        if (brush) devSetBrushOrgEx(context, box.left, box.top);
        return brush;
    }
    // What is neither a brush fill nor a texture is taken as a gradient, with the style passed on
    // in its settings.
    const GradientSettings settings{attributes.gradColors,
                                    attributes.gradColor1,
                                    attributes.gradColor2,
                                    attributes.gradShade,
                                    style,
                                    attributes.gradVariant};
    // The right and bottom edge belong to the object, so the rectangle is one pixel larger on both
    // sides.
    return gradientBrushForRect(context, settings,
                                {box.left, box.top, box.right + 1, box.bottom + 1});
}

void selectShapeFill(OutputContext& context, const ExtendedDrawAttributes& attributes,
                     const FillRequest& request) {
    // Only the style and the two colours are compared, so the key can stand only for fills that
    // depend on nothing else.
    const FillKey key{request.style, request.fillColour, request.backColour};
    if (context.drawState.selectedFill == key) {
        // A text or line in between has left its own colours, and a pattern starts at each object.
        devSetTextColor(context, key.style == kWhiteFill ? kWhite : key.fillColour);
        devSetBkColor(context, key.backColour);
        devSetBrushOrgEx(context, request.box.left, request.box.top);
        return;
    }
    const HBRUSH brush = selectPatternBrush(context, attributes, request);
    // Without a new brush the old one stays selected, and its key stays true.
    if (!brush) return;
    devSelectObject(context, brush);
    context.drawState.selectedFill.reset();
    // Textures also depend on the attributes and gradients on the box, neither of which is in the
    // key. They are not remembered and are selected anew for the next object.
    if (request.style <= kLastBrushFill) context.drawState.selectedFill = key;
}

HBRUSH createTextureBrush(OutputContext& context, std::int32_t style, COLORREF fillColour,
                          COLORREF backColour) {
    if (!isPatternTexture(style)) return 0;
    // Default attributes will do, because a pattern texture takes its look from the two colours
    // and ignores the offsets.
    return textureBrush(context, {}, style, fillColour, backColour);
}

std::int32_t drawPattern(OutputContext& context, COLORREF fillColour, COLORREF backColour,
                         std::int8_t hueOffset, std::int8_t lightnessOffset,
                         std::int8_t saturationOffset, HDC dc, std::int32_t style, std::int32_t x,
                         std::int32_t y, std::int32_t width, std::int32_t height) {
    // Without a resolution nothing can be sized. This returns 0 like a finished drawing; only a
    // missing brush gives -1.
    if (context.view.targetDpi == 0) return 0;
    ExtendedDrawAttributes attributes{};
    // The offsets come in around 0 and are stored around 50: -20 becomes 30.
    attributes.texHue = static_cast<std::uint8_t>(hueOffset + 50);
    attributes.texLightness = static_cast<std::uint8_t>(lightnessOffset + 50);
    attributes.texSaturation = static_cast<std::uint8_t>(saturationOffset + 50);
    // The brush is chosen through the context, so the context has to point to `dc` for its colours
    // and brush origin to be set there.
    const Restored target(context.view.targetDc, dc);
    const HBRUSH brush = selectPatternBrush(context, attributes,
                                            {style,
                                             inkColour(context, fillColour),
                                             groundColour(context, backColour),
                                             {x, y, x + width, y + height}});
    if (!brush) return -1;
    const platform::HGDIOBJ previous = platform::SelectObject(dc, brush);
    platform::Rectangle(dc, 0, 0, width, height);
    // The brush must be out of the device context before it is deleted, as GDI does not delete a
    // selected one properly.
    platform::SelectObject(dc, previous);
    platform::DeleteObject(brush);
    return 0;
}

}  // namespace ox
