/*
 * Opens the help page of a topic in a help window shared by the whole program. showHelp() takes
 * the page's name from a table, has the platform look it up in the help file, and turns the result
 * into a local URL. If none is found, a message says that help is not installed.
 */
#include "designer/widgets/help.h"

#include <QApplication>
#include <QMessageBox>
#include <QPointer>
#include <iterator>

#include "designer/document/text_bytes.h"
#include "desktop/help_window.h"
#include "platform/help.h"

namespace designer {
namespace {

// Indexed by the value of HelpTopic, so the order must be that of the enum. What follows # is a
// place within the page.
constexpr const char16_t* kPages[] = {
    u"OXEL_REPORTの概要.htm",
    u"OXEL_REPORTの概要.htm#目次",
    u"文字プロパティの設定.htm",
    u"文字プロパティの設定.htm#２．フォントタブ",
    u"文字プロパティの設定.htm#３．文字タブ",
    u"文字プロパティの設定.htm#４．３Ｄタブ",
    u"文字プロパティの設定.htm#５．輪郭線タブ",
    u"文字プロパティの設定.htm#６．変形タブ",
    u"テキストフィールド.htm#３．テキストフィールドプロパティの設定",
    u"テキストフィールド.htm#計算式",
    u"図形プロパティの設定.htm",
    u"オブジェクトのサイズや位置を揃え.htm",
    u"塗り潰し効果.htm",
    u"塗り潰し効果.htm#色",
    u"特殊効果00000019.htm",
    u"フィールドの並べ替え.htm",
    u"フィールドの並べ替え.htm#一覧",
    u"テキストフィールド.htm#名称",
    u"バーコードプロパティの設定.htm",
    u"グラフプロパティの設定.htm",
    u"イメージプロパティの設定.htm",
    u"グリッドフィールド.htm",
    u"セレクトボタンフィールド.htm",
    u"用紙の設定.htm",
    u"ページとセクション.htm#キー",
    u"フォーム設定ウィザード.htm",
    u"フォームファイル情報の設定.htm",
    u"パーツ登録00000035.htm",
    u"帳票登録の方法.htm",
    u"帳票登録の方法.htm#削除",
    u"帳票登録ウィザード.htm",
    u"帳票データウィンドウ.htm",
    u"印刷画面.htm",
    u"印刷画面.htm#PDF",
    u"フォームファイル情報の設定.htm#パスワード",
    u"環境設定.htm",
    u"環境設定.htm#外字",
};
// Catches a missing or surplus entry, but not two that are exchanged.
static_assert(std::size(kPages) == static_cast<std::size_t>(HelpTopic::kCount));

// One for the program, which keeps its place and history while it is closed.
ox::HelpWindow& helpWindow(QWidget* opener) {
    // Becomes null when the window is destroyed, for instance together with its parent, the
    // opener; the next call then makes a new one.
    static QPointer<ox::HelpWindow> window;
    if (!window) {
        window = new ox::HelpWindow(opener);
        QObject::connect(qApp, &QApplication::aboutToQuit, window, &QObject::deleteLater);
    }
    return *window;
}

}  // namespace

QString helpPage(HelpTopic topic) {
    return QString::fromUtf16(kPages[static_cast<std::size_t>(topic)]);
}

void showHelp(QWidget* opener, HelpTopic topic) {
    const auto file = [](HelpTopic which) {
        const auto page =
            platform::findHelpPage("OXREPORT101.chm", toBytes(helpPage(which)).constData());
        if (!page) return QUrl();
        QUrl url = QUrl::fromLocalFile(QString::fromStdString(page->path));
        // DecodedMode takes the place literally, so that a percent sign in it is not read as the
        // start of an escape.
        url.setFragment(QString::fromStdString(page->place), QUrl::DecodedMode);
        return url;
    };
    const QUrl page = file(topic);
    if (page.isEmpty())
        QMessageBox::information(opener, QStringLiteral("OxelReport101"),
                                 QStringLiteral("ヘルプはインストールされていません。"));
    else
        helpWindow(opener).open(page, file(HelpTopic::kListOfPages));
}

}  // namespace designer
