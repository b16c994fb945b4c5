/*
 * Builds the parameters of a chart from the tokens of a form object's text and the position and
 * size in its record. chartFromInfo settles kind and values first, then reads fonts, scale and
 * fills from fixed places; the series begin where GraphText finds them. GraphTokens turns runs of
 * neighbouring tokens into whole fonts, scales, fills and series. Scatter charts end early with
 * their x scale and points; the others go on to series and categories, whose places depend on the
 * counts before them.
 */
#include "engine/chart/graph_object.h"

#include <algorithm>
#include <iterator>

#include "engine/chart/series_colours.h"
#include "engine/form/graph_text.h"
#include "engine/form/units.h"

namespace ox {

using platform::COLORREF;

namespace {

constexpr std::int32_t kScatter = static_cast<std::int32_t>(ChartKind::kScatter);
constexpr COLORREF kWhite = 0xFFFFFF;

// What a number of the designer's lists stands for; beyond the table, the last argument.
template <typename T, std::size_t size>
T choice(const T (&table)[size], std::int32_t number, T otherwise) {
    // std::ssize is signed, so a negative number is not turned into a huge one by the comparison.
    // Pen style 1 gives 2, while 5 is past the table and gives 0.
    return number >= 0 && number < std::ssize(table) ? table[number] : otherwise;
}

std::int32_t graphPenStyle(std::int32_t value) {
    constexpr std::int32_t kStyles[] = {0, 2, 1, 3, 4};
    return choice(kStyles, value, 0);
}

std::int32_t graphFillKind(std::int32_t value) {
    constexpr std::int32_t kFills[] = {1, 8, 9, 6, 7, 10, 11};
    return choice(kFills, value, 1);
}

std::string graphFaceName(std::string_view token) {
    constexpr std::string_view kFaces[] = {
        "\x82\x6c\x82\x72 \x83\x53\x83\x56\x83\x62\x83\x4e",  // "ＭＳ ゴシック"
        "\x82\x6c\x82\x72 \x96\xbe\x92\xa9",                  // "ＭＳ 明朝"
        "Arial",
        "Courier New",
        "Times New Roman",
        "System"};
    // Digits are a place in the table, other text is the face name itself: "2" is Arial, and "9",
    // past the table, goes on as it stands. all_of holds for an empty token too, hence the first
    // check.
    const bool isNumber =
        !token.empty() && std::ranges::all_of(token, [](char c) { return c >= '0' && c <= '9'; });
    return chartFace(choice(kFaces, isNumber ? toNumber(token) : -1, token));
}

class GraphTokens {
  public:
    GraphTokens(const TokenList& tokens, bool inColour) : tokens_(tokens), inColour_(inColour) {}

    ChartFont font(std::int64_t first) const {
        // A damaged one leaves no room for the sum.
        const std::int32_t size = std::min(tokens_.number(first + 1), ChartFont::kLargest);
        return {graphFaceName(tokens_[first]), size + 5};
    }
    COLORREF colour(std::int64_t token, COLORREF inMonochrome = 0) const {
        // Without colour the stored number does not matter: the second colour of a series becomes
        // white, the other colours black.
        return inColour_ ? graphColour(tokens_.number(token)) : inMonochrome;
    }
    // Minimum, maximum, step, colour and unit.
    ChartScale scale(std::int64_t first) const {
        return chartScale(tokens_[first], tokens_[first + 1], tokens_[first + 2], colour(first + 3),
                          tokens_[first + 4]);
    }
    // Takes eleven tokens, so a fill from token 15 ends right before one from token 26.
    ChartFill fill(std::int64_t first) const {
        const auto at = [&](std::int64_t i) { return tokens_.number(first + i); };
        return {at(0), at(1), at(2), at(3), at(4), at(5), at(6), at(7), at(8), at(9), at(10)};
    }
    ChartSeries series(std::int64_t first) const {
        return {chartName(tokens_[first]),
                colour(first + 1),
                colour(first + 2, kWhite),
                colour(first + 3),
                graphFillKind(tokens_.number(first + 4)),
                graphPenStyle(tokens_.number(first + 5)),
                tokens_.number(first + 6)};
    }

  private:
    const TokenList& tokens_;
    const bool inColour_;
};

// All that follows the parameters, separators included.
std::string_view valuesInText(const TokenList& tokens, std::int64_t first) {
    const auto count = static_cast<std::int64_t>(tokens.size());
    if (first < 0 || first >= count) return {};
    // The tokens are views that lie in one text in their order, so the stretch from the first
    // wanted one to the end of the last holds the separators between them.
    const std::string_view last = tokens[count - 1];
    const char* start = tokens[first].data();
    return {start, static_cast<std::size_t>(last.data() + last.size() - start)};
}

}  // namespace

std::optional<ChartParams> chartFromInfo(bool inColour, const BigRecord& record,
                                         const std::string& info,
                                         std::optional<std::string_view> values) {
    const TokenList tokens(info);
    const GraphText places(tokens);
    const GraphTokens read(tokens, inColour);
    const std::int32_t kind = tokens.number(1);
    // Empty values from the caller do not fall back to those in the text; the result is then
    // nothing.
    const std::string_view data = values ? *values : valuesInText(tokens, places.queryToken());
    if (kind < 1 || kind > 10 || data.empty()) return std::nullopt;

    ChartParams chart;
    chart.kind = static_cast<ChartKind>(kind);
    setChartRect(chart, twipsToHundredthMm(record.sx), twipsToHundredthMm(record.sy),
                 twipsToHundredthMm(record.width), twipsToHundredthMm(record.height));
    chart.valueFont = read.font(2);
    chart.scale = read.scale(8);
    chart.legend = true;
    if (tokens[13] == "V7") {
        chart.legend = tokens[14] != "1";
        // An empty token 15 leaves out both fills, the floor's too.
        if (!tokens[15].empty()) {
            chart.wallFill = read.fill(15);
            chart.floorFill = read.fill(26);
        }
    }

    const std::int64_t first = places.seriesCountToken();
    // In a scatter chart the x scale of five tokens stands where others have the series count; a
    // number and a colour follow it.
    if (kind == kScatter) {
        chart.data = chartData(data);
        chart.categoryFont = read.font(4);
        chart.xScale = read.scale(first);
        chart.scatter = {scatterPoints(chart.data), tokens.number(first + 5) + 1,
                         read.colour(first + 6), 1000};
        return chart;
    }
    chart.seriesFont = read.font(4);
    chart.categoryFont = read.font(6);
    // A damaged text may promise more than it holds.
    const auto size = static_cast<std::int64_t>(tokens.size());
    std::int64_t at = first + 1;
    for (std::int64_t i = tokens.number(first); i > 0 && at < size; --i, at += 7)
        chart.series.push_back(read.series(at));
    // Read again from the numbers, because without colour the series already hold black and white,
    // and the greys are worked out from the real colours.
    std::vector<COLORREF> colours;
    for (std::size_t i = 0; i < chart.series.size(); ++i)
        colours.push_back(graphColour(tokens.number(first + 2 + 7 * static_cast<std::int64_t>(i))));
    setSolidColours(chart.series, colours, inColour);
    // After two complete series, at is first + 15, the place of the category count; the increment
    // moves on to the first name.
    std::int64_t categories = tokens.number(at++);
    for (; categories > 0 && at < size; --categories, at += 2)
        chart.categories.push_back({chartName(tokens[at]), read.colour(at + 1)});
    chart.data = chartData(data);
    return chart;
}

}  // namespace ox
