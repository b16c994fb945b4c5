// The printer that a user chooses for a form, in the dialog that the form's last choice fills in.
#pragma once

#include <optional>
#include <utility>

#include "designer-engine/form_document.h"
#include "engine/job/job_dialogs.h"
#include "platform/gdi.h"
#include "platform/print.h"

namespace ox {

// A device context that is deleted unless it is released to the caller.
class NewDc {
  public:
    explicit NewDc(platform::HDC dc) : dc_(dc) {}
    ~NewDc() {
        if (dc_) platform::DeleteDC(dc_);
    }
    NewDc(NewDc&& other) noexcept : dc_(other.release()) {}
    NewDc& operator=(NewDc&& other) noexcept {
        std::swap(dc_, other.dc_);
        return *this;
    }
    platform::HDC release() { return std::exchange(dc_, 0); }

  private:
    platform::HDC dc_;
};

struct FormPrinter {
    NewDc dc;
    PrintAnswer answer;
    platform::DEVMODE settings;
};
std::optional<FormPrinter> askForFormPrinter(const FormDocument&, platform::HWND owner,
                                             bool asksForPages);

// By the printer or by printing the pages so often.
std::uint16_t chosenCopies(const FormDocument&);

// The next dialog starts from this choice.
void keepFormPrinter(FormDocument&, const FormPrinter&);

}  // namespace ox
