// The one table of handles: device contexts, drawing objects, windows, metafiles, printers, report
// jobs. An id is a positive int32, 0 is none, and it is given again only after many thousand
// others, so a stale id is found out instead of naming a stranger. Any thread may call any
// function.
#pragma once

#include <memory>

#include "platform/types.h"

namespace platform::inline oxlayer {

enum class HandleKind : std::uint8_t {
    dc = 1,
    pen,
    brush,
    font,
    bitmap,
    region,
    metafile,
    window,
    printer,
    job,
};

// What a handle names. A derived type that findHandle shall look up states its kind in a constant:
//     static constexpr HandleKind kKind = HandleKind::printer;
class HandleObject {
  public:
    explicit HandleObject(HandleKind kind) : kind(kind) {}
    virtual ~HandleObject();  // in the layer, so that all libraries share one type
    HandleObject(const HandleObject&) = delete;
    HandleObject& operator=(const HandleObject&) = delete;

    const HandleKind kind;
};

// The table shares ownership until closeHandle; who found an object keeps it alive. 0 when the
// table is full (one million live handles).
HANDLE openHandle(std::shared_ptr<HandleObject> object);

// Null for 0, a closed or a foreign id.
std::shared_ptr<HandleObject> findHandleObject(HANDLE id);

// Takes the id out of the table; null when it was not there. Only one of two racing callers gets
// it.
std::shared_ptr<HandleObject> closeHandle(HANDLE id);

// As the above, and null for an object of another kind.
template <typename T>
std::shared_ptr<T> findHandle(HANDLE id) {
    auto object = findHandleObject(id);
    if (!object || object->kind != T::kKind) return nullptr;
    return std::static_pointer_cast<T>(std::move(object));
}

}  // namespace platform::inline oxlayer
