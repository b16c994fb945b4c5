#include "engine/recording/spool_client.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <mutex>
#include <random>

#include "platform/fork_safe.h"
#include "platform/kernel.h"

namespace ox {

namespace {

// The memory as the service lays it out.
struct SpoolHeader {
    std::uint32_t dataSize;
    std::uint32_t bytesInUse;
    std::uint32_t slotCount;
    std::uint32_t slotsInUse;
    std::uint32_t documentsWritten;
    std::uint32_t writeFailures;
    std::uint32_t lookupFailures;
};
static_assert(sizeof(SpoolHeader) == 28);

struct SpoolSlot {
    std::int32_t inUse;
    std::uint32_t writeTick;
    std::uint32_t offset;
    std::uint32_t size;
    std::int32_t jobId;  // stays when the slot is free, and then still counts as taken
};
static_assert(sizeof(SpoolSlot) == 20);

class SpoolMemory {
  public:
    SpoolMemory(SpoolHeader& header, std::span<SpoolSlot> slots, std::uint8_t* data)
        : header_(header), slots_(slots), data_(data) {}

    std::int32_t write(ByteView document) {
        const auto slot = std::find_if(slots_.begin(), slots_.end(),
                                       [](const SpoolSlot& each) { return each.inUse == 0; });
        const std::uint64_t needed = std::uint64_t{header_.bytesInUse} + document.size();
        if (needed > header_.dataSize || header_.slotsInUse >= header_.slotCount ||
            slot == slots_.end()) {
            ++header_.writeFailures;
            return kNoSpoolService;
        }
        const std::int64_t place = findRoom(document.size());
        if (place < 0) return kSpoolDamaged;
        std::copy(document.begin(), document.end(), data_ + place);
        const std::int32_t id = newJobId();
        const auto size = static_cast<std::uint32_t>(document.size());
        *slot = {1, platform::GetTickCount(), static_cast<std::uint32_t>(place), size, id};
        header_.bytesInUse += size;
        ++header_.slotsInUse;
        ++header_.documentsWritten;
        return id;
    }

    std::int32_t purge(std::uint32_t ageSeconds) {
        constexpr std::uint64_t kMilliseconds = 1000;
        const std::uint32_t now = platform::GetTickCount();  // begins again at 0 after 49 days
        for (SpoolSlot& slot : slots_) {
            if (!slot.inUse || now - slot.writeTick <= ageSeconds * kMilliseconds) continue;
            --header_.slotsInUse;
            header_.bytesInUse -= slot.size;
            slot = {};
        }
        return 0;
    }

  private:
    // The first gap that takes the document, else the end after the others have moved together.
    // Below 0 when the slots contradict the header.
    std::int64_t findRoom(std::size_t size) {
        std::vector<SpoolSlot*> blocks;
        for (SpoolSlot& slot : slots_)
            if (slot.inUse) blocks.push_back(&slot);
        std::stable_sort(blocks.begin(), blocks.end(), [](const SpoolSlot* a, const SpoolSlot* b) {
            return a->offset < b->offset;
        });
        std::uint64_t end = 0;
        std::int64_t gap = -1;
        for (const SpoolSlot* block : blocks) {
            if (block->offset < end) return -1;
            if (gap < 0 && block->offset - end >= size) gap = static_cast<std::int64_t>(end);
            end = std::uint64_t{block->offset} + block->size;
        }
        if (end > header_.dataSize) return -1;
        if (gap >= 0) return gap;
        if (header_.dataSize - end >= size) return static_cast<std::int64_t>(end);
        return compact(blocks, size);
    }

    std::int64_t compact(const std::vector<SpoolSlot*>& blocks, std::size_t size) {
        std::uint32_t end = 0;
        for (SpoolSlot* block : blocks) {
            std::memmove(data_ + end, data_ + block->offset, block->size);
            block->offset = end;
            end += block->size;
        }
        return header_.dataSize - end >= size ? std::int64_t{end} : -1;
    }

    std::int32_t newJobId() const {
        constexpr std::int32_t kHighest = 32767 * 32767;
        // Under the service's mutex.
        std::mt19937& chance =
            platform::madeOnce([] { return std::mt19937{std::random_device{}()}; });
        std::uniform_int_distribution<std::int32_t> ids(1, kHighest);
        for (;;) {
            const std::int32_t id = ids(chance);
            if (std::none_of(slots_.begin(), slots_.end(),
                             [=](const SpoolSlot& slot) { return slot.jobId == id; }))
                return id;
        }
    }

    SpoolHeader& header_;
    const std::span<SpoolSlot> slots_;
    std::uint8_t* const data_;
};

// use(SpoolMemory&) alone in the memory, where a service holds it.
template <typename Use>
std::int32_t withSpoolMemory(Use use) {
    // Sections are there while the service holds them.
    const platform::SharedMemory head("Global\\OXRSVCIDXNUM");
    if (!head.data()) return kNoSpoolService;
    platform::NamedMutex mutex("OXRSVCMUTEX");
    if (!mutex.lock()) return kNoSpoolService;
    const std::lock_guard guard(mutex, std::adopt_lock);
    if (head.size() < sizeof(SpoolHeader)) return kNoSpoolHeader;
    auto& header = *static_cast<SpoolHeader*>(head.data());
    const platform::SharedMemory table("Global\\OXRSVCINFO");
    if (!table.data() || table.size() / sizeof(SpoolSlot) < header.slotCount) return kNoSpoolSlots;
    const platform::SharedMemory data("Global\\OXRSVCDATA");
    if (!data.data() || data.size() < header.dataSize) return kNoSpoolData;
    SpoolMemory memory(header, {static_cast<SpoolSlot*>(table.data()), header.slotCount},
                       static_cast<std::uint8_t*>(data.data()));
    return use(memory);
}

}  // namespace

std::int32_t writeToSpoolService(ByteView document, bool* isServed) {
    return withSpoolMemory([&](SpoolMemory& memory) {
        if (isServed) *isServed = true;
        return memory.write(document);
    });
}

std::int32_t purgeSpoolDocuments(std::uint32_t ageSeconds) {
    return withSpoolMemory([=](SpoolMemory& memory) { return memory.purge(ageSeconds); });
}

std::int32_t sendToSpoolService(ByteView content, std::int32_t tag, bool* isServed) {
    const std::vector<std::uint8_t> message = storedForm(tag, content);
    return message.empty() ? 0 : writeToSpoolService(message, isServed);
}

}  // namespace ox
