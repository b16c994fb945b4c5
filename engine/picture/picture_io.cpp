/*
 * Connects libjpeg, libpng and libtiff to buffers in memory through their callbacks. Each callback
 * finds its buffer through the pointer that was registered with the library, so that buffer must
 * stay in place until the library is done. Allocation failures are turned into the library's own
 * kind of error, because a C++ exception must not pass through its C code.
 */
#include "engine/picture/picture_io.h"

#include <jerror.h>

#include <algorithm>
#include <cstdarg>
#include <cstddef>
#include <cstring>
#include <limits>
#include <new>

namespace ox {

namespace {

// libtiff names the picture by this in its messages.
constexpr const char* kTiffName = "NotTiffFile1";

// libjpeg knows the managers alone; casting their address back to the whole struct works because
// they come first.
static_assert(offsetof(JpegOutput, manager) == 0 && offsetof(JpegError, manager) == 0);

JpegOutput& outputOf(j_compress_ptr jpeg) {
    return *reinterpret_cast<JpegOutput*>(jpeg->dest);
}

// Gives a bool so that the handler has ended before growJpeg raises libjpeg's error, which may
// leave by longjmp.
bool resize(std::vector<std::uint8_t>& data, std::size_t size) {
    try {
        data.resize(size);
        return true;
    } catch (const std::exception&) {
        return false;
    }
}

// Makes room behind what is written. libjpeg calls it with a full buffer and at the start.
boolean growJpeg(j_compress_ptr jpeg) {
    constexpr std::size_t kFirstSize = 1 << 16;
    JpegOutput& output = outputOf(jpeg);
    // The whole vector counts as written, which holds because libjpeg calls with a full buffer, or
    // with the one that writeJpegTo has emptied. Sizes go 65,536, then 131,072 and so on; the
    // pointer is set anew since resizing may move the data.
    const std::size_t written = output.data.size();
    const std::size_t size = std::max(written * 2, kFirstSize);
    if (!resize(output.data, size)) ERREXIT1(jpeg, JERR_OUT_OF_MEMORY, 0);
    output.manager.next_output_byte = output.data.data() + written;
    output.manager.free_in_buffer = size - written;
    return TRUE;
}

void readPng(png_structp png, png_bytep to, png_size_t length) {
    auto& input = *static_cast<PngInput*>(png_get_io_ptr(png));
    // position never passes the size, so this subtraction cannot wrap, whereas adding a huge
    // length to position could. png_error does not return.
    if (length > input.data.size() - input.position) png_error(png, "Read Error");
    std::memcpy(to, input.data.data() + input.position, length);
    input.position += length;
}

struct TiffInput {
    std::span<const std::uint8_t> data;
    std::uint64_t position = 0;
};

// Seeking past the end is allowed; a read there delivers nothing.
template <typename Memory>
tmsize_t readTiff(thandle_t handle, void* to, tmsize_t length) {
    auto& memory = *static_cast<Memory*>(handle);
    const std::uint64_t size = memory.data.size();
    if (length <= 0 || memory.position >= size) return 0;
    const std::uint64_t count =
        std::min<std::uint64_t>(static_cast<std::uint64_t>(length), size - memory.position);
    std::memcpy(to, memory.data.data() + memory.position, count);
    memory.position += count;
    return static_cast<tmsize_t>(count);
}

template <typename Memory>
toff_t seekTiff(thandle_t handle, toff_t offset, int origin) {
    auto& memory = *static_cast<Memory*>(handle);
    // SEEK_SET needs no branch, as the offset is already the position.
    if (origin == SEEK_CUR) offset += memory.position;
    if (origin == SEEK_END) offset += memory.data.size();
    return memory.position = offset;
}

template <typename Memory>
toff_t tiffSize(thandle_t handle) {
    return static_cast<Memory*>(handle)->data.size();
}

tmsize_t refuseWrite(thandle_t, void*, tmsize_t) {
    return 0;
}

tmsize_t writeTiff(thandle_t handle, void* from, tmsize_t length) {
    auto& output = *static_cast<TiffOutput*>(handle);
    // Libtiff has no text where it found no memory for one.
    if (length <= 0 || !from) return 0;
    const std::uint64_t end = output.position + static_cast<std::uint64_t>(length);
    // What a seek has left out becomes zero.
    if (end > output.data.size()) {
        if (end > std::numeric_limits<std::uint32_t>::max()) return 0;  // the format's own limit
        try {
            // Grows by half at least, so that many small writes do not copy the data each time.
            if (end > output.data.capacity())
                output.data.reserve(std::max<std::size_t>(end, output.data.capacity() * 3 / 2));
            output.data.resize(end);
        } catch (const std::bad_alloc&) {
            return 0;
        }
    }
    std::memcpy(output.data.data() + output.position, from, static_cast<std::size_t>(length));
    output.position = end;
    return length;
}

int closeNothing(thandle_t) {
    return 0;
}

// A result other than 0 tells libtiff that the message is dealt with, so its global handlers,
// which print, are not called.
int ignoreMessage(TIFF*, void*, const char*, const char*, va_list) {
    return 1;
}

// Without messages on standard error: callers act on the results, and the page writer's compression
// code alone would give one for each page.
TIFF* openQuietly(const char* mode, void* memory, TIFFReadWriteProc read, TIFFReadWriteProc write,
                  TIFFSeekProc seek, TIFFCloseProc close, TIFFSizeProc size) {
    TIFFOpenOptions* options = TIFFOpenOptionsAlloc();
    if (!options) return nullptr;
    TIFFOpenOptionsSetErrorHandlerExtR(options, ignoreMessage, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options, ignoreMessage, nullptr);
    TIFF* tiff = TIFFClientOpenExt(kTiffName, mode, memory, read, write, seek, close, size, nullptr,
                                   nullptr, options);
    TIFFOpenOptionsFree(options);
    return tiff;
}

}  // namespace

jpeg_error_mgr* jumpOnJpegError(JpegError& error) {
    // Fills in all the default handlers, so error_exit must be replaced after it. The jump skips
    // C++ destructors: objects that need one should not be created between the caller's setjmp and
    // the failing call.
    jpeg_std_error(&error.manager);
    error.manager.error_exit = [](j_common_ptr jpeg) {
        std::longjmp(reinterpret_cast<JpegError*>(jpeg->err)->exit, 1);
    };
    return &error.manager;
}

void writeJpegTo(j_compress_ptr jpeg, JpegOutput& output) {
    output.data.clear();
    output.manager.init_destination = [](j_compress_ptr compressor) { growJpeg(compressor); };
    output.manager.empty_output_buffer = growJpeg;
    output.manager.term_destination = [](j_compress_ptr compressor) {
        JpegOutput& done = outputOf(compressor);
        // Cuts off the unused room: 131,072 bytes with 31,072 free leave 100,000. Until
        // compression is finished, data still includes that room.
        done.data.resize(done.data.size() - done.manager.free_in_buffer);
    };
    jpeg->dest = &output.manager;
}

void readPngFrom(png_structp png, PngInput& input) {
    png_set_read_fn(png, &input, readPng);
}

TIFF* openTiff(std::span<const std::uint8_t> data) {
    // Belongs to the TIFF once opening succeeds, and TIFFClose deletes it through the callback. A
    // failed open does not call that, hence the delete below.
    auto* input = new TiffInput{data};
    TIFF* tiff = openQuietly(
        "rm", input, readTiff<TiffInput>, refuseWrite, seekTiff<TiffInput>,
        [](thandle_t handle) {
            delete static_cast<TiffInput*>(handle);
            return 0;
        },
        tiffSize<TiffInput>);
    if (!tiff) delete input;
    return tiff;
}

TIFF* createTiff(TiffOutput& output) {
    // Reading is needed for writing too: libtiff reads back earlier directories to link further
    // pages.
    return openQuietly("w", &output, readTiff<TiffOutput>, writeTiff, seekTiff<TiffOutput>,
                       closeNothing, tiffSize<TiffOutput>);
}

}  // namespace ox
