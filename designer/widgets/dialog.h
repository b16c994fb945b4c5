// The base of the designer's dialogs. A dialog edits a copy of a plain struct: its widgets are
// bound to the members of the copy, OK and 適用 hand it over in apply().
//
//     LineDialog::LineDialog(Document& document, QWidget* parent)
//         : Dialog(parent, "lwform", "線"), document_(document), line_(document.record().line) {
//         auto* style = new PictureOptions("OptionLineWidth", "線種");
//         bind(style, line_.stroke.style);
//         body()->addWidget(style);
//         addButtons({kOk, kCancel, kApply, kHelp});
//         refresh();
//     }
//
// What the user does not touch keeps its value, however odd: a widget tells of a change only when
// the user made it. These widgets have setValue(), which is silent, and the signal edited().
#pragma once

#include <QBoxLayout>
#include <QDialog>
#include <QLabel>
#include <QPushButton>
#include <functional>
#include <initializer_list>
#include <utility>
#include <vector>

#include "designer/widgets/help.h"
#include "designer/widgets/sample_view.h"

class QScrollArea;

namespace designer {

class Dialog : public QDialog {
    Q_OBJECT

  public:
    // name: by which the dialog is found from outside and remembers its place. parent: the window
    // over which it opens, or the widget in it beside which: a button of a list, or what marks an
    // object.
    Dialog(QWidget* parent, const char* name, const QString& caption);

    void setVisible(bool visible) override;

    // Asked when it goes without its OK, and by a log-out, which leaves it open.
    virtual bool mayDiscard() { return true; }
    void reject() override {
        if (mayDiscard()) QDialog::reject();
    }

  protected:
    enum Button { kOk, kCancel, kApply, kHelp };

    QVBoxLayout* body() { return body_; }
    // Below the body, or at its right side, there with something above them.
    void addButtons(std::initializer_list<Button> buttons, Qt::Orientation = Qt::Horizontal,
                    QWidget* above = nullptr);
    // A row of the dialog's own below the body. It stays in sight where the body scrolls.
    void addFooter(QLayout* row) { frame_->addLayout(row); }
    // A button for such a row, or for the body.
    QPushButton* newButton(const char* name, const char16_t* caption, std::function<void()> work);
    QPushButton* button(Button which) const { return buttons_[which]; }
    // A picture of the state, drawn anew whenever that is shown.
    SampleView* newSample(std::function<QImage(QSize size)> draw);
    // A line at the lower edge; none for an empty text.
    void setNotice(const QString& text);

    // widget and member go together: refresh() shows the member, the user's edits change it.
    template <class Widget, class Value>
    void bind(Widget* widget, Value& value) {
        bind(
            widget, [&value] { return value; }, [&value](const auto& edited) { value = edited; });
    }
    // The same for a value that has no fixed place, or whose change changes others too.
    template <class Widget, class Show, class Take>
    void bind(Widget* widget, Show show, Take take) {
        showing_.push_back([widget, show] { widget->setValue(show()); });
        connect(widget, &Widget::edited, this, [this, take](const auto& edited) {
            take(edited);
            refresh();
        });
    }
    // Shows the whole state: the bound widgets, then showState().
    void refresh();

    // What depends on the state: enabled widgets, labels, samples.
    virtual void showState() {}
    // OK and 適用. False keeps the dialog open; the user was told why.
    virtual bool apply() { return true; }
    virtual HelpTopic helpTopic() const { return HelpTopic::kContents; }
    // Asked by ｷｬﾝｾﾙ and Escape, not by the window's own button.
    virtual bool mayCancel() { return true; }

    // The first control of a page that was turned to has the focus, and Enter goes on from it.
    void enterPage(QWidget* page);

    // For a message that asks to fill in or to correct a box: it is in sight and has the focus.
    void enterBox(const char* name);

    void cancel();
    void help();

    void keyPressEvent(QKeyEvent* event) override;

  private:
    void turnPage(int step);
    void fitScreen();
    void scrollBody();
    void place();
    QPoint besideObject(QSize size, const QRect& room) const;

    QBoxLayout* frame_;
    QVBoxLayout* body_;
    QScrollArea* scroll_ = nullptr;  // around the body, where the screen is too small for it
    QSize wholeBody_;
    QLabel* notice_;
    QPushButton* buttons_[4] = {};
    std::vector<std::function<void()>> showing_;
    QRect opener_;  // on the screen
    bool byButton_ = false;
};

}  // namespace designer
