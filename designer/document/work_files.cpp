/*
 * Creates, owns and cleans up numbered files that are held by a lock for as long as they are in
 * use. A WorkFile keeps the locked descriptor and deletes its file when it is destroyed. The
 * cleaner takes the same lock without waiting: where it gets it, no running process holds the
 * file, and the file is deleted. Creation therefore checks, after locking, that its file still has
 * its name.
 */
#include "designer/document/work_files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QDir>
#include <QFile>
#include <utility>

namespace designer {
namespace {

constexpr int kMostFiles = 1000;

// Whether the descriptor still is the file of this path: a cleaner may have deleted it before it
// was locked.
bool isFileAt(int descriptor, const QByteArray& path) {
    struct stat open {};
    struct stat named {};
    return fstat(descriptor, &open) == 0 && lstat(path.constData(), &named) == 0 &&
           open.st_ino == named.st_ino && open.st_dev == named.st_dev;
}

}  // namespace

std::optional<WorkFile> WorkFile::create(const QString& folder, const QString& name) {
    const QDir place(folder);
    for (int number = 0; number < kMostFiles; ++number) {
        const QString path = place.absoluteFilePath(
            QStringLiteral("%1.%2").arg(name).arg(number, 3, 10, QChar('0')));
        const QByteArray bytes = QFile::encodeName(path);
        // O_EXCL makes a taken number fail with EEXIST, which leads to the next one. Other errors,
        // such as a missing folder, would meet each number alike, so they end the search.
        const int lock = open(bytes.constData(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
        if (lock < 0) {
            if (errno == EEXIST) continue;
            return std::nullopt;
        }
        // Some network folders have no locks. Nobody deletes an unlocked file there either.
        const bool usable = flock(lock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
        if (usable && isFileAt(lock, bytes)) return WorkFile(path, lock);
        close(lock);
    }
    return std::nullopt;
}

// The source keeps -1 as its lock, which tells its destructor to leave the file alone.
WorkFile::WorkFile(WorkFile&& other) noexcept
    : path_(std::move(other.path_)), lock_(std::exchange(other.lock_, -1)) {}

// Swaps, so the file held here before is deleted when the other object is destroyed.
WorkFile& WorkFile::operator=(WorkFile&& other) noexcept {
    std::swap(path_, other.path_);
    std::swap(lock_, other.lock_);
    return *this;
}

WorkFile::~WorkFile() {
    if (lock_ < 0) return;
    // Before the close, so that the name goes while the lock is still held.
    unlink(QFile::encodeName(path_).constData());
    close(lock_);
}

// Tries it with a real file, which the temporary deletes again at once.
bool takesWorkFiles(const QString& folder, const QString& name) {
    return !folder.isEmpty() && WorkFile::create(folder, name);
}

void deleteAbandonedWorkFiles(const QString& folder, const QString& name) {
    const QDir place(folder);
    for (const QString& found : place.entryList({name + ".[0-9][0-9][0-9]"}, QDir::Files)) {
        const QByteArray path = QFile::encodeName(place.absoluteFilePath(found));
        const int file = open(path.constData(), O_RDWR | O_CLOEXEC | O_NOFOLLOW);
        if (file < 0) continue;
        // A failed lock means that the file is in use, or that the folder has no locks; either way
        // it stays.
        if (flock(file, LOCK_EX | LOCK_NB) == 0) unlink(path.constData());
        close(file);
    }
}

}  // namespace designer
