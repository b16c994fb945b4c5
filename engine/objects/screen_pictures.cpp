/*
 * Keeps drawn pictures under their path, within one limit on pixels and one on the bytes of their
 * files. For sources other than a document, find passes over an entry whose file has changed since
 * keep noted its state. pixels_ must stay the sum over entries_, and a pointer from find may end
 * with the next keep.
 */
#include "engine/objects/screen_pictures.h"

#include <utility>

namespace ox {
namespace {

constexpr std::int64_t kMostKept = 16'000'000;  // pixels of 4 bytes
constexpr std::size_t kMostOfFiles = 192'000'000;

std::int64_t pixelsOf(const ScreenPictures::Drawn& drawn) {
    return std::int64_t{drawn.width} * drawn.height;
}

std::size_t fileBytes(const ScreenPictures::Drawn& drawn) {
    return drawn.file ? drawn.file->file.size() + drawn.file->picture.bits().size() : 0;
}

}  // namespace

const ScreenPictures::Drawn* ScreenPictures::find(const std::string& path) const {
    const auto entry = entries_.find(path);
    const bool isKnown =
        entry != entries_.end() &&
        (source_ == Source::kDocument || entry->second.file.isStill(platform::FileState::of(path)));
    return isKnown ? &entry->second.drawn : nullptr;
}

const ScreenPictures::Drawn& ScreenPictures::keep(const std::string& path, Drawn drawn) {
    if (const auto old = entries_.find(path); old != entries_.end()) {
        pixels_ -= pixelsOf(old->second.drawn);
        entries_.erase(old);
    }
    // All entries go at once: with 10,000,000 pixels kept, a new picture of 7,000,000 is left
    // alone.
    if (pixels_ + pixelsOf(drawn) > kMostKept) {
        entries_.clear();
        pixels_ = 0;
    }
    pixels_ += pixelsOf(drawn);
    std::size_t ofFiles = fileBytes(drawn);
    for (const auto& [other, entry] : entries_) ofFiles += fileBytes(entry.drawn);
    // Lets go of the decoded files only; the drawn bitmaps stay and still serve places of their
    // own size.
    if (ofFiles > kMostOfFiles)
        for (auto& [other, entry] : entries_) entry.drawn.file = nullptr;
    if (fileBytes(drawn) > kMostOfFiles) drawn.file = nullptr;
    Entry entry{
        source_ == Source::kDocument ? platform::FileState() : platform::FileState::of(path),
        std::move(drawn)};
    return entries_.emplace(path, std::move(entry)).first->second.drawn;
}

}  // namespace ox
