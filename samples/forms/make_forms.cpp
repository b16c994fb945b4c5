// Makes the forms of the samples, so that a change of their design can be followed in this file.
// Usage: make_forms FOLDER
#include <iconv.h>

#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "oxedit101.h"

namespace {

// Colours are 0xBBGGRR, with red in the lowest byte: in kRed that byte is D0, and the other two
// are 2A.
constexpr std::int32_t kInk = 0x302820;
constexpr std::int32_t kNavy = 0x5E3A1F;
constexpr std::int32_t kStripe = 0xFAF6F2;
constexpr std::int32_t kRule = 0xC8BCB0;
constexpr std::int32_t kRed = 0x2A2AD0;
constexpr std::int32_t kWhite = 0xFFFFFF;

// The values are handed on as numbers, in the info structures and in the text of the grid, so
// their order matters. Those of Font must also match the numbers 0 and 1 in the font list of
// newForm().
enum Align { kLeft, kRight, kCentre };
enum Font { kGothic, kMincho };
constexpr std::int32_t kMiddleOfFrame = 3;  // one line
constexpr std::int32_t kBarcode = 11;

// No shadow, frame or gradient; their sizes wait for somebody to switch them on.
constexpr ExtendedDrawAttributes kPlainShape{
    1, 100, 1,  0,  0, 50,  50,  50,  0, 50, 25,  0,   500, 250,      0,   0xFFFFFF,
    1, 100, 45, 50, 0, 100, 100, 200, 0, 2,  200, 200, 0,   0xFFFFFF, 300, 0};
// Differs from kPlainShape in two members. Text and fields are put with this one, boxes and lines
// with the other.
constexpr ExtendedDrawAttributes kPlainText = [] {
    ExtendedDrawAttributes look = kPlainShape;
    look.frameSize = 50;
    look.frameFlat = 0;
    return look;
}();

// Ends the program on any negative result, so callers need no error path. Zero and positive
// results pass, which is why a failure told in another way has to be turned into -1 first.
void check(std::int32_t result, const char* what) {
    if (result >= 0) return;
    std::fprintf(stderr, "%s: error %d\n", what, result);
    std::exit(1);
}

// Forms keep their texts in code page 932.
std::string sjis(std::string_view utf8) {
    const iconv_t converter = iconv_open("CP932", "UTF-8");
    // Twice the UTF-8 length is more than enough, as no character gets longer in code page 932.
    std::string out(utf8.size() * 2, '\0');
    char* from = const_cast<char*>(utf8.data());
    char* to = out.data();
    std::size_t fromLeft = utf8.size();
    std::size_t toLeft = out.size();
    const bool failed = iconv(converter, &from, &fromLeft, &to, &toLeft) == std::size_t(-1);
    iconv_close(converter);
    // A character that code page 932 lacks stops the program here, after the converter has been
    // closed.
    check(failed ? -1 : 0, "character code");
    // Cuts off what was not written. Three kanji are 9 bytes of UTF-8, so the buffer has 18; 6 are
    // written, 12 are left over, and the string ends up with 6.
    out.resize(out.size() - toLeft);
    return out;
}

// Millimetres to the nearest twip: 7 mm are 396.85, so 397, and 190 mm are 10772.
std::int32_t mm(double length) {
    return static_cast<std::int32_t>(std::lround(length * 1440 / 25.4));
}

// Callers name just the members that differ from these defaults. Such initializers have to follow
// the order of declaration, so moving a member breaks them.
struct Letters {
    Font font = kGothic;
    double points = 9;
    Align align = kLeft;
    std::int32_t colour = kInk;
    bool bold = false;
    std::int32_t lineFeed = kMiddleOfFrame;
    // The two extra pitches are added to a base of 128 in lettersInfo(), so 0 leaves the normal
    // distance.
    std::int32_t extraCharPitch = 0;
    std::int32_t extraLinePitch = 0;
    bool kinsoku = false;
    std::int32_t direction = 0;
};

// A page of a form. Places are in millimetres from the corner of its drawing area.
class Sheet {
  public:
    // Keeps the handle without owning it: save() frees the form, and the sheet must not be used
    // after that. The sheet also hands out the field numbers, so there should be one sheet for a
    // form.
    explicit Sheet(std::int32_t form) : form_(form) {}

    void text(double x, double y, double width, double height, const Letters& letters,
              const char* text) {
        const std::string bytes = sjis(text);
        TextInfo info = lettersInfo<TextInfo>(x, y, width, height, letters, bytes);
        check(blyTextPutInfo(form_, &info, &kPlainText, bytes.c_str(), 0, nullptr), text);
    }
    void data(double x, double y, double width, double height, const Letters& letters,
              const char* name, const std::string& mask = kAnyText) {
        // Numbers follow the order of the calls, starting with 1. Grids and barcodes draw from the
        // same counter.
        field(x, y, width, height, letters, ++lastField_, name, mask, "");
    }
    // An amount that the form works out, after all those before it.
    void total(double x, double y, double width, double height, Letters letters, const char* name,
               const char* expression) {
        // The letters come by value, so this change does not reach the caller.
        letters.align = kRight;
        // A total has a number from 1001 up, but uses up an ordinary one as well. In the invoice
        // base10 is 12, tax10 is 1001, and base8 is then 14, not 13.
        ++lastField_;
        field(x, y, width, height, letters, ++lastTotal_, name, "#,###,###,##0", expression);
    }
    void fill(double x, double y, double width, double height, std::int32_t colour) {
        box(x, y, width, height, 0, colour, 1, 0);
    }
    void frame(double x, double y, double width, double height, double line, std::int32_t colour,
               std::int32_t round = 0) {
        box(x, y, width, height, lineWidth(line), colour, 0, round);
    }
    void line(double x1, double y1, double x2, double y2, double width, std::int32_t colour) {
        LineInfo info{};
        info.sx = mm(x1);
        info.sy = mm(y1);
        // The difference of two rounded ends, not the rounded difference, so lines that share an
        // end in millimetres meet on the same twip. It is negative for a line that runs to the
        // left.
        info.width = mm(x2) - mm(x1);
        info.height = mm(y2) - mm(y1);
        info.lwidth = lineWidth(width);
        info.bmode = 1;
        info.fc = colour;
        info.bc = kWhite;
        info.lcap = 2;  // flat
        check(blyLinePutInfo(form_, &info, &kPlainShape), "line");
    }
    // The height is in twips, unlike the other lengths, so that the caller can pass a whole
    // multiple of its row height.
    void grid(double x, double y, double width, std::int32_t height, double points,
              const std::string& parameters) {
        const std::string bytes = sjis(parameters);
        check(blyGridPutInfo(form_, mm(x), mm(y), mm(width), height, length(bytes), ++lastField_,
                             128, 0, 0, -1, tenths(points), 100, kInk, kWhite, bytes.c_str()),
              "grid");
    }
    void barcode(double x, double y, double width, double height, const char* parameters) {
        const std::string bytes = sjis(parameters);
        check(blyBigPutInfo(form_, mm(x), mm(y), mm(width), mm(height), 0, kBarcode, length(bytes),
                            ++lastField_, bytes.c_str()),
              "barcode");
    }

  private:
    static std::int32_t tenths(double points) {
        return static_cast<std::int32_t>(std::lround(points * 10));
    }
    static std::int32_t lineWidth(double millimetres) {
        // Hundredths of a millimetre on top of 0x10000: a line of 0.4 mm becomes 65536 + 40 =
        // 65576.
        return 0x10000 + static_cast<std::int32_t>(std::lround(millimetres * 100));
    }
    // Lengths count the bytes of the converted text, not its characters, so they must be taken
    // after sjis().
    static std::int32_t length(const std::string& bytes) {
        return static_cast<std::int32_t>(bytes.size());
    }

    // Works for TextInfo and DataInfo because both have members of these names. What is not set
    // here stays zero, and field() adds the number of the field afterwards.
    template <class Info>
    static Info lettersInfo(double x, double y, double width, double height, const Letters& letters,
                            const std::string& bytes) {
        Info info{};
        info.sx = mm(x);
        info.sy = mm(y);
        info.width = mm(width);
        info.height = mm(height);
        info.fc = letters.colour;
        info.bc = kWhite;
        info.bmode = 1;
        info.fpat = 1;
        info.align = letters.align;
        info.xscale = 100;
        info.fontNo = letters.font;
        info.direction = letters.direction;
        // Sizes are in tenths of a point, so 9.5 points become 95.
        info.size = tenths(letters.points);
        info.linePitch = 128 + letters.extraLinePitch;
        info.charPitch = 128 + letters.extraCharPitch;
        info.bold = letters.bold;
        info.kinsoku = letters.kinsoku;
        info.lineFeed = letters.lineFeed;
        info.columns = 1;
        info.lineDistance = 50;
        info.textLen = length(bytes);
        return info;
    }
    void field(double x, double y, double width, double height, const Letters& letters,
               std::int32_t number, const char* name, const std::string& mask,
               const char* expression) {
        // The parts are separated by tabs, for example tax10, its mask and base10*0.1, then an
        // empty part and 0. A tab inside a name or a mask would shift all that follows. The
        // expression is empty for a plain field, but its place stays.
        const std::string bytes =
            sjis(std::string(name) + "\t" + mask + "\t" + expression + "\t\t0");
        DataInfo info = lettersInfo<DataInfo>(x, y, width, height, letters, bytes);
        info.fieldNo = number;
        check(blyDataPutInfo(form_, &info, &kPlainText, bytes.c_str()), name);
    }
    void box(double x, double y, double width, double height, std::int32_t line,
             std::int32_t colour, std::int32_t fill, std::int32_t round) {
        BoxInfo info{};
        info.sx = mm(x);
        info.sy = mm(y);
        info.width = mm(width);
        info.height = mm(height);
        info.lwidth = line;
        info.bmode = 1;
        info.fpat = fill;
        info.round = round;
        // Set just for rounded boxes; a box with square corners has 0 in both members.
        info.roundPos = round ? 15 : 0;
        info.fc = colour;
        info.bc = kWhite;
        check(blyBoxPutInfo(form_, &info, &kPlainShape), "box");
    }

    // Room for as many characters as fit any frame here.
    inline static const std::string kAnyText = std::string(80, '&');

    const std::int32_t form_;
    // Both counters are raised before use, so the first numbers are 1 and 1001.
    std::int32_t lastField_ = 0;
    std::int32_t lastTotal_ = 1000;
};

struct Column {
    const char* title;
    const char* mask;
    double width;
    Align align;
};

// How far its texts stay away from the lines between the columns, 0.1 mm.
int inset(const Column& column) {
    // Positive moves the text to the right, away from the left line, and negative to the left,
    // away from the right one. Centred text needs neither.
    return column.align == kLeft ? 15 : column.align == kRight ? -15 : 0;
}

// The widths are in millimetres and add up to 190, the kWidth of addItems(). Changing one means
// taking the difference from another, or the lines and the grid no longer fit the frame.
constexpr Column kColumns[] = {
    {"No.", "##", 10, kCentre},
    {"品　名　・　摘　要", "&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&&", 78, kLeft},
    {"数量", "##,##0.#", 17, kRight},
    {"単位", "&&&&&&", 13, kCentre},
    {"単価", "##,###,##0", 25, kRight},
    {"税率", "&&&&&", 14, kCentre},
    {"金額", "##,###,###,##0", 33, kRight},
};

// Draws the table by hand, then lays a grid of the same measures over it for the values. Fills
// come before lines and titles, as a later object covers an earlier one. With top at 88 the rows
// run from 95 to 207.
void addItems(Sheet& sheet, double top) {
    constexpr int kRows = 16;
    constexpr double kHead = 7, kRow = 7, kWidth = 190;
    sheet.fill(0, top, kWidth, kHead, kNavy);
    double x = 0;
    for (const Column& column : kColumns) {
        sheet.text(x, top, column.width, kHead, {.align = kCentre, .colour = kWhite}, column.title);
        x += column.width;
    }
    top += kHead;
    // Every second row, beginning with the second: 8 stripes for 16 rows.
    for (int row = 1; row < kRows; row += 2) sheet.fill(0, top + row * kRow, kWidth, kRow, kStripe);
    for (int row = 1; row < kRows; ++row)
        sheet.line(0, top + row * kRow, kWidth, top + row * kRow, 0.1, kRule);
    x = 0;
    for (const Column& column : kColumns) {
        // The left edge at x = 0 gets no line, so there are six of them between the seven columns.
        if (x > 0) sheet.line(x, top, x, top + kRows * kRow, 0.1, kRule);
        x += column.width;
    }
    sheet.line(0, top + kRows * kRow, kWidth, top + kRows * kRow, 0.4, kNavy);

    // The grid writes the cells; its own lines would have the colour of its text.
    std::string parameters =
        "items\t" + std::to_string(std::size(kColumns)) + "\t" + std::to_string(kRows);
    // Five parts for each column: mask, width in twips, alignment, inset and 0. The first column
    // gives ##, 567, 2, 0 and 0.
    for (const Column& column : kColumns)
        parameters += std::string("\t") + column.mask + "\t" + std::to_string(mm(column.width)) +
                      "\t" + std::to_string(column.align) + "\t" + std::to_string(inset(column)) +
                      "\t0";
    parameters += "\t0\t0\t0\t\t0\t0";
    for (const Column& column : kColumns)
        parameters += std::string("\t") + column.title + "\t" + std::to_string(kGothic) +
                      "\t95\t100\t0\t0\t3\t128\t128\t0";
    // The height is 16 times the rounded row, 397 * 16 = 6352 twips. Rounding 112 mm as a whole
    // would give 6350, which is no multiple of 16.
    sheet.grid(0, top, kWidth, mm(kRow) * kRows, 9.5, parameters);
}

void addSender(Sheet& sheet) {
    constexpr double kX = 118;
    sheet.text(kX, 20, 72, 7, {.font = kMincho, .points = 14}, "サンプル商事株式会社");
    const char* const lines[] = {"〒105-0011", "東京都港区芝公園9-8-7 見本ビル4階",
                                 "TEL 03-0000-1234　FAX 03-0000-1235", "登録番号 T0000000000000"};
    double y = 28.5;
    for (const char* line : lines) {
        // The four lines start at 28.5, 33.3, 38.1 and 42.9.
        sheet.text(kX, y, 72, 4.5, {}, line);
        y += 4.8;
    }
    // The company's seal, over the end of its name.
    constexpr double kSeal = 17, kSealX = 173, kSealY = 15.5;
    sheet.frame(kSealX, kSealY, kSeal, kSeal, 0.6, kRed, 100);
    const char* const columns[] = {"サンプル", "商事株式", "会社之印"};
    // Vertical writing runs from right to left, so the first column is the rightmost: the columns
    // start at 184, 178.8 and 173.6, inside a seal that spans 173 to 190.
    for (int i = 0; i < 3; ++i)
        sheet.text(kSealX + kSeal - 6 - i * 5.2, kSealY + 1, 5.2, kSeal - 2,
                   {.font = kMincho, .points = 10.5, .colour = kRed, .direction = 1}, columns[i]);
}

// Draws the frame for the amount but not the amount, which makeInvoice() adds at the end, when the
// total it refers to exists.
void addAmount(Sheet& sheet) {
    sheet.text(0, 61, 95, 5, {.points = 10}, "下記のとおりご請求申し上げます。");
    sheet.fill(0, 68, 34, 15, kNavy);
    sheet.text(0, 69.5, 34, 6, {.points = 10.5, .align = kCentre, .colour = kWhite}, "ご請求金額");
    sheet.text(0, 75.5, 34, 5, {.points = 8.5, .align = kCentre, .colour = kWhite}, "（消費税込）");
    sheet.frame(0, 68, 98, 15, 0.4, kNavy);
    sheet.text(36, 68, 9, 15, {.points = 20, .bold = true}, "￥");

    struct Row {
        const char* title;
        const char* field;
        const char* mask;
    };
    // A null mask means the default one of Sheet::data().
    const Row rows[] = {{"件　　名", "subject", nullptr},
                        {"支払期限", "due", "YYYY年M月D日"},
                        {"振 込 先", "bank", nullptr}};
    double y = 68;
    for (const auto& [title, field, mask] : rows) {
        sheet.text(104, y, 18, 5, {.colour = kNavy}, title);
        if (mask)
            sheet.data(122, y, 68, 5, {}, field, mask);
        else
            sheet.data(122, y, 68, 5, {}, field);
        // The lines lie at 73, 78 and 83, the last level with the bottom of the frame on the left.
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
    // The order counts: a total is worked out after those before it, so each tax follows its base
    // and the sum comes last. An empty expression marks a value that the program using the form
    // supplies.
    const Row rows[] = {{"10％対象　小計", "base10", ""},
                        {"消費税（10％）", "tax10", "base10*0.1"},
                        {"8％対象　小計（※軽減税率）", "base8", ""},
                        {"消費税（8％）", "tax8", "base8*0.08"},
                        {"合　計", "total", "base10+tax10+base8+tax8"}};
    double y = top;
    for (const auto& [title, field, expression] : rows) {
        const bool last = std::string_view(field) == "total";
        // The stripe goes in before the texts so that it lies under them. It is 0.8 mm taller than
        // a row and ends at the closing line below.
        if (last) sheet.fill(kX, y, 78, kRow + 0.8, kStripe);
        sheet.text(kX + 2, y, 46, kRow, {.points = last ? 10.5 : 9.0}, title);
        const Letters letters{.points = last ? 12 : 9.5, .align = kRight, .bold = last};
        if (*expression)
            sheet.total(kX + 45, y, 31.5, kRow, letters, field, expression);
        else
            sheet.data(kX + 45, y, 31.5, kRow, letters, field, "#,###,###,##0");
        y += kRow;
        if (!last) sheet.line(kX, y, 190, y, 0.1, kRule);
    }
    sheet.line(kX, y + 0.8, 190, y + 0.8, 0.4, kNavy);

    sheet.text(0, top, 30, 5, {.colour = kNavy}, "備考");
    sheet.frame(0, top + 5, 105, 27.6, 0.1, kRule);
    // As many lines as it takes.
    sheet.data(2, top + 6.5, 101, 25, {.lineFeed = 0, .extraLinePitch = 4, .kinsoku = true},
               "notes", std::string(400, '&'));
}

void addFoot(Sheet& sheet, double top) {
    sheet.barcode(0, top + 2, 70, 11, "barcode\t3\t0\t110\t29\t72\t0\t0\t29\t72\t0\t0\t29\t0\t");
    sheet.data(0, top + 13.5, 62, 4, {.points = 8.5}, "barcode text");

    constexpr double kSide = 19, kHead = 5;
    const char* const titles[] = {"承認", "確認", "担当"};
    // Three boxes of 19 mm end at the right edge, so the first starts at 190 - 57 = 133.
    double x = 190 - 3 * kSide;
    for (const char* title : titles) {
        sheet.frame(x, top, kSide, kHead, 0.15, kInk);
        sheet.text(x, top, kSide, kHead, {.points = 8, .align = kCentre}, title);
        sheet.frame(x, top + kHead, kSide, 17, 0.15, kInk);
        x += kSide;
    }
}

// Sizes are in twips. With across at 0, as by default, newForm() makes an ordinary page.
struct Labels {
    std::int32_t across = 0;
    std::int32_t down = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;
};

// A4 upright, with one page and two fonts.
std::int32_t newForm(const char* title, const char* pageKey, std::int32_t marginLeft,
                     std::int32_t marginTop, const Labels& labels = {}) {
    constexpr std::int32_t kWidth = 11906, kHeight = 16838, kGrid = 5669;  // a grid of 1 mm
    // A handle of 0 means failure, but check() lets 0 pass, so it is turned into -1.
    const std::int32_t form = blyInitMemAlloc();
    check(form ? 0 : -1, "blyInitMemAlloc");
    // Closing marks that may not begin a line, and below them opening marks that may not end one.
    // Of the texts here the notes ask for this, through kinsoku.
    const std::string lineHead =
        sjis("、。，．・：；？！゛゜ヽヾゝゞ々ー’”）〕］｝〉》」』】!),.:;?]}");
    const std::string lineEnd = sjis("‘“（〔［｛〈《「『【([{");
    check(blyPutGlbInfo(form, 0, 0, 0, 0, 1, 96, 0, "", "", sjis(title).c_str(), "", "",
                        lineHead.c_str(), lineEnd.c_str(), ""),
          "blyPutGlbInfo");
    // The last two switches would blur barcodes and character sizes.
    check(blyPutVbInfo(form, 1, 0, 0, 0, 0, 100, 1, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, kWhite, 0, 0, 0,
                       0, 0, 0, 0),
          "blyPutVbInfo");
    const bool sheet = labels.across > 0;
    // The drawing area is the paper less both margins. The invoice gets 11906 - 2 * 567 = 10772
    // twips, exactly mm(190), the width its parts are laid out for.
    check(blyPutFormInfo(form, 5, 1, kWidth, kHeight, kWidth - 2 * marginLeft,
                         kHeight - 2 * marginTop, marginLeft, marginTop, kGrid, kGrid, 3, 3,
                         pageKey, "", sheet, labels.across, labels.down, labels.width,
                         labels.height, 0, 0, ""),
          "blyPutFormInfo");
    // Room for what the call writes back; nothing here reads it.
    char changedNumbers[100];
    check(blyCheckFontInfo(form, sjis("0,ＭＳ Ｐゴシック,1,0,128,1,ＭＳ Ｐ明朝,1,0,128,").c_str(),
                           changedNumbers),
          "blyCheckFontInfo");
    return form;
}

// Has to be the last use of the form, since the handle is freed at the end. If writing fails,
// check() ends the program before that.
void save(std::int32_t form, const std::string& path) {
    check(blyObjectsUnselect(form), "blyObjectsUnselect");
    check(blyFormFileWrite(form, path.c_str()), path.c_str());
    check(blyTermMemFree(form), "blyTermMemFree");
}

// The order of the calls decides the numbers of the fields, so moving one renumbers those after
// it. The parts are stacked by hand: items end at 207, totals at 243.8 and the foot at 274, within
// a drawing area about 277 mm high.
void makeInvoice(const std::string& path) {
    constexpr std::int32_t kMargin = 567;
    const std::int32_t form = newForm("請求書", "invoice", kMargin, kMargin);
    Sheet sheet(form);
    const Letters small{.points = 9.5};
    const Letters smallRight{.points = 9.5, .align = kRight};

    sheet.text(0, 0, 90, 12, {.font = kMincho, .points = 25, .colour = kNavy, .extraCharPitch = 9},
               "請求書");
    sheet.text(126, 1, 20, 5, {.colour = kNavy}, "請求番号");
    sheet.data(146, 1, 44, 5, smallRight, "number");
    sheet.text(126, 6.5, 20, 5, {.colour = kNavy}, "請 求 日");
    sheet.data(146, 6.5, 44, 5, smallRight, "date", "GGGE年M月D日");
    sheet.line(0, 13, 190, 13, 0.8, kNavy);

    sheet.data(0, 20, 98, 5, small, "post code");
    sheet.data(0, 25.5, 98, 5, small, "address");
    sheet.data(0, 31, 98, 5, small, "building");
    sheet.data(0, 38.5, 98, 8, {.font = kMincho, .points = 15}, "customer");
    sheet.line(0, 47.5, 98, 47.5, 0.2, kInk);
    sheet.data(0, 49, 98, 6, {.points = 10.5}, "person");

    addSender(sheet);
    addAmount(sheet);
    addItems(sheet, 88);
    addTotals(sheet, 211);
    addFoot(sheet, 252);
    // Repeats the total inside the frame that addAmount() drew. It has to follow addTotals(),
    // where total gets 1003, as this one gets 1004 and is worked out later.
    sheet.total(44, 68, 52, 15, {.points = 20, .bold = true}, "amount", "total");
    save(form, path);
}

// Twelve labels on A4.
void makeLabels(const std::string& path) {
    constexpr double kWidth = 86.4, kHeight = 42.3;
    const Labels labels{2, 6, mm(kWidth), mm(kHeight)};
    // Half of what the labels leave free goes to each side. Labels of 4898 by 2398 twips give
    // margins of (11906 - 9796) / 2 = 1055 and (16838 - 14388) / 2 = 1225, so the drawing area is
    // exactly two labels wide and six high.
    const std::int32_t form =
        newForm("宛名ラベル", "label", (11906 - labels.across * labels.width) / 2,
                (16838 - labels.down * labels.height) / 2, labels);
    Sheet sheet(form);
    // Places count from the corner of a single label, so all of them must stay within 86.4 by 42.3
    // mm. The fields reach 82 across, and the barcode ends at 39.
    sheet.data(6, 4, 40, 5, {.points = 10.5}, "post code");
    sheet.data(6, 9.5, 76, 5, {.points = 9.5}, "address");
    sheet.data(6, 14.5, 76, 5, {.points = 9.5}, "building");
    sheet.data(6, 21, 76, 5, {.font = kMincho, .points = 10.5}, "company");
    sheet.data(10, 26, 72, 7, {.font = kMincho, .points = 16}, "person");
    sheet.barcode(6, 35, 76, 4, "barcode\t8\t0\t29\t288\t96\t0\t0\t48\t48\t0\t0\t0\t0\t");
    save(form, path);
}

}  // namespace

// Returns 2 for a wrong call. A step that fails ends the program with 1 inside check(), and an
// invoice already written then stays in the folder.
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
