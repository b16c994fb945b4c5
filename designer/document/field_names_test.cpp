/*
 * Checks how names go on in series, how the next free name is found and how the fields of a form
 * are listed. The tests put objects into a form of their own with addField() or putObject() and
 * compare what the naming functions then return. One also makes sure that giving a new field
 * another name leaves a formula alone.
 */
#include "designer/document/field_names.h"

#include <gtest/gtest.h>

#include "designer-engine/test_form.h"
#include "designer/document/property_apply.h"
#include "designer/document/selection_reader.h"
#include "designer/document/text_bytes.h"
#include "engine/form/calculated_fields.h"
#include "engine/form/field_order.h"
#include "platform/codepage.h"

namespace designer {
namespace {

TEST(FieldNames, GoOnInSeries) {
    // The last two names fill the 30 bytes already. The digits of the first keep their width, so
    // nothing is cut. The other has fifteen characters of two bytes each: _2 leaves 28 bytes,
    // which is room for fourteen.
    const std::pair<const char*, const char*> names[] = {
        {"TEXT", "TEXT_2"},
        {"TEXT_2", "TEXT_3"},
        {"F09", "F10"},
        {"A007", "A008"},
        {" A99 ", "A100"},
        {"X12345678", "X12345679"},
        {"", ""},
        {"ABCDEFGHIJKLMNOPQRSTUVWXYZ0009", "ABCDEFGHIJKLMNOPQRSTUVWXYZ0010"},
        {"一二三四五六七八九十一二三四五", "一二三四五六七八九十一二三四_2"}};
    for (const auto& [name, next] : names) {
        EXPECT_EQ(nextInSeries(name), next);
        EXPECT_LE(byteLength(nextInSeries(name)), kFieldNameBytes);
    }
}

TEST(FieldNames, FollowTheUsersLastOneAndAreFree) {
    const ox::TestForm form;
    FieldNames names;
    EXPECT_EQ(names.next(form, ObjectKind::kField), "TEXT");
    form.addField(0, 0, "TEXT");
    EXPECT_EQ(names.next(form, ObjectKind::kField), "TEXT_2");

    ObjectRecord record;
    beginNewObject(record, ObjectKind::kField, "KINGAKU1");
    names.remember(record);
    // A record whose name has been emptied must not wipe out KINGAKU1, or the next name would
    // begin with TEXT again.
    record.field.fieldName.clear();
    names.remember(record);
    EXPECT_EQ(names.next(form, ObjectKind::kField), "KINGAKU2");
    form.addField(0, 0, "KINGAKU2");
    // KINGAKU1 is still the remembered name; KINGAKU2 is passed over because the form has it by
    // now.
    EXPECT_EQ(names.next(form, ObjectKind::kField), "KINGAKU3");
    EXPECT_EQ(names.next(form, ObjectKind::kSelectButton), "SELECT");
}

// Nobody has typed the one that a new field got: "a_2" is a row that is still to come.
TEST(FieldNames, OfNewFieldsAreInNoFormula) {
    const ox::TestForm form;
    form.document().designer.namesFieldsLater = true;
    ObjectRecord record;
    // The field total goes in first, so its formula names a and a_2 before either of them exists.
    for (const char* const name : {"total", "a", "a_2"}) {
        beginNewObject(record, ObjectKind::kField, name);
        if (record.field.fieldName == "total") record.field.expression = "a+a_2";
        ASSERT_EQ(putObject(form, record), 0);
    }
    readSelection(form, record);
    record.field.fieldName = "paid";
    ASSERT_EQ(changeObject(form, record, {}, true), 0);
    const auto total = ox::findFieldHead(form.page(), ox::DATA2, "total");
    // A new name carried into the formula would show up here as paid.
    EXPECT_EQ(ox::expressionOf(form.page().text(ox::DATA2, total.value())), "a+a_2");
}

TEST(FieldNames, AreListedWhole) {
    const ox::TestForm form;
    const std::string longName(30, 'x');
    EXPECT_TRUE(fieldList(form).isEmpty());
    // A leading star is part of the name and says nothing about a calculation: *star has no
    // expression, *both has one.
    for (const auto& [name, expression] : {std::pair<std::string, QString>{longName, "A+B"},
                                           {"*star", {}},
                                           {"*both", "A"},
                                           {" b ", {}}}) {
        ObjectRecord record;
        beginNewObject(record, ObjectKind::kField, QString::fromStdString(name));
        record.field.expression = expression;
        ASSERT_EQ(putObject(form, record), 0);
    }
    ObjectRecord graph;
    beginNewObject(graph, ObjectKind::kGraph, "売上");
    ASSERT_EQ(putObject(form, graph), 0);

    const QList<FieldEntry> fields = fieldList(form);
    ASSERT_EQ(fields.size(), 5);
    EXPECT_EQ(fields[0].name, QString::fromStdString(longName));
    EXPECT_TRUE(fields[0].calculated);
    EXPECT_EQ(fields[1].name, "*star");
    EXPECT_FALSE(fields[1].calculated);
    EXPECT_TRUE(fields[2].calculated);
    EXPECT_EQ(fields[4].kind, ObjectKind::kGraph);
    EXPECT_TRUE(fieldNameExists(form, "売上"));
    // The star is not skipped in the comparison, so the name without it is still free.
    EXPECT_FALSE(fieldNameExists(form, "star"));
}

}  // namespace
}  // namespace designer
