/*
 * Turns the text lists of a chart request into parameters and draws a chart from such parameters.
 * chartParams splits the lists and fills in defaults, and leaves the check of the result to the
 * drawing. placeChart then sets the map mode and runs the steps in order: check, fonts, layout,
 * frame, data. The first step that fails ends the drawing, so a failure in the data can leave a
 * frame on the page.
 */
#include "engine/chart/chart.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <ranges>

#include "engine/chart/chart_canvas.h"
#include "engine/chart/chart_drawers.h"
#include "engine/chart/chart_layout.h"
#include "engine/chart/series_colours.h"
#include "engine/form/cut_text.h"
#include "engine/form/number_text.h"
#include "engine/form/token_list.h"
#include "engine/output/context.h"
#include "engine/output/device.h"
#include "engine/output/draw_state.h"
#include "engine/output/text_state.h"
#include "engine/text/text_chars.h"
#include "platform/codepage.h"

namespace ox {

using platform::COLORREF;

namespace {

// How many items describe one series in info1 and one category in info2; the readers step through
// the lists by these counts.
constexpr std::size_t kSeriesItems = 7;
constexpr std::size_t kCategoryItems = 2;

// The items of one argument, numbered from 1. Neither separator occurs inside a character, in any
// encoding of a marked text.
class ChartList {
  public:
    // The items are views into the caller's text, so a list must not outlive it.
    explicit ChartList(std::string_view text) {
        const auto utf8 = platform::utf8OfMarked(text);
        isUtf8_ = utf8.has_value();
        text = utf8.value_or(text);
        if (text.empty()) return;
        // Empty items keep their place: "a,,b" gives three items and "a," gives two, the last one
        // empty. Only an empty text gives none.
        for (std::size_t end = 0; end != text.npos; text.remove_prefix(end + 1)) {
            end = text.find_first_of(",\t");
            items_.push_back(text.substr(0, end));
            if (end == text.npos) break;
        }
    }

    std::size_t size() const { return items_.size(); }
    // An empty item and one past the end of the list both count as not given, so short lists
    // simply fall back to defaults.
    bool isGiven(std::size_t item) const { return !token(item).empty(); }
    std::int32_t number(std::size_t item, std::int32_t otherwise = 0) const {
        return isGiven(item) ? toNumber(token(item)) : otherwise;
    }
    // The default also stands in for a negative number, and for every colour when the output is
    // not in colour.
    COLORREF colour(std::size_t item, COLORREF otherwise, bool inColour) const {
        const std::int32_t value = number(item, -1);
        return inColour && value >= 0 ? static_cast<COLORREF>(value) : otherwise;
    }
    // A piece of a UTF-8 text has lost the mark that stood before the whole, so it is marked again
    // for the functions that look for it.
    std::string text(std::size_t item) const {  // marked
        return isUtf8_ ? platform::markedFromUtf16(platform::utf16FromUtf8(token(item)))
                       : std::string(token(item));
    }

  private:
    // The item must be at least 1; 0 would pass the test and index before the first element.
    std::string_view token(std::size_t item) const {
        return item <= items_.size() ? items_[item - 1] : std::string_view();
    }

    std::vector<std::string_view> items_;
    bool isUtf8_ = false;
};

ChartScale readScale(const ChartList& list, bool inColour) {
    return chartScale(list.text(1), list.text(2), list.text(3), list.colour(4, 0, inColour),
                      list.text(5));
}

// Tries a plain decimal number first, then the forms that readNumber knows. A text that is no
// number counts as 0, while #N/A and a number without digits count as missing.
double chartNumber(std::string_view text) {
    double value = 0;
    // The whole text has to be used up, so "12abc" fails although value is already 12; value may
    // be used only after a true result. The fixed format takes no exponent, and isfinite refuses
    // "inf" and "nan", which from_chars accepts.
    const auto read = [&](std::string_view digits) {
        const char* const end = digits.data() + digits.size();
        const auto result = std::from_chars(digits.data(), end, value, std::chars_format::fixed);
        return result.ptr == end && result.ec == std::errc() && std::isfinite(value);
    };
    if (!text.empty() && read(text)) return value;
    if (text == "#N/A") return kMissingValue;  // NA() leaves a gap in spreadsheets
    const auto number = readNumber(platform::utf16FromMarked(text));
    if (!number) return 0;
    if (number->digits.empty()) return kMissingValue;
    return read(number->digits) ? value : 0;
}

// Beyond it neighbouring whole numbers are no longer told apart.
constexpr double kFarthestScale = 1e15;

ChartFont readFont(const ChartList& list, std::size_t item) {
    return {chartFace(list.text(item)), list.number(item + 1)};
}

// Takes eleven items in a row, beginning with the given one.
ChartFill readFill(const ChartList& list, std::size_t item) {
    const auto at = [&](std::size_t i) { return list.number(item + i); };
    return {at(0), at(1), at(2), at(3), at(4), at(5), at(6), at(7), at(8), at(9), at(10)};
}

void readScatter(const GraphRequest& request, bool inColour, ChartParams& chart) {
    chart.xScale = readScale(ChartList(request.info1), inColour);
    const ChartList marker(request.info2);
    // Only 0, which is also what a missing item gives, becomes 1. A negative number stays, and
    // validateChart refuses it as a divisor.
    const auto atLeastOne = [](std::int32_t value) { return value == 0 ? 1 : value; };
    chart.scatter.markerKind = atLeastOne(marker.number(1));
    chart.scatter.colour = marker.colour(2, 0, inColour);
    chart.scatter.divisor = atLeastOne(marker.number(3));
    chart.data = chartData(request.data);
    chart.scatter.points = scatterPoints(chart.data);
}

void readSeries(const GraphRequest& request, bool inColour, ChartParams& chart) {
    const ChartList series(request.info1);
    // The second series starts at item 8. An unfinished group still makes a series: eight items
    // give two, the second with a name and defaults.
    for (std::size_t first = 1; first <= series.size(); first += kSeriesItems)
        chart.series.push_back(
            {chartName(series.text(first)), series.colour(first + 1, 0, inColour),
             series.colour(first + 2, 0xFFFFFF, inColour), series.colour(first + 3, 0, inColour),
             series.number(first + 4), series.number(first + 5), series.number(first + 6)});
    // Read as if in colour, whatever the output, so setSolidColours gets the requested colours
    // even where the series above hold the defaults. The loop must match the one above to keep one
    // colour for each series.
    std::vector<COLORREF> colours;
    for (std::size_t first = 1; first <= series.size(); first += kSeriesItems)
        colours.push_back(series.colour(first + 1, 0, true));
    setSolidColours(chart.series, colours, inColour);
    const ChartList categories(request.info2);
    for (std::size_t first = 1; first <= categories.size(); first += kCategoryItems)
        chart.categories.push_back(
            {chartName(categories.text(first)), categories.colour(first + 1, 0, inColour)});
    chart.data = chartData(request.data);
}

bool isRound(ChartKind kind) {
    return kind == ChartKind::kPie || kind == ChartKind::kPie3d || kind == ChartKind::kRadar;
}

// The bounds are exclusive. chartScale limits far numbers to exactly 1e15 or -1e15, so a scale cut
// down that way is refused here.
bool isDrawableScale(const ChartScale& scale) {
    constexpr auto kFarthest = static_cast<std::int64_t>(kFarthestScale);
    return scale.max > scale.min && scale.step >= 1 && scale.min > -kFarthest &&
           scale.max < kFarthest;
}

bool validateChart(const OutputContext& context, const ChartParams& chart) {
    const bool pie = chart.kind == ChartKind::kPie || chart.kind == ChartKind::kPie3d;
    if (context.view.zoom <= 0 || context.view.targetDpi <= 0 || chart.width <= 0 ||
        chart.height <= 0)
        return false;
    // Missing values held as NaN pass, and values beyond valueCount() are not looked at.
    if (std::ranges::any_of(chart.data | std::views::take(chart.valueCount()),
                            [](double value) { return std::isinf(value); }))
        return false;
    // A pie has no scale to check, but a radar chart, though round, needs one.
    if (!pie && !isDrawableScale(chart.scale)) return false;
    if (chart.kind == ChartKind::kScatter)
        return isDrawableScale(chart.xScale) && !chart.scatter.points.empty() &&
               chart.scatter.divisor > 0;
    return !chart.series.empty() &&
           (chart.kind != ChartKind::kRadar || chart.categories.size() >= 2);
}

// Runs before drawData, so the data lies on top of the axes and labels. Round charts get no more
// than a legend here.
bool drawFrame(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    if (isRound(chart.kind)) {
        if (layout.categoriesShown && chart.legend) drawChartLegend(canvas, chart, layout);
        return true;
    }
    if (!drawChartAxes(canvas, chart, layout)) return false;
    drawValueLabels(canvas, chart, layout);
    // Without categories the names of the series label the groups instead. A scatter chart has no
    // categories either, but takes the first branch.
    if (layout.categoriesShown || chart.kind == ChartKind::kScatter)
        drawCategoryLabels(canvas, chart, layout);
    else
        drawSeriesLabels(canvas, chart, layout);
    if (layout.categoriesShown && chart.legend) drawChartLegend(canvas, chart, layout);
    return true;
}

bool drawData(ChartCanvas& canvas, const ChartParams& chart, const ChartLayout& layout) {
    switch (chart.kind) {
        case ChartKind::kHorizontalBars:
            return drawHorizontalBars(canvas, chart, layout);
        case ChartKind::kVerticalBars:
            return drawVerticalBars(canvas, chart, layout);
        case ChartKind::kPie:
            return drawPieChart(canvas, chart, layout);
        case ChartKind::kRadar:
            return drawRadarChart(canvas, chart, layout);
        case ChartKind::kArea:
            return drawAreaChart(canvas, chart, layout);
        case ChartKind::kScatter:
            return drawScatterChart(canvas, chart, layout);
        case ChartKind::kLine:
            return drawLineChart(canvas, chart, layout);
        case ChartKind::kHorizontalBars3d:
            return drawHorizontalBars3d(canvas, chart, layout);
        case ChartKind::kVerticalBars3d:
            return drawVerticalBars3d(canvas, chart, layout);
        case ChartKind::kPie3d:
            return drawPieChart3d(canvas, chart, layout);
    }
    // Reached by a kind outside the enumeration, since chartParams casts the number of the request
    // without a check. placeChart then reports kChartNotDrawn.
    return false;
}

// Takes the parameters by value because it may drop the categories; the caller's copy stays as it
// was.
bool drawChart(OutputContext& context, ChartParams chart) {
    // The points of lines and areas stand on the borders of groups: one alone has no place.
    if (hasPoints(chart.kind) && chart.categories.size() == 1) chart.categories.clear();
    if (!validateChart(context, chart)) return false;
    ChartCanvas canvas(context, chart);
    if (!canvas.createFonts(chart)) return false;
    const auto layout =
        isRound(chart.kind) ? layoutRoundChart(canvas, chart) : layoutAxisChart(canvas, chart);
    return layout && drawFrame(canvas, chart, *layout) && drawData(canvas, chart, *layout);
}

}  // namespace

// An inch is 1440 twips or 2540 hundredths of a millimetre, so 1000 becomes 566, the fraction cut
// off. The product is taken in 64 bits because it would overflow 32 bits from about 1.49 million
// on.
void setChartRect(ChartParams& chart, std::int32_t x, std::int32_t y, std::int32_t width,
                  std::int32_t height) {
    const auto twips = [](std::int32_t hundredthMm) {
        return static_cast<std::int32_t>(std::int64_t{hundredthMm} * 1440 / 2540);
    };
    chart.x = twips(x);
    chart.y = twips(y);
    chart.width = twips(width);
    chart.height = twips(height);
}

ChartParams chartParams(const OutputContext& context, const GraphRequest& request) {
    const bool inColour = context.colourMode;
    const bool scatter = request.kind == static_cast<std::int32_t>(ChartKind::kScatter);
    ChartParams chart;
    chart.kind = static_cast<ChartKind>(request.kind);
    setChartRect(chart, request.x, request.y, request.width, request.height);

    const ChartList numbers(request.numInfo);
    chart.scale = readScale(numbers, inColour);
    chart.legend = numbers.number(6) == 1;
    // The wall takes items 7 to 17 and the floor 18 to 28. Without item 7 both keep their
    // defaults, even if later items are given.
    if (numbers.isGiven(7)) {
        chart.wallFill = readFill(numbers, 7);
        chart.floorFill = readFill(numbers, 18);
    }
    const ChartList fonts(request.fontInfo);
    chart.valueFont = readFont(fonts, 1);
    // A scatter chart has no series font in its list, so its category font moves up from items 5
    // and 6 to 3 and 4.
    if (!scatter) chart.seriesFont = readFont(fonts, 3);
    chart.categoryFont = readFont(fonts, scatter ? 3 : 5);

    if (scatter)
        readScatter(request, inColour, chart);
    else
        readSeries(request, inColour, chart);
    return chart;
}

std::vector<double> chartData(std::string_view text) {
    const ChartList list(text);
    std::vector<double> data(list.size());
    for (std::size_t i = 0; i < data.size(); ++i) {
        const std::string item = list.text(i + 1);
        // A quote anywhere in the item is enough; such an item is not read as a number at all.
        data[i] = item.find('"') == item.npos ? chartNumber(item) : kQuotedValue;
    }
    return data;
}

ChartScale chartScale(std::string_view min, std::string_view max, std::string_view step,
                      COLORREF colour, std::string_view unit) {
    // Casting NaN or a number beyond the range of the integer is undefined, hence the test and the
    // clamp before the cast. Fractions are cut off: a step of 0.5 becomes 0, which isDrawableScale
    // refuses.
    const auto whole = [](std::string_view text) {
        const double value = chartNumber(text);
        return std::isnan(value)
                   ? std::int64_t{0}
                   : static_cast<std::int64_t>(std::clamp(value, -kFarthestScale, kFarthestScale));
    };
    return {whole(min), whole(max), whole(step), colour, chartName(unit)};
}

std::vector<ScatterPoint> scatterPoints(const std::vector<double>& data) {
    // A last value without a partner is dropped: five values give two points.
    std::vector<ScatterPoint> points(data.size() / 2);
    for (std::size_t i = 0; i < points.size(); ++i) points[i] = {data[2 * i], data[2 * i + 1]};
    return points;
}

std::string chartName(std::string_view text) {
    constexpr std::size_t kLongest = 30;
    // Text that is not marked as UTF-8 is cut as it stands; marked text is cut by width in UTF-16
    // and then marked again.
    if (!platform::utf8OfMarked(text)) return std::string(cutText(text, kLongest));
    return platform::markedFromUtf16(leftByWidthW(platform::utf16FromMarked(text), kLongest));
}

std::string chartFace(std::string_view text) {
    return std::string(cutText(text, 31));
}

std::int32_t placeChart(OutputContext& context, const ChartParams& chart) {
    constexpr std::size_t kMostValues = 1'000'000;
    // Exactly 1,000,000 values are still allowed. Without categories the product is 0 and the test
    // passes. It comes before anything in the context is changed.
    if (chart.series.size() * chart.categories.size() > kMostValues) return kNoMemory;
    devSetMapMode(context, platform::MM_TEXT);
    bool drawn = false;
    {
        // The block ends the life of saved right after the drawing, whether that succeeded or not.
        const SavedColours saved(context);
        drawn = drawChart(context, chart);
    }
    // Tested first, so a refused face is reported even where the drawing failed as well.
    if (!context.text->refusedFace.empty()) return kFontNotEmbeddable;
    return drawn ? std::int32_t{kOk} : kChartNotDrawn;
}

}  // namespace ox
