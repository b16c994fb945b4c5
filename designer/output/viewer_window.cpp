#include "designer/output/viewer_window.h"

#include <QDialog>
#include <QVBoxLayout>

#include "designer/document/setting_keys.h"
#include "designer/widgets/window_place.h"
#include "include/oxrvw101.h"

namespace designer {

void showReportDocument(const QString& path, Settings& settings, QWidget* parent) {
    constexpr int kAllSheets = 2, kFit = 0, kGrey = 0x808080, kLastPage = -1;
    QDialog window(parent, Qt::Window);
    window.setObjectName("rdfViewer");
    window.setWindowTitle(QStringLiteral("RDFﾋﾞｭｱｰ"));
    auto* const viewer = new COxrvw101Ctrl(&window);
    viewer->setObjectName("oxrvw");
    auto* const all = new QVBoxLayout(&window);
    all->setContentsMargins({});
    all->addWidget(viewer);
    viewer->setFileName(path);
    viewer->setLayoutTypes(kAllSheets);
    viewer->setOuterColor(kGrey);
    viewer->setPage(1);
    viewer->setMaxPage(kLastPage);
    viewer->setScaleValue(kFit);
    viewer->setPopupMenu(-1);
    viewer->setFormDrag(-1);
    viewer->Show();  // as soon as the window stands
    restorePlace(window, settings, keys::kViewForm);
    window.exec();
    keepPlace(window, settings, keys::kViewForm);
}

}  // namespace designer
