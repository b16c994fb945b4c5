/*
 * Lists the names of the reports and removes the chosen one once the user has confirmed. The list
 * is not touched by the removal itself: it is filled anew when the definitions signal a change.
 */
#include "designer/reports/delete_dialog.h"

#include <QListWidget>

namespace designer {
namespace {

constexpr char kMessageTitle[] = "帳票の削除";

}  // namespace

DeleteDialog::DeleteDialog(ReportSession& session, QWidget* parent)
    : Dialog(parent, "frmChohyoDel", QStringLiteral("帳票の削除")),
      session_(session),
      reports_(new QListWidget) {
    auto* const label = new QLabel(QStringLiteral("帳票名"));
    label->setBuddy(reports_);
    reports_->setObjectName("LstChouhyou");
    reports_->setMinimumWidth(reports_->fontMetrics().averageCharWidth() * 40);
    body()->addWidget(label);
    body()->addWidget(reports_);
    auto* const row = new QHBoxLayout;
    row->addStretch();
    row->addWidget(newButton("CommandDelete", u"削除", [this] { removeChosen(); }));
    row->addWidget(newButton("CommandEnd", u"終了", [this] { close(); }));
    addFooter(row);

    list();
    // Only now are there rows to choose from. list() has left none chosen, as the current row of
    // an empty list is -1.
    reports_->setCurrentRow(session.definitions().find(session.settings().name));
    connect(&session.definitions(), &ReportDefinitions::changed, this, &DeleteDialog::list);
}

void DeleteDialog::list() {
    // Has to be read before clear(), which drops the current row.
    const int row = reports_->currentRow();
    reports_->clear();
    reports_->addItems(session_.definitions().names());
    // The choice stays at its place: with the last of three removed, row 2 becomes row 1. An empty
    // list gives -1, which removeChosen() answers with a message.
    reports_->setCurrentRow(std::min(row, reports_->count() - 1));
}

void DeleteDialog::removeChosen() {
    Questions& questions = session_.document().questions();
    const int row = reports_->currentRow();
    if (row < 0) {
        questions.tell(Questions::Icon::kWarning, QStringLiteral("削除する帳票を選択して下さい。"),
                       kMessageTitle);
        return;
    }
    // The row counts in names() but is used in lines(), so both must keep the same order.
    const QString line = session_.definitions().lines().value(row);
    if (!questions.confirm(QStringLiteral("選択された登録内容を削除してもよろしいですか？"),
                           kMessageTitle))
        return;
    const BusyPointer busy(questions);
    session_.definitions().remove(line);
}

}  // namespace designer
