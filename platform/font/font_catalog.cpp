#include "platform/font/font_catalog.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <new>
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

bool isSerif(std::u16string_view key) {
    if (key.find(u"sans") != key.npos) return false;
    for (const char16_t* part : {u"serif", u"mincho", u"明朝", u"times", u"roman"})
        if (key.find(part) != key.npos) return true;
    return false;
}

std::string textOf(FcPattern* pattern, const char* object, int index) {
    FcChar8* text = nullptr;
    if (FcPatternGetString(pattern, object, index, &text) != FcResultMatch) return {};
    return reinterpret_cast<const char*>(text);
}

}  // namespace

struct FontCatalog::Known {
    std::atomic<const FontCatalog*> catalog;
    std::atomic<Clock::time_point> expires;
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
    auto& [catalog, expires, guard, origin] = known();
    const auto isRecent = [&] { return catalog && Clock::now() < expires.load(); };
    if (isRecent()) return *catalog;
    const std::lock_guard lock(guard);
    if (isRecent()) return *catalog;
    const auto start = Clock::now();
    const FontCatalog* const before = catalog;
    if (!before || !InstalledFonts::isCurrent(origin)) {
        InstalledFonts fonts(before ? &before->fonts_ : nullptr);
        origin = fonts.origin();
        if (!before || fonts != before->fonts_) catalog = new FontCatalog(std::move(fonts));
    }
    // Some folders change all the time, and listing many fonts takes long.
    constexpr int kWaitsForAnother = 10;
    const auto end = Clock::now();
    expires = end + std::max<Clock::duration>(kMissingFor, (end - start) * kWaitsForAnother);
    return *catalog;
}

std::optional<FontFamily> FontCatalog::installed(const char16_t* key, bool japanese) const {
    if (auto family = fonts_.find(key)) return family;
    lacksFonts_ = true;
    const std::shared_ptr<FcConfig> config = fontconfig();
    FcPattern* wanted = FcPatternCreate();
    if (!wanted) throw std::bad_alloc();
    const char* generic = isSerif(key) ? "serif" : "sans-serif";
    if (std::u16string_view(key).find(u"mono") != std::u16string_view::npos) generic = "monospace";
    FcPatternAddString(wanted, FC_FAMILY, reinterpret_cast<const FcChar8*>(generic));
    if (japanese) FcPatternAddString(wanted, FC_LANG, reinterpret_cast<const FcChar8*>("ja"));
    FcConfigSubstitute(config.get(), wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result = FcResultNoMatch;
    std::optional<FontFamily> family;
    if (FcFontSet* best = FcFontSort(config.get(), wanted, FcTrue, nullptr, &result)) {
        for (int i = 0; i < best->nfont && !family; ++i)
            family = fonts_.find(fontNameKey(utf16FromUtf8(textOf(best->fonts[i], FC_FAMILY, 0))));
        FcFontSetDestroy(best);
    }
    FcPatternDestroy(wanted);
    if (family) return family;
    const std::vector<FontFamily> all = fonts_.families();
    return all.empty() ? std::nullopt : std::optional(all.front());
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
    if (!config_ || Clock::now() >= configExpires_) {
        config_ = fonts_.readConfig();
        configExpires_ = Clock::now() + kMissingFor;
    }
    return config_;
}

std::optional<std::size_t> FontCatalog::otherWith(char32_t character) const {
    const auto known = [&]() -> const Other* {
        const auto found = otherWith_.find(character);
        const bool counts = found != otherWith_.end() &&
                            (found->second.number || Clock::now() < found->second.expires);
        return counts ? &found->second : nullptr;
    };
    {
        const std::shared_lock lock(othersMutex_);
        if (const Other* other = known()) return other->number;
    }
    const std::unique_lock lock(othersMutex_);
    if (const Other* other = known()) return other->number;
    const auto number = searchOther(character);
    otherWith_.insert_or_assign(character, Other{number, Clock::now() + kMissingFor});
    return number;
}

// A face that is in use already is taken first; of the others an upright one of usual weight that
// can be embedded.
std::optional<std::size_t> FontCatalog::searchOther(char32_t character) const {
    std::size_t free = 0;
    for (; free < kMostOthers && other(free); ++free)
        if (other(free)->glyph(character)) return free;
    if (free == kMostOthers) return std::nullopt;

    const std::shared_ptr<FcConfig> config = fontconfig();
    FcCharSet* const characters = FcCharSetCreate();
    FcCharSetAddChar(characters, character);
    FcPattern* const wanted =
        FcPatternBuild(nullptr, FC_SCALABLE, FcTypeBool, FcTrue, FC_VARIABLE, FcTypeBool, FcFalse,
                       FC_CHARSET, FcTypeCharSet, characters, nullptr);
    FcObjectSet* const objects =
        FcObjectSetBuild(FC_FILE, FC_INDEX, FC_WEIGHT, FC_SLANT, FC_FONTFORMAT, nullptr);
    if (!wanted || !objects) throw std::bad_alloc();
    using Choice = std::tuple<bool, bool, int, std::string, int>;
    std::vector<Choice> choices;
    if (FcFontSet* const fonts = FcFontList(config.get(), wanted, objects)) {
        const auto number = [](FcPattern* font, const char* object) {
            int value = 0;
            FcPatternGetInteger(font, object, 0, &value);
            return value;
        };
        for (int i = 0; i < fonts->nfont; ++i) {
            FcPattern* const font = fonts->fonts[i];
            choices.emplace_back(textOf(font, FC_FONTFORMAT, 0) != "TrueType",
                                 number(font, FC_SLANT) != FC_SLANT_ROMAN,
                                 std::abs(number(font, FC_WEIGHT) - FC_WEIGHT_REGULAR),
                                 textOf(font, FC_FILE, 0), number(font, FC_INDEX));
        }
        FcFontSetDestroy(fonts);
    }
    FcObjectSetDestroy(objects);
    FcPatternDestroy(wanted);
    FcCharSetDestroy(characters);
    std::ranges::sort(choices);
    for (const auto& [format, slanted, weight, path, index] : choices) {
        const FontFace* const face = FontFace::shared(path, index);
        if (!face || !face->glyph(character)) continue;
        others_[free].store(face, std::memory_order_release);
        return free;
    }
    return std::nullopt;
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
