#include "platform/handles.h"

#include <array>
#include <atomic>
#include <mutex>
#include <thread>

#include "platform/fork_safe.h"

namespace platform::inline oxlayer {
namespace {

constexpr int kIndexBits = 20;
constexpr std::uint32_t kIndexMask = (1u << kIndexBits) - 1;
constexpr std::uint32_t kLastTurn = (1u << (31 - kIndexBits)) - 1;
constexpr std::uint32_t kChunkSlots = 128;
// So many ids are freed before the first of them is given again.
constexpr std::size_t kRest = 4096;

struct Slot {
    std::atomic_flag busy;
    std::uint32_t turn = 0;  // upper bits of the id that is or was last given
    std::shared_ptr<HandleObject> object;
    std::uint32_t nextFree = 0;  // index of the slot that was freed after this one
};

// Held for a few instructions only; no destructor runs under it.
class SlotLock {
  public:
    explicit SlotLock(Slot& slot) : slot_(slot) {
        for (int tries = 0; slot_.busy.test_and_set(std::memory_order_acquire); ++tries)
            if (tries > 100) std::this_thread::yield();
    }
    ~SlotLock() { slot_.busy.clear(std::memory_order_release); }
    SlotLock(const SlotLock&) = delete;
    SlotLock& operator=(const SlotLock&) = delete;

  private:
    Slot& slot_;
};

// Outside of the table: most stay empty, and memory that nobody wrote costs nothing.
constinit std::array<std::atomic<Slot*>, (kIndexMask + 1) / kChunkSlots> chunks{};

class Table final : ForkLock {
  public:
    Table() { enlist(); }
    ~Table() { strikeOff(); }

    HANDLE open(std::shared_ptr<HandleObject> object) {
        std::uint32_t index;
        {
            const std::lock_guard guard(mutex_);
            if (freeCount_ > kRest || (used_ > kIndexMask && freeCount_ > 0)) {
                index = firstFree_;
                firstFree_ = find(index)->nextFree;
                --freeCount_;
            } else if (used_ <= kIndexMask) {
                auto& chunk = chunks[used_ / kChunkSlots];
                if (!chunk.load(std::memory_order_relaxed))
                    chunk.store(new Slot[kChunkSlots], std::memory_order_release);
                index = used_++;
            } else {
                return 0;
            }
        }
        Slot& slot = *find(index);
        const SlotLock lock(slot);
        slot.turn = slot.turn == kLastTurn ? 1 : slot.turn + 1;
        slot.object = std::move(object);
        return static_cast<HANDLE>(slot.turn << kIndexBits | index);
    }

    std::shared_ptr<HandleObject> get(HANDLE id) {
        Slot* slot = id > 0 ? find(id & kIndexMask) : nullptr;
        if (!slot) return nullptr;
        const SlotLock lock(*slot);
        return slot->turn == static_cast<std::uint32_t>(id) >> kIndexBits ? slot->object : nullptr;
    }

    std::shared_ptr<HandleObject> close(HANDLE id) {
        const std::uint32_t index = id & kIndexMask;
        Slot* slot = id > 0 ? find(index) : nullptr;
        if (!slot) return nullptr;
        std::shared_ptr<HandleObject> object;
        {
            const SlotLock lock(*slot);
            if (slot->turn != static_cast<std::uint32_t>(id) >> kIndexBits) return nullptr;
            object.swap(slot->object);
        }
        if (object) {
            const std::lock_guard guard(mutex_);
            // Destructors close handles: nothing here may need memory.
            if (freeCount_++ == 0)
                firstFree_ = index;
            else
                find(lastFree_)->nextFree = index;
            lastFree_ = index;
        }
        return object;
    }

  private:
    // Slots are not waited for before a fork: nobody changes one that another thread uses.
    bool take() override { return true; }
    void giveBack() override {}
    void renew() override {
        for (std::uint32_t index = 1; index < used_; ++index)
            if (Slot* slot = find(index); slot->busy.test()) slot->busy.clear();
    }

    Slot* find(std::uint32_t index) {
        Slot* chunk = chunks[index / kChunkSlots].load(std::memory_order_acquire);
        return chunk ? chunk + index % kChunkSlots : nullptr;
    }

    ForkSafe<std::mutex> mutex_;
    std::uint32_t used_ = 1;
    // The free slots, a chain in the order of their closing.
    std::size_t freeCount_ = 0;
    std::uint32_t firstFree_ = 0;
    std::uint32_t lastFree_ = 0;
};

// Never destroyed: objects of other modules may close handles while the process ends.
Table& table() {
    return madeOnce([] { return Table(); });
}

}  // namespace

HandleObject::~HandleObject() = default;

HANDLE openHandle(std::shared_ptr<HandleObject> object) {
    return object ? table().open(std::move(object)) : 0;
}

std::shared_ptr<HandleObject> findHandleObject(HANDLE id) {
    return table().get(id);
}

std::shared_ptr<HandleObject> closeHandle(HANDLE id) {
    return table().close(id);
}

}  // namespace platform::inline oxlayer
