#include "designer-engine/result_order.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <unordered_map>
#include <vector>

#include "engine/form/calculated_fields.h"
#include "engine/form/field_names.h"
#include "engine/form/field_order.h"
#include "engine/form/formula.h"

namespace ox {
namespace {

struct Field {
    RecordKind kind;
    std::int32_t index;
    std::int32_t order;
    std::string name{};
    std::string expression{};  // empty for data
    std::unordered_set<std::string> operands{};
};

std::vector<Field> readFields(SectionSlot& section) {
    const TakenNames names(section);
    const auto isName = [&](std::string_view name) {
        return names.all().contains(std::string(name));
    };
    std::vector<Field> fields;
    for (const FieldRef& ref : listSortedFields(section)) {
        fields.push_back({ref.kind, ref.index, ref.order});
        if (ref.kind != DATA2) continue;
        Field& field = fields.back();
        const std::string text = section.text(DATA2, ref.index);
        field.expression = expressionOf(text);
        if (field.expression.empty()) continue;
        field.name = section.fieldName(DATA2, ref.index);
        field.operands = operandNames(field.expression, isName);
    }
    return fields;
}

}  // namespace

void orderResults(PageEdit& edit, SectionSlot& section,
                  const std::unordered_set<std::string>& changed) {
    std::vector<Field> fields = readFields(section);
    const auto shareNumbers = [&] {
        return std::ranges::adjacent_find(fields, {}, &Field::order) != fields.end();
    };
    // Data with one number would change places. Where there are any, results exchange theirs.
    if (shareNumbers()) std::erase_if(fields, [](const Field& f) { return f.expression.empty(); });
    // Of results with one number only the first is worked out.
    if (shareNumbers()) return;
    std::unordered_map<std::string_view, std::size_t> results;
    for (std::size_t i = 0; i < fields.size(); ++i)
        if (!fields[i].expression.empty()) results.emplace(fields[i].name, i);

    std::vector<std::vector<std::size_t>> inFront(fields.size());
    for (std::size_t reader = 0; reader < fields.size(); ++reader)
        for (const std::string& name : fields[reader].operands) {
            const auto found = results.find(name);
            if (found == results.end() || found->second == reader) continue;
            const std::size_t read = found->second;
            // As in rise=sales-last, last=sales: a copy of what the formula reads, too, is there to
            // keep it for the next drawing.
            const bool isKept = fields[reader].operands.contains(fields[read].expression);
            // As in carried=total, total=total+amount.
            const bool isCarried =
                fields[reader].expression == name && fields[read].operands.contains(name);
            const bool isOfDrawingBefore =
                read > reader && (isKept || isCarried ||
                                  changed.contains(name) == changed.contains(fields[reader].name));
            if (isOfDrawingBefore)
                inFront[read].push_back(reader);
            else
                inFront[reader].push_back(read);
        }

    enum class State : std::uint8_t { kWaiting, kBegun, kPlaced };
    std::vector<State> states(fields.size());
    std::vector<std::size_t> ordered;
    // False when two need each other.
    const std::function<bool(std::size_t)> add = [&](std::size_t field) {
        if (states[field] != State::kWaiting) return states[field] == State::kPlaced;
        states[field] = State::kBegun;
        std::ranges::sort(inFront[field]);
        if (!std::ranges::all_of(inFront[field], add)) return false;
        states[field] = State::kPlaced;
        ordered.push_back(field);
        return true;
    };
    for (std::size_t i = 0; i < fields.size(); ++i)
        if (!add(i)) return;
    if (!edit.fits(std::ssize(fields))) return;
    edit.touchFollowers();
    for (std::size_t i = 0; i < fields.size(); ++i) {
        if (ordered[i] == i) continue;
        const Field& moved = fields[ordered[i]];
        edit.touch(EditOperation::kChange, moved.kind, moved.index, 1);
        setFieldOrder(section, moved.kind, moved.index, fields[i].order);
    }
}

}  // namespace ox
