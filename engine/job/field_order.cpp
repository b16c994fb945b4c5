#include "engine/job/field_order.h"

#include <cstring>
#include <span>

namespace ox {
namespace {

std::int16_t* orderOf(SectionSlot& section, ObjectKind kind, std::int32_t index) {
    if (auto* data = section.record<DataRecord>(kind, index)) return &data->fieldNo;
    if (auto* data = section.record<Data2Record>(kind, index)) return &data->fieldNo;
    if (auto* grid = section.record<GridRecord>(kind, index)) return &grid->fieldNo;
    if (auto* big = section.record<BigRecord>(kind, index)) return &big->fieldNo;
    return nullptr;
}

}  // namespace

bool isFieldHead(const SectionSlot& section, ObjectKind kind, std::int32_t index) {
    if (const auto* data = section.record<TextRecord>(kind, index)) return data->textLen > 0;
    if (const auto* grid = section.record<GridRecord>(kind, index)) return grid->textLen > 0;
    if (const auto* big = section.record<BigRecord>(kind, index)) return big->textLen > 0;
    return false;
}

// Asked for every value that a job sets, so it compares in place, within the bytes that fieldName
// searches.
std::optional<std::int32_t> findFieldHead(const SectionSlot& section, ObjectKind kind,
                                          std::string_view name) {
    if (name.find_first_of(std::string_view("\t\0", 2)) != name.npos) return std::nullopt;
    std::optional<std::int32_t> found;
    withRecordType(kind, [&](auto type) {
        using Record = typename decltype(type)::type;
        if constexpr (requires(Record record) { record.text; }) {
            if (name.size() >= kTextPiece) return;
            const std::span records(section.place<Record>(kind, 0), section.count(kind));
            for (std::size_t i = 0; i < records.size() && !found; ++i) {
                const Record& record = records[i];
                if (record.valid == 1 && record.textLen > 0 && record.text[name.size()] == '\t' &&
                    std::memcmp(record.text, name.data(), name.size()) == 0)
                    found = static_cast<std::int32_t>(i);
            }
        }
    });
    return found;
}

std::int32_t fieldOrder(const SectionSlot& section, ObjectKind kind, std::int32_t index) {
    const std::int16_t* order = orderOf(const_cast<SectionSlot&>(section), kind, index);
    return order ? *order : 0;
}

void setFieldOrder(SectionSlot& section, ObjectKind kind, std::int32_t index, std::int32_t order) {
    if (std::int16_t* stored = orderOf(section, kind, index))
        *stored = static_cast<std::int16_t>(order);
}

void clearInvalidOrders(SectionSlot& section, ObjectKind kind) {
    for (std::int32_t i = 0; i < section.count(kind); ++i) {
        std::int16_t* order = isFieldHead(section, kind, i) ? orderOf(section, kind, i) : nullptr;
        if (order && (*order < 1 || *order > kMaxFieldOrder)) *order = 0;
    }
}

}  // namespace ox
