// A scroll bar with its value beside it, as "0.5ﾐﾘ". It shows any value, also one that lies outside
// or between its steps, and keeps it until the user moves the bar.
#pragma once

#include <QFormLayout>
#include <QLabel>
#include <QScrollBar>
#include <functional>

namespace designer {

class ValueSlider : public QWidget {
    Q_OBJECT

  public:
    struct Range {
        int min, max, page;
        // What the value is for a place of the bar: offset + step * place.
        int offset = 0;
        int step = 1;
    };
    struct Label {
        const char16_t* unit = u"";  // null: no label
        int zero = 0;                // the value that reads "0"
        int divisor = 1;             // of the value in the unit
        int decimals = 0;            // -1: as many as it needs
    };

    ValueSlider(const char* barName, const char* labelName, const Range& range, const Label& label);

    void setValue(int value);
    void setRange(const Range& range);
    // For labels that are more than a number with its unit.
    void setReading(std::function<QString(int value)> reading);
    int value() const { return value_; }
    // Nothing follows while the bar is dragged.
    void changeOnRelease();

    // A row of a form, whose caption is disabled with the bar.
    void addTo(QFormLayout* form, const QString& caption, const char* captionName = "");

  Q_SIGNALS:
    void edited(int value);

  protected:
    void changeEvent(QEvent* event) override;

  private:
    QString reading(int value) const;
    void fitLabel();
    void alignReadings();

    Range range_;
    Label label_;
    std::function<QString(int value)> customReading_;
    int value_ = 0;
    QScrollBar* bar_;
    QLabel* text_;
    QLabel* caption_ = nullptr;
    QFormLayout* form_ = nullptr;
    int readingWidth_ = 0;
};

}  // namespace designer
