// A button that shows a colour (0x00BBGGRR) and lets the user choose another.
#pragma once

#include <QAbstractButton>
#include <optional>

namespace designer {

class ColourButton : public QAbstractButton {
    Q_OBJECT

  public:
    ColourButton(const char* name, const QString& accessibleName);

    void setValue(int colour);
    int value() const { return colour_; }
    QSize sizeHint() const override;

  Q_SIGNALS:
    void edited(int colour);

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    int colour_ = 0;
};

// The colour dialog; none when it was cancelled.
std::optional<int> askColour(int colour, QWidget* parent);

}  // namespace designer
