/*
 * Stores what a caller gives for data fields, grids and big fields in context.fieldValues, already
 * in the form to be shown. A text finds its field through findDataField, is shaped by the field's
 * mask and ends in keepText, by way of keepBytes if it is in code page 932. Grid rows go through
 * findGrid and setRow, which formats cell by cell. Barcodes, images and graphs share setBigValue,
 * which writes to all matching fields. The finders open the page before they look at the section,
 * and the setters for images and graphs do so before they call setBigValue.
 */
#include "engine/api/field_setters.h"

#include <algorithm>
#include <optional>

#include "engine/api/field_format.h"
#include "engine/barcode/barcode.h"
#include "engine/form/calculated_fields.h"
#include "engine/form/cut_text.h"
#include "engine/form/field_names.h"
#include "engine/form/field_order.h"
#include "engine/form/file_lookup.h"
#include "engine/form/grid_text.h"
#include "engine/job/page_cycle.h"
#include "engine/output/context.h"
#include "engine/text/object_text.h"
#include "platform/codepage.h"
#include "platform/files.h"

namespace ox {
namespace {

// Barcode data above its limit is turned down by fieldBarcodeText with nothing changed, while a
// path or graph above its limit also empties the field.
constexpr std::size_t kLongestBarcode = 7089;
constexpr std::size_t kLongestPath = 256;
constexpr std::size_t kLongestGraph = 32768;

bool isFieldNameSize(std::size_t size) {
    return size >= 1 && size <= kMaxFieldName;
}

// Calls set(index) for every big field of a kind and name.
template <typename Set>
std::int32_t forBigFields(OutputContext& context, std::int32_t bigKind, std::string_view name,
                          Set set) {
    const SectionSlot& section = context.form.section();
    // This stays the result when no field matches, so an unknown name is an error and not a silent
    // success.
    std::int32_t result = kNoField;
    for (std::int32_t i = 0; i < section.count(BIG); ++i) {
        if (!isFieldHead(section, BIG, i) || section.fieldName(BIG, i) != name) continue;
        const auto* record = section.record<BigRecord>(BIG, i);
        // Kind and name must both match, so an image field does not take a barcode given under the
        // same name.
        if (record->fixed != 0 || record->bigKind != bigKind) continue;
        result = set(i);
        // The first failure ends the walk; fields behind it are not visited.
        if (result != kOk) return result;
    }
    return result;
}

// Of a value that is refused for some reason, the field becomes empty.
std::int32_t setBigValue(OutputContext& context, std::int32_t bigKind, std::string_view name,
                         const BigValue& value, std::int32_t refusal = kOk) {
    const std::int32_t result =
        forBigFields(context, bigKind, name, [&](std::int32_t index) -> std::int32_t {
            if (refusal || value.data.empty())
                context.fieldValues->clearBig(index);
            else
                context.fieldValues->editBig(index) = value;
            return kOk;
        });
    // A missing field outweighs the refusal: for an unknown name and a missing picture the caller
    // gets kNoField, not kNoPicture.
    return result ? result : refusal;
}

struct DataField {
    RecordKind kind;
    std::int32_t index;
    std::string mask;  // a field without items shows its whole text as one

    // A mask that starts with '!' keeps the setters off the field: they return without storing
    // anything.
    bool isFilledByCaller() const { return !mask.starts_with('!'); }
};

// Fills field only when it returns kOk, so callers must test the result before they use it. The
// page is opened first because the section is read after that.
std::int32_t findDataField(OutputContext& context, std::string_view name,
                           std::optional<DataField>& field) {
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    const RecordKind kind = context.form.dataFieldKind();
    const auto index = context.fieldValues->finder.find(context.form.section(), kind, name);
    if (!index) return kNoField;
    field = DataField{kind, *index, {}};
    getDataMask(context.form.section(), kind, *index, field->mask);
    // A button is checked by "1", whatever stands for its mask.
    const auto* record = context.form.section().record<Data2Record>(kind, *index);
    // The new mask is one cell wide, so "1" fits and "10" is too long. It also replaces a mask
    // that starts with '!', so a button can be filled by the caller.
    if (record && isSelectButton(*record)) field->mask.assign(1, '&');
    return kOk;
}

// What a field shows of a value, which was given as a text of that source.
std::int32_t keepText(OutputContext& context, const DataField& field,
                      MaskedText<std::u16string> shown, TextSource source) {
    DataValue& value = context.fieldValues->editData(field.kind, field.index);
    // The whole value is replaced, so no refused columns or calculated mark of an earlier value
    // remain.
    value = {std::move(shown.text).value_or(u""), source};
    // A data field counts as a single cell, column 0, in the same list that setRow fills with grid
    // columns.
    if (shown.result != kOk) value.refused = {0};
    return shown.result;
}

// Adds a second limit to that of the mask: the text must fit into the records the field occupies.
// Each record of its run holds kTextPiece bytes, so a run of three has room for three times that.
// A longer text is cut and reported as kTooLong even if the mask accepted it.
std::int32_t keepBytes(OutputContext& context, const DataField& field,
                       const MaskedText<std::string>& text) {
    std::int32_t result = text.result;
    std::string_view shown;
    // The view points into text, which outlives it here; cutting only shortens the view.
    if (text.text) shown = *text.text;
    const std::size_t room =
        std::size_t{kTextPiece} * context.form.section().recordRun(field.kind, field.index);
    if (shown.size() > room) {
        shown = cutText(shown, room);
        result = kTooLong;
    }
    return keepText(context, field, {result, platform::utf16From932(shown)}, TextSource::kBytes);
}

struct Grid {
    std::int32_t index;
    GridText text;
};

std::int32_t findGrid(OutputContext& context, std::string_view name, std::int32_t row,
                      std::optional<Grid>& grid) {
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    const auto index = context.fieldValues->finder.find(context.form.section(), GRID, name);
    if (!index) return kNoField;
    grid.emplace(*index, GridText(context.form.section().text(GRID, *index)));
    // Only the upper bound is checked here, against the rows of this grid: row 4 of a grid with
    // three is kBadArgument. Callers test with isRow first, which rules out zero and negative
    // rows. The grid is filled in even when the row is refused.
    return row <= grid->text.number(GridItem::kRowCount) ? kOk : kBadArgument;
}

// Sets a row with every cell formatted; format(mask, column) gives a MaskedText. The last failure
// is the result, a cell that failed shows what there is of it.
template <typename Format>
std::int32_t setRow(OutputContext& context, const Grid& grid, std::int32_t row, TextSource source,
                    Format format) {
    std::int32_t result = kOk;
    DataValue value{{}, source};
    std::u16string& text = value.text;
    // The grid's own columns set the count, so cells the caller left out are formatted as empty
    // texts and surplus ones are ignored.
    for (std::int32_t column = 0; column < grid.text.columns(); ++column) {
        const MaskedText<std::u16string> cell =
            format(grid.text.token(column, GridColumnItem::kMask), column);
        if (cell.result != kOk) {
            // The result keeps the last failure only, but refused collects them all: if columns 1
            // and 3 fail, it holds both and the result is that of 3.
            result = cell.result;
            value.refused.push_back(column);
        }
        // The separator is written for a failed cell too, so later cells keep their columns: "a",
        // nothing and "c" are joined with two separators in a row.
        if (column) text += kCellSeparator;
        if (cell.text) text += *cell.text;
    }
    // Rows are counted from 1 by callers and from 0 in the array. The old row is replaced as a
    // whole.
    context.fieldValues->editGrid(grid.index).rows[row - 1] = std::move(value);
    return result;
}

// Gives at least one cell, an empty one for an empty text, and one more behind a separator at the
// end. The cells are views into the caller's text, which must live as long as they do.
std::vector<std::u16string_view> splitCells(std::u16string_view text, char16_t separator) {
    std::vector<std::u16string_view> cells;
    for (;;) {
        const std::size_t end = text.find(separator);
        cells.push_back(text.substr(0, end));
        if (end == std::u16string_view::npos) return cells;
        text.remove_prefix(end + 1);
    }
}

bool isRow(std::int32_t row) {
    return row >= 1 && row <= kGridRows;
}

// Stores one result of a formula; result.text must hold a value. A field that cannot be found or
// is not to be filled gives kOk, so calculateFields does not take it for a failure.
std::int32_t setCalculatedText(OutputContext& context, std::string_view name,
                               const FormulaResult& result) {
    std::optional<DataField> field;
    if (findDataField(context, name, field) != kOk || !field->isFilledByCaller()) return kOk;
    std::string bytes = platform::cp932FromUtf16(*result.text);
    // The text is converted to code page 932 and back. If it changes on the way, it has characters
    // that page lacks and is kept as UTF-16, formatted by its mask alone. Otherwise it takes the
    // path of setFieldText with its limit of room, and a number goes through formatCalculated so
    // that its integer digits are not cut.
    const std::int32_t stored =
        platform::utf16From932(bytes) != *result.text
            ? keepText(context, *field, formatByMaskW(context.masks, field->mask, *result.text),
                       TextSource::kUnits)
            : keepBytes(context, *field,
                        result.isNumber
                            ? formatCalculated(context.masks, field->mask, std::move(bytes))
                            : formatByMask(context.masks, field->mask, bytes));
    // The mark must be set after storing, since keepText writes a new value over the old one.
    context.fieldValues->editData(field->kind, field->index).isCalculated = true;
    return stored;
}

}  // namespace

std::int32_t setFieldText(OutputContext& context, std::string_view name, std::string_view text) {
    if (!isFieldNameSize(name.size())) return kBadArgument;
    std::optional<DataField> field;
    if (const std::int32_t error = findDataField(context, name, field)) return error;
    if (!field->isFilledByCaller()) return kOk;

    return keepBytes(context, *field, formatByMask(context.masks, field->mask, text));
}

std::int32_t setFieldTextW(OutputContext& context, std::u16string_view name,
                           std::u16string_view text) {
    if (!isFieldNameSize(name.size())) return kBadArgument;
    std::optional<DataField> field;
    if (const std::int32_t error = findDataField(context, platform::cp932FromUtf16(name), field))
        return error;
    // The wide call answers kFailed for a DATA field that is not to be filled, where setFieldText
    // answers kOk.
    if (!field->isFilledByCaller()) return field->kind == DATA ? kFailed : kOk;
    return keepText(context, *field, formatByMaskW(context.masks, field->mask, text),
                    TextSource::kUnits);
}

std::vector<std::string> calculateFields(OutputContext& context, RecordKind kind) {
    return calculateFields(context.form.section(), kind, *context.fieldValues,
                           [&](std::string_view name, const FormulaResult& result) {
                               // A result that did not fit makes this false, although its cut text
                               // or fill characters have been kept by then.
                               return setCalculatedText(context, name, result) == kOk;
                           });
}

std::int32_t setFieldGrid(OutputContext& context, std::string_view name, std::int32_t row,
                          std::string_view text) {
    if (!isRow(row) || !isFieldNameSize(name.size())) return kBadArgument;
    std::optional<Grid> grid;
    if (const std::int32_t error = findGrid(context, name, row, grid)) return error;
    const MaskSettings& settings = context.masks;
    const TokenList cells(std::string(text), context.gridCellSeparator);
    return setRow(context, *grid, row, TextSource::kBytes,
                  [&](std::string_view mask, std::int32_t column) -> MaskedText<std::u16string> {
                      // Commas are put in after the row is split and before setRow joins it again.
                      // A separator left inside a cell would shift the columns behind it.
                      const auto [result, text] =
                          formatByMask(settings, mask, withCommas(std::string(cells[column])));
                      // A cell without a text becomes an empty one; setRow still learns of the
                      // failure from the result.
                      return {result, platform::utf16From932(text.value_or(""))};
                  });
}

std::int32_t setFieldGridW(OutputContext& context, std::u16string_view name, std::int32_t row,
                           std::u16string_view text) {
    if (!isRow(row) || !isFieldNameSize(name.size())) return kBadArgument;
    std::optional<Grid> grid;
    if (const std::int32_t error = findGrid(context, platform::cp932FromUtf16(name), row, grid))
        return error;
    const MaskSettings& settings = context.masks;
    const auto cells = splitCells(text, static_cast<char16_t>(context.gridCellSeparator));
    return setRow(context, *grid, row, TextSource::kUnits,
                  [&](std::string_view mask, std::int32_t column) {
                      const auto at = static_cast<std::size_t>(column);
                      // A row may have fewer cells than the grid has columns; the missing ones are
                      // taken as empty instead of being read past the end.
                      std::u16string cell(at < cells.size() ? cells[at] : std::u16string_view());
                      return formatByMaskW(settings, mask, withCommas(std::move(cell)));
                  });
}

std::u16string endCellsAtZeros(std::u16string row, char separator) {
    bool hasEnded = false;
    std::erase_if(row, [&](char16_t c) {
        // A zero starts the dropping, which lasts until the next separator; that one is kept and
        // starts a new cell. With a comma as separator, "a", zero, blank, zero, comma, "b" becomes
        // "a,b". The flag is captured by reference, so copies of the predicate share it.
        hasEnded = c == 0 || (hasEnded && c != static_cast<char16_t>(separator));
        return hasEnded;
    });
    return row;
}

// Runs the check for each barcode field of the name and stops at the first error. With several
// fields, text is left as the last one checked made it. Empty data passes and leaves text
// untouched, but an unknown name is still kNoField.
std::int32_t fieldBarcodeText(OutputContext& context, std::string_view name, std::string_view data,
                              std::string& text) {
    if (data.size() > kLongestBarcode || !isFieldNameSize(name.size())) return kBadArgument;
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    return forBigFields(context, kBarcode, name, [&](std::int32_t index) -> std::int32_t {
        if (data.empty()) return kOk;
        const BarcodeCall call =
            barcodeCallFromInfo(context.form.section().text(BIG, index), std::string(data));
        if (const auto error = makeBarcodeText(call.kind, call.checkDigit, data, text))
            return error;
        // A symbol may also be too small for its data, which only its drawer knows.
        std::string drawnText;
        std::int32_t width = 0;
        // A negative result is an error and is passed on, while a positive one counts as success.
        // The drawer's own text goes into drawnText, so the one made above stays.
        return std::min(blyDrawBarcode(&context, call, drawnText, width, false), 0);
    });
}

std::int32_t setFieldBarcode(OutputContext& context, std::string_view name, std::string_view data) {
    return setBigValue(context, kBarcode, name, {false, std::string(data)});
}

std::int32_t setFieldImage(OutputContext& context, std::string_view name, std::string_view path) {
    if (!isFieldNameSize(name.size())) return kBadArgument;
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    // The image folder is tried before the path as it was given. An empty file counts as present,
    // since only a negative length means there is none.
    const auto exists = [&] {
        return context.parts ||  // a missing one is not drawn
               (!context.imageFolder.empty() &&
                platform::fileLength(fileInFolder(context.imageFolder, path)) >= 0) ||
               platform::fileLength(path) >= 0;
    };
    // The length is tested first, so a path that is too long is not looked up on the disk. The
    // refusal is handed to setBigValue and not returned at once, because the field must lose its
    // earlier picture.
    const std::int32_t refusal = path.size() > kLongestPath   ? kBadArgument
                                 : !path.empty() && !exists() ? kNoPicture
                                                              : kOk;
    return setBigValue(context, kImage, name, {false, std::string(path)}, refusal);
}

std::int32_t setFieldImageData(OutputContext& context, std::string_view name,
                               std::span<const std::uint8_t> data) {
    if (!isFieldNameSize(name.size())) return kBadArgument;
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    // The flag tells picture data from a path, which setFieldImage stores with false. The bytes
    // are copied, so the caller may release them after the call, and empty data clears the field.
    return setBigValue(context, kImage, name, {true, std::string(data.begin(), data.end())});
}

std::int32_t setFieldGraph(OutputContext& context, std::string_view name, std::string_view data) {
    if (!isFieldNameSize(name.size())) return kBadArgument;
    if (const std::int32_t error = ensurePageOpen(context)) return error;
    // Data that is too long still reaches setBigValue, which empties the field before kBadArgument
    // is returned; a bad name returns earlier and changes nothing.
    return setBigValue(context, kGraph, name, {false, std::string(data)},
                       data.size() > kLongestGraph ? kBadArgument : kOk);
}

}  // namespace ox
