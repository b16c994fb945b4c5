// The installed fonts, found by the names that forms and programs use for them.
#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <shared_mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "platform/font/font_face.h"
#include "platform/font/installed_fonts.h"
#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

struct FontRequest {
    std::string_view name;  // code page 932, without "@"
    bool bold = false;
    bool italic = false;
    std::uint8_t charSet = 1;
    std::uint8_t pitchAndFamily = 0;
};

struct StyledFace {
    const FontFace* face = nullptr;
    bool imitateBold = false;
    bool imitateItalic = false;
    bool operator==(const StyledFace&) const = default;
};

// Loaded when a text asks for it: most pages need none.
class LateFace {
  public:
    explicit LateFace(std::function<StyledFace()> load) : load_(std::move(load)) {}
    const StyledFace& get() const {
        once_([this] { face_ = load_(); });
        return face_;
    }

  private:
    const std::function<StyledFace()> load_;
    mutable ForkSafeOnce once_;
    mutable StyledFace face_;
};

class FontCatalog;

struct FontMatch {
    const FontCatalog* catalog = nullptr;  // that the faces are of
    StyledFace own;
    // Of the other script, for characters that the first one lacks; may have no face.
    std::shared_ptr<const LateFace> companion;
    bool serif = false;
    std::string name;  // the requested one when the face is known by it, else the face's own
};

class FontCatalog {
  public:
    // Fonts are installed while programs run, and folders that were away come back: then there is
    // another catalog. Each of them stays.
    static const FontCatalog& latest();
    // The same once a font was missing. Until then nothing is looked at again.
    static const FontCatalog& get();

    // Always finds a face while any font is installed.
    static FontMatch match(const FontRequest& request);

    // The face with the rare characters of names, for texts in all others; null where none is
    // installed. Loaded when it is first asked for.
    const FontFace* rareIdeographs() const;

    // A character that none of the faces above has comes from whatever font has it, one of the same
    // kind before others. Null where no font has the character.
    const FontFace* otherWith(char32_t character, bool serif) const;

    // What a font list offers, in a fixed order, without "@" names.
    std::vector<std::string> familyNames() const;
    std::string edition() const { return fonts_.edition(); }  // of the installed fonts

  private:
    struct Known;
    static Known& known();

    explicit FontCatalog(InstalledFonts fonts) : fonts_(std::move(fonts)) {}

    FontMatch answer(const FontRequest& request) const;
    // One of the families that the layer counts on, else what fontconfig has in its place.
    std::optional<FontFamily> installed(const char16_t* key, bool japanese) const;
    std::vector<FontFamily> fontsWith(char32_t character, std::string_view kind,
                                      bool japanese) const;
    std::optional<FontFamily> substitute(const FontRequest& request,
                                         const std::u16string& key) const;
    StyledFace choose(const FontFamily& family, const FontRequest& request) const;
    // For characters that the text's own face lacks: while this one is away, yet another one would
    // take its place unnoticed.
    StyledFace chooseOther(const FontFamily& family, const FontRequest& request) const;
    FontMatch search(const FontRequest& request) const;

    const FontFace* searchOther(char32_t character, bool serif) const;
    std::shared_ptr<FcConfig> fontconfig() const;

    using Clock = std::chrono::steady_clock;
    struct Other {
        const FontFace* face;
        int missingAt;  // how many changes had been seen when there was none
    };

    const InstalledFonts fonts_;
    mutable std::atomic<bool> lacksFonts_{fonts_.empty()};  // or somebody missed one

    mutable ForkSafe<std::shared_mutex> othersMutex_;
    mutable std::map<std::pair<char32_t, bool>, Other> otherWith_;
    mutable ForkSafe<std::mutex> configMutex_;
    mutable std::shared_ptr<FcConfig> config_;
    mutable int configOf_ = 0;  // after so many changes
    mutable ForkSafeOnce rareOnce_;
    mutable const FontFace* rare_ = nullptr;
    mutable ForkSafe<std::shared_mutex> answersMutex_;
    mutable std::unordered_map<std::string, FontMatch> answers_;
};

}  // namespace platform::inline oxlayer
