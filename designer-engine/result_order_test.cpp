#include <gtest/gtest.h>

#include "designer-engine/test_form.h"
#include "engine/form/field_names.h"
#include "engine/form/field_order.h"
#include "engine/form/field_values.h"
#include "platform/codepage.h"

namespace ox {
namespace {

// A data field takes the number, a calculated one its result.
std::string drawn(const TestForm& form, const char* number, const char* result) {
    for (const FieldSummary& field : sortedFields(form.page()))
        if (!field.calculated) oxSetFieldText(form, field.name.c_str(), number);
    EXPECT_EQ(blyCalcDataField2(form), 0);
    const DataValue* const value =
        form.document().values.data(DATA2, findFieldHead(form.page(), DATA2, result).value());
    const std::string text = value ? platform::utf8FromUtf16(value->text) : "";
    return text.substr(std::min(text.find_first_not_of(' '), text.size()));
}

// In front of a formula stand results of the same drawing, behind it those of the one before.
TEST(ResultOrder, FormulasReadTheDrawingThatTheyMean) {
    struct Case {
        std::vector<std::string> fields;  // in the order that the user gave them
        std::vector<std::string> changed;
        const char* result;
        std::vector<std::string> drawn;  // all data are 2, then 5
    };
    const Case cases[] = {
        {{"cash", "card", "rise\t####\tcash+card-last", "last\t####\tcash+card"},
         {"rise\t####\t(cash+card-last)*10", "last\t####\t(cash+card)*1"},
         "rise",
         {"40", "60"}},
        {{"sales", "rise", "last"},
         {"last\t####\tsales", "rise\t####\tsales*10-last*2"},
         "rise",
         {"20", "46"}},
        // A price of the row above.
        {{"qty", "price", "total\t####\tqty*price", "discount", "qty_2", "price_2"},
         {"price_2\t####\tprice", "total\t####\tqty*price+qty_2*price_2-discount"},
         "total",
         {"6", "45"}},
        {{"qty", "price", "total", "qty_2", "price_2"},
         {"total\t####\t(qty*price+qty_2*price_2)/2", "price_2\t####\tprice"},
         "total",
         {"4", "25"}},
        // Copies that others read.
        {{"net", "tax", "check", "claim", "total"},
         {"total\t####\tnet+tax", "claim\t####\ttotal", "check\t####\tnet+tax-total+1"},
         "check",
         {"1", "1"}},
        {{"ordered", "amount", "sent", "left"},
         {"sent\t####\tordered", "amount\t####\tsent*10", "left\t####\tordered-sent"},
         "amount",
         {"20", "50"}},
        // A list that grows by copied rows.
        {{"sales", "share", "total", "sales_2", "share_2\t####\tsales_2*100/total"},
         {"share\t####\tsales*100/total", "total\t####\tsales", "total\t####\tsales+sales_2"},
         "share",
         {"50", "50"}},
        // Names that formulas wait for.
        {{"claim\t####\ttotal", "net", "f", "f_2"},
         {"f\t####\tnet*10", "f_2\t####\tnet+f", "f_2>total\t####\tnet+f"},
         "claim",
         {"22", "55"}},
        {{"sales", "rise\t####\tsales*10-last", "f"},
         {"f\t####\tsales", "f>last\t####\tsales"},
         "rise",
         {"20", "48"}},
        {{"amount", "carried\t####\ttotal", "f", "other"},
         {"f\t####\tf+amount", "f>total\t####\tf+amount"},
         "carried",
         {"", "2"}},
        // A slip that is mended.
        {{"net", "total", "tax"},
         {"total\t####\tnet+tax", "tax\t####\ttotal*10", "tax\t####\tnet*10"},
         "total",
         {"22", "55"}}};
    for (const auto& [fields, changed, result, expected] : cases) {
        TestForm form;
        std::string order;
        for (const std::string& field : fields) {
            form.addField(0, 0, field.find('\t') == std::string::npos ? field + "\t####" : field);
            order += field.substr(0, field.find('\t')) + '\t';
        }
        blyFieldNameSetSorted(form, order.c_str());
        for (const std::string& field : changed) EXPECT_EQ(form.changeField(field), 0);
        const std::vector<std::string> pages = {drawn(form, "2", result), drawn(form, "5", result)};
        EXPECT_EQ(pages, expected) << changed.back();
    }
}

}  // namespace
}  // namespace ox
