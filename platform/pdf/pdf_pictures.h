// The pictures of a document, each stored once.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string_view>

#include "platform/draw/paper_picture.h"
#include "platform/pdf/packed_picture.h"
#include "platform/pdf/pdf_objects.h"

namespace platform::inline oxlayer {

// All give the number of an image object, which fills the unit square with its upper edge at 1.
// `smoothed`: readers are to smooth it.
class PdfPictures {
  public:
    explicit PdfPictures(PdfObjects& objects) : objects_(objects) {}

    int store(const PaperPicture& picture, bool smoothed);
    // Rows that can be had once; what they show is known when all are there.
    int store(int width, int height, const PictureRows& rows);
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
    int write(const PackedPicture& picture, std::string_view moreEntries);

    PdfObjects& objects_;
    std::map<ContentKey, int> byContent_;
    std::map<ContentKey, int> byKey_;
};

}  // namespace platform::inline oxlayer
