// The pages of a printed document as a file format takes them.
#pragma once

#include <cstddef>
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

// How often and in which order the pages of a file are to come. Each is written once.
class PageOrder {
  public:
    void add(const PageFrame& frame) {
        const bool sorted = frame.sorted && frame.copies > 1;
        if (runs_.empty() || frame.copies != runs_.back().copies || sorted != runs_.back().sorted)
            runs_.push_back({0, frame.copies, sorted});
        ++runs_.back().pages;
        ++pages_;
        repeats_ = repeats_ || frame.copies > 1;
    }
    std::size_t pages() const { return pages_; }
    bool repeats() const { return repeats_; }

    // In the order of the finished document, with the number that the page was written as, from 0.
    // Stops when visit(page, isCopy) gives false.
    template <typename Visit>
    bool visit(Visit&& visit) const {
        std::size_t first = 0;
        for (const Run& run : runs_) {
            const std::size_t inTurn = run.sorted ? run.pages : 1;
            for (const std::size_t end = first + run.pages; first < end; first += inTurn)
                for (int copy = 0; copy < run.copies; ++copy)
                    for (std::size_t page = first; page < first + inTurn; ++page)
                        if (!visit(page, copy > 0)) return false;
        }
        return true;
    }

  private:
    struct Run {
        std::size_t pages;
        int copies;
        bool sorted;
    };
    std::vector<Run> runs_;
    std::size_t pages_ = 0;
    bool repeats_ = false;
};

// Each step is above 0 on success, or an SP_ code with a last error. A writer that is destroyed
// before finish() leaves a useless file.
class PageWriter {
  public:
    virtual ~PageWriter() = default;
    virtual Canvas& page() = 0;  // the open one
    virtual std::int32_t startPage(const PageFrame& frame) = 0;
    virtual std::int32_t endPage() = 0;
    virtual std::int32_t finish() = 0;
};

}  // namespace platform::inline oxlayer
