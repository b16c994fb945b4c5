#include "platform/font/user_characters.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

#include "platform/font.h"
#include "platform/font/font_face.h"
#include "platform/fork_safe.h"
#include "platform/registry.h"

namespace platform::inline oxlayer {

namespace {

std::atomic<const FontFace*> current{nullptr};
constinit ForkSafeOnce settingOnce;

struct Faces {
    ForkSafe<std::mutex> mutex;
    std::vector<std::unique_ptr<FontFace>> faces;  // fonts made before keep the one they found
};

void use(const std::string& path) {
    auto& [mutex, faces] = madeOnce([] { return Faces(); });
    const std::lock_guard lock(mutex);
    for (const auto& face : faces)
        if (face->path == path) {
            current = face.get();
            return;
        }
    auto face = path.empty() ? nullptr : FontFace::load(path, 0);
    current = face.get();
    if (face) faces.push_back(std::move(face));
}

}  // namespace

const FontFace* userCharacterFace() {
    settingOnce([] {
        if (const auto path = layerSetting("Fonts", "UserCharacters")) use(*path);
    });
    return current;
}

void setUserCharacterFont(const char* path) {
    settingOnce([] {});
    use(path ? path : "");
}

}  // namespace platform::inline oxlayer
