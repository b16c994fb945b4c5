// The user's own characters, U+E000..U+E757, out of a font file of theirs.
#pragma once

namespace platform::inline oxlayer {

class FontFace;

// The file is named by the setting [Fonts] UserCharacters; null without one.
const FontFace* userCharacterFace();

}  // namespace platform::inline oxlayer
