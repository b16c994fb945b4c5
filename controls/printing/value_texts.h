// What a property window offers for the numbers of the printing control.
#pragma once

#include "controls/members/members.h"

namespace ox::controls {

// The value stands beside its text because it cannot be counted from the position: OutDevice goes
// from 3 to 5, 7 and 9, and BackMode, DrawFormMode, OutDevice and PrintMode have no entry for 0.
// Each text repeats its number in front, so a changed value has to be changed in both places. The
// entries of one property stand together in rising order. As a constexpr array in a header it has
// internal linkage, so a source file that includes it gets its own.
constexpr ValueText kValueTexts[] = {
    {"BackMode", 1, "1 - 透過"},
    {"BackMode", 2, "2 - 上書き"},
    {"CharOverFlow", 0, "0 - 出力しない"},
    {"CharOverFlow", 1, "1 - ｶｯﾄして出力"},
    {"ColorMode", 0, "0 - ﾓﾉｸﾛ印刷"},
    {"ColorMode", 1, "1 - ｶﾗｰ印刷"},
    {"DrawFormMode", 1, "1 - ﾌｫｰﾑ&ﾌｨｰﾙﾄﾞ"},
    {"DrawFormMode", 2, "2 - ﾌｫｰﾑ"},
    {"DrawFormMode", 3, "3 - ﾌｨｰﾙﾄﾞ"},
    {"FontBold", 0, "0 - ﾎﾞｰﾙﾄﾞ解除"},
    {"FontBold", 1, "1 - ﾎﾞｰﾙﾄﾞ設定"},
    {"FontItalic", 0, "0 - ｲﾀﾘｯｸ解除"},
    {"FontItalic", 1, "1 - ｲﾀﾘｯｸ設定"},
    {"LineStyle", 0, "0 - 実線"},
    {"LineStyle", 1, "1 - 破線"},
    {"LineStyle", 2, "2 - 点線"},
    {"LineStyle", 3, "3 - 一点鎖線"},
    {"LineStyle", 4, "4 - 二点鎖線"},
    {"OutDevice", 1, "1 - ｳｨﾝﾄﾞｳへ出力"},
    {"OutDevice", 2, "2 - ﾌﾟﾘﾝﾀへ出力"},
    {"OutDevice", 3, "3 - ﾋﾞｯﾄﾏｯﾌﾟ形式で出力"},
    {"OutDevice", 5, "5 - RDF形式で出力"},
    {"OutDevice", 7, "7 - RDFｻｰﾋﾞｽへ出力"},
    {"OutDevice", 9, "9 - PDF形式で出力"},
    {"OutDevice", 10, "10 - JPEG形式で出力"},
    {"OutDevice", 11, "11 - TIFF形式で出力"},
    {"OutDevice", 12, "12 - PNG形式で出力"},
    {"OutDevice", 13, "13 - XPS形式で出力"},
    {"OutLine", 0, "0 - 輪郭線を描画しない"},
    {"OutLine", 1, "1 - 輪郭線を描画する"},
    {"SetPrinter", 0, "0 - 何もしない"},
    {"SetPrinter", 1, "1 - 用紙ｻｲｽﾞと方向の設定"},
    {"SetPrinter", 2, "2 - 印刷ﾀﾞｲｱﾛｸﾞの表示"},
    {"SetPrinter", 3, "3 - ﾌﾟﾘﾝﾀﾄﾞﾗｲﾊﾞ情報の設定"},
    {"Temporary", 0, "0 - 永久登録"},
    {"Temporary", 1, "1 - 一時登録"},
    {"PrintMode", 1, "1 - 通常印刷ﾓｰﾄﾞ"},
    {"PrintMode", 2, "2 - 高速印刷ﾓｰﾄﾞ"},
    {"CharacterSet", 0, "0 - Shift JIS"},
    {"CharacterSet", 1, "1 - UNICODE"},
};

}  // namespace ox::controls
