#include "platform/folder_index.h"

#include <dirent.h>
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/file_state.h"
#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

namespace {

// Small letters for A to Z and their full-width forms, which the original platform takes as equal.
std::string folded(std::string_view name) {
    std::string result(name);
    for (std::size_t i = 0; i < result.size(); ++i) {
        const auto at = [&](std::size_t k) { return static_cast<unsigned char>(result[i + k]); };
        if (at(0) >= 'A' && at(0) <= 'Z') {
            result[i] = static_cast<char>(at(0) + ('a' - 'A'));
        } else if (at(0) == 0xEF && i + 2 < result.size() && at(1) == 0xBC && at(2) >= 0xA1 &&
                   at(2) <= 0xBA) {
            result[i + 1] = '\xBD';
            result[i + 2] = static_cast<char>(at(2) - 0x20);
            i += 2;
        }
    }
    return result;
}

struct CloseFolder {
    void operator()(DIR* folder) const { ::closedir(folder); }
};

class FolderIndex {
  public:
    FolderIndex(const std::string& path, const FileState& state) : state_(state) {
        const std::unique_ptr<DIR, CloseFolder> entries(::opendir(path.c_str()));
        if (!entries) return;
        // Both at the end and after a failure there is no entry.
        for (errno = 0; const dirent* entry = ::readdir(entries.get()); errno = 0) {
            places_.push_back({hash(folded(entry->d_name)), names_.size()});
            names_.append(entry->d_name) += '\0';
        }
        isWhole_ = errno == 0;
        std::ranges::sort(places_, {}, &Place::hash);
    }

    // Not one that could not be read to its end.
    bool isWhole() const { return isWhole_; }

    bool isOf(const FileState& folder) const { return state_.isOfSameFile(folder); }
    bool isComplete(const FileState& folder) const { return state_.isStill(folder); }

    std::string find(std::string_view name) const {
        const std::string wanted = folded(name);
        std::string_view found;
        for (const Place& place :
             std::ranges::equal_range(places_, hash(wanted), {}, &Place::hash)) {
            const std::string_view candidate = &names_[place.name];
            if ((found.empty() || candidate < found) && folded(candidate) == wanted)
                found = candidate;
        }
        return std::string(found);
    }

  private:
    struct Place {
        std::size_t hash;  // of the folded name
        std::size_t name;  // where it begins
    };
    static std::size_t hash(std::string_view name) { return std::hash<std::string_view>()(name); }

    const FileState state_;
    bool isWhole_ = false;
    std::string names_;  // each ended by a zero byte
    std::vector<Place> places_;
};

// The folders that were asked for last.
class FolderIndexes {
  public:
    using Entry = std::shared_ptr<const FolderIndex>;

    Entry find(const FileState& folder) {
        const std::lock_guard lock(mutex_);
        const auto index = placeOf(folder);
        return index == indexes_.end() ? nullptr : *index;
    }

    // In place of what was known of the folder.
    void add(const FileState& folder, Entry index) {
        const std::lock_guard lock(mutex_);
        if (const auto index = placeOf(folder); index != indexes_.end())
            indexes_.erase(index);
        else if (indexes_.size() == kMost)
            indexes_.pop_back();
        indexes_.push_front(std::move(index));
    }

  private:
    static constexpr std::size_t kMost = 8;

    std::deque<Entry>::iterator placeOf(const FileState& folder) {
        return std::ranges::find_if(indexes_, [&](const Entry& i) { return i->isOf(folder); });
    }

    ForkSafe<std::mutex> mutex_;
    std::deque<Entry> indexes_;
};

}  // namespace

std::string nameInFolder(const std::string& folder, std::string_view name) {
    const std::string path = folder.empty() ? "." : folder;
    struct stat info {};
    if (::stat(path.c_str(), &info) != 0) return {};
    const FileState state(info);
    FolderIndexes& indexes = madeOnce([] { return FolderIndexes(); });
    if (const auto index = indexes.find(state)) {
        // In a folder that changes all the time, a file that is still there is an answer too.
        std::string found = index->find(name);
        struct stat file {};
        if (found.empty() ? index->isComplete(state)
                          : ::lstat((folder + found).c_str(), &file) == 0)
            return found;
    }
    const auto index = std::make_shared<const FolderIndex>(path, state);
    if (index->isWhole()) indexes.add(state, index);
    return index->find(name);
}

}  // namespace platform::inline oxlayer
