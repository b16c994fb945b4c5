/*
 * Decides which rows the property panel has and what they say. Sets of rows are bits of a number,
 * one per PanelRow: rowsOf puts them together for a kind of object, and panelRows turns them into
 * a list in the order of kRows. rowText makes the shown text from a record, partly by looking up
 * the same choices that rowChoices offers to the lists.
 */
#include "designer/properties/panel_rows.h"

#include <algorithm>
#include <array>

#include "designer/document/units.h"

namespace designer {
namespace {

using Row = PanelRow;
using Id = PropertyId;
using Editor = RowEditor;

// An entry has to stand at the position of its enumerator, because infoOf and rowChoices use the
// row as an index. The order is also that of the panel, and the ranges made by from depend on it.
// Entries without a property leave that member at its default, and rowText does not use the value
// for them.
constexpr std::array kRows = {
    PanelRowInfo{Row::kObject, u"ﾌﾟﾛﾊﾟﾃｨﾍﾟｰｼﾞ", Editor::kDialog, "btnPropPup(0)"},
    PanelRowInfo{Row::kForeColour, u"前景色", Editor::kDialog, "btnPropPup(1)"},
    PanelRowInfo{Row::kBackColour, u"背景色", Editor::kDialog, "btnPropPup(2)"},
    PanelRowInfo{Row::kFill, u"塗り潰し効果", Editor::kDialog, "btnPropPup(3)"},
    PanelRowInfo{Row::kEffects, u"特殊効果", Editor::kDialog, "btnPropPup(4)"},
    PanelRowInfo{Row::kFieldName, u"ﾌｨｰﾙﾄﾞ名称", Editor::kText, "txtPropText(0)"},
    PanelRowInfo{Row::kExpression, u"計算式", Editor::kText, "txtPropText(1)"},
    PanelRowInfo{Row::kQuery, u"ｸｴﾘｰ", Editor::kText, "txtPropText(2)"},
    PanelRowInfo{Row::kFont, u"ﾌｫﾝﾄ名称", Editor::kList, "cmbPropList(0)", Id::kFontNo},
    PanelRowInfo{Row::kFontSize, u"ﾌｫﾝﾄｻｲｽﾞ", Editor::kList, "cmbPropList(1)", Id::kFontSize},
    PanelRowInfo{Row::kFontScale, u"ﾌｫﾝﾄ横幅拡大率", Editor::kList, "cmbPropList(2)",
                 Id::kFontScale},
    PanelRowInfo{Row::kTextAlign, u"文字配置", Editor::kList, "cmbPropList(3)", Id::kTextAlign},
    PanelRowInfo{Row::kBackMode, u"背景モード", Editor::kList, "cmbPropList(4)", Id::kBackMode},
    PanelRowInfo{Row::kLineStyle, u"線種", Editor::kList, "cmbPropList(5)", Id::kLineStyle},
    PanelRowInfo{Row::kLineDots, u"線幅:ﾄﾞｯﾄ", Editor::kList, "cmbPropList(6)", Id::kLineWidth},
    PanelRowInfo{Row::kLineMm, u"線幅:mm", Editor::kList, "cmbPropList(7)", Id::kLineWidth},
    PanelRowInfo{Row::kArcMode, u"弧扇弓", Editor::kList, "cmbPropList(8)", Id::kArcMode},
    PanelRowInfo{Row::kPolyMode, u"多角形/ﾍﾞｼﾞｪ", Editor::kList, "cmbPropList(9)", Id::kPolyMode},
    PanelRowInfo{Row::kPolyClose, u"ｵｰﾌﾟﾝ/ｸﾛｰｽﾞ", Editor::kList, "cmbPropList(10)", Id::kPolyClose},
    PanelRowInfo{Row::kItalic, u"ｲﾀﾘｯｸ", Editor::kYesNo, "cmbPropBool(0)", Id::kItalic},
    PanelRowInfo{Row::kBold, u"ﾎﾞｰﾙﾄﾞ", Editor::kYesNo, "cmbPropBool(1)", Id::kBold},
    PanelRowInfo{Row::kX, u"Left", Editor::kNumber, "txtPropNum(0)", Id::kX},
    PanelRowInfo{Row::kY, u"Top", Editor::kNumber, "txtPropNum(1)", Id::kY},
    PanelRowInfo{Row::kWidth, u"Width", Editor::kNumber, "txtPropNum(2)", Id::kWidth},
    PanelRowInfo{Row::kHeight, u"Height", Editor::kNumber, "txtPropNum(3)", Id::kHeight},
    PanelRowInfo{Row::kX1, u"X1", Editor::kNumber, "txtPropNum(4)", Id::kX1},
    PanelRowInfo{Row::kY1, u"Y1", Editor::kNumber, "txtPropNum(5)", Id::kY1},
    PanelRowInfo{Row::kX2, u"X2", Editor::kNumber, "txtPropNum(6)", Id::kX2},
    PanelRowInfo{Row::kY2, u"Y2", Editor::kNumber, "txtPropNum(7)", Id::kY2},
    PanelRowInfo{Row::kSectionHeight, u"Height(mm)", Editor::kNumber, "txtPropNum(8)"},
};

// One bit per row, so no more than 32 rows fit.
constexpr std::uint32_t bit(Row row) {
    return std::uint32_t{1} << static_cast<int>(row);
}
// The rows from first to last, both included; first must not come after last. For the positions 3
// and 5 it is 64 - 8 = 56, which are the bits 3, 4 and 5.
constexpr std::uint32_t from(Row first, Row last) {
    return (bit(last) << 1) - bit(first);
}

constexpr std::uint32_t kFrame = from(Row::kX, Row::kHeight);
// Italic and bold stand apart because the rows of lines and shapes lie between them and the other
// font rows.
constexpr std::uint32_t kFont =
    from(Row::kFont, Row::kBackMode) | bit(Row::kItalic) | bit(Row::kBold);
// Starts with the back mode, which fonts have too; combining with | keeps it a single row.
constexpr std::uint32_t kLine = from(Row::kBackMode, Row::kLineMm);
constexpr std::uint32_t kDialogs = from(Row::kObject, Row::kEffects);
constexpr std::uint32_t kData = bit(Row::kObject) | bit(Row::kFieldName) | kFrame;

// Of the fixed and the variable form: queries and formulas belong to fixed ones.
std::uint32_t rowsOf(ObjectKind kind, bool fixed) {
    // Zero adds no row, so the cases below can use it for both kinds of forms.
    const std::uint32_t query = fixed ? bit(Row::kQuery) : 0;
    switch (kind) {
        case ObjectKind::kGroup:
        case ObjectKind::kSeveral:
            // Three ranges with gaps: the object's dialog, the effects and the rows for names,
            // formulas and queries are left out.
            return from(Row::kForeColour, Row::kFill) | from(Row::kFont, Row::kBold) |
                   from(Row::kX, Row::kY2);
        case ObjectKind::kGrid:
            return kData | query | bit(Row::kForeColour);
        case ObjectKind::kImage:
            return kData | query | bit(Row::kBackMode);
        case ObjectKind::kBarcode:
        case ObjectKind::kGraph:
            return kData | query;
        case ObjectKind::kLine:
            // A line has nothing to fill, so that bit is taken out of the dialogs.
            return (kDialogs & ~bit(Row::kFill)) | kLine | kFrame;
        case ObjectKind::kBox:
        case ObjectKind::kCircle:
            return kDialogs | kLine | kFrame;
        case ObjectKind::kArc:
            // The range takes in the frame as well as the two points X1, Y1 and X2, Y2.
            return kDialogs | kLine | bit(Row::kArcMode) | from(Row::kX, Row::kY2);
        case ObjectKind::kPolygon:
            // The rows for position and size are left out here, unlike for the other shapes.
            return kDialogs | kLine | bit(Row::kPolyMode) | bit(Row::kPolyClose);
        case ObjectKind::kText:
            return kDialogs | kFont | kFrame;
        case ObjectKind::kField:
            return kDialogs | kData | query | (fixed ? bit(Row::kExpression) : 0) | kFont;
        case ObjectKind::kSelectButton:
            return kData | bit(Row::kForeColour);
        default:
            // With no object the rows are about the page: the query on fixed forms, the height of
            // the section on variable ones.
            return bit(Row::kObject) | (fixed ? query : bit(Row::kSectionHeight));
    }
}

// valueOfOne is what 1 is stored as: with 10, the choice "12" has the value 120. last is offered
// only if the steps hit it.
std::vector<RowChoice> numbers(int first, int last, int step, int valueOfOne) {
    std::vector<RowChoice> choices;
    for (int number = first; number <= last; number += step)
        choices.push_back({number * valueOfOne, QString::number(number)});
    return choices;
}

// Counts in whole hundredths, so that no rounding adds up. 50 becomes the value kMillimetres + 50
// with the text "0.5". The offset tells these widths from those in dots, as both rows edit the
// same property.
std::vector<RowChoice> millimetres() {
    std::vector<RowChoice> choices;
    for (int hundredths = 5; hundredths <= 1000; hundredths += 5)
        choices.push_back({kMillimetres + hundredths, QString::number(hundredths / 100.0)});
    return choices;
}

// The order is the one in the list and need not follow the values: the line styles begin with 5
// and end with 0. Whoever looks for a choice has to compare values, not positions.
std::vector<RowChoice> makeChoices(Row row) {
    switch (row) {
        case Row::kFontSize:
            return numbers(1, 200, 1, 10);
        case Row::kFontScale:
            return numbers(25, 400, 5, 1);
        case Row::kTextAlign:
            return {{0, "左寄せ"}, {1, "右寄せ"}, {2, "中央揃え"}, {3, "均等割付"}};
        case Row::kBackMode:
            return {{1, "透過"}, {2, "上書"}};
        case Row::kLineStyle:
            return {{5, "なし"},     {1, "破線"},     {2, "点線"},
                    {3, "一点鎖線"}, {4, "二点鎖線"}, {0, "実線"}};
        case Row::kLineDots:
            return numbers(1, 100, 1, 1);
        case Row::kLineMm:
            return millimetres();
        case Row::kArcMode:
            return {{1, "弧"}, {2, "扇"}, {3, "弓"}};
        case Row::kPolyMode:
            return {{0, "ベジェ"}, {1, "多角形"}};
        case Row::kPolyClose:
            return {{0, "オープン"}, {1, "クローズ"}};
        case Row::kItalic:
        case Row::kBold:
            return {{1, "True"}, {0, "False"}};
        default:
            return {};
    }
}

// A shadow goes before another effect when both are on. Any effect kind but kSoftEdge gets the
// last name.
QString effectName(const ExtendedDrawAttributes& effects) {
    constexpr int kSoftEdge = 25;
    if (effects.shadowOn) return "ｼｬﾄﾞｳ";
    if (!effects.effectOn) return "なし";
    return effects.effectKind == kSoftEdge ? "ｿﾌﾄｴｯｼﾞ" : "ﾌｪｰﾄﾞｱｳﾄ";
}

// A value that no choice has gives an empty text, which shows as an empty cell.
QString choiceText(Row row, int value) {
    const auto choices = rowChoices(row);
    const auto found = std::ranges::find(choices, value, &RowChoice::value);
    return found == choices.end() ? QString() : found->text;
}

// Several objects have no value of their own; the last two groups of rows tell what the next object
// gets.
bool isEmptyForSeveral(Row row) {
    // The comparison relies on the rows with dialogs coming before kFieldName.
    return row >= Row::kFieldName && row != Row::kArcMode && row != Row::kPolyMode &&
           row != Row::kPolyClose;
}

}  // namespace

const PanelRowInfo& infoOf(PanelRow row) {
    return kRows[static_cast<std::size_t>(row)];
}

bool isTyped(PanelRow row) {
    const RowEditor editor = infoOf(row).editor;
    return editor == RowEditor::kText || editor == RowEditor::kNumber;
}

std::vector<PanelRow> panelRows(ObjectKind kind, FormKind form) {
    const std::uint32_t wanted = rowsOf(kind, form == FormKind::kFixed);
    std::vector<PanelRow> rows;
    for (const PanelRowInfo& info : kRows)
        if (wanted & bit(info.row)) rows.push_back(info.row);
    return rows;
}

// Eight hexadecimal digits, filled with zeros: 0x123456 gives "&H00123456&". The cast lets a
// negative number through as its bits, so -1 gives "&HFFFFFFFF&".
QString colourText(int colour) {
    return QStringLiteral("&H%1&")
        .arg(static_cast<std::uint32_t>(colour), 8, 16, QLatin1Char('0'))
        .toUpper();
}

QString rowText(PanelRow row, const ObjectRecord& shown, Document& document) {
    if (shown.kind == ObjectKind::kSeveral && isEmptyForSeveral(row)) return {};
    const FieldInfo& field = shown.field;
    // Read for every row, but the cases for rows without a property do not use it.
    const int value = propertyValue(shown, infoOf(row).property);
    switch (row) {
        case Row::kObject:
        case Row::kFill:
            return {};
        case Row::kForeColour:
            return colourText(shown.look.foreColour);
        case Row::kBackColour:
            return colourText(shown.look.backColour);
        case Row::kEffects:
            return effectName(effectsOf(shown, shown.kind));
        case Row::kFieldName:
            // Big objects that are fixed show neither a name nor a query, even if the record has
            // one.
            return isBig(shown.kind) && field.fixed ? QString() : field.fieldName;
        case Row::kExpression:
            return field.expression;
        case Row::kQuery:
            // With nothing selected, the query is that of the page.
            if (shown.kind == ObjectKind::kNone) return document.pageSettings().query;
            return isBig(shown.kind) && field.fixed ? QString() : field.query;
        case Row::kFont:
            // The stored number is the row in the document's list of fonts.
            return document.fonts().model()->index(value).data().toString();
        case Row::kFontSize:
            // Stored in tenths: 105 shows as "10.5".
            return QString::number(value / 10.0);
        case Row::kFontScale:
            return QString::number(value);
        case Row::kBackMode:
            // Whatever is not 1 counts as 2, so the cell is not empty for other numbers.
            return choiceText(row, value == 1 ? 1 : 2);
        case Row::kLineDots:
            // Just one of the two width rows has a text. A value of 3 shows "3" here and nothing
            // in the next row; kMillimetres + 50 shows nothing here and "0.50" there.
            return value < kMillimetres ? QString::number(value) : QString();
        case Row::kLineMm:
            return value < kMillimetres ? QString()
                                        : QString::number((value - kMillimetres) / 100.0, 'f', 2);
        case Row::kPolyMode:
        case Row::kPolyClose:
            // The comparison gives 1 or 0, so any other number is shown like 0.
            return choiceText(row, value == 1);
        case Row::kItalic:
        case Row::kBold:
            // Any number but 0 counts as true, and is looked up as 1.
            return choiceText(row, value != 0);
        case Row::kSectionHeight:
            // The converted height is divided by 10 and shown with one decimal, so 2970 becomes
            // "297.0".
            return QString::number(mm10FromTwips(document.pageSettings().sectionHeight) / 10.0, 'f',
                                   1);
        case Row::kTextAlign:
        case Row::kLineStyle:
        case Row::kArcMode:
            return choiceText(row, value);
        default:
            return QString::number(value);
    }
}

// The lists are made once, at the first call, and stay until the program ends, so the returned
// span remains usable. Rows without choices give an empty one.
std::span<const RowChoice> rowChoices(PanelRow row) {
    static const auto all = [] {
        std::array<std::vector<RowChoice>, kRows.size()> lists;
        for (const PanelRowInfo& info : kRows)
            lists[static_cast<std::size_t>(info.row)] = makeChoices(info.row);
        return lists;
    }();
    return all[static_cast<std::size_t>(row)];
}

}  // namespace designer
