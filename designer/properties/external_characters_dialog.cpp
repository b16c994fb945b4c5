/*
 * Makes a file of user-defined characters and shows the characters that such a file holds. The
 * path typed or chosen in path_ is the input: list() reads the codes of that file into codes_ and
 * list_, and draw() paints the one of the current row on surface_. choose() and create() call
 * list() again after they have changed the path or the file. Reading, drawing and writing the
 * characters is left to the bly functions.
 */
#include <QFileDialog>
#include <QListWidget>
#include <vector>

#include "designer/document/setting_keys.h"
#include "designer/properties/form_tools.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/surface.h"
#include "include/oxedit101.h"
#include "platform/files.h"

namespace designer {
namespace {

constexpr QSize kPictureSize(125, 121);
constexpr int kPathBytes = 256;

class ExternalCharactersDialog : public Dialog {
  public:
    ExternalCharactersDialog(Document& document, QWidget* parent);

  private:
    HelpTopic helpTopic() const override { return HelpTopic::kExternalCharacters; }
    QByteArray path() const { return path_->text().toUtf8(); }
    void choose();
    void create();
    void list();
    void draw();

    Document& document_;
    Surface surface_;
    // Row n of list_ shows codes_[n]; list() fills both together.
    std::vector<std::uint16_t> codes_;
    ByteLimitedEdit* path_;
    QListWidget* list_;
    QLabel* picture_;
    QLabel* count_;
};

ExternalCharactersDialog::ExternalCharactersDialog(Document& document, QWidget* parent)
    : Dialog(parent, "frmGaiji", "外字ファイルの作成"),
      document_(document),
      path_(new ByteLimitedEdit("txtGaijiFileName", {kPathBytes})),
      list_(new QListWidget),
      picture_(new QLabel),
      count_(new QLabel) {
    const auto addButton = [&](QBoxLayout* row, const char* name, const char* caption,
                               void (ExternalCharactersDialog::*action)()) {
        auto* button = new QPushButton(caption);
        button->setObjectName(name);
        // Push buttons in a dialog are auto-default, so Enter in the path field would otherwise
        // press one of them.
        button->setAutoDefault(false);
        connect(button, &QPushButton::clicked, this, action);
        row->addWidget(button);
        return button;
    };
    auto* file = new QHBoxLayout;
    body()->addLayout(file);
    file->addWidget(new QLabel("外字ﾌｧｲﾙ名"));
    path_->setAccessibleName("外字ﾌｧｲﾙ名");
    path_->setText(document.settings().get(keys::kGaijiFileName));
    file->addWidget(path_, 1);
    QPushButton* more = addButton(file, "CommandFileName", "…", &ExternalCharactersDialog::choose);
    more->setFixedWidth(more->sizeHint().height() * 3 / 2);
    addButton(file, "CommandCreate", "外字ファイルの作成", &ExternalCharactersDialog::create);

    auto* line = new QFrame;
    line->setFrameStyle(QFrame::HLine | QFrame::Sunken);
    body()->addWidget(line);
    body()->addWidget(new QLabel(
        "外字イメージの表示   ※外字コードをクリックすると、外字のイメージが表示されます"));

    auto* grid = new QGridLayout;
    body()->addLayout(grid);
    grid->addWidget(new QLabel("外字コード"), 0, 0, Qt::AlignHCenter);
    grid->addWidget(new QLabel("外字イメージ"), 0, 1, Qt::AlignHCenter);
    grid->addWidget(new QLabel("登録数"), 0, 2, Qt::AlignHCenter);
    list_->setObjectName("lstGaijiCode");
    list_->setFixedHeight(kPictureSize.height() + 4);
    picture_->setObjectName("pictGaijiImage");
    picture_->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
    count_->setObjectName("lblGaijiTourokuSu");
    grid->addWidget(list_, 1, 0);
    grid->addWidget(picture_, 1, 1, Qt::AlignTop);
    grid->addWidget(count_, 1, 2, Qt::AlignTop | Qt::AlignHCenter);
    connect(list_, &QListWidget::currentRowChanged, this, &ExternalCharactersDialog::draw);
    addButtons({kCancel});
    button(kCancel)->setText("終了");
    // The surface needs its size before list(), which draws at once.
    surface_.fit(kPictureSize, devicePixelRatioF());
    list();
}

// A file to look at, or the name of one to be made.
void ExternalCharactersDialog::choose() {
    // A save dialog, since it accepts names that do not exist yet. It does not ask about existing
    // files, because choosing one to look at writes nothing. Cancelling gives an empty path and
    // changes nothing.
    const QString path = QFileDialog::getSaveFileName(
        this, "外字ファイルの選択", document_.settings().get(keys::kGaijiFileName), {}, nullptr,
        QFileDialog::DontConfirmOverwrite);
    if (path.isEmpty()) return;
    path_->setText(path);
    document_.settings().set(keys::kGaijiFileName, path);
    list();
}

void ExternalCharactersDialog::create() {
    // An existing file whose count is 0 or negative needs the user's consent; one with 5
    // characters is replaced without a question.
    Questions& questions = document_.questions();
    // Only a file of another kind is asked about.
    if (platform::fileExists(path_->text().toStdString()) && blyGetGaijiNum(path()) <= 0 &&
        !confirmOverwrite(questions, path_->text()))
        return;
    // The result is the number of characters, 0 for none or a negative error code. Only after a
    // positive one is the path remembered and the file listed.
    const std::int32_t made = blyMakeGaijiFile(surface_.dc(), path());
    const auto tell = [&](const QString& message) {
        questions.tell(Questions::Icon::kNone, message);
    };
    if (made == 0) return tell("外字が登録されていません。");
    if (made < 0) return tell(QStringLiteral("外字ファイル作成エラー %1").arg(made));
    tell(QStringLiteral("外字ファイルを作成しました。外字の登録数は %1 個です。").arg(made));
    document_.settings().set(keys::kGaijiFileName, path_->text());
    list();
}

void ExternalCharactersDialog::list() {
    list_->clear();
    const std::int32_t count = path().isEmpty() ? 0 : blyGetGaijiNum(path());
    // A negative count becomes an empty list instead of wrapping to a huge size. The buffer must
    // have its full length before blyGetGaijiList() writes into it.
    codes_.assign(static_cast<std::size_t>(std::max(count, 0)), 0);
    if (!codes_.empty()) blyGetGaijiList(path(), codes_.data());
    // Four hex digits: 0xE000 is shown as E000, 0xA1 as 00A1.
    for (const std::uint16_t code : codes_)
        list_->addItem(QStringLiteral("%1").arg(code, 4, 16, QChar('0')).toUpper());
    count_->setText(path().isEmpty() ? QString() : QString::number(codes_.size()));
    list_->setCurrentRow(codes_.empty() ? -1 : 0);
    // With an empty list the row stays -1 and currentRowChanged may be silent, so this call is
    // what clears the old picture.
    draw();
}

void ExternalCharactersDialog::draw() {
    const int row = list_->currentRow();
    // White comes first, so that the picture is blank without a current row.
    surface_.fill(Qt::white);
    if (row >= 0 && row < static_cast<int>(codes_.size()))
        blyDrawGaiji(surface_.dc(), surface_.pixels().width(), surface_.pixels().height(), path(),
                     codes_[static_cast<std::size_t>(row)]);
    picture_->setPixmap(QPixmap::fromImage(surface_.image()));
}

}  // namespace

void showExternalCharacters(Document& document, QWidget* parent) {
    ExternalCharactersDialog(document, parent).exec();
}

}  // namespace designer
