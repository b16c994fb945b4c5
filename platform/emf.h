// Enhanced metafiles in the public EMF format: recorded through a device context, kept by handle,
// played into a rectangle. Foreign files are read as far as they make sense; one that was cut off
// is refused.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "platform/font.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

// A device context that records every drawing call. It answers questions about the device as the
// reference does (0: the screen). The frame is in 0.01 mm; null takes the bounds of the drawing.
// Null path: the metafile stays in memory. Description: null, or "program\0picture\0\0".
HDC CreateEnhMetaFile(HDC reference, const char* path, const RECT* frame, const char* description);
// Another frame for a recording that has not ended.
bool setMetafileFrame(HDC dc, const RECT& frame);
// Ends the recording and the device context; the file is complete afterwards.
HENHMETAFILE CloseEnhMetaFile(HDC dc);
bool DeleteEnhMetaFile(HENHMETAFILE metafile);  // the handle, not its file

HENHMETAFILE GetEnhMetaFile(const char* path);  // 0 when it is no metafile
HENHMETAFILE SetEnhMetaFileBits(std::uint32_t size, const std::uint8_t* bits);  // copies
// Without a buffer: the size.
std::uint32_t GetEnhMetaFileBits(HENHMETAFILE metafile, std::uint32_t size, std::uint8_t* buffer);

struct EnhMetaFileInfo {
    RECT bounds;  // device units, edges included
    RECT frame;   // 0.01 mm
    std::uint32_t records = 0;
};
bool GetEnhMetaFileHeader(HENHMETAFILE metafile, EnhMetaFileInfo& info);

// Each text of a metafile that is played, with its font.
using PlayedText = std::function<void(const FontRuler& font, std::u16string_view text)>;
// Scales the frame onto the rectangle, edges included. The context's state is afterwards as before.
bool PlayEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT* rectangle,
                     const PlayedText& playedText = {});

}  // namespace platform::inline oxlayer
