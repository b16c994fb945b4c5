/*
 * Keeps the creation records of a metafile by number and turns them into real pens, brushes and
 * fonts only when something is drawn. `create`, `remove` and `select` do the bookkeeping on slots
 * and selected numbers. `apply` then makes the selected objects that are missing or no longer fit
 * the transform, and selects them into the context. It must therefore run after the last change of
 * the transform and before the drawing call. Each slot owns the handle made from its record and
 * frees it on removal, on remaking or at the end.
 */
#include "platform/emf/emf_objects.h"

#include <numbers>

#include "platform/codepage.h"
#include "platform/emf/dib_pack.h"
#include "platform/emf/emf_picture.h"
#include "platform/font.h"

namespace platform::inline oxlayer::emf {

namespace {

// Together with the check in `create`, this also bounds how far a damaged number can make the
// table grow.
constexpr std::uint32_t kMostObjects = 65536;  // the header counts them in 16 bits

// `scales` says whether the width is in the metafile's units; if not, the pen is one pixel wide at
// every scale.
HGDIOBJ makePen(int style, int width, COLORREF colour, bool scales, const Transform& transform) {
    // Styles of the writer's own come out as the nearest common ones.
    constexpr int kUserStyle = 7;
    constexpr int kAlternate = 8;
    // After these steps the style is one of 0 to 6. The two named values must be replaced before
    // the last test, which would turn them into solid lines.
    int line = style & PS_STYLE_MASK;
    if (line == kUserStyle) line = PS_DASH;
    if (line == kAlternate) line = PS_DOT;
    if (line > PS_INSIDEFRAME) line = PS_SOLID;
    // A pen has one width for both directions, so it gets the geometric mean: scales of 2 across
    // and 8 down give 4.
    const double scale = std::sqrt(transform.widthScale() * transform.heightScale());
    // The limit keeps the conversion to an integer in range for absurd widths.
    const int pixels =
        scales ? Transform::rounded(std::min(std::abs(double(width)) * scale, 1e6)) : 1;
    const bool dashed = line >= PS_DASH && line <= PS_DASHDOTDOT;
    const bool geometric = (style & PS_TYPE_MASK) == PS_GEOMETRIC;
    // The long way below is for geometric pens and for dashed ones recorded at most one unit wide,
    // if they come out wider than a pixel. A plain dashed pen of width 1 at scale 4 goes there
    // with 4 pixels; one of width 3 stays with CreatePen.
    if (pixels <= 1 || (!geometric && (!dashed || width > 1)))
        return CreatePen(line, pixels, colour);
    // A thin dashed line keeps its dashes when it is enlarged.
    const std::uint32_t ends = geometric ? style & (PS_ENDCAP_MASK | PS_JOIN_MASK) : PS_ENDCAP_FLAT;
    // An extended pen takes its colour from a brush.
    const LOGBRUSH brush{BS_SOLID, colour, 0};
    return ExtCreatePen(PS_GEOMETRIC | static_cast<std::uint32_t>(line) | ends,
                        static_cast<std::uint32_t>(pixels), &brush, 0, nullptr);
}

// Of tiles that grow with a picture: that of a thin line may become a thousand times as wide.
constexpr int kLargestTile = 2048;

// Repeats each pixel as a block of `dot` by `dot`. The tile itself comes back when there is
// nothing to enlarge, when it is too big to be a pattern or when no buffer can be had, so callers
// need no check of their own.
std::shared_ptr<PixelBuffer> enlarged(std::shared_ptr<PixelBuffer> tile, int dot) {
    constexpr int kLargest = 256;  // others are pictures rather than patterns
    const PixelView& from = tile->view;
    const int side = std::max(from.width, from.height);
    if (dot == 1 || side > kLargest) return tile;
    // Keeps the longer side within 2048 pixels: a tile of 256 grows at most 8 times, one of 8 at
    // most 256 times. As the side is no more than 256 here, the factor cannot fall to 0.
    dot = std::min(dot, kLargestTile / side);
    auto large = PixelBuffer::create(from.width * dot, from.height * dot, false);
    if (!large) return tile;
    for (int y = 0; y < large->view.height; ++y)
        for (int x = 0; x < large->view.width; ++x)
            large->view.row(y)[x] = from.row(y / dot)[x / dot];
    return large;
}

// The two colours of the pattern are those of the context at the time of drawing.
HGDIOBJ makeMonoBrush(const Record& record, int dot) {
    // The offsets and sizes of header and bits start at byte 16, after type, size, object number
    // and colour usage.
    const EmfPicture picture = readPicture(record, 16);
    // Without a readable picture a middle grey stands in, so that the area is still filled.
    if (!picture.pixels) return CreateSolidBrush(RGB(128, 128, 128));
    const auto pixels = enlarged(picture.pixels, dot);
    const PixelView& tile = pixels->view;
    // CreateBitmap wants rows padded to 16 bits: 8 pixels take 2 bytes, 17 take 4.
    const int rowBytes = (tile.width + 15) / 16 * 2;
    std::vector<std::uint8_t> bits(static_cast<std::size_t>(rowBytes) * tile.height);
    // Any pixel that is not black sets its bit, the leftmost pixel being the highest bit of a
    // byte. For x = 10 that is 0x20 in byte 1. The colours that `readPicture` assumes by default,
    // black for 0 and white for 1, thus give the recorded bits back.
    for (int y = 0; y < tile.height; ++y)
        for (int x = 0; x < tile.width; ++x)
            if (tile.row(y)[x] & 0xFFFFFF)
                bits[static_cast<std::size_t>(y * rowBytes + x / 8)] |= 0x80 >> x % 8;
    const HBITMAP bitmap = CreateBitmap(tile.width, tile.height, 1, 1, bits.data());
    const HBRUSH brush = CreatePatternBrush(bitmap);
    // A pattern brush does not depend on its bitmap once it is made, and nobody else would free
    // it.
    DeleteObject(bitmap);
    return brush;
}

HGDIOBJ makePatternBrush(const Record& record, int dot) {
    const EmfPicture picture = readPicture(record, 16);
    if (!picture.pixels) return CreateSolidBrush(RGB(128, 128, 128));
    // Bits without a colour table must follow the colours of the context, which a brush made from
    // a coloured DIB would not do.
    if (!picture.hasColours) return makeMonoBrush(record, dot);
    const PackedDib dib = packDib(enlarged(picture.pixels, dot)->view);
    // The call takes a packed DIB, so the bits have to follow header and colours without a gap.
    const std::string packed = dib.info + dib.bits;
    return CreateDIBPatternBrushPt(packed.data(), DIB_RGB_COLORS);
}

HGDIOBJ makeFont(HDC dc, const LogFontW& wide, const Transform& transform) {
    LOGFONT font;
    // Copies all fields before the name in one go; the name needs another encoding and follows
    // below.
    std::memcpy(static_cast<void*>(&font), &wide, offsetof(LOGFONT, lfFaceName));
    const double across = transform.widthScale();
    const double down = transform.heightScale();
    constexpr double kMostPixels = 100000;
    // A value other than 0 never shrinks to 0, since 0 asks for a default size. The sign survives
    // because it tells cell height from character height: -12 at scale 0.05 is -0.6 and becomes
    // -1.
    const auto scaled = [&](std::int32_t value, double scale) {
        const double pixels = std::clamp(value * scale, -kMostPixels, kMostPixels);
        return value && std::abs(pixels) < 1 ? (value > 0 ? 1 : -1) : Transform::rounded(pixels);
    };
    font.lfHeight = scaled(wide.height, down);
    font.lfWidth = scaled(wide.width, across);
    // In tenths of a degree, as fonts count. With `xx` = 0 and `xy` = -1 the result is 900, a
    // quarter turn anticlockwise. The minus is there because y grows downwards on the page.
    const double turn = std::atan2(-transform.xy, transform.xx) * 1800 / std::numbers::pi;
    font.lfEscapement = wide.escapement % 3600 + Transform::rounded(turn);
    // Ends at the first zero, or takes all 32 units if there is none.
    const std::u16string_view face(wide.faceName, 32);
    const std::string name = cp932FromUtf16(face.substr(0, face.find(u'\0')));
    std::copy_n(name.begin(), std::min<std::size_t>(name.size(), 31), font.lfFaceName);
    HFONT made = CreateFontIndirectA(&font);
    // Only for fonts that leave the width open, and only if the directions differ by more than one
    // percent.
    if (wide.width == 0 && std::abs(across / down - 1) > 0.01) {
        // The natural width belongs to the height; the picture was stretched in one direction.
        const HGDIOBJ old = SelectObject(dc, made);
        TEXTMETRIC metrics;
        GetTextMetricsA(dc, &metrics);
        // The font must be out of the context before it is deleted.
        SelectObject(dc, old);
        DeleteObject(made);
        // An average width of 8 pixels, stretched 1.5 times as much across as down, becomes 12.
        font.lfWidth = std::max(1, Transform::rounded(metrics.tmAveCharWidth * across / down));
        made = CreateFontIndirectA(&font);
    }
    return made;
}

}  // namespace

// At scale 2, a pattern dot is 2 pixels. For a device of 600 dpi a hatch dot is 2 * 600 / 144,
// rounded to 8; up to 144 dpi it is the same as the pattern's. Neither falls below 1 when the
// picture shrinks.
Objects::Objects(double scale, double dpi)
    : patternDot_(std::max(1, Transform::rounded(scale))),
      // Devices finer than that have dots of several pixels in their hatches.
      hatchDot_(
          std::clamp(Transform::rounded(scale * std::max(1.0, dpi / 144)), 1, kLargestTile / 8)) {}

Objects::~Objects() {
    for (const Slot& slot : slots_)
        if (slot.made) DeleteObject(slot.made);
}

// The result is also the index into `selected_` and `applied_`.
std::optional<Objects::Kind> Objects::kindOf(std::uint32_t type) {
    switch (type) {
        case Emr::CreatePen:
        case Emr::ExtCreatePen:
            return Pens;
        case Emr::CreateBrushIndirect:
        case Emr::CreateMonoBrush:
        case Emr::CreateDIBPatternBrushPt:
            return Brushes;
        case Emr::ExtCreateFontIndirectW:
            return Fonts;
        default:
            return std::nullopt;
    }
}

bool Objects::isCreation(std::uint32_t type) {
    return kindOf(type).has_value();
}

// Only stores the bytes, as the transform may still change before the object is used. Number 0 and
// those beyond the limit are ignored.
void Objects::create(const Record& record) {
    const auto index = record.at<std::uint32_t>(8);
    if (index == 0 || index >= kMostObjects) return;
    // A number may be used again without a deletion in between; the handle of its former object
    // has to be freed first.
    remove(index);
    if (index >= slots_.size()) slots_.resize(index + 1);
    // The slot needs a copy of its own because it is read again at each remaking, long after this
    // record was played.
    const auto bytes = record.part(0, record.size());
    slots_[index].record.assign(bytes.begin(), bytes.end());
}

// Empties the slot but leaves it in place, so the other objects keep their numbers.
void Objects::remove(std::uint32_t index) {
    if (index >= slots_.size()) return;
    if (slots_[index].made) DeleteObject(slots_[index].made);
    slots_[index] = {};
}

// Notes the number only; the context hears of it in `apply`. An empty or unknown number leaves the
// selection as it was.
void Objects::select(std::uint32_t index) {
    if (index >= kStockObject) {
        const auto stock = index - kStockObject;
        // Depends on the order of the stock numbers: brushes up to 5, then pens up to 8, then
        // fonts. 0x80000005, the null brush, lands in Brushes.
        const Kind kind = stock <= NULL_BRUSH ? Brushes : stock <= NULL_PEN ? Pens : Fonts;
        if (stock <= DEFAULT_GUI_FONT) selected_[kind] = index;
        return;
    }
    if (index >= slots_.size()) return;
    if (const auto kind = kindOf(Record(slots_[index].record).type())) selected_[*kind] = index;
}

// Reads the fields at their byte offsets from the start of the record, type and size included.
HGDIOBJ Objects::make(HDC dc, const Record& record, const Transform& transform) const {
    switch (record.type()) {
        case Emr::CreatePen: {
            // Width 0 means the thinnest line at any scale, hence no scaling.
            const int width = record.number(16);
            return makePen(record.number(12) & PS_STYLE_MASK, width, record.at<COLORREF>(24),
                           width != 0, transform);
        }
        case Emr::ExtCreatePen: {
            // Only geometric pens have their width in the metafile's units.
            const int style = record.number(28);
            return makePen(style, record.number(32), record.at<COLORREF>(40),
                           (style & PS_TYPE_MASK) == PS_GEOMETRIC, transform);
        }
        case Emr::CreateBrushIndirect: {
            const LOGBRUSH brush{record.at<std::uint32_t>(12), record.at<COLORREF>(16),
                                 record.at<std::uint32_t>(20)};
            if (brush.lbStyle == BS_NULL) return GetStockObject(NULL_BRUSH);
            // Styles other than hatched and null come out as a solid brush of the recorded colour.
            return brush.lbStyle == BS_HATCHED
                       ? CreateHatchBrush(static_cast<int>(brush.lbHatch), brush.lbColor, hatchDot_)
                       : CreateSolidBrush(brush.lbColor);
        }
        case Emr::CreateMonoBrush:
            return makeMonoBrush(record, patternDot_);
        case Emr::CreateDIBPatternBrushPt:
            return makePatternBrush(record, patternDot_);
        // Slots are filled with creation records only, and fonts are the one kind left.
        default:
            return makeFont(dc, record.at<LogFontW>(12), transform);
    }
}

void Objects::apply(HDC dc, const Transform& transform) {
    for (int kind = Pens; kind <= Fonts; ++kind) {
        const std::uint32_t index = selected_[kind];
        HGDIOBJ object = 0;
        if (index >= kStockObject) {
            object = GetStockObject(static_cast<int>(index - kStockObject));
        } else if (index < slots_.size() && !slots_[index].record.empty()) {
            Slot& slot = slots_[index];
            const Transform& before = slot.madeFor;
            // The shift is left out: moving the drawing does not alter the size or turn of a pen
            // or font.
            const bool same = before.xx == transform.xx && before.xy == transform.xy &&
                              before.yx == transform.yx && before.yy == transform.yy;
            // Brushes are made once, because their dots come from the constructor and not from the
            // current transform.
            if (!slot.made || (!same && kind != Brushes)) {
                if (slot.made) DeleteObject(slot.made);
                slot.made = make(dc, Record(slot.record), transform);
                slot.madeFor = transform;
            }
            object = slot.made;
        }
        // Saves the call when the object is in the context already. Without an object the context
        // keeps what it has. `restore` clears `applied_`, so everything is selected afresh after
        // it.
        if (object && object != applied_[kind]) {
            SelectObject(dc, object);
            applied_[kind] = object;
        }
    }
}

}  // namespace platform::inline oxlayer::emf
