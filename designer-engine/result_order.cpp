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
    std::unordered_set<std::string> taken{};  // operands that it subtracts or divides by
};

// The terms that an expression subtracts and what it divides by, as one expression.
std::string takenAway(std::string_view expression) {
    std::string taken;
    for (std::size_t at = 0; at < expression.size(); ++at) {
        if (expression[at] != '-' && expression[at] != '/') continue;
        const std::string_view ends = expression[at] == '-' ? "+-" : "+-*/";
        std::size_t end = at + 1;
        for (std::int32_t open = 0; end < expression.size(); ++end) {
            const char c = expression[end];
            open += (c == '(') - (c == ')');
            if (open < 0 || (open == 0 && ends.find(c) != std::string_view::npos)) break;
        }
        taken.append(1, '+').append(expression, at + 1, end - at - 1);
        at = end - 1;  // what stands in its brackets is taken with it
    }
    return taken;
}

using IsName = std::function<bool(std::string_view name)>;

std::vector<Field> readFields(SectionSlot& section, const IsName& isName) {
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
        field.taken = operandNames(takenAway(field.expression), isName);
    }
    return fields;
}

// Whether a formula means what the drawing before left in a result that stands behind it.
bool keepsBehind(const Field& reader, const Field& result) {
    // As in rise=sales-last, last=sales: a copy of what the formula reads, too, is there to keep it
    // for the next drawing. In qty*price+qty_2*price_2 it is the price of another row.
    const std::string& copied = result.expression;
    const bool isKept = reader.operands.contains(copied) &&
                        (reader.taken.contains(result.name) || reader.taken.contains(copied));
    // As in carried=total, total=total+amount.
    const bool isCarried =
        reader.expression == result.name && result.operands.contains(result.name);
    return isKept || isCarried;
}

// Between tax=total*0.1 and total=net+tax there is no order. Whether the changed formula no longer
// names what made such a circle.
bool endsCircle(const std::vector<Field>& fields, const std::unordered_set<std::string>& changed,
                std::unordered_set<std::string> dropped) {
    std::erase_if(dropped, [&](const std::string& name) { return changed.contains(name); });
    for (const Field& field : fields)
        if (changed.contains(field.name))
            for (const std::string& name : field.operands) dropped.erase(name);
    for (std::size_t known = 0; known < dropped.size();) {
        known = dropped.size();
        for (const Field& field : fields)
            if (dropped.contains(field.name))
                dropped.insert(field.operands.begin(), field.operands.end());
    }
    return std::ranges::any_of(changed,
                               [&](const std::string& name) { return dropped.contains(name); });
}

// Whether a field that had a formula before is a result only now for those that name it: it has
// just got the name, or it was a copy, and other results behind it share or subtract by it, too, as
// the rows of a list do.
bool becomesResult(const std::vector<Field>& fields, const std::string& name,
                   std::string_view before, bool wasCopy) {
    const auto field = std::ranges::find(fields, name, &Field::name);
    if (field == fields.end() || field->expression == before) return true;
    return wasCopy && std::any_of(field + 1, fields.end(), [&](const Field& reader) {
               return !reader.taken.empty() && reader.operands.contains(name);
           });
}

}  // namespace

void orderResults(PageEdit& edit, SectionSlot& section,
                  const std::unordered_set<std::string>& changed, std::string_view before,
                  std::string_view nameBefore) {
    const TakenNames names(section);
    const IsName isName = [&](std::string_view name) {
        return name == nameBefore || names.all().contains(std::string(name));
    };
    std::vector<Field> fields = readFields(section, isName);
    const std::unordered_set<std::string> namedBefore = operandNames(before, isName);
    const bool hadOrder = !before.empty() && !endsCircle(fields, changed, namedBefore);
    const bool wasResult =
        hadOrder && !becomesResult(fields, *changed.begin(), before, isName(before));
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
    if (const auto renamed = results.find(*changed.begin());
        !nameBefore.empty() && renamed != results.end())
        results.emplace(nameBefore, renamed->second);

    std::vector<std::vector<std::size_t>> inFront(fields.size());
    for (std::size_t reader = 0; reader < fields.size(); ++reader)
        for (const std::string& name : fields[reader].operands) {
            const auto found = results.find(name);
            if (found == results.end() || found->second == reader) continue;
            const std::size_t read = found->second;
            const bool isChanged = changed.contains(name);
            const bool isNew = isChanged != changed.contains(fields[reader].name) &&
                               !(isChanged ? wasResult : hadOrder && namedBefore.contains(name));
            if (read > reader && (!isNew || keepsBehind(fields[reader], fields[read])))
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
