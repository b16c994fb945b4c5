// The dialog of lines, boxes, circles, arcs and polygons. For a group or several objects it changes
// the width and the style of their lines.
#pragma once

#include <QRadioButton>
#include <QTabWidget>
#include <array>
#include <vector>

#include "designer/document/document.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/sample_painter.h"
#include "designer/widgets/value_slider.h"

namespace designer {

class ShapeDialog : public Dialog {
    Q_OBJECT

  public:
    ShapeDialog(Document& document, QWidget* parent);
    void openTab(int tab);  // from 1; ignored when it is disabled

  protected:
    void showState() override;
    bool apply() override;
    HelpTopic helpTopic() const override;

  private:
    struct ArrowSizes {
        PictureOptions* options = nullptr;
        const int* style = nullptr;
        int shown = -1;  // the style of their pictures
    };

    SampleView* sampleView();
    void addTab(QWidget* page, const QString& caption, bool enabled);
    QWidget* linePage();
    QWidget* endsPage();
    QWidget* arrowPage();
    QWidget* cornerPage();
    QWidget* framePage();
    void addArrowEnd(QHBoxLayout* row, bool atStart);
    QPixmap arrowPicture(bool atStart, int style, int size);
    void showArrowSizes();
    bool isListedRadius() const;
    bool isInMillimetres() const;
    void setWidth(int width);

    Document& document_;
    SamplePainter samples_;
    ObjectRecord record_;  // that is edited
    Stroke& stroke_;       // its own, of straight lines or of other shapes
    bool freeRadius_;      // not one of the listed ones
    bool widthTouched_ = false;
    bool styleTouched_ = false;
    bool frameTouched_ = false;

    QTabWidget* tabs_;
    std::array<QRadioButton*, 2> unitOptions_{};  // dots and millimetres
    std::array<ValueSlider*, 2> widths_{};
    std::array<int, 2> otherWidths_{1, 1};  // of the unit that is not in use
    std::array<ArrowSizes, 2> arrowSizes_;
    ValueSlider* radius_ = nullptr;
    PictureOptions* frameStyle_ = nullptr;
    ValueSlider* frameSize_ = nullptr;
    ValueSlider* flatSize_ = nullptr;
    ValueSlider* depth_ = nullptr;
};

}  // namespace designer
