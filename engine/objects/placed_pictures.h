// Decoded pictures on their place on the page. Designers and viewers keep them as they were drawn.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/objects/picture_request.h"
#include "engine/picture/decoded_pictures.h"
#include "engine/picture/picture_format.h"

namespace ox {

struct OutputContext;

using PicturePtr = std::shared_ptr<const DecodedPicture>;

// Pictures in memory have no name of their own. One for all lets a PDF keep equal ones once.
constexpr std::string_view kMemoryName = "@$";

PictureResult placePicture(OutputContext&, const PicturePtr&, std::string_view name,
                           const PictureRequest&, PictureFormat);

// As it was drawn last. False when the picture has to be read from its file.
bool drawKept(const OutputContext&, const std::string& path, const PictureRequest&);

}  // namespace ox
