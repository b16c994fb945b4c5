/*
 * Takes the first page of a PDF held in memory and rebuilds it as a form object in another
 * document. The constructor finds the trailer and the table of object positions, page() follows
 * the references from the root to the first page, and copy() brings its contents and resources
 * over. copy() and translated() call each other, so whatever an object refers to follows it. The
 * map of old to new numbers is shared by these calls and stops repeats and circles.
 */
#include "engine/pdf/pdf_import.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <string>

namespace ox {

using platform::PdfObjects;
using platform::put;

namespace {

constexpr std::string_view kReference = " 0 R";

// What follows the name, which ends with a blank; empty without it.
std::string_view after(std::string_view text, std::string_view name) {
    const std::size_t found = text.find(name);
    return found == text.npos ? std::string_view() : text.substr(found + name.size());
}

// Blanks and line feeds before the digits are skipped. Text without digits gives 0, which the
// callers take as "no such object".
std::size_t number(std::string_view text) {
    text.remove_prefix(std::min(text.size(), text.find_first_not_of(" \n")));
    std::size_t value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

// A double "<<" opens a dictionary, not a hexadecimal string, so the search goes on behind it.
std::size_t startOfString(std::string_view text) {
    std::size_t at = text.find_first_of("(<");
    while (at != text.npos && text.substr(at).starts_with("<<"))
        at = text.find_first_of("(<", at + 2);
    return at;
}

// The bytes of the string that the text begins with, which is taken off.
std::string takeString(std::string_view& text) {
    const bool hexadecimal = text[0] == '<';
    std::string bytes;
    std::size_t at = 1;
    for (; at < text.size() && text[at] != (hexadecimal ? '>' : ')'); ++at) {
        if (hexadecimal) {
            unsigned char byte = 0;
            std::from_chars(text.data() + at, text.data() + std::min(at + 2, text.size()), byte,
                            16);
            bytes.push_back(static_cast<char>(byte));
            // Two digits make one byte: this step and that of the loop pass both, so <4142> gives
            // "AB".
            ++at;
        } else if (text[at] != '\\' || ++at < text.size()) {
            bytes.push_back(text[at]);
        }
    }
    text.remove_prefix(std::min(text.size(), at + 1));
    return bytes;
}

// Keeps only views of the document, whose bytes must therefore outlive it.
class Import {
  public:
    Import(PdfObjects& objects, std::string_view document)
        : objects_(objects), document_(document) {
        const std::size_t end = document.rfind("startxref\n");
        // The views stay empty then, every number read from them is 0, and page() returns a form
        // with object 0.
        if (end == document.npos) return;
        trailer_ = document.substr(document.rfind("trailer", end));
        // The trailer view runs to the end of the document, so "xref\n" is found as the tail of
        // "startxref\n", and the number behind it is the position of the table.
        directory_ = document.substr(std::min(document.size(), number(after(trailer_, "xref\n"))));
        directory_ = after(directory_, " 65535 f");
    }

    PdfForm page() {
        const Object root = find(number(after(trailer_, "/Root ")));
        const Object pages = find(number(after(root.text, "/Pages ")));
        const Object first = find(number(after(pages.text, "/Kids [ ")));
        const std::string_view box = after(first.text, "/MediaBox ");
        const std::size_t content = number(after(first.text, "/Contents "));
        const std::size_t resources = number(after(first.text, "/Resources "));
        // A broken link on the way gives number 0 and an empty object, so this one check covers
        // the whole walk. It comes before the first copy, so a failure adds no objects.
        if (box.empty() || !content || !resources) return {};
        std::string entries("/Type /XObject\r\n/Subtype /Form\r\n/BBox ");
        put(entries, box.substr(0, box.find(']') + 1), "\r\n/Resources ", copy(resources),
            " 0 R\r\n");
        // Braces evaluate from left to right: blends_ is read after the contents have been copied
        // and could still set it.
        return {copy(content, entries), blends_};
    }

  private:
    struct Object {
        std::string_view text;
        std::string_view stream;
        bool hasStream = false;
    };

    Object find(std::size_t index) const {
        constexpr std::size_t kEntry = 20;
        // Entries have 20 bytes each. Object 3 is read at 2 * 20 + 2 = 42, behind the line end
        // left over and the entries of objects 1 and 2.
        if (index == 0 || index * kEntry > directory_.size()) return {};
        // The first entry is that of no object; of it only the end of the line is left.
        const std::size_t position = number(directory_.substr((index - 1) * kEntry + kLineEnd));
        std::string_view rest =
            after(document_.substr(std::min(document_.size(), position)), " 0 obj\n");
        Object object{rest.substr(0, rest.find("endobj")), {}};
        constexpr std::string_view kStream = "stream\n";
        const std::size_t start = object.text.find(kStream);
        if (start == object.text.npos) return object;
        object.text = object.text.substr(0, start);
        const std::string_view length = after(object.text, "/Length ");
        std::size_t size = number(length);
        // The length may be an object of its own: for "/Length 6 0 R" the first number is 6, and
        // the size is the text of object 6.
        if (length.substr(length.find(' ')).starts_with(kReference)) size = number(find(size).text);
        // Taken from rest by its length, not from object.text, since the data may happen to
        // contain "endobj", where that text ends.
        object.stream = rest.substr(start + kStream.size(), size);
        object.hasStream = true;
        return object;
    }

    // Its new number. What it refers to comes along.
    int copy(std::size_t index, std::string_view moreEntries = {}) {
        const auto known = copies_.find(index);
        if (known != copies_.end()) return known->second;
        // The number is noted before the object is read. An object that leads back to itself then
        // finds it, where the recursion would otherwise not end.
        const int added = copies_[index] = objects_.add();
        const Object object = find(index);
        if (object.text.find("/BM /") != object.text.npos) blends_ = true;
        if (!object.hasStream) {
            objects_.write(added, translated(object.text, added), "\r\n");
            return added;
        }
        // Between the brackets, and with a length of its own.
        std::string_view text = object.text.substr(2, object.text.rfind(">>") - 2);
        // Cuts out the old length with its value, up to the next name or line end. The other
        // entries stay, the filter among them, as the data is passed on still compressed.
        const std::size_t length = text.find("/Length ");
        std::string entries(text.substr(0, length));
        text.remove_prefix(std::min(text.size(), text.find_first_of("/\n", length + 1)));
        put(entries, text, "\r\n", moreEntries);
        // Entries that come with moreEntries are not translated: the resources in them already
        // have their new number, which would be taken for an old one.
        objects_.writeStream(added, moreEntries.empty() ? translated(entries, added) : entries,
                             object.stream);
        return added;
    }

    // With the new numbers of what it refers to, and its strings encrypted as the document is.
    std::string translated(std::string_view text, int owner) {
        const bool encrypted = objects_.security().active();
        std::string result;
        while (true) {
            const std::size_t reference = text.find(kReference);
            const std::size_t quoted = encrypted ? startOfString(text) : text.npos;
            // Whichever comes first is handled first. A string is taken out whole, so that a " 0
            // R" inside it is not read as a reference.
            if (quoted < reference) {
                result.append(text.substr(0, quoted));
                text.remove_prefix(quoted);
                result.append(objects_.text(owner, takeString(text)));
                continue;
            }
            if (reference == text.npos) return result.append(text);
            // Goes back over the digits before the reference. In "/F 12 0 R" it is found at 5 and
            // the digits start at 3; if object 12 becomes 31, "/F 31 0 R" is written.
            const std::size_t digits = text.find_last_not_of("0123456789", reference - 1) + 1;
            put(result, text.substr(0, digits), copy(number(text.substr(digits))), kReference);
            text.remove_prefix(reference + kReference.size());
        }
    }

    static constexpr std::size_t kLineEnd = 2;

    PdfObjects& objects_;
    std::string_view document_;
    std::string_view trailer_;
    std::string_view directory_;
    std::map<std::size_t, int> copies_;
    bool blends_ = false;
};

}  // namespace

// The map of copied objects lives for this call, so importing the same document again copies its
// objects again.
PdfForm importPage(PdfObjects& objects, std::string_view document) {
    return Import(objects, document).page();
}

}  // namespace ox
