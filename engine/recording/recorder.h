// Records the calls of a job. An exported call hands its struct to perform(), which does it, or on
// a job with a recorder records it.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/output/page_size.h"
#include "engine/recording/call_block.h"
#include "engine/recording/call_sink.h"
#include "engine/recording/calls.h"
#include "engine/recording/form_parts.h"

namespace ox {

class Recorder {
  public:
    Recorder(Job&, std::unique_ptr<CallSink> sink);

    // Every page says first what has been set before it, so that it can be played alone. Does
    // nothing when no page is open or its head is written.
    std::int32_t beginPage(Job&);

    // What the recording job itself does of a call: for calls without a check all of it.
    template <class Context, class Call>
    std::int32_t prepare(Context& job, const Call& call) {
        if constexpr (requires { call.check(job); })
            return call.check(job);
        else
            return call.run(job);
    }
    std::int32_t prepare(Job&, const DrawForm&);
    std::int32_t prepare(Job&, const DrawSection&);

    // Whether a call with this result is left out. A value that its field cuts or cannot show is
    // recorded, and so is a form without one of its pictures: readers are to see the same.
    template <class Call>
    static bool isRefused(const Job& job, std::int32_t result) {
        constexpr bool drawsForm =
            std::is_same_v<Call, DrawForm> || std::is_same_v<Call, DrawSection>;
        return result < 0 && result != kTooLong && result != kBadMask &&
               !(drawsForm && lacksObject(job, result));
    }

    // After it the job may have no form any more.
    void noteRefusedForm(Job&);

    // kOk or kRecordingFailed; then nothing was recorded.
    template <class Call>
    std::int32_t record(Job&, const Call& call) {
        const BlockWriter written(call);
        return written.fits() && sink_->addCall(written.bytes()) ? kOk : kRecordingFailed;
    }
    std::int32_t record(Job&, SetLong);
    std::int32_t record(Job&, const SetString&);
    std::int32_t record(Job&, SetForm);
    std::int32_t record(Job&, const SetSection&);
    std::int32_t record(Job&, SetDevMode);
    std::int32_t record(Job&, SetFieldImage);
    std::int32_t record(Job&, SetFieldImageData);
    std::int32_t record(Job&, DrawImage);
    std::int32_t record(Job&, DrawImageData);
    std::int32_t record(Job&, const DrawForm&);
    std::int32_t record(Job&, const DrawText&);
    std::int32_t record(Job&, const DrawTextW&);
    std::int32_t record(Job&, const StartDoc&);
    std::int32_t record(Job&, const EndPage&);
    std::int32_t record(Job&, const EndDoc&);
    std::int32_t record(Job&, const AbortDoc&);

    // Completes what has been recorded, if anything was started.
    std::int32_t finish(Job&);

  private:
    // As they are: naming the type leaves out the functions above, which do more.
    template <class... Calls>
    std::int32_t recordAll(Job& job, const Calls&... calls) {
        std::int32_t result = kOk;
        ((result = result ? result : record<Calls>(job, calls)), ...);
        return result;
    }
    static bool lacksObject(const Job&, std::int32_t result);
    std::int32_t recordHead(Job&);
    void begin(Job&);
    std::int32_t countForm(Job&);

    std::unique_ptr<CallSink> sink_;
    DrawnPictures drawnPictures_;
    bool started_ = false;      // a document that is not finished
    bool ended_ = false;        // its end is not recorded yet: more pages may follow
    bool headWritten_ = false;  // of the open page
    std::int32_t formsOnPage_ = 0;
    std::optional<PaperSize> paper_;        // of the page: that of the first form drawn on it
    bool formChanged_ = false;              // while the document runs: every page names it again
    FormCall form_;                         // the last one; its texts are the two strings here
    std::optional<SetSectionForm> noForm_;  // it was lost, and says what the refused call did
    std::string pageKey_;
    std::string section_;
    std::int32_t label_ = 1;
    std::int32_t top_ = 0;  // that was set for a page before it was opened
    // Beside what every page says, it says those of these settings that are not as the document's
    // start says.
    std::map<std::int32_t, std::int32_t> numbers_;
    std::map<std::int32_t, std::int32_t> startNumbers_;
    struct Text {
        std::int32_t key = 0;
        std::string text;
        bool isAtStart = false;
    };
    std::vector<Text> texts_;  // likewise
    struct ChosenPrinter {
        SetDevMode call;  // its texts are the two strings here
        std::string printer;
        std::string settings;
        bool isAtStart = false;
    };
    std::optional<ChosenPrinter> chosen_;
    char startOverflow_ = 0;
    // The last line style, and the widest line since: a wide one changes the style, but where wide
    // begins depends on the device.
    std::int32_t lineStyle_ = 0;
    std::int32_t widestLine_ = 0;
    PageEntry printer_{};  // the paper of the printer settings
};

// Null for a job that does its calls itself, and for a designer document.
Job* recordedJob(Job&);
Job* recordedJob(OutputContext&);
Recorder& recorderOf(Job&);  // of a recorded one

template <class Context, class Call>
std::int32_t perform(Context& context, const Call& call) {
    Job* const job = recordedJob(context);
    if (!job) return call.run(context);
    Recorder& recorder = recorderOf(*job);
    if (const std::int32_t error = recorder.beginPage(*job)) return error;
    const std::int32_t result = recorder.prepare(context, call);
    if (Recorder::isRefused<Call>(*job, result)) {
        // A field whose value is refused is empty, for readers too.
        if constexpr (requires { call.withoutValue(); })
            if (call.hasValue()) perform(context, call.withoutValue());
        if constexpr (std::is_same_v<Call, SetForm>) recorder.noteRefusedForm(*job);
        return result;
    }
    // A page that this call has opened begins before it, but the one of a document after its start.
    if constexpr (!std::is_same_v<Call, StartDoc>)
        if (const std::int32_t error = recorder.beginPage(*job)) return error;
    const std::int32_t error = recorder.record(*job, call);
    return error ? error : result;
}

}  // namespace ox
