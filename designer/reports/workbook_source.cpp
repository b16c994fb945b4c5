// Worksheets: a record for each row ("across") or each column ("down"). A line across the records
// may hold the names of the fields; without it, columns of the report and places go by order.
#include <algorithm>

#include "designer/document/forms_folder.h"
#include "designer/document/text_bytes.h"
#include "designer/reports/data_changes.h"
#include "designer/reports/data_reading.h"
#include "designer/reports/data_writing.h"
#include "designer/reports/record_match.h"
#include "designer/reports/workbook.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

constexpr int kMaxAcross = 256, kMaxDown = 1000;  // places of a record
constexpr int kCellsAtOnce = 20000;

// Records and places instead of rows and columns. All count from 1, as the user does.
struct Area {
    int firstRecord = 0;
    int records = 0;
    int firstPlace = 0;
    int places = 0;
};

QRect cellsOf(const Area& area, bool down) {
    const QRect across(area.firstPlace - 1, area.firstRecord - 1, area.places, area.records);
    return down ? QRect(across.y(), across.x(), across.height(), across.width()) : across;
}

// Rows of a worksheet to records and back.
Workbook::Texts turned(const Workbook::Texts& texts, bool down) {
    if (!down || texts.empty()) return texts;
    Workbook::Texts result(texts[0].size(), std::vector<QString>(texts.size()));
    for (std::size_t row = 0; row < texts.size(); ++row)
        for (std::size_t column = 0; column < texts[row].size(); ++column)
            result[column][row] = texts[row][column];
    return result;
}

// Where the data of a report are in its worksheet.
class Worksheet {
  public:
    Worksheet(const ReportSettings& report, const QString& folder,
              const std::vector<ReportColumn>& columns, Questions& questions, Progress& progress)
        : source_(report.workbook),
          folder_(folder),
          sheet_(trimBlanks(source_.sheet)),
          down_(source_.direction == WorkbookSource::kDown),
          columns_(columns),
          words_(reservedWords(columns, report.reservedWordsOff)),
          questions_(questions),
          progress_(progress),
          workbook_([this] { return goesOn(); }) {}

    // False, and told unless cancelled: there is nothing to read or write.
    bool open(bool change) {
        const QString path = findFile(source_.path, folder_);
        if (path.isEmpty()) return refuse(QStringLiteral("Excelファイル名を指定して下さい。"));
        if (sheet_.isEmpty()) return refuse(QStringLiteral("ワークシート名を指定して下さい。"));
        if (!workbook_.open(path, change)) return failed();
        const QStringList& sheets = workbook_.sheets();
        const auto sheet = std::find_if(sheets.begin(), sheets.end(), [this](const QString& name) {
            return trimBlanks(name) == sheet_;
        });
        if (sheet == sheets.end())
            return refuse(QStringLiteral("ワークシート %1がありません。").arg(sheet_));
        sheet_ = *sheet;
        return findPlaces() && findRecords();
    }
    bool openToChange() {
        if (!open(true)) return false;
        const auto formulas = workbook_.formulas(sheet_);
        if (!formulas) return failed();
        formulas_ = *formulas;
        return true;
    }
    // False: the user does not want to lose what saving leaves out.
    bool mayRewrite() {
        return !workbook_.losesOnSaving() ||
               questions_.confirm(
                   QStringLiteral(
                       "この形式のファイルはLibreOffice Calcで書き直すため、フォント、リンク、"
                       "ウィンドウ枠の固定、マクロなどが変わることがあります。"
                       "Excelブック(*.xlsx)ならデータだけを書き換えます。続行しますか？"),
                   kReportPrintingTitle);
    }
    void tellDoubts(bool quiet) {
        if (!errors_.isEmpty() && !quiet)
            questions_.tell(Icon::kWarning,
                            QStringLiteral("エラーになっているセルがあります。"
                                           "表計算ソフトで直すか、開いて保存し直して下さい。\n") +
                                firstLines(errors_),
                            kReportPrintingTitle);
        if (workbook_.outdatedCell().isEmpty()) return;
        questions_.tell(
            Icon::kWarning,
            QStringLiteral("セル %1 などの関数はLibreOffice Calcで計算できないため、前回計算された"
                           "値を読み込みます。表計算ソフトで開いて保存し直すと新しくなります。")
                .arg(workbook_.outdatedCell()),
            kReportPrintingTitle);
    }

    int firstRecord() const { return first_; }
    int recordCount() const { return count_; }
    // So many that a piece takes a moment only.
    int recordsAtOnce() const { return std::max(kCellsAtOnce / std::max(lastPlace_, 1), 1); }
    const std::vector<ReservedWord>& words() const { return words_; }
    // Of a column of the report, from 1; 0: it has none.
    int place(std::size_t column) const { return places_[column]; }
    int lastPlace() const { return lastPlace_; }

    // From the record with this number on, 0 the first.
    std::optional<Workbook::Texts> read(int record, int records) {
        if (lastPlace_ == 0) return Workbook::Texts(records);
        auto texts = workbook_.read(sheet_, cells(record, records));
        if (!texts) return std::nullopt;
        auto lines = turned(*texts, down_);
        for (std::size_t line = 0; line < lines.size(); ++line)
            for (const int place : places_) {
                if (place == 0) continue;
                const QPoint cell = cellOf(record + static_cast<int>(line), place);
                if (workbook_.hasError(cell))
                    errors_ += columnLetters(cell.x() + 1) + QString::number(cell.y() + 1) + u' ' +
                               lines[line][place - 1];
            }
        return lines;
    }
    // All of them, with the columns of the report.
    std::optional<std::vector<ReportRecord>> readRecords() {
        std::vector<ReportRecord> records;
        records.reserve(count_);
        while (static_cast<int>(records.size()) < count_) {
            const int done = static_cast<int>(records.size());
            const int count = std::min(recordsAtOnce(), count_ - done);
            const auto texts = workbook_.read(sheet_, cells(done, count));
            if (!texts) return std::nullopt;
            for (const std::vector<QString>& line : turned(*texts, down_)) {
                ReportRecord& record = records.emplace_back(places_.size());
                for (std::size_t column = 0; column < places_.size(); ++column)
                    if (places_[column] > 0) record[column] = line[places_[column] - 1];
            }
        }
        return records;
    }

    std::vector<ColumnUse> uses() const {
        std::vector<ColumnUse> uses(places_.size(), ColumnUse::kNone);
        for (std::size_t column = 0; column < places_.size(); ++column) {
            if (places_[column] == 0) continue;
            uses[column] = ColumnUse::kValues;
            for (int record = 0; record < count_ && uses[column] == ColumnUse::kValues; ++record)
                if (isFormula(record, static_cast<int>(column))) uses[column] = ColumnUse::kResults;
        }
        return uses;
    }
    bool isFormula(int record, int column) const {
        return formulas_.contains(cellOf(record, places_[static_cast<std::size_t>(column)]));
    }

    bool remove(const std::vector<int>& records) {
        return workbook_.remove(sheet_, {down_, first_ - 1, count_, named_, records});
    }
    bool write(const std::vector<CellChange>& changes) {
        std::vector<Workbook::Change> cells;
        for (const CellChange& change : changes)
            cells.push_back(
                {cellOf(change.record, places_[static_cast<std::size_t>(change.column)]),
                 change.text});
        return workbook_.write(sheet_, cells);
    }
    bool save() { return workbook_.save(); }
    bool wasOvertaken() const { return workbook_.wasOvertaken(); }

    bool advance(int done) {
        done_ = done;
        return goesOn();
    }
    bool isCancelled() const { return cancelled_; }
    // Tells what LibreOffice says, unless the user has ended it.
    bool failed() {
        if (!cancelled_) questions_.tell(Icon::kCritical, workbook_.error());
        return false;
    }

  private:
    bool goesOn() {
        if (!cancelled_) cancelled_ = !progress_.advance(done_);
        return !cancelled_;
    }
    bool refuse(const QString& message) {
        questions_.tell(Icon::kWarning, message, kReportPrintingTitle);
        return false;
    }
    QRect cells(int record, int records) const {
        return cellsOf({first_ + record, records, 1, lastPlace_}, down_);
    }

    QPoint cellOf(int record, int place) const {
        return cellsOf({first_ + record, 1, place, 1}, down_).topLeft();
    }

    const WorkbookSource::Range& range() const { return down_ ? source_.columns : source_.rows; }
    int lineNumber(const QString& text) const {
        return down_ ? columnNumber(text.trimmed()) : text.toInt();
    }

    bool findPlaces() {
        places_.assign(columns_.size(), 0);
        const int nameLine = lineNumber(range().names);
        if (nameLine >= 1) return findNames(nameLine);
        if (!down_ && columns_.size() > kMaxAcross)
            return refuse(
                QStringLiteral("２５６列を超えました。表計算ソフト上ではページデータを縦方向に入れ"
                               "て下さい。"));
        for (std::size_t column = 0; column < columns_.size(); ++column)
            if (words_[column] == ReservedWord::kNone) places_[column] = ++lastPlace_;
        return true;
    }

    bool findNames(int line) {
        const auto texts =
            workbook_.read(sheet_, cellsOf({line, 1, 1, down_ ? kMaxDown : kMaxAcross}, down_));
        if (!texts) return failed();
        std::vector<QString> names = turned(*texts, down_)[0];
        names.erase(std::find(names.begin(), names.end(), QString()), names.end());
        named_ = static_cast<int>(names.size());
        for (std::size_t column = 0; column < columns_.size(); ++column) {
            if (words_[column] != ReservedWord::kNone) continue;
            const auto name = std::find(names.begin(), names.end(), columns_[column].header);
            if (name == names.end()) continue;
            places_[column] = static_cast<int>(name - names.begin()) + 1;
            lastPlace_ = std::max(lastPlace_, places_[column]);
        }
        if (lastPlace_ > 0) return true;
        return refuse(QStringLiteral("指定された%1にフィールド名がありません。")
                          .arg(down_ ? QStringLiteral("列") : QStringLiteral("行")));
    }

    bool findRecords() {
        first_ = lineNumber(range().first);
        const int last = lineNumber(range().last);
        const QString line = down_ ? QStringLiteral("列") : QStringLiteral("行");
        if (last < first_)
            return refuse(
                QStringLiteral("取得開始%1は取得終了%1以下の値を入れて下さい。").arg(line));
        if (first_ < 1) return refuse(QStringLiteral("取得開始%1を指定して下さい。").arg(line));
        count_ = last - first_ + 1;
        return true;
    }

    const WorkbookSource& source_;
    const QString folder_;  // of the form
    QString sheet_;
    const bool down_;
    const std::vector<ReportColumn>& columns_;
    const std::vector<ReservedWord> words_;
    Questions& questions_;
    Progress& progress_;
    Workbook workbook_;

    QSet<QPoint> formulas_;
    std::vector<int> places_;
    int lastPlace_ = 0;
    int named_ = 0;       // places with a name; 0: there are no names
    QStringList errors_;  // cells that were read
    int first_ = 0;
    int count_ = 0;
    int done_ = 0;
    bool cancelled_ = false;
};

}  // namespace

bool readWorkbook(DataReading& reading) {
    const ProgressScope scope(reading.progress, kReadingCaption, 0);
    Worksheet sheet(reading.report, reading.folder, reading.columns, reading.questions,
                    reading.progress);
    const auto failed = [&] { return reading.cancelled = sheet.isCancelled(); };
    if (!sheet.open(false)) return failed();
    reading.progress.begin(kReadingCaption, sheet.recordCount());
    for (int done = 0; done < sheet.recordCount();) {
        const int count = std::min(sheet.recordsAtOnce(), sheet.recordCount() - done);
        const auto texts = sheet.read(done, count);
        if (!texts) {
            sheet.failed();
            return failed();
        }
        for (const std::vector<QString>& line : *texts) {
            ReportRecord& record = reading.records.emplace_back(reading.columns.size());
            for (std::size_t column = 0; column < record.size(); ++column) {
                if (sheet.words()[column] != ReservedWord::kNone)
                    record[column] = reservedValue(sheet.words()[column], reading.page);
                else if (sheet.place(column) > 0)
                    record[column] = line[sheet.place(column) - 1];
            }
            ++reading.page;
        }
        done += count;
        if (!sheet.advance(done)) {
            reading.cancelled = done < sheet.recordCount();
            break;
        }
    }
    sheet.tellDoubts(reading.quiet);
    return true;
}

namespace {

bool hasNoText(const ReportRecord& record) {
    return std::all_of(record.begin(), record.end(),
                       [](const QString& text) { return text.trimmed().isEmpty(); });
}

// All that was typed or came from elsewhere, in its order.
std::optional<DataChanges> allCells(const ReportData& data, const Worksheet& sheet,
                                    const std::vector<ColumnUse>& uses, int records) {
    DataChanges changes;
    for (int record = 0; record < data.recordCount(); ++record) {
        changes.places.push_back(record < records ? record : -1);
        if (record >= records) {
            if (!hasNoText(data.records()[record])) return std::nullopt;
            continue;
        }
        const int origin = data.sourceRecord(record);
        for (int column = 0; column < data.columnCount(); ++column) {
            if (uses[column] == ColumnUse::kNone) continue;
            const QString& text = data.text(record, column);
            const bool isTyped = text != data.sourceText(record, column);
            const bool isKnown = origin >= 0 || !text.isEmpty();
            if (isKnown && (isTyped || !sheet.isFormula(record, column)))
                changes.cells.push_back({record, column, text});
        }
    }
    return changes;
}

// Gives new ones the first records that are free behind all others. False: there are not enough.
bool place(DataChanges& changes, const ReportData& data, const std::vector<ReportRecord>& now,
           const std::vector<ColumnUse>& uses) {
    const int records = static_cast<int>(now.size());
    const auto& removed = changes.removed;
    const auto moved = [&removed](int record) {
        return record - static_cast<int>(std::lower_bound(removed.begin(), removed.end(), record) -
                                         removed.begin());
    };
    const std::vector<QStringList> values = valuesOf(now, uses);
    int end = 0;
    for (int record = 0; record < records; ++record)
        if (!isBlank(values[record]) && !std::binary_search(removed.begin(), removed.end(), record))
            end = moved(record) + 1;
    for (int& place : changes.places)
        if (place >= 0) place = moved(place);
    for (CellChange& cell : changes.cells) {
        cell.record = moved(cell.record);
        end = std::max(end, cell.record + 1);
    }
    for (const int record : changes.added) {
        if (end == records) return false;
        changes.places[record] = end;
        for (int column = 0; column < data.columnCount(); ++column) {
            const QString& text = data.text(record, column);
            const bool isOwn =
                uses[column] == ColumnUse::kValues ||
                (uses[column] == ColumnUse::kResults && text != data.sourceText(record, column));
            if (isOwn && !text.isEmpty()) changes.cells.push_back({end, column, text});
        }
        ++end;
    }
    return true;
}

}  // namespace

DataWrite writeWorkbook(const ReportSettings& report, const QString& folder, ReportData& data,
                        bool cameFromHere, Questions& questions, Progress& progress) {
    // A report that was just loaded would wipe out its own data.
    if (std::all_of(data.records().begin(), data.records().end(), hasNoText)) {
        questions.tell(Icon::kWarning, QStringLiteral("保存するデータがありません。"),
                       kReportPrintingTitle);
        return DataWrite::kFailed;
    }
    const ProgressScope scope(progress, QStringLiteral("データ保存中"), 0);
    for (bool mayRewrite = false;;) {
        Worksheet sheet(report, folder, data.columns(), questions, progress);
        const auto ended = [&] {
            return sheet.isCancelled() ? DataWrite::kCancelled : DataWrite::kFailed;
        };
        const auto failed = [&] {
            sheet.failed();
            return ended();
        };
        if (!sheet.openToChange()) return ended();
        const std::vector<ColumnUse> uses = sheet.uses();
        auto now = sheet.readRecords();
        if (!now) return failed();
        auto changes = cameFromHere ? findChanges(data, *now, uses, questions)
                                    : allCells(data, sheet, uses, sheet.recordCount());
        if (!changes && cameFromHere) return DataWrite::kCancelled;
        if (!changes || !place(*changes, data, *now, uses)) {
            questions.tell(Icon::kWarning,
                           QStringLiteral("登録した範囲に入らない行があるため、保存できません。"
                                          "帳票登録で範囲を広げて下さい。"),
                           kReportPrintingTitle);
            return DataWrite::kFailed;
        }
        if (!changes->cells.empty() || !changes->removed.empty()) {
            mayRewrite = mayRewrite || sheet.mayRewrite();
            if (!mayRewrite) return DataWrite::kCancelled;
            if (!sheet.remove(changes->removed) || !sheet.write(changes->cells)) return failed();
            if (!sheet.save()) {
                if (sheet.wasOvertaken()) continue;
                return failed();
            }
            now = sheet.readRecords();
        }
        if (report.source != DataSource::kWorkbook) return DataWrite::kDone;  // a copy of them
        if (now)
            takeSaved(data, changes->places, *now, uses);
        else
            data.takeSource(data.records());
        return DataWrite::kDone;
    }
}

}  // namespace designer
