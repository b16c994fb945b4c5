/*
 * Splits a text file into lines and values, and puts changed values back while the rest keeps its
 * text. open() reads the content and findLines() notes offsets into it; values() cuts a line at
 * the separator, which must have been set, and takes off quotes and filling. write() goes by the
 * same line numbers, copies untouched lines and rebuilds changed ones. Offsets fit one state of
 * the bytes, so write() finds the lines again once the encoding may have changed.
 */
#include "designer/reports/text_table.h"

#include <algorithm>

namespace designer {
namespace {

// Of the one that a text begins with; those between them are doubled.
std::size_t closingQuote(std::string_view text) {
    std::size_t quote = text.find('"', 1);
    // Doubled quotes are skipped in pairs: in "a""b",c the search finds 2, goes on from 4 and
    // stops at 5. npos means that the quote is never closed.
    while (quote != text.npos && text.substr(quote).starts_with("\"\""))
        quote = text.find('"', quote + 2);
    return quote;
}

// Whether a value in quotes ends there, or what fills up its field begins.
bool endsValue(std::string_view text, std::size_t at) {
    return at == text.size() || text[at] == ',' || text[at] == '\0';
}

bool isQuoted(std::string_view value) {
    // Without a closing quote npos + 1 wraps to 0, where the opening quote stands, so the result
    // is false.
    return value.starts_with('"') && endsValue(value, closingQuote(value) + 1);
}

}  // namespace

QString writtenValue(QString value, QChar separator) {
    // Quotes have a meaning with commas alone, as in valuesOf(). There a"b becomes "a""b"; with
    // TABs the text stays unchanged.
    if (separator != u',' || !(value.contains(u',') || value.contains(u'"'))) return value;
    return u'"' + value.replace("\"", "\"\"") + u'"';
}

bool TextTable::open(const QString& path) {
    if (!text_.read(path)) return false;
    findLines();
    return true;
}

void TextTable::findLines() {
    lines_.clear();
    const std::string_view bytes = text_.bytes();
    // Old systems end a file with 1A, perhaps in a line of its own, or fill up its last block with
    // zeros.
    const std::size_t endOfTexts = bytes.find_last_not_of(std::string_view("\0\x1A\r\n", 4)) + 1;
    // In "a\r\n\x1A\r\n" the texts end at 1 and the 1A stands at 3, so end_ is 3: the line keeps
    // its CR LF, and the remainder is no line but is put back by write().
    end_ =
        bytes.find_last_not_of(std::string_view("\0\x1A", 2), bytes.find('\x1A', endOfTexts)) + 1;
    std::string_view rest = bytes.substr(0, end_);
    const char end = lineEndOf(bytes);
    while (!rest.empty()) {
        // The third offset lies behind the end of the line: "a\r\nbc" gives 0, 1, 3 and 3, 5, 5.
        const std::size_t begin = end_ - rest.size();
        const std::string_view line = takeLine(rest, end);
        lines_.push_back({begin, begin + line.size(), end_ - rest.size()});
    }
}

QChar TextTable::separator() const {
    if (lines_.empty()) return {};
    std::string_view line = textOf(lines_[0]);
    // A null character that fills up no value is one of a workbook or a picture.
    const auto isForeign = [](char byte, char next) {
        constexpr std::string_view kBehind("\0,\t\"\n", 5);
        return byte == '\0' && kBehind.find(next) == kBehind.npos;
    };
    if (std::ranges::adjacent_find(line, isForeign) != line.end())
        line = line.substr(0, line.find('\0'));
    const bool hasComma = line.find(',') != line.npos, hasTab = line.find('\t') != line.npos;
    // Neither or both leave the question open, and a null QChar says so.
    if (hasComma == hasTab) return {};
    return hasComma ? u',' : u'\t';
}

std::string_view TextTable::textOf(const Line& line) const {
    return std::string_view(text_.bytes()).substr(line.begin, line.end - line.begin);
}

std::vector<std::string_view> TextTable::valuesOf(const Line& line, bool* isOpen) const {
    std::string_view rest = textOf(line);
    std::vector<std::string_view> values;
    for (;;) {
        std::size_t end = rest.find(separator_);
        if (separator_ == ',' && rest.starts_with('"')) {
            const std::size_t quote = closingQuote(rest);
            // An unclosed quote is plain text, and the value ends at the next comma.
            if (quote == rest.npos) {
                if (isOpen) *isOpen = true;
            } else if (endsValue(rest, quote + 1)) {
                // Commas inside the quotes are passed over. If other text follows the closing
                // quote, as in "a"b,c, the first comma counts instead.
                end = rest.find(',', quote);
            }
        }
        values.push_back(rest.substr(0, end));
        // Even an empty line gives one value, so write() can rely on front().
        if (end == rest.npos) return values;
        rest.remove_prefix(end + 1);
    }
}

QStringList TextTable::values(int line, bool* isOpen) const {
    QStringList values;
    for (std::string_view value : valuesOf(lines_[static_cast<std::size_t>(line)], isOpen)) {
        const bool hasQuotes = separator_ == ',' && isQuoted(value);
        if (hasQuotes) value = value.substr(1, closingQuote(value) - 1);
        // Filling begins with a null character. It may stand behind the closing quote, so the
        // quotes come off first.
        QString text = text_.decoded(value.substr(0, value.find('\0')));
        if (hasQuotes) text.replace("\"\"", "\"");
        values += text;
    }
    return values;
}

// With 3 values to a line, two joined ones have 3 + 3 - 1 = 5, and 5 + 1 reaches 2 * 3. A record
// with an LF in its text has 3, and 3 + 1 does not.
bool TextTable::hasJoinedLines(std::size_t width) const {
    std::size_t whole = 0, joined = 0;  // the most values of a line without and with an LF
    for (const Line& line : lines_) {
        const auto values = valuesOf(line);
        const bool isJoined = std::ranges::any_of(values, [](std::string_view value) {
            return value.find('\n') != value.npos && !isQuoted(value);
        });
        std::size_t& most = isJoined ? joined : whole;
        most = std::max(most, values.size());
    }
    // The last value of a line and the first of the next have become one. Fewer values are those of
    // one record, with a text of several lines.
    return joined > 1 && joined + 1 >= 2 * (whole > 1 ? whole : width);
}

std::string_view TextTable::lineEnd() const {
    const std::string_view bytes = text_.bytes();
    if (bytes.empty() || bytes.find("\r\n") != bytes.npos) return "\r\n";
    return lineEndOf(bytes) == '\r' ? "\r" : "\n";
}

TextWrite TextTable::write(const QString& path, std::vector<Change> changes,
                           const std::vector<int>& removed, int width) {
    QString texts;
    for (const Change& change : changes) texts += change.text;
    text_.makeRoomFor(texts);
    findLines();  // which another encoding has moved
    // The order within a line is kept, so the later of two changes to one value wins.
    std::stable_sort(changes.begin(), changes.end(),
                     [](const Change& a, const Change& b) { return a.line < b.line; });
    std::string content;
    const std::string_view bytes = text_.bytes();
    auto change = changes.begin();
    // Numbers from count() on are new lines. One left out among them would get a line of empty
    // values.
    for (int number = 0; number < count() || change != changes.end(); ++number) {
        const bool isNew = number >= count();
        const Line line = isNew ? Line() : lines_[static_cast<std::size_t>(number)];
        // removed must ascend, and no change may name one of its lines: it would never be used up,
        // and the loop runs until all are.
        if (std::binary_search(removed.begin(), removed.end(), number)) continue;
        if (!isNew && (change == changes.end() || change->line != number)) {
            content += bytes.substr(line.begin, line.next - line.begin);
            continue;
        }
        std::vector<std::string> values(static_cast<std::size_t>(width));
        if (!isNew) {
            const auto old = valuesOf(line);
            // Values without a change keep their bytes, with quotes and filling.
            values.assign(old.begin(), old.end());
        }
        for (; change != changes.end() && change->line == number; ++change) {
            const auto place = static_cast<std::size_t>(change->value);
            // A short line grows: with 2 values and a change at place 4 it gets 5, the ones
            // between empty.
            if (values.size() <= place) values.resize(place + 1);
            values[place] =
                text_.encoded(writtenValue(change->text, QChar(separator_))).toStdString();
        }
        // The last line of the file may have no end, and a new one would run on in it. content is
        // asked, as that line may have been removed.
        if (isNew && !content.empty() && !content.ends_with(lineEndOf(bytes)) &&
            !content.ends_with("\r\n"))
            content += lineEnd();
        content += values.front();
        for (std::size_t i = 1; i < values.size(); ++i) (content += separator_) += values[i];
        // An old line keeps its own end, or has none if it had none.
        content += isNew ? lineEnd() : bytes.substr(line.end, line.next - line.end);
    }
    // The 1A or zeros go back behind the lines, new ones included.
    content += bytes.substr(end_);
    // From here on lines_ and end_ no longer fit the content; open() must come before values are
    // read again.
    text_.setBytes(std::move(content));
    return text_.write(path);
}

}  // namespace designer
