/*
 * Draws one page onto a window surface that is not shown and copies the surface out as a QImage.
 * drawPicture() turns away empty documents and pictures that are too large, makes the surface and
 * hands it to drawOn(). That plays a metafile straight into it or, for other documents, replays
 * the report through a Player with the reference printer beside it. Both ways give a PlayEnd; for
 * the player, endOf() makes it from the result and the kind of the call that failed.
 */
#include "controls/viewer/page_picture.h"

#include <cmath>

#include "controls/viewer/page_layout.h"
#include "desktop/window_picture.h"
#include "engine/form/error_codes.h"
#include "engine/output/text_state.h"
#include "platform/codepage.h"
#include "platform/print.h"
#include "platform/window_surface.h"

namespace ox::controls {

namespace {

using enum ViewerError;

// A kind of 0 gives kFormat, and a kind without a case of its own counts as drawing a form.
ViewerError errorOfCall(std::int32_t kind) {
    switch (kind) {
        case SetLong::kKind:
            return kNumberSetting;
        case SetString::kKind:
        case SetStringW::kKind:
            return kTextSetting;
        case SetFont::kKind:
            return kFont;
        case SetForm::kKind:
        case SetSectionForm::kKind:
            return kForm;
        case StartDoc::kKind:
            return kStartDocument;
        case EndPage::kKind:
            return kEndPage;
        case EndDoc::kKind:
        case AbortDoc::kKind:
            return kEndDocument;
        case SetSection::kKind:
        case DrawSection::kKind:
            return kSection;
        case 0:
            return kFormat;
        default:
            return kDrawForm;
    }
}

// A window of the platform layer that nobody sees.
class HiddenSurface {
  public:
    HiddenSurface(QSize size, int dpi)
        : window_(platform::createWindowSurface(size.width(), size.height(), dpi)),
          dc_(window_ ? platform::GetDC(window_) : 0) {}
    ~HiddenSurface() {
        if (dc_) platform::ReleaseDC(window_, dc_);
        if (window_) platform::destroyWindowSurface(window_);
    }
    HiddenSurface(const HiddenSurface&) = delete;
    HiddenSurface& operator=(const HiddenSurface&) = delete;

    explicit operator bool() const { return dc_ != 0; }
    platform::HWND window() const { return window_; }
    platform::HDC dc() const { return dc_; }

  private:
    // Declared before dc_, since members are set up in this order and the DC is taken from the
    // window.
    platform::HWND window_;
    platform::HDC dc_;
};

PlayEnd playPicture(const ViewedDocument& document, const PagePictureRequest& request,
                    const FillFields& fillFields, platform::HDC printer,
                    const HiddenSurface& surface) {
    const auto place = [&](std::int32_t x, std::int32_t y) {
        const auto scaled = [&](std::int32_t offset) {
            // 64 bits hold the product: 30000000 * 100 would overflow 32. Only the place on the
            // page is scaled, not the offset of the request.
            return static_cast<std::int32_t>(std::int64_t{offset} * request.scale / 100);
        };
        return PagePlace{request.scale, request.offsetX + scaled(x), request.offsetY + scaled(y)};
    };
    const PageSize size = document.pageSize(request.page);
    PlayRequest play;
    play.output = {1, surface.window(), printer, surface.dc(), size.width, size.height, {}};
    play.place = place;
    play.fillFields = fillFields;
    play.screenPictures = document.pictures();
    Player player(document.report(), play);
    // Each step runs only while the result is 0, so the first failure is the one that endOf()
    // gets.
    std::int32_t result = player.begin();
    if (!result) result = player.playPage(request.page);
    if (!result) result = player.finish();
    return endOf(player, result);
}

PlayEnd drawOn(const HiddenSurface& surface, const ViewedDocument& document,
               const PagePictureRequest& request, const FillFields& fillFields,
               ReferencePrinter& printer) {
    const MetafileDocument* const metafiles = document.metafiles();
    if (!metafiles) return playPicture(document, request, fillFields, printer.dc(), surface);
    // The ratio makes this a double, and the cast cuts it: 21000 at a ratio of 2 is 1587.4 and
    // gives 1587.
    const auto pixels = [&](std::int64_t hundredthMm) {
        return static_cast<std::int32_t>(hundredthMm * kScreenDpi * request.pixelRatio / 2540);
    };
    const PageSize page = document.pageSize(request.page);
    const std::int32_t x = pixels(request.offsetX);
    const std::int32_t y = pixels(request.offsetY);
    const platform::RECT place{x, y, x + pixels(std::int64_t{page.width} * request.scale / 100),
                               y + pixels(std::int64_t{page.height} * request.scale / 100)};
    platform::setTextSmoothing(surface.dc(), true);
    TextState lacks;
    if (!metafiles->play(request.page, surface.dc(), place, lacks)) return {kMetafile, 0, {}};
    if (lacks.lacksFont) return {kDrawForm, kNoFont, {}};
    return {};
}

}  // namespace

PlayEnd endOf(const Player& player, std::int32_t result) {
    if (!result) return {};
    if (!player.hasJob()) return {kCreateJob, 0, {}};
    PlayEnd end{errorOfCall(player.failedCall()), 0, {}};
    // The engine's own code is passed on only where the ViewerError alone says too little: for
    // drawing a form and for a font that may not be embedded.
    if (end.error == kDrawForm || result == kFontNotEmbeddable) end.engineCode = result;
    if (result == kFontNotEmbeddable)
        end.detail = QString::fromStdU16String(platform::utf16From932(player.refusedFace()));
    return end;
}

ReferencePrinter::~ReferencePrinter() {
    if (dc_) platform::DeleteDC(dc_);
}

platform::HDC ReferencePrinter::dc() {
    // Made at the first use and then kept. After a failure dc_ is still 0, so the next call tries
    // again.
    if (!dc_)
        dc_ = platform::CreateDC("WINSPOOL", platform::measuringPrinterName().c_str(), nullptr,
                                 nullptr);
    return dc_;
}

PlayEnd drawPicture(const ViewedDocument& document, const PagePictureRequest& request,
                    const FillFields& fillFields, ReferencePrinter& printer, QImage& picture) {
    constexpr double kMostPixels = 50e6;
    picture = {};
    if (document.pageCount() < 1) return {kFormat, 0, {}};
    const QSizeF size = QSizeF(request.size) * request.pixelRatio;
    if (size.width() * size.height() > kMostPixels) return {kPageImage, 0, {}};
    // Rounded up so that a part of a pixel at the edge has room: 333 units at 1.5 are 499.5 and
    // take 500.
    const HiddenSurface surface(QSize(static_cast<int>(std::ceil(size.width())),
                                      static_cast<int>(std::ceil(size.height()))),
                                qRound(kScreenDpi * request.pixelRatio));
    if (!surface) return {kPageImage, 0, {}};

    PlayEnd end =
        endOfCall([&] { return drawOn(surface, document, request, fillFields, printer); });
    // Must be read while the surface exists. A missing picture counts as lack of memory only if no
    // earlier error explains it.
    picture = lastWindowPicture(surface.window());
    if (!end && picture.isNull()) end.error = kMemory;
    picture.setDevicePixelRatio(request.pixelRatio);
    return end;
}

}  // namespace ox::controls
