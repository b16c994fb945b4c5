// The dialog of fills: patterns, gradients and textures, for objects and for the walls of graphs.
#pragma once

#include <QTabWidget>

#include "designer/widgets/dialog.h"
#include "designer/widgets/sample_painter.h"

namespace designer {

class CheckBox;
class PictureOptions;
class ValueSlider;

class FillDialog : public Dialog {
  public:
    // What the user touched; the rest of the fill is as it was.
    struct Touched {
        bool fill = false;
        bool foreColour = false;
        bool backColour = false;
    };
    // store gets the fill at each OK and 適用. False: refused, and the dialog stays open.
    using Store = std::function<bool(const FillLook& fill, const Touched& touched)>;

    FillDialog(Document& document, QWidget* parent, const FillLook& fill, Store store);

  private:
    enum class Kind { kGradient, kTexture, kPattern, kKept, kNone };  // the last two keep the fill

    QWidget* gradientPage();
    QWidget* texturePage();
    QWidget* patternPage();
    QWidget* keptPage();

    void touch(Kind kind);
    FillLook chosen() const;
    void showState() override;
    void showVariants();
    void showNotice();
    bool apply() override;
    HelpTopic helpTopic() const override { return HelpTopic::kFill; }

    Document& document_;
    SamplePainter samples_;
    FillLook stored_;  // what the object has
    const Store store_;

    FillLook fill_;  // its number is chosen()'s
    Kind kind_;      // the one that was touched last
    int gradient_;   // 0 to 6, -1 none
    int texture_;    // 0 to 39
    int pattern_;    // the number of the fill, -1 none
    Touched touched_;

    QTabWidget* tabs_;
    QLabel* sample_;
    PictureOptions* variants_ = nullptr;
    QWidget* secondColour_ = nullptr;
    QWidget* shade_ = nullptr;
    FillLook shownVariants_;
};

}  // namespace designer
