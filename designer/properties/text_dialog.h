// The dialog of texts and text fields.
#pragma once

#include <QFormLayout>
#include <QTabWidget>

#include "designer/document/document.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/sample_painter.h"
#include "designer/widgets/unicode_text_box.h"
#include "designer/widgets/value_controls.h"
#include "designer/widgets/value_slider.h"

namespace designer {

class TextDialog : public Dialog {
    Q_OBJECT

  public:
    TextDialog(Document& document, QWidget* parent);

    enum Tab { kLayout, kFont, kWords, kMask, kFrame, kOutline, kDeformation, kData };
    void openTab(Tab tab);

  protected:
    void showState() override;
    bool apply() override;
    HelpTopic helpTopic() const override;

  private:
    SampleView* sampleView();
    QImage sample(QSize size);
    QWidget* layoutPage();
    QWidget* linesGroup();
    QWidget* fontPage();
    QWidget* wordsPage();
    QWidget* framePage();
    QWidget* outlinePage();
    QWidget* deformationPage();
    QWidget* dataPage();
    ValueSlider* slider(QFormLayout* form, const QString& caption, const char* bar,
                        const char* label, const ValueSlider::Range& range,
                        const ValueSlider::Label& reading, auto& value);

    void chooseShape(int shape);
    void showDeformation();
    bool isComplete();
    bool refuse(const char* box, const QString& message);
    bool create();

    Document& document_;
    SamplePainter samples_;
    ObjectRecord record_;  // that is edited
    bool isNew_;           // a field that was drawn; the first OK or 適用 puts it into the form
    bool isField_;
    int place_;  // of a text of one line: top, middle, bottom; -1 none
    int shape_;  // of the deformation, chosen or not; 0 none
    bool deformed_;
    bool deformTouched_ = false;
    bool frameTouched_ = false;
    bool presetDegree_;

    QTabWidget* tabs_;
    QList<QWidget*> plainOnly_;  // without effect on a deformed text
    QList<QWidget*> frameSizes_;
    QList<QWidget*> outlineParts_;
    PictureOptions* verticalPlace_ = nullptr;
    UnicodeTextBox* oneLine_ = nullptr;
    UnicodeTextBoxML* severalLines_ = nullptr;
    QLabel* columnCount_ = nullptr;
    PictureOptions* frameStyle_ = nullptr;
    CheckBox* deform_ = nullptr;
    PictureOptions* shapes_ = nullptr;
    ValueSlider* degree_ = nullptr;
    SampleView* wordsSample_ = nullptr;
    QLabel* shapeSample_ = nullptr;
    bool shapesDrawn_ = false;
};

// Columns of a fixed-pitch text: 1 for Latin characters, 2 for all others.
int displayWidth(const QString& text);

}  // namespace designer
