#include "designer-engine/dump.h"

#include <initializer_list>
#include <string_view>
#include <utility>

namespace ox {
namespace {

using Value = std::pair<const char*, std::int64_t>;

void addLine(std::string& out, std::string_view tag, std::int64_t number,
             std::initializer_list<Value> values) {
    out.append(tag).append(" ").append(std::to_string(number));
    for (const auto& [name, value] : values)
        out.append(" ").append(name).append("=").append(std::to_string(value));
    out += "\r\n";
}

template <RecordKind kind, class Line>
void addRecords(std::string& out, const SectionSlot& section, Line&& line) {
    const auto records = section.records<kind>();
    for (std::size_t i = 0; i < records.size(); ++i)
        if (records[i].valid == 1) line(out, static_cast<std::int64_t>(i), records[i]);
}

}  // namespace

std::string dumpObjects(const SectionSlot& section) {
    std::string out;
    std::int64_t place = 0;
    for (const DrawListEntry& e : section.drawList())
        addLine(out, "SEQ", place++,
                {{"valid", e.valid}, {"obj", e.obj}, {"nptr", e.nptr}, {"sF", e.sF}, {"sS", e.sS}});
    addRecords<GROUP>(out, section, [](std::string& to, std::int64_t i, const GroupRecord& r) {
        addLine(to, "GRP", i,
                {{"valid", r.valid},
                 {"group", r.group},
                 {"select", r.select},
                 {"sF", r.sF},
                 {"sS", r.sS},
                 {"num", r.num},
                 {"sx", r.sx},
                 {"sy", r.sy},
                 {"width", r.width},
                 {"height", r.height},
                 {"o0", r.memberKinds[0]},
                 {"n0", r.memberIndexes[0]},
                 {"o1", r.memberKinds[1]},
                 {"n1", r.memberIndexes[1]},
                 {"o2", r.memberKinds[2]},
                 {"n2", r.memberIndexes[2]},
                 {"o3", r.memberKinds[3]},
                 {"n3", r.memberIndexes[3]},
                 {"o4", r.memberKinds[4]},
                 {"n4", r.memberIndexes[4]},
                 {"o5", r.memberKinds[5]},
                 {"n5", r.memberIndexes[5]}});
    });
    const auto style = [](std::int32_t lwidth) { return lwidth < 0 ? -std::int64_t{lwidth} : 0; };
    addRecords<LINE>(out, section, [&](std::string& to, std::int64_t i, const LineRecord& r) {
        addLine(to, "LIN", i,
                {{"valid", r.valid},
                 {"group", r.group},
                 {"select", r.select},
                 {"lstyle", style(r.lwidth)},
                 {"bmode", r.bmode},
                 {"sF", r.sF},
                 {"sS", r.sS},
                 {"lwidth", r.lwidth},
                 {"sx", r.sx},
                 {"sy", r.sy},
                 {"width", r.width},
                 {"height", r.height},
                 {"fc", r.fc},
                 {"bc", r.bc}});
    });
    addRecords<BOX>(out, section, [&](std::string& to, std::int64_t i, const BoxRecord& r) {
        addLine(to, "BOX", i,
                {{"valid", r.valid},
                 {"group", r.group},
                 {"select", r.select},
                 {"lstyle", style(r.lwidth)},
                 {"bmode", r.bmode},
                 {"fpat", r.fpat},
                 {"sF", r.sF},
                 {"sS", r.sS},
                 {"lwidth", r.lwidth},
                 {"sx", r.sx},
                 {"sy", r.sy},
                 {"width", r.width},
                 {"height", r.height},
                 {"fc", r.fc},
                 {"bc", r.bc},
                 {"round", r.round}});
    });
    addRecords<TEXT>(out, section, [](std::string& to, std::int64_t i, const TextRecord& r) {
        addLine(to, "TEXT", i,
                {{"valid", r.valid},
                 {"group", r.group},
                 {"select", r.select},
                 {"sF", r.sF},
                 {"sS", r.sS},
                 {"sx", r.sx},
                 {"sy", r.sy},
                 {"width", r.width},
                 {"height", r.height},
                 {"fc", r.fc},
                 {"bc", r.bc},
                 {"textLen", r.textLen}});
    });
    return out;
}

std::string dumpUndo(const UndoHistory& history) {
    std::string out;
    std::int64_t element = 0;
    const auto add = [&](const UndoStep& step, std::int32_t operation, std::int32_t kind,
                         std::int32_t index) {
        addLine(out, "UNDO", element++,
                {{"no", step.elements}, {"sousa", operation}, {"obj", kind}, {"ptr", index}});
    };
    for (const UndoStep& step : history.steps()) {
        for (const OrderChange& change : step.order) {
            for (const std::int32_t place : change.removedAt)
                add(step, change.operation, DRAW_LIST, place);
            for (std::size_t i = 0; i < change.inserted.size() && !change.moves(); ++i)
                add(step, change.operation, DRAW_LIST,
                    change.insertedAt + static_cast<std::int32_t>(i));
        }
        for (const UndoStep::Run& run : step.runs)
            for (std::int32_t i = 0; i < run.count; ++i)
                add(step, run.operation, run.kind, run.first + i);
    }
    return out;
}

}  // namespace ox
