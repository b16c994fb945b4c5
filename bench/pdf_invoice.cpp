// Invoices as PDF, 500 pages in one document or a single one: thirty rows of Japanese text in
// rules. This system fills in a form that it has to load first; cairo and libharu are given the
// same texts, whole, with the same rules. Cairo embeds its font always, the others if told to.
#include <string>
#include <vector>

#include "bench/pdf_documents.h"
#include "engine/api/field_setters.h"

namespace {

// Builds the texts of 500 invoices and has each library write the first ones, as many as the
// argument says. Rules and texts are described once, in half points from the top left, and each
// drawing function converts them to its own units. This system gets them as a form whose fields
// are filled page by page, while cairo and libharu draw all of them on every page. The argument
// must not exceed this number, as the pages are the indexes of the invoices.
constexpr int kPages = 500;
constexpr int kRows = 30;
constexpr int kFontHeight = 90;  // tenths of a point

// In half points, y downwards.
struct Text {
    int x;
    int y;
    std::string field;  // empty for a text that is on all pages
    std::string utf8;
    // The same text as in utf8. This system and libharu without an embedded font take this one,
    // cairo and libharu with an embedded font the other.
    std::string cp932;
};
struct Rule {
    int x;
    int y;
    int width;
    int height;  // one of the two is 0
};

// A line above each of the thirty rows, from x 80 to 1100, and six upright ones of 30 * 36 = 1080
// between the columns: 36 rules on a page.
std::vector<Rule> rules() {
    std::vector<Rule> all;
    for (int row = 0; row < kRows; ++row) all.push_back({80, 240 + row * 36, 1020, 0});
    for (const int x : {80, 130, 550, 690, 890, 1100}) all.push_back({x, 240, 0, kRows * 36});
    return all;
}

// Gives 153 texts, 121 of them fields: the number of the invoice and four in each row. Place and
// field name depend on the row alone and never on the index, so that one form fits all invoices.
std::vector<Text> textsOf(int index) {
    constexpr const char* kGoods[] = {"高級再生用紙（白色）", "油性ボールペン黒",
                                      "事務机　両袖型",       "会議用椅子・青",
                                      "請求書封筒　長形３号", "印刷機消耗品一式"};
    std::vector<Text> texts;
    const auto add = [&](int x, int y, const std::string& field, const std::string& text) {
        // Converted here, in advance, so that no library is charged for the change of encoding.
        texts.push_back({x, y, field, text, ox::test::sjis(text)});
    };
    add(480, 80, "", "御請求書");
    add(80, 140, "", "株式会社東京商事　営業部　御中");
    add(880, 140, "number", "No. " + std::to_string(100000 + index));
    for (int row = 0; row < kRows; ++row) {
        const std::string name = std::to_string(row);
        const int y = 248 + row * 36;
        // Values that change with page and row but are the same in every run. Invoice 1 has in row
        // 2 a count of 33 % 90 + 1 = 34 and a price of 371 + 100 = 471, which makes 16014.
        const int count = (index * 7 + row * 13) % 90 + 1;
        const int price = (index * 31 + row * 170) % 9000 + 100;
        add(90, y, "", std::to_string(row + 1));
        add(140, y, "goods" + name, kGoods[(index + row) % 6]);
        add(560, y, "count" + name, std::to_string(count) + " 個");
        add(700, y, "price" + name, std::to_string(price));
        add(900, y, "amount" + name, std::to_string(price * count) + " 円");
    }
    return texts;
}

const std::vector<std::vector<Text>>& invoices() {
    // Made by the first call and kept until the process ends, so later benchmarks use the same
    // texts.
    static const auto all = [] {
        std::vector<std::vector<Text>> made;
        for (int i = 0; i < kPages; ++i) made.push_back(textsOf(i));
        return made;
    }();
    return all;
}

// The first rule, at 80, 240 with a width of 1020, becomes a line from 800, 2400 to 11000, 2400.
ox::test::FormWriter invoiceForm() {
    constexpr int kTwips = 10;  // in half a point
    ox::test::FormWriter form;
    const int font = form.addFont("IPAGothic");
    ox::test::FormPage& page = form.addPage();
    for (const Rule& rule : rules())
        page.line(rule.x * kTwips, rule.y * kTwips, (rule.x + rule.width) * kTwips,
                  (rule.y + rule.height) * kTwips);
    // The first invoice stands for all: it gives the places, the field names and the fixed texts.
    // Its field values are left out, as they are set for each page.
    for (const Text& text : invoices()[0]) {
        const int x = text.x * kTwips, y = text.y * kTwips;
        if (text.field.empty())
            page.text(x, y, 4000, 200, font, kFontHeight, text.utf8);
        else
            page.data(x, y, 4000, 200, font, kFontHeight, text.field, std::string(30, '&'));
    }
    return form;
}

void engine(benchmark::State& state, bool embedded) {
    const std::string form = platform::createTemporaryFile("oxbench");
    invoiceForm().save(form);
    bench::writeForms(state, form, embedded, [](ox::Job& job, std::int64_t page) {
        int errors = 0;
        // Fixed texts are already in the form, so only the 121 fields are set, and each one that
        // fails is counted.
        for (const Text& text : invoices()[static_cast<std::size_t>(page)])
            if (!text.field.empty())
                errors += ox::setFieldText(job, text.field, text.cp932) != ox::kOk;
        return errors;
    });
    platform::deleteFile(form);
}

void Engine(benchmark::State& state) {
    engine(state, false);
}
void EngineEmbedded(benchmark::State& state) {
    engine(state, true);
}

void CairoEmbedded(benchmark::State& state) {
    bench::writeByCairo(state, kFontHeight / 10.0, [&](cairo_t* cairo) {
        for (std::int64_t i = 0; i < state.range(0); ++i) {
            for (const Rule& rule : rules()) {
                cairo_move_to(cairo, rule.x / 2.0, rule.y / 2.0);
                cairo_rel_line_to(cairo, rule.width / 2.0, rule.height / 2.0);
                cairo_stroke(cairo);
            }
            for (const Text& text : invoices()[static_cast<std::size_t>(i)]) {
                // Cairo places text by its baseline, while y is the top of the text; 8 points lead
                // from one to the other at a font of 9 points.
                cairo_move_to(cairo, text.x / 2.0, text.y / 2.0 + 8);
                cairo_show_text(cairo, text.utf8.c_str());
            }
            cairo_show_page(cairo);
        }
    });
}

void haru(benchmark::State& state, bool embedded) {
    bench::writeByHaru(state, embedded, [&](HPDF_Doc document, HPDF_Font font) {
        for (std::int64_t i = 0; i < state.range(0); ++i) {
            HPDF_Page page = HPDF_AddPage(document);
            HPDF_Page_SetWidth(page, 595);
            HPDF_Page_SetHeight(page, 842);
            HPDF_Page_SetLineWidth(page, 0.7F);
            for (const auto& [x, y, width, height] : rules()) {
                // PDF counts y from the bottom of the page, so each y is taken from the height of
                // 842.
                HPDF_Page_MoveTo(page, x / 2.0F, 842 - y / 2.0F);
                HPDF_Page_LineTo(page, (x + width) / 2.0F, 842 - (y + height) / 2.0F);
                HPDF_Page_Stroke(page);
            }
            HPDF_Page_SetFontAndSize(page, font, kFontHeight / 10.0F);
            // Lines may not be drawn inside a text object, so all rules are stroked before it is
            // opened.
            HPDF_Page_BeginText(page);
            // 834 is 842 less the same 8 points to the baseline. A text at y 80 is at 794 from the
            // bottom here and at 48 from the top with cairo, the same place.
            for (const Text& text : invoices()[static_cast<std::size_t>(i)])
                HPDF_Page_TextOut(page, text.x / 2.0F, 834 - text.y / 2.0F,
                                  (embedded ? text.utf8 : text.cp932).c_str());
            HPDF_Page_EndText(page);
        }
    });
}

void Haru(benchmark::State& state) {
    haru(state, false);
}
void HaruEmbedded(benchmark::State& state) {
    haru(state, true);
}

// A single page shows mainly what a document costs to begin and end, 500 pages what each page
// adds.
BENCHMARK(Engine)->Arg(kPages)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(Haru)->Arg(kPages)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(EngineEmbedded)->Arg(kPages)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(HaruEmbedded)->Arg(kPages)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(CairoEmbedded)->Arg(kPages)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
