#include "engine/recording/recorder.h"

#include <algorithm>
#include <iterator>
#include <optional>
#include <utility>

#include "engine/form/file_lookup.h"
#include "engine/form/token_list.h"
#include "engine/form/units.h"
#include "engine/job/job_context.h"
#include "engine/job/job_printer.h"
#include "engine/output/draw_state.h"
#include "engine/output/monochrome.h"
#include "engine/pdf/pdf_settings.h"
#include "engine/recording/form_parts.h"
#include "platform/codepage.h"
#include "platform/files.h"

namespace ox {

namespace {

constexpr std::int32_t kRepeatedNumbers[] = {
    SetLongKey::kPictureFit,  SetLongKey::kPrintMode,       SetLongKey::kLineJoin,
    SetLongKey::kJpegQuality, SetLongKey::kJpegProgressive, SetLongKey::kTiffPlain,
    SetLongKey::kOriginMode,  SetLongKey::kQrCorrection,    SetLongKey::kMicroQrCorrection,
    PdfSetting::kBoldStrokes, SetLongKey::kScriptGap,       SetLongKey::kPitchPerSlot};
constexpr std::int32_t kRepeatedTexts[] = {SetStringKey::kPdfEmbed, SetStringKey::kEra,
                                           SetStringKey::kSubstituteFonts};

bool isOneOf(const auto& keys, std::int32_t key) {
    return std::ranges::find(keys, key) != std::end(keys);
}

// A settings file as the job finds it.
std::int32_t embedFile(const Job& job, CallSink& sink, std::string_view name) {
    if (name.empty()) return 0;
    std::string path = fileInFolder(job.formFolder, name);
    auto file = platform::readFile(path);
    if (!file) file = platform::readFile(path = name);
    return file ? sink.addForm(name, *file, platform::fileTime(path)) : 0;
}

// The form as the job read it, whatever its file holds by now.
std::int32_t embedForm(const Job& job, CallSink& sink) {
    if (!job.formSource) return 0;
    std::vector<std::uint8_t> content(static_cast<std::size_t>(job.formSource->size()));
    if (!job.formSource->read(0, content.data(), content.size())) return 0;
    auto written = platform::fileTime(fileInFolder(job.formFolder, job.formPath));
    if (!written) written = platform::fileTime(job.formPath);
    return sink.addForm(job.formPath, content, written);
}

}  // namespace

Recorder::Recorder(Job& job, std::unique_ptr<CallSink> sink) : sink_(std::move(sink)) {
    begin(job);
}

void Recorder::begin(Job& job) {
    sink_->begin(job.createWidth, job.createHeight);
    started_ = ended_ = headWritten_ = false;
    formsOnPage_ = 0;
    form_.form = 0;
    startNumbers_.clear();
    for (Text& text : texts_) text.isAtStart = false;
    if (chosen_) chosen_->isAtStart = false;
    recordAll(job, BeginJob{});
}

std::int32_t Recorder::beginPage(Job& job) {
    if (!started_ || !job.pageOpen || headWritten_) return kOk;
    headWritten_ = true;
    return recordHead(job);
}

std::int32_t Recorder::recordHead(Job& job) {
    std::int32_t result = kOk;
    const auto add = [&](const auto& call) {
        if (result == kOk) result = record<std::decay_t<decltype(call)>>(job, call);
    };
    const auto setting = [&](std::int32_t key, std::int32_t value) { add(SetLong{key, value}); };
    const auto text = [&](std::int32_t key, char character) {
        if (character) add(SetString{key, {&character, 1}});
    };
    if (chosen_ && !chosen_->isAtStart) {
        SetDevMode printer = chosen_->call;
        printer.printer = chosen_->printer;
        printer.settings = chosen_->settings;
        add(printer);
    }
    if (formChanged_) {
        // A job may go on to its next document with the form that it has.
        if (!form_.form) form_.form = embedForm(job, *sink_);
        if (!form_.form) return kRecordingFailed;
        SetForm form{form_};
        form.pageKey = pageKey_;
        add(form);
    }
    if (!section_.empty()) add(SetSection{section_});
    if (noForm_) add(*noForm_);
    if (top_ != 0) setting(SetLongKey::kTop, top_);
    if (label_ != 1) setting(SetLongKey::kLabel, label_);
    const FreeAttributes& attributes = job.attributes;
    setting(SetLongKey::kOutline, attributes.outline);
    if (job.colourModeSet) setting(SetLongKey::kColourMode, job.colourMode);
    if (attributes.bkMode) setting(SetLongKey::kBackMode, attributes.bkMode);
    setting(SetLongKey::kBackColour, static_cast<std::int32_t>(attributes.bkColour));
    setting(SetLongKey::kForeColour, static_cast<std::int32_t>(attributes.textColour));
    if (lineStyle_ != 0 && widestLine_ > 0) {
        setting(SetLongKey::kLineStyle, lineStyle_);
        if (widestLine_ > attributes.lineWidth) setting(SetLongKey::kLineWidth, widestLine_);
        setting(SetLongKey::kLineWidth, attributes.lineWidth);
    } else {
        setting(SetLongKey::kLineWidth, attributes.lineWidth);
        setting(SetLongKey::kLineStyle, lineStyle_);
    }
    setting(SetLongKey::kFill, attributes.fillPattern);
    setting(SetLongKey::kLineEnd, attributes.lineEnd);
    const FreeFont& font = attributes.font;
    if (font.size != 0)
        add(SetFont{font.face, font.size, font.italic, font.bold, font.widthPercent, font.angle});
    setting(SetLongKey::kOverflow, job.masks.cutOverflow);
    if (startOverflow_ && !job.masks.overflowChar) add(SetString{SetStringKey::kOverflow, {}});
    text(SetStringKey::kOverflow, job.masks.overflowChar);
    text(SetStringKey::kCellSeparator, job.gridCellSeparator);
    for (const auto& [key, value] : numbers_) {
        const auto start = startNumbers_.find(key);
        if (start == startNumbers_.end() || start->second != value) setting(key, value);
    }
    for (const Text& each : texts_)
        if (!each.isAtStart) add(SetString{each.key, each.text});
    return result;
}

std::int32_t Recorder::countForm(Job& job) {
    if (formsOnPage_ == kMostFormsOnPage) return kRecordingFailed;
    ++formsOnPage_;
    if (!paper_) paper_ = paperSize(job);
    return kOk;
}

bool Recorder::lacksObject(const Job& job, std::int32_t result) {
    return result == job.missingObject;
}

std::int32_t Recorder::prepare(Job& job, const DrawForm& call) {
    if (const std::int32_t error = countForm(job)) return error;
    return passForm(job, call.mode, [&](Job& of) -> std::int32_t {
        embedFormParts(of, *sink_, drawnPictures_);
        return kOk;
    });
}

std::int32_t Recorder::prepare(Job& job, const DrawSection& call) {
    if (const std::int32_t error = countForm(job)) return error;
    return passSection(job, call.mode, [&](Job& of) -> std::int32_t {
        embedFormParts(of, *sink_, drawnPictures_);
        return kOk;
    });
}

std::int32_t Recorder::record(Job& job, const DrawForm& call) {
    // Once a form was refused there is none, also not the one before.
    if (job.form.header.version == 0) return kOk;
    return recordAll(job, call);
}

std::int32_t Recorder::record(Job& job, SetLong call) {
    // As the job keeps them: without colours they are black and white.
    if (call.key == SetLongKey::kForeColour)
        call.value = static_cast<std::int32_t>(job.attributes.textColour);
    if (call.key == SetLongKey::kBackColour)
        call.value = static_cast<std::int32_t>(job.attributes.bkColour);
    if (call.key == SetLongKey::kLabel) label_ = call.value;
    if (call.key == SetLongKey::kTop && !job.pageOpen) top_ = call.value;
    if (isOneOf(kRepeatedNumbers, call.key)) {
        numbers_[call.key] = call.value;
        if (!started_) startNumbers_[call.key] = call.value;
    }
    if (call.key == SetLongKey::kLineWidth) widestLine_ = std::max(widestLine_, call.value);
    if (call.key == SetLongKey::kLineStyle) {
        lineStyle_ = call.value;
        widestLine_ = 0;
    }
    // The system's broken lines have one width, which the style sets.
    const bool isBroken = call.key == SetLongKey::kLineStyle && call.value >= 1 && call.value <= 4;
    return isBroken ? recordAll(job, SetLong{SetLongKey::kLineWidth, 1}, call)
                    : recordAll(job, call);
}

std::int32_t Recorder::record(Job& job, const SetString& call) {
    // Whoever holds the document could read a password.
    if (PdfSetting::isPassword(call.key)) return kOk;
    if (isOneOf(kRepeatedTexts, call.key)) {
        // Eras and fonts are added to those before.
        std::erase_if(texts_, [&](const Text& each) {
            return each.key == call.key &&
                   (call.key == SetStringKey::kSubstituteFonts || each.text == call.text);
        });
        texts_.push_back({call.key, std::string(call.text), !started_});
    }
    return recordAll(job, call);
}

void Recorder::noteRefusedForm(Job& job) {
    if (job.form.header.version != 0 || job.formPath.empty()) return;
    noForm_.emplace();
    noForm_->offsetX = job.formOffsetX;
    noForm_->offsetY = job.formOffsetY;
    recordAll(job, *noForm_);
}

std::int32_t Recorder::record(Job& job, SetForm call) {
    call.form = embedForm(job, *sink_);
    if (!call.form) return kRecordingFailed;
    noForm_.reset();
    const bool isSection = job.form.isVariableLength() && call.page == kSectionByKey;
    section_ = isSection ? call.pageKey : std::string_view();
    pageKey_ = call.pageKey;
    form_ = call;
    form_.pageKey = {};
    form_.path = {};
    if (isSection) form_.page = 1;
    label_ = 1;
    if (!isSection) top_ = 0;
    formChanged_ = formChanged_ || started_;
    const bool hadPrintMode = numbers_.erase(SetLongKey::kPrintMode) != 0;  // as the form says
    if (!isSection) return recordAll(job, call);
    const std::int32_t error = recordAll(job, SetSectionForm{call}, SetSection{call.pageKey});
    if (error || !hadPrintMode) return error;
    return recordAll(job, SetLong{SetLongKey::kPrintMode, job.highSpeedPrint ? 2 : 1});
}

std::int32_t Recorder::record(Job& job, const SetSection& call) {
    section_ = call.name;
    label_ = 1;
    FormCall form = form_;
    form.page = kSectionByKey;
    form.pageKey = call.name;
    return recordAll(job, SetSectionForm{form}, call);
}

std::int32_t Recorder::record(Job& job, SetDevMode call) {
    if (!settingsFileOf(job, call.settings).empty()) {
        call.file = embedFile(job, *sink_, call.settings);
        if (!call.file) return kRecordingFailed;
        call.settings = {};
    }
    chosen_ = {call, std::string(call.printer), std::string(call.settings), !started_};
    const TokenList items{std::string(call.settings), ','};
    std::int16_t* const values[] = {&printer_.orientation, &printer_.paperSize,
                                    &printer_.paperLength, &printer_.paperWidth};
    for (std::size_t i = 0; i < std::size(values); ++i) {
        const auto n = static_cast<std::int64_t>(i);
        if (!items[n].empty()) *values[i] = static_cast<std::int16_t>(items.number(n));
    }
    return recordAll(job, call);
}

std::int32_t Recorder::record(Job& job, SetFieldImage call) {
    std::string name;
    if (!call.picture.empty()) {
        name = embedPictureFile(job, *sink_, call.picture);
        if (name.empty()) {
            recordAll(job, call.withoutValue());
            return kRecordingFailed;
        }
    }
    call.picture = name;
    return recordAll(job, call);
}

std::int32_t Recorder::record(Job& job, SetFieldImageData call) {
    const std::string name = sink_->addPicture(call.data);
    if (name.empty()) return kRecordingFailed;
    call.picture = name;
    return recordAll(job, call);
}

std::int32_t Recorder::record(Job& job, DrawImage call) {
    const auto file = pictureFileOf(job, call.picture);
    if (!file) return kCannotOpenFile;
    if (const std::int32_t error = checkFreeImageData(call.picture, *file)) return error;
    const std::string name = embedPicture(*sink_, call.picture, *file);
    if (name.empty()) return kRecordingFailed;
    call.picture = name;
    return recordAll(job, call);
}

std::int32_t Recorder::record(Job& job, DrawImageData call) {
    if (const std::int32_t error = checkFreeImageData({}, call.data)) return error;
    const std::string name = sink_->addPicture(call.data);
    if (name.empty()) return kRecordingFailed;
    call.picture = name;
    return recordAll(job, call);
}

std::int32_t Recorder::record(Job& job, const DrawText& call) {
    embedExternalChars(job, *sink_, freeTextFont(job), inkColour(job, job.attributes.textColour),
                       platform::utf16From932(call.text), TextSource::kBytes);
    return recordAll(job, call);
}

std::int32_t Recorder::record(Job& job, const DrawTextW& call) {
    embedExternalChars(job, *sink_, freeTextFont(job), inkColour(job, job.attributes.textColour),
                       call.text, TextSource::kUnits);
    return recordAll(job, call);
}

std::int32_t Recorder::record(Job& job, const StartDoc& call) {
    if (ended_) {  // a document for the spool service goes on with the pages of the next one
        ended_ = false;
        return kOk;
    }
    started_ = true;
    startOverflow_ = job.masks.overflowChar;
    formChanged_ = !form_.form && !job.formPath.empty();
    const std::int32_t result = recordAll(job, call);
    sink_->endPrologue();
    return result;
}

std::int32_t Recorder::record(Job& job, const EndPage& call) {
    headWritten_ = false;
    formsOnPage_ = 0;
    top_ = 0;
    if (const std::int32_t error = recordAll(job, call)) return error;
    const PaperSize paper = std::exchange(paper_, std::nullopt).value_or(paperSize(job));
    PageEntry size = printer_;
    size.width = twipsToHundredthMm(paper.width);
    size.height = twipsToHundredthMm(paper.height);
    size.widthTwips = static_cast<std::int16_t>(paper.width);
    size.heightTwips = static_cast<std::int16_t>(paper.height);
    return sink_->endPage(size) ? kOk : kRecordingFailed;
}

std::int32_t Recorder::record(Job& job, const EndDoc&) {
    ended_ = true;
    return job.outputKind == OutputKind::kReport ? finish(job) : std::int32_t{kOk};
}

std::int32_t Recorder::record(Job& job, const AbortDoc&) {
    job.report.document.clear();
    begin(job);
    return kOk;
}

std::int32_t Recorder::finish(Job& job) {
    if (!started_) return kRecordingFailed;
    sink_->beginEpilogue();
    std::int32_t result = recordAll(job, EndDoc{}, CloseJob{});
    if (result == kOk) result = sink_->finish(job.report);
    begin(job);
    return result;
}

Job* recordedJob(Job& job) {
    return job.report.recorder ? &job : nullptr;
}

Job* recordedJob(OutputContext& context) {
    Job* const job = dynamic_cast<Job*>(&context);
    return job ? recordedJob(*job) : nullptr;
}

Recorder& recorderOf(Job& job) {
    return *job.report.recorder;
}

}  // namespace ox
