// Metafiles as printers draw them, for PDF documents.
#pragma once

#include <string>

#include "platform/types.h"

namespace platform::inline oxlayer {

// A PDF document of one page with nothing below the drawing. The picture stands kMetafileMargin
// points off the page's edges, since a drawing may go beyond its frame. Its size is in points;
// negative ones mirror it. Empty on failure.
constexpr int kMetafileMargin = 1440;
std::string printMetafile(HENHMETAFILE metafile, double width, double height);

}  // namespace platform::inline oxlayer
