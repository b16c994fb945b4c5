// "環境設定": the designer's options.
#pragma once

#include <QFormLayout>
#include <QTabWidget>

#include "designer/document/document.h"
#include "designer/widgets/dialog.h"
#include "designer/window/paper_options.h"

namespace designer {

// The way from the boxes to the settings leads through options_ and apply() alone.
class OptionsDialog : public Dialog {
    Q_OBJECT

  public:
    OptionsDialog(Document& document, QWidget* parent);

  protected:
    bool apply() override;
    HelpTopic helpTopic() const override { return HelpTopic::kOptions; }

  private:
    QFormLayout* addPage(const QString& caption);
    // A file that is given begins with a slash, for it is put straight behind the data folder.
    void addPath(QFormLayout* page, const char* name, const QString& caption, QString& path,
                 const QString& filter = {}, const QString& file = {});
    void addSwitch(QFormLayout* page, const char* name, const QString& caption, int& value);
    void addFiles();
    void addView();
    void addOutput();
    void addPapers();

    Document& document_;
    // The boxes are bound to its fields by reference.
    DesignerOptions options_;
    QTabWidget* pages_;
    // Null until addPapers() has run.
    FreeSizeEditor* freeSizes_ = nullptr;
};

}  // namespace designer
