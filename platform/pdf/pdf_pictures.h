// The pictures of a document, each stored once. Photographs in JPEG files go in as they came, all
// else is deflated without loss.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "platform/draw/paper_picture.h"
#include "platform/pdf/pdf_objects.h"
#include "platform/pdf/pdf_resources.h"
#include "platform/pdf/picture_bands.h"

namespace platform::inline oxlayer {

// All give the number of an object that fills the unit square, with the upper edge at 1.
// `smoothed`: readers are to smooth it.
class PdfPictures {
  public:
    explicit PdfPictures(PdfObjects& objects) : objects_(objects) {}

    int store(const PaperPicture& picture, bool smoothed);
    // One whose rows take long to paint: it is known again by its packed data.
    int storePainted(const PaperPicture& picture);
    int store(const std::shared_ptr<const SharedJpeg>& jpeg, bool smoothed);

    // What came with a key; 0 of one that has not come.
    void setKey(const ContentKey& key, int number) {
        if (key) byKey_[key] = number;
    }
    int find(const ContentKey& key) const {
        const auto found = byKey_.find(key);
        return found == byKey_.end() ? 0 : found->second;
    }

  private:
    std::vector<PictureBand> pack(const PaperPicture& picture, bool isWhole);
    int write(const PaperPicture& picture, const std::vector<PictureBand>& bands, bool smoothed);
    int writeStencil(const PaperPicture& picture);
    int writeForm(const PdfResources& resources, std::string_view operators);

    PdfObjects& objects_;
    std::map<ContentKey, int> byContent_;
    std::map<ContentKey, int> byKey_;
};

}  // namespace platform::inline oxlayer
