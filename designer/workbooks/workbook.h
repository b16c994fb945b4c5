// A workbook that LibreOffice has opened for us, out of sight. It is started at the first use and
// ends with the designer; the user's own spreadsheet windows have nothing to do with it.
#pragma once

#include <QJsonObject>
#include <QRect>
#include <QSet>
#include <QString>
#include <QStringList>
#include <functional>
#include <optional>
#include <vector>

#include "designer/document/change_lock.h"

namespace designer {

class Workbook {
  public:
    // Asked now and then while LibreOffice works; false ends the work, which fails then.
    explicit Workbook(std::function<bool()> keepWaiting = {});
    ~Workbook();
    Workbook(const Workbook&) = delete;
    Workbook& operator=(const Workbook&) = delete;

    // A whole path. False: error() says why. To be changed: nobody else may have it open.
    bool open(const QString& path, bool change = false);
    const QStringList& sheets() const { return sheets_; }
    // Saving changes more than the cells: LibreOffice writes the file anew in a foreign format.
    bool losesOnSaving() const { return writer_ == Writer::kLossy; }

    // Rows of texts without blanks around them. Places count from 0.
    using Texts = std::vector<std::vector<QString>>;
    std::optional<Texts> read(const QString& sheet, const QRect& cells);
    // Whether its text is the name of an error, such as #N/A.
    bool hasError(QPoint cell) const { return errors_.contains(cell); }
    // onlyZeros: those that give 0.
    std::optional<QSet<QPoint>> formulas(const QString& sheet, bool onlyZeros = false);
    // Of each, only the first cell is seen.
    std::optional<std::vector<QRect>> mergedCells(const QString& sheet);

    struct Change {
        QPoint cell;
        QString text;
    };
    bool write(const QString& sheet, const std::vector<Change>& changes);
    bool save();
    // Why it was not saved: somebody else has changed the file since it was opened.
    bool wasOvertaken() const { return overtaken_; }

    const QString& error() const { return error_; }

  private:
    enum class Writer { kCells, kWhole, kLossy };

    void removeScratch(const QString& folder) const;
    std::optional<QJsonValue> ask(const char* what, const QJsonObject& request);

    std::function<bool()> keepWaiting_;
    QString path_;
    LastWrite opened_;
    bool overtaken_ = false;
    QStringList sheets_;
    QSet<QPoint> errors_;
    QStringList scratch_;  // names of files that LibreOffice may leave, as they begin
    Writer writer_ = Writer::kCells;
    QString error_;
    bool open_ = false;
};

}  // namespace designer
