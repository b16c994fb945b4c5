/*
 * Builds each object of a document as a string of its own, so several can be open at once and be
 * filled in turn. add() opens an object, and close() ends it and must come last; write() and the
 * stream methods close it themselves.
 */
#include "engine/pdf/pdf_objects.h"

#include <utility>

namespace ox {

void PdfObjects::reset(PdfSecurity newSecurity) {
    objects_.clear();
    documentSecurity_ = std::move(newSecurity);
}

int PdfObjects::add() {
    objects_.emplace_back();
    append(count(), count(), " 0 obj\r\n");
    return count();
}

void PdfObjects::close(int number) {
    append(number, "endobj\r\n\r\n");
    bytes(number).shrink_to_fit();
}

void PdfObjects::writeDeflated(int number, std::string_view entries, std::string_view data) {
    std::string withFilter(entries);
    withFilter.append(kDeflated);
    // Compressed first and encrypted afterwards in writeStream, as encrypted bytes would hardly
    // shrink.
    writeStream(number, withFilter, deflater_.compress(data));
}

void PdfObjects::writeStream(int number, std::string_view entries, std::string_view data) {
    std::string& object = bytes(number);
    object.reserve(object.size() + entries.size() + data.size() + 80);
    put(object, "<<\r\n", entries, "/Length ", data.size(), "\r\n>>\r\nstream\r\n");
    const std::size_t start = object.size();
    object.append(data);
    // Encrypts in place and just the data: the dictionary stays readable, and the length written
    // above still holds.
    if (documentSecurity_.active())
        documentSecurity_.encrypt(number, {object.data() + start, data.size()});
    object.append("\r\nendstream\r\n");
    close(number);
}

std::string PdfObjects::text(int number, std::string_view bytes) const {
    if (!documentSecurity_.active()) return '(' + std::string(bytes) + ')';
    std::string encrypted(bytes);
    documentSecurity_.encrypt(number, encrypted);
    return '<' + hexDigits(encrypted) + '>';
}

std::string PdfObjects::text(int number, std::u16string_view utf16) const {
    // The byte order mark tells readers that UTF-16 follows, high byte first: "A" becomes FE FF 00
    // 41.
    std::string bytes("\xFE\xFF");
    for (const char16_t unit : utf16) {
        bytes.push_back(static_cast<char>(unit >> 8));
        bytes.push_back(static_cast<char>(unit));
    }
    if (documentSecurity_.active()) documentSecurity_.encrypt(number, bytes);
    return '<' + hexDigits(bytes) + '>';
}

}  // namespace ox
