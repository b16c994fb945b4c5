// The values and per-field overrides that a caller sets for the fields of one page or label.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "engine/form/field_finder.h"
#include "engine/form/records.h"

namespace ox {

// Where a text came from: one in code page 932 counts its width in bytes.
enum class TextSource { kBytes, kUnits };

struct DataValue {
    std::u16string text;
    TextSource source = TextSource::kBytes;
    // The cells whose value was refused; a field has one, 0. What is shown instead is not for
    // formulas.
    std::vector<std::int32_t> refused{};
    bool isCalculated = false;  // by a formula, not given
    bool isHidden = false;      // until the next drawing, as its formula failed in this one

    bool isRefused(std::int32_t cell = 0) const {
        return std::ranges::find(refused, cell) != refused.end();
    }
    bool hasValue() const { return !text.empty() && !isHidden; }  // an empty text is none
};

constexpr int kGridRows = 100;

constexpr char kCellSeparator = 7;  // between the cells of a row

struct GridValue {
    std::array<std::optional<DataValue>, kGridRows> rows;
};

// Barcode text, picture file name, picture bytes or graph data.
struct BigValue {
    bool isBytes = false;
    std::string data;
};

enum class FieldAttributeId : std::int32_t {
    kFontSize = 1,
    kBold = 2,
    kItalic = 3,
    kAlignment = 4,
    kUnderline = 5,
    kStrikeOut = 6,
    kTextColour = 7,
    kBackgroundColour = 8,
    kLineDistance = 9,
    kOutlineColour = 10,
};

// Answers by object kind and index of a field's first record; null or nothing where no value is
// set.
class FieldValues {
  public:
    const DataValue* data(RecordKind kind, std::int32_t record) const;
    const GridValue* grid(std::int32_t record) const;
    const BigValue* big(std::int32_t record) const;
    // Column and row count from 1 and matter for grids only; an override for 0 counts for any cell.
    std::optional<std::int32_t> attribute(RecordKind kind, FieldAttributeId id, std::int32_t record,
                                          std::int32_t column = 0, std::int32_t row = 0) const;
    // The same in the place of a record's member. False where no value is set.
    template <class Member>
    bool applyOverride(RecordKind kind, FieldAttributeId id, std::int32_t record, Member& member,
                       std::int32_t column = 0, std::int32_t row = 0) const {
        const auto value = attribute(kind, id, record, column, row);
        if (value) member = static_cast<Member>(*value);
        return value.has_value();
    }
    bool hasAttributes() const { return !attributes_.empty(); }

    DataValue& editData(RecordKind kind, std::int32_t record) { return data_[{kind, record}]; }
    GridValue& editGrid(std::int32_t record) { return grids_[record]; }
    BigValue& editBig(std::int32_t record) { return bigs_[record]; }
    void clearBig(std::int32_t record) { bigs_.erase(record); }
    // Where several overrides count for a field or cell, the one that was set first wins.
    void setAttribute(RecordKind kind, FieldAttributeId id, std::int32_t record,
                      std::int32_t column, std::int32_t row, std::int32_t value);

    void takeResults(const FieldValues& others);  // what formulas gave there
    void clearAttributes() { attributes_.clear(); }
    void clear();  // values and attributes

    // Of the section that the values are for. Another one begins with new FieldValues.
    FieldFinder finder;

  private:
    using AttributeKey =
        std::tuple<RecordKind, FieldAttributeId, std::int32_t, std::int32_t, std::int32_t>;

    std::map<std::pair<RecordKind, std::int32_t>, DataValue> data_;
    std::unordered_map<std::int32_t, GridValue> grids_;
    std::unordered_map<std::int32_t, BigValue> bigs_;
    struct Attribute {
        std::size_t order;  // of its setting
        std::int32_t value;
    };
    std::map<AttributeKey, Attribute> attributes_;
};

}  // namespace ox
