#include "platform/rewriting.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <vector>

#include "platform/account.h"
#include "platform/system_error.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

namespace {

bool succeeded(int result) {
    if (result == 0) return true;
    setSystemError(errno);
    return false;
}

// The file's length stays.
bool reserve(File& file, std::int64_t length, std::int64_t wanted) {
    if (wanted <= length) return true;
    if (::fallocate(file.handle(), FALLOC_FL_KEEP_SIZE, length, wanted - length) == 0) return true;
    if (errno != EOPNOTSUPP && errno != ENOSYS) return succeeded(-1);
    // Many shares have room only for what is written, and tell of a full disk when it is synced.
    const std::vector<char> zeros(1 << 16);
    if (!file.seek(length)) return false;
    for (std::int64_t left = wanted - length; left > 0;) {
        const std::size_t size =
            std::min<std::size_t>(zeros.size(), static_cast<std::size_t>(left));
        if (file.write(zeros.data(), size) != size) return false;
        left -= static_cast<std::int64_t>(size);
    }
    return succeeded(::fsync(file.handle()));
}

bool copyRest(File& from, File& to) {
    std::vector<char> block(1 << 20);
    while (const std::size_t count = from.read(block.data(), block.size()))
        if (to.write(block.data(), count) != count) return false;
    return !from.failed();
}

// Zeros first and the beginning last, so that nobody takes for whole what is left when this process
// is killed on the way.
bool put(File& content, File& file) {
    std::vector<char> beginning(static_cast<std::size_t>(
        std::min(std::int64_t{kUnfinishedZeros}, std::max(file.size(), content.size()))));
    const auto writeBeginning = [&] {
        return file.seek(0) && file.write(beginning.data(), beginning.size()) == beginning.size() &&
               succeeded(::fsync(file.handle()));
    };
    if (!writeBeginning() || !content.seek(file.position()) || !copyRest(content, file) ||
        !succeeded(::ftruncate(file.handle(), content.size())) ||
        !succeeded(::fsync(file.handle())))
        return false;
    beginning.resize(content.readAt(0, beginning.data(), beginning.size()));
    return !content.failed() && writeBeginning();
}

// The old content under a name that a user finds and understands.
class OldContent {
  public:
    explicit OldContent(const std::string& path) {
        const std::string name = path.substr(folderOf(path).size()) + ".before-XXXXXX";
        const std::string home = homeFolder();
        for (const std::string& folder :
             {folderOf(path), home.empty() ? temporaryFolder() : home + '/', temporaryFolder()}) {
            path_ = folder + name;
            file_ = File(::mkostemp(path_.data(), O_CLOEXEC));
            if (file_) return;
            setSystemError(errno);
        }
    }
    File& file() { return file_; }
    explicit operator bool() const { return static_cast<bool>(file_); }
    void remove() {
        file_.close();  // shares keep the name of an open file in another form
        ::unlink(path_.c_str());
    }

  private:
    std::string path_;
    File file_;
};

}  // namespace

bool copyContent(File& from, File& to) {
    return from.seek(0) && copyRest(from, to);
}

bool rewriteFile(const std::string& path, File& content) {
    File file(path, FileMode::Update);
    if (!file) return false;
    OldContent old(path);
    if (!old) return false;
    file.keepForWriting();
    const std::int64_t length = file.size();
    if (!put(file, old.file())) {
        old.remove();
        return false;
    }
    if (reserve(file, length, content.size()) && put(content, file)) {
        old.remove();
        return true;
    }
    const std::uint32_t reason = GetLastError();
    if (put(old.file(), file)) old.remove();
    SetLastError(reason);
    return false;
}

}  // namespace platform::inline oxlayer
