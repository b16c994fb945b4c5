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
    // Reserved words get their values from reservedValue(), so their columns take up no value in
    // the file. If the second of three columns is one, the result is 0 and 2, and the second value
    // of a line belongs to column 2. The numbers ascend, which the search in writeTextFile()
    // needs.
    const auto words = reservedWords(columns, report.reservedWordsOff);
    std::vector<int> stored;
    for (std::size_t column = 0; column < words.size(); ++column)
        if (words[column] == ReservedWord::kNone) stored.push_back(static_cast<int>(column));
    return stored;
}

// Of a file that is made anew, or as the user has chosen it.
QChar separatorFor(const ReportSettings& report) {
    // Whatever is not the comma gives a TAB, the automatic choice too.
    return report.text.separator == TextFileSource::kComma ? u',' : u'\t';
}

bool tellNotOpened(Questions& questions, const QString& path, const QString& title) {
    questions.tell(Icon::kCritical, QStringLiteral("ファイルオープンエラー ") + path, title);
    return false;
}

}  // namespace

// Fills reading.records with one record for each line and warns about lines that look broken,
// without stopping for them. False means that no line was read: there was no file, it could not be
// opened or the separator stayed unknown.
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
    // The automatic choice ends here if the file has no lines, or if its first line holds neither
    // a comma nor a TAB, or both.
    if (reading.separator.isNull()) {
        reading.questions.tell(
            Icon::kWarning,
            QStringLiteral("テキストファイルの区切り記号が分かりません。帳票登録ウィンドウの"
                           "「区切り記号」で「ｶﾝﾏ」か「ﾀﾌﾞ」を選んで、「この設定で登録する」"
                           "と「ﾃﾞｰﾀの取り込み」を押して下さい。"),
            kReportPrintingTitle);
        return false;
    }
    // values() splits by it, so it must be set before the loop.
    table.setSeparator(reading.separator);
    QStringList open;  // lines
    const ProgressScope scope(reading.progress, kReadingCaption, 0);
    for (int line = 0; line < table.count(); ++line) {
        if (!reading.progress.advance(line + 1)) {
            // Records read so far are kept and the result is still true, so a caller has to look
            // at cancelled.
            reading.cancelled = true;
            break;
        }
        bool isOpen = false;
        const QStringList values = table.values(line, &isOpen);
        if (isOpen) open += QStringLiteral("%1行目").arg(line + 1);
        // The record is as wide as the report, not as the line. Reserved words are put in first,
        // then the stored values go to their own columns.
        ReportRecord& record = reading.records.emplace_back(words.size());
        for (std::size_t column = 0; column < words.size(); ++column)
            if (words[column] != ReservedWord::kNone) record[column] = reservedValue(words[column]);
        // value() gives an empty string past the end, so a short line leaves its last columns
        // empty; surplus values are passed over.
        for (std::size_t i = 0; i < stored.size(); ++i)
            record[stored[i]] = values.value(static_cast<qsizetype>(i));
    }
    if (!open.isEmpty())
        reading.questions.tell(
            Icon::kWarning,
            QStringLiteral(
                "データの先頭の「\"」が、その行の中で閉じていません。改行が入ったデータなら、"
                "2件に分かれています。元のデータの改行を消して下さい。\n") +
                firstLines(open),
            kReportPrintingTitle);
    // The number of stored columns stands for the width of a whole line where the file itself
    // gives no measure.
    if (table.hasJoinedLines(stored.size()))
        reading.questions.tell(
            Icon::kWarning,
            QStringLiteral(
                "改行の種類が混ざっているため、何件かが1件につながっている可能性があります。"
                "つながっていたら、テキストエディターで改行をCR+LFにそろえて保存してから、"
                "「ﾃﾞｰﾀ読込」で読み直して下さい。"),
            kReportPrintingTitle);
    return true;
}

namespace {

// True for kDone alone, which gets no message. After false the user has been told, so callers just
// return.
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
        // A comma is let through, because writtenValue() puts such a value in quotes. With TABs
        // there are no quotes, so "a\tb" would come back as two values. CR or LF can break the
        // line, and TextTable::values() cuts a text at a null character.
        if (std::any_of(text.begin(), text.end(), [this](QChar unit) {
                return (unit == separator_ && unit != u',') || unit == u'\r' || unit == u'\n' ||
                       unit.isNull();
            }))
            refused_ += nameOf(data_, record, column);
    }
    // Callers add their values first and ask once, before anything is written, so a refusal leaves
    // the file as it was.
    bool tellRefused(Questions& questions) const {
        if (refused_.isEmpty()) return false;
        questions.tell(Icon::kWarning,
                       (separator_ == u',' ? QString() : QStringLiteral("区切り記号のタブや")) +
                           QStringLiteral("改行が入ったデータがあるため、保存できません。\n") +
                           firstLines(refused_),
                       kSaving);
        return true;
    }

  private:
    const ReportData& data_;
    const QChar separator_;
    QStringList refused_;
};

// Writes the whole file from the data, whatever it held before. writeTextFile() takes this way
// when no separator is known yet.
DataWrite replaceFile(const ReportData& data, const std::vector<int>& stored, const QString& path,
                      QChar separator, Questions& questions) {
    const std::vector<ReportRecord>& records = data.records();
    // Data without any text must not wipe out a file that exists. Where there is none, the write
    // goes on.
    if (std::all_of(records.begin(), records.end(), hasNoText) &&
        platform::fileExists(path.toStdString())) {
        questions.tell(Icon::kWarning, kNothingToSave, kSaving);
        return DataWrite::kFailed;
    }
    ValueCheck check(data, separator);
    QStringList lines;
    for (int record = 0, count = data.filledCount(); record < count; ++record) {
        QStringList values;
        for (const int column : stored) {
            check.add(record, column);
            values += writtenValue(data.text(record, column), separator);
        }
        lines += values.join(separator);
    }
    if (check.tellRefused(questions)) return DataWrite::kFailed;
    // Held until the function returns, thus through the whole write. Without the lock nothing is
    // written.
    const ChangeLock lock(path);
    const TextWrite result = lock ? writeTextLines(path, lines) : TextWrite::kFailed;
    return tellWritten(result, path, questions) ? DataWrite::kDone : DataWrite::kFailed;
}

}  // namespace

// A null separator means that the file is made anew, and the caller gets back the one chosen.
// Otherwise the file is read again and compared with the data, and just the differences are put
// in, so the rest of it keeps its text.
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
        // Taken before the file is opened: a write by another program during the reading then
        // shows in the comparison below.
        const LastWrite before = lastWriteOf(path);
        TextTable table;
        if (!table.open(path)) {
            tellNotOpened(questions, path, kSaving);
            return DataWrite::kFailed;
        }
        table.setSeparator(separator);
        // The index here is the number of the line in the file. Changed cells and removed lines go
        // to table.write() by the same numbers.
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
            // Turns a column of the report into the place of its value: with stored columns 0, 2
            // and 3, column 2 is value 1. The column must be a stored one.
            const auto value = std::lower_bound(stored.begin(), stored.end(), cell.column);
            values.push_back({cell.line, static_cast<int>(value - stored.begin()), cell.text});
            if (cell.line >= static_cast<int>(source.lines.size()))
                source.lines.emplace_back(source.hasColumn.size());
            // Brings the new text into source, which takeSaved() gets after the write.
            source.lines[cell.line][cell.column] = cell.text;
        }
        if (check.tellRefused(questions)) return DataWrite::kFailed;
        // Without a difference the file is not touched, but takeSaved() still runs.
        if (!values.empty() || !changes.removed.empty()) {
            const ChangeLock lock(path);
            // The file was read without the lock. If it was written since, the changes may rest on
            // old lines, so everything is read and compared again. Leaving the block also gives
            // back the lock.
            if (lock && lastWriteOf(path) != before) continue;
            const TextWrite result = lock ? table.write(path, std::move(values), changes.removed,
                                                        static_cast<int>(stored.size()))
                                          : TextWrite::kFailed;
            if (!tellWritten(result, path, questions)) return DataWrite::kFailed;
        }
        // Reached after a write that succeeded or was not needed; a failed one has returned above.
        takeSaved(data, changes, source);
        // If some changes could not be saved, the result is kFailed although the others are in the
        // file by now.
        if (changes.areAllSaved()) return DataWrite::kDone;
        questions.tell(Icon::kWarning, unsavedText(changes), kSaving);
        return DataWrite::kFailed;
    }
}

}  // namespace designer
