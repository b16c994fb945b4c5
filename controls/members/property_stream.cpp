/*
 * Turns a list of numbers and texts into bytes and back. The writer picks the type by the variant:
 * a QString goes out as text, anything else through toInt(). The reader takes the values in the
 * order written and gives either the full list or nothing, so a caller never gets half a set. The
 * values carry no names, so both sides must agree on order and count.
 */
#include "controls/members/property_stream.h"

#include <bit>
#include <cstdint>

#include <QDataStream>
#include <QIODevice>

namespace ox::controls {

namespace {

static_assert(std::endian::native == std::endian::little);  // texts are copied as they lie

constexpr std::uint32_t kVersion = 0x900;
constexpr std::uint16_t kNumber = 3;
constexpr std::uint16_t kText = 8;
constexpr std::uint32_t kUnit = sizeof(char16_t);

// Behind the type: the bytes with the final zero, none for a null text, and the text itself.
bool readText(QDataStream& in, QString& text) {
    std::uint32_t bytes = 0;
    in >> bytes;
    // Checked before resize(), so that a damaged length cannot ask for more memory than the stream
    // has bytes.
    if (in.status() != QDataStream::Ok || bytes % kUnit != 0 ||
        bytes > in.device()->bytesAvailable())
        return false;
    // A null text stays null; 0 / 2 - 1 below would wrap.
    if (bytes == 0) return true;
    text.resize(bytes / kUnit - 1);
    const int textBytes = static_cast<int>(bytes - kUnit);
    return in.readRawData(reinterpret_cast<char*>(text.data()), textBytes) == textBytes &&
           in.skipRawData(kUnit) == kUnit;
}

}  // namespace

QByteArray writePropertyStream(const QVariantList& values) {
    QByteArray stream;
    QDataStream out(&stream, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    out << kVersion;
    for (const QVariant& value : values) {
        if (value.typeId() != QMetaType::QString) {
            out << kNumber << static_cast<std::int32_t>(value.toInt());
            continue;
        }
        const QString text = value.toString();
        // "AB" gives (2 + 1) * 2 = 6 bytes, an empty text 2, a null one 0.
        const auto bytes = text.isNull() ? 0 : static_cast<std::uint32_t>(text.size() + 1) * kUnit;
        out << kText << bytes;
        out.writeRawData(reinterpret_cast<const char*>(text.utf16()), static_cast<int>(bytes));
    }
    return stream;
}

std::optional<QVariantList> readPropertyStream(const QByteArray& stream, qsizetype count) {
    QDataStream in(stream);
    in.setByteOrder(QDataStream::LittleEndian);
    std::uint32_t version = 0;
    in >> version;
    if (in.status() != QDataStream::Ok || version > kVersion) return std::nullopt;

    QVariantList values;
    while (values.size() < count) {
        std::uint16_t type = 0;
        in >> type;
        if (type == kNumber) {
            std::int32_t number = 0;
            in >> number;
            values.append(number);
        } else if (QString text; type == kText && readText(in, text)) {
            values.append(text);
        } else {
            return std::nullopt;
        }
        // A number cut short was appended as 0; here the whole list is dropped.
        if (in.status() != QDataStream::Ok) return std::nullopt;
    }
    return values;
}

}  // namespace ox::controls
