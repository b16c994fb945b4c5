/*
 * Checks that properties written in a form reach the control by both ways of loading: code
 * generated from the form, and QUiLoader with the plugin at run time. The second widget also has
 * its design sign compared pixel by pixel.
 */
#include <gtest/gtest.h>

#include <QApplication>
#include <QFile>
#include <QtUiTools/QUiLoader>

#include "ui_report_form.h"

namespace {

// QApplication keeps a reference to the count and the pointer to the arguments, so they live
// outside the test.
int argumentCount = 1;
char name[] = "test";
char* arguments[] = {name, nullptr};

void expectReport(Oxrlib101Widget& report, QWidget& form) {
    EXPECT_EQ(report.control().OutDevice(), 9);
    EXPECT_EQ(report.control().DocName(), "月報");
    EXPECT_FALSE(report.control().designMode());
    form.show();
    EXPECT_FALSE(report.isVisible());
}

// A black sheet on yellow, in the middle whatever the size.
void expectSign(Oxrlib101Widget& report) {
    report.showDesign();
    for (const QSize size : {QSize(32, 32), QSize(60, 40)}) {
        report.resize(size);
        const QImage image = report.grab().toImage();
        const QRect sheet(QPoint(size.width() / 2 - 6, size.height() / 2 - 8), QSize(12, 16));
        int ink = 0, wrong = 0;
        for (int y = 2; y < size.height() - 2; ++y)
            for (int x = 2; x < size.width() - 2; ++x) {
                const bool isInk = image.pixelColor(x, y) == Qt::black && sheet.contains(x, y);
                ink += isInk;
                wrong += !isInk && image.pixelColor(x, y) != Qt::yellow;
            }
        EXPECT_GT(ink, 60);
        EXPECT_EQ(wrong, 0);
    }
}

TEST(FormWidgets, GiveControlsThePropertiesOfTheForm) {
    const QApplication application(argumentCount, arguments);
    {
        QWidget window;
        Ui::ReportForm form;
        form.setupUi(&window);
        expectReport(*form.report, window);
    }
    // The loader looks for plugins when it is constructed, so the path has to be known before.
    QCoreApplication::addLibraryPath(PLUGINS);
    QFile file(FORM);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const std::unique_ptr<QWidget> window(QUiLoader().load(&file));
    ASSERT_TRUE(window);
    auto* const report = window->findChild<Oxrlib101Widget*>("report");
    ASSERT_TRUE(report);
    expectReport(*report, *window);
    expectSign(*report);
    EXPECT_TRUE(window->findChild<OxwlibWidget*>());
}

}  // namespace
