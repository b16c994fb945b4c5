#include "platform/font/user_characters.h"

#include <chrono>
#include <mutex>
#include <string>

#include "platform/font/font_face.h"
#include "platform/fork_safe.h"
#include "platform/settings_file.h"

namespace platform::inline oxlayer {

const FontFace* userCharacterFace() {
    using Clock = std::chrono::steady_clock;
    struct Known {
        ForkSafe<std::mutex> guard;
        Clock::time_point expires;
        const FontFace* face = nullptr;
    };
    auto& [guard, expires, face] = madeOnce([] { return Known(); });
    const std::lock_guard lock(guard);
    if (Clock::now() < expires) return face;
    const std::string path = layerSetting("Fonts", "UserCharacters").value_or("");
    face = path.empty() ? nullptr : FontFace::shared(path, 0);
    // The setting may change, and each text asks. A file on a share may be back at the next one.
    if (face || path.empty()) expires = Clock::now() + std::chrono::seconds(1);
    return face;
}

}  // namespace platform::inline oxlayer
