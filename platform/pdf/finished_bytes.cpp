#include "platform/pdf/finished_bytes.h"

#include <algorithm>
#include <utility>

namespace platform::inline oxlayer {

void FinishedBytes::clear() {
    *this = {};
}

std::string& FinishedBytes::end() {
    if (own_.size() + sharedSize_ > mostInMemory_) moveToFile();
    // Only what is written of it costs memory. In one piece the allocator keeps it for the next
    // document, which then need not touch it for the first time.
    own_.reserve(kMostInMemory);
    return own_;
}

void FinishedBytes::add(std::string_view bytes, std::shared_ptr<const void> owner) {
    shared_.push_back({own_.size(), bytes, std::move(owner)});
    sharedSize_ += bytes.size();
}

// Where no file can be made or it takes no more, all stays in memory until there is twice as much.
void FinishedBytes::moveToFile() {
    if (!file_) file_ = createNamelessFile();
    const std::uint64_t size = own_.size() + sharedSize_;
    const bool written = file_ && file_.seek(static_cast<std::int64_t>(inFile_)) &&
                         readMemory([this](std::string_view bytes) {
                             return file_.write(bytes.data(), bytes.size()) == bytes.size();
                         });
    if (!written) {
        mostInMemory_ = 2 * size;
        return;
    }
    inFile_ += size;
    own_.clear();
    shared_.clear();
    sharedSize_ = 0;
    mostInMemory_ = kMostInMemory;
}

bool FinishedBytes::readMemory(const std::function<bool(std::string_view)>& sink) const {
    const std::string_view own = own_;
    std::size_t read = 0;
    for (const Shared& shared : shared_) {
        if (!sink(own.substr(read, shared.place - read)) || !sink(shared.bytes)) return false;
        read = shared.place;
    }
    return sink(own.substr(read));
}

bool FinishedBytes::read(const std::function<bool(std::string_view)>& sink) const {
    constexpr std::uint64_t kPiece = 1 << 16;
    if (inFile_ > 0 && !file_.seek(0)) return false;
    std::string piece(std::min(inFile_, kPiece), '\0');
    for (std::uint64_t rest = inFile_; rest > 0; rest -= piece.size()) {
        piece.resize(std::min<std::uint64_t>(rest, piece.size()));
        if (file_.read(piece.data(), piece.size()) != piece.size() || !sink(piece)) return false;
    }
    return readMemory(sink);
}

}  // namespace platform::inline oxlayer
