// Barcodes of the engine: checking a value, measuring a symbol and drawing it. The text below the
// bars goes to the caller, who writes it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/form/barcode_text.h"
#include "engine/form/error_codes.h"

namespace ox {

struct OutputContext;

// Texts are in the system code page, the data marked (platform/codepage.h): two-dimensional kinds
// hold any character. Positions and sizes are in 0.01 mm from the page's corner.
struct BarcodeCall {
    std::int32_t sx = 0;
    std::int32_t sy = 0;
    std::int32_t barHeight = 0;
    std::string barSize;  // comma list of widths or options; empty = the defaults of the kind
    std::int32_t charGap = 0;
    std::int32_t kind = 0;
    std::int32_t checkDigit = 0;
    std::int32_t angle = 0;  // 0 left to right, 1 top to bottom, 2 right to left, 3 bottom to top
    std::string data;
};

// The result of a call that needs no output: -2 for arguments out of range, 0 for empty data.
// Exported functions ask it before they look at their handle.
std::optional<std::int32_t> settledBarcodeCall(const BarcodeCall& call);

// Draws a barcode, or measures it at 300 dpi and 100 % when `draw` is false. Gives the symbol's
// size in device pixels (QR Code and Micro QR Code: in modules; PDF417 kinds: 0 when drawn) or a
// negative code. `text` (the human-readable text) and `widthTwips` keep their values where there is
// nothing to tell.
std::int32_t blyDrawBarcode(OutputContext* context, const BarcodeCall& call, std::string& text,
                            std::int32_t& widthTwips, bool draw);

// Checks a value and completes it to its human-readable text: 0, -65 (a character that the kind
// does not allow) or -66 (a length). `text` stays as it was on an error and for kinds without a
// text.
std::int32_t makeBarcodeText(std::int32_t kind, std::int32_t checkDigit, std::string_view data,
                             std::string& text);

// The call that an object's info string (TAB-separated tokens) describes; the caller adds the
// position. `fieldValue` takes the place of the stored data when it is given.
BarcodeCall barcodeCallFromInfo(std::string_view info,
                                const std::optional<std::string>& fieldValue = std::nullopt);

// The value that stands for a data field while its form is designed; empty for kinds that show
// their stored data.
std::string_view barcodeSample(std::int32_t kind);

}  // namespace ox
