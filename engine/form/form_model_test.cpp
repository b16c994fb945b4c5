/*
 * Tests that a section slot gives out records only when they are in use, and that it joins a text
 * spread over several records without running past the array.
 */
#include "engine/form/form_model.h"

#include <gtest/gtest.h>

#include <cstring>

namespace ox {
namespace {

TEST(SectionSlot, AnswersOnlyRecordsInUse) {
    SectionSlot slot;
    slot.resize(DATA2, 3);
    slot.place<Data2Record>(DATA2, 1)->valid = 1;

    EXPECT_NE(slot.record<Data2Record>(DATA2, 1), nullptr);
    EXPECT_EQ(slot.record<TextRecord>(DATA2, 1), slot.record<RecordHead>(DATA2, 1));
    // 0 and 2 exist but were never marked valid; 1 << 30 would overflow 32 bits once multiplied by
    // a record size.
    for (std::int32_t index : {-1, 0, 2, 3, 1 << 30})
        EXPECT_EQ(slot.record<Data2Record>(DATA2, index), nullptr) << index;
    for (std::int32_t kind : {-1, 12, 21, int{LINE2}})
        EXPECT_EQ(slot.record<RecordHead>(kind, 0), nullptr) << kind;
    EXPECT_EQ(slot.record<LineRecord>(DATA2, 1), nullptr);
}

TEST(SectionSlot, JoinsContinuedContentsWithinTheArray) {
    SectionSlot slot;
    slot.resize(TEXT2, 2);
    for (std::int32_t i : {0, 1}) {
        auto* record = slot.place<Text2Record>(TEXT2, i);
        record->valid = 1;
        std::memset(record->text, 'a' + i, sizeof record->text);
    }
    auto* head = slot.place<Text2Record>(TEXT2, 0);
    head->textLen = 33;
    EXPECT_EQ(slot.recordRun(TEXT2, 0), 2);
    EXPECT_EQ(slot.text(TEXT2, 0), std::string(32, 'a') + "b");
    // A stored length beyond the records present is cut: two records of 32 bytes give 64, not
    // 1000.
    head->textLen = 1000;
    EXPECT_EQ(slot.text(TEXT2, 0), std::string(32, 'a') + std::string(32, 'b'));
}

}  // namespace
}  // namespace ox
