#include "platform/pdf/pdf_metafiles.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <memory>
#include <string>

#include "platform/emf.h"
#include "platform/gdi.h"

namespace platform::inline oxlayer {

const MetafileForm* PdfMetafiles::formOf(HENHMETAFILE metafile, int width, int height) {
    std::vector<std::uint8_t> bytes(GetEnhMetaFileBits(metafile, 0, nullptr));
    GetEnhMetaFileBits(metafile, static_cast<std::uint32_t>(bytes.size()), bytes.data());
    auto& forms = forms_[contentKey(bytes.data(), bytes.size())];
    // On labels its size changes by a unit from one to the next.
    const auto isNear = [](int a, int b) { return std::abs(a - b) <= 1 && (a < 0) == (b < 0); };
    for (const MetafileForm& form : forms)
        if (isNear(form.width, width) && isNear(form.height, height)) return &form;
    const MetafileForm form = draw(metafile, width, height);
    return form.object ? &forms.emplace_back(form) : nullptr;
}

MetafileForm PdfMetafiles::draw(HENHMETAFILE metafile, int width, int height) {
    // Lines without a width are one dot wide, as those of a form on paper.
    constexpr int kDpi = 600;
    constexpr double kUnit = 72.0 / kDpi;
    const auto pixels = [](int size) { return static_cast<int>(std::lround(size / 2.0 / kUnit)); };
    const SIZE size{pixels(width), pixels(height)};
    DeviceInfo device;
    device.technology = 2;
    device.dpiX = device.dpiY = kDpi;
    device.width = device.physicalWidth = std::abs(size.cx);
    device.height = device.physicalHeight = std::abs(size.cy);
    device.widthMm = static_cast<int>(std::lround(device.width * 25.4 / kDpi));
    device.heightMm = static_cast<int>(std::lround(device.height * 25.4 / kDpi));

    auto canvas = std::make_unique<PdfCanvas>(objects_, faces_, pictures_);
    PdfCanvas& drawing = *canvas;
    drawing.begin(kUnit, {0, device.height * kUnit});
    const HDC dc = openDc(std::move(canvas), device);
    const POINT corner{std::max(0, -size.cx), std::max(0, -size.cy)};
    const RECT box{corner.x, corner.y, corner.x + size.cx, corner.y + size.cy};
    const bool done = PlayEnhMetaFile(dc, metafile, &box) != 0;
    const PdfCanvas::Content content = drawing.end();
    DeleteDC(dc);
    if (!done) return {};

    constexpr int kMargin = 1440;  // a drawing may go beyond its frame
    const int right = std::abs(width) / 2 + kMargin, top = std::abs(height) / 2 + kMargin;
    std::string entries, operators;
    put(entries, "/Type /XObject\r\n/Subtype /Form\r\n/BBox [", -kMargin, ' ', -kMargin, ' ', right,
        ' ', top, "]\r\n/Resources ", content.resources.text());
    // What is mixed with a page that nobody has painted there comes out as if it were black.
    if (content.resources.blends)
        put(operators, "q /Multiply gs 1 g ", -kMargin, ' ', -kMargin, ' ', right + kMargin, ' ',
            top + kMargin, " re f Q\n");
    const int number = objects_.add();
    objects_.writeDeflated(number, entries, operators + content.operators);
    return {number, width, height};
}

}  // namespace platform::inline oxlayer
