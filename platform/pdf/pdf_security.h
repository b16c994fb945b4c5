// The standard security handler of PDF 1.4: revision 2 with keys of 40 bits, revision 3 with 128.
#pragma once

#include <array>
#include <span>
#include <string>
#include <string_view>

#include "platform/pdf/md5.h"

namespace platform::inline oxlayer {

struct PdfProtection {
    std::string ownerPassword;
    std::string userPassword;
    int revision = 3;
    std::array<bool, 4> permitted{true, true, true, true};  // print, modify, copy, annotate

    // Without any password nothing is encrypted.
    bool active() const { return !ownerPassword.empty() || !userPassword.empty(); }
};

class PdfSecurity {
  public:
    PdfSecurity() = default;  // nothing is encrypted
    // `identity` is hashed into the document's id.
    PdfSecurity(const PdfProtection& protection, std::string_view identity);

    bool active() const { return !fileKey_.empty(); }
    // Bytes that stand inside the object of this number, in place.
    void encrypt(int objectNumber, std::span<char> bytes) const;

    std::string dictionary() const;
    std::string trailerEntries(int dictionaryNumber) const;

  private:
    int revision_ = 3;
    std::int32_t permissions_ = 0;
    std::string fileKey_;
    std::string ownerEntry_;
    std::string userEntry_;
    Md5Digest documentId_{};
};

}  // namespace platform::inline oxlayer
