// What a runtime job holds beyond the context that drawers see: its form's place, its document, and
// the outputs that only it writes.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/form/form_source.h"
#include "engine/job/report_output.h"
#include "engine/output/context.h"
#include "engine/output/memory_dc.h"
#include "platform/files.h"
#include "platform/print.h"
#include "platform/types.h"

namespace ox {

class PageTiff;
class MetafilePages;

// How far the document has come.
struct DocumentState {
    bool documentStarted = false;
    bool documentAborted = false;
    bool pageDrawnOn = false;   // the open one
    bool hasFormPaper = false;  // the open one too: a form was drawn on it
    std::int32_t pagesEnded = 0;
    bool hasLostPage = false;  // that could not be finished
    std::int32_t jobId = 0;    // the printer's
    std::u16string pageBookmark;
    std::uint32_t lastSystemError = 0;
    std::set<std::string, std::less<>> embeddedFonts;  // named by the caller
    bool pdfTaken = false;
};

struct ImageOutput {
    MemoryDc pageImage;               // the target while a page is open
    platform::HDC savedTargetDc = 0;  // what it replaces
    std::int32_t pageImageWidth = 0;
    std::int32_t pageImageHeight = 0;
    double pageImageDpi = 0;  // forms with other zooms may follow on the page
    // What the page before leaves to the next one: new memory would take as long as drawing.
    MemoryDc spareImage;
    std::int32_t spareWidth = 0;
    std::int32_t spareHeight = 0;
    std::vector<std::uint8_t> pageBits;
    std::vector<std::uint8_t> imageOutput;  // the last page or the finished multi-page TIFF
    std::unique_ptr<PageTiff> tiff;
    std::int32_t jpegQuality = 100;
    bool jpegProgressive = true;
    bool tiffUncompressed = false;
};

// A printer job through the XPS driver.
struct XpsOutput {
    bool xpsOutput = false;
    std::shared_ptr<platform::File> printing;  // nameless, so that nobody has to delete it
    std::shared_ptr<platform::File> printed;   // the last document that was finished
    std::string xpsFolder;
    std::string xpsDriver;
};

// The font of free text, as last set by oxSetFont.
struct FreeFont {
    std::string face;  // code page 932
    std::int32_t size = 0;
    std::int32_t bold = 0;
    std::int32_t italic = 0;
    std::int32_t widthPercent = 100;
    std::int32_t angle = 0;
};

// Attributes of the free drawing calls, by the numeric setting keys that set them.
struct FreeAttributes {
    std::int32_t lineWidth = 0;         // 1, 0.01 mm
    std::int32_t lineStyle = 0;         // 2
    std::int32_t fillPattern = 0;       // 3
    bool outline = false;               // 4
    std::int32_t bkMode = 0;            // 5
    platform::COLORREF textColour = 0;  // 7
    platform::COLORREF bkColour = 0;    // 8
    std::int32_t lineEnd = 0;           // 15
    std::int32_t lineJoin = 0;          // 16
    FreeFont font;
};

struct Job final : OutputContext {
    Job();
    ~Job() override;

    // Devices
    platform::HWND window = 0;
    platform::HDC referenceDc = 0;  // screen-like outputs measure with it, else 0
    // Those that are the job's to give back
    bool windowDcObtained = false;
    bool targetDcOwned = false;
    platform::HDC createdPrinterDc = 0;

    // The form and its place on the page
    std::string formFolder;
    std::string formPath;
    std::unique_ptr<FormSource> formSource;  // of a form that more is read of after oxSetForm
    std::int32_t formOffsetX = 0;            // 0.01 mm
    std::int32_t formOffsetY = 0;
    std::int32_t originMode = 10;
    std::int32_t currentTop = 0;  // 0.1 mm
    std::int32_t currentTopTwips = 0;
    bool opensPagesOnPuts = true;  // as of JobRequest
    bool colourModeSet = false;    // given by the caller: survives oxSetForm

    FreeAttributes attributes;
    std::string outputPath;
    std::unique_ptr<platform::FileReplacer> pdfFile;  // from the end of the first document on
    std::string printDataType;
    bool storePrinterDefaults = false;
    std::optional<platform::DEVMODE> printerSettings;  // marked is what was chosen
    bool hasPaperOfPrinter = false;                    // whatever its forms have
    // Copies of the whole document, made by the printer: it begins each on a sheet of its own.
    std::int32_t sets = 1;
    std::optional<platform::DEVMODE> paperInUse;       // of the target
    DocumentState document;
    bool pageOpen = false;
    ImageOutput image;
    XpsOutput xps;
    ReportOutput report;
    std::shared_ptr<MetafilePages> metafiles;  // of a job of kind 4
};

}  // namespace ox
