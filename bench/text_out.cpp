// Measuring and drawing as a report does it: character by character, a font for each record.
#include <benchmark/benchmark.h>

#include <string>

#include "platform/codepage.h"
#include "platform/font.h"
#include "platform/gdi.h"

namespace {

using namespace platform;

// Converted once and then shared, so that the loops measure the text calls and not this
// conversion.
const std::string& sampleText() {
    static const std::string text = cp932FromUtf8(
        "請求書 No.12345 株式会社山田製作所 御中 下記の通りご請求申し上げます。金額\\1,234,567-");
    return text;
}

HFONT createFont(const char* face, int height) {
    return CreateFontA(height, 0, 0, 0, 400, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0,
                       cp932FromUtf8(face).c_str());
}

// A white bitmap with a device context to draw on. The context comes from its member initialiser,
// so it exists before the constructor selects the bitmap into it.
struct Page {
    Page(int width, int height, bool smooth) {
        bitmap = CreateBitmap(width, height, 1, 32, nullptr);
        SelectObject(dc, bitmap);
        PatBlt(dc, 0, 0, width, height, WHITENESS);
        SetBkMode(dc, TRANSPARENT);
        setTextSmoothing(dc, smooth);
    }
    ~Page() {
        // The context goes first, because GDI does not delete a bitmap that is still selected into
        // one.
        DeleteDC(dc);
        DeleteObject(bitmap);
    }
    // Takes the font over: callers pass a new one and keep no handle to it.
    void use(HFONT font) {
        SelectObject(dc, font);
        DeleteObject(font);
    }
    const HDC dc = CreateCompatibleDC(0);
    HBITMAP bitmap;
};

// Calls back with the start and the byte length of each character and returns how many there were.
// Characters of code page 932 take one or two bytes, so the position moves by the length while the
// count moves by one.
template <class Call>
std::int64_t eachCharacter(const std::string& text, Call call) {
    std::int64_t count = 0;
    for (std::size_t i = 0; i < text.size(); ++count) {
        const std::size_t length = firstCharLength(std::string_view(text).substr(i));
        call(text.data() + i, static_cast<int>(length));
        i += length;
    }
    return count;
}

void MeasureCharacters(benchmark::State& state) {
    // Nothing is drawn here, so a single pixel will do.
    Page page(1, 1, false);
    page.use(createFont("ＭＳ 明朝", -3360));
    std::int64_t characters = 0;
    for (auto _ : state)
        characters += eachCharacter(sampleText(), [&](const char* text, int length) {
            SIZE size;
            GetTextExtentPoint32A(page.dc, text, length, &size);
            benchmark::DoNotOptimize(size);
        });
    state.SetItemsProcessed(characters);
}
BENCHMARK(MeasureCharacters)->ThreadRange(1, 8)->UseRealTime();

void CreateFontForARecord(benchmark::State& state) {
    Page page(1, 1, false);
    for (auto _ : state) page.use(createFont("ＭＳ ゴシック", -44));
}
BENCHMARK(CreateFontForARecord);

// Height, and whether edges are grey.
void DrawCharacters(benchmark::State& state) {
    const int height = static_cast<int>(state.range(0));
    // Wide enough for the whole text: a byte takes half the height, so 50 heights hold 100 bytes,
    // more than the sample has.
    Page page(height * 50, height * 2, state.range(1) != 0);
    page.use(createFont("ＭＳ 明朝", -height));
    std::int64_t characters = 0;
    for (auto _ : state) {
        int x = 0;
        characters += eachCharacter(sampleText(), [&](const char* text, int length) {
            TextOutA(page.dc, x, 0, text, length);
            // A character of two bytes advances by the full height, one of a single byte by half:
            // 44 and 22 at height 44.
            x += height * length / 2;
        });
    }
    state.SetItemsProcessed(characters);
}
BENCHMARK(DrawCharacters)
    ->Args({14, 1})
    ->Args({44, 0})
    ->Args({44, 1})
    ->Args({88, 0})
    ->Args({88, 1})
    ->Args({600, 1});

// Every thread runs this function with a page and font of its own; only the sample text is shared.
// 2200 by 88 is again 50 by 2 times the height of 44.
void DrawCharactersInThreads(benchmark::State& state) {
    Page page(2200, 88, true);
    page.use(createFont("ＭＳ 明朝", -44));
    std::int64_t characters = 0;
    for (auto _ : state) {
        int x = 0;
        characters += eachCharacter(sampleText(), [&](const char* text, int length) {
            TextOutA(page.dc, x, 0, text, length);
            x += 22 * length;
        });
    }
    state.SetItemsProcessed(characters);
}
BENCHMARK(DrawCharactersInThreads)->ThreadRange(1, 8)->UseRealTime();

void ConvertCodePage(benchmark::State& state) {
    // There and back again, while the bytes of the text are counted once for each round.
    for (auto _ : state) benchmark::DoNotOptimize(cp932FromUtf16(utf16From932(sampleText())));
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations() * sampleText().size()));
}
BENCHMARK(ConvertCodePage);

}  // namespace
