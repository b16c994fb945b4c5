#include "platform/pdf/finished_bytes.h"

#include <algorithm>
#include <utility>

namespace platform::inline oxlayer {

void FinishedBytes::clear() {
    *this = {};
}

std::string& FinishedBytes::end(std::size_t room) {
    if (!blocks_.empty() && !blocks_.back().owner && blocks_.back().own.size() + room <= kBlock)
        return blocks_.back().own;
    // Only a short document's block has to grow.
    const std::size_t reserved = size() > 0 ? std::max(room, kBlock) : room;
    endBlock();
    std::string& block = blocks_.emplace_back().own;
    block.reserve(reserved);
    return block;
}

void FinishedBytes::add(std::string_view bytes, std::shared_ptr<const void> owner) {
    endBlock();
    blocks_.push_back({{}, bytes, std::move(owner)});
}

void FinishedBytes::endBlock() {
    if (!blocks_.empty()) full_ += blocks_.back().bytes().size();
    if (full_ > mostInMemory_) moveToFile();
}

std::uint64_t FinishedBytes::size() const {
    return inFile_ + full_ + (blocks_.empty() ? 0 : blocks_.back().bytes().size());
}

// Where no file can be made or it takes no more, all stays in memory until there is twice as much.
void FinishedBytes::moveToFile() {
    if (!file_) file_ = createNamelessFile();
    const bool written = file_ && file_.seek(static_cast<std::int64_t>(inFile_)) &&
                         std::ranges::all_of(blocks_, [this](const Block& block) {
                             const std::string_view bytes = block.bytes();
                             return file_.write(bytes.data(), bytes.size()) == bytes.size();
                         });
    if (!written) {
        mostInMemory_ = 2 * full_;
        return;
    }
    inFile_ += full_;
    full_ = 0;
    blocks_.clear();
    mostInMemory_ = kMostInMemory;
}

bool FinishedBytes::read(const std::function<bool(std::string_view)>& sink) const {
    if (inFile_ > 0 && !file_.seek(0)) return false;
    std::string piece(std::min<std::uint64_t>(inFile_, kBlock), '\0');
    for (std::uint64_t rest = inFile_; rest > 0; rest -= piece.size()) {
        piece.resize(std::min<std::uint64_t>(rest, piece.size()));
        if (file_.read(piece.data(), piece.size()) != piece.size() || !sink(piece)) return false;
    }
    return std::ranges::all_of(blocks_, sink, &Block::bytes);
}

}  // namespace platform::inline oxlayer
