/*
 * Keeps the report that is being worked on in step with the open document: its settings, its
 * records and the page that is shown. Signals of the document rebuild the columns or drop the
 * data, and model resets clear origin_, the note of where the data came from. load() opens a form
 * and takes over the registered settings, readData() fills the records by them, and the two save
 * methods compare origin_ with the target to tell whether the data go back to their source. Pages
 * are worked out from the record count and the label sheet, and pagesChanged and pageShown pass
 * the results on.
 */
#include "designer/reports/report_session.h"

#include <algorithm>
#include <tuple>

#include "designer/document/forms_folder.h"
#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "designer/reports/data_reading.h"
#include "designer/reports/report_columns.h"
#include "engine/api/form_queries.h"
#include "engine/form/form_file_source.h"
#include "engine/form/form_model.h"
#include "engine/job/job_form.h"
#include "include/oxedit101.h"
#include "platform/files.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

constexpr int kEmptyRecords = 10;  // of a sheet without data

// Reads the page from the file on disk, not from the open document, so the answer depends on
// whether the form has been saved yet. A file that cannot be opened or read gives an empty query.
QString pageQuery(const QString& form, int page) {
    ox::FormFileSource file(form.toStdString());
    ox::FormModel model;
    if (!file || ox::readFormPage(file, {{}, page, {}}, model) != 0) return {};
    return fromBytes(ox::formQuery(model));
}

}  // namespace

// Slots run in the order of their connection. For a model reset, origin_ and the modified mark
// must be cleared before pagesChanged goes out, since listeners may ask hasRecords(), which looks
// at origin_.
ReportSession::ReportSession(Document& document, QObject* parent)
    : QObject(parent),
      document_(document),
      definitions_(document.settings(), document.questions()) {
    connect(&document, &Document::formReplaced, this, &ReportSession::takeForm);
    connect(&document, &Document::pageChanged, this, &ReportSession::rebuildColumns);
    // The names are gathered while the file still holds the old query; tellOldQueries() compares
    // them with the saved file afterwards.
    connect(&document, &Document::saving, this, [this](const QString& form) {
        definitions_.refresh();
        queryTakers_ = reportsWithQueryOf(form);
    });
    connect(&document, &Document::saved, this, &ReportSession::tellOldQueries);
    connect(&document, &Document::settingsChanged, &definitions_, &ReportDefinitions::refresh);
    connect(&definitions_, &ReportDefinitions::otherFile, this, &ReportSession::forgetReport);
    // Report printing begins afresh: page numbers from 1, the definitions read again and no report
    // chosen. The columns are rebuilt on a change to any mode, since form design has none.
    connect(&document, &Document::modeChanged, this, [this] {
        if (document_.mode() == Mode::kReportPrinting) {
            startPage_ = 1;
            definitions_.refresh();
            setChoice({});
        }
        rebuildColumns();
    });
    connect(&data_, &ReportData::edited, this, [this] { document_.setReportDataModified(true); });
    connect(&data_, &QAbstractItemModel::modelReset, this, [this] {
        origin_.reset();
        document_.setReportDataModified(false);
    });
    connect(&data_, &QAbstractItemModel::rowsInserted, this, &ReportSession::pagesChanged);
    connect(&data_, &QAbstractItemModel::rowsRemoved, this, &ReportSession::pagesChanged);
    connect(&data_, &QAbstractItemModel::modelReset, this, &ReportSession::pagesChanged);
    // Record names are taken from the key column, so an edit in another column leaves the page
    // list as it is.
    connect(&data_, &QAbstractItemModel::dataChanged, this, [this](const QModelIndex& cell) {
        if (data_.columns()[cell.column()].header == settings_.keyField) Q_EMIT pagesChanged();
    });
    // The document may have a form already, for which no signal will come.
    rebuildColumns();
}

void ReportSession::tell(Icon icon, const QString& message, const QString& title) {
    document_.questions().tell(icon, message, title);
}

// Equal settings send no signal. The new ones are stored before the signals go out, so that
// listeners who ask settings() get them; the change of key has to be found out before that. A new
// key changes the names of the records, hence pagesChanged.
void ReportSession::setSettings(const ReportSettings& settings) {
    if (settings == settings_) return;
    const bool renamed = settings.keyField != settings_.keyField;
    settings_ = settings;
    Q_EMIT settingsChanged();
    if (renamed) Q_EMIT pagesChanged();
}

// The name is stored first and then compared with the one before, so choosing the same report
// again is silent.
void ReportSession::setChoice(const QString& name) {
    if (std::exchange(choice_, name) != name) Q_EMIT choiceChanged();
}

// The data, the print options and the key are of the form before, even if both have the same
// fields.
void ReportSession::takeForm() {
    // The records go before the columns are rebuilt. The rest of the settings, such as the data
    // source, stays; only the key, the name and the print options are emptied.
    page_ = 0;
    data_.setColumns({}, 0);
    rebuildColumns();
    ReportSettings others = settings_;
    others.keyField.clear();
    setSettings(others);
    forgetReport();
    Q_EMIT pagesChanged();
}

void ReportSession::forgetReport() {
    ReportSettings others = settings_;
    others.name.clear();
    others.print = {};
    setSettings(others);
    setChoice({});
}

// Values outside the range are moved to its nearest end: 0 becomes 1, and 20000 becomes 10000. The
// data do not change, but value() works out PAGE from this number, so the page has to be shown
// again.
void ReportSession::setStartPage(int page) {
    startPage_ = std::clamp(page, 1, kMaxStartPage);
    Q_EMIT pagesChanged();
    Q_EMIT pageShown(page_);
}

// Gives the data the fields of the present page, with blank records to type in: one full sheet for
// labels, otherwise kEmptyRecords, and none if the page has no fields. In form design there are no
// columns at all. With too many fields the user is told and the columns stay as they were.
void ReportSession::rebuildColumns() {
    if (document_.mode() == Mode::kFormDesign) {
        data_.setColumns({}, 0);
        document_.setReportDataModified(false);
        page_ = 0;
        return;
    }
    if (reportColumnCount(document_.handle()) > kMaxReportColumns) {
        tell(Icon::kCritical, QStringLiteral("ﾌｨｰﾙﾄﾞ数が5000を超えたため、表示できません。"),
             kProgramTitle);
        return;
    }
    std::vector<ReportColumn> columns = reportColumns(document_.handle());
    const bool labels = document_.pageSettings().labels.on;
    const int records = columns.empty() ? 0 : labels ? recordsPerPage() : kEmptyRecords;
    data_.setColumns(std::move(columns), records);
}

// Turns a line of the definitions into settings, or tells why it cannot. value() gives an empty
// line for an index outside the list. The name is the one asked for, not the one read from the
// line.
std::optional<ReportSettings> ReportSession::registered(const QString& name) {
    const QString line = definitions_.lines().value(definitions_.find(name));
    ReportSettings report;
    const LineFault fault = readReportLine(line, document_.settings().installFolder(), report);
    if (fault == LineFault::kLotus) {
        tell(Icon::kWarning, QStringLiteral("Lotus 1-2-3は本バージョンでサポートしていません"),
             kReportPrintingTitle);
        return std::nullopt;
    }
    if (fault == LineFault::kUnknownSource) {
        tell(Icon::kCritical, QStringLiteral("帳票定義のデータ取得先が正しくありません。"),
             kReportPrintingTitle);
        return std::nullopt;
    }
    report.name = name;
    return report;
}

// Reports of databases take the query of their page when they are registered, and keep it.
QStringList ReportSession::reportsWithQueryOf(const QString& form) const {
    // Names and lines belong together by index.
    const QStringList all = definitions_.names();
    QStringList names;
    for (qsizetype i = 0; i < all.size(); ++i) {
        ReportSettings report;
        readReportLine(definitions_.lines()[i], document_.settings().installFolder(), report);
        const bool asks =
            report.source == DataSource::kAccess || report.source == DataSource::kOdbc;
        // The form file is read only for reports that use it. simplified() makes line breaks and
        // runs of blanks equal to one blank, so a query that is merely laid out differently still
        // counts as the same.
        if (asks && platform::isSameFile(report.formPath.toStdString(), form.toStdString()) &&
            report.database().query.simplified() == pageQuery(form, report.formPage).simplified())
            names += all[i];
    }
    return names;
}

// Reports whose query matched before saving and no longer does are the ones to tell of. If A and B
// matched before and only A matches now, A is removed and B is named in the message.
void ReportSession::tellOldQueries(const QString& form) {
    if (queryTakers_.isEmpty()) return;
    const QStringList now = reportsWithQueryOf(form);
    queryTakers_.removeIf([&](const QString& name) { return now.contains(name); });
    if (queryTakers_.isEmpty()) return;
    tell(Icon::kWarning,
         QStringLiteral("フォームのクエリーを変更しましたが、次の帳票は変更前のクエリーで登録され"
                        "ています。帳票登録ウィンドウで「ﾌｫｰﾑのｸｴﾘｰを再読込」を押して、登録し直し"
                        "て下さい。\n\n") +
             queryTakers_.join(u'\n'),
         kProgramTitle);
}

void ReportSession::restoreSettings() {
    const auto source = [](const ReportSettings& report) {
        return std::tie(report.source, report.text, report.workbook, report.access, report.odbc);
    };
    // Only the source and its details are compared. Data read from this very source keep the
    // present settings, even if the name, key or print options differ.
    if (origin_ && source(*origin_) == source(settings_)) return;
    definitions_.refresh();
    const QString& name = choice_.isEmpty() ? settings_.name : choice_;
    std::optional<ReportSettings> report;
    if (!name.isEmpty() && definitions_.find(name) >= 0) report = registered(name);
    // Without a registered report, or with a line that cannot be used, the settings start empty,
    // with the query of the page for both kinds of databases.
    if (!report) {
        report.emplace();
        report->access.query = report->odbc.query = document_.pageSettings().query;
    }
    setSettings(*report);
}

// The steps depend on their order. Opening a form can lead to takeForm(), which clears key, name
// and choice, so these are set afterwards. The page is turned before recordsPerPage() is asked, as
// the label sheet belongs to the page settings. The new place of a lost form is stored last, when
// the form has really been opened.
bool ReportSession::load(const QString& name) {
    std::optional<ReportSettings> report = registered(name);
    if (!report) return false;
    const QByteArray path = report->formPath.toUtf8();
    const bool isLost = !path.isEmpty() && blyCheckFormFileVersion(path.constData()) <= 0;
    if (isLost) report->formPath = movedForm(report->formPath);
    if (!document_.openForm(report->formPath)) return false;
    if (report->formPage > 1 && report->formPage <= document_.pageCount())
        document_.turnPage(report->formPage);
    setSettings(*report);
    setChoice(report->name);
    data_.clear(recordsPerPage());
    showPage(1);
    if (isLost) definitions_.store(*report);
    return true;
}

// Refusing the question leaves an empty path. A chosen form of the variable kind is turned down
// with a message and gives an empty path too; any other path is returned for load() to open.
QString ReportSession::movedForm(const QString& path) {
    Questions& questions = document_.questions();
    const bool isWanted = questions.confirm(
        QStringLiteral("この帳票のフォームファイルを開くことができません。\n%1\n\n"
                       "移動先のフォームを選んで、帳票を登録し直しますか？")
            .arg(path),
        kReportPrintingTitle);
    const QString form = isWanted ? questions.askOpenPath(path) : QString();
    if (blyCheckFormFileVersion(form.toUtf8().constData()) != BLY_VARIABLE_FORM) return form;
    tell(Icon::kWarning, kFixedFormsOnly, kReportPrintingTitle);
    return {};
}

bool ReportSession::readData(Progress& progress) {
    if (document_.path().isEmpty()) {
        tell(Icon::kWarning, QStringLiteral("フォームファイルが指定されていません。"),
             kReportPrintingTitle);
        return false;
    }
    // Pending input is committed first, so that the question about discarding takes it into
    // account.
    if (!document_.commitPending() || !document_.mayDiscardReportData()) return false;
    const BusyPointer busy(document_.questions());
    const QString folder = document_.folder();
    DataReading reading{settings_,
                        folder,
                        data_.columns(),
                        document_.handle(),
                        document_.settings().get(keys::kDataReadErrorHide),
                        document_.questions(),
                        progress};
    bool read = false;
    switch (settings_.source) {
        case DataSource::kTextFile:
            read = readTextFile(reading);
            break;
        case DataSource::kWorkbook:
            read = readWorkbook(reading);
            break;
        case DataSource::kAccess:
        case DataSource::kOdbc:
            read = readDatabase(reading);
            break;
        case DataSource::kNone:
            break;
    }
    // Also reached without a source, as nothing is read then.
    if (!read) {
        page_ = 0;
        data_.clear(0);  // blank pages would pass for those of the report
        return false;
    }
    data_.setRecords(std::move(reading.records));
    data_.takeSource(data_.recordCount());
    // Set after the records are in, because a model reset clears it. From here on, saving can tell
    // whether a target is the file that was read.
    origin_ = settings_;
    separator_ = reading.separator;
    Q_EMIT pagesChanged();
    showPage(1);
    return true;
}

bool ReportSession::isTextFileOf(const ReportSettings& report, const QString& path) const {
    return report.source == DataSource::kTextFile &&
           platform::isSameFile(findFile(report.text.path, document_.folder()).toStdString(),
                                path.toStdString());
}

// Asks origin_ and not settings_, which may have been changed since the data were read.
bool ReportSession::cameFromTextFile(const QString& path) const {
    return origin_ && isTextFileOf(*origin_, path);
}

bool ReportSession::saveTextFile(const QString& path) {
    if (!document_.commitPending()) return false;
    const BusyPointer busy(document_.questions());
    const bool cameFromHere = cameFromTextFile(path);
    // For the file that the data came from, the separator found in reading is passed on; for
    // others it is null.
    QChar separator = cameFromHere ? separator_ : QChar();
    const DataWrite result =
        writeTextFile(settings_, path, data_, separator, document_.questions());
    showSaved(result);
    if (result != DataWrite::kDone) return result == DataWrite::kCancelled;
    // Writing to a file other than that of the settings is an export and leaves origin_ alone.
    // Otherwise the file becomes the source, and if the data came from elsewhere, only the filled
    // records are counted as its own.
    if (isTextFileOf(settings_, path)) {
        if (!cameFromHere) data_.takeSource(data_.filledCount());
        origin_ = settings_;
        separator_ = separator;
    }
    tell(Icon::kInformation,
         QStringLiteral("テキストファイル %1 へデータを書き込みました。").arg(path),
         QStringLiteral("データ保存"));
    return true;
}

// Wherever the range begins and ends now: records count from where they were read.
bool ReportSession::cameFromWorkbook() const {
    // Works on copies. Data read from rows 2 to 10 still belong to the sheet when the settings now
    // say 5 to 20, but another path, sheet or direction makes it a different source.
    const auto sheetOf = [](WorkbookSource source) {
        for (WorkbookSource::Range* const range : {&source.rows, &source.columns})
            range->first = range->last = {};
        source.numbered = false;
        return source;
    };
    return origin_ && origin_->source == DataSource::kWorkbook &&
           sheetOf(origin_->workbook) == sheetOf(settings_.workbook);
}

bool ReportSession::saveWorkbook(Progress& progress) {
    if (!document_.commitPending()) return false;
    const BusyPointer busy(document_.questions());
    const bool cameFromHere = cameFromWorkbook();
    const DataWrite result =
        writeWorkbook(settings_, document_.folder(), data_,
                      cameFromHere ? &origin_->workbook : nullptr, document_.questions(), progress);
    showSaved(result);
    if (result == DataWrite::kDone) {
        if (settings_.source == DataSource::kWorkbook) {
            // A copy, since origin_ is overwritten next. If the data were read from row 2 and the
            // settings now begin at row 5, origin_ keeps row 2, so that the next save still finds
            // the records where they are.
            const ReportSettings before = cameFromHere ? *origin_ : settings_;
            origin_ = settings_;
            origin_->workbook.rows.first = before.workbook.rows.first;
            origin_->workbook.columns.first = before.workbook.columns.first;
        }
        Q_EMIT noticeWanted(QStringLiteral("Excelファイル %1 へデータを書き込みました。")
                                .arg(trimBlanks(settings_.workbook.path)));
    }
    return result != DataWrite::kFailed;
}

// What others have changed, and what formulas make of the changes, is shown then.
void ReportSession::showSaved(DataWrite result) {
    if (result == DataWrite::kDone) document_.setReportDataModified(false);
    Q_EMIT pagesChanged();
    if (page_ > 0) showPage(page_);
}

// ---- Pages

QString ReportSession::value(int record, int column) const {
    // Text in the record goes before the reserved word. With start page 5, the record at index 2
    // gets 7; on label sheets too the number goes up with each record, not with each sheet.
    const QString& text = data_.text(record, column);
    if (!text.isEmpty() || settings_.reservedWordsOff) return text;
    const ReportColumn& field = data_.columns()[column];
    const bool isPage =
        field.kind == ColumnKind::kText && reservedWord(field.query) == ReservedWord::kPage;
    return isPage ? QString::number(startPage_ + record) : text;
}

// At least 1 even if the sheet has zeros, as pagesOf() divides by it. A sheet of 3 across and 8
// down holds 24.
int ReportSession::recordsPerPage() const {
    const LabelSheet& labels = document_.pageSettings().labels;
    return labels.on ? std::max(labels.across, 1) * std::max(labels.down, 1) : 1;
}

// Rounds up: 25 records at 24 a page make (25 + 23) / 24 = 2 pages. A form without fields still
// has its one page, while no records in a form with fields give 0.
int ReportSession::pagesOf(int records) const {
    if (data_.columnCount() == 0) return 1;
    const int onPage = recordsPerPage();
    return (records + onPage - 1) / onPage;
}

// With nothing filled in, one page at most is left: 1 of the 10 blank records, or one sheet of
// labels.
int ReportSession::outputCount() const {
    const int filled = data_.filledCount();
    return filled > 0 ? filled : std::min(recordsPerPage(), data_.recordCount());
}

bool ReportSession::formIsOpen() {
    if (!document_.path().isEmpty()) return true;
    tell(Icon::kWarning, QStringLiteral("フォームを開いて下さい。"), kReportPrintingTitle);
    return false;
}

// Asking for page 12 of 10 shows 10, and without records the result is 0.
void ReportSession::showPage(int page) {
    if (!formIsOpen()) return;
    const int before = page_;
    page_ = std::min(page, pageCount());  // the last record may be gone
    // They count from the first one that is shown until there is none left.
    if ((page_ == 0) != (before == 0)) Q_EMIT pagesChanged();
    Q_EMIT pageShown(page_);
}

void ReportSession::showNextPage() {
    if (formIsOpen() && page_ < pageCount()) showPage(page_ + 1);
}

// From page 1, or from 0 when none is shown, this leads to page 1.
void ReportSession::showPreviousPage() {
    showPage(std::max(page_ - 1, 1));
}

QStringList ReportSession::recordNames() const {
    if (settings_.keyField.isEmpty()) return {};
    const auto& columns = data_.columns();
    const auto key = std::find_if(columns.begin(), columns.end(), [&](const ReportColumn& column) {
        return column.header == settings_.keyField;
    });
    const int labels = document_.pageSettings().labels.on ? recordsPerPage() : 0;
    QStringList names;
    for (int record = 0; record < data_.recordCount(); ++record) {
        // A key that no column has falls back to numbers. Labels count anew on each sheet: at 24 a
        // sheet, the record at index 24 is label 24 % 24 + 1 = 1. Key values come through value(),
        // so a PAGE field gives its numbers.
        if (key != columns.end())
            names += value(record, static_cast<int>(key - columns.begin()));
        else if (labels > 0)
            names += QStringLiteral("ﾗﾍﾞﾙ%1").arg(record % labels + 1);
        else
            names += QString::number(record + 1);
    }
    return names;
}

}  // namespace designer
