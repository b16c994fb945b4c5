// The numbered objects of a PDF document. Each is written whole, in any order, and stands in the
// document where it was written.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/pdf/deflater.h"
#include "platform/pdf/finished_bytes.h"
#include "platform/pdf/pdf_security.h"
#include "platform/pdf/put.h"

namespace platform::inline oxlayer {

constexpr const char* kDeflated = "/Filter /FlateDecode\r\n";

std::string pdfDate();  // now, as documents note it: local time, without a zone

class PdfObjects {
  public:
    void reset(PdfSecurity newSecurity);

    // The new object's number; numbers start at 1. It may be written later.
    int add();
    int count() const { return static_cast<int>(places_.size()); }
    template <class... Pieces>
    void write(int number, const Pieces&... pieces) {
        std::string& out = begin(number);
        put(out, pieces..., kEnd);
    }

    // Whole stream objects. `entries` are those of the dictionary but for filter and length.
    void writeDeflated(int number, std::string_view entries, std::string_view data);
    // With an owner that keeps them, long data need not be copied. `head`: more data before them.
    void writeStream(int number, std::string_view entries, std::string_view data,
                     std::shared_ptr<const void> owner = nullptr, std::string_view head = {});
    // For streams that are used again, with kDeflated among their entries.
    std::string deflated(std::string_view data) { return std::string(deflater_.compress(data)); }

    // A string that stands inside the object, with its brackets: encrypted when the document is.
    std::string text(int number, std::u16string_view utf16) const;
    std::string text(int number, std::string_view bytes) const;

    // The document so far, from its header on.
    std::uint64_t size() const { return given_ + bytes_.size(); }
    bool read(const std::function<bool(std::string_view)>& sink) const { return bytes_.read(sink); }
    // The same, and nothing of it is kept. Places go on counting.
    bool giveAway(const std::function<bool(std::string_view)>& sink);
    // Where each object stands, up to the entries of the trailer: the document ends with it.
    std::string directory() const;
    const PdfSecurity& security() const { return documentSecurity_; }

  private:
    static constexpr char kEnd[] = "endobj\r\n\r\n";

    std::string& begin(int number);

    FinishedBytes bytes_;
    std::uint64_t given_ = 0;
    std::vector<std::uint64_t> places_;
    PdfSecurity documentSecurity_;
    Deflater deflater_;
};

}  // namespace platform::inline oxlayer
