// The file of registered reports: a line for each. It belongs to this class alone, and several
// designers may share it: every change reads the file anew, changes one line and replaces the file
// whole, under a lock.
#pragma once

#include <QObject>
#include <QStringList>
#include <QTimer>
#include <functional>
#include <future>
#include <optional>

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
    // As they were when the file could last be read: at the start, at refresh() and at every
    // change.
    const QStringList& lines() const { return lines_; }
    // Each is there once: the second 請求書 of a file that was edited by hand is 請求書 (2).
    QStringList names() const;
    int find(const QString& name) const;  // its index, -1: none
    // Tells once of a file that cannot be read. That of a network folder that does not answer is
    // waited for a moment; changed() comes when its lines do.
    void refresh();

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
    using Lines = std::optional<QStringList>;  // none: the file cannot be read

    void read();
    void take(const Lines& lines);
    bool change(const std::function<bool(QStringList& lines)>& work);

    const Settings& settings_;
    Questions& questions_;
    QString file_;  // that the lines are of
    QStringList lines_;
    std::future<Lines> reading_;  // of file_, when it takes long
    QTimer late_;
    bool unreadable_ = false;
    bool told_ = false;
};

}  // namespace designer
