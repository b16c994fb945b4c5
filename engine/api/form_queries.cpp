/*
 * Answers questions about the fields of a form's current section, as numbers or as tab-separated
 * lists. The list functions walk over the field references and turn each into a code or a line, by
 * way of kindCode or describe. Each has a companion that tells how much room the caller needs, so
 * a change to a list's format must be carried over to its room function. Single fields are looked
 * up by name, through fieldItem or, for a place, by a walk over the fields.
 */
#include "engine/api/form_queries.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <vector>

#include "engine/form/cut_text.h"
#include "engine/form/error_codes.h"
#include "engine/form/field_names.h"
#include "engine/form/form_model.h"
#include "engine/form/graph_text.h"
#include "engine/form/grid_text.h"
#include "engine/form/units.h"
#include "engine/text/object_text.h"

namespace ox {
namespace {

constexpr std::string_view kLineEnd = "\r\n";

std::vector<FieldRef> fieldsOf(const SectionSlot& section) {
    return listFields(section, DataFields::kAll);
}

// Whatever is neither text nor GRID is read as a BigRecord by kindCode, describe and frameOf, so a
// further kind of field needs a branch in each of them.
bool isText(const FieldRef& field) {
    return field.kind == DATA || field.kind == DATA2;
}

// "5(3,12)"
std::string codeWithSize(char code, std::int64_t a, std::int64_t b) {
    std::string text(1, code);
    return text.append("(")
        .append(std::to_string(a))
        .append(",")
        .append(std::to_string(b))
        .append(")");
}

// Empty for a grid without cells, which is not listed.
std::string kindCode(const SectionSlot& section, const FieldRef& field) {
    // The digits are what callers parse. Grids give columns before rows, graphs their category
    // count before their series count, and a BIG field that is neither barcode nor graph gets 4.
    if (isText(field)) return "1";
    if (field.kind == GRID) {
        const GridText grid(section.text(GRID, field.index));
        const std::int32_t columns = grid.number(GridItem::kColumnCount);
        const std::int32_t rows = grid.number(GridItem::kRowCount);
        return columns < 1 || rows < 1 ? "" : codeWithSize('2', columns, rows);
    }
    const std::int32_t bigKind = section.record<BigRecord>(BIG, field.index)->bigKind;
    if (bigKind != kGraph) return bigKind == kBarcode ? "3" : "4";
    const TokenList tokens(section.text(BIG, field.index));
    const GraphText graph(tokens);
    return codeWithSize('5', graph.categoryCount(), graph.seriesCount());
}

// Numbers in a definition count from 1: 3 in the list of barcodes gives CODE39. 0, a negative
// number or one past the end gives an empty text, so the line keeps its form with the last part
// blank.
std::string_view at(std::span<const std::string_view> names, std::int32_t number) {
    return number >= 1 && number <= std::int32_t(names.size()) ? names[number - 1]
                                                               : std::string_view();
}

// Builds a line without its line end, for example "GRID", name, "COLUMN=2", "ROW=5" and two masks,
// with a TAB between the parts. The counts are copied as they stand in the definition, so a grid
// without cells is described here although kindCode leaves it out.
std::string describe(const SectionSlot& section, const FieldRef& field) {
    std::string line;
    // Returns line itself, so that what is appended to the result lands in the line.
    const auto begin = [&](std::string_view kind) -> std::string& {
        return line.append(kind).append("\t").append(nameOf(section, field)).append("\t");
    };
    if (isText(field)) {
        std::string mask;
        getDataMask(section, field.kind, field.index, mask);
        return begin("TEXT").append(mask);
    }
    if (field.kind == GRID) {
        const GridText grid(section.text(GRID, field.index));
        begin("GRID").append("COLUMN=").append(grid.token(GridItem::kColumnCount));
        line.append("\tROW=").append(grid.token(GridItem::kRowCount));
        for (std::int32_t column = 0; column < grid.columns(); ++column)
            line.append("\t").append(grid.token(column, GridColumnItem::kMask));
        return line;
    }
    // Token 1 holds the type of barcode or of graph, as a position in the lists below.
    const TokenList tokens(section.text(BIG, field.index));
    constexpr std::string_view kBarcodes[] = {"JAN13", "JAN8", "CODE39", "NW7", "ITF"};
    // Written as bytes so that the names stay in code page 932 whatever encoding the source is
    // saved in.
    constexpr std::string_view kGraphs[] = {
        "\x89\xA1\x96\x5F",                  // 横棒
        "\x8F\x63\x96\x5F",                  // 縦棒
        "\x89\x7E",                          // 円
        "\x83\x8C\x81\x5B\x83\x5F\x81\x5B",  // レーダー
        "\x96\xCA",                          // 面
        "\x8E\x55\x95\x7A\x90\x7D",          // 散布図
        "\x90\xDC\x82\xEA\x90\xFC",          // 折れ線
    };
    switch (section.record<BigRecord>(BIG, field.index)->bigKind) {
        case kBarcode:
            return begin("BARCODE").append(at(kBarcodes, tokens.number(1)));
        case kImage:
            return begin("IMAGE");
        default:
            return begin("GRAPH").append(at(kGraphs, tokens.number(1)));
    }
}

// In twips, with a size instead of a right and bottom edge; getFieldPlace works out those edges.
struct Frame {
    std::int32_t x;
    std::int32_t y;
    std::int32_t width;
    std::int32_t height;
};

Frame frameOf(const SectionSlot& section, const FieldRef& field) {
    // Generic because the three record types have the same member names but no common type.
    const auto frame = [](const auto& r) { return Frame{r.sx, r.sy, r.width, r.height}; };
    if (isText(field)) return frame(*section.record<TextRecord>(field.kind, field.index));
    if (field.kind == GRID) return frame(*section.record<GridRecord>(GRID, field.index));
    return frame(*section.record<BigRecord>(BIG, field.index));
}

}  // namespace

std::int32_t getFieldString(const FormModel& form, std::string_view name, std::int32_t item,
                            std::string& text) {
    // Relies on the items being consecutive numbers, 1 to 3; 0 and 4 are refused without a look at
    // the form.
    if (item < DefinitionItem::kMask || item > DefinitionItem::kQuery) return kBadArgument;
    return fieldItem(form.section(), 0, name, item, 0, text);
}

std::int32_t getFieldLong(const FormModel& form, std::string_view name, std::int32_t item) {
    if (item != DefinitionItem::kColumnCount && item != DefinitionItem::kRowCount)
        return kBadArgument;
    std::string text;
    const std::int32_t result = fieldItem(form.section(), GRID, name, item, 0, text);
    // Error and count share the return value. getGridColumnName tells them apart by the sign, so
    // error codes have to stay below 0.
    return result ? result : toNumber(text);
}

std::int32_t getGridColumnName(const FormModel& form, std::string_view name, std::int32_t column,
                               std::string& text) {
    const std::int32_t columns = getFieldLong(form, name, DefinitionItem::kColumnCount);
    if (columns < 0) return columns;
    // With three columns 1 to 3 are accepted, 0 and 4 refused. A grid with no columns refuses
    // every number.
    if (column < 1 || column > columns) return kBadArgument;
    return fieldItem(form.section(), GRID, name, DefinitionItem::kColumnName, column, text);
}

// A data field NAME becomes "1NAME" and a TAB, a grid of 5 columns and 3 rows "2(5,3)", its name
// and a TAB. The order comes from listSortedFields, which needs a form that it may change.
std::string fieldNamesWithKinds(FormModel& form) {
    SectionSlot& section = form.section();
    std::string list;
    for (const FieldRef& field : listSortedFields(section, DataFields::kAll)) {
        const std::string code = kindCode(section, field);
        if (!code.empty()) list.append(code).append(nameOf(section, field)).append("\t");
    }
    return list;
}

// Must never give less than fieldNamesWithKinds needs. Grids without cells are counted too, though
// that list omits them, so count may be higher than the number of names in it.
std::int32_t fieldNamesRoom(const FormModel& form, std::int32_t& count) {
    constexpr std::size_t kTextExtra = 2;
    constexpr std::size_t kOtherExtra = 11;
    const SectionSlot& section = form.section();
    std::size_t total = 0;
    count = 0;
    for (const FieldRef& field : fieldsOf(section)) {
        // A damaged definition may have numbers of any length.
        const std::size_t extra =
            isText(field) ? kTextExtra : std::max(kOtherExtra, kindCode(section, field).size() + 1);
        total += nameOf(section, field).size() + extra;
        ++count;
    }
    // Twice the bytes and one for the end: a single data field with a name of four bytes gives (4
    // + 2) * 2 + 1 = 13. Only a section without fields gives 0.
    return total ? static_cast<std::int32_t>(total * 2 + 1) : 0;
}

std::string fieldDescriptions(const FormModel& form) {
    const SectionSlot& section = form.section();
    std::vector<FieldRef> fields = fieldsOf(section);
    // Barcodes before pictures before graphs.
    const auto group = [&](const FieldRef& field) -> std::int32_t {
        return field.kind == BIG ? section.record<BigRecord>(BIG, field.index)->bigKind : 0;
    };
    std::ranges::stable_sort(fields, {}, group);
    std::string list;
    for (const FieldRef& field : fields) list.append(describe(section, field)).append(kLineEnd);
    return list;
}

// Estimates from the stored definitions: two fields with texts of 30 and 50 bytes give 60 + 40 +
// 60 = 160. The list is then built in full to make sure that it fits, with one byte more for its
// end.
std::int32_t fieldDescriptionsRoom(const FormModel& form) {
    constexpr std::size_t kEmpty = 60;
    constexpr std::size_t kEachField = 10;
    const SectionSlot& section = form.section();
    std::size_t room = kEmpty;
    for (const FieldRef& field : fieldsOf(section))
        room += section.text(field.kind, field.index).size() + kEachField;
    // The words around a short definition may take more.
    return static_cast<std::int32_t>(std::max(room, fieldDescriptions(form).size() + 1));
}

std::string formQuery(const FormModel& form) {
    return std::string(storedText(form.section().header.formQuery));
}

std::int32_t getFieldPlace(const FormModel& form, std::string_view name, std::string& text) {
    const SectionSlot& section = form.section();
    for (const FieldRef& field : fieldsOf(section)) {
        // An empty name finds nothing, even if a field has no name. If several fields share a
        // name, the first one in the order of listFields is taken.
        if (name.empty() || section.fieldName(field.kind, field.index) != name) continue;
        const Frame frame = frameOf(section, field);
        const auto number = [](std::int32_t twips) {
            return std::to_string(twipsToHundredthMm(twips));
        };
        text = number(frame.x);
        text.append(",").append(number(frame.y));
        // Added in twips and converted once, so that rounding happens only at the end. A field at
        // 1440 twips that is 1440 wide runs from 2540 to 5080.
        text.append(",").append(number(frame.x + frame.width));
        text.append(",").append(number(frame.y + frame.height));
        return kOk;
    }
    return kNoField;
}

}  // namespace ox
