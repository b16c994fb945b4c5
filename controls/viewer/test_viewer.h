// Viewers for tests, with an order as their document and a folder for what they print.
#pragma once

#include <gtest/gtest.h>

#include <fstream>
#include <functional>

#include <QLineEdit>

#include "include/oxrapi101.h"
#include "include/oxrvw101.h"
#include "tests/support/application.h"
#include "tests/support/form_writer.h"
#include "tests/support/temp_folder.h"

namespace ox::test {

// Tests build on this in a fixed order: the constructor leaves settings and order.oxf in the
// folder, makePages() turns that form into a document, and open() shows it at the size placeOf()
// counts on.
class ViewerControl : public testing::Test {
  protected:
    ViewerControl() {
        // The stream is a temporary that closes at the end of this statement, so the settings are
        // complete on disk before the variable points to them. The last argument of setenv
        // replaces a value the shell may already have set.
        std::ofstream(path("settings.ini"))
            << "[Printing]\nFolder=" << path("printed") << "\nDefaultPrinter=OxelReport PDF\n";
        ::setenv("OXELREPORT_SETTINGS", path("settings.ini").c_str(), 1);
        ::setenv("CUPS_SERVER", path("none.sock").c_str(), 1);

        FormWriter form;
        const int font = form.addFont("ＭＳ ゴシック");
        FormPage& page = form.addPage();
        page.box(600, 600, 9000, 3900).lwidth = 0x10000 + 100;
        page.text(700, 700, 4000, 500, font, 200, "注文書");
        page.data(700, 1800, 3000, 400, font, 120, "customer", "&&&&&&&&&&&&&&&&&&&&");
        page.data(4000, 1800, 2000, 400, font, 120, "price", "##,##0").lineFeed = 2;
        page.data(6500, 1800, 1000, 400, font, 120, "quantity", "##0").lineFeed = 2;
        page.data(7800, 1800, 1500, 400, font, 120, "total", "#,###,##0", "price*quantity")
            .lineFeed = 2;
        // Three fields stand side by side, 900 units apart: pay_1 at 700, pay_2 at 1600 and pay_3
        // at 2500.
        for (int i = 0; i < 3; ++i) {
            Data2Record& button =
                page.data(700 + i * 900, 2600, 400, 400, font, 120, "pay_" + std::to_string(i + 1));
            button.wordWrap = 13;
            button.lineSpacing = 1;
            button.strikeout = button.kinsoku = button.lineFeed = button.outline = 12;
        }
        page.grid(700, 3200, 6000, 1200, font, 120,
                  "items\t2\t3\t&&&&&\t3000\t0\t0\t0\t#,##0\t3000\t0\t0\t0\t1\t1\t1\t0");
        form.save(path("order.oxf"));
    }

    std::string path(const std::string& name) const { return folder_.path() + '/' + name; }
    QString name(const char* file) const { return QString::fromStdString(path(file)); }

    // The quantity is the page number, so the pages of one document look different and a test can
    // see a page turn. What a test passes as more runs with the form set but the document not yet
    // started. A failed ASSERT leaves this function alone; the calling test goes on.
    void makePages(
        int kind, const char* output, int pages = 1,
        const std::function<void(int)>& more = [](int) {}) const {
        const int job = oxCreate(kind, 0, 0, 0, 21000, 29700, path(output).c_str());
        ASSERT_GT(job, 0) << oxGetOpenError();
        oxSetLong(job, OX_LONG_STRING_MODE, OX_STRINGS_UTF8);
        ASSERT_EQ(oxSetForm(job, path("order.oxf").c_str(), 1, "", 100, 0, 0), 0);
        more(job);
        oxStartDoc(job, "order", "");
        for (int page = 1; page <= pages; ++page) {
            oxSetFieldText(job, "customer", "株式会社サンプル");
            oxSetFieldText(job, "price", "1200");
            oxSetFieldText(job, "quantity", std::to_string(page).c_str());
            oxSetFieldGrid(job, "items", 1, "ねじ,25");
            EXPECT_EQ(oxDrawForm(job, OX_DRAW_ALL), 0);
            EXPECT_EQ(oxEndPage(job), 0);
        }
        EXPECT_EQ(oxEndDoc(job), 0);
        EXPECT_EQ(oxClose(job), 0);
    }

    // Where a place of the form is when the whole width of its sheet is shown.
    static QPoint placeOf(int x, int y) {
        // Fifteen units make a pixel, and the sheet is centred in a viewer 900 wide: (900 - 16 -
        // 793 - 60) / 2 is 15, so left is 37. The place 7000, 2000 becomes 37 + 7567 / 15 = 541
        // and 22 + 2567 / 15 = 193. Another width or scale makes these places wrong.
        constexpr int kMargin = 567, kDesk = 20;
        const int left = kDesk + (900 - 16 - 793 - 60) / 2 + 2;
        return {left + (kMargin + x) / 15, kDesk + 2 + (kMargin + y) / 15};
    }

    static bool isTypedInto(const COxrvw101Ctrl& viewer) {
        // A widget counts as visible only while its parents are too, so ask this of a viewer that
        // is shown.
        return viewer.findChild<QLineEdit*>("FieldText")->isVisible();
    }

    static void open(COxrvw101Ctrl& viewer, const QString& file) {
        viewer.resize(900, 700);
        viewer.show();
        viewer.setFileName(file);
        ASSERT_EQ(viewer.Show(), 0) << viewer.errorDescription().toStdString();
    }

  private:
    // Both are built before the constructor's body runs, which needs the folder. The application
    // comes first and so is destroyed last.
    const Application application_;
    const TempFolder folder_;
};

}  // namespace ox::test
