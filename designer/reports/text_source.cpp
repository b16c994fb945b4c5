// Text files: a line for each record, its values separated by commas or TABs.
#include <algorithm>

#include "designer/document/change_lock.h"
#include "designer/document/forms_folder.h"
#include "designer/reports/data_changes.h"
#include "designer/reports/data_reading.h"
#include "designer/reports/data_writing.h"
#include "designer/reports/text_table.h"
#include "platform/files.h"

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

// Of a file that is made anew, or as the user has chosen it.
QChar separatorFor(const ReportSettings& report) {
    return report.text.separator == TextFileSource::kComma ? u',' : u'\t';
}

// Of a file that other programs wrote with values between quotes, which are no more than characters
// here: a value begins with one that only a later value closes.
bool hasQuotedComma(const QStringList& values) {
    bool isOpen = false;
    for (const QString& value : values) {
        if (isOpen && value.endsWith(u'"')) return true;
        const bool isClosed = value.endsWith(u'"') && value.count(u'"') % 2 == 0;
        isOpen = isOpen || (value.size() > 1 && value.startsWith(u'"') && !isClosed);
    }
    return false;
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
    TextTable table;
    if (!table.open(path)) return tellNotOpened(reading.questions, path, kReportPrintingTitle);
    const int chosen = reading.report.text.separator;
    reading.separator =
        chosen <= TextFileSource::kAutomatic ? table.separator() : separatorFor(reading.report);
    if (reading.separator.isNull()) {
        reading.questions.tell(Icon::kWarning,
                               QStringLiteral("ｵﾌﾟｼｮﾝでﾃｷｽﾄﾌｧｲﾙのｾﾊﾟﾚｰﾀを指定して下さい。"),
                               kReportPrintingTitle);
        return false;
    }
    table.setSeparator(reading.separator);
    QStringList moved;  // lines
    const ProgressScope scope(reading.progress, kReadingCaption, 0);
    for (int line = 0; line < table.count(); ++line) {
        if (!reading.progress.advance(line + 1)) {
            reading.cancelled = true;
            break;
        }
        const QStringList values = table.values(line);
        if (reading.separator == u',' && hasQuotedComma(values))
            moved += QStringLiteral("%1行目").arg(line + 1);
        ReportRecord& record = reading.records.emplace_back(words.size());
        for (std::size_t column = 0; column < words.size(); ++column)
            if (words[column] != ReservedWord::kNone)
                record[column] = reservedValue(words[column], reading.page);
        for (std::size_t i = 0; i < stored.size(); ++i)
            record[stored[i]] = values.value(static_cast<qsizetype>(i));
        ++reading.page;
    }
    if (!moved.isEmpty())
        reading.questions.tell(
            Icon::kWarning,
            QStringLiteral("「\"」で囲んだデータの中にカンマがあり、その後の列がずれています。"
                           "タブで区切ったファイルにして下さい。\n") +
                firstLines(moved),
            kReportPrintingTitle);
    return true;
}

namespace {

bool tellWritten(TextWrite result, const QString& path, Questions& questions) {
    switch (result) {
        case TextWrite::kNoWorkFile:
            questions.tell(Icon::kCritical, QStringLiteral("ファイル書き込みエラー ") + path,
                           kSaving);
            return false;
        case TextWrite::kFailed:
            questions.tell(Icon::kCritical, QStringLiteral("ファイルの書き込みに失敗しました。 "),
                           kSaving);
            return false;
        case TextWrite::kDiskFull:
            questions.tell(Icon::kCritical,
                           QStringLiteral("ファイルの書き込みに失敗しました。") + kNoSpace,
                           kSaving);
            return false;
        case TextWrite::kDone:
            return true;
    }
    return false;
}

// Collects values that would make more of their line.
class ValueCheck {
  public:
    ValueCheck(const ReportData& data, QChar separator) : data_(data), separator_(separator) {}

    void add(int record, int column) {
        const QString& text = data_.text(record, column);
        if (std::any_of(text.begin(), text.end(), [this](QChar unit) {
                return unit == separator_ || unit == u'\r' || unit == u'\n' || unit.isNull();
            }))
            refused_ += nameOf(data_, record, column);
    }
    bool tellRefused(Questions& questions) const {
        if (refused_.isEmpty()) return false;
        questions.tell(
            Icon::kWarning,
            QStringLiteral("区切り記号の%1や改行が入ったデータがあるため、保存できません。\n")
                    .arg(separator_ == u',' ? QStringLiteral("カンマ") : QStringLiteral("タブ")) +
                firstLines(refused_),
            kSaving);
        return true;
    }

  private:
    const ReportData& data_;
    const QChar separator_;
    QStringList refused_;
};

DataWrite replaceFile(const ReportData& data, const std::vector<int>& stored, const QString& path,
                      QChar separator, Questions& questions) {
    const std::vector<ReportRecord>& records = data.records();
    if (!records.empty() && std::all_of(records.begin(), records.end(), hasNoText) &&
        platform::fileExists(path.toStdString())) {
        questions.tell(Icon::kWarning, kNothingToSave, kSaving);
        return DataWrite::kFailed;
    }
    ValueCheck check(data, separator);
    QStringList lines;
    for (int record = 0; record < data.recordCount(); ++record) {
        QStringList values;
        for (const int column : stored) {
            check.add(record, column);
            values += data.text(record, column);
        }
        lines += values.join(separator);
    }
    if (check.tellRefused(questions)) return DataWrite::kFailed;
    const ChangeLock lock(path);
    const TextWrite result = lock ? writeTextLines(path, lines) : TextWrite::kFailed;
    return tellWritten(result, path, questions) ? DataWrite::kDone : DataWrite::kFailed;
}

}  // namespace

DataWrite writeTextFile(const ReportSettings& report, const QString& path, ReportData& data,
                        QChar& separator, Questions& questions) {
    const std::vector<int> stored = storedColumns(report, data.columns());
    if (separator.isNull()) {
        separator = separatorFor(report);
        return replaceFile(data, stored, path, separator, questions);
    }
    SourceLines source;
    source.isList = true;
    source.hasColumn.assign(data.columns().size(), false);
    for (const int column : stored) source.hasColumn[column] = true;
    for (;;) {
        const LastWrite before = lastWriteOf(path);
        TextTable table;
        if (!table.open(path)) {
            tellNotOpened(questions, path, kSaving);
            return DataWrite::kFailed;
        }
        table.setSeparator(separator);
        source.lines.assign(static_cast<std::size_t>(table.count()),
                            ReportRecord(source.hasColumn.size()));
        for (int line = 0; line < table.count(); ++line) {
            const QStringList values = table.values(line);
            for (std::size_t i = 0; i < stored.size(); ++i)
                source.lines[line][stored[i]] = values.value(static_cast<qsizetype>(i));
        }
        const DataChanges changes = findChanges(data, source);
        ValueCheck check(data, separator);
        std::vector<TextTable::Change> values;
        for (const CellChange& cell : changes.cells) {
            check.add(cell.record, cell.column);
            const auto value = std::lower_bound(stored.begin(), stored.end(), cell.column);
            values.push_back({cell.line, static_cast<int>(value - stored.begin()), cell.text});
            if (cell.line >= static_cast<int>(source.lines.size()))
                source.lines.emplace_back(source.hasColumn.size());
            source.lines[cell.line][cell.column] = cell.text;
        }
        if (check.tellRefused(questions)) return DataWrite::kFailed;
        if (!values.empty() || !changes.removed.empty()) {
            const ChangeLock lock(path);
            if (lock && lastWriteOf(path) != before) continue;
            const TextWrite result = lock ? table.write(path, std::move(values), changes.removed,
                                                        static_cast<int>(stored.size()))
                                          : TextWrite::kFailed;
            if (!tellWritten(result, path, questions)) return DataWrite::kFailed;
        }
        takeSaved(data, changes, source);
        if (changes.areAllSaved()) return DataWrite::kDone;
        questions.tell(Icon::kWarning, unsavedText(changes), kSaving);
        return DataWrite::kFailed;
    }
}

}  // namespace designer
