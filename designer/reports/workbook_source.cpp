// Worksheets: a record for each row ("across") or each column ("down"). A line across the records
// may hold the names of the fields; without it, columns of the report and places go by order.
#include <algorithm>

#include "designer/document/forms_folder.h"
#include "designer/document/text_bytes.h"
#include "designer/reports/data_reading.h"
#include "designer/reports/workbook.h"
#include "designer/reports/workbook_writer.h"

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
    void tellOutdated() {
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
            for (const int place : places_)
                if (place > 0 && lines[line][place - 1].isNull()) {
                    const QRect cell =
                        cellsOf({first_ + record + static_cast<int>(line), 1, place, 1}, down_);
                    workbook_.failOn(sheet_, cell.topLeft());
                    return std::nullopt;
                }
        return lines;
    }
    bool write(int record, const Workbook::Texts& texts) {
        const int records = static_cast<int>(texts.size());
        return lastPlace_ == 0 ||
               workbook_.write(sheet_, cells(record, records).topLeft(), turned(texts, down_));
    }
    bool save() { return workbook_.save(); }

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

    std::vector<int> places_;
    int lastPlace_ = 0;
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
    sheet.tellOutdated();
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
    return true;
}

WorkbookWrite writeWorkbook(const ReportSettings& report, const QString& folder,
                            const ReportData& data, const std::optional<DataOrigin>& origin,
                            Questions& questions, Progress& progress) {
    const QString caption = QStringLiteral("データ保存中");
    // A report that was just loaded would wipe out its own data.
    const auto isEmpty = [&data](int from) {
        const auto& records = data.records();
        const auto first = records.begin() + std::min(from, data.rowCount());
        return std::all_of(first, records.end(), [](const ReportRecord& record) {
            return std::all_of(record.begin(), record.end(),
                               [](const QString& text) { return text.trimmed().isEmpty(); });
        });
    };
    if (isEmpty(0)) {
        questions.tell(Icon::kWarning, QStringLiteral("保存するデータがありません。"),
                       kReportPrintingTitle);
        return WorkbookWrite::kFailed;
    }
    const ProgressScope scope(progress, caption, 0);
    Worksheet sheet(report, folder, data.columns(), questions, progress);
    const auto ended = [&] {
        return sheet.isCancelled() ? WorkbookWrite::kCancelled : WorkbookWrite::kFailed;
    };
    if (!sheet.open(true)) return ended();
    // A record that was read and deleted leaves an empty one behind.
    const bool cameFromHere = origin && origin->report.source == DataSource::kWorkbook &&
                              origin->report.workbook == report.workbook;
    const int known = !cameFromHere       ? data.rowCount()
                      : origin->cancelled ? origin->records
                                          : sheet.recordCount();
    if (cameFromHere && origin->cancelled && !isEmpty(known)) {
        questions.tell(
            Icon::kWarning,
            QStringLiteral("データの取得を途中で中止したため、追加した行は保存できません。"
                           "データを取得し直して下さい。"),
            kReportPrintingTitle);
        return WorkbookWrite::kFailed;
    }
    if (!isEmpty(sheet.recordCount())) {
        questions.tell(Icon::kWarning,
                       QStringLiteral("登録した範囲に入らない行があるため、保存できません。"
                                      "帳票登録で範囲を広げて下さい。"),
                       kReportPrintingTitle);
        return WorkbookWrite::kFailed;
    }
    if (!sheet.mayRewrite()) return WorkbookWrite::kCancelled;
    const int records = std::min(known, sheet.recordCount());
    progress.begin(caption, records);
    for (int done = 0; done < records;) {
        const int count = std::min(sheet.recordsAtOnce(), records - done);
        Workbook::Texts texts(count, std::vector<QString>(sheet.lastPlace()));
        for (int record = 0; record < count; ++record)
            for (int column = 0; column < data.columnCount(); ++column)
                if (const int place = sheet.place(column); place > 0) {
                    const QString& text = data.text(done + record, column);
                    // An empty text empties its cell, a null one leaves it alone.
                    texts[record][place - 1] = !text.isEmpty() ? text
                                               : origin        ? QString("")
                                                               : QString();
                }
        if (!sheet.write(done, texts)) {
            sheet.failed();
            return ended();
        }
        done += count;
        if (!sheet.advance(done)) return WorkbookWrite::kCancelled;
    }
    if (!sheet.save()) {
        sheet.failed();
        return ended();
    }
    return WorkbookWrite::kDone;
}

}  // namespace designer
