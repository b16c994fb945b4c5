// What is behind the members of COxrlib101Ctl: its settings, and the one job that it runs at a
// time. Everything that can fail gives the result of the member; `members` keeps the error.
#pragma once

#include <cstdint>
#include <exception>
#include <map>
#include <optional>

#include "controls/members/members.h"
#include "controls/members/output_kinds.h"
#include "controls/printing/engine_settings.h"
#include "controls/printing/printing_errors.h"
#include "controls/printing/printing_settings.h"
#include "include/oxrlib101.h"

namespace ox::controls {

// What a member needs before it asks the engine; each step includes those before it.
enum class Needs { kRunMode, kJob, kForm, kField };

class PrintingControl {
  public:
    explicit PrintingControl(COxrlib101Ctl& control);
    ~PrintingControl();

    std::int32_t fail(PrintingError error, const QString& detail = {});
    // After a call of the engine that gave this result.
    std::int32_t fail(PrintingError error, std::int32_t result);
    // The errors of embedded fonts, told with the face or character; another one with the result.
    std::int32_t failDrawing(PrintingError error, std::int32_t result);
    // Whether the member may go on. If not, it returns what members.result() says.
    bool has(Needs needs);

    // Puts.
    std::int32_t putNumber(int PrintingSettings::*place, int value);
    std::int32_t putText(QString PrintingSettings::*place, const QString& value);
    std::int32_t sendNumber(std::int32_t setting, std::int32_t value);
    std::int32_t sendText(std::int32_t setting, const std::string& text);
    // Gives the engine's result.
    std::int32_t sendPrinterSettings(const std::string& text) const;

    // That the next job will have.
    OutputKind outputKind() const { return static_cast<OutputKind>(settings.OutDevice); }

    // The life of a job.
    std::int32_t start();
    std::int32_t endPage();
    std::int32_t end(bool isAborted);
    std::int32_t refresh();
    void recordResetPoint();

    Members members;
    PrintingSettings settings;
    EngineSettings options;
    std::int32_t job = 0;  // of the engine; 0 while none runs
    std::int32_t lastDllError = 0;
    std::int32_t winHdc = 0;
    std::int32_t prnHdc = 0;
    std::int32_t jobId = 0;       // last written or read
    std::int32_t spoolJobId = 0;  // of the last document for the spool service
    QString bookMark;
    QString sectionKey;
    QString barcode;
    QByteArray document = "";  // the last one that was finished; scripts ask null for no length
    std::map<std::int32_t, std::int32_t> windows;  // by their device contexts

  private:
    // The engine throws for lack of memory and where files cannot be read for a moment, and Qt
    // would end the process.
    template <typename Call>
    std::int32_t resultOf(Call&& call) {
        try {
            return call();
        } catch (const std::exception&) {
            return fail(PrintingError::kMemory);
        }
    }

    std::int32_t sendChange(int PrintingSettings::*place, const PrintingSettings& changed);
    std::int32_t sendFont(const PrintingSettings& changed);
    std::int32_t sendForm(const PrintingSettings& changed);
    std::int32_t loadForm(const PrintingSettings& wanted) const;

    std::int32_t createJob();
    std::int32_t prepareJob();
    void handOverOptions();
    void applyDrawing();
    std::int32_t setUpPrinter();
    std::int32_t applyFormPaper();
    std::int32_t changePaper();
    std::int32_t askForPrinter();
    std::int32_t startDocument();
    std::int32_t takeDocument();
    std::int32_t writeDocument();
    QString documentPath() const;
    std::int32_t closeJob();

    std::optional<PrintingSettings> resetPoint_;
    OutputKind kind_ = OutputKind::kNone;  // of the job; OutDevice may have changed since
    bool fileIsMissing_ = false;           // of the document that ended last
    QString pageFile_;                     // that the last page was written to, if it is a picture
};

}  // namespace ox::controls
