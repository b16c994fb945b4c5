// Text files: a line for each record, its values separated by commas or TABs.
#include <algorithm>

#include "designer/document/change_lock.h"
#include "designer/document/forms_folder.h"
#include "designer/reports/data_changes.h"
#include "designer/reports/data_reading.h"
#include "designer/reports/data_writing.h"
#include "designer/reports/text_table.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

const QString kSaving = QStringLiteral("データ保存");  // title of messages

// Columns of the report that the file has, in the order of its values.
std::vector<int> storedColumns(const ReportSettings& report,
                               const std::vector<ReportColumn>& columns) {
    const auto words = reservedWords(columns, report.reservedWordsOff);
    std::vector<int> stored;
    for (std::size_t column = 0; column < words.size(); ++column)
        if (words[column] == ReservedWord::kNone) stored.push_back(static_cast<int>(column));
    return stored;
}

// False: nothing tells the separator.
bool findSeparator(int chosen, TextTable& table) {
    const QChar separator = chosen <= TextFileSource::kAutomatic ? table.separator()
                            : chosen == TextFileSource::kComma   ? u','
                                                                 : u'\t';
    table.setSeparator(separator);
    return !separator.isNull();
}

bool tellNotOpened(Questions& questions, const QString& path, const QString& title) {
    questions.tell(Icon::kCritical, QStringLiteral("ファイルオープンエラー ") + path, title);
    return false;
}

}  // namespace

bool readTextFile(DataReading& reading) {
    const QString path = findFile(reading.report.text.path, reading.folder);
    if (path.isEmpty()) {
        reading.questions.tell(Icon::kWarning, QStringLiteral("テキストファイルを指定して下さい"),
                               kReportPrintingTitle);
        return false;
    }
    const auto words = reservedWords(reading.columns, reading.report.reservedWordsOff);
    const std::vector<int> stored = storedColumns(reading.report, reading.columns);
    TextTable table(static_cast<int>(stored.size()));
    if (!table.open(path)) return tellNotOpened(reading.questions, path, kReportPrintingTitle);
    if (!findSeparator(reading.report.text.separator, table)) {
        reading.questions.tell(Icon::kWarning,
                               QStringLiteral("ｵﾌﾟｼｮﾝでﾃｷｽﾄﾌｧｲﾙのｾﾊﾟﾚｰﾀを指定して下さい。"),
                               kReportPrintingTitle);
        return false;
    }
    const ProgressScope scope(reading.progress, kReadingCaption, 0);
    while (table.next()) {
        if (!reading.progress.advance(table.count())) {
            reading.cancelled = true;
            break;
        }
        const QStringList values = table.values();
        ReportRecord& record = reading.records.emplace_back(words.size());
        for (std::size_t column = 0; column < words.size(); ++column)
            if (words[column] != ReservedWord::kNone)
                record[column] = reservedValue(words[column], reading.page);
        for (std::size_t i = 0; i < stored.size(); ++i)
            record[stored[i]] = values.value(static_cast<qsizetype>(i));
        ++reading.page;
    }
    return true;
}

DataWrite writeTextFile(const ReportSettings& report, const QString& path, ReportData& data,
                        const TextFileSource* source, Questions& questions) {
    const std::vector<int> stored = storedColumns(report, data.columns());
    std::vector<ColumnUse> uses(data.columns().size(), ColumnUse::kNone);
    for (const int column : stored) uses[column] = ColumnUse::kValues;
    const auto valuesOf = [&](int record) {
        QStringList values;
        for (const int column : stored) values += data.text(record, column);
        return values;
    };
    std::vector<int> places(static_cast<std::size_t>(data.recordCount()), -1);
    for (;;) {
        std::vector<ReportRecord> now;
        TextTable table(static_cast<int>(stored.size()));
        const LastWrite before = lastWriteOf(path);
        if (!source) {
            // Between TABs a value has one line.
            const bool hasLines = std::any_of(stored.begin(), stored.end(), [&data](int column) {
                for (int record = 0; record < data.recordCount(); ++record)
                    if (data.text(record, column).contains(u'\n')) return true;
                return false;
            });
            const int chosen = report.text.separator;
            const bool isComma = chosen == TextFileSource::kComma ||
                                 (chosen <= TextFileSource::kAutomatic && hasLines);
            table.setSeparator(isComma ? u',' : u'\t');
            for (int record = 0; record < data.recordCount(); ++record) table.add(valuesOf(record));
        } else {
            if (!table.open(path) || !findSeparator(source->separator, table)) {
                tellNotOpened(questions, path, kSaving);
                return DataWrite::kFailed;
            }
            if (report.text.separator != source->separator &&
                report.text.separator > TextFileSource::kAutomatic)
                table.setNewSeparator(report.text.separator == TextFileSource::kComma ? u','
                                                                                      : u'\t');
            while (table.next()) {
                const QStringList values = table.values();
                ReportRecord& record = now.emplace_back(uses.size());
                for (std::size_t i = 0; i < stored.size(); ++i)
                    record[stored[i]] = values.value(static_cast<qsizetype>(i));
            }
            const auto changes = findChanges(data, now, uses, questions);
            if (!changes) return DataWrite::kCancelled;
            for (const CellChange& cell : changes->cells) {
                const auto value = std::find(stored.begin(), stored.end(), cell.column);
                table.change(cell.record, static_cast<int>(value - stored.begin()), cell.text);
                now[cell.record][cell.column] = cell.text;
            }
            places = changes->places;
            for (const int record : changes->removed) table.remove(record);
            for (const int record : changes->added) table.add(valuesOf(record));
        }
        const ChangeLock lock(path);
        if (lock && lastWriteOf(path) != before) continue;
        switch (lock ? table.write(path) : TextWrite::kFailed) {
            case TextWrite::kNoWorkFile:
                questions.tell(Icon::kCritical, QStringLiteral("ファイル書き込みエラー ") + path,
                               kSaving);
                return DataWrite::kFailed;
            case TextWrite::kFailed:
                questions.tell(Icon::kCritical,
                               QStringLiteral("ファイルの書き込みに失敗しました。 "), kSaving);
                return DataWrite::kFailed;
            case TextWrite::kDiskFull:
                questions.tell(Icon::kCritical,
                               QStringLiteral("ファイルの書き込みに失敗しました。") + kNoSpace,
                               kSaving);
                return DataWrite::kFailed;
            case TextWrite::kDone:
                if (source) takeSaved(data, places, now, uses);
                return DataWrite::kDone;
        }
    }
}

}  // namespace designer
