/*
 * Keeps metafiles as handles to unchanging bytes and links them to recording and playing.
 * CreateEnhMetaFile opens a device context whose canvas records; CloseEnhMetaFile ends it, writes
 * the file if there is one and wraps the bytes in a handle. Bytes from a recording, a file or a
 * buffer all pass through openMetafile, which refuses those that are not whole. The other
 * functions look the handle up first and fail on one that is no metafile.
 */
#include "platform/emf.h"

#include <cstring>
#include <optional>

#include "platform/codepage.h"
#include "platform/emf/emf_player.h"
#include "platform/emf/emf_recorder.h"
#include "platform/files.h"
#include "platform/mixed_text.h"

namespace platform::inline oxlayer {

namespace {

class Metafile : public HandleObject {
  public:
    static constexpr HandleKind kKind = HandleKind::metafile;
    explicit Metafile(std::vector<std::uint8_t> data)
        : HandleObject(kKind), data(std::move(data)) {}

    const std::vector<std::uint8_t> data;
};

class RecordingCanvas : public EmfRecorder {
  public:
    using EmfRecorder::EmfRecorder;
    std::optional<FileReplacer> file;  // none for a metafile in memory
};

// Both strings are kept with the null behind each, but not the last null: "ab\0cd\0\0" gives six
// characters. A description without its second string would be read past its end.
std::u16string utf16Description(const char* description) {
    if (!description) return {};
    const char* second = description + std::strlen(description) + 1;
    const char* end = second + std::strlen(second) + 1;
    return utf16FromUtf8(utf8Text({description, end}));
}

// The one place where a Metafile is made, so the others can rely on its data having passed
// isWholeEmf.
HENHMETAFILE openMetafile(std::vector<std::uint8_t> data) {
    constexpr std::uint32_t kInvalidData = 13;
    if (!isWholeEmf(data)) {
        SetLastError(kInvalidData);
        return 0;
    }
    return openHandle(std::make_shared<Metafile>(std::move(data)));
}

}  // namespace

HDC CreateEnhMetaFile(HDC reference, const char* path, const RECT* frame, const char* description) {
    DeviceInfo device;
    if (reference != 0) {
        const auto model = findDc(reference);
        if (!model) return 0;
        device = model->device;
    }
    auto canvas = std::make_unique<RecordingCanvas>(device, frame, utf16Description(description));
    if (path) {
        // Opened now, so that a path that cannot be written is refused before the drawing.
        if (!canvas->file.emplace(path, FileUse::Output)) return 0;
    }
    return openDc(std::move(canvas), device);
}

bool setMetafileFrame(HDC dc, const RECT& frame) {
    const auto context = findDc(dc);
    auto* canvas = context ? dynamic_cast<RecordingCanvas*>(context->canvas.get()) : nullptr;
    if (canvas) canvas->setFrame(frame);
    return canvas;
}

HENHMETAFILE CloseEnhMetaFile(HDC dc) {
    const auto context = findDc(dc);
    auto* canvas = context ? dynamic_cast<RecordingCanvas*>(context->canvas.get()) : nullptr;
    // The canvas is still needed after its handle is closed, so `context` has to be held until the
    // end. A context of another kind is left open.
    if (!canvas || !closeHandle(dc)) return 0;
    std::vector<std::uint8_t> data = canvas->finish();
    // When writing or committing fails, the recording is gone all the same: the context is closed
    // already and no handle comes back.
    if (canvas->file && !(canvas->file->write(data.data(), data.size()) && canvas->file->commit()))
        return 0;
    return openMetafile(std::move(data));
}

bool DeleteEnhMetaFile(HENHMETAFILE metafile) {
    return findHandle<Metafile>(metafile) && closeHandle(metafile);
}

HENHMETAFILE GetEnhMetaFile(const char* path) {
    auto data = path ? readFile(path) : std::nullopt;
    return data ? openMetafile(std::move(*data)) : 0;
}

HENHMETAFILE SetEnhMetaFileBits(std::uint32_t size, const std::uint8_t* bits) {
    return bits ? openMetafile({bits, bits + size}) : 0;
}

// Copies the whole metafile or nothing: a buffer that is too small gives 0.
std::uint32_t GetEnhMetaFileBits(HENHMETAFILE metafile, std::uint32_t size, std::uint8_t* buffer) {
    const auto object = findHandle<Metafile>(metafile);
    if (!object) return 0;
    const auto length = static_cast<std::uint32_t>(object->data.size());
    if (!buffer) return length;
    if (size < length) return 0;
    std::memcpy(buffer, object->data.data(), length);
    return length;
}

bool GetEnhMetaFileHeader(HENHMETAFILE metafile, EnhMetaFileInfo& info) {
    const auto object = findHandle<Metafile>(metafile);
    if (!object) return false;
    // Dereferenced without a test because openMetafile let only whole metafiles become objects.
    const emf::HeaderRecord header = *emfHeader(object->data);
    const auto plain = [](const emf::RectL& r) { return RECT{r.left, r.top, r.right, r.bottom}; };
    info = {plain(header.bounds), plain(header.frame), header.records};
    return true;
}

bool PlayEnhMetaFile(HDC dc, HENHMETAFILE metafile, const RECT* rectangle,
                     const PlayedText& playedText) {
    const auto object = findHandle<Metafile>(metafile);
    return object && rectangle && findDc(dc) && playEmf(dc, object->data, *rectangle, playedText);
}

}  // namespace platform::inline oxlayer
