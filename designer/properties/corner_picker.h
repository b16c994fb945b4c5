// Four boxes that stand for the corners of a box, blue for those that are rounded, and a button in
// their middle for all of them.
#pragma once

#include <QAbstractButton>
#include <array>

namespace designer {

class CornerPicker : public QWidget {
    Q_OBJECT

  public:
    CornerPicker();

    void setValue(int corners);  // 1 top left + 2 top right + 4 bottom left + 8 bottom right

  Q_SIGNALS:
    void edited(int corners);

  private:
    std::array<QAbstractButton*, 4> boxes_;
    int corners_ = 0;
};

}  // namespace designer
