/*
 * Compares the text of a default graph with a full literal, then follows values through changed
 * counts and a second reading, and last feeds in texts that are cut short or hold absurd counts.
 * What setValue stores is judged mostly through graphText, so a fault in either shows in the same
 * case. The damaged texts are read into one graph in turn, so each reading starts from what the
 * one before left.
 */
#include "designer/document/graph_info.h"

#include <gtest/gtest.h>

#include "platform/codepage.h"

namespace designer {
namespace {

TEST(Graph, BeginsWithTwoSeriesAndThreeItems) {
    FieldInfo field;
    field.fieldName = "G";
    EXPECT_EQ(platform::utf8From932(graphText({}, field).toStdString()),
              "G\t9\t0\t5\t0\t5\t0\t5\t100\t1000\t300\t0\t万円\tV7\t0"
              "\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0\t0"
              "\t2\t名古屋\t2\t1\t2\t0\t0\t0\t東京\t3\t1\t3\t0\t0\t0"
              "\t3\t01\t2\t02\t3\t03\t4\t\t");
}

TEST(Graph, KeepsItsValuesWithTheirItemAndSeries) {
    GraphInfo graph;
    FieldInfo field;
    field.fixed = true;
    for (int item = 0; item < 3; ++item)
        for (int series = 0; series < 2; ++series) graph.setValue(item, series, 10 * item + series);
    graph.setItemCount(1);
    graph.setSeriesCount(3);
    // Behind the single item, 01 with colour 2, stand its values by series: 0, 1, and a 0 for the
    // third series, which was never set.
    EXPECT_TRUE(graphText(graph, field).endsWith("\t1\t01\t2\t0\t1\t0\t"));
    graph.setItemCount(3);
    graph.setSeriesCount(2);
    const QByteArray text = graphText(graph, field);
    EXPECT_TRUE(text.endsWith("\t0\t1\t10\t11\t20\t21\t"));

    GraphInfo read;
    readGraphText(text, read, field);
    EXPECT_EQ(graphText(read, field), text);
    EXPECT_EQ(read.value(2, 1), 21);
    graph.setItemCount(0);  // a value for each series
    EXPECT_TRUE(graphText(graph, field).endsWith("\t0\t0\t1\t"));
}

TEST(Graph, SurvivesDamagedTexts) {
    FieldInfo field;
    field.fixed = true;
    GraphInfo graph;
    // The series count follows the unit directly here, without the V7 block that a fresh graph
    // writes.
    readGraphText("\t9\t0\t5\t0\t5\t0\t5\t1\t2\t3\t0\t\t2000000000\tA", graph, field);
    EXPECT_LE(graph.seriesCount, 20);
    EXPECT_EQ(graph.series[0].name, "A");
    readGraphText("\t6\t0\t5\t0\t5\t0\t5\t1\t2\t3\t0\t\t1\t9\t1\t0\t\t4\t0\t0", graph, field);
    EXPECT_EQ(graph.scatterCount, 3);
    readGraphText("", graph, field);
    EXPECT_EQ(graph.kind, 0);
}

}  // namespace
}  // namespace designer
