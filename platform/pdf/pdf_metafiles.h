// Metafiles as parts of a PDF document that keep their lines, texts and pictures.
#pragma once

#include <map>
#include <utility>
#include <vector>

#include "platform/pdf/pdf_canvas.h"

namespace platform::inline oxlayer {

// As printers draw it. The lower left corner of its frame is the form's origin.
struct MetafileForm {
    int object = 0;
    int width = 0;
    int height = 0;
};

class PdfMetafiles {
  public:
    explicit PdfMetafiles(PdfObjects& objects) : objects_(objects) {}

    // Its size counts 1/144 inch; negative ones mirror it. A form that was made before may differ
    // by one. Null when it cannot be drawn.
    const MetafileForm* formOf(HENHMETAFILE metafile, int width, int height);
    // At the end of the document.
    void writeFaces() const { faces_.write(); }

  private:
    MetafileForm draw(HENHMETAFILE metafile, int width, int height);

    PdfObjects& objects_;
    PdfFaces faces_{objects_};
    PdfPictures pictures_{objects_};
    std::map<ContentKey, std::vector<MetafileForm>> forms_;  // by the metafile's content
};

}  // namespace platform::inline oxlayer
