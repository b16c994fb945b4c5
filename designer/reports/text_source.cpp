// Text files: a line for each record, its values separated by commas or TABs, without quoting.
#include <algorithm>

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

ReportRecord readRecord(const QString& line, QChar separator,
                        const std::vector<ReservedWord>& words, int page) {
    ReportRecord record(words.size());
    qsizetype at = 0;
    const qsizetype zero = line.indexOf(QChar());
    const qsizetype end = zero < 0 ? line.size() : zero;
    for (std::size_t column = 0; column < words.size(); ++column) {
        if (words[column] != ReservedWord::kNone) {
            record[column] = reservedValue(words[column], page);
        } else if (at <= end) {
            qsizetype next = line.indexOf(separator, at);
            if (next < 0 || next > end) next = end;
            record[column] = line.mid(at, next - at);
            at = next + 1;
        }
    }
    return record;
}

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
    int count = 0;
    while (more && reading.progress.advance(++count)) {
        reading.records.push_back(readRecord(line, separator, words, reading.page++));
        more = lines.next(line);
    }
    return true;
}

}  // namespace designer
