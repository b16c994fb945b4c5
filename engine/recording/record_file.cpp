/*
 * Keeps recorded jobs in one scrambled file and adds a new job to those already in it. begin()
 * calls open(), which loads an existing file or starts an empty one. Then addCall() collects calls
 * in the stream that stream_ points to, addForm() and addPicture() store the files that they use,
 * and endPage() closes a page. finish() adds the job's prologue and epilogue and writes the whole
 * file anew from image(). The header is scrambled with kRecordFileKey, tables and contents with
 * key(), and load() must read in the order in which image() writes.
 */
#include "engine/recording/record_file.h"

#include <algorithm>
#include <cstdio>
#include <limits>
#include <optional>

#include "engine/form/cut_text.h"
#include "engine/form/token_list.h"
#include "engine/job/report_output.h"
#include "engine/recording/byte_cursor.h"
#include "engine/recording/recorder.h"
#include "platform/files.h"
#include "platform/kernel.h"

namespace ox {

namespace {

// The file's header holds lengths in 32 bits and counts in 16, hence both limits.
constexpr std::size_t kMostBytes = std::numeric_limits<std::int32_t>::max();
constexpr std::size_t kMostEntries = std::numeric_limits<std::int16_t>::max();
constexpr std::size_t kStoredHeader = sizeof(RecordHeader) + 1;

std::int32_t length(std::size_t size) {
    return static_cast<std::int32_t>(size);
}

// How much a table takes up, scrambled.
template <class Entry>
std::int64_t storedTable(std::int32_t count) {
    // An empty table is not stored at all, not even its salt: 3 entries of 16 bytes take 49 bytes,
    // none take 0.
    return count > 0 ? std::int64_t{count} * sizeof(Entry) + 1 : 0;
}

template <class Entry>
std::vector<Entry> entriesOf(ByteView table) {
    std::vector<Entry> entries(table.size() / sizeof(Entry));
    if (!entries.empty()) std::memcpy(entries.data(), table.data(), entries.size() * sizeof(Entry));
    return entries;
}

template <class Entry>
bool liesWithin(const Entry& entry, std::size_t size) {
    // No scrambled part is shorter than its salt.
    return entry.offset >= 0 && entry.length >= 1 &&
           std::uint64_t(entry.offset) + std::uint64_t(entry.length) <= size;
}

// A name may be empty, unlike the content, which has at least its salt. The sums are made in 64
// bits, so that large offsets cannot wrap around.
bool liesWithin(const PartEntry& part, std::size_t size, std::size_t names) {
    return part.nameOffset >= 0 && part.nameLength >= 0 &&
           std::uint64_t(part.nameOffset) + std::uint64_t(part.nameLength) <= names &&
           liesWithin(EpilogueEntry{part.offset, part.size}, size);
}

void storeTime(char (&field)[24]) {
    const platform::SYSTEMTIME now = platform::GetLocalTime();
    char text[64];
    std::snprintf(text, sizeof text, "%04d/%02d/%02d %02d:%02d:%02d:%03d", now.wYear, now.wMonth,
                  now.wDay, now.wHour, now.wMinute, now.wSecond, now.wMilliseconds);
    storeText(field, text);
}

std::string versionTime(const CallSink::FileTime& written) {
    const auto local = written ? platform::localTime(written->tv_sec) : std::nullopt;
    if (!local) return {};
    char text[32];
    const std::size_t size = std::strftime(text, sizeof text, "%Y%m%d%H%M%S", &*local);
    return {text, size};
}

void append(std::vector<std::uint8_t>& all, ByteView more) {
    all.insert(all.end(), more.begin(), more.end());
}

std::int32_t readHeader(ByteView file, RecordHeader& header) {
    ByteCursor cursor(file);
    const auto magic = cursor.take<std::int32_t>();
    // The magic is judged before the length of the rest: 10 bytes of something else are
    // kNotARecordFile, while 3 bytes, or a right start that is cut off, are kFileTooShort.
    if (cursor.whole() && magic != kRecordFileMagic) return kNotARecordFile;
    const ByteView stored = cursor.take(kStoredHeader);
    if (!cursor.whole()) return kFileTooShort;
    unscrambleSalted(stored, reinterpret_cast<std::uint8_t*>(&header), kRecordFileKey);
    return kOk;
}

}  // namespace

std::int32_t readRecordHeader(std::string_view path, RecordHeader& header) {
    platform::File file(path, platform::FileMode::Read);
    if (!file) return kCannotOpenFile;
    std::uint8_t start[sizeof kRecordFileMagic + kStoredHeader];
    return readHeader(ByteView(start).first(file.read(start, sizeof start)), header);
}

// The salt takes one byte more, even for empty input: 10 bytes give 11 and none give 1.
// unscrambled() turns both back, and also gives nothing for no bytes at all.
std::vector<std::uint8_t> RecordFile::scrambled(ByteView plain) const {
    Bytes stored(plain.size() + 1);
    if (!plain.empty()) scrambleSalted(plain, stored.data(), key());
    return stored;
}

std::vector<std::uint8_t> RecordFile::unscrambled(ByteView stored) const {
    Bytes plain(stored.empty() ? 0 : stored.size() - 1);
    if (!plain.empty()) unscrambleSalted(stored, plain.data(), key());
    return plain;
}

// Any 20 characters do; readers take the key from the header.
void RecordFile::makeKey() {
    // A longer key text is cut, and a shorter one is filled up with the end of kKeyTextFiller:
    // after a text of 3 characters come the filler's from the fourth on.
    std::string text(texts_.key.substr(0, kKeyTextFiller.size()));
    text += kKeyTextFiller.substr(text.size());
    scramblePrintableSalted(bytesOf(text), reinterpret_cast<std::uint8_t*>(header_.key),
                            kRecordFileKey);
}

std::int32_t RecordFile::open() {
    // Whatever an earlier job left is dropped. isOpen_ stays false on each failure below, which
    // makes addCall() and finish() refuse.
    header_ = {};
    forms_ = pictures_ = {};
    jobs_.clear();
    epilogues_.clear();
    pages_.clear();
    for (Bytes* bytes :
         {&pageBytes_, &prologueBytes_, &epilogueBytes_, &prologue_, &page_, &epilogue_})
        bytes->clear();
    stream_ = &prologue_;
    isOpen_ = false;
    // Only a new file keeps this key. load() replaces it with the one in the file's header, with
    // which the contents there are scrambled.
    makeKey();
    if (const auto file = platform::readFile(path_)) {
        if (const std::int32_t error = load(*file)) return error;
    } else if (platform::fileExists(path_)) {
        return kCannotOpenFile;  // its documents would be lost
    }
    // In a loaded file the first three are already the same, as compareTexts() saw to; the access
    // text is not compared and is replaced.
    storeText(header_.documentText, texts_.document);
    storeText(header_.recordName, texts_.name);
    storeText(header_.keyText, texts_.key);
    storeText(header_.access, texts_.access);
    isOpen_ = true;
    return kOk;
}

std::int32_t RecordFile::compareTexts(const RecordHeader& header) const {
    // The own texts go through storeText() as well, so that both sides are cut to the fields
    // alike. The first difference decides the result.
    RecordHeader own{};
    storeText(own.documentText, texts_.document);
    storeText(own.recordName, texts_.name);
    storeText(own.keyText, texts_.key);
    const auto same = [](const auto& a, const auto& b) {
        return std::strncmp(a, b, sizeof a) == 0;
    };
    if (!same(own.documentText, header.documentText)) return kOtherDocumentText;
    if (!same(own.recordName, header.recordName)) return kOtherRecordName;
    return same(own.keyText, header.keyText) ? kOk : kOtherKeyText;
}

std::int32_t RecordFile::load(ByteView file) {
    RecordHeader header;
    if (const std::int32_t error = readHeader(file, header)) return error;
    if (header.pageCount < 1) return kNotARecordFile;
    if (const std::int32_t error = compareTexts(header)) return error;
    header_ = header;
    // The end mark makes strlen stop within the field. A key whose length is not the one that
    // key() gives is refused before anything is unscrambled with it.
    header_.key[sizeof header_.key - 1] = '\0';
    if (std::strlen(header_.key) != key().size()) return kNotARecordFile;

    ByteCursor left(file.subspan(sizeof kRecordFileMagic + kStoredHeader));
    const Bytes forms = unscrambled(left.take(storedTable<PartEntry>(header.formCount)));
    const Bytes pictures = unscrambled(left.take(storedTable<PartEntry>(header.pictureCount)));
    jobs_ = entriesOf<RecordedJobEntry>(
        unscrambled(left.take(storedTable<RecordedJobEntry>(header.jobCount))));
    epilogues_ = entriesOf<EpilogueEntry>(
        unscrambled(left.take(storedTable<EpilogueEntry>(header.jobCount))));
    pages_ = entriesOf<RecordedPageEntry>(
        unscrambled(left.take(storedTable<RecordedPageEntry>(header.pageCount))));
    const Bytes formNames = unscrambled(left.take(header.formNamesLength));
    const Bytes pictureNames = unscrambled(left.take(header.pictureNamesLength));
    // These contents stay scrambled in memory, and image() writes them back as they are.
    const ByteView formBytes = left.take(header.formBytesLength);
    const ByteView pictureBytes = left.take(header.pictureBytesLength);
    const auto bytes = [&](std::int32_t size) {
        const ByteView taken = left.take(size);
        return Bytes(taken.begin(), taken.end());
    };
    prologueBytes_ = bytes(header.prologueBytesLength);
    epilogueBytes_ = bytes(header.epilogueBytesLength);
    pageBytes_ = bytes(header.pageBytesLength);
    if (!left.whole()) return kFileTooShort;

    const auto table = [](const Bytes& entries, const Bytes& names, ByteView content,
                          PartTable& parts) {
        auto read = entriesOf<PartEntry>(entries);
        // PartTable requires entries that lie within its names and bytes, so they are checked
        // before it is made; one bad entry refuses the whole file.
        const bool good = std::ranges::all_of(read, [&](const PartEntry& part) {
            return liesWithin(part, content.size(), names.size());
        });
        if (good)
            parts = PartTable(std::move(read), std::string(names.begin(), names.end()),
                              Bytes(content.begin(), content.end()));
        return good;
    };
    return table(forms, formNames, formBytes, forms_) &&
                   table(pictures, pictureNames, pictureBytes, pictures_)
               ? kOk
               : std::int32_t{kNotARecordFile};
}

void RecordFile::begin(std::int32_t width, std::int32_t height) {
    if (open() != kOk) return;
    RecordedJobEntry entry{};
    entry.width = width;
    entry.height = height;
    jobs_.push_back(entry);
}

bool RecordFile::addCall(ByteView call) {
    // The stream stays below kMostBytes, so that its length still fits 32 bits when the salt is
    // added.
    if (!isOpen_ || call.size() >= kMostBytes - stream_->size()) return false;
    append(*stream_, call);
    return true;
}

// Named "form.oxf;2;20260131093000", so that each version of a form that changed between two jobs
// stays.
std::int32_t RecordFile::addForm(std::string_view name, ByteView bytes, const FileTime& written) {
    constexpr std::size_t kLongestVersion = 9;
    std::int32_t version = 1;
    for (std::size_t i = 0; i < forms_.entries().size(); ++i) {
        const TokenList earlier(std::string(forms_.name(i)), ';');
        if (earlier[0] != name) continue;
        const auto number = static_cast<std::int32_t>(i) + 1;
        const bool hasVersion = earlier.size() > 1;
        // Nine digits at most, so that the next version still fits 32 bits: 999999999 becomes
        // 1000000000. A form with an empty or longer version is used as it is, whatever its
        // content.
        if (hasVersion && (earlier[1].empty() || earlier[1].size() > kLongestVersion))
            return number;
        if (std::ranges::equal(unscrambled(forms_.content(i)), bytes)) return number;
        // The last earlier form of this name sets the number: after version 1 with other content
        // comes 2. A name without a version counts as 1.
        version = (hasVersion ? earlier.number(1) : 1) + 1;
    }
    return forms_.add(
        std::string(name) + ";" + std::to_string(version) + ";" + versionTime(written),
        scrambled(bytes));
}

// Gives the name under which the picture is stored, which may differ from the asked one: that one
// is kept if it is free or already holds the same bytes, else a new one is made. Empty when the
// table cannot take it.
std::string RecordFile::addPicture(std::string_view name, ByteView bytes) {
    std::string free(name);
    for (std::size_t i = 0; i < pictures_.entries().size(); ++i)
        if (pictures_.name(i) == name &&
            std::ranges::equal(unscrambled(pictures_.content(i)), bytes))
            return free;
    while (pictures_.hasName(free)) free = nextMemoryName();
    return pictures_.add(free, scrambled(bytes)) ? free : std::string();
}

bool RecordFile::endPage(const PageEntry&) {
    if (pages_.size() >= kMostEntries || page_.size() >= kMostBytes - pageBytes_.size())
        return false;
    RecordedPageEntry entry{};
    // The offset is the size before the page is appended, and the length counts the salt: behind
    // 300 stored bytes, a page of 100 has offset 300 and length 101. The job's number counts from
    // 1, since begin() has already added its entry.
    entry.offset = length(pageBytes_.size());
    entry.length = length(page_.size() + 1);
    entry.job = length(jobs_.size());
    storeTime(entry.ended);
    std::ranges::copy(entry.ended, entry.endedAgain);
    pages_.push_back(entry);
    append(pageBytes_, scrambled(page_));
    page_.clear();
    return true;
}

std::vector<std::uint8_t> RecordFile::image() {
    const auto count = [](std::size_t size) { return static_cast<std::int16_t>(size); };
    const auto nameLength = [](const std::string& names) {
        return names.empty() ? 0 : length(names.size() + 1);
    };
    header_.formNamesLength = nameLength(forms_.names());
    header_.pictureNamesLength = nameLength(pictures_.names());
    header_.formCount = count(forms_.entries().size());
    header_.formBytesLength = length(forms_.bytes().size());
    header_.pictureCount = count(pictures_.entries().size());
    header_.pictureBytesLength = length(pictures_.bytes().size());
    header_.pageCount = count(pages_.size());
    header_.pageBytesLength = length(pageBytes_.size());
    header_.jobCount = count(jobs_.size());
    header_.prologueBytesLength = length(prologueBytes_.size());
    header_.epilogueBytesLength = length(epilogueBytes_.size());
    storeTime(header_.written);

    Bytes file(sizeof kRecordFileMagic + kStoredHeader);
    std::memcpy(file.data(), &kRecordFileMagic, sizeof kRecordFileMagic);
    scrambleSalted(bytesOf(header_), &file[sizeof kRecordFileMagic], kRecordFileKey);
    for (const ByteView table : {bytesOf(forms_.entries()), bytesOf(pictures_.entries()),
                                 bytesOf(jobs_), bytesOf(epilogues_), bytesOf(pages_),
                                 bytesOf(forms_.names()), bytesOf(pictures_.names())})
        if (!table.empty()) append(file, scrambled(table));
    // These were scrambled piece by piece when they were added, and the entries' offsets and
    // lengths count them as stored, so they are appended unchanged.
    for (const ByteView bytes : {forms_.bytes(), pictures_.bytes(), ByteView(prologueBytes_),
                                 ByteView(epilogueBytes_), ByteView(pageBytes_)})
        append(file, bytes);
    return file;
}

std::int32_t RecordFile::finish(ReportOutput& report) {
    // Checked before the entries change. The sum of all four keeps the prologue and the epilogue
    // bytes within 32 bits, salt included.
    const std::size_t size =
        prologue_.size() + epilogue_.size() + prologueBytes_.size() + epilogueBytes_.size();
    if (!isOpen_ || jobs_.size() > kMostEntries || size >= kMostBytes) return kRecordingFailed;
    RecordedJobEntry& entry = jobs_.back();
    entry.offset = length(prologueBytes_.size());
    entry.length = length(prologue_.size() + 1);
    for (std::size_t i = 0; i < std::size(entry.keys); ++i)
        storeText(entry.keys[i], report.keys[i]);
    // One for each job, so that epilogues_ stays as long as jobs_: load() reads both tables with
    // the same count.
    epilogues_.push_back({length(epilogueBytes_.size()), length(epilogue_.size() + 1)});
    append(prologueBytes_, scrambled(prologue_));
    append(epilogueBytes_, scrambled(epilogue_));
    return platform::replaceFile(path_, image(), platform::FileUse::Output) ? kOk
                                                                            : kRecordingFailed;
}

}  // namespace ox
