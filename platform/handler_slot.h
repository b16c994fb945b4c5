// What a host program gives the layer to call in its place: one for the process, set at any time.
#pragma once

#include <mutex>
#include <utility>

namespace platform {

// Handlers are called outside the lock, so that they may come back to the layer themselves.
template <typename Handler>
class HandlerSlot {
  public:
    void set(Handler next) {
        const std::lock_guard lock(guard_);
        handler_ = std::move(next);
    }
    Handler get() {
        const std::lock_guard lock(guard_);
        return handler_;
    }

  private:
    std::mutex guard_;
    Handler handler_;
};

}  // namespace platform
