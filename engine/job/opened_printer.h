// A printer as long as it is asked and told things.
#pragma once

#include <string>

#include "platform/print.h"

namespace ox {

class OpenedPrinter {
  public:
    // An empty name is the default printer.
    explicit OpenedPrinter(const std::string& name) {
        platform::OpenPrinter(name.c_str(), &handle_);
    }
    ~OpenedPrinter() {
        if (handle_) platform::ClosePrinter(handle_);
    }
    OpenedPrinter(const OpenedPrinter&) = delete;
    OpenedPrinter& operator=(const OpenedPrinter&) = delete;

    platform::HANDLE handle() const { return handle_; }  // 0: there is no such printer
    bool read(platform::PRINTER_INFO& info) const {
        return handle_ && platform::GetPrinter(handle_, info);
    }
    bool write(const platform::PRINTER_INFO& info) const {
        return handle_ && platform::SetPrinter(handle_, info);
    }

  private:
    platform::HANDLE handle_ = 0;
};

}  // namespace ox
