// What a host program gives the layer to call in its place: one for the process, set at any time.
#pragma once

#include <mutex>
#include <utility>

#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

// A library that brings handlers of its own leaves those that the host program has set.
enum class SetHandler { kAlways, kWhenNone };

// Handlers are called outside the lock, so that they may come back to the layer themselves.
template <typename Handler>
class HandlerSlot {
  public:
    void set(Handler next, SetHandler how) {
        const std::lock_guard lock(guard_);
        if (how == SetHandler::kAlways || !handler_) handler_ = std::move(next);
    }
    Handler get() {
        const std::lock_guard lock(guard_);
        return handler_;
    }

  private:
    ForkSafe<std::mutex> guard_;
    Handler handler_;
};

}  // namespace platform::inline oxlayer
