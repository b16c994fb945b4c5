/*
 * Holds the text of each printing error and the tables that turn results of the engine into such
 * errors. The same engine code can mean different things after different calls, so creation,
 * forms, fields and page ends each have a table, searched from the top by find(). Creation, field
 * and page lookups fall back to a general error through findOr(), while formError() leaves that
 * choice to its caller. The tables are constant, so there is no state and no order of calls to
 * keep.
 */
#include "controls/printing/printing_errors.h"

#include <algorithm>
#include <iterator>
#include <span>

#include "engine/form/error_codes.h"

namespace ox::controls {

namespace {

using enum PrintingError;

struct ErrorText {
    PrintingError error;
    const char* text;
};
// An error is found here by its value, so the order of rows is free. Some texts quote limits that
// are checked elsewhere: the 1 to 1000 told for kFormScale is the range in kNumbers of
// property_changes.cpp, and both have to change together. The strings must stay UTF-8, as textOf()
// decodes them so.
constexpr ErrorText kTexts[] = {
    {kCreate, "初期処理エラー"},
    {kEndDocument, "印刷終了処理エラー"},
    {kEndPage, "改ページエラー"},
    {kFieldValue, "フィールドデータセットエラー"},
    {kDrawForm, "フォーム描画エラー"},
    {kAbort, "印刷中止処理エラー"},
    {kTextSetting, "文字型情報セットエラー"},
    {kNumberSetting, "数値型情報セットエラー"},
    {kFieldPlace, "フィールド座標取得エラー"},
    {kPrintDialog, "印刷ダイアログエラー"},
    {kDrawing, "描画エラー"},
    {kJobId, "ジョブID取得エラー"},
    {kPrinterNames, "プリンタ名取得エラー"},
    {kReadSettings, "DEVMODE情報取得エラー"},
    {kJobInfo, "ジョブ情報取得エラー"},
    {kFont, "フォント作成エラー"},
    {kNoFormName, "フォームが指定されていません"},
    {kForm, "フォーム設定エラー"},
    {kFormPaper, "用紙サイズ・方向の設定に失敗しました"},
    {kPrinterSettings, "DEVMODE情報設定エラー"},
    {kJobCommand, "ジョブステータス設定エラー"},
    {kPrinterContext, "CreateDCエラー"},
    {kStartDocument, "StartDocエラー"},
    {kNoFieldName, "フィールド名を指定してください"},
    {kNotStarted, "Startを行ってください"},
    {kPaper, "用紙サイズ取得エラー"},
    {kOrientation, "用紙方向取得エラー"},
    {kPaperWidth, "用紙の幅取得エラー"},
    {kPaperHeight, "用紙の高さ取得エラー"},
    {kFormTitle, "フォーム名取得エラー"},
    {kFormCreator, "フォーム作成者取得エラー"},
    {kFormComment, "フォームの説明取得エラー"},
    {kOpenFile, "ファイルオープンエラー"},
    {kReadFile, "ファイルリードエラー"},
    {kFormFormat, "フォームのフォーマットが違います"},
    {kFormVersion, "フォームのバージョンが違います"},
    {kMemory, "メモリエラー"},
    {kFieldOverflow, "フィールドオーバーフロー"},
    {kFieldMask, "編集子が不正です"},
    {kNoField, "指定されたフィールドがありません"},
    {kBarcodeCharacter, "不正なコードがあります"},
    {kBarcodeLength, "コード長が不正です"},
    {kNoPicture, "イメージファイルがありません"},
    {kSpoolDisk, "スプール用ディスク不足"},
    {kSpoolMemory, "スプール用メモリ不足"},
    {kPrinterEndPage, "ENDPAGEエラー"},
    {kOutDevice,
     "[1:ｳｨﾝﾄﾞｳ,2:ﾌﾟﾘﾝﾀ,3:ﾋﾞｯﾄﾏｯﾌﾟ形式,5:RDF形式,7:RDFｻｰﾋﾞｽ,9:PDF形式]から選択してください"},
    {kPageNumber, "値が不正です"},
    {kFormScale, "[1～1000]の範囲で設定してください"},
    {kFontSize, "[1～2000]の範囲で設定してください"},
    {kFontScale, "[1～1000]の範囲で設定してください"},
    {kFontAngle, "[0～359]の範囲で設定してください"},
    {kLineWidth, "0以上の値を設定してください"},
    {kLineStyle, "[0～4]の範囲で設定してください"},
    {kFillPattern, "[0～39]の範囲で設定してください"},
    {kDrawFormMode, "[1～3]の範囲で設定してください"},
    {kPageKey, "PageKey設定エラー"},
    {kLeftMargin, "左マージン設定エラー[-100000～100000]"},
    {kTopMargin, "上マージン設定エラー[-100000～100000]"},
    {kPageRange, "[1～10000]の範囲で設定してください"},
    {kCopies, "[1～10000]の範囲で設定してください"},
    {kSetPrinter, "[0～3]の範囲で設定してください"},
    {kJobCommandRange, "[1～4]の範囲で設定してください"},
    {kNoPrinterName, "PrinterNameプロパティに値をセットしてください"},
    {kParameter, "パラメータエラー"},
    {kNoWindow, "ウィンドウハンドルが指定されていません"},
    {kWindowContext, "ウィンドウのデバイスコンテキストが取得できません"},
    {kNoDefaultPrinter, "通常使用するプリンタが指定されていません"},
    {kNoPrinterContext, "プリンタのデバイスコンテキストが作成できません"},
    {kPrinterResolution, "プリンタ解像度エラー"},
    {kWindowResolution, "ウィンドウ解像度エラー"},
    {kKeyIndex, "インデックスエラー[1～5]"},
    {kFormMargin, "フォームマージン取得エラー"},
    {kPrinterMargin, "プリンタマージン取得エラー"},
    {kPageCount, "フォームページ数取得エラー"},
    {kLabelNumber, "ラベル番号設定取得エラー"},
    {kLabelInfo, "ラベル情報取得エラー"},
    {kFormInfo, "フォーム情報取得エラー"},
    {kFieldInfo, "フィールド情報取得エラー"},
    {kNotAReport, "電子帳票ファイルフォーマットエラー"},
    {kReportFile, "RDFファイル作成エラー"},
    {kCancelled, "印刷がキャンセルされました"},
    {kWriteFile, "ファイルライトエラー"},
    {kAlreadyStarted, "Startが実行されています"},
    {kNoFontFile, "フォント埋め込みファイルがない"},
    {kRefusedCharacter, "フォント埋め込みができないコードがある"},
    {kSection, "セクション設定エラー"},
    {kDefaultPrinter, "デフォルトプリンタ名取得エラー"},
    {kCollate, "[0～1]の範囲で設定してください"},
    {kAllowSelection, "[0～1]の範囲で設定してください"},
    {kDrawSection, "セクション描画エラー"},
    {kPageFull, "改ページ要求"},
    {kPictureData, "イメージデータエラー"},
    {kDocumentData, "ドキュメントデータ取得エラー"},
    {kReadPrinter, "プリンタ情報取得エラー"},
    {kWritePrinter, "プリンタ情報設定エラー"},
    {kJpegQuality, "[1～100]の範囲で設定してください"},
};

// One row of a table: a result as the engine gives it, and the error that the control tells for
// it.
struct ErrorOf {
    std::int32_t result;
    PrintingError error;
};
// Several results may share an error: a failed recording and a file that cannot be created are
// both told as kReportFile. A result without a row becomes kCreate in creationError().
constexpr ErrorOf kCreationErrors[] = {
    {kBadArgument, kParameter},
    {kOpenBadKind, kParameter},
    {kOpenNoWindow, kNoWindow},
    {kOpenNoWindowDc, kWindowContext},
    {kOpenNoDefaultPrinter, kNoDefaultPrinter},
    {kOpenNoPrinterDc, kNoPrinterContext},
    {kOpenNoMemory, kMemory},
    {kOpenPrinterResolution, kPrinterResolution},
    {kOpenWindowResolution, kWindowResolution},
    {kRecordingFailed, kReportFile},
    {kCannotCreateFile, kReportFile},
    {kNotARecordFile, kNotAReport},
    {kUnknownVersion, kFormVersion},
    {kFileTooShort, kReadFile},
};
// A missing section is told as a wrong page number here. There is no general fallback for this
// table, so a result without a row makes formError() return false.
constexpr ErrorOf kFormErrors[] = {
    {kBadArgument, kParameter},      {kBadHandle, kForm},          {kNoMemory, kMemory},
    {kNoSection, kPageNumber},       {kNoPageKey, kPageKey},       {kNotAForm, kFormFormat},
    {kUnknownVersion, kFormVersion}, {kCannotOpenFile, kOpenFile}, {kFileTooShort, kReadFile},
};
// The ox:: prefix is needed where the engine's code and the control's error have the same name.
// Without it, the using enum above would make kNoField mean the PrintingError, and the row would
// compare results with 1044 instead of the engine's code.
constexpr ErrorOf kFieldErrors[] = {
    {kNoMemory, kMemory},
    {ox::kBarcodeCharacter, kBarcodeCharacter},
    {ox::kBarcodeLength, kBarcodeLength},
    {ox::kNoField, kNoField},
    {kBadMask, kFieldMask},
    {kTooLong, kFieldOverflow},
    {ox::kNoPicture, kNoPicture},
};
// Only these three results of a page end are told apart; another one is told as kEndPage, which is
// 1003, while kEndPageFailed becomes kPrinterEndPage, 1050.
constexpr ErrorOf kPageErrors[] = {
    {kPrinterDiskFull, kSpoolDisk},
    {kPrinterNoMemory, kSpoolMemory},
    {kEndPageFailed, kPrinterEndPage},
};

// The pointer leads into the constant table behind the span, so it stays valid after the span is
// gone. Null means that no row has this result. With duplicate results, the first row would win.
const ErrorOf* find(std::span<const ErrorOf> errors, std::int32_t result) {
    const auto found = std::find_if(errors.begin(), errors.end(),
                                    [=](const ErrorOf& row) { return row.result == result; });
    return found == errors.end() ? nullptr : &*found;
}

// Gives an error for whatever result comes in, even for one that means success, so callers have to
// test for success before they ask.
PrintingError findOr(std::span<const ErrorOf> errors, std::int32_t result, PrintingError other) {
    const ErrorOf* const found = find(errors, result);
    return found ? found->error : other;
}

}  // namespace

// An error without a row in kTexts gives an empty text rather than a failure, so a forgotten row
// shows only as a missing message.
QString textOf(PrintingError error) {
    const auto found = std::find_if(std::begin(kTexts), std::end(kTexts),
                                    [=](const ErrorText& row) { return row.error == error; });
    return found == std::end(kTexts) ? QString() : QString::fromUtf8(found->text);
}

PrintingError creationError(std::int32_t openError) {
    return findOr(kCreationErrors, openError, kCreate);
}

PrintingError fieldError(std::int32_t result) {
    return findOr(kFieldErrors, result, kFieldValue);
}

PrintingError pageError(std::int32_t result) {
    return findOr(kPageErrors, result, kEndPage);
}

bool formError(std::int32_t result, PrintingError& error) {
    // The caller's error is written only when a row matches, so a value put there before the call
    // survives a result that is not in the table.
    const ErrorOf* const found = find(kFormErrors, result);
    if (found) error = found->error;
    return found != nullptr;
}

}  // namespace ox::controls
