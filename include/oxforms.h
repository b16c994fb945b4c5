// The controls without a window, on forms of Qt Designer. A form holds a widget that is seen while
// it is designed, owns the control and gives it the properties of the form. Link with -loxforms.
//
//     ui.report->control().Start();
#pragma once

#include <QWidget>

#include "oxrlib101.h"
#include "oxwlib.h"

class Q_DECL_EXPORT OxFormWidget : public QWidget {
    Q_OBJECT

  public:
    // Takes the control.
    OxFormWidget(QObject* control, QWidget* parent);

    // Only Qt Designer: shows where the control is.
    void showDesign();
    QSize sizeHint() const override;

  protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

    QObject* const control_;
};

class Q_DECL_EXPORT Oxrlib101Widget : public OxFormWidget {
    Q_OBJECT

  public:
    explicit Oxrlib101Widget(QWidget* parent = nullptr);
    COxrlib101Ctl& control() { return static_cast<COxrlib101Ctl&>(*control_); }
};

class Q_DECL_EXPORT OxwlibWidget : public OxFormWidget {
    Q_OBJECT

  public:
    explicit OxwlibWidget(QWidget* parent = nullptr);
    OxwlibCtl& control() { return static_cast<OxwlibCtl&>(*control_); }
};
