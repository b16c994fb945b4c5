// Pictures that cairo writes into a PDF as they are. It does that with a JPEG alone, so a packed
// picture goes in under the head of one and gets its own back on the way to the file.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "platform/print/packed_picture.h"
#include "platform/print/paper_picture.h"
#include "platform/print/readable_output.h"

namespace platform::inline oxlayer {

// One pixel that cairo never paints: it puts the picture into the document in its place.
Surface standInFor(std::shared_ptr<const SharedJpeg> picture);
Surface standInFor(PackedPicture picture);
// For one that it has written before and knows by the name that this is given.
Surface standInForStored();

// Takes what cairo writes. No byte changes its place, which cairo has noted.
class PdfPictureFilter {
  public:
    explicit PdfPictureFilter(ReadableOutput& file) : file_(file) {}
    bool write(std::string_view bytes);

  private:
    ReadableOutput& file_;
    std::string held_;  // what says that a JPEG follows, until it shows whether one does
};

}  // namespace platform::inline oxlayer
