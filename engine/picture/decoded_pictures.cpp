/*
 * Finds a decoded picture by the content of its file and the decoder used, or else decodes it and
 * keeps it for the next caller. Decoding runs between find() and add(), outside their lock, so two
 * threads may decode and add the same file at once, which costs time and room only. Entries are
 * shared pointers: one that leaves the list lives on with those who still hold it.
 */
#include "engine/picture/decoded_pictures.h"

#include <algorithm>
#include <deque>
#include <mutex>

#include "platform/fork_safe.h"

namespace ox {

namespace {

class KeptPictures {
  public:
    using Entry = std::shared_ptr<const DecodedPicture>;

    Entry find(std::span<const std::uint8_t> file, PictureDecoder decode) {
        const std::lock_guard lock(mutex_);
        const auto found = std::ranges::find_if(kept_, [&](const Kept& kept) {
            return kept.decode == decode && std::ranges::equal(kept.entry->file, file);
        });
        if (found == kept_.end()) return nullptr;
        // Those before the found one move back a place, so the order of last use holds. `found`
        // may now point at another entry, hence front().
        std::rotate(kept_.begin(), found, found + 1);
        return kept_.front().entry;
    }

    void add(Entry entry, PictureDecoder decode) {
        // Compressed for a PDF or in one piece for a printer it is there once more.
        const std::size_t bytes = entry->file.size() + 2 * entry->picture.bits().size() +
                                  entry->picture.jpeg().scans.size();
        if (bytes > kMostBytes) return;
        const std::lock_guard lock(mutex_);
        bytes_ += bytes;
        kept_.push_front({std::move(entry), decode, bytes});
        // The new entry stands in front and fits by itself, so the loop ends before reaching it.
        while (bytes_ > kMostBytes || kept_.size() > kMostPictures) {
            bytes_ -= kept_.back().bytes;
            kept_.pop_back();
        }
    }

  private:
    // A scanned sheet behind every page, or a photograph of 12 megapixels, takes 60 to 90 MB of it.
    static constexpr std::size_t kMostBytes = std::size_t{128} << 20;
    static constexpr std::size_t kMostPictures = 64;

    struct Kept {
        Entry entry;
        PictureDecoder decode;
        // As counted on adding, so that bytes_ stays the sum over the list.
        std::size_t bytes;
    };
    platform::ForkSafe<std::mutex> mutex_;
    std::deque<Kept> kept_;  // the last one used first
    std::size_t bytes_ = 0;
};

KeptPictures& pictures() {
    return platform::madeOnce([] { return KeptPictures(); });
}

}  // namespace

std::span<const std::uint8_t> DecodedPicture::whole() const {
    wholeOnce_([this] {
        const platform::JpegData jpeg = data();
        whole_.reserve(jpeg.head.size() + jpeg.scans.size());
        for (const auto part : {jpeg.head, jpeg.scans})
            whole_.insert(whole_.end(), part.begin(), part.end());
    });
    return whole_;
}

DecodedPicture::Pixels DecodedPicture::pixels(int width, int height) const {
    const PictureSize all = picture.size();
    // Rounds down: an eighth of 1000 pixels is 125, so a width of 126 takes a quarter, 250. Where
    // no share suffices, the full size is taken.
    const auto suffices = [&](int share) {
        return all.width / share >= width && all.height / share >= height;
    };
    const PictureDecoder decode = suffices(8)   ? decodeJpegPart<8>
                                  : suffices(4) ? decodeJpegPart<4>
                                  : suffices(2) ? decodeJpegPart<2>
                                                : decodeJpegPart<1>;
    DecodeResult result;
    const auto decoded = decodedPicture(file, decode, result);
    if (!decoded) throw std::bad_alloc();  // nothing else can be wrong with it
    // The second pointer aims at the bits but shares ownership of the entry, so they outlast its
    // place in the list.
    return {decoded->picture.info(), {decoded, decoded->picture.bits().data()}};
}

std::shared_ptr<const DecodedPicture> decodedPicture(std::vector<std::uint8_t>&& file,
                                                     PictureDecoder decode, DecodeResult& result) {
    result = DecodeResult::kOk;
    if (auto known = pictures().find(file, decode)) return known;
    auto made = std::make_shared<DecodedPicture>();
    // Moved before decoding, as the picture may point into the file it is kept with.
    made->file = std::move(file);
    result = decode(made->file, made->picture);
    if (result != DecodeResult::kOk) return nullptr;
    pictures().add(made, decode);
    return made;
}

std::shared_ptr<const DecodedPicture> decodedPicture(std::span<const std::uint8_t> file,
                                                     PictureDecoder decode, DecodeResult& result) {
    result = DecodeResult::kOk;
    if (auto known = pictures().find(file, decode)) return known;
    // Copied only after a miss. The temporary selects the other overload, which searches once
    // more.
    return decodedPicture(std::vector(file.begin(), file.end()), decode, result);
}

}  // namespace ox
