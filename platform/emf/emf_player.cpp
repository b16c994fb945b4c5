#include "platform/emf/emf_player.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <tuple>
#include <utility>
#include <vector>

#include "platform/draw/raster_canvas.h"
#include "platform/emf/emf_playback.h"
#include "platform/rect.h"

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

// Whether its figures invert colours that lie under them, as gradients do that are cut to a shape.
bool invertsColours(std::span<const std::uint8_t> data, const emf::HeaderRecord& header) {
    bool inverts = false;
    forEachRecord(data, header, [&](const Record& record) {
        const std::int32_t mode = record.type() == Emr::SetRop2 ? record.number(8) : 0;
        inverts = inverts || mode == R2_XORPEN || mode == R2_NOTXORPEN;
    });
    return inverts;
}

// Nobody can invert colours on paper. So `draw` draws into a picture, which goes there as a whole;
// where it stays white the page shows. False without memory for it.
bool drawBesidePaper(DeviceContext& paper, const RECT& rectangle,
                     const std::function<void(HDC, const RECT&)>& draw) {
    const int edge = paper.device.dpiX / 25;  // thick lines reach beyond the frame
    const RECT visible = grown({0, 0, paper.device.width, paper.device.height}, edge);
    const RECT box = intersection(grown(ordered(rectangle), edge), visible);
    if (isEmpty(box)) return true;
    const auto pixels = PixelBuffer::create(widthOf(box), heightOf(box), false);
    if (!pixels) return false;
    const PixelView& view = pixels->view;
    for (int y = 0; y < view.height; ++y) std::fill_n(view.row(y), view.width, 0xFFFFFF);
    struct PictureDc {
        const HDC dc;
        ~PictureDc() { DeleteDC(dc); }
    } const picture{openDc(std::make_unique<RasterCanvas>(pixels), paper.device)};
    if (!picture.dc) return false;
    draw(picture.dc, moved(rectangle, {-box.left, -box.top}));
    Image image;
    image.source = view;
    image.part = view.box();
    image.dest = box;
    image.rop = SRCAND;
    return paper.canvas->image(paper.state, image);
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
    const bool precise =
        header.size >= sizeof header && header.micrometers.cx > 0 && header.micrometers.cy > 0;
    if (!precise)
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
    const auto drawOn = [&](HDC to, const RECT& place) {
        const SavedState before(findDc(to));
        emf::Playback player(to, *header, place, playedText);
        forEachRecord(data, *header, [&](const Record& record) { player.play(record); });
    };
    constexpr int kPrinter = 2;
    const bool isPaper =
        context->device.technology == kPrinter && context->canvas->paintedPixels().width == 0;
    if (!isPaper || !invertsColours(data, *header) || !drawBesidePaper(*context, rectangle, drawOn))
        drawOn(dc, rectangle);
    return true;
}

}  // namespace platform::inline oxlayer
