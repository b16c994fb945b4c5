// Drawing on memory contexts, at the size of a page of 600 dpi where it matters.
#include "platform/gdi.h"

#include <benchmark/benchmark.h>

#include <vector>

#include "platform/draw/test_page.h"

namespace platform::inline oxlayer {
namespace {

// Times single GDI calls on memory contexts, mostly on a page of 4960 by 7016 pixels. Each
// benchmark makes its page and selects its pen or brush before the loop, so that only drawing is
// measured; selectPen alone measures the handling of the objects. use() selects an object and
// gives up its handle at once, so the benchmarks need not keep it or delete it later.
struct Page : TestPage {
    using TestPage::TestPage;
    void use(HGDIOBJ object) {
        SelectObject(dc, object);
        DeleteObject(object);
    }
};

// A4 at 600 dots per inch: 210 mm / 25.4 * 600 is about 4960, and 297 mm gives 7016.
constexpr int kWidth = 4960;
constexpr int kHeight = 7016;

// Takes over the brush and deletes it after the loop. The right and bottom edges of a rectangle
// are not part of it, so exactly side * side pixels of 4 bytes are filled: 1,000,000 bytes a round
// for a side of 500.
void fill(benchmark::State& state, HBRUSH brush) {
    Page page(kWidth, kHeight);
    const auto side = static_cast<int>(state.range(0));
    const RECT rect{3, 3, 3 + side, 3 + side};
    for (auto _ : state) FillRect(page.dc, &rect, brush);
    state.SetBytesProcessed(state.iterations() * 4 * side * side);
    DeleteObject(brush);
}
void solidFill(benchmark::State& state) {
    fill(state, CreateSolidBrush(RGB(1, 2, 3)));
}
void hatchFill(benchmark::State& state) {
    fill(state, CreateHatchBrush(HS_DIAGCROSS, 0));
}
BENCHMARK(solidFill)->Arg(10)->Arg(500)->Arg(4900);
BENCHMARK(hatchFill)->Arg(10)->Arg(500)->Arg(4900);

// A frame of a form: pen width, then size.
void frame(benchmark::State& state) {
    Page page(kWidth, kHeight);
    page.use(CreatePen(PS_SOLID, static_cast<int>(state.range(0)), 0));
    // With a hollow brush Rectangle draws the border only; otherwise filling the inside would
    // outweigh the pen.
    SelectObject(page.dc, GetStockObject(HOLLOW_BRUSH));
    const auto side = static_cast<int>(state.range(1));
    for (auto _ : state) Rectangle(page.dc, 10, 10, 10 + side, 10 + side / 2);
}
BENCHMARK(frame)->ArgsProduct({{1, 6}, {400, 4800}});

void line(benchmark::State& state) {
    Page page(kWidth, kHeight);
    page.use(CreatePen(static_cast<int>(state.range(2)), static_cast<int>(state.range(0)), 0));
    for (auto _ : state) {
        // LineTo leaves the current position at the end of the line, so without this every line
        // after the first would have no length.
        MoveToEx(page.dc, 10, 10, nullptr);
        LineTo(page.dc, 4000, 10 + static_cast<int>(state.range(1)));
    }
}
BENCHMARK(line)->ArgNames({"width", "rise", "style"})->ArgsProduct({{1, 6}, {0, 1500}, {PS_SOLID}});
// Dots are measured with a pen of width 1 only, as GDI draws the dotted styles of CreatePen for
// thin pens.
BENCHMARK(line)->ArgNames({"width", "rise", "style"})->ArgsProduct({{1}, {0, 1500}, {PS_DOT}});

void ellipse(benchmark::State& state) {
    Page page(kWidth, kHeight);
    page.use(CreatePen(PS_SOLID, static_cast<int>(state.range(0)), 0));
    for (auto _ : state) Ellipse(page.dc, 10, 10, 610, 410);
}
BENCHMARK(ellipse)->Arg(1)->Arg(6);

void polygon(benchmark::State& state) {
    Page page(kWidth, kHeight);
    page.use(state.range(0) ? CreateHatchBrush(HS_CROSS, 0) : CreateSolidBrush(RGB(9, 9, 9)));
    // The last corner lies inside the line between its neighbours, so the shape has a dent and is
    // not convex.
    const POINT corners[] = {{10, 10}, {900, 200}, {700, 800}, {100, 700}, {400, 300}};
    for (auto _ : state) Polygon(page.dc, corners, 5);
}
BENCHMARK(polygon)->ArgName("hatched")->Arg(0)->Arg(1);

void copyPage(benchmark::State& state) {
    Page from(kWidth, kHeight);
    Page to(kWidth, kHeight);
    for (auto _ : state) BitBlt(to.dc, 0, 0, kWidth, kHeight, from.dc, 0, 0, SRCCOPY);
    // One copy moves 4 * 4960 * 7016 = 139,197,440 bytes.
    state.SetBytesProcessed(state.iterations() * 4 * kWidth * kHeight);
}
BENCHMARK(copyPage)->Unit(benchmark::kMillisecond);

// A photograph of 3000 x 2000, 24 bits, in another size: stretch mode, width.
void stretchPicture(benchmark::State& state) {
    Page page(kWidth, kHeight);
    BITMAPINFO info{};
    info.bmiHeader.biWidth = 3000;
    info.bmiHeader.biHeight = 2000;
    info.bmiHeader.biBitCount = 24;
    // A row has 9000 bytes, already a multiple of 4 as a DIB needs, so there is no padding to add.
    const std::vector<std::uint8_t> bits(3000 * 2000 * 3, 77);
    SetStretchBltMode(page.dc, static_cast<int>(state.range(0)));
    const auto width = static_cast<int>(state.range(1));
    for (auto _ : state)
        StretchDIBits(page.dc, 0, 0, width, width * 2 / 3, 0, 0, 3000, 2000, bits.data(), &info,
                      DIB_RGB_COLORS, SRCCOPY);
}
// Width 600 shrinks the picture to a fifth, 3000 keeps its size and 4500 enlarges it by half. The
// height is two thirds of the width, so the proportions stay.
BENCHMARK(stretchPicture)
    ->Unit(benchmark::kMillisecond)
    ->ArgNames({"mode", "width"})
    ->ArgsProduct({{BLACKONWHITE, HALFTONE}, {600, 3000, 4500}});

// What a drawer does around each object.
void selectPen(benchmark::State& state) {
    Page page(100, 100);
    for (auto _ : state) {
        const HPEN pen = CreatePen(PS_SOLID, 1, 0);
        const HGDIOBJ old = SelectObject(page.dc, pen);
        // The old pen goes back first, so that the new one is no longer in use when it is deleted.
        SelectObject(page.dc, old);
        DeleteObject(pen);
    }
}
// One, two, four and eight threads, each with its own page and pens: a time that grows with them
// comes from what the threads share.
BENCHMARK(selectPen)->ThreadRange(1, 8);

}  // namespace
}  // namespace platform::inline oxlayer
