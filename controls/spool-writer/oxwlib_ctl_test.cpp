/*
 * Runs the control against shared memory that the test sets up in place of the service. The first
 * test needs the memory to exist before the first Write() and reads back what was put there; the
 * second leaves it out and expects an error.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "engine/recording/byte_coders.h"
#include "include/oxwlib.h"
#include "platform/kernel.h"

namespace {

using namespace Qt::StringLiterals;

constexpr auto kWriteError = static_cast<int>(0x800A03E8);

// The service's side of the memory: room for one document.
class Service {
  public:
    Service() {
        // The first number is the room for data; the second starts at 0 and is what messageSize()
        // reads after a Write().
        const std::uint32_t sizes[] = {kRoom, 0, 1};
        std::memcpy(header_.data(), sizes, sizeof sizes);
    }
    const std::uint8_t* message() { return static_cast<const std::uint8_t*>(data_.data()); }
    std::uint32_t messageSize() { return static_cast<const std::uint32_t*>(header_.data())[1]; }

  private:
    static constexpr std::uint32_t kRoom = 500;
    platform::SharedMemory header_{"Global\\OXRSVCIDXNUM", 28};
    platform::SharedMemory slot_{"Global\\OXRSVCINFO", 20};
    platform::SharedMemory data_{"Global\\OXRSVCDATA", kRoom};
};

TEST(SpoolWriter, HandsTextsToTheService) {
    Service service;
    OxwlibCtl writer;
    const QString text = u"\uFEFF<a>帳票</a>"_s;
    ASSERT_EQ(writer.Write(text + QChar(0) + u"rest"_s), 0);
    const int job = writer.JobId();
    EXPECT_GT(job, 0);
    // Two numbers of four bytes precede the coded text: the tag and the length before coding. The
    // text has 10 characters, so the length is 20, and decoding starts at byte 8.
    std::int32_t head[2];
    std::memcpy(head, service.message(), sizeof head);
    EXPECT_EQ(head[0], 21438);
    ASSERT_EQ(head[1], text.size() * 2);
    QString read(text.size(), u' ');
    ox::unscrambleInflate({service.message() + 8, service.messageSize() - 8},
                          {reinterpret_cast<std::uint8_t*>(read.data()), std::size_t(head[1])});
    EXPECT_EQ(read, text);

    EXPECT_EQ(writer.Write("no mark"), kWriteError);
    EXPECT_EQ(writer.errorDescription(), "Write Error");
    EXPECT_EQ(writer.JobId(), job);
    // The first text still occupies the room, so this one gets -1 as its job although Write()
    // returns 0.
    EXPECT_EQ(writer.Write(text), 0) << "a service without room is no error";
    EXPECT_EQ(writer.JobId(), -1);
}

TEST(SpoolWriter, TellsThatNoServiceRuns) {
    // One text for each of the four marks; the first is a mark alone, which is enough to be sent.
    for (const QString& text : {u"\uFEFF"_s, u"\uFFFEx"_s, u"\uF8F3\uF8F2x"_s, u"\uF8F2\uF8F3x"_s}) {
        OxwlibCtl writer;
        EXPECT_EQ(writer.Write(text), kWriteError);
        EXPECT_EQ(writer.JobId(), -1);
        EXPECT_EQ(writer.errorNumber(), kWriteError);
        writer.setDesignMode(true);
        EXPECT_EQ(writer.JobId(), 0);
    }
}

}  // namespace
