/*
 * Turns the bytes of a report document into a checked, read-only ReportDocument. read() tells
 * plain from stored form by the kind in the first word, inflates a stored one, and lets
 * readImage() cut the image into tables, names, contents and calls. The parts kept are views into
 * image_, so that buffer must not be resized or replaced once readImage() has begun. The lookups
 * further down rely on the checks made here and test only the number or name they are given.
 */
#include "engine/recording/document.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "engine/form/form_model.h"
#include "engine/form/token_list.h"
#include "engine/recording/byte_cursor.h"
#include "engine/recording/visit_calls.h"
#include "platform/codepage.h"

namespace ox {

namespace {

// Copies the entry out because the tables lie at any offset in the image and may not be aligned
// for Entry. The caller keeps n within the table.
template <class Entry>
Entry entryAt(ByteView table, std::size_t n) {
    Entry entry;
    std::memcpy(&entry, table.data() + n * sizeof entry, sizeof entry);
    return entry;
}

// Nothing when the part does not lie within the whole.
std::optional<ByteView> partOf(ByteView whole, std::int32_t offset, std::int32_t size) {
    // The sum is made in 64 bits: offset 2147483647 with size 1 would overflow in 32 and could
    // pass as lying within the whole.
    if (offset < 0 || size < 0 || std::int64_t{offset} + size > std::ssize(whole))
        return std::nullopt;
    return whole.subspan(static_cast<std::size_t>(offset), static_cast<std::size_t>(size));
}

std::string_view textOf(ByteView bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Splits the family into its two digits: 32 has tens 3 and remainder 2 and passes, while 23 fails
// on the remainder and 52 on the tens.
constexpr bool isFamily(std::int32_t family) {
    const std::int32_t tens = family / 10;
    return tens >= 2 && tens <= 4 && (family % 10 == 1 || family % 10 == 2);
}

// A kind is the family times 1000 plus the form, so 31000 + kPlainForm is a plain document of
// family 31.
constexpr bool isPlainKind(std::int32_t kind) {
    return kind % 1000 == kPlainForm && isFamily(kind / 1000);
}

// Gives 0 when the bytes are too few. As a kind, 0 belongs to no family, so empty input is refused
// without a length check of its own.
std::int32_t numberAt(ByteView bytes, std::size_t offset) {
    std::int32_t number = 0;
    if (bytes.size() >= offset + sizeof number) std::memcpy(&number, &bytes[offset], sizeof number);
    return number;
}

// What readHead finds. stored is a view into the caller's bytes, which must outlive it, and
// plainLength includes the field table.
struct StoredDocument {
    ByteView stored;
    std::int64_t plainLength = 0;
    std::int64_t fieldTableLength = 0;
    std::string key;
    std::int32_t form = 0;
};

// The head of a stored document; false when its numbers cannot be.
bool readHead(ByteView bytes, std::string_view password, StoredDocument& document) {
    constexpr std::size_t kLongestPassword = 100;
    constexpr std::int32_t kLongestFieldTable = 0xA00000;
    document.form = numberAt(bytes, 0) % 1000;
    const bool isSaved = document.form >= kSavedForm;
    // The kind is at 0 and the plain length at 4; only saved documents add the length of the field
    // table at 8, which makes their head 12 bytes.
    const std::size_t head = isSaved ? 12 : 8;
    if (bytes.size() <= head || password.size() > kLongestPassword) return false;
    document.plainLength = numberAt(bytes, 4);
    document.fieldTableLength = isSaved ? numberAt(bytes, 8) : 0;
    document.stored = bytes.subspan(head);
    document.key = document.form == kPasswordForm
                       ? std::string(password) + std::string(kPasswordSuffix)
                       : std::string(kDocumentKey);
    // Deflate makes nothing smaller than a 1032nd: a longer plain length would only take memory.
    const std::int64_t longest = static_cast<std::int64_t>(document.stored.size()) * 1032 + 1024;
    // With 10 stored bytes the longest plain length is 10 * 1032 + 1024 = 11344. The field table
    // must be shorter than the whole, so the image before it is never empty.
    return document.plainLength >= 8 && document.plainLength <= longest &&
           document.fieldTableLength >= 0 && document.fieldTableLength <= kLongestFieldTable &&
           document.fieldTableLength < document.plainLength;
}

// Pages are drawn on a job that the first segment has started.
bool startsDocument(ByteView calls) {
    // Has to differ from kOk and from the error codes of visitCalls, since the result alone tells
    // whether a StartDoc was met.
    constexpr std::int32_t kStarts = 1;
    return visitCalls(calls, [](const auto& call) {
               return std::is_same_v<std::decay_t<decltype(call)>, StartDoc> ? kStarts
                                                                             : std::int32_t{kOk};
           }) == kStarts;
}

// Walks all the calls once, so a segment that visitCalls cannot follow fails here and not in a
// player. Exactly kMostFormsOnPage forms still pass; one more ends the walk with kBadCalls.
bool isGoodSegment(ByteView calls) {
    std::int32_t forms = 0;
    return visitCalls(calls, [&](const auto& call) {
               using Call = std::decay_t<decltype(call)>;
               if (std::is_same_v<Call, DrawForm> || std::is_same_v<Call, DrawSection>) ++forms;
               return forms > kMostFormsOnPage ? kBadCalls : std::int32_t{kOk};
           }) == kOk;
}

}  // namespace

std::shared_ptr<const ReportDocument> ReportDocument::read(std::vector<std::uint8_t> bytes,
                                                           std::string_view password,
                                                           ReadError& error) {
    // The constructor is private, so std::make_shared cannot reach it.
    const std::shared_ptr<ReportDocument> document(new ReportDocument);
    const std::int32_t kind = numberAt(bytes, 0);
    const auto failed = [&](ReadError reason) {
        error = reason;
        return nullptr;
    };
    error = ReadError::kNone;
    if (isPlainKind(kind)) {
        // A plain document is all image, which leaves fieldTable() empty.
        document->image_ = std::move(bytes);
        document->imageLength_ = document->image_.size();
    } else {
        const std::int32_t form = kind % 1000;
        StoredDocument stored;
        // The password is handed on only for the form that uses one, so an overlong password does
        // no harm to other documents.
        if (!isFamily(kind / 1000) || form < kStoredForm || form > kPasswordForm ||
            !readHead(bytes, form == kPasswordForm ? password : std::string_view(), stored))
            return failed(ReadError::kNotADocument);
        const bool isSaved = form >= kSavedForm;
        std::vector<std::uint8_t> plain(static_cast<std::size_t>(stored.plainLength));
        // Both tests are needed: the inflated length must be the promised one, and the result must
        // itself begin with a plain kind, not with another stored document.
        if (unscrambleInflate(stored.stored, plain, stored.key) != stored.plainLength ||
            !isPlainKind(numberAt(plain, 0)))
            return failed(isSaved ? ReadError::kWrongPassword : ReadError::kDamaged);
        document->image_ = std::move(plain);
        // The field table is the tail of the plain bytes: of 5000 bytes with a table of 1200, the
        // image is the first 3800.
        document->imageLength_ =
            static_cast<std::size_t>(stored.plainLength - stored.fieldTableLength);
    }
    if (!document->readImage()) return failed(ReadError::kDamaged);
    return document;
}

bool ReportDocument::readImage() {
    const std::int32_t kind = numberAt(image_, 0);
    // The second digit of the family is 2 in documents with external characters, which also have
    // the longer header. For the others the rest of header_ stays zero.
    const bool hasChars = kind / 1000 % 10 == 2;
    ByteCursor image(this->image());
    const ByteView head = image.take(hasChars ? sizeof header_ : kShortHeader);
    if (!image.whole()) return false;
    std::memcpy(&header_, head.data(), head.size());

    const std::size_t pageEntry = kind / 10000 == 2 ? kShortPageEntry : sizeof(PageEntry);
    const std::int32_t charCount = hasChars ? header_.externalCharCount : 0;
    // The order of these takes is the layout of the image and cannot be changed. The cursor is
    // asked only once, after the last take, whether all of them fitted; until then no view may be
    // read.
    const ByteView formTable = image.take(std::int64_t{header_.formCount} * sizeof(PartEntry));
    const ByteView pictureTable =
        image.take(std::int64_t{header_.pictureCount} * sizeof(PartEntry));
    const ByteView index =
        image.take(header_.pageEntryCount * static_cast<std::int64_t>(pageEntry));
    const ByteView chars = image.take(std::int64_t{charCount} * sizeof(ExternalCharEntry));
    const ByteView formNames = image.take(header_.formNamesLength);
    const ByteView pictureNames = image.take(header_.pictureNamesLength);
    const ByteView formBytes = image.take(header_.formBytesLength);
    const ByteView pictureBytes = image.take(header_.pictureBytesLength);
    const ByteView calls = image.take(header_.callBytesLength);
    // The opening and closing segments have entries too, so two entries make a document without
    // pages.
    if (!image.whole() || header_.pageEntryCount < 2) return false;

    std::vector<Part> pictures;
    if (!readParts(formTable, formNames, formBytes, forms_) ||
        !readParts(pictureTable, pictureNames, pictureBytes, pictures) ||
        !readIndex(index, pageEntry, calls))
        return false;
    // Of pictures with the same name the first one counts, as emplace does not replace.
    for (const Part& picture : pictures) pictures_.emplace(picture.name, picture.bytes);
    // Comes after the pictures, because the characters find their bitmaps by name in pictures_.
    readExternalChars(chars);
    return true;
}

// Keeps the order of the table, since a form's number is its place in it, counted from 1.
bool ReportDocument::readParts(ByteView table, ByteView names, ByteView bytes,
                               std::vector<Part>& parts) {
    for (std::size_t n = 0; n < table.size() / sizeof(PartEntry); ++n) {
        const auto entry = entryAt<PartEntry>(table, n);
        const auto name = partOf(names, entry.nameOffset, entry.nameLength);
        const auto content = partOf(bytes, entry.offset, entry.size);
        if (!name || !content) return false;
        parts.push_back({textOf(*name), *content});
    }
    return true;
}

bool ReportDocument::readIndex(ByteView index, std::size_t entrySize, ByteView calls) {
    // Each segment uses up part of this allowance, which also bounds the checking work: with 1000
    // bytes of calls, a third segment of 400 fails as only 200 are left.
    std::size_t unread = calls.size();  // no two pages have the same calls
    for (std::size_t at = 0; at < index.size(); at += entrySize) {
        // Zeroed first, because short entries fill only the beginning and the remaining fields
        // must read as 0.
        PageEntry entry{};
        std::memcpy(&entry, index.data() + at, entrySize);
        const auto segment = partOf(calls, entry.offset, entry.length);
        if (!segment || segment->size() > unread || !isGoodSegment(*segment)) return false;
        unread -= segment->size();
        segments_.push_back({*segment,
                             {entry.width, entry.height, entry.top, entry.orientation,
                              entry.paperSize, entry.paperLength, entry.paperWidth}});
    }
    // front() needs at least one entry; readImage has already asked for two.
    return startsDocument(segments_.front().calls);
}

// The entry's place names its picture: the first looks for ::J1.BMP and then for ::G1.BMP.
void ReportDocument::readExternalChars(ByteView table) {
    for (std::size_t n = 0; n < table.size() / sizeof(ExternalCharEntry); ++n) {
        const auto entry = entryAt<ExternalCharEntry>(table, n);
        const std::string number = std::to_string(n + 1) + ".BMP";
        auto bitmap = picture("::J" + number);
        if (!bitmap) bitmap = picture("::G" + number);
        // A character whose picture did not fit has none.
        if (!bitmap) continue;
        // Lead byte 0x81 and trail byte 0x40 give the code 0x8140. An entry marked wide has its
        // UTF-16 unit already.
        const auto code = static_cast<std::uint16_t>(entry.leadByte << 8 | entry.trailByte);
        const char16_t unit = entry.isWide ? entry.unit : platform::charFrom932(code);
        externalChars_.emplace(unit, ExternalChar{entry, *bitmap});
    }
}

std::string_view ReportDocument::key(std::int32_t number) const {
    if (number < 1 || number > std::int32_t{kDocumentKeys}) return {};
    const char* const key = header_.keys[number - 1];
    // A key that fills its whole room has no terminating zero, hence the bounded length.
    return {key, strnlen(key, kDocumentKeyRoom)};
}

std::unique_ptr<FormSource> ReportDocument::form(std::string_view number) const {
    const std::int32_t n = toNumber(number);
    if (n < 1 || n > std::ssize(forms_)) return nullptr;
    return std::make_unique<FormMemorySource>(std::as_bytes(formBytes(n)));
}

ByteView ReportDocument::formBytes(std::int32_t number) const {
    return number < 1 || number > std::ssize(forms_)
               ? ByteView()
               : forms_[static_cast<std::size_t>(number) - 1].bytes;
}

// Nothing means that there is no such picture; a picture without bytes gives an empty view
// instead.
std::optional<ByteView> ReportDocument::picture(std::string_view name) const {
    const auto found = pictures_.find(name);
    if (found == pictures_.end()) return std::nullopt;
    return found->second;
}

std::optional<RecordedChar> ReportDocument::externalChar(const FormModel& form,
                                                         const TextFont& font,
                                                         platform::COLORREF colour,
                                                         char16_t unit) const {
    const auto matches = [&](const ExternalCharEntry& entry) {
        std::string_view face{entry.face, strnlen(entry.face, sizeof entry.face)};
        // A font number that the form knows outranks the recorded face name.
        if (const FontEntry* const own = entry.fontId >= 0 ? form.font(entry.fontId) : nullptr)
            face = {own->faceName, strnlen(own->faceName, sizeof own->faceName)};
        // The recorded face has room for one character less than its size, so a longer name is cut
        // to that before comparing.
        return face == std::string_view(font.face).substr(0, sizeof entry.face - 1) &&
               entry.size == font.size && entry.widthPercent == font.widthPercent &&
               entry.angle == font.angle && (entry.bold != 0) == font.bold &&
               (entry.italic != 0) == font.italic &&
               entry.colour == static_cast<std::int32_t>(colour);
    };
    const auto recorded = [](const ExternalChar& found) {
        return RecordedChar{found.bitmap, found.entry.isGlyph != 0, found.entry.offsetX,
                            found.entry.offsetY};
    };
    const auto [first, last] = externalChars_.equal_range(unit);
    const ExternalChar* glyph = nullptr;  // fits every font
    for (auto found = first; found != last; ++found) {
        if (matches(found->second.entry)) return recorded(found->second);
        // Only remembered, because a later entry of the same character may still match the font
        // exactly and is preferred.
        if (found->second.entry.isGlyph && !glyph) glyph = &found->second;
    }
    return glyph ? std::optional(recorded(*glyph)) : std::nullopt;
}

}  // namespace ox
