// Picture files that were decoded lately, by their content. A logo comes on every page and in every
// document, and decoding it costs more than all the rest of the page.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "engine/pdf/pdf_picture.h"
#include "engine/picture/picture.h"
#include "platform/fork_safe.h"
#include "platform/shared_dib.h"

namespace ox {

struct DecodedPicture final : platform::SharedJpeg {
    std::vector<std::uint8_t> file;  // which an uncompressed bitmap points into
    Picture picture;
    mutable PdfPictureMemo inPdf;

    Dib dib() const {
        Dib dib = picture.dib();
        dib.memo = &inPdf;
        return dib;
    }

    platform::JpegData data() const override { return picture.jpeg(); }
    std::span<const std::uint8_t> whole() const override;
    Pixels pixels(int width, int height) const override;

  private:
    mutable platform::ForkSafeOnce wholeOnce_;
    mutable std::vector<std::uint8_t> whole_;
};

using PictureDecoder = DecodeResult (*)(std::span<const std::uint8_t> file, Picture&);

// From any thread. `result` tells why there is none.
std::shared_ptr<const DecodedPicture> decodedPicture(std::span<const std::uint8_t> file,
                                                     PictureDecoder decode, DecodeResult& result);
// The same without a copy of the file.
std::shared_ptr<const DecodedPicture> decodedPicture(std::vector<std::uint8_t>&& file,
                                                     PictureDecoder decode, DecodeResult& result);

}  // namespace ox
