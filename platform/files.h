// Files by the names that forms and callers carry. A name may be in code page 932 or UTF-8, with
// "\" or "/" and a drive letter from elsewhere; every function here takes such a name and works on
// the file it means. Failures set the thread's last system error.
#pragma once

#include <cstddef>
#include <cstdint>
#include <ctime>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform::inline oxlayer {

// The UTF-8 path of the file meant. An existing file is found whatever the letter case of its name;
// for a new file the folder is found so and the last part is kept as written.
std::string resolvePath(std::string_view name);
// That of a file to be written: only its folder is found so, the file has exactly this name. It
// stays the same when the process goes to another folder. Who saves what was read by the same name
// gives resolvePath(name).
std::string pathToWrite(std::string_view name);
// Of a path as these two give it, with the last "/"; empty where it has none.
std::string folderOf(const std::string& path);

enum class FileMode {
    Read,        // a regular file that must exist
    Update,      // read and write an existing file
    OpenAlways,  // read and write, created when missing
    Create,      // emptied or created; for files that are saved as a whole take FileReplacer
};

class File {
  public:
    File() = default;
    File(std::string_view name, FileMode mode);
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File();

    // Takes over an open descriptor.
    explicit File(int openDescriptor);
    int handle() const { return descriptor_; }

    explicit operator bool() const { return descriptor_ >= 0; }
    // The number of bytes moved: less than asked for at the end of the file or after a failure.
    std::size_t read(void* data, std::size_t size);
    std::size_t readAt(std::int64_t position, void* data, std::size_t size);  // leaves the position
    std::size_t write(const void* data, std::size_t size);
    bool failed() const { return broken_; }  // whether any of them failed
    bool seek(std::int64_t position);
    std::int64_t position() const;
    std::int64_t size() const;  // -1 when unknown
    bool close();               // false when the system reports a write that failed late

    // Until the file is closed nobody writes it anew in its place, see FileReplacer. For who reads
    // it in pieces. Waits for a writer, but not for ever, and not where a share has no locks.
    void keepForReading() { waitForContent(false); }
    void keepForWriting() { waitForContent(true); }

    // What these programs keep each other from until the file is closed, on all machines that share
    // it: writing its content or reading it meanwhile; and changes, from reading to writing.
    enum class Lock { Content, Change };
    // False: others are at it. To be alone takes a file that is open for writing.
    bool tryLock(Lock lock, bool alone);
    // By any program, this one too. Takes both locks where they are free.
    bool isLocked() const;

  private:
    template <class ReadRest>
    std::size_t readBy(std::size_t size, ReadRest readRest);
    void waitForContent(bool alone);

    int descriptor_ = -1;
    bool broken_ = false;
};

std::optional<std::vector<std::uint8_t>> readFile(std::string_view name);
// The same, but empty where there is no file: for who changes a file that may be there or not.
std::optional<std::vector<std::uint8_t>> readFileIfAny(std::string_view name);
std::int64_t fileLength(std::string_view name);  // -1 when it cannot be opened
// False only where the system says that there is none. After any other failure, of a share that
// does not answer for a moment, nobody knows, and a file may not be taken for a new one.
bool fileExists(std::string_view name);
bool deleteFile(std::string_view name);
// Whether both names mean one existing file, however they are written.
bool isSameFile(std::string_view first, std::string_view second);

// This user may not write the file, or nobody may, which counts for the superuser too.
bool isReadOnly(std::string_view name);
std::optional<std::timespec> fileTime(std::string_view name);  // last write, UTC

enum class FileUse {
    Kept,    // is there for sure when the call ends, also if the power fails at that moment
    Output,  // can be made again: nobody waits for the disk
};

// Saves a file so that either the old or the whole new content is found after any failure: the new
// content grows beside the target in a file without a name and takes the target's name at commit().
// The target's group, mode, access control list and attributes stay; a symbolic link is followed.
// Without commit(), also of a process that was killed, nothing changes and nothing is left. Where
// the folder allows no other file in the target's place, or somebody would lose access to it, the
// target itself is written anew (rewriting.h).
class FileReplacer {
  public:
    explicit FileReplacer(std::string_view name, FileUse use = FileUse::Kept);
    ~FileReplacer();
    FileReplacer(const FileReplacer&) = delete;
    FileReplacer& operator=(const FileReplacer&) = delete;

    explicit operator bool() const { return static_cast<bool>(file_); }
    File& content() { return file_; }                // for writers that go back to fill in a header
    bool write(const void* data, std::size_t size);  // a failure is remembered: commit() then fails
    bool commit();
    bool commitAs(const std::string& path);  // another name in the same folder

  private:
    enum class Place {
        Target,     // it takes the bytes as they come
        Beside,     // a file that will take the target's place
        Elsewhere,  // the target will be written anew
    };

    bool openBeside(bool present);
    std::string nameBeside(const std::function<bool(const std::string& name)>& make);
    bool takePlace(bool isNew);

    std::string target_;
    std::string temporary_;  // empty while the content has no name
    Place place_ = Place::Target;
    bool synced_;
    File file_;
};

bool replaceFile(std::string_view name, std::span<const std::uint8_t> content,
                 FileUse use = FileUse::Kept);
bool replaceFile(std::string_view name, std::string_view content, FileUse use = FileUse::Kept);
// Replaces the target as above; the copy can be written by its owner.
bool copyFile(std::string_view source, std::string_view target, FileUse use = FileUse::Kept);
bool copyFile(File& source, std::string_view target, FileUse use = FileUse::Kept);

// Other people's libraries take a file that they find no descriptor for as missing, and may
// remember it. Who asks them about files looks first whether as many are free as they open at once.
bool hasFreeDescriptors(std::size_t count);

std::string temporaryFolder();  // ends with "/"
// Creates an empty file of mode 0600 with a name of its own; empty on failure. No folder: the
// temporary one.
std::string createTemporaryFile(std::string_view prefix, std::string_view folder = {});
// A file without a name, which goes with its last user.
File createNamelessFile(std::string_view folder = {});

}  // namespace platform::inline oxlayer
