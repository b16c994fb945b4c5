// What the operators of a page, or of a part that is drawn as one, name.
#pragma once

#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "platform/pdf/put.h"

namespace platform::inline oxlayer {

// Object numbers in the order of their first use.
class UsedObjects {
  public:
    void add(int number) {
        if (seen_.insert(number).second) numbers_.push_back(number);
    }
    // The entry of a resource dictionary: each object by its name, the prefix and its number.
    void putEntry(std::string& out, std::string_view kind, std::string_view prefix) const {
        if (numbers_.empty()) return;
        put(out, kind, " <<\r\n");
        for (const int number : numbers_) put(out, prefix, number, ' ', number, " 0 R\r\n");
        put(out, ">>\r\n");
    }

  private:
    std::vector<int> numbers_;
    std::unordered_set<int> seen_;
};

struct PdfResources {
    UsedObjects fonts;     // F
    UsedObjects pictures;  // Im
    UsedObjects patterns;  // P
    bool blends = false;   // mixes with the colours below, by the names of the ways to do so

    std::string text() const {
        std::string out("<<\r\n");
        fonts.putEntry(out, "/Font", "/F");
        pictures.putEntry(out, "/XObject", "/Im");
        patterns.putEntry(out, "/Pattern", "/P");
        if (blends)
            put(out,
                "/ExtGState << /Normal << /BM /Normal >> /Multiply << /BM /Multiply >>"
                " /Screen << /BM /Screen >> /Difference << /BM /Difference >> >>\r\n");
        return out.append(">>\r\n");
    }
};

}  // namespace platform::inline oxlayer
