// The settings of a graph and the text in which a form keeps them.
#pragma once

#include <QByteArray>
#include <QPointF>
#include <QString>
#include <array>
#include <optional>
#include <vector>

#include "designer/document/field_info.h"
#include "designer/document/stored_text.h"

namespace designer {

inline constexpr int kScatterGraph = 6;

struct GraphFill {
    int fill = 0;  // as fillPattern of shapes; 0 none, -1 of old graphs: the default grey
    int foreColour = 0;
    int backColour = 0;
    int hue = 0;  // -50 to 50, unlike those of objects
    int lightness = 0;
    int saturation = 0;
    int gradColors = 0;  // 1 one colour, 2 two colours
    int gradShade = 0;
    int gradColor1 = 0;
    int gradColor2 = 0;
    int gradVariant = 0;

    bool operator==(const GraphFill&) const = default;
};

// Colours are numbers of the list 黒, 白, 赤, 緑, 青, 黄, 紫, 水色 and three greys.
struct GraphSeries {
    QString name;
    int foreColour = 0;
    int backColour = 0;
    int nameColour = 0;
    int fill = 0;
    int line = 0;
    int point = 0;

    bool operator==(const GraphSeries&) const = default;
};

struct GraphItem {
    QString name;
    int colour = 0;

    bool operator==(const GraphItem&) const = default;
};

struct GraphAxis {
    double minimum = 100;
    double maximum = 1000;
    double step = 300;
    int colour = 0;
    QString unit;

    bool operator==(const GraphAxis&) const = default;
};

struct GraphFont {
    int name = 0;  // of the list MS ｺﾞｼｯｸ, MS 明朝, Arial, Courier New, Times New Roman, System
    int size = 5;  // points - 5

    bool operator==(const GraphFont&) const = default;
};

struct GraphInfo {
    int kind = 9;          // 1 to 10; kScatterGraph uses the second half below
    GraphFont valueFont;   // of the value axis
    GraphFont seriesFont;  // of the series, or of the X axis of a scatter graph
    GraphFont itemFont;
    GraphAxis valueAxis{100, 1000, 300, 0, QStringLiteral("万円")};
    bool hideLegend = false;
    GraphFill wall;  // of 3-D bars
    GraphFill floor;

    // The lists may be longer than the counts say: series and items that a lower count hides come
    // back with a higher one. They are never shorter.
    int seriesCount = 2;
    int itemCount = 3;
    std::vector<GraphSeries> series{{QStringLiteral("名古屋"), 2, 1, 2, 0, 0, 0},
                                    {QStringLiteral("東京"), 3, 1, 3, 0, 0, 0}};
    std::vector<GraphItem> items{
        {QStringLiteral("01"), 2}, {QStringLiteral("02"), 3}, {QStringLiteral("03"), 4}};

    GraphAxis xAxis{100, 1000, 200, 0, {}};
    int scatterMark = 4;
    int scatterColour = 0;
    int scatterCount = 3;
    std::vector<QPointF> points;  // of a fixed scatter graph; as the lists above

    void setSeriesCount(int count);
    void setItemCount(int count);
    void setScatterCount(int count);

    // The values of a fixed graph stay with their item and series, whatever the counts become.
    // A graph without items has the values of item 0. Nothing: left blank.
    std::optional<double> value(int item, int seriesNumber) const;
    void setValue(int item, int seriesNumber, std::optional<double> value);

    bool operator==(const GraphInfo&) const = default;

    std::vector<std::vector<std::optional<double>>>
        values;  // by item, then series; use the calls above
};

// `field.fixed` must be set. What the text lacks reads as 0 or empty. The half that the kind does
// not use stays as it is.
StoredText readGraphText(const QByteArray& text, GraphInfo& graph, FieldInfo& field);
QByteArray graphText(const GraphInfo& graph, const FieldInfo& field);

}  // namespace designer
