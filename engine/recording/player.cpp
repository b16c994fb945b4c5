/*
 * Runs the recorded calls of a document on a new job, segment by segment: segment 0 opens the
 * document, and each page has the segment of its own number. begin() must come first, then
 * playPage() in any order, then finish() and close(). playSegment() hands each call to an overload
 * of play(), which runs it, changes it or passes over it. StartDoc keeps the settings, bookmark
 * and top that the opening calls left, from which beginPage() sets up a page. The flags
 * hasOtherForm_ and hasOtherPrinter_ tell beginPage() whether form and printer must be put back as
 * well.
 */
#include "engine/recording/player.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

#include "engine/form/field_values.h"
#include "engine/job/job_context.h"
#include "engine/job/job_table.h"
#include "engine/output/restored.h"
#include "engine/output/text_state.h"
#include "engine/pdf/pdf_settings.h"
#include "engine/recording/page_settings.h"
#include "engine/recording/visit_calls.h"
#include "engine/text/fonts.h"

namespace ox {

namespace {

// Settings that say how pages look. All others name files and drivers of the machine that they were
// made on, or belong to its program.
constexpr std::int32_t kPlayedNumbers[] = {SetLongKey::kLineWidth,
                                           SetLongKey::kLineStyle,
                                           SetLongKey::kFill,
                                           SetLongKey::kOutline,
                                           SetLongKey::kBackMode,
                                           SetLongKey::kColourMode,
                                           SetLongKey::kForeColour,
                                           SetLongKey::kBackColour,
                                           SetLongKey::kOverflow,
                                           SetLongKey::kPictureFit,
                                           SetLongKey::kLabel,
                                           SetLongKey::kPrintMode,
                                           SetLongKey::kLineEnd,
                                           SetLongKey::kLineJoin,
                                           SetLongKey::kTop,
                                           SetLongKey::kJpegQuality,
                                           SetLongKey::kJpegProgressive,
                                           SetLongKey::kTiffPlain,
                                           SetLongKey::kOriginMode,
                                           PdfSetting::kRevision,
                                           PdfSetting::kMayPrint,
                                           PdfSetting::kMayChange,
                                           PdfSetting::kMayCopy,
                                           PdfSetting::kMayAnnotate,
                                           SetLongKey::kQrCorrection,
                                           SetLongKey::kMicroQrCorrection,
                                           PdfSetting::kBoldStrokes,
                                           SetLongKey::kScriptGap,
                                           SetLongKey::kPitchPerSlot};
constexpr std::int32_t kPlayedTexts[] = {
    SetStringKey::kOverflow,       SetStringKey::kCellSeparator, SetStringKey::kBookmark,
    PdfSetting::kAuthor,           PdfSetting::kCreator,         PdfSetting::kTitle,
    PdfSetting::kSubject,          PdfSetting::kKeywords,        PdfSetting::kProducer,
    PdfSetting::kTrapped,          SetStringKey::kPdfEmbed,      SetStringKey::kEra,
    SetStringKey::kSubstituteFonts};

bool isOneOf(const auto& keys, std::int32_t key) {
    return std::ranges::find(keys, key) != std::end(keys);
}

template <class Call, class... Others>
constexpr bool isAnyOf = (std::is_same_v<Call, Others> || ...);

// Forms that are loaded between the recorded calls change nothing but themselves: each brings the
// way it is printed, and a later call may have set another.
Restored<bool> samePrintMode(Job& job) {
    return {job.highSpeedPrint, job.highSpeedPrint};
}

// Whether a page names its form before it does anything with one.
bool bringsForm(ByteView calls) {
    // The first call that is no plain setting decides. SetLong and then SetForm gives kBrings;
    // SetLong and then DrawForm gives kNeedsOne, and so does SetSection, which relies on a form
    // named earlier. A page of settings alone counts as bringing none.
    constexpr std::int32_t kBrings = 1, kNeedsOne = 2;
    return visitCalls(calls, [&](const auto& call) {
               using Call = std::decay_t<decltype(call)>;
               if (isAnyOf<Call, SetForm, SetSectionForm>) return kBrings;
               return isAnyOf<Call, SetLong, SetString, SetStringW, SetFont, SetDevMode>
                          ? std::int32_t{kOk}
                          : kNeedsOne;
           }) == kBrings;
}

}  // namespace

Player::Player(std::shared_ptr<const ReportDocument> document, PlayRequest request)
    : document_(std::move(document)), request_(std::move(request)) {
    request_.output.opensPagesOnPuts = false;  // a page has the paper of its form
    if (!request_.place)
        request_.place = [](std::int32_t x, std::int32_t y) { return PagePlace{100, x, y}; };
}

Player::~Player() {
    if (job_ && job_->document.documentStarted) abortDocument(*job_);
    close();
}

std::int32_t Player::begin() {
    handle_ = createJob(request_.output);
    job_ = findJob(handle_);
    if (!job_) return kFailed;
    // Set before segment 0 is played, since its calls may already load forms, and those come from
    // the document.
    job_->parts = document_.get();
    job_->screenPictures = request_.screenPictures;
    const PagePlace place = request_.place(0, 0);
    placePage(*job_, place.zoom, place.offsetX, place.offsetY);
    if (const std::int32_t error = playSegment(0)) return error;
    // Printer settings among the opening calls belong to the start. The flag that they raised is
    // lowered again, so that only those of a page make beginPage() restore startPrinter_.
    startPrinter_ = job_->printerSettings;
    hasOtherPrinter_ = false;
    return kOk;
}

std::int32_t Player::playPage(std::int32_t number) {
    if (!job_ || number < 1 || number > document_->pageCount()) return kBadArgument;
    const std::int32_t error = beginPage(number);
    return error ? error : playSegment(number);
}

std::int32_t Player::beginPage(std::int32_t number) {
    page_ = number;
    labels_ = LabelCount(number);
    job_->view.printOffsetX = 0;
    job_->view.printOffsetY = 0;
    if (std::exchange(hasOtherPrinter_, false)) {
        job_->printerSettings = startPrinter_;
        if (!applyFormPaper(*job_)) return kDeviceSetupFailed;
    }
    // A page that names its own form spares this loading. One that draws with the form of the
    // opening calls needs it back if another was loaded since.
    if (hasOtherForm_ && !bringsForm(document_->calls(number)))
        if (const std::int32_t error = loadStartForm()) return error;
    // Bookmark and top from before the document's start belong to page 1 alone: with startTop_
    // 500, page 1 begins at 500 and page 2 at 0, also when page 2 is played first.
    const bool isFirst = number == 1;
    job_->document.pageBookmark = isFirst ? startBookmark_ : std::u16string();
    setLong(*job_, SetLongKey::kTop, isFirst ? startTop_ : 0);
    if (job_->pageOpen) return kOk;  // with the document: nothing else has been played since
    start_->giveBack(*job_);
    return setLong(*job_, PdfSetting::kBoldStrokes, boldStrokes_);
}

std::int32_t Player::loadStartForm() {
    const Restored printMode = samePrintMode(*job_);
    // Goes through the opening calls again but plays only those that choose a form or section, in
    // their order, as SetSection uses what SetSectionForm left in sectionForm_ and sectionPlace_.
    const std::int32_t result = visitCalls(document_->calls(0), [&](const auto& call) {
        using Call = std::decay_t<decltype(call)>;
        if constexpr (isAnyOf<Call, SetForm, SetSectionForm, SetSection>)
            return play(call);
        else
            return std::int32_t{kOk};
    });
    // Playing these calls raised the flag, though the job now has the start's form again.
    hasOtherForm_ = false;
    return result;
}

std::int32_t Player::finish() {
    return job_ ? endDocument(*job_) : std::int32_t{kBadHandle};
}

std::int32_t Player::close() {
    // A second call finds no job and returns kOk, so the destructor may follow an explicit
    // close().
    if (!job_) return kOk;
    const std::int32_t result = closeJob(handle_);
    job_.reset();
    return result;
}

const std::string& Player::refusedFace() const {
    return job_->text->refusedFace;
}

std::int32_t Player::playSegment(std::int32_t segment) {
    return visitCalls(document_->calls(segment), [&](const auto& call) {
        const std::int32_t result = play(call);
        if (result) failedCall_ = call.kKind;
        return result;
    });
}

template <class Call>
std::int32_t Player::play(const Call& call) {
    // Calls without a run() do nothing here. The result comes from lackOfFonts(), whatever run()
    // gives.
    if constexpr (requires { call.run(*job_); }) call.run(*job_);
    return drawn(lackOfFonts(*job_));
}

std::int32_t Player::play(const SetLong& call) {
    if (!isOneOf(kPlayedNumbers, call.key)) return kOk;
    if (call.key == SetLongKey::kLabel) labels_.setLabel(call.value);
    if (call.key == SetLongKey::kTop) labels_.move();
    // start_ is empty until StartDoc is played, so only a value from before it becomes the one
    // that pages begin with.
    if (call.key == PdfSetting::kBoldStrokes && !start_) boldStrokes_ = call.value;
    const std::int32_t result = call.run(*job_);
    // A colour that was set in colour comes back behind a form in black and white.
    if (call.key == SetLongKey::kForeColour)
        job_->attributes.textColour = static_cast<platform::COLORREF>(call.value);
    if (call.key == SetLongKey::kBackColour)
        job_->attributes.bkColour = static_cast<platform::COLORREF>(call.value);
    // Some were made after the document's start, where a PDF takes them no more, and a fill that
    // does not exist leaves the one before.
    return result == kAlreadyStarted || result == kNoBrush ? std::int32_t{kOk} : result;
}

std::int32_t Player::play(const SetString& call) {
    if (!isOneOf(kPlayedTexts, call.key)) return kOk;
    const std::int32_t result = call.run(*job_);
    // What the recording job did not check, since it had no use for it, is left out here.
    return result == kAlreadyStarted || result == kBadArgument ? std::int32_t{kOk} : result;
}

std::int32_t Player::play(const SetForm& call) {
    // The recorded call stays as it is; a copy gets the place that the request gives, which is
    // kept for later sections too. Form 0 stands for none: the job leaves its form but still takes
    // the new zoom and offsets.
    SetForm placed = call;
    const PagePlace place = request_.place(call.offsetX, call.offsetY);
    placed.zoom = place.zoom;
    placed.offsetX = place.offsetX;
    placed.offsetY = place.offsetY;
    sectionForm_ = call.form;
    sectionPlace_ = place;
    hasOtherForm_ = true;
    labels_.putForm();
    if (call.form) return placed.run(*job_);
    return leaveForm(*job_, place.zoom, place.offsetX, place.offsetY);
}

std::int32_t Player::play(const SetSectionForm& call) {
    // With a form, nothing is loaded yet: the choice waits in sectionForm_ and sectionPlace_ for
    // the SetSection that names a section of it. Without one, the call acts as SetForm does and
    // leaves the form.
    if (!call.form) return play(SetForm{call});
    sectionForm_ = call.form;
    sectionPlace_ = request_.place(call.offsetX, call.offsetY);
    return kOk;
}

std::int32_t Player::play(const SetSection& call) {
    if (call.name.empty()) return kNoSectionName;
    labels_.move();
    hasOtherForm_ = true;
    // Another section of the same form leaves alone how the page is printed.
    const bool isSameForm = job_->formPath == std::to_string(sectionForm_);
    const bool printMode = job_->highSpeedPrint;
    const std::int32_t result =
        FormCall{sectionForm_,          kSectionByKey,         call.name, sectionPlace_.zoom,
                 sectionPlace_.offsetX, sectionPlace_.offsetY, {}}
            .run(*job_);
    // Forms of the document go by their number: with sectionForm_ 2, a path of "2" before the call
    // meant the same form, and then the print mode from before the call comes back.
    if (isSameForm) job_->highSpeedPrint = printMode;
    return result;
}

std::int32_t Player::play(const SetDevMode& call) {
    if (job_->outputKind != OutputKind::kPrinter || !request_.choosePrinter) return kOk;
    // Raised before the choice is made, so that the next page gets the start's printer back even
    // if this choice fails.
    hasOtherPrinter_ = true;
    return request_.choosePrinter(*job_,
                                  {call.printer, call.settings, document_->formBytes(call.file)});
}

// The order matters. On a printer, the first page's form is loaded so that beforeStart finds its
// paper. The opening form then comes back, so that start_ keeps the settings that go with it.
// Last, the first page's form is loaded again, since beforeStart may have changed the page through
// startWith() and the document starts with that paper. If this raised hasOtherForm_, beginPage()
// brings the opening form back for pages without their own.
std::int32_t Player::play(const StartDoc& call) {
    hasOtherForm_ = false;
    startTop_ = job_->currentTop;
    if (const std::int32_t error = loadFirstForm()) return error;
    if (request_.beforeStart)
        if (const std::int32_t error = request_.beforeStart(*job_)) return error;
    if (hasOtherForm_)
        if (const std::int32_t error = loadStartForm()) return error;
    start_ = std::make_unique<PageSettings>(*job_);
    startBookmark_ = job_->document.pageBookmark;
    if (const std::int32_t error = loadFirstForm()) return error;
    const std::string_view name = request_.documentName;
    return StartDoc{name.empty() ? call.name : name, {}}.run(*job_);
}

// A printed document starts with the paper of the form that is drawn first.
std::int32_t Player::loadFirstForm() {
    if (job_->outputKind != OutputKind::kPrinter || document_->pageCount() < 1) return kOk;
    const Restored printMode = samePrintMode(*job_);
    // A first page out of range is moved into it: of 4 pages, 0 gives 1 and 9 gives 4. The check
    // for no pages above must come before, as clamp needs a range that is not empty.
    const std::int32_t page = std::clamp(request_.firstPage, 1, document_->pageCount());
    std::optional<FormCall> first;
    constexpr std::int32_t kDrawn = 1;
    // Remembers the last form named before the first drawing, where kDrawn ends the visit. That is
    // no failure, which is why only results below 0 are returned.
    const std::int32_t result = visitCalls(document_->calls(page), [&](const auto& call) {
        using Call = std::decay_t<decltype(call)>;
        if constexpr (isAnyOf<Call, SetForm, SetSectionForm>) first = call;
        return isAnyOf<Call, DrawForm, DrawSection> ? kDrawn : std::int32_t{kOk};
    });
    if (result < 0) return result;
    if (first) return play(SetForm{*first});
    return kOk;
}

std::int32_t Player::play(const DrawGraph& call) {
    const std::int32_t result = call.run(*job_);
    // A coarser device than the recording one may have no room for it; the page has the rest.
    return result == kChartNotDrawn ? std::int32_t{kOk} : drawn(result);
}

std::int32_t Player::play(const EndPage& call) {
    // Where nothing was drawn it has not begun.
    if (const std::int32_t error = ensurePageOpen(*job_)) return error;
    if (request_.fillPage) request_.fillPage(*job_, page_);
    return call.run(*job_);
}

std::int32_t Player::drawn(std::int32_t result) {
    // Results above 0 count as success: 3 becomes 0, while -5 stays -5. A character that cannot be
    // embedded is only noted for refusedCharacter(), and the page goes on.
    if (result != kCharacterNotEmbeddable) return std::min<std::int32_t>(result, kOk);
    refusedCharacter_ = job_->text->pdfTextErrorChar;
    return kOk;
}

template <class Call>
std::int32_t Player::drawFilled(const Call& call) {
    const PlayedLabel label = labels_.draw();
    if (!request_.fillFields) return drawn(call.run(*job_));
    // Copied before the host writes its own. Outside label mode, if the recorded text is A and
    // fillFields puts B, then B is drawn and the next drawing begins with A again.
    FieldValues recorded = *job_->fieldValues;
    request_.fillFields(*job_, label);
    const std::int32_t result = drawn(call.run(*job_));
    // What is drawn next goes on with the recorded values and with what formulas made of these
    // ones; those of a label have gone with it.
    if (job_->form.section().header.labelMode == 0) {
        recorded.takeResults(*job_->fieldValues);
        if (!job_->fieldValues->hasAttributes()) recorded.clearAttributes();
        *job_->fieldValues = std::move(recorded);
    }
    return result;
}

std::int32_t Player::play(const DrawForm& call) {
    // One of variable length is drawn by its sections.
    return job_->form.isVariableLength() ? std::int32_t{kOk} : drawFilled(call);
}

std::int32_t Player::play(const DrawSection& call) {
    const std::int32_t result = drawFilled(call);
    labels_.endSection();
    return result;
}

}  // namespace ox
