/*
 * Shows a report file in a modal window filled by the viewer control and returns when the user
 * closes it. Failures signalled by the control become message boxes, and the window's place is
 * read from the settings before it opens and stored after it closes.
 */
#include "designer/output/viewer_window.h"

#include <QDialog>
#include <QVBoxLayout>

#include "designer/document/questions.h"
#include "designer/document/setting_keys.h"
#include "designer/widgets/window_place.h"
#include "include/oxrvw101.h"

namespace designer {

namespace {

// The numbers are negative, so the first of the printing range is its upper end: -1022 lies within
// -1020 to -1024 and gets the printer text, while -1000 gets the text about the document. A
// cancelled file choice is no failure and stays silent.
void tellFailure(Questions& questions, const QString& title, int number) {
    constexpr int kCancelled = -1033;  // the choice of a file
    constexpr int kFirstOfPrinting = -1020, kLastOfPrinting = -1024;
    if (number == kCancelled) return;
    const bool isPrinting = number <= kFirstOfPrinting && number >= kLastOfPrinting;
    questions.tell(
        Questions::Icon::kWarning,
        isPrinting
            ? QStringLiteral("印刷できませんでした。プリンタと印刷サービスの状態を確認して下さい。")
            : QStringLiteral("この文書は表示できません。ファイルが壊れているか、パスワードで保護さ"
                             "れています。"),
        title);
}

}  // namespace

void showReportDocument(const QString& path, Document& document, QWidget* parent) {
    constexpr int kAllSheets = 2, kFit = 0, kGrey = 0x808080, kLastPage = -1;
    // The program waits behind it, so it cannot be minimised.
    QDialog window(parent, Qt::Window | Qt::CustomizeWindowHint | Qt::WindowTitleHint |
                               Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint);
    window.setObjectName("rdfViewer");
    window.setWindowTitle(QStringLiteral("RDFﾋﾞｭｱｰ"));
    auto* const viewer = new COxrvw101Ctrl(&window);
    viewer->setObjectName("oxrvw");
    auto* const all = new QVBoxLayout(&window);
    all->setContentsMargins({});
    all->addWidget(viewer);
    // Connected before the file is set, so that a failure signalled from there on is told. The
    // captured references outlive the window, because exec() holds this function.
    QObject::connect(viewer, &COxrvw101Ctrl::failed, &window, [&](int number) {
        tellFailure(document.questions(), window.windowTitle(), number);
    });
    viewer->setFileName(path);
    viewer->setLayoutTypes(kAllSheets);
    viewer->setOuterColor(kGrey);
    viewer->setPage(1);
    viewer->setMaxPage(kLastPage);
    viewer->setScaleValue(kFit);
    viewer->setPopupMenu(-1);
    viewer->setFormDrag(-1);
    viewer->Show();  // as soon as the window stands
    restorePlace(window, document.settings(), keys::kViewForm);
    window.exec();
    keepPlace(window, document.settings(), keys::kViewForm);
}

}  // namespace designer
