/*
 * Edits an object's barcode in a tabbed dialog: general choices, sizes, and a page for each of
 * four two-dimensional codes. The constructor copies the document's record and the page builders
 * bind their controls to that copy, so the barcode in the document stays as it is until apply
 * passes the copy to storeFieldChoice. showState fits the pages and sliders to the chosen kind,
 * and the sample pictures are drawn from the same copy. For a changed barcode, apply checks the
 * choices, then the data, then has measureBarcode work out the size before it stores anything.
 */
#include <QFormLayout>
#include <QTabWidget>

#include "designer/document/text_bytes.h"
#include "designer/properties/field_choice.h"
#include "designer/properties/object_dialogs.h"
#include "designer/widgets/dialog.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/sample_painter.h"
#include "designer/widgets/value_controls.h"
#include "designer/widgets/value_slider.h"

namespace designer {
namespace {

constexpr char kMessageTitle[] = "バーコード";

// The values are page indexes in tabs_, so they have to follow the order of the addTab calls in
// the constructor. showState, refuse and settingsChosen all reach pages by these numbers.
enum Tab { kGeneral, kSize, kQr, kMicroQr, kPdf417, kMicroPdf417 };

struct Kind {
    BarcodeKind kind;
    const char16_t* caption;
};
// In rows of three.
constexpr int kKindColumns = 3;
// BarcodeKind::kMicro is left out here; generalPage adds it only for a record that already has it.
constexpr Kind kKinds[] = {
    {BarcodeKind::kJan13, u"JAN標準形"}, {BarcodeKind::kNw7, u"NW7"},
    {BarcodeKind::kQr, u"QR"},           {BarcodeKind::kJan8, u"JAN短縮形"},
    {BarcodeKind::kItf, u"ITF"},         {BarcodeKind::kMicroQr, u"ﾏｲｸﾛQR"},
    {BarcodeKind::kCode39, u"CODE39"},   {BarcodeKind::kCode128, u"CODE128"},
    {BarcodeKind::kPdf417, u"PDF417"},   {BarcodeKind::kCustomer, u"ｶｽﾀﾏﾊﾞｰｺｰﾄﾞ"},
    {BarcodeKind::kUpc, u"UPC"},         {BarcodeKind::kMicroPdf417, u"ﾏｲｸﾛPDF417"},
};

// The stored size is the position in this table plus one, because 0 means automatic: "1x11" is 1
// and "4x44" is 34. Reordering or inserting entries would change the meaning of sizes already
// stored in forms.
constexpr const char* kMicroPdfSizes[] = {
    "1x11", "1x14", "1x17", "1x20", "1x24", "1x28", "2x 8", "2x11", "2x14", "2x17", "2x20", "2x23",
    "2x26", "3x 6", "3x 8", "3x10", "3x12", "3x15", "3x20", "3x26", "3x32", "3x38", "3x44", "4x 4",
    "4x 6", "4x 8", "4x10", "4x12", "4x15", "4x20", "4x26", "4x32", "4x38", "4x44"};

constexpr int kDataBytes = 3000;  // a QR code holds up to 2953
constexpr ValueSlider::Label kTenths{u"ﾐﾘ", 0, 10, 1};
constexpr ValueSlider::Label kHundredths{u"ﾐﾘ", 0, 100, 2};
constexpr ValueSlider::Label kPercent{u"%"};

// The customer barcode gets 1 as the third value; other kinds get 10, like the fixed ranges of the
// other sliders in this dialog.
ValueSlider::Range sliderRange(WidthRange range, BarcodeKind kind) {
    return {range.least, range.most, kind == BarcodeKind::kCustomer ? 1 : 10};
}

// "自動" and the numbers from first to last.
ChoiceList* numberList(const char* name, int automatic, int first, int last) {
    // The automatic value has to lie outside first to last, or two entries would stand for the
    // same number. The callers use 0 for versions that start at 1, 8 for masks up to 7 and 9 for
    // error levels up to 8.
    auto* list = new ChoiceList(name);
    list->add(automatic, "自動");
    for (int number = first; number <= last; ++number) list->add(number, QString::number(number));
    return list;
}

// Kinds without a page of their own fall through to the size page. A new kind with its own page
// needs a case here as well as a Tab value, or showState would enable the wrong page for it.
Tab tabOf(BarcodeKind kind) {
    switch (kind) {
        case BarcodeKind::kQr:
            return kQr;
        case BarcodeKind::kMicroQr:
            return kMicroQr;
        case BarcodeKind::kPdf417:
            return kPdf417;
        case BarcodeKind::kMicroPdf417:
            return kMicroPdf417;
        default:
            return kSize;
    }
}

class BarcodeDialog : public Dialog {
  public:
    BarcodeDialog(Document& document, QWidget* parent);

  private:
    QWidget* generalPage();
    QWidget* sizePage();
    QWidget* qrPage(BarcodeInfo::Qr& qr, bool micro);
    QWidget* pdfPage();
    QWidget* microPdfPage();

    SampleView* sampleView();
    QImage sample(QSize size);

    void showState() override;
    bool apply() override;
    HelpTopic helpTopic() const override { return HelpTopic::kBarcode; }

    bool settingsChosen();
    void refuse(int tab, QWidget* where, const QString& message);

    Document& document_;
    // The working copy that the controls write to. Cancelling simply drops it.
    ObjectRecord record_;
    // Another name for the barcode inside record_, so a value written through it is part of what
    // apply stores.
    BarcodeInfo& barcode_ = record_.barcode;

    struct Widths {
        QGroupBox* frame;
        std::array<ValueSlider*, 4> sliders;
    };
    // Builds a frame of four sliders for the elements of values. The first width goes through
    // choose, which receives the whole barcode; the other three are written straight to their own
    // element.
    Widths widths(const char* frameName, const char* barName, const char* labelName,
                  std::array<int, 4>& values, void (*choose)(BarcodeInfo&, int));

    SamplePainter samples_;
    QTabWidget* tabs_;
    // This pointer and those below are filled in by generalPage and sizePage. showState uses them
    // without a null check, so both pages have to be built before the state is first shown.
    QWidget* data_ = nullptr;
    QWidget* checkDigit_ = nullptr;
    Widths bars_{};
    Widths spaces_{};
    QGroupBox* lengthFrame_ = nullptr;
    QGroupBox* gapFrame_ = nullptr;
};

BarcodeDialog::BarcodeDialog(Document& document, QWidget* parent)
    : Dialog(parent, "barForm", "ﾊﾞｰｺｰﾄﾞ"),
      document_(document),
      record_(document.record()),
      samples_(document, devicePixelRatioF()),
      tabs_(new QTabWidget) {
    tabs_->setObjectName("tabBar");
    body()->addWidget(tabs_);
    tabs_->addTab(generalPage(), "全体");
    tabs_->addTab(sizePage(), "ｻｲｽﾞ");
    tabs_->addTab(qrPage(barcode_.qr, false), "QR");
    tabs_->addTab(qrPage(barcode_.microQr, true), "ﾏｲｸﾛQR");
    tabs_->addTab(pdfPage(), "PDF417");
    tabs_->addTab(microPdfPage(), "ﾏｲｸﾛPDF417");
    addButtons({kOk, kCancel, kApply, kHelp});
    refresh();
}

QWidget* BarcodeDialog::generalPage() {
    auto* page = new QWidget;
    auto* grid = new QGridLayout(page);

    auto* data = new ByteLimitedText("TextBarcode", {kDataBytes});
    data->setFixedHeight(data->fontMetrics().lineSpacing() * 4);
    data->setAccessibleName("ｺｰﾄﾞ");
    data_ = data;
    bind(data, barcode_.data);
    auto* field = new FieldChoice(document_, "ｺｰﾄﾞ", data);
    bind(field, record_.field);
    grid->addWidget(field, 0, 0, 1, 2);

    auto* kinds = new PictureOptions("OptionBar", "ﾊﾞｰｺｰﾄﾞの種類", kKindColumns);
    for (const Kind& kind : kKinds)
        kinds->add(static_cast<int>(kind.kind), QString::fromUtf16(kind.caption));
    // A record that already has this kind when the dialog opens needs an option to show it. The
    // options are built once, so it stays on offer until the dialog closes, even after another
    // kind is picked.
    if (barcode_.kind == BarcodeKind::kMicro)
        kinds->add(static_cast<int>(BarcodeKind::kMicro), "ﾏｲｸﾛﾊﾞｰｺｰﾄﾞ");
    bind(
        kinds, [this] { return static_cast<int>(barcode_.kind); },
        [this](int kind) {
            // Picking the kind that is already set changes nothing; chooseBarcodeKind runs only on
            // a real change, so the present settings are kept.
            if (kind != static_cast<int>(barcode_.kind))
                chooseBarcodeKind(barcode_, static_cast<BarcodeKind>(kind));
        });
    grid->addWidget(kinds, 1, 0);

    auto* directions = new PictureOptions("OptionAngle", "向き");
    // The stored direction is the position of the caption, from 0 for left to right up to 3 for
    // bottom to top.
    int number = 0;
    for (const char* caption : {"左→右", "上→下", "右→左", "下→上"})
        directions->add(number++, caption);
    bind(directions, barcode_.direction);
    grid->addWidget(directions, 1, 1);

    auto* checkDigit = new CheckBox("CheckDigit", "ﾁｪｯｸﾃﾞｨｼﾞｯﾄ");
    // checkDigitOf is called again at each read and write instead of binding one variable, so the
    // box works on whatever flag it returns for the barcode at that moment.
    bind(
        checkDigit, [this] { return checkDigitOf(barcode_); },
        [this](int on) { checkDigitOf(barcode_) = on != 0; });
    checkDigit_ = checkDigit;
    grid->addWidget(checkDigit, 2, 0);
    return page;
}

SampleView* BarcodeDialog::sampleView() {
    // A new view is made on each call because every page that shows a sample needs its own widget.
    // They all draw through sample, from the same working copy.
    return newSample([this](QSize size) { return sample(size); });
}

// The code as it is chosen, white while it cannot be drawn.
QImage BarcodeDialog::sample(QSize size) {
    // Position and size are altered for drawing only, so this has to be a copy; record_ keeps its
    // own values.
    ObjectRecord shown = record_;
    shown.sx = shown.sy = 0;
    // A field that is not fixed has no text of its own to encode, so it is measured with empty
    // data, just as in apply.
    const QByteArray data = record_.field.fixed ? toBytes(barcode_.data) : QByteArray();
    QSize measured(record_.width, record_.height);
    // measured goes in with the stored size and comes out with the size of the code. A negative
    // result means failure, and the zero width and height set below then leave the picture white.
    const bool fits = measureBarcode(document_.handle(), barcode_, data, measured) >= 0;
    shown.width = fits ? measured.width() : 0;
    shown.height = fits ? measured.height() : 0;
    return samples_.fitted(shown, size);
}

BarcodeDialog::Widths BarcodeDialog::widths(const char* frameName, const char* barName,
                                            const char* labelName, std::array<int, 4>& values,
                                            void (*choose)(BarcodeInfo&, int)) {
    const char* captions[] = {"１", "２", "３", "４"};
    Widths result{new QGroupBox, {}};
    result.frame->setObjectName(frameName);
    auto* form = new QFormLayout(result.frame);
    for (int i = 0; i < 4; ++i) {
        // Object names count from 0 while captions count from １, so the slider named
        // HScrollBarWidth(0) is the one labelled １.
        const QByteArray suffix = '(' + QByteArray::number(i) + ')';
        auto* slider =
            new ValueSlider(barName + suffix, labelName + suffix, {10, 500, 10}, kHundredths);
        // Refers to an element inside record_, not to a local copy, so the bindings may go on
        // using it after this method returns.
        int& value = values[static_cast<std::size_t>(i)];
        if (i == 0)
            bind(
                slider, [&value] { return value; },
                [this, choose](int width) { choose(barcode_, width); });
        else
            bind(slider, value);
        slider->addTo(form, captions[i]);
        result.sliders[static_cast<std::size_t>(i)] = slider;
    }
    return result;
}

QWidget* BarcodeDialog::sizePage() {
    auto* page = new QWidget;
    auto* grid = new QGridLayout(page);
    const auto frame = [&](const char* name, ValueSlider* slider, int& value) {
        auto* box = new QGroupBox;
        box->setObjectName(name);
        (new QVBoxLayout(box))->addWidget(slider);
        bind(slider, value);
        return box;
    };
    // barcode_.height is one value behind three sliders: this one and those on the PDF417 and
    // micro PDF417 pages, which go up to 1000 instead of 500. A height set on one page is
    // therefore the height for the others too.
    lengthFrame_ =
        frame("frameBarLength",
              new ValueSlider("HScrollBarLength", "LabelBarLength", {30, 500, 10}, kTenths),
              barcode_.height);
    gapFrame_ =
        frame("frameCharGap", new ValueSlider("HScrollGap", "LabelGap", {0, 500, 10}, kHundredths),
              barcode_.charGap);
    bars_ = widths("frameBarWidth", "HScrollBarWidth", "LabelBarWidth", barcode_.barWidths,
                   chooseBarWidth);
    spaces_ = widths("frameSpaceWidth", "HScrollSpaceWidth", "LabelSpaceWidth",
                     barcode_.spaceWidths, chooseSpaceWidth);
    grid->addWidget(lengthFrame_, 0, 0);
    grid->addWidget(gapFrame_, 0, 1);
    grid->addWidget(bars_.frame, 1, 0);
    grid->addWidget(spaces_.frame, 1, 1);
    grid->addWidget(sampleView(), 2, 0, 1, 2);
    return page;
}

// Builds both QR pages, with micro choosing names and limits. The bindings keep the reference to
// qr after the return, so it has to be part of the dialog's own barcode and not a temporary.
QWidget* BarcodeDialog::qrPage(BarcodeInfo::Qr& qr, bool micro) {
    constexpr int kAutomaticMask = 8;
    auto* page = new QWidget;
    auto* layout = new QVBoxLayout(page);
    const auto named = [micro](const char* qrName, const char* microName) {
        return micro ? microName : qrName;
    };
    auto* levels =
        new PictureOptions(named("OptionQrLevel", "OptionMQrLevel"), "誤り訂正レベル", 4);
    // The index into the letters is the stored level: 0 is L and 3 is H. Micro QR stops at 2,
    // which is Q, and settingsChosen relies on H having no option there.
    for (int level = 0; level < (micro ? 3 : 4); ++level)
        levels->add(level, QString("LMQH"[level]));
    bind(levels, qr.level);
    layout->addWidget(levels);

    auto* form = new QFormLayout;
    layout->addLayout(form);
    auto* versions = numberList(named("cmbQrKataban", "cmbMQrKataban"), 0, 1, micro ? 4 : 40);
    bind(
        versions, [&qr] { return qr.version; },
        [&qr, micro](int version) {
            // Picking version 1 on the micro page can change two values at once: with level M
            // chosen, level goes from 1 back to 0.
            qr.version = version;
            if (micro && version == 1) qr.level = 0;  // the smallest one has no other
        });
    addRow(form, "型番", versions);
    auto* masks = numberList(named("cmbQrMask", "cmbMQrMask"), kAutomaticMask, 0, micro ? 3 : 7);
    bind(masks, qr.mask);
    addRow(form, "マスクNo", masks);

    auto* side = new QGroupBox("一辺の長さ");
    auto* size =
        new ValueSlider(named("HScrollQRSize", "HScrollMQRSize"),
                        named("LabelQRSize", "LabelMQRSize"), {micro ? 10 : 30, 1000, 10}, kTenths);
    bind(size, qr.size);
    (new QVBoxLayout(side))->addWidget(size);
    layout->addWidget(side);
    layout->addWidget(sampleView());
    return page;
}

QWidget* BarcodeDialog::pdfPage() {
    constexpr int kAutomaticLevel = 9;
    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    auto* form = new QFormLayout;
    column->addLayout(form);
    column->addWidget(sampleView());
    auto* levels = numberList("cmbPDFErrLevel", kAutomaticLevel, 0, 8);
    bind(levels, barcode_.pdfLevel);
    addRow(form, "誤り訂正ﾚﾍﾞﾙ", levels);
    // These lists have no automatic entry. A stored count outside first to last has no entry to
    // select, which is the case settingsChosen looks for.
    const auto counts = [&](const char* name, const QString& caption, int first, int last,
                            int& value) {
        auto* list = new ChoiceList(name);
        for (int i = first; i <= last; ++i) list->add(i, QString::number(i));
        bind(list, value);
        addRow(form, caption, list);
    };
    counts("cmbPDFCols", "列数", 1, 30, barcode_.pdfColumns);
    counts("cmbPDFRows", "行数", 3, 90, barcode_.pdfRows);
    auto* height = new ValueSlider("HScrollPDFHeight", "LabelPDFHeight", {30, 1000, 10}, kTenths);
    bind(height, barcode_.height);
    height->addTo(form, "高さ");
    auto* aspect = new ValueSlider("HScrollPDFAspect", "LabelPDFAspect", {10, 1000, 10}, kPercent);
    bind(aspect, barcode_.pdfAspect);
    aspect->addTo(form, "縦横比率 (横　/　縦）");
    return page;
}

QWidget* BarcodeDialog::microPdfPage() {
    auto* page = new QWidget;
    auto* column = new QVBoxLayout(page);
    auto* form = new QFormLayout;
    column->addLayout(form);
    column->addWidget(sampleView());
    auto* sizes = new ChoiceList("cmbMPDFColRows");
    sizes->add(0, "自動");
    // count() is read before the entry is added. With the automatic entry already in place it
    // gives 1 for the first size, so that entry has to be added first.
    for (const char* size : kMicroPdfSizes) sizes->add(sizes->count(), size);
    bind(sizes, barcode_.microPdfSize);
    addRow(form, "サイズ(列数 x 行数)", sizes);
    auto* height = new ValueSlider("HScrollMPDFHeight", "LabelMPDFHeight", {30, 1000, 10}, kTenths);
    bind(height, barcode_.height);
    height->addTo(form, "高さ");
    auto* aspect =
        new ValueSlider("HScrollMPDFAspect", "LabelMPDFAspect", {10, 1000, 10}, kPercent);
    bind(aspect, barcode_.microPdfAspect);
    aspect->addTo(form, "縦横比率 (横　/　縦）");
    return page;
}

void BarcodeDialog::showState() {
    const BarcodeKind kind = barcode_.kind;
    const bool customer = kind == BarcodeKind::kCustomer;
    const bool hasBars = kind != BarcodeKind::kMicro;
    const int own = tabOf(kind);
    // Starts at kSize, so the general page is not touched and stays reachable for changing the
    // kind. Of the remaining pages exactly one is enabled, the one tabOf gives.
    for (int tab = kSize; tab <= kMicroPdf417; ++tab) tabs_->setTabEnabled(tab, tab == own);
    // The check digit is open to one-dimensional kinds other than kMicro, which has no bar widths
    // to set here either.
    checkDigit_->setEnabled(!isTwoDimensional(kind) && hasBars);
    setNotice(
        kind == BarcodeKind::kCode128
            ? QStringLiteral("CODE128のｺｰﾄﾞは番号で入力します。例: 104,36,13,18 (104は開始番号)")
            : QString());

    // The customer barcode has lengths of its own in the place of the bars' widths.
    lengthFrame_->setTitle(customer ? QString() : "ﾊﾞｰの長さ");
    gapFrame_->setTitle(customer ? QString() : "ｷｬﾗｸﾀ間ｷﾞｬｯﾌﾟ");
    bars_.frame->setTitle(customer ? "ﾛﾝｸﾞﾊﾞｰ/ﾀｲﾐﾝｸﾞﾊﾞｰの長さ" : "ﾊﾞｰの幅(細い順)");
    spaces_.frame->setTitle(customer ? "バー/スペースの幅" : "ｽﾍﾟｰｽの幅(細い順)");
    lengthFrame_->setEnabled(!customer);
    gapFrame_->setEnabled(hasCharGap(kind));
    for (int i = 0; i < 4; ++i) {
        const auto place = static_cast<std::size_t>(i);
        // Kinds with bars use the first two widths, and the third and fourth only if hasFourWidths
        // says so. For kMicro all eight sliders are disabled.
        const bool used = hasBars && (i < 2 || hasFourWidths(kind));
        bars_.sliders[place]->setEnabled(used);
        // barRange and spaceRange number the widths from 1, the arrays from 0, hence i + 1.
        bars_.sliders[place]->setRange(sliderRange(barRange(kind, i + 1), kind));
        spaces_.sliders[place]->setEnabled(used);
        spaces_.sliders[place]->setRange(sliderRange(spaceRange(kind, i + 1), kind));
    }
}

void BarcodeDialog::refuse(int tab, QWidget* where, const QString& message) {
    document_.questions().tell(Questions::Icon::kWarning, message, kMessageTitle);
    // Without a widget to point at, the message is all there is and the current page stays.
    // Otherwise the page comes to the front first, so that the focus lands on something the user
    // can see.
    if (!where) return;
    tabs_->setCurrentIndex(tab);
    where->setFocus();
}

// Old forms may have values that no list offers.
bool BarcodeDialog::settingsChosen() {
    const int tab = tabOf(barcode_.kind);
    const struct {
        const char* list;
        const char* message;
    } lists[] = {{"cmbQrKataban", "型番を選択して下さい。"},
                 {"cmbMQrKataban", "型番を選択して下さい。"},
                 {"cmbQrMask", "マスクNoを選択して下さい。"},
                 {"cmbMQrMask", "マスクNoを選択して下さい。"},
                 {"cmbPDFErrLevel", "誤り訂正レベルを選択して下さい。"},
                 {"cmbPDFCols", "列数を選択して下さい。"},
                 {"cmbPDFRows", "行数を選択して下さい。"},
                 {"cmbMPDFColRows", "サイズを選択して下さい。"}};
    // Only the page of the chosen kind is searched. Names that belong to other pages are not found
    // and are skipped: for QR just cmbQrKataban and cmbQrMask are checked, and on the size page
    // none.
    for (const auto& [name, message] : lists)
        if (auto* list = tabs_->widget(tab)->findChild<ChoiceList*>(name);
            list && list->currentIndex() < 0) {
            refuse(tab, list, message);
            return false;
        }
    if (tab != kQr && tab != kMicroQr) return true;
    auto* levels = tabs_->widget(tab)->findChild<PictureOptions*>();
    const int level = (tab == kQr ? barcode_.qr : barcode_.microQr).level;
    // A level without an option cannot be shown as chosen. Micro QR with level 3 is an example,
    // since that page offers 0 to 2; the focus then goes to the first option.
    if (levels->option(level)) return true;
    refuse(tab, levels->option(0), "誤り訂正レベルを選択して下さい。");
    return false;
}

bool BarcodeDialog::apply() {
    const ObjectRecord& now = document_.record();
    // With barcode and fixed flag unchanged, the checks and the measuring are skipped. An old form
    // with a value that no list offers can thus still have its field settings stored.
    if (barcode_ != now.barcode || record_.field.fixed != now.field.fixed) {
        if (!settingsChosen()) return false;
        // Only edited data is trimmed, so untouched text keeps its blanks. Trimming comes before
        // the empty check, so a code of a single blank is refused as missing.
        if (barcode_.data != now.barcode.data)
            barcode_.data = trimBlanks(trimBreaks(barcode_.data));
        QByteArray data;
        if (record_.field.fixed) {
            data = toBytes(barcode_.data);
            if (data.isEmpty()) {
                refuse(kGeneral, data_, "出力コードを指定して下さい。");
                return false;
            }
        }
        // Measured into a local size, so that record_ takes the new width and height only once the
        // code has proved drawable.
        QSize size(record_.width, record_.height);
        if (measureBarcode(document_.handle(), barcode_, data, size) < 0) {
            refuse(kGeneral, nullptr, "バーコードエラー");
            return false;
        }
        record_.width = size.width();
        record_.height = size.height();
    }
    return storeFieldChoice(document_, record_,
                            {"バーコード情報の更新に失敗しました。", kMessageTitle});
}

}  // namespace

void showBarcodeDialog(Document& document, QWidget* parent) {
    BarcodeDialog(document, parent).exec();
}

}  // namespace designer
