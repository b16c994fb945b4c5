// Puts of properties that keep a value. While a job runs they count at once, and a value that the
// engine refuses is not kept.
#include <algorithm>
#include <iterator>
#include <limits>

#include "controls/members/engine_text.h"
#include "controls/printing/printing_control.h"
#include "engine/form/error_codes.h"
#include "engine/job/job_context.h"
#include "engine/job/job_table.h"
#include "engine/job/settings.h"
#include "include/oxrapi101.h"

namespace ox::controls {

namespace {

constexpr int kLowest = std::numeric_limits<int>::min();
constexpr int kHighest = std::numeric_limits<int>::max();

// What a put sends to a running job beside the numbers of settings, which are above 0.
constexpr std::int32_t kNothing = 0;
// Negative, so that neither can be taken for the number of a setting. They make sendChange() send
// all values of the font or form in one call, even if just one has changed.
constexpr std::int32_t kWholeFont = -1;
constexpr std::int32_t kWholeForm = -2;

// Limits are inclusive. The error stays empty where the limits span all of int, because such a put
// cannot be refused by range.
struct NumberProperty {
    int PrintingSettings::*place;
    int low;
    int high;
    PrintingError error;
    std::int32_t sends = kNothing;
};
using S = PrintingSettings;
using enum PrintingError;
// OutDevice spans all of int and still has an error, as putNumber() also checks it with
// isOutput(). Rows without a last value send nothing to a running job; Copies, for example, is
// only kept.
constexpr NumberProperty kNumbers[] = {
    {&S::BackMode, kLowest, kHighest, {}, SetLongKey::kBackMode},
    {&S::BkColor, kLowest, kHighest, {}, SetLongKey::kBackColour},
    {&S::CharOverFlow, kLowest, kHighest, {}, SetLongKey::kOverflow},
    {&S::ColorMode, kLowest, kHighest, {}, SetLongKey::kColourMode},
    {&S::Copies, 1, 10000, kCopies},
    {&S::DrawFormMode, 1, 3, kDrawFormMode},
    {&S::FillPattern, 0, 39, kFillPattern, SetLongKey::kFill},
    {&S::FontAngle, 0, 359, kFontAngle, kWholeFont},
    {&S::FontBold, kLowest, kHighest, {}, kWholeFont},
    {&S::FontItalic, kLowest, kHighest, {}, kWholeFont},
    {&S::FontScale, 1, 1000, kFontScale, kWholeFont},
    {&S::FontSize, 1, 2000, kFontSize, kWholeFont},
    {&S::FormScale, 1, 1000, kFormScale, kWholeForm},
    {&S::FrColor, kLowest, kHighest, {}, SetLongKey::kForeColour},
    {&S::FromPage, 1, 10000, kPageRange},
    {&S::ImageHeight, kLowest, kHighest, {}},
    {&S::ImageWidth, kLowest, kHighest, {}},
    {&S::LeftMargin, -100000, 100000, kLeftMargin, kWholeForm},
    {&S::LineStyle, 0, 4, kLineStyle, SetLongKey::kLineStyle},
    {&S::LineWidth, 0, kHighest, kLineWidth, SetLongKey::kLineWidth},
    {&S::MaxPage, 0, 10000, kPageRange},
    {&S::MinPage, 0, 10000, kPageRange},
    {&S::OutDevice, kLowest, kHighest, kOutDevice},
    {&S::OutLine, kLowest, kHighest, {}, SetLongKey::kOutline},
    {&S::PageNo, 0, 10000, kPageNumber, kWholeForm},
    {&S::SetPrinter, 0, 3, kSetPrinter},
    {&S::Temporary, kLowest, kHighest, {}},
    {&S::ToPage, 1, 10000, kPageRange},
    {&S::TopMargin, -100000, 100000, kTopMargin, kWholeForm},
    {&S::PrintMode, 0, 2, kParameter, SetLongKey::kPrintMode},
    {&S::CharacterSet, 0, 1, kParameter},
    {&S::Collate, 0, 1, kCollate},
    {&S::AllowSelection, 0, 1, kAllowSelection},
    {&S::JpegQuality, 1, 100, kJpegQuality},
    {&S::JpegProgressive, 0, 1, kParameter},
    {&S::TiffCompression, 0, 1, kParameter},
};

// The search result is used without a test for the end, so an int of PrintingSettings must have
// its row in kNumbers before it is put.
const NumberProperty& ruleOf(int PrintingSettings::*place) {
    return *std::find_if(std::begin(kNumbers), std::end(kNumbers),
                         [=](const NumberProperty& rule) { return rule.place == place; });
}

// The allowed kinds are not one unbroken range, so limits alone could not check them.
constexpr bool isOutput(int value) {
    const auto kind = static_cast<OutputKind>(value);
    return isFileKind(kind) || kind == OutputKind::kPrinter || kind == OutputKind::kWindow ||
           kind == OutputKind::kSpool;
}

// With isPath set, the value goes through path() before it is sent, otherwise through encoded().
struct TextProperty {
    QString PrintingSettings::*place;
    std::int32_t setting;
    bool isPath = false;
};
constexpr TextProperty kTexts[] = {
    {&S::ImagePath, SetStringKey::kPictureFolder, true},
    {&S::NumOverFlow, SetStringKey::kOverflow},
    {&S::GridSeparator, SetStringKey::kCellSeparator},
};

}  // namespace

// Success gives kOk without telling members, so a caller that ends a member with it still has to
// call members.done().
std::int32_t PrintingControl::sendNumber(std::int32_t setting, std::int32_t value) {
    const std::int32_t result = oxSetLong(job, setting, value);
    return result ? fail(kNumberSetting, result) : kOk;
}

std::int32_t PrintingControl::sendText(std::int32_t setting, const std::string& text) {
    const std::int32_t result = oxSetString(job, setting, text.c_str());
    return result ? fail(kTextSetting, result) : kOk;
}

std::int32_t PrintingControl::sendFont(const PrintingSettings& s) {
    // Without a face there is no font to make. The other font values are kept all the same and go
    // along when a name is put.
    if (s.FontName.isEmpty()) return kOk;
    const std::int32_t result = oxSetFont(job, encoded(s.FontName).c_str(), s.FontSize,
                                          s.FontItalic, s.FontBold, s.FontScale, s.FontAngle);
    return result ? failDrawing(kFont, result) : kOk;
}

// Gives the engine's bare result and sets no error, so that the caller chooses how to tell it.
std::int32_t PrintingControl::loadForm(const PrintingSettings& s) const {
    return oxSetForm(job, path(s.FormName).c_str(), s.PageNo, encoded(s.PageKey).c_str(),
                     s.FormScale, s.LeftMargin, s.TopMargin);
}

std::int32_t PrintingControl::sendForm(const PrintingSettings& changed) {
    const std::int32_t result = loadForm(changed);
    return result ? fail(kForm, result) : kOk;
}

// Gets the proposed settings in changed, while the member settings still holds the old ones. An
// error returned here keeps putNumber() from storing the value.
std::int32_t PrintingControl::sendChange(int PrintingSettings::*place,
                                         const PrintingSettings& changed) {
    const std::int32_t value = changed.*place;
    const std::int32_t sends = ruleOf(place).sends;
    if (sends == kNothing) return kOk;
    if (sends == kWholeFont) return sendFont(changed);
    if (sends == kWholeForm) {
        if (place == &S::PageNo && value == 0) return kOk;  // the key counts from the next form on
        // Without a form name, this margin fails before the engine is asked.
        if (place == &S::TopMargin && settings.FormName.isEmpty()) return fail(kNoFormName);
        return sendForm(changed);
    }
    // The width is written to settings directly, since putNumber() takes over only the property
    // that was put. With LineWidth 5, a put of LineStyle 2 leaves LineWidth at 1, and going back
    // to style 0 does not bring the 5 back. Without a job this code does not run and the width
    // stays.
    if (place == &S::LineStyle && value != 0) {
        settings.LineWidth = 1;  // broken lines are as thin as can be
        oxSetLong(job, SetLongKey::kLineWidth, 1);
    }
    if (const std::int32_t error = sendNumber(sends, value)) return error;
    // The colours can be sent again only after the engine has taken the new mode. They come from
    // settings, which a put of ColorMode does not change.
    if (place == &S::ColorMode) {  // black and white has replaced them
        oxSetLong(job, SetLongKey::kForeColour, settings.FrColor);
        oxSetLong(job, SetLongKey::kBackColour, settings.BkColor);
    }
    return kOk;
}

// Each page of a form may have its own.
std::int32_t PrintingControl::changePaper() {
    // The paper follows the form only while SetPrinter is 1; otherwise, or without a job, this
    // just reports success. The put that led here has already been stored, so a failure leaves the
    // new value in place.
    const bool isOfForm = job && settings.SetPrinter == 1;
    return isOfForm && applyFormPaper() ? fail(kFormPaper) : members.done();
}

std::int32_t PrintingControl::putNumber(int PrintingSettings::*place, int value) {
    const NumberProperty& rule = ruleOf(place);
    // The range is checked with or without a job. A FontSize of 2001 ends here with kFontSize,
    // while 2000 goes on to the engine if a job runs.
    if (value < rule.low || value > rule.high || (place == &S::OutDevice && !isOutput(value)))
        return fail(rule.error);
    // Values outside 0 to 2 have been turned away above, so this keeps only one that the engine
    // itself may refuse.
    if (place == &S::PrintMode) settings.PrintMode = value;  // kept even when it is refused
    if (job) {
        // The change is tried on a copy: the font and form calls need the new value together with
        // the others, and settings must keep the old one if the engine refuses.
        PrintingSettings changed = settings;
        changed.*place = value;
        if (const std::int32_t error = sendChange(place, changed)) return error;
    }
    settings.*place = value;
    // A 0 has sent no form, so there is no new page whose paper could be applied.
    if (place == &S::PageNo && value > 0) return changePaper();
    // Taken after the value is stored, so that a reset brings it back. It does nothing if a reset
    // point exists already.
    if (place == &S::CharacterSet && !members.isLoading()) recordResetPoint();
    return members.done();
}

// Without a job, a text is stored unchecked. With one, it goes to the engine first, by the way
// that fits the property, and an error leaves the old text, except for OutFileName.
std::int32_t PrintingControl::putText(QString PrintingSettings::*place, const QString& value) {
    if (place == &S::OutFileName) settings.OutFileName = value;  // kept even when it is refused
    if (job) {
        PrintingSettings changed = settings;
        changed.*place = value;
        std::int32_t error = kOk;
        if (place == &S::FontName) {
            error = sendFont(changed);
        } else if (place == &S::FormName) {
            error = sendForm(changed);
        } else if (place == &S::PageKey) {
            // Page 0 lets the key choose the page. It is set only in the copy, so with PageNo 3
            // the form is sent with 0 and settings.PageNo stays 3. An empty key sends the number
            // again.
            if (!value.isEmpty()) changed.PageNo = 0;
            error = sendForm(changed);
        } else if (place == &S::OutFileName) {
            // Documents take their name when they end.
            if (!isDocumentKind(kind_)) error = sendText(SetStringKey::kOutput, path(value));
        } else if (place == &S::FormPath) {
            // An empty folder is not sent as a setting but cleared in the job's own context.
            if (value.isEmpty())
                findJob(job)->formFolder.clear();
            else
                error = sendText(SetStringKey::kFormFolder, path(value));
        } else if (!value.isEmpty()) {
            // A property without a row, such as DocName, matches nothing here and is only stored.
            // An empty text does not get this far, so the running job keeps the one it had.
            for (const TextProperty& rule : kTexts)
                if (rule.place == place)
                    error = sendText(rule.setting, rule.isPath ? path(value) : encoded(value));
        }
        if (error) return error;
    }
    settings.*place = value;
    // A new form or key can bring another page size, so the paper is looked at again once the
    // value is stored.
    return place == &S::FormName || place == &S::PageKey ? changePaper() : members.done();
}

}  // namespace ox::controls
