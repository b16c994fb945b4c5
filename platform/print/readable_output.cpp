/*
 * Passes bytes on to a file and keeps them readable there or in a nameless copy. The constructor
 * picks which, write feeds both, and read takes from the copy while there is one.
 */
#include "platform/print/readable_output.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>

#include "platform/system_error.h"

namespace platform::inline oxlayer {

ReadableOutput::ReadableOutput(File& file) : file_(file) {
    // Reading back needs O_RDWR; a failed fcntl gives -1, which leads to a copy too.
    if ((::fcntl(file.handle(), F_GETFL) & O_ACCMODE) != O_RDWR) copy_ = createNamelessFile();
}

bool ReadableOutput::write(std::string_view bytes) {
    size_ += bytes.size();
    if (file_.write(bytes.data(), bytes.size()) != bytes.size()) return false;
    // Missed only by those who read; with a gap in it they would get the wrong bytes.
    if (copy_ && copy_.write(bytes.data(), bytes.size()) != bytes.size()) copy_ = {};
    return true;
}

std::string ReadableOutput::read(std::uint64_t position, std::size_t size) const {
    const int descriptor = copy_ ? copy_.handle() : file_.handle();
    std::string bytes(size, '\0');
    std::size_t done = 0;
    while (done < size) {
        // pread leaves the file position alone, so the next write still goes to the end.
        const ssize_t count = ::pread(descriptor, bytes.data() + done, size - done,
                                      static_cast<off_t>(position + done));
        if (count < 0 && errno == EINTR) continue;
        if (count < 0) setSystemError(errno);
        if (count <= 0) break;
        done += static_cast<std::size_t>(count);
    }
    bytes.resize(done);
    return bytes;
}

}  // namespace platform::inline oxlayer
