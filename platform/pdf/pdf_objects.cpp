/*
 * Builds the bytes of a PDF file object by object and notes the offset of each for the
 * cross-reference table. A number comes from add, its object from write or writeStream, and
 * directory lists the places at the end. Offsets count from the header on, also after giveAway has
 * passed the bytes on and dropped them.
 */
#include "platform/pdf/pdf_objects.h"

#include <algorithm>
#include <ctime>
#include <utility>

#include "platform/kernel.h"

namespace platform::inline oxlayer {

std::string pdfDate() {
    const std::tm local = localTime(std::time(nullptr)).value_or(std::tm{});
    char text[32];
    return {text, std::strftime(text, sizeof text, "D:%Y%m%d%H%M%S", &local)};
}

void PdfObjects::reset(PdfSecurity newSecurity) {
    places_.clear();
    given_ = 0;
    bytes_.clear();
    bytes_.end() = "%PDF-1.4\r\n\r\n";
    documentSecurity_ = std::move(newSecurity);
}

int PdfObjects::add() {
    // 0 marks a number that is not written yet. No object can stand there, as the header does, and
    // directory lists such a number as free.
    places_.push_back(0);
    return count();
}

std::string& PdfObjects::begin(int number) {
    std::string& out = bytes_.end();
    // Noted before the object's first byte is added, as the table must point at its number.
    places_[static_cast<std::size_t>(number) - 1] = size();
    put(out, number, " 0 obj\r\n");
    return out;
}

bool PdfObjects::giveAway(const std::function<bool(std::string_view)>& sink) {
    // When the sink fails, the bytes stay and given_ does not move, so the offsets still hold.
    if (!bytes_.read(sink)) return false;
    given_ += bytes_.size();
    bytes_.clear();
    return true;
}

std::string PdfObjects::directory() const {
    const std::size_t entries = places_.size() + 1;
    std::string text;
    text.reserve(entries * 20 + 400);
    put(text, "xref\r\n0 ", entries, "\r\n0000000000 65535 f\r\n");
    for (const std::uint64_t place : places_) {
        std::string digits;
        put(digits, place);
        // An entry takes exactly 20 bytes, since readers reach it by its number: place 4711 gets
        // six zeros in front.
        text.append(10 - std::min<std::size_t>(digits.size(), 10), '0');
        put(text, digits, place == 0 ? " 65535 f\r\n" : " 00000 n\r\n");
    }
    return text.append("trailer\r\n");
}

void PdfObjects::writeDeflated(int number, std::string_view entries, std::string_view data) {
    std::string withFilter(entries);
    withFilter.append(kDeflated);
    writeStream(number, withFilter, deflater_.compress(data));
}

void PdfObjects::writeStream(int number, std::string_view entries, std::string_view data,
                             std::shared_ptr<const void> owner, std::string_view head) {
    constexpr std::size_t kLong = 1 << 16;
    // Encryption changes the bytes in place, so it needs a copy even of data that has an owner.
    const bool isCopied = !owner || data.size() < kLong || documentSecurity_.active();
    const std::size_t length = head.size() + data.size();
    std::string& out = begin(number);
    put(out, "<<\r\n", entries, "/Length ", length, "\r\n>>\r\nstream\r\n");
    const std::size_t start = out.size();
    out.append(head);
    if (!isCopied) {
        bytes_.add(data, std::move(owner));
        put(bytes_.end(), "\r\nendstream\r\n", kEnd);
        return;
    }
    out.append(data);
    // Head and data are encrypted as one run. Their length does not change, so the /Length written
    // above still holds.
    if (documentSecurity_.active()) documentSecurity_.encrypt(number, {out.data() + start, length});
    put(out, "\r\nendstream\r\n", kEnd);
}

std::string PdfObjects::text(int number, std::string_view bytes) const {
    if (!documentSecurity_.active()) return '(' + std::string(bytes) + ')';
    std::string encrypted(bytes);
    documentSecurity_.encrypt(number, encrypted);
    // Encrypted bytes can take any value, brackets included, so they are written as hex digits.
    return '<' + hexDigits(encrypted) + '>';
}

std::string PdfObjects::text(int number, std::u16string_view utf16) const {
    // The mark of big-endian UTF-16: "A" becomes <FEFF0041> when nothing is encrypted.
    std::string bytes("\xFE\xFF");
    for (const char16_t unit : utf16) {
        bytes.push_back(static_cast<char>(unit >> 8));
        bytes.push_back(static_cast<char>(unit));
    }
    if (documentSecurity_.active()) documentSecurity_.encrypt(number, bytes);
    return '<' + hexDigits(bytes) + '>';
}

}  // namespace platform::inline oxlayer
