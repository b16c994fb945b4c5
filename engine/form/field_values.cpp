/*
 * Keeps the values and attribute overrides set for fields and answers lookups by kind and record
 * index. Lookups return pointers into the maps, which end when the entry is erased or cleared. A
 * data value that is empty or hidden counts as not set, while a grid or big entry is returned as
 * soon as it exists.
 */
#include "engine/form/field_values.h"

namespace ox {

namespace {

template <typename Map, typename Key>
const typename Map::mapped_type* find(const Map& map, const Key& key) {
    const auto it = map.find(key);
    return it == map.end() ? nullptr : &it->second;
}

}  // namespace

const DataValue* FieldValues::data(RecordKind kind, std::int32_t record) const {
    const DataValue* value = find(data_, std::pair{kind, record});
    return value && value->hasValue() ? value : nullptr;
}

const GridValue* FieldValues::grid(std::int32_t record) const {
    return find(grids_, record);
}

const BigValue* FieldValues::big(std::int32_t record) const {
    return find(bigs_, record);
}

std::optional<std::int32_t> FieldValues::attribute(RecordKind kind, FieldAttributeId id,
                                                   std::int32_t record, std::int32_t column,
                                                   std::int32_t row) const {
    if (attributes_.empty()) return std::nullopt;
    const Attribute* first = nullptr;
    // The earliest setting wins, not the most exact: if (0, 0) was set before (2, 3), cell (2, 3)
    // gets the value of (0, 0).
    for (const auto& [c, r] : {std::pair{column, row}, {column, 0}, {0, row}, {0, 0}}) {
        const Attribute* found = find(attributes_, AttributeKey{kind, id, record, c, r});
        if (found && (!first || found->order < first->order)) first = found;
    }
    return first ? std::optional(first->value) : std::nullopt;
}

void FieldValues::setAttribute(RecordKind kind, FieldAttributeId id, std::int32_t record,
                               std::int32_t column, std::int32_t row, std::int32_t value) {
    // A repeated key keeps its first value. The map's size can serve as the order because
    // attributes are only removed all together.
    attributes_.try_emplace({kind, id, record, column, row}, Attribute{attributes_.size(), value});
}

void FieldValues::takeResults(const FieldValues& others) {
    for (const auto& [field, value] : others.data_)
        if (value.isCalculated) data_[field] = value;
}

void FieldValues::clear() {
    data_.clear();
    grids_.clear();
    bigs_.clear();
    attributes_.clear();
}

}  // namespace ox
