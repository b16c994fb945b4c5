// Drawer of barcodes, pictures and graphs of a form.
#pragma once

#include <cstdint>

namespace ox {

struct OutputContext;

std::int32_t drawBigObject(OutputContext&, std::int32_t index);  // always 0

}  // namespace ox
