// A sheet of labels as a page of the paper dialog and of the form wizard: how many labels, how
// large, and the kinds of sheets that the user has registered.
#pragma once

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QScrollBar>
#include <QWidget>
#include <array>
#include <optional>
#include <vector>

#include "designer/document/document.h"
#include "designer/document/label_kinds.h"
#include "designer/widgets/byte_limited_edit.h"

namespace designer {

class LabelSample : public QWidget {
  public:
    LabelSample();
    void setValue(const PageSetup& setup);

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    PageSetup setup_;
};

class LabelPage : public QWidget {
    Q_OBJECT

  public:
    enum class Kinds { kChosen, kRegistered };  // registered: also here

    // Tells the user when no file of label kinds is set.
    LabelPage(Document& document, Kinds kinds);

    void setValue(const PageSetup& setup);
    // Writes registered and deleted kinds. False: the user was told why not.
    bool saveKinds();

  Q_SIGNALS:
    void edited(const PageSetup& setup);
    void kindsEdited();

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    QLabel* caption(const char* name, const QString& text, Qt::Alignment alignment);
    QWidget* makeSheet();
    QWidget* makeKinds();
    void change(const std::function<void()>& work);
    void chooseKind(int index);
    QString messageTitle() const;
    void registerKind();
    LabelKinds& kinds();
    void listKinds();
    void tellNoFile();
    void connectBoxes();

    Document& document_;
    const bool registers_;
    std::optional<LabelKinds> kinds_;
    PageSetup setup_;

    QCheckBox* on_;
    QComboBox* kind_;
    QLabel* unit_;
    LabelSample* sample_;
    std::array<QLabel*, 2> paper_, before_, behind_, countText_;
    std::array<QScrollBar*, 2> count_;
    std::array<ByteLimitedEdit*, 2> size_, gap_;
    QPushButton* register_;
    QPushButton* delete_;
    std::vector<QWidget*> ofLabels_;  // enabled while labels are printed
};

}  // namespace designer
