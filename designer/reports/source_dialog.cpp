/*
 * Builds the controls that dialogs about a report's source are put together from, and ties each
 * one to its value in report_. Most are bound directly to a member; where the shown value differs
 * from the stored one, a pair of functions converts it. Choices made in other windows, such as a
 * worksheet or a connection string, are written to report_ first and then shown by refresh(). The
 * file boxes and the list of key fields depend on the open form and have to follow it.
 */
#include "designer/reports/source_dialog.h"

#include <QGridLayout>
#include <QHBoxLayout>
#include <QMenu>
#include <QPushButton>
#include <QToolButton>

#include "designer/document/forms_folder.h"
#include "designer/document/text_bytes.h"
#include "designer/reports/connection_dialog.h"
#include "designer/reports/progress_window.h"
#include "designer/reports/report_boxes.h"
#include "designer/reports/report_columns.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/path_box.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/value_controls.h"
#include "designer/workbooks/workbook.h"

namespace designer {
namespace {

// Options count from 0 and sources from 11: Excel is option 1 and 1 + 11 = 12, kWorkbook. kNone
// gives -11, which belongs to no option.
constexpr int kFirstSource = static_cast<int>(DataSource::kTextFile);
constexpr TextLimit kLongText{32767, true};
constexpr int kColumnsOfText = 56;

// Captions get the values 0, 1, 2 ... in their order. Callers bind these values to enumerations,
// so the captions have to stand in the order of the enumerators.
PictureOptions* options(const char* name, const QString& title,
                        std::initializer_list<const char16_t*> captions) {
    auto* const options = new PictureOptions(name, title, static_cast<int>(captions.size()));
    int value = 0;
    for (const char16_t* caption : captions) options->add(value++, QString::fromUtf16(caption));
    return options;
}

}  // namespace

SourceDialog::SourceDialog(ReportSession& session, QWidget* parent, const char* name,
                           const QString& caption)
    : Dialog(parent, name, caption), session_(session) {}

// Gives false in every case, so that a check can return it or put it behind ||. The box is entered
// before the message appears; without a box the focus is left alone.
bool SourceDialog::refuse(const QString& message, const char* box) {
    if (box) enterBox(box);
    questions().tell(Questions::Icon::kWarning, message, windowTitle());
    return false;
}

PictureOptions* SourceDialog::sourceOptions() {
    auto* const box = options("OptionInput", QStringLiteral("データ取得先"),
                              {u"ﾃｷｽﾄﾌｧｲﾙ", u"Excel", u"Access", u"ODBC"});
    bind(
        box, [this] { return static_cast<int>(report_.source) - kFirstSource; },
        [this](int option) { report_.source = static_cast<DataSource>(option + kFirstSource); });
    return box;
}

QWidget* SourceDialog::separatorOptions() {
    auto* const box =
        options("OptionSeparator", QStringLiteral("区切り記号"), {u"自動", u"ｶﾝﾏ", u"ﾀﾌﾞ"});
    // Bound without conversion, as the options equal TextFileSource::Separator. The -1 of a
    // separator not chosen yet matches none of them.
    bind(box, report_.text.separator);
    return box;
}

QWidget* SourceDialog::directionOptions() {
    auto* const box =
        options("OptionPageData", QStringLiteral("ﾍﾟｰｼﾞﾃﾞｰﾀの向き"), {u"横並び", u"縦並び"});
    bind(box, report_.workbook.direction);
    return box;
}

// Names: [ ] 行, data: [ ] 行 ～ [ ] 行
QWidget* SourceDialog::placeBoxes(const QString& title, PlaceBox* const boxes[3],
                                  const QString& unit, QWidget* below) {
    // The boxes come in the order names, first, last. The first fills the upper line, the other
    // two the lower one, with the unit behind each.
    auto* const group = new QGroupBox(title);
    auto* const grid = new QGridLayout(group);
    const QString captions[] = {QStringLiteral("ﾌｨｰﾙﾄﾞ名の") + unit,
                                QStringLiteral("ﾃﾞｰﾀ取得") + unit};
    grid->addWidget(new QLabel(captions[0]), 0, 0);
    grid->addWidget(boxes[0], 0, 1);
    grid->addWidget(new QLabel(unit), 0, 2);
    grid->addWidget(new QLabel(captions[1]), 1, 0);
    grid->addWidget(boxes[1], 1, 1);
    grid->addWidget(new QLabel(unit + QStringLiteral(" ～")), 1, 2);
    grid->addWidget(boxes[2], 1, 3);
    grid->addWidget(new QLabel(unit), 1, 4);
    // The empty column behind the boxes takes the spare width, which keeps boxes and units
    // together on the left.
    grid->setColumnStretch(5, 1);
    if (below) grid->addWidget(below, 2, 0, 1, 5);
    boxes[0]->setAccessibleName(captions[0]);
    boxes[1]->setAccessibleName(captions[1]);
    // Both ends of the range share a caption on the screen, so they share their name for screen
    // readers too.
    boxes[2]->setAccessibleName(captions[1]);
    return group;
}

QWidget* SourceDialog::rowBoxes(const QString& title) {
    PlaceBox* const boxes[] = {new PlaceBox("TextH(0)", PlaceBox::kRow, true),
                               new PlaceBox("TextH(1)", PlaceBox::kRow, false),
                               new PlaceBox("TextH(2)", PlaceBox::kRow, false)};
    // The boxes are bound to these strings themselves, so typing changes report_ at once.
    WorkbookSource::Range& rows = report_.workbook.rows;
    bind(boxes[0], rows.names);
    bind(boxes[1], rows.first);
    bind(boxes[2], rows.last);
    return placeBoxes(title, boxes, QStringLiteral("行"), nullptr);
}

QWidget* SourceDialog::columnBoxes(const QString& title) {
    PlaceBox* const boxes[] = {new PlaceBox("TextV(0)", PlaceBox::kLetters, true),
                               new PlaceBox("TextV(1)", PlaceBox::kLetters, false),
                               new PlaceBox("TextV(2)", PlaceBox::kLetters, false)};
    WorkbookSource::Range& columns = report_.workbook.columns;
    QString* const texts[] = {&columns.names, &columns.first, &columns.last};
    for (int i = 0; i < 3; ++i)
        bind(
            boxes[i],
            [this, box = boxes[i], text = texts[i]] {
                // The kind is set each time the value is fetched, and before the text is handed
                // over, so the box does not get a number while it still expects letters or the
                // reverse.
                box->setKind(report_.workbook.numbered ? PlaceBox::kNumber : PlaceBox::kLetters);
                return *text;
            },
            [text = texts[i]](const QString& typed) { *text = typed; });
    auto* const numbered = new CheckBox("CheckR1C1", QStringLiteral("R1C1形式"));
    // The pointers are copied into a vector, because the array ends with this method and the
    // function is called long after. The strings they point to are members of report_.
    bind(
        numbered, [this] { return int{report_.workbook.numbered}; },
        [this, texts = std::vector(texts, texts + 3)](int on) {
            // Switching rewrites the three places in the new form: AA becomes 27, and 27 becomes
            // AA again. Texts that are no column, such as an empty one or kNoFieldNames, give 0
            // and stay as they are.
            report_.workbook.numbered = on != 0;
            for (QString* text : texts) {
                const int column = columnNumber(*text);
                if (column > 0) *text = on ? QString::number(column) : columnLetters(column);
            }
        });
    return placeBoxes(title, boxes, QStringLiteral("列"), numbered);
}

PathBox* SourceDialog::dataFile(const char* name, const QString& title, const QString& filter,
                                const char* button) {
    // Makes a box for a file of data whose folder is that of the form. Binding it to a value is
    // left to the caller.
    auto* const box = new PathBox(name, title, filter, {}, button);
    const Document& document = session_.document();
    const auto startAtForm = [box, &document] { box->setFolder(document.folder()); };
    startAtForm();
    // Another form may lie in another folder. The box is the context of the connection, so the
    // connection ends with it.
    connect(&document, &Document::formReplaced, box, startAtForm);
    return box;
}

void SourceDialog::addTextFile(QFormLayout* form, const char* button) {
    auto* const path = dataFile("TextFileName", QStringLiteral("テキストファイル"),
                                QStringLiteral("ﾃｷｽﾄﾌｧｲﾙ(*.txt *.csv *.TXT *.CSV)"), button);
    bind(path, report_.text.path);
    addRow(form, QStringLiteral("ﾃｷｽﾄﾌｧｲﾙ名"), path);
}

void SourceDialog::addWorkbook(QFormLayout* form, const char* fileButton, const char* sheetButton) {
    auto* const path =
        dataFile("TextSSFileName", QStringLiteral("Excelﾌｧｲﾙ"),
                 QStringLiteral("Excelﾌｧｲﾙ(*.xls *.xlsx *.xlsm *.ods *.XLS *.XLSX)"), fileButton);
    bind(path, report_.workbook.path);
    addRow(form, QStringLiteral("Excelﾌｧｲﾙ名"), path);

    auto* const sheet = new ByteLimitedEdit("TextWorkSheet", {512, true});
    bind(sheet, report_.workbook.sheet);
    auto* const choose = new QToolButton;
    choose->setObjectName(sheetButton);
    choose->setText(QStringLiteral("…"));
    choose->setAccessibleName(QStringLiteral("ﾜｰｸｼｰﾄ名"));
    connect(choose, &QToolButton::clicked, this, &SourceDialog::chooseSheet);
    auto* const row = new QWidget;
    auto* const line = new QHBoxLayout(row);
    line->setContentsMargins({});
    line->addWidget(sheet, 1);
    line->addWidget(choose);
    // The row stands in the form for box and button together; focus that is given to it lands in
    // the box.
    row->setFocusProxy(sheet);
    addRow(form, QStringLiteral("ﾜｰｸｼｰﾄ名"), row);
}

void SourceDialog::chooseSheet() {
    // The file has to be found before it is opened, so an empty box and a file that is missing
    // both end at the message below.
    const QString path = findFile(report_.workbook.path, session_.document().folder());
    if (path.isEmpty()) {
        refuse(QStringLiteral("先にファイル名を指定して下さい。"), "TextSSFileName");
        return;
    }
    QStringList sheets;
    {
        // This block ends the busy pointer, the progress window and the workbook before the menu
        // opens. Only the names of the sheets, declared outside, live on.
        const BusyPointer busy(questions());
        ProgressWindow progress(this);  // LibreOffice takes a while to start
        progress.begin(QStringLiteral("データ取得中"), 0);
        // Reading reports back through this function, which keeps the progress window going while
        // the workbook is opened.
        Workbook workbook([&] { return progress.advance(0); });
        if (!workbook.open(path)) {
            // Still inside the block, so the progress window has to be ended by hand, or it would
            // be there along with the message. A failure without an error text is left without a
            // message.
            progress.end();
            if (!workbook.error().isEmpty()) refuse(workbook.error());
            return;
        }
        sheets = workbook.sheets();
    }
    if (sheets.isEmpty()) {
        refuse(QStringLiteral("選択できるワークシートがありません。"));
        return;
    }
    // The menu shows the first 19 sheets. The name of a later one has to be typed into the box.
    constexpr int kMostSheets = 19;
    QMenu menu(this);
    menu.setObjectName("mnuDataGetMain");
    // A single & in a menu marks the shortcut letter and would vanish from the name, so it is
    // doubled for show. The true name travels as data of the entry.
    for (const QString& sheet : sheets.mid(0, kMostSheets))
        menu.addAction(QString(sheet).replace(u'&', QLatin1String("&&")))->setData(sheet);
    // Null when the menu is closed without a choice; the name in the box then stays.
    if (const QAction* chosen = menu.exec(QCursor::pos())) {
        report_.workbook.sheet = chosen->data().toString();
        refresh();
    }
}

// The box is bound to path itself, so path has to live as long as the dialog. A member of report_
// does.
void SourceDialog::addAccessFile(QFormLayout* form, const char* name, const char* button,
                                 QString& path) {
    auto* const box =
        dataFile(name, QStringLiteral("Access ﾃﾞｰﾀﾍﾞｰｽﾌｧｲﾙ"),
                 QStringLiteral("Access ﾃﾞｰﾀﾍﾞｰｽﾌｧｲﾙ(*.mdb *.accdb *.MDB *.ACCDB)"), button);
    bind(box, path);
    addRow(form, QStringLiteral("Access ﾃﾞｰﾀﾍﾞｰｽﾌｧｲﾙ名"), box);
}

void SourceDialog::addConnection(QFormLayout* form) {
    auto* const text = new ByteLimitedText("txtMdbName(1)", kLongText);
    text->setFixedHeight(text->fontMetrics().height() * 4);
    text->setMinimumWidth(text->fontMetrics().averageCharWidth() * kColumnsOfText);
    text->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    // The Tab key moves on to the next control instead of putting a TAB into the text, which
    // separates fields in the line of a report.
    text->setTabChangesFocus(true);
    bind(text, report_.odbc.place);
    auto* const make = new QToolButton;
    make->setObjectName("CommandConnectText");
    make->setText(QStringLiteral("…"));
    make->setAccessibleName(QStringLiteral("接続文字列"));
    // The dialog starts from the present string. If it gives none back, the string stays as it
    // was.
    connect(make, &QToolButton::clicked, this, [this] {
        if (const auto made = askConnection(report_.odbc.place, questions(), this)) {
            report_.odbc.place = *made;
            refresh();
        }
    });
    auto* const row = new QWidget;
    auto* const line = new QHBoxLayout(row);
    line->setContentsMargins({});
    line->addWidget(text, 1);
    line->addWidget(make, 0, Qt::AlignTop);
    row->setFocusProxy(text);
    addRow(form, QStringLiteral("接続文字列"), row);
}

// As with addAccessFile(), query is kept by reference and has to outlive the box.
QWidget* SourceDialog::queryBox(const char* name, QString& query) {
    auto* const text = new ByteLimitedText(name, kLongText);
    text->setMinimumWidth(text->fontMetrics().averageCharWidth() * kColumnsOfText);
    text->setFixedHeight(text->fontMetrics().height() * 7);
    text->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    text->setTabChangesFocus(true);
    bind(text, query);
    return text;
}

// The options carry the values 1 to 3 of DatabaseSource::SumPage, hence the value - 1 for the
// captions. A page of 0 has no option of its own. index is appended to the object names: value 2
// with an empty index gives OptSum2.
void SourceDialog::addSumOptions(QFormLayout* form, const char* index, int& page) {
    auto* const box = new PictureOptions("OptSum", QStringLiteral("予約語SUMの値表示"),
                                         DatabaseSource::kLastPage);
    const char16_t* const captions[] = {u"全ﾍﾟｰｼﾞ", u"先頭ﾍﾟｰｼﾞ", u"最終ﾍﾟｰｼﾞ"};
    for (int value = DatabaseSource::kAllPages; value <= DatabaseSource::kLastPage; ++value) {
        box->add(value, QString::fromUtf16(captions[value - 1]));
        box->option(value)->setObjectName(QStringLiteral("OptSum%1%2").arg(value).arg(index));
    }
    bind(box, page);
    form->addRow(box);
}

QWidget* SourceDialog::keyFieldBox(const char* name, bool typing) {
    // Remembered, because the entries have to be filled anew when another form is opened.
    keyFields_ = new TextChoice(name, typing);
    keyFields_->setAccessibleName(QStringLiteral("ｷｰﾌｨｰﾙﾄﾞ"));
    bind(keyFields_, report_.keyField);
    // Needs keyFields_, so it comes after the box is made.
    fillKeyFields();
    return keyFields_;
}

// Call this only after keyFieldBox(), which creates the box that is filled here.
void SourceDialog::fillKeyFields() {
    const QStringList names = textFieldNames(session_.document().handle());
    // The empty entry in front lets the user choose no key field. With more names than
    // kMaxReportColumns the entries are left as they were.
    if (names.size() <= kMaxReportColumns) keyFields_->setItems(QStringList(QString()) + names);
}

QWidget* SourceDialog::reservedWordSwitch() {
    auto* const box = new CheckBox("chkYoyakuCancel", QStringLiteral("ｸｴﾘｰの予約語を無効にする"));
    bind(box, report_.reservedWordsOff);
    return box;
}

}  // namespace designer
