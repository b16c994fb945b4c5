/*
 * Writes a PDF as numbered objects, which send() passes to the file after each page. A page first
 * reserves numbers for its operators and resources, endPage() fills them, and finish() adds the
 * page objects, since the order and the copies are settled only then. The page tree has its number
 * from the start, so that pages can name it although it is written after them.
 */
#include "platform/print/printed_pages.h"

#include <cmath>

#include "platform/codepage.h"
#include "platform/print.h"
#include "platform/system_error.h"

namespace platform::inline oxlayer {

namespace {

// These equal the first numbers that the constructor takes from add(), so nothing may be added
// before them.
enum FixedObject { kCatalog = 1, kInformation, kPageTree };

}  // namespace

PrintedPages::PrintedPages(File& file, const std::string& title) : file_(file) {
    objects_.reset({});
    for (int i = kCatalog; i <= kPageTree; ++i) objects_.add();
    objects_.write(kCatalog, "<< /Type /Catalog /Pages ", int{kPageTree}, " 0 R >>\r\n");
    objects_.write(kInformation, "<<\r\n/Title ", objects_.text(kInformation, utf16FromUtf8(title)),
                   "\r\n/CreationDate ", objects_.text(kInformation, pdfDate()), "\r\n>>\r\n");
}

std::int32_t PrintedPages::startPage(const PageFrame& frame) {
    order_.add(frame);
    pages_.push_back({frame.width, frame.height, objects_.add(), objects_.add()});
    // Printers count their dots from the lower edge, and the page begins with a whole one.
    const double top = std::round(frame.height / frame.unit) * frame.unit;
    // A page of 842 points with a unit of 0.12 has 7016.67 rows; rounded to 7017, they put the top
    // at 842.04. The offset is subtracted, as heights count upwards in a PDF.
    canvas_.begin(frame.unit, {frame.offset.x * frame.unit, top - frame.offset.y * frame.unit});
    return 1;
}

std::int32_t PrintedPages::endPage() {
    const PdfCanvas::Content content = canvas_.end();
    const Page& page = pages_.back();
    // What is mixed with the ground needs one: an unpainted page is clear, not white.
    std::string operators;
    if (content.resources.blends)
        put(operators, "1 g 0 0 ", Exact{page.width}, ' ', Exact{page.height}, " re f\n");
    objects_.writeDeflated(page.operators, {}, operators + content.operators);
    objects_.write(page.resources, content.resources.text());
    return send();
}

std::int32_t PrintedPages::finish() {
    faces_.write();
    std::string kids;
    int count = 0;
    // Each copy is a page of its own, since readers take a page for one place in the document.
    order_.visit([&](std::size_t index, bool) {
        const Page& page = pages_[index];
        // A page printed twice gets two such objects, which share one set of operators and
        // resources.
        const int number = objects_.add();
        objects_.write(number, "<< /Type /Page /Parent ", int{kPageTree}, " 0 R /MediaBox [0 0 ",
                       Exact{page.width}, ' ', Exact{page.height}, "] /Contents ", page.operators,
                       " 0 R /Resources ", page.resources, " 0 R >>\r\n");
        put(kids, ' ', number, " 0 R");
        ++count;
        return true;
    });
    objects_.write(kPageTree, "<<\r\n/Type /Pages\r\n/Kids [", kids, " ]\r\n/Count ", count,
                   "\r\n>>\r\n");
    // No object may be written after this: the directory lists those that exist, and size() is
    // given as the place where it begins.
    std::string ending = objects_.directory();
    put(ending, "<< /Size ", objects_.count() + 1, " /Root ", int{kCatalog}, " 0 R /Info ",
        int{kInformation}, " 0 R >>\r\nstartxref\r\n", objects_.size(), "\r\n%%EOF\r\n");
    return send(ending);
}

std::int32_t PrintedPages::send(std::string_view ending) {
    const auto write = [this](std::string_view bytes) {
        return file_.write(bytes.data(), bytes.size()) == bytes.size();
    };
    if (objects_.giveAway(write) && write(ending)) return 1;
    return GetLastError() == kDiskFull ? SP_OUTOFDISK : SP_ERROR;
}

}  // namespace platform::inline oxlayer
