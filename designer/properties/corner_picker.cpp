/*
 * Four checkable boxes and a button in their middle edit a set of corners, held as bits 0 to 3 of
 * a number. Clicks do not change that number; they emit edited with the proposed value, and the
 * owner has to call setValue for it to take effect.
 */
#include "designer/properties/corner_picker.h"

#include <QGridLayout>
#include <QPainter>
#include <QToolButton>

namespace designer {
namespace {

class Corner : public QAbstractButton {
  public:
    QSize sizeHint() const override { return {20, 20}; }

  protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        const QColor colour = isChecked() ? Qt::blue : Qt::white;
        painter.setPen(hasFocus() ? Qt::black : Qt::gray);
        painter.setBrush(isEnabled() ? colour : colour.lighter(150));
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
    }
};

}  // namespace

CornerPicker::CornerPicker() {
    auto* grid = new QGridLayout(this);
    constexpr const char* kNames[] = {"左上", "右上", "左下", "右下"};
    for (int i = 0; i < 4; ++i) {
        auto* box = new Corner;
        box->setObjectName(QStringLiteral("RoundCheckPic(%1)").arg(i));
        box->setAccessibleName(kNames[i]);
        box->setCheckable(true);
        box->setFocusPolicy(Qt::StrongFocus);
        // Rows and columns are 0 or 2, so box 3 sits at (2, 2) and the cell (1, 1) stays free for
        // the button.
        grid->addWidget(box, i / 2 * 2, i % 2 * 2);
        boxes_[static_cast<std::size_t>(i)] = box;
        // The shift binds before the exclusive or: with corners 5, a click on box 1 proposes 7.
        connect(box, &QAbstractButton::clicked, this,
                [this, i] { Q_EMIT edited(corners_ ^ 1 << i); });
    }
    auto* all = new QToolButton;
    all->setObjectName("RoundButton");
    all->setAccessibleName("すべての角");
    all->setFixedSize(18, 18);
    grid->addWidget(all, 1, 1);
    constexpr int kAll = 15;
    connect(all, &QToolButton::clicked, this,
            [this] { Q_EMIT edited((corners_ & kAll) == kAll ? 0 : kAll); });
}

void CornerPicker::setValue(int corners) {
    corners_ = corners;
    for (std::size_t i = 0; i < boxes_.size(); ++i) boxes_[i]->setChecked(corners & 1 << i);
}

}  // namespace designer
