// Names of fields: those that new fields get, and whether one is taken.
#pragma once

#include <QHash>
#include <QString>
#include <QStringList>
#include <cstdint>

#include "designer/document/object_record.h"

namespace designer {

inline constexpr int kFieldNameBytes = 30;

// Lives as long as the program: what the user calls fields of a kind is the model for the next one.
class FieldNames {
  public:
    // To be called with each selected, renamed or new object; ignores those without a name.
    void remember(const ObjectRecord& record);
    // A name that no field of the form has: KINGAKU2 after KINGAKU1, or TEXT to begin with.
    QString next(std::int32_t form, ObjectKind kind) const;

  private:
    QHash<std::int32_t, QString> last_;
};

// TEXT gives TEXT_2, TEXT_2 gives TEXT_3, A007 gives A008. At most 30 bytes: the stem is shortened.
QString nextInSeries(const QString& name);

struct FieldEntry {
    ObjectKind kind;
    QString name;
    bool calculated;
};
// The fields of the current page in the order of their numbers.
QList<FieldEntry> fieldList(std::int32_t form);
// Their names as the form lists them: data fields, grids, then barcodes, images and graphs.
QStringList fieldNames(std::int32_t form);
// Blanks around the form's names do not count.
bool fieldNameExists(std::int32_t form, const QString& name);

}  // namespace designer
