// Questions about the form, its fields and labels, and the place of the next label or section.
#include "controls/members/engine_text.h"
#include "controls/printing/printing_control.h"
#include "engine/job/settings.h"
#include "include/oxrapi101.h"

using namespace ox::controls;
using enum PrintingError;

namespace {

// Which answers count as good: for some questions a negative number is the engine's failure, for
// others a 0 means that there is nothing to tell.
enum class Accepts { kAll, kNotNegative, kNotZero };

// A failure gives 0, which can also be a true answer, so only the error kept by members tells them
// apart. The default error is for kAll, where no value is refused.
int askNumber(PrintingControl& d, Needs needs, ox::GetLongKey key, Accepts accepts,
              PrintingError error = {}) {
    if (!d.has(needs)) return 0;
    const std::int32_t value = oxGetLong(d.job, key);
    const bool isRefused = (accepts == Accepts::kNotNegative && value < 0) ||
                           (accepts == Accepts::kNotZero && value == 0);
    // The refused value doubles as the engine's result: a width of -3 stores -3 in lastDllError
    // and returns 0.
    return isRefused ? d.fail(error, value), 0 : value;
}

// What a form does not say is an error, too.
QString askFormText(PrintingControl& d, std::int32_t key, PrintingError error) {
    QString text;
    if (!d.has(Needs::kForm)) return text;
    const std::int32_t result = askText(text, [&](std::int32_t size, char* buffer) {
        return oxGetStringEx(d.job, key, size, buffer);
    });
    // The text is tested, not the result, so an empty title fails even if the engine reports
    // success.
    if (text.isEmpty()) d.fail(error, result);
    return text;
}

// Unlike askFormText(), this goes by the engine's result: an empty text with result 0 is a good
// answer. After a failure, the text is returned as askText() left it.
template <class Ask>
QString askInfo(PrintingControl& d, Needs needs, Ask ask) {
    QString text;
    if (!d.has(needs)) return text;
    const std::int32_t result = askText(text, ask);
    if (result) d.fail(kFormInfo, result);
    return text;
}

// left, top, right, bottom
int askFieldPlace(PrintingControl& d, int side) {
    if (!d.has(Needs::kField)) return 0;
    QString places;
    const std::int32_t result = askText(places, [&](std::int32_t size, char* buffer) {
        return oxGetFieldPointEx(d.job, encoded(d.settings.FieldName).c_str(), size, buffer);
    });
    // The engine gives the four sides as one list with commas. From 10,20,110,40 side 2 takes 110;
    // a part that is missing or is no number would read as 0.
    return result ? d.fail(kFieldPlace, result), 0 : places.section(u',', side, side).toInt();
}

int askGrid(PrintingControl& d, std::int32_t item) {
    if (!d.has(Needs::kField)) return 0;
    const std::int32_t value = oxGetFieldLong(d.job, encoded(d.settings.FieldName).c_str(), item);
    // No result is passed on here, so lastDllError keeps what an earlier call left in it.
    if (value == 0) d.fail(kFieldInfo);
    return value;
}

}  // namespace

// Makes one property getter from a row: what it needs, the engine's key, the answers it accepts
// and, unless that is kAll, the error for the others.
#define OX_ASK(Member, ...)                \
    int COxrlib101Ctl::Member() {          \
        return askNumber(*d, __VA_ARGS__); \
    }

// A 0 passes in the rows with kNotNegative, while label sizes and counts refuse it. The rows with
// kAll, such as the label gaps, hand on even a negative number and therefore name no error. The
// two printer margins need only a job, as they do not depend on a form.
OX_ASK(FormOrient, Needs::kForm, ox::kFormOrientation, Accepts::kNotNegative, kOrientation)
OX_ASK(FormSize, Needs::kForm, ox::kFormPaper, Accepts::kNotNegative, kPaper)
OX_ASK(FormWidth, Needs::kForm, ox::kFormWidth, Accepts::kNotNegative, kPaperWidth)
OX_ASK(FormHeight, Needs::kForm, ox::kFormHeight, Accepts::kNotNegative, kPaperHeight)
OX_ASK(PageCount, Needs::kForm, ox::kPageCount, Accepts::kNotNegative, kPageCount)
OX_ASK(FormXMargin, Needs::kForm, ox::kMarginLeft, Accepts::kNotNegative, kFormMargin)
OX_ASK(FormYMargin, Needs::kForm, ox::kMarginTop, Accepts::kNotNegative, kFormMargin)
OX_ASK(PrinterXMargin, Needs::kJob, ox::kPhysicalOffsetX, Accepts::kNotNegative, kPrinterMargin)
OX_ASK(PrinterYMargin, Needs::kJob, ox::kPhysicalOffsetY, Accepts::kNotNegative, kPrinterMargin)
OX_ASK(LabelPrint, Needs::kForm, ox::kIsLabelForm, Accepts::kNotNegative, kLabelInfo)
OX_ASK(LabelWidth, Needs::kForm, ox::kLabelWidth, Accepts::kNotZero, kLabelInfo)
OX_ASK(LabelHeight, Needs::kForm, ox::kLabelHeight, Accepts::kNotZero, kLabelInfo)
OX_ASK(LabelHNo, Needs::kForm, ox::kLabelColumns, Accepts::kNotZero, kLabelInfo)
OX_ASK(LabelVNo, Needs::kForm, ox::kLabelRows, Accepts::kNotZero, kLabelInfo)
OX_ASK(LabelHGap, Needs::kForm, ox::kLabelGapX, Accepts::kAll)
OX_ASK(LabelVGap, Needs::kForm, ox::kLabelGapY, Accepts::kAll)
OX_ASK(PrinterError, Needs::kForm, ox::kSystemError, Accepts::kAll)
OX_ASK(SectionHeight, Needs::kForm, ox::kSectionHeight, Accepts::kAll)
OX_ASK(CurrentTop, Needs::kForm, ox::kCurrentTop, Accepts::kAll)
OX_ASK(DrawWidth, Needs::kForm, ox::kAreaWidth, Accepts::kAll)
OX_ASK(DrawHeight, Needs::kForm, ox::kAreaHeight, Accepts::kAll)

QString COxrlib101Ctl::FormTitle() {
    return askFormText(*d, OX_STRING_TITLE, kFormTitle);
}

QString COxrlib101Ctl::FormCreator() {
    return askFormText(*d, OX_STRING_CREATOR, kFormCreator);
}

QString COxrlib101Ctl::FormComment() {
    return askFormText(*d, OX_STRING_COMMENT, kFormComment);
}

// Fails with kFormInfo, as do the two getters after it, since askInfo() has one error for them
// all.
QString COxrlib101Ctl::FormQuery() {
    return askInfo(*d, Needs::kForm, [&](std::int32_t size, char* buffer) {
        return oxGetFormString(d->job, 5, size, buffer);
    });
}

QString COxrlib101Ctl::FieldInfo() {
    return askInfo(*d, Needs::kForm, [&](std::int32_t size, char* buffer) {
        return oxGetFormString(d->job, 6, size, buffer);
    });
}

QString COxrlib101Ctl::FieldQuery() {
    return askInfo(*d, Needs::kField, [&](std::int32_t size, char* buffer) {
        return oxGetFieldString(d->job, encoded(d->settings.FieldName).c_str(), 3, size, buffer);
    });
}

// The four getters from here on each ask for the whole list of places and pick one side, so
// reading all four asks the engine anew each time.
int COxrlib101Ctl::FieldSx() {
    return askFieldPlace(*d, 0);
}

int COxrlib101Ctl::FieldSy() {
    return askFieldPlace(*d, 1);
}

int COxrlib101Ctl::FieldEx() {
    return askFieldPlace(*d, 2);
}

int COxrlib101Ctl::FieldEy() {
    return askFieldPlace(*d, 3);
}

int COxrlib101Ctl::GridCols() {
    return askGrid(*d, 11);
}

int COxrlib101Ctl::GridRows() {
    return askGrid(*d, 12);
}

// Needs a job but no form name. The number goes to the engine and is not kept in settings, so a
// reset does not restore it; 0 is passed on, and only negative numbers are refused here.
int COxrlib101Ctl::setLabelNo(int value) {
    if (!d->has(Needs::kJob)) return d->members.result();
    if (value < 0) return d->fail(kLabelNumber);
    const std::int32_t error = d->sendNumber(ox::SetLongKey::kLabel, value);
    return error ? error : d->members.done();
}

// Has no range check of its own: a negative value goes to the engine too, and its refusal is told
// as kNumberSetting.
int COxrlib101Ctl::setCurrentTop(int value) {
    if (!d->has(Needs::kForm)) return d->members.result();
    const std::int32_t error = d->sendNumber(ox::SetLongKey::kTop, value);
    return error ? error : d->members.done();
}

// Answers from what the control has kept, so it works without a job and does not ask the engine.
QString COxrlib101Ctl::SectionKey() {
    return d->sectionKey;
}

int COxrlib101Ctl::setSectionKey(QString value) {
    if (!d->has(Needs::kForm)) return d->members.result();
    // The engine is asked first, so that SectionKey() goes on giving the last accepted key when a
    // new one is refused.
    if (const std::int32_t result = oxSetSection(d->job, encoded(value).c_str()))
        return d->fail(kSection, result);
    d->sectionKey = value;
    return d->members.done();
}
