#include "platform/font/user_characters.h"

#include <memory>
#include <mutex>
#include <string>

#include "platform/font/font_face.h"
#include "platform/fork_safe.h"
#include "platform/registry.h"

namespace platform::inline oxlayer {

const FontFace* userCharacterFace() {
    const std::string& path =
        madeOnce([] { return layerSetting("Fonts", "UserCharacters").value_or(""); });
    if (path.empty()) return nullptr;
    // Its folder may be a share that is away for a moment.
    struct Loaded {
        ForkSafe<std::mutex> guard;
        std::unique_ptr<const FontFace> face;
    };
    auto& [guard, face] = madeOnce([] { return Loaded(); });
    const std::lock_guard lock(guard);
    if (!face) face = FontFace::load(path, 0);
    return face.get();
}

}  // namespace platform::inline oxlayer
