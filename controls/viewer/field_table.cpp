/*
 * Turns the fields of a document into a binary table and back, and builds the whole saved file
 * around that table. The table is two runs of packed entries, items first and grid cells second;
 * each run begins with a 32-bit count, and each entry is followed by its texts without
 * terminators. Writer gathers one run and remembers whether a number failed to fit, while Reader
 * walks the same layout with one cursor, so both must agree on the order of texts. savedDocument
 * puts the table behind the document image, packs both together under a key and sets three plain
 * numbers in front.
 */
#include "controls/viewer/field_table.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <limits>
#include <string>

#include "engine/api/field_setters.h"
#include "engine/recording/byte_coders.h"
#include "engine/recording/byte_cursor.h"

namespace ox::controls {

namespace {

using Bytes = std::vector<std::uint8_t>;

// Bits of `limits`; an entry with both a minimum and a maximum holds 3.
constexpr std::uint8_t kHasMinimum = 1;
constexpr std::uint8_t kHasMaximum = 2;

#pragma pack(push, 1)
// What both kinds of entries begin with.
struct Place {
    std::int32_t left;  // twips on the page
    std::int32_t top;
    std::int32_t right;
    std::int32_t bottom;
    // Writer leaves these four at 0, because fillCommon puts the whole position into left to
    // bottom.
    std::int32_t labelX;  // added to them, as the next four
    std::int32_t labelY;
    std::int32_t originX;
    std::int32_t originY;
    std::int32_t order;
    std::int16_t page;
    std::int16_t drawing;  // of its label number on the page
};

// Older readers look at the first bytes of the maximum alone. The others lie where they take no
// notice, low byte first; a maximum whose other bytes are all 0 is unknown, and 0.0 is written as
// -0.0, which is not.
struct ItemEntry {
    Place place;
    std::int16_t valueLength;  // of texts in UTF-16 units
    std::int16_t optionsLength;
    std::int16_t maximumLength;
    std::uint8_t label;
    std::uint8_t nameLength;
    std::uint8_t referenceLength;
    std::uint8_t kind;
    std::uint8_t selectionLimit;
    std::uint8_t enabled;
    std::uint8_t characterType;  // 1 text, 2 a number
    std::uint8_t limits;
    std::uint8_t multiline;
    std::uint8_t referenceColumn;
    std::uint8_t referenceRow;
    // Bytes 2 to 7 of the double, while bytes 0 and 1 are in `maximum` at the end. In a cell the
    // split is four and four.
    std::uint8_t maximumRest[6];
    std::uint8_t reserved63;
    double minimum;
    std::uint8_t maximum[2];
};
// 40 bytes of place, 6 of lengths and 11 single bytes bring maximumRest to 57. Entries are copied
// as raw bytes, so moving or widening a member changes the file format.
static_assert(sizeof(ItemEntry) == 74 && offsetof(ItemEntry, maximumRest) == 57);

struct CellEntry {
    Place place;
    std::int16_t valueLength;
    std::int16_t maximumLength;
    std::uint8_t label;
    std::uint8_t nameLength;
    std::uint8_t enabled;
    std::uint8_t characterType;
    std::uint8_t limits;
    std::uint8_t multiline;
    std::uint8_t column;
    std::uint8_t row;
    std::uint8_t maximumRest[4];
    double minimum;
    std::uint8_t maximum[4];
};
static_assert(sizeof(CellEntry) == 68 && offsetof(CellEntry, maximumRest) == 52);
#pragma pack(pop)

// The entries of one kind, their number before them.
class Writer {
  public:
    // False once a number did not fit.
    bool isWhole() const { return isWhole_; }

    // Refuses negative values and those above the type's maximum, but stores the cut value all the
    // same: a name of 256 units gets the length 0. The run is therefore worthless once isWhole()
    // is false, and it never becomes true again.
    template <class Field>
    void fit(Field& field, std::int64_t value) {
        isWhole_ = isWhole_ && value >= 0 && value <= std::numeric_limits<Field>::max();
        field = static_cast<Field>(value);
    }
    // Lengths use all of their bits.
    void fitLength(std::int16_t& field, std::size_t length) {
        // A length of 40000 is stored as -25536; Reader::length goes through the unsigned type to
        // get 40000 back.
        isWhole_ = isWhole_ && length <= 0xFFFF;
        field = static_cast<std::int16_t>(length);
    }
    void add(const void* data, std::size_t size) {
        const auto* const bytes = static_cast<const std::uint8_t*>(data);
        bytes_.insert(bytes_.end(), bytes, bytes + size);
    }
    void add(std::u16string_view text) { add(text.data(), text.size() * sizeof(char16_t)); }

    // Relies on an entry that was set to zero before, since it returns early without a maximum and
    // leaves those bytes alone.
    template <class Entry>
    void fillCommon(Entry& entry, const InputField& field) {
        entry.place.left = field.left;
        entry.place.top = field.top;
        entry.place.right = field.left + field.width;
        entry.place.bottom = field.top + field.height;
        entry.place.order = field.order;
        fit(entry.place.page, field.page);
        fit(entry.place.drawing, field.drawing);
        fitLength(entry.valueLength, field.value.size());
        // A negative maximum length becomes a huge std::size_t here and so makes the run unfit.
        fitLength(entry.maximumLength, static_cast<std::size_t>(field.maximumLength));
        fit(entry.label, field.label);
        fit(entry.nameLength, std::ssize(field.name));
        entry.enabled = field.enabled;
        entry.characterType = field.numeric ? 2 : 1;
        entry.limits = static_cast<std::uint8_t>((field.minimum ? kHasMinimum : 0) |
                                                 (field.maximum ? kHasMaximum : 0));
        entry.multiline = field.multiline;
        entry.minimum = field.minimum.value_or(0);
        if (!field.maximum) return;
        // The sign bit of -0.0 puts 0x80 into the last byte of maximumRest, which marks the
        // maximum as known. In comparisons it equals 0.0, so isAccepted gives the same answers.
        const double maximum = *field.maximum == 0 ? -0.0 : *field.maximum;
        std::uint8_t bytes[sizeof maximum];
        std::memcpy(bytes, &maximum, sizeof maximum);
        std::memcpy(entry.maximum, bytes, sizeof entry.maximum);
        std::memcpy(entry.maximumRest, bytes + sizeof entry.maximum, sizeof entry.maximumRest);
    }

    std::size_t size() const { return bytes_.size(); }

    void addItem(const InputField& field) {
        ++count_;
        ItemEntry entry{};
        fillCommon(entry, field);
        fitLength(entry.optionsLength, field.options.size());
        fit(entry.referenceLength, std::ssize(field.referenceName));
        entry.kind = static_cast<std::uint8_t>(field.kind);
        entry.selectionLimit = static_cast<std::uint8_t>(field.selectionLimit);
        fit(entry.referenceColumn, field.referenceColumn);
        fit(entry.referenceRow, field.referenceRow);
        add(&entry, sizeof entry);
        // Reader takes the texts in just this order: name in readAll, value in readCommon, the
        // other two in readRest.
        for (const std::u16string* text :
             {&field.name, &field.value, &field.options, &field.referenceName})
            add(*text);
    }
    void addCell(const InputField& field) {
        ++count_;
        CellEntry entry{};
        fillCommon(entry, field);
        fit(entry.column, field.column);
        fit(entry.row, field.row);
        add(&entry, sizeof entry);
        add(field.name);
        add(field.value);
    }

    // Fills in the count at the front, which is known only now, and gives the bytes away. The
    // Writer is used up after it.
    Bytes take() {
        std::memcpy(bytes_.data(), &count_, sizeof count_);
        return std::move(bytes_);
    }

  private:
    std::int32_t count_ = 0;
    // Begins with room for the count, so size() is never below 4 and a run without entries is four
    // zero bytes.
    Bytes bytes_ = Bytes(sizeof count_);
    bool isWhole_ = true;
};

class Reader {
  public:
    explicit Reader(ByteView table) : table_(table) {}

    std::optional<std::vector<InputField>> read() {
        readAll<ItemEntry>();
        readAll<CellEntry>();
        // One check at the end is enough: fields made from a table that broke off are dropped
        // together with the rest.
        if (!table_.whole()) return std::nullopt;
        return std::move(fields_);
    }

  private:
    std::u16string text(std::int64_t length) {
        const ByteView bytes = table_.take(length * std::int64_t{sizeof(char16_t)});
        // Sized by the bytes the cursor gave, not by the length asked for, so the copy stays
        // within them. They are copied because they need not be aligned for char16_t.
        std::u16string text(bytes.size() / sizeof(char16_t), u'\0');
        if (!text.empty()) std::memcpy(text.data(), bytes.data(), bytes.size());
        return text;
    }
    static std::int64_t length(std::int16_t stored) { return static_cast<std::uint16_t>(stored); }

    template <class Entry>
    void readAll() {
        const auto count = table_.take<std::int32_t>();
        // A negative count reads nothing, and one that is too large ends as soon as the cursor
        // runs out of table.
        for (std::int32_t i = 0; i < count && table_.whole(); ++i) {
            const auto entry = table_.take<Entry>();
            InputField field;
            field.page = entry.place.page;
            field.label = entry.label;
            // Drawings count from 1, as InputFields::findAll does; a stored 0 or less is taken as
            // the first.
            field.drawing = std::max<std::int32_t>(entry.place.drawing, 1);
            field.name = text(entry.nameLength);
            if constexpr (std::is_same_v<Entry, CellEntry>) {
                field.column = entry.column;
                field.row = entry.row;
            }
            readCommon(entry, field);
            if constexpr (std::is_same_v<Entry, ItemEntry>) readRest(entry, field);
            fields_.push_back(std::move(field));
        }
    }

    template <class Entry>
    void readCommon(const Entry& entry, InputField& field) {
        field.value = withCommas(text(length(entry.valueLength)));  // as older ones have them
        field.order = entry.place.order;
        field.enabled = entry.enabled != 0;
        field.numeric = entry.characterType == 2;
        field.multiline = entry.multiline != 0;
        field.maximumLength = entry.maximumLength;
        if (entry.limits & kHasMinimum) field.minimum = entry.minimum;
        // In an item 100.0 has the bytes 0 0 in `maximum` and 0 0 0 0 59 40 (hexadecimal) in
        // maximumRest; the last two make it known. Otherwise field.maximum stays empty and no
        // upper limit applies.
        const bool isKnown = entry.limits & kHasMaximum &&
                             std::any_of(std::begin(entry.maximumRest), std::end(entry.maximumRest),
                                         [](int b) { return b != 0; });
        if (!isKnown) return;
        double maximum = 0;
        auto* const bytes = reinterpret_cast<std::uint8_t*>(&maximum);
        std::memcpy(bytes, entry.maximum, sizeof entry.maximum);
        std::memcpy(bytes + sizeof entry.maximum, entry.maximumRest, sizeof entry.maximumRest);
        field.maximum = maximum;
    }

    void readRest(const ItemEntry& entry, InputField& field) {
        field.options = text(length(entry.optionsLength));
        field.referenceName = text(entry.referenceLength);
        field.referenceColumn = entry.referenceColumn;
        field.referenceRow = entry.referenceRow;
        field.kind = static_cast<FieldItemKind>(entry.kind);
    }

    ByteCursor table_;
    std::vector<InputField> fields_;
};

// May end early where it becomes too long.
std::optional<Bytes> tableOf(InputFields& fields, bool onlyChanged) {
    Writer items;
    Writer cells;
    for (std::int32_t page = 1; page <= fields.pageCount(); ++page) {
        // A page with revision 0 has no changes, so it need not even be loaded.
        if (onlyChanged && fields.revision(page) == 0) continue;
        for (const InputFields::Index index : fields.ofPage(page)) {
            const InputField& field = fields[index];
            if (onlyChanged && !field.isChanged()) continue;
            if (field.isCell())
                cells.addCell(field);
            else
                items.addItem(field);
        }
        // Both sizes already include their counts, so the sum is the size of the finished table.
        // Stopping here still gives one above the limit, by which the caller sees that it is too
        // long.
        if (items.size() + cells.size() > kLongestFieldTable) break;
    }
    if (!items.isWhole() || !cells.isWhole()) return std::nullopt;
    Bytes table = items.take();
    const Bytes rest = cells.take();
    table.insert(table.end(), rest.begin(), rest.end());
    return table;
}

}  // namespace

std::optional<Bytes> writeFieldTable(InputFields& fields) {
    auto table = tableOf(fields, false);
    // The second try can be too long as well; savedDocument checks the size again.
    if (table && table->size() > kLongestFieldTable) table = tableOf(fields, true);
    return table;
}

std::optional<std::vector<InputField>> readFieldTable(ByteView table) {
    return Reader(table).read();
}

std::optional<Bytes> savedDocument(const ReportDocument& document, InputFields& fields,
                                   std::string_view password) {
    constexpr std::size_t kLongestPassword = 100;
    const auto table = writeFieldTable(fields);
    // The password is measured in bytes, so 100 may be only 50 double-byte characters.
    if (!table || table->size() > kLongestFieldTable || password.size() > kLongestPassword)
        return std::nullopt;
    Bytes plain(document.image().begin(), document.image().end());
    plain.insert(plain.end(), table->begin(), table->end());
    // The sizes in the head are signed 32-bit numbers.
    if (plain.size() > std::numeric_limits<std::int32_t>::max()) return std::nullopt;

    const std::int32_t form = password.empty() ? kSavedForm : kPasswordForm;
    // The second number is the size before packing. The third tells where the table begins: with
    // an image of 1000 bytes and an empty table of 8 they are 1008 and 8, and the table starts at
    // 1008 - 8 = 1000. The head itself is neither packed nor scrambled.
    const std::int32_t head[] = {document.family() * 1000 + form,
                                 static_cast<std::int32_t>(plain.size()),
                                 static_cast<std::int32_t>(table->size())};
    const std::string key = password.empty() ? std::string(kDocumentKey)
                                             : std::string(password) + std::string(kPasswordSuffix);
    // Room for the largest result; it is cut to the stored size below.
    Bytes saved(sizeof head + deflateBound(plain.size()));
    std::memcpy(saved.data(), head, sizeof head);
    const std::int64_t stored = compressScramble(plain, ByteRoom(saved).subspan(sizeof head), key);
    if (stored < 1) return std::nullopt;
    saved.resize(sizeof head + static_cast<std::size_t>(stored));
    return saved;
}

}  // namespace ox::controls
