#include "platform/font/font_catalog.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <initializer_list>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <tuple>
#include <unordered_set>
#include <utility>

#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/font.h"
#include "platform/font/installed_fonts.h"
#include "platform/font/substitute_fonts.h"
#include "platform/fork_safe.h"

namespace platform::inline oxlayer {

namespace {

const Alias* aliasOf(std::u16string_view key) {
    for (const Alias& alias : kAliases)
        for (const char16_t* name : alias.names)
            if (key == name) return &alias;
    return nullptr;
}

bool hasAny(std::u16string_view key, std::initializer_list<const char16_t*> parts) {
    return std::ranges::any_of(parts,
                               [key](const char16_t* part) { return key.find(part) != key.npos; });
}

bool isSerif(std::u16string_view key) {
    // The "sans" test comes first because a key such as "sansserif" holds "serif" as well.
    return !hasAny(key, {u"sans"}) &&
           hasAny(key, {u"serif", u"mincho", u"明朝", u"times", u"roman"});
}

constexpr const char *kSans = "sans-serif", *kSerif = "serif", *kMono = "monospace";

// Brush faces and the like are of none.
bool isOfKind(std::u16string_view key, std::string_view kind) {
    if (kind == kSerif) return isSerif(key);
    // Any other kind is taken for sans. A key can be of two kinds: "dejavusansmono" passes for
    // both monospace and sans.
    return kind == kMono ? hasAny(key, {u"mono"}) : hasAny(key, {u"sans", u"gothic", u"ゴシック"});
}

bool isIdeograph(char32_t c) {
    return (c >= 0x3400 && c < 0xA000) || (c >= 0xF900 && c < 0xFB00) ||
           (c >= 0x20000 && c < 0x40000);
}

// One that bears the name itself, if any does. Others with names of their own, such as narrow ones,
// come behind those that have none.
StyledFace choose(const FontFamily& family, std::u16string_view name, bool bold, bool italic) {
    const int weight = bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR;
    // The family must have at least one member, since the result is dereferenced unchecked.
    const InstalledFont& member =
        *std::ranges::min_element(family.members, {}, [&](const InstalledFont& font) {
            // Compared from left to right, and false sorts before true: a wrong slant weighs more
            // than any distance in weight. For a bold request, a regular member at 80 is 120 away
            // from 200 and loses to a bold one of the same slant.
            return std::tuple(std::ranges::find(font.keys, name) == font.keys.end(),
                              font.italic != italic, std::abs(font.weight - weight),
                              font.keys.size());
        });
    // Boldness is imitated only when the best member is lighter than demibold, so a demibold one
    // serves a bold request as it is. The face is null where its file cannot be loaded.
    return {FontFace::shared(member.path, member.index), bold && member.weight < FC_WEIGHT_DEMIBOLD,
            italic && !member.italic};
}

// For characters that the text's own face lacks: while this one is away, yet another one would take
// its place unnoticed.
StyledFace chooseOther(const FontFamily& family, const FontLooks& looks) {
    const StyledFace chosen = choose(family, family.key(), looks.bold, looks.italic);
    const auto isThere = [](const InstalledFont& font) { return fileExists(font.path); };
    // Throws only if a file is really gone. Where all files are there but the face cannot be used,
    // the result has no face and the caller goes on searching.
    if (!chosen.face && !std::ranges::all_of(family.members, isThere))
        throw std::runtime_error("font file is away: " + family.members.front().path);
    return chosen;
}

using FontList = std::shared_ptr<const InstalledFonts>;

FontMatch matchOf(const FontFamily& family, std::u16string_view key, const FontRequest& request,
                  std::string name) {
    FontMatch match;
    match.own = choose(family, key, request.bold, request.italic);
    match.name = std::move(name);
    // Serif is judged by the family that was found, not by the name that was asked for. Without a
    // face both looks stay false.
    match.looks = {.japanese = match.own.face && match.own.face->japanese,
                   .serif = match.own.face && isSerif(family.key()),
                   .bold = request.bold,
                   .italic = request.italic};
    return match;
}

// Nothing where no such font is installed, no face where its file is away.
std::optional<FontMatch> matchInstalled(const InstalledFonts& fonts, const FontRequest& request) {
    const std::u16string key = fontNameKey(utf16From932(request.name));
    const FontFamily* family = fonts.find(key);
    // An installed font of that very name comes before the alias, so aliases cannot hide real
    // fonts.
    if (!family)
        if (const Alias* alias = aliasOf(key)) family = fonts.find(alias->family);
    if (!family) return std::nullopt;
    return matchOf(*family, key, request, std::string(request.name));
}

// The fonts as they were last listed, and what has been found among them.
class Catalog {
  public:
    // fonts_ is declared before lacksFonts_ and therefore set when the latter reads it. An empty
    // list counts as a lack at once, so the next matchFont looks again.
    explicit Catalog(FontList fonts)
        : fonts_(std::move(fonts)), lacksFonts_(fonts_->families().empty()) {}

    const FontList& fonts() const { return fonts_; }
    FontMatch match(const FontRequest& request);
    StyledFace otherFaceWith(char32_t character, const FontLooks& looks);
    StyledFace rareFaceFor(char32_t character, const FontLooks& looks);
    FontNames names() const;

    bool lacksFonts() const { return lacksFonts_; }
    // Whether other fonts are installed now.
    bool lookAgain();

  private:
    // One of the families that the layer counts on, else what fontconfig has in its place.
    const FontFamily* installed(const std::u16string& key, bool japanese);
    std::u16string inPlaceOf(std::u16string_view key, bool japanese);
    const FontFamily* substitute(const FontRequest& request, const std::u16string& key);
    std::vector<FontFamily> fontsOfKind(const char* kind, char32_t character, bool japanese);
    StyledFace searchOther(char32_t character, const FontLooks& looks);

    using Clock = std::chrono::steady_clock;

    FontList fonts_;
    bool lacksFonts_;  // none is there, or somebody missed one
    Clock::time_point nextLook_;
    std::shared_ptr<FcConfig> config_;  // from the first question that the list does not answer
    std::map<std::u16string, std::u16string> inPlaceOf_;
    // Holds vain searches too, as entries without a face.
    std::map<std::pair<char32_t, FontLooks>, StyledFace> others_;
};

bool Catalog::lookAgain() {
    const auto start = Clock::now();
    if (start < nextLook_) return false;
    if (!fonts_->isCurrent()) {
        auto now = std::make_shared<const InstalledFonts>(fonts_.get());
        if (now->families() != fonts_->families()) {
            *this = Catalog(std::move(now));
            return true;
        }
        fonts_ = std::move(now);
        config_.reset();
        // Searches that found nothing may succeed now, so they are forgotten; faces that were
        // found stay.
        std::erase_if(others_, [](const auto& other) { return !other.second.face; });
    }
    // A font that is back is there for the next text. But some folders change all the time, and
    // listing many fonts takes long: in vain it takes a tenth of the time at most.
    constexpr int kWaitsForAnother = 10;
    const auto end = Clock::now();
    // A look that took 30 ms holds off the next one for 300 ms. The check for changes counts as
    // well, even when nothing had to be listed.
    nextLook_ = end + (end - start) * kWaitsForAnother;
    return false;
}

// Those of the kind first, then the one for names, the system's before a user's own, upright ones
// of usual weight, and else as the system prefers them.
std::vector<FontFamily> Catalog::fontsOfKind(const char* kind, char32_t character, bool japanese) {
    if (!config_) config_ = fonts_->readConfig();
    std::vector<FontFamily> fonts =
        fontsWith(character, config_.get(), kind, japanese ? "ja" : "en");
    // The sort must be stable: families that are equal in all these points keep the order in which
    // fontconfig gave them.
    std::ranges::stable_sort(fonts, {}, [kind](const FontFamily& font) {
        const std::u16string& key = font.key();
        const InstalledFont& file = font.members.front();
        return std::tuple(!isOfKind(key, kind), key != kRareIdeographs,
                          !file.path.starts_with("/usr/"), file.italic,
                          std::abs(file.weight - FC_WEIGHT_REGULAR));
    });
    return fonts;
}

const FontFamily* Catalog::installed(const std::u16string& key, bool japanese) {
    if (const FontFamily* family = fonts_->find(key)) return family;
    lacksFonts_ = true;
    auto found = inPlaceOf_.find(key);
    // Remembered by key alone, so a key has to come with the same japanese flag each time.
    if (found == inPlaceOf_.end()) found = inPlaceOf_.emplace(key, inPlaceOf(key, japanese)).first;
    return fonts_->find(found->second);
}

// Its key, which is empty where no font is installed.
std::u16string Catalog::inPlaceOf(std::u16string_view key, bool japanese) {
    const char* const kind = isSerif(key) ? kSerif : hasAny(key, {u"mono"}) ? kMono : kSans;
    // A Japanese family is first replaced by a font with kana; Latin letters do only where no
    // listed font has them. fontconfig's answers count only if the list knows them too.
    for (const char32_t letter : {japanese ? U'あ' : U'A', U'A'})
        for (const FontFamily& font : fontsOfKind(kind, letter, japanese))
            if (fonts_->find(font.key())) return font.key();
    const std::vector<FontFamily> all = fonts_->families();
    return all.empty() ? std::u16string() : all.front().key();
}

const FontFamily* Catalog::substitute(const FontRequest& request, const std::u16string& key) {
    const bool western = request.charSet == ANSI_CHARSET;
    // The first hint that matches wins, so their order matters. Japanese hints are passed over for
    // a request in the ANSI character set.
    for (const Hint& hint : kHints)
        if (key.find(hint.part) != key.npos && !(hint.japanese && western))
            return installed(hint.family, hint.japanese);

    const bool ascii = std::all_of(key.begin(), key.end(), [](char16_t c) { return c < 0x80; });
    // The upper four bits hold the family and the lower ones the pitch: 0x12 gives 0x10, which is
    // FF_ROMAN.
    const int kind = request.pitchAndFamily & 0xF0;
    // An empty key would pass as ASCII, hence its own test. Names in other letters and the
    // Shift-JIS character set lead to a Japanese face, whatever else was asked.
    if (key.empty() || !ascii || request.charSet == SHIFTJIS_CHARSET)
        return installed(kind == FF_ROMAN ? u"ipamincho" : u"ipagothic", true);
    if (kind == FF_MODERN) return installed(u"liberationmono", false);
    return installed(kind == FF_ROMAN ? u"liberationserif" : u"liberationsans", false);
}

FontMatch Catalog::match(const FontRequest& request) {
    // An installed family whose file is away is returned without a face here; it gets no
    // substitute.
    if (auto match = matchInstalled(*fonts_, request)) return *match;
    lacksFonts_ = true;
    const std::u16string key = fontNameKey(utf16From932(request.name));
    const FontFamily* const family = substitute(request, key);
    return family ? matchOf(*family, key, request, family->name) : FontMatch();
}

StyledFace Catalog::rareFaceFor(char32_t character, const FontLooks& looks) {
    if (!isIdeograph(character)) return {};
    const FontFamily* const family = fonts_->find(kRareIdeographs);
    if (!family) lacksFonts_ = true;
    // The regular upright face is picked whatever the looks are, and bold and italic are left to
    // imitation.
    return {family ? chooseOther(*family, {}).face : nullptr, looks.bold, looks.italic};
}

StyledFace Catalog::otherFaceWith(char32_t character, const FontLooks& looks) {
    const std::pair question(character, looks);
    const auto found = others_.find(question);
    if (found != others_.end()) return found->second;
    const StyledFace other = searchOther(character, looks);
    if (!other.face) lacksFonts_ = true;
    // Reached only if the search did not throw, so a file that is away for a moment leaves no
    // answer behind.
    return others_[question] = other;
}

StyledFace Catalog::searchOther(char32_t character, const FontLooks& looks) {
    const auto hasIt = [character](const StyledFace& from) {
        return from.face && from.face->glyph(character) != 0;
    };
    // A Japanese text tries the Latin face first and any other text the Japanese one, serif for
    // serif.
    const FontFamily* const otherScript =
        looks.japanese ? installed(looks.serif ? u"liberationserif" : u"liberationsans", false)
                       : installed(looks.serif ? u"ipamincho" : u"ipagothic", true);
    if (otherScript)
        if (const StyledFace face = chooseOther(*otherScript, looks); hasIt(face)) return face;
    // It is a mincho; for a gothic text there may be a better one.
    if (looks.serif)
        if (const StyledFace rare = rareFaceFor(character, looks); hasIt(rare)) return rare;
    for (const FontFamily& font : fontsOfKind(looks.serif ? kSerif : kSans, character, true)) {
        const InstalledFont& file = font.members.front();
        const StyledFace face{FontFace::shared(file.path, file.index), looks.bold, looks.italic};
        // fontconfig's word is not enough: the face may still give no glyph, for instance where
        // the character has no ink.
        if (hasIt(face)) return face;
    }
    return {};
}

FontNames Catalog::names() const {
    FontNames all{.names = {}, .edition = fonts_->edition()};
    std::unordered_set<std::string> seen;
    const auto add = [&](const std::string& name) {
        // Aliases are added before families, so a name that is both keeps its earlier place and is
        // listed once.
        if (!name.empty() && seen.insert(name).second) all.names.push_back(name);
    };
    for (const Alias& alias : kAliases)
        if (fonts_->find(alias.family)) add(cp932FromUtf16(alias.listed));
    for (const FontFamily& family : fonts_->families()) add(family.name);
    return all;
}

struct SharedCatalog {
    ForkSafe<std::mutex> guard;
    Catalog catalog{std::make_shared<const InstalledFonts>()};
};

SharedCatalog& shared() {
    return madeOnce([] { return SharedCatalog(); });
}

}  // namespace

FontMatch matchFont(const FontRequest& request) {
    auto& [guard, catalog] = shared();
    // A list never changes: threads need not wait for each other while they look into it.
    const FontList fonts = [&] {
        const std::lock_guard lock(guard);
        if (catalog.lacksFonts()) catalog.lookAgain();
        return catalog.fonts();
    }();
    if (auto match = matchInstalled(*fonts, request); match && match->own.face) return *match;

    // Another thread may have replaced the list since the first lock was released, so the match
    // starts over on the catalog's present one.
    const std::lock_guard lock(guard);
    // Each look that finds other families calls for a new match. A look in vain sets the waiting
    // time and ends the loop.
    FontMatch match = catalog.match(request);
    while (catalog.lacksFonts() && catalog.lookAgain()) match = catalog.match(request);
    return match;
}

// A miss is merely noted here; the next call of matchFont looks for new fonts.
StyledFace otherFaceWith(char32_t character, const FontLooks& looks) {
    auto& [guard, catalog] = shared();
    const std::lock_guard lock(guard);
    return catalog.otherFaceWith(character, looks);
}

StyledFace rareFaceFor(char32_t character, const FontLooks& looks) {
    auto& [guard, catalog] = shared();
    const std::lock_guard lock(guard);
    return catalog.rareFaceFor(character, looks);
}

FontNames installedFontNames() {
    auto& [guard, catalog] = shared();
    const std::lock_guard lock(guard);
    // Looks again even if nothing was missed, though still within the waiting time.
    catalog.lookAgain();
    return catalog.names();
}

}  // namespace platform::inline oxlayer
