/*
 * Reads the text of a graph into GraphInfo and writes it back. The visit functions name the tokens
 * of each part once, in order, and are called with a reading or a writing lambda, so both
 * directions agree. Behind the head come the V7 marker with legend, wall and floor, then either
 * the scatter or the series layout, and last the query if the graph is not fixed. The counts
 * decide how much is written; the lists may be longer.
 */
#include "designer/document/graph_info.h"

#include <algorithm>

#include "designer/document/info_tokens.h"

namespace designer {
namespace {

constexpr int kMaxSeries = 20;  // that the dialog offers, as the next two
constexpr int kMaxItems = 20;
constexpr int kMaxPoints = 100;
constexpr int kPointsWithoutCount = 3;
// Scatter coordinates stand in the text as thousandths: 1.25 is written as 1250 and divided again
// when it is read.
constexpr int kScatterFactor = 1000;
// The position of the marker, counted from 0: the name, the kind, three fonts of two tokens and an
// axis of five come before it, which makes 13. Another token in visitHead() would move it.
constexpr int kNewLayoutToken = 13;
constexpr char kNewLayout[] = "V7";
constexpr int kGreyFill = -1;  // drawn as graphs without fills are

// visit(value) for what stands in a graph's text, in its order.
void visitFont(auto& font, auto&& visit) {
    visit(font.name);
    visit(font.size);
}

void visitAxis(auto& axis, auto&& visit) {
    visit(axis.minimum);
    visit(axis.maximum);
    visit(axis.step);
    visit(axis.colour);
    visit(axis.unit);
}

// These are eleven tokens, and kFillParts in readGraphText() has to agree with them.
void visitFill(auto& fill, auto&& visit) {
    visit(fill.fill);
    visit(fill.foreColour);
    visit(fill.backColour);
    visit(fill.hue);
    visit(fill.lightness);
    visit(fill.saturation);
    visit(fill.gradColors);
    visit(fill.gradShade);
    visit(fill.gradColor1);
    visit(fill.gradColor2);
    visit(fill.gradVariant);
}

void visitSeries(auto& series, auto&& visit) {
    visit(series.name);
    visit(series.foreColour);
    visit(series.backColour);
    visit(series.nameColour);
    visit(series.fill);
    visit(series.line);
    visit(series.point);
}

void visitHead(auto& graph, auto&& visit) {
    visit(graph.kind);
    visitFont(graph.valueFont, visit);
    visitFont(graph.seriesFont, visit);
    visitFont(graph.itemFont, visit);
    visitAxis(graph.valueAxis, visit);
}

void visitScatterHead(auto& graph, auto&& visit) {
    visitAxis(graph.xAxis, visit);
    visit(graph.scatterMark);
    visit(graph.scatterColour);
}

// Without the noise of binary fractions.
double inThousandths(double value) {
    constexpr int kDigits = 15;
    return QByteArray::number(value * kScatterFactor, 'g', kDigits).toDouble();
}

std::optional<double> readValue(TokenReader& reader) {
    // Has to be looked at before real() takes the token. A blank one means that there is no value,
    // which is not the same as 0.
    const bool blank = reader.peek().empty();
    const double value = reader.real();
    return blank ? std::nullopt : std::optional(value);
}

// Never shortens a list: when a count goes from 5 to 3 and back to 5, the last two entries are
// still there.
template <class List>
void growTo(List& list, int count) {
    if (count > static_cast<int>(list.size())) list.resize(static_cast<std::size_t>(count));
}

}  // namespace

void GraphInfo::setSeriesCount(int count) {
    seriesCount = count;
    growTo(series, count);
}

void GraphInfo::setItemCount(int count) {
    itemCount = count;
    growTo(items, count);
}

void GraphInfo::setScatterCount(int count) {
    scatterCount = count;
    growTo(points, count);
}

// Cells outside the table count as 0, while an empty result is a cell whose value is missing. A
// negative number turns into a huge index and so gives 0 too.
std::optional<double> GraphInfo::value(int item, int seriesNumber) const {
    const auto i = static_cast<std::size_t>(item);
    const auto s = static_cast<std::size_t>(seriesNumber);
    return i < values.size() && s < values[i].size() ? values[i][s] : 0;
}

// Neither number may be negative. In an empty table, setting item 2, series 3 to 7.5 makes three
// rows, the first two without cells and the last with 0, 0, 0 and 7.5.
void GraphInfo::setValue(int item, int seriesNumber, std::optional<double> value) {
    growTo(values, item + 1);
    auto& row = values[static_cast<std::size_t>(item)];
    if (seriesNumber >= std::ssize(row)) row.resize(static_cast<std::size_t>(seriesNumber) + 1, 0);
    row[static_cast<std::size_t>(seriesNumber)] = value;
}

StoredText readGraphText(const QByteArray& text, GraphInfo& graph, FieldInfo& field) {
    TokenReader reader(text);
    // The type of the member chooses how its token is read; what is neither text nor a double is
    // taken as a whole number.
    const auto read = [&](auto& value) {
        using Value = std::remove_reference_t<decltype(value)>;
        if constexpr (std::is_same_v<Value, QString>)
            value = reader.text();
        else if constexpr (std::is_same_v<Value, double>)
            value = reader.real();
        else
            value = reader.number();
    };
    field.fieldName = reader.text();
    if (field.fixed) field.fieldName.clear();
    field.query.clear();
    visitHead(graph, read);
    // The marker is only peeked at, because in a text without it this token already belongs to the
    // scatter or series layout and must be left for the code below.
    const bool newLayout = reader.peek() == kNewLayout;
    if (newLayout) {
        reader.text();
        graph.hideLegend = reader.peek() == "1";  // other values show it, as the drawer does
        reader.text();
        visitFill(graph.wall, read);
        visitFill(graph.floor, read);
    } else {
        graph.hideLegend = false;
        graph.wall = graph.floor = {.fill = kGreyFill};
    }
    if (graph.kind == kScatterGraph) {
        visitScatterHead(graph, read);
        const int count = reader.count(kMaxPoints);
        // Cleared first, since setScatterCount() only adds to the list and points of an earlier
        // read would stay.
        graph.points.clear();
        graph.setScatterCount(count < 1 ? kPointsWithoutCount : count);
        if (field.fixed)
            for (QPointF& point : graph.points) {
                point.setX(reader.real() / kScatterFactor);
                point.setY(reader.real() / kScatterFactor);
            }
    } else {
        graph.series.clear();
        graph.items.clear();
        graph.values.clear();
        graph.setSeriesCount(reader.count(kMaxSeries));
        for (GraphSeries& series : graph.series) visitSeries(series, read);
        graph.setItemCount(reader.count(kMaxItems));
        for (GraphItem& item : graph.items) {
            read(item.name);
            read(item.colour);
        }
        // The values come item by item, each with all its series: with three series, the fourth
        // value is item 1, series 0. A graph without items still has one row of values.
        if (field.fixed)
            for (int item = 0; item < std::max(graph.itemCount, 1); ++item)
                for (int series = 0; series < graph.seriesCount; ++series)
                    graph.setValue(item, series, readValue(reader));
    }
    if (!field.fixed) field.query = reader.text();

    StoredText stored{text, text, graphText(graph, field)};
    // A text without the marker gets the missing tokens put in at position 13, replacing none: V7,
    // 0 for a legend that is shown, then wall and floor with -1 and ten zeros each, 24 tokens in
    // all.
    if (!newLayout) {
        constexpr int kFillParts = 11;
        const QByteArray shown = TokenWriter().add(QByteArray(kNewLayout)).add(0).withoutLastTab();
        QByteArray fill = QByteArray::number(kGreyFill);
        for (int i = 1; i < kFillParts; ++i) fill += "\t0";
        stored.tokens = replaceTokens(text, kNewLayoutToken, 0, shown + '\t' + fill + '\t' + fill);
    }
    return stored;
}

QByteArray graphText(const GraphInfo& graph, const FieldInfo& field) {
    TokenWriter writer;
    const auto write = [&](const auto& value) { writer.add(value); };
    write(field.fieldName);
    visitHead(graph, write);
    writer.add(QByteArray(kNewLayout)).add(int{graph.hideLegend});
    visitFill(graph.wall, write);
    visitFill(graph.floor, write);
    if (graph.kind == kScatterGraph) {
        visitScatterHead(graph, write);
        write(graph.scatterCount);
        for (int i = 0; field.fixed && i < graph.scatterCount; ++i) {
            // A point that is counted but not in the list is written as 0 and 0, so that the pairs
            // in the text match the count before them.
            const QPointF point =
                i < static_cast<int>(graph.points.size()) ? graph.points[i] : QPointF();
            writer.add(inThousandths(point.x())).add(inThousandths(point.y()));
        }
    } else {
        write(graph.seriesCount);
        // Unlike points, series and items must exist up to their counts, which setSeriesCount()
        // and setItemCount() see to.
        for (int i = 0; i < graph.seriesCount; ++i) visitSeries(graph.series.at(i), write);
        write(graph.itemCount);
        for (int i = 0; i < graph.itemCount; ++i) {
            write(graph.items.at(i).name);
            write(graph.items.at(i).colour);
        }
        // A missing value still gets an empty token, so those behind it keep their places and
        // readValue() finds it blank again.
        for (int item = 0; field.fixed && item < std::max(graph.itemCount, 1); ++item)
            for (int series = 0; series < graph.seriesCount; ++series)
                if (const auto value = graph.value(item, series))
                    writer.add(*value);
                else
                    writer.add(QByteArray());
    }
    if (!field.fixed) write(field.query);
    return writer.text();
}

}  // namespace designer
