// Places picture files and pictures in memory on the page: BMP, DIB, EMF, JPEG, PNG and TIFF.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine/objects/picture_request.h"

namespace ox {

struct OutputContext;

// As the calls that draw on pages give it.
std::int32_t errorCodeOf(PictureResult);

// The type comes from the last letters of the name, else from the content.
PictureResult drawDib(OutputContext&, std::string_view fileName, const PictureRequest&);
// The type comes from the content alone.
PictureResult drawDibData(OutputContext&, std::span<const std::uint8_t> data,
                          const PictureRequest&);

// Looks for the file in the job's image folder, then under the name as given.
PictureResult drawPictureByName(OutputContext&, std::string_view name, const PictureRequest&);

// What drawing the content of such a file would give, on a job that only records it. No name is a
// picture in memory.
PictureResult checkPicture(std::string_view name, std::span<const std::uint8_t> data);

// A request for the current device and zoom, with the job's way of fitting pictures.
PictureRequest pictureRequest(const OutputContext&, const platform::RECT& box,
                              std::int32_t resolution, std::uint32_t rasterOp);

}  // namespace ox
