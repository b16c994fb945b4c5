// Laying out and drawing texts on a page of 144 dpi: one long text, and many short fields as a form
// has them.
#include <benchmark/benchmark.h>

#include "engine/text/test_page.h"

using namespace ox;

namespace {

std::u16string mixedText(std::size_t length) {
    constexpr std::u16string_view kPart =
        u"請求書の内容を確認し、No.2024-15 にて Please pay soon。";
    std::u16string text;
    while (text.size() < length) text += kPart;
    text.resize(length);
    return text;
}

void PageOfText(benchmark::State& state) {
    TestPage page(210, 297, 144);
    Text2Record record = TestPage::frame(10, 10, 190, 277);
    record.kinsoku = record.wordWrap = 1;
    const std::u16string text = mixedText(static_cast<std::size_t>(state.range(0)));
    for (auto _ : state) page.draw(record, text);
    state.SetComplexityN(state.range(0));
}
BENCHMARK(PageOfText)
    ->RangeMultiplier(2)
    ->Range(750, 3000)
    ->Arg(3000)
    ->Complexity()
    ->Unit(benchmark::kMicrosecond);

// Most of it lies below the frame.
void TextOfAnyLength(benchmark::State& state) {
    TestPage page(210, 297, 144);
    const Text2Record record = TestPage::frame(10, 10, 190, 20);
    const std::u16string text = mixedText(static_cast<std::size_t>(state.range(0)));
    for (auto _ : state) page.draw(record, text);
    state.SetComplexityN(state.range(0));
}
BENCHMARK(TextOfAnyLength)->Range(1 << 10, 1 << 19)->Complexity()->Unit(benchmark::kMicrosecond);

// Two fonts, which change from field to field.
void ThousandShortFields(benchmark::State& state) {
    TestPage page(210, 297, 144);
    for (auto _ : state) {
        for (int i = 0; i < 1000; ++i) {
            Text2Record record = TestPage::frame(10 + i % 5 * 38, 10 + i / 5 * 1.3, 36, 6);
            record.align = 1;
            record.fontSize = i % 2 ? 105 : 90;
            page.draw(record, u"12,345 円");
        }
    }
}
BENCHMARK(ThousandShortFields)->Unit(benchmark::kMillisecond);

}  // namespace
