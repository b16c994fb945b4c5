/*
 * Checks the numbered settings that a host puts, keeps them until a job can take them, and passes
 * them on to the engine. set() looks a number up in the tables of texts and numbers, which share
 * no setting, so a value lives in one map at most. The handOver methods change nothing here: they
 * encode and send what is kept and skip what was not put. endDocument() drops the settings that
 * count for one document.
 */
#include "controls/printing/options.h"

#include <algorithm>
#include <charconv>
#include <iterator>

#include "controls/members/engine_text.h"
#include "include/oxrapi101.h"

namespace ox::controls {

namespace {

using namespace Qt::StringLiterals;

struct TextRule {
    std::int32_t setting;
    std::size_t longest;  // bytes in code page 932
    bool isPath = false;
};
constexpr TextRule kTexts[] = {
    {19, 100}, {20, 20},  {21, 20},  {22, 256}, {23, 256},       {24, 256},
    {25, 256}, {26, 256}, {27, 256}, {28, 256}, {31, 260, true}, {55, 4096},
};

struct NumberRule {
    std::int32_t setting;
    std::int32_t low;
    std::int32_t high;
};
// Both ends are allowed. Text without a number reads as 0, which 41 refuses because its range
// starts at 2.
constexpr NumberRule kNumbers[] = {
    {38, 0, 9}, {41, 2, 3}, {42, 0, 1},      {43, 0, 1},
    {44, 0, 1}, {45, 0, 1}, {52, -100, 100}, {53, -100, 100},
};

struct PdfOption {
    const char* name;
    std::int32_t setting;
};
constexpr PdfOption kPdfOptions[] = {
    {"PDF_OWNER_PASSWORD", 20}, {"PDF_USER_PASSWORD", 21}, {"PDF_AUTHOR", 22},
    {"PDF_CREATOR", 23},        {"PDF_TITLE", 24},         {"PDF_SUBJECT", 25},
    {"PDF_KEYWORD", 26},        {"PDF_PRODUCER", 27},      {"PDF_TRAPPED", 28},
    {"PDF_ENCRIPT_LEVEL", 41},  {"PDF_ENABLE_PRINT", 42},  {"PDF_ENABLE_EDIT_ALL", 43},
    {"PDF_ENABLE_COPY", 44},    {"PDF_ENABLE_EDIT", 45},
};

constexpr std::int32_t kEra = 54;

// Returns a pointer into the table itself, which lives as long as the program, or null for a
// number without a rule.
template <class Rules>
auto ruleOf(const Rules& rules, std::int32_t setting) {
    const auto found = std::find_if(std::begin(rules), std::end(rules),
                                    [=](const auto& rule) { return rule.setting == setting; });
    return found == std::end(rules) ? nullptr : &*found;
}

}  // namespace

// from_chars() takes a minus but no plus, so a plus is stepped over. " +12abc" gives 12, while
// "abc", an empty text and a number too large for 32 bits leave 0.
std::int32_t leadingNumber(const QString& text) {
    const std::string digits = text.trimmed().toStdString();
    const std::size_t sign = digits.starts_with('+');
    std::int32_t number = 0;
    std::from_chars(digits.data() + sign, digits.data() + digits.size(), number);
    return number;
}

bool Options::set(std::int32_t setting, const QString& text) {
    const bool isUnset = text == "@$$@"_L1;  // how hosts take a text back
    if (setting == kEra) {
        constexpr std::size_t kMostEras = 3;
        constexpr std::size_t kLongestEra = 18;
        // A wide colon takes two bytes in code page 932 and a narrow one takes one, so the length
        // is measured with narrow ones: 20190501：R:令:令和 comes to exactly 18 bytes. The text is
        // kept as it was put.
        const std::string era = encoded(QString(text).replace(u'：', u':'));
        if (era.size() > kLongestEra || eras_.size() == kMostEras) return false;
        if (!isUnset) eras_.push_back(text);
        return true;
    }
    if (const TextRule* const rule = ruleOf(kTexts, setting)) {
        if (encoded(text).size() > rule->longest) return false;
        if (isUnset)
            texts_.erase(setting);
        else
            texts_[setting] = text;
        return true;
    }
    const NumberRule* const rule = ruleOf(kNumbers, setting);
    const std::int32_t number = leadingNumber(text);
    if (!rule || number < rule->low || number > rule->high) return false;
    numbers_[setting] = number;
    return true;
}

std::int32_t Options::pdfSetting(const QString& option, QString& value) {
    // "PDF_TITLE:月報:rest" gives the value 月報 and, by its name, setting 24. The value is filled in
    // even when the name is unknown and 0 is returned.
    value = option.section(u':', 1, 1);
    const QString name = option.section(u':', 0, 0);
    for (const PdfOption& known : kPdfOptions)
        if (name == QLatin1StringView(known.name)) return known.setting;
    return 0;
}

bool Options::addFont(const QString& face) {
    constexpr std::size_t kMostFonts = 500;
    if (fonts_.size() == kMostFonts) return false;
    fonts_.push_back(face);
    return true;
}

// Stops at the first face that the engine turns down and names it in refused, which stays
// untouched on success.
std::int32_t Options::handOverFonts(std::int32_t job, QString& refused) const {
    for (const QString& face : fonts_) {
        const std::int32_t result = oxSetString(job, OX_TEXT_PDF_EMBED, encoded(face).c_str());
        if (result == 0) continue;
        refused = face;
        return result;
    }
    return 0;
}

void Options::handOverPdf(std::int32_t job) const {
    for (const std::int32_t setting : {19, 20, 21, 22, 23, 27, 24, 25, 26, 28})
        handOverText(job, setting);
    for (const std::int32_t setting : {41, 42, 43, 44, 45}) handOverNumber(job, setting);
}

// Since an absent number sends nothing, SetParam() can call this and handOverText() for one
// setting without asking which kind it is.
void Options::handOverNumber(std::int32_t job, std::int32_t setting) const {
    if (const auto found = numbers_.find(setting); found != numbers_.end())
        oxSetLong(job, setting, found->second);
}

void Options::handOverText(std::int32_t job, std::int32_t setting) const {
    const auto found = texts_.find(setting);
    if (found == texts_.end()) return;
    const QString& text = found->second;
    // The rule cannot be null, as set() keeps a text only after finding one. The temporary string
    // lives until the call has returned, so its c_str() stays valid that long.
    oxSetString(job, setting,
                (ruleOf(kTexts, setting)->isPath ? path(text) : encoded(text)).c_str());
}

// Index 0 goes out as setting 11 and index 1 as 12; an empty key is passed over without shifting
// those behind it.
void Options::handOverKeys(std::int32_t job) const {
    constexpr std::int32_t kFirstKey = 11;
    for (std::size_t i = 0; i < keys_.size(); ++i)
        if (!keys_[i].isEmpty())
            oxSetString(job, kFirstKey + std::int32_t(i), encoded(keys_[i]).c_str());
}

void Options::handOverEras(std::int32_t job) const {
    for (const QString& era : eras_) oxSetString(job, kEra, encoded(era).c_str());
}

// Takes away texts 19 to 28 and numbers 41 to 45. Texts 31 and 55 and numbers 38, 52 and 53 stay
// for the next document.
void Options::endDocument() {
    std::erase_if(texts_, [](const auto& text) { return text.first <= 28; });
    std::erase_if(numbers_,
                  [](const auto& number) { return number.first >= 41 && number.first <= 45; });
    eras_.clear();
    keys_ = {};
}

}  // namespace ox::controls
