// A report as the steps of its job, with what each one answers and leaves on the page.
#pragma once

#include "tests/support/form_writer.h"

namespace ox::test {

// Ink that reaches all sides of a rectangle, in 0.01 mm from the corner of an A4 page, and has dots
// of a colour.
struct Mark {
    // A right side of 0 means that the step leaves no mark to look for. The sides are inclusive
    // once they are turned into dots.
    std::int32_t left, top, right, bottom;
    // Written without opacity, with red in the lowest byte. The 0 given here is black, which must
    // then occur as pure black.
    std::uint32_t colour = 0;
    std::int32_t slack = 60;  // letters and charts do not fill their frames
};
// The steps pass the same values as decimal numbers: 255 is red, 16711680 is blue and 65535 is
// yellow.
constexpr std::uint32_t kRed = 0x0000FF, kBlue = 0xFF0000, kYellow = 0x00FFFF;

// The texts are literals, so a step owns nothing and the whole table can be constant. A call and
// its arguments are parted by bars, which therefore cannot occur inside an argument.
struct Step {
    // Name and arguments in C and Java, without the job. % is the folder of the forms.
    const char* call;
    const char* member = "";  // of the printing control, where it is another
    // What C gives back, written as text. A number below zero, such as -72, is an expected error
    // and not a failed test.
    const char* answer = "0";
    Mark mark = {};
};
// As a member it says that the control has no such call. As an answer it makes expectAll skip the
// comparison, though a mark would still be looked for.
constexpr char kNotThere[] = "-";

// Takes the mark first, so that a drawing step need not spell out the member and the answer before
// it, as the order of the fields in Step would demand.
constexpr Step draws(const Mark& mark, const char* call, const char* member = "",
                     const char* answer = "0") {
    return {call, member, answer, mark};
}

// Macros, because the texts are joined to their neighbours as literals, which a constant cannot
// do. They are undefined again below the table, so files that include this one do not see them.
#define OX_PICTURE "tests/data/pictures/colours-24.bmp"
#define OX_PRINTER "OxelReport PDF"

// The order matters, for settings stay until another step changes them: the blue of the first line
// still colours the ellipse and the letters. Marks are looked for after the whole job, so that of
// a field can stand at the step that sets its value. They are also wiped in this order. The rows
// of the grid are therefore taken before the DrawForm step, which still finds the frame around
// them. A new step needs a mark for all the ink it leaves, or the last check in expectAll fails.
constexpr Step kSteps[] = {
    // A printer is asked and set without a job, and left as it was.
    {"", "PrinterName|" OX_PRINTER},
    {"GetString|6", "PrinterDefaultName", OX_PRINTER},
    {"GetPrinterDevMode|" OX_PRINTER, "PrinterDevMode", "1,9,,,100,1,7,600,2,1,600,,1"},
    {"SetPrinterLong|" OX_PRINTER "|1|3", "PrinterSpoolType|3"},
    {"GetPrinterLong|" OX_PRINTER "|1", "PrinterSpoolType", "3"},
    {"SetPrinterLong|" OX_PRINTER "|1|2", "PrinterSpoolType|2"},
    {"SetPrinterLong|" OX_PRINTER "|2|1", "PrinterEnableDevq|1"},
    {"GetPrinterLong|" OX_PRINTER "|2", "PrinterEnableDevq", "1"},
    {"SetPrinterLong|" OX_PRINTER "|2|0", "PrinterEnableDevq|0"},
    {"SetPrinterLong|" OX_PRINTER "|3|1", "PrinterDoCmpleteFirst|1"},
    {"GetPrinterLong|" OX_PRINTER "|3", "PrinterDoCmpleteFirst", "1"},
    {"SetPrinterLong|" OX_PRINTER "|3|0", "PrinterDoCmpleteFirst|0"},
    {"SetPrinterLong|" OX_PRINTER "|4|1", "PrinterKeepPrintedJobs|1"},
    {"GetPrinterLong|" OX_PRINTER "|4", "PrinterKeepPrintedJobs", "1"},
    {"SetPrinterLong|" OX_PRINTER "|4|0", "PrinterKeepPrintedJobs|0"},
    {"SetPrinterLong|" OX_PRINTER "|5|0", "PrinterEmfSpool|0"},
    {"GetPrinterLong|" OX_PRINTER "|5", "PrinterEmfSpool", "0"},
    {"SetPrinterLong|" OX_PRINTER "|5|1", "PrinterEmfSpool|1"},
    {"GetPrinterLong|" OX_PRINTER "|5", "PrinterEmfSpool", "1"},
    {"SetPrinterString|" OX_PRINTER "|3|TEXT", "PrinterDataType|TEXT"},
    {"GetPrinterString|" OX_PRINTER "|3", "PrinterDataType", "TEXT"},
    {"SetPrinterString|" OX_PRINTER "|3|RAW", "PrinterDataType|RAW"},
    {"SetPrinterString|" OX_PRINTER "|2|winprint", "PrinterProcessorName|winprint"},
    {"GetPrinterString|" OX_PRINTER "|2", "PrinterProcessorName", "winprint"},
    {"GetPrinterString|" OX_PRINTER "|1", "PrinterServerName", ""},
    {"GetPrinterString||4", "PrinterAllServerName", ""},
    {"GetPrinterString||5", "PrinterAllProcName", "winprint"},
    {"GetPrinterString|,winprint|6", "PrinterAllDataType", "RAW,TEXT"},

    // Free drawing, on a page without a form.
    {"StartDoc|試験|", "StartDoc"},
    {"SetLong|4|0", "OutLine|0"},
    {"SetLong|5|2", "BackMode|2"},
    {"SetLong|8|65535", "BkColor|65535"},
    {"SetLong|7|16711680", "FrColor|16711680"},
    {"SetLong|1|100", "LineWidth|100"},
    {"SetLong|2|0", "LineStyle|0"},
    draws({1000, 1100, 6000, 2500, kBlue}, "DrawLine|1000|1100|6000|2500"),
    {"SetLong|3|9", "FillPattern|9"},
    draws({7000, 1000, 10000, 2500, kYellow}, "DrawBox|7000|1000|10000|2500|500|6"),
    {"SetLong|3|1", "FillPattern|1"},
    draws({11000, 1000, 14000, 2500, kBlue}, "DrawEllipse|11000|1000|14000|2500"),
    draws({16000, 1000, 19000, 2500, kBlue},
          "DrawArc|13000|1000|19000|4000|19500|2500|16000|500|2"),
    {"SetLong|4|1", "OutLine|1"},
    draws({1000, 4000, 4000, 6000, kBlue}, "DrawPolygon|0|1|1000,4000,4000,4000,2500,6000"),
    // A broken line is as thin as can be.
    {"SetLong|1|1", kNotThere},
    {"SetLong|2|1", "LineStyle|1"},
    draws({1000, 7000, 4000, 7000, kBlue}, "DrawLine|1000|7000|4000|7000"),
    // Without colours, and with those from before.
    {"SetLong|6|0", "ColorMode|0"},
    draws({5000, 7000, 8000, 8000}, "DrawBox|5000|7000|8000|8000|0|0"),
    {"SetLong|6|1", "ColorMode|1"},
    {"SetLong|7|16711680", kNotThere},
    {"SetLong|8|65535", kNotThere},
    draws({5000, 4000, 8000, 6000, kRed}, "DrawImage|5000|4000|8000|6000|0|2|" OX_PICTURE),
    draws({9000, 4100, 11000, 6000, kRed},
          "DrawImageData|9000|4100|11000|6000|0|2|" OX_PICTURE "|" OX_PICTURE),
    draws({12000, 4000, 19000, 9000, kRed, 900},
          "DrawGraph|2|12000|4000|7000|5000|10,20,30,40|ＭＳ ゴシック,9,Arial,8,ＭＳ 明朝,7|"
          "0,50,10,0,円,1|東京,255,16777215,0,1,0,1,大阪,65280,16777215,0,1,0,2|上期,0,下期,255"),
    // Eight characters of six narrow and three wide bars, in whole dots.
    draws({1000, 9000, 3730, 10200}, "DrawBarcode|1000|9000|1200|27,54,0,0,27,54|40|3|1|0|ABC-1",
          "", "*ABC-1R*"),
    {"", "FontSize|300"},
    {"", "FontItalic|1"},
    {"", "FontScale|80"},
    {"", "FontAngle|10"},
    {"SetFont|ＭＳ ゴシック|300|1|0|80|10", "FontName|ＭＳ ゴシック"},
    draws({13100, 12600, 18000, 14000, kBlue, 500},
          "DrawText|8000|12500|18000|14500|3|12|1|0|2|1|0|請求 Total"),
    draws({13100, 16100, 18000, 17500, kBlue, 500},
          "DrawTextW|8000|16000|18000|18000|3|12|1|0|2|1|0|𠮷野 Total",
          "DrawText|8000|16000|18000|18000|3|12|1|0|2|1|0|𠮷野 Total"),
    {"", "FontSize|200"},
    {"", "FontItalic|0"},
    {"", "FontBold|1"},
    {"", "FontAngle|0"},
    {"SetFont|ＭＳ 明朝|200|0|1|80|0", "FontName|ＭＳ 明朝"},
    // The second line stands above the first one, which is at the bottom.
    draws({1000, 15100, 6000, 17000, kBlue, 300},
          "DrawText|1000|12000|6000|17000|3|12|2|0|1|0|1|請求書 Total 1,234"),
    draws({1000, 22100, 6000, 24000, kBlue, 300},
          "DrawTextW|1000|19000|6000|24000|3|12|2|0|1|0|1|𠮷野様 Total 1,234",
          "DrawText|1000|19000|6000|24000|3|12|2|0|1|0|1|𠮷野様 Total 1,234"),
    {"EndPage", "NewPage"},

    // The fields of a form, whose page is chosen by its key.
    {"SetString|1|%", "FormPath|%"},
    {"SetForm|fields.oxf|0|明細|100|300|200", "FormName|fields.oxf"},
    {"", "PageNo|0"},
    {"", "PageKey|明細"},
    {"", "LeftMargin|300"},
    {"", "TopMargin|200"},
    draws({1600, 2800, 3000, 3400, kRed, 300}, "SetFieldText|氏名|■■"),
    {"SetFieldLong|氏名|7|255"},
    {"SetString|3|#", "NumOverFlow|#"},
    draws({1600, 4010, 3000, 5280}, "SetFieldText|金額|12345", "", "-72"),
    {"SetLong|9|0", "CharOverFlow|0"},
    {"SetFieldText|備考|■■■", "", "-72"},
    {"SetString|4|;", "GridSeparator|;"},
    {"SetFieldLong|品目@R1|7|255"},
    draws({1570, 5450, 9190, 5950, kRed}, "SetFieldGrid|品目|1|ねじ;1200"),
    {"SetFieldLong|品目@R2|7|16711680"},
    draws({1570, 6300, 9190, 6800, kBlue}, "SetFieldGridW|品目|2|𠮷;3400",
          "SetFieldGrid|品目|2|𠮷;3400"),
    draws({11730, 2740, 14200, 4000, 0, 100}, "SetFieldBarcode|コード|490123456789", "",
          "4901234567894"),
    {"SetString|2|tests/data/pictures", "ImagePath|tests/data/pictures"},
    draws({11730, 5280, 14270, 7820, kRed}, "SetFieldImage|写真|colours-24.bmp"),
    draws({15540, 5280, 18080, 7820, kRed}, "SetFieldImageData|地図|" OX_PICTURE "|" OX_PICTURE),
    draws({1570, 10360, 11730, 15440, kBlue, 1200}, "SetFieldGraph|売上|10,20,30,40"),
    draws({1570, 5280, 9190, 7820}, "DrawForm|1", "DrawForm"),
    {"GetLong|1", "FormOrient", "1"},
    {"GetLong|2", "FormSize", "9"},
    {"GetLong|3", "FormWidth", "2100"},
    {"GetLong|4", "FormHeight", "2970"},
    {"GetLong|6", "PageCount", "2"},
    {"GetLong|8", "FormXMargin", "127"},
    {"GetLong|9", "FormYMargin", "254"},
    {"GetLong|10", "PrinterXMargin", "42"},
    {"GetLong|11", "PrinterYMargin", "42"},
    {"GetLong|21", "PrinterError", "0"},
    {"GetLong|26", "DrawWidth", "1778"},
    {"GetLong|27", "DrawHeight", "2413"},
    {"GetString|1", "FormTitle", "見積書"},
    {"GetString|2", "FormCreator", "営業部"},
    {"GetString|3", "FormComment", "社外用"},
    {"GetFormString|5", "FormQuery", "SELECT 氏名 FROM 顧客"},
    {"GetFormString|6", "FieldInfo",
     "TEXT\t氏名\t&&&&&&&&&&\r\n"
     "TEXT\t金額\t##0\r\n"
     "TEXT\t備考\t&&&&\r\n"
     "GRID\t品目\tCOLUMN=2\tROW=3\t&&&&\t#,##0\r\n"
     "BARCODE\tコード\tJAN13\r\n"
     "IMAGE\t写真\t\r\n"
     "IMAGE\t地図\t\r\n"
     "GRAPH\t売上\t縦棒\r\n"},
    {"", "FieldName|氏名"},
    {"GetFieldString|3|氏名", "FieldQuery", "顧客.氏名"},
    {"", "FieldName|品目"},
    {"GetFieldLong|品目|11", "GridCols", "2"},
    {"GetFieldLong|品目|12", "GridRows", "3"},
    {"GetFieldPoint|品目", kNotThere, "0,2540,7620,5080"},
    {"", "FieldSx", "0"},
    {"", "FieldSy", "2540"},
    {"", "FieldEx", "7620"},
    {"", "FieldEy", "5080"},
    {"EndPage", "NewPage"},

    // A section at a place of its own.
    {"SetForm|sections.oxf|1||100|300|200", "FormName|sections.oxf"},
    {"SetSection|合計", "SectionKey|合計"},
    {"", "SectionKey", "合計"},
    {"GetLong|24", "SectionHeight", "254"},
    {"SetLong|25|1000", "CurrentTop|1000"},
    draws({6380, 11200, 7700, 12200, 0, 400}, "SetFieldTextW|税込|𠮷", "SetFieldText|税込|𠮷"),
    draws({1300, 11200, 3840, 13740, kRed}, "DrawSection|1", "DrawSection"),
    {"GetLong|25", "CurrentTop", "1254"},
    {"EndPage", "NewPage"},

    // The fourth label of a sheet, at half its size and without the fields.
    {"", "PageNo|1"},
    {"", "FormScale|50"},
    {"SetForm|labels.oxf|1||50|300|200", "FormName|labels.oxf"},
    {"GetLong|12", "LabelPrint", "1"},
    {"GetLong|13", "LabelWidth", "762"},
    {"GetLong|14", "LabelHeight", "381"},
    {"GetLong|15", "LabelHNo", "2"},
    {"GetLong|16", "LabelVNo", "5"},
    {"GetLong|17", "LabelHGap", "50"},
    {"GetLong|18", "LabelVGap", "25"},
    {"SetLong|13|4", "LabelNo|4"},
    {"SetFieldText|氏名|■■"},
    {"", "DrawFormMode|2"},
    draws({9430, 5260, 11970, 7800, kRed}, "DrawForm|2", "DrawForm"),
    {"EndPage", "NewPage"},
    {"EndDoc"},
};

#undef OX_PICTURE
#undef OX_PRINTER

// Places and sizes are in twips, 1440 to the inch, while the marks are in 0.01 mm, so 1440 here is
// 2540 there. The folder must end with a slash, since the names are simply added to it.
inline void saveForms(const std::string& folder) {
    FormWriter fields;
    // At most 32 bytes are copied and no closing zero is written. The three characters take six
    // bytes in Shift_JIS.
    sjis("見積書").copy(fields.header.title, 32);
    sjis("営業部").copy(fields.header.creator, 32);
    sjis("社外用").copy(fields.header.comment, 32);
    const int font = fields.addFont("ＭＳ ゴシック");
    // A first page that must not be drawn: the steps ask for page 0 with the key of the second
    // one, and PageCount has to answer 2.
    fields.addPage("表紙");
    FormPage& page = fields.addPage("明細");
    // In tenths of a millimetre these four are the answers 127, 254, 1778 and 2413. With the
    // margins of 300 and 200 from SetForm, the corner of the fields lies at 1270 + 300 = 1570 and
    // 2540 + 200 = 2740 on the page, where the marks below start.
    page.header.page.marginLeft = 720;
    page.header.page.marginTop = 1440;
    page.header.page.areaWidth = 10080;
    page.header.page.areaHeight = 13680;
    sjis("SELECT 氏名 FROM 顧客").copy(page.header.formQuery, 100);
    // The last text holds the query of the field after a tab, which FieldQuery answers.
    page.data(0, 0, 4320, 720, font, 200, "氏名", "&&&&&&&&&&", "\t顧客.氏名");
    // The pattern has room for three digits, so 12345 gives -72 and its place is filled with the
    // overflow sign that was set before. Its top is 2740 + 1270 = 4010.
    page.data(0, 720, 2160, 720, font, 200, "金額", "##0");
    // Four places are too few for three wide characters, which need six. With CharOverFlow at 0
    // the answer is -72 and the step has no mark, so any ink here would be found as left over.
    page.data(2160, 720, 2160, 720, font, 200, "備考", "&&&&");
    // Two columns of 2160 make up the width of 4320, and three rows share the height of 1440. A
    // row is thus 480 twips or 847 high: the first runs from 5280 to 6127 and the second to 6973,
    // which is where their marks lie.
    page.grid(0, 1440, 4320, 1440, font, 200,
              "品目\t2\t3\t&&&&\t2160\t0\t0\t0\t#,##0\t2160\t0\t0\t0\t1\t1\t1");
    // The step passes twelve digits and the answer has thirteen. The weighted sum is 24 + 3 * 34 =
    // 126, so the check digit is 4.
    page.big(5760, 0, 2880, 720, 11, false, "コード\t1\t0\t126\t-1\t0\t0\t0\t0\t0\t0\t0\t0\t1\t");
    // A square of 2540 whose left side is at 1570 + 10160 = 11730. The other picture starts 2160
    // twips further on, at 15540.
    page.big(5760, 1440, 1440, 1440, 12, false, "写真\t2\t0\t");
    page.big(7920, 1440, 1440, 1440, 12, false, "地図\t2\t0\t");
    // Spans 1570 to 11730 across and 10360 to 15440 down. A chart keeps well inside its frame,
    // hence the large slack of its mark.
    page.big(0, 4320, 5760, 2880, 13, false,
             "売上\t2\t0\t9\t0\t9\t0\t9\t0\t50\t10\t0\t円\t2\t東京\t255\t1\t0\t0\t0\t1\t大阪\t4\t1"
             "\t0\t3\t0\t2\t2\t上期\t0\t下期\t2");
    fields.save(folder + "fields.oxf");

    // Gives both forms below a red square and a text field to the right of it, so that a drawing
    // with its fields can be told from one without them.
    const auto addParts = [](FormWriter& form, FormPage& page, const char* field) {
        Box2Record& box = page.box(0, 0, 1440, 1440);
        // Filled, so the ink reaches all four sides of the mark and is red throughout.
        box.fpat = 1;
        box.fc = kRed;
        page.data(2880, 0, 1440, 720, form.addFont("ＭＳ 明朝"), 300, field, "&&&&");
    };
    FormWriter sections(901);
    // Twice as high as the section that is wanted. Had the key chosen this one, SectionHeight
    // would answer 508 and not 254.
    sections.addPage("見出し").header.labelHeight = 2880;
    FormPage& total = sections.addPage("合計");
    // In a form of sections this is the height of the section. It also moves the place of the next
    // one: CurrentTop goes from 1000 to 1254 once the section is drawn.
    total.header.labelHeight = 1440;
    addParts(sections, total, "税込");
    sections.save(folder + "sections.oxf");

    FormWriter labels;
    FormPage& label = labels.addPage();
    label.header.labelMode = 1;
    // Labels are counted along the row first. With two across, the fourth is the second one in the
    // second row.
    label.header.labelsAcross = 2;
    label.header.labelsDown = 5;
    // Answered as 762 and 381, whatever scale the steps have set.
    label.header.labelWidth = 4320;
    label.header.labelHeight = 2160;
    // 288 twips are 50.8 tenths of a millimetre and 144 are 25.4; the answers 50 and 25 drop the
    // fraction. From one label to the next it is 4320 + 288 twips or 8128, which leads from 1300
    // to the left side of the mark at about 9430.
    label.header.labelGapX = 288;
    label.header.labelGapY = 144;
    // The steps set this field too, but draw the label without it. Any letters would remain on the
    // page as ink without a mark.
    addParts(labels, label, "氏名");
    labels.save(folder + "labels.oxf");
}

}  // namespace ox::test
