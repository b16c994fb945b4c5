#include "engine/pdf/pdf_images.h"

#include <cstdlib>
#include <functional>
#include <span>
#include <utility>

namespace ox {
namespace {

constexpr std::uint32_t kSrcAnd = 0x008800C6;

// Two pictures under one name are told apart by a hash of 64 bits: a logo comes on every page, and
// comparing it must cost next to nothing.
std::string keyOf(std::string_view name, const Dib& dib, std::uint32_t rasterOperation) {
    const auto hash = [](std::span<const std::uint8_t> bytes) {
        return std::hash<std::string_view>()(
            {reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    };
    std::string key;
    put(key, rasterOperation, ' ', dib.width, ' ', dib.height, ' ', dib.bitCount, ' ',
        dib.compression, ' ', hash(dib.palette), ' ', hash(dib.bits), ' ', hash(dib.opaque), ' ',
        name);
    return key;
}

}  // namespace

int PdfImages::store(std::string_view name, const Dib& dib, std::uint32_t rasterOperation) {
    std::string key = keyOf(name, dib, rasterOperation);
    if (const auto found = numbers_.find(key); found != numbers_.end()) return found->second;
    const auto samples = samplesOf(dib);
    if (!samples) return 0;
    return numbers_[std::move(key)] = write(dib, *samples, rasterOperation);
}

int PdfImages::writeMask(const Dib& dib) {
    const int number = objects_.add();
    std::string entries;
    put(entries, "/Type /XObject\r\n/Subtype /Image\r\n/Width ", dib.width, "\r\n/Height ",
        std::abs(dib.height), "\r\n/ImageMask true\r\n/BitsPerComponent 1\r\n/Decode [1 0]\r\n");
    objects_.writeDeflated(number, entries, opaqueRows(dib));
    return number;
}

int PdfImages::write(const Dib& dib, const Samples& samples, std::uint32_t rasterOperation) {
    const int number = objects_.add();
    std::string entries;
    put(entries, "/Type /XObject\r\n/Subtype /Image\r\n/Width ", dib.width, "\r\n/Height ",
        std::abs(dib.height), "\r\n/ColorSpace ", samples.grey ? "/DeviceGray" : "/DeviceRGB",
        "\r\n");
    // Combined by AND, white leaves what lies below it: the mask hides it.
    if (!dib.opaque.empty())
        put(entries, "/Mask ", writeMask(dib), " 0 R\r\n");
    else if (rasterOperation == kSrcAnd)
        put(entries, samples.grey ? "/Mask [255 255]\r\n" : "/Mask [255 255 255 255 255 255]\r\n");
    put(entries, "/BitsPerComponent 8\r\n");

    // Deflate would only make so few bytes longer.
    if (samples.bytes.size() > 9) {
        objects_.writeDeflated(number, entries, samples.bytes);
    } else {
        put(entries, "/Filter /ASCII85Decode\r\n");
        objects_.writeStream(number, entries, ascii85(samples.bytes));
    }
    return number;
}

std::string ascii85(std::string_view bytes) {
    std::string text;
    for (std::size_t at = 0; at < bytes.size(); at += 4) {
        const std::string_view group = bytes.substr(at, 4);
        std::uint32_t value = 0;
        for (std::size_t i = 0; i < 4; ++i)
            value = value << 8 | (i < group.size() ? static_cast<std::uint8_t>(group[i]) : 0);
        if (value == 0 && group.size() == 4) {
            text.push_back('z');
            continue;
        }
        char digits[5];
        for (int i = 4; i >= 0; --i, value /= 85) digits[i] = static_cast<char>('!' + value % 85);
        text.append(digits, group.size() + 1);
    }
    return text.append("~>");
}

}  // namespace ox
