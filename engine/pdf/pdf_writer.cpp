/*
 * Takes a document from its settings to its finished bytes. What is set through setInfoString,
 * embedFont and setFontMode outlives a document; startDoc clears what belonged to the previous one
 * and reserves the first four objects, and endDoc fills these in once the pages are known. The
 * parts share the numbered objects in objects_, so the order in which objects are added decides
 * the references between them. complete_ holds back size and bytes until endDoc has run.
 */
#include "engine/pdf/pdf_writer.h"

#include <charconv>
#include <ctime>
#include <random>

#include "engine/pdf/pdf_fonts.h"
#include "engine/pdf/pdf_images.h"
#include "engine/pdf/pdf_pages.h"
#include "engine/pdf/pdf_settings.h"
#include "platform/codepage.h"
#include "platform/pdf/pdf_metafiles.h"
#include "platform/pdf/pdf_objects.h"
#include "platform/pdf/pdf_security.h"
#include "platform/pdf/put.h"

namespace ox {

using platform::PdfMetafiles;
using platform::PdfObjects;
using platform::PdfProtection;
using platform::PdfSecurity;
using platform::put;

namespace {

// The first objects of every document, in this order; two shared resources follow.
enum FixedObject { kCatalog = 1, kInformation, kOutlines, kPageTree };

constexpr std::size_t kLongestTitle = 257;

// Reads only the number at the start, so "12x" gives 12; text that begins with anything else, or a
// number too large for an int, gives 0.
int numberIn(std::string_view text) {
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

}  // namespace

PdfWriter::PdfWriter()
    : protection_(std::make_unique<PdfProtection>()),
      objects_(std::make_unique<PdfObjects>()),
      pages_(std::make_unique<PdfPages>(*objects_)),
      images_(std::make_unique<PdfImages>(*objects_)),
      fonts_(std::make_unique<PdfFonts>(*objects_)),
      metafiles_(std::make_unique<PdfMetafiles>(*objects_)) {
    info_[PdfSetting::kProducer - PdfSetting::kAuthor] = "OXEL REPORT PDF LIBRARY 10.0";
}

// Stands here because the header only declares the classes behind the unique_ptr members, and
// deleting them needs their definitions.
PdfWriter::~PdfWriter() = default;

// Ids outside the known ones are ignored. Document information is read when endDoc writes it,
// whereas startDoc builds the security from protection_, so passwords and permissions have to be
// set before it.
void PdfWriter::setInfoString(int id, std::string_view text) {
    if (id >= PdfSetting::kAuthor && id <= PdfSetting::kTrapped) {
        info_[static_cast<std::size_t>(id - PdfSetting::kAuthor)] = text;
    } else if (id >= PdfSetting::kMayPrint && id <= PdfSetting::kMayAnnotate) {
        protection_->permitted[static_cast<std::size_t>(id - PdfSetting::kMayPrint)] =
            numberIn(text);
    } else {
        switch (id) {
            case PdfSetting::kOwnerPassword:
                protection_->ownerPassword = text;
                break;
            case PdfSetting::kUserPassword:
                protection_->userPassword = text;
                break;
            case PdfSetting::kRevision:
                protection_->revision = numberIn(text);
                break;
            case PdfSetting::kBoldStrokes:
                wideBoldStrokes_ = numberIn(text) != 0;
                break;
            default:
                break;
        }
    }
}

int PdfWriter::embedFont(platform::HDC dc, std::string_view face) {
    // An empty name makes the next selectFont ask fonts_ again instead of keeping a font chosen
    // before.
    face_.clear();
    return fonts_->embed(dc, std::string(face)) ? 0 : -1;
}

void PdfWriter::setFontMode(bool sizeBased) {
    fontMode_ = sizeBased;
    // Placements are computed from fontSize, which depends on the mode, so those made under the
    // other mode must go.
    placements_ = {};
    face_.clear();
}

void PdfWriter::setPageSize(int width, int height) {
    pageWidth_ = width;
    pageHeight_ = height;
    // What a page shows already stays at its distance from the top.
    if (isPageBlank()) pageTop_ = height;
    pages_->resize(width, pageTop_, height);
}

void PdfWriter::startDoc(std::string_view name) {
    std::string identity;
    // Time, information and a random number make the identities of two protected documents differ
    // even when their settings are equal.
    if (protection_->active()) {
        put(identity, std::time(nullptr));
        for (const int id : {PdfSetting::kAuthor, PdfSetting::kCreator, PdfSetting::kProducer,
                             PdfSetting::kTitle, PdfSetting::kSubject, PdfSetting::kKeywords})
            identity.append(info_[static_cast<std::size_t>(id - PdfSetting::kAuthor)]);
        put(identity, std::random_device()());
    }

    complete_ = false;
    documentName_ = name;
    securityObject_ = 0;
    contentOpen_ = false;
    // The next document has to select its font again; until then textOut and textOutW return -1.
    font_ = nullptr;
    objects_->reset(PdfSecurity(*protection_, identity));
    // The new parts refer to objects_, which was reset in place and not replaced. fonts_ is kept,
    // so faces given to embedFont before startDoc still count.
    pages_ = std::make_unique<PdfPages>(*objects_);
    images_ = std::make_unique<PdfImages>(*objects_);
    metafiles_ = std::make_unique<PdfMetafiles>(*objects_);
    // Takes the numbers 1 to 4, which the catalog and the trailer name as literals; an object
    // added before this loop would break them.
    for (int i = kCatalog; i <= kPageTree; ++i) objects_->add();
    pages_->writeSharedResources();
    fonts_->startDocument();
}

void PdfWriter::endDoc() {
    objects_->write(kCatalog, catalog());
    objects_->write(kPageTree, pages_->tree());
    writeOutlines();
    objects_->write(kInformation, information());
    if (objects_->security().active()) {
        securityObject_ = objects_->add();
        objects_->write(securityObject_, objects_->security().dictionary());
    }
    complete_ = true;
}

std::string PdfWriter::catalog() const {
    std::string text("<<\r\n");
    if (!pages_->all().empty())
        put(text, "/OpenAction [ ", pages_->all().front().object, " 0 R /Fit ]\r\n");
    return text.append(
        "/Outlines 3 0 R\r\n/PageMode /UseNone\r\n/Pages 4 0 R\r\n/Type /Catalog\r\n>>\r\n");
}

std::string PdfWriter::information() const {
    std::string text("<<\r\n");
    // Strings of an encrypted PDF are keyed by the number of the object they stand in, so the text
    // is made for kInformation. Empty settings leave no entry.
    const auto putEntry = [&](std::string_view key, int id) {
        const std::string& value = info_[static_cast<std::size_t>(id - PdfSetting::kAuthor)];
        if (!value.empty())
            put(text, key, ' ', objects_->text(kInformation, platform::utf16FromMarked(value)),
                "\r\n");
    };
    putEntry("/Title", PdfSetting::kTitle);
    putEntry("/Author", PdfSetting::kAuthor);
    putEntry("/Subject", PdfSetting::kSubject);
    putEntry("/Keywords", PdfSetting::kKeywords);
    putEntry("/Creator", PdfSetting::kCreator);
    putEntry("/Producer", PdfSetting::kProducer);
    const std::string date = objects_->text(kInformation, platform::pdfDate());
    put(text, "/CreationDate ", date, "\r\n/ModDate ", date, "\r\n");
    putEntry("/Trapped", PdfSetting::kTrapped);
    return text.append(">>\r\n");
}

// An item with the document's name, and below it one for each page that has a title.
void PdfWriter::writeOutlines() {
    std::vector<const PdfPage*> titled;
    for (const PdfPage& page : pages_->all())
        if (!page.title.empty()) titled.push_back(&page);
    const int count = static_cast<int>(titled.size());
    const std::u16string name = platform::utf16FromMarked(documentName_);
    // Without a name, or without a page to point to, there is no root item and the titled pages
    // hang directly below the outlines object.
    const int root = name.empty() || pages_->all().empty() ? 0 : objects_->add();
    const auto children = [](int first, int last, int shown) {
        std::string text;
        if (first <= last)
            put(text, "/First ", first, " 0 R\r\n/Last ", last, " 0 R\r\n/Count ", shown, "\r\n");
        return text;
    };
    const auto beginning = [this](int item, std::u16string_view title, int parent,
                                  const PdfPage& page) {
        std::string text;
        put(text, "<<\r\n/Title ", objects_->text(item, title), "\r\n/Parent ", parent,
            " 0 R\r\n/Dest [", page.object, " 0 R /XYZ null ", page.top, " null]\r\n");
        return text;
    };

    // The pages' items follow without a gap: what comes between fills objects that exist already.
    const int first = objects_->count() + 1;
    // With 10 objects so far and 3 titles the items are 11 to 13; without titles last is below
    // first, and children writes nothing.
    const int last = first + count - 1;
    objects_->write(kOutlines, "<<\r\n/Type /Outlines\r\n",
                    children(root ? root : first, root ? root : last, root ? count + 1 : count),
                    ">>\r\n");
    if (root)
        objects_->write(root, beginning(root, name, kOutlines, pages_->all().front()),
                        children(first, last, count), ">>\r\n");
    fonts_->endDocument();
    metafiles_->writeFaces();
    for (const PdfPage* page : titled) {
        const int item = objects_->add();
        std::string text =
            beginning(item, std::u16string_view(page->title).substr(0, kLongestTitle),
                      root ? root : int{kOutlines}, *page);
        if (item < last) put(text, "/Next ", item + 1, " 0 R\r\n");
        if (item > first) put(text, "/Prev ", item - 1, " 0 R\r\n");
        objects_->write(item, text, ">>\r\n");
    }
}

// /Size is one above the number of objects because a PDF also counts entry 0, and startxref is the
// length of the objects, where the directory begins. The zero byte at the end counts in
// documentSize.
std::string PdfWriter::ending() const {
    std::string text = objects_->directory();
    put(text, "<<\r\n");
    if (securityObject_ != 0) put(text, objects_->security().trailerEntries(securityObject_));
    put(text, "/Length 0\r\n/Root 1 0 R\r\n/Info 2 0 R\r\n/Size ", objects_->count() + 1,
        "\r\n/Type /XRef\r\n>>\r\nstartxref\r\n", objects_->size(), "\r\n%%EOF\r\n");
    text.push_back('\0');
    return text;
}

// False before endDoc, when the objects cannot be read, or when the sink refuses a piece; a
// failure among the objects keeps the ending from being sent.
bool PdfWriter::writeDocument(const std::function<bool(std::string_view)>& sink) const {
    return complete_ && objects_->read(sink) && sink(ending());
}

std::size_t PdfWriter::documentSize() const {
    return complete_ ? objects_->size() + ending().size() : 0;
}

bool PdfWriter::copyDocument(char* buffer) const {
    return writeDocument([&](std::string_view bytes) {
        buffer += bytes.copy(buffer, bytes.size());
        return true;
    });
}

}  // namespace ox
