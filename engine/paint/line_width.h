// How thick the lines of a form come out. None is thinner than a pixel on a page or a dot of
// 600 to an inch in a PDF: CreatePen and PdfWriter::setPen see to that.
#pragma once

#include <cstdint>

namespace ox {

struct OutputContext;

// Stored line widths below this are pixels of the design resolution, the others this plus
// hundredths of a millimetre.
constexpr std::int32_t kFirstMetricWidth = 65536;

// Device pixels of a stored line width; 0 for those below 1.
std::int32_t lineWidthToPixels(const OutputContext&, std::int32_t width);
// Hundredths of one, for a PDF, whose pixels are wider than many a line.
std::int32_t lineWidthToPixels100(const OutputContext&, std::int32_t width);
// Pixels of 96 dpi, the scale of line ends.
std::int32_t sizeTo96Dpi(const OutputContext&, std::int32_t width);

}  // namespace ox
