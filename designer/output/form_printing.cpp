/*
 * Prints the chosen pages of a form, once for each copy, as a single job at the printer. The pages
 * are counted first, then visited copy by copy; for one that is chosen a helper turns the printer
 * to the page's settings, draws the form and ends the page. A failure or a cancel aborts the job
 * at once, but its message is only stored. It is shown when the printer is turned back to the
 * current page and the busy pointer is gone.
 */
#include "designer/output/form_printing.h"

#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "designer/document/units.h"
#include "include/oxedit101.h"
#include "platform/print.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "印刷";

using Icon = Questions::Icon;

// Where the drawing area begins on the paper, seen from the first place that can be printed: what
// the printer leaves free at the edge counts as part of the form's margin.
int scrollPosition(int margin, int scale, int printerMargin, int movedMm) {
    constexpr double kMm100 = 100;
    // A margin of 1000 at 50 percent is 500; if the printer leaves 300 free, 300 remain, if it
    // leaves 800, 500 do. The shift from the options is subtracted, so a positive one lowers the
    // position.
    return std::min(margin * scale / 100, printerMargin) - twipsFromMm100(movedMm * kMm100);
}

// A document at the printer. What goes wrong is told when everything is put away: a message that
// waits must not keep the printer waiting.
class FormPrint {
  public:
    FormPrint(Document& document, const PrintOptions& options)
        : document_(document), options_(options), printer_(document.printer().dc()) {}

    bool start();
    bool drawPage(std::int32_t turned);
    bool endPage();
    bool end();
    bool fail(const QString& message, Icon icon = Icon::kCritical);
    bool tell() const;  // false after a failure

  private:
    Document& document_;
    const PrintOptions& options_;
    const std::int32_t printer_;
    bool started_ = false;
    QString failure_;
    Icon icon_ = Icon::kCritical;
};

bool FormPrint::fail(const QString& message, Icon icon) {
    // The exchange clears the flag first, so a second failure can't abort the job again, and a
    // failure before StartDoc has worked aborts nothing.
    if (std::exchange(started_, false)) platform::AbortDoc(printer_);
    failure_ = message;
    icon_ = icon;
    return false;
}

bool FormPrint::tell() const {
    if (!failure_.isEmpty()) document_.questions().tell(icon_, failure_, kMessageTitle);
    return failure_.isEmpty();
}

bool FormPrint::start() {
    if (printer_ == 0) return fail(QStringLiteral("プリンタエラー"));
    const QString title = trimBlanks(document_.fileInfo().title);
    const QByteArray name = (title.isEmpty() ? document_.path() : title).toUtf8();
    // The struct holds only a pointer into the name, which therefore has to be a variable that
    // lives until the call is over.
    started_ = platform::StartDoc(printer_, {.lpszDocName = name.constData()}) > 0;
    return started_ || fail(QStringLiteral("プリンタエラー StartDoc"));
}

bool FormPrint::drawPage(std::int32_t turned) {
    if (turned < 0) return fail(QStringLiteral("改ページに失敗しました。 %1").arg(turned));
    const PageSettings page = document_.visitedPage();
    if (!document_.printer().turnTo(document_.handle(), page, document_.pageSettings()))
        return fail(QStringLiteral("プリンタエラー"));
    const QPoint margin = page.margin;
    const QPoint edge = document_.printer().metrics().offset;
    const int scale = options_.scale;
    document_.showOnPrinter(scale, {scrollPosition(margin.x(), scale, edge.x(), options_.marginX),
                                    scrollPosition(margin.y(), scale, edge.y(), options_.marginY)});
    const std::int32_t form = document_.handle();
    if (blyStartPage(form) < 1) return fail(QStringLiteral("プリンタエラー StartPage"));
    if (document_.settings().get(keys::kGridLinePrint)) blyDrawGrid(form, 1);
    blyDrawAllObj(form);
    return true;
}

bool FormPrint::endPage() {
    return blyEndPage(document_.handle()) > 0 || fail(QStringLiteral("プリンタエラー EndPage"));
}

bool FormPrint::end() {
    // Cleared before the call: when EndDoc fails, the failure is stored without an AbortDoc after
    // it.
    started_ = false;
    return platform::EndDoc(printer_) > 0 || fail(QStringLiteral("プリンタエラー EndDoc"));
}

}  // namespace

bool printForm(Document& document, const PageRange& pages, const PrintOptions& options,
               Progress& progress) {
    int count = 0;
    // Adds one for a page that is chosen: if 1, 3 and 5 of 1 to 5 are, two copies make 6 steps of
    // progress.
    for (int page = pages.first; page <= pages.last; ++page) count += pages.has(page);
    if (count == 0) return true;  // no empty document

    const int copies = PagePrinter::copies(document.handle());
    FormPrint print(document, options);
    {
        const BusyPointer busy(document.questions());
        progress.begin(QStringLiteral("印刷中"), count * copies);
        int done = 0;
        bool good = print.start();
        for (int copy = 0; copy < copies && good; ++copy)
            document.visitPages(
                pages.first, pages.last, [&](std::int32_t page, std::int32_t turned) {
                    // This comes before the look at the result of turning, so a page that isn't
                    // chosen can't make the job fail.
                    if (!pages.has(page)) return true;
                    good = print.drawPage(turned);
                    // A cancel is noticed between drawing and EndPage, and the job is aborted with
                    // the page still open.
                    if (good && !progress.advance(++done))
                        good =
                            print.fail(QStringLiteral("印刷を中止しました。"), Icon::kInformation);
                    good = good && print.endPage();
                    return good;
                });
        if (good) print.end();
        const PageSettings& current = document.pageSettings();
        document.printer().turnTo(document.handle(), current, current);
        document.pushView();
        progress.end();
    }
    return print.tell();
}

}  // namespace designer
