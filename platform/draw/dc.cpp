/*
 * Opens, changes and closes device contexts by handle, and keeps the windows whose pixels they
 * draw on. A call looks its context up with findDc, and a missing one gives 0, false or
 * CLR_INVALID. Pens, brushes, fonts and modes live in DcState, which SaveDC copies whole; the
 * bitmap, the canvas and the path belong to the context itself and are not saved. GetDC hands the
 * canvas the buffer that the window has at that moment, and a later resize gives the window a new
 * buffer but not the canvas.
 */
#include <algorithm>
#include <mutex>
#include <utility>

#include "platform/draw/canvas.h"
#include "platform/draw/raster_canvas.h"
#include "platform/fork_safe.h"
#include "platform/window_surface.h"

namespace platform::inline oxlayer {
namespace {

Selected stockObject(int index) {
    return Selected(std::static_pointer_cast<GdiObject>(findHandleObject(GetStockObject(index))));
}

// What a memory context holds before and after its bitmaps. Its one pixel is never drawn on: each
// context gets a pixel of its own.
const std::shared_ptr<Bitmap>& defaultBitmap() {
    // A stock number of 0 or more has two effects: canvasFor makes a new pixel instead of sharing
    // this one, and selectBitmap lets the bitmap be in several contexts at once.
    return madeOnce([] {
        auto made = std::make_shared<Bitmap>(PixelBuffer::create(1, 1, true));
        made->stock = 0;
        openObject(made);
        return made;
    });
}

std::unique_ptr<Canvas> canvasFor(const Bitmap& bitmap) {
    return std::make_unique<RasterCanvas>(bitmap.stock >= 0 ? PixelBuffer::create(1, 1, true)
                                                            : bitmap.pixels);
}

// Lets another context select the bitmap. Contexts of windows have none, hence the test.
void releaseBitmap(const Selected& held) {
    if (held.get()) static_cast<Bitmap&>(*held.shared()).held = false;
}

// Returns the previous bitmap's handle, or 0 when nothing changed. A context without a bitmap is
// not a memory context and refuses.
HGDIOBJ selectBitmap(DeviceContext& context, const std::shared_ptr<Bitmap>& bitmap) {
    if (!context.bitmap.get()) return 0;
    // Must come before the claim below, which would find the bitmap held by this very context and
    // fail.
    if (context.bitmap.shared() == bitmap) return bitmap->id;
    // The exchange tests and claims in one step, so of two threads that select the same bitmap
    // just one gets it.
    if (bitmap->stock < 0 && bitmap->held.exchange(true)) return 0;
    const HGDIOBJ previous = context.bitmap.id();
    context.canvas = canvasFor(*bitmap);
    // The old bitmap is released while the context still refers to it; the next line drops that
    // reference.
    releaseBitmap(context.bitmap);
    context.bitmap = Selected(bitmap);
    return previous;
}

// The pixels of a window. The mutex guards the pointer, not the pixels: a caller gets a share of
// the current buffer, which outlives a replacement made meanwhile.
class Window : public HandleObject {
  public:
    static constexpr HandleKind kKind = HandleKind::window;
    Window(std::shared_ptr<PixelBuffer> pixels, int dpi)
        : HandleObject(kKind), dpi(dpi), pixels_(std::move(pixels)) {}

    const int dpi;

    std::shared_ptr<PixelBuffer> pixels() const {
        const std::lock_guard guard(mutex_);
        return pixels_;
    }
    void replace(std::shared_ptr<PixelBuffer> pixels) {
        const std::lock_guard guard(mutex_);
        // The old buffer leaves in the parameter, so if this was its last owner it is freed after
        // the lock is gone.
        pixels_.swap(pixels);
    }

  private:
    mutable std::mutex mutex_;
    std::shared_ptr<PixelBuffer> pixels_;
};

std::shared_ptr<PixelBuffer> whitePixels(int width, int height) {
    auto pixels = PixelBuffer::create(width, height, false);
    // Fills the rows as one run, which relies on a new buffer having no gaps between them. The
    // factor of type size_t keeps the product out of int.
    if (pixels) std::fill_n(pixels->view.data, std::size_t{1} * width * height, 0xFFFFFFu);
    return pixels;
}

// Sets a field of the state to a value out of a range and gives the previous one.
int exchangeMode(HDC dc, int DcState::*field, int value, int first, int last) {
    const auto context = findDc(dc);
    // The ranges passed in begin at 1, which leaves 0 to mean failure.
    if (!context || value < first || value > last) return 0;
    return std::exchange(context->state.*field, value);
}

COLORREF exchangeColour(HDC dc, COLORREF DcState::*field, COLORREF colour) {
    const auto context = findDc(dc);
    // Dropping the top byte keeps a stored colour from ever equalling CLR_INVALID.
    return context ? std::exchange(context->state.*field, colour & 0xFFFFFF) : CLR_INVALID;
}

}  // namespace

// A new state has a pen, a brush and a font from the start, so the first SelectObject has a
// previous handle to return.
DcState::DcState()
    : selectedPen(stockObject(BLACK_PEN)),
      selectedBrush(stockObject(WHITE_BRUSH)),
      selectedFont(stockObject(SYSTEM_FONT)) {}

DeviceContext::DeviceContext(std::unique_ptr<Canvas> canvas, const DeviceInfo& device)
    : HandleObject(kKind), canvas(std::move(canvas)), device(device) {}

// Without this the bitmap would stay marked as held and no other context could select it.
DeviceContext::~DeviceContext() {
    releaseBitmap(bitmap);
}

void DeviceContext::reset() {
    state = DcState();
    // Replacing the state has just wiped this value, which comes from the device, so it is set
    // afterwards.
    state.dashDpi = device.dpiX;
    saved.clear();
    pathOpen = pathReady = false;
    path.clear();
}

HDC openDc(std::unique_ptr<Canvas> canvas, const DeviceInfo& device) {
    if (!canvas) return 0;
    auto context = std::make_shared<DeviceContext>(std::move(canvas), device);
    context->reset();
    return openHandle(std::move(context));
}

// Takes from the model its device data alone, neither state nor pixels; with 0 the defaults of
// DeviceInfo stand. Holding the default bitmap is what makes this a memory context for
// selectBitmap.
HDC CreateCompatibleDC(HDC dc) {
    DeviceInfo device;
    if (dc != 0) {
        const auto model = findDc(dc);
        if (!model) return 0;
        device = model->device;
    }
    const auto& bitmap = defaultBitmap();
    auto context = std::make_shared<DeviceContext>(canvasFor(*bitmap), device);
    context->bitmap = Selected(bitmap);
    return openHandle(std::move(context));
}

int DeleteDC(HDC dc) {
    // The lookup comes first so that the handle of something else, such as a pen, is not closed
    // here.
    return findDc(dc) && closeHandle(dc) ? 1 : 0;
}

HDC GetDC(HWND window) {
    // These two values stand for no window of ours: the context gets a canvas without pixels and
    // default device data.
    if (window == 0 || window == -1)
        return openDc(std::make_unique<RasterCanvas>(nullptr), DeviceInfo{});
    const auto found = findHandle<Window>(window);
    if (!found) return 0;
    const auto pixels = found->pixels();
    DeviceInfo device;
    device.dpiX = device.dpiY = found->dpi;
    device.width = pixels->view.width;
    device.height = pixels->view.height;
    // Pixels to millimetres, rounded to the nearest: 800 pixels at 96 dpi are 211.67 mm, which
    // gives 212.
    device.widthMm = static_cast<int>(device.width * 25.4 / found->dpi + 0.5);
    device.heightMm = static_cast<int>(device.height * 25.4 / found->dpi + 0.5);
    return openDc(std::make_unique<RasterCanvas>(pixels), device);
}

// GetDC makes a new context on each call, so giving one back means deleting it. The window is not
// looked at.
int ReleaseDC(HWND, HDC dc) {
    return DeleteDC(dc);
}

int GetDeviceCaps(HDC dc, int index) {
    const auto context = findDc(dc);
    if (!context) return 0;
    const DeviceInfo& device = context->device;
    switch (index) {
        case TECHNOLOGY:
            return device.technology;
        case HORZSIZE:
            return device.widthMm;
        case VERTSIZE:
            return device.heightMm;
        case HORZRES:
            return device.width;
        case VERTRES:
            return device.height;
        case BITSPIXEL:
            return 32;
        case PLANES:
            return 1;
        // By convention -1 stands for more colours than a palette of 256 can hold.
        case NUMCOLORS:
            return -1;
        case RASTERCAPS:
            return 0x1 | 0x80 | 0x200 | 0x800 | 0x2000;  // blits, DIBs, stretching
        case LOGPIXELSX:
            return device.dpiX;
        case LOGPIXELSY:
            return device.dpiY;
        case PHYSICALWIDTH:
            return device.physicalWidth;
        case PHYSICALHEIGHT:
            return device.physicalHeight;
        case PHYSICALOFFSETX:
            return device.physicalOffsetX;
        case PHYSICALOFFSETY:
            return device.physicalOffsetY;
        default:
            return 0;
    }
}

int SaveDC(HDC dc) {
    const auto context = findDc(dc);
    if (!context) return 0;
    context->saved.push_back(context->state);
    // The level is the depth after saving, counted from 1, and is what RestoreDC takes.
    return static_cast<int>(context->saved.size());
}

int RestoreDC(HDC dc, int level) {
    const auto context = findDc(dc);
    if (!context) return 0;
    auto& saved = context->saved;
    const int count = static_cast<int>(saved.size());
    // Negative levels count back from the newest: with 3 saved, -1 becomes 3 and -3 becomes 1.
    if (level < 0) level += count + 1;
    if (level < 1 || level > count) return 0;
    context->state = std::move(saved[level - 1]);
    // Drops the restored level and those above it. Restoring level 2 of 3 leaves level 1 alone.
    saved.resize(level - 1);
    return 1;
}

HGDIOBJ SelectObject(HDC dc, HGDIOBJ object) {
    const auto context = findDc(dc);
    if (!context) return 0;
    auto found = findHandleObject(object);
    if (!found) return 0;
    // Moves the found object into its place, so it can run just once per call; the kind is read
    // before that.
    const auto put = [&](Selected& place) {
        const HGDIOBJ previous = place.id();
        place = Selected(std::static_pointer_cast<GdiObject>(std::move(found)));
        return previous;
    };
    switch (found->kind) {
        case HandleKind::pen:
            return put(context->state.selectedPen);
        case HandleKind::brush:
            return put(context->state.selectedBrush);
        case HandleKind::font:
            return put(context->state.selectedFont);
        case HandleKind::bitmap:
            return selectBitmap(*context, std::static_pointer_cast<Bitmap>(std::move(found)));
        case HandleKind::region:
            // Here the result is that of SelectClipRgn and not the handle of a previous region.
            return SelectClipRgn(dc, object);
        default:
            return 0;
    }
}

int SetBkMode(HDC dc, int mode) {
    return exchangeMode(dc, &DcState::bkMode, mode, TRANSPARENT, OPAQUE);
}

int GetBkMode(HDC dc) {
    const auto context = findDc(dc);
    return context ? context->state.bkMode : 0;
}

COLORREF SetBkColor(HDC dc, COLORREF colour) {
    return exchangeColour(dc, &DcState::bkColour, colour);
}

COLORREF GetBkColor(HDC dc) {
    const auto context = findDc(dc);
    return context ? context->state.bkColour : CLR_INVALID;
}

COLORREF SetTextColor(HDC dc, COLORREF colour) {
    return exchangeColour(dc, &DcState::textColour, colour);
}

COLORREF GetTextColor(HDC dc) {
    const auto context = findDc(dc);
    return context ? context->state.textColour : CLR_INVALID;
}

int SetROP2(HDC dc, int rop2) {
    return exchangeMode(dc, &DcState::rop2, rop2, R2_BLACK, R2_WHITE);
}

int SetMapMode(HDC dc, int mode) {
    // MM_TEXT is the one mode there is, so it is also the previous one; others are refused.
    return findDc(dc) && mode == MM_TEXT ? MM_TEXT : 0;
}

int SetArcDirection(HDC dc, int direction) {
    return exchangeMode(dc, &DcState::arcDirection, direction, AD_COUNTERCLOCKWISE, AD_CLOCKWISE);
}

int SetPolyFillMode(HDC dc, int mode) {
    return exchangeMode(dc, &DcState::polyFillMode, mode, ALTERNATE, WINDING);
}

int SetStretchBltMode(HDC dc, int mode) {
    return exchangeMode(dc, &DcState::stretchMode, mode, BLACKONWHITE, HALFTONE);
}

int SetBrushOrgEx(HDC dc, int x, int y, POINT* previous) {
    const auto context = findDc(dc);
    if (!context) return 0;
    const POINT old = std::exchange(context->state.brushOrigin, {x, y});
    if (previous) *previous = old;
    return 1;
}

bool setTextSmoothing(HDC dc, bool on) {
    const auto context = findDc(dc);
    // Gives the previous setting; false can also mean that there is no such context.
    return context && std::exchange(context->state.smoothText, on);
}

HWND createWindowSurface(int width, int height, int dpi) {
    // The resolution has to be positive because GetDC divides by it.
    auto pixels = dpi > 0 ? whitePixels(width, height) : nullptr;
    return pixels ? openHandle(std::make_shared<Window>(std::move(pixels), dpi)) : 0;
}

bool destroyWindowSurface(HWND window) {
    return findHandle<Window>(window) && closeHandle(window);
}

// Keeps the top left part that both sizes share; what is new is white. Without memory the window
// keeps its old buffer.
bool resizeWindowSurface(HWND window, int width, int height) {
    const auto found = findHandle<Window>(window);
    auto pixels = found ? whitePixels(width, height) : nullptr;
    if (!pixels) return false;
    const auto old = found->pixels();
    for (int y = 0; y < std::min(height, old->view.height); ++y)
        std::copy_n(old->view.row(y), std::min(width, old->view.width), pixels->view.row(y));
    // Put in place after the copy, so nobody gets a buffer that is still being filled from the old
    // one.
    found->replace(std::move(pixels));
    return true;
}

WindowPixels windowPixels(HWND window) {
    const auto found = findHandle<Window>(window);
    if (!found) return {};
    const auto pixels = found->pixels();
    const PixelView& view = pixels->view;
    // The pointer aims at the first pixel but owns a share of the whole buffer, which therefore
    // outlives a resize or the end of the window.
    return {{pixels, view.data}, view.width, view.height, view.stride};
}

}  // namespace platform::inline oxlayer
