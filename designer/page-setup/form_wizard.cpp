/*
 * A modal wizard that either opens an existing form or sets up paper, margins, labels and grid of
 * the form already open. Its pages lie in a stack and are bound to setup_, form_ and grid_.
 * Leaving a page forwards checks it and reads the choices into settings_, and finishing on the
 * grid page writes settings_ to the document. Which buttons work follows from the current page
 * and, on the first page, from the chosen kind of form.
 */
#include <QFileDialog>
#include <QFileInfo>
#include <QListWidget>
#include <QStackedWidget>
#include <QVBoxLayout>

#include "designer/document/paper.h"
#include "designer/document/setting_keys.h"
#include "designer/document/units.h"
#include "designer/page-setup/label_page.h"
#include "designer/page-setup/page_dialogs.h"
#include "designer/page-setup/paper_widgets.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/value_controls.h"

namespace designer {
namespace {

// Options on each axis of the grid page, numbered 0 to 13 there and 1 to 14 in the page settings.
constexpr int kGridPitches = 14;

// What stands above a page of the wizard.
QWidget* pageWith(std::initializer_list<const char16_t*> explanation,
                  std::initializer_list<QWidget*> widgets) {
    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    for (const char16_t* const line : explanation) {
        auto* label = new QLabel(QString::fromUtf16(line));
        label->setWordWrap(true);
        column->addWidget(label);
    }
    for (QWidget* widget : widgets) column->addWidget(widget);
    column->addStretch();
    return page;
}

// One line of the list of the user's own sizes: unit, orientation, then width and height. Lengths
// are held in hundredths of the unit, so a width of 21050 in millimetres is shown from 210.5. The
// arg() call applies to the last literal alone.
QString listed(const FreeSize& size) {
    const auto length = [](int hundredths) { return decimalText(hundredths / 100.0, 1, 2); };
    return (size.inMm ? QStringLiteral("ﾐﾘ ") : QStringLiteral("ｲﾝﾁ ")) +
           (size.landscape ? QStringLiteral("横 ") : QStringLiteral("縦 ")) +
           QStringLiteral("X:%1 Y:%2 ")
               .arg(length(size.paper.width()), length(size.paper.height()));
}

class FormWizard : public Dialog {
  public:
    FormWizard(Document& document, QWidget* parent, bool atStart);

  private:
    // The values are the indexes in pages_, so the constructor must add the pages in this order,
    // and next() and back() count on neighbours being one apart.
    enum Page { kForm, kPaper, kMargins, kLabels, kGrid };
    // The values are the option numbers on the first page and what form_ holds.
    enum Form { kNew, kFile, kRecent };

    QWidget* makeFormPage(bool atStart);
    QWidget* makeGridPage();
    QLayout* makeButtons();
    QPushButton* addButton(const char* name, const char16_t* caption, void (FormWizard::*work)());

    Page page() const { return static_cast<Page>(pages_->currentIndex()); }
    void goTo(int page);
    void next();
    void back();
    void finish();
    void chooseFile();
    void openForm();
    void setUp();
    bool warn(const QString& what);
    bool pageIsComplete();
    bool mayChangeForm();

    void showState() override;
    bool mayCancel() override {
        return document_.questions().confirm(
            QStringLiteral("ウィザードを終了してもよろしいですか？"), windowTitle());
    }
    HelpTopic helpTopic() const override { return HelpTopic::kFormWizard; }

    Document& document_;
    // Takes the choices from the paper, margin and label pages; pageIsComplete() turns them into
    // settings_.
    PageSetup setup_;
    PageSettings settings_;  // as read when a page was left
    // -1 until a kind of form is chosen, which keeps both the next and the finish button disabled
    // on the first page.
    int form_ = -1;
    // Option numbers from 0, horizontal first, then vertical; -1 means not chosen yet, and setUp()
    // refuses to go on with that.
    std::array<int, 2> grid_{-1, -1};

    QStackedWidget* pages_;
    QLineEdit* path_ = nullptr;
    QPushButton* browse_ = nullptr;
    QListWidget* recent_ = nullptr;
    QPushButton* back_ = nullptr;
    QPushButton* next_ = nullptr;
    QPushButton* finish_ = nullptr;
};

// settings_ starts as a copy of the document's page settings, so whatever the pages do not touch
// keeps its value. Pages and buttons are all made before refresh(), because showState() uses
// widgets whose pointers are null until then.
FormWizard::FormWizard(Document& document, QWidget* parent, bool atStart)
    : Dialog(parent, "WizFormCreate", QStringLiteral("フォーム設定ウィザード")),
      document_(document),
      settings_(document.pageSettings()),
      pages_(new QStackedWidget) {
    QStringList freeSizeList;
    for (const FreeSize& size : freeSizes(document.settings())) freeSizeList += listed(size);
    auto* paper = new PaperChoice(document.settings(), "OptPaperSize", freeSizeList);
    auto* lengths = new PaperLengths(document.settings(), "OptScale");
    auto* labels = new LabelPage(document, LabelPage::Kinds::kChosen);
    bind(paper, setup_);
    bind(lengths, setup_);
    bind(labels, setup_);

    pages_->setObjectName("SSActiveTabs1");
    pages_->addWidget(makeFormPage(atStart));
    pages_->addWidget(
        pageWith({u"フォームの用紙サイズと用紙方向を設定します。",
                  u"ユーザー定義サイズを選択する場合は、環境設定画面で、使用するユーザー定義サイズ"
                  u"の用紙を作成しておきます。"},
                 {paper}));
    pages_->addWidget(
        pageWith({u"印刷時の用紙のマージンを設定します。",
                  u"マージンの増減にあわせて、印字領域サイズも変更する必要があります。"},
                 {lengths}));
    pages_->addWidget(
        pageWith({u"ラベル印刷の場合は、ラベル印刷チェックボックスをクリックして、ラベルの枚数や"
                  u"サイズの設定を行います。"},
                 {labels}));
    pages_->addWidget(makeGridPage());
    body()->addWidget(pages_);
    addFooter(makeButtons());
    refresh();
}

QWidget* FormWizard::makeFormPage(bool atStart) {
    auto* choice = new PictureOptions("optFile", {});
    choice->setFlat(true);
    choice->add(kNew, QStringLiteral("新規作成"));
    choice->add(kFile, QStringLiteral("既存のフォームを開く"));
    choice->add(kRecent, QStringLiteral("最近使ったフォームを開く"));
    // A new form is made by changing the open document, so this way is closed when that cannot be
    // edited. Opening another form stays possible.
    choice->option(kNew)->setEnabled(document_.canEdit());
    bind(choice, form_);

    path_ = new QLineEdit;
    path_->setObjectName("txtFormFile");
    path_->setAccessibleName(QStringLiteral("フォームファイル"));
    browse_ = new QPushButton(QStringLiteral("…"));
    browse_->setObjectName("btnFormFile");
    browse_->setAccessibleName(QStringLiteral("フォームファイルを開く"));
    browse_->setAutoDefault(false);
    browse_->setFixedWidth(browse_->sizeHint().height() * 3 / 2);
    connect(browse_, &QPushButton::clicked, this, &FormWizard::chooseFile);
    auto* file = new QWidget;
    auto* row = new QHBoxLayout(file);
    row->setContentsMargins({});
    row->addWidget(path_);
    row->addWidget(browse_);

    recent_ = new QListWidget;
    recent_->setObjectName("lstSelForm");
    recent_->setAccessibleName(QStringLiteral("最近使ったフォーム"));
    recent_->addItems(document_.recentFiles().list());
    recent_->setFixedHeight(recent_->fontMetrics().lineSpacing() * RecentFiles::kCount + 12);
    // On this page finish() opens the chosen form, so a double click does the same as selecting a
    // line and pressing the finish button.
    connect(recent_, &QListWidget::itemDoubleClicked, this, &FormWizard::finish);

    // By itself it offers to stay away, called by a command to come by itself.
    const bool wanted = document_.settings().get(keys::kDispFormWizard);
    auto* come =
        new CheckBox(atStart ? "chkDispDialog" : "chkDispInit",
                     atStart ? QStringLiteral("次回からこのダイアログボックスを表示しない")
                             : QStringLiteral("レポートエディタ起動時にこのダイアログを表示する"));
    // The box has opposite meanings. At the start a tick means "do not show again" and it begins
    // unticked; called by command a tick means "show at start" and it begins with the stored
    // setting.
    come->setValue(!atStart && wanted);
    connect(come, &CheckBox::edited, this, [this, atStart](int checked) {
        // Comparing with atStart turns the tick round where needed: ticked at the start gives true
        // != true, so the setting goes off; ticked by command gives true != false, so it goes on.
        // It is stored at once, even if the wizard is cancelled afterwards.
        document_.settings().set(keys::kDispFormWizard, (checked != 0) != atStart);
    });
    return pageWith({u"レポートエディタで設計するフォームを選択します。",
                     u"新しいフォームを作成する場合は新規作成、既に作成済みのフォームを編集する場合"
                     u"は編集するフォームを選択してください。"},
                    {choice, file, recent_, come});
}

// Builds two like groups of options, one for each axis. The first three options are metric and
// have fixed captions; from the fourth on the caption is computed from the number counted from 1,
// so i = 3 shows pitchText(4) followed by CPI or LPI.
QWidget* FormWizard::makeGridPage() {
    auto* both = new QWidget;
    auto* row = new QHBoxLayout(both);
    row->setContentsMargins({});
    const auto add = [&](const char* name, const char16_t* title, const QString& unit, int axis) {
        auto* pitches = new PictureOptions(name, QString::fromUtf16(title), 3);
        constexpr const char* kMetric[] = {"10mm", "5mm", "1mm"};
        for (int i = 0; i < kGridPitches; ++i)
            pitches->add(i, i < 3 ? kMetric[i] : pitchText(i + 1) + unit);
        bind(pitches, grid_[axis]);
        row->addWidget(pitches);
    };
    add("optWGrid", u"ｸﾞﾘｯﾄﾞの間隔(横)", "CPI", 0);
    add("optHGrid", u"ｸﾞﾘｯﾄﾞの間隔(縦)", "LPI", 1);
    return pageWith(
        {u"レポートエディタの縦横のグリッド間隔を設定します。",
         u"グリッド間隔は、作成する帳票にあったものを設定しておくと、設計作業が楽に行えます。",
         u"レポートエディタのメニューで、「グリッドにあわせる／あわせない」を設定できます。"},
        {both});
}

// Automatic default is switched off so that Enter follows the default button picked in
// showState(). The pointers to cancel and help belong to the base class and convert to the type of
// work.
QPushButton* FormWizard::addButton(const char* name, const char16_t* caption,
                                   void (FormWizard::*work)()) {
    auto* button = new QPushButton(QString::fromUtf16(caption));
    button->setObjectName(name);
    button->setAutoDefault(false);
    connect(button, &QPushButton::clicked, this, work);
    return button;
}

QLayout* FormWizard::makeButtons() {
    auto* row = new QHBoxLayout;
    row->addStretch();
    row->addWidget(addButton("btnCancel", u"キャンセル", &FormWizard::cancel));
    row->addWidget(back_ = addButton("btnPrev", u"戻る", &FormWizard::back));
    row->addWidget(next_ = addButton("btnNext", u"次へ", &FormWizard::next));
    row->addWidget(finish_ = addButton("btnOk", u"完了", &FormWizard::finish));
    row->addWidget(addButton("btnHelp", u"ヘルプ", &FormWizard::help));
    return row;
}

// On the first page a new form leads on to the next page, whereas a file or a recent form can be
// finished right there. On later pages next works up to the grid page and finish works on the grid
// page alone. The default goes to the finish button if it is enabled, otherwise to the next
// button.
void FormWizard::showState() {
    const bool first = page() == kForm;
    path_->setEnabled(form_ == kFile);
    browse_->setEnabled(form_ == kFile);
    recent_->setEnabled(form_ == kRecent);
    back_->setEnabled(!first);
    next_->setEnabled(first ? form_ == kNew : page() != kGrid);
    finish_->setEnabled(first ? form_ == kFile || form_ == kRecent : page() == kGrid);
    (finish_->isEnabled() ? finish_ : next_)->setDefault(true);
}

// Takes a message and returns whether there was none. The read functions of setup_ give an empty
// text when all is well, so their result can be passed straight in: empty gives true without a
// box, anything else is shown and gives false.
bool FormWizard::warn(const QString& what) {
    if (!what.isEmpty()) document_.questions().tell(Questions::Icon::kWarning, what, windowTitle());
    return what.isEmpty();
}

// ---- From page to page

bool FormWizard::pageIsComplete() {
    switch (page()) {
        case kPaper:
            // Orientation is asked for first, but not for a size of the user's own. If such a size
            // is wanted and none is picked, the orientation is still missing and the check below
            // asks for the size instead.
            if (setup_.orientation == PageSetup::kNone && !setup_.isFree())
                return warn(QStringLiteral("用紙方向を選択して下さい。"));
            // A size of the user's own brings its orientation with it.
            return (setup_.paper != PageSetup::kNone && setup_.orientation != PageSetup::kNone) ||
                   warn(QStringLiteral("用紙サイズを選択して下さい。"));
        case kMargins:
            return warn(setup_.readPaper(settings_, kTwipsPerInch));
        case kLabels:  // a kind of labels has brought its paper with it
            // The paper is read again with another limit than on the margin page. If that fails,
            // && skips the labels, so the user sees one message at a time.
            return warn(setup_.readPaper(settings_, PageSetup::kLeastSide)) &&
                   warn(setup_.readLabels(settings_));
        default:
            return true;
    }
}

// The index has to change before refresh(), because showState() asks page() which buttons to
// enable.
void FormWizard::goTo(int page) {
    pages_->setCurrentIndex(page);
    refresh();
    enterPage(pages_->currentWidget());
}

// "New" sets up the form that is open, which may be one that somebody has worked on.
bool FormWizard::mayChangeForm() {
    // An unnamed and unmodified form has nothing to lose, so the question is left out; a named one
    // is asked about even when it is unmodified.
    return (document_.path().isEmpty() && !document_.isModified()) ||
           document_.questions().confirm(
               QStringLiteral(
                   "開いているフォームの用紙とグリッドの設定を変更します。よろしいですか？"),
               windowTitle());
}

void FormWizard::next() {
    // The first page has nothing to complete but may need consent, since the pages after it change
    // the open form. A refusal or an incomplete page leaves the wizard where it is.
    if (page() == kForm ? !mayChangeForm() : !pageIsComplete()) return;
    // Sections cannot be labels.
    goTo(page() == kMargins && document_.isVariable() ? kGrid : page() + 1);
}

void FormWizard::back() {
    // Mirrors the jump in next(): with a variable document the way goes from kMargins (2) to kGrid
    // (4) and back again, past kLabels (3). Going back checks nothing, and the choices stay in
    // setup_. The first page has its back button disabled, so the index does not fall below 0.
    goTo(page() == kGrid && document_.isVariable() ? kMargins : page() - 1);
}

void FormWizard::finish() {
    if (page() == kForm)
        openForm();
    else
        setUp();
}

// ---- What it does

void FormWizard::chooseFile() {
    // Starts in the folder of the open form; without one the folder is left empty and the file
    // dialog picks its own.
    const QString folder =
        document_.path().isEmpty() ? QString() : QFileInfo(document_.path()).path();
    const QString path =
        QFileDialog::getOpenFileName(this, QStringLiteral("フォームファイルを開く"), folder,
                                     QStringLiteral("ﾌｫｰﾑ(*.oxf);;すべて(*)"));
    // Empty when the user cancels, in which case the path entered before stays.
    if (path.isEmpty()) return;
    path_->setText(path);
    path_->setFocus();  // so that Enter goes on, and does not ask again
}

// The path comes from the text box or from the selected line of the recent list. With no line
// selected or an empty box it stays empty, and the wizard warns and remains open.
void FormWizard::openForm() {
    QString path;
    if (form_ == kFile)
        path = path_->text();
    else if (const QListWidgetItem* item = recent_->currentItem())
        path = item->text();
    if (path.isEmpty()) {
        warn(QStringLiteral("フォームを選択して下さい。"));
        return;
    }
    document_.openForm(path);
    accept();
}

// Stores everything in the document. Each axis is checked on its own so that the message can name
// the one missing, and a refusal by setUpPage() leaves the wizard open.
void FormWizard::setUp() {
    if (grid_[0] < 0) {
        warn(QStringLiteral("ｸﾞﾘｯﾄﾞの間隔(横)を選択して下さい。"));
        return;
    }
    if (grid_[1] < 0) {
        warn(QStringLiteral("ｸﾞﾘｯﾄﾞの間隔(縦)を選択して下さい。"));
        return;
    }
    // The settings count pitches from 1, so the option "5mm", number 1, is stored as 2. The
    // pitches are then derived from the stored numbers, which keeps the two in step.
    settings_.canvasGridIndexX = grid_[0] + 1;
    settings_.canvasGridIndexY = grid_[1] + 1;
    settings_.canvasGridPitch = {canvasGridPitch(settings_.canvasGridIndexX),
                                 canvasGridPitch(settings_.canvasGridIndexY)};
    // settings_ was copied from the document and would otherwise carry its old query along.
    settings_.query.clear();
    if (document_.isVariable()) document_.setZoom(100);
    document_.setFreeSize(setup_.freeSize);
    if (document_.setUpPage(settings_))
        accept();
    else
        warn(QStringLiteral("フォーム情報の設定に失敗しました。"));
}

}  // namespace

// Returns when the wizard is closed. atStart affects nothing but the check box on the first page.
void showFormWizard(Document& document, QWidget* parent, bool atStart) {
    FormWizard(document, parent, atStart).exec();
}

}  // namespace designer
