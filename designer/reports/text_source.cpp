// Text files: a line for each record, its values separated by commas or TABs. Between commas a
// value that begins with a quote goes on to the next single one, over commas and ends of lines.
#include <algorithm>
#include <utility>

#include "designer/document/forms_folder.h"
#include "designer/reports/data_reading.h"
#include "designer/reports/text_lines.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

// As much as the first line says; a null character when it does not. Commas beside a TAB are part
// of the values: so the designer itself writes them.
QChar separatorOf(const QString& line, std::size_t values) {
    if (line.contains(u'\t')) return u'\t';
    if (line.contains(u',')) return u',';
    return values <= 1 ? u'\t' : QChar();  // nothing to separate
}

// Takes the values of a line, and of further ones that a quoted value needs.
class Values {
  public:
    Values(QString line, QChar separator, TextLines& lines)
        : line_(std::move(line)), separator_(separator), lines_(lines) {
        cut();
    }

    bool atEnd() const { return at_ > line_.size(); }
    // False: a quote never ends.
    bool isComplete() const { return complete_; }

    QString next() {
        if (atEnd()) return {};
        QString value;
        if (separator_ == u',' && at_ < line_.size() && line_[at_] == u'"') value = quoted();
        const qsizetype found = line_.indexOf(separator_, at_);
        const qsizetype end = found < 0 ? line_.size() : found;
        if (value.isEmpty())
            value = line_.mid(at_, end - at_);
        else
            value += QStringView(line_).mid(at_, end - at_);
        at_ = end + 1;
        return value;
    }

  private:
    // A null character ends the values of a line.
    void cut() {
        if (const qsizetype zero = line_.indexOf(QChar()); zero >= 0) line_.truncate(zero);
    }

    QString quoted() {
        QString value;
        for (++at_;;) {
            const qsizetype quote = line_.indexOf(u'"', at_);
            value += QStringView(line_).mid(at_, (quote < 0 ? line_.size() : quote) - at_);
            if (quote >= 0) {
                at_ = quote + 1;
                if (at_ == line_.size() || line_[at_] != u'"') return value;
                value += line_[at_++];
                continue;
            }
            at_ = 0;
            complete_ = lines_.next(line_);
            if (!complete_) {
                line_.clear();
                return value;
            }
            cut();
            value += u'\n';
        }
    }

    QString line_;
    const QChar separator_;
    TextLines& lines_;
    qsizetype at_ = 0;
    bool complete_ = true;
};

}  // namespace

bool readTextFile(DataReading& reading) {
    const TextFileSource& source = reading.report.text;
    const QString path = findFile(source.path, reading.folder);
    if (path.isEmpty()) {
        reading.questions.tell(Icon::kWarning, QStringLiteral("テキストファイルを指定して下さい"),
                               kReportPrintingTitle);
        return false;
    }
    TextLines lines;
    if (!lines.open(path)) {
        reading.questions.tell(Icon::kCritical, QStringLiteral("ファイルオープンエラー ") + path,
                               kReportPrintingTitle);
        return false;
    }
    const auto words = reservedWords(reading.columns, reading.report.reservedWordsOff);
    QString line;
    bool more = lines.next(line);
    QChar separator = source.separator == TextFileSource::kComma ? u',' : u'\t';
    if (source.separator <= TextFileSource::kAutomatic)
        separator = separatorOf(line, std::count(words.begin(), words.end(), ReservedWord::kNone));
    if (separator.isNull()) {
        reading.questions.tell(Icon::kWarning,
                               QStringLiteral("ｵﾌﾟｼｮﾝでﾃｷｽﾄﾌｧｲﾙのｾﾊﾟﾚｰﾀを指定して下さい。"),
                               kReportPrintingTitle);
        return false;
    }
    const ProgressScope scope(reading.progress, kReadingCaption, 0);
    for (int count = 1; more; ++count) {
        if (!reading.progress.advance(count)) {
            reading.cancelled = true;
            break;
        }
        Values values(std::move(line), separator, lines);
        ReportRecord& record = reading.records.emplace_back(words.size());
        for (std::size_t column = 0; column < words.size(); ++column)
            record[column] = words[column] == ReservedWord::kNone
                                 ? values.next()
                                 : reservedValue(words[column], reading.page);
        while (!reading.leftOut && !values.atEnd()) reading.leftOut = !values.next().isEmpty();
        if (!values.isComplete()) {
            reading.questions.tell(
                Icon::kWarning,
                QStringLiteral("%1件目のデータの引用符「\"」が閉じられていません。").arg(count),
                kReportPrintingTitle);
            return false;
        }
        ++reading.page;
        more = lines.next(line);
    }
    return true;
}

}  // namespace designer
