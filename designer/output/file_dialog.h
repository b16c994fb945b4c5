// Writes the open form, with its report's data while one is printed, into a report document or a
// PDF file, and shows it.
#pragma once

#include "designer/output/report_output.h"
#include "designer/widgets/dialog.h"

namespace designer {

// What the user has to do first, told: a form has to be open, and saved where that is possible.
bool isReadyForFiles(const Document& document, Questions& questions);

class FileDialog : public Dialog {
    Q_OBJECT

  public:
    FileDialog(ReportSession& session, ox::OutputKind target, QWidget* parent);

  Q_SIGNALS:
    void made(const QString& path);

  private:
    HelpTopic helpTopic() const override { return HelpTopic::kFiles; }
    bool isPdf() const { return request_.target == ox::OutputKind::kPdf; }
    bool hasReport() const { return document_.mode() != Mode::kFormDesign; }
    QWidget* fileBox();
    QWidget* overflowBox();
    QString ending() const;
    QString target() const;
    void choosePages();
    void keepSettings() const;
    void make();
    void showFile();

    ReportSession& session_;
    Document& document_;
    ReportOutputRequest request_;
    PageChoice pages_;
    PageBox* pageBox_ = nullptr;
    int shows_ = 0;
    int embeds_ = 0;
    QPushButton* make_ = nullptr;
    bool making_ = false;
};

}  // namespace designer
