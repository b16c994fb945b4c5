// The numbered objects of a PDF document, each kept as its finished bytes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/pdf/deflater.h"
#include "engine/pdf/pdf_security.h"
#include "engine/pdf/put.h"

namespace ox {

constexpr const char* kDeflated = "/Filter /FlateDecode\r\n";

class PdfObjects {
  public:
    void reset(PdfSecurity newSecurity);

    // The new object's number; numbers start at 1. It may stay empty until later.
    int add();
    int count() const { return static_cast<int>(objects_.size()); }
    template <class... Pieces>
    void append(int number, const Pieces&... pieces) {
        put(bytes(number), pieces...);
    }
    void close(int number);
    template <class... Pieces>
    void write(int number, const Pieces&... pieces) {
        append(number, pieces...);
        close(number);
    }

    // Whole stream objects. `entries` are those of the dictionary but for filter and length.
    void writeDeflated(int number, std::string_view entries, std::string_view data);
    void writeStream(int number, std::string_view entries, std::string_view data);
    // For streams that are used again, with kDeflated among their entries.
    std::string deflated(std::string_view data) { return std::string(deflater_.compress(data)); }

    // A string that stands inside the object, with its brackets: encrypted when the document is.
    std::string text(int number, std::u16string_view utf16) const;
    std::string text(int number, std::string_view bytes) const;

    const std::vector<std::string>& all() const { return objects_; }
    const PdfSecurity& security() const { return documentSecurity_; }

  private:
    std::string& bytes(int number) { return objects_[static_cast<std::size_t>(number) - 1]; }

    std::vector<std::string> objects_;
    PdfSecurity documentSecurity_;
    Deflater deflater_;
};

}  // namespace ox
