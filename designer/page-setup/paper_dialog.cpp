/*
 * Shows a modal dialog for a form's paper, margins, labels and query, and writes the result to the
 * document. The tabs share one working copy, setup_, while the query text is kept beside it in
 * query_. A changed tab hands a whole set-up to take, which stores it for the other tabs to show.
 * OK runs apply, which checks the copy against a fresh PageSettings before it sets anything in the
 * document.
 */
#include <QTabWidget>
#include <QVBoxLayout>

#include "designer/document/paper.h"
#include "designer/document/text_bytes.h"
#include "designer/page-setup/label_page.h"
#include "designer/page-setup/page_dialogs.h"
#include "designer/page-setup/paper_widgets.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/enter_order.h"

namespace designer {
namespace {

constexpr int kQueryBytes = 1024;

class PaperDialog : public Dialog {
  public:
    PaperDialog(Document& document, QWidget* parent, PaperTab first);

    bool wasEdited() const { return edited_ != Edited::kNothing; }

  private:
    // The kind of the latest edit, since a later one overwrites it. That is why kindsEdited_
    // exists as well: it stays set when values are edited after label kinds, so apply still saves
    // the kinds.
    enum class Edited { kNothing, kValues, kLabelKinds };

    QWidget* makePaperPage();
    QWidget* makeQueryPage();
    void take(const PageSetup& setup);
    bool apply() override;
    bool mayCancel() override;
    HelpTopic helpTopic() const override { return HelpTopic::kPaper; }

    Document& document_;
    PageSetup setup_;
    QString query_;
    Edited edited_ = Edited::kNothing;
    bool kindsEdited_ = false;
    // Stays null for a variable form. apply may use it behind kindsEdited_ because the signal of
    // this very page is what sets that flag.
    LabelPage* labels_ = nullptr;
    PaperLengths* lengths_ = nullptr;
};

PaperDialog::PaperDialog(Document& document, QWidget* parent, PaperTab first)
    : Dialog(parent, "PaperInfo", QStringLiteral("フォーム情報")),
      document_(document),
      setup_(shownSetup(document.pageSettings())),
      query_(document.pageSettings().query) {
    auto* tabs = new QTabWidget;
    tabs->setObjectName("tabPaper");
    tabs->addTab(makePaperPage(), QStringLiteral("用紙情報"));
    if (!document.isVariable()) {  // sections have neither labels nor queries
        labels_ = new LabelPage(document, LabelPage::Kinds::kRegistered);
        bind(
            labels_, [this] { return setup_; }, [this](const PageSetup& setup) { take(setup); });
        connect(labels_, &LabelPage::kindsEdited, this, [this] {
            edited_ = Edited::kLabelKinds;
            kindsEdited_ = true;
        });
        tabs->addTab(labels_, QStringLiteral("ﾗﾍﾞﾙ印刷"));
        tabs->addTab(makeQueryPage(), QStringLiteral("ｸｴﾘｰ"));
        // The paper tab was added first, so index 1 is the labels. A variable form has no such tab
        // and opens on its paper whatever was asked for.
        if (first == PaperTab::kLabels) tabs->setCurrentIndex(1);
    }
    body()->addWidget(tabs);
    addButtons({kOk, kCancel, kHelp});
    button(kOk)->setEnabled(document.canEdit());
    // Enter leads through sides and margins and ends on OK.
    std::vector<QWidget*> order = lengths_->boxes();
    order.push_back(button(kOk));
    leadEnter(order, Qt::TabFocusReason);
    refresh();
}

QWidget* PaperDialog::makePaperPage() {
    QStringList names;
    for (const FreeSize& size : freeSizes(document_.settings())) names += size.name;
    auto* choice = new PaperChoice(document_.settings(), "OptionPaperSize", names);
    lengths_ = new PaperLengths(document_.settings(), "OptionScale");
    const auto show = [this] { return setup_; };
    const auto taken = [this](const PageSetup& setup) { take(setup); };
    bind(choice, show, taken);
    bind(lengths_, show, taken);
    auto* page = new QWidget;
    auto* row = new QHBoxLayout(page);
    row->addWidget(choice);
    row->addWidget(lengths_);
    return page;
}

QWidget* PaperDialog::makeQueryPage() {
    auto* text = new ByteLimitedText("txtFormQuery", {kQueryBytes});
    text->setAccessibleName(QStringLiteral("ｸｴﾘｰ"));
    bind(
        text, [this] { return query_; },
        [this](const QString& query) {
            query_ = query;
            edited_ = Edited::kValues;
        });
    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    column->addWidget(new QLabel(QStringLiteral("ｸｴﾘｰ")));
    column->addWidget(text);
    return page;
}

// Takes the set-up whole, because choosing a paper in one widget can also change lengths that
// another one shows.
void PaperDialog::take(const PageSetup& setup) {
    setup_ = setup;
    edited_ = Edited::kValues;
}

bool PaperDialog::apply() {
    if (!wasEdited()) return true;
    const auto refuse = [this](const QString& why, const char* box = nullptr) {
        if (box) enterBox(box);
        document_.questions().tell(Questions::Icon::kWarning, why, windowTitle());
        return false;
    };
    // Starts from the document's present settings, so that whatever the dialog does not edit is
    // carried over unchanged.
    PageSettings page = document_.pageSettings();
    if (const QString wrong = setup_.readPaper(page, PageSetup::kLeastSide); !wrong.isEmpty())
        return refuse(wrong, "TextPaperSize(0)");
    if (!document_.isVariable()) {
        if (const QString wrong = setup_.readLabels(page); !wrong.isEmpty())
            return refuse(wrong, "txtLabelSize(0)");
        // Tabs become blanks before the trimming, so that those at the ends go too. The text is
        // then cut to the limit that the box has.
        page.query = leftBytes(trimBlanks(QString(query_).replace(u'\t', u' ')), kQueryBytes);
    }
    // Comes after the checks of paper and labels: a refused value returns earlier and leaves the
    // kinds unsaved.
    if (kindsEdited_ && !labels_->saveKinds()) return false;
    // Must precede setPageSettings, since it compares the new settings with those that the
    // document still has.
    if (document_.isVariable() && page != document_.pageSettings()) document_.setZoom(100);
    if (!document_.setPageSettings(page))
        return refuse(QStringLiteral("フォーム情報の設定に失敗しました。"));
    // Reached once the document has accepted the page, so a failed setting does not change the
    // registered size that it remembers.
    document_.setFreeSize(setup_.freeSize);
    return true;
}

bool PaperDialog::mayCancel() {
    return edited_ != Edited::kValues || confirmDiscard(document_.questions(), windowTitle());
}

}  // namespace

// The result tells of edits, not of OK: edited_ is never set back, so it is also true when the
// user changed something and then cancelled.
bool showPaperDialog(Document& document, QWidget* parent, PaperTab first) {
    PaperDialog dialog(document, parent, first);
    dialog.exec();
    return dialog.wasEdited();
}

}  // namespace designer
