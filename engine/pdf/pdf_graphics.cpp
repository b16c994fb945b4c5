// The content stream of a page and the graphics state in it.
#include <algorithm>
#include <utility>

#include "engine/pdf/pdf_pages.h"
#include "engine/pdf/pdf_writer.h"
#include "platform/pdf/pdf_objects.h"
#include "platform/pdf/put.h"

namespace ox {

using platform::put;
using platform::Real;

namespace {

constexpr int kLastHatch = 11;

// Shorter parts cost more as streams of their own than they save.
constexpr std::size_t kWorthSharing = 2000;

constexpr std::string_view kOpening =
    "q\r\n0 Tr\r\n0 0 0 RG\r\n0 0 0 rg\r\n0 Ts 0 j 2 J\r\n0.5 w\r\n[] 0 d\r\n";

// A dot of 600 to an inch, as lines without a width have in print. Readers would draw "0 w" as thin
// as their device can.
constexpr int kThinnest100 = 24;

// The lengths of such a line depend on its width and cap.
constexpr bool isDashed(int penStyle) {
    return penStyle > 0 && penStyle < PdfPen::kNone;
}

}  // namespace

void PdfWriter::startPage() {
    pages_->start(pageWidth_, pageHeight_);
    pageTop_ = pageHeight_;
    pen_ = {.width100 = 100, .cap = 1, .join = 1};
    fillColour_ = 0;
    bkColour_ = 0xFFFFFF;
    written_ = {.fill = fillColour_, .pen = pen_};
}

void PdfWriter::beginPageContent() {
    // Room for a full page, of which only what is written costs memory: it need not grow by copies.
    constexpr std::size_t kFullPage = 200'000;
    content_.reserve(kFullPage);
    contentOpen_ = true;
    content_ = kOpening;
    repeatedParts_.clear();
    repeated_ = false;
}

bool PdfWriter::isPageBlank() const {
    return !contentOpen_ || content_ == kOpening;
}

void PdfWriter::setRepeated(bool repeated) {
    if (repeated == repeated_ || !contentOpen_) return;
    if (!repeated)
        repeatedParts_.back().end = content_.size();
    else if (repeatedParts_.empty() || repeatedParts_.back().end != content_.size())
        repeatedParts_.push_back({content_.size(), content_.size()});
    repeated_ = repeated;  // now that the part is there
}

void PdfWriter::endPageContent() {
    if (!contentOpen_) return;
    endClip();
    setRepeated(false);
    const std::string_view all = content_;
    std::size_t written = 0;
    for (const auto [begin, end] : repeatedParts_) {
        if (end - begin < kWorthSharing) continue;
        pages_->addContent(all.substr(written, begin - written));
        pages_->addSharedContent(all.substr(begin, end - begin));
        written = end;
    }
    pages_->addContent(all.substr(written));
    contentOpen_ = false;
}

void PdfWriter::setPageTitle(std::u16string_view title) {
    pages_->setTitle(title);
}

void PdfWriter::endPage() {
    pages_->end();
}

platform::COLORREF PdfWriter::greyOf(int fillKind) {
    constexpr int kGreys[] = {64, 128, 192, 255};
    const int grey = kGreys[fillKind - 2];
    return platform::RGB(grey, grey, grey);
}

void PdfWriter::putColour(std::string& out, platform::COLORREF colour) {
    for (const int part :
         {platform::GetRValue(colour), platform::GetGValue(colour), platform::GetBValue(colour)}) {
        // Halves and quarters of white are round numbers.
        if (part == 64 || part == 128 || part == 192)
            put(out, Real{part / 256.0}, ' ');
        else
            put(out, Real{part / 255.0}, ' ');
    }
}

void PdfWriter::useFillColour(platform::COLORREF colour) {
    if (colour == written_.fill) return;
    written_.fill = colour;
    putColour(content_, colour);
    put(content_, "rg\r\n");
}

void PdfWriter::setPen(const PdfPen& pen) {
    const PdfPen before = std::exchange(pen_, pen);
    if (pen_.cap == kAsBefore) pen_.cap = before.cap;
    if (pen_.join == kAsBefore) pen_.join = before.join;
    pen_.width100 = std::max(pen_.width100, kThinnest100);
    if (pen_.style < 0 || pen_.style > PdfPen::kNone) pen_.style = 0;
}

void PdfWriter::usePen() {
    if (pen_ == written_.pen) return;
    const auto changes = [this](auto PdfPen::*part) { return written_.pen.*part != pen_.*part; };
    if (changes(&PdfPen::colour)) {
        putColour(content_, pen_.colour);
        put(content_, "RG\r\n");
    }
    if (changes(&PdfPen::width100)) put(content_, Real{pen_.width100 / 200.0}, " w\r\n");
    if (changes(&PdfPen::cap))
        put(content_, pen_.cap == 1 ? '2' : pen_.cap == 2 ? '0' : '1', " J\r\n");
    if (changes(&PdfPen::join))
        put(content_, pen_.join == 1 ? '0' : pen_.join == 2 ? '2' : '1', " j\r\n");
    if (isDashed(pen_.style)) {
        if (changes(&PdfPen::style) || changes(&PdfPen::width100) || changes(&PdfPen::cap))
            putDash();
    } else if (pen_.style == 0 && changes(&PdfPen::style)) {
        put(content_, "[] 0 d\r\n");
    }
    written_.pen = pen_;
}

void PdfWriter::setTextColor(platform::COLORREF colour) {
    textColour_ = colour;
}

void PdfWriter::setBkColor(platform::COLORREF colour) {
    bkColour_ = colour;
}

int PdfWriter::setBkMode(int mode) {
    if (mode != 1 && mode != 2) return -1;
    opaque_ = mode == 2;
    return 0;
}

void PdfWriter::setArcDirection(int direction) {
    clockwise_ = direction != 1;
}

void PdfWriter::setTextOutline(bool hollow) {
    hollowText_ = hollow;
}

void PdfWriter::beginClip(const platform::RECT& box) {
    endClip();
    if (!contentOpen_) return;
    beforeClip_ = written_;
    put(content_, "q\r\n", Real{box.left / 2.0}, ' ', Real{pageTop_ - box.bottom / 2.0}, ' ',
        Real{(box.right - box.left) / 2.0}, ' ', Real{(box.bottom - box.top) / 2.0}, " re W n\r\n");
}

void PdfWriter::endClip() {
    if (!beforeClip_) return;
    if (contentOpen_) put(content_, "Q\r\n");
    written_ = *beforeClip_;
    beforeClip_.reset();
}

void PdfWriter::putDash() {
    struct Lengths {
        double dash;
        double dot;
        double gap;
    };
    // In points, by pen style, for lines of less than one device unit. Wider ones have lengths that
    // grow with their width; those of thinner ones would all be zero, which no reader accepts.
    constexpr Lengths kThin[] = {{12, 0, 6}, {0, 2.8, 2.8}, {6, 1.6, 4}, {6, 1.6, 3.6}};
    Lengths lengths = kThin[pen_.style - 1];
    if (pen_.width100 >= 100) {
        const double unit = (pen_.width100 / 100.0 * 5 - 1) * 15 / 48 / 3;
        lengths = pen_.cap == 2 ? Lengths{3 * unit, unit, unit} : Lengths{2 * unit, 0.1, 2 * unit};
    }

    const Real dash{lengths.dash}, dot{lengths.dot}, gap{lengths.gap};
    switch (pen_.style) {
        case 1:
            put(content_, '[', dash, ' ', gap);
            break;
        case 2:
            put(content_, '[', dot, ' ', gap);
            break;
        case 3:
            put(content_, '[', dash, ' ', gap, ' ', dot, ' ', gap);
            break;
        default:
            put(content_, '[', dash, ' ', gap, ' ', dot, ' ', gap, ' ', dot, ' ', gap);
    }
    put(content_, "] 0 d\r\n");
}

void PdfWriter::setFill(const PdfFill& fill) {
    fillColour_ = fill.colour;
    setTextFill(fill.kind);
}

void PdfWriter::setTextFill(int kind) {
    fill_ = std::min(kind, kLastHatch);
    if (fill_ >= kFirstHatch) pages_->usePattern(fill_);
}

void PdfWriter::putHatch(platform::COLORREF colour) {
    put(content_, "/Cs5 cs\r\n");
    putColour(content_, colour);
    put(content_, "/P", fill_, " scn\r\n");
}

void PdfWriter::beginPath() {
    path_.clear();
}

void PdfWriter::strokePath() {
    if (contentOpen_) {
        if (!pen_.isNone()) usePen();
        put(content_, path_, pen_.isNone() ? " n\r\n" : " S\r\n");
    }
    path_.clear();
}

// Colours inside "q" and "Q" are gone after it: they do not count as written. Where a shape covers
// itself an even number of times it is open, as on a device. Its outline is closed, or the corner
// that it begins at would lack a piece.
void PdfWriter::fillPath() {
    const std::string_view fillAndStroke = pen_.isNone() ? "f*\r\n" : "b*\r\n";
    if (contentOpen_ && fill_ >= 0) {
        if (!pen_.isNone()) usePen();
        if (fill_ == 1) useFillColour(fillColour_);
        put(content_, "q\r\n");
        if (fill_ >= kFirstHatch) {
            if (opaque_) {
                putColour(content_, bkColour_);
                put(content_, "rg\r\n", path_, "f*\r\n");
            }
            putHatch(fillColour_);
            put(content_, path_, fillAndStroke);
        } else if (fill_ == 0) {
            put(content_, path_, pen_.isNone() ? "n\r\n" : "s\r\n");
        } else {
            if (fill_ >= 2) {
                putColour(content_, greyOf(fill_));
                put(content_, "rg\r\n");
            }
            put(content_, path_, fillAndStroke);
        }
        put(content_, "Q\r\n");
    }
    path_.clear();
}

}  // namespace ox
