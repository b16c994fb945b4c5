// Draws recorded metafiles again, those of others included.
#pragma once

#include <optional>
#include <span>

#include "platform/emf.h"
#include "platform/emf/emf_format.h"
#include "platform/types.h"

namespace platform::inline oxlayer {

// None when the data is no enhanced metafile. Fields that old files leave out are filled in.
std::optional<emf::HeaderRecord> emfHeader(std::span<const std::uint8_t> data);

// Whether all records are there, up to the one that ends the picture.
bool isWholeEmf(std::span<const std::uint8_t> data);

bool playEmf(HDC dc, std::span<const std::uint8_t> data, const RECT& rectangle,
             const PlayedText& playedText = {});

}  // namespace platform::inline oxlayer
