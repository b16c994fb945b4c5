// Opens dialogs for tests and acts in them as a user would. Set OX_TEST_PICTURES to a folder to get
// a picture of each page of every dialog.
#pragma once

#include <QAbstractButton>
#include <QApplication>
#include <QLineEdit>
#include <QTabWidget>
#include <QTest>
#include <QTimer>
#include <functional>

#include "designer/document/test_document.h"
#include "designer/widgets/dialog.h"
#include "engine/job/job.h"
#include "engine/output/output_kind.h"
#include "include/oxrapi101.h"
#include "tests/support/rendered_page.h"

namespace designer {

class DialogTest : public TestDocument {
  protected:
    DialogTest() {
        static int count = 1;
        static char name[] = "test";
        static char* names[] = {name, nullptr};
        if (!qApp) new QApplication(count, names);  // for all tests
    }

    // show() opens a modal dialog; act() works in it. Afterwards it is cancelled if still open.
    // active: tells the dialog, or a menu.
    template <class Show>
    void open(Show&& show, const std::function<void(QWidget&)>& act,
              QWidget* (*active)() = QApplication::activeModalWidget) {
        const QWidget* const before = active();
        bool acted = false;
        QTimer untilItIsOpen;
        QObject::connect(&untilItIsOpen, &QTimer::timeout, [&] {
            QWidget* const dialog = active();
            if (!dialog || dialog == before) return;
            untilItIsOpen.stop();
            acted = true;
            keepPictures(*dialog);
            act(*dialog);
            if (dialog->isVisible()) dialog->close();
        });
        untilItIsOpen.start(0);
        show();
        EXPECT_TRUE(acted);
    }

    template <class Widget>
    static Widget& find(QWidget& dialog, const char* name) {
        auto* widget = dialog.findChild<Widget*>(name);
        if (!widget) throw std::runtime_error(std::string("no ") + name);
        return *widget;
    }
    static void click(QWidget& dialog, const char* name) {
        find<QAbstractButton>(dialog, name).click();
    }

    // In a dialog for files.
    static void chooseFile(QWidget& dialog, const QString& path) {
        auto& name = find<QLineEdit>(dialog, "fileNameEdit");
        name.setText(path);
        QTest::keyClick(&name, Qt::Key_Return);
    }

    // The form as the runtime prints it, into a PNG file at 300 % or a PDF file. fill() sets
    // fields.
    void print(const QString& path, const std::function<void(int job)>& fill = {}) {
        ASSERT_TRUE(document->saveAs(at("form.oxf"))) << told();
        const bool pdf = path.endsWith(".pdf");
        const int job =
            ox::createJob({static_cast<int>(pdf ? ox::OutputKind::kPdf : ox::OutputKind::kPng), 0,
                           0, 0, 0, 0, path.toStdString()});
        ASSERT_GE(job, 0);
        EXPECT_EQ(oxSetLong(job, OX_LONG_STRING_MODE, OX_STRINGS_UTF8), 0);
        EXPECT_EQ(oxSetForm(job, at("form.oxf").toUtf8(), 1, "", pdf ? 100 : 300, 0, 0), 0);
        EXPECT_EQ(oxStartDoc(job, "", ""), 0);
        if (fill) fill(job);
        EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
        EXPECT_EQ(oxEndPage(job), 0);
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(job), 0);
    }

    static void keepPictures(QWidget& dialog) {
        const QString folder = QString::fromStdString(ox::test::keptPicturesFolder());
        if (folder.isEmpty()) return;
        auto* tabs = dialog.findChild<QTabWidget*>();
        const int now = tabs ? tabs->currentIndex() : 0;
        for (int i = 0; i < (tabs ? tabs->count() : 1); ++i) {
            if (tabs && !(tabs->isTabEnabled(i) && tabs->isTabVisible(i))) continue;
            if (tabs) tabs->setCurrentIndex(i);
            qApp->processEvents();
            static int number = 0;
            dialog.grab().save(QStringLiteral("%1/%2-%3-%4.png")
                                   .arg(folder, dialog.objectName())
                                   .arg(i + 1)
                                   .arg(++number));
        }
        if (tabs) tabs->setCurrentIndex(now);
    }
};

}  // namespace designer
