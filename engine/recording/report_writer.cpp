#include "engine/recording/report_writer.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "engine/form/cut_text.h"
#include "engine/form/error_codes.h"
#include "engine/job/report_output.h"
#include "engine/recording/byte_cursor.h"

namespace ox {

namespace {

constexpr std::size_t kMostBytes = std::numeric_limits<std::int32_t>::max();
constexpr std::size_t kMostEntries = std::numeric_limits<std::int16_t>::max();

// What an entry is found by: the character, its font and its colour.
std::string keyOf(ExternalCharEntry entry) {
    entry.isGlyph = 0;
    entry.offsetX = entry.offsetY = entry.width = entry.height = 0;
    entry.pictureSize = 0;
    return {reinterpret_cast<const char*>(&entry), sizeof entry};
}

}  // namespace

void ReportWriter::begin(std::int32_t width, std::int32_t height) {
    *this = {};
    width_ = width;
    height_ = height;
}

bool ReportWriter::addCall(ByteView call) {
    if (call.size() > kMostBytes - calls_.size()) return false;
    calls_.insert(calls_.end(), call.begin(), call.end());
    return true;
}

std::int32_t ReportWriter::addForm(std::string_view name, ByteView bytes, const FileTime&) {
    const auto found = forms_.find(name, bytes);
    return found ? *found : forms_.add(name, bytes);
}

std::string ReportWriter::addPicture(std::string_view name, ByteView bytes) {
    if (pictures_.find(name, bytes)) return std::string(name);
    const std::string free = pictures_.hasName(name) ? nextMemoryName() : std::string(name);
    return pictures_.add(free, bytes) ? free : std::string();
}

bool ReportWriter::hasExternalChar(const ExternalCharEntry& entry) const {
    return externalCharKeys_.contains(keyOf(entry));
}

void ReportWriter::addExternalChar(const ExternalCharEntry& entry, std::string_view kind,
                                   ByteView bitmap) {
    if (externalChars_.size() >= kMostEntries) return;
    const std::string name = std::string(kind) + std::to_string(externalChars_.size() + 1) + ".BMP";
    if (!pictures_.add(name, bitmap)) return;
    externalCharKeys_.emplace(keyOf(entry), externalChars_.size());
    externalChars_.push_back(entry);
    externalChars_.back().pictureSize = static_cast<std::int32_t>(bitmap.size());
}

bool ReportWriter::endPage(const PageEntry& size) {
    PageEntry entry = size;
    if (segments_.size() > 1) entry.top = segments_.back().top + segments_.back().height;
    return endSegment(entry);
}

bool ReportWriter::endSegment(PageEntry entry) {
    if (segments_.size() >= kMostEntries) return false;
    entry.offset = static_cast<std::int32_t>(segmentStart_);
    entry.length = static_cast<std::int32_t>(calls_.size() - segmentStart_);
    segmentStart_ = calls_.size();
    segments_.push_back(entry);
    return true;
}

// The first segment tells how high all pages are together, the last one the largest page.
void ReportWriter::sizeOuterSegments() {
    PageEntry& first = segments_.front();
    PageEntry& last = segments_.back();
    for (std::size_t page = 1; page + 1 < segments_.size(); ++page) {
        first.height += segments_[page].height;
        last.width = std::max(last.width, segments_[page].width);
        last.height = std::max(last.height, segments_[page].height);
    }
}

std::vector<std::uint8_t> ReportWriter::image(const ReportOutput& report) {
    sizeOuterSegments();
    const bool sameSize =
        std::all_of(segments_.begin() + 1, segments_.end() - 1, [&](const PageEntry& page) {
            return page.width == segments_[1].width && page.height == segments_[1].height;
        });
    const bool hasChars = !externalChars_.empty();

    ReportHeader header{};
    header.documentKind =
        ((sameSize ? kOneSizeFamily : kSeveralSizesFamily) + (hasChars ? 1 : 0)) * 1000 +
        kPlainForm;
    header.paperWidth = width_;
    header.paperHeight = height_;
    const auto count = [](std::size_t size) { return static_cast<std::int16_t>(size); };
    const auto length = [](std::size_t size) { return static_cast<std::int32_t>(size); };
    header.formNamesLength = length(forms_.names().size());
    header.pictureNamesLength = length(pictures_.names().size());
    header.formCount = count(forms_.entries().size());
    header.formBytesLength = length(forms_.bytes().size());
    header.pictureCount = count(pictures_.entries().size());
    header.pictureBytesLength = length(pictures_.bytes().size());
    header.pageEntryCount = count(segments_.size());
    header.callBytesLength = length(calls_.size());
    for (std::size_t i = 0; i < kDocumentKeys; ++i) storeText(header.keys[i], report.keys[i]);
    header.externalCharCount = count(externalChars_.size());
    header.externalCharBytes = length(bytesOf(externalChars_).size());
    header.externalCharUnits = 1440;

    const ByteView parts[] = {bytesOf(header).first(hasChars ? sizeof header : kShortHeader),
                              bytesOf(forms_.entries()),
                              bytesOf(pictures_.entries()),
                              bytesOf(segments_),
                              bytesOf(externalChars_),
                              bytesOf(forms_.names()),
                              bytesOf(pictures_.names()),
                              forms_.bytes(),
                              pictures_.bytes(),
                              calls_};
    std::size_t size = 0;
    for (const ByteView part : parts) size += part.size();
    std::vector<std::uint8_t> image;
    if (size > kMostBytes) return image;
    image.reserve(size);
    for (const ByteView part : parts) image.insert(image.end(), part.begin(), part.end());
    return image;
}

std::int32_t ReportWriter::finish(ReportOutput& report) {
    report.document.clear();
    std::vector<std::uint8_t> plain;
    if (endSegment({})) plain = image(report);
    begin(width_, height_);
    if (plain.empty()) return kRecordingFailed;
    std::int32_t kind = 0;
    std::memcpy(&kind, plain.data(), sizeof kind);
    report.document = storedForm(kind - kPlainForm + kStoredForm, plain);
    return report.document.empty() ? kRecordingFailed : kOk;
}

}  // namespace ox
