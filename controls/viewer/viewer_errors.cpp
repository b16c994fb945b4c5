/*
 * Keeps one table that gives the text of an error and tells whether LastDllError holds on to it.
 * Lookups go through rowOf; an error without a row, kNone among them, has an empty text and is not
 * kept.
 */
#include "controls/viewer/viewer_errors.h"

#include <algorithm>
#include <iterator>

namespace ox::controls {

namespace {

struct Row {
    ViewerError error;
    const char* text;
    // True unless a row says otherwise, so a new error goes into LastDllError by default.
    bool isKept = true;
};

using enum ViewerError;
constexpr Row kRows[] = {
    {kReadFile, "ﾌｧｲﾙの読み込みに失敗しました"},
    {kOpenFile, "FileNameﾌﾟﾛﾊﾟﾃｨで設定されたﾌｧｲﾙがｵｰﾌﾟﾝできません"},
    {kNoFileName, "FileNameﾌﾟﾛﾊﾟﾃｨを設定して下さい"},
    {kFormat, "ﾌｧｲﾙﾌｫｰﾏｯﾄが不正です"},
    {kMemory, "ﾒﾓﾘｱﾛｹｰﾄに失敗しました"},
    {kPageImage, "描画ｴﾗｰ(ﾒﾓﾘﾃﾞﾊﾞｲｽｺﾝﾃｷｽﾄ)"},
    {kMetafile, "描画ｴﾗｰ(ﾒﾀﾌｧｲﾙ)"},
    {kKeyIndex, "ｲﾝﾃﾞｯｸｽは1～5の値を設定してください"},
    {kScale, "25～200の値を設定してください"},
    {kPage, "1以上の値を設定してください"},
    {kPageRange, "1～10000の値を設定してください"},
    {kCopies, "1～10000の値を設定してください"},
    {kLabelNo, "1以上の値を設定してください"},
    {kPrintDialog, "ﾌﾟﾘﾝﾄﾀﾞｲｱﾛｸﾞｴﾗｰ"},
    {kCreateJob, "oxOpenｴﾗｰ"},
    {kStartDocument, "oxStartDocｴﾗｰ"},
    {kEndPage, "oxEndPageｴﾗｰ"},
    {kEndDocument, "oxEndDocｴﾗｰ"},
    {kNumberSetting, "oxSetLongｴﾗｰ"},
    {kFont, "oxSetFontｴﾗｰ"},
    {kForm, "oxSetFormｴﾗｰ"},
    {kDrawForm, "oxDrawFormｴﾗｰ"},
    {kTextSetting, "oxSetStringｴﾗｰ"},
    {kPrintCancelled, "ﾌﾟﾘﾝﾄﾀﾞｲｱﾛｸﾞでｷｬﾝｾﾙ"},
    {kDownload, "ﾀﾞｳﾝﾛｰﾄﾞｴﾗｰ"},
    {kPassword, "ﾊﾟｽﾜｰﾄﾞｴﾗｰ", false},
    {kFileCancelled, "ﾌｧｲﾙﾀﾞｲｱﾛｸﾞでｷｬﾝｾﾙ", false},
    {kWriteFile, "ﾌｧｲﾙの書き込みに失敗しました", false},
    {kFieldName, "ﾌｨｰﾙﾄﾞ名ｴﾗｰ"},
    {kLayoutTypes, "0～2の値を設定してください"},
    {kSection, "oxSetSectionｴﾗｰ"},
    {kParameter, "ﾊﾟﾗﾒｰﾀｴﾗｰ", false},
    {kDocumentData, "ﾃﾞｰﾀの読み込みに失敗しました", false},
    {kOutDevice,
     "[0:指定なし,5:RDF形式,9:PDF形式,10:JPEG形式,11:TIFF形式,12:PNG形式]から選択してください",
     false},
    {kNoDocumentData, "ドキュメントデータ取得エラー", false},
    {kNoFontFile, "フォント埋め込みファイルがない", false},
    {kRefusedCharacter, "フォント埋め込みができないコードがある", false},
};

// Compares by value, so the rows need not follow the order of the enum.
const Row* rowOf(ViewerError error) {
    const auto* const row = std::find_if(std::begin(kRows), std::end(kRows),
                                         [=](const Row& each) { return each.error == error; });
    return row == std::end(kRows) ? nullptr : row;
}

}  // namespace

bool isKept(ViewerError error) {
    const Row* const row = rowOf(error);
    return row && row->isKept;
}

QString textOf(ViewerError error) {
    const Row* const row = rowOf(error);
    return row ? QString(row->text) : QString();
}

// The codes are negative, so `>= kDownload` means -1031 and up: -1009 gives its text, while -1034
// and the excepted -1013 give none. An engine code may stand here as well; the cast is defined for
// any 32-bit number, and one that matches no row gives an empty text.
QString keptTextOf(std::int32_t lastDllError) {
    const auto error = static_cast<ViewerError>(lastDllError);
    return error >= kDownload && error != kLabelNo ? textOf(error) : QString();
}

}  // namespace ox::controls
