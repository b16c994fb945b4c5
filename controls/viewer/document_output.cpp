/*
 * Runs a single output of a viewed document, to a printer or into bytes. Ordinary documents go
 * through a Player, whose callbacks choose the printer and place the pages; documents of metafiles
 * are printed page by page on a job opened here. Both ways share the choice of printer, with or
 * without the dialog, which may change the pages and copies before the loops over them run. The
 * first reason for failure is kept in end_ and decides in the end whether the bytes are given out.
 */
#include "controls/viewer/document_output.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "controls/members/engine_text.h"
#include "desktop/handlers.h"
#include "engine/form/error_codes.h"
#include "engine/job/job_context.h"
#include "engine/job/job_dialogs.h"
#include "engine/job/job_printer.h"
#include "engine/job/job_table.h"
#include "engine/job/opened_printer.h"
#include "engine/job/page_cycle.h"
#include "engine/job/printer_settings.h"
#include "engine/job/settings.h"
#include "engine/output/restored.h"
#include "engine/text/fonts.h"

namespace ox::controls {

namespace {

using enum ViewerError;

// TIFF is the one picture format here that takes several pages.
bool isOnePicture(OutputKind target) {
    return isImageKind(target) && target != OutputKind::kTiff;
}

class DocumentOutput {
  public:
    explicit DocumentOutput(const DocumentOutputRequest& request)
        : request_(request),
          first_(request.firstPage),
          last_(request.lastPage),
          copies_(request.copies) {
        // Pages 3 to 7 as PNG give page 3 alone. Copies make no sense in a picture file, TIFF
        // included.
        if (isOnePicture(request.target)) last_ = first_;
        if (isImageKind(request.target)) copies_ = 1;
    }

    OutputResult run() {
        result_.end = endOfCall([this] {
            if (request_.document->pageCount() < 1)
                end_.error = kFormat;
            else if (last_ < first_)
                end_.error = kPageRange;
            else if (request_.document->metafiles())
                printMetafiles();
            else
                play();
            return end_;
        });
        // Half a file is of no use, so an error empties the bytes. A refused character is the
        // exception, as the file was finished. The result is moved out, so run() serves for one
        // call.
        if (result_.end && result_.end.error != kRefusedCharacter) result_.bytes.clear();
        return std::move(result_);
    }

  private:
    // Remembers why the playing ends.
    std::int32_t fail(ViewerError error, std::int32_t engineCode = 0, const QString& detail = {}) {
        // The caller passes the returned kFailed on as if the engine had failed, and play() then
        // finds this reason set and leaves it in place.
        end_ = {error, engineCode, detail};
        return kFailed;
    }

    // The rest of the document is there.
    void failOnCharacter(char16_t missing) {
        // The detail is the character's code in at least four hexadecimal digits, such as "3042"
        // for あ.
        fail(kRefusedCharacter, kCharacterNotEmbeddable, QString::asprintf("%04x", missing));
    }

    bool printsOnPaper() const { return request_.target == OutputKind::kPrinter; }

    static std::int32_t copiesOf(const ChosenPrinter& chosen) {
        // Settings with 0 copies count as one, which keeps the products made with this from
        // becoming 0.
        return std::max<std::int32_t>(chosen.settings.dmCopies, 1);
    }

    std::int32_t askUser(Job& job) {
        installDesktopHandlers();
        ChosenPrinter chosen;
        if (findPrinterOf(job, chosen)) return fail(kPrintDialog);
        // The dialog's numbers have 16 bits: 70000 becomes 65535 and 0 becomes 1.
        const auto page = [](std::int32_t number) {
            return static_cast<std::uint16_t>(std::clamp(number, 1, 0xFFFF));
        };
        PrintQuestion question;
        question.printer = chosen.name;
        question.settings = chosen.settings;
        question.lowestPage = page(request_.firstPage);
        question.highestPage = page(request_.lastPage);
        const std::int32_t pages = request_.document->pageCount();
        const bool offersAll = request_.document->metafiles();
        if (offersAll) {  // and the host's pages are chosen at first
            // exchange() moves the host's pages into the choice and widens the limits. For pages 3
            // to 5 of 10, the dialog starts with 3 to 5 and allows 1 to 10.
            question.fromPage = std::exchange(question.lowestPage, page(1));
            question.toPage = std::exchange(question.highestPage, page(pages));
        }
        // The settings may have copies of their own.
        question.copies = page(request_.copies * copiesOf(chosen));
        // Settings that do not say whether to collate count as collated.
        question.collate =
            !(chosen.settings.dmFields & platform::DM_COLLATE) || chosen.settings.dmCollate != 0;
        PrintAnswer answer;
        const std::int32_t result = askForPrinter(job, question, answer);
        if (result == kDialogCancelled) return fail(kPrintCancelled);
        if (result) return fail(kPrintDialog);
        // A fromPage of 0 means that no range was chosen: metafiles are then printed whole, other
        // documents with the host's pages. A range is forced into the document and never runs
        // backwards, so 8 to 3 of 10 pages becomes page 8 alone.
        if (answer.fromPage > 0) {
            first_ = std::clamp<std::int32_t>(answer.fromPage, 1, pages);
            last_ = std::clamp<std::int32_t>(answer.toPage, first_, pages);
        } else if (offersAll) {
            first_ = 1;
            last_ = pages;
        }
        copies_ = answer.copies;
        result_.printer = decoded(answer.printer);
        // Keeps the job's settings after the dialog, but marks just copies, collation and sides.
        // changeSettings() builds on these for later pages.
        wanted_ = *job.printerSettings;
        wanted_.dmFields &= platform::DM_COPIES | platform::DM_COLLATE | platform::DM_DUPLEX;
        return kOk;
    }

    // Between two pages, for a tray or paper of their own. The user's copies are those of all
    // pages, and so are the sides where a page does not say them.
    std::int32_t changeSettings(Job& job, PrinterRequest recorded) const {
        auto own = parseDevModeText(recorded.settings);
        // A text that is no settings may have named a file where the document was made.
        if (!own || recorded.settings.empty()) return kOk;
        // Takes from the page's settings the fields that the user has decided, except the sides.
        // If wanted_ marks copies and sides, the page loses its copies and keeps its sides.
        own->dmFields &= ~(wanted_.dmFields & ~platform::DM_DUPLEX);
        platform::DEVMODE settings = wanted_;
        addSettings(*own, settings);
        const std::string text = devModeText(settings);
        recorded.settings = text;
        return choosePrinter(job, recorded);
    }

    // The host's printer and settings go before those that the document was made with. What a
    // document says is never the name of a file.
    std::int32_t findPrinterOf(Job& job, ChosenPrinter& chosen) {
        // The host's name wins over the recorded one. Whichever is used is dropped if no such
        // printer opens here, and the search goes on with an empty name.
        std::string name = encoded(request_.printerName);
        if (name.empty()) name = recordedPrinter_;
        if (!name.empty() && !OpenedPrinter(name).handle()) name.clear();
        const std::string settings = request_.printerSettings.toStdString();
        if (!settings.empty()) {
            // The host may name a file of this machine.
            const Restored<const DocumentParts*> ownFiles(job.parts, nullptr);
            return findPrinter(job, {name, settings, {}, false, false}, chosen);
        }
        // Two attempts: first with all that the document recorded, then with the name alone. The
        // result of the second is what the caller sees.
        const PrinterRequest recorded{name, recordedSettings_, recordedFile_, false, false};
        if (findPrinter(job, recorded, chosen) == kOk) return kOk;
        // Another machine's settings are no use: the printer's own.
        return findPrinter(job, {name, {}, {}, false, false}, chosen);
    }

    std::int32_t choosePrinterOf(Job& job) {
        ChosenPrinter chosen;
        if (findPrinterOf(job, chosen)) return fail(kStartDocument);
        // A printer that does not make as many copies gets the pages as often.
        const std::int32_t copies = copies_ * copiesOf(chosen);
        if (copies > platform::DeviceCapabilities(chosen.name.c_str(), platform::DC_COPIES)) {
            copies_ = copies;
            chosen.settings.dmFields |= platform::DM_COPIES;
            chosen.settings.dmCopies = 1;
        } else if (copies_ > 1) {
            job.sets = std::exchange(copies_, 1);
        }
        return usePrinter(job, chosen) ? fail(kStartDocument) : std::int32_t{kOk};
    }

    std::int32_t applyOptions(Job& job) {
        // A font that cannot be embedded ends the output before it starts. The results of the
        // texts and numbers below are ignored, so a setting that the engine refuses stops nothing.
        if (request_.target == OutputKind::kPdf)
            for (const QString& font : request_.fonts)
                if (setString(job, SetStringKey::kPdfEmbed, encoded(font)))
                    return fail(kNoFontFile, kFontNotEmbeddable, font);
        for (const auto& [key, text] : request_.texts) setString(job, key, encoded(text));
        for (const auto& [key, value] : request_.numbers) setLong(job, key, value);
        return kOk;
    }

    std::int32_t beforeStart(Job& job) {
        // The options come first, so that the job has them when the printer is chosen. The dialog
        // is asked for whatever the target is, and it takes the place of choosePrinterOf().
        if (const std::int32_t error = applyOptions(job)) return error;
        if (request_.asksForPrinter) return askUser(job);
        if (printsOnPaper()) return choosePrinterOf(job);
        // An XPS document has the recorded paper. Settings that its driver does not take are no
        // use.
        if (!recordedSettings_.empty()) choosePrinter(job, {{}, recordedSettings_, {}});
        return kOk;
    }

    PagePlace place(const Player& player, std::int32_t x, std::int32_t y) const {
        // A PDF gets neither the request's scale nor its offsets here.
        if (request_.target == OutputKind::kPdf) return {100, x, y};
        // Documents that say how a printer counts offsets want them at the scale too. Pictures are
        // scaled as a whole.
        constexpr std::int32_t kNotSaid = 10;
        const bool scalesOffsets =
            player.job().originMode != kNotSaid && !isImageKind(request_.target);
        // With scale 50, an offset of 1000 and a host offset of 200, the result is 500 + 200 = 700
        // where the document says its origin mode, and 1000 + 200 = 1200 where it does not. The
        // host's own offset is never scaled. The product is made in 64 bits, as it may not fit
        // into 32.
        const std::int32_t percent = scalesOffsets ? request_.scale : 100;
        const auto scaled = [&](std::int32_t offset) {
            return static_cast<std::int32_t>(std::int64_t{offset} * percent / 100);
        };
        return {request_.scale, scaled(x) + request_.offsetX, scaled(y) + request_.offsetY};
    }

    void play() {
        // Declared ahead of the callbacks, which refer to it, and filled by emplace() once they
        // are complete. None of them may use the player before that.
        std::optional<Player> player;
        PlayRequest play;
        play.output.kind = static_cast<std::int32_t>(request_.target);
        // The paper of pages without a form.
        play.output.width = request_.document->report()->width();
        play.output.height = request_.document->report()->height();
        const std::string name = encoded(request_.documentName);
        play.documentName = name;
        play.firstPage = first_;
        play.fillFields = request_.fillFields;
        play.fillPage = request_.fillPage;
        play.place = [&](std::int32_t x, std::int32_t y) { return place(*player, x, y); };
        play.choosePrinter = [&](Job& job, const PrinterRequest& recorded) {
            // With settings from the host, all recorded requests are passed over. Otherwise those
            // before the start are just remembered, for beforeStart() to use, and those after it
            // change the settings between pages.
            if (!request_.printerSettings.isEmpty()) return std::int32_t{kOk};
            if (job.document.documentStarted) return changeSettings(job, recorded);
            recordedPrinter_ = recorded.printer;
            recordedSettings_ = recorded.settings;
            recordedFile_ = recorded.file;
            return std::int32_t{kOk};
        };
        play.beforeStart = [&](Job& job) {
            const std::int32_t error = beforeStart(job);
            // The dialog may have changed first_ since play.firstPage was set, so the player is
            // told again.
            player->startWith(first_);
            return error;
        };
        player.emplace(request_.document->report(), std::move(play));

        std::int32_t result = player->begin();
        // first_, last_ and copies_ may have been changed by beforeStart(), so they are read here
        // and not before begin(). The first error ends both loops, and finish() is then skipped.
        for (std::int32_t copy = 0; copy < copies_ && !result; ++copy)
            for (std::int32_t page = first_; page <= last_ && !result; ++page)
                result = player->playPage(page);
        if (!result) result = player->finish();
        if (!result && !printsOnPaper()) result = takeBytes(player->job());
        // An end set by fail() is more exact than the engine's code and stays. The refused
        // character is looked at after success alone, so it never hides a real error.
        if (result && !end_) end_ = endOf(*player, result);
        if (!result && player->refusedCharacter()) failOnCharacter(player->refusedCharacter());
    }

    std::int32_t takeBytes(Job& job) {
        // The size is asked for first, to make room for the copy. An empty document counts as a
        // failure.
        const std::int32_t size = documentSize(job);
        if (size <= 0) return fail(kEndDocument);
        result_.bytes.resize(size);
        return copyDocument(job, result_.bytes.data()) ? fail(kEndDocument) : std::int32_t{kOk};
    }

    void printMetafiles() {
        if (!printsOnPaper()) {
            fail(kWriteFile);
            return;
        }
        const std::int32_t handle =
            openQueryJob({static_cast<std::int32_t>(OutputKind::kPrinter), 0, 0, 0, 0, 0, {}});
        const auto job = findJob(handle);
        if (!job) {
            fail(kCreateJob);
            return;
        }
        // Any step that fails gives up the document, and the job is closed in either case.
        if (printMetafilePages(*job)) abortDocument(*job);
        closeJob(handle);
    }

    std::int32_t printMetafilePages(Job& job) {
        const MetafileDocument& document = *request_.document->metafiles();
        MetafilePrint print;
        print.scale = request_.scale;
        print.offsetX = request_.offsetX;
        print.offsetY = request_.offsetY;
        // The paper of the first page has to be known before the printer is chosen.
        takePaperOf(job, document, first_, print);
        if (const std::int32_t error =
                request_.asksForPrinter ? askUser(job) : choosePrinterOf(job))
            return error;
        takePaperOf(job, document, first_, print);  // the user may have chosen other pages
        if (startDocument(job, encoded(request_.documentName), {})) return fail(kStartDocument);
        // The first page that fails ends all copies. A missing font and a page that is no metafile
        // have errors of their own; whatever else goes wrong is told as a failed page.
        for (std::int32_t copy = 0; copy < copies_; ++copy)
            for (std::int32_t page = first_; page <= last_; ++page)
                if (const std::int32_t error = printMetafilePage(job, document, page, print))
                    return error == kNoFont         ? fail(kDrawForm, kNoFont)
                           : error == kNotMetafiles ? fail(kMetafile)
                                                    : fail(kEndPage);
        if (endDocument(job)) return fail(kEndDocument);
        // Returns kOk in spite of the remark in end_, because the document is already complete and
        // must not be aborted.
        if (lackOfFonts(job)) failOnCharacter(job.text->pdfTextErrorChar);
        return kOk;
    }

    const DocumentOutputRequest& request_;
    std::int32_t first_;
    std::int32_t last_;
    std::int32_t copies_;
    // These three are views of what the player's request holds and own nothing. They stay empty
    // where the host gives settings.
    std::string_view recordedPrinter_;
    std::string_view recordedSettings_;
    std::span<const std::uint8_t> recordedFile_;
    platform::DEVMODE wanted_;  // by the user: marked are copies and sides
    PlayEnd end_;
    OutputResult result_;
};

}  // namespace

OutputResult outputDocument(const DocumentOutputRequest& request) {
    return DocumentOutput(request).run();
}

}  // namespace ox::controls
