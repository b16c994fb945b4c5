#include <gtest/gtest.h>

#include <QApplication>
#include <QFile>
#include <QtUiTools/QUiLoader>

#include "ui_report_form.h"

namespace {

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

TEST(FormWidgets, GiveControlsThePropertiesOfTheForm) {
    const QApplication application(argumentCount, arguments);
    {
        QWidget window;
        Ui::ReportForm form;
        form.setupUi(&window);
        expectReport(*form.report, window);
    }
    QCoreApplication::addLibraryPath(PLUGINS);
    QFile file(FORM);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    const std::unique_ptr<QWidget> window(QUiLoader().load(&file));
    ASSERT_TRUE(window);
    auto* const report = window->findChild<Oxrlib101Widget*>("report");
    ASSERT_TRUE(report);
    expectReport(*report, *window);
    EXPECT_TRUE(window->findChild<OxwlibWidget*>());
}

}  // namespace
