// What the viewer has open: recorded pages, or metafiles. It never changes, so whoever draws or
// prints from it may go on while another document takes its place in the window.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "controls/viewer/viewer_errors.h"
#include "engine/objects/screen_pictures.h"
#include "engine/recording/document.h"
#include "engine/recording/metafile_document.h"

namespace ox::controls {

struct PageSize {  // 0.01 mm
    std::int32_t width = 0;
    std::int32_t height = 0;
};

class ViewedDocument {
  public:
    // Null with kPassword or kOpenFile. A document that is damaged inside counts as open: it has no
    // pages, and whoever shows it learns that. The password is in code page 932.
    static std::shared_ptr<const ViewedDocument> open(std::vector<std::uint8_t> bytes,
                                                      std::string_view password,
                                                      ViewerError& error);

    // One of them, or none in a damaged document.
    const std::shared_ptr<const ReportDocument>& report() const { return report_; }
    const MetafileDocument* metafiles() const { return metafiles_.get(); }
    // That its pages on the screen have in common.
    const std::shared_ptr<ScreenPictures>& pictures() const { return pictures_; }

    std::int32_t pageCount() const;
    PageSize pageSize(std::int32_t page) const;
    std::string_view key(std::int32_t number) const;  // 1 to 5, code page 932

  private:
    ViewedDocument() = default;

    std::vector<std::uint8_t> bytes_;  // of metafiles
    std::shared_ptr<const ReportDocument> report_;
    std::unique_ptr<MetafileDocument> metafiles_;
    const std::shared_ptr<ScreenPictures> pictures_ =
        std::make_shared<ScreenPictures>(ScreenPictures::Source::kDocument);
};

}  // namespace ox::controls
