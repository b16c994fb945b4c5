/*
 * Finds fields by name and reads, sets and cleans their order numbers directly in the records of a
 * section. The order functions share one lookup that yields a pointer to the stored number, so a
 * change takes effect in the slot at once. A kind or index without such a record reads as 0 and
 * ignores a write.
 */
#include "engine/form/field_order.h"

#include <cstring>
#include <string>

namespace ox {
namespace {

// The pointer leads into the slot's own record and must not be kept once the records may move.
std::int16_t* orderOf(SectionSlot& section, RecordKind kind, std::int32_t index) {
    if (auto* data = section.record<DataRecord>(kind, index)) return &data->fieldNo;
    if (auto* data = section.record<Data2Record>(kind, index)) return &data->fieldNo;
    if (auto* grid = section.record<GridRecord>(kind, index)) return &grid->fieldNo;
    if (auto* big = section.record<BigRecord>(kind, index)) return &big->fieldNo;
    return nullptr;
}

}  // namespace

bool isFieldHead(const SectionSlot& section, RecordKind kind, std::int32_t index) {
    if (const auto* data = section.record<TextRecord>(kind, index)) return data->textLen > 0;
    if (const auto* grid = section.record<GridRecord>(kind, index)) return grid->textLen > 0;
    if (const auto* big = section.record<BigRecord>(kind, index)) return big->textLen > 0;
    return false;
}

// Asked for every value that a job sets, so it compares in place, within the bytes that fieldName
// searches.
std::optional<std::int32_t> findFieldHead(const SectionSlot& section, RecordKind kind,
                                          std::string_view name) {
    const std::string start = std::string(name) + '\t';
    // A name with a TAB could match across the end of a record's name, and a longer one would be
    // compared beyond the searched bytes.
    if (start.size() > kTextPiece || name.find('\t') != name.npos) return std::nullopt;
    // The names of a form begin alike, so their ends are compared first.
    const std::size_t last = start.size() - 1;
    // For "price", last is 5: a record needs a TAB at 5 and an e at 4 before the other bytes are
    // compared. An empty name has no last letter, so the TAB itself stands in for it.
    const char end = start[last > 0 ? last - 1 : 0];
    const auto find = [&](auto records) -> std::optional<std::int32_t> {
        for (std::size_t i = 0; i < records.size(); ++i) {
            const auto& record = records[i];
            if (record.text[last] == '\t' && record.text[last > 0 ? last - 1 : 0] == end &&
                record.valid == 1 && record.textLen > 0 &&
                std::memcmp(record.text, start.data(), last) == 0)
                return static_cast<std::int32_t>(i);
        }
        return std::nullopt;
    };
    switch (kind) {
        case DATA:
            return find(section.records<DATA>());
        case DATA2:
            return find(section.records<DATA2>());
        case GRID:
            return find(section.records<GRID>());
        case BIG:
            return find(section.records<BIG>());
        default:
            return std::nullopt;
    }
}

std::int32_t fieldOrder(const SectionSlot& section, RecordKind kind, std::int32_t index) {
    const std::int16_t* order = orderOf(const_cast<SectionSlot&>(section), kind, index);
    return order ? *order : 0;
}

// The range is not checked here: 4000 is stored as it is until clearInvalidOrders makes it 0.
void setFieldOrder(SectionSlot& section, RecordKind kind, std::int32_t index, std::int32_t order) {
    if (std::int16_t* stored = orderOf(section, kind, index))
        *stored = static_cast<std::int16_t>(order);
}

void clearInvalidOrders(SectionSlot& section, RecordKind kind) {
    for (std::int32_t i = 0; i < section.count(kind); ++i) {
        // Continuation records are passed over, so their numbers stay as they are.
        std::int16_t* order = isFieldHead(section, kind, i) ? orderOf(section, kind, i) : nullptr;
        if (order && (*order < 1 || *order > kMaxFieldOrder)) *order = 0;
    }
}

}  // namespace ox
