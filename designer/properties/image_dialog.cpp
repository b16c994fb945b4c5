/*
 * Shows and stores the settings of an image object: a field or a fixed file, its resolution and
 * its background. The boxes are bound to a copy of the document's record, and apply() alone writes
 * that copy back. For a fixed picture that is new or changed, apply() first has readSize() find
 * and measure the file, then works out the frame from pixels and dpi. A refused file stops it
 * before anything is stored, and the dialog stays open.
 */
#include <QFileDialog>
#include <QPushButton>
#include <cmath>

#include "designer-engine/picture_size.h"
#include "designer/document/setting_keys.h"
#include "designer/document/text_bytes.h"
#include "designer/document/units.h"
#include "designer/properties/field_choice.h"
#include "designer/properties/object_dialogs.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/value_slider.h"
#include "engine/form/file_lookup.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "イメージ";

constexpr int kTransparent = 1;
constexpr int kOpaque = 2;
// Offered when the record has a dpi of 0, which stands for a picture that fills its frame.
constexpr int kFirstDpi = 300;
// Counted in bytes and not in characters, for typed and chosen paths alike.
constexpr int kPathBytes = 256;

// The file dialog starts with the first entry. Extensions are listed in both cases because file
// names can be matched by case.
constexpr char kFilters[] =
    "すべてのｲﾒｰｼﾞ (*.bmp *.BMP *.dib *.DIB *.emf *.EMF *.jpg *.jpeg *.JPG *.JPEG *.png *.PNG "
    "*.tif *.tiff *.TIF *.TIFF);;"
    "BMP - Windowsﾋﾞｯﾄﾏｯﾌﾟ (*.bmp *.BMP);;DIB - Windows DIB (*.dib *.DIB);;"
    "EMF - 拡張ﾒﾀﾌｧｲﾙ (*.emf *.EMF);;JPEG (*.jpg *.jpeg *.JPG *.JPEG);;"
    "PNG - ﾎﾟｰﾀﾌﾞﾙﾈｯﾄﾜｰｸｸﾞﾗﾌｨｯｸｽ (*.png *.PNG);;"
    "TIF - Tagged Image File Format (*.tif *.tiff *.TIF *.TIFF);;すべて (*)";

class ImageDialog : public Dialog {
  public:
    ImageDialog(Document& document, QWidget* parent);

  private:
    void showState() override { resolution_->setEnabled(image_.dpi != 0); }
    bool apply() override;
    HelpTopic helpTopic() const override { return HelpTopic::kImage; }

    QWidget* fileRow();
    void chooseFile();
    // The file as the form will find it: in the folder of pictures first.
    QString pictureFile() const;
    bool readSize(QSize& pixels);
    // Returns false in each case, so that a check can end with "return refuse(...)".
    bool refuse(const QString& message);

    Document& document_;
    // The working copy: Cancel simply drops it.
    ObjectRecord record_;
    // Must stay below record_, which it refers into, and above chosenDpi_, which is initialised
    // from it.
    ImageInfo& image_ = record_.image;
    int chosenDpi_;  // which comes back when the picture no longer fills the frame
    ByteLimitedEdit* path_ = nullptr;
    ValueSlider* resolution_ = nullptr;
};

ImageDialog::ImageDialog(Document& document, QWidget* parent)
    : Dialog(parent, "ImageForm", "イメージ"),
      document_(document),
      record_(document.record()),
      chosenDpi_(image_.dpi != 0 ? image_.dpi : kFirstDpi) {
    auto* field = new FieldChoice(document, "ｲﾒｰｼﾞﾌｧｲﾙ名", fileRow());
    bind(field, record_.field);
    body()->addWidget(field);

    auto* row = new QHBoxLayout;
    body()->addLayout(row);
    auto* size = new PictureOptions("OptionDpi", "表示サイズ");
    size->add(0, "枠指定");
    size->add(1, "DPI指定");
    // Choosing the frame sets dpi to 0 but leaves chosenDpi_ alone: after 250 dpi, going to the
    // frame and back gives 250 again.
    bind(
        size, [this] { return image_.dpi != 0; },
        [this](int byDpi) { image_.dpi = byDpi ? chosenDpi_ : 0; });
    resolution_ = new ValueSlider("HScrollDpi", "LabelDpi", {10, 1200, 10}, {u"dpi"});
    // Shows chosenDpi_ and not image_.dpi, which is 0 while the picture fills the frame and lies
    // below the slider's range.
    bind(
        resolution_, [this] { return chosenDpi_; },
        [this](int dpi) { image_.dpi = chosenDpi_ = dpi; });
    // The cast is unchecked and relies on PictureOptions having a QGridLayout. The slider goes
    // beside the second choice, the one by DPI.
    static_cast<QGridLayout*>(size->layout())->addWidget(resolution_, 1, 1);
    row->addWidget(size, 1);

    auto* back = new PictureOptions("OptionBackMode", "背景");
    back->add(0, "透過");
    back->add(1, "非透過");
    // A stored mode other than kTransparent shows as opaque, and it keeps its value until a choice
    // is made here.
    bind(
        back, [this] { return image_.backMode != kTransparent; },
        [this](int opaque) { image_.backMode = opaque ? kOpaque : kTransparent; });
    row->addWidget(back);

    addButtons({kOk, kCancel, kApply, kHelp});
    // Comes last because showState() uses resolution_ without a check.
    refresh();
}

QWidget* ImageDialog::fileRow() {
    auto* row = new QWidget;
    auto* layout = new QHBoxLayout(row);
    layout->setContentsMargins({});
    path_ = new ByteLimitedEdit("TextImageFileName", {kPathBytes});
    path_->setAccessibleName("ｲﾒｰｼﾞﾌｧｲﾙ名");
    path_->setMinimumWidth(path_->fontMetrics().averageCharWidth() * 50);
    bind(path_, image_.fileName);
    layout->addWidget(path_, 1);
    auto* choose = new QPushButton("…");
    choose->setObjectName("CommandFileName");
    // Otherwise QDialog could make this button the default one, and Enter would open the file
    // dialog in place of OK.
    choose->setAutoDefault(false);
    choose->setFixedWidth(choose->sizeHint().height() * 3 / 2);
    connect(choose, &QPushButton::clicked, this, &ImageDialog::chooseFile);
    layout->addWidget(choose);
    return row;
}

void ImageDialog::chooseFile() {
    const QString now = pictureFile();
    // Starts at the present picture, or in the folder from the settings when no name is given.
    // Cancelling returns an empty path and changes nothing.
    const QString path = QFileDialog::getOpenFileName(
        this, "イメージファイルの選択",
        now.isEmpty() ? document_.settings().get(keys::kImageDir) : now, kFilters);
    if (path.isEmpty()) return;
    // Checked before the path is stored, so a refused choice leaves the earlier name in place.
    if (!fitsCodePage(path) || byteLength(path) > kPathBytes) {
        refuse("ファイル " + path + " が読み込めません。");
        return;
    }
    image_.fileName = path;
    path_->setFocus();  // so that Enter goes on, and does not ask again
    refresh();
}

// With the name p.png, the file of that name in the folder of pictures wins if it exists.
// Otherwise the trimmed name is returned as it is, without a check that such a file exists, so
// callers must test for it.
QString ImageDialog::pictureFile() const {
    const QString name = trimBlanks(image_.fileName);
    const QString folder = document_.settings().pictureFolder();
    if (name.isEmpty() || folder.isEmpty()) return name;
    const QString there =
        QString::fromStdString(ox::fileInFolder(folder.toStdString(), name.toStdString()));
    return QFileInfo::exists(there) ? there : name;
}

bool ImageDialog::refuse(const QString& message) {
    enterBox("TextImageFileName");
    document_.questions().tell(Questions::Icon::kWarning, message, kMessageTitle);
    return false;
}

bool ImageDialog::readSize(QSize& pixels) {
    constexpr std::int32_t kUnreadable = -2;  // or missing, -1
    constexpr std::int32_t kUnsupported = -5;
    if (trimBlanks(image_.fileName).isEmpty()) return refuse("ファイルを指定して下さい。");
    const QString path = pictureFile();
    // Messages give the name as entered, not the path where the file was looked for.
    const QString file = "ファイル " + image_.fileName;
    std::int32_t width = 0;
    std::int32_t height = 0;
    // isFile() also turns away folders, which then count as unreadable.
    const std::int32_t result = QFileInfo(path).isFile()
                                    ? ox::drawablePictureSize(path.toStdString(), width, height)
                                    : kUnreadable;
    // The order matters: -5 also lies below -2 and would otherwise be reported as an invalid
    // picture. What remains below zero, -1 and -2, means that the file could not be read.
    if (result == kUnsupported) return refuse(file + " は、未対応のイメージ形式です。");
    if (result < kUnreadable) return refuse(file + " は、有効なイメージ形式ではありません。");
    if (result < 0) return refuse(file + " が読み込めません。");
    pixels = {width, height};
    return true;
}

bool ImageDialog::apply() {
    const ObjectRecord& now = document_.record();
    // A fixed picture that is already stored and unchanged is not read again, so it can be applied
    // though its file is gone, and a frame resized by hand keeps its size. Pictures from a field
    // are not looked up at all.
    if (record_.field.fixed && (image_ != now.image || !now.field.fixed)) {
        // Blanks are cut from a new name only, so changing just the dpi or the background leaves
        // an old name as it was.
        if (image_.fileName != now.image.fileName) image_.fileName = trimBlanks(image_.fileName);
        QSize pixels;
        if (!readSize(pixels)) return false;
        // Metafiles have no pixels and keep their frame.
        if (image_.dpi > 0 && !pixels.isEmpty()) {
            const auto twips = [this](int length) {
                // 600 pixels at 300 dpi are 600 * 1440 / 300 = 2880 twips. Halves go to the even
                // number in the usual rounding mode: 3 pixels at 960 dpi are 4.5 twips and become
                // 4.
                return static_cast<int>(
                    std::nearbyint(static_cast<double>(length) * kTwipsPerInch / image_.dpi));
            };
            record_.width = twips(pixels.width());
            record_.height = twips(pixels.height());
        }
    }
    return storeFieldChoice(document_, record_);
}

}  // namespace

void showImageDialog(Document& document, QWidget* parent) {
    // exec() returns when the dialog is closed, so document has to outlive just this call.
    ImageDialog(document, parent).exec();
}

}  // namespace designer
