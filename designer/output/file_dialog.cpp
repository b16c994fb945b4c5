/*
 * Lets the user choose a file, pages and output options, then makes a PDF or RDF file from the
 * open form or report. The constructor loads the stored choices into members and binds the
 * controls to them, so make() finds most of its input there and asks the page box for the range.
 * While the dialog is open, signals of the document and the session renew the page numbers, and a
 * change of mode closes it. make() checks the form, completes the file name, stores the settings,
 * calls makeOutput() and, on success, announces and shows the file before closing.
 */
#include "designer/output/file_dialog.h"

#include <QDesktopServices>
#include <QDir>
#include <QFormLayout>
#include <QPushButton>
#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QUrl>

#include "designer/document/forms_folder.h"
#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "designer/output/viewer_window.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/path_box.h"
#include "designer/widgets/value_controls.h"

namespace designer {
namespace {

using Icon = Questions::Icon;

}  // namespace

// The first condition that fails is told and ends the check, so the user gets one message at a
// time. In report printing, unsaved changes pass here.
bool isReadyForFiles(const Document& document, Questions& questions) {
    if (document.path().isEmpty()) {
        questions.tell(Icon::kWarning, QStringLiteral("帳票が指定されていません。"));
        return false;
    }
    // Report printing has no command that saves; there the question comes with the output.
    if (document.isModified() && document.mode() == Mode::kFormDesign) {
        questions.tell(Icon::kNone, QStringLiteral("修正分を保存してから実行して下さい。"));
        return false;
    }
    return true;
}

FileDialog::FileDialog(ReportSession& session, ox::OutputKind target, QWidget* parent)
    : Dialog(parent, "rdfForm",
             target == ox::OutputKind::kPdf ? QStringLiteral("PDFﾌｧｲﾙ作成")
                                            : QStringLiteral("RDFﾌｧｲﾙ作成")),
      session_(session),
      document_(session.document()) {
    const Settings& settings = document_.settings();
    // Has to come first: isPdf() reads request_.target, and the choice of setting keys and
    // captions below depends on it.
    request_.target = target;
    request_.path = settings.get(isPdf() ? keys::kPdfFileName : keys::kRdfFileName);
    shows_ = settings.get(isPdf() ? keys::kExecPdfViewer : keys::kExecRdfViewer);
    embeds_ = settings.get(keys::kChkFontEmbed);
    request_.surrogateFonts = settings.get(keys::kSurrogateFont);
    pages_.kind = hasReport() ? PageChoice::kAll : PageChoice::kRange;
    choosePages();

    body()->addWidget(fileBox());
    body()->addWidget(overflowBox());
    auto* const row = new QHBoxLayout;
    pageBox_ = new PageBox(QStringLiteral("ﾍﾟｰｼﾞ"), false);
    pageBox_->setEnabled(hasReport());
    bind(pageBox_, pages_);
    row->addWidget(pageBox_, 1);
    auto* const colour = new PictureOptions("optColorMode", QStringLiteral("ｶﾗｰﾓｰﾄﾞ"));
    colour->add(0, QStringLiteral("ｶﾗｰ"));
    colour->add(1, QStringLiteral("ﾓﾉｸﾛ"));
    // The request keeps a bool while the control counts options, so a pair of functions
    // translates: option 0 is true, option 1 is false.
    bind(
        colour, [this] { return request_.colour ? 0 : 1; },
        [this](int option) { request_.colour = option == 0; });
    row->addWidget(colour);
    body()->addLayout(row);
    auto* const shows = new CheckBox("chkExec", isPdf() ? QStringLiteral("Adobe Readerを起動する")
                                                        : QStringLiteral("ビュアーを表示する"));
    bind(shows, shows_);
    body()->addWidget(shows);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch();
    make_ = newButton("CommandOk", u"作成", [this] { make(); });
    make_->setDefault(true);
    buttons->addWidget(make_);
    buttons->addWidget(newButton("CommandCancel", u"終了", [this] { close(); }));
    addFooter(buttons);
    connect(pageBox_, &PageBox::finished, make_, [this] { make_->setFocus(); });
    // Which boxes are enabled and what the pages mean was settled for one mode when the dialog was
    // built, so it does not outlive a change.
    connect(&document_, &Document::modeChanged, this, &QWidget::close);
    // The numbers go into pages_ first; refresh() then brings the bound controls up to date.
    const auto follow = [this] {
        choosePages();
        refresh();
    };
    connect(&document_, &Document::formReplaced, this, follow);
    connect(&document_, &Document::pageChanged, this, follow);
    connect(&session, &ReportSession::pagesChanged, this, follow);
    refresh();
}

QWidget* FileDialog::fileBox() {
    auto* const box =
        new QGroupBox(isPdf() ? QStringLiteral("PDFﾌﾟﾛﾊﾟﾃｨ") : QStringLiteral("RDFﾌﾟﾛﾊﾟﾃｨ"));
    auto* const form = new QFormLayout(box);
    // Both places of %1 take the ending, so a PDF gets the filter "pdf(*.pdf *.PDF)". The capitals
    // matter where file names are case-sensitive.
    auto* const path = new PathBox(
        "txtRdfFileName",
        isPdf() ? QStringLiteral("PDFﾌｧｲﾙの選択") : QStringLiteral("RDFﾌｧｲﾙの選択"),
        QStringLiteral("%1(*.%1 *.%2)").arg(ending(), ending().toUpper()), {}, "CommandFileName");
    path->setWritten(ending());
    const auto startAtForm = [this, path] { path->setFolder(document_.folder()); };
    startAtForm();
    connect(&document_, &Document::formReplaced, path, startAtForm);
    bind(path, request_.path);
    addRow(form, isPdf() ? QStringLiteral("PDFﾌｧｲﾙ名") : QStringLiteral("RDFﾌｧｲﾙ名"), path);
    // The controls below exist for a PDF alone, and keepSettings() leaves out their settings for
    // an RDF file in the same way.
    if (!isPdf()) return box;
    auto* const fonts = new ByteLimitedEdit("txtSurrogateFont", {256, true});
    bind(fonts, request_.surrogateFonts);
    addRow(form, QStringLiteral("ｻﾛｹﾞｰﾄﾍﾟｱ用代替ﾌｫﾝﾄ"), fonts);
    auto* const embeds = new CheckBox("chkFontEmbed", QStringLiteral("ﾌｫﾝﾄを埋め込む"));
    bind(embeds, embeds_);
    form->addRow(embeds);
    return box;
}

// What to do with values too long for their field. A form without data has none, so the box is
// disabled then. Both choices go straight into request_ and are not among those that
// keepSettings() stores.
QWidget* FileDialog::overflowBox() {
    auto* const box = new QWidget;
    auto* const all = new QVBoxLayout(box);
    all->setContentsMargins({});
    auto* const texts =
        new PictureOptions("optCharField", QStringLiteral("文字ﾌｨｰﾙﾄﾞｵｰﾊﾞｰﾌﾛｰ時の処理"), 2);
    texts->add(0, QStringLiteral("出力しない"));
    texts->add(1, QStringLiteral("編集子の長さにカットし出力"));
    bind(texts, request_.cutTexts);
    all->addWidget(texts);
    auto* const form = new QFormLayout;
    auto* const numbers = new ByteLimitedEdit("txtNumReplace", {1});
    numbers->setFixedWidth(numbers->fontMetrics().averageCharWidth() * 5);
    bind(numbers, request_.numberFill);
    addRow(form, QStringLiteral("数値ﾌｨｰﾙﾄﾞｵｰﾊﾞｰﾌﾛｰ時の代替文字"), numbers);
    all->addLayout(form);
    box->setEnabled(hasReport());
    return box;
}

// All of a report until the user says otherwise; of a form the page that is shown.
void FileDialog::choosePages() {
    // Runs again whenever the form or its pages change, so a range the user chose for a report has
    // to survive here. A form has no such choice: with page 3 shown, first and last both become
    // "3".
    if (hasReport() && pages_.kind != PageChoice::kAll) return;
    pages_.first = QString::number(hasReport() ? 1 : document_.page());
    pages_.last =
        QString::number(hasReport() ? session_.pagesOf(session_.outputCount()) : document_.page());
}

QString FileDialog::ending() const {
    return isPdf() ? QStringLiteral("pdf") : QStringLiteral("rdf");
}

// A name alone stands for a file beside the form, and gets an ending where it has none, which the
// 12 of "2026.12" is not. Empty: no file is named.
QString FileDialog::target() const {
    // The folder of the form counts for relative names only; QFileInfo takes an absolute path as
    // it is. Beside a form in /forms, "out" becomes /forms/out.pdf, while "list.txt" keeps its
    // ending.
    const QFileInfo file(QFileInfo(document_.path()).absoluteDir(), trimBlanks(request_.path));
    // The second test catches a path that ends in a slash, such as "out/", which names a folder
    // and no file.
    if (trimBlanks(request_.path).isEmpty() || file.fileName().isEmpty()) return {};
    static const QRegularExpression kEnding(QStringLiteral("\\.[A-Za-z][A-Za-z0-9]*$"));
    const QString path = QDir::cleanPath(file.absoluteFilePath());
    return path.contains(kEnding) ? path : path + u'.' + ending();
}

// make() calls this after it has put the completed path into request_, so the full path is what
// the next dialog starts with. It also runs before the output is tried, so the choices stay even
// if that fails.
void FileDialog::keepSettings() const {
    Settings& settings = document_.settings();
    settings.set(isPdf() ? keys::kExecPdfViewer : keys::kExecRdfViewer, shows_ != 0);
    settings.set(isPdf() ? keys::kPdfFileName : keys::kRdfFileName, request_.path);
    if (!isPdf()) return;
    settings.set(keys::kSurrogateFont, request_.surrogateFonts);
    settings.set(keys::kChkFontEmbed, embeds_ != 0);
}

void FileDialog::make() {
    Questions& questions = document_.questions();
    // The form may have been changed or closed since the dialog opened.
    if (making_ || !document_.commitPending() || !isReadyForFiles(document_, questions)) return;
    const QString target = this->target();
    request_.surrogateFonts = trimBlanks(request_.surrogateFonts);
    request_.embedFonts = embeds_ != 0;
    if (target.isEmpty()) {
        enterBox("txtRdfFileName");
        questions.tell(Icon::kWarning, QStringLiteral("ﾌｧｲﾙ名を指定して下さい"),
                       messageTitle(request_.target));
        return;
    }
    // The completed name replaces the typed one, and refresh() shows it, before the settings are
    // stored and the file is made.
    request_.path = target;
    refresh();
    // Turns a second call away while this one is still running. The flag falls back by itself on
    // every way out, unlike the button, which is enabled again by hand below.
    const QScopedValueRollback making(making_, true);
    make_->setEnabled(false);
    keepSettings();
    bool made = false;
    // No value means that the page box gave no usable range; nothing is made then. For a form the
    // box is disabled, so a default PageRange stands in for its answer.
    const auto pages = hasReport() ? pageBox_->range(1, session_.pageCount(), questions,
                                                     messageTitle(request_.target))
                                   : std::optional(PageRange());
    if (pages) {
        request_.pages = *pages;
        made = makeOutput(session_, request_);
    }
    make_->setEnabled(true);
    // After a failure the dialog stays open with its entries for another try.
    if (!made) return;
    Q_EMIT this->made(request_.path);
    showFile();
    close();
}

void FileDialog::showFile() {
    if (shows_ != 0 && !isPdf()) return showReportDocument(request_.path, document_, this);
    // The PDF goes to whatever program the desktop has for it. If none can be started, the message
    // below still tells that the file was made, just as when no viewer was asked for.
    if (shows_ != 0 && QDesktopServices::openUrl(QUrl::fromLocalFile(request_.path))) return;
    document_.questions().tell(Icon::kInformation,
                               isPdf() ? QStringLiteral("PDFファイルの作成が完了しました。")
                                       : QStringLiteral("RDFファイルの作成が完了しました。"),
                               messageTitle(request_.target));
}

}  // namespace designer
