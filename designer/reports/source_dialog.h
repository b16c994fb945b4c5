// What the registration window and the wizard ask about the source of a report's data. Each call
// makes the controls of one question; they are bound to report_.
#pragma once

#include <QFormLayout>
#include <QGroupBox>

#include "designer/reports/report_session.h"
#include "designer/widgets/dialog.h"

namespace designer {

class PathBox;
class PictureOptions;
class PlaceBox;

class SourceDialog : public Dialog {
    Q_OBJECT

  protected:
    SourceDialog(ReportSession& session, QWidget* parent, const char* name, const QString& caption);

    PictureOptions* sourceOptions();
    QWidget* separatorOptions();
    QWidget* directionOptions();
    // Rows: TextH(0) to TextH(2); columns: TextV(0) to TextV(2) and the switch of their form.
    QWidget* rowBoxes(const QString& title);
    QWidget* columnBoxes(const QString& title);
    void addTextFile(QFormLayout* form, const char* button);
    void addWorkbook(QFormLayout* form, const char* fileButton, const char* sheetButton);
    // A file with data, which may stand beside the form.
    PathBox* dataFile(const char* name, const QString& title, const QString& filter,
                      const char* button);
    void addAccessFile(QFormLayout* form, const char* name, const char* button, QString& path);
    void addConnection(QFormLayout* form);
    QWidget* queryBox(const char* name, QString& query);
    void addSumOptions(QFormLayout* form, const char* index, int& page);
    QWidget* keyFieldBox(const char* name, bool typing);
    QWidget* reservedWordSwitch();
    // Again, after another form was opened.
    void fillKeyFields();

    Questions& questions() { return session_.document().questions(); }
    // The box that is to be filled in has the focus then.
    bool refuse(const QString& message, const char* box = nullptr);

    ReportSession& session_;
    ReportSettings report_;

  private:
    QWidget* placeBoxes(const QString& title, PlaceBox* const boxes[3], const QString& unit,
                        QWidget* below);
    void chooseSheet();

    class TextChoice* keyFields_ = nullptr;
};

}  // namespace designer
