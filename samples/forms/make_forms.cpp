// Makes the forms of the samples, so that a change of their design can be followed in this file.
// Usage: make_forms FOLDER
#include <cmath>
#include <cstdio>

#include "tests/support/form_writer.h"

using ox::test::FormPage;
using ox::test::FormWriter;
using platform::COLORREF;

namespace {

constexpr COLORREF kInk = 0x302820;
constexpr COLORREF kNavy = 0x5E3A1F;
constexpr COLORREF kStripe = 0xFAF6F2;
constexpr COLORREF kRule = 0xC8BCB0;
constexpr COLORREF kRed = 0x2A2AD0;
constexpr COLORREF kWhite = 0xFFFFFF;

enum Align : std::int16_t { kLeft, kRight, kCentre };
constexpr std::uint8_t kMiddleOfFrame = 3;  // one line

std::int32_t mm(double length) {
    return static_cast<std::int32_t>(std::lround(length * 1440 / 25.4));
}

// Places things in millimetres from the corner of the drawing area.
class Sheet {
  public:
    Sheet(FormPage& page, int gothic, int mincho) : page_(page), gothic(gothic), mincho(mincho) {}

    ox::Text2Record& text(double x, double y, double width, double height, int font, double points,
                          const char* text, Align align = kLeft, COLORREF colour = kInk) {
        return style(page_.text(mm(x), mm(y), mm(width), mm(height), font, tenths(points), text),
                     align, colour);
    }
    ox::Data2Record& data(double x, double y, double width, double height, int font, double points,
                          const char* name, Align align = kLeft, const std::string& mask = kAnyText,
                          const char* expression = "") {
        return style(page_.data(mm(x), mm(y), mm(width), mm(height), font, tenths(points), name,
                                mask, expression),
                     align, kInk);
    }
    // An amount that the form works out, after all those before it.
    ox::Data2Record& total(double x, double y, double width, double height, double points,
                           const char* name, const char* expression) {
        ox::Data2Record& field =
            data(x, y, width, height, gothic, points, name, kRight, "###,###,##0", expression);
        field.fieldNo = nextTotal_++;
        return field;
    }
    void fill(double x, double y, double width, double height, COLORREF colour) {
        ox::Box2Record& box = page_.box(mm(x), mm(y), mm(width), mm(height));
        box.fpat = 1;
        box.fc = colour;
        box.lwidth = 0;
    }
    ox::Box2Record& frame(double x, double y, double width, double height, double line,
                          COLORREF colour) {
        ox::Box2Record& box = page_.box(mm(x), mm(y), mm(width), mm(height));
        box.fc = colour;
        box.lwidth = lineWidth(line);
        return box;
    }
    void line(double x1, double y1, double x2, double y2, double width, COLORREF colour) {
        ox::Line2Record& line = page_.line(mm(x1), mm(y1), mm(x2), mm(y2));
        line.fc = colour;
        line.lwidth = lineWidth(width);
        line.cap = 2;  // flat
    }
    FormPage& page() { return page_; }

  private:
    static int tenths(double points) { return static_cast<int>(std::lround(points * 10)); }
    static std::int32_t lineWidth(double millimetres) {
        return 0x10000 + static_cast<std::int32_t>(std::lround(millimetres * 100));
    }
    template <class Record>
    static Record& style(Record& record, Align align, COLORREF colour) {
        record.align = align;
        record.fc = colour;
        record.lineFeed = kMiddleOfFrame;
        record.lineSpacing = 50;
        return record;
    }

    // Room for as many characters as fit any frame here.
    inline static const std::string kAnyText = std::string(80, '&');

    FormPage& page_;
    std::int16_t nextTotal_ = 1001;

  public:
    const int gothic;
    const int mincho;
};

struct Column {
    const char* title;
    const char* mask;
    double width;
    Align align;
};

// How far its texts stay away from the lines between the columns, 0.1 mm.
int inset(const Column& column) {
    return column.align == kLeft ? 15 : column.align == kRight ? -15 : 0;
}

constexpr Column kColumns[] = {
    {"No.", "##", 10, kCentre},
    {"品　名　・　摘　要", "&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&", 78, kLeft},
    {"数量", "#,###,##0.##", 17, kRight},
    {"単位", "&&&&&&", 13, kCentre},
    {"単価", "#,###,###,##0", 25, kRight},
    {"税率", "&&&&&", 14, kCentre},
    {"金額", "##,###,###,##0", 33, kRight},
};

void addItems(Sheet& sheet, double top) {
    constexpr int kRows = 16;
    constexpr double kHead = 7, kRow = 7, kWidth = 190;
    sheet.fill(0, top, kWidth, kHead, kNavy);
    double x = 0;
    for (const Column& column : kColumns) {
        sheet.text(x, top, column.width, kHead, sheet.gothic, 9, column.title, kCentre, kWhite);
        x += column.width;
    }
    top += kHead;
    for (int row = 1; row < kRows; row += 2) sheet.fill(0, top + row * kRow, kWidth, kRow, kStripe);
    for (int row = 1; row < kRows; ++row)
        sheet.line(0, top + row * kRow, kWidth, top + row * kRow, 0.1, kRule);
    x = 0;
    for (const Column& column : kColumns) {
        if (x > 0) sheet.line(x, top, x, top + kRows * kRow, 0.1, kRule);
        x += column.width;
    }
    sheet.line(0, top + kRows * kRow, kWidth, top + kRows * kRow, 0.4, kNavy);

    // The grid writes the cells; its own lines would have the colour of its text.
    std::string parameters =
        "items\t" + std::to_string(std::size(kColumns)) + "\t" + std::to_string(kRows);
    for (const Column& column : kColumns)
        parameters += std::string("\t") + column.mask + "\t" + std::to_string(mm(column.width)) +
                      "\t" + std::to_string(column.align) + "\t" + std::to_string(inset(column)) +
                      "\t0";
    parameters += "\t20\t20\t20\t\t0\t0";
    for (const Column& column : kColumns)
        parameters += std::string("\t") + column.title + "\t" + std::to_string(sheet.gothic) +
                      "\t95\t100\t0\t0\t3\t128\t128\t0";
    ox::GridRecord& grid =
        sheet.page().grid(0, mm(top), mm(kWidth), mm(kRow) * kRows, -1, 95, parameters);
    grid.fc = kInk;
}

void addSender(Sheet& sheet) {
    constexpr double kX = 118;
    sheet.text(kX, 20, 72, 7, sheet.mincho, 14, "サンプル商事株式会社");
    const char* const lines[] = {"〒105-0011", "東京都港区芝公園9-8-7 見本ビル4階",
                                 "TEL 03-0000-1234　FAX 03-0000-1235", "登録番号 T0000000000000"};
    double y = 28.5;
    for (const char* line : lines) {
        sheet.text(kX, y, 72, 4.5, sheet.gothic, 9, line);
        y += 4.8;
    }
    // The company's seal, over the end of its name.
    constexpr double kSeal = 17, kSealX = 173, kSealY = 15.5;
    ox::Box2Record& seal = sheet.frame(kSealX, kSealY, kSeal, kSeal, 0.6, kRed);
    seal.round = 100;
    seal.cornerMask = 15;
    const char* const columns[] = {"サンプル", "商事株式", "会社之印"};
    for (int i = 0; i < 3; ++i) {
        ox::Text2Record& text = sheet.text(kSealX + kSeal - 6 - i * 5.2, kSealY + 1, 5.2, kSeal - 2,
                                           sheet.mincho, 10.5, columns[i], kLeft, kRed);
        text.direction = 1;
    }
}

void addAmount(Sheet& sheet) {
    sheet.text(0, 61, 95, 5, sheet.gothic, 10, "下記のとおりご請求申し上げます。");
    sheet.fill(0, 68, 34, 15, kNavy);
    sheet.text(0, 69.5, 34, 6, sheet.gothic, 10.5, "ご請求金額", kCentre, kWhite);
    sheet.text(0, 75.5, 34, 5, sheet.gothic, 8.5, "（消費税込）", kCentre, kWhite);
    sheet.frame(0, 68, 98, 15, 0.4, kNavy);
    sheet.text(42, 68, 9, 15, sheet.gothic, 20, "￥").bold = 1;

    struct Row {
        const char* title;
        const char* field;
        const char* mask;
    };
    const Row rows[] = {{"件　　名", "subject", nullptr},
                        {"支払期限", "due", "YYYY年M月D日"},
                        {"振 込 先", "bank", nullptr}};
    double y = 68;
    for (const auto& [title, field, mask] : rows) {
        sheet.text(104, y, 18, 5, sheet.gothic, 9, title, kLeft, kNavy);
        if (mask)
            sheet.data(122, y, 68, 5, sheet.gothic, 9, field, kLeft, mask);
        else
            sheet.data(122, y, 68, 5, sheet.gothic, 9, field);
        sheet.line(104, y + 5, 190, y + 5, 0.1, kRule);
        y += 5;
    }
}

void addTotals(Sheet& sheet, double top) {
    constexpr double kX = 112, kRow = 6.4;
    struct Row {
        const char* title;
        const char* field;
        const char* expression;
    };
    const Row rows[] = {{"10％対象　小計", "base10", ""},
                        {"消費税（10％）", "tax10", "base10*0.1"},
                        {"8％対象　小計（※軽減税率）", "base8", ""},
                        {"消費税（8％）", "tax8", "base8*0.08"},
                        {"合　計", "total", "base10+tax10+base8+tax8"}};
    double y = top;
    for (const auto& [title, field, expression] : rows) {
        const bool last = std::string_view(field) == "total";
        if (last) sheet.fill(kX, y, 78, kRow + 0.8, kStripe);
        sheet.text(kX + 2, y, 46, kRow, sheet.gothic, last ? 10.5 : 9, title);
        const double points = last ? 12 : 9.5;
        if (*expression)
            sheet.total(kX + 45, y, 31.5, kRow, points, field, expression).bold = last;
        else
            sheet.data(kX + 45, y, 31.5, kRow, sheet.gothic, points, field, kRight, "###,###,##0");
        y += kRow;
        if (!last) sheet.line(kX, y, 190, y, 0.1, kRule);
    }
    sheet.line(kX, y + 0.8, 190, y + 0.8, 0.4, kNavy);

    sheet.text(0, top, 30, 5, sheet.gothic, 9, "備考", kLeft, kNavy);
    sheet.frame(0, top + 5, 105, 27.6, 0.1, kRule);
    ox::Data2Record& notes =
        sheet.data(2, top + 6.5, 101, 25, sheet.gothic, 9, "notes", kLeft, std::string(400, '&'));
    notes.lineFeed = 0;  // as many lines as it takes
    notes.kinsoku = 1;
    notes.linePitch = 128 + 4;
}

void addFoot(Sheet& sheet, double top) {
    sheet.page().big(mm(0), mm(top + 2), mm(70), mm(11), 11, false,
                     "barcode\t3\t0\t110\t29\t72\t0\t0\t29\t72\t0\t0\t29\t0\t");
    sheet.data(0, top + 13.5, 62, 4, sheet.gothic, 8.5, "barcode text");

    constexpr double kSide = 19, kHead = 5;
    const char* const titles[] = {"承認", "確認", "担当"};
    double x = 190 - 3 * kSide;
    for (const char* title : titles) {
        sheet.frame(x, top, kSide, kHead, 0.15, kInk);
        sheet.text(x, top, kSide, kHead, sheet.gothic, 8, title, kCentre);
        sheet.frame(x, top + kHead, kSide, 17, 0.15, kInk);
        x += kSide;
    }
}

template <std::size_t size>
void store(char (&field)[size], const char* text) {
    ox::test::sjis(text).copy(field, size - 1);
}

FormWriter newForm(const char* title) {
    FormWriter form;
    store(form.header.title, title);
    form.header.optionFlags = 3;  // exact barcodes and character sizes
    store(form.header.lineHeadKinsoku,
          "、。，．・：；？！゛゜ヽヾゝゞ々ー’”）〕］｝〉》」』】!),.:;?]}");
    store(form.header.lineEndKinsoku, "‘“（〔［｛〈《「『【([{");
    return form;
}

void makeInvoice(const std::string& path) {
    FormWriter form = newForm("請求書");
    const int gothic = form.addFont("ＭＳ Ｐゴシック");
    const int mincho = form.addFont("ＭＳ Ｐ明朝");
    Sheet sheet(form.addPage("invoice"), gothic, mincho);

    ox::Text2Record& title = sheet.text(0, 0, 90, 12, mincho, 25, "請求書", kLeft, kNavy);
    title.charPitch = 128 + 9;
    sheet.text(126, 1, 20, 5, gothic, 9, "請求番号", kLeft, kNavy);
    sheet.data(146, 1, 44, 5, gothic, 9.5, "number", kRight);
    sheet.text(126, 6.5, 20, 5, gothic, 9, "請 求 日", kLeft, kNavy);
    sheet.data(146, 6.5, 44, 5, gothic, 9.5, "date", kRight, "GGGE年M月D日");
    sheet.line(0, 13, 190, 13, 0.8, kNavy);

    sheet.data(0, 20, 98, 5, gothic, 9.5, "post code");
    sheet.data(0, 25.5, 98, 5, gothic, 9.5, "address");
    sheet.data(0, 31, 98, 5, gothic, 9.5, "building");
    sheet.data(0, 38.5, 98, 8, mincho, 15, "customer");
    sheet.line(0, 47.5, 98, 47.5, 0.2, kInk);
    sheet.data(0, 49, 98, 6, gothic, 10.5, "person");

    addSender(sheet);
    addAmount(sheet);
    addItems(sheet, 88);
    addTotals(sheet, 211);
    addFoot(sheet, 252);
    sheet.total(48, 68, 46, 15, 22, "amount", "total").bold = 1;
    form.save(path);
}

// Twelve labels on A4.
void makeLabels(const std::string& path) {
    constexpr double kWidth = 86.4, kHeight = 42.3;
    FormWriter form = newForm("宛名ラベル");
    const int gothic = form.addFont("ＭＳ Ｐゴシック");
    const int mincho = form.addFont("ＭＳ Ｐ明朝");
    Sheet sheet(form.addPage("label"), gothic, mincho);
    ox::SectionHeader& header = sheet.page().header;
    header.labelMode = 1;
    header.labelsAcross = 2;
    header.labelsDown = 6;
    header.labelWidth = mm(kWidth);
    header.labelHeight = mm(kHeight);
    header.page.marginLeft = (header.page.paperWidth - 2 * mm(kWidth)) / 2;
    header.page.marginTop = (header.page.paperHeight - 6 * mm(kHeight)) / 2;
    header.page.areaWidth = mm(kWidth);
    header.page.areaHeight = mm(kHeight);

    sheet.data(6, 4, 40, 5, gothic, 10.5, "post code");
    sheet.data(6, 9.5, 76, 5, gothic, 9.5, "address");
    sheet.data(6, 14.5, 76, 5, gothic, 9.5, "building");
    sheet.data(6, 21, 76, 5, mincho, 10.5, "company");
    sheet.data(10, 26, 72, 7, mincho, 16, "person");
    sheet.page().big(mm(6), mm(35), mm(76), mm(4), 11, false,
                     "barcode\t8\t0\t29\t288\t96\t0\t0\t48\t48\t0\t0\t0\t0\t");
    form.save(path);
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        std::fputs("Usage: make_forms FOLDER\n", stderr);
        return 2;
    }
    const std::string folder = argv[1];
    makeInvoice(folder + "/invoice.oxf");
    makeLabels(folder + "/labels.oxf");
    return 0;
}
