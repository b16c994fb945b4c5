/*
 * Control passes from here to the drawer of params.kind, whose result is returned unchanged, be it
 * a size or a negative code. The two-dimensional drawers are not given `text`, so it stays as the
 * caller left it.
 */
#include "engine/barcode/drawers.h"

namespace ox {

std::int32_t drawSymbol(BarcodeSurface& surface, BarcodeParams& params, std::string_view data,
                        std::string& text) {
    switch (params.kind) {
        case kBarcodeJan13:
            return drawJan13(surface, params, data, text);
        case kBarcodeJan8:
            return drawJan8(surface, params, data, text);
        case kBarcodeCode39:
            return drawCode39(surface, params, data, text);
        case kBarcodeNw7:
            return drawNw7(surface, params, data, text);
        case kBarcodeItf:
            return drawItf(surface, params, data, text);
        case kBarcodeCode128:
        // Both kinds share a drawer, which looks at params.kind again to choose its unit.
        case kBarcodeCode128Precise:
            return drawCode128(surface, params, data, text);
        case kBarcodeCustomer:
            return drawCustomerBarcode(surface, params, data, text);
        case kBarcodeUpc:
            return drawUpc(surface, params, data, text);
        case kBarcodeOldQr:
        case kBarcodeQr:
            return drawQrCode(surface, params, data);
        case kBarcodeMicroQr:
            return drawMicroQr(surface, params, data);
        case kBarcodePdf417:
            return drawPdf417(surface, params, data);
        case kBarcodeMicroPdf417:
            return drawMicroPdf417(surface, params, data);
        // A kind without a case, such as kBarcodeMicro, paints nothing and gives 0, which is no
        // error.
        default:
            return 0;
    }
}

}  // namespace ox
