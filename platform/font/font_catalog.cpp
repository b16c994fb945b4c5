#include "platform/font/font_catalog.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <initializer_list>
#include <new>
#include <span>
#include <stdexcept>
#include <tuple>
#include <unordered_set>

#include "platform/codepage.h"
#include "platform/files.h"
#include "platform/font.h"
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
    return !hasAny(key, {u"sans"}) &&
           hasAny(key, {u"serif", u"mincho", u"明朝", u"times", u"roman"});
}

constexpr std::string_view kSans = "sans-serif", kSerif = "serif", kMono = "monospace";

// Brush faces and the like are of none.
bool isOfKind(std::u16string_view key, std::string_view kind) {
    if (kind == kSerif) return isSerif(key);
    return kind == kMono ? hasAny(key, {u"mono"}) : hasAny(key, {u"sans", u"gothic", u"ゴシック"});
}

}  // namespace

struct FontCatalog::Known {
    std::atomic<const FontCatalog*> catalog;
    std::atomic<Clock::time_point> nextLook;
    std::atomic<int> changes;  // of folders and settings, so far
    ForkSafe<std::mutex> guard;
    std::string origin;  // of the fonts as they were last listed
};

FontCatalog::Known& FontCatalog::known() {
    return madeOnce([] { return Known(); });
}

const FontCatalog& FontCatalog::get() {
    const FontCatalog* const catalog = known().catalog.load(std::memory_order_acquire);
    return catalog && !catalog->lacksFonts_ ? *catalog : latest();
}

const FontCatalog& FontCatalog::latest() {
    auto& [catalog, nextLook, changes, guard, origin] = known();
    const auto isRecent = [&] { return catalog && Clock::now() < nextLook.load(); };
    if (isRecent()) return *catalog;
    const std::lock_guard lock(guard);
    if (isRecent()) return *catalog;
    const auto start = Clock::now();
    const FontCatalog* const before = catalog;
    if (!before || !InstalledFonts::isCurrent(origin)) {
        InstalledFonts fonts(before ? &before->fonts_ : nullptr);
        origin = fonts.origin();
        ++changes;
        if (!before || fonts != before->fonts_) catalog = new FontCatalog(std::move(fonts));
    }
    // A font that is back is there for the next text. But some folders change all the time, and
    // listing many fonts takes long: in vain it takes a tenth of the time at most.
    constexpr int kWaitsForAnother = 10;
    const auto end = Clock::now();
    nextLook = catalog == before ? end + (end - start) * kWaitsForAnother : end;
    return *catalog;
}

std::optional<FontFamily> FontCatalog::installed(const char16_t* key, bool japanese) const {
    if (auto family = fonts_.find(key)) return family;
    lacksFonts_ = true;
    const std::string_view kind = isSerif(key) ? kSerif : hasAny(key, {u"mono"}) ? kMono : kSans;
    for (const char32_t letter : {japanese ? U'あ' : U'A', U'A'})
        for (const FontFamily& font : fontsWith(letter, kind, japanese))
            if (auto family = fonts_.find(font.key)) return family;
    const std::vector<FontFamily> all = fonts_.families();
    return all.empty() ? std::nullopt : std::optional(all.front());
}

// One font each: those of the kind first, then the one for names, the system's before a user's own,
// upright ones of usual weight, and else as the system prefers them.
std::vector<FontFamily> FontCatalog::fontsWith(char32_t character, std::string_view kind,
                                               bool japanese) const {
    const std::shared_ptr<FcConfig> config = fontconfig();
    FcPattern* const wanted = FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, kind.data(), FC_LANG,
                                             FcTypeString, japanese ? "ja" : "en", nullptr);
    if (!wanted) throw std::bad_alloc();
    FcConfigSubstitute(config.get(), wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result = FcResultNoMatch;
    FcFontSet* const fonts = FcFontSort(config.get(), wanted, FcFalse, nullptr, &result);
    FcPatternDestroy(wanted);
    if (!fonts) throw std::bad_alloc();
    std::vector<std::pair<std::tuple<bool, bool, bool, bool, int>, FontFamily>> found;
    for (FcPattern* pattern : std::span(fonts->fonts, static_cast<std::size_t>(fonts->nfont))) {
        FcCharSet* characters = nullptr;
        if (!isListed(pattern) ||
            FcPatternGetCharSet(pattern, FC_CHARSET, 0, &characters) != FcResultMatch ||
            !FcCharSetHasChar(characters, character))
            continue;
        InstalledFont font = installedFontOf(pattern);
        const std::u16string key = fontNameKey(utf16FromUtf8(textOf(pattern, FC_FAMILY, 0)));
        const std::tuple rank(!isOfKind(key, kind), key != kRareIdeographs,
                              !font.path.starts_with("/usr/"), font.italic,
                              std::abs(font.weight - FC_WEIGHT_REGULAR));
        found.push_back({rank, {.name = {}, .key = key, .members = {std::move(font)}}});
    }
    FcFontSetDestroy(fonts);
    std::ranges::stable_sort(found, {}, [](const auto& each) { return each.first; });
    std::vector<FontFamily> families;
    for (auto& [rank, family] : found) families.push_back(std::move(family));
    return families;
}

std::optional<FontFamily> FontCatalog::substitute(const FontRequest& request,
                                                  const std::u16string& key) const {
    const bool western = request.charSet == ANSI_CHARSET;
    for (const Hint& hint : kHints)
        if (key.find(hint.part) != key.npos && !(hint.japanese && western))
            return installed(hint.family, hint.japanese);

    const bool ascii = std::all_of(key.begin(), key.end(), [](char16_t c) { return c < 0x80; });
    const int kind = request.pitchAndFamily & 0xF0;
    if (key.empty() || !ascii || request.charSet == SHIFTJIS_CHARSET)
        return installed(kind == FF_ROMAN ? u"ipamincho" : u"ipagothic", true);
    if (kind == FF_MODERN) return installed(u"liberationmono", false);
    return installed(kind == FF_ROMAN ? u"liberationserif" : u"liberationsans", false);
}

StyledFace FontCatalog::choose(const FontFamily& family, const FontRequest& request) const {
    const int weight = request.bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR;
    const auto distance = [&](const InstalledFont& member) {
        return std::abs(member.weight - weight) + (member.italic != request.italic ? 1000 : 0);
    };
    const InstalledFont& member = *std::min_element(
        family.members.begin(), family.members.end(),
        [&](const InstalledFont& a, const InstalledFont& b) { return distance(a) < distance(b); });
    return {FontFace::shared(member.path, member.index),
            request.bold && member.weight < FC_WEIGHT_DEMIBOLD, request.italic && !member.italic};
}

StyledFace FontCatalog::chooseOther(const FontFamily& family, const FontRequest& request) const {
    const StyledFace chosen = choose(family, request);
    const auto isThere = [](const InstalledFont& font) { return fileExists(font.path); };
    if (!chosen.face && !std::ranges::all_of(family.members, isThere))
        throw std::runtime_error("font file is away: " + family.members.front().path);
    return chosen;
}

const FontFace* FontCatalog::rareIdeographs() const {
    rareOnce_([this] {
        const auto family = fonts_.find(kRareIdeographs);
        if (!family) lacksFonts_ = true;
        if (family) rare_ = chooseOther(*family, {}).face;
    });
    return rare_;
}

std::shared_ptr<FcConfig> FontCatalog::fontconfig() const {
    const std::lock_guard lock(configMutex_);
    if (const int now = known().changes; !config_ || configOf_ != now) {
        config_ = fonts_.readConfig();
        configOf_ = now;
    }
    return config_;
}

const FontFace* FontCatalog::otherWith(char32_t character, bool serif) const {
    const std::pair key(character, serif);
    const int now = known().changes;
    const auto find = [&]() -> const Other* {
        const auto found = otherWith_.find(key);
        const bool counts =
            found != otherWith_.end() && (found->second.face || found->second.missingAt == now);
        return counts ? &found->second : nullptr;
    };
    {
        const std::shared_lock lock(othersMutex_);
        if (const Other* other = find()) return other->face;
    }
    const std::unique_lock lock(othersMutex_);
    if (const Other* other = find()) return other->face;
    const FontFace* const face = searchOther(character, serif);
    if (!face) lacksFonts_ = true;
    otherWith_.insert_or_assign(key, Other{face, now});
    return face;
}

const FontFace* FontCatalog::searchOther(char32_t character, bool serif) const {
    for (const FontFamily& font : fontsWith(character, serif ? kSerif : kSans, true)) {
        const InstalledFont& member = font.members.front();
        const FontFace* const face = FontFace::shared(member.path, member.index);
        if (face && face->glyph(character)) return face;
    }
    return nullptr;
}

FontMatch FontCatalog::search(const FontRequest& request) const {
    const std::u16string key = fontNameKey(utf16From932(request.name));
    std::optional<FontFamily> family = fonts_.find(key);
    if (!family)
        if (const Alias* alias = aliasOf(key)) family = fonts_.find(alias->family);
    const bool known = family.has_value();
    if (!known) lacksFonts_ = true;
    if (!family) family = substitute(request, key);

    FontMatch match;
    match.catalog = this;
    if (!family) return match;
    match.own = choose(*family, request);
    match.name = known ? std::string(request.name) : family->name;
    if (!match.own.face) return match;

    match.serif = isSerif(family->key);
    const char16_t* const other = match.own.face->japanese
                                      ? (match.serif ? u"liberationserif" : u"liberationsans")
                                      : (match.serif ? u"ipamincho" : u"ipagothic");
    match.companion = std::make_shared<LateFace>(
        [this, other, own = family->key, japanese = !match.own.face->japanese, bold = request.bold,
         italic = request.italic]() -> StyledFace {
            const auto found = installed(other, japanese);
            if (!found || found->key == own) return {};
            return chooseOther(*found, {.name = {}, .bold = bold, .italic = italic});
        });
    return match;
}

FontMatch FontCatalog::match(const FontRequest& request) {
    for (const FontCatalog* catalog = &get();;) {
        FontMatch match = catalog->answer(request);
        const FontCatalog* const now = &get();  // another one if this font was missing and came
        if (now == catalog) return match;
        catalog = now;
    }
}

FontMatch FontCatalog::answer(const FontRequest& request) const {
    std::string question(request.name);
    question += {'\0', static_cast<char>(request.bold), static_cast<char>(request.italic),
                 static_cast<char>(request.charSet), static_cast<char>(request.pitchAndFamily)};
    {
        const std::shared_lock lock(answersMutex_);
        if (const auto found = answers_.find(question); found != answers_.end())
            return found->second;
    }
    FontMatch match = search(request);
    if (!match.own.face) return match;  // its file may be back at the next call
    const std::unique_lock lock(answersMutex_);
    if (answers_.size() > 4096) answers_.clear();  // names come from callers
    answers_.emplace(std::move(question), match);
    return match;
}

std::vector<std::string> FontCatalog::familyNames() const {
    std::vector<std::string> names;
    std::unordered_set<std::string> known;
    const auto add = [&](const std::string& name) {
        if (!name.empty() && known.insert(name).second) names.push_back(name);
    };
    for (const Alias& alias : kAliases)
        if (fonts_.find(alias.family)) add(cp932FromUtf16(alias.listed));
    for (const FontFamily& family : fonts_.families()) add(family.name);
    return names;
}

}  // namespace platform::inline oxlayer
