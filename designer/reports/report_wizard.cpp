/*
 * Leads through a stack of pages that fill in report_, then stores it among the definitions of the
 * session and loads it; the start page can load a registered report instead. go() shows a page,
 * pageBehind() and pageBefore() work out its neighbours from the answers so far, and isAnswered()
 * holds the user back until the current page is complete. The form is more than a draft: leaving
 * its page opens it in the document of the session, and a choice in the tree turns the page there.
 * Query and place of the sums stay outside report_ until store() puts them in.
 */
#include "designer/reports/report_wizard.h"

#include <QFileDialog>
#include <QFileInfo>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QSignalBlocker>
#include <QStackedWidget>
#include <QToolButton>
#include <QTreeWidget>

#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "designer/reports/source_dialog.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/icons.h"
#include "designer/widgets/path_box.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/value_controls.h"
#include "include/oxedit101.h"

namespace designer {
namespace {

// The values are the indexes in pages_, so the constructor has to add the pages in exactly this
// order. The road relies on it as well: where no case says otherwise, the next page is the value
// plus one and the previous one the value minus one.
enum Page {
    kStart,
    kForm,
    kSource,
    kTextFile,
    kWorkbook,
    kDirection,
    kRows,
    kColumns,
    kAccess,
    kConnection,
    kQuery,
    kSumPage,
    kKeyField,
    kName,
    kPageCount
};

// Takes what a page has room for, and does not make all pages as high as lists like to be.
template <class List>
class LowList : public List {
  public:
    // The height is seven lines of the list's own font, whatever the number of entries; only the
    // width is left to Qt.
    QSize sizeHint() const override {
        constexpr int kLines = 7;
        return {List::sizeHint().width(), List::fontMetrics().lineSpacing() * kLines};
    }
};

class ReportWizard : public SourceDialog {
  public:
    ReportWizard(ReportSession& session, QWidget* parent, bool byItself)
        : SourceDialog(session, parent, "WizDataPrint", QStringLiteral("帳票登録ウィザード")),
          pages_(new QStackedWidget) {
        // ReportSettings starts with a worksheet, a separator and a direction already chosen. They
        // are taken back here, so that isAnswered() can tell a choice of the user from a default.
        report_.source = DataSource::kNone;
        report_.text.separator = -1;
        report_.workbook.direction = -1;
        // Field names in the first row or column and data from the second on. The end of the data
        // cannot be guessed and stays empty, which makes isAnswered() ask for it.
        report_.workbook.rows = {"1", "2", {}};
        report_.workbook.columns = {"A", "B", {}};
        // The wizard starts from the open form; without one the path is empty and the page of the
        // form asks for it.
        formPath_ = document().path();
        query_ = document().pageSettings().query;

        pages_->setObjectName("SSActiveTabs1");
        body()->addWidget(pages_);
        addStart(byItself);
        addForm();
        addSource();
        addWorksheet();
        addDatabases();
        addEnd();
        addRoadButtons();
        // Stays last: showState() uses the list, the tree and the road buttons, which the calls
        // above create.
        go(kStart);
    }

  protected:
    // On the start page opens_ decides: -1 leaves both ways closed, 0 opens the way to the next
    // page, 1 frees the list and the finish button. Behind it, only the last page can finish, and
    // it has no next one. Return goes to whichever of the two buttons can be used.
    void showState() override {
        const bool opens = opens_ == 1;
        const int page = pages_->currentIndex();
        saved_->setEnabled(opens);
        previous_->setEnabled(page != kStart);
        next_->setEnabled(page == kStart ? opens_ == 0 : page != kName);
        finish_->setEnabled(page == kStart ? opens : page == kName);
        (finish_->isEnabled() ? finish_ : next_)->setDefault(true);
        fillPageTree();
    }
    HelpTopic helpTopic() const override { return HelpTopic::kReportWizard; }
    // Esc and the window's own button too.
    bool mayDiscard() override {
        // With mayLoseWork set the question is not asked at all.
        return questions().mayLoseWork ||
               questions().confirm(QStringLiteral("ウィザードを終了してもよろしいですか？"),
                                   windowTitle());
    }

  private:
    Document& document() { return session_.document(); }

    // ---- Pages

    QVBoxLayout* addPage(const QString& hint) {
        auto* const page = new QWidget;
        auto* const all = new QVBoxLayout(page);
        auto* const label = new QLabel(hint);
        label->setWordWrap(true);
        // A wrapping label is content with very little width. Room for 44 full-width characters
        // keeps the hints at a few lines and sets a least width for the whole stack.
        label->setMinimumWidth(label->fontMetrics().horizontalAdvance(QString(44, u'あ')));
        all->addWidget(label);
        all->addSpacing(label->fontMetrics().height() / 2);
        // Appended, so the index of the page is the number of addPage() calls before it.
        pages_->addWidget(page);
        return all;
    }
    QFormLayout* addFormPage(const QString& hint) {
        auto* const form = new QFormLayout;
        QVBoxLayout* const page = addPage(hint);
        page->addLayout(form);
        page->addStretch();
        return form;
    }
    void addOnly(const QString& hint, QWidget* widget) {
        QVBoxLayout* const page = addPage(hint);
        page->addWidget(widget);
        page->addStretch();
    }
    QListWidget* reportList(const char* name) {
        auto* const list = new LowList<QListWidget>;
        list->setObjectName(name);
        // openSaved() finds the name by its row, so the entries have to stay in the order of
        // names(): no sorting here.
        list->addItems(session_.definitions().names());
        list->setUniformItemSizes(true);
        return list;
    }

    void addStart(bool byItself) {
        QVBoxLayout* const page = addPage(
            QStringLiteral("帳票を印刷するための様々な設定を行います。\n"
                           "登録済みの帳票を変更する場合は、メニューから帳票登録ウィンドウを"
                           "開いて行います。"));
        auto* const options = new PictureOptions("optFile", {});
        options->add(0, QStringLiteral("新規作成"));
        options->add(1, QStringLiteral("既存の設定を開く"));
        bind(options, opens_);
        page->addWidget(options);
        saved_ = reportList("lstSelChohyo");
        connect(saved_, &QListWidget::itemDoubleClicked, this, &ReportWizard::openSaved);
        page->addWidget(saved_);

        const SwitchKey& key = keys::kDispChohyoWizard;
        Settings& settings = document().settings();
        auto* const again =
            byItself ? new CheckBox("chkDispDialog",
                                    QStringLiteral("次回からこのダイアログボックスを表示しない"))
                     : new CheckBox(
                           "chkDispInit",
                           QStringLiteral("帳票印刷モード切り替え時にこのダイアログを表示する"));
        // One setting behind two opposite captions. When the wizard came by itself, the box says
        // not to show it again and is the reverse of the setting: setting on gives 1 != 1,
        // unchecked, and checking it stores off. Otherwise the box says to show it and equals the
        // setting. It belongs to the settings and not to the report.
        bind(
            again, [&settings, byItself] { return int{settings.get(key) != byItself}; },
            [&settings, byItself](int on) { settings.set(key, (on != 0) != byItself); });
        page->addWidget(again);
    }

    void addForm() {
        QVBoxLayout* const page =
            addPage(QStringLiteral("帳票印刷に使用するフォームファイルを設定します。"));
        auto* const form = new QFormLayout;
        page->addLayout(form);
        auto* const path = new ByteLimitedEdit("txtFormFile", {512, true});
        bind(path, formPath_);
        auto* const choose = new QToolButton;
        choose->setObjectName("btnFormFile");
        choose->setText(QStringLiteral("…"));
        choose->setAccessibleName(QStringLiteral("フォームファイルを開く"));
        connect(choose, &QToolButton::clicked, this, &ReportWizard::chooseForm);
        auto* const row = new QHBoxLayout;
        row->addWidget(path, 1);
        row->addWidget(choose);
        form->addRow(QStringLiteral("ﾌｫｰﾑﾌｧｲﾙ名"), row);
        tree_ = new LowList<QTreeWidget>;
        tree_->setObjectName("TreeView1");
        tree_->setHeaderHidden(true);
        // The root stands for the form and has no parent, and there is no item when nothing is
        // current; only the children of the root are pages.
        connect(tree_, &QTreeWidget::currentItemChanged, this, [this](QTreeWidgetItem* item) {
            if (item && item->parent())
                turnPage(*item->parent(), item->parent()->indexOfChild(item));
        });
        page->addWidget(tree_);
    }

    void addSource() {
        addOnly(QStringLiteral("帳票印刷に使用するデータの取得先を設定します。"), sourceOptions());
        QFormLayout* const text = addFormPage(QStringLiteral(
            "テキストファイルの項目と項目の区切り記号を指定します。「自動」を選択する"
            "と、カンマとタブを自動判別します。"));
        addTextFile(text, "btnTextFile");
        text->addRow(separatorOptions());
    }

    void addWorksheet() {
        addWorkbook(addFormPage(QStringLiteral(
                        "データの入っているExcelファイルとワークシートを設定します。")),
                    "btnExcelFileName", "btnExcelWorkSheet");
        addOnly(QStringLiteral(
                    "1ページ分のデータが、1行を使って横方向に並んでいる場合は、「横並び」を選択しま"
                    "す。\n1ページ分のデータが、1列を使って縦方向に並んでいる場合は、「縦並び」を選"
                    "択します。"),
                directionOptions());
        // %1 is the unit and %2 the side on which spare ones lie: rows below the data, or columns
        // to the right of them.
        const QString room = QStringLiteral(
            "最後の%1は、データが増えても足りるように、余裕を持たせて指定します。\n"
            "最後のデータより%2の空いた%1は、帳票になりません。\n"
            "合計の%1があると、それも1ページになります。");
        addOnly(QStringLiteral("フィールド名の行と、データを取得する行の範囲を設定します。\n") +
                    room.arg(QStringLiteral("行"), QStringLiteral("下")),
                rowBoxes(QStringLiteral("横並び")));
        addOnly(
            room.arg(QStringLiteral("列"), QStringLiteral("右")) +
                QStringLiteral("\nR1C1形式では、列番号の形式を変更できます。チェックすると列番号は"
                               "数字で表されます。チェックをはずすと列番号はアルファベットで"
                               "表されます。"),
            columnBoxes(QStringLiteral("縦並び")));
    }

    void addDatabases() {
        addAccessFile(addFormPage(QStringLiteral(
                          "データの入っているAccessデータベースファイルを設定します。")),
                      "txtAccessDbName", "btnMdbFile(0)", report_.access.place);
        addConnection(addFormPage(QStringLiteral("ODBCデータソースへの接続文字列を設定します。")));
        QFormLayout* const query = addFormPage(QStringLiteral(
            "フォームに設定されているクエリーが初期表示されますが、ここで変更すること"
            "もできます。"));
        // Access and ODBC share this page and the one of the sums, so both edit members of the
        // wizard. Which database gets them is settled in store().
        addRow(query, QStringLiteral("ｸｴﾘｰ"), queryBox("txtQuery(1)", query_));
        addSumOptions(
            addFormPage(QStringLiteral(
                "「全ページ」を選択すると、合計はすべてのページに印刷されます。「先頭ページ」「最終"
                "ページ」を選択すると、合計は指定されたページのみ印刷されます。")),
            "", sumPage_);
    }

    void addEnd() {
        QFormLayout* const key = addFormPage(QStringLiteral(
            "ページウィンドウに帳票を表示した時、どのページか見分ける項目（フィールド"
            "）を指定します。"));
        addRow(key, QStringLiteral("ｷｰﾌｨｰﾙﾄﾞ"), keyFieldBox("cmbKeyField", true));
        key->addRow(reservedWordSwitch());

        QVBoxLayout* const page = addPage(QStringLiteral("設定した内容に名前を付けて登録します。"));
        auto* const form = new QFormLayout;
        page->addLayout(form);
        auto* const name = new ByteLimitedEdit("TextChouhyou", {512, true});
        bind(name, report_.name);
        addRow(form, QStringLiteral("帳票名"), name);
        auto* const names = reportList("lstWriteChohyo");
        // A click takes over a registered name in order to replace that report or to vary its
        // name; store() asks before it overwrites.
        connect(names, &QListWidget::itemClicked, this, [this](const QListWidgetItem* item) {
            report_.name = item->text();
            refresh();
        });
        page->addWidget(names);
    }

    void addRoadButtons() {
        auto* const row = new QHBoxLayout;
        row->addStretch();
        const auto add = [&](const char* name, const char16_t* caption,
                             std::function<void()> work) {
            QPushButton* const button = newButton(name, caption, std::move(work));
            row->addWidget(button);
            return button;
        };
        add("btnCancel", u"キャンセル", [this] { reject(); });
        previous_ = add("btnPrev", u"戻る", [this] { go(pageBefore()); });
        // Only the way forward checks the answers. Going back is possible from a page that is half
        // filled in.
        next_ = add("btnNext", u"次へ", [this] {
            if (isAnswered()) go(pageBehind());
        });
        // Two endings in one button: on the start page it opens the chosen report, on the last
        // page it stores the new one. When storing fails or is declined, the wizard stays open.
        finish_ = add("btnOk", u"完了", [this] {
            if (pages_->currentIndex() == kStart)
                openSaved();
            else if (store())
                accept();
        });
        add("btnHelp", u"ヘルプ", [this] { help(); });
        addFooter(row);
    }

    // ---- The road through the pages

    void go(int page) {
        // The page changes before the refresh, because showState() sets the buttons by the current
        // index.
        pages_->setCurrentIndex(page);
        refresh();
        enterPage(pages_->currentWidget());
    }

    // The road forks behind the source and joins again at the key field. A worksheet with data in
    // columns goes kSource, kWorkbook, kDirection, kColumns, kKeyField; kRows is passed over. An
    // Access database skips kConnection and meets the ODBC road at kQuery.
    int pageBehind() const {
        switch (pages_->currentIndex()) {
            case kSource:
                return report_.source == DataSource::kTextFile   ? kTextFile
                       : report_.source == DataSource::kWorkbook ? kWorkbook
                       : report_.source == DataSource::kAccess   ? kAccess
                                                                 : kConnection;
            case kDirection:
                return worksheetPage();
            case kTextFile:
            case kRows:
            case kColumns:
                return kKeyField;
            case kAccess:
                return kQuery;
            // Neighbours in Page: start to form to source, workbook to direction, connection to
            // query to sums to key field, and key field to name.
            default:
                return pages_->currentIndex() + 1;
        }
    }
    // Has to mirror pageBehind(). No history is kept; the way back is worked out from report_, so
    // each page that can be reached over several roads needs a case here. kRows needs none, as
    // kDirection lies just before it.
    int pageBefore() const {
        switch (pages_->currentIndex()) {
            case kTextFile:
            case kWorkbook:
            case kAccess:
            case kConnection:
                return kSource;
            case kColumns:
                return kDirection;
            case kQuery:
                return report_.source == DataSource::kAccess ? kAccess : kConnection;
            case kKeyField:
                return report_.source == DataSource::kTextFile   ? kTextFile
                       : report_.source == DataSource::kWorkbook ? worksheetPage()
                                                                 : kSumPage;
            default:
                return pages_->currentIndex() - 1;
        }
    }
    int worksheetPage() const {
        // A direction that is not chosen counts as rows, but the page of the direction does not
        // let the user on with it.
        return report_.workbook.direction == WorkbookSource::kDown ? kColumns : kRows;
    }

    // Besides checking, this opens the form when the form page is left. The query, the sums and
    // the key field may stay as they are, and the name is checked in store().
    bool isAnswered() {
        const auto given = [this](const QString& text, const char16_t* question, const char* box) {
            // refuse() shows its message and gives false, so the result is false exactly when the
            // text is blank. The callers join such checks with &&, which ends at the first gap and
            // shows one message at a time.
            return !trimBlanks(text).isEmpty() || refuse(QString::fromUtf16(question), box);
        };
        const auto range = [&](const WorkbookSource::Range& range,
                               const std::array<const char*, 3>& boxes) {
            return given(range.names, u"フィールド名の行を入力して下さい。", boxes[0]) &&
                   given(range.first, u"データ取得行を入力して下さい。", boxes[1]) &&
                   given(range.last, u"データ取得行を入力して下さい。", boxes[2]);
        };
        switch (pages_->currentIndex()) {
            case kForm:
                // The form has to open as well; otherwise the pages behind would offer the query
                // and the fields of another one.
                return given(formPath_, u"フォームファイル名を入力して下さい。", "txtFormFile") &&
                       openForm();
            case kSource:
                return report_.source != DataSource::kNone ||
                       refuse(QStringLiteral("データ取得先を選択して下さい。"));
            case kTextFile:
                return given(report_.text.path, u"テキストファイル名を入力して下さい。",
                             "TextFileName") &&
                       (report_.text.separator >= 0 ||
                        refuse(QStringLiteral("区切り記号を選択して下さい。")));
            case kWorkbook:
                return given(report_.workbook.path, u"Excelファイル名を入力して下さい。",
                             "TextSSFileName") &&
                       given(report_.workbook.sheet, u"ワークシート名を入力して下さい。",
                             "TextWorkSheet");
            case kDirection:
                return report_.workbook.direction >= 0 ||
                       refuse(QStringLiteral("ページデータの向きを選択して下さい。"));
            case kRows:
                return range(report_.workbook.rows, {"TextH(0)", "TextH(1)", "TextH(2)"});
            case kColumns:
                return range(report_.workbook.columns, {"TextV(0)", "TextV(1)", "TextV(2)"});
            case kAccess:
                return given(report_.access.place,
                             u"ACCESSデータベースファイル名を入力して下さい。", "txtAccessDbName");
            case kConnection:
                return given(report_.odbc.place, u"接続文字列を入力して下さい。", "txtMdbName(1)");
            default:
                return true;
        }
    }

    // ---- The form

    void chooseForm() {
        const QString folder =
            document().path().isEmpty() ? QString() : QFileInfo(document().path()).path();
        const QString path =
            QFileDialog::getOpenFileName(this, QStringLiteral("フォームファイルを開く"), folder,
                                         QStringLiteral("ﾌｫｰﾑ(*.oxf *.OXF);;すべて(*)"));
        // The kind of form is checked before it is opened, so a form that is refused does not
        // replace the open one. On any failure formPath_ keeps its text. Query and list of key
        // fields follow in openForm(), when the page is left.
        if (path.isEmpty() || !isForReports(path) || !document().openForm(path)) return;
        report_.keyField.clear();  // another form has other fields
        formPath_ = path;
        refresh();
    }

    bool isForReports(const QString& path) {
        // Only the variable form is turned away here. Every other result of the check goes on, and
        // Document::openForm() decides about the file.
        return blyCheckFormFileVersion(path.toUtf8().constData()) != BLY_VARIABLE_FORM ||
               refuse(kFixedFormsOnly, "txtFormFile");
    }

    // The one that is registered is the open one, with its current page.
    bool openForm() {
        // Made absolute for the comparison with the path of the document: a relative one would
        // look like another form and open it anew, at the cost of the current page and the key
        // field.
        const QString path = QFileInfo(trimBlanks(formPath_)).absoluteFilePath();
        if (!isForReports(path)) return false;
        if (path != document().path()) {
            if (!document().openForm(path)) return false;
            report_.keyField.clear();
        }
        formPath_ = document().path();
        // Fetched even if the form was open already, since the page may have been turned in the
        // tree. An edit of the query is therefore replaced whenever the form page is left
        // forwards.
        query_ = document().pageSettings().query;
        fillKeyFields();
        return true;
    }

    // Other pages have other fields, and with them no place for the data of this one.
    void turnPage(QTreeWidgetItem& pages, int index) {
        // Children count from 0 and pages from 1. Without this test, choosing the current page
        // would ask about the data and clear them for nothing.
        if (index + 1 == document().page()) return;
        if (document().mayDiscardReportData() && document().turnPage(index + 1)) {
            session_.data().clear(session_.recordsPerPage());
            return;
        }
        // The page was not turned, so the mark goes back to the one that is open. Blocked, or the
        // change would call turnPage() again.
        const QSignalBlocker quiet(tree_);
        tree_->setCurrentItem(pages.child(document().page() - 1));
    }

    void fillPageTree() {
        // Runs from showState(), often while nothing about the form has changed. Clearing and
        // marking would be reported as changes of the current item and end in turnPage().
        const QSignalBlocker quiet(tree_);
        tree_->clear();
        if (document().path().isEmpty()) return;
        const QString title = document().fileInfo().title;
        auto* const root = new QTreeWidgetItem(
            tree_, {title.isEmpty() ? QFileInfo(document().path()).fileName() : title});
        root->setIcon(0, themedIcon("form"));
        int number = 0;
        for (const QString& key : document().pageKeys()) {
            ++number;
            // Pages without a key show their number: keys "", "Tokyo" give the entries 1 and
            // Tokyo.
            auto* const page =
                new QTreeWidgetItem(root, {key.isEmpty() ? QString::number(number) : key});
            page->setIcon(0, themedIcon("page"));
        }
        tree_->expandAll();
        tree_->setCurrentItem(root->child(document().page() - 1));
    }

    // ---- The end

    void openSaved() {
        // -1 when no entry is current.
        const int row = saved_->currentRow();
        if (row < 0) {
            refuse(QStringLiteral("帳票名を選択して下さい。"));
            return;
        }
        // A report that cannot be loaded leaves the wizard open for another choice.
        if (session_.load(session_.definitions().names().value(row))) accept();
    }

    bool store() {
        // Trimmed first, so a name of blanks counts as none and the search below compares what
        // will be stored.
        report_.name = trimBlanks(report_.name);
        if (report_.name.isEmpty())
            return refuse(QStringLiteral("帳票名を入力して下さい。"), "TextChouhyou");
        // Taken from the document and not from the box: this is the form that is really open, with
        // the page last chosen in the tree.
        report_.formPath = document().path();
        report_.formPage = document().page();
        // Text files and worksheets end up with odbc here. Their lines have no field for a query
        // or a place of the sums.
        DatabaseSource& database =
            report_.source == DataSource::kAccess ? report_.access : report_.odbc;
        database.query = query_;
        database.sumPage = sumPage_;
        ReportDefinitions& definitions = session_.definitions();
        // Before find(), so that the question about overwriting goes by the present definitions
        // and not by those at the start of the wizard.
        definitions.refresh();
        if (definitions.find(report_.name) >= 0 &&
            !questions().confirm(
                QStringLiteral("入力された帳票名 %1は既に登録されています。上書きし"
                               "てもよろしいですか？")
                    .arg(report_.name),
                windowTitle()))
            return false;
        if (!definitions.store(report_)) return false;
        questions().tell(Questions::Icon::kInformation, QStringLiteral("登録が完了しました。"),
                         windowTitle());
        // Loaded by its name from the definitions, so the session goes on with the report as it
        // was registered.
        session_.load(report_.name);
        return true;
    }

    QStackedWidget* pages_;
    QListWidget* saved_ = nullptr;
    QTreeWidget* tree_ = nullptr;
    QPushButton* previous_ = nullptr;
    QPushButton* next_ = nullptr;
    QPushButton* finish_ = nullptr;
    // -1 means that nothing is chosen yet.
    int opens_ = -1;  // 0 a new report, 1 one of the list
    // The text of the box. It may differ from the form of the document until openForm() brings
    // both together.
    QString formPath_;
    QString query_;  // of whichever database
    // 0 means not chosen, which counts as all pages.
    int sumPage_ = 0;
};

}  // namespace

// The lists of names are filled once, in the constructor, so the definitions have to be refreshed
// before it. Returns when the wizard is closed.
void showReportWizard(ReportSession& session, QWidget* parent, bool byItself) {
    session.definitions().refresh();
    ReportWizard(session, parent, byItself).exec();
}

}  // namespace designer
