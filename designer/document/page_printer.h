// The printer that the designer measures with and prints forms on: one device context, for the
// paper of the current page.
#pragma once

#include <QPoint>
#include <QSize>
#include <QString>
#include <cstdint>
#include <optional>

#include "designer/document/page_settings.h"

namespace designer {

// Twips.
struct PrinterMetrics {
    QSize paper;
    QPoint offset;  // of the first place that can be printed
};
PrinterMetrics printerMetrics(std::int32_t dc);  // zeros for a bad context

class PagePrinter {
  public:
    PagePrinter() = default;
    ~PagePrinter();
    PagePrinter(const PagePrinter&) = delete;
    PagePrinter& operator=(const PagePrinter&) = delete;

    // Takes the default printer, with A4. False when there is none; dc() is 0 then.
    bool openDefault(std::int32_t form, bool landscape);
    // A context for a page's paper takes the place of the old one; false leaves that as it is.
    bool fit(std::int32_t form, const PageSettings& page);
    // Between the pages of a print: the paper of another page of the form. The page that is current
    // keeps what was chosen for the context.
    bool turnTo(std::int32_t form, const PageSettings& page, const PageSettings& current);
    // A new context in place of one that has gone bad.
    bool reopen(std::int32_t form) { return reopen(form, name_); }
    // Before pages go out. Until the user chooses a printer they go to the default one of that
    // moment. False: the print service does not answer.
    bool find(std::int32_t form);
    // After a print dialog: its printer and context are the user's choice.
    void take(const QString& name, std::int32_t dc);
    // Another form goes to the printer that was chosen. Copies, tray, sides and colours were chosen
    // for the form before.
    void passOn(std::int32_t form, std::int32_t next);
    // How often the pages have to be printed: more than once for a printer that makes no copies.
    static int copies(std::int32_t form);

    std::int32_t dc() const { return dc_; }
    const QString& name() const { return name_; }
    const PrinterMetrics& metrics() const { return metrics_; }
    std::int32_t dpi() const;

  private:
    struct Paper {
        bool landscape = false;
        std::int32_t number = 0;  // the platform's
        QSize tenthMm;

        bool operator==(const Paper&) const = default;
    };
    static Paper paperOf(const PageSettings& page);
    bool open(std::int32_t form, const QString& name, const Paper& paper);
    bool reopen(std::int32_t form, const QString& name);
    void replace(const QString& name, std::int32_t dc);

    QString name_;
    bool chosen_ = false;
    Paper paper_;                  // of dc_; number 0: not known
    std::optional<Paper> turned_;  // in its place while a form is printed
    std::int32_t dc_ = 0;
    PrinterMetrics metrics_;
};

}  // namespace designer
