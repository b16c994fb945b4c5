/*
 * Reads a finished PDF back through its cross-reference table and can add an update at its end
 * that puts the pages into another order. WrittenPdf finds the table from the last bytes of the
 * file and looks objects up in it; isWholePdf checks every entry with it, and orderPdfPages takes
 * the texts of pages from it. The update holds copied pages, a new page list, a short table and a
 * trailer that leads back to the old one. Each position is taken from the file size just before
 * the write it belongs to, so the order of the writes matters.
 */
#include "platform/print/pdf_copies.h"

#include <algorithm>
#include <charconv>
#include <string>
#include <string_view>
#include <vector>

#include "platform/types.h"

namespace platform::inline oxlayer {

namespace {

// The number behind a name, -1 without one.
std::int64_t numberAfter(std::string_view text, std::string_view name) {
    // The last occurrence counts. Digits are read up to the first other character, so "/Root 12 0
    // R" gives 12; without digits the result stays -1.
    const std::size_t found = text.rfind(name);
    if (found == text.npos) return -1;
    text.remove_prefix(found + name.size());
    std::int64_t number = -1;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

class WrittenPdf {
  public:
    explicit WrittenPdf(const ReadableOutput& file) : file_(file) {
        constexpr std::uint64_t kTail = 512;
        // A file shorter than the tail is read from 0, and the unsigned difference cannot wrap.
        const std::uint64_t from = file.size() - std::min(file.size(), kTail);
        const std::string tail = file.read(from, kTail);
        directory = numberAfter(tail, "startxref\n");
        objects = numberAfter(tail, "/Size ");
        root = numberAfter(tail, "/Root ");
        info = numberAfter(tail, "/Info ");
        if (directory < 0) return;
        const std::string head = file.read(static_cast<std::uint64_t>(directory), 32);
        if (!head.starts_with("xref\n0 ")) return;
        // The search from 5 skips the line end after "xref". With "xref\n0 15\n" it finds index 9,
        // so the entries begin 10 bytes after the directory.
        entries_ = static_cast<std::uint64_t>(directory) + head.find('\n', 5) + 1;
    }

    // What stands between the number of an object and its end; empty when there is none.
    std::string object(std::int64_t number) const {
        constexpr std::size_t kBlock = 1024;
        constexpr std::string_view kEnd = "\nendobj";
        // Entry 0 heads the list of free objects in a PDF and is no object itself.
        if (number <= 0 || number >= objects || !entries_) return {};
        const std::string entry =
            file_.read(entries_ + kEntry * static_cast<std::uint64_t>(number), kEntry);
        const std::uint64_t position = positionIn(entry, 0);
        std::string text;
        std::size_t end = text.npos;
        while (end == text.npos) {
            // Goes back seven characters, the length of the end mark, since two blocks may share
            // it: after 1024 bytes the next search starts at 1017.
            const std::size_t searched = text.size() - std::min(text.size(), kEnd.size());
            const std::string more = file_.read(position + text.size(), kBlock);
            // The file ended before the object did; without this the loop would not end.
            if (more.empty()) return {};
            text += more;
            end = text.find(kEnd, searched);
        }
        // The entry is believed only if the object there bears the same number.
        const std::string start = startOf(number);
        return text.starts_with(start) ? text.substr(start.size(), end - start.size())
                                       : std::string();
    }

    // False when something else stands where the directory has one, or there is no directory.
    bool hasAllObjects() const {
        // Reads up to 81920 bytes of entries at once instead of 20 for each object.
        constexpr std::int64_t kMany = 4096;
        if (!entries_) return false;
        for (std::int64_t first = 1; first < objects; first += kMany) {
            const std::int64_t count = std::min(kMany, objects - first);
            const std::string entries =
                file_.read(entries_ + kEntry * static_cast<std::uint64_t>(first),
                           kEntry * static_cast<std::size_t>(count));
            for (std::int64_t i = 0; i < count; ++i) {
                const std::string start = startOf(first + i);
                // An entry that is cut off or unreadable gives position 0, where a PDF has its
                // header, so the comparison fails.
                if (file_.read(positionIn(entries, static_cast<std::size_t>(i)), start.size()) !=
                    start)
                    return false;
            }
        }
        return true;
    }

    std::int64_t directory = -1;
    std::int64_t objects = -1;
    std::int64_t root = -1;
    std::int64_t info = -1;

  private:
    // Ten digits of position, five of generation, a letter, two spaces and a line end of two
    // characters. The fixed length lets an entry be found by its number.
    static constexpr std::size_t kEntry = 20;

    static std::string startOf(std::int64_t number) { return std::to_string(number) + " 0 obj\n"; }

    static std::uint64_t positionIn(std::string_view entries, std::size_t index) {
        // Limited to the size because substr throws beyond it.
        const std::string_view entry = entries.substr(std::min(kEntry * index, entries.size()));
        std::uint64_t position = 0;
        std::from_chars(entry.data(), entry.data() + entry.size(), position);
        return position;
    }

    // Only referred to, so the file must outlive this object.
    const ReadableOutput& file_;
    std::uint64_t entries_ = 0;  // of the directory
};

// The numbers in "/Kids [ 2 0 R 6 0 R ]".
std::vector<std::int64_t> kidsOf(std::string_view pages) {
    std::vector<std::int64_t> kids;
    const std::size_t start = pages.find("/Kids [");
    if (start == pages.npos) return kids;
    pages = pages.substr(start, pages.find(']', start) - start);
    // Goes from the back: "2 0 R 6 0 R" is cut to "2 0 R 6" and gives 6, then to "2" and gives 2.
    // The result is turned round at the end.
    for (std::size_t end; (end = pages.rfind(" 0 R")) != pages.npos; pages = pages.substr(0, end))
        kids.push_back(numberAfter(pages.substr(0, end), " "));
    return {kids.rbegin(), kids.rend()};
}

std::string directoryEntry(std::uint64_t position) {
    std::string digits = std::to_string(position);
    // Position 1234 becomes 0000001234.
    digits.insert(0, 10 - std::min<std::size_t>(digits.size(), 10), '0');
    return digits + " 00000 n \n";
}

}  // namespace

bool isWholePdf(const ReadableOutput& file) {
    // Output that does not give back its first byte cannot be checked and counts as whole.
    const bool canTell = !file.read(0, 1).empty();
    return !canTell || WrittenPdf(file).hasAllObjects();
}

bool orderPdfPages(ReadableOutput& file, const PageOrder& order) {
    const WrittenPdf pdf(file);
    // A missing root or list gives -1, for which object() returns nothing, so no pages are found.
    const std::int64_t list = numberAfter(pdf.object(pdf.root), "/Pages ");
    const std::vector<std::int64_t> pages = kidsOf(pdf.object(list));
    // The visit below uses page numbers as indexes into pages without a check of its own, so the
    // counts must agree.
    if (pages.size() != order.pages() || pdf.objects < 0 || pdf.info < 0) {
        constexpr std::uint32_t kInvalidData = 13;
        SetLastError(kInvalidData);
        return false;
    }

    // Each copy is an object of its own, since readers take a page for one place in the document.
    std::vector<std::uint64_t> copies;  // where they stand
    std::string kids;
    std::size_t count = 0;
    const bool good = order.visit([&](std::size_t page, bool isCopy) {
        std::int64_t number = pages[page];
        if (isCopy) {
            const std::string content = pdf.object(number);
            // New numbers go on from the old /Size: with 20 objects the copies become 20, 21 and
            // so on.
            number = pdf.objects + static_cast<std::int64_t>(copies.size());
            copies.push_back(file.size());
            if (content.empty() ||
                !file.write(std::to_string(number) + " 0 obj\n" + content + "\nendobj\n"))
                return false;
        }
        kids += std::to_string(number) + " 0 R ";
        ++count;
        return true;
    });
    if (!good) return false;

    // The list keeps its number, so the catalogue and the parent named in each page, copied or
    // not, still lead to it. The newer entry takes the place of the old one.
    const std::uint64_t listPosition = file.size();
    if (!file.write(std::to_string(list) + " 0 obj\n<< /Type /Pages\n   /Kids [ " + kids +
                    "]\n   /Count " + std::to_string(count) + "\n>>\nendobj\n"))
        return false;
    const std::uint64_t directory = file.size();
    // Two sections: the list alone, then the copies in a row. With list 1, 20 objects and two
    // copies their heads are "1 1" and "20 2".
    if (!file.write("xref\n" + std::to_string(list) + " 1\n" + directoryEntry(listPosition) +
                    std::to_string(pdf.objects) + ' ' + std::to_string(copies.size()) + '\n'))
        return false;
    for (const std::uint64_t position : copies)
        if (!file.write(directoryEntry(position))) return false;
    // Readers begin at the last startxref and follow /Prev for all objects that the new table does
    // not name.
    return file.write("trailer\n<< /Size " +
                      std::to_string(pdf.objects + std::int64_t(copies.size())) + "\n   /Root " +
                      std::to_string(pdf.root) + " 0 R\n   /Info " + std::to_string(pdf.info) +
                      " 0 R\n   /Prev " + std::to_string(pdf.directory) + "\n>>\nstartxref\n" +
                      std::to_string(directory) + "\n%%EOF\n");
}

}  // namespace platform::inline oxlayer
