// Hands a record of the report to the fields of a page: those that the canvas shows, or those of a
// job that makes output.
#pragma once

#include <QByteArray>
#include <cstdint>
#include <string>
#include <vector>

#include "designer/reports/report_session.h"

namespace designer {

class FieldFiller {
  public:
    explicit FieldFiller(const ReportSession& session);

    // handle: a form of the editing library or a job of the runtime, whose fields have no values
    // yet. Both take texts in UTF-8 and cells with a TAB between them. Blank texts and rows stay
    // unset: set to nothing, a number's mask would make "0" of them. What a field refuses stays out
    // of it.
    struct Refusal {
        QString field;
        QString value;
        std::int32_t result;
        bool isText;  // by its mask; else an amount or a date
    };
    std::vector<Refusal> fill(std::int32_t handle, int record) const;

  private:
    struct Field {
        ColumnKind kind;
        QByteArray name;
        int column;
        int across;
        int down;
        bool scatter;
        std::vector<std::string> masks;  // of each column of a grid
    };
    QString pictureFile(const QString& name) const;
    void fillGrid(std::int32_t handle, int record, const Field& grid,
                  std::vector<Refusal>& refusals) const;
    std::int32_t fillGraph(std::int32_t handle, int record, const Field& graph) const;

    const ReportSession& session_;
    const ReportData& data_;
    const QString formFolder_;
    const QString pictureFolder_;
    std::vector<Field> fields_;
};

}  // namespace designer
