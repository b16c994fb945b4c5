// A frame with options of which one is chosen, shown as pictures or by their captions.
#pragma once

#include <QButtonGroup>
#include <QGridLayout>
#include <QGroupBox>
#include <QPixmap>

namespace designer {

class PictureOptions : public QGroupBox {
    Q_OBJECT

  public:
    // The options are called name(0), name(1) ... after their values and fill `columns` from left
    // to right.
    PictureOptions(const char* name, const QString& title, int columns = 1);

    void add(int value, const QString& caption);
    void add(int value, const QPixmap& picture, const QString& accessibleName);

    // Chooses none for a value that is not among the options.
    void setValue(int value);
    void setPicture(int value, const QPixmap& picture);
    int count() const { return grid_->count(); }
    QAbstractButton* option(int value) const { return group_->button(value); }

  Q_SIGNALS:
    void edited(int value);

  protected:
    void paintEvent(QPaintEvent* event) override;
    bool eventFilter(QObject* option, QEvent* event) override;

  private:
    void add(int value, QAbstractButton* button);

    QString name_;
    int columns_;
    QGridLayout* grid_;
    QButtonGroup* group_;
};

}  // namespace designer
