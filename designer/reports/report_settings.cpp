/*
 * Turns report settings into a line of TAB-separated fields and back, and spreadsheet columns from
 * letters into numbers and back. reportLine() writes through Line, and readReportLine() reads
 * through Fields, which moves on by one field with each call. Nothing in the line names a field,
 * so both sides must keep the same order, and new fields can only be added where old lines end.
 * Lines in the older layout are recognised by their source number and read on a path of their own.
 */
#include "designer/reports/report_settings.h"

#include <QStringList>

#include "designer/databases/connection_text.h"
#include "designer/document/text_bytes.h"
#include "engine/form/token_list.h"

namespace designer {
namespace {

// In a query: a comment ends with its line.
constexpr QChar kLineBreak = u'\v';

// Reads the fields of a line one after the other. Each has a TAB behind it, the last one too.
class Fields {
  public:
    Fields(const QString& line, const QString& installFolder)
        : fields_(line.split(u'\t')), installFolder_(installFolder) {}

    // Behind the end each field is empty, so a line that is cut short gives empty values instead
    // of failing.
    QString text() { return next_ < fields_.size() ? fields_[next_++] : QString(); }
    int number() { return ox::toNumber(text().toStdString()); }
    // Only a prefix at the very start is replaced, and only the rest behind it gets its
    // backslashes turned: <INSTALLDIR>\forms\a becomes the install folder followed by /forms/a.
    // Other paths stay as written.
    QString path() {
        static const QString kPrefix = QStringLiteral("<INSTALLDIR>");
        QString path = text();
        if (!path.startsWith(kPrefix)) return path;
        return installFolder_ + path.mid(kPrefix.size()).replace(u'\\', u'/');
    }
    QString query() { return text().replace(kLineBreak, u'\n'); }
    // Fields that came later: old lines end before them, or in the middle of them.
    std::optional<int> laterNumber() {
        // A field is whole if a TAB follows, which split() shows as one more entry. In "a, TAB, 5,
        // TAB" the 5 is followed by an empty entry and counts; in "a, TAB, 5" it may have been cut
        // off and does not. The field is used up either way.
        const bool whole = next_ + 1 < fields_.size() && !fields_[next_].isEmpty();
        const int value = number();
        return whole ? std::optional(value) : std::nullopt;
    }

  private:
    const QStringList fields_;
    const QString& installFolder_;
    qsizetype next_ = 0;
};

void readText(Fields& fields, TextFileSource& text) {
    text.separator = fields.number();
    text.path = fields.path();
}

void readRange(Fields& fields, WorkbookSource::Range& range) {
    range.names = fields.text();
    range.first = fields.text();
    range.last = fields.text();
}

void readWorkbook(Fields& fields, WorkbookSource& workbook) {
    workbook.path = fields.path();
    workbook.sheet = fields.text();
    workbook.direction = fields.number();
    readRange(fields, workbook.rows);
    readRange(fields, workbook.columns);
    // Lines without this field are not numbered.
    workbook.numbered = fields.laterNumber().value_or(0) != 0;
}

void readDatabase(Fields& fields, DatabaseSource& database) {
    database.place = fields.path();
    database.query = fields.query();
    // Lines without this field take all pages.
    database.sumPage = fields.laterNumber().value_or(DatabaseSource::kAllPages);
}

// Counterpart of Fields. The TAB goes behind the last field too, which laterNumber() relies on.
class Line {
  public:
    Line& operator<<(const QString& field) {
        // Each of these would end the field or the line.
        for (const QChar character : field)
            text_ += character == u'\t' || character == u'\r' || character == u'\n' ? QChar(u' ')
                                                                                    : character;
        text_ += u'\t';
        return *this;
    }
    Line& operator<<(int number) { return *this << QString::number(number); }
    // Same order as in readRange().
    Line& operator<<(const WorkbookSource::Range& range) {
        return *this << range.names << range.first << range.last;
    }

    const QString& text() const { return text_; }

  private:
    QString text_;
};

}  // namespace

// Gives no line if the passwords of an ODBC connection cannot be sealed, so the connection text is
// not written as it stands.
std::optional<QString> reportLine(const ReportSettings& report) {
    // The number of the enumerator goes into the line and is cast back in reading, so renumbering
    // DataSource would change the meaning of stored lines. 0 to 3 are taken by the old layout.
    const int source = static_cast<int>(report.source);
    Line line;
    line << trimBlanks(report.name) << QString(30, u' ') << report.formPath << report.formPage
         << report.print.marginX << report.print.marginY << report.print.scale
         << int{report.print.fieldsOnly} << source << int{report.reservedWordsOff}
         << report.keyField;
    switch (report.source) {
        case DataSource::kNone:
            break;
        case DataSource::kTextFile:
            line << std::max(report.text.separator, 0) << report.text.path;
            break;
        case DataSource::kWorkbook: {
            const WorkbookSource& workbook = report.workbook;
            line << workbook.path << workbook.sheet << std::max(workbook.direction, 0)
                 << workbook.rows << workbook.columns << int{workbook.numbered} << report.keyField;
            break;
        }
        case DataSource::kAccess:
        case DataSource::kOdbc: {
            const DatabaseSource& database = report.database();
            QString place = database.place;
            if (report.source == DataSource::kOdbc) {
                const auto sealed = sealPasswords(place);
                if (!sealed) return std::nullopt;
                place = *sealed;
            }
            QString query = trimBlanks(database.query);
            // The pair goes first. Otherwise its CR would be left over, and Line would make a
            // blank of it.
            query.replace(QLatin1String("\r\n"), QString(kLineBreak)).replace(u'\n', kLineBreak);
            line << place << query << database.sumPage;
            break;
        }
    }
    return line.text();
}

QString reportName(const QString& line) {
    return line.section(u'\t', 0, 0);
}

// The report is emptied first, so nothing of an earlier one remains. On a fault it holds just the
// fields read up to there.
LineFault readReportLine(const QString& line, const QString& installFolder,
                         ReportSettings& report) {
    report = {};
    Fields fields(line, installFolder);
    report.name = fields.text();
    fields.text();  // reserved
    report.formPath = fields.path();
    report.formPage = fields.number();
    report.print.marginX = fields.number();
    report.print.marginY = fields.number();
    report.print.scale = fields.number();
    report.print.fieldsOnly = fields.number() == 1;

    // Lines of old designers have neither key nor switch, but both kinds of files.
    enum { kOldText = 0, kOldWorkbook = 1, kLotus1 = 2, kLotus2 = 3 };
    const int source = fields.number();
    if (source == kLotus1 || source == kLotus2) return LineFault::kLotus;
    // In this layout the fields of the text file stand before those of the workbook whichever is
    // used, so both are read to reach the right places.
    if (source == kOldText || source == kOldWorkbook) {
        report.source = source == kOldText ? DataSource::kTextFile : DataSource::kWorkbook;
        readText(fields, report.text);
        readWorkbook(fields, report.workbook);
        return LineFault::kNone;
    }
    report.source = static_cast<DataSource>(source);
    report.reservedWordsOff = fields.number() != 0;
    report.keyField = fields.text();
    switch (report.source) {
        case DataSource::kTextFile:
            readText(fields, report.text);
            return LineFault::kNone;
        case DataSource::kWorkbook:
            readWorkbook(fields, report.workbook);
            return LineFault::kNone;
        case DataSource::kAccess:
            readDatabase(fields, report.access);
            return LineFault::kNone;
        case DataSource::kOdbc:
            readDatabase(fields, report.odbc);
            return LineFault::kNone;
        default:
            return LineFault::kUnknownSource;
    }
}

// Takes a number or letters, in either case: "27" and "AA" both give 27, as 1 * 26 + 1. 0 stands
// for no column: empty text, other characters, negative numbers or anything beyond kLastColumn.
int columnNumber(const QString& text) {
    bool isNumber = false;
    const int number = text.toInt(&isNumber);
    if (isNumber) return number >= 0 && number <= kLastColumn ? number : 0;
    constexpr int kMostLetters = 3;
    // Checked before the loop, so that long text cannot overflow the number.
    if (text.size() > kMostLetters) return 0;
    int column = 0;
    for (const QChar letter : text.toUpper()) {
        if (letter < u'A' || letter > u'Z') return 0;
        column = column * 26 + letter.unicode() - u'A' + 1;
    }
    return column <= kLastColumn ? column : 0;
}

// Letters have no zero, hence the 1 taken off before each division. 52 gives 51 % 26 = 25, a Z,
// then 51 / 26 = 1, an A: "AZ". Numbers below 1 or beyond kLastColumn give empty text.
QString columnLetters(int number) {
    if (number > kLastColumn) return {};
    QString letters;
    for (; number > 0; number = (number - 1) / 26) letters.prepend(QChar(u'A' + (number - 1) % 26));
    return letters;
}

}  // namespace designer
