// How a printed document reaches the printer that was chosen: a queue of the print service, or a
// file.
#pragma once

#include <memory>
#include <string>

#include "platform/files.h"
#include "platform/print.h"
#include "platform/print/printers.h"

namespace platform::inline oxlayer {

// Drawn pages arrive as PDF. Raw bytes are passed on as they are.
enum class Content { Pages, Raw };

// A document on its way. It gets its id at once; destroyed before finish() it leaves nothing
// behind.
class Delivery {
  public:
    virtual ~Delivery() = default;
    virtual std::int32_t id() const = 0;
    virtual File& file() = 0;  // takes the bytes
    // Whether pages with these settings can go on in it.
    virtual bool takes(const DEVMODE&) const { return true; }
    virtual void setPages(int count) = 0;  // that it has so far
    virtual bool finish() = 0;
    // Copies with these settings that are to be sorted into sets. The printer sorts those of one
    // delivery; where a set is made of several, each is finished as often, for a copy each time.
    virtual int sets(const DEVMODE&) const { return 1; }
    virtual bool finishOneCopy() { return finish(); }
    // The job of the print service that is to be taken back, for who does so for several at once;
    // else 0.
    virtual std::int32_t leaveJob() { return 0; }
    // Whether the document itself is to hold its copies, as nobody else makes them.
    virtual bool holdsCopies() const { return false; }
    virtual std::string path() const { return {}; }  // of a finished file
};

// `title` in UTF-8. `output` is the file that the caller wants, or empty. firstJob: the id of the
// document's first delivery, when this is a further one. Null with a last error.
std::unique_ptr<Delivery> startDelivery(const Printer& printer, const DEVMODE& settings,
                                        const std::string& title, std::string_view output,
                                        Content content, std::int32_t firstJob = 0);
// Into an open file, from its start. It is empty when the document was cancelled.
std::unique_ptr<Delivery> deliveryInto(std::shared_ptr<File> file, const Printer& printer,
                                       const std::string& title);

}  // namespace platform::inline oxlayer
