// Worksheets: a record for each row ("across") or each column ("down"). A line across the records
// may hold the names of the fields; without it, columns of the report and places go by order.
#include <QRegularExpression>
#include <algorithm>
#include <ranges>
#include <set>

#include "designer/document/forms_folder.h"
#include "designer/document/text_bytes.h"
#include "designer/reports/data_changes.h"
#include "designer/reports/data_reading.h"
#include "designer/reports/data_writing.h"
#include "designer/workbooks/workbook.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

constexpr int kMaxAcross = 256;  // places of a record without names of fields
// Divided by the places of a record it gives the records of one piece: 40 places make 500 records.
// A record with more places than this is still read, one at a time.
constexpr int kCellsAtOnce = 20000;

// Records and places instead of rows and columns. All count from 1, as the user does.
struct Area {
    int firstRecord = 0;
    int records = 0;
    int firstPlace = 0;
    int places = 0;
};

// Areas count from 1, the result from 0. Records 5 to 7 with places 1 to 4 are A5:D7 across, which
// is x 0, y 4, width 4, height 3. Down, the axes change places and the same area is E1:G4.
QRect cellsOf(const Area& area, bool down) {
    const QRect across(area.firstPlace - 1, area.firstRecord - 1, area.places, area.records);
    return down ? QRect(across.y(), across.x(), across.height(), across.width()) : across;
}

// Takes a cell that counts from 0: x 2 and y 4 are C5.
QString cellName(QPoint cell) {
    return columnLetters(cell.x() + 1) + QString::number(cell.y() + 1);
}

// Rows of a worksheet to records and back.
Workbook::Texts turned(const Workbook::Texts& texts, bool down) {
    // The first row gives the number of results, so no other may be longer. Two rows with three
    // cells become three records with two. Turning twice gives the beginning again, but across
    // nothing is turned at all.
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
    // Report and columns are kept as references and have to outlive the object. The function given
    // to workbook_ holds this, so a Worksheet must stay where it was made.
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
    bool open(bool change = false) {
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
        // Names are compared without blanks around them, but later requests need the name as the
        // file has it.
        sheet_ = *sheet;
        if (!findPlaces() || !findRecords()) return false;
        // For reading, formulas that give 0 are enough, since they make a cell count as empty in
        // isValue(). For changing, the others are needed too, so that isFormula in readLines()
        // knows them.
        const auto formulas = workbook_.formulas(sheet_, !change);
        if (!formulas) return failed();
        formulas_ = *formulas;
        return true;
    }
    // readFrom: records that were read count from the beginning of that range.
    bool openToChange(const WorkbookSource* readFrom) {
        if (!open(true)) return false;
        if (readFrom) {
            const auto& [names, first, last] = down_ ? readFrom->columns : readFrom->rows;
            // The range may have been registered anew since the data were read. It begins where
            // the reading began and ends at the later of both ends: read from rows 5 to 104 and
            // now registered as 5 to 204, it has 200 records, so there is room for new ones.
            const int end = std::max(first_ + count_, lineNumber(last) + 1);
            first_ = lineNumber(first);
            count_ = end - first_;
        }
        // Fetched here only, for isHidden in readLines(); after a plain open() there are no merged
        // areas and isHidden gives false.
        const auto merged = workbook_.mergedCells(sheet_);
        if (!merged) return failed();
        merged_ = *merged;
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
    void tellLostNames() {
        if (!lostNames_.isEmpty())
            questions_.tell(Icon::kWarning, lostNames_, kReportPrintingTitle);
    }
    // Of a record behind a range without room. Who or what it is about stands at its beginning: a
    // new customer has no amounts yet. Notes fill one place there, totals may fill more.
    void tellNextRecord(const ReportRecord& last) {
        // Index count_ is the record right behind the range. The caller has dropped empty records
        // from the end, so the last one has a value, there is at least one place and the answer
        // has a first record. A failure is passed over, as this is a mere hint.
        const auto texts = workbook_.read(sheet_, cells(count_, 1));
        if (!texts) return;
        const std::vector<QString> next = turned(*texts, down_)[0];
        static const QRegularExpression total(
            QStringLiteral("^(総?合|小|総)?[ 　]*計(?!\\p{L})"));  // no 計測, no 総合計画
        // A total in one cell is enough to take the whole record for a sum line, which does not
        // belong to the data.
        if (std::ranges::any_of(next, [](const QString& text) { return text.contains(total); }))
            return;
        // A set puts the places in the order of the sheet, whatever the order of the columns, and
        // counts a place once that two columns share. The first three of them are compared with
        // the next record.
        std::set<int> filled;  // places of the last one
        for (std::size_t column = 0; column < places_.size(); ++column)
            if (columns_[column].kind == ColumnKind::kText &&
                isValue(count_ - 1, places_[column], last[column]))
                filled.insert(places_[column]);
        // Two of three: a record may lack one. Lists of names may have a single column.
        const auto alike = std::ranges::count_if(filled | std::views::take(3), [&](int place) {
            return isValue(count_, place, next[place - 1]);
        });
        // One filled place has to be matched by one, two or more by two. With none filled the
        // count is 0, which is below 1, and nothing is told.
        if (alike < std::clamp<std::ptrdiff_t>(std::ssize(filled), 1, 2)) return;
        const QString line = down_ ? QStringLiteral("列") : QStringLiteral("行");
        questions_.tell(
            Icon::kWarning,
            QStringLiteral("登録した範囲の次の%1（%2）にもデータがありますが、読み込んで"
                           "いません。必要なら、帳票登録ウィンドウの「ﾃﾞｰﾀ取得%1」を"
                           "広げて、「この設定で登録する」と「ﾃﾞｰﾀの取り込み」を押して下さい。")
                .arg(line, down_ && !source_.numbered ? columnLetters(first_ + count_)
                                                      : QString::number(first_ + count_)),
            kReportPrintingTitle);
    }
    void tellErrors() {
        if (!errors_.isEmpty())
            questions_.tell(Icon::kWarning,
                            QStringLiteral("エラーになっているセルがあります。"
                                           "表計算ソフトで直すか、開いて保存し直して下さい。\n") +
                                firstLines(errors_),
                            kReportPrintingTitle);
    }

    int recordCount() const { return count_; }
    // So many that a piece takes a moment only.
    int recordsAtOnce() const { return std::max(kCellsAtOnce / std::max(lastPlace_, 1), 1); }
    const std::vector<ReservedWord>& words() const { return words_; }
    // Of a column of the report, from 1; 0: it has none.
    int place(std::size_t column) const { return places_[column]; }
    int lastPlace() const { return lastPlace_; }

    // Of a record that was read.
    bool hasValue(int record, const ReportRecord& texts) const {
        // Columns with a reserved word have place 0, which isValue() refuses, so a record that
        // holds nothing but their values still counts as empty.
        for (std::size_t column = 0; column < places_.size(); ++column)
            if (isValue(record, places_[column], texts[column])) return true;
        return false;
    }

    // From the record with this number on, 0 the first.
    std::optional<Workbook::Texts> read(int record, int records) {
        // No column takes a place when they all hold reserved words. The records are then empty
        // lines, which callers may index only for a place above 0.
        if (lastPlace_ == 0) return Workbook::Texts(records);
        auto texts = workbook_.read(sheet_, cells(record, records));
        if (!texts) return std::nullopt;
        auto lines = turned(*texts, down_);
        for (std::size_t line = 0; line < lines.size(); ++line)
            for (const int place : places_) {
                if (place == 0) continue;
                const QPoint cell = cellOf(record + static_cast<int>(line), place);
                // A cell can come by more than once: two columns may share a place, and
                // writeWorkbook() reads the lines again after saving. It is listed the first time
                // only.
                if (!workbook_.hasError(cell) || seenErrors_.contains(cell)) continue;
                seenErrors_ += cell;
                errors_ += cellName(cell) + u' ' + lines[line][place - 1];
            }
        return lines;
    }
    // All of them, with the columns of the report.
    std::optional<SourceLines> readLines() {
        SourceLines source;
        for (const int place : places_) source.hasColumn.push_back(place > 0);
        // Both functions hold this, so the result must not be used after the Worksheet is gone. A
        // column without a place leads to coordinate -1, where no cell is, and gets false.
        source.isFormula = [this](int line, int column) {
            return formulas_.contains(cellOf(line, places_[static_cast<std::size_t>(column)]));
        };
        // Of a merged area the top left cell alone shows its text. With B2:C3 merged, B2 is not
        // hidden, but C2, B3 and C3 are.
        source.isHidden = [this](int line, int column) {
            const QPoint cell = cellOf(line, places_[static_cast<std::size_t>(column)]);
            return std::any_of(merged_.begin(), merged_.end(), [cell](const QRect& area) {
                return area.contains(cell) && area.topLeft() != cell;
            });
        };
        source.lines.reserve(count_);
        while (static_cast<int>(source.lines.size()) < count_) {
            const int done = static_cast<int>(source.lines.size());
            const auto texts = read(done, std::min(recordsAtOnce(), count_ - done));
            if (!texts) return std::nullopt;
            for (const std::vector<QString>& line : *texts) {
                // One text for each column of the report, not for each place; those of columns
                // without a place stay null.
                ReportRecord& record = source.lines.emplace_back(places_.size());
                for (std::size_t column = 0; column < places_.size(); ++column)
                    if (places_[column] > 0) record[column] = line[places_[column] - 1];
            }
        }
        return source;
    }
    bool write(const std::vector<CellChange>& changes) {
        // seenErrors_ is kept on purpose: when the lines are read again after this, errors_ gets
        // just the cells that had no error before.
        errors_.clear();  // they were told when the data were read
        std::vector<Workbook::Change> cells;
        for (const CellChange& change : changes)
            cells.push_back({cellOf(change.line, places_[static_cast<std::size_t>(change.column)]),
                             change.text});
        return workbook_.write(sheet_, cells);
    }
    bool save() { return workbook_.save(); }
    bool wasOvertaken() const { return workbook_.wasOvertaken(); }

    bool advance(int done) {
        // Kept for goesOn(), which repeats the number while workbook_ waits, between two pieces.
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
        // Once cancelled it stays so and the progress is not asked again, so whatever follows ends
        // as well.
        if (!cancelled_) cancelled_ = !progress_.advance(done_);
        return !cancelled_;
    }
    bool refuse(const QString& message) {
        questions_.tell(Icon::kWarning, message, kReportPrintingTitle);
        return false;
    }
    QRect cells(int record, int records) const {
        // Reads begin at place 1 even when the first places are not used. That is why the text of
        // a place is found at index place - 1 wherever lines are taken apart.
        return cellsOf({first_ + record, records, 1, lastPlace_}, down_);
    }

    // Formulas that were copied down give zeros where there is nothing.
    bool isValue(int record, int place, const QString& text) const {
        return place > 0 && !text.trimmed().isEmpty() && !formulas_.contains(cellOf(record, place));
    }
    QPoint cellOf(int record, int place) const {
        // Records count from 0 here but places from 1. With first_ 5, record 0 and place 3 are C5
        // across and E3 down.
        return cellsOf({first_ + record, 1, place, 1}, down_).topLeft();
    }

    const WorkbookSource::Range& range() const { return down_ ? source_.columns : source_.rows; }
    int lineNumber(const QString& text) const {
        // A row that is empty or no number gives 0. findPlaces() takes that for a sheet without
        // names, findRecords() refuses it as a beginning.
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
        // Places are given out in the order of the columns, and reserved words use none up: text,
        // reserved word, text gets 1, 0, 2.
        for (std::size_t column = 0; column < columns_.size(); ++column)
            if (words_[column] == ReservedWord::kNone) places_[column] = ++lastPlace_;
        return true;
    }

    bool findNames(int line) {
        const auto texts = workbook_.read(sheet_, cellsOf({line, 1, 1, kLastColumn}, down_));
        if (!texts) return failed();
        const std::vector<QString> names = turned(*texts, down_)[0];
        // The place, from 1, of the first empty cell among the names, or one behind them all when
        // none is empty. Names "No", "", "Price" give 2, so "Price" at place 3 is lost.
        const int gap =
            static_cast<int>(std::find(names.begin(), names.end(), QString()) - names.begin()) + 1;
        QStringList lost;
        for (std::size_t column = 0; column < columns_.size(); ++column) {
            if (words_[column] != ReservedWord::kNone) continue;
            // When a name stands there twice the first one counts. A header that is not found
            // keeps place 0, and its column stays empty without a word to the user.
            const auto name = std::find(names.begin(), names.end(), columns_[column].header);
            if (name == names.end()) continue;
            const int place = static_cast<int>(name - names.begin()) + 1;
            if (place > gap) {
                lost += columns_[column].header;
                continue;
            }
            places_[column] = place;
            lastPlace_ = std::max(lastPlace_, place);
        }
        if (!lost.isEmpty())
            lostNames_ = QStringLiteral(
                             "見出しのセル %1 が空のため、その先にあるフィールドは読み込みません。"
                             "見出しを入力するか、空の%2を削除して下さい。\n")
                             .arg(cellName(cellsOf({line, 1, gap, 1}, down_).topLeft()),
                                  down_ ? QStringLiteral("行") : QStringLiteral("列")) +
                         firstLines(lost);
        // One place is enough to go on; the lost names wait in lostNames_ until tellLostNames().
        // Without a place they are the reason for refusing.
        if (lastPlace_ > 0) return true;
        return refuse(!lost.isEmpty()
                          ? lostNames_
                          : QStringLiteral("指定された%1にフィールド名がありません。")
                                .arg(down_ ? QStringLiteral("列") : QStringLiteral("行")));
    }

    bool findRecords() {
        first_ = lineNumber(range().first);
        const int last = lineNumber(range().last);
        const QString line = down_ ? QStringLiteral("列") : QStringLiteral("行");
        // Comes before the test of the beginning, but lets two empty fields pass, since 0 is not
        // below 0: they get the message about the beginning. Behind both tests count_ is at least
        // 1.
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

    QSet<QPoint> formulas_;  // only those that give 0, unless it was opened to change
    std::vector<QRect> merged_;
    // Parallel to columns_, counting from 1; 0 is a column that the sheet does not fill.
    std::vector<int> places_;
    int lastPlace_ = 0;
    QString lostNames_;   // in words for the user; empty: all fields were found or have no place
    QStringList errors_;  // cells that were read
    QSet<QPoint> seenErrors_;
    // Number of the row or column with record 0, counting from 1 as in the sheet.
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
    // Sets the flag and returns it: after cancelling the function gives true, and false is left
    // for real failures.
    const auto failed = [&] { return reading.cancelled = sheet.isCancelled(); };
    if (!sheet.open()) return failed();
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
                    record[column] = reservedValue(sheet.words()[column]);
                else if (sheet.place(column) > 0)
                    record[column] = line[sheet.place(column) - 1];
            }
        }
        done += count;
        if (!sheet.advance(done)) {
            // Stopping after the last piece loses nothing, so the reading counts as complete.
            // Otherwise the records read so far stay.
            reading.cancelled = done < sheet.recordCount();
            break;
        }
    }
    // The range leaves room for more.
    auto& records = reading.records;
    // Empty records go from the end only; those between others stay, as the index of a record is
    // also its distance from the first line. For the same reason the list has to be empty when
    // reading begins. Of 100 records with the last value in the 42nd, 42 are left.
    while (!records.empty() &&
           !sheet.hasValue(static_cast<int>(records.size()) - 1, records.back()))
        records.pop_back();
    if (!reading.quiet) {
        sheet.tellLostNames();
        sheet.tellErrors();
        if (!records.empty() && std::ssize(records) == sheet.recordCount())
            sheet.tellNextRecord(records.back());
    }
    return true;
}

namespace {

// Data from elsewhere, in their order. Read ones empty the lines behind them.
std::optional<DataChanges> allCells(const ReportData& data, const SourceLines& source) {
    const int lines = static_cast<int>(source.lines.size());
    const int filled = data.filledCount();
    DataChanges changes;
    bool wereRead = false;
    for (int record = 0; record < data.recordCount(); ++record) {
        // A record behind the range may be dropped if it is empty. One with text has no line to go
        // to, and the caller asks the user for a wider range.
        if (record >= lines && !hasNoText(data.records()[record])) return std::nullopt;
        // The line where each record ends up, -1 for none. With 100 lines, 5 records and 3 of them
        // filled this gives 0, 1, 2, -1, -1.
        changes.lines.push_back(record < std::min(lines, filled) ? record : -1);
        wereRead = wereRead || data.origin(record).line >= 0;
    }
    // Runs over the lines of the range, not over the records, so that old values behind the data
    // are compared too.
    for (int line = 0; line < lines; ++line)
        for (int column = 0; column < data.columnCount(); ++column) {
            const QString& text = data.text(line, column);
            const bool isTyped =
                line < data.recordCount() && text != textOf(data.origin(line).texts, column);
            // What was typed replaces even a formula. Data that were read leave formulas alone but
            // replace other cells; if no record was read, cells that were not typed keep what the
            // sheet has.
            const bool isOwn = isTyped || (wereRead && !source.isFormula(line, column));
            if (source.hasColumn[column] && isOwn && text != textOf(source.lines[line], column))
                changes.cells.push_back({line, line, column, text});
        }
    return changes;
}

}  // namespace

DataWrite writeWorkbook(const ReportSettings& report, const QString& folder, ReportData& data,
                        const WorkbookSource* readFrom, Questions& questions, Progress& progress) {
    // Ends before the file is opened. It holds for a list without records too.
    if (std::all_of(data.records().begin(), data.records().end(), hasNoText)) {
        questions.tell(Icon::kWarning, kNothingToSave, kReportPrintingTitle);
        return DataWrite::kFailed;
    }
    const ProgressScope scope(progress, QStringLiteral("データ保存中"), 0);
    // Each turn opens the file with a new Worksheet and finds the changes against what is there
    // now. mayRewrite lives outside of the turn, so a user who has agreed is not asked again.
    for (bool mayRewrite = false;;) {
        Worksheet sheet(report, folder, data.columns(), questions, progress);
        // For cases where the message is out already, as after openToChange(); failed() below
        // tells the error first.
        const auto ended = [&] {
            return sheet.isCancelled() ? DataWrite::kCancelled : DataWrite::kFailed;
        };
        const auto failed = [&] {
            sheet.failed();
            return ended();
        };
        if (!sheet.openToChange(readFrom)) return ended();
        auto source = sheet.readLines();
        if (!source) return failed();
        const auto changes = readFrom ? findChanges(data, *source) : allCells(data, *source);
        if (!changes) {
            questions.tell(Icon::kWarning,
                           QStringLiteral("登録した範囲に入らない行があるため、保存できません。"
                                          "帳票登録ウィンドウで範囲を広げて、「この設定で登録する」"
                                          "を押して下さい。"),
                           kReportPrintingTitle);
            return DataWrite::kFailed;
        }
        // Without a difference the file is not written, but the steps behind this still run.
        if (!changes->cells.empty()) {
            mayRewrite = mayRewrite || sheet.mayRewrite();
            if (!mayRewrite) return DataWrite::kCancelled;
            if (!sheet.write(changes->cells)) return failed();
            if (!sheet.save()) {
                // The changes were worked out from a state of the file that no longer holds, so
                // they are dropped with this Worksheet and found anew.
                if (sheet.wasOvertaken()) continue;
                return failed();
            }
            // Stands in for the sheet if reading it again fails or is cancelled; the file is saved
            // by then, so that is no failure of the saving.
            for (const CellChange& cell : changes->cells)
                source->lines[cell.line][cell.column] = cell.text;
            // As the sheet shows them, unless the user has ended that.
            if (auto now = sheet.readLines()) source = std::move(now);
        }
        if (const QString text = unsavedText(*changes); !text.isEmpty())
            questions.tell(Icon::kWarning, text, QStringLiteral("データ保存"));
        if (readFrom || report.source == DataSource::kWorkbook) {  // else they are a copy
            if (!readFrom) data.takeSource(0);
            takeSaved(data, *changes, *source);
        }
        // After a write the list holds only errors that came up with it. Without one it still has
        // those of the first reading, which are not told here.
        if (!changes->cells.empty()) sheet.tellErrors();
        // kFailed can follow a save that worked: it also means that some changes found no way into
        // the file.
        return changes->areAllSaved() ? DataWrite::kDone : DataWrite::kFailed;
    }
}

}  // namespace designer
