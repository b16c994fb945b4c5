// The page where a text field gets its edit mask: put together from options, or typed.
#pragma once

#include <QStackedWidget>

#include "designer/document/edit_mask.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/value_controls.h"

namespace designer {

class MaskPage : public QWidget {
    Q_OBJECT

  public:
    MaskPage();

    void setValue(const QString& mask);  // shows what the mask says; its text stays as it is

  Q_SIGNALS:
    void edited(const QString& mask);

  private:
    QWidget* textFrame();
    QWidget* numberFrame();
    QWidget* dateFrame();
    template <class Widget, class Value>
    void bind(Widget* widget, Value& value);
    void showSettings();
    void build();
    void take(const QString& typed);

    MaskSettings settings_;
    QString mask_;
    std::vector<std::function<void()>> showing_;
    PictureOptions* kind_;
    QStackedWidget* frames_;
    CheckBox* zeroHide_ = nullptr;
    PictureOptions* dates_ = nullptr;
    PictureOptions* times_ = nullptr;
    ByteLimitedText* text_;
};

}  // namespace designer
