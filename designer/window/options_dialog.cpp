/*
 * Edits the designer's options on a private copy. The constructor reads the copy from the
 * document's settings, the pages bind their boxes to its fields, and refresh() follows when the
 * last box is bound. Nothing reaches the settings before apply() has checked the work folder, the
 * era and the user's own paper sizes; it then stores the copy, has the document keep it and
 * refreshes the view.
 */
#include "designer/window/options_dialog.h"

#include "designer/document/page_setup.h"
#include "designer/document/setting_keys.h"
#include "designer/document/work_files.h"
#include "designer/widgets/byte_limited_edit.h"
#include "designer/widgets/colour_button.h"
#include "designer/widgets/path_box.h"
#include "designer/widgets/picture_options.h"
#include "designer/widgets/value_controls.h"

namespace designer {

OptionsDialog::OptionsDialog(Document& document, QWidget* parent)
    : Dialog(parent, "optionForm", QStringLiteral("環境設定")),
      document_(document),
      options_(readOptions(document.settings())),
      pages_(new QTabWidget) {
    body()->addWidget(pages_);
    addFiles();
    addView();
    addOutput();
    addPapers();
    addButtons({kOk, kCancel});
    refresh();
}

QFormLayout* OptionsDialog::addPage(const QString& caption) {
    auto* const page = new QWidget;
    // The number is taken before the tab is added, so the pages count from OptionPage(0) to
    // OptionPage(4) in the order of the constructor's calls.
    page->setObjectName(QStringLiteral("OptionPage(%1)").arg(pages_->count()));
    pages_->addTab(page, caption);
    return new QFormLayout(page);
}

// The path is bound by reference and so has to be a field of options_, not a local. The preset is
// the data folder with file put straight behind it: a folder's box gets the data folder itself, a
// file's box needs the leading slash.
void OptionsDialog::addPath(QFormLayout* page, const char* name, const QString& caption,
                            QString& path, const QString& filter, const QString& file) {
    const QString preset = document_.settings().dataFolder() + file;
    auto* const box = new PathBox(name, caption, filter, preset);
    bind(box, path);
    addRow(page, caption, box);
}

// Switches are kept as int, like the other numbers among the options.
void OptionsDialog::addSwitch(QFormLayout* page, const char* name, const QString& caption,
                              int& value) {
    auto* const box = new CheckBox(name, caption);
    bind(box, value);
    page->addRow(box);
}

void OptionsDialog::addFiles() {
    QFormLayout* const page = addPage(QStringLiteral("ﾌｧｲﾙ"));
    addPath(page, "TextWorkDir", QStringLiteral("作業ﾌｫﾙﾀﾞ"), options_.workFolder);
    addPath(page, "TextImageDir", QStringLiteral("ｲﾒｰｼﾞﾌｫﾙﾀﾞ"), options_.imageFolder);
    addPath(page, "TextPartsDir", QStringLiteral("ﾊﾟｰﾂﾌｫﾙﾀﾞ"), options_.partsFolder);
    addPath(page, "TextReportDefine", QStringLiteral("帳票定義ファイル"), options_.reportFile,
            QStringLiteral("帳票定義ﾌｧｲﾙ(*.txt)"), QStringLiteral("/帳票定義.txt"));
    addPath(page, "TextLabelDefine", QStringLiteral("ラベル定義ファイル"), options_.labelFile,
            QStringLiteral("ラベル定義ﾌｧｲﾙ(*.txt)"), QStringLiteral("/ラベル定義.txt"));
    constexpr int kMostUndo = 5;
    auto* const undo = new NumberBox("TextUndoSize", kMostUndo, 1, kMostUndo);
    // Together with kMostUndo this keeps the size between 1 and 5 MB.
    undo->setMinimum(1);
    undo->setSuffix(" MB");
    bind(undo, options_.undoSize);
    addRow(page, QStringLiteral("元に戻す操作の記録"), undo);
    addSwitch(page, "CheckPrintMode", QStringLiteral("帳票印刷モード専用にする"),
              options_.printsOnly);
}

void OptionsDialog::addView() {
    QFormLayout* const page = addPage(QStringLiteral("表示"));
    const auto addColour = [&](const char* name, const QString& caption, int& colour) {
        auto* const button = new ColourButton(name, caption);
        bind(button, colour);
        addRow(page, caption, button);
    };
    addColour("btnGridColor", QStringLiteral("ｸﾞﾘｯﾄﾞの色"), options_.canvasGridColour);
    addColour("btnPaperColor", QStringLiteral("用紙の色"), options_.paperColour);
    addSwitch(page, "CheckFieldName", QStringLiteral("ﾌｨｰﾙﾄﾞ名称を表示する"), options_.fieldNames);
    addSwitch(page, "CheckKeyField", QStringLiteral("ｷｰﾌｨｰﾙﾄﾞを表示する"), options_.keyFields);
    auto* const canvas = new PictureOptions("OptionMemory", QStringLiteral("編集画面のｻｲｽﾞ"), 4);
    const char16_t* const papers[] = {u"B3(&1)", u"A3(&2)", u"B4(&3)", u"A4(&4)"};
    for (int i = 1; i <= 4; ++i) canvas->add(i, QString::fromUtf16(papers[i - 1]));
    // The two functions shift by one: a canvasPaper of 4 is handed over as 3, and option 0 is
    // stored as 1.
    bind(
        canvas, [this] { return options_.canvasPaper - 1; },
        [this](int option) { options_.canvasPaper = option + 1; });
    page->addRow(canvas);
}

void OptionsDialog::addOutput() {
    QFormLayout* const page = addPage(QStringLiteral("印刷とﾃﾞｰﾀ"));
    auto* const dpi = new ChoiceList("ComboPrinterDpi");
    // The value 0 means the printer's own resolution; the other entries store the number that they
    // show.
    dpi->add(0, QStringLiteral("ﾌﾟﾘﾝﾀに合わせる"));
    for (const int value : {180, 200, 240, 300, 360, 400, 600, 720, 1200})
        dpi->add(value, QStringLiteral("%1 dpi").arg(value));
    bind(dpi, options_.printerDpi);
    addRow(page, QStringLiteral("ﾌﾟﾘﾝﾀの解像度"), dpi);
    auto* const era = new ByteLimitedEdit("TextEraName", {18});
    // With two bytes to a Japanese character the example comes to 8 + 1 + 1 + 1 + 2 + 1 + 4 = 18,
    // the limit given above.
    era->setPlaceholderText("20190501:R:令:令和");
    bind(era, options_.era);
    addRow(page, QStringLiteral("新しい元号"), era);
    addSwitch(page, "CheckOverFlowNum", QStringLiteral("枠に入らない数値を * で表示する"),
              options_.numbersFill);
    addSwitch(page, "CheckOverFlowChar", QStringLiteral("枠に入らない文字を切り捨てる"),
              options_.textsAreCut);
    addSwitch(page, "CheckDataError", QStringLiteral("ﾃﾞｰﾀ取得時のｴﾗｰを表示しない"),
              options_.hidesReadErrors);
    addSwitch(page, "CheckGridPrint", QStringLiteral("ﾌｫｰﾑ設計の印刷でｸﾞﾘｯﾄﾞを印刷する"),
              options_.printsCanvasGrid);
    addSwitch(page, "CheckFieldNamePrint", QStringLiteral("ﾌｫｰﾑ設計の印刷でﾌｨｰﾙﾄﾞ名称を印刷する"),
              options_.printsFieldNames);
    addSwitch(page, "CheckPrinterInfo", QStringLiteral("ﾌﾟﾘﾝﾀの設定をｸﾘｯﾌﾟﾎﾞｰﾄﾞにｺﾋﾟｰする"),
              options_.copiesPrinterSettings);
}

void OptionsDialog::addPapers() {
    auto* const areas = new PrintAreaEditor;
    bind(areas, options_.areas);
    addPage(QStringLiteral("描画領域"))->addRow(areas);
    // Kept in a field because apply() has to lead the user to a faulty size.
    freeSizes_ = new FreeSizeEditor;
    bind(freeSizes_, options_.freeSizes);
    addPage(QStringLiteral("ﾕｰｻﾞｰ定義ｻｲｽﾞ"))->addRow(freeSizes_);
}

// The checks come before storeOptions(), so a refused entry leaves the settings as they were. The
// first fault ends the call: its reason is told and false returned.
bool OptionsDialog::apply() {
    const auto refuse = [this](const QString& why) {
        document_.questions().tell(Questions::Icon::kWarning, why);
        return false;
    };
    // An empty folder is a valid choice and is not tried.
    if (!options_.workFolder.isEmpty() &&
        !takesWorkFiles(usableFolder(options_.workFolder),
                        document_.settings().get(keys::kWorkFileName)))
        return refuse(QStringLiteral("作業ﾌｫﾙﾀﾞを使用できません。"));
    if (!isEra(options_.era))
        return refuse(
            QStringLiteral("元号は「開始日:英字:略称:名称」の形で入力して下さい。\n"
                           "例 20190501:R:令:令和"));
    // Checked only when they differ from the stored ones, so a size stored earlier does not hold
    // up a change to some other option.
    if (options_.freeSizes != freeSizes(document_.settings()))
        for (std::size_t i = 0; i < options_.freeSizes.size(); ++i) {
            PageSettings page;
            setFreePaper(page, options_.freeSizes[i]);
            const QString fault = paperFault(page);
            if (fault.isEmpty()) continue;
            // The size is selected first, so that the boxes already show it when one of them is
            // entered.
            freeSizes_->select(i);
            enterBox("TextFree");
            return refuse(options_.freeSizes[i].name + u' ' + fault);
        }
    storeOptions(options_, document_.settings());
    if (!document_.keepSettings())
        return refuse(QStringLiteral("環境設定エラー 設定を保存できませんでした。"));
    // Colours and field names on the canvas are among these options, hence the refresh.
    document_.refreshView();
    return true;
}

}  // namespace designer
