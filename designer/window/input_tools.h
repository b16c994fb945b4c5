// Tools that take a choice or a text. Each toolbar that they stand in shows the same value.
#pragma once

#include <QStringList>
#include <QWidgetAction>

namespace designer {

class ComboTool : public QWidgetAction {
    Q_OBJECT

  public:
    ComboTool(const QString& label, QObject* parent);

    void setItems(const QStringList& items);
    const QStringList& items() const { return items_; }
    void setIndex(int index);  // -1: none
    int index() const { return index_; }
    void commit();  // what keys have found counts, as if Enter had been pressed

  Q_SIGNALS:
    void chosen();  // by the user

  protected:
    QWidget* createWidget(QWidget* parent) override;

  private:
    void showIn(QWidget* combo) const;

    const QString label_;
    QStringList items_;
    int index_ = -1;
};

class TextTool : public QWidgetAction {
    Q_OBJECT

  public:
    TextTool(const QString& label, QObject* parent);

    void setText(const QString& text);
    const QString& text() const { return text_; }
    void setReadOnly(bool readOnly);  // in the toolbars that it stands in
    void commit();                    // what was typed counts, as if the user had left the text

  Q_SIGNALS:
    void edited();  // by the user, who has left the text

  protected:
    QWidget* createWidget(QWidget* parent) override;

  private:
    const QString label_;
    QString text_;
};

}  // namespace designer
