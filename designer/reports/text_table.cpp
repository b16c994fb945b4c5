#include "designer/reports/text_table.h"

#include <algorithm>

namespace designer {

bool TextTable::open(const QString& path) {
    if (!text_.read(path)) return false;
    lineEnd_ = bytes().find('\r') == std::string_view::npos ? '\n' : '\r';
    return true;
}

QChar TextTable::separator() const {
    std::size_t end = 0;
    do {
        end = bytes().find(lineEnd_, end + 1);
        const std::string_view line = bytes().substr(0, end);
        if (line.find('\t') != line.npos) return u'\t';
        if (line.find(',') != line.npos) return u',';
        // A value in quotes may go on in the next line.
    } while (bytes().starts_with('"') && end < bytes().size());
    return wanted_ <= 1 ? u'\t' : QChar();  // nothing to separate
}

// A null character ends the values of a line.
bool TextTable::endsValue(std::size_t place) const {
    if (place >= bytes().size()) return true;
    const char byte = bytes()[place];
    return byte == separator_ || byte == lineEnd_ || byte == '\0';
}

// Of the value that begins with a quote there; none: that is a quote like any other.
std::optional<std::size_t> TextTable::closingQuote(std::size_t begin) const {
    std::size_t quote = bytes().find('"', begin + 1);
    while (quote != std::string_view::npos && bytes().substr(quote + 1).starts_with('"'))
        quote = bytes().find('"', quote + 2);
    if (quote == std::string_view::npos || !endsValue(quote + 1)) return std::nullopt;
    return quote;
}

// loneQuotes: a quote between separators is the whole value, a ditto mark.
TextTable::Record TextTable::recordAt(std::size_t begin, bool loneQuotes) const {
    Record record{begin, begin, {}};
    for (std::size_t at = begin;; ++at) {
        Value value{at, at, false};
        if (separator_ == ',' && at < bytes().size() && bytes()[at] == '"' &&
            !(loneQuotes && endsValue(at + 1)))
            if (const auto quote = closingQuote(at)) {
                value.isQuoted = true;
                at = *quote + 1;
            }
        while (!endsValue(at)) ++at;
        value.end = at;
        record.values.push_back(value);
        if (at < bytes().size() && bytes()[at] == separator_) continue;
        record.end = std::min(bytes().find(lineEnd_, at), bytes().size() - 1) + 1;
        if (lineEnd_ == '\r' && bytes().substr(record.end).starts_with('\n')) ++record.end;
        return record;
    }
}

// Whether a ditto mark may have been taken for the quote before a value.
bool TextTable::isDoubtful(const Record& record) const {
    const std::string_view text = bytes().substr(record.begin, record.end - record.begin);
    const bool isLong = std::min(text.find(lineEnd_), text.size()) + 2 < text.size();
    return (isLong || static_cast<int>(record.values.size()) < wanted_) &&
           std::any_of(record.values.begin(), record.values.end(), [this](const Value& value) {
               return value.isQuoted && endsValue(value.begin + 1);
           });
}

bool TextTable::next() {
    const std::size_t begin = records_.empty() ? 0 : records_.back().end;
    if (begin >= bytes().size()) return false;
    Record record = recordAt(begin, false);
    if (isDoubtful(record))
        if (Record other = recordAt(begin, true); static_cast<int>(other.values.size()) >= wanted_)
            record = std::move(other);
    records_.push_back(std::move(record));
    isRemoved_.push_back(false);
    return true;
}

QString TextTable::textOf(const Value& value) const {
    const std::string_view text = bytes().substr(value.begin, value.end - value.begin);
    if (!value.isQuoted) return text_.decoded(text);
    QString inner = text_.decoded(text.substr(1, text.size() - 2));
    inner.replace(QLatin1String("\"\""), QLatin1String("\""));
    inner.replace(QLatin1String("\r\n"), QLatin1String("\n"));
    return inner.replace(u'\r', u'\n');
}

QStringList TextTable::valuesOf(const Record& record) const {
    QStringList values;
    for (const Value& value : record.values) values += textOf(value);
    return values;
}

std::string TextTable::written(QString text) const {
    if (newSeparator_ == ',') {
        const bool needsQuotes = text.startsWith(u'"') || text.contains(u',') ||
                                 text.contains(u'\n') || text.contains(u'\r');
        if (needsQuotes) text = u'"' + text.replace(u'"', QLatin1String("\"\"")) + u'"';
    } else {
        // These inside a value would make more of it.
        for (const QChar end : {u'\r', u'\n', u'\t'}) text.replace(end, u' ');
    }
    return text_.encoded(text).toStdString();
}

void TextTable::change(int record, int value, const QString& text) {
    changes_.push_back({record, value, text});
}

void TextTable::add(const QStringList& values) {
    added_.push_back(values);
}

std::string TextTable::withChanges(const Record& record, std::vector<Change>::const_iterator change,
                                   std::vector<Change>::const_iterator end) const {
    std::vector<std::string> values;
    for (const Value& value : record.values)
        values.emplace_back(newSeparator_ == separator_
                                ? std::string(bytes().substr(value.begin, value.end - value.begin))
                                : written(textOf(value)));
    for (; change != end; ++change) {
        const auto place = static_cast<std::size_t>(change->value);
        if (values.size() <= place) values.resize(place + 1);
        values[place] = written(change->text);
    }
    std::string line = values.front();
    for (std::size_t i = 1; i < values.size(); ++i) line += newSeparator_ + values[i];
    return line;
}

TextWrite TextTable::write(const QString& path) {
    if (newSeparator_ == '\0') newSeparator_ = separator_;
    QString texts;
    for (const Change& change : changes_) texts += change.text;
    for (const QStringList& values : added_) texts += values.join(QString());
    const std::string before = text_.bytes();
    text_.makeRoomFor(texts);
    if (text_.bytes() != before) {  // places have changed
        const std::size_t count = records_.size();
        records_.clear();
        const std::vector<bool> removed = isRemoved_;
        while (records_.size() < count && next()) {
        }
        isRemoved_ = removed;
    }
    std::stable_sort(changes_.begin(), changes_.end(),
                     [](const Change& a, const Change& b) { return a.record < b.record; });
    std::string content;
    auto change = changes_.cbegin();
    for (std::size_t i = 0; i < records_.size(); ++i) {
        const Record& record = records_[i];
        const auto first = change;
        while (change != changes_.cend() && change->record == static_cast<int>(i)) ++change;
        if (isRemoved_[i]) continue;
        std::size_t copied = record.begin;
        if (first != change || newSeparator_ != separator_) {
            content += withChanges(record, first, change);
            copied = record.values.back().end;
        }
        content += bytes().substr(copied, record.end - copied);
    }
    std::string_view lineEnd = lineEnd_ == '\n' ? "\n" : "\r\n";
    if (lineEnd_ == '\r' && !records_.empty() && bytes().find('\n') == std::string_view::npos)
        lineEnd = "\r";
    for (const QStringList& values : added_) {
        if (!content.empty() && !content.ends_with('\r') && !content.ends_with('\n'))
            content += lineEnd;
        for (const QString& value : values) content += written(value) + newSeparator_;
        if (!values.isEmpty()) content.pop_back();
        content += lineEnd;
    }
    // The first line tells which separator the file has.
    const std::string_view line = std::string_view(content).substr(0, content.find(lineEnd_));
    if (newSeparator_ == '\t' && line.find(',') != line.npos && line.find('\t') == line.npos)
        content.insert(line.size(), 1, '\t');
    text_.setBytes(std::move(content));
    return text_.write(path);
}

}  // namespace designer
