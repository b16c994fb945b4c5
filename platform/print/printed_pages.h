// Printed pages as a PDF document, which leaves page by page.
#pragma once

#include <string>
#include <vector>

#include "platform/pdf/pdf_canvas.h"
#include "platform/print/page_writer.h"

namespace platform::inline oxlayer {

// The contents of a page leave at endPage(), but the objects that make them pages only at
// finish(), so the file is incomplete without it.
class PrintedPages : public PageWriter {
  public:
    PrintedPages(File& file, const std::string& title);

    std::int32_t startPage(const PageFrame& frame) override;
    std::int32_t endPage() override;
    std::int32_t finish() override;
    Canvas& page() override { return canvas_; }

  private:
    std::int32_t send(std::string_view ending = {});

    // Must outlive this object.
    File& file_;
    PdfObjects objects_;
    // This and the next two refer to members above them, so the order of declaration counts.
    PdfFaces faces_{objects_};
    PdfPictures pictures_{objects_};
    PdfCanvas canvas_{objects_, faces_, pictures_};
    struct Page {
        double width;
        double height;
        // Object numbers, reserved in startPage() and filled in endPage().
        int operators;
        int resources;
    };
    std::vector<Page> pages_;
    PageOrder order_;
};

}  // namespace platform::inline oxlayer
