#include "platform/emf/emf_player.h"

#include <tuple>
#include <utility>
#include <vector>

#include "platform/emf/emf_playback.h"
#include "platform/emf/inverted_parts.h"

namespace platform::inline oxlayer {

using emf::Record;
using emf::Transform;

namespace {

// The state of a context as it is now, put back at the end.
class SavedState {
  public:
    explicit SavedState(std::shared_ptr<DeviceContext> dc)
        : dc_(std::move(dc)),
          state_(this->dc_->state),
          path_(std::exchange(this->dc_->path, {})),
          open_(std::exchange(this->dc_->pathOpen, false)),
          ready_(std::exchange(this->dc_->pathReady, false)) {}
    ~SavedState() {
        dc_->state = std::move(state_);
        dc_->path = std::move(path_);
        dc_->pathOpen = open_;
        dc_->pathReady = ready_;
    }

  private:
    const std::shared_ptr<DeviceContext> dc_;
    DcState state_;
    Outline path_;
    const bool open_;
    const bool ready_;
};

// Up to the record that ends the picture; false when there is none.
template <typename Use>
bool forEachRecord(std::span<const std::uint8_t> data, const emf::HeaderRecord& header, Use&& use) {
    for (std::size_t at = header.size; at + 8 <= data.size();) {
        const Record head(data.subspan(at));
        const auto size = head.at<std::uint32_t>(4);
        if (size < 8 || size > data.size() - at) return false;
        if (head.type() == Emr::Eof) return true;
        use(Record(data.subspan(at, size)));
        at += size;
    }
    return false;
}

// Whether it has parts that cannot be drawn there as they are.
bool needsPainting(const DeviceContext& target, std::span<const std::uint8_t> data,
                   const emf::HeaderRecord& header) {
    constexpr int kPrinter = 2;
    if (target.device.technology != kPrinter || target.canvas->paintedPixels().width != 0)
        return false;
    bool inverts = false;
    forEachRecord(data, header, [&](const Record& record) {
        inverts = inverts || emf::InvertedParts::areIn(record);
    });
    return inverts;
}

}  // namespace

std::optional<emf::HeaderRecord> emfHeader(std::span<const std::uint8_t> data) {
    const Record record(data);
    auto header = record.at<emf::HeaderRecord>(0);
    if (data.size() < sizeof header) {
        // A short old header at the end of the data: a picture without records.
        std::vector<std::uint8_t> padded(data.begin(), data.end());
        padded.resize(sizeof header);
        std::memcpy(static_cast<void*>(&header), padded.data(), sizeof header);
    }
    if (data.size() < emf::kOldHeaderSize || header.type != Emr::Header ||
        header.signature != emf::kSignature || header.size < emf::kOldHeaderSize ||
        header.size > data.size())
        return std::nullopt;
    // Behind a short old header stands the description, where there is one.
    const bool isLong = header.size >= sizeof header && (header.descriptionLength == 0 ||
                                                         header.descriptionOffset >= sizeof header);
    if (!isLong || header.micrometers.cx <= 0 || header.micrometers.cy <= 0)
        header.micrometers = {Transform::rounded(header.millimeters.cx * 1000.0),
                              Transform::rounded(header.millimeters.cy * 1000.0)};
    if (header.device.cx <= 0 || header.device.cy <= 0 || header.micrometers.cx <= 0 ||
        header.micrometers.cy <= 0) {
        header.device = {96, 96};
        header.micrometers = {25400, 25400};
    }
    return header;
}

bool isWholeEmf(std::span<const std::uint8_t> data) {
    const auto header = emfHeader(data);
    return header && forEachRecord(data, *header, [](const Record&) {});
}

bool playEmf(HDC dc, std::span<const std::uint8_t> data, const RECT& rectangle,
             const PlayedText& playedText) {
    auto header = emfHeader(data);
    const auto context = findDc(dc);
    if (!header || !context) return false;
    // A frame without size says nothing; the drawing's own bounds take its place.
    if (header->frame.left >= header->frame.right || header->frame.top >= header->frame.bottom) {
        const auto hundredths = [](std::int64_t pixel, int pixels, int micrometers) {
            return Transform::rounded(double(pixel) * micrometers / 10 / pixels);
        };
        const emf::RectL& box = header->bounds;
        const auto& [device, size] = std::tie(header->device, header->micrometers);
        header->frame = {hundredths(box.left, device.cx, size.cx),
                         hundredths(box.top, device.cy, size.cy),
                         hundredths(box.right + std::int64_t{1}, device.cx, size.cx),
                         hundredths(box.bottom + std::int64_t{1}, device.cy, size.cy)};
        if (header->frame.left >= header->frame.right || header->frame.top >= header->frame.bottom)
            return true;
    }
    const SavedState before(context);
    std::optional<emf::InvertedParts> inverted;
    if (needsPainting(*context, data, *header)) inverted.emplace(*context, *header, rectangle);
    emf::Playback player(dc, *header, rectangle, playedText);
    forEachRecord(data, *header, [&](const Record& record) {
        if (inverted) inverted->play(record);
        player.play(record);
    });
    if (inverted) inverted->finish();
    return true;
}

}  // namespace platform::inline oxlayer
