// The file of label kinds: named sheets with their paper and grid of labels. A line holds the name
// and 17 numbers between commas: paper code, registered free size, 1 upright or 2 landscape, 0 mm
// or 1 inches; then in twips the paper, the print area, the left and top margin, a label and the
// gaps, each across and down; the labels across and down, and -1 for "label printing".
#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>
#include <optional>
#include <vector>

#include "designer/document/page_setup.h"

namespace designer {

struct LabelKind {
    PageSettings page;  // paper and labels
    PageSetup::Unit unit = PageSetup::kMm;
    int freeSize = 0;
};

class LabelKinds {
  public:
    // Reads the file. One that is missing has no kinds.
    explicit LabelKinds(const QString& path);

    QStringList names() const;
    // Nothing for a line that does not hold a sheet.
    std::optional<LabelKind> kind(int index) const;

    void add(const QString& name, const LabelKind& kind);
    void remove(int index);
    // Repeats what was added and removed in the file as it is now, and replaces it whole. False: it
    // cannot be read or written, and nothing has changed.
    bool save();

  private:
    struct Entry {
        QString name;
        QByteArray line;  // as it stands in the file, damaged or not
    };
    bool read();
    bool write() const;

    QString path_;
    bool utf8_ = false;
    std::vector<Entry> entries_;
    std::vector<Entry> added_;
    std::vector<QByteArray> removed_;
};

// At the first start: gives the user a file of common sheets. Later it is the user's own.
void provideLabelKinds(Settings& settings);
// The file that the user has chosen. Where its folder is gone, as after the move of a home, the one
// in the present data folder.
QString labelKindsFile(const Settings& settings);

}  // namespace designer
