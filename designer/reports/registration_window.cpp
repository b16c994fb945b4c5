/*
 * Builds a dialog with a page for each source of data and registers the open form as a report.
 * What is filled in stands in report_ and name_. showState() passes report_ on to the session, and
 * when the session tells of other settings, takeSettings() brings them back into the dialog; its
 * comparison with report_ ends that circle. The typed name stays out of the session until store()
 * has written the report into the definitions.
 */
#include "designer/reports/registration_window.h"

#include <QHBoxLayout>
#include <QPushButton>
#include <QTabWidget>

#include "designer/document/text_bytes.h"
#include "designer/reports/data_commands.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/value_controls.h"

namespace designer {

RegistrationWindow::RegistrationWindow(ReportSession& session, QWidget* parent)
    : SourceDialog(session, parent, "DataGetForm", QStringLiteral("帳票登録")),
      pages_(new QTabWidget) {
    auto* const report = new QGroupBox(QStringLiteral("帳票の登録"));
    auto* const form = new QFormLayout(report);
    auto* const name = new ByteLimitedEdit("TextChouhyou", {512, true});
    bind(name, name_);
    addRow(form, QStringLiteral("帳票名"), name);
    PictureOptions* const source = sourceOptions();
    // Also when it is the one that is chosen and another page is looked at.
    connect(source, &PictureOptions::edited, this, &RegistrationWindow::showSource);
    form->addRow(source);
    addRow(form, QStringLiteral("ｷｰﾌｨｰﾙﾄﾞ"), keyFieldBox("cmbTextField", false));
    form->addRow(reservedWordSwitch());
    body()->addWidget(report);

    pages_->setObjectName("SSActiveTabs1");
    body()->addWidget(pages_);
    addTextPage();
    addWorkbookPage();
    // The page keeps a reference to this part of report_. Later assignments to report_ change the
    // values in place, so the reference stays valid.
    addDatabasePage("Access", 0, report_.access);
    addDatabasePage("ODBC", 1, report_.odbc);
    addWindowButtons();

    report_ = session.settings();
    name_ = report_.name;
    showSource();
    refresh();
    // Connected after the first refresh(), so that filling the boxes does not lead into
    // takeSettings().
    connect(&session, &ReportSession::settingsChanged, this, &RegistrationWindow::takeSettings);
    connect(&session.document(), &Document::formReplaced, this, [this] { fillKeyFields(); });
    connect(&session.document(), &Document::pageChanged, this, [this] { fillKeyFields(); });
    connect(&session.document(), &Document::modeChanged, this, [this] { fillKeyFields(); });
}

// Another report was loaded, or what was typed here has come back.
void RegistrationWindow::takeSettings() {
    if (session_.settings() == report_) return;
    // A name that was typed stays when another form is opened.
    const QString& name = session_.settings().name;
    // Compares with the old report_, so it has to come before the assignment below. With A loaded
    // and B typed, settings named C put C into the box, while settings without a name leave B. If
    // A was not changed, settings without a name empty the box.
    if (name != report_.name && (name_ == report_.name || !name.isEmpty())) name_ = name;
    const bool otherSource = report_.source != session_.settings().source;
    report_ = session_.settings();
    if (otherSource) showSource();
    refresh();
}

// The page number is the distance from kTextFile, so the constructor has to add the pages in the
// order of the DataSource values: kTextFile gives page 0, the next value page 1.
void RegistrationWindow::showSource() {
    pages_->setCurrentIndex(static_cast<int>(report_.source) -
                            static_cast<int>(DataSource::kTextFile));
}

// Needs the boxes that addWorkbookPage() creates; before that, rows_ and columns_ are null. Of the
// two, the one that fits the direction of the workbook's records can be used.
void RegistrationWindow::showState() {
    const bool down = report_.workbook.direction == WorkbookSource::kDown;
    rows_->setEnabled(!down);
    columns_->setEnabled(down);
    // Has to be asked before setSettings(), after which both sources would be the same and the
    // page would not follow a newly chosen one.
    if (report_.source != session_.settings().source) showSource();
    // Reading and saving data follow what stands here at once.
    session_.setSettings(report_);
}

// ---- Pages

QWidget* RegistrationWindow::newPage(const QString& caption, QFormLayout*& form) {
    // The tab widget becomes the owner of the page, and the page that of its layout. The caller
    // gets the layout through form to add its rows.
    auto* const page = new QWidget;
    form = new QFormLayout(page);
    pages_->addTab(page, caption);
    return page;
}

void RegistrationWindow::addTextPage() {
    QFormLayout* form = nullptr;
    newPage(QStringLiteral("ﾃｷｽﾄﾌｧｲﾙ"), form);
    addTextFile(form, "CommandTextFile");
    form->addRow(separatorOptions());
    auto* const save = newButton("btnSaveTextFile", u"ﾃｷｽﾄﾌｧｲﾙへﾃﾞｰﾀを保存する",
                                 [this] { saveDataAsText(session_, this); });
    save->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    form->addRow(save);
}

void RegistrationWindow::addWorkbookPage() {
    QFormLayout* form = nullptr;
    newPage("Excel", form);
    addWorkbook(form, "CommandFileName", "CommandWorkSheet");
    form->addRow(directionOptions());
    auto* const places = new QHBoxLayout;
    rows_ = rowBoxes(QStringLiteral("横並び"));
    columns_ = columnBoxes(QStringLiteral("縦並び"));
    places->addWidget(rows_);
    places->addWidget(columns_);
    form->addRow(places);
    auto* const save = newButton("btnSaveExcelFile", u"Excelﾌｧｲﾙへﾃﾞｰﾀを保存する",
                                 [this] { saveDataInWorkbook(session_, this, windowTitle()); });
    save->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    form->addRow(save);
}

void RegistrationWindow::addDatabasePage(const QString& caption, int index,
                                         DatabaseSource& database) {
    // Becomes part of the object names: index 1 gives "txtQuery(1)" and "btnReadFormQuery(1)".
    const QString number = QStringLiteral("(%1)").arg(index);
    QFormLayout* form = nullptr;
    newPage(caption, form);
    // The address tells which of the two databases this is; index is used for the names alone.
    if (&database == &report_.access)
        addAccessFile(form, "txtMdbName(0)", "CommandMdbFile(0)", database.place);
    else
        addConnection(form);
    addRow(form, QStringLiteral("ｸｴﾘｰ"),
           queryBox(("txtQuery" + number).toLatin1().constData(), database.query));
    // Held in a variable because constData() points into it until newButton() has returned.
    const QByteArray againName = ("btnReadFormQuery" + number).toLatin1();
    // The lambda runs long after this method has ended. It may keep the reference because database
    // is a part of report_, which lives as long as the window.
    auto* const again = newButton(againName.constData(), u"ﾌｫｰﾑのｸｴﾘｰを再読込", [this, &database] {
        database.query = session_.document().pageSettings().query;
        refresh();
    });
    again->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    form->addRow(QString(), again);
    addSumOptions(form, number.toLatin1().constData(), database.sumPage);
}

void RegistrationWindow::addWindowButtons() {
    auto* const row = new QHBoxLayout;
    row->addWidget(newButton("CommandTouroku", u"この設定で登録する", [this] { store(); }));
    row->addWidget(
        newButton("btnDataGet", u"ﾃﾞｰﾀの取り込み", [this] { readData(session_, this); }));
    row->addStretch();
    row->addWidget(newButton("CommandEnd", u"終了", [this] { close(); }));
    row->addWidget(newButton("CommandHelp", u"ヘルプ", [this] { help(); }));
    addFooter(row);
}

// ---- Registering

void RegistrationWindow::store() {
    const Document& document = session_.document();
    if (document.path().isEmpty()) {
        refuse(QStringLiteral("フォームを開いて下さい。"));
        return;
    }
    // Works on a copy, so that a refusal, a "no" to overwriting or a failed store leaves report_
    // and the session as they were.
    ReportSettings report = report_;
    // A name of nothing but blanks ends up empty and is refused like a missing one.
    report.name = trimBlanks(name_);
    if (report.name.isEmpty()) {
        refuse(QStringLiteral("帳票名を入力して下さい。"), "TextChouhyou");
        return;
    }
    // The report takes the form and page that are open now, whatever the loaded settings named,
    // and starts with default print settings.
    report.formPath = document.path();
    report.formPage = document.page();
    report.print = {};
    ReportDefinitions& definitions = session_.definitions();
    // The definitions are read again before the search, so that the question about overwriting
    // rests on their present state.
    definitions.refresh();
    const bool replaces = definitions.find(report.name) >= 0;
    if (replaces &&
        !questions().confirm(QStringLiteral("上書きしてもよろしいですか？"), windowTitle()))
        return;
    if (!definitions.store(report)) return;
    session_.setSettings(report);
    // A replaced report becomes the choice under its name; after a new one nothing is chosen.
    session_.setChoice(replaces ? report.name : QString());
    questions().tell(Questions::Icon::kInformation, QStringLiteral("登録完了"), windowTitle());
}

}  // namespace designer
