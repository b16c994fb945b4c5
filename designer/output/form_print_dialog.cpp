/*
 * Lets the user set up the printer, margins, scale and pages, and prints the report's data or, in
 * form design, the form itself. The controls are bound to options_ and pages_, which print() and
 * printReport() use once the page box has checked the range. The printer belongs to the document
 * and may change while the dialog is open, so it is looked up when the dialog is built and again
 * before each print. A form goes to printForm(), a report to makeOutput().
 */
#include "designer/output/form_print_dialog.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QPushButton>
#include <QScopedValueRollback>
#include <optional>

#include "designer-engine/call.h"
#include "designer-engine/form_printer.h"
#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "designer/output/form_printing.h"
#include "designer/output/report_output.h"
#include "designer/reports/progress_window.h"
#include "designer/widgets/value_slider.h"
#include "engine/job/printer_settings.h"
#include "include/oxapi.h"
#include "platform/print_dialogs.h"
#include "platform/printed_file.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "印刷";

}  // namespace

using Icon = Questions::Icon;

// firstChoice() already uses session_ and document_ while pages_ is being initialised, so those
// two have to stay declared before pages_ in the class.
FormPrintDialog::FormPrintDialog(ReportSession& session, const RecordRange& marked, QWidget* parent)
    : Dialog(parent, "DataPrint", QStringLiteral("印刷")),
      session_(session),
      document_(session.document()),
      pages_(firstChoice(marked)) {
    // A report brings its stored print options; a form starts from the defaults of PrintOptions.
    // This comes before the boxes are built, since they bind to options_.
    if (hasReport()) options_ = session.settings().print;
    body()->addWidget(printerBox());
    body()->addWidget(placeBox());
    if (hasReport()) {
        auto* const target = new PictureOptions("OptionFormField", QStringLiteral("印刷対象"), 2);
        target->add(0, QStringLiteral("ﾌｫｰﾑとﾌｨｰﾙﾄﾞ"));
        target->add(1, QStringLiteral("ﾌｨｰﾙﾄﾞのみ"));
        bind(target, options_.fieldsOnly);
        body()->addWidget(target);
    }
    auto* const row = new QHBoxLayout;
    pageBox_ = new PageBox(QStringLiteral("印刷する範囲"), true);
    bind(pageBox_, pages_);
    row->addWidget(pageBox_, 1);
    auto* const parity = new PictureOptions("OptionPrintPage", QStringLiteral("印刷するﾍﾟｰｼﾞ"));
    parity->add(PageRange::kEvery, QStringLiteral("すべて"));
    parity->add(PageRange::kOdd, QStringLiteral("奇数ﾍﾟｰｼﾞのみ"));
    parity->add(PageRange::kEven, QStringLiteral("偶数ﾍﾟｰｼﾞのみ"));
    bind(parity, pages_.parity);
    row->addWidget(parity);
    body()->addLayout(row);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch();
    print_ = newButton("CommandPrint", u"印刷", [this] { print(); });
    print_->setDefault(true);
    print_->installEventFilter(this);
    buttons->addWidget(print_);
    buttons->addWidget(newButton("CommandEnd", u"終了", [this] { close(); }));
    buttons->addWidget(newButton("CommandHelp", u"ヘルプ", [this] { help(); }));
    addFooter(buttons);
    connect(pageBox_, &PageBox::finished, print_, [this] { print_->setFocus(); });
    print_->setFocus();
    connect(&document_, &Document::modeChanged, this, &QWidget::close);
    // Its pages and options are those of the form before.
    connect(&document_, &Document::formReplaced, this, &QWidget::close);
    // A form that gains or loses pages gets the full range again, for example 1 to 4 after a
    // fourth page is added. With a report the user's choice stays.
    connect(&document_, &Document::pagesChanged, this, [this] {
        if (hasReport()) return;
        pages_ = firstChoice({});
        refresh();
    });
    refresh();
}

// The records that are marked in the data window, else the page that is shown.
PageChoice FormPrintDialog::firstChoice(const RecordRange& marked) const {
    PageChoice choice;
    if (!hasReport()) {
        choice.kind = PageChoice::kRange;
        choice.first = QString::number(1);
        choice.last = QString::number(document_.pageCount());
        return choice;
    }
    choice.kind = PageChoice::kCurrent;
    const int labels = session_.recordsPerPage();
    // With labels, several records share a page, so the division rounds up: at 12 labels a page,
    // record 12 gives (12 + 11) / 12 = 1 and record 13 gives 24 / 12 = 2. Without labels each
    // record is a page.
    const auto pageOf = [&](int record) {
        return document_.pageSettings().labels.on ? (record + labels - 1) / labels : record;
    };
    // Without marked records both are -1, and the choice stays at the current page.
    if (marked.first < 1 || marked.last < 1) return choice;
    choice.kind = PageChoice::kRange;
    choice.first = QString::number(pageOf(marked.first));
    choice.last = QString::number(pageOf(marked.last));
    return choice;
}

// The sliders work on options_ directly. Margins run from -100 to 100 mm, so the print can be
// moved either way, and the scale from 50 to 200 percent.
QWidget* FormPrintDialog::placeBox() {
    auto* const box = new QGroupBox(QStringLiteral("ﾏｰｼﾞﾝとｽｹｰﾙ"));
    auto* const form = new QFormLayout(box);
    const auto add = [&](const char* bar, const char* label, const QString& caption,
                         const ValueSlider::Range& range, const char16_t* unit, int& value) {
        auto* const slider = new ValueSlider(bar, label, range, {unit});
        slider->addTo(form, caption);
        bind(slider, value);
    };
    constexpr ValueSlider::Range kMargin{-100, 100, 10};
    add("HScrollMargin(0)", "LabelMargin(0)", QStringLiteral("横方向のﾏｰｼﾞﾝ"), kMargin, u"mm",
        options_.marginX);
    add("HScrollMargin(1)", "LabelMargin(1)", QStringLiteral("縦方向のﾏｰｼﾞﾝ"), kMargin, u"mm",
        options_.marginY);
    add("HScrollScale", "LabelScale", QStringLiteral("ｽｹｰﾙ"), {50, 200, 10}, u"%", options_.scale);
    return box;
}

QWidget* FormPrintDialog::printerBox() {
    auto* const box = new QWidget;
    auto* const row = new QHBoxLayout(box);
    row->setContentsMargins({});
    printer_ = new QLabel;
    printer_->setObjectName("LabelPrinterName");
    // Keeps Qt from reading a printer name that looks like markup as rich text.
    printer_->setTextFormat(Qt::PlainText);
    row->addWidget(new QLabel(QStringLiteral("プリンタ名：")));
    row->addWidget(printer_, 1);
    row->addWidget(newButton("CommandDriver", u"ﾌﾟﾘﾝﾀの設定", [this] { choosePrinter(); }));
    // Writes its outcome into printer_, so the label has to exist by now.
    findPrinter();
    return box;
}

// Looks for the printer again instead of trusting the search made when the dialog opened, as the
// print service may have stopped since. The label is brought up to date on the way.
bool FormPrintDialog::mayPrint() {
    if (findPrinter()) return true;
    document_.questions().tell(
        Icon::kCritical,
        QStringLiteral("印刷エラー %1\n印刷サービスが動いているか確認して下さい。")
            .arg(OX_ERR_NO_PRINTER),
        kMessageTitle);
    return false;
}

// The search may give the document another device context. Comparing the one before with the one
// after keeps the view from being refreshed when nothing has changed.
bool FormPrintDialog::findPrinter() {
    PagePrinter& printer = document_.printer();
    const std::int32_t before = printer.dc();
    const bool found = printer.find(document_.handle());
    if (printer.dc() != before) document_.refreshView();
    if (found)
        showPrinter();
    else
        printer_->setText(QStringLiteral("印刷サービスが応答しません"));
    return found;
}

void FormPrintDialog::showPrinter() {
    const int copies = ox::chosenCopies(*ox::findDocument(document_.handle()));
    const QString times = copies > 1 ? QStringLiteral("　%1部").arg(copies) : QString();
    printer_->setText(document_.printer().name() + times);
}

void FormPrintDialog::choosePrinter() {
    // Declared outside because the function passed to withDocument() returns a result code; the
    // printer has to come out through this variable.
    std::optional<ox::FormPrinter> choice;
    ox::withDocument(document_.handle(), [&](ox::FormDocument& form) {
        choice = ox::askForFormPrinter(form, 0, false);  // this dialog has the pages
        if (choice) ox::keepFormPrinter(form, *choice);
        return ox::kDone;
    });
    if (!choice) {
        // No choice can mean that the user cancelled or that the dialog failed. As with the
        // Windows call of this name, 0 stands for a cancel, which needs no message.
        if (platform::CommDlgExtendedError() != 0)
            document_.questions().tell(Icon::kWarning,
                                       QStringLiteral("プリンタを選択できません。印刷サービスが"
                                                      "動いているか確認して下さい。"),
                                       kMessageTitle);
        return;
    }
    // release() hands the device context over to the document's printer; otherwise choice would
    // still own it and free it at the end of this method.
    document_.printer().take(fromBytes(choice->answer.printer), choice->dc.release());
    document_.refreshView();
    showPrinter();
    // Copying the settings as text is an extra for form design, and happens only if the setting
    // for it is 1.
    if (hasReport() || document_.settings().get(keys::kPrinterInfoGet) != 1) return;
    QGuiApplication::clipboard()->setText(
        QString::fromStdString(ox::devModeText(choice->settings)));
    document_.questions().tell(Icon::kInformation, QStringLiteral("プリンタ情報をコピーしました。"),
                               kMessageTitle);
}

void FormPrintDialog::print() {
    if (printing_ || !document_.commitPending()) return;
    // Together with the test above, this turns away a second call that arrives while events are
    // handled during printing.
    const QScopedValueRollback printing(printing_, true);
    print_->setEnabled(false);
    // Asks for the device context anew at each call, since mayPrint() can replace it between the
    // two calls.
    const auto file = [this] { return platform::printedFileOf(document_.printer().dc()); };
    const std::string before = file();
    if (document_.mode() == Mode::kReportPrinting) {
        printReport();
    } else if (const auto pages = pageBox_->range(document_.page(), document_.pageCount(),
                                                  document_.questions(), kMessageTitle);
               pages && mayPrint()) {
        ProgressWindow progress(this, "PrnCancel", QStringLiteral("印刷中止"));
        printForm(document_, *pages, options_, progress);
        raise();
        activateWindow();
    }
    // A printer that makes files shows it by a new file name after the run. An empty or unchanged
    // name sends no signal.
    if (const std::string written = file(); written != before && !written.empty())
        Q_EMIT fileWritten(QString::fromStdString(written));
    print_->setEnabled(true);
}

void FormPrintDialog::printReport() {
    if (document_.path().isEmpty()) {
        document_.questions().tell(Icon::kWarning, QStringLiteral("帳票が指定されていません。"));
        return;
    }
    // A copy is changed and handed back through setSettings(). Options of a named report are
    // stored even if the range or the printer then stops the print; without a name they serve this
    // print alone.
    ReportSettings report = session_.settings();
    if (!report.name.isEmpty()) {
        session_.definitions().storePrintOptions(report.name, options_);
        report.print = options_;
        session_.setSettings(report);
    }
    // The current page is asked for but none is shown yet, so page 1 is shown first to give
    // range() a page to work with.
    if (pages_.kind == PageChoice::kCurrent && session_.page() < 1) session_.showPage(1);
    const auto pages =
        pageBox_->range(session_.page(), session_.pageCount(), document_.questions());
    if (!pages) return;
    ReportOutputRequest request;
    request.target = ox::OutputKind::kPrinter;
    request.pages = *pages;
    request.colour = document_.fileInfo().colour;
    // This dialog has no controls for values that overflow their field, so the document's settings
    // decide, where the file dialog asks the user.
    request.cutTexts = document_.settings().get(keys::kOverFlowCharField);
    // With the setting on, the fill that a new request starts with stays; with it off there is
    // none.
    if (!document_.settings().get(keys::kOverFlowNumField)) request.numberFill.clear();
    request.print = options_;
    if (mayPrint()) makeOutput(session_, request);
}

}  // namespace designer
