// Where text fields and columns of grids get their edit mask: put together from options, or typed.
#pragma once

#include <QStackedWidget>
#include <functional>

#include "designer/document/edit_mask.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/value_controls.h"

namespace designer {

class MaskPage : public QWidget {
    Q_OBJECT

  public:
    enum class Style { kPage, kFrame };  // of a text field; the smaller one of a grid's column
    // newSample: makes what shows an example in the room below.
    explicit MaskPage(Style style, const std::function<QWidget*()>& newSample = {});

    void setValue(const QString& mask);  // shows what the mask says; its text stays as it is

  Q_SIGNALS:
    void edited(const QString& mask);

  private:
    QWidget* textFrame();
    QWidget* numberFrame();
    QWidget* dateFrame(const std::function<QWidget*()>& newSample);
    template <class Widget, class Value>
    void bind(Widget* widget, Value& value);
    // Options on the page, a list in the frame.
    QWidget* choices(const char* optionsName, const char* listName, int columns,
                     std::initializer_list<const char*> captions, auto& value);
    void showSettings();
    void build();
    void take(const QString& entered);

    const bool page_;
    EditMask settings_;
    QString mask_;
    std::vector<std::function<void()>> showing_;
    QStackedWidget* frames_;
    CheckBox* zeroHide_ = nullptr;
    QWidget* dates_ = nullptr;
    QWidget* times_ = nullptr;
    ByteLimitedText* text_;
};

}  // namespace designer
