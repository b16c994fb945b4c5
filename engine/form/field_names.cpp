/*
 * Lists the fields of a section as fixed entries, separated text or structures, reads single items
 * of their definitions and keeps new names unique. The listings rest on listFields(), which goes
 * through the records kind by kind and takes heads only, without fixed big objects.
 * listSortedFields() first clears invalid orders in the section, so even a listing can change it,
 * and then sorts. The length functions add up sizes without building the text, so their rules for
 * leaving fields out have to match those of the listings.
 */
#include "engine/form/field_names.h"

#include <algorithm>
#include <cstring>
#include <span>
#include <unordered_map>
#include <unordered_set>

#include "engine/form/barcode_text.h"
#include "engine/form/calculated_fields.h"
#include "engine/form/cut_text.h"
#include "engine/form/error_codes.h"
#include "engine/form/field_order.h"
#include "engine/form/graph_text.h"
#include "engine/form/grid_text.h"
#include "engine/form/token_list.h"

namespace ox {
namespace {

constexpr std::size_t kEntrySize = 30;
// One byte more, for the type digit before the name.
constexpr std::size_t kTypedEntrySize = 31;
constexpr std::int64_t kMaxSheetCells = 100'000;  // more is damage
constexpr std::int32_t kMaxNameSteps = 100;
constexpr char kNoNameLeft[] = "$$$$";

std::span<const RecordKind> fieldKinds(DataFields data) {
    static constexpr RecordKind kKinds[] = {DATA, DATA2, GRID, BIG};
    return std::span(kKinds).subspan(data == DataFields::kAll ? 0 : 1);
}

bool isCalculated(const SectionSlot& section, const FieldRef& field) {
    return field.kind == DATA2 && hasFormula(section.text(DATA2, field.index));
}

std::string entryList(const std::vector<std::string>& entries, std::size_t entrySize) {
    // Each entry has a fixed place, the second at byte entrySize. Zeros fill up a short one, a
    // long one is cut, and one of full length has no zero behind it, so readers have to go by the
    // size.
    std::string list(entries.size() * entrySize, '\0');
    for (std::size_t i = 0; i < entries.size(); ++i)
        entries[i].copy(&list[i * entrySize], entrySize);
    return list;
}

std::string_view separatorText(std::int32_t separator) {
    return separator == '\t' ? "\t" : "\r\n";
}

FieldType typeOf(const SectionSlot& section, const FieldRef& field) {
    if (field.kind == GRID) return FieldType::kGrid;
    if (const auto* big = section.record<BigRecord>(field.kind, field.index)) {
        if (big->bigKind <= kBarcode) return FieldType::kBarcode;
        // A big kind that is not known counts as a graph too; sheetFields() turns it into an
        // image.
        return big->bigKind == kImage ? FieldType::kImage : FieldType::kGraph;
    }
    return isSelectButton(*section.record<Data2Record>(field.kind, field.index))
               ? FieldType::kSelectButton
               : FieldType::kData;
}

char codeOf(FieldType type) {
    return static_cast<char>('0' + static_cast<int>(type));
}

struct Cells {
    std::int64_t columns = 0;
    std::int64_t rows = 0;

    // Both counts come from the text of the definition: 1000 by 100 still passes, 1000 by 101 or a
    // count of zero does not.
    bool valid() const { return columns > 0 && rows > 0 && columns * rows <= kMaxSheetCells; }
};

Cells cellsOf(const SectionSlot& section, const FieldRef& field) {
    if (field.kind == GRID) {
        const GridText grid(section.text(GRID, field.index));
        return {grid.number(GridItem::kColumnCount), grid.number(GridItem::kRowCount)};
    }
    const TokenList tokens(section.text(field.kind, field.index));
    const GraphText graph(tokens);
    return {graph.categoryCount(), graph.seriesCount()};
}

// "(B3)": column letters and row number.
std::string gridCellSuffix(std::int64_t column, std::int64_t row) {
    std::string suffix = "(";
    // Columns count from 0: 1 gives B, 26 gives AA and 701 gives ZZ.
    if (column >= 26) suffix += static_cast<char>('A' + column / 26 - 1);
    suffix += static_cast<char>('A' + column % 26);
    return suffix + std::to_string(row) + ')';
}

bool isGraph(const SectionSlot& section, const FieldRef& field) {
    const auto* big = section.record<BigRecord>(field.kind, field.index);
    return big && big->bigKind == kGraph;
}

// Names of the section's fields, each with its first field; data fields before grids before others.
std::unordered_map<std::string_view, FieldRef> fieldsByName(const SectionSlot& section) {
    std::unordered_map<std::string_view, FieldRef> fields;
    // emplace keeps the first field of a name. The keys are views of the section's own names, so
    // these must stay in place while the map is used.
    for (const FieldRef& field : listFields(section))
        fields.emplace(section.fieldName(field.kind, field.index), field);
    return fields;
}

// Field09 to Field10, Field to Field_2.
std::string stepFieldNameNumber(const std::string& name) {
    constexpr std::size_t kMaxNumber = 8;
    std::size_t start = name.size();
    // Takes eight digits at most from the end, so the number stays small; digits before them count
    // as part of the name.
    while (start > 0 && name.size() - start < kMaxNumber && name[start - 1] >= '0' &&
           name[start - 1] <= '9')
        --start;
    // In a name of full length the cut takes the "_2" off again, so the result can equal the name;
    // callers must not expect a free or even a new one.
    if (start == name.size()) return std::string(cutText(name + "_2", kMaxFieldName));
    std::string number = std::to_string(toNumber(std::string_view(name).substr(start)) + 1);
    // Zeros keep the old width, and a longer number grows: 09 gives 10, 009 gives 010, 99 gives
    // 100.
    number.insert(0, std::max(name.size() - start, number.size()) - number.size(), '0');
    return std::string(cutText(name.substr(0, start) + number, kMaxFieldName));
}

std::string gridItem(const GridText& grid, std::int32_t item, std::int32_t column) {
    // Columns count from 1; any other column gives an empty text, not an error.
    const bool hasColumn = column >= 1 && column <= grid.number(GridItem::kColumnCount);
    switch (item) {
        case DefinitionItem::kMask:
            return std::string(hasColumn ? grid.tokenBehindCounts(column) : "");
        case DefinitionItem::kExpression:
        case DefinitionItem::kRowCount:
            return std::string(grid.token(GridItem::kRowCount));
        case DefinitionItem::kQuery:
            return std::string(grid.token(GridItem::kQuery));
        case DefinitionItem::kColumnCount:
            return std::string(grid.token(GridItem::kColumnCount));
        case DefinitionItem::kColumnName:
            return std::string(hasColumn ? grid.token(column - 1, GridColumnItem::kName) : "");
        default:
            return "";
    }
}

std::string definitionItem(const SectionSlot& section, const FieldRef& field, std::int32_t item,
                           std::int32_t column) {
    if (field.kind == GRID)
        return gridItem(GridText(section.text(GRID, field.index)), item, column);

    const TokenList tokens(section.text(field.kind, field.index));
    const auto token = [&](std::int64_t n) { return std::string(tokens[n]); };
    // Here the item number is itself the index of the token, so the values from kMask to kKeyword
    // must follow the order in the text.
    if (section.record<TextRecord>(field.kind, field.index))
        return item >= DefinitionItem::kMask && item <= DefinitionItem::kKeyword ? token(item) : "";

    const std::int16_t kind = section.record<BigRecord>(BIG, field.index)->bigKind;
    // The number in token 1 decides which token holds the data of a barcode; other kinds, apart
    // from graphs, have theirs in token 3.
    if (kind != kGraph)
        return item == DefinitionItem::kQuery
                   ? token(kind == kBarcode ? barcodeTokens(tokens.number(1)).data : 3)
                   : "";
    const GraphText graph(tokens);
    switch (item) {
        case DefinitionItem::kQuery:
            return token(graph.queryToken());
        case DefinitionItem::kGraphKind:
            return token(1);
        case DefinitionItem::kSeriesCount:
            return graph.isSingleValue() ? "0" : token(graph.seriesCountToken());
        case DefinitionItem::kCategoryCount:
            return graph.isSingleValue() ? "0" : token(graph.categoryCountToken());
        default:
            return "";
    }
}

// Big objects count here whether fixed or not.
bool findField(const SectionSlot& section, std::int32_t kind, std::string_view name,
               FieldRef& found) {
    const auto find = [&](RecordKind searched) {
        const auto index = findFieldHead(section, searched, name);
        if (index) found = {searched, *index, 0};
        return index.has_value();
    };
    // Kind 0 searches all four, and the first hit ends the search, so a DATA2 field hides a grid
    // of the same name. The big kinds are not told apart: asking for a barcode can also find a
    // graph.
    const bool big = kind >= kBarcode && kind <= kGraph;
    return ((kind == 0 || kind == DATA2) && find(DATA2)) ||
           ((kind == 0 || kind == DATA) && find(DATA)) ||
           ((kind == 0 || kind == GRID) && find(GRID)) || ((kind == 0 || big) && find(BIG));
}

}  // namespace

std::string_view nameOf(const SectionSlot& section, const FieldRef& field) {
    return cutText(section.fieldName(field.kind, field.index), kMaxFieldName);
}

std::vector<FieldRef> listFields(const SectionSlot& section, DataFields data) {
    std::vector<FieldRef> fields;
    for (const RecordKind kind : fieldKinds(data))
        for (std::int32_t i = 0; i < section.count(kind); ++i) {
            if (!isFieldHead(section, kind, i)) continue;
            if (kind == BIG && section.record<BigRecord>(BIG, i)->fixed != 0) continue;
            fields.push_back({kind, i, fieldOrder(section, kind, i)});
        }
    return fields;
}

std::vector<FieldRef> listSortedFields(SectionSlot& section, DataFields data) {
    // Has to come before listFields(), which copies the orders.
    for (const RecordKind kind : fieldKinds(data)) clearInvalidOrders(section, kind);
    std::vector<FieldRef> fields = listFields(section, data);
    // Stable, so fields of equal order stay in the order of kinds and records.
    std::ranges::stable_sort(fields, {}, &FieldRef::order);
    return fields;
}

std::string fieldNameList(const SectionSlot& section) {
    std::vector<std::string> entries;
    for (const FieldRef& field : listFields(section)) entries.emplace_back(nameOf(section, field));
    return entryList(entries, kEntrySize);
}

std::vector<FieldSummary> sortedFields(SectionSlot& section) {
    std::vector<FieldSummary> fields;
    for (const FieldRef& field : listSortedFields(section))
        fields.push_back({std::string(nameOf(section, field)), typeOf(section, field),
                          isCalculated(section, field)});
    return fields;
}

std::string sortedFieldNameList(SectionSlot& section, FieldPrefix prefix) {
    const bool typed = prefix == FieldPrefix::kType;
    std::vector<std::string> entries;
    for (const FieldSummary& field : sortedFields(section)) {
        std::string entry;
        // The type digit stands before each name, but the star only before calculated ones, so
        // there a name starts at byte 0 or 1 of its entry.
        if (typed)
            entry = codeOf(field.type);
        else if (field.calculated)
            entry = '*';
        entries.push_back(entry + field.name);
    }
    return entryList(entries, typed ? kTypedEntrySize : kEntrySize);
}

std::string sortedDataFieldNameList(SectionSlot& section) {
    std::vector<std::string> entries;
    for (const FieldSummary& field : sortedFields(section))
        if (field.type == FieldType::kData || field.type == FieldType::kSelectButton)
            entries.push_back((field.calculated ? "*" : "") + field.name);
    return entryList(entries, kEntrySize);
}

std::string dataFieldNames(SectionSlot& section, std::int32_t separator) {
    std::string names;
    for (const FieldRef& field : listSortedFields(section))
        if (field.kind == DATA2)
            names.append(nameOf(section, field)).append(separatorText(separator));
    return names;
}

std::int32_t dataFieldNamesLength(const SectionSlot& section, std::int32_t& count) {
    std::size_t length = 0;
    count = 0;
    for (const FieldRef& field : listFields(section)) {
        if (field.kind != DATA2) continue;
        // Two bytes for the separator, as a line end takes: names of 4 and 6 bytes give 14, though
        // tabs make a text of 12. A closing zero is not counted.
        length += nameOf(section, field).size() + 2;
        ++count;
    }
    return static_cast<std::int32_t>(length);
}

std::string SheetField::cellName(std::int32_t column, std::int32_t row) const {
    // Both count from 0, while the text counts rows from 1: column 1, row 2 of Sales is Sales(B3).
    return name + gridCellSuffix(column, row + 1);
}

std::vector<SheetField> sheetFields(SectionSlot& section) {
    std::vector<SheetField> fields;
    for (const FieldRef& field : listSortedFields(section)) {
        SheetField entry{std::string(nameOf(section, field)), typeOf(section, field),
                         definitionItem(section, field, DefinitionItem::kQuery, 0)};
        if (field.kind == GRID || isGraph(section, field)) {
            const Cells cells = cellsOf(section, field);
            if (!cells.valid()) continue;
            entry.across = static_cast<std::int32_t>(cells.columns);
            entry.down = static_cast<std::int32_t>(cells.rows);
        } else if (isCalculated(section, field)) {
            continue;
        } else if (entry.type == FieldType::kSelectButton) {
            entry.type = FieldType::kData;
        } else if (entry.type == FieldType::kGraph) {
            entry.type = FieldType::kImage;  // a kind that is not known
        }
        fields.push_back(std::move(entry));
    }
    return fields;
}

std::string sheetFieldNames(SectionSlot& section, std::int32_t separator, bool withCodes) {
    const std::string_view end = separatorText(separator);
    std::string list;
    for (const SheetField& field : sheetFields(section)) {
        if (withCodes) list += codeOf(field.type);
        if (!field.hasCells()) {
            list.append(field.name).append(end);
            continue;
        }
        // The size stands only before the first cell. A grid Sales of 2 by 1 gives its type digit
        // with (2,1)Sales(A1), then 6Sales(B1).
        if (withCodes)
            list.append("(")
                .append(std::to_string(field.across))
                .append(",")
                .append(std::to_string(field.down))
                .append(")");
        for (std::int32_t row = 0; row < field.down; ++row)
            for (std::int32_t column = 0; column < field.across; ++column) {
                if (withCodes && (row > 0 || column > 0))
                    list += field.type == FieldType::kGrid ? '6' : '7';
                list.append(field.cellName(column, row)).append(end);
            }
    }
    return list;
}

std::int32_t sheetFieldNamesLength(const SectionSlot& section, std::int32_t& cells) {
    std::int64_t length = 0;
    cells = 0;
    for (const FieldRef& field : listFields(section)) {
        const auto nameLength = static_cast<std::int64_t>(nameOf(section, field).size());
        if (field.kind != GRID && !isGraph(section, field)) {
            if (isCalculated(section, field)) continue;
            length += nameLength + 2;
            ++cells;
            continue;
        }
        const Cells size = cellsOf(section, field);
        if (!size.valid()) continue;
        // An estimate, not the exact length: eight bytes a cell for suffix and separator, and ten
        // once. Sales with 2 by 3 cells gives 13 * 6 + 10 = 88, where the names with line ends
        // take 66.
        length += (nameLength + 8) * size.columns * size.rows + 10;
        cells += static_cast<std::int32_t>(size.columns * size.rows);
    }
    // The sum is made in 64 bits and capped at 2^30, so that it fits the result.
    return static_cast<std::int32_t>(std::min<std::int64_t>(length, 1 << 30));
}

void setFieldOrders(SectionSlot& section, const std::vector<std::string>& names) {
    const auto fields = fieldsByName(section);
    std::int32_t order = 0;
    for (const std::string& name : names) {
        if (name.empty()) break;
        // Names that are not found count as well: with X unknown, the list A, X, B gives A 1 and B
        // 3. Fields that are not named keep their order.
        ++order;
        if (const auto found = fields.find(name); found != fields.end())
            setFieldOrder(section, found->second.kind, found->second.index, order);
    }
}

std::int32_t nextFieldNumber(SectionSlot& section) {
    const std::vector<FieldRef> fields = listSortedFields(section);
    // After the sort the last one has the highest order; without fields the numbers start at 0.
    return fields.empty() ? 0 : fields.back().order + 1;
}

TakenNames::TakenNames(const SectionSlot& section) {
    // Names of fixed big objects are not among them, as listFields() leaves these out.
    for (const FieldRef& field : listFields(section))
        names_.emplace(section.fieldName(field.kind, field.index));
}

bool TakenNames::makeUnique(std::string& name) {
    // A free name is taken by this very insert, so a second call with it gives another one.
    if (names_.insert(name).second) return false;
    std::string candidate = name;
    for (int step = 0; step < kMaxNameSteps; ++step) {
        // Each step starts from the last candidate: with Field09 and Field10 taken, Field09
        // becomes Field11.
        candidate = stepFieldNameNumber(candidate);
        if (!names_.insert(candidate).second) continue;
        name = candidate;
        return true;
    }
    // Names are never given back, so the search goes on where the last one ended.
    if (lastResort_.empty()) lastResort_ = kNoNameLeft;
    while (!names_.insert(lastResort_).second) lastResort_ = stepFieldNameNumber(lastResort_);
    name = lastResort_;
    return true;
}

bool TakenNames::makeUniqueText(std::string& text) {
    const std::size_t length = text.find('\t');
    // The name is what stands before the first tab. A text without one, or with an empty or too
    // long name, stays as it is and takes no name.
    if (length == 0 || length == std::string::npos || length > kMaxFieldName) return false;
    std::string name = text.substr(0, length);
    if (!makeUnique(name)) return false;
    text.replace(0, length, name);
    return true;
}

bool makeUniqueFieldName(const SectionSlot& section, std::string& name) {
    // The set lasts for this call only, so the name is not remembered; for several new names keep
    // one TakenNames.
    return TakenNames(section).makeUnique(name);
}

std::int32_t fieldItem(const SectionSlot& section, std::int32_t kind, std::string_view name,
                       std::int32_t item, std::int32_t column, std::string& text) {
    if (name.empty() || name.size() > kMaxFieldName) return kBadArgument;
    FieldRef field;
    if (!findField(section, kind, name, field)) return kNoField;
    // Set only on success. An item that does not apply to the field gives an empty text and kOk.
    text = definitionItem(section, field, item, column);
    return kOk;
}

std::int32_t fieldDataInfo(const SectionSlot& section, std::int32_t mode, std::int32_t kind,
                           std::int32_t item, std::int32_t column, std::int32_t size,
                           std::string_view name, char* buffer) {
    std::string text;
    const std::int32_t result = fieldItem(section, kind, name, item, column, text);
    if (result != kOk) return result;
    const auto length = static_cast<std::int32_t>(text.size());
    // The closing zero counts here: ABC gives 4, an empty text 0.
    if (mode == 1) return length ? length + 1 : 0;
    // A positive result means that nothing was written: ABC needs 4 bytes, so a size of 3 returns
    // 3, while 4 copies it and returns 0.
    if (size <= length) return length;
    std::memcpy(buffer, text.c_str(), text.size() + 1);
    return 0;
}

}  // namespace ox
