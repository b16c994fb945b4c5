#include "designer-engine/clipboard_fonts.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <string_view>

#include "designer-engine/form_fonts.h"
#include "engine/form/records.h"

namespace ox {
namespace {

constexpr std::string_view kLineEnd = "\r\n";

// Fields of an object's line.
constexpr int kFont = 1;
constexpr int kGridTextLength = 6;
constexpr int kGridText = 15;  // to the end of the line: edit masks hold commas

std::size_t fieldStart(std::string_view line, int field) {
    std::size_t start = 0;
    for (; field > 0 && start != line.npos; --field) {
        start = line.find(',', start);
        if (start != line.npos) ++start;
    }
    return start;
}

std::optional<std::int32_t> number(std::string_view line, int field) {
    const std::size_t start = fieldStart(line, field);
    if (start == line.npos) return std::nullopt;
    const std::string_view text = line.substr(start, line.find(',', start) - start);
    std::int32_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}

void setNumber(std::string& line, int field, std::int32_t value) {
    const std::size_t start = fieldStart(line, field);
    const std::size_t end = std::min(line.find(',', start), line.size());
    line.replace(start, end - start, std::to_string(value));
}

void visitLine(std::string& line, const std::function<std::int32_t(std::int32_t)>& fn) {
    const auto kind = number(line, 0);
    if (kind != GRID && kind != TEXT2 && kind != DATA2) return;
    const auto font = number(line, kFont);
    if (!font) return;
    if (kind != GRID || *font != -1) {
        if (const std::int32_t changed = fn(*font); changed != *font)
            setNumber(line, kFont, changed);
        return;
    }
    const std::size_t start = fieldStart(line, kGridText);
    if (start == line.npos) return;
    std::string text = line.substr(start);
    const std::size_t length = text.size();
    if (!visitColumnFonts(text, fn)) return;
    line.replace(start, length, text);
    if (text.size() != length)
        setNumber(line, kGridTextLength, static_cast<std::int32_t>(text.size()));
}

}  // namespace

void visitClipFonts(std::string& text, const std::function<std::int32_t(std::int32_t)>& fn) {
    std::string changed;
    changed.reserve(text.size());
    for (std::string_view rest = text; !rest.empty();) {
        const std::size_t end = std::min(rest.find(kLineEnd), rest.size());
        std::string line(rest.substr(0, end));
        visitLine(line, fn);
        changed += line;
        changed += rest.substr(end, kLineEnd.size());
        rest.remove_prefix(std::min(end + kLineEnd.size(), rest.size()));
    }
    text = std::move(changed);
}

}  // namespace ox
