#include "platform/font/user_characters.h"

#include <memory>

#include "platform/font/font_face.h"
#include "platform/fork_safe.h"
#include "platform/registry.h"

namespace platform::inline oxlayer {

const FontFace* userCharacterFace() {
    return madeOnce([] {
               const std::string path = layerSetting("Fonts", "UserCharacters").value_or("");
               return path.empty() ? nullptr : FontFace::load(path, 0);
           })
        .get();
}

}  // namespace platform::inline oxlayer
