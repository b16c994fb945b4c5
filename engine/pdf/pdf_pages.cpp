/*
 * Collects what each page draws with and writes its dictionary when the page ends. start()
 * reserves the page's object and clears the lists of the page before, the add and use methods fill
 * them, and end() turns them into contents and resources. Patterns, the multiply state and shared
 * contents are kept across pages, so later pages refer to the same objects.
 */
#include "engine/pdf/pdf_pages.h"

#include <algorithm>
#include <functional>

namespace ox {

using platform::put;

namespace {

// Fixed numbers: writeSharedResources has to run when four objects exist, so that its two become 5
// and 6 in this order.
constexpr std::string_view kPatternResources = "5 0 R";
constexpr std::string_view kPatternColours = "6 0 R";

// Tiles that repeat every 4 points, larger than that so that their lines join. They have the ink of
// printed hatches, an eighth for lines of one direction: that is 0.5 and 0.35 points, less half a
// dot of 600 to an inch, as printers blacken every dot that a line touches.
struct Hatch {
    std::string_view width;
    std::string_view lines;
};
// Half a dot is 72 / 600 / 2 = 0.06 points, hence 0.5 - 0.06 and 0.35 - 0.06.
constexpr std::string_view kStraight = "0.44", kDiagonal = "0.29";
// In the order of the fill kinds, from kFirstHatch = 6 for the first to 11 for the last.
constexpr Hatch kHatches[] = {
    {kDiagonal, "0 0 m\r\n5 5 l\r\ns\r\n"},
    {kDiagonal, "5 0 m\r\n0 5 l\r\ns\r\n"},
    {kStraight, "0 2 m\r\n5 2 l\r\ns\r\n"},
    {kStraight, "2 0 m\r\n2 5 l\r\ns\r\n"},
    {kStraight, "2 0 m\r\n2 5 l\r\ns\r\n0 2 m\r\n5 2 l\r\ns\r\n"},
    {kDiagonal, "5 0 m\r\n0 5 l\r\ns\r\n0 0 m\r\n5 5 l\r\ns\r\n"},
};

}  // namespace

void PdfPages::writeSharedResources() {
    objects_.write(objects_.add(), "<< /ProcSet [/PDF] >>\r\n");
    objects_.write(objects_.add(), "[/Pattern /DeviceRGB]\r\n");
}

void PdfPages::start(int width, int height) {
    // Top equals height at first, which puts the lower edge at 0. The page before must have been
    // ended, as end() writes just the last one.
    pages_.push_back({objects_.add(), height, height, {}});
    open_ = true;
    pageWidth_ = width;
    contents_.clear();
    patternKinds_.clear();
    multiplies_ = false;
    fonts_ = {};
    images_ = {};
}

void PdfPages::resize(int width, int top, int height) {
    if (!open_) return;
    pageWidth_ = width;
    pages_.back().height = height;
    pages_.back().top = top;
}

void PdfPages::setTitle(std::u16string_view title) {
    if (open_) pages_.back().title = title;
}

void PdfPages::addContent(std::string_view operators) {
    if (operators.empty()) return;
    objects_.writeDeflated(contents_.emplace_back(objects_.add()), {}, operators);
}

void PdfPages::addSharedContent(std::string_view operators) {
    // A new key starts with 0, which no object has, and so tells that the stream is still to be
    // written.
    int& number = sharedContents_[{operators.size(), std::hash<std::string_view>()(operators)}];
    if (number == 0) {
        number = objects_.add();
        objects_.writeDeflated(number, {}, operators);
    }
    contents_.push_back(number);
}

void PdfPages::usePattern(int kind) {
    if (!open_) return;
    if (!patternObjects_.contains(kind)) patternObjects_[kind] = writePattern(kind);
    if (std::ranges::find(patternKinds_, kind) == patternKinds_.end())
        patternKinds_.push_back(kind);
}

void PdfPages::useMultiply() {
    if (!open_) return;
    multiplies_ = true;
    if (multiplyObject_) return;
    multiplyObject_ = objects_.add();
    objects_.write(multiplyObject_, "<< /Type /ExtGState /BM /Multiply >>\r\n");
}

int PdfPages::writePattern(int kind) {
    // The index is not checked, so kind must be from 6 to 11.
    const Hatch& hatch = kHatches[kind - kFirstHatch];
    const int number = objects_.add();
    std::string entries;
    // Paint type 2 leaves the colour to whoever fills with the pattern, so one object serves for
    // every colour.
    put(entries, "/Type /Pattern\r\n/PatternType 1\r\n/PaintType 2\r\n/TilingType 1\r\n",
        "/BBox [0 0 5 5]\r\n/XStep 4\r\n/YStep 4\r\n/Resources ", kPatternResources, "\r\n");
    std::string content;
    put(content, "[] 0 d ", hatch.width, " w 0 j 0 J\r\n", hatch.lines);
    objects_.writeStream(number, entries, content);
    return number;
}

void PdfPages::end() {
    if (!open_) return;
    open_ = false;
    const PdfPage& page = pages_.back();
    std::string text("<<\r\n/Contents [");
    for (const int number : contents_) put(text, ' ', number, " 0 R");
    // Sizes are read here, so a resize counts until the page ends. A height of 842 with a top of
    // 800 puts the lower edge at -42.
    const int bottom = page.top - page.height;
    put(text, " ]\r\n/MediaBox [ 0 ", bottom, ' ', pageWidth_, ' ', page.top, " ]\r\n/CropBox [ 0 ",
        bottom, ' ', pageWidth_, ' ', page.top,
        " ]\r\n/Parent 4 0 R\r\n/Resources <<\r\n/ColorSpace << /Cs5 ", kPatternColours, " >>\r\n");
    if (!patternKinds_.empty()) {
        put(text, "/Pattern <<\r\n");
        for (const int kind : patternKinds_)
            put(text, "/P", kind, ' ', patternObjects_.at(kind), " 0 R\r\n");
        put(text, ">>\r\n");
    }
    if (multiplies_) put(text, "/ExtGState << /Multiply ", multiplyObject_, " 0 R >>\r\n");
    fonts_.putEntry(text, "/Font", "/F");
    put(text, "/ProcSet [ /PDF /Text /ImageB /ImageC /ImageI ]\r\n");
    images_.putEntry(text, "/XObject", "/Im");
    // The first brackets close the resources, the last ones the page.
    objects_.write(page.object, text, ">>\r\n/Type /Page\r\n>>\r\n");
}

// To be written as object 4, which the pages name as their parent, once the last page has been
// started.
std::string PdfPages::tree() const {
    std::string text;
    put(text, "<<\r\n/Count ", pages_.size(), "\r\n/Kids [");
    for (const PdfPage& page : pages_) put(text, ' ', page.object, " 0 R");
    put(text, " ]\r\n/Type /Pages\r\n>>\r\n");
    return text;
}

}  // namespace ox
