#include "engine/recording/spool_client.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <numeric>
#include <set>
#include <thread>

#include "platform/kernel.h"

namespace ox {
namespace {

struct Slot {
    std::int32_t inUse;
    std::uint32_t tick, offset, size;
    std::int32_t jobId;
};

// The service's side of the memory: 500 bytes for four documents.
class Service {
  public:
    Service() {
        const std::uint32_t sizes[] = {kRoom, 0, kSlots};
        std::memcpy(header_.data(), sizes, sizeof sizes);
    }
    std::uint32_t& number(int index) { return static_cast<std::uint32_t*>(header_.data())[index]; }
    Slot& slot(int index) { return static_cast<Slot*>(slots_.data())[index]; }
    std::uint8_t* data() { return static_cast<std::uint8_t*>(data_.data()); }

    void put(int index, std::uint32_t offset, std::uint32_t size) {
        slot(index) = {1, 0, offset, size, index + 1};
        std::memset(data() + offset, 'a' + index, size);
        number(1) += size;
        ++number(3);
    }

    static constexpr std::uint32_t kRoom = 500;
    static constexpr std::uint32_t kSlots = 4;

  private:
    platform::SharedMemory header_{"Global\\OXRSVCIDXNUM", 28};
    platform::SharedMemory slots_{"Global\\OXRSVCINFO", kSlots * sizeof(Slot)};
    platform::SharedMemory data_{"Global\\OXRSVCDATA", kRoom};
};

std::int32_t write(std::size_t size) {
    return writeToSpoolService(std::vector<std::uint8_t>(size, 'x'));
}

TEST(SpoolClient, TellsThatNoServiceRuns) {
    for (int i = 0; i < 2; ++i) EXPECT_EQ(write(10), kNoSpoolService);
    EXPECT_FALSE(platform::SharedMemory("Global\\OXRSVCIDXNUM", 28).existed());
}

TEST(SpoolClient, GivesNoDocumentToAnotherUser) {
    if (::geteuid() != 0) GTEST_SKIP() << "needs other users";
    Service service;
    ASSERT_GT(write(10), 0);
    for (const auto& file : std::filesystem::directory_iterator(std::getenv("OXELREPORT_SHARED")))
        ASSERT_EQ(::chown(file.path().c_str(), 1, 1), 0);
    EXPECT_EQ(write(10), kNoSpoolService);
    for (const auto& file : std::filesystem::directory_iterator(std::getenv("OXELREPORT_SHARED")))
        ASSERT_EQ(::chown(file.path().c_str(), 0, 0), 0);
}

TEST(SpoolClient, FillsGapsAndMovesDocumentsTogether) {
    Service service;
    service.put(0, 0, 100);
    service.put(1, 200, 100);
    service.put(2, 400, 50);
    const std::int32_t id = write(200);
    ASSERT_GT(id, 0);
    EXPECT_EQ(service.slot(3).offset, 250u);
    EXPECT_EQ(service.slot(3).jobId, id);
    EXPECT_EQ(service.slot(1).offset, 100u);
    EXPECT_EQ(service.slot(2).offset, 200u);
    EXPECT_EQ(std::string(service.data() + 99, service.data() + 102), "abb");
    EXPECT_EQ(std::string(service.data() + 199, service.data() + 251),
              "b" + std::string(50, 'c') + "x");
    EXPECT_EQ(service.number(1), 450u);

    EXPECT_EQ(write(1), kNoSpoolService);  // no slot
    EXPECT_EQ(service.number(5), 1u);
    service.slot(0) = {};
    service.number(1) -= 100;
    --service.number(3);
    EXPECT_EQ(write(151), kNoSpoolService);  // no room
    EXPECT_GT(write(150), 0);                // all that there is
}

TEST(SpoolClient, FreesWhatNobodyFetched) {
    EXPECT_EQ(purgeSpoolDocuments(0), kNoSpoolService);
    Service service;
    service.put(0, 0, 100);
    service.put(1, 100, 100);
    const std::uint32_t now = platform::GetTickCount();
    service.slot(0).tick = now - 70'000;  // also across the counter's end
    service.slot(1).tick = now - 50'000;
    EXPECT_EQ(purgeSpoolDocuments(60), 0);
    EXPECT_EQ(service.slot(0).inUse + service.slot(0).jobId, 0);
    EXPECT_EQ(service.slot(1).inUse, 1);
    EXPECT_EQ(service.number(1), 100u);
    EXPECT_EQ(service.number(3), 1u);
    EXPECT_EQ(purgeSpoolDocuments(0), 0);
    EXPECT_EQ(service.number(3), 0u);
}

TEST(SpoolClient, LeavesDamagedMemoryAlone) {
    Service service;
    service.put(0, 0, 100);
    service.slot(0).offset = 0xFFFFFFF0;
    EXPECT_EQ(write(10), kSpoolDamaged);
    service.number(2) = 1000;  // more slots than the section has
    EXPECT_EQ(write(10), kNoSpoolSlots);
}

TEST(SpoolClient, WritersAtTheSameTimeGetIdsOfTheirOwn) {
    Service service;
    std::int32_t ids[4];
    std::vector<std::thread> writers;
    for (std::int32_t& id : ids) writers.emplace_back([&id] { id = write(125); });
    for (std::thread& writer : writers) writer.join();
    EXPECT_EQ(std::set<std::int32_t>(std::begin(ids), std::end(ids)).size(), 4u);
    EXPECT_GT(*std::min_element(std::begin(ids), std::end(ids)), 0);
}

TEST(SpoolClient, TextsTravelAsMessages) {
    Service service;
    ASSERT_GT(sendToSpoolService(std::vector<std::uint8_t>{'a', 'b', 'c'}), 0);
    std::int32_t head[2];
    std::memcpy(head, service.data(), sizeof head);
    EXPECT_EQ(head[0], 31238);
    EXPECT_EQ(head[1], 3);
    std::vector<std::uint8_t> text(3);
    EXPECT_EQ(unscrambleInflate({service.data() + 8, service.slot(0).size - 8}, text), 3);
    EXPECT_EQ(std::string(text.begin(), text.end()), "abc");
}

}  // namespace
}  // namespace ox
