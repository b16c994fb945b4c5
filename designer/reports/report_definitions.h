// The file of registered reports: a line for each. It belongs to this class alone, and several
// designers may share it: every change reads the file anew, changes one line and replaces the file
// whole, under a lock.
#pragma once

#include <QObject>
#include <QStringList>
#include <functional>

#include "designer/document/questions.h"
#include "designer/document/settings.h"
#include "designer/reports/report_settings.h"

namespace designer {

class ReportDefinitions : public QObject {
    Q_OBJECT

  public:
    static constexpr int kMaxReports = 100;

    // The file is that of the settings, or 帳票定義.txt in the user's data folder.
    ReportDefinitions(const Settings& settings, Questions& questions, QObject* parent = nullptr);

    QString path() const;
    // As they were when the file was last read: at the start, at refresh() and at every change.
    const QStringList& lines() const { return lines_; }
    // Each is there once: the second 請求書 of a file that was edited by hand is 請求書 (2).
    QStringList names() const;
    int find(const QString& name) const;  // its index, -1: none
    void refresh();                       // without a word when the file cannot be read

    // These tell what went wrong and give false when the file has stayed as it was.

    // At the end, or in the place of the report of that name.
    bool store(const ReportSettings& report);
    // A line of lines(). One that is gone already counts as removed.
    bool remove(const QString& line);
    bool storePrintOptions(const QString& name, const PrintOptions& options);

  Q_SIGNALS:
    void changed();
    void otherFile();  // was chosen: reports of the same names are others

  private:
    bool change(const std::function<bool(QStringList& lines)>& work);

    const Settings& settings_;
    Questions& questions_;
    QString file_;  // that the lines are of
    QStringList lines_;
};

}  // namespace designer
