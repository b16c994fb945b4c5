// The pages of a printed document as a file format takes them.
#pragma once

#include <utility>
#include <vector>

#include "platform/draw/canvas.h"

namespace platform::inline oxlayer {

struct PageFrame {
    double width = 0;  // of the sheet, in points
    double height = 0;
    double unit = 1;      // points to a device pixel
    POINT offset;         // of the first pixel on the sheet, in pixels
    int copies = 1;       // that the file is to hold
    bool sorted = false;  // the pages that follow each other in sets, else each as often
};

// The order of a file's pages and their copies. write(page) puts one into the file.
template <typename Page>
class PageCopies {
  public:
    // Before a page is drawn: a set that it does not belong to is complete.
    template <typename Write>
    void start(const PageFrame& frame, Write&& write) {
        if (frame.copies != copies_ || frame.sorted != sorted_) finish(write);
        copies_ = frame.copies;
        sorted_ = frame.sorted;
    }
    template <typename Write>
    void add(Page page, Write&& write) {
        set_.push_back(std::move(page));
        if (!sorted_ || copies_ == 1) finish(write);
    }
    template <typename Write>
    void finish(Write&& write) {
        for (int copy = 0; copy < copies_ && !set_.empty(); ++copy)
            for (const Page& page : set_) write(page);
        set_.clear();
    }

    bool isWritten() const { return set_.empty(); }

  private:
    std::vector<Page> set_;
    int copies_ = 1;
    bool sorted_ = false;
};

// Drawing calls come while a page is open. Each step is above 0 on success, or
// an SP_ code with a last error. A writer that is destroyed before finish() leaves a useless file.
class PageWriter : public Canvas {
  public:
    virtual std::int32_t startPage(const PageFrame& frame) = 0;
    virtual std::int32_t endPage() = 0;
    virtual std::int32_t finish() = 0;
};

}  // namespace platform::inline oxlayer
