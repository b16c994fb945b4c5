// Walks through the calls of a segment.
#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <tuple>
#include <utility>

#include "engine/recording/call_block.h"
#include "engine/recording/calls.h"

namespace ox {

constexpr std::int32_t kBadCalls = kRecordingFailed;

// visit(call) for each call in its own type, until one gives another result than kOk, which is then
// the result. kBadCalls for a call that reaches over the end of the segment. Numbers that stand for
// no call are passed over.
template <class Visit>
std::int32_t visitCalls(ByteView segment, Visit&& visit) {
    using Handler = std::int32_t (*)(ByteView, std::size_t&, Visit&);
    constexpr std::size_t kKinds = 51;
    static constexpr auto kHandlers = []<class... Calls>(std::type_identity<std::tuple<Calls...>>) {
        std::array<Handler, kKinds> handlers{};
        ((handlers[Calls::kKind] =
              [](ByteView data, std::size_t& used, Visit& with) {
                  Calls call;
                  BlockReader reader(data);
                  if (!reader.read(call)) return std::int32_t{kBadCalls};
                  used = reader.used();
                  return std::int32_t{with(std::as_const(call))};
              }),
         ...);
        return handlers;
    }(std::type_identity<RecordedCalls>{});

    while (!segment.empty()) {
        std::uint16_t kind = 0;
        if (segment.size() < sizeof kind) return kBadCalls;
        std::memcpy(&kind, segment.data(), sizeof kind);
        segment = segment.subspan(sizeof kind);
        const Handler handler = kind < kKinds ? kHandlers[kind] : nullptr;
        if (!handler) continue;
        std::size_t used = 0;
        if (const std::int32_t result = handler(segment, used, visit)) return result;
        segment = segment.subspan(used);
    }
    return kOk;
}

}  // namespace ox
