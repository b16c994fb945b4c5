// Printers, their settings and their documents. Printers are those of the print service (CUPS) and,
// beside them, a built-in one that writes PDF files into a folder. Where nobody ever set up another,
// it is the default one. Settings:
//
//     [Printing]
//     BuiltInPrinter=0      there is none
//     DefaultPrinter=name   default: that of the print service
//     Folder=/home/u/PDF    where the built-in printer writes; default: PDF in the home folder
//
// Printer names and document names are text in code page 932; UTF-8 is understood too.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/kernel.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

// Settings record.

constexpr std::uint32_t DM_ORIENTATION = 0x0001;
constexpr std::uint32_t DM_PAPERSIZE = 0x0002;
constexpr std::uint32_t DM_PAPERLENGTH = 0x0004;
constexpr std::uint32_t DM_PAPERWIDTH = 0x0008;
constexpr std::uint32_t DM_SCALE = 0x0010;
constexpr std::uint32_t DM_COPIES = 0x0100;
constexpr std::uint32_t DM_DEFAULTSOURCE = 0x0200;
constexpr std::uint32_t DM_PRINTQUALITY = 0x0400;
constexpr std::uint32_t DM_COLOR = 0x0800;
constexpr std::uint32_t DM_DUPLEX = 0x1000;
constexpr std::uint32_t DM_YRESOLUTION = 0x2000;
constexpr std::uint32_t DM_TTOPTION = 0x4000;
constexpr std::uint32_t DM_COLLATE = 0x8000;

constexpr std::int16_t DMORIENT_PORTRAIT = 1;
constexpr std::int16_t DMORIENT_LANDSCAPE = 2;
constexpr std::int16_t DMPAPER_A3 = 8;
constexpr std::int16_t DMPAPER_A4 = 9;
constexpr std::int16_t DMPAPER_USER = 256;
constexpr std::int16_t DMCOLOR_MONOCHROME = 1;
constexpr std::int16_t DMCOLOR_COLOR = 2;

// Stored as it stands in settings files: dmSize + dmDriverExtra bytes. Files are applied only when
// dmSpecVersion, dmDriverVersion and dmDriverExtra are the same, so these never change.
struct DEVMODE {
    char dmDeviceName[32] = {};
    std::uint16_t dmSpecVersion = 0x0401;
    std::uint16_t dmDriverVersion = 0x0100;
    std::uint16_t dmSize = 156;
    std::uint16_t dmDriverExtra = 356;
    std::uint32_t dmFields = 0;  // bits that are not known are kept and mean nothing
    std::int16_t dmOrientation = 0;
    std::int16_t dmPaperSize = 0;
    std::int16_t dmPaperLength = 0;  // 0.1 mm, as the width
    std::int16_t dmPaperWidth = 0;
    std::int16_t dmScale = 0;  // percent
    std::int16_t dmCopies = 0;
    std::int16_t dmDefaultSource = 0;
    std::int16_t dmPrintQuality = 0;  // dots per inch, or a negative quality step
    std::int16_t dmColor = 0;
    std::int16_t dmDuplex = 0;  // 1 one side, 2 turned at the long edge, 3 at the short edge
    std::int16_t dmYResolution = 0;
    std::int16_t dmTTOption = 0;
    std::int16_t dmCollate = 0;
    char dmFormName[32] = {};
    std::uint16_t dmLogPixels = 0;
    std::uint32_t dmBitsPerPel = 0;
    std::uint32_t dmPelsWidth = 0;
    std::uint32_t dmPelsHeight = 0;
    std::uint32_t dmDisplayFlags = 0;
    std::uint32_t dmDisplayFrequency = 0;
    std::uint32_t dmReserved[8] = {};
    // The driver's part: print-service options as text, "name=value name=value".
    char dmOptions[356] = {};
};
// The device name, which fills its field without an ending zero when it is long.
inline std::string deviceNameOf(const DEVMODE& settings) {
    const std::string_view field(settings.dmDeviceName, sizeof settings.dmDeviceName);
    return std::string(field.substr(0, field.find('\0')));
}

static_assert(sizeof(DEVMODE) == 512);
static_assert(offsetof(DEVMODE, dmFields) == 40 && offsetof(DEVMODE, dmOrientation) == 44);
static_assert(offsetof(DEVMODE, dmColor) == 60 && offsetof(DEVMODE, dmCollate) == 68);
static_assert(offsetof(DEVMODE, dmLogPixels) == 102 && offsetof(DEVMODE, dmOptions) == 156);

// Printer device contexts.

// Null device: the default printer. Null settings: the printer's own. 0 on failure.
HDC CreateDC(const char* driver, const char* device, const char* output, const DEVMODE* settings);
// Between pages, and on one whose paper is open: same context, new paper and resolution, drawing
// state as new. 0 on failure.
HDC ResetDC(HDC dc, const DEVMODE* settings);

struct DOCINFO {
    const char* lpszDocName = nullptr;   // in UTF-8
    const char* lpszOutput = nullptr;    // the document goes to this file, as PDF
    const char* lpszDatatype = nullptr;  // no effect on drawn documents
};

constexpr std::int32_t SP_ERROR = -1;
constexpr std::int32_t SP_OUTOFDISK = -4;
constexpr std::int32_t SP_OUTOFMEMORY = -5;

std::int32_t StartDoc(HDC dc, const DOCINFO& document);  // the job id, at once; else SP_ERROR
std::int32_t StartPage(HDC dc);                          // above 0 is success, as below
// A page whose paper is still open: ResetDC may change it, and what is drawn waits until the paper is
// settled or the page ends. Failures to start it are told then.
std::int32_t startPageOfOpenPaper(HDC dc);
std::int32_t settlePaper(HDC dc);  // does nothing on other pages
std::int32_t EndPage(HDC dc);
std::int32_t EndDoc(HDC dc);  // fails when a page did, and prints nothing
std::int32_t AbortDoc(HDC dc);
// The job id of the document in print, else of the last one; 0 without any. It changes on the way
// when a page needs another paper, tray, duplex, colour or resolution: a queue takes one set of
// them for a job, so the pages from there on go out as the next one.
std::int32_t printJobOf(HDC dc);
// Whether the pages become an XPS document; else they are PDF.
bool printsXps(HDC dc);

// Printers.

// The last error while the print service does not answer.
constexpr std::uint32_t RPC_S_SERVER_UNAVAILABLE = 1722;

constexpr std::uint32_t PRINTER_ACCESS_ADMINISTER = 4;
constexpr std::uint32_t PRINTER_ACCESS_USE = 8;
constexpr std::uint32_t PRINTER_ALL_ACCESS = 0xF000C;

struct PRINTER_DEFAULTS {
    const char* pDatatype = nullptr;
    const DEVMODE* pDevMode = nullptr;
    std::uint32_t DesiredAccess = PRINTER_ACCESS_USE;
};

constexpr std::uint32_t PRINTER_ATTRIBUTE_QUEUED = 0x0001;
constexpr std::uint32_t PRINTER_ATTRIBUTE_DIRECT = 0x0002;
constexpr std::uint32_t PRINTER_ATTRIBUTE_ENABLE_DEVQ = 0x0080;
constexpr std::uint32_t PRINTER_ATTRIBUTE_KEEPPRINTEDJOBS = 0x0100;
constexpr std::uint32_t PRINTER_ATTRIBUTE_DO_COMPLETE_FIRST = 0x0200;
constexpr std::uint32_t PRINTER_ATTRIBUTE_RAW_ONLY = 0x1000;

// Levels 1, 2 and 5 in one record; a text that the platform leaves out is empty.
struct PRINTER_INFO {
    std::string pServerName;  // empty for a printer of this machine
    std::string pPrinterName;
    std::string pPortName;
    std::string pDriverName;
    DEVMODE devMode;
    std::string pPrintProcessor;
    std::string pDatatype;
    std::uint32_t Attributes = 0;
};

bool OpenPrinter(const char* name, HANDLE* printer, const PRINTER_DEFAULTS* defaults = nullptr);
bool ClosePrinter(HANDLE printer);
bool GetPrinter(HANDLE printer, PRINTER_INFO& info);
// Keeps settings, print processor, data type and attributes for this user.
bool SetPrinter(HANDLE printer, const PRINTER_INFO& info);

constexpr std::uint32_t PRINTER_ENUM_LOCAL = 2;
constexpr std::uint32_t PRINTER_ENUM_CONNECTIONS = 4;
bool EnumPrinters(std::uint32_t flags, std::vector<PRINTER_INFO>& printers);
bool EnumPrintProcessors(const char* server, std::vector<std::string>& processors);
bool EnumPrintProcessorDatatypes(const char* server, const char* processor,
                                 std::vector<std::string>& datatypes);

// The printer that is taken when none is named. Empty when there is none, and while the print
// service does not answer.
std::string defaultPrinterName();
// The printer that documents and pictures are measured with, so that they come out the same on
// every machine: the built-in one. Empty when there is none at all.
std::string measuringPrinterName();

constexpr std::uint32_t DM_OUT_BUFFER = 2;
constexpr std::uint32_t DM_IN_PROMPT = 4;
constexpr std::uint32_t DM_IN_BUFFER = 8;
// Mode 0: the size of the settings. With DM_IN_PROMPT the host program's settings dialog opens
// (print_dialogs.h). IDOK, IDCANCEL, or negative on failure.
std::int32_t DocumentProperties(HWND owner, HANDLE printer, DEVMODE* out, const DEVMODE* in,
                                std::uint32_t mode);

// What a printer lets its user choose. Codes are those of the settings record, names UTF-8.
struct PrinterChoice {
    std::int16_t code = 0;
    std::string name;
};
struct PrinterChoices {
    std::vector<PrinterChoice> papers;
    std::vector<PrinterChoice>
        trays;  // 7 leaves the choice to the printer, 4 is by hand; 1 and 2 are the first two
    bool colour = false;
    bool duplex = false;
    std::int32_t copies = 1;  // the most that it makes by itself
};
std::optional<PrinterChoices> printerChoices(const std::string& printer);

constexpr std::uint16_t DC_COPIES = 18;
std::int32_t DeviceCapabilities(const char* printer, std::uint16_t capability);  // -1 on failure

// Raw documents and jobs.

std::uint32_t StartDocPrinter(HANDLE printer, const char* name, const char* datatype);  // job id
bool WritePrinter(HANDLE printer, const void* data, std::uint32_t size, std::uint32_t* written);
bool EndDocPrinter(HANDLE printer);

constexpr std::uint32_t JOB_STATUS_PAUSED = 0x0001;
constexpr std::uint32_t JOB_STATUS_ERROR = 0x0002;
constexpr std::uint32_t JOB_STATUS_DELETING = 0x0004;
constexpr std::uint32_t JOB_STATUS_SPOOLING = 0x0008;
constexpr std::uint32_t JOB_STATUS_PRINTING = 0x0010;
constexpr std::uint32_t JOB_STATUS_PRINTED = 0x0080;
constexpr std::uint32_t JOB_STATUS_DELETED = 0x0100;
constexpr std::uint32_t JOB_STATUS_BLOCKED = 0x0200;

struct JOB_INFO_1 {
    std::uint32_t JobId = 0;
    std::string pPrinterName;
    std::string pMachineName;
    std::string pUserName;
    std::string pDocument;
    std::string pDatatype;
    std::string pStatus;
    std::uint32_t Status = 0;
    std::uint32_t Priority = 0;
    std::uint32_t Position = 0;  // 1 is the head of the queue
    std::uint32_t TotalPages = 0;
    std::uint32_t PagesPrinted = 0;
    SYSTEMTIME Submitted;  // UTC
};
bool GetJob(HANDLE printer, std::uint32_t job, JOB_INFO_1& info);
bool EnumJobs(HANDLE printer, std::uint32_t first, std::uint32_t count,
              std::vector<JOB_INFO_1>& jobs);

constexpr std::uint32_t JOB_CONTROL_PAUSE = 1;
constexpr std::uint32_t JOB_CONTROL_RESUME = 2;
constexpr std::uint32_t JOB_CONTROL_CANCEL = 3;
constexpr std::uint32_t JOB_CONTROL_RESTART = 4;
bool SetJob(HANDLE printer, std::uint32_t job, std::uint32_t command);

}  // namespace platform::inline oxlayer
