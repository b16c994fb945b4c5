// A registered report: a form, where its data come from and how it is printed, kept under a name.
// The same values are one line of the file of definitions; a damaged line is judged here.
#pragma once

#include <QString>
#include <cstdint>
#include <optional>

namespace designer {

// Of messages while a report is opened, filled and printed.
inline constexpr char kReportPrintingTitle[] = "帳票印刷";

inline const QString kFixedFormsOnly =
    QStringLiteral("可変長フォームは登録できません。固定長フォームを指定して下さい。");

// In the box of the field names: the worksheet has none.
inline const QString kNoFieldNames = QStringLiteral("指定なし");

enum class DataSource { kNone = 0, kTextFile = 11, kWorkbook = 12, kAccess = 13, kOdbc = 14 };

// What the print dialog stores with the report.
struct PrintOptions {
    int marginX = 0;  // mm, -100 to 100
    int marginY = 0;
    int scale = 100;  // percent, 50 to 200
    bool fieldsOnly = false;

    bool operator==(const PrintOptions&) const = default;
};

struct TextFileSource {
    enum Separator { kAutomatic, kComma, kTab };
    int separator = kAutomatic;  // -1: not chosen yet
    QString path;

    bool operator==(const TextFileSource&) const = default;
};

// A row of the worksheet is a record (across), or a column (down). Places are as the user sees
// them: rows as numbers; columns as letters, or as numbers with `numbered`.
struct WorkbookSource {
    enum Direction { kAcross, kDown };
    struct Range {
        QString names;  // kNoFieldNames: by position
        QString first;
        QString last;

        bool operator==(const Range&) const = default;
    };

    QString path;
    QString sheet;
    int direction = kAcross;  // -1: not chosen yet
    Range rows;
    Range columns;
    bool numbered = false;  // "R1C1形式"

    bool operator==(const WorkbookSource&) const = default;
};

struct DatabaseSource {
    enum SumPage { kAllPages = 1, kFirstPage, kLastPage };

    // The file of an Access database, or a connection string. A password in it is sealed
    // (connection_text.h) as soon as the string has been in the file of definitions.
    QString place;
    QString query;
    int sumPage = kAllPages;  // where sums of grid columns stand; 0: not chosen, as kAllPages

    bool operator==(const DatabaseSource&) const = default;
};

struct ReportSettings {
    QString name;  // empty: none was loaded or registered
    QString formPath;
    int formPage = 1;
    PrintOptions print;
    DataSource source = DataSource::kWorkbook;
    bool reservedWordsOff = false;  // "ｸｴﾘｰの予約語を無効にする"
    QString keyField;               // its value names a page in the page panel

    TextFileSource text;
    WorkbookSource workbook;
    DatabaseSource access;
    DatabaseSource odbc;

    const DatabaseSource& database() const { return source == DataSource::kAccess ? access : odbc; }

    bool operator==(const ReportSettings&) const = default;
};

// The line without its end. Passwords are sealed in it, and what would break it becomes a blank.
// None: a password could not be sealed.
std::optional<QString> reportLine(const ReportSettings& report);
QString reportName(const QString& line);

enum class LineFault { kNone, kLotus, kUnknownSource };
// Every line gives what it holds. installFolder: what "<INSTALLDIR>" in paths stands for.
LineFault readReportLine(const QString& line, const QString& installFolder, ReportSettings& report);

inline constexpr int kLastColumn = 16384;
// Columns of worksheets: A is 1 and XFD is the last. 0 and an empty text for everything else.
int columnNumber(const QString& text);  // takes numbers too
QString columnLetters(int number);

}  // namespace designer
