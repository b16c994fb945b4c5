/*
 * Derives the file key and the password entries from the passwords, then encrypts strings and
 * streams with a key for each object. The constructor's order is fixed: the owner entry goes into
 * the file key, and the file key makes the user entry. The permissions and the document's id are
 * hashed into the key as well, so what is written of them must match what was hashed. An empty
 * file key means that nothing is encrypted.
 */
#include "platform/pdf/pdf_security.h"

#include <algorithm>

#include "platform/pdf/put.h"
#include "platform/pdf/rc4.h"

namespace platform::inline oxlayer {
namespace {

// What fills up a password to 32 bytes, and stands for an empty one.
constexpr std::string_view kPadding(
    "\x28\xBF\x4E\x5E\x4E\x75\x8A\x41\x64\x00\x4E\x56\xFF\xFA\x01\x08"
    "\x2E\x2E\x00\xB6\xD0\x68\x3E\x80\x2F\x0C\xA9\xFE\x64\x53\x69\x7A",
    32);

std::string padded(std::string_view password) {
    // Longer passwords are cut at 32 bytes. One of three bytes gets the first 29 of the padding.
    std::string text(password.substr(0, 32));
    return text.append(kPadding.substr(0, 32 - text.size()));
}

Md5Digest md5(std::string_view bytes) {
    Md5 sum;
    sum.update(bytes);
    return sum.finish();
}

// Revision 3 hardens a key by 50 further rounds.
std::string keyFrom(Md5Digest digest, std::size_t length, int revision) {
    // Each round hashes just the bytes that will be the key, not the whole digest when the key is
    // shorter.
    if (revision == 3)
        for (int i = 0; i < 50; ++i) digest = md5(bytesOf(digest, length));
    return std::string(bytesOf(digest, length));
}

// Revision 3 encrypts 20 times, each time with the key's bytes changed by the round's number.
void encryptEntry(std::string& bytes, const std::string& key, int revision) {
    // Round 0 leaves the key as it is, so the single round of revision 2 uses the plain key.
    for (int round = 0; round < (revision == 3 ? 20 : 1); ++round) {
        std::string roundKey = key;
        for (char& byte : roundKey) byte = static_cast<char>(byte ^ round);
        rc4(roundKey, bytes);
    }
}

}  // namespace

PdfSecurity::PdfSecurity(const PdfProtection& protection, std::string_view identity)
    : revision_(protection.revision == 2 ? 2 : 3) {
    // Leaves fileKey_ empty, which active() reports.
    if (!protection.active()) return;

    documentId_ = md5(identity);
    // All bits but the lowest six. The four rights add 4, 8, 16 and 32: printing alone gives -60,
    // all four give -4.
    permissions_ = -64;
    for (int i = 0; i < 4; ++i)
        if (protection.permitted[static_cast<std::size_t>(i)]) permissions_ |= 4 << i;

    // Without an owner password the user's takes its place: else anyone could open the document as
    // its owner with an empty one.
    const std::size_t keyLength = revision_ == 2 ? 5 : 16;
    const std::string user = padded(protection.userPassword);
    const std::string owner =
        protection.ownerPassword.empty() ? user : padded(protection.ownerPassword);
    ownerEntry_ = user;
    // The user's padded password is encrypted with a key from the owner's, so whoever knows the
    // owner password can get back the user's and with it the file key.
    encryptEntry(ownerEntry_, keyFrom(md5(owner), keyLength, revision_), revision_);

    Md5 sum;
    sum.update(user);
    sum.update(ownerEntry_);
    const auto bits = static_cast<std::uint32_t>(permissions_);
    // Lowest byte first, whatever the machine's order: -4 goes in as FC FF FF FF.
    for (int shift = 0; shift < 32; shift += 8) {
        const char byte = static_cast<char>(bits >> shift);
        sum.update({&byte, 1});
    }
    sum.update(bytesOf(documentId_));
    fileKey_ = keyFrom(sum.finish(), keyLength, revision_);

    if (revision_ == 2) {
        userEntry_ = kPadding;
        encryptEntry(userEntry_, fileKey_, revision_);
    } else {
        userEntry_ = bytesOf(md5(std::string(kPadding).append(bytesOf(documentId_))));
        encryptEntry(userEntry_, fileKey_, revision_);
        // The digest fills 16 bytes; zeros bring the entry to its fixed length after the
        // encryption.
        userEntry_.resize(32);
    }
}

void PdfSecurity::encrypt(int objectNumber, std::span<char> bytes) const {
    std::string key = fileKey_;
    // The lower three bytes of the number, lowest first. With the generation, a file key of 5
    // bytes grows to 10 and one of 16 to 21, of which the digest can give 16.
    for (int shift = 0; shift < 24; shift += 8)
        key.push_back(static_cast<char>(objectNumber >> shift));
    key.append(2, '\0');  // the generation
    const Md5Digest digest = md5(key);
    rc4(bytesOf(digest, std::min<std::size_t>(key.size(), 16)), bytes);
}

std::string PdfSecurity::dictionary() const {
    std::string text;
    // Written as hex directly and not through PdfObjects::text: readers need these entries before
    // they have a key.
    put(text, "<<\r\n/O <", hexDigits(ownerEntry_), ">\r\n/U <", hexDigits(userEntry_), ">\r\n",
        revision_ == 2 ? "/Filter /Standard\r\n/V 1\r\n/R 2\r\n"
                       : "/Filter /Standard\r\n/V 2\r\n/R 3\r\n/Length 128\r\n",
        "/P ", permissions_, "\n>>\r\n");
    return text;
}

std::string PdfSecurity::trailerEntries(int dictionaryNumber) const {
    // The same id that went into the file key, as readers hash the first of the two to find the
    // key again.
    const std::string id = hexDigits(bytesOf(documentId_));
    std::string text;
    put(text, "/Encrypt ", dictionaryNumber, " 0 R\r\n/ID [ <", id, "> <", id, "> ]\r\n");
    return text;
}

}  // namespace platform::inline oxlayer
