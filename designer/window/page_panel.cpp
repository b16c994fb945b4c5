/*
 * Keeps a tree of pages in step with the document, in both directions. Signals of the document
 * rebuild the tree through refill() or move its current row through select(); a row that the user
 * chooses goes back as turnPage() or, while a report is printed, as dataPageWanted(). The page
 * number stored on an item joins the two sides. Changes made from code block the tree's signals,
 * or they would pass for the user's choice. While a report is printed refill() leaves the tree
 * empty, and showDataPages() fills it.
 */
#include "designer/window/page_panel.h"

#include <QHeaderView>
#include <QShortcut>
#include <QSignalBlocker>
#include <QVBoxLayout>

#include "designer/widgets/icons.h"

namespace designer {
namespace {

// Pages count from 1. The form's own item stores nothing and reads as 0, which the handlers below
// pass over.
constexpr int kPageRole = Qt::UserRole;

QTreeWidgetItem* addPage(QTreeWidgetItem* parent, const QString& text, int page) {
    auto* const item = new QTreeWidgetItem(parent, {text});
    item->setData(0, kPageRole, page);
    item->setIcon(0, themedIcon("page"));
    return item;
}

}  // namespace

PagePanel::PagePanel(Document& document)
    : document_(document),
      head_(new PanelHead(QStringLiteral(" ﾍﾟｰｼﾞ"), "lblPageTitle", "btnPageEnd")),
      tree_(new QTreeWidget) {
    setObjectName("SSPanelPage");
    tree_->setObjectName("TreeView1");
    tree_->setAccessibleName(QStringLiteral("ﾍﾟｰｼﾞ"));
    tree_->header()->hide();
    // A double click asks for the key dialog and must not fold the tree as well.
    tree_->setExpandsOnDoubleClick(false);
    tree_->setUniformRowHeights(true);
    auto* const all = new QVBoxLayout(this);
    all->setContentsMargins({});
    all->setSpacing(2);
    all->addWidget(head_);
    all->addWidget(tree_, 1);

    connect(head_, &PanelHead::closeWanted, this, &PagePanel::closeWanted);
    head_->follow(tree_);
    connect(tree_, &QTreeWidget::currentItemChanged, this, [this](QTreeWidgetItem* item) {
        const int page = item ? item->data(0, kPageRole).toInt() : 0;
        if (page == 0) return;
        // If the document refuses to turn, the tree has already moved, so select() takes it back
        // to the page that is still open.
        if (document_.mode() == Mode::kReportPrinting)
            Q_EMIT dataPageWanted(page);
        else if (!document_.turnPage(page))
            select(document_.page());
    });
    connect(tree_, &QTreeWidget::itemDoubleClicked, this, [this](QTreeWidgetItem* item) {
        if (item->data(0, kPageRole).toInt() > 0 && document_.mode() != Mode::kReportPrinting &&
            !document_.isReadOnly())
            Q_EMIT keyDialogWanted();
    });
    // Sends the tree's own signal, so Enter passes the same conditions as a double click. It works
    // only while the tree itself has the focus.
    new QShortcut(
        Qt::Key_Return, tree_,
        [this] {
            if (tree_->currentItem()) Q_EMIT tree_->itemDoubleClicked(tree_->currentItem(), 0);
        },
        Qt::WidgetShortcut);

    connect(&document, &Document::formReplaced, this, &PagePanel::refill);
    connect(&document, &Document::pagesChanged, this, &PagePanel::refill);
    connect(&document, &Document::modeChanged, this, &PagePanel::refill);
    connect(&document, &Document::fileInfoChanged, this, &PagePanel::refill);
    connect(&document, &Document::pageChanged, this, &PagePanel::select);
    refill();
}

QTreeWidgetItem* PagePanel::addForm() {
    auto* const form = new QTreeWidgetItem(tree_, {document_.fileInfo().title});
    form->setIcon(0, themedIcon("form"));
    return form;
}

void PagePanel::refill() {
    const QSignalBlocker quiet(tree_);
    head_->setTitle(document_.isVariable() ? QStringLiteral(" ｾｸｼｮﾝ") : QStringLiteral(" ﾍﾟｰｼﾞ"));
    tree_->clear();
    if (document_.mode() == Mode::kReportPrinting) return;
    QTreeWidgetItem* const root = addForm();
    const QStringList keys = document_.pageKeys();
    // A page without a key shows its number: an empty key followed by "A" gives "1" and "A".
    for (int page = 1; page <= keys.size(); ++page)
        addPage(root, keys[page - 1].isEmpty() ? QString::number(page) : keys[page - 1], page);
    tree_->expandAll();
    select(document_.page());
}

void PagePanel::showDataPages(const QStringList& records, int labelsOfPage) {
    const QSignalBlocker quiet(tree_);
    tree_->clear();
    QTreeWidgetItem* const root = addForm();
    // Without label sheets this stays the root, and the records hang directly below it.
    QTreeWidgetItem* sheet = root;
    for (int record = 0; record < records.size(); ++record) {
        // With 12 labels to a sheet, record 11 is on page 1, and record 12 opens page 2 with a new
        // sheet item; without labels, record 11 is page 12.
        const int page = labelsOfPage > 0 ? record / labelsOfPage + 1 : record + 1;
        if (labelsOfPage > 0 && record % labelsOfPage == 0)
            sheet = addPage(root, QStringLiteral("%1ﾍﾟｰｼﾞ").arg(page), page);
        addPage(sheet, records[record], page);
    }
    tree_->expandAll();
}

void PagePanel::selectDataPage(int page) {
    if (document_.mode() != Mode::kReportPrinting) return;
    const QSignalBlocker quiet(tree_);
    const QTreeWidgetItem* const root = tree_->topLevelItem(0);
    if (!root) return;
    // Holds for both shapes of the tree, since the root's children are either sheets or records,
    // one for each page. Outside the range child() gives null, and then no item stays current.
    QTreeWidgetItem* const sheet = root->child(page - 1);
    // A label that was chosen stays so: keys go on from there.
    if (const QTreeWidgetItem* const label = tree_->currentItem();
        !label || !sheet || label->parent() != sheet)
        tree_->setCurrentItem(sheet);
}

void PagePanel::select(int page) {
    const QSignalBlocker quiet(tree_);
    const QTreeWidgetItem* const root = tree_->topLevelItem(0);
    // While a report is printed the tree shows data, and the form's page number means nothing
    // there.
    if (!root || document_.mode() == Mode::kReportPrinting) return;
    if (QTreeWidgetItem* const item = root->child(page - 1)) {
        tree_->setCurrentItem(item);
        tree_->scrollToItem(item);
    }
}

}  // namespace designer
