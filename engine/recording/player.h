// Plays a report document onto any kind of output, a page at a time and in any order:
//
//     Player player(document, {.output = {.kind = 12, .outputPath = "page.png"}});
//     std::int32_t result = player.begin();
//     if (!result) result = player.playPage(3);
//     if (!result) result = player.finish();
//
// A page is what opens the document and then its own calls: nothing is left from the page played
// before it, so it looks the same alone, in any order and as a copy. A document never
// acts on this machine: settings that name files, folders or drivers are passed over, and forms and
// pictures come from the document.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "engine/job/job.h"
#include "engine/recording/calls.h"
#include "engine/recording/document.h"
#include "engine/recording/label_count.h"
#include "platform/print.h"

namespace ox {

class PageSettings;
class ScreenPictures;

struct PagePlace {
    std::int32_t zoom = 100;
    std::int32_t offsetX = 0;  // 0.01 mm
    std::int32_t offsetY = 0;
};

struct PlayRequest {
    JobRequest output = {};
    std::string documentName = {};  // in place of the recorded one
    std::int32_t firstPage = 1;     // a printer starts with the paper of its form

    // Where a form goes whose job put it at x and y, 0.01 mm. Nothing: as recorded, in full size.
    std::function<PagePlace(std::int32_t x, std::int32_t y)> place = {};
    // On a printer job, for recorded printer settings. Nothing: choosePrinter, or the default
    // printer where the recorded one is unknown.
    std::function<std::int32_t(Job&, const PrinterRequest&)> choosePrinter = {};
    // After the recorded settings, just before the document starts: those of the host win.
    std::function<std::int32_t(Job&)> beforeStart = {};
    // Called before each form is drawn, to put other texts of fields and grids in place of the
    // recorded ones (setFieldTextW, or job.fieldValues), for this drawing alone. Calculated fields
    // follow from them.
    std::function<void(Job&, const PlayedLabel&)> fillFields = {};
    // Called before a page ends, for its bookmark.
    std::function<void(Job&, std::int32_t page)> fillPage = {};
    // For pages on windows: the pictures of this document that were drawn before.
    std::shared_ptr<ScreenPictures> screenPictures = {};
};

class Player {
  public:
    Player(std::shared_ptr<const ReportDocument> document, PlayRequest request);
    // Gives up what has not been finished.
    ~Player();
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;

    // Results are those of the calls played: 0, or the first failure, which ends the playing.
    // kFailed when no job can be made (lastOpenError tells why). A character that a PDF cannot hold
    // does not stop a page; see refusedCharacter().
    std::int32_t begin();
    // From beforeStart: another first page than the one that was asked for.
    void startWith(std::int32_t page) { request_.firstPage = page; }
    std::int32_t playPage(std::int32_t number);  // from 1
    // Ends the document. What it gave is in the job: documentSize, copyDocument. An output path is
    // written by close().
    std::int32_t finish();
    std::int32_t close();

    bool hasJob() const { return job_ != nullptr; }  // from begin() to close()
    Job& job() const { return *job_; }
    // The last call that failed, a record kind of calls.h; 0 when none did.
    std::int32_t failedCall() const { return failedCall_; }
    const std::string& refusedFace() const;  // that a PDF cannot embed; while there is a job
    char16_t refusedCharacter() const { return refusedCharacter_; }

  private:
    std::int32_t playSegment(std::int32_t segment);
    std::int32_t beginPage(std::int32_t number);
    std::int32_t loadFirstForm();
    std::int32_t loadStartForm();

    // What a call does here; most do what they did.
    template <class Call>
    std::int32_t play(const Call& call);
    std::int32_t play(const SetLong&);
    std::int32_t play(const SetString&);
    std::int32_t play(const SetFont& call) { return call.run(*job_); }
    std::int32_t play(const SetForm&);
    std::int32_t play(const SetSectionForm&);
    std::int32_t play(const SetSection&);
    std::int32_t play(const SetDevMode&);
    std::int32_t play(const StartDoc&);
    std::int32_t play(const EndPage&);
    std::int32_t play(const DrawForm&);
    std::int32_t play(const DrawSection&);
    std::int32_t play(const DrawGraph&);
    std::int32_t drawn(std::int32_t result);
    template <class Call>
    std::int32_t drawFilled(const Call& call);

    std::shared_ptr<const ReportDocument> document_;
    PlayRequest request_;
    std::int32_t handle_ = 0;
    std::shared_ptr<Job> job_;
    LabelCount labels_;
    // What each page begins with, and whether the job has something else now.
    std::unique_ptr<PageSettings> start_;
    bool hasOtherForm_ = false;
    std::optional<platform::DEVMODE> startPrinter_;
    bool hasOtherPrinter_ = false;
    std::int32_t boldStrokes_ = 0;
    // Set before the document's start, for its first page.
    std::u16string startBookmark_;
    std::int32_t startTop_ = 0;
    std::int32_t page_ = 0;
    std::int32_t sectionForm_ = 0;
    PagePlace sectionPlace_;
    std::int32_t failedCall_ = 0;
    char16_t refusedCharacter_ = 0;
};

}  // namespace ox
