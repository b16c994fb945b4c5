// 500 pages of an invoice as PDF: thirty rows of Japanese text, rules, a logo and a barcode. The
// same characters, lines and bars go one by one through this system's writer, cairo and libharu.
#include <benchmark/benchmark.h>
#include <cairo-ft.h>
#include <cairo-pdf.h>
#include <hpdf.h>
#include <malloc.h>

#include <cstdint>
#include <string>
#include <vector>

#include "engine/pdf/pdf_writer.h"
#include "engine/pdf/test_device.h"
#include "platform/codepage.h"

namespace {

constexpr int kPages = 500;
constexpr int kRows = 30;
constexpr int kFontHeight = 90;  // tenths of a point
constexpr char kFontFile[] = "/usr/share/fonts/opentype/ipafont-gothic/ipag.ttf";
constexpr int kLogoWidth = 240;
constexpr int kLogoHeight = 80;

// In device units of 1/144 inch, y downwards.
struct Character {
    int x;
    int y;
    char bytes[3];
    char16_t unit;
    unsigned long glyph;
};
struct Box {
    int x;
    int y;
    int width;
    int height;
};
struct Page {
    std::vector<Character> text;
    std::vector<Box> rules;  // width or height 0
    std::vector<Box> bars;
};

class Invoices {
  public:
    Invoices() : logo(kLogoWidth * kLogoHeight * 4) {
        FT_Init_FreeType(&library);
        FT_New_Face(library, kFontFile, 0, &face);
        for (int i = 0; i < kPages; ++i) pages.push_back(page(i));
        for (std::size_t i = 0; i < logo.size(); ++i)
            logo[i] = static_cast<std::uint8_t>(i % 4 == 3 ? 0 : i / 960 * 3 + i % 13);
    }
    ~Invoices() {
        FT_Done_Face(face);
        FT_Done_FreeType(library);
    }
    Invoices(const Invoices&) = delete;
    Invoices& operator=(const Invoices&) = delete;

    FT_Library library = nullptr;
    FT_Face face = nullptr;
    std::vector<Page> pages;
    std::vector<std::uint8_t> logo;  // blue, green, red and a filler byte

  private:
    void addText(Page& page, int x, int y, std::u16string_view text) const {
        for (const char16_t unit : text) {
            Character character{x, y, {}, unit, FT_Get_Char_Index(face, unit)};
            const std::string bytes = platform::cp932FromUtf16({&unit, 1});
            bytes.copy(character.bytes, 2);
            page.text.push_back(character);
            x += bytes.size() == 1 ? 9 : 18;
        }
    }

    static std::u16string number(int value) {
        const std::string digits = std::to_string(value);
        return {digits.begin(), digits.end()};
    }

    Page page(int index) const {
        constexpr std::u16string_view kGoods[] = {u"高級再生用紙（白色）", u"油性ボールペン黒",
                                                  u"事務机　両袖型",       u"会議用椅子・青",
                                                  u"請求書封筒　長形３号", u"印刷機消耗品一式"};
        Page page;
        addText(page, 480, 80, u"御請求書");
        addText(page, 80, 140, u"株式会社東京商事　営業部　御中");
        addText(page, 880, 140, u"No. " + number(100000 + index));
        for (int row = 0; row < kRows; ++row) {
            const int y = 240 + row * 36;
            const int count = (index * 7 + row * 13) % 90 + 1;
            const int price = (index * 31 + row * 170) % 9000 + 100;
            addText(page, 90, y + 8, number(row + 1));
            addText(page, 140, y + 8, kGoods[(index + row) % 6]);
            addText(page, 560, y + 8, number(count) + u" 個");
            addText(page, 700, y + 8, number(price));
            addText(page, 900, y + 8, number(price * count) + u" 円");
            page.rules.push_back({80, y, 1020, 0});
        }
        for (const int x : {80, 130, 550, 690, 890, 1100})
            page.rules.push_back({x, 240, 0, kRows * 36});
        for (int i = 0, x = 700; i < 60; ++i, x += 2 + (index + i) % 3 * 2)
            page.bars.push_back({x, 1400, 2 + (index * i) % 2 * 2, 80});
        return page;
    }
};

const Invoices& invoices() {
    static const Invoices all;
    return all;
}

std::int64_t heapInUse() {
    const auto info = mallinfo2();
    return static_cast<std::int64_t>(info.uordblks + info.hblkhd);
}

void ours(benchmark::State& state, bool embedded) {
    const Invoices& all = invoices();
    const ox::TestDevice device;
    ox::Dib logo;
    logo.width = kLogoWidth;
    logo.height = -kLogoHeight;
    logo.bitCount = 32;
    logo.bits = all.logo;
    std::size_t size = 0;
    std::int64_t growth = 0;
    for (auto _ : state) {
        ox::PdfWriter writer;
        if (embedded) writer.embedFont(device.dc, "*");
        writer.setPageSize(595, 842);
        writer.startDoc("invoice");
        std::int64_t afterFirst = 0;
        for (const Page& page : all.pages) {
            writer.startPage();
            writer.beginPageContent();
            writer.setFill({1});
            writer.setTextColor(0);
            writer.selectFont(device.dc, "IPAGothic", {kFontHeight});
            char16_t failed = 0;
            for (const Character& c : page.text) writer.textOut(c.x, c.y, c.bytes, failed);
            for (const Box& rule : page.rules) {
                writer.moveTo(rule.x, rule.y);
                writer.lineTo(rule.x + rule.width, rule.y + rule.height);
                writer.strokePath();
            }
            writer.setPen(ox::kNoPdfPen);
            for (const Box& bar : page.bars)
                writer.rectangle(bar.x, bar.y, bar.x + bar.width, bar.y + bar.height);
            writer.drawDib("logo", 80, 30, kLogoWidth, kLogoHeight, logo, 0x00CC0020);
            writer.endPageContent();
            writer.endPage();
            if (afterFirst == 0) afterFirst = heapInUse();
        }
        growth = heapInUse() - afterFirst;
        writer.endDoc();
        size = 0;
        writer.writeDocument([&size](std::string_view bytes) {
            size += bytes.size();
            return true;
        });
    }
    state.counters["pdfBytes"] = static_cast<double>(size);
    state.counters["heapGrowth"] = static_cast<double>(growth);
}

void Writer(benchmark::State& state) {
    ours(state, false);
}
void WriterEmbedded(benchmark::State& state) {
    ours(state, true);
}

void Cairo(benchmark::State& state) {
    const Invoices& all = invoices();
    std::size_t size = 0;
    for (auto _ : state) {
        size = 0;
        const auto count = [](void* total, const unsigned char*, unsigned length) {
            *static_cast<std::size_t*>(total) += length;
            return CAIRO_STATUS_SUCCESS;
        };
        cairo_surface_t* surface = cairo_pdf_surface_create_for_stream(count, &size, 595, 842);
        cairo_surface_t* logo = cairo_image_surface_create_for_data(
            const_cast<unsigned char*>(all.logo.data()), CAIRO_FORMAT_RGB24, kLogoWidth,
            kLogoHeight, kLogoWidth * 4);
        cairo_font_face_t* face = cairo_ft_font_face_create_for_ft_face(all.face, 0);
        cairo_t* cairo = cairo_create(surface);
        cairo_set_font_face(cairo, face);
        cairo_set_font_size(cairo, kFontHeight / 10.0);
        cairo_set_line_width(cairo, 0.5);
        for (const Page& page : all.pages) {
            cairo_set_source_rgb(cairo, 0, 0, 0);
            for (const Character& c : page.text) {
                const cairo_glyph_t glyph{c.glyph, c.x / 2.0, c.y / 2.0 + 8};
                cairo_show_glyphs(cairo, &glyph, 1);
            }
            for (const Box& rule : page.rules) {
                cairo_move_to(cairo, rule.x / 2.0, rule.y / 2.0);
                cairo_rel_line_to(cairo, rule.width / 2.0, rule.height / 2.0);
                cairo_stroke(cairo);
            }
            for (const Box& bar : page.bars) {
                cairo_rectangle(cairo, bar.x / 2.0, bar.y / 2.0, bar.width / 2.0, bar.height / 2.0);
                cairo_fill(cairo);
            }
            cairo_save(cairo);
            cairo_translate(cairo, 40, 15);
            cairo_scale(cairo, 0.5, 0.5);
            cairo_set_source_surface(cairo, logo, 0, 0);
            cairo_paint(cairo);
            cairo_restore(cairo);
            cairo_show_page(cairo);
        }
        cairo_destroy(cairo);
        cairo_font_face_destroy(face);
        cairo_surface_destroy(logo);
        cairo_surface_finish(surface);
        cairo_surface_destroy(surface);
    }
    state.counters["pdfBytes"] = static_cast<double>(size);
}

void Haru(benchmark::State& state) {
    const Invoices& all = invoices();
    std::vector<std::uint8_t> pixels;
    for (std::size_t i = 0; i < all.logo.size(); i += 4)
        pixels.insert(pixels.end(), {all.logo[i + 2], all.logo[i + 1], all.logo[i]});
    std::size_t size = 0;
    for (auto _ : state) {
        HPDF_Doc document = HPDF_New(nullptr, nullptr);
        HPDF_SetCompressionMode(document, HPDF_COMP_ALL);
        HPDF_UseJPFonts(document);
        HPDF_UseJPEncodings(document);
        HPDF_Font font = HPDF_GetFont(document, "MS-Gothic", "90ms-RKSJ-H");
        HPDF_Image logo = HPDF_LoadRawImageFromMem(document, pixels.data(), kLogoWidth, kLogoHeight,
                                                   HPDF_CS_DEVICE_RGB, 8);
        for (const Page& page : all.pages) {
            HPDF_Page out = HPDF_AddPage(document);
            HPDF_Page_SetWidth(out, 595);
            HPDF_Page_SetHeight(out, 842);
            HPDF_Page_SetFontAndSize(out, font, kFontHeight / 10.0F);
            HPDF_Page_SetLineWidth(out, 0.5F);
            HPDF_Page_BeginText(out);
            for (const Character& c : page.text)
                HPDF_Page_TextOut(out, c.x / 2.0F, 834 - c.y / 2.0F, c.bytes);
            HPDF_Page_EndText(out);
            for (const Box& rule : page.rules) {
                HPDF_Page_MoveTo(out, rule.x / 2.0F, 842 - rule.y / 2.0F);
                HPDF_Page_LineTo(out, (rule.x + rule.width) / 2.0F,
                                 842 - (rule.y + rule.height) / 2.0F);
                HPDF_Page_Stroke(out);
            }
            for (const Box& bar : page.bars) {
                HPDF_Page_Rectangle(out, bar.x / 2.0F, 842 - (bar.y + bar.height) / 2.0F,
                                    bar.width / 2.0F, bar.height / 2.0F);
                HPDF_Page_Fill(out);
            }
            HPDF_Page_DrawImage(out, logo, 40, 787, kLogoWidth / 2.0F, kLogoHeight / 2.0F);
        }
        HPDF_SaveToStream(document);
        size = HPDF_GetStreamSize(document);
        HPDF_Free(document);
    }
    state.counters["pdfBytes"] = static_cast<double>(size);
}

BENCHMARK(Writer)->Unit(benchmark::kMillisecond);
BENCHMARK(WriterEmbedded)->Unit(benchmark::kMillisecond);
BENCHMARK(Cairo)->Unit(benchmark::kMillisecond);
BENCHMARK(Haru)->Unit(benchmark::kMillisecond);

}  // namespace
