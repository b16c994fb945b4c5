// The fonts to choose from: those of the system, then those that only forms have brought along. A
// row is the number of the font in the document, so the list only ever grows.
#pragma once

#include <QHash>
#include <QStringListModel>
#include <cstdint>

namespace designer {

class FontNames {
  public:
    // One model for the panel and all dialogs. Faces that a form has brought bear a leading "*".
    QStringListModel* model() { return &model_; }

    // The first call reads the fonts of the system, later ones add what is new in the form. False:
    // the fonts cannot be had, and the list stays.
    bool read(std::int32_t form);

    int count() const { return model_.rowCount(); }
    QString face(int number) const;         // without the star; empty for no such number
    int number(const QString& face) const;  // -1 when there is none

  private:
    QStringListModel model_;
    QHash<QString, int> numbers_;
};

}  // namespace designer
