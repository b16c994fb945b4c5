/*
 * Sets a numeric attribute of a field, or of cells of a grid, for the caller. The number and its
 * range are checked first, then the page is opened, and only then is the name looked up, so an
 * unknown name is reported with the page already open. A plain field is tried before a grid.
 */
#include <optional>

#include "engine/api/cell_address.h"
#include "engine/api/field_setters.h"
#include "engine/form/field_names.h"
#include "engine/form/field_order.h"
#include "engine/form/field_values.h"
#include "engine/job/page_cycle.h"
#include "engine/output/context.h"

namespace ox {
namespace {

constexpr std::size_t kLongestAddress = 40;

struct Range {
    std::int32_t low;
    std::int32_t high;
};
constexpr Range kAny{INT32_MIN, INT32_MAX};
// Indexed by attribute number less one, so the order of the entries is that of the numbers 1 to
// 10.
constexpr Range kRanges[] = {{1, 2000}, {0, 1}, {0, 1}, {0, 3},    {0, 7},
                             {0, 7},    kAny,   kAny,   {-50, 50}, kAny};
constexpr std::int32_t kDistanceOffset = 50;  // distances are kept from 0 to 100

}  // namespace

std::int32_t setFieldLong(OutputContext& context, std::string_view name, std::int32_t id,
                          std::int32_t value) {
    if (id < 1 || id > std::int32_t{std::size(kRanges)}) return kBadArgument;
    const auto [low, high] = kRanges[id - 1];
    if (value < low || value > high) return kBadArgument;
    const auto attribute = static_cast<FieldAttributeId>(id);
    // Moved only after the range check: -50 is kept as 0 and 10 as 60.
    if (attribute == FieldAttributeId::kLineDistance) value += kDistanceOffset;
    if (name.empty() || name.size() > kLongestAddress) return kBadArgument;
    if (const std::int32_t error = ensurePageOpen(context)) return error;

    const SectionSlot& section = context.form.section();
    const RecordKind kind = context.form.dataFieldKind();
    if (const auto index = context.fieldValues->finder.find(section, kind, name)) {
        const auto* field = section.record<Data2Record>(kind, *index);
        if (field && isSelectButton(*field)) return kBadArgument;
        // A plain field has no cells, so column and row are 0.
        context.fieldValues->setAttribute(kind, attribute, *index, 0, 0, value);
        return kOk;
    }
    // "items@R2C3" reaches column 3 of row 2; "items" alone leaves both at 0 and means the whole
    // grid.
    const auto address = parseCellAddress(name);
    const auto grid =
        address ? context.fieldValues->finder.find(section, GRID, address->grid) : std::nullopt;
    if (!grid) return kNoField;
    context.fieldValues->setAttribute(GRID, attribute, *grid, address->column, address->row, value);
    return kOk;
}

}  // namespace ox
