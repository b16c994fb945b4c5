/*
 * Brings a printed document to a queue of the print service or into a file. startDelivery() picks
 * the way from the output name and the printer's kind, and deliveryInto() takes a file that is
 * open already. The caller writes the bytes into file(), tells the page count and calls finish(),
 * which sends the spooled job or gives a saved file its final place. Deliveries to files hold a
 * LocalJob, which gives them an id and lets finish() see whether they were cancelled.
 */
#include "platform/print/delivery.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <functional>

#include "platform/account.h"
#include "platform/owners.h"
#include "platform/print/local_jobs.h"
#include "platform/print/paper.h"
#include "platform/print/service_jobs.h"
#include "platform/print/trays.h"
#include "platform/registry.h"
#include "platform/system_error.h"

namespace platform::inline oxlayer {

namespace {

// Empty leaves the choice to the printer.
std::string trayKeyword(const Printer& printer, const DEVMODE& settings) {
    constexpr std::int16_t kAutomatic = 7;
    const std::int16_t code = settings.dmFields & DM_DEFAULTSOURCE ? settings.dmDefaultSource : 0;
    if (code == kAutomatic) return {};
    for (const Tray& tray : numberedTrays(printer.facts.trays))
        if (tray.code == code) return tray.keyword;
    return {};
}

// The order of the options is part of the result, since takes() compares whole lists. Copies,
// duplex, colour and quality count only when their bit is in dmFields; dmOptions has no bit and is
// read each time.
ServiceOptions serviceOptions(const Printer& printer, const DEVMODE& settings) {
    const auto has = [&](std::uint32_t field) { return (settings.dmFields & field) != 0; };
    ServiceOptions options;
    const ServicePrinter& facts = printer.facts;
    const SheetSize page = sheetOf(settings), sheet = sheetInPrinter(facts, settings);
    options.emplace_back("media", mediaName(sheet));
    if (const std::string tray = trayKeyword(printer, settings); !tray.empty())
        options.emplace_back("media-col", mediaInTray(sheet, tray));
    // The page has its size and margins already, if the sheet is large enough either way.
    const bool fits = std::min(page.width, page.height) <= std::min(sheet.width, sheet.height) &&
                      std::max(page.width, page.height) <= std::max(sheet.width, sheet.height);
    // Short sides are compared with short and long with long, so turning does not matter: a page
    // of 297 by 210 fits a sheet of 210 by 297 and goes out unscaled. One of 297 by 420 does not
    // and gets auto-fit.
    options.emplace_back("print-scaling", fits ? "none" : "auto-fit");
    if (has(DM_COPIES) && settings.dmCopies > 1) {
        options.emplace_back("copies", std::to_string(settings.dmCopies));
        options.emplace_back("multiple-document-handling",
                             has(DM_COLLATE) && settings.dmCollate
                                 ? "separate-documents-collated-copies"
                                 : "separate-documents-uncollated-copies");
    }
    // The setting counts from 1 and the table from 0, so 2 takes kSides[1]. The range check keeps
    // 0 and unknown values out of the index.
    if (has(DM_DUPLEX) && settings.dmDuplex >= 1 && settings.dmDuplex <= std::ssize(kSides))
        options.emplace_back("sides", kSides[settings.dmDuplex - 1]);
    if (has(DM_COLOR))
        options.emplace_back("print-color-mode",
                             settings.dmColor == DMCOLOR_MONOCHROME ? "monochrome" : "color");
    // One that the printer lacks only measures the pages. Drivers know it by the second name.
    if (has(DM_PRINTQUALITY) && settings.dmPrintQuality != facts.resolution &&
        std::ranges::find(facts.resolutions, settings.dmPrintQuality) != facts.resolutions.end())
        for (const char* name : {"printer-resolution", "Resolution"})
            options.emplace_back(name, std::to_string(settings.dmPrintQuality) + "dpi");
    const std::string_view own(settings.dmOptions,
                               ::strnlen(settings.dmOptions, sizeof settings.dmOptions));
    // Splits at spaces and at the first equals sign: "A=1 B C=x=y" gives A with 1 and C with x=y.
    // B has no equals sign and is dropped, as is the empty word between two spaces.
    for (std::size_t start = 0; start < own.size();) {
        const std::size_t end = std::min(own.find(' ', start), own.size());
        const std::string_view option = own.substr(start, end - start);
        const std::size_t equals = option.find('=');
        if (equals != std::string_view::npos)
            options.emplace_back(option.substr(0, equals), option.substr(equals + 1));
        start = end + 1;
    }
    return options;
}

// A driver that is set to grey stays so until it is told in its own words.
ServiceOptions withColourModel(const Printer& printer, const DEVMODE& settings,
                               ServiceOptions options) {
    // The model goes in front, ahead of what dmOptions brought. Only the job's copy of the options
    // gets it: if options_ held it too, takes() would never find an equal list, as
    // serviceOptions() does not add it.
    const bool wantsColours = settings.dmFields & DM_COLOR && settings.dmColor == DMCOLOR_COLOR;
    if (printer.facts.grey && wantsColours)
        if (std::string model = colourModel(printer.facts.name); !model.empty())
            options.emplace(options.begin(), "ColorModel", std::move(model));
    return options;
}

// Pages are spooled into a nameless file and sent as a whole by finish(). The job is made in the
// constructor, so its id is known before the first byte.
class ServiceDelivery : public Delivery {
  public:
    ServiceDelivery(const Printer& printer, const DEVMODE& settings, const std::string& title,
                    Content content, std::int32_t firstJob)
        : printer_(printer),
          quality_(qualityOf(settings)),
          options_(serviceOptions(printer, settings)),
          spool_(createNamelessFile()),
          job_(printer.facts.name, title, withColourModel(printer, settings, options_), firstJob),
          format_(content == Content::Raw ? "application/vnd.cups-raw" : "application/pdf") {}

    bool isReady() const { return spool_ && job_.id() > 0; }
    std::int32_t id() const override { return job_.id(); }
    File& file() override { return spool_; }
    // A job of the service has one set of options.
    bool takes(const DEVMODE& settings) const override {
        // The quality is compared by itself because serviceOptions() leaves out one that the
        // printer lacks, though pages are still measured by it. Between 300 and 1200, both
        // lacking, the options would be equal and the change would go unseen.
        return qualityOf(settings) == quality_ && serviceOptions(printer_, settings) == options_;
    }
    void setPages(int count) override { pages_ = count; }
    bool finish() override { return job_.send(spool_, format_, pages_); }
    int sets(const DEVMODE& settings) const override {
        constexpr std::uint32_t kBoth = DM_COPIES | DM_COLLATE;
        // Both bits must be set: 3 copies with collate make 3 sets, 3 without it make 1.
        const bool sorts = (settings.dmFields & kBoth) == kBoth && settings.dmCollate;
        return sorts ? std::max<int>(settings.dmCopies, 1) : 1;
    }
    bool finishOneCopy() override {
        job_.takeOneCopy();
        return finish();
    }
    std::int32_t leaveJob() override { return job_.leave(); }

  private:
    static std::int16_t qualityOf(const DEVMODE& settings) {
        return settings.dmFields & DM_PRINTQUALITY ? settings.dmPrintQuality : std::int16_t{0};
    }

    const Printer printer_;
    const std::int16_t quality_;
    // Stays declared before job_, which is made from it: members are initialised in this order.
    const ServiceOptions options_;
    File spool_;
    ServiceJob job_;
    const char* format_;
    int pages_ = 0;
};

// Where documents go that no caller named a file for; made when missing, empty on failure.
std::string documentFolder() {
    std::string folder = layerSetting("Printing", "Folder").value_or("");
    const bool chosen = !folder.empty();
    if (!chosen) {
        const std::string home = homeFolder();
        folder =
            home.empty() ? temporaryFolder() + "PDF-" + std::to_string(::geteuid()) : home + "/PDF";
    }
    struct stat info {};
    // Makes only the last part of the path, so a missing parent is a failure. A folder that exists
    // already will do, but one that the settings did not name must also pass isTrusted().
    const bool present = ::mkdir(folder.c_str(), 0777) == 0 || errno == EEXIST;
    // What others made is theirs to read.
    if (present && (chosen || (::stat(folder.c_str(), &info) == 0 && isTrusted(info))))
        return folder + '/';
    // When the folder is missing, errno is still that of mkdir, because stat is then not called.
    setSystemError(present ? EACCES : errno);
    return {};
}

// A free number behind a row of taken ones, which may have tens of thousands.
int freeNumber(const std::function<bool(int number)>& isTaken) {
    // Doubles until a number is free, then halves the gap; taken stays a number in use, or 0, and
    // free one that is not. With 1 to 5 in use it tries 1, 2, 4 and 8, then 6 and 5, and returns
    // 6. Where the row has gaps, the result is free but not always the lowest.
    int taken = 0, free = 1;
    for (; isTaken(free); free *= 2) taken = free;
    while (free - taken > 1) {
        const int middle = taken + (free - taken) / 2;
        (isTaken(middle) ? taken : free) = middle;
    }
    return free;
}

// Creates a free one of "title.pdf", "title (2).pdf" and so on, so that no other document can take
// it.
std::string claimFile(const std::string& folder, const std::string& title,
                      const std::string& ending) {
    std::string name;
    // Only what follows the last slash is kept, so the title names no other folder. The cast
    // matters: as signed char, the bytes of UTF-8 letters beyond ASCII are negative and would be
    // dropped with the control characters.
    for (const char c : title.substr(title.find_last_of("/\\") + 1))
        if (static_cast<unsigned char>(c) >= ' ') name += c;
    if (name.size() > ending.size() && name.ends_with(ending))
        name.resize(name.size() - ending.size());
    if (name.empty() || name[0] == '.') name.insert(0, "document");
    const auto pathOf = [&](int number) {
        return folder + name + (number > 1 ? " (" + std::to_string(number) + ')' : "") + ending;
    };
    // A link whose target is missing counts as taken, which stat would not tell; O_EXCL refuses it
    // as well.
    const auto isTaken = [&](int number) {
        struct stat info {};
        return ::lstat(pathOf(number).c_str(), &info) == 0;
    };
    // Another program may take the number between the look and the open. O_EXCL then fails with
    // EEXIST and the next number is tried; other errors end the search.
    for (int number = freeNumber(isTaken);; ++number) {
        const std::string path = pathOf(number);
        const int descriptor = ::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        if (descriptor >= 0) {
            ::close(descriptor);
            return path;
        }
        if (errno != EEXIST) {
            setSystemError(errno);
            return {};
        }
    }
}

class OpenFileDelivery : public Delivery {
  public:
    OpenFileDelivery(std::shared_ptr<File> file, const Printer& printer, const std::string& title)
        : job_(printer.facts.name, title), keeps_(keepsPrinted(printer)), file_(std::move(file)) {}

    std::int32_t id() const override { return job_.id(); }
    File& file() override { return *file_; }
    void setPages(int count) override { job_.setPages(count); }
    bool finish() override {
        if (file_->failed()) return false;
        // The bytes are in the caller's file already, so a cancelled document has to be cut out
        // again. That counts as success.
        if (job_.isCancelled()) return ::ftruncate(file_->handle(), 0) == 0;
        if (keeps_) job_.keep();
        return true;
    }
    bool holdsCopies() const override { return true; }

  private:
    LocalJob job_;
    const bool keeps_;
    const std::shared_ptr<File> file_;
};

// The file that a caller named, or one of its own in the built-in printer's folder.
class FileDelivery : public Delivery {
  public:
    FileDelivery(const Printer& printer, const std::string& title, const std::string& path)
        : job_(printer.facts.name, title),
          keeps_(keepsPrinted(printer)),
          path_(path),
          saved_(path, FileUse::Output) {}
    // Gets its name when it is complete.
    FileDelivery(const Printer& printer, const std::string& title, const std::string& folder,
                 const std::string& ending)
        : job_(printer.facts.name, title),
          keeps_(keepsPrinted(printer)),
          folder_(folder),
          title_(title),
          ending_(ending),
          saved_(folder + ending, FileUse::Output) {}

    bool isReady() const { return static_cast<bool>(saved_); }
    std::int32_t id() const override { return job_.id(); }
    File& file() override { return saved_.content(); }
    void setPages(int count) override { job_.setPages(count); }
    bool finish() override {
        // A cancelled document counts as finished, but nothing is committed, and its job leaves
        // the list with this object.
        if (job_.isCancelled()) return true;
        if (!save()) return false;
        if (keeps_) job_.keep();
        return true;
    }
    std::string path() const override { return path_; }
    bool holdsCopies() const override { return true; }

  private:
    bool save() {
        if (folder_.empty()) return saved_.commit();
        // Claimed this late, so that a document that is cancelled or dropped earlier uses up no
        // name.
        path_ = claimFile(folder_, title_, ending_);
        if (path_.empty()) return false;
        // The claimed name is an empty file until this fills it; on failure it is removed again.
        if (saved_.commitAs(path_)) return true;
        ::unlink(path_.c_str());
        return false;
    }

    LocalJob job_;
    const bool keeps_;
    std::string folder_;  // empty when the file has a name
    std::string path_;
    std::string title_;
    std::string ending_;
    FileReplacer saved_;
};

// A constructor cannot return a failure, so each kind tells by isReady() whether its parts were
// made. Resetting runs the destructors, which also take a FileDelivery's job off the local list.
template <typename Kind, typename... Arguments>
std::unique_ptr<Delivery> ready(Arguments&&... arguments) {
    auto delivery = std::make_unique<Kind>(std::forward<Arguments>(arguments)...);
    if (!delivery->isReady()) delivery.reset();
    return delivery;
}

}  // namespace

std::unique_ptr<Delivery> startDelivery(const Printer& printer, const DEVMODE& settings,
                                        const std::string& title, std::string_view output,
                                        Content content, std::int32_t firstJob) {
    // An output name wins over the queue: the document of a service printer then becomes a file
    // too, and settings and firstJob have no effect.
    if (printer.kind == Printer::Kind::Service && output.empty())
        return ready<ServiceDelivery>(printer, settings, title, content, firstJob);
    // Raw bytes are passed on unchanged even on an XPS printer, so they get .prn.
    const bool xps = printer.kind == Printer::Kind::Xps && content == Content::Pages;
    if (!output.empty()) return ready<FileDelivery>(printer, title, std::string(output));
    const std::string folder = documentFolder();
    if (folder.empty()) return nullptr;
    return ready<FileDelivery>(printer, title, folder,
                               xps                       ? ".xps"
                               : content == Content::Raw ? ".prn"
                                                         : ".pdf");
}

std::unique_ptr<Delivery> deliveryInto(std::shared_ptr<File> file, const Printer& printer,
                                       const std::string& title) {
    return std::make_unique<OpenFileDelivery>(std::move(file), printer, title);
}

}  // namespace platform::inline oxlayer
