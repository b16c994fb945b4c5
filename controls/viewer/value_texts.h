// What a property window offers for the numbers of the viewer.
#pragma once

#include "controls/members/members.h"

namespace ox::controls {

// Pairs property numbers with the texts that stand for them; Viewer's constructor hands the table
// to `members`. The number in a row counts, not its place: OutDevice goes from 0 to 3 to 5. It
// need not be the number its text shows: ToolBar 1 reads -1, while ToolBar 0 reads 0. Where a
// second text follows the first, the two differ by a leading space.
constexpr ValueText kViewerValueTexts[] = {
    {"ToolBar", 1, "-1 - 表示", nullptr, true},
    {"ToolBar", 0, " 0 - 非表示"},
    {"BorderStyle", 0, " 0 - ３Ｄ"},
    {"BorderStyle", 1, " 1 - 非表示"},
    {"BorderStyle", 2, " 2 - 自動"},
    {"Locked", 1, "-1 - ロック", nullptr, true},
    {"Locked", 0, " 0 - 非ロック"},
    {"FieldFrame", 1, "-1 - 表示", nullptr, true},
    {"FieldFrame", 0, " 0 - 非表示"},
    {"PopupMenu", 1, "-1 - 表示", nullptr, true},
    {"PopupMenu", 0, " 0 - 非表示"},
    {"FormDrag", 1, "-1 - ドラッグ可", nullptr, true},
    {"FormDrag", 0, " 0 - ドラッグ不可"},
    {"CharacterSet", 0, "0 - ShiftJIS", " 0 - ShiftJIS"},
    {"CharacterSet", 1, " 1 - UNICODE", nullptr, true},
    {"LayoutTypes", 0, "0 - 標準ﾚｲｱｳﾄ", " 0 - 標準ﾚｲｱｳﾄ"},
    {"LayoutTypes", 1, " 1 - 印刷ﾚｲｱｳﾄ(単一ﾍﾟｰｼﾞ)"},
    {"LayoutTypes", 2, " 2 - 印刷ﾚｲｱｳﾄ(連続ﾍﾟｰｼﾞ)"},
    {"OutDevice", 0, "0 - 指定しない"},
    {"OutDevice", 3, "3 - ﾋﾞｯﾄﾏｯﾌﾟ形式で出力"},
    {"OutDevice", 5, "5 - RDF形式で出力"},
    {"OutDevice", 9, "9 - PDF形式で出力"},
    {"OutDevice", 10, "10 - JPEG形式で出力"},
    {"OutDevice", 11, "11 - TIFF形式で出力"},
    {"OutDevice", 12, "12 - PNG形式で出力"},
    {"OutDevice", 13, "13 - XPS形式で出力"},
};

}  // namespace ox::controls
