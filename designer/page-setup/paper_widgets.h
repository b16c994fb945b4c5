// Where a user chooses paper and margins. Each widget shows a whole set-up and tells of a changed
// one; a dialog that has both shows the change in both.
#pragma once

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QWidget>
#include <array>

#include "designer/document/page_setup.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/picture_options.h"

namespace designer {

// For a number of six characters.
ByteLimitedEdit* makeLengthEdit(const char* name, const QString& caption, bool mayBeNegative);

// Sizes of paper and its orientation.
class PaperChoice : public QWidget {
    Q_OBJECT

  public:
    // sizesName: of the options. freeSizes: how the registered ones are listed.
    PaperChoice(const Settings& settings, const char* sizesName, const QStringList& freeSizes);

    void setValue(const PageSetup& setup);

  Q_SIGNALS:
    void edited(const PageSetup& setup);

  private:
    const Settings& settings_;
    PageSetup setup_;
    PictureOptions* sizes_;
    QComboBox* freeSizes_;
    PictureOptions* orientation_;
};

// Unit, sides and margins.
class PaperLengths : public QWidget {
    Q_OBJECT

  public:
    PaperLengths(const Settings& settings, const char* unitName);

    void setValue(const PageSetup& setup);
    // In the order in which they are filled in.
    std::vector<QWidget*> boxes() const;

  Q_SIGNALS:
    void edited(const PageSetup& setup);

  private:
    template <std::size_t N>
    void follow(const std::array<ByteLimitedEdit*, N>& boxes,
                std::array<QString, N> PageSetup::*texts);

    const Settings& settings_;
    PageSetup setup_;
    PictureOptions* unit_;
    std::array<ByteLimitedEdit*, 2> size_;
    std::array<ByteLimitedEdit*, 4> margins_;
    std::array<QLabel*, 2> pictures_;  // upright and landscape
    QPushButton* defaults_;
};

}  // namespace designer
