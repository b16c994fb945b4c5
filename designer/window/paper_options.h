// The papers of the options: where standard papers are drawn on, and the user's own sizes.
#pragma once

#include <QComboBox>
#include <QDoubleSpinBox>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <array>

#include "designer/window/designer_options.h"

namespace designer {

// Shows hundredths of a millimetre or inch.
class LengthBox : public QDoubleSpinBox {
    Q_OBJECT

  public:
    explicit LengthBox(const char* name);

    void setValue(int hundredths);
    void setInMm(bool inMm);

  Q_SIGNALS:
    void edited(int hundredths);
};

class PrintAreaEditor : public QWidget {
    Q_OBJECT

  public:
    PrintAreaEditor();

    void setValue(const DesignerOptions::PrintAreas& areas);

  Q_SIGNALS:
    void edited(const DesignerOptions::PrintAreas& areas);

  private:
    PrintArea& shown() { return areas_[paper_->currentIndex()][orientation_->currentIndex()]; }
    void show();

    DesignerOptions::PrintAreas areas_;
    QComboBox* paper_;
    QComboBox* orientation_;
    std::array<LengthBox*, 4> lengths_;
};

class FreeSizeEditor : public QWidget {
    Q_OBJECT

  public:
    FreeSizeEditor();

    void setValue(const std::vector<FreeSize>& sizes);
    void select(std::size_t size);

  Q_SIGNALS:
    void edited(const std::vector<FreeSize>& sizes);

  private:
    void add();
    void remove();
    void change(const std::function<void(FreeSize&)>& work);
    void turnUnit(FreeSize& size, bool inMm);
    void show();

    std::vector<FreeSize> sizes_;
    FreeSize turned_, turnedFrom_;  // the last one that got another unit
    QListWidget* list_;
    QPushButton* add_;
    QPushButton* remove_;
    QWidget* size_;
    QLineEdit* name_;
    QComboBox* unit_;
    QComboBox* orientation_;
    std::array<LengthBox*, 6> lengths_;
};

}  // namespace designer
