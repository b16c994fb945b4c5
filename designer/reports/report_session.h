// The report that the user works on: its settings, its data and the page of them that the canvas
// shows. Everything that is done with registered reports passes here; windows show it and follow
// its signals.
#pragma once

#include <QHash>
#include <QObject>
#include <QStringList>

#include "designer/document/change_lock.h"
#include "designer/document/document.h"
#include "designer/reports/data_writing.h"
#include "designer/reports/progress.h"
#include "designer/reports/report_data.h"
#include "designer/reports/report_definitions.h"
#include "designer/reports/report_settings.h"

namespace designer {

class ReportSession : public QObject {
    Q_OBJECT

  public:
    explicit ReportSession(Document& document, QObject* parent = nullptr);

    Document& document() const { return document_; }
    ReportDefinitions& definitions() { return definitions_; }
    const ReportDefinitions& definitions() const { return definitions_; }
    ReportData& data() { return data_; }
    const ReportData& data() const { return data_; }

    // The report that is chosen in the list, whose form is open; empty: none. Another form ends the
    // choice.
    const QString& choice() const { return choice_; }
    void setChoice(const QString& name);

    // Of the report that was loaded last, or as the registration window has them.
    const ReportSettings& settings() const { return settings_; }
    void setSettings(const ReportSettings& settings);

    // Opens the form of a report of the definitions and takes over its settings; the data are empty
    // then. A form that is not there any more can be chosen anew, and is registered so. False, and
    // told: the report before is still there.
    bool load(const QString& name);
    // For the registration window: as the report is registered, unless data are there that were
    // read in another way. Form and data stay.
    void restoreSettings();
    // Reads the data of the present settings. False, and told: there are none. A cancelled reading
    // keeps what it has.
    bool readData(Progress& progress);
    // In the form in which they are read. It replaces an existing file, but for the one that they
    // came from. True when cancelled, as below; the file is as before then. False, and told:
    // something was not saved.
    bool saveTextFile(const QString& path);
    bool saveWorkbook(Progress& progress);
    // Data from elsewhere replace those of the file, or of the registered range.
    bool cameFromTextFile(const QString& path) const;
    bool cameFromWorkbook() const;

    // The number that the reserved word PAGE begins with.
    static constexpr int kMaxStartPage = 10000;
    int startPage() const { return startPage_; }
    void setStartPage(int page);

    // What a field gets. The number of the page is worked out here: stored, it would fill records
    // that nobody has filled.
    QString value(int record, int column) const;

    // Pages count from 1. A page is a record, or a sheet of labels.
    int recordsPerPage() const;
    int pagesOf(int records) const;
    int pageCount() const { return pagesOf(data_.recordCount()); }
    // The records of "全ページ": what is behind the data is left out, but for the first page, as a
    // blank form can be output too.
    int outputCount() const;
    // Records were read, added or removed. Until then there is an empty page to type in.
    bool hasRecords() const { return origin_ || data_.recordCount() != recordsPerPage(); }
    int page() const { return page_; }  // 0: none yet
    void showPage(int page);
    void showNextPage();
    void showPreviousPage();
    // Whether a file was made of the same since the program began, and nobody has changed it since.
    // Such a file is made anew without a question.
    bool hasMade(const QString& path, const QByteArray& mark) const {
        return made_.value(path) == std::pair(mark, lastWriteOf(path));
    }
    void noteMade(const QString& path, const QByteArray& mark) {
        made_[path] = {mark, lastWriteOf(path)};
    }
    // What the page panel calls the records; empty when the report has no key field.
    QStringList recordNames() const;

  Q_SIGNALS:
    void noticeWanted(const QString& text);  // where it interrupts nobody
    void settingsChanged();
    void choiceChanged();
    // The canvas has to show another record, or other data of it.
    void pageShown(int page);
    void pagesChanged();  // their number or names

  private:
    QStringList reportsWithQueryOf(const QString& form) const;
    void tellOldQueries(const QString& form);
    bool isTextFileOf(const ReportSettings& report, const QString& path) const;
    void takeForm();
    void showSaved(DataWrite result);
    void forgetReport();
    QString movedForm(const QString& path);  // empty: given up
    std::optional<ReportSettings> registered(const QString& name);
    void rebuildColumns();
    bool formIsOpen();
    void tell(Questions::Icon icon, const QString& message, const QString& title);

    Document& document_;
    ReportDefinitions definitions_;
    ReportData data_;
    // Where the data were read from or saved last; none: they were typed.
    std::optional<ReportSettings> origin_;
    QChar separator_;  // of that text file
    ReportSettings settings_;
    QString choice_;
    QStringList queryTakers_;  // before the form was saved
    int startPage_ = 1;
    int page_ = 0;
    QHash<QString, std::pair<QByteArray, LastWrite>> made_;  // by their paths
};

}  // namespace designer
