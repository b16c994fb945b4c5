/*
 * Keeps settings as texts, numbers, eras, keys and font faces until a job takes them. set() looks
 * for the setting's rule in two tables, checks length or range and stores the value in a map;
 * pdfSetting() splits the "name:value" form into such a number and its text. The handOver
 * functions change nothing here and send only what is stored, so one set of values can serve
 * several jobs. endDocument() and forgetFonts() then drop their parts separately.
 */
#include "controls/printing/engine_settings.h"

#include <algorithm>
#include <iterator>
#include <span>

#include "controls/members/engine_text.h"
#include "engine/form/era.h"
#include "engine/form/token_list.h"
#include "engine/job/settings.h"
#include "engine/pdf/pdf_settings.h"
#include "include/oxrapi101.h"

namespace ox::controls {

namespace {

struct TextRule {
    std::int32_t setting;
    std::size_t longest;  // bytes in code page 932
    bool isPath = false;
};
// Every key of texts_ has a row here: set() stores no other, and handOverText() uses the row
// without a test.
constexpr TextRule kTexts[] = {
    {SetStringKey::kBookmark, 100},
    {PdfSetting::kOwnerPassword, 20},
    {PdfSetting::kUserPassword, 20},
    {PdfSetting::kAuthor, 256},
    {PdfSetting::kCreator, 256},
    {PdfSetting::kTitle, 256},
    {PdfSetting::kSubject, 256},
    {PdfSetting::kKeywords, 256},
    {PdfSetting::kProducer, 256},
    {PdfSetting::kTrapped, 256},
    {SetStringKey::kExternalChars, 260, true},
    {SetStringKey::kSubstituteFonts, 4096},
};

struct NumberRule {
    std::int32_t setting;
    std::int32_t low;
    std::int32_t high;
};
// Both bounds are allowed: kRevision takes 2 and 3, not 4.
constexpr NumberRule kNumbers[] = {
    {SetLongKey::kOriginMode, 0, 9},        {PdfSetting::kRevision, 2, 3},
    {PdfSetting::kMayPrint, 0, 1},          {PdfSetting::kMayChange, 0, 1},
    {PdfSetting::kMayCopy, 0, 1},           {PdfSetting::kMayAnnotate, 0, 1},
    {SetLongKey::kQrCorrection, -100, 100}, {SetLongKey::kMicroQrCorrection, -100, 100},
};

struct PdfOption {
    const char* name;
    std::int32_t setting;
};
constexpr PdfOption kPdfTexts[] = {
    {"PDF_OWNER_PASSWORD", PdfSetting::kOwnerPassword},
    {"PDF_USER_PASSWORD", PdfSetting::kUserPassword},
    {"PDF_AUTHOR", PdfSetting::kAuthor},
    {"PDF_CREATOR", PdfSetting::kCreator},
    {"PDF_TITLE", PdfSetting::kTitle},
    {"PDF_SUBJECT", PdfSetting::kSubject},
    {"PDF_KEYWORD", PdfSetting::kKeywords},
    {"PDF_PRODUCER", PdfSetting::kProducer},
    {"PDF_TRAPPED", PdfSetting::kTrapped},
};
// Names are compared letter by letter, so the spelling is part of what a host has to send.
constexpr PdfOption kPdfNumbers[] = {
    {"PDF_ENCRIPT_LEVEL", PdfSetting::kRevision},    {"PDF_ENABLE_PRINT", PdfSetting::kMayPrint},
    {"PDF_ENABLE_EDIT_ALL", PdfSetting::kMayChange}, {"PDF_ENABLE_COPY", PdfSetting::kMayCopy},
    {"PDF_ENABLE_EDIT", PdfSetting::kMayAnnotate},
};

template <class Rules>
auto ruleOf(const Rules& rules, std::int32_t setting) {
    // The pointer leads into a constexpr table of this file, so it stays good; null means that
    // there is no rule.
    const auto found = std::find_if(std::begin(rules), std::end(rules),
                                    [=](const auto& rule) { return rule.setting == setting; });
    return found == std::end(rules) ? nullptr : &*found;
}

}  // namespace

bool EngineSettings::set(std::int32_t setting, const QString& text) {
    const bool isUnset = text == kNotSet;
    if (setting == SetStringKey::kEra) {
        constexpr std::size_t kMostEras = 3;
        // A full-width colon counts as one byte instead of two here, but the text is stored as
        // given.
        const std::string era = encoded(QString(text).replace(u'：', u':'));
        if (era.size() > kEraLength || eras_.size() == kMostEras) return false;
        if (!isUnset) eras_.push_back(text);
        return true;
    }
    if (const TextRule* const rule = ruleOf(kTexts, setting)) {
        // Bytes, not characters: 128 kanji of two bytes fill the 256 of a title, one more is
        // refused.
        if (encoded(text).size() > rule->longest) return false;
        if (PdfSetting::isPassword(setting) && !canBePassword<char16_t>(text.toStdU16String()))
            return false;
        if (isUnset)
            texts_.erase(setting);
        else
            texts_[setting] = text;
        return true;
    }
    const NumberRule* const rule = ruleOf(kNumbers, setting);
    const std::int32_t number = toNumber(text.toStdString());
    // A refused number leaves the earlier one in place.
    if (!rule || number < rule->low || number > rule->high) return false;
    numbers_[setting] = number;
    return true;
}

std::int32_t EngineSettings::pdfSetting(const QString& option, QString& value) {
    // "PDF_TITLE:Report" gives the value "Report" and returns kTitle. The value is filled even
    // when the name is unknown, and is empty without a colon.
    value = option.section(u':', 1, 1);
    const QString name = option.section(u':', 0, 0);
    using Known = std::span<const PdfOption>;
    for (const Known options : {Known(kPdfTexts), Known(kPdfNumbers)})
        for (const PdfOption& listed : options)
            if (name == QLatin1StringView(listed.name)) return listed.setting;
    return 0;
}

bool EngineSettings::addFont(const QString& face) {
    constexpr std::size_t kMostFonts = 500;
    if (fonts_.size() == kMostFonts) return false;
    fonts_.push_back(face);
    return true;
}

std::int32_t EngineSettings::handOverFonts(std::int32_t job, QString& refused) const {
    for (const QString& face : fonts_) {
        // Stops at the first face that is refused. Those before it are in the job already, which
        // start() then closes.
        const std::int32_t result =
            oxSetString(job, SetStringKey::kPdfEmbed, encoded(face).c_str());
        if (result == 0) continue;
        refused = face;
        return result;
    }
    return 0;
}

void EngineSettings::handOverPdf(std::int32_t job) const {
    handOverText(job, SetStringKey::kBookmark);
    for (const PdfOption& option : kPdfTexts) handOverText(job, option.setting);
    for (const PdfOption& option : kPdfNumbers) handOverNumber(job, option.setting);
}

void EngineSettings::handOverNumber(std::int32_t job, std::int32_t setting) const {
    // A missing number is not sent, so the job keeps its own.
    if (const auto found = numbers_.find(setting); found != numbers_.end())
        oxSetLong(job, setting, found->second);
}

void EngineSettings::handOverText(std::int32_t job, std::int32_t setting) const {
    const auto found = texts_.find(setting);
    if (found == texts_.end()) return;
    const QString& text = found->second;
    // The setting decides the form: a path by its rule, a marked text by isMarkedKey(), any other
    // encoded.
    oxSetString(job, setting,
                (ruleOf(kTexts, setting)->isPath ? path(text)
                 : isMarkedKey(setting)          ? marked(text)
                                                 : encoded(text))
                    .c_str());
}

void EngineSettings::handOverKeys(std::int32_t job) const {
    // setKey() counts from 1, this loop from 0: key 1 lies in keys_[0] and goes over as kFirstKey.
    for (std::size_t i = 0; i < keys_.size(); ++i)
        if (!keys_[i].isEmpty())
            oxSetString(job, SetStringKey::kFirstKey + std::int32_t(i), encoded(keys_[i]).c_str());
}

void EngineSettings::handOverEras(std::int32_t job) const {
    for (const QString& era : eras_) oxSetString(job, SetStringKey::kEra, encoded(era).c_str());
}

void EngineSettings::endDocument() {
    // Works by the order of the setting numbers: texts up to kTrapped go, higher ones stay for the
    // next document. Fonts stay too, until forgetFonts().
    std::erase_if(texts_, [](const auto& text) { return text.first <= PdfSetting::kTrapped; });
    std::erase_if(numbers_, [](const auto& number) {
        return number.first >= PdfSetting::kRevision && number.first <= PdfSetting::kMayAnnotate;
    });
    eras_.clear();
    keys_ = {};
}

}  // namespace ox::controls
