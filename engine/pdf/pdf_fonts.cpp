/*
 * Turns face names into PDF font objects, and characters into the font number and operand that
 * text operators need. A selection finds a font by its name or builds it, writing the objects of
 * fonts that the viewer supplies at once. Each character then goes to the viewer's font where its
 * encoding serves, else to a glyph of an installed face that joins the document. That lookup uses
 * the device of the last selection, so a selection has to come first. Faces read from the system
 * outlast a document, while fonts and their object numbers are dropped when the next one starts.
 */
#include "engine/pdf/pdf_fonts.h"

#include <algorithm>

#include "platform/codepage.h"
#include "platform/pdf/font_entries.h"
#include "platform/pdf/put.h"

namespace ox {

using platform::descriptorEntries;
using platform::Hex;
using platform::nameText;
using platform::put;
using platform::TrueTypeFace;

namespace {

// Names are compared whole and with their case: "Helvetica" is standard, "helvetica" is looked for
// among the installed faces.
constexpr std::string_view kStandardFonts[] = {
    "Times-Roman", "Times-Bold",     "Times-Italic",      "Times-BoldItalic",
    "Helvetica",   "Helvetica-Bold", "Helvetica-Oblique", "Helvetica-BoldOblique",
    "Courier",     "Courier-Bold",   "Courier-Oblique",   "Courier-BoldOblique",
    "Symbol",      "ZapfDingbats"};
// Their metrics put the baseline at nine tenths of the height.
constexpr CellMetrics kStandardMetrics{1000, 111, 0};

constexpr const char* kWesternSubstitute = "Helvetica";
// Spelt as bytes of code page 932, so that the name does not depend on the encoding of the source.
constexpr const char* kJapaneseSubstitute = "MS \x83\x53\x83\x56\x83\x62\x83\x4E";  // MS Gothic
constexpr const char* kJapaneseSerif = "MS \x96\xBE\x92\xA9";                       // MS Mincho

// Both /FirstChar and the start of the width loop in addWestern: if the two differed, each width
// would belong to the wrong code.
constexpr int kFirstWinAnsi = 32;
// What the codes 0x80 to 0x9F of the standard fonts' encoding stand for.
constexpr char16_t kWinAnsi[32] = {0x20AC, 0,      0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                   0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0,      0x017D, 0,
                                   0,      0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                   0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0,      0x017E, 0x0178};

bool isStandard(std::string_view name) {
    return std::ranges::find(kStandardFonts, name) != std::end(kStandardFonts);
}
// These two have signs of their own in place of letters, so glyphOf hands them bytes as they are,
// without conversion.
bool isSymbolFont(std::string_view name) {
    return name == "Symbol" || name == "ZapfDingbats";
}
bool isVertical(std::string_view name) {
    return name.starts_with('@');
}
std::string plainName(std::string_view name) {
    return std::string(isVertical(name) ? name.substr(1) : name);
}

// The regional twins of three western faces are the same face.
std::string normalised(std::string_view name) {
    // "Arial CYR" leaves " CYR" after the base and becomes "Arial"; "Arial Black" leaves " Black",
    // which is no region, and stays. Names with "@" begin with none of the bases and stay too.
    for (const std::string_view base : {"Arial", "Courier New", "Times New Roman"})
        if (name.starts_with(base))
            for (const std::string_view region : {" CE", " CYR", " Greek", " TUR"})
                if (name.substr(base.size()) == region) return std::string(base);
    return std::string(name);
}

// The code of a character in WinAnsiEncoding, or -1 when it has none. Latin letters keep their
// value; the others are found by their place in the table: U+2019 is at index 18 and gives 0x92.
int winAnsiCode(char16_t character) {
    if ((character >= 0x20 && character < 0x7F) || (character >= 0xA0 && character <= 0xFF))
        return character;
    const auto found = std::ranges::find(kWinAnsi, character);
    // Zeros in the table mark unused codes. Without the test for 0, a null character would match
    // the first of them and come out as 0x81.
    return character == 0 || found == std::end(kWinAnsi)
               ? -1
               : 0x80 + static_cast<int>(found - std::begin(kWinAnsi));
}

// Of these few, fonts in the Japanese encodings show a broken bar, a raised tilde or a hyphen, and
// readers copy accents in their place, or nothing at all.
bool isMisread(std::u16string_view character) {
    constexpr std::u16string_view kMisread = u"_`|~¥‘’“”—－−";
    return kMisread.find(character) != kMisread.npos;
}

// One character's operand in hexadecimal digits.
std::string hexOperand(std::string_view bytes) {
    std::string text("<");
    // The cast keeps bytes from 0x80 up from turning negative: the two bytes 82 A0 give "<82A0>".
    for (const char byte : bytes) put(text, Hex{static_cast<std::uint8_t>(byte), 2});
    return text.append(">");
}

}  // namespace

// Ends the life of all PdfFont pointers handed out before, since their object numbers belong to
// the previous document. Callers have to select again.
void PdfFonts::startDocument() {
    fonts_.clear();
    embedded_.clear();
    fontsByName_.clear();
    // Those that were missing, or that others stood in for, may have come.
    std::erase_if(faces_, [](const auto& entry) {
        const auto& [name, face] = entry;
        return !face.installed.scalable || face.installed.name != name;
    });
    documentOpen_ = true;
    if (embedAll_) return;  // then a face joins when it is selected
    // addEmbedded needs an entry in faces_ for each name. Those listed here have one: embed
    // accepted them only when scalable and under their own name, which is just what the erasure
    // above spares.
    for (const std::string& name : namedFaces_) addEmbedded(name);
}

void PdfFonts::endDocument() {
    documentOpen_ = false;
    // Characters can add glyphs to these fonts until the last page is done, so their objects are
    // filled only now.
    for (const auto& font : embedded_) font->write();
}

// Reads a face once; a null trueType marks an entry not read yet. The reference stays good while
// other faces are added, as the map does not move its elements, and ends with the erasure in
// startDocument.
const PdfFonts::Face& PdfFonts::faceOf(platform::HDC dc, const std::string& name) {
    Face& face = faces_[name];
    if (face.trueType) return face;
    face.installed = readInstalledFace(dc, name);
    face.trueType = TrueTypeFace::shared(face.installed.face);
    return face;
}

bool PdfFonts::canEmbed(platform::HDC dc, const std::string& name) {
    const Face& face = faceOf(dc, name);
    return face.installed.scalable && face.trueType->hasProgram();
}

bool PdfFonts::embed(platform::HDC dc, const std::string& face) {
    if (face == "*") {
        embedAll_ = true;
        return true;
    }
    if (isStandard(face)) return true;  // every viewer has it
    // For a missing face the system may answer with another one. The comparison of names refuses
    // it here, whereas select takes it.
    if (!canEmbed(dc, face) || faceOf(dc, face).installed.name != face) return false;
    // While a document is open the face joins that document alone; otherwise it is remembered,
    // once, for all that follow.
    if (documentOpen_)
        addEmbedded(face);
    else if (std::ranges::find(namedFaces_, face) == namedFaces_.end())
        namedFaces_.push_back(face);
    return true;
}

PdfFont* PdfFonts::select(platform::HDC dc, std::string_view faceName) {
    const std::string name = normalised(faceName);
    const bool embeds = embedAll_ || isVertical(name);
    // Standard fonts go the plain way even when all faces are to be embedded.
    if (!embeds || isStandard(name)) return selectPlain(dc, name);
    device_ = dc;
    // selectPlain may have left a font of the viewer under this name, which does not do here.
    // addEmbedded then takes over the name, and the older font stays in fonts_, so pointers to it
    // still hold.
    if (const auto known = fontsByName_.find(name);
        known != fontsByName_.end() && known->second->embedded)
        return known->second;
    // canEmbed also reads the face into faces_, where addEmbedded expects it.
    return canEmbed(dc, name) ? addEmbedded(name) : nullptr;
}

PdfFont* PdfFonts::selectPlain(platform::HDC dc, std::string_view faceName) {
    device_ = dc;
    const std::string name = normalised(faceName);
    // Whatever the document has under this name will do, embedded or not.
    if (const auto known = fontsByName_.find(name); known != fontsByName_.end())
        return known->second;
    if (isStandard(name)) return addStandard(name);
    // The entry goes into faces_ without "@", the same form as PdfFont::faceName, by which
    // standardGlyph looks it up later.
    const Face& face = faceOf(dc, plainName(name));
    // Without outlines or units to an em there are no widths to write, so another font takes its
    // place.
    if (!face.installed.scalable || face.trueType->unitsPerEm == 0)
        return addReplacement(name, face);
    return face.installed.japanese ? addComposite(name, face) : addWestern(name, face);
}

// The fonts are held by pointer so that they keep their address as the vector grows: the map and
// the callers keep plain pointers to them.
PdfFont* PdfFonts::addFont(const std::string& name, PdfFont font) {
    fonts_.push_back(std::make_unique<PdfFont>(std::move(font)));
    return fontsByName_[name] = fonts_.back().get();
}

// Writes no object yet. With standardFont and multibyteFont at 0, glyphOf passes each character on
// to installedGlyph, and the first glyph found creates the EmbeddedFont.
PdfFont* PdfFonts::addEmbedded(const std::string& name) {
    if (const auto known = fontsByName_.find(name);
        known != fontsByName_.end() && known->second->embedded)
        return known->second;
    const Face& face = faces_.at(name);
    PdfFont font;
    font.metrics = face.installed.metrics;
    font.slant = face.installed.slant;
    font.vertical = isVertical(name);
    font.japanese = face.installed.japanese;
    font.faceName = plainName(name);
    font.embedded = true;
    return addFont(name, std::move(font));
}

// faceName stays empty, which tells standardGlyph that there is no installed face to consult.
PdfFont* PdfFonts::addStandard(const std::string& name) {
    PdfFont font;
    font.metrics = kStandardMetrics;
    font.standardFont = objects_.add();
    font.baseName = name;
    objects_.write(font.standardFont, "<</Type /Font\r\n/Subtype /Type1\r\n/BaseFont /", name,
                   "\r\n/Encoding /", isSymbolFont(name) ? "StandardEncoding" : "WinAnsiEncoding",
                   "\r\n>>\r\n");
    return addFont(name, std::move(font));
}

// A viewer finds the face by its name; asked for it in a Japanese font, it would answer with the
// letters of a Japanese face.
PdfFont* PdfFonts::addWestern(const std::string& name, const Face& face) {
    const TrueTypeFace& trueType = *face.trueType;
    PdfFont font;
    font.metrics = face.installed.metrics;
    font.slant = face.installed.slant;
    font.faceName = plainName(name);
    font.baseName = font.faceName;
    // "Times New Roman" becomes "TimesNewRoman". The spaces go first, so that nameText has none to
    // deal with.
    std::erase(font.baseName, ' ');
    font.baseName = nameText(font.baseName);

    const int descriptor = objects_.add();
    objects_.write(descriptor, "<<\r\n", descriptorEntries(trueType, font.baseName),
                   "/StemV 80\r\n>>\r\n");
    std::string widths;
    // One width for each code from 32 to 255, 224 in all, as /FirstChar and /LastChar promise. An
    // advance of 1024 in a face of 2048 units to an em is written as 500.
    for (int code = kFirstWinAnsi; code <= 0xFF; ++code) {
        const char16_t character =
            code >= 0x80 && code < 0xA0 ? kWinAnsi[code - 0x80] : static_cast<char16_t>(code);
        // A character that the face lacks takes the width of glyph 0: leaving it out would shift
        // the widths of all codes after it.
        const int glyph = trueType.glyphOf(character);
        put(widths, trueType.perMille(trueType.metrics(std::max(glyph, 0)).advance), ' ');
    }
    // The same member as for the fourteen standard fonts, since both take one byte in
    // WinAnsiEncoding and glyphOf can treat them alike.
    font.standardFont = objects_.add();
    objects_.write(font.standardFont, "<</Type /Font\r\n/Subtype /TrueType\r\n/BaseFont /",
                   font.baseName, "\r\n/Encoding /WinAnsiEncoding\r\n/FirstChar ", kFirstWinAnsi,
                   "\r\n/LastChar 255\r\n/Widths [", widths, "]\r\n/FontDescriptor ", descriptor,
                   " 0 R\r\n>>\r\n");
    return addFont(name, std::move(font));
}

PdfFont* PdfFonts::addComposite(const std::string& name, const Face& face) {
    const TrueTypeFace& trueType = *face.trueType;
    PdfFont font;
    font.metrics = face.installed.metrics;
    font.slant = face.installed.slant;
    font.japanese = true;
    font.faceName = plainName(name);
    font.baseName =
        nameText(trueType.postScriptName.empty() ? plainName(name) : trueType.postScriptName);

    const int descriptor = objects_.add();
    objects_.write(descriptor, "<<\r\n", descriptorEntries(trueType, font.baseName),
                   "/StemV 80\r\n>>\r\n");

    // Characters are an em wide, those of the half-width row half as much. The first 95 are the
    // western letters: a viewer squeezes the face that it finds into the widths given here.
    std::string letters;
    for (char32_t letter = U' '; letter <= U'~'; ++letter) {
        // Letters that the face lacks count as half an em, so that the list keeps its 95 entries.
        const int glyph = trueType.glyphOf(letter);
        put(letters, glyph > 0 ? trueType.perMille(trueType.metrics(glyph).advance) : 500, ' ');
    }
    // Kept in the font because unicodeFontOf later builds further fonts upon this same descendant.
    font.descendant = objects_.add();
    // In /W, "1[...]" gives widths one by one from character 1 on, and each later group of three
    // is first, last and width: 96 to 100 and 231 to 632 are 500 wide. All others take /DW.
    objects_.write(font.descendant, "<<\r\n/BaseFont /", font.baseName,
                   "\r\n/CIDSystemInfo <<\r\n/Ordering ",
                   objects_.text(font.descendant, std::string_view("Japan1")), "\r\n/Registry ",
                   objects_.text(font.descendant, std::string_view("Adobe")),
                   "\r\n/Supplement 4\r\n>>\r\n/DW 1000\r\n/FontDescriptor ", descriptor,
                   " 0 R\r\n/Subtype /CIDFontType2\r\n/Type /Font\r\n/W[1[", letters,
                   "]96 100 500 231 632 500]\r\n>>\r\n");

    // This encoding reads code page 932, so glyphOf can pass the bytes of a text on unconverted.
    font.multibyteFont = objects_.add();
    objects_.write(font.multibyteFont, "<<\r\n/BaseFont /", font.baseName, "\r\n/DescendantFonts [",
                   font.descendant,
                   " 0 R]\r\n/Encoding /90ms-RKSJ-H\r\n/Subtype /Type0\r\n/Type /Font\r\n>>\r\n");
    return addFont(name, std::move(font));
}

PdfFont* PdfFonts::addReplacement(const std::string& name, const Face& face) {
    // When the Japanese substitute is itself unusable, Helvetica follows. Asking for the same name
    // again would lead back here without end; Helvetica is standard and needs no installed face.
    const bool japanese = face.installed.japanese && name != kJapaneseSubstitute;
    PdfFont* replacement =
        selectPlain(device_, japanese ? kJapaneseSubstitute : kWesternSubstitute);
    // Both names now share one font, so the next selection finds it in the map at once.
    return fontsByName_[name] = replacement;
}

int PdfFonts::unicodeFontOf(PdfFont& font, bool surrogates) {
    // A reference to the member, so that the new number stays in the font and the object is
    // written once.
    int& number = surrogates ? font.surrogateFont : font.unicodeFont;
    if (number == 0) {
        number = objects_.add();
        objects_.write(number, "<<\r\n/BaseFont /", font.baseName, "\r\n/DescendantFonts [",
                       font.descendant, " 0 R]\r\n/Encoding /UniJIS-",
                       surrogates ? "UTF16" : "UCS2",
                       "-H\r\n/Subtype /Type0\r\n/Type /Font\r\n>>\r\n");
    }
    return number;
}

std::optional<PdfGlyph> PdfFonts::glyphOf(PdfFont& font, std::string_view character) {
    if (font.multibyteFont != 0) {
        // In the multibyte encoding the space is the non-breaking one, which many faces lack.
        const std::u16string unicode = character == "\\" ? u"¥" : platform::utf16From932(character);
        // The backslash has become a yen sign by now, which is among the misread ones: it goes by
        // way of UTF-16, where the installed face is tried first.
        if (unicode == u" " || isMisread(unicode)) return glyphOf(font, unicode);
        return PdfGlyph{font.multibyteFont, hexOperand(character)};
    }
    const bool plain = character.size() == 1 && static_cast<std::uint8_t>(character[0]) < 0x80;
    // Below 0x80 code page 932 and WinAnsiEncoding agree on the letters. Above they part: 0xB1 is
    // a half-width katakana in one and a plus-minus sign in the other, so such bytes are converted
    // below.
    if (font.standardFont != 0 && (plain || isSymbolFont(font.baseName)))
        return PdfGlyph{font.standardFont, hexOperand(character), font.slant};
    return glyphOf(font, platform::utf16From932(character));
}

std::optional<PdfGlyph> PdfFonts::glyphOf(PdfFont& font, std::u16string_view character) {
    if (character.size() != 1) return findGlyph(font, character);
    // The place is the unit modulo 256: U+3042 and the letter B, U+0042, both use place 66 and
    // displace each other, hence the comparison of the unit.
    auto& [unit, glyph] = font.recentGlyphs[character[0] % font.recentGlyphs.size()];
    // A fresh entry has unit 0 and would pass for a null character; its font number of 0 shows
    // that it is empty.
    if (unit != character[0] || glyph.font == 0) {
        auto found = findGlyph(font, character);
        if (!found) return {};
        unit = character[0];
        glyph = std::move(*found);
    }
    return glyph;
}

std::optional<PdfGlyph> PdfFonts::findGlyph(PdfFont& font, std::u16string_view character) {
    const char32_t code = platform::firstCodePoint(character);
    const std::u16string_view plain = character.substr(0, platform::firstCharLength(character));
    if (plain.size() != character.size()) {
        // More than one character here means a variation selector. If the installed face has no
        // special form for it, the selector is dropped and the base character looked up alone,
        // which ends the recursion.
        auto form = installedGlyph(font, character);
        return form ? form : glyphOf(font, plain);
    }
    if (font.embedded) return installedGlyph(font, character);
    if (font.standardFont != 0) return standardGlyph(font, character);

    // Viewers' Japanese fonts are sure to have the characters of the code page, no others.
    if (code > 0xFFFF || isMisread(character) || platform::code932FromChar(character[0]) == 0)
        if (auto glyph = installedGlyph(font, character)) return glyph;

    // A character of two units makes one operand of eight digits: U+20BB7 gives "<D842DFB7>". The
    // font for it is the UTF-16 one, not that for UCS-2.
    std::string text("<");
    for (const char16_t unit : character) put(text, Hex{unit, 4});
    return PdfGlyph{unicodeFontOf(font, code > 0xFFFF), text.append(">")};
}

// As a device shows the character: its face goes into the document for such characters alone.
std::optional<PdfGlyph> PdfFonts::installedGlyph(PdfFont& font, std::u16string_view character) {
    // The viewer alone has these fonts, so there is no installed face to take a glyph from.
    if (isStandard(font.baseName)) return {};
    const std::u16string key(character);
    // Failures are kept as well, as empty values, so the system is asked once for a character that
    // no face has.
    if (const auto known = font.installed.find(key); known != font.installed.end())
        return known->second;
    return font.installed[key] = embedInstalled(font, character);
}

std::optional<PdfGlyph> PdfFonts::embedInstalled(PdfFont& font, std::u16string_view character) {
    // Made at the first need, with the "@" put back for vertical writing, as faceName lacks it.
    if (!font.shown)
        font.shown = std::make_unique<ShownFace>((font.vertical ? "@" : "") + font.faceName);
    const InstalledGlyph found = font.shown->glyphOf(device_, character);
    if (found.glyph == 0) return {};
    // The usual form is that of the character alone.
    const std::u16string_view plain = character.substr(0, platform::firstCharLength(character));
    // If the selector changes neither glyph nor face, there is no special form. Returning nothing
    // lets findGlyph go on with the base character.
    if (plain.size() != character.size()) {
        const InstalledGlyph usual = font.shown->glyphOf(device_, plain);
        if (usual.glyph == found.glyph && usual.ownFace == found.ownFace) return {};
    }
    // This need not be the font's own face: the system may show the character from another, which
    // then joins the document instead.
    EmbeddedFont* const face = embeddedFace(*found.face);
    if (!face) return {};
    const auto [number, code] = face->codeOf(character, found.glyph);
    const bool bracket = code == '(' || code == ')';
    PdfGlyph glyph(number, std::string(bracket ? "(\\" : "(") + code + ")",
                   found.ownFace ? font.slant : 0);
    glyph.upright = found.upright;
    glyph.right = static_cast<std::int16_t>(found.right);
    glyph.up = static_cast<std::int16_t>(found.up);
    return glyph;
}

// Null when the face cannot be embedded.
EmbeddedFont* PdfFonts::embeddedFace(const platform::FontFace& installed) {
    auto face = TrueTypeFace::shared(&installed);
    // Compared by address, so that fonts whose characters come from the same TrueTypeFace share
    // one EmbeddedFont.
    for (const auto& font : embedded_)
        if (&font->face() == face.get()) return font.get();
    if (!face->hasProgram()) return nullptr;
    return embedded_.emplace_back(std::make_unique<EmbeddedFont>(objects_, std::move(face))).get();
}

// Their encoding holds western characters only; a Japanese face shows what the face itself lacks.
std::optional<PdfGlyph> PdfFonts::standardGlyph(PdfFont& font, std::u16string_view character) {
    // The short way for western text: U+00E9 has code 0xE9 and gives "<E9>".
    if (const int code = winAnsiCode(character[0]); code >= 0) {
        const char byte = static_cast<char>(code);
        return PdfGlyph{font.standardFont, hexOperand({&byte, 1}), font.slant};
    }
    // Japanese here means that code page 932 has the character beyond its first 128 codes.
    const bool isJapanese = character.size() == 1 && platform::code932FromChar(character[0]) > 0x7F;
    // The entry exists: selectPlain read the face under this name before the font was made.
    const bool inFace =
        !font.faceName.empty() &&
        faces_.at(font.faceName).trueType->glyphOf(platform::firstCodePoint(character)) > 0;
    // A Japanese character that the face lacks skips this step and goes to a Japanese font below,
    // rather than embedding a glyph from whichever face the system would choose.
    if (inFace || !isJapanese)
        if (auto glyph = installedGlyph(font, character)) return glyph;
    const bool serif = !font.faceName.empty() && faces_.at(font.faceName).trueType->serif;
    PdfFont* japanese = select(device_, serif ? kJapaneseSerif : kJapaneseSubstitute);
    // A font with western letters means that the Japanese face was replaced by another. Going on
    // would come back to this method, and could do so without end.
    if (japanese == nullptr || japanese->standardFont != 0) return {};
    return glyphOf(*japanese, character);
}

}  // namespace ox
